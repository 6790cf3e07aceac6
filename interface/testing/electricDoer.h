// Lamps and boards for deeds.
#pragma once
#include "interface/testing/deeds.h"
#include "interface/testing/electricFamily.h"

namespace Vantrel::Tarsil {

using Thing = Ref<DB::FamilyInstance>;
inline constexpr auto kLamps = DB::BuiltInCategory::OST_LightingFixtures,
                      kBoards = DB::BuiltInCategory::OST_ElectricalEquipment;

// Gives a type of the category, and draws and loads a family when oneOf throws because there is
// none. Only kBoards gets a board, with 3 poles and 208 volts; any other category falls to the
// default lamp. No transaction is opened here.
inline Ref<DB::FamilySymbol> electricType(Doer& d, DB::BuiltInCategory category) {
  try {
    return d.oneOf(category);
  } catch (const Exceptions::InvalidOperationException&) {  // it is not loaded yet
    const Ref<DB::Document> family = drawElectricFamily(
        d.host, category == kBoards ? Needs{"Board", kBoards, 3, 208} : Needs{});
    const Ref<DB::Family> loaded = family->LoadFamily(d.document);
    // Must follow the loading, which reads from this document. The family used on the next line is
    // the one in d.document.
    d.host.closeDocument(family->native());
    return *loaded->get_Symbols()->begin();
  }
}
inline Thing placeElectric(Doer& d, DB::BuiltInCategory category, const DB::XYZ& at) {
  const auto type = electricType(d, category);
  const auto made = d.create()->NewFamilyInstance(at, type, d.one<DB::Level>(),
                                                  DB::Structure::StructuralType::NonStructural);
  // A lamp of the library needs what its type says.
  if (const auto load = made->get_Parameter(String("Load"))) load->Set(100 * eng::kVolt);
  return made;
}
inline Ref<DB::ElementSet> inASet(const Thing& thing) {
  const auto set = New<DB::ElementSet>();
  set->Insert(thing);
  return set;
}
// Makes a power circuit that holds just this one thing.
inline Ref<DB::Electrical::ElectricalSystem> circuitFor(Doer& d, const Thing& thing) {
  return d.create()->NewElectricalSystem(inASet(thing), DB::Electrical::ElectricalSystemType::PowerCircuit);
}

}  // namespace Vantrel::Tarsil
