// Makes a FieldType of any type that fields may have: numbers, enumerations, texts, points, ids, arrays, maps,
// variants, structures with members(), Shared values, and types with save and load. Costly to compile, so only
// addClasses.h includes it.
#pragma once
#include <tuple>
#include "engine/elements/ManyIds.h"
#include "foundation/Ownership.h"
#include "foundation/utf8.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

// A structure used in fields lists its members:
//   static constexpr auto members() { return std::tuple(&Layer::width, &Layer::materialId); }
// New members go to the end: in files from before, they keep their first values.
template<class T> concept Structure = requires { T::members(); };
// The tests here overlap: a paged list is a Sequence, too, and a structure may have save and load.
// So the order in which the functions below ask for them matters, and the first that fits decides.
template<class T> concept Sequence = requires(T t, typename T::value_type v) { t.appendOne(v); };
template<class T> concept Tree = requires { typename T::key_type; };
template<class T> concept Paged = requires(const T& t) {
  t.eachNotIn(t, [](const auto&) {});
};
template<class T> concept Variant = requires { std::variant_size<T>::value; };
// Files hold this count in one byte, so a structure can list 255 members at most: 256 would turn
// into 0.
template<Structure T> constexpr auto memberCount = std::uint8_t(std::tuple_size_v<decltype(T::members())>);
template<class T> concept SharedValue = std::is_same_v<T, Shared<typename T::Value>>;
// Runs in the order of members(), which write() and read() rely on: no name or number marks a
// member in the file.
template<Structure T, class F> void eachMember(T& value, F f) {
  std::apply([&](auto... member) { (f(value.*member), ...); }, std::remove_cv_t<T>::members());
}

template<class T> concept Saved = requires(const T& v, Writer& w, Reader& r) {
  v.save(w);
  T::load(r);
};

// A type with save and load that holds ids has these two as well.
template<class T> concept NamesElements = requires(T& v, ReadId read, MapId map) {
  v.readIds(read);
  v.mapIds(map);
};

// Must put exactly what read() takes for the same type, in the same order; change both or neither.
// A type's own save() comes first, even when it lists members as well.
template<class T> void write(Writer& w, const T& v) {
  if constexpr (Saved<T>) v.save(w);
  else if constexpr (SharedValue<T>) {
    w.put(bool(v));
    if (v) write(w, *v);
  } else if constexpr (Structure<T>) {
    w.put(memberCount<T>);
    eachMember(v, [&](auto& m) { write(w, m); });
  } else if constexpr (std::is_same_v<T, std::string>) w.put(std::string_view(v));
  else if constexpr (Sequence<T> || Tree<T>) {
    w.put(std::uint32_t(v.size()));
    for (const auto& i : v) write(w, i);
  } else if constexpr (requires { v.second; }) {
    write(w, v.first);
    write(w, v.second);
  } else if constexpr (Variant<T>) {
    // The place of the alternative in the variant's list is what files remember: new alternatives
    // can only go to the end.
    w.put(std::uint8_t(v.index()));
    std::visit([&](auto& i) { write(w, i); }, v);
  } else w.put(v);
}

