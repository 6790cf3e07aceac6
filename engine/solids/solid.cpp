/*
 * Links the half-edges of a solid and answers questions about its loops, areas and origins. Edge e
 * owns the halves 2e and 2e + 1, one for each direction; link() sets them up, and loop() and
 * curveAlong() rely on that numbering. runAlong() compares a curve with one face by trying points,
 * while renamed() and toolOf() change origins in a copy.
 */
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {

std::vector<int> Solid::loop(int half) const {
  std::vector<int> out;
  // The empty list lets the first step through, as h starts at the half where the walk ends.
  for (int h = half; out.empty() || h != half; h = halves[h].next) out.push_back(h);
  return out;
}

std::vector<int> Solid::link(std::span<const Use> uses) {
  const std::size_t n = uses.size();
  std::vector<int> order(n), half(n);
  for (std::size_t i = 0; i < n; ++i) order[i] = int(i);
  const auto edge = [&](int i) { return uses[i].edge; };
  std::sort(order.begin(), order.end(), [&](int i, int j) { return edge(i) != edge(j) ? edge(i) < edge(j) : i < j; });
  int edges = 0;
  for (std::size_t i = 0; i < n;) {
    const std::int64_t e = edge(order[i]);
    int up = 0, down = 0;
    for (; i < n && edge(order[i]) == e; ++i) {
      const auto k = std::size_t(order[i]);
      // Uses with the same key are paired off in their order. With edges = 5, two uses up get 10
      // and 12, two down get 11 and 13: edges 5 and 6.
      half[k] = uses[k].up ? 2 * (edges + up++) : 2 * (edges + down++) + 1;
    }
    // Equal numbers leave no half without its partner and no gap in halves.
    if (up != down) throw GeometryError("The faces do not close.");
    edges += up;
  }
  halves.resize(n);
  // Until here next and loopHalves count uses; both are turned into numbers of halves.
  for (std::size_t i = 0; i < n; ++i) halves[half[i]] = {uses[i].from, uses[i].face, half[uses[i].next]};
  for (int& l : loopHalves) l = half[l];
  return half;
}

double Solid::totalArea() const {
  double sum = 0;
  for (int f = 0; f < faces(); ++f) sum += area(f);
  return sum;
}

Curve Solid::curveAlong(int half) const { return half & 1 ? curve(half / 2).reversed() : curve(half / 2); }

std::optional<SetComparisonResult> runAlong(const Solid& s, int face, const Curve& curve) {
  Curve c = curve;
  if (const auto* line = std::get_if<Line>(&c.shape()); line && !c.isBound()) {  // only what is near the solid counts
    const Outline box = s.outline();
    // t is the foot of the box's centre on the line, and the box's diagonal to both sides of it
    // reaches past the solid.
    const double reach = distance(box.min, box.max), t = dot((box.min + box.max) / 2 - line->origin, line->direction);
    c = c.bound(t - reach, t + reach);
  }
  const auto placeOf = [&](double t) -> std::optional<Place> {
    const Vec p = c.at(t).point;
    const auto uv = s.project(face, p);
    return uv && near(s.at(face, *uv).point, p) ? std::optional(s.where(face, *uv)) : std::nullopt;
  };
  std::vector<double> marks = c.steps();
  // Adds the middles between the steps; going down from the old end, it reads old marks only.
  for (std::size_t i = marks.size() - 1; i > 0; --i) marks.push_back((marks[i - 1] + marks[i]) / 2);
  for (const double t : marks)
    if (!placeOf(t)) return {};
  marks = {c.start(), c.end()};  // between its meetings with edges, one point speaks for all
  for (const int first : s.loops(face))
    for (const int h : s.loop(first)) {
      for (const Crossing& x : intersect(c, s.curve(h / 2)).points) marks.push_back(x.a);
      marks.push_back(c.closest(s.corners[s.halves[h].from]).parameter);
    }
  std::sort(marks.begin(), marks.end());
  int on = 0, beside = 0;
  for (std::size_t i = 1; i < marks.size(); ++i) {
    // The middle of so short a piece is too near an edge to tell on which side it lies.
    if (c.length(marks[i - 1], marks[i]) < 10 * kNear) continue;
    const auto place = placeOf((marks[i - 1] + marks[i]) / 2);
    ++(place && place->at != Place::outside ? on : beside);
  }
  if (on == 0) return SetComparisonResult::Disjoint;
  // A line without end was cut above, so it cannot lie in the face as a whole.
  const bool isWhole = curve.isBound() || curve.period();
  return beside == 0 && isWhole ? SetComparisonResult::Subset : SetComparisonResult::Overlap;
}

SolidPtr renamed(const Solid& solid, const std::function<Origin(Origin)>& now) {
  const std::shared_ptr<Solid> made = solid.copy();
  for (Origin& o : made->origins) o = now(o);
  for (auto& [face, o] : made->merged) o = now(o);
  return made;
}

SolidPtr toolOf(ElementId cutter, const Solid& solid, bool isFamilyInstance) {
  return renamed(solid, [&](Origin o) {
    // Reads the old source, so it has to come before the source is replaced.
    if (isFamilyInstance) o.form = o.source.get_IntegerValue();  // a number of the family's document means nothing here
    if (isFamilyInstance || o.source == ElementId()) o.source = cutter;
    return o;
  });
}

}  // namespace Vantrel::Engine::geo
