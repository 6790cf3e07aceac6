// Curtain walls, masses, and families of people's own.
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

const HouseTrade toldFacades{{}};

}  // namespace Vantrel::Tarsil
