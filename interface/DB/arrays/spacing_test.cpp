// How far apart the members of an array stand: as far as somebody moves the one to which the way was given.
#include "engine/groups/ElementGroup.h"
#include "engine/solids/extent.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Helpers for reading where members stand, and for tying a face to a plane that a parameter moves.
struct Spacing : FamilyModel {
  // Where the members stand along an axis, the first one first.
  static std::vector<double> placesOf(const Ref<BaseArray>& row, double (XYZ::*axis)() const) {
    std::vector<double> places;
    // The least corner of each box is read, so for a wall along x the place along y is its near
    // face and not its middle line.
    for (const auto& members : {row->get_OrigMembers(), row->get_CopyMembers()})
      for (const Ref<Element>& e : members) places.push_back((e->get_BoundingBox(nullptr)->get_Min().*axis)());
    // Sorting forgets which member stands where. A test that cares about one of them has to ask it
    // directly.
    std::sort(places.begin(), places.end());
    return places;
  }
  static void expectPlaces(const Ref<BaseArray>& row, const std::vector<double>& wanted,
                           double (XYZ::*axis)() const = &XYZ::get_Y) {
    const std::vector<double> places = placesOf(row, axis);
    // Stops before the loop could read past the end of wanted. It leaves only this helper, and the
    // test goes on.
    ASSERT_EQ(places.size(), wanted.size());
    // Distances from the first member are compared apart from its own place. If all stand 1 too
    // far, just the last check fails; if the step is wrong, the messages say from which member on.
    for (std::size_t i = 0; i < places.size(); ++i)
      EXPECT_NEAR(places[i] - places[0], wanted[i] - wanted[0], 1e-6) << i;
    EXPECT_NEAR(places[0], wanted[0], 1e-6);
  }
  // Gives the first flat face that looks straight down, or null if there is none.
  static Ref<Reference> undersideOf(const Ref<Element>& e) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    // A copy of each part, since the loop body may replace it.
    for (Ref<GeometryObject> part : e->get_Geometry(options)->get_Objects()) {
      // A component shows its solid one level deeper, inside its instance. A form of the family
      // itself is met as a solid at once, so both go on through the same search.
      if (const auto placed = as<GeometryInstance>(part))
        part = placed->get_SymbolGeometry()->get_Objects()->get_Item(0);
      if (const auto solid = as<Solid>(part))
        for (const Ref<Face>& f : solid->get_Faces())
          if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo({0, 0, -1}))
            return f->get_Reference();
    }
    return nullptr;
  }
  // At the height that the parameter says.
  static Ref<ReferencePlane> planeAt(const Ref<Document>& family, const Ref<FamilyParameter>& height) {
    const auto create = family->get_FamilyCreate();
    const auto view = as<View>(New<FilteredElementCollector>(family)->OfClass<View3D>()->FirstElement());
    const double up = *family->get_FamilyManager()->get_CurrentType()->AsDouble(height);
    const auto planes = New<ReferenceArray>();
    Ref<ReferencePlane> made;
    // The second round leaves the upper plane in made, and that is the one returned.
    for (const double z : {0.0, up}) {
      made = create->NewReferencePlane({5, 0, z}, {-5, 0, z}, {0, 1, 0}, view);
      // Only the plane at 0 is pinned, so a new height moves the upper one.
      made->set_Pinned(z == 0);
      planes->Append(made->get_Reference());
    }
    // With the label, the distance between the planes follows the parameter instead of being just
    // measured.
    create->NewLinearDimension(view, Line::get_Unbound({}, {0, 0, 1}), planes)->set_Label(height);
    return made;
  }
  // The plane goes in first and the face second. From then on the face keeps to the plane.
  static void align(const Ref<Document>& family, const Ref<ReferencePlane>& plane, const Ref<Reference>& face) {
    const auto view = as<View>(New<FilteredElementCollector>(family)->OfClass<View3D>()->FirstElement());
    family->get_FamilyCreate()->NewAlignment(view, plane->get_Reference(), face);
  }
};

