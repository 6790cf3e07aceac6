// What can be done to bars in concrete.
#include "interface/DB/floors/Floor.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/reinforcement/Rebar.h"
#include "interface/DB/reinforcement/RebarHostData.h"
#include "interface/DB/reinforcement/RebarShape.h"
#include "interface/DB/reinforcement/RebarShapeDefinition.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/reinforcement/Regions.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;
using enum BuiltInParameter;

// --- what is there

static constexpr auto holdsBars = [](const Ref<Element>& e) {
  // Data may be null, which counts as no host; so whoever gets an element through this test may
  // use its host data without asking again.
  const auto data = RebarHostData::GetRebarHostData(e);
  return data && data->IsValidHost();
};
static Ref<Floor> slabForBars(Doer& d) { return d.one<Floor>(holdsBars); }
// Walls and slabs both take bars, and either may come up; deeds that need a level host ask for
// slabForBars instead.
static Ref<Element> hostForBars(Doer& d) {
  if (d.perhaps()) return slabForBars(d);
  return d.one<Wall>(holdsBars);
}
// Goes by the shape's exact name, so "Spiral" must be spelt as in the document.
static Ref<Rebar> barsBentAs(Doer& d, const char* shape) {
  return d.one<Rebar>([=](const Ref<Rebar>& bars) { return bars->get_RebarShape()->get_Name() == String(shape); });
}

// --- new bars

static Ref<Rebar> newBars(Doer& d, const Ref<Element>& host, const XYZ& from, const XYZ& to) {
  // The two ends must differ, for a line without length has no direction.
  const XYZ way = (to - from).Normalize();
  // The normal stands square to the bar and is the direction in which a layout spreads the set. A
  // bar along (0.6, 0.8, 0) gets (-0.8, 0.6, 0). For an upright bar that formula would give (0, 0,
  // 0), so bars steeper than about 64 degrees take the x axis.
  const XYZ normal = std::abs(way.get_Z()) > 0.9 ? XYZ(1, 0, 0) : XYZ(-way.get_Y(), way.get_X(), 0);
  return Rebar::CreateFromCurves(d.document, RebarStyle::Standard, d.one<RebarBarType>(), nullptr, nullptr, host,
                                 normal, {Line::get_Bound(from, to)}, RebarHookOrientation::Left,
                                 RebarHookOrientation::Left, true, true);
}
static Ref<Rebar> bentBars(Doer& d, const Ref<RebarShape>& shape, const Ref<Element>& host, const XYZ& corner) {
  // The two vectors lie in plan, so the shape is laid flat, 2 ft each way from the corner.
  return Rebar::CreateFromRebarShape(d.document, shape, d.one<RebarBarType>(), host, corner, {2, 0, 0}, {0, 2, 0});
}
// Two straight bars above each other, and what connects them.
static Ref<RebarShape> newChair(Doer& d, const String& name) {
  // Two different parameters are needed, one for the length of the bar and one for the depth; at()
  // throws if the document has fewer.
  const auto lengths = RebarShapeParameters::GetAllRebarShapeParameters(d.document);
  const auto line = New<RebarShapeDefinitionBySegments>(d.document, 1);
  line->AddParameter(lengths.at(0), 3);
  line->AddParameter(lengths.at(1), 0.5);
  // Segment 0, the only one, runs along the x axis of the shape's own plane.
  line->SetSegmentFixedDirection(0, 1, 0);
  // Ties the segment's length to the first parameter, which starts at 3; the direction alone would
  // leave the length open.
  line->AddConstraintParallelToSegment(0, lengths.at(0), false, false);
  const auto planes = New<RebarShapeMultiplanarDefinition>(0.1);
  // The depth between the two planes is read from the second parameter, which was given 0.5 above.
  // A shape with such a definition is what chair() looks for later.
  planes->set_DepthParamId(lengths.at(1));
  planes->SetPresenceOfSegments(true, false, true);
  const auto made = RebarShape::Create(d.document, line, planes, RebarStyle::Standard,
                                       StirrupTieAttachmentType::ExteriorFace, 0, RebarHookOrientation::Left, 0,
                                       RebarHookOrientation::Left, 0);
  made->set_Name(name);
  return made;
}

