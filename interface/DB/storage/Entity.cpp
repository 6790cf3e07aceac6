/*
 * Moves field values between typed callers and records that hold them as bytes. To write, the
 * caller's put function fills an ItemWriter, and the engine gets the bytes together with their
 * type; to read, the engine returns bytes that the takeItem functions unpack one after another.
 * Fields are looked up by name, and one given as a Field must first prove to be of the entity's
 * schema. The Element methods at the end fetch, attach and delete whole records.
 */
#include "interface/DB/storage/Entity.h"
#include "engine/storage/entities.h"
#include "engine/storage/SchemaRegistry.h"
#include "interface/core/Call.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/storage/Schema.h"

namespace Vantrel::Tarsil::DB::ExtensibleStorage {

// --- items

void ItemWriter::refuseNull() const { throwNullArgument(ManagedToNativeParameter("value", FunctionId::ofMember())); }
void putItem(ItemWriter& to, const String& value) {
  if (value.IsNull()) to.refuseNull();
  putText(to.bytes, static_cast<const std::string&>(value));
}
void putItem(ItemWriter& to, const Ref<Entity>& value) {
  if (!value) to.refuseNull();
  // A nested entity is stored as a text made of its own bytes, which is what takeItem for entities
  // expects.
  putText(to.bytes, toBytes(value->native()));
}
// Like the other takeItem functions, this moves the pointer past what it read, so items must be
// taken in the order in which they were put. Any byte but 0 counts as true.
void takeItem(const char*& at, bool& value) { value = *at++ != 0; }
void takeItem(const char*& at, String& value) { value = std::string(takeText(at)); }
void takeItem(const char*& at, std::string& value) { value = takeText(at); }
void takeItem(const char*& at, Ref<Entity>& value) {
  ESEntity entity = entityFrom(takeText(at));
  // When the schema isn't registered, the entity is still returned, and writtenBy stays as
  // entityFrom left it.
  if (const eng::ESSchema* schema = eng::SchemaRegistry::get().lookup(entity.schema)) entity.writtenBy = schema->sign;
  value = New<Entity>(Owner(new ESEntity(std::move(entity))));
}

bool KeyOrder::operator()(const Guid& a, const Guid& b) const {
  // Byte 3 weighs most: where two GUIDs differ in bytes 0 and 3, byte 3 decides. Equal ones fall
  // through to false, as the strict order of a std::map demands.
  for (const int i : {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15})
    if (a.bytes()[i] != b.bytes()[i]) return a.bytes()[i] < b.bytes()[i];
  return false;
}

// --- entities

Entity::Entity() : Owning(make<ESEntity>()) {}
// The GUID isn't looked up here, so an entity can name a schema that isn't registered; IsValid
// then says false.
Entity::Entity(const Guid& schemaGUID) : Owning(Owner(new ESEntity{schemaGUID, {}, {}})) {}
Entity::Entity(const Ref<ExtensibleStorage::Schema>& schema)
    : Owning(call(
          [](auto& s) {
            return Owner(new ESEntity{s.guid, {}, {}});
          },
          ARG(schema))) {}
Entity::Entity(const Ref<Entity>& entity) : Owning(make<ESEntity>(ARG(entity))) {}

// The place of a field, which must be one of this entity's schema.
static int placeOf(const ESEntity& entity, const Ref<Field>& field) {
  // GUIDs are compared, not objects, so a field from another Schema object with the same GUID
  // passes. Without this test, a field of a different schema could match by name alone in the
  // lookup below.
  if (!(field->get_Schema()->get_GUID() == entity.schema))
    throw Exceptions::ArgumentException("The Field belongs to another Schema.", "field");
  return eng::lookupField(entity, field->native().name);
}

std::string Entity::read(const String& field, const ESType& type, DisplayUnitType displayUnits, At at) const {
  return call(
      [&](auto& name) {
        const ESEntity& entity = engine(this);
        return eng::readField(entity, eng::lookupField(entity, name), type, displayUnits);
      },
      Arg(field, ManagedToNativeParameter("field", at)));
}
std::string Entity::read(const Ref<Field>& field, const ESType& type, DisplayUnitType displayUnits, At at) const {
  return call([&](auto&) { return eng::readField(engine(this), placeOf(engine(this), field), type, displayUnits); },
              Arg(field, ManagedToNativeParameter("field", at)));
}

static void writeAt(ESEntity& entity, int place, const ESType& type, FunctionRef<void(ItemWriter&)> put,
                    DisplayUnitType displayUnits) {
  ItemWriter items;
  // All items are collected before the engine changes the field. If put throws at a null in the
  // middle of a list, the old value is still there.
  put(items);
  eng::writeField(entity, place, type, std::move(items.bytes), displayUnits);
}
void Entity::write(const String& field, const ESType& type, Put put, DisplayUnitType displayUnits, At at) {
  call([&](auto& name) { writeAt(engine(this), eng::lookupField(engine(this), name), type, put, displayUnits); },
       Arg(field, ManagedToNativeParameter("field", at)));
}
void Entity::write(const Ref<Field>& field, const ESType& type, Put put, DisplayUnitType displayUnits, At at) {
  call([&](auto&) { writeAt(engine(this), placeOf(engine(this), field), type, put, displayUnits); },
       Arg(field, ManagedToNativeParameter("field", at)));
}
void Entity::Clear(const String& fieldName) {
  call([&](auto& name) { eng::clearField(engine(this), eng::lookupField(engine(this), name)); }, ARG(fieldName));
}
void Entity::Clear(const Ref<Field>& field) {
  call([&](auto&) { eng::clearField(engine(this), placeOf(engine(this), field)); }, ARG(field));
}
void Entity::throwUnsupported(Type type, At at) {
  throw Exceptions::InvalidOperationException("Unsupported type: " + type.get_FullName(), at);
}

Ref<ExtensibleStorage::Schema> Entity::get_Schema() const {
  // Nothing is kept from earlier calls, so the answer, and with it IsValid, can change while the
  // entity lives.
  return ExtensibleStorage::Schema::Lookup(get_SchemaGUID());
}
Guid Entity::get_SchemaGUID() const { return get<&ESEntity::schema>(this); }
bool Entity::IsValid() const { return bool(get_Schema()); }
bool Entity::ReadAccessGranted() const {
  // IsValid comes first, so that schemaOf is asked only when there is a schema; without one the
  // answer is false.
  return call([&] { return IsValid() && eng::schemaOf(engine(this)).readAccessGranted(); });
}
bool Entity::WriteAccessGranted() const {
  return call([&] { return IsValid() && eng::schemaOf(engine(this)).writeAccessGranted(); });
}
bool Entity::RecognizedField(const Ref<Field>& field) const {
  // The same comparison as in placeOf, but a foreign field gives false instead of an exception.
  return call([&](auto&) { return field->get_Schema()->get_GUID() == get_SchemaGUID(); }, ARG(field));
}

}  // namespace Vantrel::Tarsil::DB::ExtensibleStorage
namespace Vantrel::Tarsil::DB {

Ref<ExtensibleStorage::Entity> Element::GetEntity(const Ref<ExtensibleStorage::Schema>& schema) const {
  return call(
      [&](auto& s) {
        // The result has its own ESEntity, so changes to it reach the element only through
        // SetEntity.
        return New<ExtensibleStorage::Entity>(Owner(new eng::ESEntity(eng::getEntity(engine(this), s))));
      },
      ARG(schema));
}
void Element::SetEntity(const Ref<ExtensibleStorage::Entity>& entity) {
  call([&](auto& e) { eng::setEntity(engine(this), e); }, ARG(entity));
}
bool Element::DeleteEntity(const Ref<ExtensibleStorage::Schema>& schema) {
  return call([&](auto& s) { return eng::deleteEntity(engine(this), s); }, ARG(schema));
}

}  // namespace Vantrel::Tarsil::DB
