// Why two assemblies are not alike.
#pragma once
#include "foundation/Ownership.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

class AssemblyInstance;

// The first member that has no equal. Where several things differ, the first of these kinds counts.
struct AssemblyMemberDifference {
  enum class Kind { Category, Type, Parameters, Geometry } kind = Kind::Category;
  Tarsil::DB::ElementId id1{}, id2{};  // of the categories, or of the types
};

struct AssemblyDifference : ReferenceableClass {
  enum class Kind {
    None,
    NamingCategory,
    MemberCount,
    MemberDifference,
    Configuration  // the same members stand otherwise
  };
  Kind kind;
  Tarsil::DB::ElementId id1, id2;  // of the naming categories, or of the members that differ
  int count1, count2;
  AssemblyMemberDifference member;
  AssemblyDifference(Kind k, Tarsil::DB::ElementId a = {}, Tarsil::DB::ElementId b = {}, int countA = 0, int countB = 0,
                     AssemblyMemberDifference m = {})
      : kind(k),
        id1(a),
        id2(b),
        count1(countA),
        count2(countB),
        member(m) {}
};

// They may stand anywhere, and be turned about the vertical. Marks and comments are each one's own.
AssemblyDifference compareAssemblyInstances(const AssemblyInstance& first, const AssemblyInstance& second);

}  // namespace Vantrel::Engine
