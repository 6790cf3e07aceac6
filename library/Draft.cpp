/*
 * Builds a parametric family through the factory and the family manager of one document. Reference
 * planes come first, and labelled dimensions tie them to family parameters; shapes then take their
 * coordinates from the planes, and settle aligns the sketch lines that lie in a plane to it. So a
 * changed parameter moves planes, and the planes move the shapes. Things are drawn from the values
 * of the current type: a parameter needs a value before something is measured by it, and planes
 * must stand before the shapes that are to follow them. Measures inside are in feet and radians.
 */
#include "library/Draft.h"
#include <charconv>
#include <stdexcept>
#include "library/labels.h"

namespace library {

// The first match wins. Null means that there is none, and callers build on that: viewOf falls
// back to another view, text makes the missing type.
template<class P> static Ref<P> named(const Ref<Document>& document, const char* name) {
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<P>())
    if (e->get_Name() == String(name)) return as<P>(e);
  return nullptr;
}

// Dimensions stand in the view that looks from anywhere: they may run in any direction there. Flat families have none.
static Ref<View> viewOf(const Ref<Document>& document) {
  const Ref<View> space = named<View3D>(document, "{3D}");
  return space ? space : named<View>(document, "Ref. Level");
}
// The unit system is read once, here; size, name and types choose between inches and millimetres
// by it from then on.
Draft::Draft(const Ref<Document>& document)
    : document_(document),
      create_(document->get_FamilyCreate()),
      manager_(document->get_FamilyManager()),
      view_(viewOf(document)),
      metric_(document->get_DisplayUnitSystem() == DisplayUnit::METRIC) {}

// --- planes

Draft::Plane Draft::plane(const char* name) const { return named<ReferencePlane>(document_, name); }
static XYZ axisOf(const Draft::Plane& plane) {  // whichever way it faces, distances grow to the right, back and up
  // For a plane square to an axis the sum is 1 or -1, so its sign tells the direction: a normal of
  // (0, -1, 0) sums to -1 and is turned to (0, 1, 0).
  const XYZ out = plane->get_Normal();
  return out.get_X() + out.get_Y() + out.get_Z() < 0 ? -out : out;
}
// Lies level at height 0, as both ends and the cut direction have no z. It is pinned so that
// dimensions to it move the other plane.
Draft::Plane Draft::floor(const char* name) {
  const Plane made = create_->NewReferencePlane({5, 0, 0}, {-5, 0, 0}, {0, 1, 0}, view_);
  made->set_Name(name);
  made->set_Pinned(true);
  return made;
}
// Both ends move by the same offset, which keeps the new plane parallel. A negative distance leads
// to the left, front or down. Nothing holds the distance yet: that takes a call of distance or
// middle.
Draft::Plane Draft::plane(const char* name, const Plane& from, double away) {
  const XYZ aside = axisOf(from) * away;
  const auto made = create_->NewReferencePlane(from->get_BubbleEnd() + aside, from->get_FreeEnd() + aside,
                                               from->get_Plane()->get_YVec(), view_);
  made->set_Name(name);
  return made;
}
// The plane is drawn where the current value puts it, so that labelling the dimension moves
// nothing. The side counts only for this placing; the parameter itself stays positive on both
// sides.
Draft::Plane Draft::plane(const char* name, const Plane& from, const Parameter& away, int side) {
  const Plane made = plane(name, from, side * value(away));
  distance(from, made, away);
  return made;
}
std::pair<Draft::Plane, Draft::Plane> Draft::beside(const char* first, const char* last, const Plane& middle,
                                                    const Parameter& apart) {
  // With 3 feet apart the planes start at -1.5 and 1.5 from the middle. Two dimensions are needed:
  // the total alone would let the pair slide past the middle, and equal halves alone would leave
  // the width open.
  const double half = value(apart) / 2;
  const std::pair made(plane(first, middle, -half), plane(last, middle, half));
  this->middle(made.first, middle, made.second);
  distance(made.first, made.second, apart);
  return made;
}

