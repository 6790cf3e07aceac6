// One thing that is wrong with the model, and what can be done about it.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/failures/BuiltInFailures.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class FailureMessage;
class FailureMessageAccessor;
class FailureResolution;
}
namespace Vantrel::Tarsil::DB {

class Document;

// What would settle a failure. Messages offer it, and whoever deals with them decides.
class FailureResolution : public Owning<Vantrel::Engine::FailureResolution> {
public:
  using Owning::Owning;
};

class DeleteElements : public FailureResolution {  // with all that cannot be without them
public:
  using FailureResolution::FailureResolution;
  static Ref<DeleteElements> Create(const Ref<Document>& document, ElementId id);
  static Ref<DeleteElements> Create(const Ref<Document>& document, const std::vector<ElementId>& ids);
};

// A failure to post, of a kind that is defined. The setters give the object itself, so that they can be chained:
//   document->PostFailure(New<FailureMessage>(BuiltInFailures::OverlapFailures::WallsOverlap)
//                             ->SetFailingElements({a, b}));
// It says what its definition does, and nothing else. Figures go into the journal: Application::WriteJournalComment.
class FailureMessage : public Owning<Vantrel::Engine::FailureMessage> {
public:
  using Owning::Owning;
  explicit FailureMessage(const FailureDefinitionId& id);
  Ref<FailureMessage> SetFailingElements(const std::vector<ElementId>& idsToShow);
  Ref<FailureMessage> SetFailingElement(ElementId id);
  Ref<FailureMessage> SetAdditionalElement(ElementId additionalElement);  // that has to do with it
  Ref<FailureMessage> SetAdditionalElements(const std::vector<ElementId>& additionalElements);
  std::vector<ElementId> GetFailingElements() const;
  std::vector<ElementId> GetAdditionalElements() const;
  Ref<FailureMessage> AddResolution(FailureResolutionType type, const Ref<FailureResolution>& resolution);
  FailureSeverity GetSeverity() const;
  String GetDescriptionText() const;
  FailureDefinitionId GetFailureDefinitionId() const;
  String GetDefaultResolutionCaption() const;
  bool HasResolutions() const;
  bool HasResolutionOfType(FailureResolutionType type) const;
};

// A posted failure, as those see it who deal with it: see FailuresAccessor.
class FailureMessageAccessor : public Owning<Vantrel::Engine::FailureMessageAccessor> {
public:
  using Owning::Owning;
  FailureDefinitionId GetFailureDefinitionId() const;
  FailureSeverity GetSeverity() const;
  String GetDescriptionText() const;
  bool HasResolutions() const;
  bool HasResolutionOfType(FailureResolutionType type) const;
  String GetDefaultResolutionCaption() const;
  std::vector<ElementId> GetFailingElementIds() const;
  int GetNumberOfResolutions() const;
  std::vector<ElementId> GetAdditionalElementIds() const;
  void SetCurrentResolutionType(FailureResolutionType resolutionType);  // the one that ResolveFailure takes
  FailureResolutionType GetCurrentResolutionType() const;
  Ref<FailureMessage> CloneFailureMessage() const;
  bool ShouldMergeWithMessage(const Ref<FailureMessageAccessor>& messageToMergeWith) const;  // they say the same
};

}  // namespace Vantrel::Tarsil::DB
