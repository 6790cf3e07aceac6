/*
 * Gives access to panel schedules: their data, their templates, the views made for panels, their
 * cells and fonts, and their placing on sheets. The data object keeps no copy; it finds the
 * engine's schedule through the view that owns it, and its changes go back there through an edit.
 * A template has a schedule of its own, which serves as the pattern for others. Calls that create
 * or copy check the elements they are given first and begin the change after that.
 */
#include "interface/DB/panelSchedules/PanelSchedule.h"
#include <set>
#include "engine/circuits/Panel.h"
#include "engine/document/names.h"
#include "engine/families/FamilyInstance.h"
#include "engine/panelSchedules/PanelScheduleSheetInstance.h"
#include "engine/panelSchedules/PanelScheduleView.h"
#include "engine/texts/TextElement.h"
#include "interface/core/Property.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil::DB::Electrical {

using namespace Exceptions;
using enum BuiltInParameter;

// --- the data of a schedule

const PanelScheduleData::Engine& PanelScheduleData::native() const {
  // The data is looked up through the owning view at each call instead of being held. The
  // validation has to stand before the dereference, since the lookup may find nothing.
  const Engine* data = Engine::find(engine(owner()));
  validateNativeInstance(data);
  return *data;
}
// The cast is unchecked and relies on the owner being the view of a panel schedule, which is what
// dataOf hands to the constructor.
static const eng::PanelScheduleView& scheduleOf(const PanelScheduleData* data) {
  return static_cast<const eng::PanelScheduleView&>(engine(data->owner()));
}
// Changes that touch more than one plain field go through this edit, so that the schedule's own
// methods carry them out. The edit belongs to the caller and lasts as long as the caller keeps it.
static eng::Edit<eng::PanelScheduleView> editScheduleOf(const PanelScheduleData* data) {
  return documentOf(data).edit(scheduleOf(data));
}
static const eng::TableData& tableOf(const PanelScheduleData* data) { return scheduleOf(data).table; }

PanelScheduleType PanelScheduleData::get_ScheduleType() const { return get<&Engine::type>(this); }
Electrical::PanelConfiguration PanelScheduleData::get_PanelConfiguration() const {
  return call([&] { return engine(this).slots.configuration; });
}
PanelSchedulePhaseLoadType PanelScheduleData::get_PhaseLoadType() const { return get<&Engine::phaseLoads>(this); }
bool PanelScheduleData::get_PhasesAsCurrents() const { return get<&Engine::phasesAsCurrents>(this); }
// The count is asked of the schedule and not read from the slots in the data, where the
// configuration comes from.
int PanelScheduleData::get_NumberOfSlots() const {
  return call([&] { return scheduleOf(this).getSlots().count; });
}
int PanelScheduleData::GetNumberOfCircuitRows() const {
  return call([&] { return scheduleOf(this).getNumberOfCircuitRows(); });
}
bool PanelScheduleData::IsSymmetric() const { return get<&Engine::isSymmetric>(this); }
void PanelScheduleData::UpdateCircuitTableForInstance(const Ref<FamilyInstance>& pPanel) {
  call(
      this, [&](const eng::FamilyInstance& panel) { editScheduleOf(this)->setSlotsAs(panel); }, ARG(pPanel));
}
void PanelScheduleData::UpdateCircuitTableForTemplate(PanelSchedulePhaseLoadType newType, int nNumSlots,
                                                      bool bPhasesAsCurrents) {
  call([&] { editScheduleOf(this)->setCircuitTable(newType, nNumSlots, bPhasesAsCurrents); });
}

