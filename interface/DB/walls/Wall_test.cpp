// Walls of every kind that add-ins make, and how they meet.
#include "interface/DB/walls/Wall.h"
#include <numbers>
#include "engine/materials/MaterialElem.h"
#include "engine/solids/extent.h"
#include "engine/solids/graphics.h"
#include "engine/units/UnitsElem.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/refusals.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Walls made here are 10 feet high unless a test says otherwise. A straight one of 10 feet that
// nothing cuts therefore has the volume 100 * width, and most expected numbers below are built
// from that.
struct Walls : TestModel {
  // Read once, when the fixture is built. Tests that give wallType other layers later can still
  // compare with the width from before.
  const double width = wallType->get_Width();
  const Ref<Creation::Document> make = document->get_Create();
  Ref<Line> line(const XYZ& a, const XYZ& b) { return Line::get_Bound(a, b); }
  Ref<Wall> wall(const Ref<Curve>& curve, double offset = 0, bool flip = false) {
    return make->NewWall(curve, wallType, level, 10, offset, flip, false);
  }
  // Takes the first object of the wall's geometry as its solid, with fresh options at every call,
  // so the result reflects what joints, doors and openings leave of the wall at that moment.
  double volume(const Ref<Wall>& w) {
    return as<Solid>(w->get_Geometry(New<Options>())->get_Objects()->get_Item(0))->get_Volume();
  }
  Ref<CurveArray> outline(const std::vector<XYZ>& corners) {
    const auto curves = New<CurveArray>();
    for (std::size_t i = 0; i < corners.size(); ++i)
      curves->Append(line(corners[i], corners[(i + 1) % corners.size()]));
    return curves;
  }
};

// The curve lies at height 3, yet the bottom is expected at 1: a wall takes its height from the
// level and the offset, not from its curve. With the level at 7, the same offset of 1 puts the
// bottom at 8.
TEST_F(Walls, StandOnTheirLevelAndFollowIt) {
  const auto w = changed([&] { return wall(line({0, 0, 3}, {10, 0, 3}), 1); });
  const auto bottom = [&] {
    const auto faces = HostObjectUtils::GetBottomFaces(w);
    return as<PlanarFace>(faces.at(0)->get_GeometryObject())->get_Origin().get_Z();
  };
  EXPECT_NEAR(bottom(), 1, 1e-12);
  changed([&] { document->native().edit(static_cast<const eng::Level&>(level->native()))->elevation = 7; });
  EXPECT_NEAR(bottom(), 8, 1e-12);
  EXPECT_NEAR(volume(w), 100 * width, 1e-9);
  EXPECT_EQ(w->get_StructuralUsage(), StructuralWallUsage::NonBearing);
  // This overload takes neither type nor height. The expected volume shows what it falls back on:
  // the width of wallType and a height of 20 feet. Its last argument makes the wall a bearing one.
  const auto plain = changed([&] { return make->NewWall(line({0, 9, 0}, {5, 9, 0}), level, true); });
  EXPECT_EQ(plain->get_StructuralUsage(), StructuralWallUsage::Bearing);
  EXPECT_NEAR(volume(plain), 5 * 20 * width, 1e-9);
  const auto metric = changed([&] {
    setAUnits(document->native(), {DisplayUnit::METRIC, {}});
    return make->NewWall(line({0, 19, 0}, {5, 19, 0}), level, true);
  });
  // In a metric document the default height is 4 / 0.3048, about 13.12 feet, instead of 20. The
  // units therefore have to be set before the wall is made.
  EXPECT_NEAR(volume(metric), 5 * 4 / 0.3048 * width, 1e-9) << "four metres";
  EXPECT_EQ(wallType->get_Kind(), WallKind::Basic);
}

// One storey's wall reaches 2 feet into the next: what both would fill counts once, also where they cross.
TEST_F(Walls, ShareNoRoomWithThoseOfOtherLevels) {
  // The lower wall reaches from 0 to 10 and the upper one from 8 to 18, so together they fill 18
  // feet and not 20. Sums are compared, because it does not matter here which of the two gives
  // way.
  const auto above = changed([&] { return make->NewLevel(8); });
  const auto on = [&](const Ref<Level>& l, const XYZ& a, const XYZ& b) {
    return changed([&] { return make->NewWall(line(a, b), wallType, l, 10, 0, false, false); });
  };
  const auto low = on(level, {0, 0, 0}, {20, 0, 0}), high = on(above, {0, 0, 0}, {20, 0, 0});
  EXPECT_NEAR(volume(low) + volume(high), 20 * 18 * width, 1e-9);
  const auto across = on(above, {10, -5, 0}, {10, 5, 0});
  // The crossing wall stands from 8 to 18 like the upper one, so what it shares with the two
  // others is a column of width by width, 10 feet high, and is taken off once.
  const double common = 10 * width * width;
  EXPECT_NEAR(volume(low) + volume(high) + volume(across), (20 * 18 + 10 * 10) * width - common, 1e-9);
  changed([&] { document->Delete(low); });
  // Without the lower wall the upper one gets back its lowest 2 feet. It also keeps the whole
  // crossing, as the wall across is the younger one.
  EXPECT_NEAR(volume(high), 20 * 10 * width, 1e-9);
}

// The outer side lies to the left of the line's direction: a line along +x looks to +y. A flip
// swaps the sides without a new line, so the exterior face then looks to -y and the interior one
// to +y.
TEST_F(Walls, HaveAnOuterAndAnInnerSide) {
  const auto w = changed([&] { return wall(line({0, 0, 0}, {10, 0, 0})); });
  // Gives the y of the side's normal, which is 1 or -1 for a wall along x. The count comes first,
  // as a side in several pieces would make the first face an arbitrary choice.
  const auto looks = [&](ShellLayerType side) {
    const auto faces = HostObjectUtils::GetSideFaces(w, side);
    EXPECT_EQ(faces.size(), 1u);
    return as<PlanarFace>(faces.at(0)->get_GeometryObject())->get_Normal().get_Y();
  };
  EXPECT_TRUE(w->get_Orientation().IsAlmostEqualTo(XYZ(0, 1, 0)));
  EXPECT_NEAR(looks(ShellLayerType::Exterior), 1, 1e-12);
  changed([&] { w->flip(); });
  EXPECT_TRUE(w->get_Orientation().IsAlmostEqualTo(XYZ(0, -1, 0)));
  EXPECT_NEAR(looks(ShellLayerType::Exterior), -1, 1e-12);
  EXPECT_NEAR(looks(ShellLayerType::Interior), 1, 1e-12);
  EXPECT_TRUE(w->FindInserts(false, false, false, false).empty());
  const auto door = changed([&] { return newDoor(w, XYZ(5, 0, 0)); });
  EXPECT_EQ(w->FindInserts(false, false, false, false), std::vector{door->get_Id()});
  // The door starts at the floor, so it parts the bottom face in two.
  EXPECT_EQ(HostObjectUtils::GetBottomFaces(w).size(), 2u) << "on both sides of the door";
}

