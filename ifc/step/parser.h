// The records of a STEP file as they are written, before anybody asks the schema about them.
#pragma once
#include <deque>
#include <string_view>
#include <vector>
#include "ifc/step/tokenizer.h"

namespace ifc {

struct Parameter {
  enum Form : std::uint8_t { Typed, Unset, Omitted, Integer, Real, Text, Reference, Enumeration, Binary, List };

  Form form = Unset;
  bool userDefined = false;  // a type's keyword with "!"
  bool beyond = false;       // a number that 64 bits cannot hold: text has it as it was written
  std::uint32_t next = 0;    // the one behind it in its list; 0: none
  union {
    std::int64_t integer;
    double real;
    std::uint32_t reference;
    std::uint32_t first;  // of a list; 0: an empty one. The value of a typed parameter stands right behind it.
    struct {
      std::uint32_t at, length;
    } text;  // of a text, an enumeration, a binary value, a type's keyword
  };
};

class Record {
  friend class Parser;
  std::vector<Parameter> parameters_ = std::vector<Parameter>(1);
  std::string texts_;
public:
  struct Part {  // KEYWORD(parameters)
    std::string keyword;
    bool userDefined = false;
    std::uint32_t parameters = 0;  // the first; 0: none
  };
  std::uint32_t number = 0;      // 0 in the header
  bool externalMapping = false;  // #n=(A()B())
  std::vector<Part> parts;

  const Parameter& operator[](std::uint32_t place) const { return parameters_[place]; }
  std::string_view text(const Parameter& p) const { return std::string_view(texts_).substr(p.text.at, p.text.length); }
  std::string show(std::uint32_t place) const;  // as messages do
};

class Parser : public Tokenizer {
  enum class Section { None, Header, Data };
  static constexpr int mostNested = 256;

  bool instance();
  bool scope();
  bool part(Record&);
  std::uint32_t parameters(Record&, int depth);
  std::uint32_t parameter(Record&, int depth);
  std::uint32_t add(Record&, Parameter::Form);
  void endSection();
  void recover();
  bool goOn(bool inText);
  bool beginsInstance(bool comments);

  Section section_ = Section::None;
  std::deque<Record> queue_;  // a scope gives several at a time
  Record current_;
  int scopes_ = 0;
  Cursor resume_;             // where recovery may look for records
  std::uint64_t reread_ = 0;  // characters, by recovery
  bool dropped_ = false, ended_ = false;
public:
  using Tokenizer::Tokenizer;

  bool begin();            // the file, up to its header. False when it is no STEP file
  const Record* record();  // the next one, until the next call; null at the end of a section
  bool isWhole() const { return ended_ && !dropped_; }  // the data section ended as it should and lost nothing
protected:
  bool hasMore() const { return !queue_.empty(); }  // without reading on
  void restart(const char* p) {                     // what lies before has been read, by whomever
    passLines(p);
    passRecord(p);
    resume_ = cursor_;
  }
  void passRecord(const char* p) {  // likewise, with its lines; to be followed by a restart
    cursor_.furthest -= p - record_;
    cursor_.at = 0;
    record_ = p;
  }
};

}  // namespace ifc
