/*
 * Builds the line drawing of a fitting: from its corner to each connector, on to the axis of a run
 * joined there at its side, and for pipe fittings a stroke across each end.
 */
#include "engine/views/systemLines.h"
#include "engine/connectors/fittingCategories.h"
#include "engine/connectors/joints.h"
#include "engine/networks/refit.h"
#include "engine/runs/pipeSettings.h"

namespace Vantrel::Engine {

using geo::Vec;

geo::RepPtr linesOf(const FamilyInstance& fitting, const Vec& towardsViewer, double scale) {
  const auto lines = std::make_shared<geo::Rep>();
  const auto add = [&](const Vec& from, const Vec& to) {
    if (distance(from, to) > geo::kShortCurve) lines->nodes.push_back({.shape = geo::Curve::line(from, to)});
  };
  const bool isPipe = fitting.getCategoryId() == BuiltInCategory::OST_PipeFitting;
  const QynPipeSettingsElem& settings = getPipeSettings(fitting.document());
  const Vec corner = cornerOf(fitting);
  for (const Connector& c : fitting.getConnectors()) {
    const geo::Frame end = fitting.placeOf(c);
    add(corner, end.origin);
    for (const ConnectorId& joined : getJoined(fitting, c.number))  // on the side of a run that goes on
      if (const Run* run = joined.number > 1 ? fitting.document().find<Run>(joined.ownerId) : nullptr) {
        const Vec across = run->line->closest(end.origin).point - end.origin;
        // Goes on along the connector until it is level with the axis: with across 0.3 long and 45
        // degrees off, 0.09 / 0.212 = 0.42.
        add(end.origin, end.origin + end.z() * (dot(across, across) / dot(across, end.z())));
      }
    const Vec aside = cross(end.z(), towardsViewer);
    // Where the connector points at the viewer, a stroke has no direction.
    if (!isPipe || length(aside) < 0.1) continue;
    // A size of 0.01 on paper at scale 96 is 0.96 in the building, half to each side.
    const double size = settings.usesAnnotationScale ? settings.fittingAnnotationSize * scale
                                                     : ConnectorAt{&fitting, c.number}.profile().width;
    add(end.origin - unit(aside) * (size / 2), end.origin + unit(aside) * (size / 2));
  }
  return lines;
}

}  // namespace Vantrel::Engine