static Ref<ReferenceArray> all(std::initializer_list<Draft::Plane> planes) {
  const auto references = New<ReferenceArray>();
  for (const Draft::Plane& p : planes) references->Append(p->get_Reference());
  return references;
}
void Draft::distance(const Plane& from, const Plane& to, const Parameter& length) {
  // The line runs along the normal of the first plane, so the two planes must be parallel for it
  // to measure between them.
  const auto line = Line::get_Unbound(from->get_FreeEnd(), from->get_Normal());
  create_->NewLinearDimension(view_, line, all({from, to}))->set_Label(length);
}
void Draft::middle(const Plane& first, const Plane& middle, const Plane& last) {
  const auto line = Line::get_Unbound(first->get_FreeEnd(), first->get_Normal());
  // Three references make two segments. They are kept equal without a label, so the total stays
  // free for another dimension.
  create_->NewLinearDimension(view_, line, all({first, middle, last}))->set_AreSegmentsEqual(true);
}

// --- parameters

Draft::Parameter Draft::add(const char* name, ParameterType type, bool isOwn) {
  // An own parameter belongs to the instance, any other to the type.
  return manager_->AddParameter(name, BuiltInParameterGroup::PG_GEOMETRY, type, isOwn);
}
Draft::Parameter Draft::length(const char* name, double feet) {
  const Parameter made = add(name, ParameterType::Length, false);
  manager_->Set(made, feet);
  return made;
}
Draft::Parameter Draft::formula(const char* name, ParameterType type, const char* text) {
  const Parameter made = add(name, type, false);
  manager_->SetFormula(made, text);
  return made;
}
Draft::Parameter Draft::ownLength(const char* name, double inches, double millimetres) {
  const Parameter made = add(name, ParameterType::Length, true);
  manager_->Set(made, size(inches, millimetres));
  return made;
}
Draft::Parameter Draft::ownAngle(const char* name, double radians) {
  const Parameter made = add(name, ParameterType::Angle, true);
  manager_->Set(made, radians);
  return made;
}
Draft::Parameter Draft::ownFormula(const char* name, const char* text, ParameterType type) {
  const Parameter made = add(name, type, true);
  manager_->SetFormula(made, text);
  return made;
}
// A reporting parameter is measured by its dimension instead of driving it, so it has to become
// one before it labels the faces of the host. The template must contain a wall, whose first one is
// taken, and that wall must run along x, as the dimension line runs along y.
Draft::Parameter Draft::hostThickness(const char* name) {
  const Parameter made = add(name, ParameterType::Length, true);
  manager_->MakeReporting(made);
  const auto wall = as<Wall>(New<FilteredElementCollector>(document_)->OfClass<Wall>()->FirstElement());
  const auto faces = New<ReferenceArray>();
  for (const auto side : {ShellLayerType::Interior, ShellLayerType::Exterior})
    faces->Append(HostObjectUtils::GetSideFaces(wall, side).front());
  create_->NewLinearDimension(view_, Line::get_Unbound({}, {0, 1, 0}), faces)->set_Label(made);
  return made;
}
// From here on the property follows the parameter, so a number given when the element was made
// holds only until this call.
void Draft::drive(const Ref<Element>& element, BuiltInParameter property, const Parameter& by) {
  manager_->AssociateElementParameterToFamilyParameter(element->get_Parameter(property), by);
}

