// What can be done to materials and their properties.
#include "interface/DB/categories/Category.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/materials/PropertySetLibrary.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/styles/Color.h"
#include "interface/testing/deeds.h"
#include "interface/Utility/Asset.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Asks the document of d each time, so no deed holds on to a collection from an earlier one.
static Ref<Materials> materialsOf(Doer& d) { return d.document->get_Settings()->get_Materials(); }
static Ref<Color> someColor(Doer& d) {
  // 256 is the number of values that fit a std::uint8_t. Only the first component varies, which is
  // enough to make one colour differ from another.
  return New<Color>(std::uint8_t(d.pick(256)), std::uint8_t(0), std::uint8_t(99));
}

// Fills the document with what the deeds work on: they ask d.one for a material, a fill pattern, a
// property set or a library, so there has to be one of each. Whoever adds a deed for another type
// should make an element of it here.
static void addMaterials(Doer& d) {
  const auto all = materialsOf(d);
  all->AddGeneric(d.newName());
  all->AddSteel(d.newName());
  all->AddWood(d.newName());
  all->AddConcrete(d.newName());
  // One concrete is lightweight from the start, without waiting for the LightWeight deed to make
  // it so.
  all->AddConcrete(d.newName())->set_LightWeight(true);
  // An orthotropic material has its own values along three axes, which is what the setters ending
  // in X, Y and Z are about. Without this steel they would meet one only after a Behavior deed.
  all->AddSteel(d.newName())->set_Behavior(MaterialBehaviourType::Orthotropic);
  // Comes before the steel and the library, as both are given its id.
  const auto properties = PropertySetElement::Create(d.document, MaterialAspect::Structural);
  // This steel takes its structural values from the shared set. So the deeds can also meet a
  // material that is tied to a set, and SetMaterialAspectIndependent has something to untie.
  all->AddSteel(d.newName())->SetMaterialAspectByPropertySet(MaterialAspect::Structural, properties->get_Id());
  // The library gets a copy under a fresh name, so it is not empty when the deeds begin.
  PropertySetLibrary::Create(d.document)->AddPropertySetWithName(properties->get_Id(), d.newName());
  FillPatternElement::Create(d.document, New<FillPattern>(d.newName(), FillPatternTarget::Drafting,
                                                          FillPatternHostOrientation::ToView, 0.0, 0.1));
}

