/*
 * Finds small moves of nearby runs and fittings that together take up the move of one element.
 * Sharing collects the pieces that can go, nearest first, by walking the joints from the connector
 * that the moved element meets. For a given number of steps it turns every joint into linear
 * equations, lets Equations find the smallest solution, and drops it if a run would get too short.
 * shareMove widens the circle step by step and keeps the solution whose furthest move is least.
 * Nothing is changed in the document: the caller gets a list of moves.
 */
#include "engine/networks/sharedMoves.h"
#include <map>
#include <numeric>
#include "engine/connectors/joints.h"
#include "engine/networks/refit.h"

namespace Vantrel::Engine {

using geo::Vec;

// Goes back from the connector against its z by as much as the fitting's corner lies behind it.
// With the corner 0.5 behind, a connector at x = 10 that looks along x gives 9.5. What is no
// fitting has no corner, so the connector's own place serves.
static Vec cornerBehind(const Element& e, const Connector& c, const geo::Frame& at) {
  const auto* fitting = isFitting(e) ? cast<FamilyInstance>(&e) : nullptr;
  if (!fitting) return at.origin;
  const geo::Frame own = fitting->placeOf(c);
  return at.origin - at.z() * dot(own.origin - cornerOf(*fitting), own.z());
}
static geo::Frame placeAt(const Element& e, int number) {
  return ConnectorOwner::find(e)->placeOf(*Connector::find(e, number));
}
// The other connector is imagined face to face with the moved one: x is negated and y kept, which
// turns z round. Corners are compared, not connectors, so a fitting that would also have to turn
// is measured by its middle.
Vec gapAt(const JointAt& joint) {
  const Element& other = *joint.moved->document().find(joint.other.ownerId);
  const Connector& there = *Connector::find(other, joint.other.number);
  const geo::Frame to = placeAt(*joint.moved, joint.number);
  return cornerBehind(other, there, {to.origin, -to.x, to.y}) -
         cornerBehind(other, there, placeAt(other, joint.other.number));
}

namespace {

// Sums of unknown numbers. Of all that agree with them, the solution is the one that is nearest to nothing.
class Equations {
  struct Row {
    std::vector<double> factors;  // square to those of all other rows, and of length 1
    double sum;
  };
  std::vector<Row> rows_;
  bool agree_ = true;
public:
  // Takes from the new row what earlier rows already say, and the same share from its sum, so the
  // rows stay square to each other. After x = 2, the row 2x = 4 leaves nothing on either side and
  // is dropped; 2x = 5 leaves 0 = 1, and the equations no longer agree.
  void add(std::vector<double> factors, double sum) {
    const auto reach = [&] {
      return std::sqrt(std::inner_product(factors.begin(), factors.end(), factors.begin(), 0.0));
    };
    for (int twice = 0; twice < 2; ++twice)  // the second time for what rounding has left
      for (const Row& r : rows_) {
        const double part = std::inner_product(factors.begin(), factors.end(), r.factors.begin(), 0.0);
        for (std::size_t i = 0; i < factors.size(); ++i) factors[i] -= part * r.factors[i];
        sum -= part * r.sum;
      }
    const double left = reach();
    constexpr double kNothing = 1e-7;
    if (left < kNothing) agree_ = agree_ && std::abs(sum) < kNothing;
    else {
      for (double& f : factors) f /= left;
      rows_.push_back({std::move(factors), sum / left});
    }
  }
  std::vector<double> solve(std::size_t unknown) const {  // empty: they contradict each other
    std::vector<double> found(agree_ ? unknown : 0);
    // As the rows are square to each other and of length 1, adding them up by their sums gives the
    // shortest solution: x + y = 2 is kept as (0.707, 0.707) with sum 1.414 and yields x = y = 1.
    for (const Row& r : rows_)
      for (std::size_t i = 0; i < found.size(); ++i) found[i] += r.sum * r.factors[i];
    return found;
  }
};

bool isStraight(const Element& e) { return cast<Run>(&e) && !cast<QynFlexCurve>(&e); }
// The element must be a Run, as the cast does not check it. The way leads from end 0 to end 1.
Vec wayOf(const Element& run) {
  const Run& r = static_cast<const Run&>(run);
  return unit(r.getEnd(1) - r.getEnd(0));
}

class Sharing {
  // Held by reference, so a Sharing must not outlive the joint it was made with.
  const JointAt& joint_;
  const Vec by_;
  const FunctionRef<bool(ElementId)> stays_;
  const ADocument& document_;
  struct Piece {  // a run or a fitting that can go along
    const Element* element;
    int steps;  // from what was moved
  };
  // In the order they were reached, so steps never decrease; solve and mostSteps rely on that.
  std::vector<Piece> pieces_;
  // Index in pieces_ by id; it also keeps a piece from being taken twice where the network forms a
  // loop.
  std::map<ElementId, int> numbers_;

