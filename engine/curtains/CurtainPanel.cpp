/*
 * Works out the room that a panel fills and has a shape made for it. fitIn lays the cell flat in a
 * frame at the middle of its foot, and fitBetween takes the outlines of the bars out of it. Width,
 * height, area, placement and shape all come from that one Fit, worked out anew at each call, so
 * they agree as long as barIds is up to date. That is why regenerate names the bars before its
 * parent runs.
 */
#include "engine/curtains/CurtainPanel.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/curtains/FittedShapes.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/elements/Properties.h"
#include "engine/families/Family.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// Up to which lines it reaches follows from those of its own grid: that of a higher storey has more.
bool CurtainPanel::canBe(const ElementType& type) {
  using enum BuiltInCategory;
  // Doors and windows pass as well as panels. A symbol whose family is not found or has no
  // definition passes too, as there are no adaptive points to ask for.
  const ElementId category = type.getCategoryId();
  const auto* symbol = cast<FamilySymbol>(&type);
  if (!symbol || (category != OST_CurtainWallPanels && category != OST_Doors && category != OST_Windows)) return false;
  const auto* family = type.document().find<Family>(symbol->familyId);
  return !family || !family->definition || AdaptivePoints::of(*family).empty();  // a cell has no points to give
}

// Turns the ring so that it begins at its lowest corner, the left one of several. Heights are
// compared in steps of kNear, or rounding would choose between two corners of a level foot. Equal
// cells thus list their corners alike, which the keys in FittedShapes depend on.
static void startBelow(geo::Ring& ring) {
  const auto isLower = [](const geo::Side& a, const geo::Side& b) {
    return std::tuple(std::llround(a.at.v / geo::kNear), a.at.u) <
           std::tuple(std::llround(b.at.v / geo::kNear), b.at.u);
  };
  std::rotate(ring.begin(), std::min_element(ring.begin(), ring.end(), isLower), ring.end());
}

// It stands on the chord of its cell: so on a curved wall, too, all panels of an even grid are equal.
CurtainPanel::Fit CurtainPanel::fitIn(const CGDriver& grid, const Cell& cell) {
  const GridFace& face = grid.getFace();
  Fit fit{{}, grid.areaOf(cell)};
  // With no area left, width and height stay 0 and the frame is not set: callers have to look at
  // the area first.
  if (fit.area.empty()) return fit;
  const auto [low, high] = cornersAround(fit.area);
  const Vec from = face.at(low), to = face.at({high.u, low.v}), up = face.plane.y;
  const double turn = face.looksBack ? 1 : -1;  // seen from the outer side, walls run to the right or to the left
  fit.width = distance(from, to);
  fit.height = high.v - low.v;
  fit.trf.x = unit(to - from) * turn;
  fit.trf.y = cross(up, fit.trf.x), fit.trf.z = up;
  fit.trf.origin = (from + to) / 2;
  eachRing(fit.area, [&, low = low, high = high](geo::Ring& ring) {
    // Each corner keeps its share of the cell's width, scaled to the chord. In a cell from u = 2
    // to 6 with a chord of 4, u = 3 is a share of 0.25 and lands at -1, or at 1 when turn is -1.
    // Heights count from the foot.
    for (geo::Side& s : ring) s = {{((s.at.u - low.u) / (high.u - low.u) - 0.5) * fit.width * turn, s.at.v - low.v}, 0};
    // Mirroring turns the sense of the ring round; reversing it brings back the old one.
    if (turn < 0) std::reverse(ring.begin(), ring.end());
    startBelow(ring);
  });
  return fit;
}

