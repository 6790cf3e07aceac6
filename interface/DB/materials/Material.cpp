#include "interface/DB/materials/Material.h"
#include <cmath>
#include "engine/materials/MaterialElem.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/patterns/PatternElements.h"
#include "engine/units/values.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/patterns/FillPattern.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil {

Ref<Object> Material_MaterialElem_CustomCreator(const AObject& element) {
  using enum eng::MaterialType;
  switch (static_cast<const eng::MaterialElem&>(element).materialType) {
    case Other:
    case OtherStructural:
      return makeWrapper<DB::MaterialOther>(element);
    case Steel:
      return makeWrapper<DB::MaterialSteel>(element);
    case Concrete:
      return makeWrapper<DB::MaterialConcrete>(element);
    case Wood:
      return makeWrapper<DB::MaterialWood>(element);
    case Generic:
      return makeWrapper<DB::MaterialGeneric>(element);
  }
  return makeWrapper<DB::Material>(element);  // a file may hold other kinds; one of them must not spoil every list
}

}  // namespace Vantrel::Tarsil

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using enum BuiltInParameter;

ElementId Material::Create(const Ref<DB::Document>& document, const String& name) {
  return call(
      [](eng::ADocument& in, const std::string& given) {
        ElementId made;
        change(in, "", [&] { made = eng::MaterialElem::create(in, given); });
        return made;
      },
      ARG(document), ARG(name));
}
Ref<Material> Material::Duplicate(const String& name) const {
  return call(
      [&](const std::string& given) {
        if (typeid(*this) == typeid(Material)) throw InternalException("Duplicate must be overridden");
        return create<Material>(documentOf(this), "",
                                [&](eng::ADocument&) { return eng::MaterialElem::duplicate(engine(this), given); });
      },
      ARG(name));
}

// --- how it looks

Ref<DB::Color> Material::get_Color() const {
  return call([&] {
    const auto color = New<DB::Color>(engine(this).color);
    color->set_IsReadOnlyInternal(true);
    return color;
  });
}
void Material::set_Color(const Ref<DB::Color>& color) {
  call([&](const Ref<DB::Color>& given) { edit(this)->color = given->getAColor(); }, ARG(color));
}
static void setPattern(const Material* material, ElementId eng::MaterialElem::*field,
                       const Ref<FillPatternElement>& pattern, const FunctionId& at = {}) {
  call(
      [&] {
        requireIn(documentOf(material), pattern, ManagedToNativeParameter("pattern", at));
        (*edit(material)).*field = pattern ? pattern->get_Id() : ElementId();
      },
      at);
}
Ref<FillPatternElement> Material::get_CutPattern() const {
  return ref<FillPatternElement, &eng::MaterialElem::cutPatternId>(this);
}
void Material::set_CutPattern(const Ref<FillPatternElement>& pattern) {
  setPattern(this, &eng::MaterialElem::cutPatternId, pattern);
}
Ref<FillPatternElement> Material::get_SurfacePattern() const {
  return ref<FillPatternElement, &eng::MaterialElem::surfacePatternId>(this);
}
void Material::set_SurfacePattern(const Ref<FillPatternElement>& pattern) {
  setPattern(this, &eng::MaterialElem::surfacePatternId, pattern);
}

Ref<DB::Color> Material::get_CutPatternColor() const {
  return call([&] { return New<DB::Color>(engine(this).cutPatternColor); });
}
void Material::set_CutPatternColor(const Ref<DB::Color>& color) {
  call([&](const Ref<DB::Color>& given) { edit(this)->cutPatternColor = given->getAColor(); }, ARG(color));
}
Ref<DB::Color> Material::get_SurfacePatternColor() const {
  return call([&] { return New<DB::Color>(engine(this).surfacePatternColor); });
}
void Material::set_SurfacePatternColor(const Ref<DB::Color>& color) {
  call([&](const Ref<DB::Color>& given) { edit(this)->surfacePatternColor = given->getAColor(); }, ARG(color));
}

