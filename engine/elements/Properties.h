// Built-in parameters that are computed, not stored. Declared in the class, listed in its source file:
//   void VWall::properties(Properties<VWall>& p) { p.add<&VWall::getWidth>(BuiltInParameter::WALL_ATTR_WIDTH_PARAM); }
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

template<class C> class Properties {
  std::vector<Property>& list_;
public:
  explicit Properties(std::vector<Property>& list) : list_(list) {}
  // Where no other element has a part in the value, say from which fields it follows.
  template<auto get, auto set = nullptr> void add(BuiltInParameter id, auto... fields) {
    add<get, set>(id);
    list_.back().from = (classOf<C>().bitOf(fields) | ...);
  }
  template<auto get, auto set = nullptr> void add(BuiltInParameter id) {
    using Value = std::remove_cvref_t<std::invoke_result_t<decltype(get), const C&>>;
    Property p{id, storageOf<Value>(), [](const Element& e) { return toParameter(valueOf<get>(e)); }, nullptr, 0};
    if constexpr (std::is_member_object_pointer_v<decltype(get)>) p.from = classOf<C>().bitOf(get);
    if constexpr (!std::is_null_pointer_v<decltype(set)>)
      p.set = [](Element& e, const ParameterValue& v) { (static_cast<C&>(e).*set)(fromParameter<Value>(v)); };
    list_.push_back(p);
  }
private:
  template<auto get> static decltype(auto) valueOf(const Element& e) {  // a field of a base class will do, too
    if constexpr (std::is_member_function_pointer_v<decltype(get)>) return (static_cast<const C&>(e).*get)();
    else return static_cast<const C&>(e).*get;
  }
};

}  // namespace Vantrel::Engine
