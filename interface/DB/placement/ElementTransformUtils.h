// Moves, copies, mirrors and turns elements of a document, with all that belongs to them.
#pragma once
#include <vector>
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Document;
class Line;
class Plane;

class ElementTransformUtils {
  using Ids = std::vector<ElementId>;
public:
  static bool CanMirrorElements(const Ref<Document>& ADoc, const Ids& elemIds);
  static bool CanMirrorElement(const Ref<Document>& ADoc, ElementId elemId);
  static void MoveElements(const Ref<Document>& document, const Ids& elementsToMove, const XYZ& translation);
  static void MoveElement(const Ref<Document>& document, ElementId elementToMove, const XYZ& translation);
  // The copies of the given elements come first, in the order of the ids of these, then those of what came along. A
  // part of another element is only copied together with that. A view on a sheet, which is an element of the category
  // Viewports, can be moved there, but neither copied nor turned.
  static Ids CopyElements(const Ref<Document>& document, const Ids& elementsToCopy, const XYZ& translation);
  static Ids CopyElement(const Ref<Document>& document, ElementId elementToCopy, const XYZ& translation);
  static void MirrorElements(const Ref<Document>& document, const Ids& elementsToMirror, const Ref<Plane>& plane);
  static void MirrorElement(const Ref<Document>& document, ElementId elementToMirror, const Ref<Plane>& plane);
  static void RotateElements(const Ref<Document>& document, const Ids& elementsToRotate, const Ref<Line>& axis,
                             double angle);
  static void RotateElement(const Ref<Document>& document, ElementId elementToRotate, const Ref<Line>& axis,
                            double angle);
};

}  // namespace Vantrel::Tarsil::DB
