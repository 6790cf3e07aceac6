/*
 * Builds assemblies from walls, doors, windows and parts in a test model and checks which of them
 * share a type, how two are compared, and what becomes of members, types, views and names after
 * edits. Edits mostly run through changed, which hands back what its lambda returns, and the
 * checks read the model once it has ended; undo then takes back one such change at a time. Some
 * tests write to the native model directly to reach states that the interface refuses. The panel
 * tests reuse the assembly fixture with another document and walls that hold a window or door.
 */
#include "interface/DB/assemblies/AssemblyInstance.h"
#include <map>
#include <numbers>
#include <set>
#include "engine/assemblies/Likeness.h"
#include "engine/document/names.h"
#include "engine/materials/MaterialElem.h"
#include "engine/solids/extent.h"
#include "engine/texts/TextElement.h"
#include "interface/DB/assemblies/AssemblyDifference.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/tables/TableView.h"
#include "interface/DB/texts/TextElement.h"
#include "interface/DB/units/ProjectUnit.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

struct Assemblies : TestModel {
  // The category that the tests pass as naming category unless they are about another one.
  const ElementId walls = BuiltInCategory::OST_Walls;
  // Two walls that stand apart, as a frame of precast pieces does.
  std::vector<ElementId> pair(double x, double angle = 0, double length = 10) {
    // Across is along turned a quarter to the left. With x 0 and angle 0, the first wall runs from
    // (0, 0) to (10, 0) and the second from (0, 5) to (4, 5). Length alters the first wall only,
    // so two pairs of different length differ in just one member.
    const XYZ along(std::cos(angle), std::sin(angle), 0), across(-along.get_Y(), along.get_X(), 0), at(x, 0, 0);
    return {newWall(at, at + along * length)->get_Id(),
            newWall(at + across * 5, at + across * 5 + along * 4)->get_Id()};
  }
  // Makes a change of its own, so one undo takes back just this assembly. Code that is already
  // inside a change calls Create directly instead.
  Ref<AssemblyInstance> assemble(const std::vector<ElementId>& ids) {
    return changed([&] { return AssemblyInstance::Create(document, ids, walls); });
  }
  // The cast yields null when the comparison finds another kind of difference, so testing the
  // result for truth also tests its kind.
  template<class D> Ref<D> difference(const Ref<AssemblyInstance>& a, const Ref<AssemblyInstance>& b) {
    return as<D>(AssemblyInstance::CompareAssemblyInstances(a, b));
  }
  static ElementId typeOf(const Ref<Element>& e) { return e->GetTypeId(); }
};

// A member set that contains its own assembly would send a plain walk over the members round
// without end. The extent has to come back all the same, and unchanged.
TEST_F(Assemblies, OfForgedFilesMayHoldThemselves) {
  std::vector<ElementId> members;
  changed([&] { members = pair(0); });
  eng::ADocument& model = document->native();
  const auto& assembly = model.at<eng::AssemblyInstance>(assemble(members)->get_Id());
  const auto extent = assembly.getExtent();
  // The set is edited in the native model, past the checks that adding members through the
  // interface would make.
  changed([&] { model.edit(assembly)->memberIds.insert(assembly.id()); });
  EXPECT_EQ(assembly.getExtent().max.x, extent.max.x);
}

TEST_F(Assemblies, ThoseThatAreAlikeShareAType) {
  std::vector<ElementId> first, turned, longer;
  // The second pair is turned by one radian and stands 100 away, and the third has a first wall of
  // 11 instead of 10. So only the third differs in shape.
  changed([&] { first = pair(0), turned = pair(100, 1), longer = pair(200, 0, 11); });
  // The members of b are handed over in reverse, so the order in which they are given must not
  // matter for likeness.
  const auto a = assemble(first), b = assemble({turned[1], turned[0]}), c = assemble(longer);
  EXPECT_EQ(a->get_AssemblyTypeName(), String("Walls 1"));
  EXPECT_EQ(typeOf(a), typeOf(b)) << "also where they stand otherwise";
  EXPECT_FALSE(typeOf(a) == typeOf(c));
  EXPECT_TRUE(difference<AssemblyDifferenceNone>(a, b));
  // Both have two walls of the same type, so the comparison gets down to the shape of a single
  // member, 10 long against 11.
  const auto member = difference<AssemblyDifferenceMemberDifference>(a, c);
  ASSERT_TRUE(member);
  const auto how = member->get_MemberDifference();
  EXPECT_TRUE(as<AssemblyMemberDifferentGeometry>(how));

  // One of two changes: it gets a type of its own, and comes back when it is as it was.
  const ElementId type = typeOf(a);
  // Each wall keeps its own shape and only their position to each other changes. That is why the
  // difference is one of configuration and not of a member.
  changed([&] { ElementTransformUtils::MoveElement(document, turned[0], XYZ(1, 0, 0)); });
  EXPECT_TRUE(difference<AssemblyDifferenceConfiguration>(a, b));
  EXPECT_EQ(typeOf(a), type);
  EXPECT_FALSE(typeOf(b) == type);
  // Kept because this type is expected to vanish as soon as b is like a again.
  const ElementId own = typeOf(b);
  changed([&] { ElementTransformUtils::MoveElement(document, turned[0], XYZ(-1, 0, 0)); });
  EXPECT_EQ(typeOf(b), type);
  EXPECT_FALSE(document->get_Element(own)) << "nobody has it any more";
  // Takes back only the second move, so b stands apart once more and the deleted type returns
  // under its old id. The next undo takes back the first move as well.
  document->native().undo();
  EXPECT_EQ(typeOf(b), own);
  document->native().undo();
  EXPECT_EQ(typeOf(b), type);

  // All change alike: they stay together.
  changed([&] {
    // Both walls get the new height within one change. In two changes the assemblies would differ
    // in between, and b could not be expected to stay with a throughout.
    for (ElementId id : {first[0], turned[0]})
      document->get_Element(id)->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(9.0);
  });
  EXPECT_EQ(typeOf(a), type);
  EXPECT_EQ(typeOf(b), type);
}