// What a newly made material gets. Rows without weight and stiffness leave both at 0. Colours run
// from 0 to 255, transparency from 0 to 100.
struct Look {
  const char* name;
  int red, green, blue, transparency;
  double weight = 0, stiffness = 0;  // in kN/m3 and GPa, of what bears
};
static constexpr Look looks[] = {
    {"Oak", 196, 154, 104, 0},       {"White paint", 240, 238, 232, 0},
    {"Glass", 176, 208, 220, 70},    {"Steel", 150, 156, 162, 0, 78.5, 210},
    {"Upholstery", 92, 112, 128, 0}, {"Cast concrete", 186, 184, 178, 0, 24, 30},
    {"Aluminium", 200, 204, 208, 0}, {"Ceramics", 248, 248, 246, 0},
    {"Copper", 184, 115, 70, 0},
};
void Draft::material(const char* name, const char* material, const std::vector<Ref<Element>>& forms) {
  const Ref<Materials> known = document_->get_Settings()->get_Materials();
  // A material that the document already has is used as it is; the table is applied only to one
  // made here. A name without a row stays as AddGeneric leaves it.
  Ref<Material> used = known->get_Item(String(material));
  if (!used) {
    used = known->AddGeneric(material);
    for (const Look& look : looks)
      if (String(look.name) == String(material)) {
        used->set_Color(New<Color>(look.red, look.green, look.blue));
        used->set_Transparency(look.transparency);
        // Inside, feet replace metres while kilograms and seconds stay. N/m3 is kg/(m2 s2), hence
        // the foot twice; Pa is kg/(m s2), hence once. For steel 78.5 becomes about 7293, and 210
        // becomes 6.4008e10.
        constexpr double foot = 0.3048;
        used->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_UNIT_WEIGHT)->Set(look.weight * 1e3 * foot * foot);
        used->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(look.stiffness * 1e9 * foot);
      }
  }
  // Not through add, which would put it in the group of the geometry.
  const Parameter made = manager_->AddParameter(name, BuiltInParameterGroup::PG_MATERIALS, ParameterType::Material,
                                                false);
  manager_->Set(made, used->get_Id());
  for (const Ref<Element>& form : forms) drive(form, BuiltInParameter::MATERIAL_ID_PARAM, made);
}

// The first row takes over the current type, and each further row makes a new one, which is then
// current and receives the values. Afterwards value reads those of the last row. A row needs at
// least as many values as there are parameters, in the same order.
void Draft::types(std::initializer_list<Parameter> parameters, std::initializer_list<Size> sizes) {
  for (const Size& s : sizes) {
    const std::vector<double>& values = metric_ ? s.millimetres : s.inches;
    std::string name;
    // Values of 900 and 2100 give "900 x 2100 mm". Fractions are cut off, so rows that differ only
    // behind the point need names of their own.
    for (const double v : values) name += (name.empty() ? "" : " x ") + std::to_string(int(v));
    name += metric_ ? " mm" : " in";
    if (s.name) name = s.name;
    if (&s == sizes.begin()) manager_->RenameCurrentType(name);  // the template's own
    else manager_->NewType(name);
    auto value = values.begin();
    // Here 900 mm become about 2.953 feet.
    for (const Parameter& p : parameters) manager_->Set(p, *value++ / (metric_ ? 304.8 : 12));
  }
}

void Draft::opens(const char* how) {
  for (const Ref<Element>& type : New<FilteredElementCollector>(document_)->OfClass<FamilySymbol>())
    type->get_Parameter(BuiltInParameter::DOOR_OPERATION_TYPE)->Set(String(how));
}

void Draft::bears(Structure::StructuralMaterialType material) {
  document_->get_OwnerFamily()->get_Parameter(BuiltInParameter::FAMILY_STRUCT_MATERIAL_TYPE)->Set(int(material));
  // For other materials the setting stays as the template has it.
  if (material == Structure::StructuralMaterialType::Concrete)
    document_->get_OwnerFamily()->get_Parameter(BuiltInParameter::FAMILY_CAN_HOST_REBAR)->Set(1);
}

// --- shapes

static Ref<CurveArrArray> loopsOf(const std::vector<Draft::Outline>& outlines) {
  const auto loops = New<CurveArrArray>();
  for (const Draft::Outline& corners : outlines) {
    const auto loop = New<CurveArray>();
    // The remainder closes the loop: of four corners the last is joined to the first. So an
    // outline must not repeat its first corner, which would ask for a line without length.
    for (std::size_t i = 0; i < corners.size(); ++i)
      loop->Append(Line::get_Bound(corners[i], corners[(i + 1) % corners.size()]));
    loops->Append(loop);
  }
  return loops;
}

