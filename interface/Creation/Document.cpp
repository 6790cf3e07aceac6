/*
 * Makes walls, singly or in lists, and gives a project document the factory that makes them. The
 * NewWall overloads and both NewWalls turn their arguments into WallMaker closures first and only
 * then open the change that runs them, so a refused argument leaves the document as it was. along
 * prepares walls that follow a curve and within prepares walls bounded by a closed profile; both
 * closures end in eng::VWall::create. Family instances go straight to place, and the creation data
 * classes merely hold values until NewWalls checks them.
 */
#include "interface/DB/document/Document.h"
#include <functional>
#include "engine/datums/Level.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/loop.h"
#include "engine/units/UnitsElem.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/Creation/profiles.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/walls/Wall.h"

namespace Vantrel::Tarsil::Creation {

using Exceptions::InvalidOperationException;

// --- walls

// Makes one wall from arguments that were checked.
using WallMaker = std::function<DB::ElementId(eng::ADocument&)>;

static WallMaker along(eng::ADocument& here, const Ref<DB::Curve>& curve, const Ref<DB::WallType>& wallType,
                       const Ref<DB::Level>& level, double height, double offset, bool flip, bool structural) {
  // No default is filled in here: callers without a type or height supply their own first. height
  // > 0 is also false for NaN, and isfinite then refuses infinity.
  require(curve && wallType && level && height > 0 && std::isfinite(height) && std::isfinite(offset));
  requireIn(here, wallType, "wallType");
  requireIn(here, level, "level");
  const geo::Curve& axis = engine(curve);
  const double z = axis.from().z, middle = (axis.start() + axis.end()) / 2;
  const bool known = axis.kind() == geo::Curve::Kind::line || axis.kind() == geo::Curve::Kind::arc;
  // The curve must be a bounded line or arc with two distinct ends, and it must lie level.
  // Comparing the ends alone would not do: an upright half circle from (0, 0, 0) to (10, 0, 0) has
  // both ends at z 0 but its middle at z 5 or -5.
  require(known && axis.isBound() && !near(axis.from(), axis.to()) && std::abs(axis.to().z - z) < geo::kEqual &&
          std::abs(axis.at(middle).point.z - z) < geo::kNear);
  // axis is a reference outside, but capturing it by value copies the curve. The wall type stays a
  // reference, so the closure must run while that type exists; the level is kept as an id.
  return [=, &type = engine(wallType), on = level->get_Id()](eng::ADocument& document) {
    return eng::VWall::create(document, {axis, height, offset}, type, on, flip, structural);
  };
}

// Of walls for which nobody says it: 20 feet, or 4 metres.
static double defaultHeight(const eng::ADocument& document) {
  // Lengths are in feet, so 4 metres become 4 / 0.3048, about 13.12.
  return eng::getAUnits(document).system == DB::DisplayUnit::METRIC ? 4 / eng::kFoot : 20;
}

static Ref<DB::WallType> defaultType(const eng::ADocument& document) {
  const auto* type = document.only<eng::WallType>();
  // along needs a type to refer to, so a document that yields none ends here and not inside the
  // change.
  if (!type) throw InvalidOperationException("The document has no wall types.");
  return wrap<DB::WallType>(type);
}

Ref<DB::Wall> Document::NewWall(const Ref<DB::Curve>& curve, const Ref<DB::WallType>& wallType,
                                const Ref<DB::Level>& level, double height, double offset, bool flip, bool structural) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    // along does its checks while the arguments of create are evaluated, so a refusal comes before
    // create has begun.
    return create<DB::Wall>(here, "", along(here, curve, wallType, level, height, offset, flip, structural));
  });
}
Ref<DB::Wall> Document::NewWall(const Ref<DB::Curve>& curve, const Ref<DB::Level>& level, bool structural) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    // defaultType is evaluated before the body of along. A document without wall types therefore
    // gives that exception even if the curve or level would be refused too.
    return create<DB::Wall>(here, "",
                            along(here, curve, defaultType(here), level, defaultHeight(here), 0, false, structural));
  });
}

// Gives a default ElementId when no level is found. within looks the id up again and leaves the
// plan's offset alone if that finds nothing.
DB::ElementId nearestLevel(const eng::ADocument& document, double elevation) {
  const eng::Level* nearest = eng::findNearestLevel(document, elevation);
  return nearest ? nearest->id() : DB::ElementId();
}

