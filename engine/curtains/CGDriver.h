// The grid of a curtain wall, of a curtain roof or of one face of a curtain system. It says which cells there are;
// where its lines lie, they know themselves. So a line that moves concerns the panels beside it and nobody else.
#pragma once
#include "engine/curtains/CurtainRules.h"
#include "engine/curtains/GridBorder.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/name.h"
#include "engine/placement/Oriented.h"
#include "engine/repeats/Alike.h"

namespace Vantrel::Engine {

class CurtainGridLine;
class CurtainPanel;
class ElementType;
class Mullion;
class WallPanel;

// Parallel lines of a grid, from its lower or left border on.
struct GridLines {
  Arr<ElementId> order;
  kvx::set<int> laid;  // by the type's rule, last time: what is gone since, hands took away
  Crossings gaps;      // segments that are removed
  CurtainGridAlignType justification = CurtainGridAlignType::Beginning;
  double offset = 0;
  static constexpr auto members() {
    return std::tuple(&GridLines::order, &GridLines::laid, &GridLines::gaps, &GridLines::justification,
                      &GridLines::offset);
  }
  bool isFitLike(const GridLines& other) const {
    return gaps == other.gaps && justification == other.justification && offset == other.offset;
  }
  bool isPossible() const { return std::abs(offset) <= geo::kLongest + geo::kEqual; }
};

class CGDriver : public ElementClass<CGDriver, InternalElement>, public Alike, public Oriented {
public:
  FIELD(ElementId, hostId, {}, Link::PartOf);
  FIELD(geo::Reference, reference, {}, Link::Follows);       // to a face of another element; none: its host has one
  FIELD(GridLines, u, {}, {Link::Needs, Concerns::Nobody});  // that run along the face
  FIELD(GridLines, v, {}, {Link::Needs, Concerns::Nobody});  // upright ones
  FIELD(double, uAngle);                                     // by which they are turned, counterclockwise
  FIELD(double, vAngle);
  // What the host's type has asked for last. Panels and mullions of another type were chosen by hand.
  FIELD(Furniture, served, {}, {Link::Remarks, Concerns::Nobody});
  // Where something could stand the last time. What is empty there now, hands have emptied; all other places are new.
  FIELD(Arr<KnownSide>, sides, {}, {Link::Needs, Concerns::Nobody});
  FIELD(Crossings, vacant, {}, {Link::Needs, Concerns::Nobody});  // not in these cells, by u lines
  FIELD(Crossings, bare, {}, {Link::Needs, Concerns::Nobody});    // nor on these pieces of lines
  FIELD(kvx::set<ElementId>, besideIds, {}, Link::Uses);          // the openings in its face
  FIELD(XYZ, heading, XYZ(1, 0, 0), Placed::Direction);           // of its u lines, on a level face of a solid
  FIELD(bool, isMirrored);                                        // there, it counts from the other side

  // A system goes along when all do on whose faces it lies.
  void eachCompanion(FunctionRef<void(ElementId)> f) const override { f(hostId); }
  bool comesAlong(FunctionRef<bool(ElementId)> goes) const override;

  bool canBeMoved() const override { return false; }
  void turn(const geo::Trf& by) override { transform(by), isMirrored ^= by.mirrors(); }

  static std::vector<const CGDriver*> gridsOf(const Element& host);
  static const CGDriver& get(const Element& host, int index);  // refuses hosts that have none

  const CurtainRules* getRules() const;
  const GridLines& lines(bool isU) const { return isU ? u : v; }
  GridLines& write(bool isU) const;
  const GridFace& getFace() const { return face_; }
  GridDirection getDirection(bool isU) const { return GridDirection::of(isU, isU ? uAngle : vAngle); }
  // Over which the lines are spread.
  geo::Interval getSpan(bool isU) const { return face_.across(getDirection(isU).normal); }
  bool isUpright() const { return uAngle == 0 && vAngle == 0 && face_.isWhole(); }

