/*
 * Lets callers read and change where a project stands: its site on the earth, the locations on
 * that site, and which of them is active. Getters read the engine's objects directly. Setters
 * check the value first, and those for latitude, longitude and position then compare it with what
 * is there, so that a value that changes nothing leaves the document alone. A ProjectPosition is a
 * value outside the document, which takes effect only when it is handed to set_ProjectPosition.
 * Times are converted with the time zone that the site holds.
 */
#include "interface/DB/site/SiteLocation.h"
#include "engine/document/findNamed.h"
#include "engine/document/names.h"
#include "engine/families/Family.h"
#include "engine/site/BasePoint.h"
#include "engine/site/cycles.h"
#include "engine/site/PropertyLine.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "runtime/inSentences.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// Places what a site or a location holds anew.
template<class P, class F> static void place(const P* self, F operation) {
  // The element is opened for editing inside the attempt, so that the whole operation succeeds or
  // fails as one.
  const Outcome outcome = attempt(documentOf(self), [&] { operation(*edit(self)); });
  // A failed regeneration has an exception of its own that tells the reasons; the other outcomes
  // are left to requireDone.
  if (outcome == Outcome::NotRenewed)
    throw RegenerationFailedException(inSentences("Regeneration failed", outcome.why), FunctionId::ofMember());
  requireDone(outcome, "");
}

// --- SiteLocation

// Of what is no number, nothing would be set, or 0.
static double requireNumber(double value, const char* what, const char* argument) {
  if (!isDoubleParameterValid(value))
    throw ArgumentException(std::string("The ") + what + " must be a number.", argument, FunctionId::ofMember());
  return value;
}

static bool isChanged(double from, double to) {  // not by what rounding does
  // The tolerance grows with the values: near 1 a step of 1e-10 is none, one of 1e-8 is. From 0 to
  // 0 is no change, while a step away from 0 counts however small it is.
  return std::abs(to - from) > std::abs(std::max(from, to)) * 1e-9;
}

double SiteLocation::get_Latitude() const { return get<&eng::GeoSite::latitude>(this); }
void SiteLocation::set_Latitude(double value) {
  // A little less than half of pi, so that the double nearest to the pole itself is already
  // refused.
  constexpr double kPole = 1.570796326794895;
  call([&] {
    // Put as a negation because NaN fails both comparisons and so is refused too.
    if (!(value <= kPole && value >= -kPole))
      throw ArgumentException("Latitude value out of range (-PI/2, PI/2)", "value");
    if (isChanged(engine(this).latitude, value))
      place(this, [&](eng::GeoSite& site) { site.setPlace(value, site.longitude); });
  });
}
double SiteLocation::get_Longitude() const { return get<&eng::GeoSite::longitude>(this); }
void SiteLocation::set_Longitude(double value) {
  call([&] {
    // Brought into one turn before it is compared: -0.5 becomes about 5.783, and a value that is a
    // full turn away from the present one changes nothing.
    const double east = eng::putInRange(requireNumber(value, "longitude", "value"), eng::kTurn);
    if (isChanged(engine(this).longitude, east))
      place(this, [&](eng::GeoSite& site) { site.setPlace(site.latitude, east); });
  });
}
double SiteLocation::get_TimeZone() const { return get<&eng::GeoSite::getTimeZone>(this); }
void SiteLocation::set_TimeZone(double value) {
  call([&] { edit(this)->setTimeZone(requireNumber(value, "time zone", "value")); });
}

constexpr double kHour = 3600;
DateTime SiteLocation::ConvertToProjectTime(const DateTime& inputTime) const {
  return call([&] {
    // Without a kind it is not known from where the hours count, so there is no way to universal
    // time.
    if (inputTime.get_Kind() == DateTimeKind::Unspecified)
      throw ArgumentException("The kind must be Local or Utc.", "inputTime");
    // Takes the field and not get_TimeZone, which reads from 0 to 24. With -5, noon becomes 7
    // o'clock of the same day; with the 19 that is read, it would be 7 o'clock of the next.
    const DateTime here = inputTime.ToUniversalTime().AddSeconds(engine(this).timeZone * kHour);
    // Made anew from the ticks to drop the kind, since the project's time is neither local nor
    // universal.
    return DateTime(here.get_Ticks());
  });
}
DateTime SiteLocation::ConvertFromProjectTime(const DateTime& projectTime) const {
  return call([&] {
    // The reverse of ConvertToProjectTime takes just the kind that one returns, so a universal
    // time can't be shifted by mistake.
    if (projectTime.get_Kind() != DateTimeKind::Unspecified)
      throw ArgumentException("The kind must be Unspecified.", "projectTime");
    return DateTime(projectTime.AddSeconds(-engine(this).timeZone * kHour).get_Ticks(), DateTimeKind::Utc);
  });
}

// --- ProjectPosition

ProjectPosition::ProjectPosition(double ew, double ns, double elevation, double angle)
    : ew_(ew),
      ns_(ns),
      elevation_(elevation),
      angle_(eng::putInRange(requireNumber(angle, "angle", "angle"), eng::kTurn)) {}

