// The types of ducts, pipes, trays and conduits: what shape they have, and which fittings join them.
#pragma once
#include <span>
#include <tuple>
#include "engine/runs/QynCurve.h"
#include "engine/types/ElementType.h"
#include "runtime/enumerations/Networks.h"

namespace Vantrel::Engine {

using Tarsil::DB::JunctionType;

class FamilySymbol;

enum class FittingKind { Elbow, Tee, Tap, Transition, Union, Cross, MultiShapeTransition };
std::optional<FittingKind> kindOf(const FamilySymbol& fitting);  // none: runs do not name such ones, as valves
// Whether it has two connectors, of one shape and of the other.
bool leadsBetween(const FamilySymbol& fitting, ConnectorProfileType one, ConnectorProfileType other);

struct Roughness {  // of what air and water touch: how high its grains are
  double height = 0.0003;
  static constexpr auto members() { return std::tuple(&Roughness::height); }
  bool isPossible() const { return height >= 0 && height <= 1; }
};

class AbsCurveType : public ElementClass<AbsCurveType, ElementType> {
public:
  FIELD(ConnectorProfileType, shape);
  FIELD(Roughness, roughness);
  FIELD(JunctionType, preferredJunction, JunctionType::Tee, BuiltInParameter::QYN_CURVETYPE_PREFERRED_BRANCH_PARAM);
  FIELD(ElementId, elbowId, {}, Link::Needs);  // types of fittings, as the next
  FIELD(ElementId, teeId, {}, Link::Needs);
  FIELD(ElementId, tapId, {}, Link::Needs);
  FIELD(ElementId, transitionId, {}, Link::Needs);
  FIELD(ElementId, unionId, {}, Link::Needs);
  FIELD(ElementId, crossId, {}, Link::Needs);
  FIELD(ElementId, multiShapeTransitionId, {}, Link::Needs);

  virtual double getRoughness() const { return roughness.height; }
  virtual ElementId getFittingCategoryId() const { return {}; }
  ElementId getFitting(FittingKind kind) const;  // invalid: none was chosen
  void setFitting(FittingKind kind, ElementId symbolId);
  // Why a family's type cannot be its fitting of that kind; null: it can.
  const char* whyNotFitting(FittingKind kind, const FamilySymbol& symbol) const;
  static void properties(Properties<AbsCurveType>& p);
};

class AbsDuctType : public ElementClass<AbsDuctType, AbsCurveType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DuctCurves; }
  ElementId getFittingCategoryId() const override { return BuiltInCategory::OST_DuctFitting; }
  std::string getFamilyName() const override;
};
class AbsFlexDuctType : public ElementClass<AbsFlexDuctType, AbsCurveType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_FlexDuctCurves; }
  ElementId getFittingCategoryId() const override { return BuiltInCategory::OST_DuctFitting; }
};

// What pipes are made of, how they are joined, and how thick their walls are: together they name the sizes that there
// are. See PipeSizes.h.
class QynPipeMaterialType : public ElementClass<QynPipeMaterialType, ElementType> {
public:
  FIELD(Roughness, roughness);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipeMaterials; }
};
class QynPipeConnectionType : public ElementClass<QynPipeConnectionType, ElementType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipeConnections; }
};
class QynPipeScheduleType : public ElementClass<QynPipeScheduleType, ElementType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipeSchedules; }
};

class QynPipeType : public ElementClass<QynPipeType, AbsCurveType> {
public:
  FIELD(ElementId, materialId, {}, {Link::Uses, BuiltInParameter::QYN_PIPE_MATERIAL_PARAM});
  FIELD(ElementId, connectionTypeId, {}, {Link::Uses, BuiltInParameter::QYN_PIPE_CONNECTIONTYPE_PARAM});
  FIELD(ElementId, scheduleId, {}, {Link::Uses, BuiltInParameter::QYN_PIPE_CLASS_PARAM});
  double getRoughness() const override;  // of its material
  bool isParameterModifiable(ElementId id) const override;
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PipeCurves; }
  ElementId getFittingCategoryId() const override { return BuiltInCategory::OST_PipeFitting; }
};
class QynFlexPipeType : public ElementClass<QynFlexPipeType, AbsCurveType> {
public:
  ElementId getCategoryId() const override { return BuiltInCategory::OST_FlexPipeCurves; }
  ElementId getFittingCategoryId() const override { return BuiltInCategory::OST_PipeFitting; }
};

using Tarsil::DB::Electrical::CableTrayShape;

class CableTrayType : public ElementClass<CableTrayType, AbsCurveType> {
public:
  FIELD(CableTrayShape, shapeType, CableTrayShape::Ladder, BuiltInParameter::QYN_CABLETRAY_SHAPETYPE);
  FIELD(bool, isWithFitting, true, BuiltInParameter::QYN_CABLETRAYCONDUIT_BENDORFITTING);
  FIELD(double, bendMultiplier, 1, {BuiltInParameter::CABLETRAY_MINBENDMULTIPLIER_PARAM, Limit::Factor});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_CableTray; }
  ElementId getFittingCategoryId() const override { return BuiltInCategory::OST_CableTrayFitting; }
};
class ConduitType : public ElementClass<ConduitType, AbsCurveType> {
public:
  FIELD(bool, isWithFitting, true, BuiltInParameter::QYN_CABLETRAYCONDUIT_BENDORFITTING);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Conduit; }
  ElementId getFittingCategoryId() const override { return BuiltInCategory::OST_ConduitFitting; }
};

}  // namespace Vantrel::Engine
