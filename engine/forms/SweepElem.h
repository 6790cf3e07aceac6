// Forms that follow a path, along which profiles stand.
#pragma once
#include "engine/forms/ExtrusionElem.h"
#include "engine/solids/make.h"
#include "runtime/enumerations/Forms.h"

namespace Vantrel::Engine {

class SketchBase;
using Tarsil::DB::ProfilePlaneLocation;

// A profile that a family of profiles gives. It is turned before it is moved.
struct SymbolProfile {
  int number = 0;  // among the profiles of its form
  ElementId symbolId{};
  double xOffset = 0, yOffset = 0, angle = 0;
  bool isFlipped = false;  // left and right change places
  static constexpr auto members() {
    return std::tuple(&SymbolProfile::number, &SymbolProfile::symbolId, &SymbolProfile::xOffset,
                      &SymbolProfile::yOffset, &SymbolProfile::angle, &SymbolProfile::isFlipped);
  }
};

class PathForm : public ElementClass<PathForm, GenSweep> {
public:
  static constexpr int kPath = 2;  // its number among the sketches; those of the profiles come before
  // Where the profiles stand, and the way on which the path passes them there. They go along when the path changes.
  FIELD(Arr<XYZ>, places, {}, Placed::Point);
  FIELD(Arr<XYZ>, ways, {}, Placed::Direction);

  FIELD(Arr<SymbolProfile>, symbolProfiles, {}, Link::Uses);  // all others are drawn

  const SketchBase& getPath() const;  // a sketch, or a path in space
  // Draws a profile that is given in x and y, as seen by who walks along the path: x to the right, y upwards from the
  // path's plane. The path is there already.
  void drawProfile(std::span<const geo::CurveLoop> loops, int number) const;
  void takeProfile(const SymbolProfile& profile) const;
  const SymbolProfile* findSymbolProfile(int number) const;  // null: it is drawn
  std::vector<geo::CurveLoop> getProfile(int number) const;
  void regenerate(ADocument& document) const override;
protected:
  struct Station {
    geo::Vec at, way;
  };
  virtual std::vector<Station> getStations() const { return {}; }
  geo::Trf placeOf(const Station& s) const;  // of a profile that is given in x and y
  geo::CurveLoop getRoute() const;           // throws when it is not one row
};

class SweepElem : public ElementClass<SweepElem, PathForm> {
public:
  FIELD(int, pathTag);  // of the path's curve on which the profile stands
  FIELD(ProfilePlaneLocation, location);
  FIELD(bool, isTrajSegmented, false, BuiltInParameter::SWEEP_TRAJ_SEGMENTED);  // bends become chords,
  // each of which turns by no more than this. 0: they stay as they are.
  FIELD(double, maxSegmentAngle, 2 * geo::kPi, BuiltInParameter::SWEEP_MAX_SEG_ANGLE);
protected:
  std::vector<Station> getStations() const override;
  Solids makeSolids() const override;
private:
  struct Way {
    geo::CurveLoop path;
    geo::Attachment profile;
  };
  Way getWay() const;
};

class SweptBlendElem : public ElementClass<SweptBlendElem, PathForm> {  // from one profile to another, along a curve
public:
  FIELD(Arr<VertexConnection>, connections);
  geo::CurveLoop getLoop(int number) const;  // throws when that profile is not one loop
  std::vector<VertexConnection> getConnections() const;
protected:
  std::vector<Station> getStations() const override;
  Solids makeSolids() const override;
};

}  // namespace Vantrel::Engine
