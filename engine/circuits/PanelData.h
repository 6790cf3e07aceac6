// What a panel knows besides what all instances of families do. It is there from the first value that somebody gives:
// until then its prototype answers.
#pragma once
#include "engine/circuits/SlotPlan.h"
#include "engine/document/ADocument.h"
#include "runtime/enumerations/Connectors.h"

namespace Vantrel::Engine {

using Tarsil::DB::PartType;

class PanelData : public ElementClass<PanelData, InternalElement> {
public:
  FIELD(ElementId, panelId, {}, Link::PartOf);
  FIELD(std::string, name);  // copies get the next one that is free
  FIELD(SlotPlan, slots);
  FIELD(std::string, circuitPrefix);  // with which the numbers of its circuits begin
  FIELD(std::string, prefixSeparator, "-");
  FIELD(ElementId, distributionSysId, {}, Link::Holds);
  std::string getName() const override { return name; }
  bool isSameThingAs(const Element& other) const override {
    return panelId == static_cast<const PanelData&>(other).panelId;
  }
  std::string numberOf(const std::string& slots) const;  // of the circuit that stands there

  static const PanelData* find(const Element& panel);  // null: nobody has given it a value
  static const PanelData& of(const Element& panel);    // or the prototype
  static SlotPlan slotsOf(const Element& panel);       // at first, switchboards have one column
  static Edit<PanelData> getOrAdd(const Element& panel);
};

PartType partOf(const Element& panel);  // a board, a transformer: as its family says

}  // namespace Vantrel::Engine
