// A house that goes elsewhere takes its drawings along: its sections and views in space show what they showed before.
#include <functional>
#include <set>
#include "engine/fonts/Font.h"
#include "engine/paper/paint.h"
#include "engine/texts/TextElement.h"
#include "engine/views/Page.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/leaders/Leader.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using eng::geo::Vec2;

namespace {

// What a view shows. The marks of levels stand to the right also in a mirror, and hatches do not turn round.
struct PictureOfView {
  static constexpr double kDots = 60;  // in an inch
  eng::Drawing paper;
  eng::geo::Image lines;

  bool turnsRound(const eng::Drawing::Item& item) const {
    const auto look = std::size_t(item.look);
    const bool isArea = item.kind == eng::Drawing::Kind::Area, isLine = item.kind == eng::Drawing::Kind::Lines;
    // The look is an index into fills for an area and into pens for lines, so the kind must be
    // known first. Other kinds get an empty id and count as turning round.
    const ElementId category = isArea ? paper.fills[look].category : isLine ? paper.pens[look].category : ElementId();
    return !(category == BuiltInCategory::OST_Levels) && !(isArea && paper.fills[look].hatch);
  }
  explicit PictureOfView(const Ref<View>& view)
      : paper(draw(eng::takePage(static_cast<const eng::DBView&>(view->native())), 0)) {
    eng::Drawing wordless = paper;
    // Letters do not turn round in a mirror, so a comparison by dots would fail on them; texts()
    // compares them by place instead. The copy loses its items, but paper keeps them.
    std::erase_if(wordless.items, [&](const auto& i) { return i.kind == eng::Drawing::Kind::Text || !turnsRound(i); });
    lines = eng::paint(wordless, kDots);
  }
  bool isDark(int x, int y, std::uint32_t lightest) const {  // of 765
    if (x < 0 || y < 0 || x >= lines.width || y >= lines.height) return false;
    // Adds up three channels of 0 to 255, so white is 765 and black 0: a grey of 128 gives 384 and
    // is dark for a limit of 600.
    const std::uint32_t c = lines.pixels[std::size_t(y * lines.width + x)];
    return (c & 255) + (c >> 8 & 255) + (c >> 16 & 255) < lightest;
  }
  // Dots that have none beside them there.
  int missingIn(const PictureOfView& other, bool mirrored) const {
    int count = 0;
    for (int y = 0; y < lines.height; ++y)
      for (int x = 0; x < lines.width; ++x) {
        // Paper is measured in feet, hence 12 times kDots to the foot. In a mirror, column x is
        // sought from the other end: on a sheet of 0.5 feet, 360 dots wide, column 0 goes to 359.
        const int there = mirrored ? int(std::lround(other.paper.width * 12 * kDots)) - 1 - x : x;
        bool found = !isDark(x, y, 600);
        // Goes over the nine dots around the place: i = 0 is the one at (-1, -1), 4 the dot
        // itself, 8 the one at (1, 1). The limit of 720 is laxer than the 600 above, so a line
        // that falls between two dots there and pales still counts.
        for (int i = 0; i < 9 && !found; ++i) found = other.isDark(there + i % 3 - 1, y + i / 3 - 1, 720);
        count += !found;
      }
    return count;
  }
  // Each with its middle on paper and its size, as it reads.
  std::multiset<std::string> texts(bool mirrored = false) const {
    std::multiset<std::string> all;
    for (const eng::Text& t : paper.texts) {
      if (t.category == BuiltInCategory::OST_Levels) continue;
      const double wide = eng::Font::find(t.font, t.isBold).widthOf(t.text) * t.height * t.stretch;
      // Words keep their reading direction in a mirror while their anchor may change ends, so the
      // middle is compared. Align 0 puts it half the width after t.at, align 1 half before, and
      // 0.5 at t.at.
      Vec2 middle = t.at + Vec2{std::cos(t.angle), std::sin(t.angle)} * ((0.5 - t.align) * wide);
      if (mirrored) middle.u = paper.width - middle.u;
      if (t.angle > 1) middle.u = 0;  // to the left of its line, also in a mirror
      std::ostringstream line;
      // Rounded, so that small errors of calculation do not make two equal texts differ: a middle
      // at 0.5 feet reads as 500.
      line << t.text << " at " << std::lround(middle.u * 1000) << ", " << std::lround(middle.v * 1000) << " high "
           << std::lround(t.height * 1e5) << " turned " << std::lround(t.angle * 100);
      all.insert(line.str());
    }
    return all;
  }
  void expectIn(const PictureOfView& other, bool mirrored = false) const {
    EXPECT_EQ(texts(), other.texts(mirrored));
    // Each direction finds just the dots that the other picture lacks, so both are added; up to
    // eight stray dots in the sum are let pass.
    EXPECT_LE(missingIn(other, mirrored) + other.missingIn(*this, mirrored), 8) << "dots of lines";
  }
};

// Gives a test its house and views: the constructor builds them in one change and draws the notes
// in a second. The lists house and notes keep the order of creation, and code below picks from
// them by index: house[0] to house[3] are the walls, notes[0] is the text "Plaster" in section.
struct MovedDrawings : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  static constexpr double kFoot = 24, kEast = 500;  // its storey lies there
  Ref<ViewSection> section, front;
  Ref<View3D> space;
  std::vector<ElementId> house, notes;
  Ref<Level> storey, eaves;
  Ref<FamilyInstance> back;

