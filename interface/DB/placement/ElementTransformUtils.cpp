/*
 * Carries out moves, copies, mirrorings and turns on a document through the engine, for one
 * element or for several. Each changing member wraps its arguments in ARG and goes through
 * apply(), which checks that the elements exist and then runs the engine's operation within
 * transform(). Copying goes the same way, but afterwards drops the ids of copies that did not
 * last. The two questions about mirroring change nothing and bypass apply().
 */
#include "interface/DB/placement/ElementTransformUtils.h"
#include "engine/placement/ElementTransformUtils.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using Utils = eng::ElementTransformUtils;
using Ids = std::vector<ElementId>;

// Runs an operation on one element or several; all of it happens, or nothing.
template<class F, class Chosen, class... A>
static void apply(F operation, const Arg<Ref<Document>>& document, const Arg<Chosen>& chosen, const Arg<A>&... how) {
  // The values arrive already turned into what the engine takes: a Plane as a Frame, a Line as a
  // Curve. That is why the small functions below have engine types in their signatures.
  call(
      [&](eng::ADocument& d, const Chosen& ids, auto&... values) {
        // Comes before transform(), so an unknown id is refused before anything is changed, under
        // the name of the caller's own parameter. Ids{ids} makes a list of one from a single id
        // and copies a list.
        requireFound(d, Ids{ids}, chosen.info.argName);
        transform(d, "Regeneration failed.", [&] { operation(d, Ids{ids}, values...); });
      },
      document, chosen, how...);
}
static void move(eng::ADocument& d, const Ids& ids, const XYZ& by) { Utils::moveElements(d, ids, by); }
static void mirror(eng::ADocument& d, const Ids& ids, const eng::geo::Frame& plane) {
  Utils::mirrorElements(d, ids, plane);
}
static void rotate(eng::ADocument& d, const Ids& ids, const eng::geo::Curve& axis, double angle) {
  Utils::rotateElements(d, ids, axis, angle);
}

template<class Chosen>
static Ids copy(const Arg<Ref<Document>>& document, const Arg<Chosen>& chosen, const Arg<XYZ>& translation) {
  // apply() returns nothing, so the operation leaves its result here.
  Ids copies;
  apply([&](eng::ADocument& d, const Ids& ids, const XYZ& by) { copies = Utils::copyElements(d, ids, by); }, document,
        chosen, translation);
  const eng::ADocument& d = document.value->native();
  // Has to wait until apply() is through, as an element may vanish in the course of it. Those that
  // remain keep their order, on which callers rely to find the copy of the first element at the
  // front.
  std::erase_if(copies, [&](ElementId id) { return !d.find(id); });  // a dimension that had too little left to measure
  return copies;
}

bool ElementTransformUtils::CanMirrorElements(const Ref<Document>& ADoc, const Ids& elemIds) {
  // Asks without requireFound() and without transform(): the answer leaves the document as it is.
  return call([](eng::ADocument& d, const Ids& ids) { return Utils::canMirrorElements(d, ids); }, ARG(ADoc),
              ARG(elemIds));
}
bool ElementTransformUtils::CanMirrorElement(const Ref<Document>& ADoc, ElementId elemId) {
  return call([](eng::ADocument& d, ElementId id) { return Utils::canMirrorElements(d, Ids{id}); }, ARG(ADoc),
              ARG(elemId));
}

void ElementTransformUtils::MoveElements(const Ref<Document>& document, const Ids& elementsToMove,
                                         const XYZ& translation) {
  // ARG stands in the public member because it takes the name of the parameter along: a null id is
  // reported as elementsToMove here, but as elementToMove in the form for one element.
  apply(move, ARG(document), ARG(elementsToMove), ARG(translation));
}
void ElementTransformUtils::MoveElement(const Ref<Document>& document, ElementId elementToMove,
                                        const XYZ& translation) {
  apply(move, ARG(document), ARG(elementToMove), ARG(translation));
}

Ids ElementTransformUtils::CopyElements(const Ref<Document>& document, const Ids& elementsToCopy,
                                        const XYZ& translation) {
  return copy(ARG(document), ARG(elementsToCopy), ARG(translation));
}
Ids ElementTransformUtils::CopyElement(const Ref<Document>& document, ElementId elementToCopy, const XYZ& translation) {
  return copy(ARG(document), ARG(elementToCopy), ARG(translation));
}

void ElementTransformUtils::MirrorElements(const Ref<Document>& document, const Ids& elementsToMirror,
                                           const Ref<Plane>& plane) {
  apply(mirror, ARG(document), ARG(elementsToMirror), ARG(plane));
}
void ElementTransformUtils::MirrorElement(const Ref<Document>& document, ElementId elementToMirror,
                                          const Ref<Plane>& plane) {
  apply(mirror, ARG(document), ARG(elementToMirror), ARG(plane));
}

void ElementTransformUtils::RotateElements(const Ref<Document>& document, const Ids& elementsToRotate,
                                           const Ref<Line>& axis, double angle) {
  // The angle is wrapped as well, so one that is not a number is refused by name before the engine
  // sees it.
  apply(rotate, ARG(document), ARG(elementsToRotate), ARG(axis), ARG(angle));
}
void ElementTransformUtils::RotateElement(const Ref<Document>& document, ElementId elementToRotate,
                                          const Ref<Line>& axis, double angle) {
  apply(rotate, ARG(document), ARG(elementToRotate), ARG(axis), ARG(angle));
}

}  // namespace Vantrel::Tarsil::DB
