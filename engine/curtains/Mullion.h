// A bar on a grid line or on the border of the grid, from one crossing line to the next.
#pragma once
#include "engine/curtains/GridInstance.h"

namespace Vantrel::Engine {

class SysMullionFamSym;

class Mullion : public ElementClass<Mullion, GridInstance> {
public:
  FIELD(Edge, edge, {}, {Link::Uses, Own::InEachPlace});
  // Bits 1 and 2: what somebody has said of that end. Otherwise the host's type says who goes through.
  FIELD(int, joined);  // it goes through there
  FIELD(int, broken);  // it stops there

  double getLength() const;                            // of its bars, without the openings between them
  std::optional<geo::Curve> getLocationCurve() const;  // none: nothing is left of its place
  bool isShorterThan(double length) const;             // from crossing to crossing
  std::vector<geo::Vec> getOutline() const;            // there, on the face; empty: nothing is left of its place
  std::optional<int> getWallEnd() const;               // at which it stands, if it can share a corner there
  bool sharesCorner() const;                           // with the bar of another face
  void join(bool through);                             // with the next ones on its line
  geo::Trf getTrf() const override;                    // x across, y out of the grid, z along
  ElementId getRuledTypeId() const override;
  std::span<const Check> getChecks() const override;
  void regenerate(ADocument& document) const override;
  static void properties(Properties<Mullion>& p);
protected:
  SymbolShapePtr fitShape(const FamilySymbol& type, const ParameterValues& own) const override;
private:
  struct Axis {
    geo::Vec from, to, out;
    geo::Vec end(int number) const { return number ? to : from; }
  };
  struct Bar : geo::Interval {          // along that
    double fromSlant = 0, toSlant = 0;  // how much further its ends lie for each foot across
  };
  struct Meeting {  // at one end
    struct Other {
      const Mullion* mullion;
      int end;  // of that one
    };
    std::vector<Other> others{};  // that run another way
    bool goesOn = false;          // there is a next one on its own line
    double passing = 0;           // half the width of a bar that neither ends there nor is crossed
  };
  std::optional<Axis> getAxis() const;  // from crossing to crossing
  Bar getReach(const Axis& own) const;  // between the mullions that go through at its ends
  std::vector<Bar> getBars() const;     // one on each side of an opening
  Meeting meetingAt(int end, const Axis& own) const;
  void meet(Meeting& meeting, int end, const Axis& own, const Mullion& other) const;
  void meetNextPiece(Meeting& meeting, int end, const Axis& own, ElementId row) const;
  bool goesThrough(int end, const Meeting::Other& other) const;
  double getHalfWidth() const;
  bool isOnBorder() const { return edge.border != Edge::Inner && !joinsWalls(); }
  bool joinsWalls() const;  // of one front: it stands between them, as within one wall
  std::optional<geo::Frame> getCornerPlane(const Axis& axis) const;  // none: it shares no corner
  // Seen along its line, where it shares a corner.
  std::optional<geo::Region> getCornerProfile(const Axis& axis, const SysMullionFamSym& type) const;
};

}  // namespace Vantrel::Engine
