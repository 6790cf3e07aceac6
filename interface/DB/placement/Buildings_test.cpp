// A house with one of everything, done to as a whole: what belongs together stays together.
#include <gtest/gtest.h>
#include "engine/edges/SweepHost.h"
#include "engine/footings/ContFooting.h"
#include "engine/placement/Companions.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/edges/Sweeps.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/views/View.h"
#include "interface/testing/wholes.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

using eng::geo::Vec;

// The members are made in the order of their declaration while the fixture is constructed, so
// newPost() can use the document of the base but not upper, eaves or across, which stay null until
// a test sets them. build() also fills picked, so a test that needs the house calls it first.
struct Buildings : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  const Ref<FamilySymbol> post = newPost();
  Ref<Level> upper, eaves;
  Ref<Grid> across;
  Ids picked;  // what a user would pick

  // The shape is drawn in a family document of its own, under a transaction of that document,
  // which is apart from the change of the model around it. That transaction is committed before
  // LoadFamily brings the family into the model. The post is a square of 1 by 1, 8 high.
  Ref<FamilySymbol> newPost() {
    return changed([&] {
      const auto drawn = newFamilyOf(BuiltInCategory::OST_Columns);
      eng::Transaction t(drawn->native(), "Draw");
      t.start();
      const auto draws = drawn->get_FamilyCreate();
      draws->NewExtrusion(true, profileOf({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}),
                          draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 8);
      t.commit();
      return *drawn->LoadFamily(document)->get_Symbols()->begin();
    });
  }
  // The first type of the kind wins; null if the document has none.
  Ref<WallType> typeOf(WallKind kind) {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == kind) return type;
    return nullptr;
  }
  // Runs counterclockwise from the corner (x, y), at one height: rectangle(30, 16, 4, 6, 10) goes
  // from (30, 16) to (34, 22) at z = 10.
  Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  // References are asked for before the geometry is fetched, since these are what is collected. An
  // edge counts if both its ends lie at the height: one that rises from there has its other end
  // elsewhere and drops out. The solid is the first object of the geometry.
  Ref<ReferenceArray> edgesOf(const Ref<Element>& slab, double height) {
    const auto edges = New<ReferenceArray>();
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(slab->get_Geometry(options)->get_Objects()->get_Item(0));
    for (const auto& edge : *solid->get_Edges())
      if (std::abs(edge->Evaluate(0).get_Z() - height) < 1e-6 && std::abs(edge->Evaluate(1).get_Z() - height) < 1e-6)
        edges->Append(edge->get_Reference());
    return edges;
  }
  // Hands back what it was given, so that it can be wrapped around the call that creates an
  // element.
  template<class E> E pick(E e) {
    picked.push_back(e->get_Id());
    return e;
  }

  // Two storeys: walls through both, with windows upstairs, and all that can be cut out of them and hung on them.
  void build() {
    changed([&] {
      upper = make->NewLevel(10), eaves = make->NewLevel(20);
      const XYZ corners[]{{0, 0, 0}, {40, 0, 0}, {40, 26, 0}, {0, 26, 0}};
      Ref<Wall> outer[4];
      // The remainder closes the ring: the last wall, outer[3], runs from (0, 26) back to (0, 0).
      for (int i = 0; i < 4; ++i) {
        outer[i] = pick(newWall(corners[i], corners[(i + 1) % 4]));
        // The top is tied to the eaves at 20 instead of a fixed height, so these walls pass the
        // upper level at 10.
        outer[i]->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(eaves->get_Id());
        make->NewFoundationWall(first<ContFootingType>(), outer[i]);
      }
      // 9 high, so this one ends below the upper level.
      const auto inner = pick(
          make->NewWall(Line::get_Bound({20, 0, 0}, {20, 26, 0}), wallType, level, 9, 0, false, false));
      pick(make->NewWall(Line::get_Bound({20, 13, 0}, {40, 13, 0}), wallType, level, 9, 0, false, false));
      newDoor(inner, {20, 6, 0});
      newDoor(outer[0], {6, 0, 0});
      // The window is a door type with its foot at 13, thus 3 above the upper level, in a wall
      // whose base is one storey down.
      make->NewFamilyInstance(XYZ(30, 0, 13), doorType, outer[0], upper, Structure::StructuralType::NonStructural);
      make->NewOpening(outer[2], XYZ(10, 26, 3), XYZ(14, 26, 6));
      // Lies in the line of outer[2], between x = 5 and x = 1, and runs the same way as that wall,
      // so one wall sits within another. It is not picked.
      make->NewWall(Line::get_Bound({5, 26, 0}, {1, 26, 0}), typeOf(WallKind::Curtain), level, 8, 1, false, false);
      pick(make->NewWall(Line::get_Bound({50, 0, 0}, {50, 26, 0}), typeOf(WallKind::Curtain), level, 10, 0, false,
                         false));
      pick(make->NewWall(Line::get_Bound({50, 26, 0}, {62, 26, 0}), typeOf(WallKind::Curtain), level, 10, 0, false,
                         false));
      // Stands clear of the house, at y = -20.
      pick(make->NewWall(Line::get_Bound({50, -20, 0}, {62, -20, 0}), typeOf(WallKind::Stacked), level, 10, 0, false,
                         false));
      pick(make->NewFloor(rectangle(0, 0, 40, 26), nullptr, level, false));
      const auto floor = pick(make->NewFloor(rectangle(0, 0, 40, 26, 10), nullptr, upper, false));
      make->NewOpening(floor, rectangle(30, 16, 4, 6, 10), true);
      // The shaft reaches from one level to the other, over the square from (4, 16) to (7, 19),
      // which lies within the outline of both floors.
      pick(make->NewOpening(level, upper, rectangle(4, 16, 3, 3)));
      const auto lines = New<ModelCurveArray>();
      // The footprint goes 2 beyond the walls on each side: x from -2 to 42, y from -2 to 28. The
      // call fills lines with its curves, and each of them is then made to define a slope.
      const auto roof = pick(make->NewFootPrintRoof(rectangle(-2, -2, 44, 30, 20), eaves, first<RoofType>(), lines));
      for (const Ref<ModelCurve>& line : *lines) roof->set_DefinesSlope(line, true);
      pick(make->NewFamilyInstance(XYZ(10, 10, 0), post, level, Structure::StructuralType::Column));
      // The same door type as in the walls, but with no host given.
      pick(make->NewFamilyInstance(XYZ(12, 20, 0), doorType, level, Structure::StructuralType::NonStructural));
      // The roof's solid is read next and the gutter is hung on its lowest edges, so the shape has
      // to be up to date.
      document->Regenerate();
      const double eave = eng::cast<eng::Slab>(&roof->native())->getSolid()->outline().min.z;
      make->NewGutter(nullptr, edgesOf(roof, eave));
      make->NewSlabEdge(nullptr, edgesOf(floor, 10));
      // One wall and one floor are taken apart. The document is regenerated before the parts of
      // the wall are asked for, because the grid is to divide these.
      PartUtils::CreateParts(document, {outer[3]->get_Id(), floor->get_Id()});
      document->Regenerate();
      const auto layers = PartUtils::GetAssociatedParts(document, outer[3]->get_Id(), false, false);
      // Crosses outer[3] at y = 13, halfway along its 26, so the parts of the wall are cut in the
      // middle.
      across = pick(make->NewGrid(Line::get_Bound({-20, 13, 0}, {5, 13, 0})));
      PartUtils::DivideParts(document, layers, {across->get_Id()}, {}, ElementId());
    });
  }
  // Does nothing for a way that the deed does not go. An empty answer from tryOut() means success;
  // otherwise the message names deed and way and adds the last words of the host.
  void expectWhole(const Ids& ids, const WholeDeed& deed, const Way& way, const Ids& left = {}) {
    if (!deed.goes(way)) return;
    const std::string wrong = tryOut(document, ids, deed, way, left);
    EXPECT_EQ(wrong, "") << deed.name << ' ' << way.name << ": " << lastWords(host);
  }
};

