// Dimensions that measure, and those that hold what they measure.
#include "interface/DB/dimensions/Dimension.h"
#include <numbers>
#include "engine/datums/Grid.h"
#include "engine/dimensions/Dimension.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/sketches/Sketch.h"
#include "engine/templates/family.h"
#include "engine/views/ViewKinds.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/updaters/UpdaterRegistry.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testing/refusals.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using Places = std::vector<double>;

// Sees the failures of a commit, and settles them when it is told to.
struct Seeing : IFailuresPreprocessor {
  // Left false, the preprocessor just records and returns Continue. Set true, it also resolves
  // what it sees and lets the commit proceed, so one object can serve both the failing and the
  // settled attempt.
  bool settle = false;
  // Both lists and the caption below are overwritten by each failure that is more than a warning,
  // so after a commit with several of them they describe the last one.
  std::vector<ElementId> failing, additional;
  String offer;
  FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
    for (const Ref<FailureMessageAccessor>& f : failures->GetFailureMessages()) {
      // Warnings are skipped before anything is recorded; otherwise a harmless message that comes
      // later would replace the ids of the contradiction that a test wants to see.
      if (f->GetSeverity() == FailureSeverity::Warning) continue;
      failing = f->GetFailingElementIds();
      additional = f->GetAdditionalElementIds();
      offer = f->GetDefaultResolutionCaption();
      if (settle) failures->ResolveFailure(f);
    }
    // ResolveFailure alone is not enough: the result has to be ProceedWithCommit for the commit to
    // be tried again with the resolution applied.
    return settle ? FailureProcessingResult::ProceedWithCommit : FailureProcessingResult::Continue;
  }
};

// Common ground for the tests of a project. They build elements in one transaction, change a
// single thing in the next, and then read back where everything else went. Places are mostly
// compared as x coordinates, so the helpers draw grids parallel to y and measure along x.
struct Dimensions : TestModel {
  Ref<Creation::Document> create = document->get_Create();

  // Grids run from y = 0 to y = 50 at the given x and come back in the order of the places, so an
  // index into the result is also an index into what placesOf returns.
  std::vector<Ref<Grid>> gridsAt(const Places& places) {
    std::vector<Ref<Grid>> grids;
    for (const double x : places) grids.push_back(create->NewGrid(Line::get_Bound({x, 0, 0}, {x, 50, 0})));
    return grids;
  }
  using References = std::vector<Ref<Reference>>;
  // The direction of the line decides what is measured, and its length of one does not limit that:
  // grids 30 feet apart are measured by the same short line. It runs through y = 5, which is where
  // the segments stand. The result is null when fewer than two usable references remain, so
  // callers that expect a refusal test the returned Ref.
  Ref<Dimension> measured(const References& references, const XYZ& along = {1, 0, 0}) {
    const auto all = New<ReferenceArray>();
    for (const Ref<Reference>& r : references) all->Append(r);
    return create->NewDimension(first<View3D>(), Line::get_Bound({0, 5, 0}, XYZ(0, 5, 0) + along), all);
  }
  // Refers to whole elements, not to faces. Lists that mix kinds, such as a grid and a wall, have
  // to name Element as the template argument, since P cannot be deduced from a braced list.
  template<class P> Ref<Dimension> across(const std::vector<Ref<P>>& elements, const XYZ& along = {1, 0, 0}) {
    References references;
    for (const Ref<P>& e : elements) references.push_back(New<Reference>(e));
    return measured(references, along);
  }
  // Reads the x of the first end only. That says where a grid is as long as it runs along y; once
  // grids have been turned, the tests read other coordinates.
  static Places placesOf(const std::vector<Ref<Grid>>& grids) {
    Places all;
    for (const Ref<Grid>& g : grids) all.push_back(g->get_Curve()->get_EndPoint(0).get_X());
    return all;
  }
  // Whether the move was accepted is dropped here. Tests that expect a refusal call document->Move
  // themselves and look at what it returns.
  void move(const Ref<Element>& e, double by) { document->Move(e, {by, 0, 0}); }
};

// Equal segments are kept by shifting what lies between the outer grids, and a moved grid has
// precedence over its neighbours. The numbers show which grids give way in each case.
TEST_F(Dimensions, MakeTheInnerReferencesEquallyFarApart) {
  const auto [grids, d] = changed([&] {
    const auto grids = gridsAt({0, 12, 25, 30});
    return std::pair(grids, across(grids));
  });
  // Bindings such as d get an explicit initialiser in the capture list, here and below, because
  // not every compiler lets a lambda capture a structured binding by its bare name.
  const auto values = [&, d = d] {
    Places all;
    for (const Ref<DimensionSegment>& s : d->get_Segments()) all.push_back(*s->get_Value());
    return all;
  };
  EXPECT_EQ(d->get_NumberOfSegments(), 3);
  EXPECT_EQ(values(), (Places{12, 13, 5}));
  // With several segments the dimension as a whole has no value to give, and asking whether it is
  // locked throws. Both questions go to the segments instead.
  EXPECT_FALSE(d->get_Value());
  EXPECT_EQ(thrownBy<InvalidOperationException>([&, d = d] { d->get_IsLocked(); }).get_Message(),
            "Cannot access this property if this dimension is linear shape with more than one segments.");
  // The outer grids stay at 0 and 30 and the inner ones share the distance: 30 / 3 = 10.
  changed([&, d = d] { d->set_AreSegmentsEqual(true); });
  EXPECT_EQ(placesOf(grids), (Places{0, 10, 20, 30}));
  // The last grid goes from 30 to 45 while the first stays, so the spacing becomes 45 / 3 = 15.
  changed([&, &grids = grids] { move(grids[3], 15); });
  EXPECT_EQ(placesOf(grids), (Places{0, 15, 30, 45}));
  // Now an inner grid moves, from 15 to 10. With the first grid still at 0 the spacing must be 10,
  // which pulls the last grid back from 45 to 30.
  changed([&, &grids = grids] { move(grids[1], -5); });
  EXPECT_EQ(placesOf(grids), (Places{0, 10, 20, 30})) << "what was moved stays, and so does the eldest";
  // Three steps are taken back: setting the equality and the two moves. The grids return to their
  // uneven places, and the dimension still exists for what follows.
  for (int i = 0; i < 3; ++i) document->native().undo();
  EXPECT_EQ(placesOf(grids), (Places{0, 12, 25, 30}));
  // The segment is fetched before the deletion on purpose: a Ref to it outlives the dimension, and
  // using it then must give a proper exception.
  const Ref<DimensionSegment> kept = d->get_Segments()->get_Item(0);
  changed([&, d = d] { document->Delete(Ref<Element>(d)); });
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { kept->get_Value(); }).get_Message(),
            "This dimension is already deleted.");
}

