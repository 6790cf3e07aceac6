// What the tests of those who work on one model begin with: Anna and Ben, each with a copy of it.
#pragma once
#include "engine/application/ApplicationOptions.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/testing/testModel.h"

namespace Vantrel::Tarsil {

using namespace DB;

// The position is also the index into copies: 0 is anna, 1 is ben.
inline constexpr const char* kNames[]{"anna", "ben"};

// Call share() before anything that needs both copies. From then on let() decides whose document,
// level and user name the other members work with.
template<class Model> struct Colleagues : Model {
  using Model::application, Model::document, Model::host, Model::level;
  // The process id keeps test processes that run side by side from using the same file.
  const std::string central = testing::TempDir() + "colleagues-" + std::to_string(getpid()) + ".tarsil";
  Ref<Document> copies[2];

  ~Colleagues() override {
    // Removing a file that isn't there is no error, so this also works when share() was never
    // called.
    for (const char* end : {"", ".owners"}) std::filesystem::remove(central + end);
  }
  void share() {
    // No copy is stored yet, so this makes the current document Anna's, under her name, before it
    // is shared.
    let(0);
    ASSERT_EQ(eng::share(document->native(), central), eng::Err::None);
    copies[1] = application->OpenDocumentFile(String(central));
  }
  void let(int who) {
    host.template service<eng::ApplicationOptions>().userName = kNames[who];
    // The first time without a stored copy, the current document becomes his; later the stored one
    // is taken up again.
    if (copies[who]) document = copies[who];
    copies[who] = document;
    // Looked up again by id, since the old object belongs to the document just left.
    level = as<Level>(document->get_Element(level->get_Id()));
  }
  template<class F> auto changed(F f) { return Model::changed(f); }
  template<class F> void eachChanges(F f) {
    for (const int who : {0, 1}) {
      let(who);
      changed([&] { f(who); });
    }
  }
  void give(int who) {  // and keep nothing
    let(who);
    eng::PartitionsSTCOptions options;
    options.relinquishBorrowedElements = true;
    EXPECT_EQ(eng::synchronize(document->native(), options).err, eng::Err::None);
  }
  void synchronise() {
    // Anna needs a second turn, because her first one comes before Ben has given anything. She is
    // the current user afterwards.
    for (const int who : {0, 1, 0}) give(who);
  }
  int count(const eng::ARuntimeClass& c) const {
    int n = 0;
    document->native().elements().each(c, [&](const eng::Element&) { ++n; });
    return n;
  }
  bool wasTold(const char* what) const {
    return std::ranges::any_of(host.journal,
                               [&](const auto& line) { return std::string(line).find(what) != std::string::npos; });
  }
};

}  // namespace Vantrel::Tarsil
