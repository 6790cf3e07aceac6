// What is built, torn down and replaced: elements stand together with what they belong to, and with what holds them.
#include "engine/curtains/systemFamilies.h"
#include "engine/links/TxlLink.h"
#include "engine/networks/insulation.h"
#include "engine/options/DesignOption.h"
#include "engine/reinforcement/Rebar.h"
#include "engine/views/takeScene.h"
#include "engine/walls/WallSweep.h"
#include "interface/Creation/Application.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/assemblies/AssemblyInstance.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/cuts/SolidSolidCutUtils.h"
#include "interface/DB/edges/HostedSweep.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/hosts/WallSweepInfo.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/reinforcement/Rebar.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/views/View.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Status = ElementOnPhaseStatus;

namespace {

using Elements = std::vector<Ref<Element>>;

// Builds small models and checks that phases, design options, hiding and colours treat an element
// as one with its dependents, and that walls and floors keep the openings of their time. The
// factories of wholes() feed the tests that run over kinds of element; the others build their own
// walls and floors. Phases are written through set, then statuses, visibility or measured volumes
// are compared. The 3D view space is shared state: lookAt changes its phase and leaves it there,
// so later calls of isSeen(e), pensOf and areaOf(wall, space) see the phase chosen last.
struct Renovations : NetworkModel {
  // The document's first two phases. The tests rely on old coming before now, and on now being the
  // last state that a measurement without a view reports.
  const ElementId old = document->get_Phases()->get_Item(0)->get_Id(),
                  now = document->get_Phases()->get_Item(1)->get_Id();
  const Ref<View3D> space = first<View3D>();
  Ref<View> plan() { return first<ViewPlan>(); }

