/*
 * Keeps the rules for voltages and distribution systems and offers their values as parameters. A
 * voltage type holds a range; a distribution system names one such type between lines and one from
 * line to ground, and its phase and number of wires decide how many live lines it has. From these,
 * fits tells whether something with given poles and voltage can be connected. Types count as
 * referenced while a distribution system or a panel names them.
 */
#include "engine/circuits/DistributionSys.h"
#include <cmath>
#include "engine/circuits/PanelData.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

bool VoltageRange::isPossible() const {
  // An infinite actual value fails too, since it cannot lie between two finite bounds.
  return std::isfinite(least) && std::isfinite(most) && holds(actual);  // no number that is none holds
}

template<double VoltageRange::*which> static double getVolts(const QynVoltageType& type) { return type.voltage.*which; }
template<double VoltageRange::*which> static void setVolts(QynVoltageType& type, double value) {
  type.voltage.*which = value;
}
void QynVoltageType::properties(Properties<QynVoltageType>& p) {
  using enum BuiltInParameter;
  p.add<&getVolts<&VoltageRange::actual>, &setVolts<&VoltageRange::actual>>(QYN_VOLTAGETYPE_VOLTAGE_PARAM);
  p.add<&getVolts<&VoltageRange::least>, &setVolts<&VoltageRange::least>>(QYN_VOLTAGETYPE_MINVOLTAGE_PARAM);
  p.add<&getVolts<&VoltageRange::most>, &setVolts<&VoltageRange::most>>(QYN_VOLTAGETYPE_MAXVOLTAGE_PARAM);
}
bool QynVoltageType::isReferenced() const {
  using Sys = QynDistributionSysType;
  return !document().users<&Sys::lineToLineId>(id()).empty() || !document().users<&Sys::lineToGroundId>(id()).empty();
}

// --- distribution

bool QynDistributionSysType::allows(ElectricalPhase phase, int numWires) {
  return phase == ElectricalPhase::SinglePhase ? numWires == 2 || numWires == 3 : numWires == 3 || numWires == 4;
}
Err QynDistributionSysType::setNumWires(int number) {
  // The number is judged by the phase at this moment, so the phase has to be set first. On failure
  // the old number stays.
  if (!allows(phase, number)) return Err::Unfit;
  numWires = number;
  return Err::None;
}
static void setWires(QynDistributionSysType& type, int number) {
  // Parameters have no way to return an Err, so a refused number becomes an exception here.
  if (type.setNumWires(number) != Err::None)
    throw ArgumentException("A single phase has 2 or 3 wires, three phases have 3 or 4.", "value");
}
void QynDistributionSysType::properties(Properties<QynDistributionSysType>& p) {
  p.add<&QynDistributionSysType::numWires, &setWires>(BuiltInParameter::QYN_DISTRIBUTIONSYS_NUMWIRES_PARAM);
}

bool QynDistributionSysType::isReferenced() const {
  return !document().users<&PanelData::distributionSysId>(id()).empty();
}

// Three phases give 3 lines whatever the wires; a single phase gives 2 lines with 3 wires and 1
// line with 2.
int QynDistributionSysType::getLines() const { return phase == ElectricalPhase::ThreePhase ? 3 : numWires > 2 ? 2 : 1; }
const QynVoltageType* QynDistributionSysType::getVoltage(int poles) const {
  return document().find<QynVoltageType>(poles == 1 ? lineToGroundId : lineToLineId);
}
bool QynDistributionSysType::fits(int poles, double voltage) const {
  const QynVoltageType* own = getVoltage(poles);
  // A single phase with 2 wires has one line, so 2 poles do not fit it at any voltage, even where
  // no voltage type is named.
  return poles <= getLines() && (!own || own->voltage.holds(voltage));
}

}  // namespace Vantrel::Engine
