// What is sawn off the ends of beams, braces and columns, whoever stands there.
#pragma once
#include "engine/memberEnds/MemberEnds.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class FamilyInstance;

// In the axes of the shape. Members that are alike share what is left.
geo::RepPtr withoutNotches(const FamilyInstance& member, const geo::RepPtr& whole);
// Of a solid that leads from there to there. Null: nothing is left.
geo::SolidPtr withoutNotches(geo::SolidPtr solid, const Arr<Notch>& notches, geo::Vec from, geo::Vec to,
                             bool isMirrored = false);
// One that was made to measure, as far as it goes beyond its line.
geo::RepPtr reachingOut(const FamilyInstance& member, const geo::RepPtr& whole);

}  // namespace Vantrel::Engine
