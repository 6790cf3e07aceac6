#include "engine/document/ADocument.h"
#include <algorithm>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"

namespace Vantrel::Engine {

ADocument::ADocument(IApplication& application) : application_(application), failures_(new Failures) {}

ADocument::~ADocument() = default;

ElementBasis ADocument::getTimeInvariantId(ElementId id) const {
  const auto later = std::upper_bound(episodes_.begin(), episodes_.end(), id.get_IntegerValue(),
                                      [](int id, const Episode& e) { return id < e.firstId; });
  return {later == episodes_.begin() ? Tarsil::Guid() : later[-1].guid, id};
}

ElementId ADocument::currentId(const ElementBasis& name) const {
  return find(name.id()) && getTimeInvariantId(name.id()) == name ? name.id() : ElementId();
}

Err ADocument::regenerateNow() { return forced_ == Err::None ? renewal_.run() : std::exchange(forced_, Err::None); }

void ADocument::eachReshaped(FunctionRef<void(ElementId)> f) {
  overviews_.each([&](Overview& overview) { overview.eachReshaped(f); });
}
void ADocument::tellReshaped() {
  eachReshaped([&](ElementId id) { overviews_.each([&](Overview& overview) { overview.reshaped(id); }); });
}

std::string ADocument::getFileName() const {
  return path_.empty() ? "Untitled " + std::to_string(number_) : path_.substr(path_.rfind('/') + 1);
}

bool ADocument::isModified() const { return !log_.empty() || !history_.isSaved(); }

}  // namespace Vantrel::Engine
