// The records in a piece of an IFC file. Large files are read in several pieces at once.
#pragma once
#include "engine/ifcexchange/store/IFCNumbers.h"
#include "engine/ifcexchange/store/IFCScanner.h"
#include "engine/ifcexchange/store/schema.h"
#include "engine/ifcexchange/store/Texts.h"

namespace Vantrel::Engine {

class IFCPiece {
public:
  using Number = std::uint32_t;
  struct Record {
    const IFCEntity* entity;
    const char* values;  // "(…)"
    std::uint32_t size;
    Number number;
  };
  struct Mention {  // the first one of an instance in this piece
    Number number;
    std::uint32_t record;  // in which it stands, or behind which
  };
  struct Loss {
    std::uint32_t records;  // of this piece that stand before it
    std::string_view text;
    bool isLost;  // else only damaged: it is the last of these
  };
  std::vector<Record> records{};
  std::vector<Mention> mentions{};
  std::vector<Loss> losses{};
  bool isTorn = false;    // it did not end where the next one begins
  bool endsData = false;  // "ENDSEC" stands in it
  Texts texts{};          // of values that had to be written anew

  // Reads the records that begin before the end, which is that of the text or the beginning of a record.
  void read(std::string_view text, const char* end);
  std::uint64_t full(Number n) const { return n < kFar ? n : far_[n - kFar]; }
  std::string_view textOf(const Record& r) const;  // "#12=IFCWALL(…"
  void mention(std::string_view digits);

private:
  static constexpr Number kFar = Number(1) << 31;
  std::vector<std::uint64_t> far_{};  // numbers that are greater
  std::vector<bool> known_{};         // those that it has mentioned; above the limit nobody keeps them
  std::size_t limit_ = 0;
  struct Moved {
    std::uint32_t record;
    std::string_view text;
  };
  std::vector<Moved> moved_{};  // whose values were written anew
  Number brief(std::uint64_t number);
  bool isNew(std::uint64_t number);
  bool takePlain(IFCScanner& scanner);
  enum class State { Sound, Damaged, Lost };
  State takeRecord(IFCScanner& scanner);
};

// Reads a record that holds nothing unusual: its values can stay as they are. Null: it is another one, or damaged.
const char* endOfPlainValues(const char* text, const IFCEntity& entity, IFCPiece& piece);

}  // namespace Vantrel::Engine
