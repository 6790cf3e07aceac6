// Each kind of failure is defined once for the whole application: how bad it is, what it says, and what may settle it.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/document/IApplication.h"
#include "runtime/failures/BuiltInFailures.h"

namespace Vantrel::Engine {

using Tarsil::DB::BuiltInFailures;
using Tarsil::DB::FailureDefinitionId;
using Tarsil::DB::FailureResolutionType;
using Tarsil::DB::FailureSeverity;

class FailureDefinition : public ThreadSafeReferenceCount, public ReferenceableClass {
  struct Way {  // to settle it
    FailureResolutionType type;
    std::string caption;
    std::string resolution;  // the class of those that go this way
  };
  const FailureDefinitionId id_;
  const FailureSeverity severity_;
  const std::string text_;
  std::vector<Way> ways_;
  FailureResolutionType default_ = FailureResolutionType::Invalid;
  bool settledByDefault_ = false;
  const AddIn* const definedBy_;
  const Way* find(FailureResolutionType type) const;
  const Way& at(FailureResolutionType type) const;
public:
  FailureDefinition(const FailureDefinitionId& id, FailureSeverity severity, std::string text,
                    const AddIn* definedBy = nullptr)
      : id_(id),
        severity_(severity),
        text_(std::move(text)),
        definedBy_(definedBy) {}
  // Refuses an id that has one already.
  static FailureDefinition& createFailureDefinition(const FailureDefinitionId& id, FailureSeverity severity,
                                                    const std::string& message);
  const FailureDefinitionId& getId() const { return id_; }
  const AddIn* definedBy() const { return definedBy_; }  // null: the engine, or the host
  FailureSeverity getSeverity() const { return severity_; }
  const std::string& getDescriptionText() const { return text_; }

  // The first becomes the default. Whoever asks for "Default" means that one.
  FailureDefinition& addResolutionType(FailureResolutionType type, std::string caption, const std::string& resolution);
  FailureDefinition& setDefaultResolutionType(FailureResolutionType type);
  FailureResolutionType getDefaultResolutionType() const { return default_; }  // Invalid: it has none
  std::vector<FailureResolutionType> getApplicableResolutionTypes() const;
  const std::string& getResolutionCaption(FailureResolutionType type) const { return at(type).caption; }
  // When nobody else settles it, the application does: its default takes nothing from the user's work.
  FailureDefinition& settleByDefault() { return settledByDefault_ = true, *this; }
  bool isSettledByDefault() const { return settledByDefault_; }
  bool hasResolutions() const { return !ways_.empty(); }
  bool isResolutionApplicable(FailureResolutionType type) const { return find(type); }
  bool takes(FailureResolutionType type, const char* resolution) const;  // of that class
};

class FailureDefinitionRegistry : public Service, public ReferenceableClass {
  std::vector<RefPtr<FailureDefinition>> all_;  // the built-in ones first
  kvx::map<Tarsil::Guid, FailureDefinition*> byId_;
public:
  FailureDefinitionRegistry();
  static FailureDefinitionRegistry& get() { return IApplication::current().service<FailureDefinitionRegistry>(); }
  FailureDefinition* add(RefPtr<FailureDefinition> definition);                   // null: the id is taken
  FailureDefinition* findFailureDefinition(const FailureDefinitionId& id) const;  // null: there is none
  const std::vector<RefPtr<FailureDefinition>>& listAllFailureDefinitions() const { return all_; }
  void dismiss(const AddIn& addIn) override;  // its definitions go; failures that were posted keep theirs
};

}  // namespace Vantrel::Engine
