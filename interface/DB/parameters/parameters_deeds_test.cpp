// What can be done to parameters, and to those that categories share.
#include "interface/DB/categories/Category.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using enum BuiltInParameter;

// The set holds just the one category, taken from the document's own settings, and the binding is
// by instance, so that every element of the category has a value of its own.
static Ref<InstanceBinding> toCategory(Doer& d, BuiltInCategory category) {
  const auto set = New<CategorySet>();
  set->Insert(d.document->get_Settings()->get_Categories()->get_Item(category));
  return New<InstanceBinding>(set);
}
// One that is bound already.
static Ref<Definition> boundParameter(Doer& d) {
  // The map is walked by an iterator, so its keys are gathered first and one is then picked by
  // index. With nothing bound, at() throws; addParameters binds one for this reason.
  std::vector<Ref<Definition>> all;
  const auto bindings = d.document->get_ParameterBindings();
  for (auto i = bindings->ForwardIterator(); i->MoveNext();) all.push_back(i->get_Key());
  return all.at(std::size_t(d.pick(int(all.size()))));
}

static void addParameters(Doer& d) {
  // Leaves what the deeds below look for: a wall, a second wall type for it to change to, and a
  // shared parameter bound to walls, which ReInsert and Remove can take up.
  const XYZ at = d.plot();
  const auto wall = d.create()->NewWall(Line::get_Bound(at, at + XYZ(9, 0, 0)), d.one<Level>(), false);
  wall->get_WallType()->Duplicate(d.newName());
  const std::string name = d.newName();
  d.document->get_ParameterBindings()->Insert(d.newSharedParameter(name.c_str()),
                                              toCategory(d, BuiltInCategory::OST_Walls));
}

static const Deed toParameters[] = {
    {"Parameter.Set a number",
     [](Doer& d) { d.one<Wall>()->get_Parameter(WALL_USER_HEIGHT_PARAM)->Set(d.number(5, 15)); }},
    {"Parameter.Set an element",
     [](Doer& d) {
       const auto wall = d.one<Wall>();
       wall->get_Parameter(ELEM_TYPE_PARAM)->Set(d.one<WallType>()->get_Id());
     }},
    {"Parameter.Set a text", [](Doer& d) { d.one<Wall>()->get_Parameter(ALL_MODEL_MARK)->Set(d.name()); }},
    {"Parameter.SetValueString",
     [](Doer& d) { d.one<Wall>()->get_Parameter(WALL_USER_HEIGHT_PARAM)->SetValueString("9'"); }},
    {"BindingMap.Insert",
     [](Doer& d) {
       // The name is fixed here, while addParameters asks for a new one each time.
       const auto made = d.newSharedParameter("Maker");
       d.document->get_ParameterBindings()->Insert(made, toCategory(d, BuiltInCategory::OST_Walls));
     }},
    {"BindingMap.ReInsert",
     [](Doer& d) {
       // The definition stays the same and its binding is replaced: one that was bound to walls is
       // bound to doors afterwards.
       const auto bound = boundParameter(d);
       d.document->get_ParameterBindings()->ReInsert(bound, toCategory(d, BuiltInCategory::OST_Doors));
     }},
    {"BindingMap.Remove", [](Doer& d) { d.document->get_ParameterBindings()->Remove(boundParameter(d)); }},
};
static const Subject parameters("Parameters", addParameters, toParameters);