ElementId PanelScheduleData::get_BorderAroundSections() const { return get<&Engine::borderAroundSections>(this); }
void PanelScheduleData::SetBorderAroundSections(ElementId borderId) {
  set<&Engine::borderAroundSections>(this, ARG(borderId));
}
ElementId PanelScheduleData::get_BorderAroundSchedule() const { return get<&Engine::borderAroundSchedule>(this); }
void PanelScheduleData::SetBorderAroundSchedule(ElementId borderId) {
  set<&Engine::borderAroundSchedule>(this, ARG(borderId));
}
bool PanelScheduleData::get_IsHeaderSectionHidden() const {
  return call([&] { return tableOf(this).header.hideSection; });
}
bool PanelScheduleData::get_IsSummarySectionHidden() const {
  return call([&] { return tableOf(this).summary.hideSection; });
}
bool PanelScheduleData::get_IsFooterSectionHidden() const {
  return call([&] { return tableOf(this).footer.hideSection; });
}
void PanelScheduleData::UpdateIsSectionHidden(SectionType sectionType, bool bHide) {
  call([&] {
    scheduleOf(this).section(sectionType);  // refuses what is none
    // The line above must stay first. The table gives a null pointer for a section it does not
    // have, and the write below does not test for that. Refusing before the edit also leaves the
    // schedule untouched.
    const auto schedule = editScheduleOf(this);
    // The table hands out its sections as const, hence the cast. The edit is kept in a variable so
    // that it is still open while the flag is written.
    const_cast<eng::TableSectionData*>(schedule->table.getSectionData(sectionType))->hideSection = bHide;
  });
}
bool PanelScheduleData::get_BodyShowsVerticalHeaders() const { return get<&Engine::hasUprightTitles>(this); }
bool PanelScheduleData::get_SummaryShowsVerticalHeaders() const { return get<&Engine::hasUprightSummaryTitles>(this); }
void PanelScheduleData::UpdateVerticalHeadersInSection(SectionType sectionType, bool bVertical) {
  call([&] { editScheduleOf(this)->setUprightTitles(sectionType, bVertical); });
}

// Makes a getter and a setter for a flag that is simply stored in the data. A flag whose change
// has further effects on the schedule does not belong here; see the two setters for the third
// phase below.
#define FLAG(Name, field, argument)                                                \
  bool PanelScheduleData::get_##Name() const { return get<&Engine::field>(this); } \
  void PanelScheduleData::set_##Name(bool argument) { set<&Engine::field>(this, ARG(argument)); }
FLAG(ShowCircuitNumberOnOneRowForMultiphaseCircuits, showsNumberOnce, show)
FLAG(ShowMultipleRowsForMultiphaseCircuits, showsAllRows, show)
FLAG(SummaryShowsOnlyConnectedLoads, showsOnlyConnectedLoads, showsOnlyConnectedLoads)
FLAG(SummaryShowsGroups, showsGroups, showsGroups)
FLAG(ShowSlotFromDeviceInsteadOfTemplate, takesSlotsOfPanel, show)
#undef FLAG
bool PanelScheduleData::get_IsThirdPhaseHidden() const { return get<&Engine::isThirdPhaseHidden>(this); }
void PanelScheduleData::set_IsThirdPhaseHidden(bool isThirdPhaseHidden) {
  // The pointer to member tells the schedule which of two flags is meant, this one or
  // isPanelSinglePhase. Both are handed to hideThirdPhase instead of being stored directly.
  call([&] { editScheduleOf(this)->hideThirdPhase(&Engine::isThirdPhaseHidden, isThirdPhaseHidden); });
}
bool PanelScheduleData::get_IsPanelSinglePhase() const { return get<&Engine::isPanelSinglePhase>(this); }
void PanelScheduleData::set_IsPanelSinglePhase(bool isPanelSinglePhase) {
  call([&] { editScheduleOf(this)->hideThirdPhase(&Engine::isPanelSinglePhase, isPanelSinglePhase); });
}

