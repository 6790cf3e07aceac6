/*
 * Divides a face of a host element by two sets of lines, lays a tile pattern over their nodes and
 * keeps panel elements on the tiles. The work is done by regenerate, which fills flat_, lines_ and
 * tiles_ in this order, since each step reads the one before. Queries about nodes, references,
 * panel cutting and getGeometry then read these results. A GridStep counts lines as they lie now,
 * while a TilePlace holds their lasting numbers; placeOf leads from one to the other, and panels
 * and references are stored by the latter. Flat coordinates start at the middle of the face.
 */
#include "engine/dividedSurfaces/DividedSurface.h"
#include <numeric>
#include "engine/dividedSurfaces/PanelGrid.h"
#include "engine/dividedSurfaces/SurfaceTile.h"
#include "engine/document/occupy.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/solids/draw.h"
#include "engine/solids/extent.h"
#include "engine/solids/fold.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

// A limit on lines in u times lines in v. It is a double, as is the product compared with it, so
// large counts cannot overflow.
static constexpr double kMostNodes = 1e6;
static constexpr int kReach = 4;  // the widest pattern, in nodes

// --- the surface

static std::optional<geo::Located> faceOf(const ADocument& document, const geo::Reference& face) {
  // None if the path is empty, the host is gone, or the reference leads to something other than a
  // face.
  const Element* host = face.path.empty() ? nullptr : document.find(face.path[0]);
  const std::optional<geo::Located> found = host ? geo::locate(host->getGeometry(), face) : std::nullopt;
  return found && found->face >= 0 ? found : std::nullopt;
}
// Brings the solid to where it stands in the model, so later points need no transform. A solid
// that is in place already is shared, not copied.
static LevelFace levelFace(const geo::Located& at) {
  const geo::SolidPtr& solid = at.as<geo::SolidPtr>();
  return {at.trf.isNear({}) ? solid : solid->transformed(at.trf), at.face};
}
// The two flags tell whether the u and v of the face now run against the ways recorded at
// creation. They are raised only for a mirrored surface.
FlatFace DividedSurface::flattened(const geo::Located& at) const {
  const LevelFace on = levelFace(at);
  const geo::SurfacePoint middle = on.middle();
  return {on,
          {uRule.belt, vRule.belt},
          {isMirrored && dot(middle.du, geo::toVec(uWay)) < 0, isMirrored && dot(middle.dv, geo::toVec(vWay)) < 0}};
}

// The face is checked before the element is added, so a bad reference throws without leaving one
// behind. The ways of u and v at the middle are recorded for flattened to compare with later.
ElementId DividedSurface::create(ADocument& document, const geo::Reference& face) {
  const std::optional<geo::Located> at = faceOf(document, face);
  if (!at) throw geo::GeometryError("The reference leads to no face.");
  const TilePatternType* plain = TilePatternType::find(document, TilePatternsBuiltIn(0));
  const Edit<DividedSurface> made = document.add<DividedSurface>();
  made->face = face;
  const geo::SurfacePoint middle = levelFace(*at).middle();
  made->uWay = geo::toXYZ(unit(middle.du));
  made->vWay = geo::toXYZ(unit(middle.dv));
  if (plain) made->typeId = plain->id();
  return made->id();
}

std::vector<const DividedSurface*> getDividedSurfacesOn(const Element& host) {
  std::vector<const DividedSurface*> all;
  host.document().elements().eachUser(host.id(), [&](const Element& user, const Field&) {
    const auto* surface = cast<DividedSurface>(&user);
    // A surface may use the host for something other than its face, so the path is compared. It
    // may also be reported more than once, hence the search in what was found.
    if (surface && !surface->face.path.empty() && surface->face.path[0] == host.id() &&
        std::find(all.begin(), all.end(), surface) == all.end())
      all.push_back(surface);
  });
  // Sorted by id so that the result does not depend on the order in which users are visited.
  std::sort(all.begin(), all.end(), [](auto* a, auto* b) { return a->id() < b->id(); });
  return all;
}

// --- lines

const SpacingRule* SpacingRule::find(const DividedSurface& surface, int direction) {
  return direction ? &surface.vRule : &surface.uRule;
}

// The direction in which the lines of a rule follow each other.
static Vec2 wayOf(const DividedSurface& s, int direction) {
  // A unit vector in flat coordinates; the v way is a quarter turn ahead of the u way. With no
  // rotation they are (1,0) and (0,1); with allGridRotation at 90 degrees they are (0,1) and
  // (-1,0). A line at offset t holds the points whose dot product with its way is t.
  const double angle = s.allGridRotation + (direction ? s.vRule : s.uRule).rotation;
  return direction ? Vec2{-std::sin(angle), std::cos(angle)} : Vec2{std::cos(angle), std::sin(angle)};
}

