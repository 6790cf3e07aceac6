#include "interface/DB/networks/MechanicalUtils.h"
#include "interface/DB/networks/joinPlaceholders.h"

namespace Vantrel::Tarsil::DB::Mechanical {

using EngineDuct = eng::QynDuctCurve;

std::vector<ElementId> MechanicalUtils::ConvertDuctPlaceholders(const Ref<Document>& document,
                                                                const std::vector<ElementId>& placeholderIds) {
  return call([&](const auto&...) { return convert<EngineDuct>(document, placeholderIds); }, ARG(document),
              ARG(placeholderIds));
}

bool MechanicalUtils::ConnectDuctPlaceholdersAtElbow(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                     const Ref<Connector>& connector2) {
  return call([&](const auto&) { return joinEnds(document, {ARG(connector1), ARG(connector2)}); }, ARG(document));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtTee(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                   const Ref<Connector>& connector2, const Ref<Connector>& connector3) {
  return call(
      [&](const auto&) {
        return joinEnds(document, {ARG(connector1), ARG(connector2), ARG(connector3)});
      },
      ARG(document));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtCross(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                     const Ref<Connector>& connector2, const Ref<Connector>& connector3,
                                                     const Ref<Connector>& connector4) {
  return call(
      [&](const auto&) {
        return joinEnds(document, {ARG(connector1), ARG(connector2), ARG(connector3), ARG(connector4)});
      },
      ARG(document));
}

static const EngineDuct& runDuct(const Ref<Document>& document, const Arg<ElementId>& id) {
  return placeholderOf<EngineDuct>(engine(document), id.value, id.info.argName);
}
template<auto join, class... Ids> static bool joinDuct(const Arg<Ref<Document>>& document, const Arg<Ids>&... ids) {
  return call(
      [&](const auto&...) { return joined(document.value, [&] { return join(runDuct(document.value, ids)...); }); },
      document, ids...);
}
static constexpr bool (*kCrossDuct)(const eng::Run&, const eng::Run&) = eng::joinAtCross;
static constexpr bool (*kCrossOfThreeDuct)(const eng::Run&, const eng::Run&, const eng::Run&) = eng::joinAtCross;

bool MechanicalUtils::ConnectDuctPlaceholdersAtElbow(const Ref<Document>& document, ElementId placeholder1Id,
                                                     ElementId placeholder2Id) {
  return joinDuct<eng::joinAtElbow>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtTee(const Ref<Document>& document, ElementId placeholder1Id,
                                                   ElementId placeholder2Id) {
  return joinDuct<eng::joinAtTee>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                                     ElementId placeholder2Id, ElementId placeholder3Id) {
  return joinDuct<kCrossOfThreeDuct>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id), ARG(placeholder3Id));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                                     ElementId placeholder2Id) {
  return joinDuct<kCrossDuct>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}

}  // namespace Vantrel::Tarsil::DB::Mechanical
