#include "engine/dimensions/fitting.h"
#include <algorithm>
#include "engine/datums/DatumPlane.h"
#include "engine/dimensions/equations.h"
#include "engine/dimensions/kinds.h"
#include "engine/placement/curveDriver.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Vec;

// In a corner the end of a wall goes with the other one, square to it.
static const Element* getMoverOfEnd(const Element& e, const geo::Reference& part) {
  const geo::Role role = part.name->face.role;
  if (part.name->isEdge() || !(part.name->face.source == ElementId())) return nullptr;
  if (!e.getCurve() || (role != geo::Role::start && role != geo::Role::end)) return nullptr;
  const Joint joint = e.getJoint(role == geo::Role::end);
  const Element* other = joint.isCorner() ? e.document().find(joint.ends[0].elementId) : nullptr;
  if (!other || !other->getCurve()) return nullptr;
  const auto *own = std::get_if<geo::Line>(&e.getCurve()->shape()),
             *its = std::get_if<geo::Line>(&other->getCurve()->shape());
  return own && its && std::abs(dot(own->direction, its->direction)) < geo::kNear ? other : nullptr;
}

const Element& getMover(const Element& e, const geo::Reference& part) {
  if (!part.name) return e;
  if (const Element* other = getMoverOfEnd(e, part)) return *other;
  for (const geo::Origin* face : {&part.name->face, &part.name->other})
    if (face->role == geo::Role::side && face->source == ElementId())
      for (const SketchBase* sketch : e.document().users<&SketchBase::userId>(e.id()))
        if (const CurveElem* line = sketch->findCurve(face->curve)) return *line;
  return e;
}
const Element* getMover(const Dimension& d, int witness) {
  const Element* e = d.document().find(d.witnesses[witness].elementId());
  return e ? &getMover(*e, d.witnesses[witness].reference) : nullptr;
}

static Vec endOf(const Element& e, int end) { return end ? e.getCurve()->to() : e.getCurve()->from(); }

// The end of its line for which a part stands, as the end face of a wall does.
static int getEnd(const Element& e, const geo::Reference& part, const Vec& axis) {
  if (!e.getCurve()) return -1;
  const auto* line = std::get_if<geo::Line>(&e.getCurve()->shape());
  if (line && length(cross(line->direction, axis)) > geo::kNear) return -1;  // an arc goes anywhere with its ends
  if (!part.name || part.name->isEdge() || !(part.name->face.source == ElementId())) return part.end;
  const geo::Role role = part.name->face.role;
  return role == geo::Role::start ? 0 : role == geo::Role::end ? 1 : part.end;
}
int getFreeEnd(const Element& e, const geo::Reference& part, const Vec& axis) {
  const int end = getEnd(e, part, axis);
  const Joint joint = end < 0 ? Joint() : e.getJoint(end);
  const auto isLine = [](const Element& e) { return e.getCurve()->kind() == geo::Curve::Kind::line; };
  const bool meetsLine = std::any_of(joint.ends.begin(), joint.ends.end(), [&](const CurveEnd& other) {
    return isLine(e) || isLine(*e.document().find(other.elementId));
  });
  return meetsLine || !joint.passing.empty() ? -1 : end;
}
void stretch(const Element& e, int end, const Vec& by) {
  const Vec to = endOf(e, end) + by;
  const std::vector<CurveEnd> joined = e.getJoint(end).ends;  // arcs
  moveEnd(e, end, to);
  for (const CurveEnd& other : joined) moveEnd(*e.document().find(other.elementId), other.number, to);
}

bool setRadius(const Element& e, double radius) {
  const geo::Curve& arc = *e.getCurve();
  const geo::Frame& frame = std::get<geo::Ellipse>(arc.shape()).frame;
  return trySetCurveAndHandleJoins(e, arc.isBound() ? geo::Curve::arc(frame, radius, arc.start(), arc.end())
                                                    : geo::Curve::arc(frame, radius).unbound());
}

double placeOf(const Dimension& d, int witness) {
  const geo::Reference& part = d.witnesses[witness].reference;
  const Element& e = *getMover(d, witness);
  const Way way = d.getWay();
  const geo::Feature whole = e.getFeature({{e.id()}, {}});
  if (!way.turns) {
    const int end = getEnd(e, part, way.axis);
    return dot(end < 0 ? whole.point().value_or(Vec()) : endOf(e, end), way.axis);
  }
  const geo::Frame frame = geo::Frame::onNormal({}, way.axis);
  const auto trace = whole.traceIn(way.axis);
  return trace ? std::atan2(dot(trace->direction, frame.y), dot(trace->direction, frame.x)) : 0;
}

