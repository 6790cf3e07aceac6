#include "engine/dimensions/fitting.h"
#include <algorithm>
#include "engine/arrays/BaseArray.h"
#include "engine/datums/DatumPlane.h"
#include "engine/dimensions/equations.h"
#include "engine/dimensions/kinds.h"
#include "engine/placement/curveDriver.h"
#include "engine/placement/DrawnOut.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Vec;

static Vec endOf(const Element& e, int end) {
  if (const DrawnOut* form = DrawnOut::find(e)) return form->getEnd(end);
  return end ? e.getCurve()->to() : e.getCurve()->from();
}
static const geo::Line* lineOf(const Element& e) {
  return e.getCurve() ? std::get_if<geo::Line>(&e.getCurve()->shape()) : nullptr;
}
// Along which its ends can go by themselves; none: it is an arc, or goes as a whole.
static std::optional<Vec> wayOf(const Element& e) {
  if (const DrawnOut* form = DrawnOut::find(e)) return form->getWay().direction;
  const geo::Line* line = lineOf(e);
  return line ? std::optional(line->direction) : std::nullopt;
}
// A member that says how far apart those of its row stand. It keeps its shape; lines have ends of their own.
static bool isAnchor(const Element& e) {
  bool is = false;
  if (!e.getCurve())
    e.document().elements().eachUser(
        e.id(), &LinkRole::gathers, [](const Element&) { return true; },
        [&](const Element& user, const Field&) {
          if (const auto* row = cast<BaseArray>(&user)) is |= row->isAnchor(e.id());
        });
  return is;
}
static bool runAlike(const Vec& a, const Vec& b, double most = geo::kNear) { return length(cross(a, b)) < most; }
// The ends of a drawn line that slants go anywhere without each other, as the corners of a cross do. What is built
// keeps its direction.
static bool hasFreeCorners(const Element& e, const Vec& axis) {
  const geo::Line* line = cast<CurveElem>(&e) ? lineOf(e) : nullptr;
  return line && !runAlike(line->direction, axis) && std::abs(dot(line->direction, axis)) > geo::kNear;
}
static bool isFreeCorner(const Element& e, const geo::Reference& part, const Vec& axis) {
  return part.end >= 0 && hasFreeCorners(e, axis);
}

// --- who made a part

const Element& getMaker(const Element& e, const geo::Reference& part) {
  if (!part.name || part.path.size() != 1 || isAnchor(e)) return e;
  for (const geo::Origin* face : {&part.name->face, &part.name->other}) {
    if (face->role == geo::Role::start || face->role == geo::Role::end) continue;  // where it ends beside others
    if (!(face->source == ElementId())) {
      const Element* cutter = e.document().find(face->source);
      if (cutter && cutter->canBeMoved()) return *cutter;
    } else if (face->role == geo::Role::side)
      for (const SketchBase* sketch : e.document().users<&SketchBase::userId>(e.id()))
        if (const CurveElem* line = sketch->findCurve(face->curve)) return *line;
  }
  return e;
}

// --- ends of lines

// The end of its line at which a part lies; -1: at none.
static int getEnd(const Element& e, const geo::Reference& part) {
  const bool isForm = DrawnOut::find(e) && !isAnchor(e);
  if (!isForm && (!e.getCurve() || !e.getCurve()->isBound())) return -1;
  if (!part.name) return part.end;
  const auto isOfLine = [&](const geo::Origin& face) {  // not of a hole
    const Element* beside = e.document().find(face.source);
    return face.source == ElementId() || (beside && beside->getCurve());
  };
  for (const geo::Origin* face : {&part.name->face, &part.name->other, &part.tip})
    if ((face->role == geo::Role::start || face->role == geo::Role::end) && isOfLine(*face))
      return face->role == geo::Role::end;
  return part.end;
}
// The same where it can go along the axis without the rest. An arc goes anywhere with its ends.
static int getEnd(const Element& e, const geo::Reference& part, const Vec& axis) {
  const std::optional<Vec> way = wayOf(e);
  return way && !runAlike(*way, axis) && !isFreeCorner(e, part, axis) ? -1 : getEnd(e, part);
}

