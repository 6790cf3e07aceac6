// What has changed lately. Who looks after thousands of elements looks again at these alone.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

class Recent final : public Overview {
  static constexpr std::size_t kKept = 100'000;
  std::vector<ElementId> renewed_;  // or gone; the latest last
  std::size_t forgotten_ = 0;       // before these

  void note(const Element& e) {
    if (renewed_.size() >= kKept) {
      forgotten_ += renewed_.size();
      renewed_.clear();
    }
    renewed_.push_back(e.id());
  }
public:
  explicit Recent(ADocument&) {}
  void changed(const Element& e) override { note(e); }
  void gone(const Element& e) override { note(e); }
  std::size_t now() const { return forgotten_ + renewed_.size(); }
  // Since that moment, each once, ascending. None: there are more than so many, or it was too long ago.
  std::optional<std::vector<ElementId>> since(std::size_t moment, std::size_t most) const {
    if (moment < forgotten_ || now() - moment > most) return {};
    std::vector<ElementId> ids(renewed_.end() - std::ptrdiff_t(now() - moment), renewed_.end());
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
  }
};

}  // namespace Vantrel::Engine
