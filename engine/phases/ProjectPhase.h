// The stages in which a building comes about, in their order.
#pragma once
#include "engine/document/ADocument.h"
#include "runtime/enumerations/Elements.h"

namespace Vantrel::Engine {

using Tarsil::DB::ElementOnPhaseStatus;

class ProjectPhase : public ElementClass<ProjectPhase, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::PHASE_NAME, Concerns::Nobody});
  std::string getName() const override { return name; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }  // whatever is built is built in one
  bool canBeValueOf(ElementId parameter, Tarsil::DB::ParameterType) const override {
    return parameter == BuiltInParameter::PHASE_CREATED || parameter == BuiltInParameter::PHASE_DEMOLISHED;
  }
};

class AllProjectPhases : public ElementClass<AllProjectPhases, InternalElement> {
public:
  FIELD(Arr<ElementId>, phaseIds, {}, Link::Remarks);  // the earliest first
  Needed getNeeded() const override { return Needed::Always; }

  void regenerate(ADocument& document) const override;  // takes in phases that came without their place

  static const Arr<ElementId>& of(const ADocument& document);  // none in a family
  static ElementId getLastPhaseId(const ADocument& document);  // invalid when there is none
  // Whether something built in one phase can be demolished in the other: not before.
  static bool isOrderCorrect(const ADocument& document, ElementId created, ElementId demolished);
  static ElementId add(ADocument& document, const std::string& name);  // as the last one
  static void welcome(const ADocument& document, Element& made);       // what is made is built in the last one
};

// How an element stands in a phase: no longer than what holds it, as a door goes with its wall. None: it knows no
// phases.
ElementOnPhaseStatus getElementPhaseStatus(const Element& e, ElementId phaseId);
// The same. What knows no phases stands as its whole does, as lines for the analysis of a beam.
ElementOnPhaseStatus getStatusWithWhole(const Element& e, ElementId phaseId);

}  // namespace Vantrel::Engine
