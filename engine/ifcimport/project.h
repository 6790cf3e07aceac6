// What an IFC file says of the whole: the project, where it lies, its storeys and grids.
#pragma once
#include <string>

namespace Vantrel::Engine {

class IFCImporter;

void importProject(IFCImporter& importer, const std::string& path);
void importStoreys(IFCImporter& importer);  // the levels of the template become those, with their plans
void importGrids(IFCImporter& importer);    // grids.cpp

}  // namespace Vantrel::Engine
