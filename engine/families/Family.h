// A family: what its types have in common.
#pragma once
#include "engine/elements/Element.h"
#include "runtime/Documents.h"

namespace Vantrel::Engine {

class Family : public ElementClass<Family, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(BuiltInCategory, category, BuiltInCategory::INVALID);
  std::string getName() const override { return name; }
  Tarsil::DB::WorksetKind getWorksetKind() const override { return Tarsil::DB::WorksetKind::FamilyWorkset; }
};

}  // namespace Vantrel::Engine
