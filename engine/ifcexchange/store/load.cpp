// Takes in an IFC file, whoever wrote it. Of one that is damaged all comes in that can be read, and the rest is told.
#include <malloc.h>
#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>
#include "engine/ifcexchange/store/IFCFileOwner.h"
#include "engine/ifcexchange/store/IFCPiece.h"
#include "engine/ifcexchange/store/stepText.h"
#include "foundation/inParallel.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

namespace {

// With a zero behind it. Not there: nobody can read it.
std::optional<std::string_view> readText(const std::string& path, Texts& texts) {
  std::error_code missing;
  // A file that cannot be opened counts as empty here. Then load finds neither of its two marks in
  // it and returns false.
  const std::size_t size = std::ifstream(path) ? std::filesystem::file_size(path, missing) : 0;
  if (missing) return {};
  // What it holds takes several times as much.
  constexpr std::size_t kLongest = std::size_t(4) << 30;
  if (size > kLongest) throw Tarsil::Exceptions::FileAccessException("The file " + path + " is too large.");
  char* const text = texts.make(size + 1);
  text[size] = '\0';
  constexpr std::size_t kPart = 8 << 20;
  // Parts of 8 MiB, the last one shorter: 20 MiB make three, of 8, 8 and 4. An empty file makes
  // none.
  inParallel((size + kPart - 1) / kPart,
             [&] {
               // Each reader opens a stream of its own, for a stream has but one position and
               // seekg moves it. The shared pointer lets the function be copied, which a stream
               // cannot be.
               return [&, in = std::make_shared<std::ifstream>(path, std::ios::binary)](std::size_t i) {
                 const std::size_t part = std::min(kPart, size - i * kPart);
                 in->seekg(std::streamoff(i * kPart));
                 // This fails as well when fewer bytes come than asked for, as when the file has
                 // shrunk since its size was taken.
                 if (!in->read(text + i * kPart, std::streamsize(part)))
                   throw Tarsil::Exceptions::FileAccessException("The file " + path + " could not be read.");
               };
             },
             1);
  return std::string_view(text, size);
}

// Some files name no schema, for their headers are damaged. Empty: this is one of them.
std::string takeSchema(IFCScanner& header) {
  std::string schema;
  while (!header.atEnd() && !header.atRecord() && !header.takes("DATA")) {
    if (header.takes("FILE_SCHEMA")) {
      while (!header.atEnd() && header.next() != ';' && header.next() != '\'') header.take();
      // The quotes stay on: FILE_SCHEMA(('IFC2X3')) gives 'IFC2X3' with both of them, and load
      // compares with the first one in place.
      if (header.next() == '\'') schema = header.takeText();
    }
    header.skipRecord();
  }
  if (!header.atRecord()) header.skipRecord();  // what is left of "DATA;"
  return schema;
}

// Makes at most so many pieces, each beginning at a record. Where to cut is a guess, as nobody
// knows yet whether that line stands within a comment or a text; isTorn tells when it was wrong.
std::vector<IFCPiece> readPieces(std::string_view text, std::size_t count) {
  std::vector<const char*> ends;
  for (std::size_t i = 1; i < count; ++i) {
    std::size_t line = text.find("\n#", text.size() / count * i);
    // A line can also begin with a reference, such as "#12," in a long list. Only a number with
    // "=" behind it begins a record.
    while (line != std::string_view::npos && !IFCScanner::beginsRecord(text.substr(line + 1)))
      line = text.find("\n#", line + 1);
    if (line == std::string_view::npos) break;
    // A record longer than a share brings two guesses to the same line. The ends have to rise, or
    // a piece would begin where it ends.
    if (const char* const end = text.data() + line + 1; ends.empty() || end > ends.back()) ends.push_back(end);
  }
  ends.push_back(text.data() + text.size());
  std::vector<IFCPiece> pieces(ends.size());
  const auto read = [&](std::size_t i) {
    // The text is not cut off at the end of the piece, so that its last record can be read whole.
    pieces[i].read(i > 0 ? text.substr(std::size_t(ends[i - 1] - text.data())) : text, ends[i]);
  };
  inParallel(
      pieces.size(), [&] { return read; }, 1);
  return pieces;
}

}  // namespace

// The function is called for the first ten only, so a file with a million losses does not cost a
// million texts. The count takes in all of them.
void IFCFileOwner::lose(FunctionRef<std::string()> what) {
  constexpr std::size_t kTold = 10;
  if (losses_.size() < kTold) losses_.push_back(what());
  ++lossCount_;
}

