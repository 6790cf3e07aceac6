// An architect sends a house as an IFC file. The electrician's add-in hangs lamps into its rooms, wires them storey by
// storey, and draws the plans. Back goes a file in which the house is still the architect's, and the lamps are new:
//
//   tarsil --add-in LightPlan.so open mill.ifc save-as mill.tarsil close
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Architecture.h>
#include <tarsil/DB/Electrical.h>
#include <tarsil/DB/Events.h>
#include <algorithm>
#include <cstdio>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;

// In rows under the ceiling, one for each ten feet.
static void hangLamps(const Ref<Architecture::Room>& room, const Ref<ElementSet>& lamps) {
  const Ref<Document> document = room->get_Document();
  const Ref<FamilySymbol> type = typeNamed(document, "Ceiling lamp", "Of 100 VA");
  const Ref<BoundingBoxXYZ> box = room->get_BoundingBox(nullptr);
  const XYZ corner = box->get_Min(), size = box->get_Max() - corner;
  const int columns = std::max(1, int(size.get_X() / 10 + 0.5)), rows = std::max(1, int(size.get_Y() / 10 + 0.5));
  for (int i = 0; i < columns * rows; ++i) {
    const XYZ at = corner + XYZ(size.get_X() * (i / rows + 0.5) / columns, size.get_Y() * (i % rows + 0.5) / rows,
                                size.get_Z() - 0.5);
    if (room->IsPointInRoom(at))
      lamps->Insert(document->get_Create()->NewFamilyInstance(at, type, room->get_Level(),
                                                              Structure::StructuralType::NonStructural));
  }
}

static void light(const Ref<Document>& document) {
  Transaction transaction(document, "Light the house");
  transaction.Start();
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<ViewSheet> sheet = create->NewViewSheet(typeNamed(document, "Title block", "A3"));
  sheet->set_Name("Lamps");
  double x = 0.4;
  for (const Ref<Level>& storey : all<Level>(document)) {
    const Ref<ViewPlan> plan = create->NewViewPlan("Lamps, " + storey->get_Name(), storey, ViewPlanType::CeilingPlan);
    const auto lamps = New<ElementSet>();
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfCategory(BuiltInCategory::OST_Rooms)) {
      const auto room = as<Architecture::Room>(e);
      if (room->get_Level() != storey || room->get_Area() == 0) continue;
      hangLamps(room, lamps);
      const Ref<BoundingBoxXYZ> box = room->get_BoundingBox(nullptr);
      const XYZ at = box->get_Min() * 0.65 + box->get_Max() * 0.35;
      create->NewRoomTag(room, {box->get_Min().get_X() + 3, at.get_Y()}, plan);
    }
    if (lamps->get_IsEmpty()) continue;
    std::printf("%s: %d lamps\n", storey->get_Name().c_str(), lamps->get_Size());
    create->NewElectricalSystem(lamps, Electrical::ElectricalSystemType::PowerCircuit)
        ->NewWires(plan, Electrical::WiringType::Arc);
    fitOnPaper(plan, 0.6, 0.6);
    sheet->AddView(plan, {x, 0.6});
    x += 0.6;
  }
  transaction.Commit();
}

class LightPlan : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentOpened([](auto&, const Ref<Events::DocumentOpenedEventArgs>& opened) {
      const Ref<Document> document = opened->get_Document();                    // null: it could not be opened
      if (document && document->get_PathName() == String("")) light(document);  // it has come from an IFC file
    });
    application->add_DocumentSavedAs([](auto&, const Ref<Events::DocumentSavedAsEventArgs>& saved) {
      const Ref<Document> document = saved->get_Document();
      drawSheets(document);
      const std::string path = document->get_PathName();
      document->Export(path.substr(0, path.rfind('/') + 1) + ".", "with lamps", New<IFCExportOptions>());
    });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(LightPlan, "Light plan", "3c7e51d8-92b4-4a06-8f1d-e07a64b5c913", "Tarsil examples")
