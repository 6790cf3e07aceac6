// Floors, ceilings and foundation slabs, and their types.
#pragma once
#include "interface/DB/hosts/HostObject.h"
#include "runtime/enumerations/Hosts.h"

namespace Vantrel::Engine {
class CeilingAndFloor;
class Floor;
class FloorAttributes;
}
namespace Vantrel::Tarsil::DB {

class ElementArray;
class SlabShapeEditor;

class CeilingAndFloor : public HostObject {
public:
  using Engine = Vantrel::Engine::CeilingAndFloor;
  using HostObject::HostObject;
};

class FloorType : public HostObjAttributes {
public:
  using Engine = Vantrel::Engine::FloorAttributes;
  using HostObjAttributes::HostObjAttributes;
  bool get_IsFoundationSlab() const;
};

class Floor : public HostObject {
public:
  using Engine = Vantrel::Engine::Floor;
  using HostObject::HostObject;
  Ref<DB::FloorType> get_FloorType() const;
  void set_FloorType(const Ref<DB::FloorType>& value);
  Structure::SlabFoundationType get_StructuralUsage() const;  // 0 when it carries nothing
  void set_StructuralUsage(Structure::SlabFoundationType usage);
  double get_SpanDirectionAngle() const;  // radians, from the x axis of the model
  void set_SpanDirectionAngle(double angle);
  Ref<ElementArray> get_SpanDirectionSymbols() const;
  Ref<DB::SlabShapeEditor> get_SlabShapeEditor() const;  // null for one that slopes or has round sides
  // On its upper or lower side, above or below a point. Null: the floor does not reach there.
  XYZ GetVerticalProjectionPoint(const XYZ& modelLocation, FloorFace floorFace) const;
  XYZ GetNormalAtVerticalProjectionPoint(const XYZ& modelLocation, FloorFace floorFace) const;
};

}  // namespace Vantrel::Tarsil::DB
