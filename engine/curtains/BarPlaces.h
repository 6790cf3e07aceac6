// The mullions of a document by the lines that they stand on, and those at which they end. Each mullion asks whom it
// meets, and doors and walls in cells who stands around them: thousands in one wall, where nobody may look through all
// mullions each time.
#pragma once
#include <array>
#include <map>
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class BarPlaces final : public Overview {
  using Place = std::pair<ElementId, ElementId>;  // a line, and one that crosses it
  using Ends = std::array<Place, 2>;
  std::map<Place, kvx::set<ElementId>> at_;
  std::map<ElementId, Ends> known_;
  void takeOut(ElementId bar, const Ends& ends);
public:
  explicit BarPlaces(const ADocument& document);
  void changed(const Element& e) override;
  void gone(const Element& e) override;
  void eachAt(ElementId line, ElementId crossing, FunctionRef<void(ElementId)> f) const;  // that end there
};

}  // namespace Vantrel::Engine
