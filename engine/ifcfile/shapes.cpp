// The shapes in an IFC file. What is cut out of a body is left out here: see sections.cpp.
#include <algorithm>
#include <cmath>
#include "engine/ifcexchange/store/placements.h"
#include "engine/ifcfile/faces.h"
#include "engine/ifcfile/IFCSource.h"
#include "foundation/digits.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Trf, geo::Vec;

// Turns the items of an IFC file into bodies, curves, places and looks, with points brought to
// feet. beginShape grants a number of steps and spend takes from it, so that a shape that asks for
// too much ends in an exception. addItem goes down from item to item and gathers faces, points and
// sweeps in one IFCBody, multiplying places on the way; curvesOf goes down in the same manner and
// gives lines and arcs. Where need or needAll meets a reference that leads nowhere, the shape is
// refused rather than read in part.
constexpr double kFullTurn = 2 * geo::kPi;

// Settles what the last shape used before it grants steps to the next, so it has to run before the
// first spend of a shape. There are two stores, for small and for large shapes, and least is
// granted even when both are empty.
void IFCSource::beginShape(std::int64_t least) {
  constexpr std::int64_t kSmall = 5000;
  const std::int64_t used = forThis_ - left_;
  // A large shape draws on the small store once the large one is empty, and a small shape the
  // other way round.
  const bool wasLarge = used > kSmall ? forLarge_ > 0 : forSmall_ == 0;
  std::int64_t& whence = wasLarge ? forLarge_ : forSmall_;
  whence = std::max<std::int64_t>(0, whence - used);
  // With nothing left for small shapes, 40000 for large ones and least 0, a shape gets 10000. If
  // it uses 6000 of them, 34000 remain and the next gets 8500.
  forThis_ = left_ = std::max({least, std::min(kSmall, forSmall_), forLarge_ / 4});
}
// Using exactly the last step is still allowed. What goes beyond stays in left_ as a negative
// number, so that beginShape charges for it too.
void IFCSource::spend(std::int64_t steps) {
  if ((left_ -= steps) < 0) throw InvalidOperationException("Its shape is too much to read.");
}

// A damaged file may have lost a part of something: nobody knows any more how large that is, or where it stands.
static void refuseLoss() { throw InvalidOperationException("The file has lost a part of its shape."); }
// An attribute that is left out gives an empty handle, which the caller must expect. Only a text
// that starts as a reference, such as "#12", and yet leads to no instance is a loss.
IFCAnyHandle IFCSource::need(const IFCAnyHandle& instance, std::string_view attribute) const {
  const IFCAnyHandle found = file.getHandle(instance, attribute);
  if (!found.hasValue() && file.read(instance, attribute)[0] == '#') refuseLoss();
  return found;
}
// Compares the references in the text with the instances found: "(#4,#5,#6)" with two found is
// refused. An empty list passes.
IFCHandles IFCSource::needAll(const IFCAnyHandle& instance, std::string_view attribute) const {
  const IFCHandles found = file.getHandles(instance, attribute);
  if (std::ranges::count(file.read(instance, attribute), '#') != found.size()) refuseLoss();
  return found;
}

