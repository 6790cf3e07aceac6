#include "engine/document/ADocument.h"
#include <algorithm>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"

namespace Vantrel::Engine {

ADocument::ADocument(IApplication& application) : application_(application), failures_(new Failures) {}

ADocument::~ADocument() = default;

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
  return file.path.empty() ? "Untitled " + std::to_string(number_) : file.path.substr(file.path.rfind('/') + 1);
}

bool ADocument::isModified() const { return !log_.empty() || !history_.isSaved(); }

}  // namespace Vantrel::Engine
