/*
 * Checks placed bars together with what surrounds them: walls, slabs and columns as hosts, covers,
 * groups, assemblies, openings and views. Most tests build a small concrete model, change either
 * the bars or their host, and then look at counts, lengths and extents that can be worked out by
 * hand. Changes to the model run through changed, and several tests go on to undo or delete
 * elements to see which handles stay usable. Others pin down how calls fail, down to the parameter
 * name and the message in the exception.
 */
#include <numbers>
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/concreteModel.h"
#include "interface/testing/warnings.h"

namespace Vantrel::Tarsil::DB::Structure {
namespace {

using namespace Exceptions;
// It adds nothing to the model; it gives these tests a suite name of their own.
struct Bars : ConcreteModel {};

// A precast wall is delivered with its bars: two with unlike bars are not alike.
TEST_F(Bars, BelongToPrecastPieces) {
  // Builds a wall at the given y with one upright bar that starts at height 5 and ends at top, and
  // joins both into an assembly. The bar's length is thus the one thing that can differ between
  // two pieces, apart from their place.
  const auto precast = [&](double y, double top) {
    const Ref<Wall> wall = changed([&] { return newConcreteWall({0, y, 0}, {20, y, 0}); });
    const Ref<Rebar> bars = changed([&] { return newBars(wall, {1, 0, 0}, {{10, y, 5}, {10, y, top}}); });
    return changed([&] {
      return AssemblyInstance::Create(document, {wall->get_Id(), bars->get_Id()}, BuiltInCategory::OST_Walls);
    });
  };
  // The first two have bars 3 feet long, the third a bar of 2 feet.
  const auto a = precast(0, 8), b = precast(50, 8), c = precast(100, 7);
  EXPECT_EQ(a->GetMemberIds().size(), 2u);
  // Like pieces share one assembly type although they stand 50 feet apart; the shorter bar is
  // enough to give the third a type of its own.
  EXPECT_EQ(a->GetTypeId(), b->GetTypeId());
  EXPECT_FALSE(a->GetTypeId() == c->GetTypeId());
}

TEST_F(Bars, FollowEachOtherAsTheirRuleSays) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  const Ref<Rebar> bars = changed([&] { return newBars(wall, {1, 0, 0}, {{10, 0, 5}, {10, 0, 8}}); });
  EXPECT_EQ(bars->get_Quantity(), 1);
  // A single bar is not spread along anything, so it has no path, and the array length below
  // cannot be set.
  EXPECT_FALSE(bars->get_DistributionPath());
  EXPECT_THROW(changed([&] { bars->set_ArrayLength(3); }), InvalidOperationException);
  // The spacing is an upper limit: 2.2 / 0.5 = 4.4 gaps are rounded up to 5, which makes 6
  // positions, 2.2 / 5 = 0.44 apart.
  changed([&] { bars->SetLayoutAsMaximumSpacing(0.5, 2.2, true, true, true); });
  EXPECT_EQ(bars->get_NumberOfBarPositions(), 6);
  EXPECT_NEAR(bars->get_Parameter(BuiltInParameter::REBAR_ELEM_BAR_SPACING)->AsDouble(), 0.44, 1e-9);
  EXPECT_NEAR(bars->get_DistributionPath()->get_Length(), 2.2, 1e-9);
  // Leaving out the first bar lowers the quantity to 5. Its position still counts among the six.
  changed([&] { bars->set_IncludeFirstBar(false); });
  EXPECT_EQ(bars->get_Quantity(), 5);
  // Clear spacing is measured between the surfaces of the bars, so a gap takes 0.5 and a bar's
  // thickness, about 0.542. Only 4 such gaps fit into 2.2, which makes 5 bars.
  changed([&] { bars->SetLayoutAsMinimumClearSpacing(0.5, 2.2, true, true, true); });
  EXPECT_EQ(bars->get_NumberOfBarPositions(), 5);
  // Here the array length is the result: 5 bars have 4 gaps of 0.25 between them.
  changed([&] { bars->SetLayoutAsNumberWithSpacing(5, 0.25, true, true, true); });
  EXPECT_NEAR(bars->get_ArrayLength(), 1, 1e-9);
  EXPECT_THROW(changed([&] { bars->SetLayoutAsFixedNumber(0, 1, true, true, true); }), ArgumentException);
  changed([&] { bars->SetLayoutAsMaximumSpacing(1e-9, 2, true, true, true); });  // too many: none are laid
  EXPECT_EQ(bars->get_Quantity(), 0);
  // Five changes went through since the single bar was made. The two refused ones left nothing to
  // undo, so five steps lead back to it.
  for (int i = 0; i < 5; ++i) document->native().undo();
  EXPECT_EQ(bars->get_Quantity(), 1);
}

// They are in a group of their own beside it.
TEST_F(Bars, LieInTheWallOfTheirPlace) {
  // Puts the given elements into one new group. Its result is an element too, so groups can be
  // nested.
  const auto grouped = [&](std::initializer_list<Ref<Element>> members) {
    return changed([&] {
      const auto set = New<ElementSet>();
      for (const Ref<Element>& e : members) set->Insert(e);
      return document->get_Create()->NewGroup(set);
    });
  };
  const Ref<Wall> wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  const Ref<Rebar> bars = changed([&] { return newUs(wall); });
  // The bars sit in an inner group without their host, and the wall lies next to that group in the
  // outer one.
  const Ref<Group> house = grouped({grouped({bars}), wall});
  // This copy, the placement and the move each have to keep bars and wall together, though they
  // are in different groups.
  changed([&] { ElementTransformUtils::CopyElement(document, house->get_Id(), {0, 500, 0}); });
  changed([&] { document->get_Create()->PlaceGroup(XYZ(10, 900, 0), house->get_GroupType()); });
  changed([&] { ElementTransformUtils::MoveElement(document, wall->get_Id(), {3, 0, 0}); });
  int count = 0;
  document->native().each<eng::Rebar>([&](const eng::Rebar& each) {
    ++count;
    // The host is found through the bar's own id. If a copied bar still named the first wall, the
    // distances below would be off by hundreds of feet.
    const eng::geo::Extent own = each.getExtent(), concrete = document->native().find(each.hostId)->getExtent();
    EXPECT_NEAR(own.min.x - concrete.min.x, cover, 1e-6);
    EXPECT_NEAR(own.min.y - concrete.min.y, cover, 1e-6);
  });
  // The original, the copy and the placed group have one set of bars each; without this count, the
  // loop would also pass on an empty model.
  EXPECT_EQ(count, 3);
}

// Lines in plans and by themselves; where a view shows them as solids, these can be measured, but nothing refers to
// them.
TEST_F(Bars, AreSolidWhereAViewShowsThemSo) {
  const auto bars = changed([&] { return newUs(newConcreteWall({0, 0, 0}, {20, 0, 0})); });
  const auto space = first<View3D>();
  const auto options = New<Options>();
  // References are asked for, so finding none at the end says something about the bars and not
  // about the options.
  options->set_ComputeReferences(true);
  double volume = 0;
  int references = 0;
  // It calls itself for nested instances, which a plain lambda held in auto could not do by name;
  // hence the std::function. It adds to the totals above and never resets them.
  const std::function<void(const Ref<GeometryElement>&)> measure = [&](const Ref<GeometryElement>& shape) {
    for (const Ref<GeometryObject>& part : *shape->get_Objects())
      if (const auto instance = as<GeometryInstance>(part)) measure(instance->GetInstanceGeometry());
      else if (const auto solid = as<Solid>(part)) {
        volume += solid->get_Volume();
        for (const Ref<Face>& face : solid->get_Faces()) references += bool(face->get_Reference());
      }
  };
  measure(bars->get_Geometry(options));
  // Without a view there are lines and no solids, so the volume is exactly 0 and the second
  // measurement can add to the same total.
  EXPECT_EQ(volume, 0);
  changed([&] { bars->SetSolidInView(space, true); });
  options->set_View(space);
  measure(bars->get_Geometry(options));
  // Length of one bar times their number, and the area of a round section with diameter d.
  const double length = lengthOf(bars) * bars->get_Quantity(), area = std::numbers::pi * d * d / 4;
  EXPECT_NEAR(volume, length * area, 0.01 * length * area);
  EXPECT_EQ(references, 0);
}

TEST_F(Bars, NameWhatIsMissing) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  const std::vector<Ref<Curve>> curves{Line::get_Bound({10, 0, 5}, {10, 0, 8})};
  // Returns the parameter named by the exception when bars are created from the given arguments.
  // The two hooks are always null here, and since they are never the ones named, null is allowed
  // for them.
  const auto nameOf = [&](const Ref<Document>& doc, const Ref<RebarBarType>& type, const Ref<Element>& host,
                          const XYZ& norm, const std::vector<Ref<Curve>>& along) {
    return thrownBy<ArgumentNullException>([&] {
             Rebar::CreateFromCurves(doc, RebarStyle::Standard, type, nullptr, nullptr, host, norm, along,
                                     RebarHookOrientation::Left, RebarHookOrientation::Left, true, true);
           })
        .get_ParamName();
  };
  // Each line supplies one argument more than the line before, so together they fix the order of
  // the checks: with several missing, the first in the parameter list is named. A null curve
  // inside the list is reported as the list itself.
  EXPECT_EQ(nameOf(nullptr, nullptr, nullptr, nullptr, {nullptr}), "doc");
  EXPECT_EQ(nameOf(document, nullptr, nullptr, nullptr, {nullptr}), "barType");
  EXPECT_EQ(nameOf(document, bar, nullptr, nullptr, {nullptr}), "host");
  EXPECT_EQ(nameOf(document, bar, wall, nullptr, {nullptr}), "norm");
  EXPECT_EQ(nameOf(document, bar, wall, {1, 0, 0}, {nullptr}), "curves");