// The default for the place is taken in the setter that calls, so the exception names that setter.
// Each setter calls this first, so a refused value leaves the position as it was.
static void requireWritable(const ProjectPosition* position, SourceLocation at = SourceLocation::current()) {
  if (position->get_IsReadOnly()) throw InvalidOperationException("", at);
}
void ProjectPosition::set_EastWest(double eastWest) {
  requireWritable(this);
  ew_ = eastWest;
}
void ProjectPosition::set_NorthSouth(double northSouth) {
  requireWritable(this);
  ns_ = northSouth;
}
void ProjectPosition::set_Elevation(double elevation) {
  requireWritable(this);
  elevation_ = elevation;
}
void ProjectPosition::set_Angle(double angle) {
  requireWritable(this);
  // Kept within one turn as in the constructor: 100 loses 15 turns and becomes about 5.752.
  angle_ = eng::putInRange(requireNumber(angle, "angle", "value"), eng::kTurn);
}

// --- ProjectLocation

Ref<DB::ProjectPosition> ProjectLocation::get_ProjectPosition(const XYZ& point) const {
  return call(
      [&](const XYZ& at) {
        const eng::SharedPosition p = engine(this).getPosition(eng::geo::toVec(at));
        // A new value each time: changing it does not move the project.
        return New<DB::ProjectPosition>(p.at.x, p.at.y, p.at.z, p.angle);
      },
      ARG(point));
}
void ProjectLocation::set_ProjectPosition(const XYZ& point, const Ref<DB::ProjectPosition>& position) {
  call([&] {
    if (point.IsNull() || !position) throw ArgumentNullException("position");
    const eng::geo::Vec at = eng::geo::toVec(point);
    const eng::SharedPosition now = engine(this).getPosition(at);
    eng::SharedPosition wanted{{position->get_EastWest(), position->get_NorthSouth(), position->get_Elevation()},
                               position->get_Angle()};
    const bool moves = !near(now.at, wanted.at, eng::geo::kEqual);
    const bool turns = std::abs(wanted.angle - now.angle) > eng::geo::kEqual;
    // What differs by no more than the tolerance keeps its present value. So a mere turn doesn't
    // shift the place by a rounding error, nor a mere move the angle, and if neither differs the
    // document is not touched.
    if (!moves) wanted.at = now.at;
    if (!turns) wanted.angle = now.angle;
    if (moves || turns) place(this, [&](eng::GeoLocation& location) { location.setPosition(at, wanted); });
  });
}

Ref<DB::SiteLocation> ProjectLocation::get_SiteLocation() const {
  return ref<DB::SiteLocation, &eng::GeoLocation::typeId>(this);
}

// Whatever else a name holds, it is not blank.
static void requireName(const std::string& name, const char* argName) {
  if (eng::trimmed(name).empty()) throw ArgumentException("Invalid String!", argName, FunctionId::ofMember());
}
String ProjectLocation::get_Name() const { return get<&eng::GeoLocation::name>(this); }
void ProjectLocation::set_Name(const String& value) {
  call([&] {
    const std::string& name = value;
    requireName(name, "value");
    // The name is stored without the blanks around it: "  North wing " becomes "North wing".
    if (name != engine(this).name) edit(this)->name = eng::trimmed(name);
  });
}
Ref<ProjectLocation> ProjectLocation::Duplicate(const String& name) const {
  return call([&] {
    const std::string& given = name;
    requireName(given, "name");
    // Letters' case makes no difference here: beside "Internal", "INTERNAL" is refused. Blanks do,
    // so " Internal" is a new name, and it is passed on as given.
    if (eng::findNamed(documentOf(this), eng::classOf<eng::GeoLocation>(), given, true))
      throw ArgumentException("Duplicate location found with this name.", "name");
    return create<ProjectLocation>(documentOf(this), "",
                                   [&](eng::ADocument&) { return engine(this).duplicate(given); });
  });
}

bool BasePoint::get_IsShared() const { return get<&eng::BasePoint::shared>(this); }

// --- those of a document

Ref<ProjectLocationSet> Document::get_ProjectLocations() const {
  return call([&] {
    const auto all = collect<ProjectLocationSet, ProjectLocation>(engine(this));
    // In a family the caller may change the set; in a project it stays read-only.
    if (eng::getOwnerFamily(engine(this))) all->set_IsReadOnlyInternal(false);
    return all;
  });
}
Ref<ProjectLocation> Document::get_ActiveProjectLocation() const {
  return call([&] { return wrap<ProjectLocation>(eng::GeoLocation::getActive(engine(this))); });
}
void Document::set_ActiveProjectLocation(const Ref<ProjectLocation>& projectLocation) {
  call([&] {
    // Asked before the argument is looked at, so a family refuses whatever it is given.
    if (eng::getOwnerFamily(engine(this))) throw InvalidOperationException("Can only be set with project documents.");
    call(
        this,
        [&](const eng::GeoLocation& location) { change(engine(this), [&] { eng::GeoLocation::setActive(location); }); },
        ARG(projectLocation));
  });
}
Ref<DB::SiteLocation> Document::get_SiteLocation() const {
  return call([&] {
    const eng::GeoLocation* active = eng::GeoLocation::getActive(engine(this));
    // The site is the type of the active location. Without an active location there is none, and
    // null is returned.
    return active ? wrap<DB::SiteLocation>(engine(this).find(active->typeId)) : nullptr;
  });
}

}  // namespace Vantrel::Tarsil::DB
