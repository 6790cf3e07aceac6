// The energy of masses while there are no rooms: each mass with floors is divided into zones, and its faces say what
// they are thought to be made of.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/masses/divideMass.h"
#include "engine/solids/graphics.h"
#include "runtime/enumerations/Energy.h"

namespace Vantrel::Engine {

class EnergyDataSettings;
class FamilyInstance;
class MassSurfaceData;
class MassZone;
namespace analysis = Tarsil::DB::Analysis;

// The origin of a face. Its source is a number of the mass's family, and means nothing here: so nobody maps it. Unless
// another mass has cut the face.
struct FacadeName {
  int source = -1, curve = 0, part = 0, role = 0, form = -1;
  ElementId cutterId{};
  FacadeName() = default;
  explicit FacadeName(const geo::Origin& o)
      : source(o.form < 0 ? o.source.get_IntegerValue() : -1),
        curve(o.curve),
        part(o.part),
        role(int(o.role)),
        form(o.form),
        cutterId(o.form < 0 ? ElementId() : o.source) {}
  static constexpr auto members() {
    using Self = FacadeName;
    return std::tuple(&Self::source, &Self::curve, &Self::part, &Self::role, &Self::form, &Self::cutterId);
  }
  friend std::strong_ordering operator<=>(const FacadeName&, const FacadeName&) = default;
  friend bool operator==(const FacadeName&, const FacadeName&) = default;
};

// Where a zone lies, told so that it lasts: above a floor, not at a height; along a facade, not at a number.
struct ZonePlace {
  ElementId floorId;  // invalid: what lies below all floors
  geo::ZoneShape::Place kind{};
  FacadeName facade{};
  static constexpr auto members() { return std::tuple(&ZonePlace::floorId, &ZonePlace::kind, &ZonePlace::facade); }
  friend bool operator==(const ZonePlace&, const ZonePlace&) = default;
  friend bool operator<(const ZonePlace& a, const ZonePlace& b) {
    const auto order = [](const ZonePlace& p) { return std::tuple(p.floorId.get_IntegerValue(), p.kind, p.facade); };
    return order(a) < order(b);
  }
};

class MassEnergyAnalyticalModel : public ElementClass<MassEnergyAnalyticalModel, Element> {
public:
  FIELD(ElementId, massId, {}, Link::PartOf);
  FIELD(double, massZoneCoreOffset, 15);  // these two are those of the settings until it has its own
  FIELD(bool, massZoneDividePerimeter, true);
  FIELD(bool, hasOwnZoning, {}, Concerns::Nobody);

  static const MassEnergyAnalyticalModel* of(const Element& mass);  // null: it has none
  ElementId getCategoryId() const override { return BuiltInCategory::OST_MassZone; }
  bool canBeMoved() const override { return false; }
  geo::RepPtr getGeometry() const override;  // the body of its mass: nobody sees it
  const FamilyInstance& getMass() const;
  void setMassZoneCoreOffset(double to);
  void setDividesPerimeter(bool to);
  void follow(const EnergyDataSettings& settings);
  bool followsSettings() const { return !hasOwnZoning; }
  void setFollowsSettings(bool to);
  bool isLike(const EnergyDataSettings& settings) const;

  struct Zone {
    ZonePlace place;
    geo::RepPtr shape;
    double volume = 0, floorArea = 0, low = 0, high = 0;
  };
  const std::vector<Zone>& getShapes() const;  // worked out when somebody asks. None: the mass cannot be divided
  const Zone* find(const ZonePlace& place) const;
  std::vector<const MassZone*> getZones() const;  // ascending
  std::vector<const MassSurfaceData*> getSurfaces() const;
  std::vector<ElementId> getJoinedModelIds() const;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<MassEnergyAnalyticalModel>& p);
private:
  mutable std::optional<std::vector<Zone>> shapes_;
};

