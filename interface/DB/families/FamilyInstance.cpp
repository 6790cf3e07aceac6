// What instances can do besides standing somewhere: they are flipped, consist of others, bear something and cut others.
#include "engine/families/FamilyInstance.h"
#include "engine/cuts/SolidCut.h"
#include "engine/families/ControlIconElem.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/sketches/SketchPlane.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// --- what it stands on

static const eng::SketchPlane* workPlaneOf(const eng::FamilyInstance& e) {
  // Null is a normal answer, when there is no work plane or its id finds no sketch plane, so both
  // callers test the result before using it.
  return e.workPlane ? e.document().find<eng::SketchPlane>(e.workPlane->planeId) : nullptr;
}
Ref<Element> FamilyInstance::get_Host() const {
  return call([&] {
    const eng::FamilyInstance& own = engine(this);
    // The host id stored in the instance goes first. The work plane is asked only when that id
    // finds no element.
    if (const eng::Element* host = documentOf(this).find(own.getHostId())) return wrap<Element>(host);
    const eng::Element* on = own.workPlane ? documentOf(this).find(own.workPlane->planeId) : nullptr;
    // A sketch plane is not the host itself: the first id in its support path names the element it
    // lies on. The test for an empty path keeps path[0] within bounds and turns a plane on nothing
    // into no host.
    if (const eng::SketchPlane* plane = workPlaneOf(own))
      on = plane->support.path.empty() ? nullptr : documentOf(this).find(plane->support.path[0]);
    return wrap<Element>(on);
  });
}
Ref<Reference> FamilyInstance::get_HostFace() const {
  return call([&]() -> Ref<Reference> {
    const eng::SketchPlane* plane = workPlaneOf(engine(this));
    // The face is known only through the name in the plane's support, so the result can be null
    // although get_Host finds an element.
    return plane && plane->support.name ? Reference::of(plane->support, documentOf(this)) : nullptr;
  });
}

// --- flips

bool FamilyInstance::get_HandFlipped() const { return get<&eng::FamilyInstance::flippedX>(this); }
bool FamilyInstance::get_FacingFlipped() const { return get<&eng::FamilyInstance::flippedY>(this); }
bool FamilyInstance::get_CanFlipHand() const {
  return call([&] { return engine(this).can(ControlShape::DoubleHorizontalArrow); });
}
bool FamilyInstance::get_CanFlipFacing() const {
  return call([&] { return engine(this).can(ControlShape::DoubleVerticalArrow); });
}
bool FamilyInstance::get_CanRotate() const {
  // A family whose only controls are the two double arrows is expected to rotate as well, so can()
  // is more than a search for this one shape.
  return call([&] { return engine(this).can(ControlShape::VerticalArrow); });
}
// Does the work for flipHand, flipFacing and rotate; x and y say which flags to toggle. Without
// the control it returns false before any change is opened.
static bool flip(const FamilyInstance* self, ControlShape control, bool x, bool y) {
  const eng::FamilyInstance& e = engine(self);
  if (!e.can(control)) return false;
  change(self, [&] {
    const auto own = edit(self);
    // Between bools, != toggles on demand: with x true a false flag becomes true and a true one
    // false, with x false it keeps its value.
    own->flippedX = e.flippedX != x;
    own->flippedY = e.flippedY != y;
  });
  return true;
}
bool FamilyInstance::flipHand() {
  return call([&] { return flip(this, ControlShape::DoubleHorizontalArrow, true, false); });
}
bool FamilyInstance::flipFacing() {
  return call([&] { return flip(this, ControlShape::DoubleVerticalArrow, false, true); });
}
bool FamilyInstance::rotate() {
  return call([&] { return flip(this, ControlShape::VerticalArrow, true, true); });
}

