// The templates and families that come with the system, as add-ins find them.
#include "engine/files/library.h"
#include "engine/elements/shapes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/fonts/Font.h"
#include "engine/solids/extent.h"
#include "engine/solids/graphics.h"
#include "engine/tags/IndependentTag.h"
#include "engine/views/Page.h"
#include "engine/walls/StackedWallType.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/annotations/AnnotationSymbol.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/project/ProjectInfo.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Vantrel::Tarsil::DB::Structure::StructuralType;
namespace fs = std::filesystem;

// Puts the delivered templates and families to use through the add-in interface and measures what
// comes of it, mostly on the engine's objects behind native(). A typical test loads a family
// inside changed(), places an instance, and compares its extent, volume or drawn symbols with
// numbers worked out from the type's name or measures. The model is in feet, so names in inches
// are divided by 12 and millimetres by 304.8. document and level are shared through the fixture: a
// test that puts another project into document has to fetch level again before it places anything
// on it.
struct Library : TestModel {
  // A failed load is recorded but does not stop the test, so the caller goes on with whatever
  // symbol then holds. Loading changes the document, which is why the calls stand inside
  // changed().
  Ref<FamilySymbol> load(const char* family, const char* type) {
    Ref<FamilySymbol> symbol;
    EXPECT_TRUE(document->LoadFamilySymbol(family, type, symbol)) << family;
    return symbol;
  }
};

TEST_F(Library, IsFoundByName) {
  // The category of a new family document tells which template was found, so the name can be
  // checked without looking at paths. The names come with and without folder and ending.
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
  // These are near misses: a bare folder, a path out of the library, a category in place of a file
  // name, an absolute path, and a template that serves for projects but not for families.
  for (const char* none : {"Table.tarsilft", "imperial", "../imperial", "Windows", "/Door", "Default"})
    EXPECT_EQ(thrownBy<ArgumentException>([&] { application->NewFamilyDocument(none); }).get_Message(),
              "Input templateFileName doesn't exist.")
        << none;

  // A file of the user counts before the one of the library.
  const fs::path before = fs::current_path(), folder = testing::TempDir() + "own" + std::to_string(getpid());
  // The process id in the folder's name keeps test runs that go on at the same time out of each
  // other's files.
  fs::create_directories(folder);
  // A chair under the name of a table: the type name expected below can then come from this copy
  // alone and not from a table of the library.
  fs::copy_file(eng::findFile("Chair", eng::kFamilies), folder / "Table.tarsilf");
  fs::current_path(folder);
  Ref<Family> family;
  changed([&] {
    EXPECT_TRUE(document->LoadFamily("Table.tarsilf", family));
    EXPECT_EQ(as<FamilySymbol>(*family->get_Symbols()->begin())->get_Name(), String("18 x 20 in"));
    EXPECT_THROW(document->LoadFamily("Nothing"), FileNotFoundException);
  });
  // The working directory belongs to the whole process, so later tests would look for files in the
  // wrong place if it stayed changed. It is left before the folder is removed.
  fs::current_path(before);
  fs::remove_all(folder);
}

