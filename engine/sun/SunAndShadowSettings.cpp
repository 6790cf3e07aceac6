/*
 * Says from where light falls on a view: from a lamp at fixed angles, or from the sun at the
 * moment of a frame. getFrameTime counts a frame's steps from the first moment that getSpan gives;
 * sunAt makes angles of that moment and the site's place, and getDirection makes them a vector in
 * the model. The setters that change the frames of a study put the active frame back to 1, and
 * they keep the end from lying before the start and the interval fit for the type.
 */
#include "engine/sun/SunAndShadowSettings.h"
#include <chrono>
#include "engine/categories/Category.h"
#include "engine/datums/Level.h"
#include "engine/document/places.h"
#include "engine/site/GeoLocation.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Vec;

const ATime SunAndShadowSettings::kSummerNoon(Tarsil::DateTime(2012, 6, 21, 12, 0, 0, Tarsil::DateTimeKind::Utc));

ElementId SunAndShadowSettings::create(ADocument& document, ElementId viewId) {
  const auto made = document.add<SunAndShadowSettings>();
  made->viewId = viewId;
  return made->id();
}
const SunAndShadowSettings* SunAndShadowSettings::getActive(const ADocument& document) {
  const SunAndShadowSettings* found = nullptr;
  document.each<SunAndShadowSettings>([&](const SunAndShadowSettings& settings) {
    if (!found && settings.viewId == ElementId()) found = &settings;
  });
  return found;
}
const SunAndShadowSettings* SunAndShadowSettings::of(const Element& view) {
  const auto all = view.document().users<&SunAndShadowSettings::viewId>(view.id());
  return all.empty() ? nullptr : all[0];
}

const GeoSite* SunAndShadowSettings::getSite() const {
  const GeoLocation* here = GeoLocation::getActive(document());
  return here ? document().find<GeoSite>(here->typeId) : nullptr;
}

// --- the light

SunPosition SunAndShadowSettings::positionAt(double frame) const {
  if (type == SunAndShadowType::Lighting) return {lampAzimuth, lampAltitude};
  const GeoSite* site = getSite();
  return sunAt(site ? site->latitude : 0, site ? site->longitude : 0, getFrameTime(frame).seconds);
}
// The number of frames can fall without activeFrame being reset, as when sunriseToSunset is
// switched; the minimum keeps getFrameTime from throwing then.
SunPosition SunAndShadowSettings::getPosition() const { return positionAt(std::min(activeFrame, getTotalFrames())); }

static void requireLamp(const SunAndShadowSettings& settings) {
  if (settings.type != SunAndShadowType::Lighting)
    throw InvalidOperationException("The sun stands where its time says.");
}
void SunAndShadowSettings::setAzimuth(double azimuth) {
  requireLamp(*this);
  lampAzimuth = azimuth;
}
void SunAndShadowSettings::setAltitude(double altitude) {
  requireLamp(*this);
  // Written as a negation so that a NaN is refused, too.
  if (!(altitude >= 0 && altitude <= geo::kPi / 2))
    throw ArgumentOutOfRangeException("altitude", "The light must stand above the horizon.");
  lampAltitude = altitude;
}

// The sun keeps to true north, a lamp may go with the viewer.
Vec SunAndShadowSettings::getDirection(const geo::Frame& view) const {
  const SunPosition light = getPosition();
  const double flat = std::cos(light.altitude), up = std::sin(light.altitude);
  if (type == SunAndShadowType::Lighting && relativeToView) {
    // Looking straight down, -z has no level part, and the millionth of y decides: a view with y =
    // (0, 1, 0) gets (0, 1, 0) as ahead once it is flattened and brought to length 1.
    Vec ahead = -view.z() + view.y * 1e-6;  // one that looks straight down has its north above
    ahead.z = 0;
    ahead = unit(ahead);
    // Ahead turned a quarter clockwise: (0, 1, 0) gives (1, 0, 0), so azimuths grow from ahead
    // towards the right.
    const Vec right{ahead.y, -ahead.x, 0};
    return (ahead * std::cos(light.azimuth) + right * std::sin(light.azimuth)) * flat + Vec{0, 0, up};
  }
  const GeoLocation* here = GeoLocation::getActive(document());
  // In the model, 0 points along y and 90 degrees along x. A lamp that is not relative to the view
  // is turned by the location's angle, too.
  const double turned = light.azimuth + (here ? here->angle : 0);
  return {std::sin(turned) * flat, std::cos(turned) * flat, up};
}