// A line that lies in a reference plane stays in it; the plane on which it was drawn does not count.
void Draft::settle(const Ref<Curve>& curve, const XYZ& drawnFrom) {
  const XYZ from = curve->get_EndPoint(0), to = curve->get_EndPoint(1);
  for (const Ref<Element>& e : New<FilteredElementCollector>(document_)->OfClass<ReferencePlane>()) {
    const auto plane = as<ReferencePlane>(e);
    // Measures how far the point is from the plane along its normal, with a millionth of a foot
    // allowed for rounding.
    const auto holds = [&](const XYZ& point) {
      return std::abs((point - plane->get_FreeEnd()).DotProduct(plane->get_Normal())) < 1e-6;
    };
    // Planes more or less parallel to the drawing plane are passed over, since the whole sketch
    // may lie in them. Both ends must lie in the plane; a line that merely starts there is not
    // tied.
    if (std::abs(plane->get_Normal().DotProduct(drawnFrom)) > 0.5 || !holds(from) || !holds(to)) continue;
    // An arc stays there with its ends.
    create_->NewAlignment(view_, plane->get_Reference(),
                          as<Arc>(curve) ? curve->get_EndPointReference(0) : curve->get_Reference());
    // One plane is enough: where several coincide, a second alignment would tie the line twice.
    return;
  }
}

// Looks at the planes that exist at this moment; one added later does not catch these lines.
void Draft::settle(const Ref<Sketch>& sketch) {
  for (const Ref<CurveArray>& loop : sketch->get_Profile())
    for (const Ref<Curve>& curve : loop) settle(curve, sketch->get_SketchPlane()->get_Plane()->get_Normal());
}

// The sketch plane passes through the origin, so both distances are counted from there along the
// way, and negative ones lead against it.
Ref<Extrusion> Draft::extrude(const std::vector<Outline>& outlines, const XYZ& way, double from, double to,
                              bool isSolid) {
  const auto plane = create_->NewSketchPlane(New<DB::Plane>(way, XYZ()));
  // An extrusion cannot begin without depth. From -0.5 to 0 it is made from 0 to 1, its start then
  // moves to -0.5, and its end comes back to 0 last.
  const auto made = create_->NewExtrusion(isSolid, loopsOf(outlines), plane, to != 0 ? to : 1);  // from 0 at first
  made->set_StartOffset(from);
  if (to == 0) made->set_EndOffset(to);
  settle(made->get_Sketch());
  return made;
}

// Reads the last two planes as bottom and top, while levelOf reads them as front and back. The
// order of the corners goes once around.
static Draft::Outline uprightOf(const Draft::Corners& c) {
  return {{x(c[0]), 0, z(c[2])}, {x(c[1]), 0, z(c[2])}, {x(c[1]), 0, z(c[3])}, {x(c[0]), 0, z(c[3])}};
}
static Draft::Outline levelOf(double left, double right, double front, double back) {
  return {{left, front, 0}, {right, front, 0}, {right, back, 0}, {left, back, 0}};
}
static Draft::Outline levelOf(const Draft::Corners& c) { return levelOf(x(c[0]), x(c[1]), y(c[2]), y(c[3])); }