// Lays out one of each thing the deeds below look for: hosts, straight sets, a spiral, a chair, an
// area, a path and a cover type. Whoever adds a deed for another kind of element should add that
// element here too.
static void addReinforcement(Doer& d) {
  const XYZ at = d.plot();
  const auto sides = loopOf({at, at + XYZ(30, 0, 0), at + XYZ(30, 20, 0), at + XYZ(0, 20, 0)});
  const auto slab = d.create()->NewFloor(sides, nullptr, nullptr, true);
  // The wall stands 10 ft beyond the slab's far edge, so each has its bars to itself.
  const auto wall = d.create()->NewWall(Line::get_Bound(at + XYZ(0, 30, 0), at + XYZ(20, 30, 0)), d.one<Level>(), true);
  // The hosts must have their geometry before bars are put into them.
  d.document->Regenerate();
  // newBars and bentBars take a bar type from the document, so there must be one before the first
  // call.
  d.create()->NewRebarBarType();
  // The bar runs along x, so the set spreads along y: 5 bars over 10 ft, 2.5 ft apart, from y = 1
  // to y = 11 of the slab's 20.
  newBars(d, slab, at + XYZ(1, 1, -0.3), at + XYZ(29, 1, -0.3))->SetLayoutAsFixedNumber(5, 10, true, true, true);
  // Upright bars spread along x, here along the wall: 18 ft with at most 1 ft between them makes
  // 19 bars, from 1 ft to 19 ft of its 20.
  newBars(d, wall, at + XYZ(1, 30, 1), at + XYZ(1, 30, 7))->SetLayoutAsMaximumSpacing(1, 18, true, true, true);
  // This shape isn't made here; the document has to bring it along.
  const auto spiral = d.one<RebarShape>([](const Ref<RebarShape>& s) { return s->get_Name() == String("Spiral"); });
  bentBars(d, spiral, slab, at + XYZ(5, 5, -10));
  bentBars(d, newChair(d, d.newName() + " chair"), slab, at + XYZ(9, 9, -0.8));
  // The area takes the slab's own outline and so covers all of it.
  d.create()->NewAreaReinforcement(slab, sides, XYZ(1, 0, 0));
  const auto path = New<CurveArray>();
  // The path follows one long edge of the slab.
  path->Append(Line::get_Bound(at, at + XYZ(30, 0, 0)));
  d.create()->NewPathReinforcement(slab, path, false);
  RebarCoverType::Create(d.document, d.newName(), 0.1);
}

// --- what can be done

template<class P> static void setParameter(Doer& d, BuiltInParameter id, const auto& value) {
  // Not every element of a class has every parameter, so only one that has this one is taken; Set
  // then never meets a null.
  const auto found = d.one<P>([=](const Ref<P>& e) { return e->get_Parameter(id) != nullptr; });
  found->get_Parameter(id)->Set(value);
}
static Ref<Rebar> chair(Doer& d) {
  // Flat shapes have no multiplanar definition and give null; only bars with one have a depth that
  // can be set.
  return d.one<Rebar>(
      [](const Ref<Rebar>& bars) { return bars->get_RebarShape()->GetMultiplanarDefinition() != nullptr; });
}
// Makes one entry of the table: OF_HOOKS(SetHookLength, d.number(0.1, 1)) becomes
// "RebarBarType.SetHookLength" with a function that picks a bar type and a hook type and sets the
// value for that pair. The value is an expression placed inside the function, so it is worked out
// anew whenever the deed is done, and it may use d.
#define OF_HOOKS(member, ...)                                     \
  {                                                               \
    "RebarBarType." #member, [](Doer& d) {                        \
      const auto bar = d.one<RebarBarType>();                     \
      bar->member(d.one<RebarHookType>()->get_Id(), __VA_ARGS__); \
    }                                                             \
  }

