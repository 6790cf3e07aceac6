/*
 * Makes a text note a label by setting, in the engine's document, which parameter it says.
 */
#include "library/labels.h"
#include "engine/document/ADocument.h"
#include "engine/texts/TextElement.h"

namespace library {

void makeLabel(const Ref<TextNote>& sample, BuiltInParameter says) {
  const auto& note = static_cast<const Vantrel::Engine::TextNote&>(sample->native());
  note.document().edit(note)->says = says;
}

}  // namespace library
