/*
 * Tests the typed records that add-ins attach to elements. A builder defines a schema under a
 * GUID, entities of it are filled and set on a level inside a transaction, and then they are read
 * back after copying, undo, erasing or reloading from a file. The fixture holds one application,
 * document and level. Reopening replaces all three, so schemas and entities taken before must be
 * looked up again. Refusals are mostly compared by their full message, which makes the wording
 * part of what is tested.
 */
#include "interface/DB/storage/Entity.h"
#include <gtest/gtest.h>
#include <unistd.h>
#include <cstdio>
#include <list>
#include <optional>
#include "engine/storage/entities.h"
#include "engine/storage/SchemaRegistry.h"
#include "interface/DB/storage/Schema.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::ExtensibleStorage;
using namespace Vantrel::Tarsil::Exceptions;
using Vantrel::FunctionRef;

// The two must differ, because a second schema with other fields under the same GUID is refused.
// What subSchema defines is found under subGuid, and guid is left for the main schema of a test.
static const Guid guid("b8b7c1f0-1c5d-4a52-9d55-5d0d7e1f2a3b"), subGuid("00000000-0000-0000-0000-000000000001");

// Members are initialised in the order of their declaration: the host first, then apiInitialise,
// then the application and document taken from the host. A member that needs one of these has to
// stand below it.
struct Storage : testing::Test {
  // Optional, so that a test can destroy the application and build another in its place.
  std::optional<eng::TarsilApplication> host{std::in_place};
  const bool ready = apiInitialise();
  Ref<ApplicationServices::Application> application = ApplicationServices::Application::of(*host);
  Ref<Document> document = Document::of(host->newDocument());
  Ref<Level> level;
  // The process id keeps test processes that run side by side from writing to the same file.
  const std::string path = testing::TempDir() + "storage-test" + std::to_string(getpid());

  // The level is made here and not in an initialiser, because adding it takes a transaction on the
  // finished document.
  void SetUp() override {
    changed([&] { level = newLevel(); });
  }
  void TearDown() override { std::remove(path.c_str()); }
  // Call it inside changed, since it alters the document.
  Ref<Level> newLevel() { return wrap<Level>(&*document->native().add<eng::Level>()); }
  // Runs f as one committed transaction, and so as one step for undo. ASSERT_EQ returns only from
  // this function, so the test itself goes on after a failed commit.
  void changed(auto f) {
    Transaction t(document, "Change");
    t.Start();
    f();
    ASSERT_EQ(t.Commit(), TransactionStatus::Committed);
  }
  // As when the application ends, and another process opens the file that never heard of our schemas.
  void reopen() {
    // The id is taken while the old level still exists. It is the one thing that finds the same
    // element again in the loaded document.
    const ElementId id = level->get_Id();
    document->SaveAs(path);
    // From here until they are assigned again below, application, document and level refer to
    // objects of the destroyed host and must not be used.
    host.reset();
    host.emplace();
    apiInitialise();
    // With no schema left from before, a schema that a test finds after reopening can only have
    // come out of the file.
    ASSERT_TRUE(Schema::ListSchemas().empty());
    application = ApplicationServices::Application::of(*host);
    document = application->OpenDocumentFile(path);
    level = as<Level>(document->get_Element(id));
    std::remove(path.c_str());
  }
  // The vendor id is set even for public access, because a schema with access level Vendor cannot
  // be finished without one. Calling this again with the same access is harmless, as an equal
  // definition is accepted twice.
  Ref<Schema> subSchema(AccessLevel access = AccessLevel::Public) {
    const auto b = New<SchemaBuilder>(subGuid)->SetSchemaName("Sub")->SetVendorId("ACME")->SetReadAccessLevel(access);
    b->SetWriteAccessLevel(access)->AddSimpleField("Text", typeOf<String>());
    return b->Finish();
  }
  // Needs subSchema to have run before, as the entity is made from the GUID alone.
  Ref<Entity> newSub(const char* text) {
    const auto e = New<Entity>(subGuid);
    e->Set("Text", text);
    return e;
  }
};

// --- every shape

struct Item {  // of one type: how add-ins name it, and two of its values
  ItemType type;
  // Given separately from T because entities are handled as Ref<Entity>, while a field of them is
  // declared with typeOf<Entity>().
  Type name;
  std::string a, b;
};
// Both values are turned into bytes at once, so that items of different types fit in one array and
// can be joined into arrays and maps by adding strings.
template<class T> static Item item(const T& a, const T& b, Type name = typeOf<T>()) {
  ItemWriter first, second;
  putItem(first, a);
  putItem(second, b);
  return {itemTypeOf<T>, name, first.bytes, second.bytes};
}
// One field of the big schema: its type, its name and the bytes it is expected to hold.
struct Shape {
  ESType type;
  std::string name, bytes;
};

// What an add-in reads from a field is what its bytes were made of. A map is made of the same two parts as lists.
template<class T> static void expectTyped(const Ref<Entity>& entity, const Shape& shape) {
  ItemWriter read;
  // Writing the typed value back to bytes lets one comparison serve all types, including entities,
  // whose Refs would differ even when their contents are equal.
  FieldValue<T>::put(read, entity->Get<T>(shape.name));
  EXPECT_EQ(read.bytes, shape.bytes) << shape.name;
}
// Each item takes nine fields in a row: simple, array, then seven maps. So next[0] is read as T,
// next[1] as a vector of T, and adding nine leads to the next item. The order of T... must be that
// of the items.
template<class... T> static void expectTyped(const Ref<Entity>& entity, const std::vector<Shape>& shapes) {
  const Shape* next = shapes.data();
  ((expectTyped<T>(entity, next[0]), expectTyped<std::vector<T>>(entity, next[1]), next += 9), ...);
}

