// Whatever leans, slopes or bends: the line or the surface of the analysis lies in the body, and has its size.
#include <random>
#include "engine/reinforcement/Rebar.h"
#include "engine/solids/extent.h"
#include "interface/Creation/Application.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/framing/ColumnAttachment.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/loads/Load.h"
#include "interface/DB/openings/Opening.h"
#include "interface/testing/frameModel.h"
#include "interface/testing/resultsModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;

namespace {

// Keeps the creation object of the document, which the base class must have ready by then; C++
// constructs bases before members. The tests draw a shape inside changed and compare what the
// analytical model says of it with a size worked out by hand or read from the body.
struct SpecialShapes : FrameModel {
  const Ref<Creation::Document> create = document->get_Create();
  static double valueOf(const Ref<Element>& e, BuiltInParameter id) {
    return modelOf(e)->get_Parameter(id)->AsDouble();
  }
  static double areaOf(const Ref<Element>& e) { return valueOf(e, BuiltInParameter::ANALYTICAL_MODEL_AREA); }
};

// 20 by 10, rising by a quarter along its length from where it lies at 3.
TEST_F(SpecialShapes, SurfacesSlopeWithTheirSlabs) {
  const auto upper = changed([&] { return create->NewLevel(3); });
  const auto slab = changed([&] {
    return create->NewSlab(loopOf({{0, 0, 3}, {20, 0, 3}, {20, 10, 3}, {0, 10, 3}}), upper,
                           Line::get_Bound({0, 0, 3}, {20, 0, 3}), std::atan(0.25), true);
  });
  // A slope of a quarter stretches lengths along it by the root of 1 + 1/16, about 1.031, so 200
  // in plan become about 206.2.
  const double share = std::sqrt(1 + 0.25 * 0.25);
  EXPECT_NEAR(areaOf(slab), 200 * share, 1e-6);
  // Only the starts are compared, which in a closed outline are its corners. At x 20 the height
  // must be 3 + 5 = 8.
  for (const Ref<Curve>& side : modelOf(slab)->GetCurves(AnalyticalCurveType::ActiveCurves))
    EXPECT_NEAR(side->get_EndPoint(0).get_Z(), 3 + side->get_EndPoint(0).get_X() / 4, 1e-6);
  changed([&] { create->NewOpening(slab, loopOf({{4, 2, 3}, {8, 2, 3}, {8, 5, 3}, {4, 5, 3}}), true); });
  // The opening is drawn flat, 4 by 3, and cuts straight down, so its 12 are stretched by the same
  // share.
  EXPECT_NEAR(areaOf(slab), (200 - 12) * share, 1e-6);
}

// A ramp on a beam along its edge, on a column up to its underside and on one that goes on through the next storey.
TEST_F(SpecialShapes, RampsAreBorneByWhatMeetsThem) {
  const auto slab = changed([&] {
    const auto ramp = create->NewSlab(loopOf({{0, 0, 0}, {40, 0, 0}, {40, 10, 0}, {0, 10, 0}}), level,
                                      Line::get_Bound({}, {40, 0, 0}), std::atan(0.25), true);
    beam({0, 0, 0}, {40, 0, 10});
    column({30, 8, 0}, {30, 8, 6.2});
    column({20, 8, 0}, {20, 8, 24});
    column({35, 8, 0}, {35, 8, 5});  // far below it
    return ramp;
  });
  // The surface lies at x / 4: at 7.5 over the column that ends at 6.2, and at 5 where the tall
  // one passes through. The points are taken on this surface and not at the column ends. Over x 35
  // it lies at 8.75, too far above the column that ends at 5.
  const auto supports = modelOf(slab)->GetAnalyticalModelSupports();
  ASSERT_EQ(supports.size(), 3u);
  EXPECT_TRUE(supports[0]->GetCurve());
  EXPECT_TRUE(supports[1]->GetPoint().IsAlmostEqualTo({30, 8, 7.5}));
  EXPECT_TRUE(supports[2]->GetPoint().IsAlmostEqualTo({20, 8, 5}));
}

// Holes of all kinds: within a slab, over its edge, over each other, round ones, and shafts through several storeys.
TEST_F(SpecialShapes, SlabsHaveTheAreaOfWhatIsLeftOfThem) {
  const auto upper = changed([&] { return create->NewLevel(30); });
  // The fixed seed gives the same holes on each run of a build, so a round that fails can be
  // repeated.
  std::mt19937 random(3);
  const auto from = [&](double least, double most) {
    return std::uniform_real_distribution<double>(least, most)(random);
  };
  for (int round = 0; round < Vantrel::rounds(12); ++round) {
    SCOPED_TRACE(round);
    const auto [slab, load] = changed([&] {
      const Ref<Element> made = create->NewFloor(loopOf({{0, 0, 30}, {20, 0, 30}, {20, 12, 30}, {0, 12, 30}}), nullptr,
                                                 upper, true);
      // The slab is made in this same change, so it is regenerated before the load is laid on it.
      document->Regenerate();
      return std::pair(made, create->NewAreaLoad(made, {0, 0, -1}, false, nullptr));
    });
    const auto left = [&, slab = slab] {
      return slab->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
    };
    for (int holes = 1 + int(random() % 4); holes > 0; --holes) {
      // A hole starts up to 0.8 outside the slab and is up to 5 wide, so it may lie within, cross
      // an edge or overlap an earlier one.
      const double x = from(-0.8, 19), y = from(-0.8, 11), wide = from(1, 5), deep = from(1, 5);
      const int kind = int(random() % 3);
      changed([&, slab = slab] {
        auto outline = loopOf({{x, y, 30}, {x + wide, y, 30}, {x + wide, y + deep, 30}, {x, y + deep, 30}});
        if (kind == 2) {
          outline = New<CurveArray>();
          // A circle in two half arcs, the first through its south and the second back through its
          // north. Its diameter is wide; deep plays no part.
          const XYZ west(x, y, 30), east(x + wide, y, 30), across(0, wide / 2, 0), middle = (west + east) * 0.5;
          outline->Append(application->get_Create()->NewArc(west, east, middle - across));
          outline->Append(application->get_Create()->NewArc(east, west, middle + across));
        }
        // A shaft is tied to two levels and not to the slab; the other kinds are openings of the
        // slab itself.
        if (kind == 1) create->NewOpening(level, upper, outline);
        else create->NewOpening(slab, outline, false);
      });
      EXPECT_NEAR(areaOf(slab), left(), 0.05) << "they have arcs, the slab has chords";
      EXPECT_NEAR(load->get_Parameter(BuiltInParameter::LOAD_AREA_AREA)->AsDouble(), areaOf(slab), 1e-9);
    }
    // A shaft left behind would cut the slab of the next round too, so the openings are deleted
    // along with the slab.
    changed([&, slab = slab] {
      document->Delete(slab);
      for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Opening>()) document->Delete(e);
    });
  }
}

