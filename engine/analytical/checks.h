// Looks for what cannot be meant in the analytical models of a document. Each finding is a failure of its own, with all
// that it concerns; outside of a transaction nobody hears of it but who asked. True: nothing is wrong.
#pragma once
#include <vector>
#include "runtime/Values.h"

namespace Vantrel::Engine {

class ADocument;

bool checkMemberSupports(ADocument& document);
bool checkAnalyticalConsistency(ADocument& document);  // and gives each node of several members its hub
void checkAnalysis(ADocument& document);               // when a transaction ends, what the settings ask for

}  // namespace Vantrel::Engine
