/*
 * Checks the envelope that public members run in: what a caller hears when something fails, and
 * that a failed change leaves the model as it was. The first tests go through real public members;
 * later ones define small classes of their own, so that each shape of get, set, change and
 * parameter is tried by itself. Failures of the engine are armed just before the call that is to
 * meet them. The tests on a model share the fixture TestModel, while the plain ones run without
 * it.
 */
#include "interface/core/Call.h"
#include <gtest/gtest.h>
#include <thread>
#include "engine/walls/VWall.h"
#include "interface/DB/adviser/PerformanceAdviser.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/failures/FailureDefinition.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/pointclouds/PointCloudEngine.h"
#include "interface/DB/storage/Schema.h"
#include "interface/DB/updaters/UpdaterRegistry.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using Call = TestModel;

// Compares the whole message and the function name. The name is made from the member's signature:
// set_Pinned is reported as Element::Pinned::set, and add_DocumentSaving as
// Document::DocumentSaving::add.
TEST_F(Call, EveryFailureNamesItsMember) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  struct Case {
    const char* what;
    std::function<void()> run;
    const char *message, *function;
  };
  // The wall was made in a change that is over by now, so the first case meets a document without
  // an open transaction.
  const Case cases[] = {
      {"engine refuses", [&] { wall->set_Pinned(true); }, "The document can only be changed inside a transaction.",
       "Vantrel::Tarsil::DB::Element::Pinned::set"},
      {"bad value", [&] { XYZ(0, 1.0 / 0.0, 0); }, "y must be a finite number.\nParameter name: y",
       "Vantrel::Tarsil::DB::XYZ::XYZ"},
      {"read-only set", [&] { document->get_WallTypes()->Insert(wallType); }, "Collection is read-only",
       "Vantrel::Tarsil::DB::WallTypeSet::Insert"},
      {"second start",
       [&] {
         Transaction t(document);
         t.Start();
         t.Start();
       },
       "The transaction has already been started.", "Vantrel::Tarsil::DB::Transaction::Start"},
      {"null handler", [&] { document->add_DocumentSaving(nullptr); }, "Value cannot be null.\nParameter name: handler",
       "Vantrel::Tarsil::DB::Document::DocumentSaving::add"},
  };
  for (const Case& c : cases) {
    const auto x = thrownBy<ApplicationException>(c.run);
    EXPECT_EQ(x.get_Message(), c.message) << c.what;
    EXPECT_EQ(x.get_FunctionId().get_Function(), c.function) << c.what;
  }
  // Both the element and the translation are null, so the name in the exception shows which
  // argument is looked at first.
  const auto null = thrownBy<ArgumentNullException>(
      [&] { ElementTransformUtils::MoveElement(document, nullptr, nullptr); });
  EXPECT_EQ(null.get_ParamName(), "elementToMove") << "from left to right";
  // The line number is taken from the exception itself, so code may move within that source file
  // without breaking this; the file's path and the wording are fixed.
  EXPECT_EQ(null.get_Message(),
            "The input argument \"elementToMove\" of function "
            "Vantrel::Tarsil::DB::ElementTransformUtils::MoveElement or one item in the collection is null at line " +
                std::to_string(null.get_FunctionId().get_Line()) +
                " of file interface/DB/placement/ElementTransformUtils.cpp.\nParameter name: elementToMove");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { Transaction(nullptr, "x"); }).get_FunctionId().get_Function(),
            "Transaction_constructor");
}

// Whatever is wrong with what he gave, the caller hears that it is.
TEST_F(Call, WhatCannotBeMeantIsTheCallersFault) {
  const auto curves = New<CurveArray>();
  // Three good sides come first and the null last, so a check of the collection must go through
  // all of its items to find it.
  for (const Ref<Curve>& side : loopOf({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}})) curves->Append(side);
  curves->Append(nullptr);
  changed([&] { EXPECT_THROW(document->get_Create()->NewFloor(curves, false), ArgumentNullException); });
  // Linux file systems commonly allow 255 bytes for a name and 4096 for a path. 300 is too long
  // for a name, 5001 for a path as well.
  for (const String& path : {String(std::string(300, 'x')), String("/" + std::string(5000, 'x'))})
    EXPECT_THROW(document->SaveAs(path), ArgumentException);
}

