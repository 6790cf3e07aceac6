// The templates and families that come with the system, as add-ins find them, and what can be drawn in a new project.
#include "engine/files/library.h"
#include <cstring>
#include <regex>
#include "engine/curtains/CurtaSystem.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/solids/extent.h"
#include "engine/solids/graphics.h"
#include "engine/views/Page.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "interface/DB/Architecture/Room.h"
#include "interface/DB/Architecture/Sweeps.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/edges/HostedSweep.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/Mechanical/Space.h"
#include "interface/DB/Mechanical/Zone.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/project/ProjectInfo.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/railFamily.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Vantrel::Tarsil::DB::Structure::StructuralType;
namespace fs = std::filesystem;

struct Library : TestModel {
  Ref<FamilySymbol> load(const char* family, const char* type) {
    Ref<FamilySymbol> symbol;
    EXPECT_TRUE(document->LoadFamilySymbol(family, type, symbol)) << family;
    return symbol;
  }
};

TEST_F(Library, IsFoundByName) {
  const auto categoryOf = [&](const char* name) {
    const Ref<Document> made = application->NewFamilyDocument(name);
    return made->get_OwnerFamily()->get_FamilyCategory()->get_Name();
  };
  EXPECT_EQ(categoryOf("Window"), String("Windows"));
  EXPECT_EQ(categoryOf("metric/Door"), String("Doors"));
  EXPECT_EQ(categoryOf("Door.tarsilft"), String("Doors"));
  EXPECT_EQ(categoryOf("Desk"), String("Furniture")) << "a family begins another one";
  EXPECT_EQ(application->NewProjectDocument("metric/Default")->get_DisplayUnitSystem(), DisplayUnit::METRIC);
  EXPECT_TRUE(fs::exists(std::string(application->get_FamilyTemplatePath()) + "/metric/Door.tarsilft"));
  for (const char* none : {"Table.tarsilft", "imperial", "../imperial", "Windows", "/Door", "Default"})
    EXPECT_EQ(thrownBy<ArgumentException>([&] { application->NewFamilyDocument(none); }).get_Message(),
              "Input templateFileName doesn't exist.")
        << none;

  // A file of the user counts before the one of the library.
  const fs::path before = fs::current_path(), folder = testing::TempDir() + "own" + std::to_string(getpid());
  fs::create_directories(folder);
  fs::copy_file(eng::findFile("Chair", eng::kFamilies), folder / "Table.tarsilf");
  fs::current_path(folder);
  Ref<Family> family;
  changed([&] {
    EXPECT_TRUE(document->LoadFamily("Table.tarsilf", family));
    EXPECT_EQ(as<FamilySymbol>(*family->get_Symbols()->begin())->get_Name(), String("18 x 20 in"));
    EXPECT_THROW(document->LoadFamily("Nothing"), FileNotFoundException);
  });
  fs::current_path(before);
  fs::remove_all(folder);
}