// Boards of the family itself and components in it, by the second member and by the last, however many there are.
TEST_F(Spacing, FollowsAParameter) {
  // Four runs, each with a family name of its own, because all of them are loaded into the same
  // document.
  for (const bool isLast : {false, true})
    for (const bool areComponents : {false, true}) {
      SCOPED_TRACE(std::string(isLast ? "last" : "second") + (areComponents ? " component" : " board"));
      const Ref<Document> shelf = newFamily(
          (isLast ? std::string("Shelf ") : "Rack ").append(areComponents ? "A" : "B").c_str());
      const Ref<FamilyManager> manager = shelf->get_FamilyManager();
      Ref<FamilyParameter> boards, height;
      Ref<LinearArray> row;
      in(shelf, [&] {
        // A type has to exist before a parameter can get a value.
        manager->NewType("Usual");
        boards = manager->AddParameter("Boards", PG_GEOMETRY, ParameterType::Integer, false);
        height = manager->AddParameter("Height", PG_GEOMETRY, ParameterType::Length, false);
        // As high as the way given to the array below, so the face already lies in the plane when
        // it is aligned.
        manager->Set(height, 6.0);
        Ref<Element> board;
        if (areComponents) {
          const Ref<Document> drawn = newFamily("Board");
          // 4 x 1 x 0.25 is a volume of 1, which lets the volume tell the number of boards further
          // down.
          in(drawn, [&] { box(drawn, true, {0, 0, 0}, {4, 1, 0}, {0, 0, 1}, 0.25); });
          board = shelf->get_FamilyCreate()->NewFamilyInstance({}, *drawn->LoadFamily(shelf)->get_Symbols()->begin(),
                                                               StructuralType::NonStructural);
        } else board = box(shelf, true, {0, 0, 0}, {4, 1, 0}, {0, 0, 1}, 0.25);
        row = shelf->Array(board, 3, isLast, {0, 0, 6});
        EXPECT_EQ(row->get_OrigMembers()->get_Size(), 1) << "no sketch, and none of its lines";
        EXPECT_EQ(row->get_CopyMembers()->get_Size(), 2);
        row->set_Label(boards);
        const auto copies = row->get_CopyMembers();
        // The face must be that of the member to which the way was given: the second copy when
        // that is the last of three, else the first.
        align(shelf, planeAt(shelf, height), undersideOf(copies->get_Item(isLast ? 1 : 0)));
      });
      // For 5 boards and a height of 3 the last gives 0, 0.75, 1.5, 2.25 and 3, the second 0, 3,
      // 6, 9 and 12. A count of 1 would divide by zero.
      const auto placesFor = [&](int count, double up) {
        std::vector<double> places;
        for (int i = 0; i < count; ++i) places.push_back(isLast ? up * i / (count - 1) : up * i);
        return places;
      };
      for (const double up : {8.0, 3.0}) {
        in(shelf, [&] { manager->Set(height, up); });
        expectPlaces(row, placesFor(3, up), &XYZ::get_Z);
      }
      // The height is still 3 from the loop above, so only the number changes.
      in(shelf, [&] { manager->Set(boards, 5); });
      expectPlaces(row, placesFor(5, 3), &XYZ::get_Z);
      Ref<FamilyInstance> placed;
      changed([&] { placed = place(*shelf->LoadFamily(document)->get_Symbols()->begin(), {100, 0, 0}); });
      // Number and height change together, apart and downward. With 12 boards and 9 ft, the top is
      // at 9.25 by the last member, but at 11 x 9 + 0.25 = 99.25 by the second.
      for (const auto& [count, up] : {std::pair(3, 9.0), {12, 9.0}, {12, 4.0}, {2, 5.0}}) {
        changed([&] {
          placed->get_Symbol()->get_Parameter("Boards")->Set(count);
          placed->get_Symbol()->get_Parameter("Height")->Set(up);
        });
        EXPECT_NEAR(volume(placed), count, 1e-6);
        EXPECT_NEAR(placed->get_BoundingBox(nullptr)->get_Max().get_Z(), placesFor(count, up).back() + 0.25, 1e-6);
        EXPECT_NEAR(placed->get_BoundingBox(nullptr)->get_Min().get_Z(), 0, 1e-6);
      }
    }
}

