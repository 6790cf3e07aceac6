/*
 * Tests point clouds from the filters up to the pictures of views. The filter tests need no
 * engine; the others register Scanner, a small engine whose Scan is a cube of 1000 points, and
 * change its fields to make it behave well or badly. Clouds adds types and instances to the test
 * model, and CloudsInViews adds sections and scenes on top of that. Most expected numbers follow
 * from the cube: the colour of a point is its index, and the digits of the index are its
 * coordinates.
 */
#include <filesystem>
#include <random>
#include "engine/drawing/draw.h"
#include "engine/links/TxlLink.h"
#include "engine/paper/paint.h"
#include "engine/views/takeScene.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/pointclouds/PointCloudEngine.h"
#include "interface/DB/pointclouds/PointCloudInstance.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::PointClouds;
using namespace Vantrel::Tarsil::Exceptions;

using CloudFilters = TestModel;

static Ref<PointCloudFilter> filterOf(const std::vector<Ref<Plane>>& planes) {
  return PointCloudFilterFactory::CreateMultiPlaneFilter(planes);
}
// Two planes for each axis: one through min that faces along the axis and one through max that
// faces back. All six fronts meet in the box, its sides included.
static Ref<PointCloudFilter> boxFilter(const XYZ& min, const XYZ& max) {
  std::vector<Ref<Plane>> planes;
  for (const XYZ& axis : {XYZ(1, 0, 0), XYZ(0, 1, 0), XYZ(0, 0, 1)}) {
    planes.push_back(New<Plane>(axis, min));
    planes.push_back(New<Plane>(-axis, max));
  }
  return filterOf(planes);
}

TEST_F(CloudFilters, TellPointsAndCellsApart) {
  const Ref<PointCloudFilter> box = boxFilter({0, 0, 0}, {4, 4, 4});
  // Two planes that meet in the line x = 0, y = 0; the front is where y > |x|.
  const Ref<PointCloudFilter> wedge = filterOf({New<Plane>(XYZ(1, 1, 0), XYZ()), New<Plane>(XYZ(-1, 1, 0), XYZ())});
  // The wedge cells need the planes taken together. With y from -3 to -1 each plane alone cuts the
  // cell, for x + y runs from -8 to 4, but no point has y >= |x|, so the answer is -1. With y up
  // to 1 the point (0, 1, 0) passes, and the answer is 0.
  const struct {
    const char* what;
    Ref<PointCloudFilter> filter;
    XYZ min, max;
    int cell;
  } cases[] = {
      {"within", box, {1, 1, 1}, {3, 3, 3}, 1},
      {"the very box", box, {0, 0, 0}, {4, 4, 4}, 1},
      {"its corners the other way round", box, {3, 3, 3}, {1, 1, 1}, 1},
      {"across a side", box, {3, 1, 1}, {5, 3, 3}, 0},
      {"around it", box, {-9, -9, -9}, {9, 9, 9}, 0},
      {"behind a side", box, {5, 1, 1}, {6, 3, 3}, -1},
      {"across both planes, but below their edge", wedge, {-5, -3, 0}, {5, -1, 1}, -1},
      {"across both planes and their edge", wedge, {-5, -3, 0}, {5, 1, 1}, 0},
      {"no planes", filterOf({}), {-9, -9, -9}, {9, 9, 9}, 1},
  };
  for (const auto& c : cases) EXPECT_EQ(c.filter->TestCell(c.min, c.max), c.cell) << c.what;
  EXPECT_TRUE(box->TestPoint({4, 4, 4, 0})) << "a point on a plane is on its front, too";
  EXPECT_FALSE(box->TestPoint({4, 4, 4.001f, 0}));
  // Without planes there is nothing to fail, however far away the point is.
  EXPECT_TRUE(filterOf({})->TestPoint({1e30f, 0, 0, 0}));
}

