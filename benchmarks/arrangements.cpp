// Twice as many take twice as long. One thing is arranged n, 2 n and 4 n times, in each way that people use; then one
// of them is moved, all get another type, they are drawn, and all is undone. The program fails where four times as many
// take more than ten times as long, and more than a fifth of a second.
#include <cstring>
#include <ctime>
#include "engine/drawing/draw.h"
#include "engine/views/Page.h"

#include "examples/models.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Builds one kind of arrangement in a fresh document at three sizes, then does the same deeds to
// it in turn and times each. An Arrangement fills the Site and leaves in moving the element that
// the first deed moves; the deeds know nothing else about how it was built. The build and the
// changing deeds run through changed(), so that the last deed can undo them all. main() keeps the
// times by size and compares the largest with the smallest.
struct Site : TestModel {
  // The base is a test fixture, which can be made outside a test only when this has a body.
  void TestBody() override {}
  const int count;
  ElementId moving{};  // one of them
  explicit Site(int size) : count(size) {
    document = application->NewProjectDocument("Default");
    level = models::named<Level>(document, "Level 1");
    wallType = models::named<WallType>(document, "Inner wall 5 in");
  }
  // The handle is kept in make_, so that the reference returned stays valid after the call.
  const Ref<Creation::Document>& create() { return make_ = document->get_Create(); }
  Ref<Wall> wall(double x, double y, double length) {
    return create()->NewWall(Line::get_Bound({x, y, 0}, {x + length, y, 0}), wallType, level, 10, 0, false, false);
  }
  Ref<FamilyInstance> put(const char* family, const char* type, const XYZ& at, const Ref<Element>& host) {
    return create()->NewFamilyInstance(at, models::typeNamed(document, family, type), host, level,
                                       Structure::StructuralType::NonStructural);
  }
  // step is the distance to the second member, not to the last, so the row grows longer with
  // count. Returns the ids it was given, the first member of the row, from which callers take what
  // is to be moved.
  std::vector<ElementId> row(const XYZ& step, const std::vector<ElementId>& ids) {
    LinearArray::Create(document, first<View>(), ids, count, step, ArrayAnchorMember::Second);
    return ids;
  }

private:
  Ref<Creation::Document> make_;
};

struct Arrangement {
  const char* name;
  void (*build)(Site& s);
  // Entries that give no number, the rows and the ring, start at 50 and reach 200; those that say
  // 200 reach 800.
  int n = 50;
};
const Arrangement arrangements[]{
    {"in a row along a level",
     [](Site& s) {
       s.moving = s.row({0, 20, 0}, {s.wall(0, 0, 10)->get_Id()})[0];
     }},
    {"in a row upwards",
     [](Site& s) {
       // Each member is two walls, and a step of 12 clears their height of 10.
       s.moving = s.row({0, 0, 12}, {s.wall(0, 0, 10)->get_Id(), s.wall(0, 9, 10)->get_Id()})[0];
     }},
    {"in a ring",
     [](Site& s) {
       // The ring has a radius of 200, so 200 members of 3 by length stand about 6.28 apart at
       // their inner ends.
       s.moving = s.wall(200, 0, 3)->get_Id();
       RadialArray::Create(s.document, s.first<View>(), s.moving, s.count, Line::get_Bound({}, {0, 0, 1}),
                           6.28 / s.count, ArrayAnchorMember::Second);
     }},
    {"in one wall",
     [](Site& s) {
       // The wall grows with the number of windows, 6 for each, and a window sits in the middle of
       // its stretch: at 3, 9, 15 and so on. The last one placed is the one moved.
       const auto wall = s.wall(0, 0, s.count * 6);
       for (int i = 0; i < s.count; ++i)
         s.moving = s.put("Fixed window", "36 x 48 in", {i * 6 + 3., 0, 3}, wall)->get_Id();
     },
     200},
    {"on one floor",
     [](Site& s) {
       const auto floor = s.create()->NewFloor(
           loopOf({{0, 0, 0}, {s.count * 6., 0, 0}, {s.count * 6., 20, 0}, {0, 20, 0}}), nullptr, s.level, false);
       for (int i = 0; i < s.count; ++i) s.moving = s.put("Table", "72 x 36 in", {i * 6 + 3., 10, 0}, floor)->get_Id();
     },
     200},
    {"in one group that stands twice",
     [](Site& s) {
       const auto all = New<ElementSet>();
       // The walls are made and then collected by id; the last stays in moving, so the deed moves
       // a member inside the group that stands twice.
       for (int i = 0; i < s.count; ++i)
         all->Insert(s.document->get_Element(s.moving = s.wall(0, i * 9, 10)->get_Id()));
       s.create()->PlaceGroup({100, 0, 0}, s.create()->NewGroup(all)->get_GroupType());
     },
     200},
    {"as parts of one division",
     [](Site& s) {
       const auto wall = s.wall(0, 0, s.count * 5);
       s.moving = wall->get_Id();
       std::vector<ElementId> grids;
       // Starts at 1, since a grid at the end of the wall would cut nothing: count - 1 grids make
       // count pieces of 5 each.
       for (int i = 1; i < s.count; ++i)
         grids.push_back(s.create()->NewGrid(Line::get_Bound({i * 5., -9, 0}, {i * 5., 9, 0}))->get_Id());
       PartUtils::CreateParts(s.document, {s.moving});
       // Regenerates between making the parts and asking for them, so that GetAssociatedParts
       // finds what CreateParts has made.
       s.document->Regenerate();
       PartUtils::DivideParts(s.document, PartUtils::GetAssociatedParts(s.document, s.moving, false, false), grids, {},
                              ElementId());
     },
     200},
    {"as assemblies that are alike",
     [](Site& s) {
       for (int i = 0; i < s.count; ++i) {
         s.moving = s.wall(0, i * 9, 10)->get_Id();
         AssemblyInstance::Create(s.document, {s.moving}, BuiltInCategory::OST_Walls);
       }
     },
     200},
    {"as assemblies that differ",
     [](Site& s) {
       for (int i = 0; i < s.count; ++i) {
         const auto wall = s.wall(0, i * 9, 20);
         // Each window sits 0.01 further along its wall than the last, so no two assemblies match.
         // Even the 800th is at 10.99, well within the 20 of the wall.
         const auto window = s.put("Fixed window", "36 x 48 in", {3 + i * 0.01, i * 9., 3}, wall);
         s.moving = window->get_Id();
         AssemblyInstance::Create(s.document, {wall->get_Id(), s.moving}, BuiltInCategory::OST_Walls);
       }
     },
     200},
};

