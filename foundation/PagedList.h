// A list for thousands of entries of which few change at a time, as Pages.h has sets and maps; one pointer wide. Copies
// share all pages but those in which they differ.
#pragma once
#include <algorithm>
#include <bit>
#include <iterator>
#include "foundation/Arr.h"
#include "foundation/Ownership.h"

namespace Vantrel {

template<class T> class PagedList {
  struct Entries : Arr<T> {
    mutable unsigned passed = 0;  // see allPass
  };
  using Page = Shared<Entries>;
  Shared<Arr<Page>> pages_;  // full, but for the last one, which is not empty
  static constexpr int kPage = int(std::bit_floor(std::max<std::size_t>(16, 1024 / sizeof(T))));

  template<class F> void edit(int page, F f) {
    pages_.edit([&](Arr<Page>& pages) {
      pages[page].edit([&](Entries& entries) {
        entries.passed = 0;
        f(entries);
      });
    });
  }
  // Runs f on the numbers of all pages that the other one does not have there.
  template<class F> void eachOwnPage(const PagedList& other, F f) const {
    for (int page = 0; page < pages_->size(); ++page)
      if (page >= other.pages_->size() || !(*pages_)[page].isSameAs((*other.pages_)[page])) f(page);
  }
public:
  using value_type = T;
  class const_iterator {
    const PagedList* list_ = nullptr;
    int at_ = 0;
  public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = T;
    using difference_type = std::ptrdiff_t;
    using pointer = const T*;
    using reference = const T&;
    const_iterator() = default;
    const_iterator(const PagedList* list, int at) : list_(list), at_(at) {}
    const T& operator*() const { return (*list_)[at_]; }
    const T* operator->() const { return &**this; }
    const_iterator& operator++() {
      ++at_;
      return *this;
    }
    const_iterator operator++(int) { return {list_, at_++}; }
    bool operator==(const const_iterator&) const = default;
  };
  using iterator = const_iterator;

  const_iterator begin() const { return {this, 0}; }
  const_iterator end() const { return {this, size()}; }
  int size() const { return pages_->empty() ? 0 : (pages_->size() - 1) * kPage + pages_->last()->size(); }
  bool empty() const { return pages_->empty(); }
  const T& operator[](int i) const { return (*(*pages_)[i / kPage])[i % kPage]; }

  void set(int i, T item) {
    edit(i / kPage, [&](Entries& entries) { entries[i % kPage] = std::move(item); });
  }
  void appendOne(T item) {
    if (size() % kPage == 0) pages_.edit([](Arr<Page>& pages) { pages.appendOne(Entries()); });
    edit(pages_->size() - 1, [&](Entries& entries) { entries.appendOne(std::move(item)); });
  }
  void shrink(int count) {  // drops the last ones
    for (; count > 0; --count) {
      if (size() % kPage == 1) pages_.edit([](Arr<Page>& pages) { pages.shrink(1); });
      else edit(pages_->size() - 1, [](Entries& entries) { entries.shrink(1); });
    }
  }
  void clear() { pages_ = {}; }

  // What two lists share is not looked at.
  template<class F> void eachUnlike(const PagedList& other, F f) const {  // the number; also where the other has none
    eachOwnPage(other, [&](int page) {
      const int first = page * kPage, last = first + (*pages_)[page]->size();
      for (int i = first; i < last; ++i)
        if (i >= other.size() || !((*this)[i] == other[i])) f(i);
    });
  }
  template<class F> void eachNotIn(const PagedList& other, F f) const {  // and perhaps some that it has
    eachOwnPage(other, [&](int page) { std::for_each((*pages_)[page]->begin(), (*pages_)[page]->end(), f); });
  }
  template<class Same> bool equals(const PagedList& other, Same same) const {
    bool all = size() == other.size();
    eachOwnPage(other, [&](int page) {
      const Entries& own = *(*pages_)[page];
      all = all && std::equal(own.begin(), own.end(), (*other.pages_)[page]->begin(), same);
    });
    return all;
  }
  friend bool operator==(const PagedList& a, const PagedList& b) {
    return a.equals(b, [](const T& x, const T& y) { return x == y; });
  }
  // Whether all pass a test that gives the same answer for good. Pages that did are not asked again: each test has a
  // bit of its own.
  template<class Test> bool allPass(unsigned bit, Test test) const {
    return std::all_of(pages_->begin(), pages_->end(), [&](const Page& page) {
      if (!(page->passed & bit) && std::all_of(page->begin(), page->end(), test)) page->passed |= bit;
      return bool(page->passed & bit);
    });
  }
};

}  // namespace Vantrel
