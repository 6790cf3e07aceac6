/*
 * Tests the event tables from registration to the code that raising returns. Handlers append to a
 * log or count calls, which shows who ran, in what order and where a cancellation stopped the
 * round. Macro registrations and the status of finished events have tests of their own.
 */
#include "interface/DB/events/eventTable.h"
#include <gtest/gtest.h>
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB::Events;
using namespace Vantrel::Tarsil::Exceptions;

using EventTables = TestModel;

// An event needs no more than a class of its own; the journal text checked below takes the name
// "SheetPrinting" from it.
struct SheetPrintingEventArgs : PreDocEventArgs {
  using PreDocEventArgs::PreDocEventArgs;
};

TEST_F(EventTables, HostLibrariesRaiseEventsOfTheirOwn) {
  EventTable& table = EventTable::of(document->native());
  eng::TarsilEventArgs native;
  native.document = &document->native();
  native.rules = {0, 0, true, true};
  const auto args = New<SheetPrintingEventArgs>(native);
  const auto raised = [&] { return std::string(table.RaiseTarsilEvent(document, args).toString()); };
  EXPECT_EQ(raised(), "NotNeeded");
  EXPECT_THROW(EventTable::DisableEventsForUILess(), InvalidOperationException);
  host.showToUser = [](const std::string&) {};
  EXPECT_NO_THROW(EventTable::DisableEventsForUILess());

  std::string log;
  const auto says = [&](const char* text) { return EventTable::Handler([&log, text](auto&, auto&) { log += text; }); };
  // One handler object is registered twice, so its two entries compare equal. The other changes
  // the model before it throws, to show what becomes of that change.
  const EventTable::Handler twice = says("2"), throws = [&](auto&, auto&e) {
    EXPECT_EQ(e->documentForOperation(), document);
    changed([&] { level->set_Pinned(true); });
    throw 7;
  };
  const Type key = typeOf<SheetPrintingEventArgs>();
  for (const auto& handler : {twice, throws, twice}) table.registerEvent(key, handler);
  EventTable::of(host).registerEvent(key, says("application"));
  EXPECT_EQ(raised(), "Succeeded");
  // Both entries ran although the one between them threw, and the application's handler did not,
  // since raising on a document's table leaves the application's alone.
  EXPECT_EQ(log, "22");
  // The change made by the handler that threw has been undone.
  EXPECT_FALSE(level->get_Pinned());
  EXPECT_EQ(host.journal.back().find("An exception was thrown from a handler of SheetPrinting event."), 0u);

  // Removes the later of the two equal entries. The order is now "2", the one that throws, the one
  // that cancels, "late".
  table.unRegisterEvent(key, twice);
  table.registerEvent(key, [](auto&, auto& e) {
    // Allowed, as nothing is cancelled yet.
    e->set_Cancel(false);
    e->set_Cancel(true);
    e->set_Cancel(true);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { e->set_Cancel(false); }).get_Message(),
              "Event cannot be un-cancelled!");
  });
  table.registerEvent(key, says("late"));
  log.clear();
  EXPECT_EQ(raised(), "CancelledByUser");
  // The cancellation ends the round before "late" is reached.
  EXPECT_EQ(log, "2");
  EXPECT_STREQ(EventReturnCode{EventReturnCode::Code(7)}.toString(), "** UNKNOWN EVENT RETURN CODE **");
}

TEST_F(EventTables, WhatMacrosRegisterIsTakenBackTogether) {
  eng::TarsilEventArgs native;
  native.rules = {0, 0, true, true};
  const auto args = New<SheetPrintingEventArgs>(native);
  const Type key = typeOf<SheetPrintingEventArgs>();
  int heard = 0;
  const EventTable::Handler hear = [&](auto&, auto&) { ++heard; };
  EventTable &application = EventTable::of(host), &model = EventTable::of(document->native());
  model.registerEvent(key, hear);
  MacroEventInfo::List macro;
  MacroEventInfo::MarkMacroCodeExecuting(macro);
  application.registerEvent(key, hear);
  model.registerEvent(key, hear);
  EXPECT_TRUE(MacroEventInfo::IsMacroCodeExecuting());
  MacroEventInfo::MarkMacroCodeNotExecuting();
  const auto raise = [&] {
    heard = 0;
    application.RaiseTarsilEvent(document, args);
    model.RaiseTarsilEvent(document, args);
    return heard;
  };
  // One handler at the application and two at the document, of which the first was there before
  // the macro.
  EXPECT_EQ(raise(), 3);
  ASSERT_EQ(macro.size(), 2u);
  // The first record is the application's, so the document's two handlers remain.
  macro[0]->Dispose();
  EXPECT_EQ(raise(), 2);
  macro.clear();
  EXPECT_EQ(raise(), 1) << "the one from before stays";
}

TEST_F(EventTables, PostEventsTellHowItEnded) {
  for (const auto& [status, expected] :
       {std::pair{0, EventStatus::Succeeded}, {84, EventStatus::Cancelled}, {5, EventStatus::Failed}}) {
    eng::TarsilEventArgs native;
    native.before = false;
    native.status = status;
    // The rules are left at their defaults, under which set_Cancel(true) is refused.
    const auto args = New<PostEventArgs>(native);
    EXPECT_EQ(args->get_Status(), expected);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { args->set_Cancel(true); }).get_Message(),
              "Event cannot be cancelled!");
  }
}
