// Whatever leans, slopes or bends: the line or the surface of the analysis lies in the body, and has its size.
#include "engine/reinforcement/Rebar.h"
#include "engine/solids/extent.h"
#include "interface/Creation/Application.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/framing/ColumnAttachment.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/openings/Opening.h"
#include "interface/frameModel.h"
#include "interface/resultsModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;

namespace {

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
  const double share = std::sqrt(1 + 0.25 * 0.25);
  EXPECT_NEAR(areaOf(slab), 200 * share, 1e-6);
  for (const Ref<Curve>& side : modelOf(slab)->GetCurves(AnalyticalCurveType::ActiveCurves))
    EXPECT_NEAR(side->get_EndPoint(0).get_Z(), 3 + side->get_EndPoint(0).get_X() / 4, 1e-6);
  changed([&] { create->NewOpening(slab, loopOf({{4, 2, 3}, {8, 2, 3}, {8, 5, 3}, {4, 5, 3}}), true); });
  EXPECT_NEAR(areaOf(slab), (200 - 12) * share, 1e-6);
}

TEST_F(SpecialShapes, RoundWallsHaveTheAreaOfTheirSurface) {
  const auto wall = changed([&] {
    const auto arc = application->get_Create()->NewArc(XYZ(0, 0, 0), XYZ(20, 0, 0), XYZ(10, 10, 0));
    return create->NewWall(arc, wallType, level, 10, 0, false, true);
  });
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
  const double underside = 12 - roof->get_Parameter(BuiltInParameter::FLOOR_ATTR_THICKNESS_PARAM)->AsDouble();
  EXPECT_NEAR(lengthOf(BuiltInParameter::INSTANCE_LENGTH_PARAM), underside * 5 / 4, 1e-6);
  EXPECT_NEAR(lengthOf(BuiltInParameter::STRUCTURAL_FRAME_CUT_LENGTH), underside * 5 / 4, 1e-6);
  const Ref<Curve> line = modelOf(post)->GetCurve();
  EXPECT_NEAR(std::max(line->get_EndPoint(0).get_Z(), line->get_EndPoint(1).get_Z()), underside, 1e-6);
}

// The section is 1 high, its middle on the line.
TEST_F(SpecialShapes, CurvedBeamsLieAtTheirTopOrUnderside) {
  const auto girder = changed([&] {
    const auto arc = application->get_Create()->NewArc(XYZ(0, 0, 9), XYZ(20, 0, 9), XYZ(10, 10, 9));
    return create->NewFamilyInstance(arc, beamType, level, StructuralType::Beam);
  });
  for (const auto& [where, height] :
       {std::pair(AnalyticalProjectionType::Top, 9.5), std::pair(AnalyticalProjectionType::Bottom, 8.5)}) {
    changed([&, where = where] { modelOf(girder)->SetAnalyticalProjectionType(AnalyticalDirection::Vertical, where); });
    EXPECT_NEAR(modelOf(girder)->GetCurve()->get_EndPoint(0).get_Z(), height, 1e-6);
  }
}

// A face of the model that is shown beside it, 100 ft to the north.
TEST_F(ResultsModel, WhatLiesBesideTheModelIsInThePicture) {
  const auto view = first<View3D>();
  const auto topOf = [&] { return sceneOf(view).look; };
  const auto before = topOf();
  changed([&] {
    const auto manager = SpatialFieldManager::CreateSpatialFieldManager(view, 1);
    const auto aside = New<Transform>();
    aside->set_Origin({0, 100, 0});
    const int place = manager->AddSpatialFieldPrimitive(southFaceOf(wall), aside);
    manager->UpdateSpatialFieldPrimitive(place, cornersOf(southFaceOf(wall)), valuesOf({{1}, {2}, {3}, {4}}));
  });
  const auto now = topOf();
  EXPECT_GT((now.max - now.min).u + (now.max - now.min).v,
            (before.max - before.min).u + (before.max - before.min).v + 40);
}

}  // namespace
