// Files below a megabyte that ask for hours or for all memory. Whoever opens one has an answer in ten seconds.
#include <zlib.h>
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/loadFamily.h"
#include "engine/forms/ExtrusionElem.h"
#include "engine/outsideReaders.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/templates/family.h"
#include "engine/testing/testModel.h"
#include "engine/views/Page.h"
#include "foundation/apart.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

// With each number in turn in place of each @.
static std::string times(int count, std::string_view row, int first = 0) {
  // times(2, "#@;", 10) gives "#10;#11;". Within one round every @ becomes the same number, which
  // lets a record refer to others of its round.
  std::string all;
  for (int i = first; i < first + count; ++i)
    for (const char c : row) c == '@' ? all += std::to_string(i) : all += c;
  return all;
}

// A building with one level, and shapes for anything: 28 for walls, 65 for the rest.
static std::string building(const std::string& records) {
  // The given records follow these, so they must use other numbers than the ones taken here.
  // Lengths are in millimetres: the common wall is 5000 long, 300 thick and 2800 high. Shape 28
  // has an axis besides its body, 65 the body alone.
  return R"(ISO-10303-21;
HEADER;
FILE_SCHEMA(('IFC2X3'));
ENDSEC;
DATA;
#1=IFCPROJECT('a',$,'7',$,$,$,$,$,#2);
#2=IFCUNITASSIGNMENT((#3));
#3=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);
#10=IFCCARTESIANPOINT((0.,0.,0.));
#11=IFCAXIS2PLACEMENT3D(#10,$,$);
#12=IFCLOCALPLACEMENT($,#11);
#14=IFCBUILDINGSTOREY('b',$,'Ground',$,$,#12,$,$,.ELEMENT.,0.);
#15=IFCDIRECTION((0.,0.,1.));
#20=IFCCARTESIANPOINT((5000.,0.));
#21=IFCPOLYLINE((#10,#20));
#22=IFCSHAPEREPRESENTATION($,'Axis','Curve2D',(#21));
#23=IFCCARTESIANPOINT((2500.,0.));
#24=IFCAXIS2PLACEMENT2D(#23,$);
#25=IFCRECTANGLEPROFILEDEF(.AREA.,$,#24,5000.,300.);
#26=IFCEXTRUDEDAREASOLID(#25,#11,#15,2800.);
#27=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#26));
#28=IFCPRODUCTDEFINITIONSHAPE($,$,(#22,#27));
#65=IFCPRODUCTDEFINITIONSHAPE($,$,(#27));
)" + records +
         "ENDSEC;\nEND-ISO-10303-21;\n";
}

// The same with a shape 104 that is drawn out of an outline.
static std::string outlined(int corners, FunctionRef<std::pair<int, int>(int)> at, const std::string& records) {
  // The corners take the numbers from 1000 on, 15,000 of them up to 15999, and records must keep
  // clear of these. The outline names #1000 once more at its end, which closes it.
  std::string points, outline;
  for (int i = 0; i < corners; ++i) {
    const std::string own = "#" + std::to_string(1000 + i);
    const auto [x, y] = at(i);
    points += own + "=IFCCARTESIANPOINT((" + std::to_string(x) + ".," + std::to_string(y) + ".));\n";
    outline += own + ",";
  }
  return building(points + "#100=IFCPOLYLINE((" + outline +
                  "#1000));\n"
                  "#101=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#100);\n#102=IFCEXTRUDEDAREASOLID(#101,#11,#15,300.);\n"
                  "#103=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#102));\n"
                  "#104=IFCPRODUCTDEFINITIONSHAPE($,$,(#103));\n" +
                  records);
}

