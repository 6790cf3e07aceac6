// A model that two people work on, for tests. One program plays both: whoever acts says so first.
#pragma once
#include <unistd.h>
#include <filesystem>
#include "engine/application/ApplicationOptions.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/testing/testModel.h"
#include "engine/worksharing/CentralFile.h"
#include "engine/worksharing/LocalCopy.h"

namespace Vantrel::Engine {

// Both documents are open in one application, so the user name is a single shared setting. The
// helpers sync and change set it by the document they get; anything called directly needs as
// before it.
struct Worksharing : Model {
  // The process number keeps test programs that run at the same time out of each other's folder.
  const std::filesystem::path folder = testing::TempDir() + "shared-" + std::to_string(getpid());
  const std::string central = folder / "central.tarsil";
  ElementId high, low;
  ADocument* anna = &document;
  ADocument* ben = nullptr;

  void SetUp() override {
    Model::SetUp();
    std::filesystem::create_directory(folder);
    // The walls come before sharing, so that the central file, and with it the copy that ben
    // opens, has them under the same ids.
    change(*anna, [&] {
      high = wall(10);
      low = wall(20);
    });
    as("anna");
    ASSERT_EQ(share(*anna, central), Err::None);
    as("ben");
    ben = &application.openDocument(central);
  }
  void TearDown() override { std::filesystem::remove_all(folder); }
  void as(const char* user) { application.service<ApplicationOptions>().userName = user; }
  // Returns what the synchronisation reports as lost. The flag decides both about giving back
  // borrowed elements and about compacting the central file.
  std::vector<ElementId> sync(ADocument& d, bool relinquish = true) {
    as(&d == anna ? "anna" : "ben");
    PartitionsSTCOptions options;
    options.relinquishBorrowedElements = options.compactCentralFile = relinquish;
    const Synchronised done = synchronize(d, options);
    EXPECT_EQ(done.err, Err::None);
    return done.lost;
  }
  void change(ADocument& d, auto f) {
    as(&d == anna ? "anna" : "ben");
    Transaction t(d, "change");
    t.start();
    f();
    // ASSERT leaves only this function, which must return void for it. The caller goes on after a
    // failure.
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  }
  void setHeight(ADocument& d, ElementId id, double height) {
    change(d, [&] { d.edit(d.at<VWall>(id))->height = height; });
  }
  double heightIn(ADocument& d, ElementId id) { return d.at<VWall>(id).height; }
  ElementId newLevel(ADocument& d, const std::string& name = {}) {
    ElementId id;
    // The id leaves through the capture, since change returns nothing.
    change(d, [&] {
      const auto made = d.add<Level>();
      made->name = name;
      id = made->id();
    });
    return id;
  }
  // All but what each keeps for himself.
  static std::string sharedPart(const ADocument& d) {
    // Unlike picture, it writes stored fields only, so the copies of both people can be compared
    // after a sync.
    Writer w;
    d.elements().each([&](const Element& e) {
      if (isPersonal(e)) return;
      w.put(e.id());
      for (const Field& f : e.getRuntimeClass().fields) f.type->write(f.of(e), w);
    });
    return w.bytes();
  }
};

}  // namespace Vantrel::Engine
