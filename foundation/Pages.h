// Ordered set and map for thousands of entries of which few change at a time; one pointer wide. Copies share all pages
// but those in which they differ. So an element that keeps many entries is copied for undo, compared and changed for
// what the change costs.
#pragma once
#include <algorithm>
#include <iterator>
#include "foundation/Arr.h"
#include "foundation/Ownership.h"

namespace Vantrel {

template<class Key, class Item, class Less> class PagedTree {
protected:
  struct Entries : Arr<Item> {
    mutable unsigned passed = 0;  // see allPass
  };
  using Page = Shared<Entries>;  // never empty
  struct Root {
    Arr<Page> pages;
    std::size_t size = 0;
  };
  Shared<Root> root_;
  static constexpr int kHalf = std::max<int>(8, 1024 / sizeof(Item)), kFull = 2 * kHalf;  // entries of a page

  struct Place {
    int page = 0, at = 0;
    bool isTaken = false;  // the key is there; else it would be
  };
  Place placeOf(const Key& key) const {
    const Arr<Page>& pages = root_->pages;
    const auto begins = [](const Key& k, const Page& p) { return Less()(k, keyOf((*p)[0])); };
    const Page* const next = std::upper_bound(pages.begin(), pages.end(), key, begins);
    if (next == pages.begin()) return {};
    const Arr<Item>& items = *next[-1];
    const auto before = [](const Item& i, const Key& k) { return Less()(keyOf(i), k); };
    const Item* const at = std::lower_bound(items.begin(), items.end(), key, before);
    return {int(next - pages.begin()) - 1, int(at - items.begin()), at != items.end() && !Less()(key, keyOf(*at))};
  }

  static void split(Arr<Page>& pages, Place& place) {
    const Arr<Item>& items = *pages[place.page];
    Entries halves[2];
    for (int i = 0; i < kFull; ++i) halves[i / kHalf].appendOne(items[i]);
    pages.insertOne(std::move(halves[1]), place.page + 1);
    pages[place.page] = std::move(halves[0]);
    if (place.at > kHalf) place = {place.page + 1, place.at - kHalf};
  }
  template<class T> static void removeAt(Arr<T>& list, int at) {
    std::move(list.begin() + at + 1, list.end(), list.begin() + at);
    list.shrink(1);
  }
  template<class F> static void edit(Page& page, F f) {
    page.edit([&](Entries& items) {
      items.passed = 0;
      f(items);
    });
  }
  Item& itemAt(Place place) {  // to be written, before anybody copies the tree
    Item* item = nullptr;
    root_.edit([&](Root& root) { edit(root.pages[place.page], [&](auto& items) { item = &items[place.at]; }); });
    return *item;
  }
  Place add(Place place, Item item) {
    root_.edit([&](Root& root) {
      Arr<Page>& pages = root.pages;
      const bool isLast = place.page + 1 >= pages.size();
      if (pages.empty() || (isLast && place.at == kFull)) {  // as a rule, many follow
        place = {pages.size(), 0};
        Entries first;
        first.appendOne(std::move(item));
        pages.appendOne(std::move(first));
      } else {
        if (pages[place.page]->size() == kFull) split(pages, place);
        edit(pages[place.page], [&](auto& items) { items.insertOne(std::move(item), place.at); });
      }
      ++root.size;
    });
    return place;
  }
public:
  using key_type = Key;
  using value_type = Item;
  static const Key& keyOf(const Item& item) {
    if constexpr (std::is_same_v<Key, Item>) return item;
    else return item.first;
  }

  class const_iterator {
    const Page* page_ = nullptr;
    int at_ = 0;
    friend PagedTree;
  public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = Item;
    using difference_type = std::ptrdiff_t;
    using pointer = const Item*;
    using reference = const Item&;
    const_iterator() = default;
    const_iterator(const Page* page, int at) : page_(page), at_(at) {}
    const Item& operator*() const { return (**page_)[at_]; }
    const Item* operator->() const { return &**this; }
    const_iterator& operator++() {
      if (++at_ == (*page_)->size()) ++page_, at_ = 0;
      return *this;
    }
    const_iterator operator++(int) {
      const const_iterator old = *this;
      ++*this;
      return old;
    }
    bool operator==(const const_iterator&) const = default;
  };
  using iterator = const_iterator;

  const_iterator begin() const { return {root_->pages.begin(), 0}; }
  const_iterator end() const { return {root_->pages.end(), 0}; }
  const_iterator find(const Key& key) const {
    const Place place = placeOf(key);
    return place.isTaken ? const_iterator(root_->pages.begin() + place.page, place.at) : end();
  }
  std::size_t size() const { return root_->size; }
  bool empty() const { return size() == 0; }
  void clear() { root_ = {}; }
  void insert(Item item) {  // a present key keeps its value
    if (const Place place = placeOf(keyOf(item)); !place.isTaken) add(place, std::move(item));
  }
  std::size_t erase(const Key& key) {
    const Place place = placeOf(key);
    if (!place.isTaken) return 0;
    if (size() == 1) return clear(), 1;
    root_.edit([&](Root& root) {
      if (root.pages[place.page]->size() == 1) removeAt(root.pages, place.page);
      else edit(root.pages[place.page], [&](auto& items) { removeAt(items, place.at); });
      --root.size;
    });
    return 1;
  }

  // What two trees share is not looked at.
  template<class Same> bool equals(const PagedTree& other, Same same) const {
    if (root_.isSameAs(other.root_)) return true;
    if (size() != other.size()) return false;
    for (const_iterator a = begin(), b = other.begin(); a != end();) {
      if (a.at_ == 0 && b.at_ == 0 && a.page_->isSameAs(*b.page_)) ++a.page_, ++b.page_;
      else if (!same(*a++, *b++)) return false;
    }
    return true;
  }
  // Runs f on all entries that the other one lacks, and perhaps on some that it has.
  template<class F> void eachNotIn(const PagedTree& other, F f) const {
    const Arr<Page>&own = root_->pages, &known = other.root_->pages;
    int from = 0, end = own.size(), last = known.size();
    while (from < end && from < last && own[from].isSameAs(known[from])) ++from;
    while (from < end && from < last && own[end - 1].isSameAs(known[last - 1])) --end, --last;
    for (; from < end; ++from)
      for (const Item& item : *own[from]) f(item);
  }
  // Whether all pass a test that gives the same answer for good. Pages that did are not asked again: each test has a
  // bit of its own.
  template<class Test> bool allPass(unsigned bit, Test test) const {
    return std::all_of(root_->pages.begin(), root_->pages.end(), [&](const Page& page) {
      if (!(page->passed & bit) && std::all_of(page->begin(), page->end(), test)) page->passed |= bit;
      return bool(page->passed & bit);
    });
  }
  friend bool operator==(const PagedTree& a, const PagedTree& b) {
    return a.equals(b, [](const Item& x, const Item& y) { return x == y; });
  }
};

template<class K, class Less = std::less<K>> class PagedSet : public PagedTree<K, K, Less> {
public:
  void replace(K key) {  // also where an equal one is there
    const auto place = this->placeOf(key);
    if (place.isTaken) this->itemAt(place) = std::move(key);
    else this->add(place, std::move(key));
  }
};

template<class K, class V, class Less = std::less<K>> class PagedMap : public PagedTree<K, std::pair<K, V>, Less> {
public:
  V& operator[](const K& key) {  // to be written before anybody copies the map
    auto place = this->placeOf(key);
    if (!place.isTaken) place = this->add(place, {key, V()});
    return this->itemAt(place).second;
  }
};

}  // namespace Vantrel
