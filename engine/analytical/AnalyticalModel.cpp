/*
 * Answers what an element is for the analysis (a line, a surface or a point) and keeps what has
 * been said by hand to change that. Geometry starts from the element's own bone. Members then
 * prefer the stance the Framework worked out, while the rest go through lyingOf and, for surfaces,
 * surfaceOf. What is said of the two ends lives in shared rules: readers go through ruleAt, which
 * falls back to a truss's wish and then to defaults, and writers go through changeRules, which
 * replaces the whole set. Setters check with their matching can- or is-valid method first and
 * throw before anything is changed.
 */
#include "engine/analytical/AnalyticalModel.h"
#include "engine/analytical/Framework.h"
#include "engine/analytical/lying.h"
#include "engine/analytical/SketchLine.h"
#include "engine/analytical/surfaces.h"
#include "engine/elements/Properties.h"
#include "engine/framing/HeldBeam.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/graphics.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// Follows the link backwards: asks the document who names this element in elementId and takes the
// first.
const AnalyticalModel* AnalyticalModel::of(const Element& e) {
  const std::vector<const AnalyticalModel*> own = e.document().users<&AnalyticalModel::elementId>(e.id());
  return own.empty() ? nullptr : own[0];
}
const Element& AnalyticalModel::getElement() const { return document().at<Element>(elementId); }

// Looks the element up with find, so a model whose element is gone has no kind, just like one
// whose element bears nothing. Callers need not tell the two apart.
std::optional<BoneKind> AnalyticalModel::getKind() const {
  const Element* e = document().find(elementId);
  return e ? boneKindOf(*e) : std::nullopt;
}
BoneKind AnalyticalModel::needKind() const {
  if (const std::optional<BoneKind> kind = getKind()) return *kind;
  throw InvalidOperationException("The element bears nothing.");
}
bool AnalyticalModel::isMemberLine() const {
  const std::optional<BoneKind> kind = getKind();
  return kind && isFraming(*kind);
}

// The category follows the kind of the element, so it can change while the model stays the same
// object.
ElementId AnalyticalModel::getCategoryId() const {
  using enum BuiltInCategory;
  // Indexed by the number of a BoneKind, so the order here must stay that of the enumeration. A
  // kind added there needs its category at the same place.
  static constexpr BuiltInCategory categories[]{OST_BeamAnalytical,           OST_BraceAnalytical,
                                                OST_ColumnAnalytical,         OST_WallAnalytical,
                                                OST_FloorAnalytical,          OST_FoundationSlabAnalytical,
                                                OST_WallFoundationAnalytical, OST_IsolatedFoundationAnalytical};
  if (elementId == ElementId()) return OST_BeamAnalytical;  // the first of its class stands in no document
  // An element that bears nothing at the moment still needs some category, and gets that of beams.
  return categories[std::size_t(getKind().value_or(BoneKind::Beam))];
}
std::string AnalyticalModel::getName() const { return "Analytical model"; }

// --- where it lies

bool AnalyticalModel::isPoint() const { return getKind() == BoneKind::Footing; }
bool AnalyticalModel::isLine() const { return isMemberLine() || getKind() == BoneKind::StripFooting; }

// Takes the bone of the element alone and then has lieAsSaid apply what the model says. The
// Framework is not asked here, so this also serves strips, surfaces and footings.
static std::optional<Bone> lyingOf(const AnalyticalModel& model) {
  const Element& e = model.getElement();
  std::optional<Bone> bone = boneOf(e);
  return bone ? std::optional(lieAsSaid(e, std::move(*bone), model)) : std::nullopt;
}
// The Framework is asked by the id of the element, not by that of this model.
const Stance* AnalyticalModel::getStance() const { return document().overview<Framework>().find(elementId); }

// A stance wins, as it takes the neighbours into account. Strips, and members without a stance,
// fall back to their own bone as adjusted by what was said.
std::optional<Curve> AnalyticalModel::getCurve() const {
  if (!isLine()) return {};
  if (const Stance* stance = getStance()) return stance->line;
  const std::optional<Bone> bone = lyingOf(*this);
  return bone ? std::optional(bone->line) : std::nullopt;
}
// The place of a footing is the start of its bone; lines and surfaces have no point.
std::optional<Vec> AnalyticalModel::getPoint() const {
  const std::optional<Bone> bone = isPoint() ? lyingOf(*this) : std::nullopt;
  return bone ? std::optional(bone->end(0)) : std::nullopt;
}

// Lines and points give an empty surface, so getOutline can be called on a model of whatever kind
// and then returns no loops.
static Surface surfaceOf(const AnalyticalModel& model) {
  const std::optional<Bone> bone = model.isLine() || model.isPoint() ? std::nullopt : lyingOf(model);
  if (!bone) return {};
  Surface surface{outlineOf(model.getElement(), *bone), holesIn(model.getElement(), *bone)};
  // Walls keep the outline as drawn; the other surfaces have it fitted to what bears them. This
  // has to follow the construction of the surface, since it changes the drawn loops in place.
  if (bone->kind != BoneKind::Wall) layOnBearers(model, surface.drawn);
  return surface;
}
std::vector<geo::CurveLoop> AnalyticalModel::getOutline() const { return surfaceOf(*this).getOutline(); }

