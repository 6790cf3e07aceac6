/*
 * Serves piping systems and their types. A system has no fluid of its own: its fluid and
 * temperature lie in its type, found by typeId at each call, so setting them on one system changes
 * them for all systems of that type. What the network yields, such as flow, pressure and joints,
 * comes from helpers that work on the system itself. When the type is not found, some calls throw
 * and others fall back on an empty answer.
 */
#include "interface/DB/networks/PipingSystem.h"
#include "interface/core/checks.h"
#include "interface/DB/networks/systems.h"

namespace Vantrel::Tarsil::DB::Plumbing {

using namespace Exceptions;
using EngineType = eng::QynPipingSystemType;

// --- types

#define SYMBOL(Name, field)                                                                                 \
  Mechanical::RiseDropSymbol PipingSystemType::get_##Name() const { return get<&EngineType::field>(this); } \
  void PipingSystemType::set_##Name(const Symbol& symbol) { setSymbol<&EngineType::field>(this, symbol, #field); }
// Each of these lines makes a getter and a setter; the second argument is the engine's field and
// also the name under which the setter's argument goes.
SYMBOL(TwoLineRiseType, twoLineRise)
SYMBOL(TwoLineDropType, twoLineDrop)
SYMBOL(SingleLineBendRiseType, bendRise)
SYMBOL(SingleLineBendDropType, bendDrop)
SYMBOL(SingleLineJunctionRiseType, junctionRise)
SYMBOL(SingleLineJunctionDropType, junctionDrop)
#undef SYMBOL

FlowConversionMode PipingSystemType::get_FlowConversionMethod() const { return get<&EngineType::flowConversion>(this); }
void PipingSystemType::set_FlowConversionMethod(const FlowConversionMode& flowConversionMethod) {
  call([&] {
    // The enumeration can hold a number that names no member, so it is checked before it is
    // stored.
    requireMember(flowConversionMethod, "flowConversionMethod");
    set<&EngineType::flowConversion>(this, ARG(flowConversionMethod));
  });
}
double PipingSystemType::get_FluidTemperature() const { return get<&EngineType::fluidTemperature>(this); }
void PipingSystemType::set_FluidTemperature(const double& fluidTemperature) {
  set<&EngineType::fluidTemperature>(this, ARG(fluidTemperature));
}
ElementId PipingSystemType::get_FluidType() const { return get<&EngineType::fluidTypeId>(this); }
void PipingSystemType::set_FluidType(const ElementId& fluidType) {
  call(
      [&](ElementId id) {
        // The default id passes without a lookup and leaves the type with no fluid; another id
        // must name a fluid type in this document.
        if (!(id == ElementId()) && !documentOf(this).find<eng::QynFluidType>(id))
          throw ArgumentException("The id names no fluid.", "fluidType", FunctionId::ofMember());
        set<&EngineType::fluidTypeId>(this, ARG(fluidType));
      },
      ARG(fluidType));
}
bool PipingSystemType::ValidateRiseDropSymbolType(Mechanical::RiseDropSymbol risedropType) const {
  return call([&] { return engine(this).allows(risedropType); });
}
Ref<PipingSystemType> PipingSystemType::Create(const Ref<Document>& ADoc, MEPSystemClassification systemClassification,
                                               const String& name) {
  return call([&](const auto&...) { return newSystemType<PipingSystemType>(ADoc, systemClassification, name); },
              ARG(ADoc), ARG(name));
}

// --- systems

PipeSystemType PipingSystem::get_SystemType() const {
  // A plain cast, so the two enumerations must keep the same numbers for the same kinds.
  return call([&] { return PipeSystemType(engine(this).getClassification()); });
}
void PipingSystem::set_BaseEquipmentConnector(const Ref<Connector>& baseConnector) {
  call([&] { setBaseConnector(this, baseConnector); });
}
Ref<ElementSet> PipingSystem::get_PipingNetwork() const { return networkOf(this); }
double PipingSystem::get_StaticPressure() const { return staticPressureOf(this); }
double PipingSystem::get_Flow() const { return flowOf(this); }
double PipingSystem::get_FixtureUnits() const {
  return call([&] { return eng::needOf(engine(this)).fixtureUnits; });
}
bool PipingSystem::get_IsWellConnected() const { return isWellConnected(this); }
Ref<PipingSystem> PipingSystem::Create(const Ref<Document>& ADocument, ElementId typeId, const String& name) {
  return call([&](const auto&...) { return newSystem<PipingSystem, EngineType>(ADocument, typeId, name); },
              ARG(ADocument), ARG(typeId), ARG(name));
}

// --- its fluid, which its type has

static const EngineType& typeOf(const PipingSystem* system, const char* refusal) {
  // For calls that cannot go on without the type; the caller gives the text, so the exception
  // names the parameter it was after.
  if (const auto* type = documentOf(system).find<EngineType>(engine(system).typeId)) return *type;
  throw InvalidOperationException(refusal, FunctionId::ofMember());
}
static eng::Fluid fluidOf(const PipingSystem* system) {
  const auto* type = documentOf(system).find<EngineType>(engine(system).typeId);
  // For reading density and viscosity: without a type they are those of a default Fluid, and there
  // is no exception.
  return type ? type->getFluid() : eng::Fluid();
}
static const char* const kNoFluid = "Cannot set the BuiltInParameter QYN_PIPE_FLUID_TYPE_PARAM.";
static const char* const kNoTemperature = "Cannot set the BuiltInParameter QYN_PIPE_FLUID_TEMPERATURE_PARAM.";

Ref<Plumbing::FluidType> PipingSystem::get_FluidType() const {
  return call([&] {
    // Null when the type is not found. typeOf is not used, as it would throw.
    const auto* type = documentOf(this).find<EngineType>(engine(this).typeId);
    return type ? wrap<Plumbing::FluidType>(documentOf(this).find(type->fluidTypeId)) : nullptr;
  });
}
void PipingSystem::set_FluidType(const Ref<Plumbing::FluidType>& fluidType) {
  call(
      this,
      [&](const eng::QynFluidType& fluid) {
        const EngineType& type = typeOf(this, kNoFluid);
        type.document().edit(type)->fluidTypeId = fluid.id();
      },
      ARG(fluidType));
}
double PipingSystem::get_FluidTemperature() const {
  return call([&] {
    return typeOf(this, "Cannot get the BuiltInParameter QYN_PIPE_FLUID_TEMPERATURE_PARAM.").fluidTemperature;
  });
}
void PipingSystem::set_FluidTemperature(double fluidTemperature) {
  call([&] {
    // The wrapper is kept in a local because write takes a bare pointer from it. A missing type
    // and a failed write end in the same text.
    const auto type = wrap<PipingSystemType>(&typeOf(this, kNoTemperature));
    requireDone(write<&EngineType::fluidTemperature>(type.ptr(), fluidTemperature), kNoTemperature);
  });
}
double PipingSystem::get_FluidDensity() const {
  return call([&] { return fluidOf(this).density; });
}
double PipingSystem::get_FluidViscosity() const {
  return call([&] { return fluidOf(this).viscosity; });
}

}  // namespace Vantrel::Tarsil::DB::Plumbing
