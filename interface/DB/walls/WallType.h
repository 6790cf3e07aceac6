/*
 * Declares the wrapper for a wall type of the engine; its Engine alias ties it to the class it
 * reads.
 */
#pragma once
#include "interface/DB/hosts/HostObjAttributes.h"
#include "runtime/Walls.h"

namespace Vantrel::Engine {
class WallType;
}
namespace Vantrel::Tarsil::DB {

class WallType : public HostObjAttributes {
public:
  using Engine = Vantrel::Engine::WallType;
  using HostObjAttributes::HostObjAttributes;
  WallKind get_Kind() const;
  double get_Width() const;
};

}  // namespace Vantrel::Tarsil::DB
