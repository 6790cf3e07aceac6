// Lines of the model become lines of a view, or of a family's symbol, and back.
#include "engine/families/Family.h"
#include "engine/sketches/convertLines.h"
#include "engine/views/DBView.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// The parameter name is left empty, so the message alone tells the caller which condition failed.
static void require(bool possible, const char* otherwise) {
  if (!possible) throw ArgumentException(otherwise, "", FunctionId::ofMember());
}
// A document with an owner family is a family document, and one without is a project.
// requireFamily makes the same test the other way round, so a document passes exactly one of the
// two.
static void requireProject(const eng::ADocument& document) {
  if (eng::getOwnerFamily(document))
    throw InvalidOperationException("This operation is not valid in family", FunctionId::ofMember());
}
static void requireFamily(const eng::ADocument& document) {
  if (!eng::getOwnerFamily(document))
    throw InvalidOperationException("This operation is not valid in project", FunctionId::ofMember());
}

// To is the array handed back, and the class of its elements is found by dereferencing what it
// stores. The kind has to agree with To, because the engine makes the lines by kind while the
// result is wrapped by To: DetailCurveArray goes with CurveElementType::DetailCurve.
template<class To, class Curves>
static Ref<To> convert(const eng::DBView& view, const Ref<Curves>& curves, CurveElementType kind) {
  using Curve = std::remove_reference_t<decltype(*std::declval<const typename To::value_type&>())>;
  eng::ADocument& document = view.document();
  return list<To, Curve>(
      document, change(document, "Conversion failed", [&] {
        // The lines come back sorted into made, impossible and tooShort. The lists are examined
        // inside the change, so that a throw gives up the whole conversion, including lines
        // already made.
        eng::ConvertedLines lines = eng::convertLines(view, idsOf(curves), kind);
        // One line in either list refuses all of them. When both lists have entries the first
        // message wins, so a mix of impossible and too short lines is reported as not convertible.
        const char* refusal = !lines.impossible.empty() ? "Some lines are not convertible in the given view."
                              : !lines.tooShort.empty()
                                  ? "The projection of the lines in the given view are too short to create new Lines."
                                  : nullptr;
        if (refusal) throw InvalidOperationException(refusal, FunctionId::ofMember());
        return lines.made;
      }));
}

Ref<DetailCurveArray> Document::ConvertModelToDetailCurves(const Ref<View>& view,
                                                           const Ref<ModelCurveArray>& modelCurves) {
  return call(
      this,
      [&](const eng::DBView& in, const auto&) {
        // The view is judged before the document, so an unsuitable view in a family gives
        // ArgumentException, not InvalidOperationException.
        require(eng::canConvertLineInDBView(in), "Can't convert the line with given view");
        requireProject(engine(this));
        return convert<DetailCurveArray>(in, modelCurves, CurveElementType::DetailCurve);
      },
      ARG(view), ARG(modelCurves));
}
Ref<ModelCurveArray> Document::ConvertDetailToModelCurves(const Ref<View>& view,
                                                          const Ref<DetailCurveArray>& detailCurves) {
  return call(
      this,
      [&](const eng::DBView& in, const auto&) {
        requireProject(engine(this));
        // One line whose category is hidden in the view refuses the whole call. Null entries are
        // passed over by this test, since they have no category to ask for.
        for (const Ref<DetailCurve>& c : detailCurves)
          require(!c || !in.isElementHidden(engine(c).getCategoryId()),
                  "detailCurves are not visible in the given view");
        require(eng::canConvertLineInDBView(in), "Can't convert the lines with given view");
        // This looks at the lines as a set, after the view itself has been accepted and before
        // anything is changed.
        require(eng::isSelectionConvertible(in, idsOf(detailCurves)),
                "The detail lines are not in the same view or not parallel to the given view.");
        return convert<ModelCurveArray>(in, detailCurves, CurveElementType::ModelCurve);
      },
      ARG(view), ARG(detailCurves));
}
Ref<SymbolicCurveArray> Document::ConvertModelToSymbolicCurves(const Ref<View>& view,
                                                               const Ref<ModelCurveArray>& modelCurves) {
  return call(
      this,
      [&](const eng::DBView& in, const auto&) {
        // Here the document is judged first, so a project is refused whatever the view is.
        requireFamily(engine(this));
        require(eng::canConvertLineInDBView(in), "Can't convert the line with given view");
        return convert<SymbolicCurveArray>(in, modelCurves, CurveElementType::SymbolicCurve);
      },
      ARG(view), ARG(modelCurves));
}
Ref<ModelCurveArray> Document::ConvertSymbolicToModelCurves(const Ref<View>& view,
                                                            const Ref<SymbolicCurveArray>& symbolicCurve) {
  return call(
      this,
      [&](const eng::DBView& in) {
        // Only the view goes through ARG, so the array needs its own null test before convert
        // reads its ids. Callers see the name symbolicCurves in the exception, and the test relies
        // on that spelling.
        if (!symbolicCurve) throw ArgumentNullException("symbolicCurves");
        requireFamily(engine(this));
        require(eng::canConvertLineInDBView(in), "Can't convert the line with given view");
        return convert<ModelCurveArray>(in, symbolicCurve, CurveElementType::ModelCurve);
      },
      ARG(view));
}

}  // namespace Vantrel::Tarsil::DB
