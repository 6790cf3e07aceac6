// Looks after what instances stand on or are fixed to.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/geometry/name.h"

namespace Vantrel::Engine {

class FamilyInstance;

class Supports final : public Overview {
  ADocument& document_;
  std::vector<ElementId> changed_;
  std::map<ElementId, geo::RepPtr> uncut_;  // shapes of hosts, while it looks for faces
  void findFloor(const FamilyInstance& e);
  void findFace(const FamilyInstance& e);
  std::optional<geo::Reference> faceUnder(const Element& host, const geo::Trf& instance);
public:
  explicit Supports(ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element&) override {}
  std::vector<ElementId> hold(bool again) override;
};

}  // namespace Vantrel::Engine
