/*
 * Finds the grid of a curtain wall from the bodies of its parts. The constructor lays the parts
 * flat on the face, bars as middle lines and the others as fronts, and gathers the sides of panels
 * that do not lie on the border. From these it takes first how far both families of lines lean,
 * then where they lie. getOutline works on the same fronts, sides and angles, and gives regions
 * only where lines cannot tell the shape of the glass.
 */
#include "engine/ifcplans/CurtainPlan.h"
#include <numeric>
#include "engine/ifcfile/faces.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

static constexpr double kSeam = 0.003,  // so far apart, two sides are in one place: files have whole millimetres
    kJoint = 0.1,                       // panels can end so far from the bars that hold them, or from each other
    kStraight = 0.005;                  // sides that are turned against each other by less run one way

// --- one part, seen on the face

// Where a part lies on the face. On a round one, it is flat all the same, and stands on a chord: so its points are told
// along that, as long as the face is there.
class ChordPlace {
  // On a flat face this is just its plane, with middle_ 0 and stretch_ 1. On a round one it
  // touches the arc where the middle of the part lies, and middle_ is the u of that place.
  geo::Frame plane_;
  double middle_ = 0, stretch_ = 1;
public:
  ChordPlace(const GridFace& face, const IFCBody& body) : plane_(face.plane) {
    if (!face.bend) return;
    const geo::Outline box = body.box();
    middle_ = face.placeOf((box.min + box.max) / 2).u;
    plane_ = {face.at({middle_, 0}), unit(face.bend->at(face.bend->parameterAt(middle_)).d1), face.plane.y};
    Interval along, out;
    for (const Vec p : body.points) along.add(plane_.in(p).u), out.add(plane_.height(p));
    constexpr double kPlain = 1;  // so wide, it is as long as its arc
    const auto placeAt = [&](double x) { return face.placeOf(plane_.at({x, 0}, out.middle())).u; };
    // Lengths on the chord become lengths on the face: a panel 2 m wide whose ends lie 2.02 apart
    // in u gets 1.01. Narrow parts keep 1.
    if (along.size() > kPlain) stretch_ = (placeAt(along.to) - placeAt(along.from)) / along.size();
  }
  Vec2 placeOf(Vec p) const {
    const Vec2 at = plane_.in(p);
    return {middle_ + at.u * stretch_, at.v};
  }
  Vec getNormal() const { return plane_.z(); }  // u, v and this are a right-handed frame
};

static std::vector<geo::Region> frontOf(const IFCBody& body, const ChordPlace& place) {
  Outlines outlines(kExact, false);
  for (const IFCFace& f : body.faces) {
    const Vec spread = areaVector(f);
    if (length(spread) < geo::kNear * geo::kNear) continue;
    IFCFace flat;
    for (const std::vector<Vec>& loop : f) {
      flat.emplace_back();
      for (const Vec p : loop) {
        const Vec2 at = place.placeOf(p);
        flat.back().push_back({at.u, at.v, 0});
      }
    }
    // Only faces that look out of the front count, up to about 25 degrees off; the back and the
    // edges of a body stay out.
    if (dot(unit(spread), place.getNormal()) > 0.9) outlines.add(flat, {});
  }
  std::vector<geo::Region> front = outlines.regions().value_or(std::vector<geo::Region>());
  std::erase_if(front, [](geo::Region& r) { return !simplify(r, kExact); });
  return front;
}

// Its middle line runs as the longest edge of its body does.
static void showBar(CurtainPlan::Shown& bar, const IFCBody& body, const ChordPlace& place) {
  Vec2 way = longestEdgeOf(body.faces, kSeam, [&](Vec p) { return place.placeOf(p); });
  // Without a usable edge, the diagonal of the box has to do, so the caller must have put that
  // into low and high before.
  if (length(way) < geo::kShortCurve) way = bar.high - bar.low;
  const Vec2 along = way * (1 / std::max(length(way), geo::kNear)), left{-along.v, along.u};
  Interval reach, across;
  for (const Vec p : body.points) {
    const Vec2 at = place.placeOf(p);
    reach.add(dot(at, along)), across.add(dot(at, left));
  }
  // A post from u 0 to 0.05 and v 0 to 3 whose edge runs up has along {0, 1} and left {-1, 0}:
  // across goes from -0.05 to 0, half is 0.025, and the line goes from {0.025, 0} to {0.025, 3}.
  bar.half = across.size() / 2;
  bar.low = along * reach.from + left * across.middle(), bar.high = along * reach.to + left * across.middle();
}

