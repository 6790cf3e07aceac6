// The shared-parameter file, its groups and their definitions. Every change is in the file when the call returns.
#pragma once
#include "interface/DB/elements/Collections.h"
#include "interface/DB/parameters/Definition.h"

namespace Vantrel::Engine {
struct ExternalParamGroup;
}
namespace Vantrel::Tarsil::DB {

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
  void Dispose();  // whatever belongs to the file is invalid from then on
};

}  // namespace Vantrel::Tarsil::DB
