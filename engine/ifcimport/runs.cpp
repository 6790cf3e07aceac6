// Straight ducts, pipes, trays and conduits are those of the model. Whatever bends, or has another shape than such ones
// have here, stays a piece that looks as the file shows it.
#include "engine/networks/runs.h"
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcimport/IFCServices.h"
#include "engine/ifcimport/typeNames.h"
#include "engine/ifcplans/bulk.h"
#include "engine/ifcplans/runMeasures.h"
#include "engine/networks/insulation.h"
#include "engine/networks/trays.h"
#include "engine/runs/PipeSizes.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

namespace {

struct RunKind {
  Domain domain;
  const char* literal;  // empty: any that bends nowhere
  const ARuntimeClass *run, *type;
};

constexpr const char* kFlexible = "FLEXIBLESEGMENT";

const RunKind* kindOfRun(const IFCSource& from, const IFCAnyHandle& product, std::span<const IFCPort> ports) {
  static const RunKind all[]{
      {Domain::DomainHvac, kFlexible, &classOf<QynFlexDuctCurve>(), &classOf<AbsFlexDuctType>()},
      {Domain::DomainPiping, kFlexible, &classOf<QynFlexPipeCurve>(), &classOf<QynFlexPipeType>()},
      {Domain::DomainHvac, "", &classOf<QynDuctCurve>(), &classOf<AbsDuctType>()},
      {Domain::DomainPiping, "", &classOf<QynPipeCurve>(), &classOf<QynPipeType>()},
      {Domain::DomainCableTrayConduit, "CABLETRAYSEGMENT", &classOf<CableTray>(), &classOf<CableTrayType>()},
      {Domain::DomainCableTrayConduit, "CONDUITSEGMENT", &classOf<Conduit>(), &classOf<ConduitType>()}};
  const Domain domain = ports.empty() ? domainOf(from, product) : ports[0].domain;
  std::string literal = kindOfPiece(from, product).literal;
  if (literal.empty() && domain == Domain::DomainCableTrayConduit && !ports.empty() && ports[0].profile)
    literal = ports[0].profile->isRound() ? "CONDUITSEGMENT" : "CABLETRAYSEGMENT";  // it has no type that says so
  for (const RunKind& kind : all)
    if (kind.domain == domain && (kind.literal == literal || (!*kind.literal && literal != kFlexible))) return &kind;
  return nullptr;
}

// --- what it becomes

const AbsCurveType* typeOfRun(IFCImport& in, const ARuntimeClass& kind, const IFCAnyHandle& product,
                              ConnectorProfileType shape) {
  ADocument& document = in.document;
  const std::string name = nameOfType(in.from, product);
  const auto hasShape = [&](const AbsCurveType& type) { return type.shape == shape ? 0 : -1; };
  const auto giveOwnSizes = [&](const AbsCurveType& type) {
    const auto* pipe = cast<QynPipeType>(&type);
    if (!pipe) return;
    const auto schedule = document.add<QynPipeScheduleType>();
    schedule->name = name;
    makeNameUnique(*schedule);
    document.edit(*pipe)->scheduleId = schedule->id();
  };
  return in.types.called<AbsCurveType>(name, hasShape, giveOwnSizes, kind);
}

// Pipes are called by a measure that none of them has, and their types know which: a type of the file learns it there.
double diameterFor(const AbsCurveType& type, double told, const RunMeasures& shown) {
  const auto* pipe = cast<QynPipeType>(&type);
  const auto* all = pipe ? type.document().only<QynPipeSizesElem>() : nullptr;
  const double outer = shown.profile.width, nominal = told > 0 ? told : outer;
  if (!all) return nominal;
  const auto isSame = [](double a, double b) { return std::abs(a - b) < geo::kShortCurve / 2; };
  const PipeSizes* sizes = all->find(pipe->materialId, pipe->connectionTypeId, pipe->scheduleId);
  if (sizes)
    for (const QynSize& size : sizes->sizes)
      if (isSame(size.outer, outer) && (told == 0 || isSame(size.nominal, told))) return size.nominal;
  if (sizes && sizes->find(nominal)) return outer;
  const double inner = shown.inner > 0 ? shown.inner : outer;
  type.document().edit(*all)->add(pipe->materialId, pipe->connectionTypeId, pipe->scheduleId, {nominal, inner, outer});
  return nominal;
}

constexpr double kBesideRun = 0.005;
bool isAlong(const Run& run, const RunMeasures& shown) {
  const auto meet = [&](int first, int last) {
    return near(run.getEnd(first), shown.from, kBesideRun) && near(run.getEnd(last), shown.to, kBesideRun);
  };
  return meet(0, 1) || meet(1, 0);
}

// Whether it fills what the file shows. Many programs draw the hollow in ducts and pipes: here these are as wide as
// they are outside.
bool fills(const Run& run, const IFCBody& body, const std::optional<RunMeasures>& shown) {
  if (!shown) {
    const geo::RepPtr shape = run.getGeometry();
    return shape && isAlike(bulkOf(*shape), bulkOf(body.faces, {}));
  }
  const auto isNear = [](double a, double b) { return std::abs(a - b) < kBesideRun; };
  const Profile& there = shown->profile;
  Profile own = run.getOuterProfile();
  if (there.isRound() && isNear(own.width, own.height)) own.shape = there.shape;  // an oval one can be that
  const bool isTurned = !own.isRound() && std::abs(dot(run.at(run.line->start()).y, shown->up)) < 0.5;
  return own.shape == there.shape && isNear(own.width, isTurned ? there.height : there.width) &&
         isNear(own.height, isTurned ? there.width : there.height) && isAlong(run, *shown);
}

// How far its box lies off that of the body. A hose has folds where it bends narrowly, and its chords are others.
double offFrom(const Run& hose, const IFCBulk& body) {
  const geo::RepPtr shape = hose.getGeometry();
  if (!shape) return geo::kFarthest;
  const geo::Outline box = bulkOf(*shape).box;
  return distance(box.min, body.box.min) + distance(box.max, body.box.max);
}

}  // namespace

