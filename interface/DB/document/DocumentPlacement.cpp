// How a document moves, turns, mirrors and repeats its elements.
#include "engine/arrays/BaseArray.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/extent.h"
#include "interface/core/elements.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Line.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ArrayAnchorMember;
using Ids = std::vector<ElementId>;
using Utils = eng::ElementTransformUtils;

// --- the four forms

static Ids idsOf(const Ref<ElementSet>& elements) {
  Ids ids;
  // Null entries in the set are passed over, so a set of nothing but nulls gives an empty list.
  // That list counts as success in done and is refused in repeat.
  for (const Ref<Element>& e : elements)
    if (e) ids.push_back(e->get_Id());
  return ids;
}
// The overloads give the templates below one spelling for whichever form call hands them: a set, a
// list, a single element or a single id. This one returns its own argument, and the callers copy
// it into a local list before they use it.
static const Ids& idsOf(const Ids& ids) { return ids; }
static Ids idsOf(const eng::Element& element) { return {element.id()}; }
static Ids idsOf(ElementId id) { return {id}; }

// Does something to the elements: true for none at all, false for what the engine refuses.
template<class Chosen, class F> static bool done(const Document* document, const Arg<Chosen>& chosen, F operation) {
  // The elements are resolved by call before the lambda runs, so the lambda sees an engine element
  // or plain ids and picks the matching idsOf at compile time.
  return call(
      document,
      [&](const auto& elements) {
        const Ids ids = idsOf(elements);
        // The left side answers true for an empty list and stops there, so neither moved nor the
        // operation runs. Otherwise the answer is the one moved gives.
        return ids.empty() || moved(engine(document), [&] { operation(engine(document), ids); });
      },
      chosen);
}

template<class Chosen> static bool move(const Document* document, const Arg<Chosen>& chosen, const XYZ& by) {
  return call([&] {
    // Stands outside done so that a missing vector is refused before the elements are looked at,
    // even when there turn out to be none to move.
    requireGiven(by);
    return done(document, chosen, [&](eng::ADocument& d, const Ids& ids) { Utils::moveElements(d, ids, by); });
  });
}

template<class Chosen>
static bool rotate(const Document* document, const Arg<Chosen>& chosen, const Ref<Line>& axis, double angle) {
  return call([&] {
    // The axis is checked at once, but engine(axis) is evaluated inside the operation, which an
    // empty list does not reach. That is visible to the caller: a bound axis stays bound after
    // turning nothing and comes back unbound after turning a wall.
    requireGiven(axis);
    return done(document, chosen,
                [&](eng::ADocument& d, const Ids& ids) { Utils::rotateElements(d, ids, engine(axis), angle); });
  });
}

// Accepts a reference to a flat face and nothing else, since the cast gives null for other
// geometry and that is refused. The mirror plane goes through the face's origin, square to its
// normal. The reference must have been checked for null beforehand.
static eng::geo::Frame planeOf(const Ref<Reference>& reference) {
  const Ref<PlanarFace> face = as<PlanarFace>(reference->get_GeometryObject());
  if (!face) throw ArgumentException("", "");
  return eng::geo::Frame::onNormal(eng::geo::toVec(face->get_Origin()), eng::geo::toVec(face->get_Normal()));
}

template<class Chosen>
static bool mirror(const Document* document, const Arg<Chosen>& chosen, const Ref<Reference>& reference) {
  return call(
      document,
      [&](const auto& elements) {
        // Here the elements are resolved first and the reference is checked second, the other way
        // round from move and rotate.
        requireGiven(reference);
        const Ids ids = idsOf(elements);
        // Leaves before the two checks below, so with no elements even a reference that is no flat
        // face gives true.
        if (ids.empty()) return true;
        eng::ADocument& d = engine(document);
        // Elements that cannot be mirrored raise an exception here, whereas a refusal during the
        // mirroring itself comes back as false through moved.
        if (!Utils::canMirrorElements(d, ids)) throw ArgumentException("", "");
        // Worked out before moved begins, so an unsuitable reference throws while the document is
        // still unchanged.
        const eng::geo::Frame plane = planeOf(reference);
        return moved(d, [&] { Utils::mirrorElements(d, ids, plane); });
      },
      chosen);
}

