// Add-ins that fail, each in its own way: one is built for each FAULT.
#include <csignal>
#include <stdexcept>
#include "interface/DB/addins/IExternalDBApplication.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Result = ExternalDBApplicationResult;

enum Fault {
  None,
  CrashesOnLoad,
  ThrowsOnLoad,
  ThrowsWhenMade,
  ThrowsAtStart,
  RefusesToStart,
  ThrowsAtEnd,
  IsOfAnotherVersion,
  CrashesAtWork,
  EndsTheProgram
};

// This is initialised at run time, while the add-in is being loaded and before a Faulty exists, so
// these two faults come earlier than the others.
[[maybe_unused]] static const bool loaded = [] {
  if (FAULT == CrashesOnLoad) std::raise(SIGSEGV);
  if (FAULT == ThrowsOnLoad) throw 7;
  return true;
}();

struct Faulty : IExternalDBApplication {
  Faulty() {
    if (FAULT == ThrowsWhenMade) throw "made";
  }
  Result OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    // The Ref is captured by copy, since the handler is called after OnStartup has returned.
    application->add_DocumentCreated([=](auto&, auto&) { application->WriteJournalComment("heard", false); });
    application->add_DocumentSaving([](auto&, auto&) {
      // These two wait for a save: in a run that saves nothing, the add-in starts and ends like a
      // good one.
      if (FAULT == CrashesAtWork) std::raise(SIGSEGV);
      if (FAULT == EndsTheProgram) std::exit(0);
    });
    if (FAULT == ThrowsAtStart) throw std::runtime_error("no licence");
    return FAULT == RefusesToStart ? Result::Failed : Result::Succeeded;
  }
  Result OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    if (FAULT == ThrowsAtEnd) throw 7;
    return Result::Succeeded;
  }
};

extern "C" {
// constinit demands that the entry be computed at compile time, so it is complete before loaded
// runs; extern gives the const object external linkage.
extern constinit const AddInEntry tarsilAddIn = [] {
  AddInEntry entry = addInEntry<Faulty>("Faulty", "5a0c2e9b-7d41-4f36-a8b2-91c3e7f60d14", "");
  if (FAULT == IsOfAnotherVersion) entry.version = "0.0";
  return entry;
}();
}