// However many change at once, as when others' work comes in: all that are alike find each other again.
TEST_F(Assemblies, ManyPartAndMeetAgain) {
  // With 600 assemblies there would be 600 * 599 / 2 = 179,700 pairs to compare.
  const int count = Vantrel::rounds(600);  // in all pairs, this would take long
  std::vector<Ref<Wall>> all;
  changed([&] {
    for (int i = 0; i < count; ++i) all.push_back(newWall({0, i * 5., 0}, {10, i * 5., 0}));
    document->Regenerate();
    for (const Ref<Wall>& wall : all) AssemblyInstance::Create(document, {wall->get_Id()}, walls);
  });
  // Sets all heights in one change, then checks the grouping from both sides: equal heights share
  // one type, and different heights never do. It returns the number of types, so each call below
  // can state what it expects.
  const auto typesWhen = [&](auto heightOf) {
    changed([&] {
      for (int i = 0; i < count; ++i)
        all[std::size_t(i)]->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(heightOf(i));
    });
    // A double works as a key here because heightOf gives exactly the same value each time it is
    // called with the same i.
    std::map<double, std::set<ElementId>> types;  // by heights
    for (int i = 0; i < count; ++i)
      types[heightOf(i)].insert(document->get_Element(all[std::size_t(i)]->get_AssemblyInstanceId())->GetTypeId());
    std::set<ElementId> found;
    for (const auto& [height, own] : types) {
      // More than one id here would mean that walls of equal height have not found each other.
      EXPECT_EQ(own.size(), 1u) << height;
      found.insert(own.begin(), own.end());
    }
    // If two heights shared a type, the set would hold it once and be smaller than the map.
    EXPECT_EQ(found.size(), types.size());
    // Sums the instances that the likeness overview lists for each type. An instance missing from
    // it, or listed under two types, would make the sum differ from count.
    int listed = 0;
    document->native().elements().each(eng::classOf<eng::AssemblyType>(), [&](const eng::Element& e) {
      EXPECT_TRUE(found.contains(e.id())) << "nobody is left of it";
      listed += int(document->native().overview<eng::Likeness>().instancesOf(e.id()).size());
    });
    EXPECT_EQ(listed, count);
    return found.size();
  };
  // The three calls build on each other: first all part, then they meet in three groups of heights
  // 10, 11 and 12, and at last in a single one. Types left over from the step before would fail
  // the check for leftovers.
  EXPECT_EQ(typesWhen([](int i) { return 10 + i * 0.01; }), std::size_t(count));
  EXPECT_EQ(typesWhen([](int i) { return 10. + i % 3; }), 3u);
  EXPECT_EQ(typesWhen([](int) { return 10.; }), 1u);
}

