// What can be done to frames: beams and columns and how they end, beam systems, trusses.
#include "interface/DB/datums/Datums.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/framing/ColumnAttachment.h"
#include "interface/DB/framing/IExtension.h"
#include "interface/DB/framing/LayoutRule.h"
#include "interface/DB/framing/StructuralConnectionType.h"
#include "interface/DB/framing/StructuralSettings.h"
#include "interface/DB/framing/Truss.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Structure::StructuralConnectionApplyTo;
using Structure::StructuralConnectionType;
using Structure::StructuralSettings;
using Structure::StructuralType;
using Structure::Truss;
using Structure::TrussChordLocation;
using Structure::TrussType;

// The symbol comes back through the last argument of LoadFamilySymbol, so the caller gets whatever
// that call leaves in it.
static Ref<FamilySymbol> load(Doer& d, const char* family, const char* type) {
  Ref<FamilySymbol> loaded;
  d.document->LoadFamilySymbol(family, type, loaded);
  return loaded;
}
// Takes beams of a beam system too; freeBeam is the narrower search.
static Ref<FamilyInstance> member(Doer& d, StructuralType kind) {
  return d.one<FamilyInstance>([=](const Ref<FamilyInstance>& e) { return e->get_StructuralType() == kind; });
}
// Leaves out beams that belong to a beam system. The deeds that move one beam, cut it or change
// its ends start from here, so they work on a beam that stands by itself.
static Ref<FamilyInstance> freeBeam(Doer& d) {
  return d.one<FamilyInstance>([](const Ref<FamilyInstance>& e) {
    return e->get_StructuralType() == StructuralType::Beam && !BeamSystem::BeamBelongsTo(e);
  });
}
static Ref<FamilySymbol> beamType(Doer& d) { return d.oneOf(BuiltInCategory::OST_StructuralFraming); }
// The normal points straight up, so the sketch plane is level and passes through the given point.
static Ref<SketchPlane> ground(Doer& d, const XYZ& at) {
  return d.create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), at));
}

// Half a foot wide, in the middle of its height.
static Ref<CurveArray> throughBeamAt(const Ref<FamilyInstance>& beam, double share) {
  // Needs a beam placed along a curve, since both the direction and the cutting point are read
  // from its location curve.
  const auto line = as<LocationCurve>(beam->get_Location())->get_Curve();
  // The true makes share a normalized parameter: 0 is the start of the line, 1 its end, 0.5
  // halfway.
  const XYZ way = (line->get_EndPoint(1) - line->get_EndPoint(0)).Normalize(), at = line->Evaluate(share, true);
  const auto box = beam->get_BoundingBox(nullptr);
  // An offset from the point on the line, not a height in the model. With a box from z 9 to 10 and
  // a line at z 10 it is -0.5, so the cut runs from z 9.3 to 9.7.
  const double middle = (box->get_Min().get_Z() + box->get_Max().get_Z()) / 2 - at.get_Z();
  const XYZ low = at + XYZ(0, 0, middle - 0.2), high = at + XYZ(0, 0, middle + 0.2);
  // The corners go round in order, so each side joins the next. The loop starts at the chosen
  // point and runs towards end 1 of the beam; it is not centred on the point.
  return loopOf({low, low + way * 0.5, high + way * 0.5, high});
}

// Sets up the model that the deeds below search: four columns joined by beams, a beam system
// within them, a lintel with an opening, a floor used as a roof, and a truss. Deeds that ask for a
// BeamSystem, Floor or Truss rely on one being here.
static void addFraming(Doer& d) {
  const XYZ at = d.plot();
  const auto level = d.one<Level>();
  const auto beam = load(d, "Steel beam", "6 x 12 in"), post = load(d, "Steel tube column", "10 in");
  const XYZ corners[]{at, at + XYZ(20, 0, 0), at + XYZ(20, 15, 0), at + XYZ(0, 15, 0)};
  const auto outline = loopOf({corners[0], corners[1], corners[2], corners[3]});
  Ref<FamilyInstance> column;
  // Each turn overwrites column, so after the loop it holds the one at the last corner, (0, 15)
  // from the plot. That one is attached to the roof below.
  for (const XYZ& corner : corners) column = d.create()->NewFamilyInstance(corner, post, level, StructuralType::Column);
  for (const Ref<Curve>& side : *outline) d.create()->NewFamilyInstance(side, beam, level, StructuralType::Beam);
  d.create()->NewBeamSystem(outline, level)->set_BeamType(beam);
  // Stands 5 feet beyond the frame and outside the beam system, so the opening goes into a beam of
  // its own.
  const auto lintel = d.create()->NewFamilyInstance(Line::get_Bound(at + XYZ(0, 20, 0), at + XYZ(9, 20, 0)), beam,
                                                    level, StructuralType::Beam);
  // throughBeamAt reads the bounding box of the lintel, which has to be worked out from the new
  // beam first.
  d.document->Regenerate();
  d.create()->NewOpening(lintel, throughBeamAt(lintel, 0.5), Creation::eRefFace::CenterY);
  // A roof over all of it, at which a column ends.
  const XYZ low = at - XYZ(1, 1, 0);
  // Starting one foot outside the plot's corner, it covers x from -1 to 25 and y from -1 to 33,
  // which takes in the frame, the lintel at y 20 and the truss at y 30.
  const auto roof = d.create()->NewFloor(loopOf({low, low + XYZ(26, 0, 0), low + XYZ(26, 34, 0), low + XYZ(0, 34, 0)}),
                                         nullptr, level, true);
  roof->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(9.0);
  // End 1 is the top of the column, 0 its base.
  ColumnAttachment::AddColumnAttachment(d.document, column, roof, 1, ColumnAttachmentCutStyle::CutColumn,
                                        ColumnAttachmentJustification::Minimum, 0);
  // Loaded for its presence in the document only; the returned symbol is not needed here.
  load(d, "Moment connection", "Moment connection");
  // load returns a plain FamilySymbol, while NewTruss takes a TrussType, hence the cast.
  const auto truss = as<TrussType>(load(d, "Flat truss", "Flat truss"));
  d.create()->NewTruss(truss, ground(d, at), Line::get_Bound(at + XYZ(0, 30, 0), at + XYZ(24, 30, 0)));
}

