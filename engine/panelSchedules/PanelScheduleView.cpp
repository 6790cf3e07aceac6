/*
 * Lays out the table of a panel's circuits and works out what its cells say. The settings in data
 * choose the columns, and data.sides remembers for each body column which side of the panel it
 * shows, so both must change together. A cell's text goes from row and column to a slot, from
 * there to the circuit in it, and then to a parameter or a sum of loads. Templates own a schedule
 * without a panel; a new schedule copies its look and is then fitted to its panel.
 */
#include "engine/panelSchedules/PanelScheduleView.h"
#include <charconv>
#include "engine/circuits/ElectricalLoads.h"
#include "engine/circuits/Panel.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/document/names.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "engine/parameters/valueText.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;
using LoadType = PanelSchedulePhaseLoadType;

static constexpr double mm = kMillimetre;

// Null for a table that is no schedule of a panel.
const PanelScheduleData* PanelScheduleData::find(const TableView& owner) {
  const auto* schedule = cast<PanelScheduleView>(&owner);
  return schedule ? &schedule->data : nullptr;
}
// The left and right halves mirror each other only with two columns of slots. Plain phase columns
// run A, B, C on both sides, and split or shared ones lie in the middle for both, so these three
// do not count.
bool PanelScheduleData::isSymmetric() const {
  return slots.columns() == 2 && phaseLoads != LoadType::LoadsByPhase &&
         phaseLoads != LoadType::LoadsByPhaseInSplitColumns && phaseLoads != LoadType::LoadsByPhaseInSharedColumns;
}

// --- its columns

struct LoadColumn {
  // Both are negative, so one test for phase < 0 tells a column that is not bound to a single
  // phase.
  enum { OfRow = -2, OfAll = -1 };
  const char* title;
  BuiltInParameter load, current;
  int phase;
};
// columnsOf picks these by index: 0 to 2 are the phases, 3 the circuit's total, 4 the load of each
// row. The last has the same parameter twice, so for it the choice between load and current shows
// only in how getSlotText formats the value.
static constexpr LoadColumn loadColumns[]{
    {"A", QYN_ELEC_APPARENT_LOAD_PHASEA, QYN_ELEC_APPARENT_CURRENT_PHASEA_PARAM, 0},
    {"B", QYN_ELEC_APPARENT_LOAD_PHASEB, QYN_ELEC_APPARENT_CURRENT_PHASEB_PARAM, 1},
    {"C", QYN_ELEC_APPARENT_LOAD_PHASEC, QYN_ELEC_APPARENT_CURRENT_PHASEC_PARAM, 2},
    {"Load", QYN_ELEC_APPARENT_LOAD, QYN_ELEC_APPARENT_CURRENT_PARAM, LoadColumn::OfAll},
    {"Load", QYN_ELEC_APPARENT_LOAD_PHASE1, QYN_ELEC_APPARENT_LOAD_PHASE1, LoadColumn::OfRow}};
// Matches the load as well as the current, so a column is recognised whichever of them it shows.
// Null means that the parameter is no load column, such as the rating.
static const LoadColumn* findLoadColumn(ElementId paramId) {
  const auto found = std::find_if(std::begin(loadColumns), std::end(loadColumns),
                                  [&](const LoadColumn& c) { return paramId == c.load || paramId == c.current; });
  return found == std::end(loadColumns) ? nullptr : found;
}

