/*
 * Finds the points where at least two framing members meet and keeps one Hub element for each. The
 * ends of enabled line models are taken from the stances of the Framework, and ends within a small
 * tolerance count as one point. The result is then matched with the hubs already in the document
 * by model and end, so that hubs are kept, edited, added or removed as needed. Connectors are
 * worked out from the stances when asked for, not stored with the hub.
 */
#include "engine/analytical/Hub.h"
#include <map>
#include "engine/analytical/Framework.h"

namespace Vantrel::Engine {

using geo::Vec;

static constexpr double kOneNode = 1e-4;  // what lies nearer is one node; all moved there by the same reckoning

namespace {
struct Node {
  Vec at;
  ElementId modelId;
  int end;
  std::vector<ElementId> members;
};
}

// Everybody whose line passes there, or who is linked to it.
static std::vector<ElementId> membersAt(Framework& framework, Vec at) {
  std::vector<ElementId> near, there;
  // The boxes belong to the lines that members have by themselves, while the stances tested below
  // may have moved by the reach. With a reach of 1 both ways, the search goes 2 to each side.
  framework.eachNear(geo::Outline{at, at}.grown(2 * std::max(AnalyticalReach::in(framework.document()).across,
                                                             AnalyticalReach::in(framework.document()).up)),
                     [&](ElementId id, const Bone& bone) {
                       if (isFraming(bone.kind)) near.push_back(id);
                     });
  for (const ElementId id : near) {
    const Stance& stance = *framework.find(id);
    // A linked member keeps its line, which may pass the node at a distance, so the far end of the
    // link counts instead.
    const bool isLinked = std::any_of(stance.ends.begin(), stance.ends.end(), [&](const Stance::End& e) {
      return e.isLinked && geo::near(e.at, at, kOneNode);
    });
    if (isLinked || stance.line.closest(at).distance <= kOneNode) there.push_back(id);
  }
  // renewAll compares this list with the stored one in order, so it needs one fixed order.
  std::sort(there.begin(), there.end());
  return there;
}

static std::vector<Node> findNodes(ADocument& document) {
  Framework& framework = document.overview<Framework>();
  std::vector<Node> nodes;
  std::map<std::array<std::int64_t, 3>, std::vector<std::size_t>> known;  // by squares of twice that size
  const auto square = [](double x) { return std::int64_t(std::floor(x / (2 * kOneNode))); };
  // Two points within the tolerance may lie on either side of a square's border, so the 26 squares
  // around are searched too. At a size of 0.0002, x = 0.00035 falls in square 1 and x = 0.00041 in
  // square 2.
  const auto isKnown = [&](Vec p) {
    for (int i = 0; i < 27; ++i) {
      const auto in = known.find({square(p.x) + i % 3 - 1, square(p.y) + i / 3 % 3 - 1, square(p.z) + i / 9 - 1});
      if (in != known.end())
        for (const std::size_t n : in->second)
          if (geo::near(nodes[n].at, p, kOneNode)) return true;
    }
    return false;
  };
  document.each<AnalyticalModel>([&](const AnalyticalModel& model) {
    const Stance* found = model.isEnabled() && model.isLine() ? framework.find(model.elementId) : nullptr;
    if (!found) return;
    // Copied, because membersAt goes on asking the framework while both ends are handled.
    const Stance stance = *found;
    for (const int end : {0, 1}) {
      const Stance::End& own = stance.ends[std::size_t(end)];
      const Vec at = own.isLinked ? own.at : end ? stance.line.to() : stance.line.from();
      if (isKnown(at)) continue;
      std::vector<ElementId> members = membersAt(framework, at);
      // An end that meets nobody is no node.
      if (members.size() < 2) continue;
      known[{square(at.x), square(at.y), square(at.z)}].push_back(nodes.size());
      nodes.push_back({at, model.id(), end, std::move(members)});
    }
  });
  return nodes;
}

void Hub::renewAll(ADocument& document) {
  std::map<std::pair<ElementId, int>, const Hub*> there;
  document.each<Hub>([&](const Hub& hub) { there[{hub.modelId, hub.end}] = &hub; });
  for (const Node& node : findNodes(document)) {
    const auto known = there.find({node.modelId, node.end});
    const Hub* hub = known == there.end() ? nullptr : known->second;
    // What has found its node leaves the map, even if nothing about it changed. Whatever is left
    // at the end has lost its node and is removed.
    if (hub) there.erase(known);
    // A hub that still fits is not edited, so renewing an unchanged model changes nothing.
    if (hub && geo::near(geo::toVec(hub->origin), node.at) && std::ranges::equal(hub->memberIds, node.members))
      continue;
    const Edit<Hub> now = hub ? document.edit(*hub) : document.add<Hub>();
    now->modelId = node.modelId;
    now->end = node.end;
    now->origin = geo::toXYZ(node.at);
    now->memberIds = node.members;
  }
  std::vector<ElementId> left;
  for (const auto& [name, hub] : there) left.push_back(hub->id());
  if (!left.empty()) document.remove(left);
}

// Each leads along its member, away from the node.
std::span<const Connector> Hub::getConnectors() const {
  // The span points into this buffer and holds only until the next call on the same hub.
  connectors_.clear();
  const Vec at = geo::toVec(origin);
  Framework& framework = document().overview<Framework>();
  for (const ElementId id : memberIds) {
    const Stance* stance = framework.find(id);
    if (!stance) continue;
    const geo::Curve& line = stance->line;
    const double t = line.closest(at).parameter;
    // At the last end the direction is turned round: with parameters 0 to 20 and the node at 20, 0
    // < 20 holds, and the connector points back along the member. A member that passes through
    // gets one connector too.
    const bool isLast = line.end() - t < t - line.start();
    const Vec way = unit(line.at(t).d1) * (isLast ? -1 : 1);
    connectors_.push_back({.number = id.get_IntegerValue(),
                           .kind = ConnectorType::Logical,
                           .place = geo::Frame::onNormal(at, way),
                           .values = {}});
  }
  return connectors_;
}
geo::Frame Hub::placeOf(const Connector& connector) const { return connector.place; }

}  // namespace Vantrel::Engine
