// What the engine does for the exporters of add-ins.
#include <functional>
#include "engine/families/FamilyInstance.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/units/UnitsElem.h"
#include "engine/walls/StackedWallType.h"
#include "engine/walls/VWall.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/ExporterIFCUtils.h"
#include "interface/DB/ifcexchange/IFCExtrusion.h"
#include "interface/DB/ifcexchange/IFCFile.h"
#include "interface/DB/ifcexchange/IFCGeometry.h"
#include "interface/DB/ifcexchange/IFCProperties.h"
#include "interface/DB/ifcexchange/IFCRecords.h"
#include "interface/DB/ifcexchange/IFCScopes.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/types/ElementType.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::IFC;
using namespace Vantrel::Tarsil::Exceptions;
using Utils = ExporterIFCUtils;

// Runs the body of a test inside a real export and then reads the written file back. A test hands
// run a function, which gets the exporter and its file; checks on the interface go inside that
// function, checks on the output after it. Every model starts with a wall of 20 feet along x and a
// door in it at x = 8.
struct IfcServices : TestModel {
  using Write = std::function<void(const Ref<ExporterIFC>&, const Ref<IFCFile>&)>;
  // Plays the part of an add-in's exporter. It passes on the exporter object and its file, and
  // ignores the document and the views.
  struct Exporter : IExporterIFC {
    Write write;
    void ExportIFC(const Ref<Document>&, const Ref<ExporterIFC>& exporter, const Ref<View>&,
                   const Ref<View>&) override {
      write(exporter, exporter->GetFile());
    }
  };
  // The process id keeps test processes that run side by side out of each other's folder.
  const std::string folder = testing::TempDir() + "services" + std::to_string(getpid());
  const Ref<Creation::Document> make = document->get_Create();
  // An empty label, for attributes that are to stay unset.
  const Ref<IFCLabel> none = IFCLabel::Create();
  const Ref<IFCAnyHandle> nothing = IFCAnyHandle::Create();
  // Feet to metres, and cubic feet to cubic metres: 0.3048 cubed is about 0.0283. The model counts
  // in feet and the file in metres, so each comparison between them needs the right power.
  static constexpr double kScale = 0.3048, kCubic = kScale * kScale * kScale;
  // Members are initialized in the order of their declaration, and the door needs this wall as its
  // host, so the two lines must stay in this order.
  Ref<Wall> wall = changed([&] { return newWall(20); });
  Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {8, 0, 0}); });

  IfcServices() {
    std::filesystem::create_directory(folder);
    // With metric units the sizes in the file come in metres, which is what kScale and kCubic rely
    // on.
    changed([&] { eng::setAUnits(document->native(), {DisplayUnit::METRIC, {}}); });
  }
  ~IfcServices() override { std::filesystem::remove_all(folder); }
  // Registers an exporter around the function, exports, and gives back what was read from the
  // file. An ASSERT that fails inside the function leaves just that function, so the export goes
  // on and the checks after run are still made.
  WrittenIfc run(Write write) {
    const auto exporter = New<Exporter>();
    exporter->write = std::move(write);
    // Export is not told which exporter to use and finds it through the registry, so this has to
    // come first.
    ExporterIFCRegistry::RegisterIFCExporter(exporter);
    EXPECT_TRUE(document->Export(folder, "model", Ref<IFCExportOptions>()));
    const WrittenIfc written = WrittenIfc::read(folder + "/model.ifc");
    EXPECT_TRUE(written.isValid);
    return written;
  }
  static Ref<GeometryElement> shapeOf(const Ref<Element>& e) { return e->get_Geometry(New<Options>()); }
  // The corners run counterclockwise as seen from above, as long as width and depth are positive.
  // The test on loop orientation depends on this.
  static Ref<CurveLoop> rectangle(double x, double y, double width, double depth) {
    const XYZ c[]{{x, y, 0}, {x + width, y, 0}, {x + width, y + depth, 0}, {x, y + depth, 0}};
    const auto loop = New<CurveLoop>();
    // The remainder closes the loop: for i = 3 the line runs from the last corner to corner 0.
    for (int i = 0; i < 4; ++i) loop->Append(Line::get_Bound(c[i], c[(i + 1) % 4]));
    return loop;
  }
  // A floor of 30 by 20 with a hole of 4 by 6 well inside it, from (10, 35) to (14, 41). Its net
  // area is 600 - 24 = 576 square feet, on which the checks below build.
  Ref<Floor> newFloorWithHole() {
    return changed([&] {
      // The same corners as in rectangle, but collected in a CurveArray, which is what NewFloor
      // and NewOpening take.
      const auto curves = [](double x, double y, double width, double depth) {
        const XYZ c[]{{x, y, 0}, {x + width, y, 0}, {x + width, y + depth, 0}, {x, y + depth, 0}};
        const auto all = New<CurveArray>();
        for (int i = 0; i < 4; ++i) all->Append(Line::get_Bound(c[i], c[(i + 1) % 4]));
        return all;
      };
      const auto floor = make->NewFloor(curves(0, 30, 30, 20), false);
      make->NewOpening(floor, curves(10, 35, 4, 6), true);
      return floor;
    });
  }
};

