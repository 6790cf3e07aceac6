/*
 * Tests links, drawings and material images against real files in a temporary folder. The fixture
 * saves a garage model with one wall, links it into a house model and saves that too. The tests
 * then move, delete or redraw the files, often while the house is closed, and look at what the
 * house makes of it after it is opened again.
 */
#include <filesystem>
#include "engine/files/ImportFileData.h"
#include "engine/files/ModelPath.h"
#include "engine/links/LinkedModel.h"
#include "engine/links/TxlLink.h"
#include "engine/views/DBView.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/ModelPath.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/links/ExternalFileReference.h"
#include "interface/DB/links/ImportInstance.h"
#include "interface/DB/links/TarsilLinkType.h"
#include "interface/DB/links/TransmissionData.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// After SetUp, document is the open house model, link is the type of the linked garage, placed its
// instance in the house, and wall an element id that belongs to the garage and not to the house.
struct OutsideFiles : TestModel {
  // The process id keeps test runs that go on at the same time out of each other's files. It is
  // declared before house, which is built from it.
  const std::filesystem::path folder = testing::TempDir() + "outside-files-" + std::to_string(getpid());
  const Ref<FilePath> house = New<FilePath>(String(folder / "house.tarsil"));
  ElementId link, placed, wall;

  void SetUp() override {
    std::filesystem::create_directories(folder / "new");
    wall = changed([&] { return newWall()->get_Id(); });
    // The garage must be on disk before the house can link to it, and it is closed so that later
    // it is open only as a link.
    document->SaveAs(String(folder / "garage.tarsil"));
    document->Close(false);
    document = newProject();
    document->SaveAs(house->native().path);
    changed([&] {
      eng::ADocument& d = document->native();
      link = eng::TxlLinkSymbol::create(d, folder / "garage.tarsil");
      placed = eng::TxlLinkInstance::create(d, link);
    });
    // TransmissionData reads the file and not the open document, so the link has to be saved for
    // the tests to find it there.
    document->Save();
  }
  void TearDown() override { std::filesystem::remove_all(folder); }
};

TEST_F(OutsideFiles, AToolLeadsALinkElsewhereWithoutOpeningTheModel) {
  // The reference belongs to the link type; the placed instance is not listed and has none, as the
  // checks below show.
  EXPECT_EQ(ExternalFileUtils::GetAllExternalFileReferences(document), std::vector{link});
  const auto before = document->get_Element(link)->GetExternalFileReference();
  EXPECT_EQ(before->GetLinkedFileStatus(), LinkedFileStatus::Loaded);
  EXPECT_EQ(before->GetReferencingId(), link);
  EXPECT_FALSE(ExternalFileUtils::IsExternalFileReference(document, placed));
  EXPECT_FALSE(ExternalFileUtils::GetExternalFileReference(document, placed));

  // From here on the saved path leads nowhere, so the desired status further down is NotFound
  // until a new path is set.
  std::filesystem::rename(folder / "garage.tarsil", folder / "new" / "garage.tarsil");
  document->Close(false);
  const auto data = TransmissionData::ReadTransmissionData(house);
  const auto copy = New<TransmissionData>(data);
  // Shows that the copy does not lean on the object it was made from.
  data->Dispose();
  EXPECT_EQ(copy->GetAllExternalFileReferenceIds(), std::vector{link});
  EXPECT_EQ(copy->GetDesiredReferenceData(link)->GetLinkedFileStatus(), LinkedFileStatus::NotFound);
  // The path is given in full but with the type Relative, so it is kept as seen from the folder of
  // the house: folder/new/garage.tarsil becomes new/garage.tarsil.
  copy->SetDesiredReferenceData(link, New<FilePath>(String(folder / "new/garage.tarsil")), PathType::Relative, true);
  EXPECT_EQ(copy->GetDesiredReferenceData(link)->GetPath()->native().path, "new/garage.tarsil");
  EXPECT_EQ(copy->GetDesiredReferenceData(link)->GetLinkedFileStatus(), LinkedFileStatus::Loaded);
  // Setting what is desired leaves the last saved path as it was.
  EXPECT_EQ(copy->GetLastSavedReferenceData(link)->GetPath()->native().path, "garage.tarsil");
  copy->set_IsTransmitted(true);
  copy->set_UserData("moved");
  // Until this call the file on disk is unchanged; the checks that follow read it afresh.
  TransmissionData::WriteTransmissionData(house, copy);
  EXPECT_TRUE(TransmissionData::IsDocumentTransmitted(house));
  EXPECT_EQ(TransmissionData::ReadTransmissionData(house)->get_UserData(), String("moved"));

  // The proof that the written wish counts: the garage is found at its new place although the
  // house was not open when the path was changed.
  document = application->OpenDocumentFile(house->native().path);
  EXPECT_EQ(ExternalFileUtils::GetExternalFileReference(document, link)->GetLinkedFileStatus(),
            LinkedFileStatus::Loaded);
  const auto type = as<TarsilLinkType>(document->get_Element(link));
  EXPECT_FALSE(type->get_IsNestedLink());
  EXPECT_EQ(type->GetRootId(), link);
  // A link made in this document has no parent and is its own root.
  EXPECT_EQ(type->GetParentId(), ElementId());
  EXPECT_TRUE(type->GetChildIds().empty());
  document->Save();
  EXPECT_FALSE(TransmissionData::IsDocumentTransmitted(house)) << "a save begins a new list";
}

