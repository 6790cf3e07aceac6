/*
 * Divides a face into regions by closed rows of curves that run on it. Dividing checks the curves,
 * finds or adds the one splitter of that face, numbers the new curves and builds the shape at once
 * to see whether it works. The shape is made by extruding each row into a body, intersecting the
 * host's solid with it, and subtracting all bodies for the remainder. Regions are then found by
 * the names their faces get on the way, which rest on the curve numbers. The result is cached and
 * made anew when the host's solid changes.
 */
#include "engine/points/FaceSplitter.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/chains.h"
#include "engine/geometry/planes.h"
#include "engine/solids/extent.h"
#include "engine/solids/graphics.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Frame, geo::Vec;

// --- which curves

// The face on which all of them run. None: there is no such face, or they leave rows open.
static std::optional<geo::Reference> faceUnder(const ADocument& document, const std::vector<ElementId>& curveIds) {
  // Stays empty for an empty list, so no curves means no face to divide.
  std::optional<geo::Reference> face;
  std::vector<Curve> curves;
  for (const ElementId id : curveIds) {
    const auto* c = document.find<CurveByPoints>(id);
    const auto host = c ? c->getHostFace() : std::nullopt;
    if (!host || (face && !(*face == *host))) return {};
    face = host;
    curves.push_back(*c->curve);
  }
  const geo::Chains rows = geo::chainsOf(curves);
  const bool areClosed = std::ranges::all_of(rows.all, &geo::Chain::closed);
  // Where rows fork, it is not clear which curves enclose a region, so that is refused like an
  // open row.
  return rows.forked || !areClosed ? std::nullopt : face;
}

bool FaceSplitter::canDivide(const ADocument& document, const std::vector<ElementId>& curveIds) {
  return faceUnder(document, curveIds).has_value();
}

const FaceSplitter* FaceSplitter::find(const ADocument& document, const geo::Reference& face) {
  if (face.path.empty()) return nullptr;
  for (const FaceSplitter* s : document.users<&FaceSplitter::face>(face.path[0]))
    if (s->face == face) return s;
  return nullptr;
}

Err FaceSplitter::divide(ADocument& document, const std::vector<ElementId>& curveIds) {
  const auto face = faceUnder(document, curveIds);
  if (!face) return Err::Unfit;
  const FaceSplitter* known = find(document, *face);
  // A face that is already divided keeps its splitter, and the new curves join the old ones.
  const Edit<FaceSplitter> splitter = known ? document.edit(*known) : document.add<FaceSplitter>();
  splitter->face = *face;
  // Known curves keep their numbers and lastNumber only grows, so existing region names hold.
  // Dividing by A and B gives 1 and 2; dividing again by B and C gives C the 3.
  for (const ElementId id : curveIds)
    if (splitter->curves.find(id) == splitter->curves.end()) splitter->curves[id] = ++splitter->lastNumber;
  // Must come before getGeometry, which compares only the host's solid and would return the shape
  // without the new curves.
  splitter->shape_.reset();
  try {
    splitter->getGeometry();
  } catch (const geo::GeometryError&) { return Err::Unfit; }  // an open surface has no such regions
  return Err::None;
}

bool FaceSplitter::outlives(FunctionRef<bool(ElementId)> goes) const {
  // One remaining curve is enough to keep the splitter; rows that are no longer closed are passed
  // over in makeShape.
  return std::ranges::any_of(curves, [&](const auto& curve) { return !goes(curve.first); });
}

// --- what they enclose

// The body that stands on a row of curves, across the face: it reaches as far in as the row is wide, at most, so that
// it leaves the face's other side alone.
static geo::SolidPtr bodyOver(const CurveLoop& row, const geo::Located& face, const geo::Trf& inside) {
  std::vector<Vec> points;
  for (const Curve& c : row.curves) {
    const std::vector<Vec> chords = c.tessellate(geo::kSag / 10);
    // The last point of each curve is the first of the next one, so it is left out.
    points.insert(points.end(), chords.begin(), chords.end() - 1);
  }
  Vec middle;
  for (const Vec& p : points) middle += p / double(points.size());
  double width = 0;
  // The largest distance from the middle: for a square with sides of 2 and points at its corners
  // it is 1.41.
  for (const Vec& p : points) width = std::max(width, distance(p, middle));
  const auto uv = face.solid().project(face.face, inside.point(middle));
  // The face's normal at the middle gives the direction. If the middle does not project onto the
  // face, the area enclosed by the row gives it.
  const Vec out = uv ? unit(face.trf.vector(face.solid().at(face.face, *uv).normal)) : unit(areaVector(row));
  const Frame foot = Frame::onNormal(middle - out * width, out);
  CurveLoop outline;
  // A flat row keeps its true curves. Otherwise its chords are pressed onto the foot plane, since
  // an outline to extrude has to be flat.
  const bool isFlat = std::ranges::all_of(row.curves, [&](const Curve& c) {
    return liesIn(c, {middle, foot.x, foot.y});
  });
  if (isFlat) outline = row.transformed(geo::Trf::move(-out * width));
  else {
    for (Vec& p : points) p = foot.at(foot.in(p));
    outline = CurveLoop::polygon(points);
  }
  // The foot lies one width inside, so the body ends one width and a foot outside: with 1.41 it
  // runs from -1.41 to 2.41 along the normal, and the face is cut through even where it bulges.
  return geo::extrude(std::array{outline}, out, 2 * width + 1);
}

