/*
 * Answers questions about one face of a solid, such as its borders, measures, points and surface,
 * by reading the engine's data for it. Each request runs inside call, takes the extract from
 * engine(this), and asks the solid in it about the face number that the extract carries. Points go
 * out through toXYZ, while edges, meshes and transforms are wrapped by copyOut. Where a point lies
 * is decided by the solid's where, and addEdge fills in the edge for border points, so IsInside,
 * Intersect and Project report borders alike. The getters of the derived classes share surface<S>,
 * which checks the kind of surface before they read its fields.
 */
#include "interface/DB/solids/Face.h"
#include "engine/points/FaceSplitter.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InvalidOperationException;

static geo::Vec2 toVec2(const UV& p) { return {p.get_U(), p.get_V()}; }
static geo::SurfacePoint at(const geo::Extract& face, const UV& p) { return face.solid().at(face.face, toVec2(p)); }

// --- its border and material

std::vector<Ref<Face>> Face::GetRegions() const {
  // The regions hang on the document, not on the solid: the face needs a document, a reference
  // there, and a splitter filed under that reference. If one of the three is missing, the list
  // comes back empty, and get_HasRegions then says false.
  return call([&] {
    std::vector<Ref<Face>> regions;
    const geo::Extract& own = engine(this);
    const eng::ADocument* document = own.document.ptr();
    const auto name = document ? geo::referenceTo(own) : std::nullopt;
    const auto* splitter = name ? eng::FaceSplitter::find(*document, *name) : nullptr;
    if (!splitter) return regions;
    // The regions are looked up in the splitter's own geometry, not in this solid. A reference
    // that can't be located there is skipped, so the list may be shorter than getRegions.
    for (const geo::Reference& r : splitter->getRegions())
      if (const auto found = geo::locate(splitter->getGeometry(), r))
        regions.push_back(as<Face>(GeometryObject::of(geo::Extract::own(*found->node).ofFace(found->face))));
    return regions;
  });
}

Ref<EdgeArrayArray> Face::get_EdgeLoops() const {
  return call([&] {
    const geo::Extract& own = engine(this);
    const auto loops = New<EdgeArrayArray>();
    // The solid names a loop by one of its half edges, and loop(first) then gives all the half
    // edges of that loop.
    for (const int first : own.solid().loops(own.face)) {
      const auto loop = New<EdgeArray>();
      // Half edges are numbered in pairs, two to an edge, so halving drops the side: 6 and 7 both
      // give edge 3.
      for (const int half : own.solid().loop(first)) loop->Append(copyOut<Edge>(own.ofEdge(half / 2)));
      loop->set_IsReadOnlyInternal(true);
      loops->Append(loop);
    }
    loops->set_IsReadOnlyInternal(true);
    return loops;
  });
}

ElementId Face::get_MaterialElementId() const {
  // The material is asked of the node by the face's origin in the solid, not by the face number
  // itself.
  return call([&] { return engine(this).node->materialOf(engine(this).solid().origin(engine(this).face)); });
}

Ref<Material> Face::get_MaterialElement() const { return materialElement(get_MaterialElementId()); }

// --- measures

double Face::get_Area() const {
  return call([&] { return engine(this).solid().area(engine(this).face); });
}

Ref<Mesh> Face::Triangulate() const {
  return call([&] {
    const geo::Extract& own = engine(this);
    // The mesh may stray from the true surface by the tolerance kSag.
    geo::Node mesh{std::make_shared<const geo::Mesh>(own.solid().mesh(own.face, geo::kSag))};
    // The mesh gets a fresh node that knows nothing of the face, so the material has to be copied
    // onto it before the node is moved away.
    mesh.material = get_MaterialElementId();
    const auto made = copyOut<Mesh>(geo::Extract::own(std::move(mesh)));
    made->set_IsReadOnlyInternal(true);
    return made;
  });
}

Ref<BoundingBoxUV> Face::GetBoundingBox() const {
  return call([&] {
    const auto [min, max] = engine(this).solid().envelope(engine(this).face);
    return New<BoundingBoxUV>(min.u, min.v, max.u, max.v);
  });
}

