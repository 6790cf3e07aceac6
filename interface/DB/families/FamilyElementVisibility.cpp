/*
 * Guards a small record of flags that say where an element of a family is shown. The kind, model
 * or view specific, is chosen at construction and decides which setters work: the four view
 * directions belong to the model kind, the cut-only flag to the other, and the levels of detail to
 * both. Getters do not check the kind. Setters check before they write, so a refused change leaves
 * the record as it was.
 */
#include "interface/DB/families/FamilyElementVisibility.h"
#include "engine/styles/FamElemVisibility.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InvalidOperationException;
using Record = eng::FamElemVisibility;

// The type is checked before anything is allocated. Only the kind is set here; the other flags
// keep the defaults of the record.
static Owner<Record> recordFor(FamilyElementVisibilityType type) {
  requireMember(type, "visibilityType");
  const auto record = new Record;
  record->model = type == FamilyElementVisibilityType::Model;
  return Owner(record);
}
FamilyElementVisibility::FamilyElementVisibility(FamilyElementVisibilityType visibilityType)
    : Owning(call([&] { return recordFor(visibilityType); })) {}

// Hands out a copy, so later changes to this object do not reach whoever took it.
Record FamilyElementVisibility::getFamElemVisibility(FamilyElementVisibilityType wanted) const {
  return call([&] {
    if (get_VisibilityType() != wanted)
      throw InvalidOperationException("Cannot assign a model visibility to the view specific one and vice versa.");
    return engine(this);
  });
}

FamilyElementVisibilityType FamilyElementVisibility::get_VisibilityType() const {
  return call([&] {
    return engine(this).model ? FamilyElementVisibilityType::Model : FamilyElementVisibilityType::ViewSpecific;
  });
}

// The flag is a template argument, so the setters for the four directions share this one check.
template<bool Record::*side> static void setOfModel(const FamilyElementVisibility* self, bool value) {
  if (!engine(self).model) throw InvalidOperationException("Cannot set this property in view specific visibility.");
  engine(self).*side = value;
}
template<bool Record::*level> static void setLevel(const FamilyElementVisibility* self, bool value) {
  // Tries the change on a copy and stores it only if some level stays on. With coarse alone on,
  // turning it off throws and coarse stays on; to move from coarse to fine, turn fine on first and
  // coarse off afterwards.
  Record changed = engine(self);
  changed.*level = value;
  if (!changed.coarse && !changed.medium && !changed.fine)
    throw InvalidOperationException("Cannot make this element invisible in all levels of detail.");
  engine(self) = changed;
}

bool FamilyElementVisibility::get_IsShownOnlyWhenCut() const { return get<&Record::onlyWhenCut>(this); }
void FamilyElementVisibility::set_IsShownOnlyWhenCut(bool value) {
  call([&] {
    // The opposite condition to setOfModel: this flag can be set only in the view specific kind.
    if (engine(this).model) throw InvalidOperationException("Cannot set this property in model visibility.");
    engine(this).onlyWhenCut = value;
  });
}
bool FamilyElementVisibility::get_IsShownInPlanRCPCut() const { return get<&Record::planRCPCut>(this); }
void FamilyElementVisibility::set_IsShownInPlanRCPCut(bool value) {
  call([&] { setOfModel<&Record::planRCPCut>(this, value); });
}
bool FamilyElementVisibility::get_IsShownInTopBottom() const { return get<&Record::topBottom>(this); }
void FamilyElementVisibility::set_IsShownInTopBottom(bool value) {
  call([&] { setOfModel<&Record::topBottom>(this, value); });
}
bool FamilyElementVisibility::get_IsShownInFrontBack() const { return get<&Record::frontBack>(this); }
void FamilyElementVisibility::set_IsShownInFrontBack(bool value) {
  call([&] { setOfModel<&Record::frontBack>(this, value); });
}
bool FamilyElementVisibility::get_IsShownInLeftRight() const { return get<&Record::leftRight>(this); }
void FamilyElementVisibility::set_IsShownInLeftRight(bool value) {
  call([&] { setOfModel<&Record::leftRight>(this, value); });
}
bool FamilyElementVisibility::get_IsShownInCoarse() const { return get<&Record::coarse>(this); }
// The three level setters do not look at the kind, but their order matters, as at least one level
// must remain on after each call.
void FamilyElementVisibility::set_IsShownInCoarse(bool value) {
  call([&] { setLevel<&Record::coarse>(this, value); });
}
bool FamilyElementVisibility::get_IsShownInMedium() const { return get<&Record::medium>(this); }
void FamilyElementVisibility::set_IsShownInMedium(bool value) {
  call([&] { setLevel<&Record::medium>(this, value); });
}
bool FamilyElementVisibility::get_IsShownInFine() const { return get<&Record::fine>(this); }
void FamilyElementVisibility::set_IsShownInFine(bool value) {
  call([&] { setLevel<&Record::fine>(this, value); });
}

}  // namespace Vantrel::Tarsil::DB
