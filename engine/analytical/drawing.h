#pragma once

namespace Vantrel::Engine {

namespace geo {
struct Vec;
}
struct Notes;

// Drawings that cut the model show what lies where they look, and nothing of other storeys.
bool isInView(const Notes& notes, const geo::Vec& at);

}  // namespace Vantrel::Engine
