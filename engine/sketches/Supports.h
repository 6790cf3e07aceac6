// Looks after what instances stand on or are fixed to.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class FamilyInstance;

class Supports final : public Overview {
  ADocument& document_;
  std::vector<ElementId> changed_;
  void findFloor(const FamilyInstance& e);
  void findFace(const FamilyInstance& e);
public:
  explicit Supports(ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element&) override {}
  std::vector<ElementId> hold(bool again) override;
};

}  // namespace Vantrel::Engine
