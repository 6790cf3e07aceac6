/*
 * Checks that a building survives the way into an IFC file and back, and that hand-written or
 * damaged IFC text is read as far as it can be. Tests of the first kind call begin() for a new
 * project, build in it inside changed(), and compare pictureOf() the document with that of what
 * exportedAndOpened() returns. Those of the second kind hand records to write(), open the path it
 * returns, and check elements, measures and lines of host.journal. The model counts in feet, hence
 * the factors 0.3048 and 304.8. `document` and `level` are shared state: a test assigns the result
 * of an import to `document` to send it round again.
 */
#include <cstring>
#include <random>
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/elements/shapes.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/properties.h"
#include "engine/ifcfile/IFCSource.h"
#include "engine/materials/MaterialElem.h"
#include "engine/openings/openings.h"
#include "engine/parameters/parameters.h"
#include "engine/project/ProjectInfo.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/placing.h"
#include "engine/rooms/RoomElem.h"
#include "engine/site/GeoLocation.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/solids/feature.h"
#include "engine/solids/make.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/Application.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct BuildingsFromIFC : TestModel {
  // The process id keeps test programs that run side by side out of each other's folder, since the
  // destructor deletes it with all it holds. File names are appended without a separator, so the
  // slash at the end has to stay.
  const std::string folder = testing::TempDir() + "ifc" + std::to_string(getpid()) + "/";
  BuildingsFromIFC() { std::filesystem::create_directories(folder); }
  ~BuildingsFromIFC() { std::filesystem::remove_all(folder); }

  // Gives an empty prefix for types that are no family symbols, such as those of walls. A door
  // type thus reads "Single door:900 x 2100 mm", and a wall type has its bare name.
  static std::string familyOf(const eng::Element* type) {
    const auto* symbol = eng::cast<eng::FamilySymbol>(type);
    return symbol ? symbol->getFamilyName() + ":" : "";
  }
  // What users see of a building: each element with its type, its place and its measures.
  static std::vector<std::string> pictureOf(const Ref<Document>& building) {
    std::vector<std::string> all;
    // Adds one line for an element. With a type the line names family and type, without one the
    // element's own name. What `a` and `b` measure depends on the class, so lines of different
    // classes cannot be compared number by number.
    const auto tell = [&](const eng::Element& e, const eng::Element* type, eng::geo::Vec at, double a, double b) {
      char text[256];
      // Adding 0.0 turns a negative zero into a positive one. Otherwise -0.00003 would round to
      // -0.0 and print as "-0.0000", while the other building shows "0.0000" for the same place.
      const auto round = [](double x) { return std::round(x * 1e4) / 1e4 + 0.0; };
      // Lines longer than 255 characters are cut, and differences behind the cut go unseen.
      std::snprintf(text, sizeof text, "%s %s (%.4f, %.4f, %.4f) %.4f %.4f", e.getRuntimeClass().name.c_str(),
                    type ? (familyOf(type) + type->getName()).c_str() : e.getName().c_str(), round(at.x), round(at.y),
                    round(at.z), round(a), round(b));
      all.push_back(text);
    };
    const eng::ADocument& d = building->native();
    // A wall is told by the start of its axis, its length and its volume. Its direction is not
    // among them: one that turned about its start would keep its line. Tests for which width or
    // height matters check these by themselves.
    d.elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
      const auto& wall = static_cast<const eng::VWall&>(e);
      const eng::geo::Vec from = wall.axis->from();
      tell(e, d.find(e.typeId), {from.x, from.y, wall.getFoot()}, wall.getLength(), wall.getVolume());
    });
    d.elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
      const auto& piece = static_cast<const eng::FamilyInstance&>(e);
      // The last measure packs two facts into 0 to 3: 2 for a mirrored piece, plus 1 if its y axis
      // points to the side where x + y is positive. A mirrored piece with the y axis (0, 1) gives
      // 3, an unmirrored one with (0, -1) gives 0. So a piece that comes back turned by half a
      // circle is noticed, although place and volume are the same.
      tell(e, d.find(e.typeId), piece.getTrf().origin, piece.getVolume(),
           2 * piece.isMirrored() + (piece.getTrf().y.x + piece.getTrf().y.y > 0));
    });
    // The zeros stand where a place in plan would be. A slab that moved sideways keeps its line,
    // as its height, area and volume stay.
    d.elements().each(eng::classOf<eng::Slab>(), [&](const eng::Element& e) {
      const auto& slab = static_cast<const eng::Slab&>(e);
      tell(e, d.find(e.typeId), {0, 0, slab.getHeight()}, slab.getArea(), slab.getVolume());
    });
    // An opening has no type here, and its box in plan is built by adding its curves one after the
    // other to an empty extent. The height of the box shows in the z of its lower corner alone.
    d.elements().each(eng::classOf<eng::Opening>(), [&](const eng::Element& e) {
      eng::geo::Extent around;
      for (const eng::geo::Curve& c : static_cast<const eng::Opening&>(e).getBoundary()) around.add(c);
      const eng::geo::Vec size = around.max - around.min;
      tell(e, nullptr, around.min, size.x, size.y);
    });
    d.elements().each(eng::classOf<eng::RoomElem>(), [&](const eng::Element& e) {
      const auto& room = static_cast<const eng::RoomElem&>(e);
      // The number of a room is text, and goes in as a measure. Text that does not begin with a
      // number counts as 0.
      tell(e, nullptr, {0, 0, room.getFoot()}, std::atof(room.number.c_str()), room.getArea());
    });
    // Two documents may hold the same elements in a different order, and sorting takes that out of
    // the comparison.
    std::sort(all.begin(), all.end());
    return all;
  }
  // Types by the names of their families and their own.
  std::map<std::string, Ref<FamilySymbol>> begin() {
    // Starts a new project and replaces `document`, so references that a test has kept from before
    // belong to another building. Tests that loop over cases call this once per case for that
    // reason.
    document = application->NewProjectDocument("metric/Default");
    std::map<std::string, Ref<FamilySymbol>> types;
    document->native().elements().each(eng::classOf<FamilySymbol::Engine>(), [&](auto& e) {
      const auto type = wrap<FamilySymbol>(&e);
      // The key is family, space, type, as in "Single door 900 x 2100 mm". As the map is sorted,
      // lower_bound("Bath ") finds the first type of the family "Bath". The space at the end of
      // such a prefix keeps out "Bathtub" and the like, but a family that is missing would give
      // the next one in the alphabet.
      types[std::string(type->get_Family()->get_Name()) + " " + std::string(type->get_Name())] = type;
    });
    // Without this the level of the previous project would stay, as the loop below takes a level
    // only while there is none. What remains is the first level that the document lists.
    level = nullptr;
    document->native().elements().each(eng::classOf<Level::Engine>(), [&](auto& e) {
      if (!level) level = wrap<Level>(&e);
    });
    return types;
  }
  Ref<Document> exportedAndOpened() {
    // The file has the same name for each export, so a test that wants to read or change it does
    // so before the next call. An EXPECT has to do here: ASSERT returns without a value, which a
    // function with a result does not allow.
    EXPECT_TRUE(document->Export(folder, "house", Ref<IFCExportOptions>()));
    return application->OpenIFCDocument(folder + "house.ifc");
  }
  // Wraps records in the least header and trailer, and returns the path. A second call in the same
  // test overwrites the first file. The stream is a temporary and closes at the end of its
  // statement, so the text is complete on disk when the path goes to the reader.
  std::string write(const std::string& records, const char* schema = "IFC2X3") {
    const std::string path = folder + "by-hand.ifc";
    std::ofstream(path) << "ISO-10303-21;\nHEADER;\nFILE_SCHEMA(('" << schema << "'));\nENDSEC;\nDATA;\n"
                        << records << "\nENDSEC;\nEND-ISO-10303-21;\n";
    return path;
  }
};

// One building with a bit of everything: straight, leaning and bent walls, hosted and free pieces,
// holes in a wall and in a floor, a roof, rooms and a renamed level. The comparison of the two
// pictures covers their places and measures in one go; what the pictures lack is checked after it.
TEST_F(BuildingsFromIFC, AreWhatWasExported) {
  const auto types = begin();
  const auto create = document->get_Create();
  std::vector<Ref<Level>> levels;
  document->native().elements().each(eng::classOf<Level::Engine>(),
                                     [&](auto& e) { levels.push_back(wrap<Level>(&e)); });
  changed([&] {
    // Four of the walls close a rectangle of 30 x 20, which `between` parts at x = 12. The rooms
    // placed below at (5, 15) and (20, 5) thus lie on different sides of it.
    const Ref<Wall> south = newWall({0, 0, 0}, {30, 0, 0}), east = newWall({30, 0, 0}, {30, 20, 0}),
                    north = newWall({30, 20, 0}, {0, 20, 0}), between = newWall({12, 0, 0}, {12, 20, 0});
    newWall({0, 20, 0}, {0, 0, 0});
    newWall({40, 30, 0}, {60, 41, 0});
    // The arc goes from x to x + 20 through a point `high` above the middle. Its radius is (10² +
    // high²) / (2 · high): 10 for a height of 10, which is exactly half a circle. A height of 25
    // gives 14.5, with the centre 10.5 above the chord.
    const auto bend = [&](double x, double high) {
      create->NewWall(application->get_Create()->NewArc({x, 0, 0}, {x + 20, 0, 0}, {x + 10, high, 0}), level, false);
    };
    bend(40, 10);
    bend(100, 25);  // more than half a circle
    const auto put = [&](const XYZ& at, const char* type, const Ref<Wall>& host) {
      return create->NewFamilyInstance(at, types.at(type), host, level, Structure::StructuralType::NonStructural);
    };
    put({5, 0, 0}, "Single door 900 x 2100 mm", south);
    put({20, 0, 0}, "Double door 1500 x 2100 mm", south);
    put({12, 10, 0}, "Single door 800 x 2100 mm", between)->flipHand();
    put({20, 20, 3}, "Fixed window 900 x 1200 mm", north);
    // The initializer and `x += 5` put the two windows at 7 and 12. Only the family is fixed:
    // lower_bound picks its first type, whatever size that is.
    for (double x = 2; const char* const family : {"Casement window ", "Fixed window "})  // of the same sizes
      put({x += 5, 20, 3}, types.lower_bound(family)->first.c_str(), north);
    put({35, 15, 0}, "Round column 450 mm", nullptr);
    // Two opposite corners describe the hole: it goes from y = 5 to 9 and from z = 2 to 6 in the
    // wall at x = 30.
    create->NewOpening(east, {30, 5, 2}, {30, 9, 6});
    const auto outline = loopOf({{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}});
    const auto floor = create->NewFloor(outline, nullptr, level, false);
    create->NewOpening(floor, loopOf({{2, 2, 0}, {6, 2, 0}, {6, 6, 0}, {2, 6, 0}}), false);
    // The roof stands on the second level, over the same outline as the floor. No slope is set on
    // its edges.
    create->NewFootPrintRoof(outline, levels[1], wrap<RoofType>(document->native().only<eng::RoofAttributesBase>()),
                             New<ModelCurveArray>());
    create->NewRoom(level, UV(5, 15))->set_Name("Kitchen");
    create->NewRoom(level, UV(20, 5));
    levels[1]->set_Name("Upstairs");
  });
  const Ref<Document> opened = exportedAndOpened();
  EXPECT_EQ(pictureOf(opened), pictureOf(document));
  // What comes out of an import is a new document: it has no path to be saved to, and filling it
  // does not count as a change by the user.
  EXPECT_EQ(opened->get_PathName(), String(""));
  EXPECT_FALSE(opened->get_IsModified());
  EXPECT_EQ(opened->native().only<eng::GeoSite>()->placeName, document->native().only<eng::GeoSite>()->placeName);
  std::vector<std::string> names;
  opened->native().elements().each(eng::classOf<Level::Engine>(), [&](auto& e) { names.push_back(e.getName()); });
  // The order is checked too: the level that was renamed is still the second one.
  EXPECT_EQ(names, (std::vector<std::string>{"Level 1", "Upstairs"}));
}

