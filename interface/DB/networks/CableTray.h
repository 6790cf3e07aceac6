// Cable trays and conduits, their types, and the runs that they make together.
#pragma once
#include "interface/DB/networks/MEPCurve.h"

namespace Vantrel::Engine {
class CableTray;
class CableTrayConduitBase;
class CableTrayConduitRunBase;
class CableTrayRun;
class CableTrayType;
class Conduit;
class ConduitRun;
class ConduitType;
}
namespace Vantrel::Tarsil::DB::Electrical {

class CableTrayType : public MEPCurveType {
public:
  using Engine = Vantrel::Engine::CableTrayType;
  using MEPCurveType::MEPCurveType;
  CableTrayShape get_ShapeType() const;
  bool get_IsWithFitting() const;     // else trays bend by themselves
  double get_BendMultiplier() const;  // the radius of their bends, in widths
  void set_BendMultiplier(double bendMultiplier);
  bool IsValidBendMultiplier(double bendMultiplier) const;
};
class ConduitType : public MEPCurveType {
public:
  using Engine = Vantrel::Engine::ConduitType;
  using MEPCurveType::MEPCurveType;
  bool get_IsWithFitting() const;
};

class CableTrayConduitBase : public MEPCurve {
public:
  using Engine = Vantrel::Engine::CableTrayConduitBase;
  using MEPCurve::MEPCurve;
  ElementId get_RunId() const;  // of all that hangs together with it in one size
  bool IsWithFitting() const;
  static bool IsValidLevelId(const Ref<DB::Document>& document, ElementId levelId);
  static bool IsValidEndPoints(const XYZ& startPoint, const XYZ& endPoint);
};
class CableTray : public CableTrayConduitBase {
public:
  using Engine = Vantrel::Engine::CableTray;
  using CableTrayConduitBase::CableTrayConduitBase;
  double get_RungSpace() const;  // from one rung of a ladder to the next
  void set_RungSpace(double rungSpace);
  CableTrayShape GetShapeType() const;
  bool IsValidRungSpace(double rungSpace) const;
  static bool IsValidCableTrayType(const Ref<DB::Document>& document, ElementId cabletrayType);
  static Ref<CableTray> Create(const Ref<DB::Document>& document, ElementId cabletrayType, const XYZ& startPoint,
                               const XYZ& endPoint, ElementId levelId);
};
class Conduit : public CableTrayConduitBase {
public:
  using Engine = Vantrel::Engine::Conduit;
  using CableTrayConduitBase::CableTrayConduitBase;
  static bool IsValidConduitType(const Ref<DB::Document>& document, ElementId conduitType);
  static Ref<Conduit> Create(const Ref<DB::Document>& document, ElementId conduitType, const XYZ& startPoint,
                             const XYZ& endPoint, ElementId levelId);
};

// What hangs together in one size.
class CableTrayConduitRunBase : public Element {
public:
  using Engine = Vantrel::Engine::CableTrayConduitRunBase;
  using Element::Element;
  double get_Length() const;  // with the fittings
};
class CableTrayRun : public CableTrayConduitRunBase {
public:
  using Engine = Vantrel::Engine::CableTrayRun;
  using CableTrayConduitRunBase::CableTrayConduitRunBase;
};
class ConduitRun : public CableTrayConduitRunBase {
public:
  using Engine = Vantrel::Engine::ConduitRun;
  using CableTrayConduitRunBase::CableTrayConduitRunBase;
};

}  // namespace Vantrel::Tarsil::DB::Electrical
