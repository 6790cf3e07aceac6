// What other programs write otherwise: slabs of several pieces, walls without axes, rooms that end at the plaster.
#include <random>
#include "engine/curtains/CurtainPanel.h"
#include "engine/families/FamilyInstance.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcfile/IFCSource.h"
#include "engine/materials/MaterialElem.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Writes small IFC2X3 files as text, opens them as documents and checks which elements, sizes and
// materials the model then holds. A test gathers records with the helpers, calls open(), and looks
// at the model through all(), volumes() or found(). Most tests do so in two rounds with
// openAgain() after the checks, so round 0 tests the reading of the foreign file and round 1 the
// reading of the model's own export. Lengths are written in metres while the engine answers in
// feet, hence the factors of 0.3048. Each fixture works in a folder named after its process and
// removes it at the end.
struct OthersFromIFC : TestModel {
  const std::string folder = testing::TempDir() + "others" + std::to_string(getpid()) + "/";
  std::string records;
  // Records #1 to #4 are fixed in open(), and added ones start at #11, so the two never collide.
  // Neither counter goes back when a test clears the records; numbers need only be unique, not
  // gapless.
  int last = 10, products = 0;
  OthersFromIFC() { std::filesystem::create_directories(folder); }
  ~OthersFromIFC() { std::filesystem::remove_all(folder); }

