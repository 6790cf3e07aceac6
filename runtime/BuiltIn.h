// The fixed vocabularies: built-in parameters and categories.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

enum class BuiltInParameter : int {
  INVALID = -1,
  WALL_ATTR_WIDTH_PARAM = -1001000,
  WALL_USER_HEIGHT_PARAM = -1001105,
  ALL_MODEL_MARK = -1001203,
  FAMILY_HEIGHT_PARAM = -1001300,
  FAMILY_WIDTH_PARAM = -1001301,
  FAMILY_THICKNESS_PARAM = -1001302,
  ELEM_TYPE_PARAM = -1002050,
  CURVE_ELEM_LENGTH = -1004005,
  MATERIAL_ID_PARAM = -1006017,
  PHASE_CREATED = -1012100,
  PHASE_DEMOLISHED = -1012101,
  HOST_VOLUME_COMPUTED = -1012805,
};
enum class BuiltInCategory : int {
  INVALID = -1,
  OST_Walls = -2000011,
  OST_Doors = -2000023,
  OST_Furniture = -2000080,
  OST_Levels = -2000240,
  OST_Materials = -2000700,
};

ENUM(StorageType, None, Integer, Double, String, ElementId)
ENUM(TransactionStatus, Uninitialized, Started, RolledBack, Committed, Pending, Error, Proceed)
ENUM(ParameterType, Invalid, Text, Integer, Number, Length, Material = 9)
ENUM(StructuralWallUsage, NonBearing, Bearing, Shear, Combined)

}  // namespace Vantrel::Tarsil::DB
