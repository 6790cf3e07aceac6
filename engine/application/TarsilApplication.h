// The running application: its documents, updaters, observers, and the objects that wait for deletion.
#pragma once
#include <functional>
#include "engine/application/DiscardedObjectsHospice.h"
#include "engine/application/Events.h"
#include "engine/application/Journal.h"
#include "engine/document/ADocument.h"
#include "runtime/files/replaceFile.h"

namespace Vantrel::Engine {

struct AddIn {  // the identity of an add-in; lives as long as the application
  std::string name, id, vendorId;
  bool regeneratesManually = false;  // it asks for regeneration itself, and does not expect it after each change
};

// Whether new documents of that kind can be made from that file.
bool isTemplateFor(DocumentType type, const std::string& path);

class TarsilApplication final : public IApplication, public ReferenceableClass {
  friend class AddInScope;
  ADocument& add(Owner<ADocument> document);
  template<class After> ADocument& made(const std::string& what, bool allowed, FunctionRef<void(ADocument&)> fill);
  void tell(TarsilAPIEventArgs& args);
  std::vector<Owner<ADocument>> documents_;
  int lastNumber_ = 0;
  unsigned limitations_ = 0;
  const AddIn* activeAddIn_ = nullptr;
  std::vector<const AddIn*> addIns_;  // that have run
  int callDepth_ = 0;
  void remember(const AddIn& addIn);
public:
  TarsilApplication();
  ~TarsilApplication();
  static TarsilApplication* getApplication_() { return static_cast<TarsilApplication*>(&current()); }  // never null
  static TarsilApplication& of(const ADocument& d) { return static_cast<TarsilApplication&>(d.application()); }

  // Those who listen hear of all that follows, but for the first. They can cancel it: OperationCanceledException.
  ADocument& newDocument();                                                    // an empty one, for the host to fill
  ADocument& newDocument(DocumentType type, const std::string& templatePath);  // with the elements of that file
  ADocument& newDocument(DocumentType type, FunctionRef<void(ADocument&)> fill, const std::string& templatePath = {});
  ADocument& openDocument(const std::string& path);  // or the document that is open from that file
  // A new one, with what a file of another program tells.
  ADocument& openDocument(DocumentType type, const std::string& path, FunctionRef<void(ADocument&)> fill);
  ADocument* findDocument(const std::string& path) const;
  // With rename the file becomes the document's own. Failed: there is a file that is to be kept. Cancelled: by a
  // handler. It throws when somebody else has saved the document's own file since, unless that is to be replaced.
  Err saveDocument(ADocument& document, const std::string& path, Existing existing = Existing::Known,
                   bool rename = true);
  void (*openFile)(ADocument& document, const std::string& path);  // handed in; into an empty document
  void (*wasSaved)(ADocument& document) = [](auto&) {};            // and this: its own file says what it does now
  Err closeDocument(ADocument& document);
  void requireClosable(const ADocument& document) const;  // whoever works with it now goes on doing so
  const std::vector<Owner<ADocument>>& documents() const { return documents_; }
  const AddIn* activeAddIn() const override { return activeAddIn_; }
  const std::vector<const AddIn*>& addIns() const { return addIns_; }  // all that have run
  void dismiss(const AddIn& addIn);                                    // it has ended: nothing of it is called any more
  bool isQuiescent() const;  // no add-in is at work, and no document is being changed

  // --- events: see Events.h
  bool hears(ModelEvent event, const ADocument* document) const override {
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
  void tellOfChange(ADocument& document, DocumentChange change) override;
  void tellOfFailures(FailuresAccessor& failures, Tarsil::DB::FailureProcessingResult& answer) override;
  // Does what has been announced and was allowed. The journal says in these words what it was, and how it ended, also
  // of what throws; then that is reported.
  Err perform(const std::string& what, bool allowed, FunctionRef<Err()> operation,
              FunctionRef<void(TarsilAPIEventStatus)> report);
  // Runs the handlers of an event while its rules are in force.
  void limited(const EventRules& rules, ADocument* document, FunctionRef<void()> handlers);
  bool isAPITempLimited(unsigned what) const { return limitations_ & what; }  // for all documents
  void purgeReleasedAPIObjects() { getDiscardedObjectsHospice().purge(); }
  static DiscardedObjectsHospice& getDiscardedObjectsHospice();  // outlives every application

  void writeJournal(std::string comment) override { journal.push_back(std::move(comment)); }
  void tellUser(const std::string& text) override {
    writeJournal(text);
    if (showToUser) showToUser(text);
  }
  void reportFailure(const std::string& what) override {
    ++failures;
    tellUser(what);
  }
  std::function<void(const std::string&)> showToUser;  // the host's
  int failures = 0;                                    // of add-ins, so far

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
