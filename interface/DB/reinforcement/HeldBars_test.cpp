// Whatever happens to a wall, its neighbour, its type and its covers: no bar comes nearer to a face than its cover.
#include <random>
#include "engine/reinforcement/RebarHost.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/reinforcement/Regions.h"
#include "interface/testing/concreteModel.h"
#include "runtime/rounds.h"

namespace Vantrel::Tarsil::DB::Structure {
namespace {

using eng::geo::Vec;

// Shared ground for the tests below. The random test draws a wall and its sets, then lets change()
// alter the model and expectCovered() measure the result. Both work on the fields here, so wall
// must be set and sets filled before either is called: change() picks from sets with a remainder
// by its size, which an empty vector would not survive.
struct HeldBars : ConcreteModel {
  // Null while no neighbour stands. both() and change() decide by this, so whoever deletes the
  // neighbour and goes on with change() must clear the field too.
  Ref<Wall> wall, neighbour;
  std::vector<Ref<Rebar>> sets;
  // Seeded anew for each series of changes, so that a failing seed and step can be played again.
  std::mt19937 random;
  // The generator gives 32 bits, so the division by 2^32 yields at least 0 and less than 1. A draw
  // of 2147483648 is one half: number(8, 30) is then 19.
  double number(double from, double to) { return from + (to - from) * (random() / 4294967296.0); }

  // How much nearer than allowed a point of a bar lies to a face that is right beside it.
  double excess(const eng::HostFace& face, Vec at, Vec along, double diameter) {
    const eng::HostFace::Plane plane = face.planeAt(at);
    // Zero lies below the limit of expectCovered(), so such a face counts as kept. Only level or
    // nearly level faces of others are left out; their upright ones are still measured.
    if (!face.isOwn && std::abs(plane.out.z) > 0.5) return 0;  // the wall hangs over its lower neighbour
    // The point is projected at a right angle onto the plane. This takes plane.out to have length
    // 1, as nothing divides by it.
    const Vec foot = at + plane.out * dot(plane.at - at, plane.out);
    // The box begins turned inside out, so that the first corner sets both of its ends.
    Vec low{1e9, 1e9, 1e9}, high = -low;
    for (const Vec& c : face.corners) {
      low = {std::min(low.x, c.x), std::min(low.y, c.y), std::min(low.z, c.z)};
      high = {std::max(high.x, c.x), std::max(high.y, c.y), std::max(high.z, c.z)};
    }
    // The box of a face that is square to an axis has no thickness in that direction. Without this
    // margin a rounding error would put the foot outside, and the face would not be measured.
    constexpr double near = 1e-6;
    // A foot outside the box means that the face is not beside the point but somewhere along its
    // plane. The box follows the axes, so for a slanting face it is larger than the face itself.
    if (foot.x < low.x - near || foot.y < low.y - near || foot.z < low.z - near || foot.x > high.x + near ||
        foot.y > high.y + near || foot.z > high.z + near)
      return 0;
    // How far the round bar reaches from its axis towards the face: the full radius where it runs
    // along the face, nothing where it runs straight at it. With a share of 0.6 the root is 0.8,
    // so a diameter of 0.1 gives 0.04. The max keeps a share rounded to just over 1 from giving
    // the root of a negative number.
    const double share = dot(along, plane.out), thick = std::sqrt(std::max(0.0, 1 - share * share)) * diameter / 2;
    // Wanted depth of the axis less its real depth. With a cover of 0.1 and a thick of 0.03, an
    // axis 0.15 deep gives -0.02, which is allowed, and one 0.12 deep gives 0.01, which is too
    // near.
    return face.cover + thick - dot(plane.at - at, plane.out);
  }
  // An ASSERT leaves only this method, not the test that calls it, so the caller has to ask
  // HasFatalFailure() afterwards.
  void expectCovered() {
    // Asked for on each call, because a change may have moved the faces, given them another cover
    // or brought a neighbour.
    const std::vector<eng::HostFace> faces = eng::RebarHost(wall->native()).getFaces();
    for (const Ref<Rebar>& set : sets) {
      const auto& bars = static_cast<const eng::Rebar&>(set->native());
      const eng::geo::Extent box = bars.getExtent();
      // excess() returns 0 where no face is beside a point, so bars that were left behind far off
      // their wall would pass it. This comparison of the boxes catches them. The wall's box is
      // widened by 1e-5, so that a bar which just touches its limit is not refused for a rounding
      // error.
      eng::geo::Extent whole = wall->native().getExtent();
      whole.min = whole.min - Vec{1e-5, 1e-5, 1e-5};
      whole.max += Vec{1e-5, 1e-5, 1e-5};
      ASSERT_TRUE(box.min.x > whole.min.x && box.min.y > whole.min.y && box.min.z > whole.min.z &&
                  box.max.x < whole.max.x && box.max.y < whole.max.y && box.max.z < whole.max.z);
      // The row runs along the normal of the bars or against it, depending on the side on which it
      // was laid out.
      const Vec axis = bars.getNormal() * (bars.layout.onNormalSide ? 1 : -1);
      // Only the first and the last bar of a row are measured: the others are the same shape,
      // moved along a straight line between these two.
      for (const double end : {0.0, bars.layout.getLength()})
        for (const eng::BarPiece& piece : bars.getPieces())
          for (const double share : {0.0, 0.5, 1.0}) {
            // The direction of the bar at this point, which excess() needs for its thickness. A
            // straight piece has one direction; in a bent one it turns with the angle size *
            // share. At share 0 it is piece.y, and after a quarter circle it is -piece.x.
            const Vec along = piece.isStraight()
                                  ? piece.x
                                  : piece.y * std::cos(piece.size * share) - piece.x * std::sin(piece.size * share);
            // A result that is not a number fails here as well, since it is not less than the
            // limit.
            for (const eng::HostFace& f : faces)
              ASSERT_LT(excess(f, piece.pointAt(share) + axis * end, along, bars.getDiameter()), 1e-5);
          }
    }
  }

