/*
 * Works out the flat or unrolled face on which a curtain grid is laid, with its plane, its
 * outline, its bend if it is curved, and which side is its back. gridFaceOf chooses the way by the
 * grid's host: a wall gives the face from its axis, height and profile, a roof from its skin, and
 * other elements from a referenced face of their solid. The last two meet in faceIn, which takes
 * planes and cylinders only and mirrors the result if the heading asks for it. Roof faces then get
 * their openings.
 */
#include "engine/curtains/gridFaces.h"
#include "engine/curtains/CGDriver.h"
#include "engine/document/ADocument.h"
#include "engine/roofs/Roof.h"
#include "engine/solids/graphics.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

static std::optional<GridFace> faceOf(const VWall& wall) {
  if (!wall.axis) return {};
  // The axis is lifted by the base offset here and again for the bend, so that plane and bend
  // begin at the same height.
  const Vec up{0, 0, 1}, foot = wall.axis->from() + up * wall.baseOffset;
  GridFace face = GridFace::rectangle({foot, unit(wall.axis->at(wall.axis->start()).d1), up}, wall.getLength(),
                                      wall.height);
  if (wall.axis->kind() != geo::Curve::Kind::line)
    face.bend = wall.axis->transformed(geo::Trf::move(up * wall.baseOffset));
  face.looksBack = !wall.flipped;
  if (const std::optional<geo::Trf> lean = wall.getLean())  // it fills a sloping cell of another grid
    face.plane = {lean->point(face.plane.origin), lean->vector(face.plane.x), lean->vector(face.plane.y)};
  // A profile replaces the rectangle as outline; its points are already in the coordinates of the
  // face, so only x and y are used.
  if (wall.profile.empty()) return face;
  face.area.outer.clear();
  for (const CurvePtr& c : wall.profile) {
    const std::vector<Vec> points = c->tessellate();
    // The last point of a curve is left out because the next curve begins there. The label is the
    // running number of the side, so it goes on across curves.
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
      face.area.outer.push_back({{points[i].x, points[i].y}, int(face.area.outer.size())});
  }
  face.settle();
  return face;
}

// --- faces of solids

static geo::Region areaOf(const geo::Solid& solid, int face, auto placeOf) {
  geo::Region area;
  for (const int first : solid.loops(face)) {
    geo::Ring ring;
    for (const int half : solid.loop(first)) {
      const std::vector<Vec> points = solid.curveAlong(half).tessellate();
      for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({placeOf(points[i])});
    }
    ring = turnsOf(ring);  // an edge of a round face is a straight side when that is unrolled
    for (std::size_t i = 0; i < ring.size(); ++i) ring[i].label = int(i);
    // The first loop is taken as the outline and each further one as a hole, so the order in which
    // the solid gives its loops matters.
    if (area.outer.empty()) area.outer = std::move(ring);
    else area.holes.push_back(std::move(ring));
  }
  if (geo::area(area.outer) < 0) {  // it is seen from its inner side
    const auto turn = [](geo::Ring& ring) { std::reverse(ring.begin(), ring.end()); };
    turn(area.outer);
    for (geo::Ring& hole : area.holes) turn(hole);
  }
  return area;
}

// Along u, as far as the face does not say it.
struct Heading {
  Vec way{1, 0, 0};
  bool isMirrored = false;
};

// Along the longest straight side of a level face, or square to it: what is nearest to the way that was asked for.
static Vec alongSide(const geo::Solid& solid, int face, Vec normal, Vec asked, bool isMirrored) {
  std::vector<Vec> sides;
  double longest = 0;
  for (const int half : solid.loop(solid.loops(face)[0])) {
    const geo::Curve side = solid.curveAlong(half);
    if (side.kind() != geo::Curve::Kind::line) continue;
    sides.push_back(side.to() - side.from());
    longest = std::max(longest, length(sides.back()));
  }
  Vec best = asked;
  // Below any possible fit: the product of two unit vectors is at least -1, and the term for aside
  // adds no more than a millionth.
  double nearest = -2;
  const Vec aside = cross(normal, asked) * (isMirrored ? -1 : 1);  // it decides between two that are as near
  for (const Vec side : sides) {
    // Several sides may share the greatest length; all of them compete, shorter ones do not.
    if (length(side) < longest - geo::kShortCurve) continue;
    const Vec along = unit(side), across = cross(normal, along);
    // With a side at 45 degrees to the way asked for, two candidates both fit by about 0.707. The
    // small share of aside then parts them by some 1.4e-6, more than the 1e-9 needed to replace
    // the best.
    for (const Vec way : {along, across, -along, -across})
      if (const double fit = dot(way, asked) + dot(way, aside) * 1e-6; fit > nearest + 1e-9) best = way, nearest = fit;
  }
  return best;
}

