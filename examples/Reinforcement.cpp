// Concrete with its bars: a wall and a beam carry a slab with an opening. A sheet shows a section, the bars without
// their concrete, and a list of all bars. It is built in every new project and drawn when that is saved.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <tarsil/DB/Structure.h>
#include <array>
#include <cmath>
#include <cstdio>
#include <string>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;
using namespace Vantrel::Tarsil::DB::Structure;

// Models one storey of reinforced concrete in a single transaction, then draws and counts its
// bars. The wall, beam and slab come first, because they are kept as members and serve as hosts
// for the bars. Stirrups and straight bars are single sets with a layout that repeats them, while
// the slab gets a mesh over its area. Views, tags and the table then collect the bars from the
// document, so they must follow all the steps that add some. The closed rectangle made here
// outlines the slab, its opening and the mesh.
static Ref<CurveArray> loop(double left, double front, double right, double back, double height) {
  const XYZ corners[] = {{left, front, height}, {right, front, height}, {right, back, height}, {left, back, height}};
  const auto curves = New<CurveArray>();
  for (int i = 0; i < 4; ++i) curves->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
  return curves;
}

struct Storey {
  // Measures are in feet: the cover is 0.125. The slab lies between 9 and 10, so top - thick is
  // both its underside and the top of wall and beam. The divisor 12.0 avoids an integer division,
  // which would give 0.
  static constexpr double length = 20, width = 14, top = 10, thick = 1, inch = 1 / 12.0, cover = 1.5 * inch;
  const Ref<Document> document;
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1"), upper = named<Level>(document, "Level 2");
  Ref<Wall> wall{};
  Ref<FamilyInstance> beam{};
  Ref<Floor> slab{};

  Ref<FamilySymbol> type(const char* family, const char* name) const { return typeNamed(document, family, name); }
  Ref<RebarBarType> bar(const char* name) const { return named<RebarBarType>(document, name); }

  void addConcrete() {
    // The axis lies 4 inches in, so that a wall of 8 inches has its outer face at 0, flush with
    // the slab's edge.
    wall = create->NewWall(Line::get_Bound({0, 4 * inch, 0}, {length, 4 * inch, 0}),
                           named<WallType>(document, "Concrete wall 8 in"), ground, top - thick, 0, false, true);
    // The beam is 1 wide, so it fills 13 to 14 and ends flush with the slab's other edge.
    const double middle = width - 0.5;
    beam = create->NewFamilyInstance(Line::get_Bound({0, middle, top - thick}, {length, middle, top - thick}),
                                     type("Concrete beam", "12 x 24 in"), upper, StructuralType::Beam);
    slab = create->NewFloor(loop(0, 0, length, width, top), nullptr, upper, true);
    create->NewOpening(slab, loop(5, 5, 9, 9, top), true);
  }

