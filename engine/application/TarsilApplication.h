// The running application: its documents, updaters, observers, and the objects that wait for deletion.
#pragma once
#include <typeindex>
#include "engine/application/DiscardedObjectsHospice.h"
#include "engine/application/Events.h"
#include "engine/application/Journal.h"
#include "engine/document/ADocument.h"
#include "runtime/replaceFile.h"

namespace Vantrel::Engine {

struct AddIn {  // the identity of an add-in; lives as long as the application
  std::string name, id, vendorId;
  bool regeneratesManually = false;  // it asks for regeneration itself, and does not expect it after each change
};

// Whether new documents of that kind can be made from that file.
bool isTemplateFor(DocumentType type, const std::string& path);

class Service {  // what a module has once in an application, such as a registry
public:
  virtual ~Service() = default;
  virtual void dismiss(const AddIn&) {}  // it has ended: nothing of it may be called any more
  // Elements of another document have been copied with all that they link to. What else they need, the module brings.
  virtual void copied(const std::vector<const Element*>& /*originals*/, ADocument& /*to*/) {}
};

// What reacts to the changes of a transaction before they are recorded, and may change more. See engine/updaters.
class DynamicUpdate {
public:
  virtual Err run(ADocument& document, std::size_t since) = 0;  // that position in the transaction's log
protected:
  ~DynamicUpdate() = default;
};

class TarsilApplication : public ReferenceableClass {
  friend class AddInScope;
  ADocument& add(Owner<ADocument> document);
  template<class After> ADocument& made(bool allowed, FunctionRef<void(ADocument&)> fill);
  void tell(TarsilAPIEventArgs& args);
  std::vector<Owner<ADocument>> documents_;
  int lastNumber_ = 0;
  unsigned limitations_ = 0;
  const AddIn* activeAddIn_ = nullptr;
  std::vector<const AddIn*> addIns_;  // that have run
  int callDepth_ = 0;
  kvx::map<std::type_index, Owner<Service>> services_;
  void remember(const AddIn& addIn);
public:
  TarsilApplication();
  ~TarsilApplication();
  static TarsilApplication* getApplication_();  // null before the start and after the end

  // Those who listen hear of all that follows, but for the first. They can cancel it: OperationCanceledException.
  ADocument& newDocument();                                                    // an empty one, for the host to fill
  ADocument& newDocument(DocumentType type, const std::string& templatePath);  // with the elements of that file
  ADocument& newDocument(DocumentType type, FunctionRef<void(ADocument&)> fill, const std::string& templatePath = {});
  ADocument& openDocument(const std::string& path);  // or the document that is open from that file
  ADocument* findDocument(const std::string& path) const;
  // With rename the file becomes the document's own. Failed: there is a file that is to be kept. Cancelled: by a
  // handler.
  Err saveDocument(ADocument& document, const std::string& path, Existing existing = Existing::Replaced,
                   bool rename = true);
  Err closeDocument(ADocument& document);
  void requireClosable(const ADocument& document) const;  // whoever works with it now goes on doing so
  const std::vector<Owner<ADocument>>& documents() const { return documents_; }
  const AddIn* activeAddIn() const { return activeAddIn_; }            // whose code runs now; null: the host's own
  const std::vector<const AddIn*>& addIns() const { return addIns_; }  // all that have run
  void dismiss(const AddIn& addIn);                                    // it has ended: nothing of it is called any more
  bool isQuiescent() const;  // no add-in is at work, and no document is being changed

  // --- events: see Events.h
  bool hears(ModelEvent event, const ADocument* document) const {
    return observers.hear(event) || (document && document->observers.hear(event));
  }
  // Says what is about to happen, or what a document has gone through. False: a handler cancelled it.
  template<class Args, class... A> bool raise(ADocument* document, A&&... more) {
    if (!hears(Args::event, document)) return true;
    Args args{typename Args::Head(document), std::forward<A>(more)...};
    tell(args);
    return !args.cancelled;
  }
  // Says how it ended.
  template<class Args, class... A> void report(ADocument* document, TarsilAPIEventStatus status, A&&... more) {
    if (!hears(Args::event, document)) return;
    Args args{typename Args::Head(document, status), std::forward<A>(more)...};
    tell(args);
  }
  // Does what has been announced and was allowed, and has its outcome reported, also of what throws.
  static Err perform(bool allowed, FunctionRef<Err()> operation, FunctionRef<void(TarsilAPIEventStatus)> report);
  // Runs the handlers of an event while its rules are in force.
  void limited(const EventRules& rules, ADocument* document, FunctionRef<void()> handlers);
  bool isAPITempLimited(unsigned what) const { return limitations_ & what; }  // for all documents
  void purgeReleasedAPIObjects() { getDiscardedObjectsHospice().purge(); }
  static DiscardedObjectsHospice& getDiscardedObjectsHospice();  // outlives every application

  // The one S of this application, made when first asked for. So this class need not know the modules.
  template<class S> S& service() {
    Owner<Service>& slot = services_[typeid(S)];
    if (!slot) slot = Owner<Service>(new S);
    return static_cast<S&>(*slot);
  }
  template<class F> void eachService(F f) {
    for (auto& [type, service] : services_) f(*service);
  }

  DynamicUpdate* dynamicUpdate = nullptr;  // null until somebody asks for updaters
  Observers observers;
  Journal journal;
  WeakPointer<ADocument> activeDocument;  // which the user looks at; the host's to set
  Tarsil::Ref<Tarsil::Object> wrapper;    // the one public Application
};

// Around every call into an add-in. Callbacks remember who was active when they were registered.
class AddInScope {
  TarsilApplication& application_;
  const AddIn* const outer_;
public:
  AddInScope(TarsilApplication& application, const AddIn* addIn)
      : application_(application),
        outer_(std::exchange(application.activeAddIn_, addIn)) {
    ++application.callDepth_;
    if (addIn && addIn != outer_) application.remember(*addIn);
  }
  AddInScope(const AddInScope&) = delete;
  ~AddInScope() {
    application_.activeAddIn_ = outer_;
    --application_.callDepth_;
  }
};

}  // namespace Vantrel::Engine
