// One failure: of what kind it is, which elements it is about, and what would settle it.
#pragma once
#include <functional>
#include "engine/document/FailureDefinition.h"

namespace Vantrel::Engine {

// What settles a failure. It never changes, so messages share it.
class FailureResolution : public ThreadSafeReferenceCount {
public:
  virtual ~FailureResolution() = default;
  virtual const char* getClassName() const = 0;
  virtual bool isOf(const ADocument& document) const = 0;
  virtual void execute(ADocument& document) const = 0;  // throws when it cannot be done
};
using ResolutionPtr = RefPtr<FailureResolution>;

class DeleteElements final : public FailureResolution {
  WeakPointer<ADocument> document_;
  std::vector<ElementId> ids_;
public:
  DeleteElements(ADocument& document, std::vector<ElementId> ids) : document_(&document), ids_(std::move(ids)) {}
  static ResolutionPtr create(ADocument& document, const std::vector<ElementId>& ids);
  const char* getClassName() const override { return "DeleteElements"; }
  bool isOf(const ADocument& document) const override { return document_.ptr() == &document; }
  void execute(ADocument& document) const override;
};

class Remedy final : public FailureResolution {  // what the engine offers to do
  WeakPointer<ADocument> document_;
  const std::function<void(ADocument&)> operation_;
public:
  Remedy(ADocument& document, std::function<void(ADocument&)> operation)
      : document_(&document),
        operation_(std::move(operation)) {}
  const char* getClassName() const override { return "FailureResolution"; }
  bool isOf(const ADocument& document) const override { return document_.ptr() == &document; }
  void execute(ADocument& document) const override { operation_(document); }
};

class FailureMessage : public ReferenceableClass {
protected:
  struct Offer {
    FailureResolutionType type;
    ResolutionPtr resolution;
  };
  const Offer* find(FailureResolutionType type) const;
private:
  RefPtr<const FailureDefinition> definition_;
  std::vector<ElementId> failing_, additional_;  // ascending, each once
  std::vector<Offer> offers_;
  std::string detail_;
public:
  explicit FailureMessage(const FailureDefinitionId& id);  // which must be defined
  FailureMessage& setFailingElements(const std::vector<ElementId>& ids);
  FailureMessage& setFailingElement(ElementId id) { return setFailingElements({id}); }
  FailureMessage& setAdditionalElements(const std::vector<ElementId>& ids);
  FailureMessage& setAdditionalElement(ElementId id) { return setAdditionalElements({id}); }
  FailureMessage& addResolution(FailureResolutionType type, const ResolutionPtr& resolution);
  FailureMessage& setDetail(std::string detail);  // follows what the definition says

  const std::vector<ElementId>& getFailingElements() const { return failing_; }
  const std::vector<ElementId>& getAdditionalElements() const { return additional_; }
  const FailureDefinitionId& getFailureDefinitionId() const { return definition_->getId(); }
  FailureSeverity getSeverity() const { return definition_->getSeverity(); }
  std::string getDescriptionText() const;
  std::string getDefaultResolutionCaption() const;  // empty: there is none
  bool hasResolutions() const { return !offers_.empty(); }
  bool isSettledByDefault() const { return definition_->isSettledByDefault(); }
  bool hasResolutionOfType(FailureResolutionType type) const { return find(type); }
  int getNumberOfResolutions() const { return int(offers_.size()); }
  bool isOf(const ADocument& document) const;  // so are all its resolutions
  bool isLike(const FailureMessage& other) const;
};

// Thrown by an element that cannot be brought up to date, where a definition says why. Others say it in their message.
class ElementFailure : public InvalidOperationException {
public:
  const FailureDefinitionId& id;
  explicit ElementFailure(const FailureDefinitionId& id);
};

// A failure that has been posted, as those see it who deal with it.
class FailureMessageAccessor : public ThreadSafeReferenceCount, public FailureMessage {
  friend class FailuresAccessor;
  const int key_;
  FailureResolutionType current_ = FailureResolutionType::Default;
  std::vector<FailureResolutionType> attempted_;
  bool ofRegeneration_ = false;  // the next one finds it anew
public:
  FailureMessageAccessor(int key, const FailureMessage& message) : FailureMessage(message), key_(key) {}
  int key() const { return key_; }
  void setCurrentResolutionType(FailureResolutionType type);  // the one that is taken when it is resolved
  FailureResolutionType getCurrentResolutionType() const;     // Invalid: it has none
  const std::vector<FailureResolutionType>& getAttemptedResolutionTypes() const { return attempted_; }
  Owner<FailureMessage> cloneFailureMessage() const { return Owner(new FailureMessage(*this)); }
  bool shouldMergeWithMessage(const FailureMessageAccessor& other) const { return isLike(other); }
};

}  // namespace Vantrel::Engine
