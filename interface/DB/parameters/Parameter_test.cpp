/*
 * Tests parameters against a small model: conversion between kinds, refusals, lookup, units,
 * phases and what happens when the element goes away. The fixture makes a wall before its
 * transaction and starts the transaction in SetUp, so each test can write at once. Most tests set
 * a value and read it back through the same Parameter; the last instead compares the storage
 * declared by the runtime classes with the vocabulary.
 */
#include "interface/DB/parameters/Parameter.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/walls/VWall.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameter;

// Members are initialised in the order written: the wall must exist before its parameters are
// fetched. Its height starts at 20, on which several tests rely.
struct Parameters : TestModel {
  Ref<Wall> wall = changed([&] { return newWall(); });
  Ref<Parameter> height = wall->get_Parameter(WALL_USER_HEIGHT_PARAM), mark = wall->get_Parameter(ALL_MODEL_MARK);
  Transaction t{document, "parameters"};
  void SetUp() override { t.Start(); }

  // Defines a new parameter in the document and puts the value straight into the wall's
  // boundParameters, not through Set. The kind of the value should suit the type, as later calls
  // to Set convert to the kind the parameter carries.
  ElementId own(ParameterType type, eng::ParameterValue value) {  // a parameter that only this wall has
    eng::ADocument& d = document->native();
    const auto made = d.add<eng::ParamElem>();
    made->name = nameOf(type);
    made->type = type;
    const ElementId id = made->id();
    d.edit(wall->native())->boundParameters.change([&](auto& values) { values[id] = value; });
    d.regenerate();
    return id;
  }
  Ref<Parameter> parameter(ElementId id) { return Parameter::of(wall->native(), id); }
};

TEST_F(Parameters, NumbersGoIntoEachOther) {
  const Ref<Parameter> count = parameter(own(ParameterType::Integer, 3));
  // The parameter holds an integer, so the fraction is cut off towards zero, here and for -2.9
  // below.
  EXPECT_TRUE(count->Set(2.9));
  EXPECT_EQ(count->AsInteger(), 2);
  EXPECT_TRUE(count->Set(-2.9));
  EXPECT_EQ(count->AsInteger(), -2);
  // The position of the document shows whether anything was written. By now count is -2 and height
  // 20; -2.0 converts to the same integer, and 1e-12 more is too small a difference for
  // almostEqual.
  const auto position = document->native().position();
  EXPECT_TRUE(count->Set(-2) && count->Set(-2.0) && height->Set(20) && height->Set(20 + 1e-12));
  EXPECT_EQ(document->native().position(), position) << "the same value again writes nothing";
  EXPECT_TRUE(height->Set(5));
  EXPECT_EQ(height->AsDouble(), 5);
  // NaN, infinity and numbers beyond the range of int have no integer form, so write returns false
  // and the old value stays.
  for (const double none : {std::nan(""), 1.0 / 0.0, 3e9, -3e9}) EXPECT_FALSE(count->Set(none)) << none;
  EXPECT_EQ(count->AsInteger(), -2);
}

TEST_F(Parameters, GoAndComeBackWithTheirElement) {
  SubTransaction deleting(document);
  deleting.Start();
  // This change lies inside the subtransaction, so the rollback undoes it along with the deletion,
  // and the height below is 20 rather than 7.
  height->Set(7);
  document->Delete(wall->get_Id());
  thrownBy<InvalidObjectException>([&] { height->AsDouble(); });
  deleting.RollBack();
  // The same object works again because it finds its wall by id. After Dispose nothing brings it
  // back.
  EXPECT_EQ(height->AsDouble(), 20);
  height->Dispose();
  thrownBy<InvalidObjectException>([&] { height->AsDouble(); });
}

