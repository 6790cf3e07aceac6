// Planes to draw on, and what is drawn on them.
#include "engine/families/Family.h"
#include "engine/geometry/planes.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/sketches/CurveElem.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/views/View.h"
#include "runtime/inSentences.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using DB::CurveElementType, DB::ElementId, eng::FamilyOperation;

// --- planes

Ref<DB::SketchPlane> ItemFactoryBase::NewSketchPlane(const Ref<DB::Plane>& geometryPlane) {
  return call(
      [&](const geo::Frame& plane) {
        eng::ADocument& here = engine(getDocument());
        validateCanModifyDocument(here);
        // Both checks precede create, so a document or family that refuses sketch planes is left
        // as it was.
        validateFamilyCreationMethod(here, FamilyOperation::SketchPlane);
        return create<DB::SketchPlane>(
            here, "", [&](eng::ADocument& document) { return eng::SketchPlane::create(document, plane); });
      },
      ARG(geometryPlane));
}
// Unlike the overload for a bare plane, this one needs a face that belongs to an element: the
// sketch plane is made from the face's reference, not from its geometry. A face without a
// reference, or with one whose element is not in this document, is therefore refused.
Ref<DB::SketchPlane> ItemFactoryBase::NewSketchPlane(const Ref<DB::PlanarFace>& planarFace) {
  return call(
      [&](const auto&) {
        eng::ADocument& here = engine(getDocument());
        const Ref<DB::Reference> face = planarFace->get_Reference();
        if (!face) throw ArgumentException("Can not get the reference from this planar face.", "planarFace");
        if (!here.find(face->get_ElementId()))
          throw ArgumentException("Can not get the host from this planar face.", "planarFace");
        validateCanModifyDocument(here);
        validateFamilyCreationMethod(here, FamilyOperation::SketchPlane);
        return create<DB::SketchPlane>(
            here, "", [&](eng::ADocument& document) { return eng::SketchPlane::on(document, engine(face)); });
      },
      ARG(planarFace));
}

// --- curves

// All of them or none. One alone says more clearly that it could not be renewed.
template<class F> static std::vector<ElementId> draw(eng::ADocument& document, const std::vector<geo::Curve>& curves,
                                                     bool single, F make) {
  // The ids come out in the order of the curves, one for each, and callers rely on both.
  std::vector<ElementId> made;
  // attempt reports a failure as an outcome, which leaves room to choose the exception afterwards.
  const Outcome outcome = attempt(document, [&] {
    for (const geo::Curve& c : curves) made.push_back(make(c));
  });
  // Only a failed regeneration of a single curve gets its own exception, with the reasons written
  // out as sentences. The same failure for an array, and other failures of either, fall through to
  // requireDone.
  if (outcome == Outcome::NotRenewed && single)
    throw RegenerationFailedException(inSentences("Regeneration failed.", outcome.why));
  requireDone(outcome, "");
  return made;
}
// Converts the whole array before anything is drawn. Its callers pass the result straight to draw,
// so a curve that cannot be converted stops the call ahead of the attempt.
static std::vector<geo::Curve> preparedFrom(const Ref<DB::CurveArray>& curves) {
  std::vector<geo::Curve> all;
  for (const Ref<DB::Curve>& c : curves) all.push_back(getGCurveForCurveCreation(c));
  return all;
}

