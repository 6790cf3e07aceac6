/*
 * Turns curves, profiles, solids and meshes of the model into IFC entities, and gathers those that
 * make up a body in a BodyItems. addShape walks the pieces of a shape and hands solids to addSolid
 * and meshes to addMesh. addSolid takes the first form that fits the whole solid: extrusions, a
 * revolution, the fronts of thin sheets, or else a faceted brep for each connected piece. Two
 * helpers hold state while they write: PlaneWriter joins straight runs and arcs in a plane,
 * ShellWriter shares points between faces. The flags set on the way decide what BodyItems::type()
 * answers.
 */
#include "engine/ifcexchange/shapes.h"
#include <unordered_map>

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Frame, geo::Solid, geo::Trf, geo::Vec, geo::Vec2;

// --- curves in a plane

namespace {

// Straight pieces wait in path_ until an arc or finish() writes them as one polyline, so curves_
// keeps the order in which the curves were added. Call finish() once, after the last add().
class PlaneWriter {
  ExporterIFC& exporter_;
  const Frame& plane_;
  IFCFileOwner& file_ = exporter_.file();
  std::vector<Vec> path_;  // straight from point to point, so far
  IFCHandles curves_;

  IFCAnyHandle point(Vec p) {
    const Vec2 in = plane_.in(p);
    return file_.create("IfcCartesianPoint", {Arr<double>{exporter_.toFile(in.u), exporter_.toFile(in.v)}});
  }
  // A closed path ends on the handle of its first point, not on a second point in the same place:
  // a square has 5 points in path_, of which 4 are written and the fifth repeats points[0]. A path
  // of fewer than two points writes no polyline.
  void endPath(bool isClosed = false) {
    IFCHandles points;
    for (const Vec p : path_)
      points.appendOne(isClosed && points.size() > 1 && points.size() + 1 == int(path_.size()) ? points[0] : point(p));
    if (points.size() > 1) curves_.appendOne(file_.create("IfcPolyline", {points}));
    path_.clear();
  }
  // The angles are taken from the axes of plane_, not from those of the circle, because the
  // placement written here gives a centre and no direction of its own. They are radians, as
  // addUnits in skeleton.cpp declares.
  void addArc(const geo::Ellipse& circle, Vec from, Vec to, Vec way) {
    endPath();
    const Vec2 center = plane_.in(circle.frame.origin), start = plane_.in(from)-center, end = plane_.in(to)-center;
    const Vec2 along{dot(way, plane_.x), dot(way, plane_.y)};
    const auto middle = file_.create("IfcAxis2Placement2D", {point(circle.frame.origin)});
    const auto basis = file_.create("IfcCircle", {middle, exporter_.toFile(circle.rx)});
    // The sense comes from the tangent at the start: from (1, 0) with the way (0, 1) the cross
    // product is 1, so the arc runs counterclockwise. A circle whose frame faces the other way
    // gives a negative one.
    const auto angle = [](Vec2 p) { return Arr<double>{ExporterIFC::rounded(std::atan2(p.v, p.u))}; };
    curves_.appendOne(file_.create(
        "IfcTrimmedCurve", {basis, angle(start), angle(end), cross(start, along) > 0, std::string("PARAMETER")}));
  }
public:
  PlaneWriter(ExporterIFC& exporter, const Frame& plane) : exporter_(exporter), plane_(plane) {}

  void add(const Curve& c) {
    const auto* circle = std::get_if<geo::Ellipse>(&c.shape());
    const double middle = (c.start() + c.end()) / 2;
    if (circle && std::abs(circle->rx - circle->ry) < geo::kNear) {
      // Trimmed at two equal angles, a full circle would be ambiguous, so it is halved: 2π becomes
      // two arcs of π, which are no longer above the limit and end the recursion.
      if (c.end() - c.start() > geo::kPi) {  // its ends may be one point
        add(c.bound(c.start(), middle));
        return add(c.bound(middle, c.end()));
      }
      return addArc(*circle, c.from(), c.to(), c.at(c.start()).d1);
    }
    // Each curve must begin where the one before it ended, since the first point of its
    // tessellation is dropped as already there. Ellipses with unequal radii come here too and are
    // drawn as short straight pieces.
    if (path_.empty()) path_.push_back(c.from());
    const std::vector<Vec> points = c.tessellate(geo::kSag / 10);
    path_.insert(path_.end(), points.begin() + 1, points.end());
  }
  IFCAnyHandle finish(bool isClosed) {
    // The last point may repeat the first only if the whole row is one polyline. Once an arc has
    // been written, the path left over starts at that arc's end and not at the start of the loop.
    endPath(isClosed && curves_.empty());
    if (curves_.size() == 1) return curves_[0];
    IFCHandles segments;
    for (const IFCAnyHandle& curve : curves_)
      segments.appendOne(file_.create("IfcCompositeCurveSegment", {std::string("CONTINUOUS"), true, curve}));
    return file_.create("IfcCompositeCurve", {segments, false});
  }
};

}  // namespace

