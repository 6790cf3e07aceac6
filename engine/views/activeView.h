// What holds for a document as long as it is open: the view that its user looks at, and how masses are seen. The host
// says which view; there is none without a user.
#pragma once
#include "runtime/enumerations/Documents.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ADocument;
class DBView;

const DBView* getActiveView(const ADocument& document);  // null: none, or it is gone
void setActiveView(const DBView& view);

using Tarsil::DB::MassDisplayTemporaryOverrideType;
MassDisplayTemporaryOverrideType getMassDisplay(const ADocument& document);
void setMassDisplay(const ADocument& document, MassDisplayTemporaryOverrideType how);

}  // namespace Vantrel::Engine
