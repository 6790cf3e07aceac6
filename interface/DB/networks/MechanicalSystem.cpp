/*
 * Creates air systems and their types, and reads their flow, pressure and network. The methods
 * mostly hand themselves to helpers shared among systems, naming the engine's class or field that
 * is meant. A type has to exist before a system, whose creation asks for the type's id.
 */
#include "interface/DB/networks/MechanicalSystem.h"
#include "interface/DB/networks/systems.h"

namespace Vantrel::Tarsil::DB::Mechanical {

// --- types

RiseDropSymbol MechanicalSystemType::get_RiseDropSettings() const {
  return get<&eng::QynHvacSystemType::riseDrop>(this);
}
void MechanicalSystemType::set_RiseDropSettings(const RiseDropSymbol& symbol) {
  setSymbol<&eng::QynHvacSystemType::riseDrop>(this, symbol, "riseDropSettings");
}
// Only asks and changes nothing, so a symbol can be tried before it is set.
bool MechanicalSystemType::ValidateRiseDropSymbolType(RiseDropSymbol risedropType) const {
  return call([&] { return engine(this).allows(risedropType); });
}
Ref<MechanicalSystemType> MechanicalSystemType::Create(const Ref<Document>& ADoc,
                                                       MEPSystemClassification systemClassification,
                                                       const String& name) {
  return call([&](const auto&...) { return newSystemType<MechanicalSystemType>(ADoc, systemClassification, name); },
              ARG(ADoc), ARG(name));
}

// --- systems

DuctSystemType MechanicalSystem::get_SystemType() const {
  // The classification is converted by its number, so both enumerations must have equal values for
  // the kinds that air systems can be.
  return call([&] { return DuctSystemType(engine(this).getClassification()); });
}
void MechanicalSystem::set_BaseEquipmentConnector(const Ref<Connector>& baseConnector) {
  // Null takes the equipment away. In the air domain, only a connector on mechanical equipment
  // gets through.
  call([&] { setBaseConnector(this, baseConnector); });
}
Ref<ElementSet> MechanicalSystem::get_DuctNetwork() const { return networkOf(this); }
double MechanicalSystem::get_StaticPressure() const { return staticPressureOf(this); }
double MechanicalSystem::get_Flow() const { return flowOf(this); }
bool MechanicalSystem::get_IsWellConnected() const { return isWellConnected(this); }
Ref<MechanicalSystem> MechanicalSystem::Create(const Ref<Document>& ADocument, ElementId typeId, const String& name) {
  return call(
      [&](const auto&...) { return newSystem<MechanicalSystem, eng::QynHvacSystemType>(ADocument, typeId, name); },
      ARG(ADocument), ARG(typeId), ARG(name));
}

}  // namespace Vantrel::Tarsil::DB::Mechanical
