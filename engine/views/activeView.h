// The view of a document that its user looks at. The host says which; there is none without a user.
#pragma once
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ADocument;
class DBView;

const DBView* getActiveView(const ADocument& document);  // null: none, or it is gone
void setActiveView(const DBView& view);

}  // namespace Vantrel::Engine
