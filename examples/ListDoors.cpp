// Whenever a model is saved, writes a list of its doors beside it, with their measures in the model's own units.
#include <tarsil/DB.h>
#include <tarsil/DB/Events.h>
#include <fstream>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// A parameter as users read it; empty when the element has none of that name.
static std::string shown(const Ref<Element>& element, const char* name) {
  const Ref<Parameter> parameter = element->get_Parameter(name);
  if (!parameter) return "";
  // AsString is for parameters stored as text; a width is stored as a number, so AsValueString has
  // to turn it into text.
  const String text = parameter->get_StorageType() == StorageType::String ? parameter->AsString()
                                                                          : parameter->AsValueString();
  return text;
}

// The whole path is kept and an ending added, so mill.tarsil gets mill.tarsil.doors.txt. Opening
// the stream empties a list that is already there, so a new save replaces it.
static void listDoors(const Ref<Document>& document) {
  std::ofstream list(document->get_PathName() + ".doors.txt");
  list << "Mark\tType\tWidth\tHeight\tLevel\n";
  for (const Ref<Element>& door :
       New<FilteredElementCollector>(document)->OfClass<FamilyInstance>()->OfCategory(BuiltInCategory::OST_Doors)) {
    const Ref<ElementType> type = door->get_ObjectType();
    // The mark is the door's own, but width and height come from its type, so doors of one type
    // show the same measures. A missing parameter leaves its column empty, and the tabs keep the
    // others in place.
    list << shown(door, "Mark") << '\t' << type->get_Name() << '\t' << shown(type, "Width") << '\t'
         << shown(type, "Height") << '\t' << door->get_Level()->get_Name() << '\n';
  }
}

class ListDoors : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    // Saving and saving under another name raise separate events, so the list hangs on both.
    application->add_DocumentSaved(
        [](auto&, const Ref<Events::DocumentSavedEventArgs>& saved) { listDoors(saved->get_Document()); });
    application->add_DocumentSavedAs(
        [](auto&, const Ref<Events::DocumentSavedAsEventArgs>& saved) { listDoors(saved->get_Document()); });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(ListDoors, "List doors", "1d8f4a67-92c3-4b5e-8e10-3c7a5b9d2f05", "Tarsil examples")