// The end must be 0 or 1, as it indexes the ends of the stance directly.
std::optional<Curve> AnalyticalModel::getLink(int end) const {
  const Stance* stance = isMemberLine() ? getStance() : nullptr;
  if (!stance || !stance->ends[std::size_t(end)].isLinked) return {};
  // The link starts at the end of this member's line and goes to the place the stance noted at the
  // neighbour.
  const Vec from = end ? stance->line.to() : stance->line.from(), to = stance->ends[std::size_t(end)].at;
  // When both places practically coincide there is nothing to link, and a line that short could
  // not be used as a curve.
  return distance(from, to) > geo::kShortCurve ? std::optional(Curve::line(from, to)) : std::nullopt;
}

// Chords that lie no further from the curve than that. Hard points are those where others end on it.
static std::vector<Curve> chordsOf(const AnalyticalModel& model, const Curve& curve) {
  // Parameters on the curve at which chords have to meet: both of its ends first, then the hard
  // points.
  std::vector<double> stops{curve.start(), curve.end()};
  if (model.usesHardPoints) {
    Framework& framework = model.document().overview<Framework>();
    // A neighbour may rest on this element with one end and on something else with the other, so
    // each end is checked for its bearer before its closest point is taken.
    for (const ElementId id : framework.findBorneBy(model.elementId))
      for (const Stance::End& end : framework.find(id)->ends)
        if (end.bearerId == model.elementId) stops.push_back(curve.closest(end.at).parameter);
  }
  // Hard points come in the order of the neighbours, after both ends. Stops of 0, 1 and 0.4 have
  // to become 0, 0.4 and 1 before neighbouring pairs can serve as pieces.
  std::sort(stops.begin(), stops.end());
  std::vector<Curve> chords;
  for (std::size_t i = 1; i < stops.size(); ++i) {
    // Several members may end at the same place, or at an end of the curve. Their stops would give
    // pieces without length, which are passed over.
    if (curve.length(stops[i - 1], stops[i]) < geo::kShortCurve) continue;
    // Each piece is tessellated for itself, so a hard point is a corner of the chords however
    // coarse the deviation is.
    const std::vector<Vec> points = curve.bound(stops[i - 1], stops[i]).tessellate(model.deviation);
    for (std::size_t j = 1; j < points.size(); ++j)
      if (distance(points[j - 1], points[j]) > geo::kShortCurve)
        chords.push_back(Curve::line(points[j - 1], points[j]));
  }
  return chords;
}

// Which curves come back depends on both the type asked for and the kind of element. A type that
// is known but does not apply gives an empty list, and only an unknown one throws.
std::vector<Curve> AnalyticalModel::getCurves(AnalyticalCurveType type) const {
  using enum AnalyticalCurveType;
  if (!isMember(type)) throw ArgumentOutOfRangeException("curveType", "There are no such curves.");
  std::vector<Curve> all;
  const auto add = [&](const std::optional<Curve>& c) {
    if (c) all.push_back(*c);
  };
  // The head is end 0 and the tail end 1. When all links are asked for, the head comes first, and
  // an end without a link adds nothing.
  if (type == RigidLinkHead || type == AllRigidLinks) add(getLink(0));
  if (type == RigidLinkTail || type == AllRigidLinks) add(getLink(1));
  // Leaves here even when no link was found, so that a request for links never falls through to
  // the curves below. A footing has a point and no curves at all.
  if (type == RigidLinkHead || type == RigidLinkTail || type == AllRigidLinks || isPoint()) return all;
  // Built from the active curves by calling this method again, so chords follow the model as it
  // lies now. Both checks are needed: the flag can outlast a change that made the element
  // straight.
  if (type == ApproximatedCurves) {
    if (canApproximate() && isApproximated)
      for (const Curve& c : getCurves(ActiveCurves))
        for (Curve& chord : chordsOf(*this, c)) all.push_back(std::move(chord));
    return all;
  }
  // From here on the bone is the element's own, before neighbours or anything said have moved it.
  const std::optional<Bone> own = boneOf(getElement());
  if (!own) return all;
  if (isLine()) {
    // For a line, active curves are where the model lies now; the remaining types give the line of
    // the element itself.
    add(type == ActiveCurves ? getCurve() : own->line);
    return all;
  }
  // The base of a wall is the line of its bone, not a side of its outline.
  if (type == BaseCurve && own->kind == BoneKind::Wall) return {own->line};
  if (type == ActiveCurves) return surfaceOf(*this).getSides();
  // What is left is the outline of the element itself, with all its loops put into one list.
  for (const geo::CurveLoop& loop : outlineOf(getElement(), *own))
    all.insert(all.end(), loop.curves.begin(), loop.curves.end());
  return all;
}

// Curves are counted from 1 in the origin and from 0 elsewhere. Curve 0 is thus written as 1, and
// findPart takes the 1 off again.
static geo::Origin originOf(int curve) { return {{}, curve + 1, 0, geo::Role::curve}; }

