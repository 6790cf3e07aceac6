// Where a host stands, told by its line: what lies in it goes along when it goes elsewhere, and stays when it only
// grows.
#pragma once
#include <optional>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

struct HostLine {
  geo::Vec from, to;
  bool isUpright = false;  // their heights are those of its foot and its head
  // Of what lies there. Without a point: of all.
  std::optional<geo::Trf> wayTo(const HostLine& now, const std::optional<geo::Vec>& at = {}) const;
};

}  // namespace Vantrel::Engine
