// What a new project holds before anybody draws in it.
#pragma once
#include "runtime/Units.h"

namespace Vantrel::Engine {

class ADocument;
struct RoundLengths;
// Inside a transaction. Its types have round measures in the units that it shows.
void addProjectContent(ADocument& document, Tarsil::DB::DisplayUnit system = Tarsil::DB::DisplayUnit::IMPERIAL);
// Parts of it
void addProjectMaterials(ADocument& document);
void addCurtainTypes(ADocument& document, const RoundLengths& measures);
void addReinforcement(ADocument& document, const RoundLengths& measures);
void addProjectLines(ADocument& document);  // after the styles of the categories

}  // namespace Vantrel::Engine
