/*
 * Lists a document's truss types and lets callers read and change trusses through their wrappers.
 * Queries read the engine truss directly, while edits go through change, which covers both the
 * edit and the regeneration after it. Members are beams that name their truss as holder, and
 * memberOf tests this before a member is described or toggled. Arguments are tested before the
 * change begins where the interface has a rule of its own; other refusals come from the engine and
 * become exceptions.
 */
#include "interface/DB/framing/Truss.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/TrussElement.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

Ref<Structure::TrussTypeSet> Document::get_TrussTypes() const {
  return call([&] {
    const auto set = New<Structure::TrussTypeSet>();
    engine(this).elements().each(eng::classOf<eng::FamilySymbol>(), [&](const eng::Element& type) {
      // wrap gives null for a family symbol that is no truss type, and those are left out.
      if (const auto truss = wrap<Structure::TrussType>(&type)) set->Insert(truss);
    });
    // Set after the last Insert, so that the caller gets a full set that is marked read-only.
    set->set_IsReadOnlyInternal(true);
    return set;
  });
}

namespace Structure {

// --- its members

std::vector<ElementId> Truss::get_Members() const {
  return call([&] {
    std::vector<ElementId> ids;
    for (const eng::HeldBeam* b : engine(this).getBeams()) ids.push_back(b->id());
    return ids;
  });
}
Ref<CurveArray> Truss::get_Curves() const {
  return call([&] {
    std::vector<Ref<DB::Curve>> curves;
    for (const geo::Curve& c : engine(this).getLines()) curves.push_back(DB::Curve::of(c));
    return arrayOf<CurveArray>(curves);
  });
}

Ref<Structure::TrussType> Truss::get_TrussType() const { return ref<Structure::TrussType, &Engine::typeId>(this); }
void Truss::set_TrussType(const Ref<Structure::TrussType>& value) {
  callChecked(
      [&](const eng::FamilySymbol& type) {
        // The documents are compared first, because an id means something only within its own
        // document: a type from elsewhere could have the same id as a valid type here.
        if (&type.document() != &documentOf(this) || !eng::isValidType(engine(this), type.id()))
          throw ArgumentException("Truss type is not compatible with this truss.", "value", FunctionId::ofMember());
        change(this, [&] { eng::changeTypeId(engine(this), type.id()); });
      },
      ARG(value));
}

// Null when the id is unknown, when it belongs to something other than a held beam, and when the
// beam is held by another truss.
static const eng::HeldBeam* memberOf(const eng::TrussElement& truss, ElementId id) {
  const auto* beam = truss.document().find<eng::HeldBeam>(id);
  return beam && beam->holderId == truss.id() ? beam : nullptr;
}
Ref<TrussMemberInfo> Truss::GetTrussMemberInfo(ElementId elemId) const {
  return call(
      [&](ElementId id) -> Ref<TrussMemberInfo> {
        const eng::HeldBeam* member = memberOf(engine(this), id);
        // A stranger is an answer here, not an error; TogglePinMember throws for the same id.
        if (!member) return nullptr;
        const auto info = New<TrussMemberInfo>();
        info->set_hostTrussId(get_Id());
        info->set_lockedToTruss(member->isLocked);
        info->set_memberTypeKey(engine(this).kindOf(*member));
        return info;
      },
      ARG(elemId));
}
void Truss::TogglePinMember(ElementId elemId) {
  call(
      [&](ElementId id) {
        const eng::HeldBeam* member = memberOf(engine(this), id);
        if (!member) throw InvalidOperationException("");
        change(this, [&] {
          // The lock is flipped before the truss is edited, so that the truss sees the new state.
          // Toggling twice locks the member again, and it loses a type it was given in between.
          documentOf(this).edit(*member)->isLocked = !member->isLocked;
          *edit(this);  // it gives a locked one its type
        });
      },
      ARG(elemId));
}

void Truss::DropTruss(const Ref<Truss>& truss) {
  call(
      truss.ptr(),
      [](const eng::TrussElement& given) {
        // The method is static, so the document comes from the given truss.
        requireDone(attempt(
                        given.document(), [&] { given.drop(); }, false),
                    "Cannot drop the truss.");
      },
      ARG(truss));
}

// --- chords

void Truss::AttachChord(const Ref<Element>& attachToElement, TrussChordLocation location, bool forceRemoveSketch) {
  call([&] {
    requireIn(documentOf(this), attachToElement, "attachToElement");
    // A null element is let through as the default id. The engine then refuses to attach to it, so
    // the caller gets the first message below and no ArgumentNullException.
    const ElementId target = attachToElement ? engine(attachToElement).id() : ElementId();
    change(this, {"Cannot attach specific truss chord.", "Regeneration failed after attach truss chord."},
           [&] { return edit(this)->attachChord(target, location, forceRemoveSketch); });
  });
}
void Truss::DetachChord(TrussChordLocation location) {
  call([&] {
    change(this, {"Cannot detach specific truss chord.", "Regeneration failed after detach truss chord."},
           [&] { return edit(this)->detachChord(location); });
  });
}

// Keeps the order of the chords and skips null entries: three entries with one null give two
// curves.
static std::vector<geo::Curve> curvesOf(const Ref<CurveArray>& chords) {
  std::vector<geo::Curve> curves;
  for (const Ref<DB::Curve>& c : chords)
    if (c) curves.push_back(engine(c));
  return curves;
}
void Truss::SetProfile(const Ref<CurveArray>& topChords, const Ref<CurveArray>& bottomChords) {
  call(
      [&](const Ref<CurveArray>& above, const Ref<CurveArray>& below) {
        const std::vector<geo::Curve> top = curvesOf(above), bottom = curvesOf(below);
        // Asked before the change starts, so a profile that does not suit the truss throws and
        // leaves the document untouched.
        require(engine(this).canHaveProfile(top, bottom));
        change(this, {"", "Regenerate failed!"}, [&] { edit(this)->setProfile(top, bottom); });
      },
      ARG(topChords), ARG(bottomChords));
}
void Truss::RemoveProfile() { change<&Engine::removeProfile>(this); }

}  // namespace Structure
}  // namespace Vantrel::Tarsil::DB