// Lets the engine write a wall and a door by itself and checks how wrappers count them, which
// classes are named and how a failure is reported.
TEST_F(IfcServices, WriteWholeElements) {
  const auto room = changed([&] { return make->NewRoom(level, UV(5, 5)); });
  const WrittenIfc file = run([&](const Ref<ExporterIFC>& exporter, const Ref<IFCFile>&) {
    const auto wrapper = IFCProductWrapper::Create(exporter, true);
    {
      const auto inner = IFCProductWrapper::Create(wrapper);
      Utils::ExportElementInternal(exporter, wall, inner);
      // What the inner wrapper gathers does not show in the outer one while the inner one lives.
      EXPECT_EQ(wrapper->get_Count(), 0);
      inner->Dispose();
    }
    EXPECT_EQ(wrapper->get_Count(), 1) << "the inner one has handed it over";
    // The wall is already written at this point, so the door finds its opening there; the check on
    // fills after the export confirms it.
    Utils::ExportElementInternal(exporter, door, wrapper);
    EXPECT_EQ(wrapper->GetAllObjects().size(), 2u);
    // The engine wrote this wall without leaving extrusion parameters for it, so the search gives
    // null.
    EXPECT_FALSE(wrapper->FindExtrusionCreationParameters(wrapper->GetAllObjects()[0]));
    EXPECT_EQ(Utils::GetIFCClassName(door, exporter), "IfcDoor");
    EXPECT_EQ(Utils::GetIFCClassName(level, exporter), "IfcBuildingStorey");
    // A view has no counterpart in the file, and its class name is empty rather than an error.
    EXPECT_EQ(Utils::GetIFCClassName(wrap<Element>(document->native().only<eng::DBView>()), exporter), "");
    EXPECT_EQ(Utils::GetIFCClassName(room, exporter), "IfcSpace");
    EXPECT_TRUE(exporter->FindType(door->get_Symbol()->get_Id(), false)->IsValid());
    // The id of a wall is not that of a written type. FindType still gives a record, one that is
    // not valid, so callers test IsValid and not null.
    EXPECT_FALSE(exporter->FindType(wall->get_Id(), false)->IsValid());
    eng::geo::Extract empty;
    // The body is present but holds no nodes. That gives a shape that exists and has nothing to
    // write, which ExportProxyElement must refuse with an exception.
    empty.rep = std::make_shared<const eng::geo::Rep>();
    const auto shape = New<GeometryElement>(Vantrel::Owner(new eng::geo::Extract(empty)));
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
                Utils::ExportProxyElement(exporter, wall, shape, wrapper);
              }).get_Message(),
              "this operation failed.");
  });
  const auto walls = file.all("IFCWALLSTANDARDCASE");
  // Exactly one: neither the nested wrapper nor the refused proxy has left a second wall in the
  // file.
  ASSERT_EQ(walls.size(), 1u);
  EXPECT_NEAR(walls[0].volume, eng::cast<eng::VWall>(&wall->native())->getVolume() * kCubic, 1e-6);
  EXPECT_EQ(file.all("IFCDOOR").at(0).fills, 1);
}