static const Deed toFraming[] = {
    {"NewFamilyInstance, beam",
     [](Doer& d) {
       // Type, level, rise and line are fetched in statements of their own, which fixes the order
       // of the calls on d. As arguments of one call, C++ would leave that order open.
       const auto type = beamType(d);
       const auto level = d.one<Level>();
       const double rise = d.number(0, 4);
       const auto line = d.line();
       // Only the second end is raised, so the beam is level at a rise of 0 and slopes otherwise.
       d.create()->NewFamilyInstance(Line::get_Bound(line->get_EndPoint(0), line->get_EndPoint(1) + XYZ(0, 0, rise)),
                                     type, level, StructuralType::Beam);
     }},
    {"NewFamilyInstance, brace",
     [](Doer& d) {
       const auto type = beamType(d);
       const auto level = d.one<Level>();
       const auto line = d.line();
       // Lifting one end by 12 feet makes the brace a diagonal.
       d.create()->NewFamilyInstance(Line::get_Bound(line->get_EndPoint(0), line->get_EndPoint(1) + XYZ(0, 0, 12)),
                                     type, level, StructuralType::Brace);
     }},
    {"NewFamilyInstance, column",
     [](Doer& d) {
       const auto type = d.oneOf(BuiltInCategory::OST_StructuralColumns);
       const auto level = d.one<Level>();
       d.create()->NewFamilyInstance(d.point(), type, level, StructuralType::Column);
     }},
    {"NewOpening, beam",
     [](Doer& d) {
       const auto beam = freeBeam(d);
       // The share keeps the cut off the ends: on a beam 9 feet long it starts between 1.8 and 7.2
       // and ends by 7.7.
       d.create()->NewOpening(beam, throughBeamAt(beam, d.number(0.2, 0.8)), Creation::eRefFace::CenterY);
     }},
    {"LocationCurve.Curve, beam",
     [](Doer& d) {
       const auto beam = freeBeam(d);
       as<LocationCurve>(beam->get_Location())->set_Curve(d.line());
     }},
    {"FamilyInstance.Symbol, beam",
     [](Doer& d) {
       // Any beam will do here, one in a beam system included.
       const auto beam = member(d, StructuralType::Beam);
       beam->set_Symbol(beamType(d));
     }},
    {"IExtension.Extended",
     [](Doer& d) {
       const auto ends = freeBeam(d)->get_ExtensionUtility();
       const int end = d.pick(2);
       // Reads the present state and sets its opposite, so the deed asks for a change each time.
       // The two deeds after it may set the value that is already there.
       ends->set_Extended(end, !ends->get_Extended(end));
     }},
    {"IExtension.SymbolicExtended",
     [](Doer& d) {
       const auto ends = freeBeam(d)->get_ExtensionUtility();
       const int end = d.pick(2);
       ends->set_SymbolicExtended(end, d.perhaps());
     }},
    {"IExtension.IsMiterLocked",
     [](Doer& d) {
       const auto ends = freeBeam(d)->get_ExtensionUtility();
       const int end = d.pick(2);
       ends->set_IsMiterLocked(end, d.perhaps());
     }},
    {"AddColumnAttachment",
     [](Doer& d) {
       const auto column = member(d, StructuralType::Column);
       // The target is not narrowed to floors or roofs, unlike the one in addFraming.
       const auto target = d.any();
       const int end = d.pick(2);
       // Turns 0, 1 or 2 into a cut style, so the deed leans on the numeric values of that enum.
       const auto style = ColumnAttachmentCutStyle(d.pick(3));
       const double offset = d.number(-1, 1);
       ColumnAttachment::AddColumnAttachment(d.document, column, target, end, style,
                                             ColumnAttachmentJustification::Midpoint, offset);
     }},
    {"RemoveColumnAttachment",
     [](Doer& d) {
       const auto column = member(d, StructuralType::Column);
       ColumnAttachment::RemoveColumnAttachment(column, d.pick(2));
     }},
    {"NewBeamSystem",
     [](Doer& d) {
       const auto outline = d.rectangle();
       d.create()->NewBeamSystem(outline, d.one<Level>());
     }},
    {"BeamSystem.LayoutRule",
     [](Doer& d) {
       const auto system = d.one<BeamSystem>();
       const auto side = d.oneOf(
           {BeamSystemJustifyType::Beginning, BeamSystemJustifyType::Center, BeamSystemJustifyType::End});
       // Side and space are drawn before the switch, whichever rule follows. The fixed number uses
       // neither, and the maximum spacing uses only the space.
       const double space = d.number(1, 5);
       Ref<LayoutRule> rule;
       switch (d.pick(4)) {
         case 0:
           // Gives 1 to 9 beams, never 0.
           rule = New<LayoutRuleFixedNumber>(1 + d.pick(9));
           break;
         case 1:
           rule = New<LayoutRuleFixedDistance>(space, side);
           break;
         case 2:
           rule = New<LayoutRuleClearSpacing>(space, side);
           break;
         default:
           rule = New<LayoutRuleMaximumSpacing>(space);
       }
       system->set_LayoutRule(rule);
     }},
    {"BeamSystem.Profile",
     [](Doer& d) {
       const auto system = d.one<BeamSystem>();
       system->set_Profile(d.rectangle());
     }},
    SETS(BeamSystem, BeamType, beamType(d)),
    SETS(BeamSystem, Level, d.one<Level>()),
    SETS(BeamSystem, Elevation, d.number(-3, 3)),
    {"DropBeamSystem", [](Doer& d) { BeamSystem::DropBeamSystem(d.one<BeamSystem>()); }},
    {"NewTruss",
     [](Doer& d) {
       const auto type = d.one<TrussType>();
       const auto line = d.line();
       d.create()->NewTruss(type, ground(d, {}), line);
     }},
    {"Truss.AttachChord",
     [](Doer& d) {
       const auto truss = d.one<Truss>();
       const auto roof = d.one<Floor>();
       truss->AttachChord(roof, d.oneOf({TrussChordLocation::Top, TrussChordLocation::Bottom}), d.perhaps());
     }},
    {"Truss.SetProfile",
     [](Doer& d) {
       const auto truss = d.one<Truss>();
       const double rise = d.number(3, 9);
       // Finds the two ends of the truss by the sum x + y over the end points of its curves. The
       // starting sums of 1e9 and -1e9 lose to any real point, so the first one read replaces
       // both. On equal sums the earlier point stays.
       XYZ low(1e9, 0, 0), high(-1e9, 0, 0);
       for (const Ref<Curve>& c : truss->get_Curves())
         for (const int end : {0, 1}) {
           const XYZ at = c->get_EndPoint(end);
           if (at.get_X() + at.get_Y() < low.get_X() + low.get_Y()) low = at;
           if (at.get_X() + at.get_Y() > high.get_X() + high.get_Y()) high = at;
         }
       const XYZ up(0, 0, rise);
       const auto drawn = New<CurveArray>();
       // Draws a gable in two lines that meet above the middle. For ends at (0, 0, 0) and (24, 0,
       // 0) and a rise of 4 it goes from (0, 0, 4) up to (12, 0, 6) and down to (24, 0, 4). The
       // shared middle point keeps the profile connected.
       drawn->Append(Line::get_Bound(low + up, (low + high) / 2 + up * 1.5));
       drawn->Append(Line::get_Bound((low + high) / 2 + up * 1.5, high + up));
       truss->SetProfile(drawn, New<CurveArray>());
     }},
    {"Truss.TogglePinMember",
     [](Doer& d) {
       const auto truss = d.one<Truss>();
       const auto members = truss->get_Members();
       // The index must lie below the number of members; at() throws for one that does not.
       truss->TogglePinMember(members.at(std::size_t(d.pick(int(members.size())))));
     }},
    {"Truss.TrussType",
     [](Doer& d) {
       const auto truss = d.one<Truss>();
       // The copy gets a name of its own, so the truss moves to a new type and other trusses keep
       // the old one.
       truss->set_TrussType(as<TrussType>(truss->get_TrussType()->Duplicate(d.name())));
     }},
    {"StructuralConnectionType.Create",
     [](Doer& d) {
       // Needs a connection symbol in the document, whose id the new type refers to.
       const auto symbol = d.oneOf(BuiltInCategory::OST_StructConnectionSymbols);
       const auto applies = d.oneOf(
           {StructuralConnectionApplyTo::BeamsAndBraces, StructuralConnectionApplyTo::ColumnTop});
       StructuralConnectionType::Create(d.document, applies, d.name(), symbol->get_Id());
     }},
    {"DropTruss", [](Doer& d) { Truss::DropTruss(d.one<Truss>()); }},
    {"StructuralSettings.SymbolicCutbackForBrace",
     [](Doer& d) {
       StructuralSettings::GetStructuralSettings(d.document)->set_SymbolicCutbackForBrace(d.number(0.01, 0.05));
     }},
};
// Ties the starting model to its table of deeds; nothing else in this file calls either.
static const Subject framing("Framing", addFraming, toFraming);
