// Masses in a project: their floors, what is measured of them, and walls on their faces.
#include "interface/DB/masses/MassInstanceUtils.h"
#include <filesystem>
#include "engine/datums/Level.h"
#include "engine/families/Family.h"
#include "engine/links/TxlLink.h"
#include "engine/tables/TableView.h"
#include "engine/templates/family.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/tables/TableCells.h"
#include "interface/DB/tables/TableView.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Utils = MassInstanceUtils;

// Draws mass families from plain shapes and holds what the project then tells of them against
// numbers worked out by hand. A mass starts in newMass, which draws it in a family document, loads
// that into the project and places one instance at the origin. From there the tests put levels
// through it, or walls, panes and windows on its faces, then move, turn or delete the mass and ask
// again. Edits of the project run inside changed, and floors are kept as element ids and looked up
// anew when a value is wanted.
struct Masses : TestModel {
  using Create = Ref<Creation::FamilyItemFactory>;
  // A mass that f draws, at the origin.
  Ref<FamilyInstance> newMass(const char* name, const std::function<void(const Create&)>& f) {
    // The family is drawn in a document and a transaction of its own. That transaction is
    // committed before the project opens its own through changed, so loading finds a finished
    // drawing.
    eng::ADocument& made = host.newDocument();
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, BuiltInCategory::OST_Mass);
    made.edit(*eng::getOwnerFamily(made))->name = name;
    f(Document::of(made)->get_FamilyCreate());
    t.commit();
    // Loading and placing are one change, so one undo would take back both. The first type of the
    // family is the one placed.
    return changed([&] {
      const Ref<Family> family = Document::of(made)->LoadFamily(document);
      return document->get_Create()->NewFamilyInstance(XYZ(), as<FamilySymbol>(*family->get_Symbols()->begin()), level,
                                                       Structure::StructuralType::NonStructural);
    });
  }
  // One closed loop at height 0, with corners at from and to on both axes: square(4, 6) is 2 by 2
  // ft. A second loop appended to the result becomes a hole.
  static Ref<CurveArrArray> square(double from, double to) {
    return profileOf({{from, from, 0}, {to, from, 0}, {to, to, 0}, {from, to, 0}});
  }
  // Its normal points up, so an extrusion with a positive height stands on the ground and rises
  // from there.
  static Ref<SketchPlane> ground(const Create& create) {
    return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
  }
  // Of a room that another project has there, between what stands in this one.
  double areaBehindLink(const UV& at) {
    // The process id keeps runs that share the temporary folder from writing over each other's
    // file.
    const std::string path = testing::TempDir() + "masses" + std::to_string(getpid()) + ".txl";
    // The link is made from a file, so what stands in the project now has to be on disk first.
    document->SaveAs(path);
    const Ref<Document> other = newProject();
    eng::ADocument& model = other->native();
    Transaction t(other, "Link");
    t.Start();
    const ElementId link = eng::TxlLinkSymbol::create(model, path);
    // Without this flag on the link's type, the walls in the linked project would not close off a
    // room in this one.
    model.edit(model.at<eng::TxlLinkSymbol>(link))->boundsRooms = true;
    // The link is shifted by (100, 50), and the room's point by the same amount: at (10, 9)
    // becomes (110, 59), the same spot between the linked walls.
    eng::TxlLinkInstance::create(model, link, eng::geo::Trf::move({100, 50, 0}));
    const auto room = other->get_Create()->NewRoom(wrap<Level>(model.only<eng::Level>()), at + UV(100, 50));
    t.Commit();
    std::filesystem::remove(path);
    return room->get_Area();
  }
  Ref<FamilySymbol> loadHole() {  // a window of 3 by 4 ft
    // The window family comes with one wall, which only finds. The opening is cut into that wall.
    const Ref<Document> drawn = newFamilyOf(BuiltInCategory::OST_Windows);
    Transaction drawing(drawn, "Draw");
    // The opening is 3 wide and 4 high, 12 sq ft. The tests below expect a window to take 12 times
    // the wall's width out of its volume.
    drawing.Start();
    drawn->get_FamilyCreate()->NewOpening(wrap<Wall>(drawn->native().only<eng::VWall>()),
                                          loopOf({{-1.5, 0, 0}, {1.5, 0, 0}, {1.5, 0, 4}, {-1.5, 0, 4}}));
    drawing.Commit();
    return changed([&] { return as<FamilySymbol>(*drawn->LoadFamily(document)->get_Symbols()->begin()); });
  }
  Ref<Level> newLevel(double height) { return document->get_Create()->NewLevel(height); }
  // Takes a family instance of whatever kind, so that a door can be handed in to see it refused.
  ElementId addFloor(const Ref<FamilyInstance>& mass, const Ref<Level>& on) {
    return Utils::AddMassLevelDataToMassInstance(document, mass->get_Id(), on->get_Id());
  }
  // For numbers only, and for parameters that the floor has: the parameter is used without asking
  // whether it is there.
  double valueOf(ElementId floor, BuiltInParameter parameter) {
    return document->get_Element(floor)->get_Parameter(parameter)->AsDouble();
  }
};

