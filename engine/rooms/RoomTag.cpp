/*
 * Creates, words and draws the tags of rooms, spaces and areas. A tag stores a flat point and the
 * room's id; the room is looked up again at each use, so text and height follow it. Extent and
 * drawing both start from the same writing, projected onto the plane of the owner view.
 */
#include "engine/rooms/RoomTag.h"
#include "engine/datums/Level.h"
#include "engine/drawing/Notes.h"
#include "engine/families/FamilySymbol.h"
#include "engine/solids/extent.h"
#include "engine/tags/IndependentTag.h"
#include "engine/texts/drawn.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

BuiltInCategory RoomTag::categoryOf(RoomKind kind) {
  // Indexed by the number of the kind, so the order must match RoomKind, and a new kind needs an
  // entry.
  constexpr BuiltInCategory categories[]{BuiltInCategory::OST_RoomTags, BuiltInCategory::OST_MEPSpaceTags,
                                         BuiltInCategory::OST_AreaTags};
  return categories[int(kind)];
}

ElementId RoomTag::create(ADocument& document, ElementId viewId, const RoomElem& room, geo::Vec2 at) {
  const FamilySymbol* type = findTagType(document, categoryOf(room.kind));
  const auto made = document.add<RoomTag>();
  made->kind = room.kind;
  made->roomId = room.id();
  made->ownerViewId = viewId;
  made->levelId = room.levelId;
  made->point = XYZ(at.u, at.v, 0);
  if (type) made->typeId = type->id();
  return made->id();
}

// Adds the rise to the elevation of the plan's level: from 10, a rise of 12 looks for a level at
// 22. Without such a level or a matching plan, the tag keeps both its view and its level.
void RoomTag::riseToLevel(double by) {
  const auto* plan = document().find<DBViewPlan>(ownerViewId);
  const Level* own = plan ? document().find<Level>(plan->genLevelId) : nullptr;
  const Level* there = own ? findLevelAt(document(), own->elevation + by) : nullptr;
  if (!there) return;
  for (const DBViewPlan* other : document().users<&DBViewPlan::genLevelId>(there->id()))
    if (!other->isTemplate && other->isCeilingPlan == plan->isCeilingPlan) {
      ownerViewId = other->id();
      levelId = there->id();
      return;
    }
}

std::string RoomTag::getText() const {
  const RoomElem* room = getRoom();
  if (const auto* type = document().find<FamilySymbol>(typeId))
    return composeTag(*type, room, [](const char*) { return std::string("?"); });
  return room ? room->name + "\n" + room->number : "?";
}

geo::Frame RoomTag::getPaper() const {
  const Element* view = document().find(ownerViewId);
  return (view ? view->getPlane() : std::nullopt).value_or(geo::Frame());
}
// Points of rooms and their tags say where they lie on the plan. Sections show them in the middle of the room's height.
static geo::Vec seenAt(const XYZ& point, const RoomElem* room, const geo::Frame& paper) {
  // Below 0.5, the view's normal is more than 60 degrees off the vertical. A foot at 10 and a
  // height of 8 then add 14; a plan adds 0.
  const bool isUpright = std::abs(paper.z().z) < 0.5;
  return geo::toVec(point) + geo::Vec{0, 0, room && isUpright ? room->getFoot() + room->getHeight() / 2 : 0};
}
void RoomTag::transform(const geo::Trf& by) {
  Parent::transform(by);
  point = XYZ(point.get_X(), point.get_Y(), 0);  // its height is that of its room
}
Writing RoomTag::getWriting() const {
  const geo::Frame paper = getPaper();
  return writeTag(*this, paper, geo::toXYZ(paper.at(paper.in(seenAt(point, getRoom(), paper)))), getText());
}
geo::Extent RoomTag::getExtent() const { return {getWriting().outline(), false}; }

// Its leader leads to where the room was placed.
void RoomTag::annotate(Notes& notes) const {
  const Pen pen = penOfTag(notes, *this);
  const Writing text = getWriting();
  draw(notes, pen, text);
  const RoomElem* room = getRoom();
  if (!hasLeader || !room || !room->isPlaced) return;
  const geo::Vec2 to = text.place.in(seenAt(room->point, room, getPaper()));
  // The nearest point of the text's box: with u from 0 to 4, a target at 6 starts the leader at 4.
  // A target inside gives length 0, hence no leader.
  const geo::Vec2 from{std::clamp(to.u, text.min.u, text.max.u), std::clamp(to.v, text.min.v, text.max.v)};
  if (geo::length(to - from) <= text.letters.size) return;
  notes.pointAt(notes.at(text.place.at(to)));
  notes.paper.line(pen, {notes.at(text.place.at(from)), notes.at(text.place.at(to))});
}

}  // namespace Vantrel::Engine
