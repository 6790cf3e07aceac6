// Names an add-in for good.
#pragma once
#include "interface/core/Held.h"
#include "runtime/Guid.h"
#include "runtime/String.h"

namespace Vantrel::Engine {
class AddInId;
}
namespace Vantrel::Tarsil::DB {

class Document;

class AddInId : public Owning<Vantrel::Engine::AddInId> {
public:
  using Owning::Owning;
  explicit AddInId(const Guid& val);
  Guid GetGUID() const;
  String GetAddInName() const;  // empty when the add-in has not run yet
  // Also that of an add-in that is not here, but has changed the document.
  String GetAddInNameFromDocument(const Ref<Document>& aDoc) const;
};

}  // namespace Vantrel::Tarsil::DB
