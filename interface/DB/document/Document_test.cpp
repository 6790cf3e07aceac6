/*
 * Exercises a document through its public interface: saving, opening and closing files, deleting,
 * turning, finding and regenerating. The tests share a model with one open document and a level,
 * and a folder on disk that lives as long as one test. Where a state is hard to reach from
 * outside, they go to the native document underneath, to undo, to edit directly or to make the
 * next regeneration fail. Many checks compare whole exception texts, so a changed word in a
 * message breaks them. Within a test the order of steps matters, as later checks build on the
 * files and elements left by earlier ones.
 */
#include "interface/DB/document/Document.h"
#include <sys/stat.h>
#include <filesystem>
#include "interface/DB/document/ModelPath.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/openings/Opening.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
namespace fs = std::filesystem;

// The process id in the folder's name keeps test processes that run side by side out of each
// other's files. The folder is declared before the two paths because they are built from it, and
// members are initialised in that order.
struct Documents : TestModel {
  const fs::path folder = testing::TempDir() + "documents-" + std::to_string(getpid());
  const String path = (folder / "House.tarsil").string(), other = (folder / "Other.tarsil").string();
  Documents() { fs::create_directory(folder); }
  // Removes the folder with whatever a test left in it, so the next test in the same process
  // starts with an empty one under the same name.
  ~Documents() override { fs::remove_all(folder); }

  // Needed for saving onto a file that exists, which SaveAs otherwise refuses.
  Ref<SaveAsOptions> overwriting() {
    const auto options = New<SaveAsOptions>();
    options->set_OverwriteExistingFile(true);
    return options;
  }
  // Flips the flag instead of setting it to a fixed value, so that each call is a real change and
  // leaves the document modified.
  void touch() {
    changed([&] { level->set_Pinned(!level->get_Pinned()); });
  }
};

TEST_F(Documents, KnowTheirFileAndWhetherItIsUpToDate) {
  EXPECT_EQ(document->get_PathName(), String(""));
  EXPECT_TRUE(document->SaveAs(path));
  EXPECT_EQ(document->get_PathName(), path);
  EXPECT_EQ(document->get_Title(), String("House.tarsil"));
  EXPECT_FALSE(document->get_IsModified());
  touch();
  EXPECT_TRUE(document->get_IsModified());
  // Being modified is measured against the saved state, not by whether edits took place: undoing
  // the one edit since the save clears it. The redo then brings the edit back, so that the next
  // save has something unsaved to deal with.
  document->native().undo();
  EXPECT_FALSE(document->get_IsModified()) << "back where it was saved";
  document->native().redo();
  // With false as the second argument the file is written, but the document keeps its old path and
  // still counts as modified. The plain Save below is what clears that.
  EXPECT_TRUE(document->SaveAs(other, false));
  EXPECT_EQ(document->get_PathName(), path) << "a copy only";
  EXPECT_TRUE(document->get_IsModified());
  EXPECT_TRUE(document->Save());
  EXPECT_FALSE(document->get_IsModified());

  // Opening a path that is already open gives back the same document, not a second one on the same
  // file.
  EXPECT_EQ(application->OpenDocumentFile(path), document) << "it is open already";
  const Ref<Document> copy = application->OpenDocumentFile(other);
  EXPECT_NE(copy, document);
  EXPECT_FALSE(copy->get_IsModified());
  EXPECT_EQ(copy->get_Application(), application);
  EXPECT_THROW(document->SaveAs(other, overwriting()), InvalidOperationException) << "another document has that file";
  EXPECT_TRUE(application->get_Documents()->Contains(copy) && application->get_Documents()->Contains(document));
  // Deleting the file does not free its path. The claim belongs to the open copy, so SaveAs is
  // refused even though nothing is there to overwrite.
  fs::remove(std::string(other));
  EXPECT_THROW(document->SaveAs(other), InvalidOperationException) << "it goes on having that file";
  EXPECT_TRUE(copy->Close());
  EXPECT_EQ(application->get_Documents()->get_Size(), 1);
  // After Close the caller's Ref still exists, but using it throws.
  EXPECT_THROW(copy->get_Title(), InvalidObjectException);
}

