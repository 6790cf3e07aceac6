// Solids in an IFC file that are turned about an axis, or swept along a line as pipes are: with chords for their bends.
#include <algorithm>
#include "engine/ifcfile/IFCSource.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

// Builds the faces of turned solids and of tubes by setting copies of an outline one after the
// other and joining them with a skin. addTurned reads the axis and the angle and hands over to
// addTurnedAbout, which turns the outline step by step; addTube carries a ring along the
// directrix. Both note the exact curves as well where they have them, as an IFCTurn or an
// IFCSweep. The faces must be in the body before addCorners copies their points.
constexpr int kChords = 24;  // of a whole turn, at least

// Takes the faces from firstFace to the end, so it belongs directly after they were added. Corners
// that faces share are added more than once.
static void addCorners(IFCBody& body, std::size_t firstFace) {
  for (std::size_t i = firstFace; i < body.faces.size(); ++i)
    for (const std::vector<Vec>& loop : body.faces[i]) body.points.insert(body.points.end(), loop.begin(), loop.end());
}

// What lies between outlines that go over into each other, corner by corner; and both ends, where they stay apart.
static void addSkin(std::vector<IFCFace>& faces, const std::vector<IFCFace>& outlines, bool isClosed) {
  // Drops corners that fall together with the one before or with the first. A four-sided piece
  // with one side on the axis becomes a triangle; one whose side lies along the axis shrinks to a
  // line and is left out.
  const auto add = [&](std::vector<Vec> corners) {  // some lie on the axis
    std::vector<Vec> apart;
    for (const Vec p : corners)
      if (apart.empty() || (!near(p, apart.back()) && !near(p, apart[0]))) apart.push_back(p);
    if (apart.size() > 2) faces.push_back({std::move(apart)});
  };
  for (std::size_t i = 0; i + 1 < outlines.size(); ++i)
    for (std::size_t loop = 0; loop < outlines[i].size(); ++loop) {
      // Corner k of one outline is joined to corner k of the next, so all outlines need the same
      // loops with the same number of corners.
      const std::vector<Vec>&a = outlines[i][loop], &b = outlines[i + 1][loop];
      for (std::size_t k = 0, next; k < a.size(); ++k) {
        next = (k + 1) % a.size();
        add({a[k], a[next], b[next], b[k]});
      }
    }
  if (isClosed) return;
  // The two ends have to look in opposite directions, so the first is turned round and the last is
  // not. A closed ring has no ends.
  IFCFace first = outlines.front();
  for (std::vector<Vec>& loop : first) std::ranges::reverse(loop);
  faces.push_back(std::move(first));
  faces.push_back(outlines.back());
}

void IFCSource::addTurned(IFCBody& body, const IFCAnyHandle& item, const Trf& at) {
  const Trf place = at * placeOf(need(item, "Position"));
  const IFCAnyHandle axis = need(item, "Axis"), way = need(axis, "Axis");
  // A place that mirrors also changes the sense of a turn, so the axis is pointed the other way to
  // make up for it.
  const Vec from = place.point(pointOf(need(axis, "Location"))),
            along = unit(place.vector(way.hasValue() ? wayOf(way) : Vec{0, 0, 1})) * (place.mirrors() ? -1 : 1);
  const std::vector<double> told = file.getNumbers(item, "Angle");
  // More than one whole turn would cover the same space again. A missing angle becomes 0, which
  // addTurnedAbout marks as not known.
  const double angle = std::clamp(told.empty() ? 0 : told[0] * toRadians_, -2 * geo::kPi, 2 * geo::kPi);
  addTurnedAbout(body, item, place, loopsOf(need(item, "SweptArea")), from, along, angle);
}

