/*
 * Drives curtain grids on walls, glazed roofs and systems through the public interface, and checks
 * them against numbers worked out from the sizes of the model. The fixture builds one curtain
 * wall, 20 long and 10 high, and its grid; tests divide it, or build roofs and systems of their
 * own. Edits run inside changed(), which is one step for undo, so the tests that call undo depend
 * on how many of these came before. The measure used most is the sum of the panel areas, since
 * glass must neither be lost nor counted twice however the cells are cut. Where the interface does
 * not show a volume or a solid, the tests read the engine's objects behind it.
 */
#include "interface/DB/curtains/CurtainGrid.h"
#include <numbers>
#include <numeric>
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/curtains/Mullion.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"
#include "engine/solids/make.h"
#include "engine/templates/family.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/views/View.h"
#include "interface/testing/paneFamily.h"
#include "runtime/enumerations/Elements.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Exceptions;

namespace {

// Walks the set from its beginning, as far as i, and returns a copy of the item there. The index
// therefore means the order in which the set hands out its items, not their place in the model. An
// index that is negative or too large ends in the exception.
template<class Set> auto at(const Set& set, int i) {
  for (const auto& item : set)
    if (i-- == 0) return item;
  throw std::runtime_error("there are not so many");
}

// The members are initialized in the order in which they are declared, and later ones use earlier
// ones: the wall needs create and curtain, and the grid needs the wall. Moving a declaration up
// would read members that are not yet set.
struct CurtainGrids : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  Ref<DB::WallType> curtain = [&] {  // as a new project has it
    for (const auto& type : document->get_WallTypes())
      if (type->get_Kind() == WallKind::Curtain) return type;
    throw std::runtime_error("there is no curtain wall");
  }();
  const Ref<MullionType> bar = at(document->get_MullionTypes(), 0);
  // Opens no transaction itself, so callers wrap it in changed(). Length 20 and height 10 give the
  // area of 200 on which many expectations rest.
  Ref<Wall> newCurtain() {
    return create->NewWall(Line::get_Bound({0, 0, 0}, {20, 0, 0}), curtain, level, 10, 0, false, false);
  }
  const Ref<Wall> wall = changed([&] { return newCurtain(); });
  // Fetched once and kept through all later edits. The grid holds its host and an index, so counts
  // and lines asked of it after a change are those of that moment.
  const Ref<CurtainGrid> grid = wall->get_CurtainGrid();
  // Sums what fills the cells, be it glass, a door or a wall. For the undisturbed wall this stays
  // 20 * 10 = 200, however the lines lie.
  double areas() {
    double sum = 0;
    for (const Ref<Element>& p : grid->get_Panels())
      sum += p->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
    return sum;
  }
  // Of four planes that rise 3 on 4, 30 long and 20 wide.
  Ref<FootPrintRoof> newGlassRoof(const Ref<ModelCurveArray>& eaves = New<ModelCurveArray>()) {
    Ref<RoofType> glass;
    // Keeps the last type listed, which must be the glazed one. The first serves elsewhere as the
    // type that has no grids.
    for (const auto& type : document->get_RoofTypes()) glass = type;
    // The call fills eaves with the model curves of the outline. The default argument is made anew
    // at each call, so two roofs do not share an array.
    const auto made = create->NewFootPrintRoof(rectangle({0, 100, 0}, {30, 120, 0}), level, glass, eaves);
    for (const Ref<ModelCurve>& line : eaves) {
      made->set_DefinesSlope(line, true);
      // A rise of 3 on a run of 4 has a slope length of 5, so an area in plan grows by 5 / 4,
      // which is the division by 0.8 in the tests. The plan of 30 * 20 = 600 becomes 750.
      made->set_SlopeAngle(line, std::atan(0.75));
    }
    return made;
  }
  // Takes two opposite corners and goes around by way of the one that shares the y of a. The two
  // corners in between get z 0, so a and b must lie at 0 as well for the loop to be flat.
  static Ref<CurveArray> rectangle(const XYZ& a, const XYZ& b) {
    return loopOf({a, {b.get_X(), a.get_Y(), 0}, b, {a.get_X(), b.get_Y(), 0}});
  }
  // Such roofs get no lines, and these bars on the borders of their planes; invalid: none.
  void setBars(const Ref<FootPrintRoof>& roof, ElementId id) {
    changed([&] {
      eng::ADocument& d = document->native();
      // The rules belong to the type and not to the one roof, so other roofs of that type change
      // with it.
      eng::CurtainRules& rules = d.edit(d.at<eng::CurtainRoofAttributes>(roof->get_RoofType()->get_Id()))->rules;
      // Empty rules in both directions lay no lines, which leaves each plane of the roof as one
      // cell.
      rules.u = rules.v = {};
      // The three places of each direction get the same id, so it does not matter which of them a
      // border asks for.
      rules.furniture.u = rules.furniture.v = {id, id, id};
    });
  }
  // The roof must be glazed when this is called, since get_CurtainGrids gives null for one without
  // grids.
  static double areaOf(const Ref<FootPrintRoof>& roof) {
    double sum = 0;
    for (const Ref<CurtainGrid>& g : roof->get_CurtainGrids())
      for (const Ref<Element>& p : g->get_Panels())
        sum += p->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
    return sum;
  }
  // Two U lines make three rows, 4, 4 and 2 high, and three V lines make four columns, each 5
  // wide: 3 * 4 = 12.
  void divide() {  // 12 cells
    changed([&] {
      for (const double up : {4.0, 8.0}) grid->AddGridLine(true, {0, 0, up}, false);
      // The line at 10 is added last on purpose of the index: tests find the line at 5 with
      // at(..., 0) and the one at 10 with at(..., 2). Sorting these numbers would break them.
      for (const double along : {5.0, 15.0, 10.0}) grid->AddGridLine(false, {along, 0, 0}, false);
    });
  }
};

// Follows one grid from a single cell to twelve, then through a flip and the deletion of its wall,
// and checks how cells are named on the way.
TEST_F(CurtainGrids, LinesMakeCells) {
  EXPECT_FALSE(changed([&] { return newWall({0, 40, 0}, {9, 40, 0}); })->get_CurtainGrid());
  EXPECT_EQ(grid->get_Cells()->get_Size(), 1);
  EXPECT_EQ(grid->get_NumPanels(), 1);
  divide();
  EXPECT_EQ(std::pair(grid->get_NumULines(), grid->get_NumVLines()), std::pair(2, 3));
  EXPECT_EQ(grid->get_Cells()->get_Size(), 12);
  EXPECT_EQ(grid->get_NumPanels(), 12);
  EXPECT_NEAR(areas(), 200, 1e-9);
  EXPECT_NEAR(wall->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(), 200, 1e-9);
  const Ref<Panel> first = grid->GetPanel(ElementId(), ElementId());
  // Both start with a valid-looking id, so finding the invalid one afterwards shows that
  // GetRefGridLines has written to them. The first cell has borders before it in both directions,
  // hence two invalid ids.
  ElementId u(7), v(7);
  first->GetRefGridLines(u, v);
  EXPECT_EQ(std::pair(u, v), std::pair(ElementId(), ElementId()));
  EXPECT_EQ(first->get_Host()->get_Id(), wall->get_Id());
  // The first cell runs from 0 to 5 along the wall, and the origin of its panel is the middle of
  // the lower edge, at 2.5.
  EXPECT_TRUE(first->get_Transform()->get_Origin().IsAlmostEqualTo({2.5, 0, 0}));

  const Ref<Element> upright = at(grid->get_VGridLines(), 0);
  // A V line given in the place of the U line names no cell. GetCell throws for this, while
  // GetPanel answers null.
  EXPECT_THROW(grid->GetCell(upright->get_Id(), ElementId()), ArgumentException);
  EXPECT_FALSE(grid->GetPanel(upright->get_Id(), ElementId()));
  // No U line and the V line at 5 name the cell of the lowest row that runs from 5 to 10, so the
  // first curve of its loop is 5 long.
  const Ref<CurtainCell> cell = grid->GetCell(ElementId(), upright->get_Id());
  EXPECT_NEAR(cell->get_CurveLoops()->get_Item(0)->get_Item(0)->get_Length(), 5, 1e-9);
  EXPECT_TRUE(wall->get_Orientation().IsAlmostEqualTo({0, 1, 0}));
  // Flipping turns the wall around, and the panels must face the new way too, without a change to
  // the lines that name them.
  changed([&] { wall->flip(); });
  EXPECT_TRUE(wall->get_Orientation().IsAlmostEqualTo({0, -1, 0}));
  EXPECT_TRUE(grid->GetPanel(ElementId(), ElementId())->get_FacingOrientation().IsAlmostEqualTo({0, -1, 0}));

  // The grid and the cell are still held here after their wall has gone. Both must refuse, each
  // with a message of its own.
  changed([&] { document->Delete(wall->get_Id()); });
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { grid->get_Cells(); }).get_Message(),
            "The host object is invalid.");
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { cell->get_CurveLoops(); }).get_Message(),
            "Can not get CurtainGridDriver!");
}

