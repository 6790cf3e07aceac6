// How a project shows and checks its structure.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Property.h"

namespace Vantrel::Engine {
class StructuralSettings;
}
namespace Vantrel::Tarsil::DB {
class Document;
}
namespace Vantrel::Tarsil::DB::Structure {

class StructuralSettings : public Object {
  TarsilAPIManagedWeakPointer<const Vantrel::Engine::Element> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::StructuralSettings;
  explicit StructuralSettings(const Vantrel::Engine::Element& settings) : m_wpRefObject(&settings) {}
  const Engine& native() const;
  void Dispose() { m_wpRefObject.Dispose(); }

  static Ref<StructuralSettings> GetStructuralSettings(const Ref<Document>& doc);  // null: it is a family

  // Lines and symbols that stand for members on drawings. Lengths are those on paper.
  PROPERTY(double, BraceParallelLineOffset);
  PROPERTY(double, SymbolicCutbackForBeamAndTruss);
  PROPERTY(double, SymbolicCutbackForBrace);
  PROPERTY(double, SymbolicCutbackForColumn);
  PROPERTY(ElementId, BraceAboveSymbol);
  PROPERTY(ElementId, BraceBelowSymbol);
  PROPERTY(ElementId, KickerBraceSymbol);
  PROPERTY(bool, ShowBraceAbove);
  PROPERTY(bool, ShowBraceBelow);

  // Those of supports
  PROPERTY(double, BoundaryConditionAreaAndLineSymbolSpacing);
  PROPERTY(ElementId, BoundaryConditionFamilySymbolFixed);
  PROPERTY(ElementId, BoundaryConditionFamilySymbolPinned);
  PROPERTY(ElementId, BoundaryConditionFamilySymbolRoller);
  PROPERTY(ElementId, BoundaryConditionFamilySymbolUserDefined);

  // Analytical models: how far apart things may lie, and what is checked
  PROPERTY(double, AnalyticalModelAdjustmentTolerance);
  PROPERTY(double, AnalyticalModelSupportDistanceTolerance);
  PROPERTY(double, AnalyticalModelDiscrepancyTolerance);
  PROPERTY(double, AnalyticalModelHorizontalAutofixTolerance);
  PROPERTY(double, AnalyticalModelVerticalAutofixTolerance);
  PROPERTY(bool, AnalyticalModelAutoCheckMemberSupports);  // when a transaction ends
  PROPERTY(bool, AnalyticalModelAutoCheckConsistency);
  PROPERTY(bool, AnalyticalModelCheckCircularReferences);
  PROPERTY(bool, AnalyticalModelCheckDiscrepancy);
  PROPERTY(bool, AnalyticalModelCheckSupportDistance);
  PROPERTY(bool, AnalyticalModelCheckBeamSlabDistance);
  PROPERTY(bool, AnalyticalModelCheckZeroAreaOrLength);
  PROPERTY(bool, AnalyticalModelCheckInstability);
  PROPERTY(bool, AnalyticalModelCheckAdjustment);
  PROPERTY(bool, DifferentiateAnalyticalEnds);
};

class AbbreviationItem : public Object {  // nobody makes one
public:
  void Dispose() {}
};

}  // namespace Vantrel::Tarsil::DB::Structure