  const Ref<Rebar> bars = changed([&] { return newBars(wall, {1, 0, 0}, {{10, 0, 5}, {10, 0, 8}}); });
  // A property has no parameter to name, so the name is empty, unlike in the method above.
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { bars->set_Host(nullptr); }).get_ParamName(), "");
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {3, 0, 0}); });
  const auto refused = thrownBy<ArgumentOutOfRangeException>([&] { bars->set_Host(door); });
  // The two texts are joined so that a single comparison shows both to be empty.
  EXPECT_EQ(refused.get_ParamName() + refused.get_Message(), "");
  const Ref<Document> other = newProject();
  // A bar type of the right kind from another document: what is refused is where it belongs, not
  // what it is.
  const auto foreign = wrap<RebarBarType>(other->native().only<eng::RebarBarType>());
  EXPECT_TRUE(thrownBy<ArgumentException>([&] { bars->set_BarType(foreign); })
                  .get_Message()
                  .starts_with("Rebar type is not valid for this rebar."));
}

TEST_F(Bars, StayAtTheirCovers) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  const Ref<Rebar> bars = changed([&] { return newUs(wall); });
  EXPECT_EQ(bars->get_Quantity(), 21);
  EXPECT_NEAR(lengthOf(bars), 39.791482, 1e-6);
  EXPECT_EQ(bars->get_RebarShape()->get_Name(), "U");
  // Ten feet more of wall bring ten more bars, so the layout is worked out anew and the old bars
  // are not just stretched.
  changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({0, 0, 0}, {30, 0, 0})); });
  EXPECT_EQ(bars->get_Quantity(), 31);
  changed([&] { wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(12.0); });
  // Each U has two legs, and the wall is now 8 feet lower: 39.791482 - 2 * 8.
  EXPECT_NEAR(lengthOf(bars), 23.791482, 1e-6);
  changed([&] { document->Delete(wall); });
  // The bars went with their host. Undoing the deletion makes the same handle usable again,
  // without fetching it anew.
  EXPECT_THROW(bars->get_Quantity(), InvalidObjectException);
  document->native().undo();
  EXPECT_EQ(bars->get_Quantity(), 31);
  changed([&] {  // thicker by as much as it loses at the edges
    as<RebarCoverType>(RebarHostData::GetRebarHostData(wall)->GetCommonCoverType())->set_CoverDistance(2.5 / 12);
  });
  // One inch more of cover at each face takes 2 inches off each of the two legs, one at the top
  // and one at the bottom, and 2 inches off the piece that joins them.
  EXPECT_NEAR(lengthOf(bars), 23.791482 - 2 * 2.0 / 12 - 2.0 / 12, 1e-6);
}

