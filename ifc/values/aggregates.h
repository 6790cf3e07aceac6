// Sets, lists and the like: ordinary values with an unset state, which is not the same as empty. No kind keeps its
// elements unique or sorted; that a set holds nothing twice is for the program to see to.
#pragma once
#include <initializer_list>
#include <type_traits>
#include <utility>
#include <vector>
#include "ifc/values/handle.h"

class IfcAnyAggr {  // what aggregates of every kind and element can be asked
public:
  IfcAnyAggr() = default;
  IfcAnyAggr(const IfcAnyAggr&) = default;
  IfcAnyAggr(IfcAnyAggr&& other) noexcept : count_(std::exchange(other.count_, none)) {}
  IfcAnyAggr& operator=(const IfcAnyAggr&) = default;
  IfcAnyAggr& operator=(IfcAnyAggr&& other) noexcept {
    count_ = other.count_;
    if (this != &other) other.count_ = none;
    return *this;
  }

  bool HasValue() const { return count_ != none; }
  bool IsEmpty() const { return GetCount() == 0; }
  bool HasElements() const { return GetCount() != 0; }
  std::uint32_t GetCount() const { return HasValue() ? count_ : 0; }
protected:
  static constexpr std::uint32_t none = UINT32_MAX;
  std::uint32_t count_ = none;
};

namespace ifc {

class Selection;

template<class Held> class Values : public IfcAnyAggr {  // an aggregate by what its elements are but for their names
  void insert(std::uint32_t at, const Values& other);
  std::vector<Held> elements_;
public:
  const std::vector<Held>& elements() const { return elements_; }
  void assign(std::vector<Held> elements);
  void insert(std::uint32_t at, const Held& element);
  Held remove(std::uint32_t at);  // unset when there is none

  void UnSet();
  void SetEmpty() { assign({}); }
  void MakeSet() {
    if (!HasValue()) SetEmpty();
  }
  void CopyList(const Values& other) { *this = other; }
  void AddListHead(const Values& other);  // copies of its elements, in its order
  void AddListTail(const Values& other);

  // Two empty ones are equal, others when all elements are; the first pair that is not decides.
  IfcLogVal IsEqual(const Values& other) const;
};

extern template class Values<IfcReal>;
extern template class Values<IfcInt>;
extern template class Values<IfcString>;
extern template class Values<IfcAnyHandle>;
extern template class Values<Selection>;

// The hand-written class that a schema class is but for its name. Aggregates hold these.
template<class T, class First, class... Others> struct BaseOf {
  using type =
      typename std::conditional_t<std::derived_from<T, First>, std::type_identity<First>, BaseOf<T, Others...>>::type;
};
template<class T, class Last> struct BaseOf<T, Last> { using type = Last; };
template<class T> using Base = typename BaseOf<T, IfcAnyHandle, IfcReal, IfcInt, Selection, IfcString>::type;

}  // namespace ifc

template<class T> class IfcBag : public ifc::Values<ifc::Base<T>> {
  using Held = ifc::Base<T>;
  static T named(const Held& held) {
    T value;
    static_cast<Held&>(value) = held;
    return value;
  }
public:
  class Iterator {
    const Held* at_ = nullptr;
  public:
    using value_type = T;
    using difference_type = std::ptrdiff_t;

    Iterator() = default;
    explicit Iterator(const Held* at) : at_(at) {}
    T operator*() const { return named(*at_); }
    Iterator& operator++() {
      ++at_;
      return *this;
    }
    Iterator operator++(int) { return Iterator(at_++); }
    bool operator==(const Iterator&) const = default;
  };

  IfcBag() = default;
  IfcBag(std::initializer_list<T> values) { this->assign({values.begin(), values.end()}); }

  // For walks on which the aggregate stays as it is; the iterators below see to the others.
  Iterator begin() const { return Iterator(this->elements().data()); }
  Iterator end() const { return Iterator(this->elements().data() + this->GetCount()); }

  // Positions count from 0. Beyond the end there are unset values.
  T GetAt(std::uint32_t at) const { return at < this->GetCount() ? named(this->elements()[at]) : T(); }
  T operator[](std::uint32_t at) const { return GetAt(at); }
  T GetHead() const { return GetAt(0); }
  T GetTail() const { return GetAt(this->GetCount() - 1); }

  // Each of these makes an unset aggregate a set one.
  // A position beyond the end stands for the end.
  void Add(const T& value) { AddTail(value); }
  void AddHead(const T& value) { this->insert(0, value); }
  void AddTail(const T& value) { this->insert(this->GetCount(), value); }
  void InsertBefore(const T& value, std::uint32_t at) { this->insert(at, value); }
  void InsertAfter(const T& value, std::uint32_t at) { this->insert(at + 1, value); }

  // Each gives what it has taken out; unset when there was nothing.
  T RemoveHead() { return RemoveAt(0); }
  T RemoveTail() { return RemoveAt(this->GetCount() - 1); }
  T RemoveAt(std::uint32_t at) { return named(this->remove(at)); }
};

