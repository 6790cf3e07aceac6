#include "interface/core/Observer.h"
#include <gtest/gtest.h>
#include <unistd.h>
#include <filesystem>
#include "interface/core/testModel.h"
#include "interface/DB/Collections.h"
#include "interface/DB/Events.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using ObservedModel = TestModel;

TEST_F(ObservedModel, HandlersMayCancelThrowAndUnsubscribe) {
  const std::string path = testing::TempDir() + "interface-" + std::to_string(getpid()) + ".tarsil";
  std::string log;
  Ref<Events::DocumentSavingEventArgs> kept;
  using Handler = EventHandler<Events::DocumentSavingEventArgs>;
  const auto pin = [&](bool value) {
    Transaction t(document, "handler");
    t.Start();
    level->set_Pinned(value);
    t.Commit();
  };
  const Handler throws = [&](auto&, auto& args) {
    log += "1";
    kept = args;
    pin(true);
    throw 7;
  };
  Handler once;
  once = Handler([&](auto&, auto&) {
    log += "2";
    document->remove_DocumentSaving(once);
  });
  const Handler subscribes = [&](auto& sender, auto&) {
    EXPECT_EQ(host.activeAddIn()->vendorId, "TEST") << "a handler runs as the add-in that registered it";
    log += as<Document>(sender) == document ? "3" : "?";
    document->add_DocumentSaving(throws);
  };
  const Handler cancels = [&](auto&, auto& args) {
    log += "4";
    args->Cancel();
  };
  const Handler never = [&](auto&, auto&) { log += "5"; };
  const eng::AddIn addIn{"Tester", "0815", "TEST"};
  {
    const eng::AddInScope scope(host, &addIn);
    for (const Handler& h : {throws, once, subscribes, cancels, never}) document->add_DocumentSaving(h);
  }

  EXPECT_FALSE(document->SaveAs(path));
  EXPECT_EQ(log, "1234");
  EXPECT_FALSE(level->get_Pinned()) << "what a handler did before it threw is undone";
  EXPECT_EQ(host.journal.front(), "API registering event: Vantrel::Tarsil::DB::Document::DocumentSaving");
  EXPECT_EQ(host.journal[5].find("An exception was thrown from a handler of DocumentSaving event. The handler was "
                                 "registered by application Tester (0815). "),
            0u);
  EXPECT_THROW(kept->IsCancelled(), InvalidObjectException) << "arguments live as long as their event";
  document->remove_DocumentSaving(cancels);
  log.clear();
  EXPECT_TRUE(document->SaveAs(path));
  EXPECT_EQ(log, "135");
  EXPECT_EQ(application->OpenDocumentFile(path)->get_WallTypes()->get_Size(), 3);
  std::filesystem::remove(path);
}
