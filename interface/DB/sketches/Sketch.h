// The planes that curves are drawn on, and the sketches from which elements are made.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class Path3d;
class Sketch;
class SketchBase;
class SketchPlane;
}
namespace Vantrel::Tarsil::DB {

class CurveArray;
class CurveArrArray;
class Plane;

class SketchPlane : public Element {
public:
  using Engine = Vantrel::Engine::SketchPlane;
  using Element::Element;
  Ref<DB::Plane> get_Plane() const;  // read-only
  Ref<Reference> get_PlaneReference() const;
  bool get_IsSuitableForModelElements() const;  // false: it belongs to a view
  // On which a curve of the model is drawn that shall lie here. Refuses one of a view. Not for add-ins.
  const Engine& chooseSketchPlaneForModelElement(bool toOwn) const;
};

class SketchBase : public Element {
public:
  using Engine = Vantrel::Engine::SketchBase;
  using Element::Element;
};

class Sketch : public SketchBase {  // closed loops, from which something is made
public:
  using Engine = Vantrel::Engine::Sketch;
  using SketchBase::SketchBase;
  Ref<CurveArrArray> get_Profile() const;  // read-only; each curve refers to the element that it was drawn as
  Ref<DB::SketchPlane> get_SketchPlane() const;
};

class Path3d : public SketchBase {  // rows of curves in space
public:
  using Engine = Vantrel::Engine::Path3d;
  using SketchBase::SketchBase;
  int get_NumCurveLoops() const;
  Ref<CurveArrArray> get_AllCurveLoops() const;
  Ref<CurveArray> get_CurveLoop(int index) const;  // read-only
};

}  // namespace Vantrel::Tarsil::DB
