/*
 * Turns duct placeholders into ducts and joins placeholders to one another, leaving the work to
 * the helpers convert, joinEnds and joinRuns. Callers say what to join in two ways: by connectors,
 * where the ends themselves are given, or by the ids of whole runs, where the place of the joint
 * is not given. Nothing is kept between calls, and the helper's answer is returned as it is.
 */
#include "interface/DB/networks/MechanicalUtils.h"
#include "interface/DB/networks/joinPlaceholders.h"

namespace Vantrel::Tarsil::DB::Mechanical {

std::vector<ElementId> MechanicalUtils::ConvertDuctPlaceholders(const Ref<Document>& document,
                                                                const std::vector<ElementId>& placeholderIds) {
  return convert<eng::QynDuctCurve>(ARG(document), ARG(placeholderIds));
}

// Joined at their ends
bool MechanicalUtils::ConnectDuctPlaceholdersAtElbow(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                     const Ref<Connector>& connector2) {
  // joinEnds is not told which joint is meant: the number of connectors says it, two here, three
  // for a tee and four for a cross.
  return joinEnds(ARG(document), ARG(connector1), ARG(connector2));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtTee(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                   const Ref<Connector>& connector2, const Ref<Connector>& connector3) {
  return joinEnds(ARG(document), ARG(connector1), ARG(connector2), ARG(connector3));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtCross(const Ref<Document>& document, const Ref<Connector>& connector1,
                                                     const Ref<Connector>& connector2, const Ref<Connector>& connector3,
                                                     const Ref<Connector>& connector4) {
  return joinEnds(ARG(document), ARG(connector1), ARG(connector2), ARG(connector3), ARG(connector4));
}

// Joined wherever they cross
bool MechanicalUtils::ConnectDuctPlaceholdersAtElbow(const Ref<Document>& document, ElementId placeholder1Id,
                                                     ElementId placeholder2Id) {
  // Two ids can mean an elbow, a tee or a cross, so here the count decides nothing and the
  // template argument names the joint.
  return joinRuns<eng::QynDuctCurve, eng::joinAtElbow>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtTee(const Ref<Document>& document, ElementId placeholder1Id,
                                                   ElementId placeholder2Id) {
  return joinRuns<eng::QynDuctCurve, eng::joinAtTee>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                                     ElementId placeholder2Id, ElementId placeholder3Id) {
  // Three runs and two runs both make a cross but through different joiners, so this overload must
  // keep kCrossOfThree and the next one kCross.
  return joinRuns<eng::QynDuctCurve, kCrossOfThree>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id),
                                                    ARG(placeholder3Id));
}
bool MechanicalUtils::ConnectDuctPlaceholdersAtCross(const Ref<Document>& document, ElementId placeholder1Id,
                                                     ElementId placeholder2Id) {
  return joinRuns<eng::QynDuctCurve, kCross>(ARG(document), ARG(placeholder1Id), ARG(placeholder2Id));
}

}  // namespace Vantrel::Tarsil::DB::Mechanical