// prepare is a function and not a finished list so that the curves are converted only after the
// family check and the choice of plane. Those complaints thus come before any about the curves.
// FunctionRef is a reference to the callable, so the callers keep theirs in a local variable for
// the length of the call.
static std::vector<ElementId> drawInModel(eng::ADocument& here, const Ref<DB::SketchPlane>& sketchPlane, bool single,
                                          FunctionRef<std::vector<geo::Curve>()> prepare) {
  validateFamilyCreationMethod(here, FamilyOperation::ModelCurve);
  const eng::SketchPlane& plane = sketchPlane->chooseSketchPlaneForModelElement(false);
  return draw(here, prepare(), single, [&](const geo::Curve& c) {
    // Model curves are not moved into place. A curve off the plane is refused, whereas laidInto
    // shifts a parallel detail curve.
    if (!liesIn(c, *plane.getPlane())) throw ArgumentException("Curve must be in the plane", "pCurveCopy");
    return eng::CurveElem::create(plane, c, CurveElementType::ModelCurve);
  });
}
Ref<DB::ModelCurve> ItemFactoryBase::NewModelCurve(const Ref<DB::Curve>& geometryCurve,
                                                   const Ref<DB::SketchPlane>& sketchPlane) {
  return call(
      getDocument().ptr(),
      [&](const auto&) {
        eng::ADocument& here = engine(getDocument());
        const auto prepare = [&] { return std::vector{getGCurveForCurveCreation(geometryCurve)}; };
        // Element 0 exists because prepare yields exactly one curve, and draw returns one id per
        // curve or throws.
        return wrap<DB::ModelCurve>(here.find(drawInModel(here, sketchPlane, true, prepare)[0]));
      },
      ARG(sketchPlane));
}
Ref<DB::ModelCurveArray> ItemFactoryBase::NewModelCurveArray(const Ref<DB::CurveArray>& geometryCurveArray,
                                                             const Ref<DB::SketchPlane>& sketchPlane) {
  return call([&] {
    // An empty array is turned away here, before the nested call looks at sketchPlane.
    require(geometryCurveArray && !geometryCurveArray->get_IsEmpty());
    return call(
        getDocument().ptr(),
        [&](const auto&) {
          eng::ADocument& here = engine(getDocument());
          const auto prepare = [&] { return preparedFrom(geometryCurveArray); };
          // The false makes draw treat this as an array, even when it holds just one curve.
          return list<DB::ModelCurveArray, DB::ModelCurve>(here, drawInModel(here, sketchPlane, false, prepare));
        },
        ARG(sketchPlane));
  });
}

// Lines at which rooms or spaces end, on the level of a plan.
static Ref<DB::ModelCurveArray> drawBoundaries(eng::ADocument& here, const Ref<DB::SketchPlane>& sketchPlane,
                                               const Ref<DB::CurveArray>& curves, const Ref<DB::View>& view,
                                               CurveElementType kind) {
  // The null tests stand ahead of everything that goes through these references, and get_IsEmpty
  // is asked only once curves is known to be there.
  if (!sketchPlane) throw ArgumentNullException("sketchPlane can't be null!");
  if (!curves) throw ArgumentNullException("curve can't be null!");
  if (!view) throw ArgumentNullException("view can't be null!");
  if (curves->get_IsEmpty()) throw ArgumentException("curves should have 1 curve at least!", "");
  // The level comes from the view, and each line is tied to it below. A view whose id leads to no
  // element in this document is refused.
  const ElementId levelId = engine(view).getGenElemId();
  if (!here.find(levelId)) throw ArgumentException("The view is no plan of a level.", "view");
  const eng::SketchPlane& plane = sketchPlane->chooseSketchPlaneForModelElement(false);
  const std::vector<ElementId> made = draw(here, preparedFrom(curves), false, [&](const geo::Curve& c) {
    // Each line is created first and then opened for editing, since level and phase are fields of
    // the finished element. Both are set inside the attempt of draw, so no line is kept without
    // them.
    const ElementId line = eng::CurveElem::create(plane, c, kind);
    // This made is the edited element and hides the outer made, which is the list of ids.
    const auto made = here.edit(here.at<eng::CurveElem>(line));
    made->levelId = levelId;
    // The lines count as created in the last phase of the project, whatever phase the view shows.
    made->phaseCreated = eng::AllProjectPhases::getLastPhaseId(here);
    return line;
  });
  const auto result = New<DB::ModelCurveArray>();
  for (const ElementId id : made) result->Append(wrap<DB::ModelCurve>(here.find(id)));
  return result;
}
Ref<DB::ModelCurveArray> Document::NewRoomBoundaryLines(const Ref<DB::SketchPlane>& sketchPlane,
                                                        const Ref<DB::CurveArray>& curves, const Ref<DB::View>& view) {
  return call([&] {
    return drawBoundaries(engine(getDocument()), sketchPlane, curves, view, CurveElementType::RoomSeparation);
  });
}
Ref<DB::ModelCurveArray> Document::NewSpaceBoundaryLines(const Ref<DB::SketchPlane>& sketchPlane,
                                                         const Ref<DB::CurveArray>& curves, const Ref<DB::View>& view) {
  return call([&] {
    return drawBoundaries(engine(getDocument()), sketchPlane, curves, view, CurveElementType::SpaceSeparation);
  });
}