// In place of what is there, which may be the first value of a field.
template<class T> void read(Reader& r, T& v) {
  if constexpr (Saved<T>) v = T::load(r);
  else if constexpr (SharedValue<T>) {
    // Taken as a byte rather than a bool, since a bool made from a byte other than 0 or 1 has no
    // defined value.
    if (!r.get<std::uint8_t>()) {
      if (v) v = T();
      return;
    }
    // Filled apart and only then put in place, so those who share the old value do not see it
    // change.
    typename T::Value value{};
    read(r, value);
    v = std::move(value);
  } else if constexpr (Structure<T>) {
    const Reader::Level level(r);
    auto stored = r.get<std::uint8_t>();
    if (stored > memberCount<T>) throw NewerFile();
    eachMember(v, [&](auto& m) {
      // A file with two members, read into a structure of three: stored goes 2, 1, 0, and the
      // third is left untouched.
      if (stored == 0) return;
      read(r, m);
      --stored;
    });
  } else if constexpr (std::is_same_v<T, std::string>) v = r.text();
  else if constexpr (Sequence<T>) {
    // The field's first value may hold entries; they must not mix with those from the file.
    if (v.size()) v = T();
    for (auto n = r.get<std::uint32_t>(); n > 0; --n) {
      typename T::value_type i{};
      read(r, i);
      v.appendOne(std::move(i));
    }
  } else if constexpr (Tree<T>) {
    if (v.size()) v = T();
    for (auto n = r.get<std::uint32_t>(); n > 0; --n) {
      typename T::key_type k{};
      read(r, k);
      if constexpr (requires { v[k]; }) read(r, v[k]);
      else v.insert(k);
    }
  } else if constexpr (Variant<T>) {
    const auto index = r.get<std::uint8_t>();
    [&]<std::size_t... I>(std::index_sequence<I...>) {
      // The fold stops at the index that fits, makes that alternative and reads into it. With
      // three alternatives an index of 3 fits none, and the file is refused.
      if (!((I == index && (read(r, v.template emplace<I>()), true)) || ...)) throw NewerFile();
    }
    (std::make_index_sequence<std::variant_size_v<T>>());
  } else if constexpr (std::is_same_v<T, bool>) v = r.get<std::uint8_t>() != 0;
  else v = r.get<T>();
}

// Two that share a value are equal without a look inside. Numbers are compared with ==, so a NaN
// differs even from itself, while points, compared by bytes, tell 0.0 from -0.0.
template<class T> bool same(const T& a, const T& b) {
  if constexpr (SharedValue<T>) return a.isSameAs(b) || same(*a, *b);
  else if constexpr (Paged<T>) return a.equals(b, [](const auto& x, const auto& y) { return same(x, y); });
  else if constexpr (Structure<T>)
    return std::apply([&](auto... m) { return (same(a.*m, b.*m) && ...); }, T::members());
  else if constexpr (Variant<T>)
    return a.index() == b.index() &&
           std::visit([&](auto& x) { return same(x, *std::get_if<std::remove_cvref_t<decltype(x)>>(&b)); }, a);
  else if constexpr (requires { a.second; }) return same(a.first, b.first) && same(a.second, b.second);
  else if constexpr (Sequence<T> || Tree<T>) {
    // Must come first: y is advanced without a look at b's end.
    if (a.size() != b.size()) return false;
    auto y = b.begin();
    for (const auto& x : a)
      if (!same(x, *y++)) return false;
    return true;
  } else if constexpr (requires { a == b; }) return a == b;
  else return std::memcmp(&a, &b, sizeof a) == 0;  // a point has no ==, yet a file must know when it moved
}

template<class T> void readIds(const T& v, ReadId f) {
  if constexpr (std::is_same_v<T, ElementId>) {
    // Ids below 0 are passed over here and stay as they are in mapIds(), so f gets none of them.
    if (v.get_IntegerValue() >= 0) f(v);
  } else if constexpr (NamesElements<T>) v.readIds(f);
  else if constexpr (SharedValue<T>) {
    if (v) readIds(*v, f);
  } else if constexpr (Structure<T>) eachMember(v, [&](auto& m) { readIds(m, f); });
  else if constexpr (Variant<T>) std::visit([&](auto& i) { readIds(i, f); }, v);
  else if constexpr (requires { v.second; }) {
    readIds(v.first, f);
    readIds(v.second, f);
  } else if constexpr (Sequence<T> || Tree<T>)
    for (const auto& i : v) readIds(i, f);
}

template<class T> void mapIds(T& v, MapId f);
inline bool lost(ElementId& id, MapId f) {  // maps the id; true when its element is no longer to be named
  // Noted before the change: an id that was below 0 from the start is not lost, and keeps its
  // entry in a list.
  const bool named = id.get_IntegerValue() >= 0;
  mapIds(id, f);
  return named && id == ElementId();
}