Ref<Extrusion> Draft::upright(const Outline& outline, double from, double to, bool isSolid) {
  return extrude({outline}, {0, 1, 0}, from, to, isSolid);
}
Ref<Extrusion> Draft::upright(const Corners& between, double from, double to, bool isSolid) {
  return upright(uprightOf(between), from, to, isSolid);
}
// The second loop lies within the first in the same sketch and so becomes the opening. Both are
// settled, so the opening follows its own planes.
Ref<Extrusion> Draft::frame(const Corners& around, const Corners& within, double from, double to) {
  return extrude({uprightOf(around), uprightOf(within)}, {0, 1, 0}, from, to, true);
}
Ref<Extrusion> Draft::level(const Corners& c, double from, double to) {
  return extrude({levelOf(c)}, {0, 0, 1}, from, to, true);
}
Ref<Extrusion> Draft::rim(const Corners& around, const Corners& within, double from, double to) {
  return extrude({levelOf(around), levelOf(within)}, {0, 0, 1}, from, to, true);
}
// Deliberately without settle: its sides stay put even where they happen to lie in a reference
// plane.
Ref<Extrusion> Draft::block(const XYZ& from, const XYZ& to) {
  const auto ground = create_->NewSketchPlane(New<DB::Plane>(XYZ(0, 0, 1), XYZ()));
  const auto outline = levelOf(from.get_X(), to.get_X(), from.get_Y(), to.get_Y());
  // The end starts one foot too high, so that a top at height 0 still has depth at first. The two
  // offsets below then set the real heights.
  const auto made = create_->NewExtrusion(true, loopsOf({outline}), ground, to.get_Z() + 1);
  made->set_StartOffset(from.get_Z());
  made->set_EndOffset(to.get_Z());
  return made;
}
// Half of the section, turned fully about the z axis. The place of the edge is the radius, so it
// must stand to the right of the middle: at 0.25 the form is 0.5 feet wide.
Ref<Revolution> Draft::round(const Plane& edge, const Plane& foot, const Plane& top) {
  const auto plane = create_->NewSketchPlane(New<DB::Plane>(XYZ(0, -1, 0), XYZ()));
  const Outline half{{0, 0, z(foot)}, {x(edge), 0, z(foot)}, {x(edge), 0, z(top)}, {0, 0, z(top)}};
  const auto made = create_->NewRevolution(true, loopsOf({half}), plane, Line::get_Unbound({}, {0, 0, 1}), 0,
                                           2 * std::acos(-1.0));
  settle(made->get_Sketch());
  return made;
}

// The start offset is read as a height, so the first one must be drawn along z. The array begins
// with two members, and the underside of the copy is aligned to the plane before the count takes
// over. From 0.5 to 8.5 the way is 8 feet; a count of 5 then leaves four gaps of 2 feet.
void Draft::row(const Ref<Extrusion>& first, const Plane& last, const Parameter& count) {
  const XYZ down(0, 0, -1), way(0, 0, z(last) - first->get_StartOffset());
  const Ref<LinearArray> row = document_->Array(first, 2, true, way);
  create_->NewAlignment(view_, last->get_Reference(), face(row->get_CopyMembers()->get_Item(0), down));
  row->set_Label(count);
}

// --- what runs are joined to

Ref<CurveArrArray> Draft::circle(const XYZ& across, const Parameter& radius) const {
  const auto profile = New<CurveArrArray>();
  profile->Append(New<CurveArray>());
  const auto plane = New<DB::Plane>(across, XYZ());
  // One arc of a full turn closes the loop by itself. holdRadius relies on this, as it takes the
  // first curve of the first loop.
  const double turn = 2 * std::acos(-1.0);
  profile->get_Item(0)->Append(document_->get_Application()->get_Create()->NewArc(plane, value(radius), 0, turn));
  return profile;
}
Ref<CurveArrArray> Draft::loop(const Outline& outline) { return loopsOf({outline}); }

void Draft::holdRadius(const Ref<Sketch>& sketch, const Parameter& radius) {
  const Ref<Curve> circle = sketch->get_Profile()->get_Item(0)->get_Item(0);
  // The point at the start of the curve is where the dimension touches the circle.
  create_->NewRadialDimension(view_, circle->get_Reference(), circle->Evaluate(0, true))->set_Label(radius);
}

Ref<CurveArrArray> Draft::oval(const Outline& corners) const {
  const auto profile = New<CurveArrArray>();
  profile->Append(New<CurveArray>());
  const auto draw = document_->get_Application()->get_Create();
  // Each turn draws a straight side and the half circle after it. For corners (0, 0), (4, 0), (4,
  // 2), (0, 2) the first arc goes from (4, 0) to (4, 2) through (5, 1), the second from (0, 2) to
  // (0, 0) through (-1, 1). So the oval reaches beyond its corners by half its height at both
  // ends, and the corners must form a rectangle.
  for (const int i : {0, 2}) {
    const XYZ from = corners[std::size_t(i)], to = corners[std::size_t(i) + 1], next = corners[std::size_t(i + 2) % 4];
    profile->get_Item(0)->Append(Line::get_Bound(from, to));
    const XYZ beyond = (to - from).Normalize() * (to.DistanceTo(next) / 2);
    profile->get_Item(0)->Append(draw->NewArc(to, next, (to + next) / 2 + beyond));
  }
  return profile;
}

