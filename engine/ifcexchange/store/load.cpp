// Takes in an IFC file. Whoever wrote it: white space, comments and numbers in any order are nothing unusual. Of a file
// that is damaged all comes in that can be read, and the rest is told.
#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <span>
#include <unordered_map>
#include "engine/ifcexchange/store/IFCFileOwner.h"
#include "engine/ifcexchange/store/stepText.h"
#include "foundation/largePages.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Engine {

namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// "#12 ="
bool beginsRecord(std::string_view text) {
  if (!text.starts_with('#')) return false;
  std::size_t at = 1;
  while (at < text.size() && isDigit(text[at])) ++at;
  const bool isNumbered = at > 1;
  while (at < text.size() && text[at] > '\0' && text[at] <= ' ') ++at;
  return isNumbered && at < text.size() && text[at] == '=';
}

class Scanner {
  std::string_view rest_;
  bool endsComments_ = true;  // false: no comment that begins from here on ends
  bool endsValue(std::size_t at) const { return at >= rest_.size() || rest_[at] == ',' || rest_[at] == ')'; }
  // A text that has lost its last quote ends there at the latest.
  bool isBeforeRecord() const {
    const std::size_t next = rest_.find_first_not_of(" \t\r\n");
    return next != std::string_view::npos && beginsRecord(rest_.substr(next));
  }
public:
  explicit Scanner(std::string_view text) : rest_(text) {}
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
    return takeWhile([](char c) { return isDigit(c) || ((c | 32) >= 'a' && (c | 32) <= 'z') || c == '_'; });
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

// The numbers in files may have any gaps: here they have none. Most files count from one on, so a table finds them; the
// others have numbers greater than any of its places. The system gives memory for places that somebody writes to.
class Numbers {
  const std::size_t places_;
  const std::unique_ptr<int[], decltype(&std::free)> near_;
  std::unordered_map<std::string_view, int> far_;
  std::vector<std::string_view> all_;

  int& placeOf(std::string_view digits) {
    std::size_t number = 0;
    const auto [end, err] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    return err == std::errc() && number < places_ ? near_[number] : far_[digits];
  }
public:
  explicit Numbers(std::size_t places)
      : places_(places),
        near_(static_cast<int*>(std::calloc(places + 1, sizeof(int))), &std::free) {
    if (!near_) throw std::bad_alloc();
  }
  int of(std::string_view digits) {
    int& known = placeOf(digits);
    if (known == 0) all_.push_back(digits), known = int(all_.size());
    return known;
  }
  int another(std::string_view digits) {  // for a record whose number has been given
    all_.push_back(digits);
    return int(all_.size());
  }
  std::size_t count() const { return all_.size(); }
  const std::vector<std::string_view>& all() const { return all_; }  // as the file has them
};

// Records are seldom shorter.
constexpr std::size_t kShortRecord = 32;

std::uint64_t valueOf(std::string_view digits) {
  std::uint64_t value = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), value);
  return value;
}

bool holdsInstances(const IFCType& type) { return type.entity || (type.select && type.select->types.empty()); }

// Values as they are written here: without white space, and with a sign for each. One that is damaged is unset. But a
// number makes no sense without the others of its record, which is lost as a whole then.
class Values {
  static constexpr int kDeepest = 100;
  std::string& out_;
  Scanner& from_;
  Numbers& numbers_;
  bool leads_ = false;  // only instances can stand there

