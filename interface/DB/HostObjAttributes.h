#pragma once
#include "interface/DB/ElementType.h"

namespace Vantrel::Engine {
class HostObjAttr;
}
namespace Vantrel::Tarsil::DB {

class HostObjAttributes : public ElementType {  // the types of walls and others that are made of layers
public:
  using Engine = Vantrel::Engine::HostObjAttr;
  using ElementType::ElementType;
};

}  // namespace Vantrel::Tarsil::DB
