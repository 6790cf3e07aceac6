// What elements of one kind have in common, the picture that shows it, and the elements that are placed with a
// transform.
#pragma once
#include <cstdint>
#include <vector>
#include "interface/DB/elements/Element.h"
#include "runtime/Object.h"

namespace Vantrel::Engine {
class ElementType;
class InsertableObj;
class Instance;
}
namespace Vantrel::Tarsil::DB {

class Color;
class Transform;

// A picture as plain pixels.
struct Size {
  int Width = 0, Height = 0;
};

class Bitmap : public Object {
  DB::Size size_;
  std::vector<std::uint32_t> pixels_;
public:
  Bitmap(DB::Size size, std::vector<std::uint32_t> pixels) : size_(size), pixels_(std::move(pixels)) {}
  DB::Size get_Size() const { return size_; }
  Ref<DB::Color> GetPixel(int x, int y) const;  // counted from the upper left
};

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

class Instance : public Element {  // placed in the model with a transform
public:
  using Engine = Vantrel::Engine::Instance;
  using Element::Element;
  Ref<Transform> GetTransform() const;
  Ref<Transform> GetTotalTransform() const;  // of what lies within, from its own place to the model
};

}  // namespace Vantrel::Tarsil::DB
