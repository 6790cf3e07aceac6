/*
 * Wraps the engine's description of a profile on a wall, which each object owns. The properties
 * pass straight to one field each, named to the templates get and set by a pointer to member.
 * Setting one changes only this description; a wall has it once it is used to create a sweep or is
 * added to a structure that is set on the type.
 */
#include "interface/DB/hosts/WallSweepInfo.h"
#include "engine/hosts/WallSweepInfo.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using Info = eng::WallSweepInfo;

// The values fill the engine's fields in their order, first type, then vertical; the others keep
// the engine's defaults.
WallSweepInfo::WallSweepInfo(DB::WallSweepType type, bool vertical) : Owning(Owner(new Info{type, vertical})) {}
// Takes the same two types in reverse order, so swapping the arguments picks the other
// constructor. Here the bool means fixed, and the profile is horizontal.
WallSweepInfo::WallSweepInfo(bool fixed, DB::WallSweepType type) : Owning(Owner(new Info{type, false, fixed})) {}

bool WallSweepInfo::get_IsVertical() const { return get<&Info::isVertical>(this); }
// Like the vertical flag, this has no setter here: it is chosen by the constructor.
bool WallSweepInfo::get_IsFixed() const { return get<&Info::isFixed>(this); }
DB::WallSweepType WallSweepInfo::get_WallSweepType() const { return get<&Info::type>(this); }
void WallSweepInfo::set_WallSweepType(DB::WallSweepType wallSweepType) { set<&Info::type>(this, ARG(wallSweepType)); }
double WallSweepInfo::get_Distance() const { return get<&Info::distance>(this); }
// Counts from the end of the wall that DistanceMeasuredFrom names, so changing that moves the
// profile though the number stays.
void WallSweepInfo::set_Distance(double distance) { set<&Info::distance>(this, ARG(distance)); }
DB::DistanceMeasuredFrom WallSweepInfo::get_DistanceMeasuredFrom() const { return get<&Info::from>(this); }
void WallSweepInfo::set_DistanceMeasuredFrom(DB::DistanceMeasuredFrom distanceMeasuredFrom) {
  set<&Info::from>(this, ARG(distanceMeasuredFrom));
}
DB::WallSide WallSweepInfo::get_WallSide() const { return get<&Info::side>(this); }
void WallSweepInfo::set_WallSide(DB::WallSide wallSide) { set<&Info::side>(this, ARG(wallSide)); }
double WallSweepInfo::get_WallOffset() const { return get<&Info::wallOffset>(this); }
void WallSweepInfo::set_WallOffset(double wallOffset) { set<&Info::wallOffset>(this, ARG(wallOffset)); }
double WallSweepInfo::get_DefaultSetback() const { return get<&Info::setback>(this); }
void WallSweepInfo::set_DefaultSetback(double defaultSetback) { set<&Info::setback>(this, ARG(defaultSetback)); }
ElementId WallSweepInfo::get_ProfileId() const { return get<&Info::profileId>(this); }
void WallSweepInfo::set_ProfileId(ElementId profileId) { set<&Info::profileId>(this, ARG(profileId)); }
bool WallSweepInfo::get_IsProfileFlipped() const { return get<&Info::isFlipped>(this); }
void WallSweepInfo::set_IsProfileFlipped(bool isProfileFlipped) { set<&Info::isFlipped>(this, ARG(isProfileFlipped)); }
ElementId WallSweepInfo::get_MaterialId() const { return get<&Info::materialId>(this); }
void WallSweepInfo::set_MaterialId(ElementId materialId) { set<&Info::materialId>(this, ARG(materialId)); }
bool WallSweepInfo::get_IsCutByInserts() const { return get<&Info::isCutByInserts>(this); }
void WallSweepInfo::set_IsCutByInserts(bool isCutByInserts) { set<&Info::isCutByInserts>(this, ARG(isCutByInserts)); }
bool WallSweepInfo::get_CutsWall() const { return get<&Info::cutsWall>(this); }
void WallSweepInfo::set_CutsWall(bool cutsWall) { set<&Info::cutsWall>(this, ARG(cutsWall)); }
int WallSweepInfo::get_Id() const { return get<&Info::id>(this); }
void WallSweepInfo::set_Id(int id) { set<&Info::id>(this, ARG(id)); }

bool WallSweepInfo::IsEqual(const Ref<WallSweepInfo>& toCompare) const {
  // Compares the contents, not the identity, so a description read back from a sweep can equal the
  // one it was made from.
  return call([&](const Info& other) { return engine(this) == other; }, ARG(toCompare));
}

}  // namespace Vantrel::Tarsil::DB
