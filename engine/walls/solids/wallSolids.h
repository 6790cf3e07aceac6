// The ways in which walls become solids; wallSolid.cpp chooses among them. Each makes the whole wall (layer 0) or one
// layer.
#pragma once
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

// A straight wall whose faces are all plane.
geo::SolidPtr straightSolid(const WallShape& wall, int layer, Road road);
// The same where it differs over its height, or where openings reach into its joints.
geo::SolidPtr coursedSolid(const WallShape& wall, int layer, Road road);
// A curved wall, or one that meets a curved one, without its openings.
geo::SolidPtr roundSolid(const WallShape& wall, int layer);
// A curved wall with openings that go straight up and across. Null: it is not as plain as that.
geo::SolidPtr rolledSolid(const WallShape& wall, int layer);
// A straight wall whose outline has arcs, without its openings.
geo::SolidPtr drawnSolid(const WallShape& wall, int layer);
// A straight wall whose outline cannot be drawn across it at once.
geo::SolidPtr profiledSolid(const WallShape& wall, int layer);

// --- what they share

struct WallSides {
  double left, right;  // offsets
};
WallSides sidesOf(const WallShape& wall, int layer);
geo::Frame frontOf(const WallShape& wall, double along = 0);  // x along the wall, y up, so z points to the right
geo::SolidPtr cutOpenings(const WallShape& wall, int layer, const geo::SolidPtr& solid);

// The name of the face at one side of its outline.
geo::Origin originOfSide(const HostOpening& opening, std::size_t side, int layer);

// A side of a wall's profile, as it is drawn when the wall ends elsewhere than its base line. An upright side at an end
// of the line goes there. What comes to it level goes along; all else stays, and a level piece of its own leads there.
struct ProfileSide {
  geo::Curve curve;
  int face;  // kFirstOfProfile and its number; those of level pieces follow
};
std::vector<ProfileSide> sidesOfProfile(const WallShape& wall, std::array<double, 2> ends);
inline bool isLevel(const geo::Curve& c) {
  return c.kind() == geo::Curve::Kind::line && std::abs(c.from().y - c.to().y) < geo::kNear;
}

}  // namespace Vantrel::Engine