// Lines laid by the type are moved and turned by the justification, offset and angle of the grid,
// and values out of range are refused.
TEST_F(CurtainGrids, LayoutsAreTurnedAndMoved) {
  changed([&] {
    // Set reports a refusal by returning false, so the result is checked here; otherwise a value
    // that was not taken would show up only later as a wrong layout.
    const auto set = [&](BuiltInParameter id, auto value) { EXPECT_TRUE(curtain->get_Parameter(id)->Set(value)); };
    set(BuiltInParameter::SPACING_LAYOUT_VERT, 1);
    set(BuiltInParameter::SPACING_LENGTH_VERT, 6.0);
    // A negative spacing, a wall type that does not serve as a panel here and a door type in place
    // of a mullion are refused without an exception, and the values set before stay in force.
    EXPECT_FALSE(curtain->get_Parameter(BuiltInParameter::SPACING_LENGTH_VERT)->Set(-1.0));
    EXPECT_FALSE(curtain->get_Parameter(BuiltInParameter::AUTO_PANEL_WALL)->Set(wallType->get_Id()));
    EXPECT_FALSE(curtain->get_Parameter(BuiltInParameter::AUTO_MULLION_INTERIOR_VERT)->Set(doorType->get_Id()));
  });
  // Takes the x of the start of each V line and sorts, as the set need not follow the order along
  // the wall. This tells where a line stands only while the lines are upright, so it is not used
  // after the angles are set.
  const auto places = [&] {
    std::vector<double> all;
    for (const Ref<Element>& e : grid->get_VGridLines())
      all.push_back(as<CurtainGridLine>(e)->get_FullCurve()->get_EndPoint(0).get_X());
    std::sort(all.begin(), all.end());
    return all;
  };
  // Lines every 6 from the beginning of a wall of 20: 6, 12 and 18, with a rest of 2 at the end.
  EXPECT_EQ(places(), (std::vector<double>{6, 12, 18}));
  changed([&] {
    grid->set_Grid2Justification(CurtainGridAlignType::Center);
    EXPECT_EQ(grid->get_Grid2Justification(), CurtainGridAlignType::Center);
    // Centred, one line stands in the middle at 10 and the others go out from it by 6, which
    // leaves 4 at both ends. Half the rest at each end would have given 1, 7, 13 and 19 instead.
    EXPECT_EQ(places(), (std::vector<double>{4, 10, 16}));
    grid->set_Grid2Offset(1);
    // The offset is added to the centred layout, so each line moves by 1. The places are read
    // inside the same change, so the lines have already moved by then.
    EXPECT_EQ(places(), (std::vector<double>{5, 11, 17}));
    EXPECT_THROW(grid->set_Grid1Justification(CurtainGridAlignType::NoJustify), ArgumentOutOfRangeException);
    EXPECT_THROW(grid->set_Grid1Offset(1e200), ArgumentOutOfRangeException);
    // A value that is not a number gets another exception than one too large, and its message
    // names the parameter on a second line.
    const auto refusal = thrownBy<ArgumentException>([&] { grid->set_Grid2Angle(std::nan("")); });
    EXPECT_EQ(refusal.get_Message(), "The angle should be a finite double value.\nParameter name: angle");
    // An angle just short of upright to the layout, pi / 2 being about 1.571, is already out of
    // range.
    EXPECT_THROW(grid->set_Grid2Angle(1.56), ArgumentOutOfRangeException);
    grid->set_Grid2Angle(0.3);
    grid->set_Grid1Angle(-0.3);
    // With both directions turned the cells are no longer rectangles, and those at the borders are
    // cut off, yet together they still cover 200.
    EXPECT_NEAR(areas(), 200, 1e-4);
  });
}

// A panel becomes a door, a segment is taken out and put back, and a line is copied, moved and
// locked, while the cells are counted throughout.
TEST_F(CurtainGrids, PanelsBecomeDoorsAndSegmentsGo) {
  divide();
  const auto middle = as<CurtainGridLine>(at(grid->get_VGridLines(), 2));
  EXPECT_NEAR(middle->get_FullCurve()->get_EndPoint(0).get_X(), 10, 1e-9);
  // The cell of the lowest row from 10 to 15, named by the line before it.
  const Ref<Panel> glass = grid->GetPanel(ElementId(), middle->get_Id());
  const Ref<Element> door = changed([&] { return grid->ChangePanelType(glass, doorType); });
  EXPECT_EQ(door->get_Id(), glass->get_Id());
  EXPECT_EQ(as<FamilyInstance>(door)->get_Host()->get_Id(), wall->get_Id());
  const auto storey = door->get_Parameter(BuiltInParameter::FAMILY_LEVEL_PARAM);  // by which lists and filters find it
  EXPECT_EQ(storey->AsElementId(), level->get_Id());
  EXPECT_TRUE(storey->get_IsReadOnly());
  EXPECT_FALSE(grid->GetPanel(ElementId(), middle->get_Id()));  // what stands there is a door now
  const auto box = door->get_BoundingBox(nullptr);
  EXPECT_NEAR(box->get_Max().get_X() - box->get_Min().get_X(), 5, 0.01);
  // GetPanel no longer finds the door, but it still fills its cell and is counted.
  EXPECT_EQ(grid->get_NumPanels(), 12);
  // A mullion type is no type for something that fills a cell.
  changed([&] { EXPECT_THROW(grid->ChangePanelType(door, bar), ArgumentException); });
  const Ref<Document> pane = newPaneFamily(host, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, 0.25);
  changed([&] {
    const auto type = as<FamilySymbol>(*pane->LoadFamily(document)->get_Symbols()->begin());
    EXPECT_THROW(grid->ChangePanelType(door, type), ArgumentException) << "a cell gives it no points";
  });

  // The middle of this curve is at height 9, which lies on the topmost of the three segments, from
  // 8 to 10. The two cells beside it become one, so 12 panels become 11.
  changed([&] { middle->RemoveSegment(Line::get_Bound({10, 0, 8}, {10, 0, 10})); });
  EXPECT_EQ(grid->get_NumPanels(), 11);
  EXPECT_EQ(middle->get_SkippedSegmentCurves()->get_Size(), 1);
  // The full line has three segments, one for each row; one is skipped and two are left.
  EXPECT_EQ(middle->get_ExistingSegmentCurves()->get_Size(), 2);
  changed([&] {
    // The line stands at 10, so a curve with its middle at x 3 names none of its segments.
    EXPECT_THROW(middle->RemoveSegment(Line::get_Bound({3, 0, 8}, {3, 0, 10})), ArgumentException);
    middle->AddAllSegments();
  });
  EXPECT_EQ(grid->get_NumPanels(), 12);
  changed([&] {
    // The copy stands at 12 as a fourth V line. It is deleted again before the middle line itself
    // moves to that place.
    const auto copies = ElementTransformUtils::CopyElement(document, middle->get_Id(), {2, 0, 0});
    EXPECT_EQ(grid->get_NumVLines(), 4);
    document->Delete(copies);
    // From 10 to 12 the way is free. The next step of 4 would lead to 16, past the line at 15, and
    // is refused with false.
    EXPECT_TRUE(middle->Move({2, 0, 0}));
    EXPECT_FALSE(middle->Move({4, 0, 0}));  // another line stands there
    // The step of 1 to 13 would be free, so it is the lock alone that refuses it.
    middle->set_Lock(true);
    EXPECT_FALSE(middle->Move({1, 0, 0}));
  });
  EXPECT_NEAR(areas(), 200, 1e-9);
}