  // --- records, in metres
  std::string add(const std::string& record) {
    const std::string own = "#" + std::to_string(++last);
    records += own + "=" + record + ";\n";
    return own;
  }
  // Needs at least one entry, because the opening bracket is written together with the first one.
  // Three entries give "(#11,#12,#13)".
  static std::string listOf(const std::vector<std::string>& all) {
    std::string list;
    for (const std::string& one : all) list += (list.empty() ? "(" : ",") + one;
    return list + ")";
  }
  // std::to_string writes six decimals and so a decimal point even for whole numbers, which a STEP
  // file demands of reals.
  std::string point(double x, double y, double z) {
    return add("IFCCARTESIANPOINT((" + std::to_string(x) + "," + std::to_string(y) + "," + std::to_string(z) + "))");
  }
  // Takes the lowest corner, but a rectangle profile lies centred on its placement, so half the
  // width and depth are added first. box(2, 2, -0.3, 1, 1, 0.3) has its middle at (2.5, 2.5) and
  // reaches from -0.3 up to 0, as the extrusion runs along #4.
  std::string box(double x, double y, double z, double width, double depth, double height) {
    const std::string middle = add("IFCCARTESIANPOINT((" + std::to_string(x + width / 2) + "," +
                                   std::to_string(y + depth / 2) + "))"),
                      place = add("IFCAXIS2PLACEMENT2D(" + middle + ",$)"),
                      area = add("IFCRECTANGLEPROFILEDEF(.AREA.,$," + place + "," + std::to_string(width) + "," +
                                 std::to_string(depth) + ")"),
                      foot = add("IFCAXIS2PLACEMENT3D(" + point(0, 0, z) + ",$,$)");
    return add("IFCEXTRUDEDAREASOLID(" + area + "," + foot + ",#4," + std::to_string(height) + ")");
  }
  // Wraps the items in a mapped item, the way programs share one shape among several products. Its
  // origin is #1 and its scale 1, so the items stay where box() put them.
  std::string shared(const std::vector<std::string>& items) {
    const std::string shape = add("IFCSHAPEREPRESENTATION($,'Body','SweptSolid'," + listOf(items) + ")"),
                      map = add("IFCREPRESENTATIONMAP(#2," + shape + ")"),
                      there = add("IFCCARTESIANTRANSFORMATIONOPERATOR3D($,$,#1,1.,$)");
    return add("IFCMAPPEDITEM(" + map + "," + there + ")");
  }
  // Without items the product gets no shape at all, as suits wholes that only hold parts. Every
  // product has the same placement #3, so coordinates are those of the model. Attributes after the
  // tag come in "more", which must begin with its own comma.
  std::string product(const std::string& entity, const std::vector<std::string>& items, const std::string& more = "") {
    const std::string shape = items.empty()
                                  ? "$"
                                  : add("IFCPRODUCTDEFINITIONSHAPE($,$,(" +
                                        add("IFCSHAPEREPRESENTATION($,'Body','Any'," + listOf(items) + ")") + "))");
    char id[30];
    // A global id has 22 characters. The same running number, without the zeros, becomes the name,
    // by which a test can recognise the product later.
    std::snprintf(id, sizeof id, "%022d", ++products);
    return add(entity + "('" + id + "',$,'" + std::to_string(products) + "',$,$,#3," + shape + ",$" + more + ")");
  }
  void open() {
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // on disk before it is opened below.
    std::ofstream(folder + "0.ifc") << "ISO-10303-21;\nHEADER;\nFILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n"
                                       "#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$);\n"
                                       "#3=IFCLOCALPLACEMENT($,#2); #4=IFCDIRECTION((0.,0.,1.));\n"
                                    << records << "ENDSEC;\nEND-ISO-10303-21;\n";
    document = application->OpenIFCDocument(folder + "0.ifc");
  }
  // Replaces the document, so elements found before the call belong to the former one and must be
  // looked up again. Later rounds overwrite the same 1.ifc.
  void openAgain() {
    EXPECT_TRUE(document->Export(folder, "1", Ref<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "1.ifc");
  }

  // --- what became of them
  template<class E> std::vector<const E*> all() {
    std::vector<const E*> found;
    // The filter by class is what permits the static_cast to E.
    document->native().elements().each(eng::classOf<E>(),
                                       [&](const eng::Element& e) { found.push_back(static_cast<const E*>(&e)); });
    return found;
  }
  // Rounding to three decimals makes volumes comparable as texts, and a multiset keeps equal ones
  // apart while ignoring the order of the elements.
  template<class E> std::multiset<std::string> volumes() {  // in cubic metres
    std::multiset<std::string> found;
    for (const E* e : all<E>()) {
      char text[40];
      std::snprintf(text, sizeof text, "%.3f", e->getVolume() * std::pow(0.3048, 3));
      found.insert(text);
    }
    return found;
  }
};
using Texts = std::multiset<std::string>;

// A thicker head over a column is a piece of its slab, and no block reaches from the lowest point to the highest.
TEST_F(OthersFromIFC, SlabsOfSeveralPieces) {
  // The plate has 5 * 4 * 0.3 = 6 cubic metres and the head below it 0.3. One block from the
  // lowest point to the highest would have 5 * 4 * 0.6 = 12.
  product("IFCSLAB", {shared({box(0, 0, 0, 5, 4, 0.3), box(2, 2, -0.3, 1, 1, 0.3)})}, ",.FLOOR.");
  product("IFCSLAB", {shared({box(10, 0, 0, 5, 4, 0.3), box(16, 0, 0, 1, 1, 0.3)})}, ",.FLOOR.");  // side by side
  open();
  for (int round = 0; round < 2; ++round) {
    // One slab becomes a family instance and the other a floor. Both come to 6.3, so these checks
    // count them and their volumes but don't tell which is which.
    EXPECT_EQ(volumes<eng::FamilyInstance>(), Texts{"6.300"});
    EXPECT_EQ(volumes<eng::Floor>(), Texts{"6.300"});
    openAgain();
  }
}

// Each with a body: as items of one shape, or as parts, of which the file says what they are.
TEST_F(OthersFromIFC, SlabsInLayers) {
  product("IFCSLAB", {box(0, 0, 0, 5, 4, 0.2), box(0, 0, 0.2, 5, 4, 0.05)}, ",.FLOOR.");
  // The whole has no body of its own; its parts of 4 and 1 cubic metres must come back as one
  // floor of 5, like the slab above with its two items.
  const std::string whole = product("IFCSLAB", {}, ",.FLOOR."),
                    below = product("IFCBUILDINGELEMENTPART", {box(10, 0, 0, 5, 4, 0.2)}),
                    above = product("IFCBUILDINGELEMENTPART", {box(10, 0, 0.2, 5, 4, 0.05)});
  // The letter at the end keeps the ids of relations apart from those of products, which consist
  // of digits alone.
  add("IFCRELAGGREGATES('000000000000000000010a',$,$,$," + whole + ",(" + below + "," + above + "))");
  add("IFCRELASSOCIATESMATERIAL('000000000000000000010b',$,$,$,(" + below + ")," + add("IFCMATERIAL('Clay')") + ")");
  add("IFCRELASSOCIATESMATERIAL('000000000000000000010c',$,$,$,(" + above + ")," + add("IFCMATERIAL('Tiles')") + ")");
  open();
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(volumes<eng::Floor>(), (Texts{"5.000", "5.000"}));
    EXPECT_TRUE(all<eng::FamilyInstance>().empty());
    Texts layers;
    for (const eng::Floor* floor : all<eng::Floor>())
      for (const eng::Layer& l : document->native().at<eng::FloorAttributes>(floor->typeId).layers)
        if (const eng::Element* material = document->native().find(l.materialId))
          layers.insert(material->getName() + " " + std::to_string(std::lround(l.width * 304.8)));
    EXPECT_EQ(layers, (Texts{"Clay 200", "Tiles 50"}));
    openAgain();
  }
}