IFCAnyHandle addCurve(ExporterIFC& exporter, std::span<const Curve> curves, const Frame& plane) {
  PlaneWriter writer(exporter, plane);
  for (const Curve& c : curves) writer.add(c);
  return writer.finish(!curves.empty() && geo::near(curves.front().from(), curves.back().to()));
}

// The first loop must be the outline; those after it are written as holes. Each has to be closed,
// or an exception leaves the function.
IFCAnyHandle addProfile(ExporterIFC& exporter, std::span<const CurveLoop> loops, const Frame& plane) {
  if (loops.empty()) throw InvalidOperationException("There is no loop that encloses an area.");
  IFCHandles curves;
  for (const CurveLoop& loop : loops) {
    if (loop.curves.empty() || loop.isOpen()) throw InvalidOperationException("A loop is not closed.");
    curves.appendOne(addCurve(exporter, loop.curves, plane));
  }
  const IFCAnyHandle outline = curves[0];
  if (curves.size() == 1)
    return exporter.file().create("IfcArbitraryClosedProfileDef", {std::string("AREA"), kUnset, outline});
  const IFCHandles holes(std::vector<IFCAnyHandle>(curves.begin() + 1, curves.end()));
  return exporter.file().create("IfcArbitraryProfileDefWithVoids", {std::string("AREA"), kUnset, outline, holes});
}

IFCAnyHandle addExtrusion(ExporterIFC& exporter, std::span<const CurveLoop> loops, const Frame& plane, Vec direction,
                          double length) {
  const Vec way = unit(direction);
  // An extruded solid states its direction in the axes of its own position, so the way is broken
  // down into those of the plane: along the plane's z it becomes (0, 0, 1).
  const Vec along{dot(way, plane.x), dot(way, plane.y), dot(way, plane.z())};
  if (std::abs(along.z) < geo::kParallel) throw InvalidOperationException("The extrusion stays in its plane.");
  // Written as a negation so that a length that is not a number is refused as well.
  if (!(length > geo::kNear)) throw InvalidOperationException("The extrusion has no length.");
  const IFCAnyHandle profile = addProfile(exporter, loops, plane);
  const IFCAnyHandle position = exporter.axes({plane.x, plane.y, plane.z(), plane.origin});
  return exporter.file().create("IfcExtrudedAreaSolid",
                                {profile, position, exporter.direction(along), exporter.toFile(length)});
}

// The curve has a plane of its own, from which it is drawn out.
IFCAnyHandle addExtrudedSurface(ExporterIFC& exporter, const Curve& curve, Vec direction, double length) {
  const Vec way = unit(direction);
  const auto* circle = std::get_if<geo::Ellipse>(&curve.shape());
  Frame plane = circle ? circle->frame : Frame::onNormal(curve.from(), way);
  // PlaneWriter drops whatever stands out of the plane, so a line that slants against the way
  // needs a plane that holds it. The double cross product is the part of the way that is square to
  // the line: for a line along (1, 0, 0) and the way (0.6, 0, 0.8) it is (0, 0, 0.8), so the
  // normal is z.
  if (!circle) {
    const Vec along = unit(curve.to() - curve.from());
    if (std::abs(dot(along, way)) > geo::kParallel)
      plane = Frame::onNormal(curve.from(), cross(along, cross(way, along)));
  }
  const Vec out{dot(way, plane.x), dot(way, plane.y), dot(way, plane.z())};
  if (std::abs(out.z) < geo::kParallel) throw InvalidOperationException("The surface would stay in the curve's plane.");
  const auto profile = exporter.file().create("IfcArbitraryOpenProfileDef",
                                              {std::string("CURVE"), kUnset, addCurve(exporter, {&curve, 1}, plane)});
  const auto position = exporter.axes({plane.x, plane.y, plane.z(), plane.origin});
  return exporter.file().create("IfcSurfaceOfLinearExtrusion",
                                {profile, position, exporter.direction(out), exporter.toFile(length)});
}