  // Used where the walls are turned or mirrored. A neighbour that is not there is left out, so the
  // list holds one id or two.
  std::vector<ElementId> both() const {  // so that no joint becomes a splinter
    std::vector<ElementId> ids{wall->get_Id()};
    if (neighbour) ids.push_back(neighbour->get_Id());
    return ids;
  }
  // Makes one change out of ten, drawn at random. It has to run inside changed(), as it opens no
  // change of its own. How many numbers it draws depends on the case and on the model, so the same
  // series comes back only from the same seed and the same start.
  void change() {
    // Reads the line from the wall on each call, so it gives the present one after earlier steps
    // have moved or turned the wall.
    const auto axis = [&] { return as<LocationCurve>(wall->get_Location())->get_Curve(); };
    const auto deed = random() % 10;
    switch (deed) {
      case 0: {  // longer, or shorter
        const XYZ from = axis()->get_EndPoint(0), to = axis()->get_EndPoint(1);
        // The start and the direction stay; only the length is new, from 8 to 30 ft.
        const XYZ way = (to - from).Normalize() * number(8, 30);
        return as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound(from, from + way));
      }
      case 1:
        return void(wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(number(6, 25)));
      case 2: {
        // The type itself is edited, not the wall, so the thickness changes for whatever walls are
        // of this type.
        const auto type = document->native().edit(document->native().at<eng::WallType>(plain));
        type->layers = {{number(0.6, 2), {}}};
        return;
      }
      case 3:
        return first<RebarCoverType>()->set_CoverDistance(number(0.05, 0.2));
      case 4: {  // a neighbour comes, at a slant as well, or goes
        // The exchange clears the field before Delete is called, so that no later step meets a
        // deleted neighbour. The void() at the end gives the expression the return type of this
        // method.
        if (neighbour) return document->Delete(std::exchange(neighbour, nullptr)), void();
        // Either end of the wall may get the neighbour, so that both ends of the bars are tried.
        const XYZ at = axis()->get_EndPoint(int(random() % 2)),
                  way = (axis()->get_EndPoint(1) - axis()->get_EndPoint(0)).Normalize();
        // In radians, on both sides of a right angle: about 69 to 109 degrees.
        const double turn = number(1.2, 1.9);
        // The direction of the wall, turned by this angle in plan. The neighbour begins exactly on
        // the end of the wall's line, so that the two meet.
        const XYZ aside(way.get_X() * std::cos(turn) - way.get_Y() * std::sin(turn),
                        way.get_X() * std::sin(turn) + way.get_Y() * std::cos(turn), 0);
        neighbour = newConcreteWall(at, at + aside * number(4, 12), number(5, 25));
        return;
      }
      case 5: {
        const Ref<Rebar>& set = sets[random() % sets.size()];
        // Only the spacing is new. The length and the side are handed back as they are, since the
        // call sets the whole layout.
        return set->SetLayoutAsMaximumSpacing(number(0.3, 2), set->get_ArrayLength(), set->get_BarsOnNormalSide(), true,
                                              true);
      }
      case 6:
        return ElementTransformUtils::RotateElements(document, both(), Line::get_Bound({5, 5, 0}, {5, 5, 1}),
                                                     number(0, 6));
      case 7:
        // Here the wall goes without its neighbour, so a joint between them may come apart. Moves
        // of up to 500 ft also show whether the bars come along when their host goes far.
        return ElementTransformUtils::MoveElement(document, wall->get_Id(), {number(-500, 500), 3, 0});
      case 8: {
        const double turn = number(0, 6);
        // The normal has no z, so the mirror stands upright: heights stay, and only the plan is
        // reversed.
        const XYZ normal(std::cos(turn), std::sin(turn), 0);
        return ElementTransformUtils::MirrorElements(document, both(), New<Plane>(normal, XYZ(5, 5, 0)));
      }
      default:
        // Reached by a draw of 9. Where there is more than one bar type, the second is taken half
        // of the time, else the type in bar. Only the first set changes, so the sets may come to
        // have different diameters.
        return sets[0]->set_BarType(
            as<RebarBarType>(document->get_RebarBarTypes()->get_Size() > 1 && random() % 2
                                 ? Ref<Element>(*std::next(document->get_RebarBarTypes()->begin()))
                                 : Ref<Element>(bar)));
    }
  }
};

TEST_F(HeldBars, NeverComeNearerToAFaceThanTheirCover) {
  // Each seed draws the wall anew and then changes it 20 times. The changes add up, so later steps
  // begin from a model that earlier ones have already bent out of shape.
  for (int seed = 0; seed < rounds(35); ++seed) {
    changed([&] {
      // The document is the same for all seeds, and an earlier one may have changed the thickness
      // and the cover. Both are put back first, because the places of the bars below are reckoned
      // from them.
      document->native().edit(document->native().at<eng::WallType>(plain))->layers = {{0.75, {}}};
      first<RebarCoverType>()->set_CoverDistance(cover);
      wall = newConcreteWall({0, 0, 0}, {20, 0, 0});
      sets = {newUs(wall)};
      // The wall's line runs along y = 0 and it is 0.75 thick, so one face is at 0.375. The bar
      // lies cover + d / 2 inside that face: with a cover of 0.1 and a d of 0.05, at 0.25.
      const double y = 0.375 - cover - d / 2;
      sets.push_back(newBars(wall, {0, 0, 1}, {{cover, y, cover + d / 2}, {20 - cover, y, cover + d / 2}}));
      // The row goes up from cover + d / 2 and ends as far below a height of 20. Its first and
      // last bars thus have no room to spare, and a small change is enough to push them.
      sets.back()->SetLayoutAsMaximumSpacing(1, 20 - 2 * cover - d, true, true, true);
    });
    random.seed(unsigned(seed));
    eng::ADocument& model = document->native();
    for (int step = 0; step < 20; ++step) {
      SCOPED_TRACE(std::to_string(seed) + ", " + std::to_string(step));
      // Taken before the change, so that undo can be held against the state of the whole model and
      // not only of the bars.
      const std::string before = pictureOf(model);
      changed([&] { change(); });
      const std::string after = pictureOf(model);
      expectCovered();
      // Without this, the steps would go on after a bar was found too near, and the first failure
      // would be buried under others.
      if (HasFatalFailure()) return;
      // A change may leave the model as it was, as when a set is given the bar type it has. Then
      // undo has no difference to show, and the step ends here.
      if (after == before) continue;
      ASSERT_TRUE(model.undo());
      ASSERT_EQ(pictureOf(model), before);
      // The redo is also needed for the steps that follow: after undo alone, the field neighbour
      // could name a wall that is no longer in the model, or miss one that is back.
      ASSERT_TRUE(model.redo());
      ASSERT_EQ(pictureOf(model), after);
    }
    changed([&] {
      // The next seed draws its wall in the same place, and change() must find neighbour empty
      // there.
      document->Delete(wall);
      if (neighbour) document->Delete(std::exchange(neighbour, nullptr));
    });
  }
}

// The first and the last one may lie off the ends, as stirrups do, also when one of them is at its cover.
TEST_F(HeldBars, FillTheirConcreteAgain) {
  // From a first bar right at its cover to one most of a foot further in.
  for (const double gap : {0.0, 0.04, 0.25, 0.8}) {
    wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
    // The first bar lies x from the near end and the last one lies last from the far end. The two
    // distances differ for most of the gaps, so a row that is shifted or reversed would be
    // noticed.
    const double x = cover + d / 2 + gap, last = cover + d / 2 + 0.25;
    const auto set = changed([&] {
      const auto bars = newBars(wall, {1, 0, 0}, {{x, 0, cover}, {x, 0, 20 - cover}});
      bars->SetLayoutAsMaximumSpacing(1, 20 - x - last, true, true, true);
      return bars;
    });
    // Longer, much shorter and back to the length in which it was drawn. With x and last at 0.5,
    // the row has to be 29, 7 and 19 ft long.
    for (const double length : {30.0, 8.0, 20.0}) {
      changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({}, {length, 0, 0})); });
      EXPECT_NEAR(set->get_ArrayLength(), length - x - last, 1e-6) << gap;
    }
    // The wall for the next gap is drawn in the same place.
    changed([&] { document->Delete(wall); });
  }
}

