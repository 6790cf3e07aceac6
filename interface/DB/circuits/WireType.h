// What wires are made of. Materials have temperature ratings, and these their sizes, insulations and corrections for
// heat. Currents are amperes, temperatures degrees Fahrenheit, diameters feet.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Circuits.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
class QynWireInsulationType;
class QynWireMaterialType;
class QynWireTemperatureRatingType;
class QynWireType;
struct CorrectionFactorInfo;
struct GroundConductorSizeInfo;
struct WireSizeItem;
}
namespace Vantrel::Tarsil::DB::Electrical {

class TemperatureRatingType;
class WireMaterialType;

class InsulationType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynWireInsulationType;
  using ElementType::ElementType;
  void set_Name(const String& name) override;  // refused, as of all that the table of wires names
  bool get_IsInUse() const;
};
class InsulationTypeSet : public TypedSet<InsulationTypeSet, InsulationType, ById> {};
using InsulationTypeSetIterator = InsulationTypeSet::Iterator;

// Rows of the table. They live as long as these do: afterwards, each member is refused.
class WireSize : public Tarsil::PartOf<WireSize, TemperatureRatingType, ElementId, std::string> {
public:
  using Engine = Vantrel::Engine::WireSizeItem;
  using PartOf::PartOf;
  String get_Size() const;
  std::int64_t get_Ampacity() const;
  double get_Diameter() const;
  bool get_InUse() const;  // circuits may choose it
  void set_InUse(bool inUse);
};
class WireSizeSet : public TypedSet<WireSizeSet, WireSize, ByAge> {};
using WireSizeSetIterator = WireSizeSet::Iterator;

class CorrectionFactor : public Tarsil::PartOf<CorrectionFactor, TemperatureRatingType, ElementId, double> {
public:
  using Engine = Vantrel::Engine::CorrectionFactorInfo;
  using PartOf::PartOf;
  std::int64_t get_Temperature() const;  // up to which it holds
  double get_Factor() const;
};
class CorrectionFactorSet : public TypedSet<CorrectionFactorSet, CorrectionFactor, ByAge> {};
using CorrectionFactorSetIterator = CorrectionFactorSet::Iterator;

class GroundConductorSize : public Tarsil::PartOf<GroundConductorSize, WireMaterialType, double> {
public:
  using Engine = Vantrel::Engine::GroundConductorSizeInfo;
  using PartOf::PartOf;
  Ref<WireMaterialType> get_MaterialBelongTo() const;
  std::int64_t get_Ampacity() const;  // of the breaker
  String get_ConductorSize() const;
};
class GroundConductorSizeSet : public TypedSet<GroundConductorSizeSet, GroundConductorSize, ByAge> {};
using GroundConductorSizeSetIterator = GroundConductorSizeSet::Iterator;

class TemperatureRatingType : public ElementType {
  ElementId materialId_;  // from which it was reached: several may share it. Invalid: the first that has it
public:
  using Engine = Vantrel::Engine::QynWireTemperatureRatingType;
  using ElementType::ElementType;
  TemperatureRatingType(const Element::Engine& element, ElementId materialId)
      : ElementType(element),
        materialId_(materialId) {}
  bool keepsMore() const override { return true; }
  ElementId getNamedMaterial() const { return materialId_; }
  void set_Name(const String& name) override;
  Ref<WireMaterialType> get_MaterialType() const;
  bool get_IsInUse() const;

  Ref<InsulationTypeSet> get_InsulationTypes() const;
  Ref<InsulationType> AddInsulationType(const String& name);
  void RemoveInsulationType(const Ref<InsulationType>& insulationType);
  Ref<WireSizeSet> get_WireSizes() const;
  Ref<WireSize> AddWireSize(const String& size, std::int64_t ampacity, double diameter);
  void RemoveWireSize(const Ref<WireSize>& wireSize);
  Ref<CorrectionFactorSet> get_CorrectionFactors() const;
  Ref<CorrectionFactor> AddCorrectionFactor(std::int64_t temperature, double factor);
  void RemoveCorrectionFactor(const Ref<CorrectionFactor>& correctionFactor);
};
class TemperatureRatingTypeSet : public TypedSet<TemperatureRatingTypeSet, TemperatureRatingType, ById> {};
using TemperatureRatingTypeSetIterator = TemperatureRatingTypeSet::Iterator;

class WireMaterialType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynWireMaterialType;
  using ElementType::ElementType;
  void set_Name(const String& name) override;
  bool get_IsInUse() const;
  Ref<TemperatureRatingTypeSet> get_TemperatureRatings() const;
  // With all that the other one has.
  Ref<TemperatureRatingType> AddTemperatureRatingType(const String& name, const Ref<TemperatureRatingType>& baseOn);
  void RemoveTemperatureRatingType(const Ref<TemperatureRatingType>& temperatureRating);
  Ref<GroundConductorSizeSet> get_GroundConductorSizes() const;
  Ref<GroundConductorSize> AddGroundConductorSize(std::int64_t ampacity, const String& size);
  void RemoveGroundConductorSize(const Ref<GroundConductorSize>& grdConductorSize);
};
class WireMaterialTypeSet : public TypedSet<WireMaterialTypeSet, WireMaterialType, ById> {};
using WireMaterialTypeSetIterator = WireMaterialTypeSet::Iterator;

class WireConduitType : public APIObject {  // known by its name alone
  String m_name;
public:
  explicit WireConduitType(String name) : m_name(std::move(name)) {}
  String get_Name() const { return m_name; }
};
class WireConduitTypeSet : public TypedSet<WireConduitTypeSet, WireConduitType, ByAge> {};
using WireConduitTypeSetIterator = WireConduitTypeSet::Iterator;

// Where the material or the temperature rating changes, what depends on it becomes what is called alike there, or the
// first.
class WireType : public ElementType {
public:
  using Engine = Vantrel::Engine::QynWireType;
  using ElementType::ElementType;
  bool get_IsInUse() const;  // some wire is of this type
  Ref<WireMaterialType> get_WireMaterial() const;
  void set_WireMaterial(const Ref<WireMaterialType>& material);
  Ref<TemperatureRatingType> get_TemperatureRating() const;
  void set_TemperatureRating(const Ref<TemperatureRatingType>& temperatureRating);
  Ref<InsulationType> get_Insulation() const;
  void set_Insulation(const Ref<InsulationType>& insulation);
  Ref<WireSize> get_MaxSize() const;  // beyond it, several wires lie side by side
  void set_MaxSize(const Ref<WireSize>& maxSize);
  double get_NeutralMultiplier() const;
  void set_NeutralMultiplier(double multiplier);
  bool get_NeutralRequired() const;  // also where the load is the same on all lines
  void set_NeutralRequired(bool required);
  NeutralMode get_NeutralSize() const;
  void set_NeutralSize(NeutralMode mode);
  Ref<WireConduitType> get_Conduit() const;
  void set_Conduit(const Ref<WireConduitType>& conduit);
};
class WireTypeSet : public TypedSet<WireTypeSet, WireType, ById> {};
using WireTypeSetIterator = WireTypeSet::Iterator;

}  // namespace Vantrel::Tarsil::DB::Electrical
