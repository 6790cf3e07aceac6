/*
 * Trims and checks names, finds the element that has a name, and makes up free names by counting
 * upwards. An index by names in small letters is filled from the whole document and then told of
 * changes. Its entries are only hints, so an answer is checked against the name that the element
 * has now. Names given since the last regeneration are fetched by withLatest or entered directly
 * with add. Numbers already tried are remembered as runs, so that a search need not begin anew
 * each time. The last functions describe elements to users.
 */
#include "engine/document/names.h"
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/document/findNamed.h"
#include "engine/document/NextNames.h"
#include "foundation/letters.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

// Bytes of the white space at the beginning of the text; 0: it begins with something else.
static std::size_t blankAt(std::string_view text) {
  static constexpr std::string_view ascii = " \t\n\v\f\r";
  if (text.empty()) return 0;
  if (ascii.find(text[0]) != std::string_view::npos) return 1;
  if (text.starts_with("\u0085") || text.starts_with("\u00A0")) return 2;
  const std::string_view three = text.substr(0, 3);
  // Compared byte by byte, which in UTF-8 follows the order of the code points. A text of fewer
  // than three bytes cannot match.
  if (three >= "\u2000" && three <= "\u200A") return 3;
  for (const char* blank : {"\u1680", "\u2028", "\u2029", "\u202F", "\u205F", "\u3000"})
    if (three == blank) return 3;
  return 0;
}

std::string trimmed(const std::string& text) {
  std::string_view rest = text;
  while (const std::size_t blank = blankAt(rest)) rest.remove_prefix(blank);
  for (bool more = true; more;) {
    more = false;
    // A blank must fill the whole ending: for " ab" blankAt finds one byte and not three, so
    // nothing is cut off.
    for (const std::size_t size : {1, 2, 3})
      if (rest.size() >= size && blankAt(rest.substr(rest.size() - size)) == size) {
        rest.remove_suffix(size);
        more = true;
        break;
      }
  }
  return std::string(rest);
}

bool hasProhibitedChars(const std::string& text) { return text.find_first_of("\\:{}[]|;<>?`~") != std::string::npos; }

void validateNameString(const std::string& value, const char* argName) {
  // Trimmed for this test only: a value with blanks around it passes.
  if (trimmed(value).empty()) throw ArgumentException("The value cannot be empty.", argName, FunctionId::ofMember());
  if (hasProhibitedChars(value))
    throw ArgumentException("The name cannot contain these prohibited chars-\"\\ : { } [ ] | ; < > ? ` ~\".", argName,
                            FunctionId::ofMember());
}

const Field* getNameField(const Element& e) {
  const ARuntimeClass& c = e.getRuntimeClass();
  return c.nameField < 0 ? nullptr : &c.fields[std::size_t(c.nameField)];
}

// "Level 2" is the second of those that begin with "Level ", as is "Level", which has no number yet. "P-02" comes after
// "P-01".
struct Counted {
  std::string stem;
  int number = 1;
  std::size_t width = 0;  // of a number that begins with a nought
  explicit Counted(const std::string& name) : stem(name + " ") {
    const std::size_t digits = name.size() - (name.find_last_not_of("0123456789") + 1);
    // Such a name is a stem as a whole and counts as number 1. With at most eight digits, stoi
    // stays within an int.
    if (digits == 0 || digits > 8) return;
    stem = name.substr(0, name.size() - digits);
    number = std::stoi(name.substr(stem.size()));
    if (name[stem.size()] == '0') width = digits;
  }
  std::string with(int other) const {
    const std::string digits = std::to_string(other);
    // With a width of 2, the number 2 becomes "02", while 10 needs no nought.
    return stem + std::string(std::max(width, digits.size()) - digits.size(), '0') + digits;
  }
  std::string kind() const { return stem + std::string(width, '0'); }  // each is counted by itself
};

// Remembers nothing from one call to the next, so it tries each number after that of the name
// until one is free.
std::string nextName(const std::string& name, FunctionRef<bool(const std::string&)> isFree) {
  return NextNames().next("", name, isFree);
}