// Mirrors across the upright plane that holds a horizontal line. The normal is the line's
// direction crossed with the vertical: a line along (1, 0, 0) gives (0, -1, 0), so a point 2 to
// one side of the line ends 2 to the other side at the same height. The work goes through done, so
// an empty set gives true.
bool Document::Mirror(const Ref<ElementSet>& elements, const Ref<Line>& line) {
  return call([&] {
    requireGiven(line);
    return done(this, ARG(elements), [&](eng::ADocument& d, const Ids& ids) {
      const auto along = std::get<eng::geo::Line>(engine(line).shape());
      Utils::mirrorElements(d, ids, eng::geo::Frame::onNormal(along.origin, cross(along.direction, {0, 0, 1})));
    });
  });
}

// --- arrays

// Refuses what is given, in this order, and runs make(document, ids, anchor) as a whole or not at all.
template<class Chosen, class F>
static auto repeat(const Document* document, const Arg<Chosen>& chosen, bool moveToLast, F make) {
  return call(
      document,
      [&](const auto& elements) {
        const Ids ids = idsOf(elements);
        // Unlike done, an empty list is an error here, because the callers must return an array or
        // a set of copies and there would be nothing to build it from.
        if (ids.empty()) throw ArgumentException("", "");
        // The result of make, an id or a list of ids, passes out through change and call unchanged
        // in kind, which is why the return type is deduced. A true moveToLast becomes the anchor
        // Last, a false one Second.
        return change(engine(document), [&] {
          return make(engine(document), ids, moveToLast ? ArrayAnchorMember::Last : ArrayAnchorMember::Second);
        });
      },
      chosen);
}

// Makes the checks that need no look at the document, and the first that fails decides the
// exception. A null element given with number 0 is therefore reported as the missing element, not
// as the bad number.
template<class Chosen>
static void requireRow(const Arg<Chosen>& chosen, const char* missing, int number, const XYZ& moveVec) {
  if (isNull(chosen.value)) throw ArgumentNullException(missing, "Value cannot be null.");
  // The lowest number that passes is 1, so 0 is refused together with the negative ones.
  if (number < 1) throw ArgumentOutOfRangeException("", "number can't be negative!");
  if (moveVec.IsNull()) throw ArgumentNullException("moveVec can't be null", "Value cannot be null.");
}

// Upright, through the middle of the elements.
static eng::geo::Curve axisOf(const eng::ADocument& document, const Ids& ids) {
  // Ids that are not found and elements without geometry add nothing. The rest are joined into one
  // extent: shapes from x 0 to 2 and from 6 to 10 span 0 to 10, so the axis stands at x 5, not at
  // the mean of their two middles.
  eng::geo::Extent around;
  for (ElementId id : ids)
    if (const eng::Element* e = document.find(id))
      if (const auto shape = e->getGeometry()) around.add(*shape);
  return eng::geo::Curve::unboundLine(around.middle(), {0, 0, 1});
}

template<class P, class Chosen, class F>
static Ref<P> array(const Document* document, const Arg<Chosen>& chosen, bool moveToLast, F make) {
  // By the time find runs, repeat has completed its change, so the id that make returned can be
  // looked up in the document and wrapped as the kind of array the caller named.
  return wrap<P>(engine(document).find(repeat(document, chosen, moveToLast, make)));
}
template<class Chosen, class F>
static Ref<ElementSet> copies(const Document* document, const Arg<Chosen>& chosen, bool moveToLast, F make) {
  // For makers that return many ids instead of one array: the ids are gathered into a set of
  // elements.
  return list<ElementSet, Element>(engine(document), repeat(document, chosen, moveToLast, make), false);
}