// Where a plane crosses the middle of the surface. Of the two ways over it, the one that it crosses more squarely
// counts.
struct PlaneCrossing {
  int direction = 0;
  // The offset is measured along the way from the middle, as the offsets of the spacing lines are.
  // Squareness is 1 where the way runs straight through the plane and 0 where it runs within it.
  double at = 0, squareness = 0;
};
static std::optional<PlaneCrossing> crossingOf(const FlatFace& flat, const geo::Frame& plane,
                                               const std::array<Vec2, 2>& ways, const std::array<double, 2>& reach) {
  std::optional<PlaneCrossing> best;
  for (const int direction : {0, 1}) {
    const Vec2 way = ways[std::size_t(direction)];
    const double half = reach[std::size_t(direction)];
    const auto height = [&](double t) { return plane.height(flat.at(way * t).point); };
    // Looks for a change of side in 32 equal stretches from -half to half: the first runs from
    // -half to -15/16 of it, and the one with i = 16 begins at the middle.
    for (int i = 0; i < 32; ++i) {
      double low = half * (i - 16) / 16, high = half * (i - 15) / 16;
      const bool rises = height(low) < 0;
      if (rises == (height(high) < 0)) continue;
      // Halves the stretch 50 times. Low keeps the side of the plane on which it began, so the
      // crossing stays between low and high.
      for (int k = 0; k < 50; ++k) ((height((low + high) / 2) < 0) == rises ? low : high) = (low + high) / 2;
      // The surface may be curved, so its direction at the crossing is taken from two points close
      // by on either side.
      const Vec along = flat.at(way * (high + 1e-3)).point - flat.at(way * (high - 1e-3)).point;
      const double squareness = std::abs(dot(unit(along), plane.z()));
      // The comparison is strict, so of equally square crossings the first one found stays, and u
      // goes before v.
      if (!best || squareness > best->squareness) best = PlaneCrossing{direction, (low + high) / 2, squareness};
    }
  }
  return best;
}

// The plane is required because layLines cuts the surface with it.
bool DividedSurface::canBeIntersectionElement(ElementId id) const {
  const Element* e = document().find(id);
  return e && !(id == this->id()) && e->getPlane() && !cast<ElementType>(e);
}

void DividedSurface::layLines(ADocument& document) const {
  const std::array ways{wayOf(*this, 0), wayOf(*this, 1)};
  // For unit vectors this is the sine of the angle between them, so lines less than about 3
  // degrees apart are refused. The same value is the divisor in flatNode.
  if (std::abs(cross(ways[0], ways[1])) < 0.05) throw geo::GeometryError("All lines of the grid run the same way.");
  const Vec2 half = flat_->getSize() * 0.5;
  std::array<double, 2> reach;
  for (const int direction : {0, 1}) {
    const Vec2 way = ways[std::size_t(direction)];
    // Half the width of the face as seen along the way, so that turned lines reach its corners,
    // too. With half = (4,3) and a way at 45 degrees it is about 4.95.
    const double far = std::abs(way.u) * half.u + std::abs(way.v) * half.v;
    reach[std::size_t(direction)] = far;
    std::optional lines = (direction ? vRule : uRule).lay(-far, far, SpacingRule::kMostDivisions);
    if (!lines) throw geo::GeometryError("The lines of the surface lie too close together.");
    lines_[std::size_t(direction)] = std::move(*lines);
  }
  for (const ElementId id : intersectionIds) {
    const Element* e = document.find(id);
    // An element that is gone, has no plane or does not cross the surface adds no line and raises
    // no error.
    const auto plane = e ? e->getPlane() : std::nullopt;
    const auto crossing = plane ? crossingOf(*flat_, *plane, ways, reach) : std::nullopt;
    if (!crossing) continue;
    std::vector<SpacingRule::Line>& lines = lines_[std::size_t(crossing->direction)];
    // Finds the first line that is not clearly before the crossing. It is either the same line
    // within tolerance, or the one before which the new line goes, which keeps the offsets in
    // ascending order.
    const auto next = std::find_if(lines.begin(), lines.end(),
                                   [&](auto& l) { return l.at >= crossing->at - geo::kShortCurve; });
    if (next != lines.end() && next->at <= crossing->at + geo::kShortCurve) continue;  // there is one already
    lines.insert(next, {1000000 + id.get_IntegerValue(), crossing->at});
  }
  if (double(lines_[0].size()) * double(lines_[1].size()) > kMostNodes)
    throw geo::GeometryError("The lines of the surface lie too close together.");
}

