// What the members of ducts and pipes share. Not for add-ins.
#pragma once
#include "engine/datums/Level.h"
#include "engine/networks/runs.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/networks/MEPCurve.h"

namespace Vantrel::Tarsil::DB {

// False both for an id that names nothing and for one that names an element of another class; a
// typed find does not tell the two apart.
template<class E> bool isOf(const Ref<Document>& document, ElementId id) {
  return engine(document).template find<E>(id) != nullptr;
}

// A straight run of that class. Refuses another document's type, and what has no length.
template<class P, class Type> Ref<P> newPlaceholder(const Ref<Document>& in, const char* typeName, ElementId typeId,
                                                    ElementId levelId, const XYZ& from, const XYZ& to) {
  using namespace Exceptions;
  const eng::ADocument& document = engine(in);
  // Both checks come before the creation starts, and each refusal carries the name of its own
  // argument. The name of the type's argument is handed in, as it differs between callers.
  const auto require = [](bool holds, const char* why, const char* argName) {
    if (!holds) throw ArgumentException(why, argName, FunctionId::ofMember());
  };
  require(document.template find<typename Type::Engine>(typeId), "The id names no such type.", typeName);
  require(document.template find<eng::Level>(levelId), "The id names no level.", "levelId");
  return as<P>(create<MEPCurve>(engine(in), "The run cannot be made.", [&](eng::ADocument& d) {
    const auto line = eng::geo::Curve::line(eng::geo::toVec(from), eng::geo::toVec(to));
    const ElementId made = eng::Run::create(d, eng::classOf<typename P::Engine>(), line, typeId, levelId);
    // Marked within the creating step, so the run is not handed out as a real one first.
    d.edit(d.at<eng::Run>(made))->isPlaceholder = true;
    return made;
  }));
}

template<class P> std::vector<XYZ> pointsOf(const P* hose) {
  return call([&] {
    std::vector<XYZ> points;
    for (const eng::geo::Vec& p : engine(hose).getPoints()) points.push_back(eng::geo::toXYZ(p));
    return points;
  });
}
template<class P> void setPoints(const P* hose, const std::vector<XYZ>& points) {
  using namespace Exceptions;
  call([&] {
    const auto refuse = [](const char* why) { throw ArgumentException(why, "points", FunctionId::ofMember()); };
    // Counted before the points are looked at: a list with one null point is refused for its
    // length, not for the null.
    if (points.size() < 2) refuse("should contain more than one point.");
    // The whole path is converted before the hose is edited. If the third of three points is null,
    // the exception comes while the hose still has its old points.
    std::vector<eng::geo::Vec> path;
    for (const XYZ& p : points) {
      if (p.IsNull()) throw ArgumentNullException("points", "Value cannot be null.", FunctionId::ofMember());
      path.push_back(eng::geo::toVec(p));
    }
    change(hose, "failed to set points.", [&] {
      // The engine judges the path as a whole, and its refusal is thrown from inside the change,
      // under the same argument name as the earlier ones.
      if (edit(hose)->setPoints(std::move(path)) != eng::Err::None) refuse("contains invalid points.");
    });
  });
}

// The state is read from a parameter, not from a field of the pipe. A parameter that holds no
// integer, such as one without a value, ends in an exception; an integer is cast to the
// enumeration as it is.
template<class P> Plumbing::PipeFlowState flowStateOf(const P* pipe) {
  return call([&] {
    const eng::ParameterValue state = eng::getParameterValue(engine(pipe), BuiltInParameter::QYN_PIPE_FLOW_STATE_PARAM);
    if (!std::holds_alternative<int>(state))
      throw Exceptions::InvalidOperationException("can not find parameter : QYN_PIPE_FLOW_STATE_PARAM",
                                                  FunctionId::ofMember());
    return Plumbing::PipeFlowState(std::get<int>(state));
  });
}

}  // namespace Vantrel::Tarsil::DB
