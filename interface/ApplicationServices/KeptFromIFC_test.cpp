// What a file tells of a building beside its walls stays as it was: its grids, what each thing is, what belongs
// together.
#include "engine/datums/Grid.h"
#include "engine/families/FamilyInstance.h"
#include "engine/ifcexchange/ExporterIFC.h"
#include "engine/ifcexchange/store/stepText.h"
#include "engine/ifcfile/IFCSource.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/placing.h"
#include "engine/rooms/RoomElem.h"
#include "engine/site/GeoLocation.h"
#include "engine/slabs/Floor.h"
#include "engine/units/UnitsElem.h"
#include "engine/walls/VWall.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Sends small buildings through IFC files and compares what comes out with what went in. A
// building is either drawn in the document of the fixture within changed, or written as records by
// write and loaded by open. Then exported writes house.ifc, productsIn turns a file into lines
// that can be compared, without the document having a part in it, and open on the same path begins
// the next round. Many tests go round twice or more, so that they also find what changes or
// doubles on a later pass. As each export overwrites house.ifc, the order of exporting, reading
// and opening matters. The last test stands apart and hands single texts to eng::fromStepText.
struct KeptFromIFC : TestModel {
  const std::string folder = testing::TempDir() + "keptFromIFC" + std::to_string(getpid()) + "/";
  KeptFromIFC() { std::filesystem::create_directories(folder); }
  ~KeptFromIFC() { std::filesystem::remove_all(folder); }

  using Lines = std::multiset<std::string>;
  // Each product of a file: who and what it is, where it stands, and of what it is part.
  static Lines productsIn(const std::string& path, const char* entity = "IfcProduct") {
    // Takes the products of a class, those of its subclasses included, straight from the file. The
    // result is a multiset, so the order of the records does not matter, but a product that is
    // there twice does.
    eng::IFCFileOwner file;
    EXPECT_TRUE(file.load(path));
    eng::IFCSource from(file);
    Lines all;
    for (const eng::IFCAnyHandle& p : from.all(entity)) {
      // Tests cut these lines by position: a GlobalId has 22 characters, so the entity begins at
      // 23 and ends at the next space. Whoever changes the order here has to change them too.
      std::string line = from.textOf(p, "GlobalId") + " " + std::string(file.entityOf(p).name) + " " +
                         from.textOf(p, "Name");
      // Attributes that take one of a list of literals, such as what kind of slab it is, are told
      // apart by their type, so no entity needs a case of its own.
      for (const eng::IFCAttribute& a : file.entityOf(p).attributes)
        if (a.type.literals) line += " " + from.literalOf(p, a.name);
      if (const eng::IFCAnyHandle type = from.getType(p); type.hasValue())
        line += " [" + std::string(file.entityOf(type).name) + "]";
      if (const eng::IFCAnyHandle storey = from.getStorey(p); storey.hasValue())
        line += " on " + from.textOf(storey, "Name");
      // Last of all but the axes of grids, so that tests can ask whether a line ends with the id
      // of its whole.
      if (const eng::IFCAnyHandle whole = from.getWhole(p); whole.hasValue())
        line += " in " + from.textOf(whole, "GlobalId");
      // Axes follow within the same string, one to a row, with U, V or W for directions 0, 1 and
      // 2. Their first piece tells where they are; at throws if an axis has none.
      if (file.isA(p, "IfcGrid"))
        for (const eng::IFCSource::Axis& axis : from.getAxes(p))
          line += "\n  " + std::string(1, "UVW"[axis.direction]) + " " + axis.tag + " " + placeOf(axis.pieces.at(0));
      all.insert(line);
    }
    return all;
  }
  // Start, middle and end in thousandths of a unit, heights left out. The middle tells an arc from
  // the straight line between its ends, and a line that runs the other way gives another text.
  // Rounding takes away the noise of converting, and the minus sign of a zero.
  static std::string placeOf(const eng::geo::Curve& line) {
    std::string all;
    for (const double t : {line.start(), (line.start() + line.end()) / 2, line.end()}) {
      const eng::geo::Vec p = line.at(t).point;
      all += "(" + std::to_string(std::lround(p.x * 1e3)) + " " + std::to_string(std::lround(p.y * 1e3)) + ")";
    }
    return all;
  }
  // By name: two grids of one name would leave a single entry, so the size of the map counts
  // names.
  static std::map<std::string, std::string> gridsOf(const Ref<Document>& building) {
    std::map<std::string, std::string> all;
    building->native().elements().each(eng::classOf<eng::Grid>(), [&](const eng::Element& e) {
      all[e.getName()] = placeOf(*static_cast<const eng::Grid&>(e).line);
    });
    return all;
  }
  // Gives back the path, so that it can be handed to productsIn or open directly. Later reads of
  // house.ifc in a test see the latest export.
  std::string exported() {
    EXPECT_TRUE(document->Export(folder, "house", Ref<IFCExportOptions>()));
    return folder + "house.ifc";
  }
  // Replaces the document: elements taken from the one before have to be fetched again.
  void open(const std::string& path) { document = application->OpenIFCDocument(path); }
  // Has a name other than that of the export, so the source can still be read after it. A second
  // call in the same test overwrites it. The stream is closed at the end of its statement, before
  // the path is handed out.
  std::string write(const std::string& records) {
    const std::string path = folder + "by-hand.ifc";
    std::ofstream(path) << "ISO-10303-21;\nHEADER;\nFILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n"
                        << records << "\nENDSEC;\nEND-ISO-10303-21;\n";
    return path;
  }
  // Collects first and hands out a list, so that a test can change elements while it goes through
  // them. The cast holds because each visits elements of class E.
  template<class E> std::vector<const E*> all() {
    std::vector<const E*> found;
    document->native().elements().each(eng::classOf<E>(),
                                       [&](const eng::Element& e) { found.push_back(static_cast<const E*>(&e)); });
    return found;
  }
};

