/*
 * Tests events from registration to the journal: handlers added to a document or to the
 * application get a sender and arguments, and may cancel, throw, change the model or alter the
 * list of handlers. Many tests write a word per call into the shared log and compare the whole
 * text, so both order and number of calls count. Files go to a folder that the fixture makes and
 * removes. The last test replaces the global allocation functions to count allocations, which
 * affects the whole test program.
 */
#include "interface/core/Observer.h"
#include <gtest/gtest.h>
#include <unistd.h>
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>
#include "engine/views/ViewKinds.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/printing/IPrintSetting.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;
using namespace Vantrel::Tarsil::Exceptions;
using Vantrel::nameOf;
namespace fs = std::filesystem;

// The process id in the folder's name keeps test programs that run side by side from deleting each
// other's files. The folder goes with the fixture, so nothing is left for the next test.
struct ModelEvents : TestModel {
  using Saving = EventHandler<DocumentSavingEventArgs>;
  const fs::path folder = fs::path(testing::TempDir()) / ("events-" + std::to_string(getpid()));
  // Built from folder, so it must stay declared after it.
  const std::string path = folder / "House.tarsil";
  std::string log;

  ModelEvents() { fs::create_directories(folder); }
  ~ModelEvents() override { fs::remove_all(folder); }
  // The text is kept as a pointer, so it must be a literal or outlive the handler.
  Saving says(const char* text) {
    return [=, this](auto&, auto&) { log += text; };
  }
  void rename(const Ref<Wall>& wall, const char* mark) {
    Transaction t(document, "Mark");
    t.Start();
    wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(mark);
    t.Commit();
  }
  std::string markOf(const Ref<Wall>& wall) {
    return wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->AsString();
  }
};

TEST_F(ModelEvents, ACancelledSaveLeavesTheFileAndTheLaterHandlersAlone) {
  document->SaveAs(path);
  const auto written = fs::last_write_time(path);
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const Ref<Document> other = newProject();
  TarsilAPIEventStatus status{};
  document->add_DocumentSaving([&](auto&, const Ref<DocumentSavingEventArgs>& args) {
    log += "1";
    rename(wall, "cancelled");
    EXPECT_TRUE(args->get_Cancellable());
    args->Cancel();
  });
  document->add_DocumentSaving(says("2"));
  other->add_DocumentSaving(says("other"));
  application->add_DocumentSaved([&](auto&, const Ref<DocumentSavedEventArgs>& args) {
    status = args->get_Status();
    EXPECT_FALSE(args->get_Cancellable());
  });
  // The first handler cancels, so handler 2 is skipped and Save returns false. The saved event
  // still comes, with a status and no way to cancel.
  EXPECT_FALSE(document->Save());
  EXPECT_EQ(log, "1");
  EXPECT_EQ(int(status), 1);
  EXPECT_EQ(fs::last_write_time(path), written);
  EXPECT_EQ(markOf(wall), "") << "what a handler did that cancelled is undone";
  EXPECT_TRUE(document->get_IsModified());
}

