/*
 * Draws cable trays and conduits, which bend by themselves where their type has no fittings, and
 * sorts them into runs. The drawing hangs on getBend, which finds the neighbour joined at an end
 * and works out half of the arc there; solids, center lines and rungs all take their limits from
 * it. TrayRuns only notes ids when elements change or go. Its hold then walks the joints from the
 * noted trays, writes their runId, and removes runs that nobody names any more.
 */
#include "engine/networks/trays.h"
#include <set>
#include "engine/connectors/joints.h"
#include "engine/elements/Properties.h"
#include "engine/networks/meeting.h"
#include "engine/networks/refit.h"
#include "engine/networks/runShape.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;
using enum BuiltInParameter;

const ARuntimeClass& CableTrayConduitBase::getRunClass() const { return classOf<CableTrayConduitRunBase>(); }
const ARuntimeClass& CableTray::getRunClass() const { return classOf<CableTrayRun>(); }
const ARuntimeClass& Conduit::getRunClass() const { return classOf<ConduitRun>(); }
void CableTrayConduitBase::regenerate(ADocument& document) const {
  Parent::regenerate(document);
  document.overview<TrayRuns>();
}

Run::SizeParameters CableTray::getSizeParameters() const {
  return {QYN_CABLETRAY_WIDTH_PARAM, QYN_CABLETRAY_HEIGHT_PARAM, INVALID};
}
Run::SizeParameters Conduit::getSizeParameters() const { return {INVALID, INVALID, QYN_CONDUIT_DIAMETER_PARAM}; }

CableTrayShape CableTray::getShapeType() const {
  const auto* type = document().find<CableTrayType>(typeId);
  return type ? type->shapeType : CableTrayShape::Invalid;
}
bool CableTray::isWithFitting() const {
  const auto* type = document().find<CableTrayType>(typeId);
  return !type || type->isWithFitting;
}
bool Conduit::isWithFitting() const {
  const auto* type = document().find<ConduitType>(typeId);
  return !type || type->isWithFitting;
}

// --- bent without a fitting

static constexpr double kBendOfConduits = 4;  // the radius, in diameters
double CableTrayConduitBase::getBendRadius() const { return width * kBendOfConduits; }
double CableTray::getBendRadius() const {
  const auto* type = document().find<CableTrayType>(typeId);
  return width * (type ? type->bendMultiplier : 1);
}

// Two that meet in a corner each draw half of the arc there; their lines go on up to the corner.
CableTrayConduitBase::Bend CableTrayConduitBase::getBend(int end) const {
  // The turn is the angle between the way out of this one and the way into the other. At a square
  // corner with a radius of 2, half of it is 45 degrees, so the arc begins 2 before the corner,
  // and both lines must be longer than 4.
  if (isWithFitting() || line->kind() != geo::Curve::Kind::line) return {};
  for (const ConnectorId& id : getJoined(*this, end)) {
    const auto* other = document().find<CableTrayConduitBase>(id.ownerId);
    if (!other || id.number > 1 || !near(other->getEnd(id.number), getEnd(end), geo::kShortCurve)) continue;
    const Vec way = unit(getEnd(end) - getEnd(1 - end)), on = unit(other->getEnd(1 - id.number) - getEnd(end));
    const double half = std::atan2(length(cross(way, on)), dot(way, on)) / 2, radius = getBendRadius();
    const double cut = radius * std::tan(half), room = std::min(line->length(), other->line->length()) / 2;
    // As the cut stays below half of the shorter line, a second arc fits at the far end, and the
    // straight part in drawAlong keeps a length above zero. The first test also keeps unit, below,
    // from a vector of almost no length.
    if (half < 1e-3 || !(cut < room)) continue;  // straight on, or too short
    return {cut, half, getEnd(end) - way * cut + unit(on - way * dot(on, way)) * radius, unit(cross(way, on))};
  }
  return {};
}

// Draws something along the straight part, and along the arcs beside that. The frames look along the way.
void CableTrayConduitBase::drawAlong(std::vector<geo::SolidPtr>& bodies,
                                     FunctionRef<geo::CurveLoop(const Frame&)> across) const {
  const Frame start = at(line->start());
  const Bend bends[]{getBend(0), getBend(1)};
  const double long_ = line->length() - bends[0].cut - bends[1].cut;
  const Vec way = start.z();
  const Frame from{start.origin + way * bends[0].cut, start.x, start.y},
      to{from.origin + way * long_, start.x, start.y};
  const std::array straight{across(from)};
  bodies.push_back(extrude(straight, way, long_));
  for (const int end : {0, 1}) {
    if (bends[end].angle == 0) continue;
    const std::array bent{across(end ? to : from)};
    // Each axis comes from the way out at its own end, so a positive angle turns from the straight
    // part towards the corner at both ends.
    bodies.push_back(revolve(Frame::onNormal(bends[end].middle, bends[end].axis), bent, 0, bends[end].angle));
  }
}