// The comparison names one difference, so each case is built to be equal in what is looked at
// earlier and to differ in what is expected.
TEST_F(Assemblies, AreComparedFromTheWholeToThePart) {
  std::vector<ElementId> ids;
  ElementId door, thick;
  changed([&] {
    ids = pair(0);
    // Five pairs end up in ids, two entries each. Pair n has its long wall at 2n and its short one
    // at 2n + 1, so pair 3 is ids[6] and ids[7].
    for (const double x : {100., 200., 300., 400.})
      for (ElementId id : pair(x)) ids.push_back(id);
    // The long wall of pair 2 runs from x 200 to 210, which puts the door in its middle.
    door = newDoor(as<Wall>(document->get_Element(ids[4])), XYZ(205, 0, 0))->get_Id();
    const auto other = as<WallType>(wallType->Duplicate("Other"));
    // Only the long wall of pair 3 gets the duplicated type. Otherwise this pair is built like
    // pair 0.
    as<Wall>(document->get_Element(ids[6]))->set_WallType(other);
    thick = other->get_Id();
  });
  const auto of = [&](int number) {
    return std::vector{ids[std::size_t(2 * number)], ids[std::size_t(2 * number + 1)]};
  };
  const auto a = assemble(of(0)), fewer = assemble({ids[2]}), otherType = assemble(of(3));
  // A wall and a door make two members, as many as a has. With another number the count would be
  // reported and the categories would not be reached.
  const auto withDoor = changed([&] { return AssemblyInstance::Create(document, {ids[4], door}, walls); });
  const auto named = changed([&] { return AssemblyInstance::Create(document, {ids[8], ids[9]}, walls); });
  // The values keep the order of the arguments: 2 members in a, 1 in the other.
  const auto count = difference<AssemblyDifferenceMemberCount>(a, fewer);
  ASSERT_TRUE(count);
  EXPECT_EQ(count->get_Count1(), 2);
  EXPECT_EQ(count->get_Count2(), 1);
  const auto type = difference<AssemblyDifferenceMemberDifference>(a, otherType);
  ASSERT_TRUE(type);
  const auto types = as<AssemblyMemberDifferentType>(type->get_MemberDifference());
  ASSERT_TRUE(types);
  // The second type and the second member belong to the second argument, here the long wall of
  // pair 3.
  EXPECT_EQ(types->get_TypeId2(), thick);
  EXPECT_EQ(type->get_MemberId2(), ids[6]);
  const auto category = difference<AssemblyDifferenceMemberDifference>(a, withDoor);
  ASSERT_TRUE(category && as<AssemblyMemberDifferentCategory>(category->get_MemberDifference()));

  // The members of these two differ in category as well, a door against a wall, yet the naming
  // category is what has to be reported. It is looked at before the members.
  changed([&] { withDoor->set_NamingCategoryId(BuiltInCategory::OST_Doors); });
  const auto naming = difference<AssemblyDifferenceNamingCategory>(named, withDoor);
  ASSERT_TRUE(naming);
  EXPECT_EQ(naming->get_NamingCategoryId2(), ElementId(BuiltInCategory::OST_Doors));

  // The inner difference belongs to the outer one. Once the outer is disposed, a reference kept to
  // the inner no longer gives values but throws.
  const auto kept = type->get_MemberDifference();
  type->Dispose();
  EXPECT_EQ(
      thrownBy<InvalidObjectException>([&] { as<AssemblyMemberDifferentType>(kept)->get_TypeId1(); }).get_Message(),
      "Object has not been initialized yet.");
  EXPECT_EQ(
      thrownBy<ArgumentNullException>([&] { AssemblyInstance::CompareAssemblyInstances(a, nullptr); }).get_ParamName(),
      "instance2");
}

// Follows one assembly through adding, removing and replacing members, then through deletion from
// either side, and at last through taking it apart.
TEST_F(Assemblies, MembersComeAndGo) {
  std::vector<ElementId> ids;
  changed([&] { ids = pair(0); });
  const auto a = assemble({ids[0]});
  const ElementId id = a->get_Id();
  EXPECT_EQ(document->get_Element(ids[0])->get_AssemblyInstanceId(), id);
  // The wall is already a member, so it is not free for a new assembly. Checked against its own
  // assembly, as in the next line, it is accepted.
  EXPECT_FALSE(AssemblyInstance::AreElementsValidForAssembly(document, {ids[0]}, ElementId()));
  EXPECT_TRUE(AssemblyInstance::AreElementsValidForAssembly(document, ids, id));
  // The naming category has to occur among the members, and these are both walls.
  EXPECT_FALSE(AssemblyInstance::IsValidNamingCategory(document, BuiltInCategory::OST_Doors, ids));
  EXPECT_FALSE(AssemblyInstance::CanRemoveElementsFromAssembly(a, {ids[0]})) << "none would be left";
  changed([&] { a->AddMemberIds({ids[1]}); });
  EXPECT_EQ(a->GetMemberIds(), ids);
  {
    // The calls stand in an open transaction so that what gets refused is the argument. It is left
    // without a commit, and the steps below go on with both members.
    Transaction t(document, "refused");
    t.Start();
    // The first two calls would leave the assembly without members, a level cannot be a member,
    // and a blank name is refused like an empty list. A null name gets an exception of its own
    // that tells the parameter.
    EXPECT_THROW(a->RemoveMemberIds(ids), ArgumentException);
    EXPECT_THROW(a->SetMemberIds({}), ArgumentException);
    EXPECT_THROW(a->AddMemberIds({level->get_Id()}), ArgumentException);
    EXPECT_THROW(AssemblyInstance::Create(document, {}, walls), ArgumentException);
    EXPECT_THROW(a->set_AssemblyTypeName(" "), ArgumentException);
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] { a->set_AssemblyTypeName(nullptr); }).get_ParamName(), "nameStr");
  }
  // The link is kept on both sides: leaving the member list also has to clear the assembly id on
  // the wall.
  changed([&] { a->RemoveMemberIds({ids[0]}); });
  EXPECT_EQ(document->get_Element(ids[0])->get_AssemblyInstanceId(), ElementId());
  // Takes the complete new list, not an addition, and so brings back the wall that was removed.
  changed([&] { a->SetMemberIds(ids); });

  changed([&] { document->Delete({id}); });
  EXPECT_FALSE(document->get_Element(ids[1])) << "its members go with it";
  // Each deletion is undone before the next step, which needs the assembly and both walls again.
  document->native().undo();
  changed([&] { document->Delete(ids); });
  EXPECT_FALSE(document->get_Element(id)) << "and it goes with them";
  document->native().undo();
  // Read beforehand, because the assembly itself is gone after Disassemble.
  const ElementId type = a->GetTypeId();
  EXPECT_EQ(changed([&] { return a->Disassemble(); }), ids);
  // Deleting takes the members along, but taking apart leaves them. The type goes too, since no
  // other assembly has it.
  EXPECT_TRUE(document->get_Element(ids[0]) && !document->get_Element(id) && !document->get_Element(type));
}