// Whoever divides a single pane has one divided, also when the wall gets longer or others are divided beside it.
TEST_F(CurtainGrids, LinesOfOnePaneStayInIt) {
  // Lines every 5 on a length of 20 stand at 5, 10 and 15 and make four panes.
  changed([&] {
    curtain->get_Parameter(BuiltInParameter::SPACING_LAYOUT_VERT)->Set(1);
    curtain->get_Parameter(BuiltInParameter::SPACING_LENGTH_VERT)->Set(5.0);
  });
  // The point lies in the first pane, between 0 and 5, and one segment is asked for, so that pane
  // alone is halved: 4 + 1 = 5.
  changed([&] { grid->AddGridLine(true, {2, 0, 4}, true); });
  EXPECT_EQ(grid->get_NumPanels(), 5);
  // On a length of 34 the layout has lines from 5 to 30, which makes seven columns. With the first
  // still halved that is 8; had the short line grown along with the wall, there would be more.
  changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({0, 0, 0}, {34, 0, 0})); });
  EXPECT_EQ(grid->get_NumPanels(), 8);
  // Between 10 and 15 the pane is undivided, so a line of full height adds one panel.
  changed([&] { grid->AddGridLine(false, {12, 0, 4}, false); });
  EXPECT_EQ(grid->get_NumPanels(), 9);
  // Here the line crosses the halved pane and splits both of its parts, which adds two.
  changed([&] { grid->AddGridLine(false, {2, 0, 4}, false); });
  EXPECT_EQ(grid->get_NumPanels(), 11);
}

// A slanted bar may end at the side of the frame instead of its top. The frame goes on there.
TEST_F(CurtainGrids, FramesHaveNoGapsWhereSlantedBarsEnd) {
  changed([&] {
    const auto set = [&](BuiltInParameter id, auto value) { EXPECT_TRUE(curtain->get_Parameter(id)->Set(value)); };
    set(BuiltInParameter::SPACING_LAYOUT_VERT, 1);
    set(BuiltInParameter::SPACING_LENGTH_VERT, 3.0);
    // Inner lines and both sides of the wall get bars of the same type.
    for (const auto id : {BuiltInParameter::AUTO_MULLION_INTERIOR_VERT, BuiltInParameter::AUTO_MULLION_BORDER1_VERT,
                          BuiltInParameter::AUTO_MULLION_BORDER2_VERT})
      set(id, bar->get_Id());
  });
  // At 0.5 a line leans by 10 * tan(0.5), about 5.5, over the height of the wall, so with a
  // spacing of 3 some end at a side. The sign decides at which side this happens.
  for (const double angle : {0.5, -0.5}) {
    changed([&] { grid->set_Grid2Angle(angle); });
    std::map<double, double> heights;  // of the bars at both sides
    for (const Ref<Element>& m : grid->get_Mullions()) {
      const auto curve = as<Mullion>(m)->get_LocationCurve();
      const XYZ a = curve->get_EndPoint(0), b = curve->get_EndPoint(1);
      // Slanted bars have ends at different x and are passed over. The pieces of a side are summed
      // under its rounded x, 0 or 20, since a bar that ends there may cut the frame into several.
      if (std::abs(a.get_X() - b.get_X()) < 1e-6) heights[std::round(a.get_X())] += curve->get_Length();
    }
    EXPECT_EQ(heights.size(), 2u);
    // The pieces of each side must add up to the height of 10; a gap at the end of a slanted bar
    // would make the sum smaller.
    for (const auto& [x, height] : heights) EXPECT_NEAR(height, 10, 1e-6) << x;
  }
}

// Plates are held by mullions. A door or a wall in a cell ends where they begin, whatever becomes of them.
TEST_F(CurtainGrids, DoorsAndWallsStandBetweenMullions) {
  // A door to the left and a wall to the right of the same line must both end at the bar on it,
  // while that bar is added, resized, moved and deleted.
  divide();
  const auto line = as<CurtainGridLine>(at(grid->get_VGridLines(), 0));  // 5 feet along
  const auto top = as<CurtainGridLine>(at(grid->get_UGridLines(), 0));   // 4 feet up
  // Index 0 of the result is the least corner and index 1 the greatest, in the coordinates of the
  // model.
  const auto spanOf = [](const Ref<Element>& e) {
    const auto box = e->get_BoundingBox(nullptr);
    return std::array{box->get_Min(), box->get_Max()};
  };
  const Ref<Element> door = changed([&] { return grid->ChangePanelType(grid->GetPanel({}, {}), doorType); });
  // Without mullions the door reaches as far as the line itself.
  EXPECT_NEAR(spanOf(door)[1].get_X(), 5, 1e-4);
  std::vector<Ref<Element>> bars;
  changed([&] {
    // The upright line is done first and has three segments, so bars[0] to bars[2] are its pieces
    // from the bottom, and bars[3] is the first piece of the line above. The check below relies on
    // this order.
    for (const Ref<CurtainGridLine>& l : {line, top})
      for (const Ref<Element>& m : l->AddMullions(l->get_FullCurve(), bar, false)) bars.push_back(m);
  });
  // From here on this name hides the wall of the fixture, which has to be called this->wall.
  const Ref<Element> wall = changed(
      [&] { return grid->ChangePanelType(grid->GetPanel({}, line->get_Id()), wallType); });
  // Reads the bars and their neighbours anew at each call, so it holds after any edit that keeps
  // bars[0] and bars[3]. The door must end where the upright begins, the wall begin where it ends,
  // and both stop below the level bar.
  const auto expectBetween = [&] {
    const auto upright = spanOf(bars[0]), level = spanOf(bars[3]);
    EXPECT_NEAR(spanOf(door)[1].get_X(), upright[0].get_X(), 1e-4);
    EXPECT_NEAR(spanOf(wall)[0].get_X(), upright[1].get_X(), 1e-4);
    EXPECT_NEAR(spanOf(door)[1].get_Z(), level[0].get_Z(), 1e-4);
    EXPECT_NEAR(spanOf(wall)[1].get_Z(), level[0].get_Z(), 1e-4);
  };
  expectBetween();
  changed([&] {
    // With 0.1 on one side and 0.4 on the other the bar no longer lies evenly about its line.
    // Neighbours that were merely kept half a width away would now overlap it or leave a gap.
    EXPECT_TRUE(bar->get_Parameter(BuiltInParameter::RECT_MULLION_WIDTH1)->Set(0.1));
    EXPECT_TRUE(bar->get_Parameter(BuiltInParameter::RECT_MULLION_WIDTH2)->Set(0.4));
  });
  expectBetween();
  changed([&] { this->wall->flip(); });
  expectBetween();
  // The line goes from 5 to 6 and takes its bar along; door and wall have to follow on both sides.
  changed([&] { line->Move({1, 0, 0}); });
  expectBetween();
  const std::vector<XYZ> before{spanOf(door)[1], spanOf(wall)[0]};
  // With the bar gone, both reach to the line again, which stands at 6 by now. The undo after this
  // must bring back the bar and the shorter shapes together.
  changed([&] { document->Delete(bars[0]->get_Id()); });
  EXPECT_NEAR(spanOf(door)[1].get_X(), 6, 1e-4);
  EXPECT_NEAR(spanOf(wall)[0].get_X(), 6, 1e-4);
  document->native().undo();
  EXPECT_TRUE(spanOf(door)[1].IsAlmostEqualTo(before[0]) && spanOf(wall)[0].IsAlmostEqualTo(before[1]));
}

