/*
 * Keeps the list of element classes and what is known of the fields of each, and compares and
 * swaps elements by it. addAllClasses fills the list, bases first; describe builds a prototype of
 * a class in memory of its own, and report notes each field by its distance from the start of that
 * memory. The resulting tables tell which bytes of an element belong to which fields, so
 * differences, swapFields and swapWord can pass over equal words quickly and look closely only at
 * the fields that may differ.
 */
#include <algorithm>
#include <bit>
#include <cstring>
#include "engine/elements/addClasses.h"
#include "runtime/storage/Records.h"
#include "runtime/Type.h"

namespace Vantrel::Engine {

Element::Element() = default;
Element::Element(const Element&) = default;
Element::~Element() = default;

// Made at the first call, so it is there however early somebody asks for it.
static std::vector<Owner<ARuntimeClass>>& classes() {
  static std::vector<Owner<ARuntimeClass>> all;
  return all;
}
const std::vector<Owner<ARuntimeClass>>& ARuntimeClass::all() { return classes(); }

const ARuntimeClass* ARuntimeClass::find(std::string_view name) {
  for (const auto& c : classes())
    if (c->name == name) return c.ptr();
  return nullptr;
}

void ARuntimeClass::adopt(Owner<Element> first) {
  first->class_ = this;
  prototype = std::move(first);
}

// A new element starts with the values of the prototype, which must have been adopted before.
Owner<Element> ARuntimeClass::create() const { return prototype->clone(); }
Owner<Element> ARuntimeClass::copyOf(const Element& e) { return e.clone(); }

const Field* ARuntimeClass::search(BuiltInParameter id) const {
  // Fields without a parameter bear INVALID, too: the first of them would be found.
  if (id == BuiltInParameter::INVALID) return nullptr;
  for (const Field& f : fields)
    if (f.traits.parameter == id) return &f;
  return nullptr;
}

const Field* ARuntimeClass::fieldAt(std::uint32_t offset) const {
  const std::size_t word = offset / sizeof(Word);
  const auto [first, count] = word < fieldsOfWords.size() ? fieldsOfWords[word] : FieldsOfWord();
  for (int i = first; i < first + count; ++i)
    if (fields[i].offset == offset) return &fields[i];
  // Fields without bytes to compare are in no word's range, so they are looked up one by one.
  for (int i : others)
    if (fields[i].offset == offset) return &fields[i];
  return nullptr;
}

const Field* ARuntimeClass::curve() const {
  for (const Field& f : places)
    if (f.type->isCurve) return &f;
  return nullptr;
}

const Property* ARuntimeClass::property(BuiltInParameter id) const {
  // From the class up to its bases: where both have the parameter, the property of the derived
  // class wins.
  for (const ARuntimeClass* c = this; c; c = c->parent)
    for (const Property& p : c->properties)
      if (p.id == id) return &p;
  return nullptr;
}

const Field* ARuntimeClass::findImpossible(const Element& e, FieldSet among) const {
  // Field i has bit i % 64, so fields 3 and 67 share bit 3 and are both tested when either is
  // asked for. Each round clears the lowest bit that is left.
  for (FieldSet left = among & doubtful; left; left &= left - 1)
    for (auto i = std::size_t(std::countr_zero(left)); i < fields.size(); i += 64)
      if (const Field& f = fields[i]; !f.isPossible(f.of(e))) return &f;
  return nullptr;
}

// --- two elements of one class

using Words [[gnu::vector_size(16), gnu::may_alias]] = Word;
constexpr std::size_t kAtOnce = 8;  // looked at together: as a rule, all of them are equal

// Elements and the lists of their words begin where such pairs of words may lie.
static bool differ(const Word* a, const Word* b, const Word* where) {
  const auto pair = [](const Word* words, int i) -> const Words& { return reinterpret_cast<const Words*>(words)[i]; };
  const auto unlike = [&](int i) { return (pair(a, i) ^ pair(b, i)) & pair(where, i); };
  const Words any = unlike(0) | unlike(1) | unlike(2) | unlike(3);
  return any[0] | any[1];
}

// Runs f on the fields in which they may differ, each once.
template<class F> static void eachUnlike(const ARuntimeClass& c, const Element& a, const Element& b, F f) {
  const auto *x = reinterpret_cast<const Word*>(&a), *y = reinterpret_cast<const Word*>(&b);
  // A mask of the bytes that belong to fields: unlike bytes elsewhere, such as derived data, do
  // not count.
  const Word* const telling = c.telling.data();
  int next = 0;  // a field may go over several words
  for (std::size_t i = 0, size = c.telling.size(); i < size;) {
    const std::size_t end = std::min(i + kAtOnce, size);
    // differ reads exactly kAtOnce words, so a shorter rest at the end is gone through word by
    // word.
    if (end == i + kAtOnce && !differ(x + i, y + i, telling + i)) i = end;
    for (; i < end; ++i) {
      if (!((x[i] ^ y[i]) & telling[i])) continue;
      const auto [first, count] = c.fieldsOfWords[i];
      // If field 5 lies in words 3 and 4 and both differ, next is 6 after word 3, and word 4 does
      // not run it again. The range may also hold numbers of fields without bytes; those are left
      // to the loop over others.
      for (next = std::max<int>(next, first); next < first + count; ++next)
        if (c.fields[next].type->bytes > 0) f(c.fields[next]);
    }
  }
  for (int i : c.others) f(c.fields[i]);
}

FieldSet ARuntimeClass::differences(const Element& a, const Element& b, FieldSet among) const {
  FieldSet all = 0;
  eachUnlike(*this, a, b, [&](const Field& f) {
    // An unlike word only shows that one of its fields may differ, so each field is compared
    // itself.
    if (f.bit & among && !f.equal(a, b)) all |= f.bit;
  });
  return all;
}

FieldSet ARuntimeClass::swapFields(Element& a, Element& b) const {
  FieldSet all = 0;
  eachUnlike(*this, a, b, [&](const Field& f) {
    // A curve is replaced by another one, as a rule: reading both to be sure would take longer than all the rest.
    if (f.type->isCurve || !f.equal(a, b)) all |= f.bit;
    // Even if they count as equal: their bytes may be unlike all the same.
    f.type->swap(f.of(a), f.of(b));
  });
  return all;
}

// Compares the fields in one word of e with the same word given as a value. The word must be one
// that fieldsOfWords covers.
FieldSet ARuntimeClass::differences(const Element& e, std::uint32_t word, Word other, FieldSet among) const {
  const std::uint32_t begin = word * sizeof other;
  FieldSet all = 0;
  for (int i = fieldsOfWords[word].first, end = i + fieldsOfWords[word].count; i < end; ++i) {
    const Field& f = fields[i];  // which may begin in another word, or end there: then it is no number
    // With words of 8 bytes, a field of 4 bytes at offset 20 lies in word 2, which begins at 16:
    // it is compared with the bytes of other from its fourth on.
    const bool isHere = f.type->bytes > 0 && f.offset >= begin && f.offset + f.type->bytes <= begin + sizeof other;
    if (isHere && f.bit & among && !f.equal(f.of(e), reinterpret_cast<const char*>(&other) + f.offset - begin))
      all |= f.bit;
  }
  return all;
}

FieldSet ARuntimeClass::swapWord(Element& e, std::uint32_t word, Word& other) const {
  // Before anything is written, since it needs the old value in e.
  const FieldSet all = differences(e, word, other);
  // If now is 0x11AA, other 0x22BB and telling 0xFF00, unlike is 0x3300 and e gets 0x22AA: the
  // field's byte is taken over, the rest stays. Passing the word handed back in other swaps the
  // field back.
  const Word now = wordOf(e, word), unlike = (now ^ other) & telling[word];  // derived data may lie there, too
  other = now;
  const Word then = now ^ unlike;
  std::memcpy(reinterpret_cast<char*>(&e) + word * sizeof then, &then, sizeof then);
  return all;
}

static std::string shortName(const char* signature) {
  const std::string full = Tarsil::nameFromSignature(signature);
  // Without a dot, rfind gives npos, and adding 1 wraps it to 0: the whole name is kept.
  return full.substr(full.rfind('.') + 1);
}

void throwUnlisted(const char* signature) {
  throw EngineFault("the class " + shortName(signature) + " is not known: no header declares it as an ElementClass");
}

// --- describing a class

static ARuntimeClass* current = nullptr;
// Where the memory of the prototype under construction begins. Like current, it serves one class
// at a time: describing another one from within construct would overwrite both.
static const char* room = nullptr;

// The words in which this field lies, which is the last of its class so far.
static void addWords(ARuntimeClass& c, const Field& f) {
  const int number = int(c.fields.size()) - 1;
  if (f.type->bytes == 0) return c.others.push_back(number);
  for (std::uint32_t byte = f.offset; byte < f.offset + f.type->bytes; ++byte) {
    const std::size_t at = byte / sizeof(Word);
    // Both lists grow together, as eachUnlike uses one index for both.
    if (at >= c.telling.size()) c.telling.resize(at + 1), c.fieldsOfWords.resize(at + 1);
    FieldsOfWord& there = c.fieldsOfWords[at];
    if (there.count == 0) there.first = std::uint16_t(number);
    // A range without gaps: if fields 3 and 5 share a word, first is 3 and count is 3, though
    // field 4 may lie elsewhere.
    there.count = std::uint16_t(number + 1 - there.first);
    // A field of 4 bytes at offset 20 sets the upper 32 bits of word 2.
    c.telling[at] |= Word(0xff) << byte % sizeof(Word) * 8;
  }
}

// Notes a field in the class that describe is working on, so current and room must be set. It
// throws on a contradictory declaration before anything of that field is noted.
void report(const char* name, void* at, const FieldType& type, Traits traits) {
  const auto wrong = [&](const char* what) { throw EngineFault(current->name + "::" + name + " " + what); };
  for (const Field& f : current->fields) {
    if (std::strcmp(f.name, name) == 0) wrong("is declared twice, perhaps in a base class");
    if (traits.parameter != BuiltInParameter::INVALID && f.traits.parameter == traits.parameter)
      wrong("is bound to a parameter that is taken");
  }
  if (type.holdsIds != (traits.link != Link::None))
    wrong(type.holdsIds ? "holds ids: say with a Link what they mean" : "holds no ids, but has a Link");
  if (traits.limit != Limit::None && type.storage != StorageType::Double) wrong("has a Limit, but is no number");
  if (traits.own == Own::Number && type.storage != StorageType::String) wrong("is an Own::Number, but no text");
  // The bits start over after 64 fields: field 70 has the bit of field 6. So a set bit can stand
  // for several fields.
  const FieldSet bit = FieldSet(1) << current->fields.size() % 64;
  current->fields.push_back({name, std::uint32_t(static_cast<char*>(at) - room), type.storage, &type, traits, bit});
  // Only after the field is in the list, since addWords takes the last one.
  addWords(*current, current->fields.back());
  if (type.storage == StorageType::String && std::strcmp(name, "name") == 0)
    current->nameField = int(current->fields.size()) - 1;
  if (traits.own == Own::Number) current->numberField = int(current->fields.size()) - 1;
  if (traits.own == Own::Number || traits.own == Own::InEachPlace) current->own |= bit;
  if (type.holdsIds) {
    current->links.push_back(current->fields.back());
    current->linking |= bit;
  }
  if (roleOf(traits.link).renews) current->uses.push_back(current->fields.back());
  if (roleOf(traits.link).shapes) current->shapes.push_back(current->fields.back());
  if (traits.concerns == Concerns::Users) {
    current->loud |= bit;
    const bool shapes = traits.link == Link::None || (roleOf(traits.link).renews && !roleOf(traits.link).holds);
    if (shapes && type.storage != StorageType::String) current->shaping |= bit;
  }
  if (current->fields.back().mayBeWrong()) current->doubtful |= bit;
  const bool placed = type.holdsCurve || traits.placed != Placed::None;
  // Placed::Within keeps a field out of places even if it holds a curve, so curve() does not find
  // it.
  if (placed && traits.placed != Placed::Within) current->places.push_back(current->fields.back());
}

static void setLine(ARuntimeClass& c) {
  if (c.parent) std::copy(std::begin(c.parent->line), std::end(c.parent->line), c.line), c.depth = c.parent->depth + 1;
  if (c.depth == ARuntimeClass::kDeepest) throw EngineFault(c.name + " has too many bases");
  // Each base stands at its own depth in the line, so one look there tells whether a class derives
  // from it.
  c.line[c.depth] = &c;
}

ARuntimeClass& describe(const char* signature, ARuntimeClass& parent, std::size_t size,
                        FunctionRef<Owner<Element>(void*)> construct) {
  Owner<ARuntimeClass> c(new ARuntimeClass);
  c->name = shortName(signature);
  c->parent = &parent;
  c->internal = parent.internal;
  // The number is the index in classes(), so no other class may be added before this one is.
  c->number = int(classes().size());
  setLine(*c);
  c->bytes = std::uint32_t(size);
  struct Room {
    std::size_t size;
    void* raw = Element::operator new(size);
    // Also runs when construct throws: then the memory is given back, and the class never gets
    // into the list.
    ~Room() {
      describing = false;
      if (raw) Element::operator delete(raw, size);
    }
  } memory{size};
  current = c.ptr();
  room = static_cast<char*>(memory.raw);
  describing = true;
  c->adopt(construct(memory.raw));
  const void* element = c->prototype.ptr();
  memory.raw = nullptr;  // the prototype's from now on
  // Offsets are counted from room but used from the Element, so both must begin at the same place.
  if (element != room) throw EngineFault(c->name + " must have ElementClass as its first base");
  // Only when all fields are in, since adding more could move those pointed to. Parameters with
  // the same remainder by 64 share a place, where the last field stays.
  for (const Field& f : c->fields)
    if (f.traits.parameter != BuiltInParameter::INVALID) c->likely[unsigned(f.traits.parameter) % 64] = &f;
  classes().push_back(std::move(c));
  const int number = classes().back()->number;
  // Enters the class in its own family and in that of each base, so a family holds a class and all
  // that derive from it.
  for (const ARuntimeClass* k = classes().back().ptr(); k; k = k->parent)
    classes()[k->number]->family.push_back(number);
  return *classes().back();
}

// Element does not go through describe, so its family and line are set here. It gets no prototype:
// create must not be called on it.
static Owner<ARuntimeClass> root() {
  Owner<ARuntimeClass> c(new ARuntimeClass);
  c->name = "Element";
  c->family = {0};
  setLine(*c);
  descriptorOf<Element> = c.ptr();
  return c;
}

void addListedClasses();  // all that headers declare: cmake/classes.cmake

void addAllClasses() {
  // A second call changes nothing.
  if (!classes().empty()) return;
  classes().push_back(root());
  addClass<InternalElement>();
  // Before the listed classes are added, since describe copies this flag from the parent just
  // once.
  descriptorOf<InternalElement>->internal = true;
  addListedClasses();
}

}  // namespace Vantrel::Engine
