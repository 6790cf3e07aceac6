/*
 * Creates the views of a document and tells where each stands, what it cuts and how far it sees. A
 * create() adds the view first and then fills in its fields; beginAsUsual() comes after that for
 * views of the model, as it needs their document and id. getFrame() gives the plane from the
 * stored level or axes, and aim() starts from it to set the cut, the depth or the eye. Sections
 * and views in space keep their boxes along axes of their own, so transform() has to turn these
 * round in a mirror.
 */
#include "engine/views/ViewKinds.h"
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/document/ADocument.h"
#include "engine/document/names.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"
#include "engine/sun/SunAndShadowSettings.h"
#include "engine/views/ShownShapes.h"

namespace Vantrel::Engine {

using geo::Vec;

// What stands for the analysis lies upon what is built: whoever wants to see it shows it.
static void beginAsUsual(DBView& view) {
  for (const ElementId id : Category::allOfKind(view.document(), CategoryKind::Analytical)) view.hiddenIds.insert(id);
  SunAndShadowSettings::create(view.document(), view.id());
}

// --- plans

ElementId DBViewPlan::create(ADocument& document, const std::string& name, ElementId levelId, bool ceiling) {
  const auto plan = document.add<DBViewPlan>();
  plan->name = name;
  plan->genLevelId = levelId;
  plan->isCeilingPlan = ceiling;
  if (ceiling) plan->cutHeight = 7.5;
  beginAsUsual(*plan);
  return plan->id();
}

// Only plans of the same kind and the same area scheme compete for a name.
bool DBViewPlan::isNamedAmong(const Element& other) const {
  const auto* plan = cast<DBViewPlan>(&other);
  return plan && plan->isCeilingPlan == isCeilingPlan && plan->areaSchemeId == areaSchemeId;
}

geo::Frame DBViewPlan::getFrame() const {
  const Level* level = document().find<Level>(genLevelId);
  return {{0, 0, elevationOf(level)}};
}

// A ceiling shows as in a mirror on the floor, up to the next level.
void DBViewPlan::aim(Look& look) const {
  look.plane.origin.z += cutHeight;
  look.cuts = true;
  // With the level at 10 and a cut height of 4, the plane lies at 14 and symbols are seen down to
  // just under 10. A depth of 3 lets the rest be seen to just under 7. isLeftOut() finds the level
  // again from the cut and symbolDepth, so the two must change together.
  look.symbolDepth = cutHeight + geo::kSag;
  look.depth = look.symbolDepth + depth;
  if (!isCeilingPlan) return;
  look.mirrored = true;
  const double height = look.plane.origin.z;
  const Level* next = findNextLevel(document(), height);
  // A cut at 7.5 under a level at 10 looks up 2.5 and a little more. Without a next level, or with
  // one farther off, it ends at 100. The depth below the level plays no part here.
  look.depth = look.symbolDepth = (next ? std::min(next->elevation - height, 100.0) : 100) + geo::kSag;
}

void DBViewPlan::setDepth(double to) {
  // Put this way round, the test refuses NaN as well.
  if (!(to >= 0 && to <= 1e5)) throw ArgumentException("A plan looks down from its level.", "value");
  depth = to;
}
void DBViewPlan::properties(Properties<DBViewPlan>& p) {
  p.add<&DBViewPlan::getDepth, &DBViewPlan::setDepth>(BuiltInParameter::VIEW_DEPTH, &DBViewPlan::depth);
}

// --- what looks from somewhere in the model

static bool isAmongWhatGoes(const DBView& view, FunctionRef<bool(ElementId)> goes) {
  int going = 0, staying = 0;
  for (const ElementId id : view.findReached())
    if (const Element* e = view.document().find(id); e && e->canBeMoved() && ShownShapes::mayShow(*e))
      if (e->ownerViewId == ElementId()) ++(goes(id) ? going : staying);
  // More than half must go: with three going and three staying, or with nothing in reach, the view
  // stays. What belongs to a view of its own is not counted.
  return going > staying;
}
bool DBViewSection::isAccompanied(FunctionRef<bool(ElementId)> goes) const { return isAmongWhatGoes(*this, goes); }
bool DBView3d::isAccompanied(FunctionRef<bool(ElementId)> goes) const { return isAmongWhatGoes(*this, goes); }

// --- sections

ElementId DBViewSection::create(ADocument& document, const geo::BoundedSpace& box) {
  // Asked before anything is added, so a refused box leaves no view behind.
  if (geo::Outline{box.min, box.max}.isEmpty()) return {};
  const auto section = document.add<DBViewSection>();
  section->begin(box);
  return section->id();
}
void DBViewSection::begin(const geo::BoundedSpace& box) {
  name = "Section 1";
  origin = geo::toXYZ(box.trf.origin);
  right = geo::toXYZ(box.trf.x);
  up = geo::toXYZ(box.trf.y);
  setCropBox(box);
  crop.active = true;
  makeNameUnique(*this);
  beginAsUsual(*this);
}

geo::Frame DBViewSection::getFrame() const {
  const Vec x = unit(geo::toVec(right)), y = geo::toVec(up);
  // Takes out of y what runs along x, so that the axes are square even if the fields are not:
  // right (2, 0, 0) and up (1, 0, 1) give (1, 0, 0) and (0, 0, 1). The two must not be parallel.
  return {geo::toVec(origin), x, unit(y - x * dot(x, y))};
}

void DBViewSection::transform(const geo::Trf& by) {
  Parent::transform(by);
  if (!by.mirrors()) return;
  right = right * -1.0;  // else it would look out of the house
  // As x now runs the other way, the crop region changes sides: from -10 to 4 becomes from -4 to
  // 10. Both ends are read before either is written.
  const double left = crop.min.get_X(), rightmost = crop.max.get_X();
  crop.min = XYZ(-rightmost, crop.min.get_Y(), crop.min.get_Z());
  crop.max = XYZ(-left, crop.max.get_Y(), crop.max.get_Z());
}

void DBViewSection::aim(Look& look) const {
  const double near = crop.isSet ? crop.max.get_Z() : 0, far = crop.isSet ? crop.min.get_Z() : -100;
  // The crop region counts z from the stored origin, so the cut moves to its near end: from -20 to
  // 2 puts the plane 2 in front and looks 22 deep.
  look.plane.origin += look.plane.z() * near;
  look.cuts = true;
  look.depth = near - far;
}

// --- the model in space

ElementId DBView3d::create(ADocument& document, const Vec& direction) {
  const auto view = document.add<DBView3d>();
  view->name = "3D View 1";
  view->towardsViewer = geo::toXYZ(-unit(direction));
  makeNameUnique(*view);
  beginAsUsual(*view);
  return view->id();
}

geo::Frame DBView3d::getFrame() const { return geo::Frame::onNormal(geo::toVec(target), geo::toVec(towardsViewer)); }
XYZ DBView3d::getEyePos() const { return geo::toXYZ(geo::toVec(target) + getFrame().z() * eyeDistance); }
void DBView3d::aim(Look& look) const {
  if (perspective) look.eye = eyeDistance;
  if (sectionBox.isSet && sectionBox.active) look.within = getSectionBox();
}

geo::BoundedSpace DBView3d::getSectionBox() const {
  geo::BoundedSpace box;
  box.on = sectionBox.active;
  if (sectionBox.isSet) {
    const Vec x = geo::toVec(sectionBox.x), y = geo::toVec(sectionBox.y);
    // The third axis is not stored but follows from the other two, so it is right-handed even
    // after a mirror.
    box.trf = {x, y, cross(x, y), geo::toVec(sectionBox.origin)};
    box.min = geo::toVec(sectionBox.min), box.max = geo::toVec(sectionBox.max);
  } else {
    const geo::Outline all = findOutline(Look()).value_or(geo::Outline{{-50, -50, -50}, {50, 50, 50}});
    box.min = all.min, box.max = all.max;
  }
  return box;
}
void DBView3d::setSectionBox(const geo::BoundedSpace& box) {
  // Sets and switches on the box, whatever box.on says.
  sectionBox = {true,
                true,
                geo::toXYZ(box.trf.origin),
                geo::toXYZ(box.trf.x),
                geo::toXYZ(box.trf.y),
                geo::toXYZ(box.min),
                geo::toXYZ(box.max)};
}
void DBView3d::transform(const geo::Trf& by) {
  Parent::transform(by);
  if (!sectionBox.isSet) return;
  geo::BoundedSpace box = getSectionBox();
  box.trf = by * box.trf;
  // A z range from 0 to 3 becomes -3 to 0 along the turned axis, which is the same space in the
  // model.
  if (by.mirrors()) {  // its own axes do not
    box.trf.z = -box.trf.z;
    std::swap(box.min.z, box.max.z);
    box.min.z = -box.min.z, box.max.z = -box.max.z;
  }
  // Kept aside, because setSectionBox() would switch on a box that was off.
  const bool isActive = sectionBox.active;
  setSectionBox(box);
  sectionBox.active = isActive;
}
void DBView3d::activateSectionBox(bool on) {
  // The first time, the box around all that shows is stored, and from then on it no longer grows
  // with the model. Switching it off keeps it.
  if (on && !sectionBox.isSet) setSectionBox(getSectionBox());
  sectionBox.active = on;
}
void DBView3d::properties(Properties<DBView3d>& p) {
  p.add<&DBView3d::isSectionBoxActive, &DBView3d::activateSectionBox>(BuiltInParameter::VIEWER_MODEL_CLIP_BOX_ACTIVE);
}

// --- drafting views

ElementId DBViewAnonDrafting::create(ADocument& document) {
  const auto view = document.add<DBViewAnonDrafting>();
  view->name = "Drafting 1";
  makeNameUnique(*view);
  return view->id();
}

ElementId DBViewAnonDrafting::createFrom(ADocument& document, const std::string& name, const geo::Image& picture) {
  KeptPicture kept{picture.width, picture.height, {}};
  kept.pixels.reserve(int(picture.pixels.size()));
  // The sign changes but not the bits, and drawOwn() turns each pixel back.
  for (const std::uint32_t pixel : picture.pixels) kept.pixels.appendOne(std::int32_t(pixel));
  const auto view = document.add<DBViewAnonDrafting>();
  view->name = name;
  view->picture = std::move(kept);
  view->scale.ratio = 1;
  makeNameUnique(*view);
  return view->id();
}

// A picture 900 pixels wide is half a foot wide on paper. Callers ask first whether there is a
// picture.
geo::Vec2 DBViewAnonDrafting::getPictureSize() const {
  constexpr double dots = 150 * 12;  // to a foot
  return {picture->width / dots, picture->height / dots};
}
void DBViewAnonDrafting::aim(Look& look) const {
  if (!picture) return;
  look.scale = 1;
  look.min = {}, look.max = getPictureSize();
}
std::optional<geo::Outline> DBViewAnonDrafting::getDraftOutline() const {
  if (!picture) return Parent::getDraftOutline();
  const geo::Vec2 size = getPictureSize();
  return geo::Outline{{}, {size.u, size.v, 0}};
}
void DBViewAnonDrafting::drawOwn(Notes& notes) const {
  if (!picture) return;
  geo::Image image{picture->width, picture->height, {}};
  for (const std::int32_t pixel : picture->pixels) image.pixels.push_back(std::uint32_t(pixel));
  notes.paper.show({{}, getPictureSize(), std::move(image)});
}

}  // namespace Vantrel::Engine
