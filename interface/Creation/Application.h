// Makes objects that belong to no document: geometry, and what it is passed in.
#pragma once
#include <vector>
#include "runtime/enumerations/StructuralType.h"
#include "runtime/enumerations/Texts.h"
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {
// Declared by name only, because the methods below use these types just as Ref<...> in parameters
// and results. That spares includers the heavy headers; code that creates such an object or calls
// its members must include the full definition, as Application.cpp does for those it builds.
class Arc;
class BoundingBoxUV;
class BoundingBoxXYZ;
class CategorySet;
class Color;
class CombinableElementArray;
class Curve;
class CurveArrArray;
class CurveArray;
class CurveLoopsProfile;
class Document;
class DoubleArray;
class Element;
class ElementArray;
class ElementSet;
class Ellipse;
class Face;
class FaceArray;
class FamilySymbol;
class FamilySymbolProfile;
class HermiteSpline;
class InstanceBinding;
class IntersectionResultArray;
class Level;
class Line;
class MaterialSet;
class NurbSpline;
class Options;
class Plane;
class Point;
class PointLocationOnCurve;
class PointOnEdge;
class PointOnEdgeEdgeIntersection;
class PointOnEdgeFaceIntersection;
class PointOnFace;
class PointOnPlane;
class ProjectPosition;
class Reference;
class ReferenceArray;
class ReferencePointArray;
class SuspendUpdating;
class TypeBinding;
class VertexIndexPair;
class VertexIndexPairArray;
class View;
class ViewPlan;
class ViewSet;
class VolumeCalculationOptions;
class WallType;

// Options for reading and writing files; a declaration is enough here too, as they are only
// returned by Ref.
class BuildingSiteExportOptions;
class DGNExportOptions;
class DWFExportOptions;
class DWFXExportOptions;
class FBXExportOptions;
class GBXMLExportOptions;
class GBXMLImportOptions;
class ImageImportOptions;
class SATExportOptions;
}
namespace Vantrel::Tarsil::DB::Mechanical {
// Has to be declared in its own nested namespace. A declaration in DB would introduce a different
// class with the same name.
class SpaceSet;
}
namespace Vantrel::Tarsil::DB::Structure {
class LoadCaseArray;
class LoadCombinationArray;
class LoadUsageArray;
}
namespace Vantrel::Tarsil::Collections {
class StringStringMap;
}
namespace Vantrel::Tarsil::Creation {

// These belong to Creation itself, so the methods below name them without the DB prefix.
class AreaCreationData;
class FamilyInstanceCreationData;
class ProfiledWallCreationData;
class RectangularWallCreationData;
class RoomCreationData;
class TextNoteCreationData;

// Factory with no fields of its own: each result depends only on the arguments. XYZ, UV and
// ElementId come back by value, the rest as Ref. Methods that share a name are told apart by
// argument types, so the static type of an argument can decide which object is made. Some
// arguments are tested by the method itself, while others go directly to the constructor of the
// result.
class Application : public DB::APIObject {
public:
  DB::XYZ NewXYZ();
  DB::XYZ NewXYZ(double x, double y, double z);
  // Accepts an object that may be null, so unlike the two overloads above it can fail on its
  // argument.
  DB::XYZ NewXYZ(const DB::XYZ& xyz);
  DB::UV NewUV();
  DB::UV NewUV(double u, double v);
  DB::UV NewUV(const DB::UV& uv);
  Ref<DB::Point> NewPoint(const DB::XYZ& coord);
  Ref<DB::BoundingBoxXYZ> NewBoundingBoxXYZ();
  Ref<DB::BoundingBoxUV> NewBoundingBoxUV();
  // Four doubles in a row: the compiler does not notice if the maximum of u and the minimum of v
  // change places.
  Ref<DB::BoundingBoxUV> NewBoundingBoxUV(double min_u, double min_v, double max_u, double max_v);

  Ref<DB::Plane> NewPlane(const DB::XYZ& norm, const DB::XYZ& origin);
  // Takes two directions in the plane and a point, where the overload before it takes the normal
  // and a point. The number of arguments tells them apart.
  Ref<DB::Plane> NewPlane(const DB::XYZ& xVec, const DB::XYZ& yVec, const DB::XYZ& origin);
  Ref<DB::Plane> NewPlane(const Ref<DB::CurveArray>& curveloop);  // in which a closed loop lies

