/*
 * Keeps a plane for drawing where its support is and takes the drawn curves along. A support is a
 * reference to an element or to a part of it; planeOf() and faceOf() look it up, and regenerate()
 * lays the plane there anew and moves the curves by the same step. on() shares one plane among
 * those who ask for the same support, while touching() makes one for a single user on a round
 * face. leaveFor() gives a user another place without disturbing others.
 */
#include "engine/sketches/SketchPlane.h"
#include "engine/cuts/SolidCut.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/planes.h"
#include "engine/hosts/onSlabs.h"
#include "engine/repeats/placing.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/Supports.h"
#include "engine/solids/feature.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

using geo::Frame;

// The plane that a reference names. None: it is gone, or was none.
static std::optional<Frame> planeOf(const ADocument& document, const geo::Reference& support) {
  const Element* e = support.path.empty() ? nullptr : document.find(support.path[0]);
  if (!e) return {};
  if (!support.name) return e->getPlane();
  geo::Feature feature;
  // The uncut shape is asked first, so that a plane keeps its face even where a cut has taken that
  // away.
  whileUncut(*e, [&] { feature = e->getFeature(support); });
  if (!feature) feature = e->getFeature(support);  // a face of the cut
  const Frame* plane = feature.as<Frame>();
  return plane ? std::optional(*plane) : std::nullopt;
}

// The same of a round face, where a plane touches it.
static std::optional<geo::Located> faceOf(const ADocument& document, const geo::Reference& support) {
  const Element* e = support.path.empty() ? nullptr : document.find(support.path[0]);
  if (!e || !support.name) return {};
  std::optional<geo::Located> found;
  whileUncut(*e, [&] { found = geo::locate(e->getGeometry(), support); });
  if (!found) found = geo::locate(e->getGeometry(), support);
  return found && found->face >= 0 ? found : std::nullopt;
}

void SketchPlane::lieOn(const Frame& plane) {
  origin = geo::toXYZ(plane.origin);
  xVec = geo::toXYZ(plane.x);
  yVec = geo::toXYZ(plane.y);
}

ElementId SketchPlane::create(ADocument& document, const Frame& plane) {
  const auto made = document.add<SketchPlane>();
  made->lieOn(plane);
  return made->id();
}

namespace {
// The planes that lie on each element: a level has too many users to look through. Old entries stay, whoever asks looks
// again.
class SupportedPlanes final : public Overview {
public:
  explicit SupportedPlanes(const ADocument& document) : Overview(classOf<SketchPlane>()) {
    document.each<SketchPlane>([&](const SketchPlane& e) { changed(e); });
  }
  void changed(const Element& e) override {
    const auto& plane = static_cast<const SketchPlane&>(e);
    if (plane.touches || plane.support.path.empty()) return;
    std::vector<ElementId>& here = on_[plane.support.path[0]];
    if (std::find(here.begin(), here.end(), e.id()) == here.end()) here.push_back(e.id());
  }
  void gone(const Element&) override {}
  const std::vector<ElementId>& on(ElementId element) { return on_[element]; }
private:
  kvx::map<ElementId, std::vector<ElementId>> on_;
};
}  // namespace

ElementId SketchPlane::on(const Element& element) { return on(element.document(), {{element.id()}, {}}); }
ElementId SketchPlane::on(ADocument& document, const geo::Reference& support) {
  const std::optional<Frame> plane = planeOf(document, support);
  if (!plane) return {};
  auto& known = document.overview<SupportedPlanes>();
  // An entry may be out of date: support is compared again, and a plane that is gone is passed
  // over.
  for (const ElementId id : known.on(support.path[0]))
    if (const auto* there = document.find<SketchPlane>(id); there && there->support == support && !there->touches)
      return id;
  const SketchPlane& made = document.at<SketchPlane>(create(document, *plane));
  document.edit(made)->support = support;
  // Entered at once, so that the next call finds this plane and makes no second; changed() passes
  // over an id that it has already.
  known.changed(made);
  return made.id();
}

ElementId SketchPlane::touching(ADocument& document, const geo::Reference& face, const geo::Vec& at) {
  const auto found = faceOf(document, face);
  // The point goes into the coordinates of the face's solid and is projected to u and v there. If
  // any of these steps fails, nothing has been created yet and the id returned is invalid.
  const auto inside = found ? found->trf.inverse() : std::nullopt;
  const auto uv = inside ? found->solid().project(found->face, inside->point(at)) : std::nullopt;
  if (!uv) return {};
  const auto made = document.edit(document.at<SketchPlane>(create(document, geo::touching(*found, found->face, *uv))));
  made->support = face;
  made->touches = FacePoint{uv->u, uv->v};
  made->isForOne = true;
  return made->id();
}

