/*
 * Tests links between model files, from making and sharing them to reloading, redirecting and
 * drawing them. Each test gets an application and a temporary folder from the fixture, writes
 * small models there, closes them, and then opens the one that links to the others. The ids kept
 * in the fixture come from several files, so each has a meaning only in the model it was made in,
 * or as one step of a path through links. Models read for links are counted through the
 * LinkedModels service, apart from documents opened in the ordinary way.
 */
#include <sys/stat.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include "engine/categories/Category.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/files/TransmissionData.h"
#include "engine/links/LinkedModel.h"
#include "engine/links/TxlLink.h"
#include "engine/tags/IndependentTag.h"
#include "engine/testing/testModel.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

// Runs f inside one transaction, which is what a single undo takes back later. A failed ASSERT
// here leaves only this helper, so the calling test runs on.
static void change(ADocument& d, auto f) {
  Transaction t(d, "change");
  t.start();
  f();
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
}
// Needs an open transaction, as it adds an element; the link type must already be in d.
static ElementId place(ADocument& d, ElementId type, geo::Vec at) {
  return TxlLinkInstance::create(d, type, geo::Trf::move(at));
}
// The wall starts at the origin and runs along x, so its length is also the largest x the tests
// expect of it: 10 here gives 10 there.
static ElementId panel(ADocument& d, double length) {
  const auto type = d.add<WallType>();
  type->layers = {{1, {}}};
  const auto wall = d.add<VWall>();
  wall->typeId = type->id();
  wall->axis = line(XYZ(), XYZ(length, 0, 0));
  return wall->id();
}

// A facade stands in the core of a tower, the core twelve times in the tower.
struct LinkedFiles : testing::Test {
  // It outlives TearDown, so documents a test leaves open are still there when their files are
  // removed.
  TarsilApplication application;
  // The process number keeps test runs that go on at the same time out of each other's files.
  const fs::path folder = testing::TempDir() + "tower-" + std::to_string(getpid());
  // Filled by makeTower: wall is an id in the facade, facadeInCore one in the core, and core and
  // cores are ids in the tower.
  ElementId wall, facadeInCore, core, cores[12];

  void SetUp() override { fs::create_directory(folder); }
  void TearDown() override { fs::remove_all(folder); }
  // Attachment is the default because the facade has to come along when the core is linked into
  // the tower; an overlay would stop at the core.
  ElementId link(ADocument& d, const std::string& file, AttachmentType type = AttachmentType::Attachment) {
    return TxlLinkSymbol::create(d, folder / file, type);
  }
  // The document is saved once while empty, so it already has a path when fill creates its links.
  // Replaced lets a test make a file of the same name again, as is done with the facade. Closing
  // it means that later steps work with what is on disk.
  void make(const std::string& name, auto fill) {  // a file; nothing stays open
    ADocument& d = application.newDocument();
    application.saveDocument(d, folder / name, Existing::Replaced);
    change(d, [&] { fill(d); });
    application.saveDocument(d, folder / name);
    application.closeDocument(d);
  }
  // Built from the bottom up, since a link can be made only to a file that already holds a model.
  // The facade stands 3 up in the core, and the cores stand at x = 0, 100, and so on to 1100.
  void makeTower() {
    make("facade.tarsil", [&](ADocument& d) { wall = panel(d, 10); });
    make("core.tarsil", [&](ADocument& d) { facadeInCore = place(d, link(d, "facade.tarsil"), {0, 0, 3}); });
    make("tower.tarsil", [&](ADocument& d) {
      core = link(d, "core.tarsil");
      for (int i = 0; i < 12; ++i) cores[i] = place(d, core, {100.0 * i, 0, 0});
    });
  }
  ADocument& open(const std::string& name) { return application.openDocument(folder / name); }
  static LinkedFileStatus statusOf(ADocument& d, ElementId id) {
    return getExternalFileReference(d, id)->getLinkedFileStatus();
  }
};