// As an add-in does it that writes its own walls and leaves the holes to the engine.
TEST_F(IfcServices, FrameAnElementThatTheExporterDraws) {
  // Goes through the order that an exporter needs: wrapper, placement setter, geometry, the wall
  // itself, AddElement, and after that the openings and quantities.
  const WrittenIfc file = run([&](const Ref<ExporterIFC>& exporter, const Ref<IFCFile>& file) {
    const auto wrapper = IFCProductWrapper::Create(exporter, true);
    const auto setter = IFCPlacementSetter::Create(exporter, wall);
    EXPECT_EQ(setter->get_LevelId(), level->get_Id());
    EXPECT_EQ(setter->GetLevelInfo()->get_Elevation(), 0);
    const auto foot = Utils::GetLoopsFromTopBottomFace(exporter, wall);
    // The door reaches down to the foot of the wall, yet the foot must stay one loop, not two
    // pieces left and right of it.
    ASSERT_EQ(foot.size(), 1u) << "also below the door";
    const Ref<Curve> line = Utils::GetWallTrimmedCurve(wall);
    EXPECT_NEAR(line->get_Length(), 20, 1e-9);
    EXPECT_TRUE(Utils::CanExportWallGeometryAsExtrusion(wall, UV(0, 0)));
    // The solid rises 20 feet from the unbroken foot, so it has no gap for the door.
    // AddOpeningsToWall supplies that further down.
    const auto body = file->CreateExtrudedSolidFromCurveLoop(exporter, ElementId(eng::BuiltInCategory::OST_Walls), foot,
                                                             New<Plane>(XYZ(0, 0, 1), XYZ()), {0, 0, 1}, 20);
    const auto shape = file->CreateShapeRepresentation(exporter->Get3DContextHandle(), IFCLabel::Create("Body"),
                                                       IFCLabel::Create("SweptSolid"), {body});
    // CreateWall writes a plain IFCWALL, while the engine's own export in the test above gives
    // IFCWALLSTANDARDCASE. That is why the result is looked up under another name here.
    const auto made = file->CreateWall(IFCLabel::CreateGUID(wall), exporter->GetOwnerHistoryHandle(), none, none, none,
                                       setter->GetPlacement(), none, file->CreateProductDefinitionShape(shape));
    const auto data = New<IFCExtrusionCreationData>();
    data->set_ScaledLength(3);
    wrapper->AddElement(made, setter, data, true);
    const auto kept = wrapper->FindExtrusionCreationParameters(made);
    EXPECT_EQ(kept->get_ScaledLength(), 3);
    // Changes the copy alone. The search on the next line has to give the 3 that was added, not
    // this 4.
    kept->set_ScaledLength(4);
    EXPECT_EQ(wrapper->FindExtrusionCreationParameters(made)->get_ScaledLength(), 3) << "a copy";
    // Needs the written wall, the setter's placement and the wrapper, so it comes after all three
    // and before the setter is disposed.
    Utils::AddOpeningsToWall(exporter, made, wall, 0, UV(0, 0), setter, setter->GetPlacement(), wrapper);
    // Neither a host nor a level is given. The engine has to find the wall by itself, and the
    // opening has a value because the call above has written it.
    const auto info = IFCDoorWindowInfo::CreateDoorInfo(exporter, door, door->get_Symbol(), nullptr, ElementId(),
                                                        New<Transform>());
    EXPECT_TRUE(info->get_RepresentsDoor() && info->get_NeedsOpening() && info->GetOpening()->get_HasValue());
    EXPECT_EQ(info->get_HostId(), wall->get_Id());
    EXPECT_NEAR(info->get_OpeningHeight(), Utils::GetMinSymbolHeight(door->get_Symbol()), 1e-9);
    Utils::CreateGenericElementPropertySet(exporter, wall, wrapper);
    // The width is written as it is given: 0.5 comes back as 0.500 and is not converted from feet,
    // which would give 0.152.
    Utils::CreateWallBaseQuantities(exporter, made, wall, 0.5);
    setter->Dispose();
    // A disposed setter must throw on use instead of giving its last offset.
    EXPECT_THROW(setter->get_Offset(), InvalidObjectException);
  });
  const auto made = file.all("IFCWALL").at(0);
  EXPECT_EQ(made.openings, 1);
  EXPECT_EQ(made.storey, "Level 1");
  EXPECT_EQ(made.properties.at("BaseQuantities.Width"), "0.500");
  EXPECT_NEAR(made.volume, eng::cast<eng::VWall>(&wall->native())->getVolume() * kCubic, 1e-6);
}