// Crosses the value types with the containers in a single schema. Bytes go in through the engine
// and are compared after copying, redo and reloading. Typed reading comes last, for simple and
// array fields.
TEST_F(Storage, EveryTypeInEveryContainerSurvivesCopiesUndoAndFiles) {
  subSchema();
  const Item items[] = {item(false, true),
                        item<std::uint8_t>(5, 200),
                        item<std::int16_t>(-3, 300),
                        item(-70000, 70000),
                        item(0.5f, -1e30f),
                        item(0.1, 1e300),
                        item(XYZ(1, 2, 3), XYZ(-1, 0, 0.1)),
                        item(UV(1, 2), UV(-1, 0.1)),
                        item(guid, subGuid),
                        item(ElementId(-2000011), ElementId()),
                        item(String(""), String("Höhe")),
                        item(newSub("in"), newSub(""), typeOf<Entity>())};
  std::vector<Shape> shapes;
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Everything");
  // Completes a new field with whatever it still needs and records what it should hold. The same
  // lambda serves all types because the field itself says whether units or a subschema are
  // missing.
  const auto add = [&](const Ref<FieldBuilder>& field, const ESType& type, const std::string& bytes) {
    if (field->NeedsUnits()) field->SetUnitType(UT_Length);
    if (field->NeedsSubSchemaGUID()) field->SetSubSchemaGUID(subGuid);
    EXPECT_TRUE(field->Ready());
    // The name is made from the count before the push, just as name() made it for the builder.
    // With 5 shapes so far both give F5, and the shape's index is also the field's place.
    shapes.push_back({type, "F" + std::to_string(shapes.size()), bytes});
  };
  const auto name = [&] { return "F" + std::to_string(shapes.size()); };
  for (const Item& v : items) {
    add(builder->AddSimpleField(name(), v.name), {ContainerType::Simple, v.type}, v.b);
    // Three values, b a b, are neither sorted nor distinct, so an array that reordered or merged
    // its items would be noticed.
    add(builder->AddArrayField(name(), v.name), {ContainerType::Array, v.type}, v.b + v.a + v.b);
    for (const Item& k : items)
      if (isKey(k.type))
        add(builder->AddMapField(name(), k.name, v.name), {ContainerType::Map, v.type, k.type}, k.a + v.b + k.b + v.a);
  }
  const Ref<Schema> schema = builder->Finish();
  // 12 items, each with one simple field, one array and a map for each of the 7 key types: 12 * (1
  // + 1 + 7) = 108.
  ASSERT_EQ(schema->ListFields().size(), 108u);

  const auto entity = New<Entity>(schema);
  for (int i = 0; i < 108; ++i) {
    const Shape& s = shapes[i];
    // A key type is present for maps and null for the other containers.
    EXPECT_EQ(schema->GetField(s.name)->get_KeyType().IsNull(), s.type.container != ContainerType::Map);
    // No display unit is named, so the bytes of lengths are expected back unchanged by any
    // conversion.
    eng::writeField(entity->native(), i, s.type, s.bytes, DUT_UNDEFINED);
  }
  const auto check = [&](const Ref<Element>& element) {
    // Looked up by GUID each time, because after reopening the schema is another object than the
    // one the builder returned.
    const auto read = element->GetEntity(Schema::Lookup(guid));
    ASSERT_TRUE(read->IsValid());
    for (int i = 0; i < 108; ++i)
      EXPECT_EQ(eng::readField(read->native(), i, shapes[i].type, DUT_UNDEFINED), shapes[i].bytes) << shapes[i].name;
  };
  ElementId copy;
  changed([&] {
    level->SetEntity(entity);
    copy = document->native().copy({level->get_Id()})[0];
  });
  check(level);
  check(document->get_Element(copy));
  // Setting the entity and copying the level were one transaction, so a single undo takes back
  // both, and redo must restore both.
  document->native().undo();
  EXPECT_FALSE(level->GetEntity(schema)->IsValid());
  document->native().redo();
  check(level);
  reopen();
  check(level);
  check(document->get_Element(copy));

  expectTyped<bool, std::uint8_t, std::int16_t, int, float, double, XYZ, UV, Guid, ElementId, String, Ref<Entity>>(
      level->GetEntity(Schema::Lookup(guid)), shapes);
}

