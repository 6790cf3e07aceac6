// What is put on a face of something that is repeated comes to all that repeat it.
#include "engine/reinforcement/Region.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/reinforcement/Regions.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/familyModel.h"

using namespace Vantrel::Tarsil;

namespace {

// Gives the hosts, the things to put on them and a way to count those, so that the tables below
// can combine them freely.
struct RepeatedFaces : FamilyModel {
  using Ids = std::vector<ElementId>;
  Ref<FamilySymbol> niche, lamp;
  void SetUp() override {
    const Ref<Document> hollow = newFamily("Niche");
    // The box is 2 ft square and goes from z = 0 down by 0.2.
    in(hollow, [&] { box(hollow, false, {-1, -1, 0}, {1, 1, 0}, {0, 0, 1}, -0.2); });
    niche = type(changed([&] { return hollow->LoadFamily(document); }), "Niche");
    lamp = type(changed([&] { return newTable("Lamp")->LoadFamily(document); }), "A");
  }
  // What is repeated lies at the origin, and reaches 20 ft along x.
  Ref<Element> newSlab() {
    return document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), nullptr, level,
                                            true);
  }
  // Looks for the flat face whose normal points along +y, so it suits walls that run along x.
  void putOnWall(const Ref<Element>& wall, const Ref<FamilySymbol>& type) {
    const auto options = New<Options>();
    // Without references the faces could not serve as a host for the instance.
    options->set_ComputeReferences(true);
    Ref<Face> north;
    for (const Ref<Face>& f : as<Solid>(wall->get_Geometry(options)->get_Objects()->get_Item(0))->get_Faces())
      if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo({0, 1, 0})) north = plane;
    // The point is measured from the wall's own box, so the same call works on the first wall and
    // on its copies.
    document->get_Create()->NewFamilyInstance(north, wall->get_BoundingBox(nullptr)->get_Min() + XYZ(5, 0, 4),
                                              {1, 0, 0}, type);
  }
  int instancesOf(const Ref<FamilySymbol>& type) {
    // Counts in the whole document, so copies inside groups and in other rows are included.
    return int(document->native().users<&eng::Element::typeId>(type->get_Id()).size());
  }
  // What was repeated comes first, then the copies, which is why all[0] below is the original. The
  // way leads to the second member, so by is the distance between neighbours.
  std::vector<Ref<Element>> rowOf(const std::vector<Ref<Element>>& elements, const XYZ& by) {
    return changed([&] {
      Ids ids;
      for (const Ref<Element>& e : elements) ids.push_back(e->get_Id());
      std::vector<Ref<Element>> all;
      const auto row = LinearArray::Create(document, first<View>(), ids, 3, by, ArrayAnchorMember::Second);
      for (const auto& members : {row->get_OrigMembers(), row->get_CopyMembers()})
        for (const Ref<Element>& e : members) all.push_back(e);
      return all;
    });
  }
};

// The functions get the fixture as an argument, since they are plain pointers that capture
// nothing. None of them opens a change: the caller of makeHost and put must do so.
struct Thing {
  const char* name;
  Ref<Element> (*makeHost)(RepeatedFaces&);
  void (*put)(RepeatedFaces&, const Ref<Element>& host);
  int (*count)(RepeatedFaces&);
};
constexpr Thing things[]{
    {"lamp", [](RepeatedFaces& t) -> Ref<Element> { return t.newWall(20); },
     [](RepeatedFaces& t, const Ref<Element>& wall) { t.putOnWall(wall, t.lamp); },
     [](RepeatedFaces& t) { return t.instancesOf(t.lamp); }},
    {"niche", [](RepeatedFaces& t) -> Ref<Element> { return t.newWall(20); },
     [](RepeatedFaces& t, const Ref<Element>& wall) { t.putOnWall(wall, t.niche); },
     [](RepeatedFaces& t) { return t.instancesOf(t.niche); }},
    {"mat of bars", [](RepeatedFaces& t) { return t.newSlab(); },
     [](RepeatedFaces& t, const Ref<Element>& slab) {
       // From the corner of the slab 1 ft inward, the loop reaches from 1 to 9 both ways and stays
       // within its 20 by 10 ft.
       const XYZ at = slab->get_BoundingBox(nullptr)->get_Min() + XYZ(1, 1, 0);
       t.document->get_Create()->NewAreaReinforcement(
           slab, loopOf({at, at + XYZ(8, 0, 0), at + XYZ(8, 8, 0), at + XYZ(0, 8, 0)}), {1, 0, 0});
     },
     [](RepeatedFaces& t) {
       // Counts the regions and not their bars, so one mat is one.
       int count = 0;
       t.document->native().each<eng::ReinforcementRegion>([&](const auto&) { ++count; });
       return count;
     }},
};