// Bars and mats lie where they are drawn, whatever others have seen of their host that are gone.
TEST_F(HeldBars, AreDrawnAnewWhereTheirHostIsNow) {
  const auto storey = changed([&] { return document->get_Create()->NewLevel(10); });
  wall = changed([&] {
    return document->get_Create()->NewWall(Line::get_Bound({0, 0, 10}, {20, 0, 10}),
                                           as<WallType>(document->get_Element(plain)), storey, 10, 0, false, true);
  });
  const auto draw = [&](double z) { return newBars(wall, {1, 0, 0}, {{5, 0, z + 2}, {5, 0, z + 8}}); };
  const auto drawMat = [&](double z) {
    const auto outline = loopOf({{2, 0, z + 2}, {8, 0, z + 2}, {8, 0, z + 8}, {2, 0, z + 8}});
    return document->get_Create()->NewAreaReinforcement(wall, outline, {0, 0, 1});
  };
  // The lowest start of a side is enough, because in a closed loop that runs one way each corner
  // is the start of one side.
  const auto footOf = [](const Ref<AreaReinforcement>& mat) {
    double foot = INFINITY;
    for (const Ref<Element>& side : *mat->get_Curves())
      foot = std::min(foot, as<AreaReinforcementCurve>(side)->get_Curve()->get_EndPoint(0).get_Z());
    return foot;
  };
  for (const bool isMat : {false, true}) {
    // Asked for in each round, since the level stays where the round before has put it: 10 for the
    // bars, 13 for the mats.
    const double z = storey->get_Elevation();
    const Ref<Element> old = changed([&] { return isMat ? Ref<Element>(drawMat(z)) : Ref<Element>(draw(z)); });
    // The order matters: the first ones are drawn and deleted before the level moves, so that only
    // what is left of them could lead the next ones astray.
    changed([&] { document->Delete(old); });
    // With the level at 10, it goes to 13 and the new bars are drawn from 15. They must stay at
    // 15, which is z + 5. If the rise of 3 were added to them once more, they would be at 18.
    changed([&] { storey->set_Elevation(z + 3); });
    if (isMat) {
      EXPECT_NEAR(footOf(changed([&] { return drawMat(z + 3); })), z + 5, 1e-6);
      continue;
    }
    const auto bars = changed([&] { return draw(z + 3); });
    EXPECT_NEAR(bars->GetCenterlineCurves(false)[0]->get_EndPoint(0).get_Z(), z + 5, 1e-6);
    // Takes the bars out of the wall before the round with the mats.
    changed([&] { document->Delete(bars); });
  }
}

// Who sets the heights of a project changes them all at once.
TEST_F(HeldBars, GoUpByAllStoreysBelowThatBecomeHigher) {
  const auto create = document->get_Create();
  std::vector<Ref<Level>> levels;
  const auto [bars, mat] = changed([&] {
    for (const double z : {10, 20, 30}) levels.push_back(create->NewLevel(z));
    wall = create->NewWall(Line::get_Bound({0, 0, 20}, {20, 0, 20}), as<WallType>(document->get_Element(plain)),
                           levels[1], 10, 0, false, true);
    // Ties the top of the wall to the third level. Its height is then the distance between two
    // levels and changes with either of them.
    wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[2]->get_Id());
    const auto outline = loopOf({{0, 0, 20}, {20, 0, 20}, {20, 0, 30}, {0, 0, 30}});
    // The bar lies 4 ft above the foot, far from all edges, so it should keep that height. The mat
    // covers the whole wall, so its bars should grow and shrink with it.
    return std::pair(newBars(wall, {0, 0, 1}, {{5, 0, 24}, {8, 0, 24}}),
                     create->NewAreaReinforcement(wall, outline, {0, 0, 1}));
  });
  const auto expect = [&](double foot, double height) {
    EXPECT_NEAR(bars->GetCenterlineCurves(false)[0]->get_EndPoint(0).get_Z(), foot + 4, 1e-6);
    EXPECT_NEAR(mat->get_BarDescription(0)->get_Length(), height - 2 * cover, 1e-6);
  };
  // The levels go to 10, 20, 30, then 12, 24, 36, then 9, 18, 27. At 12 the wall stands from 24 to
  // 36, so the bar belongs at 28.
  for (const double height : {10.0, 12.0, 9.0}) {
    changed([&] {
      // All in one change and one after another, so in between the wall's two levels are at odds:
      // the second is at 24 while the third is still at 30.
      for (int i = 0; i < 3; ++i) levels[std::size_t(i)]->set_Elevation((i + 1) * height);
    });
    expect(2 * height, height);
  }
}