// Numbers outside the grid continue with its first or last step: for lines at 0, 2 and 5, number
// -1 is at -2 and number 4 at 11. Each direction needs at least two lines, as a step is taken even
// for a number within the grid.
double DividedSurface::lineAt(int direction, int number) const {
  const std::vector<SpacingRule::Line>& lines = lines_[std::size_t(direction)];
  const int last = int(lines.size()) - 1, from = std::clamp(number, 0, last);
  const double step = from == 0 ? lines[1].at - lines[0].at
                                : lines[std::size_t(last)].at - lines[std::size_t(last) - 1].at;
  return lines[std::size_t(from)].at + step * (number - from);
}

// --- nodes

Vec2 DividedSurface::flatNode(GridStep node) const {
  // Finds the point whose offset is u along one way and v along the other, also when the two rules
  // are rotated differently. Without rotation the divisor is 1 and the point is simply (u, v).
  // Nodes outside the grid work as well, through lineAt.
  const Vec2 a = wayOf(*this, 0), b = wayOf(*this, 1);
  const double u = lineAt(0, node.u), v = lineAt(1, node.v), all = cross(a, b);
  return {(u * b.v - v * a.v) / all, (v * a.u - u * b.u) / all};
}
// Without a face flat_ is empty and there are no nodes, so whatever has passed requireNode may use
// flat_.
bool DividedSurface::hasNode(GridStep node) const {
  return flat_ && node.u >= 0 && node.v >= 0 && node.u < getUGridlineNumber() && node.v < getVGridlineNumber();
}
void DividedSurface::requireNode(GridStep node) const {
  if (!hasNode(node))
    throw Tarsil::Exceptions::ArgumentOutOfRangeException("gridNode", "The surface has no such node.");
}
Vec2 DividedSurface::getNodeUV(GridStep node) const {
  requireNode(node);
  const Vec2 flat = flatNode(node);
  const std::optional<geo::Located> at = faceOf(document(), face);
  const geo::Surface surface = at ? at->solid().surface(at->face) : geo::Freeform();
  const auto* plane = std::get_if<geo::Plane>(&surface);  // whose own parameters need not be level
  // The plane belongs to the solid in its own position, so the point is first taken back through
  // the inverse of the placement. Other surfaces, and a face that is no longer found, use the
  // flattened face.
  return plane ? plane->frame.in(at->trf.inverse()->point(flat_->at(flat).point)) : flat_->getUV(flat);
}
GridNodeLocation DividedSurface::getNodeLocation(GridStep node) const {
  requireNode(node);
  return flat_->locate(flatNode(node));
}

// Panels stand in the pattern for which their family was drawn, else in a plain grid.
static const TilePattern* patternOf(const DividedSurface& s) {
  const Element* type = s.document().find(s.typeId);
  if (const auto* pattern = cast<TilePatternType>(type)) return pattern->getTilePattern();
  const auto* panel = cast<FamilySymbol>(type);
  const auto* family = panel ? s.document().find<Family>(panel->familyId) : nullptr;
  const std::optional<PanelGrid> drawn = family && family->definition ? PanelGrid::of(*family) : std::nullopt;
  // A family without a drawn grid, or any other kind of type, falls back to rectangles. Null
  // without a type: then there is a grid but no tiles.
  return type ? TilePattern::find(drawn ? drawn->pattern : TilePatternsBuiltIn::Rectangle) : nullptr;
}
bool DividedSurface::isSeedNode(GridStep node) const {
  requireNode(node);
  const TilePattern* pattern = patternOf(*this);
  // The indents shift the pattern, so the node is shifted back before the test: with an indent of
  // 1 in u, node 1 is judged as node 0.
  return pattern && pattern->isSeed(node - GridStep{uPatternIndent, vPatternIndent});
}

// --- tiles

TilePlace DividedSurface::placeOf(GridStep node, int tile) const {
  // Turns an index into the number of its line. For lines numbered 0, 1, 1000042, 2 the index 3
  // gives 2, and the index 5 gives 4.
  const auto numberOf = [&](int direction, int at) {  // lines beyond the surface count on from its last ones
    const std::vector<SpacingRule::Line>& lines = lines_[std::size_t(direction)];
    const int known = std::clamp(at, 0, int(lines.size()) - 1);
    return lines[std::size_t(known)].number + at - known;
  };
  return {numberOf(0, node.u), numberOf(1, node.v), tile};
}

