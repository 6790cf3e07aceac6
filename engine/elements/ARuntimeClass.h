// The descriptor of an engine class: its name, its parent and, for elements, the table of its fields.
#pragma once
#include <cstring>
#include <string>
#include <vector>
#include "engine/elements/FieldType.h"
#include "engine/elements/Limit.h"
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {
class Element;
}
namespace Vantrel::Engine {

class Element;
class ARuntimeClass;

class AObject {  // root of the engine's classes
  friend class ARuntimeClass;
  const ARuntimeClass* class_ = nullptr;  // copies have it from the prototype; so nobody needs to call the object
public:
  virtual ~AObject() = default;
  const ARuntimeClass& getRuntimeClass() const { return *class_; }
};

// What an id in a field means: how the element with the field (the user) hangs on the one that it names (the used). All
// ids follow their elements in copies that are made together; when the used one goes and the user stays, they are
// cleared.
enum class Link : std::uint8_t {
  None,      // holds no ids
  Needs,     // a material and its pattern: it is told nothing, but would miss it
  Remarks,   // a view and what it hides: nobody would miss it
  Gathers,   // an array, a group, and their members
  GoesWith,  // a division and what it divides: it comes along, and is told nothing
  Joins,     // connections, slots: of these two alone
  Belongs,   // a member and its group
  Measures,  // a dimension and what it measures
  Uses,      // a tag and its room
  Follows,   // a gutter and its roofs: it stays while one of them does
  StandsOn,  // furniture and the floor that is there, be it a new one
  DiesWith,  // a wall and its type
  LiesIn,    // a footing and its wall, a cut and its cutter, a bar and its concrete: an element of its own
  PartOf,    // a panel and its curtain wall: made by that, and shown in its place
  Shapes,    // a line and its sketch
  Holds,     // what cannot go while somebody needs it, as a phase
  StandsIn,  // a door and its wall
};
struct LinkRole {
  bool renews;           // the user, when the used one changes
  bool dies;             // the user, with the used one
  bool shapes;           // the used one is renewed when the user changes, comes or goes
  bool holds;            // the used one cannot be deleted
  bool lostInCopies;     // that are made of the user alone
  bool carried;          // the user goes where all go that it uses so, and is copied with them: engine/placement
  bool apart = false;    // other such users of the used one do not hear of this one
  bool gathers = false;  // the user has a place of its own, and goes along when all go that it uses so
  bool spares = false;   // the user can do without the used one: for its sake, nobody gets that back who deleted it
};
inline constexpr LinkRole linkRoles[]{
    //          renews dies   shapes holds  lost   carried apart gathers spares
    /* None     */ {false, false, false, false, false, false},
    /* Needs    */ {false, false, false, false, false, false},
    /* Remarks  */ {false, false, false, false, false, false, false, false, true},
    /* Gathers  */ {false, false, false, false, false, false, false, true, true},
    /* GoesWith */ {false, false, false, false, false, true},
    /* Joins    */ {false, false, false, false, true, false, false, false, true},
    /* Belongs  */ {false, true, false, false, true, false},
    /* Measures */ {true, false, false, false, true, false},
    /* Uses     */ {true, false, false, false, false, false},
    /* Follows  */ {true, false, false, false, false, true},
    /* StandsOn */ {true, false, false, false, false, true, false, false, true},
    /* DiesWith */ {true, true, false, false, false, false},
    /* LiesIn   */ {true, true, false, false, false, true},
    /* PartOf   */ {true, true, false, false, false, true},
    /* Shapes   */ {true, true, true, false, false, true},
    /* Holds    */ {true, false, false, true, false, false},
    /* StandsIn */ {true, true, true, false, false, true, true},
};
constexpr const LinkRole& roleOf(Link link) { return linkRoles[int(link)]; }

// Whom a change of a field concerns. Nobody: the element alone is renewed, however many use it (a name, a mark).
enum class Concerns : std::uint8_t { Users, Nobody };

// What an element has for itself, though others are like it: as the members of one group are like those of the next.
enum class Own : std::uint8_t {
  No,
  Number,       // by which users tell it from others of its kind: engine/document/numbers.h
  InEachPlace,  // it remembers this, or a program has worked it out for this one alone
  InEachPart,   // of parts alone: a foot of a table is turned as that is
};

struct Traits {
  Link link = Link::None;
  BuiltInParameter parameter = BuiltInParameter::INVALID;
  Concerns concerns = Concerns::Users;
  Placed placed = Placed::None;
  Limit limit = Limit::None;
  Own own = Own::No;
  // Of any of these, in any order. What is measured as a height has that limit.
  template<class... T>
  requires((std::is_same_v<T, Link> || std::is_same_v<T, BuiltInParameter> || std::is_same_v<T, Concerns> ||
            std::is_same_v<T, Placed> || std::is_same_v<T, Limit> ||
            std::is_same_v<T, Own>)&&...) constexpr Traits(T... traits) {
    (set(traits), ...);
  }
private:
  constexpr void set(Link l) { link = l; }
  constexpr void set(BuiltInParameter p) { parameter = p; }
  constexpr void set(Concerns c) { concerns = c; }
  constexpr void set(Limit l) { limit = l; }
  constexpr void set(Own o) { own = o; }
  constexpr void set(Placed at) {
    placed = at;
    if (at == Placed::Elevation) limit = Limit::Offset;
  }
};

// Some fields of one class, a bit for each. From the 65th on they share bits: a set may name too many, never too few.
using FieldSet = std::uint64_t;
constexpr FieldSet kAllFields = ~FieldSet(0);

class Field {
public:
  const char* name;
  std::uint32_t offset;
  StorageType storage;  // as its type says: asked so often that one look less matters
  const FieldType* type;
  Traits traits;
  FieldSet bit;
  const void* of(const Element& e) const { return reinterpret_cast<const char*>(&e) + offset; }
  void* of(Element& e) const { return reinterpret_cast<char*>(&e) + offset; }
  const LinkRole& role() const { return roleOf(traits.link); }