  void addReference(std::string_view digits) {
    char own[16] = "#";
    out_.append(own, std::to_chars(own + 1, own + sizeof own, numbers_.of(digits)).ptr);
  }
  // What led somewhere leads to nothing now: else a wall that has lost its place would stand at the origin.
  void unset() {
    if (leads_) addReference("?");
    else out_ += '$';
    isDamaged = true;
  }
  bool addNumber() {
    from_.takes("+");
    const std::string_view word = from_.takeWhile(
        [](char c) { return isDigit(c) || c == '.' || c == '-' || c == '+' || c == 'E' || c == 'e'; });
    double value;
    const auto [end, err] = std::from_chars(word.data(), word.data() + word.size(), value);
    out_ += word;
    from_.skipSpace();
    return err != std::errc::invalid_argument && end == word.data() + word.size() &&
           (from_.next() == ',' || from_.next() == ')');
  }
  bool addOne(int depth) {
    const char c = from_.next();
    const std::string_view after = from_.rest().substr(1);
    if (c == '(') return addList({}, depth + 1);
    if (isDigit(c) && leads_) {  // it has lost its sign
      addReference(from_.takeWord());
      return isDamaged = true;
    }
    if (isDigit(c) || c == '-' || c == '+' || (c == '.' && !after.empty() && isDigit(after[0]))) return addNumber();
    if (c == '\'') {
      const std::string text = from_.takeText();
      out_ += text;
      return !text.empty();
    }
    if (c == '#') {
      if (beginsRecord(from_.rest())) return false;
      from_.take();
      const std::string_view digits = from_.takeWord();
      if (digits.empty() || !std::ranges::all_of(digits, isDigit)) unset();
      else addReference(digits);
    } else if (c == '$' || c == '*') out_ += from_.take();
    else if (c == '.') {
      from_.take();
      const std::string_view literal = from_.takeWord();
      if (literal.empty() || !from_.takes(".")) unset();
      else ((out_ += '.') += literal) += '.';
    } else if (c == '"') {
      from_.take();
      const std::string_view digits = from_.takeWord();
      if (!from_.takes("\"")) unset();
      else ((out_ += '"') += digits) += '"';
    } else {
      const std::string_view type = from_.takeWord();
      if (type.empty() || (from_.skipSpace(), from_.next() != '(')) unset();
      else {
        for (const char letter : type) out_ += char(letter >= 'a' && letter <= 'z' ? letter - 32 : letter);
        return addList({}, depth + 1);
      }
    }
    return true;
  }
  bool skipStray() {  // up to the end of a value; false: that of its record comes first
    for (from_.skipSpace(); from_.next() != ',' && from_.next() != ')'; from_.skipSpace()) {
      if (from_.atEnd() || from_.next() == ';' || beginsRecord(from_.rest())) return false;
      isDamaged = true;
      if (from_.next() == '\'') from_.takeText();
      else from_.take();
    }
    return true;
  }
public:
  Values(std::string& out, Scanner& from, Numbers& numbers) : out_(out), from_(from), numbers_(numbers) {}
  bool isDamaged = false;

  // "(…)", with a value for each attribute at least. False: it cannot be read.
  bool addRecord(const IFCEntity& entity) { return addList(entity.attributes, 0); }
  bool addList(std::span<const IFCAttribute> attributes, int depth) {
    const std::size_t wanted = attributes.size();
    if (depth > kDeepest || !from_.takes("(")) return false;
    out_ += '(';
    std::size_t values = 1;
    for (;; ++values) {
      if (wanted > 0) leads_ = values <= wanted && holdsInstances(attributes[values - 1].type);
      from_.skipSpace();
      const char c = from_.next();
      const bool isEmpty = c == ',' || (c == ')' && (values > 1 || wanted > 0));
      if (isEmpty) out_ += '$';
      else if (c != ')' && (from_.atEnd() || c == ';' || !addOne(depth))) return false;
      if (!skipStray()) return false;
      if (from_.take() == ')') break;
      out_ += ',';
    }
    isDamaged |= wanted > 0 && values > wanted;
    for (; values < wanted; ++values) out_ += ",$";
    out_ += ')';
    return true;
  }
};

// Some files name no schema, for their headers are damaged. Empty: this is one of them.
std::string takeSchema(Scanner& header) {
  std::string schema;
  while (!header.atEnd() && !header.atRecord() && !header.takes("DATA")) {
    if (header.takes("FILE_SCHEMA")) {
      while (!header.atEnd() && header.next() != ';' && header.next() != '\'') header.take();
      if (header.next() == '\'') schema = header.takeText();
    }
    header.skipRecord();
  }
  if (!header.atRecord()) header.skipRecord();  // what is left of "DATA;"
  return schema;
}

}  // namespace

void IFCFileOwner::lose(const std::string& what) {
  constexpr std::size_t kTold = 10;
  if (losses_.size() < kTold) losses_.push_back(what);
  ++lossCount_;
}

