// Spaces of building services: what they are used for, and what they need of air, heat and light.
#pragma once
#include "interface/DB/families/Family.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/SpatialElement.h"
#include "interface/DB/rooms/SpatialElementTag.h"

namespace Vantrel::Engine {
class SpaceFilter;
class SpaceTagFilter;
}
namespace Vantrel::Tarsil::DB::Mechanical {

class BoundarySegmentArrayArray;
class MEPSpaceConstruction;
class Zone;

class BoundarySegment : public DB::BoundarySegment {
public:
  using DB::BoundarySegment::BoundarySegment;
};

// Areas, flows and powers are in the units of the model, with feet for meters. What is calculated says "Not Computed!"
// until a program has told it: see Document::Import.
class Space : public SpatialElement {
  Ref<Architecture::Room> companion() const;  // that tells of its shape
public:
  using SpatialElement::SpatialElement;
  Ref<BoundarySegmentArrayArray> get_Boundary() const;  // null: it is not enclosed
  Ref<Mechanical::Zone> get_Zone() const;
  Ref<Architecture::Room> get_Room() const;  // in which it was placed; null: there is none
  Ref<MEPSpaceConstruction> get_SpaceConstruction() const;

  // Its shape, as that of a room
  Ref<GeometryElement> get_ClosedShell() const;
  bool IsPointInSpace(const XYZ& point) const;
  Ref<DB::Level> get_UpperLimit() const;
  void set_UpperLimit(const Ref<DB::Level>& upperLimit);
  PROPERTY(double, LimitOffset);
  PROPERTY(double, BaseOffset);
  double get_UnboundedHeight() const;
  double get_Volume() const;

  // What it is used for
  PROPERTY(Mechanical::SpaceType, SpaceType);
  PROPERTY(Mechanical::ConditionType, ConditionType);
  bool get_Occupiable() const;
  bool get_Plenum() const;
  PROPERTY(Mechanical::OccupancyUnit, OccupancyUnit);
  PROPERTY(double, NumberofPeople);  // each of these two can be set when the unit says so
  PROPERTY(double, AreaperPerson);

  // Light. Reflectances are from 0.001 to 1
  double get_AverageEstimatedIllumination() const;
  double get_SpaceCavityRatio() const;
  PROPERTY(double, LightingCalculationWorkplane);
  PROPERTY(double, CeilingReflectance);
  PROPERTY(double, WallReflectance);
  PROPERTY(double, FloorReflectance);

  // Air
  // Design is what somebody has entered, actual what the terminals in the space give. Loads are told apart likewise.
  PROPERTY(double, DesignSupplyAirflow);
  double get_CalculatedSupplyAirflow() const;
  double get_ActualSupplyAirflow() const;
  PROPERTY(ReturnAirflowType, ReturnAirflow);
  PROPERTY(double, DesignReturnAirflow);
  double get_ActualReturnAirflow() const;
  PROPERTY(double, DesignExhaustAirflow);
  double get_ActualExhaustAirflow() const;

  // Heat
  double get_CalculatedHeatingLoad() const;
  PROPERTY(double, DesignHeatingLoad);
  double get_CalculatedCoolingLoad() const;
  PROPERTY(double, DesignCoolingLoad);
  PROPERTY(DB::BaseLoadOn, BaseHeatLoadOn);  // of people: the default, or what is entered
  PROPERTY(double, SensibleHeatGainperPerson);
  PROPERTY(double, LatentHeatGainperPerson);

  // Power
  PROPERTY(double, DesignHVACLoadperArea);
  double get_ActualHVACLoad() const;
  PROPERTY(double, DesignOtherLoadperArea);
  double get_ActualOtherLoad() const;
  PROPERTY(DB::BaseLoadOn, LightingLoadUnit);
  double get_ActualLightingLoad() const;
  PROPERTY(double, DesignLightingLoad);
  PROPERTY(DB::BaseLoadOn, PowerLoadUnit);
  double get_ActualPowerLoad() const;
  PROPERTY(double, DesignPowerLoad);
};

class SpaceTagType : public FamilySymbol {
public:
  using FamilySymbol::FamilySymbol;
};

class SpaceTag : public SpatialElementTag {
public:
  using SpatialElementTag::SpatialElementTag;
  Ref<Mechanical::Space> get_Space() const;  // null: it is gone
  Ref<Mechanical::SpaceTagType> get_SpaceTagType() const;
  void set_SpaceTagType(const Ref<Mechanical::SpaceTagType>& tagType);
};

class SpaceFilter : public ElementSlowFilter {
public:
  using Engine = Vantrel::Engine::SpaceFilter;
  SpaceFilter();
};
class SpaceTagFilter : public ElementSlowFilter {
public:
  using Engine = Vantrel::Engine::SpaceTagFilter;
  SpaceTagFilter();
};

}  // namespace Vantrel::Tarsil::DB::Mechanical
