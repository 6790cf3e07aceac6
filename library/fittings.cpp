/*
 * Builds fittings for air, water and cables out of parameters and formulas. A fitting method makes
 * its sizes first, then formulas over them, draws a body from profiles, ties its sketch to planes
 * or radii, sets connectors on the end faces and closes with finish. Trays get rails, rungs or
 * sheets on top of this. Formulas name parameters as text, and later steps look up parameters and
 * planes by name, so names and the order of making tie the methods together. The planes of each
 * section and the count of rungs are kept for the life of a Fitting.
 */
#include "library/fittings.h"
#include "library/services.h"
#include "library/trayConnector.h"

namespace library {

using enum BuiltInParameter;
using Parameter = Draft::Parameter;
static const XYZ kAlong(1, 0, 0), kAside(0, 1, 0), kUp(0, 0, 1);

// "Branch radius", or "Radius"
static std::string named(const char* prefix, const char* what) {
  // An empty prefix counts as none. The word itself must have at least one letter, as the first is
  // raised and what + 1 takes the rest.
  return *prefix ? std::string(prefix) + " " + what : std::string(1, char(std::toupper(*what))) + (what + 1);
}
// Makes the parameters of one section, each with a "Body" twin that counts the cover. With 6 in a
// round one gets a radius of 3; others a width of 6 and a height of 3. The prefix keeps the
// sections of a fitting apart.
Fitting::Sizes Fitting::sizes(const char* prefix, double inches, double millimetres, ConnectorProfileType shape) {
  const auto own = [&](const char* what, double share) {
    return d.ownLength(named(prefix, what).c_str(), inches * share, millimetres * share);
  };
  // With what covers it. Branches are a hair thinner: else their sides would touch those of the main.
  const char* const inset = std::string(prefix) == "Branch" ? " * 0.999" : "";
  // For a branch this writes, for example, "Branch radius * 0.999 + Cover". The parameter it names
  // is made just before, and Cover must exist too.
  const auto body = [&](const char* what, const char* more) {
    return d.ownFormula(("Body " + named(prefix, what)).c_str(), (named(prefix, what) + inset + more).c_str());
  };
  // What a shape does not use stays null, and others rely on that: straight is set for ovals alone
  // and is tested to tell them apart.
  Sizes made{shape, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr};
  if (shape == Round) {
    made.radius = own("radius", 0.5);
    made.bodyRadius = body("radius", " + Cover");
    return made;
  }
  made.width = own("width", 1), made.height = own("height", 0.5);
  made.bodyWidth = body("width", " + Cover * 2"), made.bodyHeight = body("height", " + Cover * 2");
  if (shape == Oval) {  // between its round ends
    const std::string width = "Body " + named(prefix, "width"), height = "Body " + named(prefix, "height");
    // A body of 6 by 3 in keeps a straight part of 3 between its ends. If the width falls to the
    // height or below, a hundredth of the height remains, so the straight part never vanishes or
    // turns negative.
    made.straight = d.ownFormula(named(prefix, "straight").c_str(),
                                 ("max(" + width + " - " + height + ", " + height + " * 0.01)").c_str());
  }
  return made;
}

// Planes are made once for each name and then handed out again. A later call with the same name
// gets the first planes, whatever way and sizes it brings, so two different sections need two
// names.
const Fitting::Sides& Fitting::sides(const XYZ& way, const Sizes& own, const char* name) {
  Sides& s = sides_[name];
  if (s.near) return s;
  const auto called = [&](const char* what) { return named(name, what); };
  // A way along x has its sides in front and behind; a way along y has them left and right.
  const auto middle = d.plane(way.get_X() != 0 ? "Center (Front/Back)" : "Center (Left/Right)");
  // For an oval these planes bound the straight part, not the whole width: the round ends lie
  // beyond them.
  std::tie(s.near, s.far) = d.beside(called("near side").c_str(), called("far side").c_str(), middle,
                                     own.straight ? own.straight : own.bodyWidth);
  // All sections of a fitting share this level, so both ends of a transition are centred at one
  // height. It is made by whichever section comes first.
  Draft::Plane level = d.plane("Middle");
  if (!level) level = d.floor("Middle");
  std::tie(s.bottom, s.top) = d.beside(called("bottom").c_str(), called("top").c_str(), level, own.bodyHeight);
  if (!section_.isTray()) return s;
  // Shared as well, so they are looked up before they are made. The rung height comes from the
  // first section that asks: a quarter of its height, 0.75 in for 3.
  Draft::Parameter sheet = d.parameter("Sheet"), rung = d.parameter("Rung height");
  if (!sheet) sheet = d.length("Sheet", 0.125, 3);
  if (!rung) rung = d.ownFormula("Rung height", (called("height") + " * 0.25").c_str());
  s.nearSheet = d.plane(called("near inner side").c_str(), s.near, sheet);
  s.farSheet = d.plane(called("far inner side").c_str(), s.far, sheet, -1);
  // Just one of the two is set. The other stays null, and trayParts and rung decide by that.
  if (section_.bottom == Bottom::Sheet) s.sheet = d.plane(called("sheet").c_str(), s.bottom, sheet);
  else s.rung = d.plane(called("rungs").c_str(), s.bottom, rung);
  return s;
}
// Square to a way, by where its planes stand: the near and the far side, below and above.
static Draft::Outline cornersOf(const XYZ& way, const std::array<Draft::Plane, 4>& planes) {
  const auto at = [&](const Draft::Plane& side, const Draft::Plane& height) {
    // The way counts by its axis alone, not its sign, so opposite ways give the same corners. They
    // are read from where the planes stand now; settling the sketch afterwards makes it follow
    // them.
    return way.get_X() != 0 ? XYZ(0, y(side), z(height)) : XYZ(x(side), 0, z(height));
  };
  const auto& [near, far, low, high] = planes;
  return {at(near, low), at(far, low), at(far, high), at(near, high)};
}
// A round profile needs no planes and makes none. For the others this is where sides first makes
// them, so later calls by the same name find them.
Ref<CurveArrArray> Fitting::profile(const XYZ& way, const Sizes& own, const char* name) {
  if (own.isRound()) return d.circle(way, own.bodyRadius);
  const Sides& s = sides(way, own, name);
  const Draft::Outline corners = cornersOf(way, {s.near, s.far, s.bottom, s.top});
  return own.straight ? d.oval(corners) : Draft::loop(corners);
}
// Belongs after the drawing, since it works on the finished sketch: round ones are held by their
// radius, others by their planes.
void Fitting::hold(const Ref<Sketch>& profile, const Sizes& own) {
  own.isRound() ? d.holdRadius(profile, own.bodyRadius) : d.settle(profile);
}
// Back is null where a body reaches one way only, as in a cap.
Ref<Extrusion> Fitting::arm(const XYZ& way, const Sizes& own, const char* name, const Parameter& back,
                            const Parameter& ahead) {
  const auto made = d.drawOut(profile(way, own, name), d.across(way), back, ahead);
  hold(made->get_Sketch(), own);
  return made;
}

// --- trays, which are open above: rails, and rungs or a sheet between them. A body that nobody sees bears the
// connectors.

std::vector<Fitting::Corners> Fitting::trayParts(const Sides& s) const {
  // The order is relied on: near rail, far rail, then the sheet if there is one. trayJunction cuts
  // rails by their index, and a transition pairs the parts of its two ends.
  std::vector<Corners> all{{s.near, s.nearSheet, s.bottom, s.top}, {s.farSheet, s.far, s.bottom, s.top}};
  if (s.sheet) all.push_back({s.nearSheet, s.farSheet, s.bottom, s.sheet});
  return all;
}
void Fitting::bar(const XYZ& way, const Corners& corners, const Parameter& from, const Parameter& to) {
  d.settle(d.drawOut(Draft::loop(cornersOf(way, corners)), d.across(way), from, to)->get_Sketch());
}
void Fitting::rung(const XYZ& way, const Sides& s, const std::string& place) {
  // Channels have no rung plane, so callers need not ask which kind they draw.
  if (!s.rung) return;
  if (!d.parameter("Rung width")) d.length("Rung width", 1, 25);
  // The count gives each rung its own parameter names, "Rung 1" and "Rung 1 end". The end is
  // written in terms of the start, which must therefore be made first.
  const std::string name = "Rung " + std::to_string(++rungs_);
  const Parameter from = d.ownFormula(name.c_str(), place.c_str()),
                  to = d.ownFormula((name + " end").c_str(), (name + " + Rung width").c_str());
  bar(way, {s.nearSheet, s.farSheet, s.bottom, s.rung}, from, to);
}
void Fitting::tray(const XYZ& way, const Sides& s, const Parameter& from, const Parameter& to) {
  for (const Corners& part : trayParts(s)) bar(way, part, from, to);
}

// Fittings lose a part of the pressure of what flows through them.
Ref<Element> Fitting::connect(const Ref<Element>& form, const XYZ& out, const Sizes& own, double loss) {
  constexpr int kByCoefficient = 6;
  // The connector sits on the face of the form that looks outwards, so out has to fit how the form
  // stands while it is drawn.
  const Ref<Reference> face = d.face(form, out);
  Ref<Element> made;
  // Works on made as it is when called, so each branch creates its connector before setting
  // anything.
  const auto set = [&](BuiltInParameter id, auto value) { made->get_Parameter(id)->Set(value); };
  if (section_.carries == Carries::Air) {
    made = d.create()->NewDuctConnector(face, Mechanical::DuctSystemType::Fitting);
    set(CONNECTOR_PROFILE_TYPE, int(own.shape));
    set(QYN_DUCT_FITTING_LOSS_METHOD_PARAM, kByCoefficient);
    set(QYN_LOSS_COEFFICIENT, loss);
  } else if (section_.carries == Carries::Water) {
    made = d.create()->NewPipeConnector(face, Plumbing::PipeSystemType::Fitting);
    set(QYN_PIPE_FITTING_LOSS_METHOD_PARAM, kByCoefficient);
    set(QYN_PIPE_FITTING_LOSS_KFACTOR_PARAM, loss);
  } else made = newTrayConnector(d.document(), face, own.isRound());
  // Connectors take the bare sizes, not those of the body: the cover must not widen the opening
  // that meets the run.
  if (own.isRound()) d.drive(made, CONNECTOR_RADIUS, own.radius);
  else {
    d.drive(made, CONNECTOR_WIDTH, own.width);
    d.drive(made, CONNECTOR_HEIGHT, own.height);
  }
  return made;
}

// Instances have their own sizes, so one type is enough. They are of what their runs are: the system says that.
void Fitting::finish(PartType part) {
  struct Row {
    PartType usual, ladder, channel;
  };
  using enum PartType;
  // A tee with rungs becomes LadderCableTrayTee, one with a sheet ChannelCableTrayTee. Parts that
  // are not listed, such as caps, keep their usual type, as does all that is not a tray.
  static constexpr Row trays[]{{Elbow, LadderCableTrayElbow, ChannelCableTrayElbow},
                               {Tee, LadderCableTrayTee, ChannelCableTrayTee},
                               {Cross, LadderCableTrayCross, ChannelCableTrayCross},
                               {Transition, LadderCableTrayTransition, ChannelCableTrayTransition},
                               {Union, LadderCableTrayUnion, ChannelCableTrayUnion}};
  for (const Row& row : trays)
    if (section_.isTray() && part == row.usual) {
      part = section_.bottom == Bottom::Rungs ? row.ladder : row.channel;
      break;
    }
  is(d, part);
  d.types({}, {{{}, {}, "Standard"}});
}

// --- the fittings

void Fitting::elbow() {
  const Sizes own = sizes("", 6, 150);
  // The arc cosine of 0 is a quarter turn.
  const Parameter angle = d.ownAngle("Angle", std::acos(0.0));
  // A radius of 3 in bends about 9, a width of 6 about 6. The axis must lie outside the section,
  // or the bend would run into itself.
  const Parameter radius = d.ownFormula("Bend radius", section_.isRound()       ? "Radius * 3"
                                                       : section_.shape == Oval ? "max(Width, Height)"
                                                                                : "Width * 1");
  const Draft::Plane axis = d.plane("Axis", d.plane("Center (Left/Right)"), radius);
  const auto body = d.bend(profile({0, -1, 0}, own, ""), axis, angle);
  hold(body->get_Sketch(), own);
  connect(body, kAside, own, 0.2);
  const double turn = std::acos(0.0);
  // The far face is looked for where it stands at the first angle: sine and cosine of a quarter
  // turn give a way along x. From then on the connector follows Angle.
  d.drive(connect(body, {std::sin(turn), -std::cos(turn), 0}, own, 0.2), CONNECTOR_ANGLE, angle);
  if (section_.isTray()) {
    // The profile above has made these planes under the same empty name, so this only fetches
    // them.
    const Sides& s = sides(kAside, own, "");
    // Rails, sheet and rungs turn about the same axis as the body and so stay within it.
    const auto bent = [&](const Corners& part, const Parameter& to) {
      const auto made = d.bend(Draft::loop(cornersOf(kAside, part)), axis, to);
      d.settle(made->get_Sketch());
      return made;
    };
    for (const Corners& part : trayParts(s)) bent(part, angle);
    // Drawn as chords, a round rail would not hide where a rung ends.
    const Draft::Plane outer = s.rung ? d.plane("Ends of rungs", s.nearSheet, d.length("Rung gap", 0.25, 6)) : nullptr;
    // Three rungs, at 1, 3 and 5 sixths of the angle: 15, 45 and 75 degrees of a quarter turn.
    // Each takes 0.03 of the angle to both sides, here 2.7 degrees, and so they spread with the
    // bend.
    for (const int i : {1, 2, 3}) {
      if (!s.rung) break;
      const std::string name = "Rung " + std::to_string(i), share = std::to_string(i * 2 - 1) + " / 6";
      const auto from = d.ownFormula(name.c_str(), ("Angle * (" + share + " - 0.03)").c_str(), ParameterType::Angle),
                 to = d.ownFormula((name + " end").c_str(), ("Angle * (" + share + " + 0.03)").c_str(),
                                   ParameterType::Angle);
      // Drawn from the start up to its end angle; then the start is moved to where the rung
      // begins.
      d.drive(bent({outer, s.farSheet, s.bottom, s.rung}, to), REVOLUTION_START_ANGLE, from);
    }
    d.hide(body);
  }
  finish(PartType::Elbow);
}

// What leaves a main leans as the angle says.
Ref<Extrusion> Fitting::branch(const Sizes& own, const Parameter& angle, bool isBothWays) {
  // The nearer corner of the slanting end comes to stand 1.5 radii, or 0.75 widths, from the
  // middle of the main. With radii of 3 and 2.5 in that is 4.5 at a right angle and about 8.86 at
  // 45 degrees. The sine in the divisor rules out an angle of 0 or of a half turn.
  const Parameter ahead = d.ownFormula(
      "Reach", section_.isRound() ? "(Radius * 1.5 + Branch radius * abs(cos(Angle))) / sin(Angle)"
                                  : "(Width * 0.75 + Branch width * 0.5 * abs(cos(Angle))) / sin(Angle)");
  const Parameter back = isBothWays ? d.ownFormula("Reach back", "Reach * (0 - 1)") : nullptr;
  if (own.isRound()) {
    const auto tube = d.drawOut(profile(kAside, own, "Branch"), d.across(angle), back, ahead);
    d.holdRadius(tube->get_Sketch(), own.bodyRadius);
    return tube;
  }
  // Planes do not turn: they hold its height alone.
  const auto [low, high] = d.beside("Branch bottom", "Branch top", d.plane("Middle"), own.bodyHeight);
  const Parameter wide = own.straight ? own.straight : own.bodyWidth;
  // The width is drawn at its present value, about the middle. keepApart below then ties the two
  // leaning sides to the parameter, which planes cannot do here.
  const double half = d.value(wide) / 2, bottom = z(low), top = z(high);
  const Draft::Outline corners{{-half, 0, bottom}, {half, 0, bottom}, {half, 0, top}, {-half, 0, top}};
  const auto made = d.drawOut(own.straight ? d.oval(corners) : Draft::loop(corners), d.across(angle), back, ahead);
  d.settle(made->get_Sketch());
  d.keepApart(made->get_Sketch(), angle, wide);
  return made;
}
void Fitting::trayJunction(const Sizes& main, const Sizes& branch, const Parameter& angle, bool isBothWays) {
  const Sides& s = sides(kAlong, main, "");
  const auto length = [&](const char* name, const char* text) { return d.ownFormula(name, text); };
  // Made by junction and by branch, so this method must run after both.
  const Parameter half = d.parameter("Half length"), back = d.parameter("Back"), reach = d.parameter("Reach");
  // Where the sides of the branch cross those of the main.
  const Parameter gap = length("Gap", "(Width * 0.5 * cos(Angle) + Branch width * 0.5) / sin(Angle)"),
                  gapBack = length("Gap back", "(Width * 0.5 * cos(Angle) - Branch width * 0.5) / sin(Angle)");
  const std::vector<Corners> all = trayParts(s);
  for (std::size_t i = 0; i < all.size(); ++i) {
    // The far rail leaves room for the branch. With widths of 6 and 5 in at a right angle the gap
    // runs from -2.5 to 2.5; at 45 degrees from about -0.54 to 6.54, as a slanting branch crosses
    // the rail further along. In a cross the near rail gets the same gap with its ends swapped and
    // their signs turned, since the branch goes straight through the middle.
    if (i == 1) bar(kAlong, all[i], back, gapBack), bar(kAlong, all[i], gap, half);
    else if (i == 0 && isBothWays)
      bar(kAlong, all[i], back, length("Opposite gap back", "Gap * (0 - 1)")),
          bar(kAlong, all[i], length("Opposite gap", "Gap back * (0 - 1)"), half);
    else bar(kAlong, all[i], back, half);
  }
  // These are where rungs begin; the width is added forwards. With a half length of 3.75 in and
  // rungs of 1 in the last runs from 2.625 to 3.625, just within the end.
  for (const char* place : {"Half length * (0 - 0.8)", "Half length * (0 - 0.05)", "Half length * 0.7"})
    rung(kAlong, s, place);

  // Planes do not turn: they hold its heights alone.
  const Parameter outer = branch.bodyWidth, inner = length("Branch inner width", "Branch width - Sheet * 2");
  // Both planes come from branch, which makes them for all but round sections.
  const Draft::Plane low = d.plane("Branch bottom"), high = d.plane("Branch top");
  const bool hasRungs = section_.bottom == Bottom::Rungs;
  // The same parameter as in the main, so rungs or sheets are equally high in both.
  const Draft::Plane floor = d.plane("Branch floor", low, d.parameter(hasRungs ? "Rung height" : "Sheet"));
  const auto leaning = [&](double from, double to, const Draft::Plane& top, const Parameter& begin,
                           const Parameter& end) {
    const Draft::Outline corners{{from, 0, z(low)}, {to, 0, z(low)}, {to, 0, z(top)}, {from, 0, z(top)}};
    const Ref<Sketch> sketch = d.drawOut(Draft::loop(corners), d.across(angle), begin, end)->get_Sketch();
    d.settle(sketch);
    // Both widths are passed for every part: a rail has one side on the outer and one on the inner
    // width, while rungs and sheets have both on the inner.
    for (const Parameter& width : {outer, inner}) d.keepApart(sketch, angle, width);
  };
  const double out = d.value(outer) / 2, in = d.value(inner) / 2;
  // How far along the branch each of its sides leaves the main. At a right angle both are 3 in for
  // a width of 6; at 60 degrees, with a branch of 5, about 2.02 and 4.91. The sheet starts at the
  // smaller one, so that no corner stays open.
  const Parameter left = length("Left side", "(Width * 0.5 - Branch width * 0.5 * cos(Angle)) / sin(Angle)"),
                  right = length("Right side", "(Width * 0.5 + Branch width * 0.5 * cos(Angle)) / sin(Angle)"),
                  middle = length("Side", "min(Left side, Right side)");
  const auto rungAt = [&](const std::string& name, const char* place) {
    const Parameter from = length(name.c_str(), place);
    leaning(-in, in, floor, from, length((name + " end").c_str(), (name + " + Rung width").c_str()));
  };
  leaning(-out, -in, high, left, reach);
  leaning(in, out, high, right, reach);
  if (hasRungs) rungAt("Branch rung", "Reach * 0.85");
  else leaning(-in, in, floor, middle, reach);
  if (!isBothWays) return;
  const Parameter far = d.parameter("Reach back");
  // Behind the main the sides change places: what is left ahead ends where the right begins, with
  // its sign turned.
  leaning(-out, -in, high, far, length("Left side back", "Right side * (0 - 1)"));
  leaning(in, out, high, far, length("Right side back", "Left side * (0 - 1)"));
  if (hasRungs) rungAt("Opposite rung", "Reach * (0 - 0.95)");
  else leaning(-in, in, floor, far, length("Side back", "Side * (0 - 1)"));
}

void Fitting::tee() { junction(PartType::Tee); }
void Fitting::cross() { junction(PartType::Cross); }
// Tee and cross differ in whether the branch goes both ways, which adds a connector and a second
// set of tray parts.
void Fitting::junction(PartType part) {
  const bool isCross = part == PartType::Cross;
  const Sizes main = sizes("", 6, 150), side = sizes("Branch", 5, 125);
  const Parameter angle = d.ownAngle("Angle", std::acos(0.0));
  // The formula of Reach with main and branch exchanged, so that the main extends past the
  // slanting branch. Branch widths of 5 in give 3.75 at a right angle.
  const char* const reaches = section_.isRound() ? "(Radius * abs(cos(Angle)) + Branch radius * 1.5) / sin(Angle)"
                                                 : "(Width * 0.5 * abs(cos(Angle)) + Branch width * 0.75) / sin(Angle)";
  const Parameter half = d.ownFormula("Half length", reaches), back = d.ownFormula("Back", "Half length * (0 - 1)");
  const auto body = arm(kAlong, main, "", back, half);
  const auto away = branch(side, angle, isCross);
  // Going straight on loses 0.1, turning into the branch 0.6.
  connect(body, -kAlong, main, 0.1);
  connect(body, kAlong, main, 0.1);
  if (isCross) connect(away, -kAside, side, 0.6);
  const auto end = connect(away, kAside, side, 0.6);
  // Only this end is driven by the angle, so its connector is kept in end.
  d.drive(end, CONNECTOR_ANGLE, angle);
  if (section_.isTray()) {
    trayJunction(main, side, angle, isCross);
    d.hide(body), d.hide(away);
  }
  finish(part);
}

// Its foot lies on the side of a run; a skirt reaches into that.
void Fitting::tap() {
  const Sizes own = sizes("", 6, 150);
  const Parameter height = d.ownFormula("Collar", section_.isRound() ? "Radius * 0.5" : "Width * 0.25");
  const Parameter skirt = d.ownFormula("Skirt", section_.isRound() ? "Radius * 1" : "Width * 0.5");
  const auto body = arm(kAlong, own, "", nullptr, height);
  // A name of its own gives the skirt planes of its own. It starts where the collar does and goes
  // the other way, 3 in against 1.5 for a size of 6.
  arm(-kAlong, own, "Skirt", nullptr, skirt);  // so that one can lean
  connect(body, -kAlong, own, 0);
  connect(body, kAlong, own, 0.5);
  finish(PartType::TapAdjustable);
}

void Fitting::transition(ConnectorProfileType into) {
  // Only the second end takes the shape asked for, so a rectangular duct can end round.
  const Sizes from = sizes("First", 8, 200), to = sizes("Second", 6, 150, into);
  // Writes half the breadth of one end as text, by the names that sizes gave. Rectangle to round
  // yields "First width * 0.5 + Second radius": 4 and 3 in make a length of 7.
  const auto half = [](const Sizes& own, const char* name) {
    return name + std::string(own.isRound() ? " radius" : " width * 0.5");
  };
  const Parameter length = d.ownFormula("Length", (half(from, "First") + " + " + half(to, "Second")).c_str());
  const auto body = d.funnel(kAlong, profile(kAlong, from, "First"), profile(kAlong, to, "Second"), length);
  // A funnel has two sketches, and each is held by the sizes of its own end.
  hold(body->get_BottomSketch(), from);
  hold(body->get_TopSketch(), to);
  if (section_.isTray()) {
    const std::vector<Corners> begin = trayParts(sides(kAlong, from, "First")),
                               end = trayParts(sides(kAlong, to, "Second"));
    // Part i of one end runs to part i of the other. Both lists are equally long, as the bottom
    // belongs to the whole fitting.
    for (std::size_t i = 0; i < begin.size(); ++i) {
      const auto loopOf = [&](const Corners& part) { return Draft::loop(cornersOf(kAlong, part)); };
      const auto made = d.funnel(kAlong, loopOf(begin[i]), loopOf(end[i]), length);
      d.settle(made->get_BottomSketch());
      d.settle(made->get_TopSketch());
    }
  }
  connect(body, -kAlong, from, 0.1);
  connect(body, kAlong, to, 0.1);
  if (section_.isTray()) d.hide(body);
  finish(PartType::Transition);
}

void Fitting::inLine(PartType part, double loss) {
  const Sizes own = sizes("", 6, 150);
  // Half the radius each way: 1.5 in for a radius of 3, so the body is 3 long. Others take a tenth
  // of the width, 0.6 of 6.
  const Parameter half = d.ownFormula("Half length", section_.isRound() ? "Radius * 0.5" : "Width * 0.1");
  const Parameter back = d.ownFormula("Back", section_.isRound() ? "Radius * (0 - 0.5)" : "Width * (0 - 0.1)");
  const auto body = arm(kAlong, own, "", back, half);
  connect(body, -kAlong, own, loss);
  connect(body, kAlong, own, loss);
  if (section_.isTray()) {
    // Draws the rails, and the sheet of a channel, but no rungs: a ladder has none in so short a
    // piece.
    tray(kAlong, sides(kAlong, own, ""), back, half);
    d.hide(body);
  }
  finish(part);
}

void Fitting::cap() {
  const Sizes own = sizes("", 6, 150);
  // The body is all there is to a cap, so it stays visible for trays as well. It closes the end of
  // a run and has a connector on the side of that run alone.
  const auto body = arm(kAlong, own, "", nullptr,
                        d.ownFormula("Length", section_.isRound() ? "Radius * 0.25" : "Width * 0.1"));
  connect(body, -kAlong, own, 0);
  finish(PartType::Cap);
}

}  // namespace library