// Whoever reads the file sees a door open along the y axis of its placement, with its hinges on the side that its style
// names. All leaves stand towards the room into which they open.
TEST_F(BuildingsFromIFC, HaveDoorsThatOpenTheSameWay) {
  const auto types = begin();
  struct Case {
    // `hand` and `facing` say which flips are applied after placing, `opensLeft` to which side of
    // the wall's direction the door then opens.
    bool hand, facing, opensLeft;  // seen along the wall
    const char* operation;
  };
  // The side depends on `facing` alone, the style on both: flips that are equal give LEFT, and
  // unequal ones RIGHT. Turning a door to the other side swaps its hinges for whoever looks at it,
  // and a flip of the hand swaps them back.
  constexpr Case cases[]{{false, false, false, ".SINGLE_SWING_LEFT."},
                         {true, false, false, ".SINGLE_SWING_RIGHT."},
                         {false, true, true, ".SINGLE_SWING_RIGHT."},
                         {true, true, true, ".SINGLE_SWING_LEFT."}};
  // The direction is (0.8, 0.6, 0), and `left` (-0.6, 0.8, 0). In a wall that runs along neither
  // axis, an exchange of x and y or a lost sign shows in the results.
  const eng::geo::Vec along = unit(eng::geo::Vec{4, 3, 0}), left{-along.y, along.x, 0};
  std::vector<Ref<FamilyInstance>> doors;
  changed([&] {
    const Ref<Wall> wall = newWall({}, eng::geo::toXYZ(along * 100));
    for (const char* const type : {"Single door 900 x 2100 mm", "Double door 1500 x 2100 mm"})
      for (const Case& c : cases) {
        // The number of doors made so far sets the place, so they stand at 10, 20, up to 80 along
        // a wall of 100. Their order along the wall is that of their creation, on which the
        // matching below rests.
        const XYZ at = eng::geo::toXYZ(along * (10.0 * double(doors.size() + 1)));
        doors.push_back(document->get_Create()->NewFamilyInstance(at, types.at(type), wall, level,
                                                                  Structure::StructuralType::NonStructural));
        if (c.hand) doors.back()->flipHand();
        if (c.facing) doors.back()->flipFacing();
      }
  });
  const Ref<Document> opened = exportedAndOpened();
  eng::IFCFileOwner file;
  ASSERT_TRUE(file.load(folder + "house.ifc"));
  eng::IFCSource source(file);
  const eng::IFCHandles written = source.all("IfcDoor");
  std::vector<const eng::FamilyInstance*> read;
  opened->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
    read.push_back(static_cast<const eng::FamilyInstance*>(&e));
  });
  ASSERT_EQ(written.size(), int(doors.size()));
  ASSERT_EQ(read.size(), doors.size());
  // The imported doors are brought into the order of `doors` by their place along the wall. The
  // handles in `written` are not sorted: they are expected in the order in which the doors were
  // made.
  std::ranges::sort(read, {}, [](auto* door) { return door->along; });
  for (std::size_t i = 0; i < doors.size(); ++i) {
    SCOPED_TRACE(i);
    // Doors 0 to 3 are single and 4 to 7 double, and both groups go through the four cases in the
    // same order.
    const Case& c = cases[i % 4];
    const bool isDouble = i >= 4;
    const eng::IFCAnyHandle door = written[int(i)];
    const eng::geo::Trf place = source.getPlace(door);
    EXPECT_TRUE(near(place.y, c.opensLeft ? left : -left, 1e-6));
    EXPECT_EQ(file.read(source.getType(door), "OperationType"), isDouble ? ".DOUBLE_DOOR_SINGLE_SWING." : c.operation);
    // Signed distances of the body's points from the origin of the placement, measured along its y
    // axis, thus through the wall.
    std::vector<double> depths;  // of its leaves and its frame, which is as deep on both sides
    for (const eng::geo::Vec p : source.getBody(door).points) depths.push_back(dot(p - place.origin, place.y));
    ASSERT_FALSE(depths.empty());
    const auto [back, front] = std::ranges::minmax(depths);
    // The plane 45 mm behind the front of the frame has to hold points of the body. If the leaves
    // stood at the other side of the frame, no point would have this depth, and the count below
    // would be 0.
    const double leaf = front - 45 / 304.8;  // it lies in the frame, where it opens
    const auto leaves = std::ranges::count_if(depths, [&](double y) { return std::abs(y - leaf) < 1e-6; });
    EXPECT_NEAR(front, -back, 1e-6);
    EXPECT_GT(leaves, 0);
    const auto again = wrap<FamilyInstance>(read[i]);
    // The side is checked for double doors, too. It is compared as a direction in the building,
    // not as a flag.
    EXPECT_TRUE(again->get_FacingOrientation().IsAlmostEqualTo(doors[i]->get_FacingOrientation()));
    if (isDouble) continue;  // it is its own mirror image
    EXPECT_EQ(read[i]->flippedX, c.hand);
    EXPECT_EQ(read[i]->flippedY, c.facing);
  }
}

// A hole that nothing can cut leaves the floor and its other holes.
TEST_F(BuildingsFromIFC, HaveCeilingsAndHoles) {
  begin();
  changed([&] {
    eng::ADocument& d = document->native();
    const auto type = d.add<eng::CeilingAttributes>();
    type->name = "Plasterboard";
    // Two layers, 0.15 thick together. The outline below has an area of 225, so the ceiling's
    // volume is 33.75.
    type->layers = {eng::Layer{0.05, {}}, eng::Layer{0.1, {}}};
    const auto ceiling = d.add<eng::Ceiling>();
    ceiling->typeId = type->id();
    ceiling->levelId = level->get_Id();
    ceiling->heightAboveLevel = 8.5;
    using eng::geo::Curve, eng::geo::Vec;
    const Vec corners[]{{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {5, 15, 0}};
    std::vector<Curve> outline;
    // The remainder leads the last side back to the first corner, which closes the outline.
    for (std::size_t i = 0; i < 4; ++i) outline.push_back(Curve::line(corners[i], corners[(i + 1) % 4]));
    ceiling->drawOutline(outline);
  });
  EXPECT_EQ(pictureOf(exportedAndOpened()), pictureOf(document));

  // The slab is 10 x 8. Opening #17 uses the slab's own shape #10, so cutting it would leave
  // nothing, while #16 is a plain hole of 2 x 1. The relation for #17 comes first, so the reader
  // has to go on after the failure to reach the good one. There is no unit in the file, and the
  // numbers count as metres.
  const Ref<Document> floor = application->OpenIFCDocument(write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,10.,8.); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,#2,#4,0.2);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#11=IFCSLAB('0000000000000000000001',$,$,$,$,#3,#10,$,.FLOOR.);
#12=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,2.,1.); #13=IFCEXTRUDEDAREASOLID(#12,#2,#4,0.2);
#14=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#13)); #15=IFCPRODUCTDEFINITIONSHAPE($,$,(#14));
#16=IFCOPENINGELEMENT('0000000000000000000002',$,$,$,$,#3,#15,$);
#17=IFCOPENINGELEMENT('0000000000000000000003',$,$,$,$,#3,#10,$);
#18=IFCRELVOIDSELEMENT('0000000000000000000004',$,$,$,#11,#17);
#19=IFCRELVOIDSELEMENT('0000000000000000000005',$,$,$,#11,#16);
)"));
  const auto* slab = floor->native().only<eng::Floor>();
  ASSERT_TRUE(slab);
  // The factor 0.3048 is squared since this is an area: 80 m² less the hole of 2 m² makes 78.
  EXPECT_NEAR(slab->getArea() * 0.3048 * 0.3048, 10 * 8 - 2 * 1, 1e-6);
  EXPECT_EQ(slab->getOpenings().size(), 1u);
  // The message about what was left out is the last but one line of the journal; one more follows
  // when the import ends.
  const std::string last(host.journal[host.journal.size() - 2]);
  EXPECT_NE(last.find(": 1 IfcOpeningElement left out."), std::string::npos) << last;
}

// One stands on a floor: where a file only says in which building it lies, its upper side tells the storey.
TEST_F(BuildingsFromIFC, HaveFloorsUnderTheirStoreys) {
  // The slab belongs to the building #7 and to neither storey. Its placement is 3 m up, and its
  // solid begins 0.2 below that, so it fills 2.8 to 3.0. By its underside it would fall to
  // "Ground"; its upper side lies level with "Upper".
  const Ref<Document> building = application->OpenIFCDocument(write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCCARTESIANPOINT((0.,0.,3.)); #5=IFCAXIS2PLACEMENT3D(#4,$,$); #6=IFCLOCALPLACEMENT(#3,#5);
#7=IFCBUILDING('0000000000000000000001',$,$,$,$,#3,$,$,.ELEMENT.,$,$,$);
#8=IFCBUILDINGSTOREY('0000000000000000000002',$,'Ground',$,$,#3,$,$,.ELEMENT.,0.);
#9=IFCBUILDINGSTOREY('0000000000000000000003',$,'Upper',$,$,#6,$,$,.ELEMENT.,3.);
#10=IFCRELAGGREGATES('0000000000000000000004',$,$,$,#7,(#8,#9));
#11=IFCCARTESIANPOINT((0.,0.)); #12=IFCAXIS2PLACEMENT2D(#11,$); #13=IFCRECTANGLEPROFILEDEF(.AREA.,$,#12,10.,8.);
#14=IFCCARTESIANPOINT((0.,0.,-0.2)); #15=IFCAXIS2PLACEMENT3D(#14,$,$); #16=IFCDIRECTION((0.,0.,1.));
#17=IFCEXTRUDEDAREASOLID(#13,#15,#16,0.2); #18=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#17));
#19=IFCPRODUCTDEFINITIONSHAPE($,$,(#18));
#20=IFCSLAB('0000000000000000000005',$,$,$,$,#6,#19,$,.FLOOR.);
#21=IFCRELCONTAINEDINSPATIALSTRUCTURE('0000000000000000000006',$,$,$,(#20),#7);
)"));
  const auto* slab = building->native().only<eng::Floor>();
  ASSERT_TRUE(slab);
  EXPECT_EQ(building->native().find(slab->levelId)->getName(), "Upper");
}

// With a gable at each end, with four hips, and leaning to one side: the last with eaves above their level. Each has a
// hole in one of its planes. Where that lies along the ridge between two gables, the roof is a row of prisms, too.
// Others go over an edge, and take a whole eave away, or over the ridge.
TEST_F(BuildingsFromIFC, HaveSlopedRoofs) {
  begin();
  struct Case {
    std::vector<bool> slopes;
    double slope, height, turn = 0;  // of the hole
    bool isAcross = false;           // that is cut at right angles to the slope
    double up = 4, width = 3;        // from where, and how far it goes along the eave
  };
  // The angle of the first eave, which runs from (0, 0) to (30, 4): about 0.133, or 7.6 degrees. A
  // hole turned by it lies along the eaves and the ridge.
  const double ridge = std::atan2(4, 30);
  // The flags follow the sides of the outline below, whose first and third sides are the long
  // ones, about 30.3 against 15.1. Slopes on these two alone thus leave gables at the short ends,
  // and four slopes make hips. A single slope on the last side makes the roof that leans to one
  // side.
  const Case cases[]{{{true, false, true, false}, 0.6, 0},
                     {{true, false, true, false}, 0.6, 0, ridge},
                     {{true, true, true, true}, 0.4, 0},
                     {{true, true, true, true}, 0.4, 0, 0, true},
                     {{true, true, true, false}, 0.9, 0},
                     {{false, false, false, true}, 0.2, 3.5},
                     {{true, false, true, false}, 0.6, 0, ridge, true, 0},
                     {{true, false, true, false}, 0.6, 0, ridge, false, -1, 60},
                     {{true, false, true, false}, 0.6, 0, ridge, true, 10}};
  changed([&] {
    double x = 0;
    for (const Case& c : cases) {
      // Goes in empty and comes back with one line per side of the outline, in its order. That is
      // why item i can be paired with slopes[i] below.
      const auto eaves = New<ModelCurveArray>();
      const auto roof = document->get_Create()->NewFootPrintRoof(
          loopOf({{x, 0, 0}, {x + 30, 4, 0}, {x + 28, 19, 0}, {x - 2, 15, 0}}), level,
          wrap<RoofType>(document->native().only<eng::RoofAttributesBase>()), eaves);
      for (int i = 0; i < 4; ++i) {
        const auto line = eaves->get_Item(i);
        roof->set_DefinesSlope(line, c.slopes[std::size_t(i)]);
        // An angle is set only where the line defines a slope; sides that are gables keep theirs
        // untouched.
        if (c.slopes[std::size_t(i)]) roof->set_SlopeAngle(line, c.slope);
      }
      document->native().edit(*eng::cast<eng::ProfileRoof>(&roof->native()))->heightAboveLevel = c.height;
      // (u, v) points along the hole and (-v, u) across it, so the hole is a rectangle of `width`
      // by 2 for whatever turn. With the defaults, no turn and x = 0 its corners are (10, 4), (13,
      // 4), (13, 6) and (10, 6).
      const double u = std::cos(c.turn), v = std::sin(c.turn);
      // The hole of width 60 has to pass both ends of the roof. It starts at x - 10 and ends near
      // x + 49, while the roof lies between x - 2 and x + 30.
      const double left = c.width > 30 ? x - 10 : x + 10, along = c.width;
      const auto hole = loopOf({{left, c.up, 0},
                                {left + along * u, c.up + along * v, 0},
                                {left + along * u - 2 * v, c.up + along * v + 2 * u, 0},
                                {left - 2 * v, c.up + 2 * u, 0}});
      document->get_Create()->NewOpening(roof, hole, c.isAcross);
      // A roof takes 32 from end to end, so steps of 50 keep neighbours apart.
      x += 50;
    }
  });
  const Ref<Document> opened = exportedAndOpened();
  EXPECT_EQ(pictureOf(opened), pictureOf(document));
  // Asks for the class as well: a roof that came back as another kind of element would be missing
  // in this count.
  EXPECT_EQ(opened->native().elements().idsOf(eng::classOf<eng::ProfileRoof>()).size(), std::size(cases));
}

// Many programs write each plane of a roof as a slab of its own, cut off square to its slope.
TEST_F(BuildingsFromIFC, MayHaveRoofsOfLeaningSlabs) {
  // The normal (0, -0.6, 0.8) and the x axis (1, 0, 0) give a y axis of (0, 0.8, 0.6). The outline
  // of 8 x 5 m therefore rises by 5 · 0.6 = 3 m over 4 m in plan, and the 0.2 of thickness are
  // measured square to the slope.
  const Ref<Document> opened = application->OpenIFCDocument(write(R"(
#1=IFCCARTESIANPOINT((0.,0.,3.)); #2=IFCDIRECTION((0.,-0.6,0.8)); #3=IFCDIRECTION((1.,0.,0.));
#4=IFCAXIS2PLACEMENT3D(#1,#2,#3); #5=IFCLOCALPLACEMENT($,#4); #6=IFCDIRECTION((0.,0.,1.));
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCCARTESIANPOINT((8.,0.)); #9=IFCCARTESIANPOINT((8.,5.));
#10=IFCCARTESIANPOINT((0.,5.)); #11=IFCPOLYLINE((#7,#8,#9,#10,#7));
#12=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#11); #13=IFCEXTRUDEDAREASOLID(#12,$,#6,0.2);
#14=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#13)); #15=IFCPRODUCTDEFINITIONSHAPE($,$,(#14));
#16=IFCSLAB('0000000000000000000001',$,$,$,$,#5,#15,$,.ROOF.);
#17=IFCROOF('0000000000000000000002',$,$,$,$,$,$,$,.SHED_ROOF.);
#18=IFCRELAGGREGATES('0000000000000000000003',$,$,$,#17,(#16));
)"));
  const auto* roof = opened->native().only<eng::ProfileRoof>();
  ASSERT_TRUE(roof);
  EXPECT_NEAR(roof->getVolume() * std::pow(0.3048, 3), 8 * 5 * 0.2, 1e-6);
  const eng::geo::Extent box = roof->getExtent();
  EXPECT_NEAR(box.min.z * 0.3048, 3, 1e-6);
  // The roof that is made of it is cut upright, not square. Its thickness straight up is 0.2 / 0.8
  // = 0.25, so the highest point is at 3 + 3 + 0.25 = 6.25, though the slab in the file ends at
  // 6.16. The volume is still that of the slab: 8 x 4 in plan times 0.25 is 8 m³.
  EXPECT_NEAR(box.max.z * 0.3048, 3 + 5 * 0.6 + 0.2 / 0.8, 1e-6);
  // The IfcRoof has no shape of its own, only a part that has one. That is no loss and must not be
  // told as one.
  for (const auto& line : host.journal) EXPECT_EQ(line.find("left out"), std::string::npos) << line;
}

// Families that the document has are used as they are; others are drawn anew. Mirrored pieces stay so.
TEST_F(BuildingsFromIFC, HaveTheirFurniture) {
  const auto types = begin();
  // Places a piece without a host, turns it, and returns the engine's editable object, through
  // which the bed is mirrored as well.
  const auto place = [&](const char* type, const XYZ& at, double angle) {
    const auto piece = document->get_Create()->NewFamilyInstance(at, types.at(type), level,
                                                                 Structure::StructuralType::NonStructural);
    const auto own = document->native().edit(*eng::cast<eng::FamilyInstance>(&piece->native()));
    own->angle = angle;
    return own;
  };
  changed([&] {
    place("Desk 1600 x 800 mm", {5, 5, 0}, 0.3);
    place("Bed 1600 x 2000 mm", {15, 5, 0}, 0.3)->flippedY = true;
    double beside = 30;
    // The places start at 36, as the step is added before it is used, and go on to 60.
    for (const char* const family : {"Bath ", "Toilet ", "Wash basin ", "Kitchen unit ", "Sink unit "})
      place(types.lower_bound(family)->first.c_str(), {beside += 6, 5, 0}, 1);
    for (const double x : {5.0, 8.0, 11.0}) place("Chair 450 x 500 mm", {x, 12, 0}, x);
    // The rename comes after the chairs are placed. With this name the family is none that a new
    // document brings along, so the import has to build it from the shapes in the file.
    document->native().edit(*eng::cast<eng::Family>(&types.at("Chair 450 x 500 mm")->get_Family()->native()))->name =
        "Our own chair";
  });
  const Ref<Document> opened = exportedAndOpened();
  EXPECT_EQ(pictureOf(opened), pictureOf(document));
  std::map<std::string, int> families;
  opened->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
    const auto* type = static_cast<const eng::FamilyInstance&>(e).getMasterFamilySymbol();
    ++families[type->getFamilyName()];
    // Shapes that are drawn anew carry the ids of materials. An id that was not carried over into
    // the new document would show nowhere in the picture, so it is looked up here.
    for (const eng::geo::Node& node : type->getRep()->nodes)
      EXPECT_TRUE(opened->native().find<eng::MaterialElem>(node.material));
  });
  EXPECT_EQ(families, (std::map<std::string, int>{{"Bath", 1},
                                                  {"Bed", 1},
                                                  {"Desk", 1},
                                                  {"Kitchen unit", 1},
                                                  {"Our own chair", 3},
                                                  {"Sink unit", 1},
                                                  {"Toilet", 1},
                                                  {"Wash basin", 1}}));
}

