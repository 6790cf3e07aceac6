// One house, its storeys once copied and once placed as groups. Whatever is done to all elements of a kind, in one call
// or one after the other, the lists of both are the same.
#include <map>
#include <random>
#include "engine/document/names.h"
#include "engine/groups/ElementGroup.h"
#include "engine/parts/DPart.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallSweep.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

using Ids = std::vector<ElementId>;

// Either way three equal storeys come out, at 0, 10 and 20. The empty TestBody lets a test build
// Houses as plain local objects, two side by side.
struct House : TestModel {
  void TestBody() override {}
  explicit House(bool isGrouped) {
    document = application->NewProjectDocument("Default"), level = first<Level>();
    const auto create = document->get_Create();
    changed([&] {
      // A level is made only where none lies within 0.1 of that height, so a level that the new
      // document already has at 10 or 20 is not doubled.
      for (const double height : {10., 20.}) {
        bool isThere = false;
        document->native().each<eng::Level>(
            [&](const eng::Level& l) { isThere |= std::abs(l.elevation - height) < 0.1; });
        if (!isThere) create->NewLevel(height);
      }
    });
    // Both lambdas below add to this list as they build, so it ends up holding the whole storey:
    // five walls, three windows, a door and a floor. Copying and grouping both start from it.
    Ids storey;
    changed([&] {
      const auto wall = [&](const char* type, const XYZ& from, const XYZ& to) {
        const auto made = create->NewWall(Line::get_Bound(from, to), called<WallType>(type), level, 9, 0, false, false);
        storey.push_back(made->get_Id());
        return made;
      };
      const auto insert = [&](const char* type, const Ref<Wall>& in, const XYZ& at) {
        storey.push_back(
            create
                ->NewFamilyInstance(at, called<FamilySymbol>(type), in, level, Structure::StructuralType::NonStructural)
                ->get_Id());
      };
      // The outer walls run round a rectangle of 40 by 25, each starting where the last one ended.
      // Only the walls that get a window or a door are kept by name.
      const auto south = wall("Outer wall 14 in", {0, 0, 0}, {40, 0, 0});
      wall("Outer wall 14 in", {40, 0, 0}, {40, 25, 0});
      const auto north = wall("Outer wall 14 in", {40, 25, 0}, {0, 25, 0});
      wall("Outer wall 14 in", {0, 25, 0}, {0, 0, 0});
      const auto inner = wall("Inner wall 5 in", {20, 0, 0}, {20, 25, 0});
      insert("36 x 48 in", south, {6, 0, 3}), insert("36 x 48 in", south, {28, 0, 3});
      insert("24 x 48 in", north, {10, 25, 3});
      insert("36 x 84 in", inner, {20, 5, 0});
      storey.push_back(create->NewFloor(loopOf({{0, 0, 0}, {40, 0, 0}, {40, 25, 0}, {0, 25, 0}}), false)->get_Id());
    });
    if (!isGrouped) {
      // Both copies are taken from the storey at the bottom, so the shifts are 10 and 20 and do
      // not add up.
      for (const double up : {10., 20.})
        changed([&] { ElementTransformUtils::CopyElements(document, storey, {0, 0, up}); });
      return;
    }
    // The storey itself becomes the first instance of the group, and only two more are placed,
    // which again makes three.
    const auto set = New<ElementSet>();
    for (const ElementId id : storey) set->Insert(document->get_Element(id));
    const Ref<Group> group = changed([&] { return create->NewGroup(set); });
    // The group has its own origin, so the offsets are added to where it stands. Placing at a bare
    // (0, 0, 10) would shift the upper storeys sideways whenever that origin is not above zero.
    const XYZ at = as<LocationPoint>(group->get_Location())->get_Point();
    for (const double up : {10., 20.}) changed([&] { create->PlaceGroup(at + XYZ(0, 0, up), group->get_GroupType()); });
  }