// What is said of a cell holds for its points, and preparing for a cell changes no answer, also for points elsewhere.
TEST_F(CloudFilters, AgreeWithThemselves) {
  // The fixed seed repeats the same rounds in each run, so a failure can be found again by its
  // round number.
  std::mt19937 random(7);
  const auto number = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  const auto place = [&](double size) { return XYZ(number(-size, size), number(-size, size), number(-size, size)); };
  // Counts the answers -1, 0 and 1 at the indices 0, 1 and 2.
  int cells[3] = {};
  for (int round = 0; round < 300; ++round) {
    std::vector<Ref<Plane>> planes;
    // From one to seven planes, with normals and origins at random.
    for (int i = 0; i < 1 + round % 7; ++i) planes.push_back(New<Plane>(place(1), place(5)));
    const Ref<PointCloudFilter> filter = filterOf(planes), prepared = filter->Clone();
    const Ref<Outline> reach = filter->GetFilterOutline();
    const XYZ min = place(8), max = min + XYZ(number(0, 4), number(0, 4), number(0, 4));
    const int cell = filter->TestCell(min, max);
    ++cells[cell + 1];
    // Only the clone is prepared, so the untouched filter gives the answers to compare with.
    prepared->PrepareForCell(min, max, 100);
    for (int i = 0; i < 60; ++i) {
      const auto between = [&](double a, double b) { return float(number(a, b)); };
      // Odd points lie in the cell and even ones anywhere within 9 units, so a filter that relies
      // on its prepared cell is also asked about points outside.
      const bool within = i % 2;
      const CloudPoint p = within ? CloudPoint(between(min.get_X(), max.get_X()), between(min.get_Y(), max.get_Y()),
                                               between(min.get_Z(), max.get_Z()), 0)
                                  : CloudPoint(between(-9, 9), between(-9, 9), between(-9, 9), 0);
      const bool passes = filter->TestPoint(p);
      ASSERT_EQ(prepared->TestPoint(p), passes) << round;
      // An answer of 0 promises nothing about single points. For 1 each point of the cell must
      // pass, and for -1 none may.
      if (within && cell != 0) { ASSERT_EQ(passes, cell == 1) << round; }
      // The tolerance leaves room for rounding: floats near 9 lie about 0.000001 apart.
      if (passes) { ASSERT_TRUE(!reach->get_IsEmpty() && reach->Contains(p, 1e-5)) << round; }
    }
  }
  // Makes sure that the random cells bring up each of the three answers often enough to mean
  // something.
  for (const int count : cells) EXPECT_GT(count, 10);
}

TEST_F(CloudFilters, KnowHowFarTheyReach) {
  const auto expect = [](const Ref<Outline>& outline, const XYZ& min, const XYZ& max) {
    EXPECT_LT(outline->get_MinimumPoint().DistanceTo(min), 1e-9) << outline->get_MinimumPoint().ToString();
    EXPECT_LT(outline->get_MaximumPoint().DistanceTo(max), 1e-9) << outline->get_MaximumPoint().ToString();
  };
  const Ref<PointCloudFilter> box = boxFilter({0.1, -2, 3}, {4, 5, 6.7});
  expect(box->GetFilterOutline(), {0.1, -2, 3}, {4, 5, 6.7});
  // The common part on each axis: x from 0.1 to 2, y from -1 to 5, z from 3 to 6.7.
  expect(PointCloudFilterUtils::GetFilteredOutline(box, New<Outline>(XYZ(-1, -1, -1), XYZ(2, 9, 9))), {0.1, -1, 3},
         {2, 5, 6.7});
  const Ref<Outline> unit = New<Outline>(XYZ(), XYZ(1, 1, 1));
  const double third = 1 / 3.0;
  // The plane keeps x + y + z <= 1, which leaves the corner of the large box with tips at 1 on
  // each axis. The outline must shrink to those tips, though no side of the box lies there.
  expect(PointCloudFilterUtils::GetFilteredOutline(filterOf({New<Plane>(XYZ(-1, -1, -1), XYZ(third, third, third))}),
                                                   New<Outline>(XYZ(), XYZ(9, 9, 9))),
         {0, 0, 0}, {1, 1, 1});
  // Two cuts meet in an edge that only they have, and a third one ends it.
  const Ref<PointCloudFilter> roof = filterOf({New<Plane>(XYZ(1, 0, -1), XYZ()),
                                               New<Plane>(XYZ(-1, 0, -1), XYZ(1, 0, 0)),
                                               New<Plane>(XYZ(0, -1, -2), XYZ(0, 1, 0))});
  // The planes keep z <= x, z <= 1 - x and y + 2z <= 1. The highest point is (0.5, 0, 0.5), which
  // is no corner of the unit box, so an outline made of that box's corners and cut edges alone
  // would end too low.
  expect(PointCloudFilterUtils::GetFilteredOutline(roof, unit), {0, 0, 0}, {1, 1, 0.5});
  EXPECT_TRUE(PointCloudFilterUtils::GetFilteredOutline(box, New<Outline>(XYZ(8, 8, 8), XYZ(9, 9, 9)))->get_IsEmpty());
  // Nothing bounds this filter above, so its outline must reach very far instead of ending near
  // the plane.
  EXPECT_GE(filterOf({New<Plane>(XYZ(0, 0, 1), XYZ())})->GetFilterOutline()->get_MaximumPoint().get_Z(), 1e8);
}

