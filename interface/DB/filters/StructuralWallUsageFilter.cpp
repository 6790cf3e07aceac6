/*
 * Selects walls by their structural usage: the constructor packs the usage and the inversion flag
 * into an engine filter, from which the getter reads the usage back.
 */
#include "interface/DB/filters/StructuralWallUsageFilter.h"
#include "engine/filters/filters.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB::Structure {

StructuralWallUsageFilter::StructuralWallUsageFilter(DB::StructuralWallUsage structuralWallUsage, bool inverted)
    : ElementSlowFilter(make<Engine>(ARG(structuralWallUsage), ARG(inverted))) {}
DB::StructuralWallUsage StructuralWallUsageFilter::get_StructuralWallUsage() const {
  return get<&Engine::wanted>(this);
}

}  // namespace Vantrel::Tarsil::DB::Structure
