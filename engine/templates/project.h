// What a new project holds before anybody draws in it.
#pragma once

namespace Vantrel::Engine {

class ADocument;
void addProjectContent(ADocument& document);  // inside a transaction

}  // namespace Vantrel::Engine
