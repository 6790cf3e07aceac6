// What can be done to profiles along the edges of floors and roofs.
#include "interface/DB/edges/HostedSweep.h"
#include "interface/DB/edges/Sweeps.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Asks for an edge up to 200 times and takes the first whose two ends differ in height by less
// than 1e-9. An edge from z = 10 to z = 10 is taken, one from 10 to 12 is not.
static Ref<Reference> levelEdge(Doer& d, const Ref<Element>& of) {
  for (int tries = 0; tries < 200; ++tries)
    if (const auto edge = d.edgeOf(of); std::abs((edge->Evaluate(1) - edge->Evaluate(0)).get_Z()) < 1e-9)
      return edge->get_Reference();
  d.pick(0);  // a slab that slopes aslant has none, and he refuses
  return nullptr;
}

static void addEdges(Doer& d) {
  const XYZ at = d.plot();
  const auto sides = loopOf({at, at + XYZ(30, 0, 0), at + XYZ(30, 25, 0), at + XYZ(0, 25, 0)});
  const auto floor = d.create()->NewFloor(sides, true);
  // Roof types without a compound structure are passed over.
  const auto type = d.one<RoofType>([](const Ref<RoofType>& t) { return bool(t->GetCompoundStructure()); });
  const auto roof = d.create()->NewFootPrintRoof(sides, d.one<Level>(), type, New<ModelCurveArray>());
  // levelEdge reads the edges of the floor and the roof just made, so their shapes must be brought
  // up to date first.
  d.document->Regenerate();
  // The sweep is made with a null type and still has one to duplicate. The copy gives the
  // SlabEdge.SlabEdgeType deed a second type to choose.
  d.create()->NewSlabEdge(nullptr, levelEdge(d, floor))->get_SlabEdgeType()->Duplicate(d.newName());
  d.create()->NewGutter(nullptr, levelEdge(d, roof));
}

static const Deed toEdges[] = {
    {"NewSlabEdge", [](Doer& d) { d.create()->NewSlabEdge(nullptr, levelEdge(d, d.one<Floor>())); }},
    {"NewGutter", [](Doer& d) { d.create()->NewGutter(nullptr, levelEdge(d, d.one<RoofBase>())); }},
    {"NewFascia", [](Doer& d) { d.create()->NewFascia(nullptr, levelEdge(d, d.one<RoofBase>())); }},
    SETS(HostedSweep, HorizontalOffset, d.number(-1, 1)),
    SETS(HostedSweep, VerticalOffset, d.number(-1, 1)),
    SETS(HostedSweep, Angle, d.number(-1, 1)),
    {"HostedSweep.HorizontalFlip", [](Doer& d) { d.one<HostedSweep>()->HorizontalFlip(); }},
    {"HostedSweep.VerticalFlip", [](Doer& d) { d.one<HostedSweep>()->VerticalFlip(); }},
    {"HostedSweep.AddSegment",
     [](Doer& d) {
       // The sweep and the floor are drawn separately, so the new segment may lie on a floor that
       // the sweep does not run along yet.
       const auto sweep = d.one<SlabEdge>();
       sweep->AddSegment(levelEdge(d, d.one<Floor>()));
     }},
    {"SlabEdge.SlabEdgeType",
     [](Doer& d) {
       // The type is drawn from all slab edge types, so it can be the one that the edge has
       // already.
       const auto edge = d.one<SlabEdge>();
       edge->set_SlabEdgeType(d.one<SlabEdgeType>());
     }},
};
static const Subject edges("Edges", addEdges, toEdges);
