#include "engine/placement/ElementTransformUtils.h"
#include "engine/document/names.h"
#include "engine/hosts/Insert.h"
#include "engine/placement/curveDriver.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

using Ids = ElementTransformUtils::Ids;

static const Element& require(const ADocument& document, ElementId id) {
  if (const Element* e = document.find(id)) return *e;
  throw ArgumentException("The document has no element " + std::to_string(id.get_IntegerValue()) + ".", "");
}

// With the members of groups, also of groups in groups.
static Ids withMembers(const ADocument& document, const Ids& ids) {
  Ids all = ids;
  std::vector<ElementId> open(ids.begin(), ids.end());
  while (!open.empty()) {
    const ElementId group = open.back();
    open.pop_back();
    for (const Element* member : document.users<&Element::groupId>(group))
      if (all.insert(member->id()).second) open.push_back(member->id());
  }
  return all;
}

static bool isCarried(const Element& e, const Ids& moved) {  // by its host
  const auto* insert = cast<Insert>(&e);
  return insert && moved.find(insert->hostId) != moved.end();
}

static void transformAll(ADocument& document, const Ids& ids, const geo::Trf& by) {
  for (ElementId id : ids) {
    const Element& e = *document.find(id);
    if (!isCarried(e, ids)) document.edit(e)->transform(by);
    if (!by.mirrors()) continue;
    for (const Insert* insert : document.users<&Insert::hostId>(id)) document.edit(*insert)->mirrorWithHost();
  }
}

// The end of a wall that is joined to a moved one, and what it must follow to stay so.
struct Follower {
  WallJoints::End end;
  geo::Vec to;
  ElementId along;  // the wall that it meets somewhere between that one's ends; invalid: they end together
};
static std::vector<Follower> followersOf(ADocument& document, const Ids& moved, const geo::Trf& by) {
  std::vector<Follower> followers;
  const auto& joints = document.overview<WallJoints>();
  const auto add = [&](const WallJoints::End& end, ElementId along) {
    const VWall& follower = document.at<VWall>(end.wallId);
    if (moved.find(end.wallId) != moved.end() || follower.pinned) return;
    followers.push_back({end, by.point(end.number ? follower.axis->to() : follower.axis->from()), along});
  };
  for (ElementId id : moved)
    if (const VWall* wall = document.find<VWall>(id)) {
      for (const int end : {0, 1})
        for (const WallJoints::End& joined : joints.meetingAt(*wall, end).ends) add(joined, {});
      for (const WallJoints::End& joined : joints.endingIn(*wall)) add(joined, id);
    }
  return followers;
}

// What ends with a moved wall ends there again. What ends at its side grows or shrinks on its own line.
static void follow(const ADocument& document, const Follower& f) {
  const VWall& wall = document.at<VWall>(f.end.wallId);
  if (f.along == ElementId()) return moveEnd(wall, f.end.number, f.to);
  const geo::Curve &axis = *wall.axis, &side = *document.at<VWall>(f.along).axis;
  const geo::Crossing* nearest = nullptr;
  const geo::Crossings crossings = intersect(axis.unbound(), side);
  for (const geo::Crossing& c : crossings.points)
    if (!nearest || distance(c.point, f.to) < distance(nearest->point, f.to)) nearest = &c;
  if (nearest) moveEnd(wall, f.end.number, nearest->point);
}

void ElementTransformUtils::transformElements(ADocument& document, const Ids& ids, const geo::Trf& by) {
  document.requireTransaction();
  for (ElementId id : ids) {
    const Element& e = require(document, id);
    if (!e.canBeMoved()) throw InvalidOperationException("The element has no place of its own and cannot be moved.");
    if (e.pinned) throw InvalidOperationException("The element is pinned and cannot be moved.");
  }
  if (document.regenerate() != Err::None) throw InvalidOperationException("Regeneration failed.");
  const Ids all = withMembers(document, ids);
  std::vector<Follower> followers;
  if (!by.mirrors()) followers = followersOf(document, all, by);
  transformAll(document, all, by);
  for (const Follower& f : followers) follow(document, f);
}

std::vector<ElementId> ElementTransformUtils::copyElements(ADocument& document, const Ids& ids, const geo::Trf& by) {
  document.requireTransaction();
  std::vector<ElementId> originals;
  for (ElementId id : ids) {
    if (!require(document, id).canBeMoved())
      throw InvalidOperationException("The element has no place of its own and cannot be copied.");
    originals.push_back(id);
  }
  Ids all = ids;
  const auto take = [&](ElementId id) {
    if (all.insert(id).second) originals.push_back(id);
  };
  for (ElementId id : withMembers(document, ids)) take(id);
  for (std::size_t i = 0; i < originals.size(); ++i)
    for (const Insert* insert : document.users<&Insert::hostId>(originals[i])) take(insert->id());
  const std::vector<ElementId> copies = document.copy(originals);
  for (ElementId id : copies) makeNameUnique(*document.find(id));
  transformAll(document, copies, by);
  return copies;
}

static geo::Trf moveBy(const XYZ& translation) { return geo::Trf::move(geo::toVec(translation)); }

void ElementTransformUtils::moveElements(ADocument& document, const Ids& ids, const XYZ& translation) {
  transformElements(document, ids, moveBy(translation));
}
std::vector<ElementId> ElementTransformUtils::copyElements(ADocument& document, const Ids& ids,
                                                           const XYZ& translation) {
  return copyElements(document, ids, moveBy(translation));
}
void ElementTransformUtils::rotateElements(ADocument& document, const Ids& ids, const geo::Curve& axis, double angle) {
  if (!std::isfinite(angle)) throw ArgumentException("angle must be a finite number.", "angle");
  const geo::Line& line = std::get<geo::Line>(axis.shape());
  transformElements(document, ids, geo::Trf::turn(line.origin, line.direction, angle));
}
void ElementTransformUtils::mirrorElements(ADocument& document, const Ids& ids, const geo::Frame& plane) {
  transformElements(document, ids, geo::Trf::mirror(plane));
}

bool ElementTransformUtils::canMirrorElements(const ADocument& document, const Ids& ids) {
  return std::all_of(ids.begin(), ids.end(), [&](ElementId id) {
    const Element* e = document.find(id);
    return e && e->canBeMoved() && !e->pinned;
  });
}

}  // namespace Vantrel::Engine
