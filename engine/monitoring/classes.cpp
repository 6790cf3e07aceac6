/*
 * Makes Monitoring known as an element class, through addClass.
 */
#include "engine/elements/addClasses.h"
#include "engine/monitoring/Monitoring.h"

namespace Vantrel::Engine {
void addMonitoringClasses() { addClass<Monitoring>(); }
}
