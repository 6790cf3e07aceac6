// Loads at points, along lines and on areas: free, or on an analytical model, with which they go, turn and grow.
#pragma once
#include "engine/analytical/AnalyticalModel.h"
#include "engine/loads/LoadTypes.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {

class LoadCaseElem;
struct Notes;

struct Components {  // of a force or a moment, in the load's frame
  double x = 0, y = 0, z = 0;
  static constexpr auto members() { return std::tuple(&Components::x, &Components::y, &Components::z); }
  double& at(int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
  geo::Vec vec() const { return {x, y, z}; }
  static Components of(const XYZ& v) { return {v.get_X(), v.get_Y(), v.get_Z()}; }
};

struct LoadHost {  // a part of an analytical model
  ElementId modelId{};
  AnalyticalModel::Part part{};
};

class LoadBase : public ElementClass<LoadBase, Element> {
public:
  FIELD(ElementId, caseId, {}, {Link::Uses, BuiltInParameter::LOAD_CASE_ID});
  FIELD(ElementId, hostId, {}, Link::LiesIn);  // an analytical model; invalid: it stands on its own
  FIELD(int, hostCurve);                       // of that
  FIELD(int, hostEnd, -1);                     // of that curve; -1: all of it
  FIELD(ElementId, planeId, {}, Link::Uses);   // a sketch plane, whose axes may count
  FIELD(bool, isReaction, {}, BuiltInParameter::LOAD_IS_REACTION);
  FIELD(bool, isLocal);  // its components count along its host or its plane, and not along the axes of the model

  const LoadCaseElem* getCase() const;  // null: it was deleted
  std::string getNatureName() const;
  const AnalyticalModel* getHost() const { return document().find<AnalyticalModel>(hostId); }
  bool isEnabled() const;  // its host is
  geo::Frame getFrame() const;
  XYZ toModel(const Components& inFrame) const;
  void put(const LoadHost& host);

  bool canBeMoved() const override { return hostId == ElementId(); }
  std::string getAllText() const;  // the components that are not zero, as people read them
  geo::RepPtr getGeometry() const override;
  void annotate(Notes& notes) const override;
  std::span<const Check> getChecks() const override;
  static void properties(Properties<LoadBase>& p);

  struct Arrow {  // a force there, and a moment
    geo::Vec at, force, moment;
  };
  virtual std::vector<Arrow> getArrows(double /*separation*/) const { return {}; }
  virtual std::vector<geo::Curve> getCurves() const { return {}; }
protected:
  struct Named {
    std::string name;
    Tarsil::DB::UnitType unit;
    double value;
  };
  virtual std::vector<Named> getComponents() const { return {}; }
  std::vector<geo::Curve> getHostCurves() const;
};

class PointLoad : public ElementClass<PointLoad, LoadBase> {
public:
  FIELD(XYZ, point, {}, Placed::Point);  // where it has no host
  FIELD(Components, force);
  FIELD(Components, moment);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_PointLoads; }
  XYZ getPoint() const;
  std::vector<Arrow> getArrows(double separation) const override;
  static void properties(Properties<PointLoad>& p);
protected:
  std::vector<Named> getComponents() const override;
};

class LineLoad : public ElementClass<LineLoad, LoadBase> {
public:
  FIELD(CurvePtr, line);  // where it has no host
  FIELD(Components, force1);
  FIELD(Components, force2);
  FIELD(Components, moment1);
  FIELD(Components, moment2);
  FIELD(bool, isUniform, {}, BuiltInParameter::LOAD_IS_UNIFORM);
  FIELD(bool, isProjected, {}, BuiltInParameter::LOAD_IS_PROJECTED);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_LineLoads; }
  std::vector<geo::Curve> getCurves() const override;
  XYZ getEnd(int end) const;
  double getLength() const;
  const Components& forceAt(int end) const { return end && !isUniform ? force2 : force1; }
  const Components& momentAt(int end) const { return end && !isUniform ? moment2 : moment1; }
  std::vector<Arrow> getArrows(double separation) const override;
  static void properties(Properties<LineLoad>& p);
protected:
  std::vector<Named> getComponents() const override;
};

class AreaLoad : public ElementClass<AreaLoad, LoadBase> {
public:
  struct RefPoint {  // an end of one of its curves, where a force is given
    int curve = 0, end = 0;
    static constexpr auto members() { return std::tuple(&RefPoint::curve, &RefPoint::end); }
  };
  FIELD(Arr<CurvePtr>, outline);  // where it has no host, in the order in which they were given
  FIELD(Arr<RefPoint>, refPoints);
  FIELD(Components, force1);
  FIELD(Components, force2);
  FIELD(Components, force3);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_AreaLoads; }
  std::vector<geo::CurveLoop> getLoops() const;
  std::vector<geo::Curve> getCurves() const override;
  double getArea() const;
  std::optional<geo::Vec> getRefPoint(int number) const;  // none: it has no such one
  geo::Vec forceAt(const geo::Vec& place) const;          // between the points, it changes evenly
  std::vector<Arrow> getArrows(double separation) const override;
  static void properties(Properties<AreaLoad>& p);
protected:
  std::vector<Named> getComponents() const override;
};

}  // namespace Vantrel::Engine
