/*
 * Checks a project's site and its locations against numbers worked out beforehand: shared
 * coordinates, latitude and longitude, time zones and the times converted with them. The fixture
 * starts a transaction before each test, so the setters can be called at once; a test that rolls
 * back or commits does so itself. Most checks go through the public classes, and a few reach into
 * the engine for what those don't offer. The last test saves, closes and opens the document again
 * to see that all this is kept.
 */
#include "interface/DB/site/SiteLocation.h"
#include "engine/site/GeoSite.h"
#include "engine/site/PropertyLine.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/views/SunAndShadowSettings.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

static constexpr double degree = 3.14159265358979 / 180;

struct SiteOfAProject : TestModel {
  Ref<ProjectLocation> location = document->get_ActiveProjectLocation();
  Ref<SiteLocation> site = document->get_SiteLocation();
  // Made after location and site, and only started in the constructor's body. Tests that don't end
  // it leave that to its destructor.
  Transaction open{document, "Site"};
  SiteOfAProject() { open.Start(); }

  static std::string placeOf(const Ref<SiteLocation>& s) {
    return call([&] { return engine(s).placeName; });
  }
  static std::vector<double> numbers(const Ref<ProjectPosition>& p) {
    return {p->get_EastWest(), p->get_NorthSouth(), p->get_Elevation(), p->get_Angle()};
  }
  // The order is east, north, elevation and angle, as numbers gives them. A failure prints the
  // index of the one that is wrong.
  void expectAt(const XYZ& point, const std::vector<double>& expected, const char* why = "") {
    const auto now = numbers(location->get_ProjectPosition(point));
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(now[i], expected[i], 1e-9) << i << ' ' << why;
  }
  void goTo(const XYZ& point, double ew, double ns, double elevation, double angle) {
    location->set_ProjectPosition(point, New<ProjectPosition>(ew, ns, elevation, angle));
  }
};

TEST_F(SiteOfAProject, PlacesTheModelInSharedCoordinates) {
  // At first the shared coordinates are the model's own.
  expectAt({3, 4, 5}, {3, 4, 5, 0});
  goTo({}, 100, 200, 10, 0.5);
  expectAt({}, {100, 200, 10, 0.5});
  // One foot along the model's x axis, turned by 0.5: the cosine 0.877582562 is added to the east,
  // the sine 0.479425539 to the north.
  expectAt({1, 0, 0}, {100.877582562, 200.479425539, 10, 0.5});
  EXPECT_TRUE(location->GetTransform()
                  ->OfPoint({100.877582561890373, 200.479425538604203, 10})
                  .IsAlmostEqualTo({1, 0, 0}, 1e-9))
      << "from the site to the model";

  goTo({7, -3, 2}, -50, 60, 0, 6);  // any point can be the one that is known
  expectAt({7, -3, 2}, {-50, 60, 0, 6});
  const auto before = numbers(location->get_ProjectPosition({}));
  // The steps of 1e-10 are within the tolerance. The origin is compared exactly, so even a
  // rounding error from setting the same position again would show.
  goTo({7, -3, 2}, -50 + 1e-10, 60, 0, 6 + 1e-10);
  EXPECT_EQ(numbers(location->get_ProjectPosition({})), before) << "that is no change";

  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { location->set_ProjectPosition({}, nullptr); }).get_ParamName(),
            "position");
  // Positions that are too far off are refused, and the next line sees that the refusal left
  // nothing half changed.
  for (const double far : {1e200, 1e10}) EXPECT_THROW(goTo({}, far, 0, 0, 0), ArgumentException) << far;
  EXPECT_EQ(numbers(location->get_ProjectPosition({})), before);
  // Undoes all the moves since the fixture's start, so the shared coordinates are the model's
  // again.
  open.RollBack();
  expectAt({3, 4, 5}, {3, 4, 5, 0});
}

TEST_F(SiteOfAProject, PositionsAreValuesOfTheirOwn) {
  const auto p = New<ProjectPosition>(1, 2, 3, -0.5);
  // A full turn is added: 6.283185307 - 0.5.
  EXPECT_DOUBLE_EQ(p->get_Angle(), 5.78318530717958);
  p->set_Angle(100);
  // 15 full turns are about 94.248, which leaves about 5.752.
  EXPECT_NEAR(p->get_Angle(), 100 - 15 * 6.28318530717958, 1e-12);
  // A refused setter has an empty message and leaves the old value, 1, in place.
  p->set_IsReadOnlyInternal(true);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { p->set_EastWest(4); }).get_Message(), "");
  EXPECT_EQ(p->get_EastWest(), 1);
}

