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

void FollowingCurve::regenerate(ADocument& document) const {
  const std::optional<geo::Curve> now = curveAt(document, source);
  if (now && !(near(now->from(), curve->from()) && near(now->to(), curve->to()) && *now == *curve))
    document.edit(*this)->curve = *now;
  Parent::regenerate(document);
}

}  // namespace Vantrel::Engine
