// What can be done to floors, the heights of their points, and the footings below walls.
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Usage = Structure::SlabFoundationType;

static Ref<SlabShapeEditor> editorOfFloor(Doer& d) {
  return d
      .one<Floor>([](const Ref<Floor>& floor) {
        const auto editor = floor->get_SlabShapeEditor();
        return editor && editor->get_IsEnabled();
      })
      ->get_SlabShapeEditor();
}
static Ref<SlabShapeVertex> pointOfFloor(Doer& d, const Ref<SlabShapeEditor>& editor) {
  const auto points = editor->get_SlabShapeVertices();
  return points->get_Item(d.pick(points->get_Size()));
}

static void addFloors(Doer& d) {
  const XYZ at = d.plot();
  const auto sides = loopOf({at, at + XYZ(30, 0, 0), at + XYZ(30, 25, 0), at + XYZ(0, 25, 0)});
  const auto floor = d.create()->NewFloor(sides, true);
  floor->set_FloorType(as<FloorType>(floor->get_FloorType()->Duplicate(d.newName())));
  const auto higher = loopOf({at + XYZ(0, 0, 9), at + XYZ(30, 0, 9), at + XYZ(30, 25, 9), at + XYZ(0, 25, 9)});
  d.create()->NewFloor(higher, false)->get_SlabShapeEditor()->Enable();
  d.create()->NewWall(Line::get_Bound(at + XYZ(0, 30, 0), at + XYZ(30, 30, 0)), d.one<Level>(), false);
}

static const Deed toFloors[] = {
    {"NewFloor",
     [](Doer& d) {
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
       const auto hasEditor = [](const Ref<Floor>& floor) { return bool(floor->get_SlabShapeEditor()); };
       d.one<Floor>(hasEditor)->get_SlabShapeEditor()->Enable();
     }},
    {"SlabShapeEditor.DrawPoint",
     [](Doer& d) {
       const auto editor = editorOfFloor(d);
       editor->DrawPoint(d.point() + XYZ(1, 1, 0));
     }},
    {"SlabShapeEditor.ModifySubElement",
     [](Doer& d) {
       const auto editor = editorOfFloor(d);
       const auto point = pointOfFloor(d, editor);
       editor->ModifySubElement(point, d.number(-1, 1));
     }},
    {"SlabShapeEditor.DrawSplitLine",
     [](Doer& d) {
       const auto editor = editorOfFloor(d);
       const auto from = pointOfFloor(d, editor), to = pointOfFloor(d, editor);
       editor->DrawSplitLine(from, to);
     }},
    {"SlabShapeEditor.ResetSlabShape", [](Doer& d) { editorOfFloor(d)->ResetSlabShape(); }},
};
static const Subject floors("Floors", addFloors, toFloors);
