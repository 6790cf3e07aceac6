// Mouldings and grooves that cannot be made where they are: each is told, and takes nothing else along.
#include "interface/DB/walls/WallSweep.h"
#include "engine/views/DBView.h"
#include "engine/views/takeScene.h"
#include "engine/walls/WallSweep.h"
#include "interface/Creation/Application.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/familyModel.h"
#include "interface/testing/warnings.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Finds the sweep types of the document, loads polygons as profiles, and measures what became of
// walls and sweeps through their volume and what a 3D view shows.
struct WallProfiles : FamilyModel {
  std::vector<ElementId> types;  // of mouldings, then of grooves
  void SetUp() override {
    // The tests rely on the order in which the elements are visited: types[0] has to be a moulding
    // and types[1] a groove.
    document->native().elements().each(eng::classOf<eng::WallSweepAttr>(),
                                       [&](const eng::Element& e) { types.push_back(e.id()); });
  }
  double volume(const Ref<Element>& e) { return e->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); }
  // Draws the corners as a closed outline in a new profile family, loads that into the document,
  // and returns the id of the type that bears the same name.
  ElementId loaded(const char* name, const std::vector<XYZ>& corners) {
    const Ref<Document> family = newFamily(name, BuiltInCategory::OST_ProfileFamilies);
    in(family, [&] {
      const auto view = wrap<View>(family->native().only<eng::DBViewAnonDrafting>());
      // The remainder closes the outline: with four corners, the last line runs from corner 3 back
      // to corner 0.
      for (std::size_t i = 0; i < corners.size(); ++i)
        family->get_FamilyCreate()->NewDetailCurve(view,
                                                   Line::get_Bound(corners[i], corners[(i + 1) % corners.size()]));
    });
    return changed([&] { return type(family->LoadFamily(document), name)->get_Id(); });
  }
  // Half a circle.
  Ref<Curve> arc(double radius) {
    return application->get_Create()->NewArc(XYZ(-radius, 0, 0), XYZ(radius, 0, 0), XYZ(0, radius, 0));
  }
  // Looks for a body of the element in the first 3D view, so an element that exists but has no
  // shape there counts as not drawn.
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
    // One moulding on each side, both at the same height, so that a bend can spoil one and spare
    // the other.
    for (const WallSide side : {WallSide::Exterior, WallSide::Interior}) {
      const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
      info->set_Distance(3);
      info->set_WallSide(side);
      made.push_back(WallSweep::Create(w, types[0], info)->get_Id());
    }
  });
  const auto bend = [&](double radius) {
    // Only the curve of the wall changes; the mouldings have to follow by themselves.
    return warningsAfter(document, [&] { as<LocationCurve>(w->get_Location())->set_Curve(arc(radius)); });
  };
  EXPECT_TRUE(bend(4).empty());
  const Warnings warnings = bend(0.6);
  ASSERT_EQ(warnings.size(), 1u);
  // One element in the one warning: the moulding on the outer side is still made.
  EXPECT_EQ(warnings[0].second.size(), 1u);
  EXPECT_TRUE(isDrawn(w));
  // Half a ring has the length of its middle line times its thickness as area, here pi * 0.6, or
  // about 1.885, times the width. The mouldings add nothing to the wall's volume.
  EXPECT_NEAR(volume(w), eng::geo::kPi * 0.6 * 10 * w->get_Width(), 1e-3);
  EXPECT_TRUE(bend(5).empty()) << "there is room again";
}

