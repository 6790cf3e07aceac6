/*
 * Turns plain arguments into new geometry, collections, options and creation data. Arcs, ellipses
 * and splines share one path: the arguments are tested inside call, XYZ values become engine
 * vectors, geo::Curve computes the shape, and own wraps it in the interface type. Planes and
 * points end in copyOut or New instead, and the simpler methods hand their arguments straight to a
 * constructor. No state is kept between calls, so the methods need no fixed order, but the result
 * of one is often the argument of another, such as a CurveArray that is filled and then passed to
 * NewPlane.
 */
#include "interface/Creation/Application.h"
#include "engine/solids/graphics.h"
#include "interface/Collections/StringStringMap.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/ItemFactoryBase.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/forms/SweepProfile.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/loads/LoadCase.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/PointLocationOnCurve.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/updaters/UpdaterRegistry.h"

namespace Vantrel::Tarsil::Creation {

using namespace DB;
using namespace Exceptions;

// Puts one computed curve into a newly allocated geo::Extract, gives that to an Owner at once and
// builds the interface object C over it, so the result hangs on no document. The caller must
// choose a C that suits the kind of curve, since no test of the match is made here.
template<class C> static Ref<C> own(const geo::Curve& curve) {
  return New<C>(Owner(new geo::Extract(geo::Extract::own({curve}))));
}

XYZ Application::NewXYZ() { return {}; }
XYZ Application::NewXYZ(double x, double y, double z) { return {x, y, z}; }
// The argument goes through call and ARG, which the overload with three numbers does not need: an
// XYZ can be null, a double cannot. The lambda returns by value, so the caller receives its own
// XYZ.
XYZ Application::NewXYZ(const XYZ& xyz) {
  return call([](const XYZ& p) { return p; }, ARG(xyz));
}
UV Application::NewUV() { return {}; }
UV Application::NewUV(double u, double v) { return {u, v}; }
// Takes the same route as the XYZ copy, because a UV is also handed over as an object and not as
// plain numbers.
UV Application::NewUV(const UV& uv) {
  return call([](const UV& p) { return p; }, ARG(uv));
}
// The position is converted to an engine vector and wrapped in an extract, from which copyOut
// makes the Point. No document takes part.
Ref<Point> Application::NewPoint(const XYZ& coord) {
  return call([](const XYZ& p) { return copyOut<Point>(geo::Extract::own({geo::toVec(p)})); }, ARG(coord));
}
Ref<BoundingBoxXYZ> Application::NewBoundingBoxXYZ() { return New<BoundingBoxXYZ>(); }
Ref<BoundingBoxUV> Application::NewBoundingBoxUV() { return New<BoundingBoxUV>(); }
// The bounds are passed on in the order given, both minimums before both maximums. They are
// neither sorted nor compared here.
Ref<BoundingBoxUV> Application::NewBoundingBoxUV(double min_u, double min_v, double max_u, double max_v) {
  return New<BoundingBoxUV>(min_u, min_v, max_u, max_v);
}

// --- planes

Ref<Plane> Application::NewPlane(const XYZ& norm, const XYZ& origin) { return New<Plane>(norm, origin); }
// The two vectors span the plane, where the overload above takes its normal. All three arguments
// must be given before the constructor sees them.
Ref<Plane> Application::NewPlane(const XYZ& xVec, const XYZ& yVec, const XYZ& origin) {
  return call([&] {
    requireGiven(xVec, yVec, origin);
    return New<Plane>(xVec, yVec, origin);
  });
}
// Derives the plane from the curves in three stages: chain them into a loop, make sure that the
// loop closes, then ask the loop for its plane. Each stage relies on the one before it.
Ref<Plane> Application::NewPlane(const Ref<CurveArray>& curveloop) {
  return call([&] {
    // The null test has to stand first, because get_IsEmpty is called through the same reference.
    if (!curveloop || curveloop->get_IsEmpty())
      throw ArgumentException("The curve loop cannot be null or empty.", "curveloop");
    // The lambda turns a GeometryError into an empty optional. Curves that cannot be chained and a
    // chain that stays open then end in the same ArgumentException below, and no engine error gets
    // out of this step.
    const auto loop = [&]() -> std::optional<geo::CurveLoop> {
      try {
        return getCurveLoopByCurveArray(curveloop);
      } catch (const geo::GeometryError&) { return {}; }  // the curves do not follow each other
    }();
    // The empty optional must be tested before isOpen is called on it. Three sides of a square
    // chain well but stay open, so they are turned down here.
    if (!loop || loop->isOpen()) throw ArgumentException("It is not a closed curve loop.", "curveloop");
    // A closed loop can still have no plane. With corners (0,0,0), (1,0,0), (1,1,1) and (0,1,0)
    // the sides close, but the third corner is off the plane of the others, so this case ends in
    // InvalidOperationException and not in ArgumentException.
    const auto plane = loop->plane();
    if (!plane) throw InvalidOperationException("The curve loop does not lie in one plane.");
    return copyOut<Plane>(*plane);
  });
}

// --- curves

Ref<Line> Application::NewLine(const XYZ& point, const XYZ& endOrDirection, bool bound) {
  return call([&] {
    requireGiven(point, endOrDirection);
    // The flag decides how the second XYZ is read: as the end point when bound is true, as a
    // direction when it is false.
    return bound ? Line::get_Bound(point, endOrDirection) : Line::get_Unbound(point, endOrDirection);
  });
}
// Only fixes the flag; the tests for null are those of NewLine.
Ref<Line> Application::NewLineBound(const XYZ& start, const XYZ& end) { return NewLine(start, end, true); }
Ref<Line> Application::NewLineUnbound(const XYZ& point, const XYZ& direction) {
  return NewLine(point, direction, false);
}

// The two ends come first and the point between them last, and geo::Curve::arc takes them in that
// same order. The engine call runs inside shapeOf, as it does for the other arcs, the ellipse and
// the NURBS curves.
Ref<Arc> Application::NewArc(const XYZ& end0, const XYZ& end1, const XYZ& pointOnCurve) {
  return call([&] {
    requireGiven(end0, end1, pointOnCurve);
    return own<Arc>(
        shapeOf([&] { return geo::Curve::arc(geo::toVec(end0), geo::toVec(end1), geo::toVec(pointOnCurve)); }));
  });
}
// Tests run from the outside in: axes given, radius, then the center through ARG, and last the
// geometry of the axes and the angles. With several wrong arguments this order settles which one
// is reported.
Ref<Arc> Application::NewArc(const XYZ& center, double radius, double startAngle, double endAngle, const XYZ& xAxis,
                             const XYZ& yAxis) {
  return call([&] {
    requireGiven(xAxis, yAxis);
    // Written as a positive condition so that NaN fails too, since each comparison with NaN is
    // false. Zero passes this line and goes on to geo::Curve::arc.
    require(radius >= 0);
    return call(
        [&](const XYZ& middle) {
          // Dot products are compared with an absolute tolerance, so axes that are a rounding
          // error away from exact are still accepted.
          const auto agree = [](double a, double b) { return std::abs(a - b) <= geo::kEqual; };
          // The axes must be perpendicular and already of unit length, as they go into the frame
          // unscaled. (1,0,0) and (0,1,0) give 0, 1 and 1 and pass; (2,0,0) gives 4 for its own
          // product and fails. Both angles must be finite before they are ordered below.
          require(agree(xAxis.DotProduct(yAxis), 0) && agree(xAxis.DotProduct(xAxis), 1) &&
                  agree(yAxis.DotProduct(yAxis), 1) && std::isfinite(startAngle) && std::isfinite(endAngle));
          // Puts the angles in ascending order, so a start of 3 and an end of 1 give the same arc
          // as 1 to 3. The pair holds references to the two parameters, which outlive this lambda.
          const auto [from, to] = std::minmax(startAngle, endAngle);
          const geo::Frame frame{geo::toVec(middle), geo::toVec(xAxis), geo::toVec(yAxis)};
          // The names from a structured binding cannot be captured by a plain [&] in C++17, hence
          // the explicit from = from and to = to.
          return own<Arc>(shapeOf([&, from = from, to = to] { return geo::Curve::arc(frame, radius, from, to); }));
        },
        ARG(center));
  });
}
// ARG delivers the plane as a geo::Frame. Its origin becomes the center and its x and y become the
// axes, so this overload passes through all the tests of the one above.
Ref<Arc> Application::NewArc(const Ref<Plane>& plane, double radius, double startAngle, double endAngle) {
  return call(
      [&](const geo::Frame& f) {
        return NewArc(geo::toXYZ(f.origin), radius, startAngle, endAngle, geo::toXYZ(f.x), geo::toXYZ(f.y));
      },
      ARG(plane));
}

// Tests the radii and the parameter range, scales the axes to unit length, computes the bounded
// curve and, if the range is a whole turn, removes the bounds again. Center and axes are tested by
// ARG before the lambda can read them.
Ref<Ellipse> Application::NewEllipse(const XYZ& center, double radX, double radY, const XYZ& xVec, const XYZ& yVec,
                                     double param0, double param1) {
  return call(
      [&](const XYZ& middle, const XYZ& x, const XYZ& y) {
        // Exceeds two pi by about 1e-9, which leaves room for callers whose own value of a whole
        // turn was rounded upwards.
        constexpr double turn = 6.28318530817958;  // a little more than a whole one
        require(radX >= 0 && radY >= 0);
        // The range must ascend, stay within one turn on either side of zero and span no more than
        // one turn. From -pi to pi passes; from -pi to two pi has both bounds in range but spans
        // three pi and fails. Equal bounds fail as well, because the first comparison is strict.
        require(param0 < param1 && param0 >= -turn && param1 <= turn && param1 - param0 <= turn);
        // Unlike NewArc, this method takes axes of other lengths: (5,0,0) is used as (1,0,0). The
        // size of the ellipse comes from radX and radY alone.
        const XYZ unitX = x.Normalize(), unitY = y.Normalize();
        // The length is tested again after scaling, because a zero vector has no direction and
        // cannot become a unit one. The dot product of the unit axes is then the cosine of their
        // angle, which must be close to zero.
        require(unitX.IsUnitLength() && unitY.IsUnitLength() && std::abs(unitX.DotProduct(unitY)) <= geo::kParallel);
        const geo::Frame frame{geo::toVec(middle), geo::toVec(unitX), geo::toVec(unitY)};
        const geo::Curve made = shapeOf([&] { return geo::Curve::ellipse(frame, radX, radY, param0, param1); });
        // A range of 0 to two pi reaches the limit and comes out unbound; 0 to pi stays well below
        // it and keeps its bounds. The tolerance lets a turn that falls just short through
        // rounding count as whole.
        return own<Ellipse>(param1 - param0 >= 2 * geo::kPi - geo::kEqual ? made.unbound() : made);
      },
      ARG(center), ARG(xVec), ARG(yVec));
}

// The two nullptr arguments become null XYZ values, which the overload below reads as free end
// tangents.
Ref<HermiteSpline> Application::NewHermiteSpline(const std::vector<XYZ>& ctrlPoints, bool bPeriodic) {
  return NewHermiteSpline(ctrlPoints, bPeriodic, nullptr, nullptr);
}
// Only the control points go through ARG. The tangents may be null, so they are translated one at
// a time inside the lambda.
Ref<HermiteSpline> Application::NewHermiteSpline(const std::vector<XYZ>& ctrlPoints, bool bPeriodic,
                                                 const XYZ& startTangent, const XYZ& endTangent) {
  return call(
      [&](const std::vector<XYZ>& points) {
        // Maps a null XYZ to an empty optional and any other to an engine vector. The two ends are
        // independent: one tangent may be fixed while the other stays free.
        const auto given = [](const XYZ& v) { return v.IsNull() ? std::nullopt : std::optional(geo::toVec(v)); };
        // Engine failures are caught here and not left to shapeOf, so that they reach the caller
        // as an ApplicationException with a message about the spline.
        try {
          return own<HermiteSpline>(
              geo::Curve::hermite(pointsOf(points), bPeriodic, given(startTangent), given(endTangent)));
        } catch (const geo::GeometryError&) {
          throw ApplicationException("Can't construct hermite spline using given input.");
        }
      },
      ARG(ctrlPoints));
}

// Last step of both NURBS overloads: fills in the positions and builds the curve. On entry
// spline.control must already have an entry for each point, because the loop writes by index and
// does not grow it. The weights set by the caller stay as they are.
static Ref<NurbSpline> nurbs(geo::NurbSpline spline, const std::vector<XYZ>& points) {
  for (std::size_t i = 0; i < points.size(); ++i) spline.control[i].p = geo::toVec(points[i]);
  return own<NurbSpline>(shapeOf([&] { return geo::Curve::nurbs(std::move(spline)); }));
}
// Makes a spline from points and weights alone; degree and rationality are derived from them, and
// no knots are set.
Ref<NurbSpline> Application::NewNurbSpline(const std::vector<XYZ>& ctrlPoints, const std::vector<double>& weights) {
  return call(
      [&](const std::vector<XYZ>& points) {
        // The counts are compared before weights[0] is read and before nurbs writes into control
        // by index.
        require(points.size() >= 2 && weights.size() == points.size());
        geo::NurbSpline spline;
        // A spline needs more control points than its degree. Two points give degree 1, three give
        // 2, and four or more give 3.
        spline.degree = std::min(3, int(points.size()) - 1);
        for (const double w : weights) {
          // Only the weight is known at this step. The empty braces keep a place for the position,
          // which nurbs fills in.
          spline.control.push_back({w, {}});
          // Marks the spline rational once a weight differs from the first: {1, 2, 1} sets it, {2,
          // 2, 2} does not, because equal weights cancel out and leave the same curve. The
          // comparison is exact, with no tolerance.
          spline.rational |= w != weights[0];
        }
        return nurbs(std::move(spline), points);
      },
      ARG(ctrlPoints));
}
// Here the caller states degree, knots and flags, so they are tested against each other instead of
// derived. Weights, degree and the number of points are tested before ARG looks at the points and
// knots.
Ref<NurbSpline> Application::NewNurbSpline(const std::vector<XYZ>& ctrlPoints, const Ref<DoubleArray>& weights,
                                           const Ref<DoubleArray>& knots, int nDegree, bool bClosed, bool bRational) {
  return call([&] {
    // Weights may be null unless the spline is rational. This test must come before the next line,
    // which calls get_Size on them.
    if (bRational && !weights) throw ArgumentNullException("weights");
    // For a spline that is not rational the left side already decides, so weights is not touched
    // and may be null or of another length.
    require(!bRational || weights->get_Size() == int(ctrlPoints.size()));
    // Because the degree is at least 1 and below the number of points, there are at least two
    // points from here on. The reading of front and back further down depends on that.
    require(nDegree > 0 && nDegree < int(ctrlPoints.size()));
    return call(
        [&](const std::vector<XYZ>& points, const Ref<DoubleArray>& steps) {
          // A closed spline must repeat its first point as its last, within the tolerance of
          // IsAlmostEqualTo. The flag alone does not add the closing point.
          require(!bClosed || points.front().IsAlmostEqualTo(points.back()));
          require(!steps->get_IsEmpty());
          geo::NurbSpline spline;
          spline.degree = nDegree, spline.closed = bClosed, spline.rational = bRational;
          for (const double knot : steps) spline.knots.push_back(knot);
          // Creates the entries that nurbs later writes by index. It has to precede the weights
          // loop, which also writes by index.
          spline.control.resize(points.size());
          // The flag is part of the loop condition, so without it the loop body never runs,
          // weights is not read and each control point keeps its initial weight.
          for (int i = 0; bRational && i < int(points.size()); ++i) spline.control[i].w = weights->get_Item(i);
          return nurbs(std::move(spline), points);
        },
        ARG(ctrlPoints), ARG(knots));
  });
}

// --- places of reference points

static void requireNumber(double value, const char* argName) {
  // Shared test for the plain numbers in the methods below. argName ends up in the exception, so
  // it must match the name of the caller's parameter.
  if (!isDoubleParameterValid(value)) throw ArgumentOutOfRangeException(argName, "", FunctionId::ofMember());
}

// The lambda leaves its parameters unnamed: call and ARG serve only to test the arguments, and the
// originals are handed to the constructor. The offset is a plain number without ARG, so it gets
// its own test inside.
Ref<PointOnPlane> Application::NewPointOnPlane(const Ref<Reference>& planeReference, const UV& position, const UV& xvec,
                                               double offset) {
  return call(
      [&](const auto&...) {
        requireNumber(offset, "offset");
        return New<PointOnPlane>(planeReference, position, xvec, offset);
      },
      ARG(planeReference), ARG(position), ARG(xvec));
}
Ref<PointOnEdge> Application::NewPointOnEdge(const Ref<Reference>& edgeReference,
                                             const Ref<PointLocationOnCurve>& locationOnCurve) {
  return call([&](const auto&...) { return New<PointOnEdge>(edgeReference, locationOnCurve); }, ARG(edgeReference),
              ARG(locationOnCurve));
}
// Gives the place on the edge as a bare number, which is tested like the offset above, instead of
// as a PointLocationOnCurve.
Ref<PointOnEdge> Application::NewPointOnEdge(const Ref<Reference>& edgeReference, double edgeParam) {
  return call(
      [&](const auto&) {
        requireNumber(edgeParam, "edgeParam");
        return New<PointOnEdge>(edgeReference, edgeParam);
      },
      ARG(edgeReference));
}
Ref<PointOnFace> Application::NewPointOnFace(const Ref<Reference>& faceReference, const UV& uv) {
  return call([&](const auto&...) { return New<PointOnFace>(faceReference, uv); }, ARG(faceReference), ARG(uv));
}
// Each edge has its own ARG, so a failure can be put down to the right one of the two references.
Ref<PointOnEdgeEdgeIntersection> Application::NewPointOnEdgeEdgeIntersection(const Ref<Reference>& edgeReference1,
                                                                             const Ref<Reference>& edgeReference2) {
  return call([&](const auto&...) { return New<PointOnEdgeEdgeIntersection>(edgeReference1, edgeReference2); },
              ARG(edgeReference1), ARG(edgeReference2));
}
// Only the two references are tested; both values of orientWithEdge are valid and go on unchanged.
Ref<PointOnEdgeFaceIntersection> Application::NewPointOnEdgeFaceIntersection(const Ref<Reference>& edgeReference,
                                                                             const Ref<Reference>& faceReference,
                                                                             bool orientWithEdge) {
  return call(
      [&](const auto&...) { return New<PointOnEdgeFaceIntersection>(edgeReference, faceReference, orientWithEdge); },
      ARG(edgeReference), ARG(faceReference));
}

// --- what they are passed in

Ref<CategorySet> Application::NewCategorySet() { return New<CategorySet>(); }
// Like its neighbours, returns a new and separate collection on each call, so filling one does not
// affect another.
Ref<CombinableElementArray> Application::NewCombinableElementArray() { return New<CombinableElementArray>(); }
Ref<CurveArray> Application::NewCurveArray() { return New<CurveArray>(); }
Ref<CurveArrArray> Application::NewCurveArrArray() { return New<CurveArrArray>(); }
Ref<DoubleArray> Application::NewDoubleArray() { return New<DoubleArray>(); }
Ref<ElementArray> Application::NewElementArray() { return New<ElementArray>(); }
Ref<ElementSet> Application::NewElementSet() { return New<ElementSet>(); }
Ref<FaceArray> Application::NewFaceArray() { return New<FaceArray>(); }
Ref<IntersectionResultArray> Application::NewIntersectionResultArray() { return New<IntersectionResultArray>(); }
Ref<MaterialSet> Application::NewMaterialSet() { return New<MaterialSet>(); }
Ref<ReferenceArray> Application::NewReferenceArray() { return New<ReferenceArray>(); }
Ref<ReferencePointArray> Application::NewReferencePointArray() { return New<ReferencePointArray>(); }
Ref<VertexIndexPairArray> Application::NewVertexIndexPairArray() { return New<VertexIndexPairArray>(); }
Ref<ViewSet> Application::NewViewSet() { return New<ViewSet>(); }
Ref<Structure::LoadCaseArray> Application::NewLoadCaseArray() { return New<Structure::LoadCaseArray>(); }
Ref<Structure::LoadCombinationArray> Application::NewLoadCombinationArray() {
  return New<Structure::LoadCombinationArray>();
}
Ref<Structure::LoadUsageArray> Application::NewLoadUsageArray() { return New<Structure::LoadUsageArray>(); }
Ref<Collections::StringStringMap> Application::NewStringStringMap() { return New<Collections::StringStringMap>(); }

Ref<InstanceBinding> Application::NewInstanceBinding() { return New<InstanceBinding>(); }
// The set goes to the constructor as it was given, with no test at this level.
Ref<InstanceBinding> Application::NewInstanceBinding(const Ref<CategorySet>& categorySet) {
  return New<InstanceBinding>(categorySet);
}
Ref<TypeBinding> Application::NewTypeBinding() { return New<TypeBinding>(); }
Ref<TypeBinding> Application::NewTypeBinding(const Ref<CategorySet>& categorySet) {
  return New<TypeBinding>(categorySet);
}
Ref<Color> Application::NewColor() { return New<Color>(0u); }
ElementId Application::NewElementId() { return {}; }
// The caller chooses only the symbol. The other constructor arguments start at zero and false, and
// the symbol is tested for null before the profile is built.
Ref<FamilySymbolProfile> Application::NewFamilySymbolProfile(const Ref<FamilySymbol>& familySymbol) {
  return call([&] {
    if (!familySymbol) throw Exceptions::ArgumentNullException("familySymbol");
    return New<FamilySymbolProfile>(familySymbol, 0.0, 0.0, 0.0, false);
  });
}
// Passes on the loops as ARG delivers them, so they are tested before the constructor runs.
Ref<CurveLoopsProfile> Application::NewCurveLoopsProfile(const Ref<CurveArrArray>& curveLoops) {
  return call([](const auto& loops) { return New<CurveLoopsProfile>(loops); }, ARG(curveLoops));
}
Ref<VertexIndexPair> Application::NewVertexIndexPair(int iTop, int iBottom) {
  return New<VertexIndexPair>(iTop, iBottom);
}
Ref<Options> Application::NewGeometryOptions() { return New<Options>(); }
Ref<VolumeCalculationOptions> Application::NewVolumeCalculationOptions() { return New<VolumeCalculationOptions>(); }
Ref<BuildingSiteExportOptions> Application::NewBuildingSiteExportOptions() { return New<BuildingSiteExportOptions>(); }
Ref<DGNExportOptions> Application::NewDGNExportOptions() { return New<DGNExportOptions>(); }
Ref<DWFExportOptions> Application::NewDWFExportOptions() { return New<DWFExportOptions>(); }
Ref<DWFXExportOptions> Application::NewDWFXExportOptions() { return New<DWFXExportOptions>(); }
Ref<FBXExportOptions> Application::NewFBXExportOptions() { return New<FBXExportOptions>(); }
Ref<GBXMLExportOptions> Application::NewGBXMLExportOptions() { return New<GBXMLExportOptions>(); }
Ref<SATExportOptions> Application::NewSATExportOptions() { return New<SATExportOptions>(); }
Ref<GBXMLImportOptions> Application::NewGBXMLImportOptions() { return New<GBXMLImportOptions>(); }
Ref<ImageImportOptions> Application::NewImageImportOptions() { return New<ImageImportOptions>(); }
// These overloads only select a constructor by the types of their arguments, and pass the
// arguments on in the order received without testing them here.
Ref<FamilyInstanceCreationData> Application::NewFamilyInstanceCreationData(
    const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, DB::Structure::StructuralType structuralType) {
  return New<FamilyInstanceCreationData>(location, symbol, structuralType);
}
Ref<FamilyInstanceCreationData> Application::NewFamilyInstanceCreationData(
    const Ref<DB::Curve>& curve, const Ref<DB::FamilySymbol>& symbol, const Ref<DB::Level>& level,
    DB::Structure::StructuralType structuralType) {
  return New<FamilyInstanceCreationData>(curve, symbol, level, structuralType);
}
Ref<FamilyInstanceCreationData> Application::NewFamilyInstanceCreationData(
    const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, const Ref<DB::Level>& level,
    DB::Structure::StructuralType structuralType) {
  return New<FamilyInstanceCreationData>(location, symbol, level, structuralType);
}
// Differs from the overload above only in the type of the third argument. A Ref<Level> selects the
// one with a level; a Ref<Element> selects this one and is taken as the host.
Ref<FamilyInstanceCreationData> Application::NewFamilyInstanceCreationData(
    const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, const Ref<DB::Element>& host,
    DB::Structure::StructuralType structuralType) {
  return New<FamilyInstanceCreationData>(location, symbol, host, structuralType);
}
Ref<FamilyInstanceCreationData> Application::NewFamilyInstanceCreationData(
    const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, const Ref<DB::Element>& host,
    const Ref<DB::Level>& level, DB::Structure::StructuralType structuralType) {
  return New<FamilyInstanceCreationData>(location, symbol, host, level, structuralType);
}
Ref<FamilyInstanceCreationData> Application::NewFamilyInstanceCreationData(
    const DB::XYZ& location, const Ref<DB::FamilySymbol>& symbol, const DB::XYZ& referenceDirection,
    const Ref<DB::Element>& host, DB::Structure::StructuralType structuralType) {
  return New<FamilyInstanceCreationData>(location, symbol, referenceDirection, host, structuralType);
}
Ref<FamilyInstanceCreationData> Application::NewFamilyInstanceCreationData(const Ref<DB::Face>& face,
                                                                           const DB::XYZ& location,
                                                                           const DB::XYZ& referenceDirection,
                                                                           const Ref<DB::FamilySymbol>& symbol) {
  return New<FamilyInstanceCreationData>(face, location, referenceDirection, symbol);
}
Ref<FamilyInstanceCreationData> Application::NewFamilyInstanceCreationData(const Ref<DB::Face>& face,
                                                                           const Ref<DB::Line>& position,
                                                                           const Ref<DB::FamilySymbol>& symbol) {
  return New<FamilyInstanceCreationData>(face, position, symbol);
}
Ref<TextNoteCreationData> Application::NewTextNoteCreationData(const Ref<View>& theView, const XYZ& origin,
                                                               const XYZ& baseVec, const XYZ& upVec, double lineWidth,
                                                               TextAlignFlags textAlign, const String& strText) {
  return New<TextNoteCreationData>(theView, origin, baseVec, upVec, lineWidth, textAlign, strText);
}
// The leader settings stand between the alignment and the text, in the same order as in the
// constructor, so strText stays last in both overloads.
Ref<TextNoteCreationData> Application::NewTextNoteCreationData(const Ref<View>& theView, const XYZ& origin,
                                                               const XYZ& baseVec, const XYZ& upVec, double lineWidth,
                                                               TextAlignFlags textAlign, TextNoteLeaderTypes leaderType,
                                                               TextNoteLeaderStyles leaderStyle, const XYZ& leaderEnd,
                                                               const XYZ& leaderElbow, const String& strText) {
  return New<TextNoteCreationData>(theView, origin, baseVec, upVec, lineWidth, textAlign, leaderType, leaderStyle,
                                   leaderEnd, leaderElbow, strText);
}
Ref<ProjectPosition> Application::NewProjectPosition(double ew, double ns, double elevation, double angle) {
  return New<ProjectPosition>(ew, ns, elevation, angle);
}
// The constructor runs inside call, unlike those just above. There is no ARG, so document reaches
// it exactly as given.
Ref<SuspendUpdating> Application::NewSuspendUpdating(const Ref<DB::Document>& document) {
  return call([&] { return New<SuspendUpdating>(document); });
}

}  // namespace Vantrel::Tarsil::Creation
