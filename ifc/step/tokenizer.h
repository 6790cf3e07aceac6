// The text of a STEP file as tokens, with all its slips: whatever is wrong is reported with its line and
// column, and reading goes on.
#pragma once
#include <algorithm>
#include <cstring>
#include <functional>
#include <string>
#include "ifc/messages/messages.h"
#include "ifc/step/window.h"
#include "ifc/text/unicode.h"

namespace ifc {

enum class Escape { Latin, TwoOctets, FourOctets };  // \S\c, \X2\hhhh\X0\, \X4\hhhhhhhh\X0\.

// Adds the character of an escape to a text. False when it cannot be held; then a blank stands for it.
bool putCharacter(std::string&, Escape, std::uint32_t code, int alphabet);

// What a reader needs of the file that it reads.
struct Input {
  std::string path;  // for messages
  Source read;       // bytes read; 0 at the end
  std::uint64_t size = 0;
  std::function<void(std::uint64_t position)> lineEnded = {};  // behind every line end
  std::function<bool()> cancelled = {};                        // asked before every record
  std::function<bool(std::string&, Escape, std::uint32_t code, int alphabet)> put = putCharacter;
};

enum class TokenKind : std::uint8_t {
  Invalid,
  EndOfFile,
  StartOfList,
  EndOfList,
  Semicolon,
  Unset,
  Omitted,
  Comma,
  EqualSign,
  Slash,
  Text,
  Binary,
  InstanceName,
  Enumeration,
  Integer,
  Real,
  Keyword,
  ExchangeStart,
  ExchangeEnd,
  Scope,
  EndOfScope,
  Header,
  Data,
  EndOfSection,
  Unreadable  // a value
};

struct Token {
  TokenKind kind = TokenKind::Invalid;
  bool userDefined = false;  // a keyword with "!"
  bool beyond = false;       // a number that 64 bits cannot hold: text has it as it was written
  std::uint32_t instance = 0;
  std::uint64_t line = 0, column = 0;
  std::size_t first = 0;  // its first character, counted from the record's
  std::int64_t integer = 0;
  double real = 0;
  std::string text;  // of a text, a keyword, an enumeration, or a binary value with a character for each bit
};

class Tokenizer {
  int begin();
  bool take(int first);
  bool takeReserved();
  bool takeInstanceName();
  bool takeNumber(int first);
  bool takeReal(bool negative, std::string digits);
  bool takeString();
  bool takeEnumeration();
  bool takeBinary();
  bool takeKeyword();
  std::string takeDigits();
  void takeWord();
  void takeText();
  void takeEscape();
  void takeWideCharacters(std::size_t digits);
  void takeRawCharacter(unsigned char first);

  int alphabet_ = 1;
  bool toldOfRaw_ = false;  // of a byte above 127, once for a text
  std::uint64_t progress_ = 0;
  std::uint64_t openComment_ = UINT64_MAX;  // no comment that begins here or later is closed
public:
  explicit Tokenizer(Input input) : input_(std::move(input)), window_(input_.read), record_(window_.begin()) {}

  const Token& token() const { return token_; }
  bool is(TokenKind kind) const { return token_.kind == kind; }
  bool expect(TokenKind);  // complains when the token is another one
  void next();
  void nextValue();  // where a list has one. What cannot be read keeps its place: those behind it keep theirs
protected:
  // Where reading stands. It can go back, but lines and columns stay with the furthest character that was read.
  struct Cursor {
    std::size_t at = 0, furthest = 0;  // counted from the record's first character
    std::uint64_t line = 1, lineStart = 0;
  };

  int raw();  // the next character; -1 at the end
  int get();  // the next one that is no line end: tokens may run across them
  int getUpper();
  static bool isLetter(int);
  void skipBlanksAndComments();
  bool skipComment();  // behind its opening; false, and nothing is skipped, when it is not closed

  AtLine here() const { return {input_.path, cursor_.line, column()}; }
  AtLine atToken() const { return {input_.path, token_.line, token_.column}; }
  std::uint64_t position(std::size_t place) const { return window_.position(record_ + place); }
  std::uint64_t column() const { return position(cursor_.furthest) - cursor_.lineStart + (cursor_.line > 1); }
  std::string tokenText() const;

  void lineEnded(std::uint64_t behind) {
    ++cursor_.line;
    cursor_.lineStart = behind;
    if (behind <= progress_) return;
    progress_ = behind;
    if (input_.lineEnded) input_.lineEnded(behind);
  }
  void passLines(const char* end) {  // text that was read without this class
    const char* p = record_ + cursor_.furthest;
    if (end <= p) return;
    while ((p = static_cast<const char*>(std::memchr(p, '\n', end - p)))) lineEnded(window_.position(++p));
    cursor_.furthest = end - record_;
  }

  Input input_;
  Window window_;
  const char* record_;  // reading can go back this far
  Cursor cursor_;
  Token token_;
};

}  // namespace ifc
