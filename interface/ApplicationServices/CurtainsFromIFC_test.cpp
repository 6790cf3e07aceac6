// Curtain walls, systems and glazed roofs go out as IFC files and come back as what they were.
#include <random>
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/curtains/GridInstance.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/curtains/WallPanel.h"
#include "engine/families/FamilyInstance.h"
#include "engine/roofs/Roof.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/Document.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/ifcRounds.h"
#include "interface/testing/retoldIfc.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
namespace eng = Vantrel::Engine;

// Each test builds glass in a new metric project and then compares it with what comes back from
// IFC, by expectSame or by an export of its own.
struct CurtainsFromIFC : TestModel {
  CurtainsFromIFC() {
    document = application->NewProjectDocument("metric/Default");
    // A level from the document before would end the search below at once and belong to the wrong
    // model. Cleared, it becomes the first level of the new project.
    level = nullptr;
    document->native().elements().each(eng::classOf<Level::Engine>(), [&](auto& e) {
      if (!level) level = wrap<Level>(&e);
    });
  }
  // Looks through all elements of the type without stopping, so the last one of that name wins.
  // The result is null if there is none.
  template<class Type> Ref<Type> named(const std::string& name) {
    Ref<Type> found;
    document->native().elements().each(eng::classOf<typename Type::Engine>(), [&](auto& e) {
      if (e.getName() == name) found = wrap<Type>(&e);
    });
    return found;
  }
  // Does the same as named but gives the engine's own element without a wrapper. Callers here
  // dereference the result, so the name has to exist in the project.
  template<class E> const E* nativeOf(const std::string& name) {
    const E* found = nullptr;
    document->native().elements().each(eng::classOf<E>(), [&](auto& e) {
      if (e.getName() == name) found = static_cast<const E*>(&e);
    });
    return found;
  }
  // Each wall is made in a change of its own, so its grid can be used as soon as front returns.
  Ref<Wall> front(const char* type, const Ref<Curve>& along) {
    return changed(
        [&] { return document->get_Create()->NewWall(along, named<WallType>(type), level, 10, 0, false, false); });
  }
  Ref<Wall> front(const char* type, const XYZ& from, const XYZ& to) { return front(type, Line::get_Bound(from, to)); }
  // Each difference becomes a failure of its own, so one run shows them all.
  void expectSame() {
    for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
  }
};

// A line with a gap, one beside a panel that is gone, a bar that stops, and two walls that share no corner.
TEST_F(CurtainsFromIFC, AsHandsHaveChangedThem) {
  const auto wall = front("Shop front", {0, 0, 0}, {22, 0, 0});
  front("Shop front", {22, 0, 0}, {22, 14, 0});
  const auto grid = wall->get_CurtainGrid();
  changed([&] {
    // The two walls meet at (22, 0), and this keeps the first one from joining the other there.
    document->native().edit(static_cast<const eng::VWall&>(wall->native()))->unjoined = 2;
    // With false the grid line is vertical, here at x = 3. Taking away its first segment leaves
    // the gap.
    const auto line = grid->AddGridLine(false, {3, 0, 2}, false);
    line->RemoveSegment(line->get_AllSegmentCurves()->get_Item(0));
  });
  // The driver is asked after the first change, so its panels and bars already follow the new
  // line.
  const eng::CGDriver& own = eng::CGDriver::get(wall->native(), 0);
  changed([&] {
    document->native().remove({own.getPanels().back()->id()});
    // Bars on the border are passed over, and so are those with isU. The return ends the function
    // after the first match, so just one bar is changed and the loop does not go on over a list
    // that the edit may have touched.
    for (const eng::Mullion* bar : own.getMullions())
      if (bar->edge.border == eng::Edge::Inner && !bar->edge.isU) return document->native().edit(*bar)->join(false);
  });
  expectSame();
}

