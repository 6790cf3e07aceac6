#include "engine/views/takeScene.h"
#include <unistd.h>
#include <fstream>
#include <future>
#include <set>
#include "engine/categories/Category.h"
#include "engine/datums/Grid.h"
#include "engine/datums/RefPlane.h"
#include "engine/drawing/draw.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/materials/MaterialElem.h"
#include "engine/paper/paint.h"
#include "engine/parameters/parameters.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/extent.h"
#include "engine/solids/loft.h"
#include "engine/terrain/SiteSurface.h"
#include "engine/testing/testModel.h"
#include "engine/views/Page.h"
#include "engine/views/Sheet.h"
#include "engine/views/ShownShapes.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {
namespace {

using geo::Vec2;

// Wherever a building stands and however it is turned, all of this holds.
struct Views : Model, testing::WithParamInterface<int> {
  const DBViewPlan* view = nullptr;
  const bool isTurned = GetParam() == 2;  // its plans look along the axes of the project
  const geo::Trf placed = (GetParam() ? geo::Trf::move({700, -300, 0}) : geo::Trf()) *
                          geo::Trf::turn({}, {0, 0, 1}, isTurned ? 17 * geo::kPi / 180 : 0);
  CurvePtr line(const geo::Vec& from, const geo::Vec& to) const {
    return geo::Curve::line(placed.point(from), placed.point(to));
  }
  geo::BoundedSpace looksNorth(const geo::Vec& from, const geo::Vec& min, const geo::Vec& max) const {
    return {placed * geo::Trf{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, from}, min, max};
  }