// Each type of each family has a shape, is as large as its name says, and cuts its wall.
TEST_F(Library, HasFamiliesInAllSizes) {
  // Counts the types that were measured in full. Without the check at the end, an empty folder
  // would let the test pass with nothing tried.
  int types = 0;
  for (const char* units : {"imperial", "metric"})
    for (const auto& file : fs::directory_iterator(eng::libraryFolder() + "/" + units)) {
      if (file.path().extension() != ".tarsilf") continue;
      SCOPED_TRACE(file.path().string());
      // A fresh project in the units of the file for each family, so that no earlier one is in the
      // way. The level of the project before does not belong to it and is fetched anew.
      document = application->NewProjectDocument(std::string(units) + "/Default");
      level = first<Level>();
      changed([&] {
        Ref<Family> family;
        // ASSERT_TRUE returns from the lambda and not from the test, as do the plain returns
        // further down. The project is therefore still closed, and the loop goes on with the next
        // file.
        ASSERT_TRUE(document->LoadFamily(file.path().string(), New<TarsilUIFamilyLoadOptions>(), family));
        const String kind = family->get_FamilyCategory()->get_Name();
        // Feet for one unit of the type's name: 24 in a name in inches is 2 feet, 610 in one in
        // millimetres is about 2.0013.
        const double feet = std::string(units) == "metric" ? 1 / 304.8 : 1.0 / 12;
        if (static_cast<const eng::Family&>(family->native()).is2d()) {  // tags have no size
          // The leading number of the name has to be the largest u of the profile. atof gives 0
          // for a name that begins with no number, and such types are passed over.
          for (const Ref<FamilySymbol>& type : family->get_Symbols())
            if (const double width = std::atof(type->get_Name().c_str()); width > 0) {
              double most = 0;
              for (const eng::geo::Vec2& p : static_cast<const eng::FamilySymbol&>(type->native()).getProfile())
                most = std::max(most, p.u);
              EXPECT_NEAR(most, width * feet, 1e-6) << type->get_Name();
            }
          return;
        }
        if (kind == "Truss") return;  // nothing but lines, for beams
        const auto wall = newWall(30);
        for (const Ref<FamilySymbol>& type : family->get_Symbols()) {
          SCOPED_TRACE(type->get_Name());
          const bool isHosted = kind == "Doors" || kind == "Windows";
          const auto area = [&] { return wall->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(); };
          // Taken before anything is placed, so that the later difference is the opening of this
          // one instance.
          const double whole = area();
          // Doors and windows are put into the wall. The others stand 9 feet off it, where they
          // must leave its area as it was.
          const auto placed =
              isHosted
                  ? document->get_Create()->NewFamilyInstance({15, 0, 0}, type, wall, StructuralType::NonStructural)
                  : document->get_Create()->NewFamilyInstance({15, 9, 0}, type, level, StructuralType::NonStructural);
          const auto& native = static_cast<const eng::FamilyInstance&>(placed->native());
          EXPECT_GT(native.getVolume(), 0.0001);
          double width = 0, second = 0;
          // What the name does not give stays 0. "24 x 48 in" sets both numbers, "24 in" sets
          // width alone, and a name without a leading number sets neither, which skips the check
          // of the width.
          std::sscanf(type->get_Name().c_str(), "%lf x %lf", &width, &second);
          eng::geo::Extent extent;
          extent.add(*native.getGeometry());
          const bool isBeam = kind == "Structural framing";  // it lies along x
          if (width > 0) {                                   // others have a size for each instance
            EXPECT_NEAR(isBeam ? extent.max.y - extent.min.y : extent.max.x - extent.min.x, width * feet, 1e-6);
          }
          // For a window named "24 x 48 in" the wall has to lose 24 * 48 / 144 = 8 square feet.
          // Anything that is not hosted must take nothing away.
          EXPECT_NEAR(whole - area(), isHosted ? width * second * feet * feet : 0, 1e-6);
          if (isHosted) {
            // A tenth more thickness has to show in the solid, if only by a thousandth of the
            // whole, as the frame may make up most of the volume. This proves that the parameter
            // drives the shape. The old value is put back afterwards.
            const auto thickness = type->get_Parameter(BuiltInParameter::FAMILY_THICKNESS_PARAM);
            const double before = native.getVolume(), usual = thickness->AsDouble();
            EXPECT_TRUE(thickness->Set(1.1 * usual));
            EXPECT_GT(native.getVolume(), 1.001 * before) << "of its leaf or pane";
            EXPECT_TRUE(thickness->Set(usual));
          }
          // The next type goes to the same place and is measured against the whole wall, so this
          // instance has to be gone first.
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
  // Measured once for the whole test. That holds because each instance is deleted at the end of
  // its round, which closes the wall again.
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
      // Sets a measure of the type in a step of its own and then checks that the opening is still
      // as large as it was with the usual measures, whether or not there is still a shape to stand
      // in it.
      const auto set = [&](const char* measure, double feet) {
        changed([&] { EXPECT_TRUE(type->get_Parameter(measure)->Set(feet)); });
        EXPECT_NEAR(whole - area(), open, 1e-6) << measure;
      };
      // Kept so that it can be put back. A frame 9 feet wide leaves no room for itself within the
      // opening, and both the solid and the lines in plan have to vanish, while the hole stays.
      const double wide = type->get_Parameter("Frame width")->AsDouble();
      set("Frame width", 9);
      EXPECT_EQ(native.getVolume(), 0);
      EXPECT_TRUE(native.getRep()->symbols.empty());
      set("Frame width", wide);
      // The shape has to come back with the old measure: leaving it out is a result of the present
      // values and not a lasting change to the type.
      EXPECT_GT(native.getVolume(), 0.1);
      changed([&] { document->Delete(placed); });
    }
  }
}

// Frames go through the wall, however thick it is, also in the other wall to which it is changed.
TEST_F(Library, HasFramesAsDeepAsTheirWalls) {
  // Measures along y, which is the thickness of the wall only because the walls of this test run
  // along x.
  const auto depthOf = [](const Ref<FamilyInstance>& placed) {
    eng::geo::Extent extent;
    extent.add(*static_cast<const eng::FamilyInstance&>(placed->native()).getGeometry());
    return extent.max.y - extent.min.y;
  };
  std::vector<std::pair<Ref<Wall>, Ref<FamilyInstance>>> placed;
  changed([&] {
    for (const auto& [family, name] : {std::pair("Fixed window", "24 x 48 in"), {"Single door", "30 x 84 in"}}) {
      const Ref<FamilySymbol> symbol = load(family, name);
      for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<WallType>()) {
        const auto each = as<WallType>(e);
        if (each->get_Kind() != WallKind::Basic) continue;
        // The number of instances so far gives each wall its own line: y is 0, 10, 20 and so on,
        // carried on from the window to the door, so that no wall meets another.
        const double y = 10.0 * double(placed.size());
        const Ref<Wall> wall = newWall({0, y, 0}, {20, y, 0});
        // The type is set before the opening is filled, so that the instance meets the wall in its
        // final thickness. The change of type after placing is tried separately below.
        wall->set_WallType(each);
        placed.emplace_back(
            wall, document->get_Create()->NewFamilyInstance({10, y, 0}, symbol, wall, StructuralType::NonStructural));
      }
    }
  });
  // An assertion and not an expectation, because placed[1] is read further down.
  ASSERT_GT(placed.size(), 5u);
  // Compares the solid as well as the two parameters with the present width of the wall. The
  // instances stand on the middle line, so the back of the frame lies half a width from it: 0.25
  // for a wall 0.5 thick.
  const auto expectDeep = [&] {
    for (const auto& [wall, instance] : placed) {
      EXPECT_NEAR(depthOf(instance), wall->get_Width(), 1e-6);
      EXPECT_NEAR(instance->get_Parameter("Frame depth")->AsDouble(), wall->get_Width(), 1e-6);
      EXPECT_NEAR(instance->get_Parameter("Back of the frame")->AsDouble(), wall->get_Width() / 2, 1e-6);
    }
  };
  expectDeep();
  // The first two entries come from one pass over the wall types, so their types differ. The
  // window itself is not touched; it has to follow its wall.
  changed([&] { placed[0].first->set_WallType(placed[1].first->get_WallType()); });
  expectDeep();
}

// Where a wall changes over its height, they are as deep as it is at their sill, and lie there between its faces.
TEST_F(Library, HasFramesAsDeepAsTheStretchInWhichTheyStand) {
  document = application->NewProjectDocument("Default");
  level = first<Level>();
  // Throws when the type is not in the project, as the rest of the test would have nothing to work
  // on.
  const auto stacked = changed([&] {
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<WallType>())
      if (const auto type = as<WallType>(e); type->get_Name() == String("Brick base, studs above")) return type;
    throw std::runtime_error("there is no such type");
  });
  const auto window = changed([&] { return load("Fixed window", "24 x 48 in"); });
  // Picks the part of the wall in which the frame begins and compares the two faces in y. The
  // small allowance puts a frame that stands exactly on the joint into the upper part.
  const auto expectFlush = [&](const Ref<FamilyInstance>& placed, const Ref<Wall>& wall) {
    const eng::geo::Extent frame = placed->native().getExtent();
    const auto parts = static_cast<const eng::VWall&>(wall->native()).getParts();
    ASSERT_EQ(parts.size(), 2u);
    const eng::geo::Extent there = parts[frame.min.z > parts[1]->getFoot() - 1e-6 ? 1 : 0]->getExtent();
    EXPECT_NEAR(frame.min.y, there.min.y, 1e-6);
    EXPECT_NEAR(frame.max.y, there.max.y, 1e-6);
  };
  for (const double offset : {0.0, 0.1}) {  // the studs in the middle of the base, and aside
    changed([&] {
      // Changes the type by way of the engine. The list is built anew: tiers.size() is 0 while the
      // first tier is added, so the base keeps offset 0 and the tier above it gets the offset of
      // this round.
      const auto own = document->native().edit(static_cast<const eng::StackedWallType&>(stacked->native()));
      Vantrel::Arr<eng::WallTier> tiers;
      for (const eng::WallTier& t : own->tiers) tiers.appendOne({t.typeId, t.height, tiers.size() ? offset : 0});
      own->tiers = tiers;
    });
    // The expected faces are read from the part itself, so the check holds whichever way the wall
    // is turned and needs no sign for the offset.
    for (const bool isFlipped : {false, true}) {
      const auto wall = changed([&] {
        return document->get_Create()->NewWall(Line::get_Bound({500, 0, 0}, {520, 0, 0}), stacked, level, 10, 0,
                                               isFlipped, false);
      });
      const auto placed = changed([&] {
        return document->get_Create()->NewFamilyInstance({510, 0, 4}, window, wall, StructuralType::NonStructural);
      });
      expectFlush(placed, wall);
      // The window was placed at height 4 and is now moved down to a sill at 1. The part is chosen
      // again from where the frame then stands, so depth and position have to follow the move.
      changed([&] { placed->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)->Set(1.0); });
      expectFlush(placed, wall);
      // The next wall is drawn on the same line, so this one has to go first.
      changed([&] { document->Delete(wall); });
    }
  }
}

