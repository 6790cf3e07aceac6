/*
 * Adds the points of scans to a scene as coloured dots. The view's reach is first put into half
 * spaces in this model, each a point and the direction in which points are kept. For each scan
 * that reach goes into the cloud's own model, the cloud is asked, and its points come back through
 * the scan's placement.
 */
#include "engine/views/scans.h"
#include "engine/document/ADocument.h"
#include "engine/document/IApplication.h"
#include "engine/pointclouds/PointCloudInstance.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

using geo::Vec;

// What lies in its crop region, not too deep, and in its section box.
static PointCloudFilter reachOf(const Look& look) {
  Arr<HalfSpace> sides;
  const geo::Frame& plane = look.plane;
  const Vec out = plane.z(), down = look.mirrored ? out : -out;
  if (look.cuts) {
    sides.appendOne({plane.origin, down});
    if (look.depth < 1e9) sides.appendOne({plane.origin + down * look.depth, -down});
  }
  if (look.eye) sides.appendOne({plane.origin + out * (*look.eye * 0.999), -out});
  else if (look.isBounded()) {
    sides.appendOne({plane.at(look.min, 0), plane.x});
    sides.appendOne({plane.at(look.min, 0), plane.y});
    sides.appendOne({plane.at(look.max, 0), -plane.x});
    sides.appendOne({plane.at(look.max, 0), -plane.y});
  }
  if (const auto& box = look.within)
    for (const Vec& way : {box->trf.x, box->trf.y, box->trf.z}) {
      sides.appendOne({box->trf.point(box->min), unit(way)});
      sides.appendOne({box->trf.point(box->max), -unit(way)});
    }
  // Counted first: the braces are evaluated from left to right, and by then sides has been moved
  // from.
  const int count = sides.size();
  return {std::move(sides), count};
}

void addScans(const DBView& view, std::span<const PlacedScan> scans, Scene& scene) {
  if (scans.empty()) return;
  constexpr int kMostDots = 200'000;  // of all together: more would not make the picture any clearer
  // Four scans get 50,000 points each; beyond 200,000 scans the quotient would be 0, so at least 1
  // is asked for.
  const int most = std::max(1, kMostDots / int(scans.size()));
  IApplication& application = view.document().application();
  const PointCloudFilter seen = reachOf(scene.look);
  const ElementId viewId = view.id();
  const std::string viewName = view.name;
  for (const PlacedScan& scan : scans) {
    // Looked up anew in each round, since the add-in that was asked before may have changed the
    // model.
    const auto* cloud = scan.model->find<PointCloudInstance>(scan.id);
    const auto toScan = scan.placed.inverse();
    if (!cloud || !toScan) continue;
    try {
      for (const CloudPoint& p : cloud->getPointsIn(viewId, seen.transformed(*toScan), most))
        scene.dots.push_back({scan.placed.point({p.X, p.Y, p.Z}), std::uint32_t(p.Color)});
    } catch (const std::exception& x) {  // an add-in never takes the view with it
      application.writeJournal("The view " + viewName + " lacks a point cloud: " + x.what());
    }
  }
}

}  // namespace Vantrel::Engine
