// Grids. In a file each has axes in at least two directions.
#include <algorithm>
#include "engine/datums/Grid.h"
#include "engine/datums/Level.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/IFCGrid.h"

namespace Vantrel::Engine {

using geo::Vec;

namespace {

// The tag is kept beside the line because the two can differ: an axis known from a file keeps its
// tag as long as the line still bears the name noted with that axis.
struct GridAxis {
  const Grid* line;
  std::string tag;
};
using GridAxes = std::array<std::vector<GridAxis>, IFCGrid::kDirections>;

struct LikeLines {  // they run one way, or around one point
  std::vector<const Grid*> lines{};
  Vec way{};  // none: they are round
  Vec centre{};
  bool isRound() const { return way == Vec(); }
  // As way has length one, the z of the cross product is the distance from the point to the line
  // in plan; heights play no part. Each line of the group must pass within kSag, so parallels that
  // lie well apart are never rays of one centre.
  bool runThrough(Vec point) const {
    return !isRound() && std::ranges::all_of(lines, [&](const Grid* g) {
      const Vec from = g->line->from();
      return std::abs(cross(way, Vec{point.x - from.x, point.y - from.y, 0}).z) < geo::kSag;
    });
  }
};

}  // namespace

static void addGrid(ExporterIFC& exporter, const std::string& guid, const std::string& name, ElementId levelId,
                    GridAxes axes) {
  // Directions in use move to the front in their old order: {none, A, B} becomes {A, B, none}.
  // After this an empty first means that no axis is left, and nothing is written.
  std::ranges::stable_partition(axes, [](const auto& some) { return !some.empty(); });
  auto& [first, second, third] = axes;
  if (first.empty()) return;
  if (second.empty()) {  // a single line is there twice, and looks like one
    second = {first.back()};
    if (first.size() > 1) first.pop_back();
  }
  const IFCLevelInfo* level = exporter.findLevel(levelId);
  const geo::Frame plane{{0, 0, elevationOf(level)}};
  IFCFileOwner& file = exporter.file();
  IFCHandles curves, directions[IFCGrid::kDirections];
  for (std::size_t i = 0; i < axes.size(); ++i)
    for (const GridAxis& axis : axes[i]) {
      // Each curve is created once and used twice, by its axis and by the footprint; curves.last()
      // below relies on this append having just happened.
      curves.appendOne(addCurve(exporter, {&*axis.line->line, 1}, plane));
      directions[i].appendOne(
          file.create("IfcGridAxis", {axis.tag.empty() ? IFCValue(kUnset) : IFCValue(axis.tag), curves.last(), true}));
    }
  const auto shape = addRepresentation(exporter, "FootPrint", "GeometricCurveSet",
                                       {file.create("IfcGeometricCurveSet", {curves})});
  const auto grid = file.create(
      "IfcGrid",
      {guid, exporter.getOwnerHistory(), name, exporter.place(exporter.getPlacementOf(levelId), {}),
       addProductShape(exporter, {shape}), directions[0], directions[1]},
      "GlobalId OwnerHistory Name ObjectPlacement Representation UAxes VAxes");
  if (!third.empty()) file.set(grid, "WAxes", directions[2]);
  exporter.relateToLevel(grid, levelId);
}

// Each line with those that run as it does, the eldest first.
static std::vector<LikeLines> sortLines(const std::vector<const Grid*>& lines) {
  std::vector<LikeLines> all;
  std::map<std::array<std::int64_t, 3>, std::size_t> places;
  for (const Grid* g : lines) {
    LikeLines like;
    std::array<std::int64_t, 3> key{};
    if (const auto* circle = std::get_if<geo::Ellipse>(&g->line->shape())) {
      like.centre = circle->frame.origin;
      // The leading 1 keeps round lines apart from straight ones, whose key begins with 0. Radii
      // are not in the key, so arcs around one centre fall together whatever their size.
      key = {1, std::llround(like.centre.x / geo::kSag), std::llround(like.centre.y / geo::kSag)};
    } else {
      const Vec along = g->line->to() - g->line->from();
      like.way = unit(Vec{along.x, along.y, 0});
      constexpr double kSteps = 1e5;  // to a half turn
      const double angle = std::atan2(like.way.y, like.way.x) / geo::kPi;
      // Opposite ways must give one key. Up is 0.5, so 50000 + 200000, which leaves 50000; down is
      // -0.5, so -50000 + 200000 = 150000, which leaves 50000 as well. Adding two half turns keeps
      // the remainder from being negative.
      key[1] = (std::llround(angle * kSteps) + 2 * std::int64_t(kSteps)) % std::int64_t(kSteps);
    }
    // The map holds the index that a new group is about to get, so the push has to follow at once.
    const auto [place, isNew] = places.try_emplace(key, all.size());
    if (isNew) all.push_back(std::move(like));
    all[place->second].lines.push_back(g);
  }
  return all;
}

// Arcs with the rays through their middle; then each direction with the one that is most square to it.
static std::vector<GridAxes> combineLines(std::vector<LikeLines> all) {
  std::vector<GridAxes> grids;
  const auto put = [](std::vector<GridAxis>& axes, const LikeLines& like) {
    for (const Grid* g : like.lines) axes.push_back({g, g->name});
  };
  std::ranges::stable_partition(all, &LikeLines::isRound);
  for (std::size_t i = 0; i < all.size() && all[i].isRound();) {
    // Round groups never count as rays, so they stay in front in their order and index i still
    // means the same group after the partition.
    const auto rays = std::ranges::stable_partition(
        all, [&](const LikeLines& lines) { return !lines.runThrough(all[i].centre); });
    if (rays.empty()) {
      ++i;
      continue;
    }
    GridAxes& grid = grids.emplace_back();
    for (const LikeLines& lines : rays) put(grid[0], lines);
    put(grid[1], all[i]);
    // The rays go first, as they are at the tail: erasing element i before them would spoil their
    // iterators. Then the next round group moves up to i, which is why i does not grow here.
    all.erase(rays.begin(), all.end());
    all.erase(all.begin() + std::ptrdiff_t(i));
  }
  std::ranges::stable_partition(all, [](const LikeLines& lines) { return !lines.isRound(); });
  while (!all.empty()) {
    const LikeLines first = std::move(all.front());
    all.erase(all.begin());
    // A last group without a partner becomes the third direction of the latest grid if that is
    // free, rather than a grid of its own.
    if (all.empty() && !grids.empty() && grids.back()[2].empty()) {
      put(grids.back()[2], first);
      break;
    }
    put(grids.emplace_back()[0], first);
    if (all.empty()) break;
    // The ways have length one, so 0 is square and 1 is parallel; the 2 makes round groups the
    // last choice. With ways at 0, 60 and 90 degrees, the first gets 90 (0 against 0.5), and 60 is
    // then left over as third direction.
    const auto across = std::ranges::min_element(
        all, {}, [&](const LikeLines& lines) { return lines.isRound() ? 2 : std::abs(dot(lines.way, first.way)); });
    put(grids.back()[1], *across);
    all.erase(across);
  }
  return grids;
}

void exportGrids(ExporterIFC& exporter) {
  const ADocument& document = exporter.document();
  std::vector<const Grid*> lines;
  document.each<Grid>([&](const Grid& grid) {
    if (grid.line && exporter.includes(grid)) lines.push_back(&grid);
  });
  // Those that came from a file, as they were there. One line may stand on many storeys.
  std::set<const Element*> written;
  document.each<IFCGrid>([&](const IFCGrid& known) {
    GridAxes axes;
    for (const IFCGrid::Axis& axis : known.axes) {
      const Grid* line = document.find<Grid>(ElementId(axis.line));
      if (!line || !line->line || !exporter.includes(*line)) continue;
      axes[std::size_t(axis.direction)].push_back({line, line->name == axis.name ? axis.tag : line->name});
      written.insert(line);
    }
    addGrid(exporter, ifcGuidOf(document, known.id()), known.title, known.levelId, axes);
  });
  std::erase_if(lines, [&](const Grid* g) { return written.contains(g); });
  std::map<ElementId, std::vector<const Grid*>> byStorey;  // the lowest ones that they cross
  for (const Grid* g : lines) {
    const Level* lowest = findLowestLevel(document, [&](const Level& level) {
      const bool crosses = level.elevation > g->bottom - geo::kNear && level.elevation < g->top + geo::kNear;
      return crosses && exporter.getLevels().contains(level.id());
    });
    byStorey[lowest ? lowest->id() : ElementId()].push_back(g);
  }
  int count = 0;
  for (const auto& [levelId, group] : byStorey)
    for (const GridAxes& axes : combineLines(sortLines(group))) {
      // combineLines puts at least one line into direction 0 of each grid, so this element exists.
      // The grid's GUID hangs on that line's id, not on the running number.
      const Grid& first = *axes[0][0].line;
      addGrid(exporter, ifcGuidOf(document, first.id(), "IfcGrid"), "Grid " + std::to_string(++count), levelId, axes);
    }
}

}  // namespace Vantrel::Engine
