/*
 * Tells whether two assemblies are alike, and if not, the first difference. MemberShapes reduces
 * each member to a kind, made of ids, parameters and rounded measures, and to points that show
 * where it lies. compareAssemblyInstances goes from cheap to costly: naming category, number of
 * members, kinds side by side, and last standsLike, which looks for a turn that lays one set of
 * points on the other. hash sums up the same data so that Likeness has few pairs to compare.
 */
#include <algorithm>
#include <set>
#include <tuple>
#include "engine/assemblies/AssemblyDifference.h"
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/assemblies/MemberShapes.h"
#include "engine/elements/shapes.h"
#include "engine/geometry/PointIndex.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Vec;

static constexpr double kAlike = 1e-4;  // what two builders would call the same place

// Numbers that hardly differ are one. The limits between them lie where nobody's measures do.
static std::int64_t step(double value) { return std::int64_t(std::floor(std::min(value, 1e12) / kAlike + 0.31415926)); }

static bool isOwn(ElementId parameter) {
  using enum BuiltInParameter;
  // These are said of a single member, so two assemblies that differ only in them still count as
  // alike.
  return parameter == ALL_MODEL_MARK || parameter == ALL_MODEL_INSTANCE_COMMENTS;
}

// Kinds are only ever ordered: two are the same when neither comes before the other. The ids come
// first, which keeps a category together.
static auto orderOf(const MemberKind& k) { return std::tie(k.category, k.type, k.parameters, k.shape); }

// --- what bodies do not tell

using Point = MemberShapes::Point;

static void addCurve(std::vector<Point>& points, const geo::Curve& line, const geo::Trf& placed, int mark) {
  // The middle is needed as well as the ends: it tells an arc from a straight line between the
  // same two points.
  for (const double share : {0.0, 0.5, 1.0})
    points.push_back({placed.point(line.at(line.start() + (line.end() - line.start()) * share).point), mark});
}

static bool isAlikeFromBothSides(const HostObjAttr& type) {
  const Arr<Layer>& layers = type.layers;
  // Goes inwards from both faces. Of three layers, the first is compared with the third, and the
  // middle one needs no partner.
  for (int i = 0, other = layers.size() - 1; i < other; ++i, --other)
    if (step(layers[i].width) != step(layers[other].width) || !(layers[i].materialId == layers[other].materialId))
      return false;
  return type.section.regions.isEmpty();
}
// One panel has its window on the left and brick outside; its mirror image has the same body.
static void addOuterSide(std::vector<Point>& points, const Element& e, Vec middle) {
  const auto* wall = cast<VWall>(&e);
  const auto* type = wall ? e.document().find<WallType>(wall->typeId) : nullptr;
  const std::optional<Vec> outwards = type && wall->axis ? wall->getOrientation() : std::nullopt;
  if (!outwards || isAlikeFromBothSides(*type)) return;
  const geo::Curve& axis = *wall->axis;
  // The side is found by the direction at the axis's start and applied at its middle, where a
  // curved wall runs differently.
  const Vec begin = axis.at(axis.start()).d1, along = unit(axis.at((axis.start() + axis.end()) / 2).d1);
  // With the axis along (1, 0, 0) and outwards (0, 1, 0), the cross product points up, so the mark
  // goes one unit to the left of the middle.
  const double side = cross(begin, *outwards).z > 0 ? 1 : -1;
  points.push_back({middle + Vec{-along.y, along.x, 0} * side, Point::kOuterSide});
}

// Doors and windows that open to the left or to the right.
static void addSwing(std::vector<Point>& points, const Element& e, const geo::Rep& shape) {
  const ElementId category = e.getCategoryId();
  if (!(category == BuiltInCategory::OST_Doors || category == BuiltInCategory::OST_Windows)) return;
  for (const geo::Node& node : shape.nodes)
    if (const auto* instance = std::get_if<geo::Instance>(&node.shape); instance && instance->rep)
      for (const geo::Node& symbol : instance->rep->symbols)
        if (const auto* line = std::get_if<geo::Curve>(&symbol.shape))
          addCurve(points, *line, instance->trf, Point::kSwing);
}

// Of which materials it is, and where each of them lies: parts have no types that would say so.
static void addMaterials(std::vector<Point>& points, const geo::Rep& shape) {
  eachPiece(shape, geo::kAllThere, [&](const geo::Node& piece, const geo::Trf& placed) {
    const auto* solid = std::get_if<geo::SolidPtr>(&piece.shape);
    // The material's id is the mark, so two bodies of the same form fit only if the same material
    // lies in the same place. A piece without a material adds nothing.
    if (solid && *solid && !(piece.material == ElementId()))
      points.push_back({placed.point((*solid)->mass().centroid), piece.material.get_IntegerValue()});
  });
}