TEST_F(Bars, HearNothingOfACoverThatNobodyUses) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  const Ref<Rebar> bars = changed([&] { return newUs(wall); });
  // Moving the bars 9 feet sideways takes them out of the wall, and that has to be reported once.
  EXPECT_FALSE(warningsAfter(document, [&] {
                 ElementTransformUtils::MoveElement(document, bars->get_Id(), {0, 9, 0});
               }).empty());  // they lie outside
  // The bars still lie outside, so a warning here would mean that an unrelated cover type had
  // caused them to be checked again.
  EXPECT_TRUE(warningsAfter(document, [&] { RebarCoverType::Create(document, "Another", 0.2); }).empty());
}

TEST_F(Bars, TakeTheBoxThatTheyAreGiven) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  for (const Ref<RebarShape>& shape : document->get_RebarShapes()) {
    // One body runs for all shapes in the document, so a failure has to say which of them it was.
    SCOPED_TRACE(std::string(shape->get_Name()));
    const Ref<Rebar> bars = changed([&] {
      return Rebar::CreateFromRebarShape(document, shape, bar, wall, {5, 0, 5}, {3, 0, 0}, {0, 0, 3});
    });
    ASSERT_TRUE(bars);
    const eng::geo::Extent box = bars->native().getExtent();
    // The width and the lower corner are compared, but not the height: the shapes include a
    // straight bar, which cannot fill a box 3 feet high.
    EXPECT_NEAR(box.max.x - box.min.x, 3, 1e-6);
    EXPECT_NEAR(box.min.x, 5, 1e-6);
    EXPECT_NEAR(box.min.z, 5, 1e-6);
    EXPECT_GT(lengthOf(bars), 2.5);
    // The next shape then starts in an empty wall.
    changed([&] { document->Delete(bars); });
  }
}