Ref<SketchPlane> Draft::across(const XYZ& way) const { return create_->NewSketchPlane(New<DB::Plane>(way, XYZ())); }
// It lies on the end of a form that is turned so far from there.
Ref<SketchPlane> Draft::hinged(const XYZ& from, const Parameter& angle) {
  // A tiny wedge turned about the upright axis, whose end angle the parameter drives. The sketch
  // plane lies on its end face and so turns with it. The angle must be above 0 when this is drawn,
  // or there is no end face to find.
  constexpr double small = 0.01;
  const XYZ up(0, 0, small), out = from * small, side = from.CrossProduct({0, 0, 1});
  const auto hinge = create_->NewRevolution(true, loopsOf({{-up, up, out + up, out - up}}), across(side),
                                            Line::get_Unbound({}, {0, 0, 1}), 0, value(angle));
  drive(hinge, BuiltInParameter::REVOLUTION_END_ANGLE, angle);
  // The normal of the end face, turned along with it. Starting from (0, -1, 0) it is (c, s, 0),
  // the way itself; starting from (1, 0, 0) it is (-s, c, 0), square to the way.
  const double c = std::cos(value(angle)), s = std::sin(value(angle));
  const auto made = create_->NewSketchPlane(planeFace(hinge, -side * c + from * -s));
  // Hidden rather than deleted, because the sketch plane hangs on its face.
  hide(hinge);
  return made;
}
Ref<SketchPlane> Draft::across(const Parameter& angle) { return hinged({0, -1, 0}, angle); }

void Draft::keepApart(const Ref<Sketch>& sketch, const Parameter& angle, const Parameter& width) {
  const std::string name = std::string(width->get_Definition()->get_Name());
  const XYZ way(std::cos(value(angle)), std::sin(value(angle)), 0), aside(-way.get_Y(), way.get_X(), 0);
  // The ruler is a thin bar across the way, as long as the width, and its two end faces mark the
  // sides. It is made once for each name of a width and used again by later sketches, which also
  // avoids adding its two parameters twice. The angle is not part of the key, so one width belongs
  // to one angle.
  std::vector<Ref<PlanarFace>>& sides = rulers_[name];
  if (sides.empty()) {
    // Formulas, so that the ruler grows with the width: at 2 feet it reaches from -1 to 1. The
    // negative one serves as the start of the extrusion.
    const Parameter half = ownFormula(("Half of " + name).c_str(), (name + " * 0.5").c_str()),
                    back = ownFormula(("Half of " + name + " back").c_str(), (name + " * (0 - 0.5)").c_str());
    constexpr double small = 0.01;
    const XYZ up(0, 0, small);
    const auto ruler = drawOut(loopsOf({{-way * small - up, way * small - up, way * small + up, -way * small + up}}),
                               hinged({1, 0, 0}, angle), back, half);
    ruler->set_Pinned(true);  // so that the others follow it
    for (const XYZ& out : {aside, -aside}) sides.push_back(planeFace(ruler, out));
    hide(ruler);
  }
  // Only curves with both ends in an end face are tied to it, so the profile must already be drawn
  // at the current width: at 2 feet, its sides 1 foot from the middle.
  for (const Ref<PlanarFace>& side : sides)
    for (const Ref<Curve>& curve : sketch->get_Profile()->get_Item(0)) {
      const auto lies = [&](int end) {
        return std::abs((curve->get_EndPoint(end) - side->get_Origin()).DotProduct(side->get_Normal())) < 1e-6;
      };
      if (lies(0) && lies(1))
        create_->NewAlignment(view_, side->get_Reference(),
                              as<Arc>(curve) ? curve->get_EndPointReference(0) : curve->get_Reference());
    }
}

