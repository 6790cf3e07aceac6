// What stands in curtain grids: panels in their cells, mullions on their lines.
#pragma once
#include "interface/DB/families/Family.h"

namespace Vantrel::Engine {
class SysMullionFamSym;
class SysPanelFamSym;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class Transform;

class PanelType : public FamilySymbol {
public:
  using Engine = Vantrel::Engine::SysPanelFamSym;
  using FamilySymbol::FamilySymbol;
};

class MullionType : public FamilySymbol {
public:
  using Engine = Vantrel::Engine::SysMullionFamSym;
  using FamilySymbol::FamilySymbol;
};

class Panel : public FamilyInstance {
public:
  using FamilyInstance::FamilyInstance;
  Ref<FamilyInstance> get_AsFamilyInstance() const;
  bool get_Lockable() const;                 // the type of its host says what stands there
  Ref<DB::PanelType> get_PanelType() const;  // null: it is of a loaded family
  void set_PanelType(const Ref<DB::PanelType>& value);
  Ref<DB::Transform> get_Transform() const;
  // The lines before its cell; invalid: that is the border. Of a panel in no grid, both stay as they are.
  void GetRefGridLines(ElementId& uGridLineId, ElementId& vGridLineId) const;
};

class Mullion : public FamilyInstance {
public:
  using FamilyInstance::FamilyInstance;
  Ref<FamilyInstance> get_AsFamilyInstance() const;
  bool get_Lockable() const;
  bool get_Lock() const;  // it is what the type of its host says
  void set_Lock(bool lock);
  Ref<DB::MullionType> get_MullionType() const;
  void set_MullionType(const Ref<DB::MullionType>& value);  // of one that is not locked
  Ref<Curve> get_LocationCurve() const;                     // null: its place is too short for it
  void JoinMullion() const;                                 // it goes through where it meets others
  void BreakMullion() const;                                // it stops there
};

}  // namespace Vantrel::Tarsil::DB
