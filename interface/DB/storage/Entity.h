// One record of a schema. Element::SetEntity attaches it; what Element::GetEntity gives is a copy.
//   entity->Set("Height", 2.5, DUT_METERS);
//   for (const auto& [name, point] : entity->Get<std::map<String, XYZ>>("Corners", DUT_METERS)) ...
#pragma once
#include <cstring>
#include <map>
#include <vector>
#include "interface/DB/storage/Schema.h"
#include "runtime/storage/Records.h"

namespace Vantrel::Tarsil::DB::ExtensibleStorage {

class Entity;

// The types that fields may have. All others are refused when they are used.
template<class T> constexpr ItemType itemTypeOf = ItemType::None;
template<> inline constexpr ItemType itemTypeOf<bool> = ItemType::Bool;
template<> inline constexpr ItemType itemTypeOf<std::uint8_t> = ItemType::Byte;
template<> inline constexpr ItemType itemTypeOf<std::int16_t> = ItemType::Short;
template<> inline constexpr ItemType itemTypeOf<int> = ItemType::Int;
template<> inline constexpr ItemType itemTypeOf<float> = ItemType::Float;
template<> inline constexpr ItemType itemTypeOf<double> = ItemType::Double;
template<> inline constexpr ItemType itemTypeOf<XYZ> = ItemType::XYZ;
template<> inline constexpr ItemType itemTypeOf<UV> = ItemType::UV;
template<> inline constexpr ItemType itemTypeOf<Guid> = ItemType::Guid;
template<> inline constexpr ItemType itemTypeOf<ElementId> = ItemType::ElementId;
template<> inline constexpr ItemType itemTypeOf<String> = ItemType::String;
template<> inline constexpr ItemType itemTypeOf<std::string> = ItemType::String;
template<> inline constexpr ItemType itemTypeOf<Ref<Entity>> = ItemType::Entity;

struct ItemWriter {
  std::string bytes;
  [[noreturn]] void refuseNull() const;
};
void putItem(ItemWriter& to, const String& value);
inline void putItem(ItemWriter& to, const std::string& value) { putItem(to, String(value)); }
void putItem(ItemWriter& to, const Ref<Entity>& value);
template<class T> void putItem(ItemWriter& to, const T& value) {
  if constexpr (requires { value.IsNull(); })
    if (value.IsNull()) to.refuseNull();
  to.bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}
void takeItem(const char*& at, bool& value);
void takeItem(const char*& at, String& value);
void takeItem(const char*& at, std::string& value);
void takeItem(const char*& at, Ref<Entity>& value);
template<class T> void takeItem(const char*& at, T& value) {
  std::memcpy(static_cast<void*>(&value), at, sizeof value);
  at += sizeof value;
}
template<class T> T takeItem(const char*& at) {
  T value;
  takeItem(at, value);
  return value;
}

// What a field holds: a value, a list or a map.
template<class T> struct FieldValue {
  static constexpr ESType type{ContainerType::Simple, itemTypeOf<T>};
  static void put(ItemWriter& to, const T& value) { putItem(to, value); }
  static T take(const char* at, const char*) { return takeItem<T>(at); }
};
template<class T> struct FieldValue<std::vector<T>> {
  static constexpr ESType type{ContainerType::Array, itemTypeOf<T>};
  static void put(ItemWriter& to, const std::vector<T>& list) {
    for (const T& i : list) putItem(to, i);
  }
  static std::vector<T> take(const char* at, const char* end) {
    std::vector<T> list;
    while (at != end) list.push_back(takeItem<T>(at));
    return list;
  }
};
template<class K, class T, class Less> struct FieldValue<std::map<K, T, Less>> {
  static constexpr ESType type{ContainerType::Map, itemTypeOf<T>, itemTypeOf<K>};
  static void put(ItemWriter& to, const std::map<K, T, Less>& map) {
    for (const auto& [key, value] : map) {
      putItem(to, key);
      putItem(to, value);
    }
  }
  static std::map<K, T, Less> take(const char* at, const char* end) {
    std::map<K, T, Less> map;
    while (at != end) {
      const K key = takeItem<K>(at);
      takeItem(at, map[key]);
    }
    return map;
  }
};

// A map in the order in which fields keep their keys. It differs from the usual one for two types: the bytes 128 to 255
// come before 0 to 127, and GUIDs go by their bytes in memory, where the first three groups are turned round.
struct KeyOrder {
  bool operator()(std::uint8_t a, std::uint8_t b) const { return std::int8_t(a) < std::int8_t(b); }
  bool operator()(const Guid& a, const Guid& b) const;
};
template<class K, class T> using IDictionary = std::map<
    K, T,
    std::conditional_t<itemTypeOf<K> == ItemType::Byte || itemTypeOf<K> == ItemType::Guid, KeyOrder, std::less<K>>>;

class Entity : public Owning<ESEntity> {
public:
  using Owning::Owning;
  Entity();  // without a schema
  explicit Entity(const Guid& schemaGUID);
  explicit Entity(const Ref<ExtensibleStorage::Schema>& schema);
  explicit Entity(const Ref<Entity>& entity);  // a copy

