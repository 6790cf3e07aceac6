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
  geo::RepPtr getRep(const FamilyInstance& member);
};

}  // namespace Vantrel::Engine