// Each type of each family has a shape, is as large as its name says, and cuts its wall.
TEST_F(Library, HasFamiliesInAllSizes) {
  int types = 0;
  for (const char* units : {"imperial", "metric"})
    for (const auto& file : fs::directory_iterator(eng::libraryFolder() + "/" + units)) {
      if (file.path().extension() != ".tarsilf") continue;
      SCOPED_TRACE(file.path().string());
      document = application->NewProjectDocument(std::string(units) + "/Default");
      level = first<Level>();
      changed([&] {
        Ref<Family> family;
        ASSERT_TRUE(document->LoadFamily(file.path().string(), New<TarsilUIFamilyLoadOptions>(), family));
        const String kind = family->get_FamilyCategory()->get_Name();
        const double feet = std::string(units) == "metric" ? 1 / 304.8 : 1.0 / 12;
        if (static_cast<const eng::Family&>(family->native()).is2d()) {  // tags have no size
          for (const Ref<FamilySymbol>& type : family->get_Symbols())
            if (const double width = std::atof(type->get_Name().c_str()); width > 0) {
              double most = 0;
              for (const eng::geo::Vec2& p : static_cast<const eng::FamilySymbol&>(type->native()).getProfile())
                most = std::max(most, p.u);
              EXPECT_NEAR(most, width * feet, 1e-6) << type->get_Name();
            }
          return;
        }
        const auto wall = newWall(30);
        for (const Ref<FamilySymbol>& type : family->get_Symbols()) {
          SCOPED_TRACE(type->get_Name());
          const bool isHosted = kind == "Doors" || kind == "Windows";
          const auto area = [&] { return wall->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(); };
          const double whole = area();
          const auto placed =
              isHosted
                  ? document->get_Create()->NewFamilyInstance({15, 0, 0}, type, wall, StructuralType::NonStructural)
                  : document->get_Create()->NewFamilyInstance({15, 9, 0}, type, level, StructuralType::NonStructural);
          const auto& native = static_cast<const eng::FamilyInstance&>(placed->native());
          EXPECT_GT(native.getVolume(), 0.1);
          double width = 0, second = 0;
          std::sscanf(type->get_Name().c_str(), "%lf x %lf", &width, &second);
          eng::geo::Extent extent;
          extent.add(*native.getGeometry());
          const bool isBeam = kind == "Structural framing";  // it lies along x
          EXPECT_NEAR(isBeam ? extent.max.y - extent.min.y : extent.max.x - extent.min.x, width * feet, 1e-6);
          EXPECT_NEAR(whole - area(), isHosted ? width * second * feet * feet : 0, 1e-6);
          document->Delete(placed);
          ++types;
        }
      });
      document->Close(false);
    }
  EXPECT_GT(types, 50);
}

// Whatever of a door or a window cannot be made is left out; its wall is open as its type says.
TEST_F(Library, LeavesOutWhatItsMeasuresHaveNoRoomFor) {
  const Ref<Wall> wall = changed([&] { return newWall(40); });
  const auto area = [&] { return wall->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(); };
  const double whole = area();
  for (const char* name : {"Fixed window", "Casement window", "Single door", "Double door", "Sliding door"}) {
    SCOPED_TRACE(name);
    Ref<Family> family;
    changed([&] { EXPECT_TRUE(document->LoadFamily(name, New<TarsilUIFamilyLoadOptions>(), family)); });
    for (const Ref<FamilySymbol>& type : family->get_Symbols()) {
      const Ref<FamilyInstance> placed = changed([&] {
        return document->get_Create()->NewFamilyInstance({20, 0, 0}, type, wall, StructuralType::NonStructural);
      });
      const auto& native = static_cast<const eng::FamilyInstance&>(placed->native());
      const double open = whole - area();
      const auto set = [&](const char* measure, double feet) {
        changed([&] { EXPECT_TRUE(type->get_Parameter(measure)->Set(feet)); });
        EXPECT_NEAR(whole - area(), open, 1e-6) << measure;
      };
      const double wide = type->get_Parameter("Frame width")->AsDouble();
      set("Frame width", 9);
      EXPECT_EQ(native.getVolume(), 0);
      EXPECT_TRUE(native.getRep()->symbols.empty());
      set("Frame width", wide);
      EXPECT_GT(native.getVolume(), 0.1);
      set("Frame depth", 0);
      EXPECT_GT(native.getVolume(), 0.1) << "without the frame";
      changed([&] { document->Delete(placed); });
    }
  }
}

