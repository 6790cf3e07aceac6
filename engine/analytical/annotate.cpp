// How analytical models are drawn: their lines, the nodes at their ends, and rigid links.
#include "engine/analytical/AnalyticalModel.h"
#include "engine/analytical/drawing.h"
#include "engine/drawing/Notes.h"
#include "engine/families/FamilyInstance.h"
#include "engine/framing/StructuralSettings.h"

namespace Vantrel::Engine {

using geo::Vec;

bool isInView(const Notes& notes, const Vec& at) {
  const double z = notes.look.see(at).z;
  // Measured along the line of sight from the cut: with a depth of 4, z from -5 up to kSag is
  // shown. A look that does not cut lets everything through.
  return !notes.look.cuts || (z <= geo::kSag && z >= -notes.look.depth - 1);
}

void AnalyticalModel::annotate(Notes& notes) const {
  using enum BuiltInCategory;
  const auto* member = document().find<FamilyInstance>(elementId);
  if (!isEnabled() || (member && !member->isVisible)) return;
  const bool nodes = !notes.isHidden(OST_AnalyticalNodes),
             apart = StructuralSettings::of(document()).differentiateAnalyticalEnds;
  Pen own = notes.penOf(getCategoryId());
  const auto node = [&](Vec at, bool isFirst) {
    if (!nodes || !isInView(notes, at)) return;
    const Pen pen = notes.penOf(OST_AnalyticalNodes);
    const double radius = 0.6 * kMillimetre;
    notes.circle(pen, notes.at(at), radius);
    // A second circle of half the size marks the first end, when the settings want the ends told
    // apart.
    if (apart && isFirst) notes.circle(pen, notes.at(at), radius / 2);
  };
  // A point model is drawn as its node alone; it has no first end to mark, hence false.
  if (const std::optional<Vec> point = getPoint()) return node(*point, false);
  for (const geo::Curve& c : getCurves(AnalyticalCurveType::ActiveCurves)) {
    // One end in view is enough for the whole curve to be drawn.
    if (!isInView(notes, c.from()) && !isInView(notes, c.to())) continue;
    notes.curve(own, c);
    // The curves of a surface's outline get no nodes.
    if (!isLine()) continue;
    node(c.from(), true);
    node(c.to(), false);
  }
  if (!notes.isHidden(OST_RigidLinksAnalytical))
    for (const geo::Curve& link : getCurves(AnalyticalCurveType::AllRigidLinks))
      if (isInView(notes, link.from())) notes.curve(notes.penOf(OST_RigidLinksAnalytical), link);
}

}  // namespace Vantrel::Engine
