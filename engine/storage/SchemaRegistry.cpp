/*
 * Keeps one schema for each GUID and stores definitions in documents as SchemaElements, so that
 * entities can be understood where the document goes. Schemas enter the registry through finish,
 * when code defines them, or through learn, when a document brings them; a defined one takes
 * precedence over a learned one. Two schemas count as the same when their meaning agrees, which is
 * the definition without its documentation. Before a document takes a definition, keeps looks for
 * a conflicting one and throws.
 */
#include "engine/storage/SchemaRegistry.h"
#include "engine/document/UndoScope.h"
#include "engine/elements/fieldTypes.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

static std::string definitionOf(const ESSchema& schema) {
  Writer w;
  write(w, schema);
  return std::move(w.bytes());
}
// Works on a copy with the documentation emptied, so that rewording a description does not make
// another schema.
static std::string meaningOf(const ESSchema& schema) {
  ESSchema bare = schema;
  bare.documentation.clear();
  for (ESField& f : bare.fields) f.documentation.clear();
  return definitionOf(bare);
}
// Null when it is damaged, or says what only a newer version understands.
static Owner<ESSchema> readDefinition(const Guid& guid, const std::string& definition) {
  Owner<ESSchema> schema(new ESSchema);
  try {
    Reader r(definition);
    read(r, *schema);
    if (!r.done()) return nullptr;
  } catch (const InvalidDataStreamException&) { return nullptr; }
  // It grows field by field, so find sees the earlier names only and catches a duplicate.
  ESSchema again;  // a definition from outside passes the same checks as one of an add-in
  for (const ESField& f : schema->fields) {
    if (!ESSchema::acceptableName(f.name) || again.find(f.name) >= 0 || !isStorable(f.type)) return nullptr;
    again.addField(f.name, f.type);
    if (isMeasured(f.type.value) && !infoOf(f.unitType)) return nullptr;
  }
  // The GUID inside the definition must be the one it was filed under.
  if (!(schema->guid == guid) || !schema->ready() || !isMember(schema->readAccessLevel) ||
      !isMember(schema->writeAccessLevel))
    return nullptr;
  // The bytes as they came, not written anew, so that keptIn can match them exactly.
  schema->definition = definition;
  schema->meaning = meaningOf(*schema);
  schema->sign = std::hash<std::string>()(schema->meaning);
  schema->isLearned = true;
  return schema;
}

const ESSchema* SchemaRegistry::lookup(const Guid& guid) const {
  const auto found = schemas_.find(guid);
  return found == schemas_.end() ? nullptr : found->second.ptr();
}
std::vector<const ESSchema*> SchemaRegistry::listSchemas() const {
  std::vector<const ESSchema*> all;
  for (const auto& [guid, schema] : schemas_) all.push_back(schema.ptr());
  return all;
}
// Returns the meaning of the definition passed in, even where the registry goes on holding a
// different schema under that GUID; empty if it cannot be read.
std::string SchemaRegistry::learn(const Guid& guid, const std::string& definition) {
  Owner<ESSchema> schema = readDefinition(guid, definition);
  if (!schema) return {};
  std::string meaning = schema->meaning;
  Owner<ESSchema>& place = schemas_[guid];
  if (!place) place = std::move(schema);  // one that is known stays as it is
  return meaning;
}
const ESSchema& SchemaRegistry::finish(const ESSchema& schema) {
  if (const char* missing = schema.missing())
    throw InvalidOperationException("The Schema is not completely defined: " + std::string(missing) + " is missing.");
  const std::string meaning = meaningOf(schema);
  // An empty place takes the schema. The same meaning overwrites the object in place, another
  // meaning replaces a learned one by a new object, and another meaning against a defined one
  // throws.
  Owner<ESSchema>& place = schemas_[schema.guid];
  const bool isKnown = place && place->meaning == meaning;
  if (place && !isKnown && !place->isLearned)
    throw InvalidOperationException("Another Schema with this GUID exists already.");
  if (!isKnown) place = Owner(new ESSchema);  // who has another one that a file brought has none any more
  *place = schema;                            // and who has this one goes on having it
  place->definition = definitionOf(schema);
  place->meaning = meaning;
  place->sign = std::hash<std::string>()(meaning);
  // From here on a different schema with this GUID is refused.
  place->isLearned = false;
  return *place;
}

