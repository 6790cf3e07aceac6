// Schedules of panels, as views and on sheets.
#include "interface/DB/panelSchedules/PanelSchedule.h"
#include "engine/panelSchedules/PanelScheduleView.h"
#include "engine/views/Page.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/tables/TableCells.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/electricFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameter;
using enum SectionType;

// Two lamps in slots 7 and 2, and a motor in 1, 3 and 5.
struct PanelSchedules : ElectricModel {
  // Fields are set up in the order in which they are declared, and the later ones use the earlier:
  // the types, the panel, the circuits on it, then its schedule. Moved up, a field would read
  // others that are not made yet.
  Ref<FamilySymbol> lamp = loadElectricFamily(host, document, {});
  Ref<FamilySymbol> motor = loadElectricFamily(host, document,
                                               {"Motor", BuiltInCategory::OST_MechanicalEquipment, 3, 208});
  Ref<FamilySymbol> board = loadElectricFamily(host, document,
                                               {"Board", BuiltInCategory::OST_ElectricalEquipment, 3, 208});
  Instance panel = changed([&] {
    const Instance made = place(board, {});
    made->get_Parameter(QYN_ELEC_PANEL_NAME)->Set(String("Kitchen"));
    // Eight poles give eight slots, two to a row: four rows below the titles, with 1 and 2 in row
    // 1 and 7 and 8 in row 4.
    made->get_Parameter(QYN_ELEC_MAX_POLE_BREAKERS)->Set(8);
    return made;
  });
  std::vector<Circuit> circuits = changed([&] {
    std::vector<Circuit> made;
    for (const auto& [type, load] : {std::pair(lamp, 100), {lamp, 100}, {motor, 3000}}) {
      made.push_back(circuitOf({place(type, {}, load)}));
      made.back()->SelectPanel(panel);
    }
    // Starting at 1 gives the motor slots 1, 3 and 5. circuits[0], a lamp, then stands in 7, which
    // the tests read on the left of row 4.
    made[2]->get_Parameter(QYN_ELEC_CIRCUIT_START_SLOT)->Set(1);
    return made;
  });
  Ref<PanelScheduleView> schedule = changed(
      [&] { return PanelScheduleView::CreateInstanceView(document, panel->get_Id()); });

  // Joins the first cells of a body row with bars, so that an empty cell shows as two bars with
  // nothing between them.
  std::string row(int number, int cells) {
    std::string all;
    for (int column = 0; column < cells; ++column)
      all += (column ? "|" : "") + std::string(schedule->GetCellText(Body, number, column));
    return all;
  }
};

TEST_F(PanelSchedules, ShowWhoStandsInEachSlot) {
  // The motor's 3,000 VA are spread over three poles, 1,000 VA for each slot. Slot 1 has its share
  // in column 4, the first of the loads.
  EXPECT_EQ(row(1, 5), "1|Motor|20.00 A|3|1,000 VA");
  // Slot 3 has its share one column further right, in 5. Name, rating and number of poles stand in
  // the circuit's first row and are empty here.
  EXPECT_EQ(row(2, 7), "3|||||1,000 VA|");
  EXPECT_EQ(row(4, 5), "7|Lamp|20.00 A|1|100 VA");
  // The right half mirrors the left: the number of the slot is in the last column, 13, and the
  // name beside it in 12.
  EXPECT_EQ(schedule->GetCellText(Body, 1, 13), String("2"));
  EXPECT_EQ(schedule->GetCellText(Body, 1, 12), String("Lamp"));
  EXPECT_EQ(schedule->GetCellText(Header, 0, 0), String("Panel Kitchen"));
  EXPECT_EQ(schedule->GetCircuitByCell(2, 0)->get_Id(), circuits[2]->get_Id());
  EXPECT_FALSE(schedule->GetCircuitByCell(4, 13)) << "nobody stands in 8";
  EXPECT_EQ(schedule->GetSlotNumberByCell(4, 13), 8);
  // The slots end with row 4, so row 5 gives 0 and does not throw.
  EXPECT_EQ(schedule->GetSlotNumberByCell(5, 0), 0);
  EXPECT_TRUE(schedule->IsCellInPhaseLoads(1, 4) && !schedule->IsCellInPhaseLoads(1, 3));
  // The schedule goes with its panel, and reading it throws from then on. The circuits outlive
  // both.
  changed([&] { document->Delete(panel); });
  EXPECT_THROW(schedule->GetCellText(Body, 1, 0), InvalidObjectException);
  EXPECT_NEAR(circuits[0]->get_ApparentLoad(), 100 * VA, 1e-9) << "circuits keep their loads";
}

