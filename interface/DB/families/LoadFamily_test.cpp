// Families in the documents that use them: loaded, placed, edited and loaded again.
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/NestedType.h"
#include "engine/forms/ExtrusionElem.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/cuts/InstanceVoidCutUtils.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/families/FamilyParameter.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/styles/GraphicsStyle.h"
#include "interface/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameterGroup;
using Vantrel::Tarsil::DB::Structure::StructuralType;

using Loading = FamilyModel;

// The table's volume is twelve times its W: type A has W 3 and gives 36, type B gives 60, and A
// with W set to 4 gives 48. A volume therefore tells which W an instance was built from.
TEST_F(Loading, GivesEachTypeItsShape) {
  const Ref<Document> table = newTable();
  Ref<Family> family;
  Ref<FamilyInstance> a, b;
  changed([&] {
    family = table->LoadFamily(document);
    EXPECT_EQ(family->get_Name(), String("Table"));
    EXPECT_EQ(family->get_Symbols()->get_Size(), 2);
    EXPECT_EQ(family->get_FamilyCategory()->get_Id(), ElementId(BuiltInCategory::OST_Furniture));
    EXPECT_TRUE(family->get_IsEditable() && !family->get_IsInPlace());
    a = place(type(family, "A"));
    b = place(type(family, "B"), {10, 0, 0});
  });
  EXPECT_NEAR(volume(a), 36, 1e-9);
  EXPECT_NEAR(volume(b), 60, 1e-9);
  changed([&] { a->set_Symbol(type(family, "B")); });
  EXPECT_NEAR(volume(a), 60, 1e-9);
  // Compares the pointers and not the contents: both instances are of type B now and must hold the
  // very same shape.
  EXPECT_EQ(native(a).getRep(), native(b).getRep()) << "equal instances share one shape";
  // Takes back the change of type alone, so that a is of type A again and follows the W that is
  // set on A next.
  document->native().undo();
  EXPECT_NEAR(volume(a), 36, 1e-9);

  changed([&] { EXPECT_TRUE(type(family, "A")->get_Parameter("W")->Set(4.0)); });
  EXPECT_NEAR(volume(a), 48, 1e-9) << "formulas go on working where the family is loaded";
  // Set accepts the number, and only the shape cannot be built from it. The instance stays in the
  // model with a volume of 0, and no exception comes out of the change.
  changed([&] { EXPECT_TRUE(type(family, "A")->get_Parameter("W")->Set(1e200)); });
  EXPECT_EQ(volume(a), 0) << "what cannot be made is left out";
  // Brings W back to 4 before the document is saved, which is why 48 is expected from the file.
  document->native().undo();

  const std::string path = folder + "House.tarsil";
  EXPECT_TRUE(document->SaveAs(path));
  // The id is taken before Close, because a belongs to the document that is closed. The same id
  // must find the instance in the document read from the file.
  const ElementId placed = a->get_Id();
  document->Close(false);
  document = application->OpenDocumentFile(path);
  EXPECT_NEAR(volume(as<FamilyInstance>(document->get_Element(placed))), 48, 1e-9);
}

// Built-in measures are those of doors and windows.
TEST_F(Loading, GivesMeasuresTheNamesThatItLikes) {
  const Ref<Document> table = newTable();
  in(table, [&] {
    const Ref<FamilyManager> manager = table->get_FamilyManager();
    // The table's formulas have to follow the new name: with Width 4 the volume is still 48 below.
    manager->RenameParameter(manager->get_Parameter("W"), "Width");
  });
  changed([&] {
    const Ref<FamilySymbol> a = type(table->LoadFamily(document), "A");
    const Ref<FamilyInstance> placed = place(a);
    EXPECT_TRUE(a->get_Parameter("Width")->Set(4.0));
    // The change is still open, and the instance was placed before the width was set. Its shape
    // has to be brought up to date before the volume is read.
    document->Regenerate();
    EXPECT_NEAR(volume(placed), 48, 1e-9);
    // Being called Width does not make a parameter of furniture the built-in one, which the door
    // type does have.
    EXPECT_FALSE(a->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM));
    EXPECT_TRUE(doorType->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM));
  });
}

TEST_F(Loading, AsksWhatToDoWithTheFamilyThatIsThere) {
  const Ref<Document> table = newTable();
  const auto answers = New<Answers>();
  const auto load = [&] { return table->LoadFamily(document, answers); };
  // Tests a refusal by its message and by a picture of the model before and after, so that a load
  // that fails halfway and leaves something behind is noticed too.
  const auto refuses = [&](const char* message, const std::function<void()>& f) {
    const std::string before = pictureOf(document->native());
    EXPECT_EQ(thrownBy<InvalidOperationException>(f).get_Message(), message);
    EXPECT_TRUE(pictureOf(document->native()) == before) << message;
  };
  changed([&] {
    const Ref<Family> family = load();
    // The first load finds nothing and asks nothing. The second finds the family, asks once and
    // returns the same id: the family is renewed in its place, not added a second time.
    EXPECT_EQ(answers->questions, 0);
    EXPECT_EQ(load()->get_Id(), family->get_Id());
    EXPECT_EQ(answers->questions, 1);
    EXPECT_FALSE(answers->wasInUse);
    // A single instance is enough for the next question to say that the family is in use.
    place(type(family, "A"));
    load();
    EXPECT_TRUE(answers->wasInUse);

    // Without options there is nobody to ask, so the family that is there already is not replaced.
    refuses("Family loading failed.", [&] { table->LoadFamily(document); });
    refuses("Cannot load family into itself.", [&] { table->LoadFamily(table); });
    refuses("This method can only be used with family documents.", [&] { document->LoadFamily(table); });
    // An exception out of the options must reach the caller as the load's own failure, with the
    // model as it was.
    answers->throws = true;
    refuses("Family loading failed.", load);
    answers->throws = false;
    // A load that is begun while another is waiting for its answer is refused. The outer one must
    // still succeed, and so must a plain load after it.
    answers->meanwhile = [&] { refuses("Family loading failed.", load); };
    load();
    answers->meanwhile = {};
    load();
  });
}