  // May this value be in a model? The one place that says so: it is asked of all that changes, of all that is read from
  // a file, and of what parameters are set to. mayBeWrong: it has to be asked.
  bool mayBeWrong() const { return type->isPossible || traits.limit != Limit::None; }
  bool isPossible(const void* value) const {
    if (traits.limit != Limit::None) return isWithin(traits.limit, *static_cast<const double*>(value));
    return !type->isPossible || type->isPossible(value);
  }

  bool equal(const Element& a, const Element& b) const { return equal(of(a), of(b)); }
  bool equal(const void* a, const void* b) const {  // no call for the most common kinds
    const auto same = [&]<class T>(const T* x) { return *x == *static_cast<const T*>(b); };
    if (isId()) return same(static_cast<const ElementId*>(a));
    if (storage == StorageType::Double) return same(static_cast<const double*>(a));
    if (storage == StorageType::String) return same(static_cast<const std::string*>(a));
    return type->equal(a, b);
  }
  template<class F> void eachId(const Element& e, F f) const {  // most links are plain ids: no call for those
    if (!isId()) return type->readIds(of(e), f);
    if (const ElementId id = *static_cast<const ElementId*>(of(e)); id.get_IntegerValue() >= 0) f(id);
  }
  bool isId() const { return storage == StorageType::ElementId; }
};

struct Property {  // a built-in parameter that is computed
  BuiltInParameter id;
  StorageType storage;
  ParameterValue (*get)(const Element&);
  void (*set)(Element&, const ParameterValue&);  // null: read-only
  FieldSet from;    // the fields that it follows from; earlier states know theirs. 0: other elements have a part in it
  bool isOptional;  // some elements of the class lack it, and get gives nothing
};

// Eight bytes of the elements of a class. Where they are equal, so are the fields that lie there.
using Word = std::uint64_t;
struct FieldsOfWord {
  std::uint16_t first = 0, count = 0;
};
inline Word wordOf(const Element& e, std::uint32_t number) {
  Word word;
  std::memcpy(&word, reinterpret_cast<const char*>(&e) + number * sizeof word, sizeof word);
  return word;
}

class ARuntimeClass {
public:
  std::string name;
  const ARuntimeClass* parent = nullptr;
  static constexpr int kDeepest = 12;
  // The classes from the root to this one, by their depths: so one look tells whether it is of a kind.
  int depth = 0;
  const ARuntimeClass* line[kDeepest] = {};
  int number = 0;                    // place in the list of classes
  std::vector<int> family;           // the numbers of this class and of all below it, ascending
  std::uint32_t bytes = 0;           // that an element takes up by itself
  std::vector<Field> fields, links;  // links: the fields that hold ids
  std::vector<Field> uses;           // those of them that renew the element with what they lead to
  std::vector<Field> shapes;         // and those that shape it
  std::vector<Field> places;         // fields that say where the element stands
  // Fields whose bytes tell that they are equal: the bits in each word that belong to them. And the rest.
  std::vector<Word> telling;
  std::vector<FieldsOfWord> fieldsOfWords;
  std::vector<int> others;
  int nameField = -1;      // that holds an element's name; -1: it cannot have one
  int numberField = -1;    // the same of its number
  FieldSet linking = 0;    // fields that hold ids
  FieldSet doubtful = 0;   // fields whose values may be wrong
  FieldSet loud = 0;       // fields that concern others, too
  FieldSet shaping = 0;    // and those of them that may shape it or others: no names, no phases
  FieldSet own = 0;        // fields of which each place of a group has its own
  bool internal = false;   // see InternalElement
  bool annotates = false;  // its elements may write on drawings: see Element::annotate
  std::vector<Property> properties;
  // Takes what an earlier version wrote into a field that has another form today. Null: there is no such field.
  void (*readEarlier)(Element&, std::string_view field, Reader& value) = nullptr;
  Owner<Element> prototype;  // every new element is a copy of it
  using Creator = Tarsil::Ref<Tarsil::DB::Element> (*)(const AObject&);
  Creator (*wrapper)(const AObject&) = nullptr;  // says who makes an element's public object; set by the interface

