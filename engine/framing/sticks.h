#pragma once
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class DBView;
class FamilyInstance;

// What stands for a beam, a brace or a column in a coarse view; null where it shows as it is.
geo::RepPtr stickOf(const FamilyInstance& e, const DBView& view);

}  // namespace Vantrel::Engine
