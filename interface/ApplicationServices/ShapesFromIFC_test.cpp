// What the bodies in IFC files become, however a program writes them.
#include "engine/families/FamilyInstance.h"
#include "engine/ifcfile/IFCSource.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/terrain/SiteSurface.h"
#include "engine/walls/VWall.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using eng::geo::Vec;

namespace {

// A file of products, in metres. Their bodies are given by their faces.
class FacetedFile {
  // Records get their numbers from #11 on. Below that, write() uses #1 to #5 for the placement,
  // and a test may fill some of the rest with records of its own.
  std::ostringstream out_;
  int last_ = 10, products_ = 0;
  std::string site_ = "$";  // where all of it stands
  // Returns the number of the new record for others to refer to. Calls within the argument run
  // first, so the parts of a thing are numbered and written before it.
  int add(const std::string& record) {
    out_ << "#" << ++last_ << "=" << record << ";\n";
    return last_;
  }
  // {11, 12} becomes "(#11,#12)". The opening bracket comes with the first entry, so the list must
  // not be empty.
  static std::string listOf(const std::vector<int>& records) {
    std::string list;
    for (const int r : records) list += (list.empty() ? "(#" : ",#") + std::to_string(r);
    return list + ")";
  }
  // Fixed decimals, so that a whole number also gets the point which a real number needs in such
  // files, and large coordinates are not written with an exponent.
  static std::string number(double x) {
    char text[40];
    std::snprintf(text, sizeof text, "%.12f", x);
    return text;
  }
public:
  // Polygons are whole faces with their holes in a closed shell. The others are triangles in a
  // mere surface: as they are, with corners rounded to a thousandth, or each one twice with its
  // back turned.
  enum Way { Polygons, Triangles, RoundedTriangles, BothSides };
  // Returns the number of the shape item, to be passed to addProduct. The first loop of a face is
  // its outline and further ones are holes.
  int addBody(const std::vector<eng::IFCFace>& faces, Way way) {
    std::vector<int> written;
    std::map<std::string, int> points;
    // Corners with the same written coordinates share one point record, so that faces meet in
    // common points. Rounding comes before the comparison: 0.17678 is written as 0.177, which may
    // tilt a face slightly out of its plane.
    const auto loopOf = [&](const std::vector<Vec>& corners) {
      std::vector<int> loop;
      for (const Vec p : corners) {
        const auto told = [&](double x) { return number(way == RoundedTriangles ? std::round(x * 1000) / 1000 : x); };
        const std::string at = "IFCCARTESIANPOINT((" + told(p.x) + "," + told(p.y) + "," + told(p.z) + "))";
        // The key is entered first and its number filled in only if it is new, so a known point
        // writes no second record.
        const auto [known, isNew] = points.try_emplace(at);
        if (isNew) known->second = add(at);
        loop.push_back(known->second);
      }
      return add("IFCPOLYLOOP(" + listOf(loop) + ")");
    };
    const auto addFace = [&](const eng::IFCFace& face) {
      std::vector<int> bounds;
      for (const std::vector<Vec>& loop : face)
        bounds.push_back(
            add((bounds.empty() ? "IFCFACEOUTERBOUND(#" : "IFCFACEBOUND(#") + std::to_string(loopOf(loop)) + ",.T.)"));
      written.push_back(add("IFCFACE(" + listOf(bounds) + ")"));
    };
    for (const eng::IFCFace& face : faces) {
      if (way == Polygons) {
        addFace(face);
        continue;
      }
      // Triangulation works in two dimensions, so the face is drawn in its own plane. Corners in
      // space and in the plane have the same index, which the rings hold; a triangle of indices
      // thus leads straight back to the original points, without rounding on the way.
      const eng::geo::Frame plane = eng::geo::Frame::onNormal(face[0][0], eng::areaVector(face));
      std::vector<Vec> corners;
      std::vector<eng::geo::Vec2> drawn;
      std::vector<std::vector<int>> rings;
      for (const std::vector<Vec>& loop : face) {
        rings.emplace_back();
        for (const Vec p : loop)
          rings.back().push_back(int(corners.size())), corners.push_back(p), drawn.push_back(plane.in(p));
      }
      for (const auto& [a, b, c] : eng::geo::triangulate(drawn, rings)) {
        addFace({{corners[std::size_t(a)], corners[std::size_t(b)], corners[std::size_t(c)]}});
        // The same corners in reverse order, which makes the face look the other way.
        if (way == BothSides) addFace({{corners[std::size_t(c)], corners[std::size_t(b)], corners[std::size_t(a)]}});
      }
    }
    // A brep declares itself a solid. The surface model written for triangles does not, so whether
    // it encloses anything has to be found from its faces.
    if (way == Polygons)
      return add("IFCFACETEDBREP(#" + std::to_string(add("IFCCLOSEDSHELL(" + listOf(written) + ")")) + ")");
    return add("IFCFACEBASEDSURFACEMODEL((#" + std::to_string(add("IFCCONNECTEDFACESET(" + listOf(written) + ")")) +
               "))");
  }
  // The numbers in these records are the caller's own and must keep clear of those that add()
  // gives out.
  void addRecords(const std::string& records) { out_ << records << "\n"; }
  // Writes the item as the body of a product at the common placement #5, and returns the product's
  // number for relate(). What an entity has beyond the shared attributes goes into the last
  // argument, which begins with a comma.
  int addProduct(const std::string& entity, int item, const std::string& more = "") {
    const std::string shape = std::to_string(
        add("IFCSHAPEREPRESENTATION($,'Body','Any',(#" + std::to_string(item) + "))"));
    const std::string product = std::to_string(add("IFCPRODUCTDEFINITIONSHAPE($,$,(#" + shape + "))"));
    char id[30];
    // Counted with leading zeros, so that the ids sort as text in the order of the file. look()
    // depends on that.
    std::snprintf(id, sizeof id, "%022d", ++products_);
    return add(entity + "('" + id + "',$,'" + entity + std::to_string(products_) + "',$,$,#5,#" + product + ",$" +
               more + ")");
  }
  // Only remembers the site's placement, which write() then puts under #5. It may be called before
  // or after products are added, but has to come before write().
  void standOnSiteAt(Vec place) {
    const std::string point = std::to_string(add("IFCCARTESIANPOINT((" + number(place.x) + "," + number(place.y) + "," +
                                                 number(place.z) + "))")),
                      axes = std::to_string(add("IFCAXIS2PLACEMENT3D(#" + point + ",$,$)"));
    site_ = "#" + std::to_string(add("IFCLOCALPLACEMENT($,#" + axes + ")"));
    add("IFCSITE('0000000000000000000site',$,'Site',$,$," + site_ + ",$,$,.ELEMENT.,$,$,$,$,$)");
  }
  // "VOIDS": another product is cut out of one; "FILLS": it stands in that hole.
  void relate(const std::string& how, int one, int other) {
    add("IFCREL" + how + "ELEMENT($,$,$,$,#" + std::to_string(one) + ",#" + std::to_string(other) + ")");
  }
  // The common placement is moved to (150, -80, 3) and turned so that x points along (0.8, 0.6). A
  // body's point (1, 0, 0) therefore lies at (150.8, -79.4, 3), and no body is square to the axes
  // of the file. The stream is a temporary and closes with the statement, so the file can be
  // opened right away.
  void write(const std::string& path) const {
    std::ofstream(path)
        << "ISO-10303-21;\nHEADER;\nFILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n"
           "#1=IFCCARTESIANPOINT((150.,-80.,3.)); #2=IFCDIRECTION((0.,0.,1.)); #3=IFCDIRECTION((0.8,0.6,0.));\n"
           "#4=IFCAXIS2PLACEMENT3D(#1,#2,#3); #5=IFCLOCALPLACEMENT("
        << site_ << ",#4);\n"
        << out_.str() << "ENDSEC;\nEND-ISO-10303-21;\n";
  }
};

// Sweeps an outline, with its holes if it has further loops, along a vector, and returns the faces
// of the body this makes.
std::vector<eng::IFCFace> drawnOut(eng::IFCFace outline, Vec by) {
  std::vector<eng::IFCFace> faces;
  eng::addSweep(faces, std::move(outline), by);
  return faces;
}
// A flat rectangle at height z, counterclockwise seen from above. It becomes a body only through
// drawnOut.
std::vector<Vec> box(double x, double y, double width, double depth, double z = 0) {
  return {{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}};
}

}  // namespace