TEST_F(ModelEvents, AHandlerThatThrowsLosesItsChangesAndNobodyElse) {
  document->SaveAs(path);
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const eng::AddIn addIn{.name = "Tester", .id = "8e9f6b1a-6ab2-4b8e-9c9b-04b0b7e1b001", .vendorId = "TEST"};
  const eng::AddIn another{.name = "Bystander", .id = "2", .vendorId = ""};
  {
    // The add-in is the active one only during the registration; the save below runs under
    // another, which shows that the author is remembered with the handler.
    const eng::AddInScope scope(host, &addIn);
    document->add_DocumentSaving([&](auto&, auto&) {
      EXPECT_EQ(host.activeAddIn()->vendorId, "TEST") << "a handler runs as the add-in that registered it";
      rename(wall, "thrown");
      // An int carries no message, so the user is told its type name instead.
      throw 7;
    });
  }
  document->add_DocumentSaving([&](auto& sender, auto&) {
    EXPECT_EQ(as<Document>(sender), document);
    // The mark reads empty because the first handler's change is discarded before this one runs;
    // otherwise the log would be thrownnext.
    log += markOf(wall) + "next";
    rename(wall, "kept");
  });
  std::string told;
  host.showToUser = [&](const std::string& what) { told = what; };
  const eng::AddInScope scope(host, &another);  // it saves; that does not make it the author
  EXPECT_TRUE(document->Save());
  EXPECT_EQ(log, "next");
  EXPECT_EQ(markOf(wall), "kept");
  EXPECT_EQ(host.journal[host.journal.size() - 2],  // then it was saved
            "An exception was thrown from a handler of DocumentSaving event. The handler was registered by application "
            "Tester (8e9f6b1a-6ab2-4b8e-9c9b-04b0b7e1b001). Changes made by this handler are going to be discarded.");
  EXPECT_EQ(told, "Tester, DocumentSaving: int");
  // Registered while the Bystander scope is active, so the blame goes to that add-in. set_Pinned
  // fails for want of a transaction.
  document->add_DocumentSaved([&](auto&, auto&) { wall->set_Pinned(true); });
  document->Save();
  EXPECT_EQ(told,
            "Bystander, DocumentSaved: ModificationOutsideTransactionException: The document can only be changed "
            "inside a transaction. "
            "(Vantrel::Tarsil::DB::Element::Pinned::set)");
  EXPECT_NE(std::find(host.journal.begin(), host.journal.end(), told), host.journal.end());
}

TEST_F(ModelEvents, AHandlerIsTakenBackAsItWasGiven) {
  const auto onSaving = [this](auto&, auto&) { log += "heard"; };
  // Both calls turn the lambda into a handler of their own, so the removal has to match what was
  // given and not the identity of one object.
  document->add_DocumentSaving(onSaving);
  document->remove_DocumentSaving(onSaving);
  const auto saying = [this](std::string text) { return [this, text](auto&, auto&) { log += text; }; };
  // With text this long each closure holds its own heap memory, so comparing the closures byte by
  // byte would not find them equal.
  const std::string word = "a text that is too long to stand in the string itself";
  document->add_DocumentSaving(saying(word));
  document->remove_DocumentSaving(saying(word));
  document->SaveAs(path);
  document->Save();
  EXPECT_EQ(log, "");

  const Saving b(saying("b"));
  // b goes in as a copy made by the braces and is still found by the removal below. A newly made
  // saying("a") has the same closure type as both entries, so it can't be told which one is meant.
  for (const Saving& handler : {Saving(saying("a")), b}) document->add_DocumentSaving(handler);
  document->remove_DocumentSaving(saying("a"));
  EXPECT_NE(host.journal[host.journal.size() - 2].find("A handler was not taken back"), std::string::npos);
  document->remove_DocumentSaving(b);
  document->Save();
  EXPECT_EQ(log, "a") << "of two that nobody can tell apart, none is taken for the other";
}

