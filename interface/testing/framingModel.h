// What the tests of beams, columns, beam systems and trusses begin with: members 1 foot wide and high, and a storey of
// 10 feet.
#pragma once
#include "interface/Creation/Application.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/framing/ColumnAttachment.h"
#include "interface/DB/framing/IExtension.h"
#include "interface/DB/framing/LayoutRule.h"
#include "interface/DB/framing/Truss.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/testing/familyModel.h"

namespace Vantrel::Tarsil {

struct FramingModel : FamilyModel {
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> upper = changed([&] { return create->NewLevel(10); });
  // From 0 to 1 beside the line and below it; or with the line in the middle.
  const Ref<FamilySymbol> beam = newMember("Beam", BuiltInCategory::OST_StructuralFraming, {0, -0.5, -1}, {1, 0, 0}),
                          leftBeam = newMember("Left", BuiltInCategory::OST_StructuralFraming, {0, 0, -1}, {1, 0, 0}),
                          post = newMember("Post", BuiltInCategory::OST_StructuralColumns, {-0.5, -0.5, 0}, {0, 0, 1});

  // A cube from that corner on, drawn out to the member's length.
  Ref<FamilySymbol> newMember(const char* name, BuiltInCategory category, const XYZ& corner, const XYZ& along) {
    const Ref<Document> made = newFamily(name, category);
    in(made, [&] {
      const XYZ across = corner + XYZ(1, 1, 1) - along;
      const auto end = box(made, true, corner, across, along, 1)->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM);
      const auto manager = made->get_FamilyManager();
      manager->NewType("A");
      manager->AssociateElementParameterToFamilyParameter(
          end, manager->get_Parameter(BuiltInParameter::INSTANCE_LENGTH_PARAM));
    });
    return type(changed([&] { return made->LoadFamily(document); }), "A");
  }
  Ref<FamilyInstance> newBeam(const XYZ& from, const XYZ& to, const Ref<FamilySymbol>& type = nullptr,
                              StructuralType kind = StructuralType::Beam) {
    return create->NewFamilyInstance(Line::get_Bound(from, to), type ? type : beam, level, kind);
  }
  Ref<FamilyInstance> newColumn(const XYZ& at) {
    return create->NewFamilyInstance(at, post, level, StructuralType::Column);
  }
  static double lengthOf(const Ref<FamilyInstance>& e, BuiltInParameter as = BuiltInParameter::INSTANCE_LENGTH_PARAM) {
    return e->get_Parameter(as)->AsDouble();
  }
  static Ref<CurveArray> rectangle(double x0, double y0, double x1, double y1, double z = 0) {
    return loopOf({{x0, y0, z}, {x1, y0, z}, {x1, y1, z}, {x0, y1, z}});
  }
  // Of the beams of a system, along a direction, each once.
  static std::vector<double> placesOf(const Ref<BeamSystem>& system, const XYZ& along = {0, 1, 0}) {
    std::vector<double> places;
    for (const Ref<Element>& e : system->GetAllBeams())
      places.push_back(as<LocationCurve>(e->get_Location())->get_Curve()->get_EndPoint(0).DotProduct(along));
    std::sort(places.begin(), places.end());
    return places;
  }
};

inline void expectNear(const std::vector<double>& found, const std::vector<double>& wanted) {
  ASSERT_EQ(found.size(), wanted.size());
  for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], wanted[i], 1e-6) << i;
}

}  // namespace Vantrel::Tarsil
