// What a new project holds before anybody draws in it.
#pragma once

namespace Vantrel::Engine {

class ADocument;
void addProjectContent(ADocument& document);  // inside a transaction
// Parts of it
void addProjectMaterials(ADocument& document);
void addCurtainTypes(ADocument& document);
void addProjectLines(ADocument& document);  // after the styles of the categories

}  // namespace Vantrel::Engine
