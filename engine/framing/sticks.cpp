// In coarse views, lines stand for beams, braces and columns. They end a little before what they meet.
#include "engine/elements/Joint.h"
#include "engine/families/BeamJoints.h"
#include "engine/families/FamilyInstance.h"
#include "engine/framing/HeldBeam.h"
#include "engine/framing/StructuralConnectionType.h"
#include "engine/framing/StructuralSettings.h"
#include "engine/framing/TrussElement.h"
#include "engine/parameters/parameters.h"
#include "engine/views/DBView.h"
#include "engine/views/viewPhase.h"

namespace Vantrel::Engine {

using geo::Vec;
using Tarsil::DB::ViewType;

// The truss that has laid it; null: it is no chord and no web.
static const TrussElement* trussOf(const FamilyInstance& e) {
  const auto* held = cast<HeldBeam>(&e);
  return held ? e.document().find<TrussElement>(held->holderId) : nullptr;
}
static bool isWebWithoutCutback(const FamilyInstance& e) {
  const TrussElement* truss = e.structUsage == StructuralInstanceUsage::TrussWeb ? trussOf(e) : nullptr;
  const Element* type = truss ? truss->document().find(truss->typeId) : nullptr;
  return type &&
         getParameterValue(*type, BuiltInParameter::TRUSS_FAMILY_WEBS_HAVE_SYMBOLIC_CUTBACK_PARAM) == ParameterValue(0);
}

static double cutbackOf(const FamilyInstance& e, int end) {
  if (const auto* connection = e.document().find<StructuralConnectionType>((*e.ends)[end].connectionId))
    return connection->cutback;
  const StructuralSettings& s = StructuralSettings::of(e.document());
  return e.structuralType == StructuralType::Column  ? s.symbolicCutbackForColumn
         : e.structuralType == StructuralType::Brace ? s.symbolicCutbackForBrace
                                                     : s.symbolicCutbackForBeamAndTruss;
}

// A mitre that is locked may show short lines; every other end that goes on shows it.
static bool isCutBack(const FamilyInstance& e, const BeamPlan& plan, const MemberPlace& place, int end) {
  if (place.kind == MemberPlace::Column) return true;
  if (isWebWithoutCutback(e)) return false;
  const BeamPlan::Meeting meeting = plan.meetingAt(place, end);
  if (meeting.ends.size() == 1 && meeting.passing.empty()) return false;  // it meets nobody
  const bool isExtended = std::any_of(meeting.ends.begin(), meeting.ends.end(),
                                      [&](const auto& m) { return m.member == &place && m.isExtended; });
  return !isExtended || ((*e.ends)[end].isMitreLocked && (*e.ends)[end].isShownShort);
}

// Where its section has that line, from the location line. In plans it is the top: there it is not below the level.
static Vec shiftOf(const FamilyInstance& e, const MemberPlace& place, bool isPlan) {
  const Vec up = place.frame[0].z();
  const double low = place.low.v, high = place.high.v;
  if (place.kind == MemberPlace::Column) return {};
  if (isPlan) return up * std::max(high, 0.0);
  using enum StickSymbolLocation;
  const TrussElement* truss = trussOf(e);
  const StickSymbolLocation own = e.ends->stickSymbol;
  switch (truss && own == StickViewCenter ? truss->stickSymbol : own) {
    case StickViewTop:
      return up * high;
    case StickViewBottom:
      return up * low;
    case StickViewLocLine:
      return {};
    default:
      return up * ((low + high) / 2);
  }
}

// Null: it shows as it is.
static geo::RepPtr stickOf(const FamilyInstance& e, const DBView& view) {
  const ViewType kind = view.getViewType();
  const bool isPlan = kind == ViewType::FloorPlan || kind == ViewType::CeilingPlan || kind == ViewType::EngineeringPlan;
  if (e.structuralType == StructuralType::NonStructural || e.structuralType == StructuralType::Footing ||
      view.detailLevel != DetailLevels::Coarse || kind == ViewType::ThreeD ||
      (isPlan && e.structuralType == StructuralType::Column))
    return nullptr;
  auto& joints = e.document().overview<BeamJoints>();
  const MemberPlace* place = joints.plan().find(e.id());
  if (!place) return nullptr;
  const auto back = [&](int end) {
    const bool isShort = joints.planThen(standpointOf(view),
                                         [&](const BeamPlan& plan) { return isCutBack(e, plan, *place, end); });
    return isShort ? cutbackOf(e, end) * view.scale.ratio : 0;
  };
  const double length = place->line.length(), from = back(0), to = length - back(1);
  if (to - from < length / 2) return nullptr;  // the view is too small for that
  const geo::Curve line = place->line.bound(place->line.parameterAt(from), place->line.parameterAt(to));
  return std::make_shared<const geo::Rep>(
      geo::Rep{{{.shape = line.transformed(geo::Trf::move(shiftOf(e, *place, isPlan))), .visible = e.isVisible}}});
}

geo::RepPtr FamilyInstance::getShapeIn(const DBView& view) const {
  const geo::RepPtr stick = stickOf(*this, view);
  return stick ? stick : shapeThen(*this, standpointOf(view));
}

}  // namespace Vantrel::Engine
