// The templates with which a new project makes schedules of its panels.
#pragma once

namespace Vantrel::Engine {

class ADocument;
void addPanelScheduleContent(ADocument& document);  // inside a transaction, after the kinds of loads

}  // namespace Vantrel::Engine
