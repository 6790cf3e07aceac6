// A volt, a watt and a volt-ampere, as models have them: feet stand for meters in all units.
#pragma once

namespace Vantrel::Engine {

inline constexpr double kVolt = 10.763910416709722;

}  // namespace Vantrel::Engine
