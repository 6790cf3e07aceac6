/*
 * Writes the numbered and measured schema as constant tables in C++. tables() and ranges() use the
 * depth-first ids, under which a range of ids stands for an entity with its subtypes;
 * descriptors() writes the schema under the numbers of the text, with pointer lists instead of
 * ranges. Rows refer to one another by place, so the order in which they are written is part of
 * their meaning. number() and measure() must have run before.
 */
#include "ifc/schema/generate/write.h"

void tables(const Schema& s, std::ostream& out) {
  vector<size_t> order(s.relations.size());  // of the relations, by the attribute that they answer for
  for (size_t i = 0; i < order.size(); ++i) order[i] = i;
  // Brings the relations that answer for one attribute together, so that a row needs just a count
  // and a first place; stable sorting leaves those of one attribute in the order of the text.
  std::ranges::stable_sort(order, {},
                           [&](size_t i) { return std::pair(s.relations[i].referring->id, s.relations[i].attribute); });

  out << "#include \"ifc/schema/schema.h\"\n\nnamespace ifc {\nnamespace {\n\nusing enum Kind;\nusing namespace "
         "std::literals;\n";
  for (const Entity* e : s.tree) {
    const auto attributes = record(*e);
    print(out, "\nconstexpr std::array<Attribute, $> record$ {{  // $\n", attributes.size(), e->id, e->name);
    for (size_t at = 0; at < attributes.size(); ++at) {
      const auto& [part, a] = attributes[at];
      const Value v = resolve(s, *part, *a);
      // Compares with the part that declares the attribute, so a subtype's row for an inherited
      // attribute finds the same relations; its place is the same in both records.
      const auto feeds = [&, part = part](size_t i) {
        return s.relations[i].referring == part && s.relations[i].attribute == at;
      };
      const auto first = std::ranges::find_if(order, feeds);
      print(out, "  {\"$\", $, $, $, $, $, $, $, $},\n", a->name, v.kind, v.element, a->optional, computes(*e, *a),
            v.type, v.size, std::ranges::count_if(order, feeds), first == order.end() ? 0 : first - order.begin());
    }
    out << "}};\n";
  }
  for (size_t n = 0; n < s.enumerations.size(); ++n) {
    print(out, "\nconstexpr const char* literals$[] = {", n);
    for (const string& literal : s.enumerations[n].items) print(out, "\"$\", ", literal);
    out << "};";
  }
  for (size_t n = 0; n < s.selects.size(); ++n) {
    const auto entities = entitiesOf(s, s.selects[n]);
    print(out, "\nconstexpr std::array<Entities, $> entitiesOf$ {{", entities.size(), n);
    // From id to last takes in the subtypes of the entity as well.
    for (const Entity* e : entities) print(out, "{$, $}, ", e->id, e->last);
    const auto types = typesOf(s, s.selects[n]);
    print(out, "}};\nconstexpr std::array<std::uint16_t, $> typesOf$ {{", types.size(), n);
    for (const string& t : types) print(out, "$, ", typeId(s, t));
    out << "}};";
  }

  out << "\n\n}  // namespace\n\nconstexpr Entity entities[] = {\n";
  for (const Entity* e : s.tree) {
    // Subtypes of a referring entity refer as well, hence the look through the whole chain.
    const bool refers = std::ranges::any_of(
        s.relations, [&](const Relation& r) { return std::ranges::count(e->chain, r.referring) > 0; });
    // A root has its own id in the place of a supertype's.
    print(out, "  {\"$\"sv, \"$\"sv, $, $, $, $, $, $, $, $, record$},\n", e->name, upper(e->name),
          e->super.empty() ? e->id : s.named.at(e->super)->id, e->last, e->index, e->recordSize, e->blockSize,
          e->abstract, refers, e->attributes.size(), e->id);
  }
  out << "};\n\nconstexpr Relation relations[] = {\n";
  // An inverse without a set becomes exactly one: 1, 1, true.
  for (const Relation& r : s.relations)
    print(out, "  {{$, $}, \"$\", $, $, $},\n", r.owner->id, r.owner->last, r.inverse->name, r.referring->id,
          r.attribute, r.inverse->size.value_or(Size{1, 1, true}));
  // Eight bits hold places up to 255; a greater one would not compile, as braces forbid narrowing
  // a constant that does not fit.
  out << "};\n\nconstexpr std::uint8_t relationsByAttribute[] = {";
  for (const size_t i : order) print(out, "$, ", i);

  out << "};\n\nconstexpr DefinedType definedTypes[] = {\n";
  for (const auto& [name, type] : s.types) {
    const Value v = resolve(s, type, name);
    print(out, "  {\"$\"sv, \"$\"sv, $, $, $},\n", name, upper(name), v.kind, v.element, v.size);
  }
  // Comes behind the defined types, at the place that typeId() returns for a name that is not
  // among them.
  print(out, "  {\"IfcNullStyle\"sv, \"IFCNULLSTYLE\"sv, Enumeration, Real, {}, $},\n};\n\n",
        place(s.enumerations, "IfcNullStyle"));
  out << "constexpr EnumerationType enumerations[] = {\n";
  for (size_t n = 0; n < s.enumerations.size(); ++n) print(out, "  {\"$\", literals$},\n", s.enumerations[n].name, n);
  out << "};\n\nconstexpr SelectType selects[] = {\n";
  for (size_t n = 0; n < s.selects.size(); ++n)
    print(out, "  {\"$\", entitiesOf$, typesOf$},\n", s.selects[n].name, n, n);
  out << "};\n\n}  // namespace ifc\n";
}

