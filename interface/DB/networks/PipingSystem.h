// Systems of water and other fluids, and their types.
#pragma once
#include "interface/DB/networks/MEPSystem.h"
#include "interface/DB/networks/MEPSystemType.h"

namespace Vantrel::Engine {
class QynFluidType;
class QynPipingSystem;
class QynPipingSystemType;
}
namespace Vantrel::Tarsil::DB::Plumbing {

class FluidType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynFluidType;
  using ElementType::ElementType;
};

class PipingSystemType : public MEPSystemType {
  using Symbol = Mechanical::RiseDropSymbol;
public:
  using Engine = Vantrel::Engine::QynPipingSystemType;
  using MEPSystemType::MEPSystemType;
  PROPERTY(FlowConversionMode, FlowConversionMethod);
  // Where pipes have a body, and where they are drawn as lines: at bends and at branches
  PROPERTY(Symbol, TwoLineRiseType);
  PROPERTY(Symbol, TwoLineDropType);
  PROPERTY(Symbol, SingleLineBendRiseType);
  PROPERTY(Symbol, SingleLineBendDropType);
  PROPERTY(Symbol, SingleLineJunctionRiseType);
  PROPERTY(Symbol, SingleLineJunctionDropType);
  PROPERTY(double, FluidTemperature);  // kelvins
  PROPERTY(ElementId, FluidType);
  bool ValidateRiseDropSymbolType(Mechanical::RiseDropSymbol risedropType) const;
  static Ref<PipingSystemType> Create(const Ref<Document>& ADoc, MEPSystemClassification systemClassification,
                                      const String& name);
};

// Flows are cubic feet per second, densities kilograms per cubic foot. A pascal is 0.3048.
class PipingSystem : public MEPSystem {
public:
  using Engine = Vantrel::Engine::QynPipingSystem;
  using MEPSystem::MEPSystem;
  PipeSystemType get_SystemType() const;
  using MEPSystem::get_BaseEquipmentConnector;
  void set_BaseEquipmentConnector(const Ref<Connector>& baseConnector);  // null: nothing feeds it any more
  Ref<ElementSet> get_PipingNetwork() const;  // the pipes and fittings between its members and what feeds it. Read-only
  double get_StaticPressure() const;          // lost on the worst way
  double get_Flow() const;                    // of all its members, with what their fixture units need
  double get_FixtureUnits() const;
  bool get_IsWellConnected() const;  // joints lead from what feeds it to each member
  // The fluid is that of its type, and of all systems of that
  Ref<Plumbing::FluidType> get_FluidType() const;
  void set_FluidType(const Ref<Plumbing::FluidType>& fluidType);
  double get_FluidTemperature() const;  // kelvins
  void set_FluidTemperature(double fluidTemperature);
  double get_FluidDensity() const;
  double get_FluidViscosity() const;
  static Ref<PipingSystem> Create(const Ref<Document>& ADocument, ElementId typeId, const String& name);
};

}  // namespace Vantrel::Tarsil::DB::Plumbing
