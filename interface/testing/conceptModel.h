// The family of a mass, with what tests of conceptual design draw in it.
#pragma once
#include <functional>
#include "engine/documentFile/DocumentFile.h"
#include "engine/solids/graphics.h"
#include "engine/templates/family.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/forms/Form.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/refusals.h"

namespace Vantrel::Tarsil {

// Starts each test in a new mass family instead of a project. The helpers build on each other:
// draw() makes one line, polygon() a closed loop of them, picksOf() the references that forms are
// made from.
struct ConceptModel : TestModel {
  Ref<Creation::FamilyItemFactory> create;
  void SetUp() override { openFamily(DB::BuiltInCategory::OST_Mass); }
  // Changes document and create together; a factory left from the earlier family would draw in the
  // wrong document.
  void openFamily(DB::BuiltInCategory category) {
    document = newFamilyOf(category);
    create = document->get_FamilyCreate();
  }

  // The element must have geometry, as the result is dereferenced without a test.
  static double volume(const Ref<DB::Element>& e) { return eng::geo::volumeOf(*e->native().getGeometry()); }
  // Each call makes a sketch plane of its own, through the given point; the curve has to lie in
  // it.
  Ref<DB::ModelCurve> draw(const Ref<DB::Curve>& curve, const DB::XYZ& normal, const DB::XYZ& at) {
    return create->NewModelCurve(curve, create->NewSketchPlane(New<DB::Plane>(normal, at)));
  }
  static Ref<DB::ReferenceArray> picksOf(const std::vector<Ref<DB::ModelCurve>>& lines) {
    const auto picks = New<DB::ReferenceArray>();
    for (const auto& l : lines) picks->Append(l->get_GeometryCurve()->get_Reference());
    return picks;
  }
  std::vector<Ref<DB::ModelCurve>> polygon(const std::vector<DB::XYZ>& corners, const DB::XYZ& normal = {0, 0, 1}) {
    std::vector<Ref<DB::ModelCurve>> lines;
    // The remainder closes the loop: with four corners the last line runs from corner 3 to corner
    // 0. All corners must lie in the plane through the first one with that normal.
    for (std::size_t i = 0; i < corners.size(); ++i)
      lines.push_back(draw(DB::Line::get_Bound(corners[i], corners[(i + 1) % corners.size()]), normal, corners[0]));
    return lines;
  }
  std::vector<Ref<DB::ModelCurve>> rectangle(double x, double y, double width, double depth, double z = 0) {
    return polygon({{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}});
  }
  // The radius reaches to the corners, not the sides: 30 gives sides of about 42.4. The turn is in
  // radians.
  std::vector<Ref<DB::ModelCurve>> square(double radius, double turn, double height) {
    std::vector<DB::XYZ> corners;
    for (int k = 0; k < 4; ++k) {
      const double a = turn + k * eng::geo::kPi / 2;
      corners.emplace_back(radius * std::cos(a), radius * std::sin(a), height);
    }
    return polygon(corners);
  }
  // 10 by 10 and 5 high, so its volume should be 500.
  Ref<DB::Form> block() { return create->NewExtrusionForm(true, picksOf(rectangle(0, 0, 10, 10)), {0, 0, 5}); }
  // Five profiles, each turned a little further than the one below.
  Ref<DB::Form> tower() {
    const auto profiles = New<DB::ReferenceArrayArray>();
    // The turns go from 0 to 1 radian and the heights from 0 to 300.
    for (int i = 0; i < 5; ++i) profiles->Append(picksOf(square(30, i * 0.25, i * 75)));
    return create->NewLoftForm(true, profiles);
  }

  // Refused, and the family is as it was.
  template<class X = Exceptions::InvalidOperationException>
  void refuses(const std::string& message, const std::function<void()>& f) {
    // Taken before the attempt, so that a refusal which leaves half of its change behind is
    // noticed too.
    const std::string before = pictureOf(document->native());
    EXPECT_TRUE(says<X>(message, f));
    EXPECT_TRUE(pictureOf(document->native()) == before) << message;
  }
};

}  // namespace Vantrel::Tarsil
