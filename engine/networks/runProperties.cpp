// What runs tell of themselves: parameters that can be tagged, scheduled and filtered.
#include "engine/datums/Level.h"
#include "engine/elements/Properties.h"
#include "engine/networks/Flows.h"
#include "engine/networks/insulation.h"
#include "engine/networks/runs.h"
#include "engine/networks/runShape.h"
#include "engine/networks/systems.h"
#include "engine/networks/trays.h"
#include "engine/runs/classifications.h"
#include "engine/runs/sizeText.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;
template<class T> using Maybe = std::optional<T>;

// --- how large it is

// Each domain has names of its own for the sizes of its runs.
template<BuiltInParameter id> static Maybe<double> sizeOf(const Run& run) {
  // addSizes gives every run all the size parameters, and this answers only for those that its
  // domain names. The others get none, so a round run has a diameter but no width.
  const Run::SizeParameters own = run.getSizeParameters();
  const Profile profile = *run.getProfile();
  if (profile.isRound()) return own.diameter == id ? Maybe<double>(profile.width) : std::nullopt;
  return own.width == id    ? Maybe<double>(profile.width)
         : own.height == id ? Maybe<double>(profile.height)
                            : std::nullopt;
}
// An id that is not the height's sets the width, unless the run is round. There a diameter of 1
// sets both to 1, while a width of 2 on a rectangular run 1 by 1 makes it 2 by 1.
template<BuiltInParameter id> static void setSize(Run& run, double size) {
  const bool isRound = run.getProfile()->isRound();  // as high as wide: so it stays when it becomes of another shape
  if (isRound || id == run.getSizeParameters().height) run.height = size;
  if (isRound || id != run.getSizeParameters().height) run.width = size;
}
template<BuiltInParameter... ids> static void addSizes(Properties<Run>& p) {
  (p.add<sizeOf<ids>, setSize<ids>>(ids), ...);
}

static std::string sizeTextOf(const Run& run) { return sizeText(run.document(), run.getDomain(), *run.getProfile()); }
static std::string freeSizeOf(const Run& run) {
  return sizeText(run.document(), run.getDomain(), run.getInnerProfile());
}
// The profile of the first insulation found stands for the whole; without insulation the run's own
// outer profile does.
static std::string overallSizeOf(const Run& run) {
  const auto insulations = findAround(run, false);
  const Profile around = insulations.empty() ? run.getOuterProfile() : *insulations[0]->getProfile();
  return sizeText(run.document(), run.getDomain(), around);
}
static double insulationOf(const Run& run) { return thicknessAround(run, false); }
static double liningOf(const Run& run) { return thicknessAround(run, true); }
static std::string insulationTypeOf(const Run& run) { return typeAround(run, false); }
static std::string liningTypeOf(const Run& run) { return typeAround(run, true); }
// What flows meets only the inside, so these three use the inner profile. The surface is reckoned
// from the outer one, without the ends: a perimeter of 6 over a length of 10 makes 60.
static double hydraulicOf(const Run& run) { return hydraulicDiameterOf(run.getInnerProfile()); }
static double equivalentOf(const Run& run) { return equivalentDiameterOf(run.getInnerProfile()); }
static double sectionOf(const Run& run) { return areaOf(run.getInnerProfile()); }
static double surfaceOf(const Run& run) { return perimeterOf(run.getOuterProfile()) * run.line->length(); }

// --- where it is

static double lengthOf(const Run& run) { return run.line->length(); }
// Offsets are counted from the run's level, unlike topOf, bottomOf and invertOf, which give plain
// z.
static double heightOf(const Run& run, const geo::Vec& at) {
  const Level* level = run.document().find<Level>(run.levelId);
  return at.z - elevationOf(level);
}
static double startOffsetOf(const Run& run) { return heightOf(run, run.getEnd(0)); }
static double endOffsetOf(const Run& run) { return heightOf(run, run.getEnd(1)); }
// raiseEnd is given the difference to the present offset, not the new offset: from 8 to 10 it gets
// 2.
static void setStartOffset(Run& run, double offset) { run.raiseEnd(0, offset - startOffsetOf(run)); }
static void setEndOffset(Run& run, double offset) { run.raiseEnd(1, offset - endOffsetOf(run)); }
// Run::getExtent would not do here: it adds a margin for the middle lines, and the top would come
// out 0.01 too high.
static double topOf(const Run& run) { return extentAlong(run, run.getOuterProfile()).max.z; }  // of its body alone
static double bottomOf(const Run& run) { return extentAlong(run, run.getOuterProfile()).min.z; }
// Half the difference of the heights is the wall: outer 1.2 and inner 1 give 0.1, and a bottom at
// 9.4 makes an invert at 9.5. In a sloping run this is at the lower end.
static double invertOf(const Run& run) {  // of the lowest point within
  const double wall = (run.getOuterProfile().height - run.getInnerProfile().height) / 2;
  return bottomOf(run) + wall;
}
static Maybe<double> slopeOf(const Run& run) {  // none: it is upright, or bends
  const geo::Vec way = run.getEnd(1) - run.getEnd(0);
  const double level = std::hypot(way.x, way.y);
  return cast<QynFlexCurve>(&run) || level < geo::kNear ? std::nullopt : Maybe<double>(std::abs(way.z) / level);
}

