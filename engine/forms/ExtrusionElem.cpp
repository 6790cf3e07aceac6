/*
 * Builds the solids of extrusions and blends from their sketches. Both measure offsets along the
 * normal of the sketch plane, turned to the side of the field up, and getWay gives that same
 * direction, so what is dragged and what is built agree. The functions for pairs of corners also
 * serve other forms that blend two profiles.
 */
#include "engine/forms/ExtrusionElem.h"
#include "engine/sketches/Sketch.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::CurveLoop, geo::Vec;

// The normal of a plane, on the side that counts as up.
static Vec sideOf(const geo::Frame& plane, const XYZ& up) {
  // A plane with normal (0,0,-1) and up (0,0,1) gives -1, so the normal is turned to (0,0,1). At
  // exactly 0 the plane's own normal stays.
  return dot(plane.z(), geo::toVec(up)) < 0 ? -plane.z() : plane.z();
}

static geo::Line wayOutOf(const GenSweep& form, const XYZ& up) {
  const geo::Frame plane = Sketch::of(form).getPlan().plane;
  return {plane.origin, sideOf(plane, up)};
}
geo::Line ExtrusionElem::getWay() const { return wayOutOf(*this, up); }
geo::Line BlendElem::getWay() const { return wayOutOf(*this, up); }

GenSweep::Solids ExtrusionElem::makeSolids() const {
  const SketchPlan plan = Sketch::of(*this).getPlan();
  const Vec side = sideOf(plan.plane, up);
  Solids solids;
  for (std::vector<CurveLoop> profile : plan.profiles) {
    // The loops are moved to the start and then drawn out by the difference: offsets 1 and 4 give
    // a move of 1 and a length of 3.
    for (CurveLoop& loop : profile) loop = loop.transformed(geo::Trf::move(side * startOffset));
    solids.push_back(geo::extrude(profile, side, endOffset - startOffset));
  }
  return solids;
}

// --- blends

static CurveLoop onlyLoopOf(const SketchPlan& plan) {
  if (plan.profiles.size() != 1 || plan.profiles[0].size() != 1)
    throw geo::GeometryError("A profile of a blend is one loop.");
  return plan.profiles[0][0];
}
CurveLoop BlendElem::getProfile(Outline outline) const { return onlyLoopOf(Sketch::of(*this, outline).getPlan()); }

std::vector<geo::VertexPair> pairsOf(const Arr<VertexConnection>& chosen) {
  std::vector<geo::VertexPair> pairs;
  for (const VertexConnection& c : chosen) pairs.push_back({c.bottom, c.top});
  return pairs;
}
std::vector<VertexConnection> connectionsOf(const Arr<VertexConnection>& chosen, const CurveLoop& bottom,
                                            const CurveLoop& top) {
  std::vector<VertexConnection> all(chosen.begin(), chosen.end());
  // The default pairs come in only when nothing was chosen; a partial choice is returned as it is.
  if (all.empty())
    for (const auto& [first, second] : geo::defaultPairs(int(bottom.curves.size()), int(top.curves.size())))
      all.push_back({first, second});
  return all;
}
std::vector<VertexConnection> BlendElem::getConnections() const {
  return connectionsOf(connections, getProfile(Bottom), getProfile(Top));
}

GenSweep::Solids BlendElem::makeSolids() const {
  const SketchPlan bottom = Sketch::of(*this, Bottom).getPlan(), top = Sketch::of(*this, Top).getPlan();
  const Vec side = sideOf(bottom.plane, up);
  // Both outlines move along the normal of the bottom sketch; that of the top sketch is not asked.
  const auto at = [&](const SketchPlan& plan, double offset) {
    return onlyLoopOf(plan).transformed(geo::Trf::move(side * offset));
  };
  // The chosen pairs go in as they stand: an empty list reaches geo::blend empty, while
  // getConnections would show the default pairs.
  return {geo::blend(at(bottom, bottomOffset), at(top, topOffset), pairsOf(connections))};
}

}  // namespace Vantrel::Engine
