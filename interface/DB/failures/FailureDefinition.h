// The kinds of failures that there are, those of add-ins among them.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/failures/Failures.h"
#include "runtime/String.h"
#include "runtime/Type.h"

namespace Vantrel::Engine {
class FailureDefinition;
class FailureDefinitionRegistry;
}
namespace Vantrel::Tarsil::DB {

// A kind of failure, as an add-in describes it once:
//   FailureDefinition::CreateFailureDefinition(id, FailureSeverity::Warning, "The duct has no insulation.")
//       ->AddResolutionType(FailureResolutionType::DeleteElements, "Delete the duct", typeOf<DeleteElements>());
class FailureDefinition : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::FailureDefinition> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::FailureDefinition;
  explicit FailureDefinition(Engine& definition);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose() { m_wpRefObject.Dispose(); }
  static Ref<FailureDefinition> CreateFailureDefinition(const FailureDefinitionId& id, FailureSeverity severity,
                                                        const String& messageString);
  FailureSeverity get_Severity() const;
  Ref<FailureDefinition> AddResolutionType(FailureResolutionType type, const String& caption, Type classOfResolution);
  Ref<FailureDefinition> SetDefaultResolutionType(FailureResolutionType type);  // else it is the first
  String GetDescriptionText() const;
  std::vector<FailureResolutionType> GetApplicableResolutionTypes() const;
  String GetResolutionCaption(FailureResolutionType type) const;
  FailureResolutionType GetDefaultResolutionType() const;
  bool HasResolutions() const;
  bool IsResolutionApplicable(FailureResolutionType type) const;
};

// A definition as the registry shows it, also the built-in ones.
class FailureDefinitionAccessor : public Owning<Vantrel::Engine::FailureDefinition> {
public:
  using Owning::Owning;
  FailureDefinitionId GetId() const;
  FailureSeverity GetSeverity() const;
  std::vector<FailureResolutionType> GetApplicableResolutionTypes() const;
  String GetDescriptionText() const;
  String GetResolutionCaption(FailureResolutionType type) const;
  void SetDefaultResolutionType(FailureResolutionType type);
  FailureResolutionType GetDefaultResolutionType() const;
  bool HasResolutions() const;
  bool IsResolutionApplicable(FailureResolutionType type) const;
};

// All definitions of the application, which gives it: Application::GetFailureDefinitionRegistry().
class FailureDefinitionRegistry : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::FailureDefinitionRegistry> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::FailureDefinitionRegistry;
  explicit FailureDefinitionRegistry(Engine& registry);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose() { m_wpRefObject.Dispose(); }
  Ref<FailureDefinitionAccessor> FindFailureDefinition(const FailureDefinitionId& id) const;  // null: there is none
  std::vector<Ref<FailureDefinitionAccessor>> ListAllFailureDefinitions() const;
};

}  // namespace Vantrel::Tarsil::DB