geo::RepPtr AnalyticalModel::getGeometry() const {
  geo::Rep rep;
  const Element* e = document().find(elementId);
  // Must come before getCurves, which reaches the element through getElement and expects it to be
  // there.
  if (!e) return nullptr;
  // A footing's point is node 0 and stays alone, as getCurves returns nothing for a point.
  if (const std::optional<Vec> point = getPoint()) rep.nodes.push_back({.shape = *point, .origin = originOf(0)});
  // The size is read before the node is added, so it equals the index of the curve in getCurves.
  // getReference names curves by the same index; filtering or reordering nodes here would make
  // references point at the wrong curve.
  for (const Curve& c : getCurves(AnalyticalCurveType::ActiveCurves))
    rep.nodes.push_back({.shape = c, .origin = originOf(int(rep.nodes.size()))});
  const auto* member = cast<FamilyInstance>(e);
  for (geo::Node& n : rep.nodes) n.visible = !member || member->isVisible;  // nobody sees what is hidden with it
  return rep.nodes.empty() ? nullptr : std::make_shared<const geo::Rep>(std::move(rep));
}

std::optional<geo::Reference> AnalyticalModel::getReference(AnalyticalCurveSelector part, int curve) const {
  // The point of a footing counts as one curve, so that index 0 can name it.
  const int curves = isPoint() ? 1 : int(getCurves(AnalyticalCurveType::ActiveCurves).size());
  if (!isMember(part) || curve < 0 || curve >= curves) return {};
  geo::Reference reference{{id()}, geo::Name{originOf(curve), {}, {}}};
  // The number of the selector is used as the number of the end. For a footing the part is
  // dropped, since a point has no ends.
  if (part != AnalyticalCurveSelector::WholeCurve && !isPoint()) reference.end = int(part);
  return reference;
}
// Without a curve the first one is meant. Otherwise the curve is recognised by where it starts and
// ends, in that order: the same line drawn the other way round is not found.
std::optional<geo::Reference> AnalyticalModel::getReference(const AnalyticalSelection& selection) const {
  if (!selection.curve || isPoint()) return getReference(selection.part);
  const std::vector<Curve> curves = getCurves(AnalyticalCurveType::ActiveCurves);
  for (std::size_t i = 0; i < curves.size(); ++i)
    if (near(curves[i].from(), selection.curve->from()) && near(curves[i].to(), selection.curve->to()))
      return getReference(selection.part, int(i));
  return {};
}
// The reverse of getReference. It reads curve and end from the reference, then builds the
// reference for that curve anew and compares names. An index that is out of range now gives no
// reference and is thereby refused.
std::optional<AnalyticalModel::Part> AnalyticalModel::findPart(const geo::Reference& reference) const {
  if (reference.path.empty() || !(reference.path[0] == id()) || !reference.name) return {};
  const Part part{reference.name->face.curve - 1, reference.end};
  const auto known = getReference(AnalyticalCurveSelector::WholeCurve, part.curve);
  return known && known->name == reference.name ? std::optional(part) : std::nullopt;
}

// --- what can be said of it

// Those that types of trusses can ask for: there are few.
static const ModelRules& rulesOf(const UsualModel& said) {
  using Release = UsualModel::Release;
  // The count of heights takes LocationLine as the last projection a truss can ask for. The table
  // covers each height with each release at either end.
  constexpr std::size_t heights = std::size_t(AnalyticalProjectionType::LocationLine) + 1, releases = 3;
  // Made once and then left alone, so the references handed out stay valid and members with the
  // same wish share one set of rules.
  static const auto all = [] {
    std::vector<ModelRules> made(heights * releases * releases);
    for (std::size_t i = 0; i < made.size(); ++i) {
      // The index is a number with the start as its lowest digit, then the end, then the height.
      // Index 23 reads as start 23 % 3 = 2, end 23 / 3 % 3 = 1 and height 23 / 9 = 2.
      made[i].start.released = freedomsOf(Release(i % releases));
      made[i].end.released = freedomsOf(Release(i / releases % releases));
      for (const int end : {0, 1}) made[i].at(end).z.projection = AnalyticalProjectionType(i / releases / releases);
    }
    return made;
  }();
  // Puts the index together the way the loop takes it apart: height 2, end 1 and start 2 give (2 *
  // 3 + 1) * 3 + 2 = 23. Both must be changed together.
  return all[(std::size_t(said.height) * releases + std::size_t(said.end)) * releases + std::size_t(said.start)];
}
// Rules of its own hide those of the truss completely; the two are not merged. A member with the
// default wish counts as one of which nothing is said.
const ModelRules* AnalyticalModel::getRules() const {
  if (rules) return &*rules;
  const auto* member = document().find<HeldBeam>(elementId);
  return member && !(member->usualModel == UsualModel()) ? &rulesOf(member->usualModel) : nullptr;
}
// Falls back to a default rule, so callers can read an end without asking whether anything was
// said.
const EndRule& AnalyticalModel::ruleAt(int end) const {
  static const EndRule usual;
  const ModelRules* said = getRules();
  return said ? said->at(end) : usual;
}
// A line of the sketch without a rule gets the default one. It is shared, and reading it adds
// nothing to sketchRules.
const AxisRule& AnalyticalModel::ruleOf(int tag) const {
  static const AxisRule usual;
  for (const SketchRule& r : sketchRules)
    if (r.tag == tag) return r.rule;
  return usual;
}
// Works on a copy of the rules in force and puts it in place at the end, since the old set may be
// shared. If f throws, the old rules remain. The copy may come from the truss: after the first
// change the member keeps those wishes as its own and no longer follows the truss.
template<class F> void AnalyticalModel::changeRules(F f) {
  const ModelRules* said = getRules();
  ModelRules own = said ? *said : ModelRules();
  f(own);
  rules = std::move(own);
}