struct Preset {
  const char* name;
  double azimuth, altitude;  // degrees, from where the view looks
};
static constexpr Preset presets[]{{"Sunlight from top left", 250, 45}, {"Sunlight from top right", 110, 45}};

std::string SunAndShadowSettings::getMatchingPreset() const {
  const auto near = [](double a, double degrees) { return std::abs(a - degrees * kDegree) < 1e-6; };
  for (const Preset& p : presets)
    if (type == SunAndShadowType::Lighting && relativeToView && near(lampAzimuth, p.azimuth) &&
        near(lampAltitude, p.altitude))
      return p.name;
  return {};
}

// --- the ground

double SunAndShadowSettings::getGroundPlaneHeight() const {
  const Level* level = document().find<Level>(levelId);
  return elevationOf(level);
}
bool SunAndShadowSettings::isLevelValid(ElementId id) const { return document().find<Level>(id); }
void SunAndShadowSettings::setLevelId(ElementId id) {
  if (!isLevelValid(id)) throw ArgumentException("The id names no level.", "level");
  levelId = id;
}
void SunAndShadowSettings::fitToModel() {
  constexpr double kNone = -1e300;
  // Heights are negated, so the greatest value is the lowest point: an extent that reaches down to
  // -3 gives 3, and the level is sought near -3.
  double deepest = kNone;  // below the zero of heights
  document().overview<Places>().eachBest(
      deepest, [](const geo::Outline& box) { return -box.min.z; },
      [&](ElementId id) {
        const Element* e = document().find(id);
        const auto category = e ? Category::find(document(), e->getCategoryId()) : std::nullopt;
        // Only elements of model categories count; if none of them has an extent, the level stays
        // as it is.
        if (!category || category->getCategoryType() != Tarsil::DB::CategoryKind::Model) return;
        const geo::Extent around = e->getExtent();
        if (!around.isEmpty()) deepest = std::max(deepest, -around.min.z);
      });
  if (const Level* level = deepest > kNone ? findNearestLevel(document(), -deepest) : nullptr) levelId = level->id();
}

// --- studies

static bool isStudy(SunAndShadowType type) {
  return type == SunAndShadowType::OneDayStudy || type == SunAndShadowType::MultiDayStudy;
}

void SunAndShadowSettings::setType(SunAndShadowType to) {
  if (!isMember(to)) throw ArgumentOutOfRangeException("type", "There is no such kind of settings.");
  // Set before the interval is checked, since isTimeIntervalValid goes by the type. Hour fits
  // every type: steps of a month become steps of an hour in a study of one day.
  type = to;
  if (!isTimeIntervalValid(interval)) interval = SunStudyTimeInterval::Hour;
  activeFrame = 1;
}

// An hour is the longest step within a day, and the shortest for several.
bool SunAndShadowSettings::isTimeIntervalValid(SunStudyTimeInterval wanted) const {
  if (!isMember(wanted)) return false;
  // Compares positions in the enumeration, which later() also uses as indices, so their order from
  // short to long matters.
  return type == SunAndShadowType::OneDayStudy
             ? wanted <= SunStudyTimeInterval::Hour
             : type != SunAndShadowType::MultiDayStudy || wanted >= SunStudyTimeInterval::Hour;
}
void SunAndShadowSettings::setTimeInterval(SunStudyTimeInterval to) {
  if (!isTimeIntervalValid(to)) throw ArgumentException("The study cannot have this interval.", "interval");
  interval = to;
  activeFrame = 1;
}

void SunAndShadowSettings::setStart(const ATime& time) {
  start = time;
  // A start moved past the end takes it along, whereas setEnd refuses the reverse.
  if (end.seconds < time.seconds) end = time;
  activeFrame = 1;
}
void SunAndShadowSettings::setEnd(const ATime& time) {
  if (time.seconds < start.seconds) throw ArgumentException("The end lies before the start.", "time");
  end = time;
  activeFrame = 1;
}

