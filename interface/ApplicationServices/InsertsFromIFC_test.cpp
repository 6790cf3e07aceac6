// Doors, windows and holes in the walls of IFC files look as they do there, whoever has drawn them.
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/walls/VWall.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// A wall of 12 x 0.3 x 3 m, which begins at the origin and runs along x. Records count from 100.
struct InsertsFromIFC : TestModel {
  // The process id keeps test programs that run side by side out of each other's files. The slash
  // at the end is needed, since file names are appended as they are.
  const std::string folder = testing::TempDir() + "inserts" + std::to_string(getpid()) + "/";
  InsertsFromIFC() { std::filesystem::create_directories(folder); }
  ~InsertsFromIFC() { std::filesystem::remove_all(folder); }

  // Writes 0.ifc from the shared records #1 to #22 and those of the test, opens it and exports it
  // at once as 1.ifc; what comes back is read from that export. The file names no unit and the
  // tests take its lengths for metres, while the engine counts in feet: hence their factor 0.3048.
  WrittenIfc open(const std::string& records) {
    // The rectangle is centred on (6, 0), so the wall reaches from x = 0 to 12 and from y = -0.15
    // to 0.15. Placement #21 stands at y = 0.5, with z along -y and x along the wall, so its y
    // points up: a profile there is drawn as way along the wall and height, and an extrusion by 1
    // goes right through, to y = -0.5. The stream is a temporary, closed before the file is opened
    // below.
    std::ofstream(folder + "0.ifc") << R"(ISO-10303-21;
HEADER;
FILE_SCHEMA(('IFC2X3'));
ENDSEC;
DATA;
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCDIRECTION((1.,0.,0.)); #6=IFCDIRECTION((0.,-1.,0.));
#7=IFCCARTESIANPOINT((6.,0.)); #8=IFCAXIS2PLACEMENT2D(#7,$); #9=IFCRECTANGLEPROFILEDEF(.AREA.,$,#8,12.,0.3);
#10=IFCEXTRUDEDAREASOLID(#9,#2,#4,3.); #11=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#10));
#12=IFCCARTESIANPOINT((0.,0.)); #13=IFCCARTESIANPOINT((12.,0.)); #14=IFCPOLYLINE((#12,#13));
#15=IFCSHAPEREPRESENTATION($,'Axis','Curve2D',(#14)); #16=IFCPRODUCTDEFINITIONSHAPE($,$,(#15,#11));
#17=IFCWALLSTANDARDCASE('0000000000000000000001',$,$,$,$,#3,#16,$);
#20=IFCCARTESIANPOINT((0.,0.5,0.)); #21=IFCAXIS2PLACEMENT3D(#20,#6,#5); #22=IFCAXIS2PLACEMENT2D(#12,$);
)" << records << "ENDSEC;\nEND-ISO-10303-21;\n";
    document = application->OpenIFCDocument(folder + "0.ifc");
    return again(1);
  }
  // The round becomes the name of the file. Since 0 is the source and 1 is taken by open, rounds
  // after it count from 2. To go on with the written file, a test has to open it itself.
  WrittenIfc again(int round) {
    const std::string name = std::to_string(round);
    EXPECT_TRUE(document->Export(folder, name, Ref<IFCExportOptions>()));
    return WrittenIfc::read(folder + name + ".ifc");
  }
};

