#include "interface/DB/failures/FailureDefinition.h"
#include "engine/document/FailureDefinition.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

FailureDefinition::FailureDefinition(Engine& definition) : m_wpRefObject(&definition) {}
Ref<FailureDefinition> FailureDefinition::CreateFailureDefinition(const FailureDefinitionId& id,
                                                                  FailureSeverity severity,
                                                                  const String& messageString) {
  return call(
      [&](const FailureDefinitionId& id, const std::string& message) {
        return New<FailureDefinition>(Engine::createFailureDefinition(id, severity, message));
      },
      ARG(id), ARG(messageString));
}
FailureSeverity FailureDefinition::get_Severity() const { return get<&Engine::getSeverity>(this); }
Ref<FailureDefinition> FailureDefinition::AddResolutionType(FailureResolutionType type, const String& caption,
                                                            Type classOfResolution) {
  return call(
      [&](const std::string& caption, Type resolution) {
        engine(this).addResolutionType(type, caption, APITypeMap::getNativeType(resolution).name);
        return Ref(this);
      },
      ARG(caption), ARG(classOfResolution));
}
Ref<FailureDefinition> FailureDefinition::SetDefaultResolutionType(FailureResolutionType type) {
  return call([&] {
    engine(this).setDefaultResolutionType(type);
    return Ref(this);
  });
}
String FailureDefinition::GetDescriptionText() const { return get<&Engine::getDescriptionText>(this); }
std::vector<FailureResolutionType> FailureDefinition::GetApplicableResolutionTypes() const {
  return get<&Engine::getApplicableResolutionTypes>(this);
}
String FailureDefinition::GetResolutionCaption(FailureResolutionType type) const {
  return call([&] { return String(engine(this).getResolutionCaption(type)); });
}
FailureResolutionType FailureDefinition::GetDefaultResolutionType() const {
  return get<&Engine::getDefaultResolutionType>(this);
}
bool FailureDefinition::HasResolutions() const { return get<&Engine::hasResolutions>(this); }
bool FailureDefinition::IsResolutionApplicable(FailureResolutionType type) const {
  return call([&] { return engine(this).isResolutionApplicable(type); });
}

FailureDefinitionId FailureDefinitionAccessor::GetId() const { return get<&Engine::getId>(this); }
FailureSeverity FailureDefinitionAccessor::GetSeverity() const { return get<&Engine::getSeverity>(this); }
std::vector<FailureResolutionType> FailureDefinitionAccessor::GetApplicableResolutionTypes() const {
  return get<&Engine::getApplicableResolutionTypes>(this);
}
String FailureDefinitionAccessor::GetDescriptionText() const { return get<&Engine::getDescriptionText>(this); }
String FailureDefinitionAccessor::GetResolutionCaption(FailureResolutionType type) const {
  return call([&] { return String(engine(this).getResolutionCaption(type)); });
}
void FailureDefinitionAccessor::SetDefaultResolutionType(FailureResolutionType type) {
  set<&Engine::setDefaultResolutionType>(this, ARG(type));
}
FailureResolutionType FailureDefinitionAccessor::GetDefaultResolutionType() const {
  return get<&Engine::getDefaultResolutionType>(this);
}
bool FailureDefinitionAccessor::HasResolutions() const { return get<&Engine::hasResolutions>(this); }
bool FailureDefinitionAccessor::IsResolutionApplicable(FailureResolutionType type) const {
  return call([&] { return engine(this).isResolutionApplicable(type); });
}

FailureDefinitionRegistry::FailureDefinitionRegistry(Engine& registry) : m_wpRefObject(&registry) {}
Ref<FailureDefinitionAccessor> FailureDefinitionRegistry::FindFailureDefinition(const FailureDefinitionId& id) const {
  return call(
      [&](const FailureDefinitionId& id) -> Ref<FailureDefinitionAccessor> {
        eng::FailureDefinition* found = engine(this).findFailureDefinition(id);
        return found ? New<FailureDefinitionAccessor>(RefPtr(found)) : nullptr;
      },
      ARG(id));
}
std::vector<Ref<FailureDefinitionAccessor>> FailureDefinitionRegistry::ListAllFailureDefinitions() const {
  return call([&] {
    std::vector<Ref<FailureDefinitionAccessor>> all;
    for (const RefPtr<eng::FailureDefinition>& d : engine(this).listAllFailureDefinitions())
      all.push_back(New<FailureDefinitionAccessor>(d));
    return all;
  });
}

}  // namespace Vantrel::Tarsil::DB