// Along the points that the file tells. Few programs do.
ElementId IFCServices::addHose(const IFCAnyHandle& product, const ARuntimeClass& kind, const ARuntimeClass& types) {
  std::vector<Vec> points;
  for (const Curve& c : from_.getAxis(product)) {
    if (points.empty()) points.push_back(c.from());
    points.push_back(c.to());
  }
  const std::span<const IFCPort> ends = ports_.of(product);
  const auto told = std::ranges::find_if(ends, [](const IFCPort& p) { return p.profile.has_value(); });
  if (points.size() < 2 || told == ends.end()) return {};
  const AbsCurveType* type = typeOfRun(in_, types, product, told->profile->shape);
  if (!type) return {};
  const auto wayAt = [&](Vec point, double sign) -> std::optional<Vec> {
    for (const IFCPort& port : ends)
      if (near(port.place.origin, point, geo::kShortCurve)) return port.place.z * sign;
    return {};
  };
  const IFCBulk body = bulkOf(from_.getCutBody(product).faces, {});
  const ElementId made = Run::create(document_, kind, Curve::hermite(points), type->id(),
                                     in_.levelOf(product, points[0].z).id());
  const auto hose = document_.edit(document_.at<Run>(made));
  hose->setProfile(*told->profile);
  if (!told->profile->isRound()) hose->up = geo::toXYZ(ends[0].place.y);
  // Where it was joined it leads on as the other one does; else it runs as smoothly as it can. Its body tells.
  const auto first = wayAt(points.front(), -1), last = wayAt(points.back(), 1);
  double least = 0.2;
  std::optional<Curve> best;
  for (const auto& [begin, end] : {std::pair(first, last), {first, {}}, {{}, last}, {}}) {
    hose->line = Curve::hermite(points, false, begin, end);
    if (document_.regenerate() != Err::None) continue;
    if (const double off = offFrom(document_.at<Run>(made), body); off < least) least = off, best = *hose->line;
  }
  if (!best) return {};
  hose->line = *best;
  return made;
}

