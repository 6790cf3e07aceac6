// Circuits in IFC files.
#include <filesystem>
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/testing/electricFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using enum BuiltInParameter;

// Two lamps share one circuit fed by P1, so both must be written with the same group, panel name
// and circuit number.
TEST_F(ElectricModel, GoesOutWithItsCircuits) {
  const auto lamp = loadElectricFamily(host, document, {});
  const auto board = loadElectricFamily(host, document, {"Board", BuiltInCategory::OST_ElectricalEquipment, 3, 208});
  changed([&] {
    const Instance panel = place(board, {});
    panel->get_Parameter(QYN_ELEC_PANEL_NAME)->Set(String("P1"));
    circuitOf({place(lamp, {10, 0, 0}, 600), place(lamp, {20, 0, 0}, 900)})->SelectPanel(panel);
  });
  // The process id keeps test runs at the same time out of each other's folder.
  const std::string folder = testing::TempDir() + "circuits" + std::to_string(getpid());
  std::filesystem::create_directory(folder);
  EXPECT_TRUE(document->Export(folder, "house", New<IFCExportOptions>()));
  const WrittenIfc file = WrittenIfc::read(folder + "/house.ifc");
  // The folder goes before the first check of the contents, so a failed check leaves no files
  // behind.
  std::filesystem::remove_all(folder);
  EXPECT_TRUE(file.isValid);
  const auto lamps = file.all("IFCFLOWTERMINAL"), boards = file.all("IFCELECTRICDISTRIBUTIONPOINT");
  ASSERT_TRUE(lamps.size() == 2 && boards.size() == 1);
  for (const auto& thing : lamps) {
    EXPECT_EQ(thing.group, "IFCELECTRICALCIRCUIT 1");
    EXPECT_EQ(thing.properties.at("Circuit.Panel"), "P1");
    EXPECT_EQ(thing.properties.at("Circuit.Circuit number"), "1");
  }
  // The board feeds the circuit and is not on it, so it belongs to no group.
  EXPECT_EQ(boards[0].group, "");
  // The sum of both lamps: 600 + 900 = 1500.
  EXPECT_EQ(boards[0].properties.at("Circuit.Total connected load"), "1500 W");
}