TEST_F(Call, OtherThreadsAreRefused) {
  std::string refusal;
  // The exception is caught within the thread, since one that left its function would end the
  // program. The join comes before refusal is read, so the two threads never use it at once.
  std::thread([&] { refusal = thrownBy<InvalidOperationException>([&] { level->get_Name(); }).get_Message(); }).join();
  EXPECT_EQ(refusal.find("Models can be used on the application's own thread alone"), 0u);
  // The refusal is thrown before the thread is marked as being inside a member, and the
  // application's own thread goes on as before.
  EXPECT_EQ(level->get_Name(), "Level 1");
}

// TEST and not TEST_F: without the fixture there is no application, and these static members have
// no object that could have told them so.
TEST(Statics, SayThatNoApplicationRuns) {
  for (const std::function<void()>& use : std::initializer_list<std::function<void()>>{
           [] { UpdaterRegistry::GetRegisteredUpdaterInfos(); }, [] { PerformanceAdviser::GetPerformanceAdviser(); },
           [] { ExtensibleStorage::Schema::ListSchemas(); },
           [] { PointClouds::PointCloudEngineRegistry::GetSupportedEngines(); },
           [] {
             FailureDefinition::CreateFailureDefinition(FailureDefinitionId(Guid(1, 2)), FailureSeverity::Warning,
                                                        "Warning");
           }})
    EXPECT_EQ(thrownBy<InvalidObjectException>(use).get_Message(), "Object has not been initialized yet.");
}

#ifndef NDEBUG
// engine() asks whether a member is running, but only when NDEBUG is not defined; that is why this
// test is compiled under the same condition.
TEST_F(Call, DebugBuildsFindMembersWithoutAnEnvelope) {
  EXPECT_THROW(engine(document.ptr()), EngineFault);
  // The lambda must return auto&: with a plain auto it would return a copy of the document, and
  // the addresses could not be compared.
  EXPECT_EQ(&call([&]() -> auto& { return engine(document.ptr()); }), &document->native());
}
#endif

// isNull goes down through collections and pairs. In the second line the pair {"c", nullptr} is
// null by its second half, which makes the whole map count as null; the third has a list inside a
// pair inside a map.
TEST(Arguments, ANullIsFoundInListsAndMaps) {
  EXPECT_TRUE(isNull(std::vector{XYZ(), XYZ(nullptr)}));
  EXPECT_TRUE(isNull(std::map<String, String>{{"a", "b"}, {"c", nullptr}}));
  EXPECT_FALSE(isNull(std::map<String, std::vector<XYZ>>{{"a", {XYZ()}}}));
}

// Lets a test throw whatever it likes from within a member's envelope. The name get_Width matters,
// as the envelope reports it as Probe::Width::get.
struct Probe {
  double get_Width(std::function<void()> f) const;
};
double Probe::get_Width(std::function<void()> f) const {
  return call([&] {
    f();
    return 1.0;
  });
}

// One throw for each handler: a fault of the engine, a public exception, another standard
// exception, and something that is no exception class at all. The public one passes with its
// message unchanged; the others get a wording of their own.
TEST_F(Call, TheFourHandlers) {
  const Probe probe;
  const auto text = [&](auto thrown) {
    return thrownBy<ApplicationException>([&] { probe.get_Width([&] { throw thrown; }); });
  };
  EXPECT_EQ(text(EngineFault("broken")).get_Message(), "Unrecognized internal exception broken is caught");
  EXPECT_EQ(text(InvalidOperationException("mine")).get_Message(), "mine");
  EXPECT_EQ(text(std::out_of_range("x")).get_Message(),
            "An unexpected managed exception was thrown by internal Tarsil code.");
  EXPECT_TRUE(text(std::out_of_range("x")).get_InnerException());
  EXPECT_EQ(text(7).get_Message(), "An unidentified native exception was thrown by internal Tarsil code.");
  EXPECT_EQ(text(7).get_FunctionId().get_Function(), "Probe::Width::get");
  EXPECT_EQ(TARSIL_MAINTAIN_STATE::live(), 0) << "the guard ends on every way out";
}