// A wing turned against the house, rays with an arc around their middle, and an annexe on the upper storey alone.
TEST_F(KeptFromIFC, Grids) {
  eng::ADocument& model = document->native();
  changed([&] {
    // The storey at 40 feet, "Level 2", for the annexe.
    document->get_Create()->NewLevel(40);
    // Gives back the grid for editing, so that a caller can set more than its name, as for "Z"
    // below. It has to be called within changed.
    const auto draw = [&](const char* name, const eng::geo::Curve& line) {
      const auto& made = model.at<eng::Grid>(eng::Grid::create(model, line));
      model.edit(made)->name = name;
      return model.edit(made);
    };
    using eng::geo::Curve;
    for (const double i : {0, 1, 2})
      draw(std::to_string(int(i) + 1).c_str(), Curve::line({20 * i, -5, 0}, {20 * i, 45, 0}));
    draw("A", Curve::line({-5, 0, 0}, {45, 0, 0}));
    draw("B", Curve::line({-5, 40, 0}, {45, 40, 0}));
    // W2 runs beside W1, moved by (-6, 8), and WA stands square on both: (40, 30) times (-30, 40)
    // is -1200 + 1200 = 0. So these three are a net of their own, turned against the house.
    draw("W1", Curve::line({500, 0, 0}, {540, 30, 0}));
    draw("W2", Curve::line({494, 8, 0}, {534, 38, 0}));
    draw("WA", Curve::line({500, 0, 0}, {470, 40, 0}));
    draw("R1", Curve::line({100, 100, 0}, {130, 140, 0}));
    draw("R2", Curve::line({100, 100, 0}, {70, 140, 0}));
    // All three points are 50 feet from (100, 100), where R1 and R2 begin: for the end of R1, 30²
    // + 40² = 50². So the arc crosses the rays at their ends.
    draw("R", Curve::arc({130, 140, 0}, {70, 140, 0}, {100, 150, 0}));
    const auto high = draw("Z", Curve::line({0, 300, 0}, {30, 300, 0}));
    // From 38 to 50 it meets the level at 40, but not the one below.
    high->bottom = 38;
    high->top = 50;
  });
  const auto before = gridsOf(document);
  const Lines first = productsIn(exported(), "IfcGrid");
  // House, wing, rays and annexe, a grid each.
  ASSERT_EQ(first.size(), 4u);
  const auto has = [&](const char* what) {
    return std::ranges::count_if(first, [&](const std::string& grid) { return grid.find(what) != std::string::npos; });
  };
  EXPECT_EQ(has("V WA"), 1);
  // The space after the R keeps R1 and R2 from being counted.
  EXPECT_EQ(has("V R "), 1);
  EXPECT_EQ(has("on Level 2"), 1);
  for (int round = 0; round < 2; ++round) {
    open(folder + "house.ifc");
    EXPECT_EQ(gridsOf(document), before);
    EXPECT_EQ(productsIn(exported(), "IfcGrid"), first);
  }
  changed([&] {  // the others stay as they were
    // The house loses an axis and stays one grid; the new line, far from all others, becomes the
    // fifth.
    document->Delete(wrap<Grid>(all<eng::Grid>()[0]));
    document->get_Create()->NewGrid(Line::get_Bound({0, 900, 0}, {30, 900, 0}));
  });
  EXPECT_EQ(productsIn(exported(), "IfcGrid").size(), 5u);
}

// The same axes for each storey, in a turned place; others of the same names beside them; a circle, and a line that
// runs against its curve.
TEST_F(KeptFromIFC, GridsOfAnybody) {
  // Placement #23 stands at (10, 0) with its x axis along y, so (8, 0) in it is (10, 8) in the
  // building, and (0, 6) is (4, 0). "A" and "1" are there for both storeys with the same lines.
  // Grid #52 is not turned: it has another "A", a circle, and an axis without a tag.
  const std::string path = write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCCARTESIANPOINT((0.,0.,3.)); #5=IFCAXIS2PLACEMENT3D(#4,$,$); #6=IFCLOCALPLACEMENT(#3,#5);
#10=IFCBUILDINGSTOREY('0000000000000000000010',$,'Ground',$,$,#3,$,$,.ELEMENT.,0.);
#11=IFCBUILDINGSTOREY('0000000000000000000011',$,'Upper',$,$,#6,$,$,.ELEMENT.,3.);
#20=IFCCARTESIANPOINT((10.,0.,0.)); #21=IFCDIRECTION((0.,0.,1.)); #22=IFCDIRECTION((0.,1.,0.));
#23=IFCAXIS2PLACEMENT3D(#20,#21,#22); #24=IFCLOCALPLACEMENT(#3,#23); #25=IFCLOCALPLACEMENT(#6,#23);
#30=IFCCARTESIANPOINT((0.,0.)); #31=IFCCARTESIANPOINT((8.,0.)); #32=IFCCARTESIANPOINT((0.,6.));
#33=IFCPOLYLINE((#30,#31)); #34=IFCPOLYLINE((#30,#32)); #35=IFCDIRECTION((0.,1.)); #36=IFCVECTOR(#35,5.);
#37=IFCLINE(#31,#36); #38=IFCAXIS2PLACEMENT2D(#30,$); #39=IFCCIRCLE(#38,4.);
#40=IFCGRIDAXIS('A',#33,.T.); #41=IFCGRIDAXIS('1',#34,.F.); #42=IFCGRIDAXIS('A',#33,.T.); #43=IFCGRIDAXIS('1',#34,.F.);
#44=IFCGRIDAXIS('A',#37,.T.); #45=IFCGRIDAXIS('\X2\00D8\X0\',#39,.T.); #46=IFCGRIDAXIS($,#34,.T.);
#50=IFCGRID('0000000000000000000050',$,'Below',$,$,#24,$,(#40),(#41),$);
#51=IFCGRID('0000000000000000000051',$,'Above',$,$,#25,$,(#42),(#43),$);
#52=IFCGRID('0000000000000000000052',$,'Beside',$,$,#3,$,(#44),(#45),(#46));
#60=IFCRELCONTAINEDINSPATIALSTRUCTURE('0000000000000000000060',$,$,$,(#50,#52),#10);
#61=IFCRELCONTAINEDINSPATIALSTRUCTURE('0000000000000000000061',$,$,$,(#51),#11);
)");
  // Read from the file as written by hand; the exports below have to give the same lines, storey
  // by storey.
  const Lines first = productsIn(path, "IfcGrid");
  open(path);
  const auto grids = gridsOf(document);
  // "A" and "1" once each, though two storeys have them, then "A 2", "Ø" and the one without a
  // tag.
  EXPECT_EQ(grids.size(), 5u);
  // The same text as placeOf makes, from metres: 10 m are 32.808 feet and give 32808.
  const auto metres = [](std::initializer_list<std::pair<double, double>> points) {
    std::string all;
    for (const auto& [x, y] : points)
      all += "(" + std::to_string(std::lround(x / 0.3048 * 1e3)) + " " + std::to_string(std::lround(y / 0.3048 * 1e3)) +
             ")";
    return all;
  };
  EXPECT_EQ(grids.at("A"), metres({{10, 0}, {10, 4}, {10, 8}}));
  // The curve goes from (10, 0) to (4, 0), but the axis has .F. and so runs the other way.
  EXPECT_EQ(grids.at("1"), metres({{4, 0}, {7, 0}, {10, 0}}));
  EXPECT_EQ(grids.at("A 2"), metres({{8, 0}, {8, 2.5}, {8, 5}}));
  // A full circle of radius 4 ends where it starts; just its middle, at (-4, 0), shows how wide it
  // is.
  EXPECT_EQ(grids.at("Ø"), metres({{4, 0}, {-4, 0}, {4, 0}}));
  // An axis that could not be taken over would be told of in the journal.
  for (const auto& line : host.journal) EXPECT_EQ(line.find("left out"), std::string::npos) << line;
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(productsIn(exported(), "IfcGrid"), first);
    open(folder + "house.ifc");
    EXPECT_EQ(gridsOf(document), grids);
  }
}

