#include "engine/memberEnds/BeamPlan.h"
#include "engine/geometry/planes.h"
#include "engine/geometry/sides.h"
#include "engine/memberEnds/MemberEnds.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec, geo::Vec2;
using Meeting = BeamPlan::Meeting;

namespace {

constexpr double kTouch = 1e-4;             // what overlaps by less than this only touches
constexpr double kLast = 0.01;              // so much of an end has to lie within another one to stop there
constexpr double kMeet = geo::kShortCurve;  // ends that are closer lie in one point
constexpr double kInLine = 0.86;            // cosine of 30 degrees: who turns by less goes on in the other's line
constexpr double kFacing = 0.05;            // a face on which one runs more flatly than this does not stop it

struct Box {
  Frame axes;  // x leads along the member
  Vec low, high;
  Vec corner(int i) const {
    const Vec p{i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
    return axes.at({p.x, p.y}, p.z);
  }
};

// As it is there: a curved one is taken for straight along the tangent.
Box boxAt(const MemberPlace& m, Vec point) {
  const Vec low{0, m.low.u, m.low.v}, high{m.line.length(), m.high.u, m.high.v};
  if (m.line.kind() == geo::Curve::Kind::line) return {m.frame[0], low, high};
  const double t = m.line.closest(point).parameter;
  const geo::Curve::Jet here = m.line.at(t);
  const geo::Trf turn = geo::shortestTurn(m.frame[0].x, unit(here.d1));
  const double before = m.line.length(m.line.start(), t);
  return {{here.point, turn.vector(m.frame[0].x), turn.vector(m.frame[0].y)},
          {-before, low.y, low.z},
          {high.x - before, high.y, high.z}};
}
Box lastOf(const MemberPlace& m, int end) {
  const double from = end ? -kLast : 0;
  return {m.frame[std::size_t(end)], {from, m.low.u, m.low.v}, {from + kLast, m.high.u, m.high.v}};
}

std::array<double, 2> alongOf(const Box& box, Vec way) {
  double least = 1e300, most = -1e300;
  for (int i = 0; i < 8; ++i) {
    const double at = dot(box.corner(i), way);
    least = std::min(least, at), most = std::max(most, at);
  }
  return {least, most};
}
// Whether both fill some room: no direction separates them.
bool overlap(const Box& a, const Box& b) {
  const std::array own{a.axes.x, a.axes.y, a.axes.z()}, others{b.axes.x, b.axes.y, b.axes.z()};
  const auto isBetween = [&](Vec way) {
    if (length(way) < geo::kParallel) return false;
    const auto one = alongOf(a, unit(way)), other = alongOf(b, unit(way));
    return one[1] < other[0] + kTouch || other[1] < one[0] + kTouch;
  };
  for (const Vec x : own)
    if (isBetween(x)) return false;
  for (const Vec y : others)
    if (isBetween(y)) return false;
  for (const Vec x : own)
    for (const Vec y : others)
      if (isBetween(cross(x, y))) return false;
  return true;
}

struct Face {
  Vec point, normal;  // out of the member
};
std::vector<Face> facesOf(const Box& box, bool withEnds) {
  const Vec y = box.axes.y, z = box.axes.z(), o = box.axes.origin;
  std::vector<Face> all{
      {o + y * box.low.y, -y}, {o + y * box.high.y, y}, {o + z * box.low.z, -z}, {o + z * box.high.z, z}};
  if (withEnds) {
    all.push_back({o + box.axes.x * box.low.x, -box.axes.x});
    all.push_back({o + box.axes.x * box.high.x, box.axes.x});
  }
  return all;
}

// Each face of a box keeps others out of it. This one takes the least of whoever comes that way.
std::optional<Frame> sideTowards(const Box& other, Vec end, Vec out, bool withEnds) {
  std::optional<Frame> side;
  double most = -1e300, squarest = 0;
  for (const Face& f : facesOf(other, withEnds)) {
    const double facing = -dot(f.normal, out);
    if (!(facing > kFacing)) continue;
    const double at = dot(f.normal, end - f.point) / facing;
    // Where the line goes in at an edge, a hair would decide between two faces.
    if (at < most - geo::kNear || (at < most + geo::kNear && facing < squarest + geo::kNear)) continue;
    most = at, squarest = facing, side = Frame::onNormal(f.point, -f.normal);
  }
  return side;
}
std::optional<Frame> farSideOf(const Box& other, Vec out) {
  std::optional<Frame> side;
  double most = kFacing;
  for (const Face& f : facesOf(other, false))
    if (const double away = dot(f.normal, out); away > most + geo::kNear)
      most = away, side = Frame::onNormal(f.point, f.normal);
  return side;
}

// How far a section reaches along a direction from the end of the line.
std::array<double, 2> widthOf(const MemberPlace& m, int end, Vec way) {
  const Frame& f = m.frame[std::size_t(end)];
  const double y = dot(f.y, way), z = dot(f.z(), way);
  return {std::min(y * m.low.u, y * m.high.u) + std::min(z * m.low.v, z * m.high.v),
          std::max(y * m.low.u, y * m.high.u) + std::max(z * m.low.v, z * m.high.v)};
}

// Through the corner of both inner sides and that of the outer ones, so that widths may differ.
Frame mitreOf(const MemberPlace& m, int end, const MemberPlace& other, int endOfOther) {
  const Vec own = -m.out(end), its = -other.out(endOfOther), at = m.end(end);
  const Vec up = unit(cross(own, its)), toIts = cross(up, own), toOwn = cross(its, up);  // each into the corner
  const auto a = widthOf(m, end, toIts), b = widthOf(other, endOfOther, toOwn);
  const auto corner = [&](double fromOwn, double fromIts) {  // so far from both lines
    const double sine = dot(toIts, its);
    return at + own * ((fromIts + fromOwn * dot(own, its)) / sine) + toIts * fromOwn;
  };
  const Vec inner = corner(a[1], b[1]), outer = corner(a[0], b[0]);
  const Vec way = length(inner - outer) > geo::kNear ? unit(inner - outer) : unit(own + its);
  const Vec normal = cross(up, way);
  return Frame::onNormal(inner, dot(normal, own) > 0 ? -normal : normal);
}

bool goesOnIn(const MemberPlace& m, int end, const MemberPlace& other, int endOfOther) {
  const Vec own = m.out(end), its = other.out(endOfOther);
  if (dot(own, its) < -kInLine) return true;
  // Rafters at a ridge, however steep, as long as nobody has said which of them goes on.
  const auto isTold = [](const MemberPlace& member, int number) {
    return member.extending[std::size_t(number)] != MemberEnd::AsUsual;
  };
  if (m.kind != other.kind || isTold(m, end) || isTold(other, endOfOther)) return false;
  constexpr double kUpright = 0.3;  // as seen from above, such a one leads nowhere
  const Vec ownWay{own.x, own.y, 0}, itsWay{its.x, its.y, 0};
  const double both = length(ownWay) * length(itsWay);
  return std::min(length(ownWay), length(itsWay)) > kUpright && dot(ownWay, itsWay) < -kInLine * both;
}
// Both turn by half of the bend.
Frame bendOf(const MemberPlace& m, int end, const MemberPlace& other, int endOfOther) {
  return Frame::onNormal(m.end(end), m.out(end) - other.out(endOfOther));
}

}  // namespace

static Vec cornerOf(const MemberPlace& m, int end, int number) {  // of its section, at the end of the line
  const Frame& f = m.frame[std::size_t(end)];
  return f.origin + f.y * (number & 1 ? m.high.u : m.low.u) + f.z() * (number & 2 ? m.high.v : m.low.v);
}
// How far each edge of the section goes beyond the end of the line, before one of these planes stops it.
static std::array<double, 4> edgesUpTo(const MemberPlace& m, int end, std::span<const Frame> planes) {
  std::array<double, 4> edges{};
  for (int i = 0; i < 4; ++i) {
    double& at = edges[std::size_t(i)] = planes.empty() ? 0 : 1e300;
    for (const Frame& plane : planes)
      at = std::min(at, -plane.height(cornerOf(m, end, i)) / dot(plane.z(), m.out(end)));
  }
  return edges;
}

BeamEndCut cutAlong(const MemberPlace& m, int end, std::vector<Frame> planes) {
  BeamEndCut cut;
  if (planes.empty()) return cut;
  const std::array<double, 4> edges = edgesUpTo(m, end, planes);
  cut.reach = *std::max_element(edges.begin(), edges.end());
  if (std::abs(cut.reach) < geo::kNear) cut.reach = 0;
  std::erase_if(planes, [&](const Frame& plane) { return length(cross(plane.z(), m.out(end))) < geo::kNear; });
  cut.planes = std::move(planes);
  return cut;
}

geo::Outline MemberPlace::reach() const {
  geo::Outline box;
  if (line.kind() == geo::Curve::Kind::line && frame[0].x == frame[1].x) {
    for (const Frame& f : frame)
      for (const double y : {low.u, high.u})
        for (const double z : {low.v, high.v}) box.add(f.origin + f.y * y + f.z() * z);
    return box.grown(kTouch);
  }
  for (const Vec p : line.tessellate()) box.add(p);
  return box.grown(std::max(std::hypot(low.u, low.v), std::hypot(high.u, high.v)) + geo::kSag);
}

// --- what stands there

void BeamPlan::put(const MemberPlace& place) {
  const auto [known, isNew] = slots_.try_emplace(place.id.get_IntegerValue(), int(places_.size()));
  const geo::Outline box = place.reach();
  if (!isNew) grid_.move(known->second, boxes_[std::size_t(known->second)], box);
  else {
    if (free_.empty()) places_.emplace_back(), boxes_.emplace_back();
    else known->second = free_.back(), free_.pop_back();
    grid_.insert(known->second, box);
  }
  places_[std::size_t(known->second)] = place;
  boxes_[std::size_t(known->second)] = box;
}
void BeamPlan::remove(ElementId id) {
  const auto known = slots_.find(id.get_IntegerValue());
  if (known == slots_.end()) return;
  grid_.erase(known->second, boxes_[std::size_t(known->second)]);
  free_.push_back(known->second);
  slots_.erase(known);
}
const MemberPlace* BeamPlan::find(ElementId id) const {
  const auto known = slots_.find(id.get_IntegerValue());
  return known == slots_.end() ? nullptr : &places_[std::size_t(known->second)];
}
void BeamPlan::eachNear(const geo::Outline& box, FunctionRef<void(const MemberPlace&)> f) const {
  grid_.eachNear(box, [&](int slot) {
    if (boxes_[std::size_t(slot)].intersects(box)) f(places_[std::size_t(slot)]);
  });
}

// --- who meets

// In one point, and neither lies upon the other.
bool BeamPlan::meets(const MemberPlace& a, int endOfA, const MemberPlace& b, int endOfB) const {
  if (distance(a.end(endOfA), b.end(endOfB)) > kMeet || a.id == b.id) return false;
  if (a.kind == MemberPlace::Column || b.kind == MemberPlace::Column || !isThere_(b.stay, a.stay)) return false;
  const Vec up = cross(a.out(endOfA), b.out(endOfB));
  if (length(up) < geo::kNear) return dot(a.out(endOfA), b.out(endOfB)) < 0;
  const auto one = widthOf(a, endOfA, unit(up)), other = widthOf(b, endOfB, unit(up));
  return one[1] > other[0] + kTouch && other[1] > one[0] + kTouch;
}

bool BeamPlan::stopsAt(const MemberPlace& place, int end, const MemberPlace& other) const {
  if (other.kind == MemberPlace::Brace || other.id == place.id || place.kind == MemberPlace::Column ||
      !isThere_(other.stay, place.stay))
    return false;
  const Vec at = place.end(end);
  if (other.kind != MemberPlace::Column)
    for (const int its : {0, 1})
      if (distance(at, other.end(its)) <= kMeet) return false;
  if (!overlap(lastOf(place, end), boxAt(other, at))) return false;
  // Where each ends within the other, the elder one goes on.
  if (other.kind == MemberPlace::Column || place.kind == MemberPlace::Brace || other.id < place.id) return true;
  for (const int its : {0, 1})
    if (overlap(lastOf(other, its), boxAt(place, other.end(its)))) return false;
  return true;
}

Meeting BeamPlan::meetingAt(const MemberPlace& place, int end) const {
  Meeting meeting;
  geo::Outline here;
  const Box last = lastOf(place, end);
  for (int i = 0; i < 8; ++i) here.add(last.corner(i));
  here.add(place.end(end));
  meeting.ends.push_back({&place, end, false});
  eachNear(here.grown(kMeet), [&](const MemberPlace& other) {
    if (other.id == place.id) return;
    for (const int its : {0, 1})
      if (meets(place, end, other, its)) meeting.ends.push_back({&other, its, false});
    if (stopsAt(place, end, other)) meeting.passing.push_back(&other);
  });
  const auto told = [](const Meeting::End& e) { return e.member->extending[std::size_t(e.number)]; };
  const auto isBrace = [](const Meeting::End& e) { return e.member->kind == MemberPlace::Brace; };
  std::sort(meeting.ends.begin(), meeting.ends.end(),
            [](const auto& a, const auto& b) { return a.member->id < b.member->id; });
  bool isEldest = meeting.ends.size() > 1;
  for (Meeting::End& e : meeting.ends) {
    if (isBrace(e)) continue;
    e.isExtended = told(e) == MemberEnd::Always || (told(e) == MemberEnd::AsUsual && isEldest);
    if (told(e) != MemberEnd::Never) isEldest = false;
  }
  std::stable_sort(meeting.ends.begin(), meeting.ends.end(), [&](const auto& a, const auto& b) {
    return std::pair(isBrace(a), !a.isExtended) < std::pair(isBrace(b), !b.isExtended);
  });
  // Whoever goes on in the line of the first one is as good as a part of it.
  const Meeting::End first = meeting.ends[0];
  std::stable_partition(meeting.ends.begin() + 1, meeting.ends.end(),
                        [&](const auto& e) { return goesOnIn(*first.member, first.number, *e.member, e.number); });
  std::sort(meeting.passing.begin(), meeting.passing.end(), [](auto* a, auto* b) { return a->id < b->id; });
  return meeting;
}

// --- what each leaves of the others

namespace {

// An end as the planes leave it that have been found so far.
struct Left {
  const MemberPlace& member;
  int end;
  std::vector<Frame> planes{};  // nothing of it lies above these; none: it ends square