// A beam, a plate and a table of one leaning shape, without names: each goes out as what it was.
TEST_F(BuildingsFromIFC, KeepWhatTheyAre) {
  std::string pieces;
  // Eleven kinds of element, which is also how many pieces the first picture has to show.
  const char* const entities[] = {"IFCBEAM",    "IFCPLATE", "IFCMEMBER",      "IFCFURNISHINGELEMENT",
                                  "IFCRAILING", "IFCSTAIR", "IFCFOOTING",     "IFCBUILDINGELEMENTPROXY",
                                  "IFCCOLUMN",  "IFCSLAB",  "IFCFLOWTERMINAL"};
  // What follows the eight attributes that these records have in common. Kinds that are not in
  // this map end there, and a missing or surplus attribute would make the record a wrong one of
  // its kind.
  const std::map<std::string, const char*> more{{"IFCRAILING", ",$"},
                                                {"IFCSTAIR", ",.NOTDEFINED."},
                                                {"IFCFOOTING", ",.NOTDEFINED."},
                                                {"IFCBUILDINGELEMENTPROXY", ",$"},
                                                {"IFCSLAB", ",$"}};
  int number = 100;
  for (const std::string entity : entities) {
    // The three digits of `number` are the tail of four record numbers: piece 100 has #1100,
    // #2100, #3100 and #100. Its x is number - 90, so the pieces stand at 10 to 20, one metre
    // apart.
    const std::string n = std::to_string(number), x = std::to_string(number - 90);
    pieces += "#1" + n + "=IFCCARTESIANPOINT((" + x + ".,5.,2.));\n#2" + n + "=IFCAXIS2PLACEMENT3D(#1" + n +
              ",$,$);\n#3" + n + "=IFCLOCALPLACEMENT($,#2" + n + ");\n#" + n + "=" + entity + "('0000000000000000000" +
              n + "',$,$,$,$,#3" + n + ",#14,$" + (more.contains(entity) ? more.at(entity) : "") + ");\n";
    ++number;
  }
  // The axis (1, 0, 1) lays the solid over by 45 degrees, and it is not of unit length, so the
  // reader has to scale it. The pieces share #14, and differ in nothing but kind and place.
  const std::string path = write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #3=IFCDIRECTION((1.,0.,1.)); #8=IFCDIRECTION((0.,1.,0.));
#2=IFCAXIS2PLACEMENT3D(#1,#3,#8); #4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.2,0.4);
#6=IFCAXIS2PLACEMENT2D(#7,$); #7=IFCCARTESIANPOINT((0.,0.)); #12=IFCEXTRUDEDAREASOLID(#5,#2,#4,0.7);
#13=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#12)); #14=IFCPRODUCTDEFINITIONSHAPE($,$,(#13));
)" + pieces);
  const auto countIn = [&](const std::string& file, std::string entity) {
    std::ifstream in(file);
    const std::string text{std::istreambuf_iterator<char>(in), {}};
    int count = 0;
    // The sign before and the bracket behind make it the whole name: "=IFCCOLUMN(" does not count
    // an IFCCOLUMNTYPE. The increment steps past the last hit, without which the search would find
    // it for ever.
    for (std::size_t i = 0; (i = text.find("=" + entity + "(", i)) != std::string::npos; ++i) ++count;
    return count;
  };
  document = application->OpenIFCDocument(path);
  // The measure is what the first import shows, not a model that was built by hand.
  const std::vector<std::string> first = pictureOf(document);
  EXPECT_EQ(first.size(), std::size(entities));
  for (int round = 0; round < 2; ++round) {
    // The result becomes the next thing to be exported, so the second round sends out what the
    // first has read. A kind that is lost on the way in would be missing from the file then.
    document = exportedAndOpened();
    for (const char* const entity : entities) EXPECT_EQ(countIn(folder + "house.ifc", entity), 1) << entity;
    EXPECT_EQ(pictureOf(document), first);
  }
}

// Drawn where they stand, all from one origin, and with a name that a family of the library has.
TEST_F(BuildingsFromIFC, MayHaveFurnitureWithoutTypes) {
  // The placement is #3 at the origin for the three pieces, and the solids themselves stand at
  // (20, 5, 0.5) and (30, 5, 0.5). The third piece subtracts a kind of solid that the reader does
  // not know from a box that it does, and is left out as a whole.
  const Ref<Document> opened = application->OpenIFCDocument(write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,1.,0.5); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.));
#10=IFCCARTESIANPOINT((20.,5.,0.5)); #11=IFCAXIS2PLACEMENT3D(#10,$,$); #12=IFCEXTRUDEDAREASOLID(#5,#11,#4,0.7);
#13=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#12)); #14=IFCPRODUCTDEFINITIONSHAPE($,$,(#13));
#15=IFCFURNISHINGELEMENT('0000000000000000000001',$,'Desk',$,$,#3,#14,$);
#20=IFCCARTESIANPOINT((30.,5.,0.5)); #21=IFCAXIS2PLACEMENT3D(#20,$,$); #22=IFCEXTRUDEDAREASOLID(#5,#21,#4,0.7);
#23=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#22)); #24=IFCPRODUCTDEFINITIONSHAPE($,$,(#23));
#25=IFCFURNISHINGELEMENT('0000000000000000000002',$,'Desk',$,$,#3,#24,$);
#29=IFCSURFACECURVESWEPTAREASOLID(#5,#11,$,$,$,$); #30=IFCBOOLEANRESULT(.DIFFERENCE.,#12,#29); #33=IFCSHAPEREPRESENTATION($,'Body','CSG',(#30));
#34=IFCPRODUCTDEFINITIONSHAPE($,$,(#33)); #35=IFCFURNISHINGELEMENT('0000000000000000000003',$,'Desk',$,$,#3,#34,$);
)"));
  std::vector<const eng::FamilyInstance*> pieces;
  opened->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
    pieces.push_back(static_cast<const eng::FamilyInstance*>(&e));
  });
  ASSERT_EQ(pieces.size(), 2u);
  // Their points in the file differ by 10 m in x. They can share a type only if the shape is first
  // taken back to an origin of its own.
  EXPECT_EQ(pieces[0]->typeId, pieces[1]->typeId);
  EXPECT_EQ(pieces[0]->getMasterFamilySymbol()->getFamilyName(), "Desk") << "nobody has used that of the library";
  // That origin is the middle of the underside: the profile is centred on its placement and the
  // solid rises from there. The instance takes over the distance that the shape has lost.
  EXPECT_TRUE(near(pieces[0]->getTrf().origin * 0.3048, {20, 5, 0.5}, 1e-6));
  // 0.35 m³, the whole box, so the shape is complete and not cut by anything.
  EXPECT_NEAR(pieces[1]->getVolume() * std::pow(0.3048, 3), 1 * 0.5 * 0.7, 1e-6);
  const std::string last(host.journal[host.journal.size() - 2]);
  EXPECT_NE(last.find("1 IfcFurnishingElement left out. Its shape is of a kind that cannot be read."),
            std::string::npos)
      << last;
}

// Programs without types number what they place, and let all of it show one shape.
TEST_F(BuildingsFromIFC, MayHaveManyThingsOfOneShape) {
  // The profile has its middle at (1, 0.5) and measures 2 x 1, so the shape fills 0 to 2, 0 to 1
  // and 0 to 0.25 from the placement. #15 is the same shape, written a second time as records of
  // its own.
  std::string records = R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #4=IFCDIRECTION((0.,0.,1.));
#5=IFCDIRECTION((0.,1.,0.)); #6=IFCDIRECTION((1.,0.,0.)); #7=IFCAXIS2PLACEMENT2D(#8,$); #8=IFCCARTESIANPOINT((1.,0.5));
#9=IFCRECTANGLEPROFILEDEF(.AREA.,$,#7,2.,1.); #10=IFCEXTRUDEDAREASOLID(#9,#2,#4,0.25);
#11=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#10)); #12=IFCPRODUCTDEFINITIONSHAPE($,$,(#11));
#13=IFCEXTRUDEDAREASOLID(#9,#2,#4,0.25); #14=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#13));
#15=IFCPRODUCTDEFINITIONSHAPE($,$,(#14));
)";
  // `axes` goes into the placement as its axis and its x direction, and `low` and `high` are the
  // box that results. Chair 3 has its x along y, so at 20 it fills 19 to 20 and 0 to 2. Chair 5
  // has its axis along x and its x along y: its thickness of 0.25 lies in x and its width of 1
  // stands upright.
  const struct {
    const char *name, *shape, *axes;  // the last one is turned by a quarter
    eng::geo::Vec low, high;
    const char* type = "$";
  } things[]{{"Chair 1", "#12", "$,$", {0, 0, 0}, {2, 1, 0.25}},
             {"Chair 2", "#12", "$,$", {10, 0, 0}, {12, 1, 0.25}},
             {"Chair 3", "#12", "#4,#5", {19, 0, 0}, {20, 2, 0.25}},
             {"Chair 4", "#15", "$,$", {30, 0, 0}, {32, 1, 0.25}},
             {"Chair 5", "#12", "#6,#5", {40, 0, 0}, {40.25, 2, 1}},
             {"Bench", "#12", "$,$", {50, 0, 0}, {52, 1, 0.25}},
             {"Mine", "#12", "$,$", {60, 0, 0}, {62, 1, 0.25}, "'Stool:Oak'"},
             {"Yours", "#15", "$,$", {70, 0, 0}, {72, 1, 0.25}, "'Stool:Pine'"}};
  int last = 100;
  for (const auto& thing : things)
    for (const char* const entity : {"IFCFURNISHINGELEMENT", "IFCSLAB"}) {
      // A product takes four numbers in a row: its point, its axes, its placement and itself.
      // `last` moves on by four after each.
      const auto own = [&](int i) { return "#" + std::to_string(last + i); };
      const std::string x = std::to_string((&thing - things) * 10) + ".", id = std::to_string(last);
      // The fourth letter tells the two kinds apart: S in IFCSLAB, F in IFCFURNISHINGELEMENT.
      const bool isSlab = entity[3] == 'S';
      records += own(0) + "=IFCCARTESIANPOINT((" + x + ",0.,0.)); " + own(1) + "=IFCAXIS2PLACEMENT3D(" + own(0) + "," +
                 thing.axes + "); " + own(2) + "=IFCLOCALPLACEMENT($," + own(1) + "); " + own(3) + "=" + entity +
                 "('0000000000000000000" + id + "',$,'" + (isSlab ? "Plate" : thing.name) + "',$," + thing.type + "," +
                 own(2) + "," + thing.shape + (isSlab ? ",$,.FLOOR.);\n" : ",$);\n");
      last += 4;
    }
  const Ref<Document> opened = application->OpenIFCDocument(write(records));
  std::map<std::string, std::string> families;
  std::size_t floors = 0;
  // Relies on the document listing the elements in the order of the file. An ASSERT in here leaves
  // this lambda and not the test.
  const auto expectBox = [&](const eng::Element& e, std::size_t i) {
    ASSERT_LT(i, std::size(things));
    EXPECT_TRUE(near(e.getExtent().min * 0.3048, things[i].low, 1e-6)) << things[i].name;
    EXPECT_TRUE(near(e.getExtent().max * 0.3048, things[i].high, 1e-6)) << things[i].name;
  };
  opened->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
    const auto& piece = static_cast<const eng::FamilyInstance&>(e);
    // The slab of Chair 5 stands upright and comes in as a piece of another category. Without this
    // line it would be taken for a piece of furniture and shift the count.
    if (piece.getCategoryId() != eng::ElementId(BuiltInCategory::OST_Furniture)) return;
    // The size of the map serves as the index of the piece. This works as long as the names are
    // different, because two pieces with one name would add a single entry.
    expectBox(piece, families.size());
    const eng::FamilySymbol& type = *piece.getMasterFamilySymbol();
    // A piece with a number keeps its full name as its mark, such as "Chair 3", while family and
    // type are called "Chair". One without a mark goes by the name of its type.
    families[piece.mark.empty() ? type.getName() : piece.mark] = type.getFamilyName() + ":" + type.getName();
  });
  opened->native().elements().each(eng::classOf<eng::Floor>(), [&](const eng::Element& e) {
    // Index 4 is skipped, so the next floor is compared with the sixth thing. Seven floors and
    // this gap bring the count to the eight things that are expected at the end.
    if (floors == 4) ++floors;  // that one stands upright, and is no floor
    expectBox(e, floors++);
  });
  EXPECT_EQ(floors, std::size(things));
  std::map<std::string, std::string> expected{{"Bench", "Bench:Bench"}, {"Mine", "Stool:Oak"}, {"Yours", "Stool:Pine"}};
  for (int i = 1; i <= 5; ++i) expected["Chair " + std::to_string(i)] = "Chair:Chair";
  EXPECT_EQ(families, expected);
}

