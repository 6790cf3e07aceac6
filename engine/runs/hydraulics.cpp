/*
 * Computes how a flow behaves within a profile, from its shape to the pressure lost on each foot,
 * and turns fixture units into a flow. streamOf leads the way: area and hydraulic diameter give
 * velocity and Reynolds number, that number picks the regime and the friction factor, and the
 * factor gives the loss. flowOfUnits stands apart and reads a table of demand. All of it is free
 * of state.
 */
#include "engine/runs/hydraulics.h"
#include <cmath>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

using geo::kPi;
// A gallon is 231 cubic inches, a cubic foot 1728 of them.
static constexpr double kGallonAMinute = 231.0 / 1728 / 60;  // in ft³/s

// --- across

double areaOf(const Profile& p) {
  const double round = std::min(p.width, p.height);
  if (p.isRound()) return kPi * p.width * p.width / 4;
  if (p.shape == ConnectorProfileType::RectProfile) return p.width * p.height;
  // An oval is a circle of the short side, cut in two, with a rectangle between the halves: 3 by 1
  // gives 0.785 + 1 * 2 = 2.785.
  return kPi * round * round / 4 + round * (std::max(p.width, p.height) - round);
}
double perimeterOf(const Profile& p) {
  const double round = std::min(p.width, p.height);
  if (p.isRound()) return kPi * p.width;
  if (p.shape == ConnectorProfileType::RectProfile) return 2 * (p.width + p.height);
  return kPi * round + 2 * (std::max(p.width, p.height) - round);
}
double equivalentDiameterOf(const Profile& p) {
  if (p.isRound()) return p.width;
  if (p.shape == ConnectorProfileType::RectProfile)
    return 1.3 * std::pow(p.width * p.height, 0.625) / std::pow(p.width + p.height, 0.25);
  return 1.55 * std::pow(areaOf(p), 0.625) / std::pow(perimeterOf(p), 0.25);
}

// --- along

// By Colebrook and White, from the guess of Swamee and Jain.
static double turbulentFriction(double reynolds, double relativeRoughness) {
  const double rough = relativeRoughness / 3.7;
  double root = -2 * std::log10(rough + 5.74 / std::pow(reynolds, 0.9));  // 1 / √f
  // The equation has its unknown on both sides, so each pass puts the last root back in. The
  // number of passes is fixed; nothing tests whether the root still moves.
  for (int i = 0; i < 6; ++i) root = -2 * std::log10(rough + 2.51 * root / reynolds);
  return 1 / (root * root);
}
static constexpr double kLaminar = 2000, kTurbulent = 4000;

static double frictionOf(double reynolds, double relativeRoughness) {
  // Written as a negation so that NaN ends here too, and no flow does not divide by zero.
  if (!(reynolds > 0)) return 0;
  if (reynolds <= kLaminar) return 64 / reynolds;
  if (reynolds >= kTurbulent) return turbulentFriction(reynolds, relativeRoughness);
  // Between the regimes the factor is blended, so that it does not jump at either bound. At 3000
  // it is half of 64 / 2000 = 0.032 and half of the turbulent factor at 4000.
  const double share = (reynolds - kLaminar) / (kTurbulent - kLaminar);
  return 64 / kLaminar * (1 - share) + turbulentFriction(kTurbulent, relativeRoughness) * share;
}

Stream streamOf(double flow, const Profile& within, double roughness, const Fluid& fluid) {
  Stream s;
  const double diameter = hydraulicDiameterOf(within);
  // Without area or viscosity the stream stays all zeros and laminar. The diameter may be NaN by
  // then, but nothing has used it.
  if (!(areaOf(within) > 0) || !(fluid.viscosity > 0)) return s;
  s.velocity = flow / areaOf(within);
  s.reynolds = fluid.density * s.velocity * diameter / fluid.viscosity;
  s.state = s.reynolds <= kLaminar    ? PipeFlowState::LaminarState
            : s.reynolds < kTurbulent ? PipeFlowState::TransitionState
                                      : PipeFlowState::TurbulentState;
  s.friction = frictionOf(s.reynolds, std::min(0.05, roughness / diameter));
  s.pressure = fluid.density * s.velocity * s.velocity / 2;
  s.lossPerFoot = s.friction / diameter * s.pressure;
  return s;
}

// --- what fixtures need

double flowOfUnits(double fixtureUnits, FlowConversionMode mode) {
  struct Row {
    double units, tanks, valves;
    double of(FlowConversionMode m) const { return m == FlowConversionMode::Valves ? valves : tanks; }
  };
  static constexpr Row rows[]{
#define ROW(units, tanks, valves) {units, tanks, valves},
#include "engine/runs/demand.inc"
#undef ROW
  };
  if (!(fixtureUnits > 0)) return 0;
  // Starting at 1 leaves a row before this one even for the smallest demand. Past the last row the
  // share exceeds 1 and the last slope carries on.
  std::size_t to = 1;  // beyond the last row it goes on as before that
  while (to + 1 < std::size(rows) && rows[to].units < fixtureUnits) ++to;
  const Row &a = rows[to - 1], &b = rows[to];
  const double share = (fixtureUnits - a.units) / (b.units - a.units);
  return (a.of(mode) + (b.of(mode) - a.of(mode)) * share) * kGallonAMinute;
}

}  // namespace Vantrel::Engine
