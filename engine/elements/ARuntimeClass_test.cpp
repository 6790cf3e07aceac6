/*
 * Creates elements of each class that has a prototype, changes one field at a time through its
 * type's get and set, and expects differences and swapFields to report the bit of that field and
 * no other.
 */
#include "engine/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

namespace {

// Any other value of the same kind.
ParameterValue otherThan(const ParameterValue& value) {
  // 0 becomes 1 and any other number becomes 0, so 7 gives 0.
  if (const auto* choice = std::get_if<int>(&value)) return *choice == 0 ? 1 : 0;
  if (const auto* number = std::get_if<double>(&value)) return *number + 1;
  if (const auto* text = std::get_if<std::string>(&value)) return *text + "x";
  if (const auto* id = std::get_if<ElementId>(&value)) return ElementId(id->get_IntegerValue() + 1);
  return {};
}

// Undo, links and regeneration follow from that.
TEST_F(Model, EachClassKnowsInWhichFieldTwoElementsDiffer) {
  int tried = 0;
  for (const auto& c : ARuntimeClass::all()) {
    if (!c->prototype) continue;
    const Owner<Element> one = c->create();
    EXPECT_EQ(c->differences(*one, *c->create()), 0u) << c->name;
    for (const Field& f : c->fields) {
      const Owner<Element> other = c->create();
      try {
        const ParameterValue value = otherThan(f.type->get(f.of(*other)));
        // A kind that otherThan cannot vary comes back as the empty first alternative, so there is
        // nothing to compare.
        if (value.index() == 0) continue;
        f.type->set(f.of(*other), value);
      } catch (const ArgumentException&) { continue; }  // there is no such choice
      EXPECT_EQ(c->differences(*one, *other), f.bit) << c->name << "::" << f.name;
      EXPECT_EQ(c->swapFields(*one, *other), f.bit) << c->name << "::" << f.name;
      EXPECT_EQ(c->differences(*other, *c->create()), 0u) << c->name << "::" << f.name;
      // Swapping back makes one fresh again, which the next field relies on.
      EXPECT_EQ(c->swapFields(*one, *other), f.bit) << c->name << "::" << f.name;
      ++tried;
    }
  }
  // Without this, the test would also pass if nearly all fields were skipped.
  EXPECT_GT(tried, 1000);
}

}  // namespace