namespace {
enum class Kept { No, Same, Another };  // Another: the document's entities follow another schema with that GUID
}
static Kept keptIn(const ADocument& document, const Guid& guid, const std::string& definition,
                   const std::string& meaning) {
  Kept kept = Kept::No;
  document.elements().each(classOf<SchemaElement>(), [&](const Element& e) {
    const auto& s = static_cast<const SchemaElement&>(e);
    if (!(s.schema == guid)) return;
    // Same wins in whatever order the elements come, as Another is set only over No. An empty
    // meaning stands for an unreadable definition and must not match another unreadable one, so
    // then only equal bytes count.
    if (s.definition == definition || (!meaning.empty() && s.getMeaning() == meaning)) kept = Kept::Same;
    else if (s.isReadable() && kept == Kept::No) kept = Kept::Another;
  });
  return kept;
}

static bool holds(const Element& e, const Guid& schema) {
  // Nested entities are found by trying the erasure on a temporary ESEntity; the element itself is
  // only read.
  return std::any_of(e.entities->begin(), e.entities->end(),
                     [&](auto& own) { return own.first == schema || ESEntity(own.second).eraseWithin(schema); });
}
// The elements with entities of the schema, and those that keep it for the document.
static std::vector<ElementId> usersOf(const ADocument& document, const ESSchema& schema) {
  std::vector<ElementId> ids;
  // Entities here belong to a different schema that shares the GUID, so erasing must pass this
  // document by.
  if (keptIn(document, schema.guid, schema.definition, schema.meaning) == Kept::Another) return ids;
  document.elements().each([&](const Element& e) {
    const auto* keeper = cast<SchemaElement>(&e);
    if (keeper ? keeper->schema == schema.guid : holds(e, schema.guid)) ids.push_back(e.id());
  });
  return ids;
}
static void erase(ADocument& document, const Guid& schema, const std::vector<ElementId>& users) {
  std::vector<ElementId> keepers;
  for (ElementId id : users)
    if (document.find<SchemaElement>(id)) keepers.push_back(id);
    else
      document.edit(*document.find(id))->entities.change([&](auto& all) {
        // Entities directly of the schema go first, then those nested in the entities that remain.
        all.erase(schema);
        for (auto& [other, entity] : all) entity.eraseWithin(schema);
      });
  document.remove(keepers);
}
void SchemaRegistry::eraseSchemaAndAllEntities(const ESSchema& schema, bool overrideWriteAccessWithUserPermission) {
  // The override counts only if a callback is set and agrees; otherwise the schema's own write
  // access decides.
  const bool permitted = overrideWriteAccessWithUserPermission && userPermitsErasing && userPermitsErasing(schema);
  if (!permitted) schema.requireWriteAccess();
  // A copy, since the schema may be the very one that the last line takes out of the registry.
  const Guid guid = schema.guid;
  std::vector<Owner<UndoScope>> scopes;  // those that are open when something throws roll back
  const auto begin = [&](ADocument& d, ADocument::Kind kind) {
    scopes.push_back(Owner(new UndoScope(d, kind, "Erase " + schema.name)));
    scopes.back()->start();
  };
  // A document that holds nothing of it may be as closed to changes as it likes.
  std::vector<std::pair<ADocument*, std::vector<ElementId>>> concerned;
  for (const Owner<ADocument>& d : TarsilApplication::getApplication_()->documents())
    if (auto users = usersOf(*d, schema); !users.empty()) concerned.emplace_back(d.ptr(), std::move(users));
  // Each document has two scopes, one in the other. The outer ones end when all inner ones have succeeded.
  for (const auto& [d, users] : concerned)
    begin(*d, d->isModifiable() ? ADocument::Kind::SubTransaction : ADocument::Kind::Group);
  // Scopes below this index are outer ones, the rest inner.
  const std::size_t outer = scopes.size();
  for (const auto& [d, users] : concerned) {
    begin(*d, d->isModifiable() ? ADocument::Kind::SubTransaction : ADocument::Kind::Transaction);
    erase(*d, guid, users);
  }
  // Backwards, so for documents A and B the order is inner B, inner A, outer B, outer A. An inner
  // refusal throws while both outer scopes are still open, and they roll back what the inner ones
  // had committed.
  for (std::size_t i = scopes.size(); i-- > 0;)
    if (scopes[i]->commit() != TransactionStatus::Committed && i >= outer)
      throw InvalidOperationException("A document refused the change.");
  // Reached only if nothing threw, so a failed erasure leaves the schema registered.
  schemas_.erase(guid);
}

