// Where the elements of a document stand: by id, by class, by category, and who refers to whom.
#pragma once
#include <functional>
#include "engine/document/IdList.h"
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// The ids that a document may give to new elements, each once. Who works on a model with others has ranges of his own.
struct IdRange {
  int next = 0, end = INT32_MAX;
};

class ElementTable {
  struct Slot {
    Owner<Element> element;
    Arr<ElementId> users;  // the elements that refer to this one. May name too many, never too few: readers look again
  };
  static constexpr int kPage = 512;
  struct Page {
    Slot slots[kPage];
    Arr<ElementId> inserts[kPage];  // those users that stand in it: see Link::StandsIn
  };
  std::vector<Owner<Page>> pages_;
  std::vector<IdList> byClass_;             // ids never change class. As users: too many perhaps, never too few
  kvx::map<ElementId, IdList> byCategory_;  // the same
  IdRange ids_;                             // still to be given; never again, whatever becomes of them
  std::vector<IdRange> ranges_;             // with which it has gone on. Others' ids may lie behind them
  int beyond_ = 0;                          // greater than all that were ever here
  int alive_ = 0, dead_ = 0;                // dead: gone since the lists were last cleared of such
  std::uint32_t mark_ = 0;                  // of the latest walk that marks what it meets
  mutable int walks_ = 0;                   // over lists and pages, which stay as they are meanwhile
  struct Walk {
    const ElementTable& table;
    explicit Walk(const ElementTable& t) : table(t) { ++t.walks_; }
    Walk(const Walk&) = delete;
    ~Walk() { --table.walks_; }
  };

  Slot* slot(ElementId id) const {
    Page* p = page(id);
    return p ? &p->slots[placeOn(id)] : nullptr;
  }
  Page* page(ElementId id) const {
    const auto number = std::uint32_t(id.get_IntegerValue()) / kPage;  // negative ids become huge ones
    return number < pages_.size() ? pages_[number].ptr() : nullptr;
  }
  static std::uint32_t placeOn(ElementId id) { return std::uint32_t(id.get_IntegerValue()) % kPage; }  // its page
  Slot& makeSlot(ElementId id);
  void addUser(ElementId target, ElementId user, bool standsIn);
  bool isInRangeSince(std::size_t count, int id) const;
public:
  ElementTable();
  ~ElementTable();
  ElementId newId();
  const IdRange& ids() const { return ids_; }
  void setIds(IdRange ids);
  int nextId() const { return beyond_; }  // greater than all that were ever here
  std::function<IdRange()> moreIds;       // goes on when a range is used up

  // Tells what is made from now on.
  class Moment {
    const ElementTable* table_ = nullptr;
    IdRange ids_;
    int beyond_ = 0;
    std::size_t ranges_ = 0;
  public:
    Moment() = default;  // all comes later
    explicit Moment(const ElementTable& table)
        : table_(&table),
          ids_(table.ids_),
          beyond_(table.beyond_),
          ranges_(table.ranges_.size()) {}
    bool isBefore(ElementId id) const {
      const int n = id.get_IntegerValue();
      return n >= beyond_ || (n >= ids_.next && n < ids_.end) ||
             (ranges_ != table_->ranges_.size() && table_->isInRangeSince(ranges_, n));
    }
  };
  Moment now() const { return Moment(*this); }

  Element* find(ElementId id) const {
    Slot* s = slot(id);
    return s ? s->element.ptr() : nullptr;
  }
  Owner<Element>& place(ElementId id) { return makeSlot(id).element; }  // made when needed
  void enlist(const Element& e);                                        // when it is new, or has come back
  void strikeOff() {                                                    // when one is gone
    --alive_;
    ++dead_;
  }
  void forgetTheDead();             // once there are many: nobody shall look through them. They may still come back
  void classify(const Element& e);  // whenever its category may have changed

  // Records the links of the element in these fields, except those that it had already in its earlier state.
  void link(const Element& e, const Element* before, FieldSet among = kAllFields);
  bool isUsed(ElementId id) const {  // false: nobody refers to it
    const Page* p = page(id);
    return p && (!p->slots[placeOn(id)].users.empty() || !p->inserts[placeOn(id)].empty());
  }
  int countUsers(ElementId id) const {  // perhaps too many
    const Page* p = page(id);
    return p ? p->slots[placeOn(id)].users.size() + p->inserts[placeOn(id)].size() : 0;
  }
  // Those that refer to the target, with the field that does; all, or in such roles alone. May name one several times.
  void eachUser(ElementId target, FunctionRef<void(const Element&, const Field&)> f) const {
    eachUser(target, nullptr, f);
  }
  void eachUser(ElementId target, bool LinkRole::*that, FunctionRef<void(const Element&, const Field&)> f) const {
    eachUser(
        target, that, [](const Element&) { return true; }, f);
  }
  // Those of one class: whoever asks a roof for its cuts shall not look through its thousand mullions.
  void eachUser(ElementId target, const ARuntimeClass& c, FunctionRef<void(const Element&, const Field&)> f) const;
  // Of those that matter: a user of a thousand elements need not be read again for each of them.
  void eachUser(ElementId target, bool LinkRole::*that, FunctionRef<bool(const Element&)> matters,
                FunctionRef<void(const Element&, const Field&)> f) const;
  // Perhaps without those that stand in the target.
  void eachUser(ElementId target, bool LinkRole::*that, FunctionRef<bool(const Element&)> matters,
                FunctionRef<void(const Element&, const Field&)> f, bool withInserts) const;

  // Walks in ascending order of ids; with a class, only its elements and those of the classes below it. f may add and
  // delete; what it adds is not visited.
  template<class F> void each(F f) const {
    const Walk walk(*this);
    const Moment start = now();
    for (std::size_t p = 0, count = pages_.size(); p < count; ++p)
      if (pages_[p])
        for (const Slot& s : pages_[p]->slots)
          if (const Element* e = s.element.ptr(); e && !start.isBefore(e->id())) f(*e);
  }
  // Tells the elements that one walk over the model has met from those of all others.
  std::uint32_t newMark();
  std::uint32_t mark() const { return mark_; }
  const Element* first(const ARuntimeClass& c) const;  // of this class, or else of one below it; null: there is none

  // Lists of ids that name every element of a class, or of a category; and some that are deleted or something else now.
  using Lists = std::vector<const Arr<ElementId>*>;
  Lists listsOf(const ARuntimeClass& c) const;
  Lists listsOf(ElementId category) const;
  static std::vector<ElementId> merge(const Lists& lists);  // ascending, each once
  // Whether such lists can name elements of exactly this class and category. False is certain.
  bool mayName(const Lists& lists, const ARuntimeClass& c, ElementId category) const;
  std::vector<ElementId> idsOf(const ARuntimeClass& c) const { return merge(listsOf(c)); }
  template<class F> void each(const ARuntimeClass& c, F f) const {
    if (!c.parent) return each(f);
    for (ElementId id : idsOf(c))
      if (const Element* e = find(id)) f(*e);
  }
};

}  // namespace Vantrel::Engine
