// Describes a profile that runs along a wall. It is a copy: nothing changes until it is given to a wall or to a
// structure.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Walls.h"

namespace Vantrel::Engine {
struct WallSweepInfo;
}
namespace Vantrel::Tarsil::DB {

class WallSweepInfo : public Owning<Vantrel::Engine::WallSweepInfo> {
public:
  using Owning::Owning;
  WallSweepInfo(DB::WallSweepType type, bool vertical);
  WallSweepInfo(bool fixed, DB::WallSweepType type);  // fixed: it belongs to a wall type
  DB::WallSweepType get_WallSweepType() const;
  void set_WallSweepType(DB::WallSweepType wallSweepType);
  bool get_IsVertical() const;
  bool get_IsFixed() const;

  // Where it runs: up from the foot or down from the top; an upright one, along the wall from its start.
  double get_Distance() const;
  void set_Distance(double distance);
  DB::DistanceMeasuredFrom get_DistanceMeasuredFrom() const;
  void set_DistanceMeasuredFrom(DB::DistanceMeasuredFrom distanceMeasuredFrom);
  DB::WallSide get_WallSide() const;
  void set_WallSide(DB::WallSide wallSide);
  double get_WallOffset() const;  // out of the wall's face
  void set_WallOffset(double wallOffset);
  double get_DefaultSetback() const;  // from the ends of the wall, and from what cuts the profile
  void set_DefaultSetback(double defaultSetback);

  ElementId get_ProfileId() const;
  void set_ProfileId(ElementId profileId);
  bool get_IsProfileFlipped() const;
  void set_IsProfileFlipped(bool isProfileFlipped);
  ElementId get_MaterialId() const;
  void set_MaterialId(ElementId materialId);
  bool get_IsCutByInserts() const;
  void set_IsCutByInserts(bool isCutByInserts);
  bool get_CutsWall() const;
  void set_CutsWall(bool cutsWall);
  int get_Id() const;  // names it among those of a structure
  void set_Id(int id);

  bool IsEqual(const Ref<WallSweepInfo>& toCompare) const;
};

}  // namespace Vantrel::Tarsil::DB