struct Deed {
  const char* name;
  void (*happen)(Site& s);
};
// They run in this order on one site. The last undoes everything, the building included, so
// nothing can follow it.
const Deed deeds[]{
    {"moved",
     [](Site& s) { s.changed([&] { ElementTransformUtils::MoveElement(s.document, s.moving, XYZ(0.25, 0, 0)); }); }},
    {"of another type",
     [](Site& s) { s.changed([&] { s.wallType->SetCompoundStructure(s.wallType->GetCompoundStructure()); }); }},
    {"drawn", [](Site& s) { eng::draw(eng::takePage(*s.document->native().only<eng::DBViewPlan>())); }},
    {"undone",
     [](Site& s) {
       while (s.document->native().undo()) continue;
     }},
};

double secondsOf(Vantrel::FunctionRef<void()> f) {  // of the processor: others may be at work
  const std::clock_t begin = std::clock();
  f();
  return double(std::clock() - begin) / CLOCKS_PER_SEC;
}

}  // namespace

// argv[1] is null when no argument was given, so it can be tested without the count.
int main(int, char** argv) {  // perhaps with a part of the name of those that are wanted
  int slow = 0;
  for (const Arrangement& a : arrangements) {
    if (argv[1] && !std::strstr(a.name, argv[1])) continue;
    std::vector<std::vector<double>> times;
    for (const int size : {a.n, 2 * a.n, 4 * a.n}) {
      // A new document for each size, so that no time includes what an earlier size left behind.
      Site site(size);
      // The build comes first in the list, which is why entry i belongs to deeds[i - 1] below.
      times.push_back({secondsOf([&] { site.changed([&] { a.build(site); }); })});
      for (const Deed& deed : deeds) times.back().push_back(secondsOf([&] { deed.happen(site); }));
    }
    std::printf("%d, %d and %d %s\n", a.n, 2 * a.n, 4 * a.n, a.name);
    for (std::size_t i = 0; i < times[0].size(); ++i) {
      const double few = times[0][i], many = times[2][i];
      // Growth in proportion gives a ratio of 4 and growth with the square 16, so 10 lies between
      // them. The second condition ignores short times: 0.001 s against 0.05 s is no failure.
      const bool isSlow = many > 10 * few && many > 0.2;
      std::printf("  %-16s %7.3f s %7.3f s %7.3f s%s\n", i == 0 ? "built" : deeds[i - 1].name, few, times[1][i], many,
                  isSlow ? "   TOO LONG" : "");
      slow += isSlow;
    }
  }
  // The number of slow rows is the exit status; nine arrangements with five rows each give at most
  // 45.
  return slow;
}
