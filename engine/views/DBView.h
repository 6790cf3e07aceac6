// A view of the model: from where it looks, what it shows, and how.
#pragma once
#include "engine/drawing/Look.h"
#include "engine/elements/Element.h"
#include "engine/geometry/box.h"
#include "engine/views/ViewSettings.h"
#include "runtime/enumerations/Documents.h"
#include "runtime/enumerations/Shapes.h"
#include "runtime/enumerations/Views.h"
#include "runtime/WorksetId.h"

namespace Vantrel::Engine {

namespace geo {
struct Pick;
struct Ray;
}
using Tarsil::DB::DetailLevels, Tarsil::DB::TemporaryViewMode, Tarsil::DB::ViewType, Tarsil::DB::WorksetId,
    Tarsil::DB::WorksetVisibility, Tarsil::DB::WorksharingDisplayMode;

class DBView : public ElementClass<DBView, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::VIEW_NAME, Concerns::Nobody});
  FIELD(bool, isTemplate, {}, Concerns::Nobody);  // it only lends its settings to others, and looks from nowhere
  FIELD(CropRegion, crop, {}, Concerns::Nobody);
  FIELD(ElementOverrides, elementOverrides, {}, {Link::Remarks, Concerns::Nobody});
  // Of elements and of categories; what begins hidden stands here when it is shown.
  FIELD(PagedSet<ElementId>, hiddenIds, {}, {Link::Remarks, Concerns::Nobody});
  // Only for a while: some elements are set aside, and what is hidden shows again.
  FIELD(PagedSet<ElementId>, setAsideIds, {}, {Link::Remarks, Concerns::Nobody});
  FIELD(bool, revealsHidden, {}, Concerns::Nobody);
  // Of worksets that have their own here.
  FIELD(WorksetVisibilities, worksetVisibilities, {}, {Link::Remarks, Concerns::Nobody});
  FIELD(WorksharingDisplayMode, worksharingDisplayMode, {}, Concerns::Nobody);  // colours by who works on what
  FIELD(ElementId, sketchPlaneId, {}, {Link::Remarks, Concerns::Nobody});  // on which lines of the model are drawn here
  FIELD(bool, showsSketchPlane, {}, Concerns::Nobody);                     // as a grid
  FIELD(ElementId, analysisDisplayStyleId, {}, {Link::Needs, Concerns::Nobody});  // how results of analyses look
  FIELD(bool, showsResults, true, {BuiltInParameter::VIEW_ANALYSIS_RESULTS_VISIBILITY, Concerns::Nobody});  // of these
  // What a template lends, besides the hidden categories.
  FIELD(ViewScale, scale);  // what is written there has its size on paper
  FIELD(DetailLevels, detailLevel, DetailLevels::Medium, {BuiltInParameter::VIEW_DETAIL_LEVEL, Concerns::Nobody});
  FIELD(bool, shaded, {}, {BuiltInParameter::VIEW_MODEL_DISPLAY_MODE, Concerns::Nobody});  // surfaces in their colours

  ElementId getCategoryId() const override { return BuiltInCategory::OST_Views; }
  std::string getName() const override { return name; }
  Tarsil::DB::WorksetKind getWorksetKind() const override { return Tarsil::DB::WorksetKind::ViewWorkset; }
  virtual ViewType getViewType() const { return ViewType::Undefined; }
  virtual ElementId getGenElemId() const { return {}; }  // of the level that it shows
  virtual bool hasScale() const { return true; }         // sheets and views in perspective have none
  virtual bool canBePrinted() const { return !isTemplate; }
  void applyViewTemplate(const DBView& from);
  // Of the sheet on which it stands, and its own number there. None: it stands on no sheet.
  std::optional<std::string> getSheetNumberOfView() const;
  std::optional<std::string> getSheetNameOfView() const;
  std::optional<std::string> getDetailNumber() const;
  void setDetailNumber(const std::string& to);

  // --- from where it looks. Its plane has x to the right, y up and z towards the viewer.

  // One with its settings, in the open transaction.
  ElementId createTemplate(const std::string& templateName) const;

  bool hasViewer() const { return !isTemplate; }
  virtual geo::Frame getFrame() const { return {}; }
  // On which lines are drawn in it. None: in space, and a template.
  std::optional<geo::Frame> getPlane() const override;
  // Without an active crop region it is as wide as what it shows. Settings: those of a template, or its own.
  Look getLook(const DBView& settings) const;
  Look getLook() const { return getLook(*this); }
  Look getAim() const;  // without what belongs to its picture alone, for which all have to be measured that it shows
  geo::BoundedSpace getCropBox() const;  // around all that it shows, until somebody sets one
  void setCropBox(const geo::BoundedSpace& box);
  // On paper, from the origin of its plane. None: it is empty.
  virtual std::optional<geo::Outline> getDraftOutline() const;

  // --- what it shows

  bool isElementHidden(ElementId id) const;
  void hide(ElementId id, bool hidden);
  // Of what it could show at all: elements of the model with their parts, those for the analysis, and its own. Whether
  // they are to be seen now, shows() says.
  bool canShow(const Element& e) const;
  bool canElementBeHidden(ElementId id) const;
  bool canElementBeOverridden(ElementId id) const { return canElementBeHidden(id) && !(id == this->id()); }
  // It is not hidden here, nor is its category in the settings, and it belongs to no other view.
  bool shows(const Element& e, const DBView& settings) const;
  bool shows(const Element& e) const { return shows(e, *this); }
  // Some of it lies where the view looks, and is not left to the storey below or above. The box lies in this document.
  bool reaches(const Element& e, const geo::Outline& box) const;
  // All that have such boxes or none, ascending, and some others; also those that are no further away than that.
  Arr<ElementId> findReached(double away = 0) const;
  virtual bool showsModel() const { return true; }          // else only what is drawn in it
  virtual ElementId getAreaSchemeId() const { return {}; }  // whose areas it shows; invalid: none
  // What it is shown as: its own settings, else those of what it is part of, or of its group or assembly. Null: none.
  const OverrideGraphicSettings* findOverrides(const Element& e) const;
  OverrideGraphicSettings getElementOverrides(ElementId id) const;
  void setElementOverrides(ElementId id, const OverrideGraphicSettings& settings);
  std::vector<geo::Pick> findAlong(const geo::Ray& ray) const;  // faces of what it shows, the nearest first
  WorksetVisibility getWorksetVisibility(WorksetId id) const;
  void setWorksetVisibility(WorksetId id, WorksetVisibility visible);
  bool isWorksetVisible(WorksetId id) const;
  bool supportsWorksharingDisplayMode(WorksharingDisplayMode mode) const;
  void setWorksharingDisplayMode(WorksharingDisplayMode mode);
  bool isInTemporaryViewMode(TemporaryViewMode mode) const;
  bool isElementVisibleInTemporaryViewMode(TemporaryViewMode mode, ElementId id) const;

  // --- what is drawn in it

  bool allowsModelLines() const { return hasViewer() && showsModel(); }
  bool allowsAnalysisDisplay() const { return showsModel(); }
  const Element* getSketchPlane() const;     // null: none was chosen, or it is gone
  virtual void drawOwn(Notes& notes) const;  // what it shows besides elements

  static void properties(Properties<DBView>& p);
protected:
  virtual void aim(Look&) const {}  // says what is cut, how deep it looks, and where the eye is
  std::optional<geo::Outline> findOutline(const Look& look) const;  // of what it shows, in its picture
private:
  bool reaches(const Look& aimed, const geo::Outline& box) const;
  std::optional<int> getScale() const { return hasScale() ? std::optional(scale.ratio) : std::nullopt; }
  void setScale(int to) { scale.ratio = to; }
};

}  // namespace Vantrel::Engine