// --- what flows in it

static Flows& flowsOf(const Run& run) { return run.document().overview<Flows>(); }
// A run can have several stretches with flows of their own. Of 100, 70 and 30 this gives 100, and
// 0 where there are no stretches.
static double flowIn(const Run& run) {  // the most: at the end from which it comes
  double most = 0;
  for (const Flows::Stretch& s : flowsOf(run).getStretches(run)) most = std::max(most, s.flow);
  return most;
}
// Velocity, Reynolds number, friction, pressure and state all come from this one stream, so they
// belong together. They hold for the greatest flow, not for the whole length of a run that loses
// some of it on the way.
static Stream mainStreamIn(const Run& run) { return streamIn(run, flowIn(run)); }
static double velocityOf(const Run& run) { return mainStreamIn(run).velocity; }
static double reynoldsOf(const Run& run) { return mainStreamIn(run).reynolds; }
static double lossPerFootOf(const Run& run) { return mainStreamIn(run).lossPerFoot; }
static double frictionFactorIn(const Run& run) { return mainStreamIn(run).friction; }
static double velocityPressureOf(const Run& run) { return mainStreamIn(run).pressure; }
static int flowStateOf(const Run& run) { return int(mainStreamIn(run).state); }
// Asked of Flows for the run as a whole: lossPerFootOf times the length would count the greatest
// flow all along.
static double dropOf(const Run& run) { return flowsOf(run).getPressureDrop(run); }
static double roughnessOf(const Run& run) { return run.getRoughness(); }
// Both are lengths in the same unit, so the result has none: 0.00015 over 0.5 is 0.0003.
static double relativeRoughnessOf(const Run& run) { return run.getRoughness() / hydraulicOf(run); }
// Either end may be the one with more units: 12 and 8 give 12.
static double unitsOf(const Run& run) {
  return std::max(flowsOf(run).getFixtureUnits(run, 0), flowsOf(run).getFixtureUnits(run, 1));
}
static double contentOf(const Run& run) { return sectionOf(run) * run.line->length(); }
static double innerOf(const Run& run) { return run.getInnerProfile().width; }
static double outerOf(const Run& run) { return run.getOuterProfile().width; }

// --- of which system it is

static ElementId systemTypeIdOf(const Run& run) {
  const QynSystemType* type = findSystemTypeOf(run);
  return type ? type->id() : ElementId();
}
static std::string systemClassOf(const Run& run) {
  const QynSystemType* type = findSystemTypeOf(run);
  // Two steps can fail: the run may have no system type, and its classification may have no entry.
  // Either gives an empty text.
  const ClassificationInfo* info = type ? find(type->classification) : nullptr;
  return info ? info->name : "";
}
static std::string systemNameOf(const Run& run) {
  const QynSystem* system = findSystemOf(run);
  return system ? system->name : "";
}
static std::string abbreviationOf(const Run& run) {
  const QynSystemType* type = findSystemTypeOf(run);
  return type ? type->abbreviation : "";
}

// --- all

void Run::properties(Properties<Run>& p) {
  addSizes<QYN_CURVE_WIDTH_PARAM, QYN_CURVE_HEIGHT_PARAM, QYN_CURVE_DIAMETER_PARAM, QYN_PIPE_DIAMETER_PARAM,
           QYN_CABLETRAY_WIDTH_PARAM, QYN_CABLETRAY_HEIGHT_PARAM, QYN_CONDUIT_DIAMETER_PARAM>(p);
  p.add<sizeTextOf>(QYN_CALCULATED_SIZE);
  p.add<lengthOf>(CURVE_ELEM_LENGTH);
  p.add<&Run::getOffset, &Run::setOffset>(QYN_OFFSET_PARAM);
  p.add<startOffsetOf, setStartOffset>(QYN_START_OFFSET_PARAM);
  p.add<endOffsetOf, setEndOffset>(QYN_END_OFFSET_PARAM);
}

