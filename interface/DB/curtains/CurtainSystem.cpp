/*
 * Wraps an engine curtain system for reading and setting its type, listing its grids, and adding
 * or removing a grid by face. Both grid changes pass the face through faceIn first, so an unusable
 * reference throws before the engine changes anything. The engine call then runs inside attempt on
 * the system's document, and requireDone takes the outcome.
 */
#include "interface/DB/curtains/CurtainSystem.h"
#include "engine/curtains/CurtaSystem.h"
#include "interface/core/elements.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::DB {

Ref<CurtainSystemTypeSet> Document::get_CurtainSystemTypes() const {
  return call([&] { return collect<CurtainSystemTypeSet, CurtainSystemType>(engine(this)); });
}

Ref<DB::CurtainSystemType> CurtainSystem::get_CurtainSystemType() const {
  return ref<DB::CurtainSystemType, &eng::CurtaSystem::typeId>(this);
}
void CurtainSystem::set_CurtainSystemType(const Ref<DB::CurtainSystemType>& value) {
  setType(this, ARG(value), "Curtain system type is not valid for this curtain system.");
}
Ref<CurtainGridSet> CurtainSystem::get_CurtainGrids() const {
  return call([&] { return CurtainGrid::of(Ref<const HostObject>(this)); });
}

// The null check comes first because the next step dereferences face.
static const eng::geo::Reference& faceIn(const CurtainSystem* system, const Ref<Reference>& face) {
  requireGiven(face);
  const eng::geo::Reference& given = face->usedIn(documentOf(system), "face");
  // The emptiness test guards path[0], which must be the id of an element found in the system's
  // own document.
  if (given.path.empty() || !documentOf(system).find(given.path[0])) throw Exceptions::InvalidOperationException("");
  if (!given.name || given.name->isEdge())
    throw Exceptions::InvalidOperationException("Cannot convert the input face to a GeomRef.");
  return given;
}
void CurtainSystem::AddCurtainGrid(const Ref<Reference>& face) const {
  call([&] {
    const eng::geo::Reference& on = faceIn(this, face);
    // Set inside the attempt and read only after requireDone, so the engine's refusal becomes an
    // ArgumentException outside the attempted change.
    eng::Err err = eng::Err::None;
    requireDone(attempt(
                    documentOf(this), [&] { err = engine(this).addGrid(on); }, false),
                "");
    if (err != eng::Err::None) throw Exceptions::ArgumentException("", "");
  });
}
void CurtainSystem::RemoveCurtainGrid(const Ref<Reference>& face) const {
  call([&] {
    const eng::geo::Reference& on = faceIn(this, face);
    requireDone(attempt(
                    documentOf(this), [&] { engine(this).removeGrid(on); }, false),
                "");
  });
}

}  // namespace Vantrel::Tarsil::DB