Vec IFCSource::pointOf(const IFCAnyHandle& point) {
  if (!file.isA(point, "IfcCartesianPoint")) refuseLoss();
  std::vector<double> p = file.getNumbers(point, "Coordinates");
  // A point in a plane has two numbers and gets 0 as its third; resize also guards the three reads
  // below.
  p.resize(3);
  return Vec{p[0], p[1], p[2]} * toFeet_;
}
// Gives a direction of length 1 without a unit of measure, so callers multiply it by a length that
// is already in feet.
Vec IFCSource::wayOf(const IFCAnyHandle& direction) {
  if (!file.isA(direction, "IfcDirection")) refuseLoss();
  std::vector<double> d = file.getNumbers(direction, "DirectionRatios");
  d.resize(3);
  return unit(Vec{d[0], d[1], d[2]});
}
Trf IFCSource::placeOf(const IFCAnyHandle& axes) const {
  if (axes.hasValue()) {
    // These calls are made only for their exception: trfOfAxes reads the axes itself. Axis is
    // asked for in space only, as a placement in a plane has no such attribute.
    need(axes, "Location");
    need(axes, "RefDirection");
    if (file.isA(axes, "IfcAxis2Placement3D")) need(axes, "Axis");
  }
  return trfOfAxes(axes, toFeet_);
}
IFCSource::Placement IFCSource::placementAt(const IFCAnyHandle& local) const {
  return {placeOf(need(local, "RelativePlacement")), need(local, "PlacementRelTo")};
}
// Climbs from the product's own placement to what it stands in, and so on up, then goes over to
// the axes of the model.
Trf IFCSource::getPlace(const IFCAnyHandle& product) const {
  Trf total;
  IFCAnyHandle at = need(product, "ObjectPlacement");
  for (int steps = 0; steps < kDeepest && file.isA(at, "IfcLocalPlacement"); ++steps) {
    // The product's own placement is read afresh; those above it, which many products can share,
    // are kept in wholePlacements_.
    const auto known = steps > 0 ? wholePlacements_.find(at) : wholePlacements_.end();
    const Placement placement = known != wholePlacements_.end() ? known->second : placementAt(at);
    if (steps > 0 && known == wholePlacements_.end()) wholePlacements_.emplace(at, placement);
    // The outer placement goes on the left, since it acts after the inner one. Swapped, a turned
    // storey would not carry its walls around with it.
    total = placement.own * total;
    at = placement.whole;
  }
  // The chain is longer than the loop may climb: the partial total is thrown away and the whole is
  // worked out anew from the product.
  if (file.isA(at, "IfcLocalPlacement")) total = totalTrfOf(file.getHandle(product, "ObjectPlacement"), toFeet_);
  // Read from the right: first the origin is taken off, then the turn about the vertical is
  // undone. The other order would turn the model about the wrong point.
  return Trf::turn({}, {0, 0, 1}, -turn_) * Trf::move(-origin_) * total;
}

// --- curves

// "(IFCPARAMETERVALUE(90.))"
static std::optional<double> parameterIn(std::string_view trim) {
  // Gives nothing when the trim holds no parameter, which tells callers to look for a point
  // instead.
  constexpr std::string_view name = "IFCPARAMETERVALUE(";
  const std::size_t at = trim.find(name);
  if (at == std::string_view::npos) return {};
  return numberIn(trim.substr(at + name.size()));
}

// Where a circle is cut off, by an angle or by a point. A file may say any number of turns.
double IFCSource::angleOf(const IFCAnyHandle& curve, std::string_view trim, const Trf& circle) {
  // A parameter goes before a point if both are there. The remainder lies within half a turn
  // either way: 450 degrees become 90, and 270 become -90.
  if (const auto angle = parameterIn(file.read(curve, trim))) return std::remainder(*angle * toRadians_, kFullTurn);
  const IFCHandles points = file.getHandles(curve, trim);
  // Without a point the circle is cut at its own x axis, which is angle 0.
  const Vec p = points.empty() ? circle.origin + circle.x : pointOf(points[0]);
  // The point need not lie exactly on the circle, as only its direction from the centre counts.
  // The result has the same range as the remainder above.
  return std::atan2(dot(p - circle.origin, circle.y), dot(p - circle.origin, circle.x));
}

