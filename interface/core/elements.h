// What the members share that move elements or list them. Not for add-ins.
#pragma once
#include "engine/types/ElementType.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil {

// For ids that must name elements of the document.
inline void requireFound(const eng::ADocument& document, const std::vector<DB::ElementId>& ids, const char* argName) {
  for (DB::ElementId id : ids)
    if (!document.find(id))
      throw Exceptions::ArgumentException("The document has no element " + std::to_string(id.get_IntegerValue()) + ".",
                                          argName, FunctionId::ofMember());
}

// Takes elements to another place, or changes nothing. While updating is suspended, what hangs on them follows later.
template<class F> void transform(eng::ADocument& document, const char* failure, F operation) {
  requireDone(attempt(document, operation, !document.suspension.afterTransformation), failure);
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

// For classes whose members name their own kind of type:
//   void Grid::set_GridType(const Ref<DB::GridType>& value) { setType(this, ARG(value), "Grid type is not valid."); }
template<class P, class T> void setType(const P* self, const Arg<Ref<T>>& value, const char* incompatible) {
  call(
      self,
      [&](const eng::ElementType& type) {
        if (!eng::isValidType(engine(self), type.id()))
          throw Exceptions::ArgumentException(incompatible, value.info.argName, FunctionId::ofMember());
        change(self, [&] { eng::changeTypeId(engine(self), type.id()); });
      },
      value);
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
