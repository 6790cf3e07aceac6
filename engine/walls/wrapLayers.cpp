#include "engine/walls/wrapLayers.h"
#include "engine/solids/make.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::SolidPtr;

namespace {

struct Wraps {
  const VWall& wall;
  const WallShape shape;
  const WallType& type;
  std::vector<std::vector<SolidPtr>> byLayer{std::size_t(type.layers.size())};

  struct Stop {        // where the wall ends
    double at, way;    // along it, and which way it goes on from there
    double low, high;  // up from its foot
  };
  // From the outer side of the wall, what lies that deep.
  Vec2 plan(double along, double depth) const {
    return shape.plan(along, wall.flipped ? shape.right() + depth : shape.left - depth);
  }
  SolidPtr box(const Stop& stop, double from, double to, double depth, double end) const {
    std::vector<geo::Vec> corners;
    for (const auto& [along, deep] : {std::pair(from, depth), {to, depth}, {to, end}, {from, end}}) {
      const Vec2 p = plan(stop.at + stop.way * along, deep);
      corners.push_back({p.u, p.v, shape.from.z + stop.low});
    }
    const SolidPtr solid = geo::extrude(std::array{geo::CurveLoop::polygon(corners)}, {0, 0, 1}, stop.high - stop.low);
    return geo::toolOf(wall.id(), *solid, false);
  }

  // The layers between the core and one side, from outside inwards; they reach across the wall as far as that.
  void add(const Stop& stop, bool outer, double across) {
    const int count = outer ? type.core.outerShells : type.core.innerShells, last = type.layers.size() - 1;
    double along = 0, depth = outer ? 0 : type.getWidth();
    for (int i = 0; i < count; ++i) {
      const int number = outer ? i : last - i;
      const Layer& layer = type.layers[number];
      if (layer.wraps && layer.width > 0) {
        byLayer[std::size_t(number)].push_back(box(stop, along, along + layer.width, depth, across));
        along += layer.width;
      }
      depth += outer ? layer.width : -layer.width;
    }
  }
  void addBoth(const Stop& stop, bool outer, bool inner) {
    const double width = type.getWidth(), middle = width / 2;
    if (outer) add(stop, true, inner ? middle : width);
    if (inner) add(stop, false, outer ? middle : 0);
  }

  SolidPtr wrapped(std::size_t number, const SolidPtr& layer) const {
    if (!layer) return layer;
    std::vector<SolidPtr> others;
    for (std::size_t i = 0; i < byLayer.size(); ++i)
      if (i != number) others.insert(others.end(), byLayer[i].begin(), byLayer[i].end());
    std::vector<SolidPtr> parts{others.empty() ? layer : combine(*layer, others, geo::Combine::subtract)};
    const SolidPtr whole = wall.getSolid();
    for (const SolidPtr& own : byLayer[number])
      parts.push_back(combine(*whole, std::array{own}, geo::Combine::intersect));
    std::erase_if(parts, [](const SolidPtr& s) { return s->faces() == 0; });
    return unite(parts);
  }
};

}  // namespace

std::vector<SolidPtr> wrapLayers(const VWall& wall, std::vector<SolidPtr> layers) {
  const WallType& type = wall.document().at<WallType>(wall.typeId);
  const EndCapCondition cap = type.core.endCap;
  const bool capsOuter = cap == EndCapCondition::Exterior, capsInner = cap == EndCapCondition::Interior;
  const OpeningWrappingCondition around = type.core.wrapping;
  const auto shape = wall.document().overview<WallJoints>().getShape(wall);
  const bool isPlain = shape && !shape->bend.radius && type.section.regions.isEmpty();
  if (!isPlain || (!capsOuter && !capsInner && around == OpeningWrappingCondition::None)) return layers;
  Wraps wraps{wall, *shape, type};
  for (const int end : {0, 1}) {
    const Joint joint = wall.getJoint(end);
    if (joint.ends.empty() && joint.passing.empty())
      wraps.addBoth({end ? shape->length() : 0, end ? -1.0 : 1.0, -1, shape->height + 1}, capsOuter, capsInner);
  }
  const bool isBoth = around == OpeningWrappingCondition::ExteriorAndInterior;
  for (const HostOpening& o : shape->openings)
    if (const auto hole = uprightHoleOf(o); hole && around != OpeningWrappingCondition::None)
      for (const auto& [at, way] : {std::pair(hole->from, -1.0), {hole->to, 1.0}})
        wraps.addBoth({at, way, hole->low, hole->high}, isBoth || around == OpeningWrappingCondition::Exterior,
                      isBoth || around == OpeningWrappingCondition::Interior);
  std::vector<SolidPtr> all;
  try {
    for (std::size_t i = 0; i < layers.size(); ++i) all.push_back(wraps.wrapped(i, layers[i]));
  } catch (const geo::GeometryError&) { return layers; }  // there is no room for them
  return all;
}

}  // namespace Vantrel::Engine
