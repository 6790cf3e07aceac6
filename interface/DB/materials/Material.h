// What things are made of: how it looks and, by its kind, how it behaves under load. Each material is shown as one of
// the five kinds.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Materials.h"

namespace Vantrel::Engine {
class MaterialElem;
}
namespace Vantrel::Tarsil::Utility {
class Asset;
}
namespace Vantrel::Tarsil::DB {

class Color;
class FillPatternElement;

class Material : public Element {
public:
  using Engine = Vantrel::Engine::MaterialElem;
  using Element::Element;
  static ElementId Create(const Ref<DB::Document>& document, const String& name);  // a generic one
  virtual Ref<Material> Duplicate(const String& name) const;

  Ref<DB::Color> get_Color() const;  // read-only
  void set_Color(const Ref<DB::Color>& color);
  Ref<FillPatternElement> get_CutPattern() const;  // null: none
  void set_CutPattern(const Ref<FillPatternElement>& pattern);
  Ref<FillPatternElement> get_SurfacePattern() const;
  void set_SurfacePattern(const Ref<FillPatternElement>& pattern);
  Ref<DB::Color> get_CutPatternColor() const;
  void set_CutPatternColor(const Ref<DB::Color>& color);
  Ref<DB::Color> get_SurfacePatternColor() const;
  void set_SurfacePatternColor(const Ref<DB::Color>& color);
  int get_Transparency() const;  // in percent
  void set_Transparency(int transparency);
  int get_Smoothness() const;  // in percent
  void set_Smoothness(int smoothness);
  float GetSmoothness() const;  // the same, from 0 to 1
  void SetSmoothness(float val);
  int get_Shininess() const;
  void set_Shininess(int shininess);
  Ref<Utility::Asset> get_RenderAppearance() const;  // null: it has none
  void set_RenderAppearance(const Ref<Utility::Asset>& renderAppearance);
  bool get_Glow() const;
  void set_Glow(bool glow);

  // Each aspect of how it behaves is its own, or comes from a property set (invalid: its own). What comes from there
  // can only be changed there.
  ElementId GetMaterialAspectPropertySet(MaterialAspect aspect) const;
  void SetMaterialAspectByPropertySet(MaterialAspect aspect, ElementId propertySetId);
  void SetMaterialAspectIndependent(MaterialAspect aspect);  // it keeps the values
  void ClearMaterialAspect(MaterialAspect aspect);
};

class MaterialOther : public Material {
public:
  using Material::Material;
};

// What steel, concrete and generic materials have in common. Isotropic ones take their X values for all directions, and
// refuse others.
// Stresses and moduli are in the units of the model, in which a pascal is 0.3048.
class MaterialUnderLoad : public Material {
public:
  using Material::Material;
  MaterialBehaviourType get_Behavior() const;
  void set_Behavior(MaterialBehaviourType behavior);
  double get_YoungModulusX() const;
  void set_YoungModulusX(double value);
  double get_YoungModulusY() const;
  void set_YoungModulusY(double value);
  double get_YoungModulusZ() const;
  void set_YoungModulusZ(double value);
  double get_PoissonModulusX() const;
  void set_PoissonModulusX(double value);
  double get_PoissonModulusY() const;
  void set_PoissonModulusY(double value);
  double get_PoissonModulusZ() const;
  void set_PoissonModulusZ(double value);
  double get_ShearModulusX() const;
  void set_ShearModulusX(double value);
  double get_ShearModulusY() const;
  void set_ShearModulusY(double value);
  double get_ShearModulusZ() const;
  void set_ShearModulusZ(double value);
  double get_ThermalExpansionCoefficientX() const;
  void set_ThermalExpansionCoefficientX(double value);
  double get_ThermalExpansionCoefficientY() const;
  void set_ThermalExpansionCoefficientY(double value);
  double get_ThermalExpansionCoefficientZ() const;
  void set_ThermalExpansionCoefficientZ(double value);
  double get_UnitWeight() const;
  void set_UnitWeight(double value);
  double get_DampingRatio() const;
  void set_DampingRatio(double value);
};

class MaterialGeneric : public MaterialUnderLoad {
public:
  using MaterialUnderLoad::MaterialUnderLoad;
  double get_MinimumYieldStress() const;
  void set_MinimumYieldStress(double value);
  double get_ReductionFactor() const;
  void set_ReductionFactor(double value);
};

class MaterialSteel : public MaterialUnderLoad {
public:
  using MaterialUnderLoad::MaterialUnderLoad;
  double get_MinimumYieldStress() const;
  void set_MinimumYieldStress(double value);
  double get_MinimumTensileStrength() const;
  void set_MinimumTensileStrength(double value);
  double get_ReductionFactor() const;
  void set_ReductionFactor(double value);
};

class MaterialConcrete : public MaterialUnderLoad {
public:
  using MaterialUnderLoad::MaterialUnderLoad;
  double get_ConcreteCompression() const;
  void set_ConcreteCompression(double value);
  bool get_LightWeight() const;
  void set_LightWeight(bool lightWeight);
  double get_ShearStrengthReduction() const;
  void set_ShearStrengthReduction(double value);  // only of lightweight concrete
};

class MaterialWood : public Material {
public:
  using Material::Material;
  double get_YoungModulus() const;
  void set_YoungModulus(double value);
  double get_PoissonModulus() const;
  void set_PoissonModulus(double value);
  double get_ShearModulus() const;
  void set_ShearModulus(double value);
  double get_ThermalExpansionCoefficient() const;
  void set_ThermalExpansionCoefficient(double value);
  double get_UnitWeight() const;
  void set_UnitWeight(double value);
  double get_Bending() const;
  void set_Bending(double value);
  double get_CompressionParallel() const;
  void set_CompressionParallel(double value);
  double get_CompressionPerpendicular() const;
  void set_CompressionPerpendicular(double value);
  double get_ShearParallel() const;
  void set_ShearParallel(double value);
  double get_ShearPerpendicular() const;
  void set_ShearPerpendicular(double value);
  String get_Species() const;
  void set_Species(const String& species);
  String get_Grade() const;
  void set_Grade(const String& grade);
};

}  // namespace Vantrel::Tarsil::DB
