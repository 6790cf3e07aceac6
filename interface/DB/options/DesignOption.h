// Alternatives for a part of the building.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class DesignOption;
}
namespace Vantrel::Tarsil::DB {

class DesignOption : public Element {
public:
  using Engine = Vantrel::Engine::DesignOption;
  using Element::Element;
  bool get_IsPrimary() const;
  static ElementId GetActiveDesignOptionId(const Ref<DB::Document>& document);  // invalid: the main model
};

}  // namespace Vantrel::Tarsil::DB