// A typical storey is repeated, and one of its places becomes higher. What somebody says of the bars holds in both.
TEST_F(HeldBars, FillTheConcreteOfTheirStorey) {
  const auto create = document->get_Create();
  std::vector<Ref<Level>> levels{level};
  changed([&] {
    for (const double z : {10, 20}) levels.push_back(create->NewLevel(z));
    wall = newConcreteWall({0, 0, 0}, {20, 0, 0}, 10);
    wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[1]->get_Id());
    // Serves twice: as the distance of the upright bar from the end of the wall, and as the height
    // at which the row of level bars begins.
    const double x = cover + d / 2;
    newBars(wall, {1, 0, 0}, {{x, 0.1, cover}, {x, 0.1, 10 - cover}});
    newBars(wall, {0, 0, 1}, {{2, -0.1, x}, {18, -0.1, x}})->SetLayoutAsMaximumSpacing(1, 10 - 2 * x, true, true, true);
  });
  changed([&] {
    const auto all = New<ElementSet>();
    // Only the wall is put into the group. Its bars have to come along of themselves, which the
    // count of 4 below confirms.
    all->Insert(wall);
    const auto group = create->NewGroup(all);
    create->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(0, 0, 10), group->get_GroupType());
  });
  // The upper storey now reaches from 10 to 24 and is 14 ft high, while the lower one keeps its
  // 10.
  changed([&] { levels[2]->set_Elevation(24); });
  const auto expect = [&](double spacing) {
    int sets = 0;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Rebar>()) {
      const eng::geo::Extent box = e->native().getExtent();
      // Tells the two places apart by height. Both the upright bar and the top bar of the row must
      // reach up to one cover below the top: 10 - cover in the lower storey, 24 - cover in the
      // upper.
      const double foot = box.min.z > 10 ? 10 : 0, height = foot ? 14 : 10;
      EXPECT_NEAR(box.max.z, foot + height - cover, 1e-5);
      if (as<Rebar>(e)->get_LayoutRule() != RebarLayoutRule::Single) {
        EXPECT_EQ(as<Rebar>(e)->get_MaxSpacing(), spacing);
      }
      ++sets;
    }
    // Two sets in two places. Without the count, a set that was lost would pass unseen.
    EXPECT_EQ(sets, 4);
  };
  expect(1);
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Rebar>()->ToElements())
    if (as<Rebar>(e)->get_LayoutRule() != RebarLayoutRule::Single) {
      // Said of one row only. The second call of expect() then looks for the new spacing in the
      // other storey too.
      changed([&] { as<Rebar>(e)->set_MaxSpacing(0.5); });
      break;
    }
  expect(0.5);
}

// Half a foot above the floor. When levels come and go, the covers push them for a while, which is no edit.
TEST_F(HeldBars, AreBackWhenTheLevelsOfTheirStoreysAre) {
  std::vector<Ref<Level>> levels{level};
  changed([&] {
    for (const double z : {10, 20, 30}) levels.push_back(document->get_Create()->NewLevel(z));
    wall = newConcreteWall({0, 0, 0}, {20, 0, 0}, 10);
    wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[1]->get_Id());
    // Half a foot from the top as well, so a level that comes down by 1 or 2 ft reaches the bar
    // from above.
    newBars(wall, {1, 0, 0}, {{1, 0, 0.5}, {1, 0, 9.5}});
  });
  changed([&] {
    const auto all = New<ElementSet>();
    all->Insert(wall);
    const auto group = document->get_Create()->NewGroup(all);
    for (const double up : {10, 20})
      document->get_Create()->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(0, 0, up),
                                         group->get_GroupType());
  });
  // Each level moves and returns in two changes of its own. With the second level at 9, the lowest
  // storey is too low for a bar that ends at 9.5; once the level is back at 10, the bar must end
  // at 9.5 again.
  for (const auto& [storey, to] : {std::pair(1, 9.), {2, 19.}, {1, 8.}, {2, 22.}}) {
    changed([&] { levels[std::size_t(storey)]->set_Elevation(to); });
    changed([&] { levels[std::size_t(storey)]->set_Elevation(10 * storey); });
    int count = 0;
    document->native().each<eng::Rebar>([&](const eng::Rebar& bars) {
      // Counts on the bars being visited from the lowest storey upwards: the first is expected
      // from 0.5 to 9.5, the second from 10.5 to 19.5.
      EXPECT_NEAR(bars.getExtent().min.z, 10 * count + 0.5, 1e-5) << storey << " at " << to;
      EXPECT_NEAR(bars.getExtent().max.z, 10 * count + 9.5, 1e-5) << storey << " at " << to;
      ++count;
    });
    EXPECT_EQ(count, 3);
  }
}

