/*
 * Answers questions about adaptive families, their points and their instances, and changes them,
 * by unwrapping interface objects and working on the engine's. Small helpers carry the shared
 * rules: count for families, typeOfPoint, ofPoint and changePoint for points in a family document,
 * withPoints for instances. Reading a point's type is lenient about a wrong id, while the other
 * reads and the changes throw. Point changes and the creation of instances ask for an open
 * transaction before they start, and turn an engine error into an exception.
 */
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "engine/adaptive/AdaptiveInstance.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using FamilyUtils = AdaptiveComponentFamilyUtils;
using InstanceUtils = AdaptiveComponentInstanceUtils;
using Point = eng::ReferencePoint;
// Shared by point changes and instance calls; the tests compare this text, so a new wording has to
// be made there as well.
static const char* const kAdaptiveFailed = "This operation failed.";

// --- families

static int count(const Arg<Ref<FamilyBase>>& family, std::initializer_list<AdaptivePointType> types) {
  // Adds up the points of each type asked for. A point has one adaptiveType, so asking for both
  // types counts none twice: two placement points and one handle give 3.
  return callChecked(
      [&](const eng::FamilyBase& base) {
        const auto* drawn = eng::cast<eng::Family>(&base);  // others have no document of their own
        // A family of another kind is an ordinary case, not an error: it has 0 adaptive points and
        // so is no adaptive component.
        if (!drawn) return 0;
        const eng::Family& f = *drawn;
        std::size_t n = 0;
        for (const auto type : types) n += eng::AdaptivePoints::ofType(eng::AdaptivePoints::of(f), type).size();
        return int(n);
      },
      family);
}
using enum AdaptivePointType;
bool FamilyUtils::IsAdaptiveComponentFamily(const Ref<FamilyBase>& famBase) {
  return count(ARG(famBase), {PlacementPoint, ShapeHandlePoint}) > 0;
}
int FamilyUtils::GetNumberOfAdaptivePoints(const Ref<FamilyBase>& famBase) {
  return count(ARG(famBase), {PlacementPoint, ShapeHandlePoint});
}
int FamilyUtils::GetNumberOfPlacementPoints(const Ref<FamilyBase>& famBase) {
  return count(ARG(famBase), {PlacementPoint});
}
int FamilyUtils::GetNumberOfShapeHandlePoints(const Ref<FamilyBase>& famBase) {
  return count(ARG(famBase), {ShapeHandlePoint});
}

// --- their points

static AdaptivePointType typeOfPoint(const Arg<Ref<Document>>& doc, const Arg<ElementId>& id) {
  // An id that names nothing, or something other than a reference point, is reported as a plain
  // ReferencePoint. The three Is... questions therefore answer false for it and do not throw.
  return call(
      [](const eng::ADocument& document, ElementId point) {
        const auto* p = document.find<Point>(point);
        return p ? p->adaptiveType : AdaptivePointType::ReferencePoint;
      },
      doc, id);
}
bool FamilyUtils::IsAdaptivePoint(const Ref<Document>& doc, ElementId refPointId) {
  return typeOfPoint(ARG(doc), ARG(refPointId)) != AdaptivePointType::ReferencePoint;
}
bool FamilyUtils::IsAdaptivePlacementPoint(const Ref<Document>& doc, ElementId refPointId) {
  return typeOfPoint(ARG(doc), ARG(refPointId)) == PlacementPoint;
}
bool FamilyUtils::IsAdaptiveShapeHandlePoint(const Ref<Document>& doc, ElementId refPointId) {
  return typeOfPoint(ARG(doc), ARG(refPointId)) == ShapeHandlePoint;
}

