/*
 * Keeps the wires that are drawn on plans: their vertices, what their ends are joined to, and the
 * circuit that they show. regenerate lets a wire follow the things at its ends, and getCurves
 * turns its vertices into the shapes that geometry, tick marks and home run arrows are made from.
 * drawWires lays wires through a whole circuit. leadPast closes the gap when something drops out
 * of it: regenerate calls it for things that were deleted, leadWiresPast for those that left the
 * circuit. startThingId and endThingId tie all this together, as they tell where an end belongs
 * and whether it is open.
 */
#include "engine/circuits/QynWireCurve.h"
#include "engine/circuits/PanelData.h"
#include "engine/circuits/QynElectricalSystem.h"
#include "engine/circuits/QynWireType.h"
#include "engine/circuits/way.h"
#include "engine/connectors/joints.h"
#include "engine/datums/Level.h"
#include "engine/drawing/Notes.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilyInstance.h"
#include "engine/geometry/box.h"
#include "engine/solids/graphics.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

static Vec atHeight(Vec p, double z) { return {p.x, p.y, z}; }
static Vec inPlan(Vec p) { return atHeight(p, 0); }

ElementId QynWireCurve::create(const DBView& plan, const std::vector<Vec>& vertices, WiringType type,
                               ElementId typeId) {
  const Edit<QynWireCurve> made = plan.document().add<QynWireCurve>();
  made->ownerViewId = plan.id();
  made->levelId = plan.getGenElemId();
  made->typeId = typeId;
  made->type = type;
  // The heights of the given points are dropped: getPoints puts the level's in their place, so a
  // wire rises and falls with its level.
  for (const Vec& p : vertices) made->vertices.appendOne(geo::toXYZ(inPlan(p)));
  return made->id();
}

std::vector<Vec> QynWireCurve::getPoints() const {
  const auto* level = document().find<Level>(levelId);
  std::vector<Vec> points;
  for (const XYZ& v : vertices) points.push_back(atHeight(geo::toVec(v), elevationOf(level)));
  return points;
}

// --- its ends

std::span<const Connector> QynWireCurve::getConnectors() const {
  // All wires share these two, as only the number matters; placeOf works out where they are from
  // the wire itself. With fewer than two vertices there are no ends, so placeOf can count on
  // having both.
  static const Connector ends[]{{.number = 0, .domain = Domain::DomainElectrical, .place = {}, .values = {}},
                                {.number = 1, .domain = Domain::DomainElectrical, .place = {}, .values = {}}};
  return vertices.size() < 2 ? std::span<const Connector>() : ends;
}
geo::Frame QynWireCurve::placeOf(const Connector& connector) const {
  const std::vector<Vec> points = getPoints();
  const Vec from = points.front(), to = points.back();
  const bool isStart = connector.number == 0;
  // Points out of the wire: from (0,0) to (4,0), the start looks towards (-4,0) and the end
  // towards (4,0). Where both ends coincide there is no direction, and a plain frame has to do.
  const Vec out = isStart ? from - to : to - from;
  return geo::length(out) > geo::kNear ? geo::Frame::onNormal(isStart ? from : to, out) : geo::Frame{from};
}

Err QynWireCurve::connect(int end, const ConnectorId& to) {
  const Element* thing = document().find(to.ownerId);
  // The thing is remembered only once the joint is made, so an end never names something to which
  // it failed to connect.
  if (!thing || join(*this, end, *thing, to.number) != Err::None) return Err::Failed;
  (end == 0 ? startThingId : endThingId) = to.ownerId;
  // A wire without a circuit takes that of the first thing it meets. One that has a circuit keeps
  // it, whatever it is joined to later.
  if (circuitId == ElementId()) circuitId = getSystemId(*thing, to.number);
  return Err::None;
}

// Where what it is joined to is now. None: that is gone, or was moved away from it.
static std::optional<Vec> findEnd(const QynWireCurve& wire, int end) {
  const ElementId thingId = end == 0 ? wire.startThingId : wire.endThingId;
  for (const ConnectorId& to : getJoined(wire, end))
    if (to.ownerId == thingId) {
      const Element& thing = *wire.document().find(to.ownerId);
      return ConnectorOwner::find(thing)->placeOf(*Connector::find(thing, to.number)).origin;
    }
  return {};
}

void QynWireCurve::letGo() {
  // Things and joints are cleared together. An end without a thing but with a lost joint is what
  // regenerate takes for a deleted thing.
  startThingId = endThingId = {};
  for (OwnConnector& own : ownConnectors) own.joined = {};
}

