/*
 * Takes a solid whose round walls are flat facets over chords and rebuilds it with smooth faces
 * along the drawn curves. Facets of one curve are gathered into a patch and laid out on its
 * surface, with u along the curve and v from base to top; edges between them vanish, and the
 * remaining ones are joined into chains. Surfaces, wires and faces are then built from patches and
 * chains, which refer to the flat solid's halves and corners throughout. The layout must be
 * complete before edges are chained, since chaining reads both the vanished edges and the places
 * on the surface. A form that cannot be followed gives null.
 */
#include "engine/solids/rounded.h"
#include <algorithm>
#include <BRep_Builder.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepLib.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <map>
#include <TopoDS.hxx>

#include "engine/solids/kernel/kernel.h"

namespace Vantrel::Engine::geo::kernel {
namespace {

// Edges and faces get this as their tolerance too, and vertices twice as much.
constexpr double kOnCurve = 1e-5;  // so far a smooth row may lie beside the curve that it follows

// Not one of the kernel's exceptions, so `guarded` lets it pass; `rounded` catches it and returns
// null.
struct NotRound {};  // the solid has another form than this can follow

// One side of a round face: points at parameters of the drawn curve. It runs along that curve, or straight between
// them.
struct Row {
  // Parameters rise strictly. Once there is a curve, it answers instead of the points.
  std::vector<std::pair<double, Vec>> points{};
  std::optional<Curve> curve{};  // at its height

  // Neighbouring pieces both report the corner between them. The second report has the same u and
  // is dropped.
  void add(double u, Vec p) {
    if (points.empty() || u > points.back().first + 1e-12) points.push_back({u, p});
  }
  // Without a curve, points at u 0 and 2 give for 0.5 a place a quarter of the way between them.
  // Outside its range a row stays at its nearest end, so there must be at least one point.
  Vec at(double u) const {
    if (curve) return curve->at(std::clamp(u, curve->start(), curve->end())).point;
    auto next = std::ranges::lower_bound(points, u, {}, &std::pair<double, Vec>::first);
    if (next == points.begin()) return next->second;
    if (next == points.end()) return points.back().second;
    const auto& [a, p] = *(next - 1);
    const auto& [b, q] = *next;
    return p + (q - p) * ((u - a) / (b - a));
  }
  // The inner two poles lie a third of the tangent from each end, which fits the curve's position
  // and direction there. Straight pieces have their poles at even thirds. Outside the curve's
  // range its ends are clamped, so no tangent may be used.
  std::array<Vec, 4> piece(double a, double b) const {  // as a cubic
    const Vec p = at(a), q = at(b);
    if (!curve || b <= curve->start() || a >= curve->end()) return {p, p + (q - p) / 3, q - (q - p) / 3, q};
    return {p, p + curve->at(a).d1 * ((b - a) / 3), q - curve->at(b).d1 * ((b - a) / 3), q};
  }
};

// All faces over one curve, or a single plane one.
struct Patch {
  std::vector<int> faces{};      // in the order of the curve
  std::optional<Curve> drawn{};  // none: it is plane
  bool isTurned = false;         // u and v see it from within
  Row base{}, top{};             // where v is 0, and where it is 1
  Handle(Geom_Surface) surface{};
  double height = 1;  // of an upright one: v is a length
  TopoDS_Face made{};
};

// Edges between the same two faces that become one.
struct Chain {
  std::vector<int> line{};   // halves, one after the other
  // One more entry than `line`, and rising once the chain is drawn.
  std::vector<double> at{};  // its parameters where these begin, and at its end
  TopoDS_Edge edge{};
};

class Rounding {
  const Solid& flat_;
  std::vector<Patch> patches_;
  std::vector<int> patchOf_;             // of each face
  std::vector<bool> isInner_;            // edges that vanish
  std::vector<std::array<Vec2, 2>> uv_;  // of each half on a round face, where it starts and ends
  std::vector<Chain> chains_;
  std::vector<int> chainOf_;  // of each edge
  std::vector<TopoDS_Vertex> vertices_;
  BRep_Builder make_;