// Gives an arc if the basis is a circle, otherwise a straight line from one trim to the other.
Curve IFCSource::trimmed(const IFCAnyHandle& curve) {
  const IFCAnyHandle basis = file.getHandle(curve, "BasisCurve");
  if (!file.isA(basis, "IfcCircle")) {
    // A point in the trim is taken as it stands. Only without one does the basis matter, and then
    // it must be a line.
    const auto end = [&](std::string_view trim) {
      const IFCHandles points = file.getHandles(curve, trim);
      if (!points.empty()) return pointOf(points[0]);
      if (basis.hasValue() && !file.isA(basis, "IfcLine"))
        throw InvalidOperationException("It follows a curve that nothing here can have.");
      const IFCAnyHandle way = basis.hasValue() ? file.getHandle(basis, "Dir") : basis;
      if (!way.hasValue()) refuseLoss();
      // The parameter counts lengths of the line's vector: 2 on a vector of magnitude 3 lies 6
      // from its point.
      const double far = parameterIn(file.read(curve, trim)).value_or(0);
      return pointOf(file.getHandle(basis, "Pnt")) +
             wayOf(file.getHandle(way, "Orientation")) * (far * lengthOf(way, "Magnitude").value_or(0));
    };
    return Curve::line(end("Trim1"), end("Trim2"));
  }
  const Trf place = placeOf(need(basis, "Position"));
  const bool isForward = file.read(curve, "SenseAgreement") != ".F.";
  // An arc is built with growing angles. Against the sense of the circle the trims change places,
  // and the finished arc is reversed: from 90 down to 0 degrees it is built as 0 to 90 and turned
  // round.
  const double from = angleOf(curve, isForward ? "Trim1" : "Trim2", place);
  // Raised by whole turns until it lies beyond the start: 90 to -90 degrees becomes 90 to 270.
  // Equal ends therefore give a full circle, not an empty arc.
  double to = angleOf(curve, isForward ? "Trim2" : "Trim1", place);
  while (to <= from + geo::kEqual) to += kFullTurn;
  const Curve arc = Curve::arc({place.origin, place.x, place.y}, lengthOf(basis, "Radius").value_or(0), from, to);
  return isForward ? arc : arc.reversed();
}

// Gives the pieces in the order in which they are run through. A kind that is not handled gives no
// pieces, and so does nesting deeper than kDeepest.
std::vector<Curve> IFCSource::curvesOf(const IFCAnyHandle& curve, int depth) {
  std::vector<Curve> all;
  if (!curve.hasValue() || depth > kDeepest) return all;
  spend(1);
  if (file.isA(curve, "IfcPolyline")) {
    const IFCHandles points = needAll(curve, "Points");
    // Paid before the points are read, so that a huge polyline is stopped early.
    spend(points.size());
    // A piece that is too short is left out, and the next one starts where the last kept one
    // ended, so no gap opens between them.
    for (int i = 1; i < points.size(); ++i)
      if (const Vec a = pointOf(points[i - 1]), b = pointOf(points[i]); distance(a, b) > geo::kShortCurve)
        all.push_back(Curve::line(all.empty() ? a : all.back().to(), b));
  } else if (file.isA(curve, "IfcCompositeCurve")) {
    for (const IFCAnyHandle& segment : needAll(curve, "Segments")) {
      std::vector<Curve> part = curvesOf(need(segment, "ParentCurve"), depth + 1);
      // To run a segment backwards, both the order of its pieces and each piece must be turned
      // round; with one of the two the ends would no longer meet.
      if (file.read(segment, "SameSense") == ".F.") {
        std::ranges::reverse(part);
        for (Curve& c : part) c = c.reversed();
      }
      all.insert(all.end(), part.begin(), part.end());
    }
  } else if (file.isA(curve, "IfcGeometricSet")) {
    for (const IFCAnyHandle& element : file.getHandles(curve, "Elements"))
      for (const Curve& c : curvesOf(element, depth + 1)) all.push_back(c);
  } else if (file.isA(curve, "IfcTrimmedCurve")) {
    all.push_back(trimmed(curve));
  } else if (file.isA(curve, "IfcLine")) {  // as long as its vector
    const IFCAnyHandle way = need(curve, "Dir");
    const Vec from = pointOf(need(curve, "Pnt"));
    const double far = lengthOf(way, "Magnitude").value_or(0);
    if (far > geo::kShortCurve) all.push_back(Curve::line(from, from + wayOf(need(way, "Orientation")) * far));
  } else if (file.isA(curve, "IfcCircle")) {
    const Trf place = placeOf(need(curve, "Position"));
    // A full circle comes as two halves, so that the ends of each arc lie apart.
    for (const double start : {0.0, geo::kPi})
      all.push_back(
          Curve::arc({place.origin, place.x, place.y}, lengthOf(curve, "Radius").value_or(0), start, start + geo::kPi));
  }
  return all;
}

