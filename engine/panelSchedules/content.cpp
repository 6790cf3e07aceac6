/*
 * Gives a document one template of a panel schedule for each row of a fixed table.
 */
#include "engine/panelSchedules/content.h"
#include "engine/panelSchedules/PanelScheduleView.h"

namespace Vantrel::Engine {

struct ScheduleRow {
  const char* name;
  PanelScheduleType type;
  PanelConfiguration configuration;
};
static constexpr ScheduleRow schedules[]{
    // the first of each type is that for those who name none
    {"Branch panel", PanelScheduleType::Branch, PanelConfiguration::TwoColumnsCircuitsAcross},
    {"Branch panel, circuits down", PanelScheduleType::Branch, PanelConfiguration::TwoColumnsCircuitsDown},
    {"Branch panel, one column", PanelScheduleType::Branch, PanelConfiguration::OneColumn},
    {"Switchboard", PanelScheduleType::Switchboard, PanelConfiguration::OneColumn},
    {"Data panel", PanelScheduleType::Data, PanelConfiguration::OneColumn}};

void addPanelScheduleContent(ADocument& document) {
  // Rows are created from top to bottom, so the first of a type comes into the document before its
  // siblings: of the three branch panels, the one with circuits across two columns is the
  // earliest.
  for (const ScheduleRow& row : schedules)
    PanelScheduleTemplate::create(document, row.type, row.configuration, row.name);
}

}  // namespace Vantrel::Engine
