/*
 * Exercises materials through the interface against a model document: how sets of them find, add
 * and remove, and what each kind accepts or refuses. The fixture takes one set and opens one
 * transaction, and the tests make their materials inside it. Several tests ask the settings for a
 * second set, because the first keeps to what was there when it was made and what was added
 * through it. Refusals are checked by exception type and often by their exact text.
 */
#include "interface/DB/materials/Material.h"
#include "engine/materials/MaterialElem.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/styles/Color.h"
#include "interface/testing/refusals.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Members are initialised in the order they stand in, so the set is taken before anything a test
// makes. Materials made by other means than this set are therefore not in it.
struct MaterialsOfADocument : TestModel {
  Ref<DB::Materials> all = document->get_Settings()->get_Materials();
  Transaction open{document, "Materials"};
  MaterialsOfADocument() { open.Start(); }
};

TEST_F(MaterialsOfADocument, AreFoundAddedAndRemovedByName) {
  const Ref<MaterialSteel> steel = all->AddSteel("S235");
  const Ref<MaterialWood> oak = all->AddWood("Oak");
  all->AddOther("Rubber");
  all->AddConcrete("C30");
  const ElementId generic = Material::Create(document, "Plaster");
  // Creation past the set gives an id that is not below the set's bound, and nothing enters it
  // there.
  EXPECT_FALSE(all->Contains("Plaster")) << "the set was made before it";
  EXPECT_EQ(all->get_Item("S235")->get_Id(), steel->get_Id());
  EXPECT_TRUE(all->Contains(oak->get_Id()));
  EXPECT_TRUE(as<MaterialGeneric>(document->get_Element(generic)));
  // A set taken now does include what was added since the fixture's own was made.
  EXPECT_TRUE(as<MaterialConcrete>(document->get_Settings()->get_Materials()->get_Item("C30")));

  // A name already taken, one with a prohibited character, an empty one and a blank one must fail
  // alike in adding, duplicating and creating.
  for (const char* name : {"Oak", "a:b", "", " "})
    for (const std::function<void()>& make : std::initializer_list<std::function<void()>>{
             [&] { all->AddWood(name); }, [&] { oak->Duplicate(name); }, [&] { Material::Create(document, name); }}) {
      // Joining message and parameter name checks in one comparison that both are empty.
      const auto x = thrownBy<ArgumentException>(make);
      EXPECT_EQ(x.get_Message() + x.get_ParamName(), "") << name;
    }
  // The copy keeps the kind of its source, and the source keeps its name.
  const Ref<MaterialWood> elm = as<MaterialWood>(oak->Duplicate("Elm"));
  EXPECT_EQ(elm->get_Name(), String("Elm"));
  EXPECT_EQ(oak->get_Name(), String("Oak"));
  // Wrapping the native wood as a plain Material reaches the base version of Duplicate, which only
  // throws.
  EXPECT_EQ(thrownBy<InternalException>([&] { New<Material>(oak->native())->Duplicate("Ash"); }).get_Message(),
            "Duplicate must be overridden");
  // Three removals lower the count by one: Oak was a member, Plaster was just in the document, and
  // Nothing is nowhere. Plaster is deleted all the same.
  const int before = all->get_Size();
  all->Remove("Oak");
  all->Remove("Plaster");
  all->Remove("Nothing");
  EXPECT_EQ(all->get_Size(), before - 1);
  EXPECT_FALSE(document->get_Element(generic));
  EXPECT_FALSE(document->get_Settings()->get_Materials()->Contains("Oak"));
}