// The ends of a form go by themselves, the rest stays.
TEST_F(Spacing, StretchesFormsBetweenPlanes) {
  // The name hides the helper box, which is therefore called through this below.
  const Ref<Document> box = newFamily("Box");
  const Ref<FamilyManager> manager = box->get_FamilyManager();
  Ref<Extrusion> form;
  Ref<FamilyParameter> height;
  in(box, [&] {
    manager->NewType("Usual");
    height = manager->AddParameter("Height", PG_GEOMETRY, ParameterType::Length, false);
    manager->Set(height, 6.0);
    form = this->box(box, true, {0, 0, 0}, {4, 1, 0}, {0, 0, 1}, 9);
    // The form now reaches from 8 to 9, while the plane is at 6. Aligning has to pull the lower
    // end down.
    form->set_StartOffset(8);
    align(box, planeAt(box, height), undersideOf(form));
  });
  // Had the form moved as a whole, its end would be at 7 and not at 9.
  EXPECT_EQ(std::pair(form->get_StartOffset(), form->get_EndOffset()), std::pair(6.0, 9.0));
  in(box, [&] { manager->Set(height, 2.0); });
  EXPECT_EQ(std::pair(form->get_StartOffset(), form->get_EndOffset()), std::pair(2.0, 9.0));
  // Both ends would be at 9, and the form would have no thickness.
  EXPECT_THROW(in(box, [&] { manager->Set(height, 9.0); }), Exceptions::InvalidOperationException) << "nothing is left";
}

// Who moves it says how far apart they stand. Any other change goes to all, as does that of another member.
TEST_F(Spacing, FollowsTheMemberToWhichTheWayWasGiven) {
  const auto move = [&](const Ref<Element>& e, double y) {
    ElementTransformUtils::MoveElement(document, e->get_Id(), {0, y, 0});
  };
  for (const bool isLast : {false, true}) {
    SCOPED_TRACE(isLast);
    // Both ways begin with members at 0, 20 and 40, since 40 is the way to the last and 20 that to
    // the second. The x keeps the second row clear of the first.
    const double x = isLast ? 200 : 0, far = isLast ? 40 : 20;
    const Ref<LinearArray> row = changed([&] {
      return document->Array(newWall({x, 0, 0}, {x + 9, 0, 0}), 3, isLast, {0, far, 0});
    });
    // The wall is drawn by its middle line, so its box begins half a width before y = 0.
    const double face = -as<Wall>(row->get_OrigMembers()->get_Item(0))->get_Width() / 2;
    const auto second = row->get_CopyMembers()->get_Item(0), third = row->get_CopyMembers()->get_Item(1);
    const auto &anchor = isLast ? third : second, &other = isLast ? second : third;
    // The last goes from 40 to 50, and half of that is 25; the second goes from 20 to 25. So the
    // same places are expected either way.
    changed([&] { move(anchor, isLast ? 10 : 5); });
    expectPlaces(row, {face, face + 25, face + 50});
    // The other member does not set the distance, so all three move by 1.
    changed([&] { move(other, 1); });
    expectPlaces(row, {face + 1, face + 26, face + 51});
    changed([&] { as<Wall>(anchor)->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(7.0); });
    EXPECT_NEAR(other->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->AsDouble(), 7, 1e-9);
    // The first one does not set it either: all go back by 1, and undoing this restores the places
    // from before.
    changed([&] { move(row->get_OrigMembers()->get_Item(0), -1); });
    expectPlaces(row, {face, face + 25, face + 50});
    ASSERT_TRUE(document->native().undo());
    expectPlaces(row, {face + 1, face + 26, face + 51});
    changed([&] { row->set_NumMembers(6); });
    // The last stays 50 from the first, and 6 members share that in 5 steps of 10. By the second,
    // the step stays 25 and the row gets longer.
    const double step = isLast ? 10 : 25;
    std::vector<double> places;
    for (int i = 0; i < 6; ++i) places.push_back(face + 1 + i * step);
    expectPlaces(row, places);
    // The anchor is the same element as before the row grew: as the last it stands at 1 + 50, as
    // the second at 1 + 25.
    EXPECT_NEAR(anchor->get_BoundingBox(nullptr)->get_Min().get_Y(), face + (isLast ? 51 : 26), 1e-6) << "it stays";
  }
}