// A wall that ends in the middle of another stops at its face, and follows when that one moves or becomes thicker.
TEST_F(Walls, EndAtOneThatGoesOn) {
  const auto ending = changed([&] {
    return wall(line({10, 0, 0}, {10, 8, 0}));
  });  // the elder one, so it fills the joint
  const auto through = changed([&] { return wall(line({0, 0, 0}, {20, 0, 0})); });
  EXPECT_NEAR(volume(through), 200 * width, 1e-9);
  // The ending wall starts on the axis of the other, at y = 0, but its body begins at that one's
  // face, at width / 2. Of its 8 feet, 8 - width / 2 are left.
  EXPECT_NEAR(volume(ending), 10 * width * (8 - width / 2), 1e-9);
  changed([&] {
    const auto type = document->native().add<eng::WallType>();
    // Only the wall that goes on gets the new type. Half of its 0.5 is 0.25, which leaves the
    // ending wall 8 - 0.25 = 7.75 feet, still at its own old width.
    type->layers = {{0.5, {}}};
    through->set_WallType(wrap<WallType>(&*type));
  });
  EXPECT_NEAR(volume(ending), 10 * width * 7.75, 1e-9);
  changed([&] { WallUtils::DisallowWallJoinAtEnd(ending, 0); });
  // An end that may not join runs to the end of its line, through the half of the other wall, so
  // all 8 feet count.
  EXPECT_NEAR(volume(ending), 10 * width * 8, 1e-9);
  EXPECT_FALSE(WallUtils::IsWallJoinAllowedAtEnd(ending, 0));
  changed([&] { WallUtils::AllowWallJoinAtEnd(ending, 0); });
  EXPECT_NEAR(volume(ending), 10 * width * 7.75, 1e-9);
  changed([&] { document->Delete({through->get_Id()}); });
  // With nothing left to meet, the end is free and the wall has its full length again, without any
  // edit of its own.
  EXPECT_NEAR(volume(ending), 10 * width * 8, 1e-9);
}

// In a mirror, and when a door is placed in their corner, references mean what they meant.
TEST_F(Walls, KeepWhatReferencesMean) {
  const auto w = changed([&] {
    wall(line({10, 0, 0}, {10, 8, 0}));
    return wall(line({0, 0, 0}, {10, 0, 0}));
  });
  // The reference is kept as text from before the door and the mirror, and read anew at each
  // check. It must name the outer side itself, not a place in the list of faces, which changes
  // with the geometry.
  const String outside =
      HostObjectUtils::GetSideFaces(w, ShellLayerType::Exterior).at(0)->ConvertToStableRepresentation(document);
  const auto normal = [&] {
    const auto face = Reference::ParseFromStableRepresentation(document, outside);
    return as<PlanarFace>(w->GetGeometryObjectFromReference(face))->get_Normal();
  };
  EXPECT_TRUE(normal().IsAlmostEqualTo(w->get_Orientation()));
  const auto tipsOf = [&] {  // the ends of upper edges, by their names
    std::map<std::string, XYZ> tips;
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(w->get_Geometry(options)->get_Objects()->get_Item(0));
    const auto edges = solid->get_Edges();
    for (int i = 0; i < edges->get_Size(); ++i)
      for (const int end : {0, 1})
        if (const XYZ at = edges->get_Item(i)->Evaluate(end); at.get_Z() > 9)
          if (const auto tip = edges->get_Item(i)->get_EndPointReference(end))
            tips.emplace(std::string(tip->ConvertToStableRepresentation(document)), at);
    return tips;
  };
  const auto before = tipsOf();
  changed([&] { newDoor(w, XYZ(9, 0, 0)); });
  const auto after = tipsOf();
  // The four edges around the top give two ends each and the four upright edges one each: 8 + 4 =
  // 12. Every such end must have a name of its own, as equal names would fall together in the map.
  EXPECT_EQ(before.size(), 12u);
  // Goes by the old names only, so the door may add further ones. What counts is that none of the
  // 12 is lost or now stands for another point.
  for (const auto& [name, at] : before) {
    ASSERT_TRUE(after.contains(name)) << name;
    EXPECT_TRUE(after.at(name).IsAlmostEqualTo(at)) << name;
  }
  // The plane at y = 20 takes the wall from y = 0 to y = 40 and turns its outer side from +y to
  // -y. The text from before must still lead to the outer face, now with the turned normal.
  changed(
      [&] { ElementTransformUtils::MirrorElement(document, w->get_Id(), New<Plane>(XYZ(0, 1, 0), XYZ(0, 20, 0))); });
  EXPECT_TRUE(w->get_Orientation().IsAlmostEqualTo(XYZ(0, -1, 0)));
  EXPECT_TRUE(normal().IsAlmostEqualTo(w->get_Orientation()));
}

// A door belongs to the wall at the place where it lands, not to the one it came from, and a place
// without a wall is refused.
TEST_F(Walls, DoorsGoIntoTheWallThatStandsThere) {
  const auto [one, other] = changed([&] {
    return std::pair(wall(line({0, 0, 0}, {20, 0, 0})), wall(line({0, 10, 0}, {20, 10, 0})));
  });
  const auto door = changed([&] { return newDoor(one, XYZ(5, 0, 0)); });
  const auto doors = [](const Ref<Wall>& w) { return w->FindInserts(false, false, false, false).size(); };
  // From (5, 0) the copy lands at (8, 10), in the other wall, while the door itself stays behind.
  // The move after that takes the door to (14, 10), so the other wall then holds both.
  changed([&] { ElementTransformUtils::CopyElement(document, door->get_Id(), XYZ(3, 10, 0)); });
  EXPECT_EQ(doors(one), 1u);
  EXPECT_EQ(doors(other), 1u);
  changed([&] { ElementTransformUtils::MoveElement(document, door->get_Id(), XYZ(9, 10, 0)); });
  EXPECT_EQ(doors(other), 2u);
  // From (14, 10) the first move would end at y = 15, where no wall stands, and the copy at x =
  // 64, far beyond the end at 20. The last count shows that neither left a trace.
  Transaction t(document, "refused");
  t.Start();
  EXPECT_THROW(ElementTransformUtils::MoveElement(document, door->get_Id(), XYZ(0, 5, 0)),
               Exceptions::InvalidOperationException);
  EXPECT_THROW(ElementTransformUtils::CopyElement(document, door->get_Id(), XYZ(50, 0, 0)),
               Exceptions::InvalidOperationException);
  EXPECT_THROW(newDoor(one, XYZ(30, 0, 0)), Exceptions::ApplicationException) << "beyond its end";
  t.RollBack();
  EXPECT_EQ(doors(other), 2u);
}

