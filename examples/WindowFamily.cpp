// A window of one's own. In every new family of windows this add-in draws one whose measures follow from each other.
// Saved as "Oak window.tarsilf", it stands 200 times in every new project. When that is saved, the windows change in
// both ways: by the values of a type, and by editing the family. window.script does all this.
#include <tarsil/ApplicationServices.h>
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <array>
#include <cmath>
#include <cstdio>
#include <string>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;

// Three events share the work. A new window family is drawn from planes, labelled dimensions and
// formulas and given three sizes; a new project loads the saved family and gets its house; saving
// that project under a new name changes two types, adds a sill to the family and loads it again.
// describe prints counts, volumes and areas after these stages and on opening, so that they can be
// compared. The changes run through this helper, each in a transaction of its own, which must be
// over before the family is opened for editing.
template<class F> static void change(const Ref<Document>& document, const char* what, F change) {
  Transaction transaction(document, what);
  transaction.Start();
  change();
  transaction.Commit();
}

// --- the family

class WindowDrawing {
  using Plane = Ref<ReferencePlane>;
  using Parameter = Ref<FamilyParameter>;
  struct Planes {  // upright on the left and on the right, level below and above
    Plane left, right, foot, head;
    // Begins with the foot and goes around by right, head and left. draw relies on the foot being
    // first: the sweep places its profile on curve 0.
    std::array<XYZ, 4> corners() const {
      const double x0 = left->get_FreeEnd().get_X(), x1 = right->get_FreeEnd().get_X(),
                   z0 = foot->get_FreeEnd().get_Z(), z1 = head->get_FreeEnd().get_Z();
      return {XYZ(x0, 0, z0), XYZ(x1, 0, z0), XYZ(x1, 0, z1), XYZ(x0, 0, z1)};
    }
  };

  const Ref<Document> document_;
  const Ref<Creation::FamilyItemFactory> create_ = document_->get_FamilyCreate();
  const Ref<FamilyManager> manager_ = document_->get_FamilyManager();
  const Ref<View> view_ = named<View3D>(document_, "{3D}");  // dimensions run in any direction there
  // Its normal is Y and it passes through the origin, so sketches stand upright in x and z, and
  // extrusions grow along Y.
  const Ref<SketchPlane> upright_ = create_->NewSketchPlane(New<DB::Plane>(XYZ(0, 1, 0), XYZ()));

  // False makes it a parameter of the type, not of the single window.
  Parameter add(const char* name, ParameterType type) const {
    return manager_->AddParameter(name, BuiltInParameterGroup::PG_GEOMETRY, type, false);
  }
  Parameter length(const char* name, double feet) const {
    const Parameter made = add(name, ParameterType::Length);
    manager_->Set(made, feet);
    return made;
  }
  // The names in the text have to exist already, which fixes the order of the calls in draw.
  Parameter formula(const char* name, ParameterType type, const char* text) const {
    const Parameter made = add(name, type);
    manager_->SetFormula(made, text);
    return made;
  }
  void drive(const Ref<Element>& form, BuiltInParameter what, const Parameter& by) const {
    manager_->AssociateElementParameterToFamilyParameter(form->get_Parameter(what), by);
  }
  void paint(const Ref<Element>& form, const char* parameter, const char* material, const Ref<Color>& color,
             int transparency) const {
    const auto made = document_->get_Settings()->get_Materials()->AddGeneric(material);
    made->set_Color(color);
    made->set_Transparency(transparency);
    const Parameter used = add(parameter, ParameterType::Material);
    manager_->Set(used, made->get_Id());
    drive(form, BuiltInParameter::MATERIAL_ID_PARAM, used);
  }

