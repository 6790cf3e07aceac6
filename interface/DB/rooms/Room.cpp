/*
 * Gives rooms their shape, height and tags, and answers the questions that documents and family
 * instances ask about rooms. Simple values pass straight to a field or method of the engine's
 * RoomElem, while setters with a rule check it first and then write. Searches by point or beside a
 * door go through helpers that spaces use too, with RoomKind::Room to keep other kinds out. Space
 * in turn borrows the shape and height methods of Room, so a change to these also changes spaces.
 */
#include "interface/DB/rooms/Room.h"
#include "engine/datums/Level.h"
#include "engine/filters/filters.h"
#include "engine/rooms/RoomSettings.h"
#include "engine/solids/graphics.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/rooms/boundaries.h"
#include "interface/DB/rooms/finding.h"
#include "interface/DB/rooms/tags.h"
#include "interface/DB/solids/GeometryElement.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

namespace Architecture {

Ref<BoundarySegmentArrayArray> Room::get_Boundary() const {
  return boundaryOf<BoundarySegmentArrayArray, BoundarySegmentArray, BoundarySegment>(this);
}

// The solid depends on the boundary location set for the document, so the same room can give
// another shell after that setting changes. The caller gets a copy made by copyOut.
Ref<GeometryElement> Room::get_ClosedShell() const {
  return call([&]() -> Ref<GeometryElement> {
    const eng::RoomElem& room = engine(this);
    const eng::geo::SolidPtr solid = room.getSolid(eng::RoomSettings::getBoundaryLocation(room.document()));
    if (!solid) return nullptr;
    eng::geo::Extract shape{std::make_shared<const eng::geo::Rep>(eng::geo::Rep{{{.shape = solid}}}), {}};
    // The extract refers to the document weakly and so does not keep it alive.
    shape.document = WeakPointer(&room.document());
    return copyOut<GeometryElement>(shape);
  });
}

bool Room::IsPointInRoom(const XYZ& point) const {
  return call(
      this,
      [&](const XYZ& at) {
        // The coordinates are checked before the point is turned into an engine vector and tested.
        requireCoordinates(at);
        return isInRoom(engine(this), eng::geo::toVec(at));
      },
      ARG(point));
}

// Refuses a room that has no place already, so a second call in a row throws. The element itself
// is not deleted.
void Room::Unplace() {
  call([&] {
    if (!engine(this).isPlaced) throw InvalidOperationException("");
    change<&eng::RoomElem::unplace>(this);
  });
}

// --- how high it is

Ref<DB::Level> Room::get_UpperLimit() const { return ref<DB::Level, &eng::RoomElem::upperLevelId>(this); }
// Null is refused, although the getter may return it: once a limit is set, this method cannot
// clear it again.
void Room::set_UpperLimit(const Ref<DB::Level>& upperLimit) {
  call([&] {
    if (!upperLimit) throw InvalidOperationException("");
    set<&eng::RoomElem::upperLevelId>(this, ARG(upperLimit));
  });
}

// Shared by both offsets, with the field as template argument. The range is tested before the
// write, so a refused value leaves the room as it was.
template<auto field> static void setOffset(const Room* self, const Arg<double>& value) {
  const auto write = [&] {
    if (!eng::isWithin(eng::Limit::Offset, value.value))
      throw ArgumentException("The offset is no number, or leads too far away.", "");
    set<field>(self, value);
  };
  call(write, value.info.at);
}
double Room::get_LimitOffset() const { return get<&eng::RoomElem::upperOffset>(this); }
void Room::set_LimitOffset(double limitOffset) { setOffset<&eng::RoomElem::upperOffset>(this, ARG(limitOffset)); }
double Room::get_BaseOffset() const { return get<&eng::RoomElem::baseOffset>(this); }
void Room::set_BaseOffset(double baseOffset) { setOffset<&eng::RoomElem::baseOffset>(this, ARG(baseOffset)); }
// Height and volume come from methods of the engine and have no setter. To change them, change the
// limits and offsets above.
double Room::get_UnboundedHeight() const { return get<&eng::RoomElem::getHeight>(this); }
double Room::get_Volume() const { return get<&eng::RoomElem::getVolume>(this); }

// --- tags and filters

Ref<Architecture::Room> RoomTag::get_Room() const { return taggedBy<Architecture::Room>(this); }
Ref<Architecture::RoomTagType> RoomTag::get_RoomTagType() const {
  return ref<Architecture::RoomTagType, &eng::RoomTag::typeId>(this);
}
void RoomTag::set_RoomTagType(const Ref<Architecture::RoomTagType>& tagType) { setTagType(this, ARG(tagType)); }

RoomFilter::RoomFilter() : ElementSlowFilter(Owner(new Engine)) {}
RoomTagFilter::RoomTagFilter() : ElementSlowFilter(Owner(new Engine)) {}

}  // namespace Architecture