// As when two people take out one of two members each, and then join what they did.
TEST_F(Assemblies, GoWithTheirLastMember) {
  std::vector<ElementId> ids;
  changed([&] { ids = pair(0); });
  const ElementId assembly = assemble({ids[0]})->get_Id(),
                  type = typeOf(as<AssemblyInstance>(document->get_Element(assembly)));
  // Both sides of the link are emptied in the native model, because RemoveMemberIds refuses to
  // take the last member. It is then up to the model to clear away what is left.
  changed([&] {
    eng::ADocument& model = document->native();
    model.edit(model.at<eng::Element>(ids[0]))->assemblyInstanceId = {};
    model.edit(model.at<eng::AssemblyInstance>(assembly))->memberIds = {};
  });
  EXPECT_FALSE(document->get_Element(assembly));
  EXPECT_FALSE(document->get_Element(type));
  // One undo is enough: the assembly disappeared within the same change that emptied it.
  EXPECT_TRUE(document->native().undo());
  EXPECT_TRUE(document->get_Element(assembly));
}

// Placing by type, moving and copying all change only where an assembly stands, so type and name
// have to stay the same throughout.
TEST_F(Assemblies, IsPlacedAgain) {
  const auto a = assemble(changed([&] { return pair(0); }));
  changed([&] { a->set_AssemblyTypeName("Frame"); });
  // The point gives the centre in plan. With z 0 the new assembly stands as high as the first, so
  // its centre lies at the height of the other centre and not at 0.
  const auto b = changed([&] { return AssemblyInstance::PlaceInstance(document, a->GetTypeId(), XYZ(100, 50, 0)); });
  EXPECT_EQ(b->GetMemberIds().size(), 2u);
  EXPECT_EQ(b->get_AssemblyTypeName(), String("Frame"));
  EXPECT_TRUE(b->GetCenter().IsAlmostEqualTo(XYZ(100, 50, a->GetCenter().get_Z())));
  changed([&] { ElementTransformUtils::MoveElement(document, b->get_Id(), XYZ(0, 0, 3)); });
  EXPECT_TRUE(b->GetCenter().IsAlmostEqualTo(XYZ(100, 50, a->GetCenter().get_Z() + 3)));
  EXPECT_EQ(typeOf(a), typeOf(b));
  const auto c = changed([&] { return ElementTransformUtils::CopyElement(document, a->get_Id(), XYZ(0, 90, 0)); });
  EXPECT_EQ(typeOf(document->get_Element(c[0])), typeOf(a));
  // A change that does nothing must leave the model as it is. This would catch types being renamed
  // or made anew each time a change ends.
  const std::string before = pictureOf(document->native());
  changed([&] {});
  EXPECT_EQ(pictureOf(document->native()), before);
  Transaction t(document, "refused");
  t.Start();
  // The id is that of a wall type, which is no assembly type.
  EXPECT_THROW(AssemblyInstance::PlaceInstance(document, wallType->get_Id(), XYZ()), ArgumentException);
}

// Two like assemblies stand 100 apart, and one of them gets views. These have to show that one
// alone, follow its members, and go when it is taken apart.
TEST_F(Assemblies, ItsViewsShowNothingElse) {
  std::vector<ElementId> ids, others;
  changed([&] { ids = pair(0), others = pair(100); });
  const auto a = assemble(ids), b = assemble(others);
  Ref<View3D> space;
  Ref<ViewSection> section;
  Ref<View> parts, materials;
  Ref<ViewSheet> sheet;
  changed([&] {
    space = AssemblyViewUtils::Create3DOrthographic(document, a->get_Id());
    section = AssemblyViewUtils::CreateDetailSection(document, a->get_Id(),
                                                     AssemblyDetailViewOrientation::DetailSectionB);
    AssemblyViewUtils::CreateDetailSection(document, a->get_Id(), AssemblyDetailViewOrientation::HorizontalDetail);
    parts = AssemblyViewUtils::CreatePartList(document, a->get_Id());
    materials = AssemblyViewUtils::CreateMaterialTakeoff(document, a->get_Id());
    // An empty id is accepted in place of a title block, whereas the id of a wall type is refused
    // further down.
    sheet = AssemblyViewUtils::CreateSheet(document, a->get_Id(), ElementId());
  });
  ASSERT_TRUE(space && section && parts && materials && sheet);
  EXPECT_EQ(space->get_AssociatedAssemblyInstanceId(), a->get_Id());
  // Asks the native view whether it shows the element. The id has to exist, since the result of
  // find is dereferenced.
  const auto shown = [&](const Ref<View>& view, ElementId id) {
    return static_cast<const eng::DBView&>(view->native()).shows(*document->native().find(id));
  };
  for (const Ref<View>& view : {Ref<View>(space), Ref<View>(section)}) {
    EXPECT_TRUE(shown(view, ids[0]));
    EXPECT_FALSE(shown(view, others[0]));
  }
  EXPECT_FALSE(parts->get_CanBePrinted() || materials->get_CanBePrinted()) << "schedules are no drawings";
  changed([&] {
    // The exception is caught inside the change, so the change itself still ends normally.
    const auto refused = thrownBy<ArgumentException>([&] { sheet->AddView(parts, UV(0.5, 0.5)); });
    EXPECT_NE(refused.get_Message().find("View cannot be a schedule."), std::string::npos);
  });
  // Views belong to one assembly of each type. As a has them, b with the same type may not get
  // any.
  EXPECT_TRUE(a->AllowsAssemblyViewCreation());
  EXPECT_FALSE(b->AllowsAssemblyViewCreation()) << "it is like the one that has them";
  // Makes the table data anew on each call, so that a call after an edit reads the current table
  // and not one kept from before.
  const auto cell = [](const Ref<View>& view, int row, int column) {
    const auto data = New<DB::TableData>(as<TableView>(view))->GetSectionData(int(SectionType::Body));
    return std::string(data->GetCellText(row, column));
  };
  // Both walls fall into one row although they are 10 and 4 long: the category stands in column 0
  // and the count in column 2.
  EXPECT_EQ(cell(parts, 0, 0), "Walls");
  EXPECT_EQ(cell(parts, 0, 2), "2");
  // Kept as text to compare with after a wall has left. The volume must then be another one.
  const std::string volume = cell(materials, 0, 2);
  changed([&] { a->RemoveMemberIds({ids[1]}); });
  EXPECT_EQ(cell(parts, 0, 2), "1");
  EXPECT_FALSE(cell(materials, 0, 2) == volume);

  // The id is taken before, because the view goes together with its assembly.
  const ElementId view = space->get_Id();
  changed([&] { a->Disassemble(); });
  EXPECT_FALSE(document->get_Element(view));
  Transaction t(document, "refused");
  t.Start();
  // In turn these are refused for a wall instead of an assembly, a wall type instead of a title
  // block, and an orientation value out of range.
  EXPECT_THROW(AssemblyViewUtils::CreatePartList(document, ids[0]), ArgumentException);
  EXPECT_THROW(AssemblyViewUtils::CreateSheet(document, b->get_Id(), wallType->get_Id()), ArgumentException);
  EXPECT_THROW(AssemblyViewUtils::CreateDetailSection(document, b->get_Id(), AssemblyDetailViewOrientation(3)),
               ArgumentOutOfRangeException);
}

