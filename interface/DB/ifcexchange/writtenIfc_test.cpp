/*
 * Reads an IFC file back through the IFC toolkit and boils it down to plain values that tests can
 * check or compare with those of another file. Reading goes over the instances twice, first for
 * the unit of length and then to count them and to describe each product. A description measures
 * volume and box from the body's geometry in the file's own units and turns them into metres only
 * at the end. The factor for that is shared by the whole file, so it must be set before the first
 * product is described. Comparing works on the finished values alone and needs no toolkit.
 */
#include "interface/DB/ifcexchange/writtenIfc.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include "ifc/file.h"  // tests may: see cmake/layers.cmake

namespace Vantrel::Tarsil {

namespace {

struct Point {
  double x = 0, y = 0, z = 0;
};
Point cross(Point a, Point b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
double dot(Point a, Point b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// A point of a profile has two coordinates and gets z = 0, so flat and spatial points go through
// the same arithmetic.
Point pointOf(const IfcCartesianPoint_Hnd& p) {
  const auto c = p.GetCoordinates();
  return {c.GetAt(0).GetValue(), c.GetAt(1).GetValue(), c.GetCount() > 2 ? c.GetAt(2).GetValue() : 0};
}

// A place and three directions, each given in the coordinates of whatever is outside. The default
// changes nothing. Directions must go through vector, which only turns; point turns and then
// moves.
struct Axes {
  Point origin, x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
  Point vector(Point v) const {
    return {x.x * v.x + y.x * v.y + z.x * v.z, x.y * v.x + y.y * v.y + z.y * v.z, x.z * v.x + y.z * v.y + z.z * v.z};
  }
  Point point(Point p) const {
    const Point v = vector(p);
    return {origin.x + v.x, origin.y + v.y, origin.z + v.z};
  }
};
// What is inside is placed first, then what is outside, so the order matters. With an outer origin
// of (10, 0, 0) and an inner one of (0, 5, 0), both unturned, the result lies at (10, 5, 0).
Axes operator*(const Axes& outer, const Axes& inner) {
  return {outer.point(inner.origin), outer.vector(inner.x), outer.vector(inner.y), outer.vector(inner.z)};
}
// An omitted direction gives the caller's default. One that is there must have three ratios and is
// used at the length it has, as nothing here brings it to 1.
Point directionOf(const IfcDirection_Hnd& d, Point otherwise) {
  if (!d.HasValue()) return otherwise;
  const auto r = d.GetDirectionRatios();
  return {r.GetAt(0).GetValue(), r.GetAt(1).GetValue(), r.GetAt(2).GetValue()};
}
Axes axesOf(const IfcAxis2Placement3D_Hnd& placement) {
  Axes axes;
  axes.origin = pointOf(placement.GetLocation());
  axes.z = directionOf(placement.GetAxis(), {0, 0, 1});
  axes.x = directionOf(placement.GetRefDirection(), {1, 0, 0});
  // Only z and x are in the file; y follows from them by the right-hand rule. The defaults give
  // (0, 0, 1) × (1, 0, 0) = (0, 1, 0). The two must be square to each other and of length 1, or
  // the axes stretch what they place.
  axes.y = cross(axes.z, axes.x);
  return axes;
}
// Climbs from a placement to the one it is relative to, with the outermost on the left of the
// product. The climb ends at a placement that is not there, which stands for the model itself.
Axes axesOf(const IfcObjectPlacement_Hnd& placement) {
  if (!placement.HasValue()) return {};
  const IfcLocalPlacement_Hnd local(placement);
  return axesOf(local.GetPlacementRelTo()) * axesOf(local.GetRelativePlacement().AsIfcAxis2Placement3D());
}
Axes axesOf(const IfcAxis2Placement& placement) {
  if (placement.IsIfcAxis2Placement3D()) return axesOf(placement.AsIfcAxis2Placement3D());
  // A flat placement gives its origin alone; the directions stay those of the profile, so angles
  // on a circle count from the profile's x axis.
  Axes axes;
  axes.origin = pointOf(placement.AsIfcAxis2Placement2D().GetLocation());
  return axes;
}

// A composite curve gives the points of its segments one after another, so a joint may be there
// twice. That does no harm to areas and volumes, as the cross product of a point with itself is
// zero.
std::vector<Point> pointsOn(const IfcCurve_Hnd& curve) {  // arcs as many chords
  std::vector<Point> points;
  if (curve.IsKindOf(IfcPolyline_Hnd::entity))
    for (const IfcCartesianPoint_Hnd p : IfcPolyline_Hnd(curve).GetPoints()) points.push_back(pointOf(p));
  else if (curve.IsKindOf(IfcCompositeCurve_Hnd::entity))
    for (const IfcCompositeCurveSegment_Hnd s : IfcCompositeCurve_Hnd(curve).GetSegments())
      for (const Point p : pointsOn(s.GetParentCurve())) points.push_back(p);
  else if (curve.IsKindOf(IfcTrimmedCurve_Hnd::entity)) {
    const IfcTrimmedCurve_Hnd arc(curve);
    const IfcCircle_Hnd circle(arc.GetBasisCurve());
    const Axes axes = axesOf(circle.GetPosition());
    // Both trims must have their parameter as the first entry. It is used as an angle in radians.
    const double from = arc.GetTrim1().GetAt(0).GetIfcParameterValue().GetValue(),
                 radius = circle.GetRadius().GetValue();
    double turn = arc.GetTrim2().GetAt(0).GetIfcParameterValue().GetValue() - from;
    const bool isLeft = arc.GetSenseAgreement().GetValue() == IfcTrue;
    // The difference of the angles may point the wrong way round, so a whole turn is added or
    // taken off. To the left from 3π/2 to π/2 the difference is -π, which becomes π; to the right
    // from π/2 to 3π/2 it is π, which becomes -π.
    if (isLeft && turn < 0) turn += 2 * M_PI;
    if (!isLeft && turn > 0) turn -= 2 * M_PI;
    // A thousand chords need 1001 points: both ends belong to the arc, so that it meets its
    // neighbours.
    for (int i = 0; i <= 1000; ++i)
      points.push_back(
          axes.point({radius * std::cos(from + turn * i / 1000), radius * std::sin(from + turn * i / 1000), 0}));
  }
  // A curve of another kind gives no points, and so no area and no part of a box.
  return points;
}
double areaWithin(const IfcCurve_Hnd& curve) {
  const std::vector<Point> p = pointsOn(curve);
  double twice = 0;
  // Sums the cross products along the outline; the remainder leads from the last point back to the
  // first. A square with sides of 2 from the origin gives 0 + 4 + 4 + 0 = 8, halved to 4. Which
  // way the outline runs only changes the sign, which is dropped.
  for (std::size_t i = 0; i < p.size(); ++i) twice += cross(p[i], p[(i + 1) % p.size()]).z;
  return std::abs(twice) / 2;
}
// Of what is turned once around the y axis of its profile.
double volumeAround(const IfcCurve_Hnd& curve) {
  const std::vector<Point> p = pointsOn(curve);
  double sum = 0;
  for (std::size_t i = 0; i < p.size(); ++i) {
    const Point a = p[i], b = p[(i + 1) % p.size()];
    // Each edge makes a triangle with the origin, with an area of half the cross product and its
    // centre at a third of a.x + b.x. Turned once, it sweeps area × 2π × that distance, hence the
    // π / 3 below. A rectangle 1 wide and 2 high at the axis sums to 4 + 2 = 6, so 2π, as a
    // cylinder should. The profile must lie on one side of the axis, or its parts cancel out.
    sum += cross(a, b).z * (a.x + b.x);
  }
  return std::abs(sum) * M_PI / 3;
}

// --- where things are

Axes axesOf(const IfcCartesianTransformationOperator_Hnd& target) {
  const IfcCartesianTransformationOperator3D_Hnd to(target);
  return {pointOf(to.GetLocalOrigin()), directionOf(to.GetAxis1(), {1, 0, 0}), directionOf(to.GetAxis2(), {0, 1, 0}),
          directionOf(to.GetAxis3(), {0, 0, 1})};
}
// Widens the box by the points of a shape, placed by the axes given. The box starts inside out, so
// the first point sets both its ends, and a shape without points leaves it so. Mapped shapes come
// back here with the axes of their target multiplied in, to any depth. Values are still in the
// file's units.
void growBy(WrittenIfc::Product& box, const IfcRepresentation_Hnd& shape, const Axes& at) {
  const auto add = [&](const Point& local) {
    const Point p = at.point(local);
    const double values[]{p.x, p.y, p.z};
    for (int i = 0; i < 3; ++i)
      box.low[i] = std::min(box.low[i], values[i]), box.high[i] = std::max(box.high[i], values[i]);
  };
  for (const IfcRepresentationItem_Hnd item : shape.GetItems()) {
    if (item.IsKindOf(IfcMappedItem_Hnd::entity))
      growBy(box, IfcMappedItem_Hnd(item).GetMappingSource().GetMappedRepresentation(),
             at * axesOf(IfcMappedItem_Hnd(item).GetMappingTarget()));
    else if (item.IsKindOf(IfcExtrudedAreaSolid_Hnd::entity)) {
      const IfcExtrudedAreaSolid_Hnd solid(item);
      const Axes own = axesOf(solid.GetPosition());
      const Point way = directionOf(solid.GetExtrudedDirection(), {});
      const double depth = solid.GetDepth().GetValue();
      // The outer curve is enough, as holes lie within it. Each of its points counts at the bottom
      // and again at the top, moved by the depth along the direction of extrusion, all in the
      // solid's own axes.
      for (const Point p : pointsOn(IfcArbitraryClosedProfileDef_Hnd(solid.GetSweptArea()).GetOuterCurve())) {
        add(own.point(p));
        add(own.point({p.x + way.x * depth, p.y + way.y * depth, way.z * depth}));
      }
    } else if (item.IsKindOf(IfcRevolvedAreaSolid_Hnd::entity)) {  // about the y axis of its profile, up or down
      const IfcRevolvedAreaSolid_Hnd solid(item);
      const Axes own = axesOf(solid.GetPosition());
      // The y of the axis gives the turn its sign: an axis that points down turns the other way.
      const double angle = solid.GetAngle().GetValue() * directionOf(solid.GetAxis().GetAxis(), {}).y;
      for (const Point p : pointsOn(IfcArbitraryClosedProfileDef_Hnd(solid.GetSweptArea()).GetOuterCurve()))
        for (int i = 0; i <= 100; ++i)
          add(own.point({p.x * std::cos(angle * i / 100), p.y, -p.x * std::sin(angle * i / 100)}));
    } else if (item.IsKindOf(IfcSweptDiskSolid_Hnd::entity))
      for (const Point p : pointsOn(IfcSweptDiskSolid_Hnd(item).GetDirectrix())) add(p);  // the middle alone
    else if (item.IsKindOf(IfcFacetedBrep_Hnd::entity))
      for (const IfcFace_Hnd face : IfcFacetedBrep_Hnd(item).GetOuter().GetCfsFaces())
        for (const IfcFaceBound_Hnd bound : face.GetBounds())
          for (const IfcCartesianPoint_Hnd c : IfcPolyLoop_Hnd(bound.GetBound()).GetPolygon()) add(pointOf(c));
  }
}

// --- how large they are

double volumeOf(const IfcRepresentation_Hnd& shape);
// The volume of a single item in the file's units, or 0 for a kind not handled here. Placements
// are not looked at, since moving and turning leave a volume as it is.
double volumeOf(const IfcRepresentationItem_Hnd& item) {
  if (item.IsKindOf(IfcMappedItem_Hnd::entity))
    return volumeOf(IfcMappedItem_Hnd(item).GetMappingSource().GetMappedRepresentation());
  if (item.IsKindOf(IfcExtrudedAreaSolid_Hnd::entity)) {
    const IfcExtrudedAreaSolid_Hnd solid(item);
    const IfcArbitraryClosedProfileDef_Hnd profile(solid.GetSweptArea());
    double area = areaWithin(profile.GetOuterCurve());
    if (profile.IsKindOf(IfcArbitraryProfileDefWithVoids_Hnd::entity))
      for (const IfcCurve_Hnd hole : IfcArbitraryProfileDefWithVoids_Hnd(profile).GetInnerCurves())
        area -= areaWithin(hole);
    // A slanted extrusion holds as much as an upright one of the same height, so only the z part
    // of the direction counts. An area of 2, a depth of 3 and a z of 0.8 give 4.8.
    return area * solid.GetDepth().GetValue() *
           std::abs(solid.GetExtrudedDirection().GetDirectionRatios().GetAt(2).GetValue());
  }
  double volume = 0;
  if (item.IsKindOf(IfcRevolvedAreaSolid_Hnd::entity)) {
    const IfcRevolvedAreaSolid_Hnd solid(item);
    const IfcArbitraryClosedProfileDef_Hnd profile(solid.GetSweptArea());
    volume = volumeAround(profile.GetOuterCurve());
    if (profile.IsKindOf(IfcArbitraryProfileDefWithVoids_Hnd::entity))
      for (const IfcCurve_Hnd hole : IfcArbitraryProfileDefWithVoids_Hnd(profile).GetInnerCurves())
        volume -= volumeAround(hole);
    // What was measured is a full turn; this leaves the part that is really swept, a quarter for
    // an angle of π/2.
    volume *= solid.GetAngle().GetValue() / (2 * M_PI);
  }
  if (item.IsKindOf(IfcSweptDiskSolid_Hnd::entity)) {
    const IfcSweptDiskSolid_Hnd tube(item);
    const std::vector<Point> p = pointsOn(tube.GetDirectrix());
    // A tube is the length of its middle line times its round section. The count starts at 1 as
    // each point is joined to the one before, so fewer than two points give 0.
    for (std::size_t i = 1; i < p.size(); ++i) {
      const Point way{p[i].x - p[i - 1].x, p[i].y - p[i - 1].y, p[i].z - p[i - 1].z};
      volume += std::sqrt(dot(way, way)) * M_PI * std::pow(tube.GetRadius().GetValue(), 2);
    }
  }
  if (item.IsKindOf(IfcFacetedBrep_Hnd::entity))
    for (const IfcFace_Hnd face : IfcFacetedBrep_Hnd(item).GetOuter().GetCfsFaces())
      for (const IfcFaceBound_Hnd bound : face.GetBounds()) {
        std::vector<Point> p;
        for (const IfcCartesianPoint_Hnd c : IfcPolyLoop_Hnd(bound.GetBound()).GetPolygon()) p.push_back(pointOf(c));
        // Cuts a face into triangles from its first point and adds the signed volume of the
        // tetrahedron each makes with the origin. Over a closed body, what lies outside cancels
        // out. The corners must run so that the faces look outwards; a hole's bound that runs the
        // other way takes its share off.
        for (std::size_t i = 2; i < p.size(); ++i) volume += dot(p[0], cross(p[i - 1], p[i])) / 6;
      }
  return volume;
}
double volumeOf(const IfcRepresentation_Hnd& shape) {
  double volume = 0;
  for (const IfcRepresentationItem_Hnd item : shape.GetItems()) volume += volumeOf(item);
  return volume;
}
// Adds up the representations named "Body" and passes over the others, which would count the same
// product again or add what is no solid.
double volumeOf(const IfcProduct_Hnd& product) {
  double volume = 0;
  for (const IfcRepresentation_Hnd shape : product.GetRepresentation().GetRepresentations())
    if (std::string(shape.GetRepresentationIdentifier().GetText()) == "Body") volume += volumeOf(shape);
  return volume;
}

// Set by read before it describes products, then used for lengths as it is, for areas squared and
// for volumes cubed. It outlives a read and is shared by them all, so two reads must not run at
// the same time.
double metres = 1;  // of a unit of length of the file that is being read
// A plain material gives its name. Layers give their thicknesses in metres instead, in order, as
// in "0.100 0.200", so files in feet and in metres can be compared.
std::string materialOf(const IfcMaterialSelect& material) {
  if (material.IsIfcMaterial()) return material.AsIfcMaterial().GetName().GetText();
  std::string all;
  const IfcMaterialLayerSet_Hnd layers = material.IsIfcMaterialLayerSetUsage()
                                             ? material.AsIfcMaterialLayerSetUsage().GetForLayerSet()
                                             : material.AsIfcMaterialLayerSet();
  for (const IfcMaterialLayer_Hnd layer : layers.GetMaterialLayers()) {
    char text[64];
    std::snprintf(text, sizeof text, "%s%.3f", all.empty() ? "" : " ", layer.GetLayerThickness().GetValue() * metres);
    all += text;
  }
  return all;
}
// Power is rounded to whole watts, so 59.6 becomes "60 W". Kinds not listed all give the same
// sign, so compare sees no difference between two such values.
std::string textOf(const IfcValue& value) {
  if (value.IsIfcBoolean()) return value.GetIfcBoolean().GetValue() == IfcTrue ? "yes" : "no";
  if (value.IsIfcLabel()) return value.GetIfcLabel().GetText();
  if (value.IsIfcText()) return value.GetIfcText().GetText();
  if (value.IsIfcIdentifier()) return value.GetIfcIdentifier().GetText();
  if (value.IsIfcPowerMeasure()) return std::to_string(std::lround(value.GetIfcPowerMeasure().GetValue())) + " W";
  return "…";
}

WrittenIfc::Product productOf(const IfcProduct_Hnd& from) {
  WrittenIfc::Product p;
  p.entity = from.GetTypeName(), p.name = from.GetName().GetText(), p.kind = from.GetObjectType().GetText();
  p.volume = volumeOf(from);
  for (const IfcRepresentation_Hnd shape : from.GetRepresentation().GetRepresentations())
    if (std::string(shape.GetRepresentationIdentifier().GetText()) == "Body")
      growBy(p, shape, axesOf(from.GetObjectPlacement()));
  // A box that no point has widened keeps its starting values, by which it can still be told from
  // a real one.
  for (int i = 0; i < 3; ++i)
    if (p.low[i] < 1e9) p.low[i] *= metres, p.high[i] *= metres;
  const IfcElement_Hnd element(from);
  for (const IfcRelContainedInSpatialStructure_Hnd in : element.GetContainedInStructure())
    p.storey = in.GetRelatingStructure().GetName().GetText();
  // An opening has a body of its own, and the whole of it comes off. Both volumes are in the
  // file's units here, so this must stay ahead of the conversion to cubic metres: 100 cubic feet
  // become about 2.832.
  for (const IfcRelVoidsElement_Hnd voids : element.GetHasOpenings())
    p.volume -= volumeOf(voids.GetRelatedOpeningElement()), ++p.openings;
  p.volume *= std::pow(metres, 3);
  p.fills = int(element.GetFillsVoids().GetCount());
  // With several associations the last one stays. The same goes for storeys, groups and types.
  for (const IfcRelAssociates_Hnd a : from.GetHasAssociations())
    p.material = materialOf(IfcRelAssociatesMaterial_Hnd(a).GetRelatingMaterial());
  for (const IfcRelAssigns_Hnd assigns : from.GetHasAssignments()) {
    const IfcGroup_Hnd group(IfcRelAssignsToGroup_Hnd(assigns).GetRelatingGroup());
    p.group = group.GetTypeName() + std::string(" ") + group.GetName().GetText();
  }
  for (const IfcRelDefines_Hnd defines : from.GetIsDefinedBy()) {
    if (defines.IsKindOf(IfcRelDefinesByType_Hnd::entity))
      p.type = IfcRelDefinesByType_Hnd(defines).GetRelatingType().GetName().GetText();
    const IfcPropertySet_Hnd set(IfcRelDefinesByProperties_Hnd(defines).GetRelatingPropertyDefinition());
    // The name of the set goes in front, as properties of the same name may be in several sets.
    for (const IfcProperty_Hnd property : set.GetHasProperties())
      p.properties[std::string(set.GetName().GetText()) + "." + property.GetName().GetText()] = textOf(
          property.AsIfcPropertySingleValue().GetNominalValue());
    for (const IfcPhysicalQuantity_Hnd quantity : IfcElementQuantity_Hnd(set).GetQuantities()) {
      // Counts stay as they are, and the others are converted by their dimension; what is no
      // count, length or area is read as a volume. A length of 10 feet is kept as "3.048", the
      // text a file in metres would give.
      const double value = quantity.AsIfcQuantityCount().IsKindOf(IfcQuantityCount_Hnd::entity)
                               ? quantity.AsIfcQuantityCount().GetCountValue().GetRealValue()
                           : quantity.AsIfcQuantityLength().IsKindOf(IfcQuantityLength_Hnd::entity)
                               ? quantity.AsIfcQuantityLength().GetLengthValue().GetValue() * metres
                           : quantity.AsIfcQuantityArea().IsKindOf(IfcQuantityArea_Hnd::entity)
                               ? quantity.AsIfcQuantityArea().GetAreaValue().GetValue() * std::pow(metres, 2)
                               : quantity.AsIfcQuantityVolume().GetVolumeValue().GetValue() * std::pow(metres, 3);
      char text[32];
      std::snprintf(text, sizeof text, "%.3f", value);
      p.properties[std::string(set.GetName().GetText()) + "." + quantity.GetName().GetText()] = text;
    }
  }
  return p;
}

}  // namespace

// Gives copies in the order of their global ids. The entity must match exactly, so subtypes are
// not found under the name of their parent.
std::vector<WrittenIfc::Product> WrittenIfc::all(const std::string& entity) const {
  std::vector<Product> found;
  for (const auto& [id, p] : products)
    if (p.entity == entity) found.push_back(p);
  return found;
}

std::vector<std::string> WrittenIfc::compare(const WrittenIfc& other) const {
  std::map<std::string, std::pair<int, std::string>> kinds;  // how many, and the first
  const auto tell = [&](const std::string& kind, const std::string& first) {
    // An entry is made only for the first of a kind, with its example; later ones leave that text
    // alone and just raise the number.
    ++kinds.try_emplace(kind, 0, first).first->second.first;
  };
  // Products are matched by global id alone. Those only in the other file are told here; the loop
  // below tells those missing from it and compares the fields of the rest.
  for (const auto& [id, p] : other.products)
    if (!products.contains(id)) tell("another " + p.entity, p.name);
  for (const auto& [id, p] : products) {
    const auto there = other.products.find(id);
    if (there == other.products.end()) {
      tell("no " + p.entity, p.name);
      continue;
    }
    const Product& q = there->second;
    const auto text = [&, &p = p](const std::string& what, const std::string& a, const std::string& b) {
      if (a != b) tell(p.entity + ": " + what, p.name + ": \"" + a + "\", then \"" + b + "\"");
    };
    const auto number = [&](const char* what, double a, double b, double slack) {
      // Written as "not within" so that a value that is not a number, set against a real one, is
      // told too. With a plain "greater than" it would pass unseen.
      if (!(std::abs(a - b) <= slack)) text(what, std::to_string(a), std::to_string(b));
    };
    text("entity", p.entity, q.entity);
    text("name", p.name, q.name);
    text("storey", p.storey, q.storey);
    text("type", p.type, q.type);
    text("material", p.material, q.material);
    text("kind", p.kind, q.kind);
    text("group", p.group, q.group);
    number("openings", p.openings, q.openings, 0);
    number("fills", p.fills, q.fills, 0);
    // A fixed part for tiny pieces and 0.2 % for large ones: 10 cubic metres may differ by 0.0201.
    number("volume", p.volume, q.volume, 1e-4 + 0.002 * std::abs(p.volume));
    // Round pieces are as many chords, turned as it happens, or seen here as their middle lines.
    const bool isRound = std::ranges::any_of(std::array{"IFCBEAM", "IFCMEMBER", "IFCFLOW", "IFCREINFORCINGBAR"},
                                             [&, &p = p](const char* entity) { return p.entity.starts_with(entity); });
    // In metres, for each side of the box. If only one of the two products has a body, its box is
    // far from the untouched one, and all six sides are told.
    const double slack = isRound ? 0.03 : 0.004;
    for (int i = 0; i < 3; ++i) {
      number("low", p.low[i], q.low[i], slack);
      number("high", p.high[i], q.high[i], slack);
    }
    // Starts with all the properties of the other product and loses each that is met here, so what
    // remains is only there. The lookup adds an empty entry for a missing name, which the erase
    // removes at once; a missing property thus compares as an empty text.
    std::map<std::string, std::string> none = q.properties;
    for (const auto& [name, value] : p.properties) {
      text(name, value, none[name]);
      none.erase(name);
    }
    for (const auto& [name, value] : none) text(name, "", value);
  }
  std::vector<std::string> all;
  // The map is sorted, so the lines come in the order of their kinds, whatever the order of the
  // products, as in "IFCWALL: storey, 2 times: " and the first example.
  for (const auto& [kind, found] : kinds)
    all.push_back(kind + ", " + std::to_string(found.first) + " times: " + found.second);
  return all;
}

WrittenIfc WrittenIfc::read(const std::string& path) {
  WrittenIfc written;
  // The toolkit takes a plain function, which can capture nothing, so the count has to be static.
  // It must start again at 0 for each read, or the complaints about one file would count against
  // the next.
  static int complaints;
  complaints = 0;
  const IfcMsgCallback before = IfcSetMsgCallback([](const char* line) {
    ++complaints;
    return IfcPrintMsg(line);
  });
  IfcFile file;
  // The count is looked at only after the file has been read, by the order of &&. A file that
  // loads but draws a single message is not valid.
  written.isValid = file.ReadFileData(path.c_str()) && complaints == 0;
  // Puts back the callback that was there before, so later messages go where they went and are not
  // counted here.
  IfcSetMsgCallback(before);
  // Back to metres first, as the last file may have been in feet. This pass must be over before
  // products are described, because the unit may stand anywhere among the instances.
  metres = 1;
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext())
    if (const IfcAnyHandle unit(i); unit.IsKindOf(IfcConversionBasedUnit_Hnd::entity))
      if (const IfcConversionBasedUnit_Hnd own(i); std::string(own.GetName().GetText()) == "FOOT") metres = 0.3048;
  std::set<std::string> ids;
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext()) {
    const IfcAnyHandle handle(i);
    ++written.count[handle.GetTypeName()];
    // Every instance is counted, but only those derived from IfcRoot have a global id.
    if (!handle.IsKindOf(IfcRoot_Hnd::entity)) continue;
    const std::string id = IfcRoot_Hnd(i).GetGlobalId().GetText();
    // A second instance with the same id makes the file invalid. Both are in the count, but if
    // both are products the later one replaces the earlier in the map.
    if (!ids.insert(id).second) std::printf("%s is there twice\n", id.c_str()), written.isValid = false;
    if (handle.IsKindOf(IfcProduct_Hnd::entity)) written.products[id] = productOf(IfcProduct_Hnd(i));
  }
  return written;
}

}  // namespace Vantrel::Tarsil
