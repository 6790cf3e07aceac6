// Strip foundations under walls, and their types.
#pragma once
#include "interface/DB/hosts/HostObject.h"

namespace Vantrel::Engine {
// Declared by name alone, which is enough for the Engine aliases below; code that reaches into the
// engine's objects includes engine/footings/ContFooting.h as well, as ContFooting.cpp does.
class ContFooting;
class ContFootingType;
}
namespace Vantrel::Tarsil::DB {

class ContFootingType : public HostObjAttributes {
public:
  using Engine = Vantrel::Engine::ContFootingType;
  using HostObjAttributes::HostObjAttributes;
};

class ContFooting : public HostObject {
public:
  using Engine = Vantrel::Engine::ContFooting;
  using HostObject::HostObject;
  Ref<ContFootingType> get_FootingType() const;
  void set_FootingType(const Ref<ContFootingType>& footingType);
};

}  // namespace Vantrel::Tarsil::DB