// Reads one field of a point, chosen at compile time by the member pointer. Unlike typeOfPoint it
// has no neutral answer to fall back on, so a wrong id throws.
template<auto field> static auto ofPoint(const Arg<Ref<Document>>& doc, const Arg<ElementId>& id) {
  return call(
      [&](const eng::ADocument& document, ElementId point) {
        if (const auto* p = document.find<Point>(point)) return p->*field;
        throw ArgumentException("The document has no such reference point.", "refPointId", FunctionId::ofMember());
      },
      doc, id);
}
// The common path for changes to a point: operation gets the point as const and returns an engine
// error, and anything but None becomes an exception with the shared message.
template<class F> static void changePoint(const Arg<Ref<Document>>& doc, const Arg<ElementId>& id, F operation) {
  call(
      [&](eng::ADocument& document, ElementId point) {
        const auto* p = document.find<Point>(point);
        // Asked before the result of the lookup is used: without a transaction the caller hears of
        // that first, even when the id is wrong too.
        document.requireTransaction();
        // A missing point takes the same way as a refused change, so here it gives the general
        // failure and not the ArgumentException of ofPoint.
        requireDone(p ? document.attempt([&] { return operation(*p); }) : eng::Err::Failed, kAdaptiveFailed);
      },
      doc, id);
}
// For fields that need no more than a valid value. Type and number go through eng::AdaptivePoints
// instead; a new number, for one, also affects the other points.
template<auto field, class T> static eng::Err setOf(const Point& p, T value) {
  // An enum parameter can hold a number that is no member, such as AdaptivePointConstraintType(7),
  // so it is checked before it is stored. Plain reference points are refused as well, though
  // reading the same field from them works.
  if (!isMember(value) || p.adaptiveType == AdaptivePointType::ReferencePoint) return eng::Err::Failed;
  (*p.document().edit(p)).*field = value;
  return eng::Err::None;
}

void FamilyUtils::MakeAdaptivePoint(const Ref<Document>& doc, ElementId refPointId, AdaptivePointType type) {
  changePoint(ARG(doc), ARG(refPointId), [&](const auto& p) { return eng::AdaptivePoints::make(p, type); });
}
int FamilyUtils::GetPlacementNumber(const Ref<Document>& doc, ElementId refPointId) {
  return ofPoint<&Point::number>(ARG(doc), ARG(refPointId));
}
void FamilyUtils::SetPlacementNumber(const Ref<Document>& doc, ElementId refPointId, int placementNumber) {
  changePoint(ARG(doc), ARG(refPointId),
              [&](const auto& p) { return eng::AdaptivePoints::setNumber(p, placementNumber); });
}
AdaptivePointOrientationType FamilyUtils::GetPointOrientationType(const Ref<Document>& doc, ElementId refPointId) {
  return ofPoint<&Point::orientation>(ARG(doc), ARG(refPointId));
}
void FamilyUtils::SetPointOrientationType(const Ref<Document>& doc, ElementId refPointId,
                                          AdaptivePointOrientationType orientationType) {
  changePoint(ARG(doc), ARG(refPointId), [&](const auto& p) { return setOf<&Point::orientation>(p, orientationType); });
}
AdaptivePointConstraintType FamilyUtils::GetPointConstraintType(const Ref<Document>& doc, ElementId refPointId) {
  return ofPoint<&Point::constraint>(ARG(doc), ARG(refPointId));
}
void FamilyUtils::SetPointConstraintType(const Ref<Document>& doc, ElementId refPointId,
                                         AdaptivePointConstraintType constraintType) {
  changePoint(ARG(doc), ARG(refPointId), [&](const auto& p) { return setOf<&Point::constraint>(p, constraintType); });
}

// --- instances

static bool isAdaptive(const eng::FamilySymbol& symbol) {
  // The points belong to the family, so the way leads from the symbol through its familyId, within
  // the symbol's own document.
  return !eng::AdaptivePoints::of(symbol.document().at<eng::Family>(symbol.familyId)).empty();
}
bool InstanceUtils::IsAdaptiveFamilySymbol(const Ref<FamilySymbol>& famSymb) {
  return callChecked([](const eng::FamilySymbol& symbol) { return isAdaptive(symbol); }, ARG(famSymb));
}
bool InstanceUtils::HasAdaptiveFamilySymbol(const Ref<FamilyInstance>& famInst) {
  return callChecked(
      [](const eng::FamilyInstance& instance) {
        // An instance may have no master symbol; that counts as not adaptive.
        const eng::FamilySymbol* symbol = instance.getMasterFamilySymbol();
        return symbol && isAdaptive(*symbol);
      },
      ARG(famInst));
}
bool InstanceUtils::IsAdaptiveComponentInstance(const Ref<FamilyInstance>& famInst) {
  // Asks what the instance itself is, where HasAdaptiveFamilySymbol asks about its family.
  return callChecked(
      [](const eng::FamilyInstance& instance) { return eng::cast<eng::AdaptiveInstance>(&instance) != nullptr; },
      ARG(famInst));
}