std::vector<ElementId> PanelScheduleData::GetLoadClassifications() const { return get<&Engine::classifications>(this); }
void PanelScheduleData::SetLoadClassifications(const std::vector<ElementId>& loadClassificaions) {
  call([&](const std::vector<ElementId>& ids) { editScheduleOf(this)->setClassifications(ids); },
       ARG(loadClassificaions));
}
// Returns false and changes nothing when the summary already has the kind. With 10 and 20 in the
// list, adding 20 finds it at index 1 and stops, while adding 30 gives 10, 20, 30 and returns
// true.
bool PanelScheduleData::AddLoadClassification(ElementId loadClassficationId) {
  return call(
      [&](ElementId id) {
        // This is a copy, because the list in the data must change through setClassifications and
        // not in place.
        Arr<ElementId> all = engine(this).classifications;
        if (findInArr(all, id) >= 0) return false;
        all.appendOne(id);
        editScheduleOf(this)->setClassifications(all);
        return true;
      },
      ARG(loadClassficationId));
}
void PanelScheduleData::RemoveLoadClassification(int nIndex) {
  call([&] {
    const Arr<ElementId>& all = engine(this).classifications;
    // The index counts from 0. With three rows 0 to 2 are accepted and 3 is refused; an empty list
    // refuses whatever is asked.
    if (nIndex < 0 || nIndex >= all.size()) throw ArgumentOutOfRangeException("nIndex", "The summary has no such row.");
    // The rest is gathered in a new list, since the old one is a reference into the data. Taking
    // index 1 out of A, B, C leaves A, C in their order.
    Arr<ElementId> left;
    for (int i = 0; i < all.size(); ++i)
      if (i != nIndex) left.appendOne(all[i]);
    editScheduleOf(this)->setClassifications(left);
  });
}
void PanelScheduleData::UpdateLoadSummary() {
  call([&] { editScheduleOf(this)->updateLoadSummary(); });
}

// Makes a new object at each call. Two of them for one schedule still show the same data, because
// both look it up in the same view.
static Ref<PanelScheduleData> dataOf(const eng::PanelScheduleView& schedule) {
  return New<PanelScheduleData>(wrap<TableView>(&schedule));
}
// A null result means that the table has no such section, so callers have to test for it.
static Ref<TableSectionData> sectionOf(const eng::PanelScheduleView& schedule, SectionType type) {
  if (!schedule.table.getSectionData(type)) return nullptr;
  return New<TableSectionData>(wrap<TableView>(&schedule), type);
}

// --- templates

using Template = PanelScheduleTemplate;

// The name goes to the engine's create, inside the function that makes the element.
Ref<Template> Template::Create(const Ref<DB::Document>& document, PanelScheduleType type, PanelConfiguration config,
                               const String& strName) {
  return call(
      [&](eng::ADocument& d, const std::string& name) {
        return create<Template>(d, "",
                                [&](eng::ADocument& model) { return Engine::create(model, type, config, name); });
      },
      ARG(document), ARG(strName));
}
bool Template::IsValidType(PanelScheduleType panelScheduleType) { return Engine::isValidType(panelScheduleType); }
bool Template::IsValidPanelConfiguration(PanelScheduleType scheduleType, PanelConfiguration configuration) {
  return Engine::isValidConfiguration(scheduleType, configuration);
}
PanelScheduleType Template::GetPanelScheduleType() const { return get<&Engine::type>(this); }
bool Template::get_IsBranchPanelSchedule() const { return GetPanelScheduleType() == PanelScheduleType::Branch; }
bool Template::get_IsDataPanelSchedule() const { return GetPanelScheduleType() == PanelScheduleType::Data; }
bool Template::get_IsSwitchboardSchedule() const { return GetPanelScheduleType() == PanelScheduleType::Switchboard; }
bool Template::get_IsDefault() const { return get<&Engine::isDefault>(this); }
bool Template::HasSameType(const Ref<Template>& otherTemplate) const {
  return callChecked([&](const Engine& other) { return engine(this).type == other.type; }, ARG(otherTemplate));
}
// Copies from the schedule of the other template into the schedule of this one, so this template
// stays the same element. The other may be in another document, but it must be in the one that is
// passed along with it, and both must have the same type.
void Template::CopyFrom(const Ref<DB::Document>& OtherADoc, const Ref<Template>& otherElem) {
  callChecked(
      [&](eng::ADocument& from, const Engine& other) {
        requireIn(from, otherElem, "otherElem");
        if (other.type != engine(this).type) throw ArgumentException("It is a template of another type.", "otherElem");
        change(this, [&] { documentOf(this).edit(engine(this).getSchedule())->copyLook(other.getSchedule()); });
      },
      ARG(OtherADoc), ARG(otherElem));
}
Ref<PanelScheduleData> Template::GetTableData() const {
  return call([&] { return dataOf(engine(this).getSchedule()); });
}
void Template::SetTableData(const Ref<PanelScheduleData>& Data) {
  call(
      this,
      [&](const auto&) {
        // The source is the schedule that owns the data, which may belong to a template or to a
        // view made for a panel. Its type is therefore read from the data and compared with that
        // of this template before anything is copied.
        const eng::PanelScheduleView& from = scheduleOf(Data.ptr());
        if (from.data.type != engine(this).type) throw ArgumentException("It is that of another type.", "Data");
        change(this, [&] { documentOf(this).edit(engine(this).getSchedule())->copyLook(from); });
      },
      ARG(Data));
}
Ref<TableSectionData> Template::GetSectionData(SectionType sectionType) const {
  return call([&] { return sectionOf(engine(this).getSchedule(), sectionType); });
}

