/*
 * Lists the phases of a document and tells in which phase an element was created or demolished and
 * how it stands to a given phase, by wrapping what the engine answers.
 */
#include "interface/DB/phases/Phase.h"
#include "engine/families/Family.h"
#include "engine/phases/ProjectPhase.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

Ref<PhaseArray> Document::get_Phases() const {
  return call([&] {
    // Where the engine finds no owner family for the document, the list is handed out as fixed.
    const bool isFixed = !eng::getOwnerFamily(engine(this));
    return list<PhaseArray, Phase>(engine(this), published(eng::AllProjectPhases::of(engine(this))), isFixed);
  });
}

Ref<Phase> Element::get_PhaseCreated() const { return ref<Phase, &eng::Element::phaseCreated>(this); }
Ref<Phase> Element::get_PhaseDemolished() const { return ref<Phase, &eng::Element::phaseDemolished>(this); }
ElementOnPhaseStatus Element::GetPhaseStatus(ElementId phaseId) const {
  return call([&](ElementId phase) { return eng::getElementPhaseStatus(engine(this), phase); }, ARG(phaseId));
}

}  // namespace Vantrel::Tarsil::DB
