// Add-ins that write IFC themselves.
#include <functional>
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/ifcexchange/ExporterIFC.h"
#include "interface/DB/ifcexchange/IFCFile.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/types/ElementType.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::IFC;
using namespace Vantrel::Tarsil::Exceptions;

// An exporter that runs a function chosen by the test takes the place of an add-in, and the
// fixture registers it and exports a small model to a folder of its own. What a test does with
// handles and with the file happens inside that function, while the export is under way.
// Afterwards the test reads the written file, as products or as plain text. The exporter keeps the
// document and the context it was called with, so that a test can look at them when the export is
// over.
struct Exporter : IExporterIFC {
  Ref<Document> document;
  Ref<ExporterIFC> kept;
  std::function<void(const Ref<ExporterIFC>&, const Ref<IFCFile>&)> write = [](auto&, auto&) {};
  void ExportIFC(const Ref<Document>& d, const Ref<ExporterIFC>& exporter, const Ref<View>&,
                 const Ref<View>&) override {
    document = d, kept = exporter;
    write(exporter, exporter->GetFile());
  }
};

struct AddInExporter : TestModel {
  // The process id keeps test programs that run at the same time out of each other's folders. The
  // path is built from the folder and so must come after it.
  const std::string folder = testing::TempDir() + "ifc" + std::to_string(getpid()), path = folder + "/model.ifc";
  const Ref<Exporter> exporter = New<Exporter>();
  // An empty label and an empty handle stand for a value left out. They differ from null, which
  // the creating functions refuse.
  const Ref<IFCLabel> none = IFCLabel::Create();
  const Ref<IFCAnyHandle> nothing = IFCAnyHandle::Create();

  AddInExporter() { std::filesystem::create_directory(folder); }
  ~AddInExporter() override { std::filesystem::remove_all(folder); }
  // The function is put in place before the export, since the exporter calls it from there. The
  // export gets null for its options and must still succeed.
  void run(std::function<void(const Ref<ExporterIFC>&, const Ref<IFCFile>&)> write) {
    exporter->write = std::move(write);
    ExporterIFCRegistry::RegisterIFCExporter(exporter);
    EXPECT_TRUE(document->Export(folder, "model", Ref<IFCExportOptions>()));
  }
  std::string text() const {
    // A missing file gives an empty text and no error, so a search for something that should not
    // be there proves little unless the file is read as well.
    std::ifstream in(path);
    return {std::istreambuf_iterator<char>(in), {}};
  }
};

TEST_F(AddInExporter, IsRegisteredAndCalled) {
  EXPECT_FALSE(ExporterIFCRegistry::IsIFCExporterRegistered());
  EXPECT_EQ(thrownBy<ArgumentNullException>([] { ExporterIFCRegistry::RegisterIFCExporter(nullptr); }).get_ParamName(),
            "exporter");
  // A refused null must leave the registry as empty as it was.
  EXPECT_FALSE(ExporterIFCRegistry::IsIFCExporterRegistered());
  run([&](const Ref<ExporterIFC>& context, const Ref<IFCFile>&) {
    ExporterIFCRegistry::RegisterIFCExporter(New<Exporter>());  // the bridge that calls this one is not needed any more
    EXPECT_TRUE(context->get_ExportAs2x3() && !context->get_ExportAs2x2());
    EXPECT_EQ(context->get_LinearScale(), 1) << "a file has feet, as its project";
    const auto levels = context->GetLevelInfos();
    // A failed ASSERT leaves just the function it is in, here the callback, and the export itself
    // goes on.
    ASSERT_TRUE(levels.contains(level->get_Id()));
    EXPECT_EQ(context->GetLevelInfo(level->get_Id())->get_Elevation(), 0);
    // The id of a wall type is no level, and the answer is null where an exception might be
    // expected.
    EXPECT_FALSE(context->GetLevelInfo(wallType->get_Id()));
  });
  EXPECT_TRUE(ExporterIFCRegistry::IsIFCExporterRegistered());
  // The exporter that was registered when the export began is the one that was called, although
  // another took its place meanwhile.
  EXPECT_EQ(exporter->document, document);
  EXPECT_THROW(exporter->kept->get_LinearScale(), InvalidObjectException) << "the export is over";
  const WrittenIfc written = WrittenIfc::read(path);
  EXPECT_TRUE(written.isValid);
  EXPECT_EQ(written.count.at("IFCBUILDING"), 1);
  EXPECT_GE(written.count.at("IFCBUILDINGSTOREY"), 1);
}

