/*
 * Judges whether display settings hold usable values, and turns colour settings into a scale. The
 * isPossible() checks share the small tests for colours, pens and roundings and look at plain
 * values without a document; isTextTypeIdValid() checks text types apart from them. scaleOver()
 * relies on what areIntermediateColorsValid() demands: it asks the first entry whether all have
 * values, and takes these as ascending.
 */
#include "engine/results/DisplaySettings.h"
#include "engine/document/ADocument.h"
#include "engine/drawing/ColoredMesh.h"
#include "engine/texts/TextElement.h"

namespace Vantrel::Engine {

// The default id passes even without a document; another one needs a document that finds text
// attributes under it.
bool isTextTypeIdValid(ElementId textTypeId, const ADocument* document) {
  return textTypeId == ElementId() || (document && document->find<TextNoteAttributes>(textTypeId));
}

static bool isColor(std::uint32_t color) { return color >> 24 == 0; }
static bool isPen(int weight) { return weight >= 1 && weight <= 16; }
static bool isRounding(double rounding) { return rounding >= 0 && rounding <= 1e9; }  // 0: all digits that matter

bool AnalysisDisplayColorSettings::areIntermediateColorsValid(const Arr<AnalysisDisplayColorEntry>& map) {
  constexpr int most = 200;  // nobody could tell more apart
  for (int i = 0; i < map.size(); ++i) {
    if (!map[i].isPossible() || map[i].valued != map[0].valued) return false;
    // As a negated "greater" this refuses equal values too: 1, 2, 2 fails at the third entry.
    if (i > 0 && map[i].valued && !(map[i].value > map[i - 1].value)) return false;
  }
  return map.size() <= most;
}
bool AnalysisDisplayColorSettings::isPossible() const {
  return isColor(minColor) && isColor(maxColor) && isMember(colorSettingsType) && areIntermediateColorsValid(between);
}
// std::equal gets both ends of both lists, so lists of different lengths are unequal.
bool AnalysisDisplayColorSettings::operator==(const AnalysisDisplayColorSettings& o) const {
  return minColor == o.minColor && maxColor == o.maxColor && colorSettingsType == o.colorSettingsType &&
         std::equal(between.begin(), between.end(), o.between.begin(), o.between.end());
}

// Colours without values of their own share the range evenly. In ranges, the last colour begins halfway between the one
// before it and the end.
std::shared_ptr<const ColorScale> AnalysisDisplayColorSettings::scaleOver(double least, double most) const {
  const auto scale = std::make_shared<ColorScale>();
  std::vector<ColorScale::Stop>& stops = scale->stops;
  scale->inRanges = colorSettingsType == analysis::AnalysisDisplayStyleColorSettingsType::SolidColorRanges;
  const bool valued = !between.empty() && between[0].valued;
  // In ranges the last colour needs room after its stop: two colours between, over 0 to 10, give
  // 0, 2.5, 5 and 7.5. Otherwise the last stop is the end itself: 0, 3.33, 6.67 and 10. With at
  // least two colours this is not zero.
  const int steps = scale->inRanges ? colors() : colors() - 1;
  const auto evenly = [&](int i) { return least + (most - least) * i / steps; };
  // A first value below the range pulls the start down with it, so that the stops do not descend.
  stops.push_back({valued ? std::min(least, between[0].value) : least, minColor});
  for (int i = 0; i < between.size(); ++i)
    stops.push_back({valued ? between[i].value : evenly(i + 1), between[i].color});
  const double before = stops.back().value;
  double last = valued ? std::max(before, most) : evenly(colors() - 1);
  // With values 4 and 6 and an end of 10, the last range begins at 8. If the values already reach
  // the end, it begins at the largest double, beyond the range.
  if (valued && scale->inRanges) last = before < most ? (before + most) / 2 : std::numeric_limits<double>::max();
  stops.push_back({last, maxColor});
  return scale;
}

bool AnalysisDisplayLegendSettings::isPossible() const {
  const auto isSize = [](int millimetres) { return millimetres >= 1 && millimetres <= 1000; };
  // The comparison alone would let infinity through, hence isfinite.
  return isRounding(rounding) && numberOfSteps >= 1 && numberOfSteps <= 100 && isSize(colorRangeWidth) &&
         isSize(colorRangeHeight) && isSize(scaleHeight) && numberForScale >= 0 && std::isfinite(numberForScale);
}
bool AnalysisDisplayColoredSurfaceSettings::isPossible() const { return isColor(gridColor) && isPen(gridLineWeight); }
bool AnalysisDisplayMarkersAndTextSettings::isPossible() const {
  return isMember(markerType) && isMember(textLabelType) && markerSize > 0 && markerSize <= 1000 &&
         isRounding(rounding);
}
bool AnalysisDisplayDiagramSettings::isPossible() const {
  return isMember(fenceType) && isMember(textLabelType) && isRounding(rounding) && transparency >= 0 &&
         transparency <= 100 && isColor(outlineColor) && isPen(outlineLineWeight);
}
bool AnalysisDisplayVectorSettings::isPossible() const {
  return isMember(vectorTextType) && isMember(arrowheadScale) && isMember(vectorPosition) &&
         isMember(vectorOrientation) && isRounding(rounding) && isPen(arrowLineWeight);
}

}  // namespace Vantrel::Engine
