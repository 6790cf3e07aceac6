/*
 * Builds a size from three diameters and two flags, and reads them back from the engine's struct
 * that the object holds. No method here changes a size once it is made.
 */
#include "interface/DB/networks/MEPSize.h"
#include "engine/runs/PipeSizes.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using eng::QynSize;

// The values go into the struct by position. Three neighbours are doubles and two are bools, so a
// swapped pair would still compile.
MEPSize::MEPSize(double nominalDiameter, double innerDiameter, double outerDiameter, bool usedInSizeLists,
                 bool usedInSizing)
    : Owning(Held<QynSize>(
          Owner(new QynSize{nominalDiameter, innerDiameter, outerDiameter, usedInSizeLists, usedInSizing}))) {}
double MEPSize::get_NominalDiameter() const { return get<&QynSize::nominal>(this); }
double MEPSize::get_InnerDiameter() const { return get<&QynSize::inner>(this); }
double MEPSize::get_OuterDiameter() const { return get<&QynSize::outer>(this); }
bool MEPSize::get_UsedInSizeLists() const { return get<&QynSize::inSizeList>(this); }
bool MEPSize::get_UsedInSizing() const { return get<&QynSize::usedBySizing>(this); }

}  // namespace Vantrel::Tarsil::DB