TEST_F(Parameters, RefuseWhatCannotBe) {
  // These are of the right kind and get past the conversion; the refusal comes from setting them
  // on the wall, and write turns it into false.
  for (const double impossible : {-5.0, std::nan(""), 1.0 / 0.0}) {
    EXPECT_FALSE(height->Set(impossible)) << impossible;
    EXPECT_EQ(height->AsDouble(), 20);
  }
  // Texts and numbers are never converted into each other by Set, even if the text reads as a
  // number.
  EXPECT_FALSE(height->Set(String("12"))) << "another kind of value";
  EXPECT_FALSE(mark->Set(12));
  EXPECT_FALSE(wall->get_Parameter(ELEM_TYPE_PARAM)->Set(ElementId(999999)));
  const Ref<Parameter> length = wall->get_Parameter(CURVE_ELEM_LENGTH);
  EXPECT_TRUE(length->get_IsReadOnly());
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { length->Set(1); }).get_Message(), "");
  // The parameter is read-only and the id is null: the exception shows which check comes first.
  // The next line has a writable parameter, so there the null id is what counts.
  EXPECT_THROW(length->Set(ElementId(nullptr)), InvalidOperationException) << "before the value is looked at";
  EXPECT_THROW(wall->get_Parameter(PHASE_CREATED)->Set(ElementId(nullptr)), ArgumentNullException);
  t.Commit();
  // The transaction is over. The present value returns true before a transaction is needed, while
  // 21 would be a real change and throws.
  EXPECT_TRUE(height->Set(20)) << "unchanged";
  EXPECT_THROW(height->Set(21), ModificationOutsideTransactionException);
}

// A level, a profile, a material: whatever a parameter asks for, it is no wall.
TEST_F(Parameters, NameNoElementOfAnotherKind) {
  int asked = 0;
  document->native().elements().each([&](const eng::Element& e) {
    // Only writable parameters that hold an id are tried, as Set throws on a read-only one.
    for (const ElementId id : publicListParams(e))
      if (const Ref<Parameter> p = Parameter::of(e, id);
          p->get_StorageType() == StorageType::ElementId && !p->get_IsReadOnly()) {
        EXPECT_FALSE(p->Set(wall->get_Id())) << e.getName() << ": " << std::string(p->get_Definition()->get_Name());
        ++asked;
      }
  });
  // Keeps the test from passing without having tried anything, should the filter above stop
  // matching.
  EXPECT_GT(asked, 50);
}

// Whatever a member refuses, a parameter refuses, too.
TEST_F(Parameters, KeepTheRulesOfTheModel) {
  // Each case pairs a parameter with one id that it must take and others that exist, or mean none,
  // but do not suit it.
  const ElementId thick = wallType->Duplicate("Thick")->get_Id(),
                  upper = document->get_Create()->NewLevel(10)->get_Id();
  const ElementId brick = Material::Create(document, "Brick");
  const Ref<Parameter> material = parameter(own(ParameterType::Material, ElementId())),
                       kind = parameter(own(ParameterType::FamilyType, ElementId())),
                       fireproof = parameter(own(ParameterType::YesNo, 0));
  struct Case {
    Ref<Parameter> parameter;
    ElementId fits;
    std::vector<ElementId> others;
  };
  const Case cases[] = {
      {wall->get_Parameter(ELEM_TYPE_PARAM), thick, {doorType->get_Id(), upper, ElementId()}},
      {wall->get_Parameter(PHASE_CREATED), eng::AllProjectPhases::of(document->native())[0], {upper, thick}},
      {material, brick, {thick, upper}},
      {kind, thick, {brick, upper}},
  };
  for (const Case& c : cases) {
    const ElementId before = c.parameter->AsElementId();
    // The unsuitable ids come first, so that the value can be compared with the one from before
    // any change.
    for (ElementId other : c.others) EXPECT_FALSE(c.parameter->Set(other)) << other.get_IntegerValue();
    EXPECT_EQ(c.parameter->AsElementId(), before);
    EXPECT_TRUE(c.parameter->Set(c.fits));
    EXPECT_EQ(c.parameter->AsElementId(), c.fits);
  }
  // A yes or no is kept as an integer, so 5 passes the conversion and must be refused for its
  // value.
  EXPECT_FALSE(fireproof->Set(5));
  EXPECT_TRUE(fireproof->Set(1));
  const Ref<Parameter> name = document->get_Element(upper)->get_Parameter(DATUM_TEXT);
  // One name is already taken by the other level, one contains a colon, and the blank one is
  // trimmed to nothing.
  for (const String& none : {level->get_Name(), String("a:b"), String(" ")}) EXPECT_FALSE(name->Set(none));
  EXPECT_TRUE(name->Set(String("Roof")));
  EXPECT_EQ(document->get_Element(upper)->get_Name(), String("Roof"));
}

