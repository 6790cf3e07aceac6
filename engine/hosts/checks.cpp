#include "engine/checks/warnings.h"
#include "engine/geometry/curve.h"
#include "engine/hosts/HostObj.h"
#include "engine/hosts/Insert.h"

namespace Vantrel::Engine {

// Warns of an insert that reaches out of its host.
static void checkReach(ADocument& document, const Insert& insert) {
  const HostObj* host = document.find<HostObj>(insert.hostId);
  if (!host || !host->getCurve()) return;
  double from = 1e300, to = -1e300;
  for (const HostOpening& opening : insert.getOpenings())
    for (const geo::Vec2 p : opening.boundary) from = std::min(from, p.u), to = std::max(to, p.u);
  if (from > to) return;
  const double length = host->getCurve()->length();
  if (from > -geo::kNear && to < length + geo::kNear) return;
  const bool isBeside = to < geo::kNear || from > length - geo::kNear;
  FailureMessage message(isBeside ? BuiltInFailures::CutFailures::InstanceNotCuttingAnything
                                  : BuiltInFailures::InfillFailures::InsertOverlapsOrOut);
  message.setFailingElement(insert.id()).setAdditionalElement(host->id());
  message.addResolution(FailureResolutionType::DeleteElements, DeleteElements::create(document, {insert.id()}));
  if (to - from <= length)
    message.addResolution(
        FailureResolutionType::MoveElements,
        remedy(document, [id = insert.id(), least = insert.along - from, most = length - (to - insert.along)](auto& d) {
          const auto moved = d.edit(d.template at<Insert>(id));
          moved->along = std::min(std::max(moved->along, least), most);
        }));
  document.postFailure(message);
}

// A host has become shorter, or an insert was put at its end.
static void checkInserts(ADocument& document) {
  kvx::set<ElementId> seen;
  const auto check = [&](const Insert& i) {
    if (seen.insert(i.id()).second) checkReach(document, i);
  };
  const auto isSought = [](const ARuntimeClass& c) {
    const Field* curve = c.isKindOf(classOf<HostObj>()) ? c.curve() : nullptr;
    return curve ? curve->bit : fieldsIn<Insert, &Insert::hostId, &Insert::along>(c);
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