TEST_F(CloudFilters, ApplyOnlyTheFirstPlanesToPoints) {
  const std::vector<Ref<Plane>> planes = {New<Plane>(XYZ(1, 0, 0), XYZ()), New<Plane>(XYZ(0, 1, 0), XYZ())};
  // Of the two planes, x >= 0 is exact and y >= 0 serves for cells only.
  const Ref<PointCloudFilter> rough = PointCloudFilterFactory::CreateMultiPlaneFilter(planes, 1);
  EXPECT_TRUE(rough->TestPoint({1, -1, 0, 0}));
  EXPECT_FALSE(rough->TestPoint({-1, 1, 0, 0}));
  // The cell lies wholly behind the second plane, which is enough to reject it.
  EXPECT_EQ(rough->TestCell({1, -2, 0}, {2, -1, 1}), -1);
  // The second plane cuts this cell, but points are not tested against it, so all of them pass and
  // 1 agrees with TestPoint.
  EXPECT_EQ(rough->TestCell({1, -2, 0}, {2, 1, 1}), 1);
  // There are two planes, so -1 is below the range and 3 is above it.
  for (const int wrong : {-1, 3})
    EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] {
                PointCloudFilterFactory::CreateMultiPlaneFilter(planes, wrong);
              }).get_ParamName(),
              "exactPlaneCount");
  // A null in the list is reported under the name of the whole list.
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { filterOf({planes[0], nullptr}); }).get_ParamName(), "planes");
  rough->Free();
  EXPECT_THROW(rough->TestPoint({}), InvalidObjectException);
}

// --- engines

// A cube of 10 by 10 by 10 points, one unit apart. Each test changes what it does.
struct Scan : IPointCloudAccess {
  double unitsToFeet = 1;
  bool iterates = true;
  std::function<int(std::span<CloudPoint>)> read;  // instead of what it would do
  std::function<void()> onFree = [] {};
  Ref<Outline> extent = New<Outline>(XYZ(), XYZ(9, 9, 9));
  // The wrapper that the engine lent, kept beyond its call on purpose to show later that it is
  // dead.
  Ref<PointCloudFilter> lent;

  // Fills the buffer from the point next on and leaves next at the first point not yet looked at.
  // An iterator keeps that number between calls, so it goes on where it stopped.
  int write(std::span<CloudPoint> buffer, const Ref<PointCloudFilter>& filter, int& next) const {
    if (read) return read(buffer);
    std::size_t count = 0;
    // A full buffer ends the loop before the next point is tested, so none is lost: with room for
    // 7 and no planes, the points 0 to 6 are written and next is 7.
    for (; next < 1000 && count < buffer.size(); ++next) {
      // The digits of the index are the coordinates: 123 gives (3, 2, 1) and the colour 123.
      const CloudPoint p(next % 10, next / 10 % 10, next / 100, next);
      if (filter->TestPoint(p)) buffer[count++] = p;
    }
    return int(count);
  }
  struct Iterator : IPointSetIterator {
    Ref<Scan> scan;
    Ref<PointCloudFilter> filter;
    int next = 0;
    Iterator(Ref<Scan> s, Ref<PointCloudFilter> f) : scan(std::move(s)), filter(std::move(f)) {}
    int ReadPoints(std::span<CloudPoint> buffer) override { return scan->write(buffer, filter, next); }
    void Free() override { scan->onFree(); }
  };
  double GetUnitsToFeetConversionFactor() override { return unitsToFeet; }
  Ref<IPointSetIterator> CreatePointSetIterator(const Ref<PointCloudFilter>& filter, ElementId) override {
    lent = filter;
    // The iterator outlives this call and the lent filter does not, so it takes a clone. It also
    // holds the scan, whose fields it reads later.
    return iterates ? New<Iterator>(Ref(this), filter->Clone()) : nullptr;
  }
  int ReadPoints(const Ref<PointCloudFilter>& filter, ElementId, std::span<CloudPoint> buffer) override {
    // Starts at the first point on each call, as nothing is remembered without an iterator.
    int next = 0;
    return write(buffer, filter, next);
  }
  Ref<Outline> GetExtent() override { return extent; }
  String GetName() override { return "Cube"; }
  PointCloudColorEncoding GetColorEncoding() override { return PointCloudColorEncoding::ABGR; }
};
struct Scanner : IPointCloudEngine {
  Ref<Scan> scan = New<Scan>();
  int opened = 0, freed = 0;
  Ref<IPointCloudAccess> CreatePointCloudAccess(const String& identifier) override {
    ++opened;
    // One name is known, so a test can ask for any other to get a cloud that is not found.
    return identifier == "cube.pts" ? scan : nullptr;
  }
  void Free() override { ++freed; }
};

struct Clouds : TestModel {
  Ref<Scanner> scanner = New<Scanner>();
  // The same object that the engine hands out, so a change here takes effect at the next reading,
  // also for clouds that exist already.
  Ref<Scan> scan = scanner->scan;
  // Registered before the body of each test, which can therefore use or replace the engine under
  // this name.
  Clouds() { PointCloudEngineRegistry::RegisterPointCloudEngine("scanner", scanner, true); }
  Ref<PointCloudType> newType() { return PointCloudType::Create(document, "scanner", "cube.pts"); }
  Ref<PointCloudInstance> newCloud(const Ref<Transform>& transform = New<Transform>()) {
    return changed([&] { return PointCloudInstance::Create(document, newType()->get_Id(), transform); });
  }
};

