// An add-in for the tests: somebody at work in a shared model. He draws a wall in each model that he opens, where WALL
// says, in feet. Whenever he has saved, he tells which numbers the walls have, and how many sheets of rooms there are.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include "examples/models.h"

using namespace models;

static void drawWall(const Ref<Document>& document, double at) {
  Transaction transaction(document, "Draw a wall");
  transaction.Start();
  document->get_Create()->NewWall(Line::get_Bound({at, 200, 0}, {at, 210, 0}), named<Level>(document, "Level 1"),
                                  false);
  transaction.Commit();
}

static void tell(const Ref<Document>& document) {
  std::vector<std::string> numbers;
  for (const Ref<Wall>& wall : all<Wall>(document))
    if (const Ref<Parameter> mark = wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK); mark->AsString() != "")
      numbers.push_back(mark->AsString());
  std::ranges::sort(numbers);
  std::printf("walls");
  for (const std::string& number : numbers) std::printf(" %s", number.c_str());
  const auto ofRooms = [](const Ref<ViewSheet>& sheet) { return sheet->get_Name() == String("Rooms of Level 1"); };
  std::printf(", %d sheets\n", int(std::ranges::count_if(all<ViewSheet>(document), ofRooms)));
}

class Colleague : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentOpened([](auto&, const Ref<Events::DocumentOpenedEventArgs>& opened) {
      const char* at = std::getenv("WALL");
      if (at && opened->get_Document()) drawWall(opened->get_Document(), std::atof(at));
    });
    application->add_DocumentSaved([](auto&, const auto& saved) { tell(saved->get_Document()); });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(Colleague, "Colleague", "0c4a7d52-93be-4f18-a6c1-7d20e95b3f86", "Tests")
