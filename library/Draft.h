// What the families of this folder are drawn with: a few shapes over the public interface, as anybody could write them.
// Lengths are given twice, in inches and in millimetres: a family is made once for each, as its template says.
#pragma once
#include <tarsil/ApplicationServices.h>
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <array>
#include <cmath>
#include <string>
#include <vector>

namespace library {

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

class Draft {
  const Ref<Document> document_;
  const Ref<Creation::FamilyItemFactory> create_;
  const Ref<FamilyManager> manager_;
  const Ref<View> view_;
  const bool metric_;
public:
  using Plane = Ref<ReferencePlane>;
  using Parameter = Ref<FamilyParameter>;
  explicit Draft(const Ref<Document>& document);

  bool isMetric() const { return metric_; }
  double size(double inches, double millimetres) const { return metric_ ? millimetres / 304.8 : inches / 12; }
  const char* name(const char* imperial, const char* metric) const { return metric_ ? metric : imperial; }

  // Planes. A new one is parallel to another, and stays as far to the right, back or up as the parameter says.
  Plane plane(const char* name) const;
  Plane floor(const char* name);  // at the family's foot
  Plane plane(const char* name, const Plane& from, double away);
  Plane plane(const char* name, const Plane& from, const Parameter& away, int side = 1);  // -1: left, front, down
  void distance(const Plane& from, const Plane& to, const Parameter& length);
  void middle(const Plane& first, const Plane& middle, const Plane& last);
  // Two that stay as far apart as the parameter says, with another one in their middle.
  std::pair<Plane, Plane> beside(const char* first, const char* last, const Plane& middle, const Parameter& apart);

  // Parameters of the family's types
  Parameter width() const { return known(BuiltInParameter::FAMILY_WIDTH_PARAM); }  // of doors and windows
  Parameter height() const { return known(BuiltInParameter::FAMILY_HEIGHT_PARAM); }
  Parameter thickness(double inches, double millimetres) const {  // of leaves and panes
    const Parameter own = known(BuiltInParameter::FAMILY_THICKNESS_PARAM);
    manager_->Set(own, size(inches, millimetres));
    return own;
  }
  Parameter reach() const { return known(BuiltInParameter::INSTANCE_LENGTH_PARAM); }  // of columns and beams
  double value(const Parameter& length) const { return *manager_->get_CurrentType()->AsDouble(length); }
  Parameter parameter(const char* name) const { return manager_->get_Parameter(String(name)); }
  Parameter length(const char* name, double feet);
  Parameter length(const char* name, double inches, double millimetres) {
    return length(name, size(inches, millimetres));
  }
  Parameter formula(const char* name, ParameterType type, const char* text);
  // Of which each instance has a value of its own
  Parameter ownLength(const char* name, double inches, double millimetres);
  Parameter ownAngle(const char* name, double radians);
  Parameter ownFormula(const char* name, const char* text, ParameterType type = ParameterType::Length);
  Parameter hostThickness(const char* name);  // of the wall in which each instance stands
  void drive(const Ref<Element>& element, BuiltInParameter property, const Parameter& by);
  void material(const char* name, const char* material, const std::vector<Ref<Element>>& forms);
  // One type for each row: its values of the parameters, in inches and in millimetres. They name it, if nothing else
  // does.
  struct Size {
    std::vector<double> inches, millimetres;
    const char* name = nullptr;
  };
  void types(std::initializer_list<Parameter> parameters, std::initializer_list<Size> sizes);
  void opens(const char* how);                             // of doors and windows: all their types say so
  void bears(Structure::StructuralMaterialType material);  // of columns and beams

