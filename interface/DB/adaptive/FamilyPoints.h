// The points by which a component is placed: where its family has them, and what they are in the model. Both tell what
// was so when somebody asked.
#pragma once
#include "interface/core/Held.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
struct FamilyPointLocation;
struct FamilyPointPlacementReference;
}
namespace Vantrel::Tarsil::DB {

class Reference;
class Transform;

class FamilyPointLocation : public Owning<Vantrel::Engine::FamilyPointLocation, APIObject> {
public:
  using Owning::Owning;
  String get_Name() const;
  Ref<Transform> get_Location() const;  // from the point to the family
};

class FamilyPointPlacementReference : public Owning<Vantrel::Engine::FamilyPointPlacementReference, APIObject> {
public:
  using Owning::Owning;
  String get_Name() const;
  Ref<Transform> get_Location() const;        // from the point to the model
  Ref<Reference> get_PointReference() const;  // to the ReferencePoint, or the tile of a surface; null: gone
};

}  // namespace Vantrel::Tarsil::DB
