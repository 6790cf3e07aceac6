// New sets of bars: along curves, whose shape is found or made, and from a shape in a box.
#include "engine/reinforcement/BarSet.h"
#include "engine/reinforcement/RebarHost.h"
#include "engine/reinforcement/ShapeParameters.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec, geo::Vec2, geo::kPi;

// --- curves as a line in their plane

namespace {
// isHalfTurn has one entry less than the line has corners: entry i is for the segment from corner
// i to corner i + 1. The first corner is therefore added without a flag.
struct DrawnBar {
  geo::Frame plane;
  BarLine line;
  std::vector<bool> isHalfTurn;  // of its segments
};

// The constructor does the work: it lays the plane, checks the curves in order, adds their corners
// and drops needless ones. Curves that make no bar end in an ArgumentException.
class DrawnCurves {
  DrawnBar bar_;
  double usual_;  // radius
  [[noreturn]] static void refuse(const char* why) { throw ArgumentException(why, "curves"); }

  void addCorner(Vec2 at, double radius) {
    bar_.line.corners.push_back({at, radius});
    bar_.isHalfTurn.push_back(false);
  }
  // An arc goes over into the lines before and behind it: their corner is where these would meet.
  void addArc(const Curve& arc) {
    const geo::Ellipse& circle = std::get<geo::Ellipse>(arc.shape());
    const Vec2 from = bar_.plane.in(arc.from()), to = bar_.plane.in(arc.to());
    const Vec in = unit(arc.at(arc.start()).d1), out = unit(arc.at(arc.end()).d1);
    const Vec2 a{dot(in, bar_.plane.x), dot(in, bar_.plane.y)}, b{dot(out, bar_.plane.x), dot(out, bar_.plane.y)};
    const double turn = arc.end() - arc.start();
    if (std::abs(turn - kPi) < 1e-6) {
      // A half circle becomes two square corners. With radius 40, from (0, 0) along (1, 0) to (0,
      // 80), they are (40, 0) and (40, 80), and the segment between them is marked.
      addCorner(from + a * circle.rx, circle.rx);
      addCorner(to + a * circle.rx, circle.rx);
      bar_.isHalfTurn.back() = true;
    } else if (turn < kPi && std::abs(cross(a, b)) > 1e-6) {
      // A quarter circle of radius 40 has its corner 40 * tan(45 degrees) = 40 ahead of its start.
      // Towards half a turn the tangent grows without bound, so that case needs the two corners
      // above.
      const double way = circle.rx * std::tan(turn / 2);
      addCorner(from + a * way, circle.rx);
    } else refuse("An arc can turn a bar by half a turn at most.");
  }
public:
  DrawnCurves(const std::vector<Curve>& curves, Vec normal, double usualRadius) : usual_(usualRadius) {
    if (curves.empty()) refuse("There are no curves.");
    if (!(length(normal) > 1e-9)) throw ArgumentException("The normal has no length.", "norm");
    const Vec n = unit(normal), along = curves[0].at(curves[0].start()).d1;
    // Takes out what the first direction has of the normal. The rest becomes the plane's x axis,
    // with the first curve starting at (0, 0); nothing is left if that curve runs along the
    // normal.
    const Vec flat = along - n * dot(along, n);
    if (!(length(flat) > 1e-9)) refuse("The curves do not lie in a plane with that normal.");
    bar_.plane = {curves[0].from(), unit(flat), cross(n, unit(flat))};
    bar_.line.corners.push_back({});
    bool afterLine = false;
    for (std::size_t i = 0; i < curves.size(); ++i) {
      const Curve& c = curves[i];
      if (!c.isBound() || c.length() < geo::kShortCurve) refuse("A curve has no ends, or is too short.");
      // An arc may have both ends in the plane and still bulge out of it, so its middle is tested,
      // too.
      for (const Vec& p : {c.from(), c.to(), c.at((c.start() + c.end()) / 2).point})
        if (std::abs(bar_.plane.height(p)) > 1e-5) refuse("The curves do not lie in a plane with that normal.");
      if (i > 0 && distance(curves[i - 1].to(), c.from()) > 1e-5) refuse("The curves do not form a chain.");
      const bool isLine = c.kind() == Curve::Kind::line;
      // An arc needs a line before it and a curve after it, so i - 1 and i + 1 exist below. It
      // leaves afterLine false, which refuses a second arc in a row.
      if (!isLine && (c.kind() != Curve::Kind::arc || !afterLine || i + 1 == curves.size()))
        refuse("Bars consist of lines, and of arcs between them.");
      // A line after an arc adds no corner, as addArc has already done so. Between two lines the
      // bend gets the bar's usual radius.
      if (!isLine) requireSmooth(curves[i - 1], c), requireSmooth(c, curves[i + 1]), addArc(c);
      else if (afterLine) addCorner(bar_.plane.in(c.from()), usual_);
      afterLine = isLine;
    }
    addCorner(bar_.plane.in(curves.back().to()), 0);
    dropStraightCorners();
  }
  static void requireSmooth(const Curve& a, const Curve& b) {
    if (length(unit(a.at(a.end()).d1) - unit(b.at(b.start()).d1)) > 1e-4)
      refuse("An arc does not go over into its neighbours.");
  }
  void dropStraightCorners() {  // two lines in one are one
    for (std::size_t i = 1; i + 1 < bar_.line.corners.size();)
      if (std::abs(bar_.line.turnAt(int(i))) < 1e-6) {
        // i stays, since the next corner has moved into its place. The flag dropped is that of the
        // segment behind the corner, a plain line, as half turns have square corners at both ends.
        bar_.line.corners.erase(bar_.line.corners.begin() + std::ptrdiff_t(i));
        bar_.isHalfTurn.erase(bar_.isHalfTurn.begin() + std::ptrdiff_t(i));
      } else if (std::abs(bar_.line.turnAt(int(i))) > kPi - 1e-4) refuse("A line runs back over the one before it.");
      else ++i;
  }
  const DrawnBar& get() const { return bar_; }
};

struct Found {
  const RebarShape* shape = nullptr;
  ShapeMatch match;
};
}  // namespace