// Each refusal must name the argument at fault, and in the right order if more than one is wrong.
TEST_F(OutsideFiles, WhatNoReferenceCanHaveIsRefused) {
  const auto data = TransmissionData::ReadTransmissionData(house);
  const auto onServer = New<ServerPath>("server", "garage.tarsil");
  const auto set = [&](ElementId id, const Ref<ModelPath>& path, PathType type) {
    // Returns a function instead of calling, so that the exception arises inside thrownBy. It
    // captures by value because id, path and type are gone once set has returned.
    return [=] { data->SetDesiredReferenceData(id, path, type, true); };
  };
  // The instance is refused since only its type has a reference. A path type must suit the path:
  // Server not for a file, Relative not for a server, Content not for a model, and 9 is no type at
  // all. Where id and path are both null, the id is named, so it is checked first.
  const struct {
    std::function<void()> call;
    const char* refused;
  } cases[] = {
      {set(placed, house, PathType::Absolute), "elemId"},
      {set(link, house, PathType::Server), "pathType"},
      {set(link, onServer, PathType::Relative), "pathType"},
      {set(link, house, PathType::Content), "pathType"},
      {set(link, house, PathType(9)), "pathType"},
      {set(ElementId(nullptr), nullptr, PathType::Relative), "elemId"},
      {set(link, nullptr, PathType::Relative), "path"},
      {[&] { TransmissionData::WriteTransmissionData(nullptr, nullptr); }, "path"},
      {[&] { New<TransmissionData>(nullptr); }, "other"},
      {[&] { ExternalFileUtils::GetExternalFileReference(nullptr, link); }, "aDoc"},
  };
  for (const auto& [call, refused] : cases) EXPECT_EQ(thrownBy<ArgumentException>(call).get_ParamName(), refused);
  set(link, onServer, PathType::Server)();
  // The server path is accepted with the type Server, yet the model cannot be reached there, so
  // its status is NotFound.
  EXPECT_EQ(data->GetDesiredReferenceData(link)->GetLinkedFileStatus(), LinkedFileStatus::NotFound);
  EXPECT_THROW(TransmissionData::ReadTransmissionData(onServer), OptionalFunctionalityNotAvailableException);
  // This device can be opened and never ends, so reading must give up on it and not wait for an
  // end.
  EXPECT_THROW(TransmissionData::ReadTransmissionData(New<FilePath>("/dev/zero")), FileAccessException);
}

// The record is built by hand, so no material element is needed.
TEST_F(OutsideFiles, AMaterialRefersToItsImages) {
  eng::ImportFileData stone;
  stone.type = ExternalFileReferenceType::Material;
  // Relative image paths start from the folder of this model, which is why stone.png is found
  // beside the house below.
  stone.model = house->native().path;
  // The stream is a temporary and closes at the end of this line, so the file is complete when its
  // status is asked for. Its content is no real picture, and the status does not need one.
  std::ofstream(folder / "stone.png") << "an image";
  const auto reference = copyOut<ExternalFileReference>(stone);
  using enum MaterialPropertyPathType;
  EXPECT_FALSE(reference->HasMaterialPath(Bump));
  EXPECT_THROW(reference->GetMaterialPath(Bump), ArgumentException);
  reference->SetMaterialPath(Bump, New<FilePath>("stone.png"));
  EXPECT_EQ(reference->GetMaterialPropertyPathTypes(), std::vector{Bump});
  EXPECT_EQ(reference->GetAbsoluteMaterialPath(Bump)->native().path, folder / "stone.png");
  EXPECT_EQ(reference->GetMaterialPathStatus(Bump), LinkedFileStatus::Loaded);
  // The file is still there; the status changes only because the image is no longer wanted.
  reference->SetMaterialPathStatus(Bump, LinkedFileStatus::Unloaded);
  EXPECT_EQ(reference->GetMaterialPathStatus(Bump), LinkedFileStatus::Unloaded);
  EXPECT_THROW(reference->SetMaterialPathStatus(Bump, LinkedFileStatus::NotFound), ArgumentException);
  EXPECT_THROW(reference->SetMaterialPathType(Bump, PathType::Server), ArgumentException);
  // Library folders are set before the type Content is used below, whose paths are looked up
  // there.
  application->SetLibraryPaths({{"Images", String(folder)}});
  reference->SetMaterialPath(General, New<FilePath>("stone.png"));
  reference->SetMaterialPathType(General, PathType::Content);
  EXPECT_EQ(reference->GetAbsoluteMaterialPath(General)->native().path, folder / "stone.png");
}