bool isEndOfLine(const Element& e, const geo::Reference& part) {
  return lineOf(e) && part.name && &getMaker(e, part) == &e && getEnd(e, part) >= 0;
}
std::optional<double> getEndOfLine(const Element& e, const geo::Reference& part, const Vec& axis) {
  const int end = isEndOfLine(e, part) ? getEnd(e, part, axis) : -1;
  return end < 0 ? std::nullopt : std::optional(dot(endOf(e, end), axis));
}

// The one on which a line ends: whatever goes on there, or else what ends there, too, in another direction. That goes
// as a whole; of a line with free corners, only where no other one ends there, this corner.
struct Support {
  const Element* element = nullptr;
  int corner = -1;
};
static Support getSupport(const Element& e, const Joint& joint, const Way& way) {
  constexpr double kSlant = 0.1;  // what runs nearly alike would have to go far aside for a short way along
  const geo::Line* own = lineOf(e);
  if (!own) return {};
  const auto supports = [&](const Element* other, bool isArc) {
    const geo::Line* its = other ? lineOf(*other) : nullptr;
    return its ? !runAlike(own->direction, its->direction, kSlant) : other && other->getCurve() && isArc;
  };
  for (const ElementId id : joint.passing)
    if (const Element* other = e.document().find(id); supports(other, true)) return {other};
  Support corner;
  for (const CurveEnd& end : joint.ends) {  // an arc that ends there bends after the line
    const Element* other = e.document().find(end.elementId);
    if (!supports(other, false)) continue;
    if (way.turns || !hasFreeCorners(*other, way.axis)) return {other};
    if (!corner.element) corner = {other, end.number};
  }
  return corner;
}

Mover getMover(const Element& e, const geo::Reference& part, const Way& way) {
  const Element& maker = getMaker(e, part);
  const int end = &maker != &e ? -1 : way.turns ? getEnd(e, part) : getEnd(e, part, way.axis);
  if (end < 0 || (!way.turns && isFreeCorner(e, part, way.axis))) return {&maker, end, way.axis};
  const Joint joint = e.getJoint(end);
  if (const auto [support, corner] = getSupport(e, joint, way); support) {
    const geo::Line* line = way.turns || corner >= 0 ? nullptr : lineOf(*support);
    return {support, corner, line ? unit(way.axis - line->direction * dot(way.axis, line->direction)) : way.axis};
  }
  const bool isFree = joint.passing.empty() && std::ranges::all_of(joint.ends, [&](const CurveEnd& other) {
                        return !lineOf(e) == !lineOf(*e.document().find(other.elementId));
                      });
  return {&e, isFree && !way.turns ? end : -1, way.axis};
}
std::optional<Mover> getMover(const Dimension& d, int witness) {
  const Element* e = d.document().find(d.witnesses[witness].elementId());
  return e ? std::optional(getMover(*e, d.witnesses[witness].reference, d.getWay())) : std::nullopt;
}

static bool stretch(const Element& e, int end, const Vec& by, const std::vector<CurveEnd>& joined) {
  const Vec from = endOf(e, end), to = from + by, fixed = endOf(e, 1 - end);
  const std::optional<Vec> way = wayOf(e);
  if (way && runAlike(*way, by) && dot(to - fixed, from - fixed) <= 0) return false;  // it would look the other way
  if (const DrawnOut* form = DrawnOut::find(e)) {
    DrawnOut::moveEnd(*e.document().edit(e), end, dot(by, form->getWay().direction));
    return true;
  }
  bool all = moveEnd(e, end, to);
  for (const CurveEnd& other : joined) all = all && moveEnd(*e.document().find(other.elementId), other.number, to);
  return all;
}
bool stretch(const Element& e, int end, const Vec& by) { return stretch(e, end, by, e.getJoint(end).ends); }