TEST_F(PanelSchedules, WriteThroughToTheCircuit) {
  changed([&] {
    // Row 4 on the left is slot 7, so column 1 writes the load name of circuits[0] and column 2
    // its rating.
    EXPECT_TRUE(schedule->SetParamValue(Body, 4, 1, "Hall"));
    EXPECT_TRUE(schedule->SetParamValue(Body, 4, 2, "16 A"));
    // Text that cannot be read as a current gives false, and the 16 A from the line before must
    // stay. Null is another matter: it throws.
    EXPECT_FALSE(schedule->SetParamValue(Body, 4, 2, "much"));
    EXPECT_FALSE(schedule->SetParamValue(Body, 4, 12, "Hall")) << "the slot is empty";
    EXPECT_THROW(schedule->SetParamValue(Body, 4, 1, nullptr), ArgumentNullException);
  });
  EXPECT_EQ(circuits[0]->get_LoadName(), String("Hall"));
  EXPECT_EQ(circuits[0]->get_Rating(), 16);
  changed([&] {
    // Column 1 now stands for the circuit's notes, so writing to the same cell as before reaches
    // another parameter.
    schedule->GetSectionData(Body)->SetCellParamIdAndCategoryId(1, ElementId(QYN_ELEC_CIRCUIT_NOTES_PARAM),
                                                                ElementId(BuiltInCategory::OST_ElectricalCircuit));
    EXPECT_TRUE(schedule->SetParamValue(Body, 4, 1, "Can be dimmed"));
    EXPECT_TRUE(schedule->SetParamValue(Header, 1, 1, "Behind the door"));
  });
  EXPECT_EQ(schedule->GetCellText(Body, 4, 1), String("Can be dimmed"));
  EXPECT_EQ(circuits[0]->get_Parameter(QYN_ELEC_CIRCUIT_NOTES_PARAM)->AsString(), String("Can be dimmed"));
  EXPECT_EQ(panel->get_Parameter(QYN_ELEC_PANEL_SCHEDULE_HEADER_NOTES_PARAM)->AsString(), String("Behind the door"));
}

TEST_F(PanelSchedules, KeepWhatWasDoneToThem) {
  // Taken before the changes and read after them: it must still show the table when rows have been
  // added.
  const Ref<TableSectionData> body = schedule->GetSectionData(Body);
  changed([&] {
    body->SetColumnWidth(1, 0.3);
    body->SetRowHeight(2, 0.05);
    const auto style = New<TableCellStyle>();
    style->set_IsFontBold(true);
    body->SetCellStyle(4, 1, style);
    body->SetCellText(3, 12, "by hand");
  });
  changed([&] {
    // From slot 3 on, the motor's name moves from row 1 to row 2. With 24 poles there are 24 / 2 +
    // 1 = 13 rows. Widths, styles and texts set by hand stay with their row and column and do not
    // follow a circuit.
    circuits[2]->get_Parameter(QYN_ELEC_CIRCUIT_START_SLOT)->Set(3);
    panel->get_Parameter(QYN_ELEC_MAX_POLE_BREAKERS)->Set(24);
  });
  EXPECT_EQ(body->get_NumberOfRows(), 13);
  EXPECT_EQ(body->GetColumnWidth(1), 0.3);
  EXPECT_EQ(body->GetRowHeight(2), 0.05);
  EXPECT_TRUE(body->GetTableCellStyle(4, 1)->get_IsFontBold());
  EXPECT_EQ(body->GetCellText(3, 12), String("by hand"));
  EXPECT_EQ(schedule->GetCellText(Body, 2, 1), String("Motor"));
}