  // A false flag makes the second argument a direction. The two methods below name that choice and
  // are easier to read at the place of the call.
  Ref<DB::Line> NewLine(const DB::XYZ& point, const DB::XYZ& endOrDirection, bool bound);
  Ref<DB::Line> NewLineBound(const DB::XYZ& start, const DB::XYZ& end);
  Ref<DB::Line> NewLineUnbound(const DB::XYZ& point, const DB::XYZ& direction);
  // The point on the curve comes last, although it lies between the ends. Passing the points in
  // the order in which they are met along the arc would give a different arc.
  Ref<DB::Arc> NewArc(const DB::XYZ& end0, const DB::XYZ& end1, const DB::XYZ& pointOnCurve);
  // Expects axes that are already perpendicular and of unit length, and does not scale them. The
  // angles may come in either order, as the smaller one is taken as the start.
  Ref<DB::Arc> NewArc(const DB::XYZ& center, double radius, double startAngle, double endAngle, const DB::XYZ& xAxis,
                      const DB::XYZ& yAxis);
  // Takes center and axes from the plane, so a caller who has a Plane need not prepare unit
  // vectors.
  Ref<DB::Arc> NewArc(const Ref<DB::Plane>& plane, double radius, double startAngle, double endAngle);
  // The parameters are in radians and must ascend, unlike the angles of NewArc. The axes may have
  // any length but zero, since only their directions are used.
  Ref<DB::Ellipse> NewEllipse(const DB::XYZ& center, double radX, double radY, const DB::XYZ& xVec, const DB::XYZ& yVec,
                              double param0, double param1);  // a whole one is unbound
  // Leaves both end tangents free; use the next overload to fix one or both.
  Ref<DB::HermiteSpline> NewHermiteSpline(const std::vector<DB::XYZ>& ctrlPoints, bool bPeriodic);
  Ref<DB::HermiteSpline> NewHermiteSpline(const std::vector<DB::XYZ>& ctrlPoints, bool bPeriodic,
                                          const DB::XYZ& startTangent, const DB::XYZ& endTangent);  // null: free
  // Needs at least two points and one weight for each. The degree is chosen from the number of
  // points and is at most 3.
  Ref<DB::NurbSpline> NewNurbSpline(const std::vector<DB::XYZ>& ctrlPoints, const std::vector<double>& weights);
  // weights may be null when bRational is false, but knots must be given and not empty in either
  // case. nDegree must be at least 1 and less than the number of points, and with bClosed the
  // first and last points must coincide.
  Ref<DB::NurbSpline> NewNurbSpline(const std::vector<DB::XYZ>& ctrlPoints, const Ref<DB::DoubleArray>& weights,
                                    const Ref<DB::DoubleArray>& knots, int nDegree, bool bClosed, bool bRational);

  // What a reference point stands on: see FamilyItemFactory::NewReferencePoint
  Ref<DB::PointOnPlane> NewPointOnPlane(const Ref<DB::Reference>& planeReference, const DB::UV& position,
                                        const DB::UV& xvec, double offset);
  // The place along the edge is described by an object here and by a plain number in the next
  // overload. Both give a PointOnEdge.
  Ref<DB::PointOnEdge> NewPointOnEdge(const Ref<DB::Reference>& edgeReference,
                                      const Ref<DB::PointLocationOnCurve>& locationOnCurve);
  Ref<DB::PointOnEdge> NewPointOnEdge(const Ref<DB::Reference>& edgeReference, double edgeParam);
  Ref<DB::PointOnFace> NewPointOnFace(const Ref<DB::Reference>& faceReference, const DB::UV& uv);
  Ref<DB::PointOnEdgeEdgeIntersection> NewPointOnEdgeEdgeIntersection(const Ref<DB::Reference>& edgeReference1,
                                                                      const Ref<DB::Reference>& edgeReference2);
  // The references have the same type, so the compiler cannot tell if edge and face are swapped.
  // The edge goes first.
  Ref<DB::PointOnEdgeFaceIntersection> NewPointOnEdgeFaceIntersection(const Ref<DB::Reference>& edgeReference,
                                                                      const Ref<DB::Reference>& faceReference,
                                                                      bool orientWithEdge);

