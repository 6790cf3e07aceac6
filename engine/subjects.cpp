// What the subjects of the engine hand to the application that runs them. No other file knows them all.
#include "engine/application/TarsilApplication.h"
#include "engine/checks/checks.h"
#include "engine/options/DesignOption.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

void addAllClasses();

void joinSubjects(TarsilApplication& application) {
  addAllClasses();
  addCommonProperties();
  application.checkChanges = checkChanges;
  application.welcome = DesignOption::welcome;
}

}  // namespace Vantrel::Engine