TEST_F(PanelSchedules, ShowLoadsInSevenWays) {
  using enum PanelSchedulePhaseLoadType;
  const Ref<PanelScheduleData> data = schedule->GetTableData();
  struct Row {
    PanelSchedulePhaseLoadType type;
    int columns;
    const char* first;  // from the fifth column on
  };
  // Number, name, rating and poles on both sides make 8 columns. Loads add three to each side
  // (14), three shared by both (11) or one to each side (10). Without loads, column 4 already
  // belongs to the right half, and its "1" is the lamp's number of poles.
  for (const Row& r : {Row{NoLoadInformation, 8, "1"},
                       {LoadsByPhaseInSplitColumns, 14, "1,000 VA"},
                       {MirroredPhaseColumns, 14, "1,000 VA"},
                       {LoadsByPhaseInSharedColumns, 11, "1,000 VA / 100 VA"},
                       {LoadsByPhase, 14, "1,000 VA"},
                       {TotalLoadOnlyPerCircuit, 10, "3,000 VA"},
                       {SeperatePhaseLoadsPerCircuit, 10, "1,000 VA"}}) {
    changed([&] { data->UpdateCircuitTableForTemplate(r.type, 8, false); });
    EXPECT_EQ(schedule->GetSectionData(Body)->get_NumberOfColumns(), r.columns) << int(r.type);
    EXPECT_EQ(schedule->GetCellText(Body, 1, 4), String(r.first)) << int(r.type);
  }
  changed([&] {
    // As currents, the motor's load is 3,000 VA / (208 V x 1.732) = 8.33 A. With a single row for
    // the circuit, its first cell names all three slots.
    data->UpdateCircuitTableForTemplate(TotalLoadOnlyPerCircuit, 8, true);
    data->set_ShowMultipleRowsForMultiphaseCircuits(false);
  });
  EXPECT_EQ(schedule->GetCellText(Body, 1, 4), String("8.33 A"));
  EXPECT_EQ(schedule->GetCellText(Body, 1, 0), String("1,3,5"));
}

TEST_F(PanelSchedules, SumUpKindsOfLoads) {
  const Ref<PanelScheduleData> data = schedule->GetTableData();
  const std::size_t kinds = data->GetLoadClassifications().size();
  EXPECT_EQ(kinds, 6u);
  // Row 0 holds the titles and has no kind, so the kind with index 0 stands in row 1.
  EXPECT_EQ(schedule->GetLoadClassificationName(1, 0), String("Lighting"));
  EXPECT_EQ(schedule->GetLoadClassificationId(0), ElementId());
  changed([&] {
    const ElementId first = data->GetLoadClassifications()[0];
    // Adding a kind that is there changes nothing. Once removed, it is added at the end: index 5,
    // row 6.
    EXPECT_FALSE(data->AddLoadClassification(first));
    data->RemoveLoadClassification(0);
    EXPECT_TRUE(data->AddLoadClassification(first));
    // Six kinds have the indices 0 to 5, so 6 is the first that is refused.
    EXPECT_THROW(data->RemoveLoadClassification(6), ArgumentOutOfRangeException);
    EXPECT_THROW(data->SetLoadClassifications({panel->get_Id()}), ArgumentException);
  });
  EXPECT_EQ(schedule->GetLoadClassificationName(6, 0), String("Lighting"));
  // Row 1 now holds the kind that was second. Deleting it leaves five kinds and the titles, six
  // rows in all, and Lighting moves up from row 6 to row 5.
  changed([&] { document->Delete(document->get_Element(schedule->GetLoadClassificationId(1))); });
  EXPECT_EQ(data->GetLoadClassifications().size(), kinds - 1) << "its row is gone, too";
  EXPECT_EQ(schedule->GetSectionData(Summary)->get_NumberOfRows(), int(kinds));
  EXPECT_EQ(schedule->GetLoadClassificationName(5, 0), String("Lighting"));
}