// A base slab, a landing, an outlet for air, a beam: also those of types that somebody has made of theirs.
TEST_F(KeptFromIFC, WhatEachThingIs) {
  // The further attributes of the thing and of its type, as text to put into the records. Without
  // a type, neither a type nor its relation is written. A flow terminal says nothing of its kind
  // itself: that one is an outlet and another a bath stands in the type alone.
  struct Case {
    const char *entity, *more, *type, *typeMore;
  };
  const Case cases[]{{"IFCSLAB", ",.BASESLAB.", "IFCSLABTYPE", ",.BASESLAB."},
                     {"IFCSLAB", ",.LANDING.", "IFCSLABTYPE", ",.LANDING."},
                     {"IFCSLAB", ",.FLOOR.", "IFCSLABTYPE", ",.FLOOR."},
                     {"IFCFLOWTERMINAL", "", "IFCAIRTERMINALTYPE", ",.GRILLE."},
                     {"IFCFLOWTERMINAL", "", "IFCSANITARYTERMINALTYPE", ",.BATH."},
                     {"IFCBEAM", "", "IFCBEAMTYPE", ",.LINTEL."},
                     {"IFCFOOTING", ",.PAD_FOOTING.", nullptr, ""},
                     {"IFCCOVERING", ",.FLOORING.", "IFCCOVERINGTYPE", ",.FLOORING."},
                     {"IFCBUILDINGELEMENTPART", "", nullptr, ""}};
  std::string pieces;
  // Three digits throughout: #100 is the thing, #1100 to #3100 its place, #4100 and #5100 its type
  // and the relation, so none meets the shared records. The number is also its x in metres, which
  // keeps the pieces, 0.6 wide, apart.
  int number = 100;
  for (const Case& c : cases) {
    const std::string n = std::to_string(number++);
    pieces += "#1" + n + "=IFCCARTESIANPOINT((" + n + ".,5.,2.));\n#2" + n + "=IFCAXIS2PLACEMENT3D(#1" + n +
              ",$,$);\n#3" + n + "=IFCLOCALPLACEMENT($,#2" + n + ");\n#" + n + "=" + c.entity +
              "('0000000000000000000" + n + "',$,$,$,$,#3" + n + ",#14,$" + c.more + ");\n";
    if (c.type)
      pieces += "#4" + n + "=" + c.type + "('0000000000000000004" + n + "',$,'Type " + n + "',$,$,$,$,$,$" +
                c.typeMore + ");\n#5" + n + "=IFCRELDEFINESBYTYPE('0000000000000000005" + n + "',$,$,$,(#" + n +
                "),#4" + n + ");\n";
  }
  const std::string path = write(R"(
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.6,0.4);
#6=IFCAXIS2PLACEMENT2D(#7,$); #7=IFCCARTESIANPOINT((0.,0.)); #12=IFCEXTRUDEDAREASOLID(#5,$,#4,0.2);
#13=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#12)); #14=IFCPRODUCTDEFINITIONSHAPE($,$,(#13));
)" + pieces);
  // Shortens each line to the entity and the entity of its type, after the id where that begins
  // with "00", as those written by hand do. For a slab this gives its id, "IfcSlab" and
  // "[IfcSlabType", without the closing bracket. Names, literals and storeys are dropped.
  const auto kindsIn = [&](const std::string& file) {
    Lines kinds;
    for (std::string line : productsIn(file, "IfcElement")) {
      const std::string id = line.substr(0, 22), entity = line.substr(23, line.find(' ', 23) - 23);
      kinds.insert(
          (id[0] == '0' && id[1] == '0' ? id + " " : "") + entity + " " +
          (line.find('[') == std::string::npos ? "" : line.substr(line.find('['), line.find(']') - line.find('['))));
    }
    return kinds;
  };
  // Counts words in the text of the file itself, as kindsIn leaves literals out. .BASESLAB. is
  // there twice, for the slab and for its type, .GRILLE. once. The dots belong to the word:
  // without them, a longer literal could be counted for a shorter one.
  const auto literalsIn = [&](const std::string& file) {
    std::ifstream in(file);
    const std::string text{std::istreambuf_iterator<char>(in), {}};
    std::map<std::string, int> count;
    for (const char* const literal :
         {".BASESLAB.", ".LANDING.", ".GRILLE.", ".BATH.", ".LINTEL.", ".PAD_FOOTING.", ".FLOORING."})
      for (std::size_t i = 0; (i = text.find(literal, i)) != std::string::npos; ++i) ++count[literal];
    return count;
  };
  const Lines kinds = kindsIn(path);
  const auto literals = literalsIn(path);
  open(path);
  const auto slabs = all<eng::Floor>();
  // Floors come from the slabs of the file, and one among them counts as a footing.
  ASSERT_EQ(slabs.size(), 3u);
  EXPECT_EQ(std::ranges::count_if(slabs, &eng::Floor::getIsFooting), 1);
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(kindsIn(exported()), kinds);
    // Reads the file that the line before has just written, so these two cannot change places.
    EXPECT_EQ(literalsIn(folder + "house.ifc"), literals);
    open(folder + "house.ifc");
  }
  changed([&] {
    // A copied type is none that the file knew. That the kinds are the same afterwards shows that
    // a copy takes along what its original was.
    for (const eng::FamilyInstance* piece : all<eng::FamilyInstance>()) {
      const auto mine = wrap<FamilyInstance>(piece);
      mine->set_Symbol(as<FamilySymbol>(mine->get_Symbol()->Duplicate("Mine")));
    }
  });
  EXPECT_EQ(kindsIn(exported()), kinds);
}