// Drawn far higher than the roof that cuts them, along its slope and across it.
TEST_F(OthersFromIFC, WallsUnderRoofsWithoutAxes) {
  // The plane goes through (0, 0, 3) with the normal (-0.6, 0, 0.8), so its height is 3 + 0.75 *
  // x. With .F. the half space lies on the side the normal points to, so the difference takes away
  // what is above the roof.
  const std::string slope = add("IFCAXIS2PLACEMENT3D(" + point(0, 0, 3) + "," + add("IFCDIRECTION((-0.6,0.,0.8))") +
                                "," + add("IFCDIRECTION((0.8,0.,0.6))") + ")"),
                    above = add("IFCHALFSPACESOLID(" + add("IFCPLANE(" + slope + ")") + ",.F.)");
  product("IFCWALL", {add("IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.," + box(0, 0, 0, 4, 0.3, 20) + "," + above + ")")});
  product("IFCWALL", {add("IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.," + box(2, 5, 0, 0.3, 6, 20) + "," + above + ")")});
  open();
  EXPECT_TRUE(all<eng::FamilyInstance>().empty());
  ASSERT_EQ(all<eng::VWall>().size(), 2u);
  const double volume = std::pow(0.3048, 3);
  // Taken by index, so the walls must come in the order of the file. This one runs along the slope
  // from x = 0 to 4, where the roof rises from 3 to 6, 4.5 on average.
  EXPECT_NEAR(all<eng::VWall>()[0]->getVolume() * volume, 4 * 0.3 * 4.5, 0.01);
  // This wall stands across the slope between x = 2 and 2.3, where the roof is 4.5 to 4.725 high.
  // The tolerance admits a level top anywhere between these, as either end is off by about 0.2
  // cubic metres.
  EXPECT_NEAR(all<eng::VWall>()[1]->getVolume() * volume, 6 * 0.3 * (3 + 0.75 * 2.15), 0.25) << "its top is level";
}

// Their outlines end at the plaster; where the middle of one would be, a column stands.
TEST_F(OthersFromIFC, RoomsInAnOpenPlan) {
  for (const auto& [x, y, width, depth] :
       {std::array{0., 0., 10., 0.3}, {0., 6.3, 10., 0.3}, {0., 0.3, 0.3, 6.}, {9.7, 0.3, 0.3, 6.}})
    product("IFCWALL", {box(x, y, 0, width, depth, 3)});
  product("IFCCOLUMN", {box(6.5, 2.9, 0, 0.5, 0.6, 3)});
  constexpr double kPlaster = 0.03;
  // The walls leave a space from 0.3 to 9.7 by 0.3 to 6.3, and the outlines stop 0.03 short of
  // them. The rooms meet at x = 4 with no wall between.
  const double low = 0.3 + kPlaster, deep = 6 - 2 * kPlaster;
  product("IFCSPACE", {box(low, low, 0, 3.7 - kPlaster, deep, 2.8)}, ",.ELEMENT.,.INTERNAL.,$");
  product("IFCSPACE", {box(4, low, 0, 5.7 - kPlaster, deep, 2.8)}, ",.ELEMENT.,.INTERNAL.,$");
  open();
  for (int round = 0; round < 2; ++round) {
    const std::vector<const eng::RoomElem*> rooms = all<eng::RoomElem>();
    ASSERT_EQ(rooms.size(), 2u);
    // The area must reach the walls: the outline alone has 3.67 * 5.94 = 21.8 square metres, well
    // outside the tolerance around 22.2.
    EXPECT_NEAR(rooms[0]->getArea() * 0.3048 * 0.3048, 3.7 * 6, 0.01);
    // The column covers 0.5 * 0.6 = 0.3 square metres, so both 33.9 and 34.2 pass.
    EXPECT_NEAR(rooms[1]->getArea() * 0.3048 * 0.3048, 5.7 * 6 - 0.3, 0.31) << "with or without the column";
    openAgain();
  }
}

