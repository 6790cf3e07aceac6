// Where the elements of a document stand. Who looks for what lies near asks here, and looks at nothing else.
#pragma once
#include <map>
#include <unordered_map>
#include <unordered_set>
#include "engine/document/ADocument.h"
#include "engine/geometry/BoxTree.h"

namespace Vantrel::Engine {

// Measures them when it is first asked; later only those that have changed.
class Places final : public Overview {
  ADocument& document_;
  geo::BoxTree boxes_;
  bool isMeasured_ = false, isMeasuring_ = false;
  std::vector<int> changed_;      // since it was last asked
  kvx::set<ElementId> reshaped_;  // the same: by what stands beside them
  std::size_t mostChanged_ = 1000;
  IdList boxless_;  // some may have got one
  IdList writing_;  // see findWriting; some may have nothing more to say
  // Elements whose boxes may change without a word: see Extent::lasts. Notes on plans stay on their paper: they lie by
  // its height, in feet.
  std::map<int, std::unordered_set<int>> restless_;
  std::unordered_map<int, int> restlessAt_;
  static constexpr int kAnywhere = -2'000'000'000;

  void note(const Element& e);
  void addRestless(const Element& e, const geo::Outline& box);
  std::vector<int> withWholes(std::vector<int> ids) const;
  std::vector<int> withFollowers(const std::vector<ElementId>& ids) const;
  static Arr<ElementId> joined(Arr<ElementId> found, const IdList& others);  // both ascend
  geo::Outline measure(int id);
  void renew();
public:
  explicit Places(ADocument& document) : document_(document) {}
  void changed(const Element& e) override { note(e); }
  void gone(const Element& e) override { note(e); }
  void reshaped(ElementId id) override {
    if (isMeasured_) reshaped_.insert(id);
  }
  // Those whose boxes are so, ascending, and some others. What is said of a box must hold of one around it.
  Arr<ElementId> find(FunctionRef<bool(const geo::Outline&)> isSo);
  Arr<ElementId> findOrBoxless(FunctionRef<bool(const geo::Outline&)> isSo) { return joined(find(isSo), boxless_); }
  Arr<ElementId> findNear(const geo::Outline& box) {
    return find([&](const geo::Outline& other) { return other.intersects(box); });
  }
  // Those that may write on the drawings of all views, wherever they stand, ascending, and some others. Not what
  // belongs to a view.
  Arr<ElementId> findWriting() {
    return joined(find([](const geo::Outline&) { return false; }), writing_);
  }
  template<class E> void eachNear(const geo::Outline& box, FunctionRef<void(const E&)> f) {
    for (const ElementId id : findNear(box))
      if (const E* e = document_.find<E>(id)) f(*e);
  }
  // Visits all whose boxes are worth more than the least, and some others; some twice. Visitors may raise the least. No
  // box may be worth more than one around it.
  void eachBest(const double& least, FunctionRef<double(const geo::Outline&)> worth,
                FunctionRef<void(ElementId)> visit);
};

}  // namespace Vantrel::Engine