void AnalyticalModel::transform(const geo::Trf& by) {
  Parent::transform(by);
  // Without this, changeRules would turn the wishes of a truss into rules of the model merely
  // because it was moved.
  if (!rules) return;
  changeRules([&](ModelRules& own) {
    for (const int end : {0, 1}) own.at(end).offset = geo::toXYZ(by.vector(geo::toVec(own.at(end).offset)));
  });
  // Heights above a datum plane grow by the vertical part of the move. Moving up by 3 turns 2
  // above the plane into 5.
  eachHeight([&](ElementId, double& above) { above += by.origin.z; });
}
void AnalyticalModel::eachHeight(FunctionRef<void(ElementId, double&)> f) {
  for (const int end : {0, 1}) {
    // Asked anew for each end, because a change at the first end replaces the rules this refers
    // to.
    const AxisRule& rule = ruleAt(end).z;
    double above = rule.above;
    if (rule.projection != AnalyticalProjectionType::DatumPlane) continue;
    f(rule.datumId, above);
    // Written back only if f changed the height, so a caller that just reads does not give the
    // model rules of its own.
    if (above != rule.above) changeRules([&](ModelRules& own) { own.at(end).z.above = above; });
  }
}

// Two things can switch it off: somebody's hand, or an element that bears nothing now. The first
// is kept in isOff and still holds once the element bears again.
bool AnalyticalModel::isEnabled() const {
  const Element* e = document().find(elementId);
  return e && !isOff && bearsNow(*e);
}
bool AnalyticalModel::canDisable() const {
  const Element* e = document().find(elementId);
  return e && bearsNow(*e);
}
void AnalyticalModel::enable(bool on) {
  if (!canDisable()) throw InvalidOperationException("The element bears nothing.");
  isOff = !on;
}

// Compares with a newly made model, so the defaults are those of the fields themselves. Wishes of
// a truss do not count, as they are not in rules.
bool AnalyticalModel::isModified() const {
  const Owner<Element> fresh = getRuntimeClass().create();
  const auto& c = getRuntimeClass();
  // The fields somebody can set. elementId is left out because it would differ from a new model in
  // any case. A new field of this sort has to be added here, or changes to it go unnoticed.
  static const FieldSet said = c.bitOf(&AnalyticalModel::isOff) | c.bitOf(&AnalyticalModel::analyzedAs) |
                               c.bitOf(&AnalyticalModel::rigidLinks) | c.bitOf(&AnalyticalModel::isApproximated) |
                               c.bitOf(&AnalyticalModel::deviation) | c.bitOf(&AnalyticalModel::usesHardPoints) |
                               c.bitOf(&AnalyticalModel::offset) | c.bitOf(&AnalyticalModel::rules) |
                               c.bitOf(&AnalyticalModel::sketchRules);
  return c.differences(*this, *fresh, said) != 0;
}

bool AnalyticalModel::canHaveRigidLinks() const {
  const std::optional<BoneKind> kind = getKind();
  return kind == BoneKind::Beam || kind == BoneKind::Column;
}
bool AnalyticalModel::isRigidLinksOptionValid(AnalyticalRigidLinksOption option) const {
  if (!canHaveRigidLinks() || !isMember(option)) return false;
  // Links from the column make sense for a beam alone; a column can have the other options.
  return option != AnalyticalRigidLinksOption::FromColumn || getKind() == BoneKind::Beam;
}
void AnalyticalModel::setRigidLinks(AnalyticalRigidLinksOption option) {
  if (!isRigidLinksOptionValid(option))
    throw ArgumentException("The analytical model cannot have such rigid links.", "rigidLinksOption");
  rigidLinks = option;
}
// Takes the id of either an element or its model. Both directions are tried, because a link is
// noted at the member that ends, not at the one it ends at.
bool AnalyticalModel::hasRigidLinksWith(ElementId neighbour) const {
  const auto* other = document().find<AnalyticalModel>(neighbour);
  const ElementId one = other ? other->elementId : neighbour;
  const auto reaches = [&](const Stance* from, ElementId to) {
    return from && std::any_of(from->ends.begin(), from->ends.end(),
                               [&](const Stance::End& end) { return end.isLinked && end.bearerId == to; });
  };
  Framework& framework = document().overview<Framework>();
  return reaches(framework.find(elementId), one) || reaches(framework.find(one), elementId);
}

// --- projections