// A surface fills no room: it meets nobody, and hides no one who does.
TEST_F(Masses, WithSurfacesCanBeSearchedForClashes) {
  const auto mass = newMass("Sail", [&](const Create& create) {
    // A form by cap takes references to curves, so the sides are first drawn as model curves on
    // the plane at height 2.
    const auto picks = New<ReferenceArray>();
    const auto plane = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, 2)));
    for (const Ref<Curve>& side : loopOf({{0, 0, 2}, {9, 0, 2}, {9, 9, 2}, {0, 9, 2}}))
      picks->Append(create->NewModelCurve(side, plane)->get_GeometryCurve()->get_Reference());
    create->NewFormByCap(true, picks);
    // The one solid part of this mass, a box from 20 to 24 on both axes. It stands apart from the
    // sail, so that each can be met without the other.
    create->NewExtrusion(true, square(20, 24), ground(create), 5);
  });
  // The first wall runs along y = 5 and passes under the whole sail, from x = 0 to 9. The second
  // runs along x = 22, through the middle of the box.
  const auto [through, beside] = changed([&] {
    return std::pair(newWall({-5, 5, 0}, {15, 5, 0}), newWall({22, 10, 0}, {22, 30, 0}));
  });
  const auto met = New<FilteredElementCollector>(document)->WherePasses(New<ElementIntersectsElementFilter>(mass));
  // An element meets itself, so the mass is in its own result. The wall that crosses the sail is
  // missing.
  EXPECT_EQ(met->ToElementIds(), (std::vector{mass->get_Id(), beside->get_Id()}));
  const auto meeting = New<FilteredElementCollector>(document)->WherePasses(
      New<ElementIntersectsElementFilter>(through));
  // Asked from the wall's side the answer agrees: it finds itself and not the mass.
  EXPECT_EQ(meeting->ToElementIds(), std::vector{through->get_Id()});
}

