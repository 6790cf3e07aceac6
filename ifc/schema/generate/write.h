// C++ as text.
#pragma once
#include <sstream>
#include "ifc/schema/generate/schema.h"

// Prints a pattern in which every $ stands for the next value.
template<class... Values> void print(std::ostream& out, std::string_view pattern, const Values&... values) {
  const auto one = [&](const auto& value) {
    const auto at = pattern.find('$');
    out << pattern.substr(0, at) << value;
    pattern.remove_prefix(at + 1);
  };
  (one(values), ...);
  out << pattern;
}

template<class... Values> string text(std::string_view pattern, const Values&... values) {
  std::ostringstream out;
  print(out, pattern, values...);
  return out.str();
}

// A list behind an opening bracket, in lines of at most 120 characters that begin below its first item.
string wrapped(string opening, const vector<string>& items, const string& closing);
string upper(string s);
std::ostream& operator<<(std::ostream& out, const Size& z);

// --- the files

void tables(const Schema& s, std::ostream& out);
void ranges(const Schema& s, std::ostream& out);       // for code that asks for an entity without the typed classes
void descriptors(const Schema& s, std::ostream& out);  // the tables under the published numbers, as lists of pointers
void types(const Schema& s, std::ostream& out);
void handles(const Schema& s, std::ostream& header, std::ostream& source);
void selects(const Schema& s, std::ostream& header, std::ostream& source);
void creation(const Schema& s, std::ostream& header, std::ostream& source);
void copies(const Schema& s, std::ostream& out);  // for the tests: see copying.h