  // Solids and voids. Lines that lie in a reference plane stay in it.
  using Corners = std::array<Plane, 4>;  // left, right, bottom, top; or left, right, front, back
  using Outline = std::vector<XYZ>;
  Ref<Extrusion> upright(const Outline& outline, double from, double to, bool isSolid = true);  // along y
  Ref<Extrusion> upright(const Corners& between, double from, double to, bool isSolid = true);
  Ref<Extrusion> frame(const Corners& around, const Corners& within, double from, double to);  // along y
  Ref<Extrusion> level(const Corners& between, double from, double to);                        // along z
  Ref<Extrusion> rim(const Corners& around, const Corners& within, double from, double to);    // along z
  Ref<Extrusion> block(const XYZ& from, const XYZ& to);                                        // of fixed measures
  Ref<Revolution> round(const Plane& edge, const Plane& foot, const Plane& top);  // about the family's middle
  Ref<Extrusion> beam(const Corners& between);  // from its start along x; front, back, bottom, top
  // A profile square to a way through the family's middle, drawn out along that as far as the parameters say; without
  // the first from where it lies.
  Ref<Extrusion> drawOut(const Ref<CurveArrArray>& profile, const Ref<SketchPlane>& plane, const Parameter& back,
                         const Parameter& ahead);
  Ref<SketchPlane> across(const XYZ& way) const;
  // The same, for a way that turns about the upright middle: it leads to the right, and to the back at a right angle.
  Ref<SketchPlane> across(const Parameter& angle);
  // What lies as far apart as the width, to both sides of that way, stays so when the way turns.
  void keepApart(const Ref<Sketch>& sketch, const Parameter& angle, const Parameter& width);
  // Turned about an upright axis to the right of the middle, from there towards the front.
  Ref<Revolution> bend(const Ref<CurveArrArray>& profile, const Plane& axis, const Parameter& angle);
  Ref<CurveArrArray> circle(const XYZ& across, const Parameter& radius) const;
  static Ref<CurveArrArray> loop(const Outline& outline);
  Ref<CurveArrArray> oval(const Outline& corners) const;  // with half circles beside the level sides
  Ref<Blend> funnel(const XYZ& way, const Ref<CurveArrArray>& from, const Ref<CurveArrArray>& to,
                    const Parameter& length);
  void holdRadius(const Ref<Sketch>& sketch, const Parameter& radius);  // of the circle in it
  // Evenly spread upwards, as many as the parameter says: the last one lies in the plane.
  void row(const Ref<Extrusion>& first, const Plane& last, const Parameter& count);
  void settle(const Ref<Sketch>& sketch);  // lines that lie in planes stay in them
  void settle(const Ref<Curve>& curve, const XYZ& drawnFrom);
  // Where runs are joined: in the middle of the plane face that looks there.
  Ref<Reference> face(const Ref<Element>& form, const XYZ& normal) const;
  Ref<Creation::FamilyItemFactory> create() const { return create_; }
  Ref<Document> document() const { return document_; }
  Ref<Extrusion> beam(const std::vector<Outline>& section);         // the same, as its sections say
  void truss(const XYZ& from, const XYZ& to, TrussCurveType role);  // a member, seen from the front
  // Of what is flat: a profile, a symbol. No subcategory: lines as usual.
  void outline(const Outline& corners, const char* subcategory = nullptr);
  void line(const Ref<Curve>& line, const char* subcategory = nullptr);
  // So many millimetres high, its middle at the point's height; broken where it is wider than that. 0: as wide as it
  // is.
  Ref<TextNote> text(const XYZ& at, double height, TextAlignFlags align, const char* words, double width = 0);
  // The same, but it says something of the sheet on which it stands.
  void label(const XYZ& at, double height, TextAlignFlags align, BuiltInParameter says, const char* sample,
             double width = 0);
  void hide(const Ref<GenericForm>& form);         // others only end at it
  void hideInPlans(const Ref<GenericForm>& form);  // a symbol takes its place
  // For plans. No subcategory: lines as usual.
  void symbol(const Ref<Curve>& line, const char* subcategory = nullptr);
  void controls();                     // users can flip it both ways
  void guide(const Ref<Curve>& line);  // nobody sees it, but others end where it does
private:
  std::map<std::string, std::vector<Ref<PlanarFace>>> rulers_;  // the ends of forms as long as the width of that name
  Parameter known(BuiltInParameter parameter) const { return manager_->get_Parameter(parameter); }
  Ref<Extrusion> extrude(const std::vector<Outline>& outlines, const XYZ& way, double from, double to, bool isSolid);
  void draw(const Ref<Curve>& line, const Ref<GraphicsStyle>& style);
  Ref<SketchPlane> hinged(const XYZ& from, const Parameter& angle);
  Ref<PlanarFace> planeFace(const Ref<Element>& form, const XYZ& normal) const;
  Parameter add(const char* name, ParameterType type, bool isOwn);
};

// Where a plane stands that is square to the axis.
inline double x(const Draft::Plane& plane) { return plane->get_FreeEnd().get_X(); }
inline double y(const Draft::Plane& plane) { return plane->get_FreeEnd().get_Y(); }
inline double z(const Draft::Plane& plane) { return plane->get_FreeEnd().get_Z(); }

// A family: the template that it begins with, and how it is drawn.
struct Program {
  const char *name, *from;
  void (*draw)(Draft& d);
};
using Programs = std::vector<Program>;  // of one file

}  // namespace library