// Also what a type only keeps for its users. What they have written into it here stays, unless they want it otherwise.
TEST_F(Loading, BringsWhatTypesSayOfThemselves) {
  const Ref<Document> table = newTable();
  // Writes a text into type A of whichever document it is given, so the same step serves for the
  // family and for the building.
  const auto says = [](const Ref<Document>& in, BuiltInParameter what, const char* text) {
    for (const Ref<Element>& e : New<FilteredElementCollector>(in)->OfClass<FamilySymbol>())
      if (e->get_Name() == String("A")) e->get_Parameter(what)->Set(String(text));
  };
  using enum BuiltInParameter;
  in(table, [&] { says(table, ALL_MODEL_MANUFACTURER, "Anna"); });
  const auto family = changed([&] { return table->LoadFamily(document); });
  const Ref<Element> a = type(family, "A");
  const auto text = [&](BuiltInParameter what) { return std::string(a->get_Parameter(what)->AsString()); };
  EXPECT_EQ(text(ALL_MODEL_MANUFACTURER), "Anna");
  changed([&] { says(document, ALL_MODEL_MANUFACTURER, "Ben"); });
  // The manufacturer is now different in the two documents, while the model is new in the family
  // and was not written in the building.
  in(table, [&] { says(table, ALL_MODEL_MODEL, "T1"); });
  const auto answers = New<Answers>();
  changed([&] { table->LoadFamily(document, answers); });
  // Without overwriting, the manufacturer written in the building stays and the model still comes
  // in. With overwriting, the family's manufacturer takes its place again.
  EXPECT_EQ(text(ALL_MODEL_MANUFACTURER) + text(ALL_MODEL_MODEL), "BenT1");
  answers->overwrites = true;
  changed([&] { table->LoadFamily(document, answers); });
  EXPECT_EQ(text(ALL_MODEL_MANUFACTURER) + text(ALL_MODEL_MODEL), "AnnaT1");
}

TEST_F(Loading, TellsParametersOfTwoKindsApart) {
  const Ref<Document> table = newTable();
  const Ref<FamilyManager> manager = table->get_FamilyManager();
  const auto add = [&](ParameterType type) { return manager->AddParameter("Size", PG_GENERAL, type, false); };
  in(table, [&] { manager->Set(add(ParameterType::Length), 2.0); });
  const Ref<Family> family = changed([&] { return table->LoadFamily(document); });
  // The new Size has the old name but another kind. The length of 2 that the building holds under
  // that name must not be taken for its value, so the text has to arrive.
  in(table, [&] {
    manager->RemoveParameter(manager->get_Parameter("Size"));
    manager->Set(add(ParameterType::Text), "large");
  });
  changed([&] { table->LoadFamily(document, New<TarsilUIFamilyLoadOptions>()); });
  EXPECT_EQ(type(family, "B")->get_Parameter("Size")->AsString(), String("large"));
}

TEST_F(Loading, KeepsIdsWhenTheFamilyWasEdited) {
  Ref<Family> family;
  Ref<FamilyInstance> a;
  changed([&] {
    family = newTable()->LoadFamily(document);
    a = place(type(family, "A"));
  });
  // Instances depend on their type, so a reload must renew type A itself and not put a new element
  // in its place.
  const ElementId typeId = type(family, "A")->get_Id();
  const Ref<Document> edited = document->EditFamily(family);
  EXPECT_EQ(edited->get_OwnerFamily()->get_Name(), String("Table"));
  const Ref<FamilyManager> manager = edited->get_FamilyManager();
  in(edited, [&] {
    // Set writes to the current type, so A is made current first. The order after that matters as
    // well: NewType makes C the current type, and a W set later would go to C.
    for (const Ref<FamilyType>& t : manager->get_Types())
      if (t->get_Name() == "A") manager->set_CurrentType(t);
    manager->Set(manager->get_Parameter("W"), 1.0);
    manager->NewType("C");
    box(edited, true, {5, 0, 0}, {6, 1, 0});
  });
  const auto answers = New<Answers>();
  changed([&] { EXPECT_EQ(edited->LoadFamily(document, answers)->get_Id(), family->get_Id()); });
  EXPECT_EQ(type(family, "A")->get_Id(), typeId);
  EXPECT_EQ(family->get_Symbols()->get_Size(), 3);
  // The new box adds 1 x 1 x 1, so with W still 3 the volume is 36 + 1. Once values are
  // overwritten W is 1, which gives 12 + 1 = 13.
  EXPECT_NEAR(volume(a), 37, 1e-9) << "the new form is there, the old value stays";
  answers->overwrites = true;
  changed([&] { edited->LoadFamily(document, answers); });
  EXPECT_NEAR(volume(a), 13, 1e-9);
  EXPECT_EQ(thrownBy<ArgumentException>([&] { document->EditFamily(doorType->get_Family()); }).get_Message(),
            "This family is not editable.\nParameter name: loadedFamily");
}

