/*
 * Keeps a point with axes on its host. The host field says where on the host the point belongs,
 * while position, xVec and yVec hold where that was last found to be. Setters change the host's
 * values to the nearest place; follow goes the other way and lays the point into the host's frame,
 * turned by rotation. A move only sets wasCarried, since it is not known then whether the host
 * moves too, and follow settles that later. HostedPoints calls follow again for points whose host
 * was reshaped.
 */
#include "engine/points/ReferencePoint.h"
#include "engine/document/ADocument.h"
#include "engine/document/Holder.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"
#include "engine/repeats/OwnInEachPlace.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;

ElementId ReferencePoint::create(ADocument& document, const Frame& frame) {
  const auto made = document.add<ReferencePoint>();
  made->lieIn(frame);
  return made->id();
}

void ReferencePoint::lieIn(const Frame& frame) {
  // The third axis is not kept: getFrame builds a frame from these three, and z comes from x and
  // y.
  position = geo::toXYZ(frame.origin);
  xVec = geo::toXYZ(frame.x);
  yVec = geo::toXYZ(frame.y);
}

// --- on its host

bool ReferencePoint::isHosted() const {
  // Looks up the first host alone; whether the place on it still exists is for getFrame to say.
  return host.kind != PointHost::Nothing && !host.on.path.empty() && document().find(host.on.path[0]);
}

static Frame turned(const Frame& f, double angle) {
  const double c = std::cos(angle), s = std::sin(angle);
  // Turns about z, from x towards y: at a quarter turn x becomes the old y, and y the old x
  // reversed.
  return {f.origin, f.x * c + f.y * s, f.y * c - f.x * s};
}

Err ReferencePoint::setHost(const PointHost& on) {
  // Asked before anything is changed, so a refused host leaves the point as it was. Of several
  // places the one near the present position counts. A host of kind Nothing is accepted and sets
  // the point free.
  const auto there = on.getFrame(document(), geo::toVec(position));
  if (on.kind != PointHost::Nothing && !there) return Err::Failed;
  host = on;
  rotation = 0;
  if (there) lieIn(*there);
  return Err::None;
}

// What keeps its distance to another point may be bound to some of the axes.
PointHost ReferencePoint::hostNear(const Vec& place) const {
  static constexpr bool isFree[][3]{{true, true, true},  {false, true, true},  {true, false, true},
                                    {true, true, false}, {true, false, false}, {false, true, false},
                                    {false, false, true}};
  // The rows of isFree are indexed by the constraint and tell which of x, y and z may change. With
  // {true, true, false} the new u and v are taken, but offset keeps its old value, however far the
  // place is along z.
  PointHost there = host.movedTo(document(), place);
  if (host.kind != PointHost::FromPoint || !isMember(constraint)) return there;
  const auto& [x, y, z] = isFree[std::size_t(constraint)];
  if (!x) there.u = host.u;
  if (!y) there.v = host.v;
  if (!z) there.offset = host.offset;
  return there;
}

void ReferencePoint::setPosition(const XYZ& to) {
  // The position is the wished one for now, perhaps off the host. The host's values are fitted to
  // it, and follow then brings the point onto the host.
  position = to;
  if (isHosted()) host = hostNear(geo::toVec(to));
}

void ReferencePoint::setFrame(const Frame& frame) {
  lieIn(frame);
  if (!isHosted()) return;
  host = hostNear(frame.origin);
  // The host gives the normal, so of the wished axes just the direction of x within the host's
  // plane is kept, as rotation. Must come after hostNear, as the axes may differ from place to
  // place.
  if (const auto there = host.getFrame(document(), frame.origin)) turnTo(frame.x, *there);
}
void ReferencePoint::turnTo(const Vec& x, const Frame& onHost) {
  // The reverse of turned: an x along the host's y gives a quarter turn. What x has along the
  // normal drops out, and an x wholly along it gives 0.
  rotation = std::atan2(dot(x, onHost.y), dot(x, onHost.x));
}

void ReferencePoint::transform(const geo::Trf& by) {
  Parent::transform(by);
  wasCarried = isHosted();
}
// Where it stands and its x are shared with other places, if its host is: all else follows from these and the host.
FieldSet ReferencePoint::getFollowing(FunctionRef<bool(ElementId)> isHere) const {
  // A free point has nothing to derive its fields from.
  if (!isHosted()) return 0;
  const ARuntimeClass& c = getRuntimeClass();
  const FieldSet turned = c.bitOf(&ReferencePoint::yVec) | c.bitOf(&ReferencePoint::rotation);
  return isHere(host.on.path[0]) ? turned
                                 : turned | c.bitOf(&ReferencePoint::position) | c.bitOf(&ReferencePoint::xVec);
}