// --- schedules

static const eng::PanelScheduleTemplate& requireTemplate(const eng::ADocument& document, ElementId id) {
  // The typed search gives null both for an id that is not in the document and for an element of
  // another class, so one refusal covers the two.
  const auto* found = document.find<eng::PanelScheduleTemplate>(id);
  if (!found) throw ArgumentException("The element is no template of schedules.", "templateId", FunctionId::ofMember());
  return *found;
}
static const eng::Element& requirePanel(const eng::ADocument& document, ElementId id) {
  const eng::Element* panel = document.find(id);
  // Being a panel is asked of the element by Panel::is and not by its class, so the search above
  // is untyped. The null test must come first, as the second test dereferences.
  if (!panel || !eng::Panel::is(*panel))
    throw ArgumentException("The element is no panel.", "panelId", FunctionId::ofMember());
  return *panel;
}
Ref<PanelScheduleView> PanelScheduleView::CreateInstanceView(const Ref<DB::Document>& ADoc, ElementId templateId,
                                                             ElementId panelId) {
  return call(
      [&](eng::ADocument& document, ElementId from, ElementId of) {
        // Both ids are resolved before create is entered, so a wrong one is refused without a new
        // element being begun. Template and panel are searched in the same document.
        const eng::PanelScheduleTemplate& own = requireTemplate(document, from);
        const eng::Element& panel = requirePanel(document, of);
        return create<PanelScheduleView>(document, "", [&](eng::ADocument&) { return Engine::create(own, panel); });
      },
      ARG(ADoc), ARG(templateId), ARG(panelId));
}
Ref<PanelScheduleView> PanelScheduleView::CreateInstanceView(const Ref<DB::Document>& ADoc, ElementId panelId) {
  return call(
      [&](eng::ADocument& document, ElementId of) {
        const eng::Element& panel = requirePanel(document, of);
        // Without a template id the engine looks for one that suits the panel. It may find none,
        // and then the call is refused as an invalid operation, because the argument itself is
        // right.
        const eng::PanelScheduleTemplate* usual = eng::PanelScheduleTemplate::findFor(panel);
        if (!usual) throw InvalidOperationException("The document has no template for such panels.");
        return create<PanelScheduleView>(document, "", [&](eng::ADocument&) { return Engine::create(*usual, panel); });
      },
      ARG(ADoc), ARG(panelId));
}
void PanelScheduleView::GenerateInstanceFromTemplate(ElementId templateId) {
  call(
      [&](ElementId id) {
        const eng::PanelScheduleTemplate& from = requireTemplate(documentOf(this), id);
        // A template's own table is a schedule of this class too, and it cannot be generated from
        // a template. Both refusals come before the change begins.
        if (engine(this).isPanelScheduleTemplate())
          throw InvalidOperationException("It is the table of a template itself.");
        change(this, [&] { edit(this)->generateFrom(from); });
      },
      ARG(templateId));
}
bool PanelScheduleView::IsPanelScheduleTemplate() const { return get<&Engine::isPanelScheduleTemplate>(this); }
Ref<PanelScheduleData> PanelScheduleView::GetTableData() const {
  return call([&] { return dataOf(engine(this)); });
}
Ref<TableSectionData> PanelScheduleView::GetSectionData(SectionType sectionType) const {
  return call([&] { return sectionOf(engine(this), sectionType); });
}
ElementId PanelScheduleView::GetTemplate() const { return get<&Engine::templateId>(this); }
ElementId PanelScheduleView::GetPanel() const { return get<&Engine::panelId>(this); }

