// Global ids in the form of IFC. Those of elements follow from the element and its role, never from chance: exports
// repeat, and whoever reads the next one finds what he knows.
#pragma once
#include <string>
#include <string_view>
#include "runtime/Guid.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ADocument;

std::string toIfcGuid(const Tarsil::Guid& guid);
// Of what is written for an element; invalid: for the document as a whole. Each thing has a role of its own, the
// element itself none.
std::string ifcGuidOf(const ADocument& document, Tarsil::DB::ElementId element, std::string_view role = {});

}  // namespace Vantrel::Engine
