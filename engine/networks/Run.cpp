/*
 * Describes a run by its line and a height direction, and answers from these where its connectors
 * lie and how large they are. Connectors 0 and 1 are read from the ends of the line, while taps
 * take place and size from the branch they are joined to. Regenerating drops the cached shape,
 * follows the level and rebuilds the tap list that getConnectors hands out. A hose swaps the rules
 * for ends and curves for ones about its points.
 */
#include "engine/networks/Run.h"
#include "engine/connectors/joints.h"
#include "engine/datums/Level.h"
#include "engine/networks/Followers.h"
#include "engine/networks/Replacements.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Vec;
using enum BuiltInParameter;

// kind has to be Run or a class below it, as the cast is unchecked. If no level is named and none
// is found, the level stays empty.
ElementId Run::create(ADocument& document, const ARuntimeClass& kind, const Curve& along, ElementId typeId,
                      ElementId levelId) {
  const Edit<Element> made = document.add(kind);
  Run& run = static_cast<Run&>(*made);
  run.line = along;
  run.typeId = typeId;
  const Level* nearest = levelId == ElementId() ? findNearestLevel(document, along.from().z) : nullptr;
  run.levelId = nearest ? nearest->id() : levelId;
  // An upright line needs another up than the default. For one along (0, 0, 1) this gives (0, 1,
  // 0), so that x in at() becomes (1, 0, 0).
  run.keepUp({1, 0, 0});
  return run.id();
}

const AbsCurveType* Run::getType() const { return document().find<AbsCurveType>(typeId); }

std::optional<Profile> Run::getProfile() const {
  const AbsCurveType* type = getType();
  const ConnectorProfileType shape = type ? type->shape : ConnectorProfileType::RoundProfile;
  return Profile{shape, width, shape == ConnectorProfileType::RoundProfile ? width : height};
}
void Run::setProfile(const Profile& profile) {
  width = profile.width;
  height = profile.height;
}

// --- where it is

static constexpr double kUpright = 1e-4;  // sine of the angle to the vertical, below which it counts as upright
static bool leadsUp(const Curve& line) {
  const Vec way = line.to() - line.from();
  return length(cross(way, {0, 0, 1})) < kUpright * length(way);
}
bool Run::isUpright() const { return line && line->kind() == Curve::Kind::line && leadsUp(*line); }

// An upright run takes a side and keeps it: else it would twist when all of it is turned.
void Run::keepUp(const Vec& side) {
  const Vec way = unit(line->at(line->start()).d1);
  // Changes up only if it lies nearly along the start of the line. x in at() then follows side,
  // which must not be parallel to the line.
  if (length(cross(geo::toVec(up), way)) < kUpright) up = geo::toXYZ(unit(cross(way, side)));
}

static Vec heightAcross(Vec up, Vec way) {
  const Vec across = up - way * dot(up, way);
  return length(across) > geo::kNear ? unit(across) : Frame::onNormal({}, way).y;
}
Frame Run::at(double parameter) const {
  const Curve::Jet here = line->at(parameter);
  const Vec way = unit(here.d1), y = heightAcross(geo::toVec(up), way);
  return {here.point, cross(y, way), y};
}

bool Run::canReach(int end, const Vec& to) const {
  const Vec other = getEnd(1 - end), way = getEnd(end) - other;
  return dot(to - other, way) > 0 && distance(to, other) >= geo::kShortCurve;
}
void Run::setEnd(int end, const Vec& to) { setCurve(end ? Curve::line(getEnd(0), to) : Curve::line(to, getEnd(1))); }

std::optional<double> Run::getOffset() const {
  const Level* level = document().find<Level>(levelId);
  return line->from().z - elevationOf(level);
}
// Names Run's own getOffset, as a hose overrides it with an empty answer. Asking for 10 where the
// offset is 8.5 lifts the line by 1.5.
void Run::setOffset(double offset) { line = line->transformed(geo::Trf::move({0, 0, offset - *Run::getOffset()})); }

bool Run::allowsCurve(const Curve& curve) const {
  return curve.kind() == Curve::Kind::line && Parent::allowsCurve(curve);
}
void Run::setCurve(const Curve& curve) {
  // How the run stood has to be read before its curve is replaced. One that stops being upright
  // gets the vertical back as up; one that becomes upright gets an up that keeps x close to the
  // old side.
  const bool stood = leadsUp(*line);
  const Vec side = at(line->start()).x;
  Parent::setCurve(curve);
  if (stood && !leadsUp(curve)) up = XYZ(0, 0, 1);
  keepUp(side);
}

void Run::followLevel() const {
  const Level* level = line ? document().find<Level>(levelId) : nullptr;
  const double rise = level ? ground_.riseOf(*this, levelId, level->elevation, line->from().z) : 0;
  if (rise != 0) document().edit(*this)->line = line->transformed(geo::Trf::move({0, 0, rise}));
}

