#include "engine/placement/BesideNoted.h"
#include "engine/document/ADocument.h"
#include "engine/placement/Storey.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Trf, geo::Vec;

BesideNoted::Place BesideNoted::placeOf(const Element& noted) {
  Place place{noted.id()};
  place.line = noted.getCurve();
  if (const geo::Feature whole = noted.getFeature({})) place.point = whole.point();
  const_cast<Element&>(noted).eachHeight([&](ElementId level, double& above) {  // who only looks changes nothing
    const Storey* storey = Storey::find(noted.document().find(level));
    if (storey && !place.height) place.height = storey->getHeight() + above;
    if (storey) place.above.push_back(above);
  });
  return place;
}
BesideNoted::Place BesideNoted::Place::moved(const Trf& by) const {
  Place there = *this;
  if (line) there.line = line->transformed(by);
  if (point) there.point = by.point(*point);
  if (height) there.height = by.point({0, 0, *height}).z;
  return there;
}

// Along a line that has become longer or shorter, the note stays where it is, unless the line has left it. What stands
// beyond an end goes with that.
Vec BesideNoted::Place::wayTo(const Place& now, Vec beside) const {
  if (line && now.line && line->isBound() && now.line->isBound()) {
    const Vec whole = now.line->from() - line->from();
    const bool isSame = near(now.line->to() - line->to(), whole, geo::kEqual);
    const Vec foot = line->closest(beside).point;
    const auto isBeyond = [&](const Vec& end, const Vec& way) {
      return near(foot, end, geo::kEqual) && dot(beside - foot, way) > geo::kEqual;
    };
    Vec way = isSame ? whole : now.line->closest(foot).point - foot;
    if (!isSame && isBeyond(line->from(), line->from() - line->to())) way = whole;
    if (!isSame && isBeyond(line->to(), line->to() - line->from())) way = now.line->to() - line->to();
    if (point && now.point) way.z = now.point->z - point->z;
    if (above.size() == 2 && now.above.size() == 2 && above[1] == now.above[1])  // its foot goes down, not the wall
      way.z -= now.above[0] - above[0];
    return way;
  }
  if (point && now.point) return *now.point - *point;
  return {0, 0, height && now.height ? *now.height - *height : 0};
}

std::optional<Vec> BesideNoted::getMirrored() const {
  return since_.mirrors() && noted_.point ? std::optional(since_.point(*noted_.point)) : std::nullopt;
}

// Whoever has put the note somewhere meanwhile has meant that place. If it was moved, it went along or not: whichever
// leaves less to do.
Vec BesideNoted::wayOf(const Element& note, const XYZ& at, const Place& noted) {
  const BesideNoted before = std::exchange(*this, {});
  document_ = &note.document(), noted_ = noted, at_ = geo::toVec(at);
  const bool isKnown = before.document_ == document_ && before.noted_.id == noted_.id;
  if (!isKnown || note.pinned || !note.document().isModifiable()) return {};
  const Vec beside = before.since_.point(before.at_);
  if (!near(beside, at_, geo::kEqual)) return {};
  Vec way = before.noted_.wayTo(noted_, before.at_);
  if (!before.since_.isNear({})) {
    const Vec rest = before.noted_.moved(before.since_).wayTo(noted_, beside);
    if (length(rest) < length(way)) way = rest;
  }
  return length(way) <= geo::kEqual ? Vec() : way;
}

}  // namespace Vantrel::Engine
