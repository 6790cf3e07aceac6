#include "engine/networks/trays.h"
#include <set>
#include "engine/connectors/joints.h"
#include "engine/elements/Properties.h"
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

// --- what a tray looks like

static geo::SolidPtr plate(const Frame& start, geo::Vec2 from, geo::Vec2 to, double length) {
  const Vec corners[]{start.at(from), start.at({to.u, from.v}), start.at(to), start.at({from.u, to.v})};
  const std::array across{geo::CurveLoop::polygon(corners)};
  return extrude(across, start.z(), length);
}
std::vector<geo::SolidPtr> CableTray::makeBodies() const {
  if (line->kind() != geo::Curve::Kind::line) return Parent::makeBodies();
  constexpr double kSheet = 1.0 / 96, kRung = 1.0 / 12;
  const Frame start = at(line->start());
  const double u = width / 2, v = height / 2, long_ = line->length(), sheet = std::min({kSheet, u / 2, v / 2});
  std::vector<geo::SolidPtr> bodies{plate(start, {-u, -v}, {-u + sheet, v}, long_),
                                    plate(start, {u - sheet, -v}, {u, v}, long_)};
  if (getShapeType() != CableTrayShape::Ladder) {
    bodies.push_back(plate(start, {-u + sheet, -v}, {u - sheet, -v + sheet}, long_));
    return bodies;
  }
  constexpr double kMostRungs = 500;
  const double rung = std::min(kRung, long_), step = std::max(rungSpace, long_ / kMostRungs);
  for (double at = step / 2; at + rung <= long_; at += step) {
    const Frame here{start.origin + start.z() * at, start.x, start.y};
    bodies.push_back(plate(here, {-u + sheet, -v}, {u - sheet, -v + std::min(kRung, v)}, rung));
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

TrayRuns::TrayRuns(ADocument& document) : Overview(classOf<Element>()), document_(document) {
  document.elements().each(classOf<CableTrayConduitBase>(), [&](const Element& e) { changed(e); });
}
void TrayRuns::changed(const Element& e) {
  if (cast<CableTrayConduitBase>(&e)) open_.insert(e.id());
}
void TrayRuns::gone(const Element& e) {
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
        const bool isAlike = member ? *member->getProfile() == *tray.getProfile()
                                    : isFitting(other) && !isTransition(other);
        if (!isAlike || !met.insert(other.id()).second) continue;
        ahead.push_back(&other);
        if (member) all.push_back(member);
      }
  }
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
    if (run && !(run->getMembers()[0]->id() < all[0]->id())) own = run->id();
  }
  if (own == ElementId()) own = document_.add(tray.getRunClass())->id();
  for (const CableTrayConduitBase* member : all)
    if (!(member->runId == own)) {
      left_.insert(member->runId);
      document_.edit(*member)->runId = own;
    }
}

std::vector<ElementId> TrayRuns::hold(bool) {
  const kvx::set<ElementId> open = std::exchange(open_, {}), left = std::exchange(left_, {});
  if (!document_.isModifiable()) return {};
  kvx::set<ElementId> sorted;
  for (const ElementId id : open)
    if (const auto* tray = document_.find<CableTrayConduitBase>(id); tray && sorted.find(id) == sorted.end())
      sort(*tray, sorted);
  std::vector<ElementId> empty;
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