// From a parallel plane a curve comes into that of the view.
static geo::Curve laidInto(const geo::Frame& plane, const geo::Curve& c) {
  // The shift is measured at the start of the curve and runs along the normal. With the start at
  // height 3 above the plane, the curve is moved by -3 times z, which puts that start on the
  // plane.
  const geo::Curve laid = liesIn(c, plane) ? c : c.transformed(geo::Trf::move(plane.z() * -plane.height(c.from())));
  // The second test catches what a shift cannot cure. A line from height 3 to height 5 comes to
  // lie from 0 to 2, so it is still not in the plane and is refused.
  if (!liesIn(laid, plane)) throw ArgumentException("Curve must be in the plane", "curve");
  return laid;
}
// The counterpart of drawInModel for curves that belong to a view. Each curve is created with the
// id of the view, which a model curve does not get.
static std::vector<ElementId> drawInView(eng::ADocument& here, const eng::DBView& view, bool single,
                                         FunctionRef<std::vector<geo::Curve>()> prepare) {
  validateFamilyCreationMethod(here, FamilyOperation::DetailCurve);
  if (!view.hasViewer()) throw ArgumentException("View is not valid for detail line creation.", "view");
  // Needed for more than the message: the plane is dereferenced below for each curve.
  if (!view.getPlane()) throw ArgumentException("View does not and may not contain a fixed sketch plane.", "view");
  ElementId plane;
  return draw(here, prepare(), single, [&](const geo::Curve& c) {
    // The sketch plane is made with the first curve and shared by the rest. This happens inside
    // the attempt, so the plane stands or falls with the curves. A default id means that it has
    // not been made yet.
    if (plane == ElementId()) plane = eng::SketchPlane::on(view);
    return eng::CurveElem::create(here.at<eng::SketchPlane>(plane), laidInto(*view.getPlane(), c),
                                  CurveElementType::DetailCurve, view.id());
  });
}
Ref<DB::DetailCurve> ItemFactoryBase::NewDetailCurve(const Ref<DB::View>& view, const Ref<DB::Curve>& geometryCurve) {
  return call(
      getDocument().ptr(),
      [&](const eng::DBView& in) {
        eng::ADocument& here = engine(getDocument());
        const auto prepare = [&] { return std::vector{getGCurveForCurveCreation(geometryCurve)}; };
        // As with a single model curve, one prepared curve means that there is exactly one id to
        // take.
        return wrap<DB::DetailCurve>(here.find(drawInView(here, in, true, prepare)[0]));
      },
      ARG(view));
}
Ref<DB::DetailCurveArray> ItemFactoryBase::NewDetailCurveArray(const Ref<DB::View>& view,
                                                               const Ref<DB::CurveArray>& geometryCurveArray) {
  return call([&] {
    // Null and empty are refused alike, and before the view is looked at.
    if (!geometryCurveArray || geometryCurveArray->get_IsEmpty())
      throw ArgumentException("Array is empty.", "geometryCurveArray");
    return call(
        getDocument().ptr(),
        [&](const eng::DBView& in) {
          eng::ADocument& here = engine(getDocument());
          const auto prepare = [&] { return preparedFrom(geometryCurveArray); };
          return list<DB::DetailCurveArray, DB::DetailCurve>(here, drawInView(here, in, false, prepare));
        },
        ARG(view));
  });
}

Ref<DB::SymbolicCurve> FamilyItemFactory::NewSymbolicCurve(const Ref<DB::Curve>& curve,
                                                           const Ref<DB::SketchPlane>& sketchPlane) {
  return call(
      getDocument().ptr(),
      [&](const auto&, const auto&) {
        const eng::SketchPlane& plane = sketchPlane->chooseSketchPlaneForModelElement(false);
        const geo::Curve drawn = getGCurveForCurveCreation(curve);
        // Tested before create, so a curve off the plane changes nothing in the document. It is
        // refused with the same words that are given to create for a failed creation.
        if (!liesIn(drawn, *plane.getPlane())) throw InvalidOperationException("symbolic curve creation failed.");
        // Two messages are handed over here, where the other calls of create in this file give
        // one.
        return create<DB::SymbolicCurve>(
            engine(getDocument()), {"symbolic curve creation failed.", "Document regeneration failed."},
            [&](eng::ADocument& document) {
              const ElementId made = eng::CurveElem::create(plane, drawn, CurveElementType::SymbolicCurve);
              // Turning off the model visibility belongs to the same step as the creation, so the
              // curve does not come into being without it.
              document.edit(document.at<eng::CurveElem>(made))->visibility.model = false;
              return made;
            });
      },
      ARG(curve), ARG(sketchPlane));
}

}  // namespace Vantrel::Tarsil::Creation