TEST_F(Clouds, ComeFromRegisteredEngines) {
  const Ref<Scanner> other = New<Scanner>();
  PointCloudEngineRegistry::RegisterPointCloudEngine("another", other, false);
  // The identifiers are expected in this order although "scanner" was registered first.
  EXPECT_EQ(PointCloudEngineRegistry::GetSupportedEngines(), (std::vector<String>{"another", "scanner"}));
  EXPECT_TRUE(PointCloudEngineRegistry::IsEngineFileBased("scanner"));
  EXPECT_FALSE(PointCloudEngineRegistry::IsEngineFileBased("another"));
  PointCloudEngineRegistry::UnregisterPointCloudEngine("another");
  EXPECT_EQ(other->freed, 1);

  // Each call must name the wrong parameter. An empty message matches whatever comes, so the null
  // cases check the name alone. The last one also passes a level as the type, and shows that the
  // null transform is reported first.
  const struct {
    const char *param, *message;
    std::function<void()> run;
  } cases[] = {
      {"identifier", "There is already a point cloud engine \"scanner\".",
       [&] { PointCloudEngineRegistry::RegisterPointCloudEngine("scanner", other, false); }},
      {"identifier", "There is no point cloud engine \"another\".",
       [&] { PointCloudEngineRegistry::UnregisterPointCloudEngine("another"); }},
      {"identifier", "There is no point cloud engine \"another\".",
       [&] { PointCloudEngineRegistry::IsEngineFileBased("another"); }},
      {"engineIdentifier", "There is no point cloud engine \"another\".",
       [&] { PointCloudType::Create(document, "another", "cube.pts"); }},
      {"typeIdentifier", "The point cloud engine does not find \"ball.pts\".",
       [&] { PointCloudType::Create(document, "scanner", "ball.pts"); }},
      {"typeId", "The element is not a point cloud type.",
       [&] { PointCloudInstance::Create(document, level->get_Id(), New<Transform>()); }},
      {"identifier", "", [&] { PointCloudEngineRegistry::RegisterPointCloudEngine(nullptr, other, false); }},
      {"engine", "", [&] { PointCloudEngineRegistry::RegisterPointCloudEngine("another", nullptr, false); }},
      {"transform", "", [&] { PointCloudInstance::Create(document, level->get_Id(), nullptr); }},
  };
  for (const auto& c : cases)
    changed([&] {
      const auto x = thrownBy<ArgumentException>(c.run);
      EXPECT_EQ(x.get_ParamName(), c.param) << c.message;
      EXPECT_TRUE(x.get_Message().starts_with(c.message)) << x.get_Message();
    });
  // The refused second registration must leave the first engine in place and not free it.
  EXPECT_EQ(scanner->freed, 0);
}

TEST_F(Clouds, GiveTheirPointsWhereTheyStandInTheModel) {
  // The points are now two feet apart, so the cube is 18 feet wide and, once moved, reaches from
  // 100 to 118 in x.
  scan->unitsToFeet = 2;
  const Ref<PointCloudInstance> cloud = newCloud(Transform::Translation({100, 0, 0}));
  // The engine may hand points over by an iterator or all at once; the reader must not notice
  // which.
  for (const bool iterates : {true, false}) {
    scan->iterates = iterates;
    // From 100 to 103 there are points at 100 and 102, and from 0 to 2 at 0 and 2, which makes
    // four. Their colours 0, 1, 10 and 11 show which points of the cube they are.
    const Ref<PointCollection> corner = cloud->GetPoints(boxFilter({100, 0, 0}, {103, 2, 0}), 1000);
    ASSERT_EQ(corner->get_Count(), 4);
    std::string found;
    for (const CloudPoint& p : corner) found += std::string(XYZ(p).ToString()) + std::to_string(p.Color) + " ";
    EXPECT_EQ(found,
              "(100.000000000, 0.000000000, 0.000000000)0 (102.000000000, 0.000000000, 0.000000000)1 "
              "(100.000000000, 2.000000000, 0.000000000)10 (102.000000000, 2.000000000, 0.000000000)11 ");
    // A number far beyond the size of the cloud is allowed and gives what there is.
    EXPECT_EQ(cloud->GetPoints(filterOf({}), 2000000000)->get_Count(), 1000);
    EXPECT_EQ(cloud->GetPoints(filterOf({}), 7)->get_Count(), 7);
    EXPECT_EQ(cloud->GetPoints(filterOf({}), 0)->get_Count(), 0);
  }
  EXPECT_THROW(cloud->GetPoints(filterOf({}), -1), ArgumentOutOfRangeException);
  EXPECT_EQ(scanner->opened, 1) << "it stays open";
  EXPECT_EQ(cloud->get_BoundingBox(nullptr)->get_Max().ToString(), XYZ(118, 18, 18).ToString());

  const Ref<PointCloudType> type = as<PointCloudType>(document->get_Element(cloud->GetTypeId()));
  changed([&] {
    // Half of two feet puts the points one foot apart again, so the filter from 100 to 101 holds
    // two of them.
    type->set_Scale(0.5);
    EXPECT_THROW(type->set_Scale(0), ArgumentException);
    cloud->SetSelectionFilter(boxFilter({100, 0, 0}, {101, 0, 0}));
    // The filter was set before the move. If it stayed behind at y = 0, it would select nothing,
    // as the points now begin at y = 50.
    document->Move(cloud, {0, 50, 0});
  });
  const Ref<PointCollection> selected = cloud->GetPoints(cloud->GetSelectionFilter(), 9);
  ASSERT_EQ(selected->get_Count(), 2) << "the filter moves with the cloud";
  EXPECT_EQ(selected->GetPointBufferPointer()[1].X, 101);
  EXPECT_EQ(selected->GetPointBufferPointer()[1].Y, 50);
}

