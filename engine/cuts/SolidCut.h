// One element cuts another: their shapes overlap, and what they share is taken out of that one.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/elements/Standpoint.h"
#include "engine/solids/graphics.h"
#include "runtime/enumerations/Hosts.h"

namespace Vantrel::Engine {

using Tarsil::DB::CutFailureReason;

class SolidCut : public ElementClass<SolidCut, InternalElement> {
public:
  FIELD(ElementId, cutterId, {}, Link::LiesIn);
  FIELD(ElementId, cutId, {}, Link::StandsIn);  // others that cut it do not hear of this one
  FIELD(bool, splitsFaces);                     // of the cutter, along the border of what both share
  bool isSameThingAs(const Element& other) const override {
    const auto& o = static_cast<const SolidCut&>(other);
    return cutterId == o.cutterId && cutId == o.cutId;
  }
  // So far above the cutter it is gone as well: a wall that ends at a thin roof does not go on behind that.
  FIELD(double, beyond, {}, Limit::Offset);
  void regenerate(ADocument& document) const override;  // refuses a ring, in which each would wait for the next one
  std::span<const Check> getChecks() const override;
};

class Coping : public ElementClass<Coping, SolidCut> {};    // of one framing member by another
class HostCut : public ElementClass<HostCut, SolidCut> {};  // by the voids of what stands in it, and nothing else

// What others leave of an element's solid or shape. Who can be cut asks when somebody looks, not when it is renewed:
// the others may still be what they were. Who cuts it then, isThereBeside() says.
geo::SolidPtr solidLessCuts(const Element& e, const geo::SolidPtr& whole, const Standpoint& when = {});
geo::RepPtr shapeLessCuts(const Element& e, const geo::RepPtr& whole);
bool canBeDrawnCut(const Element& e);  // false: it stays whole, as all stand now
// Meanwhile its shape is what others have not cut: enough for whom a face concerns, and what lies on that cuts it.
void whileUncut(const Element& e, FunctionRef<void()> ask);

bool cutsWithVoids(const Element& e);  // it was made to cut others, as a family that takes a notch out of them
CutFailureReason whyNotCut(const Element& cutter, const Element& cut);  // CutAllowed: it can
ElementId addCut(ADocument& document, const Element& cutter, const Element& cut);
void addCoping(const Element& cutter, const Element& cut);
bool removeCoping(const Element& cutter, const Element& cut);  // false: there is none
std::vector<ElementId> copingsOf(const Element& cut);          // those that cut it, ascending
// Those of whichever cuts the other. Refuses round ones.
Err splitFaces(const Element& one, const Element& other, bool split);
void removeCut(const Element& one, const Element& other);  // whichever cuts the other
const SolidCut* findCut(const Element& cutter, const Element& cut);
std::vector<ElementId> cuttersOf(const Element& e);  // ascending
std::vector<ElementId> cutBy(const Element& e);

}  // namespace Vantrel::Engine