// Writes a FacetedFile, opens it as the current document and brings the result down to a category
// and a volume for each piece, so that bodies can be compared without regard to their faces.
struct ShapesFromIFC : TestModel {
  const std::string folder = testing::TempDir() + "shapes" + std::to_string(getpid()) + "/";
  ShapesFromIFC() { std::filesystem::create_directories(folder); }
  ~ShapesFromIFC() { std::filesystem::remove_all(folder); }

  struct Piece {
    std::string category;
    double volume;  // in cubic metres
  };
  // In the order of the file.
  std::vector<Piece> open(const FacetedFile& file) {
    // The same name is used for each file of a test, so the one before is overwritten and its
    // document replaced.
    file.write(folder + "shapes.ifc");
    document = application->OpenIFCDocument(folder + "shapes.ifc");
    return look();
  }
  // Counts family instances and slabs only. Walls, rooms and the ground are passed over, and tests
  // that need those ask the document itself. The map sorts by id, which gives back the order in
  // which FacetedFile numbered its products.
  std::vector<Piece> look() {
    std::map<std::string, Piece> pieces;  // by their ids
    document->native().elements().each(eng::classOf<eng::Element>(), [&](const eng::Element& e) {
      double volume = 0;
      if (const auto* piece = eng::cast<eng::FamilyInstance>(&e)) volume = piece->getVolume();
      else if (const auto* slab = eng::cast<eng::Slab>(&e)) volume = slab->getVolume();
      else return;
      const eng::ParameterValue id = eng::getParameterValue(e, BuiltInParameter::IFC_GUID);
      // The model measures in cubic feet; the cases are in metres.
      pieces[std::get<std::string>(id)] = {std::string(wrap<Element>(&e)->get_Category()->get_Name()),
                                           volume * std::pow(0.3048, 3)};
    });
    std::vector<Piece> all;
    for (const auto& [id, piece] : pieces) all.push_back(piece);
    return all;
  }
};