TEST_F(SiteOfAProject, LiesSomewhereOnTheEarth) {
  // The greatest value that is accepted; the next check takes the double nearest to half of pi,
  // which is just beyond it.
  site->set_Latitude(1.570796326794895);
  EXPECT_EQ(thrownBy<ArgumentException>([&] { site->set_Latitude(1.5707963267948966); }).get_Message(),
            "Latitude value out of range (-PI/2, PI/2)\nParameter name: value");
  EXPECT_THROW(site->set_Latitude(std::nan("")), ArgumentException);
  EXPECT_THROW(site->set_Longitude(std::nan("")), ArgumentException);
  EXPECT_THROW(New<ProjectPosition>(1, 2, 3, std::nan("")), ArgumentException);
  // None of the refusals above has touched the latitude.
  EXPECT_EQ(site->get_Latitude(), 1.570796326794895);

  site->set_Latitude(52.5 * degree);
  site->set_Longitude(13.3667 * degree);
  EXPECT_EQ(site->get_TimeZone(), 1);
  EXPECT_EQ(placeOf(site), "Berlin, Germany");
  // About 28.6 degrees west. The value is read back within one turn, and the name of the city goes
  // when the place no longer fits it.
  site->set_Longitude(-0.5);
  EXPECT_DOUBLE_EQ(site->get_Longitude(), 5.78318530717958);
  EXPECT_EQ(placeOf(site), "Another place");
}

// The standard time there, also where the next large city lies across a border.
TEST_F(SiteOfAProject, HasTheTimeOfItsCountry) {
  // Degrees, north and east positive, so Cork at 8.5 west has -8.5. The hours can be compared
  // exactly, since halves have an exact double.
  const struct {
    const char* town;
    double north, east, hours;
  } towns[] = {{"Tianjin", 39.1, 117.2, 8},      {"Jaipur", 26.9, 75.8, 5.5},        {"Pune", 18.5, 73.9, 5.5},
               {"Faisalabad", 31.4, 73.1, 5},    {"Veliky Novgorod", 58.5, 31.3, 3}, {"Saint Cloud", 45.6, -94.2, -6},
               {"Cork", 51.9, -8.5, 0},          {"Luque", -25.3, -57.5, -3},        {"Puerto Aysen", -45.4, -72.7, -3},
               {"Tuktoyaktuk", 69.4, -133.0, -7}};
  for (const auto& t : towns)
    EXPECT_EQ(SunAndShadowSettings::CalculateTimeZone(t.north * degree, t.east * degree), t.hours) << t.town;
}

// A clock that only knows 0 to 24 must not make days of it.
TEST_F(SiteOfAProject, ConvertsTimesWithTheRightDay) {
  const DateTime noon(2024, 3, 1, 12, 0, 0, DateTimeKind::Utc);
  // The order of the cases matters. After -5, the 19 that is read back is given again and must
  // keep meaning -5, not 19 ahead; the same goes for 14 after -10. But 14 after 0 is a new zone,
  // 14 hours ahead, and noon becomes 2 o'clock on the 2nd. 44.5 is brought down to 20.5, which
  // stands for -3.5, so noon becomes half past eight on the 1st.
  const struct {
    double given, read;
    int day, hour;
  } cases[] = {{-5, 19, 1, 7}, {19, 19, 1, 7}, {1, 1, 1, 13},  {13, 13, 2, 1},        {-10, 14, 1, 2},
               {14, 14, 1, 2}, {0, 0, 1, 12},  {14, 14, 2, 2}, {48 - 3.5, 20.5, 1, 8}};
  for (const auto& c : cases) {
    site->set_TimeZone(c.given);
    EXPECT_EQ(site->get_TimeZone(), c.read) << c.given;
    const DateTime here = site->ConvertToProjectTime(noon);
    EXPECT_EQ(here.get_Kind(), DateTimeKind::Unspecified);
    // Day and hour are put in one number, so 7 o'clock on the 1st is 107 and can't pass for 207.
    EXPECT_EQ(here.get_Day() * 100 + here.get_Hour(), c.day * 100 + c.hour) << c.given;
    const DateTime back = site->ConvertFromProjectTime(here);
    EXPECT_EQ(back, noon);
    EXPECT_EQ(back.get_Kind(), DateTimeKind::Utc);
  }
  EXPECT_THROW(site->set_TimeZone(std::nan("")), ArgumentException);
  // A date without a kind is Unspecified, which only the way back accepts; noon is Utc, which it
  // refuses.
  EXPECT_THROW(site->ConvertToProjectTime(DateTime(2024, 3, 1)), ArgumentException);
  EXPECT_THROW(site->ConvertFromProjectTime(noon), ArgumentException);
}

