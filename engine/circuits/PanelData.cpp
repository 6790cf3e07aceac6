/*
 * Finds what is stored about a panel through the element that points to it, and answers from the
 * class prototype while there is none. Reading adds nothing to the document; getOrAdd alone does.
 */
#include "engine/circuits/PanelData.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

// With prefix "A" and the usual separator, "1,3" becomes "A-1,3". Without slots there is no lone
// "A-".
std::string PanelData::numberOf(const std::string& circuitSlots) const {
  return circuitPrefix.empty() || circuitSlots.empty() ? circuitSlots : circuitPrefix + prefixSeparator + circuitSlots;
}

// Where two people gave one a first value at the same time, all agree on the same.
const PanelData* PanelData::find(const Element& panel) {
  // The smallest id wins, in whatever order the users come.
  const PanelData* found = nullptr;
  panel.document().elements().eachUser(panel.id(), classOf<PanelData>(), [&](const Element& e, const Field&) {
    if (!found || e.id() < found->id()) found = static_cast<const PanelData*>(&e);
  });
  return found;
}
const PanelData& PanelData::of(const Element& panel) {
  const PanelData* own = find(panel);
  return own ? *own : static_cast<const PanelData&>(*classOf<PanelData>().prototype);
}
SlotPlan PanelData::slotsOf(const Element& panel) {
  if (const PanelData* own = find(panel)) return own->slots;
  SlotPlan usual;
  if (partOf(panel) == PartType::SwitchBoard) usual.configuration = PanelConfiguration::OneColumn;
  return usual;
}
Edit<PanelData> PanelData::getOrAdd(const Element& panel) {
  ADocument& document = panel.document();
  if (const PanelData* own = find(panel)) return document.edit(*own);
  // Asked before the new element points to the panel: after that, slotsOf would find it with its
  // default plan, and a switchboard would lose its one column.
  const SlotPlan slots = slotsOf(panel);
  const Edit<PanelData> made = document.add<PanelData>();
  made->slots = slots;
  made->panelId = panel.id();
  return made;
}

// Where the type or its family can't be found, the part is Normal.
PartType partOf(const Element& panel) {
  const auto* symbol = panel.document().find<FamilySymbol>(panel.typeId);
  const auto* family = symbol ? panel.document().find<Family>(symbol->familyId) : nullptr;
  return family ? PartType(family->partType) : PartType::Normal;
}

}  // namespace Vantrel::Engine
