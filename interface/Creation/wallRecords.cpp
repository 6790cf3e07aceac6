/*
 * Makes the wall records for callers, who get them from the application and so need no open
 * document for it. Each method passes its arguments on to the matching constructor in the same
 * order and returns the new record; no wall comes of it yet.
 */
#include "interface/core/Call.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/Document.h"

namespace Vantrel::Tarsil::Creation {

using Rectangular = RectangularWallCreationData;
using Profiled = ProfiledWallCreationData;

Ref<Rectangular> Application::NewRectangularWallCreationData(const Ref<DB::Curve>& curve, const Ref<DB::Level>& level,
                                                             bool structural) {
  return New<Rectangular>(curve, level, structural);
}
Ref<Rectangular> Application::NewRectangularWallCreationData(const Ref<DB::Curve>& curve,
                                                             const Ref<DB::WallType>& wallType,
                                                             const Ref<DB::Level>& level, double height, double offset,
                                                             bool flip, bool structural) {
  // Height and offset are both double, flip and structural both bool: swapped by mistake they
  // would still compile, so the order must follow the constructor's.
  return New<Rectangular>(curve, wallType, level, height, offset, flip, structural);
}
Ref<Profiled> Application::NewProfiledWallCreationData(const Ref<DB::CurveArray>& profile, bool structural) {
  return New<Profiled>(profile, structural);
}
Ref<Profiled> Application::NewProfiledWallCreationData(const Ref<DB::CurveArray>& profile,
                                                       const Ref<DB::WallType>& wallType, const Ref<DB::Level>& level,
                                                       bool structural) {
  return New<Profiled>(profile, wallType, level, structural);
}
Ref<Profiled> Application::NewProfiledWallCreationData(const Ref<DB::CurveArray>& profile,
                                                       const Ref<DB::WallType>& wallType, const Ref<DB::Level>& level,
                                                       bool structural, const DB::XYZ& normal) {
  // Only the normal goes through call and ARG, and the record gets the checked n. Curves, types
  // and levels are stored as they come, null or not.
  return call([&](const DB::XYZ& n) { return New<Profiled>(profile, wallType, level, structural, n); }, ARG(normal));
}

}  // namespace Vantrel::Tarsil::Creation
