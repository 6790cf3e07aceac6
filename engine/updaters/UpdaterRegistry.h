// Updaters: objects of add-ins that are called at the end of a transaction with the elements that have changed as their
// triggers say, and that may change more.
#pragma once
#include "engine/application/AddInId.h"
#include "engine/application/TarsilApplication.h"
#include "engine/filters/ElementFilter.h"
#include "engine/updaters/ChangeType.h"
#include "runtime/enumerations/ChangePriority.h"
#include "runtime/failures/Failures.h"

namespace Vantrel::Engine {

using Tarsil::DB::ChangePriority;

class UpdaterId {
  AddInId addIn_;
  Tarsil::Guid guid_;
public:
  UpdaterId(const AddInId& addIn, const Tarsil::Guid& guid) : addIn_(addIn), guid_(guid) {}
  const AddInId& getAddInId() const { return addIn_; }
  const Tarsil::Guid& getGUID() const { return guid_; }
  friend bool operator==(const UpdaterId&, const UpdaterId&) = default;
};

// What one call of an updater is about.
class UpdaterData : public ReferenceableClass {
public:
  struct Hit {  // a change that has triggered the updater
    ElementId id;
    ChangeType::Item what;
  };
  UpdaterData(ADocument& document, std::vector<Hit> hits);
  ADocument& getDocument() const { return document_; }
  const std::vector<ElementId>& getAddedElementIds() const { return added_; }
  const std::vector<ElementId>& getDeletedElementIds() const { return deleted_; }
  const std::vector<ElementId>& getModifiedElementIds() const { return modified_; }
  bool isEmpty() const { return added_.empty() && deleted_.empty() && modified_.empty(); }
  // Whether the element is among these, and has changed in that way.
  bool isChangeTriggered(ElementId id, const ChangeType& type) const;
private:
  ADocument& document_;
  const std::size_t position_;                         // in the document's log, when it was made
  std::vector<Hit> hits_;                              // by ids
  std::vector<ElementId> added_, deleted_, modified_;  // ascending
  mutable std::vector<Changed> changed_;               // up to that position, once somebody asks
};

class IUpdater : public ThreadSafeReferenceCount {
public:
  virtual ~IUpdater() = default;
  virtual void execute(UpdaterData& data) = 0;
  virtual std::optional<UpdaterId> getUpdaterId() = 0;
  virtual ChangePriority getChangePriority() = 0;
  virtual std::string getUpdaterName() = 0;
  virtual std::string getAdditionalInformation() = 0;
};

struct UpdaterInfo {
  std::string updaterName, additionalInformation, applicationName;
  bool isOptional;
};

class UpdaterRegistry : public Service, DynamicUpdate {
public:
  static UpdaterRegistry& get() { return TarsilApplication::getApplication_()->service<UpdaterRegistry>(); }
  UpdaterRegistry();
  ~UpdaterRegistry() override;