  static XYZ at(double x, double y, double z = 0) { return {kEast + x, y, kFoot + z}; }
  Ref<ViewSection> look(double y) {  // north
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // The box's axes are right, up and towards the viewer, so Z points south for a look to the
    // north. With Max z = 0 and Min z = -30 the view takes in 30 feet north of y, and x from -4 to
    // 24 of the house's own measure.
    upright->set_BasisX({1, 0, 0});
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({0, -1, 0});
    upright->set_Origin(at(10, y));
    box->set_Transform(upright);
    box->set_Min({-14, -4, -30});
    box->set_Max({14, 14, 0});
    const auto made = create->NewViewSection(box);
    made->set_Scale(48);
    return made;
  }
  void own(const Ref<Element>& e) { house.push_back(e->get_Id()); }
  void note(const Ref<Element>& e) { notes.push_back(e->get_Id()); }

  void build() {
    storey = create->NewLevel(kFoot), eaves = create->NewLevel(kFoot + 9);
    const XYZ corners[]{at(0, 0), at(20, 0), at(20, 12), at(0, 12)};
    std::vector<Ref<Wall>> walls;
    // The last corner joins the first, so wall 0 is the south one, 1 east, 2 north and 3 west.
    for (int i = 0; i < 4; ++i) {
      walls.push_back(
          create->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), wallType, storey, 9, 0, false, false));
      own(walls.back());
    }
    const auto door = [&](const Ref<Wall>& in, const XYZ& where) {
      own(create->NewFamilyInstance(where, doorType, in, storey, Structure::StructuralType::NonStructural));
      return as<FamilyInstance>(document->get_Element(house.back()));
    };
    back = door(walls[2], at(5, 12));
    door(walls[0], at(15, 0));
    section = look(6), front = look(-6);
    space = create->NewView3D({1, 1, -1});
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    upright->set_Origin(at(0, 0));
    box->set_Transform(upright);
    // Cuts off the house at x = 12 of 20 and at a height of 6 of 9, so that the picture would
    // change if the box did not go along.
    box->set_Min({-2, -2, -2});
    box->set_Max({12, 14, 6});
    space->set_SectionBox(box);
  }
  void annotate(const Ref<ViewSection>& in, double y) {
    const XYZ right(1, 0, 0), up(0, 0, 1);
    const auto text = create->NewTextNote(in, at(12, y, 6), right, up, 0, TextAlignFlags::TEF_ALIGN_LEFT, "Plaster");
    text->AddLeader(TextNoteLeaderTypes::TNLT_STRAIGHT_L)->set_End(at(9, y, 3));
    note(text);
    const auto posts = New<ReferenceArray>();
    for (const double x : {1.0, 8.0}) {
      const auto post = create->NewDetailCurve(in, Line::get_Bound(at(x, y, 10), at(x, y, 12)));
      posts->Append(New<Reference>(post));
      note(post);
    }
    note(create->NewDimension(in, Line::get_Bound(at(1, y, 11), at(8, y, 11)), posts));
    note(create->NewDetailCurve(in, Line::get_Bound(at(1, y, 12), at(8, y, 13))));
    Ref<FamilySymbol> breakLine;
    EXPECT_TRUE(document->LoadFamilySymbol("Break line", "Break line", breakLine));
    note(create->NewFamilyInstance(at(15, y, 8), breakLine, in));
    const std::string flag = testing::TempDir() + "flag" + std::to_string(getpid()) + ".dxf";
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // before Import() reads it.
    std::ofstream(flag)
        << "0\nSECTION\n2\nENTITIES\n0\nLINE\n8\n0\n10\n0\n20\n0\n11\n2\n21\n1\n0\nLINE\n8\n0\n10\n0\n20\n0\n11\n0\n21"
           "\n2\n0\nTEXT\n8\n0\n10\n0\n20\n2\n40\n0.5\n1\nFlag\n0\nENDSEC\n0\nEOF\n";
    const auto options = New<DWGImportOptions>();
    options->set_ThisViewOnly(true);
    options->set_OrientToView(true);
    options->set_Unit(ImportUnit::Foot);
    options->SetRefPoint({-8, 7, 0});
    ElementId import;
    EXPECT_TRUE(document->Import(flag, options, in, import));
    notes.push_back(import);
    std::filesystem::remove(flag);
    const auto levels = New<ReferenceArray>();
    levels->Append(New<Reference>(storey));
    levels->Append(New<Reference>(eaves));
    note(create->NewDimension(in, Line::get_Bound(at(-2, y), at(-2, y, 9)), levels));
    note(create->NewSpotElevation(in, New<Reference>(eaves), at(13, y, 9), at(14, y, 10), at(16, y, 10), at(13, y, 9),
                                  true));
    note(create->NewTag(in, back, true, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, at(5, y, 8)));
    const auto ends = New<ReferenceArray>();  // walls
    for (const std::size_t i : {1u, 3u}) ends->Append(New<Reference>(document->get_Element(house[i])));
    note(create->NewDimension(in, Line::get_Bound(at(0, y, -2), at(20, y, -2)), ends));
    // The section cuts the east wall near x = 20, so its material can be tagged there; front
    // stands outside the house and cuts no wall.
    if (in == section)
      note(create->NewTag(in, document->get_Element(house[1]), true, TagMode::TM_ADDBY_MATERIAL,
                          TagOrientation::Horizontal, at(19.6, y, 4)));
    const std::string stamp = testing::TempDir() + "stamp" + std::to_string(getpid()) + ".png";
    eng::Drawing half;
    half.width = half.height = 0.1;
    const eng::geo::Region corner{{{{0, 0}}, {{0.1, 0}}, {{0, 0.1}}}, {}};
    half.area({.color = 0x0000FF}, {&corner, 1});
    eng::writePng(stamp, half, 72);
    const auto picture = New<ImageImportOptions>();
    picture->set_RefPoint(at(-1, y, 11));
    Ref<Element> imported;
    EXPECT_TRUE(document->Import(stamp, picture, in, imported));
    note(imported);
    std::filesystem::remove(stamp);
    note(create->NewTextNote(in, at(12, y, 11), right, up, 0, TextAlignFlags::TEF_ALIGN_RIGHT, "Eaves"));
  }
  MovedDrawings() {
    changed([&] { build(); });
    changed([&] {
      annotate(section, 6);
      annotate(front, -6);
    });
  }
};

