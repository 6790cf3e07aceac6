// Openings that are drawn in the host of a family, and windows whose frame leaves no room for glass.
#include "engine/openings/openings.h"
#include "engine/walls/VWall.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/openings/Opening.h"
#include "interface/testing/familyModel.h"
#include "interface/testing/refusals.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct HostedFamilies : FamilyModel {
  // A closed rectangle in the plane y = 0, with x and z as its lower corner. upright(-1, 1, 2, 3)
  // runs from x = -1 to 1 and from z = 1 to 4.
  static Ref<CurveArray> upright(double x, double z, double width, double height) {
    return loopOf({{x, 0, z}, {x + width, 0, z}, {x + width, 0, z + height}, {x, 0, z + height}});
  }
  static double areaOf(const Ref<Wall>& wall) {
    return wall->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
  }
  // For documents with exactly one element of that class, such as the host wall of a new window
  // family.
  template<class P> static Ref<P> only(const Ref<Document>& in) {
    return wrap<P>(in->native().only<typename P::Engine>());
  }
  Ref<FamilyInstance> placeIn(const Ref<Element>& host, const Ref<FamilySymbol>& symbol, const XYZ& at) {
    return document->get_Create()->NewFamilyInstance(at, symbol, host, level, StructuralType::NonStructural);
  }
};

TEST_F(HostedFamilies, CutTheHostsOfTheirInstances) {
  const Ref<Document> window = newFamily("Window", BuiltInCategory::OST_Windows);
  const Ref<Wall> host = only<Wall>(window);
  const double whole = areaOf(host);
  Ref<Opening> slit;
  in(window, [&] {
    const auto create = window->get_FamilyCreate();
    create->NewOpening(host, upright(-1, 1, 2, 3));
    slit = create->NewOpening(host, loopOf({{2, 9, 1}, {3, 9, 1}, {2, 9, 3}}));  // it is laid onto the wall
    EXPECT_EQ(slit->get_Host()->get_Id(), host->get_Id());
    EXPECT_EQ(slit->get_BoundaryCurves()->get_Size(), 3);
    EXPECT_FALSE(slit->get_IsRectBoundary());
    // The rectangle takes 2 by 3, which is 6, and the triangle half of 1 by 2, which is 1:
    // together 7. The triangle was drawn at y = 9 and still counts in full.
    EXPECT_NEAR(whole - areaOf(host), 7, 1e-6);

    // Taken before the refusals and compared after the last of them, so that no failed attempt may
    // leave anything in the family.
    const std::string before = pictureOf(window->native());
    const auto refused = [&](const Ref<Element>& in, const Ref<CurveArray>& profile) {
      return thrownBy<ApplicationException>([&] { create->NewOpening(in, profile); }).get_Message();
    };
    EXPECT_EQ(refused(only<Level>(window), upright(0, 0, 1, 1)),
              "Only wall or ceiling can be the host.\nParameter name: host");
    EXPECT_EQ(refused(host, New<CurveArray>()), "The profile cannot be empty.\nParameter name: profile");
    // A single line closes no loop, so it is refused even though it is not empty.
    const auto open = New<CurveArray>();
    open->Append(Line::get_Bound({}, {1, 0, 0}));
    EXPECT_EQ(refused(host, open), "Opening creation failed.");
    EXPECT_EQ(refused(host, loopOf({{}, {1, 0, 0}, {0, 1, 0}})), "Opening creation failed.") << "it lies";
    EXPECT_THROW(create->NewOpening(nullptr, open), ArgumentNullException);
    EXPECT_THROW(create->NewOpening(host, nullptr), ArgumentNullException);
    // Here the profile is good and the failure comes later, in the regeneration, so an opening
    // already made has to be taken back. The message is empty in this case.
    window->native().failNextRegeneration(eng::Err::Failed);
    EXPECT_EQ(refused(host, upright(0, 5, 1, 1)), "");
    EXPECT_TRUE(pictureOf(window->native()) == before);
  });
  const auto wall = changed([&] { return newWall(30); });
  const double closed = areaOf(wall);
  // The instance cuts the project's wall by the same 7 as the openings cut the host in the family.
  const auto placed = changed([&] { return placeIn(wall, type(window->LoadFamily(document), "Window"), {15, 0, 0}); });
  EXPECT_NEAR(closed - areaOf(wall), 7, 1e-6);
  EXPECT_TRUE(native(placed).getRep()->nodes.empty()) << "neither the wall nor the holes belong to the window";
  // Flipping mirrors the triangle to the other side of the window, but the area cut stays the
  // same.
  changed([&] { placed->flipHand(); });
  EXPECT_NEAR(closed - areaOf(wall), 7, 1e-6);

  // Where one does not see through it, it is a blank in the views that say so.
  const auto isBlankIn = [&](eng::geo::Sides side) {
    // A node counts as a blank for a view if its sides include that view; one such node is enough.
    const auto& nodes = native(placed).getRep()->nodes;
    return std::any_of(nodes.begin(), nodes.end(), [&](const eng::geo::Node& n) { return n.sides & side; });
  };
  in(window, [&] {
    EXPECT_TRUE(slit->get_IsTransparentIn3D() && slit->get_IsTransparentInElevation());
    slit->set_IsTransparentIn3D(false);
    EXPECT_TRUE(!slit->get_IsTransparentIn3D() && slit->get_IsTransparentInElevation());
  });
  // The project keeps what it loaded before, so the family has to be loaded again for the placed
  // window to show the change.
  changed([&] { window->LoadFamily(document, New<Answers>()); });
  // Only the view in space was switched off for the slit, so a blank appears there and not from
  // the front. The next round turns the two about.
  EXPECT_TRUE(isBlankIn(eng::geo::kInSpace) && !isBlankIn(eng::geo::kFromFront));
  in(window, [&] {
    slit->set_IsTransparentIn3D(true);
    slit->set_IsTransparentInElevation(false);
  });
  changed([&] { window->LoadFamily(document, New<Answers>()); });
  EXPECT_TRUE(!isBlankIn(eng::geo::kInSpace) && isBlankIn(eng::geo::kFromFront));
  // The blank hides the hole without filling it: it has no volume, and the wall is still cut by 7.
  EXPECT_NEAR(volume(placed), 0, 1e-9);
  EXPECT_NEAR(closed - areaOf(wall), 7, 1e-6);

  // An opening of 1 by 1 made in the project itself. Its transparency can be neither read nor set
  // there, and its area is counted after the reopening below.
  const auto inProject = changed([&] { return document->get_Create()->NewOpening(wall, XYZ(1, 0, 1), XYZ(2, 0, 2)); });
  const char* const onlyInFamilies = "This property is only available in family editor.";
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { inProject->get_IsTransparentIn3D(); }).get_Message(),
            onlyInFamilies);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { inProject->set_IsTransparentInElevation(true); }).get_Message(),
            onlyInFamilies);

  const std::string path = folder + "House.tarsil";
  EXPECT_TRUE(document->SaveAs(path));
  // The id is kept because the wall object belongs to the document that is about to be closed; the
  // wall is looked up again by it.
  const ElementId id = wall->get_Id();
  document->Close(false);
  document = application->OpenDocumentFile(path);
  // The window's 7 and the project opening's 1 make 8, and both outlast saving and opening.
  EXPECT_NEAR(closed - areaOf(as<Wall>(document->get_Element(id))), 8, 1e-6);
}

