// A straight wall or one layer of it, unrolled: along the wall and up, between two offsets.
#pragma once
#include "engine/walls/solids/wallSolids.h"

namespace Vantrel::Engine {

struct StraightWall {
  const WallShape& wall;
  int layer;
  geo::Frame front;
  double left, right;  // offsets of the side faces
  double start, end;   // between these the wall is straight at every offset

  StraightWall(const WallShape& wall, int layer);
  geo::Vec at(double along, double up, double offset) const { return front.at({along, up}, -offset); }
  geo::Origin origin(int face) const { return originOf(face, layer); }

  bool reachesJoint(const HostOpening& opening) const;
  // The way of a corner of the front across the wall: one at an end follows the joint there.
  void addWay(Vec2 corner, std::vector<geo::Vec>& way) const;

  // The wall seen from its front; labels are indexes into the skins. Those of a profile come behind the wall's own
  // faces.
  geo::Region outline(std::vector<geo::Skin>& skins) const;
  std::vector<geo::Skin> skins()
      const;  // of the wall's own faces: numbered as in WallFace, kBottom to kSecondStartFace
  geo::Skin endSkin(int end, const EndCut& cut, std::size_t part) const;  // of a part of an end's cut
  geo::Skin side(bool onLeft) const;
  geo::Skin jamb(const HostOpening& opening, std::size_t side) const;  // or its sill or head
};

}  // namespace Vantrel::Engine