void Run::regenerate(ADocument& document) const {
  shape_ = nullptr;
  followLevel();
  // Has to come before the early return: when the last own connector is gone, the old tap list
  // must still be emptied.
  renewTaps();
  if (ownConnectors.empty()) return;
  document.overview<Replacements>();
  document.overview<Followers>();  // keeps it at what it is joined to
}

// --- its connectors

// All runs share one list for each domain: their places and sizes are asked for.
static std::span<const Connector> endsOf(Domain domain) {
  // Built once and kept until the program ends, so spans into it stay valid. The domain is the
  // index and has to lie from 0 to 4.
  static const auto all = [] {
    std::array<std::array<Connector, 2>, 5> made;
    for (int d = 0; d < 5; ++d)
      for (int end : {0, 1})
        made[std::size_t(d)][std::size_t(end)] = {.number = end, .domain = Domain(d), .place = {}, .values = {}};
    return made;
  }();
  return all[std::size_t(domain)];
}
static bool isTap(const Connector& c) { return c.number > 1; }

// A span into withTaps_ holds only until renewTaps or addTap changes that list, so don't keep one
// across either.
std::span<const Connector> Run::getConnectors() const {
  return withTaps_.empty() ? endsOf(getDomain()) : std::span<const Connector>(withTaps_);
}
// Leaves out taps none of whose partners exist any more, though their records stay in
// ownConnectors. The ends go in with the first tap, as a filled list has to be complete. Live taps
// 5 and 2 give 0, 1, 2, 5.
void Run::renewTaps() const {
  withTaps_.clear();
  for (const OwnConnector& own : ownConnectors) {
    const auto isThere = [&](const ConnectorId& other) { return document().find(other.ownerId) != nullptr; };
    if (own.number < 2 || std::none_of(own.joined.begin(), own.joined.end(), isThere)) continue;
    if (withTaps_.empty()) withTaps_.assign(endsOf(getDomain()).begin(), endsOf(getDomain()).end());
    withTaps_.push_back(
        {.number = own.number, .domain = getDomain(), .kind = ConnectorType::Curve, .place = {}, .values = {}});
  }
  std::sort(withTaps_.begin(), withTaps_.end(), [](auto& a, auto& b) { return a.number < b.number; });
}
// Takes one above the highest recorded number, at least 2: records 0, 1 and 4 give 5. The tap goes
// into withTaps_ at once so that it can be found before the next regeneration, which drops it if
// nothing is joined.
int Run::addTap() {
  int number = 2;
  for (const OwnConnector& own : ownConnectors) number = std::max(number, own.number + 1);
  document().edit(*this)->ownConnectors.appendOne({number});
  if (withTaps_.empty()) withTaps_.assign(endsOf(getDomain()).begin(), endsOf(getDomain()).end());
  withTaps_.push_back(
      {.number = number, .domain = getDomain(), .kind = ConnectorType::Curve, .place = {}, .values = {}});
  return number;
}

bool Run::hasAtSide(const Vec& point) const {
  const Frame axis = at(line->closest(point).parameter);
  const Vec out = point - axis.origin;
  if (near(axis.origin, getEnd(0), geo::kShortCurve) || near(axis.origin, getEnd(1), geo::kShortCurve)) return false;
  return length(out) > geo::kNear && std::abs(length(out) - getReach(axis, unit(out))) < geo::kShortCurve;
}
// Tests the connector of the copy that has the same number as the original's joined one. It gets a
// new tap only if it touches this run's side; else the copy stays unjoined here.
void Run::branchAgain(const Element& original, const Element& copy) const {
  const Arr<OwnConnector> all = ownConnectors;  // the new one comes to them
  for (const OwnConnector& own : all)
    for (const ConnectorId& to : own.joined) {
      if (own.number < 2 || !(to.ownerId == original.id())) continue;
      copy.regenerate(document());
      const Connector* foot = Connector::find(copy, to.number);
      if (foot && hasAtSide(ConnectorOwner::find(copy)->placeOf(*foot).origin))
        join(*this, document().edit(*this)->addTap(), copy, to.number);
    }
}

// What a tap is joined to.
static std::pair<const Element*, const Connector*> branchAt(const Run& run, const Connector& tap) {
  const std::vector<ConnectorId> joined = getJoined(run, tap.number);
  const Element* owner = joined.empty() ? nullptr : run.document().find(joined[0].ownerId);
  return {owner, owner ? Connector::find(*owner, joined[0].number) : nullptr};
}

// out has to be a unit vector across the line. What isn't round is measured as a rectangle: for
// width 2, height 1 and out at 45 degrees the sides are 1.41 and 0.71 away, and the nearer one
// counts.
double Run::getReach(const Frame& at, const Vec& out) const {
  if (isPlaceholder) return 0;
  const Profile profile = getOuterProfile();
  if (profile.isRound()) return profile.width / 2;
  const double x = dot(out, at.x), y = dot(out, at.y);
  const double byWidth = std::abs(x) > geo::kNear ? profile.width / 2 / std::abs(x) : geo::kFarthest;
  const double byHeight = std::abs(y) > geo::kNear ? profile.height / 2 / std::abs(y) : geo::kFarthest;
  return std::min(byWidth, byHeight);
}

