// What is likely wrong with networks.
#include "engine/checks/warnings.h"
#include "engine/connectors/joints.h"
#include "engine/networks/Run.h"

namespace Vantrel::Engine {

static void checkJointsOfRuns(ADocument& document) {
  warnOfOpenJoints(document, fieldsIn<Run, &Run::line, &Run::typeId, &Run::width, &Run::height>);
}

std::span<const Check> Run::getChecks() const {
  static constexpr Check all[]{checkJointsOfRuns};
  return all;
}

}  // namespace Vantrel::Engine
