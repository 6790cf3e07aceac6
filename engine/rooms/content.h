// What a new project holds for its rooms: tags, area schemes, the default zone, the construction of the building.
#pragma once

namespace Vantrel::Engine {

class ADocument;
void addRoomContent(ADocument& document);  // inside a transaction

}  // namespace Vantrel::Engine
