// The solid of a room or a space, and which elements lie behind its faces.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Rooms.h"

namespace Vantrel::Engine {
class SpatialElementGeometryCalculator;
struct SpatialElementBoundarySubface;
struct SpatialElementGeometryResults;
}
namespace Vantrel::Tarsil::DB {

class Document;
class Face;
class Solid;
class SpatialElement;
class SpatialElementBoundaryOptions;

class SpatialElementBoundarySubface : public Owning<Vantrel::Engine::SpatialElementBoundarySubface> {
public:
  using Owning::Owning;
  LinkElementId get_SpatialBoundaryElement() const;  // invalid: of a free part
  bool get_SubfaceArisesFromElementFace() const;     // false: a line that separates rooms, or a free part
  DB::SubfaceType get_SubfaceType() const;
  Ref<Face> GetSpatialElementFace() const;
  // Without doors, windows and other holes.
  Ref<Face> GetSubface() const;              // the part of that which belongs to the element
  Ref<Face> GetBoundingElementFace() const;  // null: it arises from none
};

// Walls and columns are no part of the solid; what else stands in the room is. Where the document computes volumes, it
// ends at floors, ceilings and roofs, and goes on through their holes up to its own height.
class SpatialElementGeometryResults : public Owning<Vantrel::Engine::SpatialElementGeometryResults> {
public:
  using Owning::Owning;
  Ref<Solid> GetGeometry() const;
  std::vector<Ref<SpatialElementBoundarySubface>> GetBoundaryFaceInfo(const Ref<Face>& face) const;  // of that solid
};

class SpatialElementGeometryCalculator : public Owning<Vantrel::Engine::SpatialElementGeometryCalculator> {
public:
  explicit SpatialElementGeometryCalculator(const Ref<Document>& aDoc);
  SpatialElementGeometryCalculator(const Ref<Document>& aDoc, const Ref<SpatialElementBoundaryOptions>& options);
  // Null: it is not placed or not enclosed.
  Ref<SpatialElementGeometryResults> CalculateSpatialElementGeometry(const Ref<SpatialElement>& spatialElement) const;
  bool IsRoomOrSpace(const Ref<SpatialElement>& spatialElement) const;
  bool CanCalculateGeometry(const Ref<SpatialElement>& spatialElement) const;
  Ref<SpatialElementBoundaryOptions> GetOptions() const;  // a copy
};

}  // namespace Vantrel::Tarsil::DB
