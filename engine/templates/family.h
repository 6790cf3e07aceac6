// What a new family document holds before anybody draws in it.
#pragma once
#include "runtime/Units.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ADocument;
void addFamilyContent(ADocument& document, Tarsil::DB::BuiltInCategory category,  // inside a transaction
                      Tarsil::DB::DisplayUnit system = Tarsil::DB::DisplayUnit::IMPERIAL);

}  // namespace Vantrel::Engine
