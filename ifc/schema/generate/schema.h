// The schema as its text says it, and what follows from that.
#pragma once
#include <algorithm>
#include <istream>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using std::string, std::vector;

// --- its text

struct Size {
  int least = 0, most = 0;  // most 0: no limit
  bool exact = false;
};

struct Type {
  string aggregate;  // set, list, array or nothing
  Size size;
  string name;  // real … binary, or another type or an entity
};

struct Attribute {
  string name;
  Type type;
  bool optional;
};

struct Inverse {
  string name;
  std::optional<Size> size;  // none: a single instance
  string entity, attribute;
};

struct Entity {
  string name, super;
  bool abstract = false;
  vector<Attribute> attributes;
  vector<string> derived;
  vector<Inverse> inverses;

  // found out by number() and measure()
  int id = 0, last = 0, index = 0, recordSize = 1, blockSize = 8;
  vector<Entity*> subtypes, chain;  // chain: its supertypes, root first, and itself

  string code() const { return name == "Ifc2DCompositeCurve" ? "IfcD2CompositeCurve" : name; }
  string handle() const { return code() + "_Hnd"; }
};

struct Named {
  string name;
  vector<string> items;
};

struct Relation {  // an inverse attribute and the one that it answers for
  const Entity* owner;
  const Inverse* inverse;
  const Entity* referring;
  size_t attribute;  // its place in the referring record
};

struct Schema {
  vector<std::pair<string, Type>> types;
  vector<Named> enumerations, selects;
  vector<Entity> entities;  // in the order of the text, which gives the published numbers
  vector<Entity*> tree;     // every supertype before its subtypes: the toolkit's own numbers
  std::map<string, Entity*> named;
  vector<Relation> relations;
};

Schema parse(std::istream& in);
void number(Schema& s);   // links what names each other, and gives entities the toolkit's own numbers
void measure(Schema& s);  // the layout that programs count on

// --- questions

template<class Items> int place(const Items& items, const string& name) {  // -1 when it is not there
  const auto i = std::ranges::find_if(items, [&](const auto& item) {
    if constexpr (requires { item.name; }) return item.name == name;
    else return item.first == name;
  });
  return i == items.end() ? -1 : int(i - items.begin());
}

struct Value {     // what an attribute of some type holds
  string kind;     // ifc::Kind
  string element;  // of an aggregate
  int type = 0;    // place among the entities, enumerations, selects or defined types
  string name;     // the class that programs see
  string base;     // the hand-written class that it is but for its name
  int width = 8;   // the bytes that programs count on
  Size size = {};  // of the value itself, or of its type
};

Value resolve(const Schema& s, const Type& type, const string& asker);
Value resolve(const Schema& s, const Entity& e, const Attribute& a);

vector<std::pair<const Entity*, const Attribute*>> record(const Entity& e);  // inherited attributes first
size_t inherited(const Entity& e);
bool computes(const Entity& e, const Attribute& a);
vector<Entity*> entitiesOf(const Schema& s, const Named& select);  // its own, then those of the selects in it
vector<string> typesOf(const Schema& s, const Named& select);      // those of the selects in it stand in its place
int typeId(const Schema& s, const string& name);  // the one enumeration in a select comes behind the types
