// Roofs over a footprint, roofs along a profile, and their types.
#pragma once
#include "interface/DB/hosts/HostObject.h"
#include "runtime/enumerations/Hosts.h"

namespace Vantrel::Engine {
class ProfileRoof;
class Roof;
class RoofAttributesBase;
class RoofBase;
}
namespace Vantrel::Tarsil::DB {

class CurtainGridSet;
class ModelCurve;
class ModelCurveArrArray;
class ModelCurveArray;
class SlabShapeEditor;

class RoofType : public HostObjAttributes {
public:
  using Engine = Vantrel::Engine::RoofAttributesBase;
  using HostObjAttributes::HostObjAttributes;
};

class RoofBase : public HostObject {
public:
  using Engine = Vantrel::Engine::RoofBase;
  using HostObject::HostObject;
  Ref<DB::RoofType> get_RoofType() const;
  void set_RoofType(const Ref<DB::RoofType>& value);
  // How eaves end: upright; or with a first cut, upright or across the slope, as deep as the fascia, and then level.
  EaveCutterType get_EaveCuts() const;
  void set_EaveCuts(EaveCutterType eaveCuts);
  double get_FasciaDepth() const;  // only eaves with two cuts have one
  void set_FasciaDepth(double fasciaDepth);
  Ref<DB::SlabShapeEditor> get_SlabShapeEditor() const;  // null for one that slopes or has round sides
};

// From each line of the footprint a plane may rise. Gables are lines from which none does.
class FootPrintRoof : public RoofBase {
public:
  using Engine = Vantrel::Engine::ProfileRoof;
  using RoofBase::RoofBase;
  Ref<ModelCurveArrArray> GetProfiles() const;   // the loops of its footprint
  Ref<CurtainGridSet> get_CurtainGrids() const;  // one for each of its planes; null: it is no curtain roof
  bool get_DefinesSlope(const Ref<ModelCurve>& pCurve) const;
  void set_DefinesSlope(const Ref<ModelCurve>& pCurve, bool value);
  double get_SlopeAngle(const Ref<ModelCurve>& pCurve) const;  // in radians, from the horizontal
  void set_SlopeAngle(const Ref<ModelCurve>& pCurve, double value);
  double get_Offset(const Ref<ModelCurve>& pCurve) const;  // of the plane, above the roof's base
  void set_Offset(const Ref<ModelCurve>& pCurve, double value);
  // Of lines that were drawn along walls: how far the eave lies beyond, and whether it counts from the wall's core.
  double get_Overhang(const Ref<ModelCurve>& pCurve) const;
  void set_Overhang(const Ref<ModelCurve>& pCurve, double value);
  bool get_ExtendIntoWall(const Ref<ModelCurve>& pCurve) const;
  void set_ExtendIntoWall(const Ref<ModelCurve>& pCurve, bool value);
};

class ExtrusionRoof : public RoofBase {
public:
  using Engine = Vantrel::Engine::Roof;
  using RoofBase::RoofBase;
  Ref<ModelCurveArray> GetProfile() const;
  Ref<CurtainGridSet> get_CurtainGrids() const;
};

}  // namespace Vantrel::Tarsil::DB
