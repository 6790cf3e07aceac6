// The bars of a new project, and how they are bent and covered.
#include "engine/reinforcement/RebarShape.h"
#include "engine/reinforcement/Region.h"
#include "engine/reinforcement/ShapeParameters.h"
#include "engine/templates/project.h"
#include "engine/templates/RoundLengths.h"

namespace Vantrel::Engine {

using enum Tarsil::DB::Structure::RebarShapeSegmentEndReferenceType;

// The first one of each is what new bars have where nobody says another.
static constexpr RoundLength barSizes[]{{0.5, 12},  {0.25, 6},   {0.375, 8}, {0.625, 10},
                                        {0.75, 16}, {0.875, 20}, {1, 25},    {1.25, 32}};
static constexpr RoundLength covers[]{{1.5, 40}, {0.75, 20}, {3, 75}};

// Each row becomes one hook type in addReinforcement. The name is only a label, so the angle in it
// has to be kept equal to degrees by hand.
struct HookRow {
  const char* name;
  int degrees;
  RebarStyle style;
  double factor;  // of the bar's diameter
};
static constexpr HookRow hookRows[]{
    {"Standard 90°", 90, RebarStyle::Standard, 12},       {"Standard 135°", 135, RebarStyle::Standard, 6},
    {"Standard 180°", 180, RebarStyle::Standard, 4},      {"Stirrup/tie 90°", 90, RebarStyle::StirrupTie, 6},
    {"Stirrup/tie 135°", 135, RebarStyle::StirrupTie, 6}, {"Stirrup/tie 180°", 180, RebarStyle::StirrupTie, 4},
};

// A segment with a direction has its length from one letter. With a zero direction it needs
// exactly two letters, and their order matters: the first is its extent along x, the second along
// y.
struct SegmentRow {
  geo::Vec2 direction;  // 0: two lengths give it, along x and along y
  const char* letters;
};
struct ShapeRow {
  const char* name;
  std::initializer_list<SegmentRow> segments;
  RebarStyle style = RebarStyle::Standard;
  int hooks = 0;  // degrees, at both ends
};
// Segments follow one another from end to end. A letter that stands twice ties two sides to one
// length: the closed stirrup goes down A, right B, up A and left B, so it ends where it began. An
// initializer_list only refers to its segments, so a copied row still points into this table.
static const ShapeRow shapeRows[]{
    {"Straight", {{{1, 0}, "A"}}},
    {"L", {{{0, -1}, "A"}, {{1, 0}, "B"}}},
    {"U", {{{0, -1}, "A"}, {{1, 0}, "B"}, {{0, 1}, "C"}}},
    {"Crank", {{{1, 0}, "A"}, {{0, 0}, "BC"}, {{1, 0}, "D"}}},
    {"Closed stirrup", {{{0, -1}, "A"}, {{1, 0}, "B"}, {{0, 1}, "A"}, {{-1, 0}, "B"}}, RebarStyle::StirrupTie, 135},
    {"Tie", {{{1, 0}, "A"}}, RebarStyle::StirrupTie, 135},
};

// A shape holds each parameter once, and the first value stays. The closed stirrup asks for A and
// B twice.
static void addParameter(ShapeDefinition& shape, ElementId id, double value) {
  if (!shape.findParameter(id)) shape.parameters.appendOne({id, value, {}});
}

// Turns a row into constraints, segment by segment. The crank gets three: A and D have a fixed
// direction and the value 2, while the middle one has none and is held by B and C, each 1, so at
// first it rises at 45 degrees.
static ShapeDefinition shapeOf(ADocument& document, const ShapeRow& row) {
  ShapeDefinition shape(int(row.segments.size()));
  int i = 0;
  for (const SegmentRow& s : row.segments) {
    ShapeConstraints& held = shape.bySegments.segments[i++].constraints;
    const bool isFixed = length(s.direction) > 0;
    if (isFixed) {
      ShapeConstraint c;
      c.direction = s.direction;
      // Only a fixed segment gets a constraint without a parameter, and it comes before that of
      // its length.
      held.appendOne(c);
    }
    for (const char* letter = s.letters; *letter; ++letter) {
      ShapeConstraint c;
      c.kind = isFixed ? ShapeConstraint::SegmentLength : ShapeConstraint::ProjectedLength;
      c.parameter = ShapeParameters::getLength(document, std::string(1, *letter));
      c.direction = letter == s.letters ? geo::Vec2{1, 0} : geo::Vec2{0, 1};
      // Both ends count to the outside of the bar.
      c.start = c.end = Exterior;
      held.appendOne(c);
      addParameter(shape, c.parameter, isFixed ? 2 : 1);
    }
  }
  return shape;
}

// Circle and spiral differ only in the arc type: each is held by its outer diameter, parameter A,
// which starts at 2.
static ShapeDefinition roundShape(ADocument& document, RebarShapeDefinitionByArcType type) {
  ShapeDefinition shape(type);
  ShapeConstraint c;
  c.kind = ShapeConstraint::Diameter;
  c.side = RebarShapeArcReferenceType::External;
  c.parameter = ShapeParameters::getLength(document, "A");
  shape.byArc.constraints.appendOne(c);
  addParameter(shape, c.parameter, 2);
  return shape;
}

// Both ends get the same hook. The name is set afterwards, on the shape that create has made.
static void addShape(ADocument& document, const char* name, const ShapeDefinition& shape, RebarStyle style,
                     int degrees) {
  const HookOfShape hook{degrees, RebarHookOrientation::Left};
  const ElementId made = RebarShape::create(document, shape, nullptr, style, StirrupTieAttachmentType::ExteriorFace,
                                            {hook, hook}, 0);
  document.edit(document.at<RebarShape>(made))->name = name;
}

void addReinforcement(ADocument& document, const RoundLengths& measures) {
  for (const RoundLength& size : barSizes) {
    const auto bar = document.add<RebarBarType>();
    const double d = measures(size);
    bar->barDiameter = d;
    // Bends grow with the bar: one of diameter 12 bends around 72, and as a stirrup or tie around
    // 48.
    bar->standardBendDiameter = bar->standardHookBendDiameter = 6 * d;
    bar->stirrupTieBendDiameter = 4 * d;
    bar->name = measures.name("Bar", {d});
  }
  for (const HookRow& row : hookRows) {
    const auto hook = document.add<RebarHookType>();
    hook->name = row.name;
    hook->style = row.style;
    // The table has degrees, the form wants radians: 135 becomes about 2.356. The factor stays a
    // multiple of the bar's diameter.
    hook->form = {row.degrees * geo::kPi / 180, row.factor};
  }
  for (const RoundLength& cover : covers) {
    const auto type = document.add<CoverType>();
    type->coverDistance = measures(cover);
    type->name = measures.name("Cover", {measures(cover)});
  }
  firstOrNew<AreaReinforcementType>(document, "Area reinforcement");
  firstOrNew<PathReinforcementType>(document, "Path reinforcement");
  // The letters come in order before any shape asks for them. The table of shapes uses only A to
  // D.
  for (const char* letter : {"A", "B", "C", "D", "E", "F", "G", "H"}) ShapeParameters::getLength(document, letter);
  for (const ShapeRow& row : shapeRows) addShape(document, row.name, shapeOf(document, row), row.style, row.hooks);
  using enum RebarShapeDefinitionByArcType;
  addShape(document, "Circle", roundShape(document, LappedCircle), RebarStyle::StirrupTie, 0);
  addShape(document, "Spiral", roundShape(document, Spiral), RebarStyle::StirrupTie, 0);
}

}  // namespace Vantrel::Engine
