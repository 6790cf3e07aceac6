// Elements that are handled as one, and can be placed again.
#pragma once
#include "interface/DB/types/ElementType.h"

namespace Vantrel::Engine {
class ElementGroup;
class ElementGroupType;
}
namespace Vantrel::Tarsil::DB {

class ElementArray;
class GroupSet;
class GroupType;

class Group : public Element {
public:
  using Engine = Vantrel::Engine::ElementGroup;
  using Element::Element;
  virtual Ref<DB::GroupType> get_GroupType() const;
  virtual void set_GroupType(const Ref<DB::GroupType>& value);  // its members become those of the type
  Ref<DB::Location> get_Location() const override;
  Ref<ElementArray> get_Members() const;
  Ref<ElementSet> Ungroup();  // gives the former members
};

class GroupType : public ElementType {
public:
  using Engine = Vantrel::Engine::ElementGroupType;
  using ElementType::ElementType;
  Ref<GroupSet> get_Groups() const;
};

}  // namespace Vantrel::Tarsil::DB