TEST_F(Parameters, BelongToElementsForWhichTheyMeanSomething) {
  EXPECT_TRUE(wall->get_Parameter(PHASE_CREATED) && wall->get_Parameter(ELEM_TYPE_PARAM));
  // A level has no creation phase and a wall type has no type of its own, so of returns null for
  // both.
  EXPECT_FALSE(level->get_Parameter(PHASE_CREATED) || wallType->get_Parameter(ELEM_TYPE_PARAM));
  for (const Ref<Parameter>& p : wallType->get_Parameters()) EXPECT_NE(p->get_Id(), ElementId(ELEM_TYPE_PARAM));
  const Ref<FamilyInstance> door = newDoor(wall, XYZ(4, 0, 0));
  // Captions find parameters of instances and types alike, whether they hold an id or a text.
  EXPECT_EQ(door->get_Parameter("Level")->AsElementId(), level->get_Id());
  EXPECT_TRUE(door->get_Parameter("Mark")->Set(String("D 1")));
  EXPECT_EQ(door->get_ObjectType()->get_Parameter("Type name")->AsString(), doorType->get_Name());
  EXPECT_EQ(door->get_ObjectType()->get_Parameter("Family name")->AsString(), String("Single door"));
  EXPECT_TRUE(first<MullionType>()->get_Parameter("Thickness"));
  EXPECT_FALSE(first<MullionType>()->get_Parameter("Height")) << "it is as long as its line";
}

TEST_F(Parameters, TellWhatTheyHold) {
  EXPECT_TRUE(mark->Set(String("  A 1 ")));
  EXPECT_EQ(mark->AsString(), String("A 1"));
  // A null String is accepted and stored as empty text, so reading it back does not give null.
  EXPECT_TRUE(mark->Set(String()));
  EXPECT_EQ(mark->AsString(), String(""));
  // Reading as the wrong kind does not throw: it gives a null String, 0 or the invalid id.
  EXPECT_TRUE(height->AsString().IsNull());
  EXPECT_EQ(mark->AsInteger(), 0);
  EXPECT_EQ(mark->AsElementId(), ElementId());
  EXPECT_EQ(height->get_StorageType(), StorageType::Double);
  EXPECT_EQ(height->get_Definition()->get_ParameterType(), ParameterType::Length);
  EXPECT_EQ(height->get_Definition()->get_ParameterGroup(), BuiltInParameterGroup::PG_CONSTRAINTS);
  EXPECT_EQ(as<InternalDefinition>(height->get_Definition())->get_BuiltInParameter(), WALL_USER_HEIGHT_PARAM);
  EXPECT_FALSE(height->get_IsShared());
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { height->get_GUID(); }).get_Message(),
            "Parameter is not a shared parameter.");
  EXPECT_EQ(height->get_Element()->get_Id(), wall->get_Id());
  EXPECT_EQ(wall->get_Parameter("Unconnected height")->get_Id(), height->get_Id());
  // Captions are compared with their case.
  EXPECT_FALSE(wall->get_Parameter("unconnected height"));
  EXPECT_EQ(wall->get_Parameter(height->get_Definition())->get_Id(), height->get_Id());
  EXPECT_FALSE(wall->get_Parameter(ROOM_NAME));
  EXPECT_EQ(wall->get_ParametersMap()->get_Item("Mark")->get_Id(), mark->get_Id());
  int known = 0;
  // Counts how often the height is listed, so a parameter listed twice would fail as well.
  for (const Ref<Parameter>& p : wall->get_Parameters()) known += p->get_Id() == height->get_Id();
  EXPECT_EQ(known, 1);
  EXPECT_THROW(wall->get_Parameters()->Insert(height), InvalidOperationException);
  document->Delete({wall->get_Id()});
  EXPECT_THROW(height->AsDouble(), InvalidObjectException);
  // With the wall deleted, reading a value throws, but asking for the element just gives null.
  EXPECT_FALSE(height->get_Element());
  height->Dispose();
  // Dispose clears the parameter's id, too.
  EXPECT_TRUE(height->get_Id().IsNull());
}

