// Ducts and pipes.
#include "engine/networks/runs.h"
#include "engine/networks/joining.h"
#include "interface/core/checks.h"
#include "interface/Creation/Document.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/Pipe.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using DB::Mechanical::Duct, DB::Mechanical::DuctType, DB::Mechanical::FlexDuct, DB::Mechanical::FlexDuctType;
using DB::Plumbing::FlexPipe, DB::Plumbing::FlexPipeType, DB::Plumbing::Pipe, DB::Plumbing::PipeType;
using eng::geo::toVec;

// Both drawStraight and drawHose hand this text to change() along with their work.
static const char* const kNoRun = "regenerate failed.";
// Only the two duct classes give the HVAC domain. Every other P falls through to piping, so
// another kind of duct would have to be named here, or its connectors would be compared with the
// wrong domain.
template<class P> constexpr DB::Domain domainOf = std::is_same_v<P, Duct> || std::is_same_v<P, FlexDuct>
                                                      ? DB::Domain::DomainHvac
                                                      : DB::Domain::DomainPiping;

// Null is tested first because the coordinates are read right after it. One invalid coordinate out
// of the three is enough to refuse the point, and argName tells the caller which argument it was.
static void requirePoint(const DB::XYZ& point, const char* argName) {
  if (point.IsNull()) throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  for (const double x : {point.get_X(), point.get_Y(), point.get_Z()})
    if (!isDoubleParameterValid(x))
      throw ArgumentException("The XYZ has an invalid value.", argName, FunctionId::ofMember());
}
// Pairs the owning element with the connector's key on it, the form in which draw() takes
// connectors. The connector is dereferenced unchecked, so requireConnector has to come first, as
// it does in each caller here.
static eng::ConnectorAt at(const Ref<DB::Connector>& c) { return {&engine(c->owner()), c->key()}; }
// Has to run before requireDomain and at(), which both use the connector without testing it for
// null.
static void requireConnector(const eng::ADocument& document, const Ref<DB::Connector>& c, const char* argName) {
  if (!c) throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  requireIn(document, c, argName);
}
static void requireDomain(DB::Domain domain, const Ref<DB::Connector>& c, const char* argName) {
  if (engine(c).domain != domain)
    throw ArgumentException("The connector has an invalid domain.", argName, FunctionId::ofMember());
}

// Drawn along a curve from these connectors, joined to them where it meets them.
template<class P, class Type> static Ref<P> draw(eng::ADocument& document, const eng::geo::Curve& line,
                                                 const Ref<Type>& type, const std::vector<eng::ConnectorAt>& from) {
  // A null type is allowed and stands for the default, so only a given type is checked. The same
  // template serves all four run classes, hence the choice of the argument name to report.
  if (type)
    requireIn(document, type,
              std::is_same_v<Type, DuctType> || std::is_same_v<Type, FlexDuctType> ? "ductType" : "pipeType");
  const auto& typeClass = eng::classOf<typename Type::Engine>();
  // Without a type the default is looked up, with the first connector as a hint if there is one.
  // Of two connectors only connector1 has a say here.
  const DB::ElementId typeId = type ? engine(type).id()
                                    : eng::findDefaultType(document, typeClass, from.empty() ? nullptr : &from[0]);
  const DB::ElementId made = eng::Run::create(document, eng::classOf<typename P::Engine>(), line, typeId);
  const auto& run = document.at<eng::Run>(made);
  // The size too comes from the first connector alone, and it is set before any joining. A run
  // drawn between bare points skips this step and the loop after it.
  if (!from.empty()) eng::takeSize(run, from[0]);
  for (const eng::ConnectorAt& c : from) eng::joinWhereItMeets(run, c);
  return as<P>(wrap<DB::Element>(&run));
}
// Callers check the points beforehand, as nothing here does. The connectors are left out for a run
// between two free points, and draw() then neither takes a size nor joins anything.
template<class P, class Type> static Ref<P> drawStraight(eng::ADocument& document, const DB::XYZ& from,
                                                         const DB::XYZ& to, const Ref<Type>& type,
                                                         const std::vector<eng::ConnectorAt>& connectors = {}) {
  return change(document, kNoRun,
                [&] { return draw<P>(document, eng::geo::Curve::line(toVec(from), toVec(to)), type, connectors); });
}
template<class P, class Type> static Ref<P> drawHose(eng::ADocument& document, const std::vector<DB::XYZ>& points,
                                                     const Ref<Type>& type,
                                                     const std::vector<eng::ConnectorAt>& connectors = {}) {
  // Counts the connector's place too, where through() has put it in front. An empty list and a
  // single point are both refused.
  if (points.size() < 2)
    throw ArgumentException("It should have have more than one point", "points", FunctionId::ofMember());
  std::vector<eng::geo::Vec> path;
  // Every point is checked and converted before change() is entered, so a bad one in the middle of
  // the list stops the call before any run is made.
  for (const DB::XYZ& p : points) {
    requirePoint(p, "points");
    path.push_back(toVec(p));
  }
  // The points are handed over in the caller's order, so the curve starts at the first of them.
  return change(document, kNoRun, [&] { return draw<P>(document, eng::geo::Curve::hermite(path), type, connectors); });
}

// Turns a connector's place into the type of the caller's points, so that both go through the same
// drawing functions.
static DB::XYZ originOf(const eng::ConnectorAt& c) { return eng::geo::toXYZ(c.place().origin); }