// Where lines run together there are none.
DividedSurface::Ring DividedSurface::withoutShortSides(const Ring& flat) const {
  Ring rest;
  // Distances are taken on the surface, since corners that are apart in flat coordinates may meet
  // there. A square with two such corners is left as a triangle; with fewer than three corners
  // nothing remains.
  const auto isNear = [&](Vec2 a, Vec2 b) { return near(flat_->at(a).point, flat_->at(b).point, geo::kShortCurve); };
  for (const Vec2 p : flat)
    if (rest.empty() || !isNear(p, rest.back())) rest.push_back(p);
  while (rest.size() > 1 && isNear(rest.front(), rest.back())) rest.pop_back();
  return rest.size() < 3 ? Ring() : rest;
}

// None: it lies beside the surface, or only in part, and parts are not wanted.
std::optional<DividedSurface::Tile> DividedSurface::tileOver(const Ring& drawn) const {
  Tile tile;
  tile.flat = withoutShortSides(drawn);
  const FlatFace::Pieces pieces = tile.flat.empty() ? FlatFace::Pieces() : flat_->cut(tile.flat);
  const bool isWhole = pieces.beyond.empty();
  // A tile across the border is refused only if the border is to stay empty. If it is neither
  // Empty nor Partial, the tile is kept in full.
  if (pieces.on.empty() || (!isWhole && borderTile == BorderTile::Empty)) return {};
  // Pieces are filled just for tiles that are to be cut. Empty pieces therefore mean that the full
  // outline counts, on which cutAtBorder and getGeometry rely.
  if (!isWhole && borderTile == BorderTile::Partial) {
    for (const geo::Region& piece : pieces.on)
      eachRing(piece, [&](const geo::Ring& border) {
        Ring ring;
        for (const geo::Side& s : border) ring.push_back(s.at);
        if (ring = withoutShortSides(ring); !ring.empty()) tile.pieces.push_back(std::move(ring));
      });
    if (tile.pieces.empty()) return {};
  }
  Vec2 middle;
  // Averages the corners as drawn, including those that were dropped as too close together.
  for (const Vec2 p : drawn) middle = middle + p * (1.0 / double(drawn.size()));
  for (const Vec2 p : tile.flat) tile.corners.push_back(flat_->at(p).point);
  tile.out = flat_->at(middle).normal;
  // Makes the corners run counterclockwise as seen from outside. The first one stays first, so 0,
  // 1, 2, 3 becomes 0, 3, 2, 1. Both lists are reversed alike, so that equal indices still mean
  // the same corner.
  if (dot(geo::areaVector(tile.corners), tile.out) < 0) {
    std::reverse(tile.corners.begin() + 1, tile.corners.end());
    std::reverse(tile.flat.begin() + 1, tile.flat.end());
  }
  return tile;
}

void DividedSurface::layTiles(const TilePattern& pattern) const {
  const GridStep indent{uPatternIndent % 1000, vPatternIndent % 1000};
  // Starts before the first line, because the tiles of a seed outside the grid may still reach
  // onto the surface.
  for (int u = -kReach; u < getUGridlineNumber(); ++u)
    for (int v = -kReach; v < getVGridlineNumber() + kReach; ++v) {  // some patterns reach down
      if (!pattern.isSeed(GridStep{u, v} - indent)) continue;
      for (int number = 0; number < int(pattern.tiles.size()); ++number) {
        Ring flat;
        for (const GridStep corner : pattern.tiles[std::size_t(number)])
          flat.push_back(flatNode(GridStep{u, v} + corner));
        // Stored by line numbers, so that a tile is found under the same place after lines were
        // added elsewhere.
        if (auto tile = tileOver(flat)) tiles_[placeOf({u, v}, number)] = *std::move(tile);
      }
    }
}

