/*
 * Puts slab edges on a floor and compares their lengths, volumes and extents with figures worked
 * out by hand. Each test gets a fixture of its own, whose floor and type are made before the test
 * body runs. The tests then change the sweep step by step, so the numbers in one step build on the
 * state that the steps before it left.
 */
#include "interface/DB/edges/HostedSweep.h"
#include <cmath>
#include "engine/edges/SweepHost.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/solids/graphics.h"
#include "interface/Creation/Application.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// A floor 20 x 10 and 1 thick, and its upper edges: along y = 0, x = 20, y = 10 and x = 0.
struct Edges : FamilyModel {
  // The order of these members matters: floor is made through make, and members are initialized in
  // the order of their declaration.
  const Ref<Creation::Document> make = document->get_Create();
  const Ref<Floor> floor = changed([&] {
    return make->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), false);
  });
  // The size belongs to the profile that the type points to, not to a single slab edge. The
  // cross-section is 1 * 2 = 2, so volumes below are twice a length as long as no corner is
  // involved.
  const Ref<SlabEdgeType> type = changed([&] {  // 1 wide and 2 high
    const auto found = first<SlabEdgeType>();
    const auto& profile = document->native().at<eng::FamilySymbol>(
        found->native().document().at<eng::SweepHostAttr>(found->get_Id()).profileId);
    const auto open = document->native().edit(profile);
    open->width = 1, open->height = 2;
    return found;
  });
  Ref<Reference> edgeAt(const XYZ& middle) { return edgeOf(floor, middle); }
  // Finds an edge by its midpoint, so a caller must give the middle of the edge as it is now,
  // after any cuts. It gives null if no edge matches. Without ComputeReferences the edges would
  // have no references to hand out.
  static Ref<Reference> edgeOf(const Ref<Element>& floor, const XYZ& middle) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(floor->get_Geometry(options)->get_Objects()->get_Item(0));
    const auto all = solid->get_Edges();
    for (const auto& edge : *all)
      if (edge->Evaluate(0.5).IsAlmostEqualTo(middle)) return edge->get_Reference();
    return nullptr;
  }
  double volume(const Ref<SlabEdge>& e) { return eng::geo::volumeOf(*e->native().getGeometry()); }
};

TEST_F(Edges, RunAroundCorners) {
  const auto south = edgeAt({10, 0, 0}), east = edgeAt({20, 5, 0}), upright = edgeAt({0, 0, -0.5});
  const auto edge = changed([&] { return make->NewSlabEdge(type, south); });
  EXPECT_NEAR(volume(edge), 20 * 2, 1e-9);
  EXPECT_EQ(edge->get_SlabEdgeType()->get_Id(), type->get_Id());
  changed([&] { edge->AddSegment(east); });
  EXPECT_NEAR(edge->get_Length(), 30, 1e-12);
  // Seen from above, the strip 1 wide covers 20 + 10 along the edges and 1 in the outer corner.
  // That is 21 + 11 with the corner counted twice, less 1, and 31 times the height 2 makes 62.
  EXPECT_NEAR(volume(edge), 2 * (21 + 11 - 1), 1e-9) << "mitred in the corner";
  changed([&] { EXPECT_TRUE(edge->SetEndPointParameter(south, 0, 2)); });
  EXPECT_NEAR(edge->get_Length(), 32, 1e-12);
  EXPECT_EQ(edge->GetEndPointParameter(south, 0), 2);
  // The reference curve is the edge itself, without the 2 added at its start.
  EXPECT_NEAR(edge->get_ReferenceCurve(south)->get_Length(), 20, 1e-12);
  changed([&] { edge->set_HorizontalOffset(1); });
  // The strip now lies between 1 and 2 out from the edges. South gives 20 + 2 = 22, east 10, and
  // the corner 2 * 2 - 1 * 1 = 3, so 35 times the height 2 makes 70.
  EXPECT_NEAR(volume(edge), 2 * (22 + 10 + 3), 1e-9);
  changed([&] { edge->set_HorizontalOffset(0); });
  const auto lowest = [&] { return eng::geo::Extent(edge->native().getExtent()).min.z; };
  EXPECT_NEAR(lowest(), -2, 1e-9) << "it hangs";
  changed([&] { edge->VerticalFlip(); });
  EXPECT_TRUE(edge->get_VerticalFlipped());
  EXPECT_NEAR(lowest(), 0, 1e-9) << "and stands";
  changed([&] { edge->RemoveSegment(south); });
  // Only the east edge, 10 long, is left; the 2 beyond the start went with the south segment.
  EXPECT_NEAR(edge->get_Length(), 10, 1e-12);
  EXPECT_FALSE(edge->get_ReferenceCurve(south));

  const auto other = changed([&] {
    return document->get_Element(ElementTransformUtils::CopyElement(document, floor->get_Id(), {40, 0, 0}).at(0));
  });
  // One sweep may run along several hosts. The copy stands 40 further along x, so its south edge
  // has its middle at x = 50 and adds 20, which goes again when the copy is deleted.
  changed([&] { edge->AddSegment(edgeOf(other, {50, 0, 0})); });
  EXPECT_NEAR(edge->get_Length(), 30, 1e-12);
  changed([&] { document->Delete(other); });
  EXPECT_NEAR(edge->get_Length(), 10, 1e-12);

  Transaction t(document, "Refused");
  t.Start();
  // The picture is taken inside the open transaction and compared after the refusals, so a refused
  // call that left a trace would show, even one that fails only after it has written its value.
  const std::string before = pictureOf(document->native());
  using namespace Exceptions;
  EXPECT_THROW(edge->RemoveSegment(south), InvalidOperationException);
  EXPECT_THROW(edge->RemoveSegment(east), InvalidOperationException) << "nothing would be left";
  EXPECT_THROW(edge->AddSegment(east), InvalidOperationException);
  EXPECT_THROW(edge->AddSegment(nullptr), ArgumentNullException);
  EXPECT_THROW(edge->AddSegment(upright), ArgumentOutOfRangeException);
  // This reference names the sweep itself, which can't be its own host.
  EXPECT_THROW(edge->AddSegment(New<Reference>(edge)), ArgumentOutOfRangeException);
  EXPECT_THROW(make->NewGutter(nullptr, south), ArgumentOutOfRangeException) << "floors have none";
  EXPECT_THROW(edge->GetEndPointParameter(east, 2), ArgumentOutOfRangeException);
  EXPECT_THROW(edge->SetEndPointParameter(east, 0, -10), InvalidOperationException) << "nothing would be left";
  EXPECT_EQ(thrownBy<ArgumentException>([&] { edge->set_Angle(INFINITY); }).get_Message(),
            "Value is not a finite number.\nParameter name: value");
  EXPECT_EQ(thrownBy<ArgumentException>([&] { edge->set_VerticalOffset(NAN); }).get_Message(),
            "The parameter value is not a number.\nParameter name: value");
  EXPECT_THROW(edge->set_HorizontalOffset(1e200), ArgumentException);
  EXPECT_EQ(pictureOf(document->native()), before);
}

