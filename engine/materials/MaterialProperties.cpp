/*
 * Ties the material parameters to the fields of MaterialProperties and keeps the three directions
 * of an isotropic one equal. A setter changes the first direction alone, and regenerate later
 * carries it to the other two through spread. aspectOf sorts parameters into structural and
 * thermal, and take and isLike rely on that split to copy or compare one aspect at a time.
 * Property sets are made and duplicated at the end, under names that are unique in their document.
 */
#include "engine/materials/MaterialProperties.h"
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/document/names.h"
#include "engine/elements/Properties.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// These four parameters carry no direction number. They read and write the fields of the first
// direction, whose numbered parameters exist beside them.
void MaterialProperties::properties(Properties<MaterialProperties>& p) {
  using M = MaterialProperties;
  p.add<&M::getYoungModulus, &M::setYoungModulus>(PHY_MATERIAL_PARAM_YOUNG_MOD);
  p.add<&M::getPoissonModulus, &M::setPoissonModulus>(PHY_MATERIAL_PARAM_POISSON_MOD);
  p.add<&M::getShearModulus, &M::setShearModulus>(PHY_MATERIAL_PARAM_SHEAR_MOD);
  p.add<&M::getThermalExpCoeff, &M::setThermalExpCoeff>(PHY_MATERIAL_PARAM_EXP_COEFF);
}

// --- directions

bool MaterialProperties::isAcross(ElementId parameter) const {
  // The first direction is left out on purpose: it is the one from which spread takes the values,
  // so it has to stay modifiable.
  static constexpr BuiltInParameter across[] = {PHY_MATERIAL_PARAM_YOUNG_MOD2,   PHY_MATERIAL_PARAM_YOUNG_MOD3,
                                                PHY_MATERIAL_PARAM_POISSON_MOD2, PHY_MATERIAL_PARAM_POISSON_MOD3,
                                                PHY_MATERIAL_PARAM_SHEAR_MOD2,   PHY_MATERIAL_PARAM_SHEAR_MOD3,
                                                PHY_MATERIAL_PARAM_EXP_COEFF2,   PHY_MATERIAL_PARAM_EXP_COEFF3};
  // With any other behavior the directions are independent, and the answer is false for every
  // parameter.
  return behavior == MaterialBehaviourType::Isotropic &&
         std::any_of(std::begin(across), std::end(across), [&](BuiltInParameter p) { return parameter == p; });
}

void MaterialProperties::spread() {
  if (behavior != MaterialBehaviourType::Isotropic) return;
  youngModulus2 = youngModulus3 = youngModulus1;
  poissonModulus2 = poissonModulus3 = poissonModulus1;
  shearModulus2 = shearModulus3 = shearModulus1;
  thermalExpCoeff2 = thermalExpCoeff3 = thermalExpCoeff1;
}

// The parameter of the first direction may have been set, which then holds for all.
void MaterialProperties::regenerate(ADocument& document) const {
  // Exact comparison is enough, since spread copies the values without arithmetic.
  const auto even = [](double first, double second, double third) { return first == second && first == third; };
  // With Young moduli of 210, 200 and 200 this edits the element and spread makes them 210 three
  // times. When all are even already, the element is not edited at all.
  if (behavior == MaterialBehaviourType::Isotropic &&
      !(even(youngModulus1, youngModulus2, youngModulus3) && even(poissonModulus1, poissonModulus2, poissonModulus3) &&
        even(shearModulus1, shearModulus2, shearModulus3) &&
        even(thermalExpCoeff1, thermalExpCoeff2, thermalExpCoeff3)))
    document.edit(*this)->spread();
}

// --- aspects

std::optional<MaterialAspect> aspectOf(ElementId parameter) {
  // A parameter that this class has neither as a field nor as a property gets no info, and so no
  // aspect.
  const auto id = BuiltInParameter(parameter.get_IntegerValue());
  const ARuntimeClass& c = classOf<MaterialProperties>();
  const Tarsil::DB::ParameterInfo* info = c.field(id) || c.property(id) ? infoOf(id) : nullptr;
  if (!info || info->group != Tarsil::DB::BuiltInParameterGroup::PG_MATERIALS) return {};
  // Whatever of the group is not of the thermal expansion type counts as structural.
  return info->type == Tarsil::DB::ParameterType::TemperalExp ? MaterialAspect::Thermal : MaterialAspect::Structural;
}

// Fields of the other aspect, and those without one, keep their values.
void MaterialProperties::take(MaterialAspect aspect, const MaterialProperties& from) {
  // The behavior is declared without a parameter, so it is carried over by hand, together with the
  // structural values.
  if (aspect == MaterialAspect::Structural) behavior = from.behavior;
  for (const Field& f : classOf<MaterialProperties>().fields)
    if (aspectOf(f.traits.parameter) == aspect) f.type->set(f.of(*this), f.type->get(f.of(from)));
}
// Splits the fields as take does, and the behavior too, so a change to one of the two belongs in
// the other as well.
bool MaterialProperties::isLike(MaterialAspect aspect, const MaterialProperties& other) const {
  const auto& fields = classOf<MaterialProperties>().fields;
  return (aspect != MaterialAspect::Structural || behavior == other.behavior) &&
         std::all_of(fields.begin(), fields.end(), [&](const Field& f) {
           return aspectOf(f.traits.parameter) != aspect || f.type->equal(f.of(*this), f.of(other));
         });
}

// --- property sets

ElementId PropertySetElement::create(ADocument& document, MaterialAspect aspect) {
  const auto made = document.add<PropertySetElement>();
  made->aspect = aspect;
  made->name = "Property set 1";
  makeNameUnique(*made);
  return made->id();
}

// The name is trimmed before it is compared and assigned: " Steel " becomes "Steel".
ElementId PropertySetElement::duplicate(ADocument& into, const std::string& name) const {
  if (hasProhibitedChars(name)) throw ArgumentException("Name cannot include prohibited characters.", "name");
  // Both ways of copying leave the new id in the map under the id of this set, so what follows
  // need not tell them apart.
  IdMap copies;
  if (&into == &document()) copies[id()] = into.copy({id()})[0];
  else into.copyFrom(document(), {id()}, copies);
  const PropertySetElement& made = into.at<PropertySetElement>(copies[id()]);
  if (!isNameFree(made, trimmed(name))) throw ArgumentException("Name must be unique.", "name");
  assignName(made, trimmed(name));
  return made.id();
}

}  // namespace Vantrel::Engine