// Whatever a handler does, the others run, the file is saved and nothing is used after its end.
TEST_F(ModelEvents, HarmfulHandlersDoNoHarm) {
  using Args = Ref<DocumentSavingEventArgs>;
  // One misdeed and the log it must give in two saves in a row. act runs inside the first handler,
  // which logs a dash; the second handler logs last.
  struct Case {
    const char* name;
    std::function<void(ModelEvents&, const Saving& self, const Saving& last, const Args&)> act;
    const char* first;   // who runs in the saving where it happens
    const char* second;  // and in the next
  };
  const Case cases[] = {
      {"unsubscribes itself", [](auto& m, auto& self, auto&, auto&) { m.document->remove_DocumentSaving(self); },
       "-last", "last"},
      {"unsubscribes another", [](auto& m, auto&, auto& last, auto&) { m.document->remove_DocumentSaving(last); },
       "-last", "-"},
      {"unsubscribes everybody",
       [](auto& m, auto& self, auto& last, auto&) {
         // Removal takes effect after the running event: last is still called this time, and the
         // next save finds no handler, hence the empty text.
         m.document->remove_DocumentSaving(self);
         m.document->remove_DocumentSaving(last);
       },
       "-last", ""},
      {"subscribes",
       [](auto& m, auto&, auto& last, auto&) {
         // The refusal is caught here and its message logged. Nothing is added, so the next save
         // gives the same text, not a second last.
         m.log += thrownBy<InvalidOperationException>([&] { m.document->add_DocumentSaving(last); }).get_Message();
       },
       "-Can not subscribe to an event during execution of that event!last",
       "-Can not subscribe to an event during execution of that event!last"},
      {"opens a document",
       [](auto& m, auto&, auto&, auto&) {
         for (int i = 0; i < 9; ++i) m.newProject();  // their list moves
         m.application->OpenDocumentFile(m.path);
       },
       "-last", "-last"},
      {"leaves a transaction open",
       [](auto& m, auto&, auto&, auto&) {
         // Static, so the open transaction outlives the handler and is not ended by its own
         // destructor; the save has to deal with it. The handler's next run replaces it.
         static Ref<Transaction> left;
         left = New<Transaction>(m.document, "left open");
         left->Start();
       },
       "-last", "-last"},
      {"throws a foreign exception", [](auto&, auto&, auto&, auto&) { throw "text"; }, "-last", "-last"},
      {"releases the interface", [](auto&, auto&, auto&, auto&) { releaseApplicationSingletons(); }, "-last", "-last"},
      {"closes its document", [](auto& m, auto&, auto&, auto&) { m.document->Close(false); }, "-last", "-last"},
  };
  for (const auto& [name, act, first, second] : cases) {
    SCOPED_TRACE(name);
    document = newProject();
    document->SaveAs(path);
    const Saving last = says("last");
    Saving self;
    // The handler needs itself as an argument for removal, but self is still empty when the lambda
    // is made. A pointer to the variable is kept instead, valid as long as this round of the loop.
    self = Saving([&, self = &self](auto&, const Args& args) {
      log += "-";
      act(*this, *self, last, args);
    });
    document->add_DocumentSaving(self);
    document->add_DocumentSaving(last);
    for (const char* expected : {first, second}) {
      log.clear();
      // Save must succeed in both rounds, which also means that a handler's Close does not close
      // the document being saved.
      EXPECT_TRUE(document->Save());
      EXPECT_EQ(log, expected);
    }
    EXPECT_TRUE(document->Close());
    // The next case saves a new document under the same path, so the file has to go first.
    fs::remove(path);
  }
}

TEST_F(ModelEvents, ArgumentsLiveAsLongAsTheirEvent) {
  Ref<DocumentSavingAsEventArgs> kept;
  application->add_DocumentSavingAs([&](auto&, auto& args) {
    // Keeps the public object beyond the event. The reference stays, but the arguments behind it
    // have ended after SaveAs, so the later calls must throw.
    kept = args;
    log = args->get_PathName();
  });
  document->SaveAs(path);
  EXPECT_EQ(log, path);
  EXPECT_THROW(kept->get_PathName(), InvalidObjectException);
  EXPECT_THROW(kept->Cancel(), InvalidObjectException);
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { application->add_DocumentSaving(nullptr); })
                .get_FunctionId()
                .get_Function(),
            "Vantrel::Tarsil::ApplicationServices::Application::DocumentSaving::add");
}

TEST_F(ModelEvents, HandlersRunAsOftenAsTheyWereAddedAndTheJournalKnows) {
  document->SaveAs(path);
  const Saving twice = says("x");
  document->add_DocumentSaving(twice);
  document->add_DocumentSaving(says("y"));
  document->add_DocumentSaving(twice);
  EXPECT_EQ(host.journal.back(), "API registering event: Vantrel::Tarsil::DB::Document::DocumentSaving");
  document->Save();
  // Takes away one entry, the latest: x, y, x becomes x, y. The two saves give xyx and xy,
  // together xyxxy.
  document->remove_DocumentSaving(twice);
  application->remove_DocumentSaving(twice);  // never added there
  EXPECT_EQ(host.journal.back(),
            "API unregistering event: Vantrel::Tarsil::ApplicationServices::Application::DocumentSaving");
  document->Save();
  EXPECT_EQ(log, "xyxxy");
}