// A living room, a kitchen and a foyer with nothing between them but the ends of two walls. Their outlines follow
// these, so they jump aside where all three meet. Each is as large as the file shows it, whichever comes first.
TEST_F(OthersFromIFC, RoomsThatMeetInTheOpen) {
  // The corners run counterclockwise, which makes the sum of cross products below positive. The
  // jumps of 0.06 go to the middle of the two wall ends, each 0.12 thick.
  const std::vector<std::pair<double, double>> outlines[]{
      {{0.3, 0.3}, {5, 0.3}, {5, 3.06}, {5.06, 3.06}, {5.06, 5}, {5, 5}, {5, 7.7}, {0.3, 7.7}},
      {{5.06, 3.06}, {7, 3.06}, {7, 3.12}, {9.7, 3.12}, {9.7, 7.7}, {5.12, 7.7}, {5.12, 5}, {5.06, 5}},
      {{5, 0.3}, {9.7, 0.3}, {9.7, 3}, {7, 3}, {7, 3.06}, {5, 3.06}}};
  // Must start sorted, since next_permutation reports the end once it wraps round to the sorted
  // order; only so do all six orders get their turn.
  std::array<int, 3> order{0, 1, 2};
  do {
    records.clear();
    for (const auto& [x, y, width, depth] : {std::array{0., 0., 10., 0.3},
                                             {0., 7.7, 10., 0.3},
                                             {0., 0.3, 0.3, 7.4},
                                             {9.7, 0.3, 0.3, 7.4},
                                             {5., 5., 0.12, 2.7},
                                             {7., 3., 2.7, 0.12}})
      product("IFCWALL", {box(x, y, 0, width, depth, 3)});
    std::map<std::string, double> areas;
    for (const int room : order) {
      std::vector<std::string> corners;
      double area = 0;
      const auto& outline = outlines[room];
      for (std::size_t i = 0; i < outline.size(); ++i) {
        const auto& [x, y] = outline[i];
        const auto& [nextX, nextY] = outline[(i + 1) % outline.size()];
        corners.push_back(add("IFCCARTESIANPOINT((" + std::to_string(x) + "," + std::to_string(y) + "))"));
        area += (x * nextY - nextX * y) / 2;
      }
      // A closed polyline repeats its first point. The area is already summed, with the modulo
      // closing that loop.
      corners.push_back(corners[0]);
      const std::string profile = add("IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$," +
                                      add("IFCPOLYLINE(" + listOf(corners) + ")") + ")");
      product("IFCSPACE", {add("IFCEXTRUDEDAREASOLID(" + profile + ",#2,#4,2.8)")}, ",.ELEMENT.,.INTERNAL.,$");
      // product() has just used this number as the name of the space, and the room is expected to
      // carry it as its number. Numbers run on through the permutations, so the map is made anew
      // for each.
      areas[std::to_string(products)] = area;
    }
    open();
    for (int round = 0; round < 2; ++round) {
      for (const eng::RoomElem* room : all<eng::RoomElem>())
        EXPECT_NEAR(room->getArea() * 0.3048 * 0.3048, areas.at(room->number), 0.15)
            << order[0] << order[1] << order[2] << ", " << round;
      openAgain();
    }
  } while (std::ranges::next_permutation(order).found);
}