// --- the shape that it has

static HookOfShape hookOf(const Rebar::Hooks& hooks, std::size_t end) {
  return hooks.types[end] ? HookOfShape{hooks.types[end]->getDegrees(), hooks.sides[end]} : HookOfShape();
}

static bool hasHooks(const RebarShape& shape, const Rebar::Hooks& hooks, const ShapeMatch& match) {
  for (std::size_t end = 0; end < 2; ++end) {
    // In a reversed match the shape's first end is the drawn bar's second. Going from the other
    // end swaps left and right, and so does mirroring; both together cancel.
    HookOfShape drawn = hookOf(hooks, match.reversed ? 1 - end : end);
    if (match.reversed != match.mirrored) drawn.side = opposite(drawn.side);
    const HookOfShape& own = shape.getHook(int(end));
    if (own.degrees != drawn.degrees || (own.degrees > 0 && own.side != drawn.side)) return false;
  }
  return true;
}

static std::optional<ShapeMatch> match(const RebarShape& shape, const BarLine& line, const BarSize& size) {
  const ShapeDefinition& definition = *shape.definition;
  if (definition.isArc || shape.planes || line.segments() != definition.bySegments.segments.size()) return {};
  try {
    const std::optional<BentBar> first = shape.getFirstBar();
    std::optional<ShapeMatch> found = matchShape(
        definition.bySegments, line, size, first && first->line ? &*first->line : nullptr, [&](ShapeValues& values) {
          // Parameters that the line does not tell take the shape's own values before the formulas
          // are worked out.
          for (const ShapeParameter& p : definition.parameters)
            if (!find(values, p.id)) values.appendOne({p.id, p.value});
          definition.complete(values);
        });
    if (!found) return {};
    // The hooks must be given as the shape sees them: swapped if reversed, and turned to the other
    // side if reversed or mirrored, but not both. No line to start from is passed below, so values
    // that lead to another form are found out.
    BarSize own = size;  // its values alone must lead there again
    if (found->reversed) std::swap(own.hooks[0], own.hooks[1]);
    if (found->reversed != found->mirrored)
      for (BarHook& h : own.hooks) h.turn = -h.turn;
    const std::optional<BarLine> again = bendShape(definition.bySegments, found->values, own);
    return again && again->isNear(found->line) ? found : std::nullopt;
  } catch (const InvalidOperationException&) { return {}; }  // a formula gives no number
}

static Found findShape(const ADocument& document, const BarLine& line, const BarSize& size, RebarStyle style,
                       const Rebar::Hooks& hooks, ElementId typeId) {
  Found found;
  document.each<RebarShape>([&](const RebarShape& shape) {
    // The first shape that fits is kept and later ones are passed over. Style and type are asked
    // first, as match has to bend a line.
    if (found.shape || shape.style != style || !shape.isAllowed(typeId)) return;
    const std::optional<ShapeMatch> fits = match(shape, line, size);
    if (fits && hasHooks(shape, hooks, *fits)) found = {&shape, *fits};
  });
  return found;
}

