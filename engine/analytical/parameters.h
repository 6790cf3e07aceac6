#pragma once

namespace Vantrel::Engine {

void addAnalyticalParameters();  // which elements have whose analytical models stand beside them

}  // namespace Vantrel::Engine
