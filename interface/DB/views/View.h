// Views show the model, or a part of it.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class DBView;
class DBView3d;
}
namespace Vantrel::Tarsil::DB {

class View : public Element {
public:
  using Engine = Vantrel::Engine::DBView;
  using Element::Element;
};

class View3D : public View {
public:
  using Engine = Vantrel::Engine::DBView3d;
  using View::View;
};

}  // namespace Vantrel::Tarsil::DB
