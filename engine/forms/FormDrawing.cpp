/*
 * Translates between references to parts of a form and the corners of its profiles. locate finds a
 * part in the form's geometry, getPart says what kind it is, and getCorners finds the corners
 * lying on it by distance, not by name. The questions about edges build on these. Shapes and lines
 * are read in the constructor and the geometry once on demand, so an object describes the form as
 * it was then and should not outlive a change to it.
 */
#include "engine/forms/FormDrawing.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Vec;

// Looser than kNear, because corners of the profiles are compared with curves of the finished
// solid.
static constexpr double kOnEdge = 10 * geo::kNear;

FormDrawing::FormDrawing(const FormElem& form) : shapes(form.getShapes()), form_(form) {
  for (const Path3d* profile : form.getProfiles()) {
    lines_.emplace_back();
    // Keyed by tag, since the origins of a loop's curves name the drawn line by that number;
    // lineFrom depends on it.
    for (const CurveElem* c : profile->getCurves()) lines_.back()[c->tag] = c;
  }
}

// Needs a corner at which a curve starts. The last corner of an open loop has none, so callers
// step back by one first.
const CurveElem& FormDrawing::lineFrom(const FormCorner& c) const {
  return *lines_[std::size_t(c.profile)].at(loopOf(c).origins[std::size_t(c.number)].curve);
}

FormCorners FormDrawing::cornersOf(int profile) const {
  FormCorners all;
  const FormElem::Profile& shape = shapes[std::size_t(profile)];
  for (int loop = 0; loop < int(shape.size()); ++loop) {
    const geo::CurveLoop& l = shape[std::size_t(loop)];
    // An open loop has one corner more than it has curves: three lines give corners 0 to 3, but 0
    // to 2 when closed.
    for (int i = 0; i < int(l.curves.size()) + l.isOpen(); ++i) all.push_back({profile, loop, i});
  }
  return all;
}

// --- names: those of the drawn lines, and a number for each end

geo::Reference FormDrawing::referTo(const FormCorner& corner) const {
  const bool isLast = isEnd(corner);
  // The end of an open loop is named as the far end, 2, of the curve before it; other corners as
  // the near end, 1, of their own curve. With three lines, corner 3 belongs to curve 2.
  const CurveElem& line = lineFrom({corner.profile, corner.loop, corner.number - isLast});
  return {{form_.id()}, geo::Name{{line.id(), 0, isLast ? 2 : 1, geo::Role::curve}, {}, {}}};
}
geo::Reference FormDrawing::referToCurveFrom(const FormCorner& corner) const {
  return {{form_.id()}, geo::Name{{lineFrom(corner).id(), 0, 0, geo::Role::curve}, {}, {}}};
}

// A line of a profile is known by its own name, too.
std::optional<geo::Located> FormDrawing::locate(const geo::Reference& part) const {
  geo::Reference own = part;
  if (part.path.empty()) return {};
  if (!(part.path[0] == form_.id())) {
    const auto isLine = [&](const auto& lines) {
      return std::any_of(lines.begin(), lines.end(), [&](const auto& l) { return l.second->id() == part.path[0]; });
    };
    if (std::none_of(lines_.begin(), lines_.end(), isLine)) return {};
    // Rewritten to the same name that referToCurveFrom gives, so both ways of naming a line lead
    // to one place.
    own.path = {form_.id()};
    own.name = geo::Name{{part.path[0], 0, 0, geo::Role::curve}, {}, {}};
  }
  if (!geometry_) geometry_ = form_.getGeometry();
  return geo::locate(geometry_, own);
}

// --- what they mean

static std::optional<Vec> endOf(const geo::Located& at, const geo::Reference& part) {
  if (const Vec* point = std::get_if<Vec>(&at.node->shape)) return *point;
  // Without an end or a tip the reference means the whole curve, edge or face, and there is no
  // point to give.
  return part.end >= 0 || part.tip.role != geo::Role::none ? featureOf(at, part).point() : std::nullopt;
}

FormDrawing::Part FormDrawing::getPart(const geo::Reference& part) const {
  const auto at = locate(part);
  if (!at) return Part::None;
  // The end is asked first, because a reference to the end of an edge also has an edge number and
  // would otherwise count as the edge.
  return endOf(*at, part) ? Part::Vertex : at->face >= 0 ? Part::Face : at->edge >= 0 ? Part::Edge : Part::Curve;
}

