/*
 * Finds the ground of a reinforcement region on its host's face, keeps the bars laid there until
 * something they depend on changes, and moves the region's sketch along with the face. getGround()
 * joins the pieces of the face into one flat area, measures the concrete behind it and notes a
 * cover for each side. getBars() compares the present state with the remembered one and calls
 * lay() only when they differ; count and volume are read from its result. makeBar() gives a single
 * bar its hooks and its place in space.
 */
#include "engine/reinforcement/Region.h"
#include "engine/elements/Properties.h"
#include "engine/geometry/planes.h"
#include "engine/reinforcement/HeldBars.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/extent.h"
#include "engine/solids/feature.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec, geo::Vec2;

// --- where it lies

std::optional<geo::Reference> ReinforcementRegion::findFace(const Element& host) {
  // Only walls and floors offer a face here: the exterior one of a wall, the top of a floor. The
  // first that has a plane is taken; with none the result is empty.
  if (!RebarHost::canHold(host)) return {};
  const auto* wall = cast<VWall>(&host);
  if (!wall && !cast<Floor>(&host)) return {};
  const std::vector<geo::Reference> all = static_cast<const HostObj&>(host).getFaces(wall ? HostObj::Side::Exterior
                                                                                          : HostObj::Side::Top);
  for (const geo::Reference& face : all) {
    const geo::Feature plane = host.getFeature(face);
    if (plane.as<Frame>()) return face;
  }
  return {};
}

static geo::Region regionOf(const HostFace& face, const Frame& plane) {
  geo::Region region;
  // The first loop becomes the outline and later ones holes, so this relies on the solid giving
  // the outline first.
  for (const int first : face.solid->loops(face.face)) {
    geo::Ring ring;
    for (const int half : face.solid->loop(first)) {
      const std::vector<Vec> points = face.solid->curveAlong(half).tessellate();
      // The last point of an edge is left out because the next edge begins there: a square of
      // straight edges gives 4 points, not 8.
      for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({plane.in(face.placed.point(points[i]))});
    }
    if (region.outer.empty()) region.outer = std::move(ring);
    else region.holes.push_back(std::move(ring));
  }
  // The outline must run with positive area. The holes are turned along with it, so that they keep
  // their sense against it.
  if (geo::area(region.outer) < 0) geo::eachRing(region, [](geo::Ring& r) { std::reverse(r.begin(), r.end()); });
  return region;
}

namespace {
// Each side of an area keeps the cover of the face that goes down there.
class SideCovers {
  struct Upright {
    HostFace::Plane plane;
    double cover;
  };
  const double common_;
  std::vector<Upright> others_;  // those with another cover
public:
  // Keeps only faces whose cover differs from the common one, as of() falls back on that anyway. A
  // face without corners is passed over, since planeAt() needs a point near which to touch it.
  SideCovers(const std::vector<HostFace>& faces, const Frame& plane, double common) : common_(common) {
    for (const HostFace& f : faces) {
      if (std::abs(f.cover - common) < geo::kEqual || f.corners.empty()) continue;
      const HostFace::Plane p = f.planeAt(f.corners[0]);
      // Below 0.7 the normals stand more than about 45 degrees apart, so the face goes down from
      // the area rather than running along it.
      if (std::abs(dot(p.out, plane.z())) < 0.7) others_.push_back({p, f.cover});
    }
  }
  double of(Vec from, Vec to) const {
    // Both ends of the side must lie on the face's plane; one alone would also catch the
    // neighbouring sides that meet it at a corner. The first match decides.
    for (const Upright& u : others_)
      if (std::abs(dot(from - u.plane.at, u.plane.out)) < 1e-4 && std::abs(dot(to - u.plane.at, u.plane.out)) < 1e-4)
        return u.cover;
    return common_;
  }
};
}  // namespace

