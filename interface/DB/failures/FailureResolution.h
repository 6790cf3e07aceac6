#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class FailureResolution;
}
namespace Vantrel::Tarsil::DB {

class Document;

// What would settle a failure. Messages offer it, and whoever deals with them decides.
class FailureResolution : public Owning<Vantrel::Engine::FailureResolution> {
public:
  using Owning::Owning;
};

class DeleteElements : public FailureResolution {  // with all that cannot be without them
public:
  using FailureResolution::FailureResolution;
  static Ref<DeleteElements> Create(const Ref<Document>& document, ElementId id);
  static Ref<DeleteElements> Create(const Ref<Document>& document, const std::vector<ElementId>& ids);
};

}  // namespace Vantrel::Tarsil::DB