// What the engine does by itself, in the order in which an add-in hears of it.
TEST_F(ModelEvents, ADocumentTellsItsLife) {
  // One lambda serves all events: each requires test adds a part of the text when the arguments
  // have that member. A status of Succeeded adds nothing, another one adds an exclamation mark.
  const auto say = [&]<class Args>(const char* name) {
    return EventHandler<Args>([=, this](auto& sender, const Ref<Args>& args) {
      EXPECT_TRUE(as<ApplicationServices::Application>(sender));
      log += name;
      if constexpr (requires { args->get_Status(); }) log += nameOf(args->get_Status()) == "Succeeded" ? "" : "!";
      if constexpr (requires { args->get_PathName(); })
        log += " " + fs::path(std::string(args->get_PathName())).filename().string();
      if constexpr (requires { args->get_OriginalPath(); })
        log += " " + fs::path(std::string(args->get_OriginalPath())).filename().string();
      if constexpr (requires { args->get_Template(); })
        log += " " + fs::path(std::string(args->get_Template())).filename().string() + " " +
               nameOf(args->get_DocumentType());
      log += "; ";
    });
  };
#define LISTEN(Name) application->add_##Name(say.operator()<Name##EventArgs>(#Name))
  document->SaveAs(path);
  LISTEN(DocumentCreating);
  LISTEN(DocumentCreated);
  LISTEN(DocumentSaving);
  LISTEN(DocumentSaved);
  LISTEN(DocumentSavingAs);
  LISTEN(DocumentSavedAs);
  LISTEN(DocumentOpening);
  LISTEN(DocumentOpened);
  LISTEN(DocumentClosing);
  LISTEN(DocumentClosed);
  const Ref<Document> copy = application->NewProjectDocument(path);
  const std::string second = folder / "Copy.tarsil";
  // The copy has no path before this, hence DocumentSavedAs with nothing after it; the next SaveAs
  // reports Copy.tarsil as the original path.
  copy->SaveAs(second);
  copy->SaveAs((folder / "Other.tarsil").string(), false);
  copy->Save();
  copy->Close(false);
  // This is a real opening, since the document moved on to Other.tarsil and was closed. The second
  // call finds the file open and raises nothing.
  application->OpenDocumentFile(second);
  application->OpenDocumentFile(second);  // is open
  EXPECT_EQ(log,
            "DocumentCreating House.tarsil Project; DocumentCreated; DocumentSavingAs Copy.tarsil; DocumentSavedAs ; "
            "DocumentSavingAs Other.tarsil; DocumentSavedAs Copy.tarsil; DocumentSaving; DocumentSaved; "
            "DocumentClosing; DocumentClosed; DocumentOpening Copy.tarsil; DocumentOpened; ");

  log.clear();
  std::ofstream(folder / "Broken.tarsil") << "no model";
  // A failed opening still raises DocumentOpened, with a status that is not Succeeded, so a
  // listener that saw the start also sees the end.
  EXPECT_ANY_THROW(application->OpenDocumentFile((folder / "Broken.tarsil").string()));
  EXPECT_EQ(log, "DocumentOpening Broken.tarsil; DocumentOpened!; ");
}

TEST_F(ModelEvents, WhatIsCancelledDoesNotHappen) {
  const auto cancel = [](auto&, auto& args) { args->Cancel(); };
  document->SaveAs(path);
  application->add_DocumentClosing([](auto&, auto& args) {
    args->Cancel();
    throw 7;
  });
  application->add_DocumentClosing([&](auto&, auto&) { log += "late"; });
  EXPECT_FALSE(document->Close());
  EXPECT_EQ(log, "") << "whoever cancels has the last word, also when it throws then";
  EXPECT_EQ(document->get_PathName(), path);
  application->add_DocumentCreating(cancel);
  application->add_DocumentOpening(cancel);
  const std::string copy = folder / "Copy.tarsil";
  fs::copy(path, copy);
  // A cancelled creation and a cancelled opening are refused with different exception types, and
  // neither leaves a document behind: the count at the end is still one.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { application->NewProjectDocument(path); }).get_Message(),
            "New project document failed.");
  EXPECT_EQ(thrownBy<ApplicationException>([&] { application->OpenDocumentFile(copy); }).get_Message(),
            "The file can not be opened.");
  EXPECT_EQ(host.documents().size(), 1u);
}

