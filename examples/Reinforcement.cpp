// Concrete with its bars: a wall and a beam carry a slab with an opening. A sheet shows a section, the bars without
// their concrete, and a list of all bars. It is built in every new project and drawn when that is saved.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <tarsil/DB/Structure.h>
#include <cstdio>
#include <string>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;
using namespace Vantrel::Tarsil::DB::Structure;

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
static Ref<CurveArray> loop(double left, double front, double right, double back, double height) {
  const XYZ corners[] = {{left, front, height}, {right, front, height}, {right, back, height}, {left, back, height}};
  const auto curves = New<CurveArray>();
  for (int i = 0; i < 4; ++i) curves->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
  return curves;
}

struct Storey {
  static constexpr double length = 20, width = 14, top = 10, thick = 1, inch = 1 / 12.0, cover = 1.5 * inch;
  const Ref<Document> document;
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1"), upper = named<Level>(document, "Level 2");
  Ref<Wall> wall{};
  Ref<FamilyInstance> beam{};
  Ref<Floor> slab{};

  Ref<FamilySymbol> type(const char* family, const char* name) const {
    for (const Ref<FamilySymbol>& t : all<FamilySymbol>(document))
      if (t->get_Family()->get_Name() == String(family) && t->get_Name() == String(name)) return t;
    return nullptr;
  }
  Ref<RebarBarType> bar(const char* name) const { return named<RebarBarType>(document, name); }

  void addConcrete() {
    wall = create->NewWall(Line::get_Bound({0, 4 * inch, 0}, {length, 4 * inch, 0}),
                           named<WallType>(document, "Concrete wall 8 in"), ground, top - thick, 0, false, true);
    const double middle = width - 0.5;
    beam = create->NewFamilyInstance(Line::get_Bound({0, middle, top - thick}, {length, middle, top - thick}),
                                     type("Concrete beam", "12 x 24 in"), upper, StructuralType::Beam);
    slab = create->NewFloor(loop(0, 0, length, width, top), nullptr, upper, true);
    create->NewOpening(slab, loop(5, 5, 9, 9, top), true);
  }

  // Along the wall or the beam: the first bar at one end, the last one at the other.
  void spread(const Ref<Rebar>& bars, double spacing) const {
    bars->SetLayoutAsMaximumSpacing(spacing, length - 2 * cover - inch, true, true, true);
  }
  Ref<Rebar> straight(const Ref<Element>& host, const char* size, const XYZ& normal, const XYZ& from,
                      const XYZ& to) const {
    return Rebar::CreateFromCurves(document, RebarStyle::Standard, bar(size), nullptr, nullptr, host, normal,
                                   {Line::get_Bound(from, to)}, RebarHookOrientation::Left, RebarHookOrientation::Left,
                                   true, true);
  }
  void addBarsOfBeam() const {
    // A stirrup fills the beam up to its covers; it takes hold of them, and of the ends by its layout.
    const double low = top - thick - 2 + cover, high = top - thick - cover, start = cover + inch / 2;
    const Ref<Rebar> stirrups = Rebar::CreateFromRebarShape(document, named<RebarShape>(document, "Closed stirrup"),
                                                            bar("Bar 0.375 in"), beam, {start, width - 1 + cover, low},
                                                            {0, 1 - 2 * cover, 0}, {0, 0, high - low});
    spread(stirrups, 0.75);
    const double inner = cover + inch;
    for (const double height : {low + inch, high - inch}) {
      const Ref<Rebar> bars = straight(beam, height < 8 ? "Bar 1 in" : "Bar 0.625 in", {0, 1, 0},
                                       {cover, width - 1 + inner, height}, {length - cover, width - 1 + inner, height});
      bars->SetLayoutAsFixedNumber(height < 8 ? 4 : 2, 1 - 2 * inner, true, true, true);
    }
  }
  void addBarsOfWall() const {
    for (const double y : {cover + inch / 4, 8 * inch - cover - inch / 4}) {
      spread(straight(wall, "Bar 0.5 in", {1, 0, 0}, {cover + inch / 2, y, cover},
                      {cover + inch / 2, y, top - thick - cover}),
             1);
      const double inside = y + (y < 4 * inch ? inch / 2 : -inch / 2);
      straight(wall, "Bar 0.5 in", {0, 0, 1}, {cover, inside, cover + inch / 4},
               {length - cover, inside, cover + inch / 4})
          ->SetLayoutAsMaximumSpacing(1, top - thick - 2 * cover - inch / 2, true, true, true);
    }
  }
  void addBarsOfSlab() const {
    const Ref<AreaReinforcement> mesh = create->NewAreaReinforcement(slab, loop(0, 0, length, width, top), {1, 0, 0});
    for (const BuiltInParameter layer :
         {BuiltInParameter::REBAR_SYSTEM_ACTIVE_BOTTOM_DIR_1, BuiltInParameter::REBAR_SYSTEM_ACTIVE_BOTTOM_DIR_2})
      mesh->get_Parameter(layer)->Set(1);
  }