template<class T> class IfcSet : public IfcBag<T> {
public:
  using IfcBag<T>::IfcBag;
};
template<class T> class IfcList : public IfcBag<T> {
public:
  using IfcBag<T>::IfcBag;
  T GetFirst() const { return this->GetHead(); }
};
template<class T> class IfcXArray : public IfcList<T> {
public:
  using IfcList<T>::IfcList;
};

class IfcAnyIter {  // a place among so many elements, or none
public:
  bool More() const { return at_ < count_; }
  bool IsValid() const { return More(); }
  // Also 0 at the end: More tells them apart.
  std::uint32_t GetIndex() const { return More() ? at_ : 0; }

  // Each says whether there is an element where it has come to.
  bool First() { return moveTo(0); }
  bool Last() { return moveTo(count_ - 1); }
  bool Next() { return moveTo(at_ + More()); }
  bool Prev() { return moveTo(More() ? at_ - 1 : count_); }
protected:
  explicit IfcAnyIter(std::uint32_t count) : count_(count) {}
  bool moveTo(std::uint32_t at) {
    at_ = at < count_ ? at : count_;
    return More();
  }
  std::uint32_t count_, at_ = 0;
};

// Walks the elements that the aggregate had when the iterator was made, whatever becomes of it on the way.
template<class T> class IfcItBag : public IfcAnyIter {
  bool search(const T& value, bool (IfcAnyIter::*step)()) {
    while (More() && !IsEqual(value)) (this->*step)();
    return More();
  }
  IfcBag<T> values_;
public:
  explicit IfcItBag(const IfcBag<T>& values) : IfcAnyIter(values.GetCount()), values_(values) {}
  void Attach(const IfcBag<T>& values) { *this = IfcItBag(values); }  // for another walk
  void AttachAt(const IfcBag<T>& values, std::uint32_t at) {
    Attach(values);
    moveTo(at);
  }

  T GetValue() const { return values_.GetAt(at_); }  // unset at the end
  bool IsEqual(const T& value) const { return GetValue().IsEqual(value) == IfcTrue; }
  bool IsEqualElem(const T& value) const { return IsEqual(value); }

  // Each goes to the nearest such element and says whether there is one; if not, it stands at the end.
  bool Find(const T& value) {
    First();
    return search(value, &IfcItBag::Next);
  }
  bool FindNext(const T& value) {
    Next();
    return search(value, &IfcItBag::Next);
  }
  bool FindPrev(const T& value) {
    Prev();
    return search(value, &IfcItBag::Prev);
  }

  // These change what the iterator has kept for itself, and nothing else.
  const IfcBag<T>& GetAggregate() const { return values_; }
  T Remove() {  // the element here; then this stands on the one before it, or on the new first one
    if (!More()) return {};
    const std::uint32_t at = at_;
    --count_;
    moveTo(at ? at - 1 : 0);
    return values_.RemoveAt(at);
  }
  void InsertBefore(const T& value) {  // at the beginning when this stands at the end
    values_.InsertBefore(value, More() ? at_ : 0);
    ++count_;
    ++at_;
  }
  void InsertAfter(const T& value) {  // at the end when this stands there
    const bool more = More();
    values_.InsertBefore(value, more ? at_ + 1 : count_);
    ++count_;
    at_ += !more;
  }
};

template<class T> class IfcItSet : public IfcItBag<T> {
public:
  using IfcItBag<T>::IfcItBag;
};
template<class T> class IfcItList : public IfcItBag<T> {
public:
  using IfcItBag<T>::IfcItBag;
};
