/*
 * Decides which elements a view shows and which part of the model its picture covers. shows() runs
 * from cheap tests of ownership and hiding, through workset, phase, design option and areas, to
 * the search for an element that replaces this one. The geometric half starts from a Look, made of
 * the view's frame and what aim() adds; see() projects boxes through it, and reaches(),
 * findReached() and findOutline() build on that. findOutline() asks shows() before it measures, so
 * hiding an element can shrink a view without an active crop region. Category hiding, scale and
 * detail level may come from another view, passed as settings.
 */
#include "engine/views/DBView.h"
#include <algorithm>
#include <unordered_set>
#include "engine/categories/Category.h"
#include "engine/datums/DatumPlane.h"
#include "engine/document/ADocument.h"
#include "engine/document/names.h"
#include "engine/document/places.h"
#include "engine/document/wholes.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"
#include "engine/elements/shapes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/options/DesignOption.h"
#include "engine/options/isBuilt.h"
#include "engine/options/Stay.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/placement/OnPaper.h"
#include "engine/solids/extent.h"
#include "engine/solids/ray.h"
#include "engine/types/ElementType.h"
#include "engine/views/activeView.h"
#include "engine/views/displayStyle.h"
#include "engine/views/noted.h"
#include "engine/views/reach.h"
#include "engine/views/reachedSymbols.h"
#include "engine/views/sectionMark.h"
#include "engine/views/Sheet.h"
#include "engine/views/ShownShapes.h"
#include "engine/views/viewPhase.h"
#include "engine/worksets/worksets.h"
#include "engine/worksharing/LocalCopy.h"

