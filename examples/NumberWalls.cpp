// An updater: every wall that anybody makes gets a number of its own as its mark, in the same step of undo.
#include <tarsil/DB.h>
#include <algorithm>
#include <cstdlib>
#include <string>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

static Ref<Parameter> markOf(const Ref<Element>& wall) { return wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK); }

class WallNumbers : public IUpdater {
  const Ref<UpdaterId> id_;
public:
  explicit WallNumbers(const Ref<AddInId>& addIn)
      : id_(New<UpdaterId>(addIn, Guid("3c1f7a52-8e0b-4d7e-9a56-2b8f5c6d7e03"))) {}

  void Execute(const Ref<UpdaterData>& data) override {
    const Ref<Document> document = data->GetDocument();
    int last = 0;
    for (const Ref<Element>& wall : New<FilteredElementCollector>(document)->OfClass<Wall>())
      last = std::max(last, std::atoi(markOf(wall)->AsString().c_str()));
    for (ElementId id : data->GetAddedElementIds())
      markOf(document->get_Element(id))->Set(String(std::to_string(++last)));
  }
  Ref<UpdaterId> GetUpdaterId() override { return id_; }
  ChangePriority GetChangePriority() override { return ChangePriority::Annotations; }
  String GetUpdaterName() override { return "Wall numbers"; }
  String GetAdditionalInformation() override { return "Numbers new walls"; }
};

class NumberWalls : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    const auto numbers = New<WallNumbers>(application->get_ActiveAddInId());
    UpdaterRegistry::RegisterUpdater(numbers);
    UpdaterRegistry::AddTrigger(numbers->GetUpdaterId(), New<ElementClassFilter>(typeOf<Wall>()),
                                Element::GetChangeTypeElementAddition());
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(NumberWalls, "Number walls", "7e2b9c14-5d3a-4f60-8b17-6a9d0e4c2f04", "Tarsil examples")
