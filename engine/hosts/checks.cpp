#include "engine/checks/warnings.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/Insert.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

// Warns of an insert that reaches out of its host.
static void checkReach(ADocument& document, const Insert& insert) {
  const HostObj* host = document.find<HostObj>(insert.hostId);
  if (!host || !host->getCurve()) return;
  geo::Outline hole;  // along the host, and up
  for (const HostOpening& opening : insert.getOpenings())
    for (const geo::Vec2 p : opening.boundary) hole.add({p.u, p.v, 0});
  if (hole.isEmpty()) return;
  const double from = hole.min.x, to = hole.max.x, length = host->getCurve()->length();
  const geo::Extent around = host->getExtent();
  const bool isOverOrUnder = host->getFoot() + hole.max.y < around.min.z + geo::kNear ||
                             host->getFoot() + hole.min.y > around.max.z - geo::kNear;
  if (from > -geo::kNear && to < length + geo::kNear && !isOverOrUnder) return;
  const bool isBeside = to < geo::kNear || from > length - geo::kNear || isOverOrUnder;
  FailureMessage message(isBeside ? BuiltInFailures::CutFailures::InstanceNotCuttingAnything
                                  : BuiltInFailures::InfillFailures::InsertOverlapsOrOut);
  message.setFailingElement(insert.id()).setAdditionalElement(host->id());
  message.addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, {insert.id()}));
  if (to - from <= length && !isOverOrUnder)
    message.addResolution(
        FailureResolutionType::MoveElements,
        remedy(document, [id = insert.id(), least = insert.along - from, most = length - (to - insert.along)](auto& d) {
          const auto moved = d.edit(d.template at<Insert>(id));
          moved->along = std::min(std::max(moved->along, least), most);
        }));
  document.postFailure(message);
}

// A host has become shorter or lower, or an insert was put at its end.
static void checkInserts(ADocument& document) {
  if (!document.elements().first(classOf<Insert>())) return;
  kvx::set<ElementId> seen;
  const auto check = [&](const Insert& i) {
    if (seen.insert(i.id()).second) checkReach(document, i);
  };
  const auto isSought = [](const ARuntimeClass& c) {
    return c.isKindOf(classOf<HostObj>()) || c.isKindOf(classOf<Insert>()) ? c.shaping : 0;
  };
  document.eachChanged(isSought, [&](const Element& e, const Element* before) {
    if (const auto* insert = cast<Insert>(&e)) return check(*insert);
    if (before)  // what stands in a new host is new itself
      for (const Insert* i : document.users<&Insert::hostId>(e.id())) check(*i);
  });
}

static constexpr Check kChecksOfInserts[]{checkInserts};
std::span<const Check> HostObj::getChecks() const { return kChecksOfInserts; }
std::span<const Check> Insert::getChecks() const { return kChecksOfInserts; }

}  // namespace Vantrel::Engine
