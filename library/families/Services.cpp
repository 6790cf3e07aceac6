// Equipment for air and water, and what these come out of.
#include "library/services.h"
#include "library/fittings.h"
#include "library/wires.h"

using namespace library;
using Duct = Mechanical::DuctSystemType;
using Pipe = Plumbing::PipeSystemType;
// In and Out are seen from the family itself: supply air goes Out of an air handler but In at a
// diffuser.
static constexpr auto In = FlowDirectionType::In, Out = FlowDirectionType::Out;
static const XYZ kUp(0, 0, 1), kDown(0, 0, -1), kEast(1, 0, 0), kWest(-1, 0, 0), kNorth(0, 1, 0);

// The four side planes are looked up by name, not made here, and Width and Depth are left to the
// types of each caller. Only the height is given, from 0 up, as a pair of inches and millimetres.
static Ref<Extrusion> drawBox(Draft& d, double inches, double millimetres) {
  const auto box = d.level({d.plane("Left"), d.plane("Right"), d.plane("Front"), d.plane("Back")}, 0,
                           d.size(inches, millimetres));
  d.material("Material", "Steel", {box});
  return box;
}
// An inch counts as 25 mm here, not 25.4, so that metric places come out round: 20 gives 20 in or
// 500 mm. The boxes follow the same rule, 48 in beside 1200 mm, so z = 48 meets the top of such a
// box in both systems. A height that is not 25 times its inches would part the connectors from the
// box.
static XYZ at(const Draft& d, double x, double y, double z) {
  return {d.size(x, x * 25), d.size(y, y * 25), d.size(z, z * 25)};
}

// What flows into a fan, a pump or a heater flows on out of it: these two connectors are linked.

// --- air

static void drawAirHandler(Draft& d) {
  power(d, drawBox(d, 48, 1200), kNorth, "HVAC", 3600, 3);
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{72, 36}, {1800, 900}}});
  // All four connectors stand on the top, at z = 48. Their places are plain numbers that do not
  // follow Width or Depth: 20 lies within half of 72, and 6 within half of 36. A smaller type has
  // to keep room for them.
  join(d, at(d, 20, 0, 48), kUp, Air{Duct::SupplyAir, Out, 0}, 16, 400);
  join(d, at(d, -20, 0, 48), kUp, Air{Duct::ReturnAir, In, 0}, 16, 400);
  // The water that heats or cools the air comes in from the supply and leaves to the return. For a
  // boiler the directions are the other way round.
  join(d, at(d, 0, 6, 48), kUp, Water{Pipe::SupplyHydronic, In, 12, 0}, 2, 50);
  join(d, at(d, 0, -6, 48), kUp, Water{Pipe::ReturnHydronic, Out, 12, 0}, 2, 50);
}
static void drawFan(Draft& d) {
  power(d, drawBox(d, 18, 450), kNorth, "HVAC", 500);
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{18, 18}, {450, 450}, "Standard"}});
  // 9 is half of the 18 in width and of the height, which puts the connectors at the middle of two
  // opposite sides. They suit this one size. The outgoing connector is made first, since the
  // object of a call is evaluated before its arguments.
  join(d, at(d, 9, 0, 9), kEast, Air{Duct::SupplyAir, Out, 0}, 12, 300)
      ->set_LinkedConnector(join(d, at(d, -9, 0, 9), kWest, Air{Duct::SupplyAir, In, 0}, 12, 300));
}

// A plate on the underside of a ceiling, or of a bare slab. The duct comes down to it.
static void drawDiffuser(Draft& d, const Air& air) {
  fits(d, FamilyHostingBehavior::Ceiling);
  const double half = d.size(12, 300), thin = d.size(1, 25);
  // The plate lies from -thin to 0, below the level, so its upper side touches the host and takes
  // the duct.
  const auto plate = d.block({-half, -half, -thin}, {half, half, 0});
  d.material("Material", "White paint", {plate});
  join(d, plate, kUp, air, 8, 200);
}
static void drawSupplyDiffuser(Draft& d) { drawDiffuser(d, {Duct::SupplyAir, In, 200}); }
static void drawReturnDiffuser(Draft& d) { drawDiffuser(d, {Duct::ReturnAir, Out, 200}); }