  // For one document, or for all. An id may be registered for several documents, with an updater for each.
  void registerUpdater(const RefPtr<IUpdater>& updater, ADocument* document, bool isOptional);
  void unregisterUpdater(const UpdaterId& id);  // with its triggers; also while it runs
  void dismiss(const AddIn& addIn) override;
  bool isUpdaterRegistered(const UpdaterId& id);
  bool getIsUpdaterOptional(const UpdaterId& id);
  void setIsUpdaterOptional(const UpdaterId& id, bool isOptional);
  // As a rule, priorities tell who runs first, then the order of registration. This goes before both.
  void setExecutionOrder(const UpdaterId& first, const UpdaterId& second);
  void addTrigger(const UpdaterId& id, ADocument* document, const ElementFilter& filter, const ChangeType& change);
  void addTrigger(const UpdaterId& id, ADocument& document, const std::vector<ElementId>& elements,
                  const ChangeType& change);
  void removeAllTriggers(const UpdaterId& id);
  void removeDocumentTriggers(const UpdaterId& id, const ADocument& document);
  std::vector<UpdaterInfo> getRegisteredUpdaterInfos(const ADocument* document);  // null: all

private:
  class Place {  // one document, or all
    WeakPointer<ADocument> document_;
    bool everywhere_;
  public:
    explicit Place(ADocument* document) : document_(document), everywhere_(!document) {}
    bool has(const ADocument& d) const { return everywhere_ || document_.ptr() == &d; }
    bool isEverywhere() const { return everywhere_; }
    bool isGone() const { return !everywhere_ && !document_; }
    bool meets(const Place& o) const { return everywhere_ || o.everywhere_ || document_.ptr() == o.document_.ptr(); }
  };
  struct Trigger {
    Place place;
    FilterPtr filter;
    ChangeType change;
    bool isOfShapes;  // it may follow from a change of another element that no link leads to
  };
  struct Registration : ThreadSafeReferenceCount {
    const UpdaterId id;
    const RefPtr<IUpdater> updater;
    const std::string name;
    const Place place;
    bool isOptional;
    const ChangePriority priority;
    const int number;         // the order of registration
    int turn = 0;             // its place among all; -1: it is not registered any more
    bool isDisabled = false;  // it was in the way; whoever registers it anew gives it another chance
    std::vector<Trigger> triggers = {};
  };
  struct Watch {  // a change that triggers watch for in elements of one kind
    struct Asking {
      const Registration* updater;
      const ElementFilter* filter;
    };
    ChangeType::Item what;
    const Field* field;  // where the class keeps or calculates the parameter
    const Property* property;
    FieldSet fields;  // it can only happen when one of these changes
    bool isBroad;     // somebody asks for more than single elements
    std::vector<Asking> asking;
    // Whether it may follow from a change of another element.
    bool isOfFollowers() const {
      return what.kind == ChangeType::Any || what.kind == ChangeType::Geometry || (property && !property->from);
    }
    bool mayHaveHappened(const ClassChange& c) const;
    bool hasHappened(const Changed& c) const;
  };
  // All that is watched in elements of one kind of one document. Plans live until a trigger comes or goes; those made
  // before there was any such element, until there is one: the lists that filters go by do not name it yet.
  struct Plan {
    WeakPointer<ADocument> document;
    ElementKind kind;
    bool isEarly;
    std::vector<Watch> watches = {};
  };
  struct Waiting;
  class Round;
  std::vector<RefPtr<Registration>> at(const UpdaterId& id);  // refuses an id that is not registered
  void forgetClosedDocuments();
  void arrange();
  const Plan& planFor(ADocument& document, const ElementKind& kind);
  void tell(ADocument& document, std::size_t since, const Registration* author, std::vector<Waiting>& waiting);
  static FailureMessage failureOf(ADocument& document, const Tarsil::DB::FailureDefinitionId& id,
                                  const std::vector<RefPtr<Registration>>& those, const std::string& why = {});
  bool execute(ADocument& document, std::size_t place, const ElementTable::Moment& start,
               std::vector<Waiting>& waiting);
  std::vector<RefPtr<Registration>> executeAll(ADocument& document, std::vector<Waiting>& waiting);
  Err run(ADocument& document, std::size_t since) override;
  bool watchesShapes(const ADocument& document) const override;
  void forgetPlans();

  std::vector<RefPtr<Registration>> registered_;         // in the order in which they run
  std::vector<std::pair<UpdaterId, UpdaterId>> orders_;  // the first before the second
  std::vector<Owner<Plan>> plans_;
  mutable struct {  // the latest answer, which holds until elements come or go
    const ADocument* document = nullptr;
    std::uint64_t departures = 0;
    bool answer = false;
  } watchesShapes_;
  bool namesElements_ = false;  // triggers do, one by one
  int last_ = 0;
};

// While it lives, setters do not regenerate. The last one that goes makes up for that. Updaters are called as ever.
class SuspendUpdating {
  WeakPointer<ADocument> document_;
public:
  explicit SuspendUpdating(ADocument& document, bool suspendForParameterSet = true);
  SuspendUpdating(const SuspendUpdating&) = delete;
  ~SuspendUpdating();
  bool isNested() const;
};

}  // namespace Vantrel::Engine
