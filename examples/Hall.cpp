// A hall of steel, as an engineer hands it over: columns on footings, girders, joists that beam systems lay, roof
// trusses and bracing; what it has to bear, and how that is combined. A sheet shows its framing plan, an elevation, a
// view, what the analysis sees of it, and a list of the steel that is to be cut. It is built in every new project and
// drawn when that is saved.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <tarsil/DB/Structure.h>
#include <cmath>
#include <cstdio>
#include <map>
#include <string>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;
using namespace Vantrel::Tarsil::DB::Structure;

// Builds the model from the ground up and then documents it, all within the one transaction of
// build(). Grid indices become points through at(), so every part shares one raster. The steps
// hand results on through the members: addLevels sets the roof level and the framing plan, while
// addColumns and addFloor collect the columns and girders that addLoads and addSupports later act
// on. The lists on the sheet are read back from the document, so addSheet has to come last.
struct Hall {
  // Bays, not grid lines: 5 by 4 bays have 6 by 5 lines, hence 30 columns, and with 24 feet to a
  // bay the plan measures 120 by 96 feet.
  static constexpr int kAlong = 5, kAcross = 4;  // bays
  static constexpr double kBay = 24, kFloor = 14, kRoof = 28;

  // Members are initialised in the order of their declaration, so document must stay above create,
  // ground and floor, which read it.
  const Ref<Document> document;
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1"), floor = named<Level>(document, "Level 2");
  // Null until addLevels has run; addColumns and addSheet use these two.
  Ref<Level> roof{};
  Ref<ViewPlan> framing{};
  std::vector<Ref<FamilyInstance>> columns{}, girders{};

  Ref<FamilySymbol> type(const char* family, const char* name) const { return typeNamed(document, family, name); }
  // Turns grid indices into feet but takes the height as it is: at(2, 1, 14) is (48, 24, 14).
  static XYZ at(int x, int y, double z) { return {x * kBay, y * kBay, z}; }

  void addLevels() {
    // The second level is there already and is only moved to its height; the roof level is new.
    floor->set_Elevation(kFloor);
    roof = create->NewLevel(kRoof);
    roof->set_Name("Roof");
    framing = named<ViewPlan>(document, "Level 2");
  }
  void addGrids() const {
    // Each line runs 10 feet past the outer columns: the first one across goes from y -10 to y
    // 106.
    constexpr double kBeyond = 10;
    for (int x = 0; x <= kAlong; ++x)
      create->NewGrid(Line::get_Bound(at(x, 0, 0) - XYZ(0, kBeyond, 0), at(x, kAcross, 0) + XYZ(0, kBeyond, 0)))
          ->set_Name(std::to_string(x + 1));
    // Rows get letters, A to E for the five of them; the single character limits this to 26 rows.
    for (int y = 0; y <= kAcross; ++y)
      create->NewGrid(Line::get_Bound(at(0, y, 0) - XYZ(kBeyond, 0, 0), at(kAlong, y, 0) + XYZ(kBeyond, 0, 0)))
          ->set_Name(std::string(1, char('A' + y)));
  }