// Single precision keeps 53 percent as a little less, which still is 53.
static int percent(float share) { return int(share * 100.0 + 1e-4); }
static float shareOf(int percent, const FunctionId& at = {}) {
  if (percent < 0 || percent > 100) throw ArgumentException("", "", at);
  return float(percent) / 100;
}
int Material::get_Transparency() const {
  return call([&] { return percent(engine(this).transparency); });
}
void Material::set_Transparency(int transparency) {
  call([&] { edit(this)->transparency = shareOf(transparency); });
}
int Material::get_Smoothness() const {
  return call([&] { return percent(engine(this).smoothness); });
}
void Material::set_Smoothness(int smoothness) {
  call([&] { edit(this)->smoothness = shareOf(smoothness); });
}
float Material::GetSmoothness() const { return get<&eng::MaterialElem::smoothness>(this); }
void Material::SetSmoothness(float val) { set<&eng::MaterialElem::setSmoothness>(this, ARG(val)); }
int Material::get_Shininess() const { return get<&eng::MaterialElem::shininess>(this); }
void Material::set_Shininess(int shininess) { set<&eng::MaterialElem::shininess>(this, ARG(shininess)); }
bool Material::get_Glow() const { return get<&eng::MaterialElem::glow>(this); }
void Material::set_Glow(bool glow) { set<&eng::MaterialElem::glow>(this, ARG(glow)); }

// --- where its properties come from

static void requireAspect(MaterialAspect aspect, const FunctionId& at = {}) {
  if (!isMember(aspect)) throw ArgumentOutOfRangeException("aspect", "", at);
}
ElementId Material::GetMaterialAspectPropertySet(MaterialAspect aspect) const {
  return call([&] {
    requireAspect(aspect);
    return engine(this).getPropertySetId(aspect);
  });
}
void Material::SetMaterialAspectByPropertySet(MaterialAspect aspect, ElementId propertySetId) {
  call(
      [&](ElementId id) {
        requireAspect(aspect);
        const auto* set = documentOf(this).find<eng::PropertySetElement>(id);
        if (!set || set->aspect != aspect)
          throw ArgumentException("The element is no property set of this aspect.", "propertySetId");
        change(documentOf(this), "", [&] { edit(this)->setAspect(aspect, id); });
      },
      ARG(propertySetId));
}
void Material::SetMaterialAspectIndependent(MaterialAspect aspect) {
  call([&] {
    requireAspect(aspect);
    edit(this)->setAspect(aspect, {});
  });
}
void Material::ClearMaterialAspect(MaterialAspect aspect) {
  call([&] {
    requireAspect(aspect);
    edit(this)->clearAspect(aspect);
  });
}

// --- how it behaves under load: each value is a parameter, and must be one that its kind can hold

static double measure(const Material* material, BuiltInParameter id, const FunctionId& at = {}) {
  return call([&] { return std::get<double>(eng::getParameterValue(engine(material), id)); }, at);
}

static void requireValid(const eng::ADocument& document, BuiltInParameter id, double value, const char* name,
                         const FunctionId& at) {
  const auto definition = eng::getParamDef(document, id);
  if (!definition) throw ArgumentException("", "", at);
  const auto type = eng::unitTypeOf(definition->type);
  const eng::AUnits& units = eng::getAUnits(document);
  if (!std::isfinite(value) || (type && !eng::parseValue(*type, units, eng::formatValue(*type, units, value))))
    throw ArgumentException("The value is not valid for this property.", name, at);
}

static void setMeasure(const Material* material, BuiltInParameter id, double value, const FunctionId& at = {}) {
  call(
      [&] {
        requireValid(documentOf(material), id, value, "value", at);
        eng::setParameterValue(engine(material), id, value);
      },
      at);
}
// Along x the value is that of an isotropic material as a whole.
static void setAlongX(const Material* material, BuiltInParameter id, double value, const FunctionId& at = {}) {
  call(
      [&] {
        setMeasure(material, id, value, at);
        edit(material)->spread();
      },
      at);
}
static void setAcross(const Material* material, BuiltInParameter id, double value, const FunctionId& at = {}) {
  call(
      [&] {
        requireValid(documentOf(material), id, value, "value", at);
        if (engine(material).behavior == MaterialBehaviourType::Isotropic) throw InvalidOperationException("", at);
        setMeasure(material, id, value, at);
      },
      at);
}