// Two steps can fail once a transaction is open: the operation itself and the regeneration after
// it. Each is armed in turn, and the wall's width tells which type it has: 14/12 with the old one,
// 0 with the new one.
TEST_F(Call, AChangeThatFailsLeavesNothingBehind) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  EXPECT_THROW(wall->set_WallType(wallType), ModificationOutsideTransactionException);
  Transaction t(document, "type");
  t.Start();
  const Ref<WallType> thin = wrap<WallType>(&*document->native().add<eng::WallType>());
  document->native().failNextOperation(eng::Err::Failed);
  EXPECT_THROW(wall->set_WallType(thin), InvalidOperationException);
  EXPECT_DOUBLE_EQ(wall->get_Width(), 14.0 / 12);
  document->native().failNextRegeneration(eng::Err::Failed);
  EXPECT_THROW(wall->set_WallType(thin), InvalidOperationException);
  EXPECT_DOUBLE_EQ(wall->get_Width(), 14.0 / 12);
  // The same call now succeeds, which shows that an armed failure is used up by one call.
  wall->set_WallType(thin);
  EXPECT_EQ(wall->get_Width(), 0);
  // A second document of the same host. Documents are told apart by address, so a type from there
  // is refused although it is of the right class.
  eng::ADocument& other = host.newDocument();
  eng::Transaction elsewhere(other);
  elsewhere.start();
  const Ref<WallType> foreign = wrap<WallType>(&*other.add<eng::WallType>());
  EXPECT_EQ(thrownBy<ArgumentException>([&] { wall->set_WallType(foreign); }).get_Message(),
            "The element belongs to another document.\nParameter name: wallType");
  EXPECT_THROW(
      document->get_Create()->NewWall(Line::get_Bound(XYZ(), XYZ(1, 0, 0)), foreign, level, 10, 0, false, false),
      ArgumentException);
  EXPECT_EQ(wall->get_Width(), 0);
}

// --- shapes that public classes are written with, where no class has all of them yet

struct Lamp {
  int phase = 1;
  std::string name;
  Vantrel::Arr<eng::Layer> layers;
  // Numbers below 1 give an error and leave phase alone. Inside a public member, set turns that
  // error into an exception.
  eng::Err setPhase(int number) { return number > 0 ? phase = number, eng::Err::None : eng::Err::Failed; }
  void setBoth(int number, const std::string& text) { phase = number, name = text; }
  void dim() { phase = 0; }
};
// Each member uses another shape: a field that is read, a setter that returns an error, one that
// returns nothing, one without arguments, and a list of layers that is converted both ways.
struct PublicLamp : Owning<Lamp> {
  using Owning::Owning;
  int get_Phase() const { return get<&Lamp::phase>(this); }
  // The text is what the caller reads if setPhase reports an error.
  void set_Phase(int phase) { set<&Lamp::setPhase>(this, "set phase failed.", ARG(phase)); }
  String get_Name() const { return get<&Lamp::name>(this); }
  void SetBoth(int phase, const String& name) { set<&Lamp::setBoth>(this, ARG(phase), ARG(name)); }
  void Dim() { set<&Lamp::dim>(this); }
  std::vector<Ref<CompoundStructureLayer>> GetLayers() const {
    return ref<CompoundStructureLayer, &Lamp::layers>(this);
  }
  void SetLayers(const std::vector<Ref<CompoundStructureLayer>>& layers) { set<&Lamp::layers>(this, ARG(layers)); }
};

TEST_F(Call, SetWritesWhatAPublicObjectOwns) {
  const auto lamp = New<PublicLamp>(Vantrel::Owner(new Lamp));
  const auto refused = thrownBy<InvalidOperationException>([&] { lamp->set_Phase(-1); });
  EXPECT_EQ(refused.get_Message(), "set phase failed.");
  EXPECT_EQ(refused.get_FunctionId().get_Function(), "PublicLamp::Phase::set");
  EXPECT_EQ(lamp->get_Phase(), 1);
  lamp->SetBoth(3, "Desk");
  EXPECT_EQ(lamp->get_Phase(), 3);
  EXPECT_EQ(lamp->get_Name(), String("Desk"));
  // ARG turns the name of its variable into text, so a parameter's name here is part of what
  // callers see: renaming it changes the exception.
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { lamp->SetBoth(4, nullptr); }).get_ParamName(), "name");
  lamp->Dim();
  EXPECT_EQ(lamp->get_Phase(), 0);
  const auto layer = New<CompoundStructureLayer>();
  layer->set_Width(0.5);
  // The same object is given twice and changed to 9 afterwards. The second layer still reads 0.5,
  // so the lamp holds layers of its own.
  lamp->SetLayers({layer, layer});
  layer->set_Width(9);
  EXPECT_EQ(lamp->GetLayers().at(1)->get_Width(), 0.5) << "copied in and out";
}

