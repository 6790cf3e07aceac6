/*
 * Reads the line-based schema text into a Schema and answers questions about it. parse() keeps
 * names as plain strings; number() then turns them into pointers, ids and relations, and throws
 * where a name leads nowhere; measure() walks the resulting tree to compute record and block
 * sizes. resolve() follows a type name to what an attribute holds. The pointers lead into the
 * vector of entities, so nothing may be added to it once number() has run.
 */
#include "ifc/schema/generate/schema.h"
#include <sstream>
#include <stdexcept>

// --- reading

Size takeSize(string& text) {  // "[2..]", "[..32]", "[1..3]" or "[22]" off the front
  const auto close = text.find(']'), dots = text.find("..");
  Size size;
  // Without dots find() gives npos, which is greater than any place: "[22]" becomes 22, 22, exact.
  if (dots > close) {
    size = {std::stoi(text.substr(1)), std::stoi(text.substr(1)), true};
  } else {
    // Dots at 1 mean no lower limit and dots right before the bracket no upper one; that side
    // keeps its 0. "[2..]" has its dots at 2 and the bracket at 4, so least is 2 and most stays 0.
    if (dots > 1) size.least = std::stoi(text.substr(1));
    if (dots + 2 < close) size.most = std::stoi(text.substr(dots + 2));
  }
  text.erase(0, close + 1);
  return size;
}

Type parseType(string text) {  // "list[1..] unique IfcLabel"
  Type type;
  if (const auto space = text.find(' '); space != string::npos) {
    const auto bracket = text.find('[');
    type.aggregate = text.substr(0, bracket);
    text.erase(0, bracket);
    type.size = takeSize(text);
    text.erase(0, text.rfind(' ') + 1);
  }
  const auto bracket = text.find('[');
  type.name = text.substr(0, bracket);
  // "string[22]" has its size behind the name. Behind an aggregate's element such a size is
  // ignored, as the aggregate's own is already there.
  if (bracket != string::npos && type.aggregate.empty()) {
    text.erase(0, bracket);
    type.size = takeSize(text);
  }
  return type;
}

Inverse parseInverse(const string& name, string text) {  // "set[0..1] IfcRelVoidsElement.RelatingBuildingElement"
  std::optional<Size> size;
  if (text.starts_with("set[")) {
    text.erase(0, 3);
    size = takeSize(text);
    text.erase(0, 1);
  }
  const auto dot = text.find('.');
  return {name, size, text.substr(0, dot), text.substr(dot + 1)};
}

Schema parse(std::istream& in) {
  Schema schema;
  // The list that indented lines add to; null while they describe an entity. It points into a
  // vector that may move as it grows, but a new unindented entry resets it first.
  vector<string>* items = nullptr;
  string line, first, second, third;
  for (int number = 1; std::getline(in, line); ++number) {
    if (line.empty() || line[0] == '#') continue;
    std::istringstream words(line);
    // A failed extraction leaves its string alone, so a short line would otherwise show words of
    // the line before.
    first = second = third = "";
    words >> first >> second >> third;
    const auto behind = [&](std::string_view mark) { return line.substr(line.find(mark) + mark.size()); };
    if (line[0] != ' ') {
      items = nullptr;
      if (first == "type") schema.types.push_back({second, parseType(behind("= "))});
      else if (first == "enum") items = &schema.enumerations.emplace_back(Named{second, {}}).items;
      else if (first == "select") items = &schema.selects.emplace_back(Named{second, {}}).items;
      else if (first == "entity" || first == "abstract") {
        Entity& e = schema.entities.emplace_back();
        e.name = second;
        e.abstract = first == "abstract";
        // The third word is passed over and the fourth is the supertype; without one super stays
        // empty, which marks a root.
        words >> e.super;
      } else throw std::runtime_error("line " + std::to_string(number) + ": what is \"" + first + "\"?");
    } else if (items) {
      for (std::istringstream all(line); all >> first;) items->push_back(first);
    } else if (second == "<-") {
      schema.entities.back().inverses.push_back(parseInverse(first, behind("<- ")));
    } else if (second == "derived") {
      schema.entities.back().derived.push_back(first.substr(0, first.size() - 1));
    } else {
      const bool optional = first.ends_with("?:");
      first.resize(first.size() - 1 - optional);
      schema.entities.back().attributes.push_back({first, parseType(behind(": ")), optional});
    }
  }
  return schema;
}

