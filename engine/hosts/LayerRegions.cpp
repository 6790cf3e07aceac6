/*
 * Keeps a wall's section as a grid of numbered cells, answers what lies where, and changes the
 * grid. Queries read the cells through at(), with 0 for what is beside the grid. Each change must
 * leave lines and cells in step, since a cell is found by row * columns() + column. A cut adds a
 * line where needed and lets take() renumber one side of it; a merge, or a cut that parts nothing,
 * ends by dropping lines without a border.
 */
#include "engine/hosts/LayerRegions.h"
#include <algorithm>
#include <optional>

namespace Vantrel::Engine {

using geo::Vec2;

// Lines must start at 0 and rise strictly; the negated comparison turns down NaN, too. Their sizes
// are checked before columns() and rows() are used, and the product is taken in 64 bits, as an int
// could overflow. Each region must own a cell, or setWidth() would divide by a senseless width.
bool LayerRegions::isPossible() const {
  if (regions.empty()) return across.empty() && up.empty() && cells.empty();
  const auto ascend = [](const Arr<double>& lines) {
    if (lines.size() < 2 || lines[0] != 0) return false;
    for (int i = 1; i < lines.size(); ++i)
      if (!(lines[i] > lines[i - 1] && lines[i] <= geo::kFarthest)) return false;
    return true;
  };
  if (!ascend(across) || !ascend(up) || std::int64_t(columns()) * rows() != std::int64_t(cells.size())) return false;
  return std::all_of(cells.begin(), cells.end(), [&](int region) { return has(region); }) &&
         std::all_of(regions.begin(), regions.end(), [&](const Region& r) {
           return r.layer >= 0 && r.id > 0 && r.id <= lastRegion &&
                  std::find(cells.begin(), cells.end(), r.id) != cells.end();
         });
}

// --- what is where

// The stretch between two lines that holds a coordinate; none beside the grid.
static std::optional<int> stretchAt(const Arr<double>& lines, double at) {
  for (int i = 1; i < lines.size(); ++i)
    if (lines[i - 1] <= at && at < lines[i]) return i - 1;
  return {};
}

int LayerRegions::rowAt(double height) const { return stretchAt(up, height).value_or(height < 0 ? 0 : rows() - 1); }

int LayerRegions::find(Vec2 p) const {
  const auto column = stretchAt(across, p.u), row = stretchAt(up, p.v);
  return column && row ? at(*column, *row) : 0;
}

int LayerRegions::layerOf(int region) const {
  for (const Region& r : regions)
    if (r.id == region) return r.layer;
  return -1;
}

std::vector<int> LayerRegions::getRow(int row) const {
  std::vector<int> found;
  for (int column = 0; column < columns(); ++column)
    if (const int region = at(column, row); std::find(found.begin(), found.end(), region) == found.end())
      found.push_back(region);
  return found;
}

LayerRegions::Envelope LayerRegions::getEnvelope(int region) const {
  // Starts inside out, so that the first cell sets both corners; a region without cells keeps min
  // beyond max.
  Envelope box{{width(), height()}, {}};
  for (int row = 0; row < rows(); ++row)
    for (int column = 0; column < columns(); ++column)
      if (at(column, row) == region)
        box = {{std::min(box.min.u, across[column]), std::min(box.min.v, up[row])},
               {std::max(box.max.u, across[column + 1]), std::max(box.max.v, up[row + 1])}};
  return box;
}

bool LayerRegions::isRectangular(int region) const {
  const Envelope box = getEnvelope(region);
  for (int row = 0; row < rows(); ++row)
    for (int column = 0; column < columns(); ++column) {
      const bool within = across[column] >= box.min.u && across[column] < box.max.u && up[row] >= box.min.v &&
                          up[row] < box.max.v;
      if (within && at(column, row) != region) return false;
    }
  return true;
}

std::vector<LayerRegions::Segment> LayerRegions::getSegments() const {
  std::vector<Segment> all;
  for (const bool upright : {true, false}) {
    const Arr<double>&lines = upright ? across : up, &steps = upright ? up : across;
    const int last = upright ? columns() : rows();
    for (int line = 0; line <= last; ++line)
      for (int step = 0; step + 1 < steps.size(); ++step) {
        const auto beside = [&](int l) { return upright ? at(l, step) : at(step, l); };
        // Beyond the first and last line there is no cell, so that side counts as 0 and the edge
        // of the wall becomes a segment, too.
        const int before = line > 0 ? beside(line - 1) : 0, after = line < last ? beside(line) : 0;
        if (before == after) continue;
        const Segment s{upright, lines[line], steps[step], steps[step + 1], before, after};
        const bool goesOn = !all.empty() && all.back().upright == upright && all.back().at == s.at &&
                            all.back().to == s.from && all.back().before == before && all.back().after == after;
        if (goesOn) all.back().to = s.to;
        else all.push_back(s);
      }
  }
  return all;
}

// Labels say on which line of the grid a side runs, and which way: first the upright lines, two for each.
std::vector<geo::Region> LayerRegions::getOutline(int region) const {
  geo::Arrangement area;
  // Upright line i has the labels 2i upwards and 2i + 1 downwards; the level lines follow after
  // them. With four upright lines, the cell at column 0, row 0 has 8, 2, 11 and 1,
  // counterclockwise from its foot.
  const int level = 2 * across.size();
  for (int r = 0; r < rows(); ++r)
    for (int c = 0; c < columns(); ++c)
      if (at(c, r) == region)
        area.add({{{across[c], up[r]}, level + 2 * r},
                  {{across[c + 1], up[r]}, 2 * (c + 1)},
                  {{across[c + 1], up[r + 1]}, level + 2 * (r + 1) + 1},
                  {{across[c], up[r + 1]}, 2 * c + 1}},
                 geo::Arrangement::first);
  std::vector<geo::Region> outline = area.regions([](int inside, int) { return inside > 0; });
  const auto straighten = [](geo::Ring& ring) {  // cells in a row have one side together
    const geo::Ring all = ring;
    ring.clear();
    // A corner stays where its side has another label than the side before; the first is compared
    // with the last, as the ring is closed.
    for (std::size_t i = 0; i < all.size(); ++i)
      if (all[i].label != all[(i + all.size() - 1) % all.size()].label) ring.push_back(all[i]);
  };
  eachRing(outline, straighten);
  return outline;
}

// --- changes

void LayerRegions::addRegion(double width, int layer) {
  if (across.empty()) across.appendOne(0);
  across.appendOne(across.last() + width);
  Arr<int> now;
  regions.appendOne({++lastRegion, layer});
  for (int row = 0; row < rows(); ++row) {
    // columns() counts the new column already, so a row of the old cells is columns() - 1 long.
    for (int column = 0; column + 1 < columns(); ++column) now.appendOne(cells[row * (columns() - 1) + column]);
    now.appendOne(lastRegion);
  }
  cells = std::move(now);
}

// Cuts a row or column of cells in two.
void LayerRegions::addLine(bool upright, int after, double where) {
  const LayerRegions before = *this;
  (upright ? across : up).insertOne(where, after + 1);
  cells.clear();
  const auto from = [&](int now, bool isCut) { return isCut && now > after ? now - 1 : now; };
  for (int row = 0; row < rows(); ++row)
    for (int column = 0; column < columns(); ++column)
      cells.appendOne(before.at(from(column, upright), from(row, !upright)));
}
void LayerRegions::removeLine(bool upright, int line) {
  // The cells behind the line go with it and those before it widen. This keeps the regions only if
  // both sides are equal, which dropIdleLines() checks first.
  const LayerRegions before = *this;
  Arr<double>& lines = upright ? across : up;
  const Arr<double>& all = upright ? before.across : before.up;
  lines.clear();
  for (int i = 0; i < all.size(); ++i)
    if (i != line) lines.appendOne(all[i]);
  cells.clear();
  for (int row = 0; row < before.rows(); ++row)
    for (int column = 0; column < before.columns(); ++column)
      if ((upright ? column : row) != line) cells.appendOne(before.at(column, row));
}

// Gives a cell, and all of its region that can be reached from there without crossing the cut, to another region.
void LayerRegions::take(int column, int row, int to, const Cut& cut) {
  const int old = at(column, row);
  std::vector<std::pair<int, int>> taken{{column, row}};
  cell(column, row) = to;
  // The list grows while it is walked, hence the index and the copy of each pair.
  for (std::size_t i = 0; i < taken.size(); ++i) {
    const auto [c, r] = taken[i];
    for (const auto& [nextColumn, nextRow] : {std::pair(c + 1, r), {c - 1, r}, {c, r + 1}, {c, r - 1}}) {
      const int along = cut.upright ? r : c, from = cut.upright ? c : r, next = cut.upright ? nextColumn : nextRow;
      // The cut lies between cells line - 1 and line, so a step over it has the larger index equal
      // to line. Beyond first and last the way is free.
      const bool isAcross = from != next && std::max(from, next) == cut.line && cut.first <= along && along <= cut.last;
      if (isAcross || !isIn(old, nextColumn, nextRow)) continue;
      cell(nextColumn, nextRow) = to;
      taken.emplace_back(nextColumn, nextRow);
    }
  }
}

int LayerRegions::split(Vec2 p, bool upright) {
  const int old = find(p);
  const Arr<double>& lines = upright ? across : up;
  const double where = upright ? p.u : p.v;
  if (old == 0) return 0;
  int line = *stretchAt(lines, where);
  // Too near the next line there is no room for a strip. Near the line before, that line itself
  // serves for the cut; otherwise a new one is added and line moves on to it.
  if (lines[line + 1] - where <= geo::kNear) return 0;
  if (where - lines[line] > geo::kNear) addLine(upright, line++, where);
  // Looked up again, as a new line shifts the cells. The point lies on or beyond the cut, so its
  // side gets the new number.
  const int column = *stretchAt(across, p.u), row = *stretchAt(up, p.v);
  const auto isCrossed = [&](int along) {  // the line runs through the region there
    return upright ? isIn(old, line - 1, along) && isIn(old, line, along)
                   : isIn(old, along, line - 1) && isIn(old, along, line);
  };
  Cut cut{upright, line, upright ? row : column, upright ? row : column};
  if (!isCrossed(cut.first)) return 0;  // it is a border already
  while (isCrossed(cut.first - 1)) --cut.first;
  while (isCrossed(cut.last + 1)) ++cut.last;

  // lastRegion moves on only after the cut has parted the region, so a failed one uses up no
  // number.
  const int made = lastRegion + 1;
  take(column, row, made, cut);
  if (std::find(cells.begin(), cells.end(), old) == cells.end()) {  // the region goes around the end of the cut
    for (int& c : cells) c = c == made ? old : c;
    dropIdleLines();
    return 0;
  }
  lastRegion = made;
  regions.appendOne({made, layerOf(old)});
  return made;
}

int LayerRegions::merge(const Segment& segment, int layer) {
  if (segment.before == 0 || segment.after == 0) return 0;
  for (int& c : cells)
    if (c == segment.after) c = segment.before;
  regions.removeIf([&](const Region& r) { return r.id == segment.after; });
  for (Region& r : regions)
    if (r.id == segment.before) r.layer = layer;
  dropIdleLines();
  return segment.before;
}

// Lines on which no border runs any more.
void LayerRegions::dropIdleLines() {
  for (const bool upright : {true, false}) {
    const auto isIdle = [&](int line) {
      for (int i = 0; i < (upright ? rows() : columns()); ++i)
        if (upright ? at(line - 1, i) != at(line, i) : at(i, line - 1) != at(i, line)) return false;
      return true;
    };
    // From the far end, so that removing a line leaves the indices still to be checked as they
    // are. The outermost lines stay, as they bound the wall.
    for (int line = (upright ? columns() : rows()) - 1; line > 0; --line)
      if (isIdle(line)) removeLine(upright, line);
  }
}

bool LayerRegions::setWidth(int region, double width) {
  const Envelope box = getEnvelope(region);
  const double before = box.max.u - box.min.u, added = width - before;
  if (!has(region) || !(width > geo::kNear && width <= geo::kFarthest)) return false;
  // Lines behind the region shift by the difference, those inside it spread in proportion:
  // widening the first layer from 0.25 to 1 turns 0, 0.25, 0.75, 1 into 0, 1, 1.5, 1.75.
  for (double& line : across)
    if (line >= box.max.u) line += added;
    else if (line > box.min.u) line = box.min.u + (line - box.min.u) * width / before;
  return true;
}

LayerRegions LayerRegions::inWall(double wallHeight, double cutoff) const {
  LayerRegions there = *this;
  const double added = wallHeight - height();
  Arr<double> lines;
  Arr<int> rest;
  lines.appendOne(0);
  for (int row = 0; row < rows(); ++row) {
    const double line = up[row + 1], top = row + 1 == rows() ? wallHeight : line > cutoff ? line + added : line;
    if (std::min(top, wallHeight) - lines.last() <= geo::kNear) continue;  // it has no room
    lines.appendOne(std::min(top, wallHeight));
    for (int column = 0; column < columns(); ++column) rest.appendOne(at(column, row));
  }
  there.up = std::move(lines);
  there.cells = std::move(rest);
  return there;
}

double LayerRegions::leastHeight(double cutoff) const {
  double below = 0, above = 0;  // what keeps its distance to the foot, and to the top
  // Lines at 3 and 9 in a height of 10, with a cut-off of 5, give 3 + 1 = 4.
  for (int line = 1; line < rows(); ++line)
    if (up[line] > cutoff) above = std::max(above, height() - up[line]);
    else below = std::max(below, up[line]);
  return below + above;
}

}  // namespace Vantrel::Engine