TEST_F(ShapesFromIFC, AreAlikeHoweverTheirFacesAreWritten) {
  struct Case {
    const char *entity, *more, *category;
    std::vector<eng::IFCFace> faces;
    // A share of the volume, not an amount: 0.01 allows one hundredth more or less.
    double some = 0.01;  // by which its volume may differ
  };
  std::vector<Vec> around, frame = box(0, 0, 0.2, 0.3);
  // A column of radius 0.25 with 32 sides. Its section is about 0.6 percent smaller than that of
  // the circle, so it passes within the tolerance whether it comes in as round or as it was drawn.
  for (int i = 0; i < 32; ++i)
    around.push_back(Vec{std::cos(i * eng::geo::kPi / 16), std::sin(i * eng::geo::kPi / 16), 0} * 0.25);
  // The top is 0.05 thick and lies on four legs that are added below: separate bodies in one item,
  // which only touch at the height of 0.7. Together they hold 0.081 + 0.028 = 0.109.
  std::vector<eng::IFCFace> table = drawnOut({box(0, 0, 1.8, 0.9, 0.7)}, {0, 0, 0.05}), spire{{box(0, 0, 2, 2)}}, ramp;
  // The box turns counterclockwise from above and would face up. As the bottom of the spire it has
  // to face down like the outside of a body, or the volume would not add up over the faces.
  std::ranges::reverse(spire[0][0]);
  for (const double x : {0.1, 1.6})
    for (const double y : {0.1, 0.7})
      for (eng::IFCFace& f : drawnOut({box(x, y, 0.1, 0.1)}, {0, 0, 0.7})) table.push_back(std::move(f));
  const std::vector<Vec> foot = box(0, 0, 2, 2);
  // Four triangles from the edges of the foot to the tip at height 3, which gives 2 * 2 * 3 / 3 =
  // 4.
  for (std::size_t i = 0; i < 4; ++i) spire.push_back({{foot[i], foot[(i + 1) % 4], {1, 1, 3}}});
  ramp = drawnOut({{{0, 0, 0}, {6, 0, 0}, {6, 2, 0}, {2, 3, 0}, {0, 3, 0}}}, {0, 0, 0.25});  // with upright sides
  // Lifts each corner by a tenth of its x, 0.6 at the far end. Top and bottom slope alike and the
  // sides stay upright, so the volume remains 16 * 0.25 = 4.
  for (eng::IFCFace& face : ramp)
    for (Vec& p : face[0]) p.z += 0.1 * p.x;
  // An angular profile upright at x = 0. It is drawn out by (4, 1, 0.5) and so not square to its
  // plane: the volume is its area times 4, although the beam is about 4.15 long.
  const std::vector<Vec> profile{{0, 0, 0},        {0, 0.1, 0},     {0, 0.1, 0.01},
                                 {0, 0.055, 0.01}, {0, 0.055, 0.2}, {0, 0, 0.2}};
  const Case cases[]{
      {"IFCSLAB", ",.FLOOR.", "Floors",
       drawnOut({{{0, 0, 0}, {9, 0, 0}, {9, 4, 0}, {5, 4, 0}, {5, 8, 0}, {0, 8, 0}}, box(1, 1, 2, 1)}, {0, 0, 0.2})},
      {"IFCSLAB", ",.FLOOR.", "Floors", ramp},
      {"IFCSLAB", ",.ROOF.", "Roofs", drawnOut({box(0, 0, 7, 5)}, {0, 0, 0.3})},
      {"IFCCOLUMN", "", "Columns", drawnOut({box(0, 0, 0.3, 0.4)}, {0, 0, 2.8})},
      {"IFCCOLUMN", "", "Columns", drawnOut({around}, {0, 0, 2.8})},
      {"IFCFURNISHINGELEMENT", "", "Furniture", table},
      {"IFCFURNISHINGELEMENT", "", "Furniture", spire},
      {"IFCCOLUMN", "", "Columns",
       drawnOut({{{0, 0, 0}, {0.6, 0, 0}, {0.6, 0.2, 0}, {0.2, 0.2, 0}, {0.2, 0.6, 0}, {0, 0.6, 0}}}, {0, 0, 3})},
      {"IFCBEAM", "", "Structural framing", drawnOut({profile}, {4, 1, 0.5}), 0.05},
  };
  for (const auto way :
       {FacetedFile::Polygons, FacetedFile::Triangles, FacetedFile::RoundedTriangles, FacetedFile::BothSides}) {
    FacetedFile file;
    for (const Case& c : cases) file.addProduct(c.entity, file.addBody(c.faces, way), c.more);
    std::vector<Piece> pieces = open(file);
    // The first round looks at the file as written here, the second at the one exported from it.
    // What is read must not change by going out and in again.
    for (int round = 0; round < 2; ++round) {
      // Asserted, since the pieces are matched with the cases by index. On failure the journal's
      // last line but one is shown.
      ASSERT_EQ(pieces.size(), std::size(cases)) << way << ", " << host.journal[host.journal.size() - 2];
      for (std::size_t i = 0; i < pieces.size(); ++i) {
        SCOPED_TRACE(testing::Message() << i << ", written as " << way << ", round " << round);
        EXPECT_EQ(pieces[i].category, cases[i].category);
        // The sign depends on which way the faces turn, which does not matter here.
        const double volume = std::abs(eng::volumeOf(cases[i].faces));
        EXPECT_NEAR(pieces[i].volume, volume, cases[i].some * volume);
      }
      EXPECT_TRUE(document->Export(folder, "again", Ref<IFCExportOptions>()));
      document = application->OpenIFCDocument(folder + "again.ifc");
      pieces = look();
    }
  }
}

