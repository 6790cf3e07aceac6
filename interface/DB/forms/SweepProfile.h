// What sweeps and blends are described with. Plain values.
#pragma once
#include "runtime/enumerations/Forms.h"
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class CurveArrArray;
class FamilySymbol;

class SweepProfile : public APIObject {};

class CurveLoopsProfile : public SweepProfile {  // closed loops
  Ref<CurveArrArray> m_profile;
public:
  explicit CurveLoopsProfile(const Ref<CurveArrArray>& profile);
  Ref<CurveArrArray> get_Profile() const;
  void set_Profile(const Ref<CurveArrArray>& profile);
};

// A type of a family of profiles. It is flipped and turned first, then moved.
class FamilySymbolProfile : public SweepProfile {
  Ref<FamilySymbol> m_profile;
  double m_xOffset, m_yOffset, m_angle;
  bool m_isFlipped;
public:
  FamilySymbolProfile(const Ref<FamilySymbol>& familySymbol, double xOffset, double yOffset, double angle,
                      bool isFlipped);
  Ref<FamilySymbol> get_Profile() const;
  void set_Profile(const Ref<FamilySymbol>& familySymbol);  // refuses types of other families
  double get_XOffset() const { return m_xOffset; }
  void set_XOffset(double value) { m_xOffset = value; }
  double get_YOffset() const { return m_yOffset; }
  void set_YOffset(double value) { m_yOffset = value; }
  double get_Angle() const { return m_angle; }
  void set_Angle(double value) { m_angle = value; }
  bool get_IsFlipped() const { return m_isFlipped; }
  void set_IsFlipped(bool value) { m_isFlipped = value; }
};

class VertexIndexPair : public Object {  // corners of two profiles that an edge connects
  int m_Top, m_Bottom;
public:
  VertexIndexPair(int iTop, int iBottom) : m_Top(iTop), m_Bottom(iBottom) {}
  int get_Top() const { return m_Top; }
  void set_Top(int ivalue);
  int get_Bottom() const { return m_Bottom; }
  void set_Bottom(int ivalue);
};

}  // namespace Vantrel::Tarsil::DB