// Half a millimetre.
TEST_F(KeptFromIFC, ThinSheets) {
  const std::string path = write(R"(
#1=IFCCARTESIANPOINT((3.,2.,1.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.6,0.4); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,$,#4,0.0005);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#20=IFCPLATE('0000000000000000000020',$,$,$,$,#3,#10,$);
)");
  open(path);
  for (int round = 0; round < 3; ++round) {
    // Exactly one, after each pass: the sheet is neither dropped for being thin nor doubled.
    ASSERT_EQ(all<eng::FamilyInstance>().size(), 1u);
    // 0.00012 m³. The tolerance is less than a thousandth of it, so a sheet made thicker to be
    // drawn would fail.
    EXPECT_NEAR(all<eng::FamilyInstance>()[0]->getVolume() * std::pow(0.3048, 3), 0.6 * 0.4 * 0.0005, 1e-7);
    open(exported());
  }
}

// Glass that leans, and stairs that nobody here can draw.
TEST_F(KeptFromIFC, WhatBelongsTogether) {
  document = application->NewProjectDocument("metric/Default");
  // The level of the fixture belongs to the document just replaced; the first one of the new
  // document takes its place.
  level = nullptr;
  document->native().elements().each(eng::classOf<Level::Engine>(), [&](auto& e) {
    if (!level) level = wrap<Level>(&e);
  });
  changed([&] {
    Ref<RoofType> glass;
    document->native().elements().each(eng::classOf<RoofType::Engine>(), [&](auto& e) {
      if (e.getName() == "Sloped glazing") glass = wrap<RoofType>(&e);
    });
    ASSERT_TRUE(glass);
    // Handed over empty; the call fills it with the lines of the footprint. Giving a slope to one
    // of them alone makes the whole roof lean one way.
    const auto eaves = New<ModelCurveArray>();
    const auto roof = document->get_Create()->NewFootPrintRoof(
        loopOf({{500, 0, 0}, {518, 0, 0}, {518, 12, 0}, {500, 12, 0}}), level, glass, eaves);
    roof->set_DefinesSlope(eaves->get_Item(0), true);
    roof->set_SlopeAngle(eaves->get_Item(0), 0.5);
  });
  const Lines first = productsIn(exported(), "IfcElement");
  // At 22, right after the id: so the word is the entity and cannot come from a name.
  const auto roof = std::ranges::find_if(first, [](const auto& l) { return l.find(" IfcRoof ") == 22; });
  ASSERT_NE(roof, first.end());
  EXPECT_GT(first.size(), 5u);
  // All that is not the roof itself has to be part of it, which the end of its line tells.
  for (const std::string& line : first)
    EXPECT_TRUE(line == *roof || line.ends_with("in " + roof->substr(0, 22))) << line;
  for (int round = 0; round < 2; ++round) {
    open(folder + "house.ifc");
    // Exports once; the lines below are read from that same file. The iterator roof still holds,
    // as it points into first, which nothing changes.
    EXPECT_EQ(productsIn(exported(), "IfcElement").size(), first.size());
    const Lines now = productsIn(folder + "house.ifc", "IfcElement");
    for (const std::string& line : now)
      EXPECT_TRUE(line.starts_with(roof->substr(0, 22)) || line.ends_with("in " + roof->substr(0, 22))) << line;
  }
}

// Two rooms above another one of their storey, whose end does not cut that; and one without a shape.
TEST_F(KeptFromIFC, Rooms) {
  // The lower room is 4 x 3 and ends at 2.3; two of 2 x 3 stand side by side over it from 2.5 on,
  // though all belong to one storey. LongName becomes the name of the room, Name its number.
  // Number 3 has no shape.
  const std::string path = write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,4.,3.); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,$,#4,2.3);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#11=IFCCARTESIANPOINT((-1.,0.,2.5)); #12=IFCAXIS2PLACEMENT3D(#11,$,$); #13=IFCLOCALPLACEMENT($,#12);
