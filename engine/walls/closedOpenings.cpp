/*
 * Gives a wall back what it had left to others where those have openings, and tells which walls
 * stand in such an opening. closeOpenings turns the openings of each filling wall into rooms,
 * slices the courses at their heights and takes the rooms out of what is filled. The other two
 * functions compare a wall with holes, present or former, so that the overlap check can excuse it
 * or ask about it again. Round hosts are taken to have no openings throughout.
 */
#include "engine/walls/closedOpenings.h"
#include <map>
#include "engine/geometry/Interval.h"
#include "engine/hosts/Insert.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

namespace {

struct Room {  // that an opening leaves, in heights of the model
  double low, high;
  geo::Region region{};
};

void addHolesOf(const Insert& opening, std::vector<UprightHole>& holes) {
  for (const HostOpening& o : opening.getOpenings())
    if (auto hole = uprightHoleOf(o)) {
      hole->opening = nullptr;  // which nobody keeps
      holes.push_back(*hole);
    }
}
// None in round walls: what they cover is not exact.
std::vector<UprightHole> openingsIn(const ADocument& document, const WallPlace& host) {
  std::vector<UprightHole> holes;
  if (host.line.bend.radius) return holes;
  for (const Insert* i : document.users<&Insert::hostId>(host.id))
    if (i->isOpening()) addHolesOf(*i, holes);
  return holes;
}

std::vector<Room> roomsIn(const ADocument& document, const WallPlace& host) {
  std::vector<Room> rooms;
  for (const UprightHole& hole : openingsIn(document, host)) {
    Room& room = rooms.emplace_back(Room{host.base + hole.low, host.base + hole.high});
    const auto add = [&](double along, double offset) { room.region.outer.push_back({host.line.plan(along, offset)}); };
    // The corners go once round the hole through the full thickness of the host: along its right
    // side, and back along its left.
    add(hole.from, host.right()), add(hole.to, host.right()), add(hole.to, host.left), add(hole.from, host.left);
  }
  return rooms;
}

// Between two heights nothing changes.
WallCourse closing(const WallCourse& course, double from, double to, double foot,
                   const std::map<geo::ElementId, std::vector<Room>>& rooms) {
  // No room begins or ends well inside the slice, so its middle decides for all of it. Courses
  // count heights from the foot, rooms in the model, hence the sum.
  const double middle = foot + (from + to) / 2;
  WallCourse rest = course;
  rest.from = from, rest.to = to;
  rest.filled.clear();
  for (const WallCourse::Filled& filled : course.filled) {
    std::vector<geo::Region> open;
    for (const Room& room : rooms.at(filled.by))
      if (room.low < middle && room.high > middle) open.push_back(room.region);
    if (open.empty()) rest.filled.push_back(filled);
    else
      for (geo::Region& left : geo::subtract({filled.outline, {}}, open))
        if (geo::area(left) > geo::kShortCurve) rest.filled.push_back({filled.by, std::move(left.outer)});
  }
  return rest;
}

// The wall must lie within one hole, both along the host and in height, but need not fill it. In a
// hole from 4 to 7, a wall from 4 to 6 fits, and one from 3.5 to 6 does not.
bool closesOneOf(const std::vector<UprightHole>& holes, const WallPlace& wall, const WallPlace& host) {
  if (wall.line.bend.radius) return false;
  geo::Interval along;
  for (const int end : {0, 1}) along.add(host.line.unrolled(wall.line.end(end)).v);
  return std::ranges::any_of(holes, [&](const UprightHole& hole) {
    return hole.from < along.from + geo::kShortCurve && hole.to > along.to - geo::kShortCurve &&
           host.base + hole.low < wall.base + geo::kShortCurve && host.base + hole.high > wall.top - geo::kShortCurve;
  });
}

}  // namespace

void closeOpenings(const ADocument& document, const WallPlan& plan, WallShape& shape) {
  const double foot = shape.from.z;
  std::map<geo::ElementId, std::vector<Room>> rooms;
  bool areAny = false;
  for (const WallCourse& course : shape.courses)
    for (const WallCourse::Filled& filled : course.filled)
      if (const auto [known, isNew] = rooms.try_emplace(filled.by); isNew) {
        // Each filling wall is asked once, however many courses it fills. It must be in the plan,
        // as the result is used without a test.
        known->second = roomsIn(document, *plan.find(filled.by));
        areAny |= !known->second.empty();
      }
  if (!areAny) return;  // as nearly always
  std::vector<WallCourse> courses;
  for (const WallCourse& course : shape.courses) {
    // Cuts the course where a room begins or ends. With a foot at 0, a course from 0 to 10 and a
    // room from 0 to 7 give slices from 0 to 7, where the room is taken out, and from 7 to 10,
    // which stays filled.
    std::vector<double> heights{course.from, course.to};
    for (const WallCourse::Filled& filled : course.filled)
      for (const Room& room : rooms.at(filled.by))
        for (const double z : {room.low - foot, room.high - foot})
          if (z > course.from + geo::kShortCurve && z < course.to - geo::kShortCurve) heights.push_back(z);
    std::ranges::sort(heights);
    // Rooms of equal height give the same cut twice; the empty slice between is dropped here.
    for (std::size_t i = 1; i < heights.size(); ++i)
      if (heights[i] - heights[i - 1] > geo::kShortCurve / 2)
        courses.push_back(closing(course, heights[i - 1], heights[i], foot, rooms));
  }
  shape.courses = std::move(courses);
}

// Asks one way only, whether the first wall stands in an opening of the second.
bool closesOpening(const ADocument& document, const WallPlace& wall, const WallPlace& host) {
  return closesOneOf(openingsIn(document, host), wall, host);
}

std::vector<ElementId> findWallsInFormerOpenings(ADocument& document) {
  std::vector<ElementId> found;
  // Looks at the changed classes first, which spares going through the single changes when no
  // opening was altered or deleted.
  const auto haveChanged = [](const ClassChange& c) {
    const auto* insert = cast<Insert>(&*c.elementClass->prototype);
    return insert && insert->isOpening() && (c.deleted || c.fields);
  };
  if (std::ranges::none_of(document.changedClasses(), haveChanged)) return found;
  const WallPlan& plan = document.overview<WallJoints>().plan();
  for (const Changed& c : document.changedSince(0)) {
    const auto* was = cast<Insert>(c.before);
    // The opening is taken as it was before, but its host must still exist and have a place in the
    // plan.
    const WallPlace* host = was && was->isOpening() && document.find(was->hostId) ? plan.find(was->hostId) : nullptr;
    // The holes are collected without openingsIn() here, so round hosts must be left out again.
    if (!host || host->line.bend.radius) continue;
    std::vector<UprightHole> holes;
    try {
      addHolesOf(*was, holes);
    } catch (const std::exception&) { continue; }  // its sketch has gone with it
    // A wall may be found more than once, when it stood in several former openings, so callers
    // must bear doubles.
    for (const ElementId id : plan.overlapping(*host))
      if (closesOneOf(holes, *plan.find(id), *host)) found.push_back(id);
  }
  return found;
}

}  // namespace Vantrel::Engine