// A wall goes where its grid goes, and the walls that meet it grow or shrink.
TEST_F(Dimensions, HoldWallsToGridsAndKeepCornersClosed) {
  struct House {
    std::vector<Ref<Grid>> grids;
    Ref<Wall> left, bottom, right, between;
  };
  const House house = changed([&] {
    // The braces fill the members in order: left, bottom, right, between. Left and right both meet
    // the bottom wall in a corner, and the last wall ends against their sides at y = 6.
    House h{gridsAt({0, 20}), newWall({0, 0, 0}, {0, 10, 0}), newWall({0, 0, 0}, {20, 0, 0}),
            newWall({20, 0, 0}, {20, 10, 0}), newWall({0, 6, 0}, {20, 6, 0})};
    // The two locks use different kinds of reference. The left wall is measured as an element,
    // where the distance is zero; the right one by its exterior face, which is off the wall's
    // line. A lock keeps whatever distance is found, so the second grid stays on the line of its
    // wall all the same.
    across<Element>({h.grids[0], h.left})->set_IsLocked(true);
    const Ref<Reference> outside = HostObjectUtils::GetSideFaces(h.right, ShellLayerType::Exterior)[0];
    measured({h.grids[1]->get_Curve()->get_Reference(), outside})->set_IsLocked(true);
    return h;
  });
  // The ends are compared in order, so a wall that came back with its direction reversed would
  // fail as well.
  const auto spans = [](const Ref<Wall>& wall, const XYZ& from, const XYZ& to) {
    const Ref<Curve> line = as<LocationCurve>(wall->get_Location())->get_Curve();
    return line->get_EndPoint(0).IsAlmostEqualTo(from) && line->get_EndPoint(1).IsAlmostEqualTo(to);
  };
  // The second grid goes from 20 to 24 and takes the right wall along. The two walls that end at
  // it get longer, while the left wall, held to the other grid, does not stir.
  changed([&] { move(house.grids[1], 4); });
  EXPECT_TRUE(spans(house.right, {24, 0, 0}, {24, 10, 0}));
  EXPECT_TRUE(spans(house.bottom, {0, 0, 0}, {24, 0, 0}));
  EXPECT_TRUE(spans(house.between, {0, 6, 0}, {24, 6, 0}));
  EXPECT_TRUE(spans(house.left, {0, 0, 0}, {0, 10, 0}));
  // The lock works in the other direction, too: the wall goes from 24 to 21, and its grid goes
  // with it.
  changed([&] { move(house.right, -3); });
  EXPECT_EQ(placesOf(house.grids), (Places{0, 21}));
}

// A member that regenerates refuses what cannot hold. Other changes are left to the commit, which names what
// contradicts.
TEST_F(Dimensions, ThatContradictEachOtherAreNamedAndCanLetGo) {
  // The level of the test model is the first entry, at elevation 0, so levels and heights can
  // share indices: heights[i] stands between levels[i] and levels[i + 1].
  std::vector<Ref<Level>> levels{level};
  std::vector<Ref<Dimension>> heights;
  changed([&] {
    for (const double z : {10, 30, 99}) levels.push_back(create->NewLevel(z));
    for (int i = 0; i < 3; ++i) heights.push_back(across<Level>({levels[i], levels[i + 1]}, {0, 0, 1}));
    // This chain skips the second level and stays unlocked. Its segments are 30 and 69 feet, which
    // the locks of the three other dimensions will fix indirectly.
    heights.push_back(across<Level>({levels[0], levels[2], levels[3]}, {0, 0, 1}));
    for (int i = 0; i < 3; ++i) heights[i]->set_IsLocked(true);
  });
  const auto elevations = [&] {
    Places all;
    for (const Ref<Level>& l : levels) all.push_back(l->get_Elevation());
    return all;
  };
  changed([&] {
    // Equal segments would need 30 = 69, and both distances follow from locks. The setter refuses
    // at once and leaves the property false, while the transaction around it goes on.
    EXPECT_TRUE(says("AreSegmentsEqual setting failed.", "The dimension contradicts others. Elements Linear",
                     [&] { heights[3]->set_AreSegmentsEqual(true); }));
    EXPECT_FALSE(heights[3]->get_AreSegmentsEqual());
    // With the second level pinned at 10 and the distance above it locked at 20, the third level
    // has no freedom left. Move reports that by returning false and changes no elevation.
    levels[1]->set_Pinned(true);
    EXPECT_FALSE(document->Move(levels[2], {0, 0, 7}));
    EXPECT_EQ(elevations(), (Places{0, 10, 30, 99}));
  });
  const auto seeing = New<Seeing>();
  // Run twice with the same change, so that the answer of the preprocessor is the sole difference.
  // The elevation of 37 would be 27 above the pinned level, where the lock demands 20;
  // set_Elevation lets that pass, and the contradiction turns up in Commit.
  const auto attempt = [&] {
    Transaction t(document, "Attempt");
    t.Start();
    levels[2]->set_Elevation(37);
    return t.Commit(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(seeing));
  };
  EXPECT_EQ(attempt(), TransactionStatus::RolledBack);
  EXPECT_EQ(elevations(), (Places{0, 10, 30, 99}));
  // The first and third dimensions can be satisfied whatever happens to the second, so they must
  // not be listed. The additional elements are the two levels that the failing dimension measures.
  EXPECT_EQ(seeing->failing, std::vector{heights[1]->get_Id()}) << "the others have no part in it";
  EXPECT_EQ(seeing->additional, (std::vector{levels[1]->get_Id(), levels[2]->get_Id()}));
  EXPECT_EQ(seeing->offer, String("Remove Constraints"));
  seeing->settle = true;
  EXPECT_EQ(attempt(), TransactionStatus::Committed);
  // Without the second lock, 37 is possible. The third dimension still demands 69 feet, so the top
  // level goes to 37 + 69 = 106, and the pinned level stays at 10.
  EXPECT_EQ(elevations(), (Places{0, 10, 37, 106})) << "the third still holds";
  EXPECT_FALSE(heights[1]->get_IsLocked());
}

// What a copied dimension refers to depends on what was copied with it. Three mixtures are tried:
// both grids, one grid, and no measured element at all.
TEST_F(Dimensions, CopiesHoldOnlyWhatWasCopiedWithThem) {
  std::vector<Ref<Grid>> grids;
  Ref<Dimension> d;
  changed([&] {
    grids = gridsAt({0, 10});
    d = across(grids);
    d->set_IsLocked(true);
  });
  // Copies are put 100 feet further along x, so that they cannot be mistaken for the originals.
  // The new ids are used in the order of the ids passed in.
  const auto copy = [&](const std::vector<ElementId>& ids) {
    return changed([&] { return ElementTransformUtils::CopyElements(document, ids, XYZ(100, 0, 0)); });
  };
  const std::vector<ElementId> all = copy({grids[0]->get_Id(), grids[1]->get_Id(), d->get_Id()});
  // The copies stand at 100 and 110. Moving the first to 105 must take the second to 115 through
  // the copied lock, and the original pair must not notice.
  changed([&] { move(document->get_Element(all[0]), 5); });
  const auto second = as<Grid>(document->get_Element(all[1]));
  EXPECT_EQ(placesOf({grids[0], grids[1], second}), (Places{0, 10, 115}));
  // One of the two measured grids is missing from the copy, so the dimension is dropped and a
  // single id, that of the new grid, comes back.
  EXPECT_EQ(copy({grids[0]->get_Id(), d->get_Id()}).size(), 1u) << "what has a single reference is no dimension";
  EXPECT_EQ(placesOf(grids), (Places{0, 10})) << "not drawn along";

  const Ref<SpotDimension> height = changed(
      [&] { return create->NewSpotElevation(first<View>(), New<Reference>(level), {}, {}, {}, {}, false); });
  // Here the annotations go without anything they measure. The copies then refer to the original
  // elements: the value of 10 is that of the first two grids. Were the lock copied as well, these
  // would be held twice.
  const auto alone = copy({d->get_Id(), height->get_Id()});
  ASSERT_EQ(alone.size(), 2u);
  const auto twin = as<Dimension>(document->get_Element(alone[0]));
  EXPECT_EQ(twin->get_Value(), 10);
  EXPECT_FALSE(twin->get_IsLocked()) << "it says the same, and holds nothing";
  EXPECT_TRUE(as<SpotDimension>(document->get_Element(alone[1])));
}

