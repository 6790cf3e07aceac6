/*
 * Adds, removes and looks up cuts in which one element takes its shape out of another, by passing
 * the engine's elements behind the wrappers to the engine's cut functions. Changes run inside
 * change, on the document of an element that was passed in; questions return the engine's answer
 * directly. The engine's whyNotCut and addCut want the cutter first, while AddCutBetweenSolids
 * gets the cut element first, so the two swap places on the way.
 */
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "engine/cuts/SolidCut.h"
#include "engine/elements/shapes.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

void SolidSolidCutUtils::AddCutBetweenSolids(const Ref<Document>& ADoc, const Ref<Element>& SolidToBeCut,
                                             const Ref<Element>& CuttingSolid) {
  AddCutBetweenSolids(ADoc, SolidToBeCut, CuttingSolid, false);
}
void SolidSolidCutUtils::AddCutBetweenSolids(const Ref<Document>& ADoc, const Ref<Element>& SolidToBeCut,
                                             const Ref<Element>& CuttingSolid, bool splitFacesOfCuttingSolid) {
  call(
      ADoc.ptr(),
      [&](const auto&, const eng::Element& cut, const eng::Element& cutter) {
        change(cut.document(), "Failed to add solid-solid cut for the two elements", [&] {
          // Asked before anything is added: a cut that exists in either direction, or an element
          // paired with itself, ends in the exception with the text above.
          if (eng::whyNotCut(cutter, cut) != CutFailureReason::CutAllowed) return eng::Err::Failed;
          eng::addCut(cut.document(), cutter, cut);
          // Splitting has to follow addCut, since splitFaces fails for a pair without a cut.
          return splitFacesOfCuttingSolid ? eng::splitFaces(cutter, cut, true) : eng::Err::None;
        });
      },
      ARG(ADoc), ARG(SolidToBeCut), ARG(CuttingSolid));
}
void SolidSolidCutUtils::SplitFacesOfCuttingSolid(const Ref<Element>& First, const Ref<Element>& Second, bool split) {
  callChecked(
      [&](const eng::Element& one, const eng::Element& other) {
        requireIn(one.document(), Second, "Second");
        // The pair may come in either order: AddCutBetweenSolids passes the cutter first, but
        // callers may name the cut element first.
        change(one.document(), "Unable to split faces of cutting solid",
               [&] { return eng::splitFaces(one, other, split); });
      },
      ARG(First), ARG(Second));
}
void SolidSolidCutUtils::RemoveCutBetweenSolids(const Ref<Document>& ADoc, const Ref<Element>& First,
                                                const Ref<Element>& Second) {
  call(
      ADoc.ptr(),
      [](const auto&, const eng::Element& one, const eng::Element& other) {
        change(one.document(), [&] { eng::removeCut(one, other); });
      },
      ARG(ADoc), ARG(First), ARG(Second));
}

bool SolidSolidCutUtils::IsAllowedForSolidCut(const Ref<Element>& Elem) {
  // Stricter than IsElementFromAppropriateContext: the element must also have at least one solid
  // at present.
  return callChecked([](const eng::Element& e) { return e.canBeCut() && !eng::solidsOf(e).empty(); }, ARG(Elem));
}
bool SolidSolidCutUtils::IsElementFromAppropriateContext(const Ref<Element>& Elem) {
  return callChecked([](const eng::Element& e) { return e.canBeCut(); }, ARG(Elem));
}

bool SolidSolidCutUtils::CanElementCutElement(const Ref<Element>& cuttingElement, const Ref<Element>& cutElement,
                                              CutFailureReason& reason) {
  return callChecked(
      [&](const eng::Element& cutter, const eng::Element& cut) {
        requireIn(cutter.document(), cutElement, "cutElement");
        // Written for both answers, so a caller can read CutAllowed as well as the cause of a
        // refusal.
        reason = eng::whyNotCut(cutter, cut);
        return reason == CutFailureReason::CutAllowed;
      },
      ARG(cuttingElement), ARG(cutElement));
}
bool SolidSolidCutUtils::CutExistsBetweenElements(const Ref<Element>& First, const Ref<Element>& Second,
                                                  bool& FirstCutsSecond) {
  return callChecked(
      [&](const eng::Element& first, const eng::Element& second) {
        requireIn(first.document(), Second, "Second");
        // False means either that the second cuts the first or that there is no cut; the returned
        // value tells these apart. If b cuts a, asking for (a, b) returns true and sets this to
        // false.
        FirstCutsSecond = eng::findCut(first, second);
        return FirstCutsSecond || eng::findCut(second, first);
      },
      ARG(First), ARG(Second));
}
std::vector<ElementId> SolidSolidCutUtils::GetCuttingSolids(const Ref<Element>& Elem) {
  return callChecked([](const eng::Element& e) { return eng::cuttersOf(e); }, ARG(Elem));
}
std::vector<ElementId> SolidSolidCutUtils::GetSolidsBeingCut(const Ref<Element>& Elem) {
  return callChecked([](const eng::Element& e) { return eng::cutBy(e); }, ARG(Elem));
}

}  // namespace Vantrel::Tarsil::DB
