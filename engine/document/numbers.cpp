#include "engine/document/numbers.h"
#include <cstring>
#include <map>
#include <unordered_map>
#include "engine/document/ADocument.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

namespace {
// Who has which number, for those who look for the next one.
class Numbers final : public Overview {
  struct Kind {
    std::map<ElementId, std::string> numbers;
    std::unordered_map<std::string, int> counts;
    std::string latest;  // that was given here; all before are taken
  };
  std::map<ElementId, Kind> kinds_;  // by category
  std::unordered_map<const ARuntimeClass*, const Field*> fields_;

  void forget(ElementId id) {
    for (auto& [category, kind] : kinds_) {
      const auto known = kind.numbers.find(id);
      if (known == kind.numbers.end()) continue;
      if (--kind.counts[known->second] == 0) kind.counts.erase(known->second);
      kind.numbers.erase(known);
    }
  }
public:
  explicit Numbers(const ADocument& document) {
    document.elements().each([&](const Element& e) { changed(e); });
  }
  const Field* fieldOf(const Element& e) {  // null: it has none
    const auto [known, isNew] = fields_.try_emplace(&e.getRuntimeClass(), nullptr);
    if (isNew)
      for (const Field& f : e.getRuntimeClass().fields)
        if (std::strcmp(f.name, "number") == 0 && f.type->storage == StorageType::String) known->second = &f;
    return known->second;
  }
  void changed(const Element& e) override {
    const Field* field = fieldOf(e);
    if (!field) return;
    forget(e.id());
    const auto& number = *static_cast<const std::string*>(field->of(e));
    if (number.empty()) return;
    Kind& kind = kinds_[e.getCategoryId()];
    kind.numbers[e.id()] = number;
    ++kind.counts[number];
  }
  void gone(const Element& e) override {
    if (fieldOf(e)) forget(e.id());
  }
  bool isAlone(const Element& e) {
    const Kind& kind = kinds_[e.getCategoryId()];
    const auto own = kind.numbers.find(e.id());
    return own != kind.numbers.end() && kind.counts.at(own->second) == 1;
  }
  std::string next(ElementId category) {
    Kind& kind = kinds_[category];
    const auto isFree = [&](const std::string& number) { return !kind.counts.contains(number); };
    const bool goesOn = !kind.latest.empty() && !isFree(kind.latest);
    return kind.latest = nextName(goesOn                 ? kind.latest
                                  : kind.numbers.empty() ? "0"
                                                         : kind.numbers.rbegin()->second,
                                  isFree);
  }
};
}  // namespace

void makeNumberUnique(const Element& e) {
  Numbers& numbers = e.document().overview<Numbers>();
  const Field* field = numbers.fieldOf(e);
  if (!field) return;
  numbers.changed(e);
  if (numbers.isAlone(e)) return;
  Element& writable = *e.document().edit(e);
  *static_cast<std::string*>(field->of(writable)) = numbers.next(e.getCategoryId());
  numbers.changed(e);
}

}  // namespace Vantrel::Engine
