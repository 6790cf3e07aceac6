// The air that terminals bring into a space, and take out of it.
#pragma once
#include "engine/connectors/Connector.h"

namespace Vantrel::Engine {

class RoomElem;
using Tarsil::DB::MEPSystemClassification;

double getAirflow(const RoomElem& space, MEPSystemClassification carries);  // ft³/s
void addSpaceAirParameters();                                               // so that spaces tell it

}  // namespace Vantrel::Engine
