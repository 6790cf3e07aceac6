/*
 * Builds solids that follow a path and keeps their profiles in place on it. getStations of the
 * derived class says where each profile stands, and placeOf makes a frame of such a station, into
 * which profiles given in x and y are put. regenerate first carries drawn profiles along to the
 * present stations, then lets the base class call makeSolids, which reads path and profiles again.
 * places and ways hold the stations as last seen, with the profile's number as index, so profiles
 * must be added in the order of their numbers.
 */
#include "engine/forms/SweepElem.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/planes.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Vec;

const SketchBase& PathForm::getPath() const {
  if (const auto* flat = SketchBase::findOf<Sketch>(*this, kPath)) return *flat;
  return Path3d::of(*this, kPath);
}
CurveLoop PathForm::getRoute() const {
  const std::vector<CurveLoop> rows = getPath().getRows();
  if (rows.size() != 1) throw geo::GeometryError("A sweep follows one path.");
  return rows[0];
}

// Upwards from the plane of the path; where it has none, as far upwards as can be.
static Vec upOf(const SketchBase& path, const CurveLoop& route, Vec way) {
  if (const auto* flat = cast<Sketch>(&path); flat && flat->getSketchPlane())
    return flat->getSketchPlane()->getPlane()->z();
  // The normal of a plane may point either way, so it is flipped where its z is negative.
  if (const std::optional<geo::Frame> plane = route.plane()) return plane->z().z < 0 ? -plane->z() : plane->z();
  return geo::Frame::onNormal({}, way).y;
}

geo::Trf PathForm::placeOf(const Station& s) const {
  // For a path along y with z up, right is x. The profile's x then goes to x, its y to z, and its
  // normal to -y, against the way. The frame's y is worked out from right because up need not be
  // square to the way.
  const Vec up = upOf(getPath(), getRoute(), s.way), right = unit(cross(s.way, up));
  return {right, cross(s.way, -right), -s.way, s.at};
}

void PathForm::drawProfile(std::span<const CurveLoop> loops, int number) const {
  const Station s = getStations().at(std::size_t(number));
  const geo::Trf place = placeOf(s);
  std::vector<Curve> curves;
  for (const CurveLoop& loop : loops)
    for (const Curve& c : loop.curves) curves.push_back(c.transformed(place));
  draw(document().at<SketchPlane>(SketchPlane::create(document(), {s.at, place.x, place.y})), curves, number);
  const auto own = document().edit(*this);
  own->places.appendOne(geo::toXYZ(s.at));
  own->ways.appendOne(geo::toXYZ(s.way));
}
void PathForm::takeProfile(const SymbolProfile& profile) const {
  const Station s = getStations().at(std::size_t(profile.number));
  const auto own = document().edit(*this);
  own->symbolProfiles.appendOne(profile);
  own->places.appendOne(geo::toXYZ(s.at));
  own->ways.appendOne(geo::toXYZ(s.way));
}
const SymbolProfile* PathForm::findSymbolProfile(int number) const {
  for (const SymbolProfile& p : symbolProfiles)
    if (p.number == number) return &p;
  return nullptr;
}

static std::vector<CurveLoop> loopsOf(const SymbolProfile& p, const ADocument& document, const geo::Trf& place) {
  const auto* symbol = document.find<FamilySymbol>(p.symbolId);
  if (!symbol || symbol->getProfileLoops().empty()) throw geo::GeometryError("The profile's family encloses nothing.");
  const double flip = p.isFlipped ? -1 : 1, c = std::cos(p.angle), s = std::sin(p.angle);
  // x is flipped first, then all is turned, then moved. With 90 degrees and an offset of (5, 0),
  // the point (1, 0) goes to (5, 1), or to (5, -1) when flipped.
  const geo::Trf own{{c * flip, s * flip, 0}, {-s, c, 0}, {0, 0, 1}, {p.xOffset, p.yOffset, 0}};
  std::vector<CurveLoop> loops;
  for (const CurveLoop& loop : symbol->getProfileLoops()) {
    const CurveLoop there = loop.transformed(place * own);
    // Flipping makes a loop run the other way round; reversing it restores the sense.
    loops.push_back(p.isFlipped ? there.reversed() : there);
  }
  return loops;
}

std::vector<CurveLoop> PathForm::getProfile(int number) const {
  if (const SymbolProfile* own = findSymbolProfile(number))
    return loopsOf(*own, document(), placeOf(getStations().at(std::size_t(number))));
  // A drawn profile lies in its place already, so only those from symbols go through placeOf.
  const SketchPlan plan = Sketch::of(*this, number).getPlan();
  if (plan.profiles.size() != 1) throw geo::GeometryError("A profile is one area.");
  return plan.profiles[0];
}