// Many programs tell nothing of a wall's axis. What none here can be keeps its shape.
TEST_F(ShapesFromIFC, MayBeThoseOfWalls) {
  // The gable is 3 high at its sides and 5 in the middle. The doorway is a notch in the outline
  // itself, 1 wide and 2.1 high, and not an opening of its own in the file.
  const eng::IFCFace angle{{{0, 0, 0}, {6, 0, 0}, {6, 0.2, 0}, {0.2, 0.2, 0}, {0.2, 4, 0}, {0, 4, 0}}},
      gable{{{0, 0, 0}, {0, 6, 0}, {0, 6, 3}, {0, 3, 5}, {0, 0, 3}}},
      withDoor{{{0, 0, 0}, {0, 2, 0}, {0, 2, 2.1}, {0, 3, 2.1}, {0, 3, 0}, {0, 6, 0}, {0, 6, 3}, {0, 0, 3}}};
  const struct {
    const char* name;
    std::vector<eng::IFCFace> faces;
    // How many walls the one product becomes: a straight run each, so 2 around a corner and 4
    // around a court. With 0, no wall is expected and the body has to come in as a family instance
    // of the same volume.
    int walls;
  } cases[]{
      {"along its placement", drawnOut({box(0, 0, 6, 0.2)}, {0, 0, 3}), 1},
      {"across it", drawnOut({box(0, 0, 0.2, 6)}, {0, 0, 3}), 1},
      {"around a corner", drawnOut(angle, {0, 0, 3}), 2},
      {"around a court", drawnOut({box(0, 0, 4, 4), box(0.3, 0.3, 3.4, 3.4)}, {0, 0, 3}), 4},
      {"a gable", drawnOut(gable, {0.3, 0, 0}), 1},
      {"with a doorway", drawnOut(withDoor, {0.3, 0, 0}), 1},
      {"a wedge", drawnOut({{{0, 0, 0}, {4, 0, 0}, {4, 0.2, 0}, {0, 0.8, 0}}}, {0, 0, 3}), 0},
      {"thinner above", drawnOut({{{0, 0, 0}, {0.6, 0, 0}, {0.3, 0, 3}, {0, 0, 3}}}, {0, 5, 0}), 0},
  };
  for (const auto way : {FacetedFile::Polygons, FacetedFile::Triangles})
    for (const auto& c : cases) {
      FacetedFile file;
      file.addProduct("IFCWALL", file.addBody(c.faces, way));
      open(file);
      for (int round = 0; round < 2; ++round) {
        SCOPED_TRACE(testing::Message() << c.name << ", written as " << way << ", round " << round);
        int walls = 0;
        // Walls and other pieces are added up together, so nothing may be lost or counted twice,
        // for instance where two walls meet. The angle has to give (6 * 0.2 + 3.8 * 0.2) * 3 =
        // 5.88 whatever it is made of.
        double volume = 0;
        document->native().elements().each(eng::classOf<eng::Element>(), [&](const eng::Element& e) {
          const auto* piece = eng::cast<eng::FamilyInstance>(&e);
          if (piece) volume += piece->getVolume();
          if (const auto* wall = eng::cast<eng::VWall>(&e)) ++walls, volume += wall->getVolume();
        });
        EXPECT_EQ(walls, c.walls);
        const double shown = std::abs(eng::volumeOf(c.faces));
        EXPECT_NEAR(volume * std::pow(0.3048, 3), shown, 0.001 * shown);
        EXPECT_TRUE(document->Export(folder, "again", Ref<IFCExportOptions>()));
        document = application->OpenIFCDocument(folder + "again.ifc");
      }
    }
}

// A window that lies in a roof: its hole is square to the slope. One that stands in no wall is there all the same.
TEST_F(ShapesFromIFC, MayBeThoseOfRoofWindows) {
  // Three directions of length 1, square to each other: the roof rises 0.6 on a run of 0.8, and
  // the last one points out of its surface.
  const Vec along{1, 0, 0}, uphill{0, 0.8, 0.6}, out{0, -0.6, 0.8};
  // A plate in the plane of the roof, measured along it and up the slope, and reaching from low to
  // high across its thickness.
  const auto plate = [&](double x, double y, double width, double height, double low, double high) {
    const Vec foot = along * x + uphill * y + out * low;
    return drawnOut({{foot, foot + along * width, foot + along * width + uphill * height, foot + uphill * height}},
                    out * (high - low));
  };
  FacetedFile file;
  // The roof lies between 0 and 0.25. The hole reaches from -0.3 to 0.6 and so passes out on both
  // sides, while the window, from 0.2 to 0.3, stands a little above the surface.
  const int roof = file.addProduct("IFCSLAB", file.addBody(plate(0, 0, 8, 5, 0, 0.25), FacetedFile::Polygons),
                                   ",.ROOF."),
            hole = file.addProduct("IFCOPENINGELEMENT",
                                   file.addBody(plate(2, 1, 1, 1.4, -0.3, 0.6), FacetedFile::Polygons)),
            window = file.addProduct("IFCWINDOW", file.addBody(plate(2, 1, 1, 1.4, 0.2, 0.3), FacetedFile::Polygons),
                                     ",1.4,1.");
  file.relate("VOIDS", roof, hole);
  file.relate("FILLS", hole, window);
  std::vector<Piece> pieces = open(file);
  // The opening is no piece of its own. In the order of their ids the roof comes first and the
  // window second.
  ASSERT_EQ(pieces.size(), 2u);
  // (40 - 1.4) * 0.25 = 9.65: the hole takes its area times the thickness of the roof, not its own
  // depth.
  EXPECT_NEAR(pieces[0].volume, (8 * 5 - 1.4) * 0.25, 0.01);
  EXPECT_NEAR(pieces[1].volume, 1.4 * 0.1, 0.001);
}

// One surface shows the bars of a frame, which reach into each other at its corners, and the glass before it.
TEST_F(ShapesFromIFC, MayBeThoseOfWindowsInWalls) {
  // The pane begins at y = 0.15, just where the bars end, which are added from 0.05 on.
  std::vector<eng::IFCFace> frame = drawnOut({box(2.1, 0.15, 0.8, 0.02, 1)}, {0, 0, 1.2});
  const auto add = [&](double x, double z, double width, double height) {
    for (eng::IFCFace& f : drawnOut({box(x, 0.05, width, 0.1, z)}, {0, 0, height})) frame.push_back(std::move(f));
  };
  // Two uprights over the full height and two bars over the full width, so that each corner is
  // covered twice by a cube of 0.1.
  add(2, 1, 0.1, 1.2), add(2.9, 1, 0.1, 1.2), add(2, 1, 1, 0.1), add(2, 2.1, 1, 0.1);
  for (const auto way : {FacetedFile::Polygons, FacetedFile::Triangles, FacetedFile::BothSides}) {
    FacetedFile file;
    const int wall = file.addProduct("IFCWALL", file.addBody(drawnOut({box(0, 0, 6, 0.2)}, {0, 0, 3}), way)),
              hole = file.addProduct("IFCOPENINGELEMENT",
                                     file.addBody(drawnOut({box(2, -0.1, 1, 0.4, 1)}, {0, 0, 1.2}), way)),
              window = file.addProduct("IFCWINDOW", file.addBody(frame, way), ",1.2,1.");
    file.relate("VOIDS", wall, hole);
    file.relate("FILLS", hole, window);
    const std::vector<Piece> pieces = open(file);
    // Only the window: look() passes over walls, and the opening is none of the pieces.
    ASSERT_EQ(pieces.size(), 1u) << way;
    // The pane and the bars joined into one, with the cross bars counted for the 0.8 between the
    // uprights. If the corners were counted twice, the result would be 0.004 larger, forty times
    // the tolerance.
    EXPECT_NEAR(pieces[0].volume, 0.8 * 1.2 * 0.02 + 2 * (1.2 + 0.8) * 0.01, 1e-4) << way;
  }
}

