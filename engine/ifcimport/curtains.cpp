// Curtain walls. Their panels and bars tell where the lines of the grid lie, and what stands in it.
#include "engine/ifcimport/curtains.h"
#include <algorithm>
#include <numeric>
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/datums/Level.h"
#include "engine/geometry/segment.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// --- the grid

// How far a place lies beside an area.
static double distanceFrom(const geo::Region& area, Vec2 place) {
  // Only places outside have a distance, so a part anywhere over the area is not judged by how
  // near the edge it is.
  if (contains(area, place)) return 0;
  double least = INFINITY;
  geo::eachRing(area, [&](const geo::Ring& ring) {
    for (const auto& [from, to] : sidesOf(ring)) least = std::min(least, geo::distanceToSegment(place, from, to));
  });
  return least;
}

// Each belongs to the face along which its own faces lie, around the same plane. On ridges, two bars stand side by
// side.
std::vector<CurtainPlan::Parts> partsOn(const std::vector<const CGDriver*>& grids,
                                        const std::vector<CurtainPart>& parts) {
  constexpr double kAnother = 100;  // worse than any distance between faces that run alike
  std::vector<CurtainPlan::Parts> all(grids.size());
  for (const CurtainPart& part : parts) {
    // With a single grid the loop below does not run, and everything goes to the first.
    std::size_t best = 0;
    double least = INFINITY;
    const Vec middle = std::accumulate(part.body.points.begin(), part.body.points.end(), Vec()) /
                       double(part.body.points.size());
    for (std::size_t i = 0; grids.size() > 1 && i < grids.size(); ++i) {
      const GridFace& face = grids[i]->getFace();
      const Vec2 at = face.placeOf(middle);
      const Vec normal = face.getNormal(at), foot = face.at(at);
      // The sign is left out, so front and back of a panel count alike. Faces with hardly any area
      // are passed over, as their direction says little.
      const bool runsAlike = std::ranges::any_of(part.body.faces, [&](const IFCFace& f) {
        const Vec spread = areaVector(f);
        return std::abs(dot(spread, normal)) > 0.9999 * length(spread) && length(spread) > geo::kNear;
      });
      Interval out;
      for (const Vec p : part.body.points) out.add(dot(p - foot, normal));
      // Lying off the plane weighs ten times as much as lying beside the area. A panel that runs
      // alike, reaches from -0.05 to 0.15 along the normal and lies 2 beside the area gets 0.05 +
      // 0.2 = 0.25; one that does not run alike gets 100 more.
      const double away = (runsAlike ? 0 : kAnother) + std::abs(out.middle()) + 0.1 * distanceFrom(face.area, at);
      if (away < least) least = away, best = i;
    }
    // Without grids there is no list to put a part in. The lists hold pointers, so parts must
    // outlive them.
    if (!all.empty()) all[best].push_back(&part);
  }
  return all;
}

// Lines that the type lays elsewhere go.
static void layLines(const CGDriver& grid, const CurtainPlan& plan) {
  ADocument& document = grid.document();
  // An angle is written only if it differs, so a grid that is right already is not edited.
  for (const bool isU : {false, true})
    if (const double angle = plan.lines(isU).angle; std::abs(angle - (isU ? grid.uAngle : grid.vAngle)) > geo::kNear) {
      const auto turned = document.edit(grid);
      (isU ? turned->uAngle : turned->vAngle) = angle;
    }
  // Directions and spans are read below, and must follow the new angles.
  document.regenerate();
  std::vector<ElementId> others;
  for (const bool isU : {false, true}) {
    const GridDirection way = grid.getDirection(isU);
    const auto [low, high] = grid.getSpan(isU);
    std::vector<double> wanted = plan.lines(isU).places;
    // Lines at the border would cut off slivers: in a span from 0 to 6, those at 0.005 and 5.995
    // go, and one at 0.5 stays.
    std::erase_if(wanted, [low = low, high = high](double at) { return at < low + kSlit || at > high - kSlit; });
    for (const ElementId id : grid.lines(isU).order) {
      const double at = document.at<CurtainGridLine>(id).position;
      // Each wanted place is used up by one line. With 1.5 and 3 wanted and lines at 1.502 and 4,
      // the first line stays, the second is removed and one is added at 3.
      const auto same = std::ranges::find_if(wanted, [at](double w) { return std::abs(w - at) < kSlit / 2; });
      if (same != wanted.end()) wanted.erase(same);
      else others.push_back(id);
    }
    const GridFace& face = grid.getFace();
    const Interval length = face.across(way.along);
    for (const double at : wanted) grid.addLine(isU, face.at(way.at(at, (length.from + length.to) / 2)), false);
  }
  // They are removed only now, since the loop above walks the very list in which they stand.
  if (!others.empty()) document.remove(others);
  document.regenerate();
}