  Plane plane(const char* name) const { return named<ReferencePlane>(document_, name); }
  // A plane that stays as far from another one as the parameter says.
  Plane beside(const Plane& from, const XYZ& way, const Parameter& away) const {
    // The value of the current type gives the first position; the labelled dimension then keeps
    // the distance equal to the parameter. From a left plane at x = -1 with a frame of 0.25, the
    // new one stands at -0.75.
    const XYZ aside = way * *manager_->get_CurrentType()->AsDouble(away);
    const Plane made = create_->NewReferencePlane(from->get_BubbleEnd() + aside, from->get_FreeEnd() + aside,
                                                  from->get_Plane()->get_YVec(), view_);
    const auto both = New<ReferenceArray>();
    both->Append(from->get_Reference());
    both->Append(made->get_Reference());
    create_->NewLinearDimension(view_, Line::get_Unbound(from->get_FreeEnd(), way), both)->set_Label(away);
    return made;
  }
  // The lines that lie in one of the planes stay in it.
  void hold(const Ref<Sketch>& sketch, std::initializer_list<Plane> planes) const {
    for (const Ref<CurveArray>& loop : sketch->get_Profile())
      for (const Ref<Curve>& line : loop)
        for (const Plane& plane : planes) {
          const auto isIn = [&](int end) {
            const XYZ away = line->get_EndPoint(end) - plane->get_FreeEnd();
            // This is the distance from the plane along its normal. Both ends must have none: the
            // foot line touches the left plane with one end, but it is the foot plane that has to
            // hold it.
            return std::abs(away.DotProduct(plane->get_Normal())) < 1e-9;
          };
          if (isIn(0) && isIn(1)) create_->NewAlignment(view_, plane->get_Reference(), line->get_Reference());
        }
  }
  static Ref<CurveArray> outline(const std::array<XYZ, 4>& corners) {
    const auto lines = New<CurveArray>();
    for (std::size_t i = 0; i < 4; ++i) lines->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
    return lines;
  }
  static Ref<CurveArrArray> loopOf(const std::array<XYZ, 4>& corners) {
    const auto loops = New<CurveArrArray>();
    loops->Append(outline(corners));
    return loops;
  }
  Ref<Extrusion> pane(const Planes& p, const Parameter& thickness) const {
    // The number sets the first depth; drive below makes the end follow the parameter, and hold
    // ties the sides to the planes.
    const auto made = create_->NewExtrusion(true, loopOf(p.corners()), upright_,
                                            *manager_->get_CurrentType()->AsDouble(thickness));
    hold(made->get_Sketch(), {p.left, p.right, p.foot, p.head});
    drive(made, BuiltInParameter::EXTRUSION_END_PARAM, thickness);
    return made;
  }

public:
  explicit WindowDrawing(const Ref<Document>& document) : document_(document) {}

  // The template brings the width, the height, and a void between four planes, which cuts the wall.
  void draw() const {
    const Planes hole{plane("Left"), plane("Right"), plane("Foot"), plane("Head")};

    const Parameter width = length("Frame width", 0.25);
    length("Frame depth", 0.5);
    // For the type Small, 2 by 3 feet, the glass is 1.5 by 2.5, or 3.75 square feet, and its share
    // is 3.75 / 6, or 62.5 percent.
    formula("Glass width", ParameterType::Length, "Width - 2 * Frame width");
    formula("Glass height", ParameterType::Length, "Height - 2 * Frame width");
    formula("Glass area", ParameterType::Area, "Glass width * Glass height");
    formula("Share of glass", ParameterType::Number, "Glass area / (Width * Height)");
    const Parameter half = formula("Half of the depth", ParameterType::Length, "Frame depth / 2");
    // More than 4 feet, not 4 itself. Thickness, the text about panes and the bar all hang on
    // this: Medium at 3 feet has glass of 2.5 and stays single, Large at 5 has 4.5 and gets two
    // panes and the bar.
    const Parameter isWide = formula("Is wide", ParameterType::YesNo, "Glass width > 4 ft");
    const Parameter thickness = formula("Thickness of the glass", ParameterType::Length, "if(Is wide, 1 in, 0.5 in)");
    formula("Panes", ParameterType::Text, "if(Is wide, \"two\", \"one\")");

    // The frame: a rectangle that goes around the hole. It is drawn where its way begins, above the middle of the foot.
    const double w = *manager_->get_CurrentType()->AsDouble(width), d = *manager_->get_CurrentType()->AsDouble(half);
    // The profile reaches from 0 to w across the frame and d to each side in depth. These numbers
    // give its first size; the planes below take over.
    const auto section = New<CurveLoopsProfile>(loopOf({XYZ(0, -d, 0), XYZ(w, -d, 0), XYZ(w, d, 0), XYZ(0, d, 0)}));
    const Ref<Sweep> frame = create_->NewSweep(true, outline(hole.corners()), upright_, section, 0,
                                               ProfilePlaneLocation::MidPoint);
    const Plane middle = plane("Center (Front/Back)");
    // One frame width inside the hole on each side. The glass and the bar are bound to these
    // planes, so a broader frame makes both smaller.
    const Planes inner{beside(hole.left, {1, 0, 0}, width), beside(hole.right, {-1, 0, 0}, width),
                       beside(hole.foot, {0, 0, 1}, width), beside(hole.head, {0, 0, -1}, width)};
    hold(frame->get_PathSketch(), {hole.left, hole.right, hole.foot, hole.head});
    // The profile is held at the foot, where it is drawn: by the foot and the plane above it for
    // the width, and by two new planes half a depth before and behind the middle.
    hold(frame->get_ProfileSketch(),
         {hole.foot, inner.foot, beside(middle, {0, -1, 0}, half), beside(middle, {0, 1, 0}, half)});
    paint(frame, "Frame material", "Oak", New<Color>(196, 154, 104), 0);

    paint(pane(inner, thickness), "Glass", "Window glass", New<Color>(176, 208, 220), 70);

    // A bar divides wide windows.
    const XYZ aside(0.1, 0, 0), foot(0, 0, inner.foot->get_FreeEnd().get_Z()),
        head(0, 0, inner.head->get_FreeEnd().get_Z());
    const auto bar = create_->NewExtrusion(true, loopOf({foot - aside, foot + aside, head + aside, head - aside}),
                                           upright_, d);
    hold(bar->get_Sketch(), {inner.foot, inner.head});
    drive(bar, BuiltInParameter::EXTRUSION_END_PARAM, half);
    // The bar exists in each type and is hidden where the glass is not wide.
    drive(bar, BuiltInParameter::IS_VISIBLE_PARAM, isWide);
    // paint has made this parameter with the frame, so bar and frame share one material.
    drive(bar, BuiltInParameter::MATERIAL_ID_PARAM, manager_->get_Parameter("Frame material"));
  }