// What is drawn along a line reaches from its one end to the other, in space and on paper.
TEST_F(Library, HasTemplatesForWhatRunsAlongLines) {
  const Ref<Document> rail = application->NewFamilyDocument("Generic model along a line");
  {
    Transaction t(rail, "Draw");
    t.Start();
    const auto make = rail->get_FamilyCreate();
    // The normal of the plane is x, so that what is drawn on it is extruded along x, the way of
    // the line.
    const auto across = make->NewSketchPlane(New<Plane>(XYZ(1, 0, 0), XYZ()));
    const auto loops = New<CurveArrArray>();
    loops->Append(New<CurveArray>());
    const XYZ corners[]{{0, 0, 0}, {0, 1, 0}, {0, 1, 1}, {0, 0, 1}};
    // The remainder closes the loop: the last side runs from corner 3 back to corner 0. The
    // section is a square of one foot, which makes the volume equal to the length.
    for (int i = 0; i < 4; ++i) loops->get_Item(0)->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
    // The depth of 1 is a beginning. Tying the end of the extrusion to the length of the instance
    // has to replace it; without that, the bars of 3 and 12 feet below would not come out with
    // their own volumes.
    const auto bar = make->NewExtrusion(true, loops, across, 1);
    rail->get_FamilyManager()->AssociateElementParameterToFamilyParameter(
        bar->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM),
        rail->get_FamilyManager()->get_Parameter(BuiltInParameter::INSTANCE_LENGTH_PARAM));
    // The bar has to be committed in the family before the family is loaded into the project.
    EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  }
  changed([&] {
    const auto type = as<FamilySymbol>(*rail->LoadFamily(document)->get_Symbols()->begin());
    // One square foot of section over 3 and 12 feet gives 3 and 12 cubic feet. The length also
    // serves as y, which keeps the two lines apart.
    for (const double length : {3.0, 12.0}) {
      const auto placed = document->get_Create()->NewFamilyInstance(
          Line::get_Bound({500, length, 0}, {500 + length, length, 0}), type, first<ViewPlan>());
      EXPECT_NEAR(static_cast<const eng::FamilyInstance&>(placed->native()).getVolume(), length, 1e-6);
    }
  });
  EXPECT_TRUE(application->NewFamilyDocument("Detail component along a line"));
}

