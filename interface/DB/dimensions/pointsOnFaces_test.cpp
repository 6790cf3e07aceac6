// A point that is marked on a face stays the same point of it, wherever its element goes: moved, turned or mirrored. So
// do values that are shown there in colours.
#include "engine/dimensions/SpotElevation.h"
#include "engine/results/ResultPlaces.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/testing/resultsModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

struct PointsOnFaces : TestModel {
  // Must stay above results: members are initialised in the order of their declaration, and
  // results uses create to make its view.
  const Ref<Creation::Document> create = document->get_Create();
  // The 1 is the number of measurements at each point, which is why markFacesOf gives a single
  // value for its single point.
  const Ref<SpatialFieldManager> results = changed([&] {
    return SpatialFieldManager::CreateSpatialFieldManager(create->NewView3D({0, 1, 0}), 1);
  });
  // What was put on one face. The points are those at the time of marking; the tests work out from
  // them where the marks should be later.
  struct Marked {
    Ref<SpotDimension> mark;
    XYZ at, head;
    int value;  // the number of what lies there in colours
  };
  // In the middle of a triangle of each face.
  std::vector<Marked> markFacesOf(const Ref<Element>& e) {
    const auto options = New<Options>();
    // Without this the faces carry no references, and both the mark and the coloured value are
    // tied to their face by one.
    options->set_ComputeReferences(true);
    std::vector<Marked> all;
    const auto solid = as<Solid>(e->get_Geometry(options)->get_Objects()->get_Item(0));
    for (const Ref<Face>& face : solid->get_Faces()) {
      // Curved faces are passed over, so an element may get fewer marks than it has faces.
      if (!as<PlanarFace>(face)) continue;
      const Ref<MeshTriangle> part = face->Triangulate()->get_Triangle(0);
      // The mean of a triangle's corners lies inside the triangle, and so on the face, even where
      // the face has a hole or a notch at its own middle.
      const XYZ at = (part->get_Vertex(0) + part->get_Vertex(1) + part->get_Vertex(2)) / 3, head = at + XYZ(1, 2, 1);
      const int value = results->AddSpatialFieldPrimitive(face->get_Reference());
      // Values are placed by the face's U and V and not by XYZ, so the point is projected onto the
      // face first.
      const std::vector<UV> places{face->Project(at)->get_UVPoint()};
      results->UpdateSpatialFieldPrimitive(value, New<FieldDomainPointsByUV>(places), valuesOf({{1}}));
      const auto mark = create->NewSpotElevation(first<View>(), face->get_Reference(), at, head, head, at, true);
      all.push_back({mark, at, head, value});
    }
    return all;
  }
  // Asks the engine where a coloured value lies now: it finds the ground that the primitive stands
  // on, then places the stored points on it. The value must be a number that markFacesOf got from
  // results. It has one point, hence the [0].
  eng::geo::Vec placeOf(int value) {
    const auto& manager = static_cast<const eng::SpatialFieldManager&>(results->native());
    const auto ground = document->native().overview<eng::ResultPlaces>().groundOf(manager, value);
    return eng::ResultPlaces::pointsOf(*manager.primitives.find(value)->second.results.begin()->second, *ground)[0].at;
  }
};

// The side that they know is no face any more, until it is flat again.
TEST_F(PointsOnFaces, StayOnFloorsThatFallToADrain) {
  const auto floor = changed([&] {
    return create->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 20, 0}, {0, 20, 0}}), false);
  });
  // Halfway between the edge at y = 0 and the drain that is drawn below at (10, 8), so it sinks by
  // half of what the drain does.
  const XYZ at(10, 4, 0);
  const auto mark = changed([&] {
    const auto top = HostObjectUtils::GetTopFaces(floor)[0];
    return create->NewSpotElevation(first<View>(), top, at, at, at, at, false);
  });
  // Fetches the location anew at each call, so each check sees the state after the latest change.
  const auto placeOf = [&] { return as<LocationPoint>(mark->get_Location())->get_Point(); };
  changed([&] {
    const auto shape = floor->get_SlabShapeEditor();
    shape->ModifySubElement(shape->DrawPoint({10, 8, 0}), -1);
  });
  // The drain goes down by 1 while the edge stays at 0. The mark is 4 of 8 along the slope, which
  // gives 0.5.
  EXPECT_TRUE(placeOf().IsAlmostEqualTo(at - XYZ(0, 0, 0.5)));
  changed([&] { ElementTransformUtils::MoveElement(document, floor->get_Id(), {30, 0, 3}); });
  // Lifted by 3 but still 0.5 down the slope: 2.5.
  EXPECT_TRUE(placeOf().IsAlmostEqualTo(at + XYZ(30, 0, 2.5)));
  changed([&] { floor->get_SlabShapeEditor()->ResetSlabShape(); });
  // With the slope gone the whole lift of 3 counts again, and the move of 30 in X is kept.
  EXPECT_TRUE(placeOf().IsAlmostEqualTo(at + XYZ(30, 0, 3)));
}

