/*
 * Turns the embedded schema text into linked tables and answers lookups from them. The constructor
 * reads the lines into maps by name, completes each entity after its supertype, numbers the tree
 * of entities so that kinship becomes a comparison of numbers, and then fills the selects and the
 * index by keyword. Names are views into the embedded text, and pointers lead to nodes of the
 * maps, so nothing may be erased once it has been handed out.
 */
#include "engine/ifcexchange/store/schema.h"
#include <algorithm>
#include <array>
#include <unordered_map>
#include <utility>
#include "runtime/Exceptions.h"
#include "runtime/files/embedFile.h"

EMBED_FILE(ifcSchema, "ifc2x3.schema")  // its head says how to read it

namespace Vantrel::Engine {

using Tarsil::Exceptions::EngineFault;

const IFCAttribute& IFCEntity::at(std::string_view attribute) const {
  const auto found = std::ranges::find(attributes, attribute, &IFCAttribute::name);
  if (found == attributes.end()) throw EngineFault(std::string(name) + " has no attribute " + std::string(attribute));
  return *found;
}
// Selects hold the entities of nested choices already, so one pass is enough. A type with neither
// entity nor select admits nothing.
bool admits(const IFCType& type, const IFCEntity& entity) {
  if (type.entity) return entity.isKindOf(*type.entity);
  return type.select &&
         std::ranges::any_of(type.select->entities, [&](const IFCEntity* e) { return entity.isKindOf(*e); });
}

namespace {

std::string_view takeWord(std::string_view& text) {  // off the front
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  const std::string_view word = text.substr(0, text.find(' '));
  text.remove_prefix(word.size());
  return word;
}

class Schema {
  using Words = std::vector<std::string_view>;
  struct Entity : IFCEntity {
    std::string_view superName{};
    std::vector<std::string_view> lines{};  // of its own attributes
    bool isComplete = false;
    std::vector<Entity*> below{};
  };
  std::unordered_map<std::string_view, std::string_view> types_;  // what each name stands for
  std::unordered_map<std::string_view, Words> enumerations_, alternatives_;
  std::unordered_map<std::string_view, IFCSelect> selects_;
  std::unordered_map<std::string_view, Entity> entities_;
  std::unordered_map<std::string_view, const IFCEntity*> byKeyword_;

  // An indented line belongs to the last heading: whole to an entity, word by word to an enum or
  // select, and to nothing after a type. Empty lines and those with # do not end a block.
  void read(std::string_view text) {
    Words* words = nullptr;
    Entity* entity = nullptr;
    while (!text.empty()) {
      std::string_view line = text.substr(0, text.find('\n'));
      text.remove_prefix(std::min(line.size() + 1, text.size()));
      if (line.empty() || line[0] == '#') continue;
      if (line[0] == ' ') {
        if (entity) entity->lines.push_back(line);
        else if (words)
          for (std::string_view word = takeWord(line); !word.empty(); word = takeWord(line)) words->push_back(word);
        continue;
      }
      const std::string_view kind = takeWord(line), name = takeWord(line);
      words = nullptr, entity = nullptr;
      if (kind == "type") types_[name] = line.substr(line.find("= ") + 2);
      else if (kind == "enum") words = &enumerations_[name];
      else if (kind == "select") words = &alternatives_[name];
      else {
        entity = &entities_[name];
        entity->name = name;
        entity->isAbstract = kind == "abstract";
        takeWord(line);  // the colon
        entity->superName = takeWord(line);
      }
    }
  }

  // A space means a list, cut at the last one: the type behind it is made first and then marked as
  // a list, with least 1 for "list[1..]". Lists within lists become one list with the outermost
  // bound.
  IFCType typeOf(std::string_view text) {  // "list[1..] unique IfcLabel", "string[22]"
    IFCType type;
    if (const std::size_t space = text.rfind(' '); space != std::string_view::npos) {
      type = typeOf(text.substr(space + 1));
      type.isList = true;
      type.isSet = text.starts_with("set");
      type.least = std::atoi(text.data() + text.find('[') + 1);
      return type;
    }
    text = text.substr(0, text.find('['));
    type.name = text;
    static const std::unordered_map<std::string_view, IFCType::Kind> plain{
        {"boolean", IFCType::Boolean}, {"logical", IFCType::Logical}, {"integer", IFCType::Integer},
        {"real", IFCType::Real},       {"number", IFCType::Real},     {"string", IFCType::Text},
        {"binary", IFCType::Text}};
    if (const auto known = plain.find(text); known != plain.end()) type.kind = known->second;
    else if (const auto named = types_.find(text); named != types_.end()) {
      // Kind and bounds come from what the name stands for, but the name stays the one asked for:
      // IfcLabel, not string.
      type = typeOf(named->second);
      type.name = text;
    } else if (const auto literals = enumerations_.find(text); literals != enumerations_.end())
      type.kind = IFCType::Enumeration, type.literals = &literals->second;
    else if (alternatives_.contains(text)) type.kind = IFCType::Select, type.select = &selects_[text];
    else type.kind = IFCType::Reference, type.entity = &entities_.at(text);
    // The select pointed to may still be empty; the constructor fills that same node later.
    return type;
  }