// z points out of the run at each connector, so the start turns x round to reverse it. A tap lies
// where the line is closest to its branch, moved out to the surface, with x along the run. Without
// a branch it goes towards the height.
Frame Run::placeOf(const Connector& connector) const {
  if (!isTap(connector)) {
    const Frame here = at(connector.number ? line->end() : line->start());
    return connector.number ? here : Frame{here.origin, -here.x, here.y};
  }
  const auto [owner, branch] = branchAt(*this, connector);
  const Vec to = branch ? ConnectorOwner::find(*owner)->placeOf(*branch).origin : line->from();
  const Frame here = at(line->closest(to).parameter);
  const Vec away = to - here.origin, across = away - here.z() * dot(away, here.z());
  const Vec out = length(across) > geo::kNear ? unit(across) : here.y;
  return {here.origin + out * getReach(here, out), here.z(), cross(out, here.z())};
}

Run::SizeParameters Run::getSizeParameters() const {
  return {QYN_CURVE_WIDTH_PARAM, QYN_CURVE_HEIGHT_PARAM, QYN_CURVE_DIAMETER_PARAM};
}
// A round end 0.5 wide gives a radius of 0.25, driven by the diameter parameter at a ratio of 0.5.
// A tap hands on its branch's value without a driver, so nothing is resized through it.
std::optional<ConnectorOwner::Given> Run::give(const Connector& connector, BuiltInParameter id) const {
  if (isTap(connector)) {  // as wide as what branches off there
    const auto [owner, branch] = branchAt(*this, connector);
    const auto given = branch ? ConnectorOwner::find(*owner)->give(*branch, id) : std::nullopt;
    return given ? std::optional(Given{given->value, {}}) : std::nullopt;
  }
  const Profile profile = *getProfile();
  const SizeParameters drivers = getSizeParameters();
  if (id == CONNECTOR_PROFILE_TYPE) return Given{int(profile.shape), {}};
  if (id == CONNECTOR_RADIUS && profile.isRound()) return Given{profile.width / 2, drivers.diameter, 0.5};
  if (id == CONNECTOR_WIDTH && !profile.isRound()) return Given{profile.width, drivers.width};
  if (id == CONNECTOR_HEIGHT && !profile.isRound()) return Given{profile.height, drivers.height};
  return {};
}

Err Run::moveConnector(const Connector& connector, const XYZ& to) {
  const Vec there = geo::toVec(to);
  if (isTap(connector) || distance(there, getEnd(1 - connector.number)) < geo::kShortCurve) return Err::Failed;
  setEnd(connector.number, there);
  return Err::None;
}

// --- a hose

std::vector<Vec> QynFlexCurve::getPoints() const {
  const auto* spline = std::get_if<std::shared_ptr<const geo::HermiteSpline>>(&line->shape());
  return spline ? (*spline)->through : std::vector{line->from(), line->to()};
}

// Where it is joined, it begins as the other one leads on.
static std::optional<Vec> tangentAt(const QynFlexCurve& hose, int end) {
  for (const ConnectorId& other : getJoined(hose, end)) {
    const Element& owner = *hose.document().find(other.ownerId);
    // z points out of the other element. The hose sets off that way at its start, but at its end
    // it arrives against it, hence the sign. Only the first joint counts.
    const Vec out = ConnectorOwner::find(owner)->placeOf(*Connector::find(owner, other.number)).z();
    return end ? -out : out;
  }
  return {};
}
Err QynFlexCurve::setPoints(std::vector<Vec> points) {
  if (points.size() < 2) return Err::Failed;
  // Compares neighbours only. The negated test also refuses distances that aren't numbers.
  for (std::size_t i = 0; i + 1 < points.size(); ++i)
    if (!(distance(points[i], points[i + 1]) >= geo::kShortCurve)) return Err::Failed;
  line = Curve::hermite(std::move(points), false, tangentAt(*this, 0), tangentAt(*this, 1));
  return Err::None;
}
bool QynFlexCurve::canReach(int end, const Vec& to) const {
  const std::vector<Vec> points = getPoints();
  return distance(to, end ? points[points.size() - 2] : points[1]) >= geo::kShortCurve;
}
void QynFlexCurve::setEnd(int end, const Vec& to) {
  std::vector<Vec> points = getPoints();
  (end ? points.back() : points.front()) = to;
  setPoints(std::move(points));
}
bool QynFlexCurve::allowsCurve(const Curve& curve) const {
  return curve.kind() == Curve::Kind::hermite && curve.isBound() && curve.length() >= geo::kShortCurve;
}

}  // namespace Vantrel::Engine