void ranges(const Schema& s, std::ostream& out) {
  out << "#pragma once\n#include \"ifc/schema/schema.h\"\n\nnamespace ifc::range {\n\n";
  for (const Entity* e : s.tree) print(out, "inline constexpr Entities ${$, $};\n", e->name, e->id, e->last);
  out << "\n}  // namespace ifc::range\n";
}

void descriptors(const Schema& s, std::ostream& out) {
  out << "#include \"ifc/schema/descriptors.h\"\n\nnamespace {\n\n";
  // Writes the array at once and returns its name, or returns nullptr and writes nothing when
  // there are no members. A null pointer ends the array.
  const auto list = [&](const char* name, const Entity& e, const vector<const Entity*>& members) {
    if (members.empty()) return string("nullptr");
    print(out, "constexpr const IfcEntity* $$[] = {", name, e.index);
    for (const Entity* m : members) print(out, "&IfcEntityTable[$], ", m->index);
    out << "nullptr};\n";
    return text("$$", name, e.index);
  };
  // The rows are held back, since the arrays that they name have to stand before the table.
  std::ostringstream rows;
  for (const Entity& e : s.entities) {
    const string above = list("above", e,
                              e.super.empty() ? vector<const Entity*>{} : vector<const Entity*>{s.named.at(e.super)});
    const string below = list("below", e, {e.subtypes.begin(), e.subtypes.end()});
    // Only an abstract entity repeats its subtypes in the last column.
    print(rows, "    {$, $, \"$\", \"$\", $, $, $},\n", e.recordSize, e.index, upper(e.name), upper(e.name), above,
          below, e.abstract ? below : "nullptr");
  }
  print(out, "\n}  // namespace\n\nconstexpr IfcEntity IfcEntityTable[] = {\n$};\n", rows.str());

  vector<const Entity*> order;  // a level of the tree after the other
  for (const Entity& e : s.entities)
    if (e.super.empty()) order.push_back(&e);
  // The vector grows while it is walked, so the loop goes by index; it ends once the lowest level
  // has nothing to add.
  for (size_t i = 0; i < order.size(); ++i)
    order.insert(order.end(), order[i]->subtypes.begin(), order[i]->subtypes.end());
  out << "\nconstexpr const IfcEntity* const SchemaEntityOrder[] = {\n";
  for (const Entity* e : order) print(out, "    &IfcEntityTable[$],  // $\n", e->index, e->name);

  out << "};\n\nconstexpr IfcInverseRelation InverseRelationTable[] = {\n";
  for (const Relation& r : s.relations) {
    // Here an inverse without a set has bounds 0 and 2147483647, like a set without limits,
    // whereas tables() writes 1 and 1.
    const Size size = r.inverse->size.value_or(Size{});
    print(out, "    {$, $, \"$\", \"$\", \"$\", \"$\", $, $},\n", r.owner->index, r.referring->index, r.inverse->name,
          r.inverse->attribute, r.referring->name, r.owner->name, size.least, size.most ? size.most : 2147483647);
  }
  out << "};\n";
}