bool ReferencePoint::isLike(const Element& state) const {
  const PointHost& wanted = static_cast<const ReferencePoint&>(state).host;
  // A host outside the repeated group cannot be matched between places, so any such reference on
  // either side counts as alike and is left as it is.
  const auto isOutside = [&](const geo::Reference& on) {
    return !on.path.empty() && !areRepeatedTogether(*this, on.path[0]);
  };
  for (const PointHost* each : {&host, &wanted})
    if (isOutside(each->on) || isOutside(each->other)) return true;
  // Values such as u, v and offset are not compared: points on matching hosts are alike even if
  // they stand elsewhere on them.
  return host.kind == wanted.kind && host.on == wanted.on && host.other == wanted.other;
}
void ReferencePoint::becomeLike(const Element& state) const {
  const auto& wanted = static_cast<const ReferencePoint&>(state);
  const Edit<ReferencePoint> self = document().edit(*this);
  // Position and axes are not copied; they come from the host through follow.
  self->host = wanted.host;
  self->rotation = wanted.rotation;
}

namespace {
// A host may look otherwise once all others are up to date: walls grow or shrink where they meet, others lose what cuts
// them. So hosted points look again then.
class HostedPoints final : public Holder {
  // Gathers hosted points that changed and those whose host was reshaped, and lets them follow in
  // hold. The map may still list a point under a host it has left; that costs one more call of
  // follow, which edits nothing if the point already lies right.
  ADocument& document_;
  std::vector<ElementId> renewed_;
  kvx::map<ElementId, kvx::set<ElementId>> on_;  // points, by what they stand on
public:
  explicit HostedPoints(ADocument& document) : Holder(Turn::HostedPoints), document_(document) {}
  void changed(const Element& e) override {
    const auto* point = cast<ReferencePoint>(&e);
    if (!point || !point->isHosted()) return;
    renewed_.push_back(e.id());
    // A crossing depends on two hosts, so the point is listed under both.
    for (const geo::Reference* r : {&point->host.on, &point->host.other})
      if (!r->path.empty()) on_[r->path[0]].insert(e.id());
  }
  void gone(const Element& e) override { on_.erase(e.id()); }
  void reshaped(ElementId host) override {
    if (const auto points = on_.find(host); points != on_.end())
      renewed_.insert(renewed_.end(), points->second.begin(), points->second.end());
  }
  std::vector<ElementId> hold(bool) override {
    // Comes before the list is taken, so that points which reshaped adds by then are in this
    // round.
    if (!on_.empty()) document_.tellReshaped();
    std::vector<ElementId> failed;
    // The list is emptied before the walk: ids that come in while follow edits points go into the
    // new list, not the one being walked. Points that are gone by now are not found and are passed
    // over.
    for (const ElementId id : std::exchange(renewed_, {}))
      if (const auto* point = document_.find<ReferencePoint>(id)) try {
          // One point that throws does not keep the others from following; its id is reported as
          // failed.
          point->follow(document_);
        } catch (const std::exception&) { failed.push_back(id); }
    return failed;
  }
};
}  // namespace

void ReferencePoint::regenerate(ADocument& document) const {
  if (!isHosted()) return;
  document.overview<HostedPoints>();
  if (!wasCarried) follow(document);  // else it looks for its place on a host that has its neighbours again
}

void ReferencePoint::follow(ADocument& document) const {
  if (!isHosted() || !document.isModifiable()) return;  // undo and files bring back where it was
  // A copy, taken before any edit: the place and axes to compare with, and to search near to.
  const Frame before = getFrame();
  auto there = host.getFrame(document, before.origin);
  if (wasCarried) {
    const auto self = document.edit(*this);
    // Cleared even if the host has no such place now, so a move is settled once.
    self->wasCarried = false;
    // The host's place is where the point was carried to, so the host's values still hold. Just
    // the rotation is worked out anew, from the x that was carried along.
    if (there && near(there->origin, before.origin)) self->turnTo(before.x, *there);
    else if (there) {  // its host did not go along
      self->host = hostNear(before.origin);
      there = host.getFrame(document, before.origin);
    }
  }
  if (!there) return;  // it waits where it is until the host has that place again
  const Frame now = turned(*there, rotation);
  const auto same = [](Vec a, Vec b) { return near(a, b, geo::kEqual); };
  // Edits only on a real difference; a second call with nothing changed leaves the document alone.
  if (!same(now.origin, before.origin) || !same(now.x, before.x) || !same(now.y, before.y))
    document.edit(*this)->lieIn(now);
}

// --- what is seen of it, and what others use

ElementId ReferencePoint::getCategoryId() const {
  return adaptiveType == AdaptivePointType::ReferencePoint ? BuiltInCategory::OST_ReferencePoints
                                                           : BuiltInCategory::OST_AdaptivePoints;
}

geo::RepPtr ReferencePoint::getGeometry() const {
  return std::make_shared<const geo::Rep>(geo::Rep{{{.shape = geo::toVec(position),
                                                     .origin = {{}, 0, 0, geo::Role::curve, -1},
                                                     .levels = visibility.getLevels(),
                                                     .visible = isVisible,
                                                     .sides = visibility.getSides()}}});
}