// --- bodies

// Its axes are directions that need not be square to each other, and may be left out. The third is x cross y, unless it
// mirrors.
Trf IFCSource::operatorOf(const IFCAnyHandle& mapping) {
  // The fallback is worked out from the axes found so far, which is why z, x and y are settled in
  // this order.
  const auto axis = [&](const char* attribute, Vec otherwise) {
    const IFCAnyHandle way = need(mapping, attribute);
    return way.hasValue() ? wayOf(way) : otherwise;
  };
  const bool isInSpace = file.isA(mapping, "IfcCartesianTransformationOperator3D");
  Trf to;
  if (isInSpace) to.z = axis("Axis3", to.z);
  to.x = axis("Axis1", to.x);
  // Both have length 1, so the cross product is the sine of the angle between them. If x runs
  // along z, nothing would be left of it below, and some direction square to z is taken.
  if (length(cross(to.z, to.x)) < geo::kParallel) to.x = geo::Frame::onNormal({}, to.z).x;
  // Takes away the part of x that runs along z: with z upright, (0.6, 0, 0.8) becomes (0.6, 0, 0)
  // and then (1, 0, 0).
  to.x = unit(to.x - to.z * dot(to.x, to.z));
  to.y = cross(to.z, to.x);
  // Only the side to which the second axis points is used. If it points against z cross x, the
  // operator mirrors.
  if (dot(axis("Axis2", to.y), to.y) < 0) to.y = -to.y;
  to.origin = pointOf(need(mapping, "LocalOrigin"));
  // The scale stretches the axes but not the origin, which is already a point in the target.
  // Without a scale above 0 the size stays as it is.
  if (const std::vector<double> scale = file.getNumbers(mapping, "Scale"); !scale.empty() && scale[0] > 0)
    to = {to.x * scale[0], to.y * scale[0], to.z * scale[0], to.origin};
  return to;
}

// Finds the shared items and the transformation that brings them to the place of this use; callers
// put their own place to the left of it.
IFCSource::Mapped IFCSource::mappedBy(const IFCAnyHandle& item) {
  const IFCAnyHandle source = need(item, "MappingSource"), target = need(item, "MappingTarget");
  if (!source.hasValue() || !target.hasValue()) refuseLoss();
  const auto back = placeOf(need(source, "MappingOrigin")).inverse();
  const IFCAnyHandle shape = need(source, "MappedRepresentation");
  if (!shape.hasValue()) refuseLoss();
  // The inverse is applied first: it takes the shape out of the axes of its mapping origin, then
  // the operator sets it down. An origin without an inverse counts as no move.
  return {file.getHandles(shape, "Items"), operatorOf(target) * back.value_or(Trf())};
}