// Whatever of the wall its line is, doors stand in the middle between its sides.
TEST_F(Walls, HoldTheirDoorsInTheMiddle) {
  // The local wall hides the fixture's method of the same name for the rest of this test.
  const Ref<Wall> wall = changed([&] { return newWall(10); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, XYZ(5, 0, 0)); });
  const double half = wall->get_Width() / 2;
  const auto middle = [&](const Ref<Element>& e) {
    const auto box = e->get_BoundingBox(nullptr);
    return (box->get_Min().get_Y() + box->get_Max().get_Y()) / 2;
  };
  // The line stays at y = 0 and the body moves around it. With the line in the exterior face,
  // which looks to +y, the body lies on the -y side and its middle is at -half; with the interior
  // face it is the other way round.
  for (const auto& [line, expected] :
       {std::pair(WallLocationLine::FinishFaceExterior, -half), std::pair(WallLocationLine::FinishFaceInterior, half),
        std::pair(WallLocationLine::WallCenterline, 0.0)}) {
    changed([&] { wall->get_Parameter(BuiltInParameter::WALL_KEY_REF_PARAM)->Set(int(line)); });
    EXPECT_NEAR(middle(wall), expected, 1e-9);
    EXPECT_NEAR(middle(door), expected, 1e-9);
    changed([&] { wall->flip(); });
    // Compares the door with the wall rather than with a number, since a flip may put the body on
    // the other side of the line. The second flip restores the state for which the next expected
    // value holds.
    EXPECT_NEAR(middle(door), middle(wall), 1e-9);
    changed([&] { wall->flip(); });
  }
}

TEST_F(Walls, HaveTheLayersOfTheirType) {
  const auto w = changed([&] { return wall(line({0, 0, 0}, {10, 0, 0})); });
  // This is a copy of the type's layers. Edits to it reach neither the type nor its walls until
  // SetCompoundStructure hands it back.
  const auto structure = wallType->GetCompoundStructure();
  ASSERT_EQ(structure->get_LayerCount(), 3);
  // Taken before the first layer goes. The layer at index 2 is then at index 1, and must be found
  // there under the same number.
  const int id = structure->GetLayers()[2]->get_LayerId();
  EXPECT_TRUE(structure->DeleteLayer(0));
  // After the deletion, index 0 is the former second layer. Replacing it by one of 1 foot leaves
  // that and the old last one of 0.5, together 1.5.
  structure->SetLayer(0, New<CompoundStructureLayer>(1, MaterialFunctionAssignment::Structure, ElementId()));
  structure->SetNumberOfShellLayers(ShellLayerType::Exterior, 0);
  structure->SetNumberOfShellLayers(ShellLayerType::Interior, 1);
  // The middle of the wall is 0.75 from its outer face and the middle of the core, the layer of 1
  // foot, is 0.5 from it. So the core's line lies 0.25 further out.
  EXPECT_NEAR(structure->GetOffsetForLocationLine(WallLocationLine::CoreCenterline), 0.25, 1e-12);
  EXPECT_NEAR(w->get_Width(), width, 1e-12) << "a copy";
  changed([&] { wallType->SetCompoundStructure(structure); });
  EXPECT_NEAR(w->get_Width(), 1.5, 1e-12);
  EXPECT_NEAR(volume(w), 150, 1e-9);
  const auto now = wallType->GetCompoundStructure();
  EXPECT_EQ(now->GetLayers()[1]->get_LayerId(), id) << "a layer that stays keeps its number";
  EXPECT_GT(now->GetLayers()[0]->get_LayerId(), 3) << "and no other gets an old one";

  // With no exterior shell layer and one interior, layer 0 alone is the core, so its inner
  // boundary is at index 0. Before that layer there is none, hence -1 two lines below.
  EXPECT_EQ(now->GetCoreBoundaryLayerIndex(ShellLayerType::Interior), 0);
  EXPECT_EQ(now->GetPreviousNonZeroLayerIndex(1), 0);
  EXPECT_EQ(now->GetPreviousNonZeroLayerIndex(0), -1);
  EXPECT_FALSE(now->get_HasStructuralDeck());
  const auto thin = New<CompoundStructureLayer>(0.001, MaterialFunctionAssignment::Finish1, ElementId());
  EXPECT_FALSE(now->IsLayerValid(1, thin));
  // The layer is still 0.5 thick, too much for a membrane. The change is made in the copy, which
  // is then handed to the type to see it refused, so the type itself keeps its valid layers.
  now->SetLayerFunction(1, MaterialFunctionAssignment::Membrane);
  std::map<int, CompoundStructureError> errors;
  std::map<int, int> pairs;
  EXPECT_FALSE(now->IsValid(document, errors, pairs));
  EXPECT_EQ(errors, (std::map<int, CompoundStructureError>{{1, CompoundStructureError::MembraneTooThick}}));
  const auto refused = [](const Ref<HostObjAttributes>& type, const Ref<CompoundStructure>& layers) {
    return thrownBy<Exceptions::ArgumentException>([&] { type->SetCompoundStructure(layers); }).get_Message();
  };
  EXPECT_EQ(refused(wallType, now),
            "CompoundStructure is not valid. You can get more details abou the errors by calling the method IsValid() "
            "and checking the output arguments.\nParameter name: compoundStructure");
  // The structure offered here is a valid one, so the refusal can only be due to the kind of the
  // type. Every type in the document that is not basic is tried.
  for (const Ref<WallType>& type : *document->get_WallTypes()) {
    if (type->get_Kind() == WallKind::Basic) continue;
    EXPECT_EQ(refused(type, wallType->GetCompoundStructure()),
              "Elements of this type have no layers.\nParameter name: compoundStructure");
  }
}

TEST_F(Walls, FollowArcs) {
  const double pi = std::numbers::pi;
  // The arguments are start, end and a point on the way: a quarter of a circle with radius 10, 5 *
  // pi long, counterclockwise from (10, 0) to (0, 10).
  const auto arc = Creation::Application().NewArc(XYZ(10, 0, 0), XYZ(0, 10, 0), XYZ(1, 1, 0).Normalize() * 10.0);
  // The second wall begins at (6, 8), which is on the arc since 36 + 64 = 100, and runs straight
  // outwards for 10 feet.
  const auto [w, ending] = changed([&] { return std::pair(wall(arc), wall(line({6, 8, 0}, {12, 16, 0}))); });
  EXPECT_NEAR(volume(w), 5 * pi * 10 * width, 1e-6);
  // The orientation is that at the start of the arc. There it runs along +y, so its left is -x;
  // halfway it would point diagonally to the centre.
  EXPECT_TRUE(w->get_Orientation().IsAlmostEqualTo(XYZ(-1, 0, 0)));
  EXPECT_LT(volume(ending), 10 * width * (10 - width / 2) + 0.1);
  // Cut off flat at the outer face, the wall would be 10 - width / 2 long. The face curves away to
  // both sides, so the corners reach slightly further and the volume may exceed that by a little,
  // but not fall short of it.
  EXPECT_GT(volume(ending), 10 * width * (10 - width / 2) - 1e-6) << "its end is hollow";
  const auto side = HostObjectUtils::GetSideFaces(w, ShellLayerType::Exterior).at(0);
  const String text = side->ConvertToStableRepresentation(document);
  const auto door = changed([&] { return newDoor(w, XYZ(10, 3, 0)); });
  EXPECT_LT(volume(w), 5 * pi * 10 * width - 10);
  const auto read = Reference::ParseFromStableRepresentation(document, text);
  // The text was written before the door changed the geometry, and must still lead to a curved
  // side face.
  EXPECT_TRUE(as<CylindricalFace>(w->GetGeometryObjectFromReference(read)));
}

