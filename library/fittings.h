// How fittings are drawn, for ducts, pipes, trays and conduits alike. Their instances have sizes and angles of their
// own: so one family serves all runs of a shape.
#pragma once
#include <map>
#include "library/Draft.h"

namespace library {

enum class Carries { Air, Water, Cables };
enum class Bottom { None, Rungs, Sheet };  // of trays, which are open above

// What goes through a fitting: where it is round it has a radius, else a width and a height.
struct Section {
  Carries carries;
  ConnectorProfileType shape;
  Bottom bottom = Bottom::None;
  bool isRound() const { return shape == ConnectorProfileType::RoundProfile; }
  bool isTray() const { return bottom != Bottom::None; }
};
inline constexpr auto Round = ConnectorProfileType::RoundProfile, Angular = ConnectorProfileType::RectProfile,
                      Oval = ConnectorProfileType::OvalProfile;

class Fitting {
  Draft& d;
  const Section section_;
  const Draft::Parameter cover_;
  struct Sizes {  // of one of its ways, and of the body around that: insulation is a thicker one
    ConnectorProfileType shape;
    Draft::Parameter radius, width, height, bodyRadius, bodyWidth, bodyHeight, straight;  // the last of ovals
    bool isRound() const { return shape == ConnectorProfileType::RoundProfile; }
  };
  struct Sides {  // planes that stay as far apart as the sizes say
    Draft::Plane near, far, bottom, top;
    Draft::Plane nearSheet, farSheet, sheet, rung;  // of trays: the inner sides of what they consist of
  };
  std::map<std::string, Sides> sides_;  // by the names of their ways
  Sizes sizes(const char* prefix, double inches, double millimetres) {
    return sizes(prefix, inches, millimetres, section_.shape);
  }
  Sizes sizes(const char* prefix, double inches, double millimetres, ConnectorProfileType shape);
  const Sides& sides(const XYZ& way, const Sizes& own, const char* name);
  Ref<CurveArrArray> profile(const XYZ& way, const Sizes& own, const char* name);
  void hold(const Ref<Sketch>& profile, const Sizes& own);
  Ref<Extrusion> arm(const XYZ& way, const Sizes& own, const char* name, const Draft::Parameter& back,
                     const Draft::Parameter& ahead);
  Ref<Element> connect(const Ref<Element>& form, const XYZ& out, const Sizes& own, double loss);
  Ref<Extrusion> branch(const Sizes& own, const Draft::Parameter& angle, bool isBothWays);
  void junction(PartType part);
  void finish(PartType part);

  // What trays consist of, in place of a body.
  using Corners = std::array<Draft::Plane, 4>;  // the near and the far side, below and above
  std::vector<Corners> trayParts(const Sides& s) const;
  void bar(const XYZ& way, const Corners& corners, const Draft::Parameter& from, const Draft::Parameter& to);
  void rung(const XYZ& way, const Sides& s, const std::string& place);
  void tray(const XYZ& way, const Sides& s, const Draft::Parameter& from, const Draft::Parameter& to);
  void trayJunction(const Sizes& main, const Sizes& branch, const Draft::Parameter& angle, bool isBothWays);
  int rungs_ = 0;
public:
  Fitting(Draft& draft, Section section) : d(draft), section_(section), cover_(d.ownLength("Cover", 0, 0)) {}
  void elbow();
  void tee();
  void cross();
  void tap();
  void transition() { transition(section_.shape); }
  void transition(ConnectorProfileType to);  // into another shape, perhaps
  void unite() { inLine(PartType::Union, 0); }
  void inLine(PartType part, double loss);  // as a valve is
  void cap();
};

}  // namespace library
