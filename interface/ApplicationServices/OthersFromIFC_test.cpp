// What other programs write otherwise: slabs of several pieces, walls without axes, rooms that end at the plaster.
#include "engine/families/FamilyInstance.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct OthersFromIFC : TestModel {
  const std::string folder = testing::TempDir() + "others" + std::to_string(getpid()) + "/";
  std::string records;
  int last = 10, products = 0;
  OthersFromIFC() { std::filesystem::create_directories(folder); }
  ~OthersFromIFC() { std::filesystem::remove_all(folder); }

  // --- records, in metres
  std::string add(const std::string& record) {
    const std::string own = "#" + std::to_string(++last);
    records += own + "=" + record + ";\n";
    return own;
  }
  static std::string listOf(const std::vector<std::string>& all) {
    std::string list;
    for (const std::string& one : all) list += (list.empty() ? "(" : ",") + one;
    return list + ")";
  }
  std::string point(double x, double y, double z) {
    return add("IFCCARTESIANPOINT((" + std::to_string(x) + "," + std::to_string(y) + "," + std::to_string(z) + "))");
  }
  std::string box(double x, double y, double z, double width, double depth, double height) {
    const std::string middle = add("IFCCARTESIANPOINT((" + std::to_string(x + width / 2) + "," +
                                   std::to_string(y + depth / 2) + "))"),
                      place = add("IFCAXIS2PLACEMENT2D(" + middle + ",$)"),
                      area = add("IFCRECTANGLEPROFILEDEF(.AREA.,$," + place + "," + std::to_string(width) + "," +
                                 std::to_string(depth) + ")"),
                      foot = add("IFCAXIS2PLACEMENT3D(" + point(0, 0, z) + ",$,$)");
    return add("IFCEXTRUDEDAREASOLID(" + area + "," + foot + ",#4," + std::to_string(height) + ")");
  }
  std::string shared(const std::vector<std::string>& items) {
    const std::string shape = add("IFCSHAPEREPRESENTATION($,'Body','SweptSolid'," + listOf(items) + ")"),
                      map = add("IFCREPRESENTATIONMAP(#2," + shape + ")"),
                      there = add("IFCCARTESIANTRANSFORMATIONOPERATOR3D($,$,#1,1.,$)");
    return add("IFCMAPPEDITEM(" + map + "," + there + ")");
  }
  std::string product(const std::string& entity, const std::vector<std::string>& items, const std::string& more = "") {
    const std::string shape = items.empty()
                                  ? "$"
                                  : add("IFCPRODUCTDEFINITIONSHAPE($,$,(" +
                                        add("IFCSHAPEREPRESENTATION($,'Body','Any'," + listOf(items) + ")") + "))");
    char id[30];
    std::snprintf(id, sizeof id, "%022d", ++products);
    return add(entity + "('" + id + "',$,'" + std::to_string(products) + "',$,$,#3," + shape + ",$" + more + ")");
  }
  void open() {
    std::ofstream(folder + "0.ifc") << "ISO-10303-21;\nHEADER;\nFILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n"
                                       "#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$);\n"
                                       "#3=IFCLOCALPLACEMENT($,#2); #4=IFCDIRECTION((0.,0.,1.));\n"
                                    << records << "ENDSEC;\nEND-ISO-10303-21;\n";
    document = application->OpenIFCDocument(folder + "0.ifc");
  }
  void openAgain() {
    EXPECT_TRUE(document->Export(folder, "1", Ref<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "1.ifc");
  }

  // --- what became of them
  template<class E> std::vector<const E*> all() {
    std::vector<const E*> found;
    document->native().elements().each(eng::classOf<E>(),
                                       [&](const eng::Element& e) { found.push_back(static_cast<const E*>(&e)); });
    return found;
  }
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
  product("IFCSLAB", {shared({box(0, 0, 0, 5, 4, 0.3), box(2, 2, -0.3, 1, 1, 0.3)})}, ",.FLOOR.");
  product("IFCSLAB", {shared({box(10, 0, 0, 5, 4, 0.3), box(16, 0, 0, 1, 1, 0.3)})}, ",.FLOOR.");  // side by side
  open();
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(volumes<eng::FamilyInstance>(), Texts{"6.300"});
    EXPECT_EQ(volumes<eng::Floor>(), Texts{"6.300"});
    openAgain();
  }
}

// Each with a body: as items of one shape, or as parts, of which the file says what they are.
TEST_F(OthersFromIFC, SlabsInLayers) {
  product("IFCSLAB", {box(0, 0, 0, 5, 4, 0.2), box(0, 0, 0.2, 5, 4, 0.05)}, ",.FLOOR.");
  const std::string whole = product("IFCSLAB", {}, ",.FLOOR."),
                    below = product("IFCBUILDINGELEMENTPART", {box(10, 0, 0, 5, 4, 0.2)}),
                    above = product("IFCBUILDINGELEMENTPART", {box(10, 0, 0.2, 5, 4, 0.05)});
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
  const std::string slope = add("IFCAXIS2PLACEMENT3D(" + point(0, 0, 3) + "," + add("IFCDIRECTION((-0.6,0.,0.8))") +
                                "," + add("IFCDIRECTION((0.8,0.,0.6))") + ")"),
                    above = add("IFCHALFSPACESOLID(" + add("IFCPLANE(" + slope + ")") + ",.F.)");
  product("IFCWALL", {add("IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.," + box(0, 0, 0, 4, 0.3, 20) + "," + above + ")")});
  product("IFCWALL", {add("IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.," + box(2, 5, 0, 0.3, 6, 20) + "," + above + ")")});
  open();
  EXPECT_TRUE(all<eng::FamilyInstance>().empty());
  ASSERT_EQ(all<eng::VWall>().size(), 2u);
  const double volume = std::pow(0.3048, 3);
  EXPECT_NEAR(all<eng::VWall>()[0]->getVolume() * volume, 4 * 0.3 * 4.5, 0.01);
  EXPECT_NEAR(all<eng::VWall>()[1]->getVolume() * volume, 6 * 0.3 * (3 + 0.75 * 2.15), 0.25) << "its top is level";
}

// Their outlines end at the plaster; where the middle of one would be, a column stands.
TEST_F(OthersFromIFC, RoomsInAnOpenPlan) {
  for (const auto& [x, y, width, depth] :
       {std::array{0., 0., 10., 0.3}, {0., 6.3, 10., 0.3}, {0., 0.3, 0.3, 6.}, {9.7, 0.3, 0.3, 6.}})
    product("IFCWALL", {box(x, y, 0, width, depth, 3)});
  product("IFCCOLUMN", {box(6.5, 2.9, 0, 0.5, 0.6, 3)});
  constexpr double kPlaster = 0.03;
  const double low = 0.3 + kPlaster, deep = 6 - 2 * kPlaster;
  product("IFCSPACE", {box(low, low, 0, 3.7 - kPlaster, deep, 2.8)}, ",.ELEMENT.,.INTERNAL.,$");
  product("IFCSPACE", {box(4, low, 0, 5.7 - kPlaster, deep, 2.8)}, ",.ELEMENT.,.INTERNAL.,$");
  open();
  for (int round = 0; round < 2; ++round) {
    const std::vector<const eng::RoomElem*> rooms = all<eng::RoomElem>();
    ASSERT_EQ(rooms.size(), 2u);
    EXPECT_NEAR(rooms[0]->getArea() * 0.3048 * 0.3048, 3.7 * 6, 0.01);
    EXPECT_NEAR(rooms[1]->getArea() * 0.3048 * 0.3048, 5.7 * 6 - 0.3, 0.31) << "with or without the column";
    openAgain();
  }
}
