#include "interface/DB/ExtensibleStorage/SchemaBuilder.h"
#include "engine/storage/SchemaRegistry.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB::ExtensibleStorage {

ItemType itemType(Type type);  // in Schema.cpp; refuses what fields cannot hold

SchemaBuilder::SchemaBuilder(const Guid& guid) : Owning(make<Engine>(ARG(guid))) {}
bool SchemaBuilder::GUIDIsValid(const Guid& guid) {
  return call([&] { return Engine::guidIsValid(guid); });
}
bool SchemaBuilder::VendorIdIsValid(const String& vendorId) {
  return call([](auto& id) { return Engine::vendorIdIsValid(id); }, ARG(vendorId));
}
bool SchemaBuilder::AcceptableName(const String& name) const {
  return call([](auto& n) { return Engine::acceptableName(n); }, ARG(name));
}

// Calls a setter of the engine's object, or writes a member, and returns the builder, so that calls can be chained.
template<auto member, class B, class T> static Ref<B> chain(B* builder, const Arg<T>& arg) {
  return call(
      [&](const auto& value) {
        if constexpr (std::is_member_function_pointer_v<decltype(member)>) (engine(builder).*member)(value);
        else engine(builder).*member = value;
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

static Ref<FieldBuilder> add(SchemaBuilder* builder, const std::string& name, const ESType& type) {
  return New<FieldBuilder>(Ref(builder), engine(builder).addField(name, type));
}
Ref<FieldBuilder> SchemaBuilder::AddSimpleField(const String& fieldName, Type fieldType) {
  return call(
      [&](auto& name, Type t) {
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
        const ItemType key = itemType(k);
        return add(this, name, {ContainerType::Map, itemType(t), key});
      },
      ARG(fieldName), ARG(keyType), ARG(valueType));
}

bool SchemaBuilder::Ready() const { return get<&Engine::ready>(this); }
Ref<Schema> SchemaBuilder::Finish() {
  return call([&] { return New<Schema>(eng::SchemaRegistry::get().finish(engine(this))); });
}

// --- fields

FieldBuilder::FieldBuilder(const Ref<FieldBuilder>& from)
    : builder_(call([&](auto&) { return from->builder_; }, ARG(from))),
      place_(from->place_) {}
FieldBuilder::FieldBuilder(const Ref<Field>& field, const Ref<SchemaBuilder>& builder)
    : builder_(builder),
      place_(call(
          [](const eng::ESField& f, const eng::ESSchema& schema) {
            const int place = schema.find(f.name);
            if (place < 0) throw Exceptions::ArgumentException("The builder has no field " + f.name + ".", "field");
            return place;
          },
          ARG(field), ARG(builder))) {}
FieldBuilder::Engine& FieldBuilder::native() const {
  validateManagedInstance(builder_.ptr());
  return builder_->native().fields[place_];
}
Ref<FieldBuilder> FieldBuilder::SetUnitType(UnitType units) { return chain<&Engine::setUnitType>(this, ARG(units)); }
Ref<FieldBuilder> FieldBuilder::SetSubSchemaGUID(const Guid& guid) {
  return chain<&Engine::setSubSchemaGUID>(this, ARG(guid));
}
Ref<FieldBuilder> FieldBuilder::SetDocumentation(const String& documentation) {
  return chain<&Engine::documentation>(this, ARG(documentation));
}
bool FieldBuilder::Ready() const { return get<&Engine::ready>(this); }
bool FieldBuilder::NeedsUnits() const { return get<&Engine::needsUnits>(this); }
bool FieldBuilder::NeedsSubSchemaGUID() const { return get<&Engine::needsSubSchemaGUID>(this); }

}  // namespace Vantrel::Tarsil::DB::ExtensibleStorage
