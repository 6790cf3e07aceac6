// Whether the lines of runs meet, so that a fitting can stand there.
#pragma once
#include "engine/networks/joining.h"

namespace Vantrel::Engine {

enum class Meeting { Meets, Nearly, BadAngle, Passes };     // Nearly: they miss each other by a hair
Meeting howTheyMeet(const std::vector<ConnectorAt>& ends);  // those that are parallel are not asked
// Each line drawn on as far as need be. None: they are parallel, or pass each other.
std::optional<geo::Vec> crossingOf(const Run& a, const Run& b);
bool meetsSide(const ConnectorAt& branch, const Run& main);  // between its ends

}  // namespace Vantrel::Engine