  Ref<FamilySymbol> typeOf(BuiltInCategory category) const {
    const auto all = New<FilteredElementCollector>(document);
    return as<FamilySymbol>(all->OfClass<FamilySymbol>()->OfCategory(category)->FirstElement());
  }
  // Gives null if the document has no type of this kind; callers pass the result on unchecked.
  Ref<WallType> wallTypeOf(WallKind kind) const {
    for (const auto& type : document->get_WallTypes())
      if (type->get_Kind() == kind) return type;
    return nullptr;
  }
  // Each wall made here is 10 high and starts at the level, so a length of 40 gives the face of
  // 400 that the area checks start from.
  Ref<Wall> wallOf(WallKind kind, const XYZ& from, const XYZ& to) const {
    return create->NewWall(Line::get_Bound(from, to), wallTypeOf(kind), level, 10, 0, false, false);
  }
  Ref<FamilyInstance> insert(BuiltInCategory category, const Ref<Wall>& wall, const XYZ& at) const {
    return create->NewFamilyInstance(at, typeOf(category), wall, level, Structure::StructuralType::NonStructural);
  }
  // Finds the edge that a slab edge can hang on. References must be requested in the options,
  // because the result is the reference of an edge. The first geometry object must be a solid;
  // without edges the result is null.
  static Ref<Reference> upperEdgeOf(const Ref<Element>& slab) {
    const auto options = New<Options>();
    options->set_ComputeReferences(true);
    const auto solid = as<Solid>(slab->get_Geometry(options)->get_Objects()->get_Item(0));
    Ref<Reference> highest;
    // Lies below the edges of the slab built here, so the first edge examined replaces it.
    double height = -1e9;
    const auto all = solid->get_Edges();
    for (const auto& edge : *all) {
      // An edge counts by its lower end. With a top at 0 and an underside at -1, an upright edge
      // counts as -1 and loses to the upper ones at 0. Of equally high edges the first stays, as
      // the comparison is strict.
      const double low = std::min(edge->Evaluate(0).get_Z(), edge->Evaluate(1).get_Z());
      if (low > height) height = low, highest = edge->get_Reference();
    }
    return highest;
  }
  // Each with what belongs to it, or hangs on it; the whole comes first.
  std::vector<std::pair<const char*, std::function<Elements()>>> wholes() {
    // These are recipes, not elements: nothing is built until one is called, and the tests call
    // them inside changed. They capture the fixture, so they may outlive this call but not the
    // fixture. Element 0 must be the whole, since tests set phases, colours and hiding through it.
    return {
        {"wall",
         [&] {
           const auto wall = wallOf(WallKind::Basic, {0, 0, 0}, {30, 0, 0});
           document->Regenerate();
           const auto info = New<WallSweepInfo>(WallSweepType::Sweep, false);
           info->set_Distance(5);
           // Without such a type in the model, an empty id is passed on instead.
           const auto type = document->native().only<eng::WallSweepAttr>();
           return Elements{wall, insert(BuiltInCategory::OST_Doors, wall, {5, 0, 0}),
                           insert(BuiltInCategory::OST_Windows, wall, {15, 0, 3}),
                           WallSweep::Create(wall, type ? type->id() : ElementId(), info)};
         }},
        {"facade",
         [&] {
           const auto wall = wallOf(WallKind::Curtain, {0, 50, 0}, {30, 50, 0});
           document->Regenerate();
           // The grid is fetched after the regeneration, and the document is regenerated again
           // before the segments of the new line are read.
           const auto grid = wall->get_CurtainGrid();
           const auto line = grid->AddGridLine(false, {10, 50, 5}, false);
           document->Regenerate();
           line->AddMullions(line->get_AllSegmentCurves()->get_Item(0), first<MullionType>(), false);
           // Puts a basic wall in the place of the first panel, so the facade also covers a panel
           // that is itself a wall.
           const auto byHand = grid->ChangePanelType(*grid->get_Panels()->begin(), wallTypeOf(WallKind::Basic));
           document->Regenerate();
           // The replaced panel is entered here by hand, and the loop skips it so that it is not
           // listed twice.
           Elements found{wall, byHand};
           for (const auto& panel : grid->get_Panels())
             if (!(panel == byHand)) found.push_back(panel);
           // Without this check a facade that got no mullions would pass unnoticed, as the loop
           // after it would simply add nothing.
           EXPECT_GT(grid->get_Mullions()->get_Size(), 0);
           for (const auto& bar : grid->get_Mullions()) found.push_back(bar);
           return found;
         }},
        {"floor",
         [&] {
           const auto floor = create->NewFloor(loopOf({{0, 80, 0}, {20, 80, 0}, {20, 90, 0}, {0, 90, 0}}), false);
           document->Regenerate();
           // The edge is picked from the floor's geometry, which is why the document is
           // regenerated before.
           return Elements{floor, create->NewSlabEdge(first<SlabEdgeType>(), upperEdgeOf(floor))};
         }},
        {"concrete",
         [&] {
           const auto wall = create->NewWall(Line::get_Bound({0, 100, 0}, {20, 100, 0}), wallTypeOf(WallKind::Basic),
                                             level, 10, 0, false, true);
           document->Regenerate();
           // An upright bar within the wall: x 5 lies between 0 and 20, y 100 is the wall's own
           // line, and 2 to 8 stays inside its height of 10.
           const std::vector<Ref<Curve>> along{Line::get_Bound({5, 100, 2}, {5, 100, 8})};
           const auto bars = Structure::Rebar::CreateFromCurves(
               document, Structure::RebarStyle::Standard, first<Structure::RebarBarType>(), nullptr, nullptr, wall,
               {1, 0, 0}, along, Structure::RebarHookOrientation::Left, Structure::RebarHookOrientation::Left, true,
               true);
           // Set for the same view in which isSeen later compares the list with the drawn lines.
           bars->SetSolidInView(space, true);
           return Elements{wall, bars};
         }},
        {"beam system",
         [&] {
           const auto system = create->NewBeamSystem(loopOf({{0, 110, 0}, {20, 110, 0}, {20, 120, 0}, {0, 120, 0}}),
                                                     level);
           system->set_BeamType(typeOf(BuiltInCategory::OST_StructuralFraming));
           document->Regenerate();
           Elements found{system};
           // The beams are asked for after the type is set and the document regenerated, so the
           // list follows the final layout.
           for (const auto& beam : system->GetAllBeams()) found.push_back(beam);
           return found;
         }},
        {"duct",
         [&] {
           const auto run = duct({0, 140, 5}, {20, 140, 5});
           document->Regenerate();
           const auto type = first<Mechanical::DuctInsulationType>()->get_Id();
           return Elements{run, Mechanical::DuctInsulation::Create(document, run->get_Id(), type, 0.1)};
         }},
    };
  }
  // Sums the solids that stand directly in the geometry; anything else in the list adds nothing.
  // With a view, the shape is the one of that view's phase; with null, it is the shape in the end.
  static double volumeOf(const Ref<Element>& e, const Ref<View>& seenIn) {
    const auto options = New<Options>();
    if (seenIn) options->set_View(seenIn);
    double volume = 0;
    const auto shape = e->get_Geometry(options);
    for (const auto& object : *shape->get_Objects())
      if (const auto solid = as<Solid>(object)) volume += solid->get_Volume();
    return volume;
  }
  void lookAt(ElementId phase) {
    // Makes no change to the document if the view already shows this phase.
    if (!(space->get_Parameter(BuiltInParameter::VIEW_PHASE)->AsElementId() == phase))
      changed([&] { space->get_Parameter(BuiltInParameter::VIEW_PHASE)->Set(phase); });
  }
  double areaIn(const Ref<Wall>& wall, ElementId phase) {
    lookAt(phase);
    return areaOf(wall, space);
  }
  // Volume divided by width gives the face: 40 by 10 at a width of 0.5 is 200 / 0.5 = 400. Parts
  // of a stacked wall may differ in width, so each is divided by its own before adding. This holds
  // for openings that go through the full width.
  static double areaOf(const Ref<Wall>& wall,
                       const Ref<View>& seenIn) {  // of a stacked one, of all that it consists of
    double area = 0;
    for (const eng::VWall* part : static_cast<const eng::VWall&>(wall->native()).getParts())
      area += volumeOf(wrap<Wall>(part), seenIn) / part->getWidth();
    return area;
  }
  void set(const Ref<Element>& e, ElementId created, ElementId demolished) {
    changed([&] {
      // Demolition is cleared first, so that an element going from old/old to now/none never
      // stands as demolished before it was created. All three values change in one step, which a
      // single undo takes back.
      e->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(ElementId());
      e->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(created);
      e->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(demolished);
    });
  }
  bool isSeen(const Ref<Element>& e, ElementId phase) {
    lookAt(phase);
    return isSeen(e);
  }
  // Asks in whatever phase the view has at the moment; the overload with a phase sets it first.
  bool isSeen(const Ref<Element>& e) {
    const auto seen = New<FilteredElementCollector>(document, space->get_Id())->ToElementIds();
    const bool isFound = std::ranges::find(seen, e->get_Id()) != seen.end();
    // What has no geometry of its own, though it may be listed, has no lines to compare with the
    // list.
    if (e->native().getGeometry()) {
      EXPECT_EQ(!pensOf(e).empty(), isFound) << "lists and pictures show the same: " << e->get_Name();
    }
    return isFound;
  }
  std::set<std::uint32_t> pensOf(const Ref<Element>& e) {  // the colours of its lines; none: it is not drawn
    std::set<std::uint32_t> colors;
    // The scene is taken anew on each call, so it shows changes made since the last one. Bodies
    // count under the element's own id, so a part's lines are not found by asking for its whole.
    const eng::Scene scene = eng::takeScene(static_cast<const eng::DBView&>(space->native()));
    for (const eng::Scene::Body& body : scene.bodies)
      if (body.element == e->get_Id()) colors.insert(scene.inks[std::size_t(body.ink)].line.color);
    return colors;
  }
};

// Doors, mouldings, edges, panels, beams and insulation are there as long as what they belong to, whatever happens to
// that.
TEST_F(Renovations, LeaveNothingHangingInTheAir) {
  for (const auto& [name, make] : wholes()) {
    SCOPED_TRACE(name);
    const Elements both = changed(make);
    ASSERT_GT(both.size(), 1u);
    // Dependents with a writable phase get old and no demolition, yet below they must follow the
    // whole. If the whole is created in now, such a part is still expected to be Future in old.
    for (const Ref<Element>& e : both)  // what has a time of its own was always there
      if (!e->get_Parameter(BuiltInParameter::PHASE_CREATED)->get_IsReadOnly()) set(e, old, {});
    // Each row holds the whole's phases, then the status expected in old and in now. Created in
    // old and demolished in now, for example, means New in old and Demolished in now; created and
    // demolished both in old means Temporary there and Past afterwards.
    struct {
      ElementId created, demolished;
      ElementOnPhaseStatus before, after;
    } const times[]{{now, {}, Status::Future, Status::New},
                    {old, {}, Status::New, Status::Existing},
                    {old, now, Status::New, Status::Demolished},
                    {old, old, Status::Temporary, Status::Past}};
    for (const auto& t : times) {
      set(both[0], t.created, t.demolished);
      for (const Ref<Element>& e : both) {
        EXPECT_EQ(e->GetPhaseStatus(old), t.before) << e->get_Name();
        EXPECT_EQ(e->GetPhaseStatus(now), t.after) << e->get_Name();
        // Future and Past are the two states not drawn. Demolished and Temporary elements still
        // show in the phase in which they are taken down.
        EXPECT_EQ(isSeen(e, old), t.before != Status::Future) << e->get_Name();
        EXPECT_EQ(isSeen(e, now), t.after != Status::Past) << e->get_Name();
        EXPECT_EQ(e->get_Level()->get_Id(), level->get_Id()) << e->get_Name();
      }
    }
    set(both[0], old, {});
    // Takes back the preceding set, so the whole returns to the last row, old/old. The last
    // dependent must go back to Past with it.
    document->native().undo();
    EXPECT_EQ(both.back()->GetPhaseStatus(now), Status::Past);
  }
}

// What is made new stands since the last phase; the copy of what is old does not.
TEST_F(Renovations, AreCopiedWithTheirTime) {
  for (const auto& [name, make] : wholes()) {
    SCOPED_TRACE(name);
    const Ref<Element> whole = changed(make)[0];
    EXPECT_EQ(whole->GetPhaseStatus(now), Status::New);
    set(whole, old, {});
    // The copy is made after the whole was moved to old, so Existing proves that the phase was
    // carried over; a fresh element would be New, as checked above.
    const ElementId copy = changed([&] {
      return ElementTransformUtils::CopyElement(document, whole->get_Id(), {100, 0, 0})[0];
    });
    EXPECT_EQ(document->get_Element(copy)->GetPhaseStatus(now), Status::Existing);
  }
}

// Of a set of alternatives, one stands: the primary one, or that on which somebody works. All parts go with it.
TEST_F(Renovations, ShowOneAlternative) {
  eng::ADocument& model = document->native();
  for (const auto& [name, make] : wholes()) {
    SCOPED_TRACE(name);
    ElementId options[2];
    Elements all[2];
    changed([&] {
      const auto set = model.add<eng::DesignOptionSet>();
      for (const int i : {0, 1}) {
        options[i] = eng::DesignOption::create(model, set->id(), i ? "B" : "A");
        // The option must be active before the parts are made, for that is how they come to belong
        // to it. After the loop the second one is still active, hence expectOnly(1) first.
        eng::DesignOption::activate(model, options[i]);
        all[i] = make();
      }
    });
    const auto expectOnly = [&](int seen) {
      for (const int i : {0, 1})
        for (const Ref<Element>& e : all[i]) EXPECT_EQ(isSeen(e), i == seen) << i << e->get_Name();
    };
    expectOnly(1);
    // With no option active the primary one counts, which is the first created until another is
    // named.
    changed([&] { eng::DesignOption::activate(model, {}); });
    expectOnly(0);
    changed([&] { model.edit(*model.only<eng::DesignOptionSet>())->primaryOptionId = options[1]; });
    expectOnly(1);
    // Deleting the set must take its options and their elements along. It also clears the model
    // for the next round, which looks up the one set again.
    changed([&] { document->Delete(wrap<Element>(model.only<eng::DesignOptionSet>())); });
    EXPECT_FALSE(model.find(options[0]) || model.only<eng::VWall>());
  }
}

// Whoever hides a whole, a group or an assembly, or colours it, means all that belongs to it.
TEST_F(Renovations, AreHiddenAndColouredAsWholes) {
  auto cases = wholes();
  cases.emplace_back("group", [&] {
    const Elements walls{newWall({0, 0, 0}, {9, 0, 0}), newWall({0, 5, 0}, {9, 5, 0})};
    const auto members = New<ElementSet>();
    for (const Ref<Element>& wall : walls) members->Insert(wall);
    return Elements{create->NewGroup(members), walls[0], walls[1]};
  });
  cases.emplace_back("assembly", [&] {
    const Elements walls{newWall({0, 0, 0}, {9, 0, 0}), newWall({0, 5, 0}, {9, 5, 0})};
    const std::vector ids{walls[0]->get_Id(), walls[1]->get_Id()};
    return Elements{AssemblyInstance::Create(document, ids, BuiltInCategory::OST_Walls), walls[0], walls[1]};
  });
  for (const auto& [name, make] : cases) {
    SCOPED_TRACE(name);
    const Elements all = changed(make);
    const auto whole = New<ElementSet>();
    whole->Insert(all[0]);
    for (std::size_t i = 1; i < all.size(); ++i) {
      const eng::Element& own = all[i]->native();
      // True if the element has a group or an assembly. Such members are tested even where
      // getWhole gives the element itself.
      const bool isMember = !(own.groupId == ElementId() && own.assemblyInstanceId == ElementId());
      if (&own.getWhole() == &own && !isMember) continue;  // it only hangs there, and has looks of its own
      ASSERT_TRUE(isSeen(all[i])) << all[i]->get_Name();
      changed([&] { space->set_ProjColorOverrideByElement({all[0]->get_Id()}, New<Color>(255, 1, 0)); });
      // Colours are packed with red in the lowest byte: 255 + 1 * 256 = 0x01FF, and blue 255
      // becomes 0xFF0000. Comparing the entire set means that no line may keep another colour.
      EXPECT_EQ(pensOf(all[i]), std::set<std::uint32_t>{0x01FF}) << all[i]->get_Name();
      changed([&] { space->set_ProjColorOverrideByElement({all[i]->get_Id()}, New<Color>(0, 0, 255)); });
      EXPECT_EQ(pensOf(all[i]), std::set<std::uint32_t>{0xFF0000}) << "its own comes first";
      changed([&] { space->Hide(whole); });
      EXPECT_FALSE(isSeen(all[i])) << all[i]->get_Name();
      // The next part of the same whole must be visible again, or the assertion at the top of the
      // loop would stop the test.
      changed([&] { space->Unhide(whole); });
    }
    changed([&] { document->Delete(all[0]); });
  }
  const auto row = changed([&] {
    return LinearArray::Create(document, plan(), newWall({0, 0, 0}, {9, 0, 0})->get_Id(), 3, {0, 5, 0},
                               ArrayAnchorMember::Second);
  });
  EXPECT_FALSE(row->CanBeHidden(space)) << "its members do not know it";
}

// Old windows are replaced by one that is wider, and a door is walled up.
TEST_F(Renovations, ShowWallsAsTheyStood) {
  constexpr double kLength = 40, kHeight = 10;
  for (const WallKind kind : {WallKind::Basic, WallKind::Stacked}) {
    SCOPED_TRACE(int(kind));
    Ref<Wall> wall;
    Ref<FamilyInstance> left, right, door;
    changed([&] {
      wall = wallOf(kind, {0, 0, 0}, {kLength, 0, 0});
      document->Regenerate();
      left = insert(BuiltInCategory::OST_Windows, wall, {10, 0, 3});
      right = insert(BuiltInCategory::OST_Windows, wall, {20, 0, 3});
      door = insert(BuiltInCategory::OST_Doors, wall, {30, 0, 0});
    });
    // The opening is taken as width times height of the type. Both windows use the same type, so
    // the value of the left one serves for the right one too.
    const auto holeOf = [](const Ref<FamilyInstance>& e) {
      const auto type = e->get_Symbol();
      return type->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM)->AsDouble() *
             type->get_Parameter(BuiltInParameter::FAMILY_HEIGHT_PARAM)->AsDouble();
    };
    const double all = kLength * kHeight, ofWindow = holeOf(left), ofDoor = holeOf(door);
    const auto expect = [&](double before, double after) {
      EXPECT_NEAR(areaIn(wall, old), before, 1e-6);
      EXPECT_NEAR(areaIn(wall, now), after, 1e-6);
      EXPECT_NEAR(areaOf(wall, nullptr), after, 1e-6) << "as it is in the end";
    };
    for (const Ref<Element>& e : Elements{wall, left, right, door}) set(e, old, {});
    expect(all - 2 * ofWindow - ofDoor, all - 2 * ofWindow - ofDoor);
    set(door, old, now);
    // The door still stood in old, so its hole stays there; in now the wall is closed again.
    expect(all - 2 * ofWindow - ofDoor, all - 2 * ofWindow);
    set(left, now, {});
    // The left window comes in now, so in old just the right one and the door are cut out.
    expect(all - ofWindow - ofDoor, all - 2 * ofWindow);
    set(wall, old, now);
    // A wall demolished in now keeps the shape in which it last stood, that of old: the right
    // window and the door are open, the newer left window is not.
    expect(all - ofWindow - ofDoor, all - ofWindow - ofDoor);
    changed([&] { document->Delete(wall); });
  }
}

