// Lines of dashes, spaces and dots. Each pattern is a value of its own: what it came from does not change with it.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"
#include "runtime/Patterns.h"

namespace Vantrel::Engine {
class LinePatternElement;
struct LinePattern;
struct LineSeg;
}
namespace Vantrel::Tarsil::DB {

class LinePatternSegment : public Owning<Vantrel::Engine::LineSeg> {
public:
  using Owning::Owning;
  LinePatternSegment();
  LinePatternSegment(LinePatternSegmentType type, double length);
  LinePatternSegmentType get_Type() const;
  void set_Type(LinePatternSegmentType type);
  double get_Length() const;  // without a meaning for dots
  void set_Length(double length);
};

class LinePattern : public Owning<Vantrel::Engine::LinePattern> {
public:
  using Owning::Owning;
  LinePattern();
  explicit LinePattern(const String& name);
  String get_Name() const;
  void set_Name(const String& name);
  std::vector<Ref<LinePatternSegment>> GetSegments() const;  // copies; none: the line is solid
  void SetSegments(const std::vector<Ref<LinePatternSegment>>& lineSegs);
};

class LinePatternElement : public Element {  // a pattern that a document has
public:
  using Engine = Vantrel::Engine::LinePatternElement;
  using Element::Element;
  static ElementId GetSolidPatternId();  // of the solid line, which is no element
  static Ref<LinePatternElement> Create(const Ref<DB::Document>& document, const Ref<LinePattern>& linePattern);
  static Ref<LinePatternElement> GetLinePatternElementByName(const Ref<DB::Document>& document, const String& name);
  static Ref<LinePattern> GetLinePattern(const Ref<DB::Document>& document, ElementId elementId);
  Ref<LinePattern> GetLinePattern() const;
  void SetLinePattern(const Ref<LinePattern>& newLinePattern);
};

}  // namespace Vantrel::Tarsil::DB
