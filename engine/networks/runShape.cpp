/*
 * Makes the shapes of runs from a line and a profile. The profile becomes an outline across the
 * start of the line, and that is extruded along a straight line or swept along a bent one.
 * getGeometry puts the bodies together with a plain line for coarse views and middle lines laid
 * just outside the body, and keeps the result in shape_; turnedTo makes from such a shape one for
 * another direction of view. Extents are reckoned from the profile alone, without a solid.
 */
#include "engine/networks/runShape.h"
#include "engine/categories/Category.h"
#include "engine/networks/Run.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Frame, geo::Vec;

CurveLoop outlineOf(const Profile& profile, const Frame& frame) {
  const double u = profile.width / 2, v = profile.height / 2;
  CurveLoop loop;
  // An oval nearly as wide as high would have straight sides too short to be curves, so it is
  // drawn as a circle, in two halves.
  if (profile.isRound() || (profile.shape == ConnectorProfileType::OvalProfile && std::abs(u - v) < geo::kShortCurve)) {
    for (const double from : {0.0, geo::kPi}) loop.append(Curve::arc(frame, u, from, from + geo::kPi));
    return loop;
  }
  if (profile.shape == ConnectorProfileType::RectProfile)
    return CurveLoop::polygon(std::array{frame.at({-u, -v}), frame.at({u, -v}), frame.at({u, v}), frame.at({-u, v})});
  // Oval: straight along its longer side, round at the ends of that.
  const bool isWide = u > v;
  // Turned by a quarter around the same normal, so the loop keeps its sense. 1 wide and 3 high
  // gives round 0.5 and straight 1: two lines of length 2 between half circles.
  const Frame turned = isWide ? frame : Frame{frame.origin, frame.y, -frame.x};
  const double round = std::min(u, v), straight = std::max(u, v) - round;
  const auto endAt = [&](double x) { return Frame{turned.at({x, 0}), turned.x, turned.y}; };
  loop.append(Curve::line(turned.at({-straight, -round}), turned.at({straight, -round})));
  loop.append(Curve::arc(endAt(straight), round, -geo::kPi / 2, geo::kPi / 2));
  loop.append(Curve::line(turned.at({straight, round}), turned.at({-straight, round})));
  loop.append(Curve::arc(endAt(-straight), round, geo::kPi / 2, 3 * geo::kPi / 2));
  return loop;
}

static geo::SolidPtr straight(const Profile& profile, const Frame& start, double length) {
  return extrude(std::array{outlineOf(profile, start)}, start.z(), length);
}
// Where a hose bends more narrowly than it is wide, it has folds: drawn straight from point to point.
static std::vector<geo::SolidPtr> folded(const Curve& line, const Profile& profile, const Frame& start) {
  std::vector<geo::SolidPtr> pieces;
  Vec from = line.from(), up = start.y;
  for (const double t : line.steps()) {
    const Vec to = line.at(t).point, way = to - from;
    if (length(way) < geo::kShortCurve) continue;
    const Vec z = unit(way), across = up - z * dot(up, z);
    // Up is carried from piece to piece, less what points along the new way, so that the profile
    // does not twist. Where the way runs almost along up, little is left, and some normal is taken
    // instead.
    up = length(across) > 0.01 ? unit(across) : Frame::onNormal({}, z).y;
    pieces.push_back(straight(profile, {from, cross(up, z), up}, length(way)));
    from = to;
  }
  return pieces;
}

std::vector<geo::SolidPtr> bodiesAlong(const Curve& line, const Profile& profile, const Frame& start) {
  // A line hardly longer than the distance between its ends is straight, whatever its kind, and
  // needs no sweep.
  if (line.length() - distance(line.from(), line.to()) < geo::kNear) return {straight(profile, start, line.length())};
  // Swept where the hose begins at the origin: so it is the same wherever it lies.
  const geo::Trf there{start.x, start.y, start.z(), start.origin};
  CurveLoop path;
  path.append(line.transformed(*there.inverse()));
  // If the sweep fails, folded gets the line and the start as they lie, not those moved to the
  // origin.
  try {
    return {sweep(path, std::array{outlineOf(profile, {})})->transformed(there)};
  } catch (const geo::GeometryError&) { return folded(line, profile, start); }
}

geo::RepPtr tubeAlong(const Run& run, const Profile& outer, const Profile& inner) {
  // Both sides of the wall together: outer 1.2 and inner 1 make 0.2. Below kNear there is too
  // little between the two loops to extrude.
  const double wall = std::min(outer.width - inner.width, outer.height - inner.height);
  if (run.isPlaceholder || !run.line || run.line->kind() != Curve::Kind::line || wall < geo::kNear) return nullptr;
  const Frame start = run.at(run.line->start());
  const std::array loops{outlineOf(outer, start), outlineOf(inner, start)};
  return std::make_shared<const geo::Rep>(geo::Rep{{{.shape = extrude(loops, start.z(), run.line->length())}}, {}, {}});
}

ElementId styleOf(const ADocument& document, BuiltInCategory category) {
  const auto own = Category::find(document, category);
  const GStyleElem* style = own ? own->getGStyle(GraphicsStyleType::Projection) : nullptr;
  return style ? style->id() : ElementId();
}

