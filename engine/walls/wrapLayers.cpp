/*
 * Builds a wall's layers as separate solids where outer or inner ones turn around its free ends
 * and into its openings. wrapLayers sorts out walls without turns and hands shape and type to
 * Wraps. There add works out which layers turn at ends and at holes, makes the turned pieces, then
 * cuts the wall across its depth into sheets. Each sheet is pulled back from free ends and holes
 * by the thickness of the turns that cross its depth, which makes room for them. If the geometry
 * fails, the result is empty, not partial.
 */
#include "engine/walls/wrapLayers.h"
#include <set>
#include "engine/solids/make.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

namespace {

// Depths count from the outer side of the wall. Across all layers, it is cut into sheets of which each ends in one
// line.
class Wraps {
  struct Turn {  // of a layer that turns
    int layer;
    double depth, thickness;
    double before;  // what turns outside of it
  };
  struct Side {
    std::vector<Turn> turns{};
    double across = 0;  // how deep they reach
  };
  const VWall& wall_;
  const WallShape shape_;
  const Arr<Layer>& layers_;
  const Core& core_;
  const double width_;

  // Shells are walked from their own face inwards, so before grows with each layer that turns. In
  // a wall of 200, outer shells of 10 and 20 that both wrap get depths 0 and 10, and before 0 and
  // 10. Alone they reach depth 200; otherwise they stop at 100, where those from the other face
  // end too.
  Side sideOf(bool outer, bool alone) const {
    Side side{{}, !alone ? width_ / 2 : outer ? width_ : 0};
    double depth = outer ? 0 : width_, before = 0;
    for (int i = 0; i < (outer ? core_.outerShells : core_.innerShells); ++i) {
      const int number = outer ? i : layers_.size() - 1 - i;
      const Layer& layer = layers_[number];
      if (layer.wraps && layer.width > 0) {
        side.turns.push_back({number, depth, layer.width, before});
        before += layer.width;
      }
      depth += outer ? layer.width : -layer.width;
    }
    return side;
  }
  struct Sides {
    std::vector<Side> all{};
    // How much of a sheet the layers that turn there take away.
    double takenFrom(int layer, double middle) const {
      // A turn crosses the depths between its layer's own face and across, so a negative product
      // means that middle lies among them. The layer itself is left out: its sheet runs on to the
      // corner, and its turned piece starts at its inner face.
      double taken = 0;
      for (const Side& s : all)
        for (const Turn& t : s.turns)
          if (t.layer != layer && (middle - t.depth) * (middle - s.across) < 0) taken += t.thickness;
      return taken;
    }
  };
  Sides sidesFor(bool outer, bool inner) const {
    Sides sides;
    if (outer) sides.all.push_back(sideOf(true, !inner));
    if (inner) sides.all.push_back(sideOf(false, !outer));
    return sides;
  }

  Vec2 plan(double along, double depth) const {
    return shape_.plan(along, wall_.flipped ? shape_.right() + depth : shape_.left - depth);
  }
  // What turns at a place from where the wall goes on, forwards or backwards, between two heights.
  void addTurns(const Sides& sides, double at, double way, double low, double high) {
    low = std::max(low, 0.0), high = std::min(high, shape_.height);
    if (high - low < geo::kShortCurve) return;
    for (const Side& s : sides.all)
      for (const Turn& t : s.turns) {
        // From the inner side depths fall: a layer of 15 at depth 200 that reaches to 0 has deeper
        // -1 and its inner face at 185, so its piece covers 185 to 0.
        const double deeper = s.across > t.depth ? 1 : -1, inner = t.depth + deeper * t.thickness;
        if ((s.across - inner) * deeper < geo::kShortCurve) continue;
        std::vector<geo::Vec> corners;
        const double from = at + way * t.before, to = from + way * t.thickness;
        for (const auto& [along, depth] : {std::pair(from, inner), {to, inner}, {to, s.across}, {from, s.across}}) {
          const Vec2 p = plan(along, depth);
          corners.push_back({p.u, p.v, shape_.from.z + low});
        }
        pieces.push_back({t.layer, geo::extrude(std::array{geo::CurveLoop::polygon(corners)}, {0, 0, 1}, high - low)});
      }
  }

  // Shorter by so much at one end.
  static void shorten(WallShape& w, int end, double by) {
    if (by == 0) return;
    const Vec2 way = w.line().way(0) * (end ? -by : by);
    geo::Vec& corner = end ? w.to : w.from;
    corner = corner + geo::Vec{way.u, way.v, 0};
    // Positions along the wall count from its start. Moving either end brings the far end's cut
    // nearer to the start by the same amount, but openings shift only when the start itself moves.
    const auto move = [&](std::array<EndCut, 2>& ends) {
      for (Vec2& p : ends[1].line) p.v -= by;
    };
    move(w.ends);
    for (WallCourse& c : w.courses) move(c.ends);
    if (end == 0)
      for (HostOpening& o : w.openings)
        for (Vec2& p : o.boundary) p.u -= by;
  }

public:
  std::vector<LayerPiece> pieces{};
  Wraps(const VWall& wall, WallShape shape, const WallType& type)
      : wall_(wall),
        shape_(std::move(shape)),
        layers_(type.layers),
        core_(type.core),
        width_(type.getWidth()) {}