MaterialBehaviourType MaterialUnderLoad::get_Behavior() const { return get<&eng::MaterialElem::behavior>(this); }
void MaterialUnderLoad::set_Behavior(MaterialBehaviourType behavior) {
  set<&eng::MaterialElem::setBehavior>(this, ARG(behavior));
}
double MaterialUnderLoad::get_YoungModulusX() const { return measure(this, PHY_MATERIAL_PARAM_YOUNG_MOD1); }
void MaterialUnderLoad::set_YoungModulusX(double value) { setAlongX(this, PHY_MATERIAL_PARAM_YOUNG_MOD1, value); }
double MaterialUnderLoad::get_YoungModulusY() const { return measure(this, PHY_MATERIAL_PARAM_YOUNG_MOD2); }
void MaterialUnderLoad::set_YoungModulusY(double value) { setAcross(this, PHY_MATERIAL_PARAM_YOUNG_MOD2, value); }
double MaterialUnderLoad::get_YoungModulusZ() const { return measure(this, PHY_MATERIAL_PARAM_YOUNG_MOD3); }
void MaterialUnderLoad::set_YoungModulusZ(double value) { setAcross(this, PHY_MATERIAL_PARAM_YOUNG_MOD3, value); }
double MaterialUnderLoad::get_PoissonModulusX() const { return measure(this, PHY_MATERIAL_PARAM_POISSON_MOD1); }
void MaterialUnderLoad::set_PoissonModulusX(double value) { setAlongX(this, PHY_MATERIAL_PARAM_POISSON_MOD1, value); }
double MaterialUnderLoad::get_PoissonModulusY() const { return measure(this, PHY_MATERIAL_PARAM_POISSON_MOD2); }
void MaterialUnderLoad::set_PoissonModulusY(double value) { setAcross(this, PHY_MATERIAL_PARAM_POISSON_MOD2, value); }
double MaterialUnderLoad::get_PoissonModulusZ() const { return measure(this, PHY_MATERIAL_PARAM_POISSON_MOD3); }
void MaterialUnderLoad::set_PoissonModulusZ(double value) { setAcross(this, PHY_MATERIAL_PARAM_POISSON_MOD3, value); }
double MaterialUnderLoad::get_ShearModulusX() const { return measure(this, PHY_MATERIAL_PARAM_SHEAR_MOD1); }
void MaterialUnderLoad::set_ShearModulusX(double value) { setAlongX(this, PHY_MATERIAL_PARAM_SHEAR_MOD1, value); }
double MaterialUnderLoad::get_ShearModulusY() const { return measure(this, PHY_MATERIAL_PARAM_SHEAR_MOD2); }
void MaterialUnderLoad::set_ShearModulusY(double value) { setAcross(this, PHY_MATERIAL_PARAM_SHEAR_MOD2, value); }
double MaterialUnderLoad::get_ShearModulusZ() const { return measure(this, PHY_MATERIAL_PARAM_SHEAR_MOD3); }
void MaterialUnderLoad::set_ShearModulusZ(double value) { setAcross(this, PHY_MATERIAL_PARAM_SHEAR_MOD3, value); }
double MaterialUnderLoad::get_ThermalExpansionCoefficientX() const {
  return measure(this, PHY_MATERIAL_PARAM_EXP_COEFF1);
}
void MaterialUnderLoad::set_ThermalExpansionCoefficientX(double value) {
  setAlongX(this, PHY_MATERIAL_PARAM_EXP_COEFF1, value);
}
double MaterialUnderLoad::get_ThermalExpansionCoefficientY() const {
  return measure(this, PHY_MATERIAL_PARAM_EXP_COEFF2);
}
void MaterialUnderLoad::set_ThermalExpansionCoefficientY(double value) {
  setAcross(this, PHY_MATERIAL_PARAM_EXP_COEFF2, value);
}
double MaterialUnderLoad::get_ThermalExpansionCoefficientZ() const {
  return measure(this, PHY_MATERIAL_PARAM_EXP_COEFF3);
}
void MaterialUnderLoad::set_ThermalExpansionCoefficientZ(double value) {
  setAcross(this, PHY_MATERIAL_PARAM_EXP_COEFF3, value);
}
double MaterialUnderLoad::get_UnitWeight() const { return measure(this, PHY_MATERIAL_PARAM_UNIT_WEIGHT); }
void MaterialUnderLoad::set_UnitWeight(double value) { setMeasure(this, PHY_MATERIAL_PARAM_UNIT_WEIGHT, value); }
double MaterialUnderLoad::get_DampingRatio() const { return measure(this, PHY_MATERIAL_PARAM_DAMPING_RATIO); }
void MaterialUnderLoad::set_DampingRatio(double value) { setMeasure(this, PHY_MATERIAL_PARAM_DAMPING_RATIO, value); }

