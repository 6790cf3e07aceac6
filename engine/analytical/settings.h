// What the structural settings of a document say of its analytical models.
#pragma once

namespace Vantrel::Engine {

class ADocument;

struct AnalysisSettings {
  // How far an end may miss what bears it, and moves there all the same.
  double reachAcross = 1, reachUp = 1;
  // From where the checks speak up: an end that was adjusted, one that misses its support, a line beside its element.
  double adjustment = 1, supportDistance = 1, discrepancy = 1;
  bool checksRings = true, checksDiscrepancy = true, checksSupportDistance = true, checksBeamsUnderSlabs = true,
       checksSizes = true, checksStability = true, checksAdjustment = true;
  bool checksSupportsAlways = false, checksConsistencyAlways = false;  // when a transaction ends
  bool tellsEndsApart = false;
  double symbolSpacing = 0.5 / 12;  // of supports along lines, on paper
  static AnalysisSettings of(const ADocument& document);
  static bool areIn(const ADocument& document);  // families and old projects have none
};

}  // namespace Vantrel::Engine
