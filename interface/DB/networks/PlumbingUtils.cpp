#include "interface/DB/networks/PlumbingUtils.h"
#include "interface/DB/networks/joinPlaceholders.h"

namespace Vantrel::Tarsil::DB::Plumbing {

using EnginePipe = eng::QynPipeCurve;

std::vector<ElementId> PlumbingUtils::ConvertPipePlaceholders(const Ref<Document>& document,
                                                              const std::vector<ElementId>& placeholderIds) {
  return call([&](const auto&...) { return convert<EnginePipe>(document, placeholderIds); }, ARG(document),
              ARG(placeholderIds));
}

bool PlumbingUtils::ConnectPipePlaceholdersAtElbow(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                   const Ref<Connector>& connector2) {
  return call([&](const auto&) { return joinEnds(document, {ARG(connector1), ARG(connector2)}); }, ARG(document));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtTee(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                 const Ref<Connector>& connector2, const Ref<Connector>& connector3) {
  return call(
      [&](const auto&) {
        return joinEnds(document, {ARG(connector1), ARG(connector2), ARG(connector3)});
      },
      ARG(document));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtCross(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                   const Ref<Connector>& connector2, const Ref<Connector>& connector3,
                                                   const Ref<Connector>& connector4) {
  return call(
      [&](const auto&) {
        return joinEnds(document, {ARG(connector1), ARG(connector2), ARG(connector3), ARG(connector4)});
      },
      ARG(document));
}

static const EnginePipe& runPipe(const Ref<Document>& document, const Arg<ElementId>& id) {
  return placeholderOf<EnginePipe>(engine(document), id.value, id.info.argName);
}
template<auto join, class... Ids> static bool joinPipe(const Arg<Ref<Document>>& document, const Arg<Ids>&... ids) {
  return call(
      [&](const auto&...) { return joined(document.value, [&] { return join(runPipe(document.value, ids)...); }); },
      document, ids...);
}
static constexpr bool (*kCrossPipe)(const eng::Run&, const eng::Run&) = eng::joinAtCross;
static constexpr bool (*kCrossOfThreePipe)(const eng::Run&, const eng::Run&, const eng::Run&) = eng::joinAtCross;

bool PlumbingUtils::ConnectPipePlaceholdersAtElbow(const Ref<Document>& document, ElementId placeholder1Id,
                                                   ElementId placeholder2Id) {
  return joinPipe<eng::joinAtElbow>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtTee(const Ref<Document>& document, ElementId placeholder1Id,
                                                 ElementId placeholder2Id) {
  return joinPipe<eng::joinAtTee>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                                   ElementId placeholder2Id, ElementId placeholder3Id) {
  return joinPipe<kCrossOfThreePipe>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id), ARG(placeholder3Id));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                                   ElementId placeholder2Id) {
  return joinPipe<kCrossPipe>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}

}  // namespace Vantrel::Tarsil::DB::Plumbing
