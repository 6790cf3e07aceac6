// How results of analyses look in views: as colours on surfaces, as marks, as fences or as arrows. A view names its
// style in View::AnalysisDisplayStyleId, and each result may have its own.
#pragma once
#include "interface/DB/elements/Element.h"
#include "interface/DB/results/AnalysisDisplaySettings.h"

namespace Vantrel::Engine {
class AnalysisDisplayStyle;
}
namespace Vantrel::Tarsil::DB::Analysis {

class AnalysisDisplayStyle : public Element {
public:
  using Engine = Vantrel::Engine::AnalysisDisplayStyle;
  using Element::Element;
  // Colours and legend may be null: then they begin with the usual ones.
  static Ref<AnalysisDisplayStyle> CreateAnalysisDisplayStyle(
      const Ref<DB::Document>& document, const String& name,
      const Ref<AnalysisDisplayColoredSurfaceSettings>& coloredSurfaceSettings,
      const Ref<AnalysisDisplayColorSettings>& colorSettings, const Ref<AnalysisDisplayLegendSettings>& legendSettings);
  static Ref<AnalysisDisplayStyle> CreateAnalysisDisplayStyle(
      const Ref<DB::Document>& document, const String& name,
      const Ref<AnalysisDisplayMarkersAndTextSettings>& markersAndTextSettings,
      const Ref<AnalysisDisplayColorSettings>& colorSettings, const Ref<AnalysisDisplayLegendSettings>& legendSettings);
  static Ref<AnalysisDisplayStyle> CreateAnalysisDisplayStyle(
      const Ref<DB::Document>& document, const String& name, const Ref<AnalysisDisplayDiagramSettings>& diagramSettings,
      const Ref<AnalysisDisplayColorSettings>& colorSettings, const Ref<AnalysisDisplayLegendSettings>& legendSettings);
  static Ref<AnalysisDisplayStyle> CreateAnalysisDisplayStyle(const Ref<DB::Document>& document, const String& name,
                                                              const Ref<AnalysisDisplayVectorSettings>& vectorSettings,
                                                              const Ref<AnalysisDisplayColorSettings>& colorSettings,
                                                              const Ref<AnalysisDisplayLegendSettings>& legendSettings);
  static std::vector<ElementId> GetElements(const Ref<DB::Document>& document);        // ascending
  static ElementId FindByName(const Ref<DB::Document>& document, const String& name);  // invalid: there is none
  static bool IsNameUnique(const Ref<DB::Document>& document, const String& name,
                           const Ref<AnalysisDisplayStyle>& excludedElement);  // which may be null
  static bool IsTextTypeIdValid(ElementId textTypeId, const Ref<DB::Document>& doc);

  void SetName(const String& name);
  Ref<AnalysisDisplayColorSettings> GetColorSettings() const;
  void SetColorSettings(const Ref<AnalysisDisplayColorSettings>& colorSettings);
  Ref<AnalysisDisplayLegendSettings> GetLegendSettings() const;
  void SetLegendSettings(const Ref<AnalysisDisplayLegendSettings>& legendSettings);
  // It has those of one kind. Who sets those of another one turns it into that; who asks for them is refused.
  bool HasColoredSurfaceSettings() const;
  Ref<AnalysisDisplayColoredSurfaceSettings> GetColoredSurfaceSettings() const;
  void SetColoredSurfaceSettings(const Ref<AnalysisDisplayColoredSurfaceSettings>& coloredSurfaceSettings);
  bool HasMarkersAndTextSettings() const;
  Ref<AnalysisDisplayMarkersAndTextSettings> GetMarkersAndTextSettings() const;
  void SetMarkersAndTextSettings(const Ref<AnalysisDisplayMarkersAndTextSettings>& markersAndTextSettings);
  bool HasDiagramSettings() const;
  Ref<AnalysisDisplayDiagramSettings> GetDiagramSettings() const;
  void SetDiagramSettings(const Ref<AnalysisDisplayDiagramSettings>& diagramSettings);
  bool HasVectorSettings() const;
  Ref<AnalysisDisplayVectorSettings> GetVectorSettings() const;
  void SetVectorSettings(const Ref<AnalysisDisplayVectorSettings>& vectorSettings);
};

}  // namespace Vantrel::Tarsil::DB::Analysis