// Panels stand on chords. Of the second wall no two are equal, one is narrow, and one covers a third of the arc.
TEST_F(CurtainsFromIFC, OnArcs) {
  // Takes the two ends first and then a point between them that the arc passes through.
  const auto arc = [&](const XYZ& from, const XYZ& to, const XYZ& on) {
    return application->get_Create()->NewArc(from, to, on);
  };
  // The chord is 30 long and the arc rises 9 above it, which gives a radius of (15 * 15 + 9 * 9) /
  // (2 * 9) = 17.
  front("Shop front", arc({0, 0, 0}, {30, 0, 0}, {15, 9, 0}));
  const auto grid = front("Curtain wall", arc({500, 0, 0}, {512, 12, 0}, {503, 9, 0}))->get_CurtainGrid();
  changed([&] {
    // Each u is a share of a quarter turn around (512, 0), so the points lie at 9, 9.45, 22.5, 36
    // and 54 degrees. The first two are less than half a degree apart, which gives the narrow
    // panel, and nothing follows 0.6, which leaves the wide one.
    for (const double u : {0.1, 0.105, 0.25, 0.4, 0.6}) {
      const double angle = u * eng::geo::kPi / 2;
      grid->AddGridLine(false, {512 - 12 * std::cos(angle), 12 * std::sin(angle), 4}, false);
    }
    // With true the line is horizontal, at a height of 4, and crosses all the others.
    grid->AddGridLine(true, {503.5, 8.5, 4}, false);
  });
  expectSame();
  // A second export looks at the axes alone: panels are flat, so a wall could come back as a row
  // of straight pieces.
  const std::string folder = testing::TempDir();
  ASSERT_TRUE(document->Export(folder, "arcs", Ref<IFCExportOptions>()));
  int count = 0;
  application->OpenIFCDocument(folder + "arcs.ifc")->native().elements().each(eng::classOf<eng::VWall>(), [&](auto& e) {
    ++count;
    EXPECT_EQ(static_cast<const eng::VWall&>(e).axis->kind(), eng::geo::Curve::Kind::arc);
  });
  // Without the count, a file that gave no walls at all would pass, as the check in the loop would
  // never run.
  EXPECT_EQ(count, 2);
}

TEST_F(CurtainsFromIFC, SystemsLieOnTheirFacesAndGlassIsARoof) {
  // Makes an ordinary wall along the line and lays a curtain system of the given type on its
  // largest face.
  const auto cover = [&](const Ref<Curve>& line, const std::string& type) {
    const auto wall = changed([&] { return document->get_Create()->NewWall(line, level, false); });
    const eng::geo::RepPtr rep = call([&] { return wall->native().getGeometry(); });
    const auto& solid = std::get<eng::geo::SolidPtr>(rep->nodes.at(0).shape);
    // The largest face is one of the two long sides. Of equal faces the first is kept, as only a
    // larger one replaces it.
    int largest = 0;
    for (int face = 0; face < solid->faces(); ++face)
      if (solid->area(face) > solid->area(largest)) largest = face;
    changed([&] {
      // A system is made for each type of that name, and none if the name is unknown, without any
      // error here.
      document->native().elements().each(eng::classOf<eng::CurtaSystemAttr>(), [&](auto& e) {
        if (e.getName() == type)
          eng::CurtaSystem::create(document->native(), static_cast<const eng::CurtaSystemAttr&>(e),
                                   {{{wall->get_Id()}, eng::geo::nameOfFace(*solid, largest)}});
      });
    });
  };
  // The first system lies on a flat face, the second on the curved side of an arc.
  cover(Line::get_Bound({0, 50, 0}, {20, 50, 0}), "Curtain system");
  cover(application->get_Create()->NewArc(XYZ(0, 100, 0), XYZ(30, 100, 0), XYZ(15, 109, 0)),
        "Curtain system 1500 x 2400 mm");
  // This makes sure that both type names were found, since cover itself does not report a miss.
  EXPECT_EQ(document->native().elements().idsOf(eng::classOf<eng::CurtaSystem>()).size(), 2u);
  changed([&] {
    // The array is filled by NewFootPrintRoof with the lines of the footprint, and through these
    // the slopes are set afterwards.
    const auto eaves = New<ModelCurveArray>();
    const auto roof = document->get_Create()->NewFootPrintRoof(
        loopOf({{500, 0, 0}, {530, 0, 0}, {530, 20, 0}, {500, 20, 0}}), level, named<RoofType>("Sloped glazing"),
        eaves);
    for (const Ref<ModelCurve>& line : eaves) roof->set_DefinesSlope(line, true), roof->set_SlopeAngle(line, 0.6);
  });
  expectSame();
}

