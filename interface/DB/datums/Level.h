#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class Level;
}
namespace Vantrel::Tarsil::DB {

class LevelType;

class Level : public Element {
public:
  using Engine = Vantrel::Engine::Level;
  using Element::Element;
  double get_Elevation() const;
  void set_Elevation(double elevation);
  double get_ProjectElevation() const;       // above the origin of the project
  Ref<DB::LevelType> get_LevelType() const;  // null: it has none
  void set_LevelType(const Ref<DB::LevelType>& value);
  Ref<Reference> get_PlaneReference() const;
};

}  // namespace Vantrel::Tarsil::DB
