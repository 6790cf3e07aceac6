// What a document needs of the application that it is open in. TarsilApplication gives it.
#pragma once
#include <string>
#include "engine/document/Observers.h"
#include "engine/document/Service.h"
#include "runtime/enumerations/Events.h"
#include "runtime/failures/Failures.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

class FailuresAccessor;
enum class Err;

// What an operation did to the elements of a document.
struct DocumentChange {
  Tarsil::DB::Events::UndoOperation operation;
  std::vector<Tarsil::DB::ElementId> added, deleted, modified;  // each ascending
  std::vector<std::string> transactionNames;
};

// What reacts to the changes of a transaction before they are recorded, and may change more. See engine/updaters.
class DynamicUpdate {
public:
  virtual Err run(ADocument& document, std::size_t since) = 0;  // that position in the transaction's log
  // Whether anybody there waits for changes of shapes, which may follow from those of other elements.
  virtual bool watchesShapes(const ADocument&) const { return false; }
protected:
  ~DynamicUpdate() = default;
};

class IApplication : public Services {
public:
  static IApplication* running() { return running_; }  // null before the start and after the end
  static IApplication& current() {                     // for those who cannot do without
    if (!running_) [[unlikely]]
      throwNotRunning();
    return *running_;
  }
  // Another thread than the application's own must not come near a model: nothing there is locked.
  static bool isForeignThread() { return thread_ != Tarsil::Exceptions::FunctionId::thread() && running_; }

  virtual const AddIn* activeAddIn() const = 0;  // whose code runs now; null: the host's own
  virtual void writeJournal(std::string comment) = 0;
  virtual void tellUser(const std::string& text) = 0;  // what he must know, though his work goes on; also the journal
  virtual void reportFailure(const std::string& what) = 0;  // of an add-in, without which the work goes on: the same
  // Whether somebody listens. Null: to the application.
  virtual bool hears(ModelEvent event, const ADocument* document) const = 0;
  virtual void tellOfChange(ADocument& document, DocumentChange change) = 0;
  // The answer is that of the latest handler who gave one.
  virtual void tellOfFailures(FailuresAccessor& failures, Tarsil::DB::FailureProcessingResult& answer) = 0;

  // Handed in, for the end of each transaction
  DynamicUpdate* dynamicUpdate = nullptr;           // null until somebody asks for updaters
  void (*checkChanges)(ADocument&) = [](auto&) {};  // warns of what nobody can have meant
  // Before a document is saved: renews its preview
  void (*drawPreview)(ADocument&) = [](auto&) {};
  // And for each new element, before it enters its document
  void (*welcome)(const ADocument&, Element&) = [](auto&, auto&) {};
protected:
  ~IApplication() = default;
  inline static IApplication* running_ = nullptr;
  inline static const void* thread_ = nullptr;
private:
  [[noreturn]] static void throwNotRunning();
};

}  // namespace Vantrel::Engine
