// What a plan shows where a run leads up or down.
#include "engine/connectors/joints.h"
#include "engine/drawing/Notes.h"
#include "engine/networks/runs.h"
#include "engine/networks/systems.h"
#include "engine/runs/pipeSettings.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;
using enum RiseDropSymbol;

namespace {

constexpr int kSteps = 48;  // of a whole turn: each 45 degrees are some of them, so that corners stay sharp
// Steps run counterclockwise from the right and may be negative or above 48: -6 and 42 give the
// same direction, and draw relies on that.
Vec2 towards(int step) { return {std::cos(2 * geo::kPi * step / kSteps), std::sin(2 * geo::kPi * step / kSteps)}; }

// Where the border of a profile lies, seen from its middle towards the corner of a box around it, and between these.
Vec2 borderOf(const Profile& profile, int step) {
  const double u = profile.width / 2, v = profile.height / 2;
  const Vec2 d = towards(step), to{d.u * u, d.v * v};
  if (profile.isRound()) return to;
  // The larger part of the direction becomes 1, so the point lies on a side. Step 6 meets the
  // corner: 2, 1 for a profile 4 by 2.
  if (profile.shape == ConnectorProfileType::RectProfile) return to * (1 / std::max(std::abs(d.u), std::abs(d.v)));
  // An oval has two straight sides and a half circle at either end; straight is half the length of
  // a side. 4 by 2 gives round 1 and straight 1.
  const double round = std::min(u, v), straight = std::max(u, v) - round;
  const double along = std::abs(u > v ? to.u : to.v), across = std::abs(u > v ? to.v : to.u);
  // Stretched until it is round away from the long axis, the ray ends on the straight side if it
  // is still beside it. Multiplying out keeps the test free of a division by across.
  if (across > 0 && along * round <= straight * across) return to * (round / across);
  const double all = along * along + across * across;
  // Else the ray meets the half circle at the end, and the larger root is its far side. For the
  // oval 4 by 2, step 6 gives a root of 2 and a factor of 1.13: the point 1.6, 0.8. Rounding can
  // bring the root just below 0, hence the max.
  const double root = along * along * straight * straight - all * (straight * straight - round * round);
  return to * ((along * straight + std::sqrt(std::max(0.0, root))) / all);
}

// A symbol on the paper, as wide and high as the run.
class Symbol {
  Notes& notes_;
  const Pen pen_;
  const Profile profile_;
  const Vec2 middle_;

  Vec2 at(int step, double part = 1) const { return middle_ + borderOf(profile_, step) * part; }
  void arc(int from, int to) const {
    std::vector<Vec2> path;
    for (int step = from; step <= to; ++step) path.push_back(at(step));
    if (to - from == kSteps) path.back() = path.front();
    notes_.paper.line(pen_, path);
  }
  void fill(int from, int to, std::uint32_t color) const {
    geo::Region sector;
    for (int step = from; step <= to; ++step) sector.outer.push_back({at(step)});
    // A whole turn would repeat its first point, and the chord of a half already passes through
    // the middle. Other sectors need the middle as their tip.
    if (to - from == kSteps) sector.outer.pop_back();
    else if (to - from != kSteps / 2) sector.outer.push_back({middle_});
    notes_.paper.area({.color = color, .category = pen_.category}, {&sector, 1});
  }
  void fill(int from, int to) const { fill(from, to, pen_.color); }
  void spoke(int step) const { notes_.paper.line(pen_, {middle_, at(step)}); }
  void bar(int step) const { notes_.paper.line(pen_, {at(step), at(step + kSteps / 2)}); }

