/*
 * Turns calls on the public pattern classes into calls on engine objects. A grid, a fill pattern,
 * a line segment and a line pattern each own an engine object, which getters read and setters
 * write directly. The two element classes stand for patterns kept in a document and hand out
 * copies of them. To alter such a pattern, take it from the element, change the copy and give it
 * back through SetFillPattern or SetLinePattern. ARG carries the name of an argument along with
 * its value, so that a refusal can say which one was wrong.
 */
#include "interface/DB/patterns/Patterns.h"
#include "engine/patterns/PatternElements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// --- one family of lines

FillGrid::FillGrid() : Owning(Owner(new Engine)) {}
// ARG takes the names from the parameters, so renaming one here changes what a caller reads in the
// exception: an infinite spacing is refused under the name "spacing".
FillGrid::FillGrid(double angle, double spacing) : Owning(make<Engine>(ARG(angle), ARG(spacing))) {}
// A null source is refused under the name "sourceGrid".
FillGrid::FillGrid(const Ref<FillGrid>& sourceGrid) : Owning(make<Engine>(ARG(sourceGrid))) {}

// The member to write is a template argument, so angle, offset and shift share one check. The name
// of the argument travels inside value and has to be taken from there, as this function does not
// know for which setter it works.
template<double eng::FillGrid::*number> static void setNumber(const FillGrid* grid, const Arg<double>& value) {
  call(
      [&](double given) {
        // Checked before edit is called, so a refused NaN or infinity leaves the grid as it was.
        requireFinite(given, "The value must be a finite number.", value.info.argName);
        edit(grid)->*number = given;
      },
      value);
}
double FillGrid::get_Angle() const { return get<&eng::FillGrid::angle>(this); }
void FillGrid::set_Angle(double angle) { setNumber<&eng::FillGrid::angle>(this, ARG(angle)); }
UV FillGrid::get_Origin() const { return get<&eng::FillGrid::origin>(this); }
void FillGrid::set_Origin(const UV& origin) { set<&eng::FillGrid::origin>(this, ARG(origin)); }
double FillGrid::get_Offset() const { return get<&eng::FillGrid::offset>(this); }
void FillGrid::set_Offset(double offset) { setNumber<&eng::FillGrid::offset>(this, ARG(offset)); }
double FillGrid::get_Shift() const { return get<&eng::FillGrid::shift>(this); }
void FillGrid::set_Shift(double shift) { setNumber<&eng::FillGrid::shift>(this, ARG(shift)); }
std::vector<double> FillGrid::GetSegments() const { return get<&eng::FillGrid::getSegments>(this); }
// Goes through an engine function and not straight to a field, because not every list will do: {1,
// -1} and {0, 0} are both refused as "segArr". A single zero among other lengths is allowed and
// means a dot, as in {3, 1, 0, 4}.
void FillGrid::SetSegments(const std::vector<double>& segArr) { set<&eng::FillGrid::setSegments>(this, ARG(segArr)); }
bool FillGrid::IsEqual(const Ref<FillGrid>& other) const {
  return call([&](const eng::FillGrid& o) { return engine(this).isEqual(o); }, ARG(other));
}
double FillGrid::CalculateLengthPerArea() const { return get<&eng::FillGrid::calculateLengthPerArea>(this); }
double FillGrid::CalculateStrokesPerArea() const { return get<&eng::FillGrid::calculateStrokesPerArea>(this); }
double FillGrid::CalculateLinesPerLength() const { return get<&eng::FillGrid::calculateLinesPerLength>(this); }
UV FillGrid::GetHatchingDirection() const { return get<&eng::FillGrid::getHatchingDirection>(this); }
UV FillGrid::GetSegmentDirection() const { return get<&eng::FillGrid::getSegmentDirection>(this); }
int FillGrid::GetPointLineZone(const UV& point) const {
  return call([&](const UV& p) { return engine(this).getPointLineZone({p.get_U(), p.get_V()}); }, ARG(point));
}
int FillGrid::GetPointLineZone(const UV& point, UV& nearestPoint) const {
  return call(
      [&](const UV& p) {
        // The engine writes its own vector type, so the result goes through a local one. The
        // caller's nearestPoint is assigned only after the engine has returned and keeps its value
        // if that call throws.
        geo::Vec2 nearest;
        const int line = engine(this).getPointLineZone({p.get_U(), p.get_V()}, &nearest);
        nearestPoint = published(nearest);
        return line;
      },
      ARG(point));
}

