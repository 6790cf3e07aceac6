/*
 * Passes the light settings of a view between the interface and the engine's Sun object, with each
 * access run inside call, get or set. Some values are read and written directly as members, while
 * others go through engine setters that may refuse them. Moments turn from DateTime into ATime on
 * the way in and back on the way out. Facts about the place are looked up from the document at
 * each request, so they follow a change of site without any update here.
 */
#include "interface/DB/views/SunAndShadowSettings.h"
#include "engine/site/GeoLocation.h"
#include "engine/sun/SunAndShadowSettings.h"
#include "engine/views/DBView.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using Sun = eng::SunAndShadowSettings;

Ref<SunAndShadowSettings> View::get_SunAndShadowSettings() const {
  return call([&] { return wrap<DB::SunAndShadowSettings>(Sun::of(engine(this))); });
}
// The lambda captures nothing: the document comes in through ARG and reaches it as an engine
// document.
Ref<Element> SunAndShadowSettings::GetActiveSunAndShadowSettings(const Ref<DB::Document>& aDocument) {
  return call([](const eng::ADocument& document) { return wrap<Element>(Sun::getActive(document)); }, ARG(aDocument));
}

// Dates cross to the engine as whole seconds; those that could mean any place are refused before anything happens.

DB::SunAndShadowType SunAndShadowSettings::get_SunAndShadowType() const { return get<&Sun::type>(this); }
// Read from a member but written through setType. A value outside the enumeration, such as 4, ends
// in an ArgumentOutOfRangeException.
void SunAndShadowSettings::set_SunAndShadowType(DB::SunAndShadowType type) { set<&Sun::setType>(this, ARG(type)); }
bool SunAndShadowSettings::get_Visible() const { return get<&Sun::visible>(this); }
void SunAndShadowSettings::set_Visible(bool visibility) { set<&Sun::visible>(this, ARG(visibility)); }
bool SunAndShadowSettings::get_SharesSettings() const { return get<&Sun::sharesSettings>(this); }
void SunAndShadowSettings::set_SharesSettings(bool sharedSetting) {
  set<&Sun::sharesSettings>(this, ARG(sharedSetting));
}
String SunAndShadowSettings::GetMatchingPreset() const { return get<&Sun::getMatchingPreset>(this); }

double SunAndShadowSettings::get_Azimuth() const { return get<&Sun::getAzimuth>(this); }
// Refused with an InvalidOperationException while the light follows the sun, as with StillImage,
// so the type has to be settled before the angle.
void SunAndShadowSettings::set_Azimuth(double azimuth) { set<&Sun::setAzimuth>(this, ARG(azimuth)); }
double SunAndShadowSettings::get_Altitude() const { return get<&Sun::getAltitude>(this); }
void SunAndShadowSettings::set_Altitude(double altitude) { set<&Sun::setAltitude>(this, ARG(altitude)); }
bool SunAndShadowSettings::get_RelativeToView() const { return get<&Sun::relativeToView>(this); }
void SunAndShadowSettings::set_RelativeToView(bool relativeToView) {
  set<&Sun::relativeToView>(this, ARG(relativeToView));
}

bool SunAndShadowSettings::get_UsesGroundPlane() const { return get<&Sun::usesGroundPlane>(this); }
void SunAndShadowSettings::set_UsesGroundPlane(bool groundPlane) { set<&Sun::usesGroundPlane>(this, ARG(groundPlane)); }
ElementId SunAndShadowSettings::get_LevelId() const { return get<&Sun::levelId>(this); }
void SunAndShadowSettings::set_LevelId(ElementId level) { set<&Sun::setLevelId>(this, ARG(level)); }
// Asks without changing anything, so an id can be tried before set_LevelId. The id of another kind
// of element, such as that of these settings, gives false.
bool SunAndShadowSettings::IsLevelValid(ElementId levelId) const {
  return call([&] { return engine(this).isLevelValid(levelId); });
}
double SunAndShadowSettings::get_GroundPlaneHeight() const { return get<&Sun::getGroundPlaneHeight>(this); }
// No ARG follows because the level is found from the model, but the call still goes through set,
// as it changes the settings.
void SunAndShadowSettings::FitToModel() { set<&Sun::fitToModel>(this); }