// Outlines, and the way that they take, are told in the axes of their place.
void IFCSource::addDrawnOut(IFCBody& body, const IFCAnyHandle& item, const Trf& place,
                            std::vector<std::vector<Curve>> loops, Vec way) {
  const Vec sweep = place.vector(way);
  // Only a body with a level outline that goes straight up or down has a foot.
  const bool isUpright = length(cross(sweep, {0, 0, 1})) <= geo::kNear && length(cross(place.z, {0, 0, 1})) < 1e-6;
  IFCFace outline;
  IFCSweep drawn{{}, sweep, item};
  // The first empty loop ends the reading, and the loops after it are left out too. If it is the
  // very first, nothing has been added to the body yet.
  for (std::vector<Curve>& loop : loops) {
    if (loop.empty()) break;  // its outline can be missing, or be of a kind that nobody knows
    std::vector<Vec>& corners = outline.emplace_back();
    for (Curve& c : loop) {
      c = c.transformed(place);
      const std::vector<Vec> points = c.tessellate();
      // Both ends of the sweep count as points of the body.
      for (const Vec p : points) body.points.push_back(p), body.points.push_back(p + sweep);
      // The last point of a curve is the first of the next one, so it is left out: four sides give
      // four corners, not eight.
      corners.insert(corners.end(), points.begin(), points.end() - 1);
    }
    // The foot takes a copy, so this must come before the loop is moved away.
    if (isUpright) body.foot.push_back(loop);
    drawn.loops.push_back(std::move(loop));
  }
  if (drawn.loops.empty()) return void(body.isKnown = false);
  const std::size_t first = body.faces.size();
  addSweep(body.faces, std::move(outline), sweep);
  // Divided by the length of z, the cross product is how far the sweep drifts sideways from the
  // normal of the outline. Without drift it is kept as a sweep; a slanted one is kept as a shell,
  // by its range of faces.
  if (length(cross(sweep, place.z)) <= geo::kNear * length(place.z)) body.sweeps.push_back(std::move(drawn));
  else body.shells.push_back({first, body.faces.size(), item});
}

// Adds to what the body already holds. A kind that cannot be read clears isKnown, while an empty
// item or one nested deeper than kDeepest adds nothing.
void IFCSource::addItem(IFCBody& body, const IFCAnyHandle& item, const Trf& at, int depth) {
  if (!item.hasValue() || depth > kDeepest) return;
  spend(1);
  const auto addAll = [&](std::string_view attribute) {
    for (const IFCAnyHandle& part : file.getHandles(item, attribute)) addItem(body, part, at, depth + 1);
  };
  const auto addShells = [&](std::string_view attribute) {
    // The faces added from here on belong to this item; the range is closed when the shell is
    // noted at the end.
    const std::size_t first = body.faces.size();
    addItem(body, file.getHandle(item, attribute), at, depth + 1);
    addAll(attribute);
    if (file.isA(item, "IfcFacetedBrepWithVoids")) addAll("Voids");
    // A surface model may hold more than its outer skin. Its faces are replaced by those that
    // outsideOf finds, and stay as they are if it finds none.
    if (!file.isA(item, "IfcManifoldSolidBrep"))
      if (std::vector<IFCFace> outside = outsideOf(std::span(body.faces).subspan(first)); !outside.empty()) {
        // The faces found are in a vector of their own, so the old ones can go now. Those of
        // earlier items lie before first and are kept.
        body.faces.resize(first);
        std::ranges::move(outside, std::back_inserter(body.faces));
      }
    body.shells.push_back({first, body.faces.size(), item});
  };
  if (file.isA(item, "IfcExtrudedAreaSolid")) {
    const Trf place = at * placeOf(need(item, "Position"));
    // The direction is told in the axes of Position, not of the product; addDrawnOut turns it with
    // the place.
    const Vec sweep = wayOf(file.getHandle(item, "ExtrudedDirection")) * lengthOf(item, "Depth").value_or(0);
    return addDrawnOut(body, item, place, loopsOf(need(item, "SweptArea")), sweep);
  }
  if (file.isA(item, "IfcMappedItem")) {
    const Mapped shared = mappedBy(item);
    for (const IFCAnyHandle& part : shared.items) addItem(body, part, at * shared.to, depth + 1);
    return;
  }
  if (file.isA(item, "IfcBooleanResult")) {
    // Unless the body is wanted as cut, only the first operand is read, and isCombined records
    // that there was more to it.
    if (body.isCut) return addCombined(body, item, at, depth);
    body.isCombined = true;
    addItem(body, file.getHandle(item, "FirstOperand"), at, depth + 1);
  } else if (file.isA(item, "IfcManifoldSolidBrep")) addShells("Outer");
  else if (file.isA(item, "IfcFaceBasedSurfaceModel")) addShells("FbsmFaces");
  else if (file.isA(item, "IfcShellBasedSurfaceModel")) addShells("SbsmBoundary");
  else if (file.isA(item, "IfcConnectedFaceSet")) addAll("CfsFaces");
  else if (file.isA(item, "IfcFace")) {
    IFCFace face;
    for (const IFCAnyHandle& bound : file.getHandles(item, "Bounds")) {
      const IFCAnyHandle around = file.getHandle(bound, "Bound");
      if (!file.isA(around, "IfcPolyLoop")) continue;
      std::vector<Vec> loop;
      for (const IFCAnyHandle& p : needAll(around, "Polygon")) loop.push_back(at.point(pointOf(p)));
      // The extra step makes even an empty loop cost something.
      spend(std::int64_t(loop.size()) + 1);
      if (loop.size() < 3) continue;
      body.points.insert(body.points.end(), loop.begin(), loop.end());
      // Mirroring turns the order of the corners round, and so does an orientation of .F.; when
      // both apply they cancel out and the loop stays.
      if ((file.read(bound, "Orientation") == ".F.") != at.mirrors()) std::ranges::reverse(loop);
      // The outer bound is put in front of its holes, wherever the file names it.
      face.insert(file.isA(bound, "IfcFaceOuterBound") ? face.begin() : face.end(), std::move(loop));
    }
    if (!face.empty()) body.faces.push_back(std::move(face));
  } else if (file.isA(item, "IfcRevolvedAreaSolid")) addTurned(body, item, at);
  else if (file.isA(item, "IfcSweptDiskSolid")) addTube(body, item, at);
  else if (file.isA(item, "IfcCsgSolid")) addItem(body, file.getHandle(item, "TreeRootExpression"), at, depth + 1);
  else if (!addPrimitive(body, item, at)) body.isKnown = false;
}

