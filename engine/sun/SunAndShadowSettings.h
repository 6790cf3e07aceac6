// From where the light falls in views: the sun at a moment, in the frames of a study, or a lamp at a fixed angle.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/vec.h"
#include "engine/sun/sun.h"
#include "runtime/DateTime.h"
#include "runtime/enumerations/Views.h"

namespace Vantrel::Engine {

class GeoSite;
using Tarsil::ATime, Tarsil::DB::SunAndShadowType, Tarsil::DB::SunStudyTimeInterval;

// Each view has its own; that of the document has no view.
class SunAndShadowSettings : public ElementClass<SunAndShadowSettings, Element> {
public:
  FIELD(ElementId, viewId, {}, Link::DiesWith);
  FIELD(SunAndShadowType, type, SunAndShadowType::Lighting, Concerns::Nobody);
  FIELD(ATime, start, kSummerNoon, Concerns::Nobody);
  FIELD(ATime, end, kSummerNoon, Concerns::Nobody);
  FIELD(SunStudyTimeInterval, interval, SunStudyTimeInterval::Hour, Concerns::Nobody);
  FIELD(double, activeFrame, 1, Concerns::Nobody);
  FIELD(bool, sunriseToSunset, {}, Concerns::Nobody);  // the study of a day begins and ends with it
  FIELD(bool, visible, true, Concerns::Nobody);        // the sun casts shadows
  FIELD(bool, sharesSettings, {}, Concerns::Nobody);   // the view takes those of the document
  // Of a lamp, in radians: from north over east, and above the horizon. Relative: north is where the view looks.
  FIELD(double, lampAzimuth, 250 * kDegree, Concerns::Nobody);
  FIELD(double, lampAltitude, 45 * kDegree, Concerns::Nobody);
  FIELD(bool, relativeToView, true, Concerns::Nobody);
  FIELD(bool, usesGroundPlane, true, Concerns::Nobody);  // shadows fall on the ground, too: on the element's level

  static ElementId create(ADocument& document, ElementId viewId);
  static const SunAndShadowSettings* getActive(const ADocument& document);  // those of no view
  static const SunAndShadowSettings* of(const Element& view);               // null: it has none

  // Azimuth and altitude as they are now: of the sun, or of the lamp. Only a lamp can be moved.
  SunPosition getPosition() const;
  double getAzimuth() const { return getPosition().azimuth; }
  double getAltitude() const { return getPosition().altitude; }
  void setAzimuth(double azimuth);
  void setAltitude(double altitude);
  geo::Vec getDirection(const geo::Frame& view) const;  // in the model, towards the light
  double getGroundPlaneHeight() const;
  std::string getMatchingPreset() const;  // the name of the usual light that it gives; empty: it is none of them
  void fitToModel();                      // the ground is the level on which the model stands

  // --- a study is made of frames, from 1 on; every other kind has one

  void setType(SunAndShadowType to);
  void setStart(const ATime& time);
  void setEnd(const ATime& time);
  bool isTimeIntervalValid(SunStudyTimeInterval wanted) const;
  void setTimeInterval(SunStudyTimeInterval to);
  double getTotalFrames() const;
  bool isFrameValid(double frame) const { return frame >= 1 && frame <= getTotalFrames(); }
  void setActiveFrame(double frame);
  ATime getDateAndTime() const { return getFrameTime(activeFrame); }
  ATime getFrameTime(double frame) const;
  double getFrameAzimuth(double frame) const { return positionAt(frame).azimuth; }
  double getFrameAltitude(double frame) const { return positionAt(frame).altitude; }
  ATime getSunrise(const ATime& date) const;
  ATime getSunset(const ATime& date) const;
  bool isAfterStart(const ATime& time) const { return time.seconds > start.seconds; }
  bool isBeforeEnd(const ATime& time) const { return time.seconds < end.seconds; }
  bool isLevelValid(ElementId id) const;
  void setLevelId(ElementId id);

  const GeoSite* getSite() const;  // null: the document stands nowhere
private:
  static constexpr double kDegree = 0.017453292519943295;
  static const ATime kSummerNoon;
  SunPosition positionAt(double frame) const;
  std::pair<std::int64_t, std::int64_t> getSpan() const;  // of a study
};

}  // namespace Vantrel::Engine
