/*
 * Makes display styles as elements of a document, finds them by name and exchanges their settings
 * with callers. Calls are unwrapped here and passed to the engine's style, which does the work.
 * The four kinds of settings differ only by type, so one macro writes their members and one
 * template creates them all. Settings travel as copies: to change a style, get an object, change
 * it and set it again.
 */
#include "interface/DB/results/AnalysisDisplayStyle.h"
#include "engine/results/AnalysisDisplayStyle.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Analysis {

// Document, name and settings come already wrapped by ARG, so that they carry the parameter names
// of the public method. Colours and legend come bare and are wrapped below, as they are named
// alike for every kind.
template<class Settings>
static Ref<AnalysisDisplayStyle> createStyle(const Arg<Ref<Document>>& document, const Arg<String>& name,
                                             const Arg<Ref<Settings>>& settings,
                                             const Ref<AnalysisDisplayColorSettings>& colorSettings,
                                             const Ref<AnalysisDisplayLegendSettings>& legendSettings) {
  // Colours and legend arrive as pointers because they may be null; the settings of the kind come
  // as a reference, since they decide what the style is.
  return call(
      [](eng::ADocument& model, const std::string& called, const auto& own, const auto* colors, const auto* legend) {
        // The inner lambda captures by reference, so it must run before this call returns. It uses
        // the document it is handed, not model.
        return create<AnalysisDisplayStyle>(model, "", [&](eng::ADocument& d) {
          return eng::AnalysisDisplayStyle::create(d, called, own, colors, legend);
        });
      },
      document, name, settings, OPTIONAL(colorSettings), OPTIONAL(legendSettings));
}

// The four Create methods are overloads told apart by the type of the settings alone. Has, Get and
// Set pick the engine's template by that same type, so a further kind needs a line below, its
// declarations in the header and an engine type of the matching name.
#define KIND(Settings, argument)                                                                                       \
  Ref<AnalysisDisplayStyle> AnalysisDisplayStyle::CreateAnalysisDisplayStyle(                                          \
      const Ref<Document>& document, const String& name, const Ref<AnalysisDisplay##Settings>& argument,               \
      const Ref<AnalysisDisplayColorSettings>& colorSettings,                                                          \
      const Ref<AnalysisDisplayLegendSettings>& legendSettings) {                                                      \
    return createStyle(ARG(document), ARG(name), ARG(argument), colorSettings, legendSettings);                        \
  }                                                                                                                    \
  bool AnalysisDisplayStyle::Has##Settings() const { return get<&Engine::has<eng::AnalysisDisplay##Settings>>(this); } \
  Ref<AnalysisDisplay##Settings> AnalysisDisplayStyle::Get##Settings() const {                                         \
    return ref<AnalysisDisplay##Settings, &Engine::get<eng::AnalysisDisplay##Settings>>(this);                         \
  }                                                                                                                    \
  void AnalysisDisplayStyle::Set##Settings(const Ref<AnalysisDisplay##Settings>& argument) {                           \
    set<&Engine::set<eng::AnalysisDisplay##Settings>>(this, ARG(argument));                                            \
  }
// A style made with diagram settings answers true to HasDiagramSettings. After SetVectorSettings
// it answers false there and true to HasVectorSettings, and GetDiagramSettings is refused; so ask
// Has before Get.
KIND(ColoredSurfaceSettings, coloredSurfaceSettings)
KIND(MarkersAndTextSettings, markersAndTextSettings)
KIND(DiagramSettings, diagramSettings)
KIND(VectorSettings, vectorSettings)
#undef KIND

std::vector<ElementId> AnalysisDisplayStyle::GetElements(const Ref<Document>& document) {
  return call([](const eng::ADocument& d) { return Engine::getElements(d); }, ARG(document));
}
ElementId AnalysisDisplayStyle::FindByName(const Ref<Document>& document, const String& name) {
  return call([](const eng::ADocument& d, const std::string& called) { return Engine::findByName(d, called); },
              ARG(document), ARG(name));
}
bool AnalysisDisplayStyle::IsNameUnique(const Ref<Document>& document, const String& name,
                                        const Ref<AnalysisDisplayStyle>& excludedElement) {
  return call(
      [&](const eng::ADocument& d, const std::string& called) {
        // The excluded style does not pass through ARG like the others, so it is checked here
        // against the document, under its parameter's name, before it is used.
        requireIn(d, excludedElement, "excludedElement");
        // A style that is to keep its own name passes itself, or that name would count as taken.
        // With null no style is left out, and the test keeps engine from being called on null.
        return Engine::isNameUnique(d, called, excludedElement ? &engine(excludedElement) : nullptr);
      },
      ARG(document), ARG(name));
}
bool AnalysisDisplayStyle::IsTextTypeIdValid(ElementId textTypeId, const Ref<Document>& doc) {
  // A null document is handed on as a null pointer, so what it means is up to the engine's
  // function. The settings' SetTextTypeId does not ask that function at all without a document.
  return call([](ElementId id, const eng::ADocument* d) { return eng::isTextTypeIdValid(id, d); }, ARG(textTypeId),
              OPTIONAL(doc));
}

void AnalysisDisplayStyle::SetName(const String& name) { set<&Engine::setName>(this, ARG(name)); }
Ref<AnalysisDisplayColorSettings> AnalysisDisplayStyle::GetColorSettings() const {
  return ref<AnalysisDisplayColorSettings, &Engine::colorSettings>(this);
}
void AnalysisDisplayStyle::SetColorSettings(const Ref<AnalysisDisplayColorSettings>& colorSettings) {
  // Writes the engine's field directly, whereas the legend settings below go through a method of
  // the engine. Keep to that method there, so that whatever it does besides storing is not passed
  // over.
  set<&Engine::colorSettings>(this, ARG(colorSettings));
}
Ref<AnalysisDisplayLegendSettings> AnalysisDisplayStyle::GetLegendSettings() const {
  return ref<AnalysisDisplayLegendSettings, &Engine::legendSettings>(this);
}
void AnalysisDisplayStyle::SetLegendSettings(const Ref<AnalysisDisplayLegendSettings>& legendSettings) {
  set<&Engine::setLegendSettings>(this, ARG(legendSettings));
}

}  // namespace Vantrel::Tarsil::DB::Analysis
