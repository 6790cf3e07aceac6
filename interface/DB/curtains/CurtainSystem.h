// Curtain grids on faces of masses and other elements.
#pragma once
#include "interface/DB/hosts/HostObject.h"

namespace Vantrel::Engine {
// Declaring the engine classes is enough for the Engine aliases below, so this header needs no
// engine include.
class CurtaSystem;
class CurtaSystemAttr;
class CurtaSystemBase;
}
namespace Vantrel::Tarsil::DB {

class CurtainGridSet;
class Reference;

class CurtainSystemType : public HostObjAttributes {
public:
  using Engine = Vantrel::Engine::CurtaSystemAttr;
  using HostObjAttributes::HostObjAttributes;
};

class CurtainSystemBase : public HostObject {
public:
  using Engine = Vantrel::Engine::CurtaSystemBase;
  using HostObject::HostObject;
};

class CurtainSystem : public CurtainSystemBase {
public:
  using Engine = Vantrel::Engine::CurtaSystem;
  using CurtainSystemBase::CurtainSystemBase;
  Ref<DB::CurtainSystemType> get_CurtainSystemType() const;
  void set_CurtainSystemType(const Ref<DB::CurtainSystemType>& value);
  Ref<CurtainGridSet> get_CurtainGrids() const;  // one for each face; null: there is none
  // The reference must name a face, not an edge, on an element of this system's document;
  // otherwise it throws.
  void AddCurtainGrid(const Ref<Reference>& face) const;
  // Takes the same kind of reference as AddCurtainGrid, but the engine's removal hands back no
  // error code to translate.
  void RemoveCurtainGrid(const Ref<Reference>& face) const;
};

}  // namespace Vantrel::Tarsil::DB