// In a group that stands twice, both rows grow. About an axis, a member that turns about that opens the fan.
TEST_F(Spacing, GrowsInAllPlacesOfAGroup) {
  Ref<LinearArray> row;
  Ref<Group> twin;
  changed([&] {
    row = document->Array(newWall({0, 0, 0}, {9, 0, 0}), 3, false, {0, 20, 0});
    const auto all = New<ElementSet>();
    // The row alone is given to the group.
    all->Insert(row);
    const auto group = document->get_Create()->NewGroup(all);
    twin = document->get_Create()->PlaceGroup(as<LocationPoint>(group->get_Location())->get_Point() + XYZ(100, 0, 0),
                                              group->get_GroupType());
  });
  changed([&] {
    // From 20 to 25, so the third member has to go from 40 to 50.
    ElementTransformUtils::MoveElement(document, row->get_CopyMembers()->get_Item(0)->get_Id(), {0, 5, 0});
  });
  const double face = -as<Wall>(row->get_OrigMembers()->get_Item(0))->get_Width() / 2;
  expectPlaces(row, {face, face + 25, face + 50});
  // The twin has a row element of its own. It stands 100 further along x only, so its places along
  // y are the same.
  for (const Ref<Element>& e : twin->get_Members())
    if (const auto other = as<LinearArray>(e)) expectPlaces(other, {face, face + 25, face + 50});

  Ref<RadialArray> fan;
  changed([&] {
    // The wall begins 10 ft from the axis, at angle 0, and the angle leads to the second: 0, 0.5
    // and 1.
    fan = RadialArray::Create(document, first<ViewPlan>(), newWall({510, 500, 0}, {519, 500, 0})->get_Id(), 3,
                              Line::get_Bound({500, 500, 0}, {500, 500, 1}), 0.5, ArrayAnchorMember::Second);
  });
  // Measures where the start of the wall lies as seen from the axis, in radians. The angles here
  // stay below pi, where atan2 would jump.
  const auto angleOf = [](const Ref<Element>& e) {
    const XYZ way = as<LocationCurve>(e->get_Location())->get_Curve()->get_EndPoint(0) - XYZ(500, 500, 0);
    return std::atan2(way.get_Y(), way.get_X());
  };
  changed([&] {
    // Turned about the axis of the fan itself, the second goes to 0.5 + 0.25 = 0.75. That becomes
    // the step, so the third comes to 1.5 and the first stays.
    ElementTransformUtils::RotateElement(document, fan->get_CopyMembers()->get_Item(0)->get_Id(),
                                         Line::get_Bound({500, 500, 0}, {500, 500, 1}), 0.25);
  });
  EXPECT_NEAR(angleOf(fan->get_OrigMembers()->get_Item(0)), 0, 1e-9);
  EXPECT_NEAR(angleOf(fan->get_CopyMembers()->get_Item(0)), 0.75, 1e-9);
  EXPECT_NEAR(angleOf(fan->get_CopyMembers()->get_Item(1)), 1.5, 1e-9);
}