static void leadPast(const QynWireCurve& first, FunctionRef<bool(const QynWireCurve&, int)> leadsToGone);

// What lies between turns and stretches with its ends.
void QynWireCurve::regenerate(ADocument& document) const {
  if (vertices.size() < 2 || !document.isModifiable()) return;
  const auto leadsToDeleted = [](const QynWireCurve& wire, int end) {
    return (end == 0 ? wire.startThingId : wire.endThingId) == ElementId() && hasLostJoint(wire, end);
  };
  // Only wires of a circuit are led past what was deleted; others keep their end where it was.
  // Nothing of this wire may be used after leadPast, as that may remove it.
  if (!(circuitId == ElementId()) && (leadsToDeleted(*this, 0) || leadsToDeleted(*this, 1)))
    return leadPast(*this, leadsToDeleted);
  const Vec from = inPlan(geo::toVec(vertices[0])), to = inPlan(geo::toVec(vertices.last())),
            nextFrom = inPlan(findEnd(*this, 0).value_or(from)), nextTo = inPlan(findEnd(*this, 1).value_or(to));
  // Leaves before any edit, so that a wire whose things stayed in place isn't changed by each
  // regeneration.
  if (geo::near(from, nextFrom) && geo::near(to, nextTo)) return;
  const Vec before = to - from, now = nextTo - nextFrom;
  const double square = before.x * before.x + before.y * before.y;
  // Both numbers together turn and scale the old span into the new one. If (4,0) becomes (0,4),
  // along is 0 and aside is 16 / 16 = 1, so a vertex at (2,1) from the start goes to (-1,2). Where
  // the ends coincided there is no direction to turn from, and the wire is only shifted.
  const double along = square > 0 ? (before.x * now.x + before.y * now.y) / square : 1,
               aside = square > 0 ? (before.x * now.y - before.y * now.x) / square : 0;
  const Edit<QynWireCurve> own = document.edit(*this);
  for (XYZ& v : own->vertices) {
    const Vec p = inPlan(geo::toVec(v)) - from;
    v = geo::toXYZ(nextFrom + Vec{p.x * along - p.y * aside, p.x * aside + p.y * along, 0});
  }
  // Sets the ends exactly. Rounding could leave them slightly off, and where the old ends
  // coincided, the last vertex would otherwise land on the new start.
  own->vertices[0] = geo::toXYZ(nextFrom);
  own->vertices.last() = geo::toXYZ(nextTo);
}

const QynElectricalSystem* QynWireCurve::getCircuit() const { return document().find<QynElectricalSystem>(circuitId); }

// A wire answers with its circuit at either end, whatever the number; anything else is asked at
// the connector.
const QynSystem* findSystemBehind(const Element& owner, int number) {
  const auto* wire = cast<QynWireCurve>(&owner);
  return wire ? wire->getCircuit() : findSystem(owner, number);
}

// --- what it looks like

// It swells by a sixth of its length, to the left.
static Curve swollen(Vec from, Vec to) {
  // From (0,0) to (6,0) the middle is (3,0) and left is (0,6), so the arc passes through (3,1).
  // Swapping the ends puts the swelling on the other side, which drawWires makes use of.
  const Vec way = to - from, left{-way.y, way.x, 0};
  return Curve::arc(from, to, (from + to) * 0.5 + left / 6);
}
// Along the axes, with its corner cut off.
static void addChamfer(std::vector<Curve>& curves, Vec from, Vec to) {
  constexpr double most = 1;  // foot
  const Vec corner{to.x, from.y, from.z};
  // Half of each leg at most, so that the cut never reaches past an end. From (0,0) to (10,1) the
  // corner is (10,0) and the legs are 10 and 1, so the cut is 0.5 and runs from (9.5,0) to
  // (10,0.5).
  const double cut = std::min({most, geo::distance(from, corner) / 2, geo::distance(corner, to) / 2});
  const auto add = [&](Vec a, Vec b) {
    if (geo::distance(a, b) > geo::kShortCurve) curves.push_back(Curve::line(a, b));
  };
  // One leg is next to nothing, so there is no corner to cut, and a single line does.
  if (cut <= geo::kShortCurve) return add(from, to);
  const Vec before = corner + geo::unit(from - corner) * cut, behind = corner + geo::unit(to - corner) * cut;
  add(from, before);
  add(before, behind);
  add(behind, to);
}
static bool isStraight(Vec a, Vec b, Vec c) {
  // The cross product is twice the area of the triangle, and 0 for points in a row. The tolerance
  // grows with the distance, as rounding does.
  return geo::length(cross(b - a, c - a)) <= geo::kNear * (1 + geo::distance(a, c));
}