// Where a panel goes on beyond a line, that has a gap.
static void openGaps(const CGDriver& grid, const CurtainPlan& plan) {
  const ADocument& document = grid.document();
  struct Lines {
    GridDirection way;
    std::vector<double> places;  // with those of the border
  };
  // The borders stand first and last, so places[i] belongs to order[i - 1]: with lines at 2 and 4
  // in a span from 0 to 6, places[2] is 4 and order[1] its line. Neighbours are taken as the edges
  // of a cell, so the places must rise.
  const auto linesOf = [&](bool isU) {
    Lines lines{grid.getDirection(isU), {grid.getSpan(isU).from}};
    for (const ElementId id : grid.lines(isU).order) lines.places.push_back(document.at<CurtainGridLine>(id).position);
    lines.places.push_back(grid.getSpan(isU).to);
    return lines;
  };
  const std::array all{linesOf(false), linesOf(true)};
  for (const CurtainPlan::Shown& panel : plan.getShown()) {
    if (panel.part->kind == CurtainPart::Bar) continue;
    // A panel between bars has to reach 0.1 beyond a line before it counts as crossing it, any
    // other 0.01.
    const double within = panel.part->standsBetweenBars() ? 10 * kSlit : kSlit;
    for (const bool isU : {false, true}) {
      const Lines &own = all[isU], &others = all[!isU];
      Interval across;
      for (const geo::Region& r : panel.front)
        for (const geo::Side& s : r.outer) across.add(own.way.positionOf(s.at));
      for (std::size_t i = 1; i + 1 < own.places.size(); ++i) {
        const double at = own.places[i];
        // For a panel between bars that reaches from 1.95 to 4.3, the line at 2 is passed over, as
        // it lies below 2.05, while the one at 4 is looked at further.
        if (at < across.from + within || at > across.to - within) continue;
        const CurtainGridLine& line = document.at<CurtainGridLine>(grid.lines(isU).order[int(i) - 1]);
        // A point on this line is at * normal + t * along; setting its position across the other
        // line to other and solving for t gives this. Where they cross at right angles, the first
        // product is 0. The two must not be parallel.
        const auto crossingAt = [&](double other) {  // along this line
          return (other - at * dot(own.way.normal, others.way.normal)) / dot(own.way.along, others.way.normal);
        };
        for (const geo::Region& r : panel.front)
          for (const Interval& there : GridFace{{}, r}.stretches(own.way, at))
            for (std::size_t j = 1; j < others.places.size(); ++j) {
              // The stretch within the panel is cut to one cell at a time, and its middle picks
              // the segment to open. From 1 to 5, with crossings at 0, 2, 4 and 6, that opens
              // three segments: 1 to 2, 2 to 4 and 4 to 5.
              const double from = std::max(there.from, crossingAt(others.places[j - 1])),
                           to = std::min(there.to, crossingAt(others.places[j]));
              if (to - from > within)
                grid.changeSegment(line, grid.getFace().at(own.way.at(at, (from + to) / 2)), true);
            }
      }
    }
  }
}

// Lists and grids share their index. The lines must be laid before the gaps, which are opened in
// the segments of lines already there.
void layGrids(const Element& host, const std::vector<CurtainPart>& parts) {
  const std::vector<const CGDriver*> grids = CGDriver::gridsOf(host);
  const std::vector<CurtainPlan::Parts> own = partsOn(grids, parts);
  for (std::size_t i = 0; i < grids.size(); ++i) {
    const CurtainPlan plan(own[i], grids[i]->getFace());
    layLines(*grids[i], plan);
    openGaps(*grids[i], plan);
  }
}

