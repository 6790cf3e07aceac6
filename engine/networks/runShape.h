// What runs look like: a line from afar, a body from near.
#pragma once
#include "engine/networks/QynCurve.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

// Across the frame's z, around its origin.
geo::CurveLoop outlineOf(const Profile& profile, const geo::Frame& frame);
// A body of that profile along a line or a hose, which begins in the frame.
geo::SolidPtr bodyAlong(const geo::Curve& line, const Profile& profile, const geo::Frame& start);
// How the lines of a subcategory are drawn; invalid: the document has none.
ElementId styleOf(const ADocument& document, BuiltInCategory category);

inline constexpr std::uint8_t kCoarse = 0b001, kFiner = 0b110, kAtAll = 0b111;  // levels of detail: see geo::Node

}  // namespace Vantrel::Engine
