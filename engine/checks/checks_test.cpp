/*
 * Commits transactions on a model with three small element classes and reads from one shared
 * string which checks ran. Watched brings one check, Finer replaces it with its own, and Other
 * inherits that of Watched. The string is cleared before each transaction, so a letter seen twice
 * would mean a check that ran twice.
 */
#include "engine/elements/addClasses.h"
#include "engine/testing/testModel.h"

using namespace Vantrel::Engine;

namespace {

std::string looked;  // a letter for each check that ran

struct Watched : ElementClass<Watched, Element> {
  FIELD(int, value);
  std::span<const Check> getChecks() const override {
    static constexpr Check all[]{[](ADocument&) { looked += 'w'; }};
    return all;
  }
};
struct Finer : ElementClass<Finer, Watched> {
  std::span<const Check> getChecks() const override {
    static constexpr Check all[]{[](ADocument&) { looked += 'f'; }};
    return all;
  }
};
struct Other : ElementClass<Other, Watched> {};

// Each check runs once, however many classes share it, and only when one of them has changed.
TEST_F(Model, ElementsNameTheirOwnChecks) {
  if (!descriptorOf<Watched>) addClasses<Watched, Finer, Other>();
  const auto after = [&](auto change) {
    looked.clear();
    Transaction t(document, "change");
    t.start();
    change();
    t.commit();
    return looked;
  };
  ElementId other;
  EXPECT_EQ(after([&] { other = document.add<Other>()->id(); }), "w");
  // Other and Watched share one check, so two changed classes still give a single w.
  EXPECT_EQ(after([&] { document.add<Finer>(), document.add<Watched>(), document.edit(at<Other>(other))->value = 1; }),
            "wf");
  // A wall is none of these classes, so neither letter may appear.
  EXPECT_EQ(after([&] { wall(10); }), "");
  EXPECT_EQ(after([&] { document.edit(at<Other>(other))->value = 2; }), "w");
  EXPECT_EQ(after([&] { document.edit(at<Other>(other))->value = 3; }), "w") << "as the time before";
  EXPECT_EQ(after([] {}), "");
}

}  // namespace