// The hosts are all elements in the document that must carry the thing at the end. They can be
// more than the three handed back, because a second row adds others.
struct Way {
  const char* name;
  int hosts;
  std::vector<Ref<Element>> (*repeat)(RepeatedFaces&, const Ref<Element>& host);  // gives three of them
};
// Both ways are longer than the hosts reach in that direction, 10 ft at most along y and 20 along
// x, so no copies touch.
const XYZ north(0, 40, 0), east(100, 0, 0);
constexpr Way ways[]{
    {"a row of one that stands in a group", 3,
     [](RepeatedFaces& t, const Ref<Element>& host) {
       // Only the host is repeated, not the group. Its companion gets nothing, so there are 3: the
       // host and two copies outside the group.
       t.changed([&] {
         const auto members = New<ElementSet>();
         members->Insert(host);
         members->Insert(t.newWall({0, -50, 0}, {20, -50, 0}));
         t.document->get_Create()->NewGroup(members);
       });
       return t.rowOf({host}, north);
     }},
    {"a row of the first of a row", 5,
     [](RepeatedFaces& t, const Ref<Element>& host) {
       // The first wall then belongs to two rows. The second row adds two walls: 3 + 2 = 5.
       const auto all = t.rowOf({host}, north);
       t.rowOf({all[0]}, east);
       return all;
     }},
    {"a row of the second of a row", 5,
     [](RepeatedFaces& t, const Ref<Element>& host) {
       const auto all = t.rowOf({host}, north);
       // Here a copy is what the second row repeats, so what is put on it has to spread both ways:
       // again 3 + 2 = 5.
       t.rowOf({all[1]}, east);
       return all;
     }},
    {"a row of a row", 9,
     [](RepeatedFaces& t, const Ref<Element>& host) {
       const auto all = t.rowOf({host}, north);
       // All three are repeated together, which gives 3 x 3 = 9. The three returned are the
       // originals of the second row.
       t.rowOf(all, east);
       return all;
     }},
};

// 3 things, 4 ways and 3 numbers make 36 cases, each with a host of its own.
TEST_F(RepeatedFaces, HaveItInAllPlaces) {
  for (const Thing& thing : things)
    for (const Way& way : ways)
      for (const std::size_t number : {0, 1, 2}) {
        SCOPED_TRACE(std::string(thing.name) + ", " + way.name + ", on number " + std::to_string(number));
        // A way makes one or more steps, so the number of steps before it is kept, and undoing
        // goes back to just that.
        const std::size_t steps = document->native().undoNames().size();
        const auto all = way.repeat(*this, changed([&] { return thing.makeHost(*this); }));
        Transaction t(document, "Put");
        t.Start();
        // The thing is put on one member only. The rest must have it once the transaction is
        // committed, which is why the count comes after Commit.
        thing.put(*this, all[number]);
        EXPECT_EQ(t.Commit(), TransactionStatus::Committed) << host.journal.back();
        EXPECT_EQ(thing.count(*this), way.hosts);
        while (document->native().undoNames().size() > steps) document->native().undo();
      }
}

}  // namespace
