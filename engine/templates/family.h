// What a new family document holds before anybody draws in it. That of what stands in a host has a piece of one.
#pragma once
#include "runtime/Units.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ADocument;
void addFamilyContent(ADocument& document, Tarsil::DB::BuiltInCategory category,  // inside a transaction
                      Tarsil::DB::DisplayUnit system = Tarsil::DB::DisplayUnit::IMPERIAL);
// What instances of the family stand in: a wall, as doors and windows have it anyway, or a ceiling.
void addFamilyHost(ADocument& document, Tarsil::DB::BuiltInCategory hostCategory);

}  // namespace Vantrel::Engine
