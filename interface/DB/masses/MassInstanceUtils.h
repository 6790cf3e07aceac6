// Masses: instances of conceptual mass families, and the floors that levels cut out of them. What is measured is worked
// out when it is asked for: areas in square feet, volumes in cubic feet.
#pragma once
#include <vector>
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Document;

class MassInstanceUtils {
public:
  // The floor is an element, whose parameters tell its area, its perimeter, and the surface and volume up to the next.
  static ElementId AddMassLevelDataToMassInstance(const Ref<Document>& document, ElementId massInstanceId,
                                                  ElementId levelId);
  static void RemoveMassLevelDataFromMassInstance(const Ref<Document>& document, ElementId massInstanceId,
                                                  ElementId levelId);
  static std::vector<ElementId> GetMassLevelDataIds(const Ref<Document>& document, ElementId massInstanceId);
  static std::vector<ElementId> GetMassLevelIds(const Ref<Document>& document, ElementId massInstanceId);
  static double GetGrossFloorArea(const Ref<Document>& document, ElementId massInstanceId);
  static double GetGrossSurfaceArea(const Ref<Document>& document, ElementId massInstanceId);
  static double GetGrossVolume(const Ref<Document>& document, ElementId massInstanceId);
  // That cut it, or that it cuts: see SolidSolidCutUtils.
  static std::vector<ElementId> GetJoinedElementIds(const Ref<Document>& document, ElementId massInstanceId);
};

}  // namespace Vantrel::Tarsil::DB