// An entry of runs leads from a first number to the last one tried. With "Wall 1" to "Wall 3"
// taken, the first call stores 1 to 4 and returns "Wall 4". Once that is taken, the next call goes
// on from 4 and returns "Wall 5". The result has a higher number than the name that was passed.
std::string NextNames::next(const std::string& group, const std::string& name,
                            FunctionRef<bool(const std::string&)> isFree) {
  const Counted counted(name);
  const int number = counted.number;
  const auto isTaken = [&](int n) { return !isFree(counted.with(n)); };
  std::map<int, int>& runs = runs_[group + '\n' + counted.kind()];
  auto run = runs.upper_bound(number);
  if (run == runs.begin() || std::prev(run)->second < number) run = runs.emplace_hint(run, number, number);
  else if (!isTaken((--run)->second)) run->second = number;  // somebody has got another name
  // A run that reaches the start of another takes it over: 1 to 4 meets 4 to 9, goes on from 9 if
  // that is taken, and tries 10. A new run starts at its own last number, so it must be kept from
  // erasing itself.
  do {
    if (const auto more = runs.find(run->second); more != runs.end() && more != run) {  // these go on from here
      if (isTaken(more->second)) run->second = more->second;
      runs.erase(more);
    }
  } while (isTaken(++run->second));
  return counted.with(run->second);
}

// Splits the run at the freed number, so that next comes upon it again: releasing 4 in a run from
// 1 to 9 leaves 1 to 3 and 4 to 9.
void NextNames::release(const std::string& group, const std::string& name) {
  const Counted counted(name);
  const int number = counted.number;
  const auto known = runs_.find(group + '\n' + counted.kind());
  if (known == runs_.end()) return;
  std::map<int, int>& runs = known->second;
  const auto run = runs.lower_bound(number);
  if (run == runs.begin() || std::prev(run)->second < number) return;
  if (const int last = std::exchange(std::prev(run)->second, number - 1); last > number) runs[number] = last;
}

namespace {
// Who has which name, for those who look for a free one. Old entries stay until somebody asks for that name.
class Names final : public Overview {
  ADocument& document_;
  using Owners = std::unordered_map<std::string, kvx::set<ElementId>>;  // by names in small letters
  std::unordered_map<const ARuntimeClass*, Owners> owners_;  // by the class that brings the name: others never clash
  NextNames next_;
  std::vector<signed char> named_;  // by class: 1 yes, -1 no, 0 not known yet
  ADocument::Heard heard_;

  bool isNamed(const Element& e) {
    const auto number = std::size_t(e.getRuntimeClass().number);
    if (number >= named_.size()) named_.resize(number + 1);
    // The first element of a class answers for all others, so canBeNamed must not differ within a
    // class.
    if (named_[number] == 0) named_[number] = canBeNamed(e) ? 1 : -1;
    return named_[number] > 0;
  }
  // Climbs to the eldest class that still has a name field, so that all classes which inherit it
  // share one set of owners.
  Owners& ownersAmong(const ARuntimeClass& c) {
    const ARuntimeClass* eldest = &c;
    while (eldest->parent && eldest->parent->nameField >= 0) eldest = eldest->parent;
    return owners_[eldest];
  }
public:
  explicit Names(ADocument& document) : document_(document) {
    document.elements().each([&](const Element& e) { changed(e); });
  }
  void changed(const Element& e) override {
    if (isNamed(e) && !e.getName().empty()) add(e);
  }
  // Only the number is given back. The entry in owners_ stays until isFree comes upon it and finds
  // the element gone.
  void gone(const Element& e) override {
    if (isNamed(e)) next_.release(e.getRuntimeClass().name, e.getName());
  }
  Names& withLatest() {  // also with the names that elements have got since the last regeneration
    document_.eachNotRenewed(heard_, [&](const Element& e) { changed(e); });
    return *this;
  }
  void add(const Element& e) { ownersAmong(e.getRuntimeClass())[foldCase(e.getName())].insert(e.id()); }
  // Small letters only choose the entry. A clash needs the very same letters, so "Wall" and "wall"
  // can stand side by side. An element that is not named among its own kind may have any name.
  bool isFree(const Element& e, const std::string& name) {
    Owners& all = ownersAmong(e.getRuntimeClass());
    const auto owners = all.find(foldCase(name));
    if (owners == all.end() || !e.isNamedAmong(e)) return true;
    for (auto i = owners->second.begin(); i != owners->second.end();) {
      const Element* other = document_.find(*i);
      const std::string now = other ? other->getName() : "";
      if (now == name && other != &e && e.isNamedAmong(*other)) return false;
      // One that differs from the name only in case still belongs here. An element that is gone or
      // has been renamed to something else does not.
      if (now != name && foldCase(now) != owners->first) i = owners->second.erase(i);
      else ++i;
    }
    return true;
  }
  const Element* find(const ARuntimeClass& c, const std::string& name, bool inAnyCase,
                      FunctionRef<bool(const Element&)> test) {
    const Owners& all = ownersAmong(c);
    const std::string folded = foldCase(name);
    const auto owners = all.find(folded);
    if (owners == all.end()) return nullptr;
    for (const ElementId id : owners->second) {
      const Element* e = document_.find(id);
      if (!e || !test(*e)) continue;
      if (const std::string now = e->getName(); now == name || (inAnyCase && foldCase(now) == folded)) return e;
    }
    return nullptr;
  }
  std::string next(const Element& e) {
    const auto isFree = [&](const std::string& name) { return this->isFree(e, name); };
    return next_.next(e.getRuntimeClass().name, e.getName(), isFree);
  }
};
}  // namespace