TEST_F(ModelEvents, ChangesAreToldWithWhatTheyDid) {
  application->add_DocumentChanged([&](auto&, const Ref<DocumentChangedEventArgs>& args) {
    std::ostringstream out;
    out << nameOf(args->get_Operation()) << " ";
    for (const String& name : args->GetTransactionNames()) out << name << " ";
    out << "+" << args->GetAddedElementIds().size() << "-" << args->GetDeletedElementIds().size() << "~"
        << args->GetModifiedElementIds().size() << "; ";
    log += out.str();
    EXPECT_EQ(args->GetDocument(), document);
    // While a change is being told the model is closed to further ones: a new transaction throws,
    // whereas undo just returns false.
    EXPECT_THROW(Transaction(document, "more").Start(), InvalidOperationException);
    EXPECT_FALSE(document->native().undo());
  });
  const auto expect = [&](const char* text) {
    EXPECT_EQ(log, text);
    log.clear();
  };
  const Ref<Wall> wall = changed([&] { return newWall(); });
  expect("TransactionCommitted Change +1-0~0; ");
  rename(wall, "A");
  expect("TransactionCommitted Mark +0-0~1; ");
  // Each undo raises its own event, latest first: the mark goes, then the wall, which is now
  // counted as deleted.
  document->native().undo();
  document->native().undo();
  expect("TransactionUndone Mark +0-0~1; TransactionUndone Change +0-1~0; ");
  document->native().redo();
  expect("TransactionRedone Change +1-0~0; ");
  {
    Transaction t(document, "given up");
    t.Start();
    newWall();
    // t is destroyed without a commit and rolls back. The event counts the effect of that: the
    // deleted wall comes back, +1, and the new one goes, -1.
    document->Delete(wall->get_Id());
  }
  expect("TransactionRolledBack given up +1-1~0; ");
  TransactionGroup group(document, "group");
  group.Start();
  rename(wall, "B");
  changed([&] { document->Delete(wall->get_Id()); });
  log.clear();
  group.RollBack();
  // One event names both transactions but counts the net result: the wall is added back, and its
  // changed mark is not counted as a modification besides.
  expect("TransactionGroupRolledBack Mark Change +1-0~0; ");
  changed([] {});
  expect("");
}