// Whoever turns a whole plan turns its dimensions, too. What only a part of them turned is askew.
TEST_F(Dimensions, TurnWithAllThatTheyMeasure) {
  const auto [grids, d] = changed([&] {
    const auto g = gridsAt({0, 10, 30});
    const auto made = across(g);
    // The first segment, 10 feet, is locked, and the second, 20 feet, is free. The later steps
    // need one of each.
    made->get_Segments()->get_Item(0)->set_IsLocked(true);
    return std::pair(g, made);
  });
  std::vector<ElementId> ids;
  for (const Ref<Grid>& g : grids) ids.push_back(g->get_Id());
  const Ref<Line> upright = Line::get_Unbound({}, {0, 0, 1});
  // A quarter turn about the origin lays the grids along x, at y = 0, 10 and 30. The dimension is
  // not among the ids, yet its direction has to turn with them; measured along x, there would be
  // no distance any more.
  changed([&] { EXPECT_TRUE(document->Rotate(ids, upright, std::numbers::pi / 2)); });
  EXPECT_NEAR(*d->get_Segments()->get_Item(1)->get_Value(), 20, 1e-9);
  // After the turn the lock acts along y: moving the second grid by 1 takes the first one to y =
  // 1.
  changed([&, &grids = grids] { document->Move(grids[1], {0, 1, 0}); });
  EXPECT_NEAR(grids[0]->get_Curve()->get_EndPoint(0).get_Y(), 1, 1e-9);
  changed([&, &grids = grids] {
    // Lines that are not parallel have no single distance, so turning one grid of the locked pair
    // is refused. The third grid is held by nothing and may turn alone.
    EXPECT_FALSE(document->Rotate(grids[0], upright, 1)) << "the second cannot stay ten feet away";
    EXPECT_TRUE(document->Rotate(grids[2], upright, 1));
  });
  // The free segment survives between lines that are askew, but it has no value. Code that reads a
  // value must therefore expect an empty one even from a single segment.
  EXPECT_FALSE(d->get_Segments()->get_Item(1)->get_Value());
  changed([&, d = d] {
    EXPECT_THROW(d->get_Segments()->get_Item(1)->set_IsLocked(true), InvalidOperationException) << "at what distance?";
  });
}

// A chain goes on without the reference that is gone, and holds nothing there.
TEST_F(Dimensions, LoseWhatIsDeleted) {
  const auto [grids, d] = changed([&] {
    const auto grids = gridsAt({0, 10, 30, 60});
    const auto d = across(grids);
    // All three segments are locked, at 10, 20 and 30 feet, so it shows which of the locks outlive
    // the deletion.
    for (const Ref<DimensionSegment>& s : d->get_Segments()) s->set_IsLocked(true);
    return std::pair(grids, d);
  });
  // The segment stands for the third place in the chain rather than for a fixed pair of grids. It
  // throws while the chain has two segments and works again once the deletion is undone.
  const Ref<DimensionSegment> third = d->get_Segments()->get_Item(2);
  changed([&, &grids = grids] { document->Delete(Ref<Element>(grids[1])); });
  EXPECT_EQ(d->get_NumberOfSegments(), 2);
  // The new first segment spans 0 to 30 and replaces two locked ones. It takes over neither lock;
  // the one from 30 to 60 is untouched.
  EXPECT_FALSE(d->get_Segments()->get_Item(0)->get_IsLocked());
  EXPECT_TRUE(d->get_Segments()->get_Item(1)->get_IsLocked());
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { third->get_Value(); }).get_Message(),
            "The dimension has fewer segments now.");
  // The third grid goes to 35 and takes the last one to 65. The first grid stays at 0, since
  // nothing holds the gap beside it.
  changed([&, &grids = grids] { move(grids[2], 5); });
  EXPECT_EQ(placesOf({grids[0], grids[2], grids[3]}), (Places{0, 35, 65}));
  for (int i = 0; i < 2; ++i) document->native().undo();
  EXPECT_EQ(third->get_Value(), 30);
  // After undoing the move and the deletion, all the locks are back: moving the first grid by 5
  // shifts the whole chain.
  changed([&, &grids = grids] { move(grids[0], 5); });
  EXPECT_EQ(placesOf(grids), (Places{5, 15, 35, 65}));
}

// The sides of a door's opening go with the door, and the ends of the wall are left.
TEST_F(Dimensions, LoseFacesThatAreGone) {
  const auto [door, d] = changed([&] {
    const Ref<Wall> wall = newWall({0, 7, 0}, {40, 7, 0});
    const Ref<FamilyInstance> door = newDoor(wall, {13, 7, 0});
    const auto options = New<Options>();
    // Without this option the faces would carry no references that a dimension could use.
    options->set_ComputeReferences(true);
    References sides;
    // Normals have length one, so an x part beyond 0.9 picks the faces that look along the wall:
    // its two ends and the two sides of the opening. Four references make the three segments
    // checked below.
    for (const Ref<Face>& f : as<Solid>(wall->get_Geometry(options)->get_Objects()->get_Item(0))->get_Faces())
      if (std::abs(as<PlanarFace>(f)->get_Normal().get_X()) > 0.9) sides.push_back(f->get_Reference());
    return std::pair(door, measured(sides));
  });
  EXPECT_EQ(d->get_NumberOfSegments(), 3);
  changed([&, door = door] { document->Delete(door); });
  // The two references that remain are the ends of the wall, 40 feet apart. With a single segment
  // left, the dimension as a whole has a value again.
  EXPECT_EQ(d->get_Value(), 40);
  ASSERT_TRUE(document->native().undo());
  EXPECT_EQ(d->get_NumberOfSegments(), 3);
}

// Of equal segments, the last one alone is equal to nothing. What cannot be measured is left out of a new dimension.
TEST_F(Dimensions, NeedTwoThingsToMeasure) {
  const auto grids = changed([&] { return gridsAt({0, 10, 20}); });
  const auto d = changed([&] {
    const auto made = across(grids);
    made->set_AreSegmentsEqual(true);
    return made;
  });
  // The chain shrinks to one segment from 0 to 20. The equality is dropped with the deletion,
  // which is why the dimension can then be locked as a whole.
  changed([&] { document->Delete(Ref<Element>(grids[1])); });
  EXPECT_EQ(d->get_Value(), 20);
  EXPECT_FALSE(d->get_AreSegmentsEqual());
  changed([&] { d->set_IsLocked(true); });
  // Undoing the lock and the deletion must also restore the equality, not just the missing grid.
  for (int i = 0; i < 2; ++i) document->native().undo();
  EXPECT_TRUE(d->get_AreSegmentsEqual());

  // The wall type has no place in space, so a reference to it can be made but not measured.
  const auto first = New<Reference>(grids[0]), second = New<Reference>(grids[2]), type = New<Reference>(wallType);
  Transaction t(document, "Measure");
  t.Start();
  // The null and the wall type are passed over, and the distance is taken between the grids that
  // are left.
  EXPECT_EQ(measured({first, nullptr, type, second})->get_Value(), 20);
  // Taken after the successful dimension and within the same transaction. The three attempts that
  // follow return null, and they must not leave half-made elements behind either.
  const std::string before = pictureOf(document->native());
  EXPECT_FALSE(measured({first, type}));
  EXPECT_FALSE(measured({first, first})) << "nothing is between them";
  EXPECT_FALSE(measured({}));
  EXPECT_EQ(pictureOf(document->native()), before);
}