Ref<Extrusion> Draft::drawOut(const Ref<CurveArrArray>& profile, const Ref<SketchPlane>& plane, const Parameter& back,
                              const Parameter& ahead) {
  // Made with the current value, which must not be 0, and driven afterwards. Without a back
  // parameter the start stays in the sketch plane.
  const auto made = create_->NewExtrusion(true, profile, plane, value(ahead));
  drive(made, BuiltInParameter::EXTRUSION_END_PARAM, ahead);
  if (back) drive(made, BuiltInParameter::EXTRUSION_START_PARAM, back);
  return made;
}

// The axis is aligned to its plane, so moving that plane changes the radius. With the axis at x =
// 2, a quarter turn takes a profile from the middle to (2, -2).
Ref<Revolution> Draft::bend(const Ref<CurveArrArray>& profile, const Plane& axis, const Parameter& angle) {
  const auto line = Line::get_Unbound({x(axis), 0, 0}, {0, 0, 1});
  const auto made = create_->NewRevolution(true, profile, across(XYZ(0, -1, 0)), line, 0, value(angle));
  create_->NewAlignment(view_, axis->get_Reference(), made->get_Axis()->get_GeometryCurve()->get_Reference());
  drive(made, BuiltInParameter::REVOLUTION_END_ANGLE, angle);
  return made;
}

Ref<Blend> Draft::funnel(const XYZ& way, const Ref<CurveArrArray>& from, const Ref<CurveArrArray>& to,
                         const Parameter& length) {
  // The blend takes its top first, so the two profiles change places here. The base stays at the
  // origin, and the length moves the top.
  const auto made = create_->NewBlend(true, to->get_Item(0), from->get_Item(0),
                                      create_->NewSketchPlane(New<DB::Plane>(way, XYZ())));
  made->set_TopOffset(value(length));
  drive(made, BuiltInParameter::BLEND_END_PARAM, length);
  return made;
}

// The normal needs length 1, as it is compared with that of the face. If several faces look the
// same way, the first one found is returned. The references must be asked for, since alignments
// and dimensions are tied to them.
Ref<PlanarFace> Draft::planeFace(const Ref<Element>& form, const XYZ& normal) const {
  const auto options = New<Options>();
  options->set_ComputeReferences(true);
  for (const Ref<GeometryObject>& object : form->get_Geometry(options)->get_Objects())
    if (const auto solid = as<Solid>(object))
      for (const Ref<Face>& f : solid->get_Faces())
        if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo(normal)) return plane;
  throw std::runtime_error("no face looks there");
}
Ref<Reference> Draft::face(const Ref<Element>& form, const XYZ& normal) const {
  return planeFace(form, normal)->get_Reference();
}

Ref<Extrusion> Draft::beam(const Corners& c) {
  const double front = y(c[0]), back = y(c[1]), bottom = z(c[2]), top = z(c[3]);
  return beam({{{0, front, bottom}, {0, back, bottom}, {0, back, top}, {0, front, top}}});
}
Ref<Extrusion> Draft::beam(const std::vector<Outline>& section) {
  // The length of 1 is only a beginning, until the reach of the instance drives the end.
  const auto made = extrude(section, {1, 0, 0}, 0, 1, true);
  drive(made, BuiltInParameter::EXTRUSION_END_PARAM, reach());
  return made;
}

void Draft::truss(const XYZ& from, const XYZ& to, TrussCurveType role) {
  // This plane passes through the origin, so both ends of the member need y = 0.
  const auto upright = create_->NewSketchPlane(New<DB::Plane>(XYZ(0, -1, 0), XYZ()));
  create_->NewModelCurve(Line::get_Bound(from, to), upright)->set_TrussCurveType(role);
}

void Draft::outline(const Outline& corners, const char* subcategory) {
  for (const Ref<Curve>& side : loopsOf({corners})->get_Item(0)) line(side, subcategory);
}

