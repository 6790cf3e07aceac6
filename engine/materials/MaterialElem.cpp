#include "engine/materials/MaterialElem.h"
#include "engine/core/ADocument.h"
#include "engine/core/names.h"
#include "engine/core/Properties.h"

namespace Vantrel::Engine {

const MaterialElem* MaterialElem::find(const ADocument& document, const std::string& name) {
  const MaterialElem* found = nullptr;
  document.elements().each(classOf<MaterialElem>(), [&](const Element& e) {
    if (!found && e.getName() == name) found = static_cast<const MaterialElem*>(&e);
  });
  return found;
}

void MaterialElem::requireNewName(const ADocument& document, const std::string& name) {
  if (trimmed(name).empty() || hasProhibitedChars(name) || find(document, name)) throw ArgumentException("", "");
}

ElementId MaterialElem::create(ADocument& document, const std::string& name, MaterialType type) {
  requireNewName(document, name);
  const Edit<MaterialElem> made = document.add<MaterialElem>();
  made->name = name;
  made->materialType = type;
  return made->id();
}

ElementId MaterialElem::duplicate(const MaterialElem& material, const std::string& name) {
  ADocument& document = material.document();
  requireNewName(document, name);
  const ElementId made = document.copy({material.id()})[0];
  document.edit(document.at<MaterialElem>(made))->name = name;
  return made;
}

void MaterialElem::setSmoothness(float val) {
  if (!(val >= 0 && val <= 1)) throw ArgumentException("The smoothness must lie between 0 and 1.", "val");
  smoothness = val;
}

void MaterialElem::setBehavior(MaterialBehaviourType value) {
  if (value != MaterialBehaviourType::Isotropic && value != MaterialBehaviourType::Orthotropic)
    throw ArgumentException("", "");
  behavior = value;
  spread();
}

void MaterialElem::properties(Properties<MaterialElem>& p) {
  using enum BuiltInParameter;
  using M = MaterialElem;
  p.add<&M::getYoungModulus, &M::setYoungModulus>(PHY_MATERIAL_PARAM_YOUNG_MOD);
  p.add<&M::getPoissonModulus, &M::setPoissonModulus>(PHY_MATERIAL_PARAM_POISSON_MOD);
  p.add<&M::getShearModulus, &M::setShearModulus>(PHY_MATERIAL_PARAM_SHEAR_MOD);
  p.add<&M::getThermalExpCoeff, &M::setThermalExpCoeff>(PHY_MATERIAL_PARAM_EXP_COEFF);
}

void MaterialElem::spread() {
  if (behavior != MaterialBehaviourType::Isotropic) return;
  youngModulus2 = youngModulus3 = youngModulus1;
  poissonModulus2 = poissonModulus3 = poissonModulus1;
  shearModulus2 = shearModulus3 = shearModulus1;
  thermalExpCoeff2 = thermalExpCoeff3 = thermalExpCoeff1;
}

// A parameter may have been set that belongs to one direction alone.
void MaterialElem::regenerate(ADocument& document) const {
  const auto even = [](double first, double second, double third) { return first == second && first == third; };
  if (behavior == MaterialBehaviourType::Isotropic &&
      !(even(youngModulus1, youngModulus2, youngModulus3) && even(poissonModulus1, poissonModulus2, poissonModulus3) &&
        even(shearModulus1, shearModulus2, shearModulus3) &&
        even(thermalExpCoeff1, thermalExpCoeff2, thermalExpCoeff3)))
    document.edit(*this)->spread();
}

}  // namespace Vantrel::Engine
