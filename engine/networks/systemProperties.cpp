// What air and piping systems tell of themselves: parameters that can be scheduled and filtered.
#include "engine/elements/Properties.h"
#include "engine/networks/Flows.h"
#include "engine/networks/systems.h"
#include "engine/runs/classifications.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// Counts the owners of the members, as getMemberOwners gives them.
static int countMembers(const QynSystem& system) { return int(system.getMemberOwners().size()); }
// A system without base equipment gives an invalid id.
static ElementId equipmentOf(const QynSystem& system) {
  const Element* equipment = system.getBaseEquipment();
  return equipment ? equipment->id() : ElementId();
}
// Empty if the classification is not among the known ones.
static std::string classNameOf(const QynSystem& system) {
  const ClassificationInfo* info = find(system.getClassification());
  return info ? info->name : "";
}
// The pressure comes from the document's Flows overview, which regards the network, not from a
// field of the system.
static double staticPressureOf(const QynSystem& system) {
  return system.document().overview<Flows>().getStaticPressure(system);
}
// Serves ducts and pipes alike, each under a parameter of its own.
static double flowNeededBy(const QynSystem& system) { return flowOf(system); }
static double unitsNeededBy(const QynSystem& system) { return needOf(system).fixtureUnits; }

// What both kinds of system tell. As the type of p depends on S, the word template is needed
// before add.
template<class S> static void addShared(Properties<S>& p) {
  p.template add<countMembers>(QYN_SYSTEM_NUM_ELEMENTS_PARAM);
  p.template add<equipmentOf>(QYN_SYSTEM_BASE_ELEMENT_PARAM);
  p.template add<classNameOf>(QYN_SYSTEM_CLASSIFICATION_PARAM);
}
void QynHvacSystem::properties(Properties<QynHvacSystem>& p) {
  addShared(p);
  p.add<flowNeededBy>(QYN_DUCT_FLOW_PARAM);
  p.add<staticPressureOf>(QYN_DUCT_STATIC_PRESSURE);
}

// Null if the system's type is not found; the functions below each have an answer for that.
static const QynPipingSystemType* typeOfPipes(const QynPipingSystem& system) {
  return system.document().find<QynPipingSystemType>(system.typeId);
}
// The id is given as the type holds it, so it can be invalid although getFluid still finds a fluid
// to use.
static ElementId fluidTypeOf(const QynPipingSystem& system) {
  const auto* type = typeOfPipes(system);
  return type ? type->fluidTypeId : ElementId();
}
// Without a type this is 0 and not the 293.15 kelvins that a new type starts with.
static double temperatureOf(const QynPipingSystem& system) {
  const auto* type = typeOfPipes(system);
  return type ? type->fluidTemperature : 0;
}
// The field is a template argument, so each property of the fluid gets a function of its own that
// add can take. Without a type the value is 0.
template<double Fluid::*field> static double ofFluid(const QynPipingSystem& system) {
  const auto* type = typeOfPipes(system);
  return type ? type->getFluid().*field : 0;
}
// These values are read through the type at each call, so systems of one type share fluid and
// temperature.
void QynPipingSystem::properties(Properties<QynPipingSystem>& p) {
  addShared(p);
  p.add<flowNeededBy>(QYN_PIPE_FLOW_PARAM);
  p.add<unitsNeededBy>(QYN_PIPE_SYSTEM_FIXTURE_UNIT_PARAM);
  p.add<staticPressureOf>(QYN_PIPE_STATIC_PRESSURE);
  p.add<fluidTypeOf>(QYN_PIPE_FLUID_TYPE_PARAM);
  p.add<temperatureOf>(QYN_PIPE_FLUID_TEMPERATURE_PARAM);
  p.add<ofFluid<&Fluid::density>>(QYN_PIPE_FLUID_DENSITY_PARAM);
  p.add<ofFluid<&Fluid::viscosity>>(QYN_PIPE_FLUID_VISCOSITY_PARAM);
}

}  // namespace Vantrel::Engine
