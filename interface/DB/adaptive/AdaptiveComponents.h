// Adaptive components: families whose shape follows some of their reference points, and the instances that are placed
// by bringing these points to their places.
#pragma once
#include <vector>
#include "runtime/enumerations/Points.h"
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Document;
class FamilyBase;
class FamilyInstance;
class FamilySymbol;
class Transform;

// In the document of a family, except where a family is given: that may be a loaded one.
class AdaptiveComponentFamilyUtils {
public:
  static bool IsAdaptiveComponentFamily(const Ref<FamilyBase>& famBase);
  static int GetNumberOfAdaptivePoints(const Ref<FamilyBase>& famBase);  // the two others together
  static int GetNumberOfPlacementPoints(const Ref<FamilyBase>& famBase);
  static int GetNumberOfShapeHandlePoints(const Ref<FamilyBase>& famBase);

  static bool IsAdaptivePoint(const Ref<Document>& doc, ElementId refPointId);
  static bool IsAdaptivePlacementPoint(const Ref<Document>& doc, ElementId refPointId);
  static bool IsAdaptiveShapeHandlePoint(const Ref<Document>& doc, ElementId refPointId);
  static void MakeAdaptivePoint(const Ref<Document>& doc, ElementId refPointId, AdaptivePointType type);
  // From 1, in the order in which an instance gets its points. Who takes a number moves the others on.
  static int GetPlacementNumber(const Ref<Document>& doc, ElementId refPointId);
  static void SetPlacementNumber(const Ref<Document>& doc, ElementId refPointId, int placementNumber);
  // Which axes the point has where an instance is placed: those of what hosts it there, or of the instance's points, or
  // of the family.
  static AdaptivePointOrientationType GetPointOrientationType(const Ref<Document>& doc, ElementId refPointId);
  static void SetPointOrientationType(const Ref<Document>& doc, ElementId refPointId,
                                      AdaptivePointOrientationType orientationType);
  // Along which axes a shape handle can be moved there.
  static AdaptivePointConstraintType GetPointConstraintType(const Ref<Document>& doc, ElementId refPointId);
  static void SetPointConstraintType(const Ref<Document>& doc, ElementId refPointId,
                                     AdaptivePointConstraintType constraintType);
};

class AdaptiveComponentInstanceUtils {
public:
  static bool IsAdaptiveFamilySymbol(const Ref<FamilySymbol>& famSymb);
  static bool HasAdaptiveFamilySymbol(const Ref<FamilyInstance>& famInst);
  static bool IsAdaptiveComponentInstance(const Ref<FamilyInstance>& famInst);  // it has points that can be moved
  // Its points stand as in the family. Each is a ReferencePoint: give it a position, or something to stand on.
  static Ref<FamilyInstance> CreateAdaptiveComponentInstance(const Ref<Document>& doc,
                                                             const Ref<FamilySymbol>& famSymb);
  // Without unHost, points that stand on something stay there.
  static void MoveAdaptiveComponentInstance(const Ref<FamilyInstance>& famInst, const Ref<Transform>& trf, bool unHost);
  static std::vector<ElementId> GetInstancePointElementRefIds(const Ref<FamilyInstance>& famInst);
  static std::vector<ElementId> GetInstancePlacementPointElementRefIds(const Ref<FamilyInstance>& famInst);
  static std::vector<ElementId> GetInstanceShapeHandlePointElementRefIds(const Ref<FamilyInstance>& famInst);
  static bool IsInstanceFlipped(const Ref<FamilyInstance>& famInst);  // it lies on the other side of its points
  static void SetInstanceFlipped(const Ref<FamilyInstance>& famInst, bool flip);
};

}  // namespace Vantrel::Tarsil::DB