  // The walk cannot be broken off, so the test on found keeps the first element of that name. If
  // there is none, wrap is handed a null pointer.
  template<class P> Ref<P> called(const std::string& name) {
    const eng::Element* found = nullptr;
    document->native().each<typename P::Engine>([&](const typename P::Engine& e) {
      if (!found && eng::getElementName(e) == name) found = &e;
    });
    return wrap<P>(found);
  }
  std::string typeOf(const eng::Element& e) {
    const eng::Element* type = document->native().find(e.typeId);
    return type ? eng::getElementName(*type) : "";
  }
  // Gathers the placed elements of a category, leaving out types and whatever has no level. An
  // empty type name takes them all. The ids are collected before a deed changes anything, so
  // elements that the deed itself adds are not visited by it.
  Ids all(BuiltInCategory category, const std::string& type = "") {
    Ids ids;
    document->native().elements().each([&](const eng::Element& e) {
      if (e.getCategoryId() == category && !eng::cast<eng::ElementType>(&e) && !(e.levelId == ElementId()) &&
          (type.empty() || typeOf(e) == type))
        ids.push_back(e.id());
    });
    return ids;
  }
  // Whatever an estimator lists: of each type how many there are on each storey, and of each material how much.
  std::map<std::string, double> list() {
    std::map<std::string, double> rows;
    eng::ADocument& model = document->native();
    model.elements().each([&](const eng::Element& e) {
      const ElementId category = e.getCategoryId();
      using enum BuiltInCategory;
      // Only these categories are counted, without their types and without elements that have no
      // level. Groups themselves are not among them, so the grouped house gets no rows of its own
      // for being grouped.
      if (!(category == OST_Walls || category == OST_Doors || category == OST_Windows || category == OST_Floors ||
            category == OST_Parts || category == OST_Cornices || category == OST_Furniture) ||
          eng::cast<eng::ElementType>(&e) || e.levelId == ElementId())
        return;
      const eng::Element* on = model.find(e.levelId);
      const std::string where = (on ? eng::getElementName(*on) : "?") + ", ";
      // The key joins level, category and type, and a new key starts at 0. Two windows of one type
      // on one storey therefore give a single row of 2. Storeys are matched by the names of their
      // levels, so these must be alike in both houses.
      rows[where + std::to_string(category.get_IntegerValue()) + " " + typeOf(e)] += 1;
      for (const eng::MaterialQuantity& q : e.getMaterialQuantities()) {
        const eng::Element* material = model.find(q.materialId);
        // The category is part of the name, so a material found in both walls and floors gets
        // separate rows. Amounts are summed over the elements: the lists tell how much there is,
        // not which element it came from.
        const std::string name = where + std::to_string(category.get_IntegerValue()) +
                                 (material ? eng::getElementName(*material) : "?");
        rows[name + " volume"] += q.volume, rows[name + " area"] += q.area;
      }
    });
    return rows;
  }
};

