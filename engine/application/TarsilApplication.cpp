/*
 * Runs the life of documents and tells observers about it. Creating, opening, saving and closing
 * share one path: raise() announces the act and yields whether it may go on, and perform() does
 * it, writes the journal and reports the end. made() puts a new document through that path, and
 * add() numbers it and enters it in the list. Handlers are called through tell(), inside
 * limited(), which narrows for that time what may be done. The constructor makes this object the
 * running one, and the destructor undoes that in an order that its parts rely on.
 */
#include "engine/application/TarsilApplication.h"
#include <malloc.h>
#include <strings.h>
#include <algorithm>
#include <filesystem>
#include <optional>
#include "engine/document/FailuresAccessor.h"
#include "engine/documentFile/DocumentFile.h"
#include "runtime/MemoryReserve.h"

namespace Vantrel::Engine {

DiscardedObjectsHospice& TarsilApplication::getDiscardedObjectsHospice() {
  static DiscardedObjectsHospice& hospice = *new DiscardedObjectsHospice;  // for threads that end late, too
  return hospice;
}

void joinSubjects(TarsilApplication& application);  // engine/subjects.cpp
TarsilApplication::TarsilApplication() {
  mallopt(M_TRIM_THRESHOLD, 1 << 30);  // undo frees and takes megabytes at a time: keep them
  // Blocks below 32 << 20 bytes, 32 MiB, then come from the heap and can stay there when freed;
  // mapped singly, they would go back to the system each time.
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  MemoryReserve::keep();
  joinSubjects(*this);
  running_ = this;
  thread_ = FunctionId::thread();
  // The callback goes through running_, so that is set before it and cleared after it.
  kvx::memoryJournal = [](const char* comment) { running_->writeJournal(comment); };
  getDiscardedObjectsHospice().open();
}
// What waits in the hospice is deleted while the documents still exist; from then on objects are
// deleted at once, on whatever thread the last reference goes. The documents go before the
// services, and running_ stays set until the end, so that destructors can still reach the
// application.
TarsilApplication::~TarsilApplication() {
  getDiscardedObjectsHospice().close();
  documents_.clear();
  endServices();
  kvx::memoryJournal = nullptr;
  MemoryReserve::release();
  running_ = nullptr;
}

void IApplication::throwNotRunning() { throw InvalidObjectException("Object has not been initialized yet."); }

void TarsilApplication::remember(const AddIn& addIn) {
  if (std::find(addIns_.begin(), addIns_.end(), &addIn) == addIns_.end()) addIns_.push_back(&addIn);
}

void TarsilApplication::dismiss(const AddIn& addIn) {
  observers.removeDelegates(addIn);
  for (const Owner<ADocument>& d : documents_) d->observers.removeDelegates(addIn);
  std::vector<Service*> services;  // objects of the add-in end now, and may ask for others
  eachService([&](Service& service) { services.push_back(&service); });
  for (Service* service : services) service->dismiss(addIn);
}

bool TarsilApplication::isQuiescent() const {
  return callDepth_ == 0 &&
         std::none_of(documents_.begin(), documents_.end(), [](const auto& d) { return d->hasOpenScope(); });
}

// --- events

void TarsilApplication::limited(const EventRules& rules, ADocument* document, FunctionRef<void()> handlers) {
  // Restores the bits also when a handler throws. Events may nest: with 1 in force and rules of 2,
  // the inner handlers run under 3, and afterwards 1 holds again.
  const struct Limits {
    unsigned& now;
    const unsigned outer = now;
    ~Limits() { now = outer; }
  } limits{limitations_};
  limitations_ |= rules.application;
  std::optional<ADocument::APILimitationSetter> meanwhile;
  // An event whose rules do not let handlers change the document adds Changing to what is
  // forbidden in it.
  if (document) meanwhile.emplace(*document, rules.document | (rules.changes ? 0u : ADocument::Changing));
  handlers();
}

// The application's observers hear an event before the document's; once one has cancelled it, the
// later ones are not called. The RefPtr holds the observer until its handlers return, even when
// one of them takes it off the list.
void TarsilApplication::tell(TarsilAPIEventArgs& args) {
  const auto hear = [&](Observers& observers) {
    if (const RefPtr<EventObserver> o = observers.of(args.event); o && !args.cancelled) o->handleBaseEvent(args);
  };
  limited(rulesOf(args.event), args.document, [&] {
    hear(observers);
    if (args.document) hear(args.document->observers);
  });
}

void TarsilApplication::tellOfChange(ADocument& document, DocumentChange change) {
  raise<DocumentChangedEventArgs>(&document, std::move(change));
}
void TarsilApplication::tellOfFailures(FailuresAccessor& failures, FailureProcessingResult& answer) {
  raise<FailuresProcessingEventArgs>(&failures.getDocument(), failures, answer);
}

// --- documents, by their extensions

struct FileKind {
  const char* extension;
  DocumentType type;  // of the document in the file
  bool ofFamilies;    // new documents of which kind it can serve as a template for
};
static constexpr FileKind fileKinds[] = {
    {".tarsil", DocumentType::Project, false},  // any project can be a template
    {".tarsilt", DocumentType::Template, false},
    {".tarsilf", DocumentType::Family, true},
    {".tarsilft", DocumentType::Family, true},
};
static const FileKind* kindOf(const std::string& path) {
  const std::string extension = std::filesystem::path(path).extension();
  for (const FileKind& kind : fileKinds)
    if (strcasecmp(extension.c_str(), kind.extension) == 0) return &kind;
  return nullptr;
}
// For Family, a .tarsilft file gives true == true; for Project it gives true == false and is
// refused. An unknown extension serves for nothing.
bool isTemplateFor(DocumentType type, const std::string& path) {
  const FileKind* kind = kindOf(path);
  return kind && kind->ofFamilies == (type == DocumentType::Family);
}
static DocumentType typeOf(const std::string& path) {
  const FileKind* kind = kindOf(path);
  return kind ? kind->type : DocumentType::Other;
}

// --- documents. Whoever throws on the way leaves none behind.

Err TarsilApplication::perform(const std::string& what, bool allowed, FunctionRef<Err()> operation,
                               FunctionRef<void(TarsilAPIEventStatus)> report) {
  const auto end = [&](const std::string& how, TarsilAPIEventStatus status) {
    journal.writeComment(what + ": " + how, true);
    report(status);
  };
  if (!allowed) {
    end("cancelled by an add-in", TarsilAPIEventStatus::Cancelled);
    return Err::Cancelled;
  }
  Err err;
  try {
    err = operation();
  } catch (const std::exception& x) {
    end(std::string("failed. ") + x.what(), TarsilAPIEventStatus::Failed);
    throw;
  } catch (...) {
    end("failed", TarsilAPIEventStatus::Failed);
    throw;
  }
  // Outside the try, so a report that throws here is not taken for a failed operation and reported
  // twice.
  if (err == Err::None) end("done", TarsilAPIEventStatus::Succeeded);
  else end("failed", TarsilAPIEventStatus::Failed);
  return err;
}

ADocument& TarsilApplication::add(Owner<ADocument> document) {
  // Numbers start at 1 and only go up, so a closed document's number does not return with a later
  // one.
  document->enter(++lastNumber_);
  documents_.push_back(std::move(document));
  documents_.back()->tellOfOpening();
  return *documents_.back();
}

// Raises the event before, makes a document and raises the event after. That one needs it: it is null when there is
// none.
template<class After>
ADocument& TarsilApplication::made(const std::string& what, bool allowed, FunctionRef<void(ADocument&)> fill) {
  // Stays null unless add() returns: when fill throws, fresh deletes the half-made document and
  // the event after carries null. The operation gives None or throws, so past the test for
  // Cancelled the pointer is set.
  ADocument* document = nullptr;
  const Err err = perform(
      what, allowed,
      [&] {
        Owner<ADocument> fresh(new ADocument(*this));
        fill(*fresh);
        document = &add(std::move(fresh));
        return Err::None;
      },
      [&](TarsilAPIEventStatus status) { report<After>(document, status); });
  if (err == Err::Cancelled) throw OperationCanceledException("A handler of an event has cancelled this.");
  return *document;
}

ADocument& TarsilApplication::newDocument() { return add(Owner(new ADocument(*this))); }

ADocument& TarsilApplication::newDocument(DocumentType type, FunctionRef<void(ADocument&)> fill,
                                          const std::string& templatePath) {
  // Without a template nothing new begins: it is there already, within another document, as a family that is edited.
  if (templatePath.empty()) return openDocument(type, templatePath, fill);
  return made<DocumentCreatedEventArgs>("Begin with " + templatePath,
                                        raise<DocumentCreatingEventArgs>(nullptr, templatePath, type), fill);
}

ADocument& TarsilApplication::newDocument(DocumentType type, const std::string& templatePath) {
  const auto fill = [&](ADocument& document) { DocumentFile::openTemplate(document, templatePath); };
  return newDocument(type, fill, templatePath);
}

// Documents without a file are skipped, or an empty path would match them. equivalent() also finds
// the same file under another name, such as a link; with an error code it gives false for a
// missing file instead of throwing.
ADocument* TarsilApplication::findDocument(const std::string& path) const {
  std::error_code none;
  for (const Owner<ADocument>& d : documents_)
    if (const std::string& own = d->getPathName();
        !own.empty() && (path == own || std::filesystem::equivalent(path, own, none)))
      return d.ptr();
  return nullptr;
}

ADocument& TarsilApplication::openDocument(DocumentType type, const std::string& path,
                                           FunctionRef<void(ADocument&)> fill) {
  return made<DocumentOpenedEventArgs>("Open " + (path.empty() ? "what another document holds" : path),
                                       raise<DocumentOpeningEventArgs>(nullptr, path, type), fill);
}
ADocument& TarsilApplication::openDocument(const std::string& path) {
  // A document that is open already is returned without events or a journal line.
  if (ADocument* open = findDocument(path)) return *open;
  const std::string file = std::filesystem::absolute(path).lexically_normal();
  const bool allowed = raise<DocumentOpeningEventArgs>(nullptr, file, typeOf(file));
  return made<DocumentOpenedEventArgs>("Open " + file, allowed, [&](ADocument& document) { openFile(document, file); });
}

Err TarsilApplication::saveDocument(ADocument& document, const std::string& path, Existing existing, bool rename) {
  const std::string target = std::filesystem::absolute(path).lexically_normal();
  if (const ADocument* other = findDocument(target); other && other != &document)
    throw InvalidOperationException("Another open document has this file.");
  // In force before the event is raised, so a handler that tries to close the document is refused
  // by requireClosable().
  const ADocument::APILimitationSetter saving(document, ADocument::Closing | ADocument::Saving);
  const std::string original = document.getPathName();
  const bool sameFile = target == original;
  return perform(
      "Save " + target,
      sameFile ? raise<DocumentSavingEventArgs>(&document) : raise<DocumentSavingAsEventArgs>(&document, target, false),
      [&] {
        if (!DocumentFile::saveCommitted(document, target, existing, rename)) return Err::Failed;
        // A copy, with rename false and another target, leaves the document's own file as it was,
        // so wasSaved is not called.
        if (rename || sameFile) wasSaved(document);
        return Err::None;
      },
      [&](TarsilAPIEventStatus status) {
        if (sameFile) report<DocumentSavedEventArgs>(&document, status);
        else report<DocumentSavedAsEventArgs>(&document, status, original, false);
      });
}

void TarsilApplication::requireClosable(const ADocument& document) const {
  if (document.hasOpenScope())
    throw InvalidOperationException(
        "Close is not allowed when there is any open sub-transaction, transaction or transaction group.");
  if (document.isLimited(ADocument::Closing)) throw InvalidOperationException("Close is temporarily disabled.");
}

Err TarsilApplication::closeDocument(ADocument& document) {
  requireClosable(document);
  // Kept for DocumentClosed, which comes when the document is gone: it carries null and this
  // number, and only observers on the application can hear it.
  const int number = document.number();
  return perform(
      "Close " + (document.getPathName().empty() ? "a document without a file" : document.getPathName()),
      raise<DocumentClosingEventArgs>(&document, number),
      [&] {
        requireClosable(document);  // after all that handlers may have done
        const auto place = std::find_if(documents_.begin(), documents_.end(),
                                        [&](const Owner<ADocument>& d) { return d.ptr() == &document; });
        const Owner<ADocument> closed = std::move(*place);  // it goes when the list is in order again
        documents_.erase(place);
        return Err::None;
      },
      [&](TarsilAPIEventStatus status) { report<DocumentClosedEventArgs>(nullptr, status, number); });
}

}  // namespace Vantrel::Engine
