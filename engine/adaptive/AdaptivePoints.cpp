/*
 * Finds the adaptive points of a family and keeps their numbers in order. Each list is read from
 * the document anew and sorted by type and then number. Changing a type or a number comes down to
 * putting the point at its new place in such a list and letting countThrough number the list
 * again.
 */
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/families/Family.h"

namespace Vantrel::Engine::AdaptivePoints {

Points of(const ADocument& familyDocument) {
  Points points;
  familyDocument.each<ReferencePoint>([&](const ReferencePoint& p) {
    // A point with a componentId belongs to a component placed inside this family, and is no
    // adaptive point of the family itself.
    if (p.adaptiveType != AdaptivePointType::ReferencePoint && p.componentId == ElementId()) points.push_back(&p);
  });
  std::sort(points.begin(), points.end(), [](const ReferencePoint* a, const ReferencePoint* b) {
    return std::pair(a->adaptiveType, a->number) < std::pair(b->adaptiveType, b->number);
  });
  return points;
}

Points of(const Family& family) {
  const ADocument& document = family.document();
  if (family.definition) return of(family.definition->getDocument(document.application()));
  // Without a definition only the family that owns its document has points to read; others get an
  // empty list.
  return getOwnerFamily(document) == &family ? of(document) : Points();
}

Points ofType(Points points, AdaptivePointType type) {
  std::erase_if(points, [&](const ReferencePoint* p) { return p->adaptiveType != type; });
  return points;
}

static void countThrough(const Points& points) {
  int number = 0;
  // Edits only what differs: 1, 2, 4 becomes 1, 2, 3 with one edit.
  for (const ReferencePoint* p : points)
    if (++number != p->number) p->document().edit(*p)->number = number;
}

Err make(const ReferencePoint& point, AdaptivePointType type) {
  const Family* family = getOwnerFamily(point.document());
  if (!family || family->is2d() || !isMember(type) || !(point.componentId == ElementId())) return Err::Failed;
  if (point.adaptiveType == type) return Err::None;
  const auto changed = point.document().edit(point);
  changed->adaptiveType = type;
  changed->number = INT32_MAX;  // behind all others
  // Both types are counted, since the old one may have a gap now. Where the new type had 1 and 2,
  // the point becomes 3.
  for (const auto each : {AdaptivePointType::PlacementPoint, AdaptivePointType::ShapeHandlePoint})
    countThrough(ofType(of(point.document()), each));
  // Plain reference points are in neither list, so the large number would stay.
  if (type == AdaptivePointType::ReferencePoint) changed->number = 0;
  return Err::None;
}

Err setNumber(const ReferencePoint& point, int number) {
  Points points = ofType(of(point.document()), AdaptivePointType::PlacementPoint);
  const auto here = std::find(points.begin(), points.end(), &point);
  if (here == points.end() || number < 1 || number > int(points.size())) return Err::Failed;
  points.erase(here);
  // The list is one shorter here, so the highest number allowed inserts at its end. Giving D of A,
  // B, C, D the number 2 makes A, D, B, C.
  points.insert(points.begin() + number - 1, &point);
  countThrough(points);
  return Err::None;
}

}  // namespace Vantrel::Engine::AdaptivePoints