  void addTypes() const {
    struct Size {
      const char* name;
      double width, height;
    };
    const auto set = [&](BuiltInParameter what, double feet) { manager_->Set(manager_->get_Parameter(what), feet); };
    manager_->RenameCurrentType("Small");  // the template's own
    for (const Size& size : {Size{"Small", 2, 3}, {"Medium", 3, 4}, {"Large", 5, 5}}) {
      // Small is the renamed current type and needs no new one. NewType makes its type the current
      // one, and set writes into that.
      if (manager_->get_CurrentType()->get_Name() != String(size.name)) manager_->NewType(size.name);
      set(BuiltInParameter::FAMILY_WIDTH_PARAM, size.width);
      set(BuiltInParameter::FAMILY_HEIGHT_PARAM, size.height);
    }
  }

  void addSill() const {  // a board that reaches out of the wall, as wide as the window
    const Plane left = plane("Left"), right = plane("Right");
    const XYZ from(left->get_FreeEnd().get_X(), 0, 0), to(right->get_FreeEnd().get_X(), 0, 0), up(0, 0, 0.1);
    const auto sill = create_->NewExtrusion(true, loopOf({from, to, to + up, from + up}), upright_, 1);
    // The ends are held, so the sill follows the width; its height of 0.1 and depth of 1 foot are
    // fixed.
    hold(sill->get_Sketch(), {left, right});
  }
};

// --- the building

static Ref<FamilySymbol> typeOf(const Ref<Family>& family, const char* name) {
  for (const Ref<FamilySymbol>& type : family->get_Symbols())
    if (type->get_Name() == String(name)) return type;
  return nullptr;
}

// Five storeys with four walls each, and ten windows in every wall.
static void build(const Ref<Document>& document, const Ref<Family>& family) {
  const Ref<Creation::Document> create = document->get_Create();
  const XYZ corners[] = {{0, 0, 0}, {0, 80, 0}, {80, 80, 0}, {80, 0, 0}};  // the outer side lies on the left
  const Ref<FamilySymbol> types[] = {typeOf(family, "Small"), typeOf(family, "Medium"), typeOf(family, "Large")};
  const Ref<WallType> type = named<WallType>(document, "Outer wall 14 in");
  std::vector<Ref<Creation::FamilyInstanceCreationData>> windows;
  for (int storey = 0; storey < 5; ++storey) {
    const XYZ up(0, 0, storey * 10);
    // The ground storey uses the level that the project brings; the others get one at 10, 20, 30
    // and 40 feet.
    const Ref<Level> level = storey ? create->NewLevel(storey * 10) : all<Level>(document).front();
    for (int side = 0; side < 4; ++side) {
      const XYZ from = corners[side] + up, to = corners[(side + 1) % 4] + up;
      const Ref<Wall> wall = create->NewWall(Line::get_Bound(from, to), type, level, 10, 0, false, false);
      // Each wall of 80 feet is split into ten fields of 8, with a window in the middle of each:
      // at 4, 12 and so on to 76, 3 feet above the level. The types take turns, so a wall has 4
      // small, 3 medium and 3 large ones, the house 80, 60 and 60.
      for (int i = 0; i < 10; ++i)
        windows.push_back(New<Creation::FamilyInstanceCreationData>(
            from + (to - from) * ((i + 0.5) / 10) + XYZ(0, 0, 3), types[i % 3], wall, level,
            Structure::StructuralType::NonStructural));
    }
  }
  create->NewFamilyInstances(windows);
}