// Lists second before first, so that a map which merely kept the order of insertion would fail.
// The values 1 and 2 show that each key kept its own value.
template<class K>
static void expectOrder(const Ref<Entity>& entity, const char* field, const K& first, const K& second) {
  entity->Set(field, IDictionary<K, int>{{second, 2}, {first, 1}});
  const auto map = entity->Get<IDictionary<K, int>>(field);
  ASSERT_EQ(map.size(), 2u) << field;
  EXPECT_TRUE(map.begin()->first == first && map.begin()->second == 1) << field;
  EXPECT_EQ(map.at(second), 2) << field;
}
TEST_F(Storage, MapsAreReadInTheOrderOfTheirKeys) {
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Maps");
  // The number of fields is read before the new one is added, which yields the names Of0 to Of6 in
  // the order of this list.
  for (const Type key : {typeOf<bool>(), typeOf<std::uint8_t>(), typeOf<std::int16_t>(), typeOf<int>(), typeOf<Guid>(),
                         typeOf<ElementId>(), typeOf<String>()})
    builder->AddMapField("Of" + std::to_string(builder->native().fields.size()), key, typeOf<int>());
  const auto entity = New<Entity>(builder->Finish());
  expectOrder(entity, "Of0", false, true);
  // 200 comes before 5, which is the order of signed bytes: 200 has the bits of -56.
  expectOrder<std::uint8_t>(entity, "Of1", 200, 5);
  expectOrder<std::int16_t>(entity, "Of2", -1, 1);
  expectOrder(entity, "Of3", -1, 1);
  // The first text looks greater, yet it sorts first. With the leading group stored low byte
  // first, the bytes are 01 00 00 02 against 02 00 00 01.
  expectOrder(entity, "Of4", Guid("02000001-0000-0000-0000-000000000000"),
              Guid("01000002-0000-0000-0000-000000000000"));
  expectOrder(entity, "Of5", ElementId(-5), ElementId(5));
  // Capital B has the code 66 and small a has 97, so this is the order of codes and not that of a
  // dictionary.
  expectOrder(entity, "Of6", String("B"), String("a"));
}

// --- units, copies, refusals

TEST_F(Storage, MeasuredValuesAreReadAndWrittenInAnyFittingUnits) {
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Beam");
  const auto height = builder->AddSimpleField("H", typeOf<double>());
  EXPECT_TRUE(height->NeedsUnits());
  // The schema already has its name, but one field without units is enough to keep it from being
  // ready.
  EXPECT_FALSE(builder->Ready());
  EXPECT_EQ(height->SetUnitType(UT_Length)->SetDocumentation("From the floor"), height) << "setters chain";
  EXPECT_FALSE(height->NeedsUnits());
  builder->AddSimpleField("Warmth", typeOf<float>())->SetUnitType(UT_HVAC_Temperature);
  builder->AddMapField("Corners", typeOf<String>(), typeOf<XYZ>())->SetUnitType(UT_Length);
  builder->AddArrayField("Shares", typeOf<double>())->SetUnitType(UT_Number);
  const Ref<Schema> schema = builder->Finish();
  EXPECT_EQ(schema->GetField("H")->get_Documentation(), String("From the floor"));
  EXPECT_TRUE(schema->GetField("H")->CompatibleDisplayUnitType(DUT_MILLIMETERS));
  EXPECT_FALSE(schema->GetField("H")->CompatibleDisplayUnitType(DUT_SQUARE_METERS));

  const auto entity = New<Entity>(schema);
  EXPECT_EQ(entity->Get<double>("H"), 0) << "never set";
  entity->Set("H", 1.0, DUT_METERS);
  EXPECT_NEAR(entity->Get<double>(schema->GetField("H"), DUT_MILLIMETERS), 1000, 1e-9);
  // Without a display unit the stored value is returned, which for lengths is in feet: 1 m is 1 /
  // 0.3048, about 3.28.
  EXPECT_NEAR(entity->Get<double>("H"), 1 / 0.3048, 1e-12);
  entity->Set("Warmth", 20.0f, DUT_CELSIUS);
  EXPECT_NEAR(entity->Get<float>("Warmth", DUT_FAHRENHEIT), 68, 1e-4);
  entity->Set("Corners", std::map<String, XYZ>{{"top", XYZ(1, 2, 3)}}, DUT_METERS);
  const auto corners = entity->Get<std::map<String, XYZ>>("Corners", DUT_CENTIMETERS);
  EXPECT_TRUE(corners.at("top").IsAlmostEqualTo(XYZ(100, 200, 300)));
  // Percentages are stored as plain ratios, so 50 becomes 0.5.
  entity->Set("Shares", std::vector<double>{50, 25}, DUT_PERCENTAGE);
  EXPECT_EQ(entity->Get<std::vector<double>>("Shares"), (std::vector<double>{0.5, 0.25}));
  // 1e308 m would be about 3.3e308 feet, beyond the largest double of about 1.8e308. The value is
  // refused and not stored as infinity.
  EXPECT_THROW(entity->Set("Corners", std::map<String, XYZ>{{"far", XYZ(1e308, 0, 0)}}, DUT_METERS), ArgumentException);
}

TEST_F(Storage, AnEntityIsACopyUntilItIsSet) {
  const Ref<Schema> schema = subSchema();
  changed([&] { level->SetEntity(newSub("old")); });
  // Both are separate from the level and from each other: changing read must leave the stored
  // entity and copy at "old".
  const auto read = level->GetEntity(schema), copy = New<Entity>(read);
  read->Set("Text", std::string("new"));
  EXPECT_EQ(level->GetEntity(schema)->Get<String>("Text"), String("old"));
  EXPECT_EQ(copy->Get<std::string>("Text"), "old");
  changed([&] { level->SetEntity(read); });
  EXPECT_EQ(level->GetEntity(schema)->Get<String>("Text"), String("new"));
  // Takes back the second SetEntity only, so the value of the first one shows again.
  document->native().undo();
  EXPECT_EQ(level->GetEntity(schema)->Get<String>("Text"), String("old"));
  // A cleared field reads like one that was never set, here as an empty string.
  read->Clear("Text");
  EXPECT_EQ(read->Get<String>("Text"), String(""));
  changed([&] {
    EXPECT_TRUE(level->DeleteEntity(schema));
    // Nothing is left to delete by now, which is reported as false and not by an exception.
    EXPECT_FALSE(level->DeleteEntity(schema));
  });
}