TEST_F(OutsideFiles, ALinkIsMovedTurnedAndCopiedAsAWhole) {
  const auto garage = as<Instance>(document->get_Element(placed));
  // The far corner of the bounding box stands for the whole garage in the checks below.
  const auto cornerOf = [](const Ref<Element>& e) { return e->get_BoundingBox(nullptr)->get_Max(); };
  const XYZ before = cornerOf(garage);
  changed([&] { ElementTransformUtils::MoveElement(document, placed, {100, 0, 5}); });
  EXPECT_TRUE(cornerOf(garage).IsAlmostEqualTo(before + XYZ(100, 0, 5)));
  // The instance was placed without a transform, so its origin now equals the move itself.
  EXPECT_TRUE(garage->GetTransform()->get_Origin().IsAlmostEqualTo({100, 0, 5}));
  const ElementId copy = changed([&] {
    // A quarter turn about the upright line through the moved origin. A corner 10 along x from the
    // origin ends 10 along y, so the largest y afterwards is the largest x from before the move.
    document->Rotate(placed, Line::get_Unbound({100, 0, 0}, {0, 0, 1}), std::numbers::pi / 2);
    // One element is copied, so the first id is the copy's. It is made after the turn and 20
    // higher, and so differs from the original in z only.
    return ElementTransformUtils::CopyElement(document, placed, {0, 0, 20})[0];
  });
  EXPECT_NEAR(cornerOf(garage).get_Y(), before.get_X(), 1e-9);
  EXPECT_NEAR(cornerOf(document->get_Element(copy)).get_Z(), cornerOf(garage).get_Z() + 20, 1e-9);
  // Two instances now stand in the house, but they share one loaded garage.
  EXPECT_EQ(host.service<eng::LinkedModels>().documents().size(), 1u);
  // Deleting the type takes its instances along, the copy included.
  changed([&] { document->Delete(link); });
  EXPECT_FALSE(document->get_Element(copy)) << "it goes with the link";
}

TEST_F(OutsideFiles, AReferenceToAFaceOfALinkedWallIsATextThatLasts) {
  eng::ADocument& d = document->native();
  // The path names the instance first and then the wall, because the wall's id means something
  // only inside the garage.
  const eng::Element& linked = *eng::follow(d, {{placed, wall}, {}}).element;
  const auto solid = std::get<eng::geo::SolidPtr>(linked.getGeometry()->nodes[0].shape);
  // The face is named by the engine from the solid, and the reference keeps the same path through
  // the instance.
  const auto face = Reference::of({{placed, wall}, eng::geo::nameOfFace(*solid, 0)}, d);
  ASSERT_TRUE(face->get_GeometryObject());
  const String text = face->ConvertToStableRepresentation(document);
  const auto again = Reference::ParseFromStableRepresentation(document, text);
  // Text to reference and back to the same text: an add-in may store it and find the face later.
  EXPECT_EQ(again->ConvertToStableRepresentation(document), text);
  EXPECT_EQ(again->get_ElementId(), placed) << "the element of this document that it leads through";

  Ref<Document> garage;
  // The linked garage is among the open documents and is told by its path and by being read-only.
  for (const Ref<Document>& open : application->get_Documents())
    if (open->get_PathName() == String(folder / "garage.tarsil") && open->get_IsReadOnly()) garage = open;
  ASSERT_TRUE(garage) << "how an add-in gets at linked elements";
  EXPECT_EQ(as<Wall>(garage->get_Element(wall))->get_Width(), first<WallType>()->get_Width());
  // A linked model can be read but not changed, so a transaction on it must not start.
  Transaction t(garage, "x");
  EXPECT_THROW(t.Start(), InvalidOperationException);
}

