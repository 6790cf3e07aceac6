// How a document moves, turns and mirrors its elements. They are given in four forms: a set, ids, an element, an id.
#include "engine/placement/ElementTransformUtils.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using Ids = std::vector<ElementId>;
using Utils = eng::ElementTransformUtils;

// Does something to the elements: true for none at all, false for what the engine refuses.
template<class Chosen, class F> static bool done(const Document* document, const Arg<Chosen>& chosen, F operation) {
  // idsOf() brings the four forms down to a list of ids, so each operation is written once, for a
  // list. With an empty list the operation is not run at all.
  return call(
      document,
      [&](const auto& elements) {
        const Ids ids = idsOf(elements);
        return ids.empty() || moved(engine(document), [&] { operation(engine(document), ids); });
      },
      chosen);
}

// The translation is checked before the elements are looked at, so a missing one is refused even
// when there is nothing to move. The check sits inside go, and thus under call() like the rest.
template<class Chosen> static bool moveChosen(const Document* document, const Arg<Chosen>& chosen, const XYZ& by) {
  const auto go = [&] {
    requireGiven(by);
    return done(document, chosen, [&](eng::ADocument& d, const Ids& ids) { Utils::moveElements(d, ids, by); });
  };
  return call(go, chosen.info.at);
}

template<class Chosen>
static bool rotateChosen(const Document* document, const Arg<Chosen>& chosen, const Ref<Line>& axis, double angle) {
  const auto go = [&] {
    requireGiven(axis);
    return done(document, chosen, [&](eng::ADocument& d, const Ids& ids) {
      // Happens within the operation, so the line stays as it was if no elements are given. A
      // read-only line is used as it is.
      if (!axis->get_IsReadOnly()) axis->MakeUnbound();  // the caller's line, too
      Utils::rotateElements(d, ids, engine(axis), angle);
    });
  };
  return call(go, chosen.info.at);
}

// The plane goes through the origin of the face, at right angles to its normal. A reference to
// something else than a flat face, such as a whole wall, has no such plane and is refused.
static eng::geo::Frame planeOf(const Ref<Reference>& reference) {
  const Ref<PlanarFace> face = as<PlanarFace>(reference->get_GeometryObject());
  if (!face) throw ArgumentException("", "");
  return eng::geo::Frame::onNormal(eng::geo::toVec(face->get_Origin()), eng::geo::toVec(face->get_Normal()));
}

template<class Chosen>
static bool mirrorChosen(const Document* document, const Arg<Chosen>& chosen, const Ref<Reference>& reference) {
  // The order decides what a caller gets: a null reference is refused even for no elements, but
  // with none the answer is true before the face is looked at. Only then come the question whether
  // the elements can be mirrored and the plane. Both throw outside moved(), so they reach the
  // caller as exceptions and not as false.
  return call(
      document,
      [&](const auto& elements) {
        requireGiven(reference);
        const Ids ids = idsOf(elements);
        if (ids.empty()) return true;
        eng::ADocument& d = engine(document);
        if (!Utils::canMirrorElements(d, ids)) throw ArgumentException("", "");
        const eng::geo::Frame plane = planeOf(reference);
        return moved(d, [&] { Utils::mirrorElements(d, ids, plane); });
      },
      chosen);
}

bool Document::Mirror(const Ref<ElementSet>& elements, const Ref<Line>& line) {
  return call([&] {
    requireGiven(line);
    return done(this, ARG(elements), [&](eng::ADocument& d, const Ids& ids) {
      // The mirror is the upright plane that holds the line: its normal is the direction crossed
      // with the vertical. For a line along x that gives (0, -1, 0), so with the line at y = 1 a
      // point at y = 0 lands at y = 2.
      const auto along = std::get<eng::geo::Line>(engine(line).shape());
      Utils::mirrorElements(d, ids, eng::geo::Frame::onNormal(along.origin, cross(along.direction, {0, 0, 1})));
    });
  });
}

// --- the members, a form each

bool Document::Move(const Ref<ElementSet>& elements, const XYZ& translationVec) {
  return moveChosen(this, ARG(elements), translationVec);
}
bool Document::Move(const std::vector<ElementId>& ids, const XYZ& xyz) {
  // Here both arguments pass through call() before moveChosen() is entered; the other forms leave
  // that to moveChosen().
  return call([&](auto&, auto&) { return moveChosen(this, ARG(ids), xyz); }, ARG(ids), ARG(xyz));
}
bool Document::Move(const Ref<DB::Element>& element, const XYZ& translationVec) {
  return moveChosen(this, ARG(element), translationVec);
}
bool Document::Move(ElementId elementId, const XYZ& translationVec) {
  return moveChosen(this, ARG(elementId), translationVec);
}
// The axis is handed on without ARG in each of the four forms, so rotateChosen() is where a null
// one is caught.
bool Document::Rotate(const Ref<ElementSet>& elements, const Ref<Line>& axis, double angle) {
  return rotateChosen(this, ARG(elements), axis, angle);
}
bool Document::Rotate(const std::vector<ElementId>& ids, const Ref<Line>& axis, double angle) {
  return rotateChosen(this, ARG(ids), axis, angle);
}
bool Document::Rotate(const Ref<DB::Element>& element, const Ref<Line>& axis, double angle) {
  return rotateChosen(this, ARG(element), axis, angle);
}
bool Document::Rotate(ElementId elementId, const Ref<Line>& axis, double angle) {
  return rotateChosen(this, ARG(elementId), axis, angle);
}
bool Document::Mirror(const Ref<ElementSet>& elements, const Ref<Reference>& reference) {
  return mirrorChosen(this, ARG(elements), reference);
}
bool Document::Mirror(const std::vector<ElementId>& ids, const Ref<Reference>& reference) {
  return mirrorChosen(this, ARG(ids), reference);
}
bool Document::Mirror(const Ref<DB::Element>& element, const Ref<Reference>& reference) {
  return mirrorChosen(this, ARG(element), reference);
}
bool Document::Mirror(ElementId elementId, const Ref<Reference>& reference) {
  return mirrorChosen(this, ARG(elementId), reference);
}

}  // namespace Vantrel::Tarsil::DB