// --- what the members are

MemberShapes::MemberShapes(const AssemblyInstance& assembly) {
  for (ElementId id : assembly.memberIds) {
    const Element* e = assembly.document().find(id);
    if (!e) continue;
    Member member{id, {e->getCategoryId(), e->typeId}, {}};
    for (const ParameterValues* values : {&e->boundParameters, &e->keptParameters})
      if (*values)
        for (const auto& [parameter, value] : **values)
          if (!isOwn(parameter)) member.kind.parameters.push_back({parameter, value});
    double volume = 0, area = 0;
    std::int64_t faces = 0, edges = 0;
    const geo::RepPtr shape = shapeNow(*e);
    const std::vector<geo::SolidPtr> solids = shape ? geo::solidsOf(*shape) : std::vector<geo::SolidPtr>();
    // What has curves and no solids is measured by them: length stands in for area, and each curve
    // counts as an edge. The volume stays 0.
    if (shape && solids.empty())  // bars
      eachPiece(*shape, geo::kAllThere, [&](const geo::Node& piece, const geo::Trf& placed) {
        const auto* line = std::get_if<geo::Curve>(&piece.shape);
        if (!line) return;
        area += line->length(), ++edges;
        addCurve(member.points, *line, placed, 0);
      });
    Vec middle;
    for (const geo::SolidPtr& solid : solids) {
      const geo::Mass mass = solid->mass();
      // Weighted by volume; the sum is divided once all solids are in.
      volume += mass.volume, middle += mass.centroid * mass.volume;
      area += solid->totalArea();
      faces += solid->faces(), edges += solid->edges();
      for (const Vec p : solid->corners) member.points.push_back({p});
      for (int edge = 0; edge < solid->edges(); ++edge) {
        const geo::Curve c = solid->curve(edge);
        member.points.push_back({c.at((c.start() + c.end()) / 2).point});
      }
    }
    // Has to come before more points are added, as their number is used: a box has 8 corners and
    // 12 middles of edges, and 20 - 12 leaves the 8. step shifts its limits off the round numbers,
    // so that 0.99999999 and 1.00000001 both give 10000.
    member.kind.shape = {step(volume), step(area), faces, edges, std::int64_t(member.points.size()) - edges};
    // Without a volume there is no middle to divide for.
    if (volume > 0) addOuterSide(member.points, *e, middle / volume);
    if (shape) addSwing(member.points, *e, *shape), addMaterials(member.points, *shape);
    members.push_back(std::move(member));
  }
  // Brings the same kinds to the same positions in assemblies that are alike, which the comparison
  // by index relies on.
  std::stable_sort(members.begin(), members.end(),
                   [](const Member& a, const Member& b) { return orderOf(a.kind) < orderOf(b.kind); });
}

// --- where they stand

namespace {

struct Marked {  // a point, and of what it is one: the kind of its member, and its mark there
  Vec at;
  std::pair<int, int> kind;
  double radius() const { return std::hypot(at.x, at.y); }
};

// All points about their common middle.
std::vector<Marked> centred(const std::vector<MemberShapes::Member>& members) {
  std::vector<Marked> all;
  Vec middle;
  int kind = 0;
  for (std::size_t i = 0; i < members.size(); ++i) {
    // The members are sorted, so a new kind starts where one is greater than the last. Members of
    // one kind share a number and may stand for each other, and assemblies with the same kinds
    // number them alike.
    if (i > 0 && orderOf(members[i - 1].kind) < orderOf(members[i].kind)) ++kind;
    for (const Point& p : members[i].points) all.push_back({p.at, {kind, p.mark}}), middle += p.at;
  }
  // Measured from the average, points do not depend on where the assembly stands. With no points,
  // the division is not reached.
  for (Marked& p : all) p.at = p.at - middle / double(all.size());
  return all;
}

}  // namespace