// Whoever hears that it is opened may do anything.
TEST_F(Loading, AFamilyThatGoesWhileItIsOpenedIsRefused) {
  Ref<Family> family;
  changed([&] { family = newTable()->LoadFamily(document); });
  // The handler closes the building while EditFamily is still at work on a family in it, so that
  // family is gone when the event returns.
  application->add_DocumentOpening([&](auto&, const auto&) { document->Close(false); });
  const int open = application->get_Documents()->get_Size();
  EXPECT_THROW(document->EditFamily(family), InvalidObjectException);
  // One document fewer, the building itself: the family's document must not be left open after the
  // refusal.
  EXPECT_EQ(application->get_Documents()->get_Size(), open - 1);
}

// The editor shows the types of the building. What is renamed there keeps its values here.
TEST_F(Loading, KeepsValuesWhenParametersAreRenamed) {
  Ref<Family> family;
  Ref<FamilyInstance> placed;
  changed([&] {
    family = newTable()->LoadFamily(document);
    // A type made in the building, unknown to the family as it was drawn. As B is deleted, the
    // editor must show A and Ours and no others.
    const auto ours = as<FamilySymbol>(type(family, "A")->Duplicate("Ours"));
    EXPECT_TRUE(ours->get_Parameter("W")->Set(4.0));
    document->Delete(type(family, "B"));
    placed = place(ours);
  });
  EXPECT_NEAR(volume(placed), 48, 1e-9);
  const auto answers = New<Answers>();
  // Two rounds on the same building: W becomes Breadth without overwriting, then Breadth becomes
  // Wide with it. Ours has 4, so 48 is expected throughout. In the first round the building keeps
  // its value; in the second the editor, which was opened with that value, hands it back.
  for (const bool overwrites : {false, true}) {
    SCOPED_TRACE(overwrites);
    answers->overwrites = overwrites;
    const Ref<Document> edited = document->EditFamily(family);
    const Ref<FamilyManager> manager = edited->get_FamilyManager();
    std::map<std::string, double> widths;
    const Ref<FamilyParameter> width = manager->get_Parameter(overwrites ? "Breadth" : "W");
    // The pointer is used in the steps that follow, so the test ends here if the rename of the
    // first round has not reached the editor.
    ASSERT_TRUE(width);
    for (const Ref<FamilyType>& t : manager->get_Types()) widths[t->get_Name()] = *t->AsDouble(width);
    EXPECT_EQ(widths, (std::map<std::string, double>{{"A", 3}, {"Ours", 4}}));
    in(edited, [&] {
      // The old name goes at once to a new parameter with the value 9. Matching by name alone
      // would give the building's 4 to the wrong parameter, and a shape that followed the new W
      // would have a volume of 108.
      manager->RenameParameter(width, overwrites ? "Wide" : "Breadth");
      manager->Set(manager->AddParameter("W", PG_GEOMETRY, ParameterType::Length, false), 9.0);
    });
    changed([&] { edited->LoadFamily(document, answers); });
    EXPECT_NEAR(volume(placed), 48, 1e-9);
    EXPECT_NEAR(type(family, "Ours")->get_Parameter(overwrites ? "Wide" : "Breadth")->AsDouble(), 4, 1e-9);
    // Frees the name W for the next round, and checks that removing the newcomer does not touch
    // the values of the renamed parameter.
    in(edited, [&] { manager->RemoveParameter(manager->get_Parameter("W")); });
    changed([&] { edited->LoadFamily(document, answers); });
    EXPECT_NEAR(volume(placed), 48, 1e-9);
    edited->Close(false);
  }
}

TEST_F(Loading, ReadsFilesAndTheListsOfTypesBesideThem) {
  const std::string path = folder + "Desk.tarsilf";
  EXPECT_TRUE(newTable()->SaveAs(path));
  Ref<Family> family;
  Ref<FamilySymbol> symbol;
  changed([&] {
    // The case of the letters does not count: b finds B. Only that one type comes in with the
    // family.
    EXPECT_TRUE(document->LoadFamilySymbol(path, "b", symbol));
    EXPECT_EQ(symbol->get_Name(), String("B"));
    EXPECT_EQ(symbol->get_Family()->get_Symbols()->get_Size(), 1);
    EXPECT_FALSE(document->LoadFamilySymbol(path, "D"));
    EXPECT_FALSE(document->LoadFamily(path)) << "it is there";
    // The family is there with B alone, and loading it with options adds the type that was left
    // out.
    EXPECT_TRUE(document->LoadFamily(path, New<TarsilUIFamilyLoadOptions>(), family));
    EXPECT_EQ(family->get_Name(), String("Desk")) << "the file's name counts";
    EXPECT_EQ(family->get_Symbols()->get_Size(), 2);
  });

  // This project is offered as a family further down, where it must be refused.
  EXPECT_TRUE(document->SaveAs(folder + "House.tarsil"));
  std::filesystem::copy_file(path, folder + "Bench.tarsilf");
  // Columns are divided by tabs. Low has a W of 1' 6", that is 1.5, and gives 18; High has 4' and
  // gives 48. A Colour column, a line that ends in two characters, a row shorter than the header
  // and an empty last line must not disturb the reading. The stream is a temporary and closes at
  // the end of this statement, so the file is complete before it is loaded.
  std::ofstream(folder + "Bench.txt") << "\tW\tColour\nLow\t1' 6\"\tred\r\nHigh\t4'\n\n";
  changed([&] {
    EXPECT_TRUE(document->LoadFamilySymbol(folder + "Bench.tarsilf", "HIGH", symbol));
    EXPECT_NEAR(volume(place(symbol)), 48, 1e-9);
    EXPECT_TRUE(document->LoadFamily(folder + "Bench.tarsilf", New<TarsilUIFamilyLoadOptions>(), family));
    // With a list beside the file the types are those of the list, Low and High, and not A and B.
    EXPECT_EQ(family->get_Symbols()->get_Size(), 2);
    EXPECT_NEAR(volume(place(type(family, "Low"))), 18, 1e-9);

    // Nothing from here on may change the model. Files that cannot be used give false, and a
    // missing file or an empty name throws; the picture at the end is compared with this one.
    const std::string before = pictureOf(document->native());
    std::ofstream(folder + "Chair.tarsilf") << "no family";
    EXPECT_FALSE(document->LoadFamily(folder + "Chair.tarsilf"));
    std::filesystem::copy_file(path, folder + "Stool.tarsilf");
    // The word high is no length. The load fails as a whole, without bringing in a family that
    // lacks the type, and the reason is written to the journal.
    std::ofstream(folder + "Stool.txt") << "\tW\nLow\thigh\n";
    EXPECT_FALSE(document->LoadFamily(folder + "Stool.tarsilf"));
    EXPECT_TRUE(host.journal.back().ends_with("The type \"Low\" cannot have the W \"high\".")) << host.journal.back();
    EXPECT_FALSE(document->LoadFamily(folder + "House.tarsil")) << "a project";
    EXPECT_EQ(thrownBy<FileNotFoundException>([&] { document->LoadFamily("nowhere"); }).get_Message(), "nowhere");
    EXPECT_EQ(thrownBy<ArgumentException>([&] { document->LoadFamily(""); }).get_Message(),
              "String is null or empty.\nParameter name: filename");
    EXPECT_TRUE(pictureOf(document->native()) == before);
  });
}