  // A choice reached by two ways is listed twice, which does admits no harm. Selects must not
  // contain each other, or this would not end.
  void complete(IFCSelect& select, const Words& alternatives) {  // with those of the choices in it
    for (const std::string_view name : alternatives) {
      const auto inner = alternatives_.find(name);
      if (inner != alternatives_.end()) complete(select, inner->second);
      else if (const IFCType type = typeOf(name); type.entity) select.entities.push_back(type.entity);
      else select.types.push_back(type);
    }
  }
  // Goes up first, since an entity's attributes begin with a copy of its supertype's finished
  // ones. The flag makes sure that each is done once, in whatever order the map yields them.
  void complete(Entity& e) {
    if (std::exchange(e.isComplete, true)) return;
    e.keyword = e.name;
    for (char& c : e.keyword) c = char(c >= 'a' && c <= 'z' ? c - 32 : c);
    if (!e.superName.empty()) {
      Entity& super = entities_.at(e.superName);
      complete(super);
      e.super = &super;
      super.below.push_back(&e);
      e.attributes = super.attributes;
    }
    for (std::string_view line : e.lines) {
      std::string_view name = takeWord(line);
      line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
      if (line.starts_with("<-")) continue;
      const bool isOptional = name.ends_with("?:");
      name.remove_suffix(isOptional ? 2 : 1);
      // Marks this entity's own copy, which keeps its place; the supertype's attribute stays as it
      // was. The name must be among those already there.
      if (line == "derived") std::ranges::find(e.attributes, name, &IFCAttribute::name)->isDerived = true;
      else e.attributes.push_back({name, typeOf(line), isOptional});
    }
  }

  // Depth first, so first to last spans exactly one branch. A root 0 with a child 1, its child 2
  // and a second child 3 gets 0 to 3, the first child 1 to 2.
  static void number(Entity& e, int& next) {
    e.first = next++;
    for (Entity* below : e.below) number(*below, next);
    e.last = next - 1;
  }

public:
  Schema() {
    read({reinterpret_cast<const char*>(ifcSchema), reinterpret_cast<const char*>(ifcSchemaEnd)});
    for (auto& [name, entity] : entities_) complete(entity);
    int next = 0;
    for (auto& [name, entity] : entities_)
      if (!entity.super) number(entity, next);
    for (const auto& [name, alternatives] : alternatives_) complete(selects_[name], alternatives);
    for (const auto& [name, entity] : entities_) byKeyword_[entity.keyword] = &entity;
  }
  static const Schema& get() {
    static const Schema schema;
    return schema;
  }
  const IFCEntity* find(std::string_view name) const {
    const auto found = entities_.find(name);
    return found == entities_.end() ? nullptr : &found->second;
  }
  const IFCEntity* findKeyword(std::string_view keyword) const {
    const auto found = byKeyword_.find(keyword);
    return found == byKeyword_.end() ? nullptr : found->second;
  }
};

}  // namespace

// Millions of questions name a few entities, and nearly all of them by literals: these lie where they did.
const IFCEntity* findIfcEntity(std::string_view name) {
  // The address of the characters picks the entry and the comparison of names confirms it, so
  // names that share an entry only replace each other. Each thread has its own entries and needs
  // no lock. An unknown name leaves null and is looked up anew each time.
  thread_local std::array<const IFCEntity*, 256> lately{};
  const auto place = reinterpret_cast<std::uintptr_t>(name.data());
  const IFCEntity*& known = lately[(place ^ place >> 8) % lately.size()];
  if (!known || known->name != name) known = Schema::get().find(name);
  return known;
}
const IFCEntity* findIfcKeyword(std::string_view keyword) { return Schema::get().findKeyword(keyword); }
const IFCEntity& ifcEntity(std::string_view name) {
  if (const IFCEntity* entity = findIfcEntity(name)) return *entity;
  throw EngineFault("IFC2X3 has no entity " + std::string(name));
}

}  // namespace Vantrel::Engine
