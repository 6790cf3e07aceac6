/*
 * Estimates the loss coefficient of a pipe fitting from a table of equivalent lengths, counted in
 * pipe diameters. The family's part type picks the row, the angle between entrance and exit picks
 * a value between its two columns, and a friction factor for the exit's width turns that into a
 * coefficient. Fittings without a row give 0.
 */
#include "engine/networks/fittingLosses.h"
#include <cmath>
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/networks/joining.h"

namespace Vantrel::Engine {

namespace {
struct LossRow {
  PartType part;
  double straightOn, atRightAngle;  // diameters of pipe
};
}  // namespace
static constexpr LossRow lossRows[]{{PartType::Elbow, 0, 30},
                                    {PartType::Tee, 20, 60},
                                    {PartType::Wye, 20, 60},
                                    {PartType::LateralTee, 20, 60},
                                    {PartType::Cross, 20, 60},
                                    {PartType::LateralCross, 20, 60},
                                    {PartType::TapPerpendicular, 0, 60},
                                    {PartType::TapAdjustable, 0, 60},
                                    {PartType::Transition, 10, 10},
                                    {PartType::Union, 2, 2},
                                    {PartType::PipeFlange, 2, 2},
                                    {PartType::ValveNormal, 8, 150},
                                    {PartType::ValveBreaksInto, 8, 150}};

static const LossRow* rowOf(const Element& fitting) {
  const auto* symbol = fitting.document().find<FamilySymbol>(fitting.typeId);
  const auto* family = symbol ? fitting.document().find<Family>(symbol->familyId) : nullptr;
  for (const LossRow& row : lossRows)
    if (family && row.part == family->partType) return &row;
  return nullptr;
}

// By how much the way turns between two connectors.
static double turnBetween(const Connector& entrance, const Connector& exit) {
  // z points out of the fitting, so the entrance is reversed to get the way in. Going straight
  // through gives 0, a square elbow half of pi.
  const geo::Vec in = -entrance.place.z(), out = exit.place.z();
  return std::atan2(length(cross(in, out)), dot(in, out));
}
// Where the flow is rough, friction hangs on the width alone.
static double frictionOf(double diameter) {
  constexpr double kSteel = 0.00015;  // feet: how high the grains of the table's pipes are
  // The lower bound keeps a width of zero from dividing by zero. A pipe 0.5 feet wide gives about
  // 0.0149.
  const double digits = std::log10(kSteel / (3.7 * std::max(diameter, 0.01)));
  return 0.25 / (digits * digits);
}

double tabledCoefficient(const Element& fitting, const Connector& exit, const Connector* entrance) {
  const LossRow* row = rowOf(fitting);
  if (!row || entrance == &exit) return 0;
  // With no entrance named, the first other connector is taken. If there is none, the turn counts
  // as a right angle.
  for (const Connector& c : ConnectorOwner::find(fitting)->getConnectors())
    if (!entrance && c.number != exit.number) entrance = &c;
  const double share = entrance ? turnBetween(*entrance, exit) / (geo::kPi / 2) : 1;
  // An elbow of 45 degrees has a share of 0.5 and so 15 diameters. Turns beyond a right angle go
  // past the second column.
  const double diameters = row->straightOn + (row->atRightAngle - row->straightOn) * share;
  return diameters * frictionOf(ConnectorAt{&fitting, exit.number}.profile().width);
}

}  // namespace Vantrel::Engine