TEST_F(AddInExporter, WritesWallsWithOpenings) {
  const Ref<Wall> wall = changed([&] { return newWall(20); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {8, 0, 0}); });
  run([&](const Ref<ExporterIFC>& context, const Ref<IFCFile>& file) {
    const auto history = context->GetOwnerHistoryHandle();
    // Gives a box as the shape of a product: a closed rectangle of length by width at z = 0, drawn
    // up by the height.
    const auto body = [&](double length, double width, double height) {
      const auto box = CurveLoop::Create(
          {Line::get_Bound({}, {length, 0, 0}), Line::get_Bound({length, 0, 0}, {length, width, 0}),
           Line::get_Bound({length, width, 0}, {0, width, 0}), Line::get_Bound({0, width, 0}, {})});
      const auto solid = file->CreateExtrudedSolidFromCurveLoop(context, ElementId(BuiltInCategory::OST_Walls), {box},
                                                                New<Plane>(XYZ(0, 0, 1), XYZ()), {0, 0, 1}, height);
      // The solid is listed twice, yet the volume expected at the end is that of one, so a
      // repeated item must count once.
      const auto shape = file->CreateShapeRepresentation(context->Get3DContextHandle(), IFCLabel::Create("Body"),
                                                         IFCLabel::Create("SweptSolid"), {solid, solid});
      return file->CreateProductDefinitionShape(shape);
    };
    const auto place = [&] { return file->CreateLocalPlacement(nothing, file->CreateAxis2Placement3D()); };
    // The name has an umlaut, apostrophes, a backslash and a character beyond 16 bits. A STEP file
    // has to encode or double all of these, and the name must come back unchanged.
    const auto made = file->CreateWall(IFCLabel::CreateGUID(wall), history, IFCLabel::Create("Wänd 'A' \\ 🧱"), none,
                                       none, place(), none, body(20, 1, 10));
    context->RegisterSpaceBoundingElementHandle(made, wall->get_Id(), level->get_Id());
    EXPECT_EQ(context->FindSpaceBoundingElementHandle(wall->get_Id())->get_Id(), made->get_Id());
    // Nothing was registered for a material, which gives an empty handle and not null.
    EXPECT_FALSE(context->FindMaterialHandle(wall->get_Id())->get_HasValue());
    const auto opening = file->CreateOpeningElement(IFCLabel::CreateGUID(door), history, none, none, none, place(),
                                                    body(3, 1, 7), none);
    file->CreateRelVoidsElement(IFCLabel::CreateGUID(), history, none, none, made, opening);
    const auto valve = file->CreateValveType("check", IFCLabel::CreateGUID(), history, none, none, none, {}, {}, none,
                                             none, wall, wallType);
    context->AddTypeRelation(valve, made);
  });
  const WrittenIfc written = WrittenIfc::read(path);
  EXPECT_TRUE(written.isValid);
  const auto walls = written.all("IFCWALL");
  ASSERT_EQ(walls.size(), 1u);
  EXPECT_EQ(walls[0].name, "Wänd 'A' \\ 🧱");
  EXPECT_EQ(walls[0].openings, 1);
  // In feet the wall has 20 * 10 * 1 = 200 and the opening takes 3 * 7 * 1 = 21. The remaining 179
  // cubic feet are about 5.069 cubic metres.
  EXPECT_NEAR(walls[0].volume, (20 * 10 - 3 * 7) * std::pow(0.3048, 3), 1e-6);
  // The type was given as lower-case text and must be found as an enumeration value, in capitals
  // between dots, at the end of its line.
  EXPECT_NE(text().find(",.CHECK.);"), std::string::npos);
}

