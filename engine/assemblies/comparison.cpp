#include <algorithm>
#include <tuple>
#include "engine/assemblies/AssemblyDifference.h"
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/assemblies/MemberShapes.h"
#include "engine/elements/shapes.h"
#include "engine/geometry/PointIndex.h"

namespace Vantrel::Engine {

using geo::Vec;

static constexpr double kAlike = 1e-4;  // what two builders would call the same place

// Numbers that hardly differ are one. The limits between them lie where nobody's measures do.
static std::int64_t step(double value) { return std::int64_t(std::floor(std::min(value, 1e12) / kAlike + 0.31415926)); }

static bool isOwn(ElementId parameter) {
  using enum BuiltInParameter;
  return parameter == ALL_MODEL_MARK || parameter == ALL_MODEL_INSTANCE_COMMENTS;
}

static auto orderOf(const MemberKind& k) { return std::tie(k.category, k.type, k.parameters, k.shape); }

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
    const std::vector<geo::SolidPtr> solids = solidsOf(*e);
    if (const geo::RepPtr lines = solids.empty() ? shapeNow(*e) : nullptr)  // bars
      eachPiece(*lines, geo::kAllThere, [&](const geo::Node& piece, const geo::Trf& placed) {
        const auto* line = std::get_if<geo::Curve>(&piece.shape);
        if (!line) return;
        area += line->length(), ++edges;
        for (const double share : {0.0, 0.5, 1.0})
          member.points.push_back(placed.point(line->at(line->start() + (line->end() - line->start()) * share).point));
      });
    for (const geo::SolidPtr& solid : solids) {
      volume += solid->mass().volume;
      area += solid->totalArea();
      faces += solid->faces(), edges += solid->edges();
      for (const Vec p : solid->corners) member.points.push_back(p);
      for (int edge = 0; edge < solid->edges(); ++edge) {
        const geo::Curve c = solid->curve(edge);
        member.points.push_back(c.at((c.start() + c.end()) / 2).point);
      }
    }
    member.kind.shape = {step(volume), step(area), faces, edges, std::int64_t(member.points.size()) - edges};
    members.push_back(std::move(member));
  }
  std::stable_sort(members.begin(), members.end(),
                   [](const Member& a, const Member& b) { return orderOf(a.kind) < orderOf(b.kind); });
}

std::size_t MemberShapes::hash() const {
  std::size_t all = members.size();
  const auto add = [&](std::int64_t number) { all = all * 1099511628211u + std::size_t(number); };
  for (const Member& m : members) {
    add(m.kind.category.get_IntegerValue()), add(m.kind.type.get_IntegerValue());
    for (const std::int64_t number : m.kind.shape) add(number);
  }
  return all;
}

// --- where they stand

namespace {

struct Marked {  // a point and the kind of its member
  Vec at;
  int kind;
  double radius() const { return std::hypot(at.x, at.y); }
};

// All points about their common middle.
std::vector<Marked> centred(const std::vector<MemberShapes::Member>& members) {
  std::vector<Marked> all;
  Vec middle;
  int kind = 0;
  for (std::size_t i = 0; i < members.size(); ++i) {
    if (i > 0 && orderOf(members[i - 1].kind) < orderOf(members[i].kind)) ++kind;
    for (const Vec p : members[i].points) all.push_back({p, kind}), middle += p;
  }
  for (Marked& p : all) p.at = p.at - middle / double(all.size());
  return all;
}

}  // namespace

bool MemberShapes::standsLike(const MemberShapes& other) const {
  const std::vector<Marked> mine = centred(members), others = centred(other.members);
  if (mine.size() != others.size()) return false;
  if (mine.empty()) return true;
  geo::PointIndex places(kAlike);
  std::vector<kvx::set<int>> kinds;
  for (const Marked& p : others) {
    const auto place = std::size_t(places.numberOf(p.at));
    if (place == kinds.size()) kinds.emplace_back();
    kinds[place].insert(p.kind);
  }
  const auto fits = [&](double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    return std::all_of(mine.begin(), mine.end(), [&](const Marked& p) {
      const int place = places.find({p.at.x * c - p.at.y * s, p.at.x * s + p.at.y * c, p.at.z});
      return place >= 0 && kinds[std::size_t(place)].find(p.kind) != kinds[std::size_t(place)].end();
    });
  };
  // The outermost point can only have come to such as are of its kind, as far out and as high.
  const Marked& first = *std::max_element(mine.begin(), mine.end(),
                                          [](const Marked& a, const Marked& b) { return a.radius() < b.radius(); });
  if (first.radius() < kAlike) return fits(0);
  return std::any_of(others.begin(), others.end(), [&](const Marked& p) {
    return p.kind == first.kind && std::abs(p.radius() - first.radius()) < kAlike &&
           std::abs(p.at.z - first.at.z) < kAlike &&
           fits(std::atan2(p.at.y, p.at.x) - std::atan2(first.at.y, first.at.x));
  });
}

// --- the answer

static AssemblyMemberDifference differenceOf(const MemberKind& a, const MemberKind& b) {
  using Kind = AssemblyMemberDifference::Kind;
  if (!(a.category == b.category)) return {Kind::Category, a.category, b.category};
  if (!(a.type == b.type)) return {Kind::Type, a.type, b.type};
  const bool sameParameters = !(a.parameters < b.parameters) && !(b.parameters < a.parameters);
  return {sameParameters ? Kind::Geometry : Kind::Parameters};
}

AssemblyDifference compareAssemblyInstances(const AssemblyInstance& first, const AssemblyInstance& second) {
  using Kind = AssemblyDifference::Kind;
  if (!(first.namingCategoryId == second.namingCategoryId))
    return {Kind::NamingCategory, first.namingCategoryId, second.namingCategoryId};
  const int count1 = int(first.memberIds.size()), count2 = int(second.memberIds.size());
  if (count1 != count2) return {Kind::MemberCount, {}, {}, count1, count2};
  const MemberShapes a(first), b(second);
  for (std::size_t i = 0; i < a.members.size(); ++i) {
    const MemberKind &one = a.members[i].kind, &other = b.members[i].kind;
    if (orderOf(one) < orderOf(other) || orderOf(other) < orderOf(one))
      return {Kind::MemberDifference, a.members[i].id, b.members[i].id, 0, 0, differenceOf(one, other)};
  }
  return {a.standsLike(b) ? Kind::None : Kind::Configuration};
}

}  // namespace Vantrel::Engine