// What a dimension asks for: by how much a sum of the places of its witnesses must change.
struct Demand {
  std::vector<std::pair<int, double>> sum;
  double missing;
};
static std::optional<std::vector<Demand>> demandsOf(const Dimension& d) {  // none: it cannot hold
  if (d.getLabelValue().value_or(0) < 0) return {};
  const int last = d.getNumSegs();
  std::vector<std::optional<double>> at;
  for (int i = 0; i <= last; ++i) at.push_back(d.getPosition(i));
  if (d.equal && !std::all_of(at.begin(), at.end(), [](const auto& position) { return position.has_value(); }))
    return {};
  std::vector<Demand> all;
  for (int i = 0; i < last; ++i) {
    const auto held = d.getHeldApart(i);
    if (!held) continue;
    const auto from = at[std::size_t(i)], to = at[std::size_t(i) + 1];
    if (!from || !to) return {};
    all.push_back({{{i, -1}, {i + 1, 1}}, d.getApart(d.getApart(*from, *to), *held)});
  }
  for (int i = 1; d.equal && i < last; ++i) {
    const double share = double(i) / last, wanted = (1 - share) * *at[0] + share * *at[std::size_t(last)];
    all.push_back({{{0, share - 1}, {i, 1}, {last, -share}}, wanted - *at[std::size_t(i)]});
  }
  return all;
}
bool fits(const Dimension& d) {
  if (const auto* radial = cast<RadialDim>(&d))
    return std::abs(radial->getSegValue(0).value_or(0) - radial->getLabelValue().value_or(0)) <= geo::kNear;
  const auto demands = demandsOf(d);
  return demands && std::none_of(demands->begin(), demands->end(),
                                 [](const Demand& x) { return std::abs(x.missing) > geo::kNear; });
}

namespace {
class System {
  struct Place {  // of an element, on one of its ways
    const Element* element;
    int end;  // of its line; -1: all of it
    Way way;
    bool fixed, isDatum;
    bool inner = false;  // between others that are to be equally far apart
    Vec pivot{};
    int number = 0;
  };
  struct Row {
    ElementId dimension;
    std::vector<std::pair<int, double>> sum;  // of places
    double missing;
  };
  std::vector<Place> places_;
  std::map<ElementId, std::vector<int>> placesOf_;  // of each element, one for each direction
  std::vector<Row> rows_;
  std::vector<Conflict> conflicts_;
  std::vector<ElementId> impossible_;
  std::vector<std::pair<ElementId, double>> radii_;

  Place& at(int place) { return places_[std::size_t(place)]; }
  int placeAlong(const Element& e, int end, const Way& way) {
    std::vector<int>& own = placesOf_[e.id()];
    for (const int known : own)
      if (at(known).end == end && at(known).way.turns == way.turns &&
          length(cross(at(known).way.axis, way.axis)) < geo::kParallel)
        return known;
    const Vec a = way.axis;  // one of both directions, so that equations look alike
    const double side = std::abs(a.x) > geo::kNear ? a.x : std::abs(a.y) > geo::kNear ? a.y : a.z;
    places_.push_back(
        {&e, end, {side < 0 ? -a : a, way.turns}, e.pinned || !e.canBeMoved(), cast<DatumPlane>(&e) != nullptr});
    own.push_back(int(places_.size()) - 1);
    return own.back();
  }

  void add(const RadialDim& d) {
    const Element* held = d.getHeld();
    const double radius = d.getLabelValue().value_or(0);
    if (held && !held->pinned && radius >= geo::kShortCurve) radii_.push_back({held->id(), radius});
    else impossible_.push_back(d.id());
  }
  void add(const Dimension& d) {
    if (const auto* radial = cast<RadialDim>(&d)) return add(*radial);
    const auto demands = demandsOf(d);
    if (!demands) return impossible_.push_back(d.id());
    const Way way = d.getWay();
    const auto* angle = cast<AngularDim>(&d);
    std::vector<int> places;
    std::vector<double> signs;
    for (int i = 0; i < d.witnesses.size(); ++i) {
      const Dimension::Witness& w = d.witnesses[i];
      const Element& e = *getMover(d, i);
      places.push_back(placeAlong(e, way.turns ? -1 : getFreeEnd(e, w.reference, way.axis), way));
      Place& place = at(places.back());
      signs.push_back(dot(place.way.axis, way.axis) < 0 ? -1 : 1);
      place.fixed |= d.document().find(w.elementId())->pinned;
      place.fixed |= d.remembers && std::abs(d.getApart(w.place, placeOf(d, i))) > geo::kNear;
      if (angle) place.pivot = angle->getPivot().value_or(e.getFeature({{e.id()}, {}}).point().value_or(Vec()));
    }
    for (int i = 1; d.equal && i < d.getNumSegs(); ++i) at(places[std::size_t(i)]).inner = true;
    for (const Demand& demand : *demands) {
      Row& row = rows_.emplace_back(Row{d.id(), {}, demand.missing});
      for (const auto& [witness, factor] : demand.sum)
        row.sum.push_back({places[std::size_t(witness)], factor * signs[std::size_t(witness)]});
    }
  }