TEST_F(LinkedFiles, AModelIsReadOnceHoweverManyLinksLeadToIt) {
  makeTower();
  ADocument &tower = open("tower.tarsil"), &other = application.newDocument();
  // A second document links the facade directly, while the tower reaches it only through the core.
  change(other, [&] { link(other, "facade.tarsil"); });
  const auto& type = tower.at<TxlLinkSymbol>(core);
  ASSERT_EQ(type.getChildIds().size(), 1u);
  const auto& nested = tower.at<TxlLinkSymbol>(*type.getChildIds().begin());
  EXPECT_EQ(nested.getRootId(), core);
  ASSERT_TRUE(nested.getModel());
  EXPECT_EQ(nested.getModel(), other.only<TxlLinkSymbol>()->getModel()) << "in two documents, and at two depths";

  const geo::RepPtr first = tower.find(cores[0])->getGeometry(), last = tower.find(cores[11])->getGeometry();
  // Twelve places share one representation: the instance nodes differ, but what they point to is
  // the same object.
  EXPECT_EQ(std::get<geo::Instance>(first->nodes[0].shape).rep, std::get<geo::Instance>(last->nodes[0].shape).rep);
  // The last core stands at 100 * 11 = 1100, and the wall in its facade is 10 long.
  EXPECT_EQ(tower.find(cores[11])->getExtent().max.x, 1110);
  // The core and the facade, each counted once in spite of twelve instances and the second
  // document.
  EXPECT_EQ(application.service<LinkedModels>().documents().size(), 2u);
  Transaction t(*type.getModel());
  EXPECT_THROW(t.start(), InvalidOperationException) << "a linked model does not change";
  application.closeDocument(tower);
  application.closeDocument(other);
  EXPECT_TRUE(application.service<LinkedModels>().documents().empty()) << "nobody shows them any more";
}

TEST_F(LinkedFiles, AReferenceLeadsThroughLinksAndItsTextMeansNothingInAnotherModel) {
  makeTower();
  ADocument& tower = open("tower.tarsil");
  // One step for each model passed: the instance in the tower, the instance in the core, then the
  // wall in the facade.
  const geo::Reference way{{cores[3], facadeInCore, wall}, {}};
  const Target target = follow(tower, way);
  ASSERT_TRUE(cast<VWall>(target.element));
  // The placements add up along the path: x = 100 * 3 from the fourth core, z = 3 from the facade
  // in it.
  EXPECT_EQ(target.trf.origin, (geo::Vec{300, 0, 3}));
  const auto solid = std::get<geo::SolidPtr>(target.element->getGeometry()->nodes[0].shape);
  // The same path with a face at its end, so that the text has to carry both through the round
  // trip.
  const geo::Reference face{way.path, geo::nameOfFace(*solid, 0)};
  const std::string text = toText(face, stableIds(tower));
  EXPECT_EQ(geo::fromText(text, stableIds(tower)), face) << text;
  // They end at three depths, so that replacing one file after the other breaks them one at a
  // time, from the deepest up.
  ElementId onWall, onFacade, onLink;  // tags
  change(tower, [&] {
    const auto tag = [&](std::vector<ElementId> path) {
      const auto made = tower.add<IndependentTag>();
      made->tagged.path = std::move(path);
      return made->id();
    };
    onWall = tag(way.path);
    onFacade = tag({cores[3], facadeInCore});
    onLink = tag({cores[3]});
  });
  const auto taggedBy = [&](ElementId tag) { return tower.at<IndependentTag>(tag).getTagged(); };
  EXPECT_EQ(taggedBy(onWall), target.element);
  // Looks only at the newest journal entry, so it has to be asked before anything else is written
  // there.
  const auto isTold = [&] {
    return std::string(application.journal.back()).find("The link must") != std::string::npos;
  };
  // A new model under the old file name, whose wall happens to get the same id. Comparing ids
  // alone would therefore take it for the old wall.
  make("facade.tarsil", [&](ADocument& d) { ASSERT_EQ(panel(d, 10), wall) << "the same number in another model"; });
  change(tower, [&] { EXPECT_TRUE(reloadLinks(tower)); });
  EXPECT_FALSE(geo::fromText(text, stableIds(tower)));
  EXPECT_TRUE(isTold());
  EXPECT_FALSE(taggedBy(onWall)) << "another wall now";
  EXPECT_TRUE(taggedBy(onFacade)) << "the core is the same";
  // Now the core's file holds a copy of the facade's model, so the second step of onFacade leads
  // nowhere. The tag on the link itself ends at an element of the tower and stays.
  fs::copy_file(folder / "facade.tarsil", folder / "core.tarsil", fs::copy_options::overwrite_existing);
  change(tower, [&] { reloadLinks(tower); });
  EXPECT_TRUE(isTold());
  EXPECT_FALSE(taggedBy(onFacade));
  EXPECT_EQ(taggedBy(onLink), tower.find(cores[3]));
}

