// The fixed vocabularies of parameters and categories. Their names stand in runtime/vocabulary, a line each.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

#define ROW(name, value, ...) name = value,
enum class BuiltInParameter : int {
#include "runtime/vocabulary/parameters.inc"
};
enum class BuiltInParameterGroup : int {
#include "runtime/vocabulary/parameterGroups.inc"
};
enum class BuiltInCategory : int {
#include "runtime/vocabulary/categories.inc"
};
enum class ParameterType : int {
#include "runtime/vocabulary/parameterTypes.inc"
};
#undef ROW
const EnumInfo& enumInfo(BuiltInParameter);
const EnumInfo& enumInfo(BuiltInParameterGroup);
const EnumInfo& enumInfo(BuiltInCategory);
const EnumInfo& enumInfo(ParameterType);

// With which of AsInteger, AsDouble, AsString and AsElementId a value is read. Yes and no are integers.
ENUM(StorageType, None, Integer, Double, String, ElementId)
// Pending: somebody has yet to decide about its failures.
ENUM(TransactionStatus, Uninitialized, Started, RolledBack, Committed, Pending, Error, Proceed)
ENUM(StructuralWallUsage, NonBearing, Bearing, Shear, Combined)

}  // namespace Vantrel::Tarsil::DB
