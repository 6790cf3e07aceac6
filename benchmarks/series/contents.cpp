// What a project brings along: types, materials, styles, parameters.
#include "benchmarks/series/Site.h"
#include "engine/worksets/worksets.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/ParameterFilterElement.h"
#include "interface/DB/hosts/CompoundStructure.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/materials/PropertySetLibrary.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/DB/patterns/Patterns.h"
#include "interface/DB/project/ProjectInfo.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/styles/Color.h"

// Fills a project with things that have no place in the building, such as types, materials,
// patterns, worksets and bound parameters. Most rows are a single call that makes something under
// a name with the index in it, so that names don't clash within a run. The workset and shared
// parameter rows prepare the project when i is 0, so a run must start there. Rows that give null
// have changed something or made what isn't returned as an element.
const std::vector<Kind> Kinds::contents{
    {"wall type", [](Site& s, int i) -> Ref<Element> { return s.wallType->Duplicate(Site::named("Wall ", i)); }},
    {"door type", [](Site& s, int i) -> Ref<Element> { return s.doorType->Duplicate(Site::named("Door ", i)); }},
    {"family",
     [](Site& s, int i) -> Ref<Element> {
       // Each family is a document of its own that is then loaded into the project. The joined
       // string lives until the whole statement is done, so the pointer holds throughout the call.
       return s.newFamily(("Box " + std::to_string(i)).c_str())->LoadFamily(s.document);
     }},
    {"material", [](Site& s, int i) -> Ref<Element> { return s.materials->AddGeneric(Site::named("Lime ", i)); }},
    {"property set",
     [](Site& s, int) -> Ref<Element> { return PropertySetElement::Create(s.document, MaterialAspect::Thermal); }},
    {"property set in one library",
     [](Site& s, int i) -> Ref<Element> {
       // The set must exist first, since the library takes it by its id. All of them go into the
       // one library of the Site.
       const ElementId made = PropertySetElement::Create(s.document, MaterialAspect::Thermal)->get_Id();
       s.library->AddPropertySetWithName(made, Site::named("Kept ", i));
       return nullptr;
     }},
    {"filter",
     [](Site& s, int i) -> Ref<Element> {
       return ParameterFilterElement::Create(s.document, Site::named("Filter ", i), {BuiltInCategory::OST_Walls},
                                             {ParameterFilterRuleFactory::CreateEqualsRule(ALL_MODEL_MARK, "a", true)});
     }},
    {"fill pattern",
     [](Site& s, int i) -> Ref<Element> {
       return FillPatternElement::Create(s.document,
                                         New<FillPattern>(Site::named("Hatch ", i), FillPatternTarget::Drafting,
                                                          FillPatternHostOrientation::ToView, 0.0, 0.1));
     }},
    {"line pattern",
     [](Site& s, int i) -> Ref<Element> {
       return LinePatternElement::Create(s.document, New<LinePattern>(Site::named("Dashes ", i)));
     }},
    {"subcategory",
     [](Site& s, int i) -> Ref<Element> {
       const auto categories = s.document->get_Settings()->get_Categories();
       // A subcategory is a category and not an element, so the element is looked up by its id.
       return s.of(categories->NewSubcategory(categories->get_Item("Walls"), Site::named("Kind ", i))->get_Id());
     }},
    {"colour of a subcategory",
     [](Site& s, int i) -> Ref<Element> {
       const auto categories = s.document->get_Settings()->get_Categories();
       categories->NewSubcategory(categories->get_Item("Walls"), Site::named("Kind ", i))->set_LineColor(s.red);
       return nullptr;
     }},
    {"project location",
     [](Site& s, int i) -> Ref<Element> {
       return s.document->get_ActiveProjectLocation()->Duplicate(Site::named("Wing ", i));
     }},
    {"workset",
     [](Site& s, int i) -> Ref<Element> {
       return s.of(eng::addWorkset(s.document->native(), "Set " + std::to_string(i)));
     }},
    {"wall in a workset",
     [](Site& s, int i) -> Ref<Element> {
       eng::ADocument& model = s.document->native();
       // Worksets come first, then every wall already there is given the one that getWorksetId
       // finds for it. Only after that can walls be moved to sets of their own.
       if (i == 0) {  // as when it is shared
         eng::addWorksets(model);
         model.elements().each(eng::classOf<eng::VWall>(), [&](const eng::Element& e) {
           model.edit(e)->workset = eng::getWorksetId(e).get_IntegerValue();
         });
       }
       const ElementId made = eng::addWorkset(model, Site::named("Set ", i));
       // The parameter takes the id as a number. Set says whether it was accepted, and a refusal
       // must stop the run, or it would count calls that moved nothing.
       if (!s.walls[i]->get_Parameter(ELEM_PARTITION_PARAM)->Set(made.get_IntegerValue()))
         throw std::runtime_error("the wall stays in its workset");
       return nullptr;
     },
     Where::AmongWalls},
    {"wall type with its layers",
     [](Site& s, int i) -> Ref<Element> {
       const auto made = as<WallType>(s.wallType->Duplicate(Site::named("Wall ", i)));
       const auto layers = made->GetCompoundStructure();
       // Each type gets a slightly thicker first layer, 0.51 at i = 100, so no two are alike. The
       // change reaches the type only when the structure is set back below.
       layers->SetLayerWidth(0, 0.5 + i * 0.0001);
       made->SetCompoundStructure(layers);
       return made;
     }},
    {"shared parameter of walls",  // the file that defines them is made first: each one there is written to the disk
     [](Site& s, int i) -> Ref<Element> {
       constexpr int kDefined = 50;
       if (i == 0) s.openSharedParameters(kDefined);
       const auto categories = New<CategorySet>();
       categories->Insert(s.document->get_Settings()->get_Categories()->get_Item("Walls"));
       const auto bindings = s.document->get_ParameterBindings();
       // Must match the names that openSharedParameters gives. The index wraps round, so i = 50
       // finds "Maker 0" again.
       const auto definition = s.shared->get_Item(Site::named("Maker ", i % kDefined));
       // Insert fails for a definition that is already bound, and then the binding is taken away.
       // So the first 50 calls bind, the next 50 unbind, and the number of bindings never passes
       // 50.
       if (!bindings->Insert(definition, New<InstanceBinding>(categories))) bindings->Remove(definition);
       return nullptr;
     }},
};
