// The grid of a curtain wall, as its panels and bars show it on their face: u along it, v up.
#pragma once
#include <span>
#include "engine/curtains/GridFace.h"
#include "engine/ifcfile/IFCSource.h"
#include "engine/ifcfile/regions.h"

namespace Vantrel::Engine {

struct CurtainPart {
  enum Kind { Panel, Wall, Bar, Insert };  // inserts are doors and windows: some are open
  IFCAnyHandle product;
  Kind kind;
  IFCBody body;
  bool isFlat() const { return kind == Panel || kind == Wall; }              // it lies as its cell does
  bool standsBetweenBars() const { return kind == Wall || kind == Insert; }  // panels reach into them
};

// --- curtainParts.cpp
std::vector<CurtainPart> curtainPartsOf(IFCSource& from, const IFCAnyHandle& product);
bool haveBars(const std::vector<CurtainPart>& parts);  // most of them
// Through the middle of its glass, or of its bars, where it has none; x is level, and leads to the right.
geo::Frame uprightPlaneOf(std::span<const CurtainPart> parts);

// The arc at height 0 on which its panels stand, each on a chord, or that they follow; it goes on at both ends. None:
// they stand in a plane, or in no order.
std::optional<geo::Curve> bendBehind(std::span<const CurtainPart> parts);  // curtainBends.cpp

struct CurtainMeasures {  // of a panel or a bar, in the axes of its place in the grid
  static constexpr double kSame = 0.004;
  double before = 0, behind = 0;  // so far a bar reaches from its line
  double thickness = 0, offset = 0;
  bool isRound = false;
  bool isLike(const CurtainMeasures& o) const {
    const auto isSame = [](double a, double b) { return std::abs(a - b) < kSame; };
    return isRound == o.isRound && isSame(before, o.before) && isSame(behind, o.behind) &&
           isSame(thickness, o.thickness) && isSame(offset, o.offset);
  }
};

class CurtainPlan {
public:
  struct Shown {
    const CurtainPart* part;
    std::vector<geo::Region> front{};  // of all but bars
    geo::Vec2 low, high;               // the box around it; of a bar, the ends of its middle line
    double half = 0;                   // of the width of a bar
    bool isOnBorder = false;           // a bar
    geo::Vec2 getMiddle() const { return (low + high) * 0.5; }
  };
  struct Lines {
    double angle = 0;  // by which they are turned, counterclockwise
    std::vector<double> places{};
    Interval border{};  // on which upright or level ones lie
  };
  using Parts = std::vector<const CurtainPart*>;
  CurtainPlan(const Parts& parts, const GridFace& face);  // which has an area, when all but its lines is known
  const std::vector<Shown>& getShown() const { return shown_; }
  // Of its glass, where that ends elsewhere than at lines. None: it does not.
  std::vector<geo::Region> getOutline() const;
  const Lines& lines(bool isU) const { return isU ? u_ : v_; }

private:
  struct Side {  // of a panel
    geo::Vec2 from, to;
  };
  bool isCut() const;
  struct Mark {  // where panels end
    double at;
    double before = 0, behind = 0;  // how long their sides are, of those that lie before it and behind it
    bool isSeam() const { return before > 0 && behind > 0; }
  };
  std::vector<Mark> marksAlong(const GridDirection& way) const;
  struct Bar {  // that stands on a line, or on the border
    double at, half;
    double from, to;  // along it
    bool isOnBorder;
  };
  std::vector<Bar> barsAlong(const GridDirection& way) const;
  std::vector<double> placesAlong(const GridDirection& way, const GridDirection& others) const;
  double angleOf(bool isU) const;
  Interval borderAround(std::span<const double> places, const GridDirection& way) const;
  Lines linesOf(bool isU, const GridFace& face) const;

  std::vector<Shown> shown_;
  std::vector<Side> sides_;
  Lines u_, v_;
};

}  // namespace Vantrel::Engine