// As many boards as their distance asks for, evenly between floor and top, also where the case is copied to.
TEST_F(Library, HasBookcasesWithEvenlySpreadBoards) {
  Ref<FamilyInstance> placed, copy;
  changed([&] {
    const Ref<FamilySymbol> type = load("Bookcase", "32 x 12 x 72 in");
    placed = document->get_Create()->NewFamilyInstance({500, 500, 0}, type, level, StructuralType::NonStructural);
    // A second level where the copy is to stand, 12 feet above the first.
    document->get_Create()->NewLevel(12);
    copy = as<FamilyInstance>(
        document->get_Element(ElementTransformUtils::CopyElement(document, placed->get_Id(), {0, 0, 12}).at(0)));
  });
  const Ref<FamilySymbol> type = placed->get_Symbol();
  const double thickness = type->get_Parameter("Thickness")->AsDouble();
  for (const auto& [height, boards] : {std::pair(2.5, 3), {4.5, 5}, {6.0, 7}, {11.5, 12}}) {
    SCOPED_TRACE(boards);
    // Height belongs to the type, so one change has to reach the case and its copy alike.
    changed([&] { EXPECT_TRUE(type->get_Parameter("Height")->Set(height)); });
    EXPECT_EQ(type->get_Parameter("Boards")->AsInteger(), boards);
    for (const auto& [instance, foot] : {std::pair(placed, 0.0), {copy, 12.0}}) {
      std::vector<double> undersides;
      // Boards are told from the other solids by being less than two thicknesses high; upright
      // parts are taller. Taking off the foot of the instance lets the copy at 12 feet be compared
      // with the same numbers as the first.
      for (const eng::geo::SolidPtr& solid : eng::solidsOf(instance->native())) {
        eng::geo::Extent around;
        around.add(*solid);
        if (around.max.z - around.min.z < 2 * thickness) undersides.push_back(around.min.z - foot);
      }
      // The solids are not taken to come from bottom to top, while the check below goes by
      // position.
      std::sort(undersides.begin(), undersides.end());
      ASSERT_EQ(undersides.size(), std::size_t(boards));
      // The undersides are spread over the height less one board, so that the top of the last one
      // ends at the full height. With a height of 2.5 and a thickness t, three boards begin at 0,
      // (2.5 - t) / 2 and 2.5 - t.
      for (int i = 0; i < boards; ++i)
        EXPECT_NEAR(undersides[std::size_t(i)], i * (height - thickness) / (boards - 1), 1e-6);
    }
  }
}

// Whichever way a wall was drawn, its doors open away from its outer side.
TEST_F(Library, HasDoorsThatOpenIntoTheBuilding) {
  changed([&] {
    for (const char* name : {"Single door", "Double door"}) {
      Ref<Family> family;
      EXPECT_TRUE(document->LoadFamily(name, New<TarsilUIFamilyLoadOptions>(), family));
      for (const bool isFlipped : {false, true}) {
        const Ref<Wall> wall = document->get_Create()->NewWall(Line::get_Bound({0, 0, 0}, {20, 0, 0}), wallType, level,
                                                               10, 0, isFlipped, false);
        const auto door = document->get_Create()->NewFamilyInstance({10, 0, 0}, *family->get_Symbols()->begin(), wall,
                                                                    StructuralType::NonStructural);
        const auto& native = static_cast<const eng::FamilyInstance&>(door->native());
        // Takes in the lines of the plan symbol, moved from the instance's own coordinates into
        // those of the model, where the wall lies along y = 0.
        eng::geo::Extent symbol;
        for (const eng::geo::Node& n : native.getRep()->symbols)
          for (const eng::geo::Vec& p : std::get<eng::geo::Curve>(n.shape).tessellate())
            symbol.add(native.getTrf().point(p));
        // The sign of the orientation tells the outer side. If it looks to +y, the building is at
        // -y, and -min.y is how far the leaf reaches inwards: more than 2 feet there, and less
        // than 1 foot outwards.
        const double out = wall->get_Orientation().get_Y(), reach = 2;
        EXPECT_GT(out > 0 ? -symbol.min.y : symbol.max.y, reach) << name << isFlipped;
        EXPECT_LT(out > 0 ? symbol.max.y : -symbol.min.y, reach / 2) << name << isFlipped;
        document->Delete(wall);
      }
    }
  });
}

