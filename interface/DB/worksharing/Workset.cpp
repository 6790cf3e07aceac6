/*
 * Puts the engine's worksets, their default visibility and the searches for them behind the public
 * interface. A Workset is made from a document and an id, and its getters ask the engine's record
 * or the worksharing state for their answers. Lookups in the table answer null for an unknown
 * workset, while the visibility settings throw. A search narrows one engine collector step by
 * step, then either lists what it finds or hands out an iterator, and only the iterators
 * regenerate the document beforehand.
 */
#include "interface/DB/worksharing/Workset.h"
#include "engine/worksets/WorksetFilter.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using eng::PartitionInterface;

// The record is looked up only to learn whether it exists; the new object gets the document and
// the id, not the record. Everything here that hands out a Workset comes through this function, so
// an id without a record turns into null.
static Ref<Workset> worksetOf(eng::ADocument& document, WorksetId id) {
  return PartitionInterface::find(document, id) ? New<Workset>(Document::of(document), id) : nullptr;
}

// get takes a pointer to a member function, as here, or to a data member, as for guid below.
WorksetId Workset::get_Id() const { return get<&PartitionInterface::getId>(this); }
Guid Workset::get_UniqueId() const { return get<&PartitionInterface::guid>(this); }
String Workset::get_Name() const { return get<&PartitionInterface::name>(this); }
WorksetKind Workset::get_Kind() const { return get<&PartitionInterface::kind>(this); }
String Workset::get_Owner() const {
  // A workset has two ids: id() is that of its element, which the worksharing queries take, and
  // getId() is the WorksetId, which the open state below is asked by. They must not be exchanged.
  return call([&] { return String(getWorksharingTooltipInfo(documentOf(this), engine(this).id()).owner); });
}
bool Workset::get_IsOpen() const {
  return call([&] { return eng::isWorksetOpen(documentOf(this), engine(this).getId()); });
}
bool Workset::get_IsEditable() const {
  // Only the current user's ownership counts. A workset that nobody has is not editable by this
  // measure, nor is one that somebody else has.
  return call(
      [&] { return getCheckoutStatus(documentOf(this), engine(this).id()) == CheckoutStatus::OwnedByCurrentUser; });
}
bool Workset::get_IsDefaultWorkset() const { return get<&PartitionInterface::isDefault>(this); }
bool Workset::get_IsVisibleByDefault() const { return get<&PartitionInterface::isVisibleByDefault>(this); }

// --- of a document

Ref<Workset> WorksetTable::GetWorkset(WorksetId id) const {
  return call([&](WorksetId wanted) { return worksetOf(engine(document_), wanted); }, ARG(id));
}
Ref<Workset> WorksetTable::GetWorkset(const Guid& guid) const {
  // The return type is written out because the two returns, a Ref and a nullptr, would not let the
  // compiler deduce one.
  return call([&]() -> Ref<Workset> {
    // There is no index by guid: the worksets are tried in turn and the first match ends the
    // search.
    for (const PartitionInterface* w : getWorksets(engine(document_)))
      if (w->guid == guid) return worksetOf(engine(document_), w->getId());
    return nullptr;
  });
}
WorksetId WorksetTable::GetActiveWorksetId() const {
  return call([&] { return eng::getActiveWorksetId(engine(document_)); });
}

// The object holds nothing but the document. The flags themselves are in the worksets, so two
// settings objects of one document show the same values.
Ref<WorksetDefaultVisibilitySettings> WorksetDefaultVisibilitySettings::GetWorksetDefaultVisibilitySettings(
    const Ref<Document>& aDoc) {
  return call(
      [&](const eng::ADocument& d) {
        return getWorksets(d).empty() ? nullptr : New<WorksetDefaultVisibilitySettings>(aDoc);
      },
      ARG(aDoc));
}
// For callers that cannot go on without the workset. The exception names worksetId, the parameter
// of both public methods that use it.
static const PartitionInterface& requireWorkset(const eng::ADocument& document, WorksetId id) {
  if (const auto* workset = PartitionInterface::find(document, id)) return *workset;
  throw Exceptions::ArgumentException("The document has no such workset.", "worksetId");
}
bool WorksetDefaultVisibilitySettings::IsWorksetVisible(WorksetId worksetId) const {
  return call([&](WorksetId id) { return requireWorkset(engine(document_), id).isVisibleByDefault; }, ARG(worksetId));
}
void WorksetDefaultVisibilitySettings::SetWorksetVisibility(WorksetId worksetId, bool visible) {
  call(
      [&](WorksetId id) {
        eng::ADocument& document = engine(document_);
        // The workset is found before edit is called, so an unknown id throws before anything is
        // opened for change.
        document.edit(requireWorkset(document, id))->isVisibleByDefault = visible;
      },
      ARG(worksetId));
}

bool Document::get_IsWorkshared() const {
  // Having a LocalCopy is the whole test; the central file name below depends on the same object.
  return call([&] { return eng::LocalCopy::of(engine(this)) != nullptr; });
}
String Document::get_WorksharingCentralFilename() const {
  return call([&] {
    const eng::LocalCopy* copy = eng::LocalCopy::of(engine(this));
    return copy ? String(copy->central) : String("");
  });
}
Ref<WorksetTable> Document::GetWorksetTable() const {
  return call([&] { return New<WorksetTable>(Document::of(engine(this))); });
}
WorksetId Document::GetWorksetId(ElementId id) const {
  return call(
      [&](ElementId wanted) {
        const eng::Element* e = engine(this).find(wanted);
        // An element that is not found gives a default WorksetId, not an exception.
        return e ? getWorksetId(*e) : WorksetId();
      },
      ARG(id));
}

