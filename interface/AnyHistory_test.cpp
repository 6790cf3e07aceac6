// Whatever add-ins do to a model: an operation works or says why not, and undo, redo and the file keep every state.
#include <gtest/gtest.h>
#include "engine/application/ApplicationOptions.h"
#include "engine/dividedSurfaces/DividedSurface.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/documentFile/rows.h"
#include "engine/files/xml.h"
#include "engine/footings/ContFooting.h"
#include "engine/links/TxlLink.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/points/CurveByPoints.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/WallSweep.h"
#include "engine/worksets/worksets.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/dividedSurfaces/DividedSurface.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/links/TarsilLinkType.h"
#include "interface/DB/masses/MassInstanceUtils.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/parts/Part.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/storage/Entity.h"
#include "interface/DB/storage/Schema.h"
#include "interface/DB/units/ProjectUnit.h"
#include "interface/DB/views/View.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/braceFamily.h"
#include "interface/testing/fanFamily.h"
#include "interface/testing/organisedHistory.h"
#include "interface/testing/railFamily.h"
#include "interface/testing/randomHistory.h"
#include "runtime/storage/Archive.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Adds steps on a whole building model to the organised histories. Definitions and families are
// made once while the fixture is built, walls follow in SetUp, and the steps then draw from what
// the model holds at that moment. A step may find no fitting element, and then it returns or
// passes null on. The model is whichever document points to, so steps must ask for it anew at each
// call.
struct AnyHistory : OrganisedHistory {
  // By now all members below are initialised, also operations, of which the list gets the address.
  AnyHistory() : OrganisedHistory(4) { known.push_back(&operations); }  // others find more
  // A record with one list of points. Because the field is declared as a length, the step that
  // fills it has to name a unit.
  const Ref<ExtensibleStorage::Schema> schema = [] {
    const auto b = New<ExtensibleStorage::SchemaBuilder>(Guid("0d6f5be3-94a7-4e0c-8c35-6f3a2f5d1c77"));
    b->SetSchemaName("Places")->AddArrayField("Places", typeOf<XYZ>())->SetUnitType(UnitType::UT_Length);
    return b->Finish();
  }();
  // Defined once and kept outside the bindings, so the step below can bind, bind again and unbind
  // the same definition.
  const Ref<Definition> shared = newSharedParameter("Maker");
  // A component with two points, 4 apart. The members are initialised in this order, and changed
  // and host are ready because they come from the base.
  const Ref<FamilySymbol> rail = changed([&] { return RailFamily(host, {{0, 0, 0}, {4, 0, 0}}).load(document); });
  const Ref<FamilySymbol> fan = changed([&] {
    const auto drawn = FanFamily(host, BuiltInCategory::OST_MechanicalEquipment).document;
    // The family is drawn in a document of its own; what is kept is its first symbol in the model
    // it was loaded into.
    return *drawn->LoadFamily(document)->get_Symbols()->begin();
  });
  const Ref<FamilySymbol> mass = newBox(BuiltInCategory::OST_Mass, true, {10, 15, 0}, 30);
  // The end of -0.4 lies against the normal (0, 0, 1) of the plane it is drawn on, so this hole
  // goes below that plane while the box above rises 30.
  const Ref<FamilySymbol> niche = newBox(BuiltInCategory::OST_GenericModel, false, {2, 3, 0}, -0.4);
  // Draws a rectangle in a new family document, extrudes it to end and loads the result. It is
  // called while members are still being initialised, so it may use nothing but the base's
  // members.
  Ref<FamilySymbol> newBox(BuiltInCategory category, bool isSolid, const XYZ& corner, double end) {
    return changed([&] {
      eng::ADocument& drawn = host.newDocument();
      // This transaction belongs to the new family. It is committed before LoadFamily takes the
      // family over.
      eng::Transaction t(drawn, "New family");
      t.start();
      eng::addFamilyContent(drawn, category);
      // There are two names, one for solids and one for holes. A second solid box would carry the
      // name of the first, so it would need another one.
      drawn.edit(*eng::getOwnerFamily(drawn))->name = isSolid ? "Box" : "Hole";
      const auto loops = New<CurveArrArray>();
      loops->Append(rectangle({0, 0, 0}, corner));
      const auto draws = Document::of(drawn)->get_FamilyCreate();
      draws->NewExtrusion(isSolid, loops, draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), end);
      t.commit();
      return *Document::of(drawn)->LoadFamily(document)->get_Symbols()->begin();
    });
  }
  void SetUp() override {  // so that there is something to begin with
    changed([&] {
      newBraceFamily(host)->LoadFamily(document);
      // Four walls that close a rectangle of 20 by 15, so there is an enclosed space from the
      // start.
      for (const Ref<Curve>& side : rectangle({5, 5, 0}, {25, 20, 0}))
        document->get_Create()->NewWall(side, level, false);
    });
  }
  // The symbols above were got from the first document. When two people work, document changes
  // between two models, so the type is looked up there by its id.
  template<class P> Ref<P> here(const Ref<P>& type) {  // in the model of whoever works now
    return as<P>(document->get_Element(type->get_Id()));
  }
  // Picks one of the placed fans, then one of its connectors. Null when no fan has been placed.
  Ref<Connector> anyConnector() {
    const auto all = document->native().users<&eng::Element::typeId>(fan->get_Id());
    if (all.empty()) return nullptr;
    const auto owner = wrap<FamilyInstance>(all[std::size_t(pick(int(all.size())))]);
    auto connector = owner->get_MEPModel()->get_ConnectorManager()->get_Connectors()->begin();
    // Goes on by 0 to 3, so the fan must have at least four connectors; fewer would run past the
    // end.
    for (int skipped = pick(4); skipped > 0; --skipped) ++connector;
    return *connector;
  }
  // Null: it fills a cell of a curtain grid, and stands where that does.
  static Ref<LocationCurve> placeOf(const Ref<Wall>& wall) {
    return wall ? as<LocationCurve>(wall->get_Location()) : nullptr;
  }
  Ref<CurtainGrid> anyGrid() {  // of a wall or a roof; null: that has none
    // When a wall is found and the draw says so, its answer counts even if it has no grid; roofs
    // are not tried after that.
    if (const auto wall = any<Wall>(); wall && pick(2)) return wall->get_CurtainGrid();
    const auto roof = any<FootPrintRoof>();
    const auto grids = roof ? roof->get_CurtainGrids() : nullptr;
    return grids ? New<CurtainGrid>(roof, pick(grids->get_Size())) : nullptr;
  }

  // Goes by the users of the mass symbol, since other placed families are of the same class.
  Ref<Element> anyMass() {
    const auto all = document->native().users<&eng::Element::typeId>(mass->get_Id());
    return all.empty() ? nullptr : wrap<Element>(all[std::size_t(pick(int(all.size())))]);
  }
  // An XML file in which all numbers are some, each thing has a name of its own, and what is named is there.
  static void expectWhole(const std::string& path) {
    // ids holds the names that are given, named those that are referred to. They are compared
    // after reading, as a reference may come before the thing it names.
    std::set<std::string> ids, named;
    eng::readXml(
        path,
        [&](const std::string&, const eng::XmlAttributes& attributes) {
          for (const auto& [name, value] : attributes) {
            if (name.ends_with("IdRef")) named.insert(value);
            // insert says in second whether the value was new, so an id that comes twice fails
            // here.
            EXPECT_TRUE(name != "id" || ids.insert(value).second) << value;
          }
        },
        [&](const std::string& name, const std::string& text) {
          // Numbers that are none are written as nan or inf, perhaps with a sign, hence the look
          // at the end of the text. A Name is free text and may end like that.
          EXPECT_TRUE(name == "Name" || !(text.ends_with("nan") || text.ends_with("inf"))) << name;
        });
    for (const std::string& id : named) EXPECT_TRUE(ids.contains(id)) << id;
  }

  // The steps share no state but the model, the files in folder and the members above, so they can
  // follow each other in any order. A lambda captures the fixture and reads document when it runs.
  const Steps operations = {
      {"wall", [&] { document->get_Create()->NewWall(curve(), any<Level>(), pick(2)); }},
      {"floor", [&] { document->get_Create()->NewFloor(outline(), nullptr, any<Level>(), pick(2)); }},
      {"roof",
       [&] {
         const auto lines = New<ModelCurveArray>();
         // The array goes in empty and comes back with the model lines of the outline, by which
         // the slopes are set.
         const auto roof = document->get_Create()->NewFootPrintRoof(outline(), any<Level>(), any<RoofType>(), lines);
         for (const Ref<ModelCurve>& line : *lines)
           if (pick(4)) roof->set_DefinesSlope(line, true);
       }},
      {"eave",
       [&] {
         const auto roof = any<FootPrintRoof>();
         if (!roof) return;
         const auto loops = roof->GetProfiles();
         const auto line = loops->get_Item(0)->get_Item(pick(loops->get_Item(0)->get_Size()));
         // The line is made to define a slope first, as the angle below is that of a sloping edge.
         roof->set_DefinesSlope(line, true);
         // From 0.2 to 1.1 in tenths.
         roof->set_SlopeAngle(line, 0.2 + pick(10) * 0.1);
         roof->set_Offset(line, pick(3));
         roof->set_EaveCuts(pick(2) ? EaveCutterType::TwoCutPlumb : EaveCutterType::PlumbCut);
         roof->set_Overhang(line, pick(3));
       }},
      {"opening",
       [&] {
         // Drawn in any case, but needed in one of the three ways below. With a wall at hand half
         // of the steps open that, a quarter the slab, and a quarter cut a shaft between two
         // levels, which may be the same one.
         const auto slab = pick(2) ? Ref<Element>(any<Floor>()) : Ref<Element>(any<RoofBase>());
         if (const auto wall = any<Wall>(); wall && pick(2))
           document->get_Create()->NewOpening(wall, spot() + XYZ(0, 0, 1), spot() + XYZ(0, 0, 4));
         else if (pick(2)) document->get_Create()->NewOpening(slab, outline(), pick(2));
         else document->get_Create()->NewOpening(any<Level>(), any<Level>(), outline());
       }},
      {"fold a floor",
       [&] {
         const auto floor = any<Floor>();
         const auto editor = floor ? floor->get_SlabShapeEditor() : nullptr;
         if (!editor) return;
         editor->DrawPoint(spot() + XYZ(1, 1, 0));
         // Read after the point was drawn, so the new one can be among those picked.
         const auto points = editor->get_SlabShapeVertices();
         // Both draws may give the same vertex, and then the split line has no length.
         const auto one = points->get_Item(pick(points->get_Size())), two = points->get_Item(pick(points->get_Size()));
         editor->ModifySubElement(one, pick(5) * 0.25);
         editor->DrawSplitLine(one, two);
         if (pick(5) == 0) editor->ResetSlabShape();
       }},
      {"edge of a floor or roof",
       [&] {
         const auto host = pick(2) ? Ref<Element>(any<Floor>()) : Ref<Element>(any<RoofBase>());
         if (!host) return;
         const auto options = New<Options>();
         // The step needs the reference of an edge, so the geometry is asked for together with
         // references.
         options->set_ComputeReferences(true);
         const auto shape = host->get_Geometry(options);
         const auto solid = shape && !shape->get_Objects()->get_IsEmpty() ? as<Solid>(shape->get_Objects()->get_Item(0))
                                                                          : nullptr;
         if (!solid || solid->get_Edges()->get_IsEmpty()) return;  // others have cut all of it away
         const auto edges = solid->get_Edges();
         const auto edge = edges->get_Item(pick(edges->get_Size()))->get_Reference();
         // The same kind of edge serves both: a floor gets a slab edge and a roof a gutter.
         if (as<Floor>(host)) document->get_Create()->NewSlabEdge(nullptr, edge);
         else document->get_Create()->NewGutter(nullptr, edge);
       }},
      {"cut",
       [&] {
         const auto other = pick(2) ? Ref<Element>(any<Floor>()) : Ref<Element>(any<RoofBase>());
         // Each side is drawn on its own, so either may cut the other, and in half of the draws an
         // element is to cut itself.
         if (const auto wall = any<Wall>(); wall && other)
           SolidSolidCutUtils::AddCutBetweenSolids(document, pick(2) ? wall : other, pick(2) ? wall : other);
       }},
      {"split the faces of a cutter",
       [&] {
         const auto wall = any<Wall>();
         // Without a wall the list is empty and the loop does nothing.
         for (ElementId id : wall ? SolidSolidCutUtils::GetCuttingSolids(wall) : Ids())
           SolidSolidCutUtils::SplitFacesOfCuttingSolid(wall, document->get_Element(id), pick(2));
       }},
      {"parts", [&] { PartUtils::CreateParts(document, walls(2)); }},
      {"parts of a slab",
       [&] {
         if (const auto floor = any<Floor>()) PartUtils::CreateParts(document, {floor->get_Id()});
       }},
      {"divide a part",
       [&] {
         const auto part = any<DB::Part>();
         if (!part) return;
         // This does not end the step: a part that was divided by a curve is then divided by
         // datums as well, although it already has parts of its own.
         if (const auto plane = any<SketchPlane>(); plane && pick(3) == 0)
           PartUtils::DivideParts(document, {part->get_Id()}, {}, {curve()}, plane->get_Id());
         // Holds a level and a grid where there are any; it may stay empty.
         Ids planes;
         for (const Ref<Element>& datum : {Ref<Element>(any<Level>()), Ref<Element>(any<Grid>())})
           if (datum) planes.push_back(datum->get_Id());
         PartUtils::DivideParts(document, {part->get_Id()}, planes, {}, {});
       }},
      {"offset a face of a part",
       [&] {
         const auto part = any<DB::Part>();
         const auto shape = part ? part->get_Geometry(New<Options>()) : nullptr;
         if (!shape || shape->get_Objects()->get_IsEmpty()) return;
         const auto faces = as<Solid>(shape->get_Objects()->get_Item(0))->get_Faces();
         // From -1 to 1 in quarters, so the face moves inwards, outwards or not at all.
         if (!faces->get_IsEmpty()) part->SetFaceOffset(faces->get_Item(pick(faces->get_Size())), pick(9) * 0.25 - 1);
       }},
      {"assembly", [&] { AssemblyInstance::Create(document, walls(3), BuiltInCategory::OST_Walls); }},
      {"members of an assembly",
       [&] {
         const auto assembly = any<AssemblyInstance>();
         if (!assembly) return;
         if (pick(2)) assembly->AddMemberIds(walls(2));
         else assembly->RemoveMemberIds({assembly->GetMemberIds().at(0)});
       }},
      {"place an assembly",
       [&] {
         if (const auto type = any<AssemblyType>()) AssemblyInstance::PlaceInstance(document, type->get_Id(), spot());
       }},
      {"disassemble",
       [&] {
         if (const auto assembly = any<AssemblyInstance>()) assembly->Disassemble();
       }},
      {"list the parts of an assembly",
       [&] {
         if (const auto assembly = any<AssemblyInstance>())
           AssemblyViewUtils::CreateMaterialTakeoff(document, assembly->get_Id());
       }},
      {"another level",
       [&] {
         using enum BuiltInParameter;
         // Each kind keeps its level in a parameter of its own, hence the pairs. An element of
         // every kind is drawn before one pair is chosen, so the chosen one may be null although
         // others were found.
         const std::pair<Ref<Element>, BuiltInParameter> all[]{{any<Wall>(), WALL_BASE_CONSTRAINT},
                                                               {any<Floor>(), LEVEL_PARAM},
                                                               {any<RoofBase>(), ROOF_BASE_LEVEL_PARAM},
                                                               {any<FamilyInstance>(), FAMILY_LEVEL_PARAM}};
         const auto& [element, parameter] = all[pick(4)];
         const auto level = any<Level>();
         // Null also when the element has no such parameter.
         const auto value = element && level ? element->get_Parameter(parameter) : nullptr;
         if (value) value->Set(level->get_Id());
       }},
      {"footing",
       [&] {
         if (const auto wall = any<Wall>()) document->get_Create()->NewFoundationWall(any<ContFootingType>(), wall);
       }},
      {"lines of a curtain wall",
       [&] {
         const auto wall = any<Wall>();
         // A wall without a location curve is left out before its grid is asked for, because the
         // lines below are placed along that curve.
         const auto grid = placeOf(wall) ? wall->get_CurtainGrid() : nullptr;
         if (!grid) return;
         const auto curve = placeOf(wall)->get_Curve();
         // Places along the wall run from 0 to 8/9 of its length and heights from 0 to 8, so a
         // line can come to lie on the very edge or above the wall.
         const auto line = grid->AddGridLine(pick(2), curve->Evaluate(pick(9) / 9.0, true) + XYZ(0, 0, pick(9)),
                                             pick(2));
         if (pick(2)) line->RemoveSegment(line->get_AllSegmentCurves()->get_Item(0));
         if (pick(2)) line->Move(spot() - spot());
       }},
      {"fan",
       [&] {
         document->get_Create()->NewFamilyInstance(spot(), here(fan), any<Level>(),
                                                   Structure::StructuralType::NonStructural);
       }},
      {"joint",
       [&] {
         // Both may be the same connector or belong to one fan; connecting them is tried all the
         // same.
         const auto from = anyConnector(), to = anyConnector();
         if (!from || !to) return;
         // Joins what is apart and parts what is joined, so the same pair can go back and forth.
         if (from->IsConnectedTo(to)) from->DisconnectFrom(to);
         else from->ConnectTo(to);
       }},
      {"what fills a cell of a curtain grid",
       [&] {
         const auto grid = anyGrid();
         if (!grid) return;
         // One more than there are panels: with four of them the draw is 0 to 4, and 4 changes
         // none.
         int before = pick(1 + grid->get_NumPanels());
         for (const Ref<Element>& panel : grid->get_Panels())
           if (before-- == 0)
             grid->ChangePanelType(panel,
                                   pick(2) ? Ref<ElementType>(any<WallType>()) : Ref<ElementType>(here(doorType)));
       }},
      {"layout of a curtain grid",
       [&] {
         const auto grid = anyGrid();
         if (!grid) return;
         // Starts at 1, so the value 0 of the enumeration is left out.
         grid->set_Grid2Justification(CurtainGridAlignType(1 + pick(3)));
         grid->set_Grid1Offset(pick(5) - 2);
         // Turned in a third of the steps, by 0, 0.1 or 0.2.
         if (pick(3) == 0) grid->set_Grid2Angle(pick(3) * 0.1);
       }},
      {"door",
       [&] {
         if (const auto wall = any<Wall>(); placeOf(wall))  // also at its ends, where it stands half outside
           document->get_Create()->NewFamilyInstance(placeOf(wall)->get_Curve()->Evaluate(pick(5) / 4.0, true),
                                                     here(doorType), wall, Structure::StructuralType::NonStructural);
       }},
      {"point on a wall",
       [&] {
         eng::ADocument& model = document->native();
         // Goes through the engine, because the call for a new reference point that families use
         // belongs to their own factory. create gives an id, which is found and wrapped for stand.
         const auto point = wrap<ReferencePoint>(
             model.find(eng::ReferencePoint::create(model, {eng::geo::toVec(spot())})));
         if (const auto wall = any<Wall>()) stand(point, wall);
       }},
      {"curve through points",
       [&] {
         const auto a = any<ReferencePoint>(), b = any<ReferencePoint>();
         // Both may be the same point, and the curve then has no length.
         if (a && b) eng::CurveByPoints::create(document->native(), {a->get_Id(), b->get_Id()});
       }},
      {"adaptive component",
       [&] {
         const auto made = AdaptiveComponentInstanceUtils::CreateAdaptiveComponentInstance(document, here(rail));
         // The component is placed first, and its points are moved afterwards. Half of them are
         // then put on a wall, if there is one.
         for (const ElementId id : AdaptiveComponentInstanceUtils::GetInstancePointElementRefIds(made)) {
           const auto point = as<ReferencePoint>(document->get_Element(id));
           point->set_Position(spot());
           if (const auto wall = any<Wall>(); wall && pick(2)) stand(point, wall);
         }
       }},
      {"room",
       [&] {
         // Whole numbers from 0 to 39 in both directions: inside the walls, outside them or right
         // on one.
         const UV at(pick(40), pick(40));
         if (pick(2)) document->get_Create()->NewRoom(any<Level>(), at);
         else document->get_Create()->NewSpace(any<Level>(), at);
         if (pick(3) == 0) document->get_Create()->NewRooms(any<Level>());
         // Spaces are spatial elements too; the cast turns them into null, so just rooms are
         // unplaced.
         if (const auto room = as<Architecture::Room>(any<SpatialElement>()); room && pick(3) == 0) room->Unplace();
       }},
      {"move", [&] { ElementTransformUtils::MoveElements(document, walls(3), spot() - spot()); }},
      {"rotate",
       [&] {
         // Turns by a multiple of 30 degrees, from 0 to 330, around an upright line.
         ElementTransformUtils::RotateElements(document, walls(3), Line::get_Unbound(spot(), XYZ(0, 0, 1)),
                                               pick(12) * std::numbers::pi / 6);
       }},
      {"mirror",
       [&] { ElementTransformUtils::MirrorElements(document, walls(3), New<Plane>(XYZ(pick(3), 1, 0), spot())); }},
      {"copy", [&] { ElementTransformUtils::CopyElements(document, walls(3), spot() - spot()); }},
      {"array", [&] { document->Array(walls(2), 2 + pick(3), pick(2), spot() - spot()); }},
      {"group",
       [&] {
         const auto set = New<ElementSet>();
         for (ElementId id : walls(3)) set->Insert(document->get_Element(id));
         document->get_Create()->NewGroup(set);
       }},
      {"place a group",
       [&] {
         if (const auto type = any<GroupType>()) document->get_Create()->PlaceGroup(spot(), type);
       }},
      {"ungroup",
       [&] {
         if (const auto group = any<Group>()) group->Ungroup();
       }},
      {"grid", [&] { document->get_Create()->NewGrid(Line::get_Bound(spot(), spot())); }},
      {"level", [&] { document->get_Create()->NewLevel(pick(40)); }},
      {"new type",
       [&] {
         if (const auto type = any<WallType>()) type->Duplicate(String("T" + std::to_string(pick(1000))));
       }},
      {"layers",
       [&] {
         const auto type = any<WallType>();
         if (!type) return;
         const auto structure = type->GetCompoundStructure();
         if (!structure) return;  // of a curtain wall
         // Widths go from 0.1 to 1.0. The structure is changed here first, and handed back to the
         // type at the end with all changes at once.
         structure->SetLayerWidth(pick(structure->get_LayerCount()), 0.1 + pick(10) * 0.1);
         structure->set_EndCap(EndCapCondition(pick(4)));
         structure->set_OpeningWrapping(OpeningWrappingCondition(pick(4)));
         type->SetCompoundStructure(structure);
       }},
      {"curve",
       [&] {
         if (const auto place = placeOf(any<Wall>())) place->set_Curve(curve());
       }},
      {"record",
       [&] {
         const auto record = New<ExtensibleStorage::Entity>(schema);
         // The round brackets make a list of 0 to 3 equal points, so an empty list is stored too.
         // The unit belongs to the length that the schema asks for.
         record->Set("Places", std::vector<XYZ>(pick(4), spot()), DisplayUnitType::DUT_METERS);
         document->get_Element(any())->SetEntity(record);
       }},
      {"a group's type",
       [&] {
         const auto group = any<Group>();
         const auto type = any<GroupType>();
         // The type may come from a group with other members, or be the one the group already has.
         if (group && type) group->set_GroupType(type);
       }},
      {"members of an array",
       [&] {
         // An existing array gets 2 to 5 members, which may be more or fewer than before. Without
         // one, an array is made, so the next draw of this step can find it.
         const auto array = any<LinearArray>();
         if (array) array->set_NumMembers(2 + pick(4));
         else LinearArray::Create(document, any<View>(), walls(2), 2 + pick(3), spot(), ArrayAnchorMember(pick(2)));
       }},
      {"dimension that holds",
       [&] {
         const auto references = New<ReferenceArray>();
         // One to four draws, and each may find nothing, so the dimension is also tried with too
         // few references or the same one twice.
         for (int i = pick(4); i >= 0; --i)
           if (const Ref<Element> e = pick(2) ? Ref<Element>(any<Grid>()) : any<Wall>())
             references->Append(New<Reference>(e));
         const XYZ at = spot(), along = pick(2) ? XYZ(1, 0, 0) : XYZ(0, 1, 0);
         const auto d = document->get_Create()->NewDimension(any<View>(), Line::get_Bound(at, at + along), references);
         if (!d) return;
         // Between two references there is one distance and no segments, so the dimension as a
         // whole is locked. With more, either all segments are made equal or the first is locked.
         if (d->get_NumberOfSegments() == 0) d->set_IsLocked(true);
         else if (pick(2)) d->set_AreSegmentsEqual(true);
         else d->get_Segments()->get_Item(0)->set_IsLocked(true);
       }},
      {"material of a layer",
       [&] {
         const auto type = any<WallType>();
         if (!type) return;
         const auto structure = type->GetCompoundStructure();
         if (!structure) return;  // of a curtain wall
         const auto name = String("M" + std::to_string(pick(20)));
         // One of twenty names, so a material with this name may be there already. Index 0 is
         // there in every structure that has a layer.
         structure->SetMaterialId(0, document->get_Settings()->get_Materials()->AddWood(name)->get_Id());
         type->SetCompoundStructure(structure);
       }},
      {"subcategory",
       [&] {
         const auto all = document->get_Settings()->get_Categories();
         all->NewSubcategory(all->get_Item("Walls"), String("S" + std::to_string(pick(20))));
       }},
      {"bind a shared parameter",
       [&] {
         const auto bindings = document->get_ParameterBindings();
         // A removal that worked ends the step. When the parameter was not bound, Remove answers
         // false and the step goes on to bind it.
         if (pick(2) && bindings->Remove(shared)) return;
         const auto categories = New<CategorySet>();
         for (const BuiltInCategory c : {BuiltInCategory::OST_Walls, BuiltInCategory::OST_Doors})
           if (pick(3)) categories->Insert(document->get_Settings()->get_Categories()->get_Item(c));
         const Ref<Binding> binding = pick(2) ? Ref<Binding>(New<InstanceBinding>(categories))
                                              : New<TypeBinding>(categories);
         // Insert is for a definition that is not bound yet and ReInsert for one that is, so this
         // is asked first.
         bindings->Contains(shared) ? bindings->ReInsert(shared, binding) : bindings->Insert(shared, binding);
       }},
      {"units",
       [&] {
         const auto length = first<ProjectUnit>()->get_FormatOptions(UnitType::UT_Length);
         length->set_Units(pick(2) ? DUT_METERS : DUT_DECIMAL_INCHES);
       }},
      {"wall with an outline",
       [&] {
         // Builds an upright outline with a gable: for up = 10 the sides end at 10 and the peak in
         // the middle at 15.
         const XYZ a = spot(), b = spot(), up(0, 0, 5 + pick(3) * 5);
         document->get_Create()->NewWall(polygon({a, b, b + up, (a + b) / 2 + up * 1.5, a + up}), pick(2));
       }},
      {"sides and ends of a wall",
       [&] {
         const auto wall = any<Wall>();
         if (!wall) return;
         // Half of the steps flip the wall, a third forbid the joint at one end and a sixth allow
         // it again.
         if (pick(2)) wall->flip();
         else if (pick(3)) WallUtils::DisallowWallJoinAtEnd(wall, pick(2));
         else WallUtils::AllowWallJoinAtEnd(wall, pick(2));
       }},
      {"moulding or groove",
       [&] {
         const auto info = New<WallSweepInfo>(WallSweepType::Sweep, pick(2));
         info->set_Distance(pick(9));
         // -0.1, 0 or 0.1, to either side of the wall's face or right at it.
         info->set_WallOffset(pick(3) * 0.1 - 0.1);
         if (const auto wall = any<Wall>()) WallSweep::Create(wall, anyId<eng::WallSweepAttr>(), info);
       }},
      {"bars of a curtain grid",
       [&] {
         const auto grid = anyGrid();
         if (!grid) return;
         // Bars are added along one direction of the grid in a step, on about half of its lines.
         for (const Ref<Element>& line : pick(2) ? grid->get_UGridLines() : grid->get_VGridLines()) {
           const auto segments = as<CurtainGridLine>(line)->get_ExistingSegmentCurves();
           // Where segments were removed before, a line can be left with none, and there is
           // nothing to pick.
           if (!segments->get_IsEmpty() && pick(2))
             as<CurtainGridLine>(line)->AddMullions(segments->get_Item(pick(segments->get_Size())), any<MullionType>(),
                                                    pick(2));
         }
         // The bars are read after the loop above, so those that it just made can be joined or
         // broken, too.
         for (const Ref<Element>& bar : grid->get_Mullions())
           if (pick(3) == 0) pick(2) ? as<Mullion>(bar)->JoinMullion() : as<Mullion>(bar)->BreakMullion();
       }},
      {"curtain system",
       [&] {
         const auto faces = New<FaceArray>();
         // Without a mass or a face the array stays empty, and the system is asked for with no
         // faces.
         if (const auto face = faceOf(anyMass())) faces->Append(face);
         document->get_Create()->NewCurtainSystem(faces, any<CurtainSystemType>());
       }},
      {"wall on a face",
       [&] {
         if (const auto face = faceOf(pick(2) ? anyMass() : any<Wall>()))
           FaceWall::Create(document, anyId<eng::WallType>(), WallLocationLine(pick(6)), face->get_Reference());
       }},
      {"roof that is drawn out",
       [&] {
         const XYZ a = spot(), b = spot();
         // The plane stands upright on the line from a to b, and the profile is drawn in it, from
         // above a over the top to above b.
         const auto plane = document->get_Create()->NewReferencePlane(a, b, XYZ(0, 0, 1), nullptr);
         const auto profile = New<CurveArray>();
         // The top is 0 to 4 higher than the ends at 12. With 0 the two lines make one flat roof.
         const XYZ top = (a + b) / 2 + XYZ(0, 0, 12 + pick(5));
         profile->Append(Line::get_Bound(a + XYZ(0, 0, 12), top));
         profile->Append(Line::get_Bound(top, b + XYZ(0, 0, 12)));
         // The roof begins at 0 to 4 and ends at 5 to 24, so the end stays behind the start.
         document->get_Create()->NewExtrusionRoof(profile, plane, any<Level>(), any<RoofType>(), pick(5), 5 + pick(20));
       }},
      {"mass",
       [&] {
         const auto made = document->get_Create()->NewFamilyInstance(spot(), here(mass), any<Level>(),
                                                                     Structure::StructuralType::NonStructural);
         // Up to two levels are added, perhaps the same one twice.
         for (int i = pick(3); i > 0; --i)
           MassInstanceUtils::AddMassLevelDataToMassInstance(document, made->get_Id(), anyId<eng::Level>());
       }},
      {"turn what was placed",
       [&] {
         const auto instance = any<FamilyInstance>();
         if (!instance) return;
         // The symbol can be of quite another family: a door may be told to become a fan or a
         // mass.
         if (pick(3) == 0) instance->set_Symbol(any<FamilySymbol>());
         else if (pick(2)) instance->flipHand(), instance->rotate();
         else instance->flipFacing();
       }},
      {"sloped slab",
       [&] {
         // The slope goes from 0, a flat slab, to 0.4, along a line that has nothing to do with
         // the outline.
         document->get_Create()->NewSlab(outline(), any<Level>(), Line::get_Bound(spot(), spot()), pick(5) * 0.1,
                                         pick(2));
       }},
      {"area",
       [&] {
         // The plan comes first, since the boundary lines and the area itself belong to it.
         const auto plan = document->get_Create()->NewAreaViewPlan(nullptr, any<Level>(), AreaElemType::GrossArea);
         const auto ground = document->get_Create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
         for (const Ref<Curve>& side : outline()) document->get_Create()->NewAreaBoundaryLine(ground, side, plan);
         // The point is drawn apart from the outline, so the area may lie outside its boundary and
         // have no size.
         document->get_Create()->NewArea(plan, UV(pick(40), pick(40)));
       }},
      {"lines around rooms",
       [&] {
         const auto ground = document->get_Create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
         document->get_Create()->NewRoomBoundaryLines(ground, outline(), any<ViewPlan>());
       }},
      {"zone",
       [&] {
         const auto zone = document->get_Create()->NewZone(any<Level>(), any<Phase>());
         const auto spaces = New<Mechanical::SpaceSet>();
         // A room that was drawn becomes null by the cast, and the zone gets an empty set.
         if (const auto space = as<Mechanical::Space>(any<SpatialElement>())) spaces->Insert(space);
         zone->AddSpaces(spaces);
       }},
      {"ground",
       [&] {
         std::vector<XYZ> points;
         // Three to seven points, 0 to 3 above the ground; three are the fewest that span a
         // surface.
         for (int i = 3 + pick(5); i > 0; --i) points.push_back(spot() + XYZ(0, 0, pick(4)));
         document->get_Create()->NewTopographySurface(points);
       }},
      {"alignment",
       [&] {
         // Both draws may give the same wall, which is then aligned with itself.
         const auto one = any<Wall>(), other = any<Wall>();
         if (one && other)
           document->get_Create()
               ->NewAlignment(any<View>(), New<Reference>(one), New<Reference>(other))
               ->set_IsLocked(true);
       }},
      {"array around a point",
       [&] {
         // Members are 30, 60, 90 or 120 degrees apart, or that is the whole angle, depending on
         // the anchor.
         RadialArray::Create(document, any<View>(), walls(2), 2 + pick(3), Line::get_Unbound(spot(), XYZ(0, 0, 1)),
                             (1 + pick(4)) * std::numbers::pi / 6, ArrayAnchorMember(pick(2)));
       }},
      {"workset",
       [&] {
         eng::ADocument& d = document->native();
         if (eng::getWorksets(d).empty()) return;  // one user has the model for himself
         const eng::WorksetId made(eng::addWorkset(d, "W" + std::to_string(pick(1000))).get_IntegerValue());
         for (ElementId id : walls(3)) eng::setWorksetId(*d.edit(*d.find(id)), made);
       }},
      {"how a floor's layers are folded",
       [&] {
         const auto type = any<FloorType>();
         if (!type) return;
         const auto structure = type->GetCompoundStructure();
         // From -1 to the last layer; with three layers the draw of 0 to 3 gives -1 to 2, and -1
         // is no layer.
         structure->set_VariableLayerIndex(pick(structure->get_LayerCount() + 1) - 1);
         type->SetCompoundStructure(structure);
       }},
      {"regions that reach beyond a wall",
       [&] {
         const auto wall = any<Wall>();
         const auto type = wall ? wall->get_WallType() : nullptr;
         const auto structure = type ? type->GetCompoundStructure() : nullptr;
         if (!structure) return;
         const auto regions = structure->GetRegionsAlongLevel(0);
         // Names one region at the foot of the wall, in place of all that were named before.
         structure->SetExtendableRegionIds(false, {regions.at(std::size_t(pick(int(regions.size()))))});
         type->SetCompoundStructure(structure);
         // Comes after the type has its new structure, as the distance, -2 to 2, is about the
         // regions that were named there.
         wall->get_Parameter(BuiltInParameter::WALL_BOTTOM_EXTENSION_DIST_PARAM)->Set(double(pick(5) - 2));
       }},
      {"type of a wall",
       [&] {
         if (const auto wall = any<Wall>()) wall->ChangeTypeId(anyId<eng::WallType>());
       }},
      {"layers that change over the height",
       [&] {
         const auto type = any<WallType>();
         const auto structure = type ? type->GetCompoundStructure() : nullptr;
         if (!structure) return;
         // Splits at 0 to 0.9 across the wall and 1 to 15 up. The place may lie outside the
         // structure. The number that comes back is that of the new region, which then gets a
         // layer.
         const int region = structure->SplitRegion(UV(pick(10) * 0.1, 1 + pick(15)),
                                                   RectangularGridSegmentOrientation(pick(2)));
         structure->AssociateRegionWithLayer(region, pick(structure->get_LayerCount()));
         type->SetCompoundStructure(structure);
       }},
      {"family that is loaded anew",
       [&] {
         std::vector<XYZ> places{{0, 0, 0}, {4, 0, 0}};
         // Half of the time the family comes back with a third point, so components with two
         // points that stand in the model have to follow.
         if (pick(2)) places.emplace_back(8, 2, 0);
         const RailFamily family(host, places);
         family.drawn->LoadFamily(document, New<TarsilUIFamilyLoadOptions>());
         // Each of these steps opens a family document; it is closed once it has been loaded, or
         // they would pile up over a long history.
         host.closeDocument(family.drawn->native());
       }},
      {"component on a face",
       [&] {
         const auto face = faceOf(pick(2) ? anyMass() : any<Wall>());
         // Either the hole, which is meant for faces, or any symbol, which may be of a kind that
         // cannot stand on one.
         const auto type = pick(2) ? here(niche) : any<FamilySymbol>();
         if (face) document->get_Create()->NewFamilyInstance(face, spot(), XYZ(1, 0, 0), type);
       }},
      {"linked model",
       [&] {
         eng::ADocument& d = document->native();
         // Two files at most, so the same file is linked again and again, by one type or by
         // several.
         const std::string file = folder + "/linked" + std::to_string(pick(2)) + ".tarsil";
         if (!std::filesystem::exists(file))  // this model as it is now; later ones link the earlier
           eng::DocumentFile::saveCommitted(d, file, Vantrel::Existing::Kept, false);
         const auto known = any<TarsilLinkType>();
         // Uses a type that is there in half of the cases, otherwise makes one for the file. The
         // instance is then moved to a spot.
         eng::TxlLinkInstance::create(d, known && pick(2) ? known->get_Id() : eng::TxlLinkSymbol::create(d, file),
                                      eng::geo::Trf::move(eng::geo::toVec(spot())));
       }},
      {"drawing of another program",
       [&] {
         const auto view = any<View>();
         if (!view) return;
         const auto name = String("drawing" + std::to_string(pick(3)));
         const auto file = String(folder + "/" + std::string(name) + ".dxf");
         // Written once for each of the three names, from the view that was drawn then. Later
         // steps read the same file back into whatever view they draw.
         if (!std::filesystem::exists(std::string(file)))
           document->Export(folder, name, {view->get_Id()}, New<DXFExportOptions>());
         ElementId made;
         if (pick(2)) document->Import(file, New<DWGImportOptions>(), view, made);
         else document->Link(file, New<DWGImportOptions>(), view, made);
       }},
      {"divided surface",
       [&] {
         if (const auto face = faceOf(anyMass()))
           eng::DividedSurface::create(document->native(), face->get_Reference()->native());
       }},
      {"IFC file",
       [&] {
         // An export that is refused leaves nothing to check. One that says it worked must have
         // left a file that can be read as valid.
         if (!document->Export(folder, "model", New<IFCExportOptions>())) return;
         EXPECT_TRUE(WrittenIfc::read(folder + "/model.ifc").isValid);
       }},
      {"energy of the spaces",
       [&] {
         if (!document->Export(folder, "energy", New<GBXMLExportOptions>())) return;
         expectWhole(folder + "/energy.xml");
         // The model reads back what it wrote itself, after the file was found to be whole.
         document->Import(folder + "/energy.xml", New<GBXMLImportOptions>());
       }},
  };
};

