/*
 * Exercises handles, creation functions and inverse attributes against the store that holds the
 * instances. The first tests run through the schema tables: they fill slots with sample values,
 * copy them through getters, setters and creation functions, and compare the slots. The others use
 * the public calls to pin down deletion, attached data, the order and upkeep of inverse lists, and
 * who owns lists and texts. Instances are numbered from 1 in the order of creation, which the
 * expected number lists rely on.
 */
#include <gtest/gtest.h>
#include <algorithm>
#include "ifc/copying.h"
#include "ifc/file.h"
#include "ifc/values/packing.h"

namespace ifc {
namespace {

// Keeps the order of the handles, so that tests can check it; a handle without a value gives 0.
std::vector<std::uint32_t> numbers(const auto& handles) {
  std::vector<std::uint32_t> n;
  for (const auto h : handles) n.push_back(h.GetInstanceNumber());
  return n;
}
using Numbers = std::vector<std::uint32_t>;

// A value that fits the attribute; selects take turns in what they are.
Slot sample(Store& store, const Attribute& a, Kind kind, std::size_t n, Instance& other) {
  switch (kind) {
    case Kind::Real:
      // A quarter is exact in binary, so values can be compared bit by bit, and a value cut to an
      // integer would show.
      return {.real = double(n) + 0.25};
    case Kind::Integer:
      // Ten thousand million does not fit into 32 bits, so a getter or setter that narrows the
      // value is found out.
      return {.integer = 10'000'000'000 + std::int64_t(n)};
    case Kind::Number:
      // A number may be held as an integer or as a real; odd and even n give one of each.
      return n % 2 ? number(std::int32_t(n)) : Slot{.real = double(n)};
    case Kind::Boolean:
      return {.choice = IfcTrue};
    case Kind::Logical:
      return {.choice = IfcUnknown};
    case Kind::Enumeration:
      return {.choice = enumerations[a.type].literals.size()};
    case Kind::String:
      return n % 2 ? store.text("text") : store.text("文字");
    case Kind::Binary:
      return store.text("1011");
    case Kind::Reference:
      return {.instance = &other};
    case Kind::Select: {
      const auto types = selects[a.type].types;
      // One turn more than there are defined types: with two types, n % 3 gives them at 0 and 1
      // and an instance at 2, or unset if the select has no entities.
      const std::size_t turn = n % (types.size() + 1);
      if (turn == types.size()) return selects[a.type].entities.empty() ? unset(kind) : Slot{.instance = &other};
      const DefinedType& type = definedTypes[types[turn]];
      // The inner value is made by the kind of the defined type, so an aggregate type gets a list
      // here.
      return store.typed(types[turn], sample(store, type.asAttribute(), type.kind, n, other));
    }
    case Kind::Aggregate: {
      // The elements use n and n + 1 and so differ in most kinds, which lets an exchanged or
      // repeated element show. In a list of selects they take neighbouring turns.
      const Slot elements[] = {sample(store, a, a.element, n, other), sample(store, a, a.element, n + 1, other)};
      return store.list(elements);
    }
  }
  return {};
}

bool same(Slot a, Slot b, Kind kind, Kind element) {
  // An unset slot has no text or list to follow, so the bits decide: unset equals just the same
  // unset.
  if (!isSet(a, kind) || !isSet(b, kind)) return a.bits == b.bits;
  switch (kind) {
    case Kind::String:
    case Kind::Binary:
      // A copy may keep its text at another address, so the characters count, not the pointers.
      return a.text->view() == b.text->view();
    case Kind::Aggregate:
      return std::ranges::equal(a.list->span(), b.list->span(),
                                [&](Slot x, Slot y) { return same(x, y, element, element); });
    case Kind::Select: {
      const Typed *x = asTyped(a), *y = asTyped(b);
      // At least one side is not a typed value but a reference, and two references are the same if
      // they point to one instance.
      if (!x || !y) return a.bits == b.bits;
      return x->type == y->type && same(x->value, y->value, definedTypes[x->type].kind, definedTypes[x->type].element);
    }
    default:
      return a.bits == b.bits;
  }
}

// Every attribute of every entity, by its getter, its setter and the creation function.
TEST(Handles, ReachEveryAttribute) {
  IfcInstanceFactory file;
  // This vertex serves for each reference, whatever entity the attribute asks for. That works
  // because handles do not test what they refer to.
  Instance& other = instanceOf(file.CreateIfcVertex());
  std::size_t n = 0, created = 0;
  for (EntityId e = 0; e < entityCount; ++e) {
    const auto attributes = entities[e].attributes;
    std::vector<Slot> values, nothing;
    for (const Attribute& a : attributes) {
      // Derived attributes stay unset and are left out of the comparison. The counter runs on
      // across entities, so selects and texts keep changing their form.
      values.push_back(a.derived ? unset(a.kind) : sample(storeOf(file), a, a.kind, ++n, other));
      nothing.push_back(unset(a.kind));
    }
    // The values go straight into the store, past the setters under test, so this instance is an
    // independent standard for both copies.
    Instance& full = storeOf(file).add(storeOf(file).freeNumber(), e, values);
    const auto expectCopy = [&](Instance& copy, const char* how) {
      ASSERT_EQ(copy.entity, e) << entities[e].name;
      for (std::size_t a = 0; a < attributes.size(); ++a)
        EXPECT_TRUE(attributes[a].derived ||
                    same(copy.values()[a], full.values()[a], attributes[a].kind, attributes[a].element))
            << entities[e].name << '.' << attributes[a].name << how;
    };
    // An entity lacks a creation function exactly when it is abstract.
    ASSERT_EQ(copying[e].create == nullptr, entities[e].abstract);
    if (copying[e].create) {
      expectCopy(instanceOf(copying[e].create(file, IfcAnyHandle(&full))), " created");
      ++created;
    }
    Instance& blank = storeOf(file).add(storeOf(file).freeNumber(), e, nothing);
    // The set function of an entity covers its own part, so the loop climbs through the supertypes
    // until the topmost, which is its own super. Without the climb, inherited attributes would
    // stay unset.
    for (EntityId part = e;; part = entities[part].super) {
      copying[part].set(IfcAnyHandle(&full), IfcAnyHandle(&blank));
      if (entities[part].super == part) break;
    }
    expectCopy(blank, " set");
  }
  // Of the 653 entities, 556 can be created; the other 97 are abstract.
  EXPECT_EQ(created, 556u);
}

TEST(Handles, SelectsKnowEveryAlternative) {
  IfcInstanceFactory file;
  // An actor role is no alternative of any select, so each one must refuse it at the end of the
  // loop.
  Instance& other = instanceOf(file.CreateIfcActorRole({}, {}, {}));  // fits none
  for (std::size_t s = 0; s < std::size(selects); ++s) {
    // An attribute made by hand, since sample needs one to find the select by its number. Turns
    // below the count of types give each defined type once.
    const Attribute a{"", Kind::Select, Kind::Real, false, false, std::uint16_t(s), {}, 0, 0};
    for (std::size_t turn = 0; turn < selects[s].types.size(); ++turn) {
      IfcPropertySingleValue_Hnd holder = file.CreateIfcPropertySingleValue({}, {}, {}, {});
      instanceOf(holder).values()[2] = sample(storeOf(file), a, Kind::Select, turn, other);  // a place for any value
      // Asks the given value which alternative it is and makes a new select from the answer, so a
      // wrong question or a wrong constructor changes the type or the value.
      const Selection given = holder.GetNominalValue(), made = askAndMake[s](given);
      EXPECT_EQ(made.type, selects[s].types[turn]);
      EXPECT_EQ(made.IsEqual(given), IfcTrue) << selects[s].name << ' ' << definedTypes[made.type].name;
    }
    for (const Entities e : selects[s].entities) {
      // Takes the last entity of the alternative, not its first, and as many empty slots as the
      // largest entity needs.
      const IfcAnyHandle given(
          &storeOf(file).add(storeOf(file).freeNumber(), e.last, std::vector<Slot>(mostAttributes)));
      EXPECT_EQ(askAndMake[s](Selection(0, given)).IsEqual(Selection(0, given)), IfcTrue) << selects[s].name;
    }
    EXPECT_FALSE(askAndMake[s](Selection(0, IfcAnyHandle(&other))).HasValue());
  }
}

TEST(Handles, NeverTestBeforeTheyAreAsked) {
  IfcInstanceFactory file;
  // A wall goes into a handle for its supertype without losing what it is: the questions below are
  // answered by the instance, not by the type of the handle.
  const IfcWallStandardCase_Hnd wall = file.CreateIfcWallStandardCase({}, {}, "South", {}, {}, {}, {}, "T");
  const IfcRoot_Hnd root = wall;
  EXPECT_TRUE(root.IsIfcWall() && root.IsIfcElement() && !root.IsIfcBeam());
  EXPECT_TRUE(root.IsKindOf(639) && root.IsKindOf(497) && !root.IsKindOf(32));
  EXPECT_EQ(root.GetType(), 640);
  EXPECT_STREQ(root.GetTypeName(), "IFCWALLSTANDARDCASE");
  EXPECT_EQ(root.IsEqual(wall), IfcTrue);

  const IfcProject_Hnd project = root.AsIfcProject();  // it is none
  EXPECT_STREQ(project.GetName().GetText(), "South");  // but has what both have
  // A wall has no phase, so reading gives unset and writing is dropped.
  EXPECT_FALSE(project.GetPhase().HasValue());
  project.SetPhase("ignored");
  EXPECT_STREQ(IfcWall_Hnd(project).GetTag().GetText(), "T");

  const IfcAnyHandle nothing;
  EXPECT_FALSE(nothing.HasValue() || nothing.IsKindOf(497) || nothing.IsSimpleInstance());
  EXPECT_EQ(nothing.GetType(), 653);
  EXPECT_STREQ(nothing.GetTypeName(), "");
  // Two handles to nothing are not equal; there is nothing to compare.
  EXPECT_EQ(nothing.IsEqual(nothing), IfcUnknown);

  const IfcAnyHandle missing(&storeOf(file).missing(77));  // the file only refers to it
  // An instance that is only referred to has a number and counts as a value, but has no entity, so
  // questions about its type find none.
  EXPECT_TRUE(missing.HasValue() && !missing.IsKindOf(497));
  EXPECT_EQ(missing.GetType(), 653);
  EXPECT_EQ(missing.GetInstanceNumber(), 77u);
  EXPECT_EQ(missing.GetInstance()->GetFlagByte(), 0x01);

  IfcInstanceFactory another;
  const auto value = file.CreateIfcPropertySingleValue({}, {}, {}, another.CreateIfcMonetaryUnit({}));
  EXPECT_FALSE(value.GetUnit().HasValue());  // an instance of another file would not outlive it
}

TEST(Handles, ForgetWhatIsDeleted) {
  IfcInstanceFactory file;
  const auto person = file.CreateIfcPerson("a", {}, {}, {}, {}, {}, {}, {});
  const auto both = file.CreateIfcPersonAndOrganization(person, {}, {});
  const IfcActorSelect actor = person;
  // Deleting again, or through a handle to nothing, has no effect.
  person.Delete();
  person.Delete();
  IfcAnyHandle().Delete();
  EXPECT_FALSE(person.HasValue() || person.GetId().HasValue() || actor.IsIfcPerson());
  // The pointer remains usable after deletion, which is what lets other handles find out that the
  // instance is gone.
  EXPECT_TRUE(person.GetInstance()->IsDeleted());
  EXPECT_EQ(person.GetInstanceNumber(), 0u);
  EXPECT_EQ(actor.IsEqual(actor), IfcUnknown);
  person.SetId("b");
  // The relation still stands, but the person it names reads as unset, and the setter above has
  // not brought it back.
  EXPECT_FALSE(both.GetThePerson().HasValue());
  // The count still includes the deleted person.
  EXPECT_EQ(file.GetCount(), 2u);
  EXPECT_TRUE(both.HasValue());
}

// Counts its living objects in the test's own variable, so the test sees when the store destroys
// one.
struct Note : IfcUserData {
  explicit Note(int& alive) : alive(alive) { ++alive; }
  ~Note() override { --alive; }
  int& alive;
};

TEST(Handles, CarryWhatProgramsAttach) {
  int alive = 0;
  {
    IfcInstanceFactory file;
    const auto vertex = file.CreateIfcVertex(), other = file.CreateIfcVertex();
    auto* note = new Note(alive);
    vertex.SetUserData(note);
    EXPECT_EQ(IfcAnyHandle(vertex).GetUserData(), note);
    EXPECT_EQ(other.GetUserData(), nullptr);
    // Setting the same data again must not destroy it, although a former one normally is
    // destroyed.
    vertex.SetUserData(vertex.GetUserData());
    EXPECT_EQ(alive, 1);
    // The new note raises the count to 2 and the end of the former one brings it back to 1.
    vertex.SetUserData(new Note(alive));
    EXPECT_EQ(alive, 1);
    vertex.SetUserData(nullptr);
    EXPECT_EQ(alive, 0);
    vertex.SetUserData(new Note(alive));
    other.SetUserData(new Note(alive));
    // Deletion hides the note but does not destroy it; both notes live until the file goes at the
    // end of the block.
    other.Delete();
    EXPECT_EQ(other.GetUserData(), nullptr);
    EXPECT_EQ(alive, 2);
  }
  EXPECT_EQ(alive, 0);
}

TEST(InverseAttributes, FollowTheirForwardOnes) {
  IfcInstanceFactory file;
  const auto wall = [&] { return file.CreateIfcWall({}, {}, {}, {}, {}, {}, {}, {}); };
  const IfcWall_Hnd a = wall(), b = wall();                                  // #1, #2
  const auto first = file.CreateIfcRelVoidsElement({}, {}, {}, {}, a, {});   // #3
  const auto second = file.CreateIfcRelVoidsElement({}, {}, {}, {}, a, {});  // #4
  EXPECT_EQ(numbers(a.GetHasOpenings()), (Numbers{4, 3}));                   // newest first
  first.SetRelatingBuildingElement(a);                                       // no change, no new place
  EXPECT_EQ(numbers(a.GetHasOpenings()), (Numbers{4, 3}));
  // Moves the opening: it leaves the list of a and enters that of b without any call on the walls.
  second.SetRelatingBuildingElement(b);
  EXPECT_EQ(numbers(a.GetHasOpenings()), Numbers{3});
  EXPECT_EQ(numbers(b.GetHasOpenings()), Numbers{4});
  first.Delete();
  EXPECT_FALSE(a.GetHasOpenings().HasValue());  // unset, not empty
  second.Mark();                                // as if it were made for an answer
  EXPECT_FALSE(b.GetHasOpenings().HasValue());

  const auto exponents = file.CreateIfcDimensionalExponents(1, 0, 0, 0, 0, 0, 0);
  exponents.Mark();
  file.CreateIfcContextDependentUnit(exponents, {}, {});
  EXPECT_EQ(exponents.GetInstance()->GetFlagByte(), 0);  // now it is used

  const auto group = file.CreateIfcGroup({}, {}, {}, {}, {});
  EXPECT_FALSE(group.GetIsGroupedBy().HasValue());
  file.CreateIfcRelAssignsToGroup({}, {}, {}, {}, {}, {}, group);
  // This inverse attribute gives a single instance, not a list; of two relations the newest
  // answers.
  const auto newest = file.CreateIfcRelAssignsToGroup({}, {}, {}, {}, {}, {}, group);
  EXPECT_EQ(group.GetIsGroupedBy().IsEqual(newest), IfcTrue);
}

TEST(InverseAttributes, OfListsArePairedByPosition) {
  IfcInstanceFactory file;
  const auto wall = [&] { return file.CreateIfcWall({}, {}, {}, {}, {}, {}, {}, {}); };
  const IfcWall_Hnd a = wall(), b = wall();
  const auto space = file.CreateIfcSpace({}, {}, {}, {}, {}, {}, {}, {}, {}, {}, {});
  const auto grid = file.CreateIfcGrid({}, {}, {}, {}, {}, {}, {}, {}, {}, {});
  // One list names four elements, and each place in it makes its own entry in the inverse list of
  // the element named there.
  const auto contains = file.CreateIfcRelContainedInSpatialStructure({}, {}, {}, {}, {a, b, space, grid}, space);
  EXPECT_EQ(a.GetContainedInStructure().GetCount(), 1u);
  EXPECT_EQ(grid.GetContainedInStructure().GetCount(), 1u);  // another relation of the same attribute
  contains.SetRelatedElements({b, b});
  EXPECT_EQ(a.GetContainedInStructure().GetCount(), 0u);
  EXPECT_EQ(b.GetContainedInStructure().GetCount(), 2u);  // one for each place
  contains.SetRelatedElements({b});
  EXPECT_EQ(b.GetContainedInStructure().GetCount(), 1u);
  // The list read from the relation is set on it again: the old entries must go and the new ones
  // come without a loss or a double.
  contains.SetRelatedElements(contains.GetRelatedElements());
  EXPECT_EQ(b.GetContainedInStructure().GetCount(), 1u);
  contains.SetRelatedElements({});
  EXPECT_FALSE(b.GetContainedInStructure().HasValue() || grid.GetContainedInStructure().HasValue());

  const auto item = file.CreateIfcPlanarExtent({}, {});
  const auto layer = file.CreateIfcPresentationLayerAssignment({}, {}, {IfcLayeredItem(item)}, {});
  EXPECT_EQ(numbers(item.GetLayerAssignments()), Numbers{layer.GetInstanceNumber()});  // through a select
  // Made before the list is cleared, the iterator goes on with what it was given, while the layer
  // and the inverse attribute already show the change.
  IfcItSet<IfcLayeredItem> items(layer.GetAssignedItems());
  layer.SetAssignedItems({});
  EXPECT_TRUE(items.Find(item) && items.GetValue().GetInstanceBase() == item.GetInstance());
  EXPECT_FALSE(item.GetLayerAssignments().HasValue());
}

// One context is named by every representation of a large model. Editing must not search its list each time.
TEST(InverseAttributes, OfMuchUsedInstancesAreEditedQuickly) {
  IfcInstanceFactory file;
  const auto context = file.CreateIfcRepresentationContext({}, {}), other = file.CreateIfcRepresentationContext({}, {});
  std::vector<IfcRepresentation_Hnd> all;
  for (int i = 0; i < 100'000; ++i) all.push_back(file.CreateIfcRepresentation(context, {}, {}, {}));
  Numbers expected;
  // New entries go to the front, so the oldest stand at the far end, where a search from the front
  // takes longest. Every fifth stays, which is 20,000 of 100,000, and inserting at the front
  // builds the same newest-first order.
  for (std::size_t i = 0; i < all.size(); ++i)  // from the far end of the list
    if (i % 5) all[i].SetContextOfItems(other);
    else expected.insert(expected.begin(), all[i].GetInstanceNumber());
  EXPECT_EQ(numbers(context.GetRepresentationsInContext()), expected);
  EXPECT_EQ(other.GetRepresentationsInContext().GetCount(), 80'000u);
  // A fifth of them already name this context and must stay as they are; the others come back from
  // the other one.
  for (const auto& r : all) r.SetContextOfItems(context);
  for (const auto& r : all) r.SetContextOfItems({});
  EXPECT_FALSE(context.GetRepresentationsInContext().HasValue() || other.GetRepresentationsInContext().HasValue());
  // A list that has been emptied must still take new entries.
  all[7].SetContextOfItems(context);
  EXPECT_EQ(numbers(context.GetRepresentationsInContext()), Numbers{all[7].GetInstanceNumber()});
}

TEST(Creation, StoresCopies) {
  IfcInstanceFactory file;
  const auto wall = file.CreateIfcWall("2O2Fr$t4X7Zf8NOew3FNr2", {}, "abc", {}, {}, {}, {}, {});
  EXPECT_EQ(wall.GetInstanceNumber(), 1u);
  EXPECT_EQ(wall.GetInstance()->GetMemSize(), 118u);

  EXPECT_EQ(file.CreateIfcCartesianPoint({0.0, 1.5, -2.0}).GetInstance()->GetMemSize(), 144u);

  // Three handles without a value still take three places in the list.
  IfcList<IfcCartesianPoint_Hnd> points{{}, {}, {}};
  const auto line = file.CreateIfcPolyline(points);
  EXPECT_EQ(line.GetInstance()->GetMemSize(), 152u);
  // The list belongs to the caller; the line keeps its own three places.
  points.Add({});
  EXPECT_EQ(line.GetPoints().GetCount(), 3u);

  IfcPropertySingleValue_Hnd p = file.CreateIfcPropertySingleValue("Width", {}, IfcPositiveLengthMeasure(2.5), {});
  // Many copies share what one attribute holds. Overwriting them must change the copies and leave
  // the attribute alone.
  std::vector<IfcIdentifier> names(400, p.GetName());
  std::vector<IfcValue> values(400, p.GetNominalValue());
  for (IfcIdentifier& name : names) name = "other";
  for (IfcValue& value : values) value = IfcLabel("other");
  // GetPoints hands out a list of its own, so adding to it does not reach the line.
  line.GetPoints().Add({});
  EXPECT_STREQ(p.GetName().GetText(), "Width");
  EXPECT_EQ(p.GetNominalValue().GetIfcPositiveLengthMeasure().GetValue(), 2.5);
  EXPECT_EQ(line.GetPoints().GetCount(), 3u);

  const auto row = [&](const char* name, const IfcValue& value) {
    return file.CreateIfcTableRow({IfcLabel(name), value}, true);
  };
  const auto a = row("a", IfcReal(1)), b = row("b", IfcCountMeasure(3));
  const auto table = file.CreateIfcTable("T1", {a, b});
  EXPECT_EQ(table.GetInstance()->GetMemSize(), 108u);
  EXPECT_EQ(a.GetInstance()->GetMemSize(), 143u);
  EXPECT_EQ(b.GetInstance()->GetMemSize(), 143u);
  // Setting the rows anew also takes the table away from a, which is no longer named.
  table.SetRows({b});
  EXPECT_FALSE(a.GetOfTable().HasValue());
  EXPECT_EQ(b.GetOfTable().IsEqual(table), IfcTrue);
}

TEST(Handles, ShareTheTextsOfTheirInstances) {
  auto file = std::make_unique<IfcFile>();
  const auto firm = file->CreateIfcOrganization({}, "a name that no small buffer holds", {}, {}, {});
  const auto person = file->CreateIfcPerson({}, {}, {}, {"middle"}, {}, {}, {}, {});
  const auto property = file->CreateIfcPropertySingleValue("n", {}, IfcLabel("value"), {});
  // The handles that gave these pointers are temporaries, gone at the end of each line. The texts
  // stay readable because the instances hold them too.
  const char* const name = firm.GetName().GetText();
  const char* const middle = person.GetMiddleNames()[0].GetText();
  const char* const value = property.GetNominalValue().GetIfcLabel().GetText();
  EXPECT_STREQ(name, "a name that no small buffer holds");
  EXPECT_STREQ(middle, "middle");
  EXPECT_STREQ(value, "value");
  EXPECT_EQ(firm.GetName().GetText(), name);

  // Keeps the first text while the attribute moves on, so replacing a text must not free it as
  // long as a label holds it.
  const IfcLabel kept = firm.GetName();
  for (int n = 0; n < 3; ++n) {
    firm.SetName("another");
    EXPECT_STREQ(firm.GetName().GetText(), "another");
  }
  const IfcLabel last = firm.GetName();
  file.reset();
  // The same address as before, after the file is gone: the label shares the text instead of
  // having copied it.
  EXPECT_EQ(kept.GetText(), name);
  EXPECT_STREQ(last.GetText(), "another");
}

}  // namespace
}  // namespace ifc
