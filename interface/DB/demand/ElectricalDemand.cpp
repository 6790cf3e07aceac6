/*
 * Wraps load classifications, demand factor ranges and the definitions that turn a count or load
 * into a factor. Elements made for a document go through createNamed, while a definition made
 * without one carries a private model. Ranges are separate value objects: a definition takes them
 * in and hands them out by copy, so editing a range changes no definition until it is given back.
 */
#include "interface/DB/demand/ElectricalDemand.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/document/IApplication.h"
#include "engine/document/UndoScope.h"
#include "interface/core/Property.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Electrical {

using namespace Exceptions;

// Shared by both Create methods: call turns the wrapper arguments into an engine document and a
// std::string, then the engine class P::Engine makes the element under that name.
template<class P> static Ref<P> createNamed(const Arg<Ref<DB::Document>>& document, const Arg<String>& name) {
  return call(
      [](eng::ADocument& d, const std::string& text) {
        return create<P>(d, "", [&](eng::ADocument& model) { return P::Engine::create(model, text); });
      },
      document, name);
}

// --- kinds of loads

Ref<ElectricalLoadClassification> ElectricalLoadClassification::Create(const Ref<DB::Document>& ADoc,
                                                                       const String& strName) {
  return createNamed<ElectricalLoadClassification>(ARG(ADoc), ARG(strName));
}
ElementId ElectricalLoadClassification::get_DemandFactorId() const { return get<&Engine::demandFactorId>(this); }
void ElectricalLoadClassification::set_DemandFactorId(const ElementId& demandFactorId) {
  set<&Engine::setDemandFactorId>(this, ARG(demandFactorId));
}
ElectricalLoadClassificationSpace ElectricalLoadClassification::get_SpaceLoadClass() const {
  return get<&Engine::spaceLoadClass>(this);
}
void ElectricalLoadClassification::set_SpaceLoadClass(const ElectricalLoadClassificationSpace& spaceLoadClass) {
  call([&] {
    // A number cast to the enumeration can lie outside its members, so it is checked before it
    // reaches the engine.
    requireMember(spaceLoadClass, "spaceLoadClass");
    set<&Engine::spaceLoadClass>(this, ARG(spaceLoadClass));
  });
}
bool ElectricalLoadClassification::get_Motor() const { return get<&Engine::motor>(this); }

// --- ranges

using Value = ElectricalDemandFactorValue;
Value::ElectricalDemandFactorValue() : Owning(make<Engine>()) {}
// Takes the numbers as they come: (2, 1, 1) can be built, and is refused when AddValue gets it.
Value::ElectricalDemandFactorValue(double minRange, double maxRange, double factor)
    : Owning(Owner(new Engine{minRange, maxRange, factor})) {}
PROPERTY_OF(ElectricalDemandFactorValue, double, MinRange, minRange)
PROPERTY_OF(ElectricalDemandFactorValue, double, MaxRange, maxRange)
PROPERTY_OF(ElectricalDemandFactorValue, double, Factor, factor)
void Value::SetMaxRangeToUnlimited() { set<&Engine::setMaxRangeToUnlimited>(this); }

// --- definitions

using Definition = ElectricalDemandFactorDefinition;

// The transaction is started and kept open here, so the definition can be edited without the
// caller opening one. Member order matters: scope refers to document, so it must be built after it
// and destroyed before it.
struct Definition::Alone {  // in a model of its own, which lasts as long as it does
  eng::ADocument document{eng::IApplication::current()};
  eng::Transaction scope{document, "Alone"};
  const Engine* definition = nullptr;
  Alone() {
    scope.start();
    definition = &*document.add<Engine>();
  }
};
// An element of a real document has no private model, so alone_ stays empty.
Definition::ElectricalDemandFactorDefinition(const Element::Engine& element)
    : Element(element),
      alone_(Owner<Alone>()) {}
// The base is initialised before alone_, so the definition is read while the parameter still owns
// the model; the move comes after.
Definition::ElectricalDemandFactorDefinition(Owner<Alone> alone)
    : Element(*alone->definition),
      alone_(std::move(alone)) {}
Definition::ElectricalDemandFactorDefinition()
    : ElectricalDemandFactorDefinition(call([] { return Owner(new Alone); })) {}

Ref<Definition> Definition::Create(const Ref<DB::Document>& ADoc, const String& strName) {
  return createNamed<Definition>(ARG(ADoc), ARG(strName));
}
PROPERTY_OF(ElectricalDemandFactorDefinition, double, AdditionalLoad, additionalLoad)
PROPERTY_OF(ElectricalDemandFactorDefinition, bool, IncludeAdditionalLoad, includeAdditionalLoad)
ElectricalDemandFactorRule Definition::get_RuleType() const { return get<&Engine::ruleType>(this); }
void Definition::set_RuleType(const ElectricalDemandFactorRule& ruleType) {
  call([&] {
    requireMember(ruleType, "ruleType");
    set<&Engine::ruleType>(this, ARG(ruleType));
  });
}

void Definition::ClearValues() { set<&Engine::clearValues>(this); }
void Definition::AddValue(const Ref<Value>& dfValue) { set<&Engine::addValue>(this, ARG(dfValue)); }
void Definition::RemoveValue(const Ref<Value>& dfValue) { set<&Engine::removeValue>(this, ARG(dfValue)); }
void Definition::SetValues(const std::vector<Ref<Value>>& values) {
  call(
      [&](const std::vector<Ref<Value>>& given) {
        // The full set is gathered first and then replaces the old one in a single edit, so
        // earlier ranges do not remain.
        Engine::Values all;
        for (const Ref<Value>& value : given) all.insert(engine(value));
        edit(this)->setValues(all);
      },
      ARG(values));
}
std::vector<Ref<Value>> Definition::GetValues() const {
  return call([&] {
    std::vector<Ref<Value>> all;
    // The engine's own values are const here; callers get a new object for each.
    for (const eng::ElectricalDemandFactorValue& value : engine(this).values) all.push_back(copyOut<Value>(value));
    return all;
  });
}
int Definition::GetValuesCount() const { return get<&Engine::getValuesCount>(this); }
double Definition::GetApplicableDemandFactor(double numberOrLoad) const {
  // The rule type decides whether the number is read as a quantity or as a load.
  return call([&] { return engine(this).getApplicableDemandFactor(numberOrLoad); });
}

}  // namespace Vantrel::Tarsil::DB::Electrical
