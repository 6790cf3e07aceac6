// What a parameter is: its name, the kind of its value, and the group in which it is shown. An internal definition is
// one of a document; an external one stands in a shared-parameter file.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Guid.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
class ExternalParamDatabase;
struct ExternalParam;
struct ParamDef;
}
namespace Vantrel::Tarsil::DB {

class DefinitionGroup;

class Definition : public APIObject {
public:
  virtual String get_Name() const = 0;
  virtual DB::ParameterType get_ParameterType() const = 0;
  virtual BuiltInParameterGroup get_ParameterGroup() const = 0;
  virtual bool get_Visible() const = 0;
  // Internal ones come first, by their ids, then external ones by their GUIDs.
  int CompareTo(const Ref<Definition>& other) const;
};

class InternalDefinition : public Definition {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::ADocument> m_wpDocument;
  ElementId m_paramId;
  Vantrel::Engine::ParamDef native() const;
public:
  InternalDefinition(Vantrel::Engine::ADocument& document, ElementId paramId);
  ElementId paramId() const { return m_paramId; }
  String get_Name() const override;
  DB::ParameterType get_ParameterType() const override;
  BuiltInParameterGroup get_ParameterGroup() const override;
  bool get_Visible() const override;
  DB::BuiltInParameter get_BuiltInParameter() const;  // INVALID: the document added it
};

class ExternalDefinition : public Definition {
  RefPtr<Vantrel::Engine::ExternalParamDatabase> m_pDatabase;
  Guid m_guid;
public:
  ExternalDefinition(RefPtr<Vantrel::Engine::ExternalParamDatabase> database, const Guid& guid);
  ~ExternalDefinition() override;
  const Vantrel::Engine::ExternalParam& native() const;
  int GetHashCode() const override;  // its place in the file
  String get_Name() const override;
  DB::ParameterType get_ParameterType() const override;
  BuiltInParameterGroup get_ParameterGroup() const override;  // INVALID: it gets one when it is bound
  bool get_Visible() const override;
  Guid get_GUID() const;
  Ref<DefinitionGroup> get_OwnerGroup() const;
  void set_OwnerGroup(const Ref<DefinitionGroup>& ownerGroup);
};

}  // namespace Vantrel::Tarsil::DB
