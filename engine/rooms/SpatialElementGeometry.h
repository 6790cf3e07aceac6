// The solid of a room, and what part of each of its faces belongs to which element.
#pragma once
#include "engine/rooms/boundaryOptions.h"
#include "engine/rooms/RoomElem.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

using Tarsil::DB::LinkElementId, Tarsil::DB::SubfaceType;

struct SpatialElementBoundarySubface {
  LinkElementId element{ElementId()};  // invalid: nothing bounds this part
  bool arisesFromFace = false;         // of the element; else a line that only separates rooms is behind it
  SubfaceType type{};
  geo::Extract roomFace{}, subface{}, elementFace{};  // the last: none where it does not arise from one
};

struct SpatialElementGeometryResults {
  geo::Extract solid;
  std::vector<std::vector<SpatialElementBoundarySubface>> subfaces;               // by face
  std::vector<SpatialElementBoundarySubface> at(const geo::Extract& face) const;  // none for those of other solids
};

class SpatialElementGeometryCalculator {
  WeakPointer<ADocument> document_;
public:
  const SpatialElementBoundaryOptions options;
  explicit SpatialElementGeometryCalculator(ADocument& document, SpatialElementBoundaryOptions o = {})
      : document_(&document),
        options(o) {}
  ADocument& document() const { return *document_.ptr(); }
  bool isRoomOrSpace(const RoomElem& room) const { return room.kind != RoomKind::Area; }
  bool canCalculate(const RoomElem& room) const { return isRoomOrSpace(room) && room.getCircuit(); }
  Owner<SpatialElementGeometryResults> calculate(const RoomElem& room) const;  // null: it has no shape
};

}  // namespace Vantrel::Engine