  // Two walls that meet in a corner, both 0.75 wide, with a door in the first.
  void SetUp() override {
    Model::SetUp();
    Transaction t(document, "corner");
    t.start();
    addCategoryStyles(document);
    view = &at<DBViewPlan>(plan("Plan"));
    const ElementId family = make<Family>([](Family& f) { f.category = BuiltInCategory::OST_Doors; });
    const ElementId symbol = make<FamilySymbol>([&](FamilySymbol& s) { s.familyId = family; });
    const ElementId first = wall(20);
    document.edit(at<VWall>(first))->transform(placed);
    make<VWall>([&](VWall& w) {
      w.axis = line({20, 0, 0}, {20, 15, 0});
      w.typeId = type;
      w.levelId = level;
    });
    make<FamilyInstance>([&](FamilyInstance& d) {
      d.hostId = first;
      d.typeId = symbol;
      d.along = 8;
    });
    t.commit();
  }
  ElementId plan(const char* name) {
    return make<DBViewPlan>([&](DBViewPlan& v) {
      v.name = name;
      v.genLevelId = level;
      v.scale.ratio = 96;
    });
  }
  struct Sums {
    double filled = 0, contours = 0, thin = 0;  // area, and lengths of strong and thin lines
    int pieces = 0;                             // of strong lines
  };
  static Sums sumsOf(const Drawing& d) {
    Sums sums;
    for (const Drawing::Item& item : d.items)
      for (int i = item.first; i < item.last; ++i) {
        const auto path = d.path(i);
        if (item.kind == Drawing::Kind::Area)
          for (std::size_t k = 0; k < path.size(); ++k)
            sums.filled += cross(path[k], path[(k + 1) % path.size()]) / 2 * d.scale * d.scale;
        else {
          const bool strong = d.pens[std::size_t(item.look)].width > widthOfPen(4);
          sums.pieces += strong;
          for (std::size_t k = 1; k < path.size(); ++k)
            (strong ? sums.contours : sums.thin) += geo::length(path[k] - path[k - 1]) * d.scale;
        }
      }
    return sums;
  }
};

// Where few things stand, all are listed together: those of other storeys do not even bring their pens.
TEST_P(Views, TakeNothingOfOtherStoreys) {
  ElementId above;
  Transaction t(document, "storey");
  t.start();
  const ElementId storey = Level::create(document, 200);
  above = make<VWall>([&](VWall& w) {
    w.axis = line({0, 0, 200}, {20, 0, 200});
    w.typeId = type;
    w.levelId = storey;
  });
  t.commit();
  const Scene scene = takeScene(*view);
  EXPECT_FALSE(scene.bodies.empty());
  for (const Scene::Body& body : scene.bodies) EXPECT_FALSE(body.element == above);
}

// What is cut is filled at true scale; the corner is one contour; the door shows the symbol of its family, no panel.
TEST_P(Views, PlansFillWhatTheyCutAndShowSymbols) {
  Transaction t(document, "coarse");
  t.start();
  document.edit(*view)->detailLevel = DetailLevels::Coarse;
  t.commit();
  const Sums sums = sumsOf(draw(takeScene(*view)));
  EXPECT_NEAR(sums.filled, (20 + 15 - 3) * 0.75, 1e-6);
  EXPECT_EQ(sums.pieces, 2);  // one at each side of the door
  const double around = 2 * (20 + 15 - 3) + 4 * 0.75;
  EXPECT_NEAR(sums.contours, around, 1e-6);
  // The leaf, open, and its way: a quarter of a circle.
  EXPECT_NEAR(sums.thin, 2 * (3 + 1.0 / 6) + 3 * geo::kPi / 2, 0.01);
}

// Who goes on drawing in a file finds each line of the walls once, though what lies below a cut has the same outline,
// and layers share one. None of them is missing.
TEST_P(Views, DrawTheLinesOfWallsOnce) {
  struct Line {
    Vec2 from, to;
  };
  Transaction layers(document, "layers");
  layers.start();
  const auto material = [&](std::uint32_t color) {
    return make<MaterialElem>([&](MaterialElem& m) { m.color = color; });
  };
  document.edit(at<WallType>(type))->layers = {{0.5, material(0xFF)}, {0.25, material(0xFF00)}};
  layers.commit();
  for (const double turn : {0.0, 0.3}) {
    Transaction t(document, "turned");
    t.start();
    ElementTransformUtils::rotateElements(document, document.elements().idsOf(classOf<VWall>()),
                                          geo::Curve::unboundLine({}, {0, 0, 1}), turn);
    t.commit();
    const Drawing d = draw(takeScene(*view));
    std::vector<Line> lines;
    double all = 0, twice = 0;
    for (const Drawing::Item& item : d.items)
      for (int i = item.first; item.kind == Drawing::Kind::Lines && i < item.last; ++i)
        for (std::size_t k = 1; k < d.path(i).size(); ++k)
          if (d.pens[std::size_t(item.look)].category == ElementId(BuiltInCategory::OST_Walls))
            lines.push_back({d.path(i)[k - 1] * d.scale, d.path(i)[k] * d.scale});
    for (std::size_t i = 0; i < lines.size(); ++i) {
      const Vec2 way = lines[i].to - lines[i].from;
      const double l = geo::length(way);
      all += l;
      for (std::size_t k = 0; k < i; ++k) {
        const Vec2 a = lines[k].from - lines[i].from, b = lines[k].to - lines[i].from;
        if (std::abs(cross(way, a)) > 1e-3 * l || std::abs(cross(way, b)) > 1e-3 * l) continue;
        const auto [low, high] = std::minmax({dot(a, way) / l, dot(b, way) / l});
        twice += std::max(0.0, std::min(high, l) - std::max(low, 0.0));
      }
    }
    EXPECT_LT(twice, 1e-3) << turn;
    EXPECT_GT(all, 2 * (20 + 15 - 3) + 4 * 0.75 + 20 + 15 - 4) << "around both sides of the door, and between layers";
  }
}

// The way of a door shows in the plan of its storey, not in those above, nor on the ceiling.
TEST_P(Views, SymbolsStayInTheirStorey) {
  Transaction t(document, "storeys");
  t.start();
  const ElementId above = make<Level>([](Level& l) { l.elevation = 10; });
  const auto& upper = at<DBView>(make<DBViewPlan>([&](DBViewPlan& v) { v.genLevelId = above; }));
  const auto& ceiling = at<DBView>(DBViewPlan::create(document, "Ceiling", level, true));
  t.commit();
  const auto showsDoor = [](const DBView& v) {
    const Drawing drawing = draw(takeScene(v));
    return std::any_of(drawing.pens.begin(), drawing.pens.end(), [](const Pen& pen) {
      return pen.category == ElementId(BuiltInCategory::OST_DoorsOpeningProjection);
    });
  };
  EXPECT_TRUE(showsDoor(*view));
  EXPECT_FALSE(showsDoor(upper));
  EXPECT_FALSE(showsDoor(ceiling));
}

// Half a storey up, a plan cuts the wall above the door: so neither shows. The gate of a low wall is seen from above.
TEST_P(Views, DoorsUnderTheirWallsHaveNoSymbols) {
  Transaction t(document, "split levels");
  t.start();
  const auto& half = at<DBView>(
      make<DBViewPlan>([&](DBViewPlan& v) { v.genLevelId = make<Level>([](Level& l) { l.elevation = 4; }); }));
  t.commit();
  const auto showsDoor = [&] {
    return std::ranges::any_of(draw(takeScene(half)).pens, [](const Pen& pen) {
      return pen.category == ElementId(BuiltInCategory::OST_DoorsOpeningProjection);
    });
  };
  const auto build = [&](double height) {
    t.start();
    for (const ElementId id : document.elements().idsOf(classOf<VWall>()))
      document.edit(at<VWall>(id))->height = height;
    t.commit();
  };
  for (const double height : {10.0, 7.5}) {  // cut by the plan, and below it
    build(height);
    EXPECT_FALSE(showsDoor()) << height;
  }
  const auto* door = cast<FamilyInstance>(document.elements().first(classOf<FamilyInstance>()));
  build(door->getExtent().max.z);
  EXPECT_TRUE(showsDoor());
}

// Who looks up at a storey sees its floor, and none of its doors.
TEST_P(Views, DoorsAboveWhoLooksUpHaveNoSymbols) {
  const auto showsDoor = [&](double cut) {
    Transaction t(document, "look up");
    t.start();
    const geo::Trf up{{1, 0, 0}, {0, -1, 0}, {0, 0, -1}, {0, 0, cut}};
    const ElementId section = DBViewSection::create(document, {placed * up, {-50, -50, -20}, {50, 50, 0}});
    t.commit();
    return std::ranges::any_of(draw(takeScene(at<DBView>(section))).pens, [](const Pen& pen) {
      return pen.category == ElementId(BuiltInCategory::OST_DoorsOpeningProjection);
    });
  };
  EXPECT_TRUE(showsDoor(4)) << "it is cut";
  EXPECT_FALSE(showsDoor(-3));
}

// However large its scale: the margin around a plan is the same on paper.
TEST_P(Views, HaveRoomForTheWaysOfDoorsThatOpenOut) {
  for (const bool flipped : {false, true}) {
    Transaction t(document, "larger");
    t.start();
    document.edit(*view)->scale.ratio = 10;
    const auto* door = cast<FamilyInstance>(document.elements().first(classOf<FamilyInstance>()));
    document.edit(*door)->flippedY = flipped;
    t.commit();
    const Drawing paper = draw(takeScene(*view));
    for (const Vec2 p : paper.points)
      ASSERT_TRUE(p.u > 0 && p.v > 0 && p.u < paper.width && p.v < paper.height) << p.u << ", " << p.v;
  }
}

// A plan shows the eaves that hang below its level; one of the site looks as far down as it is told.
TEST_P(Views, PlansLookBelowTheirLevel) {
  Transaction t(document, "roof");
  t.start();
  const auto& upper = at<DBViewPlan>(
      make<DBViewPlan>([&](DBViewPlan& v) { v.genLevelId = make<Level>([](Level& l) { l.elevation = 40; }); }));
  t.commit();
  EXPECT_EQ(sumsOf(draw(takeScene(upper))).thin, 0);
  t.start();
  document.edit(at<Level>(upper.genLevelId))->elevation = 20;
  t.commit();
  EXPECT_EQ(sumsOf(draw(takeScene(upper))).thin, 0) << "they end where its floor does";
  t.start();
  EXPECT_EQ(setParameterValue(upper, BuiltInParameter::VIEW_DEPTH, 20.0), Err::None);
  EXPECT_THROW(setParameterValue(upper, BuiltInParameter::VIEW_DEPTH, -1.0), ArgumentException);
  t.commit();
  EXPECT_GT(sumsOf(draw(takeScene(upper))).thin, 2 * 35) << "the walls";
}

// A crop region ends what is filled, and makes no contour of its own.
TEST_P(Views, EndAtTheirCropRegion) {
  if (isTurned) return;  // the region is not
  Transaction t(document, "crop");
  t.start();
  document.edit(*view)->crop = {true, true, true, geo::toXYZ(placed.point({1, -5, 0})),
                                geo::toXYZ(placed.point({5, 5, 0}))};
  t.commit();
  const Sums sums = sumsOf(draw(takeScene(*view)));
  EXPECT_NEAR(sums.filled, 4 * 0.75, 1e-6);
  EXPECT_NEAR(sums.contours, 2 * 4, 1e-6);

  const double frame = 2 * (4 + 10);  // that shows only when it shall
  t.start();
  document.edit(*view)->crop.visible = false;
  t.commit();
  EXPECT_NEAR(sums.thin - sumsOf(draw(takeScene(*view))).thin, frame, 1e-6);
}

// The view's own settings for an element come before those of its category, in this view alone.
TEST_P(Views, ElementsMayLookOtherwiseInOneView) {
  const auto colors = [&](const DBView& v) {
    std::set<std::uint32_t> all;
    for (const Pen& pen : draw(takeScene(v)).pens) all.insert(pen.color);
    return all;
  };
  Transaction t(document, "red");
  t.start();
  const DBView& other = at<DBView>(plan("Other"));
  const ElementId first = document.only<VWall>()->id();
  document.edit(*view)->elementOverrides[first].cutLineColor = 0x0000FF;
  t.commit();
  EXPECT_EQ(colors(*view), (std::set<std::uint32_t>{0, 0x0000FF}));
  EXPECT_EQ(colors(other), std::set<std::uint32_t>{0});
}

// In a plan of what is to be built, old walls are grey, and those that go are broken lines.
TEST_P(Views, TellWhatIsOldAndWhatGoes) {
  Transaction t(document, "phases");
  t.start();
  const ElementId old = AllProjectPhases::add(document, "Existing"), now = AllProjectPhases::add(document, "New");
  const std::vector<ElementId> walls = document.elements().idsOf(classOf<VWall>());
  document.edit(at<VWall>(walls[0]))->phaseCreated = old;
  document.edit(at<VWall>(walls[1]))->phaseCreated = now;
  const auto cut = [&](auto isSo) {
    const Drawing drawing = draw(takeScene(*view));
    return std::any_of(drawing.pens.begin(), drawing.pens.end(),
                       [&](const Pen& pen) { return pen.width > widthOfPen(4) && isSo(pen); });
  };
  const auto isGrey = [](const Pen& pen) { return pen.color == 0x808080; };
  const auto isBroken = [](const Pen& pen) { return !pen.dashes.empty(); };
  EXPECT_TRUE(cut(isGrey) && cut([&](const Pen& pen) { return !isGrey(pen); }));
  EXPECT_FALSE(cut(isBroken));
  document.edit(at<VWall>(walls[0]))->phaseDemolished = now;
  EXPECT_TRUE(cut(isBroken) && !cut(isGrey));
  t.commit();
}

// The ground shows in space and from above, there with lines of equal height; a section fills the earth below it.
TEST_P(Views, TheGroundIsDrawn) {
  Transaction t(document, "site");
  t.start();
  document.remove(document.elements().idsOf(classOf<VWall>()));
  std::vector<geo::Vec> points;
  for (int i = 0; i <= 20; ++i)
    for (int j = 0; j <= 20; ++j)
      points.push_back(placed.point({i * 2.0 - 20, j * 2.0 - 20, -4.5 + i * 0.2}));  // a slope of 4 feet
  SiteSurface::create(document, points);
  const auto& section = at<DBView>(DBViewSection::create(document, looksNorth({}, {-50, -50, -50}, {50, 50, 0})));
  document.edit(section)->hiddenIds.insert(level);
  const auto& space = at<DBView3d>(DBView3d::create(document, {0, 0, -1}));
  t.commit();
  const Sums cut = sumsOf(draw(takeScene(section)));
  EXPECT_NEAR(cut.filled, 40 * (10 + 2), 0.01);
  t.start();
  make<VWall>([&](VWall& w) {  // this one stands in it, and ends just behind a line of points
    w.axis = line({-10, -3, 0}, {-10, 6.001, 0});
    w.typeId = type;
    w.levelId = level;
    w.baseOffset = -10;
  });
  t.commit();
  double meeting = 0;
  for (const Scene::Wire& w : takeScene(space).wires) {
    const double from = placed.inverse()->point(w.curve.from()).x, to = placed.inverse()->point(w.curve.to()).x;
    if (from < -9 && from > -11 && to > -11) meeting += w.curve.length();
  }
  EXPECT_NEAR(meeting, 2 * 9 + 2 * 0.75, 0.1);
  document.undo();
  const Scene above = takeScene(space);
  EXPECT_GE(above.bodies.size(), 1U);
  const Sums seen = sumsOf(draw(above));
  EXPECT_NEAR(seen.thin, 4 * 40 + 4 * 40, 0.1);
}

// Numbers of views on a sheet are used again, and the sheet shows each view where it stands, at its scale.
TEST_P(Views, StandOnSheetsWithTheLowestFreeNumber) {
  Transaction t(document, "sheet");
  t.start();
  const auto& sheet = at<DBViewDrafting>(DBViewDrafting::create(document, nullptr));
  const ElementId second = plan("Second"), third = plan("Third");
  const auto numberOf = [&](ElementId viewport) { return at<Viewport>(viewport).detailNumber; };
  EXPECT_EQ(numberOf(sheet.addView(*view, {0.4, 0.3})), "1");
  EXPECT_EQ(numberOf(sheet.addView(at<DBView>(second), {1.1, 0.3})), "2");
  document.remove({view->id()});
  EXPECT_EQ(numberOf(sheet.addView(at<DBView>(third), {0.4, 0.7})), "1");
  t.commit();
  const Drawing paper = draw(takePage(sheet));
  double left = 1e9, right = 0;  // of the walls, of which 20.375 and the half of 0.75 lie along the first
  for (const Drawing::Item& item : paper.items)
    for (int i = item.first; i < item.last; ++i)
      for (const Vec2 p : paper.path(i))
        if (item.kind == Drawing::Kind::Lines && paper.pens[std::size_t(item.look)].width > widthOfPen(4))
          left = std::min(left, p.u), right = std::max(right, p.u);
  if (!isTurned) { EXPECT_NEAR(right - left, 0.7 + 20.375 / 96, 1e-9); }
  EXPECT_TRUE(sheet.isUniqueSheetNumber("A101"));  // it is its own
  EXPECT_EQ(at<DBViewDrafting>(sheet.id()).number, "A101");
}

// The building stands far from the origin of the project, to which plans are drawn.
TEST_P(Views, KeepTheirMiddleAtAnotherScale) {
  Transaction t(document, "scale");
  t.start();
  for (const ElementId id : document.elements().idsOf(classOf<VWall>()))
    document.edit(at<VWall>(id))->transform(geo::Trf::move({700, -300, 0}));
  const auto& sheet = at<DBViewDrafting>(DBViewDrafting::create(document, nullptr));
  const auto& port = at<Viewport>(sheet.addView(*view, {0.4, 0.3}));
  const auto middle = [&] {
    const geo::Outline outline = *view->getDraftOutline();
    const geo::Vec at = (outline.min + outline.max) / 2;
    return Vec2{at.x + port.offset.get_X(), at.y + port.offset.get_Y()};
  };
  EXPECT_EQ(setParameterValue(*view, BuiltInParameter::VIEW_SCALE, 48), Err::None);
  EXPECT_LT(geo::length(middle() - Vec2{0.4, 0.3}), 1e-9);
  const XYZ before = port.offset;
  EXPECT_NE(setParameterValue(*view, BuiltInParameter::VIEW_SCALE, 0), Err::None);
  EXPECT_EQ(port.offset.get_X(), before.get_X());
  const auto other = document.edit(at<DBView>(plan("Other")));
  other->scale.ratio = 200;
  const Page printed = takePage(sheet, &*other);  // with its settings
  document.edit(*view)->applyViewTemplate(*other);
  EXPECT_LT(geo::length(middle() - Vec2{0.4, 0.3}), 1e-9);
  EXPECT_LT(geo::length(printed.views.at(0).at - takePage(sheet, nullptr).views.at(0).at), 1e-9);
  t.commit();
}

// A plan shows where sections cut, and on which sheet they stand; a section does not show itself.
// The head of a grid stands above what is built, also where that is higher than all levels. A reference plane shows
// where a view looks along it.
TEST_P(Views, DatumsShowInSectionsAndPlans) {
  EXPECT_TRUE(takeScene(*view).notes.texts.empty());  // from now on it is known who writes there
  Transaction t(document, "datums");
  t.start();
  const auto high = document.edit(at<VWall>(wall(20, 5)));
  high->height = 40;
  high->transform(placed);
  Grid::create(document, *line({6, -5, 0}, {6, 25, 0}));
  const auto plane = document.edit(at<RefPlane>(RefPlane::create(document, geo::toXYZ(placed.point({9, 0, 0})),
                                                                 geo::toXYZ(placed.point({9, 12, 0})), {0, 0, 1})));
  plane->name = "Middle";
  const auto& section = at<DBView>(DBViewSection::create(document, looksNorth({}, {-10, -5, -50}, {40, 60, 0})));
  t.commit();
  const auto find = [](const Drawing& d, const std::string& text) {
    const auto found = std::ranges::find(d.texts, text, &Text::text);
    return found == d.texts.end() ? Vec2{} : found->at;
  };
  const Drawing upright = draw(takeScene(section)), flat = draw(takeScene(*view));
  const Look look = section.getLook();
  EXPECT_GT(find(upright, "1").v, look.onPaper(Vec2{6, 40}).v);
  EXPECT_NEAR(find(upright, "1").u, look.onPaper(Vec2{6, 40}).u, 1e-9);
  EXPECT_NEAR(find(upright, "Middle").u, look.onPaper(Vec2{9, 0}).u, 2 * kMillimetre);
  const Vec2 end = view->getLook().onPaper(view->getLook().see(placed.point({9, 0, 0})));
  if (!isTurned) { EXPECT_NEAR(find(flat, "Middle").u, end.u, 2 * kMillimetre); }
}

TEST_P(Views, SectionsAreMarkedInOtherViews) {
  Transaction t(document, "section");
  t.start();
  const auto across = [&](double height) {  // where its box ends, 16 before the first wall, as an elevation
    return DBViewSection::create(document, looksNorth({0, 6, height}, {-2, -2, -20}, {22, 12, 22}));
  };
  const ElementId section = across(0);
  across(50);  // high above the plan
  const auto& sheet = at<DBViewDrafting>(DBViewDrafting::create(document, nullptr));
  sheet.addView(at<DBView>(section), {0.5, 0.5});
  t.commit();
  const Look look = view->getLook(*view);
  const Vec2 cut = look.onPaper(look.see(placed.point({0, -16, 0})));
  const geo::Vec east = placed.vector({1, 0, 0});
  std::multiset<std::string> texts;
  for (const Text& text : draw(takeScene(*view)).texts) {
    texts.insert(text.text);
    EXPECT_NEAR(cross(Vec2{east.x, east.y}, text.at - cut), 0, 0.02);
  }
  EXPECT_EQ(texts, (std::multiset<std::string>{"1", "1", "A101", "A101"}));
  for (const Text& text : draw(takeScene(at<DBView>(section))).texts) EXPECT_NE(text.text, "A101");
}

// One scene may be drawn by several threads, and gives the same bytes each time.
TEST_P(Views, TheSameModelGivesTheSameFile) {
  const Scene scene = takeScene(*view);
  std::vector<std::future<Drawing>> drawings;
  for (int i = 0; i < 4; ++i) drawings.push_back(std::async(std::launch::async, [&] { return draw(scene); }));
  std::string first;
  for (auto& drawing : drawings) {
    const Drawing d = drawing.get();
    const std::string path = testing::TempDir() + "plan" + std::to_string(getpid()) + ".pdf";
    writePdf(path, {&d, 1});
    std::ifstream file(path, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    if (first.empty()) first = bytes;
    EXPECT_TRUE(!bytes.empty() && bytes == first);
  }
}

INSTANTIATE_TEST_SUITE_P(Anywhere, Views, testing::Values(0, 1, 2));

// The floor of a mass has no thickness, and so no inside.
TEST(SectionBoxes, CutWhatHasNoVolume) {
  const geo::Vec corners[]{{0, 0, 5}, {20, 0, 5}, {20, 10, 5}, {0, 10, 5}};
  const geo::Section outline{geo::CurveLoop::polygon(corners)};
  const geo::SolidPtr floor = geo::loft({&outline, 1}), left = cutToBox(floor, {{}, {5, -5, 0}, {15, 6, 9}});
  ASSERT_TRUE(left);
  geo::Extent around;
  around.add(*left);
  EXPECT_LT(geo::distance(around.min, {5, 0, 5}) + geo::distance(around.max, {15, 6, 5}), 1e-9);
  EXPECT_FALSE(cutToBox(floor, {{}, {5, -5, 6}, {15, 6, 9}}));
}

}  // namespace
}  // namespace Vantrel::Engine