TEST_F(Masses, HaveFloorsWhereLevelsCutThem) {
  using enum BuiltInParameter;
  const auto mass = newMass(
      "Box", [&](const Create& create) { create->NewExtrusion(true, square(0, 10), ground(create), 5); });
  const ElementId id = mass->get_Id();
  // 10 by 10 by 5 gives 500 cubic feet. The surface is 2 * 100 for top and bottom and 4 * 50 for
  // the sides, 400 together.
  EXPECT_NEAR(Utils::GetGrossVolume(document, id), 500, 1e-9);
  EXPECT_NEAR(Utils::GetGrossSurfaceArea(document, id), 400, 1e-9);
  // The box stands on a level, but a level gives a floor only once it has been added to the mass.
  EXPECT_EQ(Utils::GetGrossFloorArea(document, id), 0);
  EXPECT_TRUE(Utils::GetMassLevelIds(document, id).empty());
  Ref<Level> upper, top;
  ElementId floor;
  // The checks in here run before the change is finished, so they also show that areas do not wait
  // for its end.
  changed([&] {
    upper = newLevel(2.5);
    top = newLevel(5);
    floor = addFloor(mass, upper);
    EXPECT_EQ(addFloor(mass, upper), floor) << "one for each level";
    // Who asks between two changes gets what is there now.
    EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), 100, 1e-9);
    addFloor(mass, level);
    EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), 200, 1e-9);
    // At 4 and at 1 both levels cut the box, which gives 200. At 6 the upper one passes over it
    // and 100 is left. The floor is not added again in between: it is kept while it has no area.
    for (const double height : {4.0, 6.0, 1.0}) {
      upper->set_Elevation(height);
      EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), height < 5 ? 200 : 100, 1e-9) << height;
    }
    // Back to the height on which the volumes further down rest.
    upper->set_Elevation(2.5);
    {
      // The removal counts at once within the trial, and rolling back brings the floor and its 100
      // sq ft back.
      SubTransaction trial(document);
      trial.Start();
      Utils::RemoveMassLevelDataFromMassInstance(document, id, level->get_Id());
      EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), 100, 1e-9);
      trial.RollBack();
    }
    EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), 200, 1e-9);
    Utils::RemoveMassLevelDataFromMassInstance(document, id, level->get_Id());
    // A door is a family instance too, so it is the category of the element that decides here, not
    // its class.
    EXPECT_EQ(thrownBy<ArgumentException>([&] {
                addFloor(newDoor(newWall(), {4, 0, 0}), upper);
              }).get_Message(),
              "The element is no mass.\nParameter name: massInstanceId");
    // The second id has to be that of a level. Here it is the mass itself.
    EXPECT_THROW(Utils::AddMassLevelDataToMassInstance(document, id, id), ArgumentException);
  });
  EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), 100, 1e-9);
  changed([&] {
    addFloor(mass, level);
    addFloor(mass, top);
  });
  EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), 200, 1e-9)
      << "on the ground there is a floor, on top there is none";
  // The upper floor was added first and yet stands second, so the list does not keep the order of
  // adding. The top level is in it although its floor has no area.
  EXPECT_EQ(Utils::GetMassLevelIds(document, id), (std::vector{level->get_Id(), upper->get_Id(), top->get_Id()}));
  EXPECT_NEAR(valueOf(floor, LEVEL_DATA_FLOOR_PERIMETER), 40, 1e-9);
  // From 2.5 up to the next level at 5 there are 100 * 2.5 = 250 cubic feet.
  EXPECT_NEAR(valueOf(floor, LEVEL_DATA_VOLUME), 250, 1e-9);
  // Four sides of 10 by 2.5 make 100, and the roof of the box adds another 100. The floor itself
  // is not counted.
  EXPECT_NEAR(valueOf(floor, LEVEL_DATA_SURFACE_AREA), 200, 1e-9);
  // Now 1 ft is left up to the level at 5, hence 100 cubic feet.
  changed([&] { upper->set_Elevation(4); });
  EXPECT_NEAR(valueOf(floor, LEVEL_DATA_VOLUME), 100, 1e-9) << "it follows its level";
  // The box now reaches from 4.5 to 9.5. Of the levels at 0, 4 and 5 the last alone cuts it.
  changed([&] { ElementTransformUtils::MoveElement(document, id, {0, 0, 4.5}); });
  EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), 100, 1e-9) << "and its mass";
  // Takes back the move, not the height of the upper level: the levels at 0 and 4 cut the box
  // again.
  document->native().undo();
  EXPECT_NEAR(Utils::GetGrossFloorArea(document, id), 200, 1e-9);
  // A floor goes by being removed, which works once, or with its level. Of three floors the upper
  // one remains.
  changed([&] {
    Utils::RemoveMassLevelDataFromMassInstance(document, id, level->get_Id());
    EXPECT_THROW(Utils::RemoveMassLevelDataFromMassInstance(document, id, level->get_Id()), ArgumentException);
    document->Delete(top);
  });
  EXPECT_EQ(Utils::GetMassLevelDataIds(document, id), std::vector{floor});
}