TEST_F(LinkedFiles, OnlyAChangedFileIsReadAgainAndWhatUsesItIsRenewed) {
  makeTower();
  ADocument& tower = open("tower.tarsil");
  ADocument* const before = tower.at<TxlLinkSymbol>(core).getModel();
  // No file has been touched since the tower was opened, so a reload reports no change.
  change(tower, [&] { EXPECT_FALSE(reloadLinks(tower)); });
  // Opened as a document of its own, which can be edited, unlike the copy that the links show.
  ADocument& facade = open("facade.tarsil");
  change(facade, [&] { facade.edit(facade.at<VWall>(wall))->axis = line(XYZ(), XYZ(20, 0, 0)); });
  application.saveDocument(facade, facade.getPathName());
  const auto lengthInTower = [&] {
    return cast<VWall>(follow(tower, {{cores[0], facadeInCore, wall}, {}}).element)->getLength();
  };
  EXPECT_EQ(lengthInTower(), 10) << "a model is shown as it was read";
  change(tower, [&] { EXPECT_TRUE(reloadLinks(tower)); });
  EXPECT_EQ(lengthInTower(), 20);
  // The first core stands at x = 0, so the extent ends where the longer wall does.
  EXPECT_EQ(tower.find(cores[0])->getExtent().max.x, 20);
  EXPECT_EQ(tower.at<TxlLinkSymbol>(core).getModel(), before) << "the core has not changed";

  change(tower, [&] {
    // Unloading takes two steps: the wish is set on the link, then the reload acts on it. The
    // facade goes too, as only the core led to it, and the facade document that is still open does
    // not count.
    tower.edit(tower.at<TxlLinkSymbol>(core))->file.wanted = false;
    reloadLinks(tower);
  });
  EXPECT_EQ(statusOf(tower, core), LinkedFileStatus::Unloaded);
  EXPECT_EQ(tower.find(cores[0])->getGeometry(), nullptr);
  EXPECT_TRUE(application.service<LinkedModels>().documents().empty());
  // Takes back the last change as a whole, after which the geometry must be there again without
  // another reload.
  tower.undo();
  EXPECT_TRUE(tower.find(cores[0])->getGeometry());
}

TEST_F(LinkedFiles, ReferencesAreRedirectedWithoutOpeningTheModel) {
  makeTower();
  fs::create_directory(folder / "new");
  fs::rename(folder / "core.tarsil", folder / "new" / "core.tarsil");
  // The core finds its facade beside itself, so the facade has to be in the new folder as well.
  fs::copy(folder / "facade.tarsil", folder / "new" / "facade.tarsil");
  const std::string path = folder / "tower.tarsil";
  // Stays open while the file is rewritten below, so that its later save meets a file that is
  // newer than what it read.
  ADocument& stale = application.openDocument(path);
  EXPECT_EQ(statusOf(stale, core), LinkedFileStatus::NotFound);

  TransmissionData data = TransmissionData::read(path);
  ASSERT_EQ(data.getIds(), std::vector{core}) << "those of linked models are theirs";
  data.setDesired(core, "new/core.tarsil", PathType::Relative, true);
  data.userData = "moved";
  data.write(path);
  // The desired path is kept beside the last saved one and does not overwrite it.
  EXPECT_EQ(TransmissionData::read(path).getLastSaved(core)->path, "core.tarsil");
  EXPECT_THROW(application.saveDocument(stale, path), FileAccessException) << "it would undo what the tool has done";
  application.closeDocument(stale);
  ADocument& tower = open("tower.tarsil");
  EXPECT_EQ(statusOf(tower, core), LinkedFileStatus::Loaded);
  EXPECT_TRUE(tower.find(cores[0])->getGeometry());
  fs::create_directory(folder / "elsewhere");
  // There is no core in this folder, so the link counts as loaded only if it still leads to the
  // one under "new".
  application.saveDocument(tower, folder / "elsewhere" / "tower.tarsil");
  EXPECT_EQ(statusOf(tower, core), LinkedFileStatus::Loaded) << "it is not left behind";
}

TEST_F(LinkedFiles, NoLinksFromOutsideKeepAModelBusyOrClosed) {
  make("a.tarsil", [&](ADocument&) {});
  make("b.tarsil", [&](ADocument& d) { place(d, link(d, "a.tarsil"), {}); });
  ADocument& a = open("a.tarsil");
  change(a, [&] {
    // A model cannot link itself directly; the longer way round through b is allowed and has to
    // end by itself.
    EXPECT_THROW(link(a, "a.tarsil"), ArgumentException);
    const ElementId b = link(a, "b.tarsil");
    place(a, b, {});
    EXPECT_EQ(a.at<TxlLinkSymbol>(b).getChildIds().size(), 1u) << "one that leads back ends there";
  });
  // Only with this save does the file of a lead to b and back, so the reload is the first to meet
  // the circle on disk.
  ASSERT_EQ(application.saveDocument(a, a.getPathName()), Err::None);
  change(a, [&] { reloadLinks(a); });
  EXPECT_TRUE(a.only<TxlLinkInstance>()->getGeometry());
  application.closeDocument(a);

  // Level 0 shows 1 panel, level 1 shows 1 + 2 * 1 = 3, level 2 shows 7, and so on. Geometry and
  // extent can be had in reasonable time only if each model is worked out once and then shared.
  std::string below;  // each model shows the one below it twice: 2^40 places
  for (int level = 0; level < 40; ++level) {
    const std::string name = "level" + std::to_string(level) + ".tarsil";
    make(name, [&](ADocument& d) {
      if (level)
        for (int twice : {0, 1}) place(d, link(d, below), {double(twice), 0, 0});
      panel(d, 10);
    });
    below = name;
  }
  ADocument& top = open(below);
  EXPECT_TRUE(top.only<TxlLinkInstance>()->getGeometry());
  EXPECT_FALSE(top.only<TxlLinkInstance>()->getExtent().isEmpty());

  // Opening a pipe for reading waits until somebody writes to it, and nobody does here.
  ASSERT_EQ(::mkfifo((folder / "pipe").c_str(), 0600), 0);
  // In turn: a file with other content, a pipe that would block, a device that never ends, a
  // folder, and a name that does not exist and has a line break in it. Each must leave the link
  // without a model while a itself still opens.
  for (const char* bad : {"b.tarsil", "pipe", "/dev/zero", "/", "missing\nfile"}) {
    std::ofstream(folder / "b.tarsil") << "no model";
    TransmissionData data = TransmissionData::read(folder / "a.tarsil");
    ASSERT_EQ(data.getIds().size(), 1u);
    data.setDesired(data.getIds()[0], bad, PathType::Relative, true);
    data.write(folder / "a.tarsil");
    ADocument& again = open("a.tarsil");
    EXPECT_FALSE(again.only<TxlLinkSymbol>()->getModel()) << bad;
    EXPECT_FALSE(again.only<TxlLinkInstance>()->getGeometry());
    application.closeDocument(again);
  }
}