// So do shop fronts and whatever else cuts them; and of the copies of what was there before, none is new.
TEST_F(Renovations, TakeNothingOutOfWallsForWhatHasGone) {
  Ref<Wall> wall, glass;
  Ref<Floor> slab;
  changed([&] {
    wall = wallOf(WallKind::Basic, {0, 0, 0}, {40, 0, 0});
    glass = create->NewWall(Line::get_Bound({10, 0, 0}, {20, 0, 0}), wallTypeOf(WallKind::Curtain), level, 8, 0, false,
                            false);
    slab = create->NewFloor(loopOf({{30, -5, 0}, {35, -5, 0}, {35, 5, 0}, {30, 5, 0}}), false);
    slab->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(5.0);
  });
  // The cut by the slab has to be declared. None is declared for the curtain wall, whose hole is
  // expected simply because it stands within the other wall.
  changed([&] { SolidSolidCutUtils::AddCutBetweenSolids(document, wall, slab); });
  for (const Ref<Element>& e : Elements{wall, glass, slab}) set(e, old, {});
  // The slab runs 10 across the wall, from y -5 to 5, so its volume divided by 10 is the area it
  // takes out of the wall's face.
  const double all = 40 * 10, ofGlass = 10 * 8, ofSlab = volumeOf(slab, nullptr) / 10;
  EXPECT_NEAR(areaIn(wall, old), all - ofGlass - ofSlab, 1e-6);
  set(glass, old, now);
  EXPECT_NEAR(areaIn(wall, old), all - ofGlass - ofSlab, 1e-6);
  // The glass has gone, so its 80 come back in now, while the slab still cuts.
  EXPECT_NEAR(areaIn(wall, now), all - ofSlab, 1e-6);
  set(slab, old, now);
  EXPECT_NEAR(areaIn(wall, old), all - ofGlass - ofSlab, 1e-6);
  EXPECT_NEAR(areaIn(wall, now), all, 1e-6);
  EXPECT_NEAR(areaOf(wall, nullptr), all, 1e-6);
  changed([&] {
    const auto made = ElementTransformUtils::CopyElement(document, wall->get_Id(), {0, 50, 0});
    EXPECT_EQ(document->get_Element(made.front())->get_PhaseCreated()->get_Id(), old);
  });
}

