/*
 * Turns calls on the public material classes into reads and edits of the engine's MaterialElem,
 * and chooses the wrapper class that suits a material's kind. Looks are mostly read and written as
 * fields of that element. Values for behaviour under load are parameters instead: requireValid
 * checks a number, then setMeasure writes it, either directly or by way of setAlongX or setAcross.
 * Which of these a property uses is fixed where MEASURE generates its getter and setter. The
 * behaviour stored in the element links them, since an isotropic material refuses separate values
 * across x.
 */
#include "interface/DB/materials/Material.h"
#include <cmath>
#include "engine/materials/MaterialElem.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/patterns/PatternElements.h"
#include "engine/units/values.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil {

// Returns the function that makes the wrapper, not the wrapper itself. The cast is not checked, so
// this may be used for MaterialElem elements only. Other and OtherStructural share one class.
Creator Material_MaterialElem_CustomCreator(const AObject& element) {
  using enum eng::MaterialType;
  switch (static_cast<const eng::MaterialElem&>(element).materialType) {
    case Other:
    case OtherStructural:
      return makeWrapper<DB::MaterialOther>;
    case Steel:
      return makeWrapper<DB::MaterialSteel>;
    case Concrete:
      return makeWrapper<DB::MaterialConcrete>;
    case Wood:
      return makeWrapper<DB::MaterialWood>;
    case Generic:
      return makeWrapper<DB::MaterialGeneric>;
  }
  return makeWrapper<DB::Material>;  // a file may hold other kinds; one of them must not spoil every list
}

}  // namespace Vantrel::Tarsil

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using enum BuiltInParameter;

ElementId Material::Create(const Ref<DB::Document>& document, const String& name) {
  return call([](eng::ADocument& in,
                 const std::string& given) { return change(in, [&] { return eng::MaterialElem::create(in, given); }); },
              ARG(document), ARG(name));
}
Ref<Material> Material::Duplicate(const String& name) const {
  return call(
      [&](const std::string& given) {
        // Compares the exact class: a plain Material, which the creator above gives for unknown
        // kinds, is refused, while the classes derived from it pass.
        if (typeid(*this) == typeid(Material)) throw InternalException("Duplicate must be overridden");
        // The copy is made in the document of this material, and the wrapper is built from what
        // the engine's duplicate returns.
        return create<Material>(documentOf(this), "",
                                [&](eng::ADocument&) { return eng::MaterialElem::duplicate(engine(this), given); });
      },
      ARG(name));
}

// --- how it looks

Ref<DB::Color> Material::get_Color() const {
  // Gives a new colour object made from the stored one and marked read-only. To change the
  // material, a caller has to pass a colour to set_Color.
  return call([&] {
    const auto color = New<DB::Color>(engine(this).color);
    color->set_IsReadOnlyInternal(true);
    return color;
  });
}
void Material::set_Color(const Ref<DB::Color>& color) { set<&eng::MaterialElem::color>(this, ARG(color)); }
Ref<FillPatternElement> Material::get_CutPattern() const {
  return ref<FillPatternElement, &eng::MaterialElem::cutPatternId>(this);
}
void Material::set_CutPattern(const Ref<FillPatternElement>& pattern) {
  // A pattern is passed as OPTIONAL, unlike the colours, because a material can be without one.
  // The surface pattern is treated the same way.
  set<&eng::MaterialElem::cutPatternId>(this, OPTIONAL(pattern));
}
Ref<FillPatternElement> Material::get_SurfacePattern() const {
  return ref<FillPatternElement, &eng::MaterialElem::surfacePatternId>(this);
}
void Material::set_SurfacePattern(const Ref<FillPatternElement>& pattern) {
  set<&eng::MaterialElem::surfacePatternId>(this, OPTIONAL(pattern));
}

Ref<DB::Color> Material::get_CutPatternColor() const {
  return ref<DB::Color, &eng::MaterialElem::cutPatternColor>(this);
}
void Material::set_CutPatternColor(const Ref<DB::Color>& color) {
  set<&eng::MaterialElem::cutPatternColor>(this, ARG(color));
}
Ref<DB::Color> Material::get_SurfacePatternColor() const {
  return ref<DB::Color, &eng::MaterialElem::surfacePatternColor>(this);
}
void Material::set_SurfacePatternColor(const Ref<DB::Color>& color) {
  set<&eng::MaterialElem::surfacePatternColor>(this, ARG(color));
}

