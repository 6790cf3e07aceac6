/*
 * Gives callers the geometry of sketch planes, sketches and 3D paths. Profiles and the full set of
 * path rows go through withReferences, which turns the engine's loops into nested arrays whose
 * curves point back to the elements they were drawn as. A single path row is converted directly
 * from its loop. Planes and single rows are marked read-only before they are handed out.
 */
#include "interface/DB/sketches/Sketch.h"
#include "engine/families/Family.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// --- SketchPlane

Ref<DB::Plane> SketchPlane::get_Plane() const {
  return call([&] {
    const auto plane = copyOut<DB::Plane>(*engine(this).getPlane());
    plane->set_IsReadOnlyInternal(true);
    return plane;
  });
}
Ref<Reference> SketchPlane::get_PlaneReference() const {
  // The reference names the element alone, with no part of its geometry.
  return call([&] { return Reference::of(geo::Reference{{get_Id()}, {}}, documentOf(this)); });
}
bool SketchPlane::get_IsSuitableForModelElements() const {
  return call([&] { return !engine(this).isViewSpecificOrRelated(); });
}
const eng::SketchPlane& SketchPlane::chooseSketchPlaneForModelElement(bool toOwn) const {
  // The return type is written out because a lambda would otherwise return the plane by value.
  return call([&]() -> const eng::SketchPlane& {
    const eng::SketchPlane& plane = engine(this);
    const eng::Family* family = eng::getOwnerFamily(plane.document());
    // A plane tied to a view is accepted only in a 2D family, and only when toOwn is false. With
    // toOwn true, the same plane in the same family is refused.
    const bool isFlat = !toOwn && family && family->is2d();
    if (!isFlat && plane.isViewSpecificOrRelated())
      throw InvalidOperationException("This sketch plane can only be used for detail elements.");
    return plane;
  });
}

// --- sketches

// Each curve refers to the element that it was drawn as.
static Ref<CurveArrArray> withReferences(const eng::SketchBase& sketch, const std::vector<geo::CurveLoop>& loops) {
  // Loops know their curves by tag, while callers need element ids, so this table leads from one
  // to the other.
  kvx::map<int, ElementId> drawn;
  for (const eng::CurveElem* c : sketch.getCurves()) drawn[c->tag] = c->id();
  std::vector<Ref<CurveArray>> all;
  for (const geo::CurveLoop& loop : loops) {
    std::vector<Ref<DB::Curve>> curves;
    for (std::size_t i = 0; i < loop.curves.size(); ++i) {
      // Each curve gets a representation of its own with a single node, which is why nodes[0]
      // below is the whole curve.
      const auto rep = std::make_shared<const geo::Rep>(
          geo::Rep{{{.shape = loop.curves[i], .origin = {{}, 0, 0, geo::Role::curve, -1}}}});
      // The lists origins and curves run side by side: origins[i] tells which drawn curve
      // curves[i] came from.
      geo::Extract whole{rep, {drawn[loop.origins[i].curve]}};
      // References and document have to be set before whole.at is called, since the curve is made
      // from what it returns.
      whole.wanted.references = true;
      whole.document = WeakPointer(&sketch.document());
      curves.push_back(as<DB::Curve>(DB::Curve::of(whole.at(rep->nodes[0]))));
    }
    all.push_back(arrayOf<CurveArray>(curves));
  }
  return arrayOf<CurveArrArray>(all);
}

Ref<CurveArrArray> Sketch::get_Profile() const {
  return call([&] {
    const eng::Sketch& sketch = engine(this);
    // A failure of the engine to form loops is turned into an empty list, so that it and a sketch
    // without loops end in the same message.
    const auto loops = [&]() -> std::vector<geo::CurveLoop> {
      try {
        return sketch.getCurveLoops();
      } catch (const InvalidOperationException&) { return {}; }
    }();
    if (loops.empty()) throw InvalidOperationException("Sketch loops cannot be obtained.");
    return withReferences(sketch, loops);
  });
}
Ref<DB::SketchPlane> Sketch::get_SketchPlane() const { return ref<DB::SketchPlane, &eng::Sketch::planeId>(this); }

int Path3d::get_NumCurveLoops() const {
  return call([&] { return int(engine(this).getRows().size()); });
}
Ref<CurveArrArray> Path3d::get_AllCurveLoops() const {
  // Unlike a profile, a path without rows is no error here and gives an empty array.
  return call([&] { return withReferences(engine(this), engine(this).getRows()); });
}
Ref<CurveArray> Path3d::get_CurveLoop(int index) const {
  return call([&] {
    const std::vector<geo::CurveLoop> loops = engine(this).getRows();
    // Valid indices run from 0 to the number of rows less one: with two rows, 0 and 1 pass while
    // -1 and 2 throw. The sign is tested before the cast to size_t, which would turn -1 into a
    // huge index.
    if (index < 0 || index >= int(loops.size())) throw ArgumentOutOfRangeException("", "");
    const Ref<CurveArray> curves = getCurveArrayByCurveLoop(loops[std::size_t(index)]);
    curves->set_IsReadOnlyInternal(true);
    return curves;
  });
}

}  // namespace Vantrel::Tarsil::DB