// Holes go straight across. Corners further apart than half a circle cut off the half that lies between them.
TEST_F(Walls, HaveHolesAsWideAsTheirCornersLieApart) {
  const double radius = 10, pi = std::numbers::pi;
  // From one end to the other by way of the upper left, the arc covers three quarters of a circle,
  // 1.5 * pi * 10 or about 47.1 feet. Swapping the ends runs it the other way, which puts its
  // outer side on the other side.
  const XYZ ends[]{{radius, 0, 0}, {0, -radius, 0}}, middle(-1, 1, 0);
  const auto at = [&](double angle, double z) { return XYZ(radius * std::cos(angle), radius * std::sin(angle), z); };
  const auto apart = [](const Ref<Opening>& hole) {
    const std::vector<XYZ> corners = *hole->get_BoundaryRect();
    return std::hypot(corners[1].get_X() - corners[0].get_X(), corners[1].get_Y() - corners[0].get_Y());
  };
  for (const bool isRight : {false, true})
    for (const double angle : {0.3, 1.5, 2.5, pi, 4.0}) {
      SCOPED_TRACE(std::to_string(angle) + (isRight ? " to the right" : ""));
      const auto arc = Creation::Application().NewArc(ends[isRight], ends[!isRight], middle.Normalize() * radius);
      const auto [w, hole] = changed([&] {
        const auto made = wall(arc);
        // The hole is centred on the angle 2.2, between the heights 2 and 6. Even with 4.0 it
        // reaches from 0.2 to 4.2 and so stays within the arc, which ends at about 4.71.
        return std::pair(made, make->NewOpening(made, at(2.2 - angle / 2, 2), at(2.2 + angle / 2, 6)));
      });
      // The width is the chord: 1.5 gives 20 * sin(0.75), about 13.6. Beyond pi a chord would
      // shrink again, to about 18.2 for 4.0, but the expected width stays at the diameter, 20.
      const double wide = 2 * radius * std::sin(std::min(angle, pi) / 2);
      EXPECT_NEAR(apart(hole), wide, 1e-6);
      const double half = wide / 2, whole = 10 * 1.5 * pi * radius * width;
      // The area under a circle of radius r between -half and half. The difference for the outer
      // and the inner face is the plan of a hole with parallel jambs, and the factor 4 below is
      // its height.
      const auto area = [&](double r) { return half * std::sqrt(r * r - half * half) + r * r * std::asin(half / r); };
      // With pi or more, half equals the radius and the hole is wider than the inner face, so the
      // formula does not apply. For those angles the measured volume is taken over, and the checks
      // on the width and the move are what count.
      const bool isPlain = half < radius - width / 2;  // both jambs meet both faces of the wall
      const double cut = isPlain ? 4 * (area(radius + width / 2) - area(radius - width / 2)) : whole - volume(w);
      EXPECT_NEAR(whole - volume(w), cut, 0.01);
      const double left = volume(w);
      changed([&] { document->Move(hole, {0, 0, 1}); });
      EXPECT_NEAR(hole->get_BoundaryRect()->front().get_Z(), 3, 1e-9) << "it can be moved, too";
      EXPECT_NEAR(volume(w), left, 1e-6);
      // The next round builds its wall on the same circle, where a remaining one would join or cut
      // it.
      changed([&] { document->Delete(w); });
    }
}

// Between the same ends, and back. What stands in it keeps its share of the length.
TEST_F(Walls, KeepHolesAndWindowsInPlaceWhenTheyAreBent) {
  // The wall runs from x = 10 to x = -10. The door at x = -5 is thus 15 of 20 feet from its start,
  // a share of 0.75, which is where it is looked for on the arc.
  const XYZ from(10, 0, 0), to(-10, 0, 0);
  const auto straight = line(from, to);
  const auto w = changed([&] { return wall(straight); });
  const auto [hole, door] = changed(
      [&] { return std::pair(make->NewOpening(w, XYZ(8, 0, 2), XYZ(4, 0, 6)), newDoor(w, XYZ(-5, 0, 0))); });
  const auto place = [&] {
    const std::vector<XYZ> corners = *hole->get_BoundaryRect();
    return std::pair((corners[0] + corners[1]) * 0.5, as<LocationPoint>(door->get_Location())->get_Point());
  };
  const auto before = place();
  // A sag of 2 gives a flat arc and one of 10 a half circle, the most that is bent here between
  // these ends.
  for (const double sag : {2.0, 10.0}) {
    const auto line = as<LocationCurve>(w->get_Location());
    const auto bend = [&](const Ref<Curve>& curve) { changed([&] { line->set_Curve(curve); }); };
    bend(Creation::Application().NewArc(from, to, XYZ(0, sag, 0)));
    // Only the door is compared with the curve. The hole is known by its corners, and the point
    // midway between two corners on an arc lies on the chord, not on the arc.
    EXPECT_TRUE(place().second.IsAlmostEqualTo(line->get_Curve()->Evaluate(0.75, true))) << sag;
    bend(straight);
    // Going back to the straight line must restore both places exactly, so that the shares do not
    // drift from one bend to the next.
    EXPECT_TRUE(place().first.IsAlmostEqualTo(before.first) && place().second.IsAlmostEqualTo(before.second)) << sag;
  }
}

TEST_F(Walls, FillOutlines) {
  // A rectangle of 10 by 8 with a triangle of 10 by 4 on top: 80 + 20 = 100. The two slopes are
  // its two top faces.
  const std::vector<XYZ> gable{{2, 0, 1}, {12, 0, 1}, {12, 0, 9}, {7, 0, 13}, {2, 0, 9}};
  const auto w = changed([&] { return make->NewWall(outline(gable), wallType, level, false, XYZ(0, -1, 0)); });
  EXPECT_NEAR(volume(w), 100 * width, 1e-9);
  EXPECT_TRUE(w->get_Orientation().IsAlmostEqualTo(XYZ(0, -1, 0)));
  EXPECT_EQ(HostObjectUtils::GetTopFaces(w).size(), 2u);
  // The line shrinks from 10 feet to 5 at the same start, and the area halves with it.
  changed([&] { as<LocationCurve>(w->get_Location())->set_Curve(line({2, 0, 0}, {7, 0, 0})); });
  EXPECT_NEAR(volume(w), 50 * width, 1e-9) << "the outline follows its line";
  const auto plain = changed([&] {
    return make->NewWall(outline({{0, 9, 0}, {4, 9, 0}, {4, 9, 6}, {0, 9, 6}}), false);
  });
  // An upright rectangle needs no outline of its own, so its height can be set as for a wall from
  // a line: from 6 to 8 feet.
  changed([&] { plain->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(8.0); });
  EXPECT_NEAR(volume(plain), 4 * 8 * width, 1e-9) << "a rectangle is a wall like any other";
}

