// XML files for those who calculate a building's energy, and for those who plan the town around it.
#include <filesystem>
#include "engine/roofs/Roof.h"
#include "engine/rooms/AreaScheme.h"
#include "engine/site/PropertyLine.h"
#include "engine/slabs/Floor.h"
#include "interface/Creation/Application.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/familyModel.h"
#include "interface/readTags.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Each test builds a small model, exports it to the fixture's folder and reads the XML back as
// tags. Lengths are in feet, and expected areas follow from the dimensions used to build the
// model.
struct EnergyAndSite : FamilyModel {
  const Ref<Creation::Document> create = document->get_Create();

  // Corners run counterclockwise from (x, y), all at height z: rectangle(12, 3, 4, 4, 9) spans x
  // from 12 to 16 and y from 3 to 7 at height 9.
  static Ref<CurveArray> rectangle(double x, double y, double width, double depth, double z = 0) {
    return loopOf({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  bool exportEnergy(const char* name = "energy") { return document->Export(folder, name, New<GBXMLExportOptions>()); }
  // The first wall runs along y = 0 from the origin, and tests put doors and windows into it by x
  // alone. The remainder by 4 joins the last wall to the first corner.
  std::vector<Ref<Wall>> newBox(double width, double depth) {
    const XYZ corners[]{{0, 0, 0}, {width, 0, 0}, {width, depth, 0}, {0, depth, 0}};
    std::vector<Ref<Wall>> walls;
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
    return walls;
  }
  // How many surfaces of each type there are, and how large all together.
  using Sums = std::map<std::string, std::pair<int, double>>;
  static Sums sumsOf(const Tag& file) {
    Sums sums;
    for (const Tag* s : file.all("Surface")) {
      // A type met for the first time starts with count 0 and area 0.
      auto& [count, area] = sums[s->attributes.at("surfaceType")];
      // Relies on the Width and Height written for a surface, not on its loop of points.
      ++count, area += s->number("Width") * s->number("Height");
    }
    return sums;
  }
  static void expectSums(const Sums& sums, const Sums& expected) {
    // Equal sizes together with the lookup of each expected type rule out surfaces of a type
    // nobody expected.
    ASSERT_EQ(sums.size(), expected.size());
    for (const auto& [type, sum] : expected) {
      ASSERT_TRUE(sums.contains(type)) << type;
      EXPECT_EQ(sums.at(type).first, sum.first) << type;
      EXPECT_NEAR(sums.at(type).second, sum.second, 1e-3) << type;
    }
  }
};

TEST_F(EnergyAndSite, SpacesShareTheWallBetweenThem) {
  const std::vector<Ref<Wall>> walls = changed([&] { return newBox(20, 10); });
  // Divides the box at x = 8, into a space of 8 by 10 and one of 12 by 10.
  const Ref<Wall> between = changed([&] { return newWall({8, 0, 0}, {8, 10, 0}); });
  const auto door = changed([&] { return newDoor(between, {8, 5, 0}); });
  const auto outside = changed([&] { return newDoor(walls[0], {14, 0, 0}); });
  const auto one = changed([&] { return create->NewRoom(level, UV(4, 5)); });
  const auto two = changed([&] { return create->NewRoom(level, UV(14, 5)); });
  changed([&] { one->set_Name("Tea & cake's"); });
  // The model takes radians, while the file is expected to give degrees.
  changed([&] { document->get_SiteLocation()->set_Longitude(-104.9842 * eng::geo::kPi / 180); });
  ASSERT_TRUE(exportEnergy());
  const Tag file = readTags(folder + "/energy.xml");
  EXPECT_NEAR(file.all("Location").at(0)->number("Longitude"), -104.9842, 1e-3);
  EXPECT_EQ(file.name, "gbXML");
  EXPECT_EQ(file.attributes.at("lengthUnit"), "Feet");

  const auto spaces = file.all("Space");
  ASSERT_EQ(spaces.size(), 2u);
  // The ampersand and the apostrophe must come through writing and reading XML unharmed.
  EXPECT_NE(spaces[0]->one("Name").text.find("Tea & cake's"), std::string::npos);
  EXPECT_NEAR(spaces[0]->number("Area"), one->get_Area(), 1e-5);
  EXPECT_NEAR(spaces[1]->number("Volume"), two->get_Area() * 10, 1e-4);
  // One loop for each side of the space: four walls, the floor and the top.
  EXPECT_EQ(spaces[0]->all("PolyLoop").size(), 6u);

  // Walls are 10 high and areas reach to their centre lines. The partition gives 10 * 10 = 100,
  // the outside (20 + 10 + 20 + 10) * 10 = 600. The two long walls are cut at the partition, hence
  // 2 + 2 + 1 + 1 = 6 outer surfaces. Roof and slab are 80 + 120 = 200 each.
  expectSums(sumsOf(file),
             {{"InteriorWall", {1, 100}}, {"ExteriorWall", {6, 600}}, {"Roof", {2, 200}}, {"SlabOnGrade", {2, 200}}});
  for (const Tag* s : file.all("Surface")) {
    const bool isShared = s->attributes.at("surfaceType") == "InteriorWall";
    // The shared wall names the spaces on both its sides; any other surface borders on one space
    // only.
    EXPECT_EQ(s->all("AdjacentSpaceId").size(), isShared ? 2u : 1u);
    for (const Tag* o : s->all("Opening")) {
      EXPECT_EQ(o->attributes.at("openingType"), "NonSlidingDoor");
      // The id leads back to the door in the model: the partition's door in the shared surface,
      // the other in an outer one.
      EXPECT_EQ(o->one("CADObjectId").text, std::to_string((isShared ? door : outside)->get_Id().get_IntegerValue()));
      const auto* type = document->native().find<eng::FamilySymbol>(doorType->get_Id());
      EXPECT_NEAR(o->number("Width"), type->width, 1e-5);
      EXPECT_NEAR(o->number("Height"), type->height, 1e-5);
    }
  }
  // The door between the rooms is written once, not once for each room.
  EXPECT_EQ(file.all("Opening").size(), 2u);
}

// A floor between storeys is one surface as well, also where a small space stands on a large one.
TEST_F(EnergyAndSite, SpacesShareTheFloorBetweenThem) {
  const Ref<Level> upper = changed([&] { return create->NewLevel(10); });
  changed([&] {
    newBox(30, 20);
    // The upper box is 10 by 10 and stands clear of the lower one's edges, so no wall continues
    // from one storey to the next. The floor below it covers the whole 30 by 20.
    const XYZ corners[]{{10, 5, 10}, {20, 5, 10}, {20, 15, 10}, {10, 15, 10}};
    const XYZ edges[]{{0, 0, 10}, {30, 0, 10}, {30, 20, 10}, {0, 20, 10}};
    const auto around = New<CurveArray>();
    for (int i = 0; i < 4; ++i) {
      create->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), upper, false);
      around->Append(Line::get_Bound(edges[i], edges[(i + 1) % 4]));
    }
    create->NewFloor(around, first<FloorType>(), upper, false);
  });
  changed([&] { create->NewRoom(level, UV(2, 2)), create->NewRoom(upper, UV(15, 10)); });
  ASSERT_TRUE(exportEnergy());
  const Tag file = readTags(folder + "/energy.xml");
  const Sums sums = sumsOf(file);
  // Only the 10 by 10 under the upper space separates two spaces; the rest of the lower space's
  // top counts as roof.
  EXPECT_NEAR(sums.at("InteriorFloor").second, 100, 1e-3);
  EXPECT_NEAR(sums.at("SlabOnGrade").second, 600, 1e-3);
  EXPECT_NEAR(sums.at("Roof").second, 600, 1e-3) << "100 above the upper space, 500 around it";
  EXPECT_EQ(file.all("BuildingStorey").size(), 2u);
}

TEST_F(EnergyAndSite, RoundWallsBecomeFlatSurfaces) {
  changed([&] {
    newWall({0, 0, 0}, {20, 0, 0});
    // The third point lies on the arc, so this is a half circle of radius 10 over the straight
    // wall, 31.4159 long.
    create->NewWall(Creation::Application().NewArc(XYZ(20, 0, 0), XYZ(0, 0, 0), XYZ(10, 10, 0)), level, false);
  });
  changed([&] { create->NewRoom(level, UV(10, 5)); });
  ASSERT_TRUE(exportEnergy());
  const Sums sums = sumsOf(readTags(folder + "/energy.xml"));
  // Flat pieces are chords and a little shorter than the arc, which is why 5 square feet of
  // difference are allowed on about 514.
  EXPECT_NEAR(sums.at("ExteriorWall").second, (20 + 31.4159) * 10, 5);
  // Keeps the arc from being cut into needlessly many pieces.
  EXPECT_LT(sums.at("ExteriorWall").first, 30);
}

TEST_F(EnergyAndSite, NothingIsWrittenWithoutSpaces) {
  changed([&] { newBox(20, 10); });
  EXPECT_FALSE(exportEnergy());
  // The point lies outside the 20 by 10 box, so the room exists but has no boundary.
  changed([&] { create->NewRoom(level, UV(50, 50)); });
  EXPECT_FALSE(exportEnergy()) << "it is not enclosed";
  // A refused export must not leave an empty or half-written file behind.
  EXPECT_TRUE(std::filesystem::is_empty(folder));
  EXPECT_EQ(thrownBy<DirectoryNotFoundException>([&] {
              document->Export("/no/such/folder", "a", New<GBXMLExportOptions>());
            }).get_Message(),
            "/no/such/folder");
  // The name must not lead out of the folder.
  EXPECT_EQ(thrownBy<ArgumentException>([&] { exportEnergy("../a"); }).get_Message(),
            "Contains invalid characters\nParameter name: name");
}

// What a program has calculated comes back to the spaces, with what somebody has changed there. All else stays.
TEST_F(EnergyAndSite, LoadsComeBackToTheirSpaces) {
  changed([&] { newBox(20, 10), newWall({8, 0, 0}, {8, 10, 0}); });
  const auto one = changed([&] { return create->NewSpace(level, UV(4, 5)); });
  const auto two = changed([&] { return create->NewSpace(level, UV(14, 5)); });
  ASSERT_TRUE(exportEnergy());
  // The picture is taken before any import, so that comparing it later reveals every difference it
  // records.
  const std::string file = folder + "/energy.xml", before = pictureOf(document->native());
  const auto import = [&](const std::string& path) {
    return changed([&] { return document->Import(path, New<GBXMLImportOptions>()); });
  };
  // Importing the file just exported succeeds and still must not alter the model.
  EXPECT_TRUE(import(file));
  EXPECT_TRUE(pictureOf(document->native()) == before) << "nobody has changed anything";

  std::ifstream in(file);
  const std::string text((std::istreambuf_iterator<char>(in)), {});
  // Replaces the first occurrence of each text, one after the other, and saves the result under a
  // new name. A text that is not found fails the test, as otherwise an unchanged file could pass
  // for a changed one.
  const auto rewritten = [&](const char* name, std::string with,
                             std::initializer_list<std::array<std::string, 2>> all) {
    for (const auto& [from, to] : all) {
      const std::size_t at = with.find(from);
      EXPECT_NE(at, std::string::npos) << from;
      if (at != std::string::npos) with.replace(at, from.size(), to);
    }
    std::ofstream(folder + name) << with;
    return folder + name;
  };
  // Results name their space by "space-" and its unique id, so they can stand apart from the space
  // they belong to.
  const auto results = [](const Ref<Mechanical::Space>& of, const char* type, const char* unit, const char* values) {
    return "<Results resultsType=\"" + std::string(type) + "\" unit=\"" + unit + "\"><ObjectId>space-" +
           std::string(of->get_UniqueId()) + "</ObjectId>" + values + "</Results>";
  };
  // Covers several values in one result, different units, and a kind of result that is not taken
  // over. The unreadable "much" stands in that last one and must not make the file invalid.
  const std::string loads = results(one, "HeatLoad", "Kilowatt", "<Value>1</Value><Value>-1.5</Value>") +
                            results(one, "CoolingLoad", "Watt", "<Value>700</Value>") +
                            results(two, "HeatLoad", "BtuPerHour", "<Value>1000</Value>") +
                            results(two, "Flow", "CFM", "<Value>120</Value>") +
                            results(two, "Humidity", "Percent", "<Value>much</Value>");
  // Both replacements in the space data hit the first space only. A 1 put before its number of
  // people turns 0.8 into 10.8, for instance, and so adds at least 10.
  const std::string worked = rewritten("worked.xml", text,
                                       {{"conditionType=\"HeatedAndCooled\"", "conditionType=\"Heated\""},
                                        {"<PeopleNumber unit=\"NumberOfPeople\">", "<PeopleNumber>1"},
                                        {"</Campus>", loads + "</Campus>"}});
  // Power is kept in units built on feet, so one watt is 1 / 0.3048², about 10.764 of them.
  const double people = one->get_NumberofPeople(), watt = 1 / (0.3048 * 0.3048);
  EXPECT_TRUE(import(worked));
  // Of 1 and -1.5 kilowatts the larger in size counts, without its sign: 1500 watts.
  EXPECT_NEAR(one->get_CalculatedHeatingLoad(), 1500 * watt, 1e-6) << "the highest of several";
  EXPECT_NEAR(one->get_CalculatedCoolingLoad(), 700 * watt, 1e-6);
  // 1000 Btu per hour are about 293.07 watts.
  EXPECT_NEAR(two->get_CalculatedHeatingLoad(), 293.0710701722222 * watt, 1e-6);
  // 120 cubic feet per minute are 2 per second, the unit in which the model keeps airflow.
  EXPECT_NEAR(two->get_CalculatedSupplyAirflow(), 2, 1e-9);
  // The zone adds up its spaces: 1500 + 293.07 watts.
  EXPECT_NEAR(one->get_Zone()->get_CalculatedHeatingLoad(), 1793.0710701722222 * watt, 1e-6);
  EXPECT_THROW(one->get_Zone()->get_CalculatedCoolingLoad(), InvalidOperationException) << "one of them lacks it";
  EXPECT_EQ(one->get_ConditionType(), Mechanical::ConditionType::Heated);
  EXPECT_GT(one->get_NumberofPeople(), people + 9);
  EXPECT_EQ(two->get_ConditionType(), Mechanical::ConditionType::HeatedAndCooled);
  // The second space's people were not touched in the file, so importing must not turn its
  // defaults into values of its own.
  EXPECT_EQ(two->get_OccupancyUnit(), Mechanical::OccupancyUnit::UseDefaultValues);

  const std::string after = pictureOf(document->native());
  ASSERT_TRUE(exportEnergy());
  EXPECT_TRUE(import(file));
  EXPECT_TRUE(pictureOf(document->native()) == after) << "the loads are in the file, too";

  // Every refused import must also leave the model exactly as it was, not partly changed.
  const auto refusal = [&](const std::string& path) {
    const auto x = thrownBy<ArgumentException>([&] { import(path); });
    EXPECT_TRUE(pictureOf(document->native()) == after);
    return std::string(x.get_Message());
  };
  const std::string invalid = "The GBXml file is not valid for importing!\nParameter name: file",
                    lacking = "The GBXml file does not contains what it should!\nParameter name: file";
  // Three ways to be no usable file: another root element, XML that breaks off halfway, and a
  // document type that declares an external entity.
  EXPECT_EQ(refusal(rewritten("html.xml", "<html/>", {})), invalid);
  EXPECT_EQ(refusal(rewritten("half.xml", text.substr(0, text.size() / 2), {})), invalid);
  EXPECT_EQ(refusal(rewritten("entity.xml", text, {{"?>", "?><!DOCTYPE gbXML [<!ENTITY a SYSTEM \"/etc/passwd\">]>"}})),
            invalid);
  // Not a number, too large for a double, negative, a word and nothing at all. The value goes into
  // an extra element before the existing one, so the XML stays well formed and only the number can
  // be the reason for refusal.
  for (const char* wrong : {"nan", "1e999", "-1", "many", ""})
    EXPECT_EQ(refusal(rewritten("wrong.xml", text,
                                {{"<PeopleNumber unit=\"NumberOfPeople\">",
                                  "<PeopleNumber>" + std::string(wrong) + "</PeopleNumber><PeopleNumber>"}})),
              invalid)
        << wrong;
  // Well formed and with the right root, but without any space, which gives a different message
  // from an invalid file.
  EXPECT_EQ(refusal(rewritten("empty.xml", "<gbXML><Campus/></gbXML>", {})), lacking);
  EXPECT_EQ(thrownBy<FileNotFoundException>([&] { import("/no/such.xml"); }).get_Message(), "/no/such.xml");
  EXPECT_EQ(refusal(""), "file is NullOrEmpty\nParameter name: file");
  document = newProject();  // in which the same ids name other elements
  EXPECT_EQ(thrownBy<ArgumentException>([&] { import(file); }).get_Message(), String(lacking));
}

TEST_F(EnergyAndSite, OpeningsSayHowTheyOpen) {
  const auto wall = changed([&] { return newBox(20, 10)[0]; });
  // Makes a family, loads it and places one instance in the first wall at x = at. Its box is 2
  // wide and 2 high, so each opening measures 4. An empty operation leaves the parameter as the
  // family has it.
  const auto newWindow = [&](const char* name, BuiltInCategory category, const char* operation, double at) {
    const Ref<Document> family = newFamily(name, category);
    if (category == BuiltInCategory::OST_Windows || category == BuiltInCategory::OST_Doors)
      in(family, [&] { box(family, false, {-1, 0, 1}, {1, 0, 3}, {0, 1, 0}); });
    const Ref<FamilySymbol> symbol = changed([&] { return type(family->LoadFamily(document), name); });
    changed([&] {
      if (*operation) symbol->get_Parameter(BuiltInParameter::WINDOW_OPERATION_TYPE)->Set(String(operation));
      create->NewFamilyInstance({at, 0, 0}, symbol, wall, level, StructuralType::NonStructural);
    });
  };
  using enum BuiltInCategory;
  // The places are 3 apart and the openings 2 wide, so they do not touch: 1 to 3, 4 to 6 and so
  // on.
  newWindow("Plain", OST_Windows, "", 2);
  newWindow("Casement", OST_Windows, "Side-hung casement", 5);
  // Contains both words, and "Fixed" must win over "casement".
  newWindow("Pane", OST_Windows, "Fixed casement", 8);
  newWindow("Door", OST_Doors, "Single swing left", 11);
  newWindow("Patio", OST_Doors, "Sliding to right", 14);

  // A roof with a window in it, and a plain hole.
  const Ref<Document> skylight = newFamily("Skylight", OST_LightingFixtures);
  in(skylight, [&] {
    // The family starts as a lighting fixture; here it gets a host to cut and becomes a window, so
    // that its instance can sit in the roof.
    eng::addFamilyHost(skylight->native(), OST_Ceilings);
    skylight->native().edit(*eng::getOwnerFamily(skylight->native()))->category = OST_Windows;
    skylight->Regenerate();
    skylight->get_FamilyCreate()->NewOpening(wrap<Element>(skylight->native().only<eng::HostObj>()),
                                             rectangle(0, 0, 2, 3));
  });
  const Ref<FamilySymbol> light = changed([&] { return type(skylight->LoadFamily(document), "Skylight"); });
  changed([&] {
    light->get_Parameter(BuiltInParameter::WINDOW_OPERATION_TYPE)->Set(String("Top hung"));
    // The footprint reaches 1 beyond the walls on each side, and the roof lies 9 above the level,
    // below the full height of the walls.
    const Ref<Element> roof = create->NewFootPrintRoof(rectangle(-1, -1, 22, 12, 9), level, first<RoofType>(),
                                                       New<ModelCurveArray>());
    roof->get_Parameter(BuiltInParameter::ROOF_LEVEL_OFFSET_PARAM)->Set(9.0);
    create->NewFamilyInstance({5, 3, 9}, light, roof, level, StructuralType::NonStructural);
    // Belongs to no family and is therefore expected as "Air", 4 * 4 = 16.
    create->NewOpening(roof, rectangle(12, 3, 4, 4, 9), false);
    create->NewRoom(level, UV(4, 5));
  });
  ASSERT_TRUE(exportEnergy());
  const Tag file = readTags(folder + "/energy.xml");
  std::map<std::string, double> sizes;
  for (const Tag* o : file.all("Opening"))
    sizes[o->attributes.at("openingType")] += o->number("Width") * o->number("Height");
  // Fixed windows are the plain one and the fixed casement, 4 each. The skylight is 2 * 3 = 6.
  const std::map<std::string, double> expected{{"FixedWindow", 8}, {"OperableWindow", 4},   {"NonSlidingDoor", 4},
                                               {"SlidingDoor", 4}, {"OperableSkylight", 6}, {"Air", 16}};
  ASSERT_EQ(sizes.size(), expected.size());
  for (const auto& [name, size] : expected) EXPECT_NEAR(sizes[name], size, 1e-3) << name;
  const Sums sums = sumsOf(file);
  EXPECT_NEAR(sums.at("Roof").second, 200, 1e-3) << "the room does not reach up through the holes";
  const double thickness = document->native().only<eng::RoofAttributesBase>()->getWidth();
  // The walls' centre lines measure 60 around, and the height counted is 9 plus half the roof's
  // thickness.
  EXPECT_NEAR(sums.at("ExteriorWall").second, 60 * (9 + thickness / 2), 1e-3) << "up to the middle of the roof";
}

TEST_F(EnergyAndSite, ASiteHasItsTerrainItsBuildingAndItsFigures) {
  const Ref<View3D> view = first<View3D>();
  const Ref<ViewPlan> gross = changed([&] { return create->NewAreaViewPlan(nullptr, level, AreaElemType::GrossArea); });
  // An area plan of another kind than gross area, needed for a refusal below.
  const Ref<ViewPlan> rent = changed([&] { return create->NewAreaViewPlan("Rent", level, AreaElemType::BOMAArea); });
  changed([&] {
    create->NewTopographySurface({{-50, -50, 0}, {50, -50, 1}, {50, 50, 2}, {-50, 50, 1}});
    const auto floor = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}};
    // Closes a 20 by 10 boundary, from which the area of 200 in the file comes.
    for (int i = 0; i < 4; ++i)
      create->NewAreaBoundaryLine(floor, Line::get_Bound(corners[i], corners[(i + 1) % 4]), gross);
  });
  changed([&] { create->NewArea(gross, UV(5, 5)); });
  const auto options = New<BuildingSiteExportOptions>();
  // A square of 80 by 80 made through the engine, then fetched as an interface element for the
  // options.
  options->set_PropertyLine(changed([&] {
    const std::vector<eng::geo::Vec> corners{{-40, -40, 0}, {40, -40, 0}, {40, 40, 0}, {-40, 40, 0}};
    const auto id = eng::PropertyLine::create(document->native(), eng::geo::CurveLoop::polygon(corners));
    return as<PropertyLine>(document->get_Element(id));
  }));
  options->set_TotalOccupancy(12);
  EXPECT_TRUE(document->Export(folder, "site", view, gross, options));
  const Tag file = readTags(folder + "/site.xml");
  EXPECT_EQ(file.one("Terrain").all("Point").size(), 4u);
  // Four points in a quadrangle make two triangles.
  EXPECT_EQ(file.one("Terrain").all("Triangle").size(), 2u);
  EXPECT_EQ(file.one("Area").attributes.at("size"), "200");
  // Four corners and the first once more, which closes the ring; the same holds for the property
  // line.
  EXPECT_EQ(file.one("Outline").all("Point").size(), 5u);
  EXPECT_EQ(file.one("PropertyLine").all("Point").size(), 5u);
  EXPECT_EQ(file.one("TotalOccupancy").text, "12");

  // All refusals use the file name "no", so a single check at the end shows that none of them
  // wrote anything.
  const auto refusal = [&](const Ref<View3D>& v, const Ref<ViewPlan>& plan) {
    return thrownBy<ArgumentException>([&] { document->Export(folder, "no", v, plan, options); }).get_Message();
  };
  // An ordinary plan, not an area plan at all.
  EXPECT_EQ(refusal(view, first<ViewPlan>()), "Not an Area plan\nParameter name: grossAreaPlan");
  EXPECT_EQ(refusal(view, rent), "Not a Gross Building Area Plan\nParameter name: grossAreaPlan");
  EXPECT_EQ(refusal(nullptr, gross), "Value cannot be null.\nParameter name: view");
  EXPECT_EQ(refusal(view, nullptr), "Value cannot be null.\nParameter name: grossAreaPlan");
  // The reference outlives the deleted plan, and the export must notice that its element is gone.
  const auto gone = changed([&] { return create->NewAreaViewPlan("Gone", level, AreaElemType::GrossArea); });
  changed([&] { document->Delete(gone); });
  EXPECT_EQ(refusal(view, gone), "Not a valid element\nParameter name: grossAreaPlan");
  const auto line = options->get_PropertyLine();
  changed([&] { document->Delete(line); });
  EXPECT_EQ(refusal(view, gross), "Not a valid element\nParameter name: options.PropertyLine");
  // Brings the property line back. Without this, the next refusals would be about the line again
  // and not about the figures they test.
  ASSERT_TRUE(document->native().undo());
  options->set_TotalOccupancy(-1);
  EXPECT_EQ(refusal(view, gross), "Argument may not be a negative value\nParameter name: options.TotalOccupancy");
  // The negative number must go first, or it would be reported in place of the NAN.
  options->set_TotalOccupancy(0);
  options->set_AreaPerPerson(NAN);
  EXPECT_EQ(refusal(view, gross), "Some of the arguments are not valid");
  EXPECT_FALSE(std::filesystem::exists(folder + "/no.xml"));
  // Options may be null; then the file has no occupancy element, not one with a zero.
  EXPECT_TRUE(document->Export(folder, "plain", view, gross, nullptr));
  EXPECT_TRUE(readTags(folder + "/plain.xml").all("TotalOccupancy").empty());
}