  // An S through the middle; its left side may be filled.
  void yinYang(bool filled) const {
    const double u = borderOf(profile_, 0).u / 2, v = borderOf(profile_, kSteps / 4).v / 2;
    std::vector<Vec2> wave;
    for (int step = 0; step <= kSteps; ++step) {  // from the top to the bottom
      const Vec2 d = towards(step);
      // To the right above the middle, to the left below it. The sign changes after step 24, where
      // 1 + d.u is 0, so the line does not jump. For 4 by 2, steps 0, 12, 24 and 36 give 0, 1; 1,
      // 0.5; 0, 0 and -1, -0.5.
      wave.push_back(middle_ + Vec2{d.v * u, (step <= kSteps / 2 ? 1 : -1) * (1 + d.u) * v});
    }
    notes_.paper.line(pen_, wave);
    if (!filled) return;
    geo::Region left;
    // Down the left border and back up the wave. Step 36 and the wave's first point are left out,
    // as the other part already has the bottom and the top.
    for (int step = kSteps / 4; step < 3 * kSteps / 4; ++step) left.outer.push_back({at(step)});
    for (std::size_t i = wave.size() - 1; i > 0; --i) left.outer.push_back({wave[i]});
    notes_.paper.area({.color = pen_.color, .category = pen_.category}, {&left, 1});
  }

public:
  Symbol(Notes& notes, Pen pen, const Profile& onPaper, Vec2 middle)
      : notes_(notes),
        pen_(std::move(pen)),
        profile_(onPaper),
        middle_(middle) {}

  // Towards: the step in whose direction a run leads away.
  void draw(RiseDropSymbol symbol, int leads) const {
    constexpr int turn = kSteps, half = turn / 2, quarter = turn / 4, eighth = turn / 8;
    switch (symbol) {
      case NoSymbol:
        return;
      case CrossNoOutline:
        bar(eighth), bar(3 * eighth);
        return;
      case BendThreeQuarterCircle:  // open where the line of the run leads in
        // With leads 0 the arc goes from step 6 to 42, which leaves a gap of 90 degrees around the
        // run.
        return arc(leads + eighth, leads + turn - eighth);
      case BendFullCircle:
      case TeeFullCircle:  // the line ends at it
        fill(0, turn, 0xFFFFFF);
        return arc(0, turn);
      case TeeHalfCircle:
        return arc(leads, leads + half);
      case CrossFilled:
        fill(-eighth, eighth), fill(half - eighth, half + eighth);
        [[fallthrough]];
      case Cross:
        bar(eighth), bar(3 * eighth);
        break;
      case SlashFilled:
        fill(eighth, eighth + half);
        [[fallthrough]];
      case Slash:
        bar(eighth);
        break;
      case BackslashFilled:
        fill(-eighth, half - eighth);
        [[fallthrough]];
      case Backslash:
        bar(3 * eighth);
        break;
      case Wye:
        spoke(eighth), spoke(3 * eighth), spoke(3 * quarter);
        break;
      case ReverseWye:
        spoke(5 * eighth), spoke(7 * eighth), spoke(quarter);
        break;
      case OutlineFilled:
        fill(0, turn);
        break;
      case YinYang:
      case YinYangFilled:
        yinYang(symbol == YinYangFilled);
        break;
      case Outline:
        break;
    }
    arc(0, turn);
  }
};

// What an upright run does where the view looks at it.
struct Turn {
  bool drops = false;  // from a bend or a junction that the view shows; else it rises from one
  bool isJunction = false;
  Vec leads;  // away from it; none: it ends there
};

Turn turnOf(const Run& run, const Look& look) {
  const int upper = look.see(run.getEnd(1)).z > look.see(run.getEnd(0)).z;
  const auto beside = [&](int end) {
    Turn turn;
    for (const ConnectorId& id : getJoined(run, end)) {
      const Element* other = run.document().find(id.ownerId);
      const ConnectorOwner* owner = other && !endsNetworks(*other) ? ConnectorOwner::find(*other) : nullptr;
      if (!owner) continue;
      const auto connectors = owner->getConnectors();
      turn.isJunction = connectors.size() > 2 || (cast<Run>(other) && id.number > 1);
      for (const Connector& c : connectors) {
        const Vec way = owner->placeOf(c).z();
        // Within 30 degrees of level counts as leading away. The connector that the run itself
        // joins is passed over; of several others the last one wins.
        if (std::abs(way.z) < 0.5 && c.number != id.number) turn.leads = way;
      }
    }
    return turn;
  };
  // An upper end above z 0, where the view cuts, is out of sight. If it lies lower and something
  // leads away there, the run drops from it; otherwise the lower end decides, and the run rises.
  if (look.see(run.getEnd(upper)).z <= 0)
    if (Turn turn = beside(upper); length(turn.leads) > 0) {
      turn.drops = true;
      return turn;
    }
  return beside(1 - upper);
}

RiseDropSymbol symbolOf(const Run& run, const Turn& turn, bool isSingleLine) {
  const QynSystemType* type = findSystemTypeOf(run);
  if (run.getDomain() == Domain::DomainHvac) {
    const auto* air = type ? cast<QynHvacSystemType>(type) : nullptr;
    return air ? air->riseDrop : QynHvacSystemType().riseDrop;
  }
  if (run.getDomain() != Domain::DomainPiping) return Outline;
  static const QynPipingSystemType usual;
  const auto* own = type ? cast<QynPipingSystemType>(type) : nullptr;
  const QynPipingSystemType& water = own ? *own : usual;
  // This goes before junction or bend, so a junction has symbols of its own only where a pipe is
  // drawn as one line.
  if (!isSingleLine) return turn.drops ? water.twoLineDrop : water.twoLineRise;
  if (turn.isJunction) return turn.drops ? water.junctionDrop : water.junctionRise;
  return turn.drops ? water.bendDrop : water.bendRise;
}

BuiltInCategory symbolCategoryOf(Domain domain, ElementId category) {
  using enum BuiltInCategory;
  if (domain == Domain::DomainHvac) return OST_DuctCurvesRiseDrop;
  if (domain == Domain::DomainPiping) return OST_PipeCurvesRiseDrop;
  return category == OST_Conduit ? OST_ConduitRiseDrop : OST_CableTrayRiseDrop;
}

}  // namespace