bool IFCFileOwner::load(const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  std::error_code missing;  // then there is nothing to read
  const std::size_t size = in ? std::filesystem::file_size(path, missing) : 0;
  if (missing) return false;
  const auto bytes = std::make_unique_for_overwrite<char[]>(size);
  useLargePages(bytes.get(), size);
  in.read(bytes.get(), std::streamsize(size));
  const std::string_view text(bytes.get(), std::size_t(in.gcount()));
  if (in.bad()) throw Tarsil::Exceptions::FileAccessException("The file " + path + " could not be read.");
  Scanner scanner(text);
  scanner.takes("\xEF\xBB\xBF");  // the mark that some editors leave
  if (!scanner.takes("ISO-10303-21") && text.find("FILE_SCHEMA") == std::string_view::npos) return false;
  const std::string schema = takeSchema(scanner);
  if (!schema.empty() && !schema.starts_with("'IFC2X")) return false;

  Numbers numbers(text.size() / 8);
  std::string keyword;
  text_.reserve(text_.size() + text.size());
  instances_.reserve(text.size() / kShortRecord);
  useLargePages(text_.data(), text_.capacity());
  useLargePages(instances_.data(), instances_.capacity() * sizeof instances_[0]);
  const Instance none{nullptr, 0, 0, true};
  enum class State { Sound, Damaged, Repeated, Lost };
  std::unordered_map<int, Rival> rivals;
  std::string_view before;  // the number of the last record
  const auto takeRecord = [&] {
    scanner.takes("#");  // some have lost it
    const std::string_view digits = scanner.takeWord();
    if (digits.empty() || !std::ranges::all_of(digits, isDigit) || !scanner.takes("=")) return State::Lost;
    keyword = scanner.takeWord();
    for (char& c : keyword) c = char(c >= 'a' && c <= 'z' ? c - 32 : c);
    const IFCEntity* entity = findIfcKeyword(keyword);
    const std::size_t start = text_.size();
    Values values(text_, scanner, numbers);
    if (!entity || !values.addRecord(*entity)) {
      text_.resize(start);
      return State::Lost;
    }
    int number = numbers.of(digits);
    const bool isTaken = number <= count() && instances_[std::size_t(number - 1)].entity;
    if (isTaken) {
      const int other = numbers.another(digits);
      rivals.try_emplace(number, Rival{other, valueOf(digits) == valueOf(before) + 1});
      number = other;
    }
    if (instances_.size() < numbers.count()) instances_.resize(numbers.count(), none);
    instances_[std::size_t(number - 1)] = {entity, start, std::uint32_t(text_.size() - start)};
    before = digits;
    const bool ends = scanner.takes(";") || scanner.atRecord();
    if (!ends) scanner.skipRecord();
    return !ends || values.isDamaged ? State::Damaged : isTaken ? State::Repeated : State::Sound;
  };
  std::size_t line = 1, counted = 0, reread = 0;
  for (scanner.skipSpace(); !scanner.takes("ENDSEC"); scanner.skipSpace()) {
    if (scanner.atEnd()) {
      lose("It breaks off.");
      break;
    }
    const std::string_view record = scanner.rest();
    const State state = takeRecord();
    if (state == State::Sound) continue;
    if (state == State::Lost) {  // the next one may begin within what was taken for a part of it
      const std::size_t read = record.size() - scanner.rest().size();
      if ((reread += read) < 4 * text.size() + 1'000'000) scanner.goOnAt(record.substr(1));
      while (!scanner.atEnd() && !beginsRecord(scanner.rest()) && !scanner.rest().starts_with("ENDSEC;"))
        scanner.take();
    }
    const std::size_t at = text.size() - record.size();
    line += std::size_t(std::count(text.begin() + std::ptrdiff_t(counted), text.begin() + std::ptrdiff_t(at), '\n'));
    counted = at;
    std::string shown(record.substr(0, std::min<std::size_t>(record.size() - scanner.rest().size(), 60)));
    shown.resize(std::min(shown.size(), shown.find_first_of("\r\n")));
    lose("Line " + std::to_string(line) +
         (state == State::Lost      ? " cannot be read: "
          : state == State::Damaged ? " is damaged: "
                                    : " has the number of another: ") +
         shown);
  }
  instances_.resize(numbers.count(), none);
  if (!rivals.empty()) choose(rivals);
  tellStrayReferences(numbers.all());
  return true;
}

void IFCFileOwner::eachReference(FunctionRef<void(int from, const IFCAttribute&, int to)> visit) const {
  for (int number = 1; number <= count(); ++number) {
    const Instance* from = find(number);
    if (!from) continue;
    StepValues values(valuesOf(*from));
    for (const IFCAttribute& a : from->entity->attributes) {
      const std::string_view value = values.next();
      const auto lead = [&](std::string_view one) {
        if (one.starts_with('#')) visit(number, a, std::atoi(one.data() + 1));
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
  eachReference([&](int, const IFCAttribute& a, int to) {
    if (const auto found = rivals.find(to); found != rivals.end())
      found->second.fits += admits(a.type, *find(found->second.number)->entity) - admits(a.type, *find(to)->entity);
  });
  for (const auto& [first, rival] : rivals)
    if (rival.fits > 0 || (rival.fits == 0 && rival.isInOrder))
      std::swap(instances_[std::size_t(first - 1)], instances_[std::size_t(rival.number - 1)]);
}

// They lead to what is missing, or can never stand there.
void IFCFileOwner::tellStrayReferences(const std::vector<std::string_view>& numbers) {
  eachReference([&](int from, const IFCAttribute& a, int to) {
    if (const Instance* target = find(to); target && admits(a.type, *target->entity)) return;
    lose("#" + std::string(numbers[std::size_t(from - 1)]) + " " + std::string(find(from)->entity->name) + "." +
         std::string(a.name) + " leads to #" + std::string(numbers[std::size_t(to - 1)]) +
         ", which cannot stand there.");
  });
}

}  // namespace Vantrel::Engine
