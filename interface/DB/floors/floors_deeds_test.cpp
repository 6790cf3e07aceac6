// What can be done to floors, the heights of their points, and the footings below walls.
#include "engine/slabs/Floor.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Usage = Structure::SlabFoundationType;

// Asks for a floor that is already awake, because ModifySubElement and DrawSplitLine throw on a
// sleeping one. The editor is tested for null first, since a floor may have none.
static Ref<SlabShapeEditor> editorOfFloor(Doer& d) {
  return d
      .one<Floor>([](const Ref<Floor>& floor) {
        const auto editor = floor->get_SlabShapeEditor();
        return editor && editor->get_IsEnabled();
      })
      ->get_SlabShapeEditor();
}
// Reads the points afresh on each call, so the chosen tag belongs to the present shape even after
// earlier deeds changed it.
static Ref<SlabShapeVertex> pointOfFloor(Doer& d, const Ref<SlabShapeEditor>& editor) {
  const auto points = editor->get_SlabShapeVertices();
  return points->get_Item(d.pick(points->get_Size()));
}

// Sets up what the deeds look for: two floors of 30 by 25 with the same outline, one 9 higher than
// the other, and a wall.
static void addFloors(Doer& d) {
  const XYZ at = d.plot();
  const auto sides = loopOf({at, at + XYZ(30, 0, 0), at + XYZ(30, 25, 0), at + XYZ(0, 25, 0)});
  const auto floor = d.create()->NewFloor(sides, true);
  // The copy leaves at least two floor types in the document, so setting FloorType can be a real
  // change.
  floor->set_FloorType(as<FloorType>(floor->get_FloorType()->Duplicate(d.newName())));
  const auto higher = loopOf({at + XYZ(0, 0, 9), at + XYZ(30, 0, 9), at + XYZ(30, 25, 9), at + XYZ(0, 25, 9)});
  // Woken here so that editorOfFloor has a floor to find from the start.
  d.create()->NewFloor(higher, false)->get_SlabShapeEditor()->Enable();
  // Runs at y = 30, 5 beyond the floors' edge at y = 25, and gives NewFoundationWall a wall to
  // work with.
  d.create()->NewWall(Line::get_Bound(at + XYZ(0, 30, 0), at + XYZ(30, 30, 0)), d.one<Level>(), false);
}