// Each segment has a direction of its own, and a length with a letter.
static ShapeDefinition shapeOf(ADocument& document, const DrawnBar& drawn, const BarSize& size) {
  using enum Tarsil::DB::Structure::RebarShapeSegmentEndReferenceType;
  const BarLine line = drawn.line.withHooks(size);
  ShapeDefinition shape(line.segments());
  int letters = 0;
  const auto measured = [&](ShapeConstraint c, int segment) {
    const int number = letters++;
    // A to Z, then A2 to Z2: number 26 gives A with 26 / 26 + 1 = 2.
    std::string name(1, char('A' + number % 26));
    if (number >= 26) name += std::to_string(number / 26 + 1);
    c.parameter = ShapeParameters::getLength(document, name);
    shape.parameters.appendOne({c.parameter, measure(c, line, segment, size), {}});
    return c;
  };
  const auto isUsual = [&](double radius) { return std::abs(radius - size.radius) < geo::kNear; };
  for (int i = 0; i < line.segments(); ++i) {
    ShapeConstraints& constraints = shape.bySegments.segments[i].constraints;
    const double radius = drawn.line.corners[std::size_t(i)].radius;
    ShapeConstraint direction, length;
    direction.direction = line.directionFrom(line.cornerOf(i));
    constraints.appendOne(direction);
    // A half turn of the usual radius needs no letter, as its radius comes from the bar's size.
    // Another one stores its radius as a value; both its corners have the same, so the one before
    // it will do.
    if (drawn.isHalfTurn[std::size_t(i)])
      length.kind = isUsual(radius) ? ShapeConstraint::HalfTurn : ShapeConstraint::HalfTurnRadius;
    else length.kind = ShapeConstraint::SegmentLength, length.start = length.end = Exterior;
    length.side = RebarShapeArcReferenceType::External;
    constraints.appendOne(length.kind == ShapeConstraint::HalfTurn ? length : measured(length, i));
  }
  for (int i = 0; i < shape.bySegments.vertices.size(); ++i) {
    ShapeVertex& vertex = shape.bySegments.vertices[i];
    const double turn = line.turnAt(line.cornerOf(i + 1)), radius = drawn.line.corners[std::size_t(i) + 1].radius;
    vertex.turn = turn > 0 ? RebarShapeVertexTurn::Left : RebarShapeVertexTurn::Right;
    // The angle is that of the turn, not of the corner's inside: a turn of 60 degrees gives -30
    // and counts as Acute.
    const double more = std::abs(turn) - kPi / 2;
    vertex.angle = std::abs(more) < 1e-6 ? RebarShapeBendAngle::Right
                   : more < 0            ? RebarShapeBendAngle::Acute
                                         : RebarShapeBendAngle::Obtuse;
    // The constraint of a half turn already sets the radii at both its ends, and the usual radius
    // is what a vertex without constraints gets.
    const bool isHalf = drawn.isHalfTurn[std::size_t(i)] || drawn.isHalfTurn[std::size_t(i) + 1];
    if (isHalf || isUsual(radius)) continue;
    ShapeConstraint bend;
    bend.kind = ShapeConstraint::Radius;
    bend.side = RebarShapeArcReferenceType::Internal;
    // measure reads the radius at a segment's first corner, and vertex i is where segment i + 1
    // begins.
    vertex.constraints.appendOne(measured(bend, i + 1));
  }
  return shape;
}

// --- sets

static void requireHost(const Element& host) {
  if (!RebarHost::canHold(host)) throw ArgumentException("The element cannot hold rebar.", "host");
}

static Edit<Rebar> addSet(ADocument& document, const RebarShape& shape, const RebarBarType& type, const Element& host) {
  const Edit<Rebar> made = document.add<Rebar>();
  made->typeId = type.id();
  made->shapeId = shape.id();
  made->hostId = host.id();
  made->spiral = shape.definition->byArc.spiral;
  return made;
}
static void putHooks(Rebar& set, const Rebar::Hooks& hooks, bool isReversed) {
  const auto idOf = [](const RebarHookType* hook) { return hook ? hook->id() : ElementId(); };
  // A reversed bar starts at the drawn end 1, and left and right are swapped. Mirroring does not
  // count here; createFromCurves keeps it in isTurnedOver.
  const std::size_t start = isReversed ? 1 : 0;
  set.startHookId = idOf(hooks.types[start]);
  set.endHookId = idOf(hooks.types[1 - start]);
  set.startSide = isReversed ? opposite(hooks.sides[start]) : hooks.sides[start];
  set.endSide = isReversed ? opposite(hooks.sides[1 - start]) : hooks.sides[1 - start];
}