ElementId SketchPlane::leaveFor(const Frame& place) const {
  ElementId only;
  bool isShared = !isForOne;
  if (isForOne)
    document().elements().eachUser(id(), [&](const Element& user, const Field&) {
      // Counts users, not references: if element 7 refers to the plane by two fields, only stays 7
      // and it is not shared; a reference from element 9 then makes it so.
      isShared |= !(only == ElementId()) && !(only == user.id());
      only = user.id();
    });
  if (!isShared) {
    document().edit(*this)->lieOn(place);
    return id();
  }
  const ElementId own = create(document(), place);
  // Marked, so that the next move can shift this plane in place.
  document().edit(document().at<SketchPlane>(own))->isForOne = true;
  return own;
}

std::string SketchPlane::getName() const {
  const Element* on = support.path.empty() ? nullptr : document().find(support.path[0]);
  return on ? on->getName() : "";
}

std::optional<Frame> SketchPlane::getPlane() const {
  return Frame{geo::toVec(origin), geo::toVec(xVec), geo::toVec(yVec)};
}

bool SketchPlane::comesAlong(FunctionRef<bool(ElementId)> goes) const {
  if (isSupported()) return goes(support.path[0]);
  if (!isForOne && support.path.empty()) return false;  // a plane that somebody has made stays his
  // Otherwise it goes only if all that use it go. Users that only remember it have no say, and
  // with no others the answer is true.
  bool all = true;
  const auto matters = [&](const Element& user) { return all && !onlyRemembers(user); };
  document().elements().eachUser(id(), nullptr, matters,
                                 [&](const Element& user, const Field&) { all = all && goes(user.id()); });
  return all;
}
void SketchPlane::transform(const geo::Trf& by) {
  const Frame f = *getPlane();
  // A supported plane is placed by regenerate(), not here. The axes are made unit length again, in
  // case the transformation scales.
  if (!isSupported()) lieOn({by.point(f.origin), unit(by.vector(f.x)), unit(by.vector(f.y))});
}
FieldSet SketchPlane::getFollowing(FunctionRef<bool(ElementId)>) const {
  const ARuntimeClass& c = getRuntimeClass();
  return !isSupported() ? 0 : c.bitOf(&SketchPlane::origin) | c.bitOf(&SketchPlane::xVec) | c.bitOf(&SketchPlane::yVec);
}

// Faces are found in the shape of their element. What is a plane and no face belongs to axes. A round face has its own.
bool SketchPlane::hasAxes() const {
  if (touches) return true;
  const Element* e = support.path.empty() ? nullptr : document().find(support.path[0]);
  return e && support.name && !faceOf(document(), support) && e->getFeature(support).as<Frame>();
}

bool SketchPlane::isViewSpecificOrRelated() const {
  return document().find(ownerViewId) || (!support.path.empty() && document().find<DBView>(support.path[0]));
}

// What has gone with the support already, as when a whole building is moved, stays where it is now.
void SketchPlane::regenerate(ADocument& document) const {
  document.overview<Supports>();         // is there from the first plane on: all floors are drawn on one
  if (!document.isModifiable()) return;  // undo and files bring back where it was
  std::optional<Frame> plane;
  if (!touches) plane = planeOf(document, support);
  else if (const auto face = faceOf(document, support))
    plane = geo::touching(*face, face->face, {touches->u, touches->v});
  // The face is gone but its element is not: Supports is told, and the plane stays where it was.
  if (!plane && support.name && document.find(support.path[0])) document.overview<Supports>().loseFace(*this);
  if (!plane) return;
  const bool keepsToAxes = hasAxes();
  const Frame before = *getPlane();
  // Axes are taken over with their directions, so the drawing turns with them. On other supports
  // the new frame is derived from the old one as well as from the new plane.
  Frame now = keepsToAxes ? *plane : geo::laidOn(before, *plane);
  if (!keepsToAxes && support.name && keepsPlan(document.find(support.path[0]), now))
    now.origin = geo::plumbOnto(now, before.origin);
  const auto same = [](geo::Vec a, geo::Vec b) { return near(a, b, geo::kEqual); };
  if (same(before.origin, now.origin) && same(before.x, now.x) && same(before.y, now.y)) return;
  const auto back = geo::Trf{before.x, before.y, before.z(), before.origin}.inverse();
  if (!back) throw InvalidOperationException("The plane has no directions.");  // a damaged file
  document.edit(*this)->lieOn(now);
  // Old coordinates are read off and set down in the new frame: if the origin rises from z = 0 to
  // 3 with the same axes, a point at (2, 1, 0) goes to (2, 1, 3).
  const geo::Trf by = geo::Trf{now.x, now.y, now.z(), now.origin} * *back;
  eachCurveOn(*this, [&](const CurveElem& c) {
    // On axes, a curve marked wasCarried has been moved already and would go twice. Elsewhere one
    // that lies in the new plane stays, as when the plane only slides within itself. Curves that
    // did not lie in the old plane are left alone in both cases.
    const bool stays = keepsToAxes ? c.wasCarried : geo::liesIn(*c.curve, now);
    if (geo::liesIn(*c.curve, before) && !stays) document.edit(c)->curve = c.curve->transformed(by);
  });
}

}  // namespace Vantrel::Engine
