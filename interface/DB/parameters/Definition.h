// What a parameter is, apart from its values: its name and type; and the file in which offices share definitions.
#pragma once
#include "interface/core/Held.h"
#include "interface/DB/elements/Collections.h"
#include "runtime/Guid.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
class ExternalParamDatabase;
struct ExternalParam;
struct ExternalParamGroup;
struct ParamDef;
}
namespace Vantrel::Tarsil::DB {

class DefinitionGroup;

// What a parameter is: its name, the kind of its value, and the group in which it is shown. An internal definition is
// one of a document; an external one stands in a shared-parameter file.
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
  // The same parameter in another document, where shared ones are known by their GUIDs. Invalid: it has none.
  ElementId paramIdIn(const Vantrel::Engine::ADocument& document) const;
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
  std::int64_t orderByAge() const override { return GetHashCode(); }
  String get_Name() const override;
  DB::ParameterType get_ParameterType() const override;
  BuiltInParameterGroup get_ParameterGroup() const override;  // INVALID: it gets one when it is bound
  bool get_Visible() const override;
  Guid get_GUID() const;
  Ref<DefinitionGroup> get_OwnerGroup() const;
  void set_OwnerGroup(const Ref<DefinitionGroup>& ownerGroup);
};

// The shared-parameter file, its groups and their definitions. Every change is in the file when the call returns.
class Definitions : public DefinitionsBase {
protected:
  virtual Ref<Definition> newDefinition(const String& name, DB::ParameterType type, bool visible);
public:
  Ref<Definition> get_Item(const String& name) const;  // whatever the case of its letters; null when there is none
  Ref<Definition> Create(const String& name, DB::ParameterType type, bool visible = true);
};

class ExternalDefinitions : public Definitions {  // of a group, as they are in the file now
  RefPtr<Vantrel::Engine::ExternalParamDatabase> m_pDatabase;
  int m_groupId;
protected:
  void renew() override;
  Ref<Definition> newDefinition(const String& name, DB::ParameterType type, bool visible) override;
public:
  ExternalDefinitions(RefPtr<Vantrel::Engine::ExternalParamDatabase> database, int groupId);
  ~ExternalDefinitions() override;
};

class InternalDefinitions : public Definitions {};  // of no file: whoever makes one fills it

class DefinitionGroup : public APIObject {
  RefPtr<Vantrel::Engine::ExternalParamDatabase> m_pDatabase;
  int m_groupId;
  mutable Ref<DB::Definitions> m_pDefinitions;
public:
  using Engine = Vantrel::Engine::ExternalParamGroup;
  DefinitionGroup(RefPtr<Vantrel::Engine::ExternalParamDatabase> database, int groupId);
  ~DefinitionGroup() override;
  const Engine& native() const;
  const RefPtr<Vantrel::Engine::ExternalParamDatabase>& database() const { return m_pDatabase; }
  int GetHashCode() const override { return m_groupId; }
  std::int64_t orderByAge() const override { return m_groupId; }
  String get_Name() const;
  Ref<DB::Definitions> get_Definitions() const;
};

class DefinitionGroups : public DefinitionGroupsBase {
  RefPtr<Vantrel::Engine::ExternalParamDatabase> m_pDatabase;
protected:
  void renew() override;
public:
  explicit DefinitionGroups(RefPtr<Vantrel::Engine::ExternalParamDatabase> database);
  ~DefinitionGroups() override;
  Ref<DefinitionGroup> get_Item(const String& groupName) const;  // null when there is none
  Ref<DefinitionGroup> Create(const String& name);
};

class DefinitionFile : public APIObject {
  RefPtr<Vantrel::Engine::ExternalParamDatabase> m_pExternalParamDatabase;
  mutable Ref<DefinitionGroups> m_pDefinitionGroups;
public:
  explicit DefinitionFile(RefPtr<Vantrel::Engine::ExternalParamDatabase> database);
  ~DefinitionFile() override;
  Ref<DefinitionGroups> get_Groups() const;
  String get_Filename() const;
  void Dispose() override;  // whatever belongs to the file is invalid from then on
};

}  // namespace Vantrel::Tarsil::DB