// Old results are cleared even if the face is gone, so that nothing is read from a surface that no
// longer exists. Then the face is flattened, lines are laid on it and tiles on the lines; each
// step needs the one before.
void DividedSurface::regenerate(ADocument& document) const {
  const std::optional<geo::Located> at = faceOf(document, face);
  flat_.reset();
  lines_ = {};
  tiles_.clear();
  const TilePattern* pattern = at ? patternOf(*this) : nullptr;
  if (at) {
    flat_.emplace(flattened(*at));
    layLines(document);
    if (pattern) layTiles(*pattern);
  }
  std::vector<TilePlace> wanted;
  // Elements are wanted only if the type is a family symbol; a plain pattern just draws its tiles.
  // The pattern may be null here, but then there are no tiles and the loop does not use it.
  if (document.find<FamilySymbol>(typeId))
    for (const auto& [place, tile] : tiles_)  // what is drawn for an octagon fits none of the squares between
      if (pattern->tiles[std::size_t(place.tile)].size() == pattern->tiles[0].size()) wanted.push_back(place);
  const auto make = [&](const TilePlace& place) {
    const Edit<SurfaceTile> tile = document.add<SurfaceTile>();
    tile->surfaceId = id();
    tile->place = place;
    tile->typeId = typeId;
  };
  const std::vector<const SurfaceTile*> there = document.users<&SurfaceTile::surfaceId>(id());
  // The lines and tiles above are refreshed in any case, but elements are added or changed only
  // while the document may be modified.
  if (!document.isModifiable()) return;
  occupy(document, there, &SurfaceTile::place, std::move(wanted), make);
  // The users are asked for again, as the list from before does not hold tiles made since. Only
  // those that differ are edited.
  for (const SurfaceTile* tile : document.users<&SurfaceTile::surfaceId>(id()))
    if (tile->isFlipped != isComponentFlipped) document.edit(*tile)->isFlipped = isComponentFlipped;
}

// Null for a place without a tile, whereas getOut and cutAtBorder look it up with at, which
// throws.
const DividedSurface::Corners* DividedSurface::getCorners(const TilePlace& place) const {
  const auto found = tiles_.find(place);
  return found == tiles_.end() ? nullptr : &found->second.corners;
}
Vec DividedSurface::getOut(const TilePlace& place) const { return tiles_.at(place).out; }

// What lies beside the surface in and around the tile, out of it and into it: who cuts with that leaves the other sides
// of a panel as they are.
struct DividedSurface::Beyond {
  geo::SolidPtr solid;
  // Lies behind the tile by the reach given to findBeyond, with its normal pointing out of the
  // surface.
  geo::Frame plane;
  geo::Region area;  // of the solid, on that plane
};
// Cuts an area around the tile with the face and draws out each part that lies beside the face
// into a solid, to be subtracted from a panel.
std::vector<DividedSurface::Beyond> DividedSurface::findBeyond(const Tile& tile, double reach) const {
  Vec2 low = tile.flat[0], high = low;
  for (const Vec2 p : tile.flat)
    low = {std::min(low.u, p.u), std::min(low.v, p.v)}, high = {std::max(high.u, p.u), std::max(high.v, p.v)};
  const Vec2 middle = (low + high) * 0.5, size = high - low;
  // Twice as wide and high as the box around the tile: a tile from (0,0) to (2,1) gives (-1,-0.5)
  // to (3,1.5). The tools therefore reach past its sides and leave no rim there.
  const Ring around{middle - size, middle + Vec2{size.u, -size.v}, middle + size, middle + Vec2{-size.u, size.v}};
  const geo::Frame plane = geo::Frame::onNormal(flat_->at(middle).point - tile.out * reach, tile.out);
  std::vector<Beyond> all;
  for (geo::Region piece : flat_->cut(around).beyond) {
    std::vector<geo::Skin> sides;
    eachRing(piece, [&](geo::Ring& ring) {
      // Moves the outline from flat coordinates onto the plane. The piece is a copy, so it can be
      // changed in place.
      for (geo::Side& s : ring) s.at = plane.in(flat_->at(s.at).point);
    });
    const bool isTurned = geo::area(piece.outer) < 0;
    eachRing(piece, [&](geo::Ring& ring) {
      // Dropping onto the plane can reverse the sense of the outline. It is put right before the
      // sides are made, since those are built from the order of the corners.
      if (isTurned) std::reverse(ring.begin(), ring.end());
      for (std::size_t i = 0; i < ring.size(); ++i) {
        const Vec from = plane.at(ring[i].at), to = plane.at(ring[(i + 1) % ring.size()].at);
        // The label is the index of the side's skin in sides. It runs on from ring to ring, so
        // holes get skins of their own.
        ring[i].label = int(sides.size());
        sides.push_back({{id(), ring[i].label + 1, 0, geo::Role::side}, geo::sweptBy(from, to, tile.out)});
      }
    });
    // From the plane behind the tile to equally far in front of it.
    const Vec up = tile.out * (2 * reach);
    // The first cap takes -y, so that its normal points away from the body, opposite to that of
    // the second cap.
    const geo::SolidPtr solid = drawOut({&piece, 1},
                                        {{id(), 0, 0, geo::Role::start}, {plane.origin, plane.x, -plane.y}},
                                        {{id(), 0, 0, geo::Role::end}, {plane.origin + up, plane.x, plane.y}}, sides,
                                        [&](Vec2 at, std::vector<Vec>& way) {
                                          way.push_back(plane.at(at));
                                          way.push_back(way[0] + up);
                                        });
    all.push_back({solid, plane, std::move(piece)});
  }
  return all;
}