// --- what solids are made of

static Vec normalOf(const Solid& solid, int face) {
  // The normal at the first corner of the first loop. A flat face has the same one everywhere, so
  // there the choice of corner does not matter.
  const Vec corner = solid.corners[std::size_t(solid.halves[std::size_t(solid.loops(face)[0])].from)];
  return solid.at(face, solid.project(face, corner).value_or(Vec2())).normal;
}

// Expects a unit vector. Sides must run along it, as planes or cylinders; the other flat faces
// must be square to it, with all tops at one height and all feet at another. For a box from z = 1
// to z = 4, low is 1, high is 4 and the length 3. Each foot gives a profile of its own, and empty
// profiles mean that some face did not fit.
Extrusions findExtrusions(const Solid& solid, Vec along) {
  constexpr double kSame = 1e-7;  // of unit vectors
  std::vector<int> feet;
  std::optional<double> low, high;
  const auto isLevel = [](std::optional<double>& height, double now) {
    if (!height) height = now;
    return std::abs(*height - now) < geo::kNear;
  };
  for (int face = 0; face < solid.faces(); ++face) {
    const geo::Surface surface = solid.surface(face);
    if (const auto* cylinder = std::get_if<geo::Cylinder>(&surface)) {
      if (length(cross(cylinder->frame.z(), along)) > kSame) return {};
      continue;
    }
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (!plane) return {};
    const Vec normal = normalOf(solid, face);
    const double up = dot(normal, along), height = dot(plane->frame.origin, along);
    if (std::abs(up) < kSame) continue;
    // The slant is tested before isLevel, which takes the first height it gets as the one that all
    // later faces must match.
    if (length(cross(normal, along)) > kSame || !isLevel(up > 0 ? high : low, height)) return {};
    if (up < 0) feet.push_back(face);
  }
  if (!low || !high || *high - *low < geo::kNear) return {};
  Extrusions found{Frame::onNormal(along * *low, along), *high - *low};
  // Upright bodies use the default axes of the frame, in place of those that onNormal would
  // choose.
  if (along.z > 1 - kSame) found.plane = {{0, 0, *low}};
  for (const int face : feet) {
    std::vector<CurveLoop>& profile = found.profiles.emplace_back();
    for (const int half : solid.loops(face)) {  // they run clockwise, seen from above
      // Each curve is reversed and put in front of the earlier ones, which turns the whole loop
      // round: a, b, c becomes c, b, a, each run backwards, and the ends still meet.
      CurveLoop& loop = profile.emplace_back();
      for (const int side : solid.loop(half))
        loop.curves.insert(loop.curves.begin(), solid.curveAlong(side).reversed());
    }
  }
  return found;
}

// After the upright direction, others are tried only for solids of at most 100 faces, all flat or
// cylindrical, because each trial walks over all the faces again.
Extrusions findExtrusions(const Solid& solid) {
  if (Extrusions upright = findExtrusions(solid, Vec{0, 0, 1}); !upright.profiles.empty()) return upright;
  if (solid.faces() > 100) return {};
  std::vector<int> flat;
  std::optional<Vec> axis;  // of a round body: it tells which faces are its ends
  for (int face = 0; face < solid.faces(); ++face) {
    const geo::Surface surface = solid.surface(face);
    if (std::holds_alternative<geo::Plane>(surface)) flat.push_back(face);
    else if (const auto* cylinder = std::get_if<geo::Cylinder>(&surface)) axis = cylinder->frame.z();
    else return {};
  }
  // Every cylinder must lie along the extrusion, so its axis leaves only one direction to try. The
  // normal of the end is negated because it points out of the body: that face then becomes a foot.
  if (axis) {
    const auto isEnd = [&](int face) { return length(cross(normalOf(solid, face), *axis)) < geo::kNear; };
    const auto end = std::ranges::find_if(flat, isEnd);
    return end == flat.end() ? Extrusions() : findExtrusions(solid, -normalOf(solid, *end));
  }
  // The upright direction has failed already, so it counts as tried. The cross product is zero for
  // opposite vectors too, so the two ends of a box cost one trial and not two.
  std::vector<Vec> tried{{0, 0, 1}};
  std::vector<std::pair<double, int>> faces;  // the smallest two are mostly its ends
  for (const int face : flat) faces.push_back({solid.area(face), face});
  std::ranges::sort(faces);
  for (const auto& [area, face] : faces) {
    const Vec along = -normalOf(solid, face);
    if (std::ranges::any_of(tried, [&](Vec t) { return length(cross(t, along)) < geo::kNear; })) continue;
    tried.push_back(along);
    if (Extrusions found = findExtrusions(solid, along); !found.profiles.empty()) return found;
  }
  return {};
}

