// A family: what its types have in common.
#pragma once
#include "engine/parameters/ParamElem.h"
#include "runtime/Documents.h"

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

class Family : public ElementClass<Family, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(BuiltInCategory, category, BuiltInCategory::INVALID);
  std::string getName() const override { return name; }
  bool is2d() const;  // a symbol, a detail, a profile: drawn in one plane
  bool allows(FamilyOperation operation) const;
  Tarsil::DB::WorksetKind getWorksetKind() const override { return Tarsil::DB::WorksetKind::FamilyWorkset; }
};

// What makes a document a family document: it is there to draw one family.
class FamilyDocumentSettings : public ElementClass<FamilyDocumentSettings, InternalElement> {
public:
  FIELD(ElementId, ownerFamilyId, {}, Link::Holds);
  FIELD(ElementId, currentTypeId, {}, Link::Uses);  // whose values the family's shapes have now
};
const Family* getOwnerFamily(const ADocument& document);  // null: it is a project

// A parameter of the family that a document is there to draw. The family's types have its values.
class ParamElemFamily : public ElementClass<ParamElemFamily, ParamElem> {
public:
  FIELD(ElementId, familyId, {}, Link::DiesWith);
  ParameterValue getCurrentValue() const;  // of the current type; empty: it has none
};

}  // namespace Vantrel::Engine