std::vector<Curve> QynWireCurve::getCurves() const {
  std::vector<Vec> points;
  // Points that nearly coincide are merged first, since no curve could be drawn between them. That
  // may leave a single point, and then no curve at all.
  for (const Vec& p : getPoints())
    if (points.empty() || geo::distance(points.back(), p) > geo::kShortCurve) points.push_back(p);
  std::vector<Curve> curves;
  if (points.size() < 2) return curves;
  // Three points make one arc through the middle one. Points in a row define no such arc, so these
  // fall through to a swollen arc for each stretch, as any other number of points does.
  if (type == WiringType::Arc && points.size() == 3 && !isStraight(points[0], points[1], points[2]))
    curves.push_back(Curve::arc(points[0], points[2], points[1]));
  else
    for (std::size_t i = 1; i < points.size(); ++i)
      if (type == WiringType::Arc) curves.push_back(swollen(points[i - 1], points[i]));
      else addChamfer(curves, points[i - 1], points[i]);
  return curves;
}

std::shared_ptr<const geo::Rep> QynWireCurve::getGeometry() const {
  const auto rep = std::make_shared<geo::Rep>();
  for (const Curve& c : getCurves()) rep->nodes.push_back({.shape = c});
  return rep->nodes.empty() ? nullptr : rep;
}

std::string QynWireCurve::getCircuitText() const {
  const QynElectricalSystem* circuit = getCircuit();
  // A circuit without a panel leads nowhere that could be named, so the text stays empty even if
  // the circuit has a name.
  if (!circuit || !circuit->getBaseEquipment()) return {};
  const std::string panel = circuit->getPanelName(), number = circuit->getNumber();
  return panel.empty() ? number : panel + "-" + number;
}

static int adjusted(int conductors, int by) {
  constexpr int kMost = 999;  // nobody lays more, and each is drawn
  // The adjustment is limited before it is added, so that a huge one can't overflow the sum. 2
  // with -5 gives 0, and 3 with 5000 gives 999.
  return std::clamp(conductors + std::clamp(by, -kMost, kMost), 0, kMost);
}
static WireChoice wiresOf(const QynWireCurve& wire) {  // so many conductors, its adjustments included
  const QynElectricalSystem* circuit = wire.getCircuit();
  // Without a circuit, or without wires chosen for it, the counts start from those of an empty
  // choice, and the adjustments still apply.
  WireChoice wires = circuit ? circuit->getWires().value_or(WireChoice()) : WireChoice();
  wires.hots = adjusted(wires.hots, wire.hotAdjustment);
  wires.neutrals = adjusted(wires.neutrals, wire.neutralAdjustment);
  wires.grounds = adjusted(wires.grounds, wire.groundAdjustment);
  return wires;
}
int QynWireCurve::countConductors() const {
  const WireChoice wires = wiresOf(*this);
  return wires.hots + wires.neutrals + wires.grounds;
}

void QynWireCurve::annotate(Notes& notes) const {
  using enum BuiltInCategory;
  const std::vector<Curve> curves = getCurves();
  if (curves.empty() || notes.isHidden(getCategoryId())) return;
  // On the curve in the middle: the second of three, the second of two.
  if (showsMarks && !notes.isHidden(OST_WireTickMarks)) drawMarks(notes, curves[curves.size() / 2]);
  if (!isHomeRun || notes.isHidden(OST_WireHomeRunArrows)) return;
  // The arrow belongs at the open end. If that is the start, the first curve is reversed, as
  // drawHomeRun puts the arrow where its curve ends. In all other cases the last end has it.
  const bool isOpenAtStart = startThingId == ElementId() && !(endThingId == ElementId());
  if (isOpenAtStart) drawHomeRun(notes, curves.front().reversed());
  else drawHomeRun(notes, curves.back());
}