TEST_F(Clouds, LendTheirPointsToIterators) {
  Ref<PointCollection> points = newCloud()->GetPoints(filterOf({}), 2);
  const Ref<PointIterator> at = points->GetPointIterator();
  // An iterator stands before the first point until MoveNext is called.
  EXPECT_THROW(at->get_Current(), InvalidOperationException);
  EXPECT_TRUE(at->MoveNext());
  points->Free();
  EXPECT_THROW(points->get_Count(), InvalidObjectException);
  // Drops the last reference as well, so the iterator must hold the points by itself.
  points = nullptr;
  EXPECT_TRUE(at->MoveNext());
  EXPECT_EQ(at->get_Current().Color, 1);
  // Standing on the last point is not the end. Only a MoveNext that finds nothing makes IsDone
  // true, and further calls keep returning false.
  EXPECT_FALSE(at->IsDone());
  for (int i = 0; i < 3; ++i) EXPECT_FALSE(at->MoveNext());
  EXPECT_TRUE(at->IsDone());
  EXPECT_THROW(at->get_Current(), InvalidOperationException);
  // Goes back to before the first point, so MoveNext is needed again before reading.
  at->Reset();
  EXPECT_TRUE(at->MoveNext());
  EXPECT_EQ(at->get_Current().Color, 0);
  at->Free();
  EXPECT_THROW(at->MoveNext(), InvalidObjectException);
}

TEST_F(Clouds, SurviveFilesAndSayWhenTheirEngineIsNotThere) {
  // The process id keeps test runs at the same time from using one file.
  const std::string path = testing::TempDir() + "clouds-" + std::to_string(getpid()) + ".tarsil";
  const Ref<PointCloudInstance> made = newCloud(Transform::Rotation({}, {0, 0, 1}, 1));
  changed([&] {
    made->set_FilterAction(SelectionFilterAction::Isolate);
    // The refused value must leave Isolate in place, which is checked after the file is opened
    // again.
    EXPECT_THROW(made->set_FilterAction(SelectionFilterAction(3)), ArgumentOutOfRangeException);
    EXPECT_FALSE(made->GetSelectionFilter());
    made->SetSelectionFilter(boxFilter({0, 0, 0}, {1, 1, 1}));
  });
  const ElementId id = made->get_Id();
  document->SaveAs(path);
  document->Close();
  // The engine goes before the file is opened, so the name, the colour encoding and the extent
  // below can only come from the file.
  PointCloudEngineRegistry::UnregisterPointCloudEngine("scanner");
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);

  const Ref<PointCloudInstance> cloud = as<PointCloudInstance>(document->get_Element(id));
  const Ref<PointCloudType> type = as<PointCloudType>(document->get_Element(cloud->GetTypeId()));
  EXPECT_EQ(type->get_Name(), String("Cube"));
  EXPECT_EQ(type->get_EngineIdentifier(), String("scanner"));
  EXPECT_EQ(type->get_ColorEncoding(), PointCloudColorEncoding::ABGR);
  EXPECT_TRUE(cloud->GetTransform()->AlmostEqual(Transform::Rotation({}, {0, 0, 1}, 1)));
  EXPECT_EQ(cloud->get_FilterAction(), SelectionFilterAction::Isolate);
  EXPECT_TRUE(cloud->GetSelectionFilter()->TestPoint({1, 1, 1, 0}));
  EXPECT_FALSE(cloud->GetSelectionFilter()->TestPoint({2, 1, 1, 0}));
  // The cloud is turned about the vertical, which changes its reach in x and y but leaves the top
  // at 9.
  EXPECT_NEAR(cloud->get_BoundingBox(nullptr)->get_Max().get_Z(), 9, 1e-9);

  const auto reading = [&] { cloud->GetPoints(filterOf({}), 10); };
  EXPECT_EQ(type->get_FoundStatus(), PointCloudFoundStatus::Unknown);
  EXPECT_EQ(thrownBy<InvalidOperationException>(reading).get_Message(),
            "The point cloud engine \"scanner\" is not there.");
  // An engine that is there but finds no cloud, to tell NotFound from Unknown.
  struct Blind : Scanner {
    Ref<IPointCloudAccess> CreatePointCloudAccess(const String&) override { return nullptr; }
  };
  PointCloudEngineRegistry::RegisterPointCloudEngine("scanner", New<Blind>(), true);
  EXPECT_EQ(type->get_FoundStatus(), PointCloudFoundStatus::NotFound);
  EXPECT_EQ(thrownBy<InvalidOperationException>(reading).get_Message(), "The point cloud \"cube.pts\" was not found.");
  PointCloudEngineRegistry::UnregisterPointCloudEngine("scanner");
  PointCloudEngineRegistry::RegisterPointCloudEngine("scanner", scanner, true);
  // The type finds its cloud again as soon as the engine is back, without the document being
  // opened anew.
  EXPECT_EQ(type->get_FoundStatus(), PointCloudFoundStatus::FoundOK);
  EXPECT_EQ(cloud->GetPoints(filterOf({}), 10)->get_Count(), 10);
}