TEST_F(Bars, AreLaidOverAreas) {
  const Ref<Floor> slab = changed([&] { return newSlab(); });
  const auto outline = loopOf({{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}});
  const Ref<AreaReinforcement> area = changed([&] {
    return document->get_Create()->NewAreaReinforcement(slab, outline, {1, 0, 0});
  });
  struct Row {
    int layer, count;
    double length;
  };
  // The size is checked with ASSERT, since the loop would otherwise read past the end of the
  // shorter list. It leaves only this lambda, and the test goes on.
  const auto expect = [&](const std::vector<Row>& rows) {
    ASSERT_EQ(area->get_NumBarDescriptions(), int(rows.size()));
    for (int i = 0; i < int(rows.size()); ++i) {
      const Ref<BarDescription> row = area->get_BarDescription(i);
      EXPECT_EQ(row->get_Layer(), rows[std::size_t(i)].layer);
      EXPECT_EQ(row->get_Count(), rows[std::size_t(i)].count) << i;
      EXPECT_NEAR(row->get_Length(), rows[std::size_t(i)].length, 1e-6);
    }
  };
  // A cover of 0.125 at both ends leaves 29.75 of 30 feet and 19.75 of 20. The long bars are
  // spread over the 20 feet, the short ones over the 30.
  expect({{0, 21, 29.75}, {1, 31, 19.75}});
  const auto& laid = static_cast<const eng::AreaReinforcement&>(area->native()).getBars();
  // Below the slab's top at 0 lie the cover of 0.125 and half a bar, 0.020833. The second layer
  // starts after the 21 bars of the first and lies one bar's thickness, 0.041667, deeper.
  EXPECT_NEAR(laid.bars[0].pieces[0].at.z, -0.145833, 1e-6);
  EXPECT_NEAR(laid.bars[21].pieces[0].at.z, -0.1875, 1e-6);
  changed([&] {
    document->get_Create()->NewOpening(slab, loopOf({{10, 8, 0}, {14, 8, 0}, {14, 12, 0}, {10, 12, 0}}), true);
  });
  const Ref<BarDescription> firstRow = area->get_BarDescription(0);
  // The opening is 4 feet wide and cuts 5 of the 21 long bars, so 16 stay whole.
  EXPECT_EQ(firstRow->get_Count(), 16);
  EXPECT_EQ(area->get_BarDescription(1)->get_Count(), 5);
  // The pieces to the left of the opening reach from 0 to 10, those to the right from 14 to 30.
  // Each loses 0.125 at both ends, which leaves 9.75 and 15.75.
  EXPECT_NEAR(area->get_BarDescription(1)->get_Length(), 9.75, 1e-6);
  EXPECT_NEAR(area->get_BarDescription(2)->get_Length(), 15.75, 1e-6);

  const int rows = area->get_NumBarDescriptions();
  EXPECT_GT(area->get_BarDescription(rows - 1)->get_Count(), 0);
  // The first index below the range and the first above it; the last valid one was read just
  // before.
  for (const int index : {-1, rows}) {
    const auto refused = thrownBy<ArgumentOutOfRangeException>([&] { area->get_BarDescription(index); });
    EXPECT_EQ(refused.get_ParamName() + refused.get_Message(), "");
  }
  // A bar has the ends 0 and 1. At end 0 there is no hook, which is a null and not an error.
  EXPECT_THROW(firstRow->get_HookType(2), ArgumentOutOfRangeException);
  EXPECT_FALSE(firstRow->get_HookType(0));
  EXPECT_EQ(area->get_Curves()->get_Size(), 4);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { area->get_Curves()->Append(slab); }).get_Message(),
            "Collection is read-only");
  changed([&] { document->Delete(area); });
  // The description was fetched while the area existed and ends with it.
  EXPECT_THROW(firstRow->get_Count(), InvalidObjectException);

  const Ref<Wall> partition = changed([&] { return newWall(); });  // it bears nothing
  const auto before = pictureOf(document->native());
  // A host that cannot take bars gives null instead of an exception, and the comparison with the
  // picture taken before shows that the attempt left nothing behind.
  changed([&] { EXPECT_FALSE(document->get_Create()->NewAreaReinforcement(partition, outline, {1, 0, 0})); });
  EXPECT_EQ(pictureOf(document->native()), before);
}

