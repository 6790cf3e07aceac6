/*
 * Turns the engine's account of how two assemblies differ into objects of the public classes. The
 * kind of the difference picks the class, and the same happens one level down for the part that
 * tells how two members differ. The getters then read single fields of the engine's struct. An
 * object for a member difference reaches back into the whole difference it came from, so that one
 * has to be kept as long.
 */
#include "interface/DB/assemblies/AssemblyDifference.h"
#include "engine/assemblies/AssemblyDifference.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using Difference = eng::AssemblyDifference;
using MemberDifference = eng::AssemblyMemberDifference;

Ref<AssemblyDifference> AssemblyDifference::of(const Difference& difference) {
  using enum Difference::Kind;
  switch (difference.kind) {
    case None:
      return copyOut<AssemblyDifferenceNone>(difference);
    case NamingCategory:
      return copyOut<AssemblyDifferenceNamingCategory>(difference);
    case MemberCount:
      return copyOut<AssemblyDifferenceMemberCount>(difference);
    // In this function the name means the enumerator, which using enum brings in and which hides
    // the alias above.
    case MemberDifference:
      return copyOut<AssemblyDifferenceMemberDifference>(difference);
    case Configuration:
      return copyOut<AssemblyDifferenceConfiguration>(difference);
  }
  return nullptr;
}

int AssemblyDifferenceMemberCount::get_Count1() const { return get<&Difference::count1>(this); }
int AssemblyDifferenceMemberCount::get_Count2() const { return get<&Difference::count2>(this); }
// The same id1 and id2 hold categories here and members further down; only the kind tells which,
// so the class has to match it.
ElementId AssemblyDifferenceNamingCategory::get_NamingCategoryId1() const { return get<&Difference::id1>(this); }
ElementId AssemblyDifferenceNamingCategory::get_NamingCategoryId2() const { return get<&Difference::id2>(this); }
ElementId AssemblyDifferenceMemberDifference::get_MemberId1() const { return get<&Difference::id1>(this); }
ElementId AssemblyDifferenceMemberDifference::get_MemberId2() const { return get<&Difference::id2>(this); }
Ref<AssemblyMemberDifference> AssemblyDifferenceMemberDifference::get_MemberDifference() const {
  return call([&]() -> Ref<AssemblyMemberDifference> {
    const Difference& whole = engine(this);
    using enum MemberDifference::Kind;
    switch (whole.member.kind) {
      case Category:
        // The whole is handed over, not its member part, because the new object points weakly at
        // the whole.
        return New<AssemblyMemberDifferentCategory>(whole);
      case Type:
        return New<AssemblyMemberDifferentType>(whole);
      case Parameters:
        return New<AssemblyMemberDifferentParameters>(whole);
      case Geometry:
        return New<AssemblyMemberDifferentGeometry>(whole);
    }
    return nullptr;
  });
}

AssemblyMemberDifference::AssemblyMemberDifference(const Difference& whole) : whole_(&whole) {}
// Looked up through the weak pointer at each call; no reference to the member part is kept.
const MemberDifference& AssemblyMemberDifference::native() const { return whole_.getValidPtr().member; }

ElementId AssemblyMemberDifferentCategory::get_CategoryId1() const { return get<&MemberDifference::id1>(this); }
ElementId AssemblyMemberDifferentCategory::get_CategoryId2() const { return get<&MemberDifference::id2>(this); }
ElementId AssemblyMemberDifferentType::get_TypeId1() const { return get<&MemberDifference::id1>(this); }
ElementId AssemblyMemberDifferentType::get_TypeId2() const { return get<&MemberDifference::id2>(this); }

}  // namespace Vantrel::Tarsil::DB
