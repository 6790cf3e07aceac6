// The results of a view as colours on surfaces, marks, fences or arrows.
#include <set>
#include "engine/drawing/Notes.h"
#include "engine/results/ResultLook.h"
#include "engine/results/ResultPlaces.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

namespace {

enum class Labels { All, None, Flagged };  // in the order that the enumerations of all kinds have
// The cast goes by position, so an enumeration whose members stand in another order would silently
// choose the wrong labels.
template<class E> Labels labelsOf(E chosen) { return Labels(int(chosen)); }

Vec2 leftOf(Vec2 way) { return {-way.v, way.u}; }

// One result on one primitive.
class ResultDrawer {
  Notes& notes_;
  const SpatialFieldManager& manager_;
  const int primitive_;
  const ResultLook& result_;
  // Members are initialized in the order they are declared: style_ reads result_, points_ reads
  // samples_ and ground_, and intoBox_ reads notes_, so each must stay below those it reads.
  const AnalysisDisplayStyle& style_ = result_.style;
  const ResultGround ground_;
  const Samples& samples_;
  const std::vector<ResultPoint> points_ = ResultPlaces::pointsOf(samples_, ground_);
  const ElementId category_ = BuiltInCategory::OST_AnalysisResults;

  double valueOf(std::size_t i) const { return samples_.valueOf(i, manager_.currentMeasurement); }
  std::uint32_t colorOf(std::size_t i) const { return result_.colors->at(valueOf(i)); }
  bool isWanted(Labels labels, std::size_t i) const {
    return labels == Labels::All || (labels == Labels::Flagged && samples_.isFlagged(i, manager_.currentMeasurement));
  }

  // Whether the view reaches a point.
  const std::optional<geo::Trf> intoBox_ = notes_.look.within ? notes_.look.within->trf.inverse() : std::nullopt;
  // The tests go from the eye to the depth, the box and the edges of the view. A point level with
  // the eye or above it is out; depth and box grant kSag, so that a point exactly on their border
  // isn't lost to rounding.
  bool isReached(const Vec& at) const {
    const Look& look = notes_.look;
    if (look.eye && look.plane.height(at) >= *look.eye) return false;
    const Vec seen = look.see(at);
    if (look.cuts && (seen.z > geo::kSag || seen.z < -look.depth - geo::kSag)) return false;
    if (intoBox_ && !geo::Outline{look.within->min, look.within->max}.grown(geo::kSag).contains(intoBox_->point(at)))
      return false;
    return seen.x >= look.min.u && seen.x <= look.max.u && seen.y >= look.min.v && seen.y <= look.max.v;
  }
  bool isSeen(std::size_t i) const {  // nor does its surface look away
    const Look& look = notes_.look;
    // A surface seen edge-on still counts, as the limit lies a little below zero: -0.005 passes,
    // -0.5 does not. A mirrored view turns the sign. Views with an eye, curves and free points
    // skip this test.
    const double towards = dot(points_[i].out, look.plane.z()) * (look.mirrored ? -1 : 1);
    return (!ground_.face || look.eye || towards > -0.01) && isReached(points_[i].at);
  }

  void write(std::size_t i, Vec2 at, double rounding, ElementId textTypeId) const {
    const Script script = scriptOfResult(notes_, manager_.document(), textTypeId);
    notes_.write(script, at + Vec2{0.8, 0.6} * kMillimetre,
                 textOfResult(valueOf(i) * result_.units.multiplier(), rounding), 0);
  }
  void fill(std::uint32_t color, const std::vector<Vec2>& corners) const {
    geo::Region region;
    for (const Vec2 p : corners) region.outer.push_back({p});
    if (area(region.outer) < 0) std::reverse(region.outer.begin(), region.outer.end());
    notes_.paper.area({.color = color, .category = category_}, {&region, 1});
  }

  // --- colours