#14=IFCCARTESIANPOINT((1.,0.,2.5)); #15=IFCAXIS2PLACEMENT3D(#14,$,$); #16=IFCLOCALPLACEMENT($,#15);
#17=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,2.,3.); #18=IFCEXTRUDEDAREASOLID(#17,$,#4,2.3);
#19=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#18)); #40=IFCPRODUCTDEFINITIONSHAPE($,$,(#19));
#20=IFCBUILDINGSTOREY('0000000000000000000020',$,'Ground',$,$,#3,$,$,.ELEMENT.,0.);
#21=IFCSPACE('0000000000000000000021',$,'1',$,$,#3,#10,'Below',.ELEMENT.,.INTERNAL.,$);
#22=IFCSPACE('0000000000000000000022',$,'2',$,$,#13,#40,'Above',.ELEMENT.,.INTERNAL.,$);
#24=IFCSPACE('0000000000000000000024',$,'4',$,$,#16,#40,'Above',.ELEMENT.,.INTERNAL.,$);
#23=IFCSPACE('0000000000000000000023',$,'3',$,$,#3,$,'Nowhere',.ELEMENT.,.INTERNAL.,$);
#30=IFCRELAGGREGATES('0000000000000000000030',$,$,$,#20,(#21,#22,#23,#24));
)");
  const Lines first = productsIn(path, "IfcSpace");
  open(path);
  // By name, in square metres. The two upper rooms share a name and have the same area.
  const std::map<std::string, double> areas{{"Below", 12}, {"Above", 6}, {"Nowhere", 0}};
  for (int round = 0; round < 2; ++round) {
    for (const eng::RoomElem* room : all<eng::RoomElem>()) {
      EXPECT_NEAR(room->getArea() * 0.3048 * 0.3048, areas.at(room->name), 1e-6) << room->name;
      // A room that has not been placed is not asked for its foot.
      EXPECT_NEAR(room->isPlaced ? room->getFoot() * 0.3048 : 0, room->name == "Above" ? 2.5 : 0, 1e-6);
    }
    EXPECT_EQ(productsIn(exported(), "IfcSpace"), first);
    // Rooms that begin 2.5 m above their storey must not bring another one into being.
    EXPECT_EQ(productsIn(folder + "house.ifc", "IfcBuildingStorey").size(), 1u);
    open(folder + "house.ifc");
  }
}

// Of a room and a space in one place, each is what it was.
TEST_F(KeptFromIFC, RoomsAndSpaces) {
  changed([&] {
    const XYZ corners[]{{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}};
    for (std::size_t i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4]);
    // Both at the same point, within the same walls and in the last phase: they differ in nothing
    // but their kind.
    for (const eng::RoomKind kind : {eng::RoomKind::Room, eng::RoomKind::Space})
      eng::addRoom(document->native(), {kind, eng::AllProjectPhases::getLastPhaseId(document->native())},
                   level->get_Id(), {5, 5});
  });
  for (int round = 0; round < 3; ++round) {
    const std::vector<const eng::RoomElem*> rooms = all<eng::RoomElem>();
    ASSERT_EQ(rooms.size(), 2u);
    EXPECT_NE(rooms[0]->kind, rooms[1]->kind);
    // The walls are drawn around 30 x 20 = 600 square feet; 400 leaves enough for their thickness.
    // Neither may lose its area to the other.
    for (const eng::RoomElem* room : rooms) EXPECT_GT(room->getArea(), 400);
    open(exported());
  }
}

// "C1" stands on each storey; "Door" is but a word.
TEST_F(KeptFromIFC, MarksThatAreThereTwice) {
  std::string records = R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.3,0.3); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,$,#4,3.);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
)";
  // All seven differ in their places alone. "C1" is taken as a mark although two columns have it,
  // while "Post" and "300x300", also there twice, are not.
  constexpr const char* names[]{"C1", "C2", "C1", "Post", "Post", "300x300", "300x300"};
  for (int i = 0; i < 7; ++i) {
    // One digit, so "#10" + n gives #100 to #106 and never #10, the shape that all share.
    const std::string n = std::to_string(i);
    records += "#2" + n + "=IFCCARTESIANPOINT((0.," + n + ".,0.)); #3" + n + "=IFCAXIS2PLACEMENT3D(#2" + n +
               ",$,$); #4" + n + "=IFCLOCALPLACEMENT($,#3" + n + ");\n#10" + n + "=IFCCOLUMN('000000000000000000010" +
               n + "',$,'" + names[i] + "',$,$,#4" + n + ",#10,$);\n";
  }
  open(write(records));
  std::multiset<std::string> marks;
  // The mark has to be a text, even where it is empty: std::get throws for a value of another
  // kind.
  for (const eng::FamilyInstance* column : all<eng::FamilyInstance>())
    marks.insert(std::get<std::string>(eng::getParameterValue(*column, BuiltInParameter::ALL_MODEL_MARK)));
  EXPECT_EQ(marks, (std::multiset<std::string>{"", "", "", "", "C1", "C1", "C2"}));
}