// A shaft through an old floor comes later, and a chimney has gone.
TEST_F(Renovations, ShowFloorsAsTheyStood) {
  Ref<Floor> floor;
  Ref<Wall> shaft, chimney;
  changed([&] {
    floor = create->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), false);
    // Both walls run 6 long, from y 2 to 8, and reach from 4 below the level to 4 above, so they
    // pass right through the floor.
    const auto throughIt = [&](double x) {
      return create->NewWall(Line::get_Bound({x, 2, 0}, {x, 8, 0}), wallTypeOf(WallKind::Basic), level, 8, -4, false,
                             false);
    };
    shaft = throughIt(5), chimney = throughIt(15);
  });
  changed([&] {
    for (const Ref<Wall>& by : {shaft, chimney}) SolidSolidCutUtils::AddCutBetweenSolids(document, floor, by);
  });
  // The floor's area is 20 * 10 = 200, so hole is the share one wall takes: at a width of 0.5, 6 *
  // 0.5 / 200 = 0.015. The floor is measured while both walls cut it, and dividing by 1 - 2 *
  // 0.015 = 0.97 gives the uncut volume. This has to come before the phases are set.
  const double hole = 6 * shaft->get_Width() / 200, one = volumeOf(floor, nullptr) / (1 - 2 * hole);
  set(floor, old, {});
  set(chimney, old, now);
  lookAt(old);
  EXPECT_NEAR(volumeOf(floor, space), one * (1 - hole), 1e-6);
  lookAt(now);
  // The same number as in old, but another hole: there the chimney, here the shaft.
  EXPECT_NEAR(volumeOf(floor, space), one * (1 - hole), 1e-6);
  set(shaft, now, now);
  // A shaft made and removed within now leaves no hole, and the chimney has gone too, so the floor
  // is whole. The view still shows now.
  EXPECT_NEAR(volumeOf(floor, space), one, 1e-6);
  EXPECT_NEAR(floor->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(), one, 1e-6);
}