// --- faces

namespace {

// Thin tubes stay round: they have a few bends, all of one kind.
double sagOf(const Solid& solid) {
  constexpr int kSimple = 12;
  if (solid.faces() > kSimple) return geo::kSag;
  for (int face = 0; face < solid.faces(); ++face)
    if (const geo::Surface surface = solid.surface(face);
        !std::holds_alternative<geo::Plane>(surface) && !std::holds_alternative<geo::Cylinder>(surface))
      return geo::kSag;
  // The sag follows the least extent of the box, within the limits of the clamp: a rod of 0.1 by
  // 0.1 by 3 feet asks for 0.0005.
  const geo::Outline box = solid.outline();
  const Vec size = box.max - box.min;
  return std::clamp(0.005 * std::min({size.x, size.y, size.z}), geo::kSag / 50, geo::kSag);
}

// One writer stands for one set of faces: points_ lives as long as it does, so faces added to the
// same writer refer to the same points along their common edges.
class ShellWriter {
  ExporterIFC& exporter_;
  IFCFileOwner& file_ = exporter_.file();
  struct Hash {
    // Factors are applied to unsigned numbers, so negative cells and large products wrap without
    // harm. Cells with equal hashes are still told apart by the map's comparison.
    std::size_t operator()(const std::array<std::int64_t, 3>& p) const {
      const auto part = [&](int i, std::size_t factor) { return std::size_t(p[std::size_t(i)]) * factor; };
      return part(0, 73856093) ^ part(1, 19349663) ^ part(2, 83492791);
    }
  };
  std::unordered_map<std::array<std::int64_t, 3>, IFCAnyHandle, Hash> points_;  // what is near is one
  IFCHandles faces_;
  const double cell_;

  IFCAnyHandle point(Vec p) {
    // Points are one if their coordinates round to the same multiples of cell_: with a cell of
    // 0.01, both 0.996 and 1.004 become 100. The first to arrive gives the coordinates. The
    // constructor keeps cell_ above zero even when the tolerance is 0.
    const auto cell = [&](double x) { return std::int64_t(std::llround(x / cell_)); };
    IFCAnyHandle& known = points_[{cell(p.x), cell(p.y), cell(p.z)}];
    if (!known.hasValue()) known = exporter_.point(p);
    return known;
  }
public:
  explicit ShellWriter(ExporterIFC& exporter, double tolerance = 0)
      : exporter_(exporter),
        cell_(std::max(tolerance, 10 * geo::kNear)) {}
  void addFace(const Solid& solid, int face) {
    // One curved face makes the flat ones go through the mesh as well. The sag depends on the
    // whole solid, so neighbouring faces are divided equally finely.
    if (!solid.isPlanar()) return addMesh(solid.mesh(face, sagOf(solid)));
    std::vector<std::vector<Vec>> loops;
    for (const int half : solid.loops(face)) {
      std::vector<Vec>& corners = loops.emplace_back();
      for (const int side : solid.loop(half))
        corners.push_back(solid.corners[std::size_t(solid.halves[std::size_t(side)].from)]);
    }
    addFace(loops);
  }
  void addFace(std::span<const std::vector<Vec>> loops) {  // the outer one first
    IFCHandles bounds;
    for (const std::vector<Vec>& loop : loops) {
      IFCHandles corners;
      // Merged points may leave repeats, which are dropped: A, A, B, C, A becomes A, B, C. A loop
      // left with fewer than three corners encloses nothing and is skipped, and a face without
      // bounds is not written.
      for (const Vec p : loop)
        if (const IFCAnyHandle corner = point(p); corners.empty() || !(corners.last() == corner))
          corners.appendOne(corner);
      while (corners.size() > 1 && corners.last() == corners[0]) corners.shrink(1);
      if (corners.size() < 3) continue;
      const auto around = file_.create("IfcPolyLoop", {corners});
      bounds.appendOne(file_.create(bounds.empty() ? "IfcFaceOuterBound" : "IfcFaceBound", {around, true}));
    }
    if (!bounds.empty()) faces_.appendOne(file_.create("IfcFace", {bounds}));
  }
  void addMesh(const geo::Mesh& mesh) {
    std::array<std::vector<Vec>, 1> loop;
    for (const auto& corners : mesh.triangles) {
      loop[0].clear();
      for (const int corner : corners) loop[0].push_back(mesh.points[std::size_t(corner)]);
      addFace(loop);
    }
  }
  const IFCHandles& faces() const { return faces_; }
};

}  // namespace