// In plans a leaf stands open, and a quarter of a circle leads there from where it shuts.
TEST_F(Library, HasDoorsWhoseSwingGrowsWithThem) {
  const Ref<FamilySymbol> type = changed([&] { return load("Single door", "30 x 84 in"); });
  const auto isSwing = [&](double leaf) {
    int arcs = 0;
    for (const eng::geo::Node& n : static_cast<const eng::FamilySymbol&>(type->native()).getRep()->symbols) {
      const auto& curve = std::get<eng::geo::Curve>(n.shape);
      if (curve.kind() != eng::geo::Curve::Kind::arc) continue;
      ++arcs;
      EXPECT_FALSE(n.sides & eng::geo::kInSpace);
      EXPECT_NEAR(curve.length(), leaf * eng::geo::kPi / 2, 1e-6);
      const eng::geo::Vec way = curve.to() - curve.from();
      EXPECT_NEAR(std::abs(way.x), leaf, 1e-6);
      EXPECT_NEAR(std::abs(way.y), leaf, 1e-6);
    }
    EXPECT_EQ(arcs, 1);
  };
  isSwing(26.0 / 12);  // between two inches of frame on each side
  changed([&] { type->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM)->Set(4.0); });
  isSwing(44.0 / 12);
}

TEST_F(Library, HasBeamsAndColumnsThatReachAsFarAsTheyAreDrawn) {
  changed([&] {
    const auto beam = document->get_Create()->NewFamilyInstance(
        Line::get_Bound({0, 0, 9}, {0, 14, 9}), load("Timber beam", "6 x 12 in"), level, StructuralType::Beam);
    EXPECT_NEAR(static_cast<const eng::FamilyInstance&>(beam->native()).getVolume(), 14 * 0.5, 1e-6);
    EXPECT_EQ(beam->get_StructuralMaterialType(), Structure::StructuralMaterialType::Wood);
    for (const auto& [family, size, area] : {std::tuple("Rectangular concrete column", "12 x 12 in", 1.0),
                                             {"Round concrete column", "24 in", std::acos(-1)}}) {
      const auto column = document->get_Create()->NewFamilyInstance(Line::get_Bound({9, 0, 0}, {9, 0, 13}),
                                                                    load(family, size), level, StructuralType::Column);
      EXPECT_NEAR(static_cast<const eng::FamilyInstance&>(column->native()).getVolume(), 13 * area, 1e-3) << family;
      EXPECT_EQ(column->get_StructuralMaterialType(), Structure::StructuralMaterialType::Concrete);
    }
  });
}

// A sheet is as large as its family draws it, and tells its number and names itself.
TEST_F(Library, HasTitleBlocksThatKnowTheirSheet) {
  document = application->NewProjectDocument("Default");
  const auto create = document->get_Create();
  for (const auto& [name, width, height] : {std::tuple("A3", 420, 297), {"A2", 594, 420}, {"A1", 841, 594}}) {
    SCOPED_TRACE(name);
    const auto sheet = changed([&] {
      const auto made = create->NewViewSheet(load("Title block", name));
      made->set_Name(std::string("Plans on ") + name);
      made->get_Parameter(BuiltInParameter::SHEET_DRAWN_BY)->Set("AB");
      document->get_ProjectInformation()->set_Name("Town hall");
      return made;
    });
    const eng::Page page = eng::takePage(static_cast<const eng::DBView&>(sheet->native()));
    EXPECT_NEAR(page.size.u, width / 304.8, 1e-6);
    EXPECT_NEAR(page.size.v, height / 304.8, 1e-6);
    std::set<std::string> said;
    for (const auto& text : page.frame.texts) {
      said.insert(text.text);
      EXPECT_TRUE(text.at.u > page.size.u - 195 / 304.8 && text.at.u < page.size.u && text.at.v > 0) << text.text;
    }
    EXPECT_EQ(said, (std::set<std::string>{"Town hall", std::string("Plans on ") + name, sheet->get_SheetNumber(), "AB",
                                           "Project number", "Date", "Drawn by", "Checked by", "Client", "Scale"}));
    double widest = 0;
    for (const eng::Pen& pen : page.frame.pens) widest = std::max(widest, pen.width);
    EXPECT_NEAR(widest * 304.8, 0.7, 1e-9) << "its border";
  }
}

