// What can be done to the kinds of electrical loads, and to what is needed of them at once.
#include "interface/DB/demand/ElectricalDemand.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB::Electrical;
using DemandFactor = ElectricalDemandFactorDefinition;

// The upper limit is the lower one plus a pick that is not negative, so the range is never
// reversed. Picks of 2 and 0 give the range 2 to 2, which holds a single number.
static Ref<ElectricalDemandFactorValue> anyRange(Doer& d) {
  const double from = d.pick(3), to = from + d.pick(3);
  return New<ElectricalDemandFactorValue>(from, to, d.number(0, 1));
}
// Leaves one definition with a range and one classification linked to it, so the deeds below find
// both kinds of element.
static void addDemands(Doer& d) {
  const auto definition = DemandFactor::Create(d.document, d.newName());
  definition->AddValue(anyRange(d));
  ElectricalLoadClassification::Create(d.document, d.newName())->set_DemandFactorId(definition->get_Id());
}

// The rule type and the space class are cast from picked numbers, so the limits 5 and 3 must stay
// within the enumerations: their setters refuse other values.
static const Deed toDemands[] = {
    {"ElectricalDemandFactorDefinition.Create", [](Doer& d) { DemandFactor::Create(d.document, d.name()); }},
    SETS(ElectricalDemandFactorDefinition, RuleType, ElectricalDemandFactorRule(d.pick(5))),
    SETS(ElectricalDemandFactorDefinition, AdditionalLoad, d.number(0, 1000)),
    SETS(ElectricalDemandFactorDefinition, IncludeAdditionalLoad, d.perhaps()),
    {"ElectricalDemandFactorDefinition.AddValue",
     [](Doer& d) {
       const auto definition = d.one<DemandFactor>();
       definition->AddValue(anyRange(d));
     }},
    {"ElectricalDemandFactorDefinition.RemoveValue",
     [](Doer& d) {
       const auto definition = d.one<DemandFactor>();
       // These are copies, so RemoveValue has to find the range by its content, not by object
       // identity.
       const auto values = definition->GetValues();
       definition->RemoveValue(values[std::size_t(d.pick(int(values.size())))]);
     }},
    {"ElectricalDemandFactorDefinition.SetValues",
     [](Doer& d) {
       const auto definition = d.one<DemandFactor>();
       // Drawn independently, so the two ranges may overlap or even coincide.
       const auto first = anyRange(d), second = anyRange(d);
       definition->SetValues({first, second});
     }},
    {"ElectricalDemandFactorDefinition.ClearValues", [](Doer& d) { d.one<DemandFactor>()->ClearValues(); }},
    {"ElectricalLoadClassification.Create",
     [](Doer& d) { ElectricalLoadClassification::Create(d.document, d.name()); }},
    SETS(ElectricalLoadClassification, DemandFactorId, d.one<DemandFactor>()->get_Id()),
    SETS(ElectricalLoadClassification, SpaceLoadClass, ElectricalLoadClassificationSpace(d.pick(3))),
};
static const Subject demands("Demands", addDemands, toDemands);
