#include "engine/repeats/LikenessInPlace.h"
#include "engine/datums/Level.h"
#include "engine/geometry/curve.h"
#include "engine/geometry/name.h"
#include "engine/hosts/Insert.h"
#include "engine/placement/AtEdge.h"
#include "engine/placement/upstairs.h"
#include "engine/repeats/Neighbourhood.h"
#include "engine/repeats/OwnInEachPlace.h"
#include "engine/repeats/Repeating.h"

namespace Vantrel::Engine {

// What a place and its definition share. Marks, records, phases and what a rule lists are each element's own, as is a
// type that nobody can choose: a part without a choice is all that its whole says. Other parts go where that goes.
// While they are pinned there, a rule measures them, in each place anew: so it is shared who does.
static FieldSet sharedFields(const Element& e, bool isPart, bool isPinned) {
  const ARuntimeClass& c = e.getRuntimeClass();
  FieldSet shared = c.shaping;
  const FieldSet chosen = chosenFields(e);
  const bool isWhole = cast<Repeating>(&e);                     // what it consists of is its own
  const bool listsIds = !isWhole && !e.getMemberIds().empty();  // as a curve its points
  if (!e.isParameterModifiable(BuiltInParameter::ELEM_TYPE_PARAM)) {
    if (isPart) return chosen | c.bitOf(&Element::pinned);
    shared &= ~c.bitOf(&Element::typeId);
  }
  const bool isGiven = isPart && e.getNeeded() == Needed::ByItsWhole,
             isHeld = isGiven || (!c.places.empty() && !e.canBeMoved());
  for (const Field& f : c.fields) {
    // Structures that tell of places remember where something was, and so do names of faces.
    const bool tellsOfPlaces = f.traits.placed != Placed::None || f.type->holdsCurve ||
                               f.traits.link == Link::Measures || f.type == &fieldType<geo::Reference>();
    if (f.type->holdsIds && (isWhole || (!f.isId() && !listsIds && tellsOfPlaces))) shared &= ~f.bit;
    const bool isMeasure = f.storage == StorageType::Double && (isPinned || isHeld);
    const bool isWhatItsWholeSays = isGiven && f.traits.own == Own::InEachPart;
    if (isPart && (isMeasure || isWhatItsWholeSays || f.type->holdsCurve || f.traits.placed != Placed::None))
      shared &= ~f.bit;
  }
  return (shared & ~c.own) | chosen;
}

bool isNear(const Field& f, const Element& a, const Element& b) {
  if (f.equal(a, b)) return true;
  const void *x = f.of(a), *y = f.of(b);
  if (f.storage == StorageType::Double) {
    const double off = *static_cast<const double*>(x) - *static_cast<const double*>(y);
    return std::abs(f.traits.placed == Placed::Angle ? std::remainder(off, 2 * geo::kPi) : off) <= geo::kEqual;
  }
  if (f.type == &fieldType<XYZ>())
    return geo::near(geo::toVec(*static_cast<const XYZ*>(x)), geo::toVec(*static_cast<const XYZ*>(y)), geo::kEqual);
  if (!f.type->isCurve) return f.type->holdsIds && !f.isId() && (remembersPlaces(f, a) || remembersPlaces(f, b));
  const auto &first = *static_cast<const CurvePtr*>(x), &second = *static_cast<const CurvePtr*>(y);
  if (!first || !second || first->kind() != second->kind() || first->isBound() != second->isBound()) return false;
  const auto same = [&](double part) {
    const auto at = [&](const geo::Curve& c) {
      return c.at(c.isBound() ? c.start() + (c.end() - c.start()) * part : part).point;
    };
    return geo::near(at(*first), at(*second), geo::kEqual);
  };
  return same(0) && same(0.5) && same(1);
}

bool holdsPlaces(const Field& f) {
  const bool isPlain = f.storage == StorageType::Double || f.type == &fieldType<XYZ>() || f.type->isCurve;
  const bool moves = f.traits.placed != Placed::None && f.traits.placed != Placed::Within;
  return !isPlain && (moves || f.type->holdsCurve);
}

void keepHeightsNear(Element& e, const Element& like) {
  std::vector<double> heights;
  const_cast<Element&>(like).eachHeight([&](ElementId, double& above) { heights.push_back(above); });
  std::size_t next = 0;
  e.eachHeight([&](ElementId, double& above) {
    const std::size_t i = next++;
    if (i < heights.size() && std::abs(above - heights[i]) <= geo::kEqual) above = heights[i];
  });
}

LikenessInPlace::LikenessInPlace(const Element& e, const Element& state, const Slots& slots, const Spot& at) {
  const auto isHere = [&](ElementId id) { return slots.names(id); };
  how = howStands(e, isHere);
  shared = sharedFields(e, how == Stands::PartOfAnother, e.pinned && state.pinned);
  if (const Alike* alike = Alike::find(e)) shared &= ~alike->getFollowing(isHere);
  const bool isNewAtEdge = AtEdge::is(e) && !AtEdge::is(state);  // somebody has put it there
  if (!isNewAtEdge && Neighbourhood(e.document()).followsOutside(e, slots))
    shared &= ~BesideOthers::find(e)->getFollowing();
  if (at.groundId != ElementId())  // up to its own upper level, a wall is as high as that storey
    for (const Field& f : e.getRuntimeClass().fields)
      if (f.storage == StorageType::Double && f.traits.parameter != BuiltInParameter::INVALID &&
          !e.isParameterModifiable(f.traits.parameter))
        shared &= ~f.bit;
  const auto isOutside = [&](ElementId id) {  // and has a place of its own there: no type, no level
    const Element* other = e.document().find(id);
    return other && other->canBeMoved() && !cast<Level>(other);
  };
  for (const Field& f : e.getRuntimeClass().links) {
    if (!(f.bit & shared) || isMixed(f, e)) continue;
    bool isRepeated = false, isOwn = false;  // also one of several, as the floor at which a column ends
    f.eachId(e, [&](ElementId id) { (isHere(id) ? isRepeated : isOwn) |= isHere(id) || isOutside(id); });
    f.eachId(state, [&](ElementId id) { (isInner(id) ? isRepeated : isOwn) |= isInner(id) || isOutside(id); });
    if (isOwn && !(f.isId() && isRepeated)) shared &= ~f.bit;
  }
}

}  // namespace Vantrel::Engine