// Its things say nothing of their kind: below its rows stands their sum.
TEST_F(PanelSchedules, LeaveNoLoadOutOfTheirSummary) {
  const auto spot = loadElectricFamily(host, document, {.family = "Spot", .kindOfLoad = "Lighting"});
  const Circuit ofSpot = changed([&] {
    const Circuit made = circuitOf({place(spot, {}, 60)});
    made->SelectPanel(panel);
    return made;
  });
  // Lists the kinds that have a load, then the total from the footer, so that one text shows
  // whether the rows add up to it.
  const auto summary = [&] {
    std::string all;
    for (int row = 1; row < schedule->GetSectionData(Summary)->get_NumberOfRows(); ++row)
      if (const String load = schedule->GetCellText(Summary, row, 1); load != String("0 VA"))
        all += std::string(schedule->GetCellText(Summary, row, 0)) + " " + std::string(load) + "; ";
    return all + std::string(schedule->GetCellText(Footer, 0, 0));
  };
  // The lamps and the motor name no kind: 100 + 100 + 3,000 = 3,200 VA go to Other. With the
  // spot's 60 VA that makes 3,260 VA.
  EXPECT_EQ(summary(), "Lighting 60 VA; Other 3,200 VA; Total connected load: 3,260 VA");
  EXPECT_EQ(circuits[0]->get_LoadClassifications(), String("Other"));
  // Without Lighting, the spot's 60 VA must move to Other and not drop out, so the total stays the
  // same.
  changed([&] { document->Delete(document->get_Element(schedule->GetLoadClassificationId(1))); });
  EXPECT_EQ(summary(), "Other 3,260 VA; Total connected load: 3,260 VA");
  EXPECT_EQ(ofSpot->get_LoadClassifications(), String("Other")) << "its own is gone";
  // Takes back the deletion. The spot must find its kind again, though it counted as Other in the
  // meantime.
  document->native().undo();
  EXPECT_EQ(ofSpot->get_LoadClassifications(), String("Lighting"));
}

TEST_F(PanelSchedules, HideTheThirdPhase) {
  const Ref<PanelScheduleData> data = schedule->GetTableData();
  // The engine's view tells which columns are shown; the sum of the body's widths leaves out the
  // others.
  const auto& native = static_cast<const eng::PanelScheduleView&>(schedule->native());
  const auto widths = [&] {
    double header = 0, body = 0;
    for (const int column : {0, 1}) header += schedule->GetSectionData(Header)->GetColumnWidth(column);
    for (int column = 0; column < 14; ++column)
      if (native.showsColumn(Body, column)) body += schedule->GetSectionData(Body)->GetColumnWidth(column);
    return std::pair(header, body);
  };
  const double whole = widths().second;
  changed([&] { data->set_IsThirdPhaseHidden(true); });
  EXPECT_LT(widths().second, whole - 0.1);
  // The header has no column for a phase, so its two columns must shrink and grow with what the
  // body shows.
  EXPECT_NEAR(widths().first, widths().second, 1e-9) << "the header is as wide as the slots";
  changed([&] { data->set_IsThirdPhaseHidden(false); });
  EXPECT_NEAR(widths().first, whole, 1e-9);
}