// The family in the file has changed since: what stands in the building does not.
TEST_F(Loading, AddsOneTypeAndLeavesTheFamilyAlone) {
  const std::string path = folder + "Table.tarsilf";
  const Ref<Document> drawn = newTable();
  EXPECT_TRUE(drawn->SaveAs(path));
  Ref<Family> family;
  const auto placed = changed([&] {
    EXPECT_TRUE(document->LoadFamily(path, family));
    return place(type(family, "A"));
  });
  EXPECT_NEAR(volume(placed), 36, 1e-9);
  // The file gets another formula, a further parameter and a type C with W 1, while the building
  // keeps the family as it was first loaded. W is set after NewType, so it belongs to C.
  in(drawn, [&] {
    const Ref<FamilyManager> manager = drawn->get_FamilyManager();
    manager->SetFormula(manager->get_Parameter("H"), "W * 4");
    manager->AddParameter("Newer", PG_DATA, ParameterType::Text, false);
    manager->NewType("C");
    manager->Set(manager->get_Parameter("W"), 1.0);
  });
  EXPECT_TRUE(drawn->Save());
  Ref<FamilySymbol> added;
  changed([&] { EXPECT_TRUE(document->LoadFamilySymbol(path, "c", added)); });
  EXPECT_EQ(family->get_Symbols()->get_Size(), 3);
  // C brings its W of 1 into the family as the building knows it. Newer is not added, and the
  // volume of 12 still follows the old rule of twelve times W.
  EXPECT_EQ(added->get_Parameter("W")->AsDouble(), 1);
  EXPECT_FALSE(added->get_Parameter("Newer"));
  EXPECT_NEAR(volume(placed), 36, 1e-9);
  EXPECT_NEAR(volume(changed([&] { return place(added, {50, 0, 0}); })), 12, 1e-9);
  // Keeps the pointer to the shape. A shape built anew would be another object even if it looked
  // the same, so the comparison below shows that nothing was rebuilt.
  const auto shape = native(placed).getRep();
  changed([&] { EXPECT_TRUE(document->LoadFamilySymbol(path, "A", added)) << "it is there"; });
  EXPECT_EQ(shape, native(placed).getRep()) << "nothing is renewed";
  EXPECT_EQ(added->get_Id(), type(family, "A")->get_Id());
  // A text beside the family need not be a list of types. Its second line must not be taken for a
  // type name, and asking for it gives false, not an exception.
  std::ofstream(folder + "Table.txt") << "Drawn by Anna,\nwho likes tables.\n";
  changed([&] { EXPECT_FALSE(document->LoadFamilySymbol(path, "who likes tables.")) << "no list of types"; });
}

TEST_F(Loading, CutsItsWallAndHasSymbols) {
  const Ref<Document> window = newFamily("Window", BuiltInCategory::OST_Windows);
  in(window, [&] {
    // The void is 2 wide, from -1 to 1, and 3 high, from 1 to 4, so the wall has to lose 6 of its
    // area.
    box(window, false, {-1, 0, 1}, {1, 0, 4}, {0, 1, 0}, 2);
    box(window, true, {-1, 0, 0}, {1, 0.5, 0})->set_StartOffset(0.5);
    const auto create = window->get_FamilyCreate();
    create->NewSymbolicCurve(Line::get_Bound(XYZ(), XYZ(1, 0, 0)),
                             create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())));
  });
  const auto wall = changed([&] { return newWall(); });
  const auto size = [&] { return wall->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(); };
  // Measured before the window is placed, so that the test depends on the difference and not on
  // the size of the wall.
  const double whole = size();
  const auto placed = changed([&] {
    const Ref<Family> family = window->LoadFamily(document);
    EXPECT_EQ(family->get_Symbols()->get_Size(), 1) << "without types it has one of its own name";
    return document->get_Create()->NewFamilyInstance({5, 0, 0}, type(family, "Window"), wall,
                                                     StructuralType::NonStructural);
  });
  EXPECT_NEAR(whole - size(), 6, 1e-6);
  const eng::geo::RepPtr rep = native(placed).getRep();
  // The solid box is the one node and the symbolic line is the one symbol. The void adds to
  // neither; it shows in the wall.
  EXPECT_EQ(rep->nodes.size(), 1u);
  EXPECT_EQ(rep->symbols.size(), 1u);
}

