// What the members that move elements share. Not for add-ins.
#pragma once
#include "interface/core/Call.h"

namespace Vantrel::Tarsil {

// For arguments that are refused without a name.
template<class T> void requireGiven(const T& value, const Exceptions::FunctionId& at = {}) {
  if (isNull(value)) throw Exceptions::ArgumentNullException("", "Value cannot be null.", at);
}

// A change that reports with false what the engine refuses. A change outside a transaction is no such answer.
template<class F> bool moved(eng::ADocument& document, F operation) {
  document.requireTransaction();
  try {
    change(document, "", operation);
    return true;
  } catch (const Exceptions::ModificationForbiddenException&) { throw; } catch (const Exceptions::ApplicationException&) {
    return false;
  }
}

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
