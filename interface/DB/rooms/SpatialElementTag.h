// Labels of rooms, spaces and areas. They outlive what they speak of.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class RoomTag;
}
namespace Vantrel::Tarsil::DB {

class SpatialElement;

class SpatialElementTag : public Element {
public:
  using Engine = Vantrel::Engine::RoomTag;
  using Element::Element;
  Ref<DB::SpatialElement> get_SpatialElement() const;  // null: it is gone
  Ref<ElementType> get_SpatialElementTagType() const;
  void set_SpatialElementTagType(const Ref<ElementType>& tagType);
  Ref<DB::View> get_View() const;
  Ref<DB::Location> get_Location() const override;  // a LocationPoint
  bool get_HasLeader() const;
  void set_HasLeader(bool hasLeader);
  void set_Name(const String& name) override;  // refuses: what it says is its room's
};

}  // namespace Vantrel::Tarsil::DB
