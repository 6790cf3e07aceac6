// Rooms, spaces, zones, and their tags.
#include "engine/datums/Level.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/placing.h"
#include "engine/rooms/RoomTag.h"
#include "engine/rooms/ZoneElement.h"
#include "engine/tags/IndependentTag.h"
#include "engine/views/ViewKinds.h"
#include "engine/views/viewPhase.h"
#include "interface/core/elements.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/Document.h"
#include "interface/Creation/planPoint.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/PlanTopology.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/views/View.h"
#include "runtime/inSentences.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using DB::ElementId, DB::ElementSet, DB::UV, DB::Architecture::Room, DB::Architecture::RoomTag, DB::Mechanical::Space,
    DB::Mechanical::SpaceTag;
using eng::RoomElem, eng::RoomKind;
using Ids = std::vector<ElementId>;

// All of them or none.
static Ids makeAll(eng::ADocument& document, FunctionRef<Ids()> make) {
  // The ids leave the attempt through this variable, and callers see them only if the outcome
  // passes both checks below.
  Ids made;
  const Outcome outcome = attempt(document, [&] { made = make(); });
  // A failed regeneration gets its own exception, with the reasons from the outcome added to the
  // message. Other outcomes are left to requireDone.
  if (outcome == Outcome::NotRenewed)
    throw RegenerationFailedException(inSentences("Regeneration failed", outcome.why), FunctionId::ofMember());
  requireDone(outcome, {});
  return made;
}
// Makes a single element by way of makeAll, so that one element and many share the same handling
// of failure. The list built here has exactly one id, which is why index 0 is valid. The element
// is looked up only after makeAll has returned.
template<class P> static Ref<P> makeOne(eng::ADocument& document, FunctionRef<ElementId()> make) {
  return wrap<P>(document.find(makeAll(document, [&] { return Ids{make()}; })[0]));
}
// The counterpart of makeOne for several elements: the ids that makeAll returns become a set of
// interface elements.
static Ref<ElementSet> makeSet(eng::ADocument& document, FunctionRef<Ids()> make) {
  return list<ElementSet, DB::Element>(document, makeAll(document, make));
}

// The third member is left empty; callers choose only the kind and the phase.
static RoomElem::Plan planOf(RoomKind kind, ElementId phase) { return {kind, phase, {}}; }

// --- not placed yet

static Ids addUnplaced(eng::ADocument& document, RoomKind kind, const eng::ProjectPhase& phase, int count) {
  // Each round adds one element with the same kind and phase, so a count of 3 gives three ids. A
  // count of 0 gives an empty list, so callers must make sure that the count is at least 1.
  Ids ids;
  for (int i = 0; i < count; ++i) ids.push_back(RoomElem::create(document, planOf(kind, phase.id())));
  return ids;
}
// P picks the interface type and kind picks what the engine makes. Nothing here compares the two,
// so callers must pass a matching pair, as NewRoom and NewSpace do.
template<class P> static Ref<P> newUnplaced(Document* self, RoomKind kind, const Arg<Ref<DB::Phase>>& phase) {
  return call(
      self->getDocument().ptr(),
      [&](const eng::ProjectPhase& in) {
        eng::ADocument& document = engine(self->getDocument());
        // Index 0 is valid because the count passed is 1.
        return makeOne<P>(document, [&] { return addUnplaced(document, kind, in, 1)[0]; });
      },
      phase);
}
static Ref<ElementSet> newUnplaced(Document* self, RoomKind kind, const Arg<Ref<DB::Phase>>& phase, int count) {
  return call(
      self->getDocument().ptr(),
      [&](const eng::ProjectPhase& in) {
        // Tested before anything is made. Without it, a count of 0 or -2 would skip the loop in
        // addUnplaced and return an empty set instead of an error.
        if (count < 1) throw ArgumentOutOfRangeException("count", "Count must be >= 1");
        eng::ADocument& document = engine(self->getDocument());
        return makeSet(document, [&] { return addUnplaced(document, kind, in, count); });
      },
      phase);
}
Ref<Room> Document::NewRoom(const Ref<DB::Phase>& phase) { return newUnplaced<Room>(this, RoomKind::Room, ARG(phase)); }
Ref<ElementSet> Document::NewRooms(const Ref<DB::Phase>& phase, int count) {
  return newUnplaced(this, RoomKind::Room, ARG(phase), count);
}
Ref<Space> Document::NewSpace(const Ref<DB::Phase>& phase) {
  return newUnplaced<Space>(this, RoomKind::Space, ARG(phase));
}
Ref<ElementSet> Document::NewSpaces(const Ref<DB::Phase>& phase, int count) {
  return newUnplaced(this, RoomKind::Space, ARG(phase), count);
}