// Goes through a representation and takes the tools away from what it holds, nested instances
// included. The placement leads from its own coordinates to the model, where the tools are kept,
// so they are brought back by the inverse at each level.
geo::RepPtr DividedSurface::without(const std::vector<Beyond>& beyond, const geo::Rep& whole, const geo::Trf& placed) {
  const geo::Trf back = *placed.inverse();
  std::vector<geo::SolidPtr> tools;
  for (const Beyond& b : beyond) tools.push_back(b.solid->transformed(back));
  // Looks along the normal of the plane: how far a point lies in front of or behind the tile does
  // not matter.
  const auto isBeyond = [&](Vec p) {
    return std::any_of(beyond.begin(), beyond.end(),
                       [&](const Beyond& b) { return contains(b.area, b.plane.in(placed.point(p))); });
  };
  const auto drawRest = [&](const geo::Node& drawn, std::vector<geo::Node>& rest) {  // of a line
    const auto& curve = std::get<geo::Curve>(drawn.shape);
    // Splits the curve wherever it meets a face of a tool, then judges each stretch by its middle.
    // For a curve from 0 to 10 that goes beyond at 4, the ends are 0, 4 and 10: the stretch with
    // its middle at 2 stays, the one with its middle at 7 goes.
    std::vector<double> ends{curve.start(), curve.end()};
    for (const geo::SolidPtr& tool : tools)
      for (int face = 0; face < tool->faces(); ++face)
        for (const geo::Hit& hit : tool->hits(face, curve)) ends.push_back(hit.parameter);
    std::sort(ends.begin(), ends.end());
    for (std::size_t i = 1; i < ends.size(); ++i) {
      const double from = ends[i - 1], to = ends[i];
      if (distance(curve.at(from).point, curve.at(to).point) <= geo::kShortCurve ||
          isBeyond(curve.at((from + to) / 2).point))
        continue;
      // The whole node is copied before its shape is replaced, so each stretch keeps the other
      // properties of the line.
      rest.push_back(drawn);
      rest.back().shape = curve.bound(from, to);
    }
  };
  geo::Rep rest{.nodes = {}, .voids = whole.voids};
  for (const geo::Node& n : whole.symbols)
    if (std::holds_alternative<geo::Curve>(n.shape)) drawRest(n, rest.symbols);
    else rest.symbols.push_back(n);
  for (geo::Node n : whole.nodes) {
    if (std::holds_alternative<geo::Curve>(n.shape)) {
      drawRest(n, rest.nodes);
      continue;
    }
    // The nested placement is applied first and the outer one after it, hence the order of the
    // product.
    if (auto* instance = std::get_if<geo::Instance>(&n.shape))
      instance->rep = without(beyond, *instance->rep, placed * instance->trf);
    if (auto* solid = std::get_if<geo::SolidPtr>(&n.shape)) {
      *solid = geo::combine(**solid, tools, geo::Combine::subtract);
      // A solid that lay wholly beyond the border has no faces left and is dropped.
      if ((*solid)->faces() == 0) continue;
    }
    rest.nodes.push_back(std::move(n));
  }
  return std::make_shared<const geo::Rep>(std::move(rest));
}
geo::RepPtr DividedSurface::cutAtBorder(const TilePlace& place, const geo::RepPtr& whole,
                                        const geo::Trf& placed) const {
  const Tile& tile = tiles_.at(place);
  // A tile with no pieces is either whole or meant to overhang, so its panel is returned as it is,
  // still shared with others.
  if (!whole || tile.pieces.empty()) return whole;
  geo::Extent box;
  box.add(*whole, placed);
  // A corner of the tile is added so that the box spans from the tile to the farthest part of the
  // panel, even if the panel stands off the surface. The diagonal plus 1 then reaches past it on
  // both sides.
  box.add(tile.corners[0]);
  return without(findBeyond(tile, 1 + distance(box.min, box.max)), *whole, placed);
}

// Compares places by line number. The id is invalid if no panel stands there, as with a plain
// pattern.
ElementId DividedSurface::getTileInstanceId(GridStep node, int tile) const {
  requireNode(node);
  const TilePlace place = placeOf(node, tile);
  for (const SurfaceTile* t : document().users<&SurfaceTile::surfaceId>(id()))
    if (t->place == place) return t->id();
  return {};
}

