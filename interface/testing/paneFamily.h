// A panel to try things with: a slab over the points of an adaptive family.
#pragma once
#include "engine/families/Family.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/forms/Form.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

// Builds a curtain panel family in a document of its own, within one transaction. Each corner
// becomes an adaptive placement point, curves between neighbours make the outline, and an
// extrusion along z gives it its thickness. The order of the corners is the order of the outline,
// so they must be given going round. The family is returned open and in no project yet; loading it
// is left to the caller.
inline Ref<DB::Document> newPaneFamily(eng::TarsilApplication& host, const std::vector<DB::XYZ>& corners,
                                       double thickness, const char* name = "Pane") {
  using namespace DB;
  eng::ADocument& made = host.newDocument();
  eng::Transaction t(made, "New family");
  t.start();
  eng::addFamilyContent(made, BuiltInCategory::OST_CurtainWallPanels);
  made.edit(*eng::getOwnerFamily(made))->name = name;
  const Ref<Document> family = Document::of(made);
  const auto create = family->get_FamilyCreate();
  std::vector<Ref<ReferencePoint>> points;
  for (const XYZ& at : corners) {
    points.push_back(create->NewReferencePoint(at));
    AdaptiveComponentFamilyUtils::MakeAdaptivePoint(family, points.back()->get_Id(), AdaptivePointType::PlacementPoint);
  }
  const auto outline = New<ReferenceArray>();
  for (std::size_t i = 0; i < points.size(); ++i) {
    const auto ends = New<ReferencePointArray>();
    // The remainder closes the outline: of four points, the last curve runs from 3 to (3 + 1) % 4
    // = 0.
    ends->Append(points[i]), ends->Append(points[(i + 1) % points.size()]);
    outline->Append(create->NewCurveByPoints(ends)->get_GeometryCurve()->get_Reference());
  }
  create->NewExtrusionForm(true, outline, {0, 0, thickness});
  // Marks the test as failed but does not stop it, so the family is returned even then.
  EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  return family;
}

}  // namespace Vantrel::Tarsil