// A door slides along its wall to stay where it is held.
TEST_F(Dimensions, HoldWhatStandsInWalls) {
  const auto [grid, door, wall] = changed([&] {
    const auto g = gridsAt({10})[0];
    const auto w = newWall({0, 7, 0}, {40, 7, 0});
    const auto d = newDoor(w, {13, 7, 0});
    // The door stands at 13 and the grid at 10, so the lock keeps three feet between them. That
    // distance runs through all the numbers below.
    across<Element>({g, d})->set_IsLocked(true);
    return std::tuple(g, d, w);
  });
  const auto at = [&, door = door] { return as<LocationPoint>(door->get_Location())->get_Point(); };
  // The grid goes to 16, so the door slides to 19.
  changed([&, grid = grid] { move(grid, 6); });
  EXPECT_TRUE(at().IsAlmostEqualTo({19, 7, 0}));
  // The wall moves across its own direction. The door goes with its host, and as the dimension
  // measures along x, the grid has no reason to move.
  changed([&, wall = wall] { document->Move(wall, {0, 2, 0}); });
  EXPECT_TRUE(at().IsAlmostEqualTo({19, 9, 0}));
  // Moving the door from 19 to 21 makes the grid follow to 18.
  changed([&, door = door] { document->Move(door, {2, 0, 0}); });
  EXPECT_EQ(placesOf({grid}), (Places{18}));
  // The wall carries its door from 21 to 20, and the lock passes that on to the grid, which goes
  // from 18 to 17. One move thus goes through the host and then through the dimension.
  changed([&, wall = wall] { document->Move(wall, {-1, 0, 0}); });
  EXPECT_TRUE(at().IsAlmostEqualTo({20, 9, 0})) << "the grid follows";
  EXPECT_EQ(placesOf({grid}), (Places{17}));
  const std::string before = pictureOf(document->native());
  // The grid would stand at 317 and the door at 320, far beyond the end of the wall at 39. Such a
  // move is refused as a whole, leaving the document as it was.
  changed([&, grid = grid] { EXPECT_FALSE(document->Move(grid, {300, 0, 0})) << "there is no wall"; });
  EXPECT_TRUE(pictureOf(document->native()) == before);
}

// An alignment moves what its second reference belongs to onto the first. What it returns is a
// dimension of value zero that is locked from the start, so later moves are followed like those of
// other locked dimensions.
TEST_F(Dimensions, TakeElementsToOneLineAndKeepThemThere) {
  const auto [grid, wall, d] = changed([&] {
    const Ref<Grid> g = gridsAt({3})[0];
    const Ref<Wall> w = newWall({5, 0, 0}, {5, 10, 0});
    const Ref<Reference> outside = HostObjectUtils::GetSideFaces(w, ShellLayerType::Exterior)[0];
    return std::tuple(g, w, create->NewAlignment(first<View>(), g->get_Curve()->get_Reference(), outside));
  });
  const auto xOf = [](const Ref<Wall>& w) {
    return as<LocationCurve>(w->get_Location())->get_Curve()->get_EndPoint(0).get_X();
  };
  // The face lies on the grid, not the line of the wall. The wall was drawn towards greater y, so
  // its exterior is on the side of smaller x and its line stands half a width to the right of the
  // grid.
  const double half = wallType->get_Width() / 2;
  EXPECT_NEAR(xOf(wall), 3 + half, 1e-9) << "its outer side is on the left";
  EXPECT_EQ(d->get_Value(), 0);
  EXPECT_TRUE(d->get_IsLocked());
  changed([&, grid = grid] { move(grid, 4); });
  EXPECT_NEAR(xOf(wall), 7 + half, 1e-9);
  changed([&, grid = grid] {
    // This wall runs along x and the grid along y. No move could bring them onto one line, so the
    // call throws and does not return null.
    const auto across = newWall({0, 0, 0}, {9, 0, 0});
    EXPECT_THROW(create->NewAlignment(first<View>(), New<Reference>(grid), New<Reference>(across)), ArgumentException);
  });
}

// A wall that ends somewhere between others is as long as what holds its ends says.
TEST_F(Dimensions, HoldEachEndOfAWall) {
  const auto [grids, wall] = changed([&] {
    const auto g = gridsAt({0, 10});
    const auto w = newWall({1, 5, 0}, {8, 5, 0});
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(w->get_Geometry(options)->get_Objects()->get_Item(0));
    // The faces come from the solid as it was before the first alignment. Their references still
    // name the right ends when the wall has changed its length. A comparison serves as the index:
    // the end that looks to greater x goes to the second grid, the other to the first.
    for (const Ref<Face>& f : solid->get_Faces())
      if (const XYZ out = as<PlanarFace>(f)->get_Normal(); std::abs(out.get_X()) > 0.9)
        create->NewAlignment(first<View>(), New<Reference>(g[out.get_X() > 0]), f->get_Reference());
    return std::pair(g, w);
  });
  const auto spans = [&, wall = wall](double from, double to) {
    const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
    EXPECT_TRUE(line->get_EndPoint(0).IsAlmostEqualTo({from, 5, 0})) << from;
    EXPECT_TRUE(line->get_EndPoint(1).IsAlmostEqualTo({to, 5, 0})) << to;
  };
  // The wall was drawn from 1 to 8. Each end went to its own grid, so the wall was stretched, not
  // moved.
  spans(0, 10);
  changed([&, &grids = grids] { move(grids[1], 4); });
  spans(0, 14);
  changed([&, wall = wall] {
    // Giving the wall a new line drives the grids: the first follows its end from 0 to 2, and the
    // second is already at 14.
    as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({2, 5, 0}, {14, 5, 0}));
  });
  EXPECT_EQ(placesOf(grids), (Places{2, 14}));
}

// Where a wall ends over another one, its end goes with that, and both stay joined.
TEST_F(Dimensions, HoldTheEndOfAWallInACorner) {
  const auto grid = changed([&] { return gridsAt({20})[0]; });
  const Ref<Wall> wall = changed([&] { return newWall({0, 5, 0}, {15, 5, 0}); });
  const Ref<Wall> other = changed([&] { return newWall({15, 5, 0}, {15, 30, 0}); });
  // Gives the end face that looks squarely to greater x, or null. In a corner the join may have
  // cut or absorbed that end. The geometry is asked for anew in each call, since changing the join
  // changes the faces.
  const auto findEnd = [&]() -> Ref<Face> {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(wall->get_Geometry(options)->get_Objects()->get_Item(0));
    for (const Ref<Face>& f : solid->get_Faces())
      if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().get_X() > 0.99) return f;
    return nullptr;
  };
  // It depends on the join which wall runs through the corner. The loop sets an end to Abut only
  // as long as no square end face is found, first at the start of the other wall, then at the end
  // of the wall itself.
  for (const auto& [butting, end] : {std::pair(other, 0), std::pair(wall, 1)})
    if (!findEnd())
      changed([&, &w = butting, &e = end] { as<LocationCurve>(w->get_Location())->set_JoinType(e, JoinType::Abut); });
  ASSERT_TRUE(findEnd());
  changed([&] { create->NewAlignment(first<View>(), New<Reference>(grid), findEnd()->get_Reference()); });
  const auto endOf = [](const Ref<Wall>& w, int end) {
    return as<LocationCurve>(w->get_Location())->get_Curve()->get_EndPoint(end).get_X();
  };
  // The end face is on the grid, but the end of the line lies somewhat off it, within the other
  // wall. The position found is therefore the base for the later checks, in place of exactly 20.
  const double aligned = endOf(wall, 1);
  EXPECT_NEAR(aligned, 20, 1);  // its line lies within the other wall
  EXPECT_NEAR(endOf(other, 0), aligned, 1e-9);
  // Both lines follow by three feet at the corner. The near wall grows, as its far end stays at 0;
  // the other wall moves as a whole and so remains upright in plan.
  changed([&] { move(grid, 3); });
  EXPECT_NEAR(endOf(wall, 1), aligned + 3, 1e-9);
  EXPECT_NEAR(endOf(wall, 0), 0, 1e-9);
  EXPECT_NEAR(endOf(other, 1), aligned + 3, 1e-9);
}

