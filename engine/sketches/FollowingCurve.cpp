/*
 * Keeps a curve on the edge, line or axis that its source names. On regeneration curveAt() looks
 * that up as it is now, and areAlike() decides whether the curve has to be rewritten. With no
 * result the curve keeps its shape.
 */
#include "engine/sketches/FollowingCurve.h"
#include "engine/document/ADocument.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

std::optional<geo::Curve> curveAt(const ADocument& document, const geo::Reference& reference) {
  const Element* e = reference.path.empty() ? nullptr : document.find(reference.path[0]);
  if (!e) return {};
  if (!reference.name) return e->getCurve() ? std::optional(*e->getCurve()) : std::nullopt;
  const std::optional<geo::Located> found = geo::locate(e->getGeometry(), reference);
  if (!found) return {};
  if (found->edge >= 0) return found->solid().curve(found->edge).transformed(found->trf);
  const auto* curve = std::get_if<geo::Curve>(&found->node->shape);
  return curve ? std::optional(curve->transformed(found->trf)) : std::nullopt;
}

bool areAlike(const geo::Curve& a, const geo::Curve& b) {
  if (a == b) return true;
  if (a.kind() != b.kind() || a.isBound() != b.isBound()) return false;
  // The middle of the parameter range is compared besides the joints, for curves that differ only
  // between them. Lists of unequal length count as different.
  std::vector<double> at = a.joints(), there = b.joints();
  at.push_back((a.start() + a.end()) / 2);
  there.push_back((b.start() + b.end()) / 2);
  return std::ranges::equal(at, there, [&](double s, double t) {
    const geo::Curve::Jet one = a.at(s), other = b.at(t);
    return std::abs(s - t) <= geo::kEqual && near(one.point, other.point, geo::kEqual) && near(one.d1, other.d1);
  });
}

void FollowingCurve::regenerate(ADocument& document) const {
  const bool canFollow = document.isModifiable();  // undo and files bring back what it was
  const std::optional<geo::Curve> now = canFollow ? curveAt(document, source) : std::nullopt;
  // A source that moved by no more than the tolerance causes no edit.
  if (now && !areAlike(*now, *curve)) document.edit(*this)->curve = *now;
  Parent::regenerate(document);
}

}  // namespace Vantrel::Engine
