// What wires are made of: for each material the temperatures that it bears, with the sizes, insulations and corrections
// that go with these, and the conductors to the ground. A project has one such table. Its rows are named by the ids of
// materials and ratings, and by a size, a temperature or a current: who removes a material takes its rows along.
#pragma once
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

class QynWireMaterialType;
class QynWireTemperatureRatingType;

struct WireSizeItem {  // currents are amperes, lengths feet, temperatures kelvins
  std::string size;
  double ampacity = 0, diameter = 0;
  bool inUse = true;  // circuits may choose it
  static constexpr auto members() {
    using S = WireSizeItem;
    return std::tuple(&S::size, &S::ampacity, &S::diameter, &S::inUse);
  }
  // Of a rating of that material; null: there is none (any more), as the next.
  static const WireSizeItem* find(const QynWireTemperatureRatingType& rating, ElementId materialId,
                                  const std::string& size);
};
struct CorrectionFactorInfo {  // the share of its current that a wire carries where it is as warm as this
  double temperature = 0, factor = 1;
  static constexpr auto members() {
    return std::tuple(&CorrectionFactorInfo::temperature, &CorrectionFactorInfo::factor);
  }
  static const CorrectionFactorInfo* find(const QynWireTemperatureRatingType& rating, ElementId materialId,
                                          double temperature);
};
struct GroundConductorSizeInfo {  // for breakers of that current
  double ampacity = 0;
  std::string size;
  static constexpr auto members() {
    return std::tuple(&GroundConductorSizeInfo::ampacity, &GroundConductorSizeInfo::size);
  }
  static const GroundConductorSizeInfo* find(const QynWireMaterialType& material, double ampacity);
};
struct WireTemperatureRatingInfo {
  Arr<WireSizeItem> sizes;
  Arr<ElementId> insulations;
  Arr<CorrectionFactorInfo> corrections;
  static constexpr auto members() {
    using R = WireTemperatureRatingInfo;
    return std::tuple(&R::sizes, &R::insulations, &R::corrections);
  }
  const WireSizeItem* findSize(const std::string& size) const;  // null: it has none, as the next
  const CorrectionFactorInfo* findCorrection(double temperature) const;
  double getCorrection(double temperature) const;  // where it is so warm
};
struct WireMaterialInfo {
  kvx::map<ElementId, WireTemperatureRatingInfo> ratings;
  Arr<GroundConductorSizeInfo> grounds;
  static constexpr auto members() { return std::tuple(&WireMaterialInfo::ratings, &WireMaterialInfo::grounds); }
  const GroundConductorSizeInfo* findGround(double ampacity) const;
};

class QynWireMaterialType : public ElementClass<QynWireMaterialType, ElementType> {
public:
  FIELD(double, resistivity, 1.724e-8);  // ohms times meters; at first that of copper
  ElementId getCategoryId() const override { return BuiltInCategory::OST_WireMaterials; }
};
class QynWireTemperatureRatingType : public ElementClass<QynWireTemperatureRatingType, ElementType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_WireTemperatureRatings; }
  bool isNamedAmong(const Element&) const override { return false; }  // each material has ratings of its own
};
class QynWireInsulationType : public ElementClass<QynWireInsulationType, ElementType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_WireInsulations; }
  bool isNamedAmong(const Element&) const override { return false; }
};

class QynWireSizesElem : public ElementClass<QynWireSizesElem, Element> {
  WireTemperatureRatingInfo& open(ElementId materialId, ElementId ratingId);
  void removeUnused(ElementId typeId);  // when no row names it any more
public:
  using Materials = kvx::map<ElementId, WireMaterialInfo>;
  FIELD(Materials, materials, {}, Link::Needs);
  FIELD(Arr<std::string>, conduits);
  FIELD(double, ambientTemperature, 303.15, BuiltInParameter::QYN_ELEC_AMBIENT_TEMPERATURE);
  Needed getNeeded() const override { return Needed::Always; }

  static const QynWireSizesElem* find(const ADocument& document);  // null: it has none, as families
  const WireMaterialInfo* findMaterial(ElementId materialId) const;
  const WireTemperatureRatingInfo* findRating(ElementId materialId, ElementId ratingId) const;
  ElementId findMaterialOf(ElementId ratingId) const;  // the first that has such a rating

  // A material begins with all that its base has.
  ElementId addMaterial(const std::string& name, ElementId baseId);
  void removeMaterial(ElementId materialId);
  ElementId addRating(ElementId materialId, const std::string& name, const WireTemperatureRatingInfo& rows);
  void removeRating(ElementId materialId, ElementId ratingId);
  ElementId addInsulation(ElementId materialId, ElementId ratingId, const std::string& name);
  void removeInsulation(ElementId materialId, ElementId ratingId, ElementId insulationId);
  void addSize(ElementId materialId, ElementId ratingId, const WireSizeItem& item);  // by ascending currents
  void removeSize(ElementId materialId, ElementId ratingId, const std::string& size);
  void setSizeInUse(ElementId materialId, ElementId ratingId, const std::string& size, bool inUse);
  void addCorrection(ElementId materialId, ElementId ratingId, const CorrectionFactorInfo& info);
  void removeCorrection(ElementId materialId, ElementId ratingId, double temperature);
  void addGround(ElementId materialId, const GroundConductorSizeInfo& info);
  void removeGround(ElementId materialId, double ampacity);
};

}  // namespace Vantrel::Engine