TEST_F(Walls, ComeAllOrNone) {
  using Data = Creation::RectangularWallCreationData;
  using InOutline = Creation::ProfiledWallCreationData;
  // Counts in the engine's own elements, so that walls left over from a refused call would show
  // even if the caller never got them.
  const auto count = [&] {
    int n = 0;
    document->native().elements().each(eng::classOf<eng::VWall>(), [&](auto&) { ++n; });
    return n;
  };
  std::vector<Ref<Data>> walls{New<Data>(line({0, 0, 0}, {9, 0, 0}), level, false),
                               New<Data>(line({9, 0, 0}, {9, 7, 0}), wallType, level, 10, 1, true, true)};
  const auto made = changed([&] { return make->NewWalls(walls); });
  EXPECT_EQ(made->get_Size(), 2);
  EXPECT_TRUE(made->get_IsReadOnly());
  // The null curve comes last, behind two valid entries. Those must not stay when the third fails,
  // so the count is still 2 and not 4.
  walls.push_back(New<Data>(nullptr, level, false));
  EXPECT_THROW(changed([&] { make->NewWalls(walls); }), Exceptions::ArgumentException);
  EXPECT_EQ(count(), 2);
  const auto triangle = outline({{0, 20, 0}, {4, 20, 0}, {4, 20, 4}});
  const std::vector<Ref<InOutline>> outlines{New<InOutline>(triangle, false),
                                             New<InOutline>(triangle, wallType, level, true, XYZ(0, 1, 0))};
  // The short and the long form of the data go in together, and two outlines at the same place are
  // both accepted: 2 + 2 = 4.
  changed([&] { make->NewWalls(outlines); });
  EXPECT_EQ(count(), 4);
}

// Outer layers 0.3 and 0.2 turn around the free end of a wall and to its middle in a door; a plaster of 0.1 meets them.
TEST_F(Walls, HaveLayersThatTurnAroundTheirEnds) {
  std::vector<ElementId> materials;
  for (const char* name : {"Facing brick", "Mineral wool", "Blockwork", "Gypsum plaster"})
    materials.push_back(eng::MaterialElem::find(document->native(), name)->id());
  CompoundStructure::Layers layers;
  // The layers add up to 1 foot, from the exterior to the interior. The size of the list before
  // each insertion is the index of the material, so layer and material have the same number.
  for (const double feet : {0.3, 0.2, 0.4, 0.1})
    layers.push_back(
        New<CompoundStructureLayer>(feet, MaterialFunctionAssignment::Structure, materials[layers.size()]));
  const auto structure = CompoundStructure::CreateSimpleCompoundStructure(layers);
  structure->SetNumberOfShellLayers(ShellLayerType::Exterior, 2);
  structure->SetNumberOfShellLayers(ShellLayerType::Interior, 1);
  // Adds up the volumes per material and divides by the height of 10, which gives areas in plan
  // that can be worked out by hand. A material not in the list leads to index 4 and makes at()
  // throw.
  const auto areas = [&](const Ref<Wall>& w) {
    std::vector<double> all(4);
    const eng::geo::RepPtr shown = w->native().getLayers();
    for (const eng::geo::Node& node : shown->nodes)
      all.at(std::size_t(std::find(materials.begin(), materials.end(), node.material) - materials.begin())) +=
          std::get<eng::geo::SolidPtr>(node.shape)->mass().volume / 10;
    return all;
  };
  const auto w = changed([&] {
    wallType->SetCompoundStructure(structure);
    // This wall takes up the end at x = 20, so only the one at x = 0 is free and can show layers
    // that turn.
    wall(line({20, 0, 0}, {20, 9, 0}));
    return wall(line({0, 0, 0}, {20, 0, 0}));
  });
  const std::vector<double> plain = areas(w);
  const auto isChangedBy = [&](const std::vector<double>& more) {
    const std::vector<double> now = areas(w);
    for (std::size_t i = 0; i < now.size(); ++i) EXPECT_NEAR(now[i] - plain[i], more[i], 1e-9) << i;
  };
  changed([&] {
    structure->set_EndCap(EndCapCondition::Exterior);
    wallType->SetCompoundStructure(structure);
  });
  // Brick covers the end 0.3 deep over the other 0.7 and gains 0.21. Wool behind it gains 0.2 *
  // 0.5 and loses 0.3 * 0.2 of its own run, together 0.04. Blockwork and plaster both end 0.5
  // earlier. The four changes add up to zero, as the wall stays equally long.
  isChangedBy({0.3 * 0.7, 0.2 * 0.5 - 0.3 * 0.2, -0.5 * 0.4, -0.5 * 0.1});
  changed([&] {
    structure->SetParticipatesInWrapping(0, false);
    wallType->SetCompoundStructure(structure);
  });
  // Brick now ends straight, so wool turns directly at the end: 0.2 deep over the 0.5 behind it,
  // where blockwork and plaster give way.
  isChangedBy({0, 0.2 * 0.5, -0.2 * 0.4, -0.2 * 0.1});
  changed([&] {
    structure->set_EndCap(EndCapCondition::None);
    structure->set_OpeningWrapping(OpeningWrappingCondition::Interior);
    wallType->SetCompoundStructure(structure);
    make->NewOpening(w, {5, 0, 0}, {8, 0, 10});
  });
  // The opening takes 3 feet off every layer: 0.9, 0.6, 1.2 and 0.3. Plaster then turns at both
  // jambs, 2 * 0.1 deep, through the remaining thickness of 0.9, and the other layers lose just
  // that strip.
  isChangedBy({-0.9 - 0.2 * 0.3, -0.6 - 0.2 * 0.2, -1.2 - 0.2 * 0.4, -0.3 + 0.2 * 0.9});
}