// The line along its middle has a subcategory of its own.
static BuiltInCategory centerLineOf(ElementId category) {
  using enum BuiltInCategory;
  switch (BuiltInCategory(category.get_IntegerValue())) {
    case OST_DuctCurves:
      return OST_DuctCurvesCenterLine;
    case OST_FlexDuctCurves:
      return OST_FlexDuctCurvesCenterLine;
    case OST_PipeCurves:
      return OST_PipeCurvesCenterLine;
    case OST_FlexPipeCurves:
      return OST_FlexPipeCurvesCenterLine;
    case OST_CableTray:
      return OST_CableTrayCenterLine;
    case OST_Conduit:
      return OST_ConduitCenterLine;
    default:
      return INVALID;
  }
}

std::vector<geo::SolidPtr> Run::makeBodies() const { return bodiesAlong(*line, getOuterProfile(), at(line->start())); }

// Half the shadow of the profile's box on way, which has to be of length 1. 4 by 2 with both axes
// at 45 degrees to it gives 2.12.
static double reachAlong(const Frame& at, const Profile& profile, const Vec& way) {
  return (std::abs(dot(at.x, way)) * profile.width + std::abs(dot(at.y, way)) * profile.height) / 2;
}
// How far a profile reaches from the middle along x, y and z.
static Vec reachOf(const Frame& at, const Profile& profile) {
  return {reachAlong(at, profile, {1, 0, 0}), reachAlong(at, profile, {0, 1, 0}), reachAlong(at, profile, {0, 0, 1})};
}

static constexpr double kOver = 0.01;  // so far above a body its middle line is drawn

void drawOver(geo::Rep& rep, const Curve& line, const Run& run, std::uint8_t from, ElementId style) {
  const Vec reach = reachOf(run.at(run.line->start()), run.getOuterProfile());
  const std::pair<std::uint8_t, Vec> ways[]{{geo::kInPlans | geo::kFromAbove, {0, 0, reach.z + kOver}},
                                            {geo::kFromFront, {0, reach.y + kOver, 0}},
                                            {geo::kFromSide, {reach.x + kOver, 0, 0}}};
  // Both sides of the body get a line, as a view may look from either. The line moved by way comes
  // before that moved by -way, and turnedTo counts on this order.
  for (const auto& [sides, way] : ways)
    for (const Vec& by : {way, -way})
      if (sides & from)
        rep.nodes.push_back(
            {.shape = line.transformed(geo::Trf::move(by)), .style = style, .levels = kFiner, .sides = sides});
}

geo::RepPtr turnedTo(const Run& run, const geo::RepPtr& shape, const Vec& viewer) {
  if (!shape || !run.line) return shape;
  const Frame at = run.at(run.line->start());
  const Vec front{0, reachOf(at, run.getOuterProfile()).y + kOver, 0},
      way = viewer * (reachAlong(at, run.getOuterProfile(), viewer) + kOver);
  const auto turned = std::make_shared<geo::Rep>(geo::Rep{{}, shape->voids, shape->symbols});
  double side = 1;  // each line lies on both, as drawOver has it
  for (const geo::Node& node : shape->nodes) {
    if (!(node.sides & geo::kFromFront)) continue;
    turned->nodes.push_back(node);
    turned->nodes.back().sides = geo::kFromAll;
    if (node.sides != geo::kFromFront) continue;
    // A line at plus front moves to plus way, and the next, at minus front, to minus way; side
    // alternates because they come in pairs. std::get needs such a node to hold a Curve and throws
    // otherwise.
    turned->nodes.back().shape = std::get<Curve>(node.shape).transformed(geo::Trf::move((way - front) * side));
    side = -side;
  }
  return turned;
}

geo::RepPtr Run::getGeometry() const {
  // A kept shape is used again, unless others have a part in it: then it is made anew at each
  // call. Without a line there is nothing to make, and what shape_ holds is returned, even if that
  // is null.
  if ((shape_ && !isShapedByOthers()) || !line) return shape_;
  const auto made = std::make_shared<geo::Rep>();
  geo::Node middle{.shape = *line, .origin = {{}, 0, 0, geo::Role::curve}};
  middle.levels = isPlaceholder ? kAtAll : kCoarse;
  made->nodes.push_back(middle);
  if (isPlaceholder) return shape_ = made;
  for (const geo::SolidPtr& body : makeBodies()) made->nodes.push_back({.shape = body, .levels = kFiner});
  drawCenterLine(*made, styleOf(document(), centerLineOf(getCategoryId())));
  return shape_ = made;
}
void Run::drawCenterLine(geo::Rep& rep, ElementId style) const { drawOver(rep, *line, *this, geo::kFromAll, style); }

// Nobody needs the solid to know how far it reaches.
geo::Extent extentAlong(const Run& run, const Profile& profile) {
  geo::Extent around;
  if (!run.line) return around;
  const auto add = [&](const Frame& f) {
    const Vec reach = reachOf(f, profile);
    around.add(f.origin - reach);
    around.add(f.origin + reach);
  };
  // A straight body lies within the box around its two ends; a bent one has to be followed along
  // its steps.
  if (run.line->kind() == Curve::Kind::line) {
    add(run.at(run.line->start()));
    add(run.at(run.line->end()));
  } else
    for (const double t : run.line->steps()) add(run.at(t));
  return around;
}
geo::Extent Run::getExtent() const {
  geo::Extent around = extentAlong(*this, line ? getOuterProfile() : Profile());
  if (isPlaceholder || around.isEmpty()) return around;
  // The middle lines lie kOver outside the body; without this margin they would reach beyond the
  // extent. A placeholder has none and has returned before.
  const Vec over{kOver, kOver, kOver}, low = around.min - over, high = around.max + over;
  around.add(low), around.add(high);
  return around;
}

}  // namespace Vantrel::Engine