TEST_F(Parameters, ValuesAreTypedAndShownInTheUnitsOfTheDocument) {
  EXPECT_TRUE(height->SetValueString("3' 6 1/2\""));
  // Lengths are kept in feet: 3 feet and 6.5 inches are 3 + 6.5 / 12, about 3.5417.
  EXPECT_DOUBLE_EQ(height->AsDouble(), 3 + 6.5 / 12);
  EXPECT_EQ(height->AsValueString(), String("3' 6 1/2\""));
  EXPECT_TRUE(height->SetValueString(" 1.25 m "));
  // A unit in the text outranks that of the document: 1.25 m is 1.25 / 0.3048, about 4.101 feet.
  EXPECT_DOUBLE_EQ(height->AsDouble(), 1.25 / 0.3048);
  // The last of these would be a length of -5 feet, which a wall refuses as its height. None of
  // them changes the value set before.
  for (const char* none : {"", "high", "3 kg", "-5'"}) EXPECT_FALSE(height->SetValueString(none)) << none;
  EXPECT_DOUBLE_EQ(height->AsDouble(), 1.25 / 0.3048);
  EXPECT_EQ(height->get_DisplayUnitType(), DUT_FEET_FRACTIONAL_INCHES);
  // A mark has no unit type, so it cannot be shown or typed as a quantity, and asking for its
  // display unit throws.
  EXPECT_TRUE(mark->AsValueString().IsNull());
  EXPECT_FALSE(mark->SetValueString("A"));
  EXPECT_THROW(mark->get_DisplayUnitType(), InvalidOperationException);
}

TEST_F(Parameters, NothingIsDemolishedBeforeItIsBuilt) {
  eng::ADocument& d = document->native();
  const ElementId first = eng::AllProjectPhases::add(d, "One"), second = eng::AllProjectPhases::add(d, "Two");
  const Ref<Parameter> created = wall->get_Parameter(PHASE_CREATED), gone = wall->get_Parameter(PHASE_DEMOLISHED);
  // Creation and demolition may fall in the same phase.
  EXPECT_TRUE(created->Set(first) && gone->Set(first));
  // Creation in the second phase would come after demolition in the first.
  EXPECT_FALSE(created->Set(second));
  EXPECT_EQ(created->AsElementId(), first);
  EXPECT_TRUE(created->Set(first));
  EXPECT_FALSE(created->Set(ElementId()));
  // Once the demolition is cleared, creation can move to the second phase; after that, demolition
  // in the first is refused from the other side.
  EXPECT_TRUE(gone->Set(ElementId()) && created->Set(second));
  EXPECT_FALSE(gone->Set(first));
}

// Every value that a class keeps or computes must fit what runtime/vocabulary/parameters.inc says of its parameter.
TEST_F(Parameters, FitTheirVocabulary) {
  const auto check = [](const eng::ARuntimeClass& c, BuiltInParameter id, StorageType storage) {
    // Fields that stand for no parameter are skipped.
    if (id == INVALID) return;
    const StorageType expected = eng::storageOf(infoOf(id)->type);
    // A type for which the vocabulary gives no storage may be kept in any form but a Double or a
    // String; otherwise the two must agree exactly.
    const bool choice = expected == StorageType::None && storage != StorageType::Double &&
                        storage != StorageType::String;
    EXPECT_TRUE(choice || storage == expected) << nameOf(id) << " of " << c.name << " is kept as " << nameOf(storage);
  };
  // Walks the classes that are registered, so a new field or property tied to a parameter is
  // checked without a change here.
  for (const auto& c : eng::ARuntimeClass::all()) {
    for (const eng::Field& f : c->fields) check(*c, f.traits.parameter, f.storage);
    for (const eng::Property& p : c->properties) check(*c, p.id, p.storage);
  }
}