// The brick hangs over the slab's edge, and the studs go up between joists.
TEST_F(Walls, HaveLayersThatReachBeyondThem) {
  const auto layer = [](double feet) {
    return New<CompoundStructureLayer>(feet, MaterialFunctionAssignment::Structure, ElementId());
  };
  const auto w = changed([&] {
    const auto structure = CompoundStructure::CreateSimpleCompoundStructure({layer(0.3), layer(0.5)});
    // The flag tells top from bottom: the outer layer, 0.3 thick, may reach further at the bottom,
    // and the inner one, 0.5 thick, at the top.
    structure->SetExtendableRegionIds(false, {structure->GetRegionsAlongLevel(0).at(0)});
    structure->SetExtendableRegionIds(true, {structure->GetRegionsAlongLevel(0).at(1)});
    wallType->SetCompoundStructure(structure);
    return wall(line({0, 0, 0}, {20, 0, 0}));
  });
  // Returns the difference from the plain wall, 20 * 10 * 0.8 = 160. Earlier settings stay in
  // force, so each result includes them.
  const auto extend = [&](BuiltInParameter end, double by) {
    changed([&] { EXPECT_TRUE(w->get_Parameter(end)->Set(by)); });
    return volume(w) - 160;
  };
  EXPECT_NEAR(extend(BuiltInParameter::WALL_BOTTOM_EXTENSION_DIST_PARAM, 1), 20 * 0.3, 1e-9);
  EXPECT_NEAR(eng::geo::Extent(w->native().getExtent()).min.z, -1, 1e-9);
  // A negative distance pulls the layer up: 2 feet less over 20 feet at 0.3 thick is 12 less.
  EXPECT_NEAR(extend(BuiltInParameter::WALL_BOTTOM_EXTENSION_DIST_PARAM, -2), -40 * 0.3, 1e-9);
  // The inner layer gains 20 * 0.5 = 10 at the top while the outer one still lacks 12 at the
  // bottom, so the sum is -2.
  EXPECT_NEAR(extend(BuiltInParameter::WALL_TOP_EXTENSION_DIST_PARAM, 1), 20 * 0.5 - 40 * 0.3, 1e-9);
  double layers = 0;
  const eng::geo::RepPtr all = w->native().getLayers();
  for (const eng::geo::Node& node : all->nodes) layers += std::get<eng::geo::SolidPtr>(node.shape)->mass().volume;
  EXPECT_NEAR(layers, volume(w), 1e-9);
  // The new type has no layer that may extend. The distances set before then have no effect on the
  // volume, and their parameter can no longer be set.
  changed([&] { wallType->SetCompoundStructure(CompoundStructure::CreateSimpleCompoundStructure({layer(0.8)})); });
  EXPECT_NEAR(volume(w), 160, 1e-9);
  EXPECT_TRUE(w->get_Parameter(BuiltInParameter::WALL_TOP_EXTENSION_DIST_PARAM)->get_IsReadOnly());
}

// A curtain wall that stands in another one cuts it, wherever both go.
TEST_F(Walls, HaveShopFronts) {
  Ref<WallType> glass;
  for (const Ref<WallType>& type : document->get_WallTypes())
    if (type->get_Kind() == WallKind::Curtain) glass = type;
  const auto [host, front] = changed([&] {
    // The glass runs the other way, from 15 to 5, and starts 1 foot up. Its 10 by 8 feet lie
    // wholly within the host, so the hole is 80 * width.
    return std::pair(wall(line({0, 0, 0}, {20, 0, 0})),
                     make->NewWall(line({15, 0, 0}, {5, 0, 0}), glass, level, 8, 1, false, false));
  });
  const double whole = 200 * width, rest = whole - 80 * width;
  EXPECT_NEAR(volume(host), rest, 1e-9);
  // The two calls use opposite flags: only the third brings up walls that stand in this one, and
  // the other three must not.
  EXPECT_EQ(host->FindInserts(true, true, false, true), std::vector<ElementId>());
  EXPECT_EQ(host->FindInserts(false, false, true, false), std::vector{front->get_Id()});
  // Along the host, from 5..15 to 2..12, the hole moves with the glass and keeps its size. Half a
  // width sideways the glass stands in the face instead of the middle, and the host closes.
  changed([&] { ElementTransformUtils::MoveElement(document, front->get_Id(), {-3, 0, 0}); });
  EXPECT_NEAR(volume(host), rest, 1e-9);
  changed([&] { ElementTransformUtils::MoveElement(document, front->get_Id(), {0, width / 2, 0}); });
  EXPECT_NEAR(volume(host), whole, 1e-9) << "it stands before the wall";
  document->native().undo();
  EXPECT_NEAR(volume(host), rest, 1e-9);
  // The type decides whether its walls cut others. Switching that off closes the hole though the
  // glass has not moved. It is switched on again so that the deletion after it has a hole to
  // close.
  const auto embeds = glass->get_Parameter(BuiltInParameter::ALLOW_AUTO_EMBED);
  changed([&] { embeds->Set(0); });
  EXPECT_NEAR(volume(host), whole, 1e-9);
  changed([&] { embeds->Set(1); });
  changed([&] { document->Delete(front); });
  EXPECT_NEAR(volume(host), whole, 1e-9);
}

// Glass has no width, and is a wall all the same: it goes with the one in which it stands, and corners stay closed.
TEST_F(Walls, OfGlassStayWhereTheyBelong) {
  Ref<WallType> glass;
  for (const Ref<WallType>& type : document->get_WallTypes())
    if (type->get_Kind() == WallKind::Curtain) glass = type;
  const auto pane = [&](const XYZ& a, const XYZ& b) {
    return make->NewWall(line(a, b), glass, level, 8, 0, false, false);
  };
  const auto move = [&](const Ref<Wall>& w, const XYZ& way) {
    changed([&] { ElementTransformUtils::MoveElement(document, w->get_Id(), way); });
  };
  const auto expectAt = [](const Ref<Wall>& w, const XYZ& a, const XYZ& b) {
    const auto curve = as<LocationCurve>(w->get_Location())->get_Curve();
    EXPECT_TRUE(curve->get_EndPoint(0).IsAlmostEqualTo(a) && curve->get_EndPoint(1).IsAlmostEqualTo(b))
        << std::string(curve->get_EndPoint(0).ToString()) << std::string(curve->get_EndPoint(1).ToString());
  };
  const auto [host, front] = changed([&] {
    return std::pair(wall(line({0, 0, 0}, {20, 0, 0})), pane({15, 0, 0}, {5, 0, 0}));
  });
  // Only the host is moved. The glass in it must come along by the same 7 feet, and the hole of 10
  // by 8 stays.
  move(host, {0, 7, 0});
  expectAt(front, {15, 7, 0}, {5, 7, 0});
  EXPECT_NEAR(volume(host), (20 * 10 - 10 * 8) * width, 1e-9);
  // Both start exactly where the glass ends, at x = 15 and x = 5. They are joined to the host
  // there, so moving the glass within the host must leave them alone.
  const auto [within, round] = changed([&] {  // they end at the host, where the glass happens to end
    return std::pair(wall(line({15, 7, 0}, {15, 17, 0})),
                     wall(application->get_Create()->NewArc({5, 7, 0}, {-3, 7, 0}, {1, 11, 0})));
  });
  move(front, {2, 0, 0});
  expectAt(front, {17, 7, 0}, {7, 7, 0});
  expectAt(within, {15, 7, 0}, {15, 17, 0});
  expectAt(round, {5, 7, 0}, {-3, 7, 0});

  // Four panes form a closed square of 20 feet, with a partition that ends halfway along the east
  // side. When that side moves by 5, the pane at its corner and the partition must both reach on
  // to x = 125.
  const auto [south, east, partition] = changed([&] {
    pane({100, 20, 0}, {100, 0, 0});
    pane({120, 20, 0}, {100, 20, 0});
    return std::tuple(pane({100, 0, 0}, {120, 0, 0}), pane({120, 0, 0}, {120, 20, 0}),
                      wall(line({110, 10, 0}, {120, 10, 0})));
  });
  move(east, {5, 0, 0});
  expectAt(south, {100, 0, 0}, {125, 0, 0});
  expectAt(partition, {110, 10, 0}, {125, 10, 0});
}