// --- in views

struct CloudsInViews : Clouds {
  eng::Scene look(ElementId view) { return eng::takeScene(document->native().at<eng::DBView>(view)); }
  ElementId newSection(double at, double depth) {  // looks north
    // The third axis of the box points south and its range runs from -depth to 0, so the view
    // covers y from at to at + depth.
    const eng::geo::BoundedSpace box{{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {0, at, 0}}, {-5, -5, -depth}, {25, 15, 0}};
    return changed([&] { return eng::DBViewSection::create(document->native(), box); });
  }
};

TEST_F(CloudsInViews, ShowWhatTheViewReaches) {
  const Ref<PointCloudInstance> cloud = newCloud();
  // The first section covers y from -5 to 25 and so the whole cube. The second ends at 4.5 and
  // holds the rows 0 to 4, five of 100 points each.
  const ElementId whole = newSection(-5, 30), part = newSection(-0.5, 5);
  EXPECT_EQ(look(whole).dots.size(), 1000U);
  EXPECT_EQ(look(part).dots.size(), 500U) << "it ends behind the fifth row";
  const ElementId plan = changed(
      [&] { return eng::DBViewPlan::create(document->native(), "Scan", level->get_Id(), false); });
  const eng::Scene above = look(plan);
  EXPECT_EQ(above.dots.size(), 500U) << "below 4 feet";
  EXPECT_LT(above.look.min.u, 0) << "a view reaches as far as the cloud";
  EXPECT_GT(above.look.max.v, 9);

  changed([&] {
    // Two points on each axis lie in this box, which makes the 8 that are counted below.
    cloud->SetSelectionFilter(boxFilter({0, 0, 0}, {1, 1, 1}));
    cloud->set_FilterAction(SelectionFilterAction::Highlight);
  });
  // Takes the scene anew on each call, so it sees the filter action that is set at that moment.
  const auto highlighted = [&] {
    return std::ranges::count_if(look(whole).dots, [](const auto& dot) { return dot.color == 0x0080FF; });
  };
  EXPECT_EQ(look(whole).dots.size(), 1000U);
  EXPECT_EQ(highlighted(), 8);
  changed([&] { cloud->set_FilterAction(SelectionFilterAction::Isolate); });
  EXPECT_EQ(look(whole).dots.size(), 8U);
  // What is isolated is shown alone and in its usual colours.
  EXPECT_EQ(highlighted(), 0);

  PointCloudEngineRegistry::UnregisterPointCloudEngine("scanner");
  // A missing engine leaves a view without dots and a line in the journal, but taking the scene
  // does not throw.
  EXPECT_TRUE(look(whole).dots.empty());
  EXPECT_NE(host.journal.back().find("lacks a point cloud"), std::string::npos) << host.journal.back();
  PointCloudEngineRegistry::RegisterPointCloudEngine("scanner", scanner, true);
  scan->read = [](std::span<CloudPoint>) -> int { throw 7; };
  EXPECT_TRUE(look(whole).dots.empty()) << "an add-in never takes the view with it";
}

