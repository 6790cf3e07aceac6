// How a material behaves. A material keeps that for itself, or takes an aspect of it from a property set, which several
// may share.
#pragma once
#include <optional>
#include "engine/elements/Element.h"
#include "runtime/enumerations/Materials.h"

namespace Vantrel::Engine {

using Tarsil::DB::MaterialAspect, Tarsil::DB::MaterialBehaviourType;

class MaterialProperties : public ElementClass<MaterialProperties, Element> {
public:
  // An isotropic one has the same values in all three directions.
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

  void regenerate(ADocument& document) const override;
  void spread();  // of an isotropic one: gives all directions the values of the first
  void take(MaterialAspect aspect, const MaterialProperties& from);
  bool isLike(MaterialAspect aspect, const MaterialProperties& other) const;
  static void properties(Properties<MaterialProperties>& p);
protected:
  bool isAcross(ElementId parameter) const;  // of an isotropic one, which follows from the first direction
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

// Which aspect of a material a parameter belongs to. None: it says how the material looks, or what it is.
std::optional<MaterialAspect> aspectOf(ElementId parameter);

class PropertySetElement : public ElementClass<PropertySetElement, MaterialProperties> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::PROPERTY_SET_NAME, Concerns::Nobody});
  FIELD(MaterialAspect, aspect);
  FIELD(std::string, subclass, {}, {BuiltInParameter::PHY_MATERIAL_PARAM_SUBCLASS, Concerns::Nobody});
  FIELD(std::string, description, {}, {BuiltInParameter::PROPERTY_SET_DESCRIPTION, Concerns::Nobody});
  std::string getName() const override { return name; }
  bool isParameterModifiable(ElementId id) const override { return !isAcross(id); }

  static ElementId create(ADocument& document, MaterialAspect aspect);
  ElementId duplicate(ADocument& into, const std::string& name) const;
};

}  // namespace Vantrel::Engine
