// Who repeats which elements. When some have changed and all is up to date, the groups and arrays in which they stand
// make the others alike. They look at what has changed alone, however many members they have.
#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include "engine/document/Holder.h"
#include "engine/document/HoldsLast.h"
#include "engine/repeats/Definition.h"

namespace Vantrel::Engine {

class Repeating;

class Repeated final : public Holder, public HoldsLast {
  ADocument& document_;
  std::unordered_multimap<int, ElementId> wholes_;           // groups and arrays, by those that have a slot there
  std::unordered_map<int, std::vector<ElementId>> changed_;  // in each whole
  std::set<std::pair<int, ElementId>> open_;                 // wholes; those in others first
  std::set<std::pair<int, ElementId>> opened_;               // of these, since the last regeneration
  std::vector<ElementId> arrived_;                           // all that changed: nobody asked yet with whom it goes
  kvx::set<ElementId> failed_;
  std::map<int, std::set<std::pair<ElementId, ElementId>>> beside_;  // wholes and members, by neighbours outside

  std::set<std::pair<ElementId, ElementId>> followers_, bereft_;  // wholes and members: had such; have lost one

  // What wholes knew before they compared their places in a scope that is still open. When that is taken back, they
  // know it again: else what somebody has tried counts as seen when he does it.
  struct Memory {
    std::uint64_t scope;
    std::vector<Definition::Seen> seen;
    std::vector<ElementId> changed;
  };
  std::map<ElementId, std::vector<Memory>> memories_;  // of each, the innermost last
  std::vector<std::uint64_t> scopes_;                  // those that are open

  void tellThoseBeside(ElementId neighbour, bool hasGone = false);
  void forget(int member, ElementId whole);
  void findPlacesOfArrivals();
  void conform(ElementId whole, std::vector<ElementId>& failed);
  void remember(const Repeating& whole);
  int depthOf(ElementId whole, int most = 20) const;  // in how many others it stands, one in the other
  void open(ElementId whole);
  void close(ElementId whole);
public:
  explicit Repeated(ADocument& document) : Holder(Turn::Repeated), document_(document) {}
  void enlist(ElementId whole, const Slots& former, const Slots& now);
  void enlist(ElementId whole, ElementId member) { wholes_.insert({member.get_IntegerValue(), whole}); }
  // It changes by itself what it has seen, as a row does that gets more members. When: see Element::changedAt.
  void remember(const Repeating& whole, std::uint64_t when);
  void look(const Repeating& whole);  // soon; at once where that has failed, which says why
  void eachAround(ElementId member, FunctionRef<void(const Element& whole)> f) const;  // also those around these
  // What has changed since it was last settled among those in its slots and all that stands in them; ascending.
  std::vector<ElementId> changedIn(ElementId whole) const;
  void settle(ElementId whole) {
    changed_.erase(whole.get_IntegerValue());
    for (auto i = bereft_.lower_bound({whole, {}}); i != bereft_.end() && i->first == whole;) i = bereft_.erase(i);
  }

  // What a member has from a neighbour outside goes with that: so it is looked at when that one changes.
  void watch(ElementId neighbour, ElementId whole, ElementId member) {
    beside_[neighbour.get_IntegerValue()].insert({whole, member});
    followers_.insert({whole, member});
  }
  bool wasBeside(ElementId whole, ElementId member) const { return followers_.contains({whole, member}); }
  bool isBereft(ElementId whole, ElementId member) const { return bereft_.contains({whole, member}); }

  void changed(const Element& e) override;
  void gone(const Element& e) override { tellThoseBeside(e.id(), true); }  // its own slots are cleared by themselves
  void eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const override;
  std::vector<ElementId> hold(bool again) override;
  std::vector<ElementId> findWaiting() override;
  std::vector<ElementId> holdLast(Scopes open) override;
  void takenBack(std::uint64_t scope) override;
};

}  // namespace Vantrel::Engine
