/*
 * Measures a wall across its layers, finds its corners in plan and gives its faces lasting names.
 * width() sums the layers, so the right side lies that far below left. A cut runs from one side to
 * the other with at least two points: endFace numbers its parts, cornerAt walks along them.
 */
#include "engine/walls/WallShape.h"
#include <numeric>

namespace Vantrel::Engine {

using namespace geo;

std::vector<WallLayer> wallLayersOf(const CompoundStructure& structure) {
  std::vector<WallLayer> all;
  const Arr<double>& lines = structure.section.regions.across;
  for (int i = 1; i < lines.size(); ++i) all.push_back({i, lines[i] - lines[i - 1]});
  if (!structure.isVertical())
    for (const Layer& l : structure.layers) all.push_back({l.id, l.width});
  return all;
}

double WallShape::width() const {
  return std::accumulate(layers.begin(), layers.end(), 0.0,
                         [](double w, const WallLayer& l) { return w + l.thickness; });
}

int WallShape::endFace(int end, std::size_t part, const EndCut& cut) const {
  // A cut of three points has two parts; in a mirrored wall part 1 counts as 0 and gets the first
  // name.
  const bool isFirst = seenFromFront(part, cut.line.size() - 1, mirrored) == 0;
  return end ? isFirst ? kEndFace : kSecondEndFace : isFirst ? kStartFace : kSecondStartFace;
}

void WallShape::standAlone() {
  courses.clear();
  for (const int end : {0, 1}) {
    const double along = end ? length() : 0;
    ends[std::size_t(end)] = {{{left, along}, {right(), along}}};
  }
}

Vec2 WallShape::cornerAt(const EndCut& cut, double offset) const {
  std::size_t i = 1;
  while (i + 1 < cut.line.size() && offset < cut.line[i].u) ++i;
  const Vec2 a = plan(cut.line[i - 1].v, cut.line[i - 1].u), b = plan(cut.line[i].v, cut.line[i].u);
  // From offset 0.25 to -0.25, 0.1 gives 0.15 / 0.5 = 0.3 of the chord. On curves that is an
  // estimate, kept if nothing crosses.
  const double part = (cut.line[i - 1].u - offset) / (cut.line[i - 1].u - cut.line[i].u);
  const Vec2 close = a + (b - a) * part;
  const Track along = cut.along.radius ? Track{cut.along.center, {}, cut.along.radius} : Track{a, unit(b - a)};
  return crossing(line().beside(offset), along, close).value_or(close);
}

Origin originOf(int face, int layer) {
  constexpr std::pair<Role, int> kNames[]{{Role::bottom, 0}, {Role::end, 0},   {Role::top, 0},   {Role::start, 0},
                                          {Role::end, 1},    {Role::start, 1}, {Role::front, 0}, {Role::back, 0}};
  // The names stand in the order of WallFace; this checks only their number.
  static_assert(std::size(kNames) == kFirstOfProfile);
  if (face >= kFirstOfProfile) return {{}, face - kFirstOfProfile, layer, Role::side};
  return {{}, kNames[face].second, layer, kNames[face].first};
}

}  // namespace Vantrel::Engine
