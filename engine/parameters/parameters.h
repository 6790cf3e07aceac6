// Parameters of any element. Built-in ones are fields bound to them, computed properties, or only kept: see kept.inc.
// All others are elements themselves: bindings say who carries them, and their values stand in boundParameters.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

struct CarriedParam {                       // a parameter as this element has it
  StorageType storage = StorageType::None;  // None: it has no such parameter
  bool readOnly = true;
};
CarriedParam getCarriedParam(const Element& e, ElementId id);
bool hasParameter(const Element& e, ElementId id);
std::vector<ElementId> publicListParams(
    const Element& e);  // each once, and what is only kept last: users may have a "Fire rating" of their own

ParameterValue getParameterValue(const Element& e, ElementId id);  // empty when it has none
bool almostEqual(const ParameterValue& a, const ParameterValue& b);
// An equal value writes nothing. Refuses what cannot be: a number that is none, an element that is not there.
Err setParameterValue(const Element& e, ElementId id, const ParameterValue& value);

// What every element has: its category, its family and type, where it belongs. For the list of classes.
void addCommonProperties();

}  // namespace Vantrel::Engine