IFCHandles addFaces(ExporterIFC& exporter, const Solid& solid, double tolerance) {
  ShellWriter shell(exporter, tolerance);
  for (int face = 0; face < solid.faces(); ++face) shell.addFace(solid, face);
  return shell.faces();
}
IFCHandles addFaces(ExporterIFC& exporter, const geo::Mesh& mesh, double tolerance) {
  ShellWriter shell(exporter, tolerance);
  shell.addMesh(mesh);
  return shell.faces();
}

// Spreads from each unnumbered face across its edges. The two halves of an edge are neighbours in
// the list, so half ^ 1 is the other side: 6 and 7 belong together. Pieces are numbered from 0 in
// the order of their first faces.
std::vector<int> piecesOf(const Solid& solid) {
  std::vector<int> piece(std::size_t(solid.faces()), -1), open;
  int count = 0;
  for (int first = 0; first < solid.faces(); ++first) {
    if (piece[std::size_t(first)] >= 0) continue;
    piece[std::size_t(first)] = count;
    for (open = {first}; !open.empty();) {
      const int face = open.back();
      open.pop_back();
      for (const int loop : solid.loops(face))
        for (const int half : solid.loop(loop)) {
          const int next = solid.halves[std::size_t(half ^ 1)].face;
          if (next >= 0 && std::exchange(piece[std::size_t(next)], count) < 0) open.push_back(next);
        }
    }
    ++count;
  }
  return piece;
}

// The order of the tests matters: mapped items outrank every other kind, and surfaces outrank
// solids. Swept and faceted solids together are a SolidModel.
const char* BodyItems::type() const {
  if (anyMapped) return "MappedRepresentation";
  if (anySurface) return anySwept ? "SurfaceOrSolidModel" : "SurfaceModel";
  return anySwept && anyFaceted ? "SolidModel" : anySwept ? "SweptSolid" : "Brep";
}

static void addSurface(ExporterIFC& exporter, BodyItems& body, const IFCHandles& faces, ElementId materialId) {
  if (faces.empty()) return;
  const auto set = exporter.file().create("IfcConnectedFaceSet", {faces});
  const auto model = exporter.file().create("IfcFaceBasedSurfaceModel", {IFCHandles{set}});
  exporter.createStyle(model, materialId);
  body.items.appendOne(model);
  body.anySurface = true;
}

// The front of each piece, where all are thin sheets: so faces are kept that enclose nothing, as those of a basin.
// None: it has others.
static std::vector<int> frontsOfSheets(const Solid& solid, const std::vector<std::vector<int>>& pieces) {
  constexpr double kThin = 0.0031;
  std::vector<int> fronts;
  if (pieces.size() < 2 || !solid.isPlanar()) return fronts;
  for (const std::vector<int>& faces : pieces) {
    // Faces stand in ascending order within a piece, so these are its first and last. Only a piece
    // that has its two broad faces there can pass.
    const int front = faces.front(), back = faces.back();
    const auto cornerOf = [&](int face) {
      return solid.corners[std::size_t(solid.halves[std::size_t(solid.loops(face)[0])].from)];
    };
    const Vec out = normalOf(solid, front);
    const double thickness = dot(cornerOf(front) - cornerOf(back), out);
    std::size_t sides = 0;
    for (const int loop : solid.loops(front)) sides += solid.loop(loop).size();
    // Opposite normals, a small distance between the faces, and one side for each edge of the
    // front: a sheet with four corners has 4 + 2 = 6 faces, and with a square hole 8 + 2 = 10. One
    // piece that fails rejects the whole solid, which then goes on to the breps.
    const bool isSheet = dot(out, normalOf(solid, back)) < -0.999 && thickness > 0 && thickness < kThin &&
                         faces.size() == sides + 2;
    if (!isSheet) return {};
    fronts.push_back(front);
  }
  return fronts;
}

