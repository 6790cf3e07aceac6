// What the things in a space need, and how much light its lamps give.
#pragma once

namespace Vantrel::Engine {

class RoomElem;

struct SpaceLoads {  // mechanical equipment, and all else by its kind of load
  double hvac = 0, lighting = 0, power = 0, other = 0;
  double light = 0;  // lumens that reach its work plane
};
SpaceLoads getSpaceLoads(const RoomElem& space);
double getAverageIllumination(const RoomElem& space);
void addSpaceLoadParameters();  // so that spaces tell them

}  // namespace Vantrel::Engine
