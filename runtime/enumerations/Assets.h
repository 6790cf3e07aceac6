// The vocabularies of rendering assets. Values stand in files and never change.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::Utility {

// Each goes with a class: APT_Distance with AssetPropertyDistance, and so on. APT_Asset: a property that is an asset.
ENUM(AssetPropertyType, APT_Unknown, APT_Properties, APT_Boolean, APT_Enum, APT_Integer, APT_Float, APT_Double,
     APT_DoubleArray2d, APT_DoubleArray3d, APT_DoubleArray4d, APT_Double44, APT_String, APT_Time, APT_Distance = 14,
     APT_Asset, APT_Reference, APT_Last)
ENUM(AssetType, Appearance = 4)

}  // namespace Vantrel::Tarsil::Utility