TEST_F(Bars, KeepTheCoverOfEachFace) {
  const Ref<Wall> wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  const Ref<RebarHostData> data = RebarHostData::GetRebarHostData(wall);
  EXPECT_TRUE(data->IsValidHost());
  const auto [common, own] = changed([&] {
    return std::pair(RebarCoverType::Create(document, "Common", 0.13), RebarCoverType::Create(document, "Own", 0.2));
  });
  // At this point no face has a cover of its own, so this is the cover for the whole wall.
  changed([&] { data->SetCommonCoverType(common); });
  EXPECT_NEAR(data->GetCommonCoverType()->get_CoverDistance(), 0.13, 1e-12);
  const Ref<Reference> face = HostObjectUtils::GetSideFaces(wall, ShellLayerType::Exterior).at(0);
  changed([&] { data->SetCoverType(face, own); });
  // The common cover changes after one face has been given its own. That face has to keep it.
  changed([&] { data->SetCommonCoverType(first<RebarCoverType>()); });
  EXPECT_EQ(data->GetCoverType(face), own);
  // The door cuts the outer face, so the loop asks for the faces again and checks each piece it
  // finds.
  changed([&] { newDoor(wall, {10, 0, 0}); });
  for (const Ref<Reference>& piece : HostObjectUtils::GetSideFaces(wall, ShellLayerType::Exterior))
    EXPECT_EQ(data->GetCoverType(piece), own);
  EXPECT_EQ(wall->get_Parameter(BuiltInParameter::CLEAR_COVER_EXTERIOR)->AsElementId(), own->get_Id());
  // The face falls back to the first cover type, which is the common one since the change above,
  // so the face is never left with a deleted type.
  changed([&] { document->Delete(own); });
  EXPECT_EQ(data->GetCoverType(face), first<RebarCoverType>());
  EXPECT_TRUE(data->GetRebarsInHost().empty());

  const Ref<FamilyInstance> column = changed([&] {  // it has one parameter, for all of its faces
    Ref<FamilySymbol> type;
    document->LoadFamilySymbol("Round concrete column", "24 in", type);
    return document->get_Create()->NewFamilyInstance({50, 0, 0}, type, level, StructuralType::Column);
  });
  const Ref<RebarHostData> all = RebarHostData::GetRebarHostData(column);
  const Ref<Parameter> each = column->get_Parameter(BuiltInParameter::CLEAR_COVER);
  // One face now differs from the others, and a single parameter cannot show two covers, so it
  // holds the invalid id below.
  changed([&] { all->SetCoverType(all->GetExposedFaces().at(0), common); });
  EXPECT_EQ(each->AsElementId(), ElementId());
  // The handler is added only now, so the earlier changes to the column cannot set the flag;
  // setting the parameter has to do it.
  bool isTold = false;
  application->add_DocumentChanged([&](auto&, const Ref<Events::DocumentChangedEventArgs>& args) {
    for (const ElementId id : args->GetModifiedElementIds()) isTold |= id == column->get_Id();
  });
  changed([&] { EXPECT_TRUE(each->Set(common->get_Id())); });
  EXPECT_TRUE(isTold);
  // Set through the parameter, the cover reaches all faces, including the one that had been
  // changed alone.
  for (const Ref<Reference>& side : all->GetExposedFaces()) EXPECT_EQ(all->GetCoverType(side), common);
}

