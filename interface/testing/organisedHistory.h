// What people do to a project as a whole: when things stand, in which alternative, on which site and of what; and how
// what they have built is dimensioned and joined.
#pragma once
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/edges/HostedSweep.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/testing/drawnHistory.h"

namespace Vantrel::Tarsil {

// Adds to the drawn history a table of steps that change a project as a whole, from phases,
// options and the site to layers, joins, curtains and parts. Each step has a name and a lambda
// that looks for its own elements when it runs, so steps can follow each other in any order. Many
// return early if there is nothing of the kind they need. Choices come from pick, whose results
// serve as indices and so must lie from 0 to one below its argument. Some steps go through the
// interface, others edit the engine's document directly.
struct OrganisedHistory : DrawnHistory {
  explicit OrganisedHistory(unsigned usualSeed) : DrawnHistory(usualSeed) { known.push_back(&onProject); }

  // Walls come up for two of the four numbers, floors and family instances for one each. The
  // result can be null if the model has none of that kind, so callers test it.
  Ref<Element> anyBuilt() {
    switch (pick(4)) {
      case 0:
        return any<Floor>();
      case 1:
        return any<FamilyInstance>();
      default:
        return any<Wall>();
    }
  }

  // The lambdas hold this object and the base is given the table's address, so a copy of the
  // object would still point to the first one.
  const Steps onProject = {
      {"phase", [&] { eng::AllProjectPhases::add(document->native(), "Phase"); }},
      {"when something is built and torn down",
       [&] {
         const auto e = anyBuilt();
         // Null covers both cases, no element and an element without phases.
         const auto created = e ? e->get_Parameter(BuiltInParameter::PHASE_CREATED) : nullptr;
         if (!created) return;
         if (pick(2)) created->Set(any<Phase>()->get_Id());
         // For one number of three the empty id is set, which takes a demolition back. The two
         // phases are picked apart from each other, so nothing here keeps their order.
         e->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(pick(3) ? any<Phase>()->get_Id() : ElementId());
       }},
      {"design option",
       [&] {
         eng::ADocument& d = document->native();
         const auto* set = d.only<eng::DesignOptionSet>();
         // A set that is already there is used again, so that further options become alternatives
         // within it; only without one is a set added.
         const ElementId option = eng::DesignOption::create(d, set ? set->id() : d.add<eng::DesignOptionSet>()->id(),
                                                            "Option " + std::to_string(pick(1000)));
         for (ElementId id : walls(2)) d.edit(*d.find(id))->designOptionId = option;
       }},
      {"design option in which people work",
       [&] { eng::DesignOption::activate(document->native(), pick(2) ? anyId<eng::DesignOption>() : ElementId()); }},
      {"design option that is the first one",
       [&] {
         eng::ADocument& d = document->native();
         if (const auto* option = d.find<eng::DesignOption>(anyId<eng::DesignOption>()))
           d.edit(d.at<eng::DesignOptionSet>(option->optionSetId))->primaryOptionId = option->id();
       }},
      {"many that are deleted at once",
       [&] {
         // Three walls are asked for, with up to three elements of whatever kind. Nothing sifts
         // the list, so an id may be in it twice, or an element together with one that depends on
         // it.
         Ids ids = walls(3);
         for (int i = pick(4); i > 0; --i) ids.push_back(any());
         document->Delete(ids);
       }},
      {"place on the site",
       [&] {
         const auto location = any<ProjectLocation>();
         if (!location) return;
         if (pick(3) == 0)
           document->set_ActiveProjectLocation(location->Duplicate(String("L" + std::to_string(pick(9)))));
         // Goes to the location that was picked, even when its duplicate has just become the
         // active one.
         location->set_ProjectPosition(spot(), New<ProjectPosition>(pick(100), pick(100), pick(9), pick(6)));
         location->get_SiteLocation()->set_Latitude(pick(3) - 1);
       }},
      {"how rooms are measured",
       [&] {
         const auto options = New<VolumeCalculationOptions>();
         options->set_VolumeComputationEnable(pick(2));
         options->set_RoomAreaBoundaryLocation(Architecture::BoundaryLocationType(pick(4)));
         document->get_Settings()->get_VolumeCalculationSetting()->set_VolumeCalculationOptions(options);
       }},
      {"height of a room",
       [&] {
         // Generic, because rooms and spaces are reached by separate casts but have the same three
         // setters. The base offset is -1, 0 or 1 and the limit offset 0 to 19, so a limit on the
         // room's own level can ask for a top below its bottom.
         const auto change = [&](const auto& room) {
           room->set_UpperLimit(any<Level>());
           room->set_LimitOffset(pick(20));
           room->set_BaseOffset(pick(3) - 1);
         };
         const auto space = any<SpatialElement>();
         if (const auto room = as<Architecture::Room>(space)) change(room);
         if (const auto mechanical = as<Mechanical::Space>(space)) change(mechanical);
       }},
      {"height of a level",
       [&] {
         if (const auto one = any<Level>()) one->set_Elevation(pick(40));
       }},
      {"how a material looks",
       [&] {
         const auto material = any<Material>();
         if (!material) return;
         material->set_Color(anyColor());
         // Both ends are reached, 0 and 100.
         material->set_Transparency(pick(101));
         if (const auto pattern = any<FillPatternElement>()) material->set_CutPattern(pattern);
       }},
      {"category",
       [&] {
         const auto category = anyCategory();
         category->set_LineColor(anyColor());
         // Weights count from 1, so 0 to 15 is moved to 1 to 16.
         category->SetLineWeight(1 + pick(16), GraphicsStyleType::Projection);
         // Null, for one number of three, takes the material away.
         category->set_Material(pick(3) ? any<Material>() : nullptr);
       }},
      {"number and order of layers",
       [&] {
         const auto type = any<WallType>();
         const auto structure = type ? type->GetCompoundStructure() : nullptr;
         if (!structure) return;
         auto layers = structure->GetLayers();
         // A layer that is there already is repeated, so the list must not be empty. The other
         // branch leaves the last layer standing.
         if (pick(2)) layers.push_back(layers[std::size_t(pick(int(layers.size())))]);
         else if (layers.size() > 1) layers.pop_back();
         structure->SetLayers(layers);
         structure->SetNumberOfShellLayers(ShellLayerType(pick(2)), pick(2));
         structure->set_OpeningWrapping(OpeningWrappingCondition(pick(4)));
         type->SetCompoundStructure(structure);
       }},
      {"layers that run together",
       [&] {
         const auto type = any<WallType>();
         const auto structure = type ? type->GetCompoundStructure() : nullptr;
         if (!structure) return;
         const auto segments = structure->GetSegmentIds();
         // Without segments there is no index to pick, and the structure goes back as it was.
         if (!segments.empty())
           structure->MergeRegionsAdjacentToSegment(segments[std::size_t(pick(int(segments.size())))],
                                                    pick(structure->get_LayerCount()));
         type->SetCompoundStructure(structure);
       }},
      {"how walls join",
       [&] {
         const auto wall = any<Wall>();
         const auto place = wall ? as<LocationCurve>(wall->get_Location()) : nullptr;
         if (!place) return;
         const int end = pick(2);
         const auto there = place->get_ElementsAtJoin(end), turned = New<ElementArray>();
         // The same elements in reverse: only their order at the join changes, not who takes part.
         for (int i = there->get_Size() - 1; i >= 0; --i) turned->Append(there->get_Item(i));
         if (pick(2)) place->set_ElementsAtJoin(end, turned);
         else place->set_JoinType(end, JoinType(pick(4)));
       }},
      {"cut that is taken back",
       [&] {
         const auto e = anyBuilt();
         // With null for the element the list is empty. The loop runs over a list of its own, so
         // cuts can be removed on the way.
         for (const ElementId id : e ? SolidSolidCutUtils::GetCuttingSolids(e) : Ids())
           SolidSolidCutUtils::RemoveCutBetweenSolids(document, e, document->get_Element(id));
       }},
      {"profile along an edge",
       [&] {
         const auto sweep = any<HostedSweep>();
         if (!sweep) return;
         if (pick(2)) sweep->HorizontalFlip();
         if (pick(2)) sweep->VerticalFlip();
         // From -0.5 to 0.5 in quarters; a pick of 3 gives 0.25. Flips, offset and angle are set
         // before an edge is looked for, so they change even if no face is found.
         sweep->set_HorizontalOffset(pick(5) * 0.25 - 0.5);
         sweep->set_Angle(pick(4) * 0.3);
         const auto face = faceOf(anyBuilt());
         const auto loop = face ? face->get_EdgeLoops()->get_Item(0) : nullptr;
         if (!loop) return;
         const auto edge = loop->get_Item(pick(loop->get_Size()))->get_Reference();
         // The edge comes from whatever was picked, so the one to remove may be one the sweep does
         // not follow.
         if (pick(3)) sweep->AddSegment(edge);
         else sweep->RemoveSegment(edge);
       }},
      {"segments of a curtain grid",
       [&] {
         const auto line = any<CurtainGridLine>();
         if (!line) return;
         const auto segments = line->get_AllSegmentCurves();
         if (segments->get_IsEmpty()) return;
         const auto one = segments->get_Item(pick(segments->get_Size()));
         // Half of the numbers take the segment out, a quarter put this one in and a quarter put
         // in all.
         if (pick(2)) line->RemoveSegment(one);
         else if (pick(2)) line->AddSegment(one);
         else line->AddAllSegments();
         if (pick(4) == 0) line->set_Lock(pick(2));
       }},
      {"bar of another type",
       [&] {
         const auto bar = any<Mullion>();
         if (!bar) return;
         bar->set_Lock(pick(4) == 0);
         // The lock is read back after it was set, and only a bar that is free gets another type.
         if (!bar->get_Lock()) bar->set_MullionType(any<MullionType>());
       }},
      {"faces of a curtain system",
       [&] {
         const auto system = any<CurtainSystem>();
         const auto face = faceOf(anyBuilt());
         if (!system || !face) return;
         if (pick(2)) system->AddCurtainGrid(face->get_Reference());
         else system->RemoveCurtainGrid(face->get_Reference());
       }},
      {"part as it was first",
       [&] {
         if (const auto part = any<DB::Part>()) part->ResetPartShape();
       }},
      {"what a division divides",
       [&] {
         const auto maker = any<PartMaker>();
         if (!maker) return;
         Ids ids = maker->GetDividedElementIds();
         // Needs at least one wall in the model. The wall may be divided already, and taking the
         // last id away can leave an empty list.
         if (pick(2)) ids.push_back(walls(1)[0]);
         else if (!ids.empty()) ids.pop_back();
         maker->SetDividedElementIds(ids);
       }},
      {"members of an assembly, all anew",
       [&] {
         // Replaces the whole list, so earlier members that are not among these walls drop out.
         if (const auto assembly = any<AssemblyInstance>()) assembly->SetMemberIds(walls(3));
       }},
      {"floors of a mass",
       [&] {
         const auto instance = any<FamilyInstance>();
         if (!instance) return;
         // Each level has an even chance to go, so a mass may keep all of its floors, some or
         // none.
         for (const ElementId level : MassInstanceUtils::GetMassLevelIds(document, instance->get_Id()))
           if (pick(2)) MassInstanceUtils::RemoveMassLevelDataFromMassInstance(document, instance->get_Id(), level);
       }},
      {"points of the ground",
       [&] {
         if (const auto ground = any<TopographySurface>()) ground->AddPoints({spot() + XYZ(1, 2, pick(5)), spot()});
       }},
      {"direction in which a floor carries",
       [&] {
         // Whole radians from 0 to 6, which stays just below a full turn.
         if (const auto floor = any<Floor>()) floor->set_SpanDirectionAngle(pick(7));
       }},
  };
};

}  // namespace Vantrel::Tarsil