// Returns the message of an ApplicationException, or a text that no refusal uses, so a call that
// wrongly succeeds shows up as an ordinary mismatch. Other exceptions pass through and fail the
// test.
static std::string messageOf(FunctionRef<void()> f) {
  try {
    f();
  } catch (const ApplicationException& e) { return e.get_Message(); }
  return "nothing was thrown";
}
struct Refusal {
  // Owns its lambda, because the list is built first and the calls run later.
  std::function<void()> run;
  const char* message;
};
static void expectRefusals(const std::vector<Refusal>& refusals) {
  for (const Refusal& r : refusals) EXPECT_EQ(messageOf(r.run), r.message);
}

TEST_F(Storage, SchemasThatMakeNoSenseAreRefused) {
  const auto builder = New<SchemaBuilder>(guid);
  const auto number = builder->AddSimpleField("Number", typeOf<int>());
  const auto inner = builder->AddSimpleField("Inner", typeOf<Entity>());
  EXPECT_TRUE(inner->NeedsSubSchemaGUID());
  // The order matters, as the last three entries complete the builder step by step. Finish first
  // misses the name, then, named "Outer", the subschema, and then, with that set and reading
  // limited to the vendor, the vendor id.
  expectRefusals({
      {[&] { New<SchemaBuilder>(Guid()); }, "The GUID is not valid.\nParameter name: guid"},
      {[&] { builder->SetSchemaName("1st"); }, "The name is not acceptable.\nParameter name: schemaName"},
      {[&] { builder->SetVendorId("A B"); }, "The vendor id is not valid.\nParameter name: vendorId"},
      {[&] { builder->AddSimpleField("Number", typeOf<int>()); },
       "The Schema has a field Number already.\nParameter name: fieldName"},
      {[&] { builder->AddMapField("Map", typeOf<double>(), typeOf<int>()); },
       "The type cannot be the key of a map.\nParameter name: keyType"},
      {[&] { builder->AddSimpleField("Level", typeOf<Level>()); },
       "Fields cannot be of the type Vantrel.Tarsil.DB.Level.\nParameter name: type"},
      {[&] { number->SetUnitType(UT_Length); },
       "The field Number cannot be measured in these units.\nParameter name: units"},
      {[&] { number->SetSubSchemaGUID(subGuid); }, "The field Number holds no Entities.\nParameter name: guid"},
      {[&] { builder->Finish(); }, "The Schema is not completely defined: a name is missing."},
      {[&] { builder->SetSchemaName("Outer")->Finish(); },
       "The Schema is not completely defined: the Schema of a field is missing."},
      {[&] { inner->SetSubSchemaGUID(subGuid), builder->SetReadAccessLevel(AccessLevel::Vendor)->Finish(); },
       "The Schema is not completely defined: a vendor id is missing."},
  });
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { builder->SetSchemaName(nullptr); }).get_ParamName(), "schemaName");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { SchemaBuilder::VendorIdIsValid(nullptr); }).get_ParamName(),
            "vendorId");
  EXPECT_EQ(thrownBy<ArgumentException>([&] { builder->AddSimpleField("L", typeOf<long>()); }).get_ParamName(), "type");
  EXPECT_THROW(builder->SetWriteAccessLevel(AccessLevel(0)), ArgumentOutOfRangeException);

  // The vendor id was the last thing missing. That Finish now succeeds also shows that the refused
  // calls before did not spoil the builder.
  const Ref<Schema> schema = builder->SetVendorId("ACME")->Finish();
  EXPECT_EQ(builder->Finish()->get_GUID(), schema->get_GUID()) << "the same again is no other";
  // Documentation does not count when two definitions are compared: the schema is accepted again
  // and shows the new text. A further field, as added below, makes it another schema.
  New<FieldBuilder>(schema->GetField("Number"), builder)->SetDocumentation("For readers");
  EXPECT_EQ(builder->Finish()->GetField("Number")->get_Documentation(), String("For readers"));
  builder->AddSimpleField("More", typeOf<int>());
  EXPECT_EQ(messageOf([&] { builder->Finish(); }), "Another Schema with this GUID exists already.");
  // Each lookup returns a new wrapper, so Refs cannot tell whether two schemas are the same.
  // Compare their GUIDs.
  EXPECT_NE(Schema::Lookup(guid), Schema::Lookup(guid));
  // What is unknown comes back as null without an exception: a GUID nobody registered, a field
  // name, and a subschema that is not defined yet.
  EXPECT_FALSE(Schema::Lookup(subGuid) || schema->GetField("x") || schema->GetField("Inner")->get_SubSchema());
}