// A lift goes through the slab, and stairs along its east side.
TEST_F(SpecialShapes, SidesOfSlabsKeepTheirNumbersAndArcs) {
  const auto upper = changed([&] { return create->NewLevel(30); });
  const auto slab = changed([&] {
    return create->NewFloor(loopOf({{0, 0, 30}, {20, 0, 30}, {20, 12, 30}, {0, 12, 30}}), nullptr, upper, true);
  });
  const auto sides = [&] { return modelOf(slab)->GetCurves(AnalyticalCurveType::ActiveCurves); };
  const auto before = sides();
  ASSERT_EQ(before.size(), 4u);
  changed([&] {
    const auto round = New<CurveArray>();
    round->Append(application->get_Create()->NewArc(XYZ(4, 6, 30), XYZ(8, 6, 30), XYZ(6, 4, 30)));
    round->Append(application->get_Create()->NewArc(XYZ(8, 6, 30), XYZ(4, 6, 30), XYZ(6, 8, 30)));
    create->NewOpening(level, upper, round);
    create->NewOpening(slab, loopOf({{17, 3, 30}, {22, 3, 30}, {22, 9, 30}, {17, 9, 30}}), false);
  });
  // The stairs take 3 by 6 from the 20 by 12, as the rest of their outline lies beyond the edge at
  // x 20. The lift is a circle of radius 2.
  EXPECT_NEAR(areaOf(slab), 240 - 18 - 4 * std::acos(-1), 1e-6);
  const auto now = sides();
  ASSERT_EQ(now.size(), 4u + 4 + 2) << "a piece more of the side, three of the hole in it, and the lift";
  // Side 1 is the east one, which is cut. The others must keep both their index and their ends, so
  // the added curves may not push in between.
  for (const std::size_t i : {0, 2, 3})
    for (const int end : {0, 1}) EXPECT_TRUE(now[i]->get_EndPoint(end).IsAlmostEqualTo(before[i]->get_EndPoint(end)));
  EXPECT_EQ(std::ranges::count_if(now, [](const Ref<Curve>& c) { return bool(as<Arc>(c)); }), 2);
}

// A manhole is a family that cuts the slab in which it stands.
TEST_F(SpecialShapes, SlabsLackWhatFamiliesCutOutOfThem) {
  const auto upper = changed([&] { return create->NewLevel(30); });
  const Ref<Document> family = newFamily("Manhole");
  in(family, [&] {
    // Two by two, going 3 downwards, so the slab loses 4 of its 240.
    box(family, false, {-1, -1, 0}, {1, 1, 0}, {0, 0, 1}, -3);
    family->get_FamilyManager()->NewType("A");
  });
  const auto slab = changed([&] {
    return create->NewFloor(loopOf({{0, 0, 30}, {20, 0, 30}, {20, 12, 30}, {0, 12, 30}}), nullptr, upper, true);
  });
  changed([&] {
    create->NewFamilyInstance({10, 6, 30}, type(family->LoadFamily(document), "A"), slab, upper,
                              StructuralType::NonStructural);
  });
  EXPECT_NEAR(slab->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(), 236, 1e-6);
  EXPECT_NEAR(areaOf(slab), 236, 1e-6);
}

