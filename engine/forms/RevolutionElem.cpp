/*
 * Turns the profiles of a form's sketch about the first curve of its axis sketch, which must be a
 * line. makeSolids fetches both and calls turnedAbout once for each profile, so areas side by side
 * give a solid each. Closed profiles are revolved as areas, open ones as rows.
 */
#include "engine/forms/RevolutionElem.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/loft.h"

namespace Vantrel::Engine {

using geo::Vec;

const CurveElem* RevolutionElem::findAxis() const {
  const std::vector<const CurveElem*> drawn = Sketch::of(*this, Axis).getCurves();
  return drawn.empty() ? nullptr : drawn[0];
}

// In a mirror it turns the other way round.
void RevolutionElem::transform(const geo::Trf& by) {
  Parent::transform(by);
  // The angles change sign and places, so 0 to 90 degrees becomes -90 to 0 and the start stays
  // below the end.
  if (by.mirrors()) startAngle = -std::exchange(endAngle, -startAngle);
}

geo::SolidPtr turnedAbout(const geo::Curve& axis, const std::vector<geo::CurveLoop>& profile, double startAngle,
                          double endAngle) {
  const Vec at = axis.from(), way = unit(axis.to() - at);
  Vec aside;  // from the axis to where the profile reaches furthest
  for (const geo::Curve& c : profile[0].curves)
    for (const Vec p : c.tessellate())
      if (const Vec off = p - at - way * dot(p - at, way); length(off) > length(aside)) aside = off;
  // The furthest point is used because points on the axis itself give no direction for angle 0.
  const Vec x = unit(aside);
  const geo::Frame frame{at, x, cross(way, x)};
  return profile[0].isOpen() ? geo::turnedRow(frame, profile[0], startAngle, endAngle)
                             : geo::revolve(frame, profile, startAngle, endAngle);
}

GenSweep::Solids RevolutionElem::makeSolids() const {
  const CurveElem* axis = findAxis();
  if (!axis || axis->curve->kind() != geo::Curve::Kind::line) throw geo::GeometryError("A revolution needs an axis.");
  Solids solids;
  for (const std::vector<geo::CurveLoop>& profile : Sketch::of(*this, Profile).getPlan().profiles)
    solids.push_back(turnedAbout(*axis->curve, profile, startAngle, endAngle));
  return solids;
}

}  // namespace Vantrel::Engine
