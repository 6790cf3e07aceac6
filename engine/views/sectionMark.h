// The marks of sections in other views.
#pragma once
#include "engine/drawing/Look.h"

namespace Vantrel::Engine {

class DBView;

// Makes room for those that stand beside what a view shows, as the marks of elevations do.
void addSectionMarks(const DBView& view, const Look& look, geo::Outline& shown);

}  // namespace Vantrel::Engine
