#include "engine/storage/SchemaRegistry.h"
#include "engine/core/fieldTypes.h"
#include "engine/core/UndoScope.h"
#include "runtime/Vocabulary.h"

namespace Vantrel::Engine {

static std::string definitionOf(const ESSchema& schema) {
  Writer w;
  write(w, schema);
  return std::move(w.bytes());
}
// Null when it is damaged, or says what only a newer version understands.
static Owner<ESSchema> readDefinition(const Guid& guid, const std::string& definition) {
  Owner<ESSchema> schema(new ESSchema);
  try {
    Reader r(definition);
    read(r, *schema);
    if (!r.done()) return nullptr;
  } catch (const InvalidDataStreamException&) { return nullptr; }
  ESSchema again;  // a definition from outside passes the same checks as one of an add-in
  for (const ESField& f : schema->fields) {
    if (!ESSchema::acceptableName(f.name) || again.find(f.name) >= 0 || !isStorable(f.type)) return nullptr;
    again.addField(f.name, f.type);
    if (isMeasured(f.type.value) && !infoOf(f.unitType)) return nullptr;
  }
  if (!(schema->guid == guid) || !schema->ready() || !isMember(schema->readAccessLevel) ||
      !isMember(schema->writeAccessLevel))
    return nullptr;
  schema->definition = definition;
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
bool SchemaRegistry::learn(const Guid& guid, const std::string& definition) {
  Owner<ESSchema> schema = readDefinition(guid, definition);
  if (!schema) return false;
  Owner<ESSchema>& place = schemas_[guid];
  if (!place) place = std::move(schema);  // one that is known stays as it is
  return true;
}
const ESSchema& SchemaRegistry::finish(const ESSchema& schema) {
  if (const char* missing = schema.missing())
    throw InvalidOperationException("The Schema is not completely defined: " + std::string(missing) + " is missing.");
  const std::string definition = definitionOf(schema);
  Owner<ESSchema>& place = schemas_[schema.guid];
  if (!place) {
    place = Owner(new ESSchema(schema));
    place->definition = definition;
  }
  if (place->definition != definition) throw InvalidOperationException("Another Schema with this GUID exists already.");
  return *place;
}

namespace {
enum class Kept { No, Same, Another };  // Another: the document's entities follow another schema with that GUID
}
static Kept keptIn(const ADocument& document, const Guid& guid, const std::string& definition) {
  Kept kept = Kept::No;
  document.elements().each(classOf<SchemaElement>(), [&](const Element& e) {
    const auto& s = static_cast<const SchemaElement&>(e);
    if (!(s.schema == guid)) return;
    if (s.definition == definition) kept = Kept::Same;
    else if (s.isReadable() && kept == Kept::No) kept = Kept::Another;
  });
  return kept;
}

static void eraseFrom(ADocument& document, const ESSchema& schema) {
  const Guid& guid = schema.guid;
  if (keptIn(document, guid, schema.definition) == Kept::Another) return;
  std::vector<ElementId> descriptions;
  document.elements().each([&](const Element& e) {
    if (e.entities->find(guid) != e.entities->end())
      document.edit(e)->entities.change([&](auto& all) { all.erase(guid); });
    if (const auto* s = cast<SchemaElement>(&e); s && s->schema == guid) descriptions.push_back(e.id());
  });
  document.remove(descriptions);
}
void SchemaRegistry::eraseSchemaAndAllEntities(const ESSchema& schema, bool overrideWriteAccessWithUserPermission) {
  const bool permitted = overrideWriteAccessWithUserPermission && userPermitsErasing && userPermitsErasing(schema);
  if (!permitted) schema.requireWriteAccess();
  const Guid guid = schema.guid;
  std::vector<Owner<UndoScope>> scopes;  // those that are open when something throws roll back
  const auto begin = [&](ADocument& d, ADocument::Kind kind) {
    scopes.push_back(Owner(new UndoScope(d, kind, "Erase " + schema.name)));
    scopes.back()->start();
  };
  // Each document has two, one in the other. The outer ones end when all inner ones have succeeded.
  const auto& documents = TarsilApplication::getApplication_()->documents();
  for (const Owner<ADocument>& d : documents)
    begin(*d, d->isModifiable() ? ADocument::Kind::SubTransaction : ADocument::Kind::Group);
  const std::size_t outer = scopes.size();
  for (const Owner<ADocument>& d : documents) {
    begin(*d, d->isModifiable() ? ADocument::Kind::SubTransaction : ADocument::Kind::Transaction);
    eraseFrom(*d, schema);
  }
  for (std::size_t i = scopes.size(); i-- > 0;)
    if (scopes[i]->commit() != TransactionStatus::Committed && i >= outer)
      throw InvalidOperationException("A document refused the change.");
  schemas_.erase(guid);
}

// --- documents

void SchemaElement::regenerate(ADocument& d) const {
  readable_ = d.application().service<SchemaRegistry>().learn(schema, definition);
}

static bool keeps(const ADocument& document, const Guid& guid, const std::string& definition) {
  const Kept kept = keptIn(document, guid, definition);
  if (kept == Kept::Another)
    throw InvalidOperationException("The document holds Entities of another Schema with this GUID.");
  return kept == Kept::Same;
}
static void keep(ADocument& document, const Guid& guid, const std::string& definition) {
  const auto kept = document.add<SchemaElement>();
  kept->schema = guid;
  kept->definition = definition;
}

bool keepsSchema(const ADocument& document, const ESSchema& schema) {
  return keeps(document, schema.guid, schema.definition);
}
void keepSchema(ADocument& document, const ESSchema& schema) {
  if (keepsSchema(document, schema)) return;
  keep(document, schema.guid, schema.definition);
  for (const ESField& f : schema.fields)
    if (const ESSchema* sub = f.getSubSchema()) keepSchema(document, *sub);
}

// From the document itself: what this version cannot read comes along, too.
static void bringSchema(const ADocument& source, ADocument& document, const Guid& guid) {
  source.elements().each(classOf<SchemaElement>(), [&](const Element& e) {
    const auto& s = static_cast<const SchemaElement&>(e);
    if (!(s.schema == guid) || keeps(document, guid, s.definition)) return;
    keep(document, guid, s.definition);
    if (const Owner<ESSchema> schema = readDefinition(guid, s.definition))
      for (const ESField& f : schema->fields) bringSchema(source, document, f.subSchemaGUID);
  });
}
void bringSchemas(const ADocument& source, const Element& copied) {
  for (const auto& [guid, entity] : *copied.entities) bringSchema(source, copied.document(), guid);
}

}  // namespace Vantrel::Engine
