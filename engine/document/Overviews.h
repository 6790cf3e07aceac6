// Data derived from many elements at once, and who is told of which changes.
#pragma once
#include <deque>
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class Holder;

// The rooms of each level, say, or the flows in a network. A document has one of each kind, made when first asked for.
// It is told what changed, notes what is out of date, and works that out when somebody asks; so a thousand changes cost
// one calculation.
class Overview {
  const ARuntimeClass& heard_;
public:
  explicit Overview(const ARuntimeClass& heard = classOf<Element>()) : heard_(heard) {}
  virtual ~Overview() = default;
  bool hears(const ARuntimeClass& c) const { return c.isKindOf(heard_); }  // of what happens to such elements
  virtual void changed(const Element& e) = 0;  // it or what it uses; after its regeneration. Also one that is new
  virtual void gone(const Element& e) = 0;
  // The elements whose data here follow from that one, too, as a wall's corner does from the next wall. Asked of what
  // has changed, as it was before and as it is now: updaters that watch these elements hear of it.
  virtual void eachRenewedBy(const Element& /*state*/, FunctionRef<void(ElementId)>) const {}
  // The elements whose shapes may have changed since it was last asked, though nothing that they use has: walls beside
  // one that has moved, rooms between them. The first time, all whose shapes follow from what it knows.
  virtual void eachReshaped(FunctionRef<void(ElementId)>) {}
  // One of those that the overviews of this document have named when all were asked: see ADocument::tellReshaped.
  virtual void reshaped(ElementId) {}
};

// Those of one document.
class Overviews {
public:
  template<class O> O& get(ADocument& document) {
    static const std::size_t kind = newKind();
    if (kind < byKind_.size() && byKind_[kind]) return static_cast<O&>(*byKind_[kind]);
    return static_cast<O&>(enlist(kind, Owner<Overview>(new O(document))));  // which may ask for others
  }
  void each(FunctionRef<void(Overview&)> f) const {  // also those that f has made
    for (std::size_t i = 0; i < all_.size(); ++i) f(*all_[i]);
  }
  void eachHolder(FunctionRef<void(Holder&)> f) const;  // in their turns. Those that f has made come behind
  void tellOfChange(const Element& e);
  void tellOfEnd(const Element& e);

private:
  using Hearers = std::vector<Overview*>;
  static std::size_t newKind();
  Overview& enlist(std::size_t kind, Owner<Overview> made);
  const Hearers& hearersOf(const ARuntimeClass& c);

  std::vector<Owner<Overview>> all_;
  std::vector<Overview*> byKind_;  // the same: they are asked for all the time
  std::vector<Holder*> holders_;   // those among them, in their turns
  std::deque<Hearers> hearers_;    // and those that hear of each class of elements
};

}  // namespace Vantrel::Engine
