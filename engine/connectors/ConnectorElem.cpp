/*
 * Keeps the connectors of a family on their faces, and tells what instances get of them and how
 * they are drawn. regenerate stores the place at the middle of the face, and getConnector and
 * getGeometry both start from that stored place. Connectors of the same domain share one primary,
 * and two connectors may be linked. Both rules concern several elements, so assignAsPrimary, link
 * and removeLink also edit the others.
 */
#include "engine/connectors/ConnectorElem.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"
#include "engine/geometry/loop.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Frame, geo::Vec;

// --- on its face

// The middle of the face, from which z leads out. Widths are level: x is, and on a level face it runs as that has it.
// None: the face is gone, or is not plane.
static std::optional<Frame> middleOf(const ADocument& document, const geo::Reference& face) {
  const Element* host = face.path.empty() ? nullptr : document.find(face.path[0]);
  const std::optional<geo::Located> found = host ? geo::locate(host->getGeometry(), face) : std::nullopt;
  if (!found || found->face < 0) return {};
  const geo::Solid& solid = found->solid();
  const geo::Surface surface = solid.surface(found->face);
  const auto* plane = std::get_if<geo::Plane>(&surface);
  if (!plane) return {};
  // The middle is that of the face's range of surface parameters, not its centre of area: a range
  // from (0, 0) to (10, 4) gives (5, 2). On an L-shaped face it may lie beside the material.
  const auto [least, most] = solid.envelope(found->face);
  const geo::SurfacePoint middle = solid.at(found->face, (least + most) * 0.5);
  // Up crossed with z is level and lies in the face. For z = (1, 0, 0) it is (0, 1, 0), and y
  // becomes (0, 0, 1), which is up. On a level face the product is nearly zero and has no
  // direction to use, so x comes from the plane.
  const Vec z = unit(found->trf.vector(middle.normal)), level = cross({0, 0, 1}, z);
  const Vec x = length(level) > geo::kNear ? unit(level) : unit(found->trf.vector(plane->frame.x));
  return Frame{found->trf.point(middle.point), x, cross(z, x)};
}

void ConnectorElem::regenerate(ADocument& document) const {
  const std::optional<Frame> now = middleOf(document, face);
  const auto same = [](Vec a, Vec b) { return near(a, b, geo::kEqual); };
  const Frame before = getPlace();
  // An unmoved face causes no edit. If the face is gone, the last place stays. z need not be
  // compared, as it follows from x and y.
  if (!now || !document.isModifiable() ||
      (same(before.origin, now->origin) && same(before.x, now->x) && same(before.y, now->y)))
    return;
  const Edit<ConnectorElem> own = document.edit(*this);
  own->origin = geo::toXYZ(now->origin);
  own->xVec = geo::toXYZ(now->x);
  own->yVec = geo::toXYZ(now->y);
}

// --- what instances have of it

// The parameters that connectors have, besides those of all elements.
static std::vector<ElementId> parametersOf(const ConnectorElem& e) {
  std::vector<ElementId> ids;
  // Relies on the fields of Element coming first in the list of a derived class: the loop starts
  // behind them.
  const std::size_t common = classOf<Element>().fields.size();
  const std::vector<Field>& fields = e.getRuntimeClass().fields;
  for (std::size_t i = common; i < fields.size(); ++i)
    if (fields[i].traits.parameter != BuiltInParameter::INVALID) ids.push_back(fields[i].traits.parameter);
  return ids;
}

Connector ConnectorElem::getConnector() const {
  // The id of the element serves as the number, so it stays the same when other connectors come or
  // go.
  Connector made{.number = id().get_IntegerValue(), .domain = getDomain(), .place = getPlace(), .values = {}};
  for (const ElementId parameter : parametersOf(*this))
    made.values.push_back({parameter, getParameterValue(*this, parameter), {}});
  // Given only to the primary one: on others the value is missing, not 0.
  if (isPrimary()) made.values.push_back({BuiltInParameter::QYN_CONNECTOR_ISPRIMARY, 1, {}});
  // The id of the linked connector is also its number, so the index leads to the right connector
  // among those of the instance.
  if (getLinked())
    made.values.push_back({BuiltInParameter::CONNECTOR_REFERENCE_INDEX, linkedId.get_IntegerValue(), {}});
  return made;
}

// --- among the others of its family

