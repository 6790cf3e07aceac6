// Views show the model, or a part of it.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/enumerations/Views.h"

namespace Vantrel::Engine {
class DBView;
}
namespace Vantrel::Tarsil::DB {

class BoundingBoxUV;
class Color;
class LinePatternElement;
class SketchPlane;
class SunAndShadowSettings;

class View : public Element {
public:
  using Engine = Vantrel::Engine::DBView;
  using Element::Element;

  String get_ViewName() const;
  void set_ViewName(const String& viewName);
  DB::ViewType get_ViewType() const;
  Ref<DB::Level> get_GenLevel() const;  // that it shows; null: it is of no level
  ElementId get_AssociatedAssemblyInstanceId() const;

  // Templates lend their scale, their details and their hidden categories. They look from nowhere.
  bool get_IsTemplate() const;
  void ApplyTemplate(const Ref<View>& viewTemplate);
  int get_Scale() const;  // so many times larger is the model than its picture on paper
  void set_Scale(int scale);

  // From where it looks. The direction leads towards the viewer.
  XYZ get_Origin() const;  // null for a template
  XYZ get_ViewDirection() const;
  XYZ get_RightDirection() const;
  XYZ get_UpDirection() const;

  // What it shows of its plane. Min and Max lie in the view's own axes; the box's transform is not applied.
  Ref<BoundingBoxXYZ> get_CropBox() const;  // null for a template
  void set_CropBox(const Ref<BoundingBoxXYZ>& CropBox);
  bool get_CropBoxActive() const;
  void set_CropBoxActive(bool active);
  bool get_CropBoxVisible() const;
  void set_CropBoxVisible(bool visible);
  // Of a view on a sheet, without the title below it.
  Ref<BoundingBoxUV> get_Outline() const;  // of its picture, on paper; both corners 0: it shows nothing
  Ref<BoundingBoxXYZ> get_BoundingBox(const Ref<View>& view) const override;  // its crop box; null in other views

  // Prints it alone, as Document::Print does several.
  bool get_CanBePrinted() const;  // no template, and no sheet that is only planned
  void Print();
  void Print(bool useCurrentPrintSettings);
  void Print(const Ref<View>& viewTemplate);
  void Print(const Ref<View>& viewTemplate, bool useCurrentPrintSettings);

  // What it shows
  bool getVisibility(const Ref<DB::Category>& category) const;
  void setVisibility(const Ref<DB::Category>& category, bool visible);
  void Hide(const Ref<ElementSet>& elemSet);  // all of them or none
  void Unhide(const Ref<ElementSet>& elemSet);
  bool IsInTemporaryViewMode(TemporaryViewMode mode) const;
  bool IsElementVisibleInTemporaryViewMode(TemporaryViewMode mode, ElementId id) const;

  ElementId get_AnalysisDisplayStyleId() const;  // how results of analyses look here; invalid: as usual
  void set_AnalysisDisplayStyleId(ElementId AnalysisDisplayStyleId);
  Ref<DB::SunAndShadowSettings> get_SunAndShadowSettings() const;  // null: it has no light of its own

  WorksetVisibility GetWorksetVisibility(DB::WorksetId worksetId) const;
  void SetWorksetVisibility(DB::WorksetId worksetId, WorksetVisibility visible);
  bool IsWorksetVisible(DB::WorksetId worksetId) const;  // by its own setting here, or that of the model
  WorksharingDisplayMode GetWorksharingDisplayMode() const;
  void SetWorksharingDisplayMode(WorksharingDisplayMode displayMode);
  bool SupportsWorksharingDisplayMode(WorksharingDisplayMode mode) const;

  // On which lines of the model are drawn here; null: none was chosen.
  Ref<DB::SketchPlane> get_SketchPlane() const;
  void set_SketchPlane(const Ref<DB::SketchPlane>& sketchPlane);
  void ShowActiveWorkPlane();  // as a grid
  void HideActiveWorkPlane();

  // How elements are drawn here in place of what their categories say. Where they differ, the colour is invalid, the
  // pattern null and the weight -2. Null and -1 take the setting away.
  using Ids = std::vector<ElementId>;
  Ref<Color> get_ProjColorOverrideByElement(const Ids& ids) const;
  void set_ProjColorOverrideByElement(const Ids& ids, const Ref<Color>& color);
  Ref<Color> get_CutColorOverrideByElement(const Ids& ids) const;
  void set_CutColorOverrideByElement(const Ids& ids, const Ref<Color>& color);
  Ref<LinePatternElement> get_ProjLinePatternOverrideByElement(const Ids& ids) const;
  void set_ProjLinePatternOverrideByElement(const Ids& ids, const Ref<LinePatternElement>& pattern);
  Ref<LinePatternElement> get_CutLinePatternOverrideByElement(const Ids& ids) const;
  void set_CutLinePatternOverrideByElement(const Ids& ids, const Ref<LinePatternElement>& pattern);
  int get_ProjLineWeightOverrideByElement(const Ids& ids) const;
  void set_ProjLineWeightOverrideByElement(const Ids& ids, int weight);  // 1 to 16
  int get_CutLineWeightOverrideByElement(const Ids& ids) const;
  void set_CutLineWeightOverrideByElement(const Ids& ids, int weight);
};

}  // namespace Vantrel::Tarsil::DB
