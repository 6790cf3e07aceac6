// Curves from which something is made: the outline of a floor or a roof, the profile of an extrusion, the path of a
// sweep. They may be drawn in any order and direction.
//   const ElementId sketch = Sketch::create(floor, document.at<SketchPlane>(SketchPlane::on(level)));
//   for (const geo::Curve& c : outline) document.at<Sketch>(sketch).draw(c);
//   …
//   const SketchPlan plan = Sketch::of(*this).getPlan();  // in Floor::regenerate, which runs when a curve changes
// Nobody else has to care for it: it dies with its user, is moved and copied with it, and follows its plane. A user
// that has no other place says so: bool canBeMoved() const override { return true; }
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/loop.h"
#include "engine/geometry/region.h"
#include "engine/sketches/CurveElem.h"

namespace Vantrel::Engine {

class SketchPlane;

class SketchBase : public ElementClass<SketchBase, Element> {
public:
  FIELD(ElementId, userId, {}, Link::Shapes);  // what is made from it
  FIELD(int, number);                          // among the sketches of that, as for the ends of a blend
  FIELD(int, lastTag, {}, Concerns::Nobody);   // curves count on, so that no other ever gets a number
  FIELD(bool, isInsideOut);                    // dimensions have pushed its lines past each other: it is no outline now

  template<class C = CurveElem> Edit<C> draw(const geo::Curve& curve) const {
    const Edit<C> made = document().template add<C>();
    take(*made, curve);
    return made;
  }
  void adopt(const CurveElem& drawn) const;         // a line that stood alone becomes a part of it
  void release(const CurveElem& drawn) const;       // and stands alone again, on a plane of its own
  std::vector<const CurveElem*> getCurves() const;  // in the order in which they were drawn
  const CurveElem* findCurve(int tag) const;
  // In rows, open or closed, each curve beginning where the one before ends. Origins hold the tags. Throws when there
  // are none, or when they could be walked in several ways.
  std::vector<geo::CurveLoop> getRows() const;
  // Null: the element has none of that class with that number.
  template<class S> static const S* findOf(const Element& user, int number) {
    for (const SketchBase* s : user.document().users<&SketchBase::userId>(user.id()))
      if (const S* found = cast<S>(s); found && s->number == number) return found;
    return nullptr;
  }
protected:
  template<class S> static const S& find(const Element& user, int number) {
    if (const S* found = findOf<S>(user, number)) return *found;
    throwMissing();
  }
  [[noreturn]] static void throwMissing();
  void take(CurveElem& made, const geo::Curve& curve) const;
};

// What a sketch encloses.
struct SketchPlan {
  geo::Frame plane;                      // on a level, x and y are those of the model
  std::vector<const CurveElem*> curves;  // labels of the regions' sides are indexes into these
  std::vector<geo::Region> regions;      // in the plane; what is round enters as chords
  // Each region with its true curves, as geo::extrude takes it: the outer loop counterclockwise about the plane's
  // normal, then its holes, clockwise. Origins hold the tags.
  std::vector<std::vector<geo::CurveLoop>> profiles;
};

class Sketch : public ElementClass<Sketch, SketchBase> {
public:
  FIELD(ElementId, planeId, {}, {Link::DiesWith, Concerns::Nobody});

  static ElementId create(const Element& user, const SketchPlane& plane, int number = 0);
  static const Sketch& of(const Element& user, int number = 0) { return find<Sketch>(user, number); }

  const SketchPlane* getSketchPlane() const;
  // Takes time in proportion to the number of curves. Throws the failure that fits when there are none, when they leave
  // a gap, or when they cross, touch or cover each other.
  SketchPlan getPlan() const;
  std::vector<geo::CurveLoop> getCurveLoops() const;  // those of the plan; of a path, which stays open, its rows
  void eachCompanion(FunctionRef<void(ElementId)> f) const override { f(planeId); }
  void regenerate(ADocument& document) const override;
};

class Path3d : public ElementClass<Path3d, SketchBase> {  // in space; it may stay open
public:
  static ElementId create(const Element& user, int number = 0);
  static const Path3d& of(const Element& user, int number = 0) { return find<Path3d>(user, number); }
};

// All curves that are drawn on a plane, those of sketches among them.
void eachCurveOn(const SketchPlane& plane, FunctionRef<void(const CurveElem&)> f);

}  // namespace Vantrel::Engine
