// Takes the types of a loaded family into the document in which it is edited.
#pragma once

namespace Vantrel::Engine {

class ADocument;
class Family;

// They replace those of the family's file: who edits a family sees what the building has.
void takeTypesOf(const Family& loaded, ADocument& editor);

}  // namespace Vantrel::Engine