static const Deed toMaterials[] = {
    {"Materials.AddGeneric", [](Doer& d) { materialsOf(d)->AddGeneric(d.name()); }},
    {"Materials.AddOther", [](Doer& d) { materialsOf(d)->AddOther(d.name()); }},
    {"Materials.AddSteel", [](Doer& d) { materialsOf(d)->AddSteel(d.name()); }},
    {"Materials.AddConcrete", [](Doer& d) { materialsOf(d)->AddConcrete(d.name()); }},
    {"Materials.AddWood", [](Doer& d) { materialsOf(d)->AddWood(d.name()); }},
    {"Materials.Remove", [](Doer& d) { materialsOf(d)->Remove(d.one<Material>()->get_Name()); }},
    {"Material.Duplicate", [](Doer& d) { d.one<Material>()->Duplicate(d.name()); }},
    SETS(Material, Color, someColor(d)),
    SETS(Material, CutPattern, d.one<FillPatternElement>()),
    SETS(Material, CutPatternColor, someColor(d)),
    SETS(Material, SurfacePattern, d.one<FillPatternElement>()),
    SETS(Material, SurfacePatternColor, someColor(d)),
    SETS(Material, Transparency, d.pick(101)),
    SETS(Material, Smoothness, d.pick(101)),
    {"Material.SetSmoothness", [](Doer& d) { d.one<Material>()->SetSmoothness(float(d.number(0, 1))); }},
    SETS(Material, Shininess, d.pick(101)),
    SETS(Material, Glow, d.perhaps()),
    SETS(Material, RenderAppearance, *d.application->get_Assets(Utility::AssetType::Appearance)->begin()),
    {"Material.SetMaterialAspectByPropertySet",
     [](Doer& d) {
       // Any material will do, also one that already takes this aspect from a set, such as the
       // steel from addMaterials.
       const auto material = d.one<Material>();
       material->SetMaterialAspectByPropertySet(MaterialAspect::Structural, d.one<PropertySetElement>()->get_Id());
     }},
    {"Material.SetMaterialAspectIndependent",
     [](Doer& d) { d.one<Material>()->SetMaterialAspectIndependent(MaterialAspect::Structural); }},
    {"Material.ClearMaterialAspect",
     [](Doer& d) { d.one<Material>()->ClearMaterialAspect(MaterialAspect::Structural); }},
    SETS(MaterialUnderLoad, Behavior, MaterialBehaviourType(d.pick(2))),
    SETS(MaterialUnderLoad, YoungModulusX, d.number(1, 9)),
    SETS(MaterialUnderLoad, YoungModulusY, d.number(1, 9)),
    SETS(MaterialUnderLoad, YoungModulusZ, d.number(1, 9)),
    SETS(MaterialUnderLoad, PoissonModulusX, d.number(0.1, 0.4)),
    SETS(MaterialUnderLoad, PoissonModulusY, d.number(0.1, 0.4)),
    SETS(MaterialUnderLoad, PoissonModulusZ, d.number(0.1, 0.4)),
    SETS(MaterialUnderLoad, ShearModulusX, d.number(1, 9)),
    SETS(MaterialUnderLoad, ShearModulusY, d.number(1, 9)),
    SETS(MaterialUnderLoad, ShearModulusZ, d.number(1, 9)),
    SETS(MaterialUnderLoad, ThermalExpansionCoefficientX, d.number(1, 9)),
    SETS(MaterialUnderLoad, ThermalExpansionCoefficientY, d.number(1, 9)),
    SETS(MaterialUnderLoad, ThermalExpansionCoefficientZ, d.number(1, 9)),
    SETS(MaterialUnderLoad, UnitWeight, d.number(1, 9)),
    SETS(MaterialUnderLoad, DampingRatio, d.number(0.1, 0.4)),
    SETS(MaterialGeneric, MinimumYieldStress, d.number(1, 9)),
    SETS(MaterialGeneric, ReductionFactor, d.number(0.1, 0.4)),
    SETS(MaterialSteel, MinimumYieldStress, d.number(1, 9)),
    SETS(MaterialSteel, MinimumTensileStrength, d.number(1, 9)),
    SETS(MaterialSteel, ReductionFactor, d.number(0.1, 0.4)),
    SETS(MaterialConcrete, ConcreteCompression, d.number(1, 9)),
    SETS(MaterialConcrete, LightWeight, d.perhaps()),
    SETS(MaterialConcrete, ShearStrengthReduction, d.number(0.1, 0.4)),
    SETS(MaterialWood, YoungModulus, d.number(1, 9)),
    SETS(MaterialWood, PoissonModulus, d.number(0.1, 0.4)),
    SETS(MaterialWood, ShearModulus, d.number(1, 9)),
    SETS(MaterialWood, ThermalExpansionCoefficient, d.number(1, 9)),
    SETS(MaterialWood, UnitWeight, d.number(1, 9)),
    SETS(MaterialWood, Bending, d.number(1, 9)),
    SETS(MaterialWood, CompressionParallel, d.number(1, 9)),
    SETS(MaterialWood, CompressionPerpendicular, d.number(1, 9)),
    SETS(MaterialWood, ShearParallel, d.number(1, 9)),
    SETS(MaterialWood, ShearPerpendicular, d.number(1, 9)),
    SETS(MaterialWood, Species, d.name()),
    SETS(MaterialWood, Grade, d.name()),
    {"PropertySetElement.Create", [](Doer& d) { PropertySetElement::Create(d.document, MaterialAspect::Thermal); }},
    {"PropertySetElement.Duplicate",
     [](Doer& d) {
       const auto set = d.one<PropertySetElement>();
       set->Duplicate(d.document, d.name());
     }},
    {"PropertySetLibrary.Create", [](Doer& d) { PropertySetLibrary::Create(d.document); }},
    {"PropertySetLibrary.SetName", [](Doer& d) { d.one<PropertySetLibrary>()->SetName(d.name()); }},
    SETS(PropertySetLibrary, ReadOnly, d.perhaps()),
    {"PropertySetLibrary.AddPropertySet",
     [](Doer& d) {
       const auto library = d.one<PropertySetLibrary>();
       // The set goes in under its own name, so adding the same one to a library twice meets a
       // name that is taken, which the library answers with an ArgumentException.
       library->AddPropertySet(d.one<PropertySetElement>()->get_Id());
     }},
    {"PropertySetLibrary.AddPropertySetWithName",
     [](Doer& d) {
       const auto library = d.one<PropertySetLibrary>();
       // Picked in a statement of its own: C++ leaves open which argument of a call is worked out
       // first, so picking the set and the name within the call could change their order from one
       // compiler to another.
       const ElementId set = d.one<PropertySetElement>()->get_Id();
       library->AddPropertySetWithName(set, d.name());
     }},
};
// Nothing here calls the set-up or the deeds. This object is handed both when it is constructed at
// program start, so it has to stand below toMaterials.
static const Subject materials("Materials", addMaterials, toMaterials);