  void colorCurve() const {
    if (points_.empty()) return;
    std::vector<std::size_t> order = alongCurve();
    const geo::Curve& curve = *ground_.curve;
    const double whole = curve.length();
    // Half a millimetre of paper for each piece: a curve that measures 30.2 mm on paper gets 60.
    // Beyond 1 m the number stays at 2000 and the pieces grow longer.
    const int pieces = std::clamp(int(whole / notes_.look.scale / (0.5 * kMillimetre)), 1, 2000);
    // Mixes the values of the two neighbours by distance: points at 2 and 6 with values 10 and 30
    // give 15 at 3. Before the first point and after the last one, the value of that point holds.
    // lower_bound needs the order that alongCurve gives.
    const auto valueAt = [&](double along) {
      const auto next = std::ranges::lower_bound(order, along, {}, [&](std::size_t i) { return points_[i].on.u; });
      if (next == order.begin()) return valueOf(*next);
      const std::size_t before = next[-1];
      if (next == order.end()) return valueOf(before);
      const double step = points_[*next].on.u - points_[before].on.u;
      const double share = step > 0 ? (along - points_[before].on.u) / step : 0;
      return valueOf(before) + (valueOf(*next) - valueOf(before)) * share;
    };
    for (int i = 0; i < pieces; ++i) {
      const Vec a = curve.at(curve.parameterAt(whole * i / pieces)).point,
                b = curve.at(curve.parameterAt(whole * (i + 1) / pieces)).point;
      if (isReached((a + b) * 0.5))
        notes_.paper.line({1.2 * kMillimetre, result_.colors->at(valueAt(whole * (i + 0.5) / pieces)), {}, category_},
                          {notes_.at(a), notes_.at(b)});
    }
  }
  void color() const {
    if (ground_.curve) return colorCurve();
    if (!ground_.face) return mark(1.5 * kMillimetre, analysis::AnalysisDisplayStyleMarkerType::Square);
    const auto spread = manager_.document().overview<ResultPlaces>().spreadOf(manager_, primitive_, result_.number,
                                                                              ground_);
    const auto colored = std::make_shared<ColoredMesh>();
    colored->mesh = spread->mesh;
    colored->values = spread->values(samples_, manager_.currentMeasurement);
    colored->scale = result_.colors;
    if (const auto& grid = style_.coloredSurfaceSettings; grid.showGridLines) {
      colored->pen = {widthOfPen(grid.gridLineWeight), grid.gridColor, {}, category_};
      addGrid(colored->lines);
    }
    notes_.colored.push_back(colored);
  }
  // The lines of its grid. Where nobody has named any, those on which the points lie, if they lie on a grid.
  void addGrid(std::vector<std::array<Vec, 2>>& lines) const {
    const FieldDomainPoints& where = samples_.where();
    std::vector<double> us, vs;
    for (const double u : where.uLines) us.push_back(ground_.face->flat({u, 0}).u);
    for (const double v : where.vLines) vs.push_back(ground_.face->flat({0, v}).v);
    if (us.empty() && vs.empty()) {
      const auto places = [&](double Vec2::*axis) {
        std::vector<double> all;
        for (const ResultPoint& p : points_) all.push_back(p.on.*axis);
        std::ranges::sort(all);
        // unique compares with the last value it kept, so places closer than kSag to that one fall
        // together; this needs the sort before.
        all.erase(std::unique(all.begin(), all.end(), [](double a, double b) { return b - a < geo::kSag; }), all.end());
        return all;
      };
      us = places(&Vec2::u), vs = places(&Vec2::v);
      // Three columns and four rows need 12 points. With 11 the points don't fill the grid, and no
      // lines are drawn.
      if (us.size() * vs.size() != points_.size()) return;
    }
    Vec2 low{1e300, 1e300}, high{-1e300, -1e300};
    for (const ResultFace::Side& side : ground_.face->sides())
      for (const Vec2 p : {side.from, side.to}) {
        low = {std::min(low.u, p.u), std::min(low.v, p.v)};
        high = {std::max(high.u, p.u), std::max(high.v, p.v)};
      }
    const auto draw = [&](Vec2 from, Vec2 to) {  // as far as the face reaches, in pieces that follow a round one
      constexpr int steps = 256, most = 8;
      const auto at = [&](double i) { return from + (to - from) * (i / steps); };
      // Each step is tested at its middle, and up to 8 covered steps make one piece, so a line
      // that is covered throughout gives 32. If steps 10 to 20 lie over a hole, the pieces run 0
      // to 8, 8 to 10 and then on from 21. Taking at least first + 1 gets the loop past a step
      // that isn't covered.
      for (int first = 0, next = 0; first < steps; first = std::max(next, first + 1)) {
        for (next = first; next < steps && next - first < most && ground_.face->covers(at(next + 0.5));) ++next;
        if (next > first) lines.push_back({ground_.face->at(at(first)), ground_.face->at(at(next))});
      }
    };
    for (const double u : us) draw({u, low.v}, {u, high.v});
    for (const double v : vs) draw({low.u, v}, {high.u, v});
  }

  // --- marks