// Both points are checked under their own names before the document is touched. No connectors are
// passed on, so the result stays unjoined.
template<class P, class Type> static Ref<P> between(const Ref<DB::Document>& in, const DB::XYZ& point1,
                                                    const DB::XYZ& point2, const Ref<Type>& type) {
  requirePoint(point1, "point1");
  requirePoint(point2, "point2");
  return drawStraight<P>(engine(in), point1, point2, type);
}
template<class P, class Type> static Ref<P> fromConnector(const Ref<DB::Document>& in, const DB::XYZ& point,
                                                          const Ref<DB::Connector>& connector, const Ref<Type>& type) {
  // The order of the checks decides which error the caller sees. A null point is reported first,
  // then a null or foreign connector, and only then an invalid coordinate. With a bad coordinate
  // and a null connector, it is the connector that gets reported.
  if (point.IsNull()) requirePoint(point, "point");
  requireConnector(engine(in), connector, "connector");
  requirePoint(point, "point");
  requireDomain(domainOf<P>, connector, "connector");
  // The line runs from the free point to the connector, not the other way. The connector is used
  // twice: its origin gives the end of the line, and in the list it lends its size and is joined.
  return drawStraight<P>(engine(in), point, originOf(at(connector)), type, {at(connector)});
}
// Both connectors are tested for null and for their document before either domain is looked at. A
// null connector2 is therefore reported even when connector1 has the wrong domain.
static std::vector<eng::ConnectorAt> requireBoth(const Ref<DB::Document>& in, DB::Domain domain,
                                                 const Ref<DB::Connector>& first, const Ref<DB::Connector>& second) {
  requireConnector(engine(in), first, "connector1");
  requireConnector(engine(in), second, "connector2");
  requireDomain(domain, first, "connector1");
  requireDomain(domain, second, "connector2");
  // The order matters, because draw() takes the default type and the size from the first entry.
  return {at(first), at(second)};
}
// Rigid and flexible runs share the checks and part only in the drawing. The choice is made at
// compile time from P, and the hose branch always meets drawHose's minimum, with exactly two
// points.
template<class P, class Type> static Ref<P> fromBoth(const Ref<DB::Document>& in, const Ref<DB::Connector>& connector1,
                                                     const Ref<DB::Connector>& connector2, const Ref<Type>& type) {
  const auto both = requireBoth(in, domainOf<P>, connector1, connector2);
  const std::vector points{originOf(both[0]), originOf(both[1])};
  if constexpr (std::is_same_v<P, Duct> || std::is_same_v<P, Pipe>)
    return drawStraight<P>(engine(in), points[0], points[1], type, both);
  else return drawHose<P>(engine(in), points, type, both);
}
// The points are not checked here, as drawHose does it for both versions of through().
template<class P, class Type>
static Ref<P> through(const Ref<DB::Document>& in, const std::vector<DB::XYZ>& points, const Ref<Type>& type) {
  return drawHose<P>(engine(in), points, type);
}
// The connector's place becomes the first of the caller's points.
template<class P, class Type> static Ref<P> through(const Ref<DB::Document>& in, const Ref<DB::Connector>& connector,
                                                    std::vector<DB::XYZ>& points, const Ref<Type>& type) {
  // Null, document and domain are all settled before the caller's list is altered, so a refused
  // connector leaves the list as it was.
  requireConnector(engine(in), connector, "connector");
  requireDomain(domainOf<P>, connector, "connector");
  // This changes the caller's own vector, which is why the parameter is not const. One point from
  // the caller is enough, since 1 + 1 makes the two that drawHose wants, while an empty list ends
  // up with one and is refused.
  points.insert(points.begin(), originOf(at(connector)));
  return drawHose<P>(engine(in), points, type, {at(connector)});
}

// Defines three overloads for one class: between points, from a connector, and between connectors.
// Run is pasted into the method's name, so it must be a plain identifier, and the using
// declarations above make the unqualified class names available. The class is passed explicitly to
// the templates, while the type's class is deduced from the argument.
#define STRAIGHT(Run, RunType)                                                                                       \
  Ref<Run> Document::New##Run(const DB::XYZ& point1, const DB::XYZ& point2, const Ref<RunType>& type) {              \
    return call([&] { return between<Run>(getDocument(), point1, point2, type); });                                \
  }                                                                                                                  \
  Ref<Run> Document::New##Run(const DB::XYZ& point, const Ref<DB::Connector>& connector, const Ref<RunType>& type) { \
    return call([&] { return fromConnector<Run>(getDocument(), point, connector, type); });                        \
  }                                                                                                                  \
  Ref<Run> Document::New##Run(const Ref<DB::Connector>& connector1, const Ref<DB::Connector>& connector2,            \
                              const Ref<RunType>& type) {                                                            \
    return call([&] { return fromBoth<Run>(getDocument(), connector1, connector2, type); });                       \
  }
// Gives the three NewDuct methods. Each macro is undefined as soon as its two classes are done.
STRAIGHT(Duct, DuctType)
STRAIGHT(Pipe, PipeType)
#undef STRAIGHT

#define FLEXIBLE(Run, RunType)                                                                            \
  Ref<Run> Document::New##Run(const std::vector<DB::XYZ>& points, const Ref<RunType>& type) {             \
    return call([&] { return through<Run>(getDocument(), points, type); });                             \
  }                                                                                                       \
  Ref<Run> Document::New##Run(const Ref<DB::Connector>& connector, std::vector<DB::XYZ>& points,          \
                              const Ref<RunType>& type) {                                                 \
    return call([&] { return through<Run>(getDocument(), connector, points, type); });                  \
  }                                                                                                       \
  Ref<Run> Document::New##Run(const Ref<DB::Connector>& connector1, const Ref<DB::Connector>& connector2, \
                              const Ref<RunType>& type) {                                                 \
    return call([&] { return fromBoth<Run>(getDocument(), connector1, connector2, type); });            \
  }
FLEXIBLE(FlexDuct, FlexDuctType)
FLEXIBLE(FlexPipe, FlexPipeType)
#undef FLEXIBLE

}  // namespace Vantrel::Tarsil::Creation
