// What MechanicalUtils and PlumbingUtils share. Not for add-ins.
#pragma once
#include "engine/networks/placeholders.h"
#include "engine/networks/runs.h"
#include "interface/core/Call.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

template<class E> const E& placeholderOf(const eng::ADocument& document, ElementId id, const char* argName) {
  const E* run = document.find<E>(id);
  if (run && run->isPlaceholder) return *run;
  throw Exceptions::ArgumentException("The id names no such placeholder.", argName, FunctionId::ofMember());
}

template<class E> std::vector<ElementId> convert(const Ref<Document>& in, const std::vector<ElementId>& ids) {
  eng::ADocument& document = engine(in);
  for (const ElementId id : ids) placeholderOf<E>(document, id, "placeholderIds");
  return change(document, "The placeholders cannot be converted.",
                [&] { return eng::convertPlaceholders(document, ids); });
}

// Runs the operation as a whole, and gives its answer.
template<class F> bool joined(const Ref<Document>& in, F operation) {
  return change(engine(in), "The placeholders cannot be connected.", operation);
}
inline bool joinEnds(const Ref<Document>& in, std::initializer_list<Arg<Ref<Connector>>> connectors) {
  std::vector<eng::ConnectorAt> ends;
  for (const Arg<Ref<Connector>>& c : connectors) {
    if (!c.value) throwNullArgument(c.info);
    requireIn(engine(in), c.value, c.info.argName);
    engine(c.value);
    ends.push_back({&engine(c.value->owner()), c.value->key()});
  }
  return joined(in, [&] { return eng::joinPlaceholders(ends); });
}

}  // namespace Vantrel::Tarsil::DB