TEST_F(Loading, KeepsWhatVoidsHaveLeftOfItsForms) {
  const Ref<Document> block = newFamily("Block");
  in(block, [&] {
    // The block has 4 x 3 x 2 = 24 and the void takes 1 x 1 x 2 = 2. What is loaded must be the
    // remaining 22.
    const auto members = New<CombinableElementArray>();
    members->Append(box(block, true, {0, 0, 0}, {4, 3, 0}, {0, 0, 1}, 2));
    members->Append(box(block, false, {1, 1, 0}, {2, 2, 0}, {0, 0, 1}, 2));
    block->CombineElements(members);
  });
  EXPECT_NEAR(volume(changed([&] { return place(type(block->LoadFamily(document), "Block")); })), 22, 1e-9);
}

TEST_F(Loading, TakesItsVoidsOutOfWhatItIsToldToCut) {
  using Cuts = InstanceVoidCutUtils;
  const Ref<Document> notch = newFamily("Notch");
  // The family is nothing but a void, 2 x 2 and 1 high. Placing it in the wall takes nothing away;
  // the cut begins with AddInstanceVoidCut, which is why the whole volume can be measured after
  // placing.
  in(notch, [&] { box(notch, false, {-1, -1, 0}, {1, 1, 0}); });
  Ref<Wall> wall;
  const auto placed = changed([&] {
    wall = newWall();
    return place(type(notch->LoadFamily(document), "Notch"), {5, 0, 0});
  });
  const auto size = [&] { return wall->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble(); };
  const double whole = size();
  EXPECT_TRUE(Cuts::CanBeCutWithVoid(wall));
  EXPECT_TRUE(Cuts::IsVoidInstanceCuttingElement(placed));
  EXPECT_FALSE(Cuts::IsVoidInstanceCuttingElement(wall));
  changed([&] { Cuts::AddInstanceVoidCut(document, wall, placed); });
  // The void is 2 long and 1 high and passes through the full thickness of the wall.
  EXPECT_NEAR(whole - size(), 2 * wall->get_Width(), 1e-6);
  EXPECT_TRUE(Cuts::InstanceVoidCutExists(wall, placed));
  EXPECT_EQ(Cuts::GetElementsBeingCut(placed), std::vector{wall->get_Id()});
  EXPECT_EQ(Cuts::GetCuttingVoidInstances(wall), std::vector{placed->get_Id()});
  // Runs the call in a change of its own and returns the message of the refusal.
  const auto refused = [&](auto&& f) { return thrownBy<InvalidOperationException>([&] { changed(f); }).get_Message(); };
  // The order of the arguments matters: first the element that is cut, then the instance that
  // cuts. A wall cannot take the second place.
  EXPECT_EQ(refused([&] { Cuts::AddInstanceVoidCut(document, placed, wall); }),
            "Failed to cut element with the instances");
  // The cut has to follow the notch when it moves. With half of its height below the wall, 2 x 0.5
  // times the thickness is left.
  changed([&] { ElementTransformUtils::MoveElement(document, placed->get_Id(), {0, 0, -0.5}); });
  EXPECT_NEAR(whole - size(), wall->get_Width(), 1e-6) << "half of it is below the wall now";
  changed([&] { Cuts::RemoveInstanceVoidCut(document, wall, placed); });
  // Compared exactly, since removing the cut must give back the very volume that was measured
  // before it.
  EXPECT_EQ(size(), whole);
  EXPECT_EQ(refused([&] { Cuts::RemoveInstanceVoidCut(document, wall, placed); }),
            "Failed to remove the instance cut from the element");
}

TEST_F(Loading, MakesFamiliesPartsOfOthersButNotOfThemselves) {
  const Ref<Document> table = newTable(), room = newFamily("Table for four");
  in(room, [&] {
    const Ref<Family> inner = table->LoadFamily(room);
    room->get_FamilyCreate()->NewFamilyInstance(XYZ(1, 0, 0), type(inner, "A"), StructuralType::NonStructural);
  });
  const auto placed = changed([&] { return place(type(room->LoadFamily(document), "Table for four")); });
  const eng::geo::RepPtr rep = native(placed).getRep();
  // The room's shape has one node, which refers to the shape of the table inside it. The count is
  // asserted because the next line reads that node; the 36 of type A is measured on the inner
  // shape.
  ASSERT_EQ(rep->nodes.size(), 1u);
  EXPECT_NEAR(volumeOf(*std::get<eng::geo::Instance>(rep->nodes[0].shape).rep), 36, 1e-9);

  // The room already holds the table, so a table that held the room would contain itself. The
  // second case is a separate document whose family is also called Table, and it is refused as
  // well.
  in(table, [&] {
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { room->LoadFamily(table); }).get_Message(),
              "Family loading failed.");
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { newTable()->LoadFamily(table); }).get_Message(),
              "Family loading failed.");
  });
  // The rule goes one way only: a family drawn in a plane cannot hold one that stands in space,
  // but the table may hold the mark.
  const Ref<Document> mark = newFamily("Mark", BuiltInCategory::OST_GenericAnnotation);
  in(mark, [&] {
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { table->LoadFamily(mark); }).get_Message(),
              "A family that is drawn in one plane cannot hold one that stands in space.");
  });
  in(table, [&] { EXPECT_TRUE(mark->LoadFamily(table)); });
}