// Events of what other modules do. Each needs one call.
TEST_F(ModelEvents, TheHostRaisesTheOthers) {
  struct Setting : Object, IPrintSetting {
    Ref<PrintParameters> get_PrintParameters() const override { return nullptr; }
  };
  const auto setting = New<Setting>();
  eng::ADocument& d = document->native();
  const ElementId view = first<View>()->get_Id();
  const auto done = TarsilAPIEventStatus::Succeeded, failed = TarsilAPIEventStatus::Failed;
  const std::vector<ElementId> views{view}, none;

  document->add_DocumentPrinting([&](auto&, const Ref<DocumentPrintingEventArgs>& args) {
    EXPECT_EQ(args->GetViewElementIds(), views);
    EXPECT_TRUE(args->get_Settings() == Ref<IPrintSetting>(setting));
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { newProject()->SaveAs(path); }).get_Message(),
              "SaveAs is temporarily disabled.");
    log += "printing ";
  });
  document->add_ViewPrinting([&](auto&, const Ref<ViewPrintingEventArgs>& args) {
    EXPECT_EQ(args->get_View()->get_Id(), view);
    log += std::to_string(args->get_Index()) + "/" + std::to_string(args->get_TotalViews()) + " ";
    args->Cancel();
  });
  document->add_ViewPrinted(
      [&](auto&, const Ref<ViewPrintedEventArgs>& args) { log += nameOf(args->get_Status()) + " "; });
  document->add_DocumentPrinted([&](auto&, const Ref<DocumentPrintedEventArgs>& args) {
    EXPECT_EQ(args->GetFailedViewElementIds(), views);
    EXPECT_TRUE(args->GetPrintedViewElementIds().empty());
  });
  // raise asks before the act and returns whether to go on; report tells the outcome afterwards
  // and takes a status.
  EXPECT_TRUE(host.raise<eng::DocumentPrintingEventArgs>(&d, views, eng::PrintSetting(setting)));
  EXPECT_FALSE(host.raise<eng::ViewPrintingEventArgs>(&d, view, 0, 1, eng::PrintSetting(setting)));
  host.report<eng::ViewPrintedEventArgs>(&d, failed, view, 0, 1);
  host.report<eng::DocumentPrintedEventArgs>(&d, failed, none, views);
  EXPECT_EQ(log, "printing 0/1 Failed ");

  log.clear();
  application->add_FileImporting([&](auto&, auto& args) { log += args->get_Path(); });
  application->add_FileImported([&](auto&, auto& args) {
    log += nameOf(args->get_Format()) + std::to_string(args->get_ImportedInstanceId().get_IntegerValue());
  });
  application->add_FileExporting([&](auto&, auto& args) { log += args->get_Path(); });
  application->add_FileExported([&](auto&, auto& args) { log += nameOf(args->get_Format()); });
  // The spaces in the paths separate the parts of the log, and the 7 after DWG is the id of the
  // imported instance.
  host.raise<eng::FileImportingEventArgs>(&d, "a.dwg ", ImportExportFileFormat::DWG);
  host.report<eng::FileImportedEventArgs>(&d, done, "a.dwg ", ImportExportFileFormat::DWG, ElementId(7));
  host.raise<eng::FileExportingEventArgs>(&d, " b.ifc ", ImportExportFileFormat::IFC);
  host.report<eng::FileExportedEventArgs>(&d, done, "b.ifc ", ImportExportFileFormat::IFC);
  EXPECT_EQ(log, "a.dwg DWG7 b.ifc IFC");

  Ref<SynchronizeWithCentralOptions> kept;
  application->add_DocumentSynchronizingWithCentral(
      [&](auto&, const Ref<DocumentSynchronizingWithCentralEventArgs>& args) {
        EXPECT_EQ(args->get_Location(), "central");
        EXPECT_EQ(args->get_Comments(), "why");
        kept = args->get_Options();
      });
  application->add_DocumentSynchronizedWithCentral(
      [&](auto&, auto& args) { EXPECT_EQ(args->get_Document(), document); });
  host.raise<eng::DocumentSynchronizingWithCentralEventArgs>(&d, "central", "why",
                                                             eng::PartitionsSTCOptions{.saveLocalFile = true});
  host.report<eng::DocumentSynchronizedWithCentralEventArgs>(&d, done);
  EXPECT_TRUE(kept->get_SaveLocalFile()) << "options outlive their event";
  EXPECT_FALSE(kept->get_CompactCentralFile());
}

static std::size_t allocations = 0;
// The throwing form goes through this one, so an allocation is counted once whichever of the two
// is used.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  ++allocations;
  // malloc may return null for zero bytes, which would be taken for a failure, so at least one
  // byte is asked for.
  return std::malloc(size ? size : 1);
}
void* operator new(std::size_t size) {
  if (void* memory = operator new(size, std::nothrow)) return memory;
  throw std::bad_alloc();
}
// Memory comes from malloc, so both forms of delete have to be replaced too and give it back with
// free.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

TEST_F(ModelEvents, AnEventThatNobodyHearsCostsNoAllocation) {
  eng::ADocument& d = document->native();
  // Only DocumentSaving has a listener, so the three events measured first go unheard, while the
  // last one is heard.
  document->add_DocumentSaving(says("saved"));
  // Long enough that a copy would have to allocate; made before the count is taken, as is the list
  // of views.
  const std::string longPath(200, 'x');
  const std::vector<ElementId> views(100);
  const std::size_t before = allocations;
  host.raise<eng::FileExportingEventArgs>(&d, longPath, ImportExportFileFormat::IFC);
  host.report<eng::DocumentSavedEventArgs>(&d, TarsilAPIEventStatus::Succeeded);
  host.report<eng::DocumentPrintedEventArgs>(&d, TarsilAPIEventStatus::Succeeded, views, views);
  EXPECT_EQ(allocations, before);
  host.raise<eng::DocumentSavingEventArgs>(&d);
  EXPECT_GT(allocations, before) << "or nothing was counted";
}