// Most have their bars before the glass, if these do not stand in its middle: so fronts on opposite sides of a building
// can be of one type.
static void lookOutwards(geo::Frame& plane, const std::vector<CurtainPart>& parts) {
  double before = 0;
  for (const CurtainPart& part : parts) {
    Interval out;
    for (const Vec p : part.body.points) out.add(plane.height(p));
    if (part.kind == CurtainPart::Bar) before += out.middle();
  }
  // The sum over the bars is held against the count of all parts: with ten parts, four bars whose
  // middles lie 0.05 out make 0.2, more than 0.1, and the plane is turned. Bars around the glass
  // add about 0 and leave it.
  if (before > kSlit * double(parts.size())) plane.x = -plane.x;
}

// The parts give a face, their extent on it gives axis, height and offset, and the grid is laid
// once the wall stands. No parts, or too small an extent, throws; a missing type returns an
// invalid id. Callers run this through the ledger.
ElementId addCurtainWall(IFCImport& in, const IFCAnyHandle& product, const std::vector<CurtainPart>& parts) {
  ADocument& document = in.document;
  if (parts.empty()) throw InvalidOperationException(kNoShape);
  GridFace face{{}, {}};
  if (const auto bend = bendBehind(parts)) {
    face.bend = *bend;
    face.plane = {bend->from(), unit(bend->at(bend->start()).d1), {0, 0, 1}};
  } else {
    face.plane = uprightPlaneOf(parts);
    lookOutwards(face.plane, parts);
  }
  CurtainPlan::Parts all;
  for (const CurtainPart& part : parts) all.push_back(&part);
  const CurtainPlan seen(all, face);
  const Interval along = seen.lines(false).border, up = seen.lines(true).border;
  if (up.size() < kSlit || along.size() < kSlit) throw InvalidOperationException("It does not stand upright.");
  const CurtainWallType* type = in.types.curtain(product, haveBars(parts));
  if (!type) return {};
  const Level& level = in.levelOf(product, up.from);
  // Places up the face are taken as elevations. Glass from 3.2 to 6.2 on a level at 3 gives a
  // height of 3 and an offset of 0.2.
  const auto pointAt = [&](double u) { return face.at({u, level.elevation}); };
  VWall::Plan plan{.axis = geo::Curve::line(pointAt(along.from), pointAt(along.to)),
                   .height = up.size(),
                   .offset = up.from - level.elevation};
  if (face.bend)
    plan.axis = face.bend->bound(face.bend->parameterAt(along.from), face.bend->parameterAt(along.to))
                    .transformed(geo::Trf::move({0, 0, level.elevation}));
  else if (const std::vector<geo::Region> outline = seen.getOutline(); outline.size() == 1) {
    const geo::Ring& ring = outline[0].outer;
    // Corners are counted from the lower start of the wall, and the remainder closes the ring: of
    // three corners, the last side runs from 2 back to 0.
    const auto cornerAt = [&](std::size_t i) {
      const Vec2 at = ring[i % ring.size()].at;
      return Vec{at.u - along.from, at.v - up.from, 0};
    };
    for (std::size_t i = 0; i < ring.size(); ++i)
      plan.profile.push_back(geo::Curve::line(cornerAt(i), cornerAt(i + 1)));
  }
  const ElementId made = VWall::create(document, plan, *type, level.id(), false, false);
  in.endAt(document.at<VWall>(made), up.to);
  document.regenerate();
  layGrids(document.at<VWall>(made), parts);
  return made;
}

void importCurtainWalls(IFCImport& in) {
  // Curtain systems and what stands in other grids are left to importCurtainSystems. Fillings wait
  // for a second loop, when all these walls have had their turn.
  for (const IFCAnyHandle& product : in.from.all("IfcCurtainWall"))
    if (!isCurtainSystem(in, product) && !isInGrid(in.from, product))
      in.ledger.take(product, [&] { return addCurtainWall(in, product, curtainPartsOf(in.from, product)); });
  for (const IFCAnyHandle& product : in.from.all("IfcCurtainWall"))
    if (const auto* wall = in.ledger.findMade<VWall>(product); wall && !isInGrid(in.from, product))
      noteFillings(in, product, *wall);
}

}  // namespace Vantrel::Engine