  const Solid::Half& half(int h) const { return flat_.halves[std::size_t(h)]; }
  // Halves 2e and 2e + 1 are the two directions of edge e, so h ^ 1 is the same edge seen from the
  // other face.
  int to(int h) const { return half(h ^ 1).from; }
  Vec corner(int i) const { return flat_.corners[std::size_t(i)]; }
  int patchAt(int h) const { return patchOf_[std::size_t(half(h).face)]; }
  bool isInner(int h) const { return isInner_[std::size_t(h / 2)]; }
  // At a vanished edge the walk crosses to the face behind it and goes on there. So it follows the
  // outline of the whole patch, not that of a single facet.
  int nextKept(int h) const {
    for (h = half(h).next; isInner(h); h = half(h ^ 1).next) {}
    return h;
  }

  // Distance to the curve is measured at the curve's own height, so that corners far above or
  // below can still lie on it.
  static Vec foot(const Curve& drawn, Vec p) { return {p.x, p.y, drawn.from().z}; }
  static bool isOn(const Curve& drawn, Vec p) { return drawn.closest(foot(drawn, p)).distance < kOnCurve; }
  static Curve lifted(const Curve& drawn, double z) { return drawn.transformed(Trf::move({0, 0, z - drawn.from().z})); }

  void gather(DrawnAs drawnAs) {
    std::map<Origin, int> known;
    for (int f = 0; f < flat_.faces(); ++f) {
      Origin o = flat_.origin(f);
      const Curve* drawn = drawnAs(o);
      // Parts 0, 1 and 2 of one origin share a patch. Negative ones all become -1 and form
      // another. The curve is asked for before this, with the part still intact.
      o.part = o.part < 0 ? -1 : 0;
      // A plane face always gets a patch of its own. The map's end only fills the place of an
      // iterator that is not read.
      const auto [place, isNew] = drawn ? known.try_emplace(o, int(patches_.size())) : std::pair(known.end(), true);
      patchOf_.push_back(isNew ? int(patches_.size()) : place->second);
      if (isNew) patches_.emplace_back();
      Patch& p = patches_[std::size_t(patchOf_.back())];
      p.faces.push_back(f);
      if (drawn && !p.drawn) p.drawn = inFirstTurn(*drawn);
    }
  }

  // A face's side over its chord: the level one that borders on others, above an upright face and below a slope.
  int baseOf(int face) const {
    if (flat_.loops(face).size() != 1) throw NotRound();
    // The highest level side wins on an upright face and the lowest on others. A wall from z 0 to
    // 3 has its base at 3, with v growing downwards.
    const double sign = flat_.origin(face).role == Role::side ? 1 : -1;
    int base = -1;
    for (const int h : flat_.loop(flat_.loops(face)[0])) {
      const Vec a = corner(half(h).from), b = corner(to(h));
      if (patchAt(h ^ 1) == patchAt(h) || std::abs(a.z - b.z) > kNear) continue;
      if (base < 0 || sign * (a.z - corner(half(base).from).z) > kNear) base = h;
    }
    if (base < 0) throw NotRound();
    return base;
  }