// --- what follows from it

Entity& entity(const Schema& s, const string& name, const string& asker) {
  const auto found = s.named.find(name);
  if (found == s.named.end()) throw std::runtime_error(asker + ": there is no \"" + name + "\"");
  return *found->second;
}

// Looks a name up among the plain types, then defined types, enumerations, selects and entities;
// asker only serves the message when none has it. An aggregate is resolved through its element, a
// defined type through what it stands for, keeping base, width and size from there while type and
// name become its own.
Value resolve(const Schema& s, const Type& type, const string& asker) {
  static const std::map<string, Value> plain{
      {"real", {"Real", "Real", 0, "IfcReal", "IfcReal", 8}},
      {"integer", {"Integer", "Real", 0, "IfcInt", "IfcInt", 4}},
      {"number", {"Number", "Real", 0, "IfcNumber", "IfcNumber", 16}},
      {"boolean", {"Boolean", "Real", 0, "IfcBool", "IfcLogic", 4}},
      {"logical", {"Logical", "Real", 0, "IfcLogic", "IfcLogic", 4}},
      {"string", {"String", "Real", 0, "IfcString", "IfcString", 8}},
      {"binary", {"Binary", "Real", 0, "IfcBinary", "IfcString", 8}},
  };
  if (!type.aggregate.empty()) {
    const Value e = resolve(s, {{}, {}, type.name}, asker);
    const string bag = type.aggregate == "set" ? "IfcSet<" : type.aggregate == "list" ? "IfcList<" : "IfcXArray<";
    return {"Aggregate", e.kind, e.type, bag + e.name + ">", "ifc::Values<" + e.base + ">", 16, type.size};
  }
  if (const auto p = plain.find(type.name); p != plain.end()) {
    Value v = p->second;
    v.size = type.size;
    return v;
  }
  if (const int t = place(s.types, type.name); t >= 0) {
    Value v = resolve(s, s.types[t].second, type.name);
    v.type = t;
    v.name = type.name;
    return v;
  }
  if (const int t = place(s.enumerations, type.name); t >= 0)
    return {"Enumeration", "Real", t, type.name, "ifc::AnyChoice", 4};
  if (const int t = place(s.selects, type.name); t >= 0) return {"Select", "Real", t, type.name, "ifc::Selection", 8};
  const Entity& e = entity(s, type.name, asker);
  return {"Reference", "Real", e.id, e.handle(), "IfcAnyHandle", 8};
}
Value resolve(const Schema& s, const Entity& e, const Attribute& a) {
  return resolve(s, a.type, e.name + '.' + a.name);
}

// Needs the chains from number(). An attribute's place here is the same in the records of all
// subtypes, since their chains begin with this one.
vector<std::pair<const Entity*, const Attribute*>> record(const Entity& e) {
  vector<std::pair<const Entity*, const Attribute*>> all;
  for (const Entity* part : e.chain)
    for (const Attribute& a : part->attributes) all.push_back({part, &a});
  return all;
}
size_t inherited(const Entity& e) { return record(e).size() - e.attributes.size(); }
bool computes(const Entity& e, const Attribute& a) { return std::ranges::count(e.derived, a.name) > 0; }

