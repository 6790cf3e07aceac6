// From where the light falls in a view: the sun at a moment, in the frames of a study, or a lamp at a fixed angle.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/DateTime.h"
#include "runtime/enumerations/Views.h"

namespace Vantrel::Engine {
class SunAndShadowSettings;
}
namespace Vantrel::Tarsil::DB {

class SunAndShadowSettings : public Element {
public:
  using Engine = Vantrel::Engine::SunAndShadowSettings;
  using Element::Element;
  static Ref<Element> GetActiveSunAndShadowSettings(const Ref<DB::Document>& aDocument);  // those of no single view

  DB::SunAndShadowType get_SunAndShadowType() const;
  void set_SunAndShadowType(DB::SunAndShadowType type);
  bool get_Visible() const;  // whether there are shadows
  void set_Visible(bool visibility);
  bool get_SharesSettings() const;  // the view takes those of the document
  void set_SharesSettings(bool sharedSetting);
  String GetMatchingPreset() const;  // empty: it is none of the usual lights

  // Where the light stands, in radians: from north over east, and above the horizon. Only a lamp can be moved; north
  // may be where the view looks.
  double get_Azimuth() const;
  void set_Azimuth(double azimuth);
  double get_Altitude() const;
  void set_Altitude(double altitude);
  bool get_RelativeToView() const;
  void set_RelativeToView(bool relativeToView);

  // The ground on which shadows fall
  bool get_UsesGroundPlane() const;
  void set_UsesGroundPlane(bool groundPlane);
  ElementId get_LevelId() const;
  void set_LevelId(ElementId level);
  bool IsLevelValid(ElementId levelId) const;
  double get_GroundPlaneHeight() const;
  void FitToModel();  // takes the level on which the model stands

  // Times, and the frames of a study from 1 on
  DateTime get_StartDateAndTime() const;
  void set_StartDateAndTime(const DateTime& time);
  DateTime get_EndDateAndTime() const;
  void set_EndDateAndTime(const DateTime& time);
  bool IsAfterStartDateAndTime(const DateTime& time) const;
  bool IsBeforeEndDateAndTime(const DateTime& time) const;
  bool get_SunriseToSunset() const;
  void set_SunriseToSunset(bool sunriseToSunset);
  SunStudyTimeInterval get_TimeInterval() const;
  void set_TimeInterval(SunStudyTimeInterval interval);
  bool IsTimeIntervalValid(SunStudyTimeInterval interval) const;
  double get_NumberOfFrames() const;
  double get_ActiveFrame() const;
  void set_ActiveFrame(double frame);
  bool IsFrameValid(double frame) const;
  DateTime get_ActiveFrameTime() const;
  DateTime GetFrameTime(double frame) const;
  double GetFrameAltitude(double frame) const;
  double GetFrameAzimuth(double frame) const;
  DateTime GetSunrise(const DateTime& date) const;
  DateTime GetSunset(const DateTime& date) const;

  // The place on the earth
  double get_Latitude() const;
  double get_Longitude() const;
  double get_TimeZone() const;
  bool get_UsesDST() const;  // sites keep their standard time all year
  String get_ProjectLocationName() const;
  ElementId get_ProjectLocationId() const;
  static double CalculateTimeZone(double latitude, double longitude);
};

}  // namespace Vantrel::Tarsil::DB