// The house is built once for all runs. The grid is added by hand to what is seen, so that the
// second round has it as the first one does through picked.
TEST_F(Buildings, AreWholeWhateverIsDoneToThem) {
  build();
  Ids all = seenIn(document->native());
  all.push_back(across->get_Id());
  for (const bool isAll : {false, true}) {
    SCOPED_TRACE(isAll ? "all that is seen" : "what a user would pick");
    for (const WholeDeed& deed : wholeDeeds)
      for (const Way& way : ways) expectWhole(isAll ? all : picked, deed, way);
  }
}

TEST_F(Buildings, AreAssembled) {
  build();
  eng::ADocument& model = document->native();
  changed([&] { document->Delete({model.only<eng::ShaftOpening>()->id(), across->get_Id()}); });  // never built
  const ElementId whole = changed([&] { return assemblyOf(document, seenIn(model)); })->get_Id();
  // Starting from the assembly alone, the choice is widened by its members and then by their
  // companions. What is seen but not in there is handed on as left.
  const auto going = withCompanions(model, withMembers(model, eng::ChosenIds(Ids{whole})));
  Ids left = seenIn(model);
  std::erase_if(left, [&](ElementId id) { return going.has(id); });
  // Takes the first two deeds by position, so this test depends on the order of wholeDeeds.
  for (const WholeDeed& deed : std::span(wholeDeeds).first(2))
    for (const Way& way : ways)
      if (!way.withLevels) expectWhole({whole}, deed, way, left);
}