TEST_F(Documents, BeginWithATemplateAndAreTheirOwnFromThenOn) {
  document->SaveAs(path);
  // The new document takes over the content, such as the wall types, but has no path, a title of
  // its own and a new identity. A lasting id taken from the template therefore finds nothing in
  // it.
  const Ref<Document> made = application->NewProjectDocument(path);
  EXPECT_EQ(made->get_PathName(), String(""));
  EXPECT_NE(made->get_Title(), newProject()->get_Title());
  EXPECT_FALSE(made->get_IsModified());
  EXPECT_EQ(made->get_WallTypes()->get_Size(), document->get_WallTypes()->get_Size());
  EXPECT_NE(made->native().identity(), document->native().identity());
  EXPECT_FALSE(made->get_Element(document->native().getTimeInvariantId(level->get_Id()).toString()));
  // Kept in a named string because the table below holds just a pointer to the text, which must
  // stay alive until the loop has run.
  const std::string missing = "The document to be opened doesn't exist. " + other;
  const struct {
    std::function<void()> run;
    const char* message;
  } cases[] = {
      {[&] { application->NewProjectDocument(""); }, "The fileName should not be null or empty."},
      {[&] { application->NewProjectDocument(other); }, "Input templateFileName doesn't exist."},
      {[&] { application->NewProjectDocument(folder.string() + "/House.txt"); },
       "Input template file is invalid for the document type to be created!"},
      {[&] { application->OpenDocumentFile(other); }, missing.c_str()},
  };
  // The cases run in the loop, after this copy. House.txt must exist by then, or its case would be
  // refused for a missing file and not for its type.
  fs::copy_file(folder / "House.tarsil", folder / "House.txt");
  for (const auto& c : cases) EXPECT_EQ(thrownBy<ArgumentException>(c.run).get_Message(), c.message);
}

TEST_F(Documents, EveryRefusalOfSavingHasItsText) {
  struct Case {
    std::function<void()> run;
    const char* message;
  };
  const auto preview = New<SaveOptions>();
  // A level is no view, so its id serves as an invalid preview.
  preview->set_PreviewViewId(level->get_Id());
  const auto expect = [](const std::vector<Case>& cases) {
    for (const Case& c : cases) EXPECT_EQ(thrownBy<ApplicationException>(c.run).get_Message(), c.message);
  };
  // The document has no path yet, so both Save and Close are refused for that reason. The other
  // cases fail on their arguments.
  expect({{[&] { document->Save(); },
           "File path must be already set to be able to save the document.It needs to be first saved using the SaveAs "
           "method instead."},
          {[&] { document->Close(); },
           "File path must be already set to be able to save the document.It needs to be first saved using the SaveAs "
           "method instead."},
          {[&] { document->Save(nullptr); }, "Value cannot be null.\nParameter name: options"},
          {[&] { document->SaveAs(nullptr); }, "Value cannot be null.\nParameter name: fileName"},
          {[&] { document->SaveAs(""); }, "Non-empty string must be provided.\nParameter name: fileName"},
          {[&] { document->SaveAs(path, nullptr); }, "Value cannot be null.\nParameter name: options"}});
  // None of the refusals above may leave a file behind.
  EXPECT_TRUE(fs::is_empty(folder));
  // From here on there is a path and a file, which the next cases need in order to get past the
  // refusals already covered.
  document->SaveAs(path);
  expect({{[&] { document->Save(preview); },
           "options.PreviewViewId is not valid for generation of a preview.\nParameter name: options"},
          {[&] { document->SaveAs(path); }, "File already exists!"}});
  EXPECT_TRUE(document->SaveAs(path, overwriting()));
  ::chmod((folder / "House.tarsil").c_str(), 0444);
  // The file has just lost its write permission. Asking to overwrite does not override that, and
  // Save and SaveAs each have their own text for it.
  expect({{[&] { document->Save(); }, "The file is read-only, can not be saved."},
          {[&] { document->SaveAs(path, overwriting()); }, "The target file is read-only, can not be overwritten."}});
  host.activeDocument = Vantrel::WeakPointer(&document->native());
  expect({{[&] { document->Close(false); }, "The active document may not be closed from the API."}});
  // Cleared again, or the last case could be refused because the document is active and not
  // because of the open group.
  host.activeDocument = {};
  TransactionGroup group(document, "open");
  // An open group is enough to block Close, even with no transaction started inside it.
  group.Start();
  expect({{[&] { document->Close(); },
           "Close is not allowed when there is any open sub-transaction, transaction or transaction group."}});
}