// A new project lacks nothing that a factory needs: without a type or a level, the document's own do.
TEST_F(Library, LetsEverythingBeDrawnAtOnce) {
  document = application->NewProjectDocument("Default");
  level = first<Level>();
  const auto create = document->get_Create();
  const auto plan = first<ViewPlan>();
  const auto rectangle = [&](double x, double z = 0) {
    return loopOf({{x, 0, z}, {x + 9, 0, z}, {x + 9, 9, z}, {x, 9, z}});
  };
  const auto upright = loopOf({{0, -9, 0}, {9, -9, 0}, {9, -9, 9}, {0, -9, 9}});
  const Ref<Line> line = Line::get_Bound({0, 30, 0}, {9, 30, 0});
  const auto ground = changed([&] { return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())); });
  const auto wall = changed([&] { return newWall({0, 50, 0}, {20, 50, 0}); });
  const auto floor = changed([&] { return create->NewFloor(rectangle(100), false); });
  const auto roof = changed(
      [&] { return create->NewFootPrintRoof(rectangle(200), level, first<RoofType>(), New<ModelCurveArray>()); });
  const auto partsOf = [&](const Ref<Element>& host) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    return as<Solid>(host->get_Geometry(options)->get_Objects()->get_Item(0));
  };
  const auto eaves = [&](const Ref<Element>& host) {  // an edge that is level
    for (const Ref<Edge>& edge : partsOf(host)->get_Edges())
      if (std::abs((edge->Evaluate(1) - edge->Evaluate(0)).get_Z()) < 1e-9) return edge->get_Reference();
    return Ref<Reference>();
  };
  const auto top = [&](const Ref<Element>& host) {
    for (const Ref<Face>& face : partsOf(host)->get_Faces())
      if (as<PlanarFace>(face)->get_Normal().get_Z() > 0.9) return face->get_Reference();
    return Ref<Reference>();
  };

  struct Row {
    const char* member;
    std::function<Ref<Object>()> make;
  };
  const auto symbol = [&](const char* family) {
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
      if (as<FamilySymbol>(e)->get_Family()->get_Name() == String(family)) return as<FamilySymbol>(e);
    return Ref<FamilySymbol>();
  };
  const auto typeOfKind = [&](WallKind kind) {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == kind) return type;
    return Ref<WallType>();
  };
  const auto axes = New<ReferenceArray>();
  changed([&] {
    for (const double x : {40, 50})
      axes->Append(New<Reference>(create->NewGrid(Line::get_Bound({x, 0, 0}, {x, 9, 0}))));
  });
  const auto middle = changed([&] { return create->NewReferencePlane({0, 0, 0}, {9, 0, 0}, {0, 0, 1}, nullptr); });
  const auto box = New<BoundingBoxXYZ>();
  Ref<Architecture::Room> room;
  Ref<Mechanical::Space> space;
  Ref<ViewPlan> areas;
  Ref<Area> area;
  const Ref<FamilySymbol> rail = changed([&] { return RailFamily(host, {{0, 0, 0}, {4, 0, 0}}).load(document); });
  const Ref<FamilySymbol> box10 = changed([&] {
    const Ref<Document> drawn = application->NewFamilyDocument("Mass");
    Transaction t(drawn, "Draw");
    t.Start();
    const auto loops = New<CurveArrArray>();
    loops->Append(rectangle(0));
    const auto factory = drawn->get_FamilyCreate();
    factory->NewExtrusion(true, loops, factory->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 10);
    t.Commit();
    return as<FamilySymbol>(*drawn->LoadFamily(document)->get_Symbols()->begin());
  });
  const Row rows[] = {
      {"NewSlabEdge", [&] { return create->NewSlabEdge(nullptr, eaves(floor)); }},
      {"NewGutter", [&] { return create->NewGutter(nullptr, eaves(roof)); }},
      {"NewFascia", [&] { return create->NewFascia(nullptr, eaves(roof)); }},
      {"NewFoundationWall", [&] { return create->NewFoundationWall(first<ContFootingType>(), wall); }},
      {"NewExtrusionRoof",
       [&] {
         const auto profile = New<CurveArray>();
         profile->Append(Line::get_Bound({0, 0, 9}, {9, 0, 12}));
         return create->NewExtrusionRoof(profile, middle, level, first<RoofType>(), 0, 9);
       }},
      {"NewDimension",
       [&] {
         return create->NewDimension(plan, Line::get_Bound({40, 5, 0}, {50, 5, 0}), axes);
       }},
      {"NewSpotElevation",
       [&] {
         return create->NewSpotElevation(plan, top(floor), {103, 3, 0}, {104, 4, 0}, {106, 4, 0}, {}, true);
       }},
      {"NewSpotCoordinate",
       [&] {
         return create->NewSpotCoordinate(plan, top(floor), {103, 3, 0}, {104, 4, 0}, {106, 4, 0}, {}, true);
       }},
      {"NewViewPlan", [&] { return create->NewViewPlan("Plan", level, ViewPlanType::FloorPlan); }},
      {"NewView3D",
       [&] {
         return create->NewView3D({1, 1, -1});
       }},
      {"NewViewSection", [&] { return create->NewViewSection(box); }},
      {"NewGroup",
       [&] {
         const auto members = New<ElementSet>();
         members->Insert(create->NewGrid(Line::get_Bound({0, 70, 0}, {9, 70, 0})));
         return create->NewGroup(members);
       }},
      {"NewWall", [&] { return create->NewWall(line, level, false); }},
      {"NewWall, profile", [&] { return create->NewWall(upright, false); }},
      {"NewWall, profile and no type", [&] { return create->NewWall(upright, nullptr, nullptr, false); }},
      {"NewFloor", [&] { return create->NewFloor(rectangle(0), nullptr, nullptr, false); }},
      {"NewFoundationSlab",
       [&] {
         return create->NewFoundationSlab(rectangle(0), nullptr, level, false, {0, 0, 1});
       }},
      {"NewSlab",
       [&] {
         return create->NewSlab(rectangle(0), level, Line::get_Bound({0, 0, 0}, {9, 0, 0}), 0.1, false);
       }},
      {"NewGrid", [&] { return create->NewGrid(line); }},
      {"NewLevel", [&] { return create->NewLevel(30); }},
      {"NewViewDrafting", [&] { return create->NewViewDrafting(); }},
      {"NewViewSheet", [&] { return create->NewViewSheet(nullptr); }},
      {"NewViewSheet, title block", [&] { return create->NewViewSheet(symbol("Title block")); }},
      {"NewTopographySurface",
       [&] {
         return create->NewTopographySurface({{0, 0, 0}, {9, 0, 0}, {0, 9, 1}});
       }},
      {"NewOpening, wall",
       [&] {
         return create->NewOpening(wall, {5, 50, 2}, {8, 50, 5});
       }},
      {"NewOpening, shaft", [&] { return create->NewOpening(level, nullptr, rectangle(103)); }},
      {"NewTextNote",
       [&] {
         return create->NewTextNote(plan, {}, {1, 0, 0}, {0, 1, 0}, 0.2, TextAlignFlags::TEF_ALIGN_LEFT, "Note");
       }},
      {"NewFamilyInstance",
       [&] { return create->NewFamilyInstance({}, symbol("Chair"), StructuralType::NonStructural); }},
      {"NewTag",
       [&] { return create->NewTag(plan, wall, false, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, {}); }},
      {"NewModelCurve", [&] { return create->NewModelCurve(line, ground); }},
      {"NewDetailCurve", [&] { return create->NewDetailCurve(plan, line); }},
      {"NewRoom", [&] { return room = create->NewRoom(level, UV(303, 3)); }},
      {"NewRoom, not placed", [&] { return create->NewRoom(first<Phase>()); }},
      {"NewRoomTag", [&] { return create->NewRoomTag(room, UV(303, 3), nullptr); }},
      {"NewSpace", [&] { return space = create->NewSpace(level, UV(303, 3)); }},
      {"NewSpaceTag", [&] { return create->NewSpaceTag(space, UV(303, 3), nullptr); }},
      {"NewZone", [&] { return create->NewZone(level, first<Phase>()); }},
      {"NewAreaViewPlan", [&] { return areas = create->NewAreaViewPlan(nullptr, level, AreaElemType::GrossArea); }},
      {"NewArea", [&] { return area = create->NewArea(areas, UV(303, 3)); }},
      {"NewAreaTag", [&] { return create->NewAreaTag(areas, area, UV(303, 3)); }},
      {"NewCurtainSystem",
       [&] {
         const auto faces = New<FaceArray>();
         faces->Append(partsOf(wall)->get_Faces()->get_Item(0));
         return create->NewCurtainSystem(faces, first<CurtainSystemType>());
       }},
      {"NewWall, stacked",
       [&] { return create->NewWall(line, typeOfKind(WallKind::Stacked), level, 9, 0, false, false); }},
      {"NewWall, curtain",
       [&] { return create->NewWall(line, typeOfKind(WallKind::Curtain), level, 9, 0, false, false); }},
      {"NewWalls",
       [&] { return create->NewWalls(std::vector{New<Creation::RectangularWallCreationData>(line, level, false)}); }},
      {"NewWalls, profiles",
       [&] { return create->NewWalls(std::vector{New<Creation::ProfiledWallCreationData>(upright, false)}); }},
      {"NewFootPrintRoof",
       [&] { return create->NewFootPrintRoof(rectangle(0), level, first<RoofType>(), New<ModelCurveArray>()); }},
      {"NewOpening, floor", [&] { return create->NewOpening(floor, rectangle(101), true); }},
      {"NewGrids",
       [&] {
         const auto lines = New<CurveArray>();
         for (const double x : {60, 70}) lines->Append(Line::get_Bound({x, 0, 0}, {x, 9, 0}));
         return create->NewGrids(lines);
       }},
      {"NewReferencePlane",
       [&] {
         return create->NewReferencePlane({0, 0, 0}, {9, 0, 0}, {0, 0, 1}, nullptr);
       }},
      {"NewReferencePlane2",
       [&] {
         return create->NewReferencePlane2({0, 0, 0}, {9, 0, 0}, {0, 0, 1}, nullptr);
       }},
      {"NewSketchPlane", [&] { return create->NewSketchPlane(New<Plane>(XYZ(0, 1, 0), XYZ())); }},
      {"NewModelCurveArray", [&] { return create->NewModelCurveArray(rectangle(0), ground); }},
      {"NewDetailCurveArray", [&] { return create->NewDetailCurveArray(plan, rectangle(0)); }},
      {"NewAlignment", [&] { return create->NewAlignment(plan, axes->get_Item(0), axes->get_Item(1)); }},
      {"PlaceGroup",
       [&] {
         const auto members = New<ElementSet>();
         members->Insert(create->NewGrid(Line::get_Bound({0, 75, 0}, {9, 75, 0})));
         return create->PlaceGroup({0, 85, 0}, create->NewGroup(members)->get_GroupType());
       }},
      {"NewFamilyInstances",
       [&] {
         return create->NewFamilyInstances(std::vector{
             New<Creation::FamilyInstanceCreationData>(XYZ(), symbol("Table"), StructuralType::NonStructural)});
       }},
      {"NewAnnotationSymbol",
       [&] { return create->NewAnnotationSymbol({}, as<AnnotationSymbolType>(symbol("North arrow")), plan); }},
      {"NewFamilyInstance, in a view", [&] { return create->NewFamilyInstance(XYZ(), symbol("Break line"), plan); }},
      {"NewTextNotes",
       [&] {
         return create->NewTextNotes(std::vector{New<Creation::TextNoteCreationData>(
             plan, XYZ(), XYZ(1, 0, 0), XYZ(0, 1, 0), 0.2, TextAlignFlags::TEF_ALIGN_LEFT, "Note")});
       }},
      {"NewRooms", [&] { return create->NewRooms(first<Phase>(), 2); }},
      {"NewSpaces", [&] { return create->NewSpaces(first<Phase>(), 2); }},
      {"NewAreas", [&] { return create->NewAreas(std::vector{New<Creation::AreaCreationData>(areas, UV(303, 3))}); }},
      {"NewAreaBoundaryLine", [&] { return create->NewAreaBoundaryLine(ground, line, areas); }},
      {"NewRoomBoundaryLines", [&] { return create->NewRoomBoundaryLines(ground, rectangle(400), plan); }},
      {"NewSpaceBoundaryLines", [&] { return create->NewSpaceBoundaryLines(ground, rectangle(500), plan); }},
      {"CreateParts",
       [&] {
         const auto cut = newWall({0, 80, 0}, {20, 80, 0});
         PartUtils::CreateParts(document, {cut->get_Id()});
         document->Regenerate();
         return document->get_Element(PartUtils::GetAssociatedParts(document, cut->get_Id(), false, false).at(0));
       }},
      {"AssemblyInstance::Create",
       [&] {
         const auto member = newWall({0, 90, 0}, {20, 90, 0});
         return AssemblyInstance::Create(document, {member->get_Id()}, BuiltInCategory::OST_Walls);
       }},
      {"AddMassLevelDataToMassInstance",
       [&] {
         const auto mass = create->NewFamilyInstance({0, 100, 0}, box10, level, StructuralType::NonStructural);
         return document->get_Element(
             MassInstanceUtils::AddMassLevelDataToMassInstance(document, mass->get_Id(), level->get_Id()));
       }},
      {"CreateAdaptiveComponentInstance",
       [&] { return AdaptiveComponentInstanceUtils::CreateAdaptiveComponentInstance(document, rail); }},
  };
  // Whoever adds a member to a factory adds it here.
  std::set<std::string> members;
  for (const char* factory : {"Document.h", "ItemFactoryBase.h"}) {
    std::ifstream header(fs::path(SOURCES) / "interface/Creation" / factory);
    ASSERT_TRUE(header) << factory;
    const std::string text{std::istreambuf_iterator(header), {}};
    const std::regex member("\\b(New[A-Z]\\w*|PlaceGroup)\\(");
    for (std::sregex_iterator m(text.begin(), text.end(), member), end; m != end; ++m) members.insert((*m)[1]);
  }
  for (const Row& row : rows) members.erase(std::string(row.member, std::strcspn(row.member, ",")));
  EXPECT_EQ(members, std::set<std::string>());

  for (const Row& row : rows) {
    SCOPED_TRACE(row.member);
    try {
      EXPECT_TRUE(changed(row.make));
    } catch (const ApplicationException& e) { ADD_FAILURE() << e.what(); }
  }
}