  void stopAt(const std::optional<Frame>& plane) {
    if (plane && dot(plane->z(), member.out(end)) > geo::kNear) planes.push_back(*plane);
  }
  bool isOutside(const Face& f) const {
    if (dot(f.normal, member.out(end)) > geo::kParallel) return false;  // further back it would come in
    const auto endsOutside = [&](std::span<const Frame> some) {         // of the planes: others may leave less
      const std::array<double, 4> edges = edgesUpTo(member, end, some);
      for (int i = 0; i < 4; ++i)
        if (dot(cornerOf(member, end, i) + member.out(end) * edges[std::size_t(i)] - f.point, f.normal) < -kTouch)
          return false;
      return true;
    };
    if (planes.empty()) return endsOutside({});
    return std::any_of(planes.begin(), planes.end(), [&](const Frame& plane) { return endsOutside({&plane, 1}); });
  }
  std::vector<Face> faces() const {
    std::vector<Face> all = facesOf(boxAt(member, member.end(end)), true);
    if (planes.empty()) return all;
    all.erase(all.end() - (end ? 1 : 2));  // it ends at these instead
    for (const Frame& plane : planes) all.push_back({plane.origin, plane.z()});
    return all;
  }
};

// Whether there is room behind all of these faces: then one of them bounds it.
bool haveRoomBehind(const std::vector<Face>& faces) {
  const auto height = [](const Face& f, Vec p) { return dot(p - f.point, f.normal) + kTouch / 2; };
  std::vector<Vec> piece, rest;
  for (const Face& own : faces) {
    const Frame plane = Frame::onNormal(own.point - own.normal * (kTouch / 2), own.normal);
    constexpr double kAll = 1e4;
    piece = {plane.at({-kAll, -kAll}), plane.at({kAll, -kAll}), plane.at({kAll, kAll}), plane.at({-kAll, kAll})};
    for (const Face& other : faces) {
      if (&other == &own) continue;
      rest.clear();
      for (const auto& [from, to] : geo::sidesOf(piece)) {
        const double a = height(other, from), b = height(other, to);
        if (a <= geo::kNear) rest.push_back(from);
        if ((a <= geo::kNear) != (b <= geo::kNear)) rest.push_back(from + (to - from) * (a / (a - b)));
      }
      std::swap(piece, rest);
    }
    if (!piece.empty()) return true;
  }
  return false;
}
bool shareRoom(const Left& a, const Left& b) {
  std::vector<Face> faces = a.faces();
  const std::vector<Face> others = b.faces();
  // Most lie beside each other, and that is soon seen.
  if (std::any_of(faces.begin(), faces.end(), [&](const Face& f) { return b.isOutside(f); })) return false;
  if (std::any_of(others.begin(), others.end(), [&](const Face& f) { return a.isOutside(f); })) return false;
  faces.insert(faces.end(), others.begin(), others.end());
  return haveRoomBehind(faces);
}

// Any face of what is left of the other one keeps this one out of it: that at which most of this one stays.
std::optional<Frame> sideThatLeavesMost(const Left& own, const Left& other) {
  std::optional<Frame> side;
  double most = -1e300;
  std::vector<Face> faces = facesOf(boxAt(other.member, own.member.end(own.end)), false);
  for (const Frame& plane : other.planes) faces.push_back({plane.origin, plane.z()});
  for (const Face& f : faces) {
    if (!(-dot(f.normal, own.member.out(own.end)) > kFacing)) continue;
    std::vector<Frame> planes = own.planes;
    planes.push_back(Frame::onNormal(f.point, -f.normal));
    double stays = 0;
    for (const double edge : edgesUpTo(own.member, own.end, planes)) stays += edge;
    if (stays > most + geo::kNear) most = stays, side = planes.back();
  }
  return side;
}

// Stopped by what passes there: at the side that leaves most of its section, which may hang below its line. Of a deep
// one that slopes, the middle may pass above or below, and an edge comes in at the side.
Left stoppedBy(const std::vector<const MemberPlace*>& passing, const Meeting::End& e) {
  Left left{*e.member, e.number};
  const MemberPlace& m = *e.member;
  const Frame& f = m.frame[std::size_t(e.number)];
  const Vec at = m.end(e.number), middle = at + f.y * ((m.low.u + m.high.u) / 2);
  const auto isLess = [](double a, double b) { return std::abs(a) < std::abs(b) - geo::kNear; };
  for (const MemberPlace* other : passing) {
    const Box box = boxAt(*other, at);
    std::optional<Frame> best;
    for (const double height : {(m.low.v + m.high.v) / 2, m.low.v, m.high.v}) {
      const std::optional<Frame> side = sideTowards(box, middle + f.z() * height, m.out(e.number), true);
      const bool isUpright = side && best && isLess(side->z().z, best->z().z);
      if (!best || (isUpright && isLess(dot(side->z(), f.z()), dot(best->z(), f.z())))) best = side;
    }
    left.stopAt(best);
  }
  return left;
}
bool isFarFrom(const Left& own, const Meeting::End& other) {  // however far that one may go on there
  const MemberPlace& m = *other.member;
  const Vec out = m.out(other.number), beyond = out * length(m.high - m.low);
  return !shareRoom(own, {m, other.number, {Frame::onNormal(m.end(other.number) + beyond, out)}});
}

// Two that end in one point, by themselves there or with somebody who passes. True: they meet in a mitre, or go on in
// one line.
struct Terms {
  bool areFree, isMitre, isFirst;  // the first of all that are free goes on
};
bool comeToTerms(Left& one, Left& other, const Terms& terms) {
  const bool areInLine = goesOnIn(one.member, one.end, other.member, other.end);
  if (areInLine || terms.isMitre) {
    if (!terms.areFree && !shareRoom(one, other)) return false;
    const auto between = areInLine ? bendOf : mitreOf;
    one.stopAt(between(one.member, one.end, other.member, other.end));
    other.stopAt(between(other.member, other.end, one.member, one.end));
    return true;
  }
  if (terms.areFree && terms.isFirst) {
    const Vec at = other.member.end(other.end);
    other.stopAt(sideTowards(boxAt(one.member, at), at, other.member.out(other.end), false));
  } else if (shareRoom(one, other)) other.stopAt(sideThatLeavesMost(other, one));
  return false;
}

void goOnPast(const std::vector<Left>& others, Left& first) {  // to the far side of all that do not go on in its line
  const Vec out = first.member.out(first.end), at = first.member.end(first.end);
  for (const Left& other : others)
    if (other.member.id != first.member.id && dot(out, other.member.out(other.end)) < kInLine)
      first.stopAt(farSideOf(boxAt(other.member, at), out));
}

}  // namespace

// All stop first at what passes. Then, in their order, each gives way to those before it with which it would still
// share room: these stop there, too, and do not go on as their sides would.
BeamEndCut BeamPlan::cutOf(const MemberPlace& place, int end) const {
  if (place.kind == MemberPlace::Column) return {};
  const Meeting meeting = meetingAt(place, end);
  if (meeting.ends.size() == 1 && meeting.passing.empty()) return {};
  const auto isOwn = [&](const Meeting::End& e) { return e.member->id == place.id && e.number == end; };
  const auto own = std::find_if(meeting.ends.begin(), meeting.ends.end(), isOwn);
  const Left beside = stoppedBy(meeting.passing, *own);
  const auto isApart = [&](const Meeting::End& e) { return isOwn(e) || isFarFrom(beside, e); };
  if (!meeting.passing.empty() && std::all_of(meeting.ends.begin(), meeting.ends.end(), isApart))
    return cutAlong(place, end, beside.planes);

  bool areFree = meeting.passing.empty();  // with a column or another beam there, nobody goes on to the far side
  std::vector<Left> all;
  for (const Meeting::End& e : meeting.ends) {
    const auto passing = isOwn(e) ? meeting.passing : meetingAt(*e.member, e.number).passing;
    all.push_back(stoppedBy(passing, e));
    areFree = areFree && passing.empty();
  }
  const bool isMitred = areFree && meeting.extended() == 2;
  bool hasPartner = false;
  for (std::size_t i = 1; i < all.size(); ++i)
    for (std::size_t before = 0; before < i; ++before) {
      const bool isMitre = isMitred && meeting.ends[before].isExtended && meeting.ends[i].isExtended;
      const bool arePartners = comeToTerms(all[before], all[i], {areFree, isMitre, before == 0});
      hasPartner = hasPartner || (arePartners && before == 0);
    }
  if (areFree && meeting.ends[0].isExtended && !hasPartner) goOnPast(all, all[0]);
  return cutAlong(place, end, std::move(all[std::size_t(own - meeting.ends.begin())].planes));
}

}  // namespace Vantrel::Engine
