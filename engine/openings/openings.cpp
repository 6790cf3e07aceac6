#include "engine/openings/openings.h"
#include "engine/checks/warnings.h"
#include "engine/cuts/SolidCut.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/geometry/planes.h"
#include "engine/hosts/HostObj.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/loft.h"

namespace Vantrel::Engine {

using geo::Vec;

std::vector<geo::Curve> OpeningBase::getBoundary() const {
  std::vector<geo::Curve> all;
  for (const CurveElem* c : Sketch::of(*this).getCurves()) all.push_back(*c->curve);
  return all;
}

void OpeningBase::regenerate(ADocument&) const { Sketch::of(*this).getPlan(); }

// --- in walls

// A hole goes straight across its wall. So along a round one its corners lie further apart than it is wide: up to half
// a circle, where it can get no wider.
static double radiusOf(const geo::Curve& line) {
  const auto* arc = std::get_if<geo::Ellipse>(&line.shape());
  return arc ? arc->rx : 0;
}
static double widthBetween(const geo::Curve& line, double apart) {
  const double radius = radiusOf(line);
  return radius ? 2 * radius * std::sin(std::min(apart / radius, geo::kPi) / 2) : apart;
}
static double apartFor(const geo::Curve& line, double width) {
  const double radius = radiusOf(line);
  return radius ? 2 * radius * std::asin(std::min(width / radius / 2, 1.0)) : width;
}

ElementId WallRectOpening::create(ADocument& document, const HostObj& wall, const Vec& start, const Vec& end) {
  const CurvePtr line = wall.getCurve();
  const auto along = [&](Vec p) { return line->length(line->start(), line->closest(p).parameter); };
  const auto [left, right] = std::minmax({along(start), along(end)});
  const auto [low, high] = std::minmax({start.z, end.z});
  const double jambs = (right - left - widthBetween(*line, right - left)) / 2, foot = wall.getFoot();
  return create(document, wall, geo::Vec2{left + jambs, low - foot}, geo::Vec2{right - jambs, high - foot});
}
// In a facade through several storeys, one upstairs belongs to its own.
void WallRectOpening::standOnStorey(double height) {
  const auto* ground = document().find<Level>(document().at<HostObj>(hostId).levelId);
  const auto isIn = [&](const Level& l) { return l.elevation >= ground->elevation; };
  levelId = ground ? findLevelBelow(document(), height, isIn)->id() : ElementId();
  standAt(height);
}
ElementId WallRectOpening::create(ADocument& document, const HostObj& wall, geo::Vec2 from, geo::Vec2 to) {
  const geo::Vec2 size = to - from;
  if (size.u < geo::kShortCurve || size.v < geo::kShortCurve) return {};
  const auto made = document.add<WallRectOpening>();
  made->hostId = wall.id();
  made->along = from.u, made->width = size.u;
  made->height = size.v;
  made->standOnStorey(wall.getFoot() + from.v);
  return made->id();
}

ElementId WallRectOpening::getCategoryId() const {
  const Element* wall = document().find(hostId);
  const bool isRound = wall && wall->getCurve() && wall->getCurve()->kind() == geo::Curve::Kind::arc;
  return isRound ? BuiltInCategory::OST_ArcWallRectOpening : BuiltInCategory::OST_SWallRectOpening;
}

std::vector<HostOpening> WallRectOpening::getOpenings() const {
  const double right = along + width, foot = getSillAboveFoot(), top = foot + height;
  return {{id(), {{along, foot}, {right, foot}, {right, top}, {along, top}}}};
}

Vec WallRectOpening::pointAt(double along, double up) const {
  const CurvePtr line = document().at<HostObj>(hostId).getCurve();
  Vec p = line->at(line->parameterAt(along)).point;
  p.z = getSillAt() + up;
  return p;
}
double WallRectOpening::getBeside() const {
  return (apartFor(*document().at<HostObj>(hostId).getCurve(), width) - width) / 2;
}
std::array<Vec, 2> WallRectOpening::getCorners() const {
  const double beside = getBeside();
  return {pointAt(along - beside, 0), pointAt(along + width + beside, height)};
}

// It goes along the wall, or into another one that stands there.
void WallRectOpening::transform(const geo::Trf& by) {
  const std::array<Vec, 2> corners = getCorners();
  const Vec middle = by.point(pointAt(along + width / 2, height / 2));
  const HostObj* host = document().at<HostObj>(hostId).hostAt(middle, *this);
  if (!host) throw InvalidOperationException("There is no wall for the opening.");
  const CurvePtr line = host->getCurve();
  double least = line->length();
  for (const Vec corner : corners)
    least = std::min(least, line->length(line->start(), line->closest(by.point(corner)).parameter));
  hostId = host->id();
  standOnStorey(by.point(corners[0]).z);
  along = least + getBeside();
}

// --- in slabs

// On the level; a sketch that encloses nothing is refused.
static void drawOn(const OpeningBase& opening, ElementId levelId, const std::vector<geo::Curve>& outline) {
  ADocument& document = opening.document();
  const Level& level = document.at<Level>(levelId);
  const Sketch& sketch = document.at<Sketch>(Sketch::create(opening, document.at<SketchPlane>(SketchPlane::on(level))));
  for (const geo::Curve& c : outline)
    sketch.draw(c.transformed(geo::Trf::move({0, 0, level.elevation - c.at(c.start()).point.z})));
  sketch.getPlan();
}

ElementId Opening::create(ADocument& document, const HostObj& host, const std::vector<geo::Curve>& outline,
                          bool acrossFace) {
  const auto made = document.add<Opening>();
  made->hostId = host.id();
  made->levelId = host.levelId;
  made->acrossFace = acrossFace;
  drawOn(*made, host.levelId, outline);
  return made->id();
}

ElementId Opening::getCategoryId() const {
  const Element* host = document().find(hostId);
  const ElementId category = host ? host->getCategoryId() : ElementId();
  return category == BuiltInCategory::OST_Roofs      ? BuiltInCategory::OST_RoofOpening
         : category == BuiltInCategory::OST_Ceilings ? BuiltInCategory::OST_CeilingOpening
                                                     : BuiltInCategory::OST_FloorOpening;
}

// Whether any of it lies within the outline of its host, seen from above.
static bool liesInHost(const Opening& opening) {
  const Element* host = opening.document().find(opening.hostId);
  const auto* sketch = host ? Sketch::findOf<Sketch>(*host, 0) : nullptr;
  if (!sketch || !sketch->getSketchPlane() || std::abs(sketch->getSketchPlane()->getPlane()->z().z) < 1 - geo::kNear)
    return true;  // a profile that is drawn out
  geo::Arrangement plan;
  const auto add = [&](const Element& user, geo::Arrangement::Shape shape) {
    const SketchPlan drawn = Sketch::of(user).getPlan();
    for (geo::Region r : drawn.regions) {
      eachRing(r, [&](geo::Ring& ring) {
        for (geo::Side& s : ring) s.at = {drawn.plane.at(s.at).x, drawn.plane.at(s.at).y};
      });
      plan.add(r, shape);
    }
  };
  add(*host, geo::Arrangement::first);
  add(opening, geo::Arrangement::second);
  return !plan.regions([](int inHost, int inOpening) { return inHost != 0 && inOpening != 0; }).empty();
}
static void checkWhatIsCut(ADocument& document) {
  const auto sought = [](const ARuntimeClass& c) { return c.isKindOf(classOf<Opening>()) ? c.shaping : 0; };
  for (const ElementId id : idsOfChanged(document, sought))
    if (const auto* opening = document.find<Opening>(id);
        opening && !cast<FamilyOpening>(opening) && !liesInHost(*opening))
      document.postFailure(
          FailureMessage(BuiltInFailures::OpeningFailures::OpeningDoesnotCutHost).setFailingElement(id));
}
std::span<const Check> Opening::getChecks() const {
  static constexpr Check all[]{checkWhatIsCut};
  return all;
}

// --- across a plane

// It goes where the opening goes, and nobody else draws on it.
static ElementId planeOfItsOwn(ADocument& document, const geo::Frame& place) {
  const ElementId made = SketchPlane::create(document, place);
  document.edit(document.at<SketchPlane>(made))->isForOne = true;
  return made;
}
// Curves beside the plane are laid onto it.
static void drawAcross(const OpeningBase& opening, const SketchPlane& in, const std::vector<geo::Curve>& outline) {
  const geo::Frame plane = *in.getPlane();
  const Sketch& sketch = opening.document().at<Sketch>(Sketch::create(opening, in));
  for (const geo::Curve& c : outline) {
    const geo::Curve laid = c.transformed(geo::Trf::move(plane.z() * -plane.height(c.at(c.start()).point)));
    if (!liesIn(laid, plane)) throw geo::GeometryError("The outline does not lie along the plane.");
    sketch.draw(laid);
  }
  sketch.getPlan();
}
// The voids of what its sketch encloses, reaching out on both sides.
static geo::Rep voidsAcross(const OpeningBase& opening, double reach) {
  const SketchPlan plan = Sketch::of(opening).getPlan();
  geo::Rep rep;
  for (const std::vector<geo::CurveLoop>& profile : plan.profiles) {
    std::vector<geo::CurveLoop> before;
    for (const geo::CurveLoop& loop : profile)
      before.push_back(loop.transformed(geo::Trf::move(plan.plane.z() * -reach)));
    rep.voids.push_back(extrude(before, plan.plane.z(), 2 * reach));
  }
  return rep;
}

// --- in the hosts of families

ElementId FamilyOpening::create(ADocument& document, const HostObj& host, const std::vector<geo::Curve>& outline) {
  const auto made = document.add<FamilyOpening>();
  made->hostId = host.id();
  made->levelId = host.levelId;
  const CurvePtr& line = host.getCurve();
  const ElementId plane = line ? planeOfItsOwn(document, {line->from(), unit(line->to() - line->from()), {0, 0, 1}})
                               : SketchPlane::on(document.at<Level>(host.levelId));
  drawAcross(*made, document.at<SketchPlane>(plane), outline);
  return made->id();
}

ElementId FamilyOpening::getCategoryId() const {
  const Element* host = document().find(hostId);
  return host && host->getCurve() ? ElementId(BuiltInCategory::OST_SWallRectOpening) : Parent::getCategoryId();
}

std::vector<HostOpening> FamilyOpening::getOpenings() const {
  const HostObj* host = document().find<HostObj>(hostId);
  const CurvePtr line = host ? host->getCurve() : CurvePtr();
  std::vector<HostOpening> all;
  if (!line) return all;
  const SketchPlan plan = Sketch::of(*this).getPlan();
  const bool isStraight = line->kind() == geo::Curve::Kind::line;
  const bool isTurned = isStraight && std::abs(dot(unit(line->to() - line->from()), plan.plane.z())) > geo::kNear;
  const auto along = [&](Vec p) {  // of a wall that was turned since, from where it began
    return isTurned ? plan.plane.in(p).u : line->length(line->start(), line->closest(p).parameter);
  };
  for (const std::vector<geo::CurveLoop>& profile : plan.profiles) {
    HostOpening& opening = all.emplace_back(HostOpening{id(), {}, int(all.size()) - 1});
    geo::Ring ring;
    for (const geo::Curve& c : profile[0].curves) {
      const std::vector<Vec> points = c.tessellate();
      for (std::size_t i = 0; i + 1 < points.size(); ++i)
        ring.push_back({{along(points[i]), points[i].z - host->getFoot()}});
    }
    if (geo::area(ring) < 0) std::reverse(ring.begin(), ring.end());
    for (const geo::Side& s : ring) opening.boundary.push_back(s.at);
  }
  return all;
}

geo::RepPtr FamilyOpening::getGeometry() const {
  constexpr double kReach = 5;  // more than walls and ceilings are thick
  auto rep = std::make_shared<geo::Rep>(voidsAcross(*this, kReach));
  const int blank = (isTransparent3d ? 0 : geo::kInSpace) | (isTransparentElev ? 0 : geo::kFromFront | geo::kFromSide);
  if (blank)
    for (const std::vector<geo::CurveLoop>& profile : Sketch::of(*this).getPlan().profiles)
      rep->nodes.push_back({.shape = geo::loft({&profile, 1}), .sides = std::uint8_t(blank)});
  return rep;
}

// --- in columns and beams

ElementId FrameOpening::create(ADocument& document, const Element& instance, const geo::Frame& plane,
                               const std::vector<geo::Curve>& outline) {
  const auto made = document.add<FrameOpening>();
  made->hostId = instance.id();
  made->levelId = instance.levelId;
  drawAcross(*made, document.at<SketchPlane>(planeOfItsOwn(document, plane)), outline);
  addCut(document, *made, instance);
  return made->id();
}

geo::RepPtr FrameOpening::getGeometry() const {
  constexpr double kReach = 1000;  // further than anything is thick
  return std::make_shared<const geo::Rep>(voidsAcross(*this, kReach));
}

void FrameOpening::regenerate(ADocument& document) const {
  followHost();
  Parent::regenerate(document);
}

// When a beam goes elsewhere by its level or by what it ends at, its holes go along. Those that have gone already, as
// when it is moved together with them, stay.
void FrameOpening::followHost() const {
  const auto* host = document().find<FamilyInstance>(hostId);
  if (!host) return;
  const Vec foot = host->getTrf().origin;
  const HostLine line = host->driver ? HostLine{host->driver->from(), host->driver->to()}
                                     : HostLine{foot, foot + Vec{0, 0, host->getLength().value_or(0)}, true};
  const Sketch& sketch = Sketch::of(*this);
  const auto where = [&] { return sketch.getCurves()[0]->curve->from(); };
  const std::optional<Stood> before = std::exchange(stood_, Stood{hostId, line, where()});
  if (!before || before->hostId != hostId || !near(before->own, stood_->own) || !document().isModifiable()) return;
  const std::optional<geo::Trf> way = before->host.wayTo(line, before->own);
  if (!way) return;
  document().edit(*sketch.getSketchPlane())->transform(*way);
  for (const CurveElem* c : sketch.getCurves()) document().edit(*c)->curve = c->curve->transformed(*way);
  stood_->own = where();
}

// --- through all slabs

ElementId ShaftOpening::create(ADocument& document, const std::vector<geo::Curve>& outline, ElementId bottomLevelId,
                               ElementId topLevelId) {
  const auto made = document.add<ShaftOpening>();
  made->levelId = bottomLevelId;
  made->topLevelId = topLevelId;
  drawOn(*made, bottomLevelId, outline);
  return made->id();
}

Shafts::Shafts(const ADocument& document) : Overview(classOf<ShaftOpening>()) {
  document.each<ShaftOpening>([&](const ShaftOpening& e) { changed(e); });
}

void ShaftOpening::transform(const geo::Trf& by) {  // its curves go by themselves
  if (!geo::near(by.z, {0, 0, 1})) throw InvalidOperationException("A shaft can only stand upright.");
  Parent::transform(by);
  eachHeight([&](ElementId, double& above) { above += by.origin.z; });
}
void ShaftOpening::eachHeight(FunctionRef<void(ElementId, double&)> f) {
  f(levelId, baseOffset);
  if (topLevelId != ElementId()) f(topLevelId, topOffset);
}

static geo::Outline raised(const geo::Outline& plan, double low, double high) {
  return {{plan.min.x, plan.min.y, low}, {plan.max.x, plan.max.y, high}};
}
static geo::Heights heightsOf(const geo::Outline& box) { return {box.min.z, box.max.z}; }

void Shafts::noteChange(int shaft, const geo::Outline& box) {
  if (!box.isEmpty()) changed_[shaft].add(box.min), changed_[shaft].add(box.max);
}
void Shafts::gone(const Element& e) {
  const auto known = all_.find(e.id().get_IntegerValue());
  if (known == all_.end()) return;
  noteChange(known->first, known->second.box);
  shaftsByHeight_.erase(known->first, heightsOf(known->second.box));
  all_.erase(known);
}
void Shafts::changed(const Element& e) {
  gone(e);
  const int id = e.id().get_IntegerValue();
  const auto& shaft = static_cast<const ShaftOpening&>(e);
  const Level *bottom = e.document().find<Level>(e.levelId), *top = e.document().find<Level>(shaft.topLevelId);
  geo::Outline plan;
  for (const geo::Curve& c : shaft.getBoundary())
    for (const Vec p : c.tessellate()) plan.add(p);
  const geo::Outline box = raised(plan, bottom ? bottom->elevation + shaft.baseOffset : shaft.baseOffset,
                                  top ? top->elevation + shaft.topOffset : HUGE_VAL);
  all_[id] = {&shaft, box, ++version_};
  shaftsByHeight_.insert(id, heightsOf(box));
  noteChange(id, box);
}

void Shafts::eachReshaped(FunctionRef<void(ElementId)> f) {
  for (const auto& [shaft, box] : std::exchange(changed_, {}))
    slabsByHeight_.eachNear(heightsOf(box), [&](int slab) {
      if (slabs_.find(slab)->second.intersects(box)) f(ElementId(slab));
    });
}

std::vector<Shafts::Shaft> Shafts::through(const Element& slab, const geo::Outline& plan, double height) {
  const geo::Outline box = raised(plan, height - geo::kNear, height + geo::kNear);
  const int id = slab.id().get_IntegerValue();
  if (const geo::Outline& known = slabs_[id]; known.min.z != box.min.z) {
    slabsByHeight_.erase(id, heightsOf(known));
    slabsByHeight_.insert(id, heightsOf(box));
  }
  slabs_[id] = box;
  std::vector<Shaft> found;
  shaftsByHeight_.eachNear(heightsOf(box), [&](int shaft) {
    const Shaft& s = all_.find(shaft)->second;
    if (s.box.intersects(box)) found.push_back(s);
  });
  std::sort(found.begin(), found.end(),
            [](const Shaft& a, const Shaft& b) { return a.element->id() < b.element->id(); });
  return found;
}

OverviewOf ShaftOpening::getOverview() const {
  return [](ADocument& d) -> const Overview& { return d.overview<Shafts>(); };
}

}  // namespace Vantrel::Engine