TEST_F(MovedDrawings, ShowWhatTheyShowedBeforeTheHouseWentElsewhere) {
  const Ref<View> views[]{section, front, space};
  const auto look = [&] { return std::vector<PictureOfView>(std::begin(views), std::end(views)); };
  const auto up = [](const XYZ& p) { return Line::get_Bound(p, p + XYZ(0, 0, 1)); };
  // The notes are not in it, so they have to follow their views by themselves; the last way adds
  // them, and then they must not move twice.
  std::vector<ElementId> all = house;
  for (const Ref<View>& view : views) all.push_back(view->get_Id());
  using Utils = ElementTransformUtils;
  struct Way {
    const char* name;
    bool mirrors;
    std::function<void()> go;
  };
  const Way ways[]{
      {"moved", false,
       [&] {
         Utils::MoveElements(document, all, {40, 30, 0});
       }},
      {"turned", false, [&] { Utils::RotateElements(document, all, up(at(3, 0)), 0.7); }},
      {"turned half", false, [&] { Utils::RotateElements(document, all, up(at(-3, 10)), eng::geo::kPi); }},
      {"mirrored", true,
       [&] { Utils::MirrorElements(document, all, New<Plane>(XYZ(1, 0.3, 0).Normalize(), at(-5, 0))); }},
      {"with their notes", false,
       [&] {
         std::vector<ElementId> more = all;
         more.insert(more.end(), notes.begin(), notes.end());
         Utils::MoveElements(document, more, {-40, 3, 0});
       }},
  };
  // Each way starts from where the last one left the house, so the pictures are compared with the
  // step before, not with the beginning.
  std::vector<PictureOfView> before = look();
  for (const Way& way : ways) {
    SCOPED_TRACE(way.name);
    changed(way.go);
    std::vector<PictureOfView> now = look();
    for (std::size_t i = 0; i < now.size(); ++i) now[i].expectIn(before[i], way.mirrors);
    before = std::move(now);
  }
}