// West of Greenwich, degrees are below zero. On a map, a house stands as it is turned there.
TEST_F(KeptFromIFC, WhereTheyStand) {
  // A function and not a reference, because each round opens another document.
  const auto locationOf = [&]() -> const eng::GeoLocation& { return *eng::GeoLocation::getActive(document->native()); };
  changed([&] {
    newWall({10, 0, 0}, {30, 0, 0});
    // The origin of the project lies at (1000, 500, 20) on the map, turned by 30 degrees. What is
    // drawn in the project does not move by this.
    document->native().edit(locationOf())->setPosition({}, {{1000, 500, 20}, eng::geo::kPi / 6});
    document->get_SiteLocation()->set_Latitude(39.7392 * eng::geo::kPi / 180);
    document->get_SiteLocation()->set_Longitude(-104.9842 * eng::geo::kPi / 180);
  });
  for (int round = 0; round < 2; ++round) {
    EXPECT_NEAR(locationOf().angle, eng::geo::kPi / 6, 1e-9);
    EXPECT_TRUE(near(eng::geo::toVec(locationOf().origin), {1000, 500, 20}, 1e-6));
    const eng::VWall* wall = document->native().only<eng::VWall>();
    // Back in the project's own coordinates: the place on the map must not be added to the wall
    // when the file is opened.
    EXPECT_TRUE(near(wall->axis->from(), {10, 0, 0}, 1e-6) && near(wall->axis->to(), {30, 0, 0}, 1e-6));
    // Never set here as a text; it has to follow from latitude and longitude.
    EXPECT_EQ(document->native().only<eng::GeoSite>()->placeName, "Denver, United States");
    const auto written = WrittenIfc::read(exported()).all("IFCWALLSTANDARDCASE").at(0);
    // 1000 + 30 * 0.866 = 1026 feet to the east and 500 + 30 * 0.5 = 515 to the north. One foot of
    // tolerance takes in the thickness of the wall.
    EXPECT_NEAR(written.high[0] / 0.3048, 1000 + 30 * std::cos(eng::geo::kPi / 6), 1);  // east
    EXPECT_NEAR(written.high[1] / 0.3048, 500 + 30 * std::sin(eng::geo::kPi / 6), 1);
    std::ifstream in(folder + "house.ifc");
    // -104.9842 degrees are -104 degrees and -59 minutes, as 0.9842 * 60 = 59.05. The sign stands
    // on each part, not just on the first.
    EXPECT_NE(std::string(std::istreambuf_iterator<char>(in), {}).find("(-104,-59,"), std::string::npos);
    open(folder + "house.ifc");
  }
}

// Of rooms, as of walls, a file has those that are there at the end.
TEST_F(KeptFromIFC, NoRoomsOfThePast) {
  changed([&] {
    const ElementId first = document->get_Phases()->get_Item(0)->get_Id();
    const XYZ corners[]{{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}};
    // Walls of the first phase still stand in the later one, so they bound the rooms of both.
    for (std::size_t i = 0; i < 4; ++i)
      document->native().edit(newWall(corners[i], corners[(i + 1) % 4])->native())->phaseCreated = first;
    const auto now = document->get_Create()->NewRoom(level, UV(5, 5)),
               once = document->get_Create()->NewRoom(level, UV(15, 5));
    now->set_Name("Now");
    // Made like the other and then moved into the first phase: the phase is all that keeps it out
    // of the file.
    document->native().edit(static_cast<const eng::RoomElem&>(once->native()))->phaseId = first;
  });
  const Lines rooms = productsIn(exported(), "IfcSpace");
  ASSERT_EQ(rooms.size(), 1u);
  // Both have an area, so the missing one is not left out for want of a shape.
  EXPECT_TRUE(all<eng::RoomElem>()[0]->getArea() > 0 && all<eng::RoomElem>()[1]->getArea() > 0);
}

// Also where the project had a desk already, and the building is not called as the project.
TEST_F(KeptFromIFC, Names) {
  // Project, site, building and storey all have different names, so that none can take the place
  // of another unseen. The type's name has two parts, with a colon between them.
  const std::string path = write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,4.,3.); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,$,#4,2.3);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#11=IFCPROJECT('0000000000000000000011',$,'17',$,$,'Works',$,(),$);
#12=IFCSITE('0000000000000000000012',$,'Yard',$,$,#3,$,$,.ELEMENT.,$,$,$,$,$);
#13=IFCBUILDING('0000000000000000000013',$,'Mill',$,$,#3,$,$,.ELEMENT.,$,$,$);
#14=IFCBUILDINGSTOREY('0000000000000000000014',$,'Ground',$,$,#3,$,$,.ELEMENT.,0.);
#15=IFCRELAGGREGATES('0000000000000000000015',$,$,$,#11,(#12));
#16=IFCRELAGGREGATES('0000000000000000000016',$,$,$,#12,(#13));
#17=IFCRELAGGREGATES('0000000000000000000017',$,$,$,#13,(#14));
#20=IFCFURNISHINGELEMENT('0000000000000000000020',$,$,$,$,#3,#10,$);
#21=IFCFURNITURETYPE('0000000000000000000021',$,'Desk:Of oak',$,$,$,$,$,$,.NOTDEFINED.);
#22=IFCRELDEFINESBYTYPE('0000000000000000000022',$,$,$,(#20),#21);
#23=IFCRELCONTAINEDINSPATIALSTRUCTURE('0000000000000000000023',$,$,$,(#20),#14);
)");
  // The project and the types are no products, but productsIn reads any class. The second covers
  // site, building and storey.
  constexpr const char* named[]{"IfcProject", "IfcSpatialStructureElement", "IfcTypeObject"};
  std::vector<Lines> first;
  for (const char* const entity : named) first.push_back(productsIn(path, entity));
  open(path);
  for (int round = 0; round < 2; ++round) {
    // Exports anew for each class. Writing alone must change nothing in the document, so all three
    // exports of a round have to match.
    for (std::size_t i = 0; i < std::size(named); ++i) EXPECT_EQ(productsIn(exported(), named[i]), first[i]);
    open(folder + "house.ifc");
  }
}

