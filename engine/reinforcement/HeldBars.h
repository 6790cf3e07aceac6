// Keeps bars at the covers that they have taken hold of, when their concrete changes, or they themselves.
// See bars.md.
#pragma once
#include "engine/document/Holder.h"
#include "engine/reinforcement/BarSet.h"
#include "engine/reinforcement/RebarHost.h"

namespace Vantrel::Engine {

class HeldBars final : public Holder {
  ADocument& document_;
  kvx::set<ElementId> sets_;     // whose place may be wrong
  kvx::set<ElementId> drawn_;    // regions, likewise
  kvx::set<ElementId> changed_;  // walls and the like
  kvx::set<ElementId> left_;     // hosts from which bars have gone
  kvx::set<ElementId> settled_;  // sets that were looked at since the last transaction ended
  kvx::set<ElementId> regions_;  // likewise, renewed
  void addIn(ElementId hostId);
  void listenToNeighbours();
public:
  explicit HeldBars(ADocument& document) : Holder(Turn::HeldBars), document_(document) {}
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  void reshaped(ElementId id) override { addIn(id); }  // a neighbour of their host has come, changed or gone
  std::vector<ElementId> hold(bool again) override;
  static void check(ADocument& document);  // warns of bars that are not as they should be
  static void checkRegions(ADocument& document);
};

// How the sides of a set lie to the faces of its host.
class SetInHost {
  const std::vector<HostFace>& faces_;
  BarSet& set_;
  struct Limit {
    const HostFace* face = nullptr;  // null: there is none
    geo::Vec out;
    double room = 0;                // to its cover, or to the bars there; below 0: the set lies too near
    bool isWithin = false;          // the middle of the set lies before it
    double within = 0, pushed = 0;  // as in HeldSide
  };
  struct Look {
    const HostFace* face = nullptr;
    double back = 0.1;  // how much it looks back; 1: it lies square to that side
  };
  enum class From { Middle, OtherEnd };
  Look lookFrom(int side, From from) const;
  Limit limitOf(const HostFace& face, int side) const;
  // Of the face that it looks at
  Limit findLimit(int side, From from = From::Middle) const;
  Limit findLimit(const HeldSide& held) const;  // of one that it has held
  std::array<std::optional<double>, 2> findWays(const Arr<HeldSide>& held, int axis) const;
  bool canGrow(int axis) const;
  std::array<bool, 2> endsOfRow(const std::array<Limit, 2>& ends) const;  // those that it holds
public:
  // Of the bars that lie at a face already: how much further in others may lie.
  using Layers = FunctionRef<void(const HostFace& face, FunctionRef<void(double thickness)>)>;
  SetInHost(const std::vector<HostFace>& faces, BarSet& set) : faces_(faces), set_(set) {}
  // Anew: the covers that it reaches, or the bars there. What it has held before counts as well.
  Arr<HeldSide> grasp(const Arr<HeldSide>& before, const Arr<LeadingSide>& leading, Layers layers) const;
  Arr<HeldSide> findAgain(Arr<HeldSide> held, const Arr<LeadingSide>& leading) const;  // in a host of another form
  Arr<LeadingSide> findLeading() const;  // of bars that somebody has just laid
  bool fit(Arr<HeldSide>& held);         // moves and stretches the set; what gives way to a cover is held there for now
  bool isOutside() const;                // some of it
  bool keeps(const Arr<HeldSide>& held) const;
};

}  // namespace Vantrel::Engine