struct Column {
  const char* title;
  BuiltInParameter shows;
  double width;
  bool isNumber;
  // 0 is the left slot of a row, 1 the right one, and 2 both in one shared column.
  int side = 0;
};
// Gives the columns from left to right. A branch panel with two columns of slots and mirrored
// phases gets No., Load, Rating, Poles, A, B, C and then C, B, A, Poles, Rating, Load, No., which
// makes 14.
static std::vector<Column> columnsOf(const PanelScheduleData& data) {
  std::vector<Column> left{{"No.", QYN_ELEC_CIRCUIT_START_SLOT, 10 * mm, true},
                           {"Load", QYN_ELEC_CIRCUIT_NAME, 40 * mm, false}};
  if (data.type != PanelScheduleType::Data) {
    left.push_back({"Rating", QYN_ELEC_CIRCUIT_RATING_PARAM, 16 * mm, true});
    left.push_back({"Poles", QYN_ELEC_NUMBER_OF_POLES, 13 * mm, true});
  }
  const auto load = [&](int i, int side) {
    const LoadColumn& c = loadColumns[i];
    return Column{c.title, data.phasesAsCurrents ? c.current : c.load, 18 * mm, true, side};
  };
  const bool isTwofold = data.slots.columns() == 2;
  // Two lists grow at once: "all" from the left edge inwards, "right" from the middle outwards.
  // They are joined after the switch.
  std::vector<Column> all = left, right;
  switch (data.phaseLoads) {
    case LoadType::NoLoadInformation:
      break;
    case LoadType::LoadsByPhaseInSplitColumns:
      // The sides alternate within each phase: A left, A right, B left and so on.
      for (int phase = 0; phase < 3; ++phase)
        for (int side = 0; side < (isTwofold ? 2 : 1); ++side) all.push_back(load(phase, side));
      break;
    case LoadType::LoadsByPhaseInSharedColumns:
      // Side 2 makes getParameterText join the texts of both slots. With one column of slots there
      // is nothing to join, so the side is 0.
      for (int phase = 0; phase < 3; ++phase) all.push_back(load(phase, isTwofold ? 2 : 0));
      break;
    case LoadType::MirroredPhaseColumns:
      // The right half counts down, 2 - phase, so that C lies next to C in the middle and A is
      // outermost of the phases.
      for (int phase = 0; phase < 3; ++phase) all.push_back(load(phase, 0)), right.push_back(load(2 - phase, 1));
      break;
    case LoadType::LoadsByPhase:
      for (int phase = 0; phase < 3; ++phase) all.push_back(load(phase, 0)), right.push_back(load(phase, 1));
      break;
    case LoadType::TotalLoadOnlyPerCircuit:
    case LoadType::SeperatePhaseLoadsPerCircuit:
      for (const int side : {0, 1})
        (side ? right : all).push_back(load(data.phaseLoads == LoadType::TotalLoadOnlyPerCircuit ? 3 : 4, side));
      break;
  }
  // What was gathered for the right half is dropped here when the panel has one column of slots.
  if (!isTwofold) return all;
  all.insert(all.end(), right.begin(), right.end());
  // The left columns in reverse, so that the slot numbers stand at both outer edges.
  for (auto c = left.rbegin(); c != left.rend(); ++c) all.push_back({c->title, c->shows, c->width, c->isNumber, 1});
  return all;
}

// --- how it is laid out

static TableCellStyle styleOf(bool isNumber, bool isTitle) {
  TableCellStyle style;
  if (isNumber) style.fontHorizontalAlignment = HorizontalAlignmentStyle::Right;
  style.fontBold = isTitle;
  if (isTitle) style.backgroundColor = 0xE8E8E8;
  return style;
}
static TableContent parameterOf(BuiltInParameter id, BuiltInCategory category) {
  return {.paramId = id, .categoryId = category};
}
static void setTitle(TableSectionData& section, int column, const char* text, bool isNumber, bool isUpright) {
  // A title over numbers is right-aligned like them, but not when upright, where the alignment
  // runs along the turned text.
  TableCellStyle style = styleOf(isNumber && !isUpright, true);
  if (isUpright) style.textOrientation = 90;
  section.setCellText(0, column, text);
  section.setCellStyle(0, column, style);
}
static constexpr double kUprightTitle = 18 * mm;

// Builds the body from nothing according to data. Widths, styles and texts that users gave the old
// body are lost, so callers use it only where the columns themselves change.
void PanelScheduleView::layOutBody() {
  const std::vector<Column> columns = columnsOf(data);
  TableSectionData body;
  // The one setting of the old body that is carried over.
  body.hideSection = table.body.hideSection;
  body.setNumberOfColumns(int(columns.size()));
  body.setNumberOfRows(1 + getNumberOfCircuitRows());
  // Refilled in step with the columns, one entry for each; getSlot and getParameterText look up a
  // column's side here.
  data.sides.clear();
  for (int i = 0; i < int(columns.size()); ++i) {
    const Column& c = columns[std::size_t(i)];
    body.setColumnWidth(i, c.width);
    // Content and style are given to the column as a whole; only the title row gets cells of its
    // own. So a change in the number of circuits needs no more than a new number of rows.
    body.setContent(i, CellType::Parameter, parameterOf(c.shows, BuiltInCategory::OST_ElectricalCircuit));
    body.setCellStyle(i, styleOf(c.isNumber, false));
    setTitle(body, i, c.title, c.isNumber, data.hasUprightTitles);
    data.sides.appendOne(c.side);
  }
  if (data.hasUprightTitles) body.setRowHeight(0, kUprightTitle);
  table.body = body;
}

// A combined parameter with a single part, since that can carry a label before the value.
// setParamValue accepts just such cells of one part for writing.
static void setLabel(TableSectionData& section, int row, int column, const char* label, BuiltInParameter id) {
  const TableCellCombinedParameterData part{
      .categoryId = BuiltInCategory::OST_ElectricalEquipment, .paramId = id, .prefix = label};
  section.setContent(row, column, CellType::CombinedParameter, TableContent{.combined = {part}});
}