// Glass on opposite sides of a building, whose bars stand before it.
TEST_F(CurtainsFromIFC, BarsStandOutsideOnEachSide) {
  // The offset is set on the types before there are any walls, so that all bars are made with it.
  changed([&] {
    document->native().each<eng::SysMullionFamSym>(
        [&](const eng::SysMullionFamSym& type) { document->native().edit(type)->offset = 0.25; });
  });
  // The lines run counterclockwise around the building: east along y = 0, west along y = 30, north
  // at x = 530 and south at x = 490. The outside is thus on the right of each, and each faces
  // another way.
  front("Shop front", {500, 0, 0}, {520, 0, 0});
  front("Shop front", {520, 30, 0}, {500, 30, 0});
  front("Shop front", {530, 10, 0}, {530, 25, 0});
  front("Shop front", {490, 25, 0}, {490, 10, 0});
  expectSame();
}

// The file does not show the mass, so each of its sides is a wall. These share the bars at their corners.
TEST_F(CurtainsFromIFC, OnMassesTheyBecomeWalls) {
  const Ref<Document> family = newFamilyOf(BuiltInCategory::OST_Mass);
  {
    // The family is a document of its own, so it needs its own transaction; it is committed before
    // the family is loaded into the project.
    Transaction t(family, "Draw");
    t.Start();
    const auto draws = family->get_FamilyCreate();
    // A box of 30 by 24, drawn on the plane z = 0 and 40 high.
    draws->NewExtrusion(true, profileOf({{0, 0, 0}, {30, 0, 0}, {30, 24, 0}, {0, 24, 0}}),
                        draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 40);
    t.Commit();
  }
  eng::ADocument& model = document->native();
  const auto mass = changed([&] {
    return document->get_Create()->NewFamilyInstance(XYZ(500, 0, 0),
                                                     *family->LoadFamily(document)->get_Symbols()->begin(), level,
                                                     Structure::StructuralType::NonStructural);
  });
  changed([&] {
    std::vector<eng::geo::Reference> sides;
    // References are asked for because the system below is made from references to the faces, not
    // from the faces alone.
    const eng::geo::Extract shape{
        .rep = mass->native().getGeometry(), .path = {mass->get_Id()}, .wanted = {.references = true}};
    eachPiece(shape, [&](const eng::geo::Extract& piece, const eng::geo::Trf&) {
      // Keeps the upright faces: their normal has a z near 0, while that of the top and bottom is
      // 1 or -1. std::get throws if a face is not flat, so the mass must have flat faces only.
      for (int face = 0; face < piece.solid().faces(); ++face)
        if (const auto surface = piece.solid().surface(face);
            std::abs(std::get<eng::geo::Plane>(surface).frame.z().z) < 0.1)
          sides.push_back(*referenceTo(piece.ofFace(face)));
    });
    // A box has six faces, and without top and bottom four are left.
    EXPECT_EQ(sides.size(), 4u);
    eng::CurtaSystem::create(model, *nativeOf<eng::CurtaSystemAttr>("Curtain system 1500 x 2400 mm"), sides);
  });
  // Counts the family instances of whatever document is the current one, so the same function
  // serves after the test has moved on to an opened file.
  const auto count = [&] {
    std::map<std::string, int> all;
    document->native().elements().each(eng::classOf<eng::FamilyInstance>(), [&](const eng::Element& e) {
      // The mass is a family instance too and would count among the others.
      if (e.getCategoryId() == ElementId(BuiltInCategory::OST_Mass)) return;
      ++all[eng::cast<eng::Mullion>(&e) ? "bars" : eng::cast<eng::CurtainPanel>(&e) ? "panels" : "others"];
    });
    return all;
  };
  const auto before = count();
  // If the system were not divided, the comparisons below would show little, so there have to be
  // many panels to start with.
  EXPECT_GT(before.at("panels"), 20);
  const std::string folder = testing::TempDir();
  // The second round exports what the first has opened, so losses that only show on the way out
  // again are found too.
  for (int round = 0; round < 2; ++round) {
    ASSERT_TRUE(document->Export(folder, "mass", Ref<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "mass.ifc");
    const auto now = count();
    EXPECT_EQ(now.at("panels"), before.at("panels")) << round;
    // In the system two sides share the bars at a corner. Up to 6 bars at each of the four
    // corners, 24 in all, may therefore be missing.
    EXPECT_GE(now.at("bars"), before.at("bars") - 4 * 6) << round;
    // The two entries are panels and bars; a third would mean that something came back as another
    // kind of instance.
    EXPECT_EQ(now.size(), 2u) << round;
    // One system over four sides returns as four walls, one for each side.
    EXPECT_EQ(document->native().elements().idsOf(eng::classOf<eng::VWall>()).size(), 4u);
  }
}

// Walls stand in all cells of one curtain wall, and another curtain wall in a cell of the next, with a wall in it.
TEST_F(CurtainsFromIFC, WithWallsInTheirCells) {
  // Turns the first panels of the grid, as many as count says, into walls of the given type. A
  // larger count than there are panels simply fills them all.
  const auto fill = [&](const Ref<CurtainGrid>& grid, const char* type, int count) {
    changed([&] {
      for (const Ref<Element>& panel : grid->get_Panels())
        if (count-- > 0) grid->ChangePanelType(panel, named<WallType>(type));
    });
  };
  // One vertical and one horizontal line through the same point make four cells out of one.
  const auto divide = [&](const Ref<CurtainGrid>& grid, const XYZ& at) {
    changed([&] { grid->AddGridLine(false, at, false), grid->AddGridLine(true, at, false); });
  };
  const auto whole = front("Curtain wall", {0, 0, 0}, {16, 0, 0})->get_CurtainGrid();
  divide(whole, {7, 0, 4});
  fill(whole, "Outer wall 365 mm", 4);
  const auto outer = front("Curtain wall", {100, 0, 0}, {120, 10, 0})->get_CurtainGrid();
  divide(outer, {110, 5, 4});
  fill(outer, "Curtain wall", 1);
  // The curtain wall in the cell is itself a wall panel of the outer grid. The grid gives its
  // host, and from the host's driver comes the only wall, as just one cell was filled.
  const eng::WallPanel* inner = call(
      [&] { return eng::CGDriver::get(*document->native().find(outer->native().hostId), 0).getWalls().at(0); });
  const auto innerGrid = call([&] { return wrap<Wall>(inner); })->get_CurtainGrid();
  // The point is the middle of the inner wall's axis, raised by 2, so that both lines cross within
  // the cell and not on its lower edge.
  divide(innerGrid, eng::geo::toXYZ(inner->axis->at(inner->axis->end() / 2).point + eng::geo::Vec{0, 0, 2}));
  fill(innerGrid, "Outer wall 365 mm", 1);
  expectSame();
  const std::string folder = testing::TempDir();
  ASSERT_TRUE(document->Export(folder, "cells", Ref<IFCExportOptions>()));
  const eng::ADocument& opened = application->OpenIFCDocument(folder + "cells.ifc")->native();
  // Four walls in the first grid, the curtain wall in the cell of the second, and the wall inside
  // that one make 6.
  EXPECT_EQ(opened.elements().idsOf(eng::classOf<eng::WallPanel>()).size(), 6u);
  // The three grids are the first wall's, the second wall's and that of the curtain wall within
  // it.
  EXPECT_EQ(opened.elements().idsOf(eng::classOf<eng::CGDriver>()).size(), 3u);
}

// In a sloping roof of glass they lie; on the face of another wall they stand before it. One has a door.
TEST_F(CurtainsFromIFC, WithWallsInRoofsAndSystems) {
  eng::ADocument& model = document->native();
  const auto roof = changed([&] {
    const auto eaves = New<ModelCurveArray>();
    const auto made = document->get_Create()->NewFootPrintRoof(
        loopOf({{500, 0, 0}, {530, 0, 0}, {530, 20, 0}, {500, 20, 0}}), level, named<RoofType>("Sloped glazing"),
        eaves);
    // Only one edge defines a slope, so the whole roof is a single sloping plane.
    made->set_DefinesSlope(eaves->get_Item(0), true);
    return made;
  });
  const auto wall = changed([&] {
    return document->get_Create()->NewWall(Line::get_Bound({0, 50, 0}, {20, 50, 0}), level, false);
  });
  const eng::geo::RepPtr rep = call([&] { return wall->native().getGeometry(); });
  const auto& solid = std::get<eng::geo::SolidPtr>(rep->nodes.at(0).shape);
  // As in the test of systems above, the largest face is a long side of the wall, and the first of
  // equals is kept.
  int largest = 0;
  for (int face = 0; face < solid->faces(); ++face)
    if (solid->area(face) > solid->area(largest)) largest = face;
  const ElementId system = changed([&] {
    return eng::CurtaSystem::create(model, *nativeOf<eng::CurtaSystemAttr>("Curtain system 1500 x 2400 mm"),
                                    {{{wall->get_Id()}, eng::geo::nameOfFace(*solid, largest)}});
  });
  const auto shopFront = front("Curtain wall", {0, 100, 0}, {16, 100, 0});
  changed([&] {
    // The same exchange is done on a roof, a system and an upright wall, so the new walls lie,
    // stand before a face, and stand in a plain grid.
    for (const ElementId host : {roof->get_Id(), system, shopFront->get_Id()}) {
      const eng::CGDriver& grid = eng::CGDriver::get(*model.find(host), 0);
      // Takes the panel in the middle of the list. If the grid has just one, 1 / 2 is 0 and that
      // one is taken.
      grid.exchange(*grid.getPanels().at(grid.getPanels().size() / 2), *nativeOf<eng::WallType>("Outer wall 365 mm"));
    }
  });
  changed([&] {
    // The wall exists only since the exchange, so it is looked up in a change that comes after it.
    const auto cell = wrap<Wall>(eng::CGDriver::get(shopFront->native(), 0).getWalls().at(0));
    // At x = 8 the door is halfway along the front, which runs from 0 to 16.
    document->get_Create()->NewFamilyInstance({8, 100, 0}, named<FamilySymbol>("800 x 2100 mm"), cell,
                                              Structure::StructuralType::NonStructural);
  });
  expectSame();
  const std::string folder = testing::TempDir();
  ASSERT_TRUE(document->Export(folder, "walls", Ref<IFCExportOptions>()));
  const eng::ADocument& opened = application->OpenIFCDocument(folder + "walls.ifc")->native();
  // One wall for each of the three hosts. The wall under the system is an ordinary one and does
  // not count here.
  EXPECT_EQ(opened.elements().idsOf(eng::classOf<eng::WallPanel>()).size(), 3u);
}

// An opening at a corner, one that takes all glass off a slope and more, a roof that is nothing but bars, and one whose
// last row below the ridge is narrower than its bars. The last plan is no rectangle.
TEST_F(CurtainsFromIFC, BarsShowRoofsWhereGlassIsMissing) {
  // A roof with four edges, of which slopes tells which ones slope. The hole is given as if the
  // roof began at x = 0, and askew moves the right-hand side along y.
  struct Case {
    double width;
    std::vector<bool> slopes;
    std::vector<XYZ> hole{};
    bool hasGlass = true;
    double length = 20, askew = 0;
  };
  // The first hole covers the corner at (20, 0) of a plan of 20 by 16. The second reaches past the
  // plan on three sides, to -2, 22 and 18. The last plan has its corners at (0, 0), (15, 5), (15,
  // 25) and (0, 20).
  const Case cases[]{{16, {true, true, true, true}, {{14, 0, 0}, {20, 0, 0}, {20, 7, 0}, {14, 7, 0}}},
                     {16, {true, false, true, false}, {{-2, 5, 0}, {22, 7, 0}, {22, 18, 0}, {-2, 18, 0}}},
                     {12, {true, true, true, true}, {}, false},
                     {15, {true, true, true, false}},
                     {20, {true, true, true, true}, {}, true, 15, 5}};
  changed([&] {
    double x = 0;
    for (const Case& c : cases) {
      const auto eaves = New<ModelCurveArray>();
      const auto roof = document->get_Create()->NewFootPrintRoof(
          loopOf({{x, 0, 0}, {x + c.length, c.askew, 0}, {x + c.length, c.askew + c.width, 0}, {x, c.width, 0}}), level,
          named<RoofType>("Sloped glazing"), eaves);
      for (int i = 0; i < 4; ++i) roof->set_DefinesSlope(eaves->get_Item(i), c.slopes[std::size_t(i)]);
      std::vector<XYZ> hole;
      // The hole moves along with its roof: for the second case, x = -2 becomes 38.
      for (const XYZ& p : c.hole) hole.push_back(p + XYZ(x, 0, 0));
      if (!hole.empty()) document->get_Create()->NewOpening(roof, loopOf(hole), false);
      // The roofs are at most 20 long and begin 40 apart, so neither they nor the holes that stick
      // out by 2 touch a neighbour.
      x += 40;
    }
  });
  eng::ADocument& model = document->native();
  // The loop below takes roofs[i] for cases[i], so the ids have to come in the order in which the
  // roofs were made.
  const std::vector<ElementId> roofs = model.elements().idsOf(eng::classOf<eng::ProfileRoof>());
  changed([&] {
    // Just the third case has no glass. All its panels are removed, and the bars alone have to
    // show that there was a roof.
    for (std::size_t i = 0; i < std::size(cases); ++i)
      for (const eng::CGDriver* grid : eng::CGDriver::gridsOf(*model.find(roofs[i])))
        for (const eng::CurtainPanel* p : grid->getPanels())
          if (!cases[i].hasGlass) model.remove({p->id()});
  });
  expectSame();
  const std::string folder = testing::TempDir();
  document->Export(folder, "glass", New<IFCExportOptions>());
  const Ref<Document> opened = application->OpenIFCDocument(folder + "glass.ifc");
  // Each roof has to come back exactly once: neither lost with its glass nor split where a hole
  // cuts through it.
  EXPECT_EQ(opened->native().elements().idsOf(eng::classOf<eng::ProfileRoof>()).size(), std::size(cases));
}

// Over two wings, and with slopes that meet at a corner, in any measures.
TEST_F(CurtainsFromIFC, RoofsOfGlassOverAnyPlan) {
  // A seed gives the same plans each time with the same library, and the trace names it, so a
  // failing case can be built again.
  for (int seed = 1, end = seed + Vantrel::rounds(4); seed < end; ++seed) {
    SCOPED_TRACE(seed);
    // Each seed starts with an empty project, or the five roofs counted below would be mixed with
    // those of the seed before. The level has to be taken anew with it.
    document = application->NewProjectDocument("metric/Default");
    document->native().elements().each(eng::classOf<Level::Engine>(), [&](auto& e) { level = wrap<Level>(&e); });
    std::mt19937 random{unsigned(seed)};
    // Picks one of 1001 evenly spaced values, both ends included. From 12 to 30 the steps are
    // 0.018, and a draw of 500 gives 21.
    const auto pick = [&](double from, double to) {
      return from + (to - from) * std::uniform_int_distribution(0, 1000)(random) / 1000;
    };
    changed([&] {
      // x takes the values 0, 60, 120, 180 and 240, which makes five roofs. None is wider than 30,
      // so they stay apart.
      for (double x = 0; x < 250; x += 60) {
        // The order matters: wide and deep need width and length. They end 4 short of them, so the
        // cut-out is never narrower than 4; with a width of 12, wide lies between 5 and 8.
        const double width = pick(12, 30), length = pick(12, 30), wide = pick(5, width - 4), deep = pick(5, length - 4);
        std::vector<XYZ> plan{{x, 0, 0}, {x + width, 0, 0}, {x + width, length, 0}, {x, length, 0}};
        // About half of the plans lose their far right corner and become an L with six corners.
        // The new list is complete before it is assigned, so plan[0] and the others still mean the
        // rectangle.
        if (random() % 2)
          plan = {plan[0], plan[1], {x + width, deep, 0}, {x + wide, deep, 0}, {x + wide, length, 0}, plan[3]};
        const auto eaves = New<ModelCurveArray>();
        const auto roof = document->get_Create()->NewFootPrintRoof(loopOf(plan), level,
                                                                   named<RoofType>("Sloped glazing"), eaves);
        const double angle = pick(0.3, 0.9);
        // Each edge slopes in three cases out of four. If none has done so by the last edge, that
        // one must, so no roof is left flat.
        bool isAny = false;
        for (int i = 0; i < eaves->get_Size(); ++i)
          if (random() % 4 || (!isAny && i + 1 == eaves->get_Size())) {
            isAny = true;
            roof->set_DefinesSlope(eaves->get_Item(i), true), roof->set_SlopeAngle(eaves->get_Item(i), angle);
          }
      }
    });
    // The folder carries the process number, as the file name is the same for all seeds and
    // processes.
    const std::string folder = testing::TempDir() + "glass" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    EXPECT_TRUE(document->Export(folder, "roofs", Ref<IFCExportOptions>()));
    document = application->OpenIFCDocument(folder + "/roofs.ifc");
    if (seed <= Vantrel::rounds(1))  // also turned, as triangles, and in any order
      for (const std::string& change : changedWhenRetold(application, folder + "/roofs.ifc", 2))
        ADD_FAILURE() << change;
    // The folder can go only here, after the file has been read once more for the retold versions.
    std::filesystem::remove_all(folder);
    const eng::ADocument& model = document->native();
    EXPECT_EQ(model.elements().idsOf(eng::classOf<eng::ProfileRoof>()).size(), 5u);
    // Counts panels, bars or other instances that belong to no grid. There may be none, or glass
    // has come back beside its roof instead of in it.
    int loose = 0;
    model.elements().each(eng::classOf<eng::FamilyInstance>(),
                          [&](const eng::Element& e) { loose += !eng::cast<eng::GridInstance>(&e); });
    EXPECT_EQ(loose, 0);
  }
}
