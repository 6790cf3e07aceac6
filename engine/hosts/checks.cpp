/*
 * Warns of inserts that do not fit into their hosts. After changes, checkInserts gathers the
 * inserts concerned, from a changed insert itself, its host or its type, and hands each to
 * checkReach once. That compares the hole with the room of the host, both measured along the
 * host's curve and up from its foot, and posts at most one failure with its remedies. HostObj and
 * Insert share one table of checks.
 */
#include "engine/checks/warnings.h"
#include "engine/elements/shapes.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/Insert.h"
#include "engine/solids/extent.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

// Warns of an insert that reaches out of its host. A mere hole may do so upwards: there the wall is open.
static void checkReach(ADocument& document, const Insert& insert) {
  const HostObj* host = document.find<HostObj>(insert.hostId);
  if (!host || !host->getCurve()) return;
  geo::Outline hole;  // along the host, and up
  for (const HostOpening& opening : insert.getOpenings())
    for (const geo::Vec2 p : opening.boundary) hole.add({p.u, p.v, 0});
  if (hole.isEmpty()) return;
  const geo::Extent around = host->getExtent();
  // The hole is flat at z = 0, so the room gets a depth from -1 to 1 around it.
  geo::Outline room{{0, around.min.z - host->getFoot(), -1},
                    {host->getCurve()->length(), around.max.z - host->getFoot(), 1}};
  const auto covers = [&](double geo::Vec::*axis) {
    return hole.min.*axis < room.min.*axis + geo::kNear && hole.max.*axis > room.max.*axis - geo::kNear;
  };
  if (insert.isOpening() && covers(&geo::Vec::x) && covers(&geo::Vec::y) && solidsOf(*host).empty()) {
    document.postFailure(
        FailureMessage(BuiltInFailures::OpeningFailures::OpeningRemovesHost)
            .setFailingElement(insert.id())
            .setAdditionalElement(host->id())
            .addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, {insert.id()})));
    return;
  }
  // Shrunk a little, so that a hole that just touches the edge counts as beside the host.
  const bool isBeside = !room.grown(-geo::kNear).intersects(hole);
  // A hole that meets the host is judged along it alone; with the heights widened, lift comes out
  // as 0 below.
  if (insert.isOpening() && !isBeside)
    room.min.y = std::min(room.min.y, hole.min.y), room.max.y = std::max(room.max.y, hole.max.y);
  if (room.grown(geo::kNear).contains(hole)) return;
  FailureMessage message(isBeside ? BuiltInFailures::CutFailures::InstanceNotCuttingAnything
                                  : BuiltInFailures::InfillFailures::InsertOverlapsOrOut);
  message.setFailingElement(insert.id()).setAdditionalElement(host->id());
  message.addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, {insert.id()}));
  const auto wayIn = [&](double geo::Vec::*axis) {  // none: it is too large
    // The shifts that bring either end inside; of those between them, the one nearest to 0 is
    // taken. For a room from 0 to 10 and a hole from 9 to 12 they are -9 and -2, which gives -2. A
    // hole from -1 to 11 gives 1 and -1, so no shift helps.
    const double least = room.min.*axis - hole.min.*axis, most = room.max.*axis - hole.max.*axis;
    return least < most + geo::kNear ? std::optional(std::max(least, std::min(0.0, most))) : std::nullopt;
  };
  const auto aside = wayIn(&geo::Vec::x), lift = wayIn(&geo::Vec::y);
  if (aside && lift)
    message.addResolution(FailureResolutionType::MoveElements,
                          remedy(document, [id = insert.id(), aside = *aside, lift = *lift](ADocument& d) {
                            // Looked up by its id, as the remedy holds no reference to the insert.
                            const auto moved = d.edit(d.at<Insert>(id));
                            moved->along += aside;
                            if (lift != 0) moved->transform(geo::Trf::move({0, 0, lift}));
                          }));
  document.postFailure(message);
}

// A host has become shorter or lower, an insert larger, or it was put at the end of its host.
static void checkInserts(ADocument& document) {
  if (!document.elements().first(classOf<Insert>())) return;
  kvx::set<ElementId> seen;
  const auto check = [&](const Insert& i) {
    if (seen.insert(i.id()).second) checkReach(document, i);
  };
  const auto isSought = [](const ARuntimeClass& c) {
    const bool matters = c.isKindOf(classOf<HostObj>()) || c.isKindOf(classOf<Insert>()) ||
                         c.isKindOf(classOf<InsertableObj>());
    return matters ? c.shaping : 0;
  };
  document.eachChanged(isSought, [&](const Element& e, bool isNew) {
    if (const auto* insert = cast<Insert>(&e)) return check(*insert);
    if (isNew) return;  // so is what stands in it
    for (const Insert* i : document.users<&Insert::hostId>(e.id())) check(*i);
    // For a changed type: the inserts that are of it.
    for (const Element* user : document.users<&Element::typeId>(e.id()))
      if (const auto* i = cast<Insert>(user)) check(*i);
  });
}

static constexpr Check kChecksOfInserts[]{checkInserts};
std::span<const Check> HostObj::getChecks() const { return kChecksOfInserts; }
std::span<const Check> Insert::getChecks() const { return kChecksOfInserts; }

}  // namespace Vantrel::Engine