// Starts the whole table afresh from the given settings. The body comes first, because header and
// footer take their widths from it.
void PanelScheduleView::layOut(const PanelScheduleData& as) {
  data = as;
  table = {};
  layOutBody();
  const double half = table.body.getWidth() / 2;
  for (TableSectionData* section : {&table.header, &table.footer}) {
    section->setNumberOfColumns(2);
    section->setNumberOfRows(2);
    for (const int column : {0, 1}) section->setColumnWidth(column, half);
  }
  TableSectionData& header = table.header;
  TableCellStyle name = styleOf(false, false);
  name.fontBold = true;
  name.textSize = 4 * mm;
  setLabel(header, 0, 0, "Panel ", QYN_ELEC_PANEL_NAME);
  header.setCellStyle(0, 0, name);
  header.setRowHeight(0, 10 * mm);
  setLabel(header, 0, 1, "", QYN_FAMILY_CONTENT_DISTRIBUTION_SYSTEM);
  setLabel(header, 1, 0, "Supply from: ", QYN_ELEC_PANEL_SUPPLY_FROM_PARAM);
  setLabel(header, 1, 1, "", QYN_ELEC_PANEL_SCHEDULE_HEADER_NOTES_PARAM);
  setLabel(table.footer, 0, 0, "Total connected load: ", QYN_ELEC_PANEL_TOTALLOAD_PARAM);
  setLabel(table.footer, 0, 1, "Total demand load: ", QYN_ELEC_PANEL_TOTALESTLOAD_PARAM);
  setLabel(table.footer, 1, 0, "", QYN_ELEC_PANEL_SCHEDULE_FOOTER_NOTES_PARAM);
  // The notes take both columns of the lower row.
  table.footer.mergeCells({1, 0, 1, 1});

  static constexpr struct {
    const char* title;
    BuiltInParameter shows;
    double width;
  } kinds[]{{"Kind of load", QYN_ELEC_LOADSUMMARY_LOADCLASSIFICATION_PARAM, 60 * mm},
            {"Connected", QYN_ELEC_LOADSUMMARY_CONNECTED_LOAD_PARAM, 28 * mm},
            {"Demand factor", QYN_ELEC_LOADSUMMARY_DEMAND_FACTOR_PARAM, 30 * mm},
            {"Demand", QYN_ELEC_LOADSUMMARY_DEMAND_LOAD_PARAM, 28 * mm}};
  TableSectionData& summary = table.summary;
  summary.setNumberOfColumns(int(std::size(kinds)));
  // One row of titles, then one for each kind of load in the order of data.classifications.
  summary.setNumberOfRows(1 + data.classifications.size());
  for (int i = 0; i < int(std::size(kinds)); ++i) {
    summary.setColumnWidth(i, kinds[i].width);
    summary.setContent(i, CellType::Parameter, parameterOf(kinds[i].shows, BuiltInCategory::OST_ElectricalEquipment));
    // The first column holds names; the others hold numbers.
    summary.setCellStyle(i, styleOf(i > 0, false));
    setTitle(summary, i, kinds[i].title, i > 0, data.hasUprightSummaryTitles);
  }
  // A data panel shows neither loads nor their sums, so both sections are hidden.
  if (data.type == PanelScheduleType::Data) summary.hideSection = table.footer.hideSection = true;
}

// Runs a change to the columns and then stretches header and footer in proportion, so that they
// stay as wide as the visible body. If a hidden column of 18 mm takes the body from 200 to 182 mm,
// a header column of 100 mm becomes 91 mm.
void PanelScheduleView::changeBody(FunctionRef<void()> change) {
  const auto width = [&] {
    double sum = 0;
    for (int i = 0; i < table.body.getNumberOfColumns(); ++i)
      if (showsColumn(SectionType::Body, i)) sum += table.body.getColumnWidth(i);
    return sum;
  };
  const double before = width();
  change();
  const double now = width();
  // A width of zero before cannot be divided by, and one of zero now would flatten header and
  // footer for good, as later changes only multiply.
  if (before == now || before <= 0 || now <= 0) return;
  for (TableSectionData* section : {&table.header, &table.footer})
    for (int i = 0; i < section->getNumberOfColumns(); ++i)
      section->setColumnWidth(i, section->getColumnWidth(i) * now / before);
}
// Takes the reason as a pointer to its flag. The user's wish and the panel's lack of a third line
// are kept apart, so that withdrawing one does not bring the column back while the other holds.
void PanelScheduleView::hideThirdPhase(bool PanelScheduleData::*because, bool hides) {
  changeBody([&] { data.*because = hides; });
}

