// What an AnalysisDisplayStyle draws results with. Each object is the caller's own: a style takes copies, and gives
// them. Sizes are millimetres on paper, weights are numbers of pens from 1 to 16.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/enumerations/Results.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
struct AnalysisDisplayColorEntry;
struct AnalysisDisplayColoredSurfaceSettings;
struct AnalysisDisplayColorSettings;
struct AnalysisDisplayDiagramSettings;
struct AnalysisDisplayLegendSettings;
struct AnalysisDisplayMarkersAndTextSettings;
struct AnalysisDisplayVectorSettings;
}
namespace Vantrel::Tarsil::DB {
class Color;
class Document;
}
namespace Vantrel::Tarsil::DB::Analysis {

class AnalysisDisplayColorEntry : public Owning<Vantrel::Engine::AnalysisDisplayColorEntry> {
public:
  using Owning::Owning;
  AnalysisDisplayColorEntry();
  explicit AnalysisDisplayColorEntry(const Ref<DB::Color>& color);
  AnalysisDisplayColorEntry(const Ref<DB::Color>& color, double value);
  Ref<DB::Color> get_Color() const;
  bool HasValue() const;
  double get_Value() const;  // from which on the colour holds, as values are given; 0 while it has none
  bool IsEqual(const Ref<AnalysisDisplayColorEntry>& other) const;
};

class AnalysisDisplayColorSettings : public Owning<Vantrel::Engine::AnalysisDisplayColorSettings> {
public:
  using Owning::Owning;
  AnalysisDisplayColorSettings();
  explicit AnalysisDisplayColorSettings(const Ref<AnalysisDisplayColorSettings>& other);
  PROPERTY(Ref<DB::Color>, MaxColor);
  PROPERTY(Ref<DB::Color>, MinColor);
  PROPERTY(AnalysisDisplayStyleColorSettingsType, ColorSettingsType);
  std::vector<Ref<AnalysisDisplayColorEntry>> GetIntermediateColors() const;
  // All have values, each a greater one than that before it, or none has: then they share the range evenly.
  bool AreIntermediateColorsValid(const std::vector<Ref<AnalysisDisplayColorEntry>>& map) const;
  void SetIntermediateColors(const std::vector<Ref<AnalysisDisplayColorEntry>>& map);
  int Colors() const;  // how many there are, with the least and the greatest
  bool IsEqual(const Ref<AnalysisDisplayColorSettings>& other) const;
};

class AnalysisDisplayLegendSettings : public Owning<Vantrel::Engine::AnalysisDisplayLegendSettings> {
public:
  using Owning::Owning;
  AnalysisDisplayLegendSettings();
  explicit AnalysisDisplayLegendSettings(const Ref<AnalysisDisplayLegendSettings>& other);
  PROPERTY(ElementId, TextTypeId);
  PROPERTY(ElementId, HeadingTextTypeId);
  PROPERTY(bool, ShowLegend);
  PROPERTY(bool, ShowUnits);
  PROPERTY(bool, ShowDataName);
  PROPERTY(bool, ShowDataDescription);
  PROPERTY(double, Rounding);    // 0: all digits that matter
  PROPERTY(int, NumberOfSteps);  // between the numbers beside the colours
  PROPERTY(int, ColorRangeWidth);
  PROPERTY(int, ColorRangeHeight);
  PROPERTY(int, ScaleHeight);        // of the bar that tells how high fences and how long arrows are
  PROPERTY(double, NumberForScale);  // for which that bar stands; 0: for whatever has that height
  void SetTextTypeId(ElementId textTypeId, const Ref<DB::Document>& doc);
  bool IsEqual(const Ref<AnalysisDisplayLegendSettings>& other) const;
};

class AnalysisDisplayColoredSurfaceSettings : public Owning<Vantrel::Engine::AnalysisDisplayColoredSurfaceSettings> {
public:
  using Owning::Owning;
  AnalysisDisplayColoredSurfaceSettings();
  explicit AnalysisDisplayColoredSurfaceSettings(const Ref<AnalysisDisplayColoredSurfaceSettings>& other);
  PROPERTY(bool, ShowGridLines);
  PROPERTY(Ref<DB::Color>, GridColor);
  PROPERTY(int, GridLineWeight);
  bool IsEqual(const Ref<AnalysisDisplayColoredSurfaceSettings>& other) const;
};

class AnalysisDisplayMarkersAndTextSettings : public Owning<Vantrel::Engine::AnalysisDisplayMarkersAndTextSettings> {
public:
  using Owning::Owning;
  AnalysisDisplayMarkersAndTextSettings();
  explicit AnalysisDisplayMarkersAndTextSettings(const Ref<AnalysisDisplayMarkersAndTextSettings>& other);
  PROPERTY(ElementId, TextTypeId);
  PROPERTY(AnalysisDisplayStyleMarkerType, MarkerType);
  PROPERTY(bool, ShowText);
  PROPERTY(AnalysisDisplayStyleMarkerTextLabelType, TextLabelType);
  PROPERTY(double, MarkerSize);
  PROPERTY(double, Rounding);
  void SetTextTypeId(ElementId textTypeId, const Ref<DB::Document>& doc);
  bool IsEqual(const Ref<AnalysisDisplayMarkersAndTextSettings>& other) const;
};

class AnalysisDisplayDiagramSettings : public Owning<Vantrel::Engine::AnalysisDisplayDiagramSettings> {
public:
  using Owning::Owning;
  AnalysisDisplayDiagramSettings();
  explicit AnalysisDisplayDiagramSettings(const Ref<AnalysisDisplayDiagramSettings>& other);
  PROPERTY(ElementId, TextTypeId);
  PROPERTY(AnalysisDisplayStyleDiagramFenceType, FenceType);  // at which points a fence has posts
  PROPERTY(AnalysisDisplayStyleDiagramTextLabelType, TextLabelType);
  PROPERTY(double, Rounding);
  PROPERTY(int, Transparency);  // percent
  PROPERTY(Ref<DB::Color>, OutlineColor);
  PROPERTY(int, OutlineLineWeight);
  bool IsEqual(const Ref<AnalysisDisplayDiagramSettings>& other) const;
};

class AnalysisDisplayVectorSettings : public Owning<Vantrel::Engine::AnalysisDisplayVectorSettings> {
public:
  using Owning::Owning;
  AnalysisDisplayVectorSettings();
  explicit AnalysisDisplayVectorSettings(const Ref<AnalysisDisplayVectorSettings>& other);
  PROPERTY(ElementId, TextTypeId);
  PROPERTY(AnalysisDisplayStyleVectorTextType, VectorTextType);
  PROPERTY(AnalysisDisplayStyleVectorArrowheadScale, ArrowheadScale);
  PROPERTY(AnalysisDisplayStyleVectorPosition, VectorPosition);
  PROPERTY(AnalysisDisplayStyleVectorOrientation, VectorOrientation);
  PROPERTY(double, Rounding);
  PROPERTY(int, ArrowLineWeight);
  bool IsEqual(const Ref<AnalysisDisplayVectorSettings>& other) const;
};

}  // namespace Vantrel::Tarsil::DB::Analysis
