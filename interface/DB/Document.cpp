/*
 * Carries the calls made on a document over to the engine's own document and wraps what comes
 * back. The engine document keeps the one wrapper that Document::of hands out, while the wrapper
 * points back only weakly. Work that can fail runs inside call, with arguments passed through ARG.
 */
#include "interface/DB/Document.h"
#include "engine/core/TarsilApplication.h"
#include "engine/geometry/graphics.h"
#include "engine/hosts/WallType.h"
#include "engine/units/UnitsElem.h"
#include "interface/core/Observer.h"
#include "interface/Creation/Document.h"
#include "interface/DB/Binding.h"
#include "interface/DB/Collections.h"
#include "interface/DB/Events.h"
#include "interface/DB/Reference.h"
#include "interface/DB/Settings.h"
#include "interface/DB/WallType.h"

namespace Vantrel::Tarsil::DB {

using eng::Err;

Document::Document(Engine& document) : m_wpRefObject(&document) {}

Ref<Document> Document::of(Engine& document) {
  // Made at the first request and kept by the engine document, so later requests get the same
  // object.
  if (!document.wrapper) document.wrapper = New<Document>(document);
  return as<Document>(document.wrapper);
}

String Document::get_PathName() const { return get<&eng::ADocument::path>(this); }
bool Document::get_IsModifiable() const { return get<&eng::ADocument::isModifiable>(this); }
// A new object each time, but all of them share the one Document from of.
Ref<Creation::Document> Document::get_Create() const {
  return call([&] { return New<Creation::Document>(Document::of(engine(this))); });
}
Ref<DB::WallTypeSet> Document::get_WallTypes() const {
  return call([&] { return collect<DB::WallTypeSet, WallType>(engine(this)); });
}
// An unknown id isn't refused here: what find gives goes to wrap as it is.
Ref<DB::Element> Document::get_Element(ElementId id) const {
  return call([&](ElementId id) { return wrap<DB::Element>(engine(this).find(id)); }, ARG(id));
}
Ref<DB::Element> Document::GetElement(const Ref<Reference>& reference) const {
  // The lambda's parameter is unused; it is there so that ARG can test the reference before its id
  // is read.
  return call([&](auto&) { return wrap<DB::Element>(engine(this).find(reference->get_ElementId())); }, ARG(reference));
}
std::vector<ElementId> Document::Delete(const std::vector<ElementId>& elementIds) {
  return call([&](const std::vector<ElementId>& ids) { return engine(this).remove(ids); }, ARG(elementIds));
}
void Document::Regenerate() {
  call([&] { regenerate(this, "Regeneration failed."); });
}

Ref<Settings> Document::get_Settings() const {
  return call([&] { return New<DB::Settings>(engine(this)); });
}
Ref<BindingMap> Document::get_ParameterBindings() const {
  return call([&] { return New<BindingMap>(engine(this)); });
}
DisplayUnit Document::get_DisplayUnitSystem() const {
  return call([&] { return getAUnits(engine(this)).system; });
}

bool Document::SaveAs(const String& fileName) {
  return call(
      [&](const std::string& path) {
        // Only Err::Cancelled gives false; any other result that is returned counts as saved.
        return engine(this).application().saveDocument(engine(this), path) != Err::Cancelled;
      },
      ARG(fileName));
}
void Document::Close() {
  call([&] { engine(this).application().closeDocument(engine(this)); });
}

void Document::add_DocumentSaving(const EventHandler<Events::DocumentSavingEventArgs>& handler) {
  // The handler's argument type alone tells which event is meant.
  subscribe(this, handler);
}
void Document::remove_DocumentSaving(const EventHandler<Events::DocumentSavingEventArgs>& handler) {
  unsubscribe(this, handler);
}

}  // namespace Vantrel::Tarsil::DB
