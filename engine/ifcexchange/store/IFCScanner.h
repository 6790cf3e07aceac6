// Walks through the text of an IFC file. White space and comments are nothing unusual, wherever they stand.
#pragma once
#include <algorithm>
#include <string>
#include <string_view>

namespace Vantrel::Engine {

class IFCScanner {
  std::string_view rest_;
  bool endsComments_ = true;  // false: no comment that begins from here on ends
  bool endsValue(std::size_t at) const { return at >= rest_.size() || rest_[at] == ',' || rest_[at] == ')'; }
  // A text that has lost its last quote ends there at the latest.
  bool isBeforeRecord() const {
    const std::size_t next = rest_.find_first_not_of(" \t\r\n");
    return next != std::string_view::npos && beginsRecord(rest_.substr(next));
  }
public:
  explicit IFCScanner(std::string_view text) : rest_(text) {}
  static bool isDigit(char c) { return c >= '0' && c <= '9'; }
  static bool isWordPart(char c) { return isDigit(c) || ((c | 32) >= 'a' && (c | 32) <= 'z') || c == '_'; }
  static bool beginsRecord(std::string_view text) {  // "#12 ="
    if (!text.starts_with('#')) return false;
    std::size_t at = 1;
    while (at < text.size() && isDigit(text[at])) ++at;
    const bool isNumbered = at > 1;
    while (at < text.size() && text[at] > '\0' && text[at] <= ' ') ++at;
    return isNumbered && at < text.size() && text[at] == '=';
  }

  std::string_view rest() const { return rest_; }
  bool atEnd() const { return rest_.empty(); }
  char next() const { return rest_.empty() ? '\0' : rest_[0]; }
  void skipSpace() {
    while (!rest_.empty())
      if (rest_[0] > '\0' && rest_[0] <= ' ') rest_.remove_prefix(1);
      else if (endsComments_ && rest_.starts_with("/*")) {
        const std::size_t end = rest_.find("*/", 2);
        endsComments_ = end != std::string_view::npos;
        if (endsComments_) rest_.remove_prefix(end + 2);
      } else return;
  }
  bool atRecord() {
    skipSpace();
    return beginsRecord(rest_);
  }
  bool takes(std::string_view sign) {
    skipSpace();
    if (!rest_.starts_with(sign)) return false;
    rest_.remove_prefix(sign.size());
    return true;
  }
  std::string_view takeWhile(auto isPart) {
    const auto end = std::ranges::find_if_not(rest_, isPart);
    const std::string_view word = rest_.substr(0, std::size_t(end - rest_.begin()));
    rest_.remove_prefix(word.size());
    return word;
  }
  std::string_view takeWord() {  // letters and digits
    skipSpace();
    return takeWhile(isWordPart);
  }
  // In its quotes, which are doubled within. After the sign for an accent some programs do not double them. Empty: it
  // does not end.
  std::string takeText() {
    std::string text(1, take());
    while (!rest_.empty()) {
      text += takeWhile([](char c) { return c != '\'' && c != '\n' && c != ';'; });
      if (rest_.empty()) break;
      const char c = take();
      text += c;
      if ((c == '\n' || c == ';') && isBeforeRecord()) return {};
      if (c != '\'') continue;
      const bool isDoubled = next() == '\'';
      const bool isAccent = text.ends_with("\\S\\'") && !(isDoubled && !endsValue(1));
      if (!isDoubled && !isAccent) return text;
      text += '\'';
      if (!isAccent) take();
    }
    return {};
  }
  char take() {
    const char c = rest_[0];
    rest_.remove_prefix(1);
    return c;
  }
  void skipRecord() {  // or what there is before the next one
    while (!rest_.empty() && !beginsRecord(rest_))
      if (rest_[0] == '\'') takeText();
      else if (take() == ';') return;
  }
  void goOnAt(std::string_view rest) { rest_ = rest; }
};

}  // namespace Vantrel::Engine
