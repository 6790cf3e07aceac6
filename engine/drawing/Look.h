// How a view looks at the model. Its picture has the frame's axes: u to the right, v up, z towards the viewer.
#pragma once
#include "engine/geometry/box.h"
#include "runtime/enumerations/Shapes.h"

namespace Vantrel::Engine {

struct Look {
  geo::Frame plane{};                         // what cuts the model lies in it
  bool cuts = false;                          // plans and sections: nothing before the plane is there
  bool mirrored = false;                      // ceilings: as in a mirror that lies in the plane
  double depth = 1e9;                         // how far behind the plane the view reaches
  double symbolDepth = 1e9;                   // likewise for symbols, which nothing hides
  std::optional<double> eye{};                // perspective: so far before the plane the eye is
  geo::Vec2 min{-1e9, -1e9}, max{1e9, 1e9};   // the crop region, in the plane
  std::optional<geo::BoundedSpace> within{};  // nothing shows outside of this box
  double scale = 100;
  double margin = 0;  // of paper around the crop region, where only notes stand
  double beside = 0;  // and so much more to the right, for legends
  Tarsil::DB::DetailLevels level = Tarsil::DB::DetailLevels::Medium;

  bool isBounded() const { return max.u < 1e9; }
  geo::Vec see(geo::Vec p) const {
    const geo::Vec2 at = plane.in(p);
    const double z = mirrored ? -plane.height(p) : plane.height(p),
                 nearer = eye ? *eye / (*eye - z) : 1;  // keeps planes plane
    return {at.u * nearer, at.v * nearer, z * nearer};
  }
  geo::Vec unsee(geo::Vec p) const {
    const double further = eye ? *eye / (*eye + p.z) : 1;
    return plane.at({p.x * further, p.y * further}, (mirrored ? -p.z : p.z) * further);
  }
  geo::Vec2 onPaper(geo::Vec2 p) const { return (p - min) * (1 / scale) + geo::Vec2{margin, margin}; }
  geo::Vec2 onPaper(geo::Vec p) const { return onPaper(geo::Vec2{p.x, p.y}); }
  geo::Vec2 paper() const { return onPaper(max) + geo::Vec2{margin + beside, margin}; }  // its size
};

}  // namespace Vantrel::Engine
