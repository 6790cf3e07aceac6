// What can be done to roofs.
#include "interface/DB/datums/Datums.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// The setters of a footprint roof take the line as the key to one edge, so a line is of use only
// together with the roof whose profile it came from. The two are handed on as a pair for that
// reason.
struct Eave {  // a line of a roof's footprint
  Ref<FootPrintRoof> roof;
  Ref<ModelCurve> line;
};
// Takes a roof, then one line of its first profile. Other profiles, if the footprint has them, are
// not reached. The number from pick is used as an index, so it has to lie below the size of the
// profile.
static Eave someEave(Doer& d) {
  const auto roof = d.one<FootPrintRoof>();
  const auto lines = roof->GetProfiles()->get_Item(0);
  return {roof, lines->get_Item(d.pick(lines->get_Size()))};
}
// Two lines that meet above the middle of a and b. The ends are raised by height and the top by
// one and a half times that: with height 9 and both points at level 0, the ends lie at 9 and the
// top at 13.5.
static Ref<CurveArray> tent(const XYZ& a, const XYZ& b, double height) {
  const auto profile = New<CurveArray>();
  const XYZ up(0, 0, height), top = (a + b) / 2 + up * 1.5;
  profile->Append(Line::get_Bound(a + up, top));
  profile->Append(Line::get_Bound(top, b + up));
  return profile;
}

// The setup for the deeds below, which need a footprint roof, an extrusion roof and roof types to
// work on.
static void addRoofs(Doer& d) {  // one over walls, one along a plane
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  const auto sides = loopOf({at, at + XYZ(30, 0, 0), at + XYZ(30, 25, 0), at + XYZ(0, 25, 0)});
  for (const Ref<Curve>& side : *sides) d.create()->NewWall(side, level, false);
  // Only a type with layers will do, so types whose compound structure is null are passed over.
  const auto type = d.one<RoofType>([](const Ref<RoofType>& t) { return bool(t->GetCompoundStructure()); });
  const auto lines = New<ModelCurveArray>();
  // The call fills lines with the model curves of the footprint. The slopes can be set only
  // through these, not through the curves in sides.
  const auto hip = d.create()->NewFootPrintRoof(sides, level, type, lines);
  // In a loop of four, sides 0 and 2 lie opposite each other, here the two that are 30 long. The
  // other two get no slope here.
  for (const int i : {0, 2}) hip->set_DefinesSlope(lines->get_Item(i), true);
  hip->set_EaveCuts(EaveCutterType::TwoCutPlumb);
  type->Duplicate(d.newName());
  const XYZ a = at + XYZ(0, 30, 0), b = at + XYZ(20, 30, 0);
  // The plane holds a and b and stands upright, so the tent drawn between them lies in it. At 30
  // along Y it is 5 beyond the far side of the first roof, which ends at 25.
  const auto plane = d.create()->NewReferencePlane(a, b, XYZ(0, 0, 1), nullptr);
  d.create()->NewExtrusionRoof(tent(a, b, 9), plane, level, type, 0, 9);
}

static const Deed toRoofs[] = {
    {"NewFootPrintRoof",
     [](Doer& d) {
       const auto sides = d.rectangle();
       const auto level = d.one<Level>();
       const auto lines = New<ModelCurveArray>();
       const auto roof = d.create()->NewFootPrintRoof(sides, level, d.one<RoofType>(), lines);
       // pick(4) is zero for one of its four values, so a line may stay without a slope, and now
       // and then all of them do.
       for (const Ref<ModelCurve>& line : *lines)
         if (d.pick(4)) roof->set_DefinesSlope(line, true);
     }},
    {"NewExtrusionRoof",
     [](Doer& d) {
       const auto line = d.line();
       const XYZ a = line->get_EndPoint(0), b = line->get_EndPoint(1);
       const auto plane = d.create()->NewReferencePlane(a, b, XYZ(0, 0, 1), nullptr);
       const auto level = d.one<Level>();
       const auto type = d.one<RoofType>();
       // The far end is at least 5 while the near one is 0, so the extrusion has a length whatever
       // number is drawn.
       d.create()->NewExtrusionRoof(tent(a, b, d.number(8, 16)), plane, level, type, 0, d.number(5, 25));
     }},
    {"NewOpening, roof",
     [](Doer& d) {
       const auto roof = d.one<RoofBase>();
       const auto sides = d.rectangle();
       d.create()->NewOpening(roof, sides, d.perhaps());
     }},
    SETS(RoofBase, RoofType, d.one<RoofType>()),
    SETS(RoofBase, EaveCuts,
         d.oneOf({EaveCutterType::PlumbCut, EaveCutterType::TwoCutSquare, EaveCutterType::TwoCutPlumb})),
    SETS(RoofBase, FasciaDepth, d.number(0.1, 0.5)),
    {"FootPrintRoof.DefinesSlope",
     [](Doer& d) {
       const auto [roof, line] = someEave(d);
       // Writes the opposite of what it reads, so the deed asks for a change whichever state the
       // line is in.
       roof->set_DefinesSlope(line, !roof->get_DefinesSlope(line));
     }},
    {"FootPrintRoof.SlopeAngle",
     [](Doer& d) {
       const auto [roof, line] = someEave(d);
       roof->set_SlopeAngle(line, d.number(0.1, 1.2));
     }},
    {"FootPrintRoof.Offset",
     [](Doer& d) {
       const auto [roof, line] = someEave(d);
       roof->set_Offset(line, d.number(0, 2));
     }},
    {"FootPrintRoof.Overhang",
     [](Doer& d) {
       const auto [roof, line] = someEave(d);
       roof->set_Overhang(line, d.number(0, 3));
     }},
    {"FootPrintRoof.ExtendIntoWall",
     [](Doer& d) {
       const auto [roof, line] = someEave(d);
       roof->set_ExtendIntoWall(line, !roof->get_ExtendIntoWall(line));
     }},
};
static const Subject roofs("Roofs", addRoofs, toRoofs);