// Values of any kind, by themselves and by their types. What nobody knows is not false; and some consist of each other.
TEST_F(KeptFromIFC, WhatIsSaidOfThem) {
  // "Legs" holds itself and "Feet", which holds "Legs" and itself again: whoever follows them
  // without remembering where they have been never comes to an end. "Wood" is the one value in
  // there.
  open(write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,4.,3.); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,$,#4,2.3);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#20=IFCFURNISHINGELEMENT('0000000000000000000020',$,$,$,$,#3,#10,$);
#21=IFCPROPERTYSINGLEVALUE('Known',$,IFCLOGICAL(.T.),$); #22=IFCPROPERTYSINGLEVALUE('Unknown',$,IFCLOGICAL(.U.),$);
#23=IFCPROPERTYENUMERATEDVALUE('State',$,(IFCLABEL('NEW')),$);
#24=IFCPROPERTYLISTVALUE('Colours',$,(IFCLABEL('red'),IFCLABEL('blue')),$);
#25=IFCCOMPLEXPROPERTY('Legs',$,'Legs',(#26,#25,#29));
#29=IFCCOMPLEXPROPERTY('Feet',$,'Feet',(#25,#29)); #26=IFCPROPERTYSINGLEVALUE('Wood',$,IFCLABEL('ash'),$);
#27=IFCPROPERTYSET('0000000000000000000027',$,'Mine',$,(#21,#22,#23,#24,#25));
#28=IFCRELDEFINESBYPROPERTIES('0000000000000000000028',$,$,$,(#20),#27);
#30=IFCPROPERTYSINGLEVALUE('Manufacturer',$,IFCLABEL('Smith'),$); #31=IFCPROPERTYSINGLEVALUE('Line',$,IFCLABEL('A'),$);
#32=IFCPROPERTYSET('0000000000000000000032',$,'Pset_ManufacturerTypeInformation',$,(#30,#31));
#33=IFCFURNITURETYPE('0000000000000000000033',$,'Desk',$,$,(#32),$,$,$,.NOTDEFINED.);
#34=IFCRELDEFINESBYTYPE('0000000000000000000034',$,$,$,(#20),#33);
)"));
  const auto* desk = document->native().only<eng::FamilyInstance>();
  ASSERT_TRUE(desk);
  // What the type's set says of the manufacturer goes into the built-in parameter, where schedules
  // and users look for it, and on the type, not on the desk.
  EXPECT_EQ(eng::getParameterValue(document->native().at<eng::FamilySymbol>(desk->typeId),
                                   BuiltInParameter::ALL_MODEL_MANUFACTURER),
            eng::ParameterValue("Smith"));
  // Not const, since asking by [] gives an empty text for a name that is missing. So
  // "Mine.Unknown" may be empty or absent, but not "no".
  std::map<std::string, std::string> told = WrittenIfc::read(exported()).all("IFCFURNISHINGELEMENT").at(0).properties;
  const std::map<std::string, std::string> expected{{"Mine.Known", "yes"},     {"Mine.Unknown", ""},
                                                    {"Mine.State", "NEW"},     {"Mine.Colours", "red, blue"},
                                                    {"Mine.Legs.Wood", "ash"}, {"Type parameters.Line", "A"}};
  for (const auto& [name, value] : expected) EXPECT_EQ(told[name], value) << name;
}

// What is said of the whole stays as well, each value as what it was. A room without a shape needs no valid id.
TEST_F(KeptFromIFC, WhatIsSaidOfTheBuilding) {
  // Project and site both have a set "Office" with a "Permit", of different values, and building
  // and storey share property #31. So neither the name of a set nor that of a property tells whose
  // a value is. The id of the room is no valid one.
  const std::string path = write(R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.3,0.3); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,$,#4,0.3);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#11=IFCPROJECT('0000000000000000000011',$,'17',$,$,'Works',$,(),$);
#12=IFCSITE('0000000000000000000012',$,'Yard',$,$,#3,$,$,.ELEMENT.,$,$,$,$,$);
#13=IFCBUILDING('0000000000000000000013',$,'Mill',$,$,#3,$,$,.ELEMENT.,$,$,$);
#14=IFCBUILDINGSTOREY('0000000000000000000014',$,'Ground',$,$,#3,$,$,.ELEMENT.,0.);
#15=IFCRELAGGREGATES('0000000000000000000015',$,$,$,#11,(#12));
#16=IFCRELAGGREGATES('0000000000000000000016',$,$,$,#12,(#13));
#17=IFCSPACE('?',$,'3',$,$,#3,$,'Nowhere',.ELEMENT.,.INTERNAL.,$);
#18=IFCRELAGGREGATES('0000000000000000000018',$,$,$,#13,(#14));
#19=IFCRELAGGREGATES('0000000000000000000019',$,$,$,#14,(#17));
#20=IFCFLOWTERMINAL('0000000000000000000020',$,'Lamp',$,$,#3,#10,$);
#30=IFCPROPERTYSINGLEVALUE('Permit',$,IFCLABEL('B-17'),$);
#31=IFCPROPERTYSINGLEVALUE('Sprinklers',$,IFCBOOLEAN(.T.),$);
#32=IFCPROPERTYSINGLEVALUE('Wind',$,IFCPRESSUREMEASURE(650.),$);
#33=IFCPROPERTYSINGLEVALUE('Reference',$,IFCIDENTIFIER('L 4/b'),$);
#34=IFCPROPERTYSINGLEVALUE('Permit',$,IFCLABEL('S-3'),$);
#40=IFCPROPERTYSET('0000000000000000000040',$,'Office',$,(#30,#32));
#41=IFCPROPERTYSET('0000000000000000000041',$,'Office',$,(#34));
#42=IFCPROPERTYSET('0000000000000000000042',$,'Pset_BuildingCommon',$,(#31));
#43=IFCPROPERTYSET('0000000000000000000043',$,'Pset_BuildingStoreyCommon',$,(#31));
#44=IFCPROPERTYSET('0000000000000000000044',$,'Lamps',$,(#33));
#50=IFCRELDEFINESBYPROPERTIES('0000000000000000000050',$,$,$,(#11),#40);
#51=IFCRELDEFINESBYPROPERTIES('0000000000000000000051',$,$,$,(#12),#41);
#52=IFCRELDEFINESBYPROPERTIES('0000000000000000000052',$,$,$,(#13),#42);
#53=IFCRELDEFINESBYPROPERTIES('0000000000000000000053',$,$,$,(#14),#43);
#54=IFCRELDEFINESBYPROPERTIES('0000000000000000000054',$,$,$,(#20),#44);
)");
  // Goes from each relation to its set, and writes a line for each pair of an object and a
  // property: what it belongs to, set, name and value. The same property on two objects thus
  // counts twice.
  const auto saidIn = [&](const std::string& file) {
    eng::IFCFileOwner loaded;
    EXPECT_TRUE(loaded.load(file));
    eng::IFCSource from(loaded);
    Lines all;
    for (const eng::IFCAnyHandle& relation : from.all("IfcRelDefinesByProperties")) {
      const eng::IFCAnyHandle set = loaded.getHandle(relation, "RelatingPropertyDefinition");
      for (const eng::IFCAnyHandle& of : loaded.getHandles(relation, "RelatedObjects"))
        for (const eng::IFCAnyHandle& p : loaded.getHandles(set, "HasProperties"))
          if (from.textOf(set, "Name") != "Pset_SpaceCommon")
            all.insert(std::string(loaded.entityOf(of).name) + " " + from.textOf(set, "Name") + "." +
                       from.textOf(p, "Name") + " " + std::string(loaded.read(p, "NominalValue")));
    }
    return all;
  };
  const Lines first = saidIn(path);
  // Two of the project, one each of the site, the building, the storey and the lamp. This makes
  // sure that the comparison below does not hold for two empty lists.
  ASSERT_EQ(first.size(), 6u);
  open(path);
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(saidIn(exported()), first);
    // Counted and not compared, as the room cannot keep the id it had.
    EXPECT_EQ(productsIn(folder + "house.ifc", "IfcSpace").size(), 1u);
    open(folder + "house.ifc");
  }
}