// Unlike mappedBy, this does not refuse a lost reference but gives an empty list, as it only
// serves to look at what is there.
IFCHandles IFCSource::sharedItems(const IFCAnyHandle& mapped) const {
  const IFCAnyHandle source = file.getHandle(mapped, "MappingSource"),
                     shown = source.hasValue() ? file.getHandle(source, "MappedRepresentation") : IFCAnyHandle();
  return shown.hasValue() ? file.getHandles(shown, "Items") : IFCHandles();
}

// Some programs call bodies otherwise, or not at all. Some show no more than the box around them.
bool IFCSource::canBeBody(IFCHandles items, bool isExact) const {
  // A mapped item is judged by the first thing it shows, through several mappings if need be. The
  // limit ends a chain that leads back to itself.
  for (int depth = 0; isExact && depth < kDeepest && !items.empty() && file.isA(items[0], "IfcMappedItem"); ++depth)
    items = sharedItems(items[0]);
  const auto isOneOf = [&](std::initializer_list<const char*> entities) {
    return !items.empty() && std::ranges::any_of(entities, [&](const char* e) { return file.isA(items[0], e); });
  };
  // A box is accepted only in the second round, when no representation held a real body.
  if (!isExact) return isOneOf({"IfcBoundingBox"});
  return isOneOf({"IfcSolidModel", "IfcBooleanResult", "IfcCsgPrimitive3D", "IfcFaceBasedSurfaceModel",
                  "IfcShellBasedSurfaceModel"});
}

