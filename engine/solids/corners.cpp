// Loops get corners where others have them, so that curve meets curve between the two.
#include "engine/solids/corners.h"
#include "engine/geometry/planes.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {

// Averages the start and the middle of each curve. The middles matter for a circle of one curve:
// its start alone would be a point on the rim, but with the point opposite it gives the centre.
Vec middleOf(const CurveLoop& loop) {
  if (loop.curves.empty()) throw GeometryError("A profile loop is open.");
  Vec sum;
  for (const Curve& c : loop.curves) sum += c.from() + c.at((c.start() + c.end()) / 2).point;
  return sum / (2 * double(loop.curves.size()));
}

namespace {

// Curves of lengths 3, 4 and 5 give the places 0, 3, 7 and 12; corners() leaves out the 12, which
// is the same point as 0. The loop is held by reference, so it must not change while the track is
// in use.
class Track {  // a loop, with places on it as lengths from where it begins
  const CurveLoop& loop_;
  std::vector<double> corners_{0};
public:
  explicit Track(const CurveLoop& loop) : loop_(loop) {
    for (const Curve& c : loop.curves) corners_.push_back(corners_.back() + c.length());
  }
  double length() const { return corners_.back(); }
  std::span<const double> corners() const { return std::span(corners_).first(loop_.curves.size()); }
  double closest(Vec p, double reach) const {  // the corner that is so near, as a share of the loop, if there is one
    Curve::Foot best{0, {}, 1e300};
    double at = 0;
    for (std::size_t i = 0; i < loop_.curves.size(); ++i) {
      const Curve& c = loop_.curves[i];
      if (const Curve::Foot foot = c.closest(p); foot.distance < best.distance)
        best = foot, at = corners_[i] + c.length(c.start(), foot.parameter);
    }
    // The end of the loop is tried too: with length 12 and reach 0.05, a place at 11.8 is within
    // 0.6 of 12 and becomes 0.
    for (const double corner : corners_)
      if (std::abs(corner - at) < length() * reach) return corner < length() ? corner : 0;
    return at;
  }
  // The pieces between places in their order, each on one curve, the last one up to the first place again.
  CurveLoop cutAt(std::span<const double> places) const {
    // The places have to include 0 and each corner of this loop, or a piece would run past the end
    // of its curve. They may begin anywhere: from 5, 9, 0, 3 on a length of 12, the piece at 9
    // runs to 12 and the next one begins at 0.
    CurveLoop made;
    for (std::size_t k = 0; k < places.size(); ++k) {
      const double from = places[k], next = places[(k + 1) % places.size()], to = next > from + kNear ? next : length();
      // The last corner not beyond the place begins its curve. The tolerance puts a place just
      // short of a corner on the curve after it.
      const auto i = std::size_t(std::upper_bound(corners_.begin(), corners_.end(), from + kNear) - corners_.begin()) -
                     1;
      const Curve& c = loop_.curves[i];
      // At a corner the curve's own end is taken instead of one computed from a length, so that
      // rounding opens no gap there.
      const auto parameter = [&](double at) {
        return at > corners_[i + 1] - kNear ? c.end()
               : at < corners_[i] + kNear   ? c.start()
                                            : c.parameterAt(at - corners_[i]);
      };
      made.curves.push_back(c.bound(parameter(from), parameter(to)));
      if (loop_.origins.empty()) continue;
      made.origins.push_back(loop_.origins[i]);
      // Pieces of the same source curve are told apart by their part, which grows by one for each
      // earlier piece.
      for (std::size_t before = 0; before < k; ++before)
        if (made.origins[before].source == loop_.origins[i].source &&
            made.origins[before].curve == loop_.origins[i].curve)
          ++made.origins.back().part;
    }
    return made;
  }
};

bool cutAlike(CurveLoop& a, CurveLoop& b, double reach) {  // reach: see Track::closest
  const Vec around = areaVector(a), other = areaVector(b), middle = middleOf(a);
  // Areas grow with the square of lengths: an area 4 times as large means a scale of 2.
  const double size = std::sqrt(length(around) / length(other));
  const Trf turn = shortestTurn(unit(other), unit(around)), scale{{size, 0, 0}, {0, size, 0}, {0, 0, size}, {}},
            toA = Trf::move(middle) * scale * turn * Trf::move(-middleOf(b)), toB = *toA.inverse();
  const Track on(a), under(b);
  // Each pair is a place on a and the place on b that belongs to it. Corners that find each other
  // from both sides give the same pair twice, which is why duplicates go after sorting.
  std::vector<std::pair<double, double>> cuts;
  for (std::size_t i = 0; i < a.curves.size(); ++i)
    cuts.emplace_back(on.corners()[i], under.closest(toB.point(a.curves[i].from()), reach));
  for (std::size_t i = 0; i < b.curves.size(); ++i)
    cuts.emplace_back(on.closest(toA.point(b.curves[i].from()), reach), under.corners()[i]);
  std::sort(cuts.begin(), cuts.end());
  const auto same = [](auto& x, auto& y) {
    return std::abs(x.first - y.first) < kNear && std::abs(x.second - y.second) < kNear;
  };
  cuts.erase(std::unique(cuts.begin(), cuts.end(), same), cuts.end());
  double turned = 0;
  for (const auto& [here, next] : sidesOf(cuts)) {
    // The step from the last place to the first crosses the beginning: from 9 to 0 on a length of
    // 12 it is 3.
    const auto step = [](double from, double to, double whole) { return to > from ? to - from : to - from + whole; };
    const double along = step(here.second, next.second, under.length());
    if (std::min(along, step(here.first, next.first, on.length())) < kShortCurve) return false;
    turned += along;
  }
  // Sorted by a, the places on b must go round just once. On a length of 12, the order 0, 4, 8
  // adds up to 12, but 0, 8, 4 to 24.
  if (std::abs(turned - under.length()) > kNear) return false;
  std::vector<double> first, second;
  for (const auto& [x, y] : cuts) first.push_back(x), second.push_back(y);
  // Both are cut before either is assigned, since the tracks still refer to a and b.
  CurveLoop cutA = on.cutAt(first), cutB = under.cutAt(second);
  a = std::move(cutA);
  b = std::move(cutB);
  return true;
}

// A circle that was drawn in pieces as one curve.
CurveLoop joined(const CurveLoop& loop) {
  if (loop.curves.size() < 2 || loop.curves[0].kind() != Curve::Kind::arc) return loop;
  const Curve& piece = loop.curves[0];
  const Curve whole = piece.bound(piece.start(), piece.start() + *piece.period());
  double around = 0;
  for (const Curve& c : loop.curves) {
    around += c.length();
    for (const Vec p : c.tessellate())
      if (!near(whole.at(whole.closest(p).parameter).point, p)) return loop;
  }
  // Lying on the circle is not enough: the pieces also have to be as long as its whole
  // circumference.
  if (std::abs(around - whole.length()) > kNear) return loop;
  CurveLoop one{{whole}};
  if (!loop.origins.empty()) one.origins.push_back(loop.origins[0]);
  return one;
}

}  // namespace