TEST_F(CloudsInViews, LieBehindWhatStandsBeforeThem) {
  newCloud();
  // The wall stands at y = -2, between the viewer and the cube, and covers it only up to x = 4.5.
  changed([&] { newWall({-3, -2, 0}, {4.5, -2, 0}); });
  const eng::Scene scene = look(newSection(-5, 30));
  constexpr double dots = 150;
  const eng::geo::Image image = eng::paint(eng::draw(scene, dots), dots);
  // Looks up the pixel where a point of the model at y = 0 is painted. Rows of the image count
  // from the top while v grows upwards, so the row is turned round; the mask drops the highest
  // byte, and what remains must be white.
  const auto isPaper = [&](double x, double z) {
    const eng::geo::Vec2 at = scene.look.onPaper(scene.look.see({x, 0, z})) * (12 * dots);
    return (image.pixels[std::size_t(image.height - 1 - int(at.v)) * std::size_t(image.width) + std::size_t(at.u)] &
            0xFFFFFF) == 0xFFFFFF;
  };
  EXPECT_TRUE(isPaper(2, 5)) << "behind the wall";
  // Beside the wall the same height shows a dot, so the white at x = 2 comes from the wall and not
  // from an empty picture.
  EXPECT_FALSE(isPaper(7, 5));
  EXPECT_TRUE(isPaper(7.5, 5.5)) << "between four points";
}

// Scans come with what others have measured, and stand where that stands.
TEST_F(CloudsInViews, StandWhereTheirLinkedModelStands) {
  const std::string path = testing::TempDir() + "scanned-" + std::to_string(getpid()) + ".tarsil";
  const XYZ far(500, 300, 24);  // also within that model
  newCloud(Transform::Translation(far));
  document->SaveAs(path);
  document->Close(false);
  document = newProject();
  // Swaps x and y and adds 1000, so (500, 300, 24) comes to (1300, 500, 24) and the far corner
  // (509, 309, 33) to (1309, 509, 33).
  const eng::geo::Trf turned{{0, 1, 0}, {1, 0, 0}, {0, 0, 1}, {1000, 0, 0}};  // and mirrored
  changed([&] {
    eng::ADocument& model = document->native();
    eng::TxlLinkInstance::create(model, eng::TxlLinkSymbol::create(model, path), turned);
  });
  const ElementId view = changed([&] { return eng::DBView3d::create(document->native(), {1, 1, -1}); });
  const eng::Scene scene = look(view);
  std::filesystem::remove(path);
  ASSERT_EQ(scene.dots.size(), 1000U);
  eng::geo::Outline all;
  for (const auto& dot : scene.dots) all.add(dot.at);
  EXPECT_LT(distance(all.min, {1300, 500, 24}), 1e-3);
  EXPECT_LT(distance(all.max, {1309, 509, 33}), 1e-3);
  // The dots alone would not prove this: they could be in the scene and still lie outside what the
  // view shows.
  const eng::geo::Vec seen = scene.look.see(all.min);
  EXPECT_TRUE(scene.look.min.u < seen.x && seen.x < scene.look.max.u) << "the view reaches that far";
}

