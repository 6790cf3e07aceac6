// What things are made of: looks and physical values.
#pragma once
#include "engine/materials/MaterialProperties.h"

namespace Vantrel::Engine {

// Decides what users see of it. Files may hold kinds that have no name here.
enum class MaterialType { Other = 0, Steel = 1, Concrete = 2, Wood = 3, OtherStructural = 4, Generic = 6 };

class MaterialElem : public ElementClass<MaterialElem, MaterialProperties> {  // what things are made of
public:
  FIELD(std::string, name, {}, {BuiltInParameter::MATERIAL_NAME, Concerns::Nobody});
  FIELD(MaterialType, materialType);

  // How it looks. Colours hold red in the lowest byte, then green and blue; shares go from 0 to 1.
  FIELD(std::uint32_t, color, 0x808080);
  FIELD(std::uint32_t, cutPatternColor);
  FIELD(std::uint32_t, surfacePatternColor);
  FIELD(ElementId, cutPatternId, {}, Link::Needs);
  FIELD(ElementId, surfacePatternId, {}, Link::Needs);
  FIELD(float, transparency);
  FIELD(float, smoothness);
  FIELD(int, shininess);
  FIELD(bool, glow);
  FIELD(std::string, renderingAsset, {}, Concerns::Nobody);  // its name in the catalogue; empty: it has none

  // The property sets from which it takes an aspect. Invalid: that is its own.
  FIELD(ElementId, structuralSetId, {}, Link::Uses);
  FIELD(ElementId, thermalSetId, {}, Link::Uses);

  static const MaterialElem* find(const ADocument& document, const std::string& name);
  static void requireNewName(const ADocument& document, const std::string& name);  // free, and fit for a name
  static ElementId create(ADocument& document, const std::string& name, MaterialType type = MaterialType::Generic);
  static ElementId duplicate(const MaterialElem& material, const std::string& name);

  ElementId getCategoryId() const override { return BuiltInCategory::OST_Materials; }
  std::string getName() const override { return name; }
  void setSmoothness(float val);
  void setBehavior(MaterialBehaviourType value);
  void regenerate(ADocument& document) const override;

  ElementId getPropertySetId(MaterialAspect aspect) const;
  void setAspect(MaterialAspect aspect, ElementId propertySetId);  // invalid: it keeps the values for itself
  void clearAspect(MaterialAspect aspect);                         // as those of a new material
  bool isParameterModifiable(ElementId id) const override;
  bool canBeValueOf(ElementId, Tarsil::DB::ParameterType type) const override {
    return type == Tarsil::DB::ParameterType::Material;
  }
};

}  // namespace Vantrel::Engine