TEST_F(SpecialShapes, RoundWallsHaveTheAreaOfTheirSurface) {
  const auto wall = changed([&] {
    const auto arc = application->get_Create()->NewArc(XYZ(0, 0, 0), XYZ(20, 0, 0), XYZ(10, 10, 0));
    return create->NewWall(arc, wallType, level, 10, 0, false, true);
  });
  // The arc is a half circle of radius 10, so the wall is about 31.42 long and 10 high, which
  // gives about 314.16.
  EXPECT_NEAR(areaOf(wall), 10 * std::acos(-1) * 10, 1e-6);
}

// It leans by 3 on 4, and was drawn 5 long.
TEST_F(SpecialShapes, SlantedColumnsReachUpToWhatTheyBear) {
  const auto post = changed([&] { return column({0, 0, 0}, {3, 0, 4}); });
  const auto lengthOf = [&](BuiltInParameter id) { return post->get_Parameter(id)->AsDouble(); };
  EXPECT_NEAR(lengthOf(BuiltInParameter::INSTANCE_LENGTH_PARAM), 5, 1e-6);
  const auto roof = changed([&] {
    const auto upper = create->NewLevel(12);
    return create->NewFloor(loopOf({{-5, -5, 12}, {30, -5, 12}, {30, 9, 12}, {-5, 9, 12}}), nullptr, upper, true);
  });
  changed([&] {
    ColumnAttachment::AddColumnAttachment(document, post, roof, 1, ColumnAttachmentCutStyle::CutColumn,
                                          ColumnAttachmentJustification::Midpoint, 0);
  });
  // The slab hangs down from its level at 12. Each foot of height takes 5/4 of length: with a slab
  // 1 thick the column would be 11 * 5 / 4 = 13.75 long.
  const double underside = 12 - roof->get_Parameter(BuiltInParameter::FLOOR_ATTR_THICKNESS_PARAM)->AsDouble();
  EXPECT_NEAR(lengthOf(BuiltInParameter::INSTANCE_LENGTH_PARAM), underside * 5 / 4, 1e-6);
  EXPECT_NEAR(lengthOf(BuiltInParameter::STRUCTURAL_FRAME_CUT_LENGTH), underside * 5 / 4, 1e-6);
  const Ref<Curve> line = modelOf(post)->GetCurve();
  // The test does not rely on which end is the upper one, so it takes the higher of the two.
  EXPECT_NEAR(std::max(line->get_EndPoint(0).get_Z(), line->get_EndPoint(1).get_Z()), underside, 1e-6);
}

// The section is 1 high, its middle on the line.
TEST_F(SpecialShapes, CurvedBeamsLieAtTheirTopOrUnderside) {
  const auto girder = changed([&] {
    const auto arc = application->get_Create()->NewArc(XYZ(0, 0, 9), XYZ(20, 0, 9), XYZ(10, 10, 9));
    return create->NewFamilyInstance(arc, beamType, level, StructuralType::Beam);
  });
  // Both settings go to the same beam, one after the other: 8.5 is counted from the axis at 9 and
  // not from the 9.5 set before.
  for (const auto& [where, height] :
       {std::pair(AnalyticalProjectionType::Top, 9.5), std::pair(AnalyticalProjectionType::Bottom, 8.5)}) {
    changed([&, where = where] { modelOf(girder)->SetAnalyticalProjectionType(AnalyticalDirection::Vertical, where); });
    EXPECT_NEAR(modelOf(girder)->GetCurve()->get_EndPoint(0).get_Z(), height, 1e-6);
  }
}

// A face of the model that is shown beside it, 100 ft to the north.
TEST_F(ResultsModel, WhatLiesBesideTheModelIsInThePicture) {
  const auto view = first<View3D>();
  // Builds the scene anew at each call, so that it can be asked before and after the change.
  const auto topOf = [&] { return sceneOf(view).look; };
  const auto before = topOf();
  changed([&] {
    const auto manager = SpatialFieldManager::CreateSpatialFieldManager(view, 1);
    const auto aside = New<Transform>();
    aside->set_Origin({0, 100, 0});
    // The face is added first, because the values are then given to the number that this returns.
    const int place = manager->AddSpatialFieldPrimitive(southFaceOf(wall), aside);
    manager->UpdateSpatialFieldPrimitive(place, cornersOf(southFaceOf(wall)), valuesOf({{1}, {2}, {3}, {4}}));
  });
  const auto now = topOf();
  // Width and height are added up, since the view's direction decides how the 100 ft are shared
  // between them. Asking for a growth of 40 leaves room for foreshortening.
  EXPECT_GT((now.max - now.min).u + (now.max - now.min).v,
            (before.max - before.min).u + (before.max - before.min).v + 40);
}

}  // namespace