// A mesh over all of a wall, on storeys of 10, 14 and 9 ft.
TEST_F(HeldBars, MeshesFillTheWallsOfTheirStorey) {
  const auto create = document->get_Create();
  std::vector<Ref<Level>> levels{level};
  changed([&] {
    for (const double z : {10, 24, 33}) levels.push_back(create->NewLevel(z));
    wall = newConcreteWall({0, 0, 0}, {20, 0, 0}, 10);
    wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[1]->get_Id());
    create->NewAreaReinforcement(wall, loopOf({{0, 0, 0}, {20, 0, 0}, {20, 0, 10}, {0, 0, 10}}), {0, 0, 1});
  });
  changed([&] {
    const auto all = New<ElementSet>();
    all->Insert(wall);
    const auto group = create->NewGroup(all);
    for (const double up : {10, 24})
      create->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(0, 0, up), group->get_GroupType());
  });
  const auto meshes = New<FilteredElementCollector>(document)->OfClass<AreaReinforcement>()->ToElements();
  // The box around both ends of all sides of a mesh, read anew on each call. The index is that of
  // the storey, so the meshes have to be listed from the bottom up.
  const auto boxOf = [&](std::size_t storey) {
    eng::geo::Extent box;
    for (const Ref<Element>& side : *as<AreaReinforcement>(meshes[storey])->get_Curves())
      for (const int end : {0, 1})
        box.add(eng::geo::toVec(as<AreaReinforcementCurve>(side)->get_Curve()->get_EndPoint(end)));
    return box;
  };
  const auto expect = [&](double from, std::optional<double> height = {}) {  // none: up to the top
    for (std::size_t i = 0; i < 3; ++i) {
      const double foot = levels[i]->get_Elevation();
      const eng::geo::Extent box = boxOf(i);
      EXPECT_NEAR(box.min.x, from, 1e-6) << i;
      EXPECT_NEAR(box.min.z, foot, 1e-6) << i;
      // A mesh tied to the top ends at the next level, whatever the height of the storey. One with
      // a height of its own ends so far above its foot in each storey.
      EXPECT_NEAR(box.max.z, height ? foot + *height : levels[i + 1]->get_Elevation(), 1e-6) << i;
    }
  };
  // Has to come before the first expect(), which reads three meshes by their index.
  ASSERT_EQ(meshes.size(), 3u);
  expect(0);
  // Each level goes off its place and back. With the third level at 22, the storeys are 10, 12 and
  // 11 ft high, and each mesh must fill its own.
  for (const auto& [storey, to] : {std::pair(2, 22.), {2, 24.}, {1, 11.}, {1, 10.}, {3, 35.}, {3, 33.}}) {
    SCOPED_TRACE(to);
    changed([&] { levels[std::size_t(storey)]->set_Elevation(to); });
    expect(0);
  }
  // Somebody draws it anew in one place: it begins there, and ends so high above its foot.
  const auto draw = [&](std::size_t storey, double from, double height) {
    // Taken before the change, because the sides are replaced one by one and the box would shift
    // while they are.
    const eng::geo::Extent before = boxOf(storey);
    // Sorts the corners: those left of the middle go to from, those more than 1 ft above the foot
    // go to the new height, and the others go to the foot. With draw(1, 3, 8) the corner at (0,
    // 24) comes to (3, 18).
    const auto moved = [&](const XYZ& p) {
      return XYZ(p.get_X() < 10 ? from : p.get_X(), p.get_Y(),
                 before.min.z + (p.get_Z() > before.min.z + 1 ? height : 0));
    };
    changed([&] {
      for (const Ref<Element>& side : *as<AreaReinforcement>(meshes[storey])->get_Curves()) {
        const auto line = as<AreaReinforcementCurve>(side)->get_Curve();
        as<CurveElement>(side)->set_GeometryCurve(
            Line::get_Bound(moved(line->get_EndPoint(0)), moved(line->get_EndPoint(1))));
      }
    });
  };
  // Ten feet is the full height of the lowest storey, so the mesh still ends at the top there. All
  // three are expected to begin at 3 now, and still to fill their different heights.
  draw(0, 3, 10);
  expect(3);
  // In the middle storey of 14 ft, 8 ft ends below the top. This unties the mesh from it, so that
  // the move of a level below changes nothing in its height.
  draw(1, 3, 8);
  expect(3, 8);
  changed([&] { levels[2]->set_Elevation(23); });
  expect(3, 8);
  changed([&] { levels[2]->set_Elevation(24); });
  // The top storey reaches from 24 to 33, so 9 ft is its full height. The mesh is at the edge
  // again, and all three must follow their tops once more.
  draw(2, 3, 9);
  expect(3);
  draw(1, 0, 14);
  expect(0);
}