class MassZone : public ElementClass<MassZone, Element> {
public:
  FIELD(ElementId, modelId, {}, Link::PartOf);
  FIELD(ZonePlace, place, {}, Link::DiesWith);
  FIELD(analysis::gbXMLSpaceType, spaceType, analysis::gbXMLSpaceType::NoSpaceType,
        {BuiltInParameter::MASS_ZONE_SPACE_TYPE_PARAM, Concerns::Nobody});
  FIELD(analysis::gbXMLConditionType, conditionType, analysis::gbXMLConditionType::HeatedAndCooled,
        {BuiltInParameter::MASS_ZONE_CONDITION_TYPE_PARAM, Concerns::Nobody});
  FIELD(ElementId, materialId, {}, {Link::Needs, BuiltInParameter::MASS_ZONE_MATERIAL});
  FIELD(analysis::MassZoneMaterialType, materialType, analysis::MassZoneMaterialType::MaterialBySurfaceType,
        Concerns::Nobody);

  const MassEnergyAnalyticalModel& getModel() const { return document().at<MassEnergyAnalyticalModel>(modelId); }
  const MassEnergyAnalyticalModel::Zone* getShape() const { return getModel().find(place); }  // null: it has none now
  std::string getName() const override;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_MassZone; }
  bool canBeMoved() const override { return false; }
  geo::RepPtr getGeometry() const override;
  double getVolume() const;
  double getFloorArea() const;
  ElementId getLowerLevelId() const;
  ElementId getUpperLevelId() const;  // invalid: it ends with the mass
  bool isOccupiable() const;
  bool isEmpty() const { return !getShape(); }
  void setMaterialId(ElementId to);
  static void properties(Properties<MassZone>& p);
};

// What is thought of one face of a mass.
class MassSurfaceData : public ElementClass<MassSurfaceData, Element> {
public:
  FIELD(ElementId, modelId, {}, Link::PartOf);
  FIELD(FacadeName, face, {}, Link::Needs);
  FIELD(ElementId, subcategoryId, {}, {Link::Needs, Concerns::Nobody});        // the part of a mass that it is
  FIELD(ElementId, chosenSubcategoryId, {}, {Link::Needs, Concerns::Nobody});  // somebody says so; else it follows
  FIELD(analysis::MassSurfaceDataSource, surfaceDataSource, analysis::MassSurfaceDataSource::EnergyData,
        {BuiltInParameter::MASS_DATA_SURFACE_DATA_SOURCE, Concerns::Nobody});  // whose values count: see get
  FIELD(double, percentageGlazing, 0.4, Concerns::Nobody);
  FIELD(double, percentageSkylights, {}, Concerns::Nobody);
  FIELD(double, sillHeight, 2.5, Concerns::Nobody);
  FIELD(double, skylightWidth, 3, Concerns::Nobody);
  FIELD(bool, isGlazingShaded, {}, Concerns::Nobody);
  FIELD(double, shadeDepth, 1.5, Concerns::Nobody);
  FIELD(bool, isConstructionByEnergyData, true, Concerns::Nobody);
  FIELD(ElementId, constructionId, {}, {Link::Needs, Concerns::Nobody});
  FIELD(ElementId, materialId, {}, {Link::Needs, BuiltInParameter::MASS_SURFACEDATA_MATERIAL});
  FIELD(analysis::MassSurfaceDataMaterialType, materialType,
        analysis::MassSurfaceDataMaterialType::MaterialByConstruction, Concerns::Nobody);
  FIELD(int, underground, -1, Concerns::Nobody);  // 0 or 1: somebody has said so; else the ground plane tells

  const MassEnergyAnalyticalModel& getModel() const { return document().at<MassEnergyAnalyticalModel>(modelId); }
  ElementId getCategoryId() const override { return subcategoryId; }
  bool canBeMoved() const override { return false; }
  geo::RepPtr getGeometry() const override;  // the face, without thickness
  ElementId findSubcategory() const;         // by its tilt, its neighbours and the ground
  // What a face that looks that way may be. Within: it lies between two zones.
  static std::vector<ElementId> getPossibleSubcategories(geo::Vec normal, bool isWithin);
  void setSubcategoryId(ElementId to);
  void regenerate(ADocument& document) const override;
  // Its own value, or that of the settings.
  double get(double MassSurfaceData::*own, double EnergyDataSettings::*common) const;
  bool getIsGlazingShaded() const;
  double getArea() const;
  bool isUnderground() const;
  void setUnderground(bool to) { underground = to; }
  bool isSlab() const;
  ElementId getConstructionId() const;
  void setConstructionId(ElementId to);
  ElementId getMaterialId() const;
  void setMaterialId(ElementId to);
  static void properties(Properties<MassSurfaceData>& p);
};

}  // namespace Vantrel::Engine
