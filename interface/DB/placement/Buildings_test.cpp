// A house with one of everything, done to as a whole: what belongs together stays together.
#include <gtest/gtest.h>
#include <map>
#include <numbers>
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/cuts/SolidCut.h"
#include "engine/edges/SweepHost.h"
#include "engine/footings/ContFooting.h"
#include "engine/openings/openings.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/repeats/Repeating.h"
#include "engine/roofs/Roof.h"
#include "engine/site/BasePoint.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/walls/WallSweep.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/edges/Sweeps.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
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
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

using Ids = std::vector<ElementId>;
using eng::geo::Trf, eng::geo::Vec;

struct Measure {
  int count = 0;
  double volume = 0;
  eng::geo::Outline box;
};
using Measures = std::map<std::string, Measure>;  // by category and class

struct Buildings : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  const Ref<FamilySymbol> post = newPost();
  Ref<Level> upper, eaves;
  Ids picked;  // what a user would pick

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
  Ref<WallType> typeOf(WallKind kind) {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == kind) return type;
    return nullptr;
  }
  Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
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
      for (int i = 0; i < 4; ++i) {
        outer[i] = pick(newWall(corners[i], corners[(i + 1) % 4]));
        outer[i]->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(eaves->get_Id());
        make->NewFoundationWall(first<ContFootingType>(), outer[i]);
      }
      const auto inner = pick(
          make->NewWall(Line::get_Bound({20, 0, 0}, {20, 26, 0}), wallType, level, 9, 0, false, false));
      pick(make->NewWall(Line::get_Bound({20, 13, 0}, {40, 13, 0}), wallType, level, 9, 0, false, false));
      newDoor(inner, {20, 6, 0});
      newDoor(outer[0], {6, 0, 0});
      make->NewFamilyInstance(XYZ(30, 0, 13), doorType, outer[0], upper, Structure::StructuralType::NonStructural);
      make->NewOpening(outer[2], XYZ(10, 26, 3), XYZ(14, 26, 6));
      make->NewWall(Line::get_Bound({5, 26, 0}, {1, 26, 0}), typeOf(WallKind::Curtain), level, 8, 1, false, false);
      pick(make->NewWall(Line::get_Bound({50, 0, 0}, {50, 26, 0}), typeOf(WallKind::Curtain), level, 10, 0, false,
                         false));
      pick(make->NewWall(Line::get_Bound({50, 26, 0}, {62, 26, 0}), typeOf(WallKind::Curtain), level, 10, 0, false,
                         false));
      pick(make->NewWall(Line::get_Bound({50, -20, 0}, {62, -20, 0}), typeOf(WallKind::Stacked), level, 10, 0, false,
                         false));
      pick(make->NewFloor(rectangle(0, 0, 40, 26), nullptr, level, false));
      const auto floor = pick(make->NewFloor(rectangle(0, 0, 40, 26, 10), nullptr, upper, false));
      make->NewOpening(floor, rectangle(30, 16, 4, 6, 10), true);
      pick(make->NewOpening(level, upper, rectangle(4, 16, 3, 3)));
      const auto lines = New<ModelCurveArray>();
      const auto roof = pick(make->NewFootPrintRoof(rectangle(-2, -2, 44, 30, 20), eaves, first<RoofType>(), lines));
      for (const Ref<ModelCurve>& line : *lines) roof->set_DefinesSlope(line, true);
      pick(make->NewFamilyInstance(XYZ(10, 10, 0), post, level, Structure::StructuralType::Column));
      pick(make->NewFamilyInstance(XYZ(12, 20, 0), doorType, level, Structure::StructuralType::NonStructural));
      document->Regenerate();
      const double eave = eng::cast<eng::Slab>(&roof->native())->getSolid()->outline().min.z;
      make->NewGutter(nullptr, edgesOf(roof, eave));
      make->NewSlabEdge(nullptr, edgesOf(floor, 10));
    });
  }

  // All that has a place in the model, but for what stands in no other place: datums and views.
  template<class F> void eachSeen(F f) {
    document->native().elements().each([&](const eng::Element& e) {
      if (e.getRuntimeClass().internal || eng::cast<eng::Level>(&e) || eng::cast<eng::Repeating>(&e) ||
          eng::cast<eng::AssemblyInstance>(&e) || eng::cast<eng::CurveElem>(&e) || eng::cast<eng::BasePoint>(&e) ||
          !(e.ownerViewId == ElementId()))
        return;
      if (!e.getExtent().isEmpty() || eng::cast<eng::ShaftOpening>(&e)) f(e);
    });
  }
  Ids seen() {
    Ids all;
    eachSeen([&](const eng::Element& e) { all.push_back(e.id()); });
    return all;
  }
  Measures measure(const Ids& without = {}) {
    Measures all;
    eachSeen([&](const eng::Element& e) {
      if (std::binary_search(without.begin(), without.end(), e.id())) return;
      Measure& m = all[e.getRuntimeClass().name + std::to_string(e.getCategoryId().get_IntegerValue())];
      ++m.count;
      for (const eng::geo::SolidPtr& solid : eng::solidsOf(e)) m.volume += solid->mass().volume;
      const eng::geo::Extent around = e.getExtent();
      if (!around.isEmpty()) m.box.add(around.min), m.box.add(around.max);
    });
    return all;
  }
  static void expectSame(const Measures& before, const Measures& after, const Trf& way, const char* what) {
    for (const auto& [name, was] : before) {
      const auto there = after.find(name);
      if (there == after.end()) {
        ADD_FAILURE() << what << ": " << name << " is missing";
        continue;
      }
      const Measure& is = there->second;
      EXPECT_EQ(is.count, was.count) << what << ": " << name;
      EXPECT_NEAR(is.volume, was.volume, 1e-6 * (1 + was.volume)) << what << ": " << name;
      eng::geo::Outline box;
      for (int corner = 0; corner < 8; ++corner)
        box.add(way.point({corner & 1 ? was.box.min.x : was.box.max.x, corner & 2 ? was.box.min.y : was.box.max.y,
                           corner & 4 ? was.box.min.z : was.box.max.z}));
      if (was.box.min.x > was.box.max.x) continue;
      EXPECT_TRUE(near(box.min, is.box.min, 1e-5) && near(box.max, is.box.max, 1e-5))
          << what << ": " << name << " lies at " << is.box.min.x << " " << is.box.min.y << " " << is.box.min.z << " to "
          << is.box.max.x << " " << is.box.max.y << " " << is.box.max.z << ", not at " << box.min.x << " " << box.min.y
          << " " << box.min.z << " to " << box.max.x << " " << box.max.y << " " << box.max.z;
    }
    for (const auto& [name, is] : after)
      if (!before.contains(name)) ADD_FAILURE() << what << ": " << name << " is new";
  }

  std::string lastWords() {
    std::string all;
    for (const auto& line : host.journal) all += line + "\n";
    return all;
  }
  // Does it, looks at the outcome, and takes it back.
  template<class F> void expectWhole(const char* what, const Trf& way, bool isCopy, F deed) {
    const Measures before = measure();
    const Ids known = seen();
    Transaction t(document, what);
    t.Start();
    try {
      deed();
    } catch (const std::exception& x) {
      ADD_FAILURE() << what << ": " << x.what() << "\n" << lastWords();
      t.RollBack();
      return;
    }
    EXPECT_EQ(t.Commit(), TransactionStatus::Committed) << what;
    expectSame(before, measure(isCopy ? known : Ids()), way, what);
    if (isCopy) {
      const Ids now = seen();
      Ids made;
      std::ranges::set_difference(now, known, std::back_inserter(made));
      expectSame(before, measure(made), {}, (std::string(what) + ", the original").c_str());
    }
    document->native().undo();
    expectSame(before, measure(), {}, (std::string(what) + ", undone").c_str());
  }
};