// Far from the origin, in millimetres, turned; with white space, comments, gaps and what nobody can use.
TEST_F(BuildingsFromIFC, MayComeFromAnybody) {
  // The first number does not fit into 32 bits, and the apostrophe inside the comment opens no
  // text. The site lies at 500 000 and 200 000 m and has its x direction along y. Wall #51 has a
  // shape that is a union with itself, and #55 stands on #999, which does not exist, and names a
  // wall as its shape. #50 is the one that can be read.
  const std::string path = write(R"(
#9000000000=IFCPROJECT('0000000000000000000001',$,'7',$,$,$,$,(),#2);
#2=IFCUNITASSIGNMENT((#3)); /* 'half a text */ #3=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);
#10=IFCCARTESIANPOINT((500000000.,200000000.,0.)); #11=IFCAXIS2PLACEMENT3D(#10,$,#12);
#12=IFCDIRECTION((0.,1.,0.)); #13=IFCLOCALPLACEMENT($,#11);
#14=IFCSITE('0000000000000000000002',$,$,$,$,#13,$,$,.ELEMENT.,(52,31,12),(13,24,18),$,$,$);
#20 = IFCBUILDINGSTOREY ( '0000000000000000000003' , $ ,'Caf\X\E9 \X2\03A9\X0\',$,$,#13,$,$,.ELEMENT.,0.) ;
#30=IFCPOLYLINE((#31,#32)); #31=IFCCARTESIANPOINT((0.,0.)); #32=IFCCARTESIANPOINT((5000.,0.));
#33=IFCSHAPEREPRESENTATION($,'Axis','Curve2D',(#30));
#34=IFCRECTANGLEPROFILEDEF(.AREA.,$,#35,5000.,300.); #35=IFCAXIS2PLACEMENT2D(#36,$);
#36=IFCCARTESIANPOINT((2500.,0.)); #37=IFCDIRECTION((0.,0.,1.)); #40=IFCAXIS2PLACEMENT3D(#41,$,$);
#41=IFCCARTESIANPOINT((0.,0.,0.)); #38=IFCEXTRUDEDAREASOLID(#34,#40,#37,2800.);
#39=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#38)); #42=IFCPRODUCTDEFINITIONSHAPE($,$,(#33,#39));
#50=IFCWALLSTANDARDCASE('0000000000000000000004',$,'it''s a wall',$,$,#13,#42,$);
#51=IFCWALL('0000000000000000000005',$,$,$,$,#13,#52,$); #52=IFCPRODUCTDEFINITIONSHAPE($,$,(#53));
#53=IFCSHAPEREPRESENTATION($,'Body','MappedRepresentation',(#54)); #54=IFCBOOLEANRESULT(.UNION.,#54,#54);
#55=IFCWALL('0000000000000000000006',$,$,$,$,#999,#50,$); #56=IFCNONSENSE(1); #57=IFCWALL(; #58=IFCCHAIR(());
#60=IFCRELCONTAINEDINSPATIALSTRUCTURE('0000000000000000000007',$,$,$,(#50,#51),#20);
#70=IFCMATERIAL('Clay'); #71=IFCRELASSOCIATESMATERIAL('0000000000000000000008',$,$,$,(#50),#70);
#72=IFCSTYLEDITEM(#38,(#73),$); #73=IFCPRESENTATIONSTYLEASSIGNMENT((#74)); #76=IFCCOLOURRGB($,1.,0.5,0.);
#74=IFCSURFACESTYLE($,.BOTH.,(#75)); #75=IFCSURFACESTYLESHADING(#76);
)");
  const Ref<Document> opened = application->OpenIFCDocument(path);
  const auto* wall = opened->native().only<eng::VWall>();
  ASSERT_TRUE(wall);
  EXPECT_EQ(opened->native().elements().idsOf(eng::classOf<eng::VWall>()).size(), 1u);
  EXPECT_NEAR(wall->getWidth() * 304.8, 300, 1e-6);
  EXPECT_NEAR(wall->height * 304.8, 2800, 1e-6);
  EXPECT_TRUE(near(wall->axis->from(), {}, 1e-6));
  // The axis runs along x in the file. The turn of the site lays it along y, and the distance of
  // the site is taken out of it, so the wall starts at the origin.
  EXPECT_TRUE(near(wall->axis->to() * 304.8, {0, 5000, 0}, 1e-3));
  EXPECT_EQ(opened->native().find(wall->levelId)->getName(), "Café Ω");
  const auto* clay = eng::MaterialElem::find(opened->native(), "Clay");
  ASSERT_TRUE(clay);
  // Red is in the lowest byte: 1.0 gives FF there, 0.5 gives 80 in the middle, and blue is 00.
  EXPECT_EQ(clay->color, 0x0080FFu);
  // What was taken from the coordinates is kept as the position of the project: 500 km to the
  // east.
  const Ref<ProjectPosition> position = opened->get_ActiveProjectLocation()->get_ProjectPosition({});
  EXPECT_NEAR(position->get_EastWest() * 0.3048, 500'000, 1e-3);
  // Degrees, minutes and seconds: (52, 31, 12) is 52.52 north and (13, 24, 18) is 13.405 east. The
  // site's name comes from these two.
  EXPECT_EQ(opened->native().only<eng::GeoSite>()->placeName, "Berlin, Germany");
  const std::string left = path + ": 2 IfcWall left out.";
  // Other records are told of as well, so the line is looked for in the whole journal and not at a
  // fixed place.
  EXPECT_TRUE(
      std::any_of(host.journal.begin(), host.journal.end(), [&](auto& line) { return line.starts_with(left); }));
}

// Ends of curves that no program writes: a wall along each of them is left out, or stands somewhere.
TEST_F(BuildingsFromIFC, MayEndTheirCurvesAnywhere) {
  std::string walls;
  int number = 100;
  // Three bases with six starts each: a circle, a line, and no curve at all, against parameters
  // that are huge, missing, empty or beyond what a double can hold. The curve is to end at 0 in
  // each case.
  for (const char* const basis : {"#21", "#24", "$"})
    for (const char* const trim : {"(IFCPARAMETERVALUE(1.E300))", "(IFCPARAMETERVALUE(-1.E300))", "()", "$",
                                   "(IFCPARAMETERVALUE())", "(IFCPARAMETERVALUE(1.E999))"}) {
      const auto next = [&] { return "#" + std::to_string(number++); };
      // Declarators are evaluated from left to right, which gives curve, axis and shape numbers in
      // a row. The wall takes the fourth.
      const std::string curve = next(), axis = next(), shape = next();
      walls += curve + "=IFCTRIMMEDCURVE(" + basis + "," + trim + ",(IFCPARAMETERVALUE(0.)),.T.,.PARAMETER.);\n" +
               axis + "=IFCSHAPEREPRESENTATION($,'Axis','Curve2D',(" + curve + "));\n" + shape +
               "=IFCPRODUCTDEFINITIONSHAPE($,$,(" + axis + "));\n" + next() + "=IFCWALLSTANDARDCASE('" +
               std::string(19, '0') + std::to_string(number) + "',$,$,$,$,$," + shape + ",$);\n";
    }
  const Ref<Document> opened = application->OpenIFCDocument(write(R"(
#1=IFCPROJECT('0000000000000000000001',$,'7',$,$,$,$,(),$); #10=IFCCARTESIANPOINT((0.,0.));
#11=IFCAXIS2PLACEMENT2D(#10,$); #21=IFCCIRCLE(#11,5.); #22=IFCDIRECTION((1.,0.)); #23=IFCVECTOR(#22,$);
#24=IFCLINE(#10,#23);
)" + walls));
  // Nothing is said about how many walls there are. It is enough that the import comes to an end
  // and yields a document.
  EXPECT_TRUE(opened);
}

// A room's worth of small things to damage: three walls, each with records of its own, in one storey.
static std::string threeWalls() {
  std::string records = R"(#1=IFCCARTESIANPOINT((0.,0.,0.));
#2=IFCAXIS2PLACEMENT3D(#1,$,$);
#3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.));
#5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,5.,0.3);
#6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.));
#8=IFCEXTRUDEDAREASOLID(#5,#2,#4,2.8);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8));
#10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#11=IFCBUILDINGSTOREY('0000000000000000000001',$,'Ground',$,$,#3,$,$,.ELEMENT.,0.);
#12=IFCRELCONTAINEDINSPATIALSTRUCTURE('0000000000000000000002',$,$,$,(#103,#203,#303),#11);
)";
  // Wall n has the records n00 to n03, and stands at y = 10 n. Damage to one of them can cost that
  // wall alone, while the placement #3 and the shape #10 belong to the three of them.
  for (const std::string n : {"1", "2", "3"})
    records += "#" + n + "00=IFCCARTESIANPOINT((0.," + n + "0.,0.));\n#" + n + "01=IFCAXIS2PLACEMENT3D(#" + n +
               "00,$,$);\n#" + n + "02=IFCLOCALPLACEMENT(#3,#" + n + "01);\n#" + n +
               "03=IFCWALL('000000000000000000001" + n + "',$,'wall',$,$,#" + n + "02,#10,$);\n";
  return records;
}

// Damages the file in one place at a time, and checks how many walls are left and what the journal
// says. Damage that can be mended without loss must not be mentioned.
TEST_F(BuildingsFromIFC, KeepWhatDamageHasLeft) {
  struct Case {
    // `damaged` takes the place of the first `sound` in the file. If it is null, the file ends
    // there.
    const char *sound, *damaged;
    std::size_t walls;
    const char* told;  // none: nothing is lost
  };
  // Some are traced easily. A lost apostrophe lets the text swallow the rest of the record, so
  // wall 2 is gone. Where #303 becomes a second #203, the walls stay three, but the number is
  // told. Where #201 turns into another #11, the placement #202 leads nowhere, and its wall goes
  // with it. A storey that is lost takes no walls with it.
  const Case cases[]{
      {"#203=", "203=", 3, nullptr},
      {"ISO-10303-21;", "\xEF\xBB\xBFISO-10303-21;", 3, nullptr},
      {"FILE_SCHEMA(('IFC2X3'));", "FILE_SCHEMA((;", 3, nullptr},
      {"ENDSEC;\nDATA;\n", "", 3, nullptr},
      {"#10,$);\n#300", "#10,$)\n#300", 3, nullptr},
      {"#203=", "?#203=", 3, "Line 25 cannot be read: ?"},
      {"'wall',$,$,#202", "'wall,$,$,#202", 2, "Line 25 cannot be read: #203=IFCWALL("},
      {"#203=IFCWALL(", "#203=IFCWALL", 2, "Line 25 cannot be read: #203=IFCWALL"},
      {"#203=IFCWALL(", "#203=IFCWAL(", 2, "Line 25 cannot be read: #203=IFCWAL("},
      {"(#103,#203,#303)", "(#103,#2?03,#303)", 3, "Line 17 is damaged: #12=IFCREL"},
      {"((0.,20.,0.))", "((0.,2x0.,0.))", 2, "Line 22 cannot be read: #200=IFCCARTESIANPOINT"},
      {"LACEMENT(#3,#201)", "LACEMENT(#3,201)", 3, "Line 24 is damaged: #202=IFCLOCALPLACEMENT(#3,201)"},
      {"'wall',$,$,#202", "'wall',$,$,?", 2,
       "1 IfcWall left out. The file has lost a part of its shape. \"wall\" (0000000000000000000012)."},
      {"#303=IFCWALL", "#203=IFCWALL", 3, "Line 29 has the number of another: #203=IFCWALL("},
      {"#201=IFCAXIS", "#11=IFCAXIS", 2, "#202 IfcLocalPlacement.RelativePlacement leads to #201, which"},
      {"LACEMENT(#3,#201)", "LACEMENT(#3,#10)", 2, "#202 IfcLocalPlacement.RelativePlacement leads to #10, which"},
      {"#303=IFCWALL", nullptr, 2, "It breaks off."},
      {"'Ground',$,$,#3,", "'Ground',$,$,#900,", 3, "#11 IfcBuildingStorey.ObjectPlacement leads to #900, which"},
      {".ELEMENT.,0.)", ".ELEMENT.,1.E200)", 3, "1 IfcBuildingStorey left out. It is too high or too low."},
  };
  const std::string path = write(threeWalls());
  std::ifstream in(path);
  const std::string sound{std::istreambuf_iterator<char>(in), {}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.damaged ? c.damaged : c.sound);
    std::string text = sound;
    const std::size_t at = text.find(c.sound);
    // Guards against a case that changes nothing because the text of threeWalls() no longer
    // contains what it looks for.
    ASSERT_NE(at, std::string::npos);
    if (c.damaged) text.replace(at, std::strlen(c.sound), c.damaged);
    else text.resize(at);
    std::ofstream(path) << text;
    // The journal goes on over the cases, so what this import adds starts here.
    const auto before = std::ptrdiff_t(host.journal.size());
    const Ref<Document> opened = application->OpenIFCDocument(path);
    EXPECT_EQ(opened->native().elements().idsOf(eng::classOf<eng::VWall>()).size(), c.walls);
    // Collects the new lines that begin with the path, without it, one below the other. Lines
    // about other things do not count as told.
    std::string told;
    for (auto line = host.journal.begin() + before; line != host.journal.end(); ++line)
      if (std::string(*line).starts_with(path + ": ")) told += std::string(*line).substr(path.size() + 2) + "\n";
    // The line break in front of both sides makes the message match at the beginning of a line
    // only, not somewhere within another one.
    if (c.told) EXPECT_NE(("\n" + told).find(std::string("\n") + c.told), std::string::npos) << told;
    else EXPECT_EQ(told, "");
    // Closes without saving, so that the documents of the cases do not pile up.
    opened->Close(false);
  }
}