// Returns the profile as a closed chain together with the unit direction the wall faces: the
// caller's normal if there is one, otherwise the z axis of the plane through the curves. Each way
// to fail has its own message, and the order of the tests decides which one a bad profile gets.
std::pair<geo::CurveLoop, geo::Vec> faceOf(const DB::CurveArray& profile, const DB::XYZ* normal) {
  geo::CurveLoop loop;
  // The curves are first collected unchecked, because the plane is wanted even if they do not join
  // up; the chain is tested further down.
  for (const Ref<DB::Curve>& c : profile) loop.curves.push_back(engine(c));
  const auto plane = loop.curves.empty() ? std::nullopt : loop.plane();
  if (!plane) throw InvalidOperationException("Could not compute a plane with the input curves.");
  // The zero test comes first so that unit never gets a vector without direction. The cross
  // product of two unit vectors is as long as the sine of their angle, so a normal along the
  // plane's axis passes in either sense: for an axis of (0, 1, 0), both (0, 1, 0) and (0, -1, 0)
  // do.
  if (normal && (normal->IsZeroLength() || geo::length(cross(unit(geo::toVec(*normal)), plane->z())) > geo::kNear))
    throw InvalidOperationException(
        "Input normal vector is not perpendicular with the face constructed from input curves.");
  try {
    geo::CurveLoop chain;
    // Appending one by one may throw a GeometryError. The empty catch lets that case fall through
    // to the same exception as a chain that stays open.
    for (const geo::Curve& c : loop.curves) chain.append(c);
    if (!chain.isOpen()) return {chain, normal ? unit(geo::toVec(*normal)) : plane->z()};
  } catch (const geo::GeometryError&) {}
  throw InvalidOperationException("Failed to project the curve loop to the face constructed from input curves.");
}

static WallMaker within(eng::ADocument& here, const Ref<DB::CurveArray>& profile, const Ref<DB::WallType>& wallType,
                        const Ref<DB::Level>& level, bool structural, const DB::XYZ* normal) {
  if (!profile) throw Exceptions::ArgumentNullException("profile", "Value cannot be null.");
  // Type and level may both be null here, since the shortest overload passes nullptr for them;
  // defaults are chosen below.
  requireIn(here, wallType, "wallType");
  requireIn(here, level, "level");
  const auto [loop, out] = faceOf(*profile, normal);
  auto plan = eng::VWall::planOf(loop, out);
  if (!plan)
    throw InvalidOperationException(
        "Could not construct a proper face with the input curves to create a wall correctly.");
  // The caller's type wins; the document's own is looked up only when none was given.
  const eng::WallType* type = wallType ? &engine(wallType) : here.only<eng::WallType>();
  if (!type) throw InvalidOperationException("Failed to create the wall.");
  const double bottom = plan->axis.from().z;
  const DB::ElementId on = level ? level->get_Id() : nearestLevel(here, bottom);
  // The profile fixes the wall's height in space, so the distance to the level becomes the offset:
  // a bottom at z 9 on a level at 10 gives -1. This holds for a given level as for the nearest
  // one.
  if (const eng::Level* l = here.find<eng::Level>(on)) plan->offset = bottom - l->elevation;
  // The plan is copied into the closure, while the type is only pointed to and has to outlive it.
  return [=, plan = *plan](eng::ADocument& document) {
    return eng::VWall::create(document, plan, *type, on, false, structural);
  };
}

Ref<DB::Wall> Document::NewWall(const Ref<DB::CurveArray>& profile, const Ref<DB::WallType>& wallType,
                                const Ref<DB::Level>& level, bool structural, const DB::XYZ& normal) {
  return call(
      [&](const DB::XYZ& out) {
        eng::ADocument& here = engine(getDocument());
        // The pointer to out is read only while within runs; the closure it returns does not keep
        // it.
        return create<DB::Wall>(here, "Regeneration failed.", within(here, profile, wallType, level, structural, &out));
      },
      ARG(normal));
}
Ref<DB::Wall> Document::NewWall(const Ref<DB::CurveArray>& profile, const Ref<DB::WallType>& wallType,
                                const Ref<DB::Level>& level, bool structural) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    return create<DB::Wall>(here, "Regeneration failed.", within(here, profile, wallType, level, structural, nullptr));
  });
}
Ref<DB::Wall> Document::NewWall(const Ref<DB::CurveArray>& profile, bool structural) {
  return call([&] { return NewWall(profile, nullptr, nullptr, structural); });
}

