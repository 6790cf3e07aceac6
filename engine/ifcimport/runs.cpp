// Straight ducts, pipes, trays and conduits are those of the model. Whatever bends, or has another shape than such ones
// have here, stays a piece that looks as the file shows it.
#include "engine/networks/runs.h"
#include <algorithm>
#include "engine/datums/Level.h"
#include "engine/document/names.h"
#include "engine/ifcexchange/kinds.h"
#include "engine/ifcimport/bulk.h"
#include "engine/ifcimport/IFCImporter.h"
#include "engine/networks/PipeSizes.h"
#include "engine/networks/trays.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

namespace {

struct RunMeasures {
  Vec from, to, up;  // up: where its height leads
  Profile profile;
  double inner = 0;  // how wide a pipe is inside; 0: nobody says it
};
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
  const std::string literal = kindOfPiece(from, product).literal;
  const Domain domain = ports.empty() ? domainOf(from, product) : ports[0].domain;
  for (const RunKind& kind : all)
    if (kind.domain == domain && (kind.literal == literal || (!*kind.literal && literal != kFlexible))) return &kind;
  return nullptr;
}

// --- what the file shows

// Its ends are the two ports that look away from each other along the line between them.
std::optional<RunMeasures> measuresByPorts(std::span<const IFCPort> ports) {
  std::optional<RunMeasures> found;
  for (const IFCPort& one : ports)
    for (const IFCPort& other : ports) {
      const Vec way = other.place.origin - one.place.origin;
      if (&other <= &one || !one.profile || !other.profile || length(way) < geo::kShortCurve) continue;
      const bool isAlong = dot(unit(way), one.place.z) < 1e-6 - 1 && dot(unit(way), other.place.z) > 1 - 1e-6;
      if (isAlong && (!found || length(way) > distance(found->from, found->to)))
        found = {one.place.origin, other.place.origin, one.place.y, *one.profile};
    }
  return found;
}

// Of a round outline, as an arc or by many chords. None: it is another one.
std::optional<std::pair<Vec, double>> circleAround(const std::vector<Curve>& loop) {
  Vec middle;
  double around = 0;
  for (const Curve& c : loop) middle += c.at((c.start() + c.end()) / 2).point * c.length(), around += c.length();
  middle = middle / around;
  const double radius = distance(loop[0].from(), middle);
  const bool isRound = std::ranges::all_of(loop, [&](const Curve& c) {
    return std::abs(distance(c.from(), middle) - radius) < 0.01 * radius &&
           (c.kind() == Curve::Kind::arc || c.length() < radius);
  });
  return isRound ? std::optional(std::pair(middle, radius)) : std::nullopt;
}
// As wide as it is, and round at both ends.
std::optional<RunMeasures> ovalOf(const std::vector<Curve>& loop, Vec by) {
  const auto isArc = [](const Curve& c) { return c.kind() == Curve::Kind::arc; };
  const auto side = std::ranges::find_if(loop, [&](const Curve& c) { return !isArc(c); });
  if (side == loop.end() || std::ranges::count_if(loop, isArc) < 2 || loop.size() > 6) return {};
  const Vec along = unit(side->to() - side->from()), across = unit(cross(by, along));
  geo::Outline box;
  for (const Curve& c : loop)
    for (const Vec p : c.tessellate(1e-4)) box.add({dot(p, along), dot(p, across), dot(p, unit(by))});
  const Vec size = box.max - box.min, middle = (box.min + box.max) / 2;
  const Vec from = along * middle.x + across * middle.y + unit(by) * box.min.z;
  const bool isWide = std::abs(along.z) <= std::abs(across.z);
  return RunMeasures{from,
                     from + by,
                     isWide ? across : along,
                     {ConnectorProfileType::OvalProfile, isWide ? size.x : size.y, isWide ? size.y : size.x}};
}
// A box leads along the way on which its ports lie, or the longest one.
std::optional<RunMeasures> boxOf(const std::vector<Curve>& loop, Vec by, std::span<const IFCPort> ports) {
  if (loop.size() != 4 || std::ranges::any_of(loop, [](const Curve& c) { return c.kind() != Curve::Kind::line; }))
    return {};
  std::array<Vec, 3> sides{loop[0].to() - loop[0].from(), loop[1].to() - loop[1].from(), by};
  if (std::abs(dot(unit(sides[0]), unit(sides[1]))) > 1e-6) return {};
  const Vec middle = loop[0].from() + (sides[0] + sides[1] + by) / 2;
  const auto liesAlong = [&](Vec side) {
    return std::ranges::count_if(ports, [&](const IFCPort& p) {
      const Vec off = p.place.origin - middle;
      return length(off - side * (dot(off, side) / dot(side, side))) < 0.01;
    });
  };
  std::ranges::sort(
      sides, [&](Vec a, Vec b) { return std::pair(liesAlong(a), length(a)) > std::pair(liesAlong(b), length(b)); });
  if (std::abs(sides[1].z) > std::abs(sides[2].z)) std::swap(sides[1], sides[2]);  // its height is the steeper one
  return RunMeasures{middle - sides[0] / 2,
                     middle + sides[0] / 2,
                     unit(sides[2]),
                     {ConnectorProfileType::RectProfile, length(sides[1]), length(sides[2])}};
}
std::optional<RunMeasures> measuresByBody(const IFCBody& body, std::span<const IFCPort> ports) {
  if (!body.isSwept() || body.sweeps.size() != 1) return {};
  const IFCSweep& sweep = body.sweeps[0];
  if (length(sweep.by) < geo::kShortCurve) return {};
  if (const auto circle = circleAround(sweep.loops[0])) {
    const auto hollow = sweep.loops.size() == 2 ? circleAround(sweep.loops[1]) : std::nullopt;
    return RunMeasures{circle->first,
                       circle->first + sweep.by,
                       {0, 0, 1},
                       {ConnectorProfileType::RoundProfile, 2 * circle->second, 2 * circle->second},
                       hollow ? 2 * hollow->second : 0};
  }
  const auto oval = ovalOf(sweep.loops[0], sweep.by);
  return oval ? oval : boxOf(sweep.loops[0], sweep.by, ports);
}