// Whatever stays out of a damaged file, the journal says something.
TEST_F(BuildingsFromIFC, LoseNothingSilently) {
  const std::string path = write(threeWalls());
  std::ifstream in(path);
  const std::string sound{std::istreambuf_iterator<char>(in), {}};
  const std::size_t data = sound.find("#1=");
  // A fixed seed, and remainders in place of a distribution: the standard lays down the numbers of
  // this generator, but not those of its distributions. So a failure comes back with the same
  // damage everywhere.
  std::mt19937 random(7);
  int whole = 0;
  for (int i = 0; i < 150; ++i) {
    std::string text = sound;
    // Damage falls on the records. The header lies before `data`, and the last 30 characters are
    // spared, of which the trailer takes 27.
    const std::size_t at = data + random() % (sound.size() - data - 30);
    constexpr std::string_view signs = "'#,;()$=?";
    const char sign = signs[random() % signs.size()];
    // By turns one character is deleted, inserted or overwritten, 50 times each. A sign may
    // overwrite its like, which leaves the file whole.
    if (i % 3 == 0) text.erase(at, 1);
    else if (i % 3 == 1) text.insert(at, 1, sign);
    else text[at] = sign;
    std::ofstream(path) << text;
    const auto before = std::ptrdiff_t(host.journal.size());
    const Ref<Document> opened = application->OpenIFCDocument(path);
    const std::size_t walls = opened->native().elements().idsOf(eng::classOf<eng::VWall>()).size();
    const bool isTold = std::any_of(host.journal.begin() + before, host.journal.end(),
                                    [&](const auto& line) { return std::string(line).starts_with(path + ": "); });
    EXPECT_TRUE(walls == 3 || isTold) << text.substr(at > 60 ? at - 60 : 0, 120);
    whole += walls == 3;
    opened->Close(false);
  }
  // A reader that refused the file and said so would pass the check in the loop. More than a third
  // of the files have to come through with their three walls.
  EXPECT_GT(whole, 50);
}

// One shape that uses another ten times, and that the next one, and so on.
TEST_F(BuildingsFromIFC, LeaveOutNothingBesideWhatIsTooMuch) {
  // #20 makes the body of the walls a shape that others can use, and #30 is a placement that moves
  // nothing.
  std::string records = threeWalls() +
                        "#20=IFCREPRESENTATIONMAP(#2,#9);\n#30=IFCCARTESIANTRANSFORMATIONOPERATOR3D($,$,"
                        "#1,$,$);\n";
  // For each i there are an item #(20+i), which uses the map before it, a shape #(40+i), which
  // lists this item ten times, and a new map #i. The last shape is #68, after eight steps. Read in
  // full it would be 10⁸ copies of one solid, from a few lines of text.
  for (int i = 21; i < 29; ++i) {
    const std::string item = "#" + std::to_string(20 + i);
    records += item + "=IFCMAPPEDITEM(#" + std::to_string(i - 1) + ",#30);\n#" + std::to_string(40 + i) +
               "=IFCSHAPEREPRESENTATION($,'Body','MappedRepresentation',(" + item;
    for (int n = 1; n < 10; ++n) records += "," + item;
    records += "));\n#" + std::to_string(i) + "=IFCREPRESENTATIONMAP(#2,#" + std::to_string(40 + i) + ");\n";
  }
  records += "#90=IFCPRODUCTDEFINITIONSHAPE($,$,(#68));\n#91=IFCWALL('0000000000000000000031',$,$,$,$,#3,#90,$);\n";
  // Moves the three walls behind the records that were added. If the large shape used up what is
  // allowed for the whole file, they would be the ones to suffer, as they are read after it.
  const std::size_t first = records.find("#100=");  // it stands before the others
  records = records.substr(0, first) + records.substr(records.find("#20=")) +
            records.substr(first, records.find("#20=") - first);
  const Ref<Document> opened = application->OpenIFCDocument(write(records));
  EXPECT_EQ(opened->native().elements().idsOf(eng::classOf<eng::VWall>()).size(), 3u);
  const std::string last(host.journal[host.journal.size() - 2]);
  EXPECT_NE(last.find("1 IfcWall left out. Its shape is too much to read."), std::string::npos) << last;
}

// A shape that consists of itself, and two curtain walls of which each stands in the other.
TEST_F(BuildingsFromIFC, MayLeadInCircles) {
  // The map #20 shows #22, whose one item #21 shows #20 again. The curtain wall #52 has a plate
  // and #53 as its parts, and #53 has another plate and #52. A reader that follows either without
  // remembering where it has been would not come back.
  const std::string path = write(threeWalls() + R"(
#20=IFCREPRESENTATIONMAP(#2,#22); #21=IFCMAPPEDITEM(#20,#30); #22=IFCSHAPEREPRESENTATION($,$,$,(#21));
#23=IFCPRODUCTDEFINITIONSHAPE($,$,(#22)); #24=IFCWALL('0000000000000000000031',$,$,$,$,#3,#23,$);
#30=IFCCARTESIANTRANSFORMATIONOPERATOR3D($,$,#1,$,$);
#40=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,2.,0.05); #41=IFCEXTRUDEDAREASOLID(#40,#2,#4,2.8);
#42=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#41)); #43=IFCPRODUCTDEFINITIONSHAPE($,$,(#42));
#44=IFCCARTESIANPOINT((0.,40.,0.)); #45=IFCAXIS2PLACEMENT3D(#44,$,$); #46=IFCLOCALPLACEMENT(#3,#45);
#47=IFCCARTESIANPOINT((2.,40.,0.)); #48=IFCAXIS2PLACEMENT3D(#47,$,$); #49=IFCLOCALPLACEMENT(#3,#48);
#50=IFCPLATE('0000000000000000000050',$,$,$,$,#46,#43,$); #51=IFCPLATE('0000000000000000000051',$,$,$,$,#49,#43,$);
#52=IFCCURTAINWALL('0000000000000000000052',$,$,$,$,#3,$,$);
#53=IFCCURTAINWALL('0000000000000000000053',$,$,$,$,#3,$,$);
#54=IFCRELAGGREGATES('0000000000000000000054',$,$,$,#52,(#50,#53));
#55=IFCRELAGGREGATES('0000000000000000000055',$,$,$,#53,(#51,#52));
)");
  const Ref<Document> opened = application->OpenIFCDocument(path);
  // At least three, as it is left open whether the two curtain walls become walls.
  EXPECT_GE(opened->native().elements().idsOf(eng::classOf<eng::VWall>()).size(), 3u);
  const auto tells = [](const auto& text) { return text.find(": 1 IfcWall left out. ") != std::string::npos; };
  EXPECT_EQ(std::ranges::count_if(host.journal, tells), 1);
}

// Some programs have a name of its own for each value.
TEST_F(BuildingsFromIFC, SayWhichPropertiesAreTooMany) {
  std::string records = threeWalls(), all;
  // Numbers from 1000 to 2002 are 1003 names. With 3 told as left out, 1000 of them are taken.
  for (int i = 1000; i < 2003; ++i) {
    const std::string number = std::to_string(i);
    records += "#" + number + "=IFCPROPERTYSINGLEVALUE('Value " + number + "',$,IFCREAL(1.),$);\n";
    all += (all.empty() ? "#" : ",#") + number;
  }
  // Goes from the first wall record back to the sign before its number, which yields "#103". The
  // set is attached to that wall, so the test does not depend on the number.
  const std::size_t wall = records.find("=IFCWALL(");
  const std::size_t line = records.rfind('#', wall);
  records += "#3000=IFCPROPERTYSET('3000000000000000000001',$,'Values',$,(" + all +
             "));\n#3001=IFCRELDEFINESBYPROPERTIES('3000000000000000000002',$,$,$,(" +
             records.substr(line, wall - line) + "),#3000);\n";
  application->OpenIFCDocument(write(records));
  const auto tells = [](const auto& text) {
    return text.find(": 3 kinds of properties left out. There are too many.") != std::string::npos;
  };
  EXPECT_EQ(std::ranges::count_if(host.journal, tells), 1);
}

// A plate of 1 x 0.5 x 0.7 m is drawn once, and stands on its edge, on its head, or as in a mirror.
TEST_F(BuildingsFromIFC, HaveSharedShapesInAnyPosition) {
  // The shape is a triangle with sides of 3 and 2, 1 m high, which no turn or mirror maps onto
  // itself. #30 sends y to z and z to -y, which is a turn onto its edge. #40 sends y to -y and
  // leaves the others, which is a mirror and cannot be reached by turning.
  const Ref<Document> opened = application->OpenIFCDocument(write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#6); #6=IFCPOLYLINE((#7,#8,#9,#7));
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCCARTESIANPOINT((3.,0.)); #9=IFCCARTESIANPOINT((0.,2.));
#10=IFCEXTRUDEDAREASOLID(#5,#2,#4,1.); #11=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#10));
#12=IFCREPRESENTATIONMAP(#2,#11);
#20=IFCDIRECTION((1.,0.,0.)); #21=IFCDIRECTION((0.,1.,0.)); #22=IFCDIRECTION((0.,-1.,0.));
#30=IFCCARTESIANTRANSFORMATIONOPERATOR3D(#20,#4,#1,$,#22); #31=IFCMAPPEDITEM(#12,#30);
#32=IFCSHAPEREPRESENTATION($,'Body','MappedRepresentation',(#31)); #33=IFCPRODUCTDEFINITIONSHAPE($,$,(#32));
#34=IFCFURNISHINGELEMENT('0000000000000000000001',$,'On edge',$,$,#3,#33,$);
#40=IFCCARTESIANTRANSFORMATIONOPERATOR3D(#20,#22,#1,$,#4); #41=IFCMAPPEDITEM(#12,#40);
#42=IFCSHAPEREPRESENTATION($,'Body','MappedRepresentation',(#41)); #43=IFCPRODUCTDEFINITIONSHAPE($,$,(#42));
#44=IFCFURNISHINGELEMENT('0000000000000000000002',$,'Mirrored',$,$,#3,#43,$);
)"));
  std::map<std::string, eng::geo::Extent> boxes;
  opened->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
    const auto& piece = static_cast<const eng::FamilyInstance&>(e);
    boxes[piece.getMasterFamilySymbol()->getFamilyName()] = piece.getExtent();
    // 3 · 2 / 2 · 1 = 3 m³. A mirror turns the faces inside out, and a volume that came out as -3
    // would show that they were not turned back.
    EXPECT_NEAR(piece.getVolume() * std::pow(0.3048, 3), 3, 1e-6);
  });
  ASSERT_EQ(boxes.size(), 2u);
  EXPECT_TRUE(near(boxes["On edge"].min * 0.3048, {0, -1, 0}, 1e-6));
  EXPECT_TRUE(near(boxes["On edge"].max * 0.3048, {3, 0, 2}, 1e-6));
  EXPECT_TRUE(near(boxes["Mirrored"].min * 0.3048, {0, -2, 0}, 1e-6));
  EXPECT_TRUE(near(boxes["Mirrored"].max * 0.3048, {3, 0, 1}, 1e-6));
}

// In a stack each wall has but a part of the hole.
TEST_F(BuildingsFromIFC, HaveWholeDoorsInStackedWalls) {
  begin();
  changed([&] {
    // Builds in the first stacked type and returns from the lambda at once, so there is one wall
    // with one door. If the project had no such type, there would be no door and the assertion
    // below would fail.
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == WallKind::Stacked) {
        const auto stack = document->get_Create()->NewWall(Line::get_Bound({100, 500, 0}, {120, 500, 0}), type, level,
                                                           12, 0, false, false);
        const auto types = application;
        document->native().elements().each(eng::classOf<FamilySymbol::Engine>(), [&](auto& e) {
          // The name is that of the type alone, so the category has to say that a door is meant.
          if (std::string(e.getName()) == "900 x 2100 mm" &&
              e.getCategoryId() == eng::ElementId(BuiltInCategory::OST_Doors))
            document->get_Create()->NewFamilyInstance({110, 500, 0}, wrap<FamilySymbol>(&e), stack, level,
                                                      Structure::StructuralType::NonStructural);
        });
        return;
      }
  });
  const Ref<Document> opened = exportedAndOpened();
  const auto* door = opened->native().only<eng::FamilyInstance>();
  ASSERT_TRUE(door);
  // The full height. Had the opening been taken from one wall of the stack, the door would have
  // ended where this wall does.
  EXPECT_NEAR(door->getMasterFamilySymbol()->height * 304.8, 2100, 1e-6);
  EXPECT_NEAR(door->getTrf().origin.z, 0, 1e-6);
  double volume = 0, before = 0;
  const auto add = [](double& sum) {
    return [&sum](const eng::Element& e) {
      const auto& wall = static_cast<const eng::VWall&>(e);
      // The stack itself is passed over, and the walls it consists of are summed. So the hole is
      // compared in the walls that it is really cut out of.
      if (!wall.isStacked()) sum += wall.getVolume();
    };
  };
  opened->native().elements().each(eng::classOf<eng::VWall>(), add(volume));
  document->native().elements().each(eng::classOf<eng::VWall>(), add(before));
  EXPECT_NEAR(volume, before, 1e-6);
}

// Each wall of a stack goes out as it is, not as the gable of all of them.
TEST_F(BuildingsFromIFC, HaveEachWallOfAStackedGableOnce) {
  begin();
  changed([&] {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == WallKind::Stacked)
        document->get_Create()->NewWall(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 0, 8}, {10, 0, 14}, {0, 0, 8}}), type,
                                        level, false);
  });
  // The document that comes back is not needed. The file itself is read below, with the bodies as
  // they were written.
  exportedAndOpened();
  double volume = 0, written = 0;
  document->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
    const auto& wall = static_cast<const eng::VWall&>(e);
    if (!wall.isStacked()) volume += wall.getVolume();
  });
  eng::IFCFileOwner file;
  ASSERT_TRUE(file.load(folder + "house.ifc"));
  eng::IFCSource source(file);
  EXPECT_GT(source.all("IfcWall").size(), 1);
  for (const eng::IFCAnyHandle& wall : source.all("IfcWall"))
    written += std::abs(eng::volumeOf(source.getBody(wall).faces));
  EXPECT_GT(volume, 0);
  EXPECT_NEAR(written, volume, 1e-3);
}

