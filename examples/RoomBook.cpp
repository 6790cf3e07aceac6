// A room book. Whenever a model is saved, each storey gets a sheet with its rooms, coloured by their size, and a table
// of them. The same table lies beside the model as a text. What people write there into its last two columns is taken
// back when the model is opened again. Let Bungalow build a house with rooms first:
//
//   tarsil --add-in Bungalow.so --add-in RoomBook.so new save-as bungalow.tarsil close
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Analysis.h>
#include <tarsil/DB/Architecture.h>
#include <tarsil/DB/Events.h>
#include <fstream>
#include <sstream>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Analysis;
using Architecture::Room;

// Before a save, each level with enclosed rooms gets a sheet with a coloured plan and a table;
// after it the same rows go to a tab-separated text, and opening the model reads that text back
// into the rooms. This array binds both directions: rowsOf writes the columns in its order and
// takeBack finds the parameter by the same index. The drawing comes before the save so that it is
// stored with the model, the text after it, since its name follows from the path, which a save
// under a new name changes.
static constexpr BuiltInParameter columns[] = {BuiltInParameter::ROOM_NUMBER, BuiltInParameter::ROOM_NAME,
                                               BuiltInParameter::ROOM_AREA, BuiltInParameter::ROOM_DEPARTMENT,
                                               BuiltInParameter::ROOM_FINISH_FLOOR};
// Index of the first column that takeBack writes: 3 is the department and 4 the floor finish,
// while 0 to 2 identify or describe the room. A column put in before them must move this number
// along.
static constexpr int kFirstOfPeople = 3;

// A room that is not placed or not enclosed has the area zero and is left out, so what comes back
// has a place for its tag and a floor to colour.
static std::vector<Ref<Room>> roomsIn(const Ref<Document>& document, const Ref<Level>& level = nullptr) {
  std::vector<Ref<Room>> rooms;  // that are enclosed; without a level, of all
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfCategory(BuiltInCategory::OST_Rooms))
    if (const auto room = as<Room>(e); room->get_Area() > 0 && (!level || room->get_Level() == level))
      rooms.push_back(room);
  return rooms;
}

using Table = std::vector<std::vector<std::string>>;
static Table rowsOf(const std::vector<Ref<Room>>& rooms) {
  Table rows{{"Number", "Name", "Area", "Department", "Floor"}};
  for (const Ref<Room>& room : rooms) {
    rows.emplace_back();
    for (const BuiltInParameter column : columns) {
      const Ref<Parameter> value = room->get_Parameter(column);
      // The area is a number and has no string of its own; AsValueString gives it as the
      // document's units show it.
      rows.back().push_back(value->get_StorageType() == StorageType::String ? value->AsString()
                                                                            : value->AsValueString());
    }
  }
  return rows;
}

// --- the sheets

static ElementId coloursIn(const Ref<Document>& document) {
  // The style stays in the document from the first save on, so later saves find it by name and
  // keep its id. An id equal to ElementId() means there is none yet.
  if (const ElementId known = AnalysisDisplayStyle::FindByName(document, "Rooms"); known != ElementId()) return known;
  const auto colours = New<AnalysisDisplayColorSettings>();
  colours->set_MinColor(New<Color>(255, 245, 200));
  colours->set_MaxColor(New<Color>(140, 195, 150));
  const auto legend = New<AnalysisDisplayLegendSettings>();
  legend->set_ShowLegend(false);  // the table tells more
  const auto style = AnalysisDisplayStyle::CreateAnalysisDisplayStyle(
      document, "Rooms", New<AnalysisDisplayColoredSurfaceSettings>(), colours, legend);
  return style->get_Id();
}

static void colour(const Ref<View>& plan, const std::vector<Ref<Room>>& rooms) {
  const Ref<Document> document = plan->get_Document();
  const auto schema = New<AnalysisResultSchema>("Area", "of each room");
  schema->set_AnalysisDisplayStyleId(coloursIn(document));
  // The 1 is the number of values at a point and has to agree with the single area in each
  // ValueAtPoint below.
  const auto manager = SpatialFieldManager::CreateSpatialFieldManager(plan, 1);
  const int areas = manager->RegisterResult(schema);
  const auto calculator = New<SpatialElementGeometryCalculator>(document);
  for (const Ref<Room>& room : rooms)
    for (const Ref<Face>& face : calculator->CalculateSpatialElementGeometry(room)->GetGeometry()->get_Faces()) {
      // Normals point out of the room: about -1 in Z for the floor, 0 for walls, 1 for a level
      // ceiling. What lies above -0.9 is skipped.
      if (face->ComputeNormal({}).get_Z() > -0.9) continue;  // it is not the floor
      const auto box = face->GetBoundingBox();
      const std::vector middle{(box->get_Min() + box->get_Max()) / 2};
      const std::vector value{New<ValueAtPoint>(std::vector{room->get_Area()})};
      manager->UpdateSpatialFieldPrimitive(manager->AddSpatialFieldPrimitive(face, nullptr),
                                           New<FieldDomainPointsByUV>(middle), New<FieldValues>(value), areas);
    }
}