// --- cells

String PanelScheduleView::GetCellText(SectionType sectionType, int nRow, int nCol) const {
  return call([&] { return engine(this).getCellText(sectionType, nRow, nCol); });
}
// Gives the cell's text only if the cell is of the wanted type, and an empty string otherwise. A
// cell of type CombinedParameter thus has a text in GetCombinedParamValue and an empty one in
// GetParamValue. An empty result may therefore mean a cell of another type as well as one without
// text.
static String textOf(const PanelScheduleView* schedule, SectionType section, int row, int column, eng::CellType type) {
  const bool is = engine(schedule).section(section).getCell(row, column).type == type;
  return is ? String(engine(schedule).getCellText(section, row, column)) : String("");
}
String PanelScheduleView::GetParamValue(SectionType sectionType, int nRow, int nCol) const {
  return call([&] { return textOf(this, sectionType, nRow, nCol, eng::CellType::Parameter); });
}
String PanelScheduleView::GetCombinedParamValue(SectionType sectionType, int nRow, int nCol) const {
  return call([&] { return textOf(this, sectionType, nRow, nCol, eng::CellType::CombinedParameter); });
}
bool PanelScheduleView::SetParamValue(SectionType sectionType, int nRow, int nCol, const String& sValue) {
  return call(
      [&](const std::string& value) {
        // Asked for before the edit is opened, so a call outside a transaction stops here. The
        // returned bool is the schedule's own answer on whether the value was set.
        documentOf(this).requireTransaction();
        return documentOf(this).edit(engine(this))->setParamValue(sectionType, nRow, nCol, value);
      },
      ARG(sValue));
}

Ref<ElectricalSystem> PanelScheduleView::GetCircuitByCell(int nRow, int nCol) const {
  return call([&] { return wrap<ElectricalSystem>(engine(this).getCircuit(nRow, nCol)); });
}
ElementId PanelScheduleView::GetCircuitIdByCell(int nRow, int nCol) const {
  return call([&] {
    const eng::QynElectricalSystem* circuit = engine(this).getCircuit(nRow, nCol);
    // A cell may have no circuit behind it; the empty id says so. The getters below test the
    // pointer in the same way.
    return circuit ? circuit->id() : ElementId();
  });
}
int PanelScheduleView::GetSlotNumberByCell(int nRow, int nCol) const {
  return call([&] { return engine(this).getSlot(nRow, nCol); });
}
bool PanelScheduleView::IsCellInPhaseLoads(int nRow, int nCol) const {
  return call([&] { return engine(this).isInPhaseLoads(nRow, nCol); });
}
bool PanelScheduleView::IsRowInCircuitTable(int nRow) const {
  return call([&] { return engine(this).isRowInCircuitTable(nRow); });
}
bool PanelScheduleView::IsSlotLocked(int nRow, int nCol) const {
  return call([&] {
    const eng::QynElectricalSystem* circuit = engine(this).getCircuit(nRow, nCol);
    // Without a circuit the slot counts as not locked.
    return circuit && circuit->isLocked;
  });
}
// Despite the form of the name the result is a number, the group stored in the circuit. It is 0
// where the cell has no circuit.
int PanelScheduleView::IsSlotGrouped(int nRow, int nCol) const {
  return call([&] {
    const eng::QynElectricalSystem* circuit = engine(this).getCircuit(nRow, nCol);
    return circuit ? circuit->group : 0;
  });
}
// A cell without a circuit is of no type, so both IsSpare and IsSpace say false for it.
static bool isOfType(const PanelScheduleView* schedule, int row, int column, CircuitType type) {
  const eng::QynElectricalSystem* circuit = engine(schedule).getCircuit(row, column);
  return circuit && circuit->getCircuitType() == type;
}
bool PanelScheduleView::IsSpare(int nRow, int nCol) const {
  return call([&] { return isOfType(this, nRow, nCol, CircuitType::Spare); });
}
bool PanelScheduleView::IsSpace(int nRow, int nCol) const {
  return call([&] { return isOfType(this, nRow, nCol, CircuitType::Space); });
}
double PanelScheduleView::GetApparentPhaseValue(ElementId circuitId, ElementId apparentLoadParam) const {
  return call([&](ElementId circuit, ElementId param) { return engine(this).getApparentPhaseValue(circuit, param); },
              ARG(circuitId), ARG(apparentLoadParam));
}

