// How pipes are written, drawn and joined in a document. One element of each.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/runs/QynCurve.h"

namespace Vantrel::Engine {

class QynPipeSettingsElem : public ElementClass<QynPipeSettingsElem, Element> {
public:
  FIELD(std::string, sizeSuffix, "\u00f8");                       // ends the sizes of what is round
  FIELD(std::string, connectorSeparator, "-");                    // stands between the sizes of a fitting
  FIELD(double, connectorTolerance, 0.0873, Limit::Offset);       // the angle by which joined connectors may be off
  FIELD(double, fittingAnnotationSize, 0.125 / 12, Limit::Size);  // of symbols in single-line views, on paper
  FIELD(double, elbowAngleIncrement);                             // elbows bend by multiples of it; 0: by any angle
  FIELD(bool, usesAnnotationScale, true);                         // for the symbols of fittings
  FIELD(Arr<double>, slopes);                                     // that pipes may have: rise over run, ascending
  Needed getNeeded() const override { return Needed::Always; }
  Err setSlopes(const Arr<double>& now);  // refuses what is no slope, and what comes twice
  Err addSlope(double slope);
};
// Those of the document, or as they are at first.
const QynPipeSettingsElem& getPipeSettings(const ADocument& document);

}  // namespace Vantrel::Engine