// Only asks. Where it says yes, mapIds() calls f again for the same ids, so f has to answer alike
// both times.
template<class T> bool changesIds(const T& v, MapId f) {
  bool changes = false;
  readIds(v, [&](ElementId id) { changes |= !(f(id) == id); });
  return changes;
}

// In lists, sets and keys an id that is lost takes its entry along.
template<class T> void mapIds(T& v, MapId f) {
  if constexpr (std::is_same_v<T, ElementId>) {
    if (v.get_IntegerValue() >= 0) v = f(v);
  } else if constexpr (NamesElements<T>) v.mapIds(f);
  else if constexpr (SharedValue<T>) {  // goes on being shared when no id changes
    // Also the way out for an empty one, which has no ids to change; after it, v is sure to hold a
    // value.
    if (!changesIds(v, f)) return;
    auto own = *v;
    mapIds(own, f);
    v = std::move(own);
  } else if constexpr (Structure<T>) eachMember(v, [&](auto& m) { mapIds(m, f); });
  else if constexpr (Variant<T>) std::visit([&](auto& i) { mapIds(i, f); }, v);
  else if constexpr (std::is_same_v<T, Arr<ElementId>>) v.removeIf([&](ElementId& id) { return lost(id, f); });
  else if constexpr (Sequence<T> && !Paged<T>)
    for (auto& i : v) mapIds(i, f);
  else if constexpr (Tree<T>) {
    if constexpr (Paged<T>)
      if (!changesIds(v, f)) return;
    // Keys decide where entries lie, so they are not altered in place. With 5 and 7 as keys and 7
    // lost, the new map has 5 alone; an id lost within a value leaves the entry there.
    T mapped;
    for (auto entry : v) {
      auto key = T::keyOf(entry);
      if constexpr (std::is_same_v<typename T::key_type, ElementId>) {
        if (lost(key, f)) continue;
      }
      if constexpr (requires { entry.second; }) {
        mapIds(entry.second, f);
        mapped.insert({key, entry.second});
      } else mapped.insert(key);
    }
    v = std::move(mapped);
  }
}

// Whether a value may be in a model. Types with a rule of their own have isPossible().
template<class T> constexpr bool isAlwaysPossible =
    std::is_integral_v<T> ||
    (std::is_enum_v<T> && !Choice<T>) || std::is_same_v<T, ElementId> || std::is_same_v<T, Arr<ElementId>>;
bool isWithinReach(const XYZ& v);
// A type with isPossible() of its own is not walked member by member, so its enumerations are
// asked here. Only direct members are looked at.
template<class T> bool haveNames(const T& v) {  // its choices
  if constexpr (Structure<T>)
    return std::apply(
        [&](auto... m) {
          const auto isNamed = [](const auto& choice) {
            if constexpr (Choice<std::remove_cvref_t<decltype(choice)>>) return isMember(choice);
            else return true;
          };
          return (isNamed(v.*m) && ...);
        },
        T::members());
  else return true;
}
// The first rule that fits decides. A number passes when v - v is 0: 5 - 5 is, but infinity and
// NaN both give NaN, which equals nothing. An empty Shared passes, and so does a type that no rule
// fits.
template<class T> bool isPossible(const T& v) {
  if constexpr (isAlwaysPossible<T>) return true;
  else if constexpr (Choice<T>) return isMember(v);
  else if constexpr (std::is_same_v<T, XYZ>) return v.isPossible() && isWithinReach(v);
  else if constexpr (requires { v.isPossible(); }) return haveNames(v) && v.isPossible();
  else if constexpr (std::is_floating_point_v<T>) return v - v == 0;  // a finite one
  else if constexpr (std::is_same_v<T, std::string>) return isUtf8(v);
  else if constexpr (SharedValue<T>) return !v || isPossible(*v);
  else if constexpr (Structure<T>)
    return std::apply([&](auto... m) { return (isPossible(v.*m) && ...); }, T::members());
  else if constexpr (Variant<T>) return std::visit([](auto& i) { return isPossible(i); }, v);
  else if constexpr (requires { v.second; }) return isPossible(v.first) && isPossible(v.second);
  else if constexpr (Paged<T>) return v.allPass(1, [](const auto& i) { return isPossible(i); });
  else if constexpr (Sequence<T> || Tree<T>) {
    for (const auto& i : v)
      if (!isPossible(i)) return false;
    return true;
  } else return true;
}