// A notch for a stair, 4 feet of the edge, and what was put there before and after it.
TEST_F(Edges, GoOnBehindNotches) {
  const auto edge = changed([&] { return make->NewSlabEdge(type, edgeAt({10, 0, 0})); });
  changed([&] { edge->SetEndPointParameter(edgeAt({10, 0, 0}), 1, 1); });
  // The edge's 20 and the 1 beyond its end.
  EXPECT_NEAR(edge->get_Length(), 21, 1e-9);
  const auto notch = changed([&] {
    return make->NewOpening(floor, loopOf({{8, -1, 0}, {12, -1, 0}, {12, 2, 0}, {8, 2, 0}}), true);
  });
  // The notch runs from x = 8 to x = 12 and takes 4 from 21. The sweep skips the gap and does not
  // turn into it, so the volume is just 17 * 2.
  EXPECT_NEAR(edge->get_Length(), 17, 1e-9);
  EXPECT_NEAR(volume(edge), 2 * 17, 1e-9);
  // The piece behind the notch runs from 12 to 20, so its middle is at 16 and its length is 8.
  const auto right = changed([&] { return make->NewSlabEdge(type, edgeAt({16, 0, 0})); });
  EXPECT_NEAR(right->get_Length(), 8, 1e-9) << "it was put on that piece";
  changed([&] { document->Delete(right); });
  changed([&] { document->Delete(notch); });
  // The full length is back, with the 1 beyond the end that was set before the notch was cut.
  EXPECT_NEAR(edge->get_Length(), 21, 1e-9);
}

// A quarter of a circle around a hole, drawn in a family.
TEST_F(Edges, HaveTheShapeThatAFamilyDraws) {
  const double pi = std::acos(-1);
  const Ref<Document> rounded = newFamily("Rounded", BuiltInCategory::OST_ProfileFamilies);
  in(rounded, [&] {
    const auto create = rounded->get_FamilyCreate();
    const auto geometry = application->get_Create();
    const auto view = wrap<View>(rounded->native().only<eng::DBViewAnonDrafting>());
    // Two lines and an arc of radius 2 close the quarter circle; the full circle of radius 0.25
    // around (0.5, 0.5) lies within it and becomes the hole.
    create->NewDetailCurve(view, Line::get_Bound({0, 0, 0}, {2, 0, 0}));
    create->NewDetailCurve(view, geometry->NewArc(New<Plane>(XYZ(0, 0, 1), XYZ()), 2, 0, pi / 2));
    create->NewDetailCurve(view, Line::get_Bound({0, 2, 0}, {0, 0, 0}));
    create->NewDetailCurve(view, geometry->NewArc(New<Plane>(XYZ(0, 0, 1), XYZ(0.5, 0.5, 0)), 0.25, 0, 2 * pi));
  });
  const auto edge = changed([&] {
    const Ref<Family> family = rounded->LoadFamily(document);
    const ElementId profile = FamilyModel::type(family, "Rounded")->get_Id();
    const Ref<FamilySymbolSet> decks = document->get_DeckProfiles();
    // The set must not be empty, or the missing profile would prove nothing.
    EXPECT_FALSE(decks->get_IsEmpty() || decks->Contains(FamilyModel::type(family, "Rounded"))) << "it has a hole";
    EXPECT_TRUE(type->get_Parameter(BuiltInParameter::SLAB_EDGE_PROFILE_PARAM)->Set(profile));
    return make->NewSlabEdge(type, edgeAt({10, 0, 0}));
  });
  // The quarter circle has the area pi * 4 / 4 = pi and the hole pi / 16, swept along 20. The
  // flips below mirror the shape and must keep this volume.
  EXPECT_NEAR(volume(edge), 20 * (pi - pi / 16), 1e-4);
  changed([&] {
    edge->HorizontalFlip();
    edge->VerticalFlip();
  });
  EXPECT_NEAR(volume(edge), 20 * (pi - pi / 16), 1e-4);
  // The volume can't tell whether the flips took place, but the outline can: the profile now
  // reaches up to z = 2 and inwards from the edge at y = 0 to y = 2.
  const auto around = std::get<eng::geo::SolidPtr>(edge->native().getGeometry()->nodes[0].shape)->outline();
  EXPECT_NEAR(around.max.z, 2, 1e-4);
  EXPECT_NEAR(around.max.y, 2, 1e-4) << "over the floor";
}

}  // namespace