// A family draws rectangles. What is none is filled all the same, and nothing reaches out of its cell.
TEST_F(CurtainGrids, DoorsInSlantedCellsArePlates) {
  // The lines are turned after the door has been put in, so a door that already exists must change
  // its shape.
  divide();
  const Ref<Element> door = changed([&] { return grid->ChangePanelType(grid->GetPanel({}, {}), doorType); });
  const auto& panel = static_cast<const eng::CurtainPanel&>(door->native());
  const double thickness = static_cast<const eng::FamilySymbol&>(doorType->native()).thickness;
  changed([&] { grid->set_Grid2Angle(0.3); });
  // In a cell that is no rectangle the door is a plate over the whole cell, whose volume is area
  // times thickness.
  EXPECT_NEAR(panel.getVolume(), panel.getArea() * thickness, 1e-3);
  EXPECT_NEAR(areas(), 200, 1e-3);
}

// A panel and a wall are different kinds of element, so the exchange makes a new id, while one
// wall type for another keeps it.
TEST_F(CurtainGrids, PanelsAreExchangedForWalls) {
  divide();
  const Ref<Panel> glass = grid->GetPanel(ElementId(), ElementId());
  const ElementId before = glass->get_Id();
  const Ref<DB::WallType> plain = changed([&] { return newWall({0, 60, 0}, {12, 60, 0}); })->get_WallType();
  const auto solid = as<Wall>(changed([&] { return grid->ChangePanelType(glass, plain); }));
  ASSERT_TRUE(solid);
  EXPECT_NE(solid->get_Id(), before);
  EXPECT_FALSE(document->get_Element(before));
  // The wall now fills the cell and counts as its panel, both in the number and in the set.
  EXPECT_EQ(grid->get_NumPanels(), 12);
  EXPECT_EQ(grid->get_Panels()->get_Size(), 12);
  const auto box = solid->get_BoundingBox(nullptr);
  // The first cell is 5 wide and 4 high, and the wall has to fill just that.
  EXPECT_NEAR(box->get_Max().get_X() - box->get_Min().get_X(), 5, 1e-9);
  EXPECT_NEAR(box->get_Max().get_Z() - box->get_Min().get_Z(), 4, 1e-9);
  changed([&] { EXPECT_THROW(grid->ChangePanelType(wall, plain), ArgumentException); });  // it fills no cell
  // The wall in the cell becomes a curtain wall itself, with a grid of its own inside the cell of
  // the outer one.
  const auto inner = as<Wall>(changed([&] { return grid->ChangePanelType(solid, curtain); }));
  EXPECT_EQ(inner->get_Id(), solid->get_Id());  // it is a wall before and after
  EXPECT_EQ(inner->get_CurtainGrid()->get_NumPanels(), 1);
}

// Bars set by hand are free until the type asks for bars in that place; then they can be locked,
// and a lock gives them the bar of the type.
TEST_F(CurtainGrids, MullionsAreLockedToTheirType) {
  divide();
  const auto upright = as<CurtainGridLine>(at(grid->get_VGridLines(), 0));
  const auto pieces = upright->get_AllSegmentCurves();
  EXPECT_TRUE(grid->get_Mullions()->get_IsEmpty());
  const auto one = changed([&] { return upright->AddMullions(pieces->get_Item(0), bar, true); });
  EXPECT_EQ(one->get_Size(), 1);
  // One of the three segments has its bar already, so the whole line gets two more and not three.
  EXPECT_EQ(changed([&] { return upright->AddMullions(pieces->get_Item(0), bar, false); })->get_Size(), 2);
  const auto mullion = as<Mullion>(at(one, 0));
  // The type does not ask for any bar here yet, so there is nothing to which this one could be
  // locked.
  EXPECT_FALSE(mullion->get_Lockable() || mullion->get_Lock());
  const Ref<MullionType> other = changed([&] { return as<MullionType>(bar->Duplicate("Other")); });
  changed([&] {
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { mullion->set_Lock(true); }).get_Message(),
              "The mullion is not lockable!");
    mullion->set_MullionType(other);
  });
  // Three V lines in three rows have nine places. Three are taken, and the type fills the other
  // six without touching the bar that has a type of its own.
  changed([&] { curtain->get_Parameter(BuiltInParameter::AUTO_MULLION_INTERIOR_VERT)->Set(bar->get_Id()); });
  EXPECT_EQ(grid->get_Mullions()->get_Size(), 9);
  EXPECT_TRUE(mullion->get_Lockable());
  EXPECT_EQ(mullion->get_MullionType()->get_Id(), other->get_Id());
  // Locking is what exchanges the bar for the one the type names. The type of its own is lost by
  // this.
  changed([&] { mullion->set_Lock(true); });
  EXPECT_EQ(mullion->get_MullionType()->get_Id(), bar->get_Id());
  changed([&] {
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { mullion->set_MullionType(other); }).get_Message(),
              "Mullion is locked; it's type may not be changed.");
  });
  // Of the nine, the six from the type are locked, and so now is this one. The two others set by
  // hand stay free, although their type is the very one the rule names.
  EXPECT_EQ(grid->get_UnlockedMullions()->get_Size(), 2);
  EXPECT_NEAR(mullion->get_LocationCurve()->get_Length(), 4, 1e-9);
}

// A rail across a panel of one's own, as long as that is wide.
TEST_F(CurtainGrids, PanelsOfAnyFamilyFillTheirCells) {
  const Ref<Document> drawn = newFamilyOf(BuiltInCategory::OST_CurtainWallPanels);
  // The family is a document of its own and needs its own transaction, which must be committed
  // before the family is loaded.
  Transaction drawing(drawn, "Draw");
  drawing.Start();
  const Ref<FamilyManager> manager = drawn->get_FamilyManager();
  manager->NewType("Rail");
  // The normal points along x, so the depth of the extrusion becomes the width of the panel.
  const auto plane = drawn->get_FamilyCreate()->NewSketchPlane(New<Plane>(XYZ(1, 0, 0), XYZ()));
  const auto rail = drawn->get_FamilyCreate()->NewExtrusion(
      true, profileOf({{0, 0, 0}, {0, 1, 0}, {0, 1, 1}, {0, 0, 1}}), plane, 1);
  // The rail is 1 by 1 in section and its end follows the width of the family. Its volume is then
  // equal to the width of the cell, which is what the test measures.
  manager->AssociateElementParameterToFamilyParameter(rail->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM),
                                                      manager->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM));
  drawing.Commit();
  const auto type = changed([&] { return as<FamilySymbol>(*drawn->LoadFamily(document)->get_Symbols()->begin()); });
  for (const double width : {20.0, 7.0}) {
    // The first round takes the undivided wall of 20. The second cuts it at 7, so that the first
    // cell is narrower than before.
    if (width < 20) changed([&] { grid->AddGridLine(false, {width, 0, 5}, false); });
    const Ref<Element> panel = changed([&] { return grid->ChangePanelType(grid->GetPanel({}, {}), type); });
    EXPECT_NEAR(static_cast<const eng::FamilyInstance&>(panel->native()).getVolume(), width, 1e-3);
  }
}

// A hipped roof of glass: four planes, each with a grid, and no area lost.
TEST_F(CurtainGrids, RoofsAreGlazedPlaneByPlane) {
  // The array is kept, as the slope of a single eave is changed through it later.
  const auto eaves = New<ModelCurveArray>();
  const auto roof = changed([&] { return newGlassRoof(eaves); });
  ASSERT_TRUE(roof->get_CurtainGrids());
  EXPECT_EQ(roof->get_CurtainGrids()->get_Size(), 4);
  // Four planes of equal slope cover 600 in plan, which is 750 along the slopes.
  EXPECT_NEAR(areaOf(roof), 30 * 20 / 0.8, 1e-3);
  const ElementId panel = at(at(roof->get_CurtainGrids(), 0)->get_Panels(), 0)->get_Id();
  // One plane gets flatter, which moves its borders with the neighbours. The grids must be fitted
  // to the new planes and not made again, so the panel keeps its id.
  changed([&] { roof->set_SlopeAngle(eaves->get_Item(0), std::atan(0.5)); });
  EXPECT_TRUE(document->get_Element(panel));
  EXPECT_EQ(roof->get_CurtainGrids()->get_Size(), 4);
  // The first type is not glazed. The grids become null, not an empty set, and their panels are
  // deleted.
  changed([&] { roof->set_RoofType(at(document->get_RoofTypes(), 0)); });
  EXPECT_FALSE(roof->get_CurtainGrids());
  EXPECT_FALSE(document->get_Element(panel));
}

