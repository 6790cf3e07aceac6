#pragma once
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class HostObjAttr;
}
namespace Vantrel::Tarsil::DB {

class CompoundStructure;

class HostObjAttributes : public ElementType {  // the types of walls and others that are made of layers
public:
  using Engine = Vantrel::Engine::HostObjAttr;
  using ElementType::ElementType;
  Ref<CompoundStructure> GetCompoundStructure() const;  // a copy; null when it has no layers
  void SetCompoundStructure(const Ref<CompoundStructure>& compoundStructure);
};

}  // namespace Vantrel::Tarsil::DB
