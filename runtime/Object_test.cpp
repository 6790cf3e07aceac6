#include "runtime/Object.h"
#include <gtest/gtest.h>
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

TEST(Ref, ThrowsWhenNothingIsThere) {
  EXPECT_THROW(Ref<Thing>()->self(), std::exception);
  EXPECT_THROW(Delegate<int>()(1), std::exception);
  EXPECT_THROW(Type().get_FullName(), std::exception);
}

TEST(Delegate, EqualsItsCopiesAlone) {
  int sum = 0;
  const auto add = [&](int i) { sum += i; };
  const Delegate<int> one = add, copy = one, other = add;
  one(2);
  copy(3);
  EXPECT_EQ(sum, 5);
  EXPECT_TRUE(one == copy);
  EXPECT_FALSE(one == other);
}

TEST(Type, KnowsItsClassByTheWholeName) {
  EXPECT_EQ(typeOf<DB::APIObject>().get_FullName(), "Vantrel.Tarsil.DB.APIObject");
  EXPECT_EQ(typeOf<int>().get_FullName(), "int");
  EXPECT_EQ(typeOf<Object>(), typeOf<Object>());
  EXPECT_FALSE(typeOf<Object>() == typeOf<Thing>());
}