  // Those of the outer walls and of the middle row carry the roof.
  void addColumns() {
    const auto column = type("Steel tube column", "10 in"), footing = type("Isolated footing", "72 x 72 x 24 in");
    for (int x = 0; x <= kAlong; ++x)
      for (int y = 0; y <= kAcross; ++y) {
        create->NewFamilyInstance(at(x, y, 0), footing, ground, StructuralType::Footing);
        const auto made = create->NewFamilyInstance(at(x, y, 0), column, ground, StructuralType::Column);
        columns.push_back(made);
        // Rows 0, 2 and 4 are led up to the roof level, for it is there that the trusses of
        // addRoof begin and end. Rows 1 and 3 keep the top that they were created with.
        if (y % 2 == 0) made->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_PARAM)->Set(roof->get_Id());
      }
  }
  Ref<FamilyInstance> beam(const XYZ& from, const XYZ& to, const Ref<FamilySymbol>& type) const {
    return create->NewFamilyInstance(Line::get_Bound(from, to), type, floor, StructuralType::Beam);
  }
  void addFloor() {
    const auto girder = type("Steel beam", "8 x 16 in"), joist = type("Steel beam", "6 x 12 in");
    // Five rows of five girders run along x. These 25 are kept for the loads; the joists on the
    // grid lines, laid next, are not.
    for (int y = 0; y <= kAcross; ++y)
      for (int x = 0; x < kAlong; ++x) girders.push_back(beam(at(x, y, kFloor), at(x + 1, y, kFloor), girder));
    for (int x = 0; x <= kAlong; ++x)
      for (int y = 0; y < kAcross; ++y) beam(at(x, y, kFloor), at(x, y + 1, kFloor), joist);
    for (int x = 0; x < kAlong; ++x)
      for (int y = 0; y < kAcross; ++y) {
        // The four lines must close to a loop, so the index wraps: the last line runs from corner
        // 3 back to corner 0. The direction (0, 1, 0) is that of the joists on the grid lines, and
        // the rule asks for three more in each of the 20 bays.
        const auto bay = New<CurveArray>();
        const XYZ corners[] = {at(x, y, 0), at(x + 1, y, 0), at(x + 1, y + 1, 0), at(x, y + 1, 0)};
        for (int i = 0; i < 4; ++i) bay->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
        const auto system = create->NewBeamSystem(bay, floor, XYZ(0, 1, 0), false);
        system->set_BeamType(joist);
        system->set_LayoutRule(New<LayoutRuleFixedNumber>(3));
      }
  }
  void addRoof() const {
    const auto truss = as<TrussType>(type("Flat truss", "Flat truss"));
    const auto plane = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), at(0, 0, kRoof)));
    // A truss spans two bays, 48 feet, from one tall row of columns to the next: y 0 to 2, then 2
    // to 4. This needs an even kAcross; with 5, the last truss would end at row 6, where no column
    // stands.
    for (int x = 0; x <= kAlong; ++x)
      for (int y = 0; y < kAcross; y += 2)
        create->NewTruss(truss, plane, Line::get_Bound(at(x, y, kRoof), at(x, y + 2, kRoof)));
  }
  void addBraces() const {  // a cross in the middle of each long side, in both storeys
    const auto tube = type("Steel tube", "4 in");
    // Two sides, two storeys and two diagonals make eight braces. Bay 2 to 3 is the middle one of
    // five, from x 48 to 72. The flag swaps the heights at both ends, which turns one diagonal
    // into the other.
    for (const int y : {0, kAcross})
      for (const auto& [low, high] : {std::pair(0.0, kFloor), std::pair(kFloor, kRoof)})
        for (const bool rises : {false, true})
          create->NewFamilyInstance(Line::get_Bound(at(2, y, rises ? low : high), at(3, y, rises ? high : low)), tube,
                                    ground, StructuralType::Brace);
  }

  // --- what it bears

  static constexpr double kKip = 14593.9;  // in the units of the model: pounds of mass are kilograms there, metres feet
  Ref<LoadCase> loadCase(const char* name) const { return named<LoadCase>(document, name); }
  // A load is created first and gets its case afterwards, by the id of the case in a parameter.
  static void putInto(const Ref<LoadCase>& loadCase, const Ref<LoadBase>& load) {
    load->get_Parameter(BuiltInParameter::LOAD_CASE_ID)->Set(loadCase->get_Id());
  }
  // Loads and supports attach to the analytical line of a member, not to its solid. For a column,
  // addLoads asks for the end point and addSupports for the start point.
  static Ref<Reference> endOf(const Ref<FamilyInstance>& member, AnalyticalCurveSelector end) {
    return member->GetAnalyticalModel()->GetReference(New<AnalyticalModelSelector>(end));
  }
  void addLoads() const {
    const XYZ none;
    for (const auto& [name, kipsPerFoot] : {std::pair("DL1", 0.9), std::pair("LL1", 1.2)})
      for (const Ref<FamilyInstance>& girder : girders) {
        // Weight acts along negative z: 0.9 kips per foot become -0.9 * 14593.9 = -13134.51 in
        // model units. The same vector at both ends makes the load uniform, and the moments are
        // zero.
        const XYZ down(0, 0, -kipsPerFoot * kKip);
        putInto(loadCase(name), create->NewLineLoad(girder->GetAnalyticalModel(), {down, down}, {none, none}, true,
                                                    false, false, nullptr, nullptr));
      }
    // Columns are picked by where they stand: y below 1 leaves the six of row 0, as the next row
    // is at 24. Each takes 6 kips towards positive y at its end point.
    for (const Ref<FamilyInstance>& column : columns)  // the wind blows against the long side
      if (as<LocationPoint>(column->get_Location())->get_Point().get_Y() < 1)
        putInto(loadCase("WIND1"), create->NewPointLoad(endOf(column, AnalyticalCurveSelector::EndPoint),
                                                        {0, 6 * kKip, 0}, none, false, nullptr, nullptr));
  }
  void addSupports() const {
    constexpr auto Fixed = TranslationRotationValue::Fixed, Release = TranslationRotationValue::Release;
    // The first three pairs hold the foot in place and the last three let it turn: a pinned
    // support, without springs.
    for (const Ref<FamilyInstance>& column : columns)
      create->NewPointBoundaryConditions(endOf(column, AnalyticalCurveSelector::StartPoint), Fixed, 0, Fixed, 0, Fixed,
                                         0, Release, 0, Release, 0, Release, 0);
  }
  void addCombinations() const {
    const struct {
      const char* name;
      int isUltimate;
      std::vector<std::pair<const char*, double>> parts;
    } combinations[] = {{"Service", 0, {{"DL1", 1}, {"LL1", 1}}},
                        {"Floor", 1, {{"DL1", 1.2}, {"LL1", 1.6}}},
                        {"Wind", 1, {{"DL1", 1.2}, {"LL1", 0.5}, {"WIND1", 1.6}}}};
    for (const auto& [name, isUltimate, parts] : combinations) {
      // Cases and factors are parallel lists: the factor at an index belongs to the case at the
      // same index. Filling both in one statement keeps them in step.
      const auto cases = New<LoadCaseArray>();
      std::vector<double> factors;
      for (const auto& [part, factor] : parts) cases->Append(loadCase(part)), factors.push_back(factor);
      create->NewLoadCombination(name, 0, isUltimate, factors, cases, nullptr, nullptr);
    }
  }

  // --- lists

  using Rows = std::vector<std::vector<std::string>>;
  // A row for each type of steel and each length to which it is cut.
  Rows listSteel() const {
    // The map merges equal pieces and also sorts the rows, by name and then by length. Whole
    // eighths serve as the key because computed lengths that differ by a hair would otherwise each
    // get a row.
    std::map<std::pair<std::string, int>, int> pieces;  // lengths in eighths of an inch
    for (const Ref<FamilyInstance>& e : all<FamilyInstance>(document))
      if (const auto length = e->get_Parameter(BuiltInParameter::STRUCTURAL_FRAME_CUT_LENGTH))
        ++pieces[{e->get_Symbol()->get_Family()->get_Name() + ", " + e->get_Symbol()->get_Name(),
                  int(std::lround(length->AsDouble() * 12 * 8))}];
    Rows rows{{"Steel", "Cut length", "Pieces"}};
    for (const auto& [what, count] : pieces) {
      char length[40];
      // 23.53125 feet were stored as 2259 eighths: 2259 / 96 gives 23 feet, the remaining 51
      // eighths divided by 8.0 give 6.375 inches. Dividing by 8 as an integer would lose the
      // fraction.
      std::snprintf(length, sizeof length, "%d' %g\"", what.second / 96, what.second % 96 / 8.0);
      rows.push_back({what.first, length, std::to_string(count)});
    }
    return rows;
  }
  Rows listCombinations() const {
    Rows rows{{"Combination", "State", "Loads"}};
    for (const Ref<LoadCombination>& c : all<LoadCombination>(document)) {
      std::string sum;
      // Joins the parts with a plus before each but the first, such as 1.2 DL1 + 0.5 LL1 + 1.6
      // WIND1.
      for (int i = 0; i < c->get_NumberOfComponents(); ++i) {
        char factor[32];
        std::snprintf(factor, sizeof factor, "%s%g ", i ? " + " : "", c->get_Factor(i));
        sum += factor + std::string(c->get_CombinationCaseName(i));
      }
      rows.push_back({c->get_Name(), c->get_CombinationState(), sum});
    }
    return rows;
  }
  void write(const Ref<ViewSheet>& sheet, const Rows& rows, const XYZ& corner) const {
    // Four bounds make three columns: cell i reaches from bound i to bound i + 1, less a gap of
    // 0.01. A row may therefore hold three cells at most.
    constexpr double kHeight = 0.022, kColumns[] = {0, 0.22, 0.34, 0.58};
    double y = 0;
    for (const std::vector<std::string>& row : rows) {
      for (std::size_t i = 0; i < row.size(); ++i)
        create->NewTextNote(sheet, corner + XYZ(kColumns[i], y, 0), {1, 0, 0}, {0, 1, 0},
                            kColumns[i + 1] - kColumns[i] - 0.01, TextAlignFlags::TEF_ALIGN_LEFT, row[i]);
      y -= kHeight;
      // The address tells the heading from the other rows, which works only while row is a
      // reference into rows. As y has already moved down, the rule lies 0.018 below the corner,
      // between heading and first row.
      if (&row == &rows[0])
        create->NewDetailCurve(sheet, Line::get_Bound(corner + XYZ(0, y + 0.004, 0), corner + XYZ(0.58, y + 0.004, 0)));
    }
  }

  // --- views

  Ref<ViewSection> elevation() const {  // of the long side, from outside
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // Height becomes the y of the view, and its z points out of the hall towards the viewer. With
    // x along the hall the axes stay right-handed: (1, 0, 0) x (0, 0, 1) = (0, -1, 0).
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({0, -1, 0});
    upright->set_Origin({0, -6, 0});
    box->set_Transform(upright);
    // Depth counts backwards from the origin at y -6: a local z of -12 is y 6 in the model. So the
    // view takes in the row of columns at y 0 but not the next, at 24.
    box->set_Min({-8, -6, -12});
    box->set_Max({kAlong * kBay + 8, kRoof + 10, 0});
    return create->NewViewSection(box);
  }
  // Lines and nodes in place of steel, and one case of loads on them.
  Ref<View3D> analysis() const {
    using enum BuiltInCategory;
    const Ref<View3D> view = create->NewView3D({-1, 1.4, -0.9});
    view->set_Name("Live load and wind");
    const Ref<Categories> categories = document->get_Settings()->get_Categories();
    const auto show = [&](bool visible, std::initializer_list<BuiltInCategory> those) {
      for (const BuiltInCategory c : those) view->setVisibility(categories->get_Item(c), visible);
    };
    // The steel is hidden, and so are the dead loads, which would lie on the same girders as the
    // live ones.
    show(false, {OST_StructuralFraming, OST_StructuralColumns, OST_StructuralFoundation, OST_LoadCasesDead});
    show(true, {OST_BeamAnalytical, OST_ColumnAnalytical, OST_BraceAnalytical, OST_AnalyticalNodes, OST_LineLoads,
                OST_PointLoads, OST_BoundaryConditions, OST_LoadCases});
    return view;
  }
  void addSheet() const {
    const Ref<ViewSheet> sheet = create->NewViewSheet(type("Title block", "A1"));
    sheet->set_Name("Framing and analysis");
    document->get_ProjectInformation()->set_Name("Hall");
    const auto side = elevation();
    const auto space = named<View3D>(document, "{3D}"), lines = analysis();
    // The list names its type because the three views are of different classes, from which none
    // could be deduced. At 1 to 125 the 120 feet of the hall take up 0.96 feet of paper.
    for (const Ref<View>& view : std::initializer_list<Ref<View>>{framing, side, lines}) view->set_Scale(125);
    space->set_Scale(200);
    sheet->AddView(framing, {0.7, 1.35});
    sheet->AddView(side, {0.7, 0.45});
    sheet->AddView(space, {1.7, 1.55});
    sheet->AddView(lines, {2.04, 0.72});
    // The corners of the two lists are 0.4 apart, which is room for 18 rows of 0.022, heading
    // included, before the first list reaches the second.
    write(sheet, listSteel(), {2.12, 1.85, 0});
    write(sheet, listCombinations(), {2.12, 1.45, 0});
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
    // What follows works on the analytical models of columns and girders, so the document is
    // regenerated once all members stand and before the first load is placed.
    document->Regenerate();
    addLoads();
    addSupports();
    addCombinations();
    addSheet();
    transaction.Commit();
  }
};

class HallAddIn : public BuildsInNewProjects<Hall> {};
TARSIL_ADD_IN(HallAddIn, "Hall", "c2b7f3a8-91de-4f05-a6cb-7d18e04b5a62", "Tarsil examples")