  std::vector<geo::Region> areaOf(const Cell& cell) const;  // on its face; none: it lies beside that
  using Ends = std::array<geo::Vec2, 2>;
  std::vector<Ends> piecesOf(const Edge& edge) const;  // in order; openings lie between them
  std::optional<Ends> endsOf(const Edge& edge) const;  // of all its pieces
  geo::Curve curveBetween(geo::Vec2 from, geo::Vec2 to) const;
  std::vector<Cell> getCells() const;                                    // of all lines, as if no segment were removed
  std::optional<Cell> findCell(ElementId uLine, ElementId vLine) const;  // none: these are not its lines
  std::vector<Edge> getEdges() const;                                    // without removed segments
  std::vector<Edge> getEdgesOf(const CurtainGridLine& line) const;       // with them, in their order

  std::vector<const CurtainPanel*> getPanels() const;
  std::vector<const WallPanel*> getWalls() const;  // that stand in cells
  std::vector<const Mullion*> getMullions() const;
  const CurtainPanel* getPanel(ElementId uLine, ElementId vLine) const;  // null: its cell is part of another one's
  ElementId lineBefore(bool isU, geo::Vec2 place) const;
  Arr<ElementId> barsAround(const Cell& cell) const;  // the mullions on its border, ascending

  ElementId addLine(bool isU, geo::Vec point, bool oneSegmentOnly) const;
  void changeSegment(const CurtainGridLine& line, geo::Vec point, bool remove) const;
  std::vector<ElementId> addMullions(const CurtainGridLine& line, geo::Vec point, ElementId typeId,
                                     bool oneSegmentOnly) const;
  // What fills a cell gets another type. It keeps its id, unless a wall takes the place of a panel, or a panel that of
  // a wall. Invalid: it stands in no cell here, or nothing of that type can.
  ElementId exchange(const Element& filling, const ElementType& type) const;
  // Of something that stands here. Not when somebody else has taken a line away at the same time: then the grid finds
  // it another place, or has none for it.
  bool isPlaced(const auto& place) const {
    if (!place.isComplete() && document().isModifiable()) *document().edit(*this);
    return place.isComplete();
  }
  // What stands between the mullions around its cell names them: so it hears of their widths.
  void nameBars(const auto& filling, bool isBetween) const {
    if (!document().isModifiable()) return;
    const Arr<ElementId> now = isBetween ? barsAround(filling.cell) : Arr<ElementId>();
    if (!(now == filling.barIds)) document().edit(filling)->barIds = now;
  }
  bool isLike(const Element& state) const override;  // in its removed segments, and how its layout is shifted
  void becomeLike(const Element& state) const override;
  std::span<const Check> getChecks() const override;
  void regenerate(ADocument& document) const override;
private:
  mutable GridFace face_;
  std::vector<const CurtainGridLine*> getLines(bool isU) const;
  HalfPlane limitOf(ElementId line, bool isU, double side) const;
  std::vector<Edge> getBorder() const;
  void settleOnFace(ADocument& document) const;
  bool hasHandiwork() const;
  void takeInLines(ADocument& document) const;
  void layLines(ADocument& document, bool isU, const LineLayout& rule) const;
  void tellOfLines(ADocument& document, bool isU, const std::vector<const CurtainGridLine*>& kept,
                   const std::vector<ElementId>& gone) const;
  // furnishGrid.cpp
  std::vector<Cell> getMergedCells() const;
  void fillCells(ADocument& document, const Furniture& furniture) const;
  void tellOfOpenings(ADocument& document, const Crossings& none) const;  // that have taken whole panels
  void leaveWalls(ADocument& document, std::vector<Cell>& cells) const;
  bool isNew(ElementId line) const;
  bool isNew(const Cell& cell) const { return isNew(cell.u) || isNew(cell.v) || has(vacant, cell.u, cell.v); }
  bool isNew(const Edge& edge) const;
  template<auto place, class Places> void fill(ADocument& document, Places wanted, const Furniture& furniture) const;
  template<class E> std::vector<const E*> standing() const;
  void placeBars(ADocument& document, const Furniture& furniture) const;
  std::vector<const Element*> getFramed() const;  // doors and walls, which stand between mullions
  void noteBars(const std::vector<const Element*>& framed) const;
  void furnish(ADocument& document, const Furniture& furniture) const;
};

}  // namespace Vantrel::Engine