// A flat roof is glazed along its sides, however the house stands.
TEST_F(CurtainGrids, FlatRoofsAreGlazedAlongTheHouse) {
  Ref<RoofType> glass;
  for (const auto& type : document->get_RoofTypes()) glass = type;
  // Builds the same roof of 30 by 20 turned about the origin, and returns how many panels it has
  // and the area of the least. No eave gets a slope, so the sum is the plain 600.
  const auto countAt = [&](double angle) {
    const auto roof = changed([&] {
      std::vector<XYZ> corners;
      for (const XYZ& p : {XYZ(0, 0, 0), XYZ(30, 0, 0), XYZ(30, 20, 0), XYZ(0, 20, 0)})
        corners.push_back(Transform::Rotation({}, {0, 0, 1}, angle)->OfPoint(p));
      return create->NewFootPrintRoof(loopOf(corners), level, glass, New<ModelCurveArray>());
    });
    std::vector<double> areas;
    for (const Ref<CurtainGrid>& g : roof->get_CurtainGrids())
      for (const Ref<Element>& p : g->get_Panels())
        areas.push_back(p->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble());
    std::sort(areas.begin(), areas.end());
    EXPECT_NEAR(std::accumulate(areas.begin(), areas.end(), 0.0), 600, 1e-3);
    return std::pair(areas.size(), areas.front());
  };
  const auto [count, least] = countAt(0);
  // With a single panel the comparison below would say nothing about the direction of the lines.
  EXPECT_GT(count, 1U);
  // Were the lines laid along the axes of the model, a turned roof would have other cells at its
  // borders, and both the count and the least area would differ.
  for (const double angle : {0.3, 0.7, -0.5}) {
    const auto [turned, smallest] = countAt(angle);
    EXPECT_EQ(turned, count) << angle;
    EXPECT_NEAR(smallest, least, 1e-3) << angle;
  }
}

// Openings know their roof, shafts do not: both cut the glass, wherever they go.
TEST_F(CurtainGrids, OpeningsAndShaftsCutGlazedRoofs) {
  const auto roof = changed([&] { return newGlassRoof(); });
  // The whole is 750, and a hole of 4 by 3 in plan takes 15 from it along the slope.
  const double whole = 30 * 20 / 0.8, hole = 4 * 3 / 0.8;
  const auto opening = changed([&] { return create->NewOpening(roof, rectangle({13, 103, 0}, {17, 106, 0}), false); });
  EXPECT_NEAR(areaOf(roof), whole - hole, 1e-3);
  EXPECT_NEAR(roof->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(), whole - hole, 1e-3);
  // The shaft is given a level and no roof. It lies on the other side of the ridge, which runs at
  // y 110, so it cuts another plane than the opening does.
  const auto shaft = changed([&] { return create->NewOpening(level, nullptr, rectangle({13, 114, 0}, {17, 117, 0})); });
  EXPECT_NEAR(areaOf(roof), whole - 2 * hole, 1e-3);
  const std::string before = pictureOf(document->native());
  // The shaft now spans y 108.5 to 111.5, half on each side of the ridge. Both planes are equally
  // steep, so the loss is 15 as before, but shared by two grids.
  changed([&] { ElementTransformUtils::MoveElement(document, shaft->get_Id(), {0, -5.5, 0}); });  // over the ridge
  EXPECT_NEAR(areaOf(roof), whole - 2 * hole, 1e-3);
  // Fifty along, the shaft is beside the roof, and only the opening still cuts.
  changed([&] { ElementTransformUtils::MoveElement(document, shaft->get_Id(), {50, 0, 0}); });
  EXPECT_NEAR(areaOf(roof), whole - hole, 1e-3);
  // Two moves were made since the picture was taken, so two steps lead back to it.
  document->native().undo();
  document->native().undo();
  EXPECT_TRUE(pictureOf(document->native()) == before);
  EXPECT_NEAR(areaOf(roof), whole - 2 * hole, 1e-3);
  eng::ADocument& opened = host.newDocument();
  // Written to an image and opened again, the roof must still have both holes.
  eng::DocumentFile::openImage(opened, eng::DocumentFile::image(document->native()));
  EXPECT_NEAR(areaOf(as<FootPrintRoof>(Document::of(opened)->get_Element(roof->get_Id()))), whole - 2 * hole, 1e-3);
  // Both go in one change, and the glass must close over each of them.
  changed([&] {
    document->Delete(opening->get_Id());
    document->Delete(shaft->get_Id());
  });
  EXPECT_NEAR(areaOf(roof), whole, 1e-3);
}

// One bar stands below the opening and one above it; they are still one mullion.
TEST_F(CurtainGrids, MullionsStandOnBothSidesOfAnOpening) {
  const auto roof = changed([&] { return newGlassRoof(); });
  // Without lines or bars each plane is a single panel, so the box of the first panel is that of
  // the plane.
  setBars(roof, {});
  // Finds the plane that rises from the eave at y 100 to the ridge at 110. The planes at the two
  // ends also begin near 100, but reach on to about 120, and the one opposite begins at the ridge.
  const auto isBelow = [](const Ref<CurtainGrid>& g) {
    return std::abs(at(g->get_Panels(), 0)->get_BoundingBox(nullptr)->get_Min().get_Y() - 100) < 0.5 &&
           at(g->get_Panels(), 0)->get_BoundingBox(nullptr)->get_Max().get_Y() < 111;
  };
  Ref<CurtainGrid> own;
  for (const Ref<CurtainGrid>& g : roof->get_CurtainGrids())
    if (isBelow(g)) own = g;
  ASSERT_TRUE(own);
  const auto mullion = as<Mullion>(changed([&] {
    // Five in from the eave the roof is 5 * 0.75 = 3.75 high, so the point lies on the plane.
    const auto upright = own->AddGridLine(false, {15, 105, 3.75}, false);
    return at(upright->AddMullions(upright->get_FullCurve(), bar, false), 0);
  }));
  const auto measure = [&](BuiltInParameter p) { return mullion->get_Parameter(p)->AsDouble(); };
  // Looks the mullion up by its id at each call, so the volume is that of its present shape.
  const auto volume = [&] { return document->native().at<eng::Mullion>(mullion->get_Id()).getVolume(); };
  const double whole = measure(BuiltInParameter::CURVE_ELEM_LENGTH), solid = volume();
  // From eave to ridge it is 10 in plan, 12.5 along the slope. The tolerance leaves room for what
  // the ends take away.
  EXPECT_NEAR(whole, 10 / 0.8, 0.2);
  const auto opening = changed([&] { return create->NewOpening(roof, rectangle({13, 103, 0}, {17, 106, 0}), false); });
  // The opening is 3 deep in plan and takes 3.75 from the length. The volume goes down in the same
  // proportion, to about 0.7 of what it was.
  EXPECT_NEAR(measure(BuiltInParameter::CURVE_ELEM_LENGTH), whole - 3 / 0.8, 1e-6);
  EXPECT_NEAR(volume(), solid * (1 - 3 / 0.8 / whole), 1e-5);
  // The location curve still runs through the opening, so it must not be used to measure how much
  // bar there is.
  EXPECT_NEAR(mullion->get_LocationCurve()->get_Length(), whole, 1e-6);
  changed([&] { document->Delete(opening->get_Id()); });
  EXPECT_NEAR(volume(), solid, 1e-9);
  // The bar stands at 15. The openings from 11 to 15 and from 15 to 19 touch its line from either
  // side and must leave it whole.
  for (const double left : {11.0, 15.0}) {  // on its edge, they hold the glass beside it
    const auto beside = changed([&] {
      return create->NewOpening(roof, rectangle({left, 103, 0}, {left + 4, 106, 0}), false);
    });
    EXPECT_NEAR(volume(), solid, 1e-9);
    changed([&] { document->Delete(beside->get_Id()); });
  }
}