// Takes a floor with a hole apart in two ways, as an extrusion and by its faces, and puts both
// into one slab. In between, a wall is cut at a height.
TEST_F(IfcServices, TakeBodiesApart) {
  const Ref<Floor> floor = newFloorWithHole();
  const WrittenIfc file = run([&](const Ref<ExporterIFC>& exporter, const Ref<IFCFile>& file) {
    const auto options = New<IFCExtrusionCalculatorOptions>(exporter, IFCExtrusionAxes::TryZ, XYZ(0, 0, 1), 1.0);
    // Only the z direction is to be tried. A flat floor is one extrusion along it, so a single
    // result is expected.
    const auto found = IFCExtrusionCalculatorUtils::CalculateExtrusionData(options, shapeOf(floor));
    ASSERT_EQ(found.size(), 1u);
    EXPECT_TRUE(found[0]->IsValid());
    EXPECT_EQ(found[0]->get_ExtrusionBasis(), IFCExtrusionBasis::BasisZ);
    // The outline and the hole.
    EXPECT_EQ(found[0]->GetLoops().size(), 2u);
    EXPECT_NEAR(Utils::ComputeAreaOfCurveLoops(found[0]->GetLoops()), 30 * 20 - 4 * 6, 1e-6);

    const auto setter = IFCPlacementSetter::Create(exporter, floor);
    const auto wrapper = IFCProductWrapper::Create(exporter, true);
    // These lists, and the two below, are filled by ExportSlabAsExtrusion. Entries at the same
    // index belong together: placement, shape, loops and data 0 describe the one extrusion.
    std::vector<Ref<IFCAnyHandle>> placements, shapes;
    std::vector<std::vector<Ref<CurveLoop>>> loops;
    std::vector<Ref<IFCExtrusionCreationData>> data;
    const auto across = New<Plane>(XYZ(0, 0, 1), XYZ());
    ASSERT_TRUE(Utils::ExportSlabAsExtrusion(exporter, floor, shapeOf(floor), IFCTransformSetter::Create(),
                                             setter->GetPlacement(), placements, shapes, loops, data, across));
    // The same 576 square feet as above, now scaled to the file: 576 * 0.3048 * 0.3048 is about
    // 53.5 square metres.
    EXPECT_NEAR(data.at(0)->get_ScaledArea(), (30 * 20 - 4 * 6) * kScale * kScale, 1e-6);
    const auto slab = file->CreateSlab(IFCLabel::CreateGUID(floor), exporter->GetOwnerHistoryHandle(), none, none, none,
                                       placements[0], none, "floor", file->CreateProductDefinitionShape(shapes[0]));
    wrapper->AddElement(slab, setter, data[0], true);
    // Uses the loops from the extrusion to write the hole as an opening of the slab, which is why
    // the file shows one opening at the end.
    Utils::ExportExtrudedSlabOpenings(exporter, floor, setter, placements[0], {slab}, loops, across, wrapper);

    // Keeps the part of the wall between the heights 0 and 3. The door stands on the ground, so
    // this strip falls into two pieces: here they come as one solid, and from the split variant
    // below as two.
    const auto solids = Utils::GetClippedSolidMeshGeometry(exporter, UV(0, 3), shapeOf(wall))->GetSolids();
    ASSERT_EQ(solids.size(), 1u);
    EXPECT_LT(solids[0]->get_Volume(), eng::cast<eng::VWall>(&wall->native())->getVolume() / 3);
    EXPECT_EQ(Utils::GetSplitClippedSolidMeshGeometry(exporter, UV(0, 3), shapeOf(wall))->GetSolids().size(), 2u)
        << "left and right of the door";
    const auto faces = IFCGeometryInfo::CreateFaceGeometryInfo(0);
    Utils::CollectGeometryInfo(exporter, faces, shapeOf(floor), XYZ(), false);
    ASSERT_EQ(faces->GetFaces().size(), 1u);
    const std::vector<Ref<IFCAnyHandle>> made = faces->GetFaces()[0];
    // Top and bottom, four outer sides and four sides of the hole.
    EXPECT_EQ(made.size(), 10u);
    int points = 0;
    for (const Ref<IFCAnyHandle>& face : made)
      for (const Ref<IFCAnyHandle>& bound : IFCGeometryUtils::GetFaceBounds(face))
        points += int(IFCGeometryUtils::GetBoundaryPolygon(bound).size());
    // Each of the 10 faces has an outer bound of 4 points. Top and bottom have one more bound of 4
    // for the hole, which makes 48.
    EXPECT_EQ(points, 10 * 4 + 2 * 4);
    // A slab is an instance of the file but not a face, so the handle is refused.
    EXPECT_THROW(IFCGeometryUtils::GetFaceBounds(slab), ArgumentException);
    // Asked twice, the origin must be the same instance and not a second one with equal
    // coordinates.
    EXPECT_EQ(Utils::GetGlobal3DOriginHandle()->get_Id(), Utils::GetGlobal3DOriginHandle()->get_Id());
    const auto shell = file->CreateClosedShell(made);
    EXPECT_EQ(IFCGeometryUtils::GetClosedShellFaces(shell).size(), 10u);
    // The faces join the shape that the slab already uses, so its body is now in the file twice.
    // The volume check below counts on that.
    IFCGeometryUtils::AddItemsToShape(shapes[0], {file->CreateFacetedBrep(shell)});
  });
  const auto slab = file.all("IFCSLAB").at(0);
  EXPECT_EQ(slab.openings, 1);
  const double volume = eng::cast<eng::Floor>(&floor->native())->getVolume() * kCubic;
  EXPECT_NEAR(slab.volume, 2 * volume, 1e-6) << "as an extrusion, and once more by its faces";
}

