// What had changed before a call began, and was renewed only within that. Whoever heard of it there has done what
// follows from it there, as masses that were divided anew. When the call is refused and taken back, he has to hear of
// it again. What add-ins try themselves begins when all is up to date.
#pragma once
#include <utility>
#include <vector>
#include "engine/document/Overviews.h"
#include "engine/document/Renewal.h"

namespace Vantrel::Engine {

class ADocument;

class RenewedInTrial final : public Overview {
  std::vector<std::pair<std::uint64_t, ElementId>> all_;  // by the scopes in which they were; the latest last
  bool isOpen_ = false;  // one has begun before all was up to date, and nothing was renewed since
public:
  bool isRenewing = false;  // what begins now is the engine's own affair
  Renewal::Heard heard;     // among these no level waits: thousands may begin before anything is renewed
  explicit RenewedInTrial(ADocument&) : Overview(classOf<InternalElement>()) {}
  void changed(const Element&) override {}
  void gone(const Element&) override {}

  void beginTransaction() { all_.clear(), isOpen_ = false; }
  void beginTrial() { isOpen_ = true; }
  // Scope: the innermost one; 0: it is no sub-transaction.
  void willRenew(std::uint64_t scope, FunctionRef<std::vector<ElementId>()> due) {
    if (!std::exchange(isOpen_, false) || scope == 0) return;
    for (const ElementId id : due()) all_.emplace_back(scope, id);
  }
  std::vector<ElementId> takeBack(std::uint64_t scope) {
    std::vector<ElementId> ids;
    for (; !all_.empty() && all_.back().first >= scope; all_.pop_back()) ids.push_back(all_.back().second);
    isOpen_ |= !ids.empty();
    return ids;
  }
};

}  // namespace Vantrel::Engine
