// Walls, made of what wallBodies.h reads. What stands in them comes with them: inserts.cpp
#include <algorithm>
#include "engine/curtains/CurtainWallType.h"
#include "engine/datums/Level.h"
#include "engine/elements/Joint.h"
#include "engine/geometry/loop.h"
#include "engine/ifcimport/curtains.h"
#include "engine/ifcimport/inserts.h"
#include "engine/ifcimport/subjects.h"
#include "engine/ifcplans/wallBodies.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// The walls as which a body stands here: one, as a rule. Holes that no opening names are seen in its outline alone.
namespace {
struct WallPiece {
  VWall::Plan plan;
  std::vector<WallHole> holes{};
};
}  // namespace
static std::vector<WallPiece> piecesOf(WallOutlines& outlines, std::size_t number, const WallBody& body) {
  const auto upright = [&](double from, double to) {
    return VWall::Plan{body.line.transformed(geo::Trf::move({0, 0, from})), to - from};
  };
  if (body.isUpright) {
    const geo::Heights all = outlines.heightsOf(number);
    return {{upright(all.low, all.high)}};
  }
  const geo::Frame plane = body.plane();
  const Vec left = cross(Vec{0, 0, 1}, plane.x);
  std::vector<WallPiece> pieces;
  for (const geo::Region& piece : outlines.find(number)) {
    std::vector<Vec> corners;
    for (const geo::Side& side : piece.outer) corners.push_back(plane.at(side.at));
    const auto plan = VWall::planOf(geo::CurveLoop::polygon(corners), left);
    if (!plan) continue;
    WallPiece& made = pieces.emplace_back(*plan);
    const double start = std::ranges::min(piece.outer, {}, [](const geo::Side& s) { return s.at.u; }).at.u;
    for (const geo::Ring& ring : piece.holes) made.holes.push_back(holeAlong(plane, ring, start));
  }
  if (pieces.empty()) pieces.push_back({upright(body.height.from, body.height.to)});
  return pieces;
}

// Walls that end in one point form a corner, and one that ends within another stops at its side; unless the file tells
// of joints, but of none there, and shows none.
namespace {
struct StoppedEnds {  // by bits, as in VWall::unjoined
  int all = 0;        // the body goes no further than the axis
  int exactly = 0;    // and no less far, on neither side: nobody has cut it
};
}  // namespace
static void freeEnds(IFCImport& in, const std::map<IFCAnyHandle, StoppedEnds>& stops) {
  const IFCSource& from = in.from;
  std::set<std::pair<IFCAnyHandle, std::string>> joined;
  for (const IFCAnyHandle& joint : from.all("IfcRelConnectsPathElements"))
    for (const std::string side : {"Relating", "Related"})
      joined.emplace(from.file.getHandle(joint, side + "Element"), from.literalOf(joint, side + "ConnectionType"));
  std::set<std::pair<ElementId, int>> freed;
  for (const auto& [product, ends] : stops)
    for (const int end : {0, 1}) {
      const VWall* wall = ends.all >> end & 1 ? in.ledger.findMade<VWall>(product) : nullptr;
      if (joined.empty() || !wall || joined.contains({product, end ? "ATEND" : "ATSTART"})) continue;
      const auto wayOf = [](const VWall& w) { return unit(w.axis->to() - w.axis->from()); };
      const auto endOf = [](const VWall& w, int number) { return number ? w.axis->to() : w.axis->from(); };
      const auto isCorner = [&](const CurveEnd& other) {  // or they run past each other
        const auto* its = in.document.find<VWall>(other.elementId);
        return its && !freed.contains({its->id(), other.number}) &&
               (length(cross(wayOf(*wall), wayOf(*its))) > 0.1 ||
                distance(endOf(*wall, end), endOf(*its, other.number)) > kMiss);
      };
      const auto holdsEnd = [&](ElementId id) {  // it is not its side that stops the body
        constexpr double kInside = 0.02;
        const auto* its = in.document.find<VWall>(id);
        const double aside = its ? its->getLine().unrolled(flat(endOf(*wall, end))).u : 0;
        return its && aside < its->getLeft() - kInside && aside > its->getLeft() - its->getWidth() + kInside;
      };
      const Joint joint = wall->getJoint(end);
      if (std::ranges::any_of(joint.ends, isCorner) ||
          (ends.exactly >> end & 1 && std::ranges::any_of(joint.passing, holdsEnd)))
        freed.emplace(wall->id(), end);
    }
  if (freed.empty()) return;
  in.ledger.attempt([&] {
    for (const auto& [id, end] : freed) in.document.edit(in.document.at<VWall>(id))->unjoined |= 1 << end;
    return freed.begin()->first;
  });
}

