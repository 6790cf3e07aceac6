/*
 * Decides which fitting types a run's type may use, and offers those choices as parameters. A
 * family's part type is turned into a behaviour bit, and kSlots ties such bits to a parameter and
 * to the field that holds the chosen fitting. kindOf reads that table to classify a fitting,
 * whyNotFitting to test one, and chooseFitting stores an id only after that test. Pipe types also
 * take their roughness from their material.
 */
#include "engine/runs/curveTypes.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// --- kinds of fittings

namespace {
// Single bits, so that one & tests a match. Taps joins three of them: a part type that gives 64,
// 128 or 256 fits the tap slot alike.
enum Behaviour { Bends = 2, Tees = 4, Crosses = 8, Narrows = 16, Unites = 32, Taps = 64 | 128 | 256 };
struct Slot {
  BuiltInParameter parameter;
  ElementId AbsCurveType::*field;
  int behaviour;
};
}  // namespace

// FittingKind is used as the index here, so a new kind needs its row at the same position.
// Transition and MultiShapeTransition share Narrows; kindOf takes the first match and so answers
// Transition for both.
static constexpr Slot kSlots[]{
    // in the order of FittingKind
    {QYN_CURVETYPE_DEFAULT_ELBOW_PARAM, &AbsCurveType::elbowId, Bends},
    {QYN_CURVETYPE_DEFAULT_TEE_PARAM, &AbsCurveType::teeId, Tees},
    {QYN_CURVETYPE_DEFAULT_TAKEOFF_PARAM, &AbsCurveType::tapId, Taps},
    {QYN_CURVETYPE_DEFAULT_TRANSITION_PARAM, &AbsCurveType::transitionId, Narrows},
    {QYN_CURVETYPE_DEFAULT_UNION_PARAM, &AbsCurveType::unionId, Unites},
    {QYN_CURVETYPE_DEFAULT_CROSS_PARAM, &AbsCurveType::crossId, Crosses},
    {QYN_CURVETYPE_MULTISHAPE_TRANSITION_PARAM, &AbsCurveType::multiShapeTransitionId, Narrows},
};

// Gives one behaviour bit, or 0 for other part types; 0 matches no slot, so kindOf finds no kind
// for them and whyNotFitting refuses them.
static int behaviourOf(PartType type) {
  switch (type) {
    using enum PartType;
    case Elbow:
    case VerticalElbow:
    case JunctionBoxElbow:
    case ChannelCableTrayElbow:
    case ChannelCableTrayVerticalElbow:
    case LadderCableTrayElbow:
    case LadderCableTrayVerticalElbow:
      return Bends;
    case Tee:
    case Wye:
    case LateralTee:
    case JunctionBoxTee:
    case ChannelCableTrayTee:
    case LadderCableTrayTee:
      return Tees;
    case Cross:
    case LateralCross:
    case JunctionBoxCross:
    case ChannelCableTrayCross:
    case LadderCableTrayCross:
      return Crosses;
    case Transition:
    case ChannelCableTrayTransition:
    case LadderCableTrayTransition:
      return Narrows;
    case Union:
    case PipeFlange:
    case ChannelCableTrayUnion:
    case LadderCableTrayUnion:
      return Unites;
    case TapPerpendicular:
      return 64;
    case TapAdjustable:
      return 128;
    case SpudPerpendicular:
    case SpudAdjustable:
      return 256;
    default:
      return 0;
  }
}

std::optional<FittingKind> kindOf(const FamilySymbol& fitting) {
  const Family* family = fitting.document().find<Family>(fitting.familyId);
  for (int kind = 0; family && kind < int(std::size(kSlots)); ++kind)
    if (behaviourOf(family->partType) & kSlots[kind].behaviour) return FittingKind(kind);
  return {};
}

// The kind is not range-checked; it must be one of the rows of kSlots.
ElementId AbsCurveType::getFitting(FittingKind kind) const { return this->*kSlots[int(kind)].field; }
void AbsCurveType::setFitting(FittingKind kind, ElementId symbolId) { this->*kSlots[int(kind)].field = symbolId; }