  // Where each side of a round face lies on its surface.
  void lay(Patch& p) {
    struct Piece {
      int face, base;
      double from, to;  // of the curve
    };
    const Curve& drawn = *p.drawn;
    const double turn = drawn.period().value_or(0);
    const bool isClosed = turn > 0 && drawn.end() - drawn.start() > turn - 1e-9;
    std::vector<Piece> pieces;
    for (const int f : p.faces) {
      const int base = baseOf(f);
      const Vec a = corner(half(base).from), b = corner(to(base));
      const double middle = drawn.closest(foot(drawn, (a + b) / 2)).parameter;
      const auto parameter = [&](Vec at) {
        const double t = drawn.closest(foot(drawn, at)).parameter;
        // On a full circle the closest parameter jumps at the seam. With the middle of the base at
        // 6.2, a corner found at 0.1 becomes 6.38, so the piece stays short and keeps its
        // direction.
        return isClosed ? t - turn * std::round((t - middle) / turn) : t;
      };
      pieces.push_back({f, base, parameter(a), parameter(b)});
    }
    // The first facet tells whether bases run along the curve. The others must agree, or the patch
    // has no single outside.
    const bool isForward = pieces[0].from < pieces[0].to;
    p.isTurned = !isForward;
    for (Piece& i : pieces) {
      if ((i.from < i.to) != isForward || std::abs(i.to - i.from) < 1e-9) throw NotRound();
      // From here on a piece rises along the curve. startOf and endOf make up for the swap when
      // they look for corners.
      if (!isForward) std::swap(i.from, i.to);
    }
    std::ranges::sort(pieces, {}, &Piece::from);
    const auto startOf = [&](const Piece& i) { return isForward ? half(i.base).from : to(i.base); };
    const auto endOf = [&](const Piece& i) { return isForward ? to(i.base) : half(i.base).from; };
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      const Piece &piece = pieces[i], *before = i > 0 ? &piece - 1 : nullptr,
                  *after = i + 1 < pieces.size() ? &piece + 1 : nullptr;
      // Facets have to follow each other corner to corner. A gap cannot be laid on one surface.
      if (before && endOf(*before) != startOf(piece)) throw NotRound();
      p.faces[i] = piece.face;
      p.base.add(piece.from, corner(startOf(piece)));
      p.base.add(piece.to, corner(endOf(piece)));
      // Places are stored as the half itself runs, so against the curve they are swapped back.
      uv_[std::size_t(piece.base)] = {Vec2{isForward ? piece.from : piece.to, 0},
                                      Vec2{isForward ? piece.to : piece.from, 0}};
      // Its other sides, in the order of the curve.
      std::vector<int> others;
      for (int h = half(piece.base).next; h != piece.base; h = half(h).next) others.push_back(h);
      // The loop leaves the base at its end. If the base runs along the curve, its other sides
      // come from the far end and need turning round.
      if (isForward) std::ranges::reverse(others);
      const auto enter = [&](int h) { return isForward ? to(h) : half(h).from; };  // its ends in that order
      const auto leave = [&](int h) { return isForward ? half(h).from : to(h); };
      const auto put = [&](int h, Vec2 first, Vec2 last) {
        uv_[std::size_t(h)] = isForward ? std::array{last, first} : std::array{first, last};
      };
      const Vec along = corner(endOf(piece)) - corner(startOf(piece));
      // The share of the chord at which a corner stands: 0.25 is a quarter along. It goes below 0
      // or above 1 where the top reaches out beyond the base.
      const auto partAt = [&](int i) { return dot(corner(i) - corner(startOf(piece)), along) / dot(along, along); };
      const auto parameter = [&](double part) { return piece.from + part * (piece.to - piece.from); };
      const auto isToward = [&](int h, const Piece* other) { return other && half(h ^ 1).face == other->face; };
      // On a closed round the first and last facet meet too. Their common edge stays, because the
      // surface has to be cut open somewhere.
      const auto isSeam = [&](int h) { return isClosed && patchAt(h ^ 1) == patchAt(h); };
      // Sides towards its neighbours vanish. At the ends, what leads away from the curve stands on it; beyond them all
      // of the surface begins at their corner.
      double first = 0, last = 1;
      const int start = others.front(), end = others.back();
      if (others.size() < 2) throw NotRound();
      const int low = leave(start), high = enter(end);
      if (isToward(start, before)) isInner_[std::size_t(start / 2)] = true;
      else if (!before && (isSeam(start) || partAt(low) < 1e-6)) {
        // A side that leans outwards to -0.2 moves the start of the surface there. The base has no
        // length between that and its own corner, which closeGap makes up for later.
        if (!isSeam(start)) first = std::min(0.0, partAt(low));
        put(start, {parameter(first), 0}, {parameter(first), 1});
      } else if (!before) others.insert(others.begin(), -1);
      else throw NotRound();
      if (isToward(end, after)) isInner_[std::size_t(end / 2)] = true;
      else if (!after && (isSeam(end) || partAt(high) > 1 - 1e-6)) {
        if (!isSeam(end)) last = std::max(1.0, partAt(high));
        put(end, {parameter(last), 1}, {parameter(last), 0});
      } else if (!after) others.push_back(-1);
      else throw NotRound();
      others.erase(others.begin());
      others.pop_back();
      // A triangle has no top side. Its tip is entered at both ends of the range, so the row spans
      // the patch though it is a single point.
      if (others.empty()) {
        p.top.add(parameter(first), corner(low));
        p.top.add(parameter(last), corner(low));
      }
      // Each top side gets at least this share, even where its corners fall back over the chord.
      // With two sides it is about 0.0067, so u keeps rising. `rest` reserves the same for those
      // still to come.
      const double least = 0.02 / double(others.size() + 1);
      double part = first;
      for (std::size_t k = 0; k < others.size(); ++k) {
        const double rest = double(others.size() - 1 - k) * least;
        const double next = k + 1 == others.size() ? last
                                                   : std::clamp(partAt(leave(others[k])), part + least, last - rest);
        put(others[k], {parameter(part), 1}, {parameter(next), 1});
        p.top.add(parameter(part), corner(enter(others[k])));
        p.top.add(parameter(next), corner(leave(others[k])));
        part = next;
      }
    }
    for (Row* row : {&p.base, &p.top}) {
      const double z = row->points[0].second.z;
      // A row takes the drawn curve only if all its points are level and over it. Otherwise it
      // stays a line of straight pieces.
      const bool follows = std::ranges::all_of(
          row->points, [&](const auto& at) { return std::abs(at.second.z - z) < kNear && isOn(drawn, at.second); });
      if (follows) row->curve = lifted(drawn, z);
    }
  }

