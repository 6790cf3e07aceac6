/*
 * Makes the engine object that suspends updating of a document and holds it; the two shorter
 * constructors fill in defaults and hand over to the last one.
 */
#include "interface/DB/updaters/SuspendUpdating.h"
#include "engine/updaters/UpdaterRegistry.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB {

SuspendUpdating::SuspendUpdating(const Ref<Document>& document) : SuspendUpdating(false, document, true) {}
SuspendUpdating::SuspendUpdating(const Ref<Document>& document, bool suspendForParameterSet)
    : SuspendUpdating(false, document, suspendForParameterSet) {}
SuspendUpdating::SuspendUpdating(bool bInternalUse, const Ref<Document>& document, bool suspendForParameterSet)
    : Owning(call(
          [&](eng::ADocument& d) {
            const eng::AddIn* active = eng::TarsilApplication::of(d).activeAddIn();
            // Checked before the engine object is made, so a refused call leaves the document
            // unsuspended. Internal use and the absence of an active add-in both pass.
            if (!bInternalUse && active && active->regeneratesManually)
              throw Exceptions::InvalidOperationException(
                  "SuspendUpdating is not permitted in manual regeneration mode.");
            return Owner(new Engine(d, suspendForParameterSet));
          },
          ARG(document))) {}
bool SuspendUpdating::get_Nested() const { return get<&Engine::isNested>(this); }

}  // namespace Vantrel::Tarsil::DB