void ReferencePoint::annotate(Notes& notes) const {
  if (!isVisible || showPlanes != CoordinatePlaneVisibility::Always || notes.isHidden(getCategoryId())) return;
  // Half a side: 5 mm on paper, so 500 mm in the model at a scale of 100.
  const double half = 5 * kMillimetre * notes.look.scale;
  // XY has to come first: with showNormalPlaneOnly the loop ends after it, and its normal is the
  // point's z.
  for (const Plane plane : {XY, YZ, XZ}) {
    const Frame f = *getFeature(planeOf(id(), plane)).as<Frame>();
    const Vec u = f.x * half, v = f.y * half;
    const Vec corners[]{f.origin - u - v, f.origin + u - v, f.origin + u + v, f.origin - u + v};
    std::vector<geo::Vec2> path;
    // The first corner comes again to close the square.
    for (const int i : {0, 1, 2, 3, 0}) path.push_back(notes.at(corners[i]));
    notes.paper.line(notes.penOf(getCategoryId()), path);
    if (showNormalPlaneOnly) return;
  }
}

geo::Reference ReferencePoint::planeOf(ElementId point, Plane plane) {
  // The plane's number travels in the curve of the face's name, and getFeature reads it from
  // there; the two must agree.
  return {{point}, geo::Name{{{}, int(plane), 0, geo::Role::side}, {}, {}}};
}
geo::Feature ReferencePoint::getFeature(const geo::Reference& part) const {
  // Without the name of a side, the point itself is meant.
  if (!part.name || part.name->face.role != geo::Role::side) return {geo::toVec(position)};
  const Frame f = getFrame();
  switch (part.name->face.curve) {
    case YZ:
      // The axes are taken in turn, so that the normal of each plane is the axis left out: y and z
      // give x, z and x give y.
      return {Frame{f.origin, f.y, f.z()}};
    case XZ:
      return {Frame{f.origin, f.z(), f.x}};
    case XY:
      return {f};
    default:
      return {};
  }
}

// --- its parameters, which a family can drive: those that fit how it is hosted

template<PointHost::Kind kind, double PointHost::*member>
static std::optional<double> getPlace(const ReferencePoint& p) {
  // No value means that the parameter does not fit the present host.
  return p.host.kind == kind ? std::optional(p.host.*member) : std::nullopt;
}
template<double PointHost::*member> static void setPlace(ReferencePoint& p, double value) { p.host.*member = value; }

template<PointOnCurveMeasurementType type> static std::optional<double> getMeasure(const ReferencePoint& p) {
  // Six parameters share the one value, and at most the one of the present type has it.
  const bool has = p.host.kind == PointHost::OnCurve && p.host.location.type == type;
  return has ? std::optional(p.host.location.value) : std::nullopt;
}
static void setMeasure(ReferencePoint& p, double value) { p.host.location.value = value; }

static std::optional<double> getRotation(const ReferencePoint& p) {
  return p.isHosted() ? std::optional(p.rotation) : std::nullopt;
}
static void setRotation(ReferencePoint& p, double angle) { p.rotation = angle; }

void ReferencePoint::properties(Properties<ReferencePoint>& p) {
  using enum BuiltInParameter;
  using enum PointOnCurveMeasurementType;
  // The setters write plain values without moving the point; follow brings it there.
  p.add<&getRotation, &setRotation>(POINT_ELEMENT_ROTATION_ANGLE);
  p.add<&getPlace<PointHost::OnPlane, &PointHost::offset>, &setPlace<&PointHost::offset>>(POINT_ELEMENT_OFFSET,
                                                                                          &ReferencePoint::host);
  p.add<&getPlace<PointHost::OnFace, &PointHost::u>, &setPlace<&PointHost::u>>(POINT_ELEMENT_HOSTED_ON_FACE_U_PARAM,
                                                                               &ReferencePoint::host);
  p.add<&getPlace<PointHost::OnFace, &PointHost::v>, &setPlace<&PointHost::v>>(POINT_ELEMENT_HOSTED_ON_FACE_V_PARAM,
                                                                               &ReferencePoint::host);
  p.add<&getMeasure<NonNormalizedCurveParameter>, &setMeasure>(POINT_ELEMENT_NON_NORMALIZED_CURVE_PARAMATER,
                                                               &ReferencePoint::host);
  p.add<&getMeasure<NormalizedCurveParameter>, &setMeasure>(POINT_ELEMENT_NORMALIZED_CURVE_PARAMATER,
                                                            &ReferencePoint::host);
  p.add<&getMeasure<SegmentLength>, &setMeasure>(POINT_ELEMENT_SEGMENT_LENGTH, &ReferencePoint::host);
  p.add<&getMeasure<NormalizedSegmentLength>, &setMeasure>(POINT_ELEMENT_NORMALIZED_SEGMENT_LENGTH,
                                                           &ReferencePoint::host);
  p.add<&getMeasure<ChordLength>, &setMeasure>(POINT_ELEMENT_CHORD_LENGTH, &ReferencePoint::host);
  p.add<&getMeasure<Angle>, &setMeasure>(POINT_ELEMENT_ANGLE, &ReferencePoint::host);
}

}  // namespace Vantrel::Engine