// The project says where that is, and its file goes back to where it came from.
TEST_F(ShapesFromIFC, MayStandOnMaps) {
  // Hundreds and thousands of kilometres from the origin, as coordinates on a map are.
  const Vec place{452000, 5411000, 0};
  for (const bool isInSite : {true, false}) {
    FacetedFile file;
    std::vector<eng::IFCFace> column = drawnOut({box(0, 0, 0.3, 0.3)}, {0, 0, 3});
    // The place is told in one of two ways: by the placement of the site, with the column drawn
    // near its origin, or by the corners of the column itself.
    if (isInSite) file.standOnSiteAt(place + Vec{0, 0, 310});
    else
      for (eng::IFCFace& f : column)
        for (Vec& p : f[0]) p += place;
    file.addProduct("IFCCOLUMN", file.addBody(column, FacetedFile::Polygons));
    open(file);
    const auto* made = document->native().only<eng::FamilyInstance>();
    ASSERT_TRUE(made);
    // In feet. The model has to be near its own origin, wherever the file puts it.
    EXPECT_LT(length(made->getExtent().middle()), 1000);
    EXPECT_TRUE(document->Export(folder, "again", Ref<IFCExportOptions>()));
    // The distance taken off on reading must be added again on writing, so the lowest corner of
    // the column has to be the same in both files to within 0.002.
    const WrittenIfc written[]{WrittenIfc::read(folder + "shapes.ifc"), WrittenIfc::read(folder + "again.ifc")};
    const WrittenIfc::Product before = written[0].all("IFCCOLUMN").at(0), after = written[1].all("IFCCOLUMN").at(0);
    for (const int i : {0, 1, 2}) EXPECT_NEAR(before.low[i], after.low[i], 0.002) << isInSite << ", " << i;
  }
}

// What does not lead through a wall or a floor is no hole in it.
TEST_F(ShapesFromIFC, MayBeThoseOfNiches) {
  FacetedFile file;
  const auto add = [&](const char* entity, const std::vector<Vec>& foot, double height, const char* more = "") {
    return file.addProduct(entity, file.addBody(drawnOut({foot}, {0, 0, height}), FacetedFile::Polygons), more);
  };
  const int wall = add("IFCWALL", box(0, 0, 6, 0.4), 3), floor = add("IFCSLAB", box(0, 2, 6, 4), 0.3, ",.FLOOR.");
  // Openings begin 0.1 outside and end at the given depth. The wall is 0.4 thick and the floor
  // 0.3, so 0.2 ends inside both and 0.6 leads through both. The depth also sets them apart, at x
  // = 1 and x = 3.
  for (const double depth : {0.2, 0.6}) {
    file.relate("VOIDS", wall, add("IFCOPENINGELEMENT", box(5 * depth, -0.1, 1, depth + 0.1, 1), 1));
    file.relate("VOIDS", floor, add("IFCOPENINGELEMENT", box(5 * depth, 3, 1, 1, -0.1), depth + 0.1));
  }
  open(file);
  const auto volumeIn = [&](double feet) { return feet * std::pow(0.3048, 3); };
  // One of the two openings counts, with 1 * 1 * 0.4, which leaves 6.8. The niche takes nothing
  // away.
  EXPECT_NEAR(volumeIn(document->native().only<eng::VWall>()->getVolume()), 6 * 0.4 * 3 - 0.4, 1e-3);
  EXPECT_NEAR(volumeIn(document->native().only<eng::Floor>()->getVolume()), 6 * 4 * 0.3 - 0.3, 1e-3);
  // The two that were left out, one in the wall and one in the floor, are told together in one
  // line of the journal.
  const std::string told(host.journal[host.journal.size() - 2]);
  EXPECT_NE(told.find("2 IfcOpeningElement left out. It does not lead through."), std::string::npos) << told;
}

// A duct goes through a beam.
TEST_F(ShapesFromIFC, MayBeThoseOfHolesInBeams) {
  FacetedFile file;
  // The hole is 1 wide and 0.2 high and is drawn from y = -1 to 1, well past both sides of the
  // beam, which is 0.2 thick. Only the part inside counts: 0.6 - 0.04 = 0.56.
  const int beam = file.addProduct(
                "IFCBEAM", file.addBody(drawnOut({{{0, 0, 0}, {0, 0.2, 0}, {0, 0.2, 0.5}, {0, 0, 0.5}}}, {6, 0, 0}),
                                        FacetedFile::Polygons)),
            hole = file.addProduct(
                "IFCOPENINGELEMENT",
                file.addBody(drawnOut({{{2, -1, 0.1}, {3, -1, 0.1}, {3, -1, 0.3}, {2, -1, 0.3}}}, {0, 2, 0}),
                             FacetedFile::Polygons));
  file.relate("VOIDS", beam, hole);
  const std::vector<Piece> pieces = open(file);
  ASSERT_EQ(pieces.size(), 1u);
  EXPECT_EQ(pieces[0].category, "Structural framing");
  EXPECT_NEAR(pieces[0].volume, 6 * 0.2 * 0.5 - 0.2 * 0.2, 1e-4);
}

