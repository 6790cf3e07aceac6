// Somebody who calls any public member with anything: with what he has met so far, with null, with impossible numbers,
// texts and enumerations. The members come from the headers: see fuzz/members.awk.
#pragma once
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <tuple>
#include <vector>
#include "runtime/BuiltIn.h"
#include "runtime/Delegate.h"
#include "runtime/Guid.h"
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil {

class Caller;

// One entry of the list that Members fills. An empty call marks a member with a parameter that
// nobody can make, so look before calling it.
struct Member {
  std::string name;
  std::function<bool(Caller&)> call;  // false: there is nothing to call it on
};

template<class T> struct Any;  // one of anything; with a get that cannot be called for what nobody can make

// Carries what the calls share. Arguments come from Any, which finds objects here; results and
// what handlers are given go back through keep, so later calls work on what earlier ones gave.
class Caller {
  std::vector<Ref<Object>> met_;
  int depth_ = 0;  // of members that are called while others run
public:
  // The choices draw from this one generator, so a seed repeats a run only while the draws keep
  // their number and order.
  std::mt19937 random;
  // Called by whoever was given a function, as handlers are.
  std::function<void(Caller&)> answer;

  // n must be above zero, as the remainder of a division by zero is undefined.
  int pick(int n) { return int(random() % unsigned(n)); }
  bool isOne(int of) { return pick(of) == 0; }

  // Null is dropped. Once 6000 are held, a newcomer takes the place of a random one, so the list
  // stops growing but still changes.
  void meet(const Ref<Object>& thing) {
    constexpr std::size_t kMost = 6000;
    if (!thing) return;
    if (met_.size() < kMost) met_.push_back(thing);
    else met_[random() % kMost] = thing;
  }

  // Null: he has met none yet.
  template<class T> Ref<T> find() {
    // Starts at a random place and goes round once, so a fitting object is found if there is one.
    // With five met and first = 3, it looks at 3, 4, 0, 1, 2.
    const std::size_t count = met_.size(), first = count ? random() % count : 0;
    for (std::size_t i = 0; i < count; ++i)
      if (const auto found = as<std::remove_const_t<T>>(met_[(first + i) % count])) return found;
    return nullptr;
  }
  // Handlers call members, which may call handlers again. At depth 0 and 1 this runs answer, at 2
  // it returns, so the nesting ends. The answer must have been set, since an empty std::function
  // throws.
  void answerSomebody() {
    constexpr int kDeepest = 2;
    if (depth_ >= kDeepest) return;
    // Lowers the depth also when answer throws; otherwise two exceptions would silence all later
    // handlers.
    const struct Deeper {
      int& depth;
      ~Deeper() { --depth; }
    } deeper{++depth_};
    answer(*this);
  }

  // What a member gives.
  template<class T> void keep(const Ref<T>& thing) {
    // References to what is no Object are let go. The const is taken off because met_ holds
    // objects that can be changed.
    if constexpr (As<std::remove_const_t<T>, Object>) meet(as<Object>(as<std::remove_const_t<T>>(thing)));
  }
  template<class T> void keep(const std::vector<T>& things) {
    for (const auto& thing : things) keep(thing);
  }
  template<class T, class... More> void keep(const std::set<T, More...>& things) {
    for (const auto& thing : things) keep(thing);
  }
  template<class K, class T, class... More> void keep(const std::map<K, T, More...>& things) {
    for (const auto& [key, thing] : things) keep(key), keep(thing);
  }
  // Takes what the overloads above do not, such as numbers and texts, so callers may hand over a
  // result without asking for its type.
  template<class T> void keep(const T&) {}
};

// --- anything

int anyValue(Caller& c, DB::BuiltInParameter);
int anyValue(Caller& c, DB::BuiltInCategory);
int anyValue(Caller& c, DB::BuiltInParameterGroup);
int anyValue(Caller& c, DB::ParameterType);
// For enumerations without an overload of their own, which the compiler would prefer to this
// template. The values that enumInfo knows from -10 to 499 are gathered once for each type; with
// none it is 0, 1, 2, so pick never gets zero.
template<class E> int anyValue(Caller& c, E) {
  static const std::vector<int> known = [] {
    std::vector<int> values;
    if constexpr (requires { enumInfo(E()); })
      for (int i = -10; i < 500; ++i)
        if (enumInfo(E()).find(i)) values.push_back(i);
    if (values.empty()) values = {0, 1, 2};
    return values;
  }();
  return known[std::size_t(c.pick(int(known.size())))];
}
double anyNumber(Caller& c);
int anyCount(Caller& c);
std::string anyText(Caller& c);
DB::ElementId anyId(Caller& c);

// False where Any is only declared, as it is for a type that has no specialization and no default
// constructor. Only the declaration of get counts, not whether its body compiles.
template<class T> concept CanBeMade = requires(Caller& c) { Any<T>::get(c); };

// The fallback for what can be made from nothing. The specializations below are closer matches and
// win, even though strings and containers have default constructors too.
template<class T>
requires std::is_default_constructible_v<T>
struct Any<T> {
  static T get(Caller& c) {
    // Must come before the integers, as bool counts as one of them.
    if constexpr (std::is_same_v<T, bool>) return c.isOne(2);
    else if constexpr (std::is_enum_v<T>) return T(c.isOne(20) ? 77 : anyValue(c, T()));
    else if constexpr (std::is_floating_point_v<T>) return T(anyNumber(c));
    else if constexpr (std::is_integral_v<T>) return T(anyCount(c));
    else if constexpr (requires { T().get_Z(); } && std::is_constructible_v<T, double, double, double>) {
      // Named first, because the order in which a call's arguments are evaluated is left open, and
      // x, y and z could swap their draws between compilers.
      const double x = anyNumber(c), y = anyNumber(c), z = anyNumber(c);
      return c.isOne(30) ? T() : T(x, y, z);
    } else if constexpr (requires { T().get_V(); } && std::is_constructible_v<T, double, double>) {
      const double u = anyNumber(c), v = anyNumber(c);
      return T(u, v);
    } else return T();
  }
};
template<> struct Any<std::string> {
  static std::string get(Caller& c) { return anyText(c); }
};
template<> struct Any<String> {
  static String get(Caller& c) { return c.isOne(20) ? String() : String(anyText(c)); }
};
template<> struct Any<const char*> {
  // Literals outlive the call; a pointer into the string from anyText would not.
  static const char* get(Caller& c) { return c.isOne(2) ? "" : "Any"; }
};
template<> struct Any<DB::ElementId> {
  static DB::ElementId get(Caller& c) { return anyId(c); }
};
template<class T> struct Any<Ref<T>> {
  // Null comes once in twenty times on purpose, and also when nothing of this kind has been met.
  static Ref<T> get(Caller& c) {
    if (c.isOne(20)) return nullptr;
    if constexpr (requires { c.find<T>(); }) return c.find<T>();
    else return nullptr;
  }
};
template<class C> struct AnyOfThem {  // a container
  static C get(Caller& c) {
    C all;
    // Where the elements cannot be made the container stays empty, so a member that takes it can
    // still be called. Otherwise up to four go in; a set or map may end with fewer, as equal keys
    // fall together.
    if constexpr (CanBeMade<typename C::value_type>)
      for (int n = c.pick(5); n > 0; --n) all.insert(all.end(), Any<typename C::value_type>::get(c));
    return all;
  }
};
template<class T> struct Any<std::vector<T>> : AnyOfThem<std::vector<T>> {};
template<class T, class... More> struct Any<std::set<T, More...>> : AnyOfThem<std::set<T, More...>> {};
template<class K, class T> struct Any<std::pair<K, T>> {
  static std::pair<K, T> get(Caller& c) {
    // A map's own pairs have a const key, for which the plain type is made here.
    auto key = Any<std::remove_const_t<K>>::get(c);
    return {std::move(key), Any<T>::get(c)};
  }
};
template<class K, class T, class... More> struct Any<std::map<K, T, More...>> : AnyOfThem<std::map<K, T, More...>> {};
template<class T> struct Any<std::optional<T>> {
  static std::optional<T> get(Caller& c) { return c.isOne(4) ? std::nullopt : std::optional<T>(Any<T>::get(c)); }
};
template<class... A> struct Any<Delegate<A...>> {
  static Delegate<A...> get(Caller& c) {
    if (c.isOne(10)) return nullptr;
    // Holds the caller by reference, so the caller must outlive whatever stores this handler. What
    // the handler is given is kept first, so the members called next can already find it.
    return [&c](A... given) {
      (c.keep(given), ...);
      c.answerSomebody();
    };
  }
};
template<class R, class... A> struct Any<std::function<R(A...)>> {
  static std::function<R(A...)> get(Caller& c) {
    if (c.isOne(10)) return nullptr;
    return [&c](A... given) -> R {
      (c.keep(given), ...);
      c.answerSomebody();
      // Drawn after the other members have run, so it may be an object that they have just given.
      if constexpr (!std::is_void_v<R>) return Any<std::decay_t<R>>::get(c);
    };
  }
};

// --- the members of a class

template<class R, class Function, class... A> void callWith(Caller& c, Function f) {
  // Holds the arguments until the call is over, so that a parameter taken by reference has
  // something to refer to. The braces make them from left to right, which keeps the draws in
  // order.
  std::tuple<std::decay_t<A>...> given{Any<std::decay_t<A>>::get(c)...};
  // For a parameter int& the cast gives the tuple's own element, which the member can write to;
  // one taken by value is moved out of the tuple.
  const auto call = [&](auto&... a) -> R { return f(static_cast<A&&>(a)...); };
  if constexpr (std::is_void_v<R>) std::apply(call, given);
  else c.keep(std::apply(call, given));
}

// Turns the members of one class into entries named "Class.member". It adds to a list that belongs
// to somebody else and must outlive it.
template<class C> class Members {
  const std::string of_;
  std::vector<Member>& all_;

  // Objects are looked up among those met, and the call gives false when there is none; values are
  // made afresh for each call. A class that is neither an Object nor can be made gets no entry
  // here.
  template<class F, class R, class... A> void addMember(const char* name, F f) {
    constexpr bool canBeCalled = (CanBeMade<std::decay_t<A>> && ...);
    if constexpr (!canBeCalled) all_.push_back({of_ + '.' + name, nullptr});
    else if constexpr (As<C, Object>)
      all_.push_back({of_ + '.' + name, [f](Caller& c) {
                        const Ref<C> self = c.find<C>();
                        if (!self) return false;
                        callWith<R, FunctionRef<R(A...)>, A...>(
                            c, [&](A... a) -> R { return ((*self).*f)(std::forward<A>(a)...); });
                        return true;
                      }});
    else if constexpr (CanBeMade<C>)
      all_.push_back({of_ + '.' + name, [f](Caller& c) {
                        C self = Any<C>::get(c);
                        callWith<R, FunctionRef<R(A...)>, A...>(
                            c, [&](A... a) -> R { return (self.*f)(std::forward<A>(a)...); });
                        return true;
                      }});
  }
public:
  Members(std::string of, std::vector<Member>& all) : of_(std::move(of)), all_(all) {}

  // B may be a base of C, since the address of an inherited member has the base's type.
  template<class B, class R, class... A> void take(const char* name, R (B::*f)(A...)) {
    addMember<decltype(f), R, A...>(name, f);
  }
  template<class B, class R, class... A> void take(const char* name, R (B::*f)(A...) const) {
    addMember<decltype(f), R, A...>(name, f);
  }
  // Static members arrive as plain function pointers and need no object, so their calls give true
  // even when nothing has been met.
  template<class R, class... A> void take(const char* name, R (*f)(A...)) {
    if constexpr ((CanBeMade<std::decay_t<A>> && ...))
      all_.push_back({of_ + '.' + name, [f](Caller& c) {
                        callWith<R, R (*)(A...), A...>(c, f);
                        return true;
                      }});
    else all_.push_back({of_ + '.' + name, nullptr});
  }
  template<class F> void add(const char* name, F f) { take(name, f); }

  // F is a function type such as void(int, String). The null pointer only carries it, so that make
  // can read the parameter types from it; nobody calls it.
  template<class F> void makes() { make(static_cast<F*>(nullptr)); }
  template<class... A> void make(void (*)(A...)) {
    // An abstract class or one without such a public constructor gets no entry, not even an empty
    // one. What is made goes through keep, and so becomes something to call members on.
    if constexpr (As<C, Object> && std::is_constructible_v<C, A...> && (CanBeMade<std::decay_t<A>> && ...))
      all_.push_back({"New " + of_, [](Caller& c) {
                        const auto make = [](A... a) { return New<C>(std::forward<A>(a)...); };
                        callWith<Ref<C>, decltype(make), A...>(c, make);
                        return true;
                      }});
  }
};

// Those of a set, an array or a map, and of what walks through it.
template<class C> void listEntries(const std::string& name, std::vector<Member>& all) {
  Members<C> own(name, all);
  own.add("get_Size", &C::get_Size);
  own.add("Clear", &C::Clear);
  own.add("ForwardIterator", &C::ForwardIterator);
  own.add("ReverseIterator", &C::ReverseIterator);
  if constexpr (requires { &C::Insert; }) own.add("Insert", &C::Insert);
  if constexpr (requires { &C::Erase; }) own.add("Erase", &C::Erase);
  if constexpr (requires { &C::Append; }) own.add("Append", &C::Append);
  if constexpr (requires { &C::get_Item; }) own.add("get_Item", &C::get_Item);
  if constexpr (requires { &C::set_Item; }) own.add("set_Item", &C::set_Item);
  using I = typename C::Iterator;
  Members<I> steps(name + "Iterator", all);
  steps.add("MoveNext", &I::MoveNext);
  steps.add("get_Current", &I::get_Current);
  steps.add("Reset", &I::Reset);
}

// List names the members by calling add and makes on own. A class with an Iterator gets the
// entries of a container as well.
template<class C, class List> void list(const char* name, std::vector<Member>& all) {
  Members<C> own(name, all);
  List::list(own);
  if constexpr (requires { typename C::Iterator; }) listEntries<C>(name, all);
}

template<int part> void listMembers(std::vector<Member>& all);  // PARTS of them, so that many are compiled at once

}  // namespace Vantrel::Tarsil
