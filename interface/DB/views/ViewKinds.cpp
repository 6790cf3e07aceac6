/*
 * Reads and writes what a 3D view has beyond other views: its perspective flag, its eye position
 * and its section box. Each method asks hasViewer() first and throws for a template, with
 * InapplicableDataException on reading and InvalidOperationException on writing.
 */
#include "interface/DB/views/ViewKinds.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Boxes.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

static void requireViewer(const View3D* view, const char* refusal) {
  if (!engine(view).hasViewer()) throw InapplicableDataException(refusal);
}

bool View3D::get_IsPerspective() const {
  return call([&] {
    requireViewer(this, "The view is a template and does not have a perspective setting applied.");
    return engine(this).perspective;
  });
}
XYZ View3D::get_EyePosition() const {
  return call([&] {
    requireViewer(this, "The view is a template and does not have an eye position applied.");
    return engine(this).getEyePos();
  });
}

Ref<BoundingBoxXYZ> View3D::get_SectionBox() const {
  return call([&] {
    requireViewer(this, "The view is a template and does not have a section box applied.");
    return BoundingBoxXYZ::of(engine(this).getSectionBox());
  });
}
void View3D::set_SectionBox(const Ref<BoundingBoxXYZ>& sectionBox) {
  call([&] {
    if (!engine(this).hasViewer())
      throw InvalidOperationException("The view is a template and cannot have a section box applied.");
    // Switching off clears just the flag and leaves the corners, so get_SectionBox still gives Max
    // (5, 5, 5) after a box of that size was followed by null. The corners of a box that is not
    // enabled are not looked at.
    if (!sectionBox || !engine(sectionBox).on) {
      edit(this)->sectionBox.active = false;
      return;
    }
    const geo::BoundedSpace& box = engine(sectionBox);
    if (geo::Outline{box.min, box.max}.isEmpty())
      throw ArgumentException("Box is empty", "box", FunctionId::ofMember());
    requireDone(write<&eng::DBView3d::setSectionBox>(this, box));
  });
}

}  // namespace Vantrel::Tarsil::DB
