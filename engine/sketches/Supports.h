// Looks after what instances stand on or are fixed to.
#pragma once
#include <map>
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/document/Holder.h"
#include "engine/geometry/name.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

class FamilyInstance;

class Supports final : public Holder {
  ADocument& document_;
  std::vector<ElementId> changed_, withoutFace_;
  // Where they were when it looked last, seen from their planes: who stays there is asked for nothing, however often
  // his floor is renewed.
  std::unordered_map<int, geo::Vec> places_;
  std::map<ElementId, geo::RepPtr> uncut_;  // shapes of hosts, while it looks for faces
  bool hasGone(const FamilyInstance& e);
  void findFloor(const FamilyInstance& e);
  void findColumn(const FamilyInstance& e);
  void findFace(const FamilyInstance& e);
  void findOtherFace(const FamilyInstance& e);
  const geo::RepPtr& uncutShapeOf(const Element& host);
  std::optional<geo::Reference> faceUnder(const Element& host, geo::Vec at, geo::Vec out);
public:
  explicit Supports(ADocument& document);
  void changed(const Element& e) override;
  void loseFace(const Element& plane);  // whose face its element has no more, as a roof that has become flat
  void gone(const Element& e) override { places_.erase(e.id().get_IntegerValue()); }
  std::vector<ElementId> hold(bool again) override;
};

}  // namespace Vantrel::Engine
