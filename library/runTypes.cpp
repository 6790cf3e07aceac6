/*
 * Gives the curve types of a project their first fittings by comparing names with constant tables.
 * One type of each loaded family is noted first; then each curve type is matched, by its whole
 * name for fittings between shapes and by its beginning for the other kinds. Families must
 * therefore be loaded before, and a transaction be open.
 */
#include "library/runTypes.h"

namespace library {

struct TypeRow {
  const char *type, *fittings;  // by the beginnings of their names
};
// No beginning here is also the beginning of another, so at most one row fits a type and their
// order is free.
static constexpr TypeRow rows[]{{"Round duct", "Round duct"},
                                {"Flexible duct", "Round duct"},
                                {"Rectangular duct", "Rectangular duct"},
                                {"Oval duct", "Oval duct"},
                                {"Copper", "Pipe"},
                                {"Steel", "Pipe"},
                                {"PVC", "Pipe"},
                                {"Flexible pipe", "Pipe"},
                                {"Ladder tray", "Cable tray"},
                                {"Channel tray", "Channel tray"},
                                {"Conduit", "Conduit"}};
struct KindRow {
  const char* name;
  void (MEPCurveType::*choose)(const Ref<FamilySymbol>&);
};
// The name is the second half of a family's name: "Pipe" and "elbow" give "Pipe elbow".
static constexpr KindRow kinds[]{{"elbow", &MEPCurveType::set_Elbow},           {"tee", &MEPCurveType::set_Tee},
                                 {"cross", &MEPCurveType::set_Cross},           {"tap", &MEPCurveType::set_Tap},
                                 {"transition", &MEPCurveType::set_Transition}, {"union", &MEPCurveType::set_Union}};

// From one shape to another: the types of both have the same one.
static constexpr std::pair<const char*, const char*> betweenShapes[]{{"Round duct", "Rectangular to round duct"},
                                                                     {"Flexible duct", "Rectangular to round duct"},
                                                                     {"Rectangular duct", "Rectangular to round duct"},
                                                                     {"Oval duct", "Oval to round duct"}};

void chooseFittings(const Ref<Document>& project) {
  std::map<std::string, Ref<FamilySymbol>> first;  // type of each family
  // try_emplace keeps what is there, so later types of a family are passed over.
  for (const Ref<Element>& e : New<FilteredElementCollector>(project)->OfClass<FamilySymbol>())
    first.try_emplace(std::string(as<FamilySymbol>(e)->get_Family()->get_Name()), as<FamilySymbol>(e));
  for (const Ref<Element>& e : New<FilteredElementCollector>(project)->OfClass<MEPCurveType>()) {
    // Here the family is required: at throws if it was not loaded.
    for (const auto& [type, fitting] : betweenShapes)
      if (e->get_Name() == String(type)) as<MEPCurveType>(e)->set_MultiShapeTransition(first.at(fitting));
    for (const TypeRow& row : rows) {
      if (!std::string(e->get_Name()).starts_with(row.type)) continue;
      // A family that does not exist is skipped, and the curve type keeps what it had for that
      // kind.
      for (const KindRow& kind : kinds)
        if (const auto found = first.find(std::string(row.fittings) + " " + kind.name); found != first.end())
          (as<MEPCurveType>(e).ptr()->*kind.choose)(found->second);
    }
  }
}

}  // namespace library