// As any other parameter: in dialogs, filters and tables. What is no mass has none of them.
TEST_F(Masses, TellTheirMeasuresAsParameters) {
  using enum BuiltInParameter;
  const auto box = [&](const char* name, double side) {
    return newMass(name, [&](const Create& create) { create->NewExtrusion(true, square(0, side), ground(create), 5); });
  };
  // Volumes of 4 * 4 * 5 = 80 and 10 * 10 * 5 = 500, one on each side of the limit of 100 in the
  // filter below.
  const auto small = box("Small", 4), large = box("Large", 10);
  const auto window = changed([&] {
    addFloor(large, newLevel(2.5));
    large->get_Parameter(ALL_MODEL_INSTANCE_COMMENTS)->Set("North");
    // It is a door despite the name it gets, and stands for the family instances that are no
    // masses.
    return newDoor(newWall(), {4, 0, 0});
  });
  // Checks along the way that the measure cannot be written, then hands back its value.
  const auto tells = [&](const Ref<FamilyInstance>& mass, BuiltInParameter p) {
    EXPECT_TRUE(mass->get_Parameter(p)->get_IsReadOnly());
    return mass->get_Parameter(p)->AsDouble();
  };
  EXPECT_NEAR(tells(large, MASS_GROSS_VOLUME), 500, 1e-9);
  EXPECT_NEAR(tells(large, MASS_GROSS_SURFACE_AREA), 400, 1e-9);
  EXPECT_NEAR(tells(large, MASS_GROSS_AREA), 100, 1e-9);
  EXPECT_EQ(tells(small, MASS_GROSS_AREA), 0);
  EXPECT_FALSE(window->get_Parameter(MASS_GROSS_VOLUME));
  // The small mass fails the rule with 80. The door has no such parameter, and an element without
  // it does not pass either.
  const auto isLarge = ParameterFilterRuleFactory::CreateGreaterRule(ElementId(MASS_GROSS_VOLUME), 100, 1e-6);
  EXPECT_EQ(New<FilteredElementCollector>(document)
                ->OfClass<FamilyInstance>()
                ->WherePasses(New<ElementParameterFilter>(isLarge))
                ->ToElementIds(),
            std::vector{large->get_Id()});
  changed([&] {
    const auto view = wrap<TableView>(&*document->native().add<eng::TableView>());
    const auto cells = New<TableData>(view)->GetSectionData(int(SectionType::Body));
    cells->set_NumberOfRows(1);
    cells->set_NumberOfColumns(1);
    // The cell shows a parameter of the view's target, so without a target there would be no mass
    // to ask.
    view->set_TargetId(large->get_Id());
    cells->SetCellParamIdAndCategoryId(0, 0, MASS_GROSS_VOLUME, ElementId(BuiltInCategory::OST_Mass));
    EXPECT_EQ(cells->GetCellText(0, 0), large->get_Parameter(MASS_GROSS_VOLUME)->AsValueString());
    // Without this, two empty texts would pass for equal above.
    EXPECT_NE(cells->GetCellText(0, 0), String(""));
  });
  const auto floor = document->get_Element(Utils::GetMassLevelDataIds(document, large->get_Id())[0]);
  // The floor hands on the comments and the type of its mass, so a table of floors can tell which
  // mass they belong to.
  EXPECT_EQ(floor->get_Parameter(LEVEL_DATA_MASS_INSTANCE_COMMENTS)->AsString(), String("North"));
  EXPECT_EQ(floor->get_Parameter(LEVEL_DATA_MASS_TYPE_PARAM)->AsElementId(), large->GetTypeId());
}

// Floors are seen where the mass is: as faces without thickness, with its shafts as holes.
TEST_F(Masses, ShowTheirFloors) {
  const auto mass = newMass("Court", [&](const Create& create) {
    // The inner loop, from 4 to 6, makes a shaft: 100 - 4 leaves the 96 sq ft that are expected of
    // the floor.
    const auto loops = square(0, 10);
    loops->Append(square(4, 6)->get_Item(0));
    create->NewExtrusion(true, loops, ground(create), 5);
  });
  const auto floor = changed([&] { return document->get_Element(addFloor(mass, newLevel(2.5))); });
  // Asks for the geometry each time, since the last check wants the faces as they are after the
  // mass has moved.
  const auto faces = [&] {
    std::vector<Ref<Face>> all;
    for (const Ref<GeometryObject>& o : floor->get_Geometry(New<Options>())->get_Objects())
      for (const Ref<Face>& f : as<Solid>(o)->get_Faces()) all.push_back(f);
    return all;
  };
  // One face looks up and one down, at the same height. Each has the whole area of the floor.
  ASSERT_EQ(faces().size(), 2u);
  for (const Ref<Face>& f : faces()) EXPECT_NEAR(f->get_Area(), 96, 1e-6);
  EXPECT_NEAR(floor->get_BoundingBox(nullptr)->get_Max().get_Z(), 2.5, 1e-9);
  const Ref<View> view = first<View>();
  const auto isShown = [&](const Ref<Element>& e) { return call([&] { return engine(view).shows(e->native()); }); };
  EXPECT_TRUE(isShown(floor));
  const auto masses = document->get_Settings()->get_Categories()->get_Item(BuiltInCategory::OST_Mass);
  changed([&] { masses->set_Visible(view, false); });
  EXPECT_FALSE(isShown(floor)) << "with the masses that they belong to";
  // The override belongs to the document and is set outside a change. It wins over the view, where
  // the category is still switched off.
  document->set_MassDisplayTemporaryOverride(MassDisplayTemporaryOverrideType::ShowMassFormAndFloors);
  EXPECT_TRUE(isShown(floor) && isShown(mass));
  // The mass now reaches from 3 to 8 and the level stays at 2.5. The floor element is still there
  // but has no faces.
  changed([&] { ElementTransformUtils::MoveElement(document, mass->get_Id(), {0, 0, 3}); });
  EXPECT_TRUE(faces().empty()) << "the level lies below the mass now";
}