// What happens beside an assembly changes its members, too: the next wall makes one of them shorter.
TEST_F(Assemblies, HearOfTheirNeighbours) {
  // The third wall comes down towards the end of the first at (10, 0) but stops 2 before it. The
  // second wall stands 50 away and serves as the unchanged one to compare with.
  const auto [first, second, beside] = changed([&] {
    return std::tuple(newWall({0, 0, 0}, {10, 0, 0}), newWall({0, 50, 0}, {10, 50, 0}),
                      newWall({10, 9, 0}, {10, 2, 0}));
  });
  const auto a = assemble({first->get_Id()}), b = assemble({second->get_Id()});
  const auto list = changed([&] { return AssemblyViewUtils::CreateMaterialTakeoff(document, a->get_Id()); });
  // Reads the first row of the take-off from fresh table data each time. Column 0 holds the
  // material and column 2 the volume.
  const auto cell = [&](int column) {
    return std::string(
        New<DB::TableData>(as<TableView>(list))->GetSectionData(int(SectionType::Body))->GetCellText(0, column));
  };
  const std::string volume = cell(2), material = cell(0);
  EXPECT_EQ(typeOf(a), typeOf(b));
  // The neighbour now reaches (10, 0) and meets the first wall, which changes its shape and
  // volume. Neither assembly nor their members have been edited themselves.
  changed([&] { as<LocationCurve>(beside->get_Location())->set_Curve(Line::get_Bound({10, 9, 0}, {10, 0, 0})); });
  EXPECT_FALSE(typeOf(a) == typeOf(b));
  EXPECT_NE(cell(2), volume);
  changed([&] {
    eng::ADocument& model = document->native();
    // The material is looked up by the name that the table shows, then renamed. The table has to
    // follow although no wall has changed.
    model.edit(*eng::MaterialElem::find(model, material))->name = "Brick of 1900";
  });
  EXPECT_EQ(cell(0), "Brick of 1900");
  // Made before the type is renamed, so the new name below shows that an existing list is kept up
  // to date.
  const auto parts = changed([&] { return AssemblyViewUtils::CreatePartList(document, a->get_Id()); });
  // Neither edit touches a member: one renames its type, the other changes only how volumes are
  // written.
  changed([&] {
    first->get_WallType()->set_Name("Old wall");
    document->get_ProjectUnit()->get_FormatOptions(UnitType::UT_Volume)->set_Units(DUT_CUBIC_METERS);
  });
  EXPECT_TRUE(cell(2).ends_with(" m³")) << cell(2);
  const auto part = New<DB::TableData>(as<TableView>(parts))->GetSectionData(int(SectionType::Body));
  EXPECT_EQ(part->GetCellText(0, 1), "Old wall");
}

