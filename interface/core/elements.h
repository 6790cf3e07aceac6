// What the members share that move elements or list them. Not for add-ins.
#pragma once
#include "interface/core/Call.h"

namespace Vantrel::Tarsil {

// For arguments that are refused without a name.
template<class T> void requireGiven(const T& value, const Exceptions::FunctionId& at = {}) {
  if (isNull(value)) throw Exceptions::ArgumentNullException("", "Value cannot be null.", at);
}

// For ids that must name elements of the document.
inline void requireFound(const eng::ADocument& document, const std::vector<DB::ElementId>& ids,
                         const ManagedToNativeParameter& info) {
  for (DB::ElementId id : ids)
    if (!document.find(id))
      throw Exceptions::ArgumentException("The document has no element " + std::to_string(id.get_IntegerValue()) + ".",
                                          info.argName, info.funcInfo);
}

// Takes elements to another place, or changes nothing. While updating is suspended, what hangs on them follows later.
template<class F>
void transform(eng::ADocument& document, const char* failure, F operation, const Exceptions::FunctionId& at = {}) {
  if (!document.suspension.afterTransformation) return change(document, failure, operation, at);
  document.requireTransaction();
  eng::SubTransaction scope(document);
  scope.start();
  if (document.attempt(operation) != eng::Err::None) throw Exceptions::InvalidOperationException(failure, at);
  scope.commit();
}

// A transformation that reports with false what the engine refuses. A change outside a transaction is no such answer.
template<class F> bool moved(eng::ADocument& document, F operation) {
  document.requireTransaction();
  try {
    transform(document, "", operation);
    return true;
  } catch (const Exceptions::ModificationForbiddenException&) {
    throw;
  } catch (const Exceptions::ApplicationException&) { return false; }
}

// The ids of the elements that a member is given, in whichever of its forms.
template<class Set> std::vector<DB::ElementId> idsOf(const Ref<Set>& elements) {
  std::vector<DB::ElementId> ids;
  for (const auto& e : elements)
    if (e) ids.push_back(e->get_Id());
  return ids;
}
inline const std::vector<DB::ElementId>& idsOf(const std::vector<DB::ElementId>& ids) { return ids; }
inline std::vector<DB::ElementId> idsOf(const eng::Element& element) { return {element.id()}; }
inline std::vector<DB::ElementId> idsOf(DB::ElementId id) { return {id}; }

// The elements with these ids that are of the class, in a new collection.
template<class Collection, class P>
Ref<Collection> list(const eng::ADocument& document, const std::vector<DB::ElementId>& ids, bool readOnly = true) {
  auto all = New<Collection>();
  for (DB::ElementId id : ids)
    if (const Ref<P> e = wrap<P>(document.find(id))) {
      if constexpr (requires { all->Append(e); }) all->Append(e);
      else all->Insert(e);
    }
  all->set_IsReadOnlyInternal(readOnly);
  return all;
}

}  // namespace Vantrel::Tarsil