TEST_F(AnyHistory, EveryStateComesBack) {
  expectEveryStateBack(100);
  // rounds can answer less than it is asked for. In so short a run a history without a failure is
  // no surprise, and neither is it when SEED names a single one.
  const bool isShort = Vantrel::rounds(100) < 100;
  EXPECT_TRUE(settled > 0 || isShort || std::getenv("SEED"));  // not every history fails anywhere
}

// Two people do anything to one model, and one of them now and then goes on with his file as he saved it some time ago.
// When both have synchronised a few times, both have the same, and so has who opens it anew.
TEST_F(AnyHistory, TwoPeopleEndUpWithOneModel) {
  const std::string central = folder + "/central.tarsil", own = folder + "/ben.tarsil";
  ASSERT_EQ(eng::share(document->native(), central), eng::Err::None);
  // The second model is opened after share, because the central file is not there before. Index 0
  // is anna with the first document, 1 is ben.
  Ref<Document> models[] = {document, application->OpenDocumentFile(central)};
  // Sets the model that all steps work on together with the name of its user. The name belongs to
  // the host and holds for both models, so this must run before one of them does something.
  const auto let = [&](int who) {
    document = models[who];
    host.service<eng::ApplicationOptions>().userName = who ? "ben" : "anna";
  };
  const auto synchronise = [&](int who) {
    let(who);
    eng::PartitionsSTCOptions options;
    // One time in four the borrowed elements are kept, so the other one then meets elements that
    // are not free.
    options.relinquishBorrowedElements = pick(4);
    // ASSERT leaves this lambda and not the test, which goes on after the failure has been noted.
    ASSERT_EQ(eng::synchronize(document->native(), options).err, eng::Err::None) << host.journal.back();
  };
  // Turns a model into a map from the id to the class name and the bytes of all fields, so that
  // two models can be compared as a whole.
  const auto shared = [](const eng::ADocument& model) {
    std::map<ElementId, std::string> all;
    model.elements().each([&](const eng::Element& e) {
      if (eng::cast<eng::LocalCopy>(&e) || eng::cast<eng::DesignOptionManager>(&e))
        return;  // what each has for himself
      // A new writer for each element, so that its bytes are its own.
      Vantrel::Writer w;
      eng::writeFields(e, w);
      all[e.id()] = e.getRuntimeClass().name + w.bytes();
    });
    return all;
  };
  for (int step = 0; step < Vantrel::rounds(40); ++step) {
    SCOPED_TRACE(step);
    // One of the two works in this step, with one to four operations in one transaction. Saving,
    // closing and synchronising come after the commit.
    let(pick(2));
    Transaction t(document, "Step");
    t.Start();
    for (int i = pick(4); i >= 0; --i) operate();
    t.Commit();
    if (pick(4) == 0) synchronise(pick(2));
    // Saves ben's model, whoever worked last, and replaces the earlier file.
    if (pick(8) == 0) host.saveDocument(models[1]->native(), own, Vantrel::Existing::Replaced);
    if (pick(8) == 0 && std::filesystem::exists(own)) {
      // Drops all that ben did since he saved, also what he had synchronised, so his file can be
      // older than the central one. document may still mean the closed model here; each way on
      // from this point calls let first.
      models[1]->Close(false);
      models[1] = application->OpenDocumentFile(own);
    }
    // Compares after steps 7, 15, 23 and so on: five times in 40 steps, and not at all in a run of
    // fewer than eight.
    if (step % 8 != 7) continue;
    auto ours = shared(models[0]->native()), theirs = ours;
    // Two rounds at least: in the first, anna synchronises before ben has handed in his work, so
    // she gets it in the second. Both maps are equal at the start, so without this bound the loop
    // would not run at all.
    for (int round = 0; round < 5 && (round < 2 || ours != theirs); ++round) {  // arrays and groups pass on what is new
      for (const int who : {0, 1}) synchronise(who);
      ours = shared(models[0]->native());
      theirs = shared(models[1]->native());
    }
    for (const auto& [id, e] : ours) {
      const auto same = theirs.find(id);
      std::string unlike;
      const eng::Element &one = *models[0]->native().find(id), *other = models[1]->native().find(id);
      // The bytes find the elements that differ, and the fields then tell where, so a failure
      // names them as Class.field. When ben lacks the element, all its fields are listed.
      if (same == theirs.end() || same->second != e)
        for (const eng::Field& f : one.getRuntimeClass().fields)
          if (!other || !f.equal(one, *other)) unlike += one.getRuntimeClass().name + '.' + f.name + ' ';
      ASSERT_EQ(unlike, "") << id.get_IntegerValue();
    }
    // The loop walks over anna's elements alone; one that just ben has shows up in the count.
    ASSERT_EQ(ours.size(), theirs.size());
    // The central file is read into a new document without either person's copy, so what was
    // handed in must be all there. Here the bytes have to agree exactly.
    eng::ADocument fresh(host);
    eng::DocumentFile::open(fresh, central);
    ASSERT_TRUE(shared(fresh) == ours);
  }
}