  Ref<ViewSection> cut() const {  // looks west, from the middle of the opening
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    upright->set_BasisX({0, 1, 0});
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({1, 0, 0});
    upright->set_Origin({7, 0, 0});
    box->set_Transform(upright);
    box->set_Min({-1, -1, -6});
    box->set_Max({width + 1, top + 1, 0});
    return create->NewViewSection(box);
  }
  Ref<View3D> cage() const {  // the bars alone
    const Ref<View3D> view = create->NewView3D({-1, 1.4, -0.9});
    const auto concrete = New<ElementSet>();
    for (const Ref<Element>& e : std::initializer_list<Ref<Element>>{wall, beam, slab}) concrete->Insert(e);
    view->Hide(concrete);
    for (const Ref<Rebar>& bars : all<Rebar>(document)) bars->SetSolidInView(view, true);
    return view;
  }

  // --- the list: a row for each set, and for each length of the bars in the slab

  struct Row {
    std::string cells[5];
  };
  static std::string text(double value) {
    char digits[32];
    std::snprintf(digits, sizeof digits, "%.2f", value);
    return digits;
  }
  static Row rowOf(const std::string& mark, const std::string& shape, const std::string& bar, int count,
                   double length) {
    return {{mark, shape, bar, std::to_string(count), text(length)}};
  }
  std::vector<Row> listBars() const {
    std::vector<Row> rows{{{"Mark", "Shape", "Bar", "Count", "Length, ft"}}};
    for (const Ref<Rebar>& bars : all<Rebar>(document)) {
      const std::string mark = std::to_string(rows.size());
      bars->get_Parameter(BuiltInParameter::REBAR_ELEM_SCHEDULE_MARK)->Set(mark);
      rows.push_back(rowOf(mark, bars->get_RebarShape()->get_Name(), bars->get_BarType()->get_Name(),
                           bars->get_Quantity(), bars->get_Parameter(BuiltInParameter::REBAR_ELEM_LENGTH)->AsDouble()));
    }
    for (const Ref<AreaReinforcement>& mesh : all<AreaReinforcement>(document))
      for (int i = 0; i < mesh->get_NumBarDescriptions(); ++i) {
        const Ref<BarDescription> bars = mesh->get_BarDescription(i);
        rows.push_back(rowOf(std::to_string(rows.size()), "Layer " + std::to_string(bars->get_Layer() + 1),
                             bars->get_BarType()->get_Name(), bars->get_Count(), bars->get_Length()));
      }
    return rows;
  }
  void write(const Ref<ViewSheet>& sheet, const std::vector<Row>& rows, const XYZ& corner) const {
    constexpr double height = 0.025, columns[] = {0, 0.07, 0.24, 0.4, 0.48, 0.6};
    const auto line = [&](double fromX, double fromY, double toX, double toY) {
      create->NewDetailCurve(sheet, Line::get_Bound(corner + XYZ(fromX, fromY, 0), corner + XYZ(toX, toY, 0)));
    };
    const double depth = -height * double(rows.size());
    for (const double x : columns) line(x, 0, x, depth);
    double y = 0;
    line(0, y, columns[5], y);
    for (const Row& row : rows) {
      for (int i = 0; i < 5; ++i)
        create->NewTextNote(sheet, corner + XYZ(columns[i] + 0.008, y - 0.006, 0), {1, 0, 0}, {0, 1, 0},
                            columns[i + 1] - columns[i] - 0.016, TextAlignFlags::TEF_ALIGN_LEFT, row.cells[i]);
      y -= height;
      line(0, y, columns[5], y);
    }
  }
  void addSheet() const {
    const Ref<ViewSheet> sheet = create->NewViewSheet(type("Title block", "A2"));
    sheet->set_Name("Bars");
    document->get_ProjectInformation()->set_Name("A reinforced storey");
    const auto section = cut();
    section->set_Scale(20);
    for (const Ref<Rebar>& bars : all<Rebar>(document)) bars->SetUnobscuredInView(section, true);
    const auto space = cage();
    space->set_Scale(50);
    sheet->AddView(section, {0.6, 0.95});
    sheet->AddView(space, {0.6, 0.33});
    write(sheet, listBars(), {1.2, 1.25, 0});
  }

  void build() {
    Transaction transaction(document, "Build the storey");
    transaction.Start();
    addConcrete();
    addBarsOfBeam();
    addBarsOfWall();
    addBarsOfSlab();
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

class Reinforcement : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentCreated([](auto&, const Ref<DocumentCreatedEventArgs>& args) {
      if (!args->get_Document()->get_IsFamilyDocument()) Storey{args->get_Document()}.build();
    });
    application->add_DocumentSavedAs(
        [](auto&, const Ref<DocumentSavedAsEventArgs>& args) { draw(args->get_Document()); });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(Reinforcement, "Reinforcement", "a51c0e7b-8f24-4d6b-9b3e-60d8f2c7e914", "Tarsil examples")
