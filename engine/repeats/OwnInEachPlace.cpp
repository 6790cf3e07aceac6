/*
 * Sorts the fields of an element into what is chosen for all places and what belongs to one, and
 * merges the two. isChosen judges one field, and chosenFields gathers the bits for a class.
 * keepOwnValues edits the wanted element alone: it starts from what all places share and puts back
 * the parameters and joints that are particular to the element standing here.
 */
#include "engine/repeats/OwnInEachPlace.h"
#include <algorithm>
#include "engine/connectors/Connector.h"
#include "engine/document/names.h"
#include "engine/parameters/parameters.h"
#include "engine/repeats/Repeated.h"

namespace Vantrel::Engine {

static bool tellsFromOthers(const Field& text, const Element& e) {
  return text.traits.parameter == BuiltInParameter::ALL_MODEL_MARK || text.traits.own == Own::Number ||
         (&text == getNameField(e) && e.isNamedAmong(e));
}

bool isMixed(const Field& f, const Element& e) {
  // The field is recognized by its address within the element, so no class has to name it.
  const ConnectorOwner* owner = ConnectorOwner::find(e);
  return owner && f.of(e) == &owner->ownConnectors;
}

bool isChosen(const Field& f, const Element& e) {
  if (f.traits.placed != Placed::None) return false;
  if (f.traits.link == Link::Joins || f.traits.link == Link::GoesWith) return !f.isId();  // also what is divided
  if (f.traits.link == Link::Needs || f.traits.link == Link::Remarks)
    return f.isId() || f.traits.concerns == Concerns::Users;
  // The links handled above have returned by now, so this turns away those that remain, and fields
  // that store nothing.
  if (f.traits.link != Link::None || f.storage == StorageType::None) return false;
  return f.storage != StorageType::String || !tellsFromOthers(f, e);
}

FieldSet chosenFields(const Element& e) {
  const ARuntimeClass& c = e.getRuntimeClass();
  FieldSet chosen = c.bitOf(&Element::boundParameters) | c.bitOf(&Element::keptParameters);
  for (const Field& f : c.fields)
    if (!(c.shaping & f.bit) && isChosen(f, e)) chosen |= f.bit;
  // Taken away last, so a class can declare even its parameter fields to be its own.
  return chosen & ~c.own;
}

bool areRepeatedTogether(const Element& e, ElementId other) {
  const Repeated& repeated = e.document().overview<Repeated>();
  // Wholes at any depth count: with one element in group A, A in group B, and the other directly
  // in B, the answer is true. If either is in none, it is false.
  kvx::set<ElementId> around;
  repeated.eachAround(e.id(), [&](const Element& whole) { around.insert(whole.id()); });
  bool are = false;
  repeated.eachAround(other, [&](const Element& whole) { are |= around.find(whole.id()) != around.end(); });
  return are;
}

static bool isOwnValue(const Element& e, ElementId id) {
  return id == BuiltInParameter::ALL_MODEL_MARK || id == BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS ||
         !e.isParameterModifiable(id);
}

static void keepOwnValues(ParameterValues& wanted, const ParameterValues& here, const Element& e) {
  if (here.isSameAs(wanted) || *here == *wanted) return;
  wanted.change([&](auto& values) {
    // Collected first and erased afterwards, as erasing within the loop would invalidate its
    // iterator.
    std::vector<ElementId> left;
    for (const auto& [id, value] : values)
      if (isOwnValue(e, id) && here->find(id) == here->end()) left.push_back(id);
    for (const ElementId id : left) values.erase(id);
    for (const auto& [id, value] : *here) {
      const auto there = values.find(id);
      const bool isSame = there != values.end() && almostEqual(there->second, value);
      // A value that is almost equal is copied from here, so that rounding does not pass for a
      // difference. One that is neither own nor wanted is not added, and so still shows as unlike.
      if (isSame || isOwnValue(e, id)) values[id] = value;
    }
  });
}

// A duct that leads out of the flat is joined to what is there. What is joined within the flat is so in all of them.
static void keepOwnJoints(Arr<OwnConnector>& wanted, const Arr<OwnConnector>& here,
                          FunctionRef<bool(ElementId)> isHere) {
  for (OwnConnector& like : wanted) like.joined.removeIf([&](const ConnectorId& to) { return !isHere(to.ownerId); });
  Arr<OwnConnector> made = here;  // in its order
  for (OwnConnector& own : made) {
    const auto there = std::ranges::find(wanted, own.number, &OwnConnector::number);
    // A connector that the wanted element lacks is treated as one with nothing joined, so its
    // joints within the place go.
    const OwnConnector like = there == wanted.end() ? OwnConnector{own.number} : *there;
    const auto has = [](const OwnConnector& c, const ConnectorId& to) {
      return std::ranges::find(c.joined, to) != c.joined.end();
    };
    // Joints that lead out are left alone. If this one is joined to member 5 and outsider 9, and
    // the wanted one to member 6, the result is 9 and 6.
    own.joined.removeIf([&](const ConnectorId& to) { return isHere(to.ownerId) && !has(like, to); });
    for (const ConnectorId& to : like.joined)
      if (!has(own, to)) own.joined.appendOne(to);
    own.values = like.values;
    // A system from outside the place stays; none, or one that is a member, gives way to the
    // wanted one.
    if (own.systemId == ElementId() || isHere(own.systemId)) own.systemId = like.systemId;
  }
  for (const OwnConnector& like : wanted) {
    // An empty connector that is missing here is left out, or it alone would make the two lists
    // differ.
    const bool saysNothing = like.joined.empty() && like.values->empty() && like.systemId == ElementId();
    if (!saysNothing && std::ranges::find(made, like.number, &OwnConnector::number) == made.end()) made.appendOne(like);
  }
  wanted = std::move(made);
}

void keepOwnValues(Element& wanted, const Element& e, FunctionRef<bool(ElementId)> isHere) {
  for (ParameterValues Element::*field : {&Element::boundParameters, &Element::keptParameters})
    keepOwnValues(wanted.*field, e.*field, e);
  if (const ConnectorOwner* owner = ConnectorOwner::find(e))
    if (auto& joints = dynamic_cast<ConnectorOwner&>(wanted).ownConnectors;
        !joints.empty() || !owner->ownConnectors.empty())
      keepOwnJoints(joints, owner->ownConnectors, isHere);
}

}  // namespace Vantrel::Engine
