// Sheets of paper, and the views that stand on them.
#pragma once
#include "engine/placement/OnPaper.h"
#include "engine/views/DBView.h"

namespace Vantrel::Engine {

class FamilySymbol;

class DBViewDrafting : public ElementClass<DBViewDrafting, DBView> {  // a sheet
public:
  FIELD(std::string, number, {}, {Concerns::Nobody, Own::Number});
  FIELD(bool, isPlaceholder, {}, Concerns::Nobody);  // a row in a list of sheets, which is no sheet yet

  // With the next free number, as all that follow. Title block: may be null.
  static ElementId create(ADocument& document, const FamilySymbol* titleBlock);
  static ElementId createPlaceholder(ADocument& document);
  void convertToRealSheet(const FamilySymbol* titleBlock) const;
  bool isUniqueSheetNumber(const std::string& wanted) const;  // no other sheet has it

  ElementId getCategoryId() const override { return BuiltInCategory::OST_Sheets; }
  ViewType getViewType() const override { return ViewType::DrawingSheet; }
  bool isNamedAmong(const Element&) const override { return false; }  // numbers tell them apart
  bool hasScale() const override { return false; }
  bool showsModel() const override { return false; }
  bool canBePrinted() const override { return !isPlaceholder && DBView::canBePrinted(); }
  std::optional<geo::Outline> getDraftOutline() const override;  // its paper

  std::span<const Check> getChecks() const override;
  const FamilySymbol* findTitleBlock() const;  // null: it has none
  geo::Vec2 getSize() const;                   // of its title block, or of a sheet that is 420 by 297 mm
  // Where the view's middle comes to lie. Gives the viewport, or nothing for a view that shows nothing.
  ElementId addView(const DBView& view, geo::Vec2 at) const;
  std::vector<ElementId> getViewIds() const;
  static void properties(Properties<DBViewDrafting>& p);
protected:
  void aim(Look& look) const override;
private:
  void setNumber(const std::string& to);
  void setName(const std::string& to);
  std::string getScales() const;
  void placeTitleBlock(const FamilySymbol* titleBlock) const;
};

class Viewport : public ElementClass<Viewport, Element>, public OnPaper {  // where a view stands on a sheet
public:
  FIELD(ElementId, sheetId, {}, Link::DiesWith);
  FIELD(ElementId, viewId, {}, Link::DiesWith);
  FIELD(XYZ, offset, {},
        Concerns::Nobody);  // of the origin of the view's plane, on paper: a growing model stays in place
  FIELD(std::string, detailNumber, {}, {Concerns::Nobody, Own::Number});
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Viewports; }
  bool canBeMoved() const override { return true; }
  bool canBeInDesignOption() const override { return false; }
  void transform(const geo::Trf& by) override;  // on its sheet
  const char* whyNotCopied() const override {
    return "A view can only be on one sheet: its viewport cannot be copied.";
  }
  const char* whyNotTurned() const override { return "A view stands upright on its sheet: it can only be moved."; }
  XYZ getOffsetAt(int ratio) const;             // where its view's origin lies at another scale: the middle stays
  void setDetailNumber(const std::string& to);  // no other one on the sheet has it
  static void properties(Properties<Viewport>& p);
};

const Viewport* findViewport(const DBView& view);  // through which it stands on a sheet; null: it is on none
void keepMiddle(const DBView& view, int ratio);    // of its picture on a sheet, before it gets another scale

}  // namespace Vantrel::Engine
