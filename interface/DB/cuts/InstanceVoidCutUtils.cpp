/*
 * Answers whether elements can cut or be cut with voids, and adds, removes and lists such cuts.
 * The public methods take the cut element before the cutter, while the engine's findCut,
 * whyNotCut, addCut and removeCut take the cutter first. Cuts that come from an instance lying on
 * its host are a case apart: adding one again does nothing, and removing one fails.
 */
#include "interface/DB/cuts/InstanceVoidCutUtils.h"
#include "engine/cuts/SolidCut.h"
#include "engine/elements/shapes.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

bool InstanceVoidCutUtils::CanBeCutWithVoid(const Ref<Element>& element) {
  // Being of a cuttable kind is not enough; an element without solids gives false.
  return callChecked([](const eng::Element& e) { return e.canBeCut() && !eng::solidsOf(e).empty(); }, ARG(element));
}
bool InstanceVoidCutUtils::IsVoidInstanceCuttingElement(const Ref<Element>& element) {
  return callChecked([](const eng::Element& e) { return e.canBeCut() && eng::cutsWithVoids(e); }, ARG(element));
}

void InstanceVoidCutUtils::AddInstanceVoidCut(const Ref<Document>& document, const Ref<Element>& element,
                                              const Ref<Element>& cuttingInstance) {
  call(
      document.ptr(),
      [](const auto&, const eng::Element& cut, const eng::Element& cutter) {
        // Returns before change is called, so a cut that exists through hosting counts as success
        // and leaves the document untouched.
        if (eng::cast<eng::HostCut>(eng::findCut(cutter, cut))) return;  // what lies on its host cuts it already
        change(cut.document(), "Failed to cut element with the instances", [&] {
          // The cutter must have cutting voids and the engine must allow this very pair; otherwise
          // the change ends as Failed and adds nothing.
          if (!eng::cutsWithVoids(cutter) || eng::whyNotCut(cutter, cut) != CutFailureReason::CutAllowed)
            return eng::Err::Failed;
          eng::addCut(cut.document(), cutter, cut);
          return eng::Err::None;
        });
      },
      ARG(document), ARG(element), ARG(cuttingInstance));
}
void InstanceVoidCutUtils::RemoveInstanceVoidCut(const Ref<Document>& document, const Ref<Element>& element,
                                                 const Ref<Element>& cuttingInstance) {
  call(
      document.ptr(),
      [](const auto&, const eng::Element& cut, const eng::Element& cutter) {
        change(cut.document(), "Failed to remove the instance cut from the element", [&] {
          // Looked up inside the change, so a missing cut and a host cut both end as Failed under
          // the same message.
          const eng::SolidCut* there = eng::findCut(cutter, cut);
          // What lies on its host cuts it for as long as it lies there.
          if (!there || eng::cast<eng::HostCut>(there)) return eng::Err::Failed;
          eng::removeCut(cutter, cut);
          return eng::Err::None;
        });
      },
      ARG(document), ARG(element), ARG(cuttingInstance));
}

bool InstanceVoidCutUtils::InstanceVoidCutExists(const Ref<Element>& element, const Ref<Element>& cuttingInstance) {
  return callChecked(
      [&](const eng::Element& cut, const eng::Element& cutter) {
        // Both elements must belong to one document before a cut between them is looked for.
        requireIn(cut.document(), cuttingInstance, "cuttingInstance");
        // A cut between the two is not enough: if the cutter does not cut with voids, the answer
        // is false.
        return eng::findCut(cutter, cut) && eng::cutsWithVoids(cutter);
      },
      ARG(element), ARG(cuttingInstance));
}
std::vector<ElementId> InstanceVoidCutUtils::GetElementsBeingCut(const Ref<Element>& cuttingInstance) {
  // An element that does not cut with voids gives an empty list, even if it cuts others in another
  // way.
  return callChecked(
      [](const eng::Element& e) { return eng::cutsWithVoids(e) ? eng::cutBy(e) : std::vector<ElementId>(); },
      ARG(cuttingInstance));
}
std::vector<ElementId> InstanceVoidCutUtils::GetCuttingVoidInstances(const Ref<Element>& element) {
  return callChecked(
      [](const eng::Element& e) {
        std::vector<ElementId> all = eng::cuttersOf(e);
        // The engine lists cutters of every kind, so those without cutting voids are dropped. If 4
        // and 9 cut the element and only 9 does so with voids, the result is just 9.
        std::erase_if(all, [&](ElementId id) { return !eng::cutsWithVoids(e.document().at<eng::Element>(id)); });
        return all;
      },
      ARG(element));
}

}  // namespace Vantrel::Tarsil::DB
