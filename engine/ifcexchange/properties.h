// Sets of properties and quantities: what stands in them, and where the values come from.
#pragma once
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/extrusionData.h"

namespace Vantrel::Engine {

class ElementType;
using Tarsil::DB::ParameterType;
using Tarsil::DB::IFC::IFCEntryType, Tarsil::DB::IFC::IFCPropertyType, Tarsil::DB::IFC::IFCQuantityType;

// Numbers are those of the file. The first kind: there is nothing to say.
using IFCPropertyValue = std::variant<std::monostate, bool, double, std::string>;

struct IFCPropertyCalculator : ReferenceableClass {
  const char* name;
  IFCPropertyValue (*calculate)(const Element& e);
  double IFCExportBodyParams::*measured;  // what the exporter of an add-in has measured itself counts first; or null
  IFCPropertyCalculator(const char* called, IFCPropertyValue (*f)(const Element& e),
                        double IFCExportBodyParams::*own = nullptr)
      : name(called),
        calculate(f),
        measured(own) {}
  static IFCPropertyCalculator& get(std::string_view name);  // "LoadBearing"
};

struct IFCRedirectDescCalculator : ReferenceableClass {  // says to which other instance a set belongs
  static IFCRedirectDescCalculator& getSpatialElementLevelRedirect();
  IFCAnyHandle redirect(ExporterIFC& exporter, const Element& e) const;  // the storey on which a room lies
};

// --- entries: the calculator says the value, else the parameter with that id or name

// Whoever holds one may go on changing it.
struct IFCBaseEntry : ThreadSafeReferenceCount {
  std::string propertyName, parameterName{};
  ElementId parameterId{}, builtInParameterId{};
  bool isTypeProperty = false;  // the parameter is one of the element's type
  IFCPropertyCalculator* calculator = nullptr;
  explicit IFCBaseEntry(std::string name) : propertyName(std::move(name)) {}
  virtual ~IFCBaseEntry() = default;
  IFCPropertyValue getValue(const Element* e, const ElementType* type, const IFCExportBodyParams* body) const;
  // Writes it. Nothing: it has no value, or one of another kind.
  virtual IFCAnyHandle process(ExporterIFC& exporter, const Element* e, const ElementType* type,
                               const IFCExportBodyParams* body) const = 0;
};
struct IFCPSetEntry : IFCBaseEntry {
  IFCPropertyType type = IFCPropertyType::Label;
  using IFCBaseEntry::IFCBaseEntry;
  IFCAnyHandle process(ExporterIFC& exporter, const Element* e, const ElementType* type,
                       const IFCExportBodyParams* body) const override;
};
struct IFCQuantityEntry : IFCBaseEntry {
  IFCQuantityType type = IFCQuantityType::Real;
  std::string methodName{};
  using IFCBaseEntry::IFCBaseEntry;
  IFCAnyHandle process(ExporterIFC& exporter, const Element* e, const ElementType* type,
                       const IFCExportBodyParams* body) const override;
};

// --- sets

struct IFCBaseDescription : ThreadSafeReferenceCount {
  std::string name{};
  IFCEntryType entryType = IFCEntryType::None;
  IFCRedirectDescCalculator* redirect = nullptr;
  virtual ~IFCBaseDescription() = default;
  bool isAppropriateType(const IFCAnyHandle& instance) const;
};
struct IFCPSetDescription : IFCBaseDescription {
  std::vector<RefPtr<IFCPSetEntry>> entries{};
};
struct IFCQuantityDescription : IFCBaseDescription {
  std::vector<RefPtr<IFCQuantityEntry>> entries{};
  std::string methodName{};
};

// --- what our own exporter writes

// A foot in the units that values of this type have in files of the document: a watt is one everywhere.
double scaleOf(const ADocument& document, ParameterType type);

// A set of our own. Without it, a wall joins whoever it meets.
inline constexpr const char *kWallEndSet = "Wall ends", *const kJoinsAt[] = {"Joins at start", "Joins at end"};

// Another one: the rule by which a beam system lays its beams, in the order in which it is told.
inline constexpr const char* kBeamSystemSet = "Beam system";
inline constexpr std::initializer_list<Tarsil::DB::BuiltInParameter> kBeamRule{
    Tarsil::DB::BuiltInParameter::JOIST_SYSTEM_LAYOUT_RULE_PARAM,
    Tarsil::DB::BuiltInParameter::JOIST_SYSTEM_JUSTIFICATION_PARAM,
    Tarsil::DB::BuiltInParameter::JOIST_SYSTEM_FIXED_SPACING_PARAM,
    Tarsil::DB::BuiltInParameter::JOIST_SYSTEM_MAXIMUM_SPACING_PARAM,
    Tarsil::DB::BuiltInParameter::JOIST_SYSTEM_CLEAR_SPACING_PARAM,
    Tarsil::DB::BuiltInParameter::JOIST_SYSTEM_NUMBER_OF_LINES_PARAM,
    Tarsil::DB::BuiltInParameter::BEAM_SYSTEM_3D_PARAM};

// What files say of a project, its site and its building stands in parameters of the project, which begin so:
// "Building.Pset_BuildingCommon.NumberOfStoreys".
inline constexpr std::pair<const char*, const char*> kPlaces[]{
    {"Project.", "IfcProject"}, {"Site.", "IfcSite"}, {"Building.", "IfcBuilding"}};
void addPropertySetsOfPlaces(ExporterIFC& exporter);  // and of storeys: those that a file has brought

// What the standard set says of an element by itself. The first kind: nothing.
IFCPropertyValue standardValue(const Element& e, std::string_view set, std::string_view name);

// The sets that the standard gives elements of that kind, and the parameters that users have filled in.
void addPropertySets(ExporterIFC& exporter, const Element& e, const IFCAnyHandle& product,
                     const IFCExportBodyParams* body = nullptr);
// A set of those that have a value, under the names that users read.
void addParameters(ExporterIFC& exporter, const Element& carrier, const IFCAnyHandle& product, const char* setName,
                   const std::vector<ElementId>& parameters);
// The same for values that are not those of an element. All these products have them.
using ValuesByIds = std::map<ElementId, ParameterValue>;
void addValues(ExporterIFC& exporter, const IFCHandles& products, const char* setName, const ValuesByIds& values);
struct IFCQuantity {
  std::string name;
  IFCQuantityType type;
  double value;  // in the units of the file
};
void addQuantities(ExporterIFC& exporter, const IFCAnyHandle& product, const std::string& setName,
                   const std::vector<IFCQuantity>& quantities);
void addBaseQuantities(ExporterIFC& exporter, const Element& e, const IFCAnyHandle& product);  // when asked for

}  // namespace Vantrel::Engine