// A dome on a drum, with a shaft through it, and a box beside that overlaps: floors all the way up give the volume.
TEST_F(Masses, AreMeasuredAsOneBody) {
  const auto mass = newMass("Hall", [&](const Create& create) {
    const auto loops = New<CurveArrArray>();
    // The circle of 10 is the outline and that of 2 the shaft in it. Each is drawn as two half
    // arcs, from 0 and from pi.
    for (const double radius : {10.0, 2.0}) {
      const auto circle = New<CurveArray>();
      for (const double start : {0.0, M_PI})
        circle->Append(Creation::Application().NewArc(XYZ(), radius, start, start + M_PI, XYZ(1, 0, 0), XYZ(0, 1, 0)));
      loops->Append(circle);
    }
    create->NewExtrusion(true, loops, ground(create), 20);
    // The box starts at (5, 5), about 7.1 from the axis and so inside the drum, and ends at (15,
    // 15), outside it.
    create->NewExtrusion(true, square(5, 15), ground(create), 10);
  });
  const ElementId id = mass->get_Id();
  std::vector<ElementId> floors;
  changed([&] {
    // Levels at 0, 0.5 and so on up to 19.5. The box ends at 10, which is a level, so between two
    // neighbours the section does not change.
    for (int i = 0; i < 40; ++i) floors.push_back(addFloor(mass, newLevel(i * 0.5)));
  });
  const double volume = Utils::GetGrossVolume(document, id);
  // For that reason each floor's area times the half foot above it is the volume of its slice, and
  // the slices add up to the whole.
  EXPECT_NEAR(Utils::GetGrossFloorArea(document, id) * 0.5, volume, volume * 1e-4);
  // The drum without its shaft has pi * (100 - 4) * 20, about 6032. The box has 1000 of its own,
  // and what it adds must be less than that.
  EXPECT_GT(volume, M_PI * 96 * 20);
  EXPECT_LT(volume, M_PI * 96 * 20 + 1000) << "what the two share counts once";
  double sum = 0;
  for (const ElementId floor : floors) sum += valueOf(floor, BuiltInParameter::LEVEL_DATA_VOLUME);
  EXPECT_NEAR(sum, volume, volume * 1e-4);
  // This floor lies at 15, above the box. Its edge is the outer circle and the shaft's, 20 pi + 4
  // pi.
  EXPECT_NEAR(valueOf(floors[30], BuiltInParameter::LEVEL_DATA_FLOOR_PERIMETER), 24 * M_PI, 1e-2);
}

