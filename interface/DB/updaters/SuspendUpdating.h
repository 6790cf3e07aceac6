#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine {
class SuspendUpdating;
}
namespace Vantrel::Tarsil::DB {

class Document;

// While it lives, or until it is disposed of, the document is not brought up to date after each change, and its
// updaters are not called. Several may live at once: the last one to go ends the suspension.
class SuspendUpdating : public Owning<Vantrel::Engine::SuspendUpdating, APIObject> {
public:
  explicit SuspendUpdating(const Ref<Document>& document);
  SuspendUpdating(const Ref<Document>& document, bool suspendForParameterSet);  // false: only when elements are moved
  SuspendUpdating(bool bInternalUse, const Ref<Document>& document, bool suspendForParameterSet);  // not for add-ins
  bool get_Nested() const;  // others live as well
};

}  // namespace Vantrel::Tarsil::DB