// Along the end of a wall and its top, along a part of the top, at half its height, and along a part of its end.
TEST_F(HeldBars, PathsLieAtTheEdgesOfTheWallsOfTheirStorey) {
  const std::vector<XYZ> drawn[]{
      {{0, 0, 0}, {0, 0, 10}, {20, 0, 10}}, {{4, 0, 10}, {16, 0, 10}}, {{4, 0, 5}, {20, 0, 5}}, {{0, 0, 0}, {0, 0, 8}}};
  std::vector<Ref<Level>> levels{level};
  changed([&] {
    for (const double z : {10, 24, 33}) levels.push_back(document->get_Create()->NewLevel(z));
    const auto all = New<ElementSet>();
    for (int i = 0; i < 4; ++i) {
      // The four walls stand 10 ft apart, so that each has its own path and none touches another.
      const XYZ aside(0, 10 * i, 0);
      all->Insert(wall = newConcreteWall(aside, aside + XYZ(20, 0, 0), 10));
      wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[1]->get_Id());
      const auto path = New<CurveArray>();
      // Joins each point to the one before: three points make two lines, two points make one.
      for (std::size_t k = 1; k < drawn[i].size(); ++k)
        path->Append(Line::get_Bound(drawn[i][k - 1] + aside, drawn[i][k] + aside));
      document->get_Create()->NewPathReinforcement(wall, path, false);
    }
    document->Regenerate();
    const auto group = document->get_Create()->NewGroup(all);
    for (const double up : {10, 24})
      document->get_Create()->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(0, 0, up),
                                         group->get_GroupType());
  });
  const auto paths = New<FilteredElementCollector>(document)->OfClass<PathReinforcement>()->ToElements();
  ASSERT_EQ(paths.size(), 12u);
  // The paths are expected storey by storey, four in each. For the path with a corner, the last
  // line is the one along the top.
  const auto lineOf = [&](int storey, int path) {  // the last one
    Ref<CurveElement> last;
    for (const Ref<Element>& line : *as<PathReinforcement>(paths[std::size_t(4 * storey + path)])->get_Curves())
      last = as<CurveElement>(line);
    return last;
  };
  // Where they begin and end, and how high above their storey. None: at its top.
  struct Wanted {
    double from, to;
    std::optional<double> height;
  };
  // For the first three paths only. The fourth stands upright and is looked at by itself in
  // expect().
  std::array<Wanted, 3> wanted{{{0, 20, {}}, {4, 16, {}}, {4, 20, 5}}};
  const auto expect = [&](const char* when) {
    SCOPED_TRACE(when);
    for (int storey = 0; storey < 3; ++storey) {
      for (int i = 0; i < 3; ++i) {
        const double foot = levels[std::size_t(storey)]->get_Elevation(),
                     top = levels[std::size_t(storey) + 1]->get_Elevation();
        const auto& [from, to, height] = wanted[std::size_t(i)];
        const auto line = lineOf(storey, i)->get_GeometryCurve();
        const double z = height ? foot + *height : top;
        // The y is taken from the line itself, so only x and z are compared.
        EXPECT_TRUE(line->get_EndPoint(0).IsAlmostEqualTo({from, line->get_EndPoint(0).get_Y(), z})) << storey << i;
        EXPECT_TRUE(line->get_EndPoint(1).IsAlmostEqualTo({to, line->get_EndPoint(1).get_Y(), z})) << storey << i;
      }
      const auto upright = lineOf(storey, 3)->get_GeometryCurve();
      EXPECT_NEAR(upright->get_EndPoint(0).get_Z(), levels[std::size_t(storey)]->get_Elevation(), 1e-6) << storey;
      // This path ends at 8 ft, short of the top in every storey, so its length must not follow
      // the levels.
      EXPECT_NEAR(upright->get_Length(), 8, 1e-6) << storey;
    }
  };
  // Moves the two ends of one line in one storey by these amounts. What expect() then finds in the
  // other storeys comes from the group.
  const auto draw = [&](int storey, int path, double from, double to, double up) {
    changed([&] {
      const auto line = lineOf(storey, path)->get_GeometryCurve();
      lineOf(storey, path)
          ->set_GeometryCurve(
              Line::get_Bound(line->get_EndPoint(0) + XYZ(from, 0, up), line->get_EndPoint(1) + XYZ(to, 0, up)));
    });
  };
  expect("drawn");
  for (const auto& [storey, to] : {std::pair(2, 22.), {2, 24.}, {1, 11.}, {1, 10.}, {3, 35.}, {3, 33.}}) {
    changed([&] { levels[std::size_t(storey)]->set_Elevation(to); });
    expect("levels moved");
  }
  // From 4 to 16 it becomes 6 to 13. The comma keeps the order: first the drawing, then what is
  // wanted, then the comparison.
  draw(1, 1, 2, -3, 0), wanted[1] = {6, 13, {}}, expect("a part of it shorter");
  draw(2, 0, 0, -4, 0), wanted[0].to = 16, expect("no more up to the end");
  draw(0, 0, 0, 4, 0), wanted[0].to = 20, expect("up to the end again");
  // The middle storey is 14 ft high, so 7 ft down from the top leaves 7 above the foot. From then
  // on it is this height that holds in all storeys.
  draw(1, 1, 0, 0, -7), wanted[1].height = 7, expect("below the edge");
  changed([&] { levels[2]->set_Elevation(23); });
  expect("a level moved once more");
  changed([&] { levels[2]->set_Elevation(24); });
  // In the top storey of 9 ft, 7 + 2 is at the top again, so the path is tied to the edge once
  // more.
  draw(2, 1, 0, 0, 2), wanted[1].height = {}, expect("at the edge again");
  // 14 - 6 = 8 above the foot. Only the line along the top is moved by hand, not the one that
  // leads up to it.
  draw(1, 0, 0, 0, -6), wanted[0].height = 8, expect("a corner below the edge");
  for (const auto& [storey, to] : {std::pair(2, 23.), {2, 24.}, {1, 11.}, {1, 10.}}) {
    changed([&] { levels[std::size_t(storey)]->set_Elevation(to); });
    expect("levels moved below a lower corner");
  }
}

// In a group and alone.
TEST_F(HeldBars, StayWhereSomebodyHasMovedThemFromTheirEdge) {
  for (const bool inGroup : {false, true}) {
    SCOPED_TRACE(inGroup);
    changed([&] {
      // The wall of the first round still stands at y = 0, so the second one is drawn 20 ft beside
      // it.
      wall = newConcreteWall({0, inGroup ? 20. : 0, 0}, {20, inGroup ? 20. : 0, 0}, 10);
      const double y = inGroup ? 20 : 0;
      document->get_Create()->NewAreaReinforcement(wall, loopOf({{0, y, 0}, {20, y, 0}, {20, y, 10}, {0, y, 10}}),
                                                   {0, 0, 1});
      const auto all = New<ElementSet>();
      all->Insert(wall);
      document->Regenerate();
      if (inGroup) document->get_Create()->NewGroup(all);
    });
    // The mesh of the first round is still in the model; the last in the list is taken as the one
    // just drawn.
    const auto mesh = as<AreaReinforcement>(
        New<FilteredElementCollector>(document)->OfClass<AreaReinforcement>()->ToElements().back());
    const auto box = [&] {
      eng::geo::Extent around;
      for (const Ref<Element>& side : *mesh->get_Curves())
        for (const int end : {0, 1})
          around.add(eng::geo::toVec(as<AreaReinforcementCurve>(side)->get_Curve()->get_EndPoint(end)));
      return around;
    };
    Ref<Element> top;
    for (const Ref<Element>& side : *mesh->get_Curves())
      if (const auto line = as<AreaReinforcementCurve>(side)->get_Curve();
          line->get_EndPoint(0).get_Z() + line->get_EndPoint(1).get_Z() > 19)
        top = side;
    const auto setHeight = [&](double height) {
      changed([&] { wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(height); });
    };
    // From 10 down to 8, off the edge of the wall. The next change of height must therefore leave
    // it at 8.
    changed([&] { ElementTransformUtils::MoveElement(document, top->get_Id(), {0, 0, -2}); });
    EXPECT_NEAR(box().max.z, 8, 1e-6);
    setHeight(11);
    EXPECT_NEAR(box().max.z, 8, 1e-6);
    // From 8 up to 11, which is the height of the wall by now. The side is at the edge again and
    // follows it to 12.
    changed([&] { ElementTransformUtils::MoveElement(document, top->get_Id(), {0, 0, 3}); });
    setHeight(12);
    EXPECT_NEAR(box().max.z, 12, 1e-6);
    // The whole mesh is moved 3 ft off the start of the wall. When the wall itself goes 1 ft, the
    // mesh has to keep that distance and come to 4.
    changed([&] { ElementTransformUtils::MoveElement(document, mesh->get_Id(), {3, 0, 0}); });
    EXPECT_NEAR(box().min.x, 3, 1e-6);
    changed([&] { ElementTransformUtils::MoveElement(document, wall->get_Id(), {1, 0, 0}); });
    EXPECT_NEAR(box().min.x, 4, 1e-6);
  }
}

