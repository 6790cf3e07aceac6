// How networks are drawn: in the lines of their systems, and from afar as lines alone.
#pragma once
#include "engine/networks/systems.h"
#include "engine/solids/graphics.h"
#include "engine/views/ViewSettings.h"

namespace Vantrel::Engine {

class DBView;
class FamilyInstance;

// What is not set yet becomes as the type says.
void drawAs(const QynSystemType& type, OverrideGraphicSettings& settings);
// In coarse views a fitting is a line from each of its connectors to where these meet, with a stroke across each end.
geo::RepPtr linesOf(const FamilyInstance& fitting, const DBView& view);

}  // namespace Vantrel::Engine