// Works in the plane of the face: joins its pieces, looks for the far side of the concrete, cuts
// the area to the sketch if there is one to follow, and labels the sides with covers. Empty when
// the host is gone or no flat face bears the name.
std::optional<ReinforcementRegion::Ground> ReinforcementRegion::getGround() const {
  const Element* host = document().find(hostId);
  if (!host) return {};
  const RebarHost concrete(*host);
  const std::vector<HostFace> faces = concrete.getFaces();
  Ground ground;
  geo::Arrangement drawing;
  const HostFace* own = nullptr;
  for (const HostFace& f : faces) {
    // A face split by others gives several pieces with the same name. The first sets the plane,
    // and all flat ones go into the drawing.
    if (!f.isCalled(face) || f.isRound) continue;
    if (!own) {
      const HostFace::Plane p = f.plane;
      ground.plane = Frame::onNormal(p.at, p.out);
      own = &f;
    }
    drawing.add(regionOf(f, ground.plane), geo::Arrangement::second);
  }
  if (!own) return {};
  const Vec out = ground.plane.z();
  const HostFace* opposite = nullptr;
  for (const HostFace& f : faces) {
    if (!f.isOwn || f.isRound) continue;
    const HostFace::Plane p = f.plane;
    const double below = -ground.plane.height(p.at);
    // The far side must look the other way, within about 8 degrees, and lie behind the face by at
    // least the shortest curve. Of several the nearest wins: with faces 0.5 and 1.0 behind, the
    // thickness is 0.5.
    if (dot(p.out, out) > -0.99 || below < geo::kShortCurve || (opposite && below > ground.thickness)) continue;
    opposite = &f;
    ground.thickness = below;
  }
  // Without a far side, the cover of the face itself serves for both depths.
  ground.depths = {own->cover, opposite ? opposite->cover : own->cover};
  if (const auto* area = cast<AreaReinforcement>(this)) {
    const SketchPlan plan = Sketch::of(*area).getPlan();
    for (geo::Region r : plan.regions) {
      geo::eachRing(r, [&](geo::Ring& ring) {
        // Sketch points go out to space and back into the plane of the face, as the two planes may
        // have different origins and axes.
        for (geo::Side& s : ring) s.at = ground.plane.in(plan.plane.at(s.at));
      });
      // Seen from the face, a sketch plane that looks the other way turns its rings round, so
      // their sense is restored before they are drawn.
      if (geo::area(r.outer) < 0) geo::eachRing(r, [](geo::Ring& ring) { std::reverse(ring.begin(), ring.end()); });
      drawing.add(r, geo::Arrangement::first);
    }
    // Keeps what lies both in the sketch and on the face, so a sketch that reaches past the edge
    // of the concrete is cut there.
    ground.area = drawing.regions([](int inSketch, int inFace) { return inSketch > 0 && inFace > 0; });
  } else ground.area = drawing.regions([](int, int inFace) { return inFace > 0; });
  const CoverType* common = concrete.getCommonCover();
  const SideCovers covers(faces, ground.plane, common ? common->coverDistance : 0);
  geo::eachRing(ground.area, [&](geo::Ring& ring) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      // The label is the index of the side's cover, so it must be read before the push. If the
      // first ring has 4 sides they get 0 to 3, and the next ring starts at 4. The remainder below
      // leads the last side back to the first point.
      ring[i].label = int(ground.covers.size());
      ground.covers.push_back(covers.of(ground.plane.at(ring[i].at), ground.plane.at(ring[(i + 1) % ring.size()].at)));
    }
  });
  return ground;
}

// --- its bars

// What they follow from, as it was when they were laid. The solids live on with it, so none is taken for another.
struct ReinforcementRegion::Known {
  std::vector<geo::SolidPtr> solids;
  // Compared place by place, so getBars() must gather them in the same order each time. An element
  // that comes or goes changes the length of the list and so counts as a change.
  std::vector<std::uint64_t> states;
  LaidBars bars;
};

double LaidBars::getLength() const {
  double sum = 0;
  for (const BarRow& r : rows) sum += r.length * r.count;
  return sum;
}

// The reference points into the remembered record, which a later call may replace; don't keep it
// across changes of the model.
const LaidBars& ReinforcementRegion::getBars() const {
  const auto now = std::make_shared<Known>();
  const Element* host = document().find(hostId);
  if (const geo::RepPtr shape = host ? host->getGeometry() : nullptr)
    eachPiece(*shape, geo::kAllThere, [&](const geo::Node& piece, const geo::Trf&) {
      if (const auto* solid = std::get_if<geo::SolidPtr>(&piece.shape)) now->solids.push_back(*solid);
    });
  now->states.push_back(changedAt());
  for (const SketchBase* s : document().users<&SketchBase::userId>(id()))
    for (const CurveElem* c : s->getCurves()) now->states.push_back(c->changedAt());
  // A host of which nothing has been said adds no entry. Once its data is made the list grows, and
  // the bars are laid again.
  if (const RebarHostData* data = host ? RebarHostData::of(*host) : nullptr) now->states.push_back(data->changedAt());
  // Every cover, bar and hook type of the document counts, whether the region uses it or not. That
  // lays bars more often than needed, but no list of the types in use has to be kept.
  for (const ARuntimeClass* c : {&classOf<CoverType>(), &classOf<RebarBarType>(), &classOf<RebarHookType>()})
    document().elements().each(*c, [&](const Element& e) { now->states.push_back(e.changedAt()); });
  if (known_ && known_->solids == now->solids && known_->states == now->states) return known_->bars;
  // The old record is replaced only after lay() has returned, so an exception there leaves it as
  // it was.
  now->bars = lay();
  known_ = now;
  return known_->bars;
}

int ReinforcementRegion::getCount() const {
  int count = 0;
  for (const BarRow& r : getBars().rows) count += r.count;
  return count;
}

double ReinforcementRegion::getVolume() const {
  double volume = 0;
  for (const BarRow& r : getBars().rows)
    if (const auto* type = document().find<RebarBarType>(r.barTypeId))
      volume += r.count * r.length * geo::kPi * type->barDiameter * type->barDiameter / 4;
  return volume;
}