// Skylights, which lie, and doors that stand in no wall.
TEST_F(OthersFromIFC, LooseInsertsKeepTheirSizes) {
  // No sizes are given, so they can only come from the body. The window lies flat, and its extent
  // along y, 1.2, counts as its height.
  product("IFCWINDOW", {box(0, 0, 3, 0.8, 1.2, 0.1)}, ",$,$");
  // Here height and width are given and differ from the body of 2.05 by 0.93; the given ones must
  // win.
  product("IFCDOOR", {box(5, 0, 0, 0.93, 0.1, 2.05)}, ",2.,0.9");
  open();
  for (int round = 0; round < 2; ++round) {
    // Comes first in this loop because the checks read the exported file itself, not the model.
    openAgain();
    eng::IFCFileOwner file;
    EXPECT_TRUE(file.load(folder + "1.ifc"));
    eng::IFCSource from(file);
    for (const auto& [entity, width, height] : {std::tuple("IfcWindow", 0.8, 1.2), {"IfcDoor", 0.9, 2.0}}) {
      const eng::IFCHandles all = from.all(entity);
      ASSERT_EQ(all.size(), 1);
      EXPECT_NEAR(*from.lengthOf(all[0], "OverallWidth") * 0.3048, width, 1e-4);
      EXPECT_NEAR(*from.lengthOf(all[0], "OverallHeight") * 0.3048, height, 1e-4);
    }
  }
}

// A frame and the pane in it are one open shell.
TEST_F(OthersFromIFC, FramesAreSolidWhateverTheirPanesAre) {
  std::vector<std::string> faces;
  using Corners = std::vector<std::array<double, 3>>;
  const auto face = [&](std::initializer_list<Corners> loops) {
    std::vector<std::string> bounds;
    for (const Corners& loop : loops) {
      std::vector<std::string> points;
      for (const auto& [x, y, z] : loop) points.push_back(point(x, y, z));
      bounds.push_back(add((bounds.empty() ? "IFCFACEOUTERBOUND(" : "IFCFACEBOUND(") +
                           add("IFCPOLYLOOP(" + listOf(points) + ")") + ",.T.)"));
    }
    faces.push_back(add("IFCFACE(" + listOf(bounds) + ")"));
  };
  // A rectangle of 1 by 1.2 in the plane at y, drawn in by "in" on each side. Its corners turn so
  // that it faces towards negative y, or towards positive y when reversed for a back.
  const auto ring = [](double in, double y, bool isBack) {
    Corners corners{{in, y, in}, {1 - in, y, in}, {1 - in, y, 1.2 - in}, {in, y, 1.2 - in}};
    if (isBack) std::ranges::reverse(corners);
    return corners;
  };
  // The frame's front and back, each with a hole that turns the other way than its outer loop. The
  // hole is drawn in by 0.1 in front and by 0.15 behind, so the opening narrows.
  face({ring(0, 0, false), ring(0.1, 0, true)}), face({ring(0, 0.1, true), ring(0.15, 0.1, false)});
  for (const double in : {0.0, 0.1}) {
    // The factor of 1.5 leads from 0 to 0 and from 0.1 to 0.15, which matches the holes above. The
    // outer sides and those of the opening turn in opposite ways, so both face out of the frame's
    // substance.
    const Corners front = ring(in, 0, false), back = ring(1.5 * in, 0.1, false);
    for (std::size_t i = 0, next = 1; i < 4; ++i, next = (i + 1) % 4)
      if (in == 0) face({{front[next], front[i], back[i], back[next]}});
      else face({{front[i], front[next], back[next], back[i]}});
  }
  face({ring(0.15, 0.1, true)});  // flush with the back
  product("IFCWINDOW", {add("IFCSHELLBASEDSURFACEMODEL((" + add("IFCOPENSHELL(" + listOf(faces) + ")") + "))")},
          ",$,$");
  open();
  for (int round = 0; round < 2; ++round) {
    ASSERT_EQ(all<eng::FamilyInstance>().size(), 1u);
    // The frame alone: 1 * 1.2 * 0.1 = 0.12 less the tapering opening, from 0.8 * 1 in front to
    // 0.7 * 0.9 behind, about 0.0713. The pane is a single face and adds nothing.
    EXPECT_NEAR(all<eng::FamilyInstance>()[0]->getVolume() * std::pow(0.3048, 3), 0.0487, 0.001);
    openAgain();
  }
}