std::vector<geo::SolidPtr> CableTrayConduitBase::makeBodies() const {
  std::vector<geo::SolidPtr> bodies;
  drawAlong(bodies, [&](const Frame& here) { return outlineOf(getOuterProfile(), here); });
  return bodies;
}

void CableTrayConduitBase::drawCenterLine(geo::Rep& rep, ElementId style) const {
  const auto add = [&](const geo::Curve& piece) {
    if (!isOpen()) return drawOver(rep, piece, *this, geo::kFromAll, style);
    rep.nodes.push_back({.shape = piece, .style = style, .levels = kFiner, .sides = geo::kInPlans | geo::kFromAbove});
  };
  const Bend bends[]{getBend(0), getBend(1)};
  if (bends[0].angle == 0 && bends[1].angle == 0) return add(*line);
  const Vec way = unit(getEnd(1) - getEnd(0));
  const Vec ends[]{getEnd(0) + way * bends[0].cut, getEnd(1) - way * bends[1].cut};
  add(geo::Curve::line(ends[0], ends[1]));
  for (const int end : {0, 1}) {
    if (bends[end].angle == 0) continue;
    const Vec out = unit(ends[end] - bends[end].middle);
    // The second axis of this frame points out along the line, so the arc starts at the cut and
    // goes on from the straight piece without a kink.
    add(geo::Curve::arc({bends[end].middle, out, cross(bends[end].axis, out)}, getBendRadius(), 0, bends[end].angle));
  }
}

bool bendInto(const ConnectorAt& one, const ConnectorAt& other) {
  const auto *a = cast<CableTrayConduitBase>(one.owner), *b = cast<CableTrayConduitBase>(other.owner);
  const auto corner = a && b && !a->isWithFitting() && !b->isWithFitting() ? crossingOf(*a, *b) : std::nullopt;
  // Both are asked before either is edited: a refusal by the second must not leave the first one
  // moved.
  if (!corner || !a->canReach(one.number, *corner) || !b->canReach(other.number, *corner)) return false;
  a->document().edit(*a)->setEnd(one.number, *corner);
  b->document().edit(*b)->setEnd(other.number, *corner);
  return join(*a, one.number, *b, other.number) == Err::None;
}

// --- what a tray looks like

static geo::CurveLoop sheet(const Frame& here, geo::Vec2 from, geo::Vec2 to) {
  const Vec corners[]{here.at(from), here.at({to.u, from.v}), here.at(to), here.at({from.u, to.v})};
  return geo::CurveLoop::polygon(corners);
}
std::vector<geo::SolidPtr> CableTray::makeBodies() const {
  if (line->kind() != geo::Curve::Kind::line) return Run::makeBodies();
  constexpr double kSheet = 1.0 / 96, kRung = 1.0 / 12;
  // In a very small tray the sheets are at most a quarter of the width or height, so the sides
  // keep a gap and the bottom between them is not turned inside out.
  const double u = width / 2, v = height / 2, thin = std::min({kSheet, u / 2, v / 2});
  std::vector<geo::SolidPtr> bodies;
  const auto add = [&](geo::Vec2 from, geo::Vec2 to) {
    drawAlong(bodies, [&](const Frame& here) { return sheet(here, from, to); });
  };
  add({-u, -v}, {-u + thin, v});
  add({u - thin, -v}, {u, v});
  if (getShapeType() != CableTrayShape::Ladder) {
    add({-u + thin, -v}, {u - thin, -v + thin});
    return bodies;
  }
  constexpr double kMostRungs = 500;
  const Frame start = at(line->start());
  const double from = getBend(0).cut, to = line->length() - getBend(1).cut, rung = std::min(kRung, to - from);
  // Bounds the number of solids in a long tray: 1000 long with 0.75 between rungs would need over
  // 1300, so the step becomes 2 and there are 500.
  const double step = std::max(rungSpace, (to - from) / kMostRungs);
  // Rungs stand only between the arcs, the first half a step in. A part 3 long with a step of 0.75
  // has them at 0.375, 1.125, 1.875 and 2.625.
  for (double at = from + std::min(step, to - from) / 2; at + rung <= to; at += step) {
    const std::array across{
        sheet({start.origin + start.z() * at, start.x, start.y}, {-u + thin, -v}, {u - thin, -v + std::min(kRung, v)})};
    bodies.push_back(extrude(across, start.z(), rung));
  }
  return bodies;
}

// --- runs

std::vector<const CableTrayConduitBase*> CableTrayConduitRunBase::getMembers() const {
  return document().users<&CableTrayConduitBase::runId>(id());
}
double CableTrayConduitRunBase::getLength() const {
  double length = 0;
  std::set<ElementId> fittings;
  for (const CableTrayConduitBase* tray : getMembers()) {
    // Where trays bend by themselves this counts both lines up to the corner, not the shorter arc.
    length += tray->line->length();
    for (const int end : {0, 1})
      for (const ConnectorId& next : getJoined(*tray, end)) {
        const Element& other = *document().find(next.ownerId);
        if (!isFitting(other) || !fittings.insert(next.ownerId).second) continue;
        // From connector to connector, by the corner between them.
        const auto& fitting = static_cast<const FamilyInstance&>(other);
        const Vec corner = cornerOf(fitting);
        for (const Connector& c : fitting.getConnectors()) length += distance(fitting.placeOf(c).origin, corner);
      }
  }
  return length;
}
void CableTrayConduitRunBase::properties(Properties<CableTrayConduitRunBase>& p) {
  p.add<&CableTrayConduitRunBase::getLength>(QYN_CABLETRAYCONDUITRUN_LENGTH_PARAM);
}

