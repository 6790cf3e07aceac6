/*
 * Gives access to line patterns, first as loose objects and then as elements of a document. A
 * LinePatternSegment or LinePattern owns its engine object from construction on and can be built
 * and changed without a document. LinePatternElement puts such a pattern into a document, finds it
 * there by name or id, and takes a changed one back through SetLinePattern.
 */
#include "interface/DB/patterns/LinePattern.h"
#include "engine/patterns/PatternElements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

LinePatternSegment::LinePatternSegment() : Owning(Owner(new Engine)) {}
LinePatternSegment::LinePatternSegment(LinePatternSegmentType type, double length)
    : Owning(make<Engine>(ARG(type), ARG(length))) {}
LinePatternSegmentType LinePatternSegment::get_Type() const { return get<&eng::LineSeg::type>(this); }
// Type and length are read straight from the engine's fields but written through its setters,
// unlike the name and the segments of a pattern below.
void LinePatternSegment::set_Type(LinePatternSegmentType type) { set<&eng::LineSeg::setType>(this, ARG(type)); }
// The engine keeps the length in a field called data.
double LinePatternSegment::get_Length() const { return get<&eng::LineSeg::data>(this); }
void LinePatternSegment::set_Length(double length) { set<&eng::LineSeg::setData>(this, ARG(length)); }

// Builds the pattern inside call, where the name has become a std::string. The list of segments
// starts empty and is filled by SetSegments.
static Owner<eng::LinePattern> named(const Arg<String>& name) {
  return call([](const std::string& text) { return Owner(new eng::LinePattern{text, {}}); }, name);
}
LinePattern::LinePattern() : Owning(Owner(new Engine)) {}
LinePattern::LinePattern(const String& name) : Owning(named(ARG(name))) {}
String LinePattern::get_Name() const { return get<&eng::LinePattern::name>(this); }
void LinePattern::set_Name(const String& name) { set<&eng::LinePattern::name>(this, ARG(name)); }
std::vector<Ref<LinePatternSegment>> LinePattern::GetSegments() const {
  return ref<LinePatternSegment, &eng::LinePattern::segments>(this);
}
void LinePattern::SetSegments(const std::vector<Ref<LinePatternSegment>>& lineSegs) {
  set<&eng::LinePattern::segments>(this, ARG(lineSegs));
}

// --- in a document

ElementId LinePatternElement::GetSolidPatternId() { return eng::LinePatternElement::getSolidPatternId(); }
Ref<LinePatternElement> LinePatternElement::Create(const Ref<DB::Document>& document,
                                                   const Ref<LinePattern>& linePattern) {
  return call(
      [](eng::ADocument& in, const eng::LinePattern& pattern) {
        // The inner lambda makes the element, and create runs it and wraps the result. The pattern
        // is only read, so the caller keeps it.
        return create<LinePatternElement>(
            in, "", [&](eng::ADocument& d) { return eng::LinePatternElement::create(d, pattern); });
      },
      ARG(document), ARG(linePattern));
}
Ref<LinePatternElement> LinePatternElement::GetLinePatternElementByName(const Ref<DB::Document>& document,
                                                                        const String& name) {
  return call([](const eng::ADocument& in,
                 const std::string& text) { return wrap<LinePatternElement>(eng::LinePatternElement::find(in, text)); },
              ARG(document), ARG(name));
}
// The same as the method below, for callers who have only an id and no element.
Ref<LinePattern> LinePatternElement::GetLinePattern(const Ref<DB::Document>& document, ElementId elementId) {
  return call([](const eng::ADocument& in,
                 ElementId id) { return copyOut<LinePattern>(eng::LinePatternElement::getLinePattern(in, id)); },
              ARG(document), ARG(elementId));
}
Ref<LinePattern> LinePatternElement::GetLinePattern() const {
  // To alter the element, change the pattern that is returned and hand it to SetLinePattern.
  return call([&] { return copyOut<LinePattern>(engine(this).getLinePattern()); });
}
void LinePatternElement::SetLinePattern(const Ref<LinePattern>& newLinePattern) {
  // Goes through change, where the loose patterns above use set, because this alters an element
  // that belongs to a document.
  change<&eng::LinePatternElement::setLinePattern>(this, ARG(newLinePattern));
}

}  // namespace Vantrel::Tarsil::DB
