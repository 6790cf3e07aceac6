// Schedules of panels: views that list their slots and loads, the templates that they are made from, and their places
// on sheets. Rows and columns count from 0 within their section, titles included.
#pragma once
#include "interface/DB/tables/TableView.h"
#include "runtime/enumerations/Circuits.h"

namespace Vantrel::Engine {
class PanelScheduleSheetInstance;
class PanelScheduleTemplate;
class PanelScheduleView;
struct PanelScheduleData;
}
namespace Vantrel::Tarsil::DB {
class Color;
class FamilyInstance;
}
namespace Vantrel::Tarsil::DB::Electrical {

class ElectricalSystem;

class PanelScheduleData : public TableData {  // what is changed here is changed in its schedule or template
public:
  using Engine = Vantrel::Engine::PanelScheduleData;
  using TableData::TableData;
  const Engine& native() const;

  PanelScheduleType get_ScheduleType() const;
  Electrical::PanelConfiguration get_PanelConfiguration() const;
  PanelSchedulePhaseLoadType get_PhaseLoadType() const;
  bool get_PhasesAsCurrents() const;
  int get_NumberOfSlots() const;
  int GetNumberOfCircuitRows() const;
  bool IsSymmetric() const;  // the right half mirrors the left
  // As a panel has it; or so many slots, with their loads or currents shown in another way.
  void UpdateCircuitTableForInstance(const Ref<FamilyInstance>& pPanel);
  void UpdateCircuitTableForTemplate(PanelSchedulePhaseLoadType newType, int nNumSlots, bool bPhasesAsCurrents);

  // Styles of lines; invalid: none beyond those of the cells
  ElementId get_BorderAroundSections() const;
  void SetBorderAroundSections(ElementId borderId);
  ElementId get_BorderAroundSchedule() const;
  void SetBorderAroundSchedule(ElementId borderId);
  bool get_IsHeaderSectionHidden() const;
  bool get_IsSummarySectionHidden() const;
  bool get_IsFooterSectionHidden() const;
  void UpdateIsSectionHidden(SectionType sectionType, bool bHide);
  bool get_BodyShowsVerticalHeaders() const;
  bool get_SummaryShowsVerticalHeaders() const;
  void UpdateVerticalHeadersInSection(SectionType sectionType, bool bVertical);

  bool get_IsThirdPhaseHidden() const;
  void set_IsThirdPhaseHidden(bool isThirdPhaseHidden);
  bool get_IsPanelSinglePhase() const;
  void set_IsPanelSinglePhase(bool isPanelSinglePhase);
  bool get_ShowCircuitNumberOnOneRowForMultiphaseCircuits() const;  // "1,3,5"
  void set_ShowCircuitNumberOnOneRowForMultiphaseCircuits(bool show);
  bool get_ShowMultipleRowsForMultiphaseCircuits() const;
  void set_ShowMultipleRowsForMultiphaseCircuits(bool show);
  bool get_ShowSlotFromDeviceInsteadOfTemplate() const;  // as many as the panel has
  void set_ShowSlotFromDeviceInsteadOfTemplate(bool show);

  // The kinds of loads in the summary, in their order
  std::vector<ElementId> GetLoadClassifications() const;
  void SetLoadClassifications(const std::vector<ElementId>& loadClassificaions);
  bool AddLoadClassification(ElementId loadClassficationId);  // false: it is there
  void RemoveLoadClassification(int nIndex);
  void UpdateLoadSummary();  // with all that the panel has now
  bool get_SummaryShowsOnlyConnectedLoads() const;
  void set_SummaryShowsOnlyConnectedLoads(bool showsOnlyConnectedLoads);
  bool get_SummaryShowsGroups() const;  // each kind says to which group it belongs
  void set_SummaryShowsGroups(bool showsGroups);
};

class PanelScheduleTemplate : public Element {
public:
  using Engine = Vantrel::Engine::PanelScheduleTemplate;
  using Element::Element;
  static Ref<PanelScheduleTemplate> Create(const Ref<DB::Document>& document, PanelScheduleType type,
                                           PanelConfiguration config, const String& strName);
  static bool IsValidType(PanelScheduleType panelScheduleType);
  static bool IsValidPanelConfiguration(PanelScheduleType scheduleType, PanelConfiguration configuration);
  bool get_IsBranchPanelSchedule() const;
  bool get_IsDataPanelSchedule() const;
  bool get_IsSwitchboardSchedule() const;
  bool get_IsDefault() const;  // for those who name none
  PanelScheduleType GetPanelScheduleType() const;
  bool HasSameType(const Ref<PanelScheduleTemplate>& otherTemplate) const;
  void CopyFrom(const Ref<DB::Document>& OtherADoc, const Ref<PanelScheduleTemplate>& otherElem);  // of the same type
  Ref<PanelScheduleData> GetTableData() const;
  void SetTableData(const Ref<PanelScheduleData>& Data);  // takes a copy
  Ref<TableSectionData> GetSectionData(SectionType sectionType) const;
};

class PanelScheduleView : public TableView {
public:
  using Engine = Vantrel::Engine::PanelScheduleView;
  using TableView::TableView;
  static Ref<PanelScheduleView> CreateInstanceView(const Ref<DB::Document>& ADoc, ElementId templateId,
                                                   ElementId panelId);
  static Ref<PanelScheduleView> CreateInstanceView(const Ref<DB::Document>& ADoc, ElementId panelId);
  void GenerateInstanceFromTemplate(ElementId templateId);  // anew
  bool IsPanelScheduleTemplate() const;                     // the table of a template, which has no panel
  Ref<PanelScheduleData> GetTableData() const;
  Ref<TableSectionData> GetSectionData(SectionType sectionType) const;
  ElementId GetTemplate() const;
  ElementId GetPanel() const;

