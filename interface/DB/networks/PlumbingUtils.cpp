/*
 * Hands the calls for pipe placeholders on to the functions of joinPlaceholders.h, naming pipes as
 * the kind of curve where these ask for it. Connectors go to joinEnds, which joins the very ends
 * it is given. Ids go to joinRuns, with the way of joining chosen at compile time. Joining comes
 * before converting, since the fittings are made from the joints. Nothing is kept here between two
 * calls.
 */
#include "interface/DB/networks/PlumbingUtils.h"
#include "interface/DB/networks/joinPlaceholders.h"

namespace Vantrel::Tarsil::DB::Plumbing {

std::vector<ElementId> PlumbingUtils::ConvertPipePlaceholders(const Ref<Document>& document,
                                                              const std::vector<ElementId>& placeholderIds) {
  // The curve class is what ties the conversion to pipes.
  return convert<eng::QynPipeCurve>(ARG(document), ARG(placeholderIds));
}

// Joined at their ends
bool PlumbingUtils::ConnectPipePlaceholdersAtElbow(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                   const Ref<Connector>& connector2) {
  return joinEnds(ARG(document), ARG(connector1), ARG(connector2));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtTee(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                 const Ref<Connector>& connector2, const Ref<Connector>& connector3) {
  return joinEnds(ARG(document), ARG(connector1), ARG(connector2), ARG(connector3));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtCross(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                   const Ref<Connector>& connector2, const Ref<Connector>& connector3,
                                                   const Ref<Connector>& connector4) {
  return joinEnds(ARG(document), ARG(connector1), ARG(connector2), ARG(connector3), ARG(connector4));
}

// Joined wherever they cross
bool PlumbingUtils::ConnectPipePlaceholdersAtElbow(const Ref<Document>& document, ElementId placeholder1Id,
                                                   ElementId placeholder2Id) {
  // The result says whether a joint was made, so a repeated call gives false.
  return joinRuns<eng::QynPipeCurve, eng::joinAtElbow>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtTee(const Ref<Document>& document, ElementId placeholder1Id,
                                                 ElementId placeholder2Id) {
  // The order counts: the first runs through and the second ends at it. A branch at x = 10 that
  // stops at y = 1 is drawn on to a main at y = 0.
  return joinRuns<eng::QynPipeCurve, eng::joinAtTee>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                                   ElementId placeholder2Id, ElementId placeholder3Id) {
  // Here the first runs through and the two others come from either side, where the overload below
  // takes two lines that both run through.
  return joinRuns<eng::QynPipeCurve, kCrossOfThree>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id),
                                                    ARG(placeholder3Id));
}
bool PlumbingUtils::ConnectPipePlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                                   ElementId placeholder2Id) {
  return joinRuns<eng::QynPipeCurve, kCross>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}

}  // namespace Vantrel::Tarsil::DB::Plumbing