static GridFace planeFace(const geo::Solid& solid, int face, const geo::Frame& frame, const Heading& heading) {
  // Level and within the face: a normal of (0, -1, 0) gives (1, 0, 0), and v then points straight
  // up. For a level face it has no length, and only then does the heading count.
  const Vec normal = frame.z(), along = cross({0, 0, 1}, normal);  // its own x need not be level
  GridFace made{geo::Frame::onNormal(frame.origin, normal), {}};
  const Vec level = heading.way - normal * dot(heading.way, normal);
  const auto leadBy = [&](Vec way) { made.plane = {frame.origin, unit(way), cross(normal, unit(way))}; };
  if (length(along) > geo::kNear) leadBy(along);
  else if (length(level) > geo::kNear) {
    // Turned round for a face that looks down or for a mirrored heading, but not for both at once.
    // faceIn mirrors the finished face later.
    const Vec asked = unit((normal.z > 0) == heading.isMirrored ? -level : level);
    leadBy(alongSide(solid, face, normal, asked, heading.isMirrored));
  }
  made.area = areaOf(solid, face, [&](Vec p) { return made.plane.in(p); });
  return made.fromItsCorner();
}

// Unrolled, with the axis upwards.
static std::optional<GridFace> roundFace(const geo::Solid& solid, int face, const geo::Cylinder& c) {
  const auto [low, high] = solid.envelope(face);
  const double turn = high.u - low.u;
  if (!(turn < 2 * geo::kPi - geo::kNear)) return {};  // it closes on itself: there is no border to begin at
  const bool isUpright = c.frame.z().z >= 0;
  const geo::Curve arc = geo::Curve::arc(c.frame, c.radius, low.u, high.u);
  GridFace made;
  // If the axis points down, the arc is run backwards and up is reversed, so that v still rises.
  made.bend = isUpright ? arc : arc.reversed();
  const Vec along = unit(made.bend->at(made.bend->start()).d1), up = isUpright ? c.frame.z() : -c.frame.z();
  made.plane = {made.bend->from(), along, up};
  // Some have their heights against their frame.
  const double rise = dot(solid.at(face, {low.u, high.v}).point - solid.at(face, low).point, up) > 0 ? 1 : -1;
  made.area = areaOf(solid, face, [&](Vec p) {
    const Vec2 at = solid.project(face, p).value_or(low);
    double angle = at.u - low.u;
    // The projected angle can be a full turn off the range of the face; this brings it back
    // between 0 and turn.
    if (angle < -geo::kNear) angle += 2 * geo::kPi;
    if (angle > turn + geo::kNear) angle -= 2 * geo::kPi;
    // Angle times radius is the length along the arc. With radius 2, a turn of 1.5 and an angle of
    // 0.5, u is 1 on an upright axis and 2 on a reversed one.
    return Vec2{(isUpright ? angle : turn - angle) * c.radius, at.v * rise};
  });
  // The solid's normal at the middle of the face is compared with the one the grid face has there;
  // if they oppose each other, the grid face looks back.
  const Vec2 middle = (low + high) * 0.5;
  const geo::SurfacePoint there = solid.at(face, middle);
  made.looksBack = dot(there.normal, made.getNormal(made.placeOf(there.point))) < 0;
  return made;
}

static std::optional<GridFace> faceIn(const geo::Solid& solid, int face, const Heading& heading) {
  const geo::Surface surface = solid.surface(face);
  std::optional<GridFace> made;
  if (const auto* plane = std::get_if<geo::Plane>(&surface)) made = planeFace(solid, face, plane->frame, heading);
  else if (const auto* round = std::get_if<geo::Cylinder>(&surface)) made = roundFace(solid, face, *round);
  if (made && heading.isMirrored) made = made->mirrored();
  if (made) made->settle();
  return made;
}

