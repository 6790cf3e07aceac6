// Finds elements of one document.
//   for (const Ref<Element>& wall : New<FilteredElementCollector>(document)->OfClass<Wall>()) ...
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"
#include "runtime/Enumeration.h"
#include "runtime/Type.h"

namespace Vantrel::Engine {
class AObject;
class FilteredElementCollector;
class FilteredElementIterator;
}
namespace Vantrel::Tarsil::DB {

class ElementFilter;

// Iterators see the elements that were there at their start and still are when they come to them, in ascending order of
// ids. The model may change meanwhile, by undo, too; the collector may be changed or disposed. Before the first step
// and behind the last they have no current element.
class FilteredElementIterator : public Owning<Vantrel::Engine::FilteredElementIterator> {
  friend class ElementsInTurn;
  using Maker = Ref<Element> (*)(const Vantrel::Engine::AObject&);
  struct Turn {
    const Element::Engine* element = nullptr;  // null: behind the last
    ElementId id;
    Maker maker = nullptr;  // of its object
  };
  static constexpr int kAtOnce = 16;
  Turn turns_[kAtOnce];  // those that come next whatever happens, unless an element goes
  int next_ = 0, known_ = 0;
  std::uint64_t knownAt_ = 0;  // so many had gone by then
  Ref<Element> shown_;         // led from one element to the next while nobody else holds it
  Maker madeBy_ = nullptr;     // null: it cannot be led
  bool isDone_ = false;
  bool canLead(Maker maker) const { return maker == madeBy_ && maker && !shown_.ptr()->isShared(); }
  bool search();
  void show(const Turn& turn);
  Ref<Element> findCurrent() const;
public:
  using Owning::Owning;
  bool MoveNext() {
    if (next_ == known_ || knownAt_ != Vantrel::Engine::departures || !canLead(turns_[next_].maker)) return search();
    shown_.ptr()->leadTo(*turns_[next_].element, turns_[next_].id);
    ++next_;
    return true;
  }
  bool IsDone() const;
  void Reset();  // to before the first of the elements that are there now
  Ref<Element> GetCurrent() const { return knownAt_ == Vantrel::Engine::departures ? shown_ : findCurrent(); }
  Ref<Element> get_Current() const { return GetCurrent(); }
  void Dispose();
};

// "for (const Ref<Element>& wall : walls)": one call for each, and no object more than the loop keeps.
class ElementsInTurn {
  Ref<FilteredElementIterator> iterator_;  // null: behind the last
public:
  using value_type = Ref<Element>;
  using difference_type = std::ptrdiff_t;
  ElementsInTurn() = default;
  explicit ElementsInTurn(Ref<FilteredElementIterator> iterator) : iterator_(std::move(iterator)) { ++*this; }
  const Ref<Element>& operator*() const { return iterator_->shown_; }
  ElementsInTurn& operator++() {
    if (!iterator_->MoveNext()) iterator_ = nullptr;
    return *this;
  }
  auto operator++(int) {  // as any Enumeration does
    struct {
      Ref<Element> value;
      const Ref<Element>& operator*() const { return value; }
    } here{**this};
    ++*this;
    return here;
  }
  bool operator==(const ElementsInTurn& o) const { return bool(iterator_) == bool(o.iterator_); }
};

class FilteredElementIdIterator : public Owning<Vantrel::Engine::FilteredElementIterator> {
public:
  using Owning::Owning;
  bool MoveNext();
  bool IsDone() const;
  void Reset();
  ElementId GetCurrent() const;
  ElementId get_Current() const { return GetCurrent(); }
};

class FilteredElementCollector : public Owning<Vantrel::Engine::FilteredElementCollector> {
public:
  explicit FilteredElementCollector(const Ref<Document>& document);
  FilteredElementCollector(const Ref<Document>& document, ElementId viewId);  // what the view shows
  FilteredElementCollector(const Ref<Document>& document, const std::vector<ElementId>& elementIds);  // among these
  static bool IsViewValidForElementIteration(const Ref<Document>& document, ElementId viewId);

  // Each narrows or widens this collector and returns it.
  Ref<FilteredElementCollector> WherePasses(const Ref<ElementFilter>& filter);
  Ref<FilteredElementCollector> OfClass(Type type);
  template<class P> Ref<FilteredElementCollector> OfClass() { return OfClass(typeOf<P>()); }
  Ref<FilteredElementCollector> OfCategory(BuiltInCategory category);
  Ref<FilteredElementCollector> OfCategoryId(ElementId categoryId);
  Ref<FilteredElementCollector> WhereElementIsElementType();
  Ref<FilteredElementCollector> WhereElementIsNotElementType();
  Ref<FilteredElementCollector> OwnedByView(ElementId viewId);
  Ref<FilteredElementCollector> WhereElementIsViewIndependent();
  Ref<FilteredElementCollector> ContainedInDesignOption(ElementId designOptionId);
  Ref<FilteredElementCollector> WhereElementIsCurveDriven();
  Ref<FilteredElementCollector> Excluding(const std::vector<ElementId>& idsToExclude);
  Ref<FilteredElementCollector> IntersectWith(const Ref<FilteredElementCollector>& other);
  Ref<FilteredElementCollector> UnionWith(const Ref<FilteredElementCollector>& other);

  // Of the model as it is, amid changes perhaps not regenerated. Ascending.
  std::vector<ElementId> ToElementIds() const;
  std::vector<Ref<Element>> ToElements() const;
  ElementId FirstElementId() const;   // invalid: there is none
  Ref<Element> FirstElement() const;  // null: there is none

  // These regenerate the model first, when it needs it.
  Ref<FilteredElementIterator> GetElementIterator() const;
  Ref<FilteredElementIdIterator> GetElementIdIterator() const;
  Ref<FilteredElementIterator> GetEnumerator() const { return GetElementIterator(); }
  ElementsInTurn begin() const { return ElementsInTurn(GetElementIterator()); }
  ElementsInTurn end() const { return {}; }
};

}  // namespace Vantrel::Tarsil::DB