void number(Schema& s) {
  for (Entity& e : s.entities) {
    e.index = int(&e - s.entities.data());
    s.named[e.name] = &e;
  }
  // The names must all be in the map first, as a supertype may come later in the text.
  for (Entity& e : s.entities)
    if (!e.super.empty()) entity(s, e.super, e.name).subtypes.push_back(&e);
  // Numbers depth first, so an entity and all its subtypes have the ids from id to last: a root
  // that gets 5 and has two subtypes without further ones holds 5 to 7. The supertype's chain is
  // complete before it is copied.
  const auto visit = [&](auto& self, Entity& e) -> void {
    e.id = int(s.tree.size());
    s.tree.push_back(&e);
    if (!e.super.empty()) e.chain = s.named.at(e.super)->chain;
    e.chain.push_back(&e);
    std::ranges::sort(e.subtypes, {}, &Entity::name);
    for (Entity* sub : e.subtypes) self(self, *sub);
    e.last = int(s.tree.size()) - 1;
  };
  for (Entity& e : s.entities)
    if (e.super.empty()) visit(visit, e);

  for (const Entity& owner : s.entities)
    for (const Inverse& i : owner.inverses) {
      const Entity& referring = entity(s, i.entity, owner.name + '.' + i.name);
      // The attribute must be the named entity's own, not inherited; its place counts the
      // inherited ones before it, so 4 inherited and own place 1 give 5.
      const int own = place(referring.attributes, i.attribute);
      if (own < 0) throw std::runtime_error(owner.name + '.' + i.name + ": " + i.entity + " has no " + i.attribute);
      s.relations.push_back({&owner, &i, &referring, inherited(referring) + std::size_t(own)});
    }
  for (const Entity& e : s.entities) {
    vector<string> names;
    for (const auto& [part, a] : record(e)) names.push_back(a->name);
    for (const string& name : e.derived)
      if (!std::ranges::count(names, name)) throw std::runtime_error(e.name + " does not inherit " + name);
    std::ranges::sort(names);
    if (const auto twice = std::ranges::adjacent_find(names); twice != names.end())
      throw std::runtime_error(e.name + " has two attributes " + *twice);
  }
}

// To be run once, after number(): in tree order the supertypes already have their recordSize, and
// blockSize grows from its initial 8.
void measure(Schema& s) {
  const auto roundUp = [](int n, int step) { return (n + step - 1) / step * step; };
  for (Entity* e : s.tree) {
    int size = 0, align = 1;
    for (const Attribute& a : e->attributes) {
      // Values of 16 bytes align to 8. Widths 4 and 8 give places 0 and 8 and a record of 16.
      const int width = resolve(s, *e, a).width, step = std::min(width, 8);
      size = roundUp(size, step) + width;
      align = std::max(align, step);
    }
    e->recordSize = std::max(1, roundUp(size, align));
    // Each part begins at a multiple of 8: three parts without attributes, of 1 byte each, end at
    // 9, 17 and 25.
    for (const Entity* part : e->chain) e->blockSize = roundUp(e->blockSize, 8) + part->recordSize;
  }
}

vector<Entity*> entitiesOf(const Schema& s, const Named& select) {
  vector<Entity*> all;
  for (const string& item : select.items)
    if (const auto e = s.named.find(item); e != s.named.end()) all.push_back(e->second);
  for (const string& item : select.items)
    if (const int n = place(s.selects, item); n >= 0)
      std::ranges::copy(entitiesOf(s, s.selects[n]), std::back_inserter(all));
  return all;
}

vector<string> typesOf(const Schema& s, const Named& select) {
  vector<string> all;
  for (const string& item : select.items)
    if (const int n = place(s.selects, item); n >= 0)
      std::ranges::copy(typesOf(s, s.selects[n]), std::back_inserter(all));
    else if (!s.named.contains(item)) all.push_back(item);
  return all;
}

// A name that is no defined type gets the number behind the last one, where tables() puts the row
// for IfcNullStyle.
int typeId(const Schema& s, const string& name) {
  const int t = place(s.types, name);
  return t < 0 ? int(s.types.size()) : t;
}