// A line lies at one of its faces, as a rule, or in a stack of walls, in the middle of another one.
static void setMiddle(const VWall& wall, double middle) {
  using enum WallLocationLine;
  const auto made = wall.document().edit(wall);
  for (const WallLocationLine line : {FinishFaceExterior, FinishFaceInterior, CoreExterior, CoreInterior}) {
    made->locationLine = line;
    if (std::abs(wall.getMiddle() - middle) < kOffLine) return;
  }
  made->locationLine = WallCenterline;
  made->aside = middle;
}

static int bitsOf(FunctionRef<bool(int end)> isSo) { return int(isSo(0)) + 2 * int(isSo(1)); }

// Curtain walls cut the wall in which they stand. Those of a type of which the file shows none that does so don't.
static ElementId spareWholeWalls(IFCImport& in, const std::map<IFCAnyHandle, std::vector<ElementId>>& pieces) {
  ADocument& document = in.document;
  std::map<ElementId, bool> types;  // whether any of them cuts
  const auto isOpen = [&](const IFCAnyHandle& product, const geo::Frame& plane, Vec2 at) {
    for (const IFCAnyHandle& opening : in.from.getOpenings(product))
      if (in.from.getBody(opening).box().contains(plane.at(at))) return true;
    return std::ranges::none_of(in.from.getSection(product, plane),
                                [&](const geo::Region& r) { return contains(r, at); });
  };
  for (const auto& [product, ids] : pieces)
    for (const ElementId id : ids) {
      const VWall* wall = document.find<VWall>(id);
      if (!wall || wall->axis->kind() != Curve::Kind::line) continue;
      const geo::Frame plane = middleOf(*wall);
      for (const HostOpening& glass : document.overview<WallJoints>().getGlass(*wall)) {
        Vec2 middle;
        for (const Vec2 p : glass.boundary) middle = middle + p * (1.0 / double(glass.boundary.size()));
        types[document.at<VWall>(glass.id).typeId] |= isOpen(product, plane, middle);
      }
    }
  ElementId spares;
  for (const auto& [id, cuts] : types)
    if (const auto* type = document.find<CurtainWallType>(id); type && !cuts)
      document.edit(*type)->cutsWalls = false, spares = id;
  return spares;
}

bool isOuterRight(const IFCSource& from, const IFCAnyHandle& product) {
  const IFCAnyHandle use = from.getMaterial(product);
  return from.file.isA(use, "IfcMaterialLayerSetUsage") && from.literalOf(use, "DirectionSense") == "POSITIVE";
}

namespace {

// Walls that are read together: what the file does not show of one of them may be hidden by another.
class WallsAmong {
  struct Known {
    std::size_t number;  // among the outlines
    WallBody body;
  };
  IFCImport& in_;
  ADocument& document_;
  IFCSource& from_;
  WallOutlines outlines_;
  std::map<IFCAnyHandle, std::vector<Known>> known_{};
  std::map<IFCAnyHandle, std::vector<ElementId>> pieces_{};
  std::map<IFCAnyHandle, StoppedEnds> stops_{};

  void add(const IFCAnyHandle& product, const Known& known);
public:
  explicit WallsAmong(IFCImport& in) : in_(in), document_(in.document), from_(in.from), outlines_(in.from) {}
  void read(const IFCHandles& products);
  ElementId make(const IFCAnyHandle& product);
  void freeEnds() { Engine::freeEnds(in_, stops_); }
  void fill(bool withGlass);  // their openings
};

}  // namespace

void WallsAmong::read(const IFCHandles& products) {
  WallBodies bodies;
  for (const IFCAnyHandle& product : products) try {
      bodies.emplace(product, bodiesOfWall(from_, product));
    } catch (const std::exception&) {}  // make() tries it again, and says why it is left out
  endWhereOthersAre(from_, bodies);
  for (const IFCAnyHandle& product : products) try {
      for (const WallBody& body : bodies[product]) {
        const WallOutlines::Wall wall{product,        body.plane(), body.width, body.place(),
                                      body.isUpright, body.ends,    body.foot};
        known_[product].push_back({outlines_.add(wall, body.box), body});
      }
    } catch (const geo::GeometryError&) { known_.erase(product); }
}