TEST_F(PointsOnFaces, GoWithTheirElements) {
  const std::vector<XYZ> corners{{40, 5, 0}, {60, 5, 0}, {60, 20, 0}, {40, 20, 0}};
  const auto outline = [&] { return loopOf(corners); };
  const auto rounded = [&] {
    const auto made = New<CurveArray>();
    made->Append(Line::get_Bound({40, 5, 0}, {60, 5, 0}));
    // The third point, (50, 12, 0), is one that the arc passes through, not its centre. One
    // straight edge and one arc close the outline.
    made->Append(Creation::Application().NewArc(XYZ(60, 5, 0), {40, 5, 0}, {50, 12, 0}));
    return made;
  };
  const auto roofOf = [&](bool slopes) {
    // Filled by NewFootPrintRoof with the curves of the footprint. Slopes on all of them give the
    // hipped roof, on none the flat one.
    const auto lines = New<ModelCurveArray>();
    const auto roof = create->NewFootPrintRoof(outline(), level, first<RoofType>(), lines);
    for (const Ref<ModelCurve>& line : *lines) roof->set_DefinesSlope(line, slopes);
    return roof;
  };
  // Holds functions and not elements, so that each element is made inside a change of its own when
  // its turn comes.
  const std::pair<const char*, std::function<Ref<Element>()>> elements[]{
      {"a wall",
       [&] {
         return newWall({40, 5, 0}, {60, 20, 0});
       }},
      {"a floor", [&] { return create->NewFloor(outline(), false); }},
      {"a round floor", [&] { return create->NewFloor(rounded(), false); }},
      {"a sloping floor",
       [&] {
         return create->NewSlab(outline(), level, Line::get_Bound({42, 6, 0}, {52, 9, 0}), 0.2, false);
       }},
      {"a flat roof", [&] { return roofOf(false); }},
      {"a hipped roof", [&] { return roofOf(true); }},
  };
  const auto axis = Line::get_Bound({10, 10, 0}, {10, 10, 1});
  const auto mirror = Creation::Application().NewPlane(XYZ(1, 0.3, 0).Normalize(), XYZ(7, 3, 0));
  // The turn and the mirror once more, now for plain points: the expected places are worked out
  // apart from the element. Axis, angle and plane must match those above.
  const eng::geo::Trf turned = eng::geo::Trf::turn({10, 10, 0}, {0, 0, 1}, 0.6);
  const eng::geo::Vec normal = unit(eng::geo::Vec{1, 0.3, 0});
  // Goes back along the normal by twice the distance from the plane, which holds only for a normal
  // of length 1. A point of the plane, such as (7, 3, 0), has distance 0 and stays.
  const auto inMirror = [&](eng::geo::Vec p) { return p - normal * (2 * dot(p - eng::geo::Vec{7, 3, 0}, normal)); };
  const struct {
    const char* what;
    std::function<void(ElementId)> go;
    std::function<eng::geo::Vec(eng::geo::Vec)> there;
  } ways[]{
      {"moved",
       [&](ElementId id) {
         ElementTransformUtils::MoveElement(document, id, {300, 200, 0});
       },
       [](eng::geo::Vec p) {
         return p + eng::geo::Vec{300, 200, 0};
       }},
      {"turned", [&](ElementId id) { ElementTransformUtils::RotateElement(document, id, axis, 0.6); },
       [&](eng::geo::Vec p) { return turned.point(p); }},
      {"mirrored", [&](ElementId id) { ElementTransformUtils::MirrorElement(document, id, mirror); }, inMirror},
  };
  for (const auto& [name, make] : elements) {
    // A structured binding cannot be captured by a plain [&] before C++20, so make is captured
    // under a name of its own.
    const Ref<Element> e = changed([&, &make = make] { return make(); });
    const std::vector<Marked> marks = changed([&] { return markFacesOf(e); });
    // The round floor has the fewest flat faces: top, bottom and the side below its straight edge
    // make exactly three.
    ASSERT_GE(marks.size(), 3u) << name;
    std::vector<eng::geo::Vec> points, heads;
    for (const Marked& m : marks) points.push_back(eng::geo::toVec(m.at)), heads.push_back(eng::geo::toVec(m.head));
    // The steps build on one another: the expected points are carried on from step to step and not
    // reset. The second round thus begins with an element that has been mirrored already, and
    // mirrors it back.
    for (const int round : {0, 1})
      for (const auto& way : ways) {
        changed([&] { way.go(e->get_Id()); });
        for (std::size_t i = 0; i < marks.size(); ++i) {
          points[i] = way.there(points[i]), heads[i] = way.there(heads[i]);
          const XYZ at = as<LocationPoint>(marks[i].mark->get_Location())->get_Point();
          const auto& native = static_cast<const eng::SpotElevation&>(marks[i].mark->native());
          EXPECT_LT(distance(eng::geo::toVec(at), points[i]), 1e-6)
              << name << ' ' << way.what << ' ' << round << " face " << i;
          EXPECT_LT(distance(placeOf(marks[i].value), points[i]), 1e-6) << name << ' ' << way.what << ' ' << round;
          // The head lies off the face, so it shows whether the mark's text went through the same
          // motion as its point.
          EXPECT_LT(distance(eng::geo::toVec(native.end), heads[i]), 1e-6) << name << ' ' << way.what << ' ' << round;
        }
      }
  }
}

