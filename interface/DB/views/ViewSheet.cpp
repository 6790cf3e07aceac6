/*
 * Makes sheets, numbers them and places views on them. A sheet may begin as a placeholder, which
 * takes no views until ConvertToRealSheet has run. Changes to the model run inside create, change
 * or attempt, which turn a failure into an exception that speaks of regeneration. AddView leaves a
 * viewport behind, and that viewport is how a view is later known to be taken.
 */
#include "interface/DB/views/ViewSheet.h"
#include "engine/document/numbers.h"
#include "engine/families/FamilySymbol.h"
#include "engine/views/Sheet.h"
#include "interface/core/checks.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "runtime/inSentences.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

Ref<ViewSheet> ViewSheet::CreatePlaceholder(const Ref<DB::Document>& document) {
  return call(
      [](eng::ADocument& in) {
        return create<ViewSheet>(in, "Regeneration failed",
                                 [](eng::ADocument& d) { return eng::DBViewDrafting::createPlaceholder(d); });
      },
      ARG(document));
}
bool ViewSheet::get_IsPlaceholder() const { return get<&eng::DBViewDrafting::isPlaceholder>(this); }

void ViewSheet::ConvertToRealSheet(ElementId titleblockElementId) {
  call([&] {
    const auto* block = documentOf(this).find<eng::FamilySymbol>(titleblockElementId);
    // Null and the invalid id both leave block null and give a sheet without a title block.
    // Another id has to lead to a FamilySymbol.
    if (!block && !titleblockElementId.IsNull() && !(titleblockElementId == ElementId()))
      throw ArgumentException("The type is no title block.", "titleblockElementId", FunctionId::ofMember());
    change(this, {"", "Regeneration failed"}, [&] { engine(this).convertToRealSheet(block); });
  });
}

String ViewSheet::get_SheetNumber() const { return get<&eng::DBViewDrafting::number>(this); }
void ViewSheet::set_SheetNumber(const String& sheetNumber) {
  call([&] {
    const std::string& number = sheetNumber;
    // The sheet's own number passes: A102 may be set again on the sheet that has it.
    if (!engine(this).isUniqueSheetNumber(number))
      throw ArgumentException("Sheet number is already in use", "sheetNumber", FunctionId::ofMember());
    eng::assignNumber(engine(this), number);
  });
}

void ViewSheet::AddView(const Ref<View>& newView, const UV& location) {
  // A null newView is refused with ArgumentNullException before the function below runs, so it can
  // take the view by reference.
  call(
      this,
      [&](const eng::DBView& view, const UV& at) {
        const auto refuse = [](const char* text) { throw ArgumentException(text, "newView", FunctionId::ofMember()); };
        validateNotInDynamicUpdate(documentOf(this), "AddView");
        if (view.isTemplate) refuse("Added view cannot be a template.");
        if (!engine(this).hasViewer()) throw InternalException("Cannot obtain viewer.");
        if (eng::cast<eng::DBViewDrafting>(&view)) refuse("Added view cannot be a drawing sheet.");
        if (view.getViewType() == ViewType::Schedule) refuse("View cannot be a schedule.");
        // Asks for a viewport on whatever sheet, this one included, so adding a view twice to the
        // same sheet is refused with the same words.
        if (eng::findViewport(view))
          refuse("Added view is already on another sheet and cannot be displayed on two sheets.");
        if (engine(this).isPlaceholder) throw InternalException("Cannot obtain DBDrawingId");  // it is no paper yet
        const Outcome outcome = attempt(documentOf(this), [&] {
          engine(this).addView(view, {at.get_U(), at.get_V()});
        });
        // The reason for the failure is added to the message. An empty view is no failure: the
        // call returns and the sheet has no view more.
        if (outcome != Outcome::Done)
          throw RegenerationFailedException(inSentences("Regeneration failed.", outcome.why), FunctionId::ofMember());
      },
      ARG(newView), ARG(location));
}

Ref<ViewSet> ViewSheet::get_Views() const {
  return call([&] { return list<ViewSet, View>(documentOf(this), engine(this).getViewIds()); });
}

}  // namespace Vantrel::Tarsil::DB