struct Deed {
  const char* name;
  Trf way;
  bool withLevels = false;
};
const Deed kDeeds[]{
    {"aside", Trf::move({500, 30, 0})},
    {"a storey up", Trf::move({0, 0, 40})},
    {"up with the levels", Trf::move({0, 0, 40}), true},
    {"turned", Trf::turn({100, 0, 0}, {0, 0, 1}, std::numbers::pi / 2)},
    {"mirrored", Trf::mirror({{200, 0, 0}, {0, 1, 0}, {0, 0, 1}})},
};

TEST_F(Buildings, AreMovedAndCopiedAsAWhole) {
  build();
  for (const bool isAll : {false, true})
    for (const bool isCopy : {false, true})
      for (const Deed& deed : kDeeds) {
        Ids ids = isAll ? seen() : picked;
        if (deed.withLevels) ids.insert(ids.end(), {level->get_Id(), upper->get_Id(), eaves->get_Id()});
        const std::string what = std::string(isCopy ? "copied " : "moved ") + deed.name +
                                 (isAll ? ", all that is seen" : "");
        expectWhole(what.c_str(), deed.way, isCopy, [&] {
          using Utils = eng::ElementTransformUtils;
          if (isCopy) Utils::copyElements(document->native(), ids, deed.way);
          else Utils::transformElements(document->native(), ids, deed.way);
        });
      }
}

TEST_F(Buildings, StandInGroupsAndRows) {
  build();
  const auto group = [&] {
    const auto all = New<ElementSet>();
    for (const ElementId id : picked) all->Insert(document->get_Element(id));
    return make->NewGroup(all);
  };
  expectWhole("grouped", {}, false, group);
  for (const Vec way : {Vec{500, 0, 0}, Vec{0, 0, 40}}) {
    expectWhole("grouped and copied", Trf::move(way), true,
                [&] { ElementTransformUtils::CopyElement(document, group()->get_Id(), eng::geo::toXYZ(way)); });
    expectWhole("grouped and moved", Trf::move(way), false,
                [&] { ElementTransformUtils::MoveElement(document, group()->get_Id(), eng::geo::toXYZ(way)); });
    expectWhole("grouped, and all members moved", Trf::move(way), false, [&] {
      group();
      ElementTransformUtils::MoveElements(document, picked, eng::geo::toXYZ(way));
    });
    expectWhole("in a row of two", Trf::move(way), true, [&] {
      LinearArray::Create(document, first<View>(), picked, 2, eng::geo::toXYZ(way), ArrayAnchorMember::Second);
    });
  }
}

TEST_F(Buildings, AreAssembled) {
  build();
  changed(
      [&] { document->Delete({document->native().only<eng::ShaftOpening>()->id()}); });  // nothing that could be built
  Ids members;
  for (const ElementId id : seen())
    if (AssemblyInstance::AreElementsValidForAssembly(document, {id}, ElementId())) members.push_back(id);
  expectWhole("assembled and copied", Trf::move({500, 0, 0}), true, [&] {
    const auto whole = AssemblyInstance::Create(document, members, BuiltInCategory::OST_Walls);
    document->Regenerate();
    ElementTransformUtils::CopyElement(document, whole->get_Id(), XYZ(500, 0, 0));
  });
}

}  // namespace