// A curved wall has no straight side to measure to, so the dimension takes the centre of its arc.
// Locked, it moves the wall by that centre.
TEST_F(Dimensions, ReachTheCentresOfArcs) {
  const auto grid = changed([&] { return gridsAt({0})[0]; });
  const Ref<Wall> round = changed([&] {
    return create->NewWall(Creation::Application().NewArc({12, 5, 0}, 4, 0.1, 2, {1, 0, 0}, {0, 1, 0}), level, false);
  });
  const auto d = changed([&] { return measured({New<Reference>(grid), New<Reference>(round)}); });
  ASSERT_TRUE(d);
  // The grid is at 0 and the centre at 12; the radius of 4 plays no part. An empty value reads as
  // 0 here, so a missing measurement fails the check and is not dereferenced.
  EXPECT_NEAR(d->get_Value().value_or(0), 12, 1e-9);
  changed([&] { d->set_IsLocked(true); });
  changed([&] { move(grid, 5); });
  EXPECT_NEAR(as<Arc>(as<LocationCurve>(round->get_Location())->get_Curve())->get_Center().get_X(), 17, 1e-9);
}

// Text, position and type of a dimension, and the properties that refuse to be used. Feet are
// written with inches: 3.5 becomes 3' 6".
TEST_F(Dimensions, ReadAsPeopleWriteThem) {
  const auto [d, type] = changed([&] {
    const auto made = across(gridsAt({0, 3.5, 13.5}));
    return std::pair(made, as<DimensionType>(made->get_DimensionType()->Duplicate("Large")));
  });
  const auto segments = d->get_Segments();
  EXPECT_EQ(segments->get_Item(0)->get_ValueString(), String("3' 6\""));
  // A segment has its origin in its middle on the line of the dimension: (3.5 + 13.5) / 2 = 8.5,
  // at the y = 5 that the helper uses.
  EXPECT_TRUE(segments->get_Item(1)->get_Origin().IsAlmostEqualTo({8.5, 5, 0}));
  EXPECT_TRUE(d->get_ValueString().IsNull());
  EXPECT_EQ(d->get_References()->get_Size(), 3);
  EXPECT_EQ(d->get_DimensionShape(), DimensionShape::Linear);
  changed([&, d = d, type = type] { d->set_DimensionType(type); });
  // The name is that of the type. That is also why setting it on the dimension itself throws.
  EXPECT_EQ(d->get_Name(), String("Large"));
  // Compared with a fresh project, so the check does not depend on how many types a project starts
  // with.
  EXPECT_EQ(document->get_DimensionTypes()->get_Size(), newProject()->get_DimensionTypes()->get_Size() + 1);
  changed([&, d = d] {
    EXPECT_THROW(d->set_Name("A"), InvalidOperationException);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { d->get_Label(); }).get_Message(),
              "This dimension can not be labeled.")
        << "it stands in no family";
    EXPECT_FALSE(measured({New<Reference>(level), New<Reference>(first<Grid>())})) << "one stands square to the line";
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
                // An empty array alone would merely give null, as with measured({}). Here it is
                // the line that is rejected, and that throws.
                create->NewDimension(first<View>(), Line::get_Unbound({}, {0, 0, 1}), New<ReferenceArray>());
              }).get_Message(),
              "The direction of dimension is invalid.");
  });
}

// A spot dimension belongs to a point on a face. The point given at creation is put onto that
// face, and it follows when the face moves.
TEST_F(Dimensions, OfPointsStayOnWhatTheyMeasure) {
  const auto [wall, top, outside] = changed([&] {
    const Ref<Wall> w = newWall({0, 0, 0}, {10, 0, 0});
    // The points passed in need not lie on the face. For the top, z = 3 becomes 20, the height of
    // the wall; for the outer side, y = 9 becomes half the width.
    const auto spot = [&](const Ref<Reference>& face, const XYZ& at) {
      return create->NewSpotElevation(first<View>(), face, at, at, at + XYZ(1, 1, 0), {}, true);
    };
    return std::tuple(w, spot(HostObjectUtils::GetTopFaces(w)[0], {4, 0, 3}),
                      spot(HostObjectUtils::GetSideFaces(w, ShellLayerType::Exterior)[0], {4, 9, 3}));
  });
  const auto at = [](const Ref<SpotDimension>& d) { return as<LocationPoint>(d->get_Location())->get_Point(); };
  const double half = wallType->get_Width() / 2;
  EXPECT_TRUE(at(top).IsAlmostEqualTo({4, 0, 20}));
  EXPECT_TRUE(at(outside).IsAlmostEqualTo({4, half, 3}));
  // Lowering the wall to 9 acts on the point on top, and the move by 5 in y acts on both. Along
  // the wall they stay at x = 4.
  changed([&, wall = wall] {
    wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(9.0);
    document->Move(wall, {0, 5, 0});
  });
  EXPECT_TRUE(at(top).IsAlmostEqualTo({4, 5, 9}));
  EXPECT_TRUE(at(outside).IsAlmostEqualTo({4, 5 + half, 3}));
  // A spot measures no distance between references, so it has no segments, no value and nothing
  // that could be locked.
  EXPECT_EQ(top->get_NumberOfSegments(), 0);
  EXPECT_FALSE(top->get_Value());
  changed([&, top = top, outside = outside] {
    EXPECT_THROW(top->set_IsLocked(true), InvalidOperationException);
    EXPECT_EQ(top->get_SpotDimensionType()->get_Id(), outside->get_SpotDimensionType()->get_Id());
  });
  // The id is read while the element exists. Deleting the wall takes the spot with it, and looking
  // up the id then gives null.
  const ElementId id = top->get_Id();
  changed([&, wall = wall] { document->Delete(Ref<Element>(wall)); });
  EXPECT_FALSE(document->get_Element(id));
}

// The outline of a floor is open for a while: what stands on the floor waits for it.
TEST_F(Dimensions, WaitForWhatCannotBeBuiltYet) {
  const auto floor = changed([&] {
    const auto made = create->NewFloor(loopOf({{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}}), false);
    // The top face is needed within the same transaction, so the solid of the floor has to be
    // built before GetTopFaces can find it.
    document->Regenerate();
    create->NewSpotElevation(first<View>(), HostObjectUtils::GetTopFaces(made)[0], {3, 3, 0}, {}, {}, {}, false);
    return made;
  });
  const ElementId line = eng::Sketch::of(floor->native()).getCurves()[0]->id();
  const std::string before = pictureOf(document->native());
  {
    Transaction t(document, "One line too many");
    t.Start();
    {
      // Suspended for the length of this block, so that the outline may be open for a moment. The
      // block must end before Commit, which then finds a line that closes no loop and rolls back.
      const auto suspended = New<SuspendUpdating>(document);
      ElementTransformUtils::CopyElement(document, line, {1, 2, 0});
    }
    EXPECT_EQ(t.Commit(), TransactionStatus::RolledBack);
  }
  EXPECT_EQ(pictureOf(document->native()), before);
  // After the rollback the floor and its spot must still be usable; moving the floor shows that
  // nothing was left waiting.
  changed([&] { document->Move(floor, {0, 0, 2}); });
}

