/*
 * Makes and finds the styles of results and guards their names and text types. The public create
 * hands its settings as a function to the one here, which applies them to the new element. Names
 * are looked up in the order of the ids.
 */
#include "engine/results/AnalysisDisplayStyle.h"
#include "engine/document/ADocument.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

// The style that is being renamed is the exception, so it may be given the name it has; a new one
// has none.
static void requireFree(const ADocument& document, const std::string& name, const AnalysisDisplayStyle* except) {
  validateNameString(name, "name");
  if (!AnalysisDisplayStyle::isNameUnique(document, name, except))
    throw ArgumentException("There is another style of this name.", "name");
}
void AnalysisDisplayStyle::requireTextType(ElementId id) const {
  if (!isTextTypeIdValid(id, &document())) throw ArgumentException("It is no type of texts.", "textTypeId");
}
// Both types are checked before anything is assigned, so refused settings leave the old ones
// whole.
void AnalysisDisplayStyle::setLegendSettings(const AnalysisDisplayLegendSettings& to) {
  requireTextType(to.textTypeId);
  requireTextType(to.headingTextTypeId);
  legendSettings = to;
}

ElementId AnalysisDisplayStyle::create(ADocument& document, const std::string& name,
                                       const AnalysisDisplayColorSettings* colors,
                                       const AnalysisDisplayLegendSettings* legend,
                                       FunctionRef<void(AnalysisDisplayStyle&)> fill) {
  // Before the element is added, so that a bad name leaves nothing behind.
  requireFree(document, name, nullptr);
  const Edit<AnalysisDisplayStyle> made = document.add<AnalysisDisplayStyle>();
  made->name = name;
  if (colors) made->colorSettings = *colors;
  if (legend) made->setLegendSettings(*legend);
  // This also sets how the style draws, as set changes the kind together with its settings.
  fill(*made);
  return made->id();
}

void AnalysisDisplayStyle::addDefaults(ADocument& document) {
  const auto add = [&](const char* name, const auto& settings) {
    // Only the name is asked for: a style of another kind that has it also keeps the default out.
    // Calling this again adds nothing.
    if (isNameUnique(document, name, nullptr)) create(document, name, settings, nullptr, nullptr);
  };
  add("Colours", AnalysisDisplayColoredSurfaceSettings());
  add("Marks", AnalysisDisplayMarkersAndTextSettings());
  add("Fences", AnalysisDisplayDiagramSettings());
  add("Arrows", AnalysisDisplayVectorSettings());
}

std::vector<ElementId> AnalysisDisplayStyle::getElements(const ADocument& document) {
  std::vector<ElementId> all;
  document.each<AnalysisDisplayStyle>([&](const AnalysisDisplayStyle& e) { all.push_back(e.id()); });
  // findByName relies on this order: if two had the same name, the lower id would be found.
  std::sort(all.begin(), all.end());
  return all;
}
ElementId AnalysisDisplayStyle::findByName(const ADocument& document, const std::string& name) {
  for (const ElementId id : getElements(document))
    if (document.at<AnalysisDisplayStyle>(id).name == name) return id;
  return {};
}
bool AnalysisDisplayStyle::isNameUnique(const ADocument& document, const std::string& name,
                                        const AnalysisDisplayStyle* except) {
  const ElementId found = findByName(document, name);
  return found == ElementId() || (except && found == except->id());
}
void AnalysisDisplayStyle::setName(const std::string& to) {
  requireFree(document(), to, this);
  name = to;
}

const AnalysisDisplayStyle& AnalysisDisplayStyle::plain() {
  // The prototype of the class serves here, so no document needs to hold a style for it.
  return static_cast<const AnalysisDisplayStyle&>(*classOf<AnalysisDisplayStyle>().prototype);
}

}  // namespace Vantrel::Engine
