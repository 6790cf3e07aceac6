// A face laid out flat, so that a grid can be drawn on it: lengths along u and v, from its middle.
#pragma once
#include "engine/geometry/region.h"
#include "engine/solids/solid.h"
#include "runtime/enumerations/DividedSurfaces.h"

namespace Vantrel::Engine {

using Tarsil::DB::GridNodeLocation;

// A face, with parameters for a grid. Where edges run together upwards, those of a plane face lean with one of them:
// its lines are level all the same, and follow each other upwards along u, as on upright faces.
class LevelFace {
  geo::SolidPtr solid_;
  int face_;
  std::optional<geo::Frame> plane_;  // none: its own parameters are good
public:
  LevelFace(geo::SolidPtr solid, int face);
  geo::SurfacePoint at(geo::Vec2 uv) const;
  std::optional<geo::Vec2> project(geo::Vec point) const;
  std::array<geo::Vec2, 2> envelope() const;
  geo::SurfacePoint middle() const;
  bool fillsEnvelope() const;
  std::vector<std::vector<geo::Vec>> border() const;  // of each loop
};

class FlatFace {
  LevelFace face_;
  std::array<geo::Vec2, 2> envelope_;
  std::array<std::vector<double>, 2> lengths_;  // up to equal steps of the parameter
  geo::Region outline_;                         // its sides are numbered through
  bool isFull_ = false;                         // that is, it fills its parameters
  std::array<double, 2> sense_;                 // -1: counted against the face's own parameter
  double parameterOf(int direction, double length) const;
  double lengthOf(int direction, double parameter) const;
  geo::Vec2 own(geo::Vec2 at) const { return {at.u * sense_[0], at.v * sense_[1]}; }  // and back
public:
  // Belts: where lengths are measured, as shares of the other direction.
  FlatFace(LevelFace face, std::array<double, 2> belts, std::array<bool, 2> runsBack);
  geo::Vec2 getSize() const { return {lengths_[0].back(), lengths_[1].back()}; }
  geo::Vec2 getUV(geo::Vec2 at) const;       // the parameters of the face there
  geo::SurfacePoint at(geo::Vec2 at) const;  // beyond the face it goes straight on
  GridNodeLocation locate(geo::Vec2 at) const;

  struct Pieces {  // the largest first; their sides that lie on the border have its numbers, all others 0
    std::vector<geo::Region> on, beyond;
  };
  Pieces cut(const std::vector<geo::Vec2>& polygon) const;  // hairs that are left at the border do not count
};

}  // namespace Vantrel::Engine