TEST_F(Loading, LetsFamiliesSetTheTypesOfTheirParts) {
  const Ref<Document> table = newTable(), room = newFamily("Room with a table");
  const Ref<FamilyManager> manager = room->get_FamilyManager();
  in(room, [&] {
    const Ref<FamilySymbol> a = type(table->LoadFamily(room), "A");
    room->get_FamilyCreate()->NewFamilyInstance({0, 0, 0}, a, StructuralType::NonStructural);
    manager->NewType("Usual");
    const auto size = manager->AddParameter("Size", PG_GEOMETRY, ParameterType::Length, false);
    manager->Set(size, 4.0);
    // From here on the inner table's W follows Size: 4 gives 48, and 1 set in the building gives
    // 12. The type belongs to the room's document, so the value has to pass through two families.
    manager->AssociateElementParameterToFamilyParameter(a->get_Parameter("W"), size);
    EXPECT_FALSE(manager->CanElementParameterBeAssociated(a->get_Parameter("H"))) << "a formula says it";
  });
  changed([&] {
    const Ref<FamilySymbol> usual = type(room->LoadFamily(document), "Usual");
    const Ref<FamilyInstance> placed = place(usual);
    EXPECT_NEAR(volume(placed), 48, 1e-9);
    usual->get_Parameter("Size")->Set(1.0);
    document->Regenerate();
    EXPECT_NEAR(volume(placed), 12, 1e-9);
  });
}

// What a family can choose among those within it can be chosen in the building, too: there it has a name, and no more.
TEST_F(Loading, LetsTypesChooseAmongTheTypesOfTheirParts) {
  const Ref<Document> table = newTable(), room = newFamily("Room with a table");
  const Ref<FamilyManager> manager = room->get_FamilyManager();
  in(room, [&] {
    const Ref<Family> inner = table->LoadFamily(room);
    const auto create = room->get_FamilyCreate();
    const auto placed = create->NewFamilyInstance({0, 0, 0}, type(inner, "A"), StructuralType::NonStructural);
    // A category is given where the other tests give a kind of value, so the values of Which are
    // ids of types in that category.
    const auto which = manager->AddParameter("Which", PG_GEOMETRY, type(inner, "A")->get_Category(), false);
    // Each new type of the room becomes the current one, and Set then writes the choice for that
    // type alone.
    for (const char* name : {"A", "B"}) {
      manager->NewType(name + std::string(" inside"));
      manager->Set(which, type(inner, name)->get_Id());
    }
    // What follows Which is the instance's own type. The choice therefore decides which table is
    // drawn: 36 for A, 60 for B.
    manager->AssociateElementParameterToFamilyParameter(placed->get_Parameter(BuiltInParameter::ELEM_TYPE_PARAM),
                                                        which);
  });
  Ref<Family> family;
  Ref<FamilyInstance> small, large;
  changed([&] {
    family = room->LoadFamily(document);
    small = place(type(family, "A inside"));
    large = place(type(family, "B inside"));
  });
  const auto chosen = [&](const Ref<FamilyInstance>& e) { return e->get_Symbol()->get_Parameter("Which"); };
  EXPECT_EQ(std::pair(volume(small), volume(large)), std::pair(36.0, 60.0));
  // The id has to name an element of the building itself, and it is asserted because the next line
  // uses what it finds.
  ASSERT_TRUE(document->get_Element(chosen(large)->AsElementId()));
  EXPECT_EQ(document->get_Element(chosen(large)->AsElementId())->get_Name(), String("B"));
  changed([&] {
    // Both types choose from the same inner types, so the id read from one is valid for the other.
    // A door type is not among them: Set gives false, and the volume of 60 below shows that the
    // earlier choice stands.
    EXPECT_TRUE(chosen(small)->Set(chosen(large)->AsElementId()));
    EXPECT_FALSE(chosen(small)->Set(doorType->get_Id()));
  });
  EXPECT_NEAR(volume(small), 60, 1e-9);
  const Ref<Document> editor = document->EditFamily(family);
  changed([&] { editor->LoadFamily(document, New<TarsilUIFamilyLoadOptions>()); });
  EXPECT_NEAR(volume(small), 60, 1e-9) << "the editor knows what was chosen";
  // The elements through which the inner types could be chosen must go with the family; none may
  // be left over in the building.
  changed([&] { document->Delete(family); });
  EXPECT_EQ(document->native().only<eng::NestedType>(), nullptr);
}

// Until somebody saves a new family, it has no name of its own, and neither has its first type.
TEST_F(Loading, TellsNewFamiliesApart) {
  std::vector<Ref<Document>> drawn;
  for (const double size : {1.0, 2.0, 3.0}) {
    drawn.push_back(application->NewFamilyDocument("Furniture"));
    in(drawn.back(), [&] { box(drawn.back(), true, {0, 0, 0}, {size, 1, 0}); });
  }
  changed([&] {
    // The second round loads the same documents again. Each must find its own family under the
    // name it was given in the first round and not receive a further number.
    for (int again = 0; again < 2; ++again)
      for (std::size_t i = 0; i < drawn.size(); ++i) {
        const Ref<Family> family = drawn[i]->LoadFamily(document, New<TarsilUIFamilyLoadOptions>());
        // Gives Family, Family 2 and Family 3. The volumes 1, 2 and 3 of the boxes show that each
        // name belongs to the right document.
        const std::string name = i ? "Family " + std::to_string(i + 1) : "Family";
        EXPECT_EQ(family->get_Name(), name.c_str());
        ASSERT_EQ(family->get_Symbols()->get_Size(), 1);
        EXPECT_NEAR(volume(place(type(family, name.c_str()))), double(i + 1), 1e-9);
      }
    // Saving gives the family the name of its file, and its nameless type takes that name too. No
    // options are needed, as no family called Stool is there yet.
    drawn[0]->SaveAs(folder + "Stool.tarsilf");
    EXPECT_TRUE(type(drawn[0]->LoadFamily(document), "Stool"));
  });
}