// --- finding them

bool WorksetFilter::get_Inverted() const { return get<&Engine::inverted>(this); }
bool WorksetFilter::get_IncludeStandaloneWorksetsOnly() const { return get<&Engine::standaloneOnly>(this); }
void WorksetFilter::set_IncludeStandaloneWorksetsOnly(bool includeStandaloneWorksetsOnly) {
  set<&Engine::standaloneOnly>(this, ARG(includeStandaloneWorksetsOnly));
}
WorksetKindFilter::WorksetKindFilter(DB::WorksetKind worksetKind, bool inverted)
    : WorksetFilter(make<Engine>(ARG(worksetKind), ARG(inverted))) {}
DB::WorksetKind WorksetKindFilter::get_WorksetKind() const {
  // The kind is dereferenced without a test. That holds because the only constructor of this class
  // sets it.
  return call([&] { return *engine(this).kind; });
}

bool FilteredWorksetIterator::MoveNext() {
  return call([&] { return engine(this).moveNext(); });
}
bool FilteredWorksetIterator::IsDone() const { return get<&Engine::isDone>(this); }
void FilteredWorksetIterator::Reset() {
  call([&] { engine(this).reset(); });
}
Ref<Workset> FilteredWorksetIterator::GetCurrent() const {
  // The engine's iterator yields an id, which is looked up anew at each call; the result is null
  // when the document has no workset with it.
  return call([&] { return worksetOf(engine(this).document(), engine(this).getCurrent()); });
}
// This class wraps the same engine iterator as the one above; they differ in what GetCurrent
// returns.
bool FilteredWorksetIdIterator::MoveNext() {
  return call([&] { return engine(this).moveNext(); });
}
bool FilteredWorksetIdIterator::IsDone() const { return get<&Engine::isDone>(this); }
void FilteredWorksetIdIterator::Reset() {
  call([&] { engine(this).reset(); });
}
WorksetId FilteredWorksetIdIterator::GetCurrent() const { return get<&Engine::getCurrent>(this); }

using Worksets = Ref<FilteredWorksetCollector>;

FilteredWorksetCollector::FilteredWorksetCollector(const Ref<Document>& document)
    : Owning(make<Engine>(ARG(document))) {}
Worksets FilteredWorksetCollector::WherePasses(const Ref<WorksetFilter>& filter) {
  // The comma runs the narrowing first and then makes this same collector the result. In a chain
  // such as OfKind(…)->WherePasses(…) both conditions therefore land in one engine collector, and
  // they stay there for later searches with it.
  return call([&](const eng::WorksetFilter& f) { return engine(this).wherePasses(f), Ref(this); }, ARG(filter));
}
Worksets FilteredWorksetCollector::OfKind(WorksetKind worksetKind) {
  return call([&] { return engine(this).wherePasses(eng::WorksetFilter(worksetKind)), Ref(this); });
}
std::vector<WorksetId> FilteredWorksetCollector::ToWorksetIds() const { return get<&Engine::find>(this); }
std::vector<Ref<Workset>> FilteredWorksetCollector::ToWorksets() const {
  return call([&] {
    std::vector<Ref<Workset>> all;
    // The list keeps the order of the ids found. Each id is looked up again, so an entry would be
    // null if its workset could not be found.
    for (const WorksetId id : engine(this).find()) all.push_back(worksetOf(engine(this).document(), id));
    return all;
  });
}
WorksetId FilteredWorksetCollector::FirstWorksetId() const {
  // The whole search runs even though one id is wanted. FirstWorkset below also makes an object
  // for every workset found, so the id is the cheaper one to ask for.
  const std::vector<WorksetId> ids = ToWorksetIds();
  return ids.empty() ? WorksetId() : ids[0];
}
Ref<Workset> FilteredWorksetCollector::FirstWorkset() const {
  const std::vector<Ref<Workset>> all = ToWorksets();
  return all.empty() ? nullptr : all[0];
}

template<class Iterator> static Ref<Iterator> iterateWorksets(const FilteredWorksetCollector* self) {
  // Regeneration comes before the engine iterator is made, and a failure throws, so no iterator is
  // handed out over a document that did not regenerate.
  if (engine(self).document().regenerate() != eng::Err::None)
    throw Exceptions::RegenerationFailedException("Failed to regenerate.");
  // Each call makes a new engine iterator, which the returned object owns through Owner; two
  // iterators from one collector step independently.
  return New<Iterator>(Owner(new eng::FilteredWorksetIterator(engine(self))));
}
Ref<FilteredWorksetIterator> FilteredWorksetCollector::GetWorksetIterator() const {
  return call([&] { return iterateWorksets<FilteredWorksetIterator>(this); });
}
Ref<FilteredWorksetIdIterator> FilteredWorksetCollector::GetWorksetIdIterator() const {
  return call([&] { return iterateWorksets<FilteredWorksetIdIterator>(this); });
}

}  // namespace Vantrel::Tarsil::DB