void PanelScheduleView::setCircuitTable(PanelSchedulePhaseLoadType loads, int slots, bool asCurrents) {
  // Works on a copy and checks everything first, so that a refused call leaves the schedule as it
  // was.
  SlotPlan plan = data.slots;
  plan.count = slots;
  if (!isMember(loads)) throw ArgumentOutOfRangeException("newType", "There is no such way to show loads.");
  if (!plan.isPossible()) throw ArgumentOutOfRangeException("nNumSlots", "No panel has so many slots.");
  data.slots = plan;
  // Only a different choice of load columns needs a new body. Otherwise just the number of rows
  // changes, which keeps the widths and styles that users have set.
  const bool isOther = loads != data.phaseLoads || asCurrents != data.phasesAsCurrents;
  if (isOther)
    changeBody([&] {
      data.phaseLoads = loads;
      data.phasesAsCurrents = asCurrents;
      layOutBody();
    });
  else table.body.setNumberOfRows(1 + getNumberOfCircuitRows());
}
void PanelScheduleView::setSlotsAs(const Element& panel) {
  data.slots.count = PanelData::slotsOf(panel).count;
  // The flag stands for fewer than three lines, so a panel with two lines loses the column of
  // phase C as well.
  hideThirdPhase(&PanelScheduleData::isPanelSinglePhase, Panel(panel).getLines() < 3);
  table.body.setNumberOfRows(1 + getNumberOfCircuitRows());
}

// Changes the title row alone, in body or summary, and keeps the other styles of its cells.
void PanelScheduleView::setUprightTitles(SectionType type, bool upright) {
  if (type != SectionType::Body && type != SectionType::Summary)
    throw ArgumentOutOfRangeException("sectionType", "Only slots and loads have titles.");
  const bool isBody = type == SectionType::Body;
  (isBody ? data.hasUprightTitles : data.hasUprightSummaryTitles) = upright;
  TableSectionData& own = isBody ? table.body : table.summary;
  for (int column = 0; column < own.getNumberOfColumns(); ++column) {
    TableCellStyle style = own.getTableCellStyle(0, column);
    style.textOrientation = upright ? 90 : 0;
    // Back to level, the alignment comes from the column's own style, since that of the title cell
    // was overwritten when it was turned. This relies on every column having a style, as the
    // layout gives it.
    style.fontHorizontalAlignment = upright ? HorizontalAlignmentStyle::Left
                                            : own.getCell(column).style->fontHorizontalAlignment;
    own.setCellStyle(0, column, style);
  }
  // The height of a newly made row is the one to return to.
  own.setRowHeight(0, upright ? kUprightTitle : TableRow().height.feet);
}

// All ids are checked before any is stored. The summary then has one row more than there are ids,
// for the titles.
void PanelScheduleView::setClassifications(const Arr<ElementId>& ids) {
  for (const ElementId id : ids)
    if (!document().find<ElectricalLoadClassification>(id))
      throw ArgumentException("The element is no kind of load.", "loadClassificaions");
  data.classifications = ids;
  table.summary.setNumberOfRows(1 + ids.size());
}
// Adds the kinds that the panel's loads have and the list lacks, at its end. Kinds already listed
// keep their places, even without a load. They must still exist, since setClassifications checks
// the whole list again.
void PanelScheduleView::updateLoadSummary() {
  Arr<ElementId> ids = data.classifications;
  if (const Loads* loads = getLoads())
    for (const LoadOfClass& c : loads->getKinds(document()))
      if (document().find<ElectricalLoadClassification>(c.classId) && findInArr(ids, c.classId) < 0)
        ids.appendOne(c.classId);
  setClassifications(ids);
}

// The panel's number of slots goes first, if the schedule follows the panel and its data is found;
// otherwise its own number holds. The arrangement of the slots comes from the schedule in either
// case.
SlotPlan PanelScheduleView::getSlots() const {
  const auto* panel = data.takesSlotsOfPanel ? document().find<PanelData>(panelDataId) : nullptr;
  return {panel ? panel->slots.count : data.slots.count, data.slots.configuration};
}
// Rows that stay keep what users have done to them.
void PanelScheduleView::regenerate(ADocument& document) const {
  // Nothing can be adjusted in a document that may not be changed now.
  if (!document.isModifiable()) return;
  const auto isGone = [](ElementId id) { return id == ElementId(); };
  // Ids that have become invalid are taken out before the rows of the summary are counted, as each
  // id stands for one row.
  if (std::any_of(data.classifications.begin(), data.classifications.end(), isGone)) {
    Arr<ElementId> left;
    for (const ElementId id : data.classifications)
      if (!isGone(id)) left.appendOne(id);
    document.edit(*this)->data.classifications = left;
  }
  const int rows = 1 + getNumberOfCircuitRows(), kinds = 1 + data.classifications.size();
  // Edits only where the number differs, so a schedule that already fits is not touched.
  if (table.body.getNumberOfRows() != rows) document.edit(*this)->table.body.setNumberOfRows(rows);
  if (table.summary.getNumberOfRows() != kinds) document.edit(*this)->table.summary.setNumberOfRows(kinds);
}

