/*
 * Redraws lines in the plane of a view and removes the old ones, all or none. convertLines first
 * sends each curve through seenIn, which gives a curve in the plane or tells why there is none.
 * New lines are made only once every curve has passed. The view must have a plane, so
 * canConvertLineInDBView has to hold before convertLines is called.
 */
#include "engine/sketches/convertLines.h"
#include "engine/document/ADocument.h"
#include "engine/geometry/planes.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

bool canConvertLineInDBView(const DBView& view) { return bool(view.getPlane()); }

bool isSelectionConvertible(const DBView& view, const std::vector<ElementId>& ids) {
  const ADocument& document = view.document();
  const DBView* common = nullptr;
  for (ElementId id : ids) {
    const Element* line = document.find(id);
    const auto* owner = line ? document.find<DBView>(line->ownerViewId) : nullptr;
    if (!owner || (common && owner != common)) return false;
    common = owner;
  }
  // Parallel normals have a cross product near zero, whichever way they point. An empty selection
  // has no common view and passes.
  return !common || length(cross(common->getPlane()->z(), view.getPlane()->z())) <= geo::kParallel;
}

struct Seen {  // a curve as it is in the plane; none: it would be a curve of another kind, or hardly more than a point
  std::optional<geo::Curve> curve;
  bool tooShort = false;
};
static Seen seenIn(const geo::Frame& plane, const geo::Curve& c) {
  const auto laid = [&](geo::Vec p) { return p - plane.z() * plane.height(p); };
  // A tilted line is laid down by its ends and may get shorter. One along the normal, as from
  // (1,2,0) to (1,2,5) over a level plane, shrinks to a point.
  if (c.kind() == geo::Curve::Kind::line && c.isBound()) {
    const geo::Vec from = laid(c.from()), to = laid(c.to());
    return near(from, to, geo::kShortCurve) ? Seen{{}, true} : Seen{geo::Curve::line(from, to)};
  }
  // Other curves are only shifted, by what brings their start into the plane. Laying down a tilted
  // circle would make an ellipse of it, so those fail liesIn instead.
  const geo::Curve moved = c.transformed(geo::Trf::move(laid(c.from()) - c.from()));
  return liesIn(moved, plane) ? Seen{moved} : Seen();
}

ConvertedLines convertLines(const DBView& view, const std::vector<ElementId>& ids, CurveElementType kind) {
  ADocument& document = view.document();
  const geo::Frame plane = *view.getPlane();
  ConvertedLines result;
  std::vector<geo::Curve> seen;
  for (ElementId id : ids) {
    const auto& old = document.at<CurveElem>(id);
    const bool free = old.curve && old.sketchId == ElementId();
    const Seen now = free ? seenIn(plane, *old.curve) : Seen();
    if (now.curve) seen.push_back(*now.curve);
    else (now.tooShort ? result.tooShort : result.impossible).push_back(id);
  }
  if (ids.empty() || seen.size() < ids.size()) return result;

  const bool ofView = kind == CurveElementType::DetailCurve;
  const auto& on = document.at<SketchPlane>(ofView ? SketchPlane::on(view) : SketchPlane::create(document, plane));
  for (std::size_t i = 0; i < ids.size(); ++i) {
    const ElementId made = CurveElem::create(on, seen[i], kind, ofView ? view.id() : ElementId());
    const auto line = document.edit(document.at<CurveElem>(made));
    line->visibility.model = kind != CurveElementType::SymbolicCurve;
    if (const ElementId style = document.at<CurveElem>(ids[i]).styleId; style != ElementId()) line->setGStyleId(style);
    result.made.push_back(made);
  }
  // Comes last, since the loop still reads the styles of the old lines.
  document.remove(ids);
  return result;
}

}  // namespace Vantrel::Engine
