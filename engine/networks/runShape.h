// What runs look like: a line from afar, a body from near.
#pragma once
#include "engine/runs/QynCurve.h"
#include "engine/solids/graphics.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

class Run;

// Across the frame's z, around its origin.
geo::CurveLoop outlineOf(const Profile& profile, const geo::Frame& frame);
// What has that profile along a line or a hose, which begins in the frame.
std::vector<geo::SolidPtr> bodiesAlong(const geo::Curve& line, const Profile& profile, const geo::Frame& start);
// What a straight run, or what lies around it, is built of, for those who weigh it. Drawings show thousands of pipes,
// and none from within: there they are full. Null: it bends, or has no wall that is known.
geo::RepPtr tubeAlong(const Run& run, const Profile& outer, const Profile& inner);
geo::Extent extentAlong(const Run& run, const Profile& profile);  // of what has that profile all along the run
// A line within a run, as drawings show it that look along an axis: upon its body.
void drawOver(geo::Rep& rep, const geo::Curve& line, const Run& run, std::uint8_t from, ElementId style = {});
// The shape of a run, or of what lies around it, as somebody sees it from the front who looks along no axis of the
// project, as sections through a turned building do.
geo::RepPtr turnedTo(const Run& run, const geo::RepPtr& shape, const geo::Vec& viewer);
// How the lines of a subcategory are drawn; invalid: the document has none.
ElementId styleOf(const ADocument& document, BuiltInCategory category);

inline constexpr std::uint8_t kCoarse = 0b001, kFiner = 0b110, kAtAll = 0b111;  // levels of detail: see geo::Node

}  // namespace Vantrel::Engine