// A floor whose outline crosses itself a million times.
static std::string tangle() {
  // The remainders throw neighbouring corners far apart: 0 is at (0, 0), 1 at (2919, 4749) and 2
  // at (838, 4499). With 15,000 corners the largest product is 14,999 * 104,729 = 1,570,830,271,
  // which still fits into an int of 32 bits.
  return outlined(
      15'000, [](int i) { return std::pair(i * 7919 % 5000, i * 104729 % 4999); },
      "#105=IFCSLAB('c',$,$,$,$,#12,#104,$,.FLOOR.);\n");
}
static std::string chairs() {  // round ones, of one shape, each with a name of its own
  // 628 steps of 0.01 make 6.28, just short of a full turn, and the closing edge covers the rest.
  // The radius is 10,000.
  const auto round = [](int i) { return std::pair(int(1e4 * std::cos(i * 0.01)), int(1e4 * std::sin(i * 0.01))); };
  return outlined(628, round, times(11'000, "#@=IFCFURNISHINGELEMENT('d@',$,'Chair @',$,$,#12,#104,$);\n", 10'000));
}
static std::string holes() {  // all in one floor
  constexpr int kHoles = 3000;
  // Goes round a rectangle: (-1000, -2000), (4000000, -2000), (4000000, 2000), (-1000, 2000).
  const auto corner = [](int i) { return std::pair(i % 3 ? 4'000'000 : -1000, i > 1 ? 2000 : -2000); };
  std::string records =
      "#30=IFCRECTANGLEPROFILEDEF(.AREA.,$,#24,900.,400.);\n#31=IFCEXTRUDEDAREASOLID(#30,#11,#15,300.);\n"
      "#32=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#31));\n#33=IFCPRODUCTDEFINITIONSHAPE($,$,(#32));"
      "\n#105=IFCSLAB('c',$,$,$,$,#12,#104,$,.FLOOR.);\n";
  // Numbering from 1000 keeps four digits throughout, so that the prefixes 1 to 5 make separate
  // ranges: the first hole has #11000, #21000, #31000, #41000 and #51000. The holes are 900 wide
  // and 1000 apart, so neighbours never merge.
  for (int i = 0; i < kHoles; ++i)
    records += times(1,
                     "#1@=IFCCARTESIANPOINT((@000.,0.,0.));\n#2@=IFCAXIS2PLACEMENT3D(#1@,$,$);\n"
                     "#3@=IFCLOCALPLACEMENT($,#2@);\n#4@=IFCOPENINGELEMENT('o@',$,$,$,$,#3@,#33,$);\n"
                     "#5@=IFCRELVOIDSELEMENT('v@',$,$,$,#105,#4@);\n",
                     1000 + i);
  return outlined(4, corner, records);
}
static std::string longText() {  // that all have as a property
  // The text stands in the file once, but 7,000 walls refer to it. With a copy for each they would
  // hold 2.8 billion characters.
  return building("#90=IFCPROPERTYSINGLEVALUE('Comments',$,IFCLABEL('" + std::string(400'000, 'x') +
                  "'),$);\n#91=IFCPROPERTYSET('s',$,'Texts',$,(#90));\n" +
                  times(7000, "#@=IFCWALL('d@',$,$,$,$,#12,#28,$);\n", 10'000) +
                  "#92=IFCRELDEFINESBYPROPERTIES('r',$,$,$,(#10000" + times(6999, ",#@", 10'001) + "),#91);\n");
}

// Walls of one shape, from which one half-space after the other is cut.
static std::string cutWalls() {
  // All 14,000 walls refer to one shape; cut one by one they would take 14,000 * 35 = 490,000
  // cuts.
  constexpr int kCuts = 35;
  std::string records = "#1000=IFCEXTRUDEDAREASOLID(#25,#11,#15,2800.);\n";
  for (int i = 0; i < kCuts; ++i) {
    // A cut takes five numbers, and own(4) is its result. own(-1) is thus the result of the cut
    // before, #1005 for the second one, and for the first it is the uncut body #1000. The last
    // result is #1175, which is what the shape refers to.
    const auto own = [&](int number) { return "#" + std::to_string(1001 + 5 * i + number); };
    // The points move only along x while the planes are level, so that all of them lie at height
    // 2500. The cuts after the first find nothing left to take away.
    records += own(0) + "=IFCCARTESIANPOINT((" + std::to_string(i * 100) + ".,0.,2500.));\n" + own(1) +
               "=IFCAXIS2PLACEMENT3D(" + own(0) + ",$,$);\n" + own(2) + "=IFCPLANE(" + own(1) + ");\n" + own(3) +
               "=IFCHALFSPACESOLID(" + own(2) + ",.F.);\n" + own(4) + "=IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.," +
               own(-1) + "," + own(3) + ");\n";
  }
  return building(records + "#88=IFCSHAPEREPRESENTATION($,'Body','Clipping',(#" + std::to_string(1000 + 5 * kCuts) +
                  "));\n#89=IFCPRODUCTDEFINITIONSHAPE($,$,(#22,#88));\n" +
                  times(14'000, "#@=IFCWALL('d@',$,$,$,$,#12,#89,$);\n", 10'000));
}

// Hundreds of walls that share hundreds of sets, each with the same hundreds of properties.
static std::string sharedProperties() {
  constexpr int kEach = 300;
  // substr(1) drops the comma in front of the first number.
  const std::string all = times(kEach, ",#@", 1000).substr(1), walls = times(kEach, ",#@", 3000).substr(1);
  // Properties begin at #1000, sets at #2000, walls at #3000 and relations at #4100. Each of the
  // 200 relations gives one set to all walls, which makes 200 * 300 * 300 = 18 million values if
  // every wall gets its own.
  return building(times(kEach, "#@=IFCPROPERTYSINGLEVALUE('@',$,IFCLABEL('a'),$);\n", 1000) +
                  times(kEach, "#@=IFCPROPERTYSET('s@',$,'@',$,(" + all + "));\n", 2000) +
                  times(kEach, "#@=IFCWALL('d@',$,$,$,$,#12,#28,$);\n", 3000) +
                  times(200, "#4@=IFCRELDEFINESBYPROPERTIES('r@',$,$,$,(" + walls + "),#2@);\n", 100));
}

static std::string blackPicture(std::uint32_t size) {  // as large as one may be
  // Four bytes with the highest first, as PNG stores its numbers: 10,000 becomes 00 00 27 10.
  const auto number = [](std::uint32_t n) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8) bytes += char(n >> shift);
    return bytes;
  };
  // data begins with the four letters of the chunk's type. PNG leaves them out of the length but
  // includes them in the checksum.
  const auto chunk = [&](const std::string& data) {
    return number(std::uint32_t(data.size() - 4)) + data +
           number(std::uint32_t(::crc32(0, reinterpret_cast<const Bytef*>(data.data()), uInt(data.size()))));
  };
  // One bit for each pixel, and a filter byte before each row: 10,000 pixels take 1251 bytes, the
  // whole picture 12,510,000. The size must be a multiple of 8, or the last pixels of a row would
  // have no byte.
  const std::string rows(std::size_t(size) * (size / 8 + 1), '\0');
  uLongf length = ::compressBound(rows.size());
  std::string packed(length, '\0');
  ::compress(reinterpret_cast<Bytef*>(packed.data()), &length, reinterpret_cast<const Bytef*>(rows.data()),
             rows.size());
  // compressBound gave only an upper limit; compress has put the true length into length.
  packed.resize(length);
  // The bytes of the header are given with their count, because a literal with zeros in it would
  // otherwise end at the first.
  return "\x89PNG\r\n\x1a\n" + chunk("IHDR" + number(size) + number(size) + std::string("\1\0\0\0\0", 5)) +
         chunk("IDAT" + packed) + chunk("IEND");
}

// Blocks that hold each other ten by ten.
static std::string drawing() {
  const std::string line = "0\nLINE\n8\n0\n10\n0\n20\n0\n11\n1\n21\n1\n";
  return "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nB0\n10\n0\n20\n0\n" + line + "0\nENDBLK\n" + [] {
    std::string blocks;
    // Each block inserts the one before in ten columns and ten rows, a hundred times. B19 thus
    // stands for 100 to the power of 19 lines, though the text grows by only one short block for
    // each level.
    for (int i = 1; i < 20; ++i)
      blocks += "0\nBLOCK\n2\nB" + std::to_string(i) + "\n10\n0\n20\n0\n0\nINSERT\n2\nB" + std::to_string(i - 1) +
                "\n10\n0\n20\n0\n70\n10\n71\n10\n44\n1\n45\n1\n0\nENDBLK\n";
    return blocks;
  }() + "0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nINSERT\n2\nB19\n10\n0\n20\n0\n0\nENDSEC\n0\nEOF\n";
}

TEST(GreedyFiles, TakeSecondsAndNoGigabyte) {
  const std::string head = "<?xml version=\"1.0\"?>\n<gbXML>", sets = "<?xml version=\"1.0\"?>\n<PropertySetLibrary>";
  // what names the case when it fails, and reader says which of the outside readers gets the text.
  const struct {
    const char *what, *reader;
    std::string text;
  } files[]{
      {"walls that all stand in one place", "ifc",
       building(times(11'000, "#@=IFCWALLSTANDARDCASE('d@',$,$,$,$,#12,#28,$);\n", 100))},
      {"rooms that all lie in one place", "ifc",
       building(times(11'000, "#@=IFCSPACE('d@',$,'@',$,$,#12,#65,$,.ELEMENT.,.INTERNAL.,$);\n", 100))},
      {"a floor with a tangled outline", "ifc", tangle()},
      {"walls that are cut again and again", "ifc", cutWalls()},
      {"properties that all share", "ifc", sharedProperties()},
      {"numbered chairs of one shape", "ifc", chairs()},
      {"holes in one floor", "ifc", holes()},
      {"a long text that all have", "ifc", longText()},
      {"a black picture", "pictures", blackPicture(10'000)},
      {"blocks in blocks", "dxf", drawing()},
      {"one long attribute", "gbxml", head + "<a b='" + std::string(900'000, 'x') + "'/></gbXML>"},
      {"thousands of spaces", "gbxml",
       head + times(16'000, "<Space id='@'><CADObjectId>@</CADObjectId></Space>") + "</gbXML>"},
      {"thousands of sets", "materials",
       sets + times(14'000, "<PropertySet name='@' aspect='Thermal' behavior='Undefined'/>") + "</PropertySetLibrary>"},
      {"thousands of parameters", "parameters",
       "# Shared parameters\ngroup\t1\tDoors\n" +
           times(9'000, "parameter\t5c2f0e9b-7d41-4f36-a8b2-@\tFire @\tText\t1\tvisible\n", 100'000'000)},
      {"a wide table of types", "types",
       "\tWidth" + times(900, "\tHeight") + "\n" + times(450, "a@" + times(900, "\t3") + "\n")},
  };
  OutsideReaders readers;
  for (const auto& f : files) {
    // Guards the point of the test: whoever raises one of the counts above must stay below a
    // megabyte.
    EXPECT_LT(f.text.size(), 1'000'000u) << f.what;
    // What read gives back is not looked at here, only how the reading goes.
    EXPECT_EQ(apart([&] { readers.read(f.text, f.reader); }), "") << f.what;
  }
}

using GreedyModels = Model;

TEST_F(GreedyModels, TakeSecondsAndNoGigabyte) {
  // The process id keeps test runs at the same time from writing to one file.
  const std::string path = testing::TempDir() + "greedy-" + std::to_string(getpid()) + ".tarsil";
  Transaction t(document, "Model");
  t.start();
  // Both views are saved with the walls, as they are what is opened and drawn below.
  DBViewPlan::create(document, "Plan", level, false);
  DBView3d::create(document, geo::Vec{1, 1, -1});
  constexpr int kWalls = 4000;
  for (int i = 0; i < kWalls; ++i)
    make<VWall>([&](VWall& w) {
      // All walls start in one point and spread like a fan, 0.001 radians from one to the next, so
      // that 4,000 ends meet there.
      w.axis = line(XYZ(), XYZ(10 * std::cos(i * 1e-3), 10 * std::sin(i * 1e-3), 0));
      w.typeId = type, w.levelId = level;
    });
  t.commit();
  DocumentFile::save(document, path);
  EXPECT_LT(std::filesystem::file_size(path), 1'000'000u);
  document.each<DBView>([&](const DBView& view) {
    // Opens the file anew for each view, so that loading counts as well. The view is looked up by
    // the id that it had before it was saved.
    const auto openAndDraw = [&] { draw(takePage(application.openDocument(path).at<DBView>(view.id())), 100); };
    EXPECT_EQ(apart(openAndDraw), "") << view.getName();
  });
  std::filesystem::remove(path);
}

// Six families of which each holds the one before ten times: a million pieces in a file of 20 kB. Instances of shared
// ones are elements of the building by themselves; they are called alike here, and so one holds itself.
TEST_F(GreedyModels, MayHoldFamiliesInFamilies) {
  constexpr int kDepth = 6, kEach = 10;
  // Both answer for a family that is there already: they set their last or last but one argument
  // and return true, so that loading goes on without a question.
  const auto replace = [](const Family&, bool, bool& overwrite) { return overwrite = true; };
  const auto keep = [](const Family&, bool, bool& fromProject, bool&) { return fromProject = true; };
  const geo::Vec a, b{1, 0, 0}, c{0, 1, 0};
  const std::vector triangle{geo::Curve::line(a, b), geo::Curve::line(b, c), geo::Curve::line(c, a)};
  // Three cases: families of their own that are all called alike, shared ones called alike, and
  // shared ones with a name each.
  for (const auto& [isShared, names] : {std::pair(false, "A"), {true, "A"}, {true, "ABCDEFG"}}) {
    FamilyDefinitionPtr inner;
    const auto place = [&, names = std::string(names)](ADocument& into, int depth, ElementId on) {
      // With "ABCDEFG" depth 1 loads "B", depth 6 "G", and the building at depth 7 begins again
      // with "A", which none had before. With "A" the remainder is always 0.
      const Family* family = loadFamily(into, inner, names.substr(std::size_t(depth) % names.size(), 1), replace, keep);
      // Nothing is placed when the family could not be loaded.
      for (int i = 0; family && i < kEach; ++i)
        FamilyInstance::create(into, {2.0 * i, 0, 0}, *into.users<&FamilySymbol::familyId>(family->id()).at(0), nullptr,
                               on, StructuralType::NonStructural);
    };
    const auto work = [&] {
      for (int depth = 0; depth <= kDepth; ++depth) {
        // Lives for one pass only. What the next pass needs of it is packed into inner.
        ADocument drawing(application);
        Transaction t(drawing, "Family");
        t.start();
        addFamilyContent(drawing, BuiltInCategory::OST_Furniture, Tarsil::DB::DisplayUnit::METRIC);
        drawing.edit(*getOwnerFamily(drawing))->isShared = isShared;
        ElementId ground;
        drawing.each<Level>([&](const Level& e) { ground = e.id(); });
        // Only the first pass has no inner family; it draws the triangle that all others repeat.
        if (inner) place(drawing, depth, ground);
        else
          drawing.add<ExtrusionElem>()->draw(drawing.at<SketchPlane>(SketchPlane::create(drawing, geo::Frame())),
                                             triangle);
        if (t.commit() != TransactionStatus::Committed) break;  // too much, or without end: so it cannot be drawn
        // Packed after the commit, so that the image holds what was placed. When a commit fails,
        // inner stays the last family that succeeded, and that one goes into the building.
        inner = FamilyDefinitionPtr(new FamilyDefinition(FamilyDefinition::pack(DocumentFile::image(drawing))));
      }
      Transaction t(document, "Place");
      t.start();
      const ElementId space = DBView3d::create(document, geo::Vec{1, 1, -1});
      place(document, kDepth + 1, level);
      t.commit();
      // Looked up with find, because the view was made in the same transaction and is missing when
      // that was refused. Then there is nothing to draw.
      if (const auto* view = document.find<DBView>(space)) draw(takePage(*view), 100);
    };
    EXPECT_EQ(apart(work), "") << isShared << names;
  }
}
