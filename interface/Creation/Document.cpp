#include "interface/DB/Document.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/loop.h"
#include "engine/hosts/VWall.h"
#include "engine/hosts/WallType.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/Collections.h"
#include "interface/DB/Curve.h"
#include "interface/DB/Family.h"
#include "interface/DB/FamilyInstance.h"
#include "interface/DB/Level.h"
#include "interface/DB/Wall.h"
#include "interface/DB/WallType.h"

namespace Vantrel::Tarsil::Creation {

using Exceptions::InvalidOperationException;

static constexpr double kDefaultHeight = 20;  // of walls, in feet

// --- walls

Ref<DB::Wall> Document::NewWall(const Ref<DB::Curve>& curve, const Ref<DB::WallType>& wallType,
                                const Ref<DB::Level>& level, double height, double offset, bool flip, bool structural) {
  return call([&] {
    require(curve && wallType && level && height > 0 && std::isfinite(height) && std::isfinite(offset));
    eng::ADocument& here = engine(getDocument());
    requireIn(here, wallType, ManagedToNativeParameter("wallType"));
    requireIn(here, level, ManagedToNativeParameter("level"));
    const geo::Curve& axis = engine(curve);
    const double z = axis.from().z, middle = (axis.start() + axis.end()) / 2;
    const bool known = axis.kind() == geo::Curve::Kind::line || axis.kind() == geo::Curve::Kind::arc;
    require(known && axis.isBound() && !near(axis.from(), axis.to()) && std::abs(axis.to().z - z) < geo::kEqual &&
            std::abs(axis.at(middle).point.z - z) < geo::kNear);
    return create<DB::Wall>(here, "", [&](eng::ADocument& document) {
      return eng::VWall::create(document, {axis, height, offset}, engine(wallType), level->get_Id(), flip, structural);
    });
  });
}
Ref<DB::Wall> Document::NewWall(const Ref<DB::Curve>& curve, const Ref<DB::Level>& level, bool structural) {
  return call([&] {
    const auto type = wrap<DB::WallType>(engine(getDocument()).only<eng::WallType>());
    return NewWall(curve, type, level, kDefaultHeight, 0, false, structural);
  });
}

// The level that lies closest; invalid when there is none.
static DB::ElementId nearestLevel(const eng::ADocument& document, double elevation) {
  DB::ElementId nearest;
  double least = 1e300;
  document.elements().each(eng::classOf<eng::Level>(), [&](const eng::Element& e) {
    const double away = std::abs(static_cast<const eng::Level&>(e).elevation - elevation);
    if (away < least) least = away, nearest = e.id();
  });
  return nearest;
}

// A closed loop of the curves, in their order, and the normal of its plane.
static std::pair<geo::CurveLoop, geo::Vec> faceOf(const DB::CurveArray& profile, const DB::XYZ* normal,
                                                  const Exceptions::FunctionId& at) {
  geo::CurveLoop loop;
  for (const Ref<DB::Curve>& c : profile) loop.curves.push_back(engine(c));
  const auto plane = loop.curves.empty() ? std::nullopt : loop.plane();
  if (!plane) throw InvalidOperationException("Could not compute a plane with the input curves.", at);
  if (normal && (normal->IsZeroLength() || geo::length(cross(unit(geo::toVec(*normal)), plane->z())) > geo::kNear))
    throw InvalidOperationException(
        "Input normal vector is not perpendicular with the face constructed from input curves.", at);
  try {
    geo::CurveLoop chain;
    for (const geo::Curve& c : loop.curves) chain.append(c);
    if (!chain.isOpen()) return {chain, normal ? unit(geo::toVec(*normal)) : plane->z()};
  } catch (const geo::GeometryError&) {}
  throw InvalidOperationException("Failed to project the curve loop to the face constructed from input curves.", at);
}

Ref<DB::Wall> Document::wallIn(const Ref<DB::CurveArray>& profile, const Ref<DB::WallType>& wallType,
                               const Ref<DB::Level>& level, bool structural, const DB::XYZ* normal,
                               const Exceptions::FunctionId& at) {
  return call([&] {
    if (!profile) throw Exceptions::ArgumentNullException("profile", "Value cannot be null.", at);
    eng::ADocument& here = engine(getDocument());
    requireIn(here, wallType, ManagedToNativeParameter("wallType", at));
    requireIn(here, level, ManagedToNativeParameter("level", at));
    const auto [loop, out] = faceOf(*profile, normal, at);
    auto plan = eng::VWall::planOf(loop, out);
    if (!plan)
      throw InvalidOperationException(
          "Could not construct a proper face with the input curves to create a wall correctly.", at);
    const eng::WallType* type = wallType ? &engine(wallType) : here.only<eng::WallType>();
    if (!type) throw InvalidOperationException("Failed to create the wall.", at);
    const double bottom = plan->axis.from().z;
    const DB::ElementId on = level ? level->get_Id() : nearestLevel(here, bottom);
    if (const eng::Level* l = here.find<eng::Level>(on)) plan->offset = bottom - l->elevation;
    return create<DB::Wall>(
        here, "Regeneration failed.",
        [&](eng::ADocument& document) { return eng::VWall::create(document, *plan, *type, on, false, structural); },
        at);
  });
}
Ref<DB::Wall> Document::NewWall(const Ref<DB::CurveArray>& profile, const Ref<DB::WallType>& wallType,
                                const Ref<DB::Level>& level, bool structural, const DB::XYZ& normal) {
  return call([&](const DB::XYZ& out) { return wallIn(profile, wallType, level, structural, &out, {}); }, ARG(normal));
}
Ref<DB::Wall> Document::NewWall(const Ref<DB::CurveArray>& profile, const Ref<DB::WallType>& wallType,
                                const Ref<DB::Level>& level, bool structural) {
  return wallIn(profile, wallType, level, structural, nullptr, {});
}
Ref<DB::Wall> Document::NewWall(const Ref<DB::CurveArray>& profile, bool structural) {
  return wallIn(profile, nullptr, nullptr, structural, nullptr, {});
}

// --- family instances

Ref<DB::FamilyInstance> Document::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                    const Ref<DB::Level>& level,
                                                    DB::Structure::StructuralType structuralType) {
  return place(location, symbol, nullptr, level, structuralType, {});
}
Ref<DB::FamilyInstance> Document::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                    const Ref<DB::Element>& host, const Ref<DB::Level>& level,
                                                    DB::Structure::StructuralType structuralType) {
  return place(location, symbol, host, level, structuralType, {});
}

}  // namespace Vantrel::Tarsil::Creation