// Stirrups in three rows, dense at the supports: these stay there, and the row between them stays as it was drawn.
TEST_F(HeldBars, StayDenseAtTheEndsOfTheirConcrete) {
  // Once by the greatest spacing and a length, once by a number of bars: both kinds of layout must
  // behave alike.
  for (const bool isCounted : {false, true}) {
    SCOPED_TRACE(isCounted);
    changed([&] { wall = newConcreteWall({0, 0, 0}, {20, 0, 0}); });
    const auto addRow = [&](double from, double length, double spacing) {
      sets.push_back(newBars(wall, {1, 0, 0}, {{from, 0, cover}, {from, 0, 20 - cover}}));
      // One more bar than there are gaps, and a half for rounding before the int cuts off: 2 /
      // 0.25 gives 9.5 and so 9 bars, 14 / 1 gives 15.
      if (isCounted) sets.back()->SetLayoutAsNumberWithSpacing(int(length / spacing + 1.5), spacing, true, true, true);
      else sets.back()->SetLayoutAsMaximumSpacing(spacing, length, true, true, true);
    };
    // The rows reach from 0.25 to 2.25, from 3 to 17 and from 17.75 to 19.75.
    changed([&] { addRow(0.25, 2, 0.25), addRow(3, 14, 1), addRow(17.75, 2, 0.25); });
    const auto expect = [&](double from, double to) {
      // The outer rows keep their distance to their own end, the middle one its place. With the
      // wall from -2 to 23 they begin at -1.75, 3 and 20.75.
      const double begin[]{from + 0.25, 3, to - 2.25};
      for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_NEAR(sets[i]->GetCenterlineCurves(false)[0]->get_EndPoint(0).get_X(), begin[i], 1e-6);
        EXPECT_EQ(sets[i]->get_Quantity(), i == 1 ? 15 : 9);
      }
    };
    // First one end moves, then the other, then each goes back, so a row that follows the wrong
    // end is found out.
    for (const auto& [from, to] : {std::pair{0., 20.}, {0., 23.}, {-2., 23.}, {-2., 21.}, {0., 20.}}) {
      changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({from, 0, 0}, {to, 0, 0})); });
      expect(from, to);
    }
    changed([&] { document->Delete(wall); });
    // addRow() appends, while expect() reads the first three. Without this, the second round would
    // look at rows that went with their wall.
    sets.clear();
  }
}

// Bars on both sides of a wall, the first ones a little above its foot.
TEST_F(HeldBars, LieAsHighOnBothSides) {
  changed([&] { wall = newConcreteWall({0, 0, 0}, {20, 0, 0}, 10); });
  for (const double y : {-0.2, 0.2}) {
    const Ref<Rebar> bars = changed([&] {
      const auto made = newBars(wall, {0, 0, 1}, {{cover, y, 0.25}, {20 - cover, y, 0.25}});
      // The last bar is at 9.75, as far below the top as the first is above the foot.
      made->SetLayoutAsMaximumSpacing(1, 9.5, true, true, true);
      return made;
    });
    // Asked for after each side. The second row is drawn while the first is already there, and
    // must not be shifted by it.
    EXPECT_NEAR(bars->GetCenterlineCurves(false)[0]->get_EndPoint(0).get_Z(), 0.25, 1e-6);
  }
}

// They begin and end a little off the ends of their wall, in each place of a group, also when it becomes shorter.
TEST_F(HeldBars, KeepTheirDistanceInAllPlaces) {
  const auto create = document->get_Create();
  changed([&] {
    wall = newConcreteWall({0, 0, 0}, {20, 0, 0}, 10);
    // The first bar is 0.5 from one end and the last, at 19.5, is 0.5 from the other.
    newBars(wall, {1, 0, 0}, {{0.5, 0, cover}, {0.5, 0, 10 - cover}})
        ->SetLayoutAsMaximumSpacing(1, 19, true, true, true);
  });
  changed([&] {
    const auto all = New<ElementSet>();
    all->Insert(wall);
    const auto group = create->NewGroup(all);
    create->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(0, 30, 0), group->get_GroupType());
  });
  // Shorter, then longer than drawn, then a little shorter. From 3 to 20 the wall is 17 ft long,
  // and with half a foot left at both ends the row is 16, which is 19 - from.
  for (const double from : {3.0, -2.0, 1.0}) {
    changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({from, 0, 0}, {20, 0, 0})); });
    int sets = 0;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Rebar>()) {
      EXPECT_NEAR(as<Rebar>(e)->get_ArrayLength(), 19 - from, 1e-5);
      ++sets;
    }
    EXPECT_EQ(sets, 2);
  }
}

