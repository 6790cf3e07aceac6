// Marks, dimensions and tags in views.
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

const HouseTrade toldNotes{{}};

}  // namespace Vantrel::Tarsil