void Draft::hide(const Ref<GenericForm>& form) { form->get_Parameter(BuiltInParameter::IS_VISIBLE_PARAM)->Set(0); }
void Draft::hideInPlans(const Ref<GenericForm>& form) {
  // Just the two settings for plans change; those for other views stay as the form had them.
  const Ref<FamilyElementVisibility> visibility = form->GetVisibility();
  visibility->set_IsShownInPlanRCPCut(false);
  visibility->set_IsShownInTopBottom(false);
  form->SetVisibility(visibility);
}

// The subcategory must exist in the parent, since its style is asked for at once.
static Ref<GraphicsStyle> styleOf(const Ref<Category>& parent, const char* subcategory) {
  return parent->get_SubCategories()->get_Item(subcategory)->GetGraphicsStyle(GraphicsStyleType::Projection);
}
void Draft::line(const Ref<Curve>& line, const char* subcategory) {
  const auto made = create_->NewDetailCurve(view_, line);
  if (subcategory) made->set_LineStyle(styleOf(document_->get_OwnerFamily()->get_FamilyCategory(), subcategory));
  // Settles the curve that was made, not the one passed in, because an alignment needs the
  // reference of an element in the document.
  settle(made->get_GeometryCurve(), {0, 0, 1});
}
Ref<TextNote> Draft::text(const XYZ& at, double height, TextAlignFlags align, const char* words, double width) {
  // The caller chooses the horizontal alignment; the vertical middle is always added.
  const auto flags = TextAlignFlags(int(align) | int(TextAlignFlags::TEF_ALIGN_MIDDLE));
  const auto made = create_->NewTextNote(view_, at, {1, 0, 0}, {0, 1, 0}, width, flags, words);
  char digits[32];  // the same in a program that writes a comma
  const char* const end = std::to_chars(digits, std::end(digits), height, std::chars_format::general, 6).ptr;
  const std::string name = std::string(digits, std::size_t(end - digits)) + " mm";
  auto type = named<TextNoteType>(document_, name.c_str());
  // Text types are shared by height: 2.5 looks for "2.5 mm" and 3 for "3 mm". A missing one is
  // copied from the type of the new note and gets its size in feet.
  if (!type) {
    type = as<TextNoteType>(made->get_TextNoteType()->Duplicate(name));
    type->get_Parameter(BuiltInParameter::TEXT_SIZE)->Set(height / 304.8);
  }
  made->set_TextNoteType(type);
  return made;
}
void Draft::label(const XYZ& at, double height, TextAlignFlags align, BuiltInParameter says, const char* sample,
                  double width) {
  makeLabel(text(at, height, align, sample, width), says);
}
void Draft::symbol(const Ref<Curve>& line, const char* subcategory) {
  const Ref<Category> own = document_->get_OwnerFamily()->get_FamilyCategory();
  // Without a subcategory the style of the family's own category is set, whereas line leaves the
  // curve as it was made.
  draw(line, subcategory ? styleOf(own, subcategory) : own->GetGraphicsStyle(GraphicsStyleType::Projection));
}
void Draft::controls() {
  // Controls belong in a plan, so that view is looked up here; view_ may be the 3D view.
  for (const ControlShape way : {ControlShape::DoubleVerticalArrow, ControlShape::DoubleHorizontalArrow})
    create_->NewControl(way, named<ViewPlan>(document_, "Ref. Level"), XYZ());
}
void Draft::guide(const Ref<Curve>& line) {
  draw(line,
       styleOf(document_->get_Settings()->get_Categories()->get_Item(BuiltInCategory::OST_Lines), "Invisible lines"));
}
// The sketch plane lies at height 0, so the line must too. Reference planes that face up are
// passed over when it is settled.
void Draft::draw(const Ref<Curve>& line, const Ref<GraphicsStyle>& style) {
  const XYZ up(0, 0, 1);
  const auto made = create_->NewSymbolicCurve(line, create_->NewSketchPlane(New<DB::Plane>(up, XYZ())));
  made->set_Subcategory(style);
  settle(made->get_GeometryCurve(), up);
}

}  // namespace library