// How far out and how high things stand tells most assemblies apart, and says the same however they are turned. It is
// coarser than standsLike: what that takes for one has one hash.
std::size_t MemberShapes::hash() const {
  // Parameters and the naming category are left out, so equal hashes do not yet mean that
  // assemblies are alike.
  std::size_t all = members.size();
  const auto add = [&](std::int64_t number) { all = all * 1099511628211u + std::size_t(number); };
  for (const Member& m : members) {
    add(m.kind.category.get_IntegerValue()), add(m.kind.type.get_IntegerValue());
    for (const std::int64_t number : m.kind.shape) add(number);
  }
  double out = 0, high = 0;
  const std::vector<Marked> points = centred(members);
  for (const Marked& p : points) out += p.radius(), high += std::abs(p.at.z);
  // Averages are rounded to steps of 20 times kAlike, which is 0.002. The count is at least 1, so
  // an assembly without points does not divide by zero.
  const double count = std::max<double>(1, double(points.size())), coarse = 20;
  add(step(out / count / coarse)), add(step(high / count / coarse));
  return all;
}

bool MemberShapes::standsLike(const MemberShapes& other) const {
  const std::vector<Marked> mine = centred(members), others = centred(other.members);
  if (mine.size() != others.size()) return false;
  if (mine.empty()) return true;
  geo::PointIndex places(kAlike);
  std::vector<std::set<std::pair<int, int>>> kinds;
  // Points closer than the tolerance share a place, and a place can hold several kinds, such as
  // corners of two members that touch. A new place gets the next number, so kinds grows along with
  // the index.
  for (const Marked& p : others) {
    const auto place = std::size_t(places.numberOf(p.at));
    if (place == kinds.size()) kinds.emplace_back();
    kinds[place].insert(p.kind);
  }
  // Turns about the vertical only: heights stay as they are, and a mirror image finds no angle
  // unless its points also fit by turning.
  const auto fits = [&](double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    return std::all_of(mine.begin(), mine.end(), [&](const Marked& p) {
      const int place = places.find({p.at.x * c - p.at.y * s, p.at.x * s + p.at.y * c, p.at.z});
      return place >= 0 && kinds[std::size_t(place)].contains(p.kind);
    });
  };
  // The outermost point can only have come to such as are of its kind, as far out and as high.
  const Marked& first = *std::max_element(mine.begin(), mine.end(),
                                          [](const Marked& a, const Marked& b) { return a.radius() < b.radius(); });
  // Everything lies on the vertical through the middle, where a turn changes nothing and a point
  // gives no direction.
  if (first.radius() < kAlike) return fits(0);
  // Each candidate gives one angle to try: if the first lies at (2, 0) and the candidate at (0,
  // 2), that is a quarter turn.
  return std::any_of(others.begin(), others.end(), [&](const Marked& p) {
    return p.kind == first.kind && std::abs(p.radius() - first.radius()) < kAlike &&
           std::abs(p.at.z - first.at.z) < kAlike &&
           fits(std::atan2(p.at.y, p.at.x) - std::atan2(first.at.y, first.at.x));
  });
}

// --- the answer

static AssemblyMemberDifference differenceOf(const MemberKind& a, const MemberKind& b) {
  using Kind = AssemblyMemberDifference::Kind;
  // Called for kinds that differ, so when category, type and parameters agree, the shape is what
  // is left.
  if (!(a.category == b.category)) return {Kind::Category, a.category, b.category};
  if (!(a.type == b.type)) return {Kind::Type, a.type, b.type};
  const bool sameParameters = !(a.parameters < b.parameters) && !(b.parameters < a.parameters);
  return {sameParameters ? Kind::Geometry : Kind::Parameters};
}

AssemblyDifference compareAssemblyInstances(const AssemblyInstance& first, const AssemblyInstance& second) {
  using Kind = AssemblyDifference::Kind;
  if (!(first.namingCategoryId == second.namingCategoryId))
    return {Kind::NamingCategory, first.namingCategoryId, second.namingCategoryId};
  // Counted before the shapes are worked out, which is the costly part.
  const int count1 = int(first.memberIds.size()), count2 = int(second.memberIds.size());
  if (count1 != count2) return {Kind::MemberCount, {}, {}, count1, count2};
  const MemberShapes a(first), b(second);
  for (std::size_t i = 0; i < a.members.size(); ++i) {
    const MemberKind &one = a.members[i].kind, &other = b.members[i].kind;
    if (orderOf(one) < orderOf(other) || orderOf(other) < orderOf(one))
      return {Kind::MemberDifference, a.members[i].id, b.members[i].id, 0, 0, differenceOf(one, other)};
  }
  // All kinds have matched by now, so their numbers mean the same on both sides, as standsLike
  // needs. What fails here has the same members, placed differently.
  return {a.standsLike(b) ? Kind::None : Kind::Configuration};
}

}  // namespace Vantrel::Engine
