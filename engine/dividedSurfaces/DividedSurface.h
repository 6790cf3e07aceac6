// A face with a grid on it, and the tiles that repeat over the grid. Its type is a pattern, whose tiles are only drawn,
// or a panel of a family: then an instance stands in each place.
#pragma once
#include <map>
#include "engine/dividedSurfaces/FlatFace.h"
#include "engine/dividedSurfaces/SpacingRule.h"
#include "engine/dividedSurfaces/TilePattern.h"
#include "engine/geometry/name.h"
#include "engine/placement/Oriented.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class FamilySymbol;
using Tarsil::DB::BorderTile, Tarsil::DB::ComponentRotation, Tarsil::DB::GridSegmentDirection;

struct TilePlace {  // the numbers of the lines that cross in its seed node, and its own number there
  int u = 0, v = 0, tile = 0;
  static constexpr auto members() { return std::tuple(&TilePlace::u, &TilePlace::v, &TilePlace::tile); }
  friend auto operator<=>(const TilePlace&, const TilePlace&) = default;
};

class DividedSurface : public ElementClass<DividedSurface, Element>, public Oriented {
public:
  FIELD(geo::Reference, face, {}, Link::PartOf);
  FIELD(SpacingRule, uRule);
  FIELD(SpacingRule, vRule);
  FIELD(double, allGridRotation);
  FIELD(BorderTile, borderTile, BorderTile::Partial);
  FIELD(int, uPatternIndent);
  FIELD(int, vPatternIndent);
  FIELD(ComponentRotation, componentRotation);
  FIELD(bool, isComponentMirrored);
  FIELD(bool, isComponentFlipped);
  // Levels, grids and reference planes: where they cross the surface, it has more lines.
  FIELD(kvx::set<ElementId>, intersectionIds, {}, Link::Uses);
  // The ways of u and v in the middle of the face, when it was divided and wherever it has gone since. A face that is
  // made anew in a mirror may count from its other side: the grid does not.
  FIELD(XYZ, uWay, {}, Placed::Direction);
  FIELD(XYZ, vWay, {}, Placed::Direction);
  FIELD(bool, isMirrored);

  static ElementId create(ADocument& document, const geo::Reference& face);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_DividedSurface; }
  bool canBeMoved() const override { return false; }
  void turn(const geo::Trf& by) override { transform(by), isMirrored ^= by.mirrors(); }
  bool canBeIntersectionElement(ElementId id) const;

  // Nodes are named by the numbers of the lines that cross there, from 0.
  int getUGridlineNumber() const { return int(lines_[0].size()); }
  int getVGridlineNumber() const { return int(lines_[1].size()); }
  geo::Vec2 getNodeUV(GridStep node) const;
  GridNodeLocation getNodeLocation(GridStep node) const;
  bool isSeedNode(GridStep node) const;
  // None: there is nothing.
  std::optional<geo::Reference> referToNode(GridStep node) const;
  std::optional<geo::Reference> referToSegment(GridStep node, GridSegmentDirection direction) const;
  std::optional<geo::Reference> referToTile(GridStep node, int tile) const;
  geo::Reference referToTile(const TilePlace& place) const;
  ElementId getTileInstanceId(GridStep node, int tile) const;

  using Corners = std::vector<geo::Vec>;
  // Counterclockwise seen from outside; null: no tile. At the border, as if the surface went on.
  const Corners* getCorners(const TilePlace& place) const;
  geo::Vec getOut(const TilePlace& place) const;  // of the surface, at the tile's middle
  // What is left of a shape that stands in the tile, placed so, where the surface ends.
  geo::RepPtr cutAtBorder(const TilePlace& place, const geo::RepPtr& whole, const geo::Trf& placed) const;
  geo::RepPtr getPanel(const Corners& corners, double thickness) const;  // equal ones are one shape
  geo::RepPtr getGeometry() const override;                              // lines, nodes and the outlines of tiles
  void regenerate(ADocument& document) const override;
private:
  using Ring = std::vector<geo::Vec2>;  // on the flattened surface
  struct Tile {
    Corners corners;
    Ring flat;  // the same
    geo::Vec out;
    std::vector<Ring> pieces;  // of what is cut at the border, with their holes; none: it is whole
  };
  bool hasNode(GridStep node) const;
  void requireNode(GridStep node) const;
  double lineAt(int direction, int number) const;  // beyond the surface, too
  geo::Vec2 flatNode(GridStep node) const;
  TilePlace placeOf(GridStep node, int tile) const;
  FlatFace flattened(const geo::Located& at) const;
  void layLines(ADocument& document) const;
  void layTiles(const TilePattern& pattern) const;
  Ring withoutShortSides(const Ring& flat) const;
  std::optional<Tile> tileOver(const Ring& flat) const;
  struct Beyond;
  std::vector<Beyond> findBeyond(const Tile& tile, double reach) const;
  static geo::RepPtr without(const std::vector<Beyond>& beyond, const geo::Rep& whole, const geo::Trf& placed);

  mutable std::optional<FlatFace> flat_;  // none: the face is gone
  mutable std::array<std::vector<SpacingRule::Line>, 2> lines_;
  mutable std::map<TilePlace, Tile> tiles_;
  mutable std::map<std::vector<std::int64_t>, std::weak_ptr<const geo::Rep>> panels_;
};

// The surfaces that lie on an element's faces.
std::vector<const DividedSurface*> getDividedSurfacesOn(const Element& host);

}  // namespace Vantrel::Engine