// The corners lie in x and z, as seen along y, or close to that: then it is folded. Half of its thickness lies on each
// side of them.
geo::RepPtr DividedSurface::getPanel(const Corners& corners, double thickness) const {
  // Thickness and corners are rounded to steps of kNear, so panels that differ by less can share
  // one representation. The map holds weak pointers: a shape lives only as long as somebody uses
  // it, and is made anew afterwards.
  std::vector<std::int64_t> key{std::llround(thickness / geo::kNear)};
  for (const Vec p : corners)
    for (const double x : {p.x, p.y, p.z}) key.push_back(std::llround(x / geo::kNear));
  std::weak_ptr<const geo::Rep>& known = panels_[key];
  if (geo::RepPtr rep = known.lock()) return rep;
  const int count = int(corners.size());
  bool isFlat = true;
  geo::Ring outline;
  for (const Vec p : corners) {
    // The corners are flat if they agree in y; then one polygon will do for each side.
    isFlat = isFlat && std::abs(p.y - corners[0].y) <= geo::kNear;
    outline.push_back({{p.x, p.z}});
  }
  std::vector<int> around(corners.size());
  std::iota(around.begin(), around.end(), 0);
  // Only the order of walking is reversed. The indices still name the corners as given, which the
  // later steps rely on.
  if (geo::area(outline) < 0) std::reverse(around.begin(), around.end());  // of a mirrored one
  std::vector<Vec2> plan;
  for (const geo::Side& s : outline) plan.push_back(s.at);
  std::vector<std::vector<int>> pieces;
  if (isFlat) pieces.push_back(around);
  else
    for (const auto& [a, b, c] : geo::foldsOf(plan, {around})) pieces.push_back({a, b, c});
  geo::PlanarBuilder solid;
  std::vector<Vec> at;
  // The corners at -y come first, those at +y after them in the same order, so index i and i +
  // count lie opposite each other: 1 and 5 for a panel with four corners. They go to the builder
  // in this order, too, because the faces name them by index.
  for (const double side : {-0.5, 0.5})
    for (const Vec p : corners) at.push_back(p + Vec{0, thickness * side, 0}), solid.corner(at.back());
  int number = 0;
  const auto face = [&](const std::vector<int>& ring, geo::Role role) {
    const auto corner = [&](std::size_t i) { return at[std::size_t(ring[i % ring.size()])]; };
    Vec out;
    // Sums the cross products of a fan from the first corner. The order of the ring alone decides
    // to which side the face looks.
    for (std::size_t i = 2; i < ring.size(); ++i) out += cross(corner(i - 1) - corner(0), corner(i) - corner(0));
    const Vec x = unit(corner(1) - corner(0)), z = unit(out);
    solid.face({{}, ++number, 0, role}, {corner(0), x, cross(z, x)}, ring);
  };
  // A ring that runs counterclockwise in x and z looks along -y, which is outwards for the first
  // set of corners. For the opposite set it is reversed so that it looks along +y.
  for (std::vector<int> piece : pieces) {
    face(piece, geo::Role::front);
    std::reverse(piece.begin(), piece.end());
    for (int& corner : piece) corner += count;
    face(piece, geo::Role::back);
  }
  for (int i = 0; i < count; ++i) {
    const int from = around[std::size_t(i)], to = around[std::size_t((i + 1) % count)];
    // Runs along each edge in the opposite direction to the front and back faces that share it, as
    // a closed body needs.
    face({count + from, count + to, to, from}, geo::Role::side);
  }
  const geo::RepPtr made = std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{solid.finish()}}});
  known = made;
  return made;
}

// --- what references lead to. Names hold the numbers of lines, so they last while the grid grows.

static geo::Origin nodeName(const TilePlace& p) { return {{}, p.u, p.v, geo::Role::start}; }
// Two segments start at a node, so u is doubled: for u = 3 the one along u is 6 and the one along
// v is 7.
static geo::Origin segmentName(const TilePlace& p, bool isAlongV) {
  return {{}, 2 * p.u + isAlongV, p.v, geo::Role::curve};
}
// Doubled like the segments, so at u = 3 tile 0 gives 6 and tile 1 gives 7; the role sets them
// apart from segments with the same numbers.
static geo::Origin tileName(const TilePlace& p) { return {{}, 2 * p.u + p.tile, p.v, geo::Role::front}; }

