#pragma once

namespace Vantrel::Engine {

class ADocument;

void warnOfSameSlabs(ADocument& document);  // in one place: they count twice

}  // namespace Vantrel::Engine
