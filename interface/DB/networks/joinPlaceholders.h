// What MechanicalUtils and PlumbingUtils share. Not for add-ins.
#pragma once
#include "engine/networks/placeholders.h"
#include "engine/networks/runs.h"
#include "interface/core/Call.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

template<class E>
const E& placeholderOf(const eng::ADocument& document, const Arg<ElementId>& id, bool mayBeReal = false) {
  const E* run = document.find<E>(id.value);
  if (run && (run->isPlaceholder || mayBeReal)) return *run;
  throw Exceptions::ArgumentException("The id names no such placeholder.", id.info.argName, FunctionId::ofMember());
}

template<class E>
std::vector<ElementId> convert(const Arg<Ref<Document>>& in, const Arg<std::vector<ElementId>>& placeholders) {
  return call(
      [&](const auto&...) {
        eng::ADocument& document = engine(in.value);
        // Who converts one after the other comes to what has become real with its line.
        for (const ElementId id : placeholders.value) placeholderOf<E>(document, Arg(id, placeholders.info), true);
        return change(document, "The placeholders cannot be converted.",
                      [&] { return eng::convertPlaceholders(document, placeholders.value); });
      },
      in, placeholders);
}

// Runs the operation as a whole, and gives its answer.
template<class F> bool joined(const Ref<Document>& in, F operation) {
  return change(engine(in), "The placeholders cannot be connected.", operation);
}
template<class... Connectors> bool joinEnds(const Arg<Ref<Document>>& in, const Connectors&... connectors) {
  return call(
      [&](const auto&) {
        std::vector<eng::ConnectorAt> ends;
        for (const Arg<Ref<Connector>>& c : {connectors...}) {
          if (!c.value) throwNullArgument(c.info);
          requireIn(engine(in.value), c.value, c.info.argName);
          engine(c.value);
          ends.push_back({&engine(c.value->owner()), c.value->key()});
        }
        return joined(in.value, [&] { return eng::joinPlaceholders(ends); });
      },
      in);
}
// The same of whole runs, by one of the ways in which the engine joins these.
template<class E, auto join, class... Ids> bool joinRuns(const Arg<Ref<Document>>& in, const Ids&... ids) {
  return call(
      [&](const auto&...) {
        return joined(in.value, [&] { return join(placeholderOf<E>(engine(in.value), ids)...); });
      },
      in, ids...);
}
inline constexpr bool (*kCross)(const eng::Run&, const eng::Run&) = eng::joinAtCross;
inline constexpr bool (*kCrossOfThree)(const eng::Run&, const eng::Run&, const eng::Run&) = eng::joinAtCross;

}  // namespace Vantrel::Tarsil::DB