// A node that the grid lacks throws, while one that lies outside the face gives none.
std::optional<geo::Reference> DividedSurface::referToNode(GridStep node) const {
  if (getNodeLocation(node) == GridNodeLocation::Exterior) return {};
  return geo::Reference{{id()}, geo::Name{nodeName(placeOf(node, 0)), {}, {}}};
}
std::optional<geo::Reference> DividedSurface::referToSegment(GridStep node, GridSegmentDirection direction) const {
  using enum GridSegmentDirection;
  const bool isAlongV = direction == PositiveV || direction == NegativeV;
  const GridStep step = isAlongV ? GridStep{0, 1} : GridStep{1, 0};
  const bool isBack = direction == NegativeU || direction == NegativeV;
  // A segment is named after its lower end, so it has one name from whichever end it is asked for:
  // node (3,2) towards negative u gives the same as (2,2) towards positive u.
  const GridStep from = isBack ? node - step : node, to = isBack ? node : node + step;
  requireNode(node);
  // The node asked for must exist, but the one at the other end may be missing at the rim of the
  // grid; then there is no segment.
  for (const GridStep end : {from, to})
    if (!hasNode(end) || getNodeLocation(end) == GridNodeLocation::Exterior) return {};
  return geo::Reference{{id()}, geo::Name{segmentName(placeOf(from, 0), isAlongV), {}, {}}};
}
std::optional<geo::Reference> DividedSurface::referToTile(GridStep node, int tile) const {
  requireNode(node);
  const TilePlace place = placeOf(node, tile);
  if (!getCorners(place)) return {};
  return referToTile(place);
}
// Does not check that there is such a tile; the version that takes a node does.
geo::Reference DividedSurface::referToTile(const TilePlace& place) const {
  return {{id()}, geo::Name{tileName(place), {}, {}}};
}

// A stretch of a line as it runs on the surface.
static geo::Curve segmentBetween(const FlatFace& flat, Vec2 from, Vec2 to) {
  const Vec a = flat.at(from).point, b = flat.at(to).point, middle = flat.at((from + to) * 0.5).point;
  const Vec way = b - a;
  // Both sides hold the length of the chord, so this compares the rise of the middle with 1e-4 of
  // that length: a chord of 2 counts as straight up to a rise of 0.0002. Otherwise an arc is laid
  // through the three points.
  const bool isStraight = length(cross(way, middle - a)) <= 1e-4 * dot(way, way);
  return isStraight ? geo::Curve::line(a, b) : geo::Curve::arc(a, b, middle);
}

// Nodes, segments and tiles get the same names that the referTo methods hand out, so that those
// references can be found here.
geo::RepPtr DividedSurface::getGeometry() const {
  const auto rep = std::make_shared<geo::Rep>();
  if (!flat_) return rep;
  // Asks hasNode first, because the neighbor of a node on the last line is no node of the grid.
  const auto isOn = [&](GridStep n) { return hasNode(n) && flat_->locate(flatNode(n)) != GridNodeLocation::Exterior; };
  for (int u = 0; u < getUGridlineNumber(); ++u)
    for (int v = 0; v < getVGridlineNumber(); ++v) {
      const GridStep node{u, v};
      if (!isOn(node)) continue;
      const TilePlace place = placeOf(node, 0);
      const Vec2 at = flatNode(node);
      rep->nodes.push_back({.shape = flat_->at(at).point, .origin = nodeName(place), .visible = false});
      // Only the segments towards higher lines are drawn from a node, so none is drawn twice.
      for (const bool isAlongV : {false, true}) {
        const GridStep next = node + (isAlongV ? GridStep{0, 1} : GridStep{1, 0});
        // Where lines run together the segment would have no length and is left out.
        if (isOn(next) && !near(flat_->at(at).point, flat_->at(flatNode(next)).point, geo::kShortCurve))
          rep->nodes.push_back({.shape = segmentBetween(*flat_, at, flatNode(next)),
                                .origin = segmentName(place, isAlongV),
                                .visible = tiles_.empty()});  // a pattern takes the place of the grid
      }
    }
  for (const auto& [place, tile] : tiles_) {
    geo::PolyCurve outline;
    const auto draw = [&](const Ring& ring) {
      for (const auto& [from, to] : sidesOf(ring)) outline.curves.push_back(segmentBetween(*flat_, from, to));
    };
    // A tile cut by the border is outlined by its pieces, each ring on its own, instead of by its
    // full shape.
    if (tile.pieces.empty()) draw(tile.flat);
    else std::for_each(tile.pieces.begin(), tile.pieces.end(), draw);
    rep->nodes.push_back({.shape = std::move(outline), .origin = tileName(place)});
  }
  return rep;
}

}  // namespace Vantrel::Engine
