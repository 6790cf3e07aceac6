/*
 * Puts the public schema, field and builder classes over the engine's objects. Nearly all methods
 * run inside call and reach their object through engine(this), while ARG passes on an argument
 * together with its name for error messages. Schemas live in the registry and a Schema only points
 * to one. A Field or FieldBuilder keeps its owner and a place in the owner's list of fields, which
 * is resolved anew at each use. A SchemaBuilder owns a draft that the registry takes up in Finish.
 */
#include "interface/DB/storage/Schema.h"
#include "engine/storage/SchemaRegistry.h"
#include "interface/core/Call.h"
#include "interface/DB/storage/Entity.h"

namespace Vantrel::Tarsil::DB::ExtensibleStorage {

using eng::SchemaRegistry;

// Makes a new wrapper each time, so two lookups of one schema give different Refs. A schema that
// was not found becomes null.
static Ref<Schema> published(const eng::ESSchema* schema) { return schema ? New<Schema>(*schema) : nullptr; }

// Does not own the schema. Once the schema is erased or replaced, calls on the wrapper throw
// InvalidObjectException.
Schema::Schema(const Engine& schema) : m_wpRefObject(&schema) {}
Ref<Schema> Schema::Lookup(const Guid& guid) {
  return call([&] { return published(SchemaRegistry::get().lookup(guid)); });
}
std::vector<Ref<Schema>> Schema::ListSchemas() {
  return call([] {
    std::vector<Ref<Schema>> all;
    for (const Engine* s : SchemaRegistry::get().listSchemas()) all.push_back(published(s));
    return all;
  });
}
void Schema::EraseSchemaAndAllEntities(const Ref<Schema>& schema, bool overrideWriteAccessWithUserPermission) {
  call(
      [&](const Engine& s) {
        SchemaRegistry::get().eraseSchemaAndAllEntities(s, overrideWriteAccessWithUserPermission);
      },
      ARG(schema));
}
Guid Schema::get_GUID() const { return get<&Engine::guid>(this); }
String Schema::get_SchemaName() const { return get<&Engine::name>(this); }
String Schema::get_Documentation() const { return get<&Engine::documentation>(this); }
String Schema::get_VendorId() const { return get<&Engine::vendorId>(this); }
Guid Schema::get_ApplicationGUID() const { return get<&Engine::applicationGUID>(this); }
AccessLevel Schema::get_ReadAccessLevel() const { return get<&Engine::readAccessLevel>(this); }
AccessLevel Schema::get_WriteAccessLevel() const { return get<&Engine::writeAccessLevel>(this); }
bool Schema::ReadAccessGranted() const { return get<&Engine::readAccessGranted>(this); }
bool Schema::WriteAccessGranted() const { return get<&Engine::writeAccessGranted>(this); }
Ref<Field> Schema::GetField(const String& name) const {
  return call(
      [&](const std::string& n) -> Ref<Field> {
        // A negative place means that there is no such field, which is returned as null. In a
        // schema with the one field "Text", that name gives a Field with place 0.
        const int place = engine(this).find(n);
        return place < 0 ? nullptr : New<Field>(published(&engine(this)), place);
      },
      ARG(name));
}
std::vector<Ref<Field>> Schema::ListFields() const {
  return call([&] {
    std::vector<Ref<Field>> all;
    // The index becomes the place that the Field remembers, so the list follows the order of the
    // engine's fields.
    for (int i = 0; i < engine(this).fields.size(); ++i) all.push_back(New<Field>(published(&engine(this)), i));
    return all;
  });
}

// The number of the ItemType is the index, so the table must keep the order of the enum and grow
// with it. The first entry, null, is what fields other than maps report as their key type.
static Type publicType(ItemType type) {  // null for None
  const Type types[] = {nullptr,         typeOf<bool>(),  typeOf<std::uint8_t>(), typeOf<std::int16_t>(),
                        typeOf<int>(),   typeOf<float>(), typeOf<double>(),       typeOf<XYZ>(),
                        typeOf<UV>(),    typeOf<Guid>(),  typeOf<ElementId>(),    typeOf<String>(),
                        typeOf<Entity>()};
  return types[int(type)];
}
// The reverse of publicType, found by trying the item types one after the other. None is left out,
// as it is no type a field can have.
ItemType itemType(Type type) {
  // The table knows only String, so std::string is accepted here as another way to name it.
  if (type == typeOf<std::string>()) return ItemType::String;
  for (ItemType t = ItemType::Bool; t <= ItemType::Entity; t = ItemType(int(t) + 1))
    if (publicType(t) == type) return t;
  APITypeMap::getNativeType(type);  // refuses what is no type of the model at all
  // Reached by types that belong to the model but cannot be stored, such as Level.
  throw Exceptions::ArgumentException("Fields cannot be of the type " + type.get_FullName() + ".", "type");
}

// The schema is checked before it is used, so a field whose schema was erased is refused and no
// stale memory is read.
const Field::Engine& Field::native() const {
  validateManagedInstance(schema_.ptr());
  return schema_->native().fields[place_];
}
Ref<Schema> Field::get_Schema() const {
  return call([&] {
    engine(this);  // refuses when the schema was erased
    // Returns a new wrapper for the same schema, not the Ref that the field holds.
    return published(&schema_->native());
  });
}
String Field::get_FieldName() const { return get<&Engine::name>(this); }
String Field::get_Documentation() const { return get<&Engine::documentation>(this); }
ContainerType Field::get_ContainerType() const {
  // A lambda is used because the container lies one level deeper, inside the type, where get with
  // a single member does not reach.
  return call([&] { return engine(this).type.container; });
}
Type Field::get_ValueType() const {
  return call([&] { return publicType(engine(this).type.value); });
}
Type Field::get_KeyType() const {
  return call([&] { return publicType(engine(this).type.key); });
}
DB::UnitType Field::get_UnitType() const { return get<&Engine::unitType>(this); }
bool Field::CompatibleDisplayUnitType(DisplayUnitType type) const {
  return call([&] { return engine(this).compatibleDisplayUnitType(type); });
}
Guid Field::get_SubSchemaGUID() const { return get<&Engine::subSchemaGUID>(this); }
Ref<Schema> Field::get_SubSchema() const {
  // Null as long as no schema with that GUID is registered. Such a schema may be defined later
  // than the field that refers to it.
  return call([&] { return published(engine(this).getSubSchema()); });
}
bool Field::SubEntityReadAccessGranted() const { return get<&Engine::subEntityReadAccessGranted>(this); }
bool Field::SubEntityWriteAccessGranted() const { return get<&Engine::subEntityWriteAccessGranted>(this); }

// --- SchemaBuilder

ItemType itemType(Type type);  // in Schema.cpp; refuses what fields cannot hold

// The draft belongs to this builder, and lookups do not find it before Finish.
SchemaBuilder::SchemaBuilder(const Guid& guid) : Owning(make<Engine>(ARG(guid))) {}
bool SchemaBuilder::GUIDIsValid(const Guid& guid) {
  return call([&] { return Engine::guidIsValid(guid); });
}
bool SchemaBuilder::VendorIdIsValid(const String& vendorId) {
  // The text goes through ARG, so null is refused with ArgumentNullException. An ill-formed id
  // just gives false.
  return call([](auto& id) { return Engine::vendorIdIsValid(id); }, ARG(vendorId));
}
bool SchemaBuilder::AcceptableName(const String& name) const {
  return call([](auto& n) { return Engine::acceptableName(n); }, ARG(name));
}

// Calls a setter of the engine's object, or writes a member, and returns the builder, so that calls can be chained.
template<auto member, class B, class T> static Ref<B> chain(B* builder, const Arg<T>& arg) {
  return call(
      [&](const auto& value) {
        // Decided at compile time, since each form compiles only for its own kind of member.
        // setSchemaName is called and can refuse the value, documentation is simply assigned.
        if constexpr (std::is_member_function_pointer_v<decltype(member)>) (engine(builder).*member)(value);
        else engine(builder).*member = value;
        // The same builder and not a copy, so a chain of calls goes on changing one object.
        return Ref(builder);
      },
      arg);
}
Ref<SchemaBuilder> SchemaBuilder::SetSchemaName(const String& schemaName) {
  return chain<&Engine::setSchemaName>(this, ARG(schemaName));
}
Ref<SchemaBuilder> SchemaBuilder::SetDocumentation(const String& documentation) {
  return chain<&Engine::documentation>(this, ARG(documentation));
}
Ref<SchemaBuilder> SchemaBuilder::SetVendorId(const String& vendorId) {
  return chain<&Engine::setVendorId>(this, ARG(vendorId));
}
Ref<SchemaBuilder> SchemaBuilder::SetApplicationGUID(const Guid& applicationGUID) {
  return chain<&Engine::setApplicationGUID>(this, ARG(applicationGUID));
}
Ref<SchemaBuilder> SchemaBuilder::SetReadAccessLevel(AccessLevel readAccessLevel) {
  return chain<&Engine::setReadAccessLevel>(this, ARG(readAccessLevel));
}
Ref<SchemaBuilder> SchemaBuilder::SetWriteAccessLevel(AccessLevel writeAccessLevel) {
  return chain<&Engine::setWriteAccessLevel>(this, ARG(writeAccessLevel));
}

// Adds the field to the draft and wraps the place it got. As a place is kept, earlier field
// builders remain usable when more fields are added.
static Ref<FieldBuilder> add(SchemaBuilder* builder, const std::string& name, const ESType& type) {
  return New<FieldBuilder>(Ref(builder), engine(builder).addField(name, type));
}
Ref<FieldBuilder> SchemaBuilder::AddSimpleField(const String& fieldName, Type fieldType) {
  return call(
      [&](auto& name, Type t) {
        // The item type is worked out before addField runs, so an unsupported type leaves the
        // draft without a half-made field.
        return add(this, name, {ContainerType::Simple, itemType(t)});
      },
      ARG(fieldName), ARG(fieldType));
}
Ref<FieldBuilder> SchemaBuilder::AddArrayField(const String& fieldName, Type fieldType) {
  return call(
      [&](auto& name, Type t) {
        return add(this, name, {ContainerType::Array, itemType(t)});
      },
      ARG(fieldName), ARG(fieldType));
}
Ref<FieldBuilder> SchemaBuilder::AddMapField(const String& fieldName, Type keyType, Type valueType) {
  return call(
      [&](auto& name, Type k, Type t) {
        // The key is converted first, in a statement of its own. Inside the braces the value would
        // come first, and with two bad types the error would be about the value. Types such as
        // double pass here and are refused as keys by addField.
        const ItemType key = itemType(k);
        return add(this, name, {ContainerType::Map, itemType(t), key});
      },
      ARG(fieldName), ARG(keyType), ARG(valueType));
}

bool SchemaBuilder::Ready() const { return get<&Engine::ready>(this); }
Ref<Schema> SchemaBuilder::Finish() {
  // An equal definition may be finished again, while a different one under a GUID that an add-in
  // has already defined is refused. The builder keeps its draft and can be changed and finished
  // once more.
  return call([&] { return New<Schema>(eng::SchemaRegistry::get().finish(engine(this))); });
}

// --- fields

FieldBuilder::FieldBuilder(const Ref<FieldBuilder>& from)
    : builder_(call([&](auto&) { return from->builder_; }, ARG(from))),
      place_(from->place_) {}
// Continues the work on a field of a finished schema in a builder.
FieldBuilder::FieldBuilder(const Ref<Field>& field, const Ref<SchemaBuilder>& builder)
    : builder_(builder),
      place_(call(
          [](const eng::ESField& f, const eng::ESSchema& schema) {
            // Searches by name, because the field may have another place in the builder than in
            // the schema it came from.
            const int place = schema.find(f.name);
            if (place < 0) throw Exceptions::ArgumentException("The builder has no field " + f.name + ".", "field");
            return place;
          },
          ARG(field), ARG(builder))) {}
// Checks the builder first and then finds the field by its place, so the reference is meant for
// immediate use and not for keeping.
FieldBuilder::Engine& FieldBuilder::native() const {
  validateManagedInstance(builder_.ptr());
  return builder_->native().fields[place_];
}
// Here chain works on the field and returns this FieldBuilder, not the SchemaBuilder. Units that
// do not suit the type of the field are refused by the engine.
Ref<FieldBuilder> FieldBuilder::SetUnitType(UnitType units) { return chain<&Engine::setUnitType>(this, ARG(units)); }
Ref<FieldBuilder> FieldBuilder::SetSubSchemaGUID(const Guid& guid) {
  return chain<&Engine::setSubSchemaGUID>(this, ARG(guid));
}
Ref<FieldBuilder> FieldBuilder::SetDocumentation(const String& documentation) {
  return chain<&Engine::documentation>(this, ARG(documentation));
}
bool FieldBuilder::Ready() const { return get<&Engine::ready>(this); }
// Tells whether units are still missing: true for a new field of doubles, false once SetUnitType
// has succeeded.
bool FieldBuilder::NeedsUnits() const { return get<&Engine::needsUnits>(this); }
bool FieldBuilder::NeedsSubSchemaGUID() const { return get<&Engine::needsSubSchemaGUID>(this); }

}  // namespace Vantrel::Tarsil::DB::ExtensibleStorage