  void makeSurface(Patch& p) {
    if (!p.drawn) {
      p.surface = new Geom_Plane(gp_Ax3(ax2(std::get<Plane>(flat_.surface(p.faces[0])).frame)));
      return;
    }
    // Both rows follow the curve, so the surface is an exact extrusion. From a base at 3 to a top
    // at 0 it points down and has a height of 3, by which v is scaled later.
    if (p.base.curve && p.top.curve) {
      const double rise = p.top.curve->from().z - p.base.curve->from().z;
      p.height = std::abs(rise);
      p.surface = new Geom_SurfaceOfLinearExtrusion(toKernel(*p.base.curve), gp_Dir(0, 0, rise));
      return;
    }
    // Otherwise the surface is cubic along u and straight along v. Its two rows need common knots,
    // so the parameters of both are merged.
    std::vector<double> breaks;
    for (const Row* row : {&p.base, &p.top})
      for (const auto& [u, at] : row->points) breaks.push_back(u);
    std::ranges::sort(breaks);
    breaks.erase(std::unique(breaks.begin(), breaks.end(), [](double a, double b) { return b - a < 1e-12; }),
                 breaks.end());
    const int n = int(breaks.size()) - 1;
    // Neighbouring pieces share a pole: two pieces have 7, with knots repeated 4, 3 and 4 times.
    // Three at an inner knot lets the surface have a crease there.
    TColgp_Array2OfPnt poles(1, 3 * n + 1, 1, 2);
    TColStd_Array1OfReal knots(1, n + 1), ends(1, 2);
    TColStd_Array1OfInteger times(1, n + 1), once(1, 2);
    for (int i = 0; i <= n; ++i) knots(i + 1) = breaks[std::size_t(i)], times(i + 1) = i == 0 || i == n ? 4 : 3;
    ends(1) = 0, ends(2) = 1, once(1) = once(2) = 2;
    for (int i = 0; i < n; ++i)
      for (const int v : {0, 1}) {
        const auto piece = (v ? p.top : p.base).piece(breaks[std::size_t(i)], breaks[std::size_t(i) + 1]);
        for (int k = 0; k < 4; ++k) poles(3 * i + k + 1, v + 1) = pnt(piece[std::size_t(k)]);
      }
    p.surface = new Geom_BSplineSurface(poles, knots, ends, times, once, 3, 1);
  }

  // --- edges

  // The half that goes on as this one does, between the same faces; -1: an edge ends here.
  int goesOn(int h, const std::vector<int>& around) const {
    // Where a third edge ends, the corner has to stay.
    if (around[std::size_t(to(h))] != 2) return -1;
    const int next = nextKept(h);
    // Both sides must go on in step: the same faces left and right, and the opposite halves joined
    // as well.
    if (patchAt(next ^ 1) != patchAt(h ^ 1) || nextKept(next ^ 1) != (h ^ 1)) return -1;
    const auto isBroken = [&](int before, int after) {
      // Corners that meet in space may lie apart on the surface, where closeGap has to fill in. A
      // chain must not run across that.
      return patches_[std::size_t(patchAt(before))].drawn &&
             length(uv_[std::size_t(before)][1] - uv_[std::size_t(after)][0]) > 1e-9;
    };
    if (isBroken(h, next) || isBroken(next ^ 1, h ^ 1)) return -1;
    const Vec way = unit(corner(to(h)) - corner(half(h).from)), on = unit(corner(to(next)) - corner(half(next).from));
    // Bends of up to about 25 degrees count as going on.
    return dot(way, on) > 0.9 ? next : -1;
  }