// In one of two storeys somebody mirrors a set, or turns it round, as a dense row to the other end. The upper storey is
// higher.
TEST_F(HeldBars, StayInTheirConcreteWhenTheyAreTurnedInOnePlace) {
  const auto create = document->get_Create();
  const double first = cover + d / 2;
  const struct {
    const char* what;
    XYZ normal, from, to;
    double length;  // of the row; 0: one bar
  } cases[]{{"a dense row at the foot", {0, 0, 1}, {2, 0.1, 0.25}, {18, 0.1, 0.25}, 2},
            {"a row over the whole height", {0, 0, 1}, {2, 0.1, first}, {18, 0.1, first}, 10 - 2 * first},
            {"a row along the whole wall", {1, 0, 0}, {first, 0.1, cover}, {first, 0.1, 10 - cover}, 20 - 2 * first},
            {"a dense row at an end", {1, 0, 0}, {0.25, 0.1, 2}, {0.25, 0.1, 8}, 2},
            {"one bar over the whole height", {1, 0, 0}, {5, 0.1, cover}, {5, 0.1, 10 - cover}, 0}};
  // How many steps could be undone at the start. Each case ends by undoing down to this number, so
  // the next one meets the model without its walls, levels and group.
  const std::size_t before = document->native().undoNames().size();
  for (const auto& c : cases)
    for (const char* how : {"end to end", "upside down", "turned", "turned over"}) {
      SCOPED_TRACE(std::string(c.what) + ", " + how);
      Ref<Rebar> set;
      changed([&] {
        const auto middle = create->NewLevel(10), top = create->NewLevel(20);
        wall = newConcreteWall({0, 0, 0}, {20, 0, 0}, 10);
        wall->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(middle->get_Id());
        set = newBars(wall, c.normal, {c.from, c.to});
        if (c.length > 0) set->SetLayoutAsMaximumSpacing(0.25, c.length, true, true, true);
        const auto all = New<ElementSet>();
        all->Insert(wall);
        const auto group = create->NewGroup(all);
        create->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(0, 0, 10),
                           group->get_GroupType());
        // The second place has to stretch to 14 ft while the first keeps its 10, so the same turn
        // has to come out right at two heights.
        top->set_Elevation(24);
      });
      const eng::geo::Extent drawn = set->native().getExtent();
      const std::string way = how;
      // Each of the four ways undoes itself when done twice. The second round must therefore bring
      // the set back to where it was drawn.
      for (int i = 0; i < 2; ++i) {
        changed([&] {
          // The middle of the lower wall, so that each turn maps the wall onto itself: x becomes
          // 20 - x, and z becomes 10 - z.
          const XYZ at(10, 0, 5);
          if (way == "end to end")
            ElementTransformUtils::MirrorElement(document, set->get_Id(), New<Plane>(XYZ(1, 0, 0), at));
          if (way == "upside down")
            ElementTransformUtils::MirrorElement(document, set->get_Id(), New<Plane>(XYZ(0, 0, 1), at));
          if (way == "turned")
            ElementTransformUtils::RotateElement(document, set->get_Id(), Line::get_Bound(at, at + XYZ(0, 0, 1)),
                                                 eng::geo::kPi);
          if (way == "turned over")
            ElementTransformUtils::RotateElement(document, set->get_Id(), Line::get_Bound(at, at + XYZ(0, 1, 0)),
                                                 eng::geo::kPi);
        });
        const eng::geo::Extent own = set->native().getExtent();
        const bool isOver = i == 0 && (way == "upside down" || way == "turned over");
        // Turning about the upright axis and about the one across the wall both swap the ends, as
        // the first mirror does. Only upside down leaves them.
        const bool isRound = i == 0 && way != "upside down";
        // Where the ends are swapped, the old far side becomes the near one: a box that ended at
        // 2.5 now begins at 17.5.
        EXPECT_NEAR(own.min.x, isRound ? 20 - drawn.max.x : drawn.min.x, 1e-5) << i;
        EXPECT_NEAR(own.min.z, isOver ? 10 - drawn.max.z : drawn.min.z, 1e-5) << i;
        int sets = 0;
        for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Rebar>()) {
          if (e->get_Id() == set->get_Id()) continue;
          const eng::geo::Extent box = e->native().getExtent();
          EXPECT_NEAR(box.min.x, own.min.x, 1e-5) << i;
          EXPECT_NEAR(box.max.x, own.max.x, 1e-5) << i;
          // What lies within 1 ft of the foot or the head must keep that distance in the higher
          // storey. A row over the whole height is near both, so it has to stretch; a bar far from
          // both is compared only along the wall.
          const double fromFoot = own.min.z, fromHead = 10 - own.max.z;
          if (fromFoot < 1) { EXPECT_NEAR(box.min.z - 10, fromFoot, 1e-5) << i; }
          if (fromHead < 1) { EXPECT_NEAR(24 - box.max.z, fromHead, 1e-5) << i; }
          ++sets;
        }
        EXPECT_EQ(sets, 1);
      }
      while (document->native().undoNames().size() > before) ASSERT_TRUE(document->native().undo());
    }
}

// Where a wall is given another line, its bars go with it: once, also in the other place of its group.
TEST_F(HeldBars, GoWithTheirWallInAllPlaces) {
  const auto create = document->get_Create();
  changed([&] {
    wall = newConcreteWall({0, 0, 0}, {20, 0, 0}, 10);
    newBars(wall, {0, 0, 1}, {{5, 0, 4}, {8, 0, 4}});
  });
  changed([&] {
    const auto all = New<ElementSet>();
    all->Insert(wall);
    const auto group = create->NewGroup(all);
    create->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(0, 30, 0), group->get_GroupType());
  });
  // The wall goes 3 ft aside. Were the bars moved both with their wall and by the group, they
  // would come to 6 or 36 instead of 3 and 33.
  changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({0, 3, 0}, {20, 3, 0})); });
  std::vector<double> lie;
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Rebar>())
    lie.push_back(std::round(as<Rebar>(e)->GetCenterlineCurves(false)[0]->get_EndPoint(0).get_Y() * 1e5) / 1e5);
  EXPECT_EQ(lie, (std::vector<double>{3, 33}));
}

// A wall ends at the side of another one. When that goes, or does not reach so far any more, it is longer again.
TEST_F(HeldBars, HearOfTheWallInWhichTheirHostEnds) {
  wall = changed([&] { return newConcreteWall({0, 0, 0}, {20, 0, 0}); });
  sets = {changed([&] { return newUs(wall); })};
  const auto expectEnd = [&](double end) {  // behind which no bar needs a cover, where a neighbour stands
    EXPECT_NEAR(wall->native().getExtent().max.x, end, 1e-6);
    // At a free end the bars stop one cover short of it. Where the wall ends at the neighbour,
    // they may reach to the very end.
    EXPECT_NEAR(sets[0]->native().getExtent().max.x, end == 20 ? end - cover : end, 1e-5);
  };
  // The neighbour's line crosses the end at x = 20. Half of its thickness, 0.375, lies on this
  // side, so the wall ends at 19.625.
  const auto addNeighbour = [&] { neighbour = newConcreteWall({20, -10, 0}, {20, 10, 0}); };
  expectEnd(20);
  changed(addNeighbour);
  expectEnd(19.625);
  changed([&] { document->Delete(neighbour); });
  expectEnd(20);
  changed(addNeighbour);
  expectEnd(19.625);
  // The neighbour still stands, but now begins at y = 5 and no longer reaches the wall at y = 0.
  changed([&] { as<LocationCurve>(neighbour->get_Location())->set_Curve(Line::get_Bound({20, 5, 0}, {20, 10, 0})); });
  expectEnd(20);
}

}  // namespace
}  // namespace Vantrel::Tarsil::DB::Structure
