// What drawn lines check about themselves. Those of sketches cannot cover each other, and may lie as they like.
#include "engine/checks/warnings.h"
#include "engine/sketches/CurveElem.h"

namespace Vantrel::Engine {

// A template, so that each kind has a plain function for the table below. Lines of another kind,
// or in a sketch, give empty Ends. The cast is unchecked: what comes in must be a CurveElem.
template<CurveElementType kind> static Ends endsOf(const Element& e) {
  const auto& c = static_cast<const CurveElem&>(e);
  return c.kind == kind && c.sketchId == ElementId() ? endsOfLine(e) : Ends();
}

namespace {
struct Warnings {  // of lines that are drawn for one purpose
  CurveElementType kind;
  const FailureDefinitionId &overlap, &inaccurate;
  Ends (*ends)(const Element&);
};

class CoveringLines final : public Traces {  // of one kind, in one view
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c) { return fieldsIn<CurveElem, &CurveElem::curve>(c); }
protected:
  // Lines on one endless line get the same place, and the trace tells which stretch of it they
  // cover. From (5,2,0) to (1,2,0), way turns to (1,0,0), aside is (0,2,0) and the stretch runs
  // from 1 to 5.
  std::optional<Trace> traceOf(const Element& e) const override {
    const auto* c = cast<CurveElem>(&e);
    if (!c || !c->curve || c->curve->kind() != geo::Curve::Kind::line || !(c->sketchId == ElementId())) return {};
    const geo::Vec start = c->curve->from(), end = c->curve->to();
    geo::Vec way = unit(end - start);
    // The first component clearly off zero decides the sign. For (1e-9,-1,0) that is y, so noise
    // in x cannot part lines that run alike.
    const double first = std::abs(way.x) > 1e-3 ? way.x : std::abs(way.y) > 1e-3 ? way.y : way.z;
    if (first < 0) way = -way;  // whichever way it was drawn
    const geo::Vec aside = start - way * dot(start, way);
    // Minmax of a braced list returns values; of two temporaries it would return dangling
    // references.
    const auto [from, to] = std::minmax({dot(start, way), dot(end, way)});
    // Kind and view keep lines apart that merely lie alike. The end is drawn in by kNear, so 0 to
    // 4 and 4 to 9 share nothing.
    return Trace{placeOf({int(c->kind), numberOf(c->ownerViewId), coarse(way.x), coarse(way.y), coarse(way.z),
                          coarse(aside.x), coarse(aside.y), coarse(aside.z)}),
                 from, to - geo::kNear};
  }
};
}  // namespace

static const std::vector<Warnings>& allWarnings() {
  using enum CurveElementType;
  using Overlap = BuiltInFailures::OverlapFailures;
  using Axis = BuiltInFailures::InaccurateFailures;
  static const std::vector<Warnings> all{
      {ModelCurve, Overlap::CurvesOverlap, Axis::InaccurateLine, endsOf<ModelCurve>},
      {DetailCurve, Overlap::CurvesOverlap, Axis::InaccurateLine, endsOf<DetailCurve>},
      {RoomSeparation, Overlap::RoomSeparationLinesOverlap, Axis::InaccurateRoomSeparation, endsOf<RoomSeparation>},
      {SpaceSeparation, Overlap::SpaceSeparationLinesOverlap, Axis::InaccurateSpaceSeparation, endsOf<SpaceSeparation>},
      {AreaSeparation, Overlap::AreaBoundaryLinesOverlap, Axis::InaccurateAreaLine, endsOf<AreaSeparation>},
  };
  return all;
}

static void checkOverlaps(ADocument& document) {
  const Ids changed = idsOfChanged(document, CoveringLines::fieldsOf);
  if (changed.empty()) return;
  const Traces::Groups groups = document.overview<CoveringLines>().meeting(changed);
  for (const Warnings& w : allWarnings()) {
    Traces::Groups own = groups;
    // The kind is part of the place, so the first of a group speaks for all. Each row erases from
    // its own copy, as the next needs the full groups.
    std::erase_if(own, [&](const Ids& group) { return document.at<CurveElem>(group[0]).kind != w.kind; });
    warnOfGroups(document, own, changed, w.overlap, [](FailureMessage&, const Ids&, const Ids&) {});
  }
}
static void checkAxes(ADocument& document) {
  for (const Warnings& w : allWarnings()) warnOfInaccurate(document, w.inaccurate, CoveringLines::fieldsOf, w.ends);
}

std::span<const Check> CurveElem::getChecks() const {
  // Static, because the returned span only points to it.
  static constexpr Check all[]{checkOverlaps, checkAxes};
  return all;
}

}  // namespace Vantrel::Engine
