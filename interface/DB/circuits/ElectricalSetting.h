// The electrical settings of a project: its voltages, the systems that bring them to panels, and its wires. Voltages
// are volts here; what circuits tell of theirs is in the units of the model.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Circuits.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
// Declared only, so that whoever includes this header does not need the engine's own headers.
class QynDistributionSysType;
class QynVoltageType;
}
namespace Vantrel::Tarsil::DB::Electrical {

// Used below only as Ref parameters and results, for which a declaration is enough. Code that
// works with the objects themselves needs their full definitions.
class InsulationType;
class TemperatureRatingType;
class WireConduitType;
class WireConduitTypeSet;
class WireMaterialType;
class WireMaterialTypeSet;
class WireSize;
class WireType;
class WireTypeSet;

// A voltage with the range that counts as the same voltage. The actual value lies between the
// least and the greatest, and SetVoltageValue is the only way here to change them, so the rule is
// checked for all three at once.
class VoltageType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynVoltageType;
  using ElementType::ElementType;
  double get_ActualValue() const;
  double get_MinValue() const;
  double get_MaxValue() const;
  // The actual value comes first and not in the middle: 120, 110, 130.
  void SetVoltageValue(double actualValue, double minValue, double maxValue);
  bool get_IsInUse() const;
};
class VoltageTypeSet : public TypedSet<VoltageTypeSet, VoltageType, ById> {};
using VoltageTypeSetIterator = VoltageTypeSet::Iterator;

// How power reaches a panel: phase, wires and the voltages between them. The voltages are
// references to VoltageType elements, so changing such a type changes it for each system that
// refers to it.
class DistributionSysType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynDistributionSysType;
  using ElementType::ElementType;
  Electrical::ElectricalPhase get_ElectricalPhase() const;
  void set_ElectricalPhase(Electrical::ElectricalPhase phase);
  Electrical::ElectricalPhaseConfiguration get_ElectricalPhaseConfiguration() const;
  void set_ElectricalPhaseConfiguration(Electrical::ElectricalPhaseConfiguration configuration);
  int get_NumWires() const;  // 2 or 3 of a single phase, else 3 or 4
  // Throws if the current phase does not allow the number, so set the phase before the wires.
  void set_NumWires(int numWires);
  // Null: nobody has said it.
  Ref<VoltageType> get_VoltageLineToLine() const;
  void set_VoltageLineToLine(const Ref<VoltageType>& voltage);
  Ref<VoltageType> get_VoltageLineToGround() const;
  void set_VoltageLineToGround(const Ref<VoltageType>& voltage);
  // True while something refers to it; it cannot be removed then.
  bool get_IsInUse() const;
};
class DistributionSysTypeSet : public TypedSet<DistributionSysTypeSet, DistributionSysType, ById> {};
using DistributionSysTypeSetIterator = DistributionSysTypeSet::Iterator;

class ElectricalSetting : public APIObject {
  // Weak, so holding the settings does not keep the document alive.
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
public:
  using Engine = Vantrel::Engine::ADocument;
  explicit ElectricalSetting(Engine& document);
  // Use the reference at once and do not keep it: it is checked only at the moment of the call.
  Engine& native() const { return m_wpDocument.getValidPtr(); }
  bool isSameAs(const Object& other) const override;

  // All sets are as they are now. What is in use cannot be removed.
  Ref<VoltageTypeSet> get_VoltageTypes() const;
  // Throws if the actual value is not between the bounds or if a voltage type already has the
  // name.
  Ref<VoltageType> AddVoltageType(const String& name, double actualValue, double minValue, double maxValue);
  void RemoveVoltageType(const Ref<VoltageType>& voltageType);
  Ref<DistributionSysTypeSet> get_DistributionSysTypes() const;
  // Three phase needs a defined configuration. Single phase ignores it, and with 2 wires ignores
  // volLineToLine too.
  Ref<DistributionSysType> AddDistributionSysType(const String& name, ElectricalPhase phase,
                                                  ElectricalPhaseConfiguration phaseConfig, int numWire,
                                                  const Ref<VoltageType>& volLineToLine,
                                                  const Ref<VoltageType>& volLineToGround);
  // Throws if the system is in use; get_IsInUse tells beforehand.
  void RemoveDistributionSysType(const Ref<DistributionSysType>& distributionSysType);

  Ref<WireTypeSet> get_WireTypes() const;
  Ref<WireType> AddWireType(const String& name, const Ref<WireMaterialType>& materialType,
                            const Ref<TemperatureRatingType>& temperatureRating, const Ref<InsulationType>& insulation,
                            const Ref<WireSize>& maxSize, double neutralMultiplier, bool neutralRequired,
                            NeutralMode neutralMode, const Ref<WireConduitType>& conduit);
  void RemoveWireType(const Ref<WireType>& wireType);
  Ref<WireMaterialTypeSet> get_WireMaterialTypes() const;
  // With all that the base has.
  Ref<WireMaterialType> AddWireMaterialType(const String& name, const Ref<WireMaterialType>& baseMaterial);
  void RemoveWireMaterialType(const Ref<WireMaterialType>& materialType);
  Ref<WireConduitTypeSet> get_WireConduitTypes() const;
};

}  // namespace Vantrel::Tarsil::DB::Electrical