CurtainPanel::Fit CurtainPanel::fitBetween(const CGDriver& grid, const Cell& cell, const Arr<ElementId>& barIds) {
  Fit fit = fitIn(grid, cell);
  std::vector<geo::Region> bars, left;
  for (ElementId id : barIds)
    if (const auto* bar = grid.document().find<Mullion>(id)) {
      geo::Ring ring;
      // Outlines are points in space. Dropping their share along y lays them into the same flat
      // frame as the area, from which they can then be subtracted.
      for (const Vec corner : bar->getOutline()) {
        const Vec p = corner - fit.trf.origin;
        ring.push_back({{dot(p, fit.trf.x), dot(p, fit.trf.z)}});
      }
      // Seen in this frame an outline may run the wrong way round, so its sense is set by the sign
      // of its area.
      if (geo::area(ring) < 0) std::reverse(ring.begin(), ring.end());
      if (!ring.empty()) bars.push_back({std::move(ring), {}});
    }
  if (bars.empty()) return fit;
  // Slivers smaller than a square of kShortCurve are dropped, or they would stretch the corners
  // from which width and foot are taken.
  for (const geo::Region& r : fit.area)
    for (geo::Region& rest : subtract(r, bars))
      if (geo::area(rest) > geo::kShortCurve * geo::kShortCurve) left.push_back(std::move(rest));
  if (left.empty()) return fit;
  const auto [low, high] = cornersAround(left);
  // What is left gets its own middle. With a cell from -2 to 2 and a bar of 0.2 on the left, -1.8
  // to 2 remains: the foot is at 0.1, and the area becomes -1.9 to 1.9, with a width of 3.8. The
  // origin moves by the same 0.1, so nothing shifts in space.
  const Vec2 foot{(low.u + high.u) / 2, low.v};
  eachRing(left, [&](geo::Ring& ring) {
    for (geo::Side& s : ring) s = {s.at - foot, 0};
    startBelow(ring);
  });
  fit.trf.origin = fit.trf.origin + fit.trf.x * foot.u + fit.trf.z * foot.v;
  fit.width = high.u - low.u, fit.height = high.v - low.v;
  fit.area = std::move(left);
  return fit;
}

bool CurtainPanel::standsBetweenBars() const { return !cast<SysPanelFamSym>(getMasterFamilySymbol()); }

double CurtainPanel::getArea() const {
  double sum = 0;
  for (const geo::Region& r : fit().area) sum += geo::area(r);
  return sum;
}

void CurtainPanel::regenerate(ADocument& document) const {
  const bool isPlaced = getGrid().isPlaced(cell);
  if (isPlaced) getGrid().nameBars(*this, standsBetweenBars());  // first: its values and parts follow from its room
  Parent::regenerate(document);
  if (isPlaced) location_ = geo::toXYZ(fit().trf.origin);
}

void CurtainPanel::eachGiven(FunctionRef<void(ElementId, double)> f) const {
  const Fit there = fit();
  f(BuiltInParameter::FAMILY_WIDTH_PARAM, there.width);
  f(BuiltInParameter::FAMILY_HEIGHT_PARAM, there.height);
}

geo::Trf CurtainPanel::getTrf() const {
  geo::Trf trf = fit().trf;
  // Turning both x and y is a half turn about the upright axis. Turning x alone would mirror the
  // panel.
  if (flippedX) trf.x = -trf.x, trf.y = -trf.y;
  return trf;
}

ElementId CurtainPanel::getRuledTypeId() const {
  const CurtainRules* rules = getGrid().getRules();
  return rules ? rules->furniture.typeFor(cell) : ElementId();
}

SymbolShapePtr CurtainPanel::fitShape(const FamilySymbol& type, const ParameterValues& own) const {
  Fit f = fit();
  if (f.area.empty()) return nullptr;
  if (flippedX)  // turned round, it still fills its own cell
    eachRing(f.area, [](geo::Ring& ring) {
      // This undoes the half turn of getTrf for the outline: a corner at 0.8 is drawn at -0.8 and
      // placed at 0.8 again. The mirrored ring then needs its sense and its first corner set anew,
      // to match the keys of other panels.
      for (geo::Side& s : ring) s.at.u = -s.at.u;
      std::reverse(ring.begin(), ring.end());
      startBelow(ring);
    });
  return shape_ = document().overview<FittedShapes>().get(type, std::move(f.area), own);
}

void CurtainPanel::properties(Properties<CurtainPanel>& p) {
  p.add<&CurtainPanel::getWidth>(BuiltInParameter::CURTAIN_WALL_PANELS_WIDTH);
  p.add<&CurtainPanel::getHeight>(BuiltInParameter::CURTAIN_WALL_PANELS_HEIGHT);
  p.add<&CurtainPanel::getArea>(BuiltInParameter::HOST_AREA_COMPUTED);
}

}  // namespace Vantrel::Engine