// Whoever tries something and takes it back has not accepted what contradicted before.
TEST_F(Dimensions, StillHoldAfterATrial) {
  const auto grids = changed([&] {
    const auto both = gridsAt({0, 10});
    across(both)->set_IsLocked(true);
    // The grids are locked ten feet apart and one is pinned, so the other cannot move without
    // contradicting the dimension.
    both[1]->set_Pinned(true);
    return both;
  });
  Transaction t(document, "Move one of two");
  t.Start();
  {
    // While updating is suspended, the forbidden move is not refused on the spot but remains to be
    // judged.
    const auto suspended = New<SuspendUpdating>(document);
    ElementTransformUtils::MoveElement(document, grids[0]->get_Id(), {2, 0, 0});
    // The trial changes nothing and is rolled back at once. Taking it back must not wipe out the
    // record that the earlier move is still unchecked; otherwise Commit would accept grids 8 feet
    // apart.
    SubTransaction trial(document);
    trial.Start();
    trial.RollBack();
  }
  EXPECT_EQ(t.Commit(), TransactionStatus::RolledBack);
  EXPECT_EQ(placesOf(grids), (Places{0, 10}));
}

// A plan with a chain over all its grids, some equal and some locked, and walls on one of them.
TEST_F(Dimensions, MoveExactlyWhatHangsOnThem) {
  std::vector<Ref<Grid>> grids;
  std::vector<Ref<Wall>> walls;
  changed([&] {
    Places places;
    for (int i = 0; i < 40; ++i) places.push_back(i * 10);
    grids = gridsAt(places);
    // Locking segments 20 to 24 ties grids 20 to 25 together. A second chain keeps grids 10 to 14
    // equally far apart, and the remaining grids are measured but free.
    const auto locked = across(grids)->get_Segments();
    for (int i = 20; i < 25; ++i) locked->get_Item(i)->set_IsLocked(true);
    across(std::vector(grids.begin() + 10, grids.begin() + 15))->set_AreSegmentsEqual(true);
    for (int i = 0; i < 13; ++i) {
      // The walls stand at 202, two feet from grid 20. Each is 9 feet long with 11 feet to the
      // next, so they do not touch and follow by their locks alone.
      walls.push_back(newWall({202, i * 20.0, 0}, {202, i * 20.0 + 9, 0}));
      across<Element>({grids[20], walls.back()})->set_IsLocked(true);
    }
  });
  // Looks the elements up by id in the model it is given, so it can check the reopened document as
  // well. For grid 22 the locked group moves as one. For grid 14 the inner grids take their share:
  // moved by 2, grids 11, 12 and 13 go by 0.5, 1 and 1.5, while grid 10 stays.
  const auto isMoved = [&](const Ref<Document>& model, int grid, double by) {
    for (int i = 0; i < 40; ++i) {
      const auto g = as<Grid>(model->get_Element(grids[std::size_t(i)]->get_Id()));
      const bool follows = grid == 22 ? i >= 20 && i <= 25 : i == grid;
      EXPECT_NEAR(placesOf({g})[0],
                  i * 10 + (follows                          ? by
                            : grid == 14 && i > 10 && i < 14 ? by * (i - 10) / 4
                                                             : 0),
                  1e-9)
          << i;
    }
    for (const Ref<Wall>& w : walls) {
      const auto line = as<LocationCurve>(as<Wall>(model->get_Element(w->get_Id()))->get_Location())->get_Curve();
      EXPECT_NEAR(line->get_EndPoint(0).get_X(), 202 + (grid == 22 ? by : 0), 1e-9);
    }
  };
  const std::string before = pictureOf(document->native());
  changed([&] { move(grids[22], 1); });
  isMoved(document, 22, 1);
  document->native().undo();
  // One undo has to bring back the followers too. The comparison is made within EXPECT_TRUE, so a
  // failure does not print two whole pictures.
  EXPECT_TRUE(pictureOf(document->native()) == before);
  changed([&] { move(grids[14], 2); });
  isMoved(document, 14, 2);
  document->native().undo();

  // The same checks after a round trip through the file image: locks and ids must both survive it
  // for a move in the opened document to take the same elements along.
  eng::ADocument& again = host.newDocument();
  eng::DocumentFile::openImage(again, eng::DocumentFile::image(document->native()));
  const Ref<Document> opened = Document::of(again);
  Transaction t(opened, "Move");
  t.Start();
  EXPECT_TRUE(opened->Move(grids[22]->get_Id(), {3, 0, 0}));
  EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  isMoved(opened, 22, 3);
}

// In families, dimensions also measure angles and arcs. They hold what is drawn there.
struct FamilyDimensions : Dimensions {
  // The base class has already made a project when this second document is created. The inherited
  // create, level and wallType still belong to that project, so tests here draw with make, and one
  // of them uses wallType as a foreign element.
  eng::ADocument& family = host.newDocument();
  Ref<Creation::FamilyItemFactory> make;
  Ref<View> plan;
  void SetUp() override {
    eng::Transaction t(family, "New family");
    t.start();
    eng::addFamilyContent(family, BuiltInCategory::OST_Furniture);
    t.commit();
    // From here on the inherited helpers work on the family. The view has to be looked up after
    // this line, or it would come from the project.
    document = Document::of(family);
    make = document->get_FamilyCreate();
    plan = first<View>();
  }
  // The ends are passed on in reverse: to becomes the bubble end and from the free end, which the
  // tests read back with get_FreeEnd. The cut vector points up, so the plane stands upright over
  // the drawn line.
  Ref<ReferencePlane> plane(const XYZ& from, const XYZ& to) {
    return make->NewReferencePlane(to, from, {0, 0, 1}, nullptr);
  }
};

TEST_F(FamilyDimensions, MeasureAnglesAndArcs) {
  const double turn = std::numbers::pi / 3;
  changed([&] {
    // Both planes pass through the origin and enclose 60 degrees. Crossing planes form two
    // different angles, so the references alone do not settle which is measured.
    const auto first = New<Reference>(plane({-1, 0, 0}, {9, 0, 0}));
    const auto second = New<Reference>(
        plane({-std::cos(turn), -std::sin(turn), 0}, {std::cos(turn), std::sin(turn), 0}));
    const auto creation = application->get_Create();
    const auto arcOf = [&](double from, double to) {
      return creation->NewArc(XYZ(), 2, from, to, XYZ(1, 0, 0), XYZ(0, 1, 0));
    };
    EXPECT_NEAR(*make->NewAngularDimension(plan, arcOf(0, turn), first, second)->get_Value(), turn, 1e-9);
    // This arc runs from 60 to 180 degrees and so picks the larger angle, 120 degrees.
    const auto other = make->NewAngularDimension(plan, arcOf(turn, std::numbers::pi), second, first);
    EXPECT_NEAR(*other->get_Value(), 2 * turn, 1e-9) << "the arc says which angle is meant";
    EXPECT_EQ(other->get_ValueString(), String("120.00°"));

    const auto plane = make->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    const Ref<Element> drawn = make->NewModelCurve(creation->NewArc(XYZ(), 6, 0, 2, XYZ(1, 0, 0), XYZ(0, 1, 0)), plane);
    const auto arc = New<Reference>(drawn);
    EXPECT_EQ(make->NewRadialDimension(plan, arc, {3, 1, 0})->get_Value(), 6);
    // The first arc, of radius 2, says where the dimension stands, and the second is what it
    // measures. The planes bound the part that counts: 6 * pi / 3, although the drawn arc goes on
    // to 2 radians.
    const auto along = make->NewArcLengthDimension(plan, arcOf(0, turn), arc, first, second);
    EXPECT_NEAR(*along->get_Value(), 6 * turn, 1e-9);
    EXPECT_EQ(along->get_DimensionShape(), DimensionShape::ArcLength);
    along->set_IsLocked(true);
    EXPECT_EQ(thrownBy<ArgumentException>([&] { make->NewRadialDimension(plan, first, {}); }).get_Message(),
              "One of the conditions for the inputs was not satisfied. Consult the documentation for requirements for "
              "each argument.");
    const auto references = New<ReferenceArray>();
    // The message counts from zero and names the first reference that cannot be used. Giving the
    // same plane twice, at 0 and 1, is not what it complains about.
    for (const auto& r : {first, first, New<Reference>(wallType)}) references->Append(r);
    EXPECT_EQ(thrownBy<ArgumentException>([&] {
                make->NewLinearDimension(plan, Line::get_Unbound({}, {0, 1, 0}), references);
              }).get_Message(),
              "Reference [2] in references input is invalid.\nParameter name: references")
        << "it belongs to another document";
  });
}