// --- what it becomes

// Of its name and shape. Where there is none, one is made.
const AbsCurveType* typeOfRun(IFCImporter& importer, const ARuntimeClass& kind, const IFCAnyHandle& product,
                              ConnectorProfileType shape) {
  ADocument& document = importer.document;
  const std::string name = nameOfType(importer.from, product);
  const AbsCurveType *named = nullptr, *like = nullptr;
  document.elements().each(kind, [&](const Element& e) {
    const auto& type = static_cast<const AbsCurveType&>(e);
    if (type.shape != shape) return;
    if (!like) like = &type;
    if (!named && type.name == name) named = &type;
  });
  if (named || !like || name.empty()) return named ? named : like;
  const auto& made = document.at<AbsCurveType>(like->createIdenticalAndAddNamed(document, name + " of the file"));
  takeName(made, name);
  if (const auto* pipe = cast<QynPipeType>(&made)) {  // with sizes of its own
    const auto schedule = document.add<QynPipeScheduleType>();
    schedule->name = name;
    makeNameUnique(*schedule);
    document.edit(*pipe)->scheduleId = schedule->id();
  }
  return &made;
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

// Whether it fills what the file shows. Many programs draw the hollow in ducts and pipes: here these are as wide as
// they are outside.
bool fills(const Run& run, const IFCBody& body, const std::optional<RunMeasures>& shown) {
  if (!shown) {
    const geo::RepPtr shape = run.getGeometry();
    return shape && isAlike(bulkOf(*shape), bulkOf(body.faces, {}));
  }
  constexpr double kSlip = 0.005;
  const auto isNear = [](double a, double b) { return std::abs(a - b) < kSlip; };
  const Profile& there = shown->profile;
  Profile own = run.getOuterProfile();
  if (there.isRound() && isNear(own.width, own.height)) own.shape = there.shape;  // an oval one can be that
  const bool isTurned = !own.isRound() && std::abs(dot(run.at(run.line->start()).y, shown->up)) < 0.5;
  const bool isForward = near(run.getEnd(0), shown->from, kSlip) && near(run.getEnd(1), shown->to, kSlip),
             isBackward = near(run.getEnd(1), shown->from, kSlip) && near(run.getEnd(0), shown->to, kSlip);
  return own.shape == there.shape && isNear(own.width, isTurned ? there.height : there.width) &&
         isNear(own.height, isTurned ? there.width : there.height) && (isForward || isBackward);
}

// A hose has folds where it bends narrowly, and begins to turn when it is joined.
bool resembles(const Run& hose, const IFCBody& body) {
  const geo::RepPtr shape = hose.getGeometry();
  if (!shape) return false;
  const IFCBulk own = bulkOf(*shape), there = bulkOf(body.faces, {});
  constexpr double kSlip = 0.1;
  return near(own.box.min, there.box.min, kSlip) && near(own.box.max, there.box.max, kSlip);
}

}  // namespace