// A kitchen that is open to the hall, far from the origin, on the second floor.
TEST_F(BuildingsFromIFC, HaveRoomsAsLargeAsTheyWere) {
  begin();
  // Shows the height as well, which pictureOf() leaves out for rooms.
  const auto tell = [](const Ref<Document>& building) {
    std::vector<std::string> rooms;
    building->native().elements().each(eng::classOf<eng::RoomElem>(), [&](const eng::Element& e) {
      const auto& room = static_cast<const eng::RoomElem&>(e);
      char text[100];
      std::snprintf(text, sizeof text, "%s %.3f %.3f %.3f", room.name.c_str(), room.getArea(), room.getFoot(),
                    room.getHeight());
      rooms.push_back(text);
    });
    std::sort(rooms.begin(), rooms.end());
    return rooms;
  };
  Ref<Level> upper;
  // Overwritten by each level in turn, so the last one of the document remains.
  document->native().elements().each(eng::classOf<Level::Engine>(), [&](auto& e) { upper = wrap<Level>(&e); });
  changed([&] {
    level = upper;
    const double z = upper->get_Elevation();
    const XYZ corners[]{{500, 0, z}, {530, 0, z}, {530, 20, z}, {500, 20, z}};
    for (std::size_t i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4]);
    // The wall ends at y = 8 of 20. The line drawn below from there to the far wall closes the
    // gap, and without it kitchen and hall would be one room.
    newWall({512, 0, z}, {512, 8, z});       // half of what parts them
    for (const double aside : {0.0, 8.0}) {  // one lies around another
      // The outer ring reaches from 600 to 630 and the inner one from 608 to 622. "Gallery" at
      // (604, 5) lies between them, and its area has to lack what the inner ring encloses.
      const XYZ around[]{
          {600 + aside, aside, z}, {630 - aside, aside, z}, {630 - aside, 30 - aside, z}, {600 + aside, 30 - aside, z}};
      for (std::size_t i = 0; i < 4; ++i) newWall(around[i], around[(i + 1) % 4]);
    }
    const auto create = document->get_Create();
    const eng::DBViewPlan* plan = eng::findPlanOf(document->native(), upper->get_Id());
    ASSERT_TRUE(plan);
    const auto end = New<CurveArray>();
    end->Append(Line::get_Bound({512, 8, z}, {512, 20, z}));
    create->NewRoomBoundaryLines(create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, z))), end, wrap<View>(plan));
    for (const auto& [name, x, height] :
         {std::tuple("Kitchen", 505.0, 7.5), {"Hall", 520.0, 12.25}, {"Gallery", 604.0, 9.0}, {"Core", 615.0, 8.0}}) {
      // The core is placed at y = 15, since (615, 5) still lies in the gallery.
      const auto room = create->NewRoom(upper, UV(x, x == 615 ? 15 : 5));
      room->set_Name(name);
      room->set_LimitOffset(height);
    }
  });
  const Ref<Document> opened = exportedAndOpened();
  EXPECT_EQ(tell(opened), tell(document));
  EXPECT_EQ(tell(opened).size(), 4u);

  // Three ways in which a room may come: as a body with a floor of 4 x 3 at z = 1 under a top that
  // rises from 3 to 4, without a shape, and as a mere outline of 2 x 5.
  const Ref<Document> drawn = application->OpenIFCDocument(write(R"(
#1=IFCCARTESIANPOINT((0.,0.,1.)); #2=IFCCARTESIANPOINT((4.,0.,1.)); #3=IFCCARTESIANPOINT((4.,3.,1.));
#4=IFCCARTESIANPOINT((0.,3.,1.)); #5=IFCCARTESIANPOINT((0.,0.,3.)); #6=IFCCARTESIANPOINT((4.,0.,3.));
#7=IFCCARTESIANPOINT((4.,3.,4.)); #8=IFCCARTESIANPOINT((0.,3.,4.));
#11=IFCPOLYLOOP((#4,#3,#2,#1)); #12=IFCFACEOUTERBOUND(#11,.T.); #13=IFCFACE((#12));
#21=IFCPOLYLOOP((#5,#6,#7,#8)); #22=IFCFACEOUTERBOUND(#21,.T.); #23=IFCFACE((#22));
#31=IFCPOLYLOOP((#1,#2,#6,#5)); #32=IFCFACEOUTERBOUND(#31,.T.); #33=IFCFACE((#32));
#41=IFCPOLYLOOP((#3,#4,#8,#7)); #42=IFCFACEOUTERBOUND(#41,.T.); #43=IFCFACE((#42));
#51=IFCPOLYLOOP((#2,#3,#7,#6)); #52=IFCFACEOUTERBOUND(#51,.T.); #53=IFCFACE((#52));
#61=IFCPOLYLOOP((#4,#1,#5,#8)); #62=IFCFACEOUTERBOUND(#61,.T.); #63=IFCFACE((#62));
#70=IFCCLOSEDSHELL((#13,#23,#33,#43,#53,#63)); #71=IFCFACETEDBREP(#70);
#72=IFCSHAPEREPRESENTATION($,'Body','Brep',(#71)); #73=IFCPRODUCTDEFINITIONSHAPE($,$,(#72));
#74=IFCSPACE('0000000000000000000001',$,'1',$,$,$,#73,'Under the roof',.ELEMENT.,.INTERNAL.,$);
#75=IFCSPACE('0000000000000000000002',$,'2',$,$,$,$,'Without a shape',.ELEMENT.,.INTERNAL.,$);
#80=IFCCARTESIANPOINT((10.,0.)); #81=IFCCARTESIANPOINT((12.,0.)); #82=IFCCARTESIANPOINT((12.,5.));
#83=IFCCARTESIANPOINT((10.,5.)); #84=IFCPOLYLINE((#80,#81,#82,#83,#80)); #85=IFCGEOMETRICCURVESET((#84));
#86=IFCSHAPEREPRESENTATION($,'FootPrint','GeometricCurveSet',(#85)); #87=IFCPRODUCTDEFINITIONSHAPE($,$,(#86));
#88=IFCSPACE('0000000000000000000003',$,'3',$,$,$,#87,'An outline',.ELEMENT.,.INTERNAL.,$);
)"));
  const double foot = 1 / 0.3048;
  char text[100];
  // The area is that of the floor, 12 m² or 129.167 square feet. The height goes from the floor at
  // 1 m up to the highest point at 4 m.
  std::snprintf(text, sizeof text, "Under the roof %.3f %.3f %.3f", 12 * foot * foot, foot, 3 * foot);
  ASSERT_EQ(tell(drawn).size(), 3u);
  EXPECT_EQ(tell(drawn)[1], text);
  // The lines are sorted by name, so the room without a shape is the last. It is kept, with no
  // area, and not left out.
  EXPECT_TRUE(tell(drawn)[2].starts_with("Without a shape 0.000")) << tell(drawn)[2];
  // An outline says nothing about a height, so the room gets 10 feet from the level on.
  std::snprintf(text, sizeof text, "An outline %.3f 0.000 10.000", 10 * foot * foot);
  EXPECT_EQ(tell(drawn)[0], text);
}

// Two doors of one size, of two types, and a third that is like the second.
TEST_F(BuildingsFromIFC, KeepTheirNames) {
  // The three doors have the same shape #20 and the same size. Only the styles differ: "Oak with
  // glass" belongs to #103, and "Steel" to #203 and #303. Doors that were matched by their size
  // alone would end up with one type.
  std::string records = R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,12.,0.3); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,#2,#4,2.8);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#11=IFCWALL('0000000000000000000001',$,'North wall',$,$,#3,#10,$);
#12=IFCBUILDING('0000000000000000000002',$,'Mill',$,$,#3,$,$,.ELEMENT.,$,$,$);
#15=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,1.1,0.1); #18=IFCEXTRUDEDAREASOLID(#15,#2,#4,2.2);
#19=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#18)); #20=IFCPRODUCTDEFINITIONSHAPE($,$,(#19));
#21=IFCDOORSTYLE('0000000000000000000003',$,'Oak with glass',$,$,$,$,$,.SINGLE_SWING_LEFT.,.WOOD.,.F.,.F.);
#22=IFCDOORSTYLE('0000000000000000000004',$,'Steel',$,$,$,$,$,.SINGLE_SWING_LEFT.,.STEEL.,.F.,.F.);
#23=IFCRELDEFINESBYTYPE('0000000000000000000005',$,$,$,(#103),#21);
#24=IFCRELDEFINESBYTYPE('0000000000000000000006',$,$,$,(#203,#303),#22);
)";
  constexpr const char* names[]{"Entrance", "Door", "Door"};
  for (int i = 0; i < 3; ++i) {
    const std::string n = std::to_string(i + 1);
    // The doors stand at -3, 0 and 3 in a wall that goes from -6 to 6, so they do not touch.
    records += "#" + n + "00=IFCCARTESIANPOINT((" + std::to_string(3 * i - 3) + ".,0.,0.));#" + n +
               "01=IFCAXIS2PLACEMENT3D(#" + n + "00,$,$);#" + n + "02=IFCLOCALPLACEMENT(#3,#" + n + "01);#" + n +
               "03=IFCDOOR('000000000000000000001" + n + "',$,'" + names[i] + "',$,$,#" + n + "02,#20,$,2.2,1.1);\n";
  }
  const Ref<Document> opened = application->OpenIFCDocument(write(records));
  std::vector<std::string> doors;
  const auto markOf = [](const eng::Element& e) {
    // A mark that is not text counts as empty, and so the callers need no case of their own for
    // it.
    const eng::ParameterValue mark = eng::getParameterValue(e, eng::BuiltInParameter::ALL_MODEL_MARK);
    const auto* text = std::get_if<std::string>(&mark);
    return text ? *text : std::string();
  };
  opened->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
    const auto* type = static_cast<const eng::FamilyInstance&>(e).getMasterFamilySymbol();
    doors.push_back(type->getName() + " " + markOf(e));
    EXPECT_NEAR(type->width * 0.3048, 1.1, 1e-6);
  });
  ASSERT_EQ(doors.size(), 3u);
  EXPECT_EQ(doors[0], "Oak with glass Entrance");
  // A name that merely repeats the kind of thing does not become a mark. What the mark is instead
  // is left open here.
  EXPECT_TRUE(doors[1].starts_with("Steel ") && doors[1].find("Door") == std::string::npos) << doors[1];
  EXPECT_TRUE(doors[2].starts_with("Steel ") && doors[2].find("Door") == std::string::npos) << doors[2];
  EXPECT_EQ(markOf(*opened->native().only<eng::VWall>()), "North wall");
  // The name of the building in the file becomes that of the project.
  const eng::ParameterValue name = eng::getParameterValue(*opened->native().only<eng::ProjectInfo>(),
                                                          eng::BuiltInParameter::PROJECT_NAME);
  EXPECT_EQ(name, eng::ParameterValue(std::string("Mill")));
}

// Out of the file that we have written goes who fills which opening: the empty holes stay, and are cut once.
TEST_F(BuildingsFromIFC, MayHaveDoorsWithoutOpenings) {
  const auto types = begin();
  changed([&] {
    const Ref<Wall> wall = newWall({0, 0, 0}, {30, 0, 0});
    newWall({0, 10, 0}, {30, 10, 0});
    for (const auto& [type, x] : {std::pair("Single door 900 x 2100 mm", 5), {"Fixed window 900 x 1200 mm", 20}})
      document->get_Create()->NewFamilyInstance(XYZ(x, 0, x > 10 ? 3 : 0), types.at(type), wall, level,
                                                Structure::StructuralType::NonStructural);
  });
  exportedAndOpened();
  std::ifstream in(folder + "house.ifc");
  std::string line, kept;
  while (std::getline(in, line))
    if (line.find("=IFCRELFILLSELEMENT(") == std::string::npos &&
        line.find("=IFCRELVOIDSELEMENT(") == std::string::npos)
      kept += line + "\n";
  std::ofstream(folder + "house.ifc") << kept;
  // The volume of the walls is part of the picture: a hole that was cut twice, or not at all,
  // would change it.
  EXPECT_EQ(pictureOf(application->OpenIFCDocument(folder + "house.ifc")), pictureOf(document));
}

// A house of 8 x 6 m under a roof that rises by 3 : 4, as programs write it: the axes lie on the outer faces, corners
// are mitred, the roof cuts its walls, and one gable stands as two walls on each other.
static std::string houseUnderARoof() {
  // The two planes rise from 2.5 at y = 0 and y = 6 to 4.75 in the middle. Their half spaces have
  // the flag .F., which puts the material on the side to which the normal points, here above.
  // Subtracting them takes away what would stick out of the roof.
  std::string records = R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCDIRECTION((1.,0.,0.));
#10=IFCCARTESIANPOINT((0.,0.,2.5)); #11=IFCDIRECTION((0.,-0.6,0.8)); #12=IFCAXIS2PLACEMENT3D(#10,#11,#5);
#13=IFCPLANE(#12); #14=IFCHALFSPACESOLID(#13,.F.);
#15=IFCCARTESIANPOINT((0.,6.,2.5)); #16=IFCDIRECTION((0.,0.6,0.8)); #17=IFCAXIS2PLACEMENT3D(#15,#16,#5);
#18=IFCPLANE(#17); #19=IFCHALFSPACESOLID(#18,.F.);
)";
  int last = 100;
  // Appends a record under the next number and returns the reference to it. Calls can be nested,
  // since an inner one has written its record before the outer one takes a number.
  const auto add = [&](const std::string& record) {
    records += "#" + std::to_string(++last) + "=" + record + ";\n";
    return "#" + std::to_string(last);
  };
  const auto line = [&](std::initializer_list<std::pair<double, double>> points) {
    std::string all;
    for (const auto& [x, y] : points)
      all += (all.empty() ? "" : ",") + add("IFCCARTESIANPOINT((" + std::to_string(x) + "," + std::to_string(y) + "))");
    return add("IFCPOLYLINE((" + all + "))");
  };
  // `from` and `to` lie on the outer face, which is also the axis, and the inner corners are drawn
  // in by the thickness at both ends, which makes the mitre.
  struct Wall {
    std::pair<double, double> from, to, innerTo, innerFrom;
    double foot, height;
  };
  constexpr double t = 0.3;
  // The last two stand on each other in the plane x = 0: one from 0 to 2, the other from 2 to 6.
  // The full walls are 6 high as well, more than the ridge with its 4.75, so it is the roof that
  // decides where they end.
  for (const Wall& w :
       {Wall{{0, 0}, {8, 0}, {8 - t, t}, {t, t}, 0, 6}, Wall{{8, 0}, {8, 6}, {8 - t, 6 - t}, {8 - t, t}, 0, 6},
        Wall{{8, 6}, {0, 6}, {t, 6 - t}, {8 - t, 6 - t}, 0, 6}, Wall{{0, 6}, {0, 0}, {t, t}, {t, 6 - t}, 0, 2},
        Wall{{0, 6}, {0, 0}, {t, t}, {t, 6 - t}, 2, 4}}) {
    // Each declarator uses the ones before it, and so this order is fixed: outline, profile, body,
    // the two cuts, and the shape that holds the result with the axis.
    const std::string outline = line({w.from, w.to, w.innerTo, w.innerFrom, w.from}),
                      profile = add("IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$," + outline + ")"),
                      foot = add("IFCCARTESIANPOINT((0.,0.," + std::to_string(w.foot) + "))"),
                      at = add("IFCAXIS2PLACEMENT3D(" + foot + ",$,$)"),
                      body = add("IFCEXTRUDEDAREASOLID(" + profile + "," + at + ",#4," + std::to_string(w.height) +
                                 ")"),
                      half = add("IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.," + body + ",#14)"),
                      whole = add("IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.," + half + ",#19)"),
                      shape = add("IFCSHAPEREPRESENTATION($,'Body','Clipping',(" + whole + "))"),
                      axis = add("IFCSHAPEREPRESENTATION($,'Axis','Curve2D',(" + line({w.from, w.to}) + "))"),
                      both = add("IFCPRODUCTDEFINITIONSHAPE($,$,(" + axis + "," + shape + "))");
    add("IFCWALL('00000000000000000" + std::to_string(10000 + last) + "',$,$,$,$,#3," + both + ",$)");
  }
  return records;
}

