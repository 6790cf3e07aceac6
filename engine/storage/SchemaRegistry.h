// The schemas that are known, and how documents keep those of their entities.
#pragma once
#include "engine/application/TarsilApplication.h"
#include "engine/storage/ESSchema.h"
#include "runtime/storage/Archive.h"

namespace Vantrel::Engine {

class SchemaRegistry : public Service {
  kvx::map<Guid, Owner<ESSchema>> schemas_;
public:
  static SchemaRegistry& get() { return TarsilApplication::getApplication_()->service<SchemaRegistry>(); }
  const ESSchema* lookup(const Guid& guid) const;
  std::vector<const ESSchema*> listSchemas() const;  // by their GUIDs
  // Refuses one that is not ready, or means something else than what an add-in has defined before.
  const ESSchema& finish(const ESSchema& schema);
  // From a document. Gives its meaning; empty: it cannot be read.
  std::string learn(const Guid& guid, const std::string& definition);

  // With all its entities, in every open document: one step of undo in each. All or nothing.
  void eraseSchemaAndAllEntities(const ESSchema& schema, bool overrideWriteAccessWithUserPermission);
  // Asks the user whether a schema may be erased that the running add-in may not write. The host's to set; without it
  // nobody is asked, and the answer is no.
  bool (*userPermitsErasing)(const ESSchema&) = nullptr;

  void copied(const std::vector<const Element*>& originals, ADocument& to) override;  // entities bring their schemas
};

struct SchemaDefinition : std::string {  // bytes, no text
  SchemaDefinition() = default;
  SchemaDefinition(std::string bytes) : std::string(std::move(bytes)) {}
  bool isPossible() const { return true; }
  void save(Writer& w) const { w.put(std::string_view(*this)); }
  static SchemaDefinition load(Reader& r) { return std::string(r.text()); }
};

// A document keeps the schemas of its entities; opening it makes them known. What this version cannot read stays as it
// is, and so do the entities.
class SchemaElement : public ElementClass<SchemaElement, InternalElement> {
public:
  FIELD(Guid, schema);
  FIELD(SchemaDefinition, definition);
  // Whoever has defined the schema erases it, together with its records. Deleted by itself, it would leave these to
  // anybody who defines another one with its GUID.
  Needed getNeeded() const override { return Needed::ByItsWhole; }
  bool isSameThingAs(const Element& other) const override {
    const auto& o = static_cast<const SchemaElement&>(other);
    return schema == o.schema && (definition == o.definition || (isReadable() && getMeaning() == o.getMeaning()));
  }
  void regenerate(ADocument& d) const override;
  bool isReadable() const { return !meaning_.empty(); }
  const std::string& getMeaning() const { return meaning_; }
private:
  mutable std::string meaning_;
};
// These refuse when the document's entities follow another schema with the same GUID.
void requireSchema(const ADocument& document, const ESSchema& schema);
void keepSchema(ADocument& document, const ESSchema& schema);  // and those that its fields refer to

}  // namespace Vantrel::Engine
