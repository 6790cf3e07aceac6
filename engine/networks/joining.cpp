/*
 * Reads the profile of a connector, picks a run type to match its shape, gives a run its size, and
 * joins the end of a run that lies at its place. Joining comes last, as it only finds an end that
 * is already where the connector is.
 */
#include "engine/networks/joining.h"
#include "engine/connectors/sayings.h"
#include "engine/networks/transitions.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;
using geo::Vec;

Profile ConnectorAt::profile() const {
  const Connector& own = get();
  const auto shape = findAt<ConnectorProfileType>(*owner, own, CONNECTOR_PROFILE_TYPE);
  // A connector that names no shape counts as round; a radius of 0.25 gives a profile of 0.5 by
  // 0.5.
  if (shape.value_or(ConnectorProfileType::RoundProfile) == ConnectorProfileType::RoundProfile) {
    const double across = 2 * valueAt<double>(*owner, own, CONNECTOR_RADIUS);
    return {ConnectorProfileType::RoundProfile, across, across};
  }
  return {*shape, valueAt<double>(*owner, own, CONNECTOR_WIDTH), valueAt<double>(*owner, own, CONNECTOR_HEIGHT)};
}

bool areAskew(const ConnectorAt& one, const ConnectorAt& other) {
  if (one.profile().isRound() || other.profile().isRound()) return false;
  const double along = std::abs(dot(one.place().y, other.place().y));
  // Sides at right angles, near 0, are not askew, since only width and height change places. At 45
  // degrees the value is 0.71, which is.
  return along > 0.01 && along < 0.9999;
}

ElementId findDefaultType(const ADocument& document, const ARuntimeClass& kind, const ConnectorAt* drawnFrom) {
  ElementId first, alike;
  document.elements().each(kind, [&](const Element& e) {
    if (first == ElementId()) first = e.id();
    const bool isAlike = drawnFrom && static_cast<const AbsCurveType&>(e).shape == drawnFrom->profile().shape;
    if (alike == ElementId() && isAlike) alike = e.id();
  });
  return alike == ElementId() ? first : alike;
}

Profile inShape(ConnectorProfileType shape, const Profile& size) {
  const double least = std::min(size.width, size.height);
  return shape == ConnectorProfileType::RoundProfile ? Profile{shape, least, least}
                                                     : Profile{shape, size.width, size.height};
}

void takeSize(const Run& run, const ConnectorAt& from) {
  const Profile size = from.profile();
  // Written so that a size that is not a number fails too.
  if (!(size.width >= geo::kShortCurve && size.height >= geo::kShortCurve)) return;
  const Edit<Run> own = run.document().edit(run);
  own->setProfile(inShape(run.getProfile()->shape, size));
  const geo::Frame there = from.place();
  if (run.isUpright() && std::abs(there.z().z) > 0.9999) own->up = geo::toXYZ(there.y);  // it has no side of its own
}

static int endAt(const Run& run, Vec point) {  // -1: neither is there
  for (const int end : {0, 1})
    if (near(run.getEnd(end), point, geo::kShortCurve)) return end;
  return -1;
}

bool joinWhereItMeets(const Run& run, const ConnectorAt& to) {
  const geo::Frame there = to.place();
  const int end = endAt(run, there.origin);
  if (end < 0) return false;
  const bool isHose = cast<QynFlexCurve>(&run) != nullptr;
  const Vec out = run.placeOf(*Connector::find(run, end)).z();
  // Ends that face each other give -1. A hose is not asked, as it can bend towards the connector.
  if (!isHose && dot(out, there.z()) > geo::kNear - 1) return false;
  // Only an end gives up what it was joined to; connectors of other kinds keep their partners.
  if (to.get().kind == ConnectorType::End) makeFree(to);
  if (join(run, end, *to.owner, to.number) != Err::None) throw InvalidOperationException("They cannot be joined.");
  if (isHose) {
    const auto hose = run.document().edit(static_cast<const QynFlexCurve&>(run));
    hose->setPoints(hose->getPoints());
  }
  return true;
}

}  // namespace Vantrel::Engine
