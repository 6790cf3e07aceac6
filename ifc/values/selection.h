// A select's value: an instance, or a value together with its type.
#pragma once
#include <variant>
#include "ifc/values/aggregates.h"

namespace ifc {

class Selection {
public:
  using Value = std::variant<std::monostate, IfcAnyHandle, IfcReal, IfcInt, IfcNumber, IfcLogic, IfcString, AnyChoice,
                             Values<IfcReal>, Values<IfcInt>>;
  Selection() = default;
  Selection(std::uint16_t type, Value value) : type(type), value(std::move(value)) {}

  bool HasValue() const { return value.index() != 0; }
  void UnSet() { value = {}; }
  std::int32_t GetType() const { return handle().GetType(); }  // of the instance; 653 when there is none
  IfcLogVal IsEqual(const Selection&) const;                   // values of different types are not

  std::uint16_t type = 0;  // among the defined types
  Value value;
protected:
  IfcAnyHandle handle() const { return value.index() == 1 ? std::get<1>(value) : IfcAnyHandle(); }
  bool isInstance(Entities entity) const { return handle().IsKindOf(entity); }
  bool isTyped(std::uint16_t t) const { return value.index() > 1 && type == t; }
  template<class Handle> Handle instance() const {
    return isInstance(Handle::entity) ? Handle(handle().GetInstance()) : Handle();
  }
  template<class T, class Held> T get(std::uint16_t t) const {
    T result;
    if (isTyped(t)) static_cast<Held&>(result) = std::get<Held>(value);
    return result;
  }
};

// What the generated getters and setters do, once for every hand-written class. A handle to an instance of another
// entity, to a deleted one or to none leaves values unset and ignores new ones.
template<class Value> struct Access {
  static void get(const IfcAnyHandle&, Entities, std::size_t attribute, Value&);
  static void set(const IfcAnyHandle&, Entities, std::size_t attribute, const Value&);
};
void getReferring(const IfcAnyHandle&, Entities, std::uint32_t relation, Values<IfcAnyHandle>&);  // newest first
void getReferring(const IfcAnyHandle&, Entities, std::uint32_t relation, IfcAnyHandle&);          // the newest

}  // namespace ifc