// A connector without a profile value counts as round.
static ConnectorProfileType shapeOf(const Connector& c) {
  const Connector::Value* shape = c.find(CONNECTOR_PROFILE_TYPE);
  return shape ? ConnectorProfileType(std::get<int>(shape->value)) : ConnectorProfileType::RoundProfile;
}

// The order of the connectors does not matter: a rectangular and a round one satisfy round to
// rectangular too. If both shapes asked for are the same, both connectors must have it.
bool leadsBetween(const FamilySymbol& fitting, ConnectorProfileType one, ConnectorProfileType other) {
  const std::vector<Connector>& all = fitting.getShape(0, fitting.instanceValues)->connectors;
  return all.size() == 2 &&
         ((shapeOf(all[0]) == one && shapeOf(all[1]) == other) || (shapeOf(all[0]) == other && shapeOf(all[1]) == one));
}

// Gives the reason of the first test that fails: category, then behaviour, then connectors. The
// shape comes last because it reads connectors[0], which needs a list that is not empty.
const char* AbsCurveType::whyNotFitting(FittingKind kind, const FamilySymbol& symbol) const {
  const Family* family = document().find<Family>(symbol.familyId);
  if (!family || !(symbol.getCategoryId() == getFittingCategoryId())) return "domain does not match.";
  if (!(behaviourOf(family->partType) & kSlots[int(kind)].behaviour)) return "behavior type does not match.";
  const std::vector<Connector>& connectors = symbol.getShape(0, symbol.instanceValues)->connectors;
  if (connectors.empty()) return "invalid connector data";
  const auto isFirstShape = [&](const Connector& c) { return shapeOf(c) == shapeOf(connectors[0]); };
  // Here the type's own shape is not compared; it is enough that one connector differs from the
  // first. A symbol with a single connector is therefore refused.
  if (kind == FittingKind::MultiShapeTransition)
    return std::all_of(connectors.begin(), connectors.end(), isFirstShape)
               ? "should be a multi shape transition fitting."
               : nullptr;
  // Only the first connector is compared, so a transition whose other end has a different shape
  // passes too.
  return shapeOf(connectors[0]) == shape ? nullptr : "profile type does not match.";
}

// --- as parameters

template<FittingKind kind> static ElementId fittingOf(const AbsCurveType& type) { return type.getFitting(kind); }
// An invalid id clears the choice. An id that finds no symbol, or one that whyNotFitting refuses,
// leaves the former choice without reporting it.
template<FittingKind kind> static void chooseFitting(AbsCurveType& type, ElementId id) {  // refuses what does not fit
  const auto* symbol = type.document().find<FamilySymbol>(id);
  if (id == ElementId() || (symbol && !type.whyNotFitting(kind, *symbol))) type.setFitting(kind, id);
}
static void setRoughness(AbsCurveType& type, double height) { type.roughness.height = height; }

void AbsCurveType::properties(Properties<AbsCurveType>& p) {
  p.add<&AbsCurveType::getRoughness, setRoughness>(QYN_CURVETYPE_ROUGHNESS_PARAM);
  // Parameters need their getter and setter at compile time, so the fold makes one pair for each
  // index of kSlots, 0 to 6.
  const auto add = [&]<int... i>(std::integer_sequence<int, i...>) {
    (p.add<fittingOf<FittingKind(i)>, chooseFitting<FittingKind(i)>>(kSlots[i].parameter), ...);
  };
  add(std::make_integer_sequence<int, int(std::size(kSlots))>());
}

// --- kinds of types

std::string AbsDuctType::getFamilyName() const {
  // Whatever is neither round nor rectangular is called oval.
  return shape == ConnectorProfileType::RoundProfile  ? "Round duct"
         : shape == ConnectorProfileType::RectProfile ? "Rectangular duct"
                                                      : "Oval duct";
}
// The type's own height counts only while materialId finds no material.
double QynPipeType::getRoughness() const {
  const auto* material = document().find<QynPipeMaterialType>(materialId);
  return material ? material->roughness.height : roughness.height;
}
// The roughness is shown but stays locked, even without a material; other parameters are left to
// the parent's answer.
bool QynPipeType::isParameterModifiable(ElementId id) const {
  return !(id == QYN_CURVETYPE_ROUGHNESS_PARAM) && Parent::isParameterModifiable(id);
}

}  // namespace Vantrel::Engine
