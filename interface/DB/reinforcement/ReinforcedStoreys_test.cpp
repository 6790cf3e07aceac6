// Bars go where their concrete goes: onto other storeys, into mirrored houses, into groups that stand twice, into files
// and to others who work on the same model.
#include <map>
#include "engine/application/ApplicationOptions.h"
#include "engine/walls/VWall.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/concreteModel.h"

namespace Vantrel::Tarsil::DB::Structure {
namespace {

using Utils = ElementTransformUtils;

// A wall and a slab on the third storey, 500 ft from the origin.
struct ReinforcedStoreys : ConcreteModel {
  static constexpr double height = 10;
  // z counts from the foot of the storey: at(0, 0, 0) is (500, 300, 24), at the height of the
  // level made below.
  static XYZ at(double x, double y, double z) { return {500 + x, 300 + y, 24 + z}; }
  // The slab begins 2 ft from the wall's axis, so the two don't touch: the wall's outer side is at
  // 0.375.
  const Ref<CurveArray> edges = loopOf({at(0, 2, 0), at(20, 2, 0), at(20, 14, 0), at(0, 14, 0)});
  Ref<Wall> wall;
  Ref<Floor> slab;
  // The process id keeps test runs that go on at once out of each other's files.
  const std::string folder = testing::TempDir() + "storeys" + std::to_string(getpid());

  ReinforcedStoreys() {
    changed([&] {
      level = document->get_Create()->NewLevel(24);
      wall = newConcreteWall(at(0, 0, 0), at(20, 0, 0), height);
      slab = document->get_Create()->NewFloor(edges, nullptr, level, true);
    });
    changed([&] {
      addBars();
      using enum BuiltInParameter;
      addArea(slab, edges, {1, 0, 0}, REBAR_SYSTEM_SPACING_TOP_DIR_2);
      const double y = 0.375;  // the outer side
      // The outline lies in the wall's outer face and stays 2 ft away from all four edges of its
      // 20 by 10 ft.
      addArea(wall, loopOf({at(2, y, 2), at(18, y, 2), at(18, y, 8), at(2, y, 8)}), {0, 0, 1},
              REBAR_SYSTEM_SPACING_FRONT_DIR_1);
      const auto outer = RebarCoverType::Create(document, "Outer", 0.25);
      wall->get_Parameter(CLEAR_COVER_EXTERIOR)->Set(outer->get_Id());
    });
  }
  void addBars() {
    // r is how far a bar's axis stays from a face: the cover and half the bar. The upper ends stop
    // at the cover alone, for there the bar ends and has no side.
    const double r = cover + d / 2, y = 0.375 - r, top = height - cover;
    // A U that stands open at the top, with a leg at each side of the wall. The set runs along the
    // wall from r to 20 - r.
    newBars(wall, {1, 0, 0}, {at(r, -y, top), at(r, -y, r), at(r, y, r), at(r, y, top)})
        ->SetLayoutAsMaximumSpacing(1, 20 - 2 * r, true, true, true);
    newBars(wall, {0, 0, 1}, {at(5, 0, 4), at(8, 0, 4)});  // in the middle, where no cover holds them
    newBars(slab, {0, 0, 1}, {at(5, 8, -0.5), at(9, 8, -0.5)});
  }
  void addArea(const Ref<Element>& host, const Ref<CurveArray>& around, const XYZ& along, BuiltInParameter spacing) {
    document->get_Create()->NewAreaReinforcement(host, around, along)->get_Parameter(spacing)->Set(0.5);
  }
  // The folder exists only if a test made it; remove_all does nothing when there is none.
  ~ReinforcedStoreys() override { std::filesystem::remove_all(folder); }
  std::vector<ElementId> concrete() const { return {wall->get_Id(), slab->get_Id()}; }