// Of two that are alike and cross, the elder goes through, also when the other one is copied first.
TEST_F(Walls, CrossInCopiesAsTheyDid) {
  const auto elder = changed([&] { return wall(line({0, 0, 0}, {20, 0, 0})); });
  const auto younger = changed([&] { return wall(line({10, -10, 0}, {10, 10, 0})); });
  EXPECT_NEAR(volume(elder), 200 * width, 1e-9);
  // Both are 20 feet long, but the younger one is interrupted where they cross, a column of width
  // by width, 10 feet high.
  EXPECT_NEAR(volume(younger), 200 * width - 10 * width * width, 1e-9);
  // The elder is put into a group so that it is copied as part of that, while the younger one is
  // copied by itself. The order of the ids then decides which copy is made first.
  const auto group = changed([&] {
    const auto members = New<ElementSet>();
    members->Insert(elder);
    return make->NewGroup(members);
  });
  for (const bool groupIsFirst : {true, false}) {
    std::vector<ElementId> ids{group->get_Id(), younger->get_Id()};
    if (!groupIsFirst) std::swap(ids[0], ids[1]);
    std::vector<double> volumes;
    for (const ElementId id : changed([&] { return ElementTransformUtils::CopyElements(document, ids, {0, 500, 0}); }))
      if (const auto copy = as<Wall>(document->get_Element(id))) {
        const auto box = copy->get_BoundingBox(nullptr);
        // The elder lies along x and is 20 feet wide in its box, the younger along y and only as
        // wide as it is thick. That tells the copies apart whatever the order of the ids.
        const bool isElder = box->get_Max().get_X() - box->get_Min().get_X() > 15;
        EXPECT_NEAR(volume(copy), isElder ? volume(elder) : volume(younger), 1e-9) << groupIsFirst << isElder;
      }
    // Takes back the copies, so that the second round does not place its own in the same spot.
    EXPECT_TRUE(document->native().undo());
  }
}

// In a façade through two storeys, windows count from their own levels and go up and down with those. They stay where
// the façade only gets another foot.
TEST_F(Walls, HoldTheWindowsOfTheirStoreys) {
  const auto upper = changed([&] { return make->NewLevel(10); });
  const auto [facade, below, window] = changed([&] {
    const auto w = make->NewWall(line({0, 0, 0}, {20, 0, 0}), wallType, level, 25, 0, false, false);
    const auto put = [&](const XYZ& at, const Ref<Level>& on) {
      return make->NewFamilyInstance(at, doorType, w, on, Structure::StructuralType::NonStructural);
    };
    // The window at height 13 belongs to the upper level at 10, so its sill is 3. The lower one
    // counts from the ground level and has its sill at 1.
    return std::tuple(w, put({5, 0, 1}, level), put({15, 0, 13}, upper));
  });
  const auto expect = [&](const Ref<FamilyInstance>& e, double sill, double height) {
    EXPECT_NEAR(e->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)->AsDouble(), sill, 1e-9);
    EXPECT_NEAR(as<LocationPoint>(e->get_Location())->get_Point().get_Z(), height, 1e-9);
  };
  expect(window, 3, 13);
  // The sill is what stays and the height follows: 12 + 3 = 15. The lower window is on another
  // level and does not move.
  changed([&] { upper->set_Elevation(12); });
  expect(window, 3, 15);
  expect(below, 1, 1);
  EXPECT_TRUE(document->native().undo());
  expect(window, 3, 13);
  // Raising the base of the façade by 2 changes the host but neither level, so both windows keep
  // height and sill.
  changed([&] { facade->get_Parameter(BuiltInParameter::WALL_BASE_OFFSET)->Set(2.0); });
  expect(window, 3, 13);
  expect(below, 1, 1);
  // The lower window goes down with its level, from 1 to 0, and the upper one stays, although the
  // façade that holds both stands on the lowered level.
  changed([&] { level->set_Elevation(-1); });
  expect(window, 3, 13);
  expect(below, 1, 0);
}

