#include "interface/DB/failures/FailureMessage.h"
#include "engine/document/FailureMessage.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

Ref<DeleteElements> DeleteElements::Create(const Ref<Document>& document, ElementId id) {
  return call([](eng::ADocument& d, ElementId id) { return New<DeleteElements>(eng::DeleteElements::create(d, {id})); },
              ARG(document), ARG(id));
}
Ref<DeleteElements> DeleteElements::Create(const Ref<Document>& document, const std::vector<ElementId>& ids) {
  return call(
      [](eng::ADocument& d, const auto& ids) { return New<DeleteElements>(eng::DeleteElements::create(d, ids)); },
      ARG(document), ARG(ids));
}

// --- FailureMessage

FailureMessage::FailureMessage(const FailureDefinitionId& id) : Owning(make<eng::FailureMessage>(ARG(id))) {}
Ref<FailureMessage> FailureMessage::SetFailingElements(const std::vector<ElementId>& idsToShow) {
  return call([&](const auto& ids) { return engine(this).setFailingElements(ids), Ref(this); }, ARG(idsToShow));
}
Ref<FailureMessage> FailureMessage::SetFailingElement(ElementId id) {
  return call([&](ElementId id) { return engine(this).setFailingElement(id), Ref(this); }, ARG(id));
}
Ref<FailureMessage> FailureMessage::SetAdditionalElement(ElementId additionalElement) {
  return call([&](ElementId id) { return engine(this).setAdditionalElement(id), Ref(this); }, ARG(additionalElement));
}
Ref<FailureMessage> FailureMessage::SetAdditionalElements(const std::vector<ElementId>& additionalElements) {
  return call([&](const auto& ids) { return engine(this).setAdditionalElements(ids), Ref(this); },
              ARG(additionalElements));
}
std::vector<ElementId> FailureMessage::GetFailingElements() const { return get<&Engine::getFailingElements>(this); }
std::vector<ElementId> FailureMessage::GetAdditionalElements() const {
  return get<&Engine::getAdditionalElements>(this);
}
Ref<FailureMessage> FailureMessage::AddResolution(FailureResolutionType type,
                                                  const Ref<FailureResolution>& resolution) {
  return call(
      [&](eng::FailureResolution& r) { return engine(this).addResolution(type, eng::ResolutionPtr(&r)), Ref(this); },
      ARG(resolution));
}
FailureSeverity FailureMessage::GetSeverity() const { return get<&Engine::getSeverity>(this); }
String FailureMessage::GetDescriptionText() const { return get<&Engine::getDescriptionText>(this); }
FailureDefinitionId FailureMessage::GetFailureDefinitionId() const {
  return get<&Engine::getFailureDefinitionId>(this);
}
String FailureMessage::GetDefaultResolutionCaption() const { return get<&Engine::getDefaultResolutionCaption>(this); }
bool FailureMessage::HasResolutions() const { return get<&Engine::hasResolutions>(this); }
bool FailureMessage::HasResolutionOfType(FailureResolutionType type) const {
  return call([&] { return engine(this).hasResolutionOfType(type); });
}

// --- FailureMessageAccessor

FailureDefinitionId FailureMessageAccessor::GetFailureDefinitionId() const {
  return get<&Engine::getFailureDefinitionId>(this);
}
FailureSeverity FailureMessageAccessor::GetSeverity() const { return get<&Engine::getSeverity>(this); }
String FailureMessageAccessor::GetDescriptionText() const { return get<&Engine::getDescriptionText>(this); }
bool FailureMessageAccessor::HasResolutions() const { return get<&Engine::hasResolutions>(this); }
bool FailureMessageAccessor::HasResolutionOfType(FailureResolutionType type) const {
  return call([&] { return engine(this).hasResolutionOfType(type); });
}
String FailureMessageAccessor::GetDefaultResolutionCaption() const {
  return get<&Engine::getDefaultResolutionCaption>(this);
}
std::vector<ElementId> FailureMessageAccessor::GetFailingElementIds() const {
  return get<&Engine::getFailingElements>(this);
}
int FailureMessageAccessor::GetNumberOfResolutions() const { return get<&Engine::getNumberOfResolutions>(this); }
std::vector<ElementId> FailureMessageAccessor::GetAdditionalElementIds() const {
  return get<&Engine::getAdditionalElements>(this);
}
void FailureMessageAccessor::SetCurrentResolutionType(FailureResolutionType resolutionType) {
  set<&eng::FailureMessageAccessor::setCurrentResolutionType>(this, ARG(resolutionType));
}
FailureResolutionType FailureMessageAccessor::GetCurrentResolutionType() const {
  return get<&Engine::getCurrentResolutionType>(this);
}
Ref<FailureMessage> FailureMessageAccessor::CloneFailureMessage() const {
  return call([&] { return New<FailureMessage>(engine(this).cloneFailureMessage()); });
}
bool FailureMessageAccessor::ShouldMergeWithMessage(const Ref<FailureMessageAccessor>& messageToMergeWith) const {
  return call([&](const eng::FailureMessageAccessor& o) { return engine(this).shouldMergeWithMessage(o); },
              ARG(messageToMergeWith));
}

// --- in a document

FailureMessageKey Document::PostFailure(const Ref<FailureMessage>& failure) {
  return call([&](const eng::FailureMessage& f) { return engine(this).postFailure(f); }, ARG(failure));
}
void Document::UnpostFailure(const FailureMessageKey& messageKey) {
  call([&](const FailureMessageKey& key) { engine(this).unpostFailure(key); }, ARG(messageKey));
}

}  // namespace Vantrel::Tarsil::DB