TEST_F(HostedFamilies, CutCeilingsAndFloors) {
  const Ref<Document> lamp = newFamily("Lamp", BuiltInCategory::OST_LightingFixtures);
  in(lamp, [&] {
    eng::addFamilyHost(lamp->native(), BuiltInCategory::OST_Ceilings);
    lamp->Regenerate();
    const auto ceiling = wrap<Element>(lamp->native().only<eng::HostObj>());
    const auto size = [&] { return eng::geo::volumeOf(*ceiling->native().getGeometry()); };
    const double whole = size();
    lamp->get_FamilyCreate()->NewOpening(ceiling, loopOf({{0, 0, 0}, {2, 0, 0}, {2, 1, 0}, {0, 1, 0}}));
    // The opening is 2 by 1 and the ceiling 0.5 thick, so a volume of 1 goes.
    EXPECT_NEAR(whole - size(), 2 * 0.5, 1e-6);
  });
  const auto floor = changed([&] {
    return document->get_Create()->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}}), false);
  });
  const auto size = [&] { return floor->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); };
  // The floor is 20 by 20, so its volume divided by 400 is its thickness.
  const double whole = size(), thickness = whole / 400;
  const auto placed = changed([&] { return placeIn(floor, type(lamp->LoadFamily(document), "Lamp"), {5, 5, 0}); });
  EXPECT_NEAR(whole - size(), 2 * thickness, 1e-6);
  // The lamp goes from x = 5 to 19, so its hole reaches from 19 to 21 while the floor ends at 20.
  // Of the area of 2, 1 is left to cut.
  changed([&] { document->Move(placed, {14, 0, 0}); });
  EXPECT_NEAR(whole - size(), thickness, 1e-6) << "half of it lies beside the floor";
  changed([&] { document->Delete(placed); });
  EXPECT_NEAR(whole - size(), 0, 1e-6);
  ASSERT_TRUE(document->native().undo());
  // Undoing the deletion brings the lamp back where it was moved to, so the cut is one thickness
  // again and not two.
  EXPECT_NEAR(whole - size(), thickness, 1e-6);
}

