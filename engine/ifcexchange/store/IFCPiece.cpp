// Takes in what can be read of a file, and notes the rest.
#include "engine/ifcexchange/store/IFCPiece.h"
#include <charconv>
#include <span>

namespace Vantrel::Engine {

namespace {

// Values as they are written here: without white space, and with a sign for each. One that is damaged is unset. But a
// number makes no sense without the others of its record, which is lost as a whole then.
class Values {
  // addOne and addList call each other for nested brackets, and this bounds the recursion. A
  // record that goes deeper is lost.
  static constexpr int kDeepest = 100;
  std::string& out_;
  IFCScanner& from_;
  IFCPiece& piece_;
  bool leads_ = false;  // only instances can stand there

  void addReference(std::string_view digits) {
    piece_.mention(digits);
    (out_ += '#') += digits;
  }
  // What led somewhere leads to nothing now: else a wall that has lost its place would stand at the origin.
  void unset() {
    // "#?" has the sign of a reference but no digits, so numberOf gives 0 and it counts as leading
    // nowhere, while $ would pass as never given.
    out_ += leads_ ? "#?" : "$";
    isDamaged = true;
  }
  bool addNumber() {
    // std::from_chars accepts no leading plus.
    from_.takes("+");
    const std::string_view word = from_.takeWhile(
        [](char c) { return IFCScanner::isDigit(c) || c == '.' || c == '-' || c == '+' || c == 'E' || c == 'e'; });
    double value;
    const auto [end, err] = std::from_chars(word.data(), word.data() + word.size(), value);
    // Written before it is checked, which does no harm: if this returns false, the record is lost
    // together with its text.
    out_ += word;
    from_.skipSpace();
    // The whole word must be one number: for 1.2.3 the parser stops at the second point, and the
    // record is refused. A number too great for a double passes, since its text is kept as it is.
    return err != std::errc::invalid_argument && end == word.data() + word.size() &&
           (from_.next() == ',' || from_.next() == ')');
  }
  // The first character decides what is read, so one must be left. False gives up the whole
  // record, while damage within one value ends in unset and reading goes on.
  bool addOne(int depth) {
    constexpr auto isDigit = IFCScanner::isDigit;
    const char c = from_.next();
    const std::string_view after = from_.rest().substr(1);
    if (c == '(') return addList({}, depth + 1);
    if (isDigit(c) && leads_) {  // it has lost its sign
      addReference(from_.takeWord());
      return isDamaged = true;
    }
    // A point begins both .5 and .T., so the character behind it decides.
    if (isDigit(c) || c == '-' || c == '+' || (c == '.' && !after.empty() && isDigit(after[0]))) return addNumber();
    if (c == '\'') {
      const std::string text = from_.takeText();
      out_ += text;
      return !text.empty();
    }
    if (c == '#') {
      // The next record begins here, so this one was never closed. Stopping before the sign leaves
      // that record to be read.
      if (IFCScanner::beginsRecord(from_.rest())) return false;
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
      // A word is a typed value only with a bracket behind it: IfcLabel('oak') goes on as IFCLABEL
      // and a list of one.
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
      if (from_.atEnd() || from_.next() == ';' || IFCScanner::beginsRecord(from_.rest())) return false;
      isDamaged = true;
      // A text is taken as a whole, so that a comma or bracket inside it does not pass for the end
      // of the value.
      if (from_.next() == '\'') from_.takeText();
      else from_.take();
    }
    return true;
  }
public:
  Values(std::string& out, IFCScanner& from, IFCPiece& piece) : out_(out), from_(from), piece_(piece) {}
  bool isDamaged = false;

