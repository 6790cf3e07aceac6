// All subjects of the engine, where they join to one. No other file knows them all.
#include "engine/application/TarsilApplication.h"
#include "engine/checks/checks.h"

namespace Vantrel::Engine {

void addArrayClasses();
void addCategoryClasses();
void addDatumClasses();
void addFamilyClasses();
void addGroupClasses();
void addHostClasses();
void addFilterClasses();
void addMaterialClasses();
void addMonitoringClasses();
void addOptionClasses();
void addParameterClasses();
void addPatternClasses();
void addPhaseClasses();
void addPlacementClasses();
void addPointCloudClasses();
void addRootClasses();
void addStorageClasses();
void addStyleClasses();
void addTypeClasses();
void addUnitClasses();
void addUpdaterClasses();
void addViewClasses();
void addWallClasses();

static void addAllClasses() {  // a line for each subject, bases first
  if (!ARuntimeClass::all().empty()) return;
  addRootClasses();
  addTypeClasses();
  addPhaseClasses();
  addOptionClasses();
  addPatternClasses();
  addMaterialClasses();
  addMonitoringClasses();
  addStyleClasses();
  addCategoryClasses();
  addViewClasses();
  addPlacementClasses();
  addDatumClasses();
  addHostClasses();
  addWallClasses();
  addFamilyClasses();
  addGroupClasses();
  addArrayClasses();
  addFilterClasses();
  addPointCloudClasses();
  addStorageClasses();
  addParameterClasses();
  addUnitClasses();
  addUpdaterClasses();
}

void joinSubjects(TarsilApplication& application) {
  addAllClasses();
  application.checkChanges = checkChanges;
}

}  // namespace Vantrel::Engine
