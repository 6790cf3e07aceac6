/*
 * Declares the interface's handle to a family instance, with its type, host, orientation and
 * flips; the engine class is only named ahead, so including this does not pull in its header.
 */
#pragma once
#include "interface/DB/types/Instance.h"

namespace Vantrel::Engine {
class FamilyInstance;
}
namespace Vantrel::Tarsil::DB {

class FamilySymbol;

class FamilyInstance : public Instance {
public:
  using Engine = Vantrel::Engine::FamilyInstance;
  using Instance::Instance;
  Ref<FamilySymbol> get_Symbol() const;
  void set_Symbol(const Ref<FamilySymbol>& symbol);
  Ref<Element> get_Host() const;
  XYZ get_HandOrientation() const;
  XYZ get_FacingOrientation() const;
  bool get_Mirrored() const;
  bool flipHand();
  bool flipFacing();
  Ref<DB::Location> get_Location() const override;
};

}  // namespace Vantrel::Tarsil::DB