// Draws the bar flat, with x along it and y inwards, adds the hooks there and then carries the
// corners into space. The two points must differ, as the direction is made from them.
LaidBar ReinforcementRegion::makeBar(int layer, const RebarBarType& type, Vec from, Vec to, Vec inwards,
                                     const std::array<BarEnd, 2>& ends) const {
  std::array<const RebarHookType*, 2> hooks{};
  std::array<RebarHookOrientation, 2> sides{};
  for (std::size_t end = 0; end < 2; ++end) {
    // Where no hook type is found the pointer stays null; the end is then straight and the bar
    // reaches the full distance.
    hooks[end] = document().find<RebarHookType>(ends[end].hookTypeId);
    sides[end] = ends[end].isTurnedOut ? RebarHookOrientation::Right : RebarHookOrientation::Left;
  }
  const BarSize size = sizeOf(RebarBendData(type, hooks[0], hooks[1], RebarStyle::Standard), hooks, sides);
  BarLine line;
  // Hooks stand upright at its ends, within them.
  const double first = hooks[0] ? type.barDiameter / 2 : 0, last = hooks[1] ? type.barDiameter / 2 : 0;
  // The middle line stops half a diameter short at a hooked end, so that the outer side of an
  // upright hook is level with the end: 0.25 inch for a bar of 0.5 inch.
  line.corners = {{{first, 0}}, {{distance(from, to) - last, 0}}};
  const Frame plane{from, unit(to - from), inwards};
  std::vector<BarCorner> corners;
  for (const BarLine::Corner& c : line.withHooks(size).corners) corners.push_back({plane.at(c.at), c.radius});
  return {layer, 0, type.barDiameter, piecesOf(std::move(corners))};
}

// Empty while the region has no sketch or the sketch has no plane; follow() then leaves the region
// where it is.
std::optional<Frame> ReinforcementRegion::getPlane() const {
  const auto* sketch = SketchBase::findOf<Sketch>(*this, 0);
  const SketchPlane* plane = sketch ? sketch->getSketchPlane() : nullptr;
  return plane ? plane->getPlane() : std::nullopt;
}
std::vector<geo::Curve> ReinforcementRegion::getSketched() const {
  std::vector<geo::Curve> all;
  if (const auto* sketch = SketchBase::findOf<Sketch>(*this, 0))
    for (const CurveElem* c : sketch->getCurves()) all.push_back(*c->curve);
  return all;
}

void ReinforcementRegion::regenerate(ADocument& document) const {
  document.overview<HeldBars>();  // which hears of it
  // No bars are laid here; getBars() does that when somebody asks.
  requireSketch();
}

// Carries the region and its sketch to where the face lies now. A given movement is applied to the
// old plane first, so the sketch also follows shifts and turns within the face, which the face's
// plane alone cannot tell.
void ReinforcementRegion::follow(const std::vector<HostFace>& faces, const std::optional<geo::Trf>& along) const {
  const auto own = std::find_if(faces.begin(), faces.end(), [&](const HostFace& f) { return f.isCalled(face); });
  const std::optional<Frame> before = getPlane();
  if (own == faces.end() || own->isRound || !before) return;
  const auto placed = [](const Frame& f) { return geo::Trf{f.x, f.y, f.z(), f.origin}; };
  const Frame carried = along ? Frame{along->point(before->origin), along->vector(before->x), along->vector(before->y)}
                              : *before;
  // The normal is turned to the side to which the sketch already looks, so that following the face
  // does not flip the sketch over.
  const Vec out = own->plane.out * (dot(own->plane.out, carried.z()) < 0 ? -1 : 1);
  const Frame now = geo::laidOn(carried, Frame::onNormal(own->plane.at, out));
  // Ends before anything is opened for editing, so a face that has not moved causes no change. The
  // third axis follows from x and y and needs no test.
  if (near(now.origin, before->origin) && near(now.x, before->x) && near(now.y, before->y)) return;
  const std::optional<geo::Trf> back = placed(*before).inverse();
  if (!back) return;
  // Read from right to left: the old place is undone, then the new one applied. The same movement
  // then goes to the region and the curves, which keeps them together.
  const geo::Trf by = placed(now) * *back;
  const Sketch& sketch = Sketch::of(*this);
  document().edit(*this)->transform(by);
  for (const CurveElem* c : sketch.getCurves()) document().edit(*c)->transform(by);
  // leaveFor() may answer with another plane than the present one; the sketch is then pointed to
  // it, and otherwise it stays unedited.
  if (const ElementId own = sketch.getSketchPlane()->leaveFor(now); own != sketch.planeId)
    document().edit(sketch)->planeId = own;
}

void ReinforcementRegion::properties(Properties<ReinforcementRegion>& p) {
  using enum BuiltInParameter;
  // Count and volume come from getBars(), so reading them after a change may lay the bars anew.
  p.add<&ReinforcementRegion::getCount>(REIN_EST_NUMBER_OF_BARS);
  p.add<&ReinforcementRegion::getTotalLength>(REIN_EST_BAR_LENGTH);
  p.add<&ReinforcementRegion::getVolume>(REIN_EST_BAR_VOLUME);
}

}  // namespace Vantrel::Engine