  String GetCellText(SectionType sectionType, int nRow, int nCol) const;
  String GetParamValue(SectionType sectionType, int nRow, int nCol) const;  // empty: the cell shows no parameter
  // Writes to the panel, or to the circuit of that slot. False: nobody stands there, or it cannot be.
  bool SetParamValue(SectionType sectionType, int nRow, int nCol, const String& sValue);
  String GetCombinedParamValue(SectionType sectionType, int nRow, int nCol) const;

  // Of the slots
  Ref<ElectricalSystem> GetCircuitByCell(int nRow, int nCol) const;  // null: the slot is empty
  ElementId GetCircuitIdByCell(int nRow, int nCol) const;
  int GetSlotNumberByCell(int nRow, int nCol) const;  // 0: there is none
  bool IsCellInPhaseLoads(int nRow, int nCol) const;
  bool IsRowInCircuitTable(int nRow) const;
  bool IsSlotLocked(int nRow, int nCol) const;
  int IsSlotGrouped(int nRow, int nCol) const;  // the number of the group; 0: none
  bool IsSpare(int nRow, int nCol) const;
  bool IsSpace(int nRow, int nCol) const;
  double GetApparentPhaseValue(ElementId circuitId, ElementId apparentLoadParam) const;

  // Of the summary
  bool IsColumnInLoadSummary(int nCol) const;
  ElementId GetLoadClassificationId(int nRow) const;
  String GetLoadClassificationParamValue(ElementId parameterId, int nRow, int nCol) const;
  String GetLoadClassificationName(int nRow, int nCol) const;
  String GetLoadClassificationConnectedLoad(int nRow, int nCol) const;
  String GetLoadClassificationDemandLoad(int nRow, int nCol) const;
  String GetLoadClassificationConnectedCurrent(int nRow, int nCol) const;
  String GetLoadClassificationDemandCurrent(int nRow, int nCol) const;
  String GetLoadClassificationDemandFactor(int nRow, int nCol) const;

  // Types of texts, which say how letters look. Sizes are feet
  ElementId GetFontId(const String& fontName, double fontSize, const Ref<Color>& fontColor) const;  // invalid: none
  ElementId GetFontId(SectionType sectionType, int nRow, int nCol) const;
  ElementId AddFontId(const String& fontName, double fontSize, const Ref<Color>& fontColor);
  void RefreshAllFontIds();  // so that there is one for each cell
};

class PanelScheduleSheetInstance : public Element {
public:
  using Engine = Vantrel::Engine::PanelScheduleSheetInstance;
  using Element::Element;
  static Ref<PanelScheduleSheetInstance> Create(const Ref<DB::Document>& ADoc, ElementId scheduleId,
                                                const Ref<View>& DBView);
  XYZ get_Origin() const;  // its upper left corner on the sheet
  void set_Origin(const XYZ& origin);
  ElementId get_ScheduleId() const;
  void set_ScheduleId(ElementId scheduleId);
  Ref<PanelScheduleView> GetSchedule() const;
  // Sets the second half of a segment's rows beside it. False: it has fewer than two, or there is no such segment.
  bool SplitSegment(int iSeg);
};

}  // namespace Vantrel::Tarsil::DB::Electrical
