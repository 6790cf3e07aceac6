// What a building consists of: the materials of all that is built add up to its volume.
#include "engine/edges/SweepHost.h"
#include "engine/elements/shapes.h"
#include "engine/footings/ContFooting.h"
#include "engine/materials/MaterialElem.h"
#include "engine/walls/WallSweep.h"
#include "interface/DB/edges/HostedSweep.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct TakeOff : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  // Takes the first entry for the material and does not add up several, so it relies on the engine
  // listing a material once for an element. 0 means that the element has none of it.
  double volumeOf(const Ref<Element>& e, ElementId material) {
    for (const auto& q : e->native().getMaterialQuantities())
      if (q.materialId == material) return q.volume;
    return 0;
  }
};

// What runs along walls and floors is of something, and says of what.
TEST_F(TakeOff, CountsWhatRunsAlongOthers) {
  std::vector<Ref<Element>> all;
  changed([&] {
    const auto wall = newWall(20);
    all.push_back(make->NewFoundationWall(first<ContFootingType>(), wall));
    const ElementId moulding = document->native().only<eng::WallSweepAttr>()->id();
    all.push_back(WallSweep::Create(wall, moulding, New<WallSweepInfo>(WallSweepType::Sweep, false)));
    const auto floor = make->NewFloor(loopOf({{0, 20, 0}, {20, 20, 0}, {20, 30, 0}, {0, 30, 0}}), false);
    // The floor's solid is read within this same change, so the model has to be brought up to date
    // first.
    document->Regenerate();
    const auto options = New<Options>();
    // A slab edge is placed on the reference of an edge, so the geometry has to be asked for with
    // references.
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(floor->get_Geometry(options)->get_Objects()->get_Item(0));
    // Finds the edge by its middle: the floor's first side runs from (0, 20, 0) to (20, 20, 0), so
    // halfway along it is (10, 20, 0).
    for (const Ref<Edge>& e : *solid->get_Edges())
      if (e->Evaluate(0.5).IsAlmostEqualTo({10, 20, 0}))
        all.push_back(make->NewSlabEdge(first<SlabEdgeType>(), e->get_Reference()));
  });
  // Fails if no edge matched or several did. The order matters below: foundation, wall sweep, slab
  // edge.
  ASSERT_EQ(all.size(), 3u);
  const ElementId concrete = eng::MaterialElem::find(document->native(), "Cast concrete")->id();
  const ElementId stone = eng::MaterialElem::find(document->native(), "Blockwork")->id();
  for (const Ref<Element>& e : all) {
    // Summed from the solids themselves, apart from the material quantities. It has to be above 0,
    // or two empty results would agree.
    double built = 0;
    for (const auto& solid : solidsOf(e->native())) built += solid->mass().volume;
    EXPECT_GT(built, 0);
    EXPECT_NEAR(volumeOf(e, concrete), built, 1e-9) << e->get_Name();
  }
  changed([&] {
    // Only the foundation and the sweep, whose types carry the material in this parameter. It is
    // set on the type, and the elements have to follow.
    for (int i : {0, 1})
      EXPECT_TRUE(document->get_Element(all[std::size_t(i)]->GetTypeId())
                      ->get_Parameter(BuiltInParameter::MATERIAL_ID_PARAM)
                      ->Set(stone));
  });
  for (int i : {0, 1}) {
    EXPECT_GT(volumeOf(all[std::size_t(i)], stone), 0);
    // Exactly 0, as volumeOf gives that when the material is no longer listed.
    EXPECT_EQ(volumeOf(all[std::size_t(i)], concrete), 0);
  }
}

// Plaster is seen from one side, in a wall and in its parts.
TEST_F(TakeOff, MeasuresPartsAsTheirWhole) {
  using enum MaterialFunctionAssignment;
  const auto materials = document->get_Settings()->get_Materials();
  // In the order of the layers: render, brick, plaster.
  std::vector<Ref<Material>> of;
  const auto wall = changed([&] {
    for (const char* name : {"Render", "Brick", "Plaster"}) of.push_back(materials->AddGeneric(name));
    wallType->SetCompoundStructure(CompoundStructure::CreateSimpleCompoundStructure(
        {New<CompoundStructureLayer>(0.1, Finish1, of[0]->get_Id()),
         New<CompoundStructureLayer>(0.4, Structure, of[1]->get_Id()),
         New<CompoundStructureLayer>(0.05, Finish2, of[2]->get_Id())}));
    return make->NewWall(Line::get_Bound({}, {20, 0, 0}), wallType, level, 10, 0, false, false);
  });
  // A change of its own, so the wall is finished before it is divided.
  changed([&] { PartUtils::CreateParts(document, {wall->get_Id()}); });
  const auto parts = PartUtils::GetAssociatedParts(document, wall->get_Id(), false, false);
  // One part for each layer.
  ASSERT_EQ(parts.size(), 3u);
  for (const Ref<Material>& material : of) {
    // Added up over all parts, where those of the other layers should give nothing.
    double area = 0, volume = 0;
    for (const ElementId id : parts) {
      area += document->get_Element(id)->GetMaterialArea(material);
      volume += document->get_Element(id)->GetMaterialVolume(material);
    }
    // The wall is 20 long and 10 high, so each layer covers 200 however thick it is. Counting both
    // faces would give 400.
    EXPECT_NEAR(area, 200, 1e-6) << material->get_Name();
    EXPECT_NEAR(area, wall->GetMaterialArea(material), 1e-9);
    EXPECT_NEAR(volume, wall->GetMaterialVolume(material), 1e-9);
  }
}
