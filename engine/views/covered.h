// What a view reaches, and its lists leave out all the same: what lies under something else, or belongs to the next
// storey. Notes that speak of it stay.
#pragma once
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

bool isLeftOut(const DBView& view, const Element& e, const geo::Outline& box);

}  // namespace Vantrel::Engine
