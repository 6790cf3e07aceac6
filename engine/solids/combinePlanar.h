// What is common to solids with plane faces and straight edges, without the solid kernel: most of a building.
#pragma once
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {

// All of them have to be planar. It throws where faces lie so close to each other that only the kernel can tell.
SolidPtr combinePlanar(const Solid&, std::span<const SolidPtr> tools, Combine);

}  // namespace Vantrel::Engine::geo