template<class Chosen> static Ref<LinearArray> row(const Document* document, const Arg<Chosen>& chosen,
                                                   const char* missing, int number, bool moveToLast,
                                                   const XYZ& moveVec) {
  return call([&] {
    // Must come before array, which resolves the elements and would otherwise be the first to
    // refuse a missing one, without the text that belongs to this form.
    requireRow(chosen, missing, number, moveVec);
    return array<LinearArray>(document, chosen, moveToLast, [&](auto& d, const Ids& ids, ArrayAnchorMember anchor) {
      return eng::Pattern::create(d, ids, number, moveVec, anchor);
    });
  });
}
template<class Chosen> static Ref<ElementSet> rowOfCopies(const Document* document, const Arg<Chosen>& chosen,
                                                          const char* missing, int number, bool moveToLast,
                                                          const XYZ& moveVec) {
  return call([&] {
    // The same checks in the same order as for row, so both kinds of linear repetition refuse bad
    // arguments alike. They differ in the engine call and in what is returned.
    requireRow(chosen, missing, number, moveVec);
    return copies(document, chosen, moveToLast, [&](auto& d, const Ids& ids, ArrayAnchorMember anchor) {
      return eng::Pattern::arrayElementsWithoutAssociation(d, ids, number, moveVec, anchor);
    });
  });
}
template<class Chosen> static Ref<RadialArray> round(const Document* document, const Arg<Chosen>& chosen, int number,
                                                     bool moveToLast, double angle) {
  return call([&] {
    // The caller gives an angle but no axis. It is found by axisOf inside make, when the ids are
    // known and not empty. Number and angle go to the engine as they are, without the checks that
    // a row has.
    return array<RadialArray>(document, chosen, moveToLast, [&](auto& d, const Ids& ids, ArrayAnchorMember anchor) {
      return eng::RadialArray::create(d, ids, number, axisOf(d, ids), angle, anchor);
    });
  });
}
template<class Chosen> static Ref<ElementSet> roundOfCopies(const Document* document, const Arg<Chosen>& chosen,
                                                            int number, bool moveToLast, double angle) {
  return call([&] {
    // Uses the same axis as round, taken from the elements before any copy exists, but hands back
    // the resulting elements as a set and not an array.
    return copies(document, chosen, moveToLast, [&](auto& d, const Ids& ids, ArrayAnchorMember anchor) {
      return eng::RadialArray::arrayElementsWithoutAssociation(d, ids, number, axisOf(d, ids), angle, anchor);
    });
  });
}

// --- the members, a form each