// On the ridge and the hips, the bars of two faces share the corner: no volume is there twice.
TEST_F(CurtainGrids, BarsShareTheRidgesOfRoofs) {
  const auto roof = changed([&] { return newGlassRoof(); });
  setBars(roof, bar->get_Id());
  const eng::ADocument& d = document->native();
  std::vector<const eng::Mullion*> bars;
  for (const eng::CGDriver* g : eng::CGDriver::gridsOf(*d.find(roof->get_Id())))
    for (const eng::Mullion* m : g->getMullions()) bars.push_back(m);
  // The shape of a mullion is an instance of a solid that is kept elsewhere, so the solid has to
  // be brought to its place before two of them can be compared. A shape built otherwise would make
  // std::get throw.
  const auto solidOf = [](const eng::Mullion& m) {
    const eng::geo::RepPtr shape = m.getGeometry();
    const auto& in = std::get<eng::geo::Instance>(shape->nodes[0].shape);
    return std::get<eng::geo::SolidPtr>(in.rep->nodes[0].shape)->transformed(in.trf);
  };
  int shared = 0;
  for (const eng::Mullion* a : bars)
    for (const eng::Mullion* b : bars) {
      // Comparing the ids takes each pair once and no bar with itself. Bars with the same location
      // are those of two planes along one common edge.
      if (!(a->id() < b->id()) || !a->getLocation().IsAlmostEqualTo(b->getLocation())) continue;
      ++shared;
      const auto both = combine(*solidOf(*a), std::array{solidOf(*b)}, eng::geo::Combine::intersect);
      // An intersection without faces is empty and counts as 0; its mass is asked for only if
      // there are faces.
      EXPECT_NEAR(both->faces() ? both->mass().volume : 0, 0, 1e-6);
      // One bar giving up its whole volume to the other would also avoid an overlap, so this makes
      // sure that something is left of it.
      EXPECT_GT(b->getVolume(), 0);
    }
  // A hipped roof has one ridge and four hips, and each has one pair. Fewer would mean that the
  // loop above has compared too little.
  EXPECT_EQ(shared, 5);
}

// In roofs and on faces, too, a wall can take the place of a panel. In a sloping cell it lies there.
TEST_F(CurtainGrids, WallsFillSlopingCells) {
  const auto roof = changed([&] { return newGlassRoof(); });
  const Ref<DB::WallType> plain = wallType;
  const double width = plain->get_Width();
  for (const Ref<CurtainGrid>& g : roof->get_CurtainGrids()) {
    // Walls in cells end where mullions begin. Without the bars the wall fills the whole cell, and
    // its volume can be worked out from the area of the glass.
    changed([&] {
      for (const Ref<Element>& m : g->get_Mullions()) document->Delete(m->get_Id());
    });
    const Ref<Element> glass = at(g->get_Panels(), 0);
    // Area and box are read first, since the glass is gone once the wall takes its place.
    const double area = glass->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
    const auto box = glass->get_BoundingBox(nullptr);
    const auto solid = as<Wall>(changed([&] { return g->ChangePanelType(glass, plain); }));
    ASSERT_TRUE(solid);
    EXPECT_NEAR(solid->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(), area * width, 1e-3);
    const auto around = solid->get_BoundingBox(nullptr);
    // The wall is thicker than the glass, so the corners of the boxes may differ by its width, but
    // not by more than twice that. An upright wall in the sloping cell would miss them.
    const auto reaches = [&](const XYZ& a, const XYZ& b) { EXPECT_LT(a.DistanceTo(b), 2 * width); };
    reaches(around->get_Min(), box->get_Min());
    reaches(around->get_Max(), box->get_Max());
  }
  const auto plane = changed([&] { return newWall({0, 60, 0}, {12, 60, 0}); });
  const auto references = HostObjectUtils::GetSideFaces(plane, ShellLayerType::Exterior);
  const auto faces = New<FaceArray>();
  faces->Append(as<Face>(plane->GetGeometryObjectFromReference(references[0])));
  const auto system = changed(
      [&] { return create->NewCurtainSystem(faces, at(document->get_CurtainSystemTypes(), 0)); });
  // The same on a system that lies on the face of a plain wall, 12 long and 20 high.
  const auto own = at(system->get_CurtainGrids(), 0);
  const auto solid = as<Wall>(changed([&] { return own->ChangePanelType(at(own->get_Panels(), 0), plain); }));
  const double volume = solid->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble();
  EXPECT_NEAR(volume, 12 * 20 * width / 2, 1e-3);  // the other half would stand in the wall behind it
}

TEST_F(CurtainGrids, WhatStoodInAWallGoesWhenThatBecomesACurtain) {
  const auto plain = changed([&] { return newWall({0, 60, 0}, {12, 60, 0}); });
  const ElementId door = changed([&] { return newDoor(plain, {4, 60, 0})->get_Id(); });
  // The door needs a solid wall around it, so the change of type deletes it, and no new one is
  // accepted afterwards.
  changed([&] { plain->set_WallType(curtain); });
  EXPECT_FALSE(document->get_Element(door));
  changed([&] { EXPECT_THROW(newDoor(plain, {4, 60, 0}), InvalidOperationException); });
  const auto box = plain->get_BoundingBox(nullptr);
  // The box ends at y 60, on the line of the wall, and keeps the height of 20.
  EXPECT_TRUE(box->get_Max().IsAlmostEqualTo({12, 60, 20}));
}

// Grids are added and removed by the face they lie on, and the system itself outlives both its
// last face and the wall.
TEST_F(CurtainGrids, SystemsLieOnFaces) {
  const Ref<Wall> plain = changed([&] { return newWall({0, 60, 0}, {12, 60, 0}); });
  const auto sides = HostObjectUtils::GetSideFaces(plain, ShellLayerType::Exterior);
  const auto face = as<Face>(plain->GetGeometryObjectFromReference(sides[0]));
  const auto type = at(document->get_CurtainSystemTypes(), 0);
  const auto faces = New<FaceArray>();
  faces->Append(face);
  const auto system = changed([&] { return create->NewCurtainSystem(faces, type); });
  ASSERT_TRUE(system->get_CurtainGrids());
  EXPECT_EQ(system->get_CurtainGrids()->get_Size(), 1);
  const auto own = at(system->get_CurtainGrids(), 0);
  EXPECT_EQ(own->get_NumPanels(), 1);
  changed([&] {
    // Adding a face that has a grid changes nothing, so only the inner side counts and there are
    // two grids, not three.
    system->AddCurtainGrid(sides[0]);  // it is there
    system->AddCurtainGrid(HostObjectUtils::GetSideFaces(plain, ShellLayerType::Interior)[0]);
  });
  EXPECT_EQ(system->get_CurtainGrids()->get_Size(), 2);
  changed([&] { system->RemoveCurtainGrid(sides[0]); });
  EXPECT_EQ(system->get_CurtainGrids()->get_Size(), 1);
  const auto references = New<ReferenceArray>();
  references->Append(sides[0]);
  // The overload for references lays systems on masses. For the face of a wall it throws nothing
  // and returns an empty set.
  EXPECT_TRUE(changed([&] { return create->NewCurtainSystem(references, type); })->get_IsEmpty());  // no mass
  // The wall takes the remaining grid with it. The system is still there, and has null for its
  // grids.
  changed([&] { document->Delete(plain->get_Id()); });
  EXPECT_FALSE(system->get_CurtainGrids());
  changed([&] {
    const Ref<CurtainSystemType> other = as<CurtainSystemType>(type->Duplicate("Other"));
    document->Delete(other->get_Id());
    // The type has been deleted although it is still held here. The wall of these faces is gone
    // too, but it is the type that the message names.
    const auto refusal = thrownBy<ArgumentException>([&] { create->NewCurtainSystem(faces, other); });
    EXPECT_EQ(refusal.get_Message(), "The input CurtainSystem type is invalid!");
  });
}

