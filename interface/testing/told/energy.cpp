// Spaces and the surfaces between them.
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

const HouseTrade toldEnergy{{}};

}  // namespace Vantrel::Tarsil