// Two leaves with a slit between them, and a bar over that.
TEST_F(OthersFromIFC, DoubleDoorsInGlass) {
  const std::string front = product("IFCCURTAINWALL", {});
  std::vector<std::string> parts;
  for (const auto& [x, z, width, height] :
       {std::array{0., 0., 1.6, 3.}, {3.35, 0., 1.65, 3.}, {1.6, 2.1, 0.875, 0.9}, {2.475, 2.1, 0.875, 0.9}})
    parts.push_back(product("IFCPLATE", {box(x, 0, z, width, 0.02, height)}));
  parts.push_back(product("IFCMEMBER", {box(2.45, -0.05, 2.1, 0.05, 0.12, 0.9)}));
  // The leaves reach from 1.6 to 2.473 and from 2.477 to 3.35, which leaves a slit of 4 mm.
  // Together they are 1.75 wide and must become one door, not two of half the width.
  parts.push_back(
      product("IFCDOOR", {box(1.6, -0.02, 0, 0.873, 0.06, 2.1), box(2.477, -0.02, 0, 0.873, 0.06, 2.1)}, ",2.1,1.75"));
  add("IFCRELAGGREGATES('000000000000000000010a',$,$,$," + front + "," + listOf(parts) + ")");
  open();
  for (int round = 0; round < 2; ++round) {
    std::vector<double> doors;
    int panes = 0;
    for (const eng::CurtainPanel* cell : all<eng::CurtainPanel>())
      if (cell->getCategoryId() == ElementId(BuiltInCategory::OST_Doors)) doors.push_back(cell->getWidth() * 0.3048);
      else ++panes;
    ASSERT_EQ(doors.size(), 1u);
    EXPECT_NEAR(doors[0], 1.75, 0.06);
    EXPECT_EQ(panes, 4);
    openAgain();
  }
}

// --- of what things consist

struct SubstancesFromIFC : OthersFromIFC {
  std::mt19937 random{};
  // From 0 to count - 1; count must not be 0. The numbers of mt19937 are fixed by the standard, so
  // a seed gives the same file on every platform.
  std::size_t pick(std::size_t count) { return random() % count; }
  std::map<std::string, std::string> told{};       // by global ids
  std::map<std::string, std::string> materials{};  // their records, by their names
  int relations = 0;

  // The id that the next call of product() will use. Ask for it directly before that call, as any
  // product made in between takes it.
  std::string nextId() const {
    char id[30];
    std::snprintf(id, sizeof id, "%022d", products + 1);
    return id;
  }
  std::string relate(const std::string& entity, const std::string& ends) {
    char id[30];
    std::snprintf(id, sizeof id, "%021dr", ++relations);
    return add(entity + "('" + id + "',$,$,$," + ends + ")");
  }
  // The first use of a name writes its record and later ones refer to it. The map must therefore
  // be cleared together with the records, or it would point to materials the file no longer has.
  void giveMaterial(const std::string& name, const std::string& to) {
    std::string& known = materials[name];
    if (known.empty()) known = add("IFCMATERIAL('" + name + "')");
    relate("IFCRELASSOCIATESMATERIAL", "(" + to + ")," + known);
  }
  // The style belongs to the item of the shape, not to the product. The red part is drawn at
  // random from 0.1 to 0.9, which also moves the random sequence on.
  void paint(const std::string& item, const std::string& look) {
    const std::string color = add("IFCCOLOURRGB($,0." + std::to_string(1 + pick(9)) + ",0.5,0.2)"),
                      surface = add("IFCSURFACESTYLE('" + look + "',.BOTH.,(" +
                                    add("IFCSURFACESTYLERENDERING(" + color + ",0.,$,$,$,$,$,$,.NOTDEFINED.)") + "))");
    add("IFCSTYLEDITEM(" + item + ",(" + add("IFCPRESENTATIONSTYLEASSIGNMENT((" + surface + "))") + "),$)");
  }
  // Of what each thing consists in the model, by its global id.
  std::map<std::string, std::string> found() {
    std::map<std::string, std::string> all;
    const eng::ADocument& model = document->native();
    model.elements().each([&](const eng::Element& e) {
      const auto known = told.find(eng::ifcGuidOf(model, e.id()));
      if (known == told.end()) return;
      // Makes the entry before looking at quantities, so a thing without any material shows up
      // with an empty text instead of being absent.
      std::string& names = all[known->first];
      for (const eng::MaterialQuantity& q : call([&] { return e.getMaterialQuantities(); }))
        if (q.volume > 0) names += (names.empty() ? "" : ", ") + model.at<eng::MaterialElem>(q.materialId).name;
    });
    return all;
  }
};

