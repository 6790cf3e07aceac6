// Houses whose parts lie in groups of their own, one in the other. Each place keeps to its own parts, and what is
// changed in one house comes to all.
#include "engine/elements/Joint.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/familyModel.h"
#include "interface/wholes.h"

using namespace Vantrel::Tarsil;

namespace {

// The tests build one house from nested groups, repeat it by copying and placing, and change
// something in one of them. expectAlike() then compares the measures of each house with those of
// the first, brought to the same place.
struct Houses : FamilyModel {
  std::mt19937 random{5};
  // Gives 0 to n - 1, so n must be above 0. The remainder is used since mt19937 yields the same
  // numbers with each library, which the standard's distributions do not promise.
  int pick(int n) { return int(random() % unsigned(n)); }

  // Opens no transaction, so it is called within changed().
  static Ref<Group> grouped(const Ref<Document>& document, const std::vector<Ref<Element>>& elements) {
    const auto set = New<ElementSet>();
    for (const Ref<Element>& e : elements) set->Insert(e);
    return document->get_Create()->NewGroup(set);
  }
  Ref<Group> grouped(const std::vector<Ref<Element>>& elements) { return grouped(document, elements); }

  // With all that stands in the groups and arrays in it.
  void addAll(const eng::Repeating& whole, Ids& ids) {
    // Goes down through all depths. A group inside is listed itself, followed by its contents; the
    // outermost one is not.
    for (const ElementId id : whole.getPlacedIds()) {
      ids.push_back(id);
      if (const auto* inner = document->native().find<eng::Repeating>(id)) addAll(*inner, ids);
    }
  }
  Measures measured(const Ref<Group>& house) {
    Ids here, others;
    addAll(static_cast<const eng::Repeating&>(house->native()), here);
    // The binary search below needs them sorted.
    std::ranges::sort(here);
    document->native().elements().each([&](const eng::Element& e) {
      if (!std::ranges::binary_search(here, e.id())) others.push_back(e.id());
    });
    // The house is measured by naming everything that is not in it.
    return measure(document->native(), others);
  }
  void expectAlike(const std::vector<Ref<Group>>& houses, const char* after) {
    const auto frameOf = [](const Ref<Group>& house) {
      return static_cast<const eng::Repeating&>(house->native()).getTrf();
    };
    for (std::size_t i = 1; i < houses.size(); ++i)
      EXPECT_EQ(
          difference(measured(houses[0]), measured(houses[i]), frameOf(houses[i]) * *frameOf(houses[0]).inverse()), "")
          << "house " << i << ", " << after;
  }
};

// The floor is drawn along the walls, which are in a group of their own.
TEST_F(Houses, EachKeepsItsOwnFloor) {
  std::vector<Ref<Element>> walls;
  changed([&] {
    const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 30, 0}, {0, 30, 0}};
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
  });
  const Ref<Floor> floor = changed([&] {
    return document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 30, 0}, {0, 30, 0}}), false);
  });
  // Three groups, one in the other: the walls in shell, shell and floor in house, house and a lone
  // wall in block.
  const Ref<Group> shell = changed([&] { return grouped(walls); });
  const Ref<Group> house = changed([&] { return grouped({shell, floor}); });
  const Ref<Group> block = changed([&] { return grouped({house, newWall({0, 60, 0}, {20, 60, 0})}); });
  std::vector<Ref<Group>> all{block};
  all.push_back(changed([&] {
    return as<Group>(
        document->get_Element(ElementTransformUtils::CopyElement(document, block->get_Id(), {0, 500, 0})[0]));
  }));
  all.push_back(changed([&] { return document->get_Create()->PlaceGroup(XYZ(900, 0, 0), block->get_GroupType()); }));
  expectAlike(all, "made");
  const auto boxOf = [](const Ref<Element>& e) { return e->get_BoundingBox(nullptr); };
  // Moves only the first block; the others stay, and the comparison allows for it.
  changed([&] { ElementTransformUtils::MoveElement(document, block->get_Id(), {100, 0, 0}); });
  EXPECT_NEAR(boxOf(floor)->get_Min().get_X(), 100, 1e-6);
  expectAlike(all, "moved");
  // The wall lies in shell, but the floor that follows it lies one group further out. Its edge was
  // at 20, went to 120 with the block and goes to 125 with the wall.
  changed([&] { ElementTransformUtils::MoveElement(document, walls[1]->get_Id(), {5, 0, 0}); });
  EXPECT_NEAR(boxOf(floor)->get_Max().get_X(), 125, 1e-6) << "it follows its wall";
  expectAlike(all, "with a wall that was moved");
  changed([&] { document->Delete(walls[0]); });
  expectAlike(all, "without a wall");
}