bool Face::get_IsCyclic(int paramIdx) const {
  return call([&] {
    // The index picks the parameter, 0 for u and 1 for v, and is checked before the solid is
    // asked.
    requireEnd(paramIdx, "paramIdx");
    return engine(this).solid().period(engine(this).face, paramIdx).has_value();
  });
}
double Face::get_Period(int paramIdx) const {
  return call([&] {
    requireEnd(paramIdx, "paramIdx");
    const auto period = engine(this).solid().period(engine(this).face, paramIdx);
    // A direction that doesn't close on itself has no period, so callers ask get_IsCyclic first.
    // Around a cylinder, index 0 gives 2 pi.
    if (!period) throw InvalidOperationException("");
    return *period;
  });
}

// --- points on it

static void requirePoint(const UV& params) {
  if (params.IsNull()) throw Exceptions::ArgumentNullException("", "Value cannot be null.");
}

XYZ Face::Evaluate(const UV& params) const {
  return call([&] {
    // The null check is made by hand here because the point doesn't go through ARG as it does in
    // the methods below, and its exception names no parameter.
    requirePoint(params);
    return geo::toXYZ(at(engine(this), params).point);
  });
}
XYZ Face::ComputeNormal(const UV& point) const {
  return call([&](const UV& p) { return geo::toXYZ(at(engine(this), p).normal); }, ARG(point));
}
Ref<Transform> Face::ComputeDerivatives(const UV& point) const {
  return call(
      [&](const UV& p) {
        const geo::SurfacePoint s = at(engine(this), p);
        // The order matters: the three basis vectors along u, along v and the normal, then the
        // origin. The derivatives are passed on without being scaled to unit length here.
        return copyOut<Transform>({s.du, s.dv, s.normal, s.point});
      },
      ARG(point));
}

// Names the edge that a point on the border lies on.
static void addEdge(IntersectionResult& result, const geo::Extract& face, geo::Vec2 uv, int edge) {
  const geo::Curve curve = face.solid().curve(edge);
  // The face point is worked out in space first, and the closest point of the edge's curve gives
  // the parameter, since u and v of the face say nothing about the edge.
  const double parameter = curve.closest(face.solid().at(face.face, uv).point).parameter;
  result.set_EdgeObject(copyOut<Edge>(face.ofEdge(edge)));
  // The raw parameter becomes a fraction of the edge: on a curve that runs from 2 to 6, a closest
  // parameter of 3 is stored as 0.25.
  result.set_EdgeParameter((parameter - curve.start()) / (curve.end() - curve.start()));
}

bool Face::IsInside(const UV& point) const {
  Ref<IntersectionResult> ignored;
  return IsInside(point, ignored);
}
bool Face::IsInside(const UV& point, Ref<IntersectionResult>& result) const {
  return call(
      [&](const UV& p) {
        const geo::Extract& own = engine(this);
        const geo::Place place = own.solid().where(own.face, toVec2(p));
        // Cleared before the test, so that a result left over from an earlier call doesn't survive
        // when the point is inside or outside. Only a border point gets a new one, with its
        // parameters and edge but no space point or distance.
        result = nullptr;
        if (place.at == geo::Place::border) {
          result = New<IntersectionResult>();
          result->set_UVPoint(p);
          addEdge(*result, own, toVec2(p), place.edge);
        }
        return place.at != geo::Place::outside;
      },
      ARG(point));
}

