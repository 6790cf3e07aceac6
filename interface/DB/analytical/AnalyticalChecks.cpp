/*
 * Runs two document-wide checks in the engine and returns its verdicts, with call as the way in
 * and ARG turning the interface's arguments into the engine's.
 */
#include "interface/DB/analytical/AnalyticalChecks.h"
#include "engine/analytical/checks.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Structure {

bool AnalyticalSupportChecking::CheckMemberSupports(const Ref<DB::Document>& document,
                                                    const String& progressIndicatorText) {
  // The string has no name because the engine's check takes the document alone.
  return call([](eng::ADocument& d, const std::string&) { return eng::checkMemberSupports(d); }, ARG(document),
              ARG(progressIndicatorText));
}
bool AnalyticalConsistencyChecking::CheckAnalyticalConsistency(const Ref<DB::Document>& document) {
  return call([](eng::ADocument& d) { return eng::checkAnalyticalConsistency(d); }, ARG(document));
}

}  // namespace Vantrel::Tarsil::DB::Structure
