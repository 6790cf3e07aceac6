/*
 * Says what users may change on a beam while its holder has it.
 */
#include "engine/framing/HeldBeam.h"
#include "engine/document/ADocument.h"
#include "runtime/enumerations/Documents.h"

namespace Vantrel::Engine {

Tarsil::DB::WorksetKind HeldBeam::getWorksetKind() const { return Tarsil::DB::WorksetKind::UserWorkset; }

bool HeldBeam::isParameterModifiable(ElementId id) const {
  using enum BuiltInParameter;
  if (isLocked && id == ELEM_TYPE_PARAM) return false;
  // The holder sets line and level whenever it lays its beams, so heights set here would not last.
  for (const BuiltInParameter place : {STRUCTURAL_BEAM_END0_ELEVATION, STRUCTURAL_BEAM_END1_ELEVATION,
                                       INSTANCE_REFERENCE_LEVEL_PARAM, FAMILY_LEVEL_PARAM})
    if (id == place && isHeld()) return false;
  return Parent::isParameterModifiable(id);
}

}  // namespace Vantrel::Engine
