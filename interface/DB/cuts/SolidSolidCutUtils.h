// One element that takes its own shape out of another.
#pragma once
#include <vector>
#include "runtime/enumerations/Hosts.h"
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Document;
class Element;

class SolidSolidCutUtils : public Object {
  SolidSolidCutUtils() = delete;
public:
  static void AddCutBetweenSolids(const Ref<Document>& ADoc, const Ref<Element>& SolidToBeCut,
                                  const Ref<Element>& CuttingSolid);
  // With the faces of the cutting one split along the border of what both share; they must be plane.
  static void AddCutBetweenSolids(const Ref<Document>& ADoc, const Ref<Element>& SolidToBeCut,
                                  const Ref<Element>& CuttingSolid, bool splitFacesOfCuttingSolid);
  static void SplitFacesOfCuttingSolid(const Ref<Element>& First, const Ref<Element>& Second, bool split);
  static void RemoveCutBetweenSolids(const Ref<Document>& ADoc, const Ref<Element>& First, const Ref<Element>& Second);
  static bool IsAllowedForSolidCut(const Ref<Element>& Elem);
  static bool IsElementFromAppropriateContext(const Ref<Element>& Elem);
  static bool CanElementCutElement(const Ref<Element>& cuttingElement, const Ref<Element>& cutElement,
                                   CutFailureReason& reason);
  static bool CutExistsBetweenElements(const Ref<Element>& First, const Ref<Element>& Second, bool& FirstCutsSecond);
  static std::vector<ElementId> GetCuttingSolids(const Ref<Element>& Elem);   // those that cut it
  static std::vector<ElementId> GetSolidsBeingCut(const Ref<Element>& Elem);  // those that it cuts
};

}  // namespace Vantrel::Tarsil::DB