// --- the pattern

static Owner<eng::FillPattern> patternOf(const Arg<String>& name, FillPatternTarget target,
                                         FillPatternHostOrientation orientation, const std::vector<double>& spacings,
                                         double angle) {
  // Shared by the constructors that take a name. It builds the whole engine pattern first, so that
  // the object takes over one that already has its grids.
  return call(
      [&](const std::string& text) {
        Owner<eng::FillPattern> made(new eng::FillPattern(text, target, orientation));
        Arr<eng::FillGrid> grids;
        // The size is read before the grid is appended, so the first grid keeps the angle and the
        // second is turned by a quarter. With angle 0 and spacings 0.5 and 2 this makes lines at 0
        // that are 0.5 apart and lines at pi / 2 that are 2 apart.
        for (const double spacing : spacings) grids.appendOne({angle + grids.size() * geo::kPi / 2, spacing});
        made->setFillGrids(std::move(grids));
        return made;
      },
      name);
}
FillPattern::FillPattern() : Owning(Owner(new Engine)) {}
// No spacings means no grids, which makes this a solid fill; the angle of 0 is then not used.
FillPattern::FillPattern(const String& name, FillPatternTarget target, FillPatternHostOrientation orientation)
    : Owning(patternOf(ARG(name), target, orientation, {}, 0)) {}
FillPattern::FillPattern(const String& name, FillPatternTarget target, FillPatternHostOrientation orientation,
                         double angle, double spacing1)
    : Owning(patternOf(ARG(name), target, orientation, {spacing1}, angle)) {}
FillPattern::FillPattern(const String& name, FillPatternTarget target, FillPatternHostOrientation orientation,
                         double angle, double spacing1, double spacing2)
    : Owning(patternOf(ARG(name), target, orientation, {spacing1, spacing2}, angle)) {}
FillPattern::FillPattern(const Ref<FillPattern>& from) : Owning(make<Engine>(ARG(from))) {}

String FillPattern::get_Name() const { return get<&eng::FillPattern::name>(this); }
void FillPattern::set_Name(const String& name) { set<&eng::FillPattern::name>(this, ARG(name)); }
FillPatternTarget FillPattern::get_Target() const { return get<&eng::FillPattern::target>(this); }
void FillPattern::set_Target(FillPatternTarget target) {
  call([&] {
    // An enumeration can hold a number that is none of its members, such as FillPatternTarget(3).
    // It is refused before edit, so the old target stays.
    requireMember(target, "target");
    edit(this)->target = target;
  });
}
FillPatternHostOrientation FillPattern::get_HostOrientation() const {
  return get<&eng::FillPattern::hostOrientation>(this);
}
void FillPattern::set_HostOrientation(FillPatternHostOrientation hostOrientation) {
  call([&] {
    requireMember(hostOrientation, "hostOrientation");
    edit(this)->hostOrientation = hostOrientation;
  });
}
int FillPattern::get_GridCount() const { return get<&eng::FillPattern::getNumGrids>(this); }
bool FillPattern::get_IsSolidFill() const { return get<&eng::FillPattern::isSolidFill>(this); }
double FillPattern::get_LengthPerArea() const { return get<&eng::FillPattern::getLengthPerArea>(this); }
double FillPattern::get_StrokesPerArea() const { return get<&eng::FillPattern::getStrokesPerArea>(this); }
double FillPattern::get_LinesPerLength() const { return get<&eng::FillPattern::getLinesPerLength>(this); }
// Changes to the returned grid reach the pattern only through SetFillGrid. An index past the end,
// such as 2 in a pattern of two grids, is refused as "gridIdx".
Ref<FillGrid> FillPattern::GetFillGrid(int gridIdx) const {
  return call([&] { return copyOut<FillGrid>(engine(this).getFillGrid(gridIdx)); });
}
void FillPattern::SetFillGrid(int gridIdx, const Ref<FillGrid>& fillGrid) {
  set<&eng::FillPattern::setFillGrid>(this, ARG(gridIdx), ARG(fillGrid));
}
std::vector<Ref<FillGrid>> FillPattern::GetFillGrids() const {
  return ref<FillGrid, &eng::FillPattern::getFillGrids>(this);
}
// Replaces all grids at once. A null entry makes the call fail under the name "fillGrids".
void FillPattern::SetFillGrids(const std::vector<Ref<FillGrid>>& fillGrids) {
  set<&eng::FillPattern::setFillGrids>(this, ARG(fillGrids));
}
bool FillPattern::IsEqual(const Ref<FillPattern>& other) const {
  return call([&](const eng::FillPattern& o) { return engine(this).isEqual(o); }, ARG(other));
}
// Changes this pattern in place. The length for a dot is taken from the space after it, so the
// repeat stays as long as before: in {3, 1, 0, 4} the last two numbers still add up to 4.
bool FillPattern::ExpandDots() {
  return call([&] { return engine(this).expandDots(); });
}

