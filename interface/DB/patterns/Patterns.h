// How areas are filled and lines are broken.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Patterns.h"

namespace Vantrel::Engine {
class FillGrid;
class FillPattern;
class FillPatternElement;
class FilledRegion;
class LinePatternElement;
struct LinePattern;
struct LineSeg;
}
namespace Vantrel::Tarsil::DB {

// Hatches. Each object is a value of its own: what it came from does not change with it.
class FillGrid : public Owning<Vantrel::Engine::FillGrid> {  // parallel lines, dashed or not
public:
  using Owning::Owning;
  FillGrid();
  FillGrid(double angle, double spacing);
  explicit FillGrid(const Ref<FillGrid>& sourceGrid);
  double get_Angle() const;  // of the lines
  void set_Angle(double angle);
  UV get_Origin() const;
  void set_Origin(const UV& origin);
  double get_Offset() const;  // from each line to the next
  void set_Offset(double offset);
  double get_Shift() const;  // of each line against the one before, along itself
  void set_Shift(double shift);
  std::vector<double> GetSegments() const;  // lengths of dashes and spaces, in turns; empty: not dashed
  void SetSegments(const std::vector<double>& segArr);
  bool IsEqual(const Ref<FillGrid>& other) const;
  double CalculateLengthPerArea() const;
  double CalculateStrokesPerArea() const;
  double CalculateLinesPerLength() const;
  UV GetHatchingDirection() const;              // across the lines
  UV GetSegmentDirection() const;               // along them
  int GetPointLineZone(const UV& point) const;  // the number of the closest line; that through the origin is 0
  int GetPointLineZone(const UV& point, UV& nearestPoint) const;
};

class FillPattern : public Owning<Vantrel::Engine::FillPattern> {  // without any grid it fills the whole area
public:
  using Owning::Owning;
  FillPattern();
  FillPattern(const String& name, FillPatternTarget target, FillPatternHostOrientation orientation);
  FillPattern(const String& name, FillPatternTarget target, FillPatternHostOrientation orientation, double angle,
              double spacing1);
  FillPattern(const String& name, FillPatternTarget target, FillPatternHostOrientation orientation, double angle,
              double spacing1, double spacing2);  // with lines across the first ones
  explicit FillPattern(const Ref<FillPattern>& from);
  String get_Name() const;
  void set_Name(const String& name);
  FillPatternTarget get_Target() const;
  void set_Target(FillPatternTarget target);
  FillPatternHostOrientation get_HostOrientation() const;
  void set_HostOrientation(FillPatternHostOrientation hostOrientation);
  int get_GridCount() const;
  bool get_IsSolidFill() const;
  double get_LengthPerArea() const;
  double get_StrokesPerArea() const;
  double get_LinesPerLength() const;
  Ref<FillGrid> GetFillGrid(int gridIdx) const;  // a copy
  void SetFillGrid(int gridIdx, const Ref<FillGrid>& fillGrid);
  std::vector<Ref<FillGrid>> GetFillGrids() const;
  void SetFillGrids(const std::vector<Ref<FillGrid>>& fillGrids);
  bool IsEqual(const Ref<FillPattern>& other) const;
  bool ExpandDots();  // makes short dashes of dots; false: there was none
};

class FillPatternElement : public Element {  // a pattern that a document has
public:
  using Engine = Vantrel::Engine::FillPatternElement;
  using Element::Element;
  static Ref<FillPatternElement> Create(const Ref<DB::Document>& document, const Ref<FillPattern>& fillPattern);
  // Null: there is none.
  static Ref<FillPatternElement> GetFillPatternElementByName(const Ref<DB::Document>& document,
                                                             FillPatternTarget target, const String& name);
  Ref<FillPattern> GetFillPattern() const;
  void SetFillPattern(const Ref<FillPattern>& newFillPattern);
};

class FilledRegion : public Element {  // add-ins make none: a SpatialFieldManager colours rooms
public:
  using Engine = Vantrel::Engine::FilledRegion;
  using Element::Element;
};

// Lines of dashes, spaces and dots. Each pattern is a value of its own: what it came from does not change with it.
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
  // Null: there is none.
  static Ref<LinePatternElement> GetLinePatternElementByName(const Ref<DB::Document>& document, const String& name);
  static Ref<LinePattern> GetLinePattern(const Ref<DB::Document>& document, ElementId elementId);
  Ref<LinePattern> GetLinePattern() const;
  void SetLinePattern(const Ref<LinePattern>& newLinePattern);
};

}  // namespace Vantrel::Tarsil::DB
