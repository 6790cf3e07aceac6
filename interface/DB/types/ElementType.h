#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"
#include "interface/DB/types/Bitmap.h"

namespace Vantrel::Engine {
class ElementType;
class InsertableObj;
}
namespace Vantrel::Tarsil::DB {

class ElementType : public Element {  // what elements of one kind have in common
public:
  using Engine = Vantrel::Engine::ElementType;
  using Element::Element;
  void set_Name(const String& name) override;
  virtual Ref<Bitmap> GetPreviewImage(DB::Size size) const;  // null: there is nothing to show
  Ref<ElementType> Duplicate(const String& name) const;
  bool IsSimilarType(ElementId typeId) const;  // whether an element of this type could be of that one instead
  std::vector<ElementId> GetSimilarTypes() const;
};

class InsertableObject : public ElementType {  // whose elements are placed one by one
public:
  using Engine = Vantrel::Engine::InsertableObj;
  using ElementType::ElementType;
};

}  // namespace Vantrel::Tarsil::DB
