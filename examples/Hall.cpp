// A hall of steel, as an engineer hands it over: columns on footings, girders, joists that beam systems lay, roof
// trusses and bracing, and a sheet with its framing plan, an elevation, a view, and how much steel there is to be cut.
// It is built in every new project and drawn when that is saved.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <tarsil/DB/Structure.h>
#include <cmath>
#include <cstdio>
#include <map>
#include <string>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;
using Structure::StructuralType;

template<class P> static std::vector<Ref<P>> all(const Ref<Document>& document) {
  std::vector<Ref<P>> elements;
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<P>()) elements.push_back(as<P>(e));
  return elements;
}
template<class P> static Ref<P> named(const Ref<Document>& document, const char* name) {
  for (const Ref<P>& e : all<P>(document))
    if (e->get_Name() == String(name)) return e;
  return nullptr;
}

struct Hall {
  static constexpr int kAlong = 5, kAcross = 4;  // bays
  static constexpr double kBay = 24, kFloor = 14, kRoof = 28;

  const Ref<Document> document;
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1"), floor = named<Level>(document, "Level 2");
  Ref<Level> roof{};
  Ref<ViewPlan> framing{};

  Ref<FamilySymbol> type(const char* family, const char* name) const {
    for (const Ref<FamilySymbol>& t : all<FamilySymbol>(document))
      if (t->get_Family()->get_Name() == String(family) && t->get_Name() == String(name)) return t;
    return nullptr;
  }
  static XYZ at(int x, int y, double z) { return {x * kBay, y * kBay, z}; }

  void addLevels() {
    floor->set_Elevation(kFloor);
    roof = create->NewLevel(kRoof);
    roof->set_Name("Roof");
    framing = named<ViewPlan>(document, "Level 2");
  }
  void addGrids() const {
    constexpr double kBeyond = 10;
    for (int x = 0; x <= kAlong; ++x)
      create->NewGrid(Line::get_Bound(at(x, 0, 0) - XYZ(0, kBeyond, 0), at(x, kAcross, 0) + XYZ(0, kBeyond, 0)))
          ->set_Name(std::to_string(x + 1));
    for (int y = 0; y <= kAcross; ++y)
      create->NewGrid(Line::get_Bound(at(0, y, 0) - XYZ(kBeyond, 0, 0), at(kAlong, y, 0) + XYZ(kBeyond, 0, 0)))
          ->set_Name(std::string(1, char('A' + y)));
  }

