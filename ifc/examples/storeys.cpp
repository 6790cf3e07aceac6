// Lists a building by storey: every element with its openings, its properties and its quantities.
//   storeys IN.ifc
#include <cstdio>
#include "ifc/file.h"

namespace {

// Properties and quantities come through the same relation, so each definition is tried as both:
// one that is no property set gives no properties, and one that is no element quantity gives no
// quantities.
void printProperties(const IfcObject_Hnd& object) {
  for (const IfcRelDefines_Hnd defines : object.GetIsDefinedBy()) {
    const auto byProperties = IfcRelDefinesByProperties_Hnd(defines);  // or by a type, which has no such attribute
    const IfcPropertySet_Hnd set(byProperties.GetRelatingPropertyDefinition());
    for (const IfcProperty_Hnd property : set.GetHasProperties()) {
      const IfcValue value = property.AsIfcPropertySingleValue().GetNominalValue();
      std::printf("      %s: ", property.GetName().GetText());
      if (value.IsIfcBoolean()) std::puts(value.GetIfcBoolean().GetValue() == IfcTrue ? "yes" : "no");
      else if (value.IsIfcLabel()) std::puts(value.GetIfcLabel().GetText());
      else if (value.IsIfcLengthMeasure()) std::printf("%g\n", value.GetIfcLengthMeasure().GetValue());
      else std::puts("…");
    }
    for (const IfcPhysicalQuantity_Hnd quantity : IfcElementQuantity_Hnd(set).GetQuantities()) {
      std::printf("      %s: ", quantity.GetName().GetText());
      // The conversion can be asked of a quantity of another kind; only the test against the
      // entity tells whether it fits. A count, a weight or a time falls through to the ellipsis.
      if (const auto length = quantity.AsIfcQuantityLength(); length.IsKindOf(length.entity))
        std::printf("%g\n", length.GetLengthValue().GetValue());
      else if (const auto area = quantity.AsIfcQuantityArea(); area.IsKindOf(area.entity))
        std::printf("%g\n", area.GetAreaValue().GetValue());
      else if (const auto volume = quantity.AsIfcQuantityVolume(); volume.IsKindOf(volume.entity))
        std::printf("%g\n", volume.GetVolumeValue().GetValue());
      else std::puts("…");
    }
  }
}

void printStorey(const IfcBuildingStorey_Hnd& storey) {
  std::puts(storey.GetName().GetText());
  for (const IfcRelContainedInSpatialStructure_Hnd contains : storey.GetContainsElements())
    for (const IfcProduct_Hnd product : contains.GetRelatedElements()) {
      std::printf("  %s %s\n", product.GetTypeName(), product.GetName().GetText());
      // An opening need not be among the contained elements: the doorway of new_house is found
      // only through the wall that it voids.
      for (const IfcRelVoidsElement_Hnd voids : IfcElement_Hnd(product).GetHasOpenings())
        std::printf("      opening: %s\n", voids.GetRelatedOpeningElement().GetName().GetText());
      printProperties(product);
    }
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fputs("usage: storeys IN.ifc\n", stderr);
    return 2;
  }
  IfcFile file;
  // Reading answers false for a faulty model too, so only one without any instance ends here. A
  // sound file without a storey prints nothing and returns 0.
  if (!file.ReadFileData(argv[1]) && file.GetCount() == 0) return 2;  // one with errors can still be listed
  // Storeys appear in the order in which the model holds them, not by their elevation.
  for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext())
    if (const IfcBuildingStorey_Hnd storey(i); storey.IsKindOf(storey.entity)) printStorey(storey);
}