// Each on the one below. A door that one of them gets, all have.
TEST_F(Buildings, StandStoreyUponStorey) {
  constexpr int kStoreys = 12;
  Ids storey;
  Ref<Wall> inner;
  changed([&] {
    upper = make->NewLevel(10);
    const auto add = [&](const Ref<Element>& e) { storey.push_back(e->get_Id()); };
    const XYZ corners[]{{0, 0, 0}, {40, 0, 0}, {40, 26, 0}, {0, 26, 0}, {20, 0, 0}, {20, 26, 0}};
    // The inner wall, from corner 4 to corner 5, has to come last: inner keeps the wall of the
    // last round, and the tests below look for its counterpart above.
    for (const auto& [from, to] : {std::pair(0, 1), {1, 2}, {2, 3}, {3, 0}, {4, 5}}) {
      inner = newWall(corners[from], corners[to]);
      inner->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(upper->get_Id());
      // A third of the way along: y = 26 / 3, about 8.67, in the inner wall, which leaves room for
      // the door added later at y = 20. The doors are not put into storey themselves; they have to
      // come along with their walls.
      newDoor(inner, (corners[from] * 2.0 + corners[to]) / 3);
      add(inner);
    }
    add(make->NewFloor(rectangle(0, 0, 40, 26), nullptr, level, false));
    add(make->NewFamilyInstance(XYZ(10, 10, 0), post, level, Structure::StructuralType::Column));
  });
  // Taken while there is one storey, as the measure for the twelve.
  const Measures one = measure(document->native());
  // Doors are told from the post by their number, five in a storey. With one more door each, 12 *
  // (5 + 1) = 72 are expected. Volumes and boxes are skipped then, since another door changes
  // them; without one, the tops must lie 11 * 10 = 110 higher.
  const auto expectAll = [&](const char* how, int moreDoors) {
    for (const auto& [name, now] : measure(document->native())) {
      const Measure& was = one.at(name);
      const bool isDoor = was.count == 5 && name.find("FamilyInstance") == 0;
      EXPECT_EQ(now.count, kStoreys * (was.count + isDoor * moreDoors)) << how << ": " << name;
      if (moreDoors > 0) continue;
      EXPECT_NEAR(now.volume, kStoreys * was.volume, 1e-6 * now.volume) << how << ": " << name;
      EXPECT_NEAR(now.box.max.z, was.box.max.z + (kStoreys - 1) * 10, 1e-6) << how << ": " << name;
    }
  };
  // The count is checked before and after, and the new door stands at the foot of the given wall,
  // wherever that is.
  const auto expectOneDoorInEach = [&](const char* how, const Ref<Element>& wall) {
    expectAll(how, 0);
    const double z = wall->get_BoundingBox(nullptr)->get_Min().get_Z();
    changed([&] { newDoor(as<Wall>(wall), XYZ(20, 20, z)); });
    expectAll(how, 1);
  };
  const auto wallAbove = [&](const Ref<Element>& e) {  // in the same place, seven storeys up
    Ref<Element> found;
    // Both corners of the extent must match after a shift of 7 * 10 = 70. If no wall does, the
    // result stays null.
    document->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& wall) {
      const eng::geo::Outline own = e->native().getExtent(), there = wall.getExtent();
      if (near(own.min + Vec{0, 0, 70}, there.min, 1e-6) && near(own.max + Vec{0, 0, 70}, there.max, 1e-6))
        found = document->get_Element(wall.id());
    });
    return found;
  };
  changed([&] {
    // With Second, the 10 is the step between neighbours, not the way to the last one. The twelve
    // include the storey that was drawn.
    LinearArray::Create(document, first<View>(), storey, kStoreys, {0, 0, 10}, ArrayAnchorMember::Second);
  });
  expectOneDoorInEach("in a row", wallAbove(inner));
  // One step takes back the added door, the other the array, so that the groups start from the
  // single storey again.
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(document->native().undo());
  changed([&] {
    const auto group = groupOf(document, storey);
    // The group itself is the lowest storey, so the copies begin at 1 and end at 110.
    for (int i = 1; i < kStoreys; ++i) ElementTransformUtils::CopyElement(document, group->get_Id(), {0, 0, i * 10.0});
  });
  expectOneDoorInEach("in groups", wallAbove(inner));
}

}  // namespace