static ATime timeOf(std::int64_t seconds) {
  ATime time;
  time.seconds = seconds;
  return time;
}
// Noon of the day that the calendars of the place show then. In summer its clocks may be an hour ahead.
static std::int64_t noonOfDay(const GeoSite& site, std::int64_t seconds) {
  constexpr std::int64_t hour = 3600, day = 24 * hour;
  const std::int64_t there = std::llround(site.timeZone * hour);
  using namespace std::chrono;
  const year_month_day date(floor<days>(sys_seconds{std::chrono::seconds(seconds + there)}));
  const bool isNorthernSummer = date.month() > March && date.month() < November;
  // North of the equator April to October count as summer, elsewhere the other months. With a time
  // zone of 1 and a northern site, 22:30 universal time on 21 June is 00:30 on 22 June there; the
  // result is 10:00 universal time on 22 June, noon by those clocks.
  const std::int64_t ahead = isNorthernSummer == (site.latitude > 0) ? hour : 0;
  // The second remainder keeps this from going negative for times before 1970.
  const std::int64_t local = seconds + there + ahead, sinceMidnight = (local % day + day) % day;
  return seconds - sinceMidnight + day / 2;
}
static Daylight daylight(const SunAndShadowSettings& settings, const ATime& date) {
  const GeoSite* site = settings.getSite();
  return site ? daylightOf(site->latitude, site->longitude, noonOfDay(*site, date.seconds))
              : daylightOf(0, 0, date.seconds);
}
ATime SunAndShadowSettings::getSunrise(const ATime& date) const { return timeOf(daylight(*this, date).sunrise); }
ATime SunAndShadowSettings::getSunset(const ATime& date) const { return timeOf(daylight(*this, date).sunset); }

std::pair<std::int64_t, std::int64_t> SunAndShadowSettings::getSpan() const {
  if (type != SunAndShadowType::OneDayStudy || !sunriseToSunset) return {start.seconds, end.seconds};
  const Daylight day = daylight(*this, start);
  return {day.sunrise, day.sunset};
}

// So many steps later; months are those of the calendar, and their last day stands for one that they lack.
static std::int64_t later(std::int64_t from, SunStudyTimeInterval interval, int steps) {
  static constexpr std::int64_t seconds[]{900, 1800, 2700, 3600, 86400, 7 * 86400};
  if (interval != SunStudyTimeInterval::Month) return from + steps * seconds[int(interval)];
  using namespace std::chrono;
  const sys_seconds time{std::chrono::seconds(from)};
  const auto day = floor<days>(time);
  // Steps count from the first moment, not from the frame before: 31 January gives the last day of
  // February after one month, but 31 March after two. The time of day is added back below.
  year_month_day date = year_month_day(day) + months(steps);
  if (!date.ok()) date = date.year() / date.month() / last;
  return (sys_days(date) + (time - day)).time_since_epoch().count();
}

double SunAndShadowSettings::getTotalFrames() const {
  if (!isStudy(type)) return 1;
  const auto [from, to] = getSpan();
  // For months this is only the length of the first one, so the loops below correct the estimate.
  // From 1 January to 1 March 2011, 59 days by 31 give 1, which is raised to 2: three frames.
  const std::int64_t step = later(from, interval, 1) - from;
  int frames = int(std::min<std::int64_t>((to - from) / step, 1'000'000));
  while (later(from, interval, frames + 1) <= to && frames < 1'000'000) ++frames;  // months differ
  while (frames > 0 && later(from, interval, frames) > to) --frames;
  // Both ends count: 8:00 to 17:30 by the hour makes 9 steps and 10 frames, and an empty span
  // makes one.
  return frames + 1;
}
void SunAndShadowSettings::setActiveFrame(double frame) {
  if (!isFrameValid(frame)) throw ArgumentOutOfRangeException("frame", "There is no such frame.");
  activeFrame = frame;
}
ATime SunAndShadowSettings::getFrameTime(double frame) const {
  if (!isFrameValid(frame)) throw ArgumentOutOfRangeException("frame", "There is no such frame.");
  // A fraction is dropped: frame 2.9 has the moment of frame 2, one step after the first.
  return timeOf(isStudy(type) ? later(getSpan().first, interval, int(frame) - 1) : start.seconds);
}

}  // namespace Vantrel::Engine