// Entries hold no elements of their own: each function finds what it needs through the Doer at the
// moment it runs, since earlier deeds may have changed the document.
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
       // Both ends come from the same line and go down by the same 0.3 ft, so the bar stays
       // parallel to it and lies below the slab's upper side, like the bars in addReinforcement.
       newBars(d, slab, line->get_EndPoint(0) - XYZ(0, 0, 0.3), line->get_EndPoint(1) - XYZ(0, 0, 0.3));
     }},
    {"Rebar.CreateFromRebarShape",
     [](Doer& d) {
       // Any shape will do, the spiral and the chairs included, and it may land in a wall as well
       // as in a slab.
       const auto shape = d.one<RebarShape>();
       const auto host = hostForBars(d);
       bentBars(d, shape, host, d.point());
     }},
    SETS(Rebar, BarType, d.one<RebarBarType>()),
    SETS(Rebar, RebarShape, d.one<RebarShape>()),
    SETS(Rebar, Host, hostForBars(d)),
    SETS(Rebar, MaxSpacing, d.number(0.3, 2)),
    SETS(Rebar, IncludeFirstBar, d.perhaps()),
    SETS(Rebar, IncludeLastBar, d.perhaps()),
    SETS(Rebar, NumberOfBarPositions, 2 + d.pick(9)),
    SETS(Rebar, ArrayLength, d.number(1, 15)),
    SETS(Rebar, BarsOnNormalSide, d.perhaps()),
    {"Rebar.SetLayoutAsSingle", [](Doer& d) { d.one<Rebar>()->SetLayoutAsSingle(); }},
    {"Rebar.SetLayoutAsMaximumSpacing",
     [](Doer& d) {
       const auto bars = d.one<Rebar>();
       // Each number gets its own statement, because C++ leaves open in which order the arguments
       // of a call are worked out.
       const double spacing = d.number(0.3, 2), length = d.number(1, 15);
       bars->SetLayoutAsMaximumSpacing(spacing, length, d.perhaps(), true, true);
     }},
    {"Rebar.SetLayoutAsMinimumClearSpacing",
     [](Doer& d) {
       const auto bars = d.one<Rebar>();
       const double spacing = d.number(0.3, 2), length = d.number(1, 15);
       bars->SetLayoutAsMinimumClearSpacing(spacing, length, d.perhaps(), true, true);
     }},
    {"Rebar.SetLayoutAsNumberWithSpacing",
     [](Doer& d) {
       const auto bars = d.one<Rebar>();
       const double spacing = d.number(0.3, 2);
       // pick(9) gives 0 to 8, so there are 2 to 10 bars: a spacing needs at least two.
       bars->SetLayoutAsNumberWithSpacing(2 + d.pick(9), spacing, true, true, true);
     }},
    {"Rebar.SetLayoutAsFixedNumber",
     [](Doer& d) {
       const auto bars = d.one<Rebar>();
       const double length = d.number(1, 15);
       // The length is shared out among the gaps, one fewer than the bars; starting at 2 keeps at
       // least one gap.
       bars->SetLayoutAsFixedNumber(2 + d.pick(9), length, true, true, true);
     }},
    {"Rebar.Height", [](Doer& d) { barsBentAs(d, "Spiral")->set_Height(d.number(1, 9)); }},
    {"Rebar.Pitch", [](Doer& d) { barsBentAs(d, "Spiral")->set_Pitch(d.number(0.2, 1)); }},
    {"Rebar.BaseFinishingTurns", [](Doer& d) { barsBentAs(d, "Spiral")->set_BaseFinishingTurns(d.pick(4)); }},
    {"Rebar.TopFinishingTurns", [](Doer& d) { barsBentAs(d, "Spiral")->set_TopFinishingTurns(d.pick(4)); }},
    {"Rebar.MultiplanarDepth", [](Doer& d) { chair(d)->set_MultiplanarDepth(d.number(0.3, 1)); }},
    {"Rebar.ScaleToBox",
     [](Doer& d) {
       const auto bars = d.one<Rebar>();
       const double width = d.number(1, 5);
       // One width for both directions makes the box square, so the bars may be stretched out of
       // their former proportions.
       bars->ScaleToBox(d.point(), {width, 0, 0}, {0, width, 0});
     }},
    {"Rebar.ScaleToBoxFor3D",
     [](Doer& d) {
       // Only spirals are taken, since this box also has a height; with the same width for it the
       // box is a cube.
       const auto bars = barsBentAs(d, "Spiral");
       const double width = d.number(1, 5);
       bars->ScaleToBoxFor3D(d.point(), {width, 0, 0}, {0, width, 0}, width);
     }},
    {"Rebar.SetUnobscuredInView",
     [](Doer& d) {
       const auto bars = d.one<Rebar>();
       bars->SetUnobscuredInView(d.one<ViewPlan>(), d.perhaps());
     }},
    {"Rebar.SetSolidInView",
     [](Doer& d) {
       const auto bars = d.one<Rebar>();
       bars->SetSolidInView(d.one<View3D>(), d.perhaps());
     }},
    {"Parameter.Set a hook",
     [](Doer& d) { setParameter<Rebar>(d, REBAR_ELEM_HOOK_START_TYPE, d.one<RebarHookType>()->get_Id()); }},
    {"Parameter.Set the spacing of an area",
     [](Doer& d) { setParameter<AreaReinforcement>(d, REBAR_SYSTEM_SPACING_TOP_DIR_1, d.number(0.5, 2)); }},
    {"Parameter.Set a layer of an area",
     [](Doer& d) { setParameter<AreaReinforcement>(d, REBAR_SYSTEM_ACTIVE_BOTTOM_DIR_2, int(d.perhaps())); }},
    {"Parameter.Set the bars of an area",
     [](Doer& d) {
       // The parameter holds the id of the bar type, not the type itself.
       setParameter<AreaReinforcement>(d, REBAR_SYSTEM_BAR_TYPE_TOP_DIR_2, d.one<RebarBarType>()->get_Id());
     }},
    {"Parameter.Set the length of bars along a path",
     [](Doer& d) { setParameter<PathReinforcement>(d, PATH_REIN_LENGTH_1, d.number(1, 9)); }},
    {"Parameter.Set every second bar along a path",
     [](Doer& d) { setParameter<PathReinforcement>(d, PATH_REIN_ALTERNATING, int(d.perhaps())); }},
    {"RebarShape.Create", [](Doer& d) { newChair(d, d.name()); }},
    {"RebarShape.SetAllowed",
     [](Doer& d) {
       const auto shape = d.one<RebarShape>();
       shape->SetAllowed(d.one<RebarBarType>(), d.perhaps());
     }},
    SETS(RebarBarType, BarDiameter, d.number(0.02, 0.1)),
    SETS(RebarBarType, StandardBendDiameter, d.number(0.2, 0.5)),
    SETS(RebarBarType, StandardHookBendDiameter, d.number(0.2, 0.5)),
    SETS(RebarBarType, StirrupTieBendDiameter, d.number(0.2, 0.5)),
    SETS(RebarBarType, MaximumBendRadius, d.number(5, 50)),
    OF_HOOKS(SetHookPermission, d.perhaps()),
    OF_HOOKS(SetAutoCalcHookLengths, d.perhaps()),
    OF_HOOKS(SetHookLength, d.number(0.1, 1)),
    OF_HOOKS(SetHookOffsetLength, d.number(0.1, 1)),
    {"RebarHookType.Create", [](Doer& d) { RebarHookType::Create(d.document, d.number(1, 3), 6); }},
    SETS(RebarHookType, Style, d.oneOf({RebarStyle::Standard, RebarStyle::StirrupTie})),
    SETS(RebarHookType, HookAngle, d.number(1, 3)),
    SETS(RebarHookType, StraightLineMultiplier, d.number(2, 20)),
    {"RebarCoverType.Create", [](Doer& d) { RebarCoverType::Create(d.document, d.name(), d.number(0.05, 0.2)); }},
    SETS(RebarCoverType, CoverDistance, d.number(0.05, 0.2)),
    {"RebarHostData.SetCommonCoverType",
     [](Doer& d) {
       const auto host = hostForBars(d);
       // hostForBars gives only elements that passed holdsBars, so the data is there.
       RebarHostData::GetRebarHostData(host)->SetCommonCoverType(d.one<RebarCoverType>());
     }},
    {"RebarHostData.SetCoverType",
     [](Doer& d) {
       const auto data = RebarHostData::GetRebarHostData(hostForBars(d));
       const auto faces = data->GetExposedFaces();
       // pick(n) stays below n, which makes it a valid index as long as the host has at least one
       // exposed face. The casts are there because pick counts in int and the list in size_t.
       data->SetCoverType(faces.at(std::size_t(d.pick(int(faces.size())))), d.one<RebarCoverType>());
     }},
};
// Ties the three parts together: the name, the function that builds the model and the table of
// deeds. Nothing else in here refers to addReinforcement or the table, so without this object none
// of the deeds would be done.
static const Subject reinforcement("Reinforcement", addReinforcement, toReinforcement);
