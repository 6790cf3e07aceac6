/*
 * Makes types of systems and systems themselves, and finds the type by which an element is drawn.
 * A system stores only its name and type here: what it carries is read from the type, and the type
 * takes its first abbreviation and colour from the classification. Names must be unique within one
 * class of element, which is checked before anything is added to the document.
 */
#include "engine/networks/systems.h"
#include "engine/connectors/fittingCategories.h"
#include "engine/document/names.h"
#include "engine/elements/Properties.h"
#include "engine/networks/insulation.h"
#include "engine/runs/classifications.h"

namespace Vantrel::Engine {

// --- types

// The last five are drawn at the bends and branches of single-line pipes.
bool QynSystemType::allows(RiseDropSymbol symbol) const {
  // Values outside the enumeration are refused first, since the comparison by order alone would
  // let some through.
  return isMember(symbol) &&
         (symbol < RiseDropSymbol::BendThreeQuarterCircle || symbol == RiseDropSymbol::CrossNoOutline);
}
bool QynPipingSystemType::allows(RiseDropSymbol symbol) const { return isMember(symbol); }

Fluid QynPipingSystemType::getFluid() const {
  const auto* fluid = document().find<QynFluidType>(fluidTypeId);
  // With no fluid type at all, the result is a default Fluid.
  if (!fluid) fluid = document().only<QynFluidType>();
  return fluid ? fluid->at(fluidTemperature) : Fluid();
}

bool QynSystemType::isSimilarTo(const ElementType& other) const {
  // The parent's test must come first, as the cast relies on the other type being a system type.
  return Parent::isSimilarTo(other) && static_cast<const QynSystemType&>(other).classification == classification;
}
// One system that uses the type is enough to keep it; users of other classes do not count.
Needed QynSystemType::getNeeded() const {
  bool isUsed = false;
  document().elements().eachUser(id(), classOf<QynSystem>(), [&](const Element&, const Field&) { isUsed = true; });
  return isUsed ? Needed::Always : Needed::No;
}

// Looks at that kind only, so a duct system and a piping system can bear the same name.
static bool isTaken(const ADocument& document, const ARuntimeClass& kind, const std::string& name) {
  bool found = false;
  document.elements().each(kind, [&](const Element& e) { found = found || e.getName() == name; });
  return found;
}

ElementId QynSystemType::create(ADocument& document, const ARuntimeClass& kind, MEPSystemClassification carries,
                                const std::string& name) {
  const ClassificationInfo* info = find(carries);
  // No type exists yet, so the class's prototype tells the domain. All checks come before
  // document.add: a refusal leaves nothing behind.
  if (!info || info->domain != static_cast<const QynSystemType&>(*kind.prototype).getDomain())
    throw ArgumentException("Such systems do not carry that.", "systemClassification", FunctionId::ofMember());
  validateNameString(name, "name");
  if (isTaken(document, kind, name)) throw ArgumentException("Name must be unique.", "name", FunctionId::ofMember());
  const Edit<Element> made = document.add(kind);
  QynSystemType& type = static_cast<QynSystemType&>(*made);
  type.classification = carries;
  type.name = name;
  type.abbreviation = info->abbreviation;
  type.lineColor = info->color;
  return type.id();
}

static std::string nameOfClass(const QynSystemType& type) {
  const ClassificationInfo* info = find(type.classification);
  return info ? info->name : "";
}
void QynSystemType::properties(Properties<QynSystemType>& p) {
  p.add<nameOfClass>(BuiltInParameter::QYN_SYSTEM_CLASSIFICATION_PARAM, &QynSystemType::classification);
}

ElementId findSystemType(const ADocument& document, MEPSystemClassification carries) {
  ElementId first;
  document.each<QynSystemType>([&](const QynSystemType& e) {
    // The walk visits all types, so the test for an invalid id keeps a later match from replacing
    // the first.
    if (first == ElementId() && e.classification == carries) first = e.id();
  });
  return first;
}

// --- systems

static MEPSystemClassification carriedBy(const QynSystem& system) {
  const auto* type = system.document().find<QynSystemType>(system.typeId);
  return type ? type->classification : MEPSystemClassification();
}
MEPSystemClassification QynHvacSystem::getClassification() const { return carriedBy(*this); }
MEPSystemClassification QynPipingSystem::getClassification() const { return carriedBy(*this); }

ElementId createSystem(ADocument& document, const QynSystemType& type, const std::string& name) {
  // Whatever is not for air becomes a piping system.
  const ARuntimeClass& kind = type.getDomain() == Domain::DomainHvac ? classOf<QynHvacSystem>()
                                                                     : classOf<QynPipingSystem>();
  const auto isFree = [&](const std::string& wanted) { return !isTaken(document, kind, wanted); };
  if (!name.empty() && !isFree(name)) throw ArgumentException("Name must be unique.", "name", FunctionId::ofMember());
  // A given name that is taken is refused, while a missing one is made: for a type named Supply,
  // nextName gets "Supply 0" and the test for free names.
  const std::string own = name.empty() ? nextName(type.name + " 0", isFree) : name;
  const Edit<Element> made = document.add(kind);
  static_cast<QynSystem&>(*made).name = own;
  made->typeId = type.id();
  return made->id();
}

const QynSystemType* findSystemTypeOf(const Element& e) {
  // Insulation and lining belong to no system themselves, so their host is asked; without a host
  // there is none.
  if (const auto* around = cast<QynInsulationLiningBase>(&e)) {
    const Element* host = e.document().find(around->hostElementId);
    return host ? findSystemTypeOf(*host) : nullptr;
  }
  // Equipment and the like get null here even if a system contains them.
  if (!cast<Run>(&e) && !isFittingCategory(e.getCategoryId())) return nullptr;
  const QynSystem* system = findSystemOf(e);
  return system ? e.document().find<QynSystemType>(system->typeId) : nullptr;
}

}  // namespace Vantrel::Engine