  void chain() {
    std::vector<int> around(flat_.corners.size());  // how many edges stay at each corner
    for (int e = 0; e < flat_.edges(); ++e)
      if (!isInner(2 * e)) ++around[std::size_t(half(2 * e).from)], ++around[std::size_t(to(2 * e))];
    chainOf_.assign(std::size_t(flat_.edges()), -1);
    for (int e = 0; e < flat_.edges(); ++e) {
      if (isInner(2 * e) || chainOf_[std::size_t(e)] >= 0) continue;
      int first = 2 * e;
      // Goes back to the first edge of the chain, using opposite halves. A ring would have no
      // first one, so it stops on coming round to e.
      for (int back; (back = goesOn(first ^ 1, around)) >= 0 && (back ^ 1) != 2 * e;) first = back ^ 1;
      Chain c;
      for (int h = first; h >= 0 && (c.line.empty() || h != first); h = goesOn(h, around)) {
        chainOf_[std::size_t(h / 2)] = int(chains_.size());
        c.line.push_back(h);
      }
      // Drawing may turn the line round, so it comes before the chain is stored.
      draw(c);
      chains_.push_back(std::move(c));
    }
  }

  // One point more than edges. A ring has its first point again at the end.
  std::vector<Vec> pointsOf(const Chain& c) const {
    std::vector<Vec> all{corner(half(c.line[0]).from)};
    for (const int h : c.line) all.push_back(corner(to(h)));
    return all;
  }

  // The drawn curve along which all of these points lie.
  std::optional<Curve> curveAlong(const Chain& c, const std::vector<Vec>& points) const {
    for (const int h : {c.line[0], c.line[0] ^ 1}) {
      const Patch& p = patches_[std::size_t(patchAt(h))];
      for (const Row* row : {&p.base, &p.top}) {
        const auto isNear = [&](Vec at) { return row->curve->closest(at).distance < kOnCurve; };
        // The curve is tested first, since isNear reads it. Rows of plane patches have none.
        if (row->curve && std::ranges::all_of(points, isNear)) return row->curve;
      }
    }
    return {};
  }

  void draw(Chain& c) {
    std::vector<Vec> points = pointsOf(c);
    const std::size_t n = points.size();
    Handle(Geom_Curve) curve;
    if (const std::optional<Curve> drawn = curveAlong(c, points)) {
      const double turn = drawn->period().value_or(0);
      const auto parameters = [&] {
        std::vector<double> all;
        for (const Vec at : points) {
          const double t = drawn->closest(at).parameter;
          // Each parameter is taken on the turn nearest to the one before, so that a chain across
          // the seam does not jump back.
          all.push_back(all.empty() || turn == 0 ? t : t - turn * std::round((t - all.back()) / turn));
        }
        // The run as a whole is then moved by a turn if it left the curve's range. From 0.1 to
        // -0.2 on a circle that starts at 0, it becomes 6.38 to 6.08.
        const double beyond = std::min(all.front(), all.back()) < drawn->start() - 1e-9 ? turn
                              : std::max(all.front(), all.back()) > drawn->end() + 1e-9 ? -turn
                                                                                        : 0;
        for (double& t : all) t += beyond;
        return all;
      };
      c.at = parameters();
      // The edge has to run as its curve does. Turning the line also swaps each half for its
      // opposite, so vertices and wires below see the new direction.
      if (c.at.front() > c.at.back()) {
        std::ranges::reverse(c.line);
        for (int& h : c.line) h ^= 1;
        std::ranges::reverse(c.at);
      }
      curve = toKernel(*drawn);
    } else {
      c.at.push_back(0);
      // Without a drawn curve, the parameter is the length so far: points 3 and then 4 apart get
      // 0, 3 and 7.
      for (std::size_t i = 1; i < n; ++i) c.at.push_back(c.at.back() + distance(points[i - 1], points[i]));
      const Vec way = points.back() - points[0];
      if (std::abs(length(way) - c.at.back()) < 1e-9 * (1 + c.at.back()))
        curve = new Geom_Line(pnt(points[0]), dir(way));
      else {
        TColgp_Array1OfPnt poles(1, int(n));
        TColStd_Array1OfReal knots(1, int(n));
        TColStd_Array1OfInteger times(1, int(n));
        for (int i = 0; i < int(n); ++i) {
          poles(i + 1) = pnt(points[std::size_t(i)]);
          knots(i + 1) = c.at[std::size_t(i)];
          // Ends twice and inner knots once, for a line of straight pieces that passes through
          // each point.
          times(i + 1) = i == 0 || i + 1 == int(n) ? 2 : 1;
        }
        curve = new Geom_BSplineCurve(poles, knots, times, 1);
      }
    }
    make_.MakeEdge(c.edge, curve, kOnCurve);
    make_.Add(c.edge, vertices_[std::size_t(half(c.line.front()).from)].Oriented(TopAbs_FORWARD));
    make_.Add(c.edge, vertices_[std::size_t(to(c.line.back()))].Oriented(TopAbs_REVERSED));
    make_.Range(c.edge, c.at.front(), c.at.back());
  }

