// Why two assemblies are not alike. The class says what differs.
#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine {
// Declared only, so that users of this header need not include the engine's.
struct AssemblyDifference;
struct AssemblyMemberDifference;
}
namespace Vantrel::Tarsil::DB {

class AssemblyMemberDifference;

class AssemblyDifference : public Owning<Vantrel::Engine::AssemblyDifference> {
public:
  using Owning::Owning;
  // Picks the subclass by the kind and gives null for a kind it does not know.
  static Ref<AssemblyDifference> of(const Engine& difference);
};
// Stands for the finding that nothing differs, so a comparison of like assemblies still gives an
// object and not null.
class AssemblyDifferenceNone : public AssemblyDifference {
public:
  using AssemblyDifference::AssemblyDifference;
};
class AssemblyDifferenceConfiguration : public AssemblyDifference {  // the same members stand otherwise
public:
  using AssemblyDifference::AssemblyDifference;
};
class AssemblyDifferenceMemberCount : public AssemblyDifference {
public:
  using AssemblyDifference::AssemblyDifference;
  int get_Count1() const;
  int get_Count2() const;
};
class AssemblyDifferenceNamingCategory : public AssemblyDifference {
public:
  using AssemblyDifference::AssemblyDifference;
  ElementId get_NamingCategoryId1() const;
  ElementId get_NamingCategoryId2() const;
};
// Names the two members and, one level down, how they differ.
class AssemblyDifferenceMemberDifference : public AssemblyDifference {
public:
  using AssemblyDifference::AssemblyDifference;
  ElementId get_MemberId1() const;
  ElementId get_MemberId2() const;
  Ref<AssemblyMemberDifference> get_MemberDifference() const;  // lasts as long as this difference
};

// How two members differ.
class AssemblyMemberDifference : public Object {
  // Points at the whole difference although only its member part is read, since the whole is what
  // an AssemblyDifference owns. Being weak, it does not keep that alive.
  TarsilAPIManagedWeakPointer<const Vantrel::Engine::AssemblyDifference> whole_;
public:
  using Engine = Vantrel::Engine::AssemblyMemberDifference;
  explicit AssemblyMemberDifference(const Vantrel::Engine::AssemblyDifference& whole);
  // Lets go of the pointer only; the difference belongs to the object that gave this one.
  void Dispose() { whole_.Dispose(); }
  const Engine& native() const;
};
class AssemblyMemberDifferentGeometry : public AssemblyMemberDifference {
public:
  using AssemblyMemberDifference::AssemblyMemberDifference;
};
class AssemblyMemberDifferentParameters : public AssemblyMemberDifference {
public:
  using AssemblyMemberDifference::AssemblyMemberDifference;
};
class AssemblyMemberDifferentCategory : public AssemblyMemberDifference {
public:
  using AssemblyMemberDifference::AssemblyMemberDifference;
  // Read from the member part, so these are not the ids of the members themselves, which the whole
  // difference gives.
  ElementId get_CategoryId1() const;
  ElementId get_CategoryId2() const;
};
class AssemblyMemberDifferentType : public AssemblyMemberDifference {
public:
  using AssemblyMemberDifference::AssemblyMemberDifference;
  // As with the categories, the ids come from the member part and not from the whole.
  ElementId get_TypeId1() const;
  ElementId get_TypeId2() const;
};

}  // namespace Vantrel::Tarsil::DB