// Under a sloping roof, without walls: its outline is that of its lowest faces, which may be triangles.
TEST_F(ShapesFromIFC, MayBeThoseOfRooms) {
  std::vector<eng::IFCFace> room = drawnOut({{{0, 0, 0}, {6, 0, 0}, {6, 3, 0}, {2, 3, 0}, {2, 7, 0}, {0, 7, 0}}},
                                            {0, 0, 2.2});
  // Only corners above the floor are lifted, so the floor stays level and the ceiling climbs from
  // 2.2 at x = 0 to 5.2 at x = 6.
  for (eng::IFCFace& face : room)
    for (Vec& p : face[0])
      if (p.z > 0) p.z += 0.5 * p.x;
  for (const auto way : {FacetedFile::Polygons, FacetedFile::Triangles, FacetedFile::RoundedTriangles}) {
    FacetedFile file;
    file.addProduct("IFCSPACE", file.addBody(room, way), ",.ELEMENT.,.INTERNAL.,$");
    open(file);
    const auto* made = document->native().only<eng::RoomElem>();
    ASSERT_TRUE(made);
    // The angled floor alone, 18 + 8 = 26. The area of the sloping ceiling would be larger.
    EXPECT_NEAR(made->getArea() * 0.3048 * 0.3048, 6 * 3 + 2 * 4, 0.05) << way;
  }
}

// A lamp of thousands of faces comes in where there are a few of them; hundreds could not be drawn.
TEST_F(ShapesFromIFC, MayHaveManyFacesWhereTheyAreFew) {
  // 30 * 50 = 1500 faces to a lamp: 15000 for ten of them and 450000 for three hundred.
  constexpr int kRings = 30, kAround = 50;
  std::vector<eng::IFCFace> lamp;
  // A point on a ball of radius 0.3. Ring 0 is the top and ring kRings the bottom, where the
  // points of a whole ring fall together.
  const auto at = [](int ring, int i) {
    const double down = eng::geo::kPi * ring / kRings, turn = 2 * eng::geo::kPi * i / kAround;
    return Vec{std::sin(down) * std::cos(turn), std::sin(down) * std::sin(turn), std::cos(down)} * 0.3;
  };
  for (int ring = 0; ring < kRings; ++ring)
    for (int i = 0; i < kAround; ++i) {
      // The index wraps around, so the last face of a ring ends on exactly the points where the
      // first began.
      const Vec a = at(ring, i), b = at(ring + 1, i), c = at(ring + 1, (i + 1) % kAround),
                d = at(ring, (i + 1) % kAround);
      // At the top a and d are one point and at the bottom b and c, so three corners are left
      // there. The faces between are flat, as two of their sides are level and parallel.
      lamp.push_back(ring == 0            ? eng::IFCFace{{a, b, c}}
                     : ring == kRings - 1 ? eng::IFCFace{{a, b, d}}
                                          : eng::IFCFace{{a, b, c, d}});
    }
  for (const int count : {10, 300}) {
    FacetedFile file;
    const std::string body = std::to_string(file.addBody(lamp, FacetedFile::Polygons));
    // The body is written once, and each lamp refers to it through a mapped item. The numbers from
    // 900001 on lie far above those that add() reaches here.
    file.addRecords("#900001=IFCSHAPEREPRESENTATION($,'Body','Brep',(#" + body +
                    ")); #900002=IFCREPRESENTATIONMAP(#4,#900001); #900003=IFCCARTESIANPOINT((0.,0.,0.)); "
                    "#900004=IFCCARTESIANTRANSFORMATIONOPERATOR3D($,$,#900003,$,$);");
    for (int i = 0; i < count; ++i) {
      const int item = 910000 + i;
      file.addRecords("#" + std::to_string(item) + "=IFCMAPPEDITEM(#900002,#900004);");
      file.addProduct("IFCFLOWTERMINAL", item);
    }
    // Ten lamps all come in. Of three hundred none does, rather than some of them.
    EXPECT_EQ(open(file).size(), count < 100 ? std::size_t(count) : 0);
  }
}

// A basin without an outside: a surface with as many faces, also when it goes back.
TEST_F(ShapesFromIFC, MayEncloseNothing) {
  FacetedFile file;
  std::vector<eng::IFCFace> bowl;
  // Each side is a flat face that leans out from radius 0.1 at the bottom to 0.3 at height 0.2.
  // There is neither a floor nor an outer face.
  constexpr int kSides = 24;
  for (int i = 0; i < kSides; ++i) {
    const auto at = [&](int side, double radius, double z) {
      // Side 24 is side 0 again, so the ring closes on the same points.
      const double angle = 2 * eng::geo::kPi * (side % kSides) / kSides;
      return Vec{radius * std::cos(angle), radius * std::sin(angle), z};
    };
    bowl.push_back({{at(i, 0.1, 0), at(i + 1, 0.1, 0), at(i + 1, 0.3, 0.2), at(i, 0.3, 0.2)}});
  }
  file.addProduct("IFCFLOWTERMINAL", file.addBody(bowl, FacetedFile::Triangles));
  file.write(folder + "bowl.ifc");
  std::string path = folder + "bowl.ifc";
  // The first round opens the file written here, the second the one that the first exported. That
  // one is read before it is overwritten.
  for (int round = 0; round < 2; ++round) {
    const auto opened = application->OpenIFCDocument(path);
    ASSERT_TRUE(opened->Export(folder, "again", New<IFCExportOptions>()));
    path = folder + "again.ifc";
    const WrittenIfc written = WrittenIfc::read(path);
    EXPECT_TRUE(written.isValid);
    // 48 triangles were written, two to a side. The two must be joined into one face again, and
    // the second round must not split them or add a back.
    EXPECT_EQ(written.count.at("IFCFACE"), kSides);
    const auto* made = opened->native().only<eng::FamilyInstance>();
    ASSERT_TRUE(made);
    EXPECT_NEAR(made->getExtent().max.z - made->getExtent().min.z, 0.2 / 0.3048, 0.01);
  }
}

