// The beams, braces and columns of a document, and what their ends leave of their shapes. That is worked out when
// somebody asks; a moved beam costs its neighbours alone.
#pragma once
#include <map>
#include <unordered_set>
#include "engine/document/ADocument.h"
#include "engine/memberEnds/BeamPlan.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class FamilyInstance;
std::optional<MemberPlace> placeOf(const FamilyInstance& member);  // none: it bears nothing, or has no shape

class BeamJoints final : public Overview {
public:
  struct Trim {  // of one shape: beams that end alike share what is left of it
    geo::RepPtr whole;
    std::vector<double> cuts;  // as whole millionths of a foot
    auto operator<=>(const Trim&) const = default;
  };
  geo::RepPtr share(Trim trim, FunctionRef<geo::RepPtr()> make);

private:
  const ADocument& document_;
  Standpoint when_{};        // for which the plan is asked
  std::vector<Stay> stays_;  // of all that have been on the plan: few
  BeamPlan plan_;
  std::unordered_set<int> notes_;                // members that the plan does not know as they are now
  std::unordered_map<int, geo::RepPtr> shapes_;  // as they were asked for
  std::map<Trim, geo::RepPtr> trims_;            // of all of them
  std::size_t mostTrims_ = 1000;
  std::vector<geo::Outline> reshaped_;  // where members have come, gone or changed since somebody asked
  bool tellsReshaped_ = false;          // these are all

  void settle();
  void concern(const geo::Outline& changed);
  void eachAround(const geo::Outline& changed, FunctionRef<void(ElementId)> f) const;
  geo::RepPtr makeRep(const FamilyInstance& member);
  geo::RepPtr tryToMakeRep(const FamilyInstance& member);
public:
  explicit BeamJoints(const ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override { notes_.insert(e.id().get_IntegerValue()); }
  void eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const override;
  void eachReshaped(FunctionRef<void(ElementId)> f) override;

  const BeamPlan& plan() {
    settle();
    return plan_;
  }
  // The plan as it is asked for one time: f gets it, and keeps nothing of it.
  template<class F> auto planThen(const Standpoint& when, F f) {
    settle();
    struct Back {
      Standpoint &now, earlier;
      ~Back() { now = earlier; }
    } back{when_, std::exchange(when_, when)};
    return f(std::as_const(plan_));
  }
  geo::RepPtr getRep(const FamilyInstance& member);
  geo::RepPtr getRepThen(const FamilyInstance& member, const Standpoint& when);  // null: the same as in the end
};
geo::RepPtr placed(const FamilyInstance& e, const geo::RepPtr& rep);  // the geometry of one that has this shape
// Its geometry as it was then: it ends at those that stood there.
geo::RepPtr shapeThen(const FamilyInstance& member, const Standpoint& when);

}  // namespace Vantrel::Engine
