// Slabs whose solids nobody has asked for yet. A solid has all openings and points in it: whoever makes a thousand of
// them, one by one, shall not wait for a thousand solids. That something is left of a slab is certain without one as
// long as its openings are smaller; the solid itself is made when the transaction ends, at the latest.
#pragma once
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/document/Holder.h"

namespace Vantrel::Engine {

class Slab;

class LateSolids final : public Holder {
  struct Hole {
    ElementId slabId;
    double area;
  };
  struct Holes {
    int count = 0;
    double area = 0;
  };
  ADocument& document_;
  std::unordered_map<int, Hole> holes_;  // by the ids of openings
  std::unordered_map<int, Holes> all_;   // of each slab
  kvx::set<ElementId> renewed_, late_;   // renewed: since all was up to date
  void forget(ElementId opening);
  bool isSomethingLeft(const Slab& slab) const;  // certainly
public:
  explicit LateSolids(ADocument& document);
  bool hasHoles(const Slab& slab) const;
  void add(const Slab& slab);
  void changed(const Element& e) override;
  void gone(const Element& e) override { forget(e.id()); }
  std::vector<ElementId> hold(bool again) override;
  static void check(ADocument& document);  // makes them: what cannot be built is not committed
};

}  // namespace Vantrel::Engine