static const Deed toFloors[] = {
    {"NewFloor",
     [](Doer& d) {
       // Each draw gets its own statement because C++ leaves the order of evaluating arguments
       // open; drawn inside the call, the values could come in a different order from one compiler
       // to the next.
       const auto sides = d.rectangle();
       const auto type = d.one<FloorType>();
       const auto level = d.one<Level>();
       d.create()->NewFloor(sides, type, level, d.perhaps());
     }},
    {"NewFloor, without a type", [](Doer& d) { d.create()->NewFloor(d.rectangle(), nullptr, nullptr, false); }},
    {"NewFoundationSlab",
     [](Doer& d) {
       const auto sides = d.rectangle();
       d.create()->NewFoundationSlab(sides, nullptr, d.one<Level>(), false, XYZ(0, 0, 1));
     }},
    {"NewSlab",
     [](Doer& d) {
       const auto sides = d.rectangle();
       const auto arrow = d.line();
       const auto level = d.one<Level>();
       d.create()->NewSlab(sides, level, arrow, d.number(0, 0.4), false);
     }},
    {"NewOpening, floor",
     [](Doer& d) {
       const auto floor = d.one<Floor>();
       const auto sides = d.rectangle();
       d.create()->NewOpening(floor, sides, d.perhaps());
     }},
    {"NewOpening, shaft",
     [](Doer& d) {
       const auto level = d.one<Level>();
       d.create()->NewOpening(level, nullptr, d.rectangle());
     }},
    {"NewFoundationWall",
     [](Doer& d) {
       const auto type = d.one<ContFootingType>();
       d.create()->NewFoundationWall(type, d.one<Wall>());
     }},
    SETS(Floor, FloorType, d.one<FloorType>()),
    SETS(Floor, StructuralUsage, d.oneOf({Usage::SlabOneWay, Usage::SlabTwoWay, Usage::SlabOnGrade})),
    SETS(Floor, SpanDirectionAngle, d.number(0, 3)),
    {"SlabShapeEditor.Enable",
     [](Doer& d) {
       // Asks only for an editor, not for an awake slab, so Enable may also meet a floor that is
       // already enabled.
       const auto hasEditor = [](const Ref<Floor>& floor) { return bool(floor->get_SlabShapeEditor()); };
       d.one<Floor>(hasEditor)->get_SlabShapeEditor()->Enable();
     }},
    {"SlabShapeEditor.DrawPoint",
     [](Doer& d) {
       const auto editor = editorOfFloor(d);
       // A point beside the floor is allowed: DrawPoint answers null, and the result is not used.
       editor->DrawPoint(d.point() + XYZ(1, 1, 0));
     }},
    {"SlabShapeEditor.ModifySubElement",
     [](Doer& d) {
       const auto editor = editorOfFloor(d);
       const auto point = pointOfFloor(d, editor);
       // The range runs to both sides of zero, so points go below the flat slab as well as above
       // it.
       editor->ModifySubElement(point, d.number(-1, 1));
     }},
    {"SlabShapeEditor.DrawSplitLine",
     [](Doer& d) {
       const auto editor = editorOfFloor(d);
       // The two picks are independent, so both can land on the same point.
       const auto from = pointOfFloor(d, editor), to = pointOfFloor(d, editor);
       editor->DrawSplitLine(from, to);
     }},
    {"SlabShapeEditor.ResetSlabShape", [](Doer& d) { editorOfFloor(d)->ResetSlabShape(); }},
};
// Defined after the functions and the table it is given, which ties the setup to the deeds that
// depend on it.
static const Subject floors("Floors", addFloors, toFloors);

// --- ceilings, which come with IFC files

static Ref<CeilingAndFloor> someCeiling(Doer& d) {
  // Floors can be of this interface class too, so the engine object behind the element decides
  // whether it is a ceiling.
  return d.one<CeilingAndFloor>(
      [](const Ref<CeilingAndFloor>& e) { return eng::cast<eng::Ceiling>(&e->native()) != nullptr; });
}

// Works on the engine's model directly, not through d.create() as addFloors does. The type is
// added before the ceiling because the ceiling refers to it by id.
static void addCeilings(Doer& d) {
  eng::ADocument& model = d.document->native();
  const eng::geo::Vec at = eng::geo::toVec(d.plot());
  const auto type = model.add<eng::CeilingAttributes>();
  type->name = d.newName();
  type->layers = {eng::Layer{0.05, {}}, eng::Layer{0.1, {}}};
  const auto ceiling = model.add<eng::Ceiling>();
  ceiling->typeId = type->id();
  ceiling->levelId = d.one<Level>()->get_Id();
  ceiling->heightAboveLevel = 8.5;
  // Three corners make a right triangle with legs of 20 and 12, half of a 20 by 12 rectangle, so
  // an outline here is not always four-sided.
  const eng::geo::Vec corners[]{at, at + eng::geo::Vec{20, 0, 0}, at + eng::geo::Vec{20, 12, 0}};
  ceiling->drawOutline(eng::geo::CurveLoop::polygon(corners).curves);
}

static const Deed toCeilings[] = {
    {"NewOpening, ceiling",
     [](Doer& d) {
       // The ceiling is drawn before the rectangle, in the same order as floor and sides in the
       // floor opening deed.
       const auto ceiling = someCeiling(d);
       const auto sides = d.rectangle();
       d.create()->NewOpening(ceiling, sides, d.perhaps());
     }},
};
static const Subject ceilings("Ceilings", addCeilings, toCeilings);
