/*
 * Gives one document's structural settings to callers as properties, through a weakly held wrapper
 * around an engine element. GetStructuralSettings hands out the wrapper, and the getters and
 * setters then work on the engine element itself, so two wrappers of one document show the same
 * values. Lengths and symbol ids are tested inside the call before they are written, so a refused
 * one leaves the element as it was. The macros only spell out the pairs of getter and setter; the
 * rules lie in setLength and setSymbol.
 */
#include "interface/DB/framing/StructuralSettings.h"
#include "engine/framing/StructuralSettings.h"
#include "engine/geometry/vec.h"
#include "interface/core/Call.h"
#include "interface/core/Property.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Structure {

const StructuralSettings::Engine& StructuralSettings::native() const {
  // The cast is not checked at run time. It holds because GetStructuralSettings passes in nothing
  // but an eng::StructuralSettings, while the constructor would take any Element, so whoever else
  // makes a wrapper must keep to that.
  return static_cast<const Engine&>(m_wpRefObject.getValidPtr());
}

Ref<StructuralSettings> StructuralSettings::GetStructuralSettings(const Ref<Document>& doc) {
  return call(
      [](eng::ADocument& document) -> Ref<StructuralSettings> {
        // A document without settings, such as a family, gives a null pointer here and so a null
        // result, not an exception.
        const auto* settings = document.only<eng::StructuralSettings>();
        return settings ? New<StructuralSettings>(*settings) : nullptr;
      },
      ARG(doc));
}

// Lengths and distances are not below 0.
template<auto field> static void setLength(const StructuralSettings* self, const Arg<double>& length) {
  call(
      self,
      [&](double feet) {
        // The test is written as a negation so that NaN is refused too: both comparisons are false
        // for it. -1 fails the first and 1e200 the second, while 0 and kFarthest themselves pass.
        if (!(feet >= 0 && feet <= eng::geo::kFarthest))
          throw Exceptions::ArgumentOutOfRangeException(length.info.argName, "", FunctionId::ofMember());
        requireDone(write<field>(self, feet));
      },
      length);
}
// An invalid id stands for a plain symbol.
template<auto field>
static void setSymbol(const StructuralSettings* self, bool (*fits)(const eng::Element&), const Arg<ElementId>& symbol) {
  call(
      self,
      [&](ElementId id) {
        // The lookup is null when the document has no element of that id, so the pointer must be
        // tested before fits looks at it.
        const eng::Element* type = documentOf(self).find(id);
        // The default id passes without a look at the type, which is how a symbol is cleared. Any
        // other id must name an element that exists and that fits accepts; a door type exists but
        // is refused for a brace.
        if (!(id == ElementId()) && !(type && fits(*type)))
          throw Exceptions::ArgumentException("The element is no symbol for this.", symbol.info.argName,
                                              FunctionId::ofMember());
        requireDone(write<field>(self, id));
      },
      symbol);
}

// The field serves twice: its address picks what is read and written, and its name as text goes
// along with the argument.
#define LENGTH(Name, field)                                                           \
  double StructuralSettings::get_##Name() const { return get<&Engine::field>(this); } \
  void StructuralSettings::set_##Name(const double& value) {                          \
    setLength<&Engine::field>(this, Arg(value, ManagedToNativeParameter(#field)));    \
  }
// fits must be a static member of the engine class that takes an Element, as its address is passed
// as a plain function pointer.
#define SYMBOL(Name, field, fits)                                                                 \
  ElementId StructuralSettings::get_##Name() const { return get<&Engine::field>(this); }          \
  void StructuralSettings::set_##Name(const ElementId& value) {                                   \
    setSymbol<&Engine::field>(this, &Engine::fits, Arg(value, ManagedToNativeParameter(#field))); \
  }
// The second name must be a field of the engine class, or its address cannot be taken and the line
// does not compile.
LENGTH(BraceParallelLineOffset, braceParallelLineOffset)
LENGTH(SymbolicCutbackForBeamAndTruss, symbolicCutbackForBeamAndTruss)
LENGTH(SymbolicCutbackForBrace, symbolicCutbackForBrace)
LENGTH(SymbolicCutbackForColumn, symbolicCutbackForColumn)
LENGTH(BoundaryConditionAreaAndLineSymbolSpacing, boundaryConditionAreaAndLineSymbolSpacing)
LENGTH(AnalyticalModelAdjustmentTolerance, analyticalModelAdjustmentTolerance)
LENGTH(AnalyticalModelSupportDistanceTolerance, analyticalModelSupportDistanceTolerance)
LENGTH(AnalyticalModelDiscrepancyTolerance, analyticalModelDiscrepancyTolerance)
LENGTH(AnalyticalModelHorizontalAutofixTolerance, analyticalModelHorizontalAutofixTolerance)
LENGTH(AnalyticalModelVerticalAutofixTolerance, analyticalModelVerticalAutofixTolerance)
SYMBOL(BraceAboveSymbol, braceAboveSymbol, canStandForMembers)
SYMBOL(BraceBelowSymbol, braceBelowSymbol, canStandForMembers)
SYMBOL(KickerBraceSymbol, kickerBraceSymbol, canStandForMembers)
SYMBOL(BoundaryConditionFamilySymbolFixed, boundaryConditionFamilySymbolFixed, canStandForSupports)
SYMBOL(BoundaryConditionFamilySymbolPinned, boundaryConditionFamilySymbolPinned, canStandForSupports)
SYMBOL(BoundaryConditionFamilySymbolRoller, boundaryConditionFamilySymbolRoller, canStandForSupports)
SYMBOL(BoundaryConditionFamilySymbolUserDefined, boundaryConditionFamilySymbolUserDefined, canStandForSupports)
#undef LENGTH
#undef SYMBOL
PROPERTY_OF(StructuralSettings, bool, ShowBraceAbove, showBraceAbove)
PROPERTY_OF(StructuralSettings, bool, ShowBraceBelow, showBraceBelow)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelAutoCheckMemberSupports, analyticalModelAutoCheckMemberSupports)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelAutoCheckConsistency, analyticalModelAutoCheckConsistency)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelCheckCircularReferences, analyticalModelCheckCircularReferences)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelCheckDiscrepancy, analyticalModelCheckDiscrepancy)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelCheckSupportDistance, analyticalModelCheckSupportDistance)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelCheckBeamSlabDistance, analyticalModelCheckBeamSlabDistance)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelCheckZeroAreaOrLength, analyticalModelCheckZeroAreaOrLength)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelCheckInstability, analyticalModelCheckInstability)
PROPERTY_OF(StructuralSettings, bool, AnalyticalModelCheckAdjustment, analyticalModelCheckAdjustment)
PROPERTY_OF(StructuralSettings, bool, DifferentiateAnalyticalEnds, differentiateAnalyticalEnds)

}  // namespace Vantrel::Tarsil::DB::Structure