// A type shows its own shape, or nothing of what its values have no room for: never that of another type.
TEST_F(Loading, LeavesOutWhatHasNoRadius) {
  const Ref<Document> post = newFamily("Post");
  in(post, [&] {
    const Ref<FamilyManager> manager = post->get_FamilyManager();
    const auto create = post->get_FamilyCreate();
    manager->NewType("Usual");
    const auto radius = manager->AddParameter("Radius", PG_GEOMETRY, ParameterType::Length, false);
    manager->Set(radius, 1.0);
    const auto loops = New<CurveArrArray>();
    // The inner loop has to be there before get_Item(0) can take the curve. One full circle, from
    // 0 to 2 pi, closes the loop by itself.
    loops->Append(New<CurveArray>());
    const auto ground = New<Plane>(XYZ(0, 0, 1), XYZ());
    loops->get_Item(0)->Append(application->get_Create()->NewArc(ground, 1, 0, 2 * eng::geo::kPi));
    const auto drawn = create->NewExtrusion(true, loops, create->NewSketchPlane(ground), 1);
    // Taken from the sketch of the extrusion, so that the dimension below refers to the curve that
    // shapes the form.
    const Ref<Curve> circle = drawn->get_Sketch()->get_Profile()->get_Item(0)->get_Item(0);
    const auto view = wrap<View3D>(post->native().only<View3D::Engine>());
    // The label ties the measured radius to the parameter. Without it the circle would stay at 1
    // whatever a type says.
    create->NewRadialDimension(view, circle->get_Reference(), circle->Evaluate(0, true))->set_Label(radius);
    box(post, true, {5, 0, 0}, {6, 1, 0});
  });
  const Ref<FamilyInstance> placed = changed([&] { return place(type(post->LoadFamily(document), "Usual")); });
  // The box adds 1 in each case. At a depth of 1 a radius of 2 gives 4 pi beside it, while 0 and
  // 1e-5 leave the box alone. The last case returns to 1 to show that the post comes back after it
  // was left out.
  for (const auto& [radius, wanted] :
       {std::pair(2.0, 1 + 4 * eng::geo::kPi), {0.0, 1.0}, {1e-5, 1.0}, {1.0, 1 + eng::geo::kPi}}) {
    changed([&] { EXPECT_TRUE(placed->get_Symbol()->get_Parameter("Radius")->Set(radius)); });
    EXPECT_NEAR(volume(placed), wanted, 1e-6) << radius;
  }
}

TEST_F(Loading, ShowsMaterialsOfTheBuilding) {
  const Ref<Document> table = newTable();
  in(table, [&] {
    const auto wood = table->get_Settings()->get_Materials()->AddOther("Wood");
    const auto manager = table->get_FamilyManager();
    const auto finish = manager->AddParameter("Finish", PG_MATERIALS, ParameterType::Material, false);
    manager->Set(finish, wood->get_Id());
    const auto form = wrap<Extrusion>(table->native().only<Extrusion::Engine>());
    // The form's material follows Finish, so a type in the building can change it without the
    // family being edited.
    manager->AssociateElementParameterToFamilyParameter(form->get_Parameter(BuiltInParameter::MATERIAL_ID_PARAM),
                                                        finish);
  });
  changed([&] {
    const Ref<Family> family = table->LoadFamily(document);
    const auto b = type(family, "B");
    // Places a new instance at each call and reads the material from its shape, not from the
    // parameter, so the whole way from value to drawing is tested.
    const auto material = [&] { return native(place(b)).getRep()->nodes.at(0).material; };
    const ElementId wood = b->get_Parameter("Finish")->AsElementId();
    // The material has to exist as an element of the building. It is recognised by its name, since
    // its id in the family's document says nothing about the one here.
    ASSERT_TRUE(document->get_Element(wood));
    EXPECT_EQ(document->get_Element(wood)->get_Name(), String("Wood"));
    EXPECT_EQ(material(), wood);
    const auto steel = document->get_Settings()->get_Materials()->AddOther("Steel");
    b->get_Parameter("Finish")->Set(steel->get_Id());
    document->Regenerate();
    EXPECT_EQ(material(), steel->get_Id());
  });
}

