#include "engine/document/numbers.h"
#include <algorithm>
#include <cstring>
#include <map>
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/document/NextNames.h"

namespace Vantrel::Engine {

namespace {
// Who has which number, for those who look for the next one.
class Numbers final : public Overview {
  struct Kind {
    std::map<ElementId, std::string> numbers;
    std::unordered_map<std::string, int> counts;
    NextNames next;
  };
  std::map<ElementId, Kind> kinds_;  // by category
  std::unordered_map<const ARuntimeClass*, const Field*> fields_;
  ADocument& document_;
  ADocument::Heard heard_;

  void forget(ElementId id) {
    for (auto& [category, kind] : kinds_) {
      const auto known = kind.numbers.find(id);
      if (known == kind.numbers.end()) continue;
      if (--kind.counts[known->second] == 0) {
        kind.counts.erase(known->second);
        kind.next.release("", known->second);
      }
      kind.numbers.erase(known);
    }
  }
public:
  explicit Numbers(ADocument& document) : document_(document) {
    document.elements().each([&](const Element& e) { changed(e); });
  }
  const Field* fieldOf(const Element& e) {  // null: it has none
    const auto [known, isNew] = fields_.try_emplace(&e.getRuntimeClass(), nullptr);
    if (isNew)
      for (const Field& f : e.getRuntimeClass().fields)
        if (std::strcmp(f.name, "number") == 0 && f.storage == StorageType::String) known->second = &f;
    return known->second;
  }
  void changed(const Element& e) override {
    const Field* field = fieldOf(e);
    if (!field) return;
    forget(e.id());
    const auto& number = *static_cast<const std::string*>(field->of(e));
    Kind& kind = kinds_[e.getCategoryId()];
    kind.numbers[e.id()] = number;
    ++kind.counts[number];
  }
  Numbers& withLatest() {  // also with the numbers that elements have got since the last regeneration
    document_.eachNotRenewed(heard_, [&](const Element& e) { changed(e); });
    return *this;
  }
  void gone(const Element& e) override {
    if (fieldOf(e)) forget(e.id());
  }
  bool isFree(const Element& e, const std::string& number) {
    const Kind& kind = kinds_[e.getCategoryId()];
    const auto all = kind.counts.find(number);
    if (all == kind.counts.end()) return true;
    const auto own = kind.numbers.find(e.id());
    return all->second == 1 && own != kind.numbers.end() && own->second == number;
  }
  std::string latestBeside(const Element& e) {
    const auto& numbers = kinds_[e.getCategoryId()].numbers;
    const auto is = [&](const auto& other) { return other.first != e.id() && !other.second.empty(); };
    const auto latest = std::find_if(numbers.rbegin(), numbers.rend(), is);
    return latest == numbers.rend() ? "0" : latest->second;
  }
  std::string next(const Element& e, const std::string& after) {
    return kinds_[e.getCategoryId()].next.next("", after, [&](const std::string& number) { return isFree(e, number); });
  }
};

}  // namespace

// Who looks for a free number may ask before the element is renewed.
void assignNumber(const Element& e, const std::string& number) {
  Numbers& numbers = e.document().overview<Numbers>();
  *static_cast<std::string*>(numbers.fieldOf(e)->of(*e.document().edit(e))) = number;
  numbers.changed(e);
}

void makeNumberUnique(const Element& e) {
  Numbers& numbers = e.document().overview<Numbers>().withLatest();
  const Field* field = numbers.fieldOf(e);
  if (!field) return;
  numbers.changed(e);
  const auto& own = *static_cast<const std::string*>(field->of(e));
  if (own.empty() || !numbers.isFree(e, own)) assignNumber(e, numbers.next(e, numbers.latestBeside(e)));
}

void numberFrom(const Element& e, const std::string& first) {
  Numbers& numbers = e.document().overview<Numbers>().withLatest();
  assignNumber(e, numbers.isFree(e, first) ? first : numbers.next(e, first));
}

bool isNumberFree(const Element& e, const std::string& number) {
  return e.document().overview<Numbers>().withLatest().isFree(e, number);
}

}  // namespace Vantrel::Engine
