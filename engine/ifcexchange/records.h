// What exporters remember of the elements that they have written.
#pragma once
#include <optional>
#include "engine/geometry/vec.h"
#include "engine/ifcexchange/store/IFCFileOwner.h"
#include "runtime/enumerations/IFC.h"

namespace Vantrel::Engine {

using Tarsil::DB::ElementId;
using Tarsil::DB::IFC::IFCConnectedWallDataLocation, Tarsil::DB::IFC::IFCDoorStyleOperation,
    Tarsil::DB::IFC::IFCSpaceBoundaryType;

// What exporters hand over for an attribute. Empty: it stays unset.
struct IFCLabel {
  std::optional<std::string> text{};
};
struct IFCMeasureValue {
  std::optional<double> value{};
};

struct IFCLevelInfo : ReferenceableClass {  // a storey
  double elevation = 0, height = 0;         // feet; the height up to the next one is 0 for the last
  IFCAnyHandle handle, placement;
  double getTop() const { return height > 0 ? elevation + height : INFINITY; }
};
inline double elevationOf(const IFCLevelInfo* level) { return level ? level->elevation : 0; }  // null: as of a Level

struct IFCTypeInfo {  // an element type. Measures are those of the file
  IFCAnyHandle style, map2d, map3d;
  geo::Trf styleTransform{};
  ElementId materialId{};
  double scaledArea = 0, scaledDepth = 0, scaledInnerPerimeter = 0, scaledOuterPerimeter = 0;
  bool isValid() const { return style.hasValue() || map2d.hasValue() || map3d.hasValue(); }
};

struct IFCSpaceBoundary {  // between a room and what bounds it
  ElementId spaceId{}, buildingElementId{};
  IFCAnyHandle connectionGeometry{};
  IFCSpaceBoundaryType type{};
  bool isExternal = false;
};

struct IFCConnectedWallData {  // a wall that meets another one
  ElementId elementId{};
  IFCConnectedWallDataLocation location{};  // on that other one
};

}  // namespace Vantrel::Engine