// Runs the makers in list order inside one change. They were all built before, so one bad entry
// stops the whole list before the first wall is made. An empty list gives an empty set.
static Ref<DB::ElementSet> makeAll(eng::ADocument& here, const std::vector<WallMaker>& makers) {
  const auto made = New<DB::ElementSet>();
  change(here, "Regeneration failed.", [&] {
    for (const WallMaker& make : makers) made->Insert(wrap<DB::Element>(here.find(make(here))));
  });
  // Locked only after the loop, since the set has to accept Insert until then.
  made->set_IsReadOnlyInternal(true);
  return made;
}

Ref<DB::ElementSet> Document::NewWalls(const std::vector<Ref<RectangularWallCreationData>>& dataList) {
  return call(
      [&](auto& list) {
        eng::ADocument& here = engine(getDocument());
        std::vector<WallMaker> makers;
        // A height is stored only by the long constructor, so its presence tells which one was
        // used. The short form gets the default type and height; a null type given to the long
        // form is not replaced, and along refuses it.
        for (const auto& d : list)
          makers.push_back(along(here, d->curve_, d->height_ ? d->wallType_ : defaultType(here), d->level_,
                                 d->height_.value_or(defaultHeight(here)), d->offset_, d->flip_, d->structural_));
        return makeAll(here, makers);
      },
      ARG(dataList));
}
Ref<DB::ElementSet> Document::NewWalls(const std::vector<Ref<ProfiledWallCreationData>>& dataList) {
  return call(
      [&](auto& list) {
        eng::ADocument& here = engine(getDocument());
        std::vector<WallMaker> makers;
        // An entry without a normal passes nullptr, which makes faceOf take the direction from the
        // curves.
        for (const auto& d : list)
          makers.push_back(
              within(here, d->profile_, d->wallType_, d->level_, d->structural_, d->normal_ ? &*d->normal_ : nullptr));
        return makeAll(here, makers);
      },
      ARG(dataList));
}

// --- family instances

Ref<DB::FamilyInstance> Document::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                    const Ref<DB::Level>& level,
                                                    DB::Structure::StructuralType structuralType) {
  // Same path as the overload with a host, with null standing for no host.
  return call([&] { return place(location, symbol, nullptr, level, structuralType); });
}
Ref<DB::FamilyInstance> Document::NewFamilyInstance(const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol,
                                                    const Ref<DB::Element>& host, const Ref<DB::Level>& level,
                                                    DB::Structure::StructuralType structuralType) {
  return call([&] { return place(location, symbol, host, level, structuralType); });
}

// --- WallCreationData

RectangularWallCreationData::RectangularWallCreationData(const Ref<DB::Curve>& curve, const Ref<DB::Level>& level,
                                                         bool structural)
    : curve_(curve),
      level_(level),
      structural_(structural) {}
// Nothing is checked here: a height of -1 is stored and refused only when NewWalls hands it to
// along.
RectangularWallCreationData::RectangularWallCreationData(const Ref<DB::Curve>& curve, const Ref<DB::WallType>& wallType,
                                                         const Ref<DB::Level>& level, double height, double offset,
                                                         bool flip, bool structural)
    : curve_(curve),
      wallType_(wallType),
      level_(level),
      height_(height),
      offset_(offset),
      flip_(flip),
      structural_(structural) {}

ProfiledWallCreationData::ProfiledWallCreationData(const Ref<DB::CurveArray>& profile, bool structural)
    : ProfiledWallCreationData(profile, nullptr, nullptr, structural) {}
// normal_ is left without a value, which is how NewWalls knows that none was given.
ProfiledWallCreationData::ProfiledWallCreationData(const Ref<DB::CurveArray>& profile,
                                                   const Ref<DB::WallType>& wallType, const Ref<DB::Level>& level,
                                                   bool structural)
    : profile_(profile),
      wallType_(wallType),
      level_(level),
      structural_(structural) {}
ProfiledWallCreationData::ProfiledWallCreationData(const Ref<DB::CurveArray>& profile,
                                                   const Ref<DB::WallType>& wallType, const Ref<DB::Level>& level,
                                                   bool structural, const DB::XYZ& normal)
    : profile_(profile),
      wallType_(wallType),
      level_(level),
      structural_(structural),
      normal_(normal) {}

}  // namespace Vantrel::Tarsil::Creation

namespace Vantrel::Tarsil::DB {

Ref<Creation::Document> Document::get_Create() const {
  return call([&] {
    // A document that has an owner family is a family being edited, and it has a factory of its
    // own.
    if (eng::getOwnerFamily(engine(this)))
      throw Exceptions::InvalidOperationException(
          "Document.Create can only be used with project documents. Use Document.FamilyCreate in the Family Editor.");
    return New<Creation::Document>(Document::of(engine(this)));
  });
}

}  // namespace Vantrel::Tarsil::DB