// Along the points that the file tells. Few programs do.
ElementId IFCImporter::addHose(const IFCAnyHandle& product, const ARuntimeClass& kind, const ARuntimeClass& types) {
  std::vector<Vec> points;
  for (const Curve& c : from.getAxis(product)) {
    if (points.empty()) points.push_back(c.from());
    points.push_back(c.to());
  }
  const std::span<const IFCPort> ends = ports.of(product);
  const auto told = std::ranges::find_if(ends, [](const IFCPort& p) { return p.profile.has_value(); });
  if (points.size() < 2 || told == ends.end()) return {};
  const AbsCurveType* type = typeOfRun(*this, types, product, told->profile->shape);
  if (!type) return {};
  const auto wayAt = [&](Vec point, double sign) -> std::optional<Vec> {  // where it is joined, it leads on from there
    for (const IFCPort& port : ends)
      if (near(port.place.origin, point, geo::kShortCurve) && ports.isJoined(port)) return port.place.z * sign;
    return {};
  };
  const IFCBody body = from.getCutBody(product);
  const ElementId made = Run::create(document, kind, Curve::hermite(points), type->id(),
                                     levelOf(product, points[0].z).id());
  const auto hose = document.edit(document.at<Run>(made));
  hose->setProfile(*told->profile);
  if (!told->profile->isRound()) hose->up = geo::toXYZ(ends[0].place.y);
  // Some have been joined without turning there.
  for (const auto& [first, last] : {std::pair(wayAt(points.front(), -1), wayAt(points.back(), 1)), {}}) {
    hose->line = Curve::hermite(points, false, first, last);
    if (document.regenerate() == Err::None && resembles(document.at<Run>(made), body)) return made;
  }
  return {};
}

// Invalid: it is none, or has another shape.
ElementId IFCImporter::addRun(const IFCAnyHandle& product) {
  const std::span<const IFCPort> ends = ports.of(product);
  const RunKind* kind = kindOfRun(from, product, ends);
  if (!kind) return {};
  if (kind->literal == std::string_view(kFlexible)) return addHose(product, *kind->run, *kind->type);
  const IFCBody body = from.getCutBody(product);
  const auto byPorts = measuresByPorts(ends);
  const bool isTold = byPorts && !ends[0].told.empty();
  auto shown = measuresByBody(body, ends);
  if (isTold && shown) shown->inner = ends[0].valueOf<double>(BuiltInParameter::QYN_PIPE_INNER_DIAM_PARAM).value_or(0);
  const auto& measures = isTold ? byPorts : shown;
  if (!measures || body.faces.empty()) return {};
  const AbsCurveType* type = typeOfRun(*this, *kind->type, product, measures->profile.shape);
  if (!type) return {};
  const ElementId made = Run::create(document, *kind->run, Curve::line(measures->from, measures->to), type->id(),
                                     levelOf(product, measures->from.z).id());
  const auto run = document.edit(document.at<Run>(made));
  Profile profile = measures->profile;
  if (profile.isRound() && shown && shown->profile.isRound())
    profile.width = profile.height = diameterFor(*type, isTold ? profile.width : 0, *shown);
  run->setProfile(profile);
  if (!profile.isRound()) run->up = geo::toXYZ(measures->up);
  if (const auto* tray = cast<CableTray>(&*run))
    if (const auto space = isTold ? ends[0].valueOf<double>(BuiltInParameter::QYN_CABLETRAY_RUNGSPACE) : std::nullopt)
      document.edit(*tray)->rungSpace = *space;
  if (document.regenerate() != Err::None) return {};
  return fills(document.at<Run>(made), body, shown) ? made : ElementId();
}

void IFCImporter::importRuns() {
  for (const IFCAnyHandle& product : from.all("IfcFlowSegment"))
    if (!isMade(product))
      if (const ElementId made = attempt([&] { return addRun(product); }); made != ElementId()) note(product, made);
}

}  // namespace Vantrel::Engine
