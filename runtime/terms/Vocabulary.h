// What is known of each member of the fixed vocabularies: a view of the tables in runtime/vocabulary.
#pragma once
#include "runtime/enumerations/Energy.h"
#include "runtime/Units.h"

namespace Vantrel::Tarsil::DB {

struct ParameterInfo {
  BuiltInParameter id;
  ParameterType type;  // Invalid: it holds an element, or one of a few choices
  BuiltInParameterGroup group;
  const char* label;
};
struct ParameterGroupInfo {
  BuiltInParameterGroup id;
  const char* label;
};
struct ParameterTypeInfo {
  ParameterType id;
  const char* label;
};
struct BuildingTypeInfo {
  Analysis::gbXMLBuildingType id;
  const char* label;  // empty: it stands for no type
};

enum class CategoryKind { Hidden = 0, Model = 1, Annotation = 2, Internal = 4, Analytical = 5 };
struct CategoryInfo {
  BuiltInCategory id;
  CategoryKind kind;
  BuiltInCategory parent;  // INVALID: it is no subcategory
  const char* allows;
  const char* label;
  bool isCuttable() const { return has('c'); }
  bool takesParameters() const { return has('b'); }
  bool hasMaterialQuantities() const { return has('m'); }
  bool takesSubcategories() const { return has('s'); }
private:
  bool has(char what) const { return std::string_view(allows).find(what) != std::string_view::npos; }
};

// What a unit measures. Units of one quantity convert into each other.
enum class Quantity {
  None,
  Length,
  Area,
  Volume,
  Angle,
  Number,
  Slope,
  Currency,
  Density,
  Energy,
  Friction,
  Power,
  PowerPerArea,
  PowerPerVolume,
  Pressure,
  Temperature,
  Velocity,
  Flow,
  Current,
  Potential,
  Frequency,
  Illuminance,
  Luminance,
  LuminousIntensity,
  LuminousFlux,
  Efficacy,
  Force,
  LinearForce,
  Moment,
  LinearMoment,
  ForceScale,
  LinearForceScale,
  AreaForceScale,
  MomentScale,
  Viscosity,
  ForcePerVolume,
  ThermalExpansion,
  AngularStiffness,
  LinearAngularStiffness,
  HeatTransfer,
  FlowPerArea,
  FlowPerVolume,
  FlowPerPower,
  AreaPerPower
};
struct UnitTypeInfo {
  UnitType id;
  UnitGroup group;
  Quantity quantity;
  DisplayUnitType imperial, metric;  // what people usually read it in
  const char* label;
};
struct DisplayUnitInfo {
  DisplayUnitType id;
  Quantity quantity;
  double size;        // in SI units; of degrees in radians
  double rounding;    // the usual one; 0: none, all digits that matter are written
  const char* shape;  // how it is written; # is the number
  const char* label;
};
struct UnitSymbolInfo {
  UnitSymbolType id;
  const char* shape;
  DisplayUnitType unit() const { return id == UST_NONE ? DUT_UNDEFINED : DisplayUnitType(int(id) / 100); }
};

template<class Info> struct Rows {  // ascending by id
  const Info *first, *last;
  const Info* begin() const { return first; }
  const Info* end() const { return last; }
};
Rows<CategoryInfo> allCategories();
Rows<UnitTypeInfo> allUnitTypes();
Rows<DisplayUnitInfo> allDisplayUnits();
Rows<UnitSymbolInfo> allUnitSymbols();

// Null for what is no member.
const ParameterInfo* infoOf(BuiltInParameter id);
const ParameterGroupInfo* infoOf(BuiltInParameterGroup id);
const ParameterTypeInfo* infoOf(ParameterType id);
const BuildingTypeInfo* infoOf(Analysis::gbXMLBuildingType id);
const CategoryInfo* infoOf(BuiltInCategory id);
const UnitTypeInfo* infoOf(UnitType id);
const DisplayUnitInfo* infoOf(DisplayUnitType id);
const UnitSymbolInfo* infoOf(UnitSymbolType id);

}  // namespace Vantrel::Tarsil::DB
