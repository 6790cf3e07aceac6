#include "engine/slabs/Floor.h"
#include "engine/document/FailureMessage.h"
#include "engine/elements/Properties.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/extrusion.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// --- types

static geo::RepPtr pieceOf(const HostObjAttr& type) {
  if (type.getWidth() <= 0) return nullptr;
  const std::array<Vec, 4> corners{{{0, 0, 0}, {3, 0, 0}, {3, 3, 0}, {0, 3, 0}}};
  const std::array loop{geo::CurveLoop::polygon(corners)};
  return std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{geo::extrude(loop, {0, 0, 1}, type.getWidth())}}});
}
geo::RepPtr FloorAttributes::getSample() const { return pieceOf(*this); }
geo::RepPtr CeilingAttributes::getSample() const { return pieceOf(*this); }

// --- slopes

static constexpr int kArrowSketch = 1;  // the outline is number 0

const SlopeArrow* CeilingAndFloor::getSlopeArrow() const {
  for (const SketchBase* s : document().users<&Sketch::userId>(id()))
    if (s->number == kArrowSketch)
      for (const CurveElem* c : s->getCurves())
        if (const auto* arrow = cast<SlopeArrow>(c)) return arrow;
  return nullptr;
}

double CeilingAndFloor::getPerimeter() const {
  double sum = 0;
  for (const CurveElem* c : Sketch::of(*this).getCurves())
    if (!cast<SlopeArrow>(c)) sum += c->curve->length();
  return sum;
}
void CeilingAndFloor::drawSlopeArrow(const geo::Curve& line, double slope) const {
  const SketchPlane& plane = *Sketch::of(*this).getSketchPlane();
  const Sketch& sketch = document().at<Sketch>(Sketch::create(*this, plane, kArrowSketch));
  sketch.draw<SlopeArrow>(line)->slope = slope;
}

void CeilingAndFloor::regenerate(ADocument& document) const {
  if (const SlopeArrow* arrow = getSlopeArrow(); arrow && std::abs(arrow->slope) > 1.56)
    throw ElementFailure(BuiltInFailures::FloorFailures::FloorSlopeExceedsThreshold);
  Parent::regenerate(document);
}

// --- solids

// Its upper side.
static geo::Frame planeAbove(const CeilingAndFloor& slab) {
  const geo::Frame level{{0, 0, slab.getHeight()}, {1, 0, 0}, {0, 1, 0}};
  const SlopeArrow* arrow = slab.getSlopeArrow();
  if (!arrow || arrow->slope == 0) return level;
  const Vec from = arrow->curve->from(), to = arrow->curve->to(), way = unit(Vec{to.x - from.x, to.y - from.y, 0});
  const Vec across{-way.y, way.x, 0}, up = way * std::cos(arrow->slope) + Vec{0, 0, std::sin(arrow->slope)};
  return {{from.x, from.y, slab.getHeight()}, up, across};
}

geo::SolidPtr CeilingAndFloor::makeSolid(const Plan& plan, double low, double high) const {
  const geo::Frame top = planeAbove(*this);
  const Vec normal = top.z();
  const auto heightAt = [&](Vec2 p, double below) {  // distances are measured across the slope
    return top.origin.z - (normal.x * (p.u - top.origin.x) + normal.y * (p.v - top.origin.y) + below) / normal.z;
  };
  const double over = getThickness() - high, under = getThickness() - low;
  const auto frameAt = [&](double below, bool up) {
    const geo::Frame f{top.origin - normal * below, top.x, top.y};
    return up ? f : geo::Frame{f.origin, f.x, -f.y};
  };
  if (!plan.isRound) {
    std::vector<geo::Skin> skins;
    for (const Side& s : plan.sides)
      skins.push_back(
          {withRole(s.origin, geo::Role::side), geo::sweptBy({s.from.u, s.from.v, 0}, {s.to.u, s.to.v, 0}, {0, 0, 1})});
    return drawOut(plan.regions, {{{}, 0, 0, geo::Role::start}, frameAt(under, false)},
                   {{{}, 0, 0, geo::Role::end}, frameAt(over, true)}, skins, [&](Vec2 p, std::vector<Vec>& way) {
                     way = {{p.u, p.v, heightAt(p, under)}, {p.u, p.v, heightAt(p, over)}};
                   });
  }

  // Round sides: what is drawn up is cut between both planes when these are not level.
  std::vector<geo::Curve> curves;
  std::vector<geo::Origin> names;
  const bool slopes = normal.z < 1 - geo::kParallel;
  const geo::Outline box = [&] {
    geo::Outline all;
    for (const geo::Region& r : plan.regions)
      for (const geo::Side& s : r.outer)
        for (const double below : {over, under}) all.add({s.at.u, s.at.v, heightAt(s.at, below)});
    return all;
  }();
  const double foot = slopes ? box.min.z - 1 : heightAt({}, under), head = slopes ? box.max.z + 1 : heightAt({}, over);
  std::map<const CurveElem*, int> numbers;
  for (const Side& s : plan.sides)
    if (numbers.emplace(s.curve, int(curves.size())).second) {
      const geo::Curve bound = s.curve->curve->isBound()
                                   ? *s.curve->curve
                                   : s.curve->curve->bound(s.curve->curve->start(), s.curve->curve->end());
      curves.push_back(bound.transformed(geo::Trf::move({0, 0, foot - bound.from().z})));
      names.push_back({s.origin.source, s.origin.curve, 0, geo::Role::side});
    }
  const geo::Frame ground{{0, 0, foot}, {1, 0, 0}, {0, 1, 0}};
  std::vector<geo::SolidPtr> parts;
  for (const geo::Region& r : plan.regions) {
    std::vector<geo::CurveLoop> loops;
    const auto add = [&](geo::Ring ring) {
      for (geo::Side& s : ring) s.label = numbers[plan.sides[std::size_t(s.label)].curve];
      geo::CurveLoop loop = drawnBack(ring, ground, curves);
      for (const geo::Curve& c : loop.curves) {  // which of them is it a piece of?
        const Vec middle = c.at((c.start() + c.end()) / 2).point;
        const auto nearest = std::min_element(curves.begin(), curves.end(),
                                              [&](const geo::Curve& a, const geo::Curve& b) {
                                                return a.closest(middle).distance < b.closest(middle).distance;
                                              });
        loop.origins.push_back({{}, int(nearest - curves.begin())});
      }
      loops.push_back(std::move(loop));
    };
    add(r.outer);
    for (const geo::Ring& hole : r.holes) add(hole);
    parts.push_back(renamed(*geo::extrude(loops, {0, 0, 1}, head - foot), [&](geo::Origin o) -> geo::Origin {
      return o.role == geo::Role::side ? names[std::size_t(o.curve)] : geo::Origin{{}, 0, 0, o.role};
    }));
  }
  if (parts.empty()) throw geo::GeometryError("Nothing is left of the slab.");
  const geo::SolidPtr upright = parts.size() == 1
                                    ? parts[0]
                                    : combine(*parts[0], std::span(parts).subspan(1), geo::Combine::unite);
  if (!slopes) return upright;
  geo::Region around;
  const std::array<Vec2, 4> corners{{{box.min.x - 1, box.min.y - 1},
                                     {box.max.x + 1, box.min.y - 1},
                                     {box.max.x + 1, box.max.y + 1},
                                     {box.min.x - 1, box.max.y + 1}}};
  std::vector<geo::Skin> skins;
  for (std::size_t i = 0; i < 4; ++i) {
    const Vec2 a = corners[i], b = corners[(i + 1) % 4];
    around.outer.push_back({a, int(i)});
    skins.push_back({{id(), int(i), 0, geo::Role::side}, geo::sweptBy({a.u, a.v, 0}, {b.u, b.v, 0}, {0, 0, 1})});
  }
  const geo::SolidPtr sheet = drawOut({&around, 1}, {{{}, 0, 0, geo::Role::start}, frameAt(under, false)},
                                      {{{}, 0, 0, geo::Role::end}, frameAt(over, true)}, skins,
                                      [&](Vec2 p, std::vector<Vec>& way) {
                                        way = {{p.u, p.v, heightAt(p, under)}, {p.u, p.v, heightAt(p, over)}};
                                      });
  return combine(*upright, std::array{sheet}, geo::Combine::intersect);
}

