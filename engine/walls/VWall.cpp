/*
 * Works out what an upright wall is from its line, height and type. Regeneration settles height,
 * line and outline, throws where no wall is possible, and lets the type furnish it last. getShape
 * gathers the result into one record, while solids come from the document's WallJoints overview
 * and are then reduced by their cuts. For a stacked wall getParts hands out the members from the
 * foot up, and extent, faces, volume and area are gathered from them. Two flags, flipped and
 * mirrored, decide which side is outside, and roleOf turns them into the roles that faces bear.
 */
#include "engine/walls/VWall.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/document/FailureMessage.h"
#include "engine/elements/Properties.h"
#include "engine/elements/shapes.h"
#include "engine/hosts/Insert.h"
#include "engine/options/isBuilt.h"
#include "engine/solids/extent.h"
#include "engine/solids/feature.h"
#include "engine/walls/outline.h"
#include "engine/walls/StackedWallMember.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallSweep.h"
#include "engine/walls/WallType.h"
#include "engine/walls/wrapLayers.h"

namespace Vantrel::Engine {

bool VWall::liesOn(Side side, const geo::Solid& solid, int face) const {
  if (side == Side::Top || side == Side::Bottom) return HostObj::liesOn(side, solid, face);
  return solid.origin(face).role == roleOf(side);
}

geo::Role VWall::roleOf(Side side) const {
  // Front is outside while both flags agree. Flipping alone makes the back the outside; mirroring
  // changes both flags in transform, so faces keep their roles and references to them still hold.
  return (side == Side::Exterior) == (flipped == mirrored) ? geo::Role::front : geo::Role::back;
}

std::optional<geo::Vec> VWall::getOrientation() const {
  if (!axis || getWidth() <= 0) return {};
  // Outside is to the left of the line unless flipped: a wall running along +x faces +y. For an
  // arc the direction at its start decides.
  const geo::Vec left = unit(cross({0, 0, 1}, axis->at(axis->start()).d1)), out = flipped ? -left : left;
  const std::optional<geo::Trf> lean = getLean();
  return lean ? lean->vector(out) : out;
}

// --- new walls

ElementId VWall::create(ADocument& document, const Plan& plan, const WallType& type, ElementId levelId, bool flip,
                        bool structural) {
  const auto wall = document.add<VWall>();
  wall->axis = plan.axis;
  wall->height = plan.height;
  wall->baseOffset = plan.offset;
  for (const geo::Curve& c : plan.profile) wall->profile.appendOne(c);
  wall->typeId = type.id();
  wall->levelId = levelId;
  wall->flipped = flip;
  // A foundation type makes the wall bearing even if the caller did not ask for it.
  const bool bears = structural || type.function == WallFunction::Foundation;
  wall->usage = bears ? StructuralWallUsage::Bearing : StructuralWallUsage::NonBearing;
  return wall->id();
}

std::optional<VWall::Plan> VWall::planOf(const geo::CurveLoop& outline, const geo::Vec& normal) {
  using geo::Vec;
  // Only an outline in an upright plane can become a wall.
  if (std::abs(normal.z) > geo::kNear) return {};
  // With this direction the given normal points to the left of the new line, which is the outside
  // of an unflipped wall.
  const Vec up{0, 0, 1}, along = unit(cross(normal, up)), right = cross(along, up);
  const auto extent = [&](const geo::CurveLoop& loop) {
    geo::Outline box;
    for (const geo::Curve& c : loop.curves)
      for (const Vec p : c.tessellate()) box.add(p);
    return box;
  };
  try {
    // Made only for the exception that it throws; the profile itself is dropped.
    geo::Profile({&outline, 1}, normal);
  } catch (const geo::GeometryError&) { return {}; }  // it crosses itself
  const Vec somewhere = outline.curves[0].from();
  // From here on x runs along the wall and y upwards, counted from the first point of the outline.
  const geo::CurveLoop flat = outline.transformed(*geo::Trf{along, up, right, somewhere}.inverse());
  const geo::Outline box = extent(flat);
  // The lower left corner of the box, back in the document's coordinates: there the line starts.
  const Vec corner = somewhere + along * box.min.x + up * box.min.y;
  const double length = box.max.x - box.min.x, height = box.max.y - box.min.y;
  if (length < geo::kShortCurve || height < geo::kShortCurve) return {};
  Plan plan{geo::Curve::line(corner, corner + along * length), height, 0, {}};
  const auto upright = flat.rectangle({{}, {1, 0, 0}, {0, 1, 0}});
  if (upright && std::abs(upright->width - length) < geo::kNear) return plan;  // no profile of its own
  // A wall's profile is measured from the start of its foot, so the box's corner moves to zero.
  // The area vector then makes the loop run counterclockwise.
  const geo::CurveLoop placed = flat.transformed(geo::Trf::move({-box.min.x, -box.min.y, 0}));
  plan.profile = (areaVector(placed).z < 0 ? placed.reversed() : placed).curves;
  return plan;
}

// --- its shape

double VWall::getWidth() const {
  const WallType* type = document().find<WallType>(typeId);
  return type ? type->getWidth() : 0;
}

// How far the left side lies from the line; the right side gets the rest of the width. With width
// 3 and the line on the outer side, offset 1.5, it is 0 for an unflipped wall and 3 for a flipped
// one.
double VWall::getLeft() const {
  const WallType* type = document().find<WallType>(typeId);
  const bool isInMiddle = !type || locationLine == WallLocationLine::WallCenterline;
  const double outwards = isInMiddle ? 0 : type->offsetOf(locationLine);
  return aside + getWidth() / 2 + (flipped ? outwards : -outwards);
}

bool VWall::isStacked() const {
  return !(typeId == ElementId()) && document().find<StackedWallType>(typeId);  // a prototype is in no document
}
std::vector<const VWall*> VWall::getParts() const {
  if (!isStacked()) return {this};
  // The order of users is not relied on: callers take the front as the lowest member and the back
  // as the highest.
  std::vector<const StackedWallMember*> members = document().users<&StackedWallMember::stackId>(id());
  std::sort(members.begin(), members.end(), [](const auto* a, const auto* b) { return a->tier < b->tier; });
  return {members.begin(), members.end()};
}

// Up to a level, its height follows from that.
bool VWall::isParameterModifiable(ElementId id) const {
  const bool reachesUp = document().find<Level>(topLevelId);
  const WallType* type = document().find<WallType>(typeId);
  switch (BuiltInParameter(id.get_IntegerValue())) {
    case BuiltInParameter::WALL_USER_HEIGHT_PARAM:
      return !reachesUp;
    case BuiltInParameter::WALL_TOP_OFFSET:
      return reachesUp;
    case BuiltInParameter::WALL_TOP_EXTENSION_DIST_PARAM:
      return type && !type->section.atTop.empty();
    case BuiltInParameter::WALL_BOTTOM_EXTENSION_DIST_PARAM:
      return type && !type->section.atFoot.empty();
    default:
      return Parent::isParameterModifiable(id);
  }
}

void VWall::regenerate(ADocument& document) const {
  const Level *foot = document.find<Level>(levelId), *head = document.find<Level>(topLevelId);
  if (foot && head) {
    // Levels at 0 and 10, a base offset of 1 and a top offset of -0.5 give 8.5.
    const double reach = head->elevation + topOffset - foot->elevation - baseOffset;
    // Written as a negation so that a height that is not a number fails too.
    if (!(reach >= geo::kShortCurve)) throw ElementFailure(BuiltInFailures::WallFailures::WallNegativeHeight);
    // Edited only on a real change, so that regenerating a settled wall leaves it alone.
    if (std::abs(reach - height) > geo::kEqual) document.edit(*this)->height = reach;
  }
  if (!(height > 0)) throw ElementFailure(BuiltInFailures::WallFailures::WallNegativeHeight);
  // The wider of the two sides is tested, whichever way the arc bends.
  if (const auto* arc = axis ? std::get_if<geo::Ellipse>(&axis->shape()) : nullptr)
    if (arc->rx <
        std::max(getLeft(), getWidth() - getLeft()) + geo::kShortCurve)  // its inner side would have no radius
      throw ElementFailure(BuiltInFailures::HostFinishFailures::HostFinishFailedOffsetRadiusError);
  // The line lies at the level itself; the base offset is not part of it and is added in getShape.
  const double rise = axis && foot ? foot->elevation - axis->from().z : 0;
  if (std::abs(rise) > geo::kEqual)  // walls go where their level goes
    document.edit(*this)->axis = axis->transformed(geo::Trf::move({0, 0, rise}));
  followHeight();
  // Last, so that the type meets the wall with its final height, line and outline.
  if (const WallType* type = document.find<WallType>(typeId)) type->furnish(document, *this);
}

// A gable rises with the height that users or levels give to the wall, unless it was drawn anew as well.
void VWall::followHeight() const {
  // Both memories are renewed at every call, even when nothing follows from it. From height 10 to
  // 12 the rise is 2, but if the outline's top has moved as well since the last call, somebody
  // drew it and it stays. A member of a stack is left to its stack.
  const double high = topOf(profile), before = std::exchange(heightBefore_, height),
               highBefore = std::exchange(topBefore_, high), rise = height - before;
  if (profile.empty() || !(before > 0) || std::abs(rise) <= geo::kEqual || std::abs(high - highBefore) > geo::kEqual ||
      getWholeId() != id() || !document().isModifiable())
    return;
  const Arr<CurvePtr> outline = raised(profile, rise);
  // Lowering the wall may push points of the outline beneath its foot, which no wall can have.
  for (const CurvePtr& c : outline)
    if (c->from().y < 0) throw ElementFailure(BuiltInFailures::WallFailures::WallNegativeHeight);
  document().edit(*this)->profile = outline;
  // Noted again, or the next call would take this rise for a new drawing.
  topBefore_ = topOf(profile);
}

// Needs an axis. The radius of the bend bears a sign: positive where the arc runs counterclockwise
// seen from above.
WallLine VWall::getLine() const {
  const geo::Vec from = axis->from(), to = axis->to();
  WallLine line{{from.x, from.y}, {to.x, to.y}};
  if (const auto* arc = std::get_if<geo::Ellipse>(&axis->shape()))
    line.bend = {{arc->frame.origin.x, arc->frame.origin.y}, std::copysign(arc->rx, arc->frame.z().z)};
  return line;
}

WallShape VWall::getShape() const {
  WallShape shape{id(), axis->from(), axis->to(), height, getLeft(), {}, {}, {}};
  shape.from.z += baseOffset, shape.to.z += baseOffset;
  shape.bend = getLine().bend;
  if (const WallType* type = document().find<WallType>(typeId))
    shape.layers = wallLayersOf(type->getCompoundStructure());
  // A type lists its layers from the outside; reversed for a flipped wall, they run from the left
  // side in either case.
  if (flipped) std::reverse(shape.layers.begin(), shape.layers.end());
  for (const CurvePtr& c : profile) shape.profile.push_back(*c);
  shape.free = {!joinsAt(0), !joinsAt(1)};
  shape.leads = {leadsAt(0), leadsAt(1)};
  shape.mirrored = mirrored;
  return shape;
}

OverviewOf VWall::getOverview() const {
  return [](ADocument& d) -> const Overview& { return d.overview<WallJoints>(); };
}
geo::SolidPtr VWall::getSolid(int layerId, const Standpoint& when) const {
  return document().overview<WallJoints>().getSolid(*this, layerId, when);
}

// Tries the cheap ways first: the members' boxes, the bare line of a wall without width, then the
// outline known to the joints. Only what leans, has sweeps or extended layers, or has no such
// outline goes to the parent.
geo::Extent VWall::getExtent() const {
  if (isStacked()) {
    geo::Extent all;
    for (const VWall* part : getParts()) all.add(part->getExtent());
    return all;
  }
  if (axis && getWidth() <= 0) {  // a curtain wall, as thin as its line
    geo::Outline box;
    for (const geo::Vec p : axis->tessellate())
      for (const double rise : {baseOffset, baseOffset + height}) box.add(p + geo::Vec{0, 0, rise});
    return geo::Extent{box};
  }
  const WallType* type = document().find<WallType>(typeId);
  const bool isPlain = !getLean() && (!type || type->section.sweeps.empty()) &&  // nothing sticks out of it
                       topExtension == 0 && footExtension == 0;
  const std::optional<geo::Outline> box = isPlain ? document().overview<WallJoints>().getOutline(*this) : std::nullopt;
  return box ? geo::Extent{*box} : Parent::getExtent();
}

// Itself where it reaches, else the eldest other one at that height. Where none is so high or so low, those of its
// level will do: whoever sees a window above its wall mends that.
const HostObj* VWall::hostAt(const geo::Vec& at, const Insert& insert) const {
  const WallPlan& plan = document().overview<WallJoints>().plan();
  const Element* holder = document().find(insert.hostId);  // with which it goes
  const Element& stay = holder && !cutsThen(*holder, insert, {}) ? *holder : insert;
  const VWall* found = nullptr;
  int best = 0;
  const Vec2 point = flat(at);
  const WallPlace* own = plan.find(id());
  // The search is widened to the height of the point itself, which may lie above or below all that
  // surrounds this wall.
  geo::Heights heights = own ? plan.heightsAround(*own) : geo::Heights::all();
  heights.add({at.z, at.z});
  plan.eachNear(over({point, point}, heights), [&](const WallPlace& place) {
    if (!place.holds(point, kMiss)) return;
    // A member of this wall's own stack counts as the wall itself.
    const bool isOwn = place.id == id() || place.whole == id();
    // The foot belongs to a wall and the top does not: where one ends at 10 and another begins
    // there, a point at 10 goes to the upper one.
    const bool isSoHigh = at.z > place.base - geo::kNear && at.z < place.top - geo::kNear;
    if (!isSoHigh && place.level != levelId) return;
    const VWall* there = document().find<VWall>(isOwn ? id() : place.whole);
    if (!there || (!isOwn && !cutsThen(*there, stay, {}))) return;
    // Height outweighs ownership: 3 for itself at that height, 2 for another there, 1 for itself
    // elsewhere, 0 for another of its level. On a tie the lower id stays.
    const int fits = 2 * isSoHigh + isOwn;
    if (found && (fits < best || (fits == best && found->id() < there->id()))) return;
    found = there, best = fits;
  });
  return found;
}

// Its side faces show the materials of the outermost layers; the thickest layer stands for all others.
geo::RepPtr VWall::getShapeAt(const Standpoint& when) const {
  // The first node is the wall itself, less its cuts; each moulding adds nodes of its own behind
  // it.
  const geo::SolidPtr solid = solidLessCuts(*this, getSolid(0, when), when);
  if (!solid) return nullptr;
  geo::Node node{solid};
  const Arr<Layer>& layers = document().at<WallType>(typeId).layers;
  const auto thinner = [](const Layer& a, const Layer& b) { return a.width < b.width; };
  node.material = std::max_element(layers.begin(), layers.end(), thinner)->materialId;
  const Layer &outer = layers[0], &inner = layers[layers.size() - 1];
  node.materials = {{{{}, 0, 0, roleOf(Side::Exterior)}, outer.materialId},
                    {{{}, 0, 0, roleOf(Side::Interior)}, inner.materialId}};
  geo::Rep rep{{std::move(node)}};
  const std::vector<WallProfile> profiles = profilesOf(*this);
  const std::optional<geo::Trf> lean = profiles.empty() ? std::nullopt : getLean();
  for (const WallProfile& p : profiles) {
    if (p.info.type != WallSweepType::Sweep) continue;
    // For a leaning wall the mouldings are made on an upright shape without neighbours and leaned
    // afterwards. Otherwise they take the joined shape, so that they meet those of the next wall.
    WallShape shape = getShape();
    if (lean) shape.standAlone();
    else shape = *document().overview<WallJoints>().getShape(*this, when);
    for (const geo::SolidPtr& s : p.getSolids(shape, !flipped))
      rep.nodes.push_back({lean ? s->transformed(*lean) : s}), rep.nodes.back().material = p.info.materialId;
  }
  return std::make_shared<const geo::Rep>(std::move(rep));
}

// As a whole it is its line, where its foot stands. The sides of a straight wall lie beside that: nobody needs to make
// the solid for them. What was a plain wall's side is the lowest member's once the wall is a stacked one.
geo::Feature VWall::getFeature(const geo::Reference& part) const {
  if (!part.name && part.end < 0 && axis && baseOffset != 0)
    return featureOf(axis->transformed(geo::Trf::move({0, 0, baseOffset})));
  if (part.name && isStacked()) {
    const std::vector<const VWall*> members = getParts();
    if (members.empty()) return {};
    // Only the top belongs to the highest member; any other named part is sought in the lowest.
    return (part.name->face.role == geo::Role::top ? members.back() : members.front())->getFeature(part);
  }
  const auto* line = axis ? std::get_if<geo::Line>(&axis->shape()) : nullptr;
  const geo::Origin face = part.name && !part.name->isEdge() ? part.name->face : geo::Origin();
  const bool isFront = face.role == geo::Role::front, isOwn = face.source == ElementId();
  // Arcs, leaning walls, edges and faces that come from other elements need the parent's way.
  if (!line || !isOwn || getLean() || (!isFront && face.role != geo::Role::back)) return Parent::getFeature(part);
  // For a line along +x with width 3 and left 1, the front of an unmirrored wall lies at y = 1 and
  // its back at y = -2. Mirroring swaps the two.
  const geo::Vec up{0, 0, 1}, out = cross(up, line->direction) * (isFront == mirrored ? -1 : 1);
  const bool isLeft = isFront != mirrored;
  return {geo::Frame{line->origin + out * (isLeft ? getLeft() : getWidth() - getLeft()), cross(up, out), up}};
}

// Those of a stacked wall are its members'. Nobody asks for what one of these has where the next one stands on it.
std::vector<geo::Reference> VWall::getFaces(Side side) const {
  if (!isStacked()) return Parent::getFaces(side);
  const std::vector<const VWall*> parts = getParts();
  std::vector<geo::Reference> all;
  for (const VWall* part : parts)
    if ((side != Side::Top || part == parts.back()) && (side != Side::Bottom || part == parts.front()))
      for (geo::Reference& face : part->getFaces(side)) all.push_back(std::move(face));
  return all;
}

geo::RepPtr VWall::getLayers(ElementId phase) const {
  const Standpoint when = seenAt(document(), phase);
  const Arr<Layer>& layers = document().at<WallType>(typeId).layers;
  // A single layer has nothing to tell apart, so there is no representation.
  if (layers.size() < 2) return nullptr;
  auto rep = std::make_shared<geo::Rep>();
  for (const LayerPiece& p : wrapLayers(*this, when))
    rep->nodes.push_back({.shape = solidLessCuts(*this, p.solid, when), .material = layers[p.layer].materialId});
  if (!rep->nodes.empty()) return rep;
  // Without wrapped pieces each layer gives its own solid; those without width have none.
  for (const Layer& l : layers)
    if (const geo::SolidPtr solid = l.width > 0 ? getSolid(l.id, when) : nullptr)
      rep->nodes.push_back({.shape = solidLessCuts(*this, solid, when), .material = l.materialId});
  return rep;
}

std::vector<MaterialQuantity> VWall::getMaterialQuantities() const {
  std::vector<MaterialQuantity> all = Parent::getMaterialQuantities();
  // The geometry is built only if there are mouldings. They begin at node 1, since node 0 is the
  // wall itself.
  const bool hasMouldings = std::ranges::any_of(
      profilesOf(*this), [](const WallProfile& p) { return p.info.type == WallSweepType::Sweep; });
  const geo::RepPtr shape = hasMouldings ? getGeometry() : nullptr;
  for (std::size_t i = 1; shape && i < shape->nodes.size(); ++i) addQuantities(all, shape->nodes[i]);
  return all;
}

double VWall::getVolume(const Standpoint& when) const {
  double volume = 0;
  // A part whose solid cannot be had adds nothing. Mouldings are not counted, as they are no part
  // of this solid.
  for (const VWall* part : getParts())
    if (const geo::SolidPtr solid = solidLessCuts(*part, part->getSolid(0, when), when)) volume += solid->mass().volume;
  return volume;
}

double VWall::getArea(const Standpoint& when) const {
  if (getWidth() <= 0) return document().at<WallType>(typeId).areaOf(*this);
  double area = 0;
  for (const VWall* part : getParts()) {
    const geo::SolidPtr solid = solidLessCuts(*part, part->getSolid(0, when), when);
    // Only outer faces of the wall's own count; one with a source was brought in by another
    // element.
    for (int face = 0; solid && face < solid->faces(); ++face)
      if (part->liesOn(Side::Exterior, *solid, face) && solid->origin(face).source == ElementId())
        area += solid->area(face);
  }
  return area;
}

// Hands out the offsets by reference, so that the caller can change them. The top offset takes
// part only when a top level is set.
void VWall::eachHeight(FunctionRef<void(ElementId, double&)> f) {
  f(levelId, baseOffset);
  if (topLevelId != ElementId()) f(topLevelId, topOffset);
}

void VWall::eachCompanion(FunctionRef<void(ElementId)> f) const {
  for (const VWall* part : getParts())
    for (const HostOpening& glass : document().overview<WallJoints>().getGlass(*part)) f(glass.id);
}
bool VWall::comesAlong(FunctionRef<bool(ElementId)> goes) const {
  const std::vector<ElementId> hosts = document().overview<WallJoints>().getHostsOfGlass(*this);
  // The test for emptiness is needed: all_of is true for an empty list, and a wall without hosts
  // would go along with anything.
  return !hosts.empty() && std::ranges::all_of(hosts, goes);
}

void VWall::transform(const geo::Trf& by) {
  if (!geo::near(by.z, {0, 0, 1})) throw InvalidOperationException("A wall can only stand upright.");
  // Moving by (5, 0, 2) shifts the line by 5 and adds 2 to the base offset, and to the top offset
  // if there is one, so the height remains. Inserts get the whole movement.
  geo::Trf level = by;  // the axis stays on its level
  const double rise = std::exchange(level.origin.z, 0);
  eachHeight([&](ElementId, double& above) { above += rise; });
  Element::transform(level);
  takeInsertsAlong(by);
  // Mirroring swaps left and right along the line, so the sideways shift changes its sign and both
  // flags turn together.
  if (by.mirrors()) flipped = !flipped, mirrored = !mirrored, aside = -aside;
}

// An outline is drawn along the wall: it is stretched with that, and its arcs remain arcs.
void VWall::setCurve(const geo::Curve& curve) {
  // The old length must be taken before the parent replaces the line.
  const double before = axis ? axis->length() : 0, scale = before > 0 ? curve.length() / before : 1;
  Parent::setCurve(curve);
  if (profile.empty() || std::abs(scale - 1) < geo::kEqual) return;
  // Only x is stretched: from length 10 to 15, a point at 4 goes to 6 and its height stays.
  const auto there = [&](geo::Vec p) { return geo::Vec{p.x * scale, p.y, p.z}; };
  Arr<CurvePtr> stretched;
  for (const CurvePtr& c : profile)
    stretched.appendOne(
        c->kind() == geo::Curve::Kind::line
            ? geo::Curve::line(there(c->from()), there(c->to()))
            : geo::Curve::arc(there(c->from()), there(c->to()), there(c->at((c->start() + c->end()) / 2).point)));
  profile = std::move(stretched);
}

bool VWall::allowsCurve(const geo::Curve& curve) const {
  if (!Parent::allowsCurve(curve)) return false;
  const bool known = curve.kind() == geo::Curve::Kind::line || curve.kind() == geo::Curve::Kind::arc;
  // The middle is tested too, since an arc may begin and end at one height and still rise in
  // between.
  const double middle = (curve.start() + curve.end()) / 2, z = curve.from().z;
  return known && std::abs(curve.to().z - z) < geo::kNear && std::abs(curve.at(middle).point.z - z) < geo::kNear;
}

// It goes to another level with all that stands in it, and keeps its height above that. Where it reaches up to a level,
// and some of that is still in it, it only gets another foot, as when a facade is taken down to a new cellar, or ends
// above a shop: then all stays where it is, and what has lost its wall is warned of.
static void setBaseLevel(VWall& wall, ElementId id) {
  ADocument& document = wall.document();
  const Level* level = document.find<Level>(id);
  if (!level) throw ArgumentException("A wall stands on a level.", "value");
  // Where the foot would stand on the new level, a little lower so that a sill exactly on it still
  // counts as inside.
  const double foot = level->elevation + wall.baseOffset - geo::kNear;
  const std::vector<const Insert*> inserts = document.users<&Insert::hostId>(wall.id());
  const bool stay = document.find<Level>(wall.topLevelId) &&
                    std::ranges::any_of(inserts, [&](const Insert* i) { return i->getSillAt() >= foot; });
  // Inserts on a level other than the wall's keep theirs. This must come before the wall's own
  // level changes, as it compares with the old one.
  for (const Insert* insert : inserts)
    if (insert->levelId == wall.levelId && !stay) document.edit(*insert)->levelId = id;
  wall.levelId = id;
}

// A stacked wall has none of its own: who adds up all walls meets those that it consists of.
static double ownVolume(const VWall& wall) { return wall.isStacked() ? 0 : wall.getVolume(); }
static double ownArea(const VWall& wall) { return wall.isStacked() ? 0 : wall.getArea(); }

void VWall::properties(Properties<VWall>& p) {
  p.add<&VWall::getWidth>(BuiltInParameter::WALL_ATTR_WIDTH_PARAM);
  p.add<&VWall::getLength>(BuiltInParameter::CURVE_ELEM_LENGTH, &VWall::axis);
  p.add<&ownVolume>(BuiltInParameter::HOST_VOLUME_COMPUTED);
  p.add<&ownArea>(BuiltInParameter::HOST_AREA_COMPUTED);
  // Setting this goes through setBaseLevel, so that inserts follow; writing the field alone would
  // leave them on the old level.
  p.add<&VWall::levelId, &setBaseLevel>(BuiltInParameter::WALL_BASE_CONSTRAINT);
}

}  // namespace Vantrel::Engine
