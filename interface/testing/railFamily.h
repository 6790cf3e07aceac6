// An adaptive family to try things with: a square bar, 1 foot wide, along a line from point to point.
#pragma once
#include "engine/families/Family.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/forms/SweepProfile.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/testing/testModel.h"
#include "runtime/enumerations/Forms.h"

namespace Vantrel::Tarsil {

// Makes a family document holding adaptive placement points, a curve through them and a solid
// sweep along that curve, all within one committed transaction of the constructor. The order
// matters there, since the curve needs the points and the sweep needs the curve's reference. A
// test then alters the family through change and brings it into a project with load, both of which
// work on the same drawn document.
struct RailFamily {
  Ref<DB::Document> drawn;  // the family's document
  std::vector<Ref<DB::ReferencePoint>> points;

  RailFamily(eng::TarsilApplication& host, const std::vector<DB::XYZ>& places) {
    using namespace DB;
    eng::ADocument& made = host.newDocument();
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, BuiltInCategory::OST_GenericModel);
    made.edit(*eng::getOwnerFamily(made))->name = "Rail";
    drawn = Document::of(made);
    const auto create = drawn->get_FamilyCreate();
    const auto all = New<ReferencePointArray>();
    // The points keep the order of places, so points[i] stands at places[i] and the curve runs
    // through them in that order.
    for (const XYZ& p : places) {
      points.push_back(create->NewReferencePoint(p));
      all->Append(points.back());
      AdaptiveComponentFamilyUtils::MakeAdaptivePoint(drawn, points.back()->get_Id(),
                                                      AdaptivePointType::PlacementPoint);
    }
    const auto path = New<ReferenceArray>();
    path->Append(create->NewCurveByPoints(all)->get_GeometryCurve()->get_Reference());
    const auto loops = New<CurveArrArray>();
    loops->Append(New<CurveArray>());
    // The profile is centred on its origin: from -0.5 to 0.5 is a side of 1.
    const XYZ square[]{{-0.5, -0.5, 0}, {0.5, -0.5, 0}, {0.5, 0.5, 0}, {-0.5, 0.5, 0}};
    // The remainder closes the loop: for i = 3 the line runs from square[3] back to square[0].
    for (int i = 0; i < 4; ++i) loops->get_Item(0)->Append(Line::get_Bound(square[i], square[(i + 1) % 4]));
    create->NewSweep(true, path, New<CurveLoopsProfile>(loops), 0, ProfilePlaneLocation::Start);
    t.commit();
  }
  // Opens its own transaction on the family, so f must not start another; a commit that ends in
  // another status fails the test but does not stop it.
  void change(const std::function<void()>& f) const {
    DB::Transaction t(drawn, "Change");
    t.Start();
    f();
    EXPECT_EQ(t.Commit(), DB::TransactionStatus::Committed);
  }
  // Takes the first symbol that the loaded family lists, so the family must have one.
  Ref<DB::FamilySymbol> load(const Ref<DB::Document>& into) const {
    return as<DB::FamilySymbol>(*drawn->LoadFamily(into)->get_Symbols()->begin());
  }
};

}  // namespace Vantrel::Tarsil