SetComparisonResult Face::Intersect(const Ref<Curve>& curve) const {
  Ref<IntersectionResultArray> ignored;
  return Intersect(curve, ignored);
}
SetComparisonResult Face::Intersect(const Ref<Curve>& curve, Ref<IntersectionResultArray>& results) const {
  return call(
      [&](const geo::Curve& c) {
        const geo::Extract& own = engine(this);
        std::vector<geo::Hit> hits;
        try {
          // A curve that runs along the face is settled first, and its own comparison value is
          // returned without looking for single hits.
          if (const auto along = runAlong(own.solid(), own.face, c)) {  // then no points stand out
            results = nullptr;
            return *along;
          }
          hits = own.solid().hits(own.face, c);
        } catch (const geo::GeometryError&) { throw InvalidOperationException("Unable to calculate intersection."); }
        const auto found = New<IntersectionResultArray>();
        for (const geo::Hit& hit : hits) {
          // Hits are tested against the face's borders here, and those that fall outside are
          // dropped.
          const geo::Place place = own.solid().where(own.face, hit.uv);
          if (place.at == geo::Place::outside) continue;
          const auto result = New<IntersectionResult>();
          result->set_XYZPoint(geo::toXYZ(hit.point));
          result->set_UVPoint(published(hit.uv));
          // This is the curve's own parameter as the engine gives it, unlike the edge parameter,
          // which addEdge turns into a fraction.
          result->set_Parameter(hit.parameter);
          if (place.at == geo::Place::border) addEdge(*result, own, hit.uv, place.edge);
          found->Append(result);
        }
        // Callers get null and not an empty array when no hit is left, and the next line relies on
        // that to choose between Overlap and Disjoint.
        results = found->get_IsEmpty() ? nullptr : found;
        return results ? SetComparisonResult::Overlap : SetComparisonResult::Disjoint;
      },
      ARG(curve));
}

Ref<IntersectionResult> Face::Project(const XYZ& point) const {
  return call(
      [&](const XYZ& p) -> Ref<IntersectionResult> {
        const geo::Extract& own = engine(this);
        // There are two ways to end with null: the surface yields no foot for the point, or the
        // foot lies outside the face's borders.
        const auto uv = own.solid().project(own.face, geo::toVec(p));
        if (!uv) return nullptr;
        const geo::Place place = own.solid().where(own.face, *uv);
        if (place.at == geo::Place::outside) return nullptr;
        const geo::Vec foot = own.solid().at(own.face, *uv).point;
        const auto result = New<IntersectionResult>();
        result->set_XYZPoint(geo::toXYZ(foot));
        result->set_UVPoint(published(*uv));
        // Measured from the foot to the given point: for (1, 1, 5) above a face in the plane z = 2
        // it is 3.
        result->set_Distance(geo::distance(foot, geo::toVec(p)));
        if (place.at == geo::Place::border) addEdge(*result, own, *uv, place.edge);
        return result;
      },
      ARG(point));
}

// --- the kinds of surfaces

template<class S> static S surface(const GeometryObject* face) {
  // The surface is held in a local variable and own points into it, so the result has to be
  // returned by value.
  const geo::Surface surface = engine(face).solid().surface(engine(face).face);
  const S* own = std::get_if<S>(&surface);
  // Reached when the face's surface is of another kind than the class asks for.
  if (!own) throw InvalidOperationException("");
  return *own;
}

static geo::Vec axisAt(const geo::Frame& frame, int index) {
  require(index == 0 || index == 1);
  return index ? frame.y : frame.x;
}
// The bare curve is put in a node of its own, so what goes out is independent of the face.
static Ref<DB::Curve> curveOf(const geo::Curve& c) { return as<DB::Curve>(GeometryObject::of(geo::Extract::own({c}))); }

XYZ PlanarFace::get_Origin() const {
  return call([&] { return geo::toXYZ(surface<geo::Plane>(this).frame.origin); });
}
XYZ PlanarFace::get_Normal() const {
  // Taken from the plane's frame, not evaluated at a point as ComputeNormal does.
  return call([&] { return geo::toXYZ(surface<geo::Plane>(this).frame.z()); });
}
XYZ PlanarFace::get_Vector(int index) const {
  return call([&] { return geo::toXYZ(axisAt(surface<geo::Plane>(this).frame, index)); });
}

XYZ CylindricalFace::get_Origin() const {
  return call([&] { return geo::toXYZ(surface<geo::Cylinder>(this).frame.origin); });
}
XYZ CylindricalFace::get_Axis() const {
  return call([&] { return geo::toXYZ(surface<geo::Cylinder>(this).frame.z()); });
}
XYZ CylindricalFace::get_Radius(int index) const {
  return call([&] {
    const auto s = surface<geo::Cylinder>(this);
    // The frame's axis is stretched to the radius, so on a cylinder of radius 2 both vectors have
    // length 2.
    return geo::toXYZ(axisAt(s.frame, index) * s.radius);
  });
}

