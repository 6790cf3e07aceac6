// What the application needs of subjects that stand above it.
#include "engine/application/TarsilApplication.h"
#include "engine/checks/checks.h"

namespace Vantrel::Engine {

void joinSubjects(TarsilApplication& application) { application.checkChanges = checkChanges; }

}  // namespace Vantrel::Engine
