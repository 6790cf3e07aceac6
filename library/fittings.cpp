#include "library/fittings.h"
#include "library/services.h"
#include "library/trayConnector.h"

namespace library {

using enum BuiltInParameter;
using Parameter = Draft::Parameter;
static const XYZ kAlong(1, 0, 0), kAside(0, 1, 0), kUp(0, 0, 1);

// "Branch radius", or "Radius"
static std::string named(const char* prefix, const char* what) {
  return *prefix ? std::string(prefix) + " " + what : std::string(1, char(std::toupper(*what))) + (what + 1);
}
Fitting::Sizes Fitting::sizes(const char* prefix, double inches, double millimetres, ConnectorProfileType shape) {
  const auto own = [&](const char* what, double share) {
    return d.ownLength(named(prefix, what).c_str(), inches * share, millimetres * share);
  };
  // With what covers it. Branches are a hair thinner: else their sides would touch those of the main.
  const char* const inset = std::string(prefix) == "Branch" ? " * 0.999" : "";
  const auto body = [&](const char* what, const char* more) {
    return d.ownFormula(("Body " + named(prefix, what)).c_str(), (named(prefix, what) + inset + more).c_str());
  };
  if (shape == Round) {
    const Parameter radius = own("radius", 0.5);
    return {shape, radius, nullptr, nullptr, body("radius", " + Cover"), nullptr, nullptr};
  }
  const Parameter width = own("width", 1), height = own("height", 0.5);
  return {shape, nullptr, width, height, nullptr, body("width", " + Cover * 2"), body("height", " + Cover * 2")};
}

// Between planes that stay as far apart as the sizes say.
Draft::Outline Fitting::outline(const XYZ& way, const Sizes& own, const char* name) {
  const bool isAlong = way.get_X() != 0;
  const auto called = [&](const char* what) { return named(name, what); };
  const auto middle = d.plane(isAlong ? "Center (Front/Back)" : "Center (Left/Right)");
  const auto [first, last] = d.beside(called("near side").c_str(), called("far side").c_str(), middle, own.bodyWidth);
  Draft::Plane level = d.plane("Middle");
  if (!level) level = d.floor("Middle");
  const auto [bottom, top] = d.beside(called("bottom").c_str(), called("top").c_str(), level, own.bodyHeight);
  const auto at = [&](const Draft::Plane& side, const Draft::Plane& height) {
    return isAlong ? XYZ(0, y(side), z(height)) : XYZ(x(side), 0, z(height));
  };
  return {at(first, bottom), at(last, bottom), at(last, top), at(first, top)};
}
Ref<Extrusion> Fitting::arm(const XYZ& way, const Sizes& own, const char* name, const Parameter& back,
                            const Parameter& ahead) {
  return own.isRound() ? d.tube(way, own.bodyRadius, back, ahead) : d.bar(way, outline(way, own, name), back, ahead);
}

// Fittings lose a part of the pressure of what flows through them.
Ref<Element> Fitting::connect(const Ref<Element>& form, const XYZ& out, const Sizes& own, double loss) {
  constexpr int kByCoefficient = 6;
  const Ref<Reference> face = d.face(form, out);
  Ref<Element> made;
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
  if (own.isRound()) d.drive(made, CONNECTOR_RADIUS, own.radius);
  else {
    d.drive(made, CONNECTOR_WIDTH, own.width);
    d.drive(made, CONNECTOR_HEIGHT, own.height);
  }
  return made;
}

// Instances have their own sizes, so one type is enough. They are of what their runs are: the system says that.
void Fitting::finish(PartType part) {
  is(d, part);
  d.types({}, {{{}, {}, "Standard"}});
}

// --- the fittings

void Fitting::elbow() {
  const Sizes own = sizes("", 6, 150);
  const Parameter angle = d.ownAngle("Angle", std::acos(0.0));
  const Parameter radius = d.ownFormula("Bend radius", section_.isRound() ? "Radius * 3" : "Width * 1");
  const Draft::Plane axis = d.plane("Axis", d.plane("Center (Left/Right)"), radius);
  const auto profile = section_.isRound() ? d.circle({0, -1, 0}, own.bodyRadius)
                                          : Draft::loop(outline(kAside, own, ""));
  const auto body = d.bend(profile, axis, angle);
  section_.isRound() ? d.holdRadius(body->get_Sketch(), own.bodyRadius) : d.settle(body->get_Sketch());
  connect(body, kAside, own, 0);
  const double turn = std::acos(0.0);
  d.drive(connect(body, {std::sin(turn), -std::cos(turn), 0}, own, 0.2), CONNECTOR_ANGLE, angle);
  finish(PartType::Elbow);
}

void Fitting::tee() {
  const Sizes main = sizes("", 6, 150), branch = sizes("Branch", 5, 125);
  const Parameter half = d.ownFormula("Half length",
                                      section_.isRound() ? "Branch radius * 1.5" : "Branch width * 0.75");
  const Parameter back = d.ownFormula("Back",
                                      section_.isRound() ? "Branch radius * (0 - 1.5)" : "Branch width * (0 - 0.75)");
  const Parameter reach = d.ownFormula("Reach", section_.isRound() ? "Radius * 1.5" : "Width * 0.75");
  const auto body = arm(kAlong, main, "", back, half), side = arm(kAside, branch, "Branch", nullptr, reach);
  connect(body, -kAlong, main, 0.1);
  connect(body, kAlong, main, 0.1);
  connect(side, kAside, branch, 0.6);
  finish(PartType::Tee);
}

void Fitting::cross() {
  const Sizes main = sizes("", 6, 150), branch = sizes("Branch", 5, 125);
  const bool round = section_.isRound();
  const Parameter half = d.ownFormula("Half length", round ? "Branch radius * 1.5" : "Branch width * 0.75");
  const Parameter back = d.ownFormula("Back", round ? "Branch radius * (0 - 1.5)" : "Branch width * (0 - 0.75)");
  const Parameter reach = d.ownFormula("Reach", round ? "Radius * 1.5" : "Width * 0.75");
  const Parameter other = d.ownFormula("Reach back", round ? "Radius * (0 - 1.5)" : "Width * (0 - 0.75)");
  const auto body = arm(kAlong, main, "", back, half), side = arm(kAside, branch, "Branch", other, reach);
  connect(body, -kAlong, main, 0.1);
  connect(body, kAlong, main, 0.1);
  connect(side, -kAside, branch, 0.6);
  connect(side, kAside, branch, 0.6);
  finish(PartType::Cross);
}

// Its foot lies on the side of a run; a skirt reaches into that.
void Fitting::tap() {
  const Sizes own = sizes("", 6, 150);
  const Parameter height = d.ownFormula("Collar", section_.isRound() ? "Radius * 0.5" : "Width * 0.25");
  const Parameter skirt = d.ownFormula("Skirt", section_.isRound() ? "Radius * 1" : "Width * 0.5");
  const auto body = arm(kAlong, own, "", nullptr, height);
  arm(-kAlong, own, "Skirt", nullptr, skirt);  // so that one can lean
  connect(body, -kAlong, own, 0);
  connect(body, kAlong, own, 0.5);
  finish(PartType::TapAdjustable);
}

void Fitting::transition(ConnectorProfileType into) {
  const Sizes from = sizes("First", 8, 200), to = sizes("Second", 6, 150, into);
  const auto half = [](const Sizes& own, const char* name) {
    return name + std::string(own.isRound() ? " radius" : " width * 0.5");
  };
  const Parameter length = d.ownFormula("Length", (half(from, "First") + " + " + half(to, "Second")).c_str());
  const auto profile = [&](const Sizes& own, const char* name) {
    return own.isRound() ? d.circle(kAlong, own.bodyRadius) : Draft::loop(outline(kAlong, own, name));
  };
  const auto first = profile(from, "First"), second = profile(to, "Second");
  const auto body = d.funnel(kAlong, first, second, length);
  const auto hold = [&](const Ref<Sketch>& sketch, const Sizes& own) {
    own.isRound() ? d.holdRadius(sketch, own.bodyRadius) : d.settle(sketch);
  };
  hold(body->get_BottomSketch(), from);
  hold(body->get_TopSketch(), to);
  connect(body, -kAlong, from, 0);
  connect(body, kAlong, to, 0.1);
  finish(PartType::Transition);
}

void Fitting::inLine(PartType part, double loss) {
  const Sizes own = sizes("", 6, 150);
  const Parameter half = d.ownFormula("Half length", section_.isRound() ? "Radius * 0.5" : "Width * 0.1");
  const Parameter back = d.ownFormula("Back", section_.isRound() ? "Radius * (0 - 0.5)" : "Width * (0 - 0.1)");
  const auto body = arm(kAlong, own, "", back, half);
  connect(body, -kAlong, own, 0);
  connect(body, kAlong, own, loss);
  finish(part);
}

void Fitting::cap() {
  const Sizes own = sizes("", 6, 150);
  const auto body = arm(kAlong, own, "", nullptr,
                        d.ownFormula("Length", section_.isRound() ? "Radius * 0.25" : "Width * 0.1"));
  connect(body, -kAlong, own, 0);
  finish(PartType::Cap);
}

}  // namespace library