  void mark(double size, analysis::AnalysisDisplayStyleMarkerType type) const {
    using enum analysis::AnalysisDisplayStyleMarkerType;
    const int corners = type == Circle ? 24 : type == Square ? 4 : 3;
    // For a square, size is the side: its corners lie farther out by the root of 2 and begin at 45
    // degrees, so that it stands upright. For circles and triangles it is the diameter of the
    // circle through the corners; a triangle points up.
    const double radius = size / 2 * (type == Square ? std::sqrt(2) : 1),
                 first = type == Square ? geo::kPi / 4 : geo::kPi / 2;
    for (std::size_t i = 0; i < points_.size(); ++i) {
      if (!isSeen(i)) continue;
      std::vector<Vec2> around;
      for (int k = 0; k < corners; ++k) {
        const double angle = first + 2 * geo::kPi * k / corners;
        around.push_back(notes_.at(points_[i].at) + Vec2{std::cos(angle), std::sin(angle)} * radius);
      }
      fill(colorOf(i), around);
    }
  }
  void mark() const {
    const auto& s = style_.markersAndTextSettings;
    mark(s.markerSize * kMillimetre, s.markerType);
    for (std::size_t i = 0; i < points_.size(); ++i)
      if (s.showText && isWanted(labelsOf(s.textLabelType), i) && isSeen(i))
        write(i, notes_.at(points_[i].at) + Vec2{s.markerSize / 2, 0} * kMillimetre, s.rounding, s.textTypeId);
  }

  // --- fences

  std::vector<std::size_t> alongCurve() const {
    std::vector<std::size_t> order(points_.size());
    for (std::size_t i = 0; i < order.size(); ++i) order[i] = i;
    std::ranges::stable_sort(order, {}, [&](std::size_t i) { return points_[i].on.u; });
    return order;
  }
  // Those between which a fence runs: along a curve, or along each row of a face. Points that stand free have a post
  // each.
  std::vector<std::vector<std::size_t>> rows() const {
    const std::vector<std::size_t> order = alongCurve();
    if (ground_.curve) return {order};
    // A row is made of the points whose v rounds to the same multiple of kSag; in it they keep
    // their order by u. Free points use their own index as the key, so each has a row to itself.
    std::map<long long, std::vector<std::size_t>> rows;
    for (const std::size_t i : order)
      rows[ground_.face ? std::llround(points_[i].on.v / geo::kSag) : (long long)(i)].push_back(i);
    std::vector<std::vector<std::size_t>> all;
    for (auto& [at, row] : rows) all.push_back(std::move(row));
    return all;
  }
  // On paper, of unit length: away from the surface, or up. Where one looks along that, aside of the way to the next.
  Vec2 riseAt(std::size_t i, Vec2 way) const {
    const Vec& at = points_[i].at;
    // If out has unit length, this is one unit on paper when seen from the side, so seen tells how
    // much of it the view shows, from 0 to 1. Above 0.2 it gives the direction.
    const Vec2 out = notes_.at(at + points_[i].out * notes_.look.scale) - notes_.at(at);
    const double seen = length(out), along = length(way);
    if (seen > 0.2) return out * (1 / seen);
    const Vec2 left = along > 1e-9 ? leftOf(way * (1 / along)) : Vec2{0, 1};
    // Turned over if it points down, or to the right where it is level, so the side doesn't depend
    // on the direction of the row: a way of {-1, 0} has its left below and rises to {0, 1}.
    return left.v < -1e-9 || (std::abs(left.v) <= 1e-9 && left.u > 0) ? left * -1 : left;
  }
  void fence() const {
    const auto& s = style_.diagramSettings;
    const Pen pen{widthOfPen(s.outlineLineWeight), s.outlineColor, {}, category_};
    // Percent become the top byte of the colour: 50 gives 127, shifted by 24 bits. Combining them
    // with | below counts on that byte being zero in the colours of the scale.
    const std::uint32_t through = std::uint32_t(s.transparency * 255 / 100) << 24;
    for (const std::vector<std::size_t>& row : rows()) {
      // One way for the whole row, from its first point to its last, so that the posts don't lean
      // by turns where the points zigzag. A lone point has a way of zero, and riseAt then goes
      // straight up if it can't use out.
      const Vec2 way = notes_.at(points_[row.back()].at) - notes_.at(points_[row.front()].at);
      const auto foot = [&](std::size_t i) { return notes_.at(points_[i].at); };
      const auto top = [&](std::size_t i) { return foot(i) + riseAt(i, way) * result_.lengthOf(valueOf(i)); };
      for (std::size_t k = 1; k < row.size(); ++k) {
        const std::size_t a = row[k - 1], b = row[k];
        if (!isSeen(a) || !isSeen(b)) continue;
        fill(result_.colors->at((valueOf(a) + valueOf(b)) / 2) | through, {foot(a), foot(b), top(b), top(a)});
        notes_.paper.line(pen, {top(a), top(b)});
      }
      for (const std::size_t i : row) {
        if (!isSeen(i)) continue;
        // A lone point gets its post whatever fenceType says, since it has no panel to show it.
        if (isWanted(labelsOf(s.fenceType), i) || row.size() == 1) notes_.paper.line(pen, {foot(i), top(i)});
        if (isWanted(labelsOf(s.textLabelType), i)) write(i, top(i), s.rounding, s.textTypeId);
      }
    }
  }

