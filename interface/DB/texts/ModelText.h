// Text as a solid: letters on a building, on a sign.
#pragma once
#include "interface/DB/types/ElementType.h"
#include "runtime/enumerations/Texts.h"

namespace Vantrel::Engine {
class Text3dAttrSymbol;
class Text3dElem;
}
namespace Vantrel::Tarsil::DB {

class FamilyElementVisibility;

class ModelTextType : public ElementType {
public:
  using Engine = Vantrel::Engine::Text3dAttrSymbol;
  using ElementType::ElementType;
};

class ModelText : public Element {
public:
  using Engine = Vantrel::Engine::Text3dElem;
  using Element::Element;
  String get_Text() const;
  void set_Text(const String& value);
  Ref<DB::Location> get_Location() const override;  // a LocationPoint: where the first line stands
  double get_Depth() const;                         // towards the reader; below 0: into what it stands on
  void set_Depth(double depth);
  HorizontalAlign get_HorizontalAlignment() const;
  void set_HorizontalAlignment(HorizontalAlign align);
  Ref<DB::ModelTextType> get_ModelTextType() const;
  void set_ModelTextType(const Ref<DB::ModelTextType>& value);

  // In the document of a family
  Ref<FamilyElementVisibility> GetVisibility() const;  // null in a project
  void SetVisibility(const Ref<FamilyElementVisibility>& visibility);
  Ref<DB::Category> get_Subcategory() const;  // null: it looks as the family does
  void set_Subcategory(const Ref<DB::Category>& subcategory);
};

}  // namespace Vantrel::Tarsil::DB