// --- what its cells show

const Loads* PanelScheduleView::getLoads() const {
  // Null without a panel, as for the schedule of a template. The cells then show empty slots.
  const Element* panel = document().find(panelId);
  return panel ? &document().overview<ElectricalLoads>().ofPanel(*panel) : nullptr;
}

int PanelScheduleView::getSlot(int nRow, int nCol) const {
  if (!isRowInCircuitTable(nRow) || nCol < 0 || nCol >= data.sides.size()) return 0;
  return getSlots().slotAt({nRow - 1, data.sides[nCol] == 1 ? 1 : 0});
}
// The list of taken slots is indexed by the slot's number. It may be shorter than the schedule,
// which can have its own number of slots, hence the check of its size.
static const QynElectricalSystem* circuitAt(const ADocument& document, const Loads* loads, int slot) {
  return loads && slot > 0 && std::size_t(slot) < loads->taken.size()
             ? document.find<QynElectricalSystem>(loads->taken[std::size_t(slot)])
             : nullptr;
}
const QynElectricalSystem* PanelScheduleView::getCircuit(int nRow, int nCol) const {
  return circuitAt(document(), getLoads(), getSlot(nRow, nCol));
}
// True for any load column, that of a circuit's total included, not just for A, B and C.
bool PanelScheduleView::isInPhaseLoads(int nRow, int nCol) const {
  return isRowInCircuitTable(nRow) && nCol >= 0 && nCol < table.body.getNumberOfColumns() &&
         findLoadColumn(table.body.getCell(nCol).content->paramId);
}

const Element* PanelScheduleView::getShown(SectionType type, int nRow, int nCol, ElementId categoryId) const {
  if (type == SectionType::Body) {
    // An invalid category asks for whatever is shown, and in the body that can only be a circuit.
    const bool isAsked = categoryId == ElementId() || categoryId == BuiltInCategory::OST_ElectricalCircuit;
    return isAsked ? getCircuit(nRow, nCol) : nullptr;
  }
  return TableView::getShown(type, nRow, nCol, categoryId);
}

// What a column says of a slot. The further rows of a circuit tell their slots and loads alone.
std::string PanelScheduleView::getSlotText(int slot, ElementId paramId, int) const {
  const Loads* loads = getLoads();
  const QynElectricalSystem* circuit = circuitAt(document(), loads, slot);
  // A circuit with several poles takes several slots; the first one carries its name, rating and
  // poles.
  const bool isFirst = circuit && circuit->startSlot == slot;
  if (paramId == QYN_ELEC_CIRCUIT_START_SLOT) {
    // An empty slot shows its own number. So does a taken one if all rows are shown and numbers
    // may repeat; otherwise the circuit's number appears once, at its first slot.
    if (!circuit || (!data.showsNumberOnce && data.showsAllRows)) return std::to_string(slot);
    return isFirst ? circuit->getNumber() : "";
  }
  if (!circuit) return {};
  const LoadColumn* column = findLoadColumn(paramId);
  if (!column) return isFirst ? getValueText(*circuit, paramId) : std::string();
  const Loads& own = circuit->getLoads();
  // Line i of the circuit's loads belongs to the i-th slot from this list.
  const std::vector<int> its = loads->slots.slotsFrom(circuit->startSlot, circuit->poles);
  double load = 0;
  const bool isWhole = column->phase == LoadColumn::OfAll;
  // Say a circuit takes slots 1, 3 and 5 with a load of 400 on each line. With all rows shown,
  // each slot has 400 in the column of its phase, and the total of 1200 stands at slot 1. With the
  // further rows hidden, slot 1 shows all three phases, each in its column, so that no load is
  // lost from view.
  for (std::size_t line = 0; line < its.size() && line < own.lines.size(); ++line) {
    const bool isHere = isWhole || !data.showsAllRows ? isFirst : its[line] == slot;
    const bool isOfPhase = column->phase < 0 || loads->phaseOf(its[line]) == column->phase;
    if (isHere && isOfPhase) load += own.lines[line].apparent;
  }
  // No load leaves the cell empty instead of showing a zero.
  if (load == 0) return {};
  const AUnits& units = getAUnits(document());
  if (!data.phasesAsCurrents) return formatValue(UnitType::UT_Electrical_Apparent_Power, units, load);
  // The total is turned into a current for the circuit as a whole, the load of a phase into that
  // of one line.
  return formatValue(UnitType::UT_Electrical_Current, units,
                     isWhole ? circuit->getCurrent(load) : circuit->getLineCurrent(load));
}

