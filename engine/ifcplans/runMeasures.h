// Where a straight duct or pipe of a file runs, and how large it is.
#pragma once
#include "engine/ifcplans/IFCPorts.h"

namespace Vantrel::Engine {

struct RunMeasures {
  geo::Vec from, to, up;  // up: where its height leads
  Profile profile;
  double inner = 0;  // how wide it is inside; 0: nobody says it
};
std::optional<RunMeasures> measuresByPorts(std::span<const IFCPort> ports);
// The ports tell which way a box leads.
std::optional<RunMeasures> measuresByBody(const IFCBody& body, std::span<const IFCPort> ports);

}  // namespace Vantrel::Engine