// Who lays a system on a wall of a row lays one on each, with all its parts, and not only its grid.
TEST_F(CurtainGrids, SystemsLieOnEachWallOfARow) {
  const Ref<Wall> plain = changed([&] { return newWall({0, 60, 0}, {12, 60, 0}); });
  // Three walls, 20 apart, at y 60, 80 and 100.
  changed([&] {
    LinearArray::Create(document, first<ViewPlan>(), plain->get_Id(), 3, {0, 20, 0}, ArrayAnchorMember::Second);
  });
  const auto faces = New<FaceArray>();
  faces->Append(as<Face>(
      plain->GetGeometryObjectFromReference(HostObjectUtils::GetSideFaces(plain, ShellLayerType::Exterior)[0])));
  const auto system = changed(
      [&] { return create->NewCurtainSystem(faces, at(document->get_CurtainSystemTypes(), 0)); });
  // The line is added on one wall after the systems are laid, and must appear on the two others as
  // well: two panels each.
  changed([&] { at(system->get_CurtainGrids(), 0)->AddGridLine(true, {6, 60, 4}, false); });
  int count = 0;
  // Goes through the systems in the engine, since only the first is known by name here. A failed
  // ASSERT leaves just this lambda, before the count, so the total below would fail as well.
  document->native().elements().each(eng::classOf<eng::CurtaSystem>(), [&](const eng::Element& e) {
    const auto grids = as<CurtainSystem>(document->get_Element(e.id()))->get_CurtainGrids();
    ASSERT_TRUE(grids);
    EXPECT_EQ(grids->get_Size(), 1);
    EXPECT_EQ(at(grids, 0)->get_NumPanels(), 2);
    ++count;
  });
  EXPECT_EQ(count, 3);
}

// A system that has lost its faces lies nowhere: the row in which it stands goes without asking for it.
TEST_F(CurtainGrids, EmptySystemsKeepNoRowFromMoving) {
  const Ref<Wall> plain = changed([&] { return newWall({0, 60, 0}, {12, 60, 0}); });
  const Ref<Reference> side = HostObjectUtils::GetSideFaces(plain, ShellLayerType::Exterior)[0];
  const auto faces = New<FaceArray>();
  faces->Append(as<Face>(plain->GetGeometryObjectFromReference(side)));
  const auto system = changed(
      [&] { return create->NewCurtainSystem(faces, at(document->get_CurtainSystemTypes(), 0)); });
  // The wall and its system go into the array together, three times around the vertical axis.
  const Ref<RadialArray> fan = changed([&] {
    return RadialArray::Create(document, first<ViewPlan>(), std::vector{plain->get_Id(), system->get_Id()}, 3,
                               Line::get_Unbound({}, {0, 0, 1}), 1, ArrayAnchorMember::Second);
  });
  // The system loses its only face while it is a member of the array, so from now on it has no
  // place that could be asked for.
  changed([&] { system->RemoveCurtainGrid(side); });
  std::vector<ElementId> walls{plain->get_Id()};
  // The copies include systems as well as walls; only the walls have a location curve to measure.
  for (const Ref<Element>& copy : fan->get_CopyMembers())
    if (as<Wall>(copy)) walls.push_back(copy->get_Id());
  ASSERT_EQ(walls.size(), 3u);
  const auto middleOf = [&](ElementId id) {
    return as<LocationCurve>(document->get_Element(id)->get_Location())->get_Curve()->Evaluate(0.5, true);
  };
  std::vector<XYZ> before;
  for (const ElementId id : walls) before.push_back(middleOf(id));
  // The whole row moves at once, and each wall must go by exactly the 1000 and keep its angle to
  // the others.
  changed([&] { ElementTransformUtils::MoveElements(document, walls, {1000, 0, 0}); });
  for (std::size_t i = 0; i < 3; ++i) EXPECT_TRUE(middleOf(walls[i]).IsAlmostEqualTo(before[i] + XYZ(1000, 0, 0))) << i;
}

// Whoever picks everything moves a wall, the system on its face, and the lines of that.
TEST_F(CurtainGrids, SystemsGoWithTheirWall) {
  const Ref<Wall> plain = changed([&] { return newWall({0, 60, 0}, {12, 60, 0}); });
  const auto faces = New<FaceArray>();
  faces->Append(as<Face>(
      plain->GetGeometryObjectFromReference(HostObjectUtils::GetSideFaces(plain, ShellLayerType::Exterior)[0])));
  const auto system = changed(
      [&] { return create->NewCurtainSystem(faces, at(document->get_CurtainSystemTypes(), 0)); });
  const auto grid = at(system->get_CurtainGrids(), 0);
  const auto line = changed([&] { return grid->AddGridLine(true, {6, 60, 4}, false); });
  const Ref<Curve> before = line->get_FullCurve();
  changed([&] {
    // The line and the panel already go with the wall that carries them. Picked together with it,
    // they must still move by 1000 and not by 2000.
    ElementTransformUtils::MoveElements(
        document, {plain->get_Id(), line->get_Id(), at(grid->get_Panels(), 0)->get_Id()}, {1000, 0, 0});
  });
  const XYZ way = line->get_FullCurve()->Evaluate(0.5, true) - before->Evaluate(0.5, true);
  EXPECT_TRUE(way.IsAlmostEqualTo({1000, 0, 0}));
  const auto upright = changed([&] { return grid->AddGridLine(false, {1003, 60, 4}, false); });
  changed([&] {
    // Mirrored at x 500, the line at 1003 comes to 2 * 500 - 1003 = -3.
    ElementTransformUtils::MirrorElement(document, plain->get_Id(), New<DB::Plane>(XYZ(1, 0, 0), XYZ(500, 0, 0)));
  });
  EXPECT_NEAR(upright->get_FullCurve()->Evaluate(0.5, true).get_X(), -3, 1e-6);
  const auto systems = [&] { return document->native().elements().idsOf(eng::classOf<eng::CurtaSystem>()).size(); };
  // Counted just before the copy, so whatever the mirroring has done does not matter. The copied
  // wall must bring one system along.
  const auto alone = systems();
  changed([&] { ElementTransformUtils::CopyElement(document, plain->get_Id(), {0, 100, 0}); });
  EXPECT_EQ(systems(), alone + 1);
}