DateTime SunAndShadowSettings::get_StartDateAndTime() const {
  return call([&] { return DateTime(engine(this).start); });
}
void SunAndShadowSettings::set_StartDateAndTime(const DateTime& time) {
  // ATime(time) is evaluated before write is entered, so a date that it refuses leaves the
  // settings as they were.
  call([&] { requireDone(write<&Sun::setStart>(this, ATime(time))); });
}
DateTime SunAndShadowSettings::get_EndDateAndTime() const {
  return call([&] { return DateTime(engine(this).end); });
}
void SunAndShadowSettings::set_EndDateAndTime(const DateTime& time) {
  // The end is judged against the start already stored: with a start on 31 January, an end on 30
  // January is refused. Moving a study to later dates and moving it to earlier ones may therefore
  // need the two setters in a different order.
  call([&] { requireDone(write<&Sun::setEnd>(this, ATime(time))); });
}
bool SunAndShadowSettings::IsAfterStartDateAndTime(const DateTime& time) const {
  return call([&] { return engine(this).isAfterStart(ATime(time)); });
}
bool SunAndShadowSettings::IsBeforeEndDateAndTime(const DateTime& time) const {
  return call([&] { return engine(this).isBeforeEnd(ATime(time)); });
}
bool SunAndShadowSettings::get_SunriseToSunset() const { return get<&Sun::sunriseToSunset>(this); }
void SunAndShadowSettings::set_SunriseToSunset(bool sunriseToSunset) {
  set<&Sun::sunriseToSunset>(this, ARG(sunriseToSunset));
}
SunStudyTimeInterval SunAndShadowSettings::get_TimeInterval() const { return get<&Sun::interval>(this); }
// What is accepted depends on the type: a one day study refuses Week, while a multi-day study
// takes Month. Set the type first.
void SunAndShadowSettings::set_TimeInterval(SunStudyTimeInterval interval) {
  set<&Sun::setTimeInterval>(this, ARG(interval));
}
bool SunAndShadowSettings::IsTimeIntervalValid(SunStudyTimeInterval interval) const {
  return call([&] { return engine(this).isTimeIntervalValid(interval); });
}
// The first frame counts besides the steps that fit. From 8:00 to 16:00, steps of 45 minutes fit
// ten times into 480 minutes, which makes 11 frames, the last at 15:30.
double SunAndShadowSettings::get_NumberOfFrames() const { return get<&Sun::getTotalFrames>(this); }
double SunAndShadowSettings::get_ActiveFrame() const { return get<&Sun::activeFrame>(this); }
void SunAndShadowSettings::set_ActiveFrame(double frame) { set<&Sun::setActiveFrame>(this, ARG(frame)); }
bool SunAndShadowSettings::IsFrameValid(double frame) const {
  return call([&] { return engine(this).isFrameValid(frame); });
}
DateTime SunAndShadowSettings::get_ActiveFrameTime() const {
  return call([&] { return DateTime(engine(this).getDateAndTime()); });
}
// Steps of a month keep to the length of the month: a study from 31 January 2011 has its frame 2
// on 28 February.
DateTime SunAndShadowSettings::GetFrameTime(double frame) const {
  return call([&] { return DateTime(engine(this).getFrameTime(frame)); });
}
double SunAndShadowSettings::GetFrameAltitude(double frame) const {
  return call([&] { return engine(this).getFrameAltitude(frame); });
}
double SunAndShadowSettings::GetFrameAzimuth(double frame) const {
  return call([&] { return engine(this).getFrameAzimuth(frame); });
}
// The date picks a day by the clocks of the site, not by UTC. Where these are six hours behind,
// 05:00 UTC on 22 June is still 23:00 on the 21st and gives the sunrise of the 21st.
DateTime SunAndShadowSettings::GetSunrise(const DateTime& date) const {
  return call([&] { return DateTime(engine(this).getSunrise(ATime(date))); });
}
DateTime SunAndShadowSettings::GetSunset(const DateTime& date) const {
  return call([&] { return DateTime(engine(this).getSunset(ATime(date))); });
}

// What the site says; 0 where the document has none.
template<auto member> static double ofSite(const SunAndShadowSettings* self) {
  // std::invoke takes a data member as well as a member function, so one helper serves all three
  // getters. A latitude of 0 may also be a real site on the equator.
  const eng::GeoSite* site = engine(self).getSite();
  return site ? std::invoke(member, *site) : 0;
}
double SunAndShadowSettings::get_Latitude() const {
  return call([&] { return ofSite<&eng::GeoSite::latitude>(this); });
}
double SunAndShadowSettings::get_Longitude() const {
  return call([&] { return ofSite<&eng::GeoSite::longitude>(this); });
}
double SunAndShadowSettings::get_TimeZone() const {
  return call([&] { return ofSite<&eng::GeoSite::timeZone>(this); });
}
bool SunAndShadowSettings::get_UsesDST() const {
  // The comma drops the result of engine(this) but still evaluates it, so whatever that call
  // refuses is refused here as in the other getters.
  return call([&] { return engine(this), false; });
}
String SunAndShadowSettings::get_ProjectLocationName() const {
  // The return type is spelled out because both branches give a std::string, which has to become a
  // String.
  return call([&]() -> String {
    const eng::GeoSite* site = engine(this).getSite();
    return site ? site->placeName : std::string();
  });
}
ElementId SunAndShadowSettings::get_ProjectLocationId() const {
  return call([&] {
    // Asks the document for its active location, not the settings for their site, and gives the
    // default ElementId if there is none.
    const auto* here = eng::GeoLocation::getActive(documentOf(this));
    return here ? here->id() : ElementId();
  });
}
double SunAndShadowSettings::CalculateTimeZone(double latitude, double longitude) {
  return call([&] { return eng::calculateTimeZone(latitude, longitude); });
}

}  // namespace Vantrel::Tarsil::DB
