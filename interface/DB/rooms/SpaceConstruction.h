// What the parts of a building are made of, for those who calculate its energy.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/Rooms.h"

namespace Vantrel::Engine {
class ConstructionSetBase;
}
namespace Vantrel::Tarsil::DB {
class Construction;
}
namespace Vantrel::Tarsil::DB::Mechanical {

class MEPBuildingConstructionSet;
class Space;

class MEPBuildingConstruction : public ElementType {  // a construction for each kind of part
public:
  using Engine = Vantrel::Engine::ConstructionSetBase;
  using ElementType::ElementType;
  std::vector<Ref<Construction>> GetConstructions(Analysis::ConstructionType constructionType) const;  // to choose from
  Ref<Construction> GetBuildingConstruction(Analysis::ConstructionType constructionType) const;
  void SetBuildingConstruction(Analysis::ConstructionType constructionType,
                               const Ref<Construction>& buildingConstruction);
};

// The sets of a document, of which each space uses one.
class MEPSpaceConstruction : public Object {
  Ref<const Space> space_;
public:
  explicit MEPSpaceConstruction(Ref<const Space> space);
  Ref<MEPBuildingConstruction> get_CurrentConstruction() const;
  void set_CurrentConstruction(const Ref<MEPBuildingConstruction>& construction);
  Ref<MEPBuildingConstructionSet> get_SpaceConstructions() const;  // read-only
  Ref<MEPBuildingConstruction> NewConstruction(const String& pName);
  Ref<MEPBuildingConstruction> DuplicateConstruction(const Ref<MEPBuildingConstruction>& pCurrentConstruction,
                                                     const String& pName);
  void DeleteConstruction(const Ref<MEPBuildingConstruction>& pCurrentConstruction);  // not that of the project
};

}  // namespace Vantrel::Tarsil::DB::Mechanical