// Builds a property set from a description with three kinds of entry: one read from a parameter,
// one calculated and one that finds nothing.
TEST_F(IfcServices, DescribeSetsAsData) {
  changed([&] { wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set("W-7"); });
  const WrittenIfc file = run([&](const Ref<ExporterIFC>& exporter, const Ref<IFCFile>& file) {
    const auto wrapper = IFCProductWrapper::Create(exporter, true);
    Utils::ExportElementInternal(exporter, wall, wrapper);
    const auto made = wrapper->GetAllObjects().at(0);
    const auto set = IFCPropertySetDescription::Create();
    set->set_Name("Office");
    set->set_EntryType(IFCEntryType::Wall);
    EXPECT_TRUE(set->IsAppropriateType(made));
    // The owner history is not a wall, so the entry type set above must shut it out.
    EXPECT_FALSE(set->IsAppropriateType(exporter->GetOwnerHistoryHandle()));
    const auto mark = IFCPropertySetEntry::Create("Number"), external = IFCPropertySetEntry::Create("Outside"),
               lost = IFCPropertySetEntry::Create("Lost");
    // The name in the file and the name of the parameter differ: the value of Mark, W-7, is
    // written as Number.
    mark->set_TarsilParameterName("Mark");
    external->set_PropertyType(IFCPropertyType::Boolean);
    // This entry gets its value from a calculator instead of a parameter.
    external->SetPropertyCalculator(IFCPropertyCalculator::GetExternalCalculator());
    for (const auto& entry : {mark, external, lost}) set->AddEntry(entry);
    ASSERT_EQ(set->GetEntries().size(), 3u);
    // Entries keep the order in which they were added, so this is mark, which has no calculator.
    EXPECT_FALSE(set->GetEntries()[0]->GetPropertyCalculator());
    std::vector<Ref<IFCAnyHandle>> properties;
    for (const auto& entry : set->GetEntries())
      for (const auto& p : entry->ProcessEntry(file, exporter, nullptr, wall, nullptr)) properties.push_back(p);
    // Three entries give two properties. Lost has neither a parameter nor a calculator that yields
    // something, and an entry without a value is left out rather than written empty.
    EXPECT_EQ(properties.size(), 2u) << "one has no value";
    const auto history = exporter->GetOwnerHistoryHandle();
    const auto written = file->CreatePropertySet(IFCLabel::CreateGUID(), history, IFCLabel::Create(set->get_Name()),
                                                 none, properties);
    // The set on its own belongs to nothing. This relation ties it to the wall, and the checks
    // after the export find it there.
    file->CreateRelDefinesByProperties(IFCLabel::CreateGUID(), history, written, made);
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] { set->SetRedirectDescriptionCalculator(nullptr); }).get_ParamName(),
              "ifcRedirectCalc");
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
                // Several arguments are null, but the file is the one reported. The other nulls,
                // except the exporter's, are allowed in the loop above too, where only the element
                // is given.
                mark->ProcessEntry(nullptr, exporter, nullptr, nullptr, nullptr);
              }).get_ParamName(),
              "file");
  });
  const auto made = file.all("IFCWALLSTANDARDCASE").at(0);
  EXPECT_EQ(made.properties.at("Office.Number"), "W-7");
  EXPECT_EQ(made.properties.at("Office.Outside"), "yes");
}

