// Where on the earth a project stands, and how it lies in the coordinates of its site.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/DateTime.h"

namespace Vantrel::Engine {
class BasePoint;
class GeoLocation;
class GeoSite;
class PropertyLine;
}
namespace Vantrel::Tarsil::DB {

class SiteLocation : public ElementType {
public:
  using Engine = Vantrel::Engine::GeoSite;
  using ElementType::ElementType;
  // Radians, north and east. A new place brings its time zone along.
  double get_Latitude() const;
  void set_Latitude(double value);
  double get_Longitude() const;
  void set_Longitude(double value);
  double get_TimeZone() const;  // hours that standard time is ahead of UTC, from 0 to 24: in New York 19
  void set_TimeZone(double value);
  DateTime ConvertToProjectTime(const DateTime& inputTime) const;      // from local or universal time
  DateTime ConvertFromProjectTime(const DateTime& projectTime) const;  // to universal time
};

// Where a point of the model lies on the site: feet to the east, to the north and up, and the angle to true north.
class ProjectPosition : public APIObject {
  double ew_, ns_, elevation_, angle_;
public:
  ProjectPosition(double ew, double ns, double elevation, double angle);
  double get_EastWest() const { return ew_; }
  void set_EastWest(double eastWest);
  double get_NorthSouth() const { return ns_; }
  void set_NorthSouth(double northSouth);
  double get_Elevation() const { return elevation_; }
  void set_Elevation(double elevation);
  double get_Angle() const { return angle_; }  // from 0 to a full turn
  void set_Angle(double angle);
};

// One way in which the project can stand on its site. Its transform leads from the site to the model.
class ProjectLocation : public Instance {
public:
  using Engine = Vantrel::Engine::GeoLocation;
  using Instance::Instance;
  Ref<DB::ProjectPosition> get_ProjectPosition(const XYZ& point) const;
  void set_ProjectPosition(const XYZ& point, const Ref<DB::ProjectPosition>& position);  // the model goes there
  Ref<DB::SiteLocation> get_SiteLocation() const;
  String get_Name() const override;
  void set_Name(const String& value) override;
  Ref<ProjectLocation> Duplicate(const String& name) const;
};

class BasePoint : public Element {  // its parameters tell where on the site it lies
public:
  using Engine = Vantrel::Engine::BasePoint;
  using Element::Element;
  bool get_IsShared() const;  // the survey's point, not the project's own
};

class PropertyLine : public Element {  // the line around a piece of land
public:
  using Engine = Vantrel::Engine::PropertyLine;
  using Element::Element;
};

}  // namespace Vantrel::Tarsil::DB