TEST_F(MaterialsOfADocument, HaveAnAppearance) {
  const Ref<Material> glass = all->AddOther("Rubber");
  // Each whole percent from 0 to 100 must come back exactly, so no conversion on the way may lose
  // one.
  for (int share = 0; share <= 100; ++share) {
    glass->set_Transparency(share);
    glass->set_Smoothness(share);
    EXPECT_EQ(glass->get_Transparency(), share);
    EXPECT_EQ(glass->get_Smoothness(), share);
  }
  // The fraction is cut, not rounded: 0.537 is 53.7 percent and reads as 53, where rounding would
  // give 54.
  glass->SetSmoothness(0.537f);
  EXPECT_EQ(glass->get_Smoothness(), 53);
  // The fraction ends at 1, and below the percentages are tried one step outside either end.
  EXPECT_THROW(glass->SetSmoothness(2), ArgumentException);
  for (const int wrong : {-1, 101}) EXPECT_THROW(glass->set_Transparency(wrong), ArgumentException);
  glass->set_Color(New<Color>(1, 2, 3));
  glass->set_CutPatternColor(New<Color>(4, 5, 6));
  EXPECT_EQ(glass->get_Color()->get_Blue(), 3);
  // The main colour is handed out read-only, while the pattern colour is not.
  EXPECT_TRUE(glass->get_Color()->get_IsReadOnly());
  EXPECT_EQ(glass->get_CutPatternColor()->get_Red(), 4);
  EXPECT_FALSE(glass->get_CutPatternColor()->get_IsReadOnly());

  EXPECT_FALSE(glass->get_CutPattern());
  const auto hatch = New<FillPattern>("Diagonal", FillPatternTarget::Drafting, FillPatternHostOrientation::ToView, 1,
                                      1);
  const Ref<FillPatternElement> pattern = FillPatternElement::Create(document, hatch);
  glass->set_CutPattern(pattern);
  glass->set_SurfacePattern(pattern);
  EXPECT_EQ(glass->get_CutPattern()->get_Id(), pattern->get_Id());
  // Null takes the pattern off the cut and leaves the surface alone, which the deletion below
  // relies on.
  glass->set_CutPattern(nullptr);
  EXPECT_FALSE(glass->get_CutPattern());
  // Deleting a pattern in use leaves the material in place, with no surface pattern.
  document->Delete(pattern);
  EXPECT_FALSE(glass->get_SurfacePattern());
}

TEST_F(MaterialsOfADocument, IsotropicOnesAreTheSameInAllDirections) {
  const Ref<MaterialSteel> steel = all->AddSteel("S235");
  // Reads all three directions anew at each call, so every expectation sees the current state.
  const auto young = [&] {
    return std::vector{steel->get_YoungModulusX(), steel->get_YoungModulusY(), steel->get_YoungModulusZ()};
  };
  steel->set_YoungModulusX(5);
  EXPECT_EQ(young(), (std::vector<double>{5, 5, 5}));
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { steel->set_YoungModulusY(6); }).get_Message(), "");
  // The parameters of the other directions are locked too, and setting the first one moves all
  // three to 9.
  EXPECT_TRUE(steel->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD2)->get_IsReadOnly());
  EXPECT_TRUE(steel->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(9));
  EXPECT_EQ(young(), (std::vector<double>{9, 9, 9})) << "parameters follow the same rule";
  // Once orthotropic, the directions start from the shared 9. Y becomes 6 and X becomes 7, so Z
  // still shows 9.
  steel->set_Behavior(MaterialBehaviourType::Orthotropic);
  steel->set_YoungModulusY(6);
  steel->set_YoungModulusX(7);
  EXPECT_EQ(young(), (std::vector<double>{7, 6, 9}));
  EXPECT_THROW(steel->set_Behavior(MaterialBehaviourType::Undefined), ArgumentException);
  // Going back makes X count for all again: 7, 6, 9 reads as 7, 7, 7.
  steel->set_Behavior(MaterialBehaviourType::Isotropic);
  EXPECT_EQ(young(), (std::vector<double>{7, 7, 7}));
  EXPECT_EQ(thrownBy<ArgumentException>([&] { steel->set_UnitWeight(std::nan("")); }).get_ParamName(), "value");
}

TEST_F(MaterialsOfADocument, KeepWhatTheirKindNeeds) {
  const Ref<MaterialConcrete> concrete = all->AddConcrete("C30");
  // The reduction is refused until the concrete is marked as lightweight, so the order of the next
  // two calls matters.
  EXPECT_THROW(concrete->set_ShearStrengthReduction(0.75), InvalidOperationException);
  concrete->set_LightWeight(true);
  concrete->set_ShearStrengthReduction(0.75);
  EXPECT_EQ(concrete->get_ShearStrengthReduction(), 0.75);
  concrete->set_ConcreteCompression(3e6);
  // The next regeneration is made to fail, so the change to 1 must be undone and 3e6 must remain.
  document->native().failNextRegeneration(eng::Err::Failed);
  EXPECT_TRUE(says("Regen failed.", "C30", [&] { concrete->set_ConcreteCompression(1); }));
  EXPECT_EQ(concrete->get_ConcreteCompression(), 3e6);

  const Ref<MaterialWood> oak = all->AddWood("Oak");
  oak->set_YoungModulus(4);
  oak->set_PoissonModulus(0.3);
  oak->set_UnitWeight(40);
  oak->set_Species("Quercus robur");
  EXPECT_EQ(oak->get_YoungModulus(), 4);
  EXPECT_EQ(oak->get_PoissonModulus(), 0.3);
  // The value set by the method must also be what the parameter shows.
  EXPECT_EQ(oak->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_UNIT_WEIGHT)->AsDouble(), 40);
  EXPECT_EQ(oak->get_Species(), String("Quercus robur"));
}

