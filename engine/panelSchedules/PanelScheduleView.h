// The schedule of a panel: its slots with their circuits, and its loads by their kinds. Cells ask the panel when
// somebody looks. A template is such a schedule without a panel.
#pragma once
#include "engine/circuits/QynElectricalSystem.h"
#include "engine/circuits/SlotPlan.h"
#include "engine/tables/TableView.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::PanelSchedulePhaseLoadType, Tarsil::DB::Electrical::PanelScheduleType;
class PanelScheduleTemplate;
struct Loads;

struct PanelScheduleData {  // what a schedule shows, besides the cells of its table
  using LoadType = PanelSchedulePhaseLoadType;
  PanelScheduleType type = PanelScheduleType::Branch;
  SlotPlan slots;  // of a template, and where the panel does not say them
  LoadType phaseLoads = LoadType::MirroredPhaseColumns;
  bool phasesAsCurrents = false, isThirdPhaseHidden = false, isPanelSinglePhase = false;
  bool showsNumberOnce = false;   // "1,3,5" on the first row of a circuit, in place of a slot on each
  bool showsAllRows = true;       // of circuits with several poles
  bool takesSlotsOfPanel = true;  // else it has as many as its template
  bool showsOnlyConnectedLoads = false, showsGroups = false;
  bool hasUprightTitles = false, hasUprightSummaryTitles = false;
  Arr<ElementId> classifications;  // a row for each in the summary
  ElementId borderAroundSections, borderAroundSchedule;
  Arr<int> sides;  // of the columns of slots: 0 left, 1 right, 2 what stands on both
  static constexpr auto members() {
    using D = PanelScheduleData;
    return std::tuple(&D::type, &D::slots, &D::phaseLoads, &D::phasesAsCurrents, &D::isThirdPhaseHidden,
                      &D::isPanelSinglePhase, &D::showsNumberOnce, &D::showsAllRows, &D::takesSlotsOfPanel,
                      &D::showsOnlyConnectedLoads, &D::showsGroups, &D::hasUprightTitles, &D::hasUprightSummaryTitles,
                      &D::classifications, &D::borderAroundSections, &D::borderAroundSchedule, &D::sides);
  }
  static const PanelScheduleData* find(const TableView& owner);  // null: it is no schedule of a panel
  bool isSymmetric() const;                                      // the right half mirrors the left
};

class PanelScheduleView : public ElementClass<PanelScheduleView, TableView> {
public:
  FIELD(ElementId, panelId, {}, Link::DiesWith);
  FIELD(ElementId, panelDataId, {}, Link::Uses);        // which tells of its slots
  FIELD(ElementId, templateId, {}, Link::Uses);         // from which it was made
  FIELD(ElementId, ownTemplateId, {}, Link::DiesWith);  // whose table this is; invalid: it is that of a panel
  FIELD(PanelScheduleData, data, {}, Link::Uses);

  static ElementId create(const PanelScheduleTemplate& from, const Element& panel);
  bool isPanelScheduleTemplate() const { return !(ownTemplateId == ElementId()); }
  void generateFrom(const PanelScheduleTemplate& from);  // anew; what was done to its cells is gone
  void copyLook(const PanelScheduleView& from);

  // --- how it is laid out

  void layOut(const PanelScheduleData& as);  // as a new one
  // These keep all that columns and rows have in common with those before.
  void setCircuitTable(PanelSchedulePhaseLoadType loads, int slots, bool asCurrents);
  void setSlotsAs(const Element& panel);
  void hideThirdPhase(bool PanelScheduleData::*because, bool hides);
  void setUprightTitles(SectionType section, bool upright);
  void setClassifications(const Arr<ElementId>& ids);
  void updateLoadSummary();  // with each kind of load that the panel has now
  SlotPlan getSlots() const;
  int getNumberOfCircuitRows() const { return getSlots().rows(); }

  // --- its cells. Rows and columns count from 0, with the titles

  int getSlot(int nRow, int nCol) const;                            // 0: there is none
  const QynElectricalSystem* getCircuit(int nRow, int nCol) const;  // null: the slot is empty
  bool isRowInCircuitTable(int nRow) const { return nRow > 0 && nRow <= getNumberOfCircuitRows(); }
  bool isInPhaseLoads(int nRow, int nCol) const;
  bool isColumnInLoadSummary(int nCol) const { return nCol >= 0 && nCol < table.summary.getNumberOfColumns(); }
  ElementId getClassificationId(int nRow) const;  // invalid: the row tells of none
  std::string getClassificationText(ElementId paramId, int nRow) const;
  bool setParamValue(SectionType section, int nRow, int nCol, const std::string& value);
  double getApparentPhaseValue(ElementId circuitId, ElementId paramId) const;

  ViewType getViewType() const override { return ViewType::PanelSchedule; }
  bool canBePrinted() const override { return !isPanelScheduleTemplate() && DBView::canBePrinted(); }
  bool isNamedAmong(const Element& other) const override;
  const Element* getShown(SectionType section, int nRow, int nCol, ElementId categoryId) const override;
  std::string getParameterText(SectionType section, int nRow, int nCol, ElementId categoryId,
                               ElementId paramId) const override;
  bool showsRow(SectionType section, int nRow) const override;
  bool showsColumn(SectionType section, int nCol) const override;
  ElementId getBorder(bool ofWhole) const override {
    return ofWhole ? data.borderAroundSchedule : data.borderAroundSections;
  }
  void regenerate(ADocument& document) const override;
private:
  const Loads* getLoads() const;  // null: it has no panel
  std::string getSlotText(int slot, ElementId paramId, int nCol) const;
  void layOutBody();
  void changeBody(FunctionRef<void()> change);  // what stands around it stays as wide as it
};

class PanelScheduleTemplate : public ElementClass<PanelScheduleTemplate, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::TEMPLATE_NAME, Concerns::Nobody});
  FIELD(PanelScheduleType, type);

  static bool isValidType(PanelScheduleType type) { return isMember(type) && type != PanelScheduleType::Unknown; }
  static bool isValidConfiguration(PanelScheduleType type, PanelConfiguration configuration);
  static ElementId create(ADocument& document, PanelScheduleType type, PanelConfiguration configuration,
                          const std::string& name);
  static const PanelScheduleTemplate* findDefault(const ADocument& document, PanelScheduleType type);
  static const PanelScheduleTemplate* findFor(
      const Element& panel);                     // the default one of its type; null: there is none
  const PanelScheduleView& getSchedule() const;  // which shows what it lends
  bool isDefault() const { return findDefault(document(), type) == this; }
  ElementId getCategoryId() const override;
  std::string getName() const override { return name; }
};

}  // namespace Vantrel::Engine