// Many are alike in name and shape, and only their materials differ. The file tells these of the thing, of its type, or
// of what it is part of; and it paints most of them.
TEST_F(SubstancesFromIFC, EachConsistsOfWhatTheFileSays) {
  struct Kind {
    const char *entity, *more, *type, *typeMore;
    double width, depth, height;
  };
  static constexpr Kind kinds[]{
      {"IFCCOLUMN", "", "IFCCOLUMNTYPE", ",.COLUMN.", 0.3, 0.3, 3},
      {"IFCBEAM", "", "IFCBEAMTYPE", ",.BEAM.", 4, 0.2, 0.3},
      {"IFCMEMBER", "", "IFCMEMBERTYPE", ",.BRACE.", 3, 0.1, 0.1},
      {"IFCPLATE", "", "IFCPLATETYPE", ",.SHEET.", 1, 0.02, 2},
      {"IFCFURNISHINGELEMENT", "", "IFCFURNITURETYPE", ",.NOTDEFINED.", 1.6, 0.8, 0.7},
      {"IFCFOOTING", ",.PAD_FOOTING.", nullptr, "", 1, 1, 0.5},
      {"IFCRAILING", ",.HANDRAIL.", "IFCRAILINGTYPE", ",.HANDRAIL.", 3, 0.05, 1},
      {"IFCSLAB", ",.FLOOR.", "IFCSLABTYPE", ",.FLOOR.", 5, 4, 0.2},
      {"IFCSLAB", ",.ROOF.", "IFCSLABTYPE", ",.ROOF.", 5, 4, 0.2},
      {"IFCWALL", "", "IFCWALLTYPE", ",.STANDARD.", 5, 0.3, 3},
      {"IFCDOOR", ",2.,1.", nullptr, "", 1, 0.1, 2},
      {"IFCWINDOW", ",1.,1.", nullptr, "", 1, 0.1, 1},
      {"IFCCOVERING", ",.CEILING.", "IFCCOVERINGTYPE", ",.CEILING.", 5, 4, 0.05},
      {"IFCBUILDINGELEMENTPROXY", ",$", "IFCBUILDINGELEMENTPROXYTYPE", ",.NOTDEFINED.", 1, 1, 1}};
  constexpr const char *substances[]{"Oak", "S355", "Cast concrete", "Glass", "Beech"},
      *looks[]{"Red", "White", "Grey"};
  for (int seed = 1; seed <= Vantrel::rounds(2); ++seed) {
    SCOPED_TRACE(seed);
    random.seed(unsigned(seed));
    // These three belong together: what is told and which materials are known hold only for the
    // current records.
    records.clear(), told.clear(), materials.clear();
    for (int i = 0; i < 90; ++i) {
      const Kind& kind = kinds[pick(std::size(kinds))];
      const std::string substance = substances[pick(std::size(substances))];
      // Ten in a row, 12 m apart; number 37 stands at (84, 36). Nothing is longer than 5 m, so
      // neighbours don't touch.
      const double x = 12 * (i % 10), y = 12 * (i / 10);
      const std::string item = box(x, y, 0, kind.width, kind.depth, kind.height);
      // Three in four are painted. The names of the looks never occur among the substances, so a
      // look taken for the material shows in the comparison.
      if (pick(4) > 0) paint(item, looks[pick(std::size(looks))]);
      const std::string id = nextId(), thing = product(kind.entity, {item}, kind.more);
      told[id] = substance;
      if (std::string_view(kind.entity) == "IFCWALL" && pick(2)) {  // with a door in it
        // The order of these declarations matters: the hole takes its number first, so that the id
        // asked for next is that of the door.
        const std::string hole = product("IFCOPENINGELEMENT", {box(x + 1, y, 0, 1, kind.depth, 2.1)}), its = nextId(),
                          door = product("IFCDOOR", {box(x + 1, y + 0.1, 0, 1, 0.1, 2.1)}, ",2.1,1."),
                          wood = substances[pick(std::size(substances))];
        relate("IFCRELVOIDSELEMENT", thing + "," + hole), relate("IFCRELFILLSELEMENT", hole + "," + door);
        giveMaterial(wood, door);
        told[its] = wood;
      }
      const std::size_t by = pick(3);
      // Kinds without a type fall through to the last branch, and the thing gets the material
      // itself.
      if (by == 1 && kind.type) {
        // Puts a "t" in place of one leading zero, which keeps the length of 22 and sets the id
        // apart from that of the thing. All types have the same name, so telling them apart by
        // name would mix up their materials.
        const std::string type = add(std::string(kind.type) + "('" + id.substr(0, 15) + "t" + id.substr(16) +
                                     "',$,'Thing:Plain',$,$,$,$,$,$" + kind.typeMore + ")");
        relate("IFCRELDEFINESBYTYPE", "(" + thing + ")," + type);
        giveMaterial(substance, type);
      } else if (by == 2) {
        const std::string whole = product("IFCELEMENTASSEMBLY", {}, ",$,.NOTDEFINED.");
        relate("IFCRELAGGREGATES", whole + ",(" + thing + ")");
        giveMaterial(substance, whole);
      } else giveMaterial(substance, thing);
    }
    open();
    for (int round = 0; round < 2; ++round) {
      EXPECT_EQ(found(), told) << round;
      openAgain();
    }
  }
}