static const eng::FamilyInstance& requirePlane(const eng::FamilyInstance& e) {
  if (!e.canFlipWorkPlane())
    throw InapplicableDataException("Work plane cannot be flipped for this instance.", FunctionId::ofMember());
  return e;
}
bool FamilyInstance::get_CanFlipWorkPlane() const { return get<&eng::FamilyInstance::canFlipWorkPlane>(this); }
bool FamilyInstance::get_IsWorkPlaneFlipped() const {
  return call([&] { return requirePlane(engine(this)).isWorkPlaneFlipped(); });
}
void FamilyInstance::set_IsWorkPlaneFlipped(bool value) {
  call([&] {
    // flipWorkPlane takes no target value, so it may run only when the state differs. The guard
    // comes first: an instance that cannot be flipped throws even if value would change nothing.
    if (requirePlane(engine(this)).isWorkPlaneFlipped() != value) edit(this)->flipWorkPlane();
  });
}

// --- parts, and what it looks like

Ref<ElementSet> FamilyInstance::get_SubComponents() const {
  return call([&] {
    const std::vector<ElementId> parts = engine(this).getPartIds();
    return parts.empty() ? nullptr : list<ElementSet, Element>(documentOf(this), parts, false);
  });
}
Ref<Element> FamilyInstance::get_SuperComponent() const { return ref<Element, &eng::FamilyInstance::superId>(this); }
bool FamilyInstance::get_Invisible() const {
  return call([&] { return !engine(this).isVisible; });
}
Ref<GeometryElement> FamilyInstance::GetOriginalGeometry(const Ref<Options>& options) const {
  return call(
      [&](const eng::geo::Wanted& wanted) -> Ref<GeometryElement> {
        if (wanted.references) throw ArgumentException("ComputeReferences is not allowed for this method.", "options");
        eng::geo::Extract shape{engine(this).getWholeRep(), {}};
        shape.wanted = wanted;
        shape.wanted.level = options->get_DetailLevel();
        shape.document = WeakPointer(&documentOf(this));
        // shape ends with this lambda, so the result gets a copy on the heap. An instance without
        // a rep gives null.
        return shape.rep ? New<GeometryElement>(Owner(new eng::geo::Extract(shape))) : nullptr;
      },
      ARG(options));
}

// --- what it bears

Structure::StructuralType FamilyInstance::get_StructuralType() const {
  return get<&eng::FamilyInstance::structuralType>(this);
}
Structure::StructuralMaterialType FamilyInstance::get_StructuralMaterialType() const {
  return call([&] {
    const Ref<FamilySymbol> symbol = get_Symbol();
    return symbol ? symbol->get_StructuralMaterialType() : Structure::StructuralMaterialType::Undefined;
  });
}
Structure::StructuralInstanceUsage FamilyInstance::get_StructuralUsage() const {
  return get<&eng::FamilyInstance::getStructUsage>(this);
}
// Values outside the enum are refused before a change is opened. A real member that does not suit
// this instance is refused by setStructUsage inside the change, and that exception names
// instUsage.
void FamilyInstance::set_StructuralUsage(Structure::StructuralInstanceUsage instUsage) {
  call([&] {
    if (!isMember(instUsage)) throw ArgumentOutOfRangeException("", "");
    change(this, [&] {
      if (edit(this)->setStructUsage(instUsage) != eng::Err::None)
        throw ArgumentOutOfRangeException("instUsage", "An unsupported StructuralInstanceUsage was provided.");
    });
  });
}
bool FamilyInstance::get_IsSlantedColumn() const { return get<&eng::FamilyInstance::isSlantedColumn>(this); }

// --- copings

static bool isFraming(const eng::Element& e) {
  using enum Structure::StructuralType;
  // For anything but a family instance the cast gives null and the answer is false, so callers can
  // pass any element.
  const auto* instance = eng::cast<eng::FamilyInstance>(&e);
  return instance &&
         (instance->structuralType == Beam || instance->structuralType == Brace || instance->structuralType == Column);
}
static eng::Err cope(const eng::Element& cutter, const eng::Element& cut) {
  if (!isFraming(cutter) || !isFraming(cut) || eng::whyNotCut(cutter, cut) != CutFailureReason::CutAllowed)
    return eng::Err::Failed;
  // The order counts: the coping must be recorded before regenerating, and only the regenerated
  // shape can tell whether it can be drawn. A failure here leaves the coping recorded, so call
  // this inside attempt, as AddCoping and SetCopings do.
  eng::addCoping(cutter, cut);
  const eng::Err err = cut.document().regenerate();
  return err == eng::Err::None && !eng::canBeDrawnCut(cut) ? eng::Err::Failed : err;
}
// Null is checked first because the other checks use cutter. The last one compares engine objects,
// so a second handle to the same instance is caught too.
static void requireOther(const FamilyInstance* self, const Ref<FamilyInstance>& cutter) {
  if (!cutter) throw ArgumentNullException("elem", "Value cannot be null.", FunctionId::ofMember());
  requireIn(documentOf(self), cutter, "elem");
  if (&engine(cutter) == &engine(self)) throw ArgumentException("Circular dependency", "elem", FunctionId::ofMember());
}

