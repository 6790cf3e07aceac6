#include "interface/DB/filters/FilteredElementCollector.h"
#include "engine/filters/FilteredElementCollector.h"
#include "engine/filters/filters.h"
#include "engine/filters/shapeFilters.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/filters/ElementFilters.h"

namespace Vantrel::Tarsil::DB {

using Collector = Ref<FilteredElementCollector>;

bool FilteredElementIterator::MoveNext() {
  return call([&] { return engine(this).moveNext(); });
}
const Ref<Element>& FilteredElementIterator::show(const eng::Element* e) const {
  const Creator creator = e ? APIObjectRuntimeMap::getAPIObjectCreator(*e) : nullptr;
  if (creator && creator == madeBy_ && !shown_->isShared()) {
    shown_->leadTo(*e);
  } else {
    shown_ = e ? creator(*e) : nullptr;
    madeBy_ = creator;
  }
  return shown_;
}
bool FilteredElementIterator::next() {
  return call([&] { return bool(show(engine(this).next())); });
}
bool FilteredElementIterator::IsDone() const { return get<&Engine::isDone>(this); }
void FilteredElementIterator::Reset() {
  call([&] { engine(this).reset(); });
}
Ref<Element> FilteredElementIterator::GetCurrent() const {
  return call([&] { return Ref(show(engine(this).getCurrent())); });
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
  return call([&] { return narrow(this, eng::ElementIsElementTypeFilter(true)); });
}
Collector FilteredElementCollector::OwnedByView(ElementId viewId) {
  return call([&](ElementId id) { return narrow(this, eng::ElementOwnerViewFilter(id)); }, ARG(viewId));
}
Collector FilteredElementCollector::WhereElementIsViewIndependent() {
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
  return call([&] {
    std::vector<ElementId> ids;
    for (auto i = engine(this).iterate(); i.moveNext();) ids.push_back(i.getCurrentId());
    return ids;
  });
}
std::vector<Ref<Element>> FilteredElementCollector::ToElements() const {
  return call([&] {
    std::vector<Ref<Element>> all;
    for (auto i = engine(this).iterate(); i.moveNext();) all.push_back(wrap<Element>(i.getCurrent()));
    return all;
  });
}
ElementId FilteredElementCollector::FirstElementId() const {
  return call([&] {
    auto i = engine(this).iterate();
    i.moveNext();
    return i.getCurrentId();
  });
}
Ref<Element> FilteredElementCollector::FirstElement() const {
  return call([&] {
    auto i = engine(this).iterate();
    i.moveNext();
    return wrap<Element>(i.getCurrent());
  });
}

template<class Iterator> static Ref<Iterator> iterate(const FilteredElementCollector* self) {
  if (engine(self).document().regenerate() != eng::Err::None)
    throw Exceptions::RegenerationFailedException("Failed to regenerate.");
  return New<Iterator>(Owner(new eng::FilteredElementIterator(engine(self).iterate())));
}
Ref<FilteredElementIterator> FilteredElementCollector::GetElementIterator() const {
  return call([&] { return iterate<FilteredElementIterator>(this); });
}
Ref<FilteredElementIdIterator> FilteredElementCollector::GetElementIdIterator() const {
  return call([&] { return iterate<FilteredElementIdIterator>(this); });
}

}  // namespace Vantrel::Tarsil::DB
