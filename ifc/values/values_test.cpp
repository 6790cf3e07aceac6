/*
 * Pins down how single values, texts, aggregates, their iterators and selects behave at the edges:
 * unset, empty, out of range and converted from one another. Within a test the checks build on
 * each other, since lists and iterators are changed step by step and the expected contents follow
 * from all steps before. Much of it comes back to one rule: what a getter answers does not tell
 * whether there is a value, HasValue does.
 */
#include "ifc/values/values.h"
#include <gtest/gtest.h>
#include "ifc/selects.h"

namespace {

TEST(Values, BeginUnsetAndCompareInThreeWays) {
  EXPECT_FALSE(IfcLengthMeasure().HasValue());
  EXPECT_EQ(IfcLengthMeasure().GetValue(), DBL_MAX);
  EXPECT_EQ(IfcReal().IsEqual({}), IfcUnknown);
  // Compared as numbers, not as bits, in which the two zeros differ.
  EXPECT_EQ(IfcReal(0.0).IsEqual(-0.0), IfcTrue);
  // Unset is carried over by the conversion; the 2147483647 that an unset integer answers does not
  // become a real.
  EXPECT_EQ(IfcReal(IfcInt()).HasValue(), false);
  EXPECT_EQ(IfcLengthMeasure(3).GetValue(), 3.0);

  // An unset integer answers the same number that the set one in the next line holds, so the state
  // has to be kept beside the number.
  EXPECT_EQ(IfcInt().GetValue(), 2147483647);
  EXPECT_TRUE(IfcInt(2147483647).HasValue());  // a date in January 2038
  EXPECT_EQ(IfcInt(5).IsEqual(6), IfcFalse);

  EXPECT_EQ(IfcNumber(3).IsEqual(3.0), IfcTrue);
  EXPECT_EQ(IfcNumber(3).IsEqual(3.5), IfcFalse);
  EXPECT_TRUE(IfcNumber(3.0).IsReal() && !IfcNumber(3).IsReal() && !IfcNumber().IsReal());
  // Cut towards zero; rounding would give -3.
  EXPECT_EQ(IfcNumber(-2.9).GetInt().GetValue(), -2);
  EXPECT_EQ(IfcNumber(3000000000).GetIntValue(), 3000000000);  // kept as a real
  // Too large for an integer of any width, unlike the 3000000000 above, which comes back whole.
  EXPECT_EQ(IfcNumber(1e300).GetIntValue(), INT32_MIN);
  EXPECT_EQ(IfcNumber().GetIntValue(), 0);
  EXPECT_FALSE(IfcNumber().GetInt().HasValue() || IfcNumber().GetReal().HasValue() || IfcNumber(IfcInt()).HasValue());

  EXPECT_EQ(IfcBool().GetValue(), IfcFalse);
  EXPECT_EQ(IfcLogic().GetValue(), IfcUnknown);
  EXPECT_EQ(IfcBool(IfcInt(5)).GetValue(), IfcTrue);
  EXPECT_FALSE(IfcBool(IfcInt()).HasValue());
  EXPECT_EQ(IfcLogic(IfcUnknown).IsEqual(IfcUnknown), IfcTrue);  // both are known to be unknown
  EXPECT_EQ(IfcBoolean(IfcUnknown).GetValue(), IfcUnknown);
  // The boolean is unset but answers IfcFalse, and the logic takes over that answer, not
  // IfcUnknown.
  EXPECT_EQ(IfcLogic(IfcBool()).GetValue(), IfcFalse);

  EXPECT_EQ(IfcWallTypeEnum().GetValue(), IfcWallTypeEnum::STANDARD);  // ask HasValue first
  EXPECT_EQ(IfcWallTypeEnum().IsEqual({}), IfcUnknown);
  EXPECT_EQ(IfcWallTypeEnum(IfcWallTypeEnum::SHEAR).IsEqual(IfcWallTypeEnum::SHEAR), IfcTrue);
}

TEST(Values, AreNotMadeOfOthersByAccident) {
  // In the language a pointer turns into bool by itself, so without a constraint a text would
  // become a true boolean. The checks are made when this is compiled.
  static_assert(!std::constructible_from<IfcBoolean, const char*> && !std::constructible_from<IfcLogical, const char*>);
  static_assert(!std::constructible_from<IfcInt, double> && !std::convertible_to<double, IfcInt>);
  static_assert(std::convertible_to<bool, IfcBoolean> && std::convertible_to<int, IfcInt>);
}

TEST(Values, TextsAreUtf8) {
  EXPECT_FALSE(IfcLabel().HasValue());
  // A null pointer gives an empty text that is set; unset is what comes from no argument at all.
  EXPECT_TRUE(IfcLabel(static_cast<const char*>(nullptr)).HasValue());
  EXPECT_STREQ(IfcLabel().GetText(), "");
  EXPECT_EQ(IfcLabel("a").IsEqual(IfcLabel("A")), IfcFalse);
  EXPECT_EQ(IfcLabel("").IsEqual(IfcLabel()), IfcUnknown);

  // Both characters end in the byte 2D, so a comparison of low bytes alone would take them for
  // equal.
  const IfcLabel cjk(U"\u4E2D"), other(U"\u4F2D");
  EXPECT_STREQ(cjk.GetText(), "中");
  EXPECT_EQ(cjk.IsEqual(other), IfcFalse);
  IfcLabel utf8;
  // The same object takes texts with characters of one, two, three and four bytes, so nothing of
  // an earlier one may remain.
  for (const char* text : {"", "a", "café", "中文", "😀 and 中"}) {
    utf8 = text;
    EXPECT_STREQ(utf8.GetText(), text);
  }
  EXPECT_EQ(IfcLabel(u8"中").IsEqual(cjk), IfcTrue);
  // The pair C3 A9 is a valid é and stays. The single E9 and C3 are not valid and become the
  // characters with these numbers, é and Ã.
  utf8 = "\xE9t\xC3\xA9 \xC3";  // not all of it is UTF-8
  EXPECT_STREQ(utf8.GetText(), "été Ã");
  EXPECT_STREQ(IfcLabel(U"caf\u00E9").GetText(), "café");
  EXPECT_EQ(IfcLabel("caf\xE9").IsEqual(IfcLabel(U"caf\u00E9")), IfcTrue);

  IfcBinary bits("101");
  bits.SetBit(1, true);
  EXPECT_STREQ(bits.GetText(), "111");
  // Bit 5 needs six characters, so "111" first becomes "000111" and then "100111".
  bits.SetBit(5, true);
  EXPECT_STREQ(bits.GetText(), "100111");
  // Bit 9 lies beyond the six and reads as not set, without making the text longer.
  EXPECT_TRUE(bits.GetBit(0) && !bits.GetBit(3) && !bits.GetBit(9));
  bits.SetLength(2);
  EXPECT_STREQ(bits.GetText(), "11");
}

TEST(Values, AggregatesAreValuesOfTheirOwn) {
  IfcList<IfcLabel> names;
  EXPECT_FALSE(names.HasValue());
  EXPECT_EQ(names.IsEqual({}), IfcUnknown);
  IfcList<IfcLabel> empty;
  empty.SetEmpty();
  EXPECT_TRUE(empty.HasValue() && empty.IsEmpty());
  EXPECT_EQ(empty.IsEqual(empty), IfcTrue);
  EXPECT_EQ(names.IsEqual(empty), IfcUnknown);

  names.Add("b");
  names.AddHead("a");
  // A copy from the time when the list is a, b; the changes that follow must not reach it.
  const IfcList<IfcLabel> kept = names;
  names.InsertAfter("c", 1);
  names.AddListTail(kept);
  std::string all;
  for (const IfcLabel& name : names) all += name.GetText();
  EXPECT_EQ(all, "abcab");
  EXPECT_EQ(kept.GetCount(), 2u);
  // From a, b, c, a, b this takes the c and the next line the last b. Index 9 then removes
  // nothing, so three are left.
  EXPECT_STREQ(names.RemoveAt(2).GetText(), "c");
  EXPECT_STREQ(names.RemoveTail().GetText(), "b");
  EXPECT_FALSE(names.RemoveAt(9).HasValue());
  EXPECT_FALSE(names[9].HasValue() || IfcList<IfcLabel>().GetTail().HasValue() || empty.GetFirst().HasValue());
  EXPECT_EQ(names.GetCount(), 3u);
  // The element handed in comes from the list that grows, whose storage may move while it is
  // inserted.
  names.InsertBefore(names.GetFirst(), 0);
  EXPECT_STREQ(names[1].GetText(), "a");

  IfcList<IfcLabel> moved = std::move(names);
  EXPECT_EQ(moved.GetCount(), 4u);
  names.Add("again");  // NOLINT: what was moved from is unset, and can be used
  EXPECT_EQ(names.GetCount(), 1u);

  const IfcList<IfcReal> one{1, 2}, two{1, 3}, unknown{IfcReal()}, shorter{1};
  EXPECT_EQ(one.IsEqual(one), IfcTrue);
  EXPECT_EQ(one.IsEqual(two), IfcFalse);
  EXPECT_EQ(one.IsEqual(shorter), IfcFalse);
  // An element without a value makes even the comparison of a list with itself unknown.
  EXPECT_EQ(unknown.IsEqual(unknown), IfcUnknown);
}

TEST(Values, IteratorsSeeTheElementsOfTheirStart) {
  IfcSet<IfcReal> values{1, 2, 1};
  int steps = 0;
  // Each step adds to the set that is walked, yet the walk ends after the three elements it began
  // with. The set holds 6 then: equal elements are not weeded out.
  for (IfcItSet<IfcReal> i(values); i.More(); i.Next(), ++steps) values.Add(i.GetValue());
  EXPECT_EQ(steps, 3);
  EXPECT_EQ(values.GetCount(), 6u);

  IfcItBag<IfcReal> i(values);
  // The set is now 1, 2, 1, 1, 2, 1, so 2 stands at 1 and 4.
  EXPECT_TRUE(i.Find(2) && i.GetIndex() == 1);
  EXPECT_TRUE(i.FindNext(2) && i.GetIndex() == 4);
  EXPECT_TRUE(i.FindPrev(2) && i.GetIndex() == 1);
  // A search that fails leaves the iterator at no element, and from there neither FindNext nor
  // Next finds a way back; Last does.
  EXPECT_FALSE(i.FindPrev(2));
  EXPECT_FALSE(i.IsValid() || i.GetValue().HasValue() || i.FindNext(1));
  i.Next();
  EXPECT_FALSE(i.More());
  i.Last();
  EXPECT_TRUE(i.IsEqualElem(1));

  IfcItList<IfcReal> nothing{IfcList<IfcReal>()};
  EXPECT_FALSE(nothing.More() || nothing.Last() || nothing.Prev() || nothing.Remove().HasValue());
}

TEST(Values, IteratorsChangeWhatTheyWalk) {
  const IfcList<IfcReal> values{1, 2, 3};
  IfcItList<IfcReal> i(values);
  const auto expect = [&](const IfcList<IfcReal>& all, const IfcReal& here) {
    EXPECT_EQ(i.GetAggregate().IsEqual(all), IfcTrue);
    EXPECT_EQ(i.GetValue().GetValue(), here.GetValue());
  };
  // After a removal the iterator stands on the element that moved up, here 2.
  EXPECT_EQ(i.Remove().GetValue(), 1);
  expect({2, 3}, 2);
  // Inserting on either side does not move the iterator away from 2, though its index changes.
  i.InsertBefore(4);
  i.InsertAfter(5);
  expect({4, 2, 5, 3}, 2);
  EXPECT_TRUE(i.Last());
  // Nothing follows the last element, so its removal puts the iterator on the new last one, 5.
  EXPECT_EQ(i.Remove().GetValue(), 3);
  expect({4, 2, 5}, 5);
  // Now it stands past the end. From there InsertBefore adds at the very front and InsertAfter at
  // the very end, and it still has no value.
  EXPECT_FALSE(i.Next());
  i.InsertBefore(6);
  i.InsertAfter(7);
  expect({6, 4, 2, 5, 7}, {});
  // The list it was made from still is 1, 2, 3: the iterator changed an aggregate of its own.
  i.AttachAt(values, 1);
  expect({1, 2, 3}, 2);
  i.AttachAt(values, 7);
  expect({1, 2, 3}, {});
}

TEST(Values, SelectsAnswerOnlyWhatTheyAre) {
  const IfcSimpleValue integer = IfcInteger(5), real = IfcReal(5.0);
  EXPECT_EQ(integer.IsEqual(real), IfcFalse);  // the types differ
  EXPECT_EQ(real.IsEqual(IfcReal(5.0)), IfcTrue);
  // The select has a value, a real that is itself unset, so the unknown comes from comparing the
  // reals.
  EXPECT_EQ(IfcSimpleValue(IfcReal()).IsEqual(IfcReal()), IfcUnknown);
  EXPECT_EQ(IfcSimpleValue().IsEqual(real), IfcUnknown);
  EXPECT_TRUE(integer.IsIfcInteger() && !integer.IsIfcReal() && !integer.GetIfcReal().HasValue());
  EXPECT_EQ(integer.GetType(), 653);

  IfcValue value = IfcLabel("a");
  const IfcValue kept = value;
  value = IfcComplexNumber{1.0, 2.0};
  EXPECT_EQ(value.GetIfcComplexNumber()[1].GetValue(), 2);
  EXPECT_STREQ(kept.GetIfcLabel().GetText(), "a");
  EXPECT_FALSE(value.IsIfcLabel());
  EXPECT_EQ(value.IsEqual(IfcComplexNumber{1.0, 2.0}), IfcTrue);

  const IfcActorSelect nobody = IfcPerson_Hnd();  // something was chosen, though it is nothing
  EXPECT_TRUE(nobody.HasValue() && !nobody.IsIfcPerson() && !nobody.AsIfcPerson().HasValue());
  EXPECT_EQ(IfcPresentationStyleSelect(IfcNullStyle(IfcNullStyle::NULL_)).GetIfcNullStyle().GetValue(),
            IfcNullStyle::NULL_);
}

}  // namespace