AxisSet AnalyticalModel::axesOf(Selector selector, Direction direction) const {
  const std::optional<BoneKind> kind = getKind();
  // The qualifier is needed: inside this class the plain name means this method, not the function
  // of the namespace.
  return kind ? Engine::axesOf(*kind, selector, direction) : AxisSet();
}
// Refuses what the model does not have; the others address nothing.
static AxisSet needAxes(const AnalyticalModel& model, AnalyticalModel::Selector selector,
                        AnalyticalModel::Direction direction) {
  const AxisSet axes = model.axesOf(selector, direction);
  if (!axes) throw ArgumentException("The analytical model does not have this direction there.", "direction");
  return axes;
}
// Several axes may carry different values; the first one visited answers for all. There must be at
// least one axis, which needAxes sees to, or the last line would read an empty optional.
template<class F> static auto firstOf(const AnalyticalModel& model, AxisSet axes, F f) {
  std::optional<decltype(f(AxisRule()))> first;
  eachAxis(axes, [&](int end, int axis) {
    if (!first) first = f(model.ruleAt(end).axis(axis));
  });
  return *first;
}

AnalyticalProjectionType AnalyticalModel::getProjection(Selector selector, Direction direction) const {
  return firstOf(*this, needAxes(*this, selector, direction), [](const AxisRule& r) { return r.projection; });
}
bool AnalyticalModel::isProjectionValid(Selector selector, Direction direction, AnalyticalProjectionType type) const {
  const std::optional<BoneKind> kind = getKind();
  // A projection is set for one direction at a time, so Any is refused even where each direction
  // alone would do.
  return kind && direction != Direction::Any && canBeProjected(*kind, axesOf(selector, direction), type);
}
void AnalyticalModel::setProjection(Selector selector, Direction direction, AnalyticalProjectionType type) {
  if (!isProjectionValid(selector, direction, type))
    throw ArgumentException("The analytical model cannot be projected so.", "projectionType");
  changeRules([&](ModelRules& own) {
    eachAxis(axesOf(selector, direction), [&](int end, int axis) {
      AxisRule& rule = own.at(end).axis(axis);
      rule.projection = type;
      // A plane and a height above it mean something just for DatumPlane. Dropping them keeps
      // getDatum from naming a plane that is no longer used.
      if (type != AnalyticalProjectionType::DatumPlane) rule.datumId = {}, rule.above = 0;
    });
  });
}

ElementId AnalyticalModel::getDatum(Selector selector, Direction direction) const {
  return firstOf(*this, needAxes(*this, selector, direction), [](const AxisRule& r) { return r.datumId; });
}
bool AnalyticalModel::isDatumValid(Selector selector, Direction direction, ElementId id) const {
  if (!isProjectionValid(selector, direction, AnalyticalProjectionType::DatumPlane)) return false;
  const Element* datum = document().find(id);
  // Planes that belong to a single view do not qualify, nor do elements without a plane.
  const std::optional<geo::Frame> plane = datum && datum->ownerViewId == ElementId() ? datum->getPlane() : std::nullopt;
  bool isUp = false;
  // Axis 2 is the vertical one.
  eachAxis(axesOf(selector, direction), [&](int, int axis) { isUp |= axis == 2; });
  // The normal tells which sort of plane it is. A level has a normal of (0, 0, 1), and 1 > 0.5
  // fits heights; an upright grid has 0 there and fits the horizontal directions.
  if (!plane || (std::abs(plane->z().z) > 0.5) != isUp) return false;  // levels for heights, grids for all others
  // A grid must also pass near the start of the element's own bone. Levels may be at whatever
  // height.
  return isUp || std::abs(plane->height(boneOf(getElement())->end(0))) <= kFarFromGrid;
}
void AnalyticalModel::setDatum(Selector selector, Direction direction, ElementId id) {
  if (!isDatumValid(selector, direction, id))
    throw ArgumentException("The analytical model cannot be projected onto this plane.", "datumPlaneId");
  // Comes first, as it makes the axes project onto a plane; it leaves the old plane and height for
  // the next step to replace. It cannot refuse here, since isDatumValid has already asked the same
  // question.
  setProjection(selector, direction, AnalyticalProjectionType::DatumPlane);
  changeRules([&](ModelRules& own) {
    eachAxis(axesOf(selector, direction), [&](int end, int axis) {
      own.at(end).axis(axis).datumId = id;
      own.at(end).axis(axis).above = 0;
    });
  });
}

// --- who is looked for

bool AnalyticalModel::looks(Direction direction) const {
  // One axis with a rule, or one end adjusted by hand, is enough for the answer to be no.
  bool all = true;
  eachAxis(needAxes(*this, Selector::Whole, direction),
           [&](int end, int axis) { all &= ruleAt(end).axis(axis).isFree() && !ruleAt(end).isAdjusted; });
  return all;
}
void AnalyticalModel::setLooks(Direction direction, bool on) {
  const AxisSet axes = needAxes(*this, Selector::Whole, direction);
  changeRules([&](ModelRules& own) {
    eachAxis(axes, [&](int end, int axis) {
      AxisRule& rule = own.at(end).axis(axis);
      // Switching on resets the whole rule of the axis, with its projection and plane. Switching
      // off leaves those as they are.
      if (on) rule = {};
      else rule.looks = false;
    });
  });
}