TEST_F(Storage, ValuesThatDoNotFitAreRefusedAndChangeNothing) {
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Beam");
  builder->AddSimpleField("H", typeOf<double>())->SetUnitType(UT_Length);
  builder->AddArrayField("Numbers", typeOf<int>());
  builder->AddMapField("Names", typeOf<int>(), typeOf<String>());
  builder->AddSimpleField("Inner", typeOf<Entity>())->SetSubSchemaGUID(subGuid);
  const Ref<Schema> schema = builder->Finish();
  const auto entity = New<Entity>(schema);
  using Names = std::map<int, String>;
  entity->Set("Names", Names{{1, "one"}});
  const std::string missing = "Field requires a non-existent subschema with GUID " + subGuid.ToString() + ".";
  // The subschema of Inner is deliberately not registered yet, and no transaction is open. Two of
  // the refusals depend on that.
  expectRefusals({
      {[&] { entity->Get<std::list<int>>("Numbers"); }, "Unsupported type: std.list<int>"},
      {[&] { entity->Set("Numbers", 5.0L); }, "Unsupported type: long double"},
      {[&] { entity->Get<std::vector<double>>("Numbers"); },
       "The type does not match that of the field Numbers.\nParameter name: field"},
      {[&] { entity->Get<double>("H", DUT_SQUARE_METERS); },
       "The display units do not fit the field H.\nParameter name: displayUnits"},
      {[&] { entity->Get<double>("h"); }, "The Schema has no field h.\nParameter name: field"},
      {[&] { entity->Get<Ref<Entity>>("Inner"); }, missing.c_str()},
      {[&] { New<Entity>()->Get<int>("H"); }, "The Entity has no valid Schema."},
      {[&] { level->SetEntity(entity); }, "The document can only be changed inside a transaction."},
  });
  // Joins the name of the function that refused, cut after the last "::", with the name of the
  // parameter, as in "Get field". This checks that the error names the public method that was
  // called.
  const auto null = [](FunctionRef<void()> f) {
    const auto x = thrownBy<ArgumentNullException>(f);
    const std::string function = x.get_FunctionId().get_Function();
    return function.substr(function.rfind("::") + 2) + " " + x.get_ParamName();
  };
  EXPECT_EQ(null([&] { entity->Get<int>(String()); }), "Get field");
  EXPECT_EQ(null([&] { entity->Set(String(), String()); }), "Set field");
  EXPECT_EQ(null([&] { entity->Clear(String()); }), "Clear fieldName");
  // The first pair is good and the second has a null value. The check further down that key 1
  // still reads "one" shows that no part of a refused map is stored.
  EXPECT_EQ(null([&] { entity->Set("Names", Names{{1, "two"}, {2, nullptr}}); }), "Set value");
  EXPECT_EQ(null([&] { entity->Set("Inner", Ref<Entity>()); }), "Set value");
  EXPECT_EQ(thrownBy<ArgumentNullException>([] { New<Entity>(Ref<Entity>()); }).get_ParamName(), "entity");
  EXPECT_EQ(entity->Get<Names>("Names"), (Names{{1, "one"}}));

  // Now the subschema exists, so Inner can be read, and its field Text serves as one that belongs
  // to a different schema.
  const Ref<Schema> sub = subSchema();
  EXPECT_EQ(messageOf([&] { entity->Get<String>(sub->GetField("Text")); }),
            "The Field belongs to another Schema.\nParameter name: field");
  EXPECT_FALSE(entity->RecognizedField(sub->GetField("Text")));
  EXPECT_TRUE(entity->RecognizedField(schema->GetField("H")));
  EXPECT_EQ(messageOf([&] { entity->Set("Inner", New<Entity>(schema)); }),
            "The Entity is not of the field's subschema.\nParameter name: value");
  // An unset entity field reads as an entity without a schema. That may be set again, unlike the
  // null Ref refused above.
  entity->Set("Inner", entity->Get<Ref<Entity>>("Inner"));  // none
  EXPECT_FALSE(entity->Get<Ref<Entity>>("Inner")->IsValid());
}

// --- what hangs on elements

TEST_F(Storage, IdsInRecordsFollowTheirElements) {
  using Next = std::map<String, ElementId>;
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Links");
  builder->AddMapField("Next", typeOf<String>(), typeOf<ElementId>());
  // The schema refers to itself, which gives nested entities without a second schema.
  builder->AddArrayField("Inner", typeOf<Entity>())->SetSubSchemaGUID(guid);
  const Ref<Schema> schema = builder->Finish();
  ElementId other;
  std::vector<ElementId> copies;
  changed([&] {
    other = newLevel()->get_Id();
    const auto entity = New<Entity>(schema), inner = New<Entity>(schema);
    // The inner entity is filled before it goes into the outer one, since setting a value copies
    // it.
    for (const auto& e : {inner, entity}) e->Set("Next", Next{{"down", level->get_Id()}, {"up", other}});
    entity->Set("Inner", std::vector{inner});
    level->SetEntity(entity);
    // Copying both levels together lets ids between them point to the copies. The deletion comes
    // afterwards, so the copies keep "up" while the original loses it.
    copies = document->native().copy({level->get_Id(), other});
    document->Delete({other});
  });
  // Checks the outer entity and the one nested in it, because ids have to be followed at both
  // depths.
  const auto expect = [&](ElementId id, const Next& next) {
    const auto entity = document->get_Element(id)->GetEntity(schema);
    EXPECT_EQ(entity->Get<Next>("Next"), next);
    EXPECT_EQ(entity->Get<std::vector<Ref<Entity>>>("Inner")[0]->Get<Next>("Next"), next);
  };
  expect(copies[0], {{"down", copies[0]}, {"up", copies[1]}});
  // An id whose element was deleted becomes the invalid id. Its key stays in the map.
  expect(level->get_Id(), {{"down", level->get_Id()}, {"up", ElementId()}});
}

TEST_F(Storage, CopiesInAnotherDocumentBringTheirSchemas) {
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Outer");
  builder->AddSimpleField("Inner", typeOf<Entity>())->SetSubSchemaGUID(subGuid);
  builder->Finish();
  subSchema();
  const auto outer = New<Entity>(guid);
  outer->Set("Inner", newSub("far"));
  changed([&] { level->SetEntity(outer); });
  // Keeps the first document at hand while the fixture's own member moves on to the new one. The
  // level still belongs to the source until it is replaced below.
  const Ref<Document> source = document;
  document = Document::of(host->newDocument());
  changed([&] {
    eng::IdMap here;
    // Fills the map from ids in the source to ids in this document, which is how the copied level
    // is found.
    document->native().copyFrom(source->native(), {level->get_Id()}, here);
    level = as<Level>(document->get_Element(here[level->get_Id()]));
  });
  // Only the second document is saved. Both schemas, the nested one included, must therefore have
  // come along with the level.
  reopen();
  const auto inner = level->GetEntity(Schema::Lookup(guid))->Get<Ref<Entity>>("Inner");
  EXPECT_EQ(inner->Get<String>("Text"), String("far"));
}

