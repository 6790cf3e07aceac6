/*
 * Carries calls about parts and their divisions to the engine and wraps what comes back. Questions
 * about a document go through ask or a lambda that sees the model as const, while CreateParts and
 * DivideParts take it as one that can be changed. Functions that are given a PartMaker or a Part
 * in place of a document go through callChecked. Arguments are handed on in ARG, which keeps their
 * names for the exceptions.
 */
#include "interface/DB/parts/Part.h"
#include "engine/parts/PartMaker.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/solids/Face.h"

namespace Vantrel::Tarsil::DB {

using Utils = eng::PartUtils;

// Looks only among the ids of this one division: an element that another PartMaker divides gives
// false here.
bool PartMaker::IsElementDivided(ElementId elemId) const {
  return call([&](ElementId id) { return engine(this).dividedIds.find(id) != engine(this).dividedIds.end(); },
              ARG(elemId));
}
// The ids leave as a vector of their own, so changing that has no effect on the division;
// SetDividedElementIds is the way back.
std::vector<ElementId> PartMaker::GetDividedElementIds() const { return get<&eng::PartMaker::dividedIds>(this); }
void PartMaker::SetDividedElementIds(const std::vector<ElementId>& dividedElementIds) {
  // Goes through the engine's setter and not straight to dividedIds, since a list can be refused:
  // an empty one ends in an ArgumentException.
  set<&eng::PartMaker::setDividedElementIds>(this, ARG(dividedElementIds));
}

Ref<DB::PartMaker> Part::get_PartMaker() const { return ref<DB::PartMaker, &eng::DPart::makerId>(this); }
ElementId Part::get_OriginalDividedElementId() const {
  // The engine lists the parents from the nearest up to the first, so the last is the original:
  // for a piece of a wall's layer, the layer comes before the wall. The list must not be empty, as
  // back() needs an element.
  return call([&] { return engine(this).getDividedParents().back(); });
}
ElementId Part::get_ParentDividedElementId() const {
  // One step up only. For a layer of a wall this is the wall, as above; for a piece of that layer
  // it is the layer.
  return call([&] { return engine(this).piece.source; });
}
std::vector<ElementId> Part::GetDividedParents() const {
  return call([&] {
    // Sorted by id for the caller, which loses the order of descent. A wall is older than its
    // layers and so comes first here, though it is last in the engine's list;
    // get_OriginalDividedElementId must therefore read the engine's list and not this one.
    std::vector<ElementId> ids = engine(this).getDividedParents();
    std::sort(ids.begin(), ids.end());
    return ids;
  });
}
bool Part::CanOffsetFace(const Ref<Face>& face) const {
  return call([&](const eng::geo::Extract& given) { return engine(this).canOffsetFace(given); }, ARG(face));
}
void Part::SetFaceOffset(const Ref<Face>& face, double offset) {
  set<&eng::DPart::setFaceOffset>(this, ARG(face), ARG(offset));
}
void Part::ResetPartShape() { set<&eng::DPart::resetPartShape>(this); }

// --- divisions

void PartUtils::CreateParts(const Ref<Document>& document, const std::vector<ElementId>& elementIds) {
  call([](eng::ADocument& model, const auto& ids) { Utils::createParts(model, ids); }, ARG(document), ARG(elementIds));
}

Ref<PartMaker> PartUtils::DivideParts(const Ref<Document>& document, const std::vector<ElementId>& elementIdsToDivide,
                                      const std::vector<ElementId>& intersectingReferenceIds,
                                      const std::vector<Ref<Curve>>& curveArray, ElementId sketchPlaneId) {
  return call(
      [](eng::ADocument& model, const auto& ids, const auto& references, const auto& given, ElementId plane) {
        // The engine takes plain curves, so each is taken out of its wrapper first.
        std::vector<eng::geo::Curve> curves;
        for (const Ref<Curve>& c : given) curves.push_back(engine(c));
        // divideParts answers with the id of the new division, which has to be looked up in the
        // model before it can be wrapped.
        return wrap<PartMaker>(model.find(Utils::divideParts(model, ids, references, curves, plane)));
      },
      ARG(document), ARG(elementIdsToDivide), ARG(intersectingReferenceIds), ARG(curveArray), ARG(sketchPlaneId));
}

// What is only asked: the document, then all else.
template<auto question, class... T> static auto ask(const Arg<Ref<Document>>& document, const Arg<T>&... args) {
  // The engine function is a template argument, so each question below needs only to name it and
  // pass its arguments in the engine's order. The model is const, so a function that changes the
  // document does not compile here.
  return call([](const eng::ADocument& model, const auto&... values) { return question(model, values...); }, document,
              args...);
}
bool PartUtils::AreElementsValidForCreateParts(const Ref<Document>& document,
                                               const std::vector<ElementId>& elementIds) {
  return ask<Utils::areElementsValidForCreateParts>(ARG(document), ARG(elementIds));
}
bool PartUtils::AreElementsValidForDivide(const Ref<Document>& document,
                                          const std::vector<ElementId>& elementIdsToDivide) {
  return ask<Utils::areElementsValidForDivide>(ARG(document), ARG(elementIdsToDivide));
}
bool PartUtils::AreElementsValidIntersectingReferences(const Ref<Document>& document,
                                                       const std::vector<ElementId>& elementIds) {
  return ask<Utils::areElementsValidIntersectingReferences>(ARG(document), ARG(elementIds));
}
bool PartUtils::IsValidSketchPlane(const Ref<Document>& document, ElementId sketchPlaneId) {
  return ask<Utils::isValidSketchPlane>(ARG(document), ARG(sketchPlaneId));
}
// The first parameter is called doc, unlike in its neighbours. That name reaches the caller in the
// exception for a null document, so renaming it changes behaviour.
bool PartUtils::IsMaxDivisionDepthReached(const Ref<Document>& doc, ElementId elementId) {
  return ask<Utils::isMaxDivisionDepthReached>(ARG(doc), ARG(elementId));
}

void PartUtils::SetOffsetForIntersectingReference(const Ref<PartMaker>& partMaker, ElementId intersectingReference,
                                                  double offset) {
  // The engine object that callChecked hands over is const and serves for the check alone; the one
  // to write to comes from edit. The offset is captured and not passed as an ARG.
  callChecked([&](const auto&, ElementId reference) { edit(partMaker.ptr())->setOffset(reference, offset); },
              ARG(partMaker), ARG(intersectingReference));
}
double PartUtils::GetOffsetForIntersectingReference(const Ref<PartMaker>& partMaker, ElementId intersectingReference) {
  return callChecked([](const eng::PartMaker& maker, ElementId reference) { return maker.getOffset(reference); },
                     ARG(partMaker), ARG(intersectingReference));
}
bool PartUtils::PartMakerUsesReference(const Ref<PartMaker>& partMaker, ElementId intersectingReference) {
  return callChecked([](const eng::PartMaker& maker,
                        ElementId reference) { return maker.references.find(reference) != maker.references.end(); },
                     ARG(partMaker), ARG(intersectingReference));
}

// --- the parts of an element

bool PartUtils::HasAssociatedParts(const Ref<Document>& hostDocument, ElementId elementId) {
  // Divided parts are included on purpose. Once all three layers of a wall are cut further,
  // leaving them out would give an empty list, and the wall would seem to have no parts.
  return call([](const eng::ADocument& model,
                 ElementId id) { return !Utils::getAssociatedParts(model, id, true, false).empty(); },
              ARG(hostDocument), ARG(elementId));
}
std::vector<ElementId> PartUtils::GetAssociatedParts(const Ref<Document>& hostDocument, ElementId elementId,
                                                     bool includePartsWithAssociatedParts, bool includeAllChildren) {
  // For a wall of three layers, each cut in two: true and false give the 3 layers, false and true
  // the 6 pieces, true and true all 9.
  return ask<Utils::getAssociatedParts>(ARG(hostDocument), ARG(elementId), ARG(includePartsWithAssociatedParts),
                                        ARG(includeAllChildren));
}
Ref<PartMaker> PartUtils::GetAssociatedPartMaker(const Ref<Document>& hostDocument, ElementId elementId) {
  return call([](const eng::ADocument& model,
                 ElementId id) { return wrap<PartMaker>(Utils::getAssociatedPartMaker(model, id)); },
              ARG(hostDocument), ARG(elementId));
}
std::vector<ElementId> PartUtils::GetDividedParents(const Ref<Part>& part) {
  // callChecked is there to check the part; its engine object goes unused, and the answer is the
  // sorted list of the method above.
  return callChecked([&](const eng::DPart&) { return part->GetDividedParents(); }, ARG(part));
}

}  // namespace Vantrel::Tarsil::DB