static std::optional<GridFace> faceAt(const ADocument& document, const geo::Reference& reference,
                                      const Heading& heading) {
  const Element* owner = reference.path.empty() ? nullptr : document.find(reference.path[0]);
  const auto at = owner && reference.name ? geo::locate(owner->getGeometry(), reference) : std::nullopt;
  if (!at || at->face < 0) return {};
  const geo::SolidPtr solid = at->solid().transformed(at->trf);
  // The face is looked up again by name in the moved solid, and the first match is taken.
  const std::vector<int> faces = geo::find(*solid, *reference.name);
  return faces.empty() ? std::nullopt : faceIn(*solid, faces[0], heading);
}
std::optional<GridFace> findGridFace(const ADocument& document, const geo::Reference& face) {
  return faceAt(document, face, {});
}
bool canHaveGrid(const ADocument& document, const geo::Reference& face) {
  return findGridFace(document, face).has_value();
}

// The place on a face that lies above or below a point. None: there is none.
static std::optional<Vec2> placeBeneath(const GridFace& face, Vec p) {
  const geo::Frame& plane = face.plane;
  if (!face.bend) {
    const double rise = plane.z().z;
    // Going down by height / rise reaches the plane: at a height of 1 and a rise of 0.5 that is 2
    // units. An upright plane has no rise, so a vertical line finds no single place on it.
    return std::abs(rise) < geo::kNear ? std::nullopt : std::optional(plane.in(p - Vec{0, 0, plane.height(p) / rise}));
  }
  // A round face is handled only if its axis is level. The share of p along the axis is taken off
  // first, so that the vertical line lies in the plane of the arc, and added again at the end.
  if (std::abs(plane.y.z) > geo::kNear) return {};
  const Vec aside = plane.y * dot(p - plane.origin, plane.y);
  const geo::Crossings met = intersect(face.bend->unbound(), geo::Curve::unboundLine(p - aside, {0, 0, 1}));
  // The full circle can be met twice, above and below; the meeting point nearest to the real arc
  // is the one on the face.
  const auto missedBy = [&](const auto& m) { return distance(m.point, face.bend->closest(m.point).point); };
  const auto best = std::min_element(met.points.begin(), met.points.end(),
                                     [&](const auto& a, const auto& b) { return missedBy(a) < missedBy(b); });
  return face.placeOf(best == met.points.end() ? p : best->point + aside);
}

static double areaOf(const std::vector<geo::Region>& regions) {
  double sum = 0;
  for (const geo::Region& r : regions) sum += geo::area(r);
  return sum;
}

// All openings are cut upright: glass is thin.
static void cutOpenings(GridFace& face, const RoofBase& roof) {
  // Each outer corner of an opening is carried onto the face, and corners without a place there
  // are left out. Holes within an opening are not looked at.
  for (const Element* opening : roof.getOpenings()) {
    const SketchPlan drawn = Sketch::of(*opening).getPlan();
    for (const geo::Region& r : drawn.regions) {
      geo::Region on;
      for (const geo::Side& s : r.outer)
        if (const std::optional<Vec2> place = placeBeneath(face, drawn.plane.at(s.at))) on.outer.push_back({*place});
      if (geo::area(on.outer) < 0) std::reverse(on.outer.begin(), on.outer.end());
      const double rest = areaOf(subtract(face.area, {&on, 1}));
      // An opening counts only if it takes a real piece out of the area; one that lies beside the
      // face leaves the area as it was. It is stored whole, and the area itself is not changed.
      if (geo::area(face.area) - rest > geo::kShortCurve * geo::kShortCurve) face.openings.push_back(std::move(on));
    }
  }
}

// Roofs lie under the open sky: the outer side of a face that looks down is its back.
static std::optional<GridFace> faceOf(const RoofBase& roof, const geo::Name& name, const Heading& heading) {
  const geo::SolidPtr skin = roof.getSkin();
  const std::vector<int> faces = geo::find(*skin, name);
  std::optional<GridFace> made = faces.empty() ? std::nullopt : faceIn(*skin, faces[0], heading);
  if (made && made->getNormal({}).z < 0) made->looksBack = !made->looksBack;
  if (made) cutOpenings(*made, roof);
  return made;
}

std::optional<GridFace> gridFaceOf(const CGDriver& grid) {
  const Element* host = grid.document().find(grid.hostId);
  if (const VWall* wall = cast<VWall>(host)) return faceOf(*wall);
  const geo::Reference& face = grid.reference;
  const Heading heading{geo::toVec(grid.heading), grid.isMirrored};
  // A roof needs the name of the face, since its skin is searched by name; without one there is no
  // grid face.
  if (const auto* roof = cast<RoofBase>(host)) return face.name ? faceOf(*roof, *face.name, heading) : std::nullopt;
  return faceAt(grid.document(), face, heading);
}

}  // namespace Vantrel::Engine
