// A panel that is a brace from corner to corner: its family draws it between the first and the third of four points.
#pragma once
#include "engine/families/Family.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/forms/SweepProfile.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

// Draws the whole family inside one transaction and returns its document, which stays open in the
// host.
inline Ref<DB::Document> newBraceFamily(eng::TarsilApplication& host) {
  using namespace DB;
  eng::ADocument& made = host.newDocument();
  eng::Transaction t(made, "New family");
  t.start();
  eng::addFamilyContent(made, BuiltInCategory::OST_CurtainWallPanels);
  made.edit(*eng::getOwnerFamily(made))->name = "Brace";
  const Ref<Document> family = Document::of(made);
  const auto draws = family->get_FamilyCreate();
  const auto diagonal = New<ReferencePointArray>();
  // The corners of a unit square, in order around it; each becomes an adaptive placement point.
  for (const XYZ& at : {XYZ(0, 0, 0), XYZ(1, 0, 0), XYZ(1, 1, 0), XYZ(0, 1, 0)}) {
    const Ref<ReferencePoint> point = draws->NewReferencePoint(at);
    AdaptiveComponentFamilyUtils::MakeAdaptivePoint(family, point->get_Id(), AdaptivePointType::PlacementPoint);
    // True for (0, 0, 0) and (1, 1, 0), the first and the third. Comparing doubles exactly works
    // because the coordinates are literal zeros and ones.
    if (at.get_X() == at.get_Y()) diagonal->Append(point);
  }
  const auto path = New<ReferenceArray>();
  // The sweep takes references as its path, so the curve through the two points is passed by the
  // reference of its geometry.
  path->Append(draws->NewCurveByPoints(diagonal)->get_GeometryCurve()->get_Reference());
  // A square of 0.2 by 0.2 around the origin, so that the brace runs centred on the diagonal.
  const auto square = profileOf({{-0.1, -0.1, 0}, {0.1, -0.1, 0}, {0.1, 0.1, 0}, {-0.1, 0.1, 0}});
  draws->NewSweep(true, path, New<CurveLoopsProfile>(square), 0, ProfilePlaneLocation::Start);
  // Must come after all drawing. A failed commit marks the calling test as failed, but the family
  // is still returned.
  EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  return family;
}

}  // namespace Vantrel::Tarsil