TEST_F(Masses, CarryWallsOnTheirFaces) {
  const auto mass = newMass("Wedge", [&](const Create& create) {
    const auto base = New<CurveArray>(), top = New<CurveArray>();
    const XYZ below[]{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};
    const XYZ above[]{{2, 2, 8}, {8, 2, 8}, {8, 8, 8}, {2, 8, 8}};
    // The remainder leads the last side back to the first corner, which closes both loops.
    for (int i = 0; i < 4; ++i) {
      base->Append(Line::get_Bound(below[i], below[(i + 1) % 4]));
      top->Append(Line::get_Bound(above[i], above[(i + 1) % 4]));
    }
    create->NewBlend(true, top, base, nullptr);
  });
  const auto options = New<Options>();
  // Faces carry references only when these are asked for, and a wall needs one to lie on.
  options->set_ComputeReferences(true);
  const auto placed = as<GeometryInstance>(mass->get_Geometry(options)->get_Objects()->get_Item(0));
  Ref<Reference> slope;
  // The sides lean in by 2 ft over a height of 8. The one at x = 10 has a normal of about (0.97,
  // 0, 0.24), and for the other faces x is zero or negative, so exactly one fits.
  for (const Ref<Face>& f : as<Solid>(placed->get_SymbolGeometry()->get_Objects()->get_Item(0))->get_Faces())
    if (const auto plane = as<PlanarFace>(f); plane->get_Normal().get_X() > 0.5) slope = plane->get_Reference();
  ASSERT_TRUE(slope);
  EXPECT_TRUE(FaceWall::IsValidFaceReferenceForFaceWall(document, slope));
  const auto wall = changed(
      [&] { return FaceWall::Create(document, wallType->get_Id(), WallLocationLine::CoreExterior, slope); });
  const double reach = wall->get_BoundingBox(nullptr)->get_Max().get_X();
  // The foot of the slope lies at x = 10. The wide tolerance leaves room for the wall's thickness.
  EXPECT_NEAR(reach, 10, 1.5);
  const auto top = HostObjectUtils::GetTopFaces(wall);
  ASSERT_EQ(top.size(), 1u);
  // The upper edge of that side is 6 ft long, from 2 to 8, so the top of the wall is about 6 times
  // its width.
  EXPECT_NEAR(as<Face>(wall->GetGeometryObjectFromReference(top[0]))->get_Area(), 6 * wallType->get_Width(), 1);
  changed([&] { ElementTransformUtils::MoveElement(document, mass->get_Id(), {7, 0, 0}); });
  EXPECT_NEAR(wall->get_BoundingBox(nullptr)->get_Max().get_X(), reach + 7, 1e-9);
  // Taken beforehand, because the wall goes with the mass and could not be asked for its id
  // afterwards.
  const ElementId id = wall->get_Id();
  changed([&] { document->Delete(mass); });
  EXPECT_FALSE(document->get_Element(id));
}