// What kind of value it is, as one byte in files: a field that means something else in a later version is not misread.
// Structures may grow, so they are all alike. Numbers in files: they stay as they are.
template<class T> constexpr std::uint8_t formOf() {
  // Single kinds stay below 16; a list adds 16, a set or map 32, and Shared sets the top bit. A
  // set of ids gives 6 + 32 = 38, a map by ids 10 + 32 = 42, and a shared one 42 + 128 = 170.
  enum : std::uint8_t { Own = 1, Bool, Integer, Number, Text, Id, Point, Structured, Either, Pair, Other, List = 16 };
  if constexpr (Saved<T>) return Own;
  else if constexpr (SharedValue<T>) return formOf<typename T::Value>() | 128;
  else if constexpr (Structure<T>) return Structured;
  else if constexpr (Variant<T>) return Either;
  else if constexpr (Sequence<T>) return formOf<typename T::value_type>() + List;
  else if constexpr (Tree<T>) return formOf<typename T::value_type>() + 2 * List;
  else if constexpr (requires(T v) { v.second; }) return Pair;
  else if constexpr (std::is_same_v<T, bool>) return Bool;
  else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) return Integer;
  else if constexpr (std::is_floating_point_v<T>) return Number;
  else if constexpr (std::is_same_v<T, std::string>) return Text;
  else if constexpr (std::is_same_v<T, ElementId>) return Id;
  else if constexpr (std::is_same_v<T, XYZ>) return Point;
  else return Other;
}

// Whether a value of the type can hold ids. Within: the structures that it is a part of, so that one may hold its own
// kind.
template<class T, class... Within> constexpr bool holdsIds() {
  // A structure met again inside itself answers false in the next branch, which ends the
  // recursion; its members are still asked where it was met first.
  if constexpr (std::is_same_v<T, ElementId> || NamesElements<T>) return true;
  else if constexpr ((std::is_same_v<T, Within> || ...)) return false;
  else if constexpr (SharedValue<T>) return holdsIds<typename T::Value, Within...>();
  else if constexpr (Structure<T>)
    return []<class... M, class... S>(std::tuple<M S::*...>) {
      // The lambda only takes the members' types from their pointers. T joins Within here: a node
      // with an id and a list of nodes holds ids because of the first, whatever the list answers.
      return (holdsIds<M, T, Within...>() || ...);
    }(T::members());
  else if constexpr (Variant<T>)
    return []<class... A>(std::variant<A...>*) { return (holdsIds<A, Within...>() || ...); }(static_cast<T*>(nullptr));
  else if constexpr (requires(T v) { v.second; })
    return holdsIds<std::remove_const_t<typename T::first_type>, Within...>() ||
           holdsIds<typename T::second_type, Within...>();
  else if constexpr (Sequence<T> || Tree<T>) return holdsIds<typename T::value_type, Within...>();
  else return false;
}

// The same walk for curves, except that sets, maps and pairs are not entered. Neither does carry()
// enter them: the two have to agree.
template<class T, class... Within> constexpr bool holdsCurve() {
  if constexpr (std::is_same_v<T, geo::Curve>) return true;
  else if constexpr ((std::is_same_v<T, Within> || ...)) return false;
  else if constexpr (SharedValue<T>) return holdsCurve<typename T::Value, Within...>();
  else if constexpr (Structure<T>)
    return []<class... M, class... S>(std::tuple<M S::*...>) {
      return (holdsCurve<M, T, Within...>() || ...);
    }(T::members());
  else if constexpr (Variant<T>)
    return
        []<class... A>(std::variant<A...>*) { return (holdsCurve<A, Within...>() || ...); }(static_cast<T*>(nullptr));
  else if constexpr (Sequence<T>) return holdsCurve<typename T::value_type, Within...>();
  else return false;
}