static std::vector<const ConnectorElem*> sameDomain(const ConnectorElem& e) {
  std::vector<const ConnectorElem*> all;
  e.document().each<ConnectorElem>([&](const ConnectorElem& connector) {
    // The connector itself is in the list, too. isPrimary relies on that, as it reads the first
    // one without asking whether there is any.
    if (connector.getDomain() == e.getDomain()) all.push_back(&connector);
  });
  return all;
}
// The chosen one is primary, or else the one with the lowest id. Of 12, 15 and 20 that is 12 until
// 15 is chosen, and 12 again once 15 is deleted.
bool ConnectorElem::isPrimary() const {
  const std::vector<const ConnectorElem*> all = sameDomain(*this);
  const auto chosen = std::find_if(all.begin(), all.end(), [](auto* c) { return c->wasChosen; });
  const auto first = std::min_element(all.begin(), all.end(), [](auto* a, auto* b) { return a->id() < b->id(); });
  return this == (chosen == all.end() ? *first : *chosen);
}
void ConnectorElem::assignAsPrimary() const {
  // Clears the mark on the others of the domain as it sets this one, and edits only those whose
  // mark changes.
  for (const ConnectorElem* c : sameDomain(*this))
    if (c->wasChosen != (c == this)) document().edit(*c)->wasChosen = c == this;
}

const ConnectorElem* ConnectorElem::getLinked() const { return document().find<ConnectorElem>(linkedId); }
void ConnectorElem::removeLink() const {
  // The other side goes first, since it is found through the own linkedId. That is cleared even if
  // the other no longer exists.
  if (const ConnectorElem* other = getLinked()) document().edit(*other)->linkedId = {};
  if (!(linkedId == ElementId())) document().edit(*this)->linkedId = {};
}
void ConnectorElem::link(const ConnectorElem& other) const {
  // Both leave their former partners first. With A linked to B and C to D, linking A to C frees B
  // and D, which would otherwise still point at them.
  removeLink();
  other.removeLink();
  document().edit(*this)->linkedId = other.id();
  document().edit(other)->linkedId = id();
}

// --- what it looks like

static std::vector<Curve> circle(double radius) { return {Curve::arc(Frame(), radius)}; }

std::vector<Curve> ConnectorElem::getOutline() const { return circle(1.0 / 12); }
std::vector<Curve> PipeConnectorElem::getOutline() const { return circle(radius); }
static std::vector<Curve> outlineOf(ConnectorProfileType shape, double width, double height, double radius) {
  if (shape == ConnectorProfileType::RoundProfile) return circle(radius);
  // Outlines are centred on the origin: 4 by 2 gives corners from (-2, -1) to (2, 1), and the same
  // halves are the radii of an oval.
  const double u = width / 2, v = height / 2;
  if (shape == ConnectorProfileType::OvalProfile) return {Curve::ellipse(Frame(), u, v)};
  const Vec corners[]{{-u, -v, 0}, {u, -v, 0}, {u, v, 0}, {-u, v, 0}};
  return geo::CurveLoop::polygon(corners).curves;
}

std::vector<Curve> DuctConnectorElem::getOutline() const { return outlineOf(shape, width, height, radius); }
std::vector<Curve> TrayConnectorElem::getOutline() const { return outlineOf(shape, width, height, radius); }

geo::RepPtr ConnectorElem::getGeometry() const {
  const Frame at = getPlace();
  // The outline and the arrow are made in the connector's own axes and moved to its place at the
  // end. So the arrow along z leads out of the face.
  const geo::Trf there{at.x, at.y, at.z(), at.origin};
  const double arrow = 0.25, barb = arrow / 4;
  const Vec tip{0, 0, arrow};
  std::vector<Curve> curves = getOutline();
  // The shaft and two barbs, all ending at the tip. The barbs begin at 0.0625 to either side and
  // 0.1875 along z.
  for (const Vec& from : {Vec(), Vec{barb, 0, arrow - barb}, Vec{-barb, 0, arrow - barb}})
    curves.push_back(Curve::line(from, tip));
  const auto rep = std::make_shared<geo::Rep>();
  for (const Curve& c : curves) rep->nodes.push_back({.shape = c.transformed(there)});
  return rep;
}

void ConnectorElem::annotate(Notes& notes) const {
  if (notes.isHidden(getCategoryId())) return;
  const Pen pen = notes.penOf(getCategoryId());
  // Held in a variable so that the nodes outlive the loop. All of them are curves, as std::get
  // requires: getGeometry adds nothing else.
  const geo::RepPtr shape = getGeometry();
  for (const geo::Node& n : shape->nodes) notes.curve(pen, std::get<Curve>(n.shape));
}

void ConnectorElem::properties(Properties<ConnectorElem>& p) {
  // Without a setter, as a change concerns the others of the domain and goes through
  // assignAsPrimary.
  p.add<&ConnectorElem::isPrimary>(BuiltInParameter::QYN_CONNECTOR_ISPRIMARY);
}

}  // namespace Vantrel::Engine
