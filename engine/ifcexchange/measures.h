// How large elements are, in the units of IFC files.
#pragma once
#include "engine/ifcexchange/properties.h"

namespace Vantrel::Engine {

double inFile(const ADocument& document, double feet, int dimensions = 1);  // a length, an area, or a volume
// The quantities that go with an element of that kind.
std::vector<IFCQuantity> baseQuantitiesOf(const Element& e);
double perimeterOf(const Element& slab);  // of its upper side, in feet
bool isExternal(const Element& e);        // it is part of the building's skin, or stands in that

}  // namespace Vantrel::Engine
