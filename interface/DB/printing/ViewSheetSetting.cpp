/*
 * Keeps the choice of views to be printed together, either in the session or in sets that a
 * document stores by name. The state shared by these classes is the views member of the document's
 * print session, which chosenViews returns by reference and which perform reaches through a member
 * pointer. New views given to a named set wait in its wrapper. Save, SaveAs, Rename, Delete and
 * Revert first write them into the session's choice, then run their operation on that choice and
 * at last drop what was waiting. Views given to the in-session set go into the choice at once.
 */
#include "interface/DB/printing/ViewSheetSetting.h"
#include "engine/views/DBView.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/printing/perform.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using ViewIds = kvx::set<ElementId>;

// --- the two kinds of sets

static eng::NamedChoice<&eng::ViewSheetSet::viewIds>& chosenViews(const eng::ADocument& document) {
  return eng::PrintService::of(document).sessionOf(document).views;
}
static Ref<ViewSet> viewsOf(const eng::ADocument& document, const ViewIds& ids) {
  return list<ViewSet, View>(document, published(ids));
}

// Those that are asked for, in a set of our own. All that cannot be printed are named in one sentence.
static ViewIds printable(const Ref<ViewSet>& views) {
  // Null entries are skipped here, while Document::Print refuses them. The loop runs to its end
  // before it throws: of one printable view and two others, both others are named and no ids are
  // returned, so callers store nothing.
  ViewIds ids;
  std::string refused;
  for (const Ref<View>& view : views) {
    if (!view) continue;
    if (engine(view).canBePrinted()) ids.insert(engine(view).id());
    else refused += engine(view).getName() + ", ";
  }
  if (!refused.empty()) throw InvalidOperationException(refused + " is not available.");
  return ids;
}

InSessionViewSheetSet::InSessionViewSheetSet(Engine& document) : m_wpDocument(&document) {}
Ref<ViewSet> InSessionViewSheetSet::get_Views() const {
  return call([&] { return viewsOf(engine(this), chosenViews(engine(this)).inSession()); });
}
void InSessionViewSheetSet::set_Views(const Ref<ViewSet>& views) {
  call(
      this,
      [&](const Ref<ViewSet>& given) {
        ViewIds ids = printable(given);
        // The views are checked before the dialog, and the choice is written last. Either refusal
        // therefore leaves the in-session views as they were.
        requirePrintDialog(engine(this), "Cannot set the in session views because the print resource is occupied.");
        chosenViews(engine(this)).setInSession(std::move(ids));
      },
      ARG(views));
}

String ViewSheetSet::get_Name() const { return get<&Engine::name>(this); }
void ViewSheetSet::set_Name(const String&) {
  call([] {
    throw InvalidOperationException("The name is changed by ViewSheetSetting::Rename, while the set is current.");
  });
}
Ref<ViewSet> ViewSheetSet::get_Views() const {
  // Waiting views come first, so a caller reads back what it has just set although the document
  // still holds the old ids. Once read() has cleared m_views, the ids come from the engine's set
  // again.
  return call([&] { return m_views ? m_views : viewsOf(documentOf(this), engine(this).viewIds); });
}
void ViewSheetSet::set_Views(const Ref<ViewSet>& views) {
  // Only the wrapper changes here. The views reach the session's choice through
  // ViewSheetSetting::write, which asks the current wrapper alone: those given to a set that is
  // not current stay behind in its own wrapper.
  call(
      this, [&](const Ref<ViewSet>& given) { m_views = viewsOf(documentOf(this), printable(given)); }, ARG(views));
}

Ref<ViewSheetSets> Document::get_ViewSheetSets() const {
  return call([&] { return collect<ViewSheetSets, ViewSheetSet>(engine(this)); });
}

// --- ViewSheetSetting

ViewSheetSetting::ViewSheetSetting(Engine& document)
    : m_wpDocument(&document),
      m_inSessionViewSheetSet(New<InSessionViewSheetSet>(document)) {}