// Four equal pieces of a wall; the first joint moves. The pieces behind it are what they were.
TEST_F(Assemblies, KeepTheirNamesWhereNothingHasChanged) {
  std::vector<Ref<Level>> joints;
  const auto wall = changed([&] {
    for (const double height : {3.0, 6.0, 9.0}) joints.push_back(document->get_Create()->NewLevel(height));
    // With a single layer the wall gives one part, which the three joints then cut into four
    // pieces of 3 each: 0 to 3, 3 to 6, 6 to 9 and 9 to 12.
    wallType->SetCompoundStructure(
        CompoundStructure::CreateSingleLayerCompoundStructure(MaterialFunctionAssignment::Structure, 0.5, ElementId()));
    return document->get_Create()->NewWall(Line::get_Bound({}, {10, 0, 0}), wallType, level, 12, 0, false, false);
  });
  // The parts are made in a change of their own, because the next one asks for them in order to
  // divide them.
  changed([&] { PartUtils::CreateParts(document, {wall->get_Id()}); });
  changed([&] {
    PartUtils::DivideParts(document, PartUtils::GetAssociatedParts(document, wall->get_Id(), false, false),
                           {joints[0]->get_Id(), joints[1]->get_Id(), joints[2]->get_Id()}, {}, ElementId());
  });
  std::map<double, Ref<AssemblyInstance>> pieces;  // by their heights
  for (const ElementId id : PartUtils::GetAssociatedParts(document, wall->get_Id(), false, true))
    pieces[document->get_Element(id)->get_BoundingBox(nullptr)->get_Min().get_Z()] = changed(
        [&] { return AssemblyInstance::Create(document, {id}, BuiltInCategory::OST_Parts); });
  ASSERT_EQ(pieces.size(), 4u);
  // All four are alike and share a type, so naming one names them all.
  changed([&] { pieces.at(0)->set_AssemblyTypeName("P-01"); });
  for (const auto& [height, piece] : pieces) EXPECT_EQ(piece->get_AssemblyTypeName(), String("P-01")) << height;
  // The lowest piece grows to 3.5 and the second shrinks to 2.5, while the upper two stay at 3.
  // The first two therefore part from the others, and the name has to stay with the two that did
  // not change.
  changed([&] { joints[0]->set_Elevation(3.5); });
  // The keys are still the heights from before the move: 0 and 3 must have lost the name, 6 and 9
  // must have kept it.
  for (const auto& [height, piece] : pieces)
    EXPECT_EQ(piece->get_AssemblyTypeName() == String("P-01"), height > 5) << height;
}

// A group brings an assembly with members of its own wherever it is placed, and what is done to one happens to all.
TEST_F(Assemblies, AreTheSameInAllGroups) {
  std::vector<ElementId> ids;
  Ref<Wall> third;
  // The third wall is in the group but not in the assembly at first, so that it can join later
  // without changing what the group holds.
  changed([&] { ids = pair(0), third = newWall({30, 0, 0}, {36, 0, 0}); });
  const auto first = assemble(ids);
  const Ref<Group> group = changed([&] {
    const auto both = New<ElementSet>();
    both->Insert(first);
    both->Insert(third);
    return document->get_Create()->NewGroup(both);
  });
  const Ref<Group> other = changed(
      [&] { return document->get_Create()->PlaceGroup(XYZ(500, 0, 0), group->get_GroupType()); });
  // Gives null for a group without an assembly, and the last one found if there were several.
  // These groups hold one.
  const auto assemblyIn = [](const Ref<Group>& g) {
    Ref<AssemblyInstance> only;
    for (const Ref<Element>& e : g->get_Members())
      if (const auto found = as<AssemblyInstance>(e)) only = found;
    return only;
  };
  const Ref<AssemblyInstance> second = assemblyIn(other);
  ASSERT_TRUE(second);
  // Besides count and type it checks that each member points back to the assembly in its own
  // group, and not to the counterpart that it was copied from.
  const auto expectAlike = [&](std::size_t count) {
    EXPECT_EQ(first->GetMemberIds().size(), count);
    EXPECT_EQ(second->GetMemberIds().size(), count);
    EXPECT_EQ(typeOf(first), typeOf(second));
    for (const auto& a : {first, second})
      for (const ElementId id : a->GetMemberIds())
        EXPECT_EQ(document->get_Element(id)->get_AssemblyInstanceId(), a->get_Id());
  };
  expectAlike(2);
  // Edits go through first and second in turn, so the changes have to travel in both directions.
  changed([&] { first->AddMemberIds({third->get_Id()}); });
  expectAlike(3);
  changed([&] { second->RemoveMemberIds({second->GetMemberIds()[0]}); });
  expectAlike(2);
  changed([&] { ElementTransformUtils::MoveElement(document, second->GetMemberIds()[0], XYZ(0, 1, 0)); });
  expectAlike(2);
  // Placed after all these edits, a new group has to bring the assembly as it is now, with two
  // members.
  const auto last = changed([&] { return document->get_Create()->PlaceGroup(XYZ(900, 0, 0), group->get_GroupType()); });
  ASSERT_TRUE(assemblyIn(last));
  EXPECT_EQ(typeOf(assemblyIn(last)), typeOf(first));
  EXPECT_EQ(assemblyIn(last)->GetMemberIds().size(), 2u);
  // Here the wall itself is deleted and not just taken out of the assembly. Its counterpart in the
  // other group has to go as well.
  changed([&] { document->Delete({first->GetMemberIds()[0]}); });
  expectAlike(1);
}