// Upright ones and leaning ones, along no axis of the model: a window stands in their middle and cuts its own size.
TEST_F(Masses, HaveWindowsInTheWallsOnTheirFaces) {
  const Ref<FamilySymbol> type = loadHole();
  for (const double taper : {0.0, 3.0}) {
    const auto mass = newMass(taper == 0 ? "Block" : "Stump", [&](const Create& create) {
      // Four corners, turned by half a radian so that no side runs along an axis. With a taper of
      // 3 the upper ring has a radius of 12 instead of 15.
      const auto ring = [](double radius, double height) {
        std::vector<XYZ> corners;
        for (int i = 0; i < 4; ++i)
          corners.emplace_back(radius * std::cos(0.5 + i * M_PI / 2), radius * std::sin(0.5 + i * M_PI / 2), height);
        return loopOf(corners);
      };
      create->NewBlend(true, ring(15 - taper, 12), ring(15, 0), nullptr);
    });
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto placed = as<GeometryInstance>(mass->get_Geometry(options)->get_Objects()->get_Item(0));
    int walls = 0;
    for (const Ref<Face>& f : as<Solid>(placed->get_SymbolGeometry()->get_Objects()->get_Item(0))->get_Faces()) {
      const XYZ out = as<PlanarFace>(f)->get_Normal();
      // Leaves out top and bottom. The leaning sides have a z of about 0.17 in their normals and
      // stay in.
      if (std::abs(out.get_Z()) > 0.9) continue;
      ++walls;
      const auto wall = changed([&] {
        return FaceWall::Create(document, wallType->get_Id(), WallLocationLine::FinishFaceExterior, f->get_Reference());
      });
      const auto volume = [&] { return wall->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); };
      const double whole = volume();
      const auto box = wall->get_BoundingBox(nullptr);
      const XYZ middle = (box->get_Min() + box->get_Max()) * 0.5;
      const auto window = changed([&] {
        // The opening reaches from the window's origin to 4 ft above it, so starting 2 ft below
        // the middle centres it.
        return document->get_Create()->NewFamilyInstance(middle - XYZ(0, 0, 2), type, wall, level,
                                                         Structure::StructuralType::NonStructural);
      });
      // The hole is measured square to the wall, so a leaning wall loses no more than an upright
      // one.
      EXPECT_NEAR(whole - volume(), 12 * wallType->get_Width(), 1e-6);
      EXPECT_NEAR(window->get_FacingOrientation().DotProduct(out), 1, 1e-9) << "as in any other wall";
      EXPECT_NEAR(window->get_HandOrientation().DotProduct(out), 0, 1e-9);
      // The way from the window's origin to the corner of the wall's box. It stays the same when
      // both are moved alike, but not when they are turned, so it is compared only after the turn
      // is undone.
      const auto place = [&] {
        return wall->get_BoundingBox(nullptr)->get_Min() - window->GetTransform()->get_Origin();
      };
      const XYZ before = place();
      changed([&] { ElementTransformUtils::MoveElement(document, mass->get_Id(), {30, -7, 4}); });
      EXPECT_TRUE(place().IsAlmostEqualTo(before)) << "it goes with the mass";
      EXPECT_NEAR(whole - volume(), 12 * wallType->get_Width(), 1e-6);
      const auto axis = Line::get_Unbound({5, 5, 0}, {0, 0, 1});
      changed([&] { ElementTransformUtils::RotateElement(document, mass->get_Id(), axis, 0.7); });
      EXPECT_NEAR(whole - volume(), 12 * wallType->get_Width(), 1e-6);
      // The turn is undone before the move. The other way round the mass would turn about another
      // spot of its own and end up elsewhere, and the next face would not start from the origin.
      const auto back = Line::get_Unbound({5, 5, 0}, {0, 0, 1});
      changed([&] { ElementTransformUtils::RotateElement(document, mass->get_Id(), back, -0.7); });
      changed([&] { ElementTransformUtils::MoveElement(document, mass->get_Id(), {-30, 7, -4}); });
      EXPECT_TRUE(place().IsAlmostEqualTo(before));
      EXPECT_NEAR(whole - volume(), 12 * wallType->get_Width(), 1e-6);
    }
    EXPECT_EQ(walls, 4);
  }
}

// The face is drawn anew, elsewhere and in another direction: the window stays in what lies on it.
TEST_F(Masses, KeepWindowsInWallsWhoseFacesHaveChanged) {
  const Ref<FamilySymbol> type = loadHole();
  const auto [bearer, front, window] = changed([&] {
    const Ref<Wall> plain = newWall({0, 60, 0}, {20, 60, 0});
    // The wall's faces can be asked for only once it has been built, and the change is still open.
    // The same holds for the face wall before the window goes in.
    document->Regenerate();
    const Ref<Reference> side = HostObjectUtils::GetSideFaces(plain, ShellLayerType::Exterior)[0];
    const auto on = FaceWall::Create(document, wallType->get_Id(), WallLocationLine::FinishFaceInterior, side);
    document->Regenerate();
    return std::tuple(plain, on,
                      document->get_Create()->NewFamilyInstance({9, 60, 3}, type, on, level,
                                                                Structure::StructuralType::NonStructural));
  });
  const auto volume = [&] { return front->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); };
  const double hollow = 12 * wallType->get_Width();
  // Lengths of about 22.4, 25 and 20 ft, so the wall leans to one side, then to the other, and
  // comes back to where it began.
  for (const XYZ end : {XYZ(20, 50, 0), XYZ(20, 75, 0), XYZ(20, 60, 0)}) {
    SCOPED_TRACE(end.get_Y());
    changed([&] { as<LocationCurve>(bearer->get_Location())->set_Curve(Line::get_Bound({0, 60, 0}, end)); });
    // The wall is 20 ft high: for the second end 25 * 20 gives 500 sq ft, from which the window
    // takes its 12.
    const double area = XYZ(0, 60, 0).DistanceTo(end) * 20;
    EXPECT_NEAR(volume(), area * wallType->get_Width() - hollow, 1e-6);
    // The window faces across the wall, so its direction has no part along the new line.
    EXPECT_NEAR(std::abs(window->get_FacingOrientation().DotProduct(end - XYZ(0, 60, 0))), 0, 1e-6);
  }
}

