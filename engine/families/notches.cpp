/*
 * Saws notches off the ends of a member's shape, or carries the shape past its line. Planes are
 * laid out from the two end points, then each solid is cut notch after notch, so a later cut works
 * on what the earlier ones left. Both functions that take a member look up their result in the
 * document's BeamJoints, under the shape and the rounded numbers that the cut depends on, so
 * members with equal numbers share one shape.
 */
#include "engine/families/notches.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/FamilyInstance.h"
#include "engine/memberEnds/trimEnds.h"
#include "engine/solids/cut.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Origin, geo::SolidPtr, geo::Vec;

// A notch without planes is refused, since cutOff would then use the whole box as its tool and
// leave nothing. Normals need length 1 because planesOf multiplies them by the height.
bool Notch::isPossible() const {
  return planes.size() > 0 && std::ranges::all_of(planes, [](const Plane& p) {
           return std::abs(geo::length(geo::toVec(p.out)) - 1) < 1e-6 && isWithin(Limit::Offset, p.height);
         });
}
bool MemberEnds::isPossible() const {
  return start.isPossible() && end.isPossible() && isMember(stickSymbol) && isMember(inPlans) &&
         isWithin(Limit::Offset, startReach) && isWithin(Limit::Offset, endReach) && startReach >= 0 && endReach >= 0 &&
         std::ranges::all_of(notches, &Notch::isPossible);
}

// Faces of one name lie in one plane.
static Origin sawnFace(int number) { return {{}, 1, number, geo::Role::end}; }

// All that lies above several planes, as far as the solid reaches.
static SolidPtr toolOf(const geo::Solid& solid, std::span<const Frame> planes, int number) {
  const geo::Outline box = solid.outline().grown(1);
  const Vec size = box.max - box.min, x{size.x, 0, 0}, y{0, size.y, 0};
  SolidPtr tool = geo::extrude(
      std::array{geo::CurveLoop::polygon(std::array{box.min, box.min + x, box.min + x + y, box.min + y})}, {0, 0, 1},
      size.z);
  // Turning y round flips the normal, so each cut drops what lies below its plane, and the tool
  // ends as what is above all of them.
  for (const Frame& plane : planes)
    if (tool) tool = geo::cut(tool, {plane.origin, plane.x, -plane.y}, sawnFace(number++));
  return tool;
}

static SolidPtr cutOff(const SolidPtr& solid, std::span<const Frame> planes, int number) {
  if (planes.size() == 1) return geo::cut(solid, planes[0], sawnFace(number));
  const SolidPtr tool = toolOf(*solid, planes, number);
  // Without a tool nothing lies above all the planes at once, and the solid stays whole.
  const SolidPtr left = tool ? geo::combine(*solid, std::array{tool}, geo::Combine::subtract) : solid;
  return left->faces() > 0 ? left : nullptr;
}

// Heights count along the normal from the member's end: with normal {1, 0, 0}, height -0.5 and the
// end at x = 10, the plane stands at x = 9.5.
static std::vector<Frame> planesOf(const Notch& notch, Vec from, Vec to, bool isMirrored) {
  std::vector<Frame> planes;
  for (const Notch::Plane& p : notch.planes) {
    Vec out = geo::toVec(p.out);
    if (isMirrored) out.y = -out.y;
    planes.push_back(Frame::onNormal((notch.isAtEnd ? to : from) + out * p.height, out));
  }
  return planes;
}

SolidPtr withoutNotches(SolidPtr solid, const Arr<Notch>& notches, Vec from, Vec to, bool isMirrored) {
  int number = 0;
  for (const Notch& notch : notches) {
    if (solid) solid = cutOff(solid, planesOf(notch, from, to, isMirrored), number);
    // Numbers run on through the notches to keep face names apart: after a first notch of two
    // planes, the next begins at 2.
    number += int(notch.planes.size());
  }
  return solid;
}

static Vec wayOf(const FamilyInstance& member) {
  return member.top || member.isSlantedColumn() ? Vec{0, 0, 1} : Vec{1, 0, 0};
}

geo::RepPtr reachingOut(const FamilyInstance& member, const geo::RepPtr& whole) {
  const double before = member.ends->startReach, beyond = member.ends->endReach;
  if (!member.ends->isFinished || (before == 0 && beyond == 0)) return whole;
  const Vec way = wayOf(member);
  BeamJoints::Trim trim{whole, {std::round(before * 1e6), std::round(beyond * 1e6)}};
  return member.document().overview<BeamJoints>().share(std::move(trim), [&] {
    const TrimmedEnd start{{}, -way, {before}, 0}, end{way * member.getLength().value_or(0), way, {beyond}, 0};
    return trimmed(*whole, {start, end});
  });
}

geo::RepPtr withoutNotches(const FamilyInstance& member, const geo::RepPtr& whole) {
  const Arr<Notch>& notches = member.ends->notches;
  if (!whole || notches.empty()) return whole;
  const Vec way = wayOf(member), from = -way * member.ends->startReach,
            to = way * (member.getLength().value_or(0) + member.ends->endReach);
  BeamJoints::Trim trim{whole, {}};
  for (const Notch& notch : notches) {
    for (const Frame& plane : planesOf(notch, from, to, member.isMirrored())) {
      const Vec out = plane.z();
      for (const double number : {out.x, out.y, out.z, dot(plane.origin, out)})
        trim.cuts.push_back(std::round(number * 1e6));
    }
    // Marks where a notch ends. Planes A and B in one notch take only what is above both, in two
    // notches what is above either; without the mark both cases would have the same key.
    trim.cuts.push_back(1e9);
  }
  return member.document().overview<BeamJoints>().share(std::move(trim), [&] {
    geo::Rep rest{.nodes = {}, .voids = whole->voids, .symbols = whole->symbols};
    for (geo::Node n : whole->nodes) {
      if (auto* solid = std::get_if<SolidPtr>(&n.shape)) {
        *solid = withoutNotches(*solid, notches, from, to, member.isMirrored());
        if (!*solid) continue;
      }
      rest.nodes.push_back(std::move(n));
    }
    return std::make_shared<const geo::Rep>(std::move(rest));
  });
}

}  // namespace Vantrel::Engine