TEST_F(OutsideFiles, LinkedModelsAreOpenForAddInsBeforeAnybodyHasLookedAtThem) {
  // Opened afresh, so that no earlier test step can have caused the garage to load.
  document->Close(false);
  document = application->OpenDocumentFile(house->native().path);
  const auto open = application->get_Documents();
  ASSERT_EQ(open->get_Size(), 2);
  // Only the house can be edited; the other document is the linked garage.
  for (const Ref<Document>& d : open) EXPECT_EQ(d->get_IsReadOnly(), d != document);
  // With the garage gone, the house still opens, and no document is listed for the missing link.
  std::filesystem::remove(folder / "garage.tarsil");
  document->Close(false);
  document = application->OpenDocumentFile(house->native().path);
  EXPECT_EQ(application->get_Documents()->get_Size(), 1);
}

// A line on each of two layers, as other programs write it.
static void drawPlan(const std::filesystem::path& file, double length) {
  // DXF text is made of pairs of lines, a group code and its value: 8 is the layer, 10 and 20 the
  // start, 11 and 21 the end. The Walls line runs from (0, 0) to (length, 0), the Doors line from
  // (0, 0) to (0, 1).
  std::ofstream(file) << "0\nSECTION\n2\nENTITIES\n0\nLINE\n8\nWalls\n10\n0\n20\n0\n11\n"
                      << length << "\n21\n0\n0\nLINE\n8\nDoors\n10\n0\n20\n0\n11\n0\n21\n1\n0\nENDSEC\n0\nEOF\n";
}

TEST_F(OutsideFiles, ADrawingIsLinkedAndFollowsItsFileOrIsImportedAndStays) {
  drawPlan(folder / "plan.dxf", 10);
  const auto options = New<DWGImportOptions>();
  options->set_Unit(ImportUnit::Foot);
  options->set_Placement(ImportPlacement::Origin);
  const Ref<View> view = first<View>();
  ElementId linkedId, importedId;
  changed([&] {
    EXPECT_TRUE(document->Link(String(folder / "plan.dxf"), options, view, linkedId));
    // Set after the link is made, so the layer choice and the raised reference point apply to the
    // import alone.
    options->SetLayerSelection({"Walls"});
    options->SetRefPoint({0, 0, 3});
    EXPECT_TRUE(document->Import(String(folder / "plan.dxf"), options, view, importedId));
  });
  const auto linked = as<ImportInstance>(document->get_Element(linkedId));
  const auto imported = as<ImportInstance>(document->get_Element(importedId));
  EXPECT_TRUE(linked->get_IsLinked() && !imported->get_IsLinked());
  const auto unknown = New<DWGImportOptions>();
  unknown->set_Unit(ImportUnit(99));
  // The exception is caught inside the change, so the refused import does not end the change as a
  // whole.
  changed([&] {
    ElementId none;
    thrownBy<InvalidOperationException>([&] { document->Import(String(folder / "plan.dxf"), unknown, view, none); });
  });
  const auto farEnd = [](const Ref<Element>& e) { return e->get_BoundingBox(nullptr)->get_Max(); };
  // Both layers are linked, so the far corner is 10 from Walls and 1 from Doors. The import has
  // only Walls, raised by 3, hence y is 0 and z is 3.
  EXPECT_TRUE(farEnd(linked).IsAlmostEqualTo({10, 1, 0}));
  EXPECT_TRUE(farEnd(imported).IsAlmostEqualTo({10, 0, 3}));
  EXPECT_EQ(linked->get_Category()->get_Name(), String("plan.dxf"));
  EXPECT_TRUE(linked->get_Category()->get_SubCategories()->Contains("Doors"));
  // The imported drawing is not counted, as it no longer depends on its file.
  EXPECT_EQ(ExternalFileUtils::GetAllExternalFileReferences(document).size(), 2u) << "the model and the drawing";
  EXPECT_FALSE(linked->GetVisibility());
  // The document is a project, and that is reported before the null argument is looked at.
  EXPECT_THROW(linked->SetVisibility(nullptr), InvalidOperationException);
  // A model file is no drawing. The call also clears importedId, so it must not be used after
  // this.
  EXPECT_THROW(changed([&] { document->Link(String(folder / "garage.tarsil"), options, view, importedId); }),
               InvalidDataStreamException);

  document->Save();
  document->Close(false);
  // Redrawn while the house is closed, so the new length of 25 can only come from reading the file
  // at the next opening.
  drawPlan(folder / "plan.dxf", 25);
  document = application->OpenDocumentFile(house->native().path);
  EXPECT_EQ(farEnd(document->get_Element(linkedId)).get_X(), 25);
  // Stores the drawing at length 25, which is what the last opening falls back on when the file is
  // gone.
  document->Save();
  document->Close(false);
  std::filesystem::remove(folder / "plan.dxf");
  document = application->OpenDocumentFile(house->native().path);
  EXPECT_EQ(farEnd(document->get_Element(linkedId)).get_X(), 25) << "as it was when it was last seen";
}
