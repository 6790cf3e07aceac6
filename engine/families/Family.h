// A family: what its types have in common.
#pragma once
#include "engine/families/FamilyDefinition.h"
#include "engine/families/Formula.h"
#include "engine/parameters/ParamElem.h"
#include "foundation/Pages.h"
#include "runtime/enumerations/Connectors.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/enumerations/Families.h"
#include "runtime/enumerations/StructuralType.h"

namespace Vantrel::Engine {

// What can be made in the document of a family, if it is of the right kind.
enum class FamilyOperation {
  SketchPlane = 0,
  ReferencePlane = 1,
  ModelCurve = 2,
  DetailCurve = 4,
  TextNote = 10,
  View3D = 11,
  ViewSection = 12,
  Group = 14,
  PlaceGroup = 15,
  Level = 16,
  ViewPlan = 17,
  ReferenceLine = 18,
  Form = 19,  // of conceptual design
};

// What a loaded family has here for an element of its definition: a parameter, a material.
struct Counterpart {
  int inDefinition = -1;
  ElementId id;
  static constexpr auto members() { return std::tuple(&Counterpart::inDefinition, &Counterpart::id); }
};

class FamilySymbol;
inline constexpr char kNewFamily[] = "Family";  // as all are called until somebody names or saves them
inline constexpr BuiltInParameter kLengthParam = BuiltInParameter::INSTANCE_LENGTH_PARAM;
using Tarsil::DB::ControlShape, Tarsil::DB::FamilyHostingBehavior, Tarsil::DB::PartType,
    Tarsil::DB::Structure::StructuralMaterialType;

class FamilyBase : public ElementClass<FamilyBase, Element> {
public:
  FIELD(BuiltInCategory, category, BuiltInCategory::INVALID);
  FIELD(StructuralMaterialType, structMaterialType, {}, BuiltInParameter::FAMILY_STRUCT_MATERIAL_TYPE);
  FIELD(PartType, partType, PartType::Normal, BuiltInParameter::FAMILY_CONTENT_PART_TYPE);
  FIELD(FamilyHostingBehavior, hosting, {}, BuiltInParameter::FAMILY_HOSTING_BEHAVIOR);  // see FamilyInstance::createOn
  FIELD(bool, canHostRebar, {}, BuiltInParameter::FAMILY_CAN_HOST_REBAR);
};

class Family : public ElementClass<Family, FamilyBase> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  // Where it is part of another family, its instances are elements of the building by themselves.
  FIELD(bool, isShared, {}, BuiltInParameter::FAMILY_SHARED);
  FIELD(bool, hasSharedParts);         // a loaded one holds instances of such families
  FIELD(bool, cutsHosts);              // a loaded one has voids
  FIELD(bool, isCurveBased);           // its instances stand along lines
  FIELD(bool, isInPlace);              // it was drawn where it stands: there is no document to edit
  FIELD(Arr<ControlShape>, controls);  // of a loaded one: what its instances can do
  using Params = PagedMap<ElementId, bool>;
  using Formulas = PagedMap<ElementId, Formula>;
  // That it adds; true: each instance has a value of its own. Types that get one are written themselves.
  FIELD(Params, params, {}, {Link::Needs, Concerns::Nobody});
  FIELD(Formulas, formulas, {}, Link::Uses);
  FIELD(Arr<ElementId>, reportingParams, {}, Link::Needs);  // have the values that dimensions measure
  // Where elements are moved by hand that a dimension holds to one that is not locked, it takes the new value.
  FIELD(Arr<ElementId>, lockedParams, {}, Link::Needs);
  FIELD(FamilyDefinitionPtr, definition);  // of a loaded family
  FIELD(Arr<Counterpart>, counterparts, {}, Link::Uses);
  std::string getName() const override { return name; }

  std::vector<ElementId> getParamIds() const;  // of all that its types have
  std::vector<ElementId> getBuiltInParamIds() const;
  ElementId findParam(const std::string& name) const;  // invalid: none of them bears it
  bool hasParam(ElementId id) const;                   // its types do
  bool hasMeasures() const;  // its types are as wide, as high and as thick as built-in parameters say
  void removeParam(ElementId id) { params.erase(id), formulas.erase(id); }
  bool isInstanceParam(ElementId id) const;
  bool isDeterminedByFormula(ElementId id) const { return formulas.find(id) != formulas.end(); }
  bool isReporting(ElementId id) const { return findInArr(reportingParams, id) >= 0; }
  void setReporting(ElementId id, bool is);
  bool allowsDirectManipulation() const { return category == BuiltInCategory::OST_Mass; }
  bool isLocked(ElementId id) const { return findInArr(lockedParams, id) >= 0; }
  void setLocked(ElementId id, bool is);  // with all that it follows from, and that follows from it
  // Type parameters must not follow from what differs between instances.
  bool areTypeParamsDrivenByInstance() const;
  // Gives the values that follow from others, each after those. Throws when there is none, or formulas run in a circle.
  void recalcFormulas(FunctionRef<ParameterValue(ElementId)> valueOf,
                      FunctionRef<void(ElementId, const ParameterValue&)> take) const;

  bool isColumn() const;   // between levels
  bool hasLength() const;  // its instances reach along lines, or from level to level
  bool is2d() const;       // a symbol, a detail, a profile: drawn in one plane
  bool allows(FamilyOperation operation) const;
  Tarsil::DB::WorksetKind getWorksetKind() const override { return Tarsil::DB::WorksetKind::FamilyWorkset; }
};

// What makes a document a family document: it is there to draw one family.
class FamilyDocumentSettings : public ElementClass<FamilyDocumentSettings, InternalElement> {
public:
  FIELD(ElementId, ownerFamilyId, {}, Link::Holds);
  FIELD(ElementId, currentTypeId, {}, Link::Uses);  // whose values the family's shapes have now
};
const Family* getOwnerFamily(const ADocument& document);        // null: it is a project
const FamilySymbol* getCurrentType(const ADocument& document);  // null: it has none

// A parameter of the family that a document is there to draw. The family's types have its values.
class ParamElemFamily : public ElementClass<ParamElemFamily, ParamElem> {
public:
  FIELD(ElementId, familyId, {}, Link::Belongs);
  FIELD(ElementId, typeCategoryId, {}, Link::Needs);        // where its values are types: of this category
  bool isNamedAmong(const Element& other) const override {  // each family has names of its own
    const auto* o = cast<ParamElemFamily>(&other);
    return o && o->familyId == familyId;
  }
  bool allows(const Element& value) const override;
};
// In the type whose values the family's shapes have now. Empty: it has none.
ParameterValue getCurrentValue(const ADocument& familyDocument, ElementId parameterId);

}  // namespace Vantrel::Engine
