// Dimensions that hold: each locked or equal one is an equation between the places of elements along its direction.
// When the model is up to date, those that do not fit are solved together with all that hangs on them, and what can
// move, moves: never what is pinned or was moved just now; rather walls and lines than datums, the inner than the
// outer, the younger than the elder.
#pragma once
#include <unordered_map>
#include "engine/dimensions/fitting.h"
#include "engine/document/Holder.h"

namespace Vantrel::Engine {

class Constraints final : public Holder {
public:
  explicit Constraints(ADocument& document) : Holder(Turn::Constraints), document_(document) {}
  void check(const Dimension& dimension);  // asked by each when it or what it refers to has changed
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  void reshaped(ElementId id) override;
  std::vector<ElementId> hold(bool again) override;
  void explain(const std::vector<ElementId>& unfinished, FunctionRef<void(const FailureMessage&)> post) const override;
  // At the end of a transaction: warns once of those that did not fit when nobody could change anything.
  static void tellOfKnown(ADocument& document);

private:
  using Dimensions = std::vector<const Dimension*>;
  void noteWhomItHolds(const Dimension& dimension);
  Dimensions withNeighbours(const Dimensions& first);
  std::vector<ElementId> settle(const Dimensions& loose);
  bool move(const Fitting& fitting);
  void notePlaces(const Dimension& dimension, std::optional<FunctionRef<bool(const Mover&)>> only = {});
  void dropLost(const std::vector<ElementId>& lost);

  ADocument& document_;
  std::unordered_map<int, kvx::set<ElementId>> on_;  // the dimensions that measure or move each element
  kvx::set<ElementId> labeled_;                      // those that follow the current type of a family
  kvx::set<ElementId> doubtful_;                     // those that may be wrong, whatever the reason
  bool listens_ = false;       // some hold a part of a shape, which may follow from its neighbours
  kvx::set<ElementId> tried_;  // for which elements were moved just now
  bool isMoving_ = false;
  std::vector<Conflict> conflicts_;            // that the last attempt has found
  kvx::set<ElementId> untold_, fittingAgain_;  // of those that are known not to fit
};

}  // namespace Vantrel::Engine
