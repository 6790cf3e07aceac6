#pragma once
#include "engine/core/Element.h"
#include "runtime/Materials.h"

namespace Vantrel::Engine {

using Tarsil::DB::MaterialBehaviourType;

enum class MaterialType { Other = 0, Steel = 1, Concrete = 2, Wood = 3, Generic = 6 };  // decides what users see of it

class MaterialElem : public ElementClass<MaterialElem, Element> {  // what things are made of
public:
  FIELD(std::string, name, {}, {BuiltInParameter::MATERIAL_NAME, Concerns::Nobody});
  FIELD(MaterialType, materialType);

  // How it looks. Colours hold red in the lowest byte, then green and blue; shares go from 0 to 1.
  FIELD(std::uint32_t, color, 0x808080);
  FIELD(std::uint32_t, cutPatternColor);
  FIELD(std::uint32_t, surfacePatternColor);
  FIELD(ElementId, cutPatternId, {}, Link::Names);
  FIELD(ElementId, surfacePatternId, {}, Link::Names);
  FIELD(float, transparency);
  FIELD(float, smoothness);
  FIELD(int, shininess);
  FIELD(bool, glow);

  // How it behaves under load. An isotropic one has the same values in all three directions.
  FIELD(MaterialBehaviourType, behavior);
  FIELD(double, youngModulus1, {}, BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD1);
  FIELD(double, youngModulus2, {}, BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD2);
  FIELD(double, youngModulus3, {}, BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD3);
  FIELD(double, poissonModulus1, {}, BuiltInParameter::PHY_MATERIAL_PARAM_POISSON_MOD1);
  FIELD(double, poissonModulus2, {}, BuiltInParameter::PHY_MATERIAL_PARAM_POISSON_MOD2);
  FIELD(double, poissonModulus3, {}, BuiltInParameter::PHY_MATERIAL_PARAM_POISSON_MOD3);
  FIELD(double, shearModulus1, {}, BuiltInParameter::PHY_MATERIAL_PARAM_SHEAR_MOD1);
  FIELD(double, shearModulus2, {}, BuiltInParameter::PHY_MATERIAL_PARAM_SHEAR_MOD2);
  FIELD(double, shearModulus3, {}, BuiltInParameter::PHY_MATERIAL_PARAM_SHEAR_MOD3);
  FIELD(double, thermalExpCoeff1, {}, BuiltInParameter::PHY_MATERIAL_PARAM_EXP_COEFF1);
  FIELD(double, thermalExpCoeff2, {}, BuiltInParameter::PHY_MATERIAL_PARAM_EXP_COEFF2);
  FIELD(double, thermalExpCoeff3, {}, BuiltInParameter::PHY_MATERIAL_PARAM_EXP_COEFF3);
  FIELD(double, unitWeight, {}, BuiltInParameter::PHY_MATERIAL_PARAM_UNIT_WEIGHT);
  FIELD(double, dampingRatio, {}, BuiltInParameter::PHY_MATERIAL_PARAM_DAMPING_RATIO);

  // Steel and generic
  FIELD(double, minimumYieldStress, {}, BuiltInParameter::PHY_MATERIAL_PARAM_MINIMUM_YIELD_STRESS);
  FIELD(double, minimumTensileStrength, {}, BuiltInParameter::PHY_MATERIAL_PARAM_MINIMUM_TENSILE_STRENGTH);
  FIELD(double, reductionFactor, {}, BuiltInParameter::PHY_MATERIAL_PARAM_REDUCTION_FACTOR);
  // Concrete
  FIELD(double, concreteCompression, {}, BuiltInParameter::PHY_MATERIAL_PARAM_CONCRETE_COMPRESSION);
  FIELD(double, shearStrengthReduction, {}, BuiltInParameter::PHY_MATERIAL_PARAM_SHEAR_STRENGTH_REDUCTION);
  FIELD(bool, lightWeight, {}, BuiltInParameter::PHY_MATERIAL_PARAM_LIGHT_WEIGHT);
  // Wood
  FIELD(double, bending, {}, BuiltInParameter::PHY_MATERIAL_PARAM_BENDING);
  FIELD(double, compressionParallel, {}, BuiltInParameter::PHY_MATERIAL_PARAM_COMPRESSION_PARALLEL);
  FIELD(double, compressionPerpendicular, {}, BuiltInParameter::PHY_MATERIAL_PARAM_COMPRESSION_PERPENDICULAR);
  FIELD(double, shearParallel, {}, BuiltInParameter::PHY_MATERIAL_PARAM_SHEAR_PARALLEL);
  FIELD(double, shearPerpendicular, {}, BuiltInParameter::PHY_MATERIAL_PARAM_SHEAR_PERPENDICULAR);
  FIELD(std::string, species, {}, BuiltInParameter::PHY_MATERIAL_PARAM_SPECIES);
  FIELD(std::string, grade, {}, BuiltInParameter::PHY_MATERIAL_PARAM_GRADE);

  static const MaterialElem* find(const ADocument& document, const std::string& name);
  static void requireNewName(const ADocument& document, const std::string& name);  // free, and fit for a name
  static ElementId create(ADocument& document, const std::string& name, MaterialType type = MaterialType::Generic);
  static ElementId duplicate(const MaterialElem& material, const std::string& name);

  ElementId getCategoryId() const override { return BuiltInCategory::OST_Materials; }
  std::string getName() const override { return name; }
  void setSmoothness(float val);
  void setBehavior(MaterialBehaviourType value);
  void spread();  // of an isotropic one: gives all directions the values of the first
  void regenerate(ADocument& document) const override;
  static void properties(Properties<MaterialElem>& p);
private:
  // Wood has parameters of its own for these; it knows one direction only.
  double getYoungModulus() const { return youngModulus1; }
  void setYoungModulus(double value) { youngModulus1 = value; }
  double getPoissonModulus() const { return poissonModulus1; }
  void setPoissonModulus(double value) { poissonModulus1 = value; }
  double getShearModulus() const { return shearModulus1; }
  void setShearModulus(double value) { shearModulus1 = value; }
  double getThermalExpCoeff() const { return thermalExpCoeff1; }
  void setThermalExpCoeff(double value) { thermalExpCoeff1 = value; }
};

}  // namespace Vantrel::Engine
