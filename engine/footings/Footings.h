// The strips under all walls. Each is a low wall itself: so they meet as walls do, in corners and side by side.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

class ContFooting;

class Footings final : public Overview {
  const ADocument& document_;
  WallPlan plan_;
  kvx::set<ElementId> reshaped_;                 // since somebody asked
  kvx::map<ElementId, geo::SolidPtr> solids_{};  // those asked for since they changed: round ones take long
  void concern(const WallPlace& changed);
  geo::SolidPtr makeSolid(const WallPlace& place) const;
public:
  explicit Footings(const ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  void eachRenewedBy(const Element& state, FunctionRef<void(ElementId)> f) const override;
  void eachReshaped(FunctionRef<void(ElementId)> f) override;
  // As its neighbours leave it; null: its wall has no line.
  geo::SolidPtr getSolid(const ContFooting& footing);
};

}  // namespace Vantrel::Engine
