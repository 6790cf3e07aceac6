// The kinds of views: plans, sections, the model in space, and drawings without a model.
#pragma once
#include "engine/placement/Viewpoint.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

namespace geo {
struct Image;
}

class DBViewPlan : public ElementClass<DBViewPlan, DBView> {  // a level from above, or its ceiling
public:
  FIELD(ElementId, genLevelId, {}, Link::DiesWith);
  FIELD(bool, isCeilingPlan, {}, Concerns::Nobody);
  FIELD(ElementId, areaSchemeId, {}, Link::DiesWith);  // of an area plan: whose areas it shows
  FIELD(double, cutHeight, 4, {BuiltInParameter::PLAN_VIEW_CUT_PLANE_HEIGHT, Limit::Size});  // above the level

  FIELD(double, depth, 0);  // how far below the level it looks; into the storey below, as a plan of the site does

  static ElementId create(ADocument& document, const std::string& name, ElementId levelId, bool ceiling);
  static void properties(Properties<DBViewPlan>& p);
  ViewType getViewType() const override {
    return !(areaSchemeId == ElementId()) ? ViewType::AreaPlan
           : isCeilingPlan                ? ViewType::CeilingPlan
                                          : ViewType::FloorPlan;
  }
  ElementId getGenElemId() const override { return genLevelId; }
  ElementId getAreaSchemeId() const override { return areaSchemeId; }
  bool isNamedAmong(const Element& other) const override;  // a level's plan and its ceiling may be named alike
  geo::Frame getFrame() const override;
protected:
  void aim(Look& look) const override;
private:
  double getDepth() const { return depth; }
  void setDepth(double to);
};

// What marks views that stand on no sheet yet is of this category; for others, sections are.
inline constexpr BuiltInCategory kMarkWithoutSheet = BuiltInCategory::OST_Viewers;

class DBViewSection : public ElementClass<DBViewSection, DBView>, public Viewpoint {  // cut by an upright plane
public:
  FIELD(XYZ, origin, {}, Placed::Point);
  FIELD(XYZ, right, XYZ(1, 0, 0), Placed::Direction);
  FIELD(XYZ, up, XYZ(0, 0, 1), Placed::Direction);

  // Cut by the upper end of the box along z, seen as deep and as wide as it is. None: the box is empty or open.
  static ElementId create(ADocument& document, const geo::BoundedSpace& box);
  void begin(const geo::BoundedSpace& box);  // a new one of any kind
  ViewType getViewType() const override { return ViewType::Section; }
  geo::Frame getFrame() const override;
  void transform(const geo::Trf& by) override;  // in a mirror it goes on looking at the same wall
  bool isAccompanied(FunctionRef<bool(ElementId)> goes) const override;
  void annotate(Notes& notes) const override;
protected:
  void aim(Look& look) const override;
};

class DBView3d : public ElementClass<DBView3d, DBView>, public Viewpoint {  // the model in space
public:
  FIELD(XYZ, target, {}, Placed::Point);  // at which the eye looks
  FIELD(XYZ, towardsViewer, XYZ(0.9, -1.5, 1.1), Placed::Direction);
  FIELD(double, eyeDistance, 100, Limit::Size);
  FIELD(bool, perspective, {}, Concerns::Nobody);
  FIELD(SectionBox, sectionBox, {}, Concerns::Nobody);  // nothing shows outside, while it is active

  static ElementId create(ADocument& document, const geo::Vec& direction);  // in which it looks
  ViewType getViewType() const override { return ViewType::ThreeD; }
  bool hasScale() const override { return !perspective; }
  geo::Frame getFrame() const override;
  std::optional<geo::Frame> getPlane() const override { return {}; }
  XYZ getEyePos() const;
  geo::BoundedSpace getSectionBox() const;  // around all that it shows, until somebody sets one
  void setSectionBox(const geo::BoundedSpace& box);
  void transform(const geo::Trf& by) override;  // with its section box
  bool isAccompanied(FunctionRef<bool(ElementId)> goes) const override;
  static void properties(Properties<DBView3d>& p);
protected:
  void aim(Look& look) const override;
private:
  bool isSectionBoxActive() const { return sectionBox.active; }
  void activateSectionBox(bool on);
};

class DBViewAnonDrafting : public ElementClass<DBViewAnonDrafting, DBView> {  // only what is drawn in it, or a picture
public:
  FIELD(Shared<KeptPicture>, picture, {}, Concerns::Nobody);

  static ElementId create(ADocument& document);
  static ElementId createFrom(ADocument& document, const std::string& name, const geo::Image& picture);
  ViewType getViewType() const override { return picture ? ViewType::Rendering : ViewType::DraftingView; }
  bool hasScale() const override { return !picture; }
  bool showsModel() const override { return false; }
  std::optional<geo::Outline> getDraftOutline() const override;
  void drawOwn(Notes& notes) const override;
protected:
  void aim(Look& look) const override;
private:
  geo::Vec2 getPictureSize() const;  // on paper
};

}  // namespace Vantrel::Engine
