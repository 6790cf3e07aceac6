#include "engine/document/names.h"
#include <gtest/gtest.h>

using namespace Vantrel::Engine;

TEST(Names, BlanksOfEveryScriptAreTrimmed) {
  EXPECT_EQ(trimmed(" \t a b\u00A0\u3000 \n"), "a b");
  EXPECT_EQ(trimmed("\u3000\u3000"), "");
  EXPECT_EQ(trimmed("\u00e0"), "\u00e0") << "its last byte is that of a blank";
}

TEST(Names, WhatIsNoName) {
  const auto refusal = [](const char* name) -> std::string {
    try {
      validateNameString(name, "typeName");
    } catch (const ArgumentException& x) { return x.get_Message(); }
    return "";
  };
  EXPECT_EQ(refusal("Basic wall"), "");
  EXPECT_EQ(refusal(" "), "The value cannot be empty.\nParameter name: typeName");
  for (const char* name : {"a\\", ":", "{", "}", "[", "]", "|", ";", "<", ">", "?", "`", "~b"})
    EXPECT_EQ(refusal(name),
              "The name cannot contain these prohibited chars-\"\\ : { } [ ] | ; < > ? ` ~\".\n"
              "Parameter name: typeName")
        << name;
}
