/*
 * Holds isUtf8 to characters of one to four bytes, and to stray, cut, overlong, surrogate and too
 * large ones; a failure prints the text or its index.
 */
#include "foundation/utf8.h"
#include <gtest/gtest.h>

using Vantrel::isUtf8;

TEST(Utf8, KnowsTextsFromOtherBytes) {
  for (const char* text :
       {"", "plain letters, more than eight", "Stra\303\237e", "\xe2\x82\xac", "\xf0\x9f\x8f\xa0", "\xf4\x8f\xbf\xbf"})
    EXPECT_TRUE(isUtf8(text)) << text;
  const char* others[] = {"Stra\337e",    "more than eight \xc3", "\x80",         "\xc0\xaf",        "\xe0\x80\x80",
                          "\xed\xa0\x80", "\xf4\x90\x80\x80",     "\xe2\x82 and", "\xf0\x8f\x8f\x80"};
  for (const char* other : others) EXPECT_FALSE(isUtf8(other)) << &other - others;
}
