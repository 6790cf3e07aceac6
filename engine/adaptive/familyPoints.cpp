/*
 * Lists the placement points of a family with names and transforms, either as the family is drawn
 * for one type or as an instance has them in the model. Shape handles are left out of both lists.
 * Names come from the family's points and are matched to an instance's places by index.
 */
#include "engine/adaptive/familyPoints.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/adaptive/FittedInstance.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/shape.h"

namespace Vantrel::Engine {

static AdaptivePoints::Points placing(AdaptivePoints::Points points) {
  return AdaptivePoints::ofType(std::move(points), AdaptivePointType::PlacementPoint);
}
static FamilyPointLocation located(const ReferencePoint& named, const geo::Frame& at) {
  // An unnamed point with the number 3 is called "3".
  const std::string name = named.name;
  return {name.empty() ? std::to_string(named.number) : name, {at.x, at.y, at.z(), at.origin}};
}
static std::vector<FamilyPointLocation> locate(const AdaptivePoints::Points& points) {
  std::vector<FamilyPointLocation> all;
  for (const ReferencePoint* p : points) all.push_back(located(*p, p->getFrame()));
  return all;
}

std::vector<FamilyPointLocation> getFamilyPointLocations(const FamilySymbol& type) {
  const Family& family = type.document().at<Family>(type.familyId);
  // The points as the family has them now. They remain the answer if there is no definition or if
  // it fails to regenerate.
  std::vector<FamilyPointLocation> all = locate(placing(AdaptivePoints::of(family)));
  if (family.definition && !all.empty())
    drawShape(type, type.instanceValues, [&](ADocument& definition) {
      // Read inside the callback, while the definition has the values of this type.
      if (definition.regenerate() == Err::None) all = locate(placing(AdaptivePoints::of(definition)));
    });
  return all;
}

std::vector<FamilyPointPlacementReference> getFamilyPointPlacementReferences(const FamilyInstance& instance) {
  std::vector<FamilyPointPlacementReference> all;
  const auto* fitted = cast<FittedInstance>(&instance);
  const FamilySymbol* type = instance.getMasterFamilySymbol();
  // Not an instance with places, or without a type: the list is empty.
  if (!fitted || !type) return all;
  ADocument& document = instance.document();
  const auto named = placing(AdaptivePoints::of(document.at<Family>(type->familyId)));
  const std::vector<geo::Frame> places = fitted->getPlaces();
  // Placement points come first among the places, so the shorter list cuts off the handles. With 3
  // placement points and 2 handles there are 5 places, of which 3 are told.
  for (std::size_t i = 0; i < std::min(named.size(), places.size()); ++i)
    all.push_back({located(*named[i], places[i]), fitted->referToPlace(i), WeakPointer(&document)});
  return all;
}

}  // namespace Vantrel::Engine