  // T is the type of the field: double, std::vector<double>, std::map<String, double>. Without display units, measured
  // values are feet, radians and so on.
  template<class T> T Get(const String& fieldName, DisplayUnitType displayUnits = DUT_UNDEFINED) const {
    return getAs<T>(fieldName, displayUnits);
  }
  template<class T> T Get(const Ref<Field>& field, DisplayUnitType displayUnits = DUT_UNDEFINED) const {
    return getAs<T>(field, displayUnits);
  }
  template<class T> void Set(const String& fieldName, const T& value, DisplayUnitType displayUnits = DUT_UNDEFINED) {
    setAs(fieldName, value, displayUnits);
  }
  template<class T> void Set(const Ref<Field>& field, const T& value, DisplayUnitType displayUnits = DUT_UNDEFINED) {
    setAs(field, value, displayUnits);
  }
  void Clear(const String& fieldName);  // it reads as if it had never been set
  void Clear(const Ref<Field>& field);

  Ref<ExtensibleStorage::Schema> get_Schema() const;  // null when there is none, or it was erased
  Guid get_SchemaGUID() const;
  bool IsValid() const;  // it has a schema
  bool ReadAccessGranted() const;
  bool WriteAccessGranted() const;
  bool RecognizedField(const Ref<Field>& field) const;  // it is one of the schema's

private:
  using Put = FunctionRef<void(ItemWriter&)>;
  using At = SourceLocation;  // of Get or Set, which errors name
  std::string read(const String& field, const ESType& type, DisplayUnitType displayUnits, At at) const;
  std::string read(const Ref<Field>& field, const ESType& type, DisplayUnitType displayUnits, At at) const;
  void write(const String& field, const ESType& type, Put put, DisplayUnitType displayUnits, At at);
  void write(const Ref<Field>& field, const ESType& type, Put put, DisplayUnitType displayUnits, At at);
  [[noreturn]] static void throwUnsupported(Type type, At at);

  template<class T> static constexpr bool isSupported() {
    constexpr ESType type = FieldValue<T>::type;
    return type.value != ItemType::None && (type.container != ContainerType::Map || isKey(type.key));
  }
  template<class T, class F> T getAs(const F& field, DisplayUnitType displayUnits, At at = At::current()) const {
    if constexpr (!isSupported<T>()) throwUnsupported(typeOf<T>(), at);
    else {
      const std::string bytes = read(field, FieldValue<T>::type, displayUnits, at);
      return FieldValue<T>::take(bytes.data(), bytes.data() + bytes.size());
    }
  }
  template<class T, class F>
  void setAs(const F& field, const T& value, DisplayUnitType displayUnits, At at = At::current()) {
    if constexpr (!std::is_same_v<T, String> && std::is_convertible_v<T, String>)
      setAs(field, String(value), displayUnits, at);  // texts of the language
    else if constexpr (!isSupported<T>()) throwUnsupported(typeOf<T>(), at);
    else
      write(
          field, FieldValue<T>::type, [&](ItemWriter& to) { FieldValue<T>::put(to, value); }, displayUnits, at);
  }
};

}  // namespace Vantrel::Tarsil::DB::ExtensibleStorage