  // From those that give way first to those that must stay.
  std::vector<const Place*> inOrder() {
    std::vector<Place*> order;
    for (Place& p : places_) order.push_back(&p);
    const auto rank = [](const Place* p) {
      return std::tuple(p->fixed, p->isDatum, !p->inner, -p->element->id().get_IntegerValue(), p);
    };
    std::sort(order.begin(), order.end(), [&](const Place* a, const Place* b) { return rank(a) < rank(b); });
    for (std::size_t i = 0; i < order.size(); ++i) order[i]->number = int(i);
    return {order.begin(), order.end()};
  }
  Equation equationOf(const Row& row) {
    std::map<int, double> sum;  // two faces of one element share its place
    for (const auto& [place, factor] : row.sum) sum[at(place).number] += factor;
    Equation equation{{}, row.missing};
    for (const auto& [of, factor] : sum)
      if (std::abs(factor) > geo::kEqual) equation.sum.push_back({of, factor});
    return equation;
  }

  // Directions that are not square to each other share in one way: each leaves alone what is settled.
  static Moves moved(const std::vector<const Place*>& order, const std::vector<double>& changes) {
    Moves moves;
    std::map<ElementId, std::vector<Vec>> settled;
    for (std::size_t i = 0; i < order.size(); ++i) {
      if (order[i]->way.turns || order[i]->end >= 0) continue;
      const Vec axis = order[i]->way.axis;
      const ElementId id = order[i]->element->id();
      Vec free = axis;
      for (const Vec& s : settled[id]) free = free - s * dot(free, s);
      if (length(free) < geo::kNear) continue;
      settled[id].push_back(unit(free));
      const auto known = moves.find(id);
      const double rest = changes[i] - (known == moves.end() ? 0 : dot(known->second.origin, axis));
      if (std::abs(rest) > geo::kEqual) moves[id].origin += free * (rest / dot(free, free));
    }
    return moves;
  }

public:
  explicit System(const std::vector<const Dimension*>& dimensions) {
    for (const Dimension* d : dimensions) add(*d);
  }

  Fitting solve() {
    const std::vector<const Place*> order = inOrder();
    std::vector<Equation> equations;
    for (const Row& row : rows_) equations.push_back(equationOf(row));
    const auto fixed = std::count_if(order.begin(), order.end(), [](const Place* p) { return p->fixed; });
    const Solution solution = Engine::solve(equations, int(order.size()), int(order.size()) - int(fixed));
    for (const Solution::Conflict& c : solution.conflicts) {
      Conflict& named = conflicts_.emplace_back();
      for (const int i : c.equations)
        if (const ElementId id = rows_[std::size_t(i)].dimension;
            named.dimensions.empty() || !(named.dimensions.back() == id))
          named.dimensions.push_back(id);
      for (const int i : c.fixed) named.fixed.push_back(order[std::size_t(i)]->element->id());
    }
    Moves turns;  // distances are measured again when all are turned
    for (std::size_t i = 0; i < order.size(); ++i)
      if (const Place& p = *order[i]; p.way.turns && std::abs(solution.changes[i]) > geo::kEqual)
        turns[p.element->id()] = geo::Trf::turn(p.pivot, p.way.axis, solution.changes[i]);
    if (!turns.empty()) return {turns, {}, conflicts_, impossible_, radii_};
    Fitting fitting{moved(order, solution.changes), {}, conflicts_, impossible_, radii_};
    for (std::size_t i = 0; i < order.size(); ++i)
      if (const Place& p = *order[i]; p.end >= 0 && std::abs(solution.changes[i]) > geo::kEqual)
        fitting.stretches.push_back({{p.element->id(), p.end}, p.way.axis * solution.changes[i]});
    return fitting;
  }
};
}  // namespace

Fitting fit(const std::vector<const Dimension*>& dimensions) { return System(dimensions).solve(); }

}  // namespace Vantrel::Engine