// Single precision keeps 53 percent as a little less, which still is 53.
static int percent(float share) { return int(share * 100.0 + 1e-4); }
// Takes 0 to 100, both included; -1 and 101 throw. 53 becomes 0.53f, which percent turns back into
// 53.
static float shareOf(int percent) {
  if (percent < 0 || percent > 100) throw ArgumentException("", "");
  return float(percent) / 100;
}
int Material::get_Transparency() const {
  return call([&] { return percent(engine(this).transparency); });
}
void Material::set_Transparency(int transparency) {
  // The right side of an assignment is evaluated first, so a percentage out of range throws before
  // edit is called.
  call([&] { edit(this)->transparency = shareOf(transparency); });
}
int Material::get_Smoothness() const {
  return call([&] { return percent(engine(this).smoothness); });
}
void Material::set_Smoothness(int smoothness) {
  call([&] { edit(this)->smoothness = shareOf(smoothness); });
}
// The share itself, without conversion to percent: where get_Smoothness gives 53, this gives about
// 0.53. The setter below passes the share to the engine's setSmoothness.
float Material::GetSmoothness() const { return get<&eng::MaterialElem::smoothness>(this); }
void Material::SetSmoothness(float val) { set<&eng::MaterialElem::setSmoothness>(this, ARG(val)); }
int Material::get_Shininess() const { return get<&eng::MaterialElem::shininess>(this); }
void Material::set_Shininess(int shininess) { set<&eng::MaterialElem::shininess>(this, ARG(shininess)); }
bool Material::get_Glow() const { return get<&eng::MaterialElem::glow>(this); }
void Material::set_Glow(bool glow) { set<&eng::MaterialElem::glow>(this, ARG(glow)); }

// --- where its properties come from

ElementId Material::GetMaterialAspectPropertySet(MaterialAspect aspect) const {
  return call([&] {
    requireMember(aspect, "aspect");
    return engine(this).getPropertySetId(aspect);
  });
}
void Material::SetMaterialAspectByPropertySet(MaterialAspect aspect, ElementId propertySetId) {
  call(
      [&](ElementId id) {
        requireMember(aspect, "aspect");
        // The id must lead to a property set, and one made for this very aspect; a set of another
        // aspect is refused before anything is edited.
        const auto* set = documentOf(this).find<eng::PropertySetElement>(id);
        if (!set || set->aspect != aspect)
          throw ArgumentException("The element is no property set of this aspect.", "propertySetId");
        change(this, [&] { edit(this)->setAspect(aspect, id); });
      },
      ARG(propertySetId));
}
void Material::SetMaterialAspectIndependent(MaterialAspect aspect) {
  call([&] {
    requireMember(aspect, "aspect");
    // The empty id stands in the place of a property set's id, so the aspect no longer refers to a
    // shared set. ClearMaterialAspect goes through clearAspect instead.
    edit(this)->setAspect(aspect, {});
  });
}
void Material::ClearMaterialAspect(MaterialAspect aspect) {
  call([&] {
    requireMember(aspect, "aspect");
    edit(this)->clearAspect(aspect);
  });
}

// --- how it behaves under load: each value is a parameter, and must be one that its kind can hold

static void requireValid(const eng::ADocument& document, BuiltInParameter id, double value, const char* name) {
  const auto definition = eng::getParamDef(document, id);
  if (!definition) throw ArgumentException("", "");
  const auto type = eng::unitTypeOf(definition->type);
  const eng::AUnits& units = eng::getAUnits(document);
  if (!std::isfinite(value) || (type && !eng::parseValue(*type, units, eng::formatValue(*type, units, value))))
    throw ArgumentException("The value is not valid for this property.", name);
}

