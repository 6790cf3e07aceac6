// Lays the bars of areas and paths, and counts those that are equal.
#include <map>
#include "engine/document/FailureMessage.h"
#include "engine/reinforcement/BarField.h"
#include "engine/reinforcement/Region.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Vec, geo::Vec2;

// An area that has this many bars stops laying and is marked as having too many; a path leaves out
// the further ones.
constexpr int kMostLaid = 100'000;

namespace {
// Gathers equal bars into rows while they are laid. The map holds indices into the rows of the
// result, so that must outlive the tally, and nobody else may add or remove rows meanwhile.
class Tally {
  LaidBars& all_;
  std::map<std::array<std::int64_t, 6>, std::size_t> rows_;
public:
  explicit Tally(LaidBars& all) : all_(all) {}
  void add(LaidBar bar, const RebarBarType& type, const std::array<BarEnd, 2>& ends) {
    const double length = lengthOf(bar.pieces);
    const auto numberOf = [](ElementId id) { return std::int64_t(id.get_IntegerValue()); };
    const bool inSameDirection = ends[0].isTurnedOut == ends[1].isTurnedOut;
    // Lengths are compared in whole steps of 1e-5: 2.000001 and 2.000004 both become 200000 and
    // share a row, 2.000006 becomes 200001 and gets its own. The size handed over is the index the
    // new row will have; for a known key it is ignored.
    const auto [row, isNew] = rows_.try_emplace(
        {bar.layer, numberOf(type.id()), numberOf(ends[0].hookTypeId), numberOf(ends[1].hookTypeId), inSameDirection,
         std::llround(length * 1e5)},
        all_.rows.size());
    // The row keeps the length of its first bar. It starts with a count of 0, as the line below
    // counts new and known rows alike.
    if (isNew)
      all_.rows.push_back({bar.layer, type.id(), {ends[0].hookTypeId, ends[1].hookTypeId}, inSameDirection, length, 0});
    ++all_.rows[row->second].count;
    bar.row = int(row->second);
    all_.bars.push_back(std::move(bar));
  }
};
}  // namespace

// --- areas

// The hook of the sketch's line at which a bar ends, where that says so itself; else that of the layer.
static BarEnd endAt(const std::vector<const ReinforcementCurve*>& own, Vec at, double near, int layer,
                    const BarEnd& usual) {
  // The limit shrinks to the distance of the best line so far, so the nearest wins, and of two
  // equally near the later one.
  const ReinforcementCurve* nearest = nullptr;
  for (const ReinforcementCurve* c : own)
    if (const double away = c->curve->closest(at).distance; away <= near) near = away, nearest = c;
  return nearest ? nearest->getEnd(layer) : usual;
}

// Goes through both sides and on each through two layers, the second square to the first. Every
// layer becomes parallel lines over the ground, which the field cuts into the bars that fit;
// without ground or area the result is empty.
LaidBars AreaReinforcement::lay() const {
  LaidBars laid;
  const std::optional<Ground> ground = getGround();
  if (!ground || ground->area.empty()) return laid;
  std::vector<const ReinforcementCurve*> own;
  for (const CurveElem* c : Sketch::of(*this).getCurves())
    if (const auto* curve = cast<ReinforcementCurve>(c); curve && curve->overrides) own.push_back(curve);
  const double widest = *std::max_element(ground->covers.begin(), ground->covers.end());
  const Vec out = ground->plane.z(), way = geo::toVec(direction);
  const Vec2 along{dot(way, ground->plane.x), dot(way, ground->plane.y)};
  Tally tally(laid);
  for (int side = 0; side < 2; ++side) {
    // Grows by the diameter of each layer laid, so that the second one lies behind the first and
    // does not cut through it.
    double depth = ground->depths[std::size_t(side)] + (side ? oppositeOffset : offset);
    for (int across = 0; across < 2; ++across) {
      // 0 and 1 are the layers at the face itself, 2 and 3 those at the opposite side; the odd
      // ones run across.
      const int number = 2 * side + across;
      const RegionLayer layer = getLayer(number);
      const auto* type = document().find<RebarBarType>(layer.barTypeId);
      // Left before depth grows: a layer that is off takes no room, and the next one lies where it
      // would have been.
      if (!layer.isOn || !type) continue;
      // Depth of the bar's axis below the face, for both sides. With a thickness of 0.2, a depth
      // of 0.03 and a diameter of 0.01 that is 0.035 at the face and 0.2 - 0.03 - 0.005 = 0.165 at
      // the opposite side.
      const double d = type->barDiameter, below = side ? ground->thickness - depth - d / 2 : depth + d / 2;
      depth += d;
      const BarField field(ground->area, across ? Vec2{-along.v, along.u} : along,
                           [&](int label) { return ground->covers[std::size_t(label)]; });
      const auto [low, high] = field.getReach(d);
      // No room for even one line. A reach negative by less than kNear still passes and counts as
      // 0 below, which leaves a single place.
      if (high < low - geo::kNear) continue;
      BarLayout layout;
      layout.rule = rule;
      layout.number = layer.number;
      layout.spacing = layer.spacing;
      layout.length = std::max(0.0, high - low);
      const BarLayout::Row row = layout.lay(d);
      laid.isTooMany |= row.isTooMany();
      // Drops this layer alone; the others are still laid, though the result stays marked.
      if (row.isTooMany()) continue;
      const BarField::Lines lines{low, row.step, int(row.positions)};
      for (const BarField::Bar& bar : field.lay(lines, d)) {
        if (laid.bars.size() >= kMostLaid) {
          laid.isTooMany = true;
          return laid;
        }
        const double line = low + bar.line * row.step;
        const Vec from = ground->plane.at(field.at(bar.from, line)), to = ground->plane.at(field.at(bar.to, line));
        // Bar ends stay back from the edge by its cover, so the search for a sketch line with
        // hooks of its own has to reach across the widest cover and a diameter more.
        const double near = widest + d;
        const std::array ends{endAt(own, from, near, number, layer.end), endAt(own, to, near, number, layer.end)};
        // The points lie on the face until they are moved down by below. The last direction points
        // from the bar's own side into the slab, hence the change of sign.
        tally.add(makeBar(number, *type, from - out * below, to - out * below, side ? out : -out, ends), *type, ends);
      }
    }
  }
  return laid;
}

