// Walls, their types, and what is done to their ends.
#pragma once
#include "interface/DB/hosts/HostObject.h"
#include "runtime/enumerations/Walls.h"
#include "runtime/Object.h"

namespace Vantrel::Engine {
class VWall;
class WallType;
}
namespace Vantrel::Tarsil::DB {

namespace Structure {
using DB::StructuralWallUsage;  // where add-ins look for it
}
class CurtainGrid;

class WallType : public HostObjAttributes {
public:
  using Engine = Vantrel::Engine::WallType;
  using HostObjAttributes::HostObjAttributes;
  WallKind get_Kind() const;
  double get_Width() const;
};

// A stacked wall and those that it consists of are all walls. Only these have a shape, an area, a volume and materials,
// so that whoever adds up all walls counts each once.
class Wall : public HostObject {
public:
  using Engine = Vantrel::Engine::VWall;
  using HostObject::HostObject;
  Ref<DB::WallType> get_WallType() const;
  void set_WallType(const Ref<DB::WallType>& wallType);
  double get_Width() const;
  Ref<DB::CurtainGrid> get_CurtainGrid() const;  // null: it is no curtain wall
  XYZ get_Orientation() const;                   // out of its outer side, where it starts
  bool get_Flipped() const;
  void flip();
  StructuralWallUsage get_StructuralUsage() const;
  void set_StructuralUsage(StructuralWallUsage usage);
};

class WallUtils : public Object {  // whether the ends of walls (0 and 1) join other walls
  WallUtils() = delete;
public:
  static void DisallowWallJoinAtEnd(const Ref<Wall>& wall, int end);
  static void AllowWallJoinAtEnd(const Ref<Wall>& wall, int end);
  static bool IsWallJoinAllowedAtEnd(const Ref<Wall>& wall, int end);
};

}  // namespace Vantrel::Tarsil::DB