// Another model shows in a picture as it is in the end.
TEST_F(Renovations, ShowWhatStandsInLinkedModels) {
  // The process id keeps test runs that go on at the same time from sharing a file.
  const std::string file = testing::TempDir() + "renovated" + std::to_string(getpid()) + ".tarsil";
  changed([&] {
    eng::ADocument& model = document->native();
    newWall({0, 0, 0}, {9, 0, 0});
    newWall({0, 9, 0}, {9, 9, 0})->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(now);
    const auto set = model.add<eng::DesignOptionSet>();
    for (const double x : {20.0, 30.0, 40.0}) {
      eng::DesignOption::activate(model, eng::DesignOption::create(model, set->id(), std::to_string(int(x))));
      newWall({x, 0, 0}, {x, 9, 0});
    }
    // Saved with no option active, so that the primary alternative, the wall at 20, is the one
    // that stands.
    eng::DesignOption::activate(model, {});
  });
  document->SaveAs(String(file));
  document->Close(false);
  // From here on old, now and space belong to the closed document, so the view is looked up afresh
  // below.
  document = newProject();
  eng::ADocument& host = document->native();
  changed([&] { eng::TxlLinkInstance::create(host, eng::TxlLinkSymbol::create(host, file)); });
  // Of the five walls in the file two remain: the plain one and that of the first alternative. The
  // demolished wall and the other two alternatives must not appear.
  EXPECT_EQ(eng::takeScene(host.at<eng::DBView>(first<View3D>()->get_Id())).bodies.size(), 2u);
  std::filesystem::remove(file);
}

}  // namespace