  // What Document::NewWalls makes walls from
  Ref<RectangularWallCreationData> NewRectangularWallCreationData(const Ref<DB::Curve>& curve,
                                                                  const Ref<DB::Level>& level, bool structural);
  // Height and offset are both doubles, and flip and structural both bools, so swapped neighbours
  // still compile. Keep to the order shown.
  Ref<RectangularWallCreationData> NewRectangularWallCreationData(const Ref<DB::Curve>& curve,
                                                                  const Ref<DB::WallType>& wallType,
                                                                  const Ref<DB::Level>& level, double height,
                                                                  double offset, bool flip, bool structural);
  Ref<ProfiledWallCreationData> NewProfiledWallCreationData(const Ref<DB::CurveArray>& profile, bool structural);
  // Adds the wall type and level, which the short form leaves out, and moves structural to the
  // end.
  Ref<ProfiledWallCreationData> NewProfiledWallCreationData(const Ref<DB::CurveArray>& profile,
                                                            const Ref<DB::WallType>& wallType,
                                                            const Ref<DB::Level>& level, bool structural);
  // Same as the overload before it, with the normal added last.
  Ref<ProfiledWallCreationData> NewProfiledWallCreationData(const Ref<DB::CurveArray>& profile,
                                                            const Ref<DB::WallType>& wallType,
                                                            const Ref<DB::Level>& level, bool structural,
                                                            const DB::XYZ& normal);

  // What Document::NewRooms and NewAreas make these from
  Ref<RoomCreationData> NewRoomCreationData(const Ref<DB::Level>& level, const DB::UV& point);
  // Takes a ViewPlan where the data for a room takes a Level; the point is a UV in both.
  Ref<AreaCreationData> NewAreaCreationData(const Ref<DB::ViewPlan>& areaView, const DB::UV& point);

  // Empty collections
  Ref<DB::CategorySet> NewCategorySet();
  // The caller fills these and passes them on, in several cases to methods of this class: a
  // CurveArrArray to NewCurveLoopsProfile, a CategorySet to the bindings.
  Ref<DB::CombinableElementArray> NewCombinableElementArray();
  // For NewPlane, add the curves so that each follows the one before and the last returns to the
  // first.
  Ref<DB::CurveArray> NewCurveArray();
  Ref<DB::CurveArrArray> NewCurveArrArray();
  // NewNurbSpline takes two of these, weights and then knots, which share one type and so are easy
  // to swap.
  Ref<DB::DoubleArray> NewDoubleArray();
  Ref<DB::ElementArray> NewElementArray();
  Ref<DB::ElementSet> NewElementSet();
  Ref<DB::FaceArray> NewFaceArray();
  Ref<DB::IntersectionResultArray> NewIntersectionResultArray();
  Ref<DB::MaterialSet> NewMaterialSet();
  Ref<DB::ReferenceArray> NewReferenceArray();
  Ref<DB::ReferencePointArray> NewReferencePointArray();
  Ref<DB::Mechanical::SpaceSet> NewSpaceSet();
  Ref<DB::VertexIndexPairArray> NewVertexIndexPairArray();
  Ref<DB::ViewSet> NewViewSet();
  Ref<DB::Structure::LoadCaseArray> NewLoadCaseArray();
  Ref<DB::Structure::LoadCombinationArray> NewLoadCombinationArray();
  Ref<DB::Structure::LoadUsageArray> NewLoadUsageArray();
  Ref<Collections::StringStringMap> NewStringStringMap();

  Ref<DB::InstanceBinding> NewInstanceBinding();
  // Starts the binding with the given categories; the overload without arguments leaves the set to
  // be supplied later.
  Ref<DB::InstanceBinding> NewInstanceBinding(const Ref<DB::CategorySet>& categorySet);
  Ref<DB::TypeBinding> NewTypeBinding();
  Ref<DB::TypeBinding> NewTypeBinding(const Ref<DB::CategorySet>& categorySet);
  Ref<DB::Color> NewColor();
  DB::ElementId NewElementId();  // the invalid one
  // The loops must be given: unlike the sets for the bindings, they are tested before the profile
  // is made.
  Ref<DB::CurveLoopsProfile> NewCurveLoopsProfile(const Ref<DB::CurveArrArray>& curveLoops);
  // Throws ArgumentNullException for a null symbol.
  Ref<DB::FamilySymbolProfile> NewFamilySymbolProfile(const Ref<DB::FamilySymbol>& familySymbol);
  // Two plain ints, top before bottom; neither is compared with a vertex count here.
  Ref<DB::VertexIndexPair> NewVertexIndexPair(int iTop, int iBottom);
  // This and the option objects below are made without arguments, so they start as their
  // constructors leave them and the caller then changes what is needed.
  Ref<DB::Options> NewGeometryOptions();
  Ref<DB::VolumeCalculationOptions> NewVolumeCalculationOptions();

  // How a model is written for other programs, and how their files are brought in
  Ref<DB::BuildingSiteExportOptions> NewBuildingSiteExportOptions();
  Ref<DB::DGNExportOptions> NewDGNExportOptions();
  Ref<DB::DWFExportOptions> NewDWFExportOptions();
  Ref<DB::DWFXExportOptions> NewDWFXExportOptions();
  Ref<DB::FBXExportOptions> NewFBXExportOptions();
  Ref<DB::GBXMLExportOptions> NewGBXMLExportOptions();
  Ref<DB::SATExportOptions> NewSATExportOptions();
  Ref<DB::GBXMLImportOptions> NewGBXMLImportOptions();
  Ref<DB::ImageImportOptions> NewImageImportOptions();

