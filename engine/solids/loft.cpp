/*
 * Builds solids and surfaces from profiles: straight through them, about an axis, or along a path.
 * loft tries the plain ways first, which are a sheet, an extrusion or a folded form, and only then
 * makes a body for each loop and takes the holes from the outer one. A Column holds the same loop
 * of every profile; makeEven gives its loops equal numbers of curves where curve must meet curve.
 * Input that makes no form ends in a GeometryError, and most results are looked at for crossing
 * themselves before they are returned.
 */
#include "engine/solids/loft.h"
#include "engine/solids/corners.h"
#include "engine/solids/fold.h"

namespace Vantrel::Engine::geo {
namespace {

using Column = std::vector<CurveLoop>;  // a loop of each profile, from the first to the last

// Volume over area is a kind of thickness, so the limit grows with the form: 100 of area needs
// more than 100 * kNear of volume. A volume below zero fails as well.
SolidPtr checkedForm(SolidPtr form) {
  if (form->mass().volume <= form->totalArea() * kNear) throw GeometryError("The profiles enclose nothing.");
  if (crossesItself(*form)) throw GeometryError("The form would pass through itself.");
  return form;
}

// Every profile must have as many loops as the first, which also keeps s[loop] in range for a loop
// number taken from the first.
Column columnOf(std::span<const Section> profiles, std::size_t loop) {
  Column column;
  for (const Section& s : profiles) {
    if (s.size() != profiles[0].size()) throw GeometryError("The profiles of a form have as many loops each.");
    column.push_back(s[loop]);
  }
  return column;
}

// --- as many curves in each profile

void halveLongest(CurveLoop& loop) {
  // A curve must be longer by more than kNear to win, so among equal sides the first is halved in
  // every profile, and rounding can't make the choice differ.
  std::size_t longest = 0;
  for (std::size_t i = 1; i < loop.curves.size(); ++i)
    if (loop.curves[i].length() > loop.curves[longest].length() + kNear) longest = i;
  const Curve c = loop.curves[longest];
  // The middle goes by length, since halves of the parameter range may differ in length.
  const double middle = c.parameterAt(c.length() / 2);
  loop.curves[longest] = c.bound(c.start(), middle);
  loop.curves.insert(loop.curves.begin() + std::ptrdiff_t(longest) + 1, c.bound(middle, c.end()));
  if (loop.origins.empty()) return;
  // Both halves come from the same curve, so they differ by part alone. The new one takes the
  // highest part in use plus one: with parts 0 and 1 there, it becomes 2.
  Origin second = loop.origins[longest];
  for (const Origin& o : loop.origins)
    if (o.curve == second.curve && o.source == second.source) second.part = std::max(second.part, o.part);
  ++second.part;
  loop.origins.insert(loop.origins.begin() + std::ptrdiff_t(longest) + 1, second);
}
void makeEven(Column& column) {
  const auto fewer = [](const CurveLoop& a, const CurveLoop& b) { return a.curves.size() < b.curves.size(); };
  // A copy, as the loop below rewrites the very entries it would refer to.
  const CurveLoop most = *std::max_element(column.begin(), column.end(), fewer);
  for (CurveLoop& loop : column) {
    // What cornered leaves short is filled by halving: 4 curves against 6 take two rounds.
    loop = cornered(loop, most);
    while (loop.curves.size() < most.curves.size()) halveLongest(loop);
  }
}
bool isEven(const Column& column) {
  return std::all_of(column.begin(), column.end(),
                     [&](const CurveLoop& l) { return l.curves.size() == column[0].curves.size(); });
}

// The solid kernel ends the program where two profiles lie on each other.
void requireApart(const Column& column) {
  // part runs from 0 to 1 over the curve's own parameter range, so curves with different ranges
  // can be compared.
  const auto at = [](const Curve& c, double part) { return c.at(c.start() + (c.end() - c.start()) * part).point; };
  // The ends alone would take a line and an arc between the same two points for one curve.
  const auto isSame = [&](const Curve& a, const Curve& b) {
    return near(a.from(), b.from()) && near(at(a, 0.4), at(b, 0.4)) && near(a.to(), b.to());
  };
  // Only neighbours are compared; the first and the last of three may be alike.
  for (std::size_t i = 1; i < column.size(); ++i)
    if (std::ranges::equal(column[i - 1].curves, column[i].curves, isSame))
      throw GeometryError("Two profiles that follow each other are the same.");
}

// --- solids

// Where the last profile is the first one moved, and all between stand on the way.
std::optional<Vec> straightWay(std::span<const Section> profiles) {
  const auto start = [&](std::size_t i) { return profiles[i][0].curves[0].from(); };
  const Vec whole = start(profiles.size() - 1) - start(0);
  for (std::size_t i = 1; i < profiles.size(); ++i) {
    const Vec by = start(i) - start(0);
    // The cross product over the length of whole is the distance from the straight line. The dot
    // product wants each step to lead onwards: starts at 0, 5 and 3 fail, as the last step is -2.
    // Two profiles with the same start give 0 and no way.
    if (length(cross(by, whole)) > kNear * length(whole) || dot(by, start(i) - start(i - 1)) <= 0) return {};
    for (std::size_t l = 0; l < profiles[0].size(); ++l) {
      const CurveLoop &first = profiles[0][l], &loop = profiles[i][l];
      if (loop.curves.size() != first.curves.size()) return {};
      for (std::size_t k = 0; k < loop.curves.size(); ++k) {
        const Curve &a = first.curves[k], &b = loop.curves[k];
        const auto at = [](const Curve& c, double part) {
          return c.at(c.start() + (c.end() - c.start()) * part).point;
        };
        // Same kind and the same points after the move, so turned, scaled or bent profiles have no
        // straight way.
        for (const double part : {0.0, 0.3, 0.5, 0.8, 1.0})
          if (a.kind() != b.kind() || !near(at(a, part) + by, at(b, part))) return {};
      }
    }
  }
  return whole;
}

// The loops are evened first, so that requireApart and the kernel see curve k of one profile
// against curve k of the next.
SolidPtr smoothThrough(Column column) {
  makeEven(column);
  requireApart(column);
  const Vec way = column[1].curves[0].from() - column[0].curves[0].from();
  // The area vector shows which way a loop turns. Where the first one points against the way, the
  // sign is changed for the whole column, not loop by loop.
  const double side = dot(areaVector(column[0]), way) < 0 ? -1 : 1;
  std::vector<CurveLoop> standing;
  Origin cap;
  for (const CurveLoop& loop : column) {
    const Profile p({&loop, 1}, areaVector(loop) * side);
    if (standing.empty()) cap = p.cap(Role::start);
    standing.push_back(p.loops[0]);
  }
  return kernel::through(standing, cap);
}
// Joins the loops of one column. Two are joined by blend, with or without diagonals, and more go
// to smoothThrough; loft lets diagonals through only with two profiles.
SolidPtr between(Column column, std::span<const Diagonal> diagonals = {}) {
  if (!diagonals.empty()) {
    const int count = int(column[0].curves.size());
    std::vector<VertexPair> pairs;
    // Each corner is joined to its own number, and the diagonals come on top of that.
    for (int i = 0; i < count; ++i) pairs.push_back({i, i});
    for (const Diagonal& d : diagonals) {
      // The last curve ends at the first corner: of 4 curves, curve 3 has next 0 and gives the
      // pair {0, 3} from its end, else {3, 0}.
      const int next = (d.curve + 1) % count;
      pairs.push_back(d.fromEnd ? VertexPair{next, d.curve} : VertexPair{d.curve, next});
    }
    return blend(column[0], column[1], pairs);
  }
  if (column.size() > 2) return smoothThrough(std::move(column));
  // Straight loops may go to blend with unequal counts, and so may loops that are cut alike; only
  // the others need cuts.
  if (!isEven(column) && !(column[0].isStraight() && column[1].isStraight()) && !cutAlike(column[0], column[1]))
    makeEven(column);
  return blend(column[0], column[1]);
}

// The body of the outer loops, less those of the holes. Where they lie one within the other at both ends, and no skin
// passes through another one in between, as is looked at afterwards, there is nothing to cut.
template<class Make> SolidPtr lessHoles(std::span<const Section> profiles, Make body) {
  std::vector<SolidPtr> bodies;
  // Loop 0 is the outer one. body also gets the loop's number, by which loft finds the diagonals
  // that belong to it.
  for (std::size_t loop = 0; loop < profiles[0].size(); ++loop) bodies.push_back(body(columnOf(profiles, loop), loop));
  if (bodies.size() == 1) return bodies[0];
  // One curved body is enough to send all of them to the kernel.
  if (std::all_of(bodies.begin(), bodies.end(), [](const SolidPtr& b) { return b->isPlanar(); }))
    return combine(*bodies[0], std::span(bodies).subspan(1), Combine::subtract);
  for (const Section* end : {&profiles.front(), &profiles.back()}) Profile(*end, {0, 0, 1});
  return kernel::bored(bodies);
}

// --- surfaces

// Plane strips between straight rows; null where one would be twisted. All fronts come before all backs: so edges
// between two strips are shared by their fronts, and by their backs.
SolidPtr flatStrips(const Column& rows, std::span<const Diagonal> diagonals) {
  // Corners are numbered row by row, in the same order here and in the sheet, so one ring of
  // numbers serves both.
  PlanarBuilder sheet;
  std::vector<Vec> corners;
  for (const CurveLoop& row : rows) {
    if (!row.isStraight()) return nullptr;
    corners.push_back(row.curves[0].from());
    for (const Curve& c : row.curves) corners.push_back(c.to());
  }
  for (const Vec p : corners) sheet.corner(p);
  const int wide = int(rows[0].curves.size()) + 1;
  struct Piece {
    int curve, part;
    std::vector<int> ring;
  };
  std::vector<Piece> pieces;
  for (int row = 0; row + 1 < int(rows.size()); ++row)
    for (int i = 0; i + 1 < wide; ++i) {
      // Once round the strip: with 3 curves wide is 4, and strip 1 of row 0 has the corners 1, 2,
      // 6 and 5.
      const int a = row * wide + i, b = a + 1, c = b + wide, d = a + wide;
      const auto over = std::find_if(diagonals.begin(), diagonals.end(), [&](auto& e) { return e.curve == i; });
      // A strip without a diagonal stays whole. Otherwise it falls into two triangles, cut from b
      // to d or from a to c, whose origins lie 2 parts apart.
      if (over == diagonals.end()) pieces.push_back({i, row, {a, b, c, d}});
      else if (over->fromEnd) pieces.push_back({i, 0, {a, b, d}}), pieces.push_back({i, 2, {b, c, d}});
      else pieces.push_back({i, 0, {a, b, c}}), pieces.push_back({i, 2, {a, c, d}});
    }
  for (const Role role : {Role::side, Role::back})
    for (const Piece& piece : pieces) {
      std::vector<int> ring = piece.ring;
      const auto at = [&](std::size_t k) { return corners[std::size_t(ring[k])]; };
      const Vec x = unit(at(1) - at(0)), z = unit(cross(x, at(ring.size() - 1) - at(0)));
      // Three corners span the plane, so only the one opposite the first can stand off it. In a
      // triangle that is a corner of the plane itself, and the test can't fail.
      if (std::abs(dot(at(2) - at(0), z)) > kNear) return nullptr;
      Origin o = rows[0].origins[std::size_t(piece.curve)];
      o.part += piece.part;
      o.role = role;
      const Frame front{at(0), x, cross(z, x)};
      // The back has the same corners the other way round, to go with its turned frame.
      if (role == Role::back) std::reverse(ring.begin(), ring.end());
      sheet.face(o, role == Role::back ? backOf(front) : front, ring);
    }
  return sheet.finish();
}
// Curves that brought no origin are numbered through.
void number(CurveLoop& row) {
  while (row.origins.size() < row.curves.size()) row.origins.push_back({{}, std::int32_t(row.origins.size())});
}
// A surface encloses nothing, so there is no volume to ask for as in checkedForm.
SolidPtr checkedSheet(SolidPtr sheet) {
  if (crossesItself(*sheet)) throw GeometryError("The surface would pass through itself.");
  return sheet;
}
SolidPtr surfaceThrough(std::span<const Section> profiles, std::span<const Diagonal> diagonals) {
  if (profiles.size() < 2) throw GeometryError("One open profile makes no surface.");
  Column rows = columnOf(profiles, 0);
  if (profiles[0].size() > 1) throw GeometryError("An open profile is one row of curves.");
  if (!std::all_of(rows.begin(), rows.end(), [](const CurveLoop& l) { return l.isOpen(); }))
    throw GeometryError("Some profiles are open, and some are closed.");
  // Numbers come before makeEven, because halveLongest hands an origin on only where there are
  // some, and flatStrips reads one for each curve.
  for (CurveLoop& row : rows) number(row);
  makeEven(rows);
  requireApart(rows);
  // Null also stands for a twisted strip. Without diagonals the kernel then makes the surface;
  // with them it can't, as it isn't told of them.
  const SolidPtr sheet = rows.size() == 2 ? flatStrips(rows, diagonals) : nullptr;
  if (!sheet && !diagonals.empty())
    throw GeometryError("A surface with an edge from corner to corner is of plane sides.");
  return checkedSheet(sheet ? sheet : kernel::surface(rows));
}

}  // namespace

SolidPtr loft(std::span<const Section> profiles, std::span<const Diagonal> diagonals) {
  // Later steps read the first profile and its first loop without asking again.
  if (profiles.empty() || profiles[0].empty()) throw GeometryError("A form without profiles.");
  const auto hasOpen = [](const Section& s) {
    return std::any_of(s.begin(), s.end(), [](const CurveLoop& l) { return l.isOpen(); });
  };
  if (!diagonals.empty() && profiles.size() != 2)
    throw GeometryError("Only between two profiles edges lead from corner to corner.");
  // One open loop is enough to come here; a mix of open and closed is refused there.
  if (std::any_of(profiles.begin(), profiles.end(), hasOpen)) return surfaceThrough(profiles, diagonals);
  if (profiles.size() == 1) return kernel::sheet(Profile(profiles[0], {0, 0, 1}));
  // Neither extrude nor foldedBetween is given the diagonals, so with diagonals both are passed
  // over.
  const std::optional<Vec> way = diagonals.empty() ? straightWay(profiles) : std::nullopt;
  const Section &first = profiles.front(), &last = profiles.back();
  // Folding looks at the first and last profile only. That holds for two profiles, or where those
  // between are copies on a straight way.
  if (diagonals.empty() && (way || profiles.size() == 2) && (isFolded(first) || isFolded(last)))
    return checkedForm(foldedBetween(first, last));
  // All profiles are the first one moved, so the first and the whole way say everything.
  if (way) return extrude(first, *way, length(*way));
  return checkedForm(lessHoles(profiles, [&](Column column, std::size_t loop) {
    std::vector<Diagonal> own;
    // A diagonal names its loop, so the body of a hole doesn't get those of the outer loop.
    std::copy_if(diagonals.begin(), diagonals.end(), std::back_inserter(own),
                 [&](const Diagonal& d) { return d.loop == int(loop); });
    return between(std::move(column), own);
  }));
}

// --- about an axis

SolidPtr turnedRow(const Frame& frame, CurveLoop row, double start, double end) {
  const Vec axis = frame.z();
  // Takes away what runs along the axis: about z through the origin, (3, 4, 9) becomes (3, 4, 0),
  // at distance 5.
  const auto off = [&](Vec p) { return p - frame.origin - axis * dot(p - frame.origin, axis); };  // from the axis
  // All points count and not just the ends, as an arc can start and end on the axis and still
  // leave it.
  const auto isOnAxis = [&](const Curve& c) {
    const std::vector<Vec> points = c.tessellate();
    return std::all_of(points.begin(), points.end(), [&](Vec p) { return length(off(p)) <= 10 * kNear; });
  };
  // Numbered before anything is dropped, so the curves that stay keep the numbers of their places,
  // and both lists can be erased in step.
  number(row);
  const auto drop = [&](std::ptrdiff_t curve) {  // what lies on the axis makes nothing
    row.curves.erase(row.curves.begin() + curve);
    row.origins.erase(row.origins.begin() + curve);
  };
  while (!row.curves.empty() && isOnAxis(row.curves[0])) drop(0);
  while (!row.curves.empty() && isOnAxis(row.curves.back())) drop(std::ssize(row.curves) - 1);
  if (row.curves.empty()) throw GeometryError("The profile lies on the axis.");
  // The farthest point gives the direction of the half plane, as rounding turns it least there.
  Vec side;
  for (const Curve& c : row.curves)
    for (const Vec p : c.tessellate())
      if (length(off(p)) > length(side)) side = off(p);
  for (const Curve& c : row.curves)
    for (const Vec p : c.tessellate()) {
      // With side along x, an offset of (-1, 0, 0) lies beyond the axis, and (3, 1, 0) lies beside
      // the plane.
      if (dot(off(p), unit(side)) < -10 * kNear) throw GeometryError("The profile crosses the axis.");
      if (length(cross(off(p), unit(side))) > 10 * kNear)
        throw GeometryError("The profile does not lie in a plane with the axis.");
    }
  const Vec from = row.curves[0].from(), to = row.curves.back().to();
  // With both ends on the axis, a line between them closes the row and makes a solid: a half
  // circle becomes a ball. Its empty origin keeps the two lists equally long.
  if (length(off(from)) <= 10 * kNear && length(off(to)) <= 10 * kNear) {
    row.curves.push_back(Curve::line(to, from));
    row.origins.push_back({});
    return revolve(frame, {&row, 1}, start, end);
  }
  const double angle = end - start;
  // Put as a negation, so that an angle that is not a number fails too. A full turn may be over by
  // rounding.
  if (!(angle > kParallel) || angle > 2 * kPi + kParallel)
    throw GeometryError("A revolution by no angle, or by more than a turn.");
  // The start angle goes into the row itself: from 1 to 3, the row is turned by 1 and then swept
  // by 2.
  return checkedSheet(
      kernel::turnedRow(row.transformed(Trf::turn(frame.origin, axis, start)), frame.origin, axis, angle));
}

// --- along a path

namespace {
// Where a path passes the plane of a profile, as near to that as it can be.
Attachment placeOn(const CurveLoop& path, const Section& profile) {
  const std::optional<Frame> plane = profile[0].plane();
  if (!plane) throw GeometryError("A profile does not lie in a plane.");
  Vec middle;
  // The mean of all curve ends: with 4 curves there are 8, and each counts an eighth.
  for (const Curve& c : profile[0].curves) middle += (c.from() + c.to()) / (2 * double(profile[0].curves.size()));
  Attachment best;
  double least = 1e300;
  for (std::size_t i = 0; i < path.curves.size(); ++i) {
    const Curve& c = path.curves[i];
    const auto height = [&](double t) { return plane->height(c.at(t).point); };
    const std::vector<double> steps = c.steps();
    for (std::size_t k = 0; k + 1 < steps.size(); ++k) {
      double below = steps[k], above = steps[k + 1];
      // Sorted by height and not by parameter, so the halving also works where the path runs down
      // through the plane.
      if (height(below) > height(above)) std::swap(below, above);
      // The plane must lie between the two heights. kNear lets in a path that starts or stops just
      // at it.
      if (height(below) > kNear || height(above) < -kNear) continue;
      // Sixty halvings bring a stretch of 1 below 1e-17, finer than a double can tell near 1.
      for (int halving = 0; halving < 60; ++halving) {
        const double half = (below + above) / 2;
        (height(half) < 0 ? below : above) = half;
      }
      // A path bent like a U passes the plane twice; the place nearer to the middle of the profile
      // is taken.
      if (const double away = distance(c.at(above).point, middle); away < least) least = away, best = {int(i), above};
    }
  }
  if (!best.parameter) throw GeometryError("A profile does not stand on the path.");
  return best;
}
}  // namespace

SolidPtr loftAlong(const CurveLoop& path, std::span<const Section> profiles) {
  if (profiles.empty()) throw GeometryError("A form without profiles.");
  std::vector<Attachment> places;
  // placeOn throws for a profile that the path doesn't meet, so every place below has a parameter.
  for (const Section& s : profiles) places.push_back(placeOn(path, s));
  if (profiles.size() == 1) return checkedForm(sweep(path, profiles[0], places[0]));
  std::vector<CurveLoop> ways;  // from each profile to the next
  for (std::size_t i = 1; i < places.size(); ++i) {
    const auto [first, from] = places[i - 1];
    const auto [last, to] = places[i];
    CurveLoop way;
    // From curve 1 to curve 3, the way is the rest of 1, the whole of 2 and the beginning of 3.
    for (int k = first; k <= last; ++k) {
      const Curve& c = path.curves[std::size_t(k)];
      const double start = k == first ? *from : c.start(), end = k == last ? *to : c.end();
      // Leaves out stretches that are empty or run backwards. If the next profile stands before
      // this one, nothing is left, and the check below throws.
      if (end - start > kNear) way.curves.push_back(c.bound(start, end));
    }
    if (way.curves.empty()) throw GeometryError("The profiles do not stand one behind the other on the path.");
    ways.push_back(std::move(way));
  }
  return checkedForm(lessHoles(profiles, [&](Column column, std::size_t) {
    // Along one straight line, the path adds nothing to what between makes of the profiles alone.
    if (ways.size() == 1 && ways[0].isStraight() && ways[0].curves.size() == 1) return between(std::move(column));
    makeEven(column);
    Origin cap;
    for (std::size_t i = 0; i < column.size(); ++i) {
      const Curve& on = path.curves[std::size_t(places[i].curve)];
      // Each loop is set up against the direction of the path at its own place, as the path may
      // have turned since the profile before.
      const Profile p({&column[i], 1}, on.at(*places[i].parameter).d1);
      if (i == 0) cap = p.cap(Role::start);
      column[i] = p.loops[0];
    }
    // There is one way less than there are loops: way i leads from loop i to loop i + 1.
    return kernel::loft(ways, column, cap);
  }));
}

}  // namespace Vantrel::Engine::geo
