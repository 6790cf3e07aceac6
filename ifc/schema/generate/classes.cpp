/*
 * Writes C++ source text from a schema: value types and enumerations, a handle class for every
 * entity, a class for every select, the factory, and the functions that copy instances. Text
 * templates have a $ for each argument, taken in order. The generated headers build on each other,
 * from types through entities and selects to creation, so types declares the classes of selects
 * and entities in advance for signatures that need them earlier. Positions in the schema's lists
 * end up as numbers in the generated code, so their order matters in all these functions.
 */
#include "ifc/schema/generate/write.h"

void types(const Schema& s, std::ostream& out) {
  out << "#pragma once\n#include \"ifc/values/selection.h\"\n\n";
  std::map<string, bool> done{{"IfcReal", true}};  // the one type that is its own base
  // Writes a type after the type it is based on, since a struct can derive only from a complete
  // one. If A is based on B and comes first in the list, B is still written first. The lambda gets
  // itself as a parameter to be able to recurse.
  const auto define = [&](auto& self, const string& name) -> void {
    // Marks the name before going deeper, so a type that was already written as the base of
    // another is not written twice.
    if (std::exchange(done[name], true)) return;
    Type type = s.types[std::size_t(place(s.types, name))].second;
    if (place(s.types, type.name) >= 0) self(self, type.name);
    const string base = resolve(s, type, name).name;
    // The constructor's name has no template arguments: for a base IfcList<IfcReal> the line says
    // using IfcList<IfcReal>::IfcList. Without a < the whole name is taken.
    print(out, "struct $ : $ { using $::$; };\n", name, base, base, base.substr(0, base.find('<')));
  };
  for (const auto& [name, type] : s.types) define(define, name);
  for (const auto& [name, literals] : s.enumerations) {
    // Takes the value 0, so the literals of the schema count from 1.
    vector<string> named{"unset"};
    for (const string& literal : literals) named.push_back(literal == "NULL" ? "NULL_" : literal);  // a macro
    print(out, "\nenum class $Val : std::uint32_t {\n$};\n", name, wrapped("  ", named, "\n"));
    print(out, "struct $ : ifc::Choice<$Val> { using Choice::Choice; using enum $Val; };\n", name, name, name);
  }
  out << '\n';
  for (const Named& select : s.selects) print(out, "class $;\n", select.name);
  for (const Entity& e : s.entities) print(out, "class $;\n", e.handle());
}

// Writes declaration and definition from the same arguments, so the two cannot drift apart. It
// keeps references to the streams, which must outlive it.
struct Class {  // a class's members, declared in the header and defined in the source
  std::ostream &header, &source;
  string name;

  void getter(const string& result, const string& function, const string& body, const string& comment = "") {
    print(header, "  $ $() const;$\n", result, function, comment.empty() ? "" : "  // " + comment);
    print(source, "$ $::$() const { $ }\n", result, name, function, body);
  }
  // The generated setters are const, as the getters are: they write through the handle and leave
  // the handle itself unchanged.
  void setter(const string& function, const string& type, const string& body) {
    print(header, "  void $(const $&) const;\n", function, type);
    print(source, "void $::$(const $& v) const { $ }\n", name, function, type, body);
  }
  void constructor(const string& from, const string& bases) {
    print(header, "  $(const $&);\n", name, from);
    print(source, "$::$(const $& v) : $ {}\n", name, name, from, bases);
  }
};

