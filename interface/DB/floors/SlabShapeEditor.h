// Lifts single points of floors and flat roofs, and folds them along creases.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Hosts.h"

namespace Vantrel::Engine {
class Slab;
}
namespace Vantrel::Tarsil::DB {

class Curve;
class Line;
class SlabShapeCrease;
class SlabShapeCreaseArray;
class SlabShapeEditor;
class SlabShapeVertex;
class SlabShapeVertexArray;

class SlabShapeEditor : public Object {
  Ref<Element> slab_;
public:
  explicit SlabShapeEditor(const Ref<Element>& slab) : slab_(slab) {}
  static Ref<SlabShapeEditor> of(const Ref<Element>& slab);  // null for a slab that cannot be shaped
  const Vantrel::Engine::Slab& slab() const;

  bool get_IsEnabled() const;
  void Enable();
  void ResetSlabShape();  // flat again: all points and creases are gone
  Ref<SlabShapeVertexArray> get_SlabShapeVertices() const;
  Ref<SlabShapeCreaseArray> get_SlabShapeCreases() const;
  // To a height above the flat slab; a crease with both its ends.
  void ModifySubElement(const Ref<SlabShapeVertex>& vertex, double offset);
  void ModifySubElement(const Ref<SlabShapeCrease>& crease, double offset);
  Ref<SlabShapeVertex> DrawPoint(const XYZ& location);  // where the slab is now; null beside it
  // In pieces where it meets other creases; null when it would leave the slab.
  Ref<SlabShapeCreaseArray> DrawSplitLine(const Ref<SlabShapeVertex>& startVertex,
                                          const Ref<SlabShapeVertex>& endVertex);
  void PickSupport(const Ref<Line>& gLine);  // the slab's underside comes to lie on it
};

class SlabShapeVertex : public Object {
  Ref<SlabShapeEditor> editor_;
  int tag_;
  friend class SlabShapeEditor;
public:
  SlabShapeVertex(const Ref<SlabShapeEditor>& editor, int tag) : editor_(editor), tag_(tag) {}
  XYZ get_Position() const;  // on the slab's upper side
  SlabShapeVertexType get_VertexType() const;
};

class SlabShapeCrease : public Object {
  Ref<SlabShapeEditor> editor_;
  int tag_;
  friend class SlabShapeEditor;
public:
  SlabShapeCrease(const Ref<SlabShapeEditor>& editor, int tag) : editor_(editor), tag_(tag) {}
  Ref<DB::Curve> get_Curve() const;
  SlabShapeCreaseType get_CreaseType() const;
  Ref<SlabShapeVertexArray> get_EndPoints() const;  // null when it is gone
};

}  // namespace Vantrel::Tarsil::DB
