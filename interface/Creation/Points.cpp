// Reference points, and curves through them.
#include "engine/points/CurveByPoints.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/given.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/ReferencePoint.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
// Every creation here passes this same text along, whether it goes through create or through
// change.
static const char* const kPointsNotRenewed = "Document regeneration failed.";

// The three overloads of NewReferencePoint all end here and differ only in the frame they hand
// over. The element is made by the engine, and create returns it as the interface type.
static Ref<DB::ReferencePoint> newPoint(const Ref<DB::Document>& in, const geo::Frame& frame) {
  return create<DB::ReferencePoint>(engine(in), kPointsNotRenewed, [&](eng::ADocument& document) {
    return eng::ReferencePoint::create(document, frame);
  });
}

// Only the position is filled in, so the rest of the frame keeps its default values.
Ref<DB::ReferencePoint> FamilyItemFactory::NewReferencePoint(const DB::XYZ& xyz) {
  return call([&](const DB::XYZ& at) { return newPoint(getDocument(), {geo::toVec(at)}); }, ARG(xyz));
}
Ref<DB::ReferencePoint> FamilyItemFactory::NewReferencePoint(const Ref<DB::Transform>& transform) {
  return call([&](const geo::Trf& system) { return newPoint(getDocument(), DB::axesOf(system, "transform")); },
              ARG(transform));
}
Ref<DB::ReferencePoint> FamilyItemFactory::NewReferencePoint(const Ref<DB::PointElementReference>& reference) {
  return call(
      [&](const auto&) {
        // Declared outside the inner lambda so that the point can still be returned once change
        // has finished.
        Ref<DB::ReferencePoint> made;
        // The point is first made with a default frame and only then bound to the reference. Both
        // steps run inside one change, so keep them together when editing.
        change(engine(getDocument()), kPointsNotRenewed, [&] {
          made = newPoint(getDocument(), {});
          made->SetPointElementReference(reference);
        });
        return made;
      },
      ARG(reference));
}

Ref<DB::CurveByPoints> FamilyItemFactory::NewCurveByPoints(const Ref<DB::ReferencePointArray>& points) {
  return callChecked(
      [&](const auto&) {
        // The ids are collected before create starts, so an array that is refused here leads to no
        // attempt at making a curve.
        const auto ids = DB::idsOfPoints(points, engine(getDocument()), "Null pointer in List");
        return create<DB::CurveByPoints>(engine(getDocument()), kPointsNotRenewed, [&](eng::ADocument& document) {
          return eng::CurveByPoints::create(document, ids);
        });
      },
      ARG(points));
}

}  // namespace Vantrel::Tarsil::Creation
