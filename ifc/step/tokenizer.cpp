/*
 * Splits the characters of an ISO 10303-21 exchange file into tokens and turns the escapes in its
 * texts into UTF-8. next() and nextValue() call begin(), which skips blanks and comments and notes
 * where the token starts, and then take(), which picks a reader by the first character. The
 * readers draw on get(), which sits on raw() and its window, and leave their result in token_.
 * They look ahead by reading on and then setting cursor_.at back, so that a character belonging to
 * the next token is read again.
 */
#include "ifc/step/tokenizer.h"
#include <array>
#include <charconv>
#include <cmath>
#include "ifc/step/text.h"

namespace ifc {
namespace {

struct TokenName {
  std::string_view found, expected;
};
// Indexed by the value of TokenKind, so the rows must keep the order of that enumeration. The
// first column is more than a label: takeReserved() matches the input against it, so a changed
// spelling there changes what is recognised.
constexpr TokenName tokenNames[] = {
    {"Invalid", ""},
    {"EOF", ""},
    {"start of list", "<(> at the beginning of the list, the typed parameter or the simple record"},
    {"end of list", "<)> at the end of the list, the typed parameter or the simple record"},
    {"semicolon", "a semicolon"},
    {"optional <$>", "<$>"},
    {"omitted <*>", "<*>"},
    {"comma", "<,>"},
    {"equal sign", "<=>"},
    {"Slash", "</>"},
    {"text string", "a text string"},
    {"binary value", "a binary value"},
    {"instance name", "an instance number"},
    {"enumeration", "an enumeration"},
    {"integer value", "an integer value"},
    {"real value", "a real value"},
    {"keyword", "a keyword"},
    {"ISO-10303-21;", "the keyword <ISO-10303-21;>"},
    {"END-ISO-10303-21;", "the keyword <END-ISO-10303-21;>"},
    {"&SCOPE", "the keyword <&SCOPE>"},
    {"ENDSCOPE", "the keyword <ENDSCOPE>"},
    {"HEADER;", "the keyword <HEADER;>"},
    {"DATA;", "the keyword <DATA;>"},
    {"ENDSEC;", "the keyword <ENDSEC;>"},
    {"Invalid", ""},
};

// None of these names is the beginning of another, so the order does not affect which one matches.
constexpr TokenKind reserved[] = {TokenKind::Data,         TokenKind::Scope,      TokenKind::Header,
                                  TokenKind::EndOfSection, TokenKind::EndOfScope, TokenKind::ExchangeStart,
                                  TokenKind::ExchangeEnd};  // the shorter ones first

bool isPrintable(int c) { return c >= ' ' && c < 127; }
bool isBlank(int c) { return (c >= 9 && c <= 13) || c == ' ' || c == 26; }
bool isDigit(int c) { return c >= '0' && c <= '9'; }
// Setting bit 0x20 folds upper case onto lower case. The -1 for the end of input stays -1 and
// fails, so loops over hexadecimal digits stop there without a test of their own.
bool isHex(int c) { return isDigit(c) || ((c | 0x20) >= 'a' && (c | 0x20) <= 'f'); }
int upper(int c) { return c >= 'a' && c <= 'z' ? c - 0x20 : c; }
int valueOf(int hex) { return isDigit(hex) ? hex - '0' : upper(hex) - 'A' + 10; }

std::string found(int c) { return c < 0 ? "EOF" : std::string(1, char(c)); }

}  // namespace

bool putCharacter(std::string& text, Escape escape, std::uint32_t code, int) {
  if (code > 0x10FFFF) return false;
  if (code >= 0xDC00 && code < 0xE000 && text.size() >= 3) {  // the second half of one that is written in UTF-16
    std::string_view last = std::string_view(text).substr(text.size() - 3);
    if (const char32_t half = takeUtf8(last); half >= 0xD800 && half < 0xDC00) {
      // The first half was appended on its own as three bytes, which are now replaced by the whole
      // character. D83D followed by DE00 gives 0x10000 + (0x3D << 10) + 0x200 = 0x1F600.
      code = 0x10000 + ((half - 0xD800) << 10) + (code - 0xDC00);
      text.resize(text.size() - 3);
    }
  }
  // A Latin escape names the character by its lower seven bits: in \S\i the i is 0x69, which
  // becomes 0xE9.
  appendUtf8(text, escape == Escape::Latin ? code | 0x80 : code);
  return true;
}

// --- characters

bool Tokenizer::isLetter(int c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

// A 0 in the buffer marks the end of what is loaded, so it asks the window for more, and -1 means
// there is no more.
int Tokenizer::raw() {
  while (!record_[cursor_.at])
    if (!window_.more(record_)) return -1;
  const auto c = static_cast<unsigned char>(record_[cursor_.at++]);
  // Characters are often read twice because readers set cursor_.at back. Comparing with the
  // furthest point reached counts a line end once, on the first reading.
  if (cursor_.at > cursor_.furthest) {
    cursor_.furthest = cursor_.at;
    if (c == '\n') lineEnded(position(cursor_.at));
  }
  return c;
}

// Line ends vanish here, so a token may run across them: 12, a line break and 34 are read as 1234.
int Tokenizer::get() {
  for (;;)
    if (const int c = raw(); c != '\n' && c != '\r' && c != 26) return c;
}

int Tokenizer::getUpper() { return upper(get()); }

void Tokenizer::skipBlanksAndComments() {
  for (;;) {
    const std::size_t first = cursor_.at;
    const int c = get();
    if (isBlank(c)) continue;
    if (c == '\\') {  // \N\ and \F\ are for printers
      const int directive = getUpper();
      if (get() == '\\' && (directive == 'N' || directive == 'F')) continue;
    } else if (c == '/' && get() == '*') {
      if (skipComment()) continue;
      report(20034, here());
      cursor_.at = window_.end() - record_;  // later messages stay where it opened
      continue;
    } else if (c == 0xEF && position(first) == 0 && get() == 0xBB && get() == 0xBF) {  // a byte order mark
      continue;
    }
    // What was read is no blank, comment or directive, so all of it is given back, including a
    // lone slash, which take() makes a token.
    cursor_.at = first;
    return;
  }
}

bool Tokenizer::skipComment() {
  if (position(cursor_.at) >= openComment_) return false;
  const Cursor opening = cursor_;
  for (int c = get(); c >= 0;)
    if (c != '*') c = get();
    else if ((c = get()) == '/') return true;
  // The whole cursor goes back, not just the offset, so that the line count returns to the opening
  // as well.
  cursor_ = opening;
  openComment_ = position(cursor_.at);
  return false;
}

// --- tokens

int Tokenizer::begin() {
  // A reader sets only the fields its kind needs, so what the last token left behind has to be
  // cleared first.
  token_.text.clear();
  token_.beyond = token_.userDefined = false;
  skipBlanksAndComments();
  token_.first = cursor_.at;
  token_.line = cursor_.line;
  token_.column = column();
  return getUpper();
}

void Tokenizer::next() {
  // A reader that fails can leave the cursor on the character it refused. Dropping one character
  // before the next attempt keeps the loop from meeting the same one again.
  for (int attempt = 0; attempt < 4; ++attempt) {
    if (take(begin())) return;
    get();
  }
  token_.kind = TokenKind::Invalid;
}

// Makes one attempt, unlike next(), and on failure skips the rest of the bad value. The cursor
// stops in front of the next delimiter, so the list around the value can still be read.
void Tokenizer::nextValue() {
  const int first = begin();
  if (take(first)) return;
  token_.kind = TokenKind::Invalid;
  if (first == '\'') return;  // nobody knows where a text ends that is broken
  token_.kind = TokenKind::Unreadable;
  static constexpr std::string_view ends = "(),;='/";
  for (;;) {
    const std::size_t before = cursor_.at;
    const int c = get();
    if (c >= 0 && ends.find(char(c)) == ends.npos) continue;
    cursor_.at = before;
    return;
  }
}

bool Tokenizer::take(int first) {
  // The order must match the kinds that follow StartOfList, because the position is added to it:
  // the comma is at 5 and gives the kind five after StartOfList.
  static constexpr std::string_view signs = "();$*,=/";
  if (first < 0) {
    token_.kind = TokenKind::EndOfFile;
    return true;
  }
  if (const std::size_t sign = signs.find(char(first)); sign != signs.npos) {
    token_.kind = TokenKind(std::size_t(TokenKind::StartOfList) + sign);
    return true;
  }
  switch (first) {
    case '\'':
      return takeString();
    case '"':
      return takeBinary();
    case '#':
      return takeInstanceName();
    case '.':
      return takeEnumeration();
    case '+':
    case '-':
      return takeNumber(first);
    default:
      if (isDigit(first)) return takeNumber(first);
      // The readers for words need the first character too, so the cursor goes back to the start
      // of the token.
      cursor_.at = token_.first;
      return (first != '!' && takeReserved()) || takeKeyword();
  }
}

// Has to run before takeKeyword(), which would split DATA; into a keyword and a semicolon. The
// semicolon is part of the name, so DATA followed by a parenthesis does not match and is left to
// takeKeyword(). On failure the cursor is back where it was.
bool Tokenizer::takeReserved() {
  const std::size_t first = cursor_.at;
  for (const TokenKind kind : reserved) {
    std::string_view rest = tokenNames[std::size_t(kind)].found;
    while (!rest.empty() && getUpper() == rest[0]) rest.remove_prefix(1);
    if (rest.empty()) {
      token_.kind = kind;
      return true;
    }
    cursor_.at = first;
  }
  return false;
}

bool Tokenizer::takeInstanceName() {
  std::uint64_t n = 0;
  std::size_t last = cursor_.at;
  for (int c = get(); isDigit(c); c = get()) {
    // Holding the number at 2^32 keeps a long row of digits from wrapping round to a valid one.
    // 4294967295 is the largest accepted; 4294967296 and all above it end at 2^32 and are refused
    // below.
    n = std::min<std::uint64_t>(n * 10 + std::uint64_t(c - '0'), std::uint64_t(1) << 32);
    last = cursor_.at;
  }
  cursor_.at = last;
  // n is 0 both for #0 and for a # without digits.
  if (!n || n > UINT32_MAX) {
    report(20039, atToken());
    return false;
  }
  token_.kind = TokenKind::InstanceName;
  token_.instance = n;
  return true;
}

std::string Tokenizer::takeDigits() {
  std::string digits;
  for (;;) {
    const std::size_t before = cursor_.at;
    const int c = get();
    if (!isDigit(c)) {
      cursor_.at = before;
      return digits;
    }
    digits += char(c);
  }
}

bool Tokenizer::takeNumber(int first) {
  // A digit belongs to the number and is read again, while a sign is left out here and passed on
  // through first.
  if (isDigit(first)) cursor_.at = token_.first;
  std::string digits = takeDigits();
  if (digits.empty()) {
    report(20033, here());
    return false;
  }
  const std::size_t behind = cursor_.at;
  const int c = getUpper();
  if (c == '.') return takeReal(first == '-', std::move(digits));
  // Gives the character back, so that takeReal() finds the E itself. 1E5 is reported but still
  // read, as 1.e5.
  cursor_.at = behind;
  if (c == 'E') {
    report(10010, here());
    return takeReal(first == '-', std::move(digits));
  }
  token_.kind = TokenKind::Integer;
  // A plus sign is dropped, because std::from_chars does not accept one.
  if (first == '-') digits.insert(0, 1, '-');
  // On overflow std::from_chars leaves token_.integer as it was, so beyond must be tested before
  // the value is used; the digits are then in token_.text.
  token_.beyond = std::from_chars(digits.data(), digits.data() + digits.size(), token_.integer).ec != std::errc();
  if (token_.beyond) token_.text = std::move(digits);
  return true;
}

// Expects the cursor behind the decimal point, or on the E if there was none. It builds a plain
// spelling for readReal(): -1.50E+03 becomes -1.50e03. Digits after the point may be missing, but
// not those after the E.
bool Tokenizer::takeReal(bool negative, std::string number) {
  number += '.';
  number += takeDigits();
  std::size_t behind = cursor_.at;
  if (getUpper() == 'E') {
    number += 'e';
    behind = cursor_.at;
    if (const int sign = get(); sign == '-' || sign == '+') {
      if (sign == '-') number += '-';
    } else cursor_.at = behind;
    const std::string exponent = takeDigits();
    behind = cursor_.at;
    if (exponent.empty()) {
      get();
      report(10011, here());
      cursor_.at = behind;
      return false;
    }
    number += exponent;
  }
  cursor_.at = behind;
  if (negative) number.insert(0, 1, '-');
  token_.kind = TokenKind::Real;
  token_.beyond = !readReal(number, token_.real);
  if (token_.beyond) token_.text = std::move(number);
  return true;
}

bool Tokenizer::takeString() {
  takeText();
  const std::size_t behind = cursor_.at;
  if (const int c = get(); c != '\'') {
    report(20030, here(), found(c));
    cursor_.at = behind;
    return false;
  }
  token_.kind = TokenKind::Text;
  return true;
}

// Appends in upper case, so keywords and enumerations compare equal however the file writes them.
// It may append nothing, which the callers test for.
void Tokenizer::takeWord() {
  for (;;) {
    const std::size_t before = cursor_.at;
    const int c = getUpper();
    if (!isDigit(c) && !isLetter(c) && c != '_') {
      cursor_.at = before;
      return;
    }
    token_.text += char(c);
  }
}

bool Tokenizer::takeEnumeration() {
  takeWord();
  const std::size_t behind = cursor_.at;
  if (const int c = getUpper(); c != '.') {
    report(20031, here(), found(c));
    cursor_.at = behind;
    return false;
  }
  if (token_.text.empty()) {
    report(20040, atToken());
    return false;
  }
  token_.kind = TokenKind::Enumeration;
  return true;
}

bool Tokenizer::takeKeyword() {
  const std::size_t before = cursor_.at;
  const int first = getUpper();
  token_.userDefined = first == '!';
  // Blanks and comments may stand between the exclamation mark and the name.
  if (token_.userDefined) skipBlanksAndComments();
  else cursor_.at = before;
  takeWord();
  if (token_.text.empty()) {
    report(20043, atToken(), found(first));
    return false;
  }
  token_.kind = TokenKind::Keyword;
  return true;
}

bool Tokenizer::takeBinary() {
  std::string hex;
  std::size_t behind;
  int c;
  for (;;) {
    behind = cursor_.at;
    c = getUpper();
    if (isHex(c)) {
      hex += char(c);
    } else if (c == '\\') {
      const std::size_t first = cursor_.at;
      const int directive = getUpper(), end = getUpper();
      if (end == '\\' && (directive == 'N' || directive == 'F')) continue;
      report(10020, here(), std::string{char(directive), char(end)});
      // Only the backslash is dropped; what follows it is read again as digits or ends the value.
      cursor_.at = first;
    } else break;
  }
  if (c != '"') {
    report(20032, here(), found(c));
    cursor_.at = behind;
    return false;
  }
  // The first digit says how many leading bits of the rest are padding, so it can be 0 to 3.
  if (hex.empty() || hex[0] > '3') {
    report(20041, atToken(), hex.substr(0, 1));
    return false;
  }
  // With no further digits there are no bits to drop, so "0" is the empty value while "1" to "3"
  // alone are errors.
  if (hex[0] != '0' && hex.size() == 1) {
    report(20042, atToken(), hex);
    return false;
  }
  token_.kind = TokenKind::Binary;
  std::string& bits = token_.text;
  for (const char digit : std::string_view(hex).substr(1))
    for (int bit = 8; bit; bit /= 2) bits += valueOf(digit) & bit ? '1' : '0';
  // For "25" the 5 gives 0101, and dropping two bits leaves 01.
  bits.erase(0, hex[0] - '0');
  return true;
}

// --- texts

// Reads up to the closing apostrophe, or to a character that no text can have.
void Tokenizer::takeText() {
  alphabet_ = 1;
  toldOfRaw_ = false;
  for (;;) {
    // This shortcut bypasses raw(), so a run must not contain a line end, which would go
    // uncounted.
    if (const std::size_t run = plainRun(record_ + cursor_.at)) {
      token_.text.append(record_ + cursor_.at, run);
      cursor_.at += run;
      cursor_.furthest = std::max(cursor_.furthest, cursor_.at);
    }
    const std::size_t before = cursor_.at;
    const int c = get();
    if (c == '\\') {
      takeEscape();
    } else if (c == '\'') {
      if (get() != '\'') {
        // The closing apostrophe is left for takeString(), which tells by it whether the text
        // ended properly.
        cursor_.at = before;
        return;
      }
      appendUtf8(token_.text, '\'');
    } else if (isPrintable(c)) {
      appendUtf8(token_.text, char32_t(c));
    } else if (c > 1) {  // a 0 in the file has become a 1
      takeRawCharacter(static_cast<unsigned char>(c));
    } else {
      cursor_.at = before;
      return;
    }
  }
}

// Many programs write UTF-8 and tabs as they are. Other bytes are taken for ISO 8859-1.
void Tokenizer::takeRawCharacter(unsigned char first) {
  const Cursor behind = cursor_;
  std::string bytes(1, char(first));
  while (bytes.size() < lengthOfUtf8(bytes[0])) {
    const int c = get();
    if (c < 0x80 || c > 0xBF) break;
    bytes += char(c);
  }
  std::string_view rest = bytes;
  char32_t character = takeUtf8(rest);
  if (const bool surrogate = character >= 0xD800 && character < 0xE000;
      surrogate || !rest.empty() || bytes.size() == 1) {
    character = first;
    cursor_ = behind;
  }
  const std::size_t length = token_.text.size();
  appendUtf8(token_.text, character);
  if (!std::exchange(toldOfRaw_, true))
    report(10021, AtLine{input_.path, behind.line, position(behind.furthest) - behind.lineStart + (behind.line > 1)},
           std::string_view(token_.text).substr(length));
}

void Tokenizer::takeEscape() {
  const auto put = [this](int code, const char* instead, int message) {
    if (input_.put(token_.text, Escape::Latin, std::uint32_t(code), alphabet_)) return;
    report(message, here(), instead);
    appendUtf8(token_.text, ' ');
  };
  // Three characters are read before the escape is known, and the offsets between them let each
  // branch give back what it did not use.
  const std::size_t first = cursor_.at;
  const int c1 = get();
  const std::size_t second = cursor_.at;
  const int c2 = get();
  const std::size_t third = cursor_.at;
  const int c3 = get();
  const int letter = upper(c1);
  const auto named = [](std::initializer_list<int> characters) {
    std::string name;
    for (const int c : characters) name += char(c);
    return name;
  };
  if (c1 == '\\') {
    appendUtf8(token_.text, '\\');
    cursor_.at = second;
  } else if (letter == 'S' && c2 == '\\') {
    if (isPrintable(c3)) put(c3, named({c3}).c_str(), 10022);
    else report(10012, here(), named({c3}));
  } else if (letter == 'X' && c2 == '\\') {
    // \X\E9 gives 14 * 16 + 9 = 233. If the digits are bad, reading goes on behind the second
    // backslash and they become ordinary text.
    const int c4 = get();
    if (isHex(c3) && isHex(c4)) {
      appendUtf8(token_.text, char32_t(valueOf(c3) * 16 + valueOf(c4)));
    } else {
      report(10013, here(), named({c3, c4}));
      cursor_.at = third;
    }
  } else if (letter == 'P' && c3 == '\\') {
    const int alphabet = upper(c2) - 'A' + 1;
    if (alphabet >= 1 && alphabet <= 9) alphabet_ = alphabet;
    else report(10014, here(), named({c2}));
  } else if (letter == 'X' && (c2 == '2' || c2 == '4') && c3 == '\\') {
    takeWideCharacters(c2 == '2' ? 4 : 8);
  } else if ((letter == 'N' || letter == 'F') && c2 == '\\') {
    cursor_.at = third;
  } else {
    // An unknown escape keeps its backslash and the rest is read as text, so C:\temp survives. In
    // 'C:\' the apostrophe can still close the text.
    report(10019, here(), named({c1, c2, c3}));
    appendUtf8(token_.text, '\\');
    cursor_.at = first;
  }
}

// Groups of so many hexadecimal digits, up to \X0\.
void Tokenizer::takeWideCharacters(std::size_t digits) {
  bool any = false;
  for (;;) {
    const std::size_t first = cursor_.at;
    std::string group;
    while (group.size() < 4) group += char(get());
    if (group[0] == '\\' && upper(group[1]) == 'X' && group[2] == '0' && group[3] == '\\') break;
    while (group.size() < digits) group += char(get());
    if (!std::ranges::all_of(group, isHex)) {
      report(digits == 4 ? 10015 : 10017, here(), group);
      // The bad group is given back and read as ordinary text.
      cursor_.at = first;
      break;
    }
    any = true;
    std::uint32_t code = 0;
    std::from_chars(group.data(), group.data() + digits, code, 16);
    if (input_.put(token_.text, digits == 4 ? Escape::TwoOctets : Escape::FourOctets, code, alphabet_)) continue;
    report(digits == 4 ? 10023 : 10024, here(), group);
    appendUtf8(token_.text, ' ');
  }
  if (!any) report(digits == 4 ? 10016 : 10018, here());
}

// --- messages

bool Tokenizer::expect(TokenKind kind) {
  if (is(kind)) return true;
  report(20038, atToken(), tokenNames[std::size_t(kind)].expected, tokenText());
  return false;
}

std::string Tokenizer::tokenText() const {
  std::string text(tokenNames[std::size_t(token_.kind)].found);
  const std::string& value = token_.text;
  switch (token_.kind) {
    case TokenKind::Text:
      return text.append(" <").append(value) += '>';
    case TokenKind::Keyword:
      return (token_.userDefined ? text.insert(0, "user defined ") : text).append(" <").append(value) += '>';
    case TokenKind::Binary:
      return text.append(" \"").append(value) += '"';
    case TokenKind::Enumeration:
      return text.append(" .").append(value) += '.';
    case TokenKind::InstanceName:
      return text.append(" #").append(show(token_.instance));
    case TokenKind::Integer:
      // A number that is beyond the range is shown by its digits from the file, since the numeric
      // field does not hold it.
      return text.append(" ").append(token_.beyond ? value : show(token_.integer));
    case TokenKind::Real:
      return text.append(" ").append(token_.beyond ? value : show(token_.real));
    default:
      return text;
  }
}

}  // namespace ifc