// Live conductors have long strokes, those of the neutral short ones, those of the ground a stroke with a foot.
void QynWireCurve::drawMarks(Notes& notes, const Curve& along) const {
  const Pen pen = notes.penOf(BuiltInCategory::OST_WireTickMarks);
  const WireChoice wires = wiresOf(*this);
  const Curve::Jet at = along.at(along.parameterAt(along.length() / 2));
  // Two points are carried over to the paper and their difference is made one long, so that the
  // marks have the same size at any scale of the view.
  const geo::Vec2 from = notes.at(at.point), ahead = notes.at(at.point + geo::unit(at.d1)) - from,
                  way = ahead * (1 / geo::length(ahead)), aside{-way.v, way.u};
  constexpr double apart = 1 * kMillimetre, length = 1.5 * kMillimetre;
  constexpr int most = 20;
  // Beyond 20 no more strokes are drawn. As live conductors come first and those of the ground
  // last, the ground is the first to lose its marks.
  const int count = std::min(countConductors(), most);
  for (int i = 0; i < count; ++i) {
    // Centred on the middle of the curve: three marks stand at -1, 0 and 1 millimetres, four at
    // -1.5, -0.5, 0.5 and 1.5. Each leans forward by half its height.
    const geo::Vec2 foot = from + way * ((i - (count - 1) / 2.0) * apart), lean = (aside + way * 0.5) * length;
    // The index alone tells the kind: with 2 live, 1 neutral and 1 ground, marks 0 and 1 are live,
    // 2 is the neutral and 3 the ground.
    const bool isHot = i < wires.hots, isGround = i >= wires.hots + wires.neutrals;
    notes.paper.line(pen, {isHot ? foot - lean : foot, foot + lean});
    if (isGround) notes.paper.line(pen, {foot + lean - way * (apart / 3), foot + lean + way * (apart / 3)});
  }
}

// An arrow towards the panel, and to which circuit it leads.
void QynWireCurve::drawHomeRun(Notes& notes, const Curve& last) const {
  const std::string text = getCircuitText();
  constexpr double arrow = 2.5 * kMillimetre;
  // One unit back along the direction in which the curve ends. It only gives the arrow its
  // direction; its length is set on the paper below.
  const Vec behind = last.to() - geo::unit(last.at(last.end()).d1);
  const geo::Vec2 tip = notes.at(last.to()), foot = notes.at(behind) - tip;
  const geo::Vec2 before = tip + foot * (arrow / geo::length(foot));
  notes.arrow(notes.penOf(BuiltInCategory::OST_WireHomeRunArrows), {before, tip});
  if (text.empty()) return;
  const Script script = notes.scriptOf(BuiltInCategory::OST_WireTags, nullptr);
  // Where the arrow points left, the text ends at its tip instead of beginning there, so in both
  // cases it runs on ahead of the arrow and not over the wire.
  const double align = tip.u < before.u ? 1 : 0;
  notes.write(script, tip + geo::Vec2{(align == 0 ? 1 : -1) * kMillimetre, -script.letters.height / 2}, text, align);
}

// --- of a whole circuit

namespace {
struct Stop {
  ConnectorId at;  // invalid: none, the wire ends in the open
  Vec place;
  Vec out;  // of the thing: for what hangs on a wall, into that
};
}  // namespace

static std::vector<Stop> findStops(const QynElectricalSystem& circuit, const DBView& plan) {
  const ADocument& document = circuit.document();
  const auto isOnPlan = [&](const Element& thing, Vec place) {
    const ElementId levelId = plan.getGenElemId();
    if (thing.levelId == levelId) return true;
    const Level* own = document.find<Level>(thing.levelId);
    // A thing with a level of its own counts there, even if its connector is nearer to another.
    // Height decides only for those without one.
    const Level* nearest = own ? own : findNearestLevel(document, place.z);
    return nearest && nearest->id() == levelId;
  };
  std::vector<Stop> stops;
  for (const ConnectorId& at : circuit.getMembers()) {
    const Element& thing = *document.find(at.ownerId);
    const geo::Frame place = ConnectorOwner::find(thing)->placeOf(*Connector::find(thing, at.number));
    if (isOnPlan(thing, place.origin)) stops.push_back({at, place.origin, place.z()});
  }
  return stops;
}

// Six feet, but no more than half the way, so that there is room for what it says.
static Stop towards(const Stop& from, Vec panel) {
  constexpr double most = 6, least = 1;
  const Vec way = inPlan(panel - from.place);
  const double length = geo::length(way);
  // Right above or below the panel there is no direction on the plan, so the wire goes along x.
  const Vec ahead = length > geo::kNear ? way * (1 / length) : Vec{1, 0, 0};
  // A panel 20 feet away gives 6, one 8 feet away gives 4. Below 2 feet, the least of 1 holds, or
  // the arrow would have no wire to stand on.
  return {{}, from.place + ahead * std::clamp(length / 2, least, most), {}};
}

