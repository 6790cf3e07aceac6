/*
 * Checks the sun of a 3D view through the public interface: its height and hours over a known
 * site, the day a moment belongs to, and the frames of studies. The tests share a fixture that
 * supplies the settings and builds UTC dates. Steps within a test depend on their order, since
 * type, start, end and interval are set in turn and later values are judged by earlier ones.
 */
#include "interface/DB/views/SunAndShadowSettings.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct SunSettings : TestModel {
  const Ref<DB::SunAndShadowSettings> sun = first<View3D>()->get_SunAndShadowSettings();
  static DateTime utc(int month, int day, int hour, int minute = 0) {
    return {2011, month, day, hour, minute, 0, DateTimeKind::Utc};
  }
};

TEST_F(SunSettings, FollowTheSunOfTheSite) {
  Transaction t(document, "Sun");
  t.Start();
  // On the equator and the zero meridian, near the equinox, the noon sun stands almost overhead.
  // It comes at about 12:07 UTC, midway between the expected 6:04 and 18:11.
  document->get_SiteLocation()->set_Latitude(0);
  document->get_SiteLocation()->set_Longitude(0);
  sun->set_SunAndShadowType(SunAndShadowType::StillImage);
  EXPECT_THROW(sun->set_SunAndShadowType(SunAndShadowType(4)), ArgumentOutOfRangeException);
  sun->set_StartDateAndTime(utc(3, 20, 12, 7));
  EXPECT_GT(sun->get_Altitude(), 89 * 0.0174533);
  const auto minutes = [](const DateTime& time) { return time.get_Hour() * 60 + time.get_Minute(); };
  EXPECT_NEAR(minutes(sun->GetSunrise(utc(3, 20, 12))), 6 * 60 + 4, 5);
  EXPECT_NEAR(minutes(sun->GetSunset(utc(3, 20, 12))), 18 * 60 + 11, 5);
  // This date names no kind, so it could mean any place. The setter calls its parameter time; the
  // expected name belongs to the conversion.
  EXPECT_EQ(thrownBy<ArgumentException>([&] {
              sun->set_StartDateAndTime({2011, 3, 20, 12});
            }).get_ParamName(),
            "dateTime");
  thrownBy<InvalidOperationException>([&] { sun->set_Azimuth(1); });  // nobody moves the sun
  t.Commit();
}

// Whoever asks for the 21st at midnight, by the clocks of winter or of summer, means the day that begins.
TEST_F(SunSettings, KnowTheDayOfTheSite) {
  struct Case {
    double latitude, longitude;
    int ahead;  // hours of its clocks in summer
  };
  for (const Case& c : {Case{39.74, -104.99, -6}, Case{48.14, 11.58, 2}, Case{-33.87, 151.21, 10}}) {
    changed([&] {
      document->get_SiteLocation()->set_Latitude(c.latitude * 0.0174533);
      document->get_SiteLocation()->set_Longitude(c.longitude * 0.0174533);
    });
    // Only 0 and 23 are tried, the two ends of the local day. With clocks two hours ahead, hour 0
    // is 22:00 UTC on 20 June, and the rise must still fall on the 21st once shifted back.
    for (int hour = 0; hour < 24; hour += 23) {
      const DateTime rise = sun->GetSunrise(utc(6, 21, 0).AddSeconds((hour - c.ahead) * 3600.0));
      EXPECT_EQ(rise.AddSeconds(c.ahead * 3600.0).get_Day(), 21) << c.latitude << ' ' << hour;
    }
  }
}

TEST_F(SunSettings, CountTheFramesOfStudies) {
  Transaction t(document, "Study");
  t.Start();
  sun->set_SunAndShadowType(SunAndShadowType::OneDayStudy);
  sun->set_StartDateAndTime(utc(1, 31, 8));
  sun->set_EndDateAndTime(utc(1, 31, 16));
  EXPECT_EQ(sun->get_NumberOfFrames(), 9);
  sun->set_TimeInterval(SunStudyTimeInterval::Minutes45);
  EXPECT_EQ(sun->get_NumberOfFrames(), 11);
  thrownBy<ArgumentException>([&] { sun->set_TimeInterval(SunStudyTimeInterval::Week); });
  thrownBy<ArgumentException>([&] { sun->set_EndDateAndTime(utc(1, 30, 8)); });
  // Eleven frames leave 1 to 11 valid, so these lie just outside either end or far beyond.
  for (const double frame : {0.0, -1.0, 12.0, 1e200}) EXPECT_FALSE(sun->IsFrameValid(frame));
  thrownBy<ArgumentException>([&] { sun->set_ActiveFrame(12); });

  sun->set_SunAndShadowType(SunAndShadowType::MultiDayStudy);
  sun->set_TimeInterval(SunStudyTimeInterval::Month);
  sun->set_EndDateAndTime(utc(4, 30, 16));
  // 31 January, 28 February, 31 March and 30 April.
  EXPECT_EQ(sun->get_NumberOfFrames(), 4);
  EXPECT_EQ(sun->GetFrameTime(2).get_Day(), 28);  // the last day of February
  t.Commit();
  EXPECT_FALSE(sun->IsLevelValid(sun->get_Id()));
  EXPECT_TRUE(SunAndShadowSettings::GetActiveSunAndShadowSettings(document));
}
