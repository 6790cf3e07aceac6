#include "runtime/Object.h"
#include <gtest/gtest.h>
#include <functional>
#include <string>
#include "runtime/Delegate.h"
#include "runtime/Type.h"

using namespace Vantrel::Tarsil;

namespace {
int alive = 0;
struct Thing : Object {
  Thing() { ++alive; }
  ~Thing() override { --alive; }
  Ref<Thing> self() { return Ref(this); }
};
struct Other : Thing {};
}

TEST(Ref, KeepsItsObjectAndLeavesThoseOnTheStackAlone) {
  Ref<Object> any;
  {
    const Ref<Thing> thing = New<Other>();
    any = thing;
    EXPECT_TRUE(as<Other>(any));
    EXPECT_FALSE(as<DB::APIObject>(any));
    EXPECT_EQ(Ref<Object>(thing->self()), any);
  }
  EXPECT_EQ(alive, 1);
  any = nullptr;
  EXPECT_EQ(alive, 0);
  Thing here;
  { const Ref<Thing> passing = here.self(); }
  EXPECT_EQ(alive, 1);
}

TEST(RefDeathTest, DoesNotOutliveAnObjectOnTheStack) {
  Ref<Thing> thing;
  EXPECT_DEATH(
      {
        Thing here;
        thing = here.self();
      },
      "A Ref still leads to an object");
}

TEST(Ref, ThrowsWhenNothingIsThere) {
  const auto missing = [](auto f) -> std::string {
    try {
      f();
    } catch (const std::exception& x) { return x.what(); }
    return "";
  };
  EXPECT_EQ(missing([] { Ref<Thing>()->self(); }), "A null reference was used: there is no Thing.");
  EXPECT_EQ(missing([] { Delegate<int>()(1); }), "A null reference was used: there is no Delegate.");
  EXPECT_EQ(missing([] { (void)Type().get_FullName(); }), "A null reference was used: there is no Type.");
}

namespace {
struct Listener {
  int sum = 0;
  void hear(int i) { sum += i; }
};
void hear(int) {}
void ignore(int) {}
}

TEST(Delegate, EqualsThoseOfEqualFunctions) {
  using D = Delegate<int>;
  Listener listener, other;
  using Whole = std::conditional_t<CLEARS_GAPS, int, long>;  // the first leaves a gap
  const auto to = [](Listener& l, double factor) {
    return [&l, factor, i = Whole(3)](int j) { l.hear(int(factor * i * j)); };
  };
  const auto member = [](Listener& l) { return std::bind_front(&Listener::hear, &l); };
  const Ref<Thing> thing = New<Thing>();
  const auto holding = [](const Ref<Thing>& t) { return [i = 3, t, j = 'j'](int) {}; };
  const std::string name = "a text has a place of its own";
  const auto rich = [name](int) {};
  const D kept = rich, copy = kept;
  const struct {
    D a, b;
    bool equal;
  } cases[] = {
      {hear, hear, true},
      {hear, ignore, false},
      {[](int) {}, [](int) {}, false},
      {to(listener, 1), to(listener, 1), true},
      {to(listener, 1), to(other, 1), false},
      {to(listener, 1), to(listener, 2), false},
      {member(listener), member(listener), true},
      {member(listener), member(other), false},
      {holding(thing), holding(thing), true},
      {holding(thing), holding(New<Thing>()), false},
      {rich, rich, false},
      {kept, copy, true},
      {hear, nullptr, false},
      {nullptr, nullptr, true},
  };
  for (const auto& c : cases) EXPECT_EQ(c.a == c.b, c.equal) << &c - cases;
  cases[3].a(2);
  EXPECT_EQ(listener.sum, 6);
}

TEST(Type, KnowsItsClassByTheWholeName) {
  EXPECT_EQ(typeOf<DB::APIObject>().get_FullName(), "Vantrel.Tarsil.DB.APIObject");
  EXPECT_EQ(typeOf<int>().get_FullName(), "int");
  EXPECT_EQ(typeOf<Object>(), typeOf<Object>());
  EXPECT_FALSE(typeOf<Object>() == typeOf<Thing>());
}