// Some have gone a part of their way with what was moved, and some have left the others. Both ends of a short line may
// go: the first one must not stop where the second still is.
bool stretchEach(const ADocument& document, const Stretches& all) {
  const auto goesItself = [&](const CurveEnd& end) { return std::ranges::find(all, end, &Stretch::end) != all.end(); };
  const auto placeNow = [&](const CurveEnd& end) { return endOf(*document.find(end.elementId), end.number); };
  std::vector<CurveEnd> left;
  for (const Stretch& s : all)
    if (std::ranges::find(left, s.end) == left.end()) left.push_back(s.end);
  for (std::size_t before = left.size() + 1; !left.empty() && left.size() < before;) {
    before = left.size();
    std::erase_if(left, [&](const CurveEnd& end) {
      const Vec from = placeNow(end);
      Vec by;
      std::vector<CurveEnd> joined;
      for (const Stretch& s : all)
        if (s.end == end) by += s.way * (s.to - dot(from, s.way)), joined = s.joined;
      if (length(by) <= geo::kEqual) return true;
      std::erase_if(joined, [&](const CurveEnd& o) { return goesItself(o) || !near(placeNow(o), from, geo::kNear); });
      return stretch(*document.find(end.elementId), end.number, by, joined);
    });
  }
  return left.empty();
}

bool setRadius(const Element& e, double radius) {
  const geo::Curve& arc = *e.getCurve();
  const geo::Frame& frame = std::get<geo::Ellipse>(arc.shape()).frame;
  return trySetCurveAndHandleJoins(e, arc.isBound() ? geo::Curve::arc(frame, radius, arc.start(), arc.end())
                                                    : geo::Curve::arc(frame, radius).unbound());
}

