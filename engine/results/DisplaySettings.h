// How results are drawn: their colours and legends, and what belongs to each kind of drawing. Plain values; sizes are
// millimetres on paper, and colours hold red in the lowest byte, then green and blue.
#pragma once
#include <cmath>
#include <memory>
#include "engine/elements/FieldType.h"
#include "runtime/enumerations/Results.h"

namespace Vantrel::Engine {

class ADocument;
struct ColorScale;
namespace analysis = Tarsil::DB::Analysis;

// Whether notes can be written in it. Invalid: as usual.
bool isTextTypeIdValid(ElementId textTypeId, const ADocument* document);

struct AnalysisDisplayColorEntry {
  std::uint32_t color = 0xFFFFFF;
  bool valued = false;
  double value = 0;  // from which on it holds, as it was given for the points
  AnalysisDisplayColorEntry() = default;
  explicit AnalysisDisplayColorEntry(std::uint32_t c) : color(c) {}
  AnalysisDisplayColorEntry(std::uint32_t c, double from) : color(c), valued(true), value(from) {}
  static constexpr auto members() {
    using Self = AnalysisDisplayColorEntry;
    return std::tuple(&Self::color, &Self::valued, &Self::value);
  }
  bool isPossible() const { return color >> 24 == 0 && std::isfinite(value); }
  bool operator==(const AnalysisDisplayColorEntry&) const = default;
};

struct AnalysisDisplayColorSettings {
  std::uint32_t minColor = 0xFF0000, maxColor = 0x0000FF;  // from blue to red
  analysis::AnalysisDisplayStyleColorSettingsType colorSettingsType{};
  Arr<AnalysisDisplayColorEntry> between;
  static constexpr auto members() {
    using Self = AnalysisDisplayColorSettings;
    return std::tuple(&Self::minColor, &Self::maxColor, &Self::colorSettingsType, &Self::between);
  }
  // All say from which value on they hold, each a greater one, or none does.
  static bool areIntermediateColorsValid(const Arr<AnalysisDisplayColorEntry>& map);
  int colors() const { return 2 + between.size(); }
  std::shared_ptr<const ColorScale> scaleOver(double least, double most) const;
  bool isPossible() const;
  bool operator==(const AnalysisDisplayColorSettings& o) const;
};

struct AnalysisDisplayLegendSettings {
  ElementId textTypeId{}, headingTextTypeId{};
  bool showLegend = true, showUnits = true, showDataName = true, showDataDescription = false;
  double rounding = 0.01;
  int numberOfSteps = 6;  // between the numbers beside the colours
  int colorRangeWidth = 5, colorRangeHeight = 45;
  int scaleHeight = 10;       // of the bar that tells how high fences and how long arrows are
  double numberForScale = 0;  // the value for which that bar stands; 0: the one that has this height
  static constexpr auto members() {
    using Self = AnalysisDisplayLegendSettings;
    return std::tuple(&Self::textTypeId, &Self::headingTextTypeId, &Self::showLegend, &Self::showUnits,
                      &Self::showDataName, &Self::showDataDescription, &Self::rounding, &Self::numberOfSteps,
                      &Self::colorRangeWidth, &Self::colorRangeHeight, &Self::scaleHeight, &Self::numberForScale);
  }
  bool isPossible() const;
  bool operator==(const AnalysisDisplayLegendSettings&) const = default;
};

struct AnalysisDisplayColoredSurfaceSettings {
  bool showGridLines = false;
  std::uint32_t gridColor = 0;
  int gridLineWeight = 1;  // the number of a pen
  static constexpr auto members() {
    using Self = AnalysisDisplayColoredSurfaceSettings;
    return std::tuple(&Self::showGridLines, &Self::gridColor, &Self::gridLineWeight);
  }
  bool isPossible() const;
  bool operator==(const AnalysisDisplayColoredSurfaceSettings&) const = default;
};

struct AnalysisDisplayMarkersAndTextSettings {
  ElementId textTypeId{};
  analysis::AnalysisDisplayStyleMarkerType markerType{};
  bool showText = true;
  analysis::AnalysisDisplayStyleMarkerTextLabelType textLabelType{};
  double markerSize = 2.5;
  double rounding = 0.01;
  static constexpr auto members() {
    using Self = AnalysisDisplayMarkersAndTextSettings;
    return std::tuple(&Self::textTypeId, &Self::markerType, &Self::showText, &Self::textLabelType, &Self::markerSize,
                      &Self::rounding);
  }
  bool isPossible() const;
  bool operator==(const AnalysisDisplayMarkersAndTextSettings&) const = default;
};

struct AnalysisDisplayDiagramSettings {
  ElementId textTypeId{};
  analysis::AnalysisDisplayStyleDiagramFenceType fenceType{};  // at which points a post stands
  analysis::AnalysisDisplayStyleDiagramTextLabelType textLabelType{};
  double rounding = 0.01;
  int transparency = 50;  // percent
  std::uint32_t outlineColor = 0;
  int outlineLineWeight = 2;
  static constexpr auto members() {
    using Self = AnalysisDisplayDiagramSettings;
    return std::tuple(&Self::textTypeId, &Self::fenceType, &Self::textLabelType, &Self::rounding, &Self::transparency,
                      &Self::outlineColor, &Self::outlineLineWeight);
  }
  bool isPossible() const;
  bool operator==(const AnalysisDisplayDiagramSettings&) const = default;
};

struct AnalysisDisplayVectorSettings {
  ElementId textTypeId{};
  analysis::AnalysisDisplayStyleVectorTextType vectorTextType = analysis::AnalysisDisplayStyleVectorTextType::ShowNone;
  analysis::AnalysisDisplayStyleVectorArrowheadScale arrowheadScale =
      analysis::AnalysisDisplayStyleVectorArrowheadScale::Length20Percent;
  analysis::AnalysisDisplayStyleVectorPosition vectorPosition =
      analysis::AnalysisDisplayStyleVectorPosition::FromDataPoint;
  analysis::AnalysisDisplayStyleVectorOrientation vectorOrientation{};
  double rounding = 0.01;
  int arrowLineWeight = 3;
  static constexpr auto members() {
    using Self = AnalysisDisplayVectorSettings;
    return std::tuple(&Self::textTypeId, &Self::vectorTextType, &Self::arrowheadScale, &Self::vectorPosition,
                      &Self::vectorOrientation, &Self::rounding, &Self::arrowLineWeight);
  }
  bool isPossible() const;
  bool operator==(const AnalysisDisplayVectorSettings&) const = default;
};

}  // namespace Vantrel::Engine
