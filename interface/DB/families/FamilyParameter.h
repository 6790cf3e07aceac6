// A parameter of the family that a document is there to draw.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class ADocument;
}
namespace Vantrel::Tarsil::DB {

class Definition;

class FamilyParameter : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> document_;
  ElementId id_;
public:
  FamilyParameter(Vantrel::Engine::ADocument& document, ElementId id);
  ElementId paramId() const { return id_; }
  bool isOf(const Vantrel::Engine::ADocument& document) const;
  Ref<DB::Definition> get_Definition() const;  // its name and kind
};

}  // namespace Vantrel::Tarsil::DB