// Invalid: it is none, or has another shape.
ElementId IFCServices::addRun(const IFCAnyHandle& product) {
  const std::span<const IFCPort> ends = ports_.of(product);
  const RunKind* kind = kindOfRun(from_, product, ends);
  if (!kind) return {};
  if (kind->literal == std::string_view(kFlexible)) return addHose(product, *kind->run, *kind->type);
  const IFCBody body = from_.getCutBody(product);
  const auto byPorts = measuresByPorts(ends);
  const bool isTold = byPorts && !ends[0].told.empty();
  auto shown = measuresByBody(body, ends);
  if (isTold && shown) shown->inner = ends[0].valueOf<double>(BuiltInParameter::QYN_PIPE_INNER_DIAM_PARAM).value_or(0);
  const auto& measures = isTold ? byPorts : shown;
  if (!measures || body.faces.empty()) return {};
  const AbsCurveType* type = typeOfRun(in_, *kind->type, product, measures->profile.shape);
  if (!type) return {};
  const ElementId made = Run::create(document_, *kind->run, Curve::line(measures->from, measures->to), type->id(),
                                     in_.levelOf(product, measures->from.z).id());
  const auto run = document_.edit(document_.at<Run>(made));
  Profile profile = measures->profile;
  if (profile.isRound() && shown && shown->profile.isRound())
    profile.width = profile.height = diameterFor(*type, isTold ? profile.width : 0, *shown);
  run->setProfile(profile);
  if (!profile.isRound()) run->up = geo::toXYZ(measures->up);
  if (const auto* tray = cast<CableTray>(&*run))
    if (const auto space = isTold ? ends[0].valueOf<double>(BuiltInParameter::QYN_CABLETRAY_RUNGSPACE) : std::nullopt)
      document_.edit(*tray)->rungSpace = *space;
  const auto isIt = [&] { return document_.regenerate() == Err::None && fills(document_.at<Run>(made), body, shown); };
  if (isIt()) return made;
  if (shown) return {};
  run->line = run->line->reversed();  // rungs are counted from where it begins: any of its ports may come first
  return isIt() ? made : ElementId();
}

// --- what lies around them

// Of ducts and pipes that are straight. It goes with them.
ElementId IFCServices::addInsulation(const IFCAnyHandle& product, const IFCAnyHandle& host) {
  struct Row {
    Domain domain;
    bool isWithin;
    const ARuntimeClass *kind, *type;
  };
  static const Row rows[]{
      {Domain::DomainHvac, false, &classOf<QynDuctInsulation>(), &classOf<QynDuctInsulationType>()},
      {Domain::DomainHvac, true, &classOf<QynDuctLining>(), &classOf<QynDuctLiningType>()},
      {Domain::DomainPiping, false, &classOf<QynPipeInsulation>(), &classOf<QynPipeInsulationType>()}};
  const Run& run = *in_.ledger.findMade<Run>(host);
  const auto shown = measuresByBody(from_.getCutBody(product), ports_.of(host));
  if (!shown || !isAlong(run, *shown)) return {};
  const auto thicknessOver = [&](const Profile& inner) {  // 0: it is not as thick on all sides
    const auto [low, high] = std::minmax(inner.width, inner.height);
    const auto [least, most] = std::minmax(shown->profile.width, shown->profile.height);
    return std::abs((most - high) - (least - low)) < geo::kShortCurve ? (most - high) / 2 : 0;
  };
  const double outside = thicknessOver(run.getOuterProfile());
  const bool isWithin = outside < geo::kShortCurve, isHollow = isWithin && outside > -geo::kShortCurve;
  const double inside = isHollow ? (shown->profile.width - shown->inner) / 2 : -thicknessOver(*run.getProfile());
  for (const Row& row : rows) {
    if (row.domain != run.getDomain() || row.isWithin != isWithin) continue;
    const auto any = [](const ElementType&) { return 0; };
    const auto asItIs = [](const ElementType&) {};
    if (const auto* type = in_.types.called<ElementType>(nameOfType(from_, product), any, asItIs, *row.type))
      return QynInsulationLiningBase::create(document_, *row.kind, run.id(), type->id(), isWithin ? inside : outside);
  }
  return {};
}

}  // namespace Vantrel::Engine