// Only one form is used for a solid, so nothing is written twice. Each item gets the style of the
// material and sets the flag of its kind.
void addSolid(ExporterIFC& exporter, BodyItems& body, const Solid& solid, ElementId materialId) {
  const auto add = [&](const IFCAnyHandle& item, bool& kind) {
    exporter.createStyle(item, materialId);
    body.items.appendOne(item);
    kind = true;
  };
  const Extrusions extrusions = findExtrusions(solid);
  for (const std::vector<CurveLoop>& profile : extrusions.profiles)
    add(addExtrusion(exporter, profile, extrusions.plane, extrusions.plane.z(), extrusions.length), body.anySwept);
  if (!extrusions.profiles.empty()) return;
  if (const auto turned = findRevolution(solid)) return add(addRevolution(exporter, *turned), body.anySwept);

  const std::vector<int> pieceOf = piecesOf(solid);
  std::vector<std::vector<int>> pieces;
  for (int face = 0; face < solid.faces(); ++face) {
    const auto piece = std::size_t(pieceOf[std::size_t(face)]);
    if (piece >= pieces.size()) pieces.resize(piece + 1);
    pieces[piece].push_back(face);
  }
  if (const std::vector<int> fronts = frontsOfSheets(solid, pieces); !fronts.empty()) {
    ShellWriter shell(exporter);
    for (const int face : fronts) shell.addFace(solid, face);
    return addSurface(exporter, body, shell.faces(), materialId);
  }
  // A closed shell has to hang together, so each piece gets its own shell and brep, and its own
  // points. A piece whose faces all collapsed leaves no item.
  for (const std::vector<int>& piece : pieces) {
    ShellWriter shell(exporter);
    for (const int face : piece) shell.addFace(solid, face);
    if (shell.faces().empty()) continue;
    const auto closed = exporter.file().create("IfcClosedShell", {shell.faces()});
    add(exporter.file().create("IfcFacetedBrep", {closed}), body.anyFaceted);
  }
}

// A face-based surface model does not claim to enclose a volume, so the mesh need not be closed.
void addMesh(ExporterIFC& exporter, BodyItems& body, const geo::Mesh& mesh, ElementId materialId) {
  addSurface(exporter, body, addFaces(exporter, mesh), materialId);
}

bool addShape(ExporterIFC& exporter, BodyItems& body, const geo::Rep& rep, const Trf& placed) {
  // The body may hold items from earlier calls, so the answer compares counts instead of asking
  // whether it is empty.
  const int before = body.items.size();
  const auto add = [&](const geo::Node& node, const Trf& at) {
    if (!(node.sides & geo::kInSpace)) return;
    // The material is noted before the shape is looked at, so it is listed even if the node yields
    // no item.
    if (node.material != ElementId()) body.materials.insert(node.material);
    if (const auto* solid = std::get_if<geo::SolidPtr>(&node.shape)) {
      if ((*solid)->faces() > 0)
        addSolid(exporter, body, at.isNear({}) ? **solid : *(*solid)->transformed(at), node.material);
    } else if (const auto* mesh = std::get_if<std::shared_ptr<const geo::Mesh>>(&node.shape))
      addMesh(exporter, body, geo::transformed(**mesh, at), node.material);
  };
  eachPiece(rep, kWritten, add, placed);
  return body.items.size() > before;
}

IFCAnyHandle addRepresentation(ExporterIFC& exporter, const char* identifier, const std::string& type,
                               const IFCHandles& items) {
  return exporter.file().create("IfcShapeRepresentation",
                                {exporter.get3DContext(), std::string(identifier), type, items});
}
IFCAnyHandle addProductShape(ExporterIFC& exporter, const IFCHandles& representations) {
  return exporter.file().create("IfcProductDefinitionShape", {kUnset, kUnset, representations});
}

}  // namespace Vantrel::Engine