ElementId Rebar::createFromCurves(ADocument& document, RebarStyle style, const RebarBarType& type, const Hooks& hooks,
                                  const Element& host, const Vec& normal, const std::vector<Curve>& curves,
                                  bool usesShapes, bool makesShape) {
  requireHost(host);
  const BarSize size = sizeOf(RebarBendData(type, hooks.types[0], hooks.types[1], style), hooks.types, hooks.sides);
  const DrawnBar drawn = DrawnCurves(curves, normal, size.radius).get();
  Found found;
  if (usesShapes) found = findShape(document, drawn.line, size, style, hooks, type.id());
  if (!found.shape && makesShape) {
    const ElementId made = RebarShape::create(document, shapeOf(document, drawn, size), nullptr, style,
                                              StirrupTieAttachmentType::ExteriorFace,
                                              {hookOf(hooks, 0), hookOf(hooks, 1)}, 0);
    const auto& shape = document.at<RebarShape>(made);
    // A new shape goes through match like one that was found, as this gives the values, origin and
    // axis for the set.
    const std::optional<ShapeMatch> fits = match(shape, drawn.line, size);
    if (!fits) throw ArgumentException("No bar can be bent so.", "curves");
    found = {&shape, *fits};
  }
  // With no shape that fits and no leave to make one, no set is added and the id is empty.
  if (!found.shape) return {};
  const Edit<Rebar> set = addSet(document, *found.shape, type, host);
  putHooks(*set, hooks, found.match.reversed);
  // The match is in the plane's coordinates. The y axis is made from the normal and x, so the axes
  // stay right-handed even if the match is mirrored.
  const Vec x = drawn.plane.x * found.match.x.u + drawn.plane.y * found.match.x.v;
  set->origin = geo::toXYZ(drawn.plane.at(found.match.origin));
  set->xVec = geo::toXYZ(x);
  set->yVec = geo::toXYZ(cross(drawn.plane.z(), x));
  set->isTurnedOver = found.match.mirrored;
  set->boundParameters.change([&](auto& all) {
    for (const ShapeValue& v : found.match.values) all[v.parameter] = v.value;
  });
  return set->id();
}

static std::array<Vec, 2> axesOf(const Vec& x, const Vec& y) {
  if (!(length(x) > 1e-9)) throw ArgumentException("The box has no width.", "xVec");
  if (!(length(y) > 1e-9)) throw ArgumentException("The box has no height.", "yVec");
  if (std::abs(dot(unit(x), unit(y))) > 1e-6) throw ArgumentException("The sides of the box are not square.", "yVec");
  // The second axis is y without what it has of x, so the two are square even where the limit
  // above let a small slant through.
  return {unit(x), cross(cross(unit(x), unit(y)), unit(x))};
}

ElementId Rebar::createFromShape(ADocument& document, const RebarShape& shape, const RebarBarType& type,
                                 const Element& host, const Vec& origin, const Vec& x, const Vec& y) {
  requireHost(host);
  // Called for its checks alone, so that a bad box is refused before addSet changes the document.
  axesOf(x, y);
  if (!shape.definition->isComplete()) throw ArgumentException("The shape is not complete.", "rebarShape");
  if (!shape.isAllowed(type.id())) throw ArgumentException("Bars of that type are not bent so.", "barType");
  const Edit<Rebar> set = addSet(document, shape, type, host);
  // The hooks come first, as scaleToBox builds its bar from what the set has by then.
  set->takeHooksOf(shape, type);
  set->scaleToBox(origin, x, y);
  return set->id();
}

void Rebar::scaleToBox(const Vec& corner, const Vec& x, const Vec& y, std::optional<double> height) {
  const auto [along, up] = axesOf(x, y);
  origin = geo::toXYZ(corner);
  xVec = geo::toXYZ(along);
  yVec = geo::toXYZ(up);
  if (height) {
    if (!(*height >= 0 && *height <= geo::kLongest)) throw ArgumentException("There is no such height.", "height");
    // The given height is over the outside, and the value kept is a diameter less: 300 at diameter
    // 20 gives 280, and a height below the diameter gives 0. It has to be set before BarSet is
    // made from this rebar.
    if (isSpiral()) setSpiral<&Spiral::height>(std::max(0.0, *height - getDiameter()));
    else if (getShape() && getShape()->planes) setDepth(std::max(0.0, *height - getDiameter()));
  }
  BarSet set(*this);
  if (!set.bar) throw InvalidOperationException("The values of the shape make no bar.");
  set.fill(corner, length(x), length(y));
  // With a height, the set is also moved along its normal, by the corner's place on it and the
  // set's reach the other way.
  if (const Vec normal = getNormal(); height) set.move(normal * (dot(corner, normal) + set.getReach(-normal)));
  // fill and move worked on the BarSet; this brings their result back into the rebar.
  set.writeTo(*this);
}

}  // namespace Vantrel::Engine