// --- floors

ElementId Floor::create(ADocument& document, const std::vector<geo::Curve>& outline, const FloorAttributes& type,
                        ElementId levelId, double heightAboveLevel, bool isStructural) {
  const auto floor = document.add<Floor>();
  floor->typeId = type.id();
  floor->levelId = levelId;
  floor->heightAboveLevel = heightAboveLevel;
  floor->isStructural = isStructural;
  floor->phaseCreated = AllProjectPhases::getLastPhaseId(document);
  floor->setUsage(int(type.isFooting ? SlabFoundationType::SlabFoundation : SlabFoundationType::SlabOneWay));
  floor->drawOutline(outline);
  return floor->id();
}

bool Floor::getIsFooting() const {
  const auto* type = document().find<FloorAttributes>(typeId);
  return type && type->isFooting;
}
ElementId Floor::getCategoryId() const {
  return getIsFooting() ? BuiltInCategory::OST_StructuralFoundation : BuiltInCategory::OST_Floors;
}

std::optional<int> Floor::getUsage() const {
  return isStructural || getIsFooting() ? std::optional(usage) : std::nullopt;
}
void Floor::setUsage(int value) { usage = value; }

std::optional<Floor::Spot> Floor::getSpot(const Vec& from, FloorFace face) const {
  if (getThickness() <= 0) return {};
  const geo::SolidPtr solid = getSolid();
  for (int f = 0; f < solid->faces(); ++f) {
    const geo::Surface surface = solid->surface(f);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    const Vec normal = plane ? plane->frame.z() : Vec();
    if (face == FloorFace::Top ? normal.z < geo::kNear : normal.z > -geo::kNear) continue;
    const Vec at = from + Vec{0, 0, -dot(from - plane->frame.origin, normal) / normal.z};
    if (solid->where(f, *solid->project(f, at)).at != geo::Place::outside) return Spot{at, normal};
  }
  return {};
}

static double getOffset(const Floor& f) { return f.heightAboveLevel; }
static void setOffset(Floor& f, double height) { f.heightAboveLevel = height; }
void CeilingAndFloor::properties(Properties<CeilingAndFloor>& p) {
  p.add<&CeilingAndFloor::levelId, &CeilingAndFloor::setLevel>(BuiltInParameter::LEVEL_PARAM);
  p.add<&CeilingAndFloor::getVolume>(BuiltInParameter::HOST_VOLUME_COMPUTED);
  p.add<&CeilingAndFloor::getArea>(BuiltInParameter::HOST_AREA_COMPUTED);
  p.add<&CeilingAndFloor::getPerimeter>(BuiltInParameter::HOST_PERIMETER_COMPUTED);
}
void Floor::properties(Properties<Floor>& p) {
  p.add<&getOffset, &setOffset>(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM);
  p.add<&Floor::getThickness>(BuiltInParameter::FLOOR_ATTR_THICKNESS_PARAM);
  p.add<&Floor::getUsage, &Floor::setUsage>(BuiltInParameter::STRUCTURAL_FLOOR_ANALYZES_AS);
}

}  // namespace Vantrel::Engine