// In plans a leaf stands open, and a quarter of a circle leads there from where it shuts.
TEST_F(Library, HasDoorsWhoseSwingGrowsWithThem) {
  const Ref<FamilySymbol> type = changed([&] { return load("Single door", "30 x 84 in"); });
  // Looks for the one arc of the type's plan symbol. Its length and its ends together make it a
  // quarter circle with the leaf as radius: it covers the leaf's width in x and again in y. For a
  // leaf of 26 inches that is 2.167 feet each way and about 3.403 along the arc.
  const auto isSwing = [&](double leaf) {
    int arcs = 0;
    for (const eng::geo::Node& n : static_cast<const eng::FamilySymbol&>(type->native()).getRep()->symbols) {
      const auto& curve = std::get<eng::geo::Curve>(n.shape);
      if (curve.kind() != eng::geo::Curve::Kind::arc) continue;
      ++arcs;
      // The swing belongs to the drawing and must not show in space.
      EXPECT_FALSE(n.sides & eng::geo::kInSpace);
      EXPECT_NEAR(curve.length(), leaf * eng::geo::kPi / 2, 1e-6);
      const eng::geo::Vec way = curve.to() - curve.from();
      EXPECT_NEAR(std::abs(way.x), leaf, 1e-6);
      EXPECT_NEAR(std::abs(way.y), leaf, 1e-6);
    }
    EXPECT_EQ(arcs, 1);
  };
  isSwing(26.0 / 12);  // between two inches of frame on each side
  // 4 feet are 48 inches; less two inches of frame on each side, 44 are left for the leaf. isSwing
  // reads the symbol again on each call and so sees the new one.
  changed([&] { type->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM)->Set(4.0); });
  isSwing(44.0 / 12);
}

// Whatever wall a door stands in, its swing leads from there to where its leaf stands open.
TEST_F(Library, HasDoorsWhoseSwingBeginsAtTheFaceOfTheirWall) {
  for (const char* units : {"imperial", "metric"}) {
    document = application->NewProjectDocument(std::string(units) + "/Default");
    level = first<Level>();
    int doors = 0;
    changed([&] {
      for (const char* name : {"Single door", "Double door"}) {
        Ref<Family> family;
        // The full path settles which of the two folders the door comes from, as the same name is
        // used for both.
        ASSERT_TRUE(document->LoadFamily(eng::libraryFolder() + "/" + units + "/" + name + ".tarsilf",
                                         New<TarsilUIFamilyLoadOptions>(), family));
        for (const Ref<FamilySymbol>& type : family->get_Symbols())
          for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<WallType>()) {
            const auto wallType = as<WallType>(e);
            if (wallType->get_Kind() != WallKind::Basic) continue;
            // Counts the doors and at the same time puts each wall on a line of its own, 20 feet
            // from the last.
            const double y = 20.0 * ++doors;
            const Ref<Wall> wall = newWall({0, y, 0}, {20, y, 0});
            wall->set_WallType(wallType);
            const auto door = document->get_Create()->NewFamilyInstance({10, y, 0}, type, wall,
                                                                        StructuralType::NonStructural);
            // The symbol is read while the change is still open, so the model is brought up to
            // date first. Otherwise it might still show the door as it was before the wall got its
            // type and the door its place.
            document->Regenerate();
            const auto& native = static_cast<const eng::FamilyInstance&>(door->native());
            // Distance from the middle line of the wall, on either side of it, in the coordinates
            // of the model.
            const auto aside = [&](const eng::geo::Vec& p) { return std::abs(native.getTrf().point(p).y - y); };
            int arcs = 0;
            for (const eng::geo::Node& n : native.getRep()->symbols) {
              const auto& curve = std::get<eng::geo::Curve>(n.shape);
              if (curve.kind() != eng::geo::Curve::Kind::arc) continue;
              ++arcs;
              // One end of the arc is where the leaf shuts and the other where it stands open,
              // farther out. The nearer of the two has to lie on the face, half a width from the
              // middle. Taking the smaller distance makes the direction in which the arc is drawn
              // irrelevant.
              EXPECT_NEAR(std::min(aside(curve.from()), aside(curve.to())), wall->get_Width() / 2, 1e-6)
                  << name << " " << type->get_Name() << " in " << wallType->get_Name();
            }
            // One arc for each leaf. The count also catches a symbol without arcs, for which the
            // loop above would check nothing.
            EXPECT_EQ(arcs, std::string(name) == "Single door" ? 1 : 2);
          }
      }
    });
    EXPECT_GT(doors, 20);
    document->Close(false);
  }
}

// The lines of a door in plan must survive saving and opening, including what was fitted to the
// wall in which it stands.
TEST_F(Library, HasDoorsThatLookTheSameWhenTheirFileIsOpened) {
  const Ref<FamilySymbol> type = changed([&] { return load("Single door", "30 x 84 in"); });
  // The id is kept and not the instance, because the document is closed in between and the door
  // has to be found again in the one that is opened.
  const ElementId id = changed([&] {
    return document->get_Create()
        ->NewFamilyInstance({5, 0, 0}, type, newWall(), StructuralType::NonStructural)
        ->get_Id();
  });
  // document is captured by reference, so the same lambda reads the first document before saving
  // and the opened one after it.
  const auto lengths = [&] {  // in a wall that is thicker than the one in which it was drawn
    std::vector<double> all;
    for (const eng::geo::Node& n : document->native().at<eng::FamilyInstance>(id).getShape()->rep->symbols)
      all.push_back(std::get<eng::geo::Curve>(n.shape).length());
    return all;
  };
  const std::vector<double> before = lengths();
  const std::string path = testing::TempDir() + "swing" + std::to_string(getpid()) + ".tarsil";
  document->SaveAs(path);
  document->Close(false);
  document = application->OpenDocumentFile(path);
  // Removed at once, so that no file stays behind when a later check ends the test.
  fs::remove(path);
  const std::vector<double> after = lengths();
  // The lengths are compared by position, so equal counts are needed before the loop may index
  // both lists. The curves also have to keep their order.
  ASSERT_EQ(after.size(), before.size());
  for (std::size_t i = 0; i < after.size(); ++i) EXPECT_NEAR(after[i], before[i], 1e-6) << i;
}

