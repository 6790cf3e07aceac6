#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class Instance;
}
namespace Vantrel::Tarsil::DB {

class Transform;

class Instance : public Element {  // placed in the model with a transform
public:
  using Engine = Vantrel::Engine::Instance;
  using Element::Element;
  Ref<Transform> GetTransform() const;
  Ref<Transform> GetTotalTransform() const;
};

}  // namespace Vantrel::Tarsil::DB
