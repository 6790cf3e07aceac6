// Elements made of layers that carry others, such as walls, and their types.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Walls.h"
#include "runtime/Object.h"

namespace Vantrel::Engine {
class HostObj;
class HostObjAttr;
}
namespace Vantrel::Tarsil::DB {

class CompoundStructure;
class Reference;

// The parameter HOST_AREA_COMPUTED is the area of its outer or upper side, without what is open there. How much there
// is of each material, Element::GetMaterialArea and GetMaterialVolume tell.
class HostObject : public Element {
public:
  using Engine = Vantrel::Engine::HostObj;
  using Element::Element;
  // Doors, windows and the like; when asked for, openings, what cuts it from another wall, curtain walls, shared parts.
  std::vector<ElementId> FindInserts(bool addRectOpenings, bool includeShadows, bool includeEmbeddedWalls,
                                     bool includeSharedEmbeddedInserts) const;
};

class HostObjAttributes : public ElementType {  // the types of walls and others that are made of layers
public:
  using Engine = Vantrel::Engine::HostObjAttr;
  using ElementType::ElementType;
  Ref<CompoundStructure> GetCompoundStructure() const;  // a copy; null when it has no layers
  void SetCompoundStructure(const Ref<CompoundStructure>& compoundStructure);
};

class HostObjectUtils : public Object {
  HostObjectUtils() = delete;
public:
  static std::vector<Ref<Reference>> GetTopFaces(const Ref<HostObject>& hostObject);
  static std::vector<Ref<Reference>> GetBottomFaces(const Ref<HostObject>& hostObject);
  static std::vector<Ref<Reference>> GetSideFaces(const Ref<HostObject>& hostObject, ShellLayerType side);
};

}  // namespace Vantrel::Tarsil::DB
