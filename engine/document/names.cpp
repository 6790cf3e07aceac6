#include "engine/document/names.h"
#include <unordered_map>
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

// Bytes of the white space at the beginning of the text; 0: it begins with something else.
static std::size_t blankAt(std::string_view text) {
  static constexpr std::string_view ascii = " \t\n\v\f\r";
  if (text.empty()) return 0;
  if (ascii.find(text[0]) != std::string_view::npos) return 1;
  if (text.starts_with("\u0085") || text.starts_with("\u00A0")) return 2;
  const std::string_view three = text.substr(0, 3);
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
  if (trimmed(value).empty()) throw ArgumentException("The value cannot be empty.", argName, FunctionId::ofMember());
  if (hasProhibitedChars(value))
    throw ArgumentException("The name cannot contain these prohibited chars-\"\\ : { } [ ] | ; < > ? ` ~\".", argName,
                            FunctionId::ofMember());
}

const Field* getNameField(const Element& e) {
  const ARuntimeClass& c = e.getRuntimeClass();
  return c.nameField < 0 ? nullptr : &c.fields[std::size_t(c.nameField)];
}

bool isNameFree(const Element& e, const std::string& name) {
  bool free = !name.empty();
  const auto test = [&](const Element& other) {
    if (&other != &e && e.isNamedAmong(other) && other.getName() == name) free = false;
  };
  if (free) e.document().elements().each(e.getRuntimeClass(), test);
  return free;
}

namespace {
struct Counted {  // "Level 3"; what has no number is the first one
  std::string stem;
  int number;
};
}  // namespace
static Counted countedOf(const std::string& name) {
  const std::size_t digits = name.size() - (name.find_last_not_of("0123456789") + 1), stem = name.size() - digits;
  if (digits == 0 || digits >= 9) return {name + " ", 1};
  return {name.substr(0, stem), std::stoi(name.substr(stem))};
}

std::string nextName(const std::string& name, FunctionRef<bool(const std::string&)> isFree) {
  auto [stem, number] = countedOf(name);
  std::string next;
  do next = stem + std::to_string(++number);
  while (!isFree(next));
  return next;
}

namespace {
// Who has which name, for those who look for a free one. Old entries stay: whoever asks looks again.
class Names final : public Overview {
  const ADocument& document_;
  std::unordered_map<std::string, int> starts_;  // by stems: from there on all are taken up to the latest
  std::unordered_map<std::string, kvx::set<ElementId>> owners_;
  std::unordered_map<std::string, std::string> latest_;  // that was given in place of another; all before are taken
public:
  explicit Names(const ADocument& document) : document_(document) {
    document.elements().each([&](const Element& e) { changed(e); });
  }
  void changed(const Element& e) override {
    if (canBeNamed(e) && !e.getName().empty()) add(e);
  }
  void gone(const Element&) override { latest_.clear(); }
  void add(const Element& e) { owners_[e.getName()].insert(e.id()); }
  bool isFree(const Element& e, const std::string& name) const {
    const auto owners = owners_.find(name);
    return owners == owners_.end() || std::none_of(owners->second.begin(), owners->second.end(), [&](ElementId id) {
             const Element* other = document_.find(id);
             return other && other != &e && e.isNamedAmong(*other) && other->getName() == name;
           });
  }
  std::string next(const Element& e) {
    const Counted own = countedOf(e.getName());
    const std::string stem = e.getRuntimeClass().name + '\n' + own.stem;
    std::string& latest = latest_[stem];
    int& start = starts_[stem];
    const bool isKnown = !latest.empty() && own.number >= start && own.number <= countedOf(latest).number;
    const bool goesOn = isKnown && !isFree(e, latest);  // not of others that may have the same names
    if (!goesOn) start = own.number;
    return latest = nextName(goesOn ? latest : e.getName(), [&](const std::string& name) { return isFree(e, name); });
  }
};
}  // namespace

// Who looks for a free name may ask before the element is renewed.
void assignName(const Element& e, const std::string& name) {
  if (e.getName() == name) return;
  Element& writable = *e.document().edit(e);
  *static_cast<std::string*>(getNameField(e)->of(writable)) = name;
  e.document().overview<Names>().add(e);
}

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
  const std::size_t colon = name.find(':', 1);
  return trimmed(colon == std::string::npos ? name : name.substr(colon + 1));
}

}  // namespace Vantrel::Engine