// --- in a document

Ref<FillPatternElement> FillPatternElement::Create(const Ref<DB::Document>& document,
                                                   const Ref<FillPattern>& fillPattern) {
  // A second pattern with the same name and the same target is refused with an ArgumentException;
  // the same name for the other target is allowed.
  return call(
      [](eng::ADocument& in, const eng::FillPattern& pattern) {
        return create<FillPatternElement>(
            in, "", [&](eng::ADocument& d) { return eng::FillPatternElement::create(d, pattern); });
      },
      ARG(document), ARG(fillPattern));
}
Ref<FillPatternElement> FillPatternElement::GetFillPatternElementByName(const Ref<DB::Document>& document,
                                                                        FillPatternTarget target, const String& name) {
  // The name alone does not identify a fill pattern, so the target is part of the search.
  return call(
      [&](const eng::ADocument& in, const std::string& text) {
        return wrap<FillPatternElement>(eng::FillPatternElement::find(in, target, text));
      },
      ARG(document), ARG(name));
}
Ref<FillPattern> FillPatternElement::GetFillPattern() const {
  return ref<FillPattern, &eng::FillPatternElement::getFillPattern>(this);
}
void FillPatternElement::SetFillPattern(const Ref<FillPattern>& newFillPattern) {
  // Elements are written through change, unlike the free values above, which use set. The rule
  // about names holds here too: a pattern whose name and target another element already has is
  // refused.
  change<&eng::FillPatternElement::setFillPattern>(this, ARG(newFillPattern));
}

// --- LinePattern

LinePatternSegment::LinePatternSegment() : Owning(Owner(new Engine)) {}
// Both arguments are checked under their own names: a length of -1 is refused as "length", a type
// of 9 as "type".
LinePatternSegment::LinePatternSegment(LinePatternSegmentType type, double length)
    : Owning(make<Engine>(ARG(type), ARG(length))) {}
LinePatternSegmentType LinePatternSegment::get_Type() const { return get<&eng::LineSeg::type>(this); }
void LinePatternSegment::set_Type(LinePatternSegmentType type) { set<&eng::LineSeg::setType>(this, ARG(type)); }
// What is the length here is called data in the engine.
double LinePatternSegment::get_Length() const { return get<&eng::LineSeg::data>(this); }
void LinePatternSegment::set_Length(double length) { set<&eng::LineSeg::setData>(this, ARG(length)); }

// The empty braces are the segments: a line pattern that has just been named is solid until
// SetSegments gives it some.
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
  // Replaces the whole list; an empty one makes the line solid again.
  set<&eng::LinePattern::segments>(this, ARG(lineSegs));
}

// --- in a document

ElementId LinePatternElement::GetSolidPatternId() { return eng::LinePatternElement::getSolidPatternId(); }
Ref<LinePatternElement> LinePatternElement::Create(const Ref<DB::Document>& document,
                                                   const Ref<LinePattern>& linePattern) {
  return call(
      [](eng::ADocument& in, const eng::LinePattern& pattern) {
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
// Works from an id because the solid line has one but is no element to call a method on; for it
// the result is a pattern without segments. The id of some other element, such as a level, is
// refused with an ArgumentException.
Ref<LinePattern> LinePatternElement::GetLinePattern(const Ref<DB::Document>& document, ElementId elementId) {
  return call([](const eng::ADocument& in,
                 ElementId id) { return copyOut<LinePattern>(eng::LinePatternElement::getLinePattern(in, id)); },
              ARG(document), ARG(elementId));
}
Ref<LinePattern> LinePatternElement::GetLinePattern() const {
  return call([&] { return copyOut<LinePattern>(engine(this).getLinePattern()); });
}
void LinePatternElement::SetLinePattern(const Ref<LinePattern>& newLinePattern) {
  change<&eng::LinePatternElement::setLinePattern>(this, ARG(newLinePattern));
}

}  // namespace Vantrel::Tarsil::DB