std::vector<ElementId> drawWires(const QynElectricalSystem& circuit, const DBView& plan, WiringType type) {
  std::vector<ElementId> made;
  const std::vector<Stop> stops = findStops(circuit, plan);
  if (stops.empty()) return made;
  const QynWireType* wireType = circuit.getWireType();
  const auto draw = [&](const Stop& from, const Stop& to) {
    // Arcs swell to the left. Wires between sockets shall lie in the room, not in the wall behind them.
    const Vec way = to.place - from.place;
    // True if the left side is the one into which the things look, so the ends are swapped and the
    // arc swells the other way. From (0,0) to (1,0) left is (0,1); with both things looking along
    // (0,1) the product is 2, and the wire is turned.
    const bool isTurned = dot({-way.y, way.x, 0}, from.out + to.out) > geo::kNear;
    const Stop* const ends[]{isTurned ? &to : &from, isTurned ? &from : &to};
    made.push_back(
        QynWireCurve::create(plan, {ends[0]->place, ends[1]->place}, type, wireType ? wireType->id() : ElementId()));
    const Edit<QynWireCurve> wire = plan.document().edit(plan.document().at<QynWireCurve>(made.back()));
    // Set before the ends are connected, as connect would otherwise take over the circuit of the
    // first thing.
    wire->circuitId = circuit.id();
    for (const int end : {0, 1})
      if (ends[end]->at == ConnectorId()) wire->isHomeRun = true;
      else wire->connect(end, ends[end]->at);
  };
  // Runs parallel to stops: the order that findWay returns is used as indices into that list.
  std::vector<Vec> places;
  for (const Stop& stop : stops) places.push_back(stop.place);
  const auto* panel = cast<FamilyInstance>(circuit.getBaseEquipment());
  const auto* first = panel ? panel : plan.document().find<FamilyInstance>(stops[0].at.ownerId);
  geo::Trf start = first ? first->getTrf() : geo::Trf();
  // Without a panel the way begins at the first stop, turned as its thing is.
  if (!panel) start.origin = places[0];
  const Stop* before = nullptr;
  // With a panel, the first stop on the way gets the home run and each later one a wire from the
  // stop before, so three stops make three wires. Without a panel there is no home run, and three
  // stops make two.
  for (const int next : findWay(start, places).order) {
    const Stop& stop = stops[std::size_t(next)];
    if (before) draw(*before, stop);
    else if (panel) draw(stop, towards(stop, start.origin));
    before = &stop;
  }
  return made;
}