bool Document::Move(const Ref<ElementSet>& elements, const XYZ& translationVec) {
  return move(this, ARG(elements), translationVec);
}
bool Document::Move(const std::vector<ElementId>& ids, const XYZ& xyz) {
  // This form first puts both arguments through call, list and vector together, and ignores what
  // the lambda receives. The originals then go on to move, which resolves them again.
  return call([&](auto&, auto&) { return move(this, ARG(ids), xyz); }, ARG(ids), ARG(xyz));
}
bool Document::Move(const Ref<DB::Element>& element, const XYZ& translationVec) {
  return move(this, ARG(element), translationVec);
}
bool Document::Move(ElementId elementId, const XYZ& translationVec) {
  return move(this, ARG(elementId), translationVec);
}
// In all four forms of Rotate, ARG keeps the argument in the form the caller used, and the
// template is instantiated for that form.
bool Document::Rotate(const Ref<ElementSet>& elements, const Ref<Line>& axis, double angle) {
  return rotate(this, ARG(elements), axis, angle);
}
bool Document::Rotate(const std::vector<ElementId>& ids, const Ref<Line>& axis, double angle) {
  return rotate(this, ARG(ids), axis, angle);
}
bool Document::Rotate(const Ref<DB::Element>& element, const Ref<Line>& axis, double angle) {
  return rotate(this, ARG(element), axis, angle);
}
bool Document::Rotate(ElementId elementId, const Ref<Line>& axis, double angle) {
  return rotate(this, ARG(elementId), axis, angle);
}
// With a Reference the plane comes from a face. The overload that takes a Line is written out
// separately above and exists for sets alone.
bool Document::Mirror(const Ref<ElementSet>& elements, const Ref<Reference>& reference) {
  return mirror(this, ARG(elements), reference);
}
bool Document::Mirror(const std::vector<ElementId>& ids, const Ref<Reference>& reference) {
  return mirror(this, ARG(ids), reference);
}
bool Document::Mirror(const Ref<DB::Element>& element, const Ref<Reference>& reference) {
  return mirror(this, ARG(element), reference);
}
bool Document::Mirror(ElementId elementId, const Ref<Reference>& reference) {
  return mirror(this, ARG(elementId), reference);
}
// The last argument decides the kind of array: a vector makes a linear one, an angle a radial one.
// The text names the parameter of this form and is used by requireRow when it is null.
Ref<LinearArray> Document::Array(const Ref<ElementSet>& elements, int number, bool moveToLast, const XYZ& moveVec) {
  return row(this, ARG(elements), "elements can't be null!", number, moveToLast, moveVec);
}
Ref<LinearArray> Document::Array(const std::vector<ElementId>& elementIds, int number, bool moveToLast,
                                 const XYZ& moveVec) {
  return row(this, ARG(elementIds), "elementIds can't be null!", number, moveToLast, moveVec);
}
Ref<LinearArray> Document::Array(const Ref<DB::Element>& element, int number, bool moveToLast, const XYZ& moveVec) {
  return row(this, ARG(element), "element can't be null!", number, moveToLast, moveVec);
}
Ref<LinearArray> Document::Array(ElementId elementId, int number, bool moveToLast, const XYZ& moveVec) {
  return row(this, ARG(elementId), "elementId can't be null!", number, moveToLast, moveVec);
}
// No text for a missing argument is passed on, since round has no check of its own. A null set is
// left to call, and an empty one is refused in repeat.
Ref<RadialArray> Document::Array(const Ref<ElementSet>& elements, int number, bool moveToLast, double angle) {
  return round(this, ARG(elements), number, moveToLast, angle);
}
Ref<RadialArray> Document::Array(const std::vector<ElementId>& elementIds, int number, bool moveToLast, double angle) {
  return round(this, ARG(elementIds), number, moveToLast, angle);
}
Ref<RadialArray> Document::Array(const Ref<DB::Element>& element, int number, bool moveToLast, double angle) {
  return round(this, ARG(element), number, moveToLast, angle);
}
Ref<RadialArray> Document::Array(ElementId elementId, int number, bool moveToLast, double angle) {
  return round(this, ARG(elementId), number, moveToLast, angle);
}
// Takes the same arguments as the linear Array, and its text again names this form's own
// parameter.
Ref<ElementSet> Document::ArrayWithoutAssociate(const Ref<ElementSet>& elements, int number, bool moveToLast,
                                                const XYZ& moveVec) {
  return rowOfCopies(this, ARG(elements), "elements can't be null!", number, moveToLast, moveVec);
}
Ref<ElementSet> Document::ArrayWithoutAssociate(const std::vector<ElementId>& elementIds, int number, bool moveToLast,
                                                const XYZ& moveVec) {
  return rowOfCopies(this, ARG(elementIds), "elementIds can't be null!", number, moveToLast, moveVec);
}
Ref<ElementSet> Document::ArrayWithoutAssociate(const Ref<DB::Element>& element, int number, bool moveToLast,
                                                const XYZ& moveVec) {
  return rowOfCopies(this, ARG(element), "element can't be null!", number, moveToLast, moveVec);
}
Ref<ElementSet> Document::ArrayWithoutAssociate(ElementId elementId, int number, bool moveToLast, const XYZ& moveVec) {
  return rowOfCopies(this, ARG(elementId), "elementId can't be null!", number, moveToLast, moveVec);
}
// As with Array, an angle in the place of the vector selects the radial kind, whose axis comes
// from the elements.
Ref<ElementSet> Document::ArrayWithoutAssociate(const Ref<ElementSet>& elements, int number, bool moveToLast,
                                                double angle) {
  return roundOfCopies(this, ARG(elements), number, moveToLast, angle);
}
Ref<ElementSet> Document::ArrayWithoutAssociate(const std::vector<ElementId>& elementIds, int number, bool moveToLast,
                                                double angle) {
  return roundOfCopies(this, ARG(elementIds), number, moveToLast, angle);
}
Ref<ElementSet> Document::ArrayWithoutAssociate(const Ref<DB::Element>& element, int number, bool moveToLast,
                                                double angle) {
  return roundOfCopies(this, ARG(element), number, moveToLast, angle);
}
// A single id becomes a list of one, so the axis passes through the middle of that one element.
Ref<ElementSet> Document::ArrayWithoutAssociate(ElementId elementId, int number, bool moveToLast, double angle) {
  return roundOfCopies(this, ARG(elementId), number, moveToLast, angle);
}

}  // namespace Vantrel::Tarsil::DB