void handles(const Schema& s, std::ostream& header, std::ostream& source) {
  header
      << "// A class for every entity, with the attributes that it adds to those of the class above it.\n"
         "//   optional   may be unset in a valid file\n"
         "//   by Name    the instances whose attribute Name is this one, the newest first; unset when there are none\n"
         "#pragma once\n#include \"ifc/types.h\"\n";
  // The source needs the selects in full, because getters return them by value; the header gets by
  // with their declarations.
  source << "#include \"ifc/selects.h\"\n\n";
  // The base class has to be complete, so this relies on a tree in which an entity stands behind
  // its supertype. The subtypes of an entity follow it directly, at the positions id + 1 to last.
  for (const Entity* e : s.tree) {
    Class c{header, source, e->handle()};
    const string super = e->super.empty() ? "IfcAnyHandle" : s.named.at(e->super)->handle();
    print(header, "\nclass $ : public $ {\npublic:\n  using $::$;\n", c.name, super, super, super);
    if (e->super.empty())  // subtypes inherit it
      print(header, "  explicit $(const IfcAnyHandle& any) : IfcAnyHandle(any) {}\n", c.name);
    print(header, "  static constexpr ifc::Entities entity{$, $};\n", e->id, e->last);

    if (!e->attributes.empty()) header << '\n';
    // Positions count through the whole record, inherited attributes first. With 4 inherited, the
    // first own attribute gets 4 and the next 5.
    size_t at = inherited(*e);
    for (const Attribute& a : e->attributes) {
      const Value v = resolve(s, *e, a);
      c.getter(v.name, "Get" + a.name,
               text("$ v; ifc::Access<$>::get(*this, entity, $, v); return v;", v.name, v.base, at),
               a.optional ? "optional" : "");
      c.setter("Set" + a.name, v.name, text("ifc::Access<$>::set(*this, entity, $, v);", v.base, at));
      ++at;
    }

    if (!e->inverses.empty()) header << '\n';
    // r counts all relations and not just those of this entity, because the generated getter
    // passes it on as the number of the relation.
    for (size_t r = 0; r < s.relations.size(); ++r) {
      if (s.relations[r].owner != e) continue;
      const Inverse& i = *s.relations[r].inverse;
      const string one = s.relations[r].referring->handle(), result = i.size ? "IfcSet<" + one + ">" : one;
      c.getter(result, "Get" + i.name, text("$ v; ifc::getReferring(*this, entity, $, v); return v;", result, r),
               "by " + i.attribute);
    }

    // Casts to subtypes are written once, in the topmost class, and the classes below inherit
    // them. An entity without subtypes needs none.
    if (e->super.empty() && e->last > e->id) {
      header << "\n  // As… never tests: ask IsKindOf first, as in IsKindOf("
             << s.tree[std::size_t(e->id + 1)]->handle() << "::entity).\n";
      for (int id = e->id + 1; id <= e->last; ++id) {
        const Entity& sub = *s.tree[std::size_t(id)];
        if (e->name == "IfcRoot" || e->name == "IfcRepresentationItem")
          c.getter("bool", "Is" + sub.code(), text("return IsKindOf($::entity);", sub.handle()));
        c.getter(sub.handle(), "As" + sub.code(), text("return $(*this);", sub.handle()));
      }
    }
    header << "};\n";
  }
}

void selects(const Schema& s, std::ostream& header, std::ostream& source) {
  header << "// A class for every select: the value of an attribute that can be one of several things. It is made from "
            "any\n"
            "// of them. What it is not, it answers as unset.\n"
            "#pragma once\n#include \"ifc/entities.h\"\n";
  source << "#include \"ifc/selects.h\"\n\n";
  for (const Named& select : s.selects) {
    const vector<Entity*> entities = entitiesOf(s, select);
    const vector<string> types = typesOf(s, select);
    const auto base = [&](const string& type) { return resolve(s, {{}, {}, type}, select.name).base; };

    Class c{header, source, select.name};
    // The inherited constructors are what copies relies on when it makes a select from a type and
    // a value.
    print(header, "\nclass $ : public ifc::Selection {\npublic:\n  using Selection::Selection;\n", c.name);
    // Entities share the type number 0, and the instance tells them apart; the value types have
    // their own numbers.
    for (const Entity* e : entities) c.constructor(e->handle(), "Selection(0, v)");
    for (const string& type : types)
      c.constructor(type, text("Selection($, static_cast<const $&>(v))", typeId(s, type), base(type)));
    print(header, "  IfcLogVal IsEqual(const $& other) const { return Selection::IsEqual(other); }\n", c.name);
    header << '\n';
    for (const Entity* e : entities) {
      c.getter("bool", "Is" + e->code(), text("return isInstance($::entity);", e->handle()));
      c.getter(e->handle(), "As" + e->code(), text("return instance<$>();", e->handle()));
    }
    for (const string& type : types) {
      c.getter("bool", "Is" + type, text("return isTyped($);", typeId(s, type)));
      c.getter(type, "Get" + type, text("return get<$, $>($);", type, base(type), typeId(s, type)));
    }
    // True if the attribute behind an inverse one has this select as its type. r.attribute is a
    // position in the whole record, inherited attributes included.
    const auto answered = [&](const Relation& r) {  // by an inverse attribute
      return record(*r.referring)[r.attribute].second->type.name == select.name;
    };
    if (std::ranges::any_of(s.relations, answered))
      c.getter("IfcInstanceBase*", "GetInstanceBase", "return handle().GetInstance();", "also one of another entity");
    header << "};\n";
  }
}