TEST_F(LinkedFiles, APlanDrawsALinkedModelByThatModelsOwnRules) {
  const auto fill = [&](ADocument& d, int pen) {  // gives a plan
    addCategoryStyles(d);
    const GStyleElem* cut = Category::find(d, BuiltInCategory::OST_Walls)->getGStyle(GraphicsStyleType::Cut);
    // The two models differ only in this pen, so the width of a cut tells whose style was used.
    d.edit(*cut)->pen = pen;
    const auto plan = d.add<DBViewPlan>();
    plan->genLevelId = d.add<Level>()->id();
    return plan->id();
  };
  make("house.tarsil", [&](ADocument& d) {
    fill(d, 9);
    panel(d, 10);
  });
  ADocument& site = application.newDocument();
  ElementId plan, house;
  change(site, [&] {
    plan = fill(site, 2);
    house = place(site, link(site, "house.tarsil"), {5, 0, 0});
  });
  // Gives 0 where the plan shows no body at all, which is how the last check sees that the walls
  // are hidden.
  const auto widthOfCut = [&] {
    const Scene scene = takeScene(site.at<DBView>(plan));
    return scene.bodies.empty() ? 0 : scene.inks[std::size_t(scene.bodies[0].ink)].cut.width;
  };
  // 9 is the pen of the house; with the rules of the site it would be 2.
  EXPECT_EQ(widthOfCut(), widthOfPen(9));
  change(site, [&] { site.edit(site.at<DBView>(plan))->hiddenIds.insert(BuiltInCategory::OST_Walls); });
  EXPECT_EQ(widthOfCut(), 0) << "a view hides walls wherever they come from";
}

// He begins with a link, and the project has no file yet.
TEST_F(LinkedFiles, WhatWasLinkedBeforeTheFirstSaveIsFoundBesideTheModel) {
  makeTower();
  ADocument& d = application.newDocument();
  ElementId beside, chosen;
  // The document has no folder yet, so nothing can be stored relative to it; the links are given
  // by their full paths.
  change(d, [&] { beside = link(d, "core.tarsil"), chosen = link(d, "facade.tarsil"); });
  EXPECT_EQ(statusOf(d, beside), LinkedFileStatus::Loaded);
  const std::string first = folder / "new.tarsil";
  application.saveDocument(d, first);
  // The first save turns the full path into one that leads on from the model's own folder.
  EXPECT_EQ(getExternalFileReference(d, beside)->path, "core.tarsil");
  application.closeDocument(d);
  TransmissionData data = TransmissionData::read(first);
  data.setDesired(chosen, folder / "facade.tarsil", PathType::Absolute, true);
  data.write(first);

  const fs::path copy = folder / "copy";
  fs::create_directory(copy);
  // The copy gets its own core and facade, so both links could be found there. Only the relative
  // one may follow the model; the absolute one must go on leading to the first folder.
  for (const char* file : {"new.tarsil", "core.tarsil", "facade.tarsil"}) fs::copy_file(folder / file, copy / file);
  ADocument& opened = open("copy/new.tarsil");
  EXPECT_EQ(opened.at<TxlLinkSymbol>(beside).getAbsolutePath(), copy / "core.tarsil");
  EXPECT_EQ(opened.at<TxlLinkSymbol>(chosen).getAbsolutePath(), folder / "facade.tarsil") << "somebody has chosen that";
}