static bool liesOnBorder(const GridFace& face, Vec2 from, Vec2 to, double within = kSeam) {
  bool isSo = false;
  const auto look = [&](const geo::Ring& ring) {
    for (std::size_t i = 0; i < ring.size() && !isSo; ++i) {
      const Vec2 start = ring[i].at, way = ring[(i + 1) % ring.size()].at - start;
      const double size = length(way);
      const auto isOn = [&](Vec2 p) {
        const double along = dot(p - start, way) / size;
        // way is no unit vector: the cross product is the distance times size, and so is the
        // limit.
        return std::abs(cross(way, p - start)) < within * size && along > -kSeam && along < size + kSeam;
      };
      isSo = size > geo::kShortCurve && isOn(from) && isOn(to);
    }
  };
  geo::eachRing(face.area, look);
  geo::eachRing(face.openings, look);
  return isSo;
}

CurtainPlan::CurtainPlan(const Parts& parts, const GridFace& face) {
  for (const CurtainPart* const part : parts) {
    const ChordPlace place(face, part->body);
    Interval u, v;
    for (const Vec p : part->body.points) {
      const Vec2 at = place.placeOf(p);
      u.add(at.u), v.add(at.v);
    }
    Shown& shown = shown_.emplace_back(Shown{part, {}, {u.from, v.from}, {u.to, v.to}});
    if (part->kind == CurtainPart::Bar) {
      showBar(shown, part->body, place);
      const Vec2 quarter = (shown.high - shown.low) * 0.25;  // at corners it reaches over others, or ends before them
      // Tried at a quarter and three quarters of its length. A bar can stand with its outer side
      // on the border, its middle half its width away, so a little more than that is allowed.
      shown.isOnBorder = liesOnBorder(face, shown.low + quarter, shown.high - quarter, 1.2 * shown.half);
    } else shown.front = frontOf(part->body, place);
    if (part->kind != CurtainPart::Insert) continue;
    // A door fills its place, with the slits between its leaves.
    if (shown.front.size() > 1)
      shown.front = {{{{shown.low}, {{shown.high.u, shown.low.v}}, {shown.high}, {{shown.low.u, shown.high.v}}}, {}}};
    for (geo::Region& r : shown.front) r.holes.clear();
  }
  // Where there are panels, the sides of walls and inserts are not used for lines; without any,
  // they are all there is to go by.
  const bool hasPanels = std::ranges::any_of(parts, [](const auto* p) { return p->kind == CurtainPart::Panel; });
  for (const Shown& shown : shown_) {
    if (shown.part->kind == CurtainPart::Bar || (hasPanels && shown.part->standsBetweenBars())) continue;
    geo::eachRing(shown.front, [&](const geo::Ring& ring) {
      for (const auto& [a, b] : sidesOf(ring))
        if (const Side s{a, b}; !liesOnBorder(face, s.from, s.to)) sides_.push_back(s);
    });
  }
  // The order matters: angleOf needs all of sides_, and linesOf reads the angles of both families.
  // It hands its own angle on in what it returns, so u_.angle is still there for v_.
  u_.angle = angleOf(true), v_.angle = angleOf(false);
  u_ = linesOf(true, face), v_ = linesOf(false, face);
}

// --- where lines lie

std::vector<CurtainPlan::Mark> CurtainPlan::marksAlong(const GridDirection& way) const {
  // Sides that run along way, off by at most 5 mm in a metre, become marks, and those in one place
  // are joined. The result is sorted, as the searches in placesAlong need it.
  std::vector<Mark> all, marks;
  for (const Side& s : sides_) {
    const Vec2 side = s.to - s.from;
    const double size = dot(side, way.along), at = way.positionOf((s.from + s.to) * 0.5);
    if (std::abs(size) < geo::kShortCurve || std::abs(dot(side, way.normal)) > kStraight * std::abs(size)) continue;
    // A panel lies on the left of its sides.
    const bool isBefore = cross(way.along, way.normal) * size < 0;
    // With along to the right and normal up, a side that runs to the right has its panel above, so
    // its length goes to behind; one that runs to the left goes to before.
    all.push_back({at, isBefore ? std::abs(size) : 0, isBefore ? 0 : std::abs(size)});
  }
  std::ranges::sort(all, {}, &Mark::at);
  for (const Mark& m : all) {
    // Measured from the first mark of a place, so that places do not creep: of 1.000, 1.002 and
    // 1.004, the third begins a new one.
    if (marks.empty() || m.at - marks.back().at > kSeam) {
      marks.push_back(m);
      continue;
    }
    marks.back().before += m.before, marks.back().behind += m.behind;
  }
  return marks;
}