// Round, with three corners, and one that stands in the wall as a block, leaning at its top.
TEST_F(InsertsFromIFC, KeepTheOutlinesOfHoles) {
  const std::string shapes[]{
      "#100=IFCCARTESIANPOINT((2.,1.5)); #101=IFCAXIS2PLACEMENT2D(#100,$); "
      "#102=IFCCIRCLEPROFILEDEF(.AREA.,$,#101,0.5);",
      "#200=IFCCARTESIANPOINT((5.,1.)); #201=IFCCARTESIANPOINT((6.,1.)); #202=IFCCARTESIANPOINT((6.,2.)); "
      "#203=IFCPOLYLINE((#200,#201,#202,#200)); #204=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#203);",
      "#300=IFCCARTESIANPOINT((9.,1.)); #301=IFCAXIS2PLACEMENT2D(#300,$); "
      "#302=IFCRECTANGLEPROFILEDEF(.AREA.,$,#301,1.,1.5);"};
  // The profile that ends each text of shapes, in the same order.
  const int profiles[]{102, 204, 302};
  std::string records;
  for (int i = 0; i < 3; ++i) {
    const std::string n = std::to_string(i + 1), profile = std::to_string(profiles[i]);
    // For i = 0 this gives #150 to #154: the solid of profile #102 in plane #21, its two shape
    // records, the opening, and the relation that cuts it from wall #17. The shapes stay below 50
    // in their hundreds, so no number is there twice.
    records += shapes[i] + "\n#" + n + "50=IFCEXTRUDEDAREASOLID(#" + profile + ",#21,#4,1.); #" + n +
               "51=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#" + n + "50)); #" + n +
               "52=IFCPRODUCTDEFINITIONSHAPE($,$,(#" + n + "51)); #" + n +
               "53=IFCOPENINGELEMENT('000000000000000000001" + n + "',$,$,$,$,#3,#" + n + "52,$); #" + n +
               "54=IFCRELVOIDSELEMENT('000000000000000000002" + n + "',$,$,$,#17,#" + n + "53);\n";
  }
  open(records);
  const double areas[]{eng::geo::kPi / 4, 0.5, 1.5};
  // Round 2 looks at the wall that came from 0.ifc, round 3 at the one from 2.ifc. It is fetched
  // anew each time, because the document is replaced at the end.
  for (int round = 2; round < 4; ++round) {
    const auto* wall = document->native().only<eng::VWall>();
    ASSERT_TRUE(wall);
    // 36 - 0.785 - 0.5 - 1.5 = 33.215 m², times 0.3 is 9.964 m³. A triangle cut as the rectangle
    // around it would take 0.15 m³ more, a circle cut as a square 0.064: both are far beyond the
    // tolerance.
    EXPECT_NEAR(wall->getVolume() * std::pow(0.3048, 3), 0.3 * (12 * 3 - areas[0] - areas[1] - areas[2]), 0.005);
    const WrittenIfc written = again(round);
    EXPECT_EQ(written.all("IFCOPENINGELEMENT").size(), 3u);
    document = application->OpenIFCDocument(folder + std::to_string(round) + ".ifc");
  }
}