// A shape brings its hooks along, whether a member or a parameter names it.
TEST_F(Bars, ChangeTheirShapeAndHooks) {
  using enum BuiltInParameter;
  const Ref<Wall> wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  const Ref<Rebar> bars = changed([&] { return newBars(wall, {0, 1, 0}, {{5, 0, 5}, {8, 0, 5}}); });
  // Returns null if no shape has the name.
  const auto shapeNamed = [&](const char* name) {
    for (const Ref<RebarShape>& shape : document->get_RebarShapes())
      if (shape->get_Name() == String(name)) return shape;
    return Ref<RebarShape>();
  };
  // Reads the hook through the parameter for that end; null means that the end has none.
  const auto hookAt = [&](BuiltInParameter end) {
    return as<RebarHookType>(document->get_Element(bars->get_Parameter(end)->AsElementId()));
  };
  // The bar was drawn as a plain line and not from a shape, so the matching shape was found for
  // it.
  EXPECT_EQ(bars->get_Parameter(REBAR_SHAPE)->AsElementId(), shapeNamed("Straight")->get_Id());
  EXPECT_FALSE(hookAt(REBAR_ELEM_HOOK_START_TYPE));
  // Only the shape is set here, and both ends have hooks afterwards.
  changed([&] { EXPECT_TRUE(bars->get_Parameter(REBAR_SHAPE)->Set(shapeNamed("Tie")->get_Id())); });
  ASSERT_TRUE(hookAt(REBAR_ELEM_HOOK_START_TYPE));
  EXPECT_NEAR(hookAt(REBAR_ELEM_HOOK_END_TYPE)->get_HookAngle(), std::numbers::pi * 3 / 4, 1e-9);
  const eng::geo::Extent box = bars->native().getExtent();
  // The new shape keeps the 3 feet between x = 5 and x = 8.
  EXPECT_NEAR(box.max.x - box.min.x, 3, 1e-6);
  changed([&] {
    // A parameter answers false to an element of the wrong kind, here a wall as a shape and a bar
    // type as a hook, where the members tested above throw.
    EXPECT_FALSE(bars->get_Parameter(REBAR_SHAPE)->Set(wall->get_Id()));
    EXPECT_FALSE(bars->get_Parameter(REBAR_ELEM_HOOK_START_TYPE)->Set(bar->get_Id()));
    // The invalid id is a valid value here: it takes the hook away from the start. The end keeps
    // its hook until the straight shape is set.
    EXPECT_TRUE(bars->get_Parameter(REBAR_ELEM_HOOK_START_TYPE)->Set(ElementId()));
    bars->set_RebarShape(shapeNamed("Straight"));
  });
  EXPECT_FALSE(hookAt(REBAR_ELEM_HOOK_END_TYPE));
  // The line as first drawn; a hook left at either end would make it longer.
  EXPECT_NEAR(lengthOf(bars), 3, 1e-6);
}

}  // namespace
}  // namespace Vantrel::Tarsil::DB::Structure
