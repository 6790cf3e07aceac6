/*
 * Holds the values that describe sweeps and blends: curve loops, a family type with its placement,
 * and pairs of vertex indices. The setters that check their argument do so inside call and assign
 * last, so a refused value leaves the old one in place.
 */
#include "interface/DB/forms/SweepProfile.h"
#include "engine/families/FamilySymbol.h"
#include "interface/core/Call.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"

namespace Vantrel::Tarsil::DB {

CurveLoopsProfile::CurveLoopsProfile(const Ref<CurveArrArray>& profile) : m_profile(profile) {}
Ref<CurveArrArray> CurveLoopsProfile::get_Profile() const { return m_profile; }
void CurveLoopsProfile::set_Profile(const Ref<CurveArrArray>& profile) { m_profile = profile; }

FamilySymbolProfile::FamilySymbolProfile(const Ref<FamilySymbol>& familySymbol, double xOffset, double yOffset,
                                         double angle, bool isFlipped)
    : m_profile(familySymbol),
      m_xOffset(xOffset),
      m_yOffset(yOffset),
      m_angle(angle),
      m_isFlipped(isFlipped) {}
Ref<FamilySymbol> FamilySymbolProfile::get_Profile() const { return m_profile; }
void FamilySymbolProfile::set_Profile(const Ref<FamilySymbol>& familySymbol) {
  call([&] {
    // Null has to be refused first, because the next check reads the category through this
    // reference.
    if (!familySymbol) throw Exceptions::ArgumentNullException("familySymbol");
    if (!(engine(familySymbol).getCategoryId() == BuiltInCategory::OST_ProfileFamilies))
      throw Exceptions::ArgumentException("The category is not BuiltInCategory::OST_ProfileFamilies", "familySymbol");
    m_profile = familySymbol;
  });
}

static void assign(int& index, int value) {
  // Zero is the lowest index: 0 is stored, while -1 throws before index is touched. The exception
  // names ivalue, the parameter of the public setters that call this.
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