  // --- faces

  static Handle(Geom2d_Curve) drawnOn(const std::vector<Vec2>& uv, const std::vector<double>& at) {
    const Vec2 whole = uv.back() - uv[0];
    // A line's parameter is its length, so it fits only where the way on the surface is as long as
    // the edge's own range. From (1, 0) to (3, 0) over 1 to 3, it starts at (0, 0).
    if (std::abs(length(whole) - (at.back() - at[0])) < 1e-9) {  // it runs beside the curve itself
      const Vec2 way = whole * (1 / length(whole)), zero = uv[0] - way * at[0];
      return new Geom2d_Line(gp_Pnt2d(zero.u, zero.v), gp_Dir2d(way.u, way.v));
    }
    TColgp_Array1OfPnt2d poles(1, int(uv.size()));
    TColStd_Array1OfReal knots(1, int(uv.size()));
    TColStd_Array1OfInteger times(1, int(uv.size()));
    for (int i = 0; i < int(uv.size()); ++i) {
      poles(i + 1) = gp_Pnt2d(uv[std::size_t(i)].u, uv[std::size_t(i)].v);
      // The same knots as the edge, so that one parameter gives the same point on the edge and on
      // the surface.
      knots(i + 1) = at[std::size_t(i)];
      times(i + 1) = i == 0 || i + 1 == int(uv.size()) ? 2 : 1;
    }
    return new Geom2d_BSplineCurve(poles, knots, times, 1);
  }

  // Where corners meet that are apart on the surface, all of a side has shrunk to a point.
  void closeGap(TopoDS_Wire& wire, const Patch& p, int at, Vec2 from, Vec2 to) {
    if (length(to - from) < 1e-9) return;
    // An edge without a curve in space: both ends are one vertex, and it exists only on the
    // surface. The kernel needs it to find the outline closed there.
    TopoDS_Edge point;
    make_.MakeEdge(point);
    make_.UpdateEdge(point, drawnOn({from, to}, {0, 1}), p.surface, TopLoc_Location(), kOnCurve);
    make_.Add(point, vertices_[std::size_t(at)].Oriented(TopAbs_FORWARD));
    make_.Add(point, vertices_[std::size_t(at)].Oriented(TopAbs_REVERSED));
    make_.Range(point, 0, 1);
    make_.Degenerated(point, true);
    make_.Add(wire, point.Oriented(p.isTurned ? TopAbs_REVERSED : TopAbs_FORWARD));
  }

