// Placeholders: runs drawn as lines, joined without fittings until they are converted.
#pragma once
#include "engine/networks/refit.h"

namespace Vantrel::Engine {

// The lines are drawn on, or cut off, up to where they cross. False: they do not, or an end is taken; nothing changed.
// The first one goes on, the others begin at it.
bool joinPlaceholders(const std::vector<ConnectorAt>& ends);
// The same of whole lines, each named by any of its pieces: those ends are joined that are nearest to the crossing.
bool joinAtElbow(const Run& one, const Run& other);
bool joinAtTee(const Run& main, const Run& branch);
bool joinAtCross(const Run& main, const Run& branch, const Run& otherBranch);
bool joinAtCross(const Run& line, const Run& otherLine);  // which is cut there

// They and all of their lines become real, with fittings where they are joined. Gives all runs that come of it,
// ascending. A joint at which no fitting can stand stays as it was, and a warning names it.
std::vector<ElementId> convertPlaceholders(ADocument& document, const kvx::set<ElementId>& ids);

// The part of a run beyond a place becomes another one, with all that is joined there.
ElementId cut(const Run& run, const geo::Vec& at);

}  // namespace Vantrel::Engine
