// Elements by what they bear, and by what they are made of.
#pragma once
#include "interface/DB/filters/ElementFilters.h"
#include "runtime/enumerations/StructuralType.h"

namespace Vantrel::Engine {
// The engine's classes are only named here, which is enough for the aliases below. Their full
// definitions are needed in the source file that builds them.
class FamilyStructuralMaterialTypeFilter;
class StructuralInstanceUsageFilter;
class StructuralMaterialTypeFilter;
}
namespace Vantrel::Tarsil::DB::Structure {

// The value and the inversion are set once; there are no setters, so another usage needs another
// filter.
class StructuralInstanceUsageFilter : public ElementSlowFilter {  // beams, braces and columns
public:
  using Engine = Vantrel::Engine::StructuralInstanceUsageFilter;
  // With inverted set to true, the filter passes what it would otherwise refuse. As the
  // constructor is explicit, a bare usage does not turn into a filter unnoticed.
  explicit StructuralInstanceUsageFilter(StructuralInstanceUsage structuralUsage, bool inverted = false);
  StructuralInstanceUsage get_StructuralUsage() const;
};

// Asks placed instances for their material. To find the families to load or list, use the next
// filter instead.
class StructuralMaterialTypeFilter : public ElementSlowFilter {  // instances of families
public:
  using Engine = Vantrel::Engine::StructuralMaterialTypeFilter;
  explicit StructuralMaterialTypeFilter(Structure::StructuralMaterialType structuralMaterialType,
                                        bool inverted = false);
  Structure::StructuralMaterialType get_StructuralMaterialType() const;
};

// Takes the same material type as the filter above but passes other elements, so swapping the two
// compiles and gives a different result.
class FamilyStructuralMaterialTypeFilter : public ElementSlowFilter {  // the families themselves
public:
  using Engine = Vantrel::Engine::FamilyStructuralMaterialTypeFilter;
  explicit FamilyStructuralMaterialTypeFilter(Structure::StructuralMaterialType structuralMaterialType,
                                              bool inverted = false);
  // Gives back the type passed to the constructor, whether or not the filter is inverted.
  Structure::StructuralMaterialType get_StructuralMaterialType() const;
};

}  // namespace Vantrel::Tarsil::DB::Structure
