// An updater: every wall that anybody makes gets a number of its own as its mark, in the same step of undo.
#include <tarsil/DB.h>
#include <algorithm>
#include <cstdlib>
#include <set>
#include <string>
#include <vector>

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

static Ref<Parameter> markOf(const Ref<Element>& wall) { return wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK); }

class WallNumbers : public IUpdater {
  const Ref<UpdaterId> id_;
public:
  bool isSynchronising = false;
  explicit WallNumbers(const Ref<AddInId>& addIn)
      : id_(New<UpdaterId>(addIn, Guid("3c1f7a52-8e0b-4d7e-9a56-2b8f5c6d7e03"))) {}

  // Of two with the same number, what has come gets another one. What colleagues have made comes as added, too, when
  // one synchronises, but keeps the number by which they know it: there one's own gets another.
  void Execute(const Ref<UpdaterData>& data) override {
    const std::vector<ElementId> ids = data->GetAddedElementIds();
    const std::set<ElementId> added(ids.begin(), ids.end());
    const auto keeps = [&](const Ref<Element>& wall) { return added.contains(wall->get_Id()) == isSynchronising; };
    const auto walls = New<FilteredElementCollector>(data->GetDocument())->OfClass<Wall>();
    std::set<std::string> kept;
    int last = 0;
    for (const Ref<Element>& wall : walls) {
      const std::string mark = markOf(wall)->AsString();
      last = std::max(last, std::atoi(mark.c_str()));
      if (keeps(wall)) kept.insert(mark);
    }
    for (const Ref<Element>& wall : walls) {
      const std::string mark = markOf(wall)->AsString();
      if (mark.empty() ? added.contains(wall->get_Id()) : !keeps(wall) && kept.contains(mark))
        markOf(wall)->Set(String(std::to_string(++last)));
    }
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
    application->add_DocumentSynchronizingWithCentral([numbers](auto&, auto&) { numbers->isSynchronising = true; });
    application->add_DocumentSynchronizedWithCentral([numbers](auto&, auto&) { numbers->isSynchronising = false; });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(NumberWalls, "Number walls", "7e2b9c14-5d3a-4f60-8b17-6a9d0e4c2f04", "Tarsil examples")