// Length, foot and volume of each.
static std::vector<eng::geo::Vec> wallsOf(const Ref<Document>& building) {
  std::vector<eng::geo::Vec> all;
  building->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
    const auto& wall = static_cast<const eng::VWall&>(e);
    all.push_back({wall.getLength(), wall.getFoot(), wall.getVolume()});
  });
  // Length and foot are rounded for the order only. Walls that are alike but for a tiny error of
  // the round trip would otherwise change places, and the comparison by index would meet the wrong
  // ones.
  std::ranges::sort(all, {}, [](eng::geo::Vec v) { return std::tuple(std::round(v.x), std::round(v.y), v.z); });
  return all;
}

// An axis may end before the wall along which the body is cut.
TEST_F(BuildingsFromIFC, HaveWallsThatAreCutAskew) {
  // The second wall runs from a leaning one along y, 0.3 thick. Its body begins at 2.1118 on one
  // side and at 2.2618 on the other, while its axis begins at 2.2618, where the body is shorter.
  document = application->OpenIFCDocument(write(R"(
#1=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.); #2=IFCUNITASSIGNMENT((#1)); #3=IFCLOCALPLACEMENT($,#6); #4=IFCDIRECTION((0.,0.,1.));
#5=IFCCARTESIANPOINT((0.,0.,0.)); #6=IFCAXIS2PLACEMENT3D(#5,$,$); #7=IFCPROJECT('0000000000000000000007',$,$,$,$,$,$,$,#2);
#10=IFCCARTESIANPOINT((0.,0.)); #11=IFCCARTESIANPOINT((8.,4.)); #12=IFCPOLYLINE((#10,#11));
#13=IFCCARTESIANPOINT((0.0447,-0.0894)); #14=IFCCARTESIANPOINT((8.0447,3.9106)); #15=IFCCARTESIANPOINT((7.9553,4.0894));
#16=IFCCARTESIANPOINT((-0.0447,0.0894)); #17=IFCPOLYLINE((#13,#14,#15,#16,#13));
#18=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#17); #19=IFCEXTRUDEDAREASOLID(#18,#6,#4,3.);
#20=IFCSHAPEREPRESENTATION($,'Axis','Curve2D',(#12)); #21=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#19));
#22=IFCPRODUCTDEFINITIONSHAPE($,$,(#20,#21)); #23=IFCWALL('0000000000000000000023',$,$,$,$,#3,#22,$);
#30=IFCCARTESIANPOINT((4.15,2.2618)); #31=IFCCARTESIANPOINT((4.15,8.)); #32=IFCPOLYLINE((#30,#31));
#33=IFCCARTESIANPOINT((4.,2.1118)); #34=IFCCARTESIANPOINT((4.3,2.2618)); #35=IFCCARTESIANPOINT((4.3,8.));
#36=IFCCARTESIANPOINT((4.,8.)); #37=IFCPOLYLINE((#33,#34,#35,#36,#33));
#38=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#37); #39=IFCEXTRUDEDAREASOLID(#38,#6,#4,3.);
#40=IFCSHAPEREPRESENTATION($,'Axis','Curve2D',(#32)); #41=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#39));
#42=IFCPRODUCTDEFINITIONSHAPE($,$,(#40,#41)); #43=IFCWALL('0000000000000000000043',$,$,$,$,#3,#42,$);
)"));
  for (int round = 0; round < 2; ++round) {
    const std::vector<eng::geo::Vec> walls = wallsOf(document);
    ASSERT_EQ(walls.size(), 2u);
    // The shorter wall is the first. In its middle the body begins at (2.1118 + 2.2618) / 2 =
    // 2.1868, so the volume is 0.3 · 5.8132 · 3, about 5.23 m³. Round 0 checks the import, and
    // round 1 what our own export makes of it.
    EXPECT_NEAR(walls[0].z * std::pow(0.3048, 3), 0.3 * (8 - 2.1868) * 3, 0.01) << round;
    document = exportedAndOpened();
  }
}

// Reads the house without its roof, and checks each corner of the walls against the planes that
// cut them. Then it goes out and in twice.
TEST_F(BuildingsFromIFC, HaveWallsUnderSlopingRoofs) {
  document = application->OpenIFCDocument(write(houseUnderARoof()));
  double volume = 0;
  document->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
    const auto& wall = static_cast<const eng::VWall&>(e);
    volume += wall.getVolume() * std::pow(0.3048, 3);
    for (const eng::geo::Vec p : wall.getSolid()->corners) {
      // The height of the roof over a point: at y = 1 and y = 5 it is 3.25, and at the ridge 4.75.
      const double y = p.y * 0.3048, roof = 2.5 + 0.75 * std::min(y, 6 - y);
      EXPECT_LT(p.z * 0.3048, roof + 0.01) << "at " << p.x * 0.3048 << ", " << y;
    }
  });
  // In cubic metres: 6 for each wall under the eaves and 6.525 for each gable. The four corners,
  // in which two walls overlap, are counted twice and come off with 0.9. That leaves 24.15.
  const double eaves = 8 * 0.3 * 2.5, gable = (6 * 2.5 + 6 * 2.25 / 2) * 0.3, corners = 4 * 0.3 * 0.3 * 2.5;
  EXPECT_NEAR(volume, 2 * eaves + 2 * gable - corners, 0.02 * volume);
  const auto first = wallsOf(document);
  EXPECT_EQ(first.size(), 5u);
  for (int round = 0; round < 2; ++round) {
    document = exportedAndOpened();
    const auto again = wallsOf(document);
    ASSERT_EQ(again.size(), first.size());
    // Compared with the first import and not with the round before, so that small errors cannot
    // add up unseen.
    for (std::size_t i = 0; i < first.size(); ++i) EXPECT_TRUE(near(again[i], first[i], 0.01)) << i;
  }
}

// The same house with its roof: it lies on the whole thickness of the lower walls, and cuts into none.
TEST_F(BuildingsFromIFC, HaveWallsThatReachTheirRoofs) {
  // Also where it is much thinner than the walls.
  constexpr const char* roofs[]{
      "#22=IFCCARTESIANPOINT((6.,0.25)); #23=IFCCARTESIANPOINT((3.,2.5)); "
      "#24=IFCCARTESIANPOINT((0.,0.25));",
      "#22=IFCCARTESIANPOINT((6.,0.05)); #23=IFCCARTESIANPOINT((3.,2.3)); "
      "#24=IFCCARTESIANPOINT((0.,0.05));"};
  for (const char* const top : roofs) {
    SCOPED_TRACE(top);
    // `top` supplies the points #22 to #24, the upper side of the roof, 0.25 or 0.05 above the
    // lower one. #29 lays the profile upright: its x runs along y of the house, its y upwards from
    // 2.5, and the extrusion goes 8 along x. #4, #5 and #10 are those of houseUnderARoof().
    document = application->OpenIFCDocument(write(houseUnderARoof() + top + R"(
#20=IFCCARTESIANPOINT((0.,0.)); #21=IFCCARTESIANPOINT((6.,0.)); #25=IFCCARTESIANPOINT((3.,2.25));
#26=IFCPOLYLINE((#20,#25,#21,#22,#23,#24,#20)); #27=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#26);
#28=IFCDIRECTION((0.,1.,0.)); #29=IFCAXIS2PLACEMENT3D(#10,#5,#28); #30=IFCEXTRUDEDAREASOLID(#27,#29,#4,8.);
#31=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#30)); #32=IFCPRODUCTDEFINITIONSHAPE($,$,(#31));
#33=IFCROOF('0000000000000000000099',$,$,$,$,#3,#32,$,.GABLE_ROOF.);
)"));
    for (int round = 0; round < 3; ++round) {
      const auto* roof = document->native().only<eng::ProfileRoof>();
      ASSERT_TRUE(roof) << round;
      int low = 0;
      document->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
        const auto& wall = static_cast<const eng::VWall&>(e);
        const std::array shape{eng::solidsOf(wall).at(0)};
        // Roof and wall may touch, but the volume that both fill has to be next to nothing.
        EXPECT_LT(combine(*roof->getSolid(), shape, eng::geo::Combine::intersect)->mass().volume, 0.01) << round;
        const eng::geo::Vec middle = wall.axis->at((wall.axis->start() + wall.axis->end()) / 2).point;
        // Gables run along y. They are checked for their overlap above, but their tops follow the
        // slope lengthwise, and the samples below do not fit them.
        if (std::abs(unit(wall.axis->to() - wall.axis->from()).y) > 0.5) return;  // a gable
        ++low;
        // Three lines within the thickness of 0.3, near both faces and in the middle. The top is
        // expected at 2.515, 2.6125 and 2.71: it has to lean with the roof. A flat top would leave
        // a gap or cut into it.
        for (const double inwards : {0.02, 0.15, 0.28}) {  // from the outer face
          const bool isFront = middle.y * 0.3048 < 3;
          const double y = (isFront ? inwards : 6 - inwards) / 0.3048;
          const auto top = eng::geo::sideAt(*shape[0], {middle.x, y, 0}, true);
          ASSERT_TRUE(top);
          EXPECT_NEAR(top->origin.z * 0.3048, 2.5 + 0.75 * inwards, 0.005) << round;
        }
      });
      // Makes sure that the samples were taken at all, at both walls under the eaves.
      EXPECT_EQ(low, 2);
      document = exportedAndOpened();
    }
  }
}

// Bodies end where other walls go through. Whoever takes that for their outlines makes three walls of two.
TEST_F(BuildingsFromIFC, KeepWallsWholeThatMeetOthers) {
  begin();
  changed([&] {
    const auto wall = [&](const std::vector<XYZ>& outline) { document->get_Create()->NewWall(loopOf(outline), false); };
    wall({{0, 0, 0}, {20, 0, 0}, {20, 0, 8}, {10, 0, 14}, {0, 0, 8}});
    wall({{0, 30, 0}, {20, 30, 0}, {20, 30, 8}, {10, 30, 14}, {0, 30, 8}});
    const auto low = [&](const XYZ& from, const XYZ& to) {
      const Ref<Wall> made = newWall(from, to);
      // As high as the gables are at their ends, so these walls meet them without a step.
      document->native().edit(static_cast<const eng::VWall&>(made->native()))->height = 8;
    };
    low({0, 0, 0}, {0, 30, 0});
    low({20, 0, 0}, {20, 30, 0});
    low({-5, 15, 0}, {25, 15, 0});  // through both
    // This gable runs across the others' direction, and has its point at y = 15, right above the
    // low wall that goes through it.
    wall({{10, 5, 0}, {10, 25, 0}, {10, 25, 8}, {10, 15, 12}, {10, 5, 8}});
  });
  const auto before = pictureOf(document);
  // Two gables, three low walls and the one in the middle.
  EXPECT_EQ(before.size(), 6u);
  document = exportedAndOpened();
  EXPECT_EQ(pictureOf(document), before);
}

// Storeys may overlap, and a wall may go through the point of a gable. What two of them would fill is in the body of
// one alone; three sides of a yard leave some of the fourth one's corners.
TEST_F(BuildingsFromIFC, KeepWallsHighWhereOthersTakeTheirTops) {
  begin();
  changed([&] {
    const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 15, 0}, {0, 15, 0}};
    const Ref<Level> ground = level;
    // Three walls go onto a level at 10, and the side at x = 0 stays open there. The ground floor
    // below has the full ring.
    level = document->get_Create()->NewLevel(10);
    for (int i = 0; i < 3; ++i) newWall(corners[i], corners[i + 1]);
    newWall({50, -15, 0}, {50, 15, 0});
    level = ground;
    for (int i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4]);
    // The point of this gable is at x = 50, 13 high. The wall that was drawn along x = 50 on the
    // upper level begins at 10, and so takes the tip out of its body.
    document->get_Create()->NewWall(loopOf({{40, 0, 0}, {60, 0, 0}, {60, 0, 8}, {50, 0, 13}, {40, 0, 8}}), false);
  });
  const auto before = pictureOf(document);
  document = exportedAndOpened();
  EXPECT_EQ(pictureOf(document), before);
  document->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
    const auto& wall = static_cast<const eng::VWall&>(e);
    // Plain walls are 4 m high, which is 13.12 feet, so those of the ground floor reach 3.12 into
    // the storey above. A height taken from what is left of the body would come out near 10.
    EXPECT_NEAR(wall.height, wall.profile.empty() ? 4 / 0.3048 : 13, 0.01) << wall.getFoot();
  });
}