// Wires led to where nothing is any more, from one thing to the next: those that are left lead past it, and what leads
// to the panel stays, with what it says.
static void leadPast(const QynWireCurve& first, FunctionRef<bool(const QynWireCurve&, int)> leadsToGone) {
  ADocument& document = first.document();
  const auto placeOf = [](const QynWireCurve& w, int end) {
    return inPlan(geo::toVec(end == 0 ? w.vertices[0] : w.vertices.last()));
  };
  std::vector<const QynWireCurve*> others, all{&first};  // on its plan; that hang together there
  for (const QynWireCurve* wire : document.users<&QynWireCurve::circuitId>(first.circuitId))
    if (wire != &first && wire->ownerViewId == first.ownerViewId && wire->vertices.size() >= 2) others.push_back(wire);
  struct Loose {
    const QynWireCurve* wire;
    int end;
    ConnectorId from;  // invalid: it comes from the panel
  };
  std::vector<Loose> loose;
  std::optional<Loose> homeRun;
  std::vector<ElementId> left;
  // By index, as all grows inside the loop: each wire found at a lost place may lead on to further
  // ones.
  for (std::size_t i = 0; i < all.size(); ++i) {
    const QynWireCurve& wire = *all[i];
    for (const int end : {0, 1}) {
      if (!leadsToGone(wire, end)) continue;
      // A wire hangs on if it too leads to something gone, and ends at the same place on the plan.
      // Taking it out of others keeps it from being added twice, and lets the loop come to an end.
      std::erase_if(others, [&](const QynWireCurve* other) {
        const bool meets = std::ranges::any_of(std::array{0, 1}, [&](int its) {
          return leadsToGone(*other, its) && geo::near(placeOf(*other, its), placeOf(wire, end));
        });
        if (meets) all.push_back(other);
        return meets;
      });
    }
    // Each wire in all has at least one end that leads to nothing; the other end decides what
    // becomes of it. If that is lost too, the wire goes. If it is open, the wire is the home run,
    // of which only the first is kept. Otherwise it is loose, and knows the thing from which it
    // comes.
    const int end = leadsToGone(wire, 0) ? 0 : 1;
    const std::vector<ConnectorId> from = getJoined(wire, 1 - end);
    if (leadsToGone(wire, 1 - end) || (from.empty() && homeRun)) left.push_back(wire.id());
    else if (from.empty()) homeRun = {&wire, end, {}};
    else loose.push_back({&wire, end, from[0]});
  }
  const auto lead = [&](const Loose& loose, const ConnectorId& to) {
    // A thing that only left the circuit still exists and is still joined here, so the old joint
    // has to go before the new one is made.
    for (const ConnectorId& before : getJoined(*loose.wire, loose.end))
      separate(*loose.wire, loose.end, *document.find(before.ownerId), before.number);
    document.edit(*loose.wire)->connect(loose.end, to);
  };
  // Each loose wire is led to the thing from which the next one comes, so the last is left over.
  // With X gone between A and B, the wire from A now goes to B, and the one from B is removed.
  for (std::size_t i = 1; i < loose.size(); ++i) lead(loose[i - 1], loose[i].from);
  if (homeRun && loose.empty()) left.push_back(homeRun->wire->id());
  // The home run takes the place of the wire left over, and leads to the same thing. With things B
  // and C behind the lost one, the wire from B goes to C, and the home run comes to C as well.
  if (homeRun && !loose.empty()) lead(*homeRun, loose.back().from);
  if (!loose.empty()) left.push_back(loose.back().wire->id());
  // Comes last, since the steps above still read the wires that are to go.
  if (!left.empty()) document.remove(left);
}
void leadWiresPast(const QynElectricalSystem& circuit, const std::vector<ElementId>& things) {
  const auto leadsThere = [&](const QynWireCurve& wire, int end) {
    const ElementId id = end == 0 ? wire.startThingId : wire.endThingId;
    return std::ranges::find(things, id) != things.end();
  };
  const ADocument& document = circuit.document();
  // Ids are collected before anything changes, because leadPast removes wires and leads others
  // elsewhere. Each is then looked up again and asked once more whether it still leads to one of
  // these things.
  std::vector<ElementId> wires;
  for (const QynWireCurve* wire : document.users<&QynWireCurve::circuitId>(circuit.id())) wires.push_back(wire->id());
  for (const ElementId id : wires)
    if (const auto* wire = document.find<QynWireCurve>(id); wire && (leadsThere(*wire, 0) || leadsThere(*wire, 1)))
      leadPast(*wire, leadsThere);
}

// --- parameters

static std::string getCircuitNumber(const QynWireCurve& wire) {
  // A wire without a circuit, or whose circuit is gone, shows an empty text here and in the two
  // below.
  const QynElectricalSystem* circuit = wire.getCircuit();
  return circuit ? circuit->getNumber() : "";
}
static std::string getCircuitLoadName(const QynWireCurve& wire) {
  const QynElectricalSystem* circuit = wire.getCircuit();
  return circuit ? circuit->loadName : "";
}
static std::string getPanelOfWire(const QynWireCurve& wire) {
  const QynElectricalSystem* circuit = wire.getCircuit();
  return circuit ? circuit->getPanelName() : "";
}
static ElementId getTypeOfWire(const QynWireCurve& wire) { return wire.typeId; }
// Without vertices there is no first point to ask, so the elevation is 0.
static double getElevationOfWire(const QynWireCurve& wire) { return wire.vertices.empty() ? 0 : wire.getPoints()[0].z; }
void QynWireCurve::properties(Properties<QynWireCurve>& p) {
  using enum BuiltInParameter;
  p.add<&getCircuitNumber>(QYN_ELEC_WIRE_CIRCUITS);
  p.add<&getCircuitLoadName>(QYN_WIRE_CIRCUIT_LOAD_NAME);
  p.add<&QynWireCurve::getCircuitText>(QYN_WIRE_CIRCUIT_DESCRIPTION);
  p.add<&getPanelOfWire>(QYN_ELEC_CIRCUIT_PANEL_PARAM);
  p.add<&QynWireCurve::countConductors>(QYN_WIRE_NUM_CONDUCTORS_PARAM);
  p.add<&getTypeOfWire>(QYN_ELEC_WIRE_TYPE);
  p.add<&getElevationOfWire>(QYN_ELEC_WIRE_ELEVATION);
}

}  // namespace Vantrel::Engine