// Compares the remembered wrapper with the session's choice at each call. If set 7 is remembered
// and still chosen, its wrapper stays, and with it the views waiting there; a new wrapper might
// lose them. If the choice is now set 9, a wrapper for 9 takes its place, and if no named set is
// chosen, the in-session set does. The member is mutable because const getters come through here
// too.
const Ref<IViewSheetSet>& ViewSheetSetting::current() const {
  const eng::ViewSheetSet* named = chosenViews(engine(this)).getNamed(engine(this));
  const auto known = as<ViewSheetSet>(m_pCurrentViewSheetSet);
  if (!named) m_pCurrentViewSheetSet = m_inSessionViewSheetSet;
  else if (!known || !(known->get_Id() == named->id()))
    m_pCurrentViewSheetSet = as<IViewSheetSet>(wrap<ViewSheetSet>(named));
  return m_pCurrentViewSheetSet;
}
// For a named set, get_Views prefers the waiting views, and this is how they get into the choice
// before it is saved or printed.
void ViewSheetSetting::write() const { chosenViews(engine(this)).set(engine(this), idsOf(current()->get_Views())); }
void ViewSheetSetting::read() const {
  // The in-session set has nothing waiting, so only a named set has something to drop.
  if (const auto named = as<ViewSheetSet>(current())) named->read();
}

Ref<IViewSheetSet> ViewSheetSetting::get_InSession() const { return m_inSessionViewSheetSet; }
Ref<IViewSheetSet> ViewSheetSetting::get_CurrentViewSheetSet() const {
  return call([&] { return current(); });
}
void ViewSheetSetting::set_CurrentViewSheetSet(const Ref<IViewSheetSet>& viewSheetSet) {
  call([&] {
    requireGiven(viewSheetSet);
    auto& choice = chosenViews(engine(this));
    const auto named = as<ViewSheetSet>(viewSheetSet);
    if (named) requireIn(engine(this), named, "viewSheetSet");
    // Choosing the set that is already current ends here, before read(), and so keeps its unsaved
    // views. Null stands for the in-session set on both sides of the comparison.
    if (choice.getNamed(engine(this)) == (named ? &engine(named) : nullptr)) return;
    requirePrintDialog(engine(this), "Cannot set the current view sheet set because the print resource is occupied.");
    choice.select(named ? &engine(named) : nullptr);
    // Must come before read(): current() then finds a wrapper with the chosen id and keeps the
    // very object that the caller gave. For the in-session set nothing is stored, as current()
    // puts it in by itself.
    if (named) m_pCurrentViewSheetSet = viewSheetSet;
    read();
  });
}

Ref<ViewSet> ViewSheetSetting::get_AvailableViews() const {
  return call([&]() -> Ref<ViewSet> {
    std::vector<ElementId> ids;
    engine(this).elements().each(eng::classOf<eng::DBView>(), [&](const eng::Element& e) {
      // The cast holds because each() is asked for elements of the DBView class only.
      if (static_cast<const eng::DBView&>(e).canBePrinted()) ids.push_back(e.id());
    });
    return ids.empty() ? nullptr : list<ViewSet, View>(engine(this), ids);
  });
}

bool ViewSheetSetting::Save() {
  return perform<&eng::PrintSession::views>(
      this,
      {"<In-Session> View Sheet Set can NOT save!",
       "Cannot save the current view sheet set because the print resource is occupied.",
       "The Current View Sheet Set does NOT change!"},
      [](auto& choice, auto& document) { return choice.save(document); });
}
bool ViewSheetSetting::SaveAs(const String& newName) {
  // The null stands where the others have a text for the in-session case: performChecked then
  // skips that test, so in-session views can be given a name.
  return perform<&eng::PrintSession::views>(
      this,
      {nullptr, "Cannot save the current view sheet set because the print resource is occupied.",
       "This name is same with the exist one!"},
      [](auto& choice, auto& document, auto& name) { return choice.saveAs(document, name); }, ARG(newName));
}
bool ViewSheetSetting::Rename(const String& newName) {
  return perform<&eng::PrintSession::views>(
      this,
      {"Can NOT rename the <In-Session> set!",
       "Cannot rename the current view sheet set because the print resource is occupied.",
       "This name is same with the exist one!"},
      [](auto& choice, auto& document, auto& name) { return choice.rename(document, name); }, ARG(newName));
}
bool ViewSheetSetting::Delete() {
  return perform<&eng::PrintSession::views>(
      this,
      {"<In-Session> View Sheet Set Can NOT be deleted!",
       "Cannot delete the current view sheet set because the print resource is occupied.", "Deletion failure."},
      [](auto& choice, auto& document) { return choice.remove(document); });
}
void ViewSheetSetting::Revert() {
  // This operation returns nothing, so performChecked calls it directly and not through change(),
  // and the empty last text is not used. The read() that follows drops the waiting views, so that
  // get_Views shows those of the document again.
  perform<&eng::PrintSession::views>(
      this,
      {"<In-Session> View Sheet Set Can NOT be reverted!",
       "Cannot revert the current view sheet set because the print resource is occupied.", ""},
      [](auto& choice, auto& document) { choice.revert(document); });
}

}  // namespace Vantrel::Tarsil::DB