// A wall with properties written in different ways: set_Height goes through a parameter and
// set_Top through the engine's field, yet get_Height reads what either wrote.
struct Partition : Wall {
  using Wall::Wall;
  double get_Height() const { return parameter<BuiltInParameter::WALL_USER_HEIGHT_PARAM>(this); }
  void set_Height(double height) { set<BuiltInParameter::WALL_USER_HEIGHT_PARAM>(this, ARG(height)); }
  void set_Top(double height) { set<&eng::VWall::height>(this, ARG(height)); }
  double get_Bending() const { return parameter<BuiltInParameter::PHY_MATERIAL_PARAM_BENDING>(this); }
  String get_Mark() const { return parameter<BuiltInParameter::ALL_MODEL_MARK>(this); }
  void set_Mark(const String& mark) { change<BuiltInParameter::ALL_MODEL_MARK>(this, ARG(mark)); }
  Ref<DB::WallType> get_Kind() const { return parameter<BuiltInParameter::ELEM_TYPE_PARAM>(this); }
  void set_Kind(const Ref<DB::WallType>& kind) {
    // The first text is for an operation that fails, the second for a regeneration that fails
    // after it.
    change<BuiltInParameter::ELEM_TYPE_PARAM>(this, {"refused", "not renewed"}, ARG(kind));
  }
  // A null kind reaches the engine as a null pointer and means no type; with ARG in place of
  // OPTIONAL it would be refused.
  void set_KindOrNone(const Ref<DB::WallType>& kind) { set<&eng::VWall::typeId>(this, OPTIONAL(kind)); }
};

TEST_F(Call, PropertiesAreParametersAndChangesSayWhichWayTheyFailed) {
  changed([&] {
    // A second public object for the engine's wall that newWall made; it refers to that wall and
    // does not copy it.
    const auto wall = New<Partition>(newWall()->native());
    wall->set_Height(7);
    wall->set_Mark("M");
    EXPECT_EQ(wall->get_Height(), 7);
    EXPECT_EQ(wall->get_Mark(), String("M"));
    EXPECT_THROW(wall->set_Height(0.0 / 0.0), InvalidOperationException) << "no number";
    // The height is read after each refusal, so a bad value that was stored for a moment and not
    // taken back would show.
    for (const double none : {-1.0, 0.0, 1e300, 0.0 / 0.0}) {
      EXPECT_THROW(wall->set_Top(none), InvalidOperationException) << none;
      EXPECT_EQ(wall->get_Height(), 7) << "a field says so at once, too";
    }
    wall->set_Top(8);
    EXPECT_EQ(wall->get_Height(), 8);
    // Reading a parameter that has no value is a fault of the engine and not a 0 that a caller
    // might take for a result.
    EXPECT_EQ(thrownBy<InternalException>([&] { wall->get_Bending(); }).get_Message(),
              "Unrecognized internal exception valueless parameter PHY_MATERIAL_PARAM_BENDING is caught");
    const Ref<WallType> other = as<WallType>(wallType->Duplicate("Other"));
    // Makes the failing call and checks the member's name each time, so a failure must be armed
    // right before it is used.
    const auto message = [&] {
      const auto x = thrownBy<InvalidOperationException>([&] { wall->set_Kind(other); });
      EXPECT_EQ(x.get_FunctionId().get_Function(), "Partition::Kind::set");
      return x.get_Message();
    };
    document->native().failNextOperation(eng::Err::Failed);
    EXPECT_EQ(message(), "refused");
    document->native().failNextRegeneration(eng::Err::Failed);
    // Only the start is compared: the member's own text, then the engine's reason, which goes on
    // after these 59 characters.
    EXPECT_EQ(message().substr(0, 59), "not renewed. An element cannot be brought up to date. Eleme");
    // Read after both failures: the regeneration failed when the type had already been changed,
    // and the old type is back nonetheless.
    EXPECT_EQ(wall->get_Kind()->get_Id(), wallType->get_Id());
    wall->set_Kind(other);
    EXPECT_EQ(wall->get_Kind()->get_Id(), other->get_Id());

    eng::ADocument& elsewhere = host.newDocument();
    eng::Transaction there(elsewhere);
    there.start();
    const Ref<WallType> foreign = wrap<WallType>(&*elsewhere.add<eng::WallType>());
    // The check for the document looks inside an Optional too, so leave to be null is no leave to
    // be foreign. A null skips that check, having no document.
    EXPECT_EQ(thrownBy<ArgumentException>([&] { wall->set_KindOrNone(foreign); }).get_ParamName(), "kind");
    wall->set_KindOrNone(nullptr);
    EXPECT_FALSE(wall->get_Kind());
    wall->set_KindOrNone(other);
  });
}