// A bow tie: its lines cross in the middle.
TEST_F(WallProfiles, EncloseNothingWhereTheirLinesCross) {
  // The first line, from (0, 0) to (0.2, 0.2), and the third, from (0.2, 0) to (0, 0.2), cross at
  // (0.1, 0.1).
  const ElementId bow = loaded("Bow", {{0, 0, 0}, {0.2, 0.2, 0}, {0.2, 0, 0}, {0, 0.2, 0}});
  const auto w = changed([&] { return newWall(20); });
  const double whole = volume(w);
  std::vector<ElementId> made;
  changed([&] {
    for (const ElementId type : types) {
      // The description says Sweep for the groove too; the type decides, as the loss of volume
      // below shows.
      const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
      info->set_Distance(3);
      made.push_back(WallSweep::Create(w, type, info)->get_Id());
    }
  });
  EXPECT_LT(volume(w), whole);
  const Warnings warnings = warningsAfter(document, [&] {
    // The profile is changed in the types, after the sweeps were made with a good one, so both
    // existing sweeps must be rebuilt and fail.
    for (const ElementId type : types)
      document->get_Element(type)->get_Parameter(BuiltInParameter::WALL_SWEEP_PROFILE_PARAM)->Set(bow);
  });
  EXPECT_EQ(warnings, (Warnings{{BuiltInFailures::CreationFailures::CannotCreateCornice, {made[0]}},
                                {BuiltInFailures::CreationFailures::CannotCreateReveal, {made[1]}}}));
  EXPECT_TRUE(isDrawn(w));
  // A groove that cannot be made takes nothing out of the wall, so its full volume is back.
  EXPECT_NEAR(volume(w), whole, 1e-9);
}

// A profile in rounded numbers begins almost, but not quite, in the face of its wall: far from the origin, some of
// these grooves cannot be cut.
TEST_F(WallProfiles, AreCutOrTold) {
  const ElementId rounded = loaded(
      "Rounded", {{1e-7, 0, 0}, {0.5115, 5e-7, 0}, {0.25575, 0.38025, 0}, {0.51149, 0.760499, 0}, {2e-6, 0.760503, 0}});
  // An uncut wall of the same length, near the origin, is the measure for those below.
  const double whole = volume(changed([&] { return newWall({0, -99, 0}, {20, -99, 0}); }));
  int uncut = 0;
  for (int i = 0; i < 12; ++i) {
    // Each wall stands farther out and is turned further: i = 11 gives y = 4550 and an angle of
    // 1.65. The length stays 20 at every angle, so the volumes can be compared with whole.
    const double y = 4000 + 50 * i, angle = 0.15 * i;
    const auto w = changed([&] { return newWall({0, y, 0}, {20 * std::cos(angle), y + 20 * std::sin(angle), 0}); });
    ElementId made;
    const Warnings warnings = warningsAfter(document, [&] {
      // The flag is false for i = 0, 3, 6 and 9, and true for the other eight walls.
      const auto info = New<WallSweepInfo>(WallSweepType::Reveal, i % 3 > 0);
      info->set_Distance(5.000001);
      info->set_WallOffset(5e-7);
      info->set_ProfileId(rounded);
      made = WallSweep::Create(w, types[1], info)->get_Id();
    });
    // Either the groove took out a noticeable volume and nothing was reported, or it took out
    // nothing and exactly this groove is named. A silent failure and a warning about a groove that
    // was cut both fail here.
    if (volume(w) < whole - 0.01) EXPECT_TRUE(warnings.empty()) << i;
    else EXPECT_EQ(warnings, (Warnings{{BuiltInFailures::CutFailures::CannotCutGeometryWarn, {made}}})) << i;
    uncut += !warnings.empty();
  }
  // At least one groove must fail, or the loop would never have tried the warning.
  EXPECT_GT(uncut, 0);

  int walls = 0;
  const Warnings ofType = warningsAfter(document, [&] {  // in all walls at once, as their type has them
    const auto info = New<WallSweepInfo>(true, WallSweepType::Reveal);
    info->set_Distance(2.000001);
    info->set_WallOffset(5e-7);
    info->set_ProfileId(rounded);
    const auto structure = wallType->GetCompoundStructure();
    structure->AddWallSweep(info);
    // The profile was added to the structure held here; setting that on the type is what brings
    // the groove to the walls.
    wallType->SetCompoundStructure(structure);
  });
  // Warnings can also concern the sweeps made one by one above. Only those whose first element is
  // a wall are counted, with all the walls they name.
  for (const auto& [what, about] : ofType)
    if (as<Wall>(document->get_Element(about[0]))) {
      EXPECT_EQ(what, BuiltInFailures::CutFailures::CannotCutGeometryWarn);
      walls += int(about.size());
    }
  EXPECT_GT(walls, 0);
  // Together with the line above: some walls are reported, but fewer than the twelve made in the
  // loop, so one wall's failure does not condemn them all.
  EXPECT_LT(walls, 12);
}
