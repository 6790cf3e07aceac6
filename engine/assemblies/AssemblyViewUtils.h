// The views and sheets of an assembly. They show nothing but its members, and go with it.
#pragma once
#include "engine/assemblies/AssemblyInstance.h"
#include "runtime/enumerations/Assemblies.h"

namespace Vantrel::Engine {

using Tarsil::DB::AssemblyDetailViewOrientation;

// Of those that are alike, one has views.
bool allowsAssemblyViewCreation(const AssemblyInstance& assembly);

struct AssemblyViewUtils {
  static ElementId create3DOrthographic(ADocument& document, ElementId assemblyId);
  static ElementId createDetailSection(ADocument& document, ElementId assemblyId,
                                       AssemblyDetailViewOrientation direction);
  static ElementId createPartList(ADocument& document, ElementId assemblyId);
  static ElementId createMaterialTakeoff(ADocument& document, ElementId assemblyId);
  static ElementId createSheet(ADocument& document, ElementId assemblyId, ElementId titleBlockId);
};

}  // namespace Vantrel::Engine