// Properties<C> is another type for each class, so the shared lists are templates. The functions
// take a Run and so serve C as well, as long as it derives from Run.
template<class C> static void addFlowing(Properties<C>& p) {
  p.template add<freeSizeOf>(QYN_REFERENCE_FREESIZE);
  p.template add<systemClassOf>(QYN_SYSTEM_CLASSIFICATION_PARAM);
  p.template add<systemNameOf>(QYN_SYSTEM_NAME_PARAM);
  p.template add<abbreviationOf>(QYN_DUCT_PIPE_SYSTEM_ABBREVIATION_PARAM);
  p.template add<overallSizeOf>(QYN_REFERENCE_OVERALLSIZE);
  p.template add<insulationOf>(QYN_REFERENCE_INSULATION_THICKNESS);
  p.template add<insulationTypeOf>(QYN_REFERENCE_INSULATION_TYPE);
  p.template add<sectionOf>(QYN_SECTION);
  p.template add<surfaceOf>(QYN_CURVE_SURFACE_AREA);
}
template<class C> static void addDuct(Properties<C>& p) {
  addFlowing(p);
  p.template add<systemTypeIdOf>(QYN_DUCT_SYSTEM_TYPE_PARAM);
  p.template add<liningOf>(QYN_REFERENCE_LINING_THICKNESS);
  p.template add<liningTypeOf>(QYN_REFERENCE_LINING_TYPE);
  p.template add<hydraulicOf>(QYN_HYDRAULIC_DIAMETER_PARAM);
  p.template add<equivalentOf>(QYN_EQ_DIAMETER_PARAM);
  p.template add<topOf>(QYN_DUCT_TOP_ELEVATION);
  p.template add<bottomOf>(QYN_DUCT_BOTTOM_ELEVATION);
  p.template add<slopeOf>(QYN_DUCT_SLOPE);
  p.template add<flowIn>(QYN_DUCT_FLOW_PARAM);
  p.template add<velocityOf>(QYN_VELOCITY);
  p.template add<velocityPressureOf>(QYN_VELOCITY_PRESSURE);
  p.template add<reynoldsOf>(QYN_REYNOLDSNUMBER_PARAM);
  p.template add<lossPerFootOf>(QYN_FRICTION);
  p.template add<dropOf>(QYN_PRESSURE_DROP);
  p.template add<roughnessOf>(QYN_CURVETYPE_ROUGHNESS_PARAM);
}
// Some functions of the ducts stand here again under the ids of pipes, so a change to flowIn or
// velocityOf shows in both.
template<class C> static void addPipe(Properties<C>& p) {
  addFlowing(p);
  p.template add<systemTypeIdOf>(QYN_PIPING_SYSTEM_TYPE_PARAM);
  p.template add<innerOf>(QYN_PIPE_INNER_DIAM_PARAM);
  p.template add<outerOf>(QYN_PIPE_OUTER_DIAMETER);
  p.template add<contentOf>(QYN_PIPE_VOLUME_PARAM);
  p.template add<invertOf>(QYN_PIPE_INVERT_ELEVATION);
  p.template add<slopeOf>(QYN_PIPE_SLOPE);
  p.template add<flowIn>(QYN_PIPE_FLOW_PARAM);
  p.template add<unitsOf>(QYN_PIPE_FIXTURE_UNITS_PARAM);
  p.template add<velocityOf>(QYN_PIPE_VELOCITY_PARAM);
  p.template add<reynoldsOf>(QYN_PIPE_REYNOLDS_NUMBER_PARAM);
  p.template add<flowStateOf>(QYN_PIPE_FLOW_STATE_PARAM);
  p.template add<lossPerFootOf>(QYN_PIPE_FRICTION_PARAM);
  p.template add<frictionFactorIn>(QYN_PIPE_FRICTION_FACTOR_PARAM);
  p.template add<dropOf>(QYN_PIPE_PRESSUREDROP_PARAM);
  p.template add<roughnessOf>(QYN_PIPE_ROUGHNESS_PARAM);
  p.template add<relativeRoughnessOf>(QYN_PIPE_RELATIVE_ROUGHNESS_PARAM);
}
// Nothing here asks Flows: trays and conduits get neither addFlowing nor a system type.
void CableTrayConduitBase::properties(Properties<CableTrayConduitBase>& p) {
  p.add<topOf>(QYN_CTC_TOP_ELEVATION);
  p.add<bottomOf>(QYN_CTC_BOTTOM_ELEVATION);
}
void CableTray::properties(Properties<CableTray>& p) { p.add<&CableTray::getBendRadius>(QYN_CABLETRAY_BENDRADIUS); }
void Conduit::properties(Properties<Conduit>& p) { p.add<&Conduit::getBendRadius>(QYN_CONDUIT_BENDRADIUS); }
// Rigid and flexible runs share one list. What does not fit a hose has to answer none by itself,
// as slopeOf does.
void QynDuctCurve::properties(Properties<QynDuctCurve>& p) { addDuct(p); }
void QynFlexDuctCurve::properties(Properties<QynFlexDuctCurve>& p) { addDuct(p); }
void QynPipeCurve::properties(Properties<QynPipeCurve>& p) { addPipe(p); }
void QynFlexPipeCurve::properties(Properties<QynFlexPipeCurve>& p) { addPipe(p); }

}  // namespace Vantrel::Engine