// The second place is mirrored. What is changed in one place, changes in both: marks stay at the same point of each.
TEST_F(PointsOnFaces, InGroupsThatStandTwice) {
  const auto floor = changed([&] {
    return create->NewFloor(loopOf({{0, 0, 0}, {9, 0, 0}, {9, 6, 0}, {0, 6, 0}}), false);
  });
  // Members of the second group are elements of their own, so its floor has to be looked up. Gives
  // null if the group has no floor.
  const auto floorIn = [](const Ref<Group>& group) -> Ref<Element> {
    for (const Ref<Element>& member : *group->get_Members())
      if (as<Floor>(member)) return member;
    return nullptr;
  };
  const auto floors = changed([&] {
    const auto members = New<ElementSet>();
    members->Insert(floor), members->Insert(newWall({0, 20, 0}, {9, 20, 0}));
    const Ref<Group> group = create->NewGroup(members);
    const Ref<Group> other = create->PlaceGroup({40, 3, 0}, group->get_GroupType());
    document->Regenerate();
    ElementTransformUtils::MirrorElement(document, other->get_Id(),
                                         Creation::Application().NewPlane({1, 0, 0}, {40, 0, 0}));
    return std::vector<Ref<Element>>{Ref<Element>(floor), floorIn(other)};
  });
  // Marked after the mirroring, so the remembered points of the second floor are those of its
  // mirrored place.
  const auto marks = changed([&] {
    return std::vector<std::vector<Marked>>{markFacesOf(floors[0]), markFacesOf(floors[1])};
  });
  // Moves the floor of the first place alone; the other one has to follow through the group.
  changed([&] { document->Move(floors[0], {2, 1, 0}); });
  for (const int place : {0, 1})
    for (const Marked& m : marks[std::size_t(place)]) {
      const XYZ at = as<LocationPoint>(m.mark->get_Location())->get_Point();
      // The second place is mirrored across a plane with its normal along X, so X changes its sign
      // there and Y does not: a move by (2, 1, 0) arrives as (-2, 1, 0).
      const XYZ there = m.at + (place ? XYZ(-2, 1, 0) : XYZ(2, 1, 0));
      EXPECT_TRUE(at.IsAlmostEqualTo(there)) << place << ": " << (at - there).get_X() << ", " << (at - there).get_Y();
      EXPECT_LT(distance(placeOf(m.value), eng::geo::toVec(there)), 1e-6) << place;
    }
}

}  // namespace