TEST_F(Documents, AHandlerOfItsSavingCannotCloseOrSaveIt) {
  int calls = 0;
  document->SaveAs(path);
  // The handler runs in the middle of Save, and its attempts to close or save must be refused
  // there. The refused Save must not raise the event again, which is why one call is counted in
  // the end.
  document->add_DocumentSaving([&](auto&, auto&) {
    ++calls;
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { document->Close(false); }).get_Message(),
              "Close is temporarily disabled.");
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { document->Save(); }).get_Message(),
              "Save is temporarily disabled.");
    EXPECT_THROW(host.closeDocument(document->native()), InvalidOperationException);
    // Changes the document before the file is written. As nothing counts as modified afterwards,
    // the save must have included this change.
    touch();
  });
  EXPECT_TRUE(document->Save());
  EXPECT_EQ(calls, 1);
  EXPECT_FALSE(document->get_IsModified()) << "the file has what the handler did";
  // The ban ends with the save, so the same document can now be closed.
  EXPECT_TRUE(document->Close());
}

TEST_F(Documents, DeletionsNameAllThatIsGoneOrNothing) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, XYZ(5, 0, 0)); });
  const ElementId wallId = wall->get_Id(), doorId = door->get_Id();
  changed([&] {
    using Ids = Document::Ids;
    EXPECT_EQ(document->Delete(Ids()), std::nullopt);
    EXPECT_EQ(document->Delete(ElementId(99'999)), std::nullopt);
    // One unknown id spoils the whole request. The wall is still there afterwards, as the
    // deletions below rely on it.
    EXPECT_EQ(document->Delete(Ids{wallId, ElementId(99'999)}), std::nullopt) << "all or none";
    EXPECT_THROW(document->Delete(Ref<ElementSet>()), ArgumentNullException);
    EXPECT_THROW(document->Delete(newProject()->get_Element(level->get_Id())), ArgumentException);
    // Makes the deletion fail halfway, after the request itself was accepted. The answer is
    // nullopt again, and the door that would have gone with the wall is still found.
    document->native().failNextRegeneration(eng::Err::Failed);
    EXPECT_EQ(document->Delete(wallId), std::nullopt);
    EXPECT_TRUE(document->get_Element(doorId)) << "what fails is taken back";
    const auto set = New<ElementSet>();
    set->Insert(wall);
    // Only the wall was asked for, but its door goes with it and must be named in the result.
    EXPECT_EQ(document->Delete(set), (Ids{wallId, doorId}));
  });
}

TEST_F(Documents, TurnElementsAboutAnAxisWithoutEnds) {
  changed([&] {
    const Ref<Line> axis = Line::get_Bound({}, {0, 0, 1});
    // An empty set succeeds and leaves the caller's line bound. The real rotation after it unbinds
    // that very line, so the effect shows on the object passed in.
    EXPECT_TRUE(document->Rotate(New<ElementSet>(), axis, 1));
    EXPECT_TRUE(axis->get_IsBound());
    EXPECT_TRUE(document->Rotate(newWall(), axis, 1));
    EXPECT_FALSE(axis->get_IsBound());
  });
}

TEST_F(Documents, WhatIsTakenBackStandsWhereItStood) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, XYZ(2, 0, 0)); });
  const ElementId hole = changed(
      [&] { return document->get_Create()->NewOpening(wall, XYZ(6, 0, 1), XYZ(8, 0, 4))->get_Id(); });
  const ElementId wallId = wall->get_Id(), doorId = door->get_Id();
  Transaction t(document, "Delete");
  t.Start();
  // Both the door and the opening hang on the wall, so all three ids are reported. After the
  // rollback each must be found under its old id, and the door must have its host again.
  EXPECT_EQ(document->Delete(wallId), (Document::Ids{wallId, doorId, hole}));
  t.RollBack();
  for (const ElementId id : {wallId, doorId, hole}) EXPECT_TRUE(document->get_Element(id));
  EXPECT_EQ(as<FamilyInstance>(document->get_Element(doorId))->get_Host()->get_Id(), wallId);
}

TEST_F(Documents, OfFamiliesHaveNoPhasesAndNoPlace) {
  const Ref<Document> family = newFamilyOf(eng::BuiltInCategory::OST_Furniture);
  // A family gives out a separate empty-handed list that may be cleared, while the project's own
  // refuses to be changed.
  family->get_Phases()->Clear();  // the caller's own
  EXPECT_THROW(document->get_Phases()->Clear(), InvalidOperationException);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
              family->set_ActiveProjectLocation(document->get_ActiveProjectLocation());
            }).get_Message(),
            "Can only be set with project documents.");
}