TEST_F(Library, HasBeamsAndColumnsThatReachAsFarAsTheyAreDrawn) {
  changed([&] {
    const auto beam = document->get_Create()->NewFamilyInstance(
        Line::get_Bound({0, 0, 9}, {0, 14, 9}), load("Timber beam", "6 x 12 in"), level, StructuralType::Beam);
    // 6 x 12 inches are half a square foot, so 14 feet of beam come to 7 cubic feet.
    EXPECT_NEAR(static_cast<const eng::FamilyInstance&>(beam->native()).getVolume(), 14 * 0.5, 1e-6);
    EXPECT_EQ(beam->get_StructuralMaterialType(), Structure::StructuralMaterialType::Wood);
    // The third value is the area of the section in square feet: 12 x 12 inches give 1, and a
    // diameter of 24 inches gives a radius of 1 foot and so pi, which is acos(-1). Over 13 feet
    // the columns have 13 and about 40.84 cubic feet.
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
  // Width and height of the paper in millimetres. The page is measured in feet, so A3 has to come
  // out about 1.378 wide.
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
    // Compared as a whole with the values set above and the captions, so a text that is missing
    // fails as much as one too many, such as a value that was not filled in. Being a set, it does
    // not notice a text that is drawn twice.
    std::set<std::string> said;
    for (const auto& text : page.frame.texts) {
      said.insert(text.text);
      // The texts begin in the strip 195 mm wide at the right edge, above the lower edge of the
      // sheet.
      EXPECT_TRUE(text.at.u > page.size.u - 195 / 304.8 && text.at.u < page.size.u && text.at.v > 0) << text.text;
    }
    EXPECT_EQ(said, (std::set<std::string>{"Town hall", std::string("Plans on ") + name, sheet->get_SheetNumber(), "AB",
                                           "Project number", "Date", "Drawn by", "Checked by", "Client", "Scale"}));
    // The widest pen of the page has to be the 0.7 mm of the border, so no other line may be
    // heavier.
    double widest = 0;
    for (const eng::Pen& pen : page.frame.pens) widest = std::max(widest, pen.width);
    EXPECT_NEAR(widest * 304.8, 0.7, 1e-9) << "its border";
  }
}

// Long texts break within their fields: none touches a line or another text.
TEST_F(Library, HasTitleBlocksWithRoomForLongTexts) {
  document = application->NewProjectDocument("Default");
  const auto sheet = changed([&] {
    const auto made = document->get_Create()->NewViewSheet(load("Title block", "A3"));
    made->set_Name("Ground floor, with the enlarged plan of the kitchen and its stores");
    const auto project = document->get_ProjectInformation();
    project->set_Name("Conversion of the old harbour warehouse into offices, flats and a public library");
    project->set_ClientName("Harbour Street Estates and Sons");
    project->set_Number("2026-1147-B, second part");
    for (const auto who : {BuiltInParameter::SHEET_DRAWN_BY, BuiltInParameter::SHEET_CHECKED_BY})
      made->get_Parameter(who)->Set("Bartholomew Featherstonehaugh");
    return made;
  });
  const eng::Drawing frame = eng::takePage(static_cast<const eng::DBView&>(sheet->native())).frame;
  std::vector<eng::geo::Outline> boxes;
  for (const eng::Text& t : frame.texts) {
    // align is the share of the text's width that lies left of its anchor: 0 begins there, 0.5
    // centres on it, and 1 ends there. widthOf counts in text heights and is multiplied by the
    // height to give feet.
    const double wide = eng::Font::find(t.font, t.isBold).widthOf(t.text) * t.height, left = t.at.u - t.align * wide;
    const eng::geo::Outline box{{left, t.at.v, 0}, {left + wide, t.at.v + t.height, 0}};
    // Compared with the boxes before it, and added afterwards, so each pair is tried once and no
    // text is held against itself.
    for (const eng::geo::Outline& other : boxes) EXPECT_FALSE(box.intersects(other)) << t.text;
    boxes.push_back(box);
    // An item covers the paths from first up to but not including last. The kind is tested in the
    // condition of the inner loop, which passes over items that are not lines.
    for (const eng::Drawing::Item& item : frame.items)
      for (int i = item.first; item.kind == eng::Drawing::Kind::Lines && i < item.last; ++i)
        for (std::size_t k = 1; k < frame.path(i).size(); ++k) {
          // The box around one segment of the path. It is as thin as the line itself where that
          // runs level or upright.
          eng::geo::Outline line;
          for (const eng::geo::Vec2 p : {frame.path(i)[k - 1], frame.path(i)[k]}) line.add({p.u, p.v, 0});
          EXPECT_FALSE(box.intersects(line)) << t.text;
        }
  }
  // Makes sure that there were texts to compare: with an empty frame the loops would find nothing
  // wrong.
  EXPECT_GT(boxes.size(), 18u);
}

// However long it is, the number of a sheet stands in the middle of its field, 36 by 30 mm in the corner of the frame.
TEST_F(Library, HasTitleBlocksWithRoomForLongNumbers) {
  document = application->NewProjectDocument("Default");
  const auto sheet = changed([&] { return document->get_Create()->NewViewSheet(load("Title block", "A3")); });
  constexpr double mm = 1 / 304.8;
  for (const std::string number : {"A101", "AR-EG-101", "AR-EG-101-WXM", "AR-EG-101-WXM-2026-11"}) {
    changed([&] { sheet->set_SheetNumber(number); });
    // paper grows around the lines of the page and written around the text in the lower right
    // corner. Both start empty for each number.
    eng::geo::Outline paper, written;
    const eng::Drawing frame = eng::takePage(static_cast<const eng::DBView&>(sheet->native())).frame;
    for (const eng::Drawing::Item& item : frame.items)
      for (int i = item.first; item.kind == eng::Drawing::Kind::Lines && i < item.last; ++i)
        for (const eng::geo::Vec2 p : frame.path(i)) paper.add({p.u, p.v, 0});
    for (const eng::Text& t : frame.texts) {
      // Keeps what is anchored within 45 mm of the right and 40 mm of the lower outermost line. A
      // number that is broken into several texts is thus measured as one block.
      if (t.at.u < paper.max.x - 45 * mm || t.at.v > paper.min.y + 40 * mm) continue;
      const double wide = eng::Font::find(t.font, t.isBold).widthOf(t.text) * t.height, left = t.at.u - t.align * wide;
      written.add({left, t.at.v, 0});
      written.add({left + wide, t.at.v + t.height, 0});
    }
    // The middle of an empty outline would mean nothing.
    ASSERT_FALSE(written.isEmpty());
    // The middle of a field of 36 by 30 mm is 18 and 15 mm from its corner. The expected 28 and 25
    // add 10 mm each way, by which the outermost lines lie beyond that corner. In height 3 mm are
    // allowed, in width 1.
    EXPECT_NEAR((written.min.x + written.max.x) / 2, paper.max.x - 28 * mm, 1 * mm) << number;
    EXPECT_NEAR((written.min.y + written.max.y) / 2, paper.min.y + 25 * mm, 3 * mm) << number;
    // 34 of 36 and 28 of 30 mm leave one millimetre free on each side of a centred number.
    EXPECT_LT(written.max.x - written.min.x, 34 * mm) << number;
    EXPECT_LT(written.max.y - written.min.y, 28 * mm) << number;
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
    // Made before the columns, which are given no height of their own and have to find this level
    // as their top.
    const Ref<Level> made = document->get_Create()->NewLevel(level->get_Elevation() + 7);
    for (const char* name :
         {"Rectangular column", "Round column", "Rectangular concrete column", "Round concrete column"}) {
      Ref<Family> family;
      EXPECT_TRUE(document->LoadFamily(name, New<TarsilUIFamilyLoadOptions>(), family));
      const auto type = as<FamilySymbol>(*family->get_Symbols()->begin());
      // The columns stand at x = 0, 5, 10 and 15, clear of each other.
      const XYZ place(5.0 * double(columns.size()), 0, 0);
      columns.push_back(document->get_Create()->NewFamilyInstance(place, type, level, StructuralType::Column));
    }
    return made;
  });
  for (const auto& column : columns) EXPECT_NEAR(heightOf(column), 7, 1e-6);
  // The columns are not touched: raising their upper level from 7 to 9 feet above the lower one
  // has to stretch them.
  changed([&] { above->set_Elevation(level->get_Elevation() + 9); });
  for (const auto& column : columns) EXPECT_NEAR(heightOf(column), 9, 1e-6);
}