// Lines can lean, all that run one way alike: then panels lie on both sides of them, and not of a border that leans.
double CurtainPlan::angleOf(bool isU) const {
  // Sides are put in groups of like angle, and the longest groups that lean are tried as the angle
  // of the whole family. The one with the longest seams wins, if it beats upright lines; a tie
  // keeps 0.
  struct Turn {
    double angle, size;
  };
  constexpr double kLeast = 1e-3, kSame = 1e-3;
  constexpr std::size_t kMost = 8;
  std::vector<Turn> all, turns;
  for (const Side& s : sides_) {
    const Vec2 side = s.to - s.from;
    // Lines along u lean by atan(v / u), those along v by atan(-u / v), both counterclockwise.
    // Below, only sides within 45 degrees pass, so along is not 0 there.
    const double across = isU ? side.v : -side.u, along = isU ? side.u : side.v;
    if (std::abs(across) < std::abs(along)) all.push_back({std::atan(across / along), length(side)});
  }
  std::ranges::sort(all, {}, &Turn::angle);
  for (std::size_t i = 0, end; i < all.size(); i = end) {
    double size = 0, sum = 0;
    for (end = i; end < all.size() && all[end].angle - all[i].angle < kSame; ++end)
      size += all[end].size, sum += all[end].size * all[end].angle;
    // The mean is weighted by length: 3 m at 0.1000 and 1 m at 0.1004 give 0.1001.
    if (std::abs(sum / size) > kLeast) turns.push_back({sum / size, size});
  }
  std::ranges::sort(turns, std::greater(), &Turn::size);
  turns.resize(std::min(turns.size(), kMost));
  const auto seamsAt = [&](double angle) {
    double sum = 0;
    for (const Mark& m : marksAlong(GridDirection::of(isU, angle))) sum += std::min(m.before, m.behind);
    return sum;
  };
  double best = 0, most = turns.empty() ? 0 : seamsAt(0);
  for (const Turn& t : turns)
    if (const double seams = seamsAt(t.angle); seams > most + geo::kShortCurve) best = t.angle, most = seams;
  return best;
}

// Sorted by position, because placesAlong joins neighbours. With 0.06 as the widest, a bar shorter
// than 0.09 is passed over.
std::vector<CurtainPlan::Bar> CurtainPlan::barsAlong(const GridDirection& way) const {
  double widest = 0;  // of some, only a short end is left: they are wider than long
  for (const Shown& s : shown_) widest = std::max(widest, 2 * s.half);
  std::vector<Bar> bars;
  for (const Shown& s : shown_) {
    const Vec2 axis = s.high - s.low;
    if (s.part->kind != CurtainPart::Bar || length(axis) < 1.5 * widest) continue;
    if (std::abs(dot(axis, way.normal)) > kStraight * length(axis)) continue;
    const double from = dot(s.low, way.along), to = dot(s.high, way.along);
    bars.push_back({way.positionOf(s.getMiddle()), s.half, std::min(from, to), std::max(from, to), s.isOnBorder});
  }
  std::ranges::sort(bars, {}, &Bar::at);
  return bars;
}