// Between walls on the sides of a mass, and between panes there: upright, and where the sides lean.
TEST_F(Masses, EncloseRoomsByWhatLiesOnTheirFaces) {
  const double wide = 20, deep = 30;
  for (const double taper : {0.0, 4.0}) {
    const auto mass = newMass(taper == 0 ? "House" : "Roof", [&](const Create& create) {
      const auto ring = [&](double in, double height) {
        // A rectangle of 20 by 30 drawn in by the same amount on each side. A taper of 4 leaves 12
        // by 22 at the top.
        return loopOf(
            {{in, in, height}, {wide - in, in, height}, {wide - in, deep - in, height}, {in, deep - in, height}});
      };
      create->NewBlend(true, ring(taper, 12), ring(0, 0), nullptr);
    });
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto placed = as<GeometryInstance>(mass->get_Geometry(options)->get_Objects()->get_Item(0));
    const auto sides = New<ReferenceArray>();
    for (const Ref<Face>& f : as<Solid>(placed->get_SymbolGeometry()->get_Objects()->get_Item(0))->get_Faces())
      if (std::abs(as<PlanarFace>(f)->get_Normal().get_Z()) < 0.9) sides->Append(f->get_Reference());
    ASSERT_EQ(sides->get_Size(), 4);
    // With a taper of 4 the side has come in by 4 * 2 / 12, about 0.67 ft, at that height. A level
    // cut through a leaning wall is also longer than the wall is thick, here by a factor of about
    // 1.05.
    const double in = taper / 6, thick = wallType->get_Width() * std::hypot(12, taper) / 12;  // 2 ft above the level
    for (const bool isGlass : {false, true}) {
      SCOPED_TRACE(std::string(isGlass ? "glass" : "walls") + (taper == 0 ? "" : " that lean"));
      std::vector<ElementId> around;
      const Ref<Architecture::Room> room = changed([&] {
        const auto create = document->get_Create();
        if (isGlass) {
          const auto types = document->get_CurtainSystemTypes();
          for (const auto& s : *create->NewCurtainSystem(sides, *types->begin())) around.push_back(s->get_Id());
        } else
          for (const Ref<Reference>& side : *sides)
            around.push_back(
                FaceWall::Create(document, wallType->get_Id(), WallLocationLine::FinishFaceExterior, side)->get_Id());
        return create->NewRoom(level, UV(8, 8));
      });
      // Walls lie inward from the face and take their thickness from the room, while panes take
      // nothing. With glass and a taper of 4 that is 1.33 ft each way: 18.67 * 28.67, about 535 sq
      // ft.
      const double off = 2 * (in + (isGlass ? 0 : thick));
      EXPECT_NEAR(room->get_Area(), (wide - off) * (deep - off), 1e-3);
      // The room's point at (8, 8) stays where it is, and the moved mass still surrounds it.
      changed([&] { ElementTransformUtils::MoveElement(document, mass->get_Id(), {2, 1, 0}); });
      EXPECT_NEAR(room->get_Area(), (wide - off) * (deep - off), 1e-3) << "the room lies in there all the same";
      const auto setBounding = [&](bool bounds) {
        changed([&] {
          document->get_Element(around[0])->get_Parameter(BuiltInParameter::WALL_ATTR_ROOM_BOUNDING)->Set(int(bounds));
        });
      };
      // One element that no longer bounds is enough to open the ring, and a room that is not
      // enclosed has an area of exactly 0.
      setBounding(false);
      EXPECT_EQ(room->get_Area(), 0);
      setBounding(true);
      EXPECT_NEAR(room->get_Area(), (wide - off) * (deep - off), 1e-3);
      // The point (8, 8) moved along with the mass, so it lies at the same place within the walls.
      EXPECT_NEAR(areaBehindLink(UV(10, 9)), (wide - off) * (deep - off), 1e-3);
      // Leaves the mass bare and back at the origin, so that glass starts out just as the walls
      // did.
      changed([&] {
        document->Delete(room);
        for (const ElementId id : around) document->Delete(id);
        ElementTransformUtils::MoveElement(document, mass->get_Id(), {-2, -1, 0});
      });
    }
    changed([&] { document->Delete(mass); });
  }
}