XYZ ConicalFace::get_Origin() const {
  return call([&] { return geo::toXYZ(surface<geo::Cone>(this).frame.origin); });
}
XYZ ConicalFace::get_Axis() const {
  return call([&] { return geo::toXYZ(surface<geo::Cone>(this).frame.z()); });
}
double ConicalFace::get_HalfAngle() const {
  return call([&] { return surface<geo::Cone>(this).halfAngle; });
}
XYZ ConicalFace::get_Radius(int index) const {
  return call([&] {
    const auto s = surface<geo::Cone>(this);
    return geo::toXYZ(axisAt(s.frame, index) * s.radius);
  });
}

XYZ RevolvedFace::get_Origin() const {
  return call([&] { return geo::toXYZ(surface<geo::Revolved>(this).frame.origin); });
}
XYZ RevolvedFace::get_Axis() const {
  return call([&] { return geo::toXYZ(surface<geo::Revolved>(this).frame.z()); });
}
XYZ RevolvedFace::get_Radius(int index) const {
  // Unlike the cylinder and the cone, the axes go out unscaled, since the distance from the axis
  // changes along the profile.
  return call([&] { return geo::toXYZ(axisAt(surface<geo::Revolved>(this).frame, index)); });
}
Ref<DB::Curve> RevolvedFace::get_Curve() const {
  return call([&] {
    const auto s = surface<geo::Revolved>(this);
    // This transform leads from the frame's coordinates to those of the solid, so its inverse
    // brings the profile into the frame. With unturned axes and the origin at (0, 0, 5), the
    // profile point (2, 0, 6) becomes (2, 0, 1).
    const geo::Trf place{s.frame.x, s.frame.y, s.frame.z(), s.frame.origin};
    return curveOf(s.profile->transformed(*place.inverse()));
  });
}

Ref<DB::Curve> RuledFace::get_Curve(int index) const {
  return call([&] {
    const auto s = surface<geo::Ruled>(this);
    // Checked before the index reaches the array of two profiles.
    require(index == 0 || index == 1);
    return s.curves[index] ? curveOf(*s.curves[index]) : nullptr;
  });
}
XYZ RuledFace::get_Point(int index) const {
  return call([&] {
    const auto s = surface<geo::Ruled>(this);
    require(index == 0 || index == 1);
    return geo::toXYZ(s.points[index]);
  });
}

Ref<DoubleArray> HermiteFace::get_Params(int index) const {
  return call([&] {
    const auto s = surface<geo::Hermite>(this);
    require(index == 0 || index == 1);
    const auto all = New<DoubleArray>();
    for (const double p : s.params[index]) all->Append(p);
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}

// What read(u, v) gives at every pair of the surface's parameters.
template<class F> static std::vector<XYZ> onGrid(const GeometryObject* face, F read) {
  const auto s = surface<geo::Hermite>(face);
  std::vector<XYZ> all;
  // With v in the outer loop u runs fastest: for 4 values of u and 3 of v, item 1 is the second u
  // at the first v, and item 4 the first u at the second v.
  for (const double v : s.params[1])
    for (const double u : s.params[0]) all.push_back(geo::toXYZ(read(engine(face).solid(), geo::Vec2{u, v})));
  return all;
}
std::vector<XYZ> HermiteFace::get_Points() const {
  return call(
      [&] { return onGrid(this, [&](auto& solid, geo::Vec2 uv) { return solid.at(engine(this).face, uv).point; }); });
}
std::vector<XYZ> HermiteFace::get_Tangents(int index) const {
  return call([&] {
    require(index == 0 || index == 1);
    return onGrid(this, [&](auto& solid, geo::Vec2 uv) {
      // One evaluation gives both derivatives, and index 0 picks the one along u.
      const geo::SurfacePoint s = solid.at(engine(this).face, uv);
      return index ? s.dv : s.du;
    });
  });
}
std::vector<XYZ> HermiteFace::get_MixedDerivs() const {
  // Goes through onGrid like the points and tangents, so the same position in all three lists
  // means the same grid point.
  return call(
      [&] { return onGrid(this, [&](auto& solid, geo::Vec2 uv) { return solid.twist(engine(this).face, uv); }); });
}

}  // namespace Vantrel::Tarsil::DB
