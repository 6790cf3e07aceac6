// What sweeps and blends are described with. Plain values.
#pragma once
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class CurveArrArray;

class SweepProfile : public APIObject {};

class CurveLoopsProfile : public SweepProfile {  // closed loops
  Ref<CurveArrArray> m_profile;
public:
  explicit CurveLoopsProfile(const Ref<CurveArrArray>& profile);
  Ref<CurveArrArray> get_Profile() const;
  void set_Profile(const Ref<CurveArrArray>& profile);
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