TEST_F(Storage, ASchemaThatAFieldRefersToMayBecomeKnownLater) {
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Outer");
  builder->AddSimpleField("Inner", typeOf<Entity>())->SetSubSchemaGUID(subGuid);
  const auto outer = New<Entity>(builder->Finish());
  // Set once while the subschema is unknown, and again below when it is known. The second time has
  // to bring the new definition into the document, or the nested text could not be read after
  // reopening.
  changed([&] { level->SetEntity(outer); });
  subSchema();
  outer->Set("Inner", newSub("late"));
  changed([&] { level->SetEntity(outer); });
  reopen();
  const auto inner = level->GetEntity(Schema::Lookup(guid))->Get<Ref<Entity>>("Inner");
  EXPECT_EQ(inner->Get<String>("Text"), String("late"));
}

TEST_F(Storage, ChainsEndBeforeFilesCannotHoldThem) {
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Chain");
  builder->AddSimpleField("Rest", typeOf<Entity>())->SetSubSchemaGUID(guid);
  const Ref<Schema> schema = builder->Finish();
  auto chain = New<Entity>(schema);
  const auto grow = [&] {
    const auto longer = New<Entity>(schema);
    longer->Set("Rest", chain);
    chain = longer;
  };
  // The chain starts with one entity, so it has kDeepestEntity links after this loop. With a limit
  // of 3, i runs over 1 and 2 and the length goes from 1 to 3.
  for (int i = 1; i < kDeepestEntity; ++i) grow();
  // Set throws before chain is replaced, so the chain still has its greatest allowed length.
  EXPECT_THROW(grow(), ArgumentException);
  changed([&] { level->SetEntity(chain); });
  reopen();
  chain = level->GetEntity(Schema::Lookup(guid));
  int length = 0;
  // The innermost Rest was never set and reads as an invalid entity, which ends the count.
  for (; chain->IsValid(); ++length) chain = chain->Get<Ref<Entity>>("Rest");
  EXPECT_EQ(length, kDeepestEntity);
}

// --- rights

static const char *kReading = "Reading of Entities of this Schema is not allowed to the current add-in.",
                  *kWriting = "Writing of Entities of this Schema is not allowed to the current add-in.";

TEST_F(Storage, RightsBelongToAddIns) {
  const Ref<Schema> sub = subSchema(AccessLevel::Vendor);
  // The first matches the subschema by its vendor id, the second matches the outer schema by its
  // application GUID. Neither may write both.
  const eng::AddIn acme{"Tool", "no GUID", "ACME"}, other{"Spy", guid.ToString(), "EVIL"};
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Outer")->SetApplicationGUID(guid);
  builder->SetWriteAccessLevel(AccessLevel::Application);
  builder->AddSimpleField("Inner", typeOf<Entity>())->SetSubSchemaGUID(subGuid);
  const Ref<Schema> schema = builder->Finish();
  const auto outer = New<Entity>(schema);
  {
    // While this scope lives, calls count as made by the acme add-in. It may write the subschema,
    // but may only read the outer one, whose read access was left open to all.
    const eng::AddInScope scope(*host, &acme);
    changed([&] { level->SetEntity(newSub("secret")); });
    EXPECT_TRUE(sub->ReadAccessGranted() && schema->ReadAccessGranted());
    EXPECT_FALSE(schema->WriteAccessGranted());
    EXPECT_EQ(messageOf([&] { outer->Set("Inner", newSub("")); }), kWriting);
  }
  EXPECT_FALSE(sub->ReadAccessGranted()) << "of no add-in at all";
  const eng::AddInScope scope(*host, &other);
  EXPECT_TRUE(schema->WriteAccessGranted());
  EXPECT_FALSE(schema->GetField("Inner")->SubEntityReadAccessGranted());
  // Write access to the outer schema is not enough: an inner entity is also checked against the
  // rights of its own schema, even when it is empty.
  expectRefusals({
      {[&] { outer->Get<Ref<Entity>>("Inner"); }, kReading},
      {[&] { outer->Set("Inner", New<Entity>(sub)); }, kWriting},
      {[&] { level->GetEntity(sub); }, kReading},
      {[&] { level->DeleteEntity(sub); }, kWriting},
      {[&] { Schema::EraseSchemaAndAllEntities(sub, true); }, kWriting},
  });
  static int asked = 0;
  // The user refuses the first question and permits the second. The final count of 2 shows that
  // nobody was asked when the override was false.
  eng::SchemaRegistry::get().userPermitsErasing = [](const eng::ESSchema&) { return ++asked > 1; };
  EXPECT_EQ(messageOf([&] { Schema::EraseSchemaAndAllEntities(sub, false); }), kWriting);
  EXPECT_EQ(messageOf([&] { Schema::EraseSchemaAndAllEntities(sub, true); }), kWriting) << "the user says no";
  Schema::EraseSchemaAndAllEntities(sub, true);
  EXPECT_EQ(asked, 2);
  EXPECT_FALSE(Schema::Lookup(subGuid));
}