// Where panels meet, and in the middle of bars. Some programs let panels end at the sides of their bars.
std::vector<double> CurtainPlan::placesAlong(const GridDirection& way, const GridDirection& others) const {
  // Where panels reach into bars, their edges are the lines, and a bar adds one only if no edge
  // lies within it. Where they stop beside bars, the middles of the bars are the lines, and the
  // edges near them are taken away.
  std::vector<Mark> marks = marksAlong(way);
  std::vector<Bar> bars = barsAlong(way);
  const auto marksWithin = [&](double from, double to) {
    const auto first = std::ranges::lower_bound(marks, from, {}, &Mark::at);
    return std::ranges::subrange(first, std::ranges::lower_bound(first, marks.end(), to, {}, &Mark::at));
  };
  // One bar with a seam in it, or an edge on its middle, decides for all. An edge that just
  // touches the side of a bar does not count.
  const bool reachIntoBars = marks.empty() || std::ranges::any_of(bars, [&](const Bar& b) {
                               const auto there = marksWithin(b.at - b.half + kSeam, b.at + b.half - kSeam);
                               return std::ranges::any_of(
                                   there, [&](const Mark& m) { return m.isSeam() || std::abs(m.at - b.at) < kSeam; });
                             });
  const auto leaveTo = [&](double at, double half) {  // glass ends beside a bar: there is no other line
    const auto held = marksWithin(at - half - kJoint, at + half + kJoint);
    marks.erase(held.begin(), held.end());
  };
  // Bars on the border take away the marks beside them but give no place, so this has to come
  // before they are erased.
  for (const Bar& b : bars)
    if (!reachIntoBars && b.isOnBorder) leaveTo(b.at, b.half);
  std::vector<double> places;
  std::erase_if(bars, &Bar::isOnBorder);
  // Where panels stop beside bars, two bars at 2.00 and 2.05 are one line at 2.025; otherwise only
  // those within kSeam are joined.
  const double same = reachIntoBars || bars.empty() ? kSeam : kJoint;
  for (std::size_t i = 0, end; i < bars.size(); i = end) {
    double sum = 0, half = 0;
    for (end = i; end < bars.size() && bars[end].at - bars[i].at < same; ++end)
      sum += bars[end].at, half = std::max(half, bars[end].half);
    const double at = sum / double(end - i);
    if (reachIntoBars) {
      if (marksWithin(at - half, at + half).empty()) places.push_back(at);
      continue;
    }
    places.push_back(at);
    leaveTo(at, half);
  }
  for (std::size_t i = 0; i < marks.size(); ++i) {
    // Glass can meet glass without a bar: edges at 3.00 and 3.02, with panels only before the
    // first and behind the second, give one line at 3.01.
    const bool isJoint = !reachIntoBars && i + 1 < marks.size() && marks[i + 1].at - marks[i].at < kJoint &&
                         !marks[i].isSeam() && !marks[i + 1].isSeam() && marks[i].before > 0 && marks[i + 1].behind > 0;
    places.push_back(isJoint ? (marks[i].at + marks[i + 1].at) / 2 : marks[i].at);
    i += isJoint;
  }
  const bool isUpright = std::min(std::abs(way.along.u), std::abs(way.along.v)) < geo::kNear;
  if (reachIntoBars && isUpright) {  // bars that go through end at each line, even where that has a gap
    std::vector<Bar> across = barsAlong(others);
    std::ranges::sort(across, {}, [](const Bar& b) { return std::pair(std::llround(b.at / kSeam), b.from); });
    // Bars on one line are neighbours here, in order of their start. Where one begins at the end
    // of the last, a line crosses, though no panel may show it.
    for (std::size_t i = 1; i < across.size(); ++i)
      if (const double at = across[i].from;
          std::abs(across[i].at - across[i - 1].at) < kSeam && std::abs(at - across[i - 1].to) < kSeam)
        places.push_back(way.positionOf(others.at(across[i].at, at)));
  }
  std::ranges::sort(places);
  const auto again = std::ranges::unique(places, [](double a, double b) { return b - a < kSeam; });
  places.erase(again.begin(), again.end());
  return places;
}