// --- kinds of loads

bool PanelScheduleView::IsColumnInLoadSummary(int nCol) const {
  return call([&] { return engine(this).isColumnInLoadSummary(nCol); });
}
ElementId PanelScheduleView::GetLoadClassificationId(int nRow) const {
  return call([&] { return engine(this).getClassificationId(nRow); });
}
// The last parameter, the column, has no name because it is not used: the row and the parameter's
// id decide the text. Calls that differ in the column alone give the same result.
String PanelScheduleView::GetLoadClassificationParamValue(ElementId parameterId, int nRow, int) const {
  return call([&](ElementId id) { return String(engine(this).getClassificationText(id, nRow)); }, ARG(parameterId));
}
// Makes a getter that fixes the parameter and leaves the rest to GetLoadClassificationParamValue.
// The first argument becomes the end of the method's name.
#define OF_KIND(Name, parameter)                                                    \
  String PanelScheduleView::GetLoadClassification##Name(int nRow, int nCol) const { \
    return GetLoadClassificationParamValue(ElementId(parameter), nRow, nCol);       \
  }
OF_KIND(Name, QYN_ELEC_LOADSUMMARY_LOADCLASSIFICATION_PARAM)
OF_KIND(ConnectedLoad, QYN_ELEC_LOADSUMMARY_CONNECTED_LOAD_PARAM)
OF_KIND(DemandLoad, QYN_ELEC_LOADSUMMARY_DEMAND_LOAD_PARAM)
OF_KIND(ConnectedCurrent, QYN_ELEC_LOADSUMMARY_CONNECTED_CURRENT_PARAM)
OF_KIND(DemandCurrent, QYN_ELEC_LOADSUMMARY_DEMAND_CURRENT_PARAM)
OF_KIND(DemandFactor, QYN_ELEC_LOADSUMMARY_DEMAND_FACTOR_PARAM)
#undef OF_KIND

// --- fonts

struct FontLook {
  // These three values are what tells one font from another here. A text type with the same three
  // is taken as the same font, whatever else it holds.
  std::string name;
  double size;
  std::uint32_t color;
  // Gives the order that the set in RefreshAllFontIds needs. It compares sizes exactly, while isOf
  // allows a small difference, so two looks can be distinct in the set and still match one type.
  auto operator<=>(const FontLook&) const = default;
  bool isOf(const eng::TextNoteAttributes& type) const {
    // Sizes count as equal within kNear, so that rounding does not produce a second type. A
    // negative line colour is raised to 0 before the cast, so a type with -1 matches colour 0 and
    // not a huge unsigned number.
    return type.font == name && std::abs(type.textSize - size) <= eng::geo::kNear &&
           std::uint32_t(std::max(type.lineColor, 0)) == color;
  }
};
static ElementId findFont(const eng::ADocument& document, const FontLook& look) {
  ElementId found;
  document.elements().each(eng::classOf<eng::TextNoteAttributes>(), [&](const eng::Element& e) {
    // The walk goes on after a match, but the first test keeps the first one found. If several
    // types fit, the later ones are passed over.
    if (found == ElementId() && look.isOf(static_cast<const eng::TextNoteAttributes&>(e))) found = e.id();
  });
  return found;
}
static ElementId addFont(eng::ADocument& document, const FontLook& look) {
  // Looks for a fitting type first, so asking twice for one look gives the same id and adds a
  // single type.
  if (const ElementId known = findFont(document, look); !(known == ElementId())) return known;
  const auto made = document.add<eng::TextNoteAttributes>();
  made->font = look.name;
  made->textSize = look.size;
  made->lineColor = int(look.color);
  made->name = look.name;
  // The type is named after the font, and types that differ in size or colour would share that
  // name. The name has to be set before it is made unique.
  makeNameUnique(*made);
  return made->id();
}
static FontLook lookOf(const eng::TableCellStyle& style) { return {style.fontName, style.textSize, style.textColor}; }

