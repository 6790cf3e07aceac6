/*
 * Makes solids by drawing a profile out or turning it about an axis, and combines solids by
 * Boolean operations. Shapes with plane faces are tried on the planar road first, and the kernel
 * takes over for the rest or where that road fails. Booleans run through combine, which drops
 * tools that cannot matter, picks the road and checks the outcome against bounds on its volume. A
 * union is first split into groups whose boxes meet, so that the kernel works on each group alone.
 */
#include "engine/solids/make.h"

#include "engine/geometry/PlanGrid.h"
#include "engine/solids/combinePlanar.h"
#include "engine/solids/draw.h"

namespace Vantrel::Engine::geo {

SolidPtr extrude(std::span<const CurveLoop> loops, Vec direction, double distance) {
  const Vec by = unit(direction) * distance;
  const Profile p(loops, by);
  // Height counts across the profile's plane, not along the direction: a distance of 5 within the
  // plane gives 0 here and is refused.
  if (std::abs(dot(by, p.plane.z())) < kShortCurve) throw GeometryError("An extrusion of no height.");
  if (!p.isStraight()) return kernel::extrude(p, by);
  std::vector<Skin> sides;
  for (const CurveLoop& loop : p.loops)
    for (std::size_t i = 0; i < loop.curves.size(); ++i)
      sides.push_back({withRole(loop.origins[i], Role::side), sweptBy(loop.curves[i].from(), loop.curves[i].to(), by)});
  const Region r = p.region();
  Frame top = p.plane;
  top.origin += by;
  // The start cap looks away from the body, hence the back of the plane. Each point's way has two
  // stations, itself and itself moved on, so a slanted direction needs nothing special.
  return drawOut({&r, 1}, {p.cap(Role::start), backOf(p.plane)}, {p.cap(Role::end), top}, sides,
                 [&](Vec2 at, std::vector<Vec>& way) {
                   way.push_back(p.plane.at(at));
                   way.push_back(way[0] + by);
                 });
}

// All of a profile has to leave its plane to one side when it turns; what stands on the axis may stay.
static void requireTurning(const Profile& p, Vec at, Vec axis) {
  bool ahead = false, back = false;
  for (const Curve& c : p.loops[0].curves)
    for (const Vec point : c.tessellate()) {
      // How fast the point leaves the plane when turned: with the axis along z through the origin
      // and the normal along y, a point at x = 3 gives 3, one at x = -2 gives -2, and one on the
      // axis 0. Having both signs means that the outline reaches across the axis.
      const double pace = dot(cross(axis, point - at), p.plane.z());
      ahead |= pace > 10 * kNear;
      back |= pace < -10 * kNear;
    }
  if (ahead && back) throw GeometryError("The profile crosses the axis.");
  if (!ahead && !back) throw GeometryError("The profile turns within its own plane.");
}

SolidPtr revolve(const Frame& frame, std::span<const CurveLoop> loops, double start, double end) {
  const double angle = end - start;
  // Negated so that an angle that is not a number is refused too, along with an end before the
  // start.
  if (!(angle > kParallel) || angle > 2 * kPi + kParallel)
    throw GeometryError("A revolution by no angle, or by more than a turn.");
  const Vec axis = frame.z();
  // The start angle is spent here by turning the profile, so the kernel gets just the angle
  // between start and end.
  const Trf turn = Trf::turn(frame.origin, axis, start);
  std::vector<CurveLoop> turned;
  for (const CurveLoop& l : loops) turned.push_back(l.transformed(turn));
  const Profile p(turned, cross(axis, turn.vector(frame.x)));
  requireTurning(p, frame.origin, axis);
  // More than half a turn is made of two equal parts: 5 radians become 2.5 and 2.5, the second
  // from a profile turned on by 2.5. The parts then share a face, where the union joins them.
  if (angle <= kPi + kParallel) return kernel::revolve(p, frame.origin, axis, angle, 0);
  const SolidPtr first = kernel::revolve(p, frame.origin, axis, angle / 2, 0);
  Profile half = p;
  const Trf on = Trf::turn(frame.origin, axis, angle / 2);
  // The plane has to turn along with the loops, or the second half would start from loops that lie
  // outside its plane.
  half.plane = {on.point(p.plane.origin), on.vector(p.plane.x), on.vector(p.plane.y)};
  for (CurveLoop& l : half.loops) l = l.transformed(on);
  return combine(*first, std::array{kernel::revolve(half, frame.origin, axis, angle / 2, 1)}, Combine::unite);
}

// --- Booleans

static SolidPtr nothing() { return PlanarBuilder().finish(); }

// These bounds hold for every right answer. The kernel errs about once in ten thousand times.
static bool isPossible(const Solid* result, const Solid& solid, std::span<const SolidPtr> tools, Combine how) {
  const double volume = solid.mass().volume, left = result ? result->mass().volume : 0, slack = 1e-6 * (1 + volume);
  double sum = 0, largest = 0;
  for (const SolidPtr& t : tools) sum += t->mass().volume, largest = std::max(largest, t->mass().volume);
  // For a solid of 10 and tools of 3 and 4, a union lies between 10 and 17, a difference between 3
  // and 10, an intersection between 0 and 7. Tools may overlap, so their sum is a limit and not
  // the exact amount.
  const double least = how == Combine::unite      ? std::max(volume, largest)
                       : how == Combine::subtract ? std::max(volume - sum, 0.0)
                                                  : 0;
  const double most = how == Combine::unite ? volume + sum : how == Combine::subtract ? volume : std::min(volume, sum);
  return left >= least - slack && left <= most + slack && (!result || left > 0);
}

// Two rounds whose radii differ by hardly more than nothing: where they pinch each other, the kernel loses its way.
static bool areTreacherous(const Solid& solid, std::span<const SolidPtr> tools) {
  const auto radii = [](const Solid& s) {
    std::vector<double> all;
    for (int f = 0; f < s.faces() && !s.isPlanar(); ++f)
      if (const Surface at = s.surface(f); const auto* round = std::get_if<Cylinder>(&at)) all.push_back(round->radius);
    return all;
  };
  const std::vector<double> own = radii(solid);
  // Radii within 1e-9 of each other count as equal, and those 10 kNear or more apart as clearly
  // different; what lies between is suspect.
  return !own.empty() && std::any_of(tools.begin(), tools.end(), [&](const SolidPtr& t) {
    for (const double r : radii(*t))
      for (const double o : own)
        if (const double apart = std::abs(r - o); apart > 1e-9 && apart < 10 * kNear) return true;
    return false;
  });
}

static SolidPtr combineByKernel(const Solid& solid, std::span<const SolidPtr> tools, Combine how) {
  const SolidPtr result = kernel::combine(solid, tools, how);
  bool good = isPossible(result.get(), solid, tools, how);
  if (good && !result) {  // nothing is left: then the other operation leaves all, or nothing either
    // If subtracting leaves nothing, the tools cover the solid, so intersecting must give back its
    // full volume; if intersecting leaves nothing, subtracting must.
    const auto other = how == Combine::intersect ? Combine::subtract : Combine::intersect;
    const SolidPtr rest = kernel::combine(solid, tools, other);
    const double volume = solid.mass().volume;
    good = rest && std::abs(rest->mass().volume - volume) <= 1e-6 * (1 + volume);
  }
  if (good && result && areTreacherous(solid, tools)) {  // what is cut off and what is left have to add up
    const auto volumeOf = [&](Combine part) {
      // The result at hand is used again for its own part; a union has neither part yet and costs
      // two more kernel runs.
      const SolidPtr left = part == how ? result : kernel::combine(solid, tools, part);
      return left ? left->mass().volume : 0;
    };
    const double volume = solid.mass().volume;
    good = std::abs(volumeOf(Combine::subtract) + volumeOf(Combine::intersect) - volume) <= 1e-5 * (1 + volume);
  }
  if (!good) throw GeometryError("The solids cannot be combined.");
  return result ? result : nothing();
}

// Those that may touch each other, directly or by others between them.
static std::vector<std::vector<SolidPtr>> clusters(std::span<const SolidPtr> solids) {
  std::vector<Outline> boxes;
  PlanGrid grid;
  // The grid knows x and y alone, so solids stacked far apart in z come up as neighbours until
  // their full boxes are compared.
  const auto footprint = [](const Outline& box) { return Box2{{box.min.x, box.min.y}, {box.max.x, box.max.y}}; };
  for (const SolidPtr& s : solids) {
    boxes.push_back(s->outline().grown(kNear));
    grid.insert(int(boxes.size()) - 1, footprint(boxes.back()));
  }
  std::vector<std::vector<SolidPtr>> all;
  std::vector<bool> isTaken(solids.size());
  for (std::size_t seed = 0; seed < solids.size(); ++seed) {
    if (isTaken[seed]) continue;
    std::vector<std::size_t> members{seed};
    isTaken[seed] = true;
    // The list grows while it is walked: if A meets B and B meets C, A brings in B, and B then
    // brings in C. Going by index matters, as adding members may move the list in memory.
    for (std::size_t i = 0; i < members.size(); ++i)
      grid.eachNear(footprint(boxes[members[i]]), [&](int n) {
        const auto other = std::size_t(n);
        if (!isTaken[other] && boxes[other].intersects(boxes[members[i]]))
          isTaken[other] = true, members.push_back(other);
      });
    // Back to the order given, since the first of a cluster becomes the body that the others are
    // united with.
    std::sort(members.begin(), members.end());
    all.emplace_back();
    for (const std::size_t m : members) all.back().push_back(solids[m]);
  }
  return all;
}

static SolidPtr uniteByKernel(std::span<const SolidPtr> solids) {
  std::vector<SolidPtr> apart;
  for (const std::vector<SolidPtr>& cluster : clusters(solids))
    apart.push_back(cluster.size() == 1 ? cluster[0]
                                        : combineByKernel(*cluster[0], std::span(cluster).subspan(1), Combine::unite));
  // Boxes of different clusters do not meet, which keeps the rule of kernel::beside that its
  // solids must not touch.
  return apart.size() == 1 ? apart[0] : kernel::beside(apart);
}

SolidPtr combine(const Solid& solid, std::span<const SolidPtr> all, Combine how) {
  // What does not touch the solid changes nothing, and costs nothing.
  const Outline own = solid.outline().grown(kNear);
  std::vector<SolidPtr> tools;
  // A union keeps distant tools, as they belong to the result; the other operations can skip them.
  for (const SolidPtr& t : all)
    if (how == Combine::unite ? t->faces() > 0 : t->outline().intersects(own)) tools.push_back(t);
  // A solid without faces gives its place to the first tool, which has some, so this calls itself
  // once at most.
  if (solid.faces() == 0 && how == Combine::unite && !tools.empty())
    return combine(*tools[0], std::span(tools).subspan(1), how);
  if (tools.empty()) return how == Combine::intersect ? nothing() : solid.copy();

  if (solid.isPlanar() && std::all_of(tools.begin(), tools.end(), [](const SolidPtr& t) { return t->isPlanar(); }))
    try {
      const SolidPtr result = combinePlanar(solid, tools, how);
      // No faces is passed on as null, because a result that is there must have a volume above
      // zero. An impossible result falls through to the kernel, just as an error does.
      if (isPossible(result->faces() > 0 ? result.get() : nullptr, solid, tools, how)) return result;
    } catch (const GeometryError&) {}  // faces within a hair's breadth of each other: the kernel can tell
  if (how != Combine::unite) return combineByKernel(solid, tools, how);
  // The solid joins the list in front, so that clusters are sought among all bodies and it leads
  // its own.
  tools.insert(tools.begin(), solid.copy());
  return uniteByKernel(tools);
}

SolidPtr unite(std::span<const SolidPtr> solids) {
  if (solids.size() < 2) return solids.empty() ? nullptr : solids[0];
  return combine(*solids[0], solids.subspan(1), Combine::unite);
}

}  // namespace Vantrel::Engine::geo
