/*
 * Keeps fill and line patterns as elements of a document. Making and setting store the new data
 * first and then go through rename, which throws when the name is invalid or taken. Reading a
 * pattern gives a copy, so changes to it reach the element only through the setter.
 */
#include "engine/patterns/PatternElements.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

// Elements of patterns are found by their names, so these must be names, and new.
static void rename(const Element& e, const std::string& name, const char* argument) {
  validateNameString(name, argument);
  if (!isNameFree(e, name)) throw ArgumentException("The name of the pattern is already in use.", argument);
  assignName(e, name);
}

// Patterns of different targets may share a name; two of the same target compete for it.
bool FillPatternElement::isNamedAmong(const Element& other) const {
  const auto* pattern = cast<FillPatternElement>(&other);
  return pattern && pattern->pattern->target == this->pattern->target;
}
ElementId FillPatternElement::create(ADocument& document, const FillPattern& pattern) {
  const Edit<FillPatternElement> made = document.add<FillPatternElement>();
  made->pattern = pattern;
  // Comes after the pattern is stored, because isNamedAmong reads the target from it.
  rename(*made, pattern.name, "fillPattern");
  return made->id();
}
const FillPatternElement* FillPatternElement::find(const ADocument& document, FillPatternTarget target,
                                                   const std::string& name) {
  const FillPatternElement* found = nullptr;
  document.each<FillPatternElement>([&](const FillPatternElement& one) {
    // The search runs on after a match, so the last of several would win; null means there was
    // none.
    if (one.name == name && one.pattern->target == target) found = &one;
  });
  return found;
}
FillPattern FillPatternElement::getFillPattern() const {
  FillPattern copy = *pattern;
  // The stored pattern may carry another name, and the element's own is the one that counts.
  copy.name = name;
  return copy;
}
void FillPatternElement::setFillPattern(const FillPattern& newFillPattern) {
  pattern = newFillPattern;
  rename(*this, newFillPattern.name, "newFillPattern");
}

ElementId LinePatternElement::create(ADocument& document, const LinePattern& pattern) {
  const Edit<LinePatternElement> made = document.add<LinePatternElement>();
  made->segments = pattern.segments;
  rename(*made, pattern.name, "linePattern");
  return made->id();
}
const LinePatternElement* LinePatternElement::find(const ADocument& document, const std::string& name) {
  const LinePatternElement* found = nullptr;
  document.each<LinePatternElement>([&](const LinePatternElement& e) {
    if (e.getName() == name) found = &e;
  });
  return found;
}
LinePattern LinePatternElement::getLinePattern(const ADocument& document, ElementId elementId) {
  // Answered before the lookup, since no element has this id; without segments the line is solid.
  if (elementId == getSolidPatternId()) return {"Solid", {}};
  const auto* element = document.find<LinePatternElement>(elementId);
  if (!element) throw ArgumentException("The element is not a line pattern.", "elementId");
  return element->getLinePattern();
}
void LinePatternElement::setLinePattern(const LinePattern& newLinePattern) {
  segments = newLinePattern.segments;
  rename(*this, newLinePattern.name, "newLinePattern");
}

}  // namespace Vantrel::Engine
