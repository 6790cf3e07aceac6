// Floors, ceilings and roofs, whichever way they lie.
#pragma once
#include <span>
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcplans/RoofPlan.h"

namespace Vantrel::Engine {

class HostObjAttr;
class RoofAttributesBase;

ElementId addCeiling(ADocument& document, const std::vector<geo::Curve>& outline, const HostObjAttr& type,
                     const Level& level, double top);
// As the file has it; each loop is an outline, or a hole in one.
ElementId addLevelSlab(IFCImport& in, const IFCAnyHandle& product, std::span<const std::vector<geo::Curve>> loops,
                       double low, double high);
// Invalid: it is of another shape.
ElementId addSlopedSlab(IFCImport& in, const IFCAnyHandle& product, const IFCBody& body);  // slopes.cpp
ElementId addFoldedSlab(IFCImport& in, const IFCAnyHandle& product, const IFCBody& body);  // folds.cpp
ElementId addSlopedRoof(IFCImport& in, const IFCAnyHandle& product, IFCBody body);         // roofs.cpp
ElementId drawGlazedRoof(IFCImport& in, const IFCAnyHandle& product, std::vector<RoofLoop> loops,
                         const RoofAttributesBase& type);

}  // namespace Vantrel::Engine