Ref<ElementSet> FamilyInstance::GetCopings() const {
  return call([&] {
    const std::vector<ElementId> cutters = eng::copingsOf(engine(this));
    return cutters.empty() ? nullptr : list<ElementSet, Element>(documentOf(this), cutters, false);
  });
}
bool FamilyInstance::AddCoping(const Ref<FamilyInstance>& cutter) {
  return call([&] {
    requireOther(this, cutter);
    return attempt(documentOf(this), [&] { return cope(engine(cutter), engine(this)); }) == Outcome::Done;
  });
}
bool FamilyInstance::RemoveCoping(const Ref<FamilyInstance>& cutter) {
  return call([&] {
    requireOther(this, cutter);
    return attempt(documentOf(this), [&] {
             return eng::removeCoping(engine(cutter), engine(this)) ? eng::Err::None : eng::Err::Failed;
           }) == Outcome::Done;
  });
}
// Works by difference: with copings {A, B} and wanted {B, C}, A is removed, B is left alone and
// only C goes through cope. A null set means that none are wanted.
bool FamilyInstance::SetCopings(const Ref<ElementSet>& cutters) {
  return call([&] {
    const std::vector<ElementId> wanted = cutters ? idsOf(cutters) : std::vector<ElementId>();
    const auto isWanted = [&](ElementId id) { return std::find(wanted.begin(), wanted.end(), id) != wanted.end(); };
    if (isWanted(get_Id())) throw ArgumentException("Circular dependency", "newCopings");
    if (cutters)
      for (const Ref<Element>& e : cutters) requireIn(documentOf(this), e, "newCopings");
    if (!isFraming(engine(this))) throw InvalidOperationException("This element does not support coping");
    return attempt(documentOf(this), [&] {
             const std::vector<ElementId> before = eng::copingsOf(engine(this));
             for (const ElementId id : before)
               if (!isWanted(id)) eng::removeCoping(documentOf(this).at<eng::Element>(id), engine(this));
             // before still lists the ids just removed, which does no harm: those were not wanted
             // and do not come up here.
             for (const ElementId id : wanted)
               if (std::find(before.begin(), before.end(), id) == before.end() &&
                   cope(documentOf(this).at<eng::Element>(id), engine(this)) != eng::Err::None)
                 return eng::Err::Failed;
             return eng::Err::None;
           }) == Outcome::Done;
  });
}

// --- controls

// Whoever turns one makes an upright arrow a level one.
ControlShape Control::get_Shape() const {
  return call([&] {
    using enum ControlShape;
    // The direction decides between upright and level, not the stored shape: (0, 1, 0) gives a
    // difference of 0 and is upright, (1, 0, 0) gives 1 and is level.
    const bool isUpright = std::abs(engine(this).baseDir.get_Y() - 1) <= eng::geo::kEqual;
    // The stored shape only tells single from double. This needs the double shapes to be numbered
    // from DoubleVerticalArrow upwards.
    const bool isDouble = engine(this).shape >= DoubleVerticalArrow;
    return isDouble ? (isUpright ? DoubleVerticalArrow : DoubleHorizontalArrow)
                    : (isUpright ? VerticalArrow : HorizontalArrow);
  });
}
XYZ Control::get_Origin() const { return get<&eng::ControlIconElem::origin>(this); }
Ref<DB::View> Control::get_View() const { return ref<DB::View, &eng::ControlIconElem::ownerViewId>(this); }

}  // namespace Vantrel::Tarsil::DB
