// Ducts, pipes and circuits.
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

const HouseTrade toldServices{{}};

}  // namespace Vantrel::Tarsil
