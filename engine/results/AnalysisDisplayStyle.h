// How results look in views: colours on surfaces, marks, fences or arrows. A view names one for all of its results, and
// each result may name its own.
#pragma once
#include "engine/elements/Element.h"
#include "engine/results/DisplaySettings.h"

namespace Vantrel::Engine {

enum class ResultsDrawnAs : std::uint8_t { Colours, Marks, Fences, Arrows };

class AnalysisDisplayStyle : public ElementClass<AnalysisDisplayStyle, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(ResultsDrawnAs, drawnAs, {}, Concerns::Nobody);
  FIELD(AnalysisDisplayColorSettings, colorSettings, {}, Concerns::Nobody);
  FIELD(AnalysisDisplayLegendSettings, legendSettings, {}, {Link::Needs, Concerns::Nobody});
  // Those of its own kind count.
  FIELD(AnalysisDisplayColoredSurfaceSettings, coloredSurfaceSettings, {}, Concerns::Nobody);
  FIELD(AnalysisDisplayMarkersAndTextSettings, markersAndTextSettings, {}, {Link::Needs, Concerns::Nobody});
  FIELD(AnalysisDisplayDiagramSettings, diagramSettings, {}, {Link::Needs, Concerns::Nobody});
  FIELD(AnalysisDisplayVectorSettings, vectorSettings, {}, {Link::Needs, Concerns::Nobody});

  // Null: the first values. Settings are those of one kind, which the style becomes.
  template<class Settings> static ElementId create(ADocument& document, const std::string& name,
                                                   const Settings& settings, const AnalysisDisplayColorSettings* colors,
                                                   const AnalysisDisplayLegendSettings* legend) {
    return create(document, name, colors, legend, [&](AnalysisDisplayStyle& made) { made.set(settings); });
  }
  static void addDefaults(ADocument& document);  // one of each kind, where there is none yet

  ElementId getCategoryId() const override { return BuiltInCategory::OST_AnalysisDisplayStyle; }
  std::string getName() const override { return name; }
  bool canBeMoved() const override { return false; }
  bool isSameThingAs(const Element& other) const override {  // each project begins with one of each kind
    const auto& o = static_cast<const AnalysisDisplayStyle&>(other);
    return name == o.name && drawnAs == o.drawnAs;
  }

  template<class Settings> bool has() const { return drawnAs == placeOf<Settings>().first; }
  template<class Settings> const Settings& get() const {
    if (!has<Settings>()) throw InvalidOperationException("The style draws results in another way.");
    return this->*placeOf<Settings>().second;
  }
  template<class Settings> void set(const Settings& settings) {
    if constexpr (requires { settings.textTypeId; }) requireTextType(settings.textTypeId);
    std::tie(drawnAs, this->*placeOf<Settings>().second) = std::tuple(placeOf<Settings>().first, settings);
  }

  void setLegendSettings(const AnalysisDisplayLegendSettings& to);

  static std::vector<ElementId> getElements(const ADocument& document);  // ascending
  static ElementId findByName(const ADocument& document, const std::string& name);
  static bool isNameUnique(const ADocument& document, const std::string& name, const AnalysisDisplayStyle* except);
  void setName(const std::string& to);
  // What holds where nobody has chosen a style.
  static const AnalysisDisplayStyle& plain();

private:
  void requireTextType(ElementId id) const;
  static ElementId create(ADocument& document, const std::string& name, const AnalysisDisplayColorSettings* colors,
                          const AnalysisDisplayLegendSettings* legend, FunctionRef<void(AnalysisDisplayStyle&)> fill);
  template<class Settings> static constexpr std::pair<ResultsDrawnAs, Settings AnalysisDisplayStyle::*> placeOf() {
    using Self = AnalysisDisplayStyle;
    if constexpr (std::is_same_v<Settings, AnalysisDisplayColoredSurfaceSettings>)
      return {ResultsDrawnAs::Colours, &Self::coloredSurfaceSettings};
    else if constexpr (std::is_same_v<Settings, AnalysisDisplayMarkersAndTextSettings>)
      return {ResultsDrawnAs::Marks, &Self::markersAndTextSettings};
    else if constexpr (std::is_same_v<Settings, AnalysisDisplayDiagramSettings>)
      return {ResultsDrawnAs::Fences, &Self::diagramSettings};
    else return {ResultsDrawnAs::Arrows, &Self::vectorSettings};
  }
};

}  // namespace Vantrel::Engine