void AreaReinforcement::requireSketch() const { Sketch::of(*this).getPlan(); }

void AreaReinforcement::setLayer(int number, const RegionLayer& layer) {
  // The first call makes room for all layers at once, so they can be set in any order; number must
  // be below kLayers.
  if (layers.size() <= number) layers.resize(kLayers);
  layers[number] = layer;
}
void ReinforcementCurve::setEnd(int layer, const BarEnd& end) {
  if (ends.size() <= layer) ends.resize(AreaReinforcement::kLayers);
  ends[layer] = end;
}

// --- paths

// Bars square to the path, as far as they find room.
LaidBars PathReinforcement::lay() const {
  LaidBars laid;
  const std::optional<Ground> ground = getGround();
  if (!ground || ground->area.empty()) return laid;
  const Vec out = ground->plane.z();
  const auto* main = document().find<RebarBarType>(primary.typeId);
  if (!main) return laid;
  Tally tally(laid);
  // Runs on over all curves and chains, so that the two kinds keep alternating past a corner.
  int number = 0;
  for (const geo::CurveLoop& chain : Sketch::of(*this).getRows())
    for (const Curve& curve : chain.curves) {
      // The primary bar sets the spacing for both kinds. Its cover and half its diameter are kept
      // free at either end: a curve of 3 with a depth of 0.03 and a diameter of 0.02 leaves 3 - 2
      // * 0.04 = 2.92.
      const double d = main->barDiameter, cover = ground->depths[0] + d / 2, length = curve.length() - 2 * cover;
      if (length < 0) continue;
      BarLayout layout;
      layout.rule = RebarLayoutRule::MaximumSpacing;
      layout.spacing = spacing;
      layout.length = length;
      const BarLayout::Row row = layout.lay(d);
      laid.isTooMany |= row.isTooMany();
      layout.eachBar(d, [&](double at) {
        const bool isOther = alternates && number++ % 2 == 1;
        const PathBar& bar = isOther ? alternating : primary;
        const auto* type = document().find<RebarBarType>(bar.typeId);
        // Leaves out this one bar. It has been counted already, so its neighbours keep their kind.
        if (!type || laid.bars.size() >= kMostLaid) return;
        const geo::Curve::Jet jet = curve.at(curve.parameterAt(cover + at));
        // Square to the path within the plane. On a curved path it differs from bar to bar, which
        // is why a field is made for each.
        const Vec way = cross(out, unit(jet.d1)) * (isFlipped ? -1 : 1);
        const Vec2 along{dot(way, ground->plane.x), dot(way, ground->plane.y)};
        const BarField field(ground->area, along, [&](int label) { return ground->covers[std::size_t(label)]; });
        const Vec2 foot = ground->plane.in(jet.point);
        // Both are measured along the bar's own direction, from where the path crosses it; the
        // offset of the other bars shifts them lengthwise.
        const double from = dot(foot, along) + (isOther ? alternatingOffset : 0), to = from + bar.length;
        const double depth = ground->depths[isOpposite] + offset + type->barDiameter / 2;
        const double below = isOpposite ? ground->thickness - depth : depth;
        const double line = cross(along, foot);
        // One line through the foot, hence a step of 0 and a count of 1.
        for (const BarField::Bar& free : field.lay({line, 0, 1}, type->barDiameter)) {
          // The bar as wanted, cut to the free stretch: wanted 0 to 2 and free 0.05 to 1.5 gives
          // 0.05 to 1.5. Stretches that leave too little are passed over for the next.
          const double a = std::max(from, free.from), b = std::min(to, free.to);
          if (b - a < geo::kShortCurve) continue;
          const std::array ends{bar.start, bar.end};
          tally.add(makeBar(isOther, *type, ground->plane.at(field.at(a, line)) - out * below,
                            ground->plane.at(field.at(b, line)) - out * below, isOpposite ? out : -out, ends),
                    *type, ends);
          break;  // what lies behind a hole is another bar's
        }
      });
    }
  return laid;
}