// Two doors of one style are each other's mirror image: one family has both. Each looks as it is drawn, cuts its wall,
// and can be flipped.
TEST_F(InsertsFromIFC, ShowDoorsAsTheyAreDrawn) {
  // A leaf of 0.96 x 0.05 x 2.1 reaches from y = 0.025 to 0.075, and a handle goes on from there
  // to 0.125. It sits at x = 0.4 in #131 and at x = -0.4 in #133, which makes these two mirror
  // images.
  std::string records = R"(
#100=IFCCARTESIANPOINT((0.,0.05)); #101=IFCAXIS2PLACEMENT2D(#100,$); #102=IFCRECTANGLEPROFILEDEF(.AREA.,$,#101,0.96,0.05);
#103=IFCEXTRUDEDAREASOLID(#102,#2,#4,2.1);
#110=IFCCARTESIANPOINT((0.4,0.1)); #111=IFCAXIS2PLACEMENT2D(#110,$); #112=IFCRECTANGLEPROFILEDEF(.AREA.,$,#111,0.1,0.05);
#113=IFCCARTESIANPOINT((0.,0.,1.)); #114=IFCAXIS2PLACEMENT3D(#113,$,$); #115=IFCEXTRUDEDAREASOLID(#112,#114,#4,0.05);
#120=IFCCARTESIANPOINT((-0.4,0.1)); #121=IFCAXIS2PLACEMENT2D(#120,$); #122=IFCRECTANGLEPROFILEDEF(.AREA.,$,#121,0.1,0.05);
#125=IFCEXTRUDEDAREASOLID(#122,#114,#4,0.05);
#130=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#103,#115)); #131=IFCPRODUCTDEFINITIONSHAPE($,$,(#130));
#132=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#103,#125)); #133=IFCPRODUCTDEFINITIONSHAPE($,$,(#132));
#140=IFCRECTANGLEPROFILEDEF(.AREA.,$,#22,1.,1.); #141=IFCEXTRUDEDAREASOLID(#140,#2,#4,2.13);
#142=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#141)); #143=IFCPRODUCTDEFINITIONSHAPE($,$,(#142));
#150=IFCDOORSTYLE('0000000000000000000101',$,'Oak',$,$,$,$,$,.SINGLE_SWING_LEFT.,.NOTDEFINED.,.F.,.F.);
#151=IFCDOORSTYLE('0000000000000000000102',$,'Oak',$,$,$,$,$,.SINGLE_SWING_RIGHT.,.NOTDEFINED.,.F.,.F.);
#152=IFCRELDEFINESBYTYPE('0000000000000000000103',$,$,$,(#204),#150);
#153=IFCRELDEFINESBYTYPE('0000000000000000000104',$,$,$,(#304,#404),#151);
)";
  // Each text closes the point that the loop opens and goes on with its placement. The third has
  // its x axis along -x: that door is turned by half a turn, which is not the same as mirrored.
  const char* const places[]{"3.,0.,0.)); #201=IFCAXIS2PLACEMENT3D(#200,$,$);",
                             "6.,0.,0.)); #301=IFCAXIS2PLACEMENT3D(#300,$,$);",
                             "9.,0.,0.)); #409=IFCDIRECTION((-1.,0.,0.)); #401=IFCAXIS2PLACEMENT3D(#400,#4,#409);"};
  for (int i = 0; i < 3; ++i) {
    const std::string n = std::to_string(i + 2);
    records += "#" + n + "00=IFCCARTESIANPOINT((" + places[i] + " #" + n + "02=IFCLOCALPLACEMENT($,#" + n + "01); #" +
               n + "03=IFCOPENINGELEMENT('000000000000000000020" + n + "',$,$,$,$,#" + n + "02,#143,$); #" + n +
               "04=IFCDOOR('000000000000000000030" + n + "',$,$,$,$,#" + n + "02,#" + (i ? "133" : "131") +
               ",$,2.13,1.); #" + n + "05=IFCRELVOIDSELEMENT('000000000000000000040" + n + "',$,$,$,#17,#" + n +
               "03); #" + n + "06=IFCRELFILLSELEMENT('000000000000000000050" + n + "',$,$,$,#" + n + "03,#" + n +
               "04);\n";
  }
  WrittenIfc before;
  // 0.1008 + 0.00025 = 0.10105 m³. The handle is 25 times the tolerance below, so a door that has
  // lost it fails.
  const double volume = 0.96 * 0.05 * 2.1 + 0.1 * 0.05 * 0.05;
  for (int round = 1; round < 4; ++round) {
    const WrittenIfc now = round > 1 ? again(round) : open(records);
    const auto doors = now.all("IFCDOOR");
    ASSERT_EQ(doors.size(), 3u);
    for (const auto& door : doors) {
      EXPECT_NEAR(door.volume, volume, 1e-5);
      EXPECT_EQ(door.fills, 1);
    }
    // 0.1 + 0.05 / 2 = 0.125, and -0.125 for the door that is turned; the leaf alone would end at
    // 0.075. This counts on the doors coming in the order of the records.
    EXPECT_NEAR(doors[0].high[1], 0.125, 1e-4);  // their handles
    EXPECT_NEAR(doors[1].high[1], 0.125, 1e-4);
    EXPECT_NEAR(doors[2].low[1], -0.125, 1e-4);
    EXPECT_EQ(now.count.at("IFCDOORSTYLE"), 2);
    EXPECT_NEAR(now.all("IFCWALLSTANDARDCASE").at(0).volume, 0.3 * (12 * 3 - 3 * 2.13), 1e-3);
    // Null again in each round, as each has another document. The first door sets it, and the
    // others must have that very symbol, though the file has two styles.
    const eng::FamilySymbol* type = nullptr;
    std::vector<bool> mirrored;
    document->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
      const auto& door = static_cast<const eng::FamilyInstance&>(e);
      EXPECT_TRUE(!type || type == door.getMasterFamilySymbol());
      type = door.getMasterFamilySymbol();
      mirrored.push_back(door.isMirrored());
      EXPECT_TRUE(door.can(ControlShape::DoubleHorizontalArrow) && door.can(ControlShape::DoubleVerticalArrow));
    });
    EXPECT_EQ(mirrored, (std::vector{false, true, true}));
    if (round > 1)
      for (const std::string& change : before.compare(now)) ADD_FAILURE() << change;
    before = now;
    document = application->OpenIFCDocument(folder + std::to_string(round) + ".ifc");
  }
}

// Nobody has drawn a door of that size: it is one more type of its family, not a family of its own.
TEST_F(InsertsFromIFC, GoBackToTheirFamilies) {
  document = application->NewProjectDocument("metric/Default");
  eng::ADocument& model = document->native();
  changed([&] {
    const eng::FamilySymbol* like = nullptr;
    model.elements().each(eng::classOf<eng::FamilySymbol>(), [&](const eng::Element& e) {
      const auto& type = static_cast<const eng::FamilySymbol&>(e);
      if (type.getFamilyName() == "Single door") like = &type;
    });
    ASSERT_TRUE(like);
    // The copy stays in the family of the type it is made from; its name and its height, in feet,
    // are its own.
    const auto& made = model.at<eng::FamilySymbol>(like->createIdenticalAndAddNamed(model, "Low"));
    model.edit(made)->height = 5;
    // The level of the fixture belongs to the document that was replaced above, so the new one's
    // is taken before a wall is made.
    level = wrap<Level>(model.only<Level::Engine>());
    const Ref<Wall> wall = newWall({}, {20, 0, 0});
    document->get_Create()->NewFamilyInstance({5, 0, 0}, wrap<FamilySymbol>(&made), wall, level,
                                              Structure::StructuralType::NonStructural);
  });
  again(1);
  // From here the checks ask document, since model still refers to the project that was exported.
  document = application->OpenIFCDocument(folder + "1.ifc");
  const auto* door = document->native().only<eng::FamilyInstance>();
  ASSERT_TRUE(door);
  EXPECT_EQ(door->getMasterFamilySymbol()->getFamilyName(), "Single door");
  EXPECT_EQ(door->getMasterFamilySymbol()->getName(), "Low");
  EXPECT_NEAR(door->getMasterFamilySymbol()->height, 5, 1e-6);
}