// The current type says how far apart the planes are. Both go away from the middle, which is pinned, and what stands
// between them is as wide.
TEST_F(FamilyDimensions, TakeTheirValueFromTheCurrentType) {
  using enum BuiltInParameterGroup;
  const Ref<FamilyManager> manager = document->get_FamilyManager();
  std::vector<Ref<ReferencePlane>> planes;
  const auto [whole, box, small] = changed([&] {
    const auto type = manager->NewType("Small");
    const auto width = manager->AddParameter("Width", PG_GEOMETRY, ParameterType::Length, false);
    const auto half = manager->AddParameter("Half", PG_GEOMETRY, ParameterType::Length, false);
    const auto angle = manager->AddParameter("Angle", PG_GEOMETRY, ParameterType::Angle, false);
    manager->Set(width, 5.0);
    manager->SetFormula(half, "Width / 2");
    // The pinned plane comes first in the list, although it stands between the others. The chain
    // goes by position, not by the order of the references, so the plane at 0 remains the middle.
    for (const double x : {0, -1, 2}) planes.push_back(plane({x, 9, 0}, {x, 0, 0}));
    planes[0]->set_Pinned(true);
    const auto measure = [&](const std::vector<Ref<ReferencePlane>>& of) {
      const auto references = New<ReferenceArray>();
      for (const auto& p : of) references->Append(New<Reference>(p));
      return make->NewLinearDimension(plan, Line::get_Unbound({}, {1, 0, 0}), references);
    };
    // The equality keeps the planes symmetrical, and the label further down sets their distance.
    // With the middle pinned, the two together leave just one place for each plane.
    measure(planes)->set_AreSegmentsEqual(true);
    const auto d = measure({planes[1], planes[2]});

    const auto foot = profileOf({{-1, 0, 0}, {1, 0, 0}, {1, 3, 0}, {-1, 3, 0}});
    const auto made = make->NewExtrusion(true, foot, make->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 1);
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(made->get_Geometry(options)->get_Objects()->get_Item(0));
    // The sides of the extrusion are aligned to the outer planes, the right one to planes[2] and
    // the left one to planes[1], so its width follows from theirs.
    for (const Ref<Face>& f : solid->get_Faces())
      if (const double out = as<PlanarFace>(f)->get_Normal().get_X(); std::abs(out) > 0.9)
        make->NewAlignment(plan, New<Reference>(planes[out > 0 ? 2 : 1]), f->get_Reference());

    EXPECT_FALSE(d->get_Label());
    // A length cannot take its value from an angle parameter; the kinds have to match.
    EXPECT_THROW(d->set_Label(angle), ArgumentException);
    // Half has the formula Width / 2, so the planes are set 2.5 apart at once. Labelling with
    // Width afterwards replaces this label and gives 5.
    d->set_Label(half);
    EXPECT_NEAR(*d->get_Value(), 2.5, 1e-9) << "which follows from another";
    d->set_Label(width);
    EXPECT_EQ(d->get_Label()->get_Definition()->get_Name(), String("Width"));
    return std::tuple(d, made, type);
  });
  // Three readings of one width: the dimension, the plane on the left at half of it, and the
  // volume, for an extrusion 3 deep and 1 high. They differ if a step between parameter and solid
  // was left out.
  const auto isWide = [&, whole = whole, box = box](double feet) {
    EXPECT_NEAR(*whole->get_Value(), feet, 1e-9);
    EXPECT_NEAR(planes[1]->get_FreeEnd().get_X(), -feet / 2, 1e-9);
    EXPECT_NEAR(eng::geo::volumeOf(*box->native().getGeometry()), feet * 3, 1e-9);
  };
  isWide(5);
  changed([&] {
    // The new type becomes the current one, so the value set next belongs to it, and Small keeps
    // its 5.
    manager->NewType("Large");
    manager->Set(manager->get_Parameter("Width"), 9.0);
  });
  isWide(9);
  changed([&, small = small] { manager->set_CurrentType(small); });
  isWide(5);
  changed([&, whole = whole] {
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { whole->set_IsLocked(true); }).get_Message(),
              "Cannot make segment locked if it has been labeled.");
    // Without its label the dimension no longer listens to the parameter. Setting Width to 7
    // therefore leaves the planes 5 apart.
    whole->set_Label(nullptr);
    manager->Set(manager->get_Parameter("Width"), 7.0);
  });
  isWide(5);
}

// A round post is as thick as its type says, whether its outline is one circle or made of arcs.
TEST_F(FamilyDimensions, HoldRadii) {
  const Ref<FamilyManager> manager = document->get_FamilyManager();
  const auto creation = application->get_Create();
  const auto arc = [&](double x, double from, double to) {
    return creation->NewArc(XYZ(x, 0, 0), 2, from, to, XYZ(1, 0, 0), XYZ(0, 1, 0));
  };
  const double half = std::numbers::pi;
  const auto post = [&](const std::vector<Ref<Arc>>& outline) {
    const auto profile = New<CurveArrArray>();
    profile->Append(New<CurveArray>());
    for (const auto& a : outline) profile->get_Item(0)->Append(a);
    return make->NewExtrusion(true, profile, make->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 1);
  };
  const auto [first, posts] = changed([&] {
    // Parameter values are kept per type, so a type has to exist before the radius can hold one.
    manager->NewType("Thick");
    const auto radius = manager->AddParameter("Radius", BuiltInParameterGroup::PG_GEOMETRY, ParameterType::Length,
                                              false);
    // The first outline consists of two half circles and the second of one full circle, both with
    // radius 2.
    std::vector<Ref<Extrusion>> made{post({arc(0, 0, half), arc(0, half, 2 * half)}), post({arc(20, 0, 2 * half)})};
    Ref<Dimension> labelled;
    for (const auto& extrusion : made) {
      // Just the first arc of each outline is labelled. In the post made of two halves, the other
      // half has to take the same radius, or the outline would no longer close.
      const auto drawn = extrusion->get_Sketch()->get_Profile()->get_Item(0)->get_Item(0);
      const auto d = make->NewRadialDimension(plan, drawn->get_Reference(), {30, 30, 0});
      EXPECT_FALSE(d->get_Label());
      d->set_Label(radius);
      if (!labelled) labelled = d;
    }
    // The parameter had no value of its own when the label was set, so it took the 2 that was
    // measured. Setting it to 3 then changes both posts, whose height of 1 makes the volume 9 *
    // pi.
    EXPECT_EQ(manager->get_CurrentType()->AsDouble(radius), 2) << "it takes the measured value";
    manager->Set(radius, 3.0);
    return std::tuple(labelled, made);
  });
  for (const auto& extrusion : posts)
    EXPECT_NEAR(eng::geo::volumeOf(*extrusion->native().getGeometry()), 9 * half, 1e-9);
  EXPECT_EQ(first->get_Value(), 3);
  // Everything was made in one transaction, so a single undo removes the dimensions along with the
  // posts.
  ASSERT_TRUE(document->native().undo());
  EXPECT_FALSE(document->native().only<eng::Dimension>());
}