static void setMeasure(const Material* material, BuiltInParameter id, const Arg<double>& value) {
  call(
      [&](double number) {
        // The argument's own name goes along, so that the exception names the parameter of the
        // public setter and not one of this helper.
        requireValid(documentOf(material), id, number, value.info.argName);
        // The outcome of the write is handed to requireDone, so it is not silently lost.
        requireDone(eng::setParameterValue(engine(material), id, number));
      },
      value);
}
// Along x the value is that of an isotropic material as a whole.
static void setAlongX(const Material* material, BuiltInParameter id, const Arg<double>& value) {
  call(
      [&](double) {
        // The number is unnamed here because setMeasure takes the whole argument and does the
        // unwrapping and checking itself. spread has to follow the write, so that it works with
        // the new value.
        setMeasure(material, id, value);
        edit(material)->spread();
      },
      value);
}
static void setAcross(const Material* material, BuiltInParameter id, const Arg<double>& value) {
  call(
      [&](double number) {
        // Checked before the behaviour, which decides the exception: on an isotropic material NaN
        // gives ArgumentException, while a valid number gives InvalidOperationException. Without
        // this line both would give the latter, as the check in setMeasure comes too late.
        requireValid(documentOf(material), id, number, value.info.argName);
        if (engine(material).behavior == MaterialBehaviourType::Isotropic) throw InvalidOperationException("");
        setMeasure(material, id, value);
      },
      value);
}

// Defines one getter and one setter; write names the helper that stores the value. For example,
// Bending of MaterialWood becomes get_Bending and set_Bending, which stores through setMeasure.
// The id is also a template argument in the getter, so it must be a constant.
#define MEASURE(Class, Name, write, id)                            \
  double Class::get_##Name() const { return parameter<id>(this); } \
  void Class::set_##Name(double value) { write(this, id, ARG(value)); }

MaterialBehaviourType MaterialUnderLoad::get_Behavior() const { return get<&eng::MaterialElem::behavior>(this); }
void MaterialUnderLoad::set_Behavior(MaterialBehaviourType behavior) {
  // Goes through the engine's setBehavior, not straight to the field. An isotropic material has to
  // be given another behaviour here before the Y and Z setters below accept a value.
  set<&eng::MaterialElem::setBehavior>(this, ARG(behavior));
}
// X values go through setAlongX, Y and Z values through setAcross. Unit weight and damping ratio
// have no direction, so they use setMeasure and can be set under any behaviour.
MEASURE(MaterialUnderLoad, YoungModulusX, setAlongX, PHY_MATERIAL_PARAM_YOUNG_MOD1)
MEASURE(MaterialUnderLoad, YoungModulusY, setAcross, PHY_MATERIAL_PARAM_YOUNG_MOD2)
MEASURE(MaterialUnderLoad, YoungModulusZ, setAcross, PHY_MATERIAL_PARAM_YOUNG_MOD3)
MEASURE(MaterialUnderLoad, PoissonModulusX, setAlongX, PHY_MATERIAL_PARAM_POISSON_MOD1)
MEASURE(MaterialUnderLoad, PoissonModulusY, setAcross, PHY_MATERIAL_PARAM_POISSON_MOD2)
MEASURE(MaterialUnderLoad, PoissonModulusZ, setAcross, PHY_MATERIAL_PARAM_POISSON_MOD3)
MEASURE(MaterialUnderLoad, ShearModulusX, setAlongX, PHY_MATERIAL_PARAM_SHEAR_MOD1)
MEASURE(MaterialUnderLoad, ShearModulusY, setAcross, PHY_MATERIAL_PARAM_SHEAR_MOD2)
MEASURE(MaterialUnderLoad, ShearModulusZ, setAcross, PHY_MATERIAL_PARAM_SHEAR_MOD3)
MEASURE(MaterialUnderLoad, ThermalExpansionCoefficientX, setAlongX, PHY_MATERIAL_PARAM_EXP_COEFF1)
MEASURE(MaterialUnderLoad, ThermalExpansionCoefficientY, setAcross, PHY_MATERIAL_PARAM_EXP_COEFF2)
MEASURE(MaterialUnderLoad, ThermalExpansionCoefficientZ, setAcross, PHY_MATERIAL_PARAM_EXP_COEFF3)
MEASURE(MaterialUnderLoad, UnitWeight, setMeasure, PHY_MATERIAL_PARAM_UNIT_WEIGHT)
MEASURE(MaterialUnderLoad, DampingRatio, setMeasure, PHY_MATERIAL_PARAM_DAMPING_RATIO)

