// What can be done to bars in concrete.
#include "interface/DB/floors/Floor.h"
#include "interface/DB/reinforcement/Rebar.h"
#include "interface/DB/reinforcement/RebarHostData.h"
#include "interface/DB/reinforcement/RebarShape.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/reinforcement/Regions.h"
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;

static Ref<Rebar> newBars(Doer& d, const Ref<Element>& host, const XYZ& from, const XYZ& to) {
  const XYZ way = (to - from).Normalize();
  return Rebar::CreateFromCurves(d.document, RebarStyle::Standard, d.one<RebarBarType>(), nullptr, nullptr, host,
                                 XYZ(-way.get_Y(), way.get_X(), 0), {Line::get_Bound(from, to)},
                                 RebarHookOrientation::Left, RebarHookOrientation::Left, true, true);
}
static Ref<Floor> slabForBars(Doer& d) {
  return d.one<Floor>([](const Ref<Floor>& floor) {
    const auto data = RebarHostData::GetRebarHostData(floor);
    return data && data->IsValidHost();
  });
}

static void addReinforcement(Doer& d) {
  const XYZ at = d.plot();
  const auto sides = loopOf({at, at + XYZ(30, 0, 0), at + XYZ(30, 20, 0), at + XYZ(0, 20, 0)});
  const auto slab = d.create()->NewFloor(sides, nullptr, nullptr, true);
  d.document->Regenerate();
  d.create()->NewRebarBarType();
  newBars(d, slab, at + XYZ(1, 1, -0.3), at + XYZ(29, 1, -0.3))->SetLayoutAsFixedNumber(5, 10, true, true, true);
  d.create()->NewAreaReinforcement(slab, sides, XYZ(1, 0, 0));
  RebarCoverType::Create(d.document, d.newName(), 0.1);
}

static const Deed toReinforcement[] = {
    {"NewRebarBarType", [](Doer& d) { d.create()->NewRebarBarType(); }},
    {"NewAreaReinforcement",
     [](Doer& d) {
       const auto slab = slabForBars(d);
       d.create()->NewAreaReinforcement(slab, d.rectangle(), XYZ(1, 0, 0));
     }},
    {"NewPathReinforcement",
     [](Doer& d) {
       const auto slab = slabForBars(d);
       const auto path = New<CurveArray>();
       path->Append(d.line());
       d.create()->NewPathReinforcement(slab, path, d.perhaps());
     }},
    {"Rebar.CreateFromCurves",
     [](Doer& d) {
       const auto slab = slabForBars(d);
       const auto line = d.line();
       newBars(d, slab, line->get_EndPoint(0) - XYZ(0, 0, 0.3), line->get_EndPoint(1) - XYZ(0, 0, 0.3));
     }},
    SETS(Rebar, BarType, d.one<RebarBarType>()),
    SETS(Rebar, RebarShape, d.one<RebarShape>()),
    SETS(Rebar, IncludeFirstBar, d.perhaps()),
    SETS(Rebar, NumberOfBarPositions, 2 + d.pick(9)),
    SETS(Rebar, ArrayLength, d.number(1, 15)),
    SETS(Rebar, BarsOnNormalSide, d.perhaps()),
    {"Rebar.SetLayoutAsSingle", [](Doer& d) { d.one<Rebar>()->SetLayoutAsSingle(); }},
    {"Rebar.SetLayoutAsMaximumSpacing",
     [](Doer& d) {
       const auto bars = d.one<Rebar>();
       const double spacing = d.number(0.3, 2), length = d.number(1, 15);
       bars->SetLayoutAsMaximumSpacing(spacing, length, d.perhaps(), true, true);
     }},
    SETS(RebarBarType, BarDiameter, d.number(0.02, 0.1)),
    SETS(RebarBarType, StandardBendDiameter, d.number(0.2, 0.5)),
    SETS(RebarCoverType, CoverDistance, d.number(0.05, 0.2)),
    {"RebarHostData.SetCommonCoverType",
     [](Doer& d) {
       const auto slab = slabForBars(d);
       RebarHostData::GetRebarHostData(slab)->SetCommonCoverType(d.one<RebarCoverType>());
     }},
};
static const Subject reinforcement("Reinforcement", addReinforcement, toReinforcement);