// Somebody clicks each type of the library onto a floor. Tags, profiles and title blocks are refused; whatever else
// stands there, also in each other's place, bounds the room well enough for energy programs.
TEST_F(Library, PutsOnFloorsWhatCanStandThere) {
  document = application->NewProjectDocument("Default");
  level = first<Level>();
  const std::vector<XYZ> corners{{0, 0, 0}, {0, 40, 0}, {40, 40, 0}, {40, 0, 0}};
  // The walls close a square of 40 feet before the room is put in near its corner. The types are
  // placed later in the middle, at (20, 20).
  const Ref<Floor> floor = changed([&] {
    for (const Ref<Curve>& side : loopOf(corners)) document->get_Create()->NewWall(side, level, false);
    document->get_Create()->NewRoom(level, UV(1, 1));
    return document->get_Create()->NewFloor(loopOf(corners), false);
  });
  int standing = 0, drawn = 0;
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>()) {
    const auto type = as<FamilySymbol>(e);
    const String family = type->get_Family()->get_Name();
    // Places one instance in a step of its own. Nothing is deleted, so the instances pile up at
    // one point as the loop goes on.
    const auto put = [&] {
      changed([&] {
        document->get_Create()->NewFamilyInstance(XYZ(20, 20, 0), type, floor, StructuralType::NonStructural);
      });
    };
    // Families without a solid must be refused with an exception that reaches the caller through
    // changed(), after which the loop goes on with the same document.
    if (document->native().at<eng::Family>(type->get_Family()->get_Id()).is2d()) {
      ++drawn;
      EXPECT_THROW(put(), InvalidOperationException) << family;
      continue;
    }
    put();
    ++standing;
    // Without its first letter the word matches "Column" as well as "column". The export runs
    // after each of these, with everything placed so far still in the room.
    if (std::string(family).find("olumn") == std::string::npos) continue;
    const std::string name = "floor" + std::to_string(getpid());
    EXPECT_TRUE(document->Export(testing::TempDir(), name, New<GBXMLExportOptions>())) << family;
    fs::remove(testing::TempDir() + name + ".xml");
  }
  // The two lower bounds make sure that the project brought enough types of both sorts for the
  // loop to mean something.
  EXPECT_GT(standing, 100);
  EXPECT_GT(drawn, 80);
}