// Only searches; the empty id means that no text type fits. AddFontId is the call that makes one.
ElementId PanelScheduleView::GetFontId(const String& fontName, double fontSize, const Ref<Color>& fontColor) const {
  return call(
      [&](const std::string& name, std::uint32_t color) {
        return findFont(documentOf(this), {name, fontSize, color});
      },
      ARG(fontName), ARG(fontColor));
}
ElementId PanelScheduleView::GetFontId(SectionType sectionType, int nRow, int nCol) const {
  return call([&] {
    // The look comes from the cell's style, not from a stored id, so a cell too can have a font
    // for which the document has no type yet.
    return findFont(documentOf(this), lookOf(engine(this).section(sectionType).getTableCellStyle(nRow, nCol)));
  });
}
ElementId PanelScheduleView::AddFontId(const String& fontName, double fontSize, const Ref<Color>& fontColor) {
  return call(
      [&](const std::string& name, std::uint32_t color) {
        // Written as a negated range so that a size that is not a number is refused too. 0 is
        // refused and 10 is still accepted.
        if (!(fontSize > 0 && fontSize <= 10)) throw ArgumentOutOfRangeException("fontSize", "No letters are so high.");
        return change(this, [&] { return addFont(documentOf(this), {name, fontSize, color}); });
      },
      ARG(fontName), ARG(fontColor));
}
void PanelScheduleView::RefreshAllFontIds() {
  call([&] {
    using enum SectionType;
    // Many cells share a look; the set keeps each once, so the document is searched once per look
    // and not once per cell.
    std::set<FontLook> looks;
    for (const SectionType type : {Header, Body, Summary, Footer}) {
      const eng::TableSectionData& section = engine(this).section(type);
      for (int row = 0; row < section.getNumberOfRows(); ++row)
        for (int column = 0; column < section.getNumberOfColumns(); ++column)
          looks.insert(lookOf(section.getTableCellStyle(row, column)));
    }
    // The cells are read in full before the change begins, and the types are then added within one
    // change. Types that exist already are found by addFont and left alone.
    change(this, [&] {
      for (const FontLook& look : looks) addFont(documentOf(this), look);
    });
  });
}

// --- on sheets

using Placed = PanelScheduleSheetInstance;

Ref<Placed> Placed::Create(const Ref<DB::Document>& ADoc, ElementId scheduleId, const Ref<View>& DBView) {
  return call(
      [&](eng::ADocument& document, ElementId id) {
        // The inner call is there for the sheet, which is checked and turned into an engine object
        // separately from the document and the id. It runs inside the outer one because requireIn
        // needs the document to test that the sheet belongs to it.
        return callChecked(
            [&](const eng::DBView& sheet) {
              requireIn(document, DBView, "DBView");
              const auto* schedule = document.find<eng::PanelScheduleView>(id);
              if (!schedule) throw ArgumentException("The element is no schedule of a panel.", "scheduleId");
              return create<Placed>(document, "", [&](eng::ADocument&) { return Engine::create(*schedule, sheet); });
            },
            ARG(DBView));
      },
      ARG(ADoc), ARG(scheduleId));
}
XYZ Placed::get_Origin() const { return get<&Engine::origin>(this); }
void Placed::set_Origin(const XYZ& origin) { set<&Engine::origin>(this, ARG(origin)); }
ElementId Placed::get_ScheduleId() const { return get<&Engine::scheduleId>(this); }
// The getter reads the field, but the setter goes through the engine's setScheduleId. set_Origin,
// in contrast, writes its field directly.
void Placed::set_ScheduleId(ElementId scheduleId) { set<&Engine::setScheduleId>(this, ARG(scheduleId)); }
Ref<PanelScheduleView> Placed::GetSchedule() const { return ref<PanelScheduleView, &Engine::scheduleId>(this); }
// The result is the engine's own answer on whether the segment was split.
bool Placed::SplitSegment(int iSeg) {
  return call([&] { return edit(this)->splitSegment(iSeg); });
}

}  // namespace Vantrel::Tarsil::DB::Electrical
