// The plane on which lines of the model are drawn in a view.
#include "engine/sketches/SketchPlane.h"
#include "engine/views/DBView.h"
#include "interface/core/Geometry.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

Ref<DB::SketchPlane> View::get_SketchPlane() const {
  return call([&] { return wrap<DB::SketchPlane>(engine(this).getSketchPlane()); });
}
void View::set_SketchPlane(const Ref<DB::SketchPlane>& sketchPlane) {
  call(
      this,
      [&](const eng::SketchPlane& plane) {
        // All the tests come before the write, so a refused plane leaves the view with the one it
        // had.
        if (plane.isViewSpecificOrRelated())
          throw ArgumentException("This sketch plane is not suitable to be used to create model elements.",
                                  "sketchPlane", FunctionId::ofMember());
        if (!engine(this).allowsModelLines())
          throw InvalidOperationException("Model lines can not be drawn in current view.");
        // The z axes of both planes are compared, and the sign is dropped so that a plane facing
        // the other way still counts as parallel. For a view whose axis is (0,0,1), a plane with
        // axis (1,0,0) gives 0 and is refused, while (0,0,-1) gives 1. The test is skipped when
        // either plane is absent.
        const auto own = engine(this).getPlane(), given = plane.getPlane();
        if (own && given && std::abs(dot(own->z(), given->z())) < geo::kParallel)
          throw ArgumentException("In 2D view, Sketch plane that is orthogonal with the fixed plane is not supported. ",
                                  "sketchPlane", FunctionId::ofMember());
        requireDone(write<&eng::DBView::sketchPlaneId>(this, plane.id()),
                    "Error occurs during setting the sketch plane.");
      },
      ARG(sketchPlane));
}
// Hiding needs an active plane just as showing does. The flag is written only when it differs, so
// a second call to ShowActiveWorkPlane changes nothing.
static void showWorkPlane(const View* view, bool visible) {
  if (!engine(view).getSketchPlane()) throw InvalidOperationException("No active Sketch Plane in the view.");
  if (engine(view).showsSketchPlane != visible) write<&eng::DBView::showsSketchPlane>(view, visible);
}
void View::ShowActiveWorkPlane() {
  call([&] { showWorkPlane(this, true); });
}
void View::HideActiveWorkPlane() {
  call([&] { showWorkPlane(this, false); });
}

}  // namespace Vantrel::Tarsil::DB