geo::RepPtr FaceSplitter::makeShape(const geo::Located& found) const {
  const auto inside = found.trf.inverse();
  if (!inside) return nullptr;
  std::vector<Curve> drawn;
  std::vector<int> numbers;
  for (const auto& [id, number] : curves)
    if (const auto* c = document().find<CurveByPoints>(id)) {
      drawn.push_back(*c->curve);
      numbers.push_back(number);
    }
  // The curves are in model coordinates, so the solid is brought there before the two are
  // combined.
  const geo::SolidPtr whole = found.solid().transformed(found.trf);
  const geo::Origin own = found.solid().origin(found.face);
  auto shape = std::make_shared<geo::Rep>();
  const auto add = [&](const geo::SolidPtr& solid, int number) {
    // The empty source is the mark by which getRegions knows a piece of the divided face. Other
    // faces without a source get the host's id, or they would be taken for regions too.
    const geo::SolidPtr region = renamed(*solid, [&](geo::Origin o) -> geo::Origin {
      if (o == own) return {{}, number, 0, geo::Role::side};
      if (o.source == ElementId()) o.source = face.path[0];
      return o;
    });
    shape->nodes.push_back({.shape = region, .visible = false});
  };
  std::vector<geo::SolidPtr> bodies;
  for (const geo::Chain& chain : geo::chainsOf(drawn).all) {
    if (!chain.closed) continue;  // one of its curves is gone
    CurveLoop row;
    // A region is named after the lowest number in its row, so the name does not depend on where
    // the chain starts: curves 4, 2 and 7 give 2.
    int number = INT32_MAX;
    for (const geo::Step& step : chain.steps) {
      const Curve& c = drawn[std::size_t(step.curve)];
      row.curves.push_back(step.back ? c.reversed() : c);
      number = std::min(number, numbers[std::size_t(step.curve)]);
    }
    try {
      bodies.push_back(bodyOver(row, found, *inside));
    } catch (const geo::GeometryError&) { continue; }  // its curves cross since a corner was moved
    add(geo::combine(*whole, std::span(&bodies.back(), 1), geo::Combine::intersect), number);
  }
  // Numbers of curves start at 1, which leaves 0 free for the remainder. It is added last, and
  // getRegions relies on that for its order.
  if (!bodies.empty()) add(geo::combine(*whole, bodies, geo::Combine::subtract), 0);
  return shape;
}

geo::RepPtr FaceSplitter::getGeometry() const {
  const Element* host = document().find(face.path.empty() ? ElementId() : face.path[0]);
  const geo::RepPtr whole = host ? host->getGeometry() : nullptr;
  const auto found = whole ? geo::locate(whole, face) : std::nullopt;
  const geo::Solid* solid = found && found->face >= 0 ? &found->solid() : nullptr;
  // Compares the solid by address. Holding whole_ keeps that solid alive, so a new one cannot turn
  // up at the same address and pass for the old. A null shape is cached as well, for a host or
  // face that was not found.
  if (!shape_ || solid != solid_) shape_ = solid ? makeShape(*found) : nullptr, whole_ = whole, solid_ = solid;
  return *shape_;
}

geo::Extent FaceSplitter::getExtent() const { return {}; }

std::vector<geo::Reference> FaceSplitter::getRegions() const {
  std::vector<geo::Reference> regions;
  const geo::RepPtr shape = getGeometry();
  if (!shape) return regions;
  // Gives at most one reference per node, as the pieces of the face within a node share a name.
  for (const geo::Node& n : shape->nodes)
    for (const geo::Origin& o : std::get<geo::SolidPtr>(n.shape)->origins)
      if (o.source == ElementId() && o.role == geo::Role::side) {
        regions.push_back({{id()}, geo::Name{o, {}, {}}});
        break;
      }
  return regions;
}

}  // namespace Vantrel::Engine
