// Profiles along edges of floors and roofs. Gutters and fascias stand in DB::Architecture.
#pragma once
#include "interface/DB/hosts/HostObject.h"

namespace Vantrel::Engine {
class EdgeSlabAttr;
class SweepHost;
class SweepHostAttr;
}
namespace Vantrel::Tarsil::DB {

class Curve;

class HostedSweepType : public HostObjAttributes {
public:
  using Engine = Vantrel::Engine::SweepHostAttr;
  using HostObjAttributes::HostObjAttributes;
};

class SlabEdgeType : public HostedSweepType {
public:
  using Engine = Vantrel::Engine::EdgeSlabAttr;
  using HostedSweepType::HostedSweepType;
};

// Runs along edges, its segments, from which its profile hangs, or on which it stands when it is flipped. One whose
// edge goes comes back with that; the sweep goes with its last host.
class HostedSweep : public HostObject {
public:
  using Engine = Vantrel::Engine::SweepHost;
  using HostObject::HostObject;
  double get_Length() const;
  double get_HorizontalOffset() const;  // out of the host
  void set_HorizontalOffset(double value);
  double get_VerticalOffset() const;
  void set_VerticalOffset(double value);
  double get_Angle() const;  // of the profile, about the edge
  void set_Angle(double value);
  bool get_HorizontalFlipped() const;
  void HorizontalFlip();
  bool get_VerticalFlipped() const;
  void VerticalFlip();

  Ref<DB::Curve> get_ReferenceCurve(const Ref<Reference>& targetRef) const;  // null: no segment runs there now
  void AddSegment(const Ref<Reference>& targetRef);
  void RemoveSegment(const Ref<Reference>& targetRef);  // refuses the last one
  // How far a segment reaches beyond the start (0) or the end (1) of its edge, where no other one joins it.
  bool SetEndPointParameter(const Ref<Reference>& targetRef, int endIdx, double param);
  double GetEndPointParameter(const Ref<Reference>& targetRef, int endIdx) const;
};

class SlabEdge : public HostedSweep {  // along an edge of a floor
public:
  using HostedSweep::HostedSweep;
  Ref<DB::SlabEdgeType> get_SlabEdgeType() const;
  void set_SlabEdgeType(const Ref<DB::SlabEdgeType>& slabEdgeType);
};

}  // namespace Vantrel::Tarsil::DB
