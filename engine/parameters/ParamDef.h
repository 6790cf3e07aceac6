// What a parameter is: its name, the kind of its value, and the group in which it is shown.
#pragma once
#include <optional>
#include "engine/parameters/ParamElem.h"

namespace Vantrel::Engine {

struct ParamDef {
  ElementId paramId;  // negative: it is built in
  std::string caption;
  ParameterType type = ParameterType::Invalid;
  BuiltInParameterGroup groupId = BuiltInParameterGroup::INVALID;
  bool userVisible = true;
};
std::optional<ParamDef> getParamDef(const ADocument& document, ElementId paramId);  // none: there is no such parameter

// Whether it may name that element: some ask for one kind, as a material or a type of doors.
bool canName(const ADocument& document, ElementId paramId, const Element& named);

// The kind of measured value; none for texts, choices, counts and elements.
std::optional<UnitType> unitTypeOf(ParameterType type);
// How such a value is kept. None: the type does not tell.
StorageType storageOf(ParameterType type);

}  // namespace Vantrel::Engine