TEST_F(AddInExporter, HearsWhatTheSchemaDoesNotAllow) {
  run([&](const Ref<ExporterIFC>& context, const Ref<IFCFile>& file) {
    // Two arguments are null, the name and the placement, and the one that comes first is
    // reported. The empty labels and handles before it pass.
    const auto refused = thrownBy<ArgumentNullException>(
        [&] { file->CreateWall(none, nothing, nullptr, none, none, nullptr, none, nothing); });
    EXPECT_EQ(refused.get_ParamName(), "name") << "the first one";
    EXPECT_NE(refused.get_FunctionId().get_Function().find("IFCFile::CreateWall"), std::string::npos);
    // A null inside a list is reported under the name of the list.
    EXPECT_EQ(thrownBy<ArgumentNullException>([&] {
                file->CreateClosedShell({nothing, nullptr});
              }).get_ParamName(),
              "faces");
    const auto point = file->CreateCartesianPoint(XYZ(1, 2, 3));
    EXPECT_THROW(file->CreateLocalPlacement(nothing, point), ArgumentException) << "a point is no placement";
    EXPECT_THROW(file->CreateDirection({0, 0, NAN}), ArgumentException);
    EXPECT_THROW(file->CreateTextLiteralWithExtent(none, nothing, IFCTextPath(99), nothing, none), ArgumentException);
    const auto disposed = context->GetFile();
    disposed->Dispose();
    EXPECT_THROW(disposed->CreateMaterial(nullptr), ArgumentNullException) << "arguments are looked at first";
    EXPECT_THROW(disposed->CreateMaterial(none), InvalidObjectException);
    EXPECT_EQ(thrownBy<ArgumentNullException>([] { IFCTransaction t(nullptr); }).get_ParamName(), "file");
  });
}

TEST_F(AddInExporter, TakesBackWhatItDidNotCommit) {
  run([&](const Ref<ExporterIFC>& context, const Ref<IFCFile>& file) {
    const auto point = file->CreateCartesianPoint(XYZ(1, 2, 3));
    const auto axes = file->CreateAxis2Placement3D(point, nothing, nothing);
    const auto placement = file->CreateLocalPlacement(nothing, axes);
    // The column needs the placement, this needs the axes, and these need the point. Deleting the
    // point below therefore reaches all of them until it is rolled back.
    file->CreateColumn(IFCLabel::CreateGUID(), context->GetOwnerHistoryHandle(), none, none, none, placement, nothing,
                       none);
    Ref<IFCAnyHandle> inner;
    {
      IFCTransaction outer(file);
      point->Delete();
      EXPECT_FALSE(point->get_HasValue());
      {
        IFCTransaction t(file);
        inner = file->CreateDirection({1, 0, 0});
        // Committing the inner transaction hands its work to the outer one. The direction exists
        // until the outer one is rolled back and is then gone as well.
        t.Commit();
      }
      EXPECT_TRUE(inner->get_HasValue());
      outer.RollBack();
    }
    EXPECT_FALSE(inner->get_HasValue());
    // The same handle that was empty after the deletion has its value again.
    EXPECT_TRUE(point->get_HasValue());
    const auto lost = file->CreateCartesianPoint(XYZ(7, 7, 7));
    file->CreateLocalPlacement(placement, file->CreateAxis2Placement3D(lost, nothing, nothing));
    lost->Delete();  // and with it the axes that need it, and the placement that needs those
  });
  EXPECT_TRUE(WrittenIfc::read(path).isValid);
  EXPECT_NE(text().find("(1.,2.,3.)"), std::string::npos);
  // The deleted point must not reach the file, while the one that was rolled back, with its
  // coordinates 1, 2 and 3, must.
  EXPECT_EQ(text().find("(7.,7.,7.)"), std::string::npos);
}

TEST_F(AddInExporter, LeavesTheOldFileWhenItFails) {
  // An earlier export is imitated by a file with a known text, so that any writing to it would
  // show.
  std::ofstream(path) << "old";
  exporter->write = [](auto&, auto&) { throw std::runtime_error("The disk is full."); };
  ExporterIFCRegistry::RegisterIFCExporter(exporter);
  const Ref<IFCExportOptions> options = New<IFCExportOptions>();
  // The add-in's own message comes through inside the exception of the interface.
  EXPECT_EQ(thrownBy<ExternalApplicationException>([&] { document->Export(folder, "model", options); }).get_Message(),
            "The disk is full.");
  EXPECT_EQ(text(), "old");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1) << "no other file stays behind";
  EXPECT_THROW(document->Export(folder, "../model", options), ArgumentException);
  EXPECT_THROW(document->Export(folder + "/none", "model", options), DirectoryNotFoundException);
  // Set last, because the exports above use the same options and would be refused for the version
  // otherwise.
  options->set_FileVersion(IFCVersion::IFC2x2);
  EXPECT_THROW(document->Export(folder, "model", options), InvalidOperationException);
}