void creation(const Schema& s, std::ostream& header, std::ostream& source) {
  header
      << "// Makes instances: one function for every entity that can have some. Parameters are the attributes in the\n"
         "// order of the record; {} leaves one unset. References to instances of other files stay unset, too.\n"
         "#pragma once\n#include \"ifc/selects.h\"\n#include \"ifc/values/instances.h\"\n\n"
         "class IfcInstanceFactory : public IfcInstanceList {\npublic:\n  using IfcInstanceList::IfcInstanceList;\n";
  source << "#include \"ifc/create.h\"\n#include \"ifc/values/packing.h\"\n\nusing ifc::Kind, ifc::pack, "
            "ifc::unset;\n\n";
  for (const Entity& e : s.entities) {
    if (e.abstract) continue;
    vector<string> parameters, values;
    for (const auto& [part, a] : record(e)) {
      const Value v = resolve(s, *part, *a);
      // A computed attribute is no parameter but still needs its place among the values, or those
      // behind it would shift. A record of 5 with one computed has 4 parameters and 5 values.
      if (computes(e, *a)) {
        values.push_back(text("unset(Kind::$)", v.kind));
      } else {
        parameters.push_back(text("const $& $", v.name, a->name));
        values.push_back(text("pack(*this, $)", a->name));
      }
    }
    print(header, "$\n", wrapped(text("  $ Create$(", e.handle(), e.code()), parameters, ");"));
    print(source, "$\n", wrapped(text("$ IfcInstanceFactory::Create$(", e.handle(), e.code()), parameters, ") {"));
    print(source, "  const auto made = attempt();\n$\n}\n",
          wrapped(text("  return $(&create($, {", e.handle(), e.id), values, "}));"));
  }
  header << "};\n\nusing IfcInstanceFile = IfcInstanceFactory;\n";
}

void copies(const Schema& s, std::ostream& out) {
  out << "#include \"ifc/copying.h\"\n\nnamespace {\n\n";
  // The table rows are collected here while the functions go straight to the output, because the
  // table has to stand behind what it points to.
  std::ostringstream functions;
  for (const Entity* e : s.tree) {
    vector<string> values;
    // Leaves out the same attributes as creation does, so the arguments match the parameters of
    // Create in number and order.
    for (const auto& [part, a] : record(*e))
      if (!computes(*e, *a)) values.push_back(text("h.Get$()", a->name));
    // An abstract entity has nothing to create but keeps its row, so that rows stay in the order
    // of the tree.
    string create = "nullptr";
    if (!e->abstract) {
      create = text("create$", e->id);
      print(out, "IfcAnyHandle $(IfcInstanceFactory& file, const IfcAnyHandle& from) {\n  const $ h(from);\n$\n}\n",
            create, e->handle(), wrapped(text("  return file.Create$(", e->code()), values, ");"));
    }
    print(out, "void set$(const IfcAnyHandle& from, const IfcAnyHandle& to) {\n  const $ a(from), b(to);\n", e->id,
          e->handle());
    // Sets just the attributes that the entity adds. Inherited ones belong to the functions of its
    // supertypes, so a full copy has to call those, too.
    for (const Attribute& a : e->attributes) print(out, "  b.Set$(a.Get$());\n", a.name, a.name);
    out << "}\n";
    print(functions, "    {$, set$},\n", create, e->id);
  }
  for (size_t n = 0; n < s.selects.size(); ++n) {
    const Named& select = s.selects[n];
    // The generated function asks for the entities first and then for the types, and makes a new
    // select from the first that fits. If none does, the result is unset.
    print(out, "ifc::Selection ask$(const ifc::Selection& given) {\n  const $ v(given.type, given.value);\n", n,
          select.name);
    for (const Entity* e : entitiesOf(s, select))
      print(out, "  if (v.Is$()) return $(v.As$());\n", e->code(), select.name, e->code());
    for (const string& type : typesOf(s, select))
      print(out, "  if (v.Is$()) return $(v.Get$());\n", type, select.name, type);
    out << "  return {};\n}\n";
  }
  print(out, "\n}  // namespace\n\nconst Copying copying[] = {\n$};\n\n", functions.str());
  out << "ifc::Selection (*const askAndMake[])(const ifc::Selection&) = {\n";
  // The place in this table is the position of the select in the schema, the same n that names its
  // function.
  for (size_t n = 0; n < s.selects.size(); ++n) print(out, "    ask$,\n", n);
  out << "};\n";
}