  // "(…)", with a value for each attribute at least. False: it cannot be read.
  bool addRecord(const IFCEntity& entity) { return addList(entity.attributes, 0); }
  bool addList(std::span<const IFCAttribute> attributes, int depth) {
    const std::size_t wanted = attributes.size();
    if (depth > kDeepest || !from_.takes("(")) return false;
    out_ += '(';
    std::size_t values = 1;
    for (;; ++values) {
      // Nested lists and typed values come without attributes and keep the setting of the
      // attribute they stand in.
      if (wanted > 0) leads_ = values <= wanted && holdsInstances(attributes[values - 1].type);
      from_.skipSpace();
      const char c = from_.next();
      // Nothing between two commas is an unset value. "()" stays an empty list when nested, but in
      // a record with attributes it is a first value left out.
      const bool isEmpty = c == ',' || (c == ')' && (values > 1 || wanted > 0));
      if (isEmpty) out_ += '$';
      else if (c != ')' && (from_.atEnd() || c == ';' || !addOne(depth))) return false;
      if (!skipStray()) return false;
      if (from_.take() == ')') break;
      out_ += ',';
    }
    isDamaged |= wanted > 0 && values > wanted;
    // Fills up a record that is too short: for three attributes, ('a',) has $ as its second value
    // and gets one more here, giving ('a',$,$).
    for (; values < wanted; ++values) out_ += ",$";
    out_ += ')';
    return true;
  }
};

const IFCEntity* findEntity(std::string_view word) {
  // takePlain looks a keyword up as it stands, so one in small letters is only recognised here.
  std::string keyword(word);
  for (char& c : keyword) c = char(c >= 'a' && c <= 'z' ? c - 32 : c);
  return findIfcKeyword(keyword);
}

}  // namespace

// --- numbers

bool IFCPiece::isNew(std::uint64_t number) {
  // Numbers from limit_ on are not remembered and count as new each time, so they may be mentioned
  // more than once.
  if (number >= limit_) return true;
  // At least doubles, up to limit_: with 100 places, number 150 makes it 200.
  if (number >= known_.size()) known_.resize(std::min(limit_, std::max<std::size_t>(number + 1, 2 * known_.size())));
  const bool isKnown = known_[number];
  known_[number] = true;
  return !isKnown;
}
IFCPiece::Number IFCPiece::brief(std::uint64_t number) {
  if (number < kFar) return Number(number);
  // A number too great for the short form is kept in far_, and kFar plus its place there stands
  // for it: the first becomes kFar itself.
  far_.push_back(number);
  return Number(kFar + far_.size() - 1);
}
void IFCPiece::mention(std::string_view digits) {
  const std::uint64_t number = IFCNumbers::read(digits);
  // The record being read is not in records yet, so their count is its place.
  if (isNew(number)) mentions.push_back({brief(number), std::uint32_t(records.size())});
}

// --- records

// "#12=IFCWALL('2O2…',#3,…);", as most programs write it, or with a space behind the sign.
bool IFCPiece::takePlain(IFCScanner& scanner) {
  // The quick way: the values stay where they are in the text, without a copy. When it returns
  // false the scanner has not moved, and takeRecord starts at the same place.
  const char *const text = scanner.rest().data(), *at = text;
  if (*at++ != '#') return false;
  while (IFCScanner::isDigit(*at)) ++at;
  const std::string_view digits(text + 1, at);
  if (digits.empty() || *at++ != '=') return false;
  if (*at == ' ') ++at;
  const char* const word = at;
  while (*at != '(' && IFCScanner::isWordPart(*at)) ++at;
  const IFCEntity* entity = findIfcKeyword({word, at});
  const char* const end = entity ? endOfPlainValues(at, *entity, *this) : nullptr;
  if (!end || *end != ';') return false;
  const std::uint64_t number = IFCNumbers::read(digits);
  // Called for its effect: the number is now known, so a later reference to it is no new mention.
  isNew(number);
  records.push_back({entity, at, std::uint32_t(end - at), brief(number)});
  scanner.goOnAt(scanner.rest().substr(std::size_t(end + 1 - text)));
  return true;
}

IFCPiece::State IFCPiece::takeRecord(IFCScanner& scanner) {
  const char* const begin = scanner.rest().data();
  scanner.takes("#");  // some have lost it
  const std::string_view digits = scanner.takeWord();
  if (digits.empty() || !std::ranges::all_of(digits, IFCScanner::isDigit) || !scanner.takes("=")) return State::Lost;
  const IFCEntity* entity = findEntity(scanner.takeWord());
  std::string written;
  Values values(written, scanner, *this);
  if (!entity || !values.addRecord(*entity)) return State::Lost;
  const std::uint64_t number = IFCNumbers::read(digits);
  isNew(number);
  records.push_back({entity, texts.keep(written), std::uint32_t(written.size()), brief(number)});
  // A missing semicolon is forgiven if the next record follows at once. Otherwise the rest is
  // skipped and the record counts as damaged.
  const bool ends = scanner.takes(";") || scanner.atRecord();
  if (!ends) scanner.skipRecord();
  // The values now lie in texts, away from the file's text, so the original stretch is noted for
  // textOf. Records are counted from 1 here, as the new one is already in.
  moved_.push_back({std::uint32_t(records.size()), {begin, scanner.rest().data()}});
  return !ends || values.isDamaged ? State::Damaged : State::Sound;
}

std::string_view IFCPiece::textOf(const Record& r) const {
  // The place comes from the address, so r must be an element of records and not a copy.
  const auto number = std::uint32_t(&r - records.data() + 1);
  // moved_ grows along with records and is therefore in ascending order, as the binary search
  // needs.
  const auto found = std::ranges::lower_bound(moved_, number, {}, &Moved::record);
  if (found != moved_.end() && found->record == number) return found->text;
  // A plain record's values lie in the file's text, with only the keyword, equals sign and digits
  // between them and its own sign. The one added below takes in the semicolon.
  const char* begin = r.values;
  while (*begin != '#') --begin;
  return {begin, r.values + r.size + 1};
}

void IFCPiece::read(std::string_view text, const char* end) {
  limit_ = std::min<std::size_t>(text.size(), kFar);
  constexpr std::size_t kShortRecord = 40;  // they are seldom shorter
  records.reserve(std::size_t(end - text.data()) / kShortRecord);
  IFCScanner scanner(text);
  std::size_t reread = 0;
  for (scanner.skipSpace(); scanner.rest().data() < end; scanner.skipSpace()) {
    if (takePlain(scanner)) continue;
    if ((endsData = scanner.takes("ENDSEC"))) return;
    const std::string_view record = scanner.rest();
    const State state = takeRecord(scanner);
    if (state == State::Sound) continue;
    std::size_t length = record.size() - scanner.rest().size();
    if (state == State::Lost) {  // the next one may begin within what was taken for a part of it
      // Going back to the second character finds records that the lost one swallowed. The budget
      // keeps repeated reading in proportion: for 1,000,000 characters it is 5,000,000, and after
      // that reading goes on behind the lost stretch.
      if ((reread += length) < 4 * text.size() + 1'000'000) scanner.goOnAt(record.substr(1));
      while (!scanner.atEnd() && !IFCScanner::beginsRecord(scanner.rest()) && !scanner.rest().starts_with("ENDSEC;"))
        scanner.take();
      length = record.size() - scanner.rest().size();
    }
    losses.push_back({std::uint32_t(records.size()), record.substr(0, length), state == State::Lost});
  }
  // Records begin before end but may run past it, and then what stands at end belongs to the last
  // one.
  isTorn = scanner.rest().data() > end;
}

}  // namespace Vantrel::Engine