// When the path has changed, the profiles go to where it passes now, and turn no more than they must.
void PathForm::regenerate(ADocument& document) const {
  const std::vector<Station> stations = getStations();
  for (int i = 0; i < std::min(places.size(), int(stations.size())); ++i) {
    const Vec at = geo::toVec(places[i]), way = geo::toVec(ways[i]);
    const auto& [newAt, newWay] = stations[std::size_t(i)];
    // Profiles from symbols need no move, as getProfile puts them at the present station each
    // time.
    if (findSymbolProfile(i) || (near(at, newAt) && length(cross(way, newWay)) <= geo::kNear)) continue;
    // Applied from right to left: to the origin, turned there, then out to the new place.
    const geo::Trf by = geo::Trf::move(newAt) * geo::shortestTurn(way, newWay) * geo::Trf::move(-at);
    for (const CurveElem* c : Sketch::of(*this, i).getCurves()) document.edit(*c)->curve = c->curve->transformed(by);
    const auto own = document.edit(*this);
    own->places[i] = geo::toXYZ(newAt);
    own->ways[i] = geo::toXYZ(newWay);
  }
  Parent::regenerate(document);
}

// --- sweeps

// Chords in place of a bend, none of which turns by more than the angle.
static std::vector<Curve> chordsOf(const Curve& c, double most) {
  if (c.kind() == Curve::Kind::line || most <= geo::kParallel) return {c};
  double turn = 0;
  const std::vector<double> steps = c.steps();
  // Rounding can push the product of two unit vectors past 1, where acos gives no number, hence
  // the clamp.
  for (std::size_t i = 0; i + 1 < steps.size(); ++i)
    turn += std::acos(std::clamp(dot(unit(c.at(steps[i]).d1), unit(c.at(steps[i + 1]).d1)), -1.0, 1.0));
  // A quarter circle with at most 30 degrees gives 3 chords; kNear is taken off so that rounding
  // does not make it 4. A closed curve needs 3, since two chords would run there and back along
  // one line.
  const int count = std::max(c.period() && near(c.from(), c.to()) ? 3 : 1, int(std::ceil(turn / most - geo::kNear)));
  std::vector<Curve> chords;
  const auto at = [&](int i) { return c.at(c.start() + (c.end() - c.start()) * i / count).point; };
  for (int i = 0; i < count; ++i) chords.push_back(Curve::line(at(i), at(i + 1)));
  return chords;
}

SweepElem::Way SweepElem::getWay() const {
  const CurveLoop route = getRoute();
  Way way;
  for (std::size_t i = 0; i < route.curves.size(); ++i) {
    const std::vector<Curve> pieces = chordsOf(route.curves[i], isTrajSegmented ? maxSegmentAngle : 0);
    if (route.origins[i].curve == pathTag) {
      const auto first = way.path.curves.size(), count = pieces.size();
      const bool isEnd = location == ProfilePlaneLocation::End, isMiddle = location == ProfilePlaneLocation::MidPoint;
      // For the midpoint, 4 pieces put the profile at the start of piece 2, and 3 pieces put it
      // halfway along piece 1.
      const std::size_t piece = isEnd ? count - 1 : isMiddle ? count / 2 : 0;
      const Curve& on = pieces[piece];
      way.profile.curve = int(first + piece);
      way.profile.parameter = isEnd ? on.end() : isMiddle && count % 2 ? (on.start() + on.end()) / 2 : on.start();
    }
    way.path.curves.insert(way.path.curves.end(), pieces.begin(), pieces.end());
    way.path.origins.insert(way.path.origins.end(), pieces.size(), route.origins[i]);
  }
  // The parameter is set only where a curve of the route bears pathTag.
  if (!way.profile.parameter) throw geo::GeometryError("The profile has lost its place on the path.");
  return way;
}
std::vector<PathForm::Station> SweepElem::getStations() const {
  const auto [path, profile] = getWay();
  const Curve::Jet jet = path.curves[std::size_t(profile.curve)].at(*profile.parameter);
  return {{jet.point, unit(jet.d1)}};
}
GenSweep::Solids SweepElem::makeSolids() const {
  const auto [path, profile] = getWay();
  return {geo::sweep(path, getProfile(0), profile)};
}

// --- swept blends

CurveLoop SweptBlendElem::getLoop(int number) const {
  const std::vector<CurveLoop> loops = getProfile(number);
  if (loops.size() != 1) throw geo::GeometryError("A profile of a swept blend is one loop.");
  return loops[0];
}
std::vector<VertexConnection> SweptBlendElem::getConnections() const {
  return connectionsOf(connections, getLoop(0), getLoop(1));
}
// Profile 0 stands where the curve starts and profile 1 where it ends, the same two parameters
// that makeSolids passes on.
std::vector<PathForm::Station> SweptBlendElem::getStations() const {
  const Curve path = getRoute().curves.at(0);
  return {{path.from(), unit(path.at(path.start()).d1)}, {path.to(), unit(path.at(path.end()).d1)}};
}
GenSweep::Solids SweptBlendElem::makeSolids() const {
  const CurveLoop route = getRoute();
  if (route.curves.size() != 1) throw geo::GeometryError("A swept blend follows one curve.");
  const Curve& path = route.curves[0];
  const std::vector<std::vector<geo::VertexPair>> pairs{pairsOf(connections)};
  return {geo::sweptBlend(path, std::array{path.start(), path.end()}, std::array{getLoop(0), getLoop(1)}, pairs)};
}

}  // namespace Vantrel::Engine