double MaterialGeneric::get_MinimumYieldStress() const {
  return measure(this, PHY_MATERIAL_PARAM_MINIMUM_YIELD_STRESS);
}
void MaterialGeneric::set_MinimumYieldStress(double value) {
  setMeasure(this, PHY_MATERIAL_PARAM_MINIMUM_YIELD_STRESS, value);
}
double MaterialGeneric::get_ReductionFactor() const { return measure(this, PHY_MATERIAL_PARAM_REDUCTION_FACTOR); }
void MaterialGeneric::set_ReductionFactor(double value) {
  setMeasure(this, PHY_MATERIAL_PARAM_REDUCTION_FACTOR, value);
}
double MaterialSteel::get_MinimumYieldStress() const { return measure(this, PHY_MATERIAL_PARAM_MINIMUM_YIELD_STRESS); }
void MaterialSteel::set_MinimumYieldStress(double value) {
  setMeasure(this, PHY_MATERIAL_PARAM_MINIMUM_YIELD_STRESS, value);
}
double MaterialSteel::get_MinimumTensileStrength() const {
  return measure(this, PHY_MATERIAL_PARAM_MINIMUM_TENSILE_STRENGTH);
}
void MaterialSteel::set_MinimumTensileStrength(double value) {
  setMeasure(this, PHY_MATERIAL_PARAM_MINIMUM_TENSILE_STRENGTH, value);
}
double MaterialSteel::get_ReductionFactor() const { return measure(this, PHY_MATERIAL_PARAM_REDUCTION_FACTOR); }
void MaterialSteel::set_ReductionFactor(double value) { setMeasure(this, PHY_MATERIAL_PARAM_REDUCTION_FACTOR, value); }

double MaterialConcrete::get_ConcreteCompression() const {
  return measure(this, PHY_MATERIAL_PARAM_CONCRETE_COMPRESSION);
}
void MaterialConcrete::set_ConcreteCompression(double value) {
  call([&] {
    requireValid(documentOf(this), PHY_MATERIAL_PARAM_CONCRETE_COMPRESSION, value, "", {});
    change(documentOf(this), "Regen failed.",
           [&] { return eng::setParameterValue(engine(this), PHY_MATERIAL_PARAM_CONCRETE_COMPRESSION, value); });
  });
}
bool MaterialConcrete::get_LightWeight() const { return get<&eng::MaterialElem::lightWeight>(this); }
void MaterialConcrete::set_LightWeight(bool lightWeight) {
  call([&] { eng::setParameterValue(engine(this), PHY_MATERIAL_PARAM_LIGHT_WEIGHT, int(lightWeight)); });
}
double MaterialConcrete::get_ShearStrengthReduction() const {
  return measure(this, PHY_MATERIAL_PARAM_SHEAR_STRENGTH_REDUCTION);
}
void MaterialConcrete::set_ShearStrengthReduction(double value) {
  call([&] {
    requireValid(documentOf(this), PHY_MATERIAL_PARAM_SHEAR_STRENGTH_REDUCTION, value, "value", {});
    if (!engine(this).lightWeight) throw InvalidOperationException("");
    eng::setParameterValue(engine(this), PHY_MATERIAL_PARAM_SHEAR_STRENGTH_REDUCTION, value);
  });
}