// One thing that can be done to a house. It looks up its elements afresh when it runs, as earlier
// deeds may have removed or retyped them. The choice runs from 0 to 5 and varies the amounts;
// deeds that have no use for it or for atOnce leave the parameter unnamed.
struct Deed {
  const char* name;
  void (*happen)(House& h, bool atOnce, int choice);
};
// An empty list still reaches f once when atOnce is set, but not at all when going one by one. A
// deed whose call should not get an empty list has to check beforehand.
template<class F> void toEach(bool atOnce, const Ids& ids, F f) {
  if (atOnce) return f(ids);
  for (const ElementId id : ids) f(Ids{id});
}
// The test picks from this table by a random number modulo its size. Adding, removing or
// reordering entries therefore changes what every seed does.
const Deed deeds[]{
    {"move windows",
     [](House& h, bool atOnce, int choice) {
       toEach(atOnce, h.all(BuiltInCategory::OST_Windows, "36 x 48 in"), [&](const Ids& ids) {
         ElementTransformUtils::MoveElements(h.document, ids, {choice % 2 ? 1. : -1., 0, 0});
       });
     }},
    {"copy windows",
     [](House& h, bool atOnce, int) {
       toEach(atOnce, h.all(BuiltInCategory::OST_Windows, "24 x 48 in"), [&](const Ids& ids) {
         ElementTransformUtils::CopyElements(h.document, ids, {5, 0, 0});
       });
     }},
    {"lift windows",
     [](House& h, bool, int choice) {
       // The sill is set to 2.5, 3 or 3.5, whatever it was before: choice 4 leaves remainder 1 and
       // gives 3.
       for (const ElementId id : h.all(BuiltInCategory::OST_Windows))
         h.document->get_Element(id)
             ->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)
             ->Set(2.5 + choice % 3 * 0.5);
     }},
    {"other windows",
     [](House& h, bool, int choice) {
       // Odd choices turn the wide windows into narrow ones, even choices the reverse. Afterwards
       // deeds that look for the old size find none until some are turned back or added.
       for (const ElementId id : h.all(BuiltInCategory::OST_Windows, choice % 2 ? "36 x 48 in" : "24 x 48 in"))
         as<FamilyInstance>(h.document->get_Element(id))
             ->set_Symbol(h.called<FamilySymbol>(choice % 2 ? "24 x 48 in" : "36 x 48 in"));
     }},
    {"delete doors",
     [](House& h, bool atOnce, int) {
       toEach(atOnce, h.all(BuiltInCategory::OST_Doors), [&](const Ids& ids) { h.document->Delete(ids); });
     }},
    {"new doors",
     [](House& h, bool, int choice) {
       for (const ElementId id : h.all(BuiltInCategory::OST_Walls, "Inner wall 5 in")) {
         const auto wall = as<Wall>(h.document->get_Element(id));
         const auto& native = static_cast<const eng::VWall&>(wall->native());
         const eng::geo::Vec at = native.axis->from();
         // Doors are placed 10, 14 or 18 along y from the start of the wall's axis, clear of the
         // first door at 5. Reading the start from each wall makes this follow partitions that
         // were moved or copied, and the level comes from the wall too.
         h.document->get_Create()->NewFamilyInstance(
             {at.x, at.y + 10 + choice % 3 * 4, at.z}, h.called<FamilySymbol>("36 x 84 in"), wall,
             as<Level>(h.document->get_Element(native.levelId)), Structure::StructuralType::NonStructural);
       }
     }},
    {"flip doors",
     [](House& h, bool, int) {
       for (const ElementId id : h.all(BuiltInCategory::OST_Doors))
         as<FamilyInstance>(h.document->get_Element(id))->flipFacing();
     }},
    {"move partitions",
     [](House& h, bool atOnce, int choice) {
       toEach(atOnce, h.all(BuiltInCategory::OST_Walls, "Inner wall 5 in"), [&](const Ids& ids) {
         // The two steps differ in length, so one of each does not cancel out: 1.5 and then -1
         // leaves the partition 0.5 from where it was.
         ElementTransformUtils::MoveElements(h.document, ids, {choice % 2 ? 1.5 : -1., 0, 0});
       });
     }},
    {"copy partitions",
     [](House& h, bool atOnce, int) {
       const Ids walls = h.all(BuiltInCategory::OST_Walls, "Inner wall 5 in");
       // Each run doubles the partitions. Three become 6, and 6 may still become 12, but from then
       // on this returns at once, which keeps the model small.
       if (walls.size() > 6) return;
       toEach(atOnce, walls, [&](const Ids& ids) {
         ElementTransformUtils::CopyElements(h.document, ids, {7.3, 0, 0});
       });
     }},
    {"lower partitions",
     [](House& h, bool, int choice) {
       for (const ElementId id : h.all(BuiltInCategory::OST_Walls, "Inner wall 5 in"))
         h.document->get_Element(id)
             ->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)
             ->Set(8.0 + choice % 3 * 0.5);
     }},
    {"make parts of floors",
     [](House& h, bool atOnce, int) {
       Ids whole;
       // Each element is asked about alone, so one that cannot be made into parts is left out and
       // does not spoil the call for the others.
       for (const ElementId id : h.all(BuiltInCategory::OST_Floors))
         if (PartUtils::AreElementsValidForCreateParts(h.document, {id})) whole.push_back(id);
       if (!whole.empty()) toEach(atOnce, whole, [&](const Ids& ids) { PartUtils::CreateParts(h.document, ids); });
     }},
    {"make parts of partitions",
     [](House& h, bool atOnce, int) {
       Ids whole;
       for (const ElementId id : h.all(BuiltInCategory::OST_Walls, "Inner wall 5 in"))
         if (PartUtils::AreElementsValidForCreateParts(h.document, {id})) whole.push_back(id);
       if (!whole.empty()) toEach(atOnce, whole, [&](const Ids& ids) { PartUtils::CreateParts(h.document, ids); });
     }},
    {"skirtings",
     [](House& h, bool, int choice) {
       ElementId type;
       // Takes the first sweep type the walk meets; later ones fail the comparison with the empty
       // id.
       h.document->native().each<eng::WallSweepAttr>([&](const eng::WallSweepAttr& e) {
         if (type == ElementId()) type = e.id();
       });
       for (const ElementId id : h.all(BuiltInCategory::OST_Walls, "Inner wall 5 in")) {
         const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
         info->set_Distance(choice);
         WallSweep::Create(as<Wall>(h.document->get_Element(id)), type, info);
       }
     }},
    {"shafts",
     [](House& h, bool, int choice) {
       for (const ElementId id : h.all(BuiltInCategory::OST_Floors)) {
         // The shaft is 1 by 4 and starts at x from 24 to 34, so it stays inside the slab of 40 by
         // 25. Its loop is drawn at the elevation of the floor's own level, as one fixed z would
         // suit a single storey only.
         const double x = 24 + choice * 2, z = h.document->native()
                                                   .at<eng::Level>(h.document->native().at<eng::Element>(id).levelId)
                                                   .elevation;
         h.document->get_Create()->NewOpening(h.document->get_Element(id),
                                              loopOf({{x, 8, z}, {x + 1, 8, z}, {x + 1, 12, z}, {x, 12, z}}), true);
       }
     }},
    {"other partitions",
     [](House& h, bool, int) {
       const auto type = h.called<WallType>("Outer wall 14 in");
       Ids walls = h.all(BuiltInCategory::OST_Walls, "Inner wall 5 in");
       // With the three partitions of the start nothing happens; there must have been a copy
       // first. Then all of them change type, and the deeds for inner walls find nothing more.
       if (walls.size() > 3)
         for (const ElementId id : walls) as<Wall>(h.document->get_Element(id))->set_WallType(type);
     }},
    {"lift floors",
     [](House& h, bool, int choice) {
       // The offset is set to 0, 0.25 or 0.5 and not added to, so the same choice twice lifts the
       // floor once.
       for (const ElementId id : h.all(BuiltInCategory::OST_Floors))
         h.document->get_Element(id)
             ->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)
             ->Set(choice % 3 * 0.25);
     }},
    {"new tables",
     [](House& h, bool, int choice) {
       for (const ElementId id : h.all(BuiltInCategory::OST_Floors)) {
         const auto on = as<Level>(h.document->get_Element(h.document->native().at<eng::Element>(id).levelId));
         h.document->get_Create()->NewFamilyInstance(XYZ(30 + choice, 5, on->get_Elevation()),
                                                     h.called<FamilySymbol>("72 x 36 in"), h.document->get_Element(id),
                                                     on, Structure::StructuralType::NonStructural);
       }
     }},
    {"turn tables",
     [](House& h, bool atOnce, int choice) {
       toEach(atOnce, h.all(BuiltInCategory::OST_Furniture), [&](const Ids& ids) {
         // The axis stands upright at (30, 10), beside the tables, so they swing round it as well
         // as turn. Choice 0 gives an angle of 0.
         ElementTransformUtils::RotateElements(h.document, ids, Line::get_Bound({30, 10, 0}, {30, 10, 1}),
                                               choice * 0.3);
       });
     }},
    {"delete windows",
     [](House& h, bool atOnce, int) {
       toEach(atOnce, h.all(BuiltInCategory::OST_Windows, "24 x 48 in"),
              [&](const Ids& ids) { h.document->Delete(ids); });
     }},
    {"delete parts",
     [](House& h, bool, int) {
       const Ids parts = h.all(BuiltInCategory::OST_Parts);
       if (!parts.empty()) h.document->Delete(parts);
     }},
    {"move the front",
     [](House& h, bool atOnce, int choice) {
       Ids fronts;
       // The type name alone would match all outer walls, and partitions that were given that
       // type. Only a wall with both ends below y = 5 is a front: the side walls reach from 0 to
       // 25 and drop out.
       for (const ElementId id : h.all(BuiltInCategory::OST_Walls, "Outer wall 14 in"))
         if (h.document->native().at<eng::VWall>(id).axis->from().y < 5 &&
             h.document->native().at<eng::VWall>(id).axis->to().y < 5)
           fronts.push_back(id);
       toEach(atOnce, fronts, [&](const Ids& ids) {
         ElementTransformUtils::MoveElements(h.document, ids, {0, choice % 2 ? 1. : -1., 0});
       });
     }},
};