bool isNameFree(const Element& e, const std::string& name) {
  return !name.empty() && e.document().overview<Names>().withLatest().isFree(e, name);
}

const Element* findNamed(const ADocument& document, const ARuntimeClass& c, const std::string& name, bool inAnyCase) {
  // The cast is needed because asking brings the index up to date.
  return const_cast<ADocument&>(document).overview<Names>().withLatest().find(
      c, name, inAnyCase, [&](const Element& e) { return &e.getRuntimeClass() == &c; });
}
const Element* findNamed(const ADocument& document, const ARuntimeClass& c, const std::string& name,
                         FunctionRef<bool(const Element&)> test) {
  return const_cast<ADocument&>(document).overview<Names>().withLatest().find(c, name, false, test);
}

// Who looks for a free name may ask before the element is renewed.
void assignName(const Element& e, const std::string& name) {
  if (e.getName() == name) return;
  // The class must have a name field, as getNameField is not tested for null below.
  Element& writable = *e.document().edit(e);
  *static_cast<std::string*>(getNameField(e)->of(writable)) = name;
  e.document().overview<Names>().add(e);
}

// A name that stays is entered at once, too. Of two new elements called "Wall" that are named
// among each other, the second then finds it taken and gets a number, such as "Wall 2".
void makeNameUnique(const Element& e) {
  if (!canBeNamed(e) || e.getName().empty()) return;
  Names& names = e.document().overview<Names>();
  if (names.isFree(e, e.getName())) names.add(e);
  else assignName(e, names.next(e));
}

// A name may say more in front, as "Walls : Plain wall": what counts comes after the first colon.
std::string getElementName(const Element& e) {
  std::string name = e.getName();
  if (const Element* type = e.document().find(e.typeId); type && name.empty()) name = type->getName();
  // The search begins at the second character, so a colon at the very front stays part of the
  // name.
  const std::size_t colon = name.find(':', 1);
  return trimmed(colon == std::string::npos ? name : name.substr(colon + 1));
}

// For users, who know nobody by a number. Rows have no category.
static std::string kindOf(const Element& e) {
  const ElementId id = e.getCategoryId();
  const auto* category = id == ElementId() ? nullptr : infoOf(BuiltInCategory(id.get_IntegerValue()));
  if (category) return category->label;
  const auto gathers = [](const Field& link) { return link.role().gathers; };
  return std::ranges::any_of(e.getRuntimeClass().links, gathers) ? "Array" : "";
}

// A room "Kitchen" with the number "12" and the id 345 gives "Kitchen 12 (345)". Without a name or
// such a text, the kind stands in front of the id, and without a kind the id stands alone, as it
// does when there is no element.
std::string describeElement(const ADocument& document, ElementId id) {
  const std::string number = std::to_string(id.get_IntegerValue());
  const Element* e = document.find(id);
  if (!e) return number;
  std::string name = getElementName(*e);
  for (const BuiltInParameter own : {BuiltInParameter::ROOM_NUMBER, BuiltInParameter::ALL_MODEL_MARK})
    if (const Field* f = e->getRuntimeClass().field(own); f && f->storage == StorageType::String)
      if (const auto& text = *static_cast<const std::string*>(f->of(*e)); !text.empty())
        name += (name.empty() ? "" : " ") + text;
  if (name.empty()) name = kindOf(*e);
  return name.empty() ? number : name + " (" + number + ")";
}

}  // namespace Vantrel::Engine