// Where nobody chooses another tag.
TEST_F(Library, TagsRunsWithTheirSizes) {
  for (const char* const project : {"Default", "metric/Default"}) {
    const auto& model = application->NewProjectDocument(project)->native();
    for (const auto tags : {BuiltInCategory::OST_DuctTags, BuiltInCategory::OST_PipeTags}) {
      // The tag type that is found when none is named. It must hold a single note, bound to the
      // calculated size.
      const auto notes = eng::findTagType(model, tags)->tagNotes;
      ASSERT_EQ(notes.size(), 1);
      EXPECT_EQ(notes[0].parameterId, ElementId(BuiltInParameter::QYN_CALCULATED_SIZE)) << project;
    }
  }
}

// What belongs to walls and ceilings lies on the face to which it is fixed, and looks into the room.
TEST_F(Library, FixesThingsToTheFacesWhereTheyBelong) {
  document = application->NewProjectDocument("Default");
  level = first<Level>();
  // The floor is used as the ceiling: its underside looks down into the space in front of the
  // wall, which stands along its edge at y = 10.
  const auto [wall, ceiling] = changed([&] {
    const auto made = document->get_Create()->NewWall(Line::get_Bound({0, 10, 0}, {20, 10, 0}), level, false);
    return std::pair(made,
                     document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {0, 10, 0}, {20, 10, 0}, {20, 0, 0}}), false));
  });
  // Finds the first flat face that looks the given way, and throws if there is none. References
  // are asked for because the instances below are placed on get_Reference() of these faces.
  const auto faceOf = [](const Ref<Element>& e, const XYZ& normal) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    for (const Ref<GeometryObject>& part : e->get_Geometry(options)->get_Objects())
      if (const auto solid = as<Solid>(part))
        for (const Ref<Face>& f : solid->get_Faces())
          if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo(normal)) return plane;
    throw std::runtime_error("there is no such face");
  };
  // Takes a type that the project already has and loads the family only when there is none. That
  // may change the document, so it has to be called inside changed(), as both uses do.
  const auto typeOf = [&](const char* name) {
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
      if (const auto type = as<FamilySymbol>(e); type->get_Family()->get_Name() == String(name)) return type;
    Ref<Family> loaded;
    document->LoadFamily(name, loaded);
    return Ref<FamilySymbol>(*loaded->get_Symbols()->begin());
  };
  const auto side = faceOf(wall, {0, -1, 0}), below = faceOf(ceiling, {0, 0, -1});
  for (const char* const name : {"Socket", "Switch", "Wall lamp", "Data outlet"}) {
    const double south = side->get_Origin().get_Y();
    // Both ways along the wall and a zero vector, which names no direction. What is placed has to
    // lie the same in all three cases.
    for (const XYZ& way : {XYZ(1, 0, 0), XYZ(-1, 0, 0), XYZ()}) {
      const auto e = changed([&] {
        return document->get_Create()->NewFamilyInstance(side->get_Reference(), XYZ(5, south, 4), way, typeOf(name));
      });
      const eng::geo::Extent box = e->native().getExtent();
      // The room is on the side of smaller y, so the back of the thing, its largest y, has to
      // touch the face.
      EXPECT_NEAR(box.max.y, south, 1e-6) << name;
      EXPECT_NEAR((box.min.z + box.max.z) / 2, 4, 1e-6) << name;
      EXPECT_LT(box.max.y - box.min.y, box.max.z - box.min.z) << name << " lies flat on the wall";
      EXPECT_FALSE(e->get_IsWorkPlaneFlipped());
      // Flipping turns it about the face on which it lies: the plane it touched with its largest y
      // now has to meet its smallest.
      changed([&] { e->set_IsWorkPlaneFlipped(true); });
      EXPECT_TRUE(e->get_IsWorkPlaneFlipped());
      EXPECT_NEAR(e->native().getExtent().min.y, south, 1e-6) << "it looks into the wall";
    }
  }
  for (const char* const name : {"Ceiling lamp", "Smoke detector", "Supply diffuser", "Sprinkler"}) {
    const double height = below->get_Origin().get_Z();
    const auto e = changed([&] {
      return document->get_Create()->NewFamilyInstance(below->get_Reference(), XYZ(5, 5, height), {1, 0, 0},
                                                       typeOf(name));
    });
    EXPECT_NEAR(as<LocationPoint>(e->get_Location())->get_Point().get_Z(), height, 1e-6);
    // The face looks down, yet the instance's own z has to point up. It is then fixed by its top
    // and hangs into the room instead of standing upside down.
    EXPECT_NEAR(static_cast<const eng::FamilyInstance&>(e->native()).getTrf().z.z, 1, 1e-9) << name;
    EXPECT_NEAR(e->native().getExtent().max.z, height, 1e-6) << name << " hangs from there, also where that is a slab";
  }
}