// The corner is that of the walls of one storey and one height: neither one that stands on another, nor one that
// reaches up from below, tells who goes through it.
TEST_F(BuildingsFromIFC, KeepWhoGoesThroughACorner) {
  begin();
  changed([&] {
    // Lets a wall go through the corner at its start. leadsAt(0) asks for this same end when they
    // are counted at the end.
    const auto leads = [&](const Ref<Wall>& wall) {
      const auto made = document->native().edit(static_cast<const eng::VWall&>(wall->native()));
      made->leading = 1;
      return made;
    };
    newWall({500, 0, 0}, {520, 0, 0});
    leads(newWall({520, 0, 0}, {520, 15, 0}))->height = 3;
    const auto upper = leads(newWall({520, 0, 0}, {520, 15, 0}));
    // The height is reduced by as much as the foot is raised, so the top stays level with that of
    // the neighbour. The wall below it is 3 high and ends where this one begins.
    upper->baseOffset = 3, upper->height = upper->height - 3;

    const Ref<Level> ground = level;
    level = document->get_Create()->NewLevel(12);
    newWall({0, 0, 0}, {30, 0, 0});
    // In the storey above, this wall goes through the corner. Its counterpart on the ground, in
    // the same place in plan, does not.
    leads(newWall({30, 0, 0}, {30, 25, 0}));
    level = ground;
    newWall({0, 0, 0}, {30, 0, 0});
    newWall({30, 0, 0}, {30, 25, 0});
  });
  const auto before = pictureOf(document);
  document = exportedAndOpened();
  EXPECT_EQ(pictureOf(document), before);
  int leading = 0;
  document->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
    leading += static_cast<const eng::VWall&>(e).leadsAt(0);
  });
  // One for each call of `leads`: no wall has lost the lead, and none has taken it over from
  // another storey.
  EXPECT_EQ(leading, 3);
}

// Our own files say so. In others it shows where they tell of the joints of other walls.
TEST_F(BuildingsFromIFC, KeepEndsThatJoinNothing) {
  struct Case {
    XYZ from, to;       // a wall that is free at its end
    XYZ start, finish;  // and the one that it would join there
    bool hasOthers;     // that join
  };
  for (const auto& [from, to, start, finish, hasOthers] : {
           Case{{40, 0, 0}, {60, 0, 0}, {60, 0, 0}, {60, 15, 0}, true},  // in a corner
           Case{{40, 0, 0}, {60, 0, 0}, {60, -5, 0}, {60, 5, 0}, true},  // within that
           Case{{540, 0, 0}, {560, 0, 0}, {560, 0, 0}, {560, 15, 0}, false},
       })
    for (const bool isOurs : {true, false}) {
      if (!isOurs && !hasOthers) continue;  // nobody could know
      SCOPED_TRACE(std::to_string(int(start.get_Y())) + (isOurs ? " ours" : " of others"));
      begin();
      changed([&] {
        const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 15, 0}, {0, 15, 0}};
        // A closed ring of four walls, whose joints are what a reader can learn from in a file of
        // others.
        for (int i = 0; hasOthers && i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4]);
        // The value 2 stands for the far end, at `to`, where the other wall passes or begins.
        document->native().edit(static_cast<const eng::VWall&>(newWall(from, to)->native()))->unjoined = 2;
        newWall(start, finish);
      });
      const auto before = pictureOf(document);
      document->Export(folder, "house", Ref<IFCExportOptions>());
      std::ifstream in(folder + "house.ifc");
      std::string text{std::istreambuf_iterator(in), {}};
      const std::string own = eng::kWallEndSet;
      const std::size_t at = text.find(own);
      ASSERT_NE(at, text.npos);
      // Under another name the set means nothing to the reader, and the file is like one of
      // another program. The free end then has to follow from the bodies.
      if (!isOurs) text.replace(at, own.size(), "Remarks");
      std::ofstream(folder + "house.ifc") << text;
      document = application->OpenIFCDocument(folder + "house.ifc");
      EXPECT_EQ(pictureOf(document), before);
      int free = 0;
      document->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
        free += static_cast<const eng::VWall&>(e).unjoined != 0;
      });
      // The one wall that was made free, and no other: a reader that is too eager would find more
      // of them.
      EXPECT_EQ(free, 1);
    }
}

// Walls that stand in each other share their room: one has but a part of its thickness left.
TEST_F(BuildingsFromIFC, KeepWallsThickThatStandInOthers) {
  begin();
  changed([&] {
    newWall({0, 0, 0}, {20, 0, 0});
    // The axes are 0.4 apart, less than the walls are thick. The second pair at y = 50 is the same
    // in a mirror, with one wall drawn the other way round, so that both faces have their turn at
    // being covered.
    newWall({-5, 0.4, 0}, {25, 0.4, 0});
    newWall({20, 50, 0}, {0, 50, 0});
    newWall({-5, 49.6, 0}, {25, 49.6, 0});
  });
  const auto widths = [&] {
    std::multiset<std::string> all;
    document->native().elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
      const auto& wall = static_cast<const eng::VWall&>(e);
      // The sum of both ends' y tells the walls apart, whichever way they run: 0, 0.8, 100 and
      // 99.2. The width itself is not in pictureOf().
      all.insert(std::to_string(wall.getWidth()) + " at " + std::to_string(wall.axis->from().y + wall.axis->to().y));
    });
    return all;
  };
  const auto before = pictureOf(document);
  const auto widthsBefore = widths();
  document = exportedAndOpened();
  EXPECT_EQ(pictureOf(document), before);
  EXPECT_EQ(widths(), widthsBefore);
}

// Three doors of one size, of which the file says different things. They go out as who they were.
TEST_F(BuildingsFromIFC, KeepWhoTheyAreAndWhatIsSaidOfThem) {
  const auto types = begin();
  changed([&] {
    const Ref<Wall> wall = newWall({0, 0, 0}, {40, 0, 0});
    document->native().edit(static_cast<const eng::VWall&>(wall->native()))->usage = StructuralWallUsage::Bearing;
    for (const double x : {5, 15, 25}) {
      const auto door = document->get_Create()->NewFamilyInstance(
          XYZ(x, 0, 0), types.at("Single door 900 x 2100 mm"), wall, level, Structure::StructuralType::NonStructural);
      // The comment names the place, so that a door can be recognised after the import by what is
      // said of it.
      eng::setParameterValue(door->native(), BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS,
                             "Door at " + std::to_string(int(x)));
    }
  });
  EXPECT_TRUE(document->Export(folder, "house", Ref<IFCExportOptions>()));
  // One of them is rated.
  std::ifstream in(folder + "house.ifc");
  std::string text(std::istreambuf_iterator<char>(in), {});
  // Cuts the number of the first door out of the text: everything before its "=IFCDOOR(", and of
  // that the part behind the last line break.
  std::string door = text.substr(0, text.find("=IFCDOOR("));
  door = door.substr(door.rfind('\n') + 1);
  // The last ENDSEC closes the data section, while the first one belongs to the header. The
  // numbers are far above those of a small building, so they do not meet any that are in use.
  text.insert(text.rfind("ENDSEC;"),
              "#900001=IFCPROPERTYSINGLEVALUE('FireRating',$,IFCLABEL('T30'),$);\n"
              "#900002=IFCPROPERTYSET('3000000000000000000001',$,'Pset_DoorCommon',$,(#900001));\n"
              "#900003=IFCRELDEFINESBYPROPERTIES('3000000000000000000002',$,$,$,(" +
                  door + "),#900002);\n");
  std::ofstream(folder + "house.ifc") << text;
  // The ids are a set: things that share one count once, which the checks on the copied wall make
  // use of.
  const auto idsIn = [&](const char* entity) {
    eng::IFCFileOwner file;
    EXPECT_TRUE(file.load(folder + "house.ifc"));
    eng::IFCSource source(file);
    std::set<std::string> ids;
    for (const eng::IFCAnyHandle& h : source.all(entity)) ids.insert(source.textOf(h, "GlobalId"));
    return ids;
  };
  std::map<std::string, std::set<std::string>> before;
  constexpr const char* entities[]{"IfcDoor", "IfcWall", "IfcBuildingStorey", "IfcSite", "IfcProject"};
  // Read from the file before it is opened, as the export further down overwrites it.
  for (const char* const entity : entities) before[entity] = idsIn(entity);
  document = application->OpenIFCDocument(folder + "house.ifc");
  std::multiset<std::string> said;
  document->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
    const auto textOf = [](const eng::Element& of, BuiltInParameter id) {
      const eng::ParameterValue value = eng::getParameterValue(of, id);
      const auto* written = std::get_if<std::string>(&value);
      return written ? *written : std::string();
    };
    // The fire rating is a property of the type in the model, but the file gives it to one door.
    // So this door needs a type of its own, and the two others show nothing behind their space.
    said.insert(textOf(e, BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS) + " " +
                textOf(*document->native().find(e.typeId), BuiltInParameter::DOOR_FIRE_RATING));
    EXPECT_TRUE(before["IfcDoor"].contains(textOf(e, BuiltInParameter::IFC_GUID)));
  });
  EXPECT_EQ(said, (std::multiset<std::string>{"Door at 5 T30", "Door at 15 ", "Door at 25 "}));
  const auto* wall = document->native().only<eng::VWall>();
  ASSERT_TRUE(wall);
  EXPECT_EQ(wall->usage, StructuralWallUsage::Bearing);
  EXPECT_TRUE(document->Export(folder, "house", Ref<IFCExportOptions>()));
  // The ids have survived the import and the second export, from the doors up to the project.
  for (const char* const entity : entities) EXPECT_EQ(idsIn(entity), before[entity]) << entity;
  changed([&] {
    ElementTransformUtils::CopyElement(document, wall->id(), XYZ(0, 20, 0));
  });  // another wall, with other doors
  EXPECT_TRUE(document->Export(folder, "house", Ref<IFCExportOptions>()));
  // The copy and its three doors need ids of their own. If they kept those of the originals, the
  // sets would still have 1 and 3 entries.
  EXPECT_EQ(idsIn("IfcWall").size(), 2u);
  EXPECT_EQ(idsIn("IfcDoor").size(), 6u);
}

// Sends a curtain wall of a type with a regular grid out and in, and compares the number of its
// lines and panels.
TEST_F(BuildingsFromIFC, HaveCurtainWallsWithTheirGrids) {
  begin();
  Ref<WallType> type;
  for (const Ref<WallType>& t : document->get_WallTypes())
    if (std::string(t->get_Name()) == "Shop front") type = t;
  ASSERT_TRUE(type);
  changed([&] {
    document->get_Create()->NewWall(Line::get_Bound({100, 3, 0}, {118, 15, 0}), type, level, 10, 0, false, false);
  });
  // Overwrites its results for each wall, and so it fits a building with a single one.
  const auto tell = [](const Ref<Document>& building) {
    std::array<std::size_t, 3> counts{};
    double area = 0;
    const eng::ADocument& d = building->native();
    d.elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
      const auto& wall = static_cast<const eng::VWall&>(e);
      area = wall.getLength() * wall.height;
      const eng::CGDriver& grid = eng::CGDriver::get(wall, 0);
      counts = {std::size_t(grid.u.order.size()), std::size_t(grid.v.order.size()), grid.getPanels().size()};
    });
    return std::pair(counts, area);
  };
  const auto before = tell(document), after = tell(exportedAndOpened());
  // Two grids without lines would be equal, too. This makes sure that there was something to
  // compare.
  EXPECT_GT(before.first[2], 1u);
  EXPECT_EQ(after.first, before.first);
  // The length is √(18² + 12²), about 21.63, and the height 10. The area may differ by 2 %.
  EXPECT_NEAR(after.second, before.second, 0.02 * before.second);
}

// Lines that lean, and a panel that hands have taken away.
TEST_F(BuildingsFromIFC, HaveCurtainWallsAsHandsHaveChangedThem) {
  begin();
  Ref<WallType> type;
  for (const Ref<WallType>& t : document->get_WallTypes())
    if (std::string(t->get_Name()) == "Curtain wall") type = t;
  ASSERT_TRUE(type);
  const auto gridOf = [](const Ref<Document>& building) -> const eng::CGDriver& {
    return eng::CGDriver::get(*building->native().only<eng::VWall>(), 0);
  };
  changed([&] {
    document->get_Create()->NewWall(Line::get_Bound({100, 3, 0}, {118, 15, 0}), type, level, 10, 0, false, false);
    // The grid and its panels are built when the document regenerates. Before that there is
    // nothing to lean, after the change of the angle the lines have to be laid out anew, and the
    // panels to choose from exist only after the third time.
    document->Regenerate();
    document->native().edit(gridOf(document))->vAngle = 0.2;
    document->Regenerate();
    // Points on the wall at 20, 40, 60 and 80 % of its length and half its height. The first is
    // (103.6, 5.4, 5).
    for (const double part : {0.2, 0.4, 0.6, 0.8})
      gridOf(document).addLine(false, {100 + 18 * part, 3 + 12 * part, 5}, false);
    document->Regenerate();
    document->native().remove({gridOf(document).getPanels().at(1)->id()});
  });
  document = exportedAndOpened();
  EXPECT_NEAR(gridOf(document).vAngle, 0.2, 1e-4);
  EXPECT_EQ(gridOf(document).v.order.size(), 4);
  // Four lines part the wall into five fields, and one panel was removed. A reader that filled
  // each field would give five.
  EXPECT_EQ(gridOf(document).getPanels().size(), 4u);
}

// Goes through the reasons for which a file is not opened at all, in contrast to damage that costs
// some of its elements. The handler that cancels comes last, because it would stop the others
// before their own reason is found.
TEST_F(BuildingsFromIFC, SayWhyTheyCannotBeOpened) {
  const auto refusal = [&](const std::string& path) {
    return thrownBy<ArgumentException>([&] { application->OpenIFCDocument(path); }).get_Message();
  };
  EXPECT_EQ(refusal(""), "File name not specified.\nParameter name: fileName");
  // The schema in the header decides. The file is well formed otherwise, and empty.
  EXPECT_EQ(refusal(write("", "IFC4")), "The file is of an incorrect type.\nParameter name: fileName");
  EXPECT_THROW(application->OpenIFCDocument(folder + "none.ifc"), FileArgumentNotFoundException);
  DocumentType announced{};
  application->add_DocumentOpening([&](auto&, const Ref<Events::DocumentOpeningEventArgs>& args) {
    announced = args->get_DocumentType();
    args->Cancel();
  });
  // An empty file of the right schema gets as far as the event, so it is the handler and nothing
  // else that ends the import.
  const std::string path = write("");
  EXPECT_EQ(thrownBy<OperationCanceledException>([&] { application->OpenIFCDocument(path); }).get_Message(),
            "Import cancelled by an event handler.");
  EXPECT_EQ(announced, DocumentType::IFC);
  // The refused and the cancelled files have left no document behind. The one that is counted was
  // there before, as nothing in this test has opened one.
  EXPECT_EQ(application->get_Documents()->get_Size(), 1);
}