TEST_F(MaterialsOfADocument, MayShareTheirPropertiesInASet) {
  using enum MaterialAspect;
  using enum BuiltInParameter;
  const Ref<MaterialSteel> steel = all->AddSteel("S235"), other = all->AddSteel("S355");
  const Ref<PropertySetElement> set = PropertySetElement::Create(document, Structural);
  set->get_Parameter(PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(5);
  // Set before the structural set is attached, to show below that attaching it leaves the thermal
  // values alone.
  other->set_ThermalExpansionCoefficientX(3);
  for (const auto& material : {steel, other}) material->SetMaterialAspectByPropertySet(Structural, set->get_Id());
  EXPECT_EQ(steel->get_YoungModulusZ(), 5);
  set->get_Parameter(PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(6);
  EXPECT_EQ(other->get_YoungModulusX(), 6) << "what changes there changes here";
  EXPECT_EQ(other->get_ThermalExpansionCoefficientX(), 3) << "that is another aspect";
  // While the aspect comes from a set, the material refuses changes by value, by behaviour and by
  // parameter alike.
  for (const std::function<void()>& change : std::initializer_list<std::function<void()>>{
           [&] { steel->set_YoungModulusX(1); }, [&] { steel->set_Behavior(MaterialBehaviourType::Orthotropic); },
           [&] { steel->get_Parameter(PHY_MATERIAL_PARAM_UNIT_WEIGHT)->Set(1); }})
    EXPECT_THROW(change(), InvalidOperationException);

  // Independent again, the material takes changes itself, and it is still isotropic: X set to 7
  // gives Y as 7.
  steel->SetMaterialAspectIndependent(Structural);
  steel->set_YoungModulusX(7);
  EXPECT_EQ(steel->get_YoungModulusY(), 7);
  steel->ClearMaterialAspect(Structural);
  EXPECT_EQ(steel->get_YoungModulusX(), 0);
  // A set made for the structural aspect cannot serve the thermal one.
  EXPECT_THROW(steel->SetMaterialAspectByPropertySet(Thermal, set->get_Id()), ArgumentException);
  const Ref<Document> elsewhere = newProject();
  // The other document needs its own transaction, since the copy is made there.
  Transaction there(elsewhere, "copy");
  there.Start();
  EXPECT_EQ(set->Duplicate(elsewhere, "Mild")->get_Parameter(PHY_MATERIAL_PARAM_YOUNG_MOD1)->AsDouble(), 6);
  const auto refused = [&](const String& name) {
    return thrownBy<ArgumentException>([&] { set->Duplicate(document, name); }).get_Message();
  };
  EXPECT_EQ(refused(set->get_Name()), "Name must be unique.\nParameter name: name");
  EXPECT_EQ(refused("a<b"), "Name cannot include prohibited characters.\nParameter name: name");
  // Deleting a set in use leaves its user with an invalid set id, but with the last value, 6, as
  // its own.
  document->Delete(set);
  EXPECT_EQ(other->GetMaterialAspectPropertySet(Structural), ElementId());
  EXPECT_EQ(other->get_YoungModulusX(), 6);
}

// Of a file that a later version or a damaged disk has left.
TEST_F(MaterialsOfADocument, AnUnknownKindSpoilsNoList) {
  const ElementId id = Material::Create(document, "Odd");
  // Writes the number straight into the engine's element, past the interface's checks, then takes
  // a new set so that the wrapper is chosen for the new kind.
  const auto shown = [&](int kind) {
    eng::ADocument& d = document->native();
    d.edit(d.at<eng::MaterialElem>(id))->materialType = eng::MaterialType(kind);
    return document->get_Settings()->get_Materials()->get_Item("Odd");
  };
  // The last known number still gets its own class, which marks the border to the unknown ones
  // below.
  EXPECT_TRUE(as<MaterialOther>(shown(4)));
  for (const int kind : {5, 7, 99}) {
    const Ref<Material> odd = shown(kind);
    ASSERT_TRUE(odd);
    const Material& material = *odd;
    // Compares the exact type, since a cast to Material would also succeed for its derived
    // classes.
    EXPECT_TRUE(typeid(material) == typeid(Material)) << kind;
  }
}