// A gable stands on one face, too; a stack goes out as the walls of which it consists.
TEST_F(IfcServices, KnowGablesAndStacks) {
  eng::ADocument& model = document->native();
  using eng::geo::Vec;
  const auto& type = *model.only<eng::WallType>();
  // The ids leave the change, not pointers. The walls are looked up by id later.
  const auto [gableId, stackId] = changed([&] {
    // Five corners in the plane y = 0: a foot of 20 feet from x = 40 to 60, sides 10 high and a
    // peak of 15 in the middle.
    const Vec corners[]{{60, 0, 0}, {40, 0, 0}, {40, 0, 10}, {50, 0, 15}, {60, 0, 10}};
    const auto plan = eng::VWall::planOf(eng::geo::CurveLoop::polygon(corners), {0, -1, 0});
    const auto stacked = model.add<eng::StackedWallType>();
    // Two tiers of the same wall type. The lower one is 3 high, and the upper one names no height.
    stacked->name = "Stack", stacked->tiers = {{type.id(), 3}, {type.id()}};
    return std::pair(eng::VWall::create(model, *plan, type, level->get_Id(), false, false),
                     eng::VWall::create(model, {eng::geo::Curve::line({20, 0, 0}, {20, 15, 0}), 10, 0}, *stacked,
                                        level->get_Id(), false, false));
  });
  run([&](const Ref<ExporterIFC>& exporter, const Ref<IFCFile>&) {
    const auto foot = Utils::GetLoopsFromTopBottomFace(exporter, wrap<Wall>(&model.at<eng::VWall>(gableId)));
    ASSERT_EQ(foot.size(), 1u);
    // The slanted top must not disturb the foot: it is still a rectangle, 20 long and as wide as
    // the type.
    EXPECT_NEAR(Utils::ComputeAreaOfCurveLoops(foot), 20 * type.getWidth(), 0.01);
  });
  // The stack begins at (20, 0), where the fixture's wall ends. The answer must not be empty, and
  // must name walls of the stack instead of the stack itself.
  const auto connected = Utils::GetConnectedWalls(wall, IFCConnectedWallDataLocation::End);
  EXPECT_FALSE(connected.empty());
  for (const auto& other : connected) EXPECT_NE(other->get_ElementId(), stackId);
}

