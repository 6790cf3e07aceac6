// How fluids run through ducts and pipes. Lengths are feet, flows ft³/s, pressures kg/(ft·s²).
#pragma once
#include "engine/runs/fluids.h"
#include "engine/runs/QynCurve.h"
#include "runtime/enumerations/Networks.h"

namespace Vantrel::Engine {

using Tarsil::DB::Plumbing::FlowConversionMode, Tarsil::DB::Plumbing::PipeFlowState;

double areaOf(const Profile& profile);
double perimeterOf(const Profile& profile);
inline double hydraulicDiameterOf(const Profile& p) { return 4 * areaOf(p) / perimeterOf(p); }
double equivalentDiameterOf(const Profile& profile);  // of the round duct in which as much loses as much

struct Stream {  // a flow within a profile
  double velocity = 0, reynolds = 0;
  double friction = 0;  // the factor of Darcy
  double pressure = 0;  // of its velocity
  double lossPerFoot = 0;
  PipeFlowState state = PipeFlowState::LaminarState;
};
Stream streamOf(double flow, const Profile& within, double roughness, const Fluid& fluid);

// What fixtures need at once: few of them run at a time. See demand.inc.
double flowOfUnits(double fixtureUnits, FlowConversionMode mode);

}  // namespace Vantrel::Engine
