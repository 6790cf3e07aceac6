/*
 * Counts which numbers are in use, apart for each category and each owner view, and finds free
 * ones. Numbers learns of changes through changed() and gone(). The functions at the end get it
 * from the document and, where they look for a free number, first call withLatest(), so that
 * elements not yet renewed are counted too. A number that is given is written to the element and
 * counted in the same call.
 */
#include "engine/document/numbers.h"
#include <algorithm>
#include <map>
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/document/NextNames.h"

namespace Vantrel::Engine {

static const Field* numberFieldOf(const Element& e) {  // null: it has none
  const ARuntimeClass& c = e.getRuntimeClass();
  return c.numberField < 0 ? nullptr : &c.fields[std::size_t(c.numberField)];
}

namespace {
// Who has which number, for those who look for the next one.
class Numbers final : public Overview {
  struct Kind {
    std::map<ElementId, std::string> numbers;
    // A number that nobody has is erased, not kept at zero: isFree() takes a missing entry for a
    // free number.
    std::unordered_map<std::string, int> counts;
    NextNames next;
  };
  std::map<ElementId, Kind> kinds_;        // by category; what a sheet shows is counted there
  // The pointers stay good because a std::map does not move its nodes and no entry of kinds_ is
  // erased. They tell where an element was counted even after its category or view has changed.
  std::unordered_map<int, Kind*> kindOf_;  // by the ids of those that have a number
  ADocument& document_;
  ADocument::Heard heard_;

  Kind& among(const Element& e) { return kinds_[e.ownerViewId == ElementId() ? e.getCategoryId() : e.ownerViewId]; }
  void forget(ElementId id) {
    const auto place = kindOf_.find(id.get_IntegerValue());
    if (place == kindOf_.end()) return;
    Kind& kind = *place->second;
    const auto known = kind.numbers.find(id);
    // Two rooms with "5" count 2: the first to go leaves 1 and the number taken, the second
    // releases it.
    if (--kind.counts[known->second] == 0) {
      kind.counts.erase(known->second);
      kind.next.release("", known->second);
    }
    kind.numbers.erase(known);
    kindOf_.erase(place);
  }
public:
  explicit Numbers(ADocument& document) : document_(document) {
    document.elements().each([&](const Element& e) { changed(e); });
  }
  void changed(const Element& e) override {
    const Field* field = numberFieldOf(e);
    if (!field) return;
    const auto& number = *static_cast<const std::string*>(field->of(e));
    Kind& kind = among(e);
    const auto known = kindOf_.find(e.id().get_IntegerValue());
    if (known != kindOf_.end() && known->second == &kind && kind.numbers[e.id()] == number) return;
    // Takes the old number out of the place where it was counted, which may be another than kind.
    forget(e.id());
    kind.numbers[e.id()] = number;
    ++kind.counts[number];
    kindOf_[e.id().get_IntegerValue()] = &kind;
  }
  Numbers& withLatest() {  // also with the numbers that elements have got since the last regeneration
    document_.eachNotRenewed(heard_, [&](const Element& e) { changed(e); });
    return *this;
  }
  void gone(const Element& e) override {
    if (numberFieldOf(e)) forget(e.id());
  }
  bool isFree(const Element& e, const std::string& number) {
    const Kind& kind = among(e);
    const auto all = kind.counts.find(number);
    if (all == kind.counts.end()) return true;
    const auto own = kind.numbers.find(e.id());
    // Held once, and by e itself: its own number does not stand in its way.
    return all->second == 1 && own != kind.numbers.end() && own->second == number;
  }
  std::string latestBeside(const Element& e) {
    const auto& numbers = among(e).numbers;
    const auto is = [&](const auto& other) { return other.first != e.id() && !other.second.empty(); };
    // Latest means the highest id, not the highest number: with 10 holding "7" and 12 holding "3",
    // an element 15 gets "3".
    const auto latest = std::find_if(numbers.rbegin(), numbers.rend(), is);
    return latest == numbers.rend() ? "0" : latest->second;
  }
  std::string next(const Element& e, const std::string& after) {
    return among(e).next.next("", after, [&](const std::string& number) { return isFree(e, number); });
  }
};

}  // namespace

// Who looks for a free number may ask before the element is renewed.
void assignNumber(const Element& e, const std::string& number) {
  // The element must have a number field: null is not looked for here.
  Numbers& numbers = e.document().overview<Numbers>();
  *static_cast<std::string*>(numberFieldOf(e)->of(*e.document().edit(e))) = number;
  numbers.changed(e);
}

void makeNumberUnique(const Element& e) {
  Numbers& numbers = e.document().overview<Numbers>().withLatest();
  const Field* field = numberFieldOf(e);
  if (!field) return;
  // isFree() knows a number as e's own only once e is counted.
  numbers.changed(e);
  const auto& own = *static_cast<const std::string*>(field->of(e));
  if (own.empty() || !numbers.isFree(e, own)) assignNumber(e, numbers.next(e, numbers.latestBeside(e)));
}

void numberFrom(const Element& e, const std::string& first) {
  Numbers& numbers = e.document().overview<Numbers>().withLatest();
  assignNumber(e, numbers.isFree(e, first) ? first : numbers.next(e, first));
}

const std::string* getNumber(const Element& e) {
  const Field* field = numberFieldOf(e);
  return field ? static_cast<const std::string*>(field->of(e)) : nullptr;
}
bool isNumberFree(const Element& e, const std::string& number) {
  return e.document().overview<Numbers>().withLatest().isFree(e, number);
}

}  // namespace Vantrel::Engine