TEST_F(SiteOfAProject, MayHaveSeveralLocations) {
  goTo({}, 100, 200, 10, 0.5);
  EXPECT_EQ(location->get_Name(), String("Internal"));
  const String refusal = "Duplicate location found with this name.\nParameter name: name";
  EXPECT_EQ(String(thrownBy<ArgumentException>([&] { location->Duplicate("INTERNAL"); }).get_Message()), refusal);
  for (const char* blank : {"", "  "}) EXPECT_THROW(location->Duplicate(blank), ArgumentException);
  const Ref<ProjectLocation> other = location->Duplicate(" Internal");
  EXPECT_EQ(other->get_Name(), String(" Internal"));
  // Compared away from the origin, so that the angle counts as well as the place.
  EXPECT_EQ(numbers(other->get_ProjectPosition({1, 0, 0})), numbers(location->get_ProjectPosition({1, 0, 0})));
  EXPECT_EQ(other->get_SiteLocation()->get_Id(), site->get_Id());
  other->set_Name("  North wing ");
  EXPECT_EQ(other->get_Name(), String("North wing"));
  EXPECT_THROW(other->set_Name(" "), ArgumentException);
  // The refused names have left no locations behind: there is the first one and its duplicate.
  EXPECT_EQ(document->get_ProjectLocations()->get_Size(), 2);
  EXPECT_TRUE(document->get_ProjectLocations()->get_IsReadOnly());

  document->set_ActiveProjectLocation(other);
  EXPECT_EQ(document->get_ActiveProjectLocation()->get_Id(), other->get_Id());
  const Ref<Document> elsewhere = newProject();
  // A location of another document is refused, even though it is active there.
  EXPECT_THROW(document->set_ActiveProjectLocation(elsewhere->get_ActiveProjectLocation()), ArgumentException);
  // When the active location is deleted, the remaining one takes its place.
  document->Delete(other);
  EXPECT_EQ(document->get_ActiveProjectLocation()->get_Id(), location->get_Id());
  EXPECT_FALSE(document->Delete(location)) << "the last one stays";
  EXPECT_FALSE(document->Delete(site));
}

TEST_F(SiteOfAProject, BasePointsTellTheirSharedCoordinates) {
  using enum BuiltInParameter;
  std::vector<Ref<BasePoint>> points;
  document->native().elements().each(eng::classOf<BasePoint::Engine>(),
                                     [&](auto& e) { points.push_back(wrap<BasePoint>(&e)); });
  ASSERT_EQ(points.size(), 2u);
  EXPECT_NE(points[0]->get_IsShared(), points[1]->get_IsShared());
  // The bool serves as the index: if the second point is the shared one it gives 1, otherwise 0.
  // The check before makes sure that just one of them is shared.
  const Ref<BasePoint> survey = points[points[1]->get_IsShared()];
  goTo({}, 100, 200, 10, 0);
  // The point moves in the model while the location stays, so its shared coordinates grow by the
  // same amounts: 100 + 5 to the east and 10 + 7 up.
  EXPECT_TRUE(document->Move(survey, {5, 6, 7}));
  EXPECT_EQ(survey->get_Parameter(BASEPOINT_EASTWEST_PARAM)->AsDouble(), 105);
  EXPECT_EQ(survey->get_Parameter(BASEPOINT_ELEVATION_PARAM)->AsDouble(), 17);
  // Setting a coordinate works the other way round: the point stays in the model and the location
  // shifts. At y 6 it shall now read 1006, so the origin comes to 1000.
  EXPECT_TRUE(survey->get_Parameter(BASEPOINT_NORTHSOUTH_PARAM)->Set(1006.0));
  expectAt({}, {100, 1000, 10, 0});
  // The turn goes around the survey point, which keeps its coordinates while the rest of the model
  // swings about it.
  EXPECT_TRUE(survey->get_Parameter(BASEPOINT_ANGLETON_PARAM)->Set(0.25));
  expectAt({5, 6, 7}, {105, 1006, 17, 0.25}, "the point stays where it is");
}

TEST_F(SiteOfAProject, OutlivesItsFile) {
  goTo({}, 100, 200, 10, 0.5);
  site->set_TimeZone(-10);
  const std::vector<eng::geo::Vec> corners{{0, 0, 0}, {40, 0, 0}, {40, 30, 0}, {0, 30, 0}};
  const ElementId land = eng::PropertyLine::create(document->native(), eng::geo::CurveLoop::polygon(corners));
  open.Commit();
  // The process id keeps runs at the same time from writing to one file.
  const std::string path = testing::TempDir() + "site" + std::to_string(getpid()) + ".tarsil";
  EXPECT_TRUE(document->SaveAs(path));
  EXPECT_TRUE(document->Close());
  document = application->OpenDocumentFile(path);
  // Fetched again because the old one belongs to the document that was closed, and expectAt reads
  // this member.
  location = document->get_ActiveProjectLocation();
  expectAt({1, 0, 0}, {100.877582562, 200.479425539, 10, 0.5});
  // The sign of -10 must be kept in the file. Were it read back as 14, the result would be 2
  // o'clock on the 2nd.
  EXPECT_EQ(document->get_SiteLocation()->ConvertToProjectTime(DateTime(2024, 3, 1, 12, 0, 0, DateTimeKind::Utc)),
            DateTime(2024, 3, 1, 2));
  const auto line = as<PropertyLine>(document->get_Element(land));
  ASSERT_TRUE(line);
  // The rectangle of 40 by 30 that was drawn before saving.
  EXPECT_NEAR(line->get_Parameter(BuiltInParameter::PROPERTY_AREA)->AsDouble(), 1200, 1e-9);
  std::filesystem::remove(path);
}
