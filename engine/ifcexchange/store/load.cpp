// Takes in an IFC file. Whoever wrote it: white space, comments and numbers in any order are nothing unusual.
#include <algorithm>
#include <fstream>
#include <unordered_map>
#include "engine/ifcexchange/store/IFCFileOwner.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

namespace {

class Scanner {
  std::string_view rest_;
  bool endsValue(std::size_t at) const { return at >= rest_.size() || rest_[at] == ',' || rest_[at] == ')'; }
public:
  explicit Scanner(std::string_view text) : rest_(text) {}
  bool atEnd() const { return rest_.empty(); }
  char next() const { return rest_.empty() ? '\0' : rest_[0]; }
  void skipSpace() {
    while (!rest_.empty())
      if (rest_[0] > '\0' && rest_[0] <= ' ') rest_.remove_prefix(1);
      else if (rest_.starts_with("/*")) rest_.remove_prefix(std::min(rest_.find("*/"), rest_.size() - 2) + 2);
      else return;
  }
  bool takes(std::string_view sign) {
    skipSpace();
    if (!rest_.starts_with(sign)) return false;
    rest_.remove_prefix(sign.size());
    return true;
  }
  std::string_view takeWord() {  // letters and digits
    skipSpace();
    const auto isPart = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    const auto end = std::ranges::find_if_not(rest_, isPart);
    const std::string_view word = rest_.substr(0, std::size_t(end - rest_.begin()));
    rest_.remove_prefix(word.size());
    return word;
  }
  // In its quotes, which are doubled within. After the sign for an accent some programs do not double them.
  std::string takeText() {
    std::string text(1, take());
    while (!rest_.empty()) {
      const char c = take();
      text += c;
      if (c != '\'') continue;
      const bool isDoubled = next() == '\'';
      const bool isAccent = text.ends_with("\\S\\'") && !(isDoubled && !endsValue(1));
      if (!isDoubled && !isAccent) return text;
      text += '\'';
      if (!isAccent) take();
    }
    return text + '\'';
  }
  char take() {
    const char c = rest_[0];
    rest_.remove_prefix(1);
    return c;
  }
  void skipRecord() {
    while (!rest_.empty())
      if (rest_[0] == '\'') takeText();
      else if (take() == ';') return;
  }
};

// The numbers in files may have any gaps: here they have none.
class Numbers {
  std::unordered_map<std::string_view, int> known_;
public:
  int of(std::string_view digits) { return known_.try_emplace(digits, int(known_.size()) + 1).first->second; }
  std::size_t count() const { return known_.size(); }
};

// Appends "(…)" as it is written here: without white space, and with a sign for each value. False: it does not end.
bool addValues(std::string& out, Scanner& from, std::size_t wanted, Numbers& numbers) {
  const std::size_t start = out.size();
  int depth = 0;
  std::size_t values = 1;
  for (from.skipSpace(); !from.atEnd(); from.skipSpace()) {
    const char c = from.next();
    const bool isEmpty = (c == ',' || c == ')') && (out.back() == ',' || (out.back() == '(' && c == ','));
    if (isEmpty) out += '$';
    if (c == ';') return false;
    if (c == '\'') out += from.takeText();
    else if (c == '#') {
      from.take();
      (out += '#') += std::to_string(numbers.of(from.takeWord()));
    } else {
      from.take();
      if (c == '(') ++depth;
      if (c == ',' && depth == 1) ++values;
      if (c == ')' && --depth == 0) {
        if (out.size() == start + 1) out += '$';
        for (; values < wanted; ++values) out += ",$";
        out += ')';
        return true;
      }
      out += c;
    }
  }
  return false;
}

}  // namespace

bool IFCFileOwner::load(const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  const std::string text{std::istreambuf_iterator<char>(in), {}};
  if (in.bad()) throw Tarsil::Exceptions::FileAccessException("The file " + path + " could not be read.");
  Scanner scanner(text);
  if (!scanner.takes("ISO-10303-21")) return false;
  bool isKnown = false;
  while (!scanner.atEnd() && !scanner.takes("DATA")) {
    if (scanner.takes("FILE_SCHEMA")) {
      while (!scanner.atEnd() && scanner.next() != ';')
        if (scanner.next() != '\'') scanner.take();
        else if (const std::string schema = scanner.takeText(); schema.starts_with("'IFC2X")) isKnown = true;
    }
    scanner.skipRecord();
  }
  if (!isKnown) return false;
  scanner.skipRecord();
  Numbers numbers;
  std::string keyword;
  const Instance none{nullptr, 0, 0, true};
  while (scanner.takes("#")) {
    const auto number = std::size_t(numbers.of(scanner.takeWord()));
    const bool isRecord = scanner.takes("=");
    keyword = scanner.takeWord();
    for (char& c : keyword) c = char(c >= 'a' && c <= 'z' ? c - 32 : c);
    const IFCEntity* entity = isRecord ? findIfcKeyword(keyword) : nullptr;
    scanner.skipSpace();
    if (const std::size_t start = text_.size(); entity && scanner.next() == '(') {
      if (addValues(text_, scanner, entity->attributes.size(), numbers)) {
        if (instances_.size() < numbers.count()) instances_.resize(numbers.count(), none);
        instances_[number - 1] = {entity, start, std::uint32_t(text_.size() - start)};
      } else text_.resize(start);
    }
    scanner.skipRecord();
  }
  return true;
}

}  // namespace Vantrel::Engine