// Takes a value to another place. Its curves always go; points and numbers as the field's trait says.
void carryPoint(XYZ& v, const geo::Trf& by, Placed as);
void carryNumber(double& v, const geo::Trf& by, Placed as);
// One trait serves the whole value: with Placed::Elevation each double in a structure is taken for
// a height, while its points stay. Integers, texts and ids have no branch and remain as they are.
template<class T> void carry(T& v, const geo::Trf& by, Placed as) {
  if constexpr (std::is_same_v<T, geo::Curve>) v = v.transformed(by);
  else if constexpr (std::is_same_v<T, XYZ>) carryPoint(v, by, as);
  else if constexpr (std::is_same_v<T, double>) carryNumber(v, by, as);
  else if constexpr (SharedValue<T>) {
    if (v) v.change([&](auto& own) { carry(own, by, as); });
  } else if constexpr (Structure<T>) eachMember(v, [&](auto& m) { carry(m, by, as); });
  else if constexpr (Variant<T>) std::visit([&](auto& i) { carry(i, by, as); }, v);
  else if constexpr (Paged<T> && Sequence<T>) {
    // A new list takes the carried entries. When carryNumber() throws at one of them, v is still
    // whole.
    T carried;
    for (auto i : v) {
      carry(i, by, as);
      carried.appendOne(i);
    }
    v = std::move(carried);
  } else if constexpr (Sequence<T>)
    for (auto& i : v) carry(i, by, as);
}

template<class T> concept KeyedById = Tree<T> && std::is_same_v<typename T::key_type, ElementId>;
template<KeyedById T> constexpr bool isIdSet = std::is_same_v<typename T::value_type, ElementId>;
template<KeyedById T> bool holdOtherIds(const T& v) {  // besides the keys; perhaps
  const auto holdsNone = [](const auto& i) {
    bool none = true;
    readIds(i.second, [&](ElementId) { none = false; });
    return none;
  };
  // Types settle the first two answers. A paged map is asked about its entries; for other maps
  // true means only that there may be some, and namesId() then reads them all.
  if constexpr (isIdSet<T>) return false;
  else if constexpr (!holdsIds<decltype(T::value_type::second)>()) return false;
  else if constexpr (Paged<T>) return !v.allPass(2, holdsNone);
  else return true;
}
template<KeyedById T> bool namesId(const T& v, ElementId id) {
  bool found = v.find(id) != v.end();
  if (!found && holdOtherIds(v)) readIds(v, [&](ElementId named) { found |= named == id; });
  return found;
}
// Forgetting 7 in {5: 7, 7: 9} first erases the entry of 7, then turns the 7 under 5 into an
// invalid id; that entry stays. The values are mapped only when one of them still names the id.
template<KeyedById T> void forgetId(T& v, ElementId id) {
  v.erase(id);
  if (namesId(v, id)) mapIds(v, [&](ElementId i) { return i == id ? ElementId() : i; });
}
// Entries come whole: when the value under 5 is new, the old key 5 is read again with it. Maps
// without pages cannot tell what is new and read everything.
template<KeyedById T> void readNewIds(const T& v, const T& before, ReadId f) {
  if constexpr (Paged<T>) v.eachNotIn(before, [&](const auto& i) { readIds(i, f); });
  else readIds(v, f);
}
// Wraps the functions above for FieldType, which knows no types: v has to point to a T, and before
// to another value of the same T.
template<class T>
constexpr ManyIds manyIds{[](const void* v, ElementId id) { return namesId(*static_cast<const T*>(v), id); },
                          [](void* v, ElementId id) { forgetId(*static_cast<T*>(v), id); },
                          [](const void* v, const void* before, ReadId f) {
                            readNewIds(*static_cast<const T*>(v), *static_cast<const T*>(before), f);
                          }};