  // --- arrows

  void arrowhead(const Pen& pen, Vec2 tip, Vec2 way, double size) const {
    const double l = length(way);
    if (l < 1e-9) return;
    const Vec2 on = way * (1 / l), out = leftOf(on);
    fill(pen.color, {tip, tip - on * size + out * (size * 0.35), tip - on * size - out * (size * 0.35)});
  }
  void arrow(std::size_t i) const {
    using enum analysis::AnalysisDisplayStyleVectorArrowheadScale;
    const auto& s = style_.vectorSettings;
    // Samples without a vector have their value drawn along out; a negative one turns the arrow
    // round, as the length taken next has no sign.
    const Vec vector = samples_.vectorOf(i, manager_.currentMeasurement).value_or(points_[i].out * valueOf(i));
    const double value = length(vector), onPaper = std::abs(result_.lengthOf(value));
    const Pen pen{widthOfPen(s.arrowLineWeight), colorOf(i), {}, category_};
    const Vec& at = points_[i].at;
    // Written as !(value > 0), the test also stops a value that is not a number. unit needs a
    // length other than zero.
    if (!(value > 0) || onPaper < 1e-6) return;
    const Vec way = unit(vector) * (onPaper * notes_.look.scale);  // as long in the model as it is on paper
    const double head = s.arrowheadScale == NoScaling ? 2 * kMillimetre : onPaper * 0.05 * int(s.arrowheadScale);
    Vec2 label;
    if (s.vectorOrientation == analysis::AnalysisDisplayStyleVectorOrientation::Linear) {
      const bool ends = s.vectorPosition == analysis::AnalysisDisplayStyleVectorPosition::ToDataPoint;
      const Vec2 from = notes_.at(ends ? at - way : at), to = notes_.at(ends ? at : at + way);
      if (length(to - from) < 0.5 * kMillimetre) notes_.circle(pen, notes_.at(at), 0.5 * kMillimetre);  // towards us
      else notes_.paper.line(pen, {from, to});
      arrowhead(pen, to, to - from, std::min(head, length(to - from)));
      label = ends ? from : to;
    } else {  // three quarters of a turn about the vector, as a moment turns
      const geo::Frame around = geo::Frame::onNormal(at, way);
      const double radius = length(way) / 3;
      std::vector<Vec2> path;
      for (int k = 0; k <= 36; ++k) {
        const double angle = 1.5 * geo::kPi * k / 36;
        path.push_back(notes_.at(around.at(Vec2{std::cos(angle), std::sin(angle)} * radius)));
      }
      notes_.paper.line(pen, path);
      // The head follows the chord over the last two pieces, 15 degrees of the turn, because the
      // line itself has 36 pieces of 7.5 degrees.
      arrowhead(pen, path.back(), path.back() - path[path.size() - 3], head);
      label = path.back();
    }
    if (isWanted(labelsOf(s.vectorTextType), i)) write(i, label, s.rounding, s.textTypeId);
  }

public:
  // Holds references to everything but the number and the ground, which it takes over, so it must
  // not outlive the arguments. annotate draws with it in the same statement that makes it.
  ResultDrawer(Notes& notes, const SpatialFieldManager& manager, int primitive, const ResultLook& result,
               ResultGround ground, const Samples& samples)
      : notes_(notes),
        manager_(manager),
        primitive_(primitive),
        result_(result),
        ground_(std::move(ground)),
        samples_(samples) {}
  void draw() const {
    switch (style_.drawnAs) {
      case ResultsDrawnAs::Colours:
        return color();
      case ResultsDrawnAs::Marks:
        return mark();
      case ResultsDrawnAs::Fences:
        return fence();
      case ResultsDrawnAs::Arrows:
        for (std::size_t i = 0; i < points_.size(); ++i)
          if (isSeen(i)) arrow(i);
    }
  }
};

}  // namespace

// Draws once for each pair of a look and a primitive, so two looks and three primitives make up to
// six drawers. Primitives are left out if they have no samples for this result or if groundOf
// finds no place for them.
void SpatialFieldManager::annotate(Notes& notes) const {
  ResultPlaces& places = document().overview<ResultPlaces>();
  for (const ResultLook& result : getResultLooks(*this, notes.settingsId))
    for (const auto& [number, primitive] : primitives) {
      const auto own = primitive.results.find(result.number);
      if (own == primitive.results.end() || own->second->size() == 0) continue;
      if (auto ground = places.groundOf(*this, number))
        ResultDrawer(notes, *this, number, result, *std::move(ground), *own->second).draw();
    }
}

}  // namespace Vantrel::Engine