TEST_F(Library, HasColumnsThatReachFromLevelToLevel) {
  document = application->NewProjectDocument("Default");
  level = first<Level>();
  const auto heightOf = [](const Ref<FamilyInstance>& column) {
    eng::geo::Extent extent;
    extent.add(*column->native().getGeometry());
    return extent.max.z - extent.min.z;
  };
  std::vector<Ref<FamilyInstance>> columns;
  const Ref<Level> above = changed([&] {
    const Ref<Level> made = document->get_Create()->NewLevel(level->get_Elevation() + 7);
    for (const char* name :
         {"Rectangular column", "Round column", "Rectangular concrete column", "Round concrete column"}) {
      Ref<Family> family;
      EXPECT_TRUE(document->LoadFamily(name, New<TarsilUIFamilyLoadOptions>(), family));
      const auto type = as<FamilySymbol>(*family->get_Symbols()->begin());
      const XYZ place(5.0 * double(columns.size()), 0, 0);
      columns.push_back(document->get_Create()->NewFamilyInstance(place, type, level, StructuralType::Column));
    }
    return made;
  });
  for (const auto& column : columns) EXPECT_NEAR(heightOf(column), 7, 1e-6);
  changed([&] { above->set_Elevation(level->get_Elevation() + 9); });
  for (const auto& column : columns) EXPECT_NEAR(heightOf(column), 9, 1e-6);
}