// A type is what can be delivered: one panel for the other.
struct Panels : Assemblies {
  // The document is replaced first and the level looked up after it. The other way round, the
  // level would belong to the document that has just been given up.
  Panels() { document = application->NewProjectDocument("Default"), level = first<Level>(); }
  // Gives the first element of that class with the name, or null if there is none. The search runs
  // through to the end, but later matches are passed over.
  template<class P> Ref<P> called(const char* name) {
    Ref<P> found;
    document->native().elements().each(eng::classOf<typename P::Engine>(), [&](const eng::Element& e) {
      if (!found && eng::getElementName(e) == name) found = wrap<P>(&e);
    });
    return found;
  }
  // A wall from there, with something in it.
  Ref<AssemblyInstance> panel(const XYZ& at, const char* wall, const char* type, double place, double angle = 0) {
    // The wall is 16 long and 10 high, and place is measured along it from its start. With at (0,
    // 40, 0), angle 0 and place 4, the window stands at (4, 40, 0).
    const XYZ along(std::cos(angle), std::sin(angle), 0);
    return changed([&] {
      const auto made = document->get_Create()->NewWall(Line::get_Bound(at, at + along * 16), called<WallType>(wall),
                                                        level, 10, 0, false, false);
      std::vector<ElementId> members{made->get_Id()};
      // Without a type, the panel consists of the wall alone and place is not used.
      if (type)
        members.push_back(document->get_Create()
                              ->NewFamilyInstance(at + along * place, called<FamilySymbol>(type), made, level,
                                                  Structure::StructuralType::NonStructural)
                              ->get_Id());
      return AssemblyInstance::Create(document, members, walls);
    });
  }
};

// A turned panel can always take the place of the first. Its mirror image can do so only if
// turning it gives the same panel, which depends on the layers of the wall and on what is set into
// it.
TEST_F(Panels, AreOneProductWhereOneCanBeDeliveredForTheOther) {
  struct Case {
    const char *wall, *type;
    bool isLikeItsImage;
  };
  const Case cases[]{{"Outer wall 14 in", "60 x 48 in", false},  // brick is outside in both
                     {"Inner wall 5 in", "60 x 48 in", true},    // turned by half
                     {"Inner wall 5 in", "36 x 84 in", false}};  // its door opens to the left
  double y = 0;
  for (const Case& c : cases) {
    // The first declarator raises y by 40 before the second reads it, so both panels of a case
    // stand in the same strip and the next case gets a strip of its own.
    const auto first = panel({0, y += 40, 0}, c.wall, c.type, 4), turned = panel({60, y, 0}, c.wall, c.type, 4, 2);
    EXPECT_EQ(typeOf(first), typeOf(turned)) << c.wall << ", " << c.type;
    changed([&] {
      // The plane stands at x -20, so the panel from 0 to 16 has its image from -56 to -40, in the
      // same strip and clear of the others.
      ElementTransformUtils::MirrorElement(document, first->get_Id(), New<Plane>(XYZ(1, 0, 0), XYZ(-20, 0, 0)));
    });
    std::set<ElementId> types;
    document->native().each<eng::AssemblyInstance>([&](const eng::AssemblyInstance& a) {
      // The panel turned by 2 radians reaches about 14.5 beyond y, with its middle about 7.3 off.
      // So 15 takes in all of this case, and strips 40 apart keep the others out.
      if (std::abs(a.getExtent().middle().y - y) < 15) types.insert(a.typeId);
    });
    // The first and the turned panel share a type, so a second one can only come from the image.
    EXPECT_EQ(types.size(), c.isLikeItsImage ? 1u : 2u) << c.wall << ", " << c.type;
  }
}

// Who has ordered P-02 gets it, whatever becomes like it.
TEST_F(Panels, KeepTheirNamesWhenOthersBecomeLikeThem) {
  const auto plain = panel({}, "Outer wall 14 in", nullptr, 0);
  changed([&] { plain->set_AssemblyTypeName("P-01"); });
  std::vector<Ref<AssemblyInstance>> others;
  for (const double y : {40., 80., 120.}) others.push_back(panel({0, y, 0}, "Outer wall 14 in", "60 x 48 in", 4));
  // The three are alike, so all of them are called P-02 from here on.
  changed([&] { others[0]->set_AssemblyTypeName("P-02"); });
  changed([&] {
    const auto wall = as<Wall>(document->get_Element(plain->GetMemberIds()[0]));
    // The same window at the same 4 from the start makes the plain panel equal to the others. It
    // then takes the name P-02, and P-01 does not spread to them.
    const auto window = document->get_Create()->NewFamilyInstance(
        XYZ(4, 0, 0), called<FamilySymbol>("60 x 48 in"), wall, level, Structure::StructuralType::NonStructural);
    plain->AddMemberIds({window->get_Id()});
  });
  others.push_back(plain);
  for (const auto& each : others) EXPECT_EQ(each->get_AssemblyTypeName(), String("P-02"));
}