// A scan has more points than a picture can show. What shows lies all over it.
TEST_F(CloudsInViews, SpreadOverLargeOnes) {
  const Ref<PointCloudInstance> cloud = newCloud();
  int left = 0;
  // Replaces the cube by points in a row, handed out from x = 8.99999 down to 0, until left is
  // used up.
  scan->read = [&](std::span<CloudPoint> buffer) {
    const int count = std::min(left, int(buffer.size()));
    for (CloudPoint& p : buffer.first(std::size_t(count))) p = CloudPoint(float(--left) / 100'000, 1, 1, 0);
    return count;
  };
  const ElementId view = newSection(-5, 30);
  // Set only now, because each reading uses the points up and the view must find all of them.
  left = 900'000;
  const eng::Scene scene = look(view);
  // Between a tenth and less than a quarter of the points may remain.
  EXPECT_GT(scene.dots.size(), 90'000U);
  EXPECT_LE(scene.dots.size(), 200'000U);
  const auto [least, most] = std::ranges::minmax(scene.dots, {}, [](const auto& dot) { return dot.at.x; });
  // Below 0.01 lie only the last 1000 points, and above 8.99 only the first 999. Stopping after
  // the first 200000 would end near x = 7.
  EXPECT_LT(least.at.x, 0.01);
  EXPECT_GT(most.at.x, 8.99);
}

// Whatever an engine does, its reader gets points that are there or an exception, and the model stays sound.
TEST_F(Clouds, ReadersOutliveWhatEnginesDo) {
  const Ref<PointCloudInstance> cloud = newCloud();
  Ref<PointCloudFilter> filter;
  int calls = 0;
  // Writes one valid point on the first call, then acts while the reading is still going on, and
  // reports no more points on later calls. Without that end an iterating reader would go on
  // asking.
  const auto once = [&](std::span<CloudPoint> buffer, std::function<void()> act) {
    if (calls++) return 0;
    buffer[0] = {1, 1, 1, 0};
    act();
    return 1;
  };
  using Buffer = std::span<CloudPoint>;
  // The expected count is what is left after the reader has sorted out the rest. Of 5 reported
  // points with one written, 1 remains; a point at x = 50 lies outside the filter and is dropped.
  // A full count with nothing written is an error instead. The case that deletes the cloud undoes
  // it at once, since the later cases need it.
  const struct {
    const char* what;
    std::function<int(Buffer)> read;
    const char* message;  // null: no exception
    int points = 0;
  } cases[] = {
      {"throws one of ours", [](Buffer) -> int { throw InvalidOperationException("The laser is off."); },
       "The laser is off."},
      {"throws one of the library's", [](Buffer) -> int { throw std::runtime_error("No light"); }, "No light"},
      {"throws something else", [](Buffer) -> int { throw 7; }, "An exception was thrown in the managed object."},
      {"counts more than there is room for", [](Buffer b) { return int(b.size()) + 1; },
       "The point cloud engine reports 101 points in a buffer for 100."},
      {"counts below zero", [](Buffer) { return -1; }, "The point cloud engine reports -1 points in a buffer for 100."},
      {"counts what it did not write", [](Buffer b) { return int(b.size()); },
       "The point cloud engine counted points that it did not write."},
      {"leaves gaps",
       [&](Buffer b) {
         once(b, [] {});
         return calls == 1 ? 5 : 0;
       },
       nullptr, 1},
      {"gives points that nobody asked for",
       [&](Buffer b) {
         b[1] = {50, 0, 0, 0};
         return once(b, [] {}) * 2;
       },
       nullptr, 1},
      {"frees the caller's filter", [&](Buffer b) { return once(b, [&] { filter->Free(); }); }, nullptr, 1},
      {"closes the document", [&](Buffer b) { return once(b, [&] { document->Close(false); }); },
       "Close is temporarily disabled."},
      {"fails when it is freed",
       [&](Buffer b) {
         scan->onFree = [] { throw 7; };
         return once(b, [] {});
       },
       nullptr, 1},
      {"deletes the cloud",
       [&](Buffer b) {
         return once(b, [&] {
           changed([&] { document->Delete(cloud->GetTypeId()); });
           document->native().undo();
         });
       },
       nullptr, 1},
      {"unregisters itself",
       [&](Buffer b) {
         return once(b, [&] {
           PointCloudEngineRegistry::UnregisterPointCloudEngine("scanner");
           // The engine may be freed only after the reading, which is checked when the case is
           // over.
           EXPECT_EQ(scanner->freed, 0) << "it is still being read";
         });
       },
       nullptr, 1},
  };
  for (const bool iterates : {true, false})
    for (const auto& c : cases) {
      // The counter decides what once() does, so each case must begin at zero.
      calls = 0;
      scan->iterates = iterates;
      scan->read = c.read;
      // Made anew for each case, as one of them frees it.
      filter = boxFilter({0, 0, 0}, {9, 9, 9});
      const auto reading = [&] { return cloud->GetPoints(filter, 100)->get_Count(); };
      if (c.message) EXPECT_EQ(thrownBy<ApplicationException>(reading).get_Message(), c.message) << c.what;
      else EXPECT_EQ(reading(), c.points) << c.what;
      // Holds in both rounds, because the engine asks for an iterator first even when it gets
      // none.
      EXPECT_THROW(scan->lent->TestPoint({}), InvalidObjectException) << "a filter is lent for one call";
      // Otherwise the failing Free of one case would disturb the ones after it.
      scan->onFree = [] {};
      // True only after the case that unregisters the engine. It must have been freed exactly once
      // by now; the count is set back and the engine registered again for what follows.
      if (PointCloudEngineRegistry::GetSupportedEngines().empty()) {
        EXPECT_EQ(std::exchange(scanner->freed, 0), 1);
        PointCloudEngineRegistry::RegisterPointCloudEngine("scanner", scanner, true);
      }
    }
  // A failure in Free is written to the journal and does not spoil the points already read.
  EXPECT_EQ(host.journal.back(),
            "A point cloud engine failed to free an object: An exception was thrown in the managed object.");
}

TEST_F(Clouds, AreNotMadeOfWhatAnEngineCannotTell) {
  const struct {
    std::function<void()> spoil;
    const char* message;
  } cases[] = {
      {[&] { scan->extent = nullptr; }, "The point cloud engine gives no extent."},
      {[&] { scan->unitsToFeet = 0; }, "The point cloud engine gives no valid factor from its units to feet."},
  };
  // Counts the cloud types in the document, to see whether a failed creation left one behind.
  const auto types = [&] {
    int count = 0;
    document->native().elements().each(eng::classOf<PointCloudType::Engine>(), [&](const eng::Element&) { ++count; });
    return count;
  };
  for (const auto& c : cases) {
    // The changes add up: the extent is still null when the factor becomes 0, so the second
    // message also shows that the factor is checked before the extent.
    c.spoil();
    changed([&] { EXPECT_EQ(thrownBy<ApplicationException>([&] { newType(); }).get_Message(), c.message); });
  }
  EXPECT_EQ(types(), 0);
}
