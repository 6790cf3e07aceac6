// How a document repeats its elements. They are given in four forms: a set, ids, an element, an id.
#include "engine/arrays/BaseArray.h"
#include "engine/solids/extent.h"
#include "interface/core/elements.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::ArrayAnchorMember;
using Ids = std::vector<ElementId>;

// Refuses what is given, in this order, and runs make(document, ids, anchor) as a whole or not at all.
template<class Chosen, class F>
static auto repeat(const Document* document, const Arg<Chosen>& chosen, bool moveToLast, F make) {
  // The checks made in the lambda come after those that the callers make before they get here, as
  // row and rowOfCopies do. So an empty set with the number 0 is refused for its number, not for
  // being empty.
  return call(
      document,
      [&](const auto& elements) {
        // All four forms end as one list of ids here. An empty list is refused before change() is
        // entered, so no change is begun for nothing.
        const Ids ids = idsOf(elements);
        if (ids.empty()) throw ArgumentException("", "");
        // The anchor says to which member the way leads. With number 3 and a way of 10, members
        // stand at 0, 10 and 20 when it is Second, but at 0, 5 and 10 when it is Last. The number
        // counts what is repeated too, not just the copies.
        return change(engine(document), [&] {
          return make(engine(document), ids, moveToLast ? ArrayAnchorMember::Last : ArrayAnchorMember::Second);
        });
      },
      chosen);
}

// Shared by both kinds of row. The order decides which exception a caller gets when several things
// are wrong: the missing elements first, then the number, then the way. The upper limit and the
// number 1 are not looked at here, but left to the engine.
template<class Chosen>
static void requireRow(const Arg<Chosen>& chosen, const char* missing, int number, const XYZ& moveVec) {
  // Each public form passes its own text as missing, since the message names the argument of that
  // form.
  if (isNull(chosen.value)) throw ArgumentNullException(missing, "Value cannot be null.");
  // Zero is refused as well as what is below it.
  if (number < 1) throw ArgumentOutOfRangeException("", "number can't be negative!");
  if (moveVec.IsNull()) throw ArgumentNullException("moveVec can't be null", "Value cannot be null.");
}

// Upright, through the middle of the elements.
static eng::geo::Curve axisOf(const eng::ADocument& document, const Ids& ids) {
  // All shapes go into one extent before its middle is taken, so the elements turn together about
  // one axis and keep their places to each other. Boxes from x = 0 to 10 and from 10 to 40 give
  // 20, not the mean of their own middles, which is 15.
  eng::geo::Extent around;
  // Ids that the document does not find, and elements without geometry, are passed over and do not
  // shift the axis.
  for (ElementId id : ids)
    if (const eng::Element* e = document.find(id))
      if (const auto shape = e->getGeometry()) around.add(*shape);
  // The direction is straight up, so the copies turn in plan and keep their height.
  return eng::geo::Curve::unboundLine(around.middle(), {0, 0, 1});
}

// For a make that returns the id of one new array. P must fit what make creates: Pattern goes with
// LinearArray, and the engine's RadialArray with the one of the same name here.
template<class P, class Chosen, class F>
static Ref<P> array(const Document* document, const Arg<Chosen>& chosen, bool moveToLast, F make) {
  // The array is looked up only after repeat has returned, when the change is over.
  return wrap<P>(engine(document).find(repeat(document, chosen, moveToLast, make)));
}
// For a make that returns the ids of the copies. They are handed out as a set, and there is no
// array element to wrap.
template<class Chosen, class F>
static Ref<ElementSet> copies(const Document* document, const Arg<Chosen>& chosen, bool moveToLast, F make) {
  return list<ElementSet, Element>(engine(document), repeat(document, chosen, moveToLast, make), false);
}

// The public forms that take a vector and leave an array all come here. They differ just in how
// the elements are given and in the text for a missing one.
template<class Chosen> static Ref<LinearArray> row(const Document* document, const Arg<Chosen>& chosen,
                                                   const char* missing, int number, bool moveToLast,
                                                   const XYZ& moveVec) {
  // The checks sit inside make and not before it, so that what they throw passes through the outer
  // call just as what the engine throws does.
  const auto make = [&] {
    requireRow(chosen, missing, number, moveVec);
    return array<LinearArray>(document, chosen, moveToLast, [&](auto& d, const Ids& ids, ArrayAnchorMember anchor) {
      return eng::Pattern::create(d, ids, number, moveVec, anchor);
    });
  };
  // The place kept in chosen.info goes along to call. The round forms give none.
  return call(make, chosen.info.at);
}
// Checks and anchor are those of row, so both refuse the same input in the same order. Only the
// engine function and the result differ.
template<class Chosen> static Ref<ElementSet> rowOfCopies(const Document* document, const Arg<Chosen>& chosen,
                                                          const char* missing, int number, bool moveToLast,
                                                          const XYZ& moveVec) {
  const auto make = [&] {
    requireRow(chosen, missing, number, moveVec);
    return copies(document, chosen, moveToLast, [&](auto& d, const Ids& ids, ArrayAnchorMember anchor) {
      return eng::Pattern::arrayElementsWithoutAssociation(d, ids, number, moveVec, anchor);
    });
  };
  return call(make, chosen.info.at);
}
// No requireRow here: a number below 1 is not caught before the engine gets it, and a missing
// element is left to repeat.
template<class Chosen> static Ref<RadialArray> round(const Document* document, const Arg<Chosen>& chosen, int number,
                                                     bool moveToLast, double angle) {
  return call([&] {
    return array<RadialArray>(document, chosen, moveToLast, [&](auto& d, const Ids& ids, ArrayAnchorMember anchor) {
      // The caller gives only an angle, so the axis is worked out from the same ids that are
      // repeated, before the engine adds copies that would widen the extent.
      return eng::RadialArray::create(d, ids, number, axisOf(d, ids), angle, anchor);
    });
  });
}
// Takes its axis as round does, so the copies stand where the members of such an array would.
template<class Chosen> static Ref<ElementSet> roundOfCopies(const Document* document, const Arg<Chosen>& chosen,
                                                            int number, bool moveToLast, double angle) {
  return call([&] {
    return copies(document, chosen, moveToLast, [&](auto& d, const Ids& ids, ArrayAnchorMember anchor) {
      return eng::RadialArray::arrayElementsWithoutAssociation(d, ids, number, axisOf(d, ids), angle, anchor);
    });
  });
}

// --- the members, a form each

Ref<LinearArray> Document::Array(const Ref<ElementSet>& elements, int number, bool moveToLast, const XYZ& moveVec) {
  // The type of the last argument chooses the shape: a vector makes a row, an angle a ring about
  // the upright axis.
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
// No text for a missing argument is passed on, unlike in the forms with a vector.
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
// Gives a set of elements instead of an array, so there is nothing through which their number or
// distance could be changed later.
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
// Turns about the middle of all the elements given, not about each one's own.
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
Ref<ElementSet> Document::ArrayWithoutAssociate(ElementId elementId, int number, bool moveToLast, double angle) {
  return roundOfCopies(this, ARG(elementId), number, moveToLast, angle);
}

}  // namespace Vantrel::Tarsil::DB