TEST_F(Documents, KeepWhatTheyNeedWhateverIsDeleted) {
  changed([&] {
    // The ids are gathered before anything is deleted. Asking for all at once fails as a whole, so
    // the loop then tries them singly and ignores the refusals. Ids that went along with an
    // earlier one are simply unknown by then.
    const Document::Ids all = document->native().elements().idsOf(eng::classOf<eng::Element>());
    EXPECT_EQ(document->Delete(all), std::nullopt) << "units, phases and styles are among them";
    for (const ElementId id : all) document->Delete(id);
    // Whatever the loop managed to delete, enough must remain to make a level and a wall, and the
    // one phase must survive.
    const Ref<Level> fresh = document->get_Create()->NewLevel(0);
    EXPECT_TRUE(document->get_Create()->NewWall(Line::get_Bound({}, {9, 0, 0}), fresh, false));
    EXPECT_EQ(document->get_Phases()->get_Size(), 1);
  });
}

TEST_F(Documents, FindElementsByWhatNamesThem) {
  const String name = document->native().getTimeInvariantId(level->get_Id()).toString();
  EXPECT_EQ(as<Level>(document->get_Element(name))->get_Id(), level->get_Id());
  // A well-formed name from another document gives null, whereas text that is no such name throws,
  // with an empty message.
  EXPECT_FALSE(newProject()->get_Element(name)) << "it is of no other document";
  EXPECT_EQ(thrownBy<ArgumentException>([&] { document->get_Element(String("wall")); }).get_Message(), "");
  EXPECT_EQ(document->get_TypeOfStorage(BuiltInParameter::WALL_USER_HEIGHT_PARAM), StorageType::Double);
  EXPECT_THROW(document->get_TypeOfStorage(BuiltInParameter::INVALID), InvalidOperationException);
}

TEST_F(Documents, RegenerateNeedsATransactionAndSaysWhenItFails) {
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { document->Regenerate(); }).get_Message(),
            "Modification of the document is forbidden.  Typically, this is because there is no open transaction;  "
            "consult documentation for Document.IsModified for other possible causes.");
  // Outside a transaction both calls are refused, but this one has a shorter text than Regenerate.
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { document->AutoJoinElements(); }).get_Message(),
            "Modification of the document is forbidden.");
  Transaction t(document, "regenerate");
  t.Start();
  // Affects one regeneration only: the first call throws, and the second succeeds within the same
  // transaction.
  document->native().failNextRegeneration(eng::Err::Failed);
  EXPECT_EQ(thrownBy<RegenerationFailedException>([&] { document->Regenerate(); }).get_Message(),
            "Failed to regenerate.");
  document->Regenerate();
  EXPECT_TRUE(document->get_ReactionsAreUpToDate());
  // A direct edit of the native level leaves the reactions behind until the commit, which brings
  // them up to date without another call to Regenerate.
  document->native().edit(document->native().at<eng::Level>(level->get_Id()))->elevation = 3;
  EXPECT_FALSE(document->get_ReactionsAreUpToDate());
  t.Commit();
  EXPECT_TRUE(document->get_ReactionsAreUpToDate());
}
