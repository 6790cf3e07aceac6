#include "runtime/TypedCollections.h"
#include <gtest/gtest.h>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace Sample {

struct Room : Object {
  int id;
  explicit Room(int id) : id(id) {}
  int orderInSets() const { return id; }
  int CompareTo(const Ref<Room>& o) const { return o->id < id ? -1 : o->id > id; }
};
class RoomSet : public TypedSet<RoomSet, Room, ById> {};
class RoomList : public TypedSet<RoomList, Room, ByComparison> {};
class ThingSet : public TypedSet<ThingSet, Room, ByAge> {};
class RoomArray : public TypedArray<RoomArray, Room> {};
class RoomArrayArray : public TypedArray<RoomArrayArray, RoomArray> {};
class Measures : public TypedArray<Measures, double> {};
class RoomMap : public TypedMap<RoomMap, String, Room, ByText> {};

// A live view of a list that somebody else keeps.
class Tenants : public RoomMap {
  const std::map<String, int>& list_;
  void renew() override {
    std::map<String, Ref<Room>, ByText> now;
    for (const auto& [name, id] : list_) now.insert({name, New<Room>(id)});
    show(std::move(now));
  }
public:
  explicit Tenants(const std::map<String, int>& list) : list_(list) {}
};

static std::string ids(auto&& rooms) {
  std::string text;
  for (const Ref<Room>& r : rooms) text += r ? std::to_string(r->id) : "-";
  return text;
}

template<class X> static std::string refusal(auto f) {
  try {
    f();
  } catch (const X& x) { return x.get_FunctionId().get_Function() + " " + x.get_Message(); }
  return "nothing was thrown";
}

TEST(TypedCollections, ASetHoldsEachMemberOnceAndInItsOrder) {
  const auto fill = [](auto set) {
    const auto two = New<Room>(2), one = New<Room>(1);
    EXPECT_TRUE(set->Insert(two) && set->Insert(one) && set->Insert(nullptr));
    EXPECT_FALSE(set->Insert(two) || set->Insert(nullptr));
    set->Insert(New<Room>(1));
    const std::string forward = ids(set), back = ids(set->ReverseIterator());
    EXPECT_EQ(back, std::string(forward.rbegin(), forward.rend()));
    EXPECT_EQ(set->Erase(one), 1);
    EXPECT_EQ(set->Erase(one), 0);
    return forward;
  };
  EXPECT_EQ(fill(New<RoomSet>()), "-12");
  EXPECT_EQ(fill(New<RoomList>()), "-21");
  EXPECT_EQ(fill(New<ThingSet>()), "-211") << "these are told apart by identity";
}

// "for (x : *wall->get_Things())": the loop keeps what nobody else holds.
TEST(TypedCollections, LastAsLongAsALoopOverThem) {
  const auto made = [] {
    const auto rooms = New<RoomSet>();
    for (const int id : {1, 2, 3}) rooms->Insert(New<Room>(id));
    return rooms;
  };
  std::string found;
  for (const Ref<Room>& r : *made()) found += std::to_string(r->id);
  for (auto& r : made()) found += std::to_string(r->id);
  EXPECT_EQ(found, "123123");
  EXPECT_THROW(*Ref<RoomSet>(), std::exception);
}

TEST(TypedCollections, AnArrayKeepsItsPlaces) {
  const auto rooms = New<RoomArray>();
  for (int id : {1, 2, 3}) rooms->Append(New<Room>(id));
  rooms->Insert(New<Room>(4), 3);
  rooms->Insert(New<Room>(0), 0);
  rooms->set_Item(1, nullptr);
  EXPECT_EQ(ids(rooms), "0-234");
  EXPECT_EQ(ids(rooms->ReverseIterator()), "432-0");
  const char* outside = "The index is outside of the range of permitted values for this collection.";
  for (int index : {-1, 5}) {
    EXPECT_EQ(refusal<ArgumentException>([&] { rooms->get_Item(index); }),
              "Sample::RoomArray::Item::get " + std::string(outside) + "\nParameter name: index");
    EXPECT_EQ(refusal<ArgumentException>([&] { rooms->set_Item(index, nullptr); }),
              "Sample::RoomArray::Item::set index is out of range\nParameter name: index");
  }
  EXPECT_THROW(rooms->Insert(nullptr, 6), ArgumentException);
  EXPECT_EQ(rooms->get_Size(), 5);

  const std::vector<Ref<Room>> copy(begin(rooms), end(rooms));
  EXPECT_EQ(ids(copy), ids(rooms));
  EXPECT_EQ(std::count(begin(rooms), end(rooms), rooms->get_Item(2)), 1) << "algorithms take them, too";

  const auto outer = New<RoomArrayArray>();
  outer->Append(rooms);
  rooms->Append(New<Room>(5));
  EXPECT_EQ(ids(outer->get_Item(0)), "0-2345") << "arrays in arrays are held, not copied";

  Measures numbers;
  double width = 2.5;
  numbers.Append(width);
  width = 3;
  EXPECT_EQ(numbers.get_Item(0), 2.5);
}