// What is drawn in it lies where it did on paper. What speaks of the house goes on doing so.
TEST_F(MovedDrawings, CanBeReadWhenASectionAloneIsTurned) {
  const auto own = [&] {
    std::multiset<std::string> all = PictureOfView(section).texts();
    std::erase_if(all, [](const std::string& line) {  // its door, its walls and what these are made of
      return line[0] == '?' || line.starts_with("20'") || line.starts_with("Facing");
    });
    return all;
  };
  const std::multiset<std::string> before = own();
  // The six are Plaster, Flag, Eaves, the dimensions of the two posts and of the two levels, and
  // the spot elevation. The count keeps the test from passing with an empty list.
  EXPECT_EQ(before.size(), 6u);
  // The turns add up, as the section is not put back between them, yet each result is held against
  // the texts from before the first.
  for (const double angle : {0.63, eng::geo::kPi / 2, eng::geo::kPi, -0.2}) {
    SCOPED_TRACE(angle);
    const XYZ middle = section->get_Origin();
    changed([&] {
      ElementTransformUtils::RotateElement(document, section->get_Id(), Line::get_Bound(middle, middle + XYZ(0, 0, 1)),
                                           angle);
    });
    EXPECT_EQ(own(), before);
  }
}

// Or with a door that somebody has picked, too.
TEST_F(MovedDrawings, StayOverTheHouseWhenASectionAloneIsMoved) {
  const auto placeOf = [&](ElementId id) {
    // Reads the place in the model, not on paper, so it tells whether the text stayed over the
    // house. The id must be that of a text note, since the cast is not checked.
    return static_cast<const eng::TextNote&>(document->get_Element(id)->native()).coord;
  };
  const ElementId text = notes[0];
  const XYZ before = placeOf(text);
  changed([&] { ElementTransformUtils::MoveElement(document, section->get_Id(), {1, 2, 0}); });
  changed([&] { ElementTransformUtils::MoveElements(document, {section->get_Id(), back->get_Id()}, {1, 0, 0}); });
  EXPECT_TRUE(placeOf(text).IsAlmostEqualTo(before));
}

}  // namespace