// Taken at the middle of the first curve, by the same rule as the bars in lay(). Zero without a
// curve or a plane.
Vec PathReinforcement::getWay() const {
  const std::vector<const CurveElem*> curves = Sketch::of(*this).getCurves();
  const std::optional<Frame> plane = getPlane();
  if (curves.empty() || !plane) return {};
  const Curve& first = *curves[0]->curve;
  return cross(plane->z(), unit(first.at((first.start() + first.end()) / 2).d1)) * (isFlipped ? -1 : 1);
}

void PathReinforcement::requireSketch() const {
  const std::vector<geo::CurveLoop> rows = Sketch::of(*this).getRows();
  if (rows.size() > 1) throw ElementFailure(BuiltInFailures::SketchFailures::PathReinforcementManyLoops);
  if (!rows[0].isOpen()) throw ElementFailure(BuiltInFailures::SketchFailures::PathReinforcementClosedLoop);
}

// --- new ones

template<class R, class C> static Edit<R> addRegion(ADocument& document, const Element& host,
                                                    const geo::Reference& face, const std::vector<Curve>& curves,
                                                    ElementId typeId) {
  const Edit<R> made = document.add<R>();
  made->hostId = host.id();
  // Of the name just the face is kept; its other two parts stay empty.
  made->face = {face.path, geo::Name{face.name->face, {}, {}}};
  made->typeId = typeId;
  const geo::Feature there = host.getFeature(face);
  // Taken without a check: the caller must bring a face whose feature is a frame.
  const Frame lies = *there.as<Frame>();
  const auto& plane = document.at<SketchPlane>(SketchPlane::create(document, lies));
  document.edit(plane)->isForOne = true;  // the region follows its host by itself
  const auto& sketch = document.at<Sketch>(Sketch::create(*made, plane));
  for (const Curve& c : curves)  // whatever the height at which they were given
    sketch.template draw<C>(c.transformed(geo::Trf::move(lies.z() * -lies.height(c.at(c.start()).point))));
  return made;
}

static ElementId firstBarType(const ADocument& document) {
  const auto* type = document.only<RebarBarType>();
  return type ? type->id() : ElementId();
}

ElementId AreaReinforcement::create(ADocument& document, const Element& host, const std::vector<Curve>& curves,
                                    const Vec& direction) {
  // Looked up before anything is added, so a host without a fitting face leaves the document as it
  // was and gives an empty id.
  const std::optional<geo::Reference> face = findFace(host);
  if (!face) return {};
  const Edit<AreaReinforcement> made = addRegion<AreaReinforcement, ReinforcementCurve>(
      document, host, *face, curves, firstOrNew<AreaReinforcementType>(document, "Area reinforcement"));
  const Vec out = document.at<SketchPlane>(Sketch::of(*made).planeId).getPlane()->z();
  // Takes away what points out of the plane: (1, 0, 1) over a plane facing (0, 0, 1) becomes (1,
  // 0, 0).
  const Vec along = direction - out * dot(direction, out);
  // Nothing is left of a direction that stands square on the face, and it could not be made a
  // unit. Written with a negation so that NaN is refused as well.
  if (!(length(along) > 1e-6)) throw ArgumentException("", "");
  made->direction = geo::toXYZ(unit(along));
  for (int i = 0; i < kLayers; ++i) {
    RegionLayer layer;
    // A new area starts with the two layers at its face on and those at the opposite side off.
    layer.isOn = i < 2;
    layer.barTypeId = firstBarType(document);
    made->setLayer(i, layer);
  }
  return made->id();
}

ElementId PathReinforcement::create(ADocument& document, const Element& host, const std::vector<Curve>& curves,
                                    bool flip) {
  const std::optional<geo::Reference> face = findFace(host);
  if (!face) return {};
  const Edit<PathReinforcement> made = addRegion<PathReinforcement, PathCurve>(
      document, host, *face, curves, firstOrNew<PathReinforcementType>(document, "Path reinforcement"));
  made->isFlipped = flip;
  PathBar bar;
  bar.typeId = firstBarType(document);
  // Both kinds start out equal, so switching alternates on changes nothing until one of them is
  // edited.
  made->primary = made->alternating = bar;
  return made->id();
}

}  // namespace Vantrel::Engine
