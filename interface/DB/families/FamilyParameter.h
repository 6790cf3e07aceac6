// A parameter of the family that a document is there to draw.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Guid.h"
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/Units.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class ADocument;
}
namespace Vantrel::Tarsil::DB {

class Definition;
class Parameter;
class ParameterSet;

class FamilyParameter : public APIObject {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> document_;
  ElementId id_;
  Parameter getParameter() const;  // of no element
public:
  FamilyParameter(Vantrel::Engine::ADocument& document, ElementId id);
  ElementId paramId() const { return id_; }
  bool isOf(const Vantrel::Engine::ADocument& document) const;
  int GetHashCode() const override { return id_.get_IntegerValue(); }
  std::int64_t orderByAge() const override { return GetHashCode(); }

  ElementId get_Id() const { return id_; }
  Ref<DB::Definition> get_Definition() const;  // its name and kind
  DB::StorageType get_StorageType() const;
  DB::DisplayUnitType get_DisplayUnitType() const;
  Guid get_GUID() const;         // of a shared parameter
  bool get_IsInstance() const;   // each instance has a value of its own; else all of a type share it
  bool get_IsReporting() const;  // its value is what a dimension measures
  bool get_CanAssignFormula() const;
  bool get_IsDeterminedByFormula() const;
  String get_Formula() const;                          // null: it has none
  Ref<ParameterSet> get_AssociatedParameters() const;  // of elements that follow it; read-only
};

}  // namespace Vantrel::Tarsil::DB
