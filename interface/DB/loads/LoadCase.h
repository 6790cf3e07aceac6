// What orders the loads of a project: natures, cases, usages, and combinations of cases.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/TypedCollections.h"

namespace Vantrel::Engine {
// Declaring these is enough, as the classes below use them only in their Engine aliases.
class LoadCaseElem;
class LoadCombinationElem;
class LoadNatureElem;
class LoadUsageElem;
}
namespace Vantrel::Tarsil::DB::Structure {

// Adds only the Engine alias; everything else, get_Name included, comes from Element.
class LoadNature : public Element {
public:
  using Engine = Vantrel::Engine::LoadNatureElem;
  using Element::Element;
};
class LoadCase : public Element {
public:
  using Engine = Vantrel::Engine::LoadCaseElem;
  using Element::Element;
};
class LoadUsage : public Element {
public:
  using Engine = Vantrel::Engine::LoadUsageElem;
  using Element::Element;
};

// Components and usages are read by indexes from 0 up to one less than their number. With factors
// 1.35 for a case and 1.5 for a combination "A", index 1 gives the factor 1.5 and the name "A".
class LoadCombination : public Element {
public:
  using Engine = Vantrel::Engine::LoadCombinationElem;
  using Element::Element;
  String get_Name() const override;
  void set_Name(const String& name) override;
  // Picks the text of get_CombinationType: 0 is the first, 1 the second, and another value gives
  // an empty text.
  int get_CombinationTypeIndex() const;
  int get_CombinationStateIndex() const;
  String get_CombinationType() const;   // "Combination" or "Envelope"
  String get_CombinationState() const;  // "Serviceability" or "Ultimate"
  // Its components: cases and other combinations. Of one that was deleted, the factor stays.
  int get_NumberOfComponents() const;
  double get_Factor(int index) const;
  // Empty once the component has been deleted.
  String get_CombinationCaseName(int index) const;
  // Also empty for a component that is itself a combination.
  String get_CombinationNatureName(int index) const;
  int get_NumberOfUsages() const;
  String get_UsageName(int index) const;
};

class LoadCaseArray : public TypedArray<LoadCaseArray, LoadCase> {};
using LoadCaseArrayIterator = LoadCaseArray::Iterator;
// Takes the order ByAge, where the sets of load types take ById.
class LoadCaseSet : public TypedSet<LoadCaseSet, LoadCase, ByAge> {};
using LoadCaseSetIterator = LoadCaseSet::Iterator;
class LoadUsageArray : public TypedArray<LoadUsageArray, LoadUsage> {};
using LoadUsageArrayIterator = LoadUsageArray::Iterator;
class LoadCombinationArray : public TypedArray<LoadCombinationArray, LoadCombination> {};
using LoadCombinationArrayIterator = LoadCombinationArray::Iterator;

}  // namespace Vantrel::Tarsil::DB::Structure
