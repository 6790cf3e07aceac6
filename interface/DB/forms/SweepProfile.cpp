#include "interface/DB/forms/SweepProfile.h"
#include "interface/core/Call.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

CurveLoopsProfile::CurveLoopsProfile(const Ref<CurveArrArray>& profile) : m_profile(profile) {}
Ref<CurveArrArray> CurveLoopsProfile::get_Profile() const { return m_profile; }
void CurveLoopsProfile::set_Profile(const Ref<CurveArrArray>& profile) { m_profile = profile; }

static void assign(int& index, int value) {
  if (value < 0) throw Exceptions::ArgumentException("Index Number must be zero or positive number", "ivalue");
  index = value;
}
void VertexIndexPair::set_Top(int ivalue) {
  call([&] { assign(m_Top, ivalue); });
}
void VertexIndexPair::set_Bottom(int ivalue) {
  call([&] { assign(m_Bottom, ivalue); });
}

}  // namespace Vantrel::Tarsil::DB
