/*
 * Carries out a regeneration that is due, passes word of reshaped elements among the overviews,
 * and tells a document's title and whether it has unsaved changes. The inline regenerate() calls
 * regenerateNow() only when something is out of date or a failure was ordered.
 */
#include "engine/document/ADocument.h"
#include <algorithm>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"
#include "engine/document/RenewedInTrial.h"

namespace Vantrel::Engine {

ADocument::ADocument(IApplication& application) : application_(application), failures_(new Failures) {}

ADocument::~ADocument() = default;

ElementId ADocument::currentId(const ElementBasis& name) const {
  // The id alone is not enough: in another document the same number can belong to another element.
  return find(name.id()) && getTimeInvariantId(name.id()) == name ? name.id() : ElementId();
}

Err ADocument::regenerateNow() {
  // Taking the error also clears it, so only one regeneration fails.
  if (forced_ != Err::None) return std::exchange(forced_, Err::None);
  auto& inTrial = overview<RenewedInTrial>();
  const bool isInTrial = hasOpenScope() && scopes_.back().kind == Kind::SubTransaction;
  inTrial.willRenew(isInTrial ? scopes_.back().stamp : 0, [&] { return unfinished(); });
  // Puts the flag back to its former value on leaving, even when run() throws.
  const struct Renewing {
    bool& flag;
    const bool before;
    ~Renewing() { flag = before; }
  } now{inTrial.isRenewing, std::exchange(inTrial.isRenewing, true)};
  return renewal_.run();
}

void ADocument::eachReshaped(FunctionRef<void(ElementId)> f) {
  overviews_.each([&](Overview& overview) { overview.eachReshaped(f); });
}
void ADocument::tellReshaped() {
  eachReshaped([&](ElementId id) { overviews_.each([&](Overview& overview) { overview.reshaped(id); }); });
}

std::string ADocument::getFileName() const {
  // Without a slash, rfind gives npos, and npos + 1 wraps to 0: the whole path.
  return file.path.empty() ? "Untitled " + std::to_string(number_) : file.path.substr(file.path.rfind('/') + 1);
}

bool ADocument::isModified() const { return !log_.empty() || !history_.isSaved(); }

}  // namespace Vantrel::Engine