MEASURE(MaterialGeneric, MinimumYieldStress, setMeasure, PHY_MATERIAL_PARAM_MINIMUM_YIELD_STRESS)
MEASURE(MaterialGeneric, ReductionFactor, setMeasure, PHY_MATERIAL_PARAM_REDUCTION_FACTOR)
MEASURE(MaterialSteel, MinimumYieldStress, setMeasure, PHY_MATERIAL_PARAM_MINIMUM_YIELD_STRESS)
MEASURE(MaterialSteel, MinimumTensileStrength, setMeasure, PHY_MATERIAL_PARAM_MINIMUM_TENSILE_STRENGTH)
MEASURE(MaterialSteel, ReductionFactor, setMeasure, PHY_MATERIAL_PARAM_REDUCTION_FACTOR)

double MaterialConcrete::get_ConcreteCompression() const {
  return parameter<PHY_MATERIAL_PARAM_CONCRETE_COMPRESSION>(this);
}
void MaterialConcrete::set_ConcreteCompression(double value) {
  call([&] {
    requireValid(documentOf(this), PHY_MATERIAL_PARAM_CONCRETE_COMPRESSION, value, "");
    // The result of setParameterValue is returned to change, along with the message for a failure.
    change(this, "Regen failed.",
           [&] { return eng::setParameterValue(engine(this), PHY_MATERIAL_PARAM_CONCRETE_COMPRESSION, value); });
  });
}
bool MaterialConcrete::get_LightWeight() const { return get<&eng::MaterialElem::lightWeight>(this); }
void MaterialConcrete::set_LightWeight(bool lightWeight) {
  // Written as a parameter although the getter reads the field; species and grade of wood are
  // handled in the same way.
  set<PHY_MATERIAL_PARAM_LIGHT_WEIGHT>(this, ARG(lightWeight));
}
double MaterialConcrete::get_ShearStrengthReduction() const {
  return parameter<PHY_MATERIAL_PARAM_SHEAR_STRENGTH_REDUCTION>(this);
}
void MaterialConcrete::set_ShearStrengthReduction(double value) {
  call([&] {
    requireValid(documentOf(this), PHY_MATERIAL_PARAM_SHEAR_STRENGTH_REDUCTION, value, "value");
    // Only lightweight concrete takes this value, so set_LightWeight(true) has to come first.
    // Reading it is not restricted, and an invalid number is reported before this condition.
    if (!engine(this).lightWeight) throw InvalidOperationException("");
    eng::setParameterValue(engine(this), PHY_MATERIAL_PARAM_SHEAR_STRENGTH_REDUCTION, value);
  });
}

// Wood has a single value for each of these instead of one per axis, so all of them use setMeasure
// and the behaviour is not consulted.
MEASURE(MaterialWood, YoungModulus, setMeasure, PHY_MATERIAL_PARAM_YOUNG_MOD)
MEASURE(MaterialWood, PoissonModulus, setMeasure, PHY_MATERIAL_PARAM_POISSON_MOD)
MEASURE(MaterialWood, ShearModulus, setMeasure, PHY_MATERIAL_PARAM_SHEAR_MOD)
MEASURE(MaterialWood, ThermalExpansionCoefficient, setMeasure, PHY_MATERIAL_PARAM_EXP_COEFF)
MEASURE(MaterialWood, UnitWeight, setMeasure, PHY_MATERIAL_PARAM_UNIT_WEIGHT)
MEASURE(MaterialWood, Bending, setMeasure, PHY_MATERIAL_PARAM_BENDING)
MEASURE(MaterialWood, CompressionParallel, setMeasure, PHY_MATERIAL_PARAM_COMPRESSION_PARALLEL)
MEASURE(MaterialWood, CompressionPerpendicular, setMeasure, PHY_MATERIAL_PARAM_COMPRESSION_PERPENDICULAR)
MEASURE(MaterialWood, ShearParallel, setMeasure, PHY_MATERIAL_PARAM_SHEAR_PARALLEL)
MEASURE(MaterialWood, ShearPerpendicular, setMeasure, PHY_MATERIAL_PARAM_SHEAR_PERPENDICULAR)
String MaterialWood::get_Species() const { return get<&eng::MaterialElem::species>(this); }
void MaterialWood::set_Species(const String& species) { set<PHY_MATERIAL_PARAM_SPECIES>(this, ARG(species)); }
String MaterialWood::get_Grade() const { return get<&eng::MaterialElem::grade>(this); }
void MaterialWood::set_Grade(const String& grade) { set<PHY_MATERIAL_PARAM_GRADE>(this, ARG(grade)); }

}  // namespace Vantrel::Tarsil::DB