namespace Vantrel::Engine {

using geo::Vec;

// --- what it shows

static bool belongsElsewhere(const Element& e, const DBView& view) {
  // The view's own elements pass before the assembly is asked about, so notes drawn in an assembly
  // view need not be members of it.
  if (e.ownerViewId == view.id()) return false;
  const bool isOfAssembly = e.document().find(view.assemblyInstanceId);  // then it shows the members of that
  // An owner id that no longer leads to an element does not count as an owner.
  return e.document().find(e.ownerViewId) || (isOfAssembly && !(e.assemblyInstanceId == view.assemblyInstanceId));
}

bool DBView::canShow(const Element& e) const {
  if (belongsElsewhere(e, *this) || OnPaper::find(e)) return false;
  // For the analysis it is the present shape that decides: without one there is nothing to show,
  // whatever the tests below would say.
  if (ShownShapes::isOfAnalysis(e)) return bool(shapeNow(e));
  if (e.canBeMoved() || e.canBeInDesignOption() || e.knowsPhases()) return true;
  // What cannot be moved, put in an option or phased still counts if it is part of a larger whole
  // or has at least one support, and mayShow() agrees.
  bool belongs = &e.getWhole() != &e;  // or hangs on something, as a moulding
  if (!belongs) eachSupport(e, [&](const Element&) { belongs = true; });
  return belongs && ShownShapes::mayShow(e);
}

// The members of an array do not know it: it cannot be hidden with them.
static bool isUnknownToMembers(const Element& e) {
  const auto gathers = [](const Field& link) { return link.role().gathers; };
  // Only classes with a gathering link are asked for their members; for others the answer is no at
  // once.
  if (std::ranges::none_of(e.getRuntimeClass().links, gathers)) return false;
  const std::vector<ElementId> members = e.getMemberIds();
  // One member that names this element as its group is enough to make it hideable. With an empty
  // member list none_of is true, so an element that gathers nothing cannot be hidden either.
  return std::ranges::none_of(members, [&](ElementId id) {
    const Element* member = e.document().find(id);
    return member && member->groupId == e.id();
  });
}
bool DBView::canElementBeHidden(ElementId id) const {
  const Element* e = document().find(id);
  // The view itself passes without canShow(); canElementBeOverridden() takes it out again.
  return e && (e == this || (canShow(*e) && !isUnknownToMembers(*e)));
}

// With what it is seen and hidden: what it is part of, its group, its assembly.
template<class F> static void eachAround(const Element& e, F f) {
  const auto visit = [&](ElementId id) {
    if (const Element* around = e.document().find(id)) f(*around);
  };
  // Both isHidden() and findOverrides() climb through here, so a new kind of belonging added here
  // changes hiding and overrides alike. Ids that lead to no element are skipped.
  eachWhole(e, visit);
  if (const Element& whole = e.getWhole(); &whole != &e) f(whole);
  visit(e.groupId);
  visit(e.assemblyInstanceId);
}

// What is thought of masses: their zones, and what their faces are made of.
static bool beginsHidden(ElementId category) {
  // A range test on the numbers of the enumeration, both ends included, so it covers whatever
  // categories are numbered between the two.
  return category.get_IntegerValue() >= int(BuiltInCategory::OST_MassGlazingAll) &&
         category.get_IntegerValue() <= int(BuiltInCategory::OST_MassZone);
}
// For categories that begin hidden the set has the opposite meaning. With an empty set
// OST_MassZone gives false != true, hidden; once its id is in the set, true != true, shown. Read
// hiddenIds through this method wherever categories may be meant.
bool DBView::isElementHidden(ElementId id) const { return (hiddenIds.find(id) != hiddenIds.end()) != beginsHidden(id); }
void DBView::hide(ElementId id, bool hidden) {
  // Stores an id only where the wish differs from the beginning state: showing OST_MassZone
  // inserts it and hiding it again erases it, while for a wall it is the other way round.
  if (hidden != beginsHidden(id)) hiddenIds.insert(id);
  else hiddenIds.erase(id);
}

static bool isHiddenMass(MassDisplayTemporaryOverrideType how, ElementId category) {
  const bool isOfZones = category == BuiltInCategory::OST_MassZone || category == BuiltInCategory::OST_MassShade;
  // In this mode zones and shades are the only masses left visible.
  if (how == MassDisplayTemporaryOverrideType::ShowMassZonesAndShades) return !isOfZones;
  // With surface types, ordinary mass categories are hidden and those that begin hidden appear; in
  // the remaining modes it is the reverse. Zones and shades stay hidden in both cases.
  return (how == MassDisplayTemporaryOverrideType::ShowMassSurfaceTypes) != beginsHidden(category) || isOfZones;
}
// With a category its subcategories are hidden, as the floors of masses.
static bool isCategoryHidden(const DBView& settings, ElementId id) {
  using enum MassDisplayTemporaryOverrideType;
  const MassDisplayTemporaryOverrideType masses = getMassDisplay(settings.document());
  // With nothing stored and no override for masses, only the beginning state counts, which spares
  // looking up the category for each element.
  if (settings.hiddenIds.empty() && masses == ShowMassByViewSettings) return settings.isElementHidden(id);
  const std::optional<Category> category = Category::find(settings.document(), id);
  const ElementId parent = category ? category->getParentCategoryId() : ElementId();
  // The override for masses takes the place of hiddenIds for OST_Mass and its direct
  // subcategories; other categories go on to the usual test.
  if (masses != ShowMassByViewSettings && (id == BuiltInCategory::OST_Mass || parent == BuiltInCategory::OST_Mass))
    return isHiddenMass(masses, id);
  return settings.isElementHidden(id) || settings.isElementHidden(parent);
}
static bool isReplaced(const Element& e) {
  // Leaving early here matters for speed, since the search below visits the users of the element.
  if (cast<ElementType>(&e) || !ShownShapes::mayShow(e)) return false;  // types and levels have thousands of users
  bool replaced = false;
  const auto ask = [&](const Element& user) {  // none of its fields need be read
    // Once one user has said yes, the others are no longer asked, though the walk goes on.
    replaced = replaced || user.replaces(e.id());
    return false;
  };
  e.document().elements().eachUser(e.id(), nullptr, ask, [](const Element&, const Field&) {});
  return replaced;
}
static constexpr BuiltInParameter kPhase = BuiltInParameter::VIEW_PHASE;
ElementId getViewPhaseId(const DBView& view) {
  const Arr<ElementId>& phases = AllProjectPhases::of(view.document());
  // A stored phase counts only while it is still in the list of phases; after its deletion, or
  // when none was stored, the view falls back to the last phase.
  const auto own = view.keptParameters->find(kPhase);
  const auto* phase = own == view.keptParameters->end() ? nullptr : std::get_if<ElementId>(&own->second);
  return phase && isInArr(phases, *phase) ? *phase : AllProjectPhases::getLastPhaseId(view.document());
}
Standpoint standpointOf(const DBView& view) { return seenAt(view.document(), getViewPhaseId(view)); }
static std::optional<ElementId> getPhase(const DBView& view) {
  // A view that shows no model has no phase to offer as a parameter, though getViewPhaseId() would
  // still name one.
  return view.showsModel() ? std::optional(getViewPhaseId(view)) : std::nullopt;
}
static void setPhase(DBView& view, ElementId to) {
  // Refused here, because getViewPhaseId() would silently pass over an id that is not a phase.
  if (!isInArr(AllProjectPhases::of(view.document()), to))
    throw ArgumentException("A view shows the building in one of its phases.", "value");
  view.keptParameters.change([&](auto& values) { values[kPhase] = to; });
}

void requireDisplayStyle(const DBView& view, ElementId styleId, const char* argName) {
  if (!view.allowsAnalysisDisplay())
    throw InvalidOperationException("Cannot set the AnalysisDisplayStyleId for the specified view.");
  const Element* style = view.document().find(styleId);
  // The empty id is allowed and means no style. Any other must lead to an existing element of the
  // right category.
  if (!(styleId == ElementId()) && !(style && style->getCategoryId() == BuiltInCategory::OST_AnalysisDisplayStyle))
    throw ArgumentException("Invalid element id", argName);
}
static std::optional<ElementId> getDisplayStyle(const DBView& view) {
  return view.allowsAnalysisDisplay() ? std::optional(view.analysisDisplayStyleId) : std::nullopt;
}
static void setDisplayStyle(DBView& view, ElementId to) {
  requireDisplayStyle(view, to, "value");
  view.analysisDisplayStyleId = to;
}

// What is built later is not there yet, and what was gone before is not there any more. What goes in its phase is seen.
static bool isOfAnotherTime(const Element& e, ElementId phaseId) {
  // Without a phase nothing can be too early or too late.
  if (phaseId == ElementId()) return false;
  if (e.getCategoryId() == BuiltInCategory::OST_Rooms || e.getCategoryId() == BuiltInCategory::OST_MEPSpaces) {
    bool isOther = false;  // a room is there in one phase alone
    for (const Field& link : e.getRuntimeClass().links)
      link.eachId(e, [&](ElementId id) { isOther |= !(id == phaseId) && e.document().find<ProjectPhase>(id); });
    // A room that links to no phase at all is not of another time. One that links to a different
    // phase is, even if another of its links names this one.
    return isOther;
  }
  const ElementOnPhaseStatus status = getStatusWithWhole(e, phaseId);
  return status == ElementOnPhaseStatus::Future || status == ElementOnPhaseStatus::Past;
}
static bool isHidden(const DBView& view, const Element& e) {
  bool hidden = view.isElementHidden(e.id());
  // The climb is worth it only when something is stored. It is recursive: a part is hidden with
  // its host, and also with the group that the host is in.
  if (!hidden && !view.hiddenIds.empty())
    eachAround(e, [&](const Element& around) { hidden = hidden || isHidden(view, around); });
  return hidden;
}
// Areas and their boundaries show on the plans of their scheme alone.
static bool isOfOtherAreas(const Element& e, ElementId schemeId) {
  const ElementId category = e.getCategoryId();
  if (!(category == BuiltInCategory::OST_AreaSeparationLines || category == BuiltInCategory::OST_Areas)) return false;
  bool isOwn = false;
  // The scheme may stand in whichever link of the class, so all are looked through; one match is
  // enough.
  for (const Field& link : e.getRuntimeClass().links) link.eachId(e, [&](ElementId id) { isOwn |= id == schemeId; });
  return !isOwn;
}
static bool isWorksetShown(const DBView& view, WorksetId id) {
  // Both must hold: a workset that is visible here but closed in the document shows nothing.
  return view.isWorksetVisible(id) && isWorksetOpen(view.document(), id);
}
// First what is cheap and says no of most.
bool belongsInto(const DBView& view, const Element& e, const DBView& settings) {
  // A view without the model, such as one for drafting, lets through nothing but the elements it
  // owns.
  if (belongsElsewhere(e, view) || !(view.showsModel() || e.ownerViewId == view.id())) return false;
  // Elements are looked up in the view, categories in the settings: a template lends its hidden
  // categories but not its hidden elements.
  const bool hidden = isHidden(view, e) || isCategoryHidden(settings, e.getCategoryId());
  // Revealing hidden elements lifts only these two kinds of hiding. What is set aside, in a
  // workset not shown, of another time or in an option not chosen stays away.
  return (!hidden || view.revealsHidden) && view.setAsideIds.find(e.id()) == view.setAsideIds.end() &&
         isWorksetShown(view, getWorksetId(e)) && !isOfAnotherTime(e, getViewPhaseId(view)) &&
         isChosen(e, DesignOption::getActiveDesignOptionId(view.document())) &&
         !isOfOtherAreas(e, view.getAreaSchemeId());
}
bool DBView::shows(const Element& e, const DBView& settings) const {
  // The order is for speed: isReplaced() goes through the users of the element, so it is asked
  // last, when the other tests have passed.
  return belongsInto(*this, e, settings) && showsWhatIsNoted(*this, settings, e) && !isReplaced(e);
}

WorksetVisibility DBView::getWorksetVisibility(WorksetId id) const {
  // Worksets are keyed by their number wrapped in an ElementId. A missing entry means the global
  // setting.
  const auto own = worksetVisibilities.find(ElementId(id.get_IntegerValue()));
  return own == worksetVisibilities.end() ? WorksetVisibility::UseGlobalSetting : own->second;
}
void DBView::setWorksetVisibility(WorksetId id, WorksetVisibility visible) {
  if (!PartitionInterface::find(document(), id)) throw ArgumentException("There is no such workset.", "worksetId");
  if (!isMember(visible)) throw ArgumentOutOfRangeException("visible", "");
  const ElementId workset(id.get_IntegerValue());
  // The global setting is kept as the absence of an entry, so the map holds only worksets with a
  // setting of their own here.
  if (visible == WorksetVisibility::UseGlobalSetting) worksetVisibilities.erase(workset);
  else worksetVisibilities[workset] = visible;
}
bool DBView::isWorksetVisible(WorksetId id) const {
  const WorksetVisibility own = getWorksetVisibility(id);
  // The view's own setting wins over the default of the workset; a workset that is not found
  // counts as visible.
  if (own != WorksetVisibility::UseGlobalSetting) return own == WorksetVisibility::Visible;
  const PartitionInterface* workset = PartitionInterface::find(document(), id);
  return !workset || workset->isVisibleByDefault;
}

// Who works on what is known of a model that several people share.
bool DBView::supportsWorksharingDisplayMode(WorksharingDisplayMode mode) const {
  // Even Off is refused for templates and for views without the model; the other modes also need
  // worksets in the document.
  return isMember(mode) && allowsModelLines() &&
         (mode == WorksharingDisplayMode::Off || document().only<PartitionInterface>());
}
void DBView::setWorksharingDisplayMode(WorksharingDisplayMode mode) {
  if (!supportsWorksharingDisplayMode(mode)) throw ArgumentException("The view cannot show this.", "displayMode");
  worksharingDisplayMode = mode;
}

bool DBView::isInTemporaryViewMode(TemporaryViewMode mode) const {
  switch (mode) {
    case TemporaryViewMode::RevealHiddenElements:
      return revealsHidden;
    case TemporaryViewMode::TemporaryHideIsolate:
      return !setAsideIds.empty();
    case TemporaryViewMode::WorksharingDisplay:
      return worksharingDisplayMode != WorksharingDisplayMode::Off;
    default:
      return false;
  }
}
bool DBView::isElementVisibleInTemporaryViewMode(TemporaryViewMode mode, ElementId id) const {
  const Element* e = document().find(id);
  // Being in the mode comes first: outside it the answer is false even for an element that is
  // plainly seen.
  return e && isInTemporaryViewMode(mode) && canElementBeHidden(id) && shows(*e);
}

const OverrideGraphicSettings* DBView::findOverrides(const Element& e) const {
  if (elementOverrides.empty()) return nullptr;
  const auto own = elementOverrides.find(e.id());
  const OverrideGraphicSettings* found = own == elementOverrides.end() ? nullptr : &own->second;
  // The element's own settings win. Otherwise the first found on the way outwards is taken whole,
  // not blended with others. The pointer leads into elementOverrides, so it must not be kept
  // across a change of that map.
  if (!found)
    eachAround(e, [&](const Element& around) {
      if (!found) found = findOverrides(around);
    });
  return found;
}
OverrideGraphicSettings DBView::getElementOverrides(ElementId id) const {
  // Gives what was set for this very id. Settings inherited from a host or group come from
  // findOverrides().
  const auto own = elementOverrides.find(id);
  return own == elementOverrides.end() ? OverrideGraphicSettings() : own->second;
}
void DBView::setElementOverrides(ElementId id, const OverrideGraphicSettings& settings) {
  // Default settings are not stored: an entry, even a default one, would end the search in
  // findOverrides() and cover what the group or host lends.
  if (settings == OverrideGraphicSettings()) elementOverrides.erase(id);
  else elementOverrides[id] = settings;
}

// Hidden elements are each view's own.
void DBView::applyViewTemplate(const DBView& from) {
  // Must come before the new scale is stored: it is handed the new ratio while the view still has
  // the old one.
  keepMiddle(*this, from.scale.ratio);
  scale = from.scale;
  detailLevel = from.detailLevel;
  shaded = from.shaded;
  analysisDisplayStyleId = from.analysisDisplayStyleId;
  PagedSet<ElementId> hidden;
  // Keeps the view's hidden elements and drops its hidden categories. If the view hides wall 500
  // and OST_Doors, and the template OST_Windows, then 500 and OST_Windows remain. The sign alone
  // would not do, as the lookup also catches categories with ids from 0 up.
  for (const ElementId id : hiddenIds)
    if (id.get_IntegerValue() >= 0 && !Category::find(document(), id)) hidden.insert(id);
  for (const ElementId id : from.hiddenIds)
    if (Category::find(document(), id)) hidden.insert(id);
  hiddenIds = hidden;
}

ElementId DBView::createTemplate(const std::string& templateName) const {
  // The copy brings along every field, so what belongs to this one view has to be cleared below.
  const auto made = document().edit(document().at<DBView>(document().copy({id()})[0]));
  made->name = templateName;
  made->isTemplate = true;
  made->crop = {};
  // Cleared before applyViewTemplate(), which would otherwise keep the hidden elements that came
  // with the copy.
  made->hiddenIds.clear();
  made->elementOverrides.clear();
  made->setAsideIds.clear();
  made->sketchPlaneId = {};
  made->applyViewTemplate(*this);  // the categories that are hidden
  makeNameUnique(*made);
  return made->id();
}

std::vector<geo::Pick> DBView::findAlong(const geo::Ray& ray) const {
  std::vector<geo::Pick> all;
  const Look aimed = getAim();
  // The boxes only narrow the search; addPicks() then works on the shape itself.
  for (const ElementId id : document().overview<Places>().find([&](const geo::Outline& b) { return ray.meets(b); })) {
    const Element* e = document().find(id);
    if (!e || e->getCategoryId() == BuiltInCategory::OST_TxlLinks) continue;  // rays meet what stands in this model
    // Elements not shown get no shape and drop out at the next line, so the ray passes through
    // what is hidden.
    geo::Extract shape{shows(*e) ? shapeNow(*e) : nullptr, {id}};
    if (!shape.rep) continue;
    shape.wanted = {detailLevel, true};
    shape.document = WeakPointer(&document());
    addPicks(all, shape, ray);
  }
  // Done for each point and not for each element, as an element may stand partly inside the
  // section box.
  if (aimed.within)
    std::erase_if(all, [&](const geo::Pick& pick) { return !mayBeWithin(aimed, {*pick.point, *pick.point}); });
  // Stable, so that faces equally near keep the order in which they were found.
  std::stable_sort(all.begin(), all.end(),
                   [](const geo::Pick& a, const geo::Pick& b) { return a.proximity < b.proximity; });
  return all;
}

// --- what is drawn in it

std::optional<geo::Frame> DBView::getPlane() const { return hasViewer() ? std::optional(getFrame()) : std::nullopt; }
const Element* DBView::getSketchPlane() const { return allowsModelLines() ? document().find(sketchPlaneId) : nullptr; }

static void drawCrop(Notes& notes) {
  const geo::Vec2 a = notes.look.onPaper(notes.look.min), b = notes.look.onPaper(notes.look.max);
  Pen pen = notes.penOf(BuiltInCategory::OST_CropBoundary);
  pen.category = BuiltInCategory::OST_CropBoundary;
  // The first corner is repeated to close the rectangle.
  notes.paper.line(pen, {a, {b.u, a.v}, b, {a.u, b.v}, a});
}

// The border of its crop region, and the grid of its sketch plane, where it looks onto that.
void DBView::drawOwn(Notes& notes) const {
  if (crop.isSet && crop.active && crop.visible) drawCrop(notes);
  const Element* plane = showsSketchPlane ? getSketchPlane() : nullptr;
  const std::optional<geo::Frame> frame = plane ? plane->getPlane() : std::nullopt;
  // Nearly edge-on the grid would run together into a line. Below 0.1 the two normals are more
  // than about 84 degrees apart.
  if (!frame || std::abs(dot(frame->z(), notes.look.plane.z())) < 0.1) return;
  constexpr double step = 2;
  constexpr int lines = 50;  // at most, to each side of the middle
  const Pen pen{0.05 * kMillimetre, 0xE0A060};
  const geo::Vec middle = notes.look.unsee(
      {(notes.look.min.u + notes.look.max.u) / 2, (notes.look.min.v + notes.look.max.v) / 2, 0});
  const geo::Vec2 at = frame->in(middle);
  // Rounded to whole steps, so the lines keep their places on the plane while the picture moves: a
  // middle at 7.3 gives round(3.65) * 2 = 8.
  const geo::Vec2 from{std::round(at.u / step) * step, std::round(at.v / step) * step};
  // Lines run 50 * 2 = 100 to each side of that point, just as far as the outermost line across
  // them.
  constexpr double far = lines * step;
  for (int i = -lines; i <= lines; ++i)
    for (const bool across : {false, true}) {
      const geo::Vec2 a = across ? geo::Vec2{-far, i * step} : geo::Vec2{i * step, -far},
                      b = across ? geo::Vec2{far, i * step} : geo::Vec2{i * step, far};
      notes.clippedLine(pen, notes.at(frame->at(from + a)), notes.at(frame->at(from + b)));
    }
}

// --- from where it looks

static std::array<Vec, 8> cornersOf(const geo::Outline& box) {
  std::array<Vec, 8> all;
  // The bits of i choose the ends: 5 is binary 101, so max.x, min.y and max.z.
  for (std::size_t i = 0; i < all.size(); ++i)
    all[i] = {i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y, i & 4 ? box.max.z : box.min.z};
  return all;
}
static bool isBehindEye(const Look& look, const Vec& p) {
  // Points just before the eye count as behind it too, as dividing by a distance close to zero
  // would throw them endlessly far out. Without an eye nothing is behind.
  return look.eye && look.plane.height(p) > *look.eye - geo::kShortCurve;
}
// A box in the picture. None: it lies where the view does not look, or reaches behind the eye.
static std::optional<geo::Outline> see(const Look& look, const geo::Outline& box) {
  geo::Outline seen;
  for (const Vec& p : cornersOf(box)) {
    // One corner behind the eye is enough to give up the whole box. Callers that must tell partly
    // from wholly behind count the corners first.
    if (isBehindEye(look, p)) return {};
    seen.add(look.see(p));
  }
  // The cut lies at z = 0 and the view sees down to -depth. With a depth of 10, a box from -12 to
  // -9 is seen, while one from -12 to -10 only touches and is not.
  if (look.cuts && (seen.min.z >= 0 || seen.max.z <= -look.depth)) return {};
  return seen;
}

// How far something reaches to one of the six sides of the picture.
static double reachOf(const geo::Outline& seen, int side) {
  // Sides run -x, +x, -y, +y, -z, +z. Even ones are negated so that larger means further out on
  // every side: side 2 gives -min.y.
  const Vec& p = side % 2 ? seen.max : seen.min;
  const double at = side / 2 == 0 ? p.x : side / 2 == 1 ? p.y : p.z;
  return side % 2 ? at : -at;
}
// How far anything in the box can reach there.
static double mostWithin(const Look& look, const geo::Outline& box, int side) {
  constexpr double kNone = -geo::Outline::kNowhere, kAny = geo::Outline::kNowhere;
  if (look.eye) {
    const auto corners = cornersOf(box);
    const auto hidden = std::count_if(corners.begin(), corners.end(),
                                      [&](const Vec& p) { return isBehindEye(look, p); });
    // Wholly behind the eye it reaches nowhere. Partly behind, no bound can be given, so it must
    // be treated as if it could reach any distance.
    if (hidden) return hidden == std::ssize(corners) ? kNone : kAny;
  }
  const std::optional<geo::Outline> seen = see(look, box);
  if (!seen) return kNone;
  const double most = reachOf(*seen, side);
  // This must not come out below the true reach, or findOutline() could pass over the outermost
  // element; hence the tiny allowance.
  return look.eye ? most + std::abs(most) * 1e-12 : most;  // what is divided is rounded
}

// Around all that it shows. A box only tells whether measuring is worth it: so no more than the outermost are measured.
// Annotations count only where they were drawn in the view itself: grids and levels go on for ever.
std::optional<geo::Outline> DBView::findOutline(const Look& look) const {
  const ShownShapes shapes(*this, *this, look);
  Look deeper = look, anyDepth = look;
  // Looks further down than the view itself, since some categories are still drawn there, as in
  // findReached().
  if (look.cuts) deeper.depth += kBeside;
  anyDepth.cuts = false;
  geo::Outline within;  // the section box, in the picture
  // Caps what a box can add, since nothing outside the section box is seen. Left out with an eye,
  // where its corners may lie behind it.
  if (look.within && !look.eye)
    for (const Vec& corner : cornersOf({look.within->min, look.within->max}))
      within.add(look.see(look.within->trf.point(corner)));
  // Symbols may be drawn beyond the box of their instance. That is allowed for only when looking
  // almost straight up or down.
  const double reach = look.cuts && std::abs(look.plane.z().z) > 0.999 ? kSymbolReach : 0;
  const auto withSymbols = [&](const geo::Outline& box) {
    return geo::Outline{box.min - Vec{reach, reach, 0}, box.max + Vec{reach, reach, 0}};
  };
  geo::Outline all;
  const auto add = [&](ElementId of) {
    const Element* e = document().find(of);
    const bool isOwn = e && e->ownerViewId == id();  // it lies on the picture
    const bool isLine = e && !isOwn && ShownShapes::isOfAnalysis(*e);
    if (!e || e == this || !(isOwn || isLine || ShownShapes::mayShow(*e))) return;
    const geo::Extent box = e->getExtent();
    std::optional<geo::Outline> seen = box.isEmpty() ? std::nullopt : see(isOwn ? anyDepth : deeper, box);
    // With a cut only the four sides of the picture are asked for, so depth is flattened.
    if (seen && look.cuts) seen->min.z = seen->max.z = 0;
    if (seen && !isOwn && cast<FamilyInstance>(e)) seen = withSymbols(*seen);
    // Last, as it looks at all who use the element: of a type that can be every wall.
    if (!seen || all.contains(*seen) || !shows(*e)) return;
    // Elements of the model are measured by their shapes, as a box may be larger than what is
    // drawn. For the view's own elements and those for the analysis the box is enough.
    if (!isOwn && !isLine) shapes.measure(*e, all);
    else all.add(seen->min), all.add(seen->max);
  };
  // Shared by all sides, so an element that is outermost on two of them is measured once.
  std::unordered_set<int> done;
  // The view's own elements come first; what they cover already saves measuring model elements
  // inside.
  for (const Element* own : document().users<&Element::ownerViewId>(id()))  // their height says nothing
    if (done.insert(own->id().get_IntegerValue()).second) add(own->id());
  for (int side = 0; side < (look.cuts ? 4 : 6); ++side) {
    double least = reachOf(all, side);
    // A box is worth opening only if its bound exceeds what was already reached: at 12, one that
    // can reach 10 adds nothing.
    document().overview<Places>().eachBest(
        least,
        [&](const geo::Outline& box) {
          const double most = mostWithin(deeper, withSymbols(box), side);
          return within.isEmpty() ? most : std::min(most, reachOf(within, side));
        },
        [&](ElementId id) {
          if (!done.insert(id.get_IntegerValue()).second) return;
          add(id);
          // Raised after each element, so that the boxes that remain have more to beat.
          least = reachOf(all, side);
        });
  }
  return all.isEmpty() ? std::nullopt : std::optional(all);
}

Look DBView::getAim() const {
  Look look;
  look.plane = getFrame();
  aim(look);
  return look;
}
bool DBView::reaches(const Look& aimed, const geo::Outline& box) const {
  if (!mayBeWithin(aimed, box)) return false;
  if (aimed.eye) {  // some of what reaches behind the eye may lie before it
    const auto corners = cornersOf(box);
    const auto hidden = std::ranges::count_if(corners, [&](const Vec& p) { return isBehindEye(aimed, p); });
    // Partly behind the eye counts as reached without asking the crop region, because see() could
    // give no outline for it.
    if (hidden > 0) return hidden < std::ssize(corners);
  }
  const std::optional<geo::Outline> seen = see(aimed, box);
  if (!seen || !crop.isSet || !crop.active) return bool(seen);
  // Strict on all four sides: a box that only touches the edge of the crop region is not reached.
  return seen->max.x > crop.min.get_X() && seen->min.x < crop.max.get_X() && seen->max.y > crop.min.get_Y() &&
         seen->min.y < crop.max.get_Y();
}

// Rooms on their level, also lift pits below that.
static void addRooms(const DBView& plan, Arr<ElementId>& reached) {
  // The list must come in ascending. The search below is confined to this first part, as what is
  // appended breaks the order until the sort at the end.
  const int before = reached.size();
  for (const BuiltInCategory kind : {BuiltInCategory::OST_Rooms, BuiltInCategory::OST_MEPSpaces})
    for (const ElementId id : ElementTable::merge(plan.document().elements().listsOf(kind)))
      if (const Element* room = plan.document().find(id); room && room->levelId == plan.getGenElemId())
        if (!std::binary_search(reached.begin(), reached.begin() + before, id)) reached.appendOne(id);
  if (reached.size() > before) std::sort(reached.begin(), reached.end());
}

Arr<ElementId> DBView::findReached(double away) const {
  const Look aimed = getAim();
  const auto find = [&](const Look& look) {
    // Elements without a box are found as well, since no box can rule them out.
    return document().overview<Places>().findOrBoxless(
        [&](const geo::Outline& box) { return reaches(look, box.grown(away)); });
  };
  Arr<ElementId> found = find(aimed);
  Look deeper = aimed;
  deeper.depth += kBeside;
  // Looking twice pays only in plans that show floors from further below; a wide enough margin
  // already covers that depth.
  if (away >= kBeside || !(deeperInPlans(aimed, BuiltInCategory::OST_Floors) > 0)) return found;
  Arr<ElementId> all;
  int next = 0;
  // Both lists are walked together. With found 3, 8 and deeper 3, 5, 8, the ids 3 and 8 are taken
  // at once and 5 only if its category is drawn that deep.
  for (const ElementId id : find(deeper)) {  // both ascend
    while (next < found.size() && found[next] < id) ++next;
    const Element* e = next < found.size() && found[next] == id ? nullptr : document().find(id);
    if (!e || deeperInPlans(aimed, builtAs(*e)) > 0) all.appendOne(id);
  }
  addRooms(*this, all);
  return all;
}

// Where nothing is built yet, grids say how large it will be.
static geo::Outline outlineOfDatums(const DBView& view, const Look& look) {
  geo::Outline all;
  view.document().each<DatumPlane>([&](const DatumPlane& e) {
    const geo::Extent box = view.shows(e) ? e.getExtent() : geo::Extent();
    if (const auto seen = box.isEmpty() ? std::nullopt : see(look, box)) all.add(seen->min), all.add(seen->max);
  });
  // One point keeps the outline from being empty, so getLook() has bounds to work with even in an
  // empty document.
  if (all.isEmpty()) all.add({});
  return all;
}

Look DBView::getLook(const DBView& settings) const {
  Look look;
  // Where it looks from is the view's own; the settings lend only scale and level of detail.
  look.plane = getFrame();
  look.scale = settings.scale.ratio;
  look.level = settings.detailLevel;
  aim(look);
  // aim() may already have set the bounds; then neither the crop region nor measuring is needed.
  if (look.isBounded()) return look;
  constexpr double margin = 30 * kMillimetre;  // of paper, for notes around the model
  if (crop.isSet && crop.active) {
    look.min = {crop.min.get_X(), crop.min.get_Y()};
    look.max = {crop.max.get_X(), crop.max.get_Y()};
    // Kept apart from the bounds, in paper size, so the crop region itself stays as it was set.
    look.margin = margin;
  } else {
    const std::optional<geo::Outline> built = findOutline(look);
    geo::Outline all = built ? *built : outlineOfDatums(*this, look);
    // Marks are added before the margin, so that they get room around them too.
    addSectionMarks(*this, look, all);
    // The outline is in model size, so the margin is multiplied: 30 mm of paper at a ratio of 100
    // are 3 m.
    all = all.grown(margin * look.scale);
    look.min = {all.min.x, all.min.y};
    look.max = {all.max.x, all.max.y};
  }
  return look;
}

geo::BoundedSpace DBView::getCropBox() const {
  const geo::Frame frame = getFrame();
  geo::BoundedSpace box;
  // The corners are in coordinates of the view's plane, and this transform carries them into the
  // model.
  box.trf = {frame.x, frame.y, frame.z(), frame.origin};
  box.on = crop.active;
  if (crop.isSet) box.min = geo::toVec(crop.min), box.max = geo::toVec(crop.max);
  else {
    // aim() is left out on purpose of this Look: without a cut all six sides are measured, which
    // gives the box its depth.
    Look look;
    look.plane = frame;
    // An empty view still gets a box, 100 wide each way around its origin.
    const geo::Outline all = findOutline(look).value_or(geo::Outline{{-50, -50, -50}, {50, 50, 50}});
    box.min = all.min, box.max = all.max;
  }
  return box;
}
void DBView::setCropBox(const geo::BoundedSpace& box) {
  // Expects corners in the view's plane, as getCropBox() gives them; trf and on are not read, and
  // crop.active stays as it was.
  crop.isSet = true;
  crop.min = geo::toXYZ(box.min), crop.max = geo::toXYZ(box.max);
}

std::optional<geo::Outline> DBView::getDraftOutline() const {
  if (!hasViewer()) return {};
  Look look;
  look.plane = getFrame();
  aim(look);
  std::optional<geo::Outline> all = findOutline(look);
  // Asked before the crop region: a view that shows nothing has no outline, even when it is
  // cropped.
  if (!all) return {};
  if (crop.isSet && crop.active) all = geo::Outline{geo::toVec(crop.min), geo::toVec(crop.max)};
  // From model size to paper: 20 at a ratio of 100 become 0.2.
  return geo::Outline{all->min / scale.ratio, all->max / scale.ratio};
}

void DBView::properties(Properties<DBView>& p) {
  constexpr auto rescale = [](DBView& view, int to) {
    // Calls keepMiddle() before the scale changes, as applyViewTemplate() does.
    if (ViewScale{to}.isPossible() && view.scale.isPossible()) keepMiddle(view, to);  // else it is being refused
    view.setScale(to);
  };
  p.add<&DBView::getScale, rescale>(BuiltInParameter::VIEW_SCALE);
  p.add<&getPhase, &setPhase>(kPhase, &DBView::keptParameters);
  p.add<&getDisplayStyle, &setDisplayStyle>(BuiltInParameter::VIEW_ANALYSIS_DISPLAY_STYLE);
  p.add<&DBView::getDetailNumber, &DBView::setDetailNumber>(BuiltInParameter::VIEWPORT_DETAIL_NUMBER);
  // No setter is given for the sheet's number and name, so through the view they can only be read.
  p.add<&DBView::getSheetNumberOfView>(BuiltInParameter::VIEWPORT_SHEET_NUMBER);
  p.add<&DBView::getSheetNameOfView>(BuiltInParameter::VIEWPORT_SHEET_NAME);
}

}  // namespace Vantrel::Engine