// A hole of 3 by 4, and a pane as far from its sides as the frame is wide.
TEST_F(HostedFamilies, HaveNoGlassWhereTheFrameLeavesNoRoom) {
  const Ref<Document> window = newFamily("Window", BuiltInCategory::OST_Windows);
  const Ref<FamilyManager> manager = window->get_FamilyManager();
  in(window, [&] {
    const auto create = window->get_FamilyCreate();
    const auto view = only<View3D>(window);
    manager->NewType("A");
    // The last argument makes it a parameter of the type, which is why it is later set on the
    // symbol and not on the placed window.
    const auto frame = manager->AddParameter("Frame", PG_GEOMETRY, ParameterType::Length, false);
    manager->Set(frame, 0.5);
    create->NewOpening(only<Wall>(window), upright(-1.5, 0, 3, 4));
    const auto pane = create->NewExtrusion(
        true,
        [&] {
          const auto loops = New<CurveArrArray>();
          // Drawn to fit a frame of 0.5 in the hole from x = -1.5 to 1.5 and z = 0 to 4: the pane
          // runs from -1 to 1 and from 0.5 to 3.5.
          loops->Append(upright(-1, 0.5, 2, 3));
          return loops;
        }(),
        create->NewSketchPlane(New<Plane>(XYZ(0, 1, 0), XYZ())), 0.1);
    const auto plane = [&](const XYZ& at, const XYZ& normal) {
      // The cross product lies across both the normal and the y axis. A plane through it and the y
      // axis therefore faces along the normal.
      const XYZ along = normal.CrossProduct({0, 1, 0});
      return create->NewReferencePlane(at - along, at + along, {0, 1, 0}, view);
    };
    // For each side of the hole, a point on it and the direction towards the middle.
    const XYZ sides[][2]{
        {{-1.5, 0, 2}, {1, 0, 0}}, {{1.5, 0, 2}, {-1, 0, 0}}, {{0, 0, 0}, {0, 0, 1}}, {{0, 0, 4}, {0, 0, -1}}};
    for (const auto& [at, inwards] : sides) {
      const auto outer = plane(at, inwards), inner = plane(at + inwards * 0.5, inwards);
      // The outer plane is held fast, so a new value of the labelled dimension has to move the
      // inner one, and the pane's line with it.
      outer->set_Pinned(true);
      const auto both = New<ReferenceArray>();
      both->Append(outer->get_Reference());
      both->Append(inner->get_Reference());
      create->NewLinearDimension(view, Line::get_Unbound(at, inwards), both)->set_Label(frame);
      // Both ends are tested because the two neighbouring lines touch the inner plane with one end
      // each. On the left only the line at x = -1 has both ends 0.5 from the side.
      for (const Ref<Curve>& line : pane->get_Sketch()->get_Profile()->get_Item(0))
        if (std::abs((line->get_EndPoint(0) - at).DotProduct(inwards) - 0.5) < 1e-9 &&
            std::abs((line->get_EndPoint(1) - at).DotProduct(inwards) - 0.5) < 1e-9)
          create->NewAlignment(view, inner->get_Reference(), line->get_Reference());
    }
    EXPECT_EQ(window->native().regenerate(), eng::Err::None);
    // The pane is 3 less twice the frame wide and 4 less twice the frame high. A frame of 1.75
    // gives -0.5 by 0.5, and 1.5 gives 0 by 1. The family refuses each value and stays as it was.
    for (const double wrong : {9.0, 1.75, 1.5}) {  // past each other; left and right only; no width at all
      const std::string before = pictureOf(window->native());
      EXPECT_TRUE(says("Parameter set failed.", [&] { manager->Set(frame, wrong); }));
      EXPECT_TRUE(pictureOf(window->native()) == before) << wrong;
    }
    manager->Set(frame, 1.0);
    // A frame of 1 leaves 1 by 2, and with a depth of 0.1 that is 0.2.
    EXPECT_NEAR(eng::geo::volumeOf(*pane->native().getGeometry()), 0.2, 1e-9);
  });
  const auto wall = changed([&] { return newWall(30); });
  const double closed = areaOf(wall);
  const auto placed = changed([&] { return placeIn(wall, type(window->LoadFamily(document), "A"), {15, 0, 0}); });
  EXPECT_NEAR(volume(placed), 0.2, 1e-9);
  const auto frame = placed->get_Symbol()->get_Parameter("Frame");
  // In the project the same values are accepted: the pane vanishes, while the hole of 3 by 4 still
  // takes its full 12 from the wall.
  for (const double wrong : {9.0, 1.75, 1.5}) {
    changed([&] { EXPECT_TRUE(frame->Set(wrong)); });
    EXPECT_NEAR(volume(placed), 0, 1e-9) << wrong;
    EXPECT_NEAR(closed - areaOf(wall), 12, 1e-6) << wrong;
  }
  changed([&] { frame->Set(0.5); });
  // With room again the glass comes back: 2 by 3 by 0.1 is 0.6, so the values without glass have
  // spoilt nothing for later ones.
  EXPECT_NEAR(volume(placed), 0.6, 1e-9);
}
