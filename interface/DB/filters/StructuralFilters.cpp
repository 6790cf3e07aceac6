/*
 * Connects three slow filters to their engine classes. The constructors pass on the value looked
 * for and the inversion, and the getters read that value back from the engine's field wanted. The
 * two material filters take the same enumeration and differ in the engine class that does the
 * test.
 */
#include "interface/DB/filters/StructuralFilters.h"
#include "engine/filters/filters.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB::Structure {

StructuralInstanceUsageFilter::StructuralInstanceUsageFilter(StructuralInstanceUsage structuralUsage, bool inverted)
    : ElementSlowFilter(make<Engine>(ARG(structuralUsage), ARG(inverted))) {}
StructuralInstanceUsage StructuralInstanceUsageFilter::get_StructuralUsage() const {
  // The usage is kept in the engine object alone, so this is what the filter really compares with.
  return get<&Engine::wanted>(this);
}

StructuralMaterialTypeFilter::StructuralMaterialTypeFilter(Structure::StructuralMaterialType structuralMaterialType,
                                                           bool inverted)
    : ElementSlowFilter(make<Engine>(ARG(structuralMaterialType), ARG(inverted))) {}
Structure::StructuralMaterialType StructuralMaterialTypeFilter::get_StructuralMaterialType() const {
  return get<&Engine::wanted>(this);
}

// Engine means this class's own engine filter here, so the same arguments as above lead to a
// different test.
FamilyStructuralMaterialTypeFilter::FamilyStructuralMaterialTypeFilter(
    Structure::StructuralMaterialType structuralMaterialType, bool inverted)
    : ElementSlowFilter(make<Engine>(ARG(structuralMaterialType), ARG(inverted))) {}
Structure::StructuralMaterialType FamilyStructuralMaterialTypeFilter::get_StructuralMaterialType() const {
  return get<&Engine::wanted>(this);
}

}  // namespace Vantrel::Tarsil::DB::Structure
