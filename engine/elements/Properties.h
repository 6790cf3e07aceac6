// Built-in parameters that are computed, not stored. Declared in the class, listed in its source file:
//   void VWall::properties(Properties<VWall>& p) { p.add<&VWall::getWidth>(BuiltInParameter::WALL_ATTR_WIDTH_PARAM); }
#pragma once
#include <functional>
#include <optional>
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// The value that a getter gives. One of std::optional: some elements lack the parameter.
template<class T> struct PropertyValue {
  using Type = T;
  static ParameterValue get(const T& value) { return toParameter(value); }
  static constexpr bool isOptional = false;
};
template<class T> struct PropertyValue<std::optional<T>> {
  using Type = T;
  static ParameterValue get(const std::optional<T>& value) { return value ? toParameter(*value) : ParameterValue(); }
  static constexpr bool isOptional = true;
};

template<class C> class Properties {
  std::vector<Property>& list_;
  // Element itself has no first object that knows its fields; they are the same in all classes.
  using Known = std::conditional_t<std::is_same_v<C, Element>, InternalElement, C>;
public:
  explicit Properties(std::vector<Property>& list) : list_(list) {}
  // Where no other element has a part in the value, say from which fields it follows.
  template<auto get, auto set = nullptr> void add(BuiltInParameter id, auto... fields) {
    add<get, set>(id);
    list_.back().from = (classOf<Known>().bitOf(fields) | ...);
  }
  // Get and set are members; get may also be a field, and both may be functions of an element.
  template<auto get, auto set = nullptr> void add(BuiltInParameter id) {
    using Result = PropertyValue<std::remove_cvref_t<std::invoke_result_t<decltype(get), const C&>>>;
    using Value = typename Result::Type;
    Property p{id, storageOf<Value>(), [](const Element& e) { return Result::get(valueOf<get>(e)); }, nullptr,
               0,  Result::isOptional};
    if constexpr (std::is_member_object_pointer_v<decltype(get)>) p.from = classOf<Known>().bitOf(get);
    if constexpr (!std::is_null_pointer_v<decltype(set)>)
      p.set = [](Element& e, const ParameterValue& v) {
        std::invoke(set, static_cast<C&>(e), fromParameter<Value>(v));
      };
    list_.push_back(p);
  }
private:
  template<auto get> static decltype(auto) valueOf(const Element& e) {  // a field of a base class will do, too
    return std::invoke(get, static_cast<const C&>(e));
  }
};

}  // namespace Vantrel::Engine