// Level 1 gives "Rooms of Level 1", for the plan and for the sheet. removeOld knows the plans by
// this beginning, so another text here would leave those of earlier saves in place.
static constexpr const char* kTitle = "Rooms of ";

// Where several people share a model, each may have drawn the sheet: so there are several, on plans of other names.
static void removeOld(const Ref<Document>& document, const std::string& title) {
  for (const Ref<ViewSheet>& sheet : all<ViewSheet>(document)) {
    if (sheet->get_Name() != String(title)) continue;
    for (const Ref<View>& view : sheet->get_Views())
      if (std::string(view->get_ViewName()).starts_with(kTitle)) document->Delete(view);
    document->Delete(sheet);
  }
  // What is left is a plan that lies on no sheet; it has to go too, because the new plan takes its
  // name.
  if (const auto alone = named<ViewPlan>(document, title.c_str())) document->Delete(alone);
}

static void drawBook(const Ref<Document>& document) {
  Transaction transaction(document, "Draw the room book");
  transaction.Start();
  for (const Ref<Level>& level : all<Level>(document)) {
    const std::string title = kTitle + std::string(level->get_Name());
    // This comes before the test for rooms, so a level that has lost its rooms loses its sheet as
    // well.
    removeOld(document, title);
    const std::vector<Ref<Room>> rooms = roomsIn(document, level);
    if (rooms.empty()) continue;

    const Ref<ViewPlan> plan = document->get_Create()->NewViewPlan(title, level, ViewPlanType::FloorPlan);
    fitOnPaper(plan, 0.75, 0.7);
    colour(plan, rooms);
    for (const Ref<Room>& room : rooms) {
      const XYZ middle = as<LocationPoint>(room->get_Location())->get_Point();
      document->get_Create()->NewRoomTag(room, {middle.get_X(), middle.get_Y()}, plan);
    }
    const Ref<ViewSheet> sheet = document->get_Create()->NewViewSheet(typeNamed(document, "Title block", "A3"));
    sheet->set_Name(title);
    sheet->AddView(plan, {0.46, 0.6});
    writeTable(sheet, {0.87, 0.9, 0}, {0, 0.07, 0.18, 0.27, 0.37, 0.46}, rowsOf(rooms));
  }
  transaction.Commit();
}

// --- the text

static std::string textBeside(const Ref<Document>& document) { return document->get_PathName() + ".rooms.txt"; }

static void writeText(const Ref<Document>& document) {
  std::ofstream text(textBeside(document));
  for (const std::vector<std::string>& row : rowsOf(roomsIn(document)))
    for (std::size_t i = 0; i < row.size(); ++i) text << row[i] << (i + 1 < row.size() ? '\t' : '\n');
}

static void takeBack(const Ref<Document>& document) {
  std::map<std::string, Ref<Room>> rooms;
  for (const Ref<Room>& room : roomsIn(document)) rooms[room->get_Number()] = room;
  Transaction transaction(document, "Take over the room book");
  transaction.Start();
  // Without a text the stream fails at once, no line is read and the transaction changes nothing.
  std::ifstream text(textBeside(document));
  for (std::string line; std::getline(text, line);) {
    std::istringstream row(line);
    Ref<Room> room;
    int column = 0;
    // Column 0 picks the room by its number, 1 and 2 are passed over, 3 and 4 are set. A row of
    // 101, Bath, 60 SF, Family, Tiles gives room 101 the department Family and the floor Tiles.
    for (std::string value; std::getline(row, value, '\t'); ++column)
      if (column == 0) room = rooms[value];  // null for the title, and for rooms that are gone
      else if (room && column >= kFirstOfPeople) room->get_Parameter(columns[column])->Set(String(value));
  }
  transaction.Commit();
}

class RoomBook : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    const auto before = [](auto&, const auto& saving) { drawBook(saving->get_Document()); };
    const auto after = [](auto&, const auto& saved) {
      writeText(saved->get_Document());
      drawSheets(saved->get_Document());
    };
    application->add_DocumentSaving(before);
    application->add_DocumentSavingAs(before);
    application->add_DocumentSaved(after);
    application->add_DocumentSavedAs(after);
    application->add_DocumentOpened([](auto&, const Ref<Events::DocumentOpenedEventArgs>& opened) {
      if (const Ref<Document> document = opened->get_Document()) takeBack(document);  // null: it could not be opened
    });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(RoomBook, "Room book", "f2a86c1d-3b70-4e95-8d4c-5a19e0b7c362", "Tarsil examples")