IFCAnyHandle IFCSource::representationOf(const IFCAnyHandle& product, std::string_view wanted) const {
  const IFCAnyHandle shape = file.getHandle(product, "Representation");
  if (!shape.hasValue()) return {};
  const IFCHandles all = file.getHandles(shape, "Representations");
  // The identifier that was asked for wins. Guessing by content starts only after all of them have
  // been compared, and only for the body of an element.
  for (const IFCAnyHandle& r : all)
    if (textOf(r, "RepresentationIdentifier") == wanted) return r;
  if (wanted == "Body" && file.isA(product, "IfcElement"))
    for (const bool isExact : {true, false})
      for (const IFCAnyHandle& r : all)
        if (canBeBody(file.getHandles(r, "Items"), isExact)) return r;
  return {};
}
IFCHandles IFCSource::itemsOf(const IFCAnyHandle& product, std::string_view wanted) const {
  const IFCAnyHandle found = representationOf(product, wanted);
  return found.hasValue() ? file.getHandles(found, "Items") : IFCHandles();
}

std::vector<Curve> IFCSource::getAxis(const IFCAnyHandle& product, std::string_view representation) {
  // curvesOf spends steps, so an axis needs its own grant; otherwise it would use up what the last
  // shape left.
  beginShape();
  std::vector<Curve> all;
  for (const IFCAnyHandle& item : itemsOf(product, representation))
    for (const Curve& c : curvesOf(item)) all.push_back(c.transformed(getPlace(product)));
  return all;
}
std::string IFCSource::getLayer(const IFCAnyHandle& product) const {
  const IFCAnyHandle whole = file.getHandle(product, "Representation");
  // The first representation that is on a layer decides.
  for (const IFCAnyHandle& shape : whole.hasValue() ? file.getHandles(whole, "Representations") : IFCHandles())
    if (const IFCAnyHandle layer = layers_.last(file, shape); layer.hasValue()) return textOf(layer, "Name");
  return "";
}

std::optional<IFCLook> IFCSource::getLookOf(const IFCAnyHandle& product) {
  IFCHandles items = itemsOf(product, "Body");
  // A style on the mapped item itself goes before the styles of what it shows.
  if (!items.empty() && file.isA(items[0], "IfcMappedItem") && !styles_.last(file, items[0]).hasValue())
    items = sharedItems(items[0]);
  return items.empty() ? std::nullopt : getLook(items[0]);
}
// Gives a look only if it hangs on the mapped item, and so belongs to this one use and not to the
// shared shape.
std::optional<IFCLook> IFCSource::getOwnLook(const IFCAnyHandle& product) {
  const IFCAnyHandle shape = shapeOf(product);
  return file.isA(shape, "IfcMappedItem") ? getLook(shape) : std::nullopt;
}
// Goes from the style through its assignments to the surface styles, and takes the first shading
// it meets.
std::optional<IFCLook> IFCSource::getLook(const IFCAnyHandle& item) {
  const IFCAnyHandle style = styles_.last(file, item);
  if (!style.hasValue()) return {};
  for (const IFCAnyHandle& assignment : file.getHandles(style, "Styles"))
    for (const IFCAnyHandle& surface : file.getHandles(assignment, "Styles"))
      if (file.isA(surface, "IfcSurfaceStyle"))
        for (const IFCAnyHandle& look : file.getHandles(surface, "Styles"))
          if (file.isA(look, "IfcSurfaceStyleShading")) {
            const IFCAnyHandle color = file.getHandle(look, "SurfaceColour");
            std::uint32_t word = 0;
            // Red comes last and so ends in the lowest byte: red 1, green 0.5 and blue 0 give
            // 0x0080FF. A share that is missing counts as 0.
            for (const char* const part : {"Blue", "Green", "Red"}) {
              const std::vector<double> share = file.getNumbers(color, part);
              word = word << 8 | std::uint32_t(std::lround(255 * std::clamp(share.empty() ? 0 : share[0], 0.0, 1.0)));
            }
            return IFCLook{textOf(surface, "Name"), word};
          }
  return {};
}

}  // namespace Vantrel::Engine