  // Along the wall or the beam: the first bar at one end, the last one at the other.
  void spread(const Ref<Rebar>& bars, double spacing) const {
    // The distance is between the centres of the first and last bar. Callers start at cover + inch
    // / 2, about 0.167; adding 19.667 ends at 19.833, as far from the other end.
    bars->SetLayoutAsMaximumSpacing(spacing, length - 2 * cover - inch, true, true, true);
  }
  // The normal is the direction in which a layout repeats the bar: along the wall for its
  // uprights, across the beam for its long bars. The two null arguments leave both ends without
  // hooks.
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
    for (const bool isAbove : {true, false}) {  // within the stirrups
      const char* const size = isAbove ? "Bar 0.625 in" : "Bar 1 in";
      // From the beam's face to the bar's centre: cover, stirrup, half the bar. For the 1 inch bar
      // this is 1.5 + 0.375 + 0.5 = 2.375 inches, used both sideways and for the height.
      const double inner = cover + 0.375 * inch + bar(size)->get_BarDiameter() / 2;
      const double height = isAbove ? top - thick - inner : top - thick - 2 + inner;
      const Ref<Rebar> bars = straight(beam, size, {0, 1, 0}, {cover, width - 1 + inner, height},
                                       {length - cover, width - 1 + inner, height});
      // Taking inner off both sides puts the last bar as far from its face as the first: for the
      // lower four, 12 - 4.75 = 7.25 inches apart in all.
      bars->SetLayoutAsFixedNumber(isAbove ? 2 : 4, 1 - 2 * inner, true, true, true);
    }
  }
  void addBarsOfWall() const {
    // One layer near each face, with centres at 1.75 and 6.25 inches: the cover and half a bar.
    for (const double y : {cover + inch / 4, 8 * inch - cover - inch / 4}) {
      spread(straight(wall, "Bar 0.5 in", {1, 0, 0}, {cover + inch / 2, y, cover},
                      {cover + inch / 2, y, top - thick - cover}),
             1);
      // The horizontal bars lie a full bar diameter further in, at 2.25 and 5.75 inches, so they
      // touch the uprights instead of running through them.
      const double inside = y + (y < 4 * inch ? inch / 2 : -inch / 2);
      straight(wall, "Bar 0.5 in", {0, 0, 1}, {cover, inside, cover + inch / 4},
               {length - cover, inside, cover + inch / 4})
          ->SetLayoutAsMaximumSpacing(1, top - thick - 2 * cover - inch / 2, true, true, true);
    }
  }
  void addBarsOfSlab() const {
    // The mesh is outlined over the whole slab; its opening is not cut out of the loop. Only the
    // two bottom layers are switched on here.
    const Ref<AreaReinforcement> mesh = create->NewAreaReinforcement(slab, loop(0, 0, length, width, top), {1, 0, 0});
    for (const BuiltInParameter layer :
         {BuiltInParameter::REBAR_SYSTEM_ACTIVE_BOTTOM_DIR_1, BuiltInParameter::REBAR_SYSTEM_ACTIVE_BOTTOM_DIR_2})
      mesh->get_Parameter(layer)->Set(1);
  }

  Ref<ViewSection> cut() const {  // looks west, from the middle of the opening
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // Seen from the east, north is to the right and up is up, so the third axis points back at the
    // viewer.
    upright->set_BasisX({0, 1, 0});
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({1, 0, 0});
    upright->set_Origin({7, 0, 0});
    box->set_Transform(upright);
    // The view reaches 6 behind the cut, from 7 to 1, and leaves a margin of 1 around the
    // concrete.
    box->set_Min({-1, -1, -6});
    box->set_Max({width + 1, top + 1, 0});
    return create->NewViewSection(box);
  }
  Ref<View3D> cage() const {  // the bars alone
    const Ref<View3D> view = create->NewView3D({-1, 1.4, -0.9});
    const auto concrete = New<ElementSet>();
    for (const Ref<Element>& e : std::initializer_list<Ref<Element>>{wall, beam, slab}) concrete->Insert(e);
    // Only the hosts are hidden; the bars are elements of their own and stay visible.
    view->Hide(concrete);
    for (const Ref<Rebar>& bars : all<Rebar>(document)) bars->SetSolidInView(view, true);
    return view;
  }

  void tag(const Ref<View>& view, const Ref<Element>& bars, const XYZ& where) const {
    create->NewTag(view, bars, true, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, where);
  }
  void addTags(const Ref<View>& section, const Ref<View>& plan) const {
    // The tag families are loaded before the first tag is made.
    for (const char* family : {"Reinforcing bar tag", "Area reinforcement tag"}) document->LoadFamily(family);
    double height = 8.5;
    // Only the beam's bars are tagged in the section. The height drops before each use, so the
    // tags stand at 7.9, 7.3 and 6.7 instead of on top of one another.
    for (const Ref<Rebar>& bars : all<Rebar>(document))
      if (bars->get_Host() == beam) tag(section, bars, {7, width - 3.4, height -= 0.6});
    for (const Ref<AreaReinforcement>& mesh : all<AreaReinforcement>(document)) tag(plan, mesh, {14, 11, top});
  }

  // --- the list: bars of one shape, size and length share a mark, wherever they lie

  struct Bars {
    std::string shape, bar;
    double length;
    int count = 0;
  };
  // The mark is the place in the list plus one, so entries must not be sorted or removed
  // afterwards. A second set that matches the first entry raises its count and gets mark 1 again.
  static int add(std::vector<Bars>& list, const Bars& more) {  // gives their mark
    std::size_t i = 0;
    const auto isSame = [&](const Bars& b) {
      // Lengths are compared with a tolerance because they are computed: 19.750 and 19.752 count
      // as one.
      return b.shape == more.shape && b.bar == more.bar && std::abs(b.length - more.length) < 0.005;
    };
    while (i < list.size() && !isSame(list[i])) ++i;
    // The count is left at 0 here, since the next line adds it for new and known entries alike.
    if (i == list.size()) list.push_back({more.shape, more.bar, more.length});
    list[i].count += more.count;
    return int(i) + 1;
  }
  std::vector<Bars> listBars() const {
    std::vector<Bars> list;
    // Besides filling the list, this writes each set's mark into the model, so it needs the open
    // transaction.
    for (const Ref<Rebar>& set : all<Rebar>(document)) {
      const int mark = add(list,
                           {set->get_RebarShape()->get_Name(), set->get_BarType()->get_Name(),
                            set->get_Parameter(BuiltInParameter::REBAR_ELEM_LENGTH)->AsDouble(), set->get_Quantity()});
      set->get_Parameter(BuiltInParameter::REBAR_ELEM_SCHEDULE_MARK)->Set(std::to_string(mark));
    }
    for (const Ref<AreaReinforcement>& mesh : all<AreaReinforcement>(document))
      for (int i = 0; i < mesh->get_NumBarDescriptions(); ++i) {
        const Ref<BarDescription> bars = mesh->get_BarDescription(i);
        // Bars of a mesh are entered as "Straight", so they join an entry of sets whose shape has
        // that name. Their mark is not written back and shows only in the table.
        add(list, {"Straight", bars->get_BarType()->get_Name(), bars->get_Length(), bars->get_Count()});
      }
    return list;
  }

  using Row = std::array<std::string, 6>;
  static std::string text(double value) {
    char digits[32];
    std::snprintf(digits, sizeof digits, "%.2f", value);
    return digits;
  }
  static std::vector<Row> rowsOf(const std::vector<Bars>& list) {
    std::vector<Row> rows{{"Mark", "Shape", "Bar", "Count", "Length, ft", "Total, ft"}};
    double sum = 0;
    for (const Bars& b : list) {
      sum += b.count * b.length;
      // The heading is row 0, so the number of rows so far equals the mark that add() gave. Four
      // bars of 19.75 make a total of 79.00.
      rows.push_back({std::to_string(rows.size()), b.shape, b.bar, std::to_string(b.count), text(b.length),
                      text(b.count * b.length)});
    }
    // The sum is taken from the unrounded lengths, so it may differ slightly from the printed
    // totals. An empty list still gives the heading and 0.00.
    rows.push_back({"", "", "", "", "", text(sum)});
    return rows;
  }
  void addSheet() const {
    const Ref<ViewSheet> sheet = create->NewViewSheet(type("Title block", "A2"));
    sheet->set_Name("Bars");
    document->get_ProjectInformation()->set_Name("A reinforced storey");
    const auto section = cut();
    section->set_Scale(20);
    // Marks the bars to be shown in the section even where something lies in front of them.
    for (const Ref<Rebar>& bars : all<Rebar>(document)) bars->SetUnobscuredInView(section, true);
    const auto space = cage();
    const auto plan = named<ViewPlan>(document, "Level 2");
    for (const Ref<View>& view : std::initializer_list<Ref<View>>{space, plan}) view->set_Scale(50);
    addTags(section, plan);
    sheet->AddView(section, {0.6, 0.95});
    sheet->AddView(space, {0.6, 0.33});
    sheet->AddView(plan, {1.5, 0.5});
    // Seven positions for the six columns of a Row. The list is made only now, when all bars are
    // in place.
    writeTable(sheet, {1.2, 1.25, 0}, {0, 0.07, 0.22, 0.36, 0.43, 0.54, 0.65}, rowsOf(listBars()));
  }

  // The concrete has to come first, as the bars need their hosts, and the sheet last, as it
  // collects the bars.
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

class Reinforcement : public BuildsInNewProjects<Storey> {};
TARSIL_ADD_IN(Reinforcement, "Reinforcement", "a51c0e7b-8f24-4d6b-9b3e-60d8f2c7e914", "Tarsil examples")