std::vector<ElementId> AnalyticalModel::getFound(Direction direction) const {
  std::vector<ElementId> found;
  const AxisSet axes = needAxes(*this, Selector::Whole, direction);
  // Surfaces and footings have no ends to go by, so their supports are listed instead.
  if (!isMemberLine()) {
    if (looks(direction))
      for (const AnalyticalSupport& s : getSupports()) found.push_back(s.elementId);
  } else if (const Stance* stance = getStance())
    eachAxis(axes, [&](int end, int axis) {
      const EndRule& rule = ruleAt(end);
      const ElementId id = stance->ends[std::size_t(end)].bearerId;
      if (rule.axis(axis).isFree() && !rule.isAdjusted && !(id == ElementId())) found.push_back(id);
    });
  // The same bearer turns up once for each axis and perhaps at both ends. Sorting puts equal ids
  // side by side, which unique needs.
  std::sort(found.begin(), found.end());
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

AnalyticalAlignmentMethod AnalyticalModel::getAlignment(Selector selector, Direction direction) const {
  using enum AnalyticalAlignmentMethod;
  std::optional<AnalyticalAlignmentMethod> first;
  eachAxis(needAxes(*this, selector, direction), [&](int end, int axis) {
    const EndRule& rule = ruleAt(end);
    // An adjustment by hand outranks whatever the axis says, and the first axis visited answers
    // for all.
    if (!first) first = rule.isAdjusted ? ManuallyAdjusted : rule.axis(axis).isFree() ? AutoDetect : Projection;
  });
  return *first;
}
void AnalyticalModel::setAlignment(Selector selector, Direction direction, AnalyticalAlignmentMethod method) {
  using enum AnalyticalAlignmentMethod;
  const AxisSet axes = needAxes(*this, selector, direction);
  // Leaves before the method is checked, so setting ManuallyAdjusted on an end that already is so
  // passes quietly. It also keeps an existing projection when Projection is set again.
  if (getAlignment(selector, direction) == method) return;
  if (method != AutoDetect && method != Projection)
    throw ArgumentException("Only an adjustment by hand gives this method.", "method");
  changeRules([&](ModelRules& own) {
    eachAxis(axes, [&](int end, int axis) {
      EndRule& rule = own.at(end);
      // An adjustment belongs to the end as a whole, so it goes even if one direction is set. The
      // exchange makes this happen once per end, and an offset given without an adjustment stays.
      if (std::exchange(rule.isAdjusted, false)) rule.targetId = {}, rule.offset = {};
      rule.axis(axis) = {};
      if (method == Projection) rule.axis(axis).looks = false;
    });
  });
}

void AnalyticalModel::disconnect(Selector selector) {
  if (!isMemberLine()) throw InvalidOperationException("Only beams, braces and columns end at others.");
  const AxisSet axes = needAxes(*this, selector, Direction::Any);
  changeRules([&](ModelRules& own) {
    eachAxis(axes, [&](int end, int axis) {
      EndRule& rule = own.at(end);
      // Unlike setAlignment this keeps the projection and plane of each axis; the end merely stops
      // looking for neighbours and loses its adjustment.
      if (std::exchange(rule.isAdjusted, false)) rule.targetId = {}, rule.offset = {};
      rule.axis(axis).looks = false;
    });
  });
}

bool AnalyticalModel::canBeOffset() const {
  const std::optional<BoneKind> kind = getKind();
  // Relies on the order of the kinds: strip footings and whatever follows them cannot be offset.
  return kind && *kind < BoneKind::StripFooting;
}
void AnalyticalModel::setOffset(const XYZ& by) {
  if (!canBeOffset()) throw InvalidOperationException("The analytical model of a footing stays where that is.");
  offset = by;
}
void AnalyticalModel::turn(const geo::Trf& by) {
  const auto turned = [&](const XYZ& way) { return geo::toXYZ(by.vector(geo::toVec(way))); };
  offset = turned(offset);
  // With no rules of its own there is nothing to turn, and changeRules would copy those of a truss
  // into the model.
  if (rules)
    changeRules([&](ModelRules& own) {
      for (const int end : {0, 1}) own.at(end).offset = turned(own.at(end).offset);
    });
}
// Whole is a valid selector here and answers with the offset of the start.
XYZ AnalyticalModel::getEndOffset(Selector selector) const {
  if (!isMemberLine() || !isMember(selector))
    throw ArgumentException("The analytical model has no such end.", "selector");
  return ruleAt(selector == Selector::EndOrTop).offset;
}
void AnalyticalModel::setEndOffset(Selector selector, const XYZ& by) {
  // Called for its checks alone: it throws if the model has no such end.
  getEndOffset(selector);
  changeRules([&](ModelRules& own) {
    // The numbers of the selectors for start and end are 0 and 1, the same as those of the ends.
    for (const int end : {0, 1})
      if (selector == Selector::Whole || int(selector) == end) own.at(end).offset = by;
  });
}

// Replaces all the freedoms at that end; bits that are not passed are no longer released.
void AnalyticalModel::setReleased(int end, int freedoms) {
  changeRules([&](ModelRules& own) { own.at(end).released = freedoms; });
}

// --- adjusted by hand

static std::optional<AnalyticalModel::Part> partOf(const ADocument& document, const geo::Reference& r,
                                                   const AnalyticalModel*& model) {
  // Sets model in every case, to null if the reference names none, so callers can use it after the
  // call.
  model = r.path.empty() ? nullptr : document.find<AnalyticalModel>(r.path[0]);
  return model ? model->findPart(r) : std::nullopt;
}
bool AnalyticalModel::isSource(const geo::Reference& source) const {
  // A reference to the whole curve has an end of -1 and is no source: only an end can be adjusted.
  const std::optional<Part> part = canBeAdjusted() ? findPart(source) : std::nullopt;
  return part && part->end >= 0;
}
// Another model's end or line, or the point of a footing.
bool AnalyticalModel::isTarget(const geo::Reference& target, const geo::Reference& source) const {
  // Filled by partOf in the middle of the condition below, so the order of its terms matters:
  // other may be used only after partOf has found a part.
  const AnalyticalModel* other = nullptr;
  return isSource(source) && partOf(document(), target, other) && other != this &&
         (other->isLine() || other->isPoint());
}
// The line is read without a check, so the model must be a line or a point, as isTarget demands.
// With an end below 0 the whole line is meant, and the point on it closest to near is taken.
static Vec pointOf(const AnalyticalModel& model, int end, Vec near) {
  if (const std::optional<Vec> point = model.getPoint()) return *point;
  const Curve line = *model.getCurve();
  return end < 0 ? line.closest(near).point : end ? line.to() : line.from();
}
void AnalyticalModel::adjust(const geo::Reference& source, const geo::Reference& target, bool lock) {
  if (!isSource(source)) throw ArgumentException("Only ends of this analytical model can be adjusted.", "source");
  if (!isTarget(target, source)) throw ArgumentException("The end cannot be adjusted to this.", "target");
  const AnalyticalModel* other = nullptr;
  // isTarget has found this part already, so it is there to be read; the call is repeated to learn
  // which model it belongs to.
  const Part to = *partOf(document(), target, other);
  const int end = findPart(source)->end;
  // Measured from the element's own end, not from where the model lies now, so adjusting again
  // does not add to an earlier adjustment.
  const Vec own = boneOf(getElement())->end(end), at = pointOf(*other, to.end, own);
  changeRules([&](ModelRules& all) {
    EndRule& rule = all.at(end);
    rule.isAdjusted = true;
    // The offset of the whole model is taken off because it applies as well. With the end at 10,
    // the target at 13 and the whole offset by 1, the end gets 2, and 10 + 1 + 2 is 13 again.
    rule.offset = geo::toXYZ(at - own - geo::toVec(offset));
    // Only a lock remembers the other model. Without it the end keeps the offset but is tied to
    // nobody, and getAdjustedTo does not list it.
    rule.targetId = lock ? other->id() : ElementId();
    rule.targetCurve = to.curve;
    rule.targetEnd = to.end;
  });
}
// Asking its own rules is enough, as those made for trusses never set an adjustment.
bool AnalyticalModel::isAdjusted() const { return rules && (rules->start.isAdjusted || rules->end.isAdjusted); }
// Tells whether there was something to reset; if not, the rules are left untouched.
bool AnalyticalModel::resetAdjustment() {
  if (!isAdjusted()) return false;
  changeRules([&](ModelRules& all) {
    for (const int end : {0, 1})
      if (EndRule& rule = all.at(end); std::exchange(rule.isAdjusted, false)) rule.targetId = {}, rule.offset = {};
  });
  return true;
}
// Gives the elements, not their models, and each one once even if both ends are locked to it.
std::vector<ElementId> AnalyticalModel::getAdjustedTo() const {
  std::vector<ElementId> all;
  for (const int end : {0, 1})
    if (const auto* other = document().find<AnalyticalModel>(ruleAt(end).targetId); other && ruleAt(end).isAdjusted)
      all.push_back(other->elementId);
  std::sort(all.begin(), all.end());
  all.erase(std::unique(all.begin(), all.end()), all.end());
  return all;
}

// --- curves as chords

bool AnalyticalModel::canApproximate() const {
  // The lookup comes first so that getElement is not called for an element that is gone. Of the
  // surfaces, walls alone qualify, by the line of their bone.
  const std::optional<Bone> bone = document().find(elementId) && (isLine() || getKind() == BoneKind::Wall)
                                       ? boneOf(getElement())
                                       : std::nullopt;
  return bone && bone->line.kind() != Curve::Kind::line;
}
void AnalyticalModel::setApproximated(bool on) {
  // Switching off is allowed at any time, so the flag can be cleared after the element has become
  // straight.
  if (on && !canApproximate()) throw InvalidOperationException("Only curved members and walls are approximated.");
  isApproximated = on;
}
void AnalyticalModel::setDeviation(double feet) {
  // Written as a negation so that NaN is refused too: each comparison with it is false.
  if (!(feet >= geo::kShortCurve && feet <= geo::kLongest))
    throw ArgumentOutOfRangeException("deviation", "The deviation must be a length.");
  deviation = feet;
}
void AnalyticalModel::setUsesHardPoints(bool on) {
  if (on && !canUseHardPoints()) throw InvalidOperationException("Only approximated curves have hard points.");
  usesHardPoints = on;
}

// --- as what it is analysed

struct AnalyzeRow {
  BoneKind kind;
  AnalyzeAs as;
  int said;  // as walls and floors have it; -1: they do not, the model does
};
// Read in two directions: getAnalyzeAs goes from what the element says to a use, setAnalyzeAs from
// a use to what the element has to say. A pair that is not listed is refused for that kind.
static constexpr AnalyzeRow analyzeRows[]{
    // The first of each kind is the usual one.
    {BoneKind::Beam, AnalyzeAs::Gravity, -1},
    {BoneKind::Beam, AnalyzeAs::Lateral, -1},
    {BoneKind::Beam, AnalyzeAs::GravityLateral, -1},
    {BoneKind::Brace, AnalyzeAs::Lateral, -1},
    {BoneKind::Brace, AnalyzeAs::Gravity, -1},
    {BoneKind::Brace, AnalyzeAs::GravityLateral, -1},
    {BoneKind::Brace, AnalyzeAs::Hanger, -1},
    {BoneKind::Column, AnalyzeAs::GravityLateral, -1},
    {BoneKind::Column, AnalyzeAs::Gravity, -1},
    {BoneKind::Column, AnalyzeAs::Lateral, -1},
    {BoneKind::Column, AnalyzeAs::Hanger, -1},
    {BoneKind::Wall, AnalyzeAs::Gravity, int(StructuralWallUsage::Bearing)},
    {BoneKind::Wall, AnalyzeAs::Lateral, int(StructuralWallUsage::Shear)},
    {BoneKind::Wall, AnalyzeAs::GravityLateral, int(StructuralWallUsage::Combined)},
    {BoneKind::Floor, AnalyzeAs::SlabOneWay, int(SlabFoundationType::SlabOneWay)},
    {BoneKind::Floor, AnalyzeAs::SlabTwoWay, int(SlabFoundationType::SlabTwoWay)},
    {BoneKind::FoundationSlab, AnalyzeAs::Mat, int(SlabFoundationType::SlabFoundation)},
    {BoneKind::FoundationSlab, AnalyzeAs::SlabOnGrade, int(SlabFoundationType::SlabOnGrade)},
};
// The first row that fits wins, which is why the order of the rows of one kind matters.
static const AnalyzeRow* findAnalyze(BoneKind kind, FunctionRef<bool(const AnalyzeRow&)> is) {
  for (const AnalyzeRow& row : analyzeRows)
    if (row.kind == kind && is(row)) return &row;
  return nullptr;
}
// Gives -1 for members, which matches all their rows. A floor without a usage gives -1 as well,
// but no row of a slab has that, so it ends up as not applicable.
static int saidBy(const Element& e) {
  if (const auto* wall = cast<VWall>(&e)) return int(wall->usage);
  const auto* floor = cast<Floor>(&e);
  return floor ? floor->getUsage().value_or(-1) : -1;
}

AnalyzeAs AnalyticalModel::getAnalyzeAs() const {
  const std::optional<BoneKind> kind = getKind();
  // What is stored in the model wins. NotApplicable means that nothing is stored there, and only
  // then is the element asked.
  if (!kind || analyzedAs != AnalyzeAs::NotApplicable) return analyzedAs;
  const int said = saidBy(getElement());
  // For a column said is -1, so its first row fits and the answer is GravityLateral.
  const AnalyzeRow* row = findAnalyze(*kind, [&](const AnalyzeRow& r) { return r.said == said; });
  return row ? row->as : AnalyzeAs::NotApplicable;
}
bool AnalyticalModel::isAnalyzeAsValid(AnalyzeAs as) const {
  const std::optional<BoneKind> kind = getKind();
  const bool isKnown = kind && findAnalyze(*kind, [](const AnalyzeRow&) { return true; });
  // Has no row of its own, yet is allowed for each kind in the table. Footings have no rows, so
  // for them even this is refused.
  if (as == AnalyzeAs::NotForAnalysis) return isKnown;
  return isKnown && findAnalyze(*kind, [&](const AnalyzeRow& r) { return r.as == as; });
}
void AnalyticalModel::setAnalyzeAs(AnalyzeAs as) {
  if (!isAnalyzeAsValid(as)) throw ArgumentException("The element cannot be analysed so.", "analyzeAs");
  // There is no row for NotForAnalysis, which is therefore stored in the model for walls and
  // floors too.
  const AnalyzeRow* row = findAnalyze(needKind(), [&](const AnalyzeRow& r) { return r.as == as; });
  const Element& e = getElement();
  if (row && row->said >= 0) {
    // Clears an earlier NotForAnalysis, which would otherwise hide what the wall or floor says
    // from now on.
    analyzedAs = AnalyzeAs::NotApplicable;
    // Rows with a number of their own belong to walls and slabs, so what is no wall here is taken
    // for a floor without a check. A new kind of row with such a number would break that.
    if (const auto* wall = cast<VWall>(&e)) document().edit(*wall)->usage = StructuralWallUsage(row->said);
    else document().edit(static_cast<const Floor&>(e))->setUsage(row->said);
  } else analyzedAs = as;
}

}  // namespace Vantrel::Engine
