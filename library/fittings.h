// How fittings are drawn, for ducts, pipes, trays and conduits alike. Their instances have sizes and angles of their
// own: so one family serves all runs of a shape.
#pragma once
#include "library/Draft.h"

namespace library {

enum class Carries { Air, Water, Cables };

// What goes through a fitting: where it is round it has a radius, else a width and a height.
struct Section {
  Carries carries;
  ConnectorProfileType shape;
  bool isRound() const { return shape == ConnectorProfileType::RoundProfile; }
};
inline constexpr auto Round = ConnectorProfileType::RoundProfile, Angular = ConnectorProfileType::RectProfile,
                      Oval = ConnectorProfileType::OvalProfile;

class Fitting {
  Draft& d;
  const Section section_;
  const Draft::Parameter cover_;
  struct Sizes {  // of one of its ways, and of the body around that: insulation is a thicker one
    ConnectorProfileType shape;
    Draft::Parameter radius, width, height, bodyRadius, bodyWidth, bodyHeight;
    bool isRound() const { return shape == ConnectorProfileType::RoundProfile; }
  };
  Sizes sizes(const char* prefix, double inches, double millimetres) {
    return sizes(prefix, inches, millimetres, section_.shape);
  }
  Sizes sizes(const char* prefix, double inches, double millimetres, ConnectorProfileType shape);
  Ref<Extrusion> arm(const XYZ& way, const Sizes& own, const char* name, const Draft::Parameter& back,
                     const Draft::Parameter& ahead);
  Draft::Outline outline(const XYZ& way, const Sizes& own, const char* name);
  void finish(PartType part);
  Ref<Element> connect(const Ref<Element>& form, const XYZ& out, const Sizes& own, double loss);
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
