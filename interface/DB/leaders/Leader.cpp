/*
 * Gives add-ins a handle on each leader of an element, made from the owning element and the
 * leader's number. End and elbow are read from the engine's leader and changed through its own
 * setters, after a check of the new point. The element and its document come from the owner.
 */
#include "interface/DB/leaders/Leader.h"
#include "engine/leaders/Leader.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/leaders/leaders.h"

namespace Vantrel::Tarsil {

Ref<DB::Leader> leaderOf(const eng::Element& owner, int number) {
  return New<DB::Leader>(wrap<DB::Element>(&owner), number);
}
// An element without a leader list gives an empty array, not null.
Ref<DB::LeaderArray> leadersOf(const eng::Element& owner) {
  std::vector<Ref<DB::Leader>> all;
  if (const eng::Leaders* leaders = owner.getLeaders())
    for (const eng::Leader& leader : leaders->list) all.push_back(leaderOf(owner, leader.number));
  return arrayOf<DB::LeaderArray>(all);
}

}  // namespace Vantrel::Tarsil
namespace Vantrel::Tarsil::DB {

static void requireReasonable(const XYZ& value) {  // a point is never infinite, nor no number
  requireGiven(value);
  // The largest absolute value decides, so one coordinate too far out refuses the point; one of
  // exactly kLongest still passes.
  if (std::max({std::abs(value.get_X()), std::abs(value.get_Y()), std::abs(value.get_Z())}) > geo::kLongest)
    throw Exceptions::ArgumentException("The input coordinate is unreasonable", "");
}

XYZ Leader::get_End() const { return get<&eng::Leader::end>(this); }
void Leader::set_End(const XYZ& value) {
  call([&] {
    // Checked before change begins, so a refused point never reaches the engine.
    requireReasonable(value);
    change<&eng::Leader::setEnd>(this, ARG(value));
  });
}
XYZ Leader::get_Elbow() const { return get<&eng::Leader::elbow>(this); }
void Leader::set_Elbow(const XYZ& value) {
  call([&] {
    requireReasonable(value);
    change<&eng::Leader::setElbow>(this, ARG(value));
  });
}
Ref<DB::Document> Leader::get_Document() const {
  return call([&] { return owner()->get_Document(); });
}
Ref<DB::Element> Leader::get_Element() const {
  return call([&] { return owner(); });
}

}  // namespace Vantrel::Tarsil::DB
