// An element that cannot be drawn takes no other along: all else is drawn, measured, found and written.
#include <filesystem>
#include <fstream>
#include "engine/drawing/Scene.h"
#include "engine/elements/addClasses.h"
#include "engine/solids/extent.h"
#include "engine/solids/make.h"
#include "engine/solids/ray.h"
#include "engine/views/DBView.h"
#include "engine/views/takeScene.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Its category is an ordinary one, yet every request for its shape throws, so it reaches whatever
// draws, measures or writes the model and fails only there.
struct Broken : eng::ElementClass<Broken, eng::Element> {
  FIELD(ElementId, hostId, {}, eng::Link::Uses);
  ElementId getCategoryId() const override { return eng::BuiltInCategory::OST_GenericModel; }
  eng::geo::RepPtr getGeometry() const override { throw eng::geo::GeometryError("It has no shape."); }
};

TEST_F(TestModel, WhatCannotBeDrawnTakesNoOtherAlong) {
  // The descriptor belongs to the whole process, not to this test, so a repeated run in the same
  // process must not add the class a second time.
  if (!eng::descriptorOf<Broken>) eng::addClass<Broken>();
  // The process id keeps test processes that run side by side out of each other's folder.
  const std::string folder = testing::TempDir() + "undrawn" + std::to_string(getpid()) + "/";
  std::filesystem::create_directories(folder);
  eng::ADocument& model = document->native();
  const auto wall = changed([&] {
    const auto made = newWall(20);
    const auto broken = model.add<Broken>();
    // The broken element gets the wall's level and names the wall as its host, so the two are as
    // closely tied as a real dependant and its host.
    broken->levelId = level->get_Id(), broken->hostId = made->get_Id();
    return made;
  });
  const auto plan = first<ViewPlan>();
  const auto space = first<View3D>();
  for (const Ref<View>& view : {Ref<View>(plan), Ref<View>(space)}) {
    const eng::Scene scene = eng::takeScene(model.at<eng::DBView>(view->get_Id()));
    EXPECT_TRUE(std::ranges::any_of(scene.bodies, [&](auto& b) { return b.element == wall->get_Id(); }));
    EXPECT_GT(view->get_Outline()->get_Max().get_U() - view->get_Outline()->get_Min().get_U(), 0);
    EXPECT_TRUE(document->Export(folder, "view", {view->get_Id()}, nullptr));
    std::stringstream drawing;
    // The second view overwrites the file of the first. Had nothing been written, the text would
    // stay empty and the search below would fail.
    drawing << std::ifstream(folder + "view.dxf").rdbuf();
    EXPECT_NE(drawing.str().find("Walls"), std::string::npos);
    std::vector<ElementId> seen = New<FilteredElementCollector>(document, view->get_Id())->ToElementIds();
    EXPECT_NE(std::ranges::find(seen, wall->get_Id()), seen.end());
  }
  EXPECT_TRUE(document->Export(folder, "model", New<IFCExportOptions>()));
  // Exactly one wall is wanted: it may be neither lost nor written twice.
  EXPECT_EQ(WrittenIfc::read(folder + "model.ifc").all("IFCWALLSTANDARDCASE").size(), 1u);

  const auto found = [&](const Ref<ElementFilter>& filter) {
    return New<FilteredElementCollector>(document)->WherePasses(filter)->ToElementIds();
  };
  EXPECT_EQ(found(New<BoundingBoxIntersectsFilter>(New<Outline>(XYZ(1, -1, 1), XYZ(2, 1, 2)))),
            std::vector{wall->get_Id()});
  // The wall meets itself, so it is its own only answer; the broken element must neither appear
  // nor stop the search.
  EXPECT_EQ(found(New<ElementIntersectsElementFilter>(wall)), std::vector{wall->get_Id()});
  // The ray starts at y -9, in front of the wall, and runs along y through it at height 5.
  EXPECT_GT(model.at<eng::DBView>(space->get_Id()).findAlong({{5, -9, 5}, {0, 1, 0}}).size(), 0u);
  std::filesystem::remove_all(folder);
}

}  // namespace