  void adopt(Owner<Element> first);  // the prototype
  bool isKindOf(const ARuntimeClass& c) const { return line[c.depth] == &c; }
  Owner<Element> create() const;
  static Owner<Element> copyOf(const Element& e);  // as it is now; it stands in no document
  const Field* field(BuiltInParameter id) const {  // null: none of them holds it. One look finds most
    const Field* f = likely[unsigned(id) % 64];
    return f && f->traits.parameter == id ? f : search(id);
  }
  const Field* curve() const;    // that its elements follow, as walls their line; null: they follow none
  const Field* likely[64] = {};  // the latest of the fields whose parameters end like this
  template<class E, class T> FieldSet bitOf(T E::*field) const {  // bitOf(&VWall::height)
    const E& e = static_cast<const E&>(*prototype);
    const Field* const f = fieldAt(std::uint32_t((const char*)&(e.*field) - (const char*)prototype.ptr()));
    return f ? f->bit : 0;
  }
  // Those of these fields in which two elements of this class differ.
  FieldSet differences(const Element& a, const Element& b, FieldSet among = kAllFields) const;
  FieldSet swapFields(Element& a, Element& b) const;  // and gives the differences
  // The same where only one word may differ, and is all that is known of the other element.
  FieldSet differences(const Element& e, std::uint32_t word, Word other, FieldSet among = kAllFields) const;
  FieldSet swapWord(Element& e, std::uint32_t word, Word& other) const;
  const Property* property(BuiltInParameter id) const;
  // The first of these fields whose value may not be in a model; null: the element is sound.
  const Field* findImpossible(const Element& e, FieldSet among = kAllFields) const;

  static const std::vector<Owner<ARuntimeClass>>& all();
  static const ARuntimeClass* find(std::string_view name);
private:
  const Field* search(BuiltInParameter id) const;
  const Field* fieldAt(std::uint32_t offset) const;
};

template<class C> inline constinit ARuntimeClass* descriptorOf = nullptr;  // set by addClass
[[noreturn]] void throwUnlisted(const char* signature);
template<class C> ARuntimeClass& classOf() {
  if (!descriptorOf<C>) throwUnlisted(__PRETTY_FUNCTION__);
  return *descriptorOf<C>;
}

}  // namespace Vantrel::Engine