double MaterialWood::get_YoungModulus() const { return measure(this, PHY_MATERIAL_PARAM_YOUNG_MOD); }
void MaterialWood::set_YoungModulus(double value) { setMeasure(this, PHY_MATERIAL_PARAM_YOUNG_MOD, value); }
double MaterialWood::get_PoissonModulus() const { return measure(this, PHY_MATERIAL_PARAM_POISSON_MOD); }
void MaterialWood::set_PoissonModulus(double value) { setMeasure(this, PHY_MATERIAL_PARAM_POISSON_MOD, value); }
double MaterialWood::get_ShearModulus() const { return measure(this, PHY_MATERIAL_PARAM_SHEAR_MOD); }
void MaterialWood::set_ShearModulus(double value) { setMeasure(this, PHY_MATERIAL_PARAM_SHEAR_MOD, value); }
double MaterialWood::get_ThermalExpansionCoefficient() const { return measure(this, PHY_MATERIAL_PARAM_EXP_COEFF); }
void MaterialWood::set_ThermalExpansionCoefficient(double value) {
  setMeasure(this, PHY_MATERIAL_PARAM_EXP_COEFF, value);
}
double MaterialWood::get_UnitWeight() const { return measure(this, PHY_MATERIAL_PARAM_UNIT_WEIGHT); }
void MaterialWood::set_UnitWeight(double value) { setMeasure(this, PHY_MATERIAL_PARAM_UNIT_WEIGHT, value); }
double MaterialWood::get_Bending() const { return measure(this, PHY_MATERIAL_PARAM_BENDING); }
void MaterialWood::set_Bending(double value) { setMeasure(this, PHY_MATERIAL_PARAM_BENDING, value); }
double MaterialWood::get_CompressionParallel() const { return measure(this, PHY_MATERIAL_PARAM_COMPRESSION_PARALLEL); }
void MaterialWood::set_CompressionParallel(double value) {
  setMeasure(this, PHY_MATERIAL_PARAM_COMPRESSION_PARALLEL, value);
}
double MaterialWood::get_CompressionPerpendicular() const {
  return measure(this, PHY_MATERIAL_PARAM_COMPRESSION_PERPENDICULAR);
}
void MaterialWood::set_CompressionPerpendicular(double value) {
  setMeasure(this, PHY_MATERIAL_PARAM_COMPRESSION_PERPENDICULAR, value);
}
double MaterialWood::get_ShearParallel() const { return measure(this, PHY_MATERIAL_PARAM_SHEAR_PARALLEL); }
void MaterialWood::set_ShearParallel(double value) { setMeasure(this, PHY_MATERIAL_PARAM_SHEAR_PARALLEL, value); }
double MaterialWood::get_ShearPerpendicular() const { return measure(this, PHY_MATERIAL_PARAM_SHEAR_PERPENDICULAR); }
void MaterialWood::set_ShearPerpendicular(double value) {
  setMeasure(this, PHY_MATERIAL_PARAM_SHEAR_PERPENDICULAR, value);
}
String MaterialWood::get_Species() const { return get<&eng::MaterialElem::species>(this); }
void MaterialWood::set_Species(const String& species) {
  call([&](const std::string& text) { eng::setParameterValue(engine(this), PHY_MATERIAL_PARAM_SPECIES, text); },
       ARG(species));
}
String MaterialWood::get_Grade() const { return get<&eng::MaterialElem::grade>(this); }
void MaterialWood::set_Grade(const String& grade) {
  call([&](const std::string& text) { eng::setParameterValue(engine(this), PHY_MATERIAL_PARAM_GRADE, text); },
       ARG(grade));
}

}  // namespace Vantrel::Tarsil::DB
