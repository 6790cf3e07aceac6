// Transitions, which lie between two sizes or two shapes: they come where they are needed, and go when they serve
// nothing any more.
#pragma once
#include "engine/networks/fittingWays.h"

namespace Vantrel::Engine {

// The type of a transition between two shapes, or two sizes of one, that the type of one of these names: the first is
// asked first. Invalid: none does.
ElementId findTransition(const std::vector<const Run*>& runs, ConnectorProfileType one, ConnectorProfileType other);

// Where the run begins behind this connector of a fitting, with a transition between if it needs one. None: there is no
// place.
std::optional<geo::Vec> startBehind(const FamilyInstance& fitting, FittingWay& way);

// Where a run leads on into another one, or ends at a fan, a basin or a diffuser, without any other fitting: between
// two sizes or shapes a transition comes, and between equal ones it goes. As long as nobody has resized it, two runs of
// one shape may stay as somebody has joined them.
void leadOver(const Run& run, bool isResized);

}  // namespace Vantrel::Engine