  // Begins at an edge that stays, and moves on to where a chain begins, because the loop below
  // takes whole chains.
  TopoDS_Wire wireAround(const Patch& p, int start) {
    const auto begins = [&](int h) {
      const Chain& c = chains_[std::size_t(chainOf_[std::size_t(h / 2)])];
      return h == c.line.front() || h == (c.line.back() ^ 1);
    };
    while (!begins(start)) start = nextKept(start);
    TopoDS_Wire wire;
    make_.MakeWire(wire);
    std::map<int, std::array<Handle(Geom2d_Curve), 2>> drawn;  // of each chain, as its edge runs and against it
    std::optional<Vec2> first, last;
    int h = start;
    do {
      const int number = chainOf_[std::size_t(h / 2)];
      const Chain& c = chains_[std::size_t(number)];
      // A turned face is reversed once it is complete. Its edges go in the opposite way, and so
      // come out right.
      const bool isBack = h != c.line.front(), isReversed = isBack != p.isTurned;
      std::vector<Vec2> uv{scaled(p, uv_[std::size_t(h)][0])};
      if (last) closeGap(wire, p, half(h).from, *last, uv[0]);
      else first = uv[0];
      // Only the number of halves is taken from the line. The walk itself goes by nextKept, which
      // also serves for a chain that is passed backwards.
      for (std::size_t i = 0; i < c.line.size(); ++i, h = nextKept(h)) uv.push_back(scaled(p, uv_[std::size_t(h)][1]));
      last = uv.back();
      make_.Add(wire, c.edge.Oriented(isReversed ? TopAbs_REVERSED : TopAbs_FORWARD));
      if (!p.drawn) continue;
      // The places were collected along the walk, but a curve on the surface must run as its edge
      // does.
      if (isBack) std::ranges::reverse(uv);
      drawn[number][isReversed] = drawnOn(uv, c.at);
    } while (h != start);
    if (p.drawn) closeGap(wire, p, half(start).from, *last, *first);
    for (const auto& [number, on] : drawn) {
      const TopoDS_Edge& edge = chains_[std::size_t(number)].edge;
      // A seam is passed twice, once each way, and has two curves on the same surface. They must
      // be given together, as a second call would replace the first.
      if (on[0] && on[1]) make_.UpdateEdge(edge, on[0], on[1], p.surface, TopLoc_Location(), kOnCurve);
      else make_.UpdateEdge(edge, on[0] ? on[0] : on[1], p.surface, TopLoc_Location(), kOnCurve);
    }
    wire.Closed(true);
    return wire;
  }
  static Vec2 scaled(const Patch& p, Vec2 uv) { return {uv.u, uv.v * p.height}; }

  TopoDS_Face faceOf(const Patch& p) {
    TopoDS_Face face;
    make_.MakeFace(face, p.surface, kOnCurve);
    if (p.drawn) {
      // One outline is enough: facets with holes were refused, and a closed round is cut open at
      // its seam. The first half may have vanished, so the search goes on round this facet.
      int start = flat_.loops(p.faces[0])[0];
      while (isInner(start)) start = half(start).next;
      make_.Add(face, wireAround(p, start));
      if (p.isTurned) face.Reverse();
      return face;
    }
    // Edges vanish only between facets of one round patch, so the loops of a plane face can be
    // used as they are.
    for (const int start : flat_.loops(p.faces[0])) make_.Add(face, wireAround(p, start));
    for (const int start : flat_.loops(p.faces[0]))
      for (const int h : flat_.loop(start))
        BRepLib::BuildPCurveForEdgeOnPlane(chains_[std::size_t(chainOf_[std::size_t(h / 2)])].edge, face);
    return face;
  }

public:
  Rounding(const Solid& flat, DrawnAs drawnAs)
      : flat_(flat),
        isInner_(std::size_t(flat.edges())),
        uv_(flat.halves.size()),
        vertices_(flat.corners.size()) {
    gather(drawnAs);
    for (Patch& p : patches_)
      if (p.drawn) lay(p);
    // The kernel wants a vertex to be no more exact than the edges that end in it.
    for (std::size_t i = 0; i < vertices_.size(); ++i)
      make_.MakeVertex(vertices_[i], pnt(corner(int(i))), 2 * kOnCurve);
    chain();
  }
  SolidPtr solid() {
    TopoDS_Shell shell;
    make_.MakeShell(shell);
    Names names;
    for (Patch& p : patches_) {
      // Sets the surface and its height, which the wires of the face need.
      makeSurface(p);
      const TopoDS_Face face = faceOf(p);
      make_.Add(shell, face);
      Origin name = flat_.origin(p.faces[0]);
      // The smooth face stands for all its facets, so it drops their part just as gather did.
      if (p.drawn) name.part = name.part < 0 ? -1 : 0;
      give(names, face, name);
    }
    shell.Closed(true);
    TopoDS_Solid solid;
    make_.MakeSolid(solid);
    make_.Add(solid, shell);
    // The faces were put together by hand, so the kernel checks the result. What it refuses is
    // given up as null, like a form that is not round.
    if (!BRepCheck_Analyzer(solid).IsValid()) return nullptr;
    return wrap(solid, names);
  }
};

}  // namespace

SolidPtr rounded(const Solid& onChords, DrawnAs drawnAs) {
  // The return type is spelled out because one branch returns a solid and the other nullptr.
  // Failures of the kernel itself still leave as GeometryError.
  return guarded([&]() -> SolidPtr {
    try {
      return Rounding(onChords, drawnAs).solid();
    } catch (const NotRound&) { return nullptr; }
  });
}

}  // namespace Vantrel::Engine::geo::kernel
