// A view that shows a table, as a rule about one element.
#pragma once
#include "engine/tables/TableData.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

class TableView : public ElementClass<TableView, DBView> {
  std::string getCalculatedText(const TableCellCalculatedValueData& value) const;
public:
  FIELD(ElementId, targetId, {}, Link::Uses);
  FIELD(TableData, table, {}, {Link::Needs, Concerns::Nobody});
  void setTargetId(ElementId id);

  static int getMinimumColumnWidth() { return TableLength::leastPixels; }
  static int getMinimumRowHeight() { return TableLength::leastPixels; }

  // Whose parameters a cell shows: of that category, or of any. Null: nobody's.
  virtual const Element* getShown(SectionType section, int nRow, int nCol, ElementId categoryId) const;
  // What it says of a parameter; by default as that element has it.
  virtual std::string getParameterText(SectionType section, int nRow, int nCol, ElementId categoryId,
                                       ElementId paramId) const;
  // What does not show keeps all that was done to it.
  virtual bool showsRow(SectionType, int /*nRow*/) const { return true; }
  virtual bool showsColumn(SectionType, int /*nCol*/) const { return true; }
  virtual ElementId getBorder(bool /*ofWhole*/) const {
    return {};
  }  // the style of the line around it; or each section
  // As it is now: the parameters are asked, nothing is kept.
  std::string getCellText(SectionType section, int nRow, int nCol) const;
  bool isOkToEditParam(SectionType section, int nRow, int nCol) const;
  std::vector<ElementId> getAvailableParameterCategories(SectionType section, int nRow) const;
  std::vector<ElementId> getAvailableParameters(int categoryId) const;
  std::string getCalculatedValueName(SectionType section, int nRow, int nCol) const;
  std::string getCalculatedValueText(SectionType section, int nRow, int nCol) const;
  const TableSectionData& section(SectionType section) const;  // refuses None
  bool isEqual(const TableData& other) const;

  // --- on paper, in its true size; also on a sheet

  bool showsModel() const override { return false; }
  bool hasScale() const override { return false; }
  bool canBePrinted() const override {
    return false;
  }  // sheets and prints refuse schedules; those of panels are drawings
  std::optional<geo::Outline> getDraftOutline() const override;
  void drawOwn(Notes& notes) const override;
protected:
  void aim(Look& look) const override;
};

}  // namespace Vantrel::Engine
