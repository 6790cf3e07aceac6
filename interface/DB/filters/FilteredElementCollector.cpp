/*
 * Carries calls on collectors and iterators over to the engine and wraps what comes back.
 * Narrowing calls change the engine's collector in place and return the same object, so a chain
 * builds up one query; each result method then starts an engine iterator of its own. The element
 * iterator keeps a buffer of raw engine pointers, which hold only while eng::departures equals
 * knownAt_. MoveNext and GetCurrent answer from memory while that is so; otherwise search() and
 * findCurrent() go back to the engine.
 */
#include "interface/DB/filters/FilteredElementCollector.h"
#include "engine/filters/FilteredElementCollector.h"
#include "engine/filters/filters.h"
#include "engine/filters/shapeFilters.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/filters/ElementFilters.h"

namespace Vantrel::Tarsil::DB {

using Collector = Ref<FilteredElementCollector>;

// Of elements whose turn is certain, it takes some at once.
bool FilteredElementIterator::search() {
  return call([&] {
    Engine& elements = engine(this);
    const bool isSame = knownAt_ == eng::departures;
    // Unread turns may point at elements that are gone, so the engine goes back to the place of
    // the one shown last and finds them anew. With 16 known and 5 handed out, this takes back the
    // 11 read ahead.
    if (!isSame && next_ < known_) elements.returnTo(shown_->orderInSets());
    // With nothing gone and turns left, MoveNext came here because the shown object cannot be led
    // on. The next turn is still good and goes straight to show().
    if (!isSame || next_ == known_) {
      const eng::Element* list[kAtOnce];
      known_ = elements.next(std::span(list).first(isSame && elements.isSure() ? kAtOnce : 1));
      next_ = 0;
      const std::type_info* latest = nullptr;  // class of which all have the same maker
      for (int i = 0; i < known_; ++i) {
        const eng::Element& e = *list[i];
        // A run of one class looks up its maker once. After a class with several makers latest is
        // null, so the next element is looked up again; it is null at i = 0 too, which keeps
        // turns_[i - 1] in range.
        if (latest == &typeid(e)) {
          turns_[i] = {&e, e.id(), turns_[i - 1].maker};
          continue;
        }
        turns_[i] = {&e, e.id(), APIObjectRuntimeMap::getAPIObjectCreator(e)};
        latest = APIObjectRuntimeMap::hasOneCreator(e.getRuntimeClass()) ? &typeid(e) : nullptr;
      }
      knownAt_ = eng::departures;
    }
    isDone_ = known_ == 0;
    show(isDone_ ? Turn() : turns_[next_++]);
    return !isDone_;
  });
}
// An empty Turn has no maker, so canLead() refuses it and both shown_ and madeBy_ become null.
void FilteredElementIterator::show(const Turn& turn) {
  if (canLead(turn.maker)) return shown_->leadTo(*turn.element, turn.id);
  shown_ = turn.element ? turn.maker(*turn.element) : nullptr;
  // An object that keeps more is not led on, since what a caller took from it could change with
  // it.
  madeBy_ = shown_ && !shown_->keepsMore() ? turn.maker : nullptr;
}
// Looks the element up by id again, because the shown one may be among those that went; then the
// result is null.
Ref<Element> FilteredElementIterator::findCurrent() const {
  return call([&] { return wrap<Element>(engine(this).find(shown_ ? shown_->orderInSets() : ElementId())); });
}
bool FilteredElementIterator::IsDone() const {
  // engine(this) is called for its refusal of a disposed iterator; its value is not needed.
  return call([&] { return engine(this), isDone_; });
}
void FilteredElementIterator::Reset() {
  call([&] {
    engine(this).reset();
    // Old turns must not survive the reset. With both counters equal, the next MoveNext goes to
    // search(), which then has no place to return to.
    next_ = known_ = 0;
    isDone_ = false;
    show({});
  });
}
void FilteredElementIterator::Dispose() {
  // Equal counters send a later MoveNext to search(), where engine() refuses the disposed object,
  // instead of to a stale turn.
  next_ = known_ = 0;
  shown_ = nullptr;
  knownAt_ = 0;
  Owning::Dispose();
}

bool FilteredElementIdIterator::MoveNext() {
  return call([&] { return engine(this).moveNext(); });
}
bool FilteredElementIdIterator::IsDone() const { return get<&Engine::isDone>(this); }
void FilteredElementIdIterator::Reset() {
  call([&] { engine(this).reset(); });
}
ElementId FilteredElementIdIterator::GetCurrent() const { return get<&Engine::getCurrentId>(this); }

FilteredElementCollector::FilteredElementCollector(const Ref<Document>& document)
    : Owning(make<Engine>(ARG(document))) {}
FilteredElementCollector::FilteredElementCollector(const Ref<Document>& document, ElementId viewId)
    : Owning(make<Engine>(ARG(document), ARG(viewId))) {}
FilteredElementCollector::FilteredElementCollector(const Ref<Document>& document,
                                                   const std::vector<ElementId>& elementIds)
    : Owning(make<Engine>(ARG(document), ARG(elementIds))) {}
bool FilteredElementCollector::IsViewValidForElementIteration(const Ref<Document>& document, ElementId viewId) {
  return call([](auto& d, ElementId id) { return Engine::isViewValidForElementIteration(d, id); }, ARG(document),
              ARG(viewId));
}

// --- narrowing

static Collector narrow(FilteredElementCollector* self, const eng::ElementFilter& filter) {
  // The filter may be a temporary of the caller's statement, as in OfClass().
  engine(self).wherePasses(filter);
  return Ref(self);
}

Collector FilteredElementCollector::WherePasses(const Ref<ElementFilter>& filter) {
  return call([&](auto& f) { return narrow(this, f); }, ARG(filter));
}
Collector FilteredElementCollector::OfClass(Type type) {
  return call([&](Type t) { return narrow(this, eng::ElementClassFilter(APITypeMap::getElementType(t))); }, ARG(type));
}
Collector FilteredElementCollector::OfCategory(BuiltInCategory category) {
  return call([&] { return narrow(this, eng::ElementCategoryFilter(category)); });
}
Collector FilteredElementCollector::OfCategoryId(ElementId categoryId) {
  return call([&](ElementId id) { return narrow(this, eng::ElementCategoryFilter(id)); }, ARG(categoryId));
}
Collector FilteredElementCollector::WhereElementIsElementType() {
  return call([&] { return narrow(this, eng::ElementIsElementTypeFilter()); });
}
Collector FilteredElementCollector::WhereElementIsNotElementType() {
  // The argument inverts the filter.
  return call([&] { return narrow(this, eng::ElementIsElementTypeFilter(true)); });
}
Collector FilteredElementCollector::OwnedByView(ElementId viewId) {
  return call([&](ElementId id) { return narrow(this, eng::ElementOwnerViewFilter(id)); }, ARG(viewId));
}
Collector FilteredElementCollector::WhereElementIsViewIndependent() {
  // The invalid id as owner selects what no view owns.
  return call([&] { return narrow(this, eng::ElementOwnerViewFilter(ElementId())); });
}
Collector FilteredElementCollector::ContainedInDesignOption(ElementId designOptionId) {
  return call([&](ElementId id) { return narrow(this, eng::ElementDesignOptionFilter(id)); }, ARG(designOptionId));
}
Collector FilteredElementCollector::WhereElementIsCurveDriven() {
  return call([&] { return narrow(this, eng::ElementIsCurveDrivenFilter()); });
}
Collector FilteredElementCollector::Excluding(const std::vector<ElementId>& idsToExclude) {
  return call([&](auto& ids) { return narrow(this, eng::ExclusionFilter(ids)); }, ARG(idsToExclude));
}
// Works on what the chain has gathered so far, so order matters: A, UnionWith(B), IntersectWith(C)
// gives (A or B) and C, while A, IntersectWith(C), UnionWith(B) gives (A and C) or B.
Collector FilteredElementCollector::IntersectWith(const Collector& other) {
  return call(
      this, [&](auto& o) { return engine(this).intersectWith(o), Ref(this); }, ARG(other));
}
Collector FilteredElementCollector::UnionWith(const Collector& other) {
  return call(
      this, [&](auto& o) { return engine(this).unionWith(o), Ref(this); }, ARG(other));
}

// --- results

std::vector<ElementId> FilteredElementCollector::ToElementIds() const {
  return call([&] { return engine(this).iterate().restIds(); });
}
std::vector<Ref<Element>> FilteredElementCollector::ToElements() const {
  return call([&] {
    std::vector<Ref<Element>> all;
    engine(this).iterate().eachRest([&](std::span<const eng::Element* const> found) {
      // Each element gets its own wrap() here; no object is led from one to the next as in the
      // iterator.
      for (const eng::Element* e : found) all.push_back(wrap<Element>(e));
    });
    return all;
  });
}
ElementId FilteredElementCollector::FirstElementId() const {
  return call([&] {
    auto i = engine(this).iterate();
    // The answer needs no check: without an element, getCurrentId() gives the invalid id.
    i.moveNext();
    return i.getCurrentId();
  });
}
Ref<Element> FilteredElementCollector::FirstElement() const {
  return call([&] { return wrap<Element>(engine(this).iterate().next()); });
}

template<class Iterator> static Ref<Iterator> iterate(const FilteredElementCollector* self) {
  // Must come before the walk starts, so that a filter on boxes meets a moved wall at its new
  // place.
  if (engine(self).document().regenerate() != eng::Err::None)
    throw Exceptions::RegenerationFailedException("Failed to regenerate.");
  // The new object owns the engine iterator, which therefore goes on after the collector is
  // disposed.
  return New<Iterator>(Owner(new eng::FilteredElementIterator(engine(self).iterate())));
}
Ref<FilteredElementIterator> FilteredElementCollector::GetElementIterator() const {
  return call([&] { return iterate<FilteredElementIterator>(this); });
}
Ref<FilteredElementIdIterator> FilteredElementCollector::GetElementIdIterator() const {
  return call([&] { return iterate<FilteredElementIdIterator>(this); });
}

}  // namespace Vantrel::Tarsil::DB
