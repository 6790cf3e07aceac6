/*
 * Keeps a component's reference points in step with the adaptive points of its family, and takes
 * its places from their frames. The points are elements of their own, tied to the component by
 * componentId and looked up again whenever they are needed. Creation and regeneration both go
 * through renewPoints, which makes the missing points and removes the surplus ones before the
 * shape is drawn from them. A regenerated component is then noted in Renewed, where checkPoints
 * finds it.
 */
#include "engine/adaptive/AdaptiveInstance.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/Renewed.h"
#include "engine/elements/shapes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/shape.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;
using Points = AdaptivePoints::Points;

ElementId AdaptiveInstance::create(ADocument& document, const FamilySymbol& symbol) {
  // Tested before anything is added, so a refused family leaves the document as it was.
  if (AdaptivePoints::of(document.at<Family>(symbol.familyId)).empty()) return {};
  const auto made = document.add<AdaptiveInstance>();
  made->typeId = symbol.id();
  // The type must be set by now: renewPoints finds the family through typeId, and would make no
  // points without it.
  made->renewPoints(document);
  return made->id();
}

Points AdaptiveInstance::getPoints() const {
  Points points = document().users<&ReferencePoint::componentId>(id());
  // The same key as in AdaptivePoints::of, so that index i means the same point here and in the
  // family.
  std::stable_sort(points.begin(), points.end(), [](const ReferencePoint* a, const ReferencePoint* b) {
    return std::pair(a->adaptiveType, a->number) < std::pair(b->adaptiveType, b->number);
  });
  return points;
}

std::vector<Frame> AdaptiveInstance::getPlaces() const {
  std::vector<Frame> places;
  for (const ReferencePoint* p : getPoints()) places.push_back(p->getFrame());
  return places;
}

Err AdaptiveInstance::moveBy(const geo::Trf& by, bool unHost) const {
  // Refused before the first edit, so a scale of 2 changes neither the points nor the component.
  if (!by.isConformal() || std::abs(by.scale() - 1) > geo::kNear) return Err::Unfit;
  const auto self = document().edit(*this);
  for (const ReferencePoint* p : getPoints()) {
    const auto point = document().edit(*p);
    // A point hosted by another point keeps that host even when unHost is set. Shape handles so
    // stay bound to the first point.
    if (unHost && p->host.kind != PointHost::FromPoint) point->setHost({});
    point->transform(by);
  }
  self->transform(by);
  return Err::None;
}

// New ones stand as they do in the family, as seen from the first. Shape handles keep their distance to that until
// somebody moves them.
void AdaptiveInstance::renewPoints(ADocument& document) const {
  const auto* symbol = document.find<FamilySymbol>(typeId);
  const Points there = getPoints();
  // Without a type the wanted points are those that are there, and the comparison below ends the
  // work.
  const Points wanted = symbol ? AdaptivePoints::of(document.at<Family>(symbol->familyId)) : there;
  const auto isSame = [](const ReferencePoint* a, const ReferencePoint* b) {
    return a->adaptiveType == b->adaptiveType && a->number == b->number;
  };
  // Lengths are compared too, so one point more or less is noticed. A family with no adaptive
  // points left removes none here.
  if (wanted.empty() || std::equal(wanted.begin(), wanted.end(), there.begin(), there.end(), isSame)) return;
  const auto among = [&](const Points& points, const ReferencePoint* p) {
    return std::find_if(points.begin(), points.end(), [&](const ReferencePoint* q) { return isSame(p, q); });
  };
  std::vector<ElementId> surplus;
  for (auto p = there.begin(); p != there.end(); ++p)  // also copies: each point is there once
    if (among(wanted, *p) == wanted.end() || among(there, *p) != p) surplus.push_back((*p)->id());
  // A move only, without a turn. If the first point is at x = 10 and its model in the family at x
  // = 2, a new one from x = 5 comes to x = 13.
  const Vec shift = there.empty() ? Vec() : geo::toVec(there[0]->position) - geo::toVec(wanted[0]->position);
  ElementId first = there.empty() ? ElementId() : there[0]->id();
  for (const ReferencePoint* p : wanted) {
    if (among(there, p) != there.end()) continue;
    const Frame own = p->getFrame();
    const ElementId made = ReferencePoint::create(document, {own.origin + shift, own.x, own.y});
    const auto point = document.edit(document.at<ReferencePoint>(made));
    point->componentId = id();
    point->adaptiveType = p->adaptiveType;
    point->number = p->number;
    if (first == ElementId()) first = made;
    // The point that the others are measured from cannot be its own host.
    if (p->adaptiveType != AdaptivePointType::ShapeHandlePoint || made == first) continue;
    point->host = PointHost{PointHost::FromPoint, {{first}, {}}}.movedTo(document, own.origin + shift);
    point->constraint = p->constraint;
  }
  // Last, because the loop above still searches the old points.
  document.remove(surplus);
}

void AdaptiveInstance::regenerate(ADocument& document) const {
  // Before the parent's part, which reads the places to set the position.
  renewPoints(document);
  Parent::regenerate(document);
  Renewed<AdaptiveInstance>::note(document, *this);
}

// Two of its points lie in one place, and nothing can be drawn between them.
static void checkPoints(ADocument& document) {
  Renewed<AdaptiveInstance>::each(document, [&](const AdaptiveInstance& e) {
    const std::vector<Frame> places = e.getPlaces();
    bool meet = false;
    for (std::size_t i = 0; i < places.size(); ++i)
      for (std::size_t j = 0; j < i; ++j) meet |= near(places[i].origin, places[j].origin);
    const FamilySymbol* type = meet ? e.getMasterFamilySymbol() : nullptr;
    const auto* family = type ? document.find<Family>(type->familyId) : nullptr;
    // Warns only where the family has a solid and this instance has none. A family of mere lines
    // gives no warning, nor do meeting points that still leave a solid.
    if (family && family->definition && solidsOf(e).empty() &&
        isSolid(family->definition->getDocument(document.application())))
      document.postFailure(
          FailureMessage(BuiltInFailures::FamilyFailures::CantPlaceInstanceWarning).setFailingElement(e.id()));
  });
}
std::span<const Check> AdaptiveInstance::getChecks() const {
  static constexpr Check all[]{checkPoints};
  return all;
}

}  // namespace Vantrel::Engine