// Treads and rails say more than the material of their stair. What is told of a roof holds for its slabs.
TEST_F(SubstancesFromIFC, SeveralLooksAndWholes) {
  const std::string treads = box(0, 0, 0, 1, 3, 0.2), rail = box(0, 0, 0.2, 0.05, 3, 1);
  paint(treads, "Oak"), paint(rail, "Steel");
  // The two looks are expected although the stair is given concrete below. With a single look, as
  // in the test before, the given material counts.
  told[nextId()] = "Oak, Steel";
  giveMaterial("Concrete", product("IFCSTAIRFLIGHT", {treads, rail}, ",$,$,$,$"));
  told[nextId()] = "Rafters, Tiles";
  const std::string slab = product("IFCSLAB", {box(10, 0, 3, 5, 4, 0.25)}, ",.ROOF."),
                    whole = product("IFCROOF", {}, ",.FLAT_ROOF.");
  relate("IFCRELAGGREGATES", whole + ",(" + slab + ")");
  const auto layer = [&](const char* material, const char* thickness) {
    return add("IFCMATERIALLAYER(" + add("IFCMATERIAL('" + std::string(material) + "')") + "," + thickness + ",$)");
  };
  // The layers add up to 0.25, the thickness of the slab. They are told of the roof alone, which
  // has no body.
  const std::string layers = listOf({layer("Tiles", "0.05"), layer("Rafters", "0.2")});
  relate("IFCRELASSOCIATESMATERIAL", "(" + whole + ")," + add("IFCMATERIALLAYERSET(" + layers + ",'Roof')"));
  open();
  for (int round = 0; round < 2; ++round) {
    std::map<std::string, std::string> sorted;
    // Sorts the names and drops repeated ones, as their order in the model is not what is tested;
    // what is told above is therefore written in alphabetical order.
    for (const auto& [id, names] : found()) {
      std::set<std::string> each;
      std::istringstream all(names);
      for (std::string name; std::getline(all >> std::ws, name, ',');) each.insert(name);
      for (const std::string& name : each) sorted[id] += (sorted[id].empty() ? "" : ", ") + name;
    }
    EXPECT_EQ(sorted, told) << round;
    openAgain();
  }
}