TEST_F(Storage, AnErasedSchemaTakesItsEntitiesAlongAndComesBackWithThem) {
  const Ref<Schema> schema = subSchema();
  const auto builder = New<SchemaBuilder>(guid)->SetSchemaName("Outer");
  builder->AddMapField("Inner", typeOf<String>(), typeOf<Entity>())->SetSubSchemaGUID(subGuid);
  const Ref<Schema> outerSchema = builder->Finish();
  const auto outer = New<Entity>(outerSchema);
  using Inner = std::map<String, Ref<Entity>>;
  outer->Set("Inner", Inner{{"a", newSub("within")}});

  const Ref<Document> first = document;
  document = Document::of(host->newDocument());
  changed([&] { newLevel()->SetEntity(newSub("elsewhere")); });
  // The second document holds an entity of the schema, the third holds none. Only the second can
  // therefore stand in the way of erasing.
  eng::ADocument &second = document->native(), &empty = host->newDocument();
  document = first;
  // The level carries two entities, one of the subschema itself and an outer one with another
  // nested in its map.
  changed([&] { level->SetEntity(newSub("kept")), level->SetEntity(outer); });
  const auto entity = level->GetEntity(schema);
  const eng::ADocument::APILimitationSetter noObstacle(empty, eng::ADocument::Changing);
  {
    const eng::ADocument::APILimitationSetter closed(second, eng::ADocument::Changing);
    // The second document cannot be changed now, so the whole erasing fails and the first document
    // must keep its entity too.
    EXPECT_THROW(Schema::EraseSchemaAndAllEntities(schema, false), InvalidOperationException);
    EXPECT_EQ(level->GetEntity(schema)->Get<String>("Text"), String("kept")) << "all or nothing";
  }
  Schema::EraseSchemaAndAllEntities(schema, false);
  EXPECT_FALSE(Schema::Lookup(subGuid));
  EXPECT_THROW(schema->get_SchemaName(), InvalidObjectException);
  EXPECT_FALSE(entity->IsValid());
  EXPECT_EQ(level->native().entities->size(), 1) << "the outer one";
  // Looks into the stored bytes, since reading through the interface would not tell whether the
  // nested text was removed or just hidden.
  EXPECT_EQ(toBytes(level->GetEntity(outerSchema)->native()).find("within"), std::string::npos);
  // Undo in this document brings back the schema together with its entities, nested ones included.
  // The old wrapper stays dead, so the schema is looked up again.
  document->native().undo();
  EXPECT_EQ(level->GetEntity(Schema::Lookup(subGuid))->Get<String>("Text"), String("kept"));
  EXPECT_EQ(level->GetEntity(outerSchema)->Get<Inner>("Inner").at("a")->Get<String>("Text"), String("within"));
}

// --- files that this version does not understand

