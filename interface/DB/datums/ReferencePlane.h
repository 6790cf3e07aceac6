#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class RefPlane;
}
namespace Vantrel::Tarsil::DB {

class Plane;

class ReferencePlane : public Element {  // a plane to work on, drawn as a line between its two ends
public:
  using Engine = Vantrel::Engine::RefPlane;
  using Element::Element;
  void set_Name(const String& name) override;
  // A new end must leave the plane upright as it is: it turns about its second direction only.
  XYZ get_BubbleEnd() const;
  void set_BubbleEnd(const XYZ& bubbleEnd);
  XYZ get_FreeEnd() const;
  void set_FreeEnd(const XYZ& freeEnd);
  XYZ get_Direction() const;
  void set_Direction(const XYZ& direction);
  XYZ get_Normal() const;
  Ref<DB::Plane> get_Plane() const;  // a copy
  Ref<DB::Reference> get_Reference() const;
  void Flip();  // lets it face the other way
};

}  // namespace Vantrel::Tarsil::DB