TEST(TypicalFloors, HaveTheSameListsCopiedOrGrouped) {
  for (int seed = 0; seed < Vantrel::rounds(15); ++seed) {
    // The generator gives the same numbers for a seed on every platform, so a failing seed can be
    // run again.
    std::mt19937 random{unsigned(seed)};
    House copied(false), grouped(true);
    std::string told = std::to_string(seed) + ":";
    for (int step = 0; step < 6; ++step) {
      // Everything random is drawn before either house is touched, and next is drawn even when it
      // goes unused. A deed that throws thus cannot shift the later draws.
      const Deed &deed = deeds[random() % std::size(deeds)], &next = deeds[random() % std::size(deeds)];
      const bool isNext = random() % 3 == 0;
      const int choice = int(random() % 6);
      std::string outcome[2];
      // One flag for each house, drawn separately: the copied one may be changed element by
      // element while the grouped one is changed in a single call, and the lists must still agree.
      const bool atOnce[]{random() % 2 == 0, random() % 2 == 0};
      told += std::string(" ") + deed.name + (atOnce[0] ? " (at once" : " (one by one") +
              (atOnce[1] ? ", at once)" : ", one by one)");
      if (isNext) told += std::string(" with ") + next.name;
      for (House* h : {&copied, &grouped}) {
        const std::size_t number = h == &grouped;
        try {
          // Both deeds share one change, so the second works on what the first has just left. If
          // the first throws, the second is not run.
          h->changed([&] {
            deed.happen(*h, atOnce[number], choice);
            if (isNext) next.happen(*h, atOnce[number], choice);
          });
        } catch (const std::exception& x) { outcome[number] = x.what(); }
      }
      // Both houses must accept the deed or both refuse it. The wording of the two messages may
      // differ, so they are only printed.
      EXPECT_EQ(outcome[0].empty(), outcome[1].empty()) << told << "\n" << outcome[0] << "\n" << outcome[1];
      const auto a = copied.list(), b = grouped.list();
      // Walking both maps catches rows that only one house has, since a missing row counts as 0.
      // Parts found only in the grouped house would show up as 0 against their number.
      for (const auto* rows : {&a, &b})
        for (const auto& [name, amount] : *rows) {
          const auto row = a.find(name), other = b.find(name);
          const double one = row == a.end() ? 0 : row->second, two = other == b.end() ? 0 : other->second;
          EXPECT_NEAR(one, two, 1e-5) << told << "\n" << name;
        }
      // Once the houses differ, further steps would only report the same difference again, so the
      // whole test ends here, with the steps so far in told.
      if (testing::Test::HasFailure()) return;
    }
  }
}

}  // namespace