Ref<FamilyInstance> InstanceUtils::CreateAdaptiveComponentInstance(const Ref<Document>& doc,
                                                                   const Ref<FamilySymbol>& famSymb) {
  return callChecked(
      [&](eng::ADocument& document, const eng::FamilySymbol& symbol) {
        // A symbol of another document is refused before anything is changed, as its ids mean
        // nothing in this one.
        requireIn(document, famSymb, "famSymb");
        document.requireTransaction();
        ElementId made;
        // The attempt reports only an error code, so the new id leaves it through made. An id that
        // is still the default one means that nothing was created, and is turned into a failure; a
        // door type, which has no adaptive points, ends here.
        requireDone(document.attempt([&] {
          made = eng::AdaptiveInstance::create(document, symbol);
          return made == ElementId() ? eng::Err::Failed : eng::Err::None;
        }),
                    "Unable to create adaptive component instance.");
        return wrap<FamilyInstance>(document.find(made));
      },
      ARG(doc), ARG(famSymb));
}

// For instances that have points; others are refused as the engine refuses them.
template<class F> static auto withPoints(const Arg<Ref<FamilyInstance>>& famInst, const char* refusal, F operation) {
  // Hands operation the instance as an AdaptiveInstance. The refusal text comes from the caller
  // because moving has a message of its own.
  return callChecked(
      [&](const eng::FamilyInstance& instance) {
        const auto* adaptive = eng::cast<eng::AdaptiveInstance>(&instance);
        if (!adaptive) throw InvalidOperationException(refusal, FunctionId::ofMember());
        return operation(*adaptive);
      },
      famInst);
}
void InstanceUtils::MoveAdaptiveComponentInstance(const Ref<FamilyInstance>& famInst, const Ref<Transform>& trf,
                                                  bool unHost) {
  const char* const refusal = "Unable to move the adaptive component instance.";
  withPoints(ARG(famInst), refusal, [&](const eng::AdaptiveInstance& instance) {
    // The transform is unwrapped inside, after the instance: one without points is refused before
    // trf is looked at.
    callChecked([&](const geo::Trf& by) { requireDone(instance.moveBy(by, unHost), refusal); }, ARG(trf));
  });
}

static std::vector<ElementId> pointIds(const Arg<Ref<FamilyInstance>>& famInst,
                                       std::initializer_list<AdaptivePointType> types) {
  return withPoints(famInst, kAdaptiveFailed, [&](const eng::AdaptiveInstance& instance) {
    std::vector<ElementId> ids;
    // Keeps the engine's order of points. Leaving out a type closes the gaps: with two placement
    // points and then a handle, the handle has index 2 among all ids but 0 among the handles.
    for (const Point* p : instance.getPoints())
      if (std::find(types.begin(), types.end(), p->adaptiveType) != types.end()) ids.push_back(p->id());
    return ids;
  });
}
std::vector<ElementId> InstanceUtils::GetInstancePointElementRefIds(const Ref<FamilyInstance>& famInst) {
  return pointIds(ARG(famInst), {PlacementPoint, ShapeHandlePoint});
}
std::vector<ElementId> InstanceUtils::GetInstancePlacementPointElementRefIds(const Ref<FamilyInstance>& famInst) {
  return pointIds(ARG(famInst), {PlacementPoint});
}
std::vector<ElementId> InstanceUtils::GetInstanceShapeHandlePointElementRefIds(const Ref<FamilyInstance>& famInst) {
  return pointIds(ARG(famInst), {ShapeHandlePoint});
}

bool InstanceUtils::IsInstanceFlipped(const Ref<FamilyInstance>& famInst) {
  return callChecked(
      [](const eng::FamilyInstance& instance) {
        // Looks for the wider FittedInstance, and answers false for other instances.
        // SetInstanceFlipped is stricter: it takes adaptive instances alone and throws for the
        // rest.
        const auto* fitted = eng::cast<eng::FittedInstance>(&instance);
        return fitted && fitted->isFlipped;
      },
      ARG(famInst));
}
void InstanceUtils::SetInstanceFlipped(const Ref<FamilyInstance>& famInst, bool flip) {
  withPoints(ARG(famInst), kAdaptiveFailed,
             [&](const eng::AdaptiveInstance& instance) { instance.document().edit(instance)->isFlipped = flip; });
}

}  // namespace Vantrel::Tarsil::DB
