/*
 * Tests the colour word with its two refusals, and the reading of a GUID from a list of
 * hexadecimal numbers. Refusals are compared as one string built by refusal, so the reported
 * function name and the message are checked together.
 */
#include "interface/DB/styles/Color.h"
#include <gtest/gtest.h>
#include "runtime/Exceptions.h"
#include "runtime/GuidEnum.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

static std::string refusal(auto f) {
  try {
    f();
  } catch (const ApplicationException& x) { return x.get_FunctionId().get_Function() + ": " + x.get_Message(); }
  return "nothing was thrown";
}

TEST(Color, AnyComponentMakesAnInvalidColourValid) {
  EXPECT_EQ(Color(1, 2, 3).getAColor(), 0x030201u);
  Color color(Color::none);
  EXPECT_FALSE(color.get_IsValid());
  EXPECT_EQ(refusal([&] { color.get_Red(); }),
            "Vantrel::Tarsil::DB::Color::Red::get: The color represents an invalid or uninitialized color.");
  // The two lower bytes of 0xFFFFFFFF survive this call, so red and green read 255 although nobody
  // set them.
  color.set_Blue(7);
  EXPECT_TRUE(color.get_IsValid());
  EXPECT_EQ(color.get_Red(), 255);
  EXPECT_EQ(color.get_Green(), 255);
  EXPECT_EQ(color.get_Blue(), 7);
  // Read-only stops the setters but not the getters, and the refused set_Green(0) must leave green
  // at 255.
  color.set_IsReadOnlyInternal(true);
  EXPECT_EQ(refusal([&] { color.set_Green(0); }), "Vantrel::Tarsil::DB::Color::Green::set: The color is read-only");
  EXPECT_EQ(color.get_Green(), 255);
}

struct RuleId : GuidEnum {
  explicit RuleId(const char* numbers) : GuidEnum(numbers) {}
};

TEST(GuidEnum, ReadsElevenNumbers) {
  // The single digit of 0xd has to come out padded, as 0d.
  EXPECT_EQ(RuleId("0xb8b7c1f0, 0x1c5d, 0x4a52, 0x9d, 0x55, 0x5d, 0xd, 0x7e, 0x1f, 0x2a, 0x3b").get_Guid().ToString(),
            "b8b7c1f0-1c5d-4a52-9d55-5d0d7e1f2a3b");
  // Among the wrong lists are one with too few numbers, one whose last number lacks 0x, and one
  // ending in 0x3bb, which is 955 and does not fit a byte.
  for (const char* wrong : {"", "0x1, 0x2", "0xb8b7c1f0, 0x1c5d, 0x4a52, 0x9d, 0x55, 0x5d, 0xd, 0x7e, 0x1f, 0x2a, 3b",
                            "0xb8b7c1f0, 0x1c5d, 0x4a52, 0x9d, 0x55, 0x5d, 0xd, 0x7e, 0x1f, 0x2a, 0x3bb"})
    EXPECT_THROW(RuleId{wrong}, ArgumentException) << wrong;
}