// Where walls meet, their faces end earlier or later: nobody has touched the wall itself, nor the system on it.
TEST_F(CurtainGrids, SystemsFollowTheNeighboursOfTheirWall) {
  const Ref<Wall> plain = changed([&] { return newWall({0, 60, 0}, {12, 60, 0}); });
  const auto type = at(document->get_CurtainSystemTypes(), 0);
  // Fetches the face anew each time. One kept from before would still have the area it had before
  // the neighbour came.
  const auto faceOf = [&](ShellLayerType side) {
    return as<Face>(plain->GetGeometryObjectFromReference(HostObjectUtils::GetSideFaces(plain, side)[0]));
  };
  const auto faces = New<FaceArray>();
  faces->Append(faceOf(ShellLayerType::Exterior));
  faces->Append(faceOf(ShellLayerType::Interior));
  const auto system = changed([&] { return create->NewCurtainSystem(faces, type); });
  const auto glazed = [&] {
    double area = 0;
    for (const Ref<CurtainGrid>& g : system->get_CurtainGrids())
      for (const Ref<Element>& p : g->get_Panels())
        area += p->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
    return area;
  };
  // The glass must cover both sides of the wall exactly as they are now. Returns the area of the
  // outer side, so that the states can be compared with each other.
  const auto expectWhole = [&](const char* when) {
    const double outside = faceOf(ShellLayerType::Exterior)->get_Area();
    EXPECT_NEAR(glazed(), outside + faceOf(ShellLayerType::Interior)->get_Area(), 1e-3) << when;
    return outside;
  };
  const double alone = expectWhole("alone");
  const Ref<Wall> next = changed([&] { return newWall({12, 60, 0}, {20, 80, 0}); });
  const double joined = expectWhole("joined");
  // Makes sure that the neighbour has really changed the face; otherwise the checks would pass
  // even if the system followed nothing.
  EXPECT_GT(std::abs(joined - alone), 1);
  changed([&] { as<LocationCurve>(next->get_Location())->set_Curve(Line::get_Bound({12, 60, 0}, {12, 80, 0})); });
  expectWhole("turned");
  changed([&] { document->Delete(next->get_Id()); });
  EXPECT_NEAR(expectWhole("alone again"), alone, 1e-9);
  // This wall runs through from y 50 to 70, so the plain one ends at its side and loses some of
  // its face.
  const Ref<Wall> passing = changed([&] { return newWall({12, 50, 0}, {12, 70, 0}); });
  EXPECT_LT(expectWhole("ending at one that goes on"), alone - 1);
  changed([&] { document->Delete(passing->get_Id()); });
  EXPECT_NEAR(expectWhole("and alone once more"), alone, 1e-9);
  // These two take back the deletion of the passing wall and its making, which leads to the state
  // after the first neighbour was deleted.
  document->native().undo();
  document->native().undo();
  // The next three steps lead to the turned, the joined and the lonely wall. The area of the
  // turned one was not kept, so 0 means that only the glass is compared with the faces.
  for (const double before : {0.0, joined, alone}) {
    document->native().undo();
    const double now = expectWhole("undone");
    if (before > 0) { EXPECT_NEAR(now, before, 1e-9); }
  }
}

// The panels themselves are as they were: their shapes follow from the face on which they lie.
TEST_F(CurtainGrids, PanelsOfSystemsAreWholeAgainWhenAnOpeningIsUndone) {
  const Ref<Wall> plain = changed([&] { return newWall({0, 60, 0}, {24, 60, 0}); });
  const auto faces = New<FaceArray>();
  faces->Append(as<Face>(
      plain->GetGeometryObjectFromReference(HostObjectUtils::GetSideFaces(plain, ShellLayerType::Exterior)[0])));
  const auto system = changed(
      [&] { return create->NewCurtainSystem(faces, at(document->get_CurtainSystemTypes(), 0)); });
  // The line at 9 makes two panels, so that the opening to come will cut both.
  changed([&] { at(system->get_CurtainGrids(), 0)->AddGridLine(false, {9, 60, 4}, false); });
  // Adds up the material of the panels, which comes from their shapes. A shape left over from
  // before the undo would show here.
  const auto volume = [&] {
    double sum = 0;
    for (const Ref<Element>& p : at(system->get_CurtainGrids(), 0)->get_Panels())
      for (const eng::MaterialQuantity& q : p->native().getMaterialQuantities()) sum += q.volume;
    return sum;
  };
  const double whole = volume();
  // A curtain wall inside the plain one, from 6 to 12 and 6 high. It takes 36 of the 24 * 20 =
  // 480, which is 7.5 percent and so more than the 5 asked for below.
  changed([&] { create->NewWall(Line::get_Bound({6, 60, 0}, {12, 60, 0}), curtain, level, 6, 2, false, false); });
  EXPECT_LT(volume(), whole * 0.95);
  document->native().undo();
  EXPECT_NEAR(volume(), whole, 1e-9);
  // The way forward has to cut the panels again, just as the undo made them whole.
  document->native().redo();
  EXPECT_LT(volume(), whole * 0.95);
}

// A block with one round side, glazed all around.
TEST_F(CurtainGrids, SystemsWrapMasses) {
  eng::ADocument& drawing = host.newDocument();
  {
    // The mass is drawn in a document of its own, and this transaction ends with the block, before
    // the family is loaded.
    eng::Transaction t(drawing, "New family");
    t.start();
    eng::addFamilyContent(drawing, BuiltInCategory::OST_Mass);
    const auto draws = Document::of(drawing)->get_FamilyCreate();
    const auto plane = draws->NewSketchPlane(New<DB::Plane>(XYZ(0, 0, 1), XYZ(0, 0, 3)));
    const XYZ corners[]{{0, 0, 3}, {20, 0, 3}, {20, 10, 3}, {0, 10, 3}};
    const auto outline = New<ReferenceArray>();
    const auto add = [&](const Ref<Curve>& c) {
      outline->Append(draws->NewModelCurve(c, plane)->get_GeometryCurve()->get_Reference());
    };
    // Three straight sides; the fourth, from the last corner back to the first, is an arc through
    // (-5, 5), half a circle with a radius of 5.
    for (int i = 0; i < 3; ++i) add(Line::get_Bound(corners[i], corners[i + 1]));
    add(application->get_Create()->NewArc(corners[3], corners[0], {-5, 5, 3}));
    draws->NewExtrusionForm(true, outline, {0, 0, 8});
    t.commit();
  }
  const auto family = changed([&] { return Document::of(drawing)->LoadFamily(document); });
  const auto mass = changed([&] {
    return create->NewFamilyInstance({0, 100, 0}, as<FamilySymbol>(*family->get_Symbols()->begin()), level,
                                     Structure::StructuralType::NonStructural);
  });
  const auto options = New<Options>();
  // The faces are handed over by reference below, so the geometry has to be asked for with
  // references.
  options->set_ComputeReferences(true);
  const auto faces = New<ReferenceArray>();
  // A std::function, as the lambda calls itself: the solids of a placed family lie inside an
  // instance, whose geometry is gone through in the same way.
  const std::function<void(const Ref<GeometryElement>&)> collect = [&](const Ref<GeometryElement>& shape) {
    for (const Ref<GeometryObject>& o : shape->get_Objects())
      if (const auto placed = as<GeometryInstance>(o)) collect(placed->get_SymbolGeometry());
      else if (const auto solid = as<Solid>(o))
        for (const Ref<Face>& face : solid->get_Faces()) faces->Append(face->get_Reference());
  };
  collect(mass->get_Geometry(options));
  // Top, bottom, three flat sides and the round one.
  ASSERT_EQ(faces->get_Size(), 6);
  const auto type = at(document->get_CurtainSystemTypes(), 1);  // with lines and mullions
  const auto systems = changed([&] { return create->NewCurtainSystem(faces, type); });
  // Six faces of one mass make one system with six grids, not six systems.
  ASSERT_EQ(systems->get_Size(), 1);
  const auto own = as<CurtainSystem>(at(systems, 0));
  EXPECT_EQ(own->get_CurtainGrids()->get_Size(), 6);
  // First where it stands, then 7 higher: the glass must have gone up with the mass, which the
  // boxes below check panel by panel.
  for (const double up : {0.0, 7.0}) {
    changed([&] { ElementTransformUtils::MoveElement(document, mass->get_Id(), {0, 0, up}); });
    double area = 0;
    for (const Ref<CurtainGrid>& g : own->get_CurtainGrids())
      for (const Ref<Element>& p : g->get_Panels()) {
        area += p->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
        const auto box = p->get_BoundingBox(nullptr), whole = mass->get_BoundingBox(nullptr);
        EXPECT_GT(box->get_Min().get_Z(), whole->get_Min().get_Z() - 0.1);
        EXPECT_LT(box->get_Max().get_Z(), whole->get_Max().get_Z() + 0.1);
      }
    // Half the circle has an area of about 39.3, and the round side is 5 * pi long and 8 high,
    // about 125.7. With top, bottom and the flat sides that makes about 1004, and a tenth of the
    // round side is allowed for the chords.
    const double halfCircle = 25 * std::numbers::pi / 2, side = 5 * std::numbers::pi * 8;
    EXPECT_NEAR(area, 2 * (200 + halfCircle) + (20 + 10 + 20) * 8 + side, side * 0.1);  // panels stand on chords
  }
}

}  // namespace