static std::vector<geo::Curve> curvesOf(const geo::Located& at) {
  if (at.face < 0) return {at.edge >= 0 ? at.solid().curve(at.edge) : at.as<geo::Curve>()};
  std::vector<geo::Curve> around;
  // Loops of a face run over half edges, two to an edge: halves 6 and 7 both belong to edge 3.
  for (const int first : at.solid().loops(at.face))
    for (const int half : at.solid().loop(first)) around.push_back(at.solid().curve(half / 2));
  return around;
}

FormCorners FormDrawing::getCorners(const geo::Reference& part) const {
  FormCorners found;
  const auto at = locate(part);
  if (!at) return found;
  const std::optional<Vec> end = endOf(*at, part);
  const std::vector<geo::Curve> curves = end ? std::vector<geo::Curve>() : curvesOf(*at);
  const auto isOn = [&](Vec p) {
    return end ? near(*end, p, kOnEdge) : std::any_of(curves.begin(), curves.end(), [&](const geo::Curve& c) {
      return c.closest(p).distance <= kOnEdge;
    });
  };
  // Profiles are gone through in ascending order, so the corners found are sorted by profile;
  // spansProfiles relies on that.
  for (int i = 0; i < int(shapes.size()); ++i)
    for (const FormCorner& corner : cornersOf(i))
      if (isOn(pointOf(corner))) found.push_back(corner);
  return found;
}

geo::Role FormDrawing::getFaceRole(const geo::Reference& part) const {
  const auto at = locate(part);
  if (!at || at->face < 0) return geo::Role::none;
  const geo::Role role = at->solid().origin(at->face).role;
  // Faces of any role but start and end count as sides; what is not a face has the role none.
  return role == geo::Role::start || role == geo::Role::end ? role : geo::Role::side;
}

static bool spansProfiles(const FormCorners& corners) {  // none: a seam between two corners
  // Comparing first and last is enough, as the corners are sorted by profile.
  return corners.empty() || corners.front().profile != corners.back().profile;
}
bool FormDrawing::isProfileEdge(const geo::Reference& part) const {
  const Part is = getPart(part);
  return is == Part::Curve || (is == Part::Edge && !spansProfiles(getCorners(part)));
}
bool FormDrawing::isConnectingEdge(const geo::Reference& part) const {
  return getPart(part) == Part::Edge && spansProfiles(getCorners(part));
}
bool FormDrawing::isAutoCreaseEdge(const geo::Reference& part) const {
  if (!isConnectingEdge(part)) return false;
  const FormCorners corners = getCorners(part);
  return std::any_of(corners.begin(), corners.end(), [&](const FormCorner& c) {
    const geo::CurveLoop& loop = loopOf(c);
    // Either end of an open loop counts as a crease, since no second curve meets there to compare
    // with.
    if (isEnd(c) || (c.number == 0 && loop.isOpen())) return true;
    const geo::Curve &on = curveFrom(c),
                     &before = loop.curves[(std::size_t(c.number) + loop.curves.size() - 1) % loop.curves.size()];
    // Compares the directions in which one curve leaves and the other arrives. Smooth joints give
    // 1; the limit lets through a bend of about 0.08 degrees. The index before wraps round: corner
    // 0 of a closed loop of 4 looks at curve 3.
    return dot(unit(on.at(on.start()).d1), unit(before.at(before.end()).d1)) < 1 - 1e-6;
  });
}

std::vector<geo::Reference> FormDrawing::getCurvesAndEdges(const geo::Reference& vertex) const {
  std::vector<geo::Reference> all;
  for (const FormCorner& c : getCorners(vertex)) {
    const int count = int(loopOf(c).curves.size());
    // The curve that arrives at the corner; the first corner of an open loop has none.
    if (c.number > 0 || !loopOf(c).isOpen())
      all.push_back(referToCurveFrom({c.profile, c.loop, (c.number + count - 1) % count}));
    if (!isEnd(c) && count > 1) all.push_back(referToCurveFrom(c));
    for (const geo::SolidPtr& solid : form_.getSolids())
      for (int edge = 0; edge < solid->edges(); ++edge) {
        // The distance is checked first, which spares naming and locating edges that do not touch
        // the corner.
        if (solid->curve(edge).closest(pointOf(c)).distance > kOnEdge) continue;
        const std::optional<geo::Name> name = nameOfEdge(*solid, edge);
        const geo::Reference found{{form_.id()}, name};
        // An edge without a name cannot be referred to, and edges within a profile are already
        // covered by the curves above.
        if (name && isConnectingEdge(found)) all.push_back(found);
      }
  }
  return all;
}

}  // namespace Vantrel::Engine
