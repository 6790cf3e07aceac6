/*
 * Reads and changes the panels and mullions of curtain grids through the engine objects behind
 * them. A family instance may stand in no grid, so members that need one go through inGrid and
 * test for null. The lock queries then answer false and the location curve is null, whereas
 * changing a mullion's lock, type or joins throws. Those three changes also depend on state: only
 * a lockable mullion takes a lock, and only an unlocked one takes a new type.
 */
#include "interface/DB/curtains/Panel.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

Ref<PanelTypeSet> Document::get_PanelTypes() const {
  return call([&] { return collect<PanelTypeSet, PanelType>(engine(this)); });
}
Ref<MullionTypeSet> Document::get_MullionTypes() const {
  return call([&] { return collect<MullionTypeSet, MullionType>(engine(this)); });
}

// Null: it stands in no grid, as one that was placed like a piece of furniture.
template<class E> static const E* inGrid(const FamilyInstance* instance) { return eng::cast<E>(&engine(instance)); }

// --- Panel

Ref<FamilyInstance> Panel::get_AsFamilyInstance() const {
  return call([&] { return wrap<FamilyInstance>(&engine(this)); });
}
// The null test short-circuits, so a panel in no grid is simply not lockable.
bool Panel::get_Lockable() const {
  return call([&] {
    const auto* panel = inGrid<eng::CurtainPanel>(this);
    return panel && panel->isLockable();
  });
}
Ref<DB::PanelType> Panel::get_PanelType() const { return ref<DB::PanelType, &eng::FamilyInstance::typeId>(this); }
void Panel::set_PanelType(const Ref<DB::PanelType>& value) {
  setType(this, ARG(value), "Panel type is not valid for this panel.");
}
Ref<DB::Transform> Panel::get_Transform() const {
  return call([&] { return copyOut<DB::Transform>(engine(this).getTrf()); });
}
void Panel::GetRefGridLines(ElementId& uGridLineId, ElementId& vGridLineId) const {
  call([&] {
    const auto* panel = inGrid<eng::CurtainPanel>(this);
    if (!panel) return;
    // A cell stores the grid's own id on a side where no line bounds it, and that becomes an
    // invalid id here. With grid 50 and cell (50, 73), the caller gets an invalid U id and 73 for
    // V.
    const auto named = [&](ElementId line) { return line == panel->gridId ? ElementId() : line; };
    uGridLineId = named(panel->cell.u);
    vGridLineId = named(panel->cell.v);
  });
}

// --- Mullion

Ref<FamilyInstance> Mullion::get_AsFamilyInstance() const {
  return call([&] { return wrap<FamilyInstance>(&engine(this)); });
}
bool Mullion::get_Lockable() const {
  return call([&] {
    const auto* mullion = inGrid<eng::Mullion>(this);
    return mullion && mullion->isLockable();
  });
}
bool Mullion::get_Lock() const {
  return call([&] {
    const auto* mullion = inGrid<eng::Mullion>(this);
    return mullion && mullion->isLocked();
  });
}
void Mullion::set_Lock(bool lock) {
  call([&] {
    const auto* mullion = inGrid<eng::Mullion>(this);
    if (!mullion || !mullion->isLockable()) throw InvalidOperationException("The mullion is not lockable!");
    // Asking for the state it already has opens no change at all. The mullion found is const, so
    // the document's edit supplies the writable one.
    if (mullion->isLocked() != lock) change(this, [&] { documentOf(this).edit(*mullion)->setLocked(lock); });
  });
}

Ref<DB::MullionType> Mullion::get_MullionType() const {
  return ref<DB::MullionType, &eng::FamilyInstance::typeId>(this);
}
void Mullion::set_MullionType(const Ref<DB::MullionType>& value) {
  // Checks before setType runs: the value must be a mullion type, and the mullion must stand in a
  // grid and be unlocked.
  call(
      this,
      [&](const eng::SysMullionFamSym&) {
        const auto* mullion = inGrid<eng::Mullion>(this);
        if (!mullion) throw InternalException("Could not get MullionFamRef from this Mullion");
        if (mullion->isLocked()) throw InvalidOperationException("Mullion is locked; it's type may not be changed.");
      },
      ARG(value));
  setType(this, ARG(value), "Mullion type is not valid for this mullion.");
}

Ref<Curve> Mullion::get_LocationCurve() const {
  return call([&]() -> Ref<Curve> {
    const auto* mullion = inGrid<eng::Mullion>(this);
    // Being in no grid and having no curve both end as an empty optional, so the next line needs
    // one test for the two.
    const auto curve = mullion ? mullion->getLocationCurve() : std::nullopt;
    return curve ? Curve::of(*curve) : nullptr;
  });
}

// Shared by JoinMullion (through is true) and BreakMullion (false); a mullion in no grid is
// refused before any change begins.
static void join(const Mullion* self, bool through) {
  const auto* mullion = inGrid<eng::Mullion>(self);
  if (!mullion) throw InvalidOperationException("");
  change(self, [&] { documentOf(self).edit(*mullion)->join(through); });
}
void Mullion::JoinMullion() const {
  call([&] { join(this, true); });
}
void Mullion::BreakMullion() const {
  call([&] { join(this, false); });
}

}  // namespace Vantrel::Tarsil::DB
