// How bars are bent. Many types of bars share a shape, and each bar has values of its own for its parameters.
#pragma once
#include "engine/reinforcement/RebarTypes.h"
#include "engine/reinforcement/ShapeDefinition.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

using Tarsil::DB::Structure::StirrupTieAttachmentType;

struct HookOfShape {
  int degrees = 0;  // 0: there is none
  RebarHookOrientation side = RebarHookOrientation::Left;
  bool operator==(const HookOfShape&) const = default;
  static constexpr auto members() { return std::tuple(&HookOfShape::degrees, &HookOfShape::side); }
  bool isPossible() const { return degrees >= 0 && degrees <= 180 && isMember(side); }
};

class RebarShape : public ElementClass<RebarShape, ElementType> {
public:
  FIELD(Shared<ShapeDefinition>, definition, {}, Link::Holds);
  FIELD(Shared<SeveralPlanes>, planes, {}, Link::Holds);  // null: it lies in one
  FIELD(RebarStyle, style, {}, BuiltInParameter::REBAR_SHAPE_HOOK_STYLE);
  FIELD(StirrupTieAttachmentType, attachment, StirrupTieAttachmentType::ExteriorFace,
        BuiltInParameter::REBAR_SHAPE_STIRRUP_TIE_ATTACHMENT);
  FIELD(HookOfShape, startHook);
  FIELD(HookOfShape, endHook);
  FIELD(int, higherEnd);                                // 0 or 1: that gives way where the ends lap
  FIELD(Arr<ElementId>, forbidden, {}, Link::Remarks);  // types of bars that are not bent so

  // Refuses what is no shape; it may still lack something.
  static ElementId create(ADocument& document, const ShapeDefinition& definition, const SeveralPlanes* planes,
                          RebarStyle style, StirrupTieAttachmentType attachment, std::array<HookOfShape, 2> hooks,
                          int higherEnd);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_RebarShape; }
  std::string getFamilyName() const override { return "Rebar shape"; }
  bool isSimpleLine() const { return !definition->isArc && !planes && definition->bySegments.segments.size() == 1; }
  bool isSimpleArc() const { return definition->isArc && definition->byArc.type == RebarShapeDefinitionByArcType::Arc; }
  const HookOfShape& getHook(int index) const;  // 0: at the start; 1: at the end
  bool isAllowed(ElementId barTypeId) const { return !isInArr(forbidden, barTypeId); }
  void setAllowed(ElementId barTypeId, bool allowed);
  bool isSameShapeIgnoringHooks(const RebarShape& other) const;
  std::optional<BentBar> getFirstBar() const;  // of the usual size. Nothing: its first values make none
  geo::RepPtr getSample() const override;
  std::span<const Check> getChecks() const override;
  static void properties(Properties<RebarShape>& p);
};

}  // namespace Vantrel::Engine
