// The points by which components are placed, under the names that their family gives them.
#pragma once
#include <string>
#include "engine/geometry/name.h"
#include "engine/geometry/vec.h"
#include "foundation/Ownership.h"

namespace Vantrel::Engine {

class ADocument;
class FamilyInstance;
class FamilySymbol;

struct FamilyPointLocation {
  std::string name;  // or its number, where nobody has named it
  geo::Trf trf;
};
struct FamilyPointPlacementReference : FamilyPointLocation {
  geo::Reference reference;  // to what gives it its place
  WeakPointer<ADocument> document;
};

// In the family, as it is drawn with the values of this type. None: the family is not placed by points.
std::vector<FamilyPointLocation> getFamilyPointLocations(const FamilySymbol& type);
// In the model.
std::vector<FamilyPointPlacementReference> getFamilyPointPlacementReferences(const FamilyInstance& instance);

}  // namespace Vantrel::Engine