bool cutAlike(CurveLoop& a, CurveLoop& b) {
  // The smallest reach goes first, so corners are moved together no further than needed. A failed
  // try leaves both loops as they were, and the next can start from them.
  for (const double reach : {0.01, 0.05, 0.15})
    if (cutAlike(a, b, reach)) return true;
  return false;
}

void beginAlike(const CurveLoop& first, CurveLoop& second) {
  const std::size_t n = first.curves.size();
  if (second.curves.size() != n) return;
  const bool isBack = dot(areaVector(first), areaVector(second)) < 0;
  const Vec over = middleOf(first) - middleOf(second);
  std::size_t best = 0;
  double least = 1e300;
  for (std::size_t start = 0; start < n; ++start) {
    double apart = 0;
    for (std::size_t i = 0; i < n && apart < least; ++i) {
      // Loops with opposite normals are compared backwards: with 4 corners and start 1, the second
      // one's are taken as 1, 0, 3, 2.
      const Vec gap = second.curves[(start + (isBack ? n - i : i)) % n].from() + over - first.curves[i].from();
      apart += dot(gap, gap);
    }
    // The margin keeps the earlier start when two are equally good, as in a square, where rounding
    // would otherwise decide.
    if (apart < least - kNear) best = start, least = apart;
  }
  std::rotate(second.curves.begin(), second.curves.begin() + std::ptrdiff_t(best), second.curves.end());
  if (!second.origins.empty())
    std::rotate(second.origins.begin(), second.origins.begin() + std::ptrdiff_t(best), second.origins.end());
}

CurveLoop cornered(const CurveLoop& given, const CurveLoop& other) {
  // Piece meets piece only between circles: a polygon with as many corners may have them elsewhere.
  const bool fits = given.curves.size() == other.curves.size() && joined(other).curves.size() == 1;
  const CurveLoop round = fits ? given : joined(given);
  // Anything but a single closed curve against several comes back untouched.
  if (round.curves.size() != 1 || other.curves.size() < 2 || !round.curves[0].period()) return given;
  const Curve& c = round.curves[0];
  const double turn = *c.period();
  const Vec over = middleOf(round) - middleOf(other);
  std::vector<double> cuts;
  for (const Curve& side : other.curves) cuts.push_back(c.closest(side.from() + over).parameter);
  const double first = cuts[0];
  // Brings each cut into the one turn that begins at the first: with a turn of 6.28 and a first
  // cut at 5, a cut at 1 becomes 7.28.
  for (double& t : cuts) t -= std::floor((t - first) / turn) * turn;
  std::sort(cuts.begin(), cuts.end());
  cuts.push_back(first + turn);
  CurveLoop made;
  for (std::size_t i = 1; i < cuts.size(); ++i) {
    // Two corners that fall on nearly the same place end here as well, and the loop is returned
    // uncut.
    if (c.length(cuts[i - 1], cuts[i]) < kShortCurve) return given;
    made.curves.push_back(c.bound(cuts[i - 1], cuts[i]));
    made.origins.push_back(round.origins.empty() ? Origin{} : round.origins[0]);
    made.origins.back().part += int(i) - 1;
  }
  return made;
}

}  // namespace Vantrel::Engine::geo
