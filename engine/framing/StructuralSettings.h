// How a project shows and checks its structure. A document without these settings bears nothing that is analysed.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class StructuralSettings : public ElementClass<StructuralSettings, InternalElement> {
  static constexpr double kInch = 1.0 / 12;
public:
  // What stands for members on drawings; all lengths are those on paper. Lines end so far before what they meet.
  FIELD(double, braceParallelLineOffset, kInch / 8, Limit::Offset);  // from the brace
  FIELD(double, symbolicCutbackForBeamAndTruss, kInch / 8, Limit::Offset);
  FIELD(double, symbolicCutbackForBrace, kInch / 8, Limit::Offset);
  FIELD(double, symbolicCutbackForColumn, kInch / 8, Limit::Offset);
  FIELD(double, boundaryConditionAreaAndLineSymbolSpacing, kInch / 2, Limit::Size);
  // Types of symbols. Invalid: a plain one
  FIELD(ElementId, braceAboveSymbol, {}, Link::Needs);
  FIELD(ElementId, braceBelowSymbol, {}, Link::Needs);
  FIELD(ElementId, kickerBraceSymbol, {}, Link::Needs);
  FIELD(ElementId, boundaryConditionFamilySymbolFixed, {}, Link::Needs);
  FIELD(ElementId, boundaryConditionFamilySymbolPinned, {}, Link::Needs);
  FIELD(ElementId, boundaryConditionFamilySymbolRoller, {}, Link::Needs);
  FIELD(ElementId, boundaryConditionFamilySymbolUserDefined, {}, Link::Needs);
  FIELD(bool, showBraceAbove, true);  // in plans
  FIELD(bool, showBraceBelow, true);

  // Analytical models: how far ends look for what bears them, and from where on differences are reported
  FIELD(double, analyticalModelAdjustmentTolerance, 1);
  FIELD(double, analyticalModelSupportDistanceTolerance, 1);
  FIELD(double, analyticalModelDiscrepancyTolerance, 1);
  FIELD(double, analyticalModelHorizontalAutofixTolerance, 1);
  FIELD(double, analyticalModelVerticalAutofixTolerance, 1);
  FIELD(bool, analyticalModelAutoCheckMemberSupports);  // when a transaction ends
  FIELD(bool, analyticalModelAutoCheckConsistency);
  FIELD(bool, analyticalModelCheckCircularReferences, true);
  FIELD(bool, analyticalModelCheckDiscrepancy, true);
  FIELD(bool, analyticalModelCheckSupportDistance, true);
  FIELD(bool, analyticalModelCheckBeamSlabDistance, true);
  FIELD(bool, analyticalModelCheckZeroAreaOrLength, true);
  FIELD(bool, analyticalModelCheckInstability, true);
  FIELD(bool, analyticalModelCheckAdjustment, true);
  FIELD(bool, differentiateAnalyticalEnds);  // the start of a member is shown in another colour than its end

  // Those of the document, or the usual ones where it has none.
  static const StructuralSettings& of(const ADocument& document);
  // Whether a type can stand for members or supports on drawings.
  static bool canStandForMembers(const Element& symbol);
  static bool canStandForSupports(const Element& symbol);
};

}  // namespace Vantrel::Engine