// A hole with three corners, as rectangular ones.
TEST_F(InsertsFromIFC, HolesGoAlongWithTurnedWalls) {
  open(
      "#100=IFCCARTESIANPOINT((5.,1.)); #101=IFCCARTESIANPOINT((6.,1.)); #102=IFCCARTESIANPOINT((6.,2.));\n"
      "#103=IFCPOLYLINE((#100,#101,#102,#100)); #104=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#103);\n"
      "#105=IFCEXTRUDEDAREASOLID(#104,#21,#4,1.); #106=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#105));\n"
      "#107=IFCPRODUCTDEFINITIONSHAPE($,$,(#106)); "
      "#108=IFCOPENINGELEMENT('0000000000000000000011',$,$,$,$,#3,#107,$);\n"
      "#109=IFCRELVOIDSELEMENT('0000000000000000000021',$,$,$,#17,#108);\n");
  const auto* wall = document->native().only<eng::VWall>();
  ASSERT_TRUE(wall);
  // Start and length are taken before the first turn. Angles count from the x axis, not from the
  // turn before, so the wall keeps its length and its start throughout.
  const eng::geo::Vec from = wall->axis->from();
  const double length = wall->axis->length(), before = wall->getVolume();
  for (const double angle : {0.3, 1.6, 3.0}) {
    changed([&] {
      const eng::geo::Vec to = from + eng::geo::Vec{std::cos(angle), std::sin(angle), 0} * length;
      document->native().edit(*wall)->setCurve(eng::geo::Curve::line(from, to));
    });
    // In cubic feet. A hole that stayed behind would give the wall back 0.5 * 0.3 = 0.15 m³, about
    // 5.3 cubic feet.
    EXPECT_NEAR(wall->getVolume(), before, 1e-6) << angle;
  }
}

// A door of 1 x 2.1 m in a hole of 1.1 x 2.15 m. Its body is drawn, so nobody can make it wider.
TEST_F(InsertsFromIFC, LeaveRoomAroundDoors) {
  // Both profiles are centred on x = 5.55: the hole goes from 5 to 6.1 and the door from 5.05 to
  // 6.05, which leaves 0.05 m at either side and above.
  open(
      "#100=IFCCARTESIANPOINT((5.55,0.)); #101=IFCAXIS2PLACEMENT2D(#100,$); "
      "#102=IFCRECTANGLEPROFILEDEF(.AREA.,$,#101,1.1,1.);\n"
      "#105=IFCEXTRUDEDAREASOLID(#102,#2,#4,2.15); #106=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#105));\n"
      "#107=IFCPRODUCTDEFINITIONSHAPE($,$,(#106)); "
      "#108=IFCOPENINGELEMENT('0000000000000000000011',$,$,$,$,#3,#107,$);\n"
      "#109=IFCRELVOIDSELEMENT('0000000000000000000021',$,$,$,#17,#108);\n"
      "#110=IFCRECTANGLEPROFILEDEF(.AREA.,$,#101,1.,0.1); #111=IFCEXTRUDEDAREASOLID(#110,#2,#4,2.1);\n"
      "#112=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#111)); #113=IFCPRODUCTDEFINITIONSHAPE($,$,(#112));\n"
      "#114=IFCDOOR('0000000000000000000031',$,$,$,$,#3,#113,$,2.1,1.);\n"
      "#115=IFCRELFILLSELEMENT('0000000000000000000041',$,$,$,#108,#114);\n");
  for (int round = 2; round < 4; ++round) {
    const auto* wall = document->native().only<eng::VWall>();
    ASSERT_TRUE(wall);
    // The hole counts here, not the door: 0.3 * (36 - 2.365) = 10.09 m³, where a cut of 1 x 2.1
    // would leave 10.17.
    EXPECT_NEAR(wall->getVolume() * std::pow(0.3048, 3), 0.3 * (12 * 3 - 1.1 * 2.15), 1e-3);
    const auto& type = document->native().at<eng::FamilySymbol>(document->native().only<eng::FamilyInstance>()->typeId);
    EXPECT_NEAR(type.width * 0.3048, 1, 1e-6);
    EXPECT_FALSE(type.isParameterModifiable(BuiltInParameter::FAMILY_WIDTH_PARAM));
    again(round);
    document = application->OpenIFCDocument(folder + std::to_string(round) + ".ifc");
  }
}