// --- at a point

// In the phase that the plan of the level shows.
static ElementId addPlacedRoom(eng::ADocument& document, ElementId level, eng::geo::Vec2 at) {
  // A level without a plan falls back to the last phase of the document.
  const eng::DBViewPlan* view = eng::findPlanOf(document, level);
  const ElementId phase = view ? getViewPhaseId(*view) : eng::AllProjectPhases::getLastPhaseId(document);
  return addRoom(document, planOf(RoomKind::Room, phase), level, at);
}
Ref<Room> Document::NewRoom(const Ref<DB::Level>& level, const UV& point) {
  return call(
      getDocument().ptr(),
      [&](const eng::Level& on, const UV& there) {
        eng::ADocument& document = engine(getDocument());
        // The point is converted inside the function given to makeOne, so a point that planPoint
        // refuses stops the work before addRoom is reached.
        return makeOne<Room>(document, [&] { return addPlacedRoom(document, on.id(), planPoint(there, "point")); });
      },
      ARG(level), ARG(point));
}
// The caller names the phase here, so no plan is consulted, unlike in NewRoom with a level and a
// point.
Ref<Space> Document::NewSpace(const Ref<DB::Level>& level, const Ref<DB::Phase>& phase, const UV& point) {
  return call(
      getDocument().ptr(),
      [&](const eng::Level& on, const eng::ProjectPhase& in, const UV& there) {
        eng::ADocument& document = engine(getDocument());
        return makeOne<Space>(document, [&] {
          return addRoom(document, planOf(RoomKind::Space, in.id()), on.id(), planPoint(there, "point"));
        });
      },
      ARG(level), ARG(phase), ARG(point));
}
// Supplies the phase for the overloads that take none, wrapped so that it can be passed on to the
// public methods.
static Ref<DB::Phase> lastPhaseOf(const eng::ADocument& document) {
  return wrap<DB::Phase>(document.find(eng::AllProjectPhases::getLastPhaseId(document)));
}
// Uses the last phase even if the plan of the level shows another one. NewRoom with the same
// arguments prefers the phase of the plan. The level and the point are checked by the overload
// called here.
Ref<Space> Document::NewSpace(const Ref<DB::Level>& level, const UV& point) {
  return call([&] { return NewSpace(level, lastPhaseOf(engine(getDocument())), point); });
}

Ref<ElementSet> Document::NewRooms(const std::vector<Ref<RoomCreationData>>& dataList) {
  return call(
      getDocument().ptr(),
      [&](const auto& records) {
        eng::ADocument& document = engine(getDocument());
        // All levels are checked in a first pass, so a wrong one in the last record is found
        // before the first room is made.
        for (const Ref<RoomCreationData>& r : records) requireIn(document, r->level_, "dataList");
        return makeSet(document, [&] {
          Ids ids;
          for (const Ref<RoomCreationData>& r : records) {
            ids.push_back(addPlacedRoom(document, engine(r->level_).id(), planPoint(r->point_)));
            // The tag needs the room just added, which is the last id in the list. Tags are not
            // part of the result: three records, two of them with a tag point, return three ids.
            if (!r->tagPoint_.IsNull()) addTag(document, document.at<RoomElem>(ids.back()), planPoint(r->tagPoint_));
          }
          return ids;
        });
      },
      ARG(dataList));
}

