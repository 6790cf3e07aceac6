// What the model does with the value of a field, whatever its type.
#pragma once
#include <variant>
#include "foundation/Arr.h"
#include "foundation/FunctionRef.h"
#include "foundation/kvx.h"
#include "foundation/Ownership.h"
#include "foundation/Pages.h"
#include "runtime/Exceptions.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil {
class Guid;
}
namespace Vantrel::Tarsil::DB::ExtensibleStorage {
struct ESEntity;
}
namespace Vantrel {
class Reader;
class Writer;
}
namespace Vantrel::Engine {

namespace geo {
class Curve;
struct Trf;
}

using namespace Tarsil::Exceptions;
using Tarsil::DB::BuiltInCategory, Tarsil::DB::BuiltInParameter, Tarsil::DB::ElementId, Tarsil::DB::StorageType,
    Tarsil::DB::XYZ;

using ReadId = FunctionRef<void(ElementId)>;
using MapId = FunctionRef<ElementId(ElementId)>;  // an id that becomes invalid leaves its list
using IdMap = kvx::map<ElementId, ElementId>;

template<class T> constexpr StorageType storageOf() {
  if constexpr (std::is_same_v<T, double>) return StorageType::Double;
  else if constexpr (std::is_same_v<T, std::string>) return StorageType::String;
  else if constexpr (std::is_same_v<T, ElementId>) return StorageType::ElementId;
  else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) return StorageType::Integer;
  else return StorageType::None;
}

// In the order of StorageType.
using ParameterValue = std::variant<std::monostate, int, double, std::string, ElementId>;
using ParameterValues = Shared<PagedMap<ElementId, ParameterValue>>;
using Entities = Shared<kvx::Map<Tarsil::Guid, Tarsil::DB::ExtensibleStorage::ESEntity>>;  // of add-ins, by schema

template<class T> ParameterValue toParameter(const T& v) {
  if constexpr (storageOf<T>() == StorageType::Integer) return int(v);
  else if constexpr (storageOf<T>() == StorageType::None) return {};
  else return v;
}
template<class T> concept Choice = std::is_enum_v<T> && requires(T v) { enumInfo(v); };  // one of those that have names
template<class T> T fromParameter(const ParameterValue& v) {
  if constexpr (Choice<T>)
    if (!isMember(T(std::get<int>(v)))) throw ArgumentException("There is no such choice.", "value");
  if constexpr (storageOf<T>() == StorageType::Integer) return T(std::get<int>(v));
  else if constexpr (storageOf<T>() == StorageType::None) return {};
  else return std::get<T>(v);
}

// What a field says about where its element stands. Curves say it without being asked.
enum class Placed : std::uint8_t {
  None,
  Within,  // in the element itself: it goes along and stays as it is
  Point,
  Direction,
  Angle,      // about the vertical, counterclockwise from x
  Elevation,  // above the origin
};

struct ManyIds;

struct FieldType {
  std::uint32_t size;   // bytes in a file; 0 when the value tells its own length
  StorageType storage;  // as a parameter
  bool holdsIds;
  void (*write)(const void*, Writer&);
  void (*read)(void*, Reader&);
  bool (*equal)(const void*, const void*);
  void (*swap)(void*, void*);
  void (*readIds)(const void*, ReadId);
  void (*mapIds)(void*, MapId);
  ParameterValue (*get)(const void*);  // for fields that are built-in parameters
  void (*set)(void*, const ParameterValue&);
  bool isCurve;                                   // a CurvePtr
  bool holdsCurve;                                // at any depth
  void (*carry)(void*, const geo::Trf&, Placed);  // to another place
  std::uint32_t bytes;              // that it takes up in an element; 0: they differ even where the values are equal
  bool (*isPossible)(const void*);  // whether the value may be in a model; null: all may. See fieldTypes.h
  std::uint8_t form;                // what kind of value it is, as files tell it
  const ManyIds* manyIds;           // null: its values are small, or have to be read
};

template<class T> const FieldType& fieldType();  // see fieldTypes.h, which only lists of classes include

}  // namespace Vantrel::Engine
