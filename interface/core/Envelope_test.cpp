// Every member that reaches an engine object does so inside the envelope of Call.h, the one of a rarely used class too.
// So this reads the sources. What it cannot see, a member that leaves the envelope half-way, debug builds find when it
// runs.
#include <gtest/gtest.h>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

#include "sources.h"

struct SourceDefinition {
  int line;
  std::string member;  // empty: no member function
  std::string text;
};

static std::vector<SourceDefinition> definitionsIn(const std::string& path) {
  static const std::regex member(R"((\S.*?)?\b\w+(<\w+>)?::(~?\w+)\(.*)"), row("[A-Z_]+\\(.*");  // PROPERTY_OF(…)
  std::vector<SourceDefinition> all;
  std::ifstream in(path);
  std::string line;
  for (int number = 1, open = -1; std::getline(in, line); ++number) {
    if (open < 0) {  // between definitions, which begin at the left margin
      if (line.empty() || std::strchr(" }#/", line[0]) || line.starts_with("namespace") || line.starts_with("using") ||
          line.starts_with("class ") || std::regex_match(line, row))
        continue;
      std::smatch found;
      const bool isMember = !line.starts_with("static") && std::regex_match(line, found, member);
      all.push_back({number, isMember ? found[3].str() : "", ""});
      open = 0;
    }
    all.back().text += line + "\n";
    for (const char c : line) open += c == '{' ? 1 : c == '}' ? -1 : 0;
    if (open == 0 && all.back().text.find_first_of("{;") != std::string::npos) open = -1;
  }
  return all;
}

// Members that only other members call: these are inside already.
static std::set<std::string> hiddenMembersIn(const std::string& header) {
  static const std::regex declaration(R"(.*?\b(\w+)\(.*)");
  std::set<std::string> hidden, shown;
  std::ifstream in(header);
  bool isPublic = true;
  for (std::string line; std::getline(in, line);) {
    std::smatch found;
    if (line.starts_with("class ") || line.starts_with("private:") || line.starts_with("protected:")) isPublic = false;
    else if (line.starts_with("struct ") || line.starts_with("public:")) isPublic = true;
    else if (std::regex_match(line, found, declaration)) (isPublic ? shown : hidden).insert(found[1]);
  }
  for (const std::string& name : shown) hidden.erase(name);
  return hidden;
}

TEST(Envelope, HasEveryMember) {
  const std::regex accessor("native|owner|of|document"), reaches(R"(\b(native|engine|edit|documentOf)\()");
  const std::regex envelope(R"(\b(call|get|ref|parameter|set|change|make|subscribe|unsubscribe)\b\s*[<(]|\bARG\()");
  int members = 0;
  for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCES "/interface")) {
    const std::string path = file.path().string();
    const bool isPublic = std::isupper(file.path().filename().string()[0]) &&
                          path.find("/interface/core/") == path.npos;
    if (!path.ends_with(".cpp") || path.ends_with("_test.cpp") || !isPublic) continue;
    const std::vector<SourceDefinition> definitions = definitionsIn(path);
    const std::set<std::string> hidden = hiddenMembersIn(path.substr(0, path.size() - 3) + "h");
    for (const auto& [line, member, text] : definitions) {
      // A helper with an envelope of its own would report itself, unless an argument says who calls.
      const bool named = !member.empty() || text.find("Arg<") != text.npos || text.find("operator") != text.npos;
      EXPECT_TRUE(named || text.find(" call(") == text.npos) << path << ":" << line << ": hides the name of the member";
      if (member.empty() || hidden.count(member) || std::regex_match(member, accessor)) continue;
      ++members;
      EXPECT_TRUE(!std::regex_search(text, reaches) || std::regex_search(text, envelope))
          << path << ":" << line << ": " << member << " has no envelope, or calls a function that hides its name";
    }
  }
  EXPECT_GT(members, 100);
}