// A strip that goes aside by its own width stays as wide, and an arc between two corners grows with them.
TEST_F(FamilyDimensions, HoldStripsAndArcs) {
  // Curves are addressed by the order in which they are drawn: 0 to 3 are the strip, 4 to 7 the
  // short lines at the corners, and 8 is the arc.
  std::vector<Ref<ModelCurve>> drawn;
  const auto draw = [&](const Ref<Curve>& curve) {
    const auto ground = make->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    drawn.push_back(make->NewModelCurve(curve, ground));
  };
  const auto line = [&](const XYZ& from, const XYZ& to) { draw(Line::get_Bound(from, to)); };
  const auto hold = [&](const Ref<ReferencePlane>& plane, std::size_t curve) {
    make->NewAlignment(plan, New<Reference>(plane), New<Reference>(drawn[curve]));
  };
  const auto [left, corner, top] = changed([&] {
    const std::vector<XYZ> strip{{20, 0, 0}, {21, 0, 0}, {21, 9, 0}, {20, 9, 0}};
    for (std::size_t i = 0; i < 4; ++i) line(strip[i], strip[(i + 1) % 4]);
    const auto first = plane({20, 0, 0}, {20, 9, 0}), second = plane({21, 0, 0}, {21, 9, 0});
    hold(first, 3);
    hold(second, 1);
    const auto references = New<ReferenceArray>();
    for (const auto& p : {first, second}) references->Append(New<Reference>(p));
    // The planes are locked one foot apart, as wide as the strip. The lines follow their planes by
    // the alignments above.
    make->NewLinearDimension(plan, Line::get_Unbound({}, {1, 0, 0}), references)->set_IsLocked(true);

    line({0, 0, 0}, {0, 4, 0});
    line({0, 4, 0}, {1, 4, 0});
    line({4, 0, 0}, {4, -1, 0});
    line({4, 0, 0}, {5, 0, 0});
    draw(application->get_Create()->NewArc(XYZ(), 4, 0, std::numbers::pi / 2, XYZ(1, 0, 0), XYZ(0, 1, 0)));
    const auto aside = plane({4, -1, 0}, {4, 0, 0}), above = plane({0, 4, 0}, {1, 4, 0});
    hold(aside, 6);
    hold(above, 5);
    return std::tuple(first, aside, above);
  });
  changed([&, left = left, corner = corner, top = top] {
    // The left side goes from 20 to 21, exactly where the right side stood. Lines that lie on one
    // another for a moment must not be taken for one, or the strip would collapse instead of going
    // on to 22.
    document->Move(left, {1, 0, 0});
    document->Move(corner, {2, 0, 0});
    document->Move(top, {0, 2, 0});
  });
  const auto spans = [&](std::size_t i, const XYZ& from, const XYZ& to) {
    const Ref<Curve> now = drawn[i]->get_GeometryCurve();
    EXPECT_TRUE(now->get_EndPoint(0).IsAlmostEqualTo(from) && now->get_EndPoint(1).IsAlmostEqualTo(to)) << i;
  };
  spans(0, {21, 0, 0}, {22, 0, 0});
  spans(2, {22, 9, 0}, {21, 9, 0});
  // The corners moved to (6, 0) and (0, 6), and the arc keeps meeting both. Its radius grew from 4
  // to 6 with them.
  spans(8, {6, 0, 0}, {0, 6, 0});
  EXPECT_NEAR(as<Arc>(drawn[8]->get_GeometryCurve())->get_Radius(), 6, 1e-9);
}

// A parameter that is new takes the value of what it is to hold, which never changes sides.
TEST_F(FamilyDimensions, GiveNewParametersTheirValue) {
  const Ref<FamilyManager> manager = document->get_FamilyManager();
  std::vector<Ref<ReferencePlane>> planes;
  Ref<FamilyParameter> width;
  Ref<Dimension> d;
  const auto places = [&] { return Places{planes[0]->get_FreeEnd().get_X(), planes[1]->get_FreeEnd().get_X()}; };
  changed([&] {
    const auto first = manager->NewType("First");
    // The second type is current when the parameter gets its value. Switching to the first one
    // later shows that it was given the same value, since nothing moves.
    manager->NewType("Second");
    width = manager->AddParameter("Width", BuiltInParameterGroup::PG_GEOMETRY, ParameterType::Length, false);
    // The second plane is on the negative side of the first. The measured distance is 4 all the
    // same, and the side has to be remembered separately.
    for (const double x : {0, -4}) planes.push_back(plane({x, 9, 0}, {x, 0, 0}));
    const auto references = New<ReferenceArray>();
    for (const auto& p : planes) references->Append(New<Reference>(p));
    d = make->NewLinearDimension(plan, Line::get_Unbound({}, {1, 0, 0}), references);
    d->set_IsLocked(true);
    d->set_Label(width);
    EXPECT_EQ(places(), (Places{0, -4}));
    manager->set_CurrentType(first);
    EXPECT_EQ(places(), (Places{0, -4}));
  });
  EXPECT_FALSE(d->get_IsLocked()) << "the parameter holds it now";
  // Zero is the critical value: the planes then coincide and no longer show which side the second
  // was on. The 5 that follows must still put it at -5.
  for (const double value : {6.0, 0.0, 5.0}) {
    changed([&] { manager->Set(width, value); });
    EXPECT_EQ(places(), (Places{0, -value}));
  }
  // A negative distance does not mean the other side; it is refused, and both the parameter and
  // the planes keep their last state of 5.
  changed([&] { EXPECT_THROW(manager->Set(width, -3.0), InvalidOperationException); });
  EXPECT_EQ(manager->get_CurrentType()->AsDouble(width), 5);
  EXPECT_EQ(places(), (Places{0, -5}));
}

// What a drawn line is held to takes it along, and the lines that meet it there grow or shrink.
TEST_F(FamilyDimensions, HoldDrawnLines) {
  std::vector<Ref<ModelCurve>> outline;
  const Ref<ReferencePlane> side = changed([&] {
    const auto ground = make->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    const std::vector<XYZ> corners{{0, 0, 0}, {6, 0, 0}, {6, 4, 0}, {0, 4, 0}};
    for (std::size_t i = 0; i < 4; ++i)
      outline.push_back(make->NewModelCurve(Line::get_Bound(corners[i], corners[(i + 1) % 4]), ground));
    const auto made = plane({7, 0, 0}, {7, 4, 0});
    // The plane is at 7 and the right side of the rectangle at 6. The alignment itself moves that
    // line by one foot, which is why the bottom line is 7 long before anything else happens.
    make->NewAlignment(plan, New<Reference>(made), New<Reference>(outline[1]));
    return made;
  });
  const auto spans = [&](int i, const XYZ& from, const XYZ& to) {
    const Ref<Curve> line = outline[std::size_t(i)]->get_GeometryCurve();
    EXPECT_TRUE(line->get_EndPoint(0).IsAlmostEqualTo(from) && line->get_EndPoint(1).IsAlmostEqualTo(to)) << i;
  };
  spans(0, {0, 0, 0}, {7, 0, 0});
  // From 7 to 9: the right side moves as a whole, while the lines below and above it keep their
  // ends at x = 0 and get longer.
  changed([&] { document->Move(side, {2, 0, 0}); });
  spans(0, {0, 0, 0}, {9, 0, 0});
  spans(1, {9, 0, 0}, {9, 4, 0});
  spans(2, {9, 4, 0}, {0, 4, 0});
}
