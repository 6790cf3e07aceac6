// Walls by what they bear.
#pragma once
#include "interface/DB/filters/ElementFilters.h"

namespace Vantrel::Engine {
// Declared only, so that the alias Engine in the class below can name the engine's class of the
// same name without including its header.
class StructuralWallUsageFilter;
}
namespace Vantrel::Tarsil::DB::Structure {

class StructuralWallUsageFilter : public ElementSlowFilter {
public:
  using Engine = Vantrel::Engine::StructuralWallUsageFilter;
  explicit StructuralWallUsageFilter(DB::StructuralWallUsage structuralWallUsage, bool inverted = false);
  DB::StructuralWallUsage get_StructuralWallUsage() const;
};

}  // namespace Vantrel::Tarsil::DB::Structure