// Whatever the family asks for, its types ask for in the building, too.
TEST_F(Loading, BringsSubcategoriesAndHowTheyLook) {
  const Ref<Document> table = newFamily("Table");
  // Serves both documents and gives null where Furniture has no Legs; the assertion after loading
  // depends on that.
  const auto legsOf = [](const Ref<Document>& d) -> Ref<DB::Category> {
    for (const Ref<DB::Category>& c : d->get_Settings()->get_Categories()->get_Item("Furniture")->get_SubCategories())
      if (c->get_Name() == String("Legs")) return c;
    return nullptr;
  };
  in(table, [&] {
    const Ref<Settings> settings = table->get_Settings();
    const auto legs = settings->get_Categories()->NewSubcategory(settings->get_Categories()->get_Item("Furniture"),
                                                                 "Legs");
    // Material and line weight are set on the subcategory and not on the box, so the load has to
    // bring them with the subcategory.
    legs->set_Material(settings->get_Materials()->AddGeneric("Steel"));
    legs->SetLineWeight(7, GraphicsStyleType::Projection);
    box(table, true, {0, 0, 0}, {1, 1, 0})->set_Subcategory(legs);
  });
  const Ref<Family> family = changed([&] { return table->LoadFamily(document); });
  const Ref<DB::Category> legs = legsOf(document);
  ASSERT_TRUE(legs);
  EXPECT_EQ(legs->get_Material()->get_Name(), String("Steel"));
  EXPECT_EQ(legs->GetLineWeight(GraphicsStyleType::Projection), 7);
  // The node's style must be the one that the building's own Legs has, not an id carried over from
  // the family's document.
  const eng::geo::RepPtr shape = document->native().at<eng::FamilySymbol>(type(family, "Table")->get_Id()).getRep();
  EXPECT_EQ(shape->nodes.at(0).style, legs->GetGraphicsStyle(GraphicsStyleType::Projection)->get_Id());
  // The building now says 2 while the family still says 7. Loading again must renew the family
  // without touching this.
  changed([&] { legs->SetLineWeight(2, GraphicsStyleType::Projection); });
  changed([&] { table->LoadFamily(document, New<TarsilUIFamilyLoadOptions>()); });
  EXPECT_EQ(legs->GetLineWeight(GraphicsStyleType::Projection), 2) << "the building says how it looks";
}

TEST_F(Loading, TakesTypesOfTheCategoryThatItAsksFor) {
  const Ref<Document> table = newTable();
  in(table, [&] {
    const auto furniture = table->get_Settings()->get_Categories()->get_Item("Furniture");
    table->get_FamilyManager()->AddParameter("Chair", PG_DATA, furniture, false);
  });
  changed([&] {
    const Ref<Family> family = table->LoadFamily(document);
    const Ref<Parameter> chair = type(family, "B")->get_Parameter("Chair");
    ASSERT_TRUE(chair);
    // Type A is furniture itself and so fits the parameter of its own family. The door and wall
    // types are of other categories, and a level is no type at all.
    const ElementId fits = type(family, "A")->get_Id();
    for (const ElementId other : {doorType->get_Id(), wallType->get_Id(), level->get_Id()})
      EXPECT_FALSE(chair->Set(other));
    EXPECT_TRUE(chair->Set(fits));
    EXPECT_EQ(chair->AsElementId(), fits);
  });
}

TEST_F(Loading, RefusesFilesThatAreMadeToDoHarm) {
  // Expects the load to throw within an open change and compares the pictures before that change
  // ends, so that nothing half loaded can be kept by it.
  const auto refuses = [&](const char* why, const Ref<Document>& family) {
    changed([&] {
      const std::string before = pictureOf(document->native());
      EXPECT_THROW(family->LoadFamily(document), InvalidOperationException) << why;
      EXPECT_TRUE(pictureOf(document->native()) == before) << why;
    });
  };
  const Ref<Document> table = newTable();
  eng::ADocument& model = table->native();
  const auto own = [&]() -> const eng::Family& { return *eng::getOwnerFamily(model); };
  // A parser that goes one call deeper for each bracket would need a million nested calls here.
  // The text has to be refused with an exception before the stack runs out.
  in(table, [&] {  // brackets without end
    EXPECT_THROW(table->get_FamilyManager()->SetFormula(table->get_FamilyManager()->get_Parameter("W"),
                                                        std::string(1'000'000, '(') + "1"),
                 ArgumentException);
  });
  // A definition that is no family, and one that is no document at all.
  std::string project;
  document->native().interrupted([&] { project = eng::DocumentFile::image(document->native()); });
  for (const std::string& image : {project, std::string("nothing")}) {
    const Ref<Document> outer = newFamily("Outer");
    in(outer, [&] {
      // The inner family is put together through the engine, with the bytes packed in as its
      // definition. Drawing it raises nothing, and the damage is met when the outer family is
      // loaded.
      const auto inner = outer->native().add<eng::Family>();
      inner->name = "Inner";
      inner->definition = eng::FamilyDefinitionPtr(new eng::FamilyDefinition(eng::FamilyDefinition::pack(image)));
    });
    refuses("a damaged family within", outer);
  }
  // Looked up afresh in the document, to show that the refused formula has left the table's own
  // family as it was.
  EXPECT_EQ(own().name, "Table");
}

// Nobody can draw one here, but files may hold some.
TEST_F(Loading, ShowsFamiliesThatWereDrawnInPlace) {
  const Ref<Family> family = changed([&] {
    const auto made = newTable()->LoadFamily(document);
    // Sets the flag straight on the engine's family. That alone must turn off editing, while types
    // of the family can still be placed and keep their shape.
    document->native().edit(static_cast<const eng::Family&>(made->native()))->isInPlace = true;
    return made;
  });
  EXPECT_TRUE(family->get_IsInPlace() && !family->get_IsEditable());
  EXPECT_NEAR(volume(changed([&] { return place(type(family, "A")); })), 36, 1e-9);
  EXPECT_EQ(thrownBy<ArgumentException>([&] { document->EditFamily(family); }).get_Message(),
            "This family is in-place and is not supported for editing.\nParameter name: loadedFamily");
}