bool Run::hasNotes() const { return isUpright() && !isPlaceholder; }

void Run::annotate(Notes& notes) const {
  const Look& look = notes.look;
  if (!hasNotes() || !notes.isPlan()) return;
  const double from = look.see(getEnd(0)).z, to = look.see(getEnd(1)).z;
  // With a depth of 4, a run from -1 to 3 gets its symbol; one from 0.5 to 3 or from -6 to -5 does
  // not.
  if (look.cuts && (std::min(from, to) > 0 || std::max(from, to) < -look.depth)) return;
  const BuiltInCategory category = symbolCategoryOf(getDomain(), getCategoryId());
  if (notes.isHidden(category)) return;

  const Turn turn = turnOf(*this, look);
  const bool isSingleLine = look.level == Tarsil::DB::DetailLevels::Coarse && getDomain() == Domain::DomainPiping;
  const QynPipeSettingsElem& settings = getPipeSettings(document());
  const geo::Frame here = at(line->start());
  const Vec2 middle = notes.at(here.origin), x = notes.at(here.origin + here.x) - middle;
  Profile profile = getOuterProfile();
  if (isSingleLine && settings.usesAnnotationScale) profile.width = profile.height = settings.fittingAnnotationSize;
  else {
    profile.width /= look.scale, profile.height /= look.scale;
    // Symbol knows no rotation, so a run whose width lies along the height of the paper has its
    // sizes exchanged.
    if (std::abs(x.v) > std::abs(x.u)) std::swap(profile.width, profile.height);
  }
  Pen pen = notes.penOf(category);
  if (const QynSystemType* type = findSystemTypeOf(*this)) {
    pen.color = type->lineColor;
    if (type->lineWeight > 0) pen.width = widthOfPen(type->lineWeight);
  }
  const Vec2 leads = notes.at(here.origin + turn.leads) - middle;
  // Upwards on the paper is a quarter turn, step 12; downwards gives -12. Where nothing leads
  // away, atan2 of 0, 0 is 0, and so is the step.
  const int step = int(std::lround(std::atan2(leads.v, leads.u) / (2 * geo::kPi) * kSteps));
  Symbol(notes, pen, profile, middle).draw(symbolOf(*this, turn, isSingleLine), step);
}

}  // namespace Vantrel::Engine