// Drawn once, the sections of a panel show all of it, whatever becomes of it and of the house.
TEST_F(Panels, AreFollowedByTheirDrawings) {
  // A slanted wall, so that the axes of the sections do not coincide with those of the model and a
  // mix-up between the two would show.
  const double angle = 0.5;
  const auto made = panel({100, 50, 0}, "Outer wall 14 in", "60 x 48 in", 4, angle);
  // Ids are kept instead of references because the document is closed and opened again below.
  const ElementId id = made->get_Id(), wall = made->GetMemberIds()[0];
  std::vector<ElementId> sections;
  changed([&] {
    using enum AssemblyDetailViewOrientation;
    for (const auto way : {HorizontalDetail, DetailSectionA, DetailSectionB})
      sections.push_back(AssemblyViewUtils::CreateDetailSection(document, id, way)->get_Id());
  });
  const ElementId text = changed([&] {  // drawn over the start of the wall
    const auto in = as<View>(document->get_Element(sections[1]));
    const eng::geo::Frame paper = in->native().getPlane().value();
    return document->get_Create()
        ->NewTextNote(in, eng::geo::toXYZ(paper.at({-8, 2})), eng::geo::toXYZ(paper.x), eng::geo::toXYZ(paper.y), 0,
                      TextAlignFlags::TEF_ALIGN_LEFT, "Anchor")
        ->get_Id();
  });
  // Looks everything up anew by id, so it also works in the reopened document. The length is that
  // of the wall at the time of the call.
  const auto expectAll = [&](const char* after, double length) {
    const auto& anchor = document->native().at<eng::TextNote>(text);
    const eng::geo::Frame paper = document->native().at<eng::DBViewSection>(sections[1]).getFrame();
    EXPECT_TRUE(near(eng::geo::toVec(anchor.baseVec), paper.x)) << after;
    // The text was put at -8, the end of a wall of 16 around the centre. It has to stay at the
    // end: at 8 for length 16 and at 12 for length 24.
    EXPECT_NEAR(std::abs(paper.in(eng::geo::toVec(anchor.coord)).u), length / 2, 0.01) << after;
    EXPECT_NEAR(paper.height(eng::geo::toVec(anchor.coord)), 0, 0.01) << after;
    for (std::size_t i = 0; i < sections.size(); ++i) {
      const auto& view = document->native().at<eng::DBViewSection>(sections[i]);
      const eng::geo::Frame frame = view.getFrame();
      const eng::geo::Vec middle = document->native().at<eng::Element>(wall).getExtent().middle() - frame.origin;
      // The middle of the wall may not lie off the section's origin sideways or in depth. The
      // height is left out on purpose.
      EXPECT_LT(std::abs(dot(middle, frame.x)) + std::abs(dot(middle, frame.z())), 0.01) << after << i;
      const double wide = view.crop.max.get_X() - view.crop.min.get_X();
      // The first two sections show the wall lengthwise and the third shows its thickness, each
      // with 2 added. For length 16 that makes 18, 18 and about 3.17.
      EXPECT_NEAR(wide, (i < 2 ? length : 14 / 12.) + 2, 0.7) << after << i;
    }
  };
  expectAll("drawn", 16);
  changed([&] { ElementTransformUtils::MoveElement(document, id, XYZ(50, 3, 12)); });
  expectAll("moved", 16);
  std::vector<ElementId> all = sections;
  all.push_back(id);
  // Here the drawings are moved along with what they follow. The shift may count only once for
  // them, or they would end up 10 too far.
  changed([&] { ElementTransformUtils::MoveElements(document, all, XYZ(-10, 0, 0)); });
  expectAll("moved with its drawings", 16);
  // The process id keeps test runs at the same time from using the same file.
  const std::string path = testing::TempDir() + "panels-" + std::to_string(getpid()) + ".tarsil";
  ASSERT_TRUE(document->SaveAs(path));
  document->Close(false);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  changed([&] {
    const auto at = as<LocationCurve>(document->get_Element(wall)->get_Location());
    const XYZ from = at->get_Curve()->get_EndPoint(0), to = at->get_Curve()->get_EndPoint(1);
    // The start stays and the end moves out, from 16 to 24, so the middle shifts as well and the
    // sections have to be centred anew.
    at->set_Curve(Line::get_Bound(from, from + (to - from) * 1.5));
  });
  expectAll("longer", 24);
  changed([&] {
    const XYZ at = as<LocationCurve>(document->get_Element(wall)->get_Location())->get_Curve()->get_EndPoint(0);
    // Turns the assembly by 2 radians about an upright axis through the start of the wall, without
    // touching the sections.
    ElementTransformUtils::RotateElement(document, id, Line::get_Bound(at, at + XYZ(0, 0, 1)), 2);
  });
  expectAll("turned", 24);
}

// Ten thousand of them, also when all change at once.
TEST_F(Assemblies, ManyAreAsEasyAsFew) {
  const int sizes = Vantrel::rounds(500);
  std::vector<Ref<AssemblyInstance>> all;
  changed([&] {
    // The lengths repeat after each round of sizes, so every length occurs four times and there
    // are as many types as sizes.
    for (int i = 0; i < 4 * sizes; ++i)
      all.push_back(AssemblyInstance::Create(
          document, {newWall(XYZ(0, 5 * i, 0), XYZ(3 + i % sizes, 5 * i, 0))->get_Id()}, walls));
  });
  Vantrel::kvx::set<ElementId> types;
  for (const auto& a : all) types.insert(typeOf(a));
  EXPECT_EQ(types.size(), std::size_t(sizes));
  // Sets the structure to what it already is. Nothing looks different afterwards, but all the
  // walls share this type and are affected at once.
  changed([&] { wallType->SetCompoundStructure(wallType->GetCompoundStructure()); });
  // Adds to the same set as before, so a single assembly with a new type would make it larger.
  for (const auto& a : all) types.insert(typeOf(a));
  EXPECT_EQ(types.size(), std::size_t(sizes));
}

}  // namespace
