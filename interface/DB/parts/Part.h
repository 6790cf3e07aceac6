// The pieces into which an element is divided: its layers first, and what planes and curves make of these.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class DPart;
class PartMaker;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class Face;

class PartMaker : public Element {  // a division: it knows what it divides, and makes the parts of that
public:
  using Engine = Vantrel::Engine::PartMaker;
  using Element::Element;
  bool IsElementDivided(ElementId elemId) const;
  std::vector<ElementId> GetDividedElementIds() const;
  void SetDividedElementIds(const std::vector<ElementId>& dividedElementIds);
};

class Part : public Element {  // it shows in place of its original, and goes where that one goes
public:
  using Engine = Vantrel::Engine::DPart;
  using Element::Element;
  Ref<DB::PartMaker> get_PartMaker() const;
  ElementId get_OriginalDividedElementId() const;  // which was divided first
  ElementId get_ParentDividedElementId() const;    // of which it is a piece: that, or another part
  std::vector<ElementId> GetDividedParents() const;

  bool CanOffsetFace(const Ref<Face>& face) const;
  void SetFaceOffset(const Ref<Face>& face, double offset);  // outwards from where the face was first
  void ResetPartShape();                                     // all faces go back there
};

// Parts come and go when the document is regenerated.
class PartUtils : public Object {
  PartUtils() = delete;
public:
  // A division for each, into its layers if it has any.
  static void CreateParts(const Ref<Document>& document, const std::vector<ElementId>& elementIds);
  // By levels, grids and reference planes, and by curves that are closed or lead all the way through.
  static Ref<PartMaker> DivideParts(const Ref<Document>& document, const std::vector<ElementId>& elementIdsToDivide,
                                    const std::vector<ElementId>& intersectingReferenceIds,
                                    const std::vector<Ref<Curve>>& curveArray, ElementId sketchPlaneId);

  static bool AreElementsValidForCreateParts(const Ref<Document>& document, const std::vector<ElementId>& elementIds);
  static bool AreElementsValidForDivide(const Ref<Document>& document,
                                        const std::vector<ElementId>& elementIdsToDivide);
  static bool AreElementsValidIntersectingReferences(const Ref<Document>& document,
                                                     const std::vector<ElementId>& elementIds);
  static bool IsValidSketchPlane(const Ref<Document>& document, ElementId sketchPlaneId);
  static bool IsMaxDivisionDepthReached(const Ref<Document>& doc, ElementId elementId);

  static void SetOffsetForIntersectingReference(const Ref<PartMaker>& partMaker, ElementId intersectingReference,
                                                double offset);
  static double GetOffsetForIntersectingReference(const Ref<PartMaker>& partMaker, ElementId intersectingReference);
  static bool PartMakerUsesReference(const Ref<PartMaker>& partMaker, ElementId intersectingReference);

  static bool HasAssociatedParts(const Ref<Document>& hostDocument, ElementId elementId);
  // Its parts, and when asked for their parts, too; with or without those that are divided themselves.
  static std::vector<ElementId> GetAssociatedParts(const Ref<Document>& hostDocument, ElementId elementId,
                                                   bool includePartsWithAssociatedParts, bool includeAllChildren);
  // Null: it is not divided.
  static Ref<PartMaker> GetAssociatedPartMaker(const Ref<Document>& hostDocument, ElementId elementId);
  static std::vector<ElementId> GetDividedParents(const Ref<Part>& part);
};

}  // namespace Vantrel::Tarsil::DB