std::string PanelScheduleView::getParameterText(SectionType type, int nRow, int nCol, ElementId categoryId,
                                                ElementId paramId) const {
  // The rows of the summary are worked out from kinds of load, not from a parameter of one
  // element. Title rows, header and footer go to TableView.
  if (type == SectionType::Summary && nRow > 0) return getClassificationText(paramId, nRow);
  if (type != SectionType::Body || nRow == 0) return TableView::getParameterText(type, nRow, nCol, categoryId, paramId);
  const int slot = getSlot(nRow, nCol);
  if (slot == 0) return {};
  const std::string text = getSlotText(slot, paramId, nCol);
  // From here on the column is shared by both sides, and the text so far is that of the left slot.
  if (nCol >= data.sides.size() || data.sides[nCol] != 2) return text;
  const int other = getSlots().slotAt({nRow - 1, 1});  // both lie on the same line
  const std::string beside = other ? getSlotText(other, paramId, nCol) : std::string();
  // With 400 on the left and 600 on the right the cell reads "400 / 600". If one side is empty,
  // the other stands alone without the stroke.
  return text.empty() || beside.empty() ? text + beside : text + " / " + beside;
}

// Hides a row only when neither side begins a circuit there nor has a free slot, that is when it
// merely continues circuits from above.
bool PanelScheduleView::showsRow(SectionType type, int nRow) const {
  if (type != SectionType::Body || nRow == 0 || data.showsAllRows) return true;
  const SlotPlan slots = getSlots();
  const Loads* loads = getLoads();
  for (int side = 0; side < slots.columns(); ++side) {
    const int slot = slots.slotAt({nRow - 1, side});
    const QynElectricalSystem* circuit = circuitAt(document(), loads, slot);
    // A slot of 0 does not exist on this side and gives no reason to show the row.
    if (slot && (!circuit || circuit->startSlot == slot)) return true;
  }
  return false;
}
bool PanelScheduleView::showsColumn(SectionType type, int nCol) const {
  const TableSectionData& own = section(type);
  // Header and footer keep all their columns; their widths follow the body in changeBody.
  if (type != SectionType::Body && type != SectionType::Summary) return true;
  const ElementId shown = own.getCell(nCol).content->paramId;
  if (type == SectionType::Summary)
    return !data.showsOnlyConnectedLoads ||
           !(shown == QYN_ELEC_LOADSUMMARY_DEMAND_FACTOR_PARAM || shown == QYN_ELEC_LOADSUMMARY_DEMAND_LOAD_PARAM ||
             shown == QYN_ELEC_LOADSUMMARY_DEMAND_CURRENT_PARAM);
  const LoadColumn* column = findLoadColumn(shown);
  // Either reason hides the third phase, which has index 2. Columns that show no load, and those
  // with a total, stay.
  return !(data.isThirdPhaseHidden || data.isPanelSinglePhase) || !column || column->phase != 2;
}

// --- its loads by their kinds

ElementId PanelScheduleView::getClassificationId(int nRow) const {
  // Row 1 is the first kind, since row 0 has the titles. Outside the list the id is invalid, and
  // getClassificationText then gives an empty text.
  return nRow >= 1 && nRow <= data.classifications.size() ? data.classifications[nRow - 1] : ElementId();
}
std::string PanelScheduleView::getClassificationText(ElementId paramId, int nRow) const {
  const auto* kind = document().find<ElectricalLoadClassification>(getClassificationId(nRow));
  if (!kind) return {};
  if (paramId == QYN_ELEC_LOADSUMMARY_LOADCLASSIFICATION_PARAM) {
    static constexpr const char* groups[]{"Other: ", "Lighting: ", "Power: "};  // as spaces sort them
    // Clamped, so that a class beyond the three groups still finds a word in the table.
    return (data.showsGroups ? groups[std::clamp(int(kind->spaceLoadClass), 0, 2)] : "") + kind->name;
  }
  const Element* panel = document().find(panelId);
  if (!panel) return {};
  // Stays empty if the panel has no load of this kind, and the row then shows zero loads.
  LoadOfClass own;
  for (const LoadOfClass& c : getLoads()->getKinds(document()))
    if (c.classId == kind->id()) own = c;
  // The demand is worked out only where something is connected. With 10000 connected and 5000
  // needed the factor is 0.5; with nothing connected it is shown as 1, which avoids dividing by
  // zero.
  const double connected = own.load.apparent, needed = connected > 0 ? own.getDemand(document()) : 0;
  const AUnits& units = getAUnits(document());
  const auto asLoad = [&](double load) { return formatValue(UnitType::UT_Electrical_Apparent_Power, units, load); };
  const auto asCurrent = [&](double load) {
    return formatValue(UnitType::UT_Electrical_Current, units, Panel(*panel).getCurrent(load));
  };
  if (paramId == QYN_ELEC_LOADSUMMARY_CONNECTED_LOAD_PARAM) return asLoad(connected);
  if (paramId == QYN_ELEC_LOADSUMMARY_DEMAND_LOAD_PARAM) return asLoad(needed);
  if (paramId == QYN_ELEC_LOADSUMMARY_CONNECTED_CURRENT_PARAM) return asCurrent(connected);
  if (paramId == QYN_ELEC_LOADSUMMARY_DEMAND_CURRENT_PARAM) return asCurrent(needed);
  if (paramId == QYN_ELEC_LOADSUMMARY_DEMAND_FACTOR_PARAM)
    return formatValue(UnitType::UT_Electrical_Demand_Factor, units, connected > 0 ? needed / connected : 1);
  return {};
}

