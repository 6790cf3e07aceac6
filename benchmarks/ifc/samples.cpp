/*
 * Builds a large STEP file out of small ones and renders such a file as JSON. For the first, the
 * records of each sample are cut into pieces of text between their "#n" numbers, and all pieces
 * are written round after round, with a base added to the numbers so that no two rounds share one.
 * For the second, a reader goes once through the records behind "DATA;", descends into nested
 * lists by recursion and writes out record by record. Both step over shifted characters in the
 * same way, so that a quote among them does not end a text.
 */
#include "benchmarks/ifc/samples.h"
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string_view>
#include <unordered_map>

namespace {

std::string readAll(const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// \S\' in a text is a character, and not its end.
bool isShifted(const char* p) { return p[0] == '\\' && p[1] == 'S' && p[2] == '\\'; }

struct Piece {  // text, then "#number" unless it is 0
  std::string text;
  unsigned number;
};

// Calls f with the place of every "#n" outside of texts, the place behind it, and n.
template<class F> void eachNumber(std::string_view text, F f) {
  bool quoted = false;
  for (std::size_t at = 0; at < text.size(); ++at) {
    // Steps over the three signs and the character that they shift, so that the quote in \S\' is
    // not seen below.
    if (quoted && isShifted(&text[at])) at += 4;
    // A doubled quote inside a text switches twice and so changes nothing.
    if (text[at] == '\'') quoted = !quoted;
    if (quoted || text[at] != '#' || !std::isdigit(text[at + 1])) continue;
    char* end;
    const auto n = unsigned(std::strtoul(&text[at + 1], &end, 10));
    const auto behind = std::size_t(end - text.data());
    f(at, behind, n);
    at = behind - 1;
  }
}

// The records of a file in pieces between their numbers, which begin at next.
void cut(const std::string& file, unsigned& next, std::vector<Piece>& pieces) {
  const std::size_t begin = file.find("DATA;") + 5, end = file.rfind("ENDSEC;");
  const std::string text = file.substr(begin, end - begin);
  // Two passes: references can come before the record they mean, so all new numbers are given out
  // first. A number counts as defined when '=' follows; if next is 1, records #10 and #25 become 1
  // and 2.
  std::unordered_map<unsigned, unsigned> numbers;
  eachNumber(text, [&](std::size_t, std::size_t behind, unsigned n) {
    behind = text.find_first_not_of(' ', behind);
    if (text[behind] == '=' && numbers.emplace(n, next).second) ++next;
  });
  std::size_t done = 0;
  eachNumber(text, [&](std::size_t at, std::size_t behind, unsigned n) {
    const auto known = numbers.find(n);
    // References to records that the sample lacks go to 1, the first record, so none points
    // nowhere.
    pieces.push_back({text.substr(done, at - done), known == numbers.end() ? 1 : known->second});
    done = behind;
  });
  pieces.push_back({text.substr(done), 0});
}

class Json {
  void blanks() {
    for (; std::isspace(static_cast<unsigned char>(*p_)) || (p_[0] == '/' && p_[1] == '*'); ++p_)
      if (*p_ == '/') {
        while (p_[0] != '*' || p_[1] != '/') ++p_;
        ++p_;
      }
  }
  // The sign may be missing, as before the first value of a list.
  void skip(char c) {
    blanks();
    p_ += *p_ == c;
    blanks();
  }
  std::string_view word() {
    const char* const first = p_;
    while (std::isalnum(static_cast<unsigned char>(*p_)) || *p_ == '_') ++p_;
    return {first, p_};
  }
  void list() {  // up to and with ")"
    for (bool first = true; blanks(), *p_ != ')' && *p_; first = false) {
      if (!first) text_ += ',';
      skip(',');
      value();
    }
    ++p_;
  }
  void value() {
    switch (*p_) {
      case '(':
        ++p_;
        text_ += '[';
        list();
        text_ += ']';
        return;
      case '$':
      case '*':
        ++p_;
        text_ += "null";
        return;
      case '#':
        ++p_;
        text_.append("\"#").append(word()).append("\"");
        return;
      case '.':
        ++p_;
        text_.append("\"").append(word()).append("\"");
        ++p_;
        return;
      case '\'':
        return string();
      default:
        if (!std::isalpha(static_cast<unsigned char>(*p_))) return number();
        // A typed value becomes an object with one member: IFCLABEL('x') gives {"IFCLABEL":"x"}.
        text_.append("{\"").append(word()).append("\":");
        skip('(');
        list();
        text_ += '}';
    }
  }
  void string() {
    text_ += '"';
    for (++p_; *p_; ++p_) {
      if (isShifted(p_)) p_ += 3;
      else if (*p_ == '\'' && *++p_ != '\'') break;
      if (*p_ == '"' || *p_ == '\\') text_ += '\\';
      if (*p_ >= ' ' && *p_ < 127) text_ += *p_;
    }
    text_ += '"';
  }
  void number() {
    p_ += *p_ == '+';
    // Without this, a sign that starts no value would not be consumed and list() would never end.
    if (!std::isalnum(static_cast<unsigned char>(*p_)) && *p_ != '-' && *p_ != '.')
      throw std::runtime_error("no value");
    for (; std::isalnum(static_cast<unsigned char>(*p_)) || *p_ == '.' || *p_ == '-' || *p_ == '+'; ++p_) {
      text_ += *p_;
      // JSON wants a digit behind the point: 3. becomes 3.0 and 1.E5 becomes 1.0E5.
      if (*p_ == '.' && !std::isdigit(static_cast<unsigned char>(p_[1]))) text_ += '0';
    }
  }

  const char* p_;
  std::string text_;  // of a record
public:
  explicit Json(const char* records) : p_(records) {}

  void render(std::FILE* out) {
    std::fputs("[\n", out);
    // Ends at the first thing that is no record, such as ENDSEC. #1=IFCX(2.); comes out as
    // [1,"IFCX",[2.0]].
    for (const char* separator = ""; blanks(), *p_ == '#'; separator = ",\n") {
      ++p_;
      text_.assign(separator).append("[").append(word()).append(",\"");
      skip('=');
      text_.append(word()).append("\",[");
      skip('(');
      list();
      text_ += "]]";
      skip(';');
      std::fwrite(text_.data(), 1, text_.size(), out);
    }
    std::fputs("]\n", out);
  }
};

}  // namespace

void repeat(const std::vector<std::string>& samples, std::size_t bytes, const std::string& target) {
  std::vector<Piece> pieces;
  unsigned next = 1;
  for (const std::string& sample : samples) cut(readAll(sample), next, pieces);
  std::FILE* const out = std::fopen(target.c_str(), "w");
  std::fputs(
      "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\n"
      "FILE_NAME('','2024-01-01T00:00:00',(''),(''),'','','');\n"
      "FILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;",
      out);
  std::size_t written = 0;
  // next - 1 is the count of records in a round: with three, #2 becomes 2, 5, 8 and so on. Rounds
  // are written whole, so the file can end somewhat beyond bytes.
  for (unsigned base = 0; written < bytes; base += next - 1)
    for (const Piece& p : pieces) {
      written += std::fwrite(p.text.data(), 1, p.text.size(), out);
      if (p.number) written += std::fprintf(out, "#%u", p.number + base);
    }
  std::fputs("ENDSEC;\nEND-ISO-10303-21;\n", out);
  std::fclose(out);
}

void renderAsJson(const std::string& file, const std::string& target) {
  const std::string text = readAll(file);
  std::FILE* const out = std::fopen(target.c_str(), "w");
  Json(text.c_str() + text.find("DATA;") + 5).render(out);
  std::fclose(out);
}
