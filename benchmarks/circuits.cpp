// What a lamp costs on one of ten boards, and on one of a hundred: 42 circuits with ten lamps on each board, and a main
// board that feeds them all. And schedules of panels, by their slots.
#include "benchmarks/Project.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/panelSchedules/PanelSchedule.h"
#include "interface/DB/parameters/Parameter.h"

using namespace Electrical;
using enum BuiltInParameter;
using Thing = Ref<FamilyInstance>;

// Wires a main board to a number of equal boards, each with the same circuits and lamps, and
// measures what one lamp's change and the reading of loads cost. After construction board and lamp
// refer to the last board made and to a lamp on it, so changing lamp affects the loads of both
// board and main. changeLamp() is the basis of readAfterChange(), while openSchedule() works on a
// panel of its own and takes it away again.
struct Supply : Project {
  static constexpr int kCircuits = 42, kLamps = 10;
  Ref<FamilySymbol> dim, bright, boardType;
  Thing main, board, lamp;

  Thing place(const Ref<FamilySymbol>& type, const XYZ& at) const {
    return create->NewFamilyInstance(at, type, level, StructuralType::NonStructural);
  }
  // The name and the number of slots are set as parameters right after placing, before anything is
  // connected to the board.
  Thing newBoard(const char* name, int slots, const XYZ& at) const {
    const Thing made = place(boardType, at);
    made->get_Parameter(QYN_ELEC_PANEL_NAME)->Set(String(name));
    made->get_Parameter(QYN_ELEC_MAX_POLE_BREAKERS)->Set(slots);
    return made;
  }
  // Puts all the things on one new circuit and connects that to panel; a board fed by another is
  // passed in the same way as lamps.
  void feed(const Thing& panel, const std::vector<Thing>& things) const {
    const auto all = New<ElementSet>();
    for (const Thing& thing : things) all->Insert(thing);
    create->NewElectricalSystem(all, ElectricalSystemType::PowerCircuit)->SelectPanel(panel);
  }
  Supply(eng::TarsilApplication& application, int boards) : Project(application) {
    change([&] {
      document->LoadFamilySymbol("Ceiling lamp", "Of 60 VA", dim);
      document->LoadFamilySymbol("Ceiling lamp", "Of 100 VA", bright);
      document->LoadFamilySymbol("Panel board", "Three phases, 120/208 V", boardType);
      // Grows with the number of boards, three slots for each: 300 for a hundred.
      main = newBoard("Main", 3 * boards, {-9, 0, 0});
    });
    // One transaction for each board, after the main board has been committed, so that feed() can
    // connect to it.
    for (int b = 0; b < boards; ++b)
      change([&] {
        board = newBoard(("B" + std::to_string(b)).c_str(), kCircuits, {0, b * 50.0, 0});
        feed(main, {board});
        for (int c = 0; c < kCircuits; ++c) {
          std::vector<Thing> lamps;
          for (int l = 0; l < kLamps; ++l) lamps.push_back(place(dim, {10.0 + c * 10, b * 50.0 + l * 4, 9}));
          // Overwritten by each circuit, so in the end it is the first lamp of the last one.
          lamp = lamps[0];
          feed(board, lamps);
        }
      });
    // Reads the load once here, so that the first measured run does not also pay for the first
    // calculation.
    loadOf(main);
  }
  static double loadOf(const Thing& panel) {
    const double load = panel->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble();
    keep(load);
    return load;
  }
  // Switches between the two types, so that each run is a real change and the load goes up and
  // down by turns.
  double changeLamp() {
    const bool isDim = lamp->get_Symbol() == dim;
    return change([&] { lamp->set_Symbol(isDim ? bright : dim); });
  }
  // The change itself is not in the time returned, only the reading of the load after it.
  double readAfterChange(const Thing& panel) {
    changeLamp();
    return once([&] { loadOf(panel); });
  }
  double openSchedule(int slots) {
    Ref<PanelScheduleView> schedule;
    change([&] {
      const Thing panel = newBoard("", slots, {});
      schedule = PanelScheduleView::CreateInstanceView(document, panel->get_Id());
    });
    // Two slots share a row, so 1,000 slots give 500 rows of 14 cells, 7,000 texts in all.
    const double time = once([&] {
      for (int row = 0; row < slots / 2; ++row)
        for (int column = 0; column < 14; ++column) keep(schedule->GetCellText(SectionType::Body, row, column));
    });
    // Takes back the panel and its schedule, made in one transaction, so that runs do not pile up
    // in the model.
    model.undo();
    return time;
  }
};

int main() {
  eng::TarsilApplication application;
  Supply many(application, 100), few(application, 10);
  constexpr int kRuns = 21;
  compareTimes(
      "change a lamp on one of 100 boards / of 10", 1.5, kRuns, [&] { return many.changeLamp(); },
      [&] { return few.changeLamp(); });
  // Both boards have 42 circuits of ten lamps, so the rest of the supply should not be felt.
  compareTimes(
      "then read its board", 1.5, kRuns, [&] { return many.readAfterChange(many.board); },
      [&] { return few.readAfterChange(few.board); });
  // The main board feeds ten times as many boards here, hence a wider limit than for the lamp's
  // own board.
  compareTimes(
      "then read the main board", 4, kRuns, [&] { return many.readAfterChange(many.main); },
      [&] { return few.readAfterChange(few.main); });
  compareTimes(
      "read a schedule of 1,000 slots / of 100", 15, 5, [&] { return few.openSchedule(1000); },
      [&] { return few.openSchedule(100); });
  return beyond;
}
