// Mouldings and grooves that cannot be made where they are: each is told, and takes nothing else along.
#include "interface/DB/walls/WallSweep.h"
#include "engine/views/DBView.h"
#include "engine/views/takeScene.h"
#include "engine/walls/WallSweep.h"
#include "interface/Creation/Application.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/placement/Location.h"
#include "interface/familyModel.h"
#include "interface/warnings.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct WallProfiles : FamilyModel {
  std::vector<ElementId> types;  // of mouldings, then of grooves
  void SetUp() override {
    document->native().elements().each(eng::classOf<eng::WallSweepAttr>(),
                                       [&](const eng::Element& e) { types.push_back(e.id()); });
  }
  double volume(const Ref<Element>& e) { return e->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); }
  // Half a circle.
  Ref<Curve> arc(double radius) {
    return application->get_Create()->NewArc(XYZ(-radius, 0, 0), XYZ(radius, 0, 0), XYZ(0, radius, 0));
  }
  bool isDrawn(const Ref<Element>& e) {
    const eng::Scene seen = eng::takeScene(document->native().at<eng::DBView>(first<View3D>()->get_Id()));
    return std::ranges::any_of(seen.bodies, [&](auto& b) { return b.element == e->get_Id(); });
  }
};

// On its inner side, the bend leaves no room for the moulding.
TEST_F(WallProfiles, HaveNoRoomInNarrowBends) {
  const auto w = changed([&] { return document->get_Create()->NewWall(arc(5), wallType, level, 10, 0, false, false); });
  std::vector<ElementId> made;
  changed([&] {
    for (const WallSide side : {WallSide::Exterior, WallSide::Interior}) {
      const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
      info->set_Distance(3);
      info->set_WallSide(side);
      made.push_back(WallSweep::Create(w, types[0], info)->get_Id());
    }
  });
  const auto bend = [&](double radius) {
    return warningsAfter(document, [&] { as<LocationCurve>(w->get_Location())->set_Curve(arc(radius)); });
  };
  EXPECT_TRUE(bend(4).empty());
  const Warnings warnings = bend(0.6);
  ASSERT_EQ(warnings.size(), 1u);
  EXPECT_EQ(warnings[0].second.size(), 1u);
  EXPECT_TRUE(isDrawn(w));
  EXPECT_NEAR(volume(w), eng::geo::kPi * 0.6 * 10 * w->get_Width(), 1e-3);
  EXPECT_TRUE(bend(5).empty()) << "there is room again";
}

// A bow tie: its lines cross in the middle.
TEST_F(WallProfiles, EncloseNothingWhereTheirLinesCross) {
  const Ref<Document> family = newFamily("Bow", BuiltInCategory::OST_ProfileFamilies);
  in(family, [&] {
    const std::vector<XYZ> corners{{0, 0, 0}, {0.2, 0.2, 0}, {0.2, 0, 0}, {0, 0.2, 0}};
    const auto view = wrap<View>(family->native().only<eng::DBViewAnonDrafting>());
    for (std::size_t i = 0; i < corners.size(); ++i)
      family->get_FamilyCreate()->NewDetailCurve(view, Line::get_Bound(corners[i], corners[(i + 1) % corners.size()]));
  });
  const ElementId bow = changed([&] { return type(family->LoadFamily(document), "Bow")->get_Id(); });
  const auto w = changed([&] { return newWall(20); });
  const double whole = volume(w);
  std::vector<ElementId> made;
  changed([&] {
    for (const ElementId type : types) {
      const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
      info->set_Distance(3);
      made.push_back(WallSweep::Create(w, type, info)->get_Id());
    }
  });
  EXPECT_LT(volume(w), whole);
  const Warnings warnings = warningsAfter(document, [&] {
    for (const ElementId type : types)
      document->get_Element(type)->get_Parameter(BuiltInParameter::WALL_SWEEP_PROFILE_PARAM)->Set(bow);
  });
  EXPECT_EQ(warnings, (Warnings{{BuiltInFailures::CreationFailures::CannotCreateCornice, {made[0]}},
                                {BuiltInFailures::CreationFailures::CannotCreateReveal, {made[1]}}}));
  EXPECT_TRUE(isDrawn(w));
  EXPECT_NEAR(volume(w), whole, 1e-9);
}