TEST(TypedCollections, AMapKeepsTheFirstValueUnlessTold) {
  const auto map = New<RoomMap>();
  EXPECT_TRUE(map->Insert("b", New<Room>(1)));
  EXPECT_FALSE(map->Insert("b", New<Room>(2)));
  EXPECT_EQ(map->get_Item("b")->id, 1);
  map->set_Item("b", New<Room>(3));
  map->set_Item("a", New<Room>(4));
  EXPECT_EQ(ids(map), "43");
  const auto it = map->ReverseIterator();
  EXPECT_TRUE(it->MoveNext());
  EXPECT_EQ(it->get_Key(), String("b"));
  EXPECT_EQ(refusal<InvalidOperationException>([&] { map->get_Item("c"); }), "Sample::RoomMap::Item::get ");
  EXPECT_EQ(map->Erase("a"), 1);
  EXPECT_FALSE(map->Contains("a"));
}

TEST(TypedCollections, AReadOnlyOneAnswersButRefusesEveryChangeFirst) {
  const auto rooms = New<RoomArray>();
  const auto set = New<RoomSet>();
  const auto map = New<RoomMap>();
  rooms->Append(New<Room>(1));
  rooms->set_IsReadOnlyInternal(true);
  set->set_IsReadOnlyInternal(true);
  map->set_IsReadOnlyInternal(true);
  EXPECT_EQ(ids(rooms), "1");
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"RoomArray::Clear", [&] { rooms->Clear(); }},
      {"RoomArray::Append", [&] { rooms->Append(nullptr); }},
      {"RoomArray::Insert", [&] { rooms->Insert(nullptr, 99); }},
      {"RoomArray::Item::set", [&] { rooms->set_Item(-1, nullptr); }},
      {"RoomSet::Insert", [&] { set->Insert(nullptr); }},
      {"RoomSet::Erase", [&] { set->Erase(nullptr); }},
      {"RoomMap::Insert", [&] { map->Insert("a", nullptr); }},
      {"RoomMap::Item::set", [&] { map->set_Item("a", nullptr); }},
      {"RoomMap::Erase", [&] { map->Erase("a"); }},
  };
  for (const auto& [member, change] : changes)
    EXPECT_EQ(refusal<InvalidOperationException>(change),
              "Sample::" + std::string(member) + " Collection is read-only");
}

TEST(TypedCollections, AnIteratorNoticesAChange) {
  const auto rooms = New<RoomSet>();
  const auto it = rooms->ForwardIterator();
  EXPECT_FALSE(it->MoveNext());
  EXPECT_EQ(refusal<InvalidOperationException>([&] { it->get_Current(); }), "Sample::RoomSetIterator::Current::get ");
  const auto one = New<Room>(1), two = New<Room>(2);
  rooms->Insert(one);
  rooms->Insert(two);
  EXPECT_TRUE(it->MoveNext()) << "it had not begun yet";
  rooms->Insert(one);
  EXPECT_EQ(it->get_Current(), one) << "what is there already changes nothing";
  rooms->Erase(one);
  EXPECT_THROW(it->get_Current(), InvalidOperationException);
  EXPECT_THROW(it->MoveNext(), InvalidOperationException);
  it->Reset();
  EXPECT_TRUE(it->MoveNext());
  EXPECT_EQ(it->get_Current(), two);
  EXPECT_FALSE(it->MoveNext());
  EXPECT_FALSE(it->MoveNext());
  EXPECT_THROW(it->get_Current(), InvalidOperationException);
  EXPECT_THROW(
      {
        for (const Ref<Room>& r : rooms) rooms->Insert(New<Room>(r->id + 1));
      },
      InvalidOperationException);
  const auto last = rooms->ForwardIterator();
  last->MoveNext();
  rooms->Dispose();
  EXPECT_THROW(last->get_Current(), InvalidOperationException);
  EXPECT_TRUE(rooms->get_IsEmpty());
}

TEST(TypedCollections, ALiveViewShowsWhatIsThereNow) {
  std::map<String, int> list{{"Ada", 1}, {"Bo", 2}};
  const auto tenants = New<Tenants>(list);
  const auto it = tenants->ForwardIterator();
  EXPECT_TRUE(it->MoveNext());
  list["Ada"] = 3;
  EXPECT_EQ(tenants->get_Size(), 2);
  EXPECT_EQ(as<Room>(it->get_Current())->id, 3);
  list.erase("Bo");
  EXPECT_FALSE(tenants->Contains("Bo"));
  EXPECT_THROW(it->MoveNext(), InvalidOperationException);
}

}  // namespace Sample