bool IFCFileOwner::load(const std::string& path) {
  const auto text = readText(path, texts_);
  if (!text) return false;
  IFCScanner scanner(*text);
  scanner.takes("\xEF\xBB\xBF");  // the mark that some editors leave
  if (!scanner.takes("ISO-10303-21") && text->find("FILE_SCHEMA") == std::string_view::npos) return false;
  const std::string schema = takeSchema(scanner);
  if (!schema.empty() && !schema.starts_with("'IFC2X")) return false;

  constexpr std::size_t kPiece = 2 << 20, kMostPieces = 64;
  // 10 MiB make five pieces, anything below 4 MiB makes one, and from 128 MiB on there are 64 that
  // grow with the file.
  const std::size_t count = std::clamp<std::size_t>(scanner.rest().size() / kPiece, 1, kMostPieces);
  std::vector<IFCPiece> pieces = readPieces(scanner.rest(), count);
  if (std::ranges::any_of(pieces, &IFCPiece::isTorn)) pieces = readPieces(scanner.rest(), 1);  // within a comment, say
  join(*text, pieces);
  if (count > 1) ::malloc_trim(0);  // what the threads took and gave back is of no use to anybody else
  return true;
}

// Goes through the pieces in the order of the text and asks for numbers in that order, so these do
// not depend on where it was cut. Only then can the instances be placed in parallel.
void IFCFileOwner::join(std::string_view text, std::vector<IFCPiece>& pieces) {
  numbers_.expect(text.size() / 8);
  std::unordered_map<int, Rival> rivals;
  std::size_t line = 1, counted = 0;
  const auto tell = [&](std::string_view record, const char* what) {
    lose([&] {
      const auto at = std::size_t(record.data() - text.data());
      // Line breaks are counted on from the last loss that was told. This needs losses to be told
      // in the order of the text: a step back would make the difference overflow.
      line += std::size_t(std::ranges::count(text.substr(counted, at - counted), '\n'));
      counted = at;
      std::string shown(record.substr(0, 60));
      shown.resize(std::min(shown.size(), shown.find_first_of("\r\n")));
      return "Line " + std::to_string(line) + what + shown;
    });
  };
  std::vector<bool> isTaken;
  const auto take = [&](int number) {
    if (std::size_t(number) >= isTaken.size()) isTaken.resize(2 * std::size_t(number) + 1);
    const bool wasTaken = isTaken[std::size_t(number)];
    isTaken[std::size_t(number)] = true;
    return !wasTaken;
  };
  bool isWhole = false;
  std::uint64_t before = 0;  // the number of the last record
  for (std::size_t n = 0; n < pieces.size() && !isWhole; ++n) {
    IFCPiece& piece = pieces[n];
    auto mention = piece.mentions.begin();
    auto loss = piece.losses.begin();
    for (std::uint32_t i = 0;; ++i) {
      for (; loss != piece.losses.end() && loss->records <= i; ++loss)
        tell(loss->text, loss->isLost ? " cannot be read: " : " is damaged: ");
      for (; mention != piece.mentions.end() && mention->record <= i; ++mention)
        numbers_.of(piece.full(mention->number));
      // Asked only after the two loops above, so that losses and mentions behind the last record
      // are not left out, nor those of a piece without records.
      if (i == piece.records.size()) break;
      IFCPiece::Record& r = piece.records[i];
      const std::uint64_t own = piece.full(r.number);
      int number = numbers_.of(own);
      if (!take(number)) {
        const int other = numbers_.another(own);
        // Only the second record with a number becomes the rival of the first; a third one just
        // keeps its new number. It is in order if it follows its predecessor: #42 right after #41.
        rivals.try_emplace(number, Rival{other, own == before + 1});
        number = other;
        take(number);
        // Such a record is told as damaged in the next round, and once is enough.
        const bool isDamaged = loss != piece.losses.end() && loss->records == i + 1 && !loss->isLost;
        if (!isDamaged) tell(piece.textOf(r), " has the number of another: ");
      }
      r.number = IFCPiece::Number(number);  // from now on, that which it has here
      before = own;
    }
    // Pieces behind the end of the data are dropped, with all that they hold.
    isWhole = piece.endsData;
    if (isWhole) pieces.resize(n + 1);
  }
  if (!isWhole) lose([] { return "It breaks off."; });
  instances_.resize(std::size_t(numbers_.count()));
  isTaken.resize(instances_.size() + 1);
  // These were mentioned, but no record came for them.
  for (std::size_t i = 0; i < instances_.size(); ++i)
    if (!isTaken[i + 1]) instances_[i] = {{nullptr, nullptr, 0}, true};
  const auto place = [&](std::size_t n) {
    // No two records have the same number by now, so the threads never write to the same place.
    for (const IFCPiece::Record& r : pieces[n].records) instances_[r.number - 1] = {{r.entity, r.values, r.size}};
    pieces[n].records = {};
  };
  inParallel(
      pieces.size(), [&] { return place; }, 1);
  // Values that were written anew lie in these texts, and the instances point to them. The pieces
  // themselves go when load returns.
  for (IFCPiece& piece : pieces) texts_.take(std::move(piece.texts));
  numbers_.finish();
  // This has to come before the lists, for it can change which entity stands at a number.
  if (!rivals.empty()) choose(rivals);
  lists_.resize(1);
  for (int number = 1; number <= count(); ++number)
    if (const Instance* i = find(number)) {
      const auto kind = std::size_t(i->entity->first);
      if (kind >= lists_.size()) lists_.resize(kind + 1);
      lists_[kind].push_back(number);
    }
  tellStrayReferences();
}