// --- in circuits

Ref<Room> Document::NewRoom(const Ref<Room>& room, const Ref<DB::PlanCircuit>& circuit) {
  // The arguments are not passed through ARG, because room may be null. The checks therefore stand
  // in the body.
  return call([&] {
    if (!circuit) throw ArgumentNullException("circuit");
    eng::ADocument& document = engine(getDocument());
    requireIn(document, room, "room");
    // A given room is moved into the circuit only if it has no place yet. A null room passes this
    // test and leads to a new one further down.
    if (room && engine(room).isPlaced) throw ArgumentException("Room must be unplaced.", "room");
    const ElementId level = circuit->getLevelId();
    // The circuit gives only the id of its level, which means something only in its own document.
    // So the documents are compared first, and then the level is looked up, since the id may no
    // longer lead to one.
    if (&engine(circuit->document()) != &document || !document.find<eng::Level>(level))
      throw ArgumentException("Could not obtain valid level in this project from circuit.", "circuit");
    // The point is searched for before makeOne, so a circuit without a usable point ends the call
    // while the document is still unchanged.
    const auto place = findPointIn(circuit->native());
    if (!place) throw InvalidOperationException("");
    return makeOne<Room>(document, [&] {
      // Either the given room is reused or a new one is made in the phase of the circuit. From
      // here on both are treated alike.
      const ElementId id = room ? engine(room).id()
                                : RoomElem::create(document, planOf(RoomKind::Room, circuit->getPhaseId()));
      const auto placed = document.edit(document.at<RoomElem>(id));
      placed->placeAt(level, *place);
      // This matters for a given room, which may have been made in another phase; a new one
      // already has this phase. The tag follows last because it is added to the room once placed.
      placed->phaseId = circuit->getPhaseId();
      addTag(document, *placed, *place);
      // The id of the room is returned and that of the tag is dropped, because makeOne wraps the
      // result as a Room.
      return id;
    });
  });
}

// Shared by NewRooms and NewSpaces. It makes no checks of its own, so the phase has to be compared
// with the plan of the level beforehand.
static Ref<ElementSet> fillLevel(eng::ADocument& document, RoomKind kind, const eng::Level& level,
                                 const eng::ProjectPhase& phase, ElementId view) {
  return makeSet(document, [&] { return fillCircuits(document, planOf(kind, phase.id()), level.id(), view); });
}
Ref<ElementSet> Document::NewRooms(const Ref<DB::Level>& level, const Ref<DB::Phase>& phase) {
  return call(
      getDocument().ptr(),
      [&](const eng::Level& on, const eng::ProjectPhase& in) {
        const eng::DBViewPlan* view = eng::findPlanOf(on.document(), on.id());
        if (!view) throw ArgumentException("Level is not associated to a plan view", "level");
        // The phase must be the one that the plan shows. If the plan shows phase 2 and the caller
        // passes phase 1, the call is refused and no room is made.
        if (!(getViewPhaseId(*view) == in.id()))
          throw ArgumentException("Phase associated with view does not match input phase", "phase");
        return fillLevel(engine(getDocument()), RoomKind::Room, on, in, view->id());
      },
      ARG(level), ARG(phase));
}
Ref<ElementSet> Document::NewRooms(const Ref<DB::Level>& level) {
  // Because the overload compares phases, this succeeds only on a level whose plan shows the last
  // phase of the document.
  return call([&] { return NewRooms(level, lastPhaseOf(engine(getDocument()))); });
}
Ref<ElementSet> Document::NewSpaces(const Ref<DB::Level>& level, const Ref<DB::Phase>& phase,
                                    const Ref<DB::View>& view) {
  return call(
      getDocument().ptr(),
      [&](const eng::Level& on, const eng::ProjectPhase& in, const eng::DBView& shown) {
        // Asked for first, so a project without a tag type for spaces is refused before the plan
        // and the phase are looked at.
        if (!eng::findTagType(on.document(), DB::BuiltInCategory::OST_MEPSpaceTags))
          throw InvalidOperationException("No Space Tags family is loaded in the project.");
        // The plan serves only to test the phase. The view handed on below is the caller's,
        // whereas NewRooms hands on the plan itself.
        const eng::DBViewPlan* plan = eng::findPlanOf(on.document(), on.id());
        if (!plan) throw ArgumentOutOfRangeException("", "");
        if (!(getViewPhaseId(*plan) == in.id()))
          throw InvalidOperationException("You can not create spaces in this Plan View!");
        return fillLevel(engine(getDocument()), RoomKind::Space, on, in, shown.id());
      },
      ARG(level), ARG(phase), ARG(view));
}