TEST_F(PanelSchedules, AreMadeFromTemplates) {
  using Template = PanelScheduleTemplate;
  EXPECT_TRUE(
      Template::IsValidPanelConfiguration(PanelScheduleType::Branch, PanelConfiguration::TwoColumnsCircuitsDown));
  // The layout that a branch panel takes is refused for a data panel: which ones are valid depends
  // on the type.
  EXPECT_FALSE(
      Template::IsValidPanelConfiguration(PanelScheduleType::Data, PanelConfiguration::TwoColumnsCircuitsDown));
  EXPECT_FALSE(Template::IsValidType(PanelScheduleType::Unknown));
  const auto usual = as<Template>(document->get_Element(schedule->GetTemplate()));
  EXPECT_TRUE(usual->get_IsDefault() && usual->get_IsBranchPanelSchedule());
  const auto own = changed([&] {
    EXPECT_THROW(Template::Create(document, PanelScheduleType::Unknown, PanelConfiguration::OneColumn, "X"),
                 ArgumentException);
    return Template::Create(document, PanelScheduleType::Branch, PanelConfiguration::OneColumn, "Own");
  });
  EXPECT_FALSE(own->get_IsDefault());
  changed([&] {
    // The width is set in the template alone and reaches the schedule when that is generated from
    // it.
    own->GetSectionData(Body)->SetColumnWidth(0, 0.2);
    schedule->GenerateInstanceFromTemplate(own->get_Id());
  });
  EXPECT_EQ(schedule->GetSectionData(Body)->GetColumnWidth(0), 0.2);
  // In one column each of the eight slots has a row of its own: 8 + 1 for the titles.
  EXPECT_EQ(schedule->GetSectionData(Body)->get_NumberOfRows(), 9);
  const Ref<PanelScheduleData> data = own->GetTableData();
  changed([&] { document->Delete(own); });
  // The data is no copy: it belongs to the template and cannot be read once that is deleted.
  EXPECT_THROW(data->get_NumberOfSlots(), InvalidObjectException);
}

TEST_F(PanelSchedules, StandOnSheetsInSegments) {
  const auto sheet = changed([&] { return document->get_Create()->NewViewSheet(nullptr); });
  // Draws the sheet afresh at each call, so that the numbers of texts before and after a change
  // can be compared.
  const auto texts = [&] { return eng::draw(eng::takePage(static_cast<const eng::DBView&>(sheet->native()))).texts; };
  const std::size_t before = texts().size();
  const auto placed = changed([&] {
    EXPECT_THROW(PanelScheduleSheetInstance::Create(document, schedule->get_Id(), first<ViewPlan>()),
                 ArgumentException);
    return PanelScheduleSheetInstance::Create(document, schedule->get_Id(), sheet);
  });
  changed([&] { placed->set_Origin({0.5, 0.8, 0}); });
  const std::size_t whole = texts().size();
  EXPECT_GT(whole, before + 20);
  changed([&] {
    // The four rows of slots become 2 + 2. There is no segment 2 yet, and -1 is refused in the
    // same way. Segment 1 then becomes 1 + 1 and cannot be split again.
    EXPECT_TRUE(placed->SplitSegment(0));
    EXPECT_FALSE(placed->SplitSegment(2));
    EXPECT_FALSE(placed->SplitSegment(-1));
    EXPECT_TRUE(placed->SplitSegment(1));
    EXPECT_FALSE(placed->SplitSegment(1)) << "one row is left";
  });
  // Two splits succeeded, and each repeats the 14 titles of the columns. The texts of the slots
  // only change their place.
  EXPECT_EQ(texts().size(), whole + 2 * 14) << "the titles stand above each segment";
  // What was placed on the sheet goes with its schedule, and no text of it is left.
  changed([&] { document->Delete(schedule); });
  EXPECT_EQ(texts().size(), before);
}

TEST_F(PanelSchedules, HaveFontsThatAreTypesOfTexts) {
  const auto black = New<Color>(0, 0, 0);
  // Asking for a font does not make one: the id is invalid until AddFontId has been called, and
  // the same one from then on.
  EXPECT_EQ(schedule->GetFontId("Serif", 0.02, black), ElementId());
  const ElementId made = changed([&] { return schedule->AddFontId("Serif", 0.02, black); });
  EXPECT_EQ(schedule->GetFontId("Serif", 0.02, black), made);
  changed([&] { schedule->RefreshAllFontIds(); });
  EXPECT_NE(schedule->GetFontId(Header, 0, 0), ElementId());
}