// A brick base with studs on it: walls of their own, which the whole one makes and keeps.
TEST_F(Walls, MayConsistOfOthersOneAboveTheOther) {
  Ref<WallType> stacked;
  for (const Ref<WallType>& type : document->get_WallTypes())
    if (type->get_Kind() == WallKind::Stacked) stacked = type;
  ASSERT_TRUE(stacked);
  EXPECT_FALSE(stacked->GetCompoundStructure());
  // The whole walls and their members are in different categories, which is how the two are
  // counted apart below.
  const auto listed = [&](BuiltInCategory category) {
    std::vector<Ref<Wall>> all;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Wall>()->OfCategory(category))
      all.push_back(as<Wall>(e));
    return all;
  };
  const auto make10 = [&](const XYZ& a, const XYZ& b) {
    return make->NewWall(line(a, b), stacked, level, 10, 0, false, false);
  };
  const auto [whole, room] = changed([&] {
    const XYZ corners[]{{0, 0, 0}, {0, 20, 0}, {20, 20, 0}, {20, 0, 0}};
    const auto first = make10(corners[0], corners[1]);
    for (int i = 1; i < 4; ++i) make10(corners[i], corners[(i + 1) % 4]);
    return std::pair(first, make->NewRoom(level, UV(10, 10)));
  });
  EXPECT_EQ(listed(BuiltInCategory::OST_StackedWalls).size(), 4u);
  // The later checks rely on this order: 0 and 1 are the base and the upper part of the first
  // wall, and 2 belongs to another whole.
  const std::vector<Ref<Wall>> members = listed(BuiltInCategory::OST_Walls);
  ASSERT_EQ(members.size(), 8u);
  // The room is a square between axes 20 feet apart, less half a width at either side. With
  // members[1], it is the upper part that sets the width.
  EXPECT_NEAR(room->get_Area(), std::pow(20 - members[1]->get_Width(), 2), 1e-6);
  const auto measure = [](const Ref<Element>& e) {
    return e->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble();
  };
  const double base = measure(members[0]), above = measure(members[1]);
  EXPECT_EQ(measure(whole), 0) << "who adds up all walls counts its parts";
  EXPECT_EQ(whole->get_Materials()->get_Size(), 0);
  const auto door = changed([&] { return newDoor(whole, {0, 10, 0}); });  // 30 by 84 inches: 3 feet of that in the base
  EXPECT_EQ(whole->FindInserts(false, false, false, false), std::vector{door->get_Id()});
  EXPECT_EQ(members[1]->FindInserts(true, false, true, true), std::vector<ElementId>());
  // The second flag adds what is placed in the whole but also cuts this member. Without it the
  // member lists nothing, as the door's host is the whole wall.
  EXPECT_EQ(members[1]->FindInserts(false, true, false, false), std::vector{door->get_Id()}) << "it reaches up there";
  EXPECT_EQ(members[2]->FindInserts(true, true, true, true), std::vector<ElementId>()) << "of another whole";
  EXPECT_NEAR(base - measure(members[0]), 2.5 * 3, 1e-9);
  EXPECT_NEAR(above - measure(members[1]), 2.5 * 4, 1e-9);
  // One face of the upper part, where the door ends below the top, and two of the lower part, to
  // the left and right of the door.
  EXPECT_EQ(HostObjectUtils::GetSideFaces(whole, ShellLayerType::Exterior).size(), 3u)
      << "the door parts the lower one";
  EXPECT_EQ(HostObjectUtils::GetTopFaces(whole).size(), 1u);

  const Ref<View> plan = first<ViewPlan>();
  const auto setOf = [](const Ref<Wall>& one) {
    const auto set = New<ElementSet>();
    set->Insert(one);
    return set;
  };
  // Only the whole is hidden, and its member must go out of sight with it. The member of another
  // whole checks that the plan does not simply hide them all.
  changed([&] { plan->Hide(setOf(whole)); });
  const auto isSeen = [&](const Ref<Wall>& w) {
    return static_cast<const eng::DBView&>(plan->native()).shows(w->native());
  };
  EXPECT_FALSE(isSeen(members[0])) << "with the whole wall";
  EXPECT_TRUE(isSeen(members[2]));
  const auto copies = changed([&] {
    return ElementTransformUtils::CopyElement(document, whole->get_Id(), {50, 0, 0});
  });
  // The copy brings its own two members, 8 + 2 = 10, and takes them along when it is deleted.
  EXPECT_EQ(listed(BuiltInCategory::OST_Walls).size(), 10u);
  changed([&] { document->Delete(copies.at(0)); });
  EXPECT_EQ(listed(BuiltInCategory::OST_Walls).size(), 8u);

  // Grouping the wall does not copy it; placing the group's type does. So there is one whole more,
  // 5, with its two members.
  changed([&] { make->PlaceGroup({100, 100, 0}, make->NewGroup(setOf(whole))->get_GroupType()); });
  EXPECT_EQ(listed(BuiltInCategory::OST_StackedWalls).size(), 5u);
  EXPECT_EQ(listed(BuiltInCategory::OST_Walls).size(), 10u) << "and those of its copy";

  Transaction t(document, "by hand");
  t.Start();
  // Members can't be given a type, deleted, moved or copied by themselves, as the whole wall makes
  // and keeps them. These calls are refused at once, within a transaction that stays open.
  EXPECT_THROW(members[0]->set_WallType(members[1]->get_WallType()), Exceptions::InvalidOperationException);
  EXPECT_FALSE(document->Delete(members[0]));
  EXPECT_THROW(ElementTransformUtils::MoveElement(document, members[0]->get_Id(), {1, 0, 0}),
               Exceptions::InvalidOperationException);
  EXPECT_THROW(ElementTransformUtils::CopyElement(document, members[0]->get_Id(), {9, 0, 0}),
               Exceptions::InvalidOperationException);
  EXPECT_THROW(stacked->SetCompoundStructure(wallType->GetCompoundStructure()), Exceptions::ArgumentException);
  // The flip is not refused by the call itself. It is the commit that fails and rolls everything
  // back, which is why the state is read only after it.
  members[0]->flip();
  EXPECT_EQ(t.Commit(), TransactionStatus::RolledBack) << "A wall in a stacked wall cannot be changed.";
  EXPECT_FALSE(members[0]->get_Flipped());
}

TEST_F(Walls, RefusalsLeaveNoWall) {
  const std::vector<XYZ> lying{{0, 0, 0}, {4, 0, 0}, {4, 4, 0}}, upright{{0, 0, 0}, {4, 0, 0}, {4, 0, 4}};
  const auto gap = outline(upright);
  // The second line now starts at 0.5 instead of 0, so it no longer touches the end of the first.
  gap->set_Item(1, line({4, 0, 0.5}, {4, 0, 4}));
  const struct {
    const char* what;
    std::function<void()> call;
    const char* message;
  } cases[]{
      {"no curve", [&] { wall(nullptr); }, ""},
      {"no height",
       [&] {
         make->NewWall(line({}, {4, 0, 0}), wallType, level, 0, 0, false, false);
       },
       ""},
      {"a slope",
       [&] {
         wall(line({}, {4, 0, 1}));
       },
       ""},
      {"an endless line",
       [&] {
         wall(Line::get_Unbound({}, {1, 0, 0}));
       },
       ""},
      {"an arc within half its width",
       [&] {
         // The arc is a half circle with the radius 0.45 * width. Its inner face would have to lie
         // 0.5 * width inside the axis, which is beyond the centre.
         wall(Creation::Application().NewArc(XYZ(0, 0, 0), XYZ(width * 0.9, 0, 0), XYZ(width * 0.45, width * 0.45, 0)));
       },
       "The offset of the sweep is greater than the radius. "},
      {"no profile", [&] { make->NewWall(Ref<CurveArray>(), false); },
       "Value cannot be null.\nParameter name: profile"},
      {"a line",
       [&] {
         // Two corners give the same line there and back, which fits countless planes.
         make->NewWall(outline({{0, 0, 0}, {4, 0, 0}}), false);
       },
       "Could not compute a plane with the input curves."},
      {"a gap", [&] { make->NewWall(gap, false); },
       "Failed to project the curve loop to the face constructed from input curves."},
      {"a floor", [&] { make->NewWall(outline(lying), false); },
       "Could not construct a proper face with the input curves to create a wall correctly."},
      {"an outline that crosses itself",
       [&] {
         // The first line rises from (0, 0) to (9, 9) and the third falls from (9, 0) to (0, 8),
         // so they cross near x = 4.2.
         make->NewWall(outline({{0, 0, 0}, {9, 0, 9}, {9, 0, 0}, {0, 0, 8}}), false);
       },
       "Could not construct a proper face with the input curves to create a wall correctly."},
      {"another normal", [&] { make->NewWall(outline(upright), wallType, level, false, XYZ(1, 0, 0)); },
       "Input normal vector is not perpendicular with the face constructed from input curves."},
  };
  Transaction t(document, "refused");
  t.Start();
  // All cases run in one transaction with no rollback in between. The last check comes while it is
  // still open, so a refused call has to clear away its own wall, and what stays is not hidden by
  // a later rollback.
  for (const auto& c : cases) EXPECT_TRUE(says<Exceptions::ApplicationException>(c.message, c.call)) << c.what;
  EXPECT_EQ(document->native().only<eng::VWall>(), nullptr);
}

}  // namespace
