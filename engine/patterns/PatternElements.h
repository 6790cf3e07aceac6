// The patterns that a document has, and regions filled with them.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/patterns/FillPattern.h"
#include "engine/patterns/LinePattern.h"

namespace Vantrel::Engine {

class FillPatternElement : public ElementClass<FillPatternElement, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(Shared<FillPattern>, pattern);  // its own name does not count
  std::string getName() const override { return name; }
  bool isNamedAmong(const Element& other) const override;  // those with the same target

  static ElementId create(ADocument& document, const FillPattern& pattern);
  static const FillPatternElement* find(const ADocument& document, FillPatternTarget target, const std::string& name);
  FillPattern getFillPattern() const;
  void setFillPattern(const FillPattern& newFillPattern);
};

class LinePatternElement : public ElementClass<LinePatternElement, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(Arr<LineSeg>, segments);
  std::string getName() const override { return name; }

  static ElementId getSolidPatternId() { return ElementId(-3000000); }  // every document has it, and none as an element
  static ElementId create(ADocument& document, const LinePattern& pattern);
  static const LinePatternElement* find(const ADocument& document, const std::string& name);
  static LinePattern getLinePattern(const ADocument& document, ElementId elementId);
  LinePattern getLinePattern() const { return {name, segments}; }
  void setLinePattern(const LinePattern& newLinePattern);
};

class FilledRegion : public ElementClass<FilledRegion, Element> {};

}  // namespace Vantrel::Engine