TEST_F(ShapesFromIFC, MayBeTheGround) {
  FacetedFile file;
  // Two triangles in one plane that rises by 3 over a depth of 30. The area is measured along the
  // slope, 40 * 30.15, and not in plan.
  const std::vector<eng::IFCFace> slopes{{{{0, 0, 1}, {40, 0, 1}, {40, 30, 4}}},
                                         {{{0, 0, 1}, {40, 30, 4}, {0, 30, 4}}}};
  file.addProduct("IFCSITE", file.addBody(slopes, FacetedFile::Triangles), ",.ELEMENT.,$,$,$,$,$");
  open(file);
  const auto* ground = document->native().only<eng::SiteSurface>();
  ASSERT_TRUE(ground);
  EXPECT_NEAR(ground->getArea() * 0.3048 * 0.3048, 40 * std::hypot(30, 3), 0.1);
}

// Around the pit of a house, which is no rectangle, and whose corners lie at different heights.
TEST_F(ShapesFromIFC, MayBeTheGroundAroundAHouse) {
  const Vec out[]{{0, 0, 0}, {40, 0, 0}, {40, 30, 4}, {0, 30, 4}},
      pit[]{{10, 22, 3}, {18, 22, 3}, {18, 15, 2}, {25, 15, 2}, {25, 10, 1}, {10, 10, 1}};
  std::vector<eng::geo::Vec2> corners;
  std::vector<Vec> points;
  std::vector<std::vector<int>> rings(2);
  // An index means the same corner in both lists: in plan for the triangulation, and in space for
  // the faces made from it. The second ring is the pit and is left out as a hole.
  for (const Vec p : out) rings[0].push_back(int(points.size())), points.push_back(p), corners.push_back({p.x, p.y});
  for (const Vec p : pit) rings[1].push_back(int(points.size())), points.push_back(p), corners.push_back({p.x, p.y});
  std::vector<eng::IFCFace> faces;
  for (const auto& [a, b, c] : eng::geo::triangulate(corners, rings))
    faces.push_back({{points[std::size_t(a)], points[std::size_t(b)], points[std::size_t(c)]}});
  FacetedFile file;
  file.addProduct("IFCSITE", file.addBody(faces, FacetedFile::Polygons), ",.ELEMENT.,$,$,$,$,$");
  open(file);
  const auto* ground = document->native().only<eng::SiteSurface>();
  ASSERT_TRUE(ground);
  double area = 0;
  // The length of a face's area vector is its area, so this is the surface as written, with its
  // slopes.
  for (const eng::IFCFace& f : faces) area += length(eng::areaVector(f));
  EXPECT_NEAR(ground->getArea() * 0.3048 * 0.3048, area, 0.03 * area)
      << "triangles may lie otherwise between the corners";
  // Whether there is ground at a place, given in metres along the axes of the site. These are
  // turned as in write() and brought to feet; the shift to (150, -80) is not added, as the model
  // has its own origin. (5, 5) becomes (1, 7) in metres.
  const auto heightAt = [&](double x, double y) {  // in the axes of the site
    const Vec p = (Vec{0.8, 0.6, 0} * x + Vec{-0.6, 0.8, 0} * y) / 0.3048;
    return ground->getHeightAt({p.x, p.y}).has_value();
  };
  // (22, 18) lies in the inner corner of the pit's outline, where there is ground. A pit taken for
  // its enclosing rectangle would have none there. The other two points lie in its two arms.
  EXPECT_TRUE(heightAt(5, 5) && heightAt(22, 18));
  EXPECT_FALSE(heightAt(20, 12) || heightAt(12, 20));
  EXPECT_TRUE(
      std::ranges::none_of(host.journal, [](const auto& line) { return line.find("IfcSite left out") != line.npos; }));
}