  void reach(ElementId id, int entrance, int steps) {
    const Element& e = *document_.find(id);
    const bool canGo = isStraight(e) ? entrance < 2 : isFitting(e);  // a run does not follow what branches off
    if (canGo && !e.pinned && !stays_(id) && numbers_.try_emplace(id, int(pieces_.size())).second)
      pieces_.push_back({&e, steps});
  }

  // How both can part from each other along their lines, and still meet.
  static std::vector<Vec> boundWays(const Element& a, const Element& b) {
    // Runs can become longer or shorter along their lines, so only the other directions bind. A
    // run along x and one along y must agree in z alone; a run and a fitting, or two parallel
    // runs, in both directions across; two fittings in all three.
    std::vector<Vec> free;
    for (const Element* e : {&a, &b})
      if (isStraight(*e)) free.push_back(wayOf(*e));
    if (free.empty()) return {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    if (const Vec both = free.size() == 2 ? cross(free[0], free[1]) : Vec(); length(both) > 1e-4) return {unit(both)};
    const geo::Frame across = geo::Frame::onNormal({}, free[0]);
    return {across.x, across.y};
  }
  // So far what stands there would take the piece along.
  Vec askedBy(const Element& e, int number, const ConnectorId& at) const {
    // The moved element asks for the whole move. Others that stay ask for the gap that is still
    // open, which is zero where they meet already; the side of a run asks for nothing.
    if (&e == joint_.moved && number == joint_.number) return by_;
    const bool isSide = cast<Run>(&e) && number > 1;
    return !isSide && stays_(e.id()) ? gapAt({&e, number, at}) : Vec();
  }

public:
  Sharing(const JointAt& joint, Vec by, FunctionRef<bool(ElementId)> stays)
      : joint_(joint),
        by_(by),
        stays_(stays),
        document_(joint.moved->document()) {
    constexpr int kMostSteps = 8;
    constexpr std::size_t kMostPieces = 30;
    reach(joint.other.ownerId, joint.other.number, 0);
    for (std::size_t i = 0; i < pieces_.size() && pieces_.size() < kMostPieces; ++i) {
      // A copy, since reach appends to pieces_ and could leave a reference dangling.
      const Piece here = pieces_[i];
      // Whatever follows in the list is at least as far away, so the walk can end here.
      if (here.steps == kMostSteps) break;
      for (const Connector& c : ConnectorOwner::find(*here.element)->getConnectors())
        for (const ConnectorId& next : getJoined(*here.element, c.number))
          reach(next.ownerId, next.number, here.steps + 1);
    }
  }
  // With no piece that can go this is -1, and shareMove tries nothing.
  int mostSteps() const { return pieces_.empty() ? -1 : pieces_.back().steps; }

  // While all that is further away stays.
  std::vector<PieceMove> solve(int steps) const {
    // Each of the first count pieces has three unknowns, its move in x, y and z: those of piece 2
    // are numbers 6 to 8.
    std::size_t count = 0;
    while (count < pieces_.size() && pieces_[count].steps <= steps) ++count;
    Equations equations;
    // States that piece a goes further than piece b along that way by sum. With b = -1 the other
    // side stands still.
    const auto relate = [&](std::size_t a, int b, Vec way, double sum) {
      std::vector<double> factors(3 * count);
      const double parts[]{way.x, way.y, way.z};
      for (std::size_t k = 0; k < 3; ++k) {
        factors[3 * a + k] += parts[k];
        if (b >= 0) factors[3 * std::size_t(b) + k] -= parts[k];
      }
      equations.add(std::move(factors), sum);
    };
    const auto numberOf = [&](ElementId id) {
      const auto known = numbers_.find(id);
      // Pieces beyond the circle count as standing still, like those that cannot go at all.
      return known == numbers_.end() || std::size_t(known->second) >= count ? -1 : known->second;
    };
    for (std::size_t i = 0; i < count; ++i) {
      const Element& own = *pieces_[i].element;
      if (isStraight(own)) relate(i, -1, wayOf(own), 0);  // it gives way aside
      for (const Connector& c : ConnectorOwner::find(own)->getConnectors())
        for (const ConnectorId& next : getJoined(own, c.number)) {
          const Element& other = *document_.find(next.ownerId);
          const int number = numberOf(next.ownerId);
          if (cast<QynFlexCurve>(&other) || (number >= 0 && std::size_t(number) < i)) continue;  // it bends; it is told
          // Two pieces that both go must keep together, so their difference is zero; only what is
          // outside can ask for a move.
          const Vec asked = number < 0 ? askedBy(other, next.number, {own.id(), c.number}) : Vec();
          for (const Vec way : boundWays(own, other)) relate(i, number, way, dot(way, asked));
        }
    }
    const std::vector<double> found = equations.solve(3 * count);
    std::vector<PieceMove> moves;
    for (std::size_t i = 0; 3 * i < found.size(); ++i)
      moves.push_back({pieces_[i].element->id(), {found[3 * i], found[3 * i + 1], found[3 * i + 2]}});
    return canAllRuns(moves) ? moves : std::vector<PieceMove>();
  }

private:
  bool canAllRuns(const std::vector<PieceMove>& moves) const {  // all stay long enough
    std::map<const Run*, double> longer;
    const auto stretch = [&](const ConnectorId& end, Vec by) {
      const Run* run = document_.find<Run>(end.ownerId);
      // End 1 going along the line makes the run longer, end 0 shorter: if the start goes by 2 and
      // the end by 1, a run of 5 is left with 4.
      if (run && isStraight(*run) && end.number < 2) longer[run] += dot(wayOf(*run), by) * (end.number ? 1 : -1);
    };
    stretch(joint_.other, by_);
    for (const PieceMove& m : moves) {
      const Element& e = *document_.find(m.id);
      // Runs are skipped because their lengths follow from the fittings at their ends.
      if (cast<Run>(&e)) continue;
      for (const Connector& c : ConnectorOwner::find(e)->getConnectors())
        for (const ConnectorId& next : getJoined(e, c.number)) {
          const bool isHere = numbers_.find(next.ownerId) != numbers_.end();
          // For a run outside, the part of the move that only closes an open gap does not change
          // its length: a move of 3 over a gap of 2 stretches it by 1.
          stretch(next, isHere ? m.by : m.by - askedBy(*document_.find(next.ownerId), next.number, {m.id, c.number}));
        }
    }
    return std::all_of(longer.begin(), longer.end(),
                       [](const auto& r) { return r.first->line->length() + r.second > geo::kShortCurve; });
  }
};

}  // namespace

std::vector<PieceMove> shareMove(const JointAt& joint, const Vec& by, FunctionRef<bool(ElementId)> stays) {
  const Sharing sharing(joint, by, stays);
  std::vector<PieceMove> best;
  double least = 10 * length(by);  // nobody expects to see things go much further than what was moved
  // For a move of 1, a solution must stay below 10 to count, and the search ends once one reaches
  // 2 or less. On a tie the smaller circle wins. A move of zero gives none at once.
  for (int steps = 0; steps <= sharing.mostSteps() && least > 2 * length(by); ++steps) {
    std::vector<PieceMove> moves = sharing.solve(steps);
    double furthest = 0;
    for (const PieceMove& m : moves) furthest = std::max(furthest, length(m.by));
    if (!moves.empty() && furthest < least) least = furthest, best = std::move(moves);
  }
  return best;
}

}  // namespace Vantrel::Engine
