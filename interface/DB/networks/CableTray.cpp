/*
 * Passes the interface of cable trays and conduits on to the engine's objects. Getters read an
 * engine member through get, while setters check their value before they store it, so a refused
 * value changes nothing. Both kinds of run are created through one shared template, which checks
 * type, points and level before the engine makes the run. The public validity queries apply the
 * same conditions as these checks, so a caller can ask beforehand what would throw.
 */
#include "interface/DB/networks/CableTray.h"
#include "engine/networks/trays.h"
#include "interface/DB/networks/runs.h"

namespace Vantrel::Tarsil::DB::Electrical {

using namespace Exceptions;

// --- types

CableTrayShape CableTrayType::get_ShapeType() const { return get<&eng::CableTrayType::shapeType>(this); }
bool CableTrayType::get_IsWithFitting() const { return get<&eng::CableTrayType::isWithFitting>(this); }
double CableTrayType::get_BendMultiplier() const { return get<&eng::CableTrayType::bendMultiplier>(this); }
void CableTrayType::set_BendMultiplier(double bendMultiplier) {
  call([&] {
    // Checked before set is reached, so the type keeps its old multiplier when this throws.
    if (!IsValidBendMultiplier(bendMultiplier))
      throw ArgumentOutOfRangeException("bendMultiplier", "", FunctionId::ofMember());
    set<&eng::CableTrayType::bendMultiplier>(this, ARG(bendMultiplier));
  });
}
bool CableTrayType::IsValidBendMultiplier(double bendMultiplier) const {
  // Both bounds are allowed. A value that is not a number fails both comparisons and is refused
  // too.
  return call([&] { return bendMultiplier >= 0.5 && bendMultiplier <= eng::geo::kLongest; });  // or it cannot bend
}
bool ConduitType::get_IsWithFitting() const { return get<&eng::ConduitType::isWithFitting>(this); }

// --- trays and conduits

ElementId CableTrayConduitBase::get_RunId() const { return get<&eng::CableTrayConduitBase::runId>(this); }
bool CableTrayConduitBase::IsWithFitting() const { return get<&eng::CableTrayConduitBase::isWithFitting>(this); }
bool CableTrayConduitBase::IsValidLevelId(const Ref<DB::Document>& document, ElementId levelId) {
  return call([&](const auto&...) { return isOf<eng::Level>(document, levelId); }, ARG(document), ARG(levelId));
}
// Shared by the public query and by draw, so that the two cannot disagree. Each coordinate must
// lie within the farthest distance on either side of zero; the negated comparison also refuses
// values that are not numbers. Points exactly as far apart as the shortest curve still pass.
static bool areEndPoints(const XYZ& from, const XYZ& to) {
  for (const XYZ& p : {from, to})
    for (const double x : {p.get_X(), p.get_Y(), p.get_Z()})
      if (!(std::abs(x) <= eng::geo::kFarthest)) return false;
  return from.DistanceTo(to) >= eng::geo::kShortCurve;
}
bool CableTrayConduitBase::IsValidEndPoints(const XYZ& startPoint, const XYZ& endPoint) {
  return call([&](const auto&...) { return areEndPoints(startPoint, endPoint); }, ARG(startPoint), ARG(endPoint));
}

// P is the interface class to return and Type the engine's class of its type, so a conduit type's
// id is refused for a tray. The arguments arrive wrapped, with their names, which lets errors
// speak of the caller's parameter.
template<class P, class Type> static Ref<P> draw(const Arg<Ref<DB::Document>>& document, const Arg<ElementId>& typeId,
                                                 const Arg<XYZ>& from, const Arg<XYZ>& to,
                                                 const Arg<ElementId>& levelId) {
  return call(
      [&](eng::ADocument& in, const auto&...) {
        const auto require = [](bool holds, const char* why, const char* argName) {
          if (!holds) throw ArgumentException(why, argName, FunctionId::ofMember());
        };
        // The order of the checks decides which error is seen when several arguments are wrong.
        // The name comes from the argument because the two callers call this parameter
        // differently, whereas the level has one name in both.
        require(in.find<Type>(typeId.value), "The id names no such type.", typeId.info.argName);
        // Blames endPoint in either case, even if it is the start that lies too far away.
        require(areEndPoints(from.value, to.value), "The points are too near to each other, or too far away.",
                "endPoint");
        require(in.find<eng::Level>(levelId.value), "The id names no level.", "levelId");
        // Reached only when all checks have passed. The engine's class follows from P, and the
        // result, created as a general MEPCurve, is then cast to P.
        return as<P>(create<MEPCurve>(in, "", [&](eng::ADocument& d) {
          const auto line = eng::geo::Curve::line(eng::geo::toVec(from.value), eng::geo::toVec(to.value));
          return eng::Run::create(d, eng::classOf<typename P::Engine>(), line, typeId.value, levelId.value);
        }));
      },
      document, typeId, from, to, levelId);
}

double CableTray::get_RungSpace() const { return get<&eng::CableTray::rungSpace>(this); }
void CableTray::set_RungSpace(double rungSpace) {
  call([&] {
    // The limits are the engine's general ones for sizes, asked through the public query, so that
    // query and setter agree.
    if (!IsValidRungSpace(rungSpace)) throw ArgumentOutOfRangeException("rungSpace", "", FunctionId::ofMember());
    set<&eng::CableTray::rungSpace>(this, ARG(rungSpace));
  });
}
CableTrayShape CableTray::GetShapeType() const { return get<&eng::CableTray::getShapeType>(this); }
bool CableTray::IsValidRungSpace(double rungSpace) const {
  return call([&] { return eng::isWithin(eng::Limit::Size, rungSpace); });
}
bool CableTray::IsValidCableTrayType(const Ref<DB::Document>& document, ElementId cabletrayType) {
  return call([&](const auto&...) { return isOf<eng::CableTrayType>(document, cabletrayType); }, ARG(document),
              ARG(cabletrayType));
}
Ref<CableTray> CableTray::Create(const Ref<DB::Document>& document, ElementId cabletrayType, const XYZ& startPoint,
                                 const XYZ& endPoint, ElementId levelId) {
  // The arguments are wrapped here and not in draw, so that they carry the names of this method's
  // parameters.
  return draw<CableTray, eng::CableTrayType>(ARG(document), ARG(cabletrayType), ARG(startPoint), ARG(endPoint),
                                             ARG(levelId));
}

bool Conduit::IsValidConduitType(const Ref<DB::Document>& document, ElementId conduitType) {
  return call([&](const auto&...) { return isOf<eng::ConduitType>(document, conduitType); }, ARG(document),
              ARG(conduitType));
}
Ref<Conduit> Conduit::Create(const Ref<DB::Document>& document, ElementId conduitType, const XYZ& startPoint,
                             const XYZ& endPoint, ElementId levelId) {
  return draw<Conduit, eng::ConduitType>(ARG(document), ARG(conduitType), ARG(startPoint), ARG(endPoint), ARG(levelId));
}

double CableTrayConduitRunBase::get_Length() const { return get<&eng::CableTrayConduitRunBase::getLength>(this); }

}  // namespace Vantrel::Tarsil::DB::Electrical