// Profiles of steel, pipes, what is turned, and what others cut.
TEST_F(ShapesFromIFC, MayBeOfManyKinds) {
  // The letter N in the records stands for a prefix that the loop below puts in, so that cases can
  // be written alike without their numbers meeting.
  struct Case {
    const char* records;  // #N00 is its body
    double volume, some = 1e-6;
  };
  constexpr double pi = eng::geo::kPi;
  // Expected volumes are worked out from the same measures as the records. The first is two
  // flanges and a web, 3 * (0.002 + 0.00108) = 0.00924. Bodies that are turned or round in more
  // than one direction have a wider tolerance, since they may be made of flat faces. In the first
  // cut the plane crosses the middle of the column at height 2, so what it takes on one side it
  // leaves on the other.
  const Case cases[]{
      {"#N01=IFCISHAPEPROFILEDEF(.AREA.,$,#6,0.1,0.2,0.006,0.01,0.012); #N00=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.);",
       3 * (2 * 0.1 * 0.01 + 0.18 * 0.006)},
      {"#N01=IFCLSHAPEPROFILEDEF(.AREA.,$,#6,0.1,$,0.01,$,$,$,$,$); #N00=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.);",
       3 * (0.1 + 0.09) * 0.01},
      {"#N01=IFCUSHAPEPROFILEDEF(.AREA.,$,#6,0.2,0.08,0.01,0.02,$,$,$,$); #N00=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.);",
       3 * (2 * 0.08 * 0.02 + 0.16 * 0.01)},
      {"#N01=IFCCSHAPEPROFILEDEF(.AREA.,$,#6,0.2,0.08,0.01,0.03,$,$); #N00=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.);",
       3 * 0.01 * (0.2 + 2 * 0.07 + 2 * 0.02)},
      {"#N01=IFCZSHAPEPROFILEDEF(.AREA.,$,#6,0.2,0.08,0.01,0.02,$,$); #N00=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.);",
       3 * (2 * 0.08 * 0.02 + 0.16 * 0.01)},
      {"#N01=IFCTSHAPEPROFILEDEF(.AREA.,$,#6,0.2,0.1,0.01,0.02,$,$,$,$,$,$); #N00=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.);",
       3 * (0.1 * 0.02 + 0.18 * 0.01)},
      {"#N01=IFCRECTANGLEHOLLOWPROFILEDEF(.AREA.,$,#6,0.2,0.1,0.01,$,$); #N00=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.);",
       3 * (0.2 * 0.1 - 0.18 * 0.08)},
      {"#N01=IFCCIRCLEHOLLOWPROFILEDEF(.AREA.,$,#6,0.1,0.02); #N00=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.);",
       3 * pi * (0.01 - 0.0064)},
      // Square to the slope of its end, and under an outline.
      {"#N01=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.2,0.4); #N02=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.); "
       "#N03=IFCCARTESIANPOINT((0.,0.,2.)); #N04=IFCDIRECTION((0.6,0.,0.8)); #N05=IFCAXIS2PLACEMENT3D(#N03,#N04,$); "
       "#N06=IFCPLANE(#N05); #N07=IFCHALFSPACESOLID(#N06,.F.); #N00=IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.,#N02,#N07);",
       2 * 0.2 * 0.4},
      {"#N01=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,2.,2.); #N02=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.); "
       "#N03=IFCCARTESIANPOINT((0.,0.,1.)); #N05=IFCAXIS2PLACEMENT3D(#N03,$,$); #N06=IFCPLANE(#N05); "
       "#N08=IFCCARTESIANPOINT((0.,0.)); #N09=IFCCARTESIANPOINT((5.,0.)); #N10=IFCCARTESIANPOINT((5.,5.)); "
       "#N11=IFCCARTESIANPOINT((0.,5.)); #N12=IFCPOLYLINE((#N08,#N09,#N10,#N11,#N08)); "
       "#N07=IFCPOLYGONALBOUNDEDHALFSPACE(#N06,.F.,#8,#N12); #N00=IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.,#N02,#N07);",
       2 * 2 * 3 - 2},
      {"#N01=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.2,0.4); #N02=IFCEXTRUDEDAREASOLID(#N01,#8,#2,3.); "
       "#N03=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.6,0.1); #N04=IFCEXTRUDEDAREASOLID(#N03,#8,#2,1.); "
       "#N05=IFCBOOLEANRESULT(.DIFFERENCE.,#N02,#N04); #N00=IFCCSGSOLID(#N05);",
       3 * 0.2 * 0.4 - 0.2 * 0.1},
      // A quarter of a ring, and a handrail with a bend.
      {"#N01=IFCRECTANGLEPROFILEDEF(.AREA.,$,#6,0.2,0.4); #N02=IFCCARTESIANPOINT((2.,0.,0.)); "
       "#N03=IFCDIRECTION((0.,1.,0.)); #N04=IFCAXIS1PLACEMENT(#N02,#N03); "
       "#N00=IFCREVOLVEDAREASOLID(#N01,#8,#N04,1.5707963267949);",
       2 * pi / 2 * 0.2 * 0.4, 0.02},
      {"#N01=IFCCARTESIANPOINT((0.,0.,1.)); #N02=IFCCARTESIANPOINT((2.,0.,1.)); #N03=IFCCARTESIANPOINT((2.,3.,2.)); "
       "#N04=IFCPOLYLINE((#N01,#N02,#N03)); #N00=IFCSWEPTDISKSOLID(#N04,0.03,$,0.,1.);",
       (2 + std::sqrt(10.)) * pi * 0.0009, 0.02},
      // Told by their measures alone
      {"#N00=IFCBLOCK(#8,3.,2.,1.);", 6},
      {"#N00=IFCRIGHTCIRCULARCYLINDER(#8,3.,0.5);", 3 * pi * 0.25},
      {"#N00=IFCRIGHTCIRCULARCONE(#8,3.,0.5);", pi * 0.25, 0.02},
      {"#N00=IFCSPHERE(#8,0.5);", pi / 6, 0.03},
      {"#N00=IFCRECTANGULARPYRAMID(#8,3.,2.,1.);", 2},
      {"#N00=IFCBOUNDINGBOX(#9,3.,2.,1.);", 6},
  };
  FacetedFile file;
  // Records that the cases share. Their numbers are free because write() stops at #5 and add()
  // begins at #11.
  file.addRecords(
      "#6=IFCAXIS2PLACEMENT2D(#7,$); #7=IFCCARTESIANPOINT((0.,0.)); #8=IFCAXIS2PLACEMENT3D(#9,$,$); "
      "#9=IFCCARTESIANPOINT((0.,0.,0.));");
  int number = 9000;
  for (const Case& c : cases) {
    std::string records = c.records;
    // Searches from the start each time and ends because the replacement brings in no new "#N". In
    // the first case "#N01" becomes "#900001".
    for (std::size_t at; (at = records.find("#N")) != std::string::npos;)
      records.replace(at, 2, "#" + std::to_string(number));
    file.addRecords(records);
    // The prefix times 100 is the number of the record "#N00", 900000 for the first case. It is
    // raised only after its use, so the next case gets a prefix of its own.
    file.addProduct("IFCMEMBER", number++ * 100);
  }
  const std::vector<Piece> pieces = open(file);
  // Each kind has to come in. If one were left out, the pieces after it would be held against the
  // wrong cases.
  ASSERT_EQ(pieces.size(), std::size(cases)) << host.journal[host.journal.size() - 2];
  for (std::size_t i = 0; i < pieces.size(); ++i)
    EXPECT_NEAR(pieces[i].volume, cases[i].volume, cases[i].some * cases[i].volume) << cases[i].records;
}
