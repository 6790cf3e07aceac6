/*
 * Finds a fitting's part type by going from its owner to the symbol and on to the family.
 */
#include "interface/DB/networks/Equipment.h"
#include "engine/families/Family.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB::Mechanical {

DB::PartType MechanicalFitting::get_PartType() const {
  return call([&] { return engine(getOwner()->get_Symbol()->get_Family()).partType; });
}

}  // namespace Vantrel::Tarsil::DB::Mechanical
