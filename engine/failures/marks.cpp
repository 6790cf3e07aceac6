// Warnings of marks that several elements of a category have.
#include <algorithm>
#include <map>
#include <unordered_map>
#include "engine/failures/FailuresAccessor.h"

namespace Vantrel::Engine {

namespace {

class MarkReader {  // elements of one class come in rows
  const ARuntimeClass* class_ = nullptr;
  const Field* field_ = nullptr;
public:
  const std::string* operator()(const Element& e) {  // null: it has none
    if (const ARuntimeClass* c = &e.getRuntimeClass(); c != class_) {
      class_ = c;
      field_ = c->field(BuiltInParameter::ALL_MODEL_MARK);
    }
    const auto* mark = field_ ? static_cast<const std::string*>(field_->of(e)) : nullptr;
    return mark && !mark->empty() ? mark : nullptr;
  }
};

// Who has which mark. What has changed is only noted until somebody asks, and old entries stay: readers look again.
class Marks final : public Overview {
  static constexpr std::size_t most = 100'000;  // notes; with more, reading all anew is as good
  const ADocument& document_;
  std::unordered_map<std::string, std::vector<ElementId>> having_;
  std::vector<ElementId> changed_;
  std::size_t outdated_ = 0;
  bool isRead_ = false;
  MarkReader markOf_;

  void add(const Element& e) {
    if (const std::string* mark = markOf_(e)) having_[*mark].push_back(e.id());
  }
  void update() {
    if (!isRead_ || outdated_ > most) {
      having_.clear();
      outdated_ = 0;
      document_.elements().each([&](const Element& e) { add(e); });
    } else {
      for (ElementId id : changed_)
        if (const Element* e = document_.find(id)) add(*e);
      outdated_ += changed_.size();
    }
    changed_.clear();
    isRead_ = true;
  }
public:
  explicit Marks(const ADocument& document) : document_(document) {}
  void changed(const Element& e) override {
    if (!isRead_ || !markOf_(e)) return;
    changed_.push_back(e.id());
    if (changed_.size() > most) {
      changed_.clear();
      isRead_ = false;
    }
  }
  void gone(const Element&) override {}
  std::vector<ElementId> find(ElementId category, const std::string& mark) {  // ascending
    if (!isRead_ || !changed_.empty()) update();
    std::vector<ElementId>& ids = having_[mark];
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    std::erase_if(ids, [&](ElementId id) {
      const Element* e = document_.find(id);
      const std::string* now = e ? markOf_(*e) : nullptr;
      return !now || *now != mark;
    });
    std::vector<ElementId> same = ids;
    std::erase_if(same, [&](ElementId id) { return document_.find(id)->getCategoryId() != category; });
    return same;
  }
};

}  // namespace

// Of those only that the transaction has given to somebody. Others cost it a look at each change.
void FailuresAccessor::postDuplicateMarks(ADocument& document) {
  MarkReader markOf, earlierOf;
  std::map<std::pair<ElementId, std::string>, Ids> all;
  for (const ADocument::Change& c : document.log_)
    if (const Element* e = document.find(c.id))
      if (const std::string* mark = markOf(*e)) {
        const std::string* earlier = c.other ? earlierOf(*c.other) : nullptr;
        if (!earlier || *earlier != *mark) all[{e->getCategoryId(), *mark}];
      }
  for (auto& [mark, ids] : all) ids = document.overview<Marks>().find(mark.first, mark.second);
  for (const auto& [mark, ids] : all)
    if (ids.size() > 1)
      document.postFailure(FailureMessage(BuiltInFailures::GeneralFailures::DuplicateValue)
                               .setFailingElements(ids)
                               .setDetail("Mark: " + mark.second));
}

}  // namespace Vantrel::Engine