// --- tags and zones

template<class P, class T> static Ref<P> newTag(Document* self, const Arg<Ref<T>>& room, const Arg<UV>& point,
                                                const Arg<Optional<Ref<DB::View>>>& view) {
  // The view may be null, so it arrives as a pointer, while the room and the point arrive as
  // references.
  return call(
      self->getDocument().ptr(),
      [&](const RoomElem& tagged, const UV& there, const eng::DBView* in) {
        eng::ADocument& document = engine(self->getDocument());
        return makeOne<P>(document, [&] {
          // Without a view an empty id is passed, and the choice of view is left to addTag.
          const ElementId made = addTag(document, tagged, planPoint(there, "point"), in ? in->id() : ElementId());
          // An empty id means that no tag was made. It has to be caught here, before makeOne looks
          // the id up and wraps the result.
          if (made == ElementId()) throw InvalidOperationException("No plan shows the level on which it could stand.");
          return made;
        });
      },
      room, point, view);
}
// OPTIONAL marks the view as the one argument that may be null. Rooms and spaces share newTag
// because both are RoomElem in the engine.
Ref<RoomTag> Document::NewRoomTag(const Ref<Room>& room, const UV& point, const Ref<DB::View>& view) {
  return newTag<RoomTag>(this, ARG(room), ARG(point), OPTIONAL(view));
}
Ref<SpaceTag> Document::NewSpaceTag(const Ref<Space>& space, const UV& point, const Ref<DB::View>& view) {
  return newTag<SpaceTag>(this, ARG(space), ARG(point), OPTIONAL(view));
}

Ref<DB::Mechanical::Zone> Document::NewZone(const Ref<DB::Level>& level, const Ref<DB::Phase>& phase) {
  return call([&] {
    // Level and phase are captured rather than passed through ARG, so nulls are refused here,
    // before engine is applied to either of them below.
    if (!level || !phase) throw ArgumentException("", "");
    eng::ADocument& document = engine(getDocument());
    requireIn(document, level, "level");
    requireIn(document, phase, "phase");
    return create<DB::Mechanical::Zone>(document, "", [&](eng::ADocument& d) {
      return eng::ZoneElement::create(d, engine(level).id(), engine(phase).id());
    });
  });
}

// --- records

RoomCreationData::RoomCreationData(const Ref<DB::Level>& level, const UV& point) : level_(level), point_(point) {
  // The converted point is discarded: the call only tests the arguments, so that a bad point is
  // reported when the record is built. NewRooms converts the stored point again when it uses it.
  callChecked([](const auto&, const UV& there) { planPoint(there, "point"); }, ARG(level), ARG(point));
}
Ref<RoomCreationData> Application::NewRoomCreationData(const Ref<DB::Level>& level, const UV& point) {
  return New<RoomCreationData>(level, point);
}
// The set starts empty, and no document is involved.
Ref<DB::Mechanical::SpaceSet> Application::NewSpaceSet() { return New<DB::Mechanical::SpaceSet>(); }

}  // namespace Vantrel::Tarsil::Creation