  // Those of the outer walls and of the middle row carry the roof.
  void addColumns() const {
    const auto column = type("Steel tube column", "10 in"), footing = type("Isolated footing", "72 x 72 x 24 in");
    for (int x = 0; x <= kAlong; ++x)
      for (int y = 0; y <= kAcross; ++y) {
        create->NewFamilyInstance(at(x, y, 0), footing, ground, StructuralType::Footing);
        const auto made = create->NewFamilyInstance(at(x, y, 0), column, ground, StructuralType::Column);
        if (y % 2 == 0) made->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_PARAM)->Set(roof->get_Id());
      }
  }
  void beam(const XYZ& from, const XYZ& to, const Ref<FamilySymbol>& type, const Ref<Level>& level) const {
    create->NewFamilyInstance(Line::get_Bound(from, to), type, level, StructuralType::Beam);
  }
  void addFloor() const {
    const auto girder = type("Steel beam", "8 x 16 in"), joist = type("Steel beam", "6 x 12 in");
    for (int y = 0; y <= kAcross; ++y)
      for (int x = 0; x < kAlong; ++x) beam(at(x, y, kFloor), at(x + 1, y, kFloor), girder, floor);
    for (int x = 0; x <= kAlong; ++x)
      for (int y = 0; y < kAcross; ++y) beam(at(x, y, kFloor), at(x, y + 1, kFloor), joist, floor);
    for (int x = 0; x < kAlong; ++x)
      for (int y = 0; y < kAcross; ++y) {
        const auto bay = New<CurveArray>();
        const XYZ corners[] = {at(x, y, 0), at(x + 1, y, 0), at(x + 1, y + 1, 0), at(x, y + 1, 0)};
        for (int i = 0; i < 4; ++i) bay->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
        const auto system = create->NewBeamSystem(bay, floor, XYZ(0, 1, 0), false);
        system->set_BeamType(joist);
        system->set_LayoutRule(New<LayoutRuleFixedNumber>(3));
      }
  }
  void addRoof() const {
    const auto truss = as<Structure::TrussType>(type("Flat truss", "Flat truss"));
    const auto plane = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), at(0, 0, kRoof)));
    for (int x = 0; x <= kAlong; ++x)
      for (int y = 0; y < kAcross; y += 2)
        create->NewTruss(truss, plane, Line::get_Bound(at(x, y, kRoof), at(x, y + 2, kRoof)));
  }
  void addBraces() const {  // a cross in the middle of each long side, in both storeys
    const auto tube = type("Steel tube", "4 in");
    for (const int y : {0, kAcross})
      for (const auto& [low, high] : {std::pair(0.0, kFloor), std::pair(kFloor, kRoof)})
        for (const bool rises : {false, true})
          create->NewFamilyInstance(Line::get_Bound(at(2, y, rises ? low : high), at(3, y, rises ? high : low)), tube,
                                    ground, StructuralType::Brace);
  }

  // How many pieces of each type there are to be cut, and how long they are.
  std::string listSteel() const {
    std::map<std::string, std::pair<int, double>> steel;
    for (const Ref<FamilyInstance>& e : all<FamilyInstance>(document))
      if (const auto length = e->get_Parameter(BuiltInParameter::STRUCTURAL_FRAME_CUT_LENGTH)) {
        const Ref<FamilySymbol> type = e->get_Symbol();
        auto& [count, feet] = steel[type->get_Family()->get_Name() + ", " + type->get_Name()];
        ++count, feet += length->AsDouble();
      }
    std::string list = "Steel to be cut\n";
    for (const auto& [name, sum] : steel) {
      char line[120];
      std::snprintf(line, sizeof line, "\n%s: %d pieces, %.0f ft", name.c_str(), sum.first, sum.second);
      list += line;
    }
    return list;
  }

  Ref<ViewSection> elevation() const {  // of the long side, from outside
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({0, -1, 0});
    upright->set_Origin({0, -6, 0});
    box->set_Transform(upright);
    box->set_Min({-8, -6, -12});
    box->set_Max({kAlong * kBay + 8, kRoof + 10, 0});
    return create->NewViewSection(box);
  }
  void addSheet() const {
    const Ref<ViewSheet> sheet = create->NewViewSheet(type("Title block", "A1"));
    sheet->set_Name("Framing plan, elevation and view");
    document->get_ProjectInformation()->set_Name("Hall");
    const auto side = elevation();
    const auto space = named<View3D>(document, "{3D}");
    for (const Ref<View>& view : std::initializer_list<Ref<View>>{framing, side, space}) view->set_Scale(125);
    sheet->AddView(framing, {0.7, 1.35});
    sheet->AddView(side, {0.7, 0.45});
    sheet->AddView(space, {1.95, 1.3});
    create->NewTextNote(sheet, {1.45, 0.5, 0}, {1, 0, 0}, {0, 1, 0}, 0.8, TextAlignFlags::TEF_ALIGN_LEFT, listSteel());
  }

  void build() {
    Transaction transaction(document, "Build the hall");
    transaction.Start();
    addLevels();
    addGrids();
    addColumns();
    addFloor();
    addRoof();
    addBraces();
    document->Regenerate();
    addSheet();
    transaction.Commit();
  }
};

static void draw(const Ref<Document>& document) {
  std::vector<ElementId> sheets;
  for (const Ref<ViewSheet>& sheet : all<ViewSheet>(document)) sheets.push_back(sheet->get_Id());
  if (sheets.empty()) return;
  const auto options = New<ImageExportOptions>();
  const std::string path = document->get_PathName();
  options->set_FilePath(path.substr(0, path.rfind('.')));
  options->set_ExportRange(ExportRange::SetOfViews);
  options->SetViewsAndSheets(sheets);
  options->set_PixelSize(3000);
  document->ExportImage(options);
}

class HallAddIn : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentCreated([](auto&, const Ref<DocumentCreatedEventArgs>& args) {
      if (!args->get_Document()->get_IsFamilyDocument()) Hall{args->get_Document()}.build();
    });
    application->add_DocumentSavedAs(
        [](auto&, const Ref<DocumentSavedAsEventArgs>& args) { draw(args->get_Document()); });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(HallAddIn, "Hall", "c2b7f3a8-91de-4f05-a6cb-7d18e04b5a62", "Tarsil examples")
