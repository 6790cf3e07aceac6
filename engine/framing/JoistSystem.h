// Parallel beams that fill an outline by a rule.
#pragma once
#include <map>
#include "engine/framing/BeamHolder.h"
#include "engine/placement/HostLine.h"
#include "engine/sketches/Sketch.h"
#include "engine/types/ElementType.h"
#include "runtime/enumerations/Framing.h"

namespace Vantrel::Engine {

class Level;
using Tarsil::DB::BeamSystemJustifyType;
ENUM(BeamLayout, FixedDistance = 1, FixedNumber, MaximumSpacing, ClearSpacing)  // as parameters have them

class JoistSystemAttr : public ElementClass<JoistSystemAttr, ElementType> {
public:
  static ElementId getOrCreateDefault(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_StructuralFramingSystem; }
  Needed getNeeded() const override { return Needed::OneOfItsClass; }
};

struct Bearer {  // under a line of the outline, by its tag
  int tag = 0;
  ElementId elementId;
  static constexpr auto members() { return std::tuple(&Bearer::tag, &Bearer::elementId); }
};

class JoistSystem : public ElementClass<JoistSystem, BeamHolder> {
public:
  using Parameter = BuiltInParameter;
  FIELD(BeamLayout, layoutRule, BeamLayout::FixedDistance, Parameter::JOIST_SYSTEM_LAYOUT_RULE_PARAM);
  FIELD(BeamSystemJustifyType, justification, BeamSystemJustifyType::Center,
        Parameter::JOIST_SYSTEM_JUSTIFICATION_PARAM);
  FIELD(double, fixedSpacing, 6, Parameter::JOIST_SYSTEM_FIXED_SPACING_PARAM);
  FIELD(double, maximumSpacing, 6, Parameter::JOIST_SYSTEM_MAXIMUM_SPACING_PARAM);
  FIELD(double, clearSpacing, 5, Parameter::JOIST_SYSTEM_CLEAR_SPACING_PARAM);
  FIELD(int, numberOfLines, 4, Parameter::JOIST_SYSTEM_NUMBER_OF_LINES_PARAM);
  FIELD(double, elevation, {}, {Parameter::INSTANCE_ELEVATION_PARAM, Limit::Offset});  // above the sketch
  FIELD(ElementId, beamTypeId, {},
        {Link::Uses, Parameter::JOIST_SYSTEM_NEW_BEAM_TYPE_PARAM});  // of its beams, unless they got another
  FIELD(bool, is3d);                                       // ends lie on what bears them, however high that is
  FIELD(int, directionTag);                                // of the line of the outline along which the beams lead
  FIELD(XYZ, direction, XYZ(1, 0, 0), Placed::Direction);  // where there is none
  FIELD(bool, isMirrored);                                 // they lead the other way, so lines count from the same side
  FIELD(Arr<Bearer>, bearers, {}, Link::Uses);             // sides of the outline go aside with them

  // Beams between these curves, which lie in the plane. No direction: along the first of them.
  static ElementId create(ADocument& document, const std::vector<geo::Curve>& outline, const Element& plane,
                          const std::optional<geo::Vec>& direction, bool is3d);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_StructuralFramingSystem; }
  geo::Extent getExtent() const override;  // of its outline
  void transform(const geo::Trf& by) override;
  void eachHeight(FunctionRef<void(ElementId, double&)> f) override;
  void regenerate(ADocument& document) const override;
  bool isPossible() const;
  static void properties(Properties<JoistSystem>& p);

  const Level* getLevel() const;                   // on which it is drawn; null: on another plane
  void setLevel(const Level& to) const;            // the beams stay where they are
  std::vector<geo::CurveLoop> getProfile() const;  // as high as its level
  geo::Frame getLayout() const;                    // as high as the beams; x leads along them, and lines count along y
  double getSpacing() const;                       // from beam to beam
  // Of the same plane. The beams go on in their direction, if one of the lines does.
  void setOutline(const std::vector<geo::Curve>& outline) const;
  void set3d(bool is);

  // What it remembers. This one new beams had when they were laid last.
  FIELD(ElementId, laidTypeId, {}, {Link::Remarks, Concerns::Nobody, Own::InEachPlace});
  FIELD(int, countedBy, {}, Concerns::Nobody);                      // the rule by which places are counted,
  FIELD(int, firstLine, {}, {Concerns::Nobody, Own::InEachPlace});  // and the first of them

private:
  std::vector<Stretch> layOut(int& firstLine) const;
  geo::Vec raised(int tag, geo::Vec at) const;
  void bindToBearers() const;
  void followBearers() const;
  struct Stood {  // seen from above, when it was renewed last
    ElementId bearerId;
    HostLine bearer;
    geo::Vec own;  // the middle of the side
  };
  mutable std::map<int, Stood> stood_;
  double getRise(const geo::Vec& drawn) const;
  void recount(int first) const;
  void renewTypes() const;
};

}  // namespace Vantrel::Engine
