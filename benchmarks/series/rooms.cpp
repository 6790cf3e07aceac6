// Rooms, spaces and areas, and what lies around them.
#include "benchmarks/series/Site.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Construction.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/SpaceConstruction.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/sketches/CurveElement.h"

// Makes rooms, areas, spaces and zones, with their tags and the lines that bound them. Some are
// enclosed by walls made in the same call; many others lie in the open at y = 5000 or -9000, away
// from the shared things, so that a point is all they need. Where one room, space or zone is
// shared, it gathers what the calls add to it.
const std::vector<Kind> Kinds::rooms{
    {"room",
     [](Site& s, int i) -> Ref<Element> {
       // The array is held by name because the loop goes through what it refers to; a temporary in
       // the loop's head could be gone before the first side is reached.
       const Ref<CurveArray> sides = Site::squareAt(i);
       for (const Ref<Curve>& c : *sides) s.create->NewWall(c, s.level, false);
       // The walls stand before the room is made, and its point lies 4 in from the corner both
       // ways, inside the square.
       return s.create->NewRoom(s.level, UV(Site::placeOf(i).get_X() + 4, Site::placeOf(i).get_Y() + 4));
     }},
    {"room in one fence",
     [](Site& s, int i) -> Ref<Element> {
       // The fence is built once, before the first room, so that each small room lies within the
       // same large outline.
       if (i == 0) s.fence();
       const Ref<CurveArray> sides = Site::squareAt(i);
       for (const Ref<Curve>& c : *sides) s.create->NewWall(c, s.level, false);
       const auto room = s.create->NewRoom(s.level, UV(Site::placeOf(i).get_X() + 4, Site::placeOf(i).get_Y() + 4));
       // The area is read in the same transaction, so the model must be brought up to date first.
       // This makes each call pay for a regeneration.
       s.document->Regenerate();
       // Written as a negation so that an area that is not a number fails too. The bench catches
       // the exception, ends the series there and prints how many calls were done.
       if (!(room->get_Area() > 0)) throw std::runtime_error("the room has no area");
       return nullptr;
     }},
    {"room that is not placed", [](Site& s, int) -> Ref<Element> { return s.create->NewRoom(s.phase); }},
    {"tag of one room",
     [](Site& s, int i) -> Ref<Element> {
       // One room takes the tags of the whole series; they stand one unit apart, the eighth at (7,
       // -9000).
       if (i == 0) s.one = s.create->NewRoom(s.level, UV(0, -9000));
       return s.create->NewRoomTag(as<Architecture::Room>(s.one), UV(i, -9000), s.plan);
     }},
    {"line that bounds rooms",
     [](Site& s, int i) -> Ref<Element> {
       const auto curves = New<CurveArray>();
       curves->Append(Site::lineAt(i));
       s.create->NewRoomBoundaryLines(s.ground, curves, s.plan);
       return nullptr;
     }},
    {"area", [](Site& s, int i) -> Ref<Element> { return s.create->NewArea(s.areas, UV(i * 10.0, 5000)); }},
    {"line around areas",
     [](Site& s, int i) -> Ref<Element> { return s.create->NewAreaBoundaryLine(s.ground, Site::lineAt(i), s.areas); }},
    {"space in the open",
     [](Site& s, int i) -> Ref<Element> { return s.create->NewSpace(s.level, UV(i * 10.0, 5000)); }},
    {"tag of a space",
     [](Site& s, int i) -> Ref<Element> {
       // The tag needs a space of its own, made first, and is placed on the very point of that
       // space.
       const auto space = s.create->NewSpace(s.level, UV(i * 10.0, 5000));
       return s.create->NewSpaceTag(space, UV(i * 10.0, 5000), s.plan);
     }},
    {"zone", [](Site& s, int) -> Ref<Element> { return s.create->NewZone(s.level, s.phase); }},
    {"space in one zone",
     [](Site& s, int i) -> Ref<Element> {
       // The zone takes a set, so the new space goes in alone; the zone itself grows by one per
       // call.
       const auto spaces = New<Mechanical::SpaceSet>();
       spaces->Insert(s.create->NewSpace(s.level, UV(i * 10.0, 5000)));
       s.zone->AddSpaces(spaces);
       return nullptr;
     }},
    {"room with a number",
     [](Site& s, int i) -> Ref<Element> {
       const auto made = s.create->NewRoom(s.level, UV(i * 10.0, 5000));
       made->set_Number(Site::named("R", i));
       return made;
     }},
    {"construction of one space",
     [](Site& s, int i) -> Ref<Element> {
       // One space holds the constructions, so their names carry i to differ within it.
       if (i == 0) s.one = s.create->NewSpace(s.level, UV(0, 5000));
       as<Mechanical::Space>(s.one)->get_SpaceConstruction()->NewConstruction(Site::named("Timber ", i));
       return nullptr;
     }},
};