TEST_F(Storage, WhatCannotBeReadIsKeptAsItIs) {
  // Reads the stored definition from the document's one schema element, not from the registry, so
  // it also works when the definition cannot be understood.
  const auto definition = [&]() -> std::string { return document->native().only<eng::SchemaElement>()->definition; };
  // Each case damages the stored definition or the stored entity, but not both, which decides what
  // can still be read later.
  const struct {
    const char* what;
    void (*spoil)(std::string& definition, ESEntity& entity);
  } cases[] = {
      {"a schema with further members", [](std::string& d, ESEntity&) { ++d[0]; }},
      {"a schema that was cut", [](std::string& d, ESEntity&) { d.resize(d.size() / 2); }},
      {"a schema that says more", [](std::string& d, ESEntity&) { d += "more"; }},
      {"no schema", [](std::string& d, ESEntity&) { d.clear(); }},
      {"a value of a new type",
       [](std::string&, ESEntity& e) {
         e.set(0, {{ContainerType::Simple, ItemType(99)}, "new"});
       }},
      {"a damaged value",
       [](std::string&, ESEntity& e) {
         e.set(0, {e.get(0).type, "\xFF\xFF\xFF\xFFx"});
       }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    subSchema();
    std::string spoiltDefinition;
    ESEntity spoilt;
    changed([&] {
      level->SetEntity(newSub("text"));
      // A copy, so that it can be spoilt and later compared with what the files hold.
      spoilt = level->native().entities->find(subGuid)->second;
      spoiltDefinition = definition();
      c.spoil(spoiltDefinition, spoilt);
      auto& d = document->native();
      // Goes past the interface, which would refuse such contents, and writes straight into the
      // document.
      d.edit(*d.only<eng::SchemaElement>())->definition = spoiltDefinition;
      d.edit(level->native())->entities.change([&](auto& all) { all[subGuid] = spoilt; });
    });
    // True for the two cases that spoil just the value. It has to be worked out before reopening,
    // while the registry still holds the good definition.
    const bool schemaIsGood = spoiltDefinition == Schema::Lookup(subGuid)->native().definition;
    // The second round saves a file that was itself loaded without being understood. Unreadable
    // bytes must survive that unchanged.
    for (int again = 0; again < 2; ++again) {
      reopen();
      EXPECT_EQ(bool(Schema::Lookup(subGuid)), schemaIsGood);
      EXPECT_EQ(definition(), spoiltDefinition);
      EXPECT_EQ(toBytes(level->native().entities->find(subGuid)->second), toBytes(spoilt));
    }
    // With the definition spoilt, the add-in's own schema makes the intact entity readable again.
    // With the value spoilt, the schema helps nothing and reading is refused.
    const auto read = level->GetEntity(subSchema());  // the add-in comes, and knows its own schema
    if (schemaIsGood)
      EXPECT_EQ(messageOf([&] { read->Get<String>("Text"); }), "The value of the field Text cannot be read.");
    else EXPECT_EQ(read->Get<String>("Text"), String("text"));
    // All cases share one fixture, so the schema and its entities are cleared away before the next
    // one defines them again.
    Schema::EraseSchemaAndAllEntities(Schema::Lookup(subGuid), false);
  }
}

// What a file brings along never stands in the way of the add-in whose schema it is.
TEST_F(Storage, AnAddInsSchemaGoesBeforeThoseOfFiles) {
  // Varies just the documentation and the fields, under the same GUID and name, to tell changes
  // that are accepted from those that are not.
  const auto define = [&](const char* documentation, bool more) {
    const auto builder = New<SchemaBuilder>(subGuid)->SetSchemaName("Sub")->SetDocumentation(documentation);
    builder->AddSimpleField("Text", typeOf<String>());
    if (more) builder->AddSimpleField("More", typeOf<int>());
    return builder->Finish();
  };
  // Unlike reopen, this neither saves nor opens a document, so the test decides when the file
  // comes in.
  const auto restart = [&] {
    application = nullptr;
    host.reset();
    host.emplace();
    apiInitialise();
  };
  // The old level is gone with its host, so the new one is found as the only level of the
  // document.
  const auto open = [&] {
    document = ApplicationServices::Application::of(*host)->OpenDocumentFile(path);
    level = wrap<Level>(document->native().only<eng::Level>());
  };
  const auto written = New<Entity>(define("A tpyo", false));
  written->Set<String>("Text", "mine");
  changed([&] { level->SetEntity(written); });
  document->SaveAs(path);

  restart();
  open();
  // The file already brought its schema with the misspelt text. The add-in may still define its
  // own, and the entity from the file stays readable by it.
  const Ref<Schema> mended = define("A typo", false);
  EXPECT_EQ(level->GetEntity(mended)->Get<String>("Text"), String("mine"));
  changed([&] { level->SetEntity(level->GetEntity(mended)); });

  // The change above was not saved, so the file still holds what SaveAs wrote before the first
  // restart.
  restart();
  open();
  document->Close(false);
  EXPECT_TRUE(define("", true)->GetField("More")) << "the file has come and gone";
  // Now the add-in's own definition is in the registry, and a different one is refused, unlike
  // when only a file had brought one.
  EXPECT_EQ(messageOf([&] { define("", false); }), "Another Schema with this GUID exists already.");
}

// What was read by the schema of a file means nothing by the add-in's own.
TEST_F(Storage, WhatWasKnownOfAFilesSchemaEndsWithIt) {
  subSchema();
  changed([&] { level->SetEntity(newSub("theirs")); });
  reopen();
  const Ref<Schema> theirs = Schema::Lookup(subGuid);
  const std::vector<Ref<Field>> fields = theirs->ListFields();
  const Ref<Entity> read = level->GetEntity(theirs);
  EXPECT_EQ(read->Get<String>("Text"), String("theirs"));
  // Text moves from place 0 in the file's schema to place 1 here. Wrappers that remember the old
  // place would reach Count, so they have to stop working.
  const auto builder = New<SchemaBuilder>(subGuid)->SetSchemaName("Sub");
  builder->AddSimpleField("Count", typeOf<int>());
  builder->AddSimpleField("Text", typeOf<String>());
  const Ref<Schema> own = builder->Finish();
  EXPECT_THROW(theirs->get_SchemaName(), InvalidObjectException);
  EXPECT_THROW(fields[0]->get_FieldName(), InvalidObjectException);
  // The entity is a copy and outlives the change of schema, but its values were stored by the old
  // places, so reading them is refused.
  EXPECT_EQ(messageOf([&] { read->Get<String>("Text"); }),
            "The Entity was written by another Schema with this GUID. Read it anew.");
  EXPECT_TRUE(own->GetField("Text"));
}

TEST_F(Storage, ADocumentWithAnotherSchemaOfThatGuidIsLeftAlone) {
  subSchema();
  changed([&] { level->SetEntity(newSub("theirs")); });
  document->SaveAs(path);
  application = nullptr;
  host.reset();
  host.emplace();
  apiInitialise();
  // Defined before the file is opened, so the file's schema arrives second and does not replace
  // it.
  const auto builder = New<SchemaBuilder>(subGuid)->SetSchemaName("Mine");
  builder->AddSimpleField("Name", typeOf<String>());
  const Ref<Schema> mine = builder->Finish();
  document = ApplicationServices::Application::of(*host)->OpenDocumentFile(path);
  level = wrap<Level>(document->native().only<eng::Level>());
  const char* another = "The document holds Entities of another Schema with this GUID.";
  EXPECT_EQ(Schema::Lookup(subGuid)->get_SchemaName(), String("Mine"));
  EXPECT_EQ(messageOf([&] { level->GetEntity(mine); }), another);
  EXPECT_EQ(messageOf([&] { level->DeleteEntity(mine); }), another);
  // The refusal is caught inside f, so the transaction still commits, as changed expects.
  changed([&] { EXPECT_EQ(messageOf([&] { level->SetEntity(New<Entity>(mine)); }), another); });
  // Erases the registered schema, but the entity in the document belongs to the other definition
  // and has to remain.
  Schema::EraseSchemaAndAllEntities(mine, false);
  EXPECT_EQ(level->native().entities->size(), 1) << "it is not mine";
}