// Needs no export: the services for joints and loops work on the model and on plain curves.
TEST_F(IfcServices, KnowWhatMeetsAndHowLoopsRun) {
  const Ref<Wall> other = changed([&] { return newWall({20, 0, 0}, {20, 15, 0}); });
  const auto connected = Utils::GetConnectedWalls(wall, IFCConnectedWallDataLocation::End);
  ASSERT_EQ(connected.size(), 1u);
  EXPECT_EQ(connected[0]->get_ElementId(), other->get_Id());
  // The question was about the end of the first wall, but the location counts on the other one,
  // which starts at that corner.
  EXPECT_EQ(connected[0]->get_Location(), IFCConnectedWallDataLocation::Start);
  EXPECT_TRUE(Utils::GetConnectedWalls(wall, IFCConnectedWallDataLocation::Start).empty());
  EXPECT_TRUE(Utils::GetAttachedColumns(wall).empty());
  EXPECT_FALSE(Utils::HasElevationProfile(wall) || Utils::IsLegacyCurtainWall(wall));

  // A square of 10, a hole of 3 in it, an island of 1 in that hole, and a square of 5 apart from
  // them. They are out of order on purpose for the sorting: the hole comes before its outline.
  const std::vector loops{rectangle(2, 2, 3, 3), rectangle(0, 0, 10, 10), rectangle(3, 3, 1, 1),
                          rectangle(20, 0, 5, 5)};
  const auto sorted = Utils::SortCurveLoops(loops);
  ASSERT_EQ(sorted.size(), 3u) << "the island in the hole stands alone";
  // The sign changes with the depth of nesting: 100 - 9 + 1 + 25 = 117.
  EXPECT_NEAR(Utils::ComputeAreaOfCurveLoops(loops), 100 - 9 + 1 + 25, 1e-9);
  // Two half circles of radius 5. Between their ends lie only two points, so an area taken from
  // end points would be 0, and the expected 25 pi, about 78.5, shows that the arcs themselves are
  // measured.
  const auto circle = New<CurveLoop>();
  circle->Append(application->get_Create()->NewArc(XYZ(5, 0, 0), XYZ(-5, 0, 0), XYZ(0, 5, 0)));
  circle->Append(application->get_Create()->NewArc(XYZ(-5, 0, 0), XYZ(5, 0, 0), XYZ(0, -5, 0)));
  EXPECT_NEAR(Utils::ComputeAreaOfCurveLoops({circle}), 25 * std::acos(-1), 1e-6);
  const auto flat = New<Plane>(XYZ(0, 0, 1), XYZ());
  // Loops are turned in place, so the references in the list show the result. The hole was made
  // counterclockwise by rectangle and has to run clockwise afterwards, while the outer square
  // keeps its direction.
  EXPECT_TRUE(Utils::CorrectCurveLoopOrientation(loops, flat, {0, 0, 1}));
  EXPECT_FALSE(loops[0]->IsCounterclockwise({0, 0, 1})) << "a hole";
  EXPECT_TRUE(loops[1]->IsCounterclockwise({0, 0, 1}));
  // This direction lies in the plane of the loops, so it cannot tell clockwise from
  // counterclockwise and the call reports false.
  EXPECT_FALSE(Utils::CorrectCurveLoopOrientation(loops, flat, {1, 0, 0}));
  EXPECT_THROW(Utils::GetGlobal2DOriginHandle(), InvalidOperationException) << "nothing is exported now";
}