  // For the members of document->get_Create() that make many elements at once
  Ref<FamilyInstanceCreationData> NewFamilyInstanceCreationData(const DB::XYZ& location,
                                                                const Ref<DB::FamilySymbol>& symbol,
                                                                DB::Structure::StructuralType structuralType);
  // Places the instance by a curve instead of a point. The level is part of this form, and there
  // is no overload with a curve and without one.
  Ref<FamilyInstanceCreationData> NewFamilyInstanceCreationData(const Ref<DB::Curve>& curve,
                                                                const Ref<DB::FamilySymbol>& symbol,
                                                                const Ref<DB::Level>& level,
                                                                DB::Structure::StructuralType structuralType);
  Ref<FamilyInstanceCreationData> NewFamilyInstanceCreationData(const DB::XYZ& location,
                                                                const Ref<DB::FamilySymbol>& symbol,
                                                                const Ref<DB::Level>& level,
                                                                DB::Structure::StructuralType structuralType);
  // To use an object as host, pass it as Ref<Element>. If the same object is passed as Ref<Level>,
  // the overload above is chosen.
  Ref<FamilyInstanceCreationData> NewFamilyInstanceCreationData(const DB::XYZ& location,
                                                                const Ref<DB::FamilySymbol>& symbol,
                                                                const Ref<DB::Element>& host,
                                                                DB::Structure::StructuralType structuralType);
  // Gives both host and level, with the host first.
  Ref<FamilyInstanceCreationData> NewFamilyInstanceCreationData(const DB::XYZ& location,
                                                                const Ref<DB::FamilySymbol>& symbol,
                                                                const Ref<DB::Element>& host,
                                                                const Ref<DB::Level>& level,
                                                                DB::Structure::StructuralType structuralType);
  // The direction stands before the host here, so this is not simply the host overload with
  // something added at the end.
  Ref<FamilyInstanceCreationData> NewFamilyInstanceCreationData(const DB::XYZ& location,
                                                                const Ref<DB::FamilySymbol>& symbol,
                                                                const DB::XYZ& referenceDirection,
                                                                const Ref<DB::Element>& host,
                                                                DB::Structure::StructuralType structuralType);
  // With a face the order changes: the face leads, and the symbol comes last instead of second. No
  // structural type is taken.
  Ref<FamilyInstanceCreationData> NewFamilyInstanceCreationData(const Ref<DB::Face>& face, const DB::XYZ& location,
                                                                const DB::XYZ& referenceDirection,
                                                                const Ref<DB::FamilySymbol>& symbol);
  // A Line takes the place of both the location and the reference direction of the overload above.
  Ref<FamilyInstanceCreationData> NewFamilyInstanceCreationData(const Ref<DB::Face>& face,
                                                                const Ref<DB::Line>& position,
                                                                const Ref<DB::FamilySymbol>& symbol);
  // Creates the data for a note without leader settings. To state them, use the longer overload,
  // where they come before the text.
  Ref<TextNoteCreationData> NewTextNoteCreationData(const Ref<DB::View>& theView, const DB::XYZ& origin,
                                                    const DB::XYZ& baseVec, const DB::XYZ& upVec, double lineWidth,
                                                    DB::TextAlignFlags textAlign, const String& strText);
  Ref<TextNoteCreationData> NewTextNoteCreationData(const Ref<DB::View>& theView, const DB::XYZ& origin,
                                                    const DB::XYZ& baseVec, const DB::XYZ& upVec, double lineWidth,
                                                    DB::TextAlignFlags textAlign, DB::TextNoteLeaderTypes leaderType,
                                                    DB::TextNoteLeaderStyles leaderStyle, const DB::XYZ& leaderEnd,
                                                    const DB::XYZ& leaderElbow, const String& strText);

  // Four doubles that the compiler cannot tell apart: east-west, north-south, elevation, angle.
  // They are passed on in this order without a range test here.
  Ref<DB::ProjectPosition> NewProjectPosition(double ew, double ns, double elevation, double angle);
  // The one method here that takes a Document; the others work from geometry, elements, other
  // objects or plain values.
  Ref<DB::SuspendUpdating> NewSuspendUpdating(const Ref<DB::Document>& document);
};

}  // namespace Vantrel::Tarsil::Creation
