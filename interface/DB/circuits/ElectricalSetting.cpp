/*
 * Lets add-ins read and change the voltages and distribution systems of a project. An
 * ElectricalSetting is a weak handle on the document: it collects the types, adds new ones and
 * removes those not in use. The types read and write their own engine elements. Voltages are volts
 * on this side and are multiplied by kVolt on the way in and divided by it on the way out. The Add
 * methods check ranges, wires and names before they create an element, so a refused call adds
 * nothing.
 */
#include "interface/DB/circuits/ElectricalSetting.h"
#include "engine/circuits/DistributionSys.h"
#include "engine/units/volt.h"
#include "interface/core/elements.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/circuits/named.h"

namespace Vantrel::Tarsil::DB {

Ref<Electrical::ElectricalSetting> Settings::get_ElectricalSetting() const {
  // Each call makes a new object, which is why isSameAs compares documents and not addresses.
  return call([&] { return New<Electrical::ElectricalSetting>(m_wpDocument.getValidPtr()); });
}

}  // namespace Vantrel::Tarsil::DB
namespace Vantrel::Tarsil::DB::Electrical {

using namespace Exceptions;
using eng::kVolt;

ElectricalSetting::ElectricalSetting(Engine& document) : m_wpDocument(&document) {}
bool ElectricalSetting::isSameAs(const Object& other) const {
  const auto* settings = dynamic_cast<const ElectricalSetting*>(&other);
  // With a null document pointer the settings equal nothing, themselves included.
  return settings && m_wpDocument.ptr() && m_wpDocument.ptr() == settings->m_wpDocument.ptr();
}

// --- voltages

double VoltageType::get_ActualValue() const {
  // Undoes the multiplication in requireRange, so an add-in reads back the volts it gave, up to
  // rounding.
  return call([&] { return engine(this).voltage.actual / kVolt; });
}
double VoltageType::get_MinValue() const {
  return call([&] { return engine(this).voltage.least / kVolt; });
}
double VoltageType::get_MaxValue() const {
  return call([&] { return engine(this).voltage.most / kVolt; });
}
// In use means that something in the document refers to this type.
bool VoltageType::get_IsInUse() const { return get<&Engine::isReferenced>(this); }

// Turns volts into model units and refuses a range that cannot be. With 120, 110 and 130 the
// actual value lies between the bounds and passes; with 140, 110 and 130 it lies above the
// greatest and throws.
static eng::VoltageRange requireRange(double actual, double least, double most) {
  const eng::VoltageRange range{actual * kVolt, least * kVolt, most * kVolt};
  if (!range.isPossible())
    throw ArgumentException("actualValue should be less than maxValue and more than minValue.", "",
                            FunctionId::ofMember());
  return range;
}
void VoltageType::SetVoltageValue(double actualValue, double minValue, double maxValue) {
  // The right side of an assignment is evaluated first since C++17, so an impossible range throws
  // before edit is called. The three values change together: going from 110, 120, 130 to 220, 230,
  // 240 one by one would pass through impossible ranges.
  call([&] { edit(this)->voltage = requireRange(actualValue, minValue, maxValue); });
}

Ref<VoltageTypeSet> ElectricalSetting::get_VoltageTypes() const {
  return call([&] { return collect<VoltageTypeSet, VoltageType>(engine(this)); });
}
Ref<VoltageType> ElectricalSetting::AddVoltageType(const String& name, double actualValue, double minValue,
                                                   double maxValue) {
  return call(
      [&](const std::string& text) {
        // The range is checked before the name, so a call that is wrong in both is refused for its
        // range.
        const eng::VoltageRange range = requireRange(actualValue, minValue, maxValue);
        requireNew<VoltageType>(engine(this), text, "A voltage type with the name has already existed in the project.");
        return create<VoltageType>(engine(this), "", [&](eng::ADocument& document) {
          const auto made = document.add<eng::QynVoltageType>();
          made->name = text;
          made->voltage = range;
          // The new element is known by its id from here on; create turns it into the handle that
          // is returned.
          return made->id();
        });
      },
      ARG(name));
}
void ElectricalSetting::RemoveVoltageType(const Ref<VoltageType>& voltageType) {
  removeType(this, ARG(voltageType), "Only voltage type which is not in use can be removed.");
}

// --- distribution

Electrical::ElectricalPhase DistributionSysType::get_ElectricalPhase() const { return get<&Engine::phase>(this); }
void DistributionSysType::set_ElectricalPhase(Electrical::ElectricalPhase phase) {
  call([&] {
    // An enumeration can hold any number cast to it, so a value that is no member is refused
    // before it is stored.
    requireMember(phase);
    set<&Engine::phase>(this, "set electrical phase failed.", ARG(phase));
  });
}
Electrical::ElectricalPhaseConfiguration DistributionSysType::get_ElectricalPhaseConfiguration() const {
  return get<&Engine::configuration>(this);
}
void DistributionSysType::set_ElectricalPhaseConfiguration(Electrical::ElectricalPhaseConfiguration configuration) {
  call([&] {
    requireMember(configuration);
    set<&Engine::configuration>(this, ARG(configuration));
  });
}
int DistributionSysType::get_NumWires() const { return get<&Engine::numWires>(this); }
void DistributionSysType::set_NumWires(int numWires) {
  call([&] {
    // Checked against the phase held now. To go from single phase with 3 wires to three phase with
    // 4, set the phase first: 4 wires are refused as long as the phase is single.
    if (!Engine::allows(engine(this).phase, numWires)) throw ArgumentOutOfRangeException("", "");
    set<&Engine::numWires>(this, "set wire number failed.", ARG(numWires));
  });
}
Ref<VoltageType> DistributionSysType::get_VoltageLineToLine() const {
  // Only the id of the voltage type is stored; the handle is made from it on reading.
  return ref<VoltageType, &Engine::lineToLineId>(this);
}
void DistributionSysType::set_VoltageLineToLine(const Ref<VoltageType>& voltage) {
  set<&Engine::lineToLineId>(this, "set line to line voltage failed.", ARG(voltage));
}
Ref<VoltageType> DistributionSysType::get_VoltageLineToGround() const {
  return ref<VoltageType, &Engine::lineToGroundId>(this);
}
void DistributionSysType::set_VoltageLineToGround(const Ref<VoltageType>& voltage) {
  set<&Engine::lineToGroundId>(this, "set line to ground voltage failed.", ARG(voltage));
}
bool DistributionSysType::get_IsInUse() const { return get<&Engine::isReferenced>(this); }

Ref<DistributionSysTypeSet> ElectricalSetting::get_DistributionSysTypes() const {
  return call([&] { return collect<DistributionSysTypeSet, DistributionSysType>(engine(this)); });
}

// Checks the three values together, since which wire counts are possible depends on the phase.
// Single phase takes 2 or 3 wires and three phase 3 or 4, so 3 passes with both, while 4 is
// refused for single phase and 2 for three phase.
static void requireWires(ElectricalPhase phase, ElectricalPhaseConfiguration configuration, int wires) {
  requireMember(phase);
  requireMember(configuration);
  const auto refuse = [](const char* argName, const char* why) {
    throw ArgumentOutOfRangeException(argName, why, FunctionId::ofMember());
  };
  // What is not single phase is treated as three phase from here on, so members that do not exist
  // must have been refused above.
  const bool isSingle = phase == ElectricalPhase::SinglePhase;
  if (!eng::QynDistributionSysType::allows(phase, wires))
    refuse("", isSingle ? "Wire number can only be set to 2 or 3 when single phase."
                        : "Wire number can only be set to 3 or 4 when three phase.");
  // Single phase may leave the configuration undefined, as AddDistributionSysType does not store
  // it then.
  if (!isSingle && configuration == ElectricalPhaseConfiguration::Undefined)
    refuse("phaseConfig", "Electrical phase configuration must be defined in case of three phase.");
}
Ref<DistributionSysType> ElectricalSetting::AddDistributionSysType(const String& name,
                                                                   Electrical::ElectricalPhase phase,
                                                                   ElectricalPhaseConfiguration phaseConfig,
                                                                   int numWire, const Ref<VoltageType>& volLineToLine,
                                                                   const Ref<VoltageType>& volLineToGround) {
  return call(
      this,
      [&](const std::string& text, const eng::QynVoltageType* toLine, const eng::QynVoltageType* toGround) {
        requireWires(phase, phaseConfig, numWire);
        requireNew<DistributionSysType>(engine(this), text,
                                        "A distribution system type with the same name has existed in the project.");
        return create<DistributionSysType>(engine(this), "", [&](eng::ADocument& document) {
          const auto made = document.add<eng::QynDistributionSysType>();
          made->name = text;
          made->phase = phase;
          const bool isSingle = phase == ElectricalPhase::SinglePhase;
          // For single phase the given configuration is dropped without an error, and the element
          // keeps the one it was made with.
          if (!isSingle) made->configuration = phaseConfig;
          made->numWires = numWire;
          // A single phase with 2 wires has no second line, so a line-to-line voltage given for it
          // is ignored. With 3 wires, 3 > 2 holds and it is stored, as it is for three phase.
          if (!isSingle || numWire > 2) assign(made->lineToLineId, toLine);
          assign(made->lineToGroundId, toGround);
          return made->id();
        });
      },
      ARG(name), OPTIONAL(volLineToLine), OPTIONAL(volLineToGround));
}
void ElectricalSetting::RemoveDistributionSysType(const Ref<DistributionSysType>& distributionSysType) {
  // A system in use is refused, because other elements still refer to it.
  removeType(this, ARG(distributionSysType),
             "This electrical distribution system type is in service now, so it can't be removed.");
}

}  // namespace Vantrel::Tarsil::DB::Electrical