// --- what others ask about rooms

Ref<Architecture::RoomTagTypeSet> Document::get_RoomTagTypes() const {
  return call([&] {
    const eng::ADocument& document = engine(this);
    // Tag types may be spread over several lists of the category, so these are merged into one
    // before they are wrapped.
    const auto lists = document.elements().listsOf(BuiltInCategory::OST_RoomTags);
    return list<Architecture::RoomTagTypeSet, Architecture::RoomTagType>(document, eng::ElementTable::merge(lists));
  });
}

// A null phase stands for no phase given, which the other overload accepts as optional.
Ref<Architecture::Room> Document::GetRoomAtPoint(const XYZ& point) const { return GetRoomAtPoint(point, nullptr); }
Ref<Architecture::Room> Document::GetRoomAtPoint(const XYZ& point, const Ref<Phase>& phase) const {
  return findAtPoint<Architecture::Room>(*this, ARG(point), OPTIONAL(phase), eng::RoomKind::Room);
}

using Architecture::Room;
using eng::Beside, eng::RoomKind;
// The six getters that follow differ in two things: Beside tells which side of the instance to
// search, and the second argument tells whether a phase was passed. Here nullptr means that none
// was. The overloads with a phase pass its address, so a caller's null phase can still be told
// from no phase at all.
Ref<Room> FamilyInstance::get_Room() const {
  return findBeside<Room>(this, nullptr, "", RoomKind::Room, Beside::Around);
}
Ref<Room> FamilyInstance::get_Room(const Ref<Phase>& phase) const {
  return findBeside<Room>(this, &phase, "phase", RoomKind::Room, Beside::Around);
}
Ref<Room> FamilyInstance::get_FromRoom() const {
  return findBeside<Room>(this, nullptr, "", RoomKind::Room, Beside::From);
}
Ref<Room> FamilyInstance::get_FromRoom(const Ref<Phase>& phase) const {
  return findBeside<Room>(this, &phase, "phase", RoomKind::Room, Beside::From);
}
Ref<Room> FamilyInstance::get_ToRoom() const { return findBeside<Room>(this, nullptr, "", RoomKind::Room, Beside::To); }
Ref<Room> FamilyInstance::get_ToRoom(const Ref<Phase>& phase) const {
  return findBeside<Room>(this, &phase, "", RoomKind::Room, Beside::To);
}
// Swaps what counts as from and to by toggling a flag, so two calls restore the first state. The
// instance is not turned. Categories other than doors and windows are refused before anything is
// changed.
void FamilyInstance::FlipFromToRoom() {
  call([&] {
    const ElementId category = engine(this).getCategoryId();
    if (!(category == BuiltInCategory::OST_Doors || category == BuiltInCategory::OST_Windows))
      throw InvalidOperationException("Only door and window can support this functionality.");
    // The old value is read inside the change, right where the new one is written.
    change(this, [&] { edit(this)->swapsRooms = !engine(this).swapsRooms; });
  });
}

}  // namespace Vantrel::Tarsil::DB