// Gives the number behind a load column, unformatted. Wrong ids throw, while a parameter that
// holds no number of type double counts as 0.
double PanelScheduleView::getApparentPhaseValue(ElementId circuitId, ElementId paramId) const {
  const auto* circuit = document().find<QynElectricalSystem>(circuitId);
  const LoadColumn* column = findLoadColumn(paramId);
  if (!circuit) throw ArgumentException("The element is no circuit.", "circuitId");
  if (!column) throw ArgumentException("It is no load of a phase.", "apparentLoadParam");
  const ParameterValue value = getParameterValue(*circuit, paramId);
  return std::holds_alternative<double>(value) ? std::get<double>(value) : 0;
}

// --- written by hand

static std::optional<ParameterValue> valueOfText(const Element& e, ElementId paramId, const std::string& text) {
  // An empty result means that the text does not fit the parameter's storage, and setParamValue
  // then writes nothing.
  switch (getCarriedParam(e, paramId).storage) {
    case StorageType::String:
      return text;
    case StorageType::Integer: {
      int number = 0;
      const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
      // The whole text must be the number: "12" is taken, while "12 A" is refused because reading
      // stops before the end.
      return error == std::errc() && end == text.data() + text.size() ? std::optional<ParameterValue>(number)
                                                                      : std::nullopt;
    }
    case StorageType::Double:
      // Read in the units of the document. A parameter without a type of unit cannot be written
      // this way.
      if (const auto type = unitTypeOf(e.document(), paramId))
        if (const auto number = parseValue(*type, getAUnits(e.document()), text)) return *number;
      return {};
    default:
      return {};
  }
}
// Writes a typed text to the element behind the cell. It gives false, and does not throw an
// ApplicationException, if the cell shows no parameter, the parameter is read-only, or the text or
// its value is refused.
bool PanelScheduleView::setParamValue(SectionType type, int nRow, int nCol, const std::string& value) {
  const TableCell& cell = section(type).getCell(nRow, nCol);
  // A text can be written back to one part, but could not be divided among several.
  const bool isCombined = cell.type == CellType::CombinedParameter && cell.content->combined.size() == 1;
  if (cell.type != CellType::Parameter && !isCombined) return false;
  const ElementId paramId = isCombined ? cell.content->combined[0].paramId : cell.content->paramId;
  // The summary's values are worked out from many loads, so there is no single element to write
  // to.
  const Element* shown = type == SectionType::Summary ? nullptr : getShown(type, nRow, nCol, {});
  if (!shown || getCarriedParam(*shown, paramId).readOnly) return false;
  const std::optional<ParameterValue> wanted = valueOfText(*shown, paramId, value);
  try {
    return wanted && setParameterValue(*shown, paramId, *wanted) == Err::None;
  } catch (const ApplicationException&) { return false; }  // a slot where it cannot stand
}

// --- templates

bool PanelScheduleView::isNamedAmong(const Element& other) const {
  const auto* schedule = cast<PanelScheduleView>(&other);
  // Schedules of templates carry the template's name, so they neither count as rivals nor are
  // compared with others.
  return schedule && !isPanelScheduleTemplate() && !schedule->isPanelScheduleTemplate();
}

