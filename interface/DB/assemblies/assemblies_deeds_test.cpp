// What can be done to assemblies, and to the parts into which elements are divided.
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/parts/Part.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Runs 9 along x from the given point, long enough for the door that is set in at 4.
static Ref<Wall> newShortWall(Doer& d, const XYZ& at) {
  return d.create()->NewWall(Line::get_Bound(at, at + XYZ(9, 0, 0)), d.one<Level>(), false);
}

// Lays out one plot with what the deeds below look for: an assembly with a door and a section, a
// loose wall, and a wall divided into parts.
static void addAssemblies(Doer& d) {
  // All places are counted from here. The walls lie at y 5, 10, 15 and 20, so they stay apart from
  // each other.
  const XYZ at = d.plot();
  const auto wall = newShortWall(d, at + XYZ(0, 5, 0)), beside = newShortWall(d, at + XYZ(0, 10, 0));
  const auto door = d.create()->NewFamilyInstance(at + XYZ(4, 5, 0), d.oneOf(BuiltInCategory::OST_Doors), wall,
                                                  Structure::StructuralType::NonStructural);
  // The door joins the assembly together with the wall that holds it, and the second wall makes a
  // further member that can be taken out.
  const auto assembly = AssemblyInstance::Create(d.document, {wall->get_Id(), beside->get_Id(), door->get_Id()},
                                                 BuiltInCategory::OST_Walls);
  AssemblyViewUtils::CreateDetailSection(d.document, assembly->get_Id(), AssemblyDetailViewOrientation::DetailSectionB);
  // This wall stays out of the assembly and is not divided.
  newShortWall(d, at + XYZ(0, 15, 0));
  const auto divided = newShortWall(d, at + XYZ(0, 20, 0));
  PartUtils::CreateParts(d.document, {divided->get_Id()});
  // The parts have to be there before one can be picked and one of its faces moved.
  d.document->Regenerate();
  const auto part = d.one<Part>();
  part->SetFaceOffset(d.faceOf(part), 0.2);
  // Derives the height from the plot, so that plots at different places get levels at different
  // heights. A plot at (200, 300) gives 5 + 0.2 + 0.003 = 5.203.
  const auto level = d.newStorey(5 + at.get_X() / 1000 + at.get_Y() / 100'000);  // that cuts through them
  // Collects the parts anew rather than using the one picked above, so that the level cuts what
  // belongs to this wall.
  const auto parts = PartUtils::GetAssociatedParts(d.document, divided->get_Id(), true, true);
  PartUtils::DivideParts(d.document, parts, {level->get_Id()}, {}, {});
}

// Each entry joins a name to one action. The actions keep nothing between them and ask the Doer
// for their subjects every time, so they do not depend on the order of the table.
static const Deed toAssemblies[] = {
    {"AssemblyInstance.Create",
     [](Doer& d) { AssemblyInstance::Create(d.document, d.several<Wall>(), BuiltInCategory::OST_Walls); }},
    SETS(AssemblyInstance, AssemblyTypeName, d.name()),
    SETS(AssemblyInstance, NamingCategoryId, d.oneOf({BuiltInCategory::OST_Walls, BuiltInCategory::OST_Doors})),
    {"AssemblyInstance.AddMemberIds",
     [](Doer& d) {
       const auto assembly = d.one<AssemblyInstance>();
       assembly->AddMemberIds(d.several<Wall>());
     }},
    {"AssemblyInstance.RemoveMemberIds",
     [](Doer& d) {
       const auto assembly = d.one<AssemblyInstance>();
       // Takes the first member, whichever it is. The access by at throws if there were none.
       assembly->RemoveMemberIds({assembly->GetMemberIds().at(0)});
     }},
    {"AssemblyInstance.SetMemberIds",
     [](Doer& d) {
       const auto assembly = d.one<AssemblyInstance>();
       assembly->SetMemberIds(d.several<Wall>());
     }},
    {"AssemblyInstance.PlaceInstance",
     [](Doer& d) {
       const auto type = d.one<AssemblyType>();
       // Starts from a type and not from an assembly, since the type is what gets placed again.
       AssemblyInstance::PlaceInstance(d.document, type->get_Id(), d.point());
     }},
    {"AssemblyViewUtils.CreatePartList",
     [](Doer& d) { AssemblyViewUtils::CreatePartList(d.document, d.one<AssemblyInstance>()->get_Id()); }},
    {"AssemblyViewUtils.CreateDetailSection",
     [](Doer& d) {
       AssemblyViewUtils::CreateDetailSection(d.document, d.one<AssemblyInstance>()->get_Id(),
                                              AssemblyDetailViewOrientation::DetailSectionA);
     }},
    {"AssemblyInstance.Disassemble", [](Doer& d) { d.one<AssemblyInstance>()->Disassemble(); }},
    {"PartUtils.CreateParts", [](Doer& d) { PartUtils::CreateParts(d.document, d.several<Wall>()); }},
    {"PartUtils.DivideParts",
     [](Doer& d) {
       const auto part = d.one<Part>();
       PartUtils::DivideParts(d.document, {part->get_Id()}, {d.one<Level>()->get_Id()}, {}, {});
     }},
    {"PartMaker.SetDividedElementIds",
     [](Doer& d) {
       const auto maker = d.one<PartMaker>();
       auto ids = maker->GetDividedElementIds();
       // Shortens a list of several and lengthens a list of one, so the ids change either way and
       // shortening never empties them. From two ids it leaves the first; from one it makes two by
       // adding a part.
       if (ids.size() > 1) ids.pop_back();
       else ids.push_back(d.one<Part>()->get_Id());
       maker->SetDividedElementIds(ids);
     }},
    {"PartUtils.SetOffsetForIntersectingReference",
     [](Doer& d) {
       const auto maker = d.one<PartMaker>();
       const auto level = d.one<Level>();
       // The range includes negative numbers, so the cut can shift to either side of the level.
       PartUtils::SetOffsetForIntersectingReference(maker, level->get_Id(), d.number(-1, 1));
     }},
    {"Part.SetFaceOffset",
     [](Doer& d) {
       const auto part = d.one<Part>();
       // The face has to come from the same part that is changed, which is why the part is picked
       // once and kept.
       const auto face = d.faceOf(part);
       part->SetFaceOffset(face, d.number(-0.2, 1));
     }},
    {"Part.ResetPartShape", [](Doer& d) { d.one<Part>()->ResetPartShape(); }},
};
// Hands the layout and the table over while static objects are being set up. It stands below the
// table because objects in one source file are initialized from top to bottom.
static const Subject assemblies("Assemblies", addAssemblies, toAssemblies);