void IFCFileOwner::eachReference(int first, int last,
                                 FunctionRef<void(int from, const IFCAttribute&, std::string_view to)> visit) const {
  for (int number = first; number <= last; ++number) {
    const Instance* from = find(number);
    if (!from) continue;
    StepValues values(valuesOf(*from));
    for (const IFCAttribute& a : from->entity->attributes) {
      const std::string_view value = values.next();
      const auto lead = [&](std::string_view one) {
        if (one.starts_with('#')) visit(number, a, one);
      };
      if (!value.starts_with('(')) lead(value);
      else
        for (StepValues list(value); !list.atEnd();) lead(list.next());
    }
  }
}

// Of two records with one number it belongs to the one that can stand where others refer to it. Where both can, the
// order of the numbers tells.
void IFCFileOwner::choose(std::unordered_map<int, Rival>& rivals) {
  // References carry the number of the first record, so they are found under it. Each counts +1 if
  // only the rival can stand there, -1 if only the first can, and 0 if both or neither can.
  eachReference(1, count(), [&](int, const IFCAttribute& a, std::string_view to) {
    if (const auto found = rivals.find(numberOf(to)); found != rivals.end())
      found->second.fits += admits(a.type, *find(found->second.number)->entity) -
                            admits(a.type, *find(found->first)->entity);
  });
  // The two change places, so that all references keep their numbers. Three places that want a
  // point and a rival that is one, against a wall, give 3, and the rival moves in.
  for (const auto& [first, rival] : rivals)
    if (rival.fits > 0 || (rival.fits == 0 && rival.isInOrder))
      std::swap(instances_[std::size_t(first - 1)], instances_[std::size_t(rival.number - 1)]);
}

// They lead to what is missing, or can never stand there.
void IFCFileOwner::tellStrayReferences() {
  const auto isStray = [&](const IFCAttribute& a, std::string_view to) {
    const Instance* target = find(numberOf(to));
    return !target || !admits(a.type, *target->entity);
  };
  constexpr int kShare = 1 << 14;
  // One char for each share, not a bit, as threads write to neighbours at once. 40,000 instances
  // make three shares: up to 16,384, up to 32,768 and the rest.
  std::vector<char> anyStray(std::size_t(count() / kShare) + 1);
  const auto look = [&](std::size_t i) {
    const int first = int(i) * kShare;
    eachReference(first + 1, std::min(count(), first + kShare),
                  [&](int, const IFCAttribute& a, std::string_view to) { anyStray[i] |= isStray(a, to); });
  };
  inParallel(
      anyStray.size(), [&] { return look; }, 1);
  // The shares with strays are gone through once more, in one thread: lose is not made for
  // several, and the losses come in the order of the numbers.
  for (std::size_t i = 0; i < anyStray.size(); ++i) {
    if (!anyStray[i]) continue;
    const int first = int(i) * kShare;
    eachReference(
        first + 1, std::min(count(), first + kShare), [&](int from, const IFCAttribute& a, std::string_view to) {
          if (isStray(a, to))
            lose([&] {
              return "#" + std::to_string(numbers_.whichIs(from)) + " " + std::string(find(from)->entity->name) + "." +
                     std::string(a.name) + " leads to " + std::string(to) + ", which cannot stand there.";
            });
        });
  }
}

}  // namespace Vantrel::Engine