// The outlines are told in the axes of their place, the line is not.
void IFCSource::addTurnedAbout(IFCBody& body, const IFCAnyHandle& item, const Trf& place,
                               std::vector<std::vector<Curve>> loops, Vec from, Vec along, double angle) {
  const bool isClosed = std::abs(angle) > 2 * geo::kPi - geo::kEqual;
  IFCFace outline;
  IFCTurn turn{{}, from, along, angle};
  for (std::vector<Curve>& loop : loops) {
    // cornersOf is given the place and needs the loop as it was told, so the curves are
    // transformed only afterwards.
    outline.push_back(cornersOf(loop, place));
    for (Curve& c : loop) c = c.transformed(place);
    turn.loops.push_back(std::move(loop));
  }
  if (outline.empty() || std::abs(angle) < geo::kEqual) return void(body.isKnown = false);
  // Starting at kSag keeps the argument of acos below between 0 and 1, even if the whole outline
  // lies on the axis.
  double radius = geo::kSag;
  for (const Vec p : outline[0]) radius = std::max(radius, length(cross(p - from, along)));
  // The widest angle at which a chord stays within kSag of its arc, but no more than 15 degrees.
  // At a radius of 1000 times kSag it is about 5.1 degrees, so a quarter turn takes 18 steps.
  const double chord = std::min(2 * std::acos(1 - geo::kSag / radius), 2 * geo::kPi / kChords);
  // kEqual keeps a rounding error from adding a step: 6.0000000001 remains 6.
  const int steps = std::clamp(int(std::ceil(std::abs(angle) / chord - geo::kEqual)), 1, 10 * kChords);
  std::vector<IFCFace> outlines{outline};
  for (int i = 1; i <= steps; ++i) {
    // Turned from the first outline and not from the one before, so errors do not add up. The last
    // outline of a whole turn is the first one itself, so that the ring closes exactly.
    const Trf there = Trf::turn(from, along, angle * i / steps);
    IFCFace& next = outlines.emplace_back(outline);
    for (std::vector<Vec>& loop : next)
      for (Vec& p : loop) p = isClosed && i == steps ? p : there.point(p);
  }
  spend(std::int64_t(outlines.size() * outline[0].size()));
  const std::size_t first = body.faces.size();
  addSkin(body.faces, outlines, isClosed);
  addCorners(body, first);
  body.shells.push_back({first, body.faces.size(), item, std::move(turn)});
}

// Straight pieces are round and reach from bend to bend; others consist of chords.
void IFCSource::addTube(IFCBody& body, const IFCAnyHandle& item, const Trf& at) {
  const double radius = lengthOf(item, "Radius").value_or(0) * at.scale(),
               hole = lengthOf(item, "InnerRadius").value_or(0) * at.scale();
  std::vector<double> radii{radius};
  // A hole that is as wide as the tube or wider is ignored, and the tube is then solid.
  if (hole > 0 && hole < radius) radii.push_back(hole);
  // Written this way round, the test also catches a radius that is not a number.
  if (!(radius > 0)) return void(body.isKnown = false);
  for (const Curve& drawn : curvesOf(need(item, "Directrix"))) {
    const std::vector<Vec> path = drawn.transformed(at).tessellate();
    spend(std::int64_t(path.size()) * kChords);
    // Only for i from 1 on, as it looks back to the point before.
    const auto wayTo = [&](std::size_t i) { return unit(path[i] - path[i - 1]); };
    const geo::Frame start = geo::Frame::onNormal(path[0], wayTo(1));
    IFCSweep sweep{{}, path.back() - path[0], item};
    IFCFace outline;
    for (const double r : radii) {
      std::vector<Curve>& loop = sweep.loops.emplace_back();
      for (const double from : {0.0, geo::kPi}) loop.push_back(Curve::arc(start, r, from, from + geo::kPi));
      std::vector<Vec>& corners = outline.emplace_back();
      for (int i = 0; i < kChords; ++i) {
        // The hole runs the other way round than the outside, as a hole in a face must.
        const double angle = (r == radius ? 2 : -2) * geo::kPi * i / kChords;
        corners.push_back(start.at({r * std::cos(angle), r * std::sin(angle)}));
      }
    }
    const std::size_t first = body.faces.size();
    // A straight piece keeps its true circles in a sweep; the chords are only for its faces.
    if (drawn.kind() == Curve::Kind::line) {
      addSweep(body.faces, std::move(outline), sweep.by);
      addCorners(body, first);
      body.sweeps.push_back(std::move(sweep));
      continue;
    }
    std::vector<IFCFace> outlines{std::move(outline)};
    for (std::size_t i = 1; i < path.size(); ++i) {  // both chords of a bend end in the plane between them
      // The sum of both directions is the normal of the plane that halves the bend. At the last
      // point the normal is the direction itself, which gives a square end.
      const Vec way = wayTo(i), plane = way + (i + 1 < path.size() ? wayTo(i + 1) : way);
      // Starts from the ring before, whose corners are slid along the path until they meet the
      // plane. Going along x to (10, 0) and then along y, a corner at (0, 1) stops at (9, 1), on
      // the slanted plane through the bend.
      IFCFace ring = outlines.back();
      for (std::vector<Vec>& loop : ring)
        for (Vec& p : loop) p = p + way * (dot(path[i] - p, plane) / dot(way, plane));
      outlines.push_back(std::move(ring));
    }
    addSkin(body.faces, outlines, false);
    addCorners(body, first);
    body.shells.push_back({first, body.faces.size(), item});
  }
}

}  // namespace Vantrel::Engine
