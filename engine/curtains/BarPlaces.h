// The mullions of a document by the lines that they stand on and begin at. Doors and walls in cells ask who stands
// around them: thousands in one wall, where nobody may look through all mullions each time.
#pragma once
#include <map>
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class BarPlaces final : public Overview {
  using Place = std::pair<ElementId, ElementId>;
  std::map<Place, kvx::set<ElementId>> at_;
  std::map<ElementId, Place> known_;
public:
  explicit BarPlaces(const ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  void eachAt(ElementId line, ElementId from, FunctionRef<void(ElementId)> f) const;
};

}  // namespace Vantrel::Engine