// It must not depend on who moves: in a corner that is closed that is another one, and nobody has moved anything.
double placeOf(const Dimension& d, int witness) {
  const geo::Reference& part = d.witnesses[witness].reference;
  const Element &e = *d.document().find(part.path[0]), &maker = getMaker(e, part);
  const Way way = d.getWay();
  const geo::Feature whole = maker.getFeature({{maker.id()}, {}});
  if (!way.turns) {
    if (const int end = &maker == &e ? getEnd(e, part, way.axis) : -1; end >= 0) return dot(endOf(e, end), way.axis);
    if (const auto point = whole.point()) return dot(*point, way.axis);
    return &maker == &e ? 0 : d.getPosition(witness).value_or(0);  // a hole has no place but its sides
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
    Vec along;  // it goes there, if nothing else holds it: a wall on which another ends goes along that one
    bool fixed, isDatum;
    bool inner = false;  // between others that are to be equally far apart
    Vec pivot{};
    int number = 0;
  };
  struct Row {
    ElementId dimension;                      // invalid: it says how the places of one element hang together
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
  int placeAlong(const Mover& mover, const Way& asked) {
    const auto [element, end, axis] = mover;
    const Element& e = *element;
    const Way way{axis, asked.turns};
    std::vector<int>& own = placesOf_[e.id()];
    for (const int known : own)
      if (at(known).end == end && at(known).way.turns == way.turns &&
          length(cross(at(known).way.axis, way.axis)) < geo::kParallel)
        return known;
    const Vec a = way.axis;  // one of both directions, so that equations look alike
    const double side = std::abs(a.x) > geo::kNear ? a.x : std::abs(a.y) > geo::kNear ? a.y : a.z;
    places_.push_back({&e,
                       end,
                       {side < 0 ? -a : a, way.turns},
                       asked.axis,
                       e.pinned || !e.canBeMoved(),
                       cast<DatumPlane>(&e) != nullptr});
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
    std::vector<double> shares;  // how far it is measured to go for each foot that its place changes
    for (int i = 0; i < d.witnesses.size(); ++i) {
      const Dimension::Witness& w = d.witnesses[i];
      const Mover mover = *getMover(d, i);
      const Element& e = *mover.element;
      places.push_back(placeAlong(mover, way));
      Place& place = at(places.back());
      shares.push_back(1 / dot(place.way.axis, way.axis));
      place.fixed |= d.document().find(w.elementId())->pinned;
      place.fixed |= d.remembers && std::abs(d.getApart(w.place, placeOf(d, i))) > geo::kNear;
      if (angle) place.pivot = angle->getPivot().value_or(e.getFeature({{e.id()}, {}}).point().value_or(Vec()));
    }
    for (int i = 1; d.equal && i < d.getNumSegs(); ++i) at(places[std::size_t(i)]).inner = true;
    for (const Demand& demand : *demands) {
      Row& row = rows_.emplace_back(Row{d.id(), {}, demand.missing});
      for (const auto& [witness, factor] : demand.sum)
        row.sum.push_back({places[std::size_t(witness)], factor * shares[std::size_t(witness)]});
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
      const bool isFirst = settled[id].empty();
      settled[id].push_back(unit(free));
      if (isFirst) free = order[i]->along;
      const auto known = moves.find(id);
      const double rest = changes[i] - (known == moves.end() ? 0 : dot(known->second.origin, axis));
      if (std::abs(rest) > geo::kEqual) moves[id].origin += free * (rest / dot(free, axis));
    }
    return moves;
  }

  // An element goes two ways on a plan, and three in space. How far it goes any other way follows from these.
  void couple() {
    using Sum = std::map<int, double>;  // of places
    const auto subtract = [](Sum& sum, const Sum& other, double times) {
      for (const auto& [place, factor] : other) sum[place] -= factor * times;
    };
    for (const auto& [id, own] : placesOf_) {
      std::vector<std::pair<Vec, Sum>> ways;  // square to each other, and how they are made of the places' own
      for (const int place : own) {
        if (at(place).way.turns || at(place).end >= 0) continue;
        Vec rest = at(place).way.axis;
        Sum sum{{place, 1}};
        for (const auto& [way, made] : ways) {
          const double share = dot(at(place).way.axis, way);
          rest = rest - way * share;
          subtract(sum, made, share);
        }
        const double size = length(rest);
        if (size < geo::kNear) {
          rows_.push_back({{}, {sum.begin(), sum.end()}, 0});
          continue;
        }
        for (auto& [p, factor] : sum) factor /= size;
        ways.emplace_back(rest / size, std::move(sum));
      }
    }
  }

public:
  explicit System(const std::vector<const Dimension*>& dimensions) {
    for (const Dimension* d : dimensions) add(*d);
    couple();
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
            !(id == ElementId()) && (named.dimensions.empty() || !(named.dimensions.back() == id)))
          named.dimensions.push_back(id);
      for (const int i : c.fixed) named.fixed.push_back(order[std::size_t(i)]->element->id());
    }
    Moves turns;  // distances are measured again when all are turned
    for (std::size_t i = 0; i < order.size(); ++i)
      if (const Place& p = *order[i]; p.way.turns && std::abs(solution.changes[i]) > geo::kEqual)
        turns[p.element->id()] = geo::Trf::turn(p.pivot, p.way.axis, solution.changes[i]);
    if (!turns.empty()) return {turns, {}, conflicts_, impossible_, radii_};
    Fitting fitting{moved(order, solution.changes), {}, conflicts_, impossible_, radii_};
    for (std::size_t i = 0; i < order.size(); ++i)  // free corners that stay may be taken along by others until then
      if (const Place& p = *order[i];
          p.end >= 0 && (std::abs(solution.changes[i]) > geo::kEqual || hasFreeCorners(*p.element, p.way.axis)))
        fitting.stretches.push_back({{p.element->id(), p.end},
                                     p.way.axis,
                                     dot(endOf(*p.element, p.end), p.way.axis) + solution.changes[i],
                                     p.element->getJoint(p.end).ends});
    return fitting;
  }
};
}  // namespace

Fitting fit(const std::vector<const Dimension*>& dimensions) { return System(dimensions).solve(); }

}  // namespace Vantrel::Engine