// Sides that run as no line does, or that others would have to go through the midst of panels.
bool CurtainPlan::isCut() const {
  // A side passes if it runs as either family does, or upright or level although its family leans.
  const GridDirection ways[]{GridDirection::of(false, v_.angle), GridDirection::of(true, u_.angle)};
  for (const Side& s : sides_) {
    const Vec2 side = s.to - s.from;
    const auto runsAlong = [&](const GridDirection& way) {
      return std::abs(dot(side, way.normal)) < kStraight * length(side) + kSeam;
    };
    const auto isUpright = [&] { return std::min(std::abs(side.u), std::abs(side.v)) < kSeam; };
    if (!std::ranges::any_of(ways, runsAlong) && !isUpright()) return true;
  }
  for (const GridDirection& way : ways)
    for (const Mark& m : marksAlong(way)) {
      if (m.isSeam()) continue;
      const auto reachOf = [&](const Shown& s) {
        Interval reach;
        for (const geo::Region& r : s.front)
          for (const geo::Side& side : r.outer) reach.add(way.positionOf(side.at));
        return reach;
      };
      bool isThrough = false, isBesideDoor = false;
      for (const Shown& s : shown_) {
        const Interval reach = reachOf(s);
        // A line at an edge with panels on one side only must not split a panel elsewhere: one
        // from 0 to 1.5 is split between 0.1 and 1.4. It is let pass if a wall or an insert ends
        // within 0.3 of it.
        isThrough |= s.part->kind == CurtainPart::Panel && reach.from + kJoint < m.at && m.at < reach.to - kJoint;
        isBesideDoor |= s.part->standsBetweenBars() &&
                        std::min(std::abs(reach.from - m.at), std::abs(reach.to - m.at)) < 3 * kJoint;
      }
      if (isThrough && !isBesideDoor) return true;
    }
  return false;
}

std::vector<geo::Region> CurtainPlan::getOutline() const {
  if (!isCut()) return {};
  geo::Arrangement all(kExact);
  for (const Shown& s : shown_)
    for (const geo::Region& r : s.front) all.add(r, geo::Arrangement::first);
  std::vector<geo::Region> outline = all.regions([](int times, int) { return times > 0; });
  std::erase_if(outline, [](geo::Region& r) { return !simplify(r, kSeam); });
  const auto standsBeside = [&](const Shown& s) {  // then something else fills that cell, or nothing
    if (s.part->kind != CurtainPart::Bar) return false;
    // Looks at the middle of the bar and just past its sides, 0.033 away for a half of 0.03. A
    // single bar with no glass at these points is enough to give up the outline.
    const double by = s.half + kSeam;
    const Vec2 around[]{{0, 0}, {by, 0}, {-by, 0}, {0, by}, {0, -by}};
    return std::ranges::none_of(around, [&](Vec2 to) {
      return std::ranges::any_of(outline, [&](const geo::Region& r) { return contains(r, s.getMiddle() + to); });
    });
  };
  return std::ranges::any_of(shown_, standsBeside) ? std::vector<geo::Region>() : outline;
}

// Where nobody knows the face yet.
Interval CurtainPlan::borderAround(std::span<const double> places, const GridDirection& way) const {
  // Panels widen the border only beyond slack: with bars and the last place at 6.00, glass up to
  // 6.03 changes nothing, but glass up to 6.20 moves it there. If that leaves no width, all parts
  // count.
  Interval border, panels;
  for (const Shown& s : shown_)
    if (s.part->isFlat()) panels.add(way.positionOf(s.low)), panels.add(way.positionOf(s.high));
  const bool hasBars = std::ranges::any_of(shown_, [](const Shown& s) { return s.half > 0; });
  const double slack = hasBars ? kJoint : kSeam;  // so far, glass can reach beyond the middle of the last bar
  for (const double at : places) border.add(at);
  if (panels.from < border.from - slack) border.from = panels.from;
  if (panels.to > border.to + slack) border.to = panels.to;
  if (!(border.size() > geo::kShortCurve))
    for (const Shown& s : shown_) border.add(way.positionOf(s.low)), border.add(way.positionOf(s.high));
  return border;
}

CurtainPlan::Lines CurtainPlan::linesOf(bool isU, const GridFace& face) const {
  Lines lines{.angle = this->lines(isU).angle};
  const GridDirection upright = GridDirection::of(isU, 0), others = GridDirection::of(!isU, this->lines(!isU).angle);
  std::vector<double> places = placesAlong(upright, others);
  if (face.area.outer.empty()) lines.border = borderAround(places, upright);
  else
    for (const geo::Side& s : face.area.outer) lines.border.add(upright.positionOf(s.at));
  // Places of leaning lines are measured across their own direction and cannot be compared with
  // the border, so none is dropped. Of upright ones, those on the border or beyond it go.
  if (lines.angle != 0) places = placesAlong(GridDirection::of(isU, lines.angle), others);
  else std::erase_if(places, [&](double at) { return at < lines.border.from + kSeam || at > lines.border.to - kSeam; });
  lines.places = std::move(places);
  return lines;
}

}  // namespace Vantrel::Engine