static double volumeOf(const Ref<FamilyInstance>& window) {
  double volume = 0;
  // The original geometry is the window's own, before joins and cuts with its surroundings, so the
  // sum is the material of the window alone.
  const auto shape = window->GetOriginalGeometry(New<Options>());
  for (const Ref<GeometryObject>& part : shape->get_Objects())
    if (const auto solid = as<Solid>(part)) volume += solid->get_Volume();
  return volume;
}

static void describe(const char* when, const Ref<Document>& document, const Ref<Family>& family) {
  std::printf("%s\n", when);
  for (const char* name : {"Small", "Medium", "Large"}) {
    const Ref<FamilySymbol> type = typeOf(family, name);
    int count = 0;
    double volume = 0;
    for (const Ref<FamilyInstance>& window : all<FamilyInstance>(document))
      if (window->get_Symbol()->get_Id() == type->get_Id()) ++count, volume += volumeOf(window);
    std::printf("  %3d %-6s  %7.3f cubic feet, %2.0f%% glass, %s\n", count, name, volume,
                type->get_Parameter("Share of glass")->AsDouble() * 100,
                type->get_Parameter("Panes")->AsString().c_str());
  }
  double area = 0;
  // This area is net of the openings, so it shrinks when the windows grow.
  for (const Ref<Wall>& wall : all<Wall>(document))
    area += wall->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
  std::printf("  %.1f square feet of walls\n", area);
}

static std::vector<ElementId> idsOf(const Ref<Document>& document) {
  std::vector<ElementId> ids;
  for (const Ref<FamilySymbol>& type : all<FamilySymbol>(document)) ids.push_back(type->get_Id());
  for (const Ref<FamilyInstance>& window : all<FamilyInstance>(document)) ids.push_back(window->get_Id());
  return ids;
}

static void buildHouse(const Ref<Document>& document) {
  Ref<Family> family;
  change(document, "Build a house", [&] {
    document->LoadFamily("Oak window.tarsilf", family);
    build(document, family);
  });
  describe("A house with 200 windows", document, family);
}

static void changeWindows(const Ref<Document>& document, const Ref<Family>& family) {
  // Taken before the first change, to be compared at the end; equal means the same ids in the same
  // order.
  const std::vector<ElementId> before = idsOf(document);
  change(document, "Change two types", [&] {
    typeOf(family, "Medium")->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM)->Set(6.0);
    // The glass of Large is now 5 - 2 * 0.5 = 4 feet wide, which is no longer more than 4, so it
    // falls back to one pane without a bar. Medium has 5.5 and becomes wide.
    typeOf(family, "Large")->get_Parameter("Frame width")->Set(0.5);
  });
  describe("Medium windows are 6 feet wide, large ones have broad frames", document, family);

  // Gives a separate document with a copy of the family; the sill reaches the project when that is
  // loaded again, and closing with false does not save the copy.
  const Ref<Document> drawing = document->EditFamily(family);
  change(drawing, "Add a sill", [&] { WindowDrawing(drawing).addSill(); });
  change(document, "Load the family again", [&] { drawing->LoadFamily(document, New<TarsilUIFamilyLoadOptions>()); });
  drawing->Close(false);
  describe("All windows have a sill", document, family);
  std::puts(idsOf(document) == before ? "  They are the same elements" : "  They are others");
}

static Ref<Family> windowsOf(const Ref<Document>& document) {  // null: it is no house with such windows, or not open
  return !document || document->get_IsFamilyDocument() ? nullptr : named<Family>(document, "Oak window");
}

class WindowFamily : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentCreated([](auto&, const Ref<Events::DocumentCreatedEventArgs>& args) {
      const Ref<Document> document = args->get_Document();
      if (!document->get_IsFamilyDocument()) return buildHouse(document);
      if (!(document->get_OwnerFamily()->get_FamilyCategory()->get_Id() == BuiltInCategory::OST_Windows)) return;
      change(document, "Draw a window", [&] {
        // The drawing comes first, with the sizes the template brings, so that the new types move
        // finished planes and formulas.
        const WindowDrawing window(document);
        window.draw();
        window.addTypes();
      });
    });
    application->add_DocumentSavedAs([](auto&, const Ref<Events::DocumentSavedAsEventArgs>& args) {
      if (const Ref<Family> family = windowsOf(args->get_Document())) changeWindows(args->get_Document(), family);
    });
    application->add_DocumentOpened([](auto&, const Ref<Events::DocumentOpenedEventArgs>& args) {
      if (const Ref<Family> family = windowsOf(args->get_Document())) describe("Opened", args->get_Document(), family);
    });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(WindowFamily, "Window family", "5e1c8a37-90d2-4b6f-a3f4-17c2b86e4d05", "Tarsil examples")
