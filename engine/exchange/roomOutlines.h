// The rooms, spaces and areas of a plan as closed lines, from which other programs take their sizes.
#pragma once
#include "engine/views/Page.h"

namespace Vantrel::Engine {

// Of those that the views on the page show, each on the layer of its category.
void addRoomOutlines(const ADocument& document, Page& page);

}  // namespace Vantrel::Engine