static StoppedEnds stoppedEndsOf(const WallBody& body) {
  constexpr double kSlip = 0.005;
  const auto beyond = [&](int end) { return body.ends[std::size_t(end)].beyond; };
  const auto isSquare = [&](int end) { return std::abs(beyond(end) - body.ends[std::size_t(end)].middle) < kSlip; };
  return {// it may begin inside of another one, which has taken more of it
          bitsOf([&](int end) { return beyond(end) < kSlip && std::isfinite(beyond(end)); }),
          bitsOf([&](int end) { return std::abs(beyond(end)) < kSlip && isSquare(end); })};
}

void WallsAmong::add(const IFCAnyHandle& product, const Known& known) {
  const WallBody& body = known.body;
  if (body.width < geo::kShortCurve) throw InvalidOperationException("It has no thickness.");
  const Level& level = in_.levelOf(product, body.height.from);
  const auto& type = static_cast<const WallType&>(
      in_.types.layered(classOf<WallType>(), product, body.thickness, "Wall"));
  if (const StoppedEnds stopped = stoppedEndsOf(body); stopped.all) stops_[product] = stopped;
  const int free = bitsOf([&](int end) { return body.free[std::size_t(end)]; });
  const int leading = bitsOf([&](int end) { return outlines_.leadsAt(known.number, end); });
  for (auto& [plan, holes] : piecesOf(outlines_, known.number, body)) {
    const double foot = plan.axis.from().z;
    plan.axis = plan.axis.transformed(geo::Trf::move(body.toLine() + Vec{0, 0, level.elevation - foot}));
    plan.offset = foot - level.elevation;
    const ElementId id = VWall::create(document_, plan, type, level.id(), isOuterRight(from_, product), false);
    pieces_[product].push_back(id);
    const auto& wall = document_.at<VWall>(id);
    in_.endAt(wall, foot + plan.height);
    if (body.middle) setMiddle(wall, body.middle);
    if (leading) document_.edit(wall)->leading = leading;
    if (free) document_.edit(wall)->unjoined = free;
    if (from_.getOpenings(product).empty())
      for (const WallHole& hole : holes) addHole(document_, wall, hole);
  }
}

ElementId WallsAmong::make(const IFCAnyHandle& product) {
  pieces_[product].clear();
  if (!known_.contains(product)) {
    bodiesOfWall(from_, product);  // says why not
    throw InvalidOperationException("It has no length.");
  }
  for (const Known& known : known_.at(product)) add(product, known);
  return pieces_[product].at(0);
}

void WallsAmong::fill(bool withGlass) {
  std::vector<const VWall*> made;
  std::map<IFCAnyHandle, std::size_t> firsts;
  for (const auto& [product, ids] : pieces_) {
    if (!in_.ledger.isMade(product)) continue;
    firsts[product] = made.size();
    for (const ElementId id : ids) made.push_back(&document_.at<VWall>(id));
  }
  for (const bool areEmpty : {false, true}) {
    if (areEmpty && withGlass) {
      importCurtainWalls(in_);  // some stand in walls, and cut them themselves
      in_.ledger.attempt([&] { return spareWholeWalls(in_, pieces_); });
    }
    for (const auto& [product, first] : firsts)
      addOpenings(in_, std::span(made).subspan(first, pieces_.at(product).size()), product, areEmpty);
  }
  addInsertsWithoutOpenings(in_, made);
}

static void importWallsAmong(IFCImport& in, const IFCHandles& products, bool withGlass) {
  WallsAmong walls(in);
  walls.read(products);
  for (const IFCAnyHandle& product : products) in.ledger.take(product, [&] { return walls.make(product); });
  walls.freeEnds();
  walls.fill(withGlass);
}

void importWalls(IFCImport& in) {
  IFCHandles loose;
  for (const IFCAnyHandle& product : in.from.all("IfcWall"))
    if (!isInGrid(in.from, product)) loose.appendOne(product);
  importWallsAmong(in, loose, true);
}
void importWallsLeft(IFCImport& in) {
  IFCHandles left;
  for (const IFCAnyHandle& product : in.from.all("IfcWall"))
    if (isInGrid(in.from, product) && !in.ledger.isMade(product)) left.appendOne(product);
  if (!left.empty()) importWallsAmong(in, left, false);
}

}  // namespace Vantrel::Engine
