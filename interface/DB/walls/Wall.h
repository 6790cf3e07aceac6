#pragma once
#include "interface/DB/hosts/HostObject.h"

namespace Vantrel::Engine {
class VWall;
}
namespace Vantrel::Tarsil::DB {

class WallType;

class Wall : public HostObject {
public:
  using Engine = Vantrel::Engine::VWall;
  using HostObject::HostObject;
  Ref<DB::WallType> get_WallType() const;
  void set_WallType(const Ref<DB::WallType>& wallType);
  double get_Width() const;
  XYZ get_Orientation() const;  // out of its outer side, where it starts
  bool get_Flipped() const;
  void flip();
  StructuralWallUsage get_StructuralUsage() const;
  void set_StructuralUsage(StructuralWallUsage usage);
};

}  // namespace Vantrel::Tarsil::DB
