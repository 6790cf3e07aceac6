#include "engine/views/systemLines.h"
#include "engine/connectors/fittingCategories.h"
#include "engine/networks/pipeSettings.h"
#include "engine/networks/refit.h"
#include "engine/patterns/PatternElements.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

using geo::Vec;

void drawAs(const QynSystemType& type, OverrideGraphicSettings& settings) {
  const auto set = [&](std::uint32_t& color, int& weight, ElementId& pattern) {
    if (color == OverrideGraphicSettings::kNoColor) color = type.lineColor;
    if (weight < 0) weight = type.lineWeight;
    if (pattern == ElementId()) pattern = type.linePatternId;
  };
  set(settings.projectionLineColor, settings.projectionLineWeight, settings.projectionLinePattern);
  set(settings.cutLineColor, settings.cutLineWeight, settings.cutLinePattern);
}

geo::RepPtr linesOf(const FamilyInstance& fitting, const DBView& view) {
  const auto lines = std::make_shared<geo::Rep>();
  const auto add = [&](const Vec& from, const Vec& to) {
    if (distance(from, to) > geo::kShortCurve) lines->nodes.push_back({.shape = geo::Curve::line(from, to)});
  };
  const bool isPipe = fitting.getCategoryId() == BuiltInCategory::OST_PipeFitting;
  const QynPipeSettingsElem& settings = getPipeSettings(fitting.document());
  const Vec corner = cornerOf(fitting), towardsViewer = view.getFrame().z();
  for (const Connector& c : fitting.getConnectors()) {
    const geo::Frame end = fitting.placeOf(c);
    add(corner, end.origin);
    const Vec aside = cross(end.z(), towardsViewer);
    if (!isPipe || length(aside) < 0.1) continue;
    const double size = settings.usesAnnotationScale ? settings.fittingAnnotationSize * view.scale.ratio
                                                     : ConnectorAt{&fitting, c.number}.profile().width;
    add(end.origin - unit(aside) * (size / 2), end.origin + unit(aside) * (size / 2));
  }
  return lines;
}

}  // namespace Vantrel::Engine
