// What belongs together: groups, arrays, assemblies, parts.
#include "benchmarks/series/Site.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/placement/ElementTransformUtils.h"

// Puts walls and doors into groups, arrays, assemblies and parts, and takes them out again. Some
// rows make a small whole of their own on each call; the others build one large whole at i == 0
// and change a single member per call, which shows whether the cost follows the size of the whole.
// Those rows are marked AmongWalls, for which the bench adds as many walls as there will be calls,
// so s.walls[i] stays within range.
const std::vector<Kind> Kinds::groups{
    {"group",
     [](Site& s, int i) -> Ref<Element> {
       return s.create->NewGroup(Site::only(s.create->NewWall(Site::lineAt(i), s.level, false)));
     }},
    {"group of one type",
     [](Site& s, int i) -> Ref<Element> { return s.create->PlaceGroup(Site::placeOf(i), s.group->get_GroupType()); }},
    {"walls that were a group",
     [](Site& s, int i) -> Ref<Element> {
       // The group is dissolved in the call that made it, so what piles up is loose walls and no
       // groups.
       s.create->NewGroup(Site::only(s.create->NewWall(Site::lineAt(i), s.level, false)))->Ungroup();
       return nullptr;
     }},
    {"wall out of one group",
     [](Site& s, int i) -> Ref<Element> {
       // The group starts with all the walls and loses them from the front; the last call deletes
       // its last wall.
       if (i == 0) s.create->NewGroup(s.allWalls());
       s.document->Delete(s.walls[i]->get_Id());
       return nullptr;
     },
     Where::AmongWalls},
    {"last wall out of one group",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) s.create->NewGroup(s.allWalls());
       // Counts from the back: among 100 walls, call 0 deletes number 99 and call 99 number 0.
       // Together with the row before, this shows whether the place of a member in the group
       // matters.
       s.document->Delete(s.walls[s.walls.size() - 1 - std::size_t(i)]->get_Id());
       return nullptr;
     },
     Where::AmongWalls},
    {"door into one group",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) s.create->NewGroup(s.allWalls());
       // The host is a member of the group, so the door comes into a group that exists already.
       s.newDoor(s.walls[i], Site::placeOf(i) + XYZ(4, 0, 0));
       return nullptr;
     },
     Where::AmongWalls},
    {"wall moved in one group",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) s.create->NewGroup(s.allWalls());
       ElementTransformUtils::MoveElement(s.document, s.walls[i]->get_Id(), {0.1, 0, 0});
       return nullptr;
     },
     Where::AmongWalls},
    {"row of walls",
     [](Site& s, int i) -> Ref<Element> {
       const ElementId first = s.create->NewWall(Site::lineAt(i), s.level, false)->get_Id();
       // Three walls with a step of 5 along y. The step leads to the second member, not to the
       // last, so they stand at 0, 5 and 10.
       return LinearArray::Create(s.document, s.view, first, 3, {0, 5, 0}, ArrayAnchorMember::Second);
     }},
    {"assembly",
     [](Site& s, int i) -> Ref<Element> {
       return AssemblyInstance::Create(s.document, {s.create->NewWall(Site::lineAt(i), s.level, false)->get_Id()},
                                       BuiltInCategory::OST_Walls);
     }},
    {"wall into one assembly",
     [](Site& s, int i) -> Ref<Element> {
       // An assembly cannot start empty, so the first wall founds it and the later ones join:
       // after call i it has i + 1 members.
       if (i == 0) s.one = AssemblyInstance::Create(s.document, {s.walls[0]->get_Id()}, BuiltInCategory::OST_Walls);
       else as<AssemblyInstance>(s.one)->AddMemberIds({s.walls[i]->get_Id()});
       return nullptr;
     },
     Where::AmongWalls},
    {"wall out of one assembly",
     [](Site& s, int i) -> Ref<Element> {
       if (i == 0) {
         // One more wall, far from the rest, stays in the assembly throughout, so that it still
         // has a member when the last of s.walls is taken out.
         std::vector<ElementId> all{s.newWall({0, -500, 0}, {9, -500, 0})->get_Id()};
         for (const auto& w : s.walls) all.push_back(w->get_Id());
         s.one = AssemblyInstance::Create(s.document, all, BuiltInCategory::OST_Walls);
       }
       as<AssemblyInstance>(s.one)->RemoveMemberIds({s.walls[i]->get_Id()});
       return nullptr;
     },
     Where::AmongWalls},
    {"wall in parts",
     [](Site& s, int i) -> Ref<Element> {
       const auto wall = s.create->NewWall(Site::lineAt(i), s.level, false);
       PartUtils::CreateParts(s.document, {wall->get_Id()});
       // The wall is returned and not its parts, so later changes meet an element that others are
       // derived from.
       return wall;
     }},

};
