/*
 * Packs the typed values of an entity into one string of bytes, and reads, changes and walks them
 * there. Values follow one another as three type bytes, a length and their bytes, and a place is
 * found by counting from the front. Items may be entities again, so the walks recurse, with a
 * limit on the depth. eachValue() and eachItem() read through take(), which compares a length with
 * what is left, and they stop at the first part that does not fit. Ids and inner entities are
 * overwritten at equal length, and copies of an entity share the string until one is changed.
 */
#include "runtime/storage/Records.h"
#include <cstring>
#include "foundation/utf8.h"

namespace Vantrel::Tarsil::DB::ExtensibleStorage {

// Items of such a type carry a 32-bit length in front of their bytes.
static constexpr int kOwnLength = -1;
static int sizeOf(ItemType type) {  // 0: this version does not know the type
  // Indexed by the number of the ItemType, so the order here has to follow the enumeration.
  constexpr int sizes[] = {
      0,           sizeof(bool), sizeof(std::uint8_t), sizeof(std::int16_t), sizeof(int), sizeof(float), sizeof(double),
      sizeof(XYZ), sizeof(UV),   sizeof(Guid),         sizeof(ElementId),    kOwnLength,  kOwnLength};
  // As unsigned, a negative number is too large as well, so whatever lies outside the table yields
  // 0.
  return unsigned(type) < std::size(sizes) ? sizes[unsigned(type)] : 0;
}

bool isStorable(const ESType& t) {
  return sizeOf(t.value) != 0 && (t.container == ContainerType::Map
                                      ? isKey(t.key)
                                      : (t.container == ContainerType::Simple || t.container == ContainerType::Array) &&
                                            t.key == ItemType::None);
}

// --- reading bytes that nobody vouches for

static bool take(std::string_view& from, std::size_t count, std::string_view& part) {
  // Compared before anything is cut, so a failed call leaves both views as they were.
  if (count > from.size()) return false;
  part = from.substr(0, count);
  from.remove_prefix(count);
  return true;
}
template<class T> static bool take(std::string_view& from, T& value) {
  std::string_view part;
  if (!take(from, sizeof value, part)) return false;
  std::memcpy(&value, part.data(), sizeof value);
  return true;
}
static bool takeItem(ItemType type, std::string_view& from, std::string_view& item) {
  // kOwnLength becomes a huge number here, but the length read from the bytes then replaces it: a
  // text of 3 bytes takes up 7.
  std::uint32_t length = sizeOf(type);
  if (length == 0) return false;
  return (sizeOf(type) != kOwnLength || take(from, length)) && take(from, length, item);
}

// Hands out keys and values in turn while still reading, so f may have seen items before the
// result turns out false. Callers that cannot bear this ask isWhole() first.
bool eachItem(const ESType& type, std::string_view bytes, FunctionRef<void(ItemType, std::string_view)> f) {
  if (!isStorable(type)) return false;
  int count = 0;
  for (std::string_view item; !bytes.empty(); ++count) {
    if (type.container == ContainerType::Map) {
      if (!takeItem(type.key, bytes, item)) return false;
      f(type.key, item);
    }
    if (!takeItem(type.value, bytes, item)) return false;
    f(type.value, item);
  }
  // An array or map may be empty, but a simple value without bytes has count 0 and fails.
  return type.container != ContainerType::Simple || count == 1;
}

template<class T> static bool isPossible(std::string_view item) {
  T value;
  // Copied, as the item may lie at an address that is not aligned for T.
  std::memcpy(static_cast<void*>(&value), item.data(), sizeof value);
  return value.isPossible();
}
bool isWhole(const ESType& type, std::string_view bytes) {
  bool possible = true;
  const auto check = [&](ItemType t, std::string_view item) {
    if (t == ItemType::XYZ) possible &= isPossible<XYZ>(item);
    if (t == ItemType::UV) possible &= isPossible<UV>(item);
  };
  // The walk sets possible, so it has to stand on the left.
  return eachItem(type, bytes, check) && possible;
}

// --- entities as items

void putText(std::string& bytes, std::string_view text) {
  const auto length = std::uint32_t(text.size());
  bytes.append(reinterpret_cast<const char*>(&length), sizeof length).append(text);
}
// Checks no bounds: a complete length and text must stand at the pointer, which then moves behind
// them. The result views the same bytes and lives no longer than they do.
std::string_view takeText(const char*& at) {
  std::uint32_t length;
  std::memcpy(&length, at, sizeof length);
  const std::string_view text(at + sizeof length, length);
  at += sizeof length + length;
  return text;
}

// Calls f with each value, as far as they can be told apart.
template<class F> static void eachValue(std::string_view values, F f) {
  std::uint8_t container, value, key;
  std::uint32_t length;
  std::string_view bytes;
  // The order of reading is that of putValue(). Types are not checked here, so a value of an
  // unknown type still takes up its place.
  while (take(values, container) && take(values, value) && take(values, key) && take(values, length) &&
         take(values, length, bytes))
    f(ESValue{{ContainerType(container), ItemType(value), ItemType(key)}, bytes});
}
static void putValue(std::string& values, const ESValue& v) {
  for (const int number : {int(v.type.container), int(v.type.value), int(v.type.key)}) values += char(number);
  putText(values, v.bytes);
}

ESValue ESEntity::get(int place) const {
  ESValue found;
  eachValue(*values, [&](const ESValue& v) {
    // Counts down to the wanted value and then below zero, so one value at most matches. If there
    // is none, the default ESValue remains.
    if (place-- == 0) found = v;
  });
  return found;
}
void ESEntity::set(int place, const ESValue& value) {
  std::string now;
  values.edit([&](std::string& all) {
    const char *begin = all.data(), *end = begin;  // of the value that is there, or of the gap behind the last one
    eachValue(all, [&](const ESValue& v) {
      if (place-- < 0) return;
      // The last value ended where the type bytes of this one begin. Once place is negative, the
      // range stays on the value to be replaced.
      begin = end;
      end = v.bytes.data() + v.bytes.size();
    });
    // Too few values are there. With one present and place 2, place is now 1: one empty value
    // fills the gap, then the new one follows.
    if (place >= 0) {
      begin = end;
      for (; place > 0; --place) putValue(now, {});
      end = all.data() + all.size();  // what lies there is damaged
    }
    putValue(now, value);
    // Both pointers lead into the string, so all that is new was built apart and goes in with one
    // step.
    all.replace(begin - all.data(), end - begin, now);
  });
}

std::string toBytes(const ESEntity& entity) {
  return std::string(reinterpret_cast<const char*>(entity.schema.bytes()), sizeof(Guid)) + *entity.values;
}
// Too few bytes for a schema give a default entity. Values are taken over unchecked, since their
// readers check as they go.
ESEntity entityFrom(std::string_view bytes) {
  ESEntity entity;
  if (take(bytes, entity.schema) && !bytes.empty()) entity.values = std::string(bytes);
  return entity;
}

// The entity itself is one level, so it is deeper than 0, and deeper than 1 if it holds another.
// The limit shrinks on the way down, which ends the recursion however deep the bytes nest.
bool isDeeper(std::string_view entity, int than) {
  if (than == 0) return true;
  bool deeper = false;
  entity.remove_prefix(std::min(entity.size(), sizeof(Guid)));
  eachValue(entity, [&](const ESValue& v) {
    if (v.type.value == ItemType::Entity)
      eachItem(v.type, v.bytes, [&](ItemType t, std::string_view item) {
        deeper = deeper || (t == ItemType::Entity && isDeeper(item, than - 1));
      });
  });
  return deeper;
}

// --- what stands within them

// Calls f with the bytes of each id and each entity, at any depth. Damaged values hold none, and neither does what lies
// deeper than we write.
static void eachWithin(std::string_view values, int depth, FunctionRef<void(ItemType, std::string_view)> f) {
  const auto counts = [](ItemType t) { return t == ItemType::ElementId || t == ItemType::Entity; };
  if (depth > kDeepestEntity) return;
  eachValue(values, [&](const ESValue& v) {
    // Asked before the walk, because eachItem() would report items in front of the damage.
    if (!(counts(v.type.value) || counts(v.type.key)) || !isWhole(v.type, v.bytes)) return;
    eachItem(v.type, v.bytes, [&](ItemType t, std::string_view item) {
      // An entity is reported before its contents, which are still read from the original bytes
      // afterwards.
      if (counts(t)) f(t, item);
      if (t == ItemType::Entity && item.size() > sizeof(Guid)) eachWithin(item.substr(sizeof(Guid)), depth + 1, f);
    });
  });
}
// The same for changes: f also gets a function that gives it the item to write in. Until it asks, copies go on sharing
// the values.
template<class F> static bool change(Shared<std::string>& values, F f) {
  std::string changed;
  eachWithin(*values, 1, [&](ItemType t, std::string_view item) {
    f(t, item, [&]() -> char* {
      // Empty means not copied yet, as an item can only come from values that have bytes.
      if (changed.empty()) changed = *values;
      // The copy is as long as the original, so the offset fits both. The original must stay until
      // the walk ends, since the items view it.
      return &changed[item.data() - values->data()];
    });
  });
  if (changed.empty()) return false;
  values = std::move(changed);
  return true;
}
static ElementId idAt(const char* at) {
  ElementId id;
  std::memcpy(static_cast<void*>(&id), at, sizeof id);
  return id;
}

// Levels count from 1. One beyond kDeepestEntity makes the whole entity impossible and is not
// entered.
static bool arePossible(std::string_view values, int depth) {  // of an entity, within others
  bool possible = depth <= kDeepestEntity;
  if (possible)
    eachValue(values, [&](const ESValue& v) {
      if (!possible || !isWhole(v.type, v.bytes)) return;
      eachItem(v.type, v.bytes, [&](ItemType t, std::string_view item) {
        if (t == ItemType::String) possible = possible && isUtf8(item);
        if (t == ItemType::XYZ) possible = possible && isPossible<XYZ>(item);
        if (t == ItemType::UV) possible = possible && isPossible<UV>(item);
        if (t == ItemType::Entity && item.size() > sizeof(Guid))
          possible = possible && arePossible(item.substr(sizeof(Guid)), depth + 1);
      });
    });
  return possible;
}
bool ESEntity::isPossible() const { return arePossible(*values, 1); }
void ESEntity::readIds(FunctionRef<void(ElementId)> f) const {
  eachWithin(*values, 1, [&](ItemType t, std::string_view item) {
    if (t != ItemType::ElementId) return;
    if (const ElementId id = idAt(item.data()); id.get_IntegerValue() >= 0) f(id);
  });
}
void ESEntity::mapIds(FunctionRef<ElementId(ElementId)> f) {
  change(values, [&](ItemType t, std::string_view item, auto writable) {
    if (t != ItemType::ElementId) return;
    const ElementId id = idAt(item.data());
    if (id.get_IntegerValue() < 0) return;
    // Only a different id asks for the copy, so mapping ids to themselves leaves the values
    // shared.
    if (const ElementId now = f(id); !(now == id)) std::memcpy(writable(), &now, sizeof now);
  });
}
// Nothing but zeros is an entity without a schema whose fields were never set.
bool ESEntity::eraseWithin(const Guid& schema) {
  // Overwritten, not cut out, so the lengths in front of the item and around it stay right.
  // Matches inside an erased entity just write zeros over zeros. The schema of the outermost
  // entity is not compared.
  return change(values, [&](ItemType t, std::string_view item, auto writable) {
    if (t == ItemType::Entity && item.size() >= sizeof schema &&
        std::memcmp(item.data(), schema.bytes(), sizeof schema) == 0)
      std::memset(writable(), 0, item.size());
  });
}

}  // namespace Vantrel::Tarsil::DB::ExtensibleStorage