// Of walls, doors, tables, floors, niches and rows of columns any are grouped, and so are these.
TEST_F(Houses, InGroupsWithinGroupsEqualTheirOriginal) {
  const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  const auto create = document->get_Create();
  for (int round = 0; round < 12 && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    // Seeding with the number of the round makes each one independent of how much the earlier ones
    // have drawn.
    random.seed(unsigned(round));
    // The width is 20, 25 or 30 and the depth 32, 37 or 42. They are never equal, so the longer
    // sides can be told by their length.
    const double x = 3000.0 * (round + 1), width = 20 + pick(3) * 5, depth = 32 + pick(3) * 5;
    std::vector<Ref<Element>> parts;
    changed([&] {
      const XYZ corners[]{{x, 0, 0}, {x + width, 0, 0}, {x + width, depth, 0}, {x, depth, 0}};
      for (int i = 0; i < 4; ++i) parts.push_back(newWall(corners[i], corners[(i + 1) % 4]));
      parts.push_back(newWall({x + width / 2, 0, 0}, {x + width / 2, depth, 0}));
      newDoor(as<Wall>(parts[0]), {x + 5, 0, 0});
      newDoor(as<Wall>(parts[4]), {x + width / 2, 9, 0});
      parts.push_back(create->NewFloor(loopOf({corners[0], corners[1], corners[2], corners[3]}), false));
      parts.push_back(place(table, {x + 4, 8, 0}));
    });
    // In some rounds the table, which was added last, is replaced by a row of three. The row then
    // goes into a group in its stead.
    if (pick(2)) {
      const Ref<Element> row = changed([&]() -> Ref<Element> {
        return LinearArray::Create(document, first<View>(), parts.back()->get_Id(), 3, {0, 4, 0},
                                   ArrayAnchorMember::Second);
      });
      parts.back() = row;
    }
    // Each pass takes two to five parts and puts one group back, so the list gets shorter until a
    // single group holds everything. Of seven parts, for example, four are taken and 3 + 1 = 4
    // remain.
    while (parts.size() > 1) {  // any two or more of them become one
      std::ranges::shuffle(parts, random);
      const std::size_t count = std::min<std::size_t>(parts.size(), std::size_t(2 + pick(4)));
      // Copied before the list is cut, as these are the very parts that are cut off.
      const std::vector<Ref<Element>> some(parts.end() - long(count), parts.end());
      const Ref<Group> made = changed([&] { return grouped(some); });
      parts.resize(parts.size() - count);
      parts.push_back(made);
    }
    std::vector<Ref<Group>> houses{as<Group>(parts[0])};
    const auto copied = [&](const Trf& by) {
      const Ids made = changed([&] {
        return eng::ElementTransformUtils::copyElements(document->native(), std::vector{houses[0]->get_Id()}, by);
      });
      houses.push_back(as<Group>(document->get_Element(made[0])));
    };
    copied(Trf::move({0, 500, 0}));
    copied(Trf::move({0, 1000, 40}));
    copied(Trf::mirror({{x, 1400, 0}, {1, 0, 0}, {0, 0, 1}}));
    houses.push_back(changed([&] { return create->PlaceGroup(XYZ(x, 2000, 0), houses[0]->get_GroupType()); }));
    expectAlike(houses, "made");
    // There are five houses by now: the original, three copies and the one placed.
    changed([&] { ElementTransformUtils::MoveElement(document, houses[std::size_t(pick(5))]->get_Id(), {30, 7, 0}); });
    expectAlike(houses, "moved");
    const auto areaOf = [&](const Ref<Group>& house) {
      double area = 0;
      for (const auto& [name, m] : measured(house)) area += name.starts_with("Floor") ? m.volume : 0;
      return area;  // it is a foot thick
    };
    const double before = areaOf(houses[0]);
    // Collected before the edit, so that the loop does not depend on what the edit does to the
    // groups.
    Ids inside;
    addAll(static_cast<const eng::Repeating&>(houses[std::size_t(pick(5))]->native()), inside);
    for (const ElementId id : inside)  // one of the longer sides
      if (const auto* wall = document->native().find<eng::VWall>(id);
          wall && std::abs(wall->axis->length() - depth) < 1e-6 && wall->getJoint(0).isCorner()) {
        changed([&] {
          call([&] { document->native().edit(*wall)->height = 14; });
          ElementTransformUtils::MoveElement(document, id, {1, 0, 0});
        });
        break;
      }
    expectAlike(houses, "with a wall that is higher, and elsewhere");
    // The edit was made in one of the five houses, but the first one is measured. A side of length
    // depth moved by 1 ft changes the area by 1 * depth, more or less depending on which side it
    // was.
    EXPECT_NEAR(std::abs(areaOf(houses[0]) - before), depth, 1e-4) << "the floor follows";
  }
}

}  // namespace
