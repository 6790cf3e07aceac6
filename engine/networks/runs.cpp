/*
 * Tells which parameter holds the size of a pipe, and derives a stiff pipe's outer and inner
 * profile from the sizes of its type.
 */
#include "engine/networks/runs.h"
#include "engine/runs/PipeSizes.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

Run::SizeParameters QynPipeCurve::getSizeParameters() const { return {INVALID, INVALID, QYN_PIPE_DIAMETER_PARAM}; }
Run::SizeParameters QynFlexPipeCurve::getSizeParameters() const { return {INVALID, INVALID, QYN_PIPE_DIAMETER_PARAM}; }

// Without a type or a matching size, both profiles fall back to the pipe's own width: outer and
// inner are then equal, and the wall has no thickness.
static Profile throughWall(const QynPipeCurve& pipe, double QynSize::*diameter) {
  const auto* type = pipe.document().find<QynPipeType>(pipe.typeId);
  const QynSize* size = type ? findSize(*type, pipe.width) : nullptr;
  const double across = size ? size->*diameter : pipe.width;
  return {ConnectorProfileType::RoundProfile, across, across};
}
Profile QynPipeCurve::getOuterProfile() const { return throughWall(*this, &QynSize::outer); }
Profile QynPipeCurve::getInnerProfile() const { return throughWall(*this, &QynSize::inner); }

}  // namespace Vantrel::Engine