  // How many bars there are, by their length and their height above the foot of their concrete, in which all must lie.
  using Bars = std::map<std::tuple<std::string, long, long>, int>;
  // Counts add up under equal keys, so a second house with the same bars doubles the numbers and
  // brings no new keys.
  static Bars barsIn(const Ref<Document>& model) {
    Bars all;
    const auto add = [&](const char* in, double length, int count, double height = 0) {
      // Rounding to 1/100000 ft lets lengths that differ only by the arithmetic of a move or a
      // turn share a key.
      all[{in, std::lround(length * 1e5), std::lround(height * 1e5)}] += count;
    };
    model->native().elements().each(eng::classOf<eng::Rebar>(), [&](const eng::Element& e) {
      const auto& set = static_cast<const eng::Rebar&>(e);
      const eng::geo::Extent host = model->native().find(set.hostId)->getExtent(), bars = set.getExtent();
      // Measured from the host's own foot, so that a copy 12 ft higher gives the same key.
      add("set", set.getBarLength(), set.getQuantity(), bars.min.z - host.min.z);
      EXPECT_FALSE(set.sticksOut);
      EXPECT_TRUE(host.contains(bars));
    });
    model->native().elements().each(eng::classOf<eng::AreaReinforcement>(), [&](const eng::Element& e) {
      const auto& area = static_cast<const eng::AreaReinforcement&>(e);
      const eng::Element& host = *model->native().find(area.hostId);
      const char* const in = eng::cast<eng::VWall>(&host) ? "area in a wall" : "area in a slab";
      // Rows of an area are told apart by host and length only; their height stays 0.
      for (const eng::BarRow& row : area.getBars().rows) add(in, row.length, row.count);
      for (const eng::LaidBar& bar : area.getBars().bars)
        EXPECT_TRUE(host.getExtent().contains(bar.pieces[0].pointAt(0.5)));
    });
    return all;
  }
  // Works on its own copy of the map, so the caller's counts stay as they are.
  static Bars times(int factor, Bars bars) {
    for (auto& [what, count] : bars) count *= factor;
    return bars;
  }
  Ref<ElementSet> members() const {
    const auto both = New<ElementSet>();
    for (const Ref<Element>& e : std::initializer_list<Ref<Element>>{wall, slab}) both->Insert(e);
    return both;
  }
  // Looks the type up in the current document, by exact name; null if there is none.
  Ref<RebarCoverType> coverNamed(const char* name) const {
    for (const Ref<RebarCoverType>& c : document->get_RebarCoverTypes())
      if (c->get_Name() == String(name)) return c;
    return nullptr;
  }
};

TEST_F(ReinforcedStoreys, StandElsewhereWithTheirBars) {
  const Bars once = barsIn(document);
  ASSERT_EQ(once.size(), 7u);
  // houses says how often the concrete stands afterwards, the first one included: 2 after a copy,
  // 1 after a move or a mirroring, 3 in the row.
  const struct {
    const char* what;
    int houses;
    std::function<void()> go;
  } ways[] = {
      {"a storey higher", 2,
       [&] {
         Utils::CopyElements(document, concrete(), {0, 0, 12});
       }},
      {"aside", 2,
       [&] {
         // From x = 500 to -200, across the origin.
         Utils::CopyElements(document, concrete(), {-700, 90, 0});
       }},
      {"mirrored", 1,
       [&] { Utils::MirrorElements(document, concrete(), New<Plane>(XYZ(0.6, 0.8, 0), XYZ(600, 0, 0))); }},
      {"mirrored end to end", 1,
       [&] { Utils::MirrorElements(document, concrete(), New<Plane>(XYZ(1, 0, 0), XYZ(400, 0, 0))); }},
      {"moved", 1,
       [&] {
         Utils::MoveElements(document, concrete(), {33, -500, 12});
       }},
      {"turned", 1,
       [&] {
         Utils::RotateElements(document, concrete(), Line::get_Bound({0, 0, 0}, {0, 0, 1}), 0.7);
       }},
      {"with their level", 1, [&] { level->set_Elevation(30); }},
      {"in a group that stands twice", 2,
       [&] {
         const Ref<Group> first = document->get_Create()->NewGroup(members());
         // at() adds 24 to z, so this is (500, 700, 0).
         document->get_Create()->PlaceGroup(at(0, 400, -24), first->get_GroupType());
       }},
      {"in a row of three", 3, [&] { document->Array(members(), 3, false, XYZ(0, 30, 0)); }},
  };
  for (const auto& way : ways) {
    SCOPED_TRACE(way.what);
    changed(way.go);
    EXPECT_EQ(barsIn(document), times(way.houses, once));
    // Thicker layers of concrete at the outer side, in each of them.
    const Ref<RebarCoverType> outer = coverNamed("Outer");
    // One type serves the walls of all houses, so one change must reach each of them.
    changed([&] { outer->set_CoverDistance(0.3); });
    const Bars thicker = barsIn(document);
    // A house left behind would keep its old keys beside the new ones, and the map would grow.
    EXPECT_EQ(thicker.size(), once.size());  // the same in all of them
    EXPECT_NE(thicker, times(way.houses, once));
    // One undo for the cover and one for the way itself; each way must therefore remain a single
    // change, or the next would start from a altered model.
    document->native().undo();
    document->native().undo();
    EXPECT_EQ(barsIn(document), once);
  }
}

// What one does to the concrete in one place of a group is done in the other; so it is for a colleague, and in files.
TEST_F(ReinforcedStoreys, AreTheSameForEverybody) {
  // Both users live in one process and share this option, so it is switched before each one's
  // turn.
  const auto as = [&](const char* user) { host.service<eng::ApplicationOptions>().userName = user; };
  changed([&] {
    const Ref<Group> first = document->get_Create()->NewGroup(members());
    document->get_Create()->PlaceGroup(at(0, 400, -24), first->get_GroupType());
  });
  const Bars before = barsIn(document);
  std::filesystem::create_directories(folder);
  as("anna");
  ASSERT_EQ(eng::share(document->native(), folder + "/central.tarsil"), eng::Err::None);
  // From here document is ben's copy, while ours holds on to anna's.
  const Ref<Document> ours = document;
  as("ben");
  document = application->OpenDocumentFile(String(folder + "/central.tarsil"));
  EXPECT_EQ(barsIn(document), before);
  changed([&] {
    // wall belongs to anna's document; in ben's the same wall is found by its id. Only one wall is
    // lowered, and the group must pass it on to the other.
    document->get_Element(wall->get_Id())->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(height - 2);
  });
  const Bars lower = barsIn(document);
  // Keys sort by their text first, and "set" comes after both "area" texts, so the last entry is
  // the longest bar among the sets: the U in the wall.
  const auto longest = [](const Bars& bars) { return *bars.rbegin(); };
  // A little under 20 ft at no more than 1 ft apart makes 20 gaps and 21 bars, in each of two
  // houses.
  EXPECT_EQ(longest(lower).second, 2 * 21);
  // Both legs of the U lose 2 ft, which makes 4 ft, or 400'000 in the units of the key.
  EXPECT_EQ(std::get<1>(longest(lower).first), std::get<1>(longest(before).first) - 400'000);
  ASSERT_EQ(eng::synchronize(document->native(), {}).err, eng::Err::None);
  as("anna");
  // Ben has to synchronize first: anna's turn fetches what he has left in the central file.
  ASSERT_EQ(eng::synchronize(ours->native(), {}).err, eng::Err::None);
  EXPECT_EQ(barsIn(ours), lower);
  EXPECT_EQ(barsIn(application->OpenDocumentFile(String(folder + "/central.tarsil"))), lower);
  // Gives the fixture back the document it began with.
  document = ours;
}

}  // namespace
}  // namespace Vantrel::Tarsil::DB::Structure
