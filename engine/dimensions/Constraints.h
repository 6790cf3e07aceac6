// Dimensions that hold: each locked or equal one is an equation between the places of elements along its direction.
// When the model is up to date, those that do not fit are solved together with all that hangs on them, and what can
// move, moves: never what is pinned or was moved just now; rather walls and lines than datums, the inner than the
// outer, the younger than the elder.
#pragma once
#include <unordered_map>
#include "engine/dimensions/fitting.h"

namespace Vantrel::Engine {

class Constraints final : public Overview {
public:
  explicit Constraints(ADocument& document) : document_(document) {}
  void check(const Dimension& dimension);  // asked by each when it or what it refers to has changed
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  std::vector<ElementId> hold(bool again) override;
  void explain(const std::vector<ElementId>& unfinished, FunctionRef<void(const FailureMessage&)> post) const override;

private:
  using Dimensions = std::vector<const Dimension*>;
  Dimensions withNeighbours(const Dimensions& first);
  std::vector<ElementId> settle(const Dimensions& loose);
  bool move(const Fitting& fitting);
  void note(const Dimension& dimension, const kvx::set<ElementId>* only);
  void dropLost(const std::vector<ElementId>& poor);

  ADocument& document_;
  std::unordered_map<int, kvx::set<ElementId>> on_;  // the dimensions that hold each element
  kvx::set<ElementId> labeled_;                      // those that follow the current type of a family
  kvx::set<ElementId> open_;                         // dimensions to look at
  kvx::set<ElementId> tried_;                        // for which elements were moved just now
  bool isMoving_ = false;
  std::vector<Conflict> conflicts_;  // that the last attempt has found
};

}  // namespace Vantrel::Engine
