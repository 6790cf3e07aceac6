// The voltages of a project, and the systems of lines that bring them to its panels.
#pragma once
#include "engine/types/ElementType.h"
#include "runtime/enumerations/Circuits.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::ElectricalPhase, Tarsil::DB::Electrical::ElectricalPhaseConfiguration;

struct VoltageRange {
  double actual = 0, least = 0, most = 0;
  static constexpr auto members() {
    return std::tuple(&VoltageRange::actual, &VoltageRange::least, &VoltageRange::most);
  }
  bool holds(double voltage) const { return least <= voltage && voltage <= most; }
  bool isPossible() const;
};

class QynVoltageType : public ElementClass<QynVoltageType, ElementType> {
public:
  FIELD(VoltageRange, voltage);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ElectricalVoltage; }
  bool isReferenced() const;
  static void properties(Properties<QynVoltageType>& p);
};

class QynDistributionSysType : public ElementClass<QynDistributionSysType, ElementType> {
public:
  using Configuration = ElectricalPhaseConfiguration;
  FIELD(ElectricalPhase, phase, {}, BuiltInParameter::QYN_DISTRIBUTIONSYS_PHASE_PARAM);
  FIELD(Configuration, configuration, {}, BuiltInParameter::QYN_DISTRIBUTIONSYS_CONFIG_PARAM);
  FIELD(int, numWires, 2);
  FIELD(ElementId, lineToLineId, {}, {Link::Holds, BuiltInParameter::QYN_DISTRIBUTIONSYS_VLL_PARAM});
  FIELD(ElementId, lineToGroundId, {}, {Link::Holds, BuiltInParameter::QYN_DISTRIBUTIONSYS_VLG_PARAM});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ElecDistributionSys; }

  static bool allows(ElectricalPhase phase, int numWires);
  Err setNumWires(int number);
  bool isReferenced() const;                          // some panel has it
  int getLines() const;                               // that are live: from 1 to 3
  const QynVoltageType* getVoltage(int poles) const;  // between one line and the ground, or between several
  bool fits(int poles, double voltage) const;         // where nobody has said what its voltage is, any does
  static void properties(Properties<QynDistributionSysType>& p);
};

}  // namespace Vantrel::Engine