// The last number is the loss that inLine gives to both connectors, at either end.
static void drawDamper(Draft& d) { Fitting(d, {Carries::Air, Round}).inLine(PartType::Damper, 0.5); }
static void drawValve(Draft& d) { Fitting(d, {Carries::Water, Round}).inLine(PartType::ValveNormal, 2); }

// --- water

static void drawPump(Draft& d) {
  power(d, drawBox(d, 12, 300), kNorth, "Motor", 400);
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{12, 12}, {300, 300}, "Standard"}});
  // Again the middle of two opposite sides: 6 is half of 12, both across and up.
  join(d, at(d, 6, 0, 6), kEast, Water{Pipe::SupplyHydronic, Out, 0, 0}, 2, 50)
      ->set_LinkedConnector(join(d, at(d, -6, 0, 6), kWest, Water{Pipe::SupplyHydronic, In, 0, 0}, 2, 50));
}
static void drawBoiler(Draft& d) {
  power(d, drawBox(d, 60, 1500), kNorth, "HVAC", 200);
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{24, 30}, {600, 750}}});
  join(d, at(d, 6, 0, 60), kUp, Water{Pipe::SupplyHydronic, Out, 0, 0}, 2, 50);
  join(d, at(d, -6, 0, 60), kUp, Water{Pipe::ReturnHydronic, In, 0, 0}, 2, 50);
}
static void drawHeater(Draft& d) {
  power(d, drawBox(d, 54, 1350), kNorth, "Power", 2000);
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{24, 24}, {600, 600}}});
  // The systems differ on the two sides, cold in and hot out, yet the connectors are linked as one
  // flow.
  join(d, at(d, 4, 0, 54), kUp, Water{Pipe::DomesticHotWater, Out, 0, 0}, 1, 25)
      ->set_LinkedConnector(join(d, at(d, -4, 0, 54), kUp, Water{Pipe::DomesticColdWater, In, 0, 0}, 1, 25));
}
static void drawRadiator(Draft& d) {
  drawBox(d, 24, 600);
  d.types({d.parameter("Width"), d.parameter("Depth")}, {{{36, 4}, {900, 100}}, {{60, 4}, {1500, 100}}});
  // The pipes come from below, at z = 0. Both types share these places, as 12 lies within half of
  // 36 and of 60.
  join(d, at(d, 12, 0, 0), kDown, Water{Pipe::SupplyHydronic, In, 1, 0}, 0.75, 20);
  join(d, at(d, -12, 0, 0), kDown, Water{Pipe::ReturnHydronic, Out, 1, 0}, 0.75, 20);
}
// It hangs from a short pipe.
static void drawSprinkler(Draft& d) {
  fits(d, FamilyHostingBehavior::Ceiling);
  const double half = d.size(1, 25), drop = d.size(2, 50);
  // The body lies under the drop, from -2.25 to -2 in (-56 to -50 mm). The connector below sits on
  // its upper side at -drop, which leaves the space above for the pipe.
  d.material("Material", "Steel", {d.block({-half, -half, -drop - d.size(0.25, 6)}, {half, half, -drop})});
  join(d, {0, 0, -drop}, kUp, Water{Pipe::FireProtectWet, In, 25, 0}, 1, 25);
}

// Each row holds a name, a category and the function that draws it. Without extern, a const at
// this level would be known to this file alone.
extern const Programs Services{{"Air handler", "Mechanical equipment", drawAirHandler},
                               {"Duct fan", "Mechanical equipment", drawFan},
                               {"Supply diffuser", "Air terminal", drawSupplyDiffuser},
                               {"Return diffuser", "Air terminal", drawReturnDiffuser},
                               {"Duct damper", "Duct accessory", drawDamper},
                               {"Pipe valve", "Pipe accessory", drawValve},
                               {"Pump", "Mechanical equipment", drawPump},
                               {"Boiler", "Mechanical equipment", drawBoiler},
                               {"Water heater", "Mechanical equipment", drawHeater},
                               {"Radiator", "Mechanical equipment", drawRadiator},
                               {"Sprinkler", "Sprinkler", drawSprinkler}};