// Of four walls of one type, two are rated: one of these stands outside.
TEST_F(KeptFromIFC, HowWallsAreRated) {
  std::string records = R"(
#1=IFCCARTESIANPOINT((0.,0.,0.)); #2=IFCAXIS2PLACEMENT3D(#1,$,$); #3=IFCLOCALPLACEMENT($,#2);
#4=IFCDIRECTION((0.,0.,1.)); #5=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,4.,0.3); #6=IFCAXIS2PLACEMENT2D(#7,$);
#7=IFCCARTESIANPOINT((0.,0.)); #8=IFCEXTRUDEDAREASOLID(#5,$,#4,2.3);
#9=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#8)); #10=IFCPRODUCTDEFINITIONSHAPE($,$,(#9));
#11=IFCPROPERTYSINGLEVALUE('FireRating',$,IFCLABEL('F30'),$);
#12=IFCPROPERTYSINGLEVALUE('IsExternal',$,IFCBOOLEAN(.T.),$);
#13=IFCPROPERTYSINGLEVALUE('IsExternal',$,IFCBOOLEAN(.F.),$);
#14=IFCPROPERTYSET('0000000000000000000014',$,'Pset_WallCommon',$,(#11,#12));
#15=IFCPROPERTYSET('0000000000000000000015',$,'Pset_WallCommon',$,(#11,#13));
#16=IFCRELDEFINESBYPROPERTIES('0000000000000000000016',$,$,$,(#102),#14);
#17=IFCRELDEFINESBYPROPERTIES('0000000000000000000017',$,$,$,(#103),#15);
)";
  // Walls #100 to #103, a metre apart. The relations above name #102 and #103, which are therefore
  // the rated ones; the other two have no set at all.
  for (int i = 0; i < 4; ++i) {
    const std::string n = std::to_string(i);
    records += "#2" + n + "=IFCCARTESIANPOINT((0.," + n + ".,0.)); #3" + n + "=IFCAXIS2PLACEMENT3D(#2" + n +
               ",$,$); #4" + n + "=IFCLOCALPLACEMENT($,#3" + n + ");\n#10" + n + "=IFCWALL('000000000000000000010" + n +
               "',$,$,$,'Brick',#4" + n + ",#10,$);\n";
  }
  open(write(records));
  for (int round = 0; round < 2; ++round) {
    std::multiset<std::string> types;
    for (const eng::VWall* wall : all<eng::VWall>()) types.insert(document->native().find(wall->typeId)->getName());
    // One type in the file becomes three here, as rating and side belong to the type of a wall.
    // The second round shows that names do not grow: "Brick F30 inside" must not get its ending
    // again.
    EXPECT_EQ(types, (std::multiset<std::string>{"Brick", "Brick", "Brick F30 inside", "Brick F30 outside"}));
    open(exported());
  }
}

// The unit of length in a file decides which system of units the opened document shows.
TEST_F(KeptFromIFC, TheirUnits) {
  struct Case {
    const char* unit;
    DisplayUnit system;
  };
  // The tested unit is always #1, the one that the project's assignment names. The foot is given
  // as 0.3048 of the metre in #4; for millimetres, #2 to #4 are there but nothing refers to them.
  for (const Case& c : {Case{"IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.)", DisplayUnit::METRIC},
                        Case{"IFCCONVERSIONBASEDUNIT(#2,.LENGTHUNIT.,'FOOT',#3)", DisplayUnit::IMPERIAL}}) {
    open(write("#1=" + std::string(c.unit) + R"(;
#2=IFCDIMENSIONALEXPONENTS(1,0,0,0,0,0,0); #3=IFCMEASUREWITHUNIT(IFCLENGTHMEASURE(0.3048),#4);
#4=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.); #5=IFCUNITASSIGNMENT((#1));
#6=IFCPROJECT('0000000000000000000001',$,'1',$,$,$,$,(),#5);
)"));
    EXPECT_EQ(eng::getAUnits(document->native()).system, c.system) << c.unit;
  }
}

// As some programs write what they have in the code page of their country. An apostrophe of another one is lost.
TEST(IFCTexts, MayBeInOtherCodePages) {
  const std::pair<const char*, const char*> cases[]{{R"('\X\92\X\8C500x500')", "柱500x500"},
                                                    {R"('\X\94w\X\8Ci')", "背景"},
                                                    {"'\x93\x79\x83T\x83"
                                                     "C\x83g'",
                                                     "土サイト"},
                                                    {R"('Tom\X\92s desk')", "Tom?s desk"},
                                                    {R"('T\X\FCr 80 \X\D7 200')", "Tür 80 × 200"},
                                                    {R"('\X2\67F1\X0\')", "柱"}};
  for (const auto& [written, meant] : cases) EXPECT_EQ(eng::fromStepText(written), meant);
}