template<KeyedById T> constexpr ManyIds manyIds<Shared<T>>{
    [](const void* v, ElementId id) { return namesId(**static_cast<const Shared<T>*>(v), id); },
    [](void* v, ElementId id) {
      Shared<T>& all = *static_cast<Shared<T>*>(v);
      // Asks before change(), so that a map which does not name the id goes on being shared.
      if (namesId(*all, id)) all.change([&](T& own) { forgetId(own, id); });
    },
    [](const void* v, const void* before, ReadId f) {
      readNewIds(**static_cast<const Shared<T>*>(v), **static_cast<const Shared<T>*>(before), f);
    }};
// Types that name ids in another way have manyIds of their own.
template<class T> constexpr const ManyIds* findManyIds() {
  if constexpr (requires { T::manyIds; }) return &T::manyIds;
  else if constexpr (KeyedById<T>) return &manyIds<T>;
  else if constexpr (SharedValue<T>) {
    if constexpr (KeyedById<typename T::Value>) return &manyIds<T>;
    else return nullptr;
  } else return nullptr;
}

// Whether equal values have equal bytes, as a rule: a text, say, points into itself.
template<class T> constexpr bool tellsByBytes = Flat<T> || SharedValue<T>;
template<class T> constexpr bool tellsByBytes<Arr<T>> = true;  // most are empty

template<class T> [[gnu::noinline]] const FieldType& fieldType() {  // others, which only declare it, call this one
  // The values stand in the order of FieldType's members, so a new one there needs its place here.
  // The size stays 0 for structures and variants, even flat ones: a count or an index goes before
  // them in the file. The + makes a function pointer of the lambda, which ?: needs beside nullptr.
  static constexpr FieldType type{
      Flat<T> && !Structure<T> && !Saved<T> && !Variant<T> ? sizeof(T) : 0,
      storageOf<T>(),
      holdsIds<T>(),
      [](const void* v, Writer& w) { write(w, *static_cast<const T*>(v)); },
      [](void* v, Reader& r) { read(r, *static_cast<T*>(v)); },
      [](const void* a, const void* b) { return same(*static_cast<const T*>(a), *static_cast<const T*>(b)); },
      [](void* a, void* b) { std::swap(*static_cast<T*>(a), *static_cast<T*>(b)); },
      [](const void* v, ReadId f) { readIds(*static_cast<const T*>(v), f); },
      [](void* v, MapId f) { mapIds(*static_cast<T*>(v), f); },
      [](const void* v) { return toParameter(*static_cast<const T*>(v)); },
      [](void* v, const ParameterValue& p) { *static_cast<T*>(v) = fromParameter<T>(p); },
      std::is_same_v<T, Shared<geo::Curve>>,
      holdsCurve<T>(),
      [](void* v, const geo::Trf& by, Placed as) { carry(*static_cast<T*>(v), by, as); },
      tellsByBytes<T> ? sizeof(T) : 0,
      isAlwaysPossible<T> ? nullptr : +[](const void* v) { return isPossible(*static_cast<const T*>(v)); },
      formOf<T>(),
      findManyIds<T>()};
  return type;
}

// Compiled once, in fieldTypes.cpp.
extern template const FieldType& fieldType<bool>();
// Each type declared this way needs its counterpart in fieldTypes.cpp, or code that uses its
// fieldType() may fail to link.
extern template const FieldType& fieldType<int>();
extern template const FieldType& fieldType<double>();
extern template const FieldType& fieldType<std::string>();
extern template const FieldType& fieldType<ElementId>();
extern template const FieldType& fieldType<XYZ>();
extern template const FieldType& fieldType<Arr<ElementId>>();
extern template const FieldType& fieldType<Arr<double>>();
extern template const FieldType& fieldType<Arr<XYZ>>();
extern template const FieldType& fieldType<ParameterValues>();
extern template const FieldType& fieldType<Entities>();

}  // namespace Vantrel::Engine