// --- documents

void SchemaElement::regenerate(ADocument& d) const {
  // Makes the stored definition known to the registry and remembers its meaning, which is empty if
  // it cannot be read.
  meaning_ = d.application().service<SchemaRegistry>().learn(schema, definition);
}

static bool keeps(const ADocument& document, const Guid& guid, const std::string& definition,
                  const std::string& meaning) {
  const Kept kept = keptIn(document, guid, definition, meaning);
  if (kept == Kept::Another)
    throw InvalidOperationException("The document holds Entities of another Schema with this GUID.");
  return kept == Kept::Same;
}
// Adds without looking; callers ask keeps first, or the document would hold the definition twice.
static void keep(ADocument& document, const Guid& guid, const std::string& definition) {
  const auto kept = document.add<SchemaElement>();
  kept->schema = guid;
  kept->definition = definition;
}
void requireSchema(const ADocument& document, const ESSchema& schema) {
  // Called for its exception alone; whether the document has the schema already does not matter
  // here.
  keeps(document, schema.guid, schema.definition, schema.meaning);
}

template<class T> static void addOnce(std::vector<T>& all, const T& item) {
  if (std::find(all.begin(), all.end(), item) == all.end()) all.push_back(item);
}
// Looks at all of them each time: a schema that a field refers to may have become known since.
void keepSchema(ADocument& document, const ESSchema& schema) {
  // The list grows while it is walked, hence the index. Schemas that refer to each other end it
  // all the same: A adds B, and B finds A already there.
  std::vector<const ESSchema*> needed{&schema};
  for (std::size_t i = 0; i < needed.size(); ++i)
    for (const ESField& f : needed[i]->fields)
      if (f.type.value == ItemType::Entity)
        if (const ESSchema* sub = f.getSubSchema()) addOnce(needed, sub);
  // All are checked before the first is added, so a conflict throws with the document still
  // unchanged.
  std::erase_if(needed, [&](const ESSchema* s) { return keeps(document, s->guid, s->definition, s->meaning); });
  for (const ESSchema* s : needed) keep(document, s->guid, s->definition);
}

// From the document itself: what this version cannot read comes along, too.
void SchemaRegistry::copied(const std::vector<const Element*>& originals, ADocument& to) {
  std::vector<Guid> needed;
  for (const Element* e : originals)
    for (const auto& [guid, entity] : *e->entities) addOnce(needed, guid);
  // With no originals the list is empty and originals[0] is not touched. They are taken to share
  // one document, whose definitions are searched for each GUID.
  for (std::size_t i = 0; i < needed.size(); ++i)
    originals[0]->document().elements().each(classOf<SchemaElement>(), [&](const Element& e) {
      const auto& s = static_cast<const SchemaElement&>(e);
      if (!(s.schema == needed[i])) return;
      if (!keeps(to, s.schema, s.definition, s.getMeaning())) keep(to, s.schema, s.definition);
      // Followed even if the target had the schema already, since it may lack one that a field
      // refers to. An unreadable definition is copied, but leads no further.
      if (const Owner<ESSchema> schema = readDefinition(s.schema, s.definition))
        for (const ESField& f : schema->fields) addOnce(needed, f.subSchemaGUID);
    });
}

}  // namespace Vantrel::Engine