// --- who hangs together

TrayRuns::TrayRuns(ADocument& document) : Holder(Turn::TrayRuns), document_(document) {
  // Trays may have been there before this holder, so all of them are noted for the first hold.
  document.each<CableTrayConduitBase>([&](const CableTrayConduitBase& e) { changed(e); });
}
void TrayRuns::changed(const Element& e) {
  if (cast<CableTrayConduitBase>(&e)) open_.insert(e.id());
}
void TrayRuns::gone(const Element& e) {
  // Its run is noted now, as the tray cannot be asked for it later.
  if (const auto* tray = cast<CableTrayConduitBase>(&e)) left_.insert(tray->runId);
}

// Through fittings, as long as they have its size.
std::vector<const CableTrayConduitBase*> TrayRuns::around(const CableTrayConduitBase& tray) const {
  std::vector<const CableTrayConduitBase*> all{&tray};
  std::set<ElementId> met{tray.id()};
  std::vector<const Element*> ahead{&tray};
  while (!ahead.empty()) {
    const Element& e = *ahead.back();
    ahead.pop_back();
    for (const Connector& c : ConnectorOwner::find(e)->getConnectors())
      for (const ConnectorId& next : getJoined(e, c.number)) {
        const Element& other = *document_.find(next.ownerId);
        const auto* member = cast<CableTrayConduitBase>(&other);
        // Sizes are compared with the tray at the start. A fitting that is no transition is passed
        // through, and the trays behind it are compared in turn.
        const bool isAlike = member ? *member->getProfile() == *tray.getProfile()
                                    : isFitting(other) && !isTransition(other);
        if (!isAlike || !met.insert(other.id()).second) continue;
        ahead.push_back(&other);
        if (member) all.push_back(member);
      }
  }
  // This puts the eldest first, as sort expects, and gives the same order from whichever member
  // the search began.
  std::sort(all.begin(), all.end(), [](auto* a, auto* b) { return a->id() < b->id(); });
  return all;
}

// They keep the run of the eldest who has one, unless elder ones elsewhere have it.
void TrayRuns::sort(const CableTrayConduitBase& tray, kvx::set<ElementId>& sorted) {
  const std::vector<const CableTrayConduitBase*> all = around(tray);
  ElementId own;
  for (const CableTrayConduitBase* member : all) {
    sorted.insert(member->id());
    const auto* run = own == ElementId() ? document_.find<CableTrayConduitRunBase>(member->runId) : nullptr;
    // If a run of trays 1, 2 and 3 breaks behind 1, the group of 2 and 3 sees that 1 is still in
    // it and does not take it, while 1 keeps it, whichever group is sorted first. The list has a
    // first entry, since this member names the run.
    if (run && !(run->getMembers()[0]->id() < all[0]->id())) own = run->id();
  }
  if (own == ElementId()) own = document_.add(tray.getRunClass())->id();
  for (const CableTrayConduitBase* member : all)
    if (!(member->runId == own)) {
      // This may have been its last member, which hold looks into afterwards. A tray that had no
      // run yet leaves an empty id here, which finds none.
      left_.insert(member->runId);
      document_.edit(*member)->runId = own;
    }
}

std::vector<ElementId> TrayRuns::hold(bool) {
  // Taken out before the work begins, because sort notes further runs in left_ meanwhile.
  const kvx::set<ElementId> open = std::exchange(open_, {}), left = std::exchange(left_, {});
  if (!document_.isModifiable()) return {};
  kvx::set<ElementId> sorted;
  // One call of sort settles a whole group, so its other noted members are passed over.
  for (const ElementId id : open)
    if (const auto* tray = document_.find<CableTrayConduitBase>(id); tray && sorted.find(id) == sorted.end())
      sort(*tray, sorted);
  std::vector<ElementId> empty;
  // Looked at only when all groups are sorted, since each of them may take members away from a
  // run.
  for (const kvx::set<ElementId>* ids : std::initializer_list<const kvx::set<ElementId>*>{&left, &left_})
    for (const ElementId id : *ids)
      if (const auto* run = document_.find<CableTrayConduitRunBase>(id); run && run->getMembers().empty())
        empty.push_back(id);
  left_ = {};
  std::sort(empty.begin(), empty.end());
  empty.erase(std::unique(empty.begin(), empty.end()), empty.end());
  if (!empty.empty()) document_.remove(empty);
  return {};
}

}  // namespace Vantrel::Engine
