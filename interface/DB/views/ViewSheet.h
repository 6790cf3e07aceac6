// Sheets: paper with a title block, on which views stand.
#pragma once
#include "interface/DB/elements/Collections.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Engine {
class DBViewDrafting;
}
namespace Vantrel::Tarsil::DB {

class ViewSheet : public View {
public:
  using Engine = Vantrel::Engine::DBViewDrafting;
  using View::View;
  // A row in the list of sheets, which becomes a sheet later. The title block may be invalid: then it has none.
  static Ref<ViewSheet> CreatePlaceholder(const Ref<DB::Document>& document);
  bool get_IsPlaceholder() const;
  void ConvertToRealSheet(ElementId titleblockElementId);

  // Its title block shows number and name, and of its parameters SHEET_ISSUE_DATE, SHEET_DRAWN_BY and SHEET_CHECKED_BY;
  // of the project, its name, number and client.
  String get_SheetNumber() const;
  void set_SheetNumber(const String& sheetNumber);
  // The view's middle comes to lie at the location, in feet on paper. A view that shows nothing is not placed. A view
  // stands on one sheet only.
  void AddView(const Ref<View>& newView, const UV& location);
  Ref<ViewSet> get_Views() const;  // read-only
};

}  // namespace Vantrel::Tarsil::DB