// Table and data go together, because data.sides describes the columns of just this table.
void PanelScheduleView::copyLook(const PanelScheduleView& from) {
  table = from.table;
  data = from.data;
}
// Takes over the look and then fits it to the panel. The copy must come first, since it replaces
// the flag for the third phase and the kinds of load that are set after it. The schedule's own
// changes to its look are lost.
void PanelScheduleView::generateFrom(const PanelScheduleTemplate& from) {
  copyLook(from.getSchedule());
  templateId = from.id();
  if (const Element* panel = document().find(panelId)) {
    // A template has no panel to ask, so the flag it brings along is set anew here.
    hideThirdPhase(&PanelScheduleData::isPanelSinglePhase, Panel(*panel).getLines() < 3);
    updateLoadSummary();
  }
  // The copied body has as many rows as the template needed, not as many as this schedule needs.
  table.body.setNumberOfRows(1 + getNumberOfCircuitRows());
}
ElementId PanelScheduleView::create(const PanelScheduleTemplate& from, const Element& panel) {
  ADocument& document = panel.document();
  // Adds the panel's data if there is none yet, so that the schedule can refer to it.
  const Edit<PanelData> panelData = PanelData::getOrAdd(panel);
  const Edit<PanelScheduleView> made = document.add<PanelScheduleView>();
  // Set before generateFrom, which asks the panel for its lines and loads.
  made->panelId = made->targetId = panel.id();
  made->panelDataId = panelData->id();
  made->name = panelData->name.empty() ? "Panel schedule" : "Panel schedule " + panelData->name;
  made->generateFrom(from);
  makeNameUnique(*made);
  return made->id();
}

// Only branch panels may have their slots in two columns; the other types need the arrangement
// with one.
bool PanelScheduleTemplate::isValidConfiguration(PanelScheduleType type, PanelConfiguration configuration) {
  return isValidType(type) && isMember(configuration) &&
         (type == PanelScheduleType::Branch || configuration == PanelConfiguration::OneColumn);
}
ElementId PanelScheduleTemplate::getCategoryId() const {
  return type == PanelScheduleType::Data          ? BuiltInCategory::OST_DataPanelScheduleTemplates
         : type == PanelScheduleType::Switchboard ? BuiltInCategory::OST_SwitchboardScheduleTemplates
                                                  : BuiltInCategory::OST_BranchPanelScheduleTemplates;
}

ElementId PanelScheduleTemplate::create(ADocument& document, PanelScheduleType type, PanelConfiguration configuration,
                                        const std::string& name) {
  // Both checks come before the first element is added, so a refusal leaves nothing behind.
  if (!isValidConfiguration(type, configuration))
    throw ArgumentException("Schedules of this type cannot be laid out so.", "config");
  validateNameString(name, "strName");
  const Edit<PanelScheduleTemplate> made = document.add<PanelScheduleTemplate>();
  made->type = type;
  made->name = name;
  makeNameUnique(*made);
  PanelScheduleData data;
  data.type = type;
  data.slots.configuration = configuration;
  // The loads a new template starts with: none for data, plain phases for one column of slots, and
  // mirrored ones for two.
  data.phaseLoads = type == PanelScheduleType::Data                  ? LoadType::NoLoadInformation
                    : configuration == PanelConfiguration::OneColumn ? LoadType::LoadsByPhase
                                                                     : LoadType::MirroredPhaseColumns;
  // Lists every kind of load that the document has now. layOut counts the summary's rows from this
  // list, so it must be filled before.
  document.each<ElectricalLoadClassification>(
      [&](const ElectricalLoadClassification& e) { data.classifications.appendOne(e.id()); });
  const Edit<PanelScheduleView> schedule = document.add<PanelScheduleView>();
  // This link is how getSchedule finds the table again; the template itself does not hold its id.
  schedule->ownTemplateId = made->id();
  schedule->name = name;
  schedule->layOut(data);
  return made->id();
}

const PanelScheduleView& PanelScheduleTemplate::getSchedule() const {
  const auto own = document().users<&PanelScheduleView::ownTemplateId>(id());
  // Without a schedule that names this template as its owner there is no look to hand out.
  if (own.empty()) throw InvalidOperationException("The template has lost its table.");
  return *own[0];
}
// The first template of the type in the document's order, or null if it has none.
const PanelScheduleTemplate* PanelScheduleTemplate::findDefault(const ADocument& document, PanelScheduleType type) {
  const PanelScheduleTemplate* first = nullptr;
  document.each<PanelScheduleTemplate>([&](const PanelScheduleTemplate& own) {
    // The walk does not stop at a match, so the check for "first" keeps later ones from replacing
    // it.
    if (!first && own.type == type) first = &own;
  });
  return first;
}
const PanelScheduleTemplate* PanelScheduleTemplate::findFor(const Element& panel) {
  const ADocument& document = panel.document();
  // A panel without a base for power circuits gets a data schedule, whatever its part type is.
  // Only those with power are told apart as switchboards and branch panels. The result is null if
  // the document has no template of that type.
  const bool hasPower = Panel::findBase(panel, ElectricalSystemType::PowerCircuit);
  return findDefault(document, !hasPower                                ? PanelScheduleType::Data
                               : partOf(panel) == PartType::SwitchBoard ? PanelScheduleType::Switchboard
                                                                        : PanelScheduleType::Branch);
}

}  // namespace Vantrel::Engine