  void add(std::array<bool, 2> isFree) {
    const bool capsOuter = core_.endCap == EndCapCondition::Exterior,
               capsInner = core_.endCap == EndCapCondition::Interior;
    const bool turnsBoth = core_.wrapping == OpeningWrappingCondition::ExteriorAndInterior;
    const Sides atEnds = sidesFor(capsOuter, capsInner),
                atHoles = sidesFor(turnsBoth || core_.wrapping == OpeningWrappingCondition::Exterior,
                                   turnsBoth || core_.wrapping == OpeningWrappingCondition::Interior);
    for (const int end : {0, 1})
      if (isFree[std::size_t(end)]) addTurns(atEnds, end ? shape_.length() : 0, end ? -1 : 1, 0, shape_.height);
    for (const HostOpening& o : shape_.openings)
      if (const auto hole = uprightHoleOf(o)) {
        addTurns(atHoles, hole->from, -1, hole->low, hole->high);
        addTurns(atHoles, hole->to, 1, hole->low, hole->high);
      }

    // takenFrom judges a sheet by its middle, so no sheet may lie on both sides of a depth where
    // turns end. With turns from both faces of a wall of 200, a core from 30 to 170 becomes two
    // sheets, 30 to 100 and 100 to 170.
    std::set<double> borders;
    for (const Sides* sides : {&atEnds, &atHoles})
      for (const Side& s : sides->all) borders.insert(s.across);
    double depth = 0;
    for (int i = 0; i < layers_.size(); ++i) {
      const double end = depth + layers_[i].width;
      while (end - depth > geo::kEqual) {
        // The border must lie beyond depth: one just reached would give a sheet without thickness,
        // and the loop would not advance.
        const auto next = borders.upper_bound(depth + geo::kEqual);
        const double to = next == borders.end() ? end : std::min(end, *next);
        addSheet(i, depth, to, isFree, atEnds, atHoles);
        depth = to;
      }
      depth = end;
    }
  }

private:
  void addSheet(int layer, double from, double to, std::array<bool, 2> isFree, const Sides& atEnds,
                const Sides& atHoles) {
    const double middle = (from + to) / 2, atEnd = atEnds.takenFrom(layer, middle),
                 atHole = atHoles.takenFrom(layer, middle);
    WallShape sheet = shape_;
    // The sheet is the middle one of three layers; the others only hold it at its depth, and
    // wallSolid is asked for number 2 alone.
    sheet.layers = {{1, from}, {2, to - from}, {3, width_ - to}};
    if (wall_.flipped) std::reverse(sheet.layers.begin(), sheet.layers.end());
    std::erase_if(sheet.layers, [](const WallLayer& l) { return l.thickness <= geo::kEqual; });
    // Holes grow by what the turns fill: with 30 taken, one from 1000 to 1900 becomes 970 to 1930
    // in this sheet.
    for (HostOpening& o : sheet.openings)
      if (const auto hole = uprightHoleOf(o))
        for (Vec2& p : o.boundary) p.u += p.u == hole->from ? -atHole : atHole;
    for (const int end : {0, 1})
      if (isFree[std::size_t(end)]) shorten(sheet, end, atEnd);
    if (const geo::SolidPtr solid = wallSolid(sheet, 2); solid && solid->faces() > 0) pieces.push_back({layer, solid});
  }
};

}  // namespace

std::vector<LayerPiece> wrapLayers(const VWall& wall, const Standpoint& when) {
  const WallType& type = wall.document().at<WallType>(wall.typeId);
  const bool caps = type.core.endCap == EndCapCondition::Exterior || type.core.endCap == EndCapCondition::Interior;
  if (!caps && type.core.wrapping == OpeningWrappingCondition::None) return {};
  const auto shape = wall.document().overview<WallJoints>().getShape(wall, when);
  if (!shape || shape->bend.radius || !shape->profile.empty() || !type.section.regions.isEmpty()) return {};
  const auto isFree = [&](int end) {
    const Joint joint = wall.getJoint(end);
    return caps && joint.ends.empty() && joint.passing.empty();
  };
  Wraps wraps(wall, *shape, type);
  try {
    wraps.add({isFree(0), isFree(1)});
  } catch (const geo::GeometryError&) { return {}; }  // there is no room for them
  return std::move(wraps.pieces);
}

}  // namespace Vantrel::Engine
